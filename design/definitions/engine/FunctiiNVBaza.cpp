// Profile kinds, opening codes, passwords of order files, prices with taxes.
#include "design/definitions/engine/FunctiiNVBaza.h"

#include "KSComponents/text/StringTree.h"
#include "KSComponents/text/TexteCifrate.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/definitions/parts/TipuriProfil.h"
#include "platform/base/Exception.h"
#include "platform/data/DataSet.h"
#include "platform/data/Filter.h"

TFunctiiNVBaza::~TFunctiiNVBaza() = default;

// ---- Passwords of order files ----

static const QString FrazaParole = u"ParolaFisiere"_s;
static constexpr qsizetype ParolaMinima = 5; // characters; a shorter one ciphers nothing
static constexpr qsizetype MarimeAntet = 10; // bytes of an archive by which it is recognised

QString TFunctiiNVBaza::CripteazaParolaCFU(const QString& parola) const {
    return XORTextUTF16InHex(parola, FrazaInstalare(FrazaParole));
}

void TFunctiiNVBaza::DecripteazaParolaCFU(const QString& parolaStocata, int numar) {
    if (parolaStocata.size() % 2 != 0 || parolaStocata.isEmpty()) return;
    const QByteArray bytes = HexInBytes(parolaStocata);
    if (BytesInHex(bytes).compare(parolaStocata, Qt::CaseInsensitive) != 0)
        throw Exception(u"The password of the order files is not stored as hexadecimal digits"_s);
    const QString parola = TextUTF16DinXOR(bytes, FrazaInstalare(FrazaParole));
    if (numar == 2) {
        FParolaCFU2 = parola;
    } else {
        FParolaCFU = parola;
        FParolaCFUExpConsElmTotal = u"ExpConsElmTotal"_s + parola;
    }
}

// Exclusive-or with the password, over and over, one byte a character: its own reverse.
static void Cifreaza(QByteArray& continut, const QString& parola) {
    const QByteArray cheie = parola.toLatin1();
    char* b = continut.data();
    for (qsizetype i = 0, k = 0; i < continut.size(); ++i, k = k + 1 == cheie.size() ? 0 : k + 1) b[i] ^= cheie.at(k);
}

void TFunctiiNVBaza::CripteazaCuParolaCFU(QByteArray& continut) const {
    if (FParolaCFU.size() >= ParolaMinima) Cifreaza(continut, FParolaCFU);
}

// Passwords begin with the same four characters, so that an enciphered file can be recognised: the signature alone does
// not tell whose it is. Behind it stand version, flags and method (stored or deflated), two bytes each.
static bool EsteAntetZip(const QByteArray& b) {
    return b.startsWith("PK\3\4") && b.size() == MarimeAntet && b[5] == 0 && (b[8] == 0 || b[8] == 8) && b[9] == 0;
}

bool TFunctiiNVBaza::DecripteazaCuParolaCFU(QByteArray& continut) const {
    for (const QString& parola : {FParolaCFU, FParolaCFU2}) {
        if (parola.size() < ParolaMinima) continue;
        QByteArray antet = continut.left(MarimeAntet);
        Cifreaza(antet, parola);
        if (!EsteAntetZip(antet)) continue;
        Cifreaza(continut, parola);
        return true;
    }
    return false;
}

// ---- Codes and texts ----

// Left and right code, and the one that stands for both.
static const struct {
    QString St, Dr, X;
} CoduriDeschidere[] = {{u"OBS"_s, u"OBD"_s, u"OBX"_s}, {u"OS"_s, u"OD"_s, u"OX"_s},
                        {u"CS"_s, u"CD"_s, u"CX"_s},    {u"CBS"_s, u"CBD"_s, u"CBX"_s},
                        {u"CRS"_s, u"CRD"_s, u"CRX"_s}, {u"PVTVS"_s, u"PVTVD"_s, u"PVTVX"_s}};

static const std::pair<QString, QString> ReferinteOpuse[] = {{u"SusSt"_s, u"JosDr"_s},
                                                             {u"SusStLeg"_s, u"JosDrLeg"_s},
                                                             {u"CotaManerSusSt"_s, u"CotaManerJosDr"_s},
                                                             {u"LatManer"_s, u"LatOpusManer"_s},
                                                             {u"LatManerLeg"_s, u"LatOpusManerLeg"_s},
                                                             {u"LatBal"_s, u"LatOpusBal"_s},
                                                             {u"LatBalLeg"_s, u"LatOpusBalLeg"_s}};

QString TFunctiiNVBaza::DeschidereOpusaStDr_RO(const QString& cod) const {
    for (const auto& c : CoduriDeschidere) {
        if (cod == c.St) return c.Dr;
        if (cod == c.Dr) return c.St;
    }
    return cod;
}

QString TFunctiiNVBaza::DeschidereStDrX_RO(const QString& cod) const {
    for (const auto& c : CoduriDeschidere)
        if (cod == c.St || cod == c.Dr) return c.X;
    return cod;
}

