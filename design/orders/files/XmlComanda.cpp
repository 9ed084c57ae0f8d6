// The order document: its root element "Base" holds the order's own values and tables as attributes, and the records,
// positions and accessories as children.
#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/text/StringTree.h"
#include "KSComponents/text/TexteCifrate.h"
#include "KSComponents/xml/NVXMLDocument.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/orders/files/CitireComanda.h"
#include "design/orders/files/XmlPozitii.h"
#include "platform/base/TextRules.h"

#include <QBuffer>

namespace {

// ---- The order's own values ----

// What every kind of opening reads.
void CampuriAntet(auto& nod, TComandaCFU& comanda) {
    CAMP(nod, comanda, FElementeLaSalvare);
    CAMP(nod, comanda, FAscundeFerUsi);
    CAMP(nod, comanda.StocatComanda(), FFormePredefCaMacheta);
    CAMP(nod, comanda.StocatComanda(), FFormePredefTermopanComanda);
    CAMP(nod, comanda.StocatComanda(), FFormePredefCuloareComanda);
    CAMP(nod, comanda.StocatComanda(), FUnghiMaxCuplareBoltaCuLaterale);
    CAMP(nod, comanda, FIDUnicOferta);
    // The creation record is spread over the root under names of its own, unlike FDateCalcConsum,
    // which has a child element. Its date is not among them; DateOfertaSiClientiRead takes it from
    // the offer.
    nod.Camp(u"FBazaDeDateLaCreare"_s, comanda.FDateCreare.BazaDeDate);
    nod.Camp(u"FVersiuneNVLaCreare"_s, comanda.FDateCreare.VersiuneNV);
    nod.Camp(u"FZoneOfLaCreareOferta"_s, comanda.FDateCreare.ZoneOf);
    nod.Camp(u"FNumeUtilizatorCreare"_s, comanda.FDateCreare.NumeUtilizator);
}

void CampuriOferta(auto& nod, TComandaCFU& comanda) {
    TValoriComandaCFU& valori = comanda.StocatComanda();
    // AntetRead has already set this from the day part alone, for openings that do not get as far
    // as this function.
    CAMP(nod, comanda, FDataTabelOferta);
    CAMP(nod, comanda, FActualizeazaAdresaLivrareDupaEditareClient, true);
    CAMP(nod, comanda, FVanzator_Cod);
    CAMP(nod, comanda, FVanzator_Nume);
    CAMP(nod, comanda, FVanzator_Tel);
    CAMP(nod, comanda, FVanzator_email);
    CAMP(nod, comanda, FVanzator_Functie);
    CAMP(nod, comanda, FDenSetAdausuri);
    CAMP(nod, comanda, FExCFU);
    CAMP(nod, comanda.Stocat(), FValutaBaza);
    CAMP(nod, valori, FIDUnicClient);
    CAMP(nod, valori, FIDUnicClient2);
    CAMP(nod, valori, FCodInternComanda);
    CAMP(nod, valori, FCodIntern2Comanda);
    CAMP(nod, valori, FCodIntern3Comanda);
    CAMP(nod, valori, FValoareTotala);
    CAMP(nod, valori, FValoareTotalaValuta);
    CAMP(nod, valori, FDiscount);
    CAMP(nod, valori, FDiscount2);
    CAMP(nod, valori, FAdausSuplimentar);
    CAMP(nod, valori, FAdausSuplimentarSiLaAcc);
    // A missing value becomes -1, so that it can be told from a stored 0.
    CAMP(nod, valori, FTVA_Oferta, -1.0);
    CAMP(nod, valori, FAdausuri);
    CAMP(nod, valori, FAdausuriMontaj);
    CAMP(nod, valori, FIntroducere);
    CAMP(nod, valori, FIncheiere);
    CAMP(nod, valori, FConsumulAFostModificat);
}

// The defaults of new positions.
void CampuriImplicite(auto& nod, TComandaCFU& comanda) {
    CAMP(nod, comanda, FSerieProfile);
    CAMP(nod, comanda, FSubSerieProfile);
    CAMP(nod, comanda, FCodTipScurgere);
    CAMP(nod, comanda, FTipScurgere);
    CAMP(nod, comanda, FTipImbColt);
    nod.CodElement(u"FCodUnicElementLiber"_s, comanda.FCodUnicElementLiber);
    CAMP(nod, comanda.Stocat(), FTipMontaj);
    CAMP(nod, comanda.Stocat(), FTipMontaj_Dibluri);
    CAMP(nod, comanda.Stocat(), FswSeFolosesteCodifElemente);
    CAMP(nod, comanda.StocatComanda(), FCuloarePlc);
    CAMP(nod, comanda.StocatComanda(), FCuloarePlcObs);
    CAMP(nod, comanda.StocatComanda(), FTipSGTocImplicita);
    CAMP(nod, comanda.StocatComanda(), FTipSGCcvImplicita);
    CAMP(nod, comanda.StocatComanda(), FGrupaFeronerieImplicita);
    CAMP(nod, comanda.StocatComanda(), FCuloareFeronerieImplicita);
    CAMP(nod, comanda.StocatComanda(), FInaltimeMontaj);
    CAMP(nod, comanda.StocatComanda(), FClasaVant);
}

// ---- Tables ----

enum TRolTabel {
    rtConsum,  // read when the order or only its consumption is wanted
    rtDeLucru, // not needed by previews and predefined shapes
    rtDeDesen, // needed by everything but bare templates
};

// One row describes how a table is stored and when it is read; TabeleWrite and TabeleRead both
// walk the rows. The member pointer names the table within the order at hand, and the order has to
// own that table object before either function runs.
struct TTabelStocat {
    QString Atribut;
    std::unique_ptr<TKSClientDataSet> TComandaCFU::*Tabel;
    TRolTabel Rol;
    bool Arhivat = false;
    bool ArePreturi = false;
    bool DoarCuRanduri = false;                                                       // an empty one is not written
    void (*Adapteaza)(const TComandaCFU&, TDataSet& stocat, TDataSet& nou) = nullptr; // a row of an older layout
};

// Fills the columns that the stored table does not have. The test is on the column and not on its
// value, so a stored Null or 0 stays. The sources are read from nou, which therefore has to hold
// the row's common columns already.
void AdaptareRandConsum(const TComandaCFU&, TDataSet& stocat, TDataSet& nou) {
    const auto completeaza = [&](const QString& camp, const QVariant& valoare) {
        if (!stocat.FindField(camp)) nou.FieldByName(camp).SetValue(valoare);
    };
    const auto valoarea = [&](const QString& camp) { return nou.FieldByName(camp).Value(); };
    completeaza(u"CantitateInit"_s, valoarea(u"Cantitate"_s));
    completeaza(u"DenumireSimpla"_s, valoarea(u"Denumire"_s));
    // A stored Cod_Mag_Initial2 stays. Without that column Cod_Mag_Initial is taken, and if that
    // is empty, Cod_Mag.
    const QString codInitial = ValoareCampText(nou, u"Cod_Mag_Initial"_s);
    completeaza(u"Cod_Mag_Initial2"_s, codInitial.isEmpty() ? valoarea(u"Cod_Mag"_s) : codInitial);
    completeaza(u"OrdineCat"_s, 0);
    completeaza(u"NrBucInit"_s, valoarea(u"NrBuc"_s));
}

void AdaptareRandConsumElement(const TComandaCFU& comanda, TDataSet& stocat, TDataSet& nou) {
    AdaptareRandConsum(comanda, stocat, nou);
    // Rows without these columns borrow them from the FConsum row with the same Cod_Mag, so
    // FConsum has to be loaded already. Without a match the column is left alone. Locate also
    // moves the current row of FConsum.
    for (const QString& camp : {u"Valuta"_s, u"Denumire"_s})
        if (!stocat.FindField(camp) && comanda.FConsum->Locate(u"Cod_Mag"_s, CitesteCampText(stocat, u"Cod_Mag"_s)))
            ScrieCampText(nou, camp, ValoareCampText(*comanda.FConsum, camp));
}

void AdaptareRandDimDeb(const TComandaCFU&, TDataSet& stocat, TDataSet& nou) {
    TComandaCFU::Campuri_FcdsDimDebGen_Diferite(stocat, nou);
}

// The order of the rows counts: FConsum stands before FConsumElement, whose adaptation looks
// things up in it. The attribute names are part of the file format.
const TTabelStocat Tabele[] = {
    {.Atribut = u"FConsum.CDSData"_s,
     .Tabel = &TComandaCFU::FConsum,
     .Rol = rtConsum,
     .Arhivat = true,
     .ArePreturi = true,
     .Adapteaza = AdaptareRandConsum},
    {.Atribut = u"FcdsSetariSeriiLoc.CDSData"_s, .Tabel = &TComandaCFU::FcdsSetariSeriiLoc, .Rol = rtDeLucru},
    {.Atribut = u"FConsumElement.CDSData"_s,
     .Tabel = &TComandaCFU::FConsumElement,
     .Rol = rtDeLucru,
     .Arhivat = true,
     .ArePreturi = true,
     .Adapteaza = AdaptareRandConsumElement},
    {.Atribut = u"FcdsDimDebGen.CDSData"_s,
     .Tabel = &TComandaCFU::FcdsDimDebGen,
     .Rol = rtDeLucru,
     .Arhivat = true,
     .Adapteaza = AdaptareRandDimDeb},
    {.Atribut = u"FcdsAccCompOptiGeam.CDSData"_s,
     .Tabel = &TComandaCFU::FcdsAccCompOptiGeam,
     .Rol = rtDeLucru,
     .Arhivat = true,
     .DoarCuRanduri = true},
    {.Atribut = u"FTabelValute.CDSData"_s, .Tabel = &TComandaCFU::FTabelValute, .Rol = rtDeLucru},
    {.Atribut = u"FNecesarProfile.CDSData"_s, .Tabel = &TComandaCFU::FNecesarProfile, .Rol = rtDeLucru},
    {.Atribut = u"FValoriGlobale.CDSData"_s, .Tabel = &TComandaCFU::FValoriGlobale, .Rol = rtDeLucru},
    {.Atribut = u"FDetaliiBlocatori.CDSData"_s, .Tabel = &TComandaCFU::FDetaliiBlocatori, .Rol = rtDeDesen},
    {.Atribut = u"FImgTermopan.CDSData"_s, .Tabel = &TComandaCFU::FImgTermopan, .Rol = rtDeDesen, .Arhivat = true},
    {.Atribut = u"FDbImage.CDSData"_s, .Tabel = &TComandaCFU::FDbImage, .Rol = rtDeDesen},
};

// Returns a copy of all rows, also of those that a filter hides, with 1 for every price.
std::unique_ptr<TKSClientDataSet> SeteazaPreturiLa1(TKSClientDataSet& consum) {
    auto copie = std::make_unique<TKSClientDataSet>();
    // Works on a copy so that the prices in the order itself stay untouched.
    CopiazaDateCDS(*copie, consum);
    std::vector<TField*> preturi;
    for (const QString& camp : {u"Pret"_s, u"PretCuTaxe"_s, u"PretCuTaxeInitial"_s, u"PretFaraFormarePret"_s})
        preturi.push_back(&copie->FieldByName(camp));
    for (copie->First(); !copie->Eof(); copie->Next()) {
        copie->Edit();
        for (TField* pret : preturi) pret->SetAsFloat(1);
        copie->Post();
    }
    return copie;
}

void TabeleWrite(const TComandaCFU& comanda, TScriereXml& nod, const FileWriteContext& context) {
    for (const TTabelStocat& stocat : Tabele) {
        TKSClientDataSet& tabel = *(comanda.*stocat.Tabel);
        if (stocat.DoarCuRanduri && tabel.IsEmpty()) continue;
        // Null means that the table goes out as it is. The copy lives until the end of this pass,
        // long enough for CDSInHex on the next line.
        const auto faraPreturi = stocat.ArePreturi && context.swStergePreturi ? SeteazaPreturiLa1(tabel) : nullptr;
        nod.Camp(stocat.Atribut, CDSInHex(faraPreturi ? faraPreturi.get() : &tabel, stocat.Arhivat));
    }
}

// An opening for consumption only gets just FConsum, a complete one gets all tables. Other kinds
// get the rtDeDesen tables, or none if the context says DoarMacheta; FConsum is not loaded for
// them either.
bool SeCiteste(TRolTabel rol, const FileReadContext& context) {
    const TTipDeschidereCFU deschidere = context.FParametri.TipDeschidereCFU;
    if (deschidere == tdcfuDoarConsum) return rol == rtConsum;
    return deschidere == tdcfuComplet || (rol == rtDeDesen && !context.DoarMacheta());
}

void TabeleRead(const TCitireXml& nod, const FileReadContext& context) {
    TComandaCFU& comanda = context.FComanda;
    for (const TTabelStocat& stocat : Tabele) {
        // A skipped table keeps what it held before; it is not emptied.
        if (!SeCiteste(stocat.Rol, context)) continue;
        TIncarcareAdaptata adaptare;
        // Binds the order as the first argument, which leaves the two data sets for the loader to
        // supply. std::cref passes the order by reference instead of copying it.
        if (stocat.Adapteaza) adaptare.Rand = std::bind_front(stocat.Adapteaza, std::cref(comanda));
        IncarcaCDSDinHexAdaptat(*(comanda.*stocat.Tabel), nod.Text(stocat.Atribut), adaptare);
    }
    comanda.StergeImagini0Din_FDbImage();
}

void GeamOptiWrite(const std::vector<QByteArray>& optimizari, TScriereXml nod) {
    // The index is the attribute name and no count is stored, so GeamOptiRead goes on from "0"
    // until a number is missing.
    for (size_t i = 0; i < optimizari.size(); ++i) nod.Camp(QString::number(i), StreamInHex(optimizari[i]));
}

std::vector<QByteArray> GeamOptiRead(const TCitireXml& nod) {
    std::vector<QByteArray> optimizari;
    for (int i = 0; nod.Are(QString::number(i)); ++i) optimizari.push_back(HexInStream(nod.Text(QString::number(i))));
    return optimizari;
}

void IDElementeWrite(const QMap<int, QString>& identificatori, TScriereXml nod) {
    for (const auto& [cod, id] : identificatori.asKeyValueRange()) nod.Camp(QString::number(cod), id);
}

QMap<int, QString> IDElementeRead(const TCitireXml& nod) {
    QMap<int, QString> identificatori;
    // A missing element has a null node, hence the test of nod in the loop condition. toInt gives
    // 0 for a name that is no number, and only positive codes are kept.
    for (int i = 0; nod && i < nod.Nod()->AttributesCount(); ++i)
        if (const int cod = CodElementValid(nod.Nod()->AttributeName(i).toInt()); cod > 0)
            identificatori[cod] = nod.Nod()->AttributeValue(i);
    return identificatori;
}

// ---- Writing ----

// The names by which other programs know a file without reading the order.
void NumeWrite(const TComandaCFU& comanda, TScriereXml& nod, const FileWriteContext& context) {
    // Without client data the file name and the first client name become the substitute from
    // NumeAnonim, and the other two are written empty, so none of the four carries the real name.
    const bool anonim = context.swStergeDateClient;
    const TDateClient& client = comanda.DateClient();
    nod.Camp(u"FFisierComanda"_s, anonim ? NumeAnonim(comanda) : comanda.FisierComanda());
    nod.Camp(u"FClientNume"_s, anonim ? NumeAnonim(comanda) : client.Nume1);
    nod.Camp(u"FClientNume2"_s, anonim ? QString() : client.Nume2);
    nod.Camp(u"FClientNume3"_s, anonim ? QString() : client.Nume3);
}

void PozitiiWrite(const TComandaCFU& comanda, TScriereXml& nod, const FileWriteContext& context,
                  IGenericProgressBar* progres) {
    const auto scrieLista = [&](const QString& nume, const auto& pozitii, auto scrie) {
        // Items are named after their list, "FFerestreUsi_0" and so on, which is the naming that
        // Elemente expects on reading. The two lists are numbered separately.
        nod.Copil(nume).Lista(nume + u'_', pozitii, [&](auto* pozitie, TScriereXml element) {
            scrie(*pozitie, element, context);
            if (progres) progres->StepItPB();
        });
    };
    scrieLista(u"FFerestreUsi"_s, comanda.ListaDoarFerUsi(), FereastraUsaWrite);
    scrieLista(u"FPanouri"_s, comanda.ListaDoarPanouri(), PanouWrite);
    nod.Camp(u"FUltimaPozitie"_s, comanda.UltimaPozitie());
}

// ---- Reading ----

TKSVersion VersiuneDinText(QStringView text) {
    // An absent or empty version becomes a default TKSVersion, without an attempt to parse it.
    return text.isEmpty() ? TKSVersion() : TKSVersion::FromString(text.toString());
}

// Returns false for the file of a later release of the program. One of this release in a later format opens read-only.
bool VersiuneRead(const TCitireXml& nod, FileReadContext& context) {
    TComandaCFU& comanda = context.FComanda;
    const TKSVersion salvata = comanda.FVer_NilvoLaUltimaSalvare = VersiuneDinText(nod.Text(u"Ver_Nilvo"_s));
    // Only major and minor count: a program 14.1 refuses a file of 14.2 but goes on with one of a
    // later 14.1 release.
    if (VersiuneProgram().MajorMinorLowerThan(salvata)) {
        comanda.FswSalvatCuVersiuneMaiNoua = true;
        context.FMesajEroare = FormateazaMesaj(comanda.FRS->rsFisierSalvatXIncompatibilCuX,
                                               {salvata.ToStringComplete_NilvoAfisata(), VersiuneCompletaText()});
        return false;
    }
    // The first two characters of "Ver" are not part of the number and are cut off. The message is
    // set although the reading goes on and the result is true.
    if (VersiuneProgram().LowerThan(VersiuneDinText(TrimText(nod.Text(u"Ver"_s).mid(2))))) {
        comanda.FswSalvatCuVersiuneMaiNoua = true;
        comanda.MarcheazaReadOnly(mroVersiuneMaiNoua);
        context.FMesajEroare =
            FormateazaMesaj(comanda.FRS->rsFisierSalvatXReadOnly, {salvata.ToStringComplete_NilvoAfisata_FaraZero()});
    }
    // Files from before version 12 are opened in full, whatever was asked for. This has to happen
    // before TabeleRead, because SeCiteste chooses the tables by this value.
    if (salvata.Major < 12) context.FParametri.TipDeschidereCFU = tdcfuComplet;
    return true;
}

// "yyyy.mm.dd", whatever follows. Throws EConvertError for anything that is no date.
TDateTime DataZiDinText(const QString& text) {
    // Cuts by position: "2021.03.05 10:20" gives 2021, 3 and 5. The separators themselves are not
    // looked at.
    return TDateTime::FromDate(text.mid(0, 4).toInt(), text.mid(5, 2).toInt(), text.mid(8, 2).toInt());
}

void AntetRead(TComandaCFU& comanda, const TCitireXml& nod) {
    CampuriAntet(nod, comanda);
    // A missing, zero or negative code leaves the one that the order already has.
    if (const int cod = nod.Intreg(u"FCodUnic"_s); cod > 0) comanda.FCodUnic = cod;
    // An order kept on the server does not take this setting from the file.
    if (!comanda.RetinutPeserver()) CAMP(nod, comanda, FTipListaLaDeschidereLaSalvare);
    // The attribute has to be present even when only the consumption is wanted, since an empty
    // text is no date.
    comanda.FDataTabelOferta = DataZiDinText(nod.Text(u"FDataTabelOferta"_s));
    DateCreareRead(comanda.FDateCalcConsum, nod.CopilOptional(u"FDateCalcConsum"_s));
}

// New positions need a series that exists: an order whose own is gone goes on with one of the catalogue's.
void CompleteazaSeria(FileReadContext& context) {
    TComandaCFU& comanda = context.FComanda;
    comanda.FSerieProfile = context.Serie(comanda.FSerieProfile);
    // With FAscundeFerUsi set the series stays as it is, even if the catalogue lacks it.
    if (comanda.FAscundeFerUsi || context.SeriaEsteInCatalog(comanda.FSerieProfile)) return;
    // An order that named no series gets its replacement without a notice.
    if (!comanda.FSerieProfile.isEmpty()) context.AnuntaSerieLipsa(comanda.FSerieProfile);
    comanda.FSerieProfile = ValoareCampText(comanda.FVarDefO->FTab->cdsSeriiProfile, u"Denumire"_s);
}

void ValoriRead(const TCitireXml& nod, FileReadContext& context) {
    TComandaCFU& comanda = context.FComanda;
    CampuriOferta(nod, comanda);
    // Sets FSerieProfile, so it has to precede CompleteazaSeria, which checks the series and may
    // replace it.
    CampuriImplicite(nod, comanda);
    CAMP(nod, comanda.StocatComanda(), FFisierComanda);
    context.PreiaFisierulSiDataTabelului();
    CompleteazaSeria(context);
    const bool numeVechi = context.Versiune().LowerThan(13, 0, 0);
    // The attribute name depends on the version: a 12.x file is asked for the first name, one from
    // 13.0.0 on for the second. SalveazaXML writes only the second.
    nod.Camp(numeVechi ? u"FFunctiiFerSel.Text"_s : u"FOptiuniSel.Text"_s, comanda.FOptiuniSel);
    DateOfertaSiClientiRead(comanda, nod);
    TermopanRead(comanda.FTermopanImplicit, TTermopanul::Implicit, nod, context);
    comanda.StocatComanda().FCuloare = CuloareSimpluRead(nod, context);
    comanda.FVariabileAdausuri = VariabileAdausuriRead(nod.CopilOptional(u"FVariabileAdausuri"_s));
    comanda.FGeamOpti = GeamOptiRead(nod.CopilOptional(u"FGeamOpti"_s));
    comanda.FIDElemente = IDElementeRead(nod.CopilOptional(u"FIDElemente"_s));
}

// Returns false at the first position that is refused. "cititor" names its reader in the message.
bool ListaRead(const TCitireXml& lista, const QString& fel, const QString& cititor, FileReadContext& context,
               const auto& citeste) {
    // Collected before the loop so that IncepeLista can be told the total.
    const std::vector<TCitireXml> elemente = lista.Elemente();
    context.IncepeLista(fel, int(elemente.size()));
    for (size_t i = 0; i < elemente.size(); ++i) {
        auto pozitie = citeste(elemente[i], context);
        if (!pozitie) {
            // Appended, so that a reason already put there stays in front. The number is the
            // item's index from 0, for instance "PanouRead(3)" for the fourth panel.
            context.FMesajEroare += u"\r\n%1\r\n%2(%3)"_s.arg(context.FComanda.FRS->rsFisierulNuPoateFiDeschis, cititor,
                                                              QString::number(i));
            return false;
        }
        context.Adauga(std::move(pozitie));
    }
    return true;
}

bool PozitiiRead(const TCitireXml& nod, FileReadContext& context) {
    const TNVTrsStringsV2& rs = *context.FComanda.FRS;
    // Both lists are required elements, even if they have no items. FFerestreUsi comes first, and
    // if one of its items is refused the panels are not read. The bound nullptr fills the first
    // parameter of FereastraUsaRead, so that it can be called like PanouRead.
    if (!ListaRead(nod.Copil(u"FFerestreUsi"_s), rs.toFereastra, u"FereastraUsaRead"_s, context,
                   std::bind_front(FereastraUsaRead, nullptr)) ||
        !ListaRead(nod.Copil(u"FPanouri"_s), rs.toPanou, u"PanouRead"_s, context, PanouRead))
        return false;
    context.IncheiePozitiile(nod.Intreg(u"FUltimaPozitie"_s));
    return true;
}

void StergePozitiileCuErori(TComandaCFU& comanda) {
    const TPastreazaPozitiile pastreaza(&comanda);
    std::vector<TFereastraUsa*> cuErori = comanda.ListaToateFerUsi();
    std::erase_if(cuErori, [](const TFereastraUsa* fereastra) { return !fereastra->TrebuieStearsa; });
    for (const TFereastraUsa* fereastra : cuErori) // under the numbers that they had in the file
        comanda.FVarNV->Mesaje->AddChild(comanda.DoarFisierComanda())
            ->AddChild(
                FormateazaMesaj(comanda.FRS->rsAFostStearsaPozitiaXCuErori, {QString::number(fereastra->Pozitie())}));
    // A second loop, so that each message above still has the original number. Pozitie() is asked
    // anew for each deletion, because earlier deletions may shift the numbers.
    for (const TFereastraUsa* fereastra : cuErori) comanda.StergeFereastra(fereastra->Pozitie());
}

// What older files lack or hold in excess.
void Repara(FileReadContext& context) {
    TComandaCFU& comanda = context.FComanda;
    for (const TObjComanda* obj : comanda.ListaFerUsiSiPanouri())
        comanda.AccesoriiObj(obj)->ActualizeazaPozitieFerUsa();
    // Done before the steps below, which then work on the remaining positions only.
    StergePozitiileCuErori(comanda);
    context.CompleteazaScurgerea();
    context.CalculeazaCodulLiber();
    comanda.SeteazaApartineDeLaAccesorii();
    for (TObjComanda* obj : comanda.ListaObjComanda()) obj->StergePrSupCaAccDacaAccNuMaiExista();
    // These programs kept the consumption of the order's accessories after the last one was deleted.
    if (comanda.FAccesorii->Count() == 0 && context.Versiune().Major <= 11 && context.Versiune().Release <= 113)
        comanda.StergeConsumulPozitiilor({PozitieAccesoriiComanda});
}

} // namespace

QByteArray SalveazaXML(TComandaCFU& comanda, const TOptiuniFisierComanda& optiuni, IGenericProgressBar* progres) {
    TNVXMLDocument document;
    TScriereXml nod(*document.AddChild(u"Base"_s));
    nod.Camp(u"Ver"_s, comanda.FVarDefO->Ver_Fisier);
    nod.Camp(u"Ver_Nilvo"_s, VersiuneProgramText());
    // Stores the current FTipListaLaDeschidere under the name that AntetRead puts into
    // FTipListaLaDeschidereLaSalvare, so the value comes back in a different member.
    nod.Camp(u"FTipListaLaDeschidereLaSalvare"_s, comanda.FTipListaLaDeschidere);
    CAMP(nod, comanda, FCodUnic);
    CampuriAntet(nod, comanda);
    CampuriOferta(nod, comanda);
    CampuriImplicite(nod, comanda);
    NumeWrite(comanda, nod, optiuni);
    nod.Camp(u"FOptiuniSel.Text"_s, comanda.FOptiuniSel);
    TabeleWrite(comanda, nod, optiuni);

    DateCreareWrite(comanda.FDateCalcConsum, nod.Copil(u"FDateCalcConsum"_s));
    DateOfertaSiClientiWrite(comanda, nod, optiuni);
    PozitiiWrite(comanda, nod, optiuni, progres);
    AccesoriiWrite(*comanda.FAccesorii, nod.Copil(u"FAccesorii"_s), optiuni);
    TermopanWrite(comanda.FTermopanImplicit, TTermopanul::Implicit, nod);
    CuloareSimpluWrite(comanda.Culoare(), nod);
    VariabileAdausuriWrite(comanda.FVariabileAdausuri, nod.Copil(u"FVariabileAdausuri"_s), optiuni);
    GeamOptiWrite(comanda.FGeamOpti, nod.Copil(u"FGeamOpti"_s));
    IDElementeWrite(comanda.FIDElemente, nod.Copil(u"FIDElemente"_s));
    // One step more than there are positions: 5 items in FFerestreUsi and 2 panels make 8 steps,
    // which the range of the progress bar has to allow for.
    if (progres) progres->StepItPB();

    QBuffer text;
    text.open(QIODevice::WriteOnly);
    document.SaveToStream(text, true);
    return text.data();
}