QString TFunctiiNVBaza::ReferintaOpusa(const QString& referinta) const {
    for (const auto& [una, alta] : ReferinteOpuse) {
        if (referinta == una) return alta;
        if (referinta == alta) return una;
    }
    return referinta;
}

bool TFunctiiNVBaza::RO_UM_EsteBucata(const QString& um) const { return EsteUMBucata(um); }

bool TFunctiiNVBaza::RO_UM_CantCaDimensiune(const QString& um, TTipSursaAccesoriu sursa) const {
    return sursa == tsaAccesorii && !EsteUMBucata(um);
}

// ---- Prices with taxes ----

double TFunctiiNVBaza::PretCuTaxe(const TDataSet& rand, const QString& campPret) const {
    return PretCuTaxe(rand, rand.FieldByName(campPret).AsFloat());
}

double TFunctiiNVBaza::PretCuTaxe(const TDataSet& rand, double pretBaza) const {
    const auto factor = [&](const QString& camp, const TField* procent) {
        return !procent || FCampuriPretAnulate.contains(camp, Qt::CaseInsensitive) ? 0 : procent->AsFloat() / 100;
    };
    const QString rabat = u"ProcentRabat"_s, vama = u"ProcentVama"_s;
    double pret =
        pretBaza * (1 - factor(rabat, &rand.FieldByName(rabat))) * (1 + factor(vama, &rand.FieldByName(vama)));
    // Older catalogues lack some of these.
    for (const char* taxa : {"ProcentAlteTaxe", "ProcentAlteTaxe2", "ProcentAlteTaxe3", "ProcentAlteTaxe4"})
        pret *= 1 + factor(taxa, rand.FindField(taxa));
    return pret + rand.FieldByName(u"AdaosFix"_s).AsFloat();
}

static QString Valuta(const TDataSet& rand) { return rand.FieldByName(u"Valuta"_s).AsString(); }

TPretCuValuta TFunctiiNVBaza::PretCuTaxeV(const TDataSet& rand, const QString& campPret) const {
    return {PretCuTaxe(rand, campPret), Valuta(rand)};
}

TPretCuValuta TFunctiiNVBaza::PretCuTaxeV2(const TDataSet& rand, double pretBaza) const {
    return {PretCuTaxe(rand, pretBaza), Valuta(rand)};
}

TPretCuValuta TFunctiiNVBaza::PretCuTaxeFind(const TDataSet* tabelBaza, TDataSet* tabelPreturi, const QString& functie,
                                             const QString& apelant, TStringTreeNode* nod, const QString& cod,
                                             const TCategoriiPret& categorii, bool culAplDiferite) const {
    const QString campPret = u"Pret"_s;
    if (tabelBaza && tabelBaza->FindField(campPret)) return PretCuTaxeV(*tabelBaza, campPret);
    return PretCuTaxeProfile(tabelPreturi, cod, categorii, functie, apelant, nod, culAplDiferite);
}

TPretCuValuta TFunctiiNVBaza::PretCuTaxeProfile(TDataSet* tabelPreturi, const QString& cod,
                                                const TCategoriiPret& categorii, const QString& functie,
                                                const QString& apelant, TStringTreeNode* nod,
                                                bool culAplDiferite) const {
    const QStringList preturi = {categorii.Baza, categorii.Int, categorii.Ext, categorii.Flt};
    QVariantList cheie = {cod};
    if (!preturi.join(QString()).isEmpty())
        for (const QString& categorie : preturi) cheie += categorie;
    if (tabelPreturi && tabelPreturi->FindKey(cheie)) {
        const TField* diferite = culAplDiferite ? tabelPreturi->FindField(u"PretCulAplDiferite"_s) : nullptr;
        if (diferite && diferite->AsFloat() != 0) return PretCuTaxeV(*tabelPreturi, diferite->FieldName());
        return PretCuTaxeV(*tabelPreturi, u"Pret"_s);
    }
    constexpr int MesajFaraPret = 913;
    if (nod)
        nod->AddChild(FormateazaMesaj(FRS->MesajNumerotat(MesajFaraPret),
                                      QStringList{apelant + u" ("_s + functie + u')', cod} + preturi));
    return {0, u"!!!"_s};
}

TPretCuValuta TFunctiiNVBaza::PretCuTaxeProfileFaraMsg(TDataSet* tabelPreturi, const QString& cod,
                                                       const TCategoriiPret& categorii, bool culAplDiferite) const {
    return PretCuTaxeProfile(tabelPreturi, cod, categorii, {}, {}, nullptr, culAplDiferite);
}

TPretCuValuta TFunctiiNVBaza::PretCuTaxeProfileCuPr(TDataSet* tabelPreturi, const QString& functie,
                                                    const QString& apelant, TStringTreeNode* nod,
                                                    const TProfil& profil) const {
    return PretCuTaxeProfile(tabelPreturi, profil.Cod,
                             {profil.CulBaza.CategoriePret, profil.CulAplInt.CategoriePret,
                              profil.CulAplExt.CategoriePret, profil.CulAplFlt.CategoriePret},
                             functie, apelant, nod, profil.CulAplDiferite());
}