// There are three outcomes: true for an order that was read, false for one refused with a reason
// in FMesajEroare, and an exception for a damaged file. After false the order may be partly
// filled.
bool DeschideXML(const QByteArray& text, FileReadContext& context) {
    QBuffer sursa;
    sursa.setData(text);
    sursa.open(QIODevice::ReadOnly);
    TNVXMLDocument document;
    if (!document.LoadFromStream(sursa)) FisierDeteriorat(document.ErrorText());
    const TCitireXml nod(document.FindNode(u"Base"_s));
    if (!nod) FisierDeteriorat(u"lipsește elementul \"Base\""_s);

    context.Incepe();
    if (!VersiuneRead(nod, context)) return false;
    AntetRead(context.FComanda, nod);
    TabeleRead(nod, context);
    // Version, header and FConsum are all that this kind of opening gets. Files older than version
    // 12 do not stop here, because VersiuneRead has switched them to a complete opening.
    if (context.FParametri.TipDeschidereCFU == tdcfuDoarConsum) return true;
    ValoriRead(nod, context);
    if (!PozitiiRead(nod, context)) return false;
    // Optional, unlike the two position lists: without the element the order's accessory list
    // stays as it is.
    AccesoriiRead(*context.FComanda.FAccesorii, nod.CopilOptional(u"FAccesorii"_s), context);
    // Needs the positions and the accessories in place, since it goes over both.
    Repara(context);
    return true;
}