// ---- Kinds of profiles ----

static bool EsteUnul(const QString& tip, std::initializer_list<QString> tipuri) {
    return std::find(tipuri.begin(), tipuri.end(), tip) != tipuri.end();
}

bool TFunctiiNVBaza::RO_ProfilToc(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::Toc;
}
bool TFunctiiNVBaza::RO_ProfilPrag(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::Prag;
}
bool TFunctiiNVBaza::RO_ProfilCcv(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::Ccv;
}
bool TFunctiiNVBaza::RO_ProfilStulp(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::Stulp;
}
bool TFunctiiNVBaza::RO_ProfilBandou(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::Bandou;
}
bool TFunctiiNVBaza::RO_ProfilAdausToc(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::AdausToc;
}
bool TFunctiiNVBaza::RO_ProfilImbinare(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::Imbinare;
}
bool TFunctiiNVBaza::RO_ProfilOtel(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::Otel;
}
bool TFunctiiNVBaza::RO_ProfilLacrimar(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::Lacrimar;
}
bool TFunctiiNVBaza::RO_ProfilSipca(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::Bagheta;
}
bool TFunctiiNVBaza::RO_ProfilSupSipca(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::SupBagheta;
}
bool TFunctiiNVBaza::RO_ProfilSprosInt(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::SprosInt;
}
bool TFunctiiNVBaza::RO_ProfilSprosExt(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::SprosExt;
}
bool TFunctiiNVBaza::RO_ProfilRamaSudataAcc(const QString& tip) const {
    return TipProfilSimpluDinText(tip) == TTipProfilSimplu::RamaSudataAcc;
}

bool TFunctiiNVBaza::RO_ProfilCcvInterior(const QString& tip) const {
    return EsteUnul(tip, {u"Cercevea"_s, u"CerceveaFaraBg"_s, u"CerceveaInversor"_s});
}

bool TFunctiiNVBaza::RO_ProfilCcvExterior(const QString& tip) const {
    return EsteUnul(tip, {u"CerceveaExt"_s, u"CerceveaExtFaraBg"_s});
}

bool TFunctiiNVBaza::RO_ProfilCcvInversor(const QString& tip) const { return tip == u"CerceveaInversor"_s; }

bool TFunctiiNVBaza::RO_ProfilCcvBandou(const QString& tip) const { return tip == u"CerceveaBandou"_s; }

bool TFunctiiNVBaza::RO_ProfilT(const QString& tip) const {
    return RO_ProfilBandou(tip) || EsteUnul(tip, {u"SprosT"_s, u"SprosT_C"_s});
}

bool TFunctiiNVBaza::RO_ProfilCcvStulpCcvbandouCcvInv(const QString& tip) const {
    return RO_ProfilCcv(tip) || RO_ProfilStulp(tip) || RO_ProfilCcvBandou(tip);
}

bool TFunctiiNVBaza::RO_ProfilTipX(const QString& tip) const {
    return EsteUnul(tip, {u"TipStulp"_s, u"TipBandou"_s, u"TipImbinare"_s, u"TipAdausToc"_s});
}

bool TFunctiiNVBaza::RO_ProfilCuSipca(const QString& tip) const {
    return EsteUnul(tip, {u"Toc"_s, u"Prag"_s, u"PragAuto"_s, u"Cercevea"_s, u"CerceveaExt"_s, u"CerceveaInversor"_s,
                          u"CerceveaBandou"_s, u"Bandou"_s, u"BandouC"_s, u"BandouT"_s, u"SprosT"_s, u"SprosT_C"_s});
}

bool TFunctiiNVBaza::RO_ProfilPtDebitare(const QString& tip) const {
    return !tip.isEmpty() && tip != u"Accesoriu"_s && !RO_ProfilTipX(tip);
}

// ---- Tables ----

bool TFunctiiNVBaza::VerificaCodDublu(TDataSet& tabel, const QString& campCod, const QString& cod) const {
    const int camp = tabel.FieldByName(campCod).Index();
    const TBookmark curent = tabel.GetBookmark();
    for (TBookmark rand : tabel.VisibleRows())
        if (rand != curent && tabel.Row(rand).AsString(camp) == cod) return true;
    return false;
}

bool TFunctiiNVBaza::cdsSetariFeronerieImplicita_Locate(TDataSet& tabel, const QString& serie, const QString& subSerie,
                                                        const QString& grupa, bool strict) const {
    const QString campuri = u"SerieProfile;SubSerie;Grupa"_s;
    return tabel.Locate(campuri, {serie, subSerie, grupa}) ||
           (!strict && tabel.Locate(campuri, {serie, u"*"_s, grupa}));
}
