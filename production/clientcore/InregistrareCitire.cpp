// Marks a found element as done at this post: its own row, its frame ring's and its profile's, or those of a whole order
// or production cycle. One read is one transaction: it is stored whole or refused.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/files/Fisiere.h"
#include "containers/NVTrsStringsV2.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/sql/SqlCommand.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlError.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/DomeniuCitire.h"
#include "production/clientcore/ModulDateTalvikClient.h"

#include <QDeadlineTimer>
#include <QDir>
#include <mutex>
#include <set>

namespace {
constexpr int PrimulProfilFaraOrdine = 9000; // profiles numbered from here on stand outside the cutting order
constexpr int MarimeLocatiiTrecute = 10000;
constexpr int LuniFisierCNC = 6; // the orders of one cutting file go into production within that time
constexpr double MsPeZi = 86400000.0, UnMinut = 60000 / MsPeZi;

// A time as the server's columns keep it, so that a row can be found by it again: on MySQL a whole second.
int PasOra(const TSqlConnection& con) { return con.Kind() == svMySQL ? 1000 : 10; } // ms
TDateTime OraIntreaga(TDateTime ora, int pas) {
    TDateTime::TParti parti = ora.Parti();
    parti.MSec -= parti.MSec % pas;
    return *TDateTime::FromParti(parti);
}
} // namespace

QString CompuneLocatiiTrecute(const QString& istoric, const QString& locatie, TDateTime data, const QString& user,
                              int marimeColoana) {
    if (locatie.isEmpty()) return istoric;
    QString nou = istoric;
    if (!nou.isEmpty()) nou += u"\r\n"_s;
    nou += FormatDateTime(u"yyyy.mm.dd hh:nn:ss"_s, data) + ' ' + locatie + u" ("_s + user + ')';
    if (marimeColoana > 3 && nou.size() > marimeColoana) nou = u"..."_s + nou.right(marimeColoana - 3);
    return nou;
}

bool TDataModuleTalvikClient::TrebuieVerificatSiPostSecundar() const {
    return VerificaSiPostSecundarLaContorCitiri && !FNVConn->UserNameTalvikSecundar.isEmpty();
}

void TDataModuleTalvikClient::SalveazaRaspunsuri(const QStringList& raspunsuri) {
    if (!FGasitFerAccTerm.isEmpty()) InregistreazaCitirea(raspunsuri);
}

TDomeniiCitire TDataModuleTalvikClient::DomeniiInregistrare() const {
    TDomeniiCitire d;
    const auto profil = [this](const char* camp) -> TField& { return uqProfil->FieldByName(QLatin1String(camp)); };
    const QVariant id = profil("IDUnicOferta").Value();
    const int ciclu = CitesteCampText(*uqFerAccTerm, u"CodCicluProd"_s).toInt();
    d.Element.Cheie = FGasitTermopane.isEmpty() ? QString() : u"NrTermopan"_s;
    d.ProfilUnic.Cheie = u"IDUnicProfil"_s;
    const auto pune = [](TDomeniuCitire& domeniu, const QString& tabel, const QString& conditie,
                         const QVariantList& valori) {
        domeniu.Tabel = tabel;
        domeniu.Conditie = conditie;
        domeniu.Valori = valori;
    };
    const bool profilUnic = !FGasitProfileUnice.isEmpty() && uqProfileUnice->Active() && !uqProfileUnice->IsEmpty();

    if (Post.swBifeazaCicluProd && ciclu > 0) {
        const auto puneCiclul = [&](TDomeniuCitire& domeniu, const QString& tabel, int cod) {
            pune(domeniu, tabel, u"CodCicluProd=:D0"_s, {u"D0"_s, cod});
            domeniu.AltiAni = TabeleAniVecini(tabel);
        };
        puneCiclul(d.Element, FGasitFerAccTerm, ciclu);
        // Profiles outside every cycle have nothing in common.
        if (const int al = profilUnic ? CitesteCampText(*uqProfileUnice, u"CodCicluProd"_s).toInt() : 0; al > 0)
            puneCiclul(d.ProfilUnic, FGasitProfileUnice, al);
        else if (profilUnic)
            d.ProfilUnic = DomeniiElement().ProfilUnic;
        return d;
    }
    if (Post.swBifeazaFerSauAccPerComanda) {
        const QVariantList oferta = {u"D0"_s, id};
        pune(d.Element, FGasitFerAccTerm, u"IDUnicOferta=:D0"_s, oferta);
        if (profilUnic) pune(d.ProfilUnic, FGasitProfileUnice, u"IDUnicOferta=:D0"_s, oferta);
        return d;
    }

    // The element's own rows, as far as the post reads their kinds.
    d = DomeniiElement();
    using T = TTipCitiri;
    const auto citeste = [this](std::initializer_list<T> tipuri) {
        return std::find(tipuri.begin(), tipuri.end(), Post.TipCitiri) != tipuri.end() ||
               (Post.TipCitiri2 != T::Fara && std::find(tipuri.begin(), tipuri.end(), Post.TipCitiri2) != tipuri.end());
    };
    if (!citeste({T::Fara, T::Ferestre, T::Termopane, T::Accesorii})) d.Element = {};
    if (!citeste({T::Fara, T::Rame})) d.Rama = {};
    if (!profilUnic || !citeste({T::Fara, T::ProfileUnice})) d.ProfilUnic = {};
    // All profiles of the cutting file up to this one were cut before it. File 0 is none.
    d.DinFisierCNC = !d.ProfilUnic.Tabel.isEmpty() && Post.swBifeazaInOptimizare &&
                     profil("NrFisierCNC").AsInteger() != 0 &&
                     profil("NrUnicProfil").AsInteger() < PrimulProfilFaraOrdine;
    if (d.DinFisierCNC) {
        d.ProfilUnic = FisierCNC();
        d.ProfilUnic.Conditie += u" AND NrUnicProfil<=:D5"_s;
        d.ProfilUnic.Valori << u"D5"_s << profil("NrUnicProfil").Value();
    }
    return d;
}

// The same table of the year before and the year after, as far as there are any: around New Year a production cycle holds
// orders of both years.
QStringList TDataModuleTalvikClient::TabeleAniVecini(const QString& tabel) const {
    QStringList tabele;
    const int an = AnDinNumeTabel(tabel);
    for (const int vecin : {an - 1, an + 1})
        if (const QString nume = tabel.chopped(4) + QString::number(vecin); FNVConn->TableExists_Talvik(nume))
            tabele << nume;
    return tabele;
}

// Every machine numbers its cutting files by itself: what another optimisation has put into a file of the same number does
// not belong to this one. Optimisations are numbered anew each month, and a machine's files perhaps each year: a file of
// long ago can have both numbers. Around New Year a file holds profiles of two years.
TDomeniuCitire TDataModuleTalvikClient::FisierCNC() const {
    const auto profil = [this](const char* camp) { return uqProfil->FieldByName(QLatin1String(camp)).Value(); };
    const QVariantList fisier = {u"D3"_s, profil("NrFisierCNC"), u"D4"_s, profil("NrOpti")};
    const QString profile = FGasitProfile.chopped(4);
    TDomeniuCitire d{FGasitProfileUnice,
                     u"NrFisierCNC=:D3 AND NrUnicProfil<%1 AND COALESCE(CodBare, '') NOT IN "
                     "(SELECT CodBare FROM %2{an} WHERE NrFisierCNC=:D3 AND NrOpti<>:D4)"_s.arg(
                         QString::number(PrimulProfilFaraOrdine), profile),
                     fisier, u"IDUnicProfil"_s};
    if (const TField& data = uqProfileUnice->FieldByName(u"Data"_s); !data.IsNull()) {
        d.Conditie += u" AND (Data IS NULL OR Data BETWEEN :D6 AND :D7)"_s;
        d.Valori << u"D6"_s << data.AsDateTime().AddMonths(-LuniFisierCNC) << u"D7"_s
                 << data.AsDateTime().AddMonths(LuniFisierCNC);
    }
    TSqlQuery uq(&FNVConn->ucDL());
    for (const QString& tabel : TabeleAniVecini(FGasitProfileUnice)) {
        const QString vecin = profile + tabel.right(4);
        if (!FNVConn->TableExists_Talvik(vecin)) continue;
        uq.Open(u"SELECT COUNT(*) FROM %1 WHERE NrFisierCNC=:D3 AND NrOpti=:D4"_s.arg(vecin), fisier);
        if (uq.Fields(0).AsInteger() > 0) d.AltiAni << tabel;
    }
    return d;
}

// Cutting files of different months can agree in both numbers, but each optimisation lists its orders. Returns a list
// for each file that has the scanned profile's numbers, mostly for one; it is empty where the table is too old to hold any.
QList<QStringList> TDataModuleTalvikClient::OferteInFisiere() const {
    const QStringList tabele = TabeleOptimizari();
    if (tabele.isEmpty()) return {};
    QStringList selectii;
    for (const QString& tabel : tabele)
        selectii << u"SELECT %1 FROM %2 WHERE NrFisierCNC=:F AND NrOpti=:O"_s.arg(ColoanaOferte(tabel), tabel);
    TSqlConnection& con = FNVConn->ucDL();
    TSqlQuery uq(&con);
    try {
        con.AllOrNothing([&] { // a failure must not end the transaction around it
            uq.Open(selectii.join(u" UNION ALL "_s), {u"F"_s, uqProfil->FieldByName(u"NrFisierCNC"_s).Value(), u"O"_s,
                                                      uqProfil->FieldByName(u"NrOpti"_s).Value()});
        });
    } catch (const ESqlError& e) {
        if (EsteConexiunePierduta(e)) throw;
        FNVConn->TableExists_DL(tabele.front(), true); // one may have been removed since the day's list was read
        return TabeleOptimizari() == tabele ? QList<QStringList>() : OferteInFisiere();
    }
    QList<QStringList> liste;
    for (; !uq.Eof(); uq.Next()) liste << uq.Fields(0).AsString().split(u'|', Qt::SkipEmptyParts);
    return liste;
}

// Leaves out of the scope the orders that another cutting file of the same numbers lists: these profiles may be its own.
// Returns whether this has changed the scope.
bool TDataModuleTalvikClient::ScoateAlteFisiere(TDomeniuCitire& fisier) const {
    const QString oferta = CitesteCampText(*uqProfileUnice, u"CodUnicOferta"_s);
    int aleOfertei = 0;
    QStringList dinAltele;
    for (const QStringList& oferte : OferteInFisiere())
        if (oferte.contains(oferta))
            ++aleOfertei;
        else
            dinAltele += oferte;
    if (aleOfertei > 1) { // nothing tells which of them the scanned profile is from: it stands for itself alone
        const TDomeniuCitire profil = DomeniiElement().ProfilUnic;
        fisier.Conditie += u" AND "_s + profil.Conditie;
        fisier.Valori += profil.Valori;
        return true;
    }
    dinAltele.removeIf([](const QString& cod) { return cod.toInt() <= 0; });
    if (dinAltele.isEmpty()) return false;
    fisier.Conditie += u" AND CodUnicOferta NOT IN (%1)"_s.arg(dinAltele.join(u','));
    return true;
}

// What a cancelled read had marked. It takes the element's own rows back also where the post doesn't read their kind.
TDomeniiCitire TDataModuleTalvikClient::DomeniiAnulare() {
    const TDomeniiCitire citite = DomeniiInregistrare();
    if (!citite.Individual) return citite;
    TDomeniiCitire d = DomeniiElement();
    if (!citite.DinFisierCNC) return d;

    // All that scans of this profile have marked in the file, each with a time of its own. What other scans have marked stays.
    TDomeniuCitire fisier = citite.ProfilUnic;
    const QString post = u"Post%1"_s.arg(FNrPost);
    // PostgreSQL keeps moments. Of the hour that comes twice, at the end of summer time, we have read the local time only.
    const QString ora =
        (FNVConn->ucDL().Kind() == svPostgreSQL ? u"CAST(%1Data AS TIMESTAMP)"_s : u"%1Data"_s).arg(post);
    QStringList conditii;
    for (const TCitire& c : CitirileProfilului()) {
        const QString n = QString::number(conditii.size());
        conditii << u"(%1=:DT%3 AND %2=:DU%3 AND COALESCE(%2Statie, '')=:DS%3)"_s.arg(ora, post, n);
        fisier.Valori << u"DT"_s + n << c.Ora << u"DU"_s + n << c.User << u"DS"_s + n << u""_s + c.Statie;
    }
    if (conditii.isEmpty()) return d;
    d.ProfilUnic.Conditie =
        u"(%1) OR (%2 AND (%3))"_s.arg(d.ProfilUnic.Conditie, fisier.Conditie, conditii.join(u" OR "_s));
    d.ProfilUnic.Valori += fisier.Valori;
    d.ProfilUnic.AltiAni = fisier.AltiAni;
    return d;
}

// The found profile's scans that have marked profiles at this post, as the log has them. The last one is known also where
// there is no log.
QList<TDataModuleTalvikClient::TCitire> TDataModuleTalvikClient::CitirileProfilului() {
    QList<TCitire> citiri;
    if (!FCitireInFisier.Ora.IsZero()) citiri << FCitireInFisier;
    const QString tabel = TabelLog(DataDePeServer());
    if (tabel.isEmpty()) return citiri;
    const QStringList tabele = TabeleAniVecini(tabel) + QStringList{tabel};
    // A scan also logs the window, under the window's name.
    const TLinieLog linie = LinieLogElement(*uqProfileUnice, u"InregistreazaCitirea"_s, {});
    TSqlQuery uq(&FNVConn->ucDL());
    for (const QString& log : tabele)
        for (uq.Open(u"SELECT * FROM %1 WHERE IDUnicOferta=:ID AND CodBare=:B AND Actiune=:A AND Obiect=:O"_s.arg(log),
                     {u"ID"_s, linie.IDUnicOferta, u"B"_s, linie.CodBare, u"A"_s, linie.Actiune, u"O"_s,
                      u""_s + linie.Obiect});
             !uq.Eof(); uq.Next())
            if (CitesteCampText(uq, u"Post"_s).toInt() == FNrPost) // older tables have neither post nor station
                citiri << TCitire{uq.FieldByName(u"Data"_s).AsDateTime(), uq.FieldByName(u"UserName"_s).AsString(),
                                  uq.FieldByName(u"Statie"_s).AsString()};
    return citiri;
}

int TDataModuleTalvikClient::NrTermopanDinCod() const {
    return CitesteCampText(*uqProfil, u"CodBare"_s).right(2).toInt();
}

int TDataModuleTalvikClient::ScrieInDomeniu(const TDomeniuCitire& domeniu, const QString& atribuiri,
                                            const QVariantList& valori) {
    int scrise = 0;
    for (const QString& tabel : domeniu.Tabele())
        scrise += FNVConn->ucDL().Execute(u"UPDATE %1 SET "_s.arg(tabel) + atribuiri + u" WHERE "_s +
                                              domeniu.ConditiePentru(tabel),
                                          domeniu.Valori + valori);
    return scrise;
}

void TDataModuleTalvikClient::PastreazaLocatiileTrecute(const TDomeniuCitire& domeniu) {
    for (const QString& tabel : domeniu.Tabele()) PastreazaLocatiileTrecute(domeniu, tabel);
}

void TDataModuleTalvikClient::PastreazaLocatiileTrecute(const TDomeniuCitire& domeniu, const QString& tabel) {
    const QString cheie = domeniu.Cheie.isEmpty() ? QString() : u", "_s + domeniu.Cheie;
    TSqlQuery uq(&FNVConn->ucDL());
    uq.Open(u"SELECT IDUnicOferta, CodUnicElement, Locatie, Locatie_user, DataLocatie, "
            "LocatiiTrecute%1 FROM %2 WHERE Locatie<>'' AND "_s.arg(cheie, tabel) +
                domeniu.ConditiePentru(tabel),
            domeniu.Valori);
    if (uq.IsEmpty()) return;

    TSqlCommand scrie(&FNVConn->ucDL());
    scrie.SetSQLText(u"UPDATE %1 SET LocatiiTrecute=:L WHERE IDUnicOferta=:ID AND CodUnicElement=:CU"_s.arg(tabel) +
                     (cheie.isEmpty() ? QString() : u" AND %1=:K"_s.arg(domeniu.Cheie)));
    TSqlParams& p = scrie.Params();
    p.SetValueCount(uq.RecordCount());
    const int marime = uq.Fields(5).Size();
    for (int i = 0; !uq.Eof(); uq.Next(), ++i) {
        p.ParamByName(u"L"_s).SetValueAt(
            i, CompuneLocatiiTrecute(uq.Fields(5).AsString(), uq.Fields(2).AsString(), uq.Fields(4).AsDateTime(),
                                     uq.Fields(3).AsString(),
                                     marime > 0 ? std::min(marime, MarimeLocatiiTrecute) : MarimeLocatiiTrecute));
        p.ParamByName(u"ID"_s).SetValueAt(i, uq.Fields(0).Value());
        p.ParamByName(u"CU"_s).SetValueAt(i, uq.Fields(1).Value());
        if (!cheie.isEmpty()) p.ParamByName(u"K"_s).SetValueAt(i, uq.Fields(6).Value());
    }
    scrie.Execute();
}

void TDataModuleTalvikClient::InregistreazaCitirea(const QStringList& raspunsuri) {
    const bool gasit = !FGasitProfile.isEmpty() && uqProfil->Active() && !uqProfil->IsEmpty();
    if (gasit && !FCitireBlocataPeUtilizator && !FRescanareBlocata && !UtilizatorFaraInregistrare()) {
        RepetaCatEBlocat([&] { ScrieCitirea(raspunsuri); });
        Proc_ExecutaSunetOK();
        if (PrintDocXAuto > 0) ExecutaPrintDoc(u"PRINTDOC"_s + QString::number(PrintDocXAuto));
    }
    // Commands may have come between the element's code and its answers.
    if (!CaleFisierBarcodeTXT.isEmpty())
        ScrieTextInFisier(gasit ? CitesteCampText(*uqProfil, u"CodBare"_s) : FCodBare,
                          QDir(CaleFisierBarcodeTXT).filePath(u"Barcode.txt"_s));
}

// A read or cancel that meets another device's may be refused as locked. Nothing of it is stored then, and it is tried again,
// for some seconds at most.
void TDataModuleTalvikClient::RepetaCatEBlocat(const std::function<void()>& scrie) {
    const QDeadlineTimer termen(std::chrono::seconds(5));
    for (;;) {
        try {
            return scrie();
        } catch (const ESqlError& e) {
            if (e.Kind() != skLocked) throw;
            // Who has begun a transaction around it repeats all of it.
            if (FNVConn->ucDL().InTransaction() || termen.hasExpired()) throw;
        }
    }
}

void TDataModuleTalvikClient::ScrieCitirea(const QStringList& raspunsuri) {
    const QString post = u"Post%1"_s.arg(FNrPost);
    const bool element = !FGasitFerAccTerm.isEmpty() && uqFerAccTerm->FindField(post) && !FerAccTerm_EsteDefect();
    const bool profilUnic = !FGasitProfileUnice.isEmpty() && uqProfileUnice->Active() &&
                            uqProfileUnice->FindField(post) && !ProfileUnice_EsteDefect();
    TDomeniiCitire domenii = DomeniiInregistrare();
    const bool dinFisier = profilUnic && domenii.DinFisierCNC;
    const TNecitite necitite = dinFisier ? CautaNecitite(domenii.ProfilUnic) : TNecitite{};

    // One time for all that the read marks and logs, by which a cancel finds it again.
    const TDateTime ora =
        dinFisier ? OraProprie(necitite.UltimaCitire) : OraIntreaga(DataDePeServer(), PasOra(FNVConn->ucDL()));
    QString atribuiri = u"%1=:U, %1Secundar=:U2, %1Data=:T, %1Statie=:S"_s.arg(post);
    const QString secundar = FNVConn->UserNameTalvikSecundar;
    QVariantList valori = {u"U"_s, FNVConn->UserNameTalvik, u"U2"_s, secundar.isEmpty() ? u"NO"_s : secundar};
    valori << u"T"_s << ora << u"S"_s << FNumeStatie;
    if (!FLocatie.isEmpty()) {
        atribuiri += u", Locatie=:L, DataLocatie=:T, Locatie_user=:U"_s;
        valori << u"L"_s << FLocatie;
    }
    const auto areColoana = [this](int intrebare) { // a question of length 0 has none
        return !uqIntrebariFormular->Locate(u"Numar"_s, intrebare) ||
               uqIntrebariFormular->FieldByName(u"Lungime"_s).AsInteger() > 0;
    };
    QString raspuns;
    QVariantList valoriRaspuns;
    if (!FGasitFerestre.isEmpty() && domenii.Individual)
        for (int i = 0; i < raspunsuri.size() && i < Post.SListNrIntreb.Count(); ++i)
            if (const auto numar = TextInIntreg(Post.SListNrIntreb[i]); numar && areColoana(*numar)) {
                raspuns += u", Raspuns%1=:R%1"_s.arg(*numar);
                valoriRaspuns << u"R%1"_s.arg(*numar) << raspunsuri[i];
            }

    // Posts of the chain that the element has skipped. A row that somebody has read keeps its reader.
    const auto scriePosturiAuto = [&](const TDomeniuCitire& domeniu, const TDataSet& rand) {
        if (domeniu.Tabel.isEmpty()) return;
        const auto acesta = std::find(ListaPosturiAuto.begin(), ListaPosturiAuto.end(), FNrPost);
        if (acesta == ListaPosturiAuto.end()) return;
        for (auto p = ListaPosturiAuto.begin(); p != acesta; ++p) {
            const QString anterior = u"Post%1"_s.arg(*p);
            if (CitesteCampText(rand, anterior) != u"NO"_s) continue;
            TDomeniuCitire necitite = domeniu;
            necitite.Conditie += u" AND %1='NO'"_s.arg(anterior);
            ScrieInDomeniu(necitite, u"%1='[auto]', %1Data=:T, %1Statie=:S"_s.arg(anterior),
                           {u"T"_s, ora, u"S"_s, FNumeStatie});
        }
    };
    const auto scrie = [&](const TDomeniuCitire& domeniu, const TDataSet& rand, const QString& suplimentar,
                           const QVariantList& valoriSuplimentare) {
        scriePosturiAuto(domeniu, rand);
        if (!FLocatie.isEmpty()) PastreazaLocatiileTrecute(domeniu);
        return ScrieInDomeniu(domeniu, atribuiri + suplimentar, valori + valoriSuplimentare);
    };
    if (ora != FOraUltimeiCitiri) FRanduriLog.clear();
    FOraUltimeiCitiri = ora;
    const QString cod = CitesteCampText(*uqProfil, u"CodBare"_s);
    int randuriLog = 0;
    const auto scrieInLog = [&](const TDataSet& rand) {
        TLinieLog linie = LinieLogElement(rand, u"InregistreazaCitirea"_s, u"OK"_s);
        linie.LogTime = ora;
        LogLocal(linie);
        ++randuriLog;
    };
    FNVConn->ucDL().AllOrNothing(
        [&] {
            if (element) {
                const int scrise = scrie(domenii.Element, *uqFerAccTerm, raspuns, valoriRaspuns);
                if (scrie(domenii.Rama, *uqFerAccTerm, {}, {}) + scrise > 0) scrieInLog(*uqFerAccTerm);
            }
            if (!profilUnic) return;
            const int marcate = scrie(domenii.ProfilUnic, *uqProfileUnice, {}, {});
            // Fewer than were unread: another device has just read the others. If it belongs to another program, the two reads
            // may have got the same time, and a cancel would take them for one.
            if (marcate < necitite.Numar) throw ESqlError(skLocked, {}, TS().rsAltDispozitivCitesteInFisierulCNC);
            if (marcate > 0) scrieInLog(*uqProfileUnice);
        },
        [&] { return randuriLog > 0 && RanduriInLog(cod, ora) >= FRanduriLog[cod] + randuriLog; });
    FRanduriLog[cod] += randuriLog;
    if (necitite.Numar > 0) FCitireInFisier = {ora, FNVConn->UserNameTalvik, FNumeStatie};
}

// Finds the profiles that a read is to mark in its cutting file, leaving out those of other files with the same numbers, and
// limits the read to them.
TDataModuleTalvikClient::TNecitite TDataModuleTalvikClient::CautaNecitite(TDomeniuCitire& fisier) {
    const QString post = u"Post%1"_s.arg(FNrPost);
    fisier.Conditie += u" AND %1='NO'"_s.arg(post);
    QStringList citiri;
    for (const QString& tabel : fisier.Tabele())
        citiri << u"SELECT %1Data FROM %2 WHERE NrFisierCNC=:D3 AND %1Data BETWEEN :T1 AND :T2"_s.arg(post, tabel);
    const QString coloane =
        u"NrUnicProfil, CodBare, (SELECT MAX(%1Data) FROM (%2) Citiri)"_s.arg(post, citiri.join(u" UNION ALL "_s));
    // Each read gets a time of its own, also after cancelled ones, so many at once run ahead of the clock. Times still later are
    // from before the clock was set back.
    const TDateTime acum = DataDePeServer();
    const QVariantList recente = {u"T1"_s, acum - UnMinut, u"T2"_s, acum + 30 * UnMinut};
    const QString scanat = CitesteCampText(*uqProfil, u"CodBare"_s);
    bool necitit = false;
    QStringList numere;
    TDateTime ultima;
    TSqlQuery uq(&FNVConn->ucDL());
    for (const QString& tabel : fisier.Tabele())
        for (uq.Open(u"SELECT %1 FROM %2 WHERE "_s.arg(coloane, tabel) + fisier.ConditiePentru(tabel),
                     fisier.Valori + recente);
             !uq.Eof(); uq.Next()) {
            numere << uq.Fields(0).AsString();
            necitit = necitit || uq.Fields(1).AsString() == scanat;
            ultima = uq.Fields(2).AsDateTime();
        }
    if (!necitit && CitesteCampText(*uqProfileUnice, post) == u"NO"_s)
        CautaProfileUnice(); // it has been read since it was looked up
    // Most reads mark the scanned profile alone, or nothing when it was read before: they need no look at the optimisations.
    if (numere.size() > (necitit ? 1 : 0) && ScoateAlteFisiere(fisier))
        numere = ValoriColoana(fisier, u"NrUnicProfil"_s);
    if (numere.isEmpty())
        fisier = {}; // all have been read before
    else
        fisier.Conditie += u" AND NrUnicProfil IN (%1)"_s.arg(numere.join(u','));
    return {int(numere.size()), ultima};
}

// A time that no other read in the cutting file has: a cancel tells them apart by it. Reads under way aren't in the database
// yet, so this program's sessions share a list of the times that they have taken.
TDateTime TDataModuleTalvikClient::OraProprie(TDateTime ultimaDinFisier) {
    static std::mutex mutex;
    static std::set<std::pair<QString, TDateTime>> luate;
    const int pas = PasOra(FNVConn->ucDL());
    const auto urmatoarea = [pas](TDateTime ora) { return OraIntreaga(ora + pas / MsPeZi, pas); };
    const TDateTime acum = OraIntreaga(DataDePeServer(), pas);
    const QString fisier = u"%1 %2"_s.arg(FNrPost).arg(CitesteCampText(*uqProfil, u"NrFisierCNC"_s));

    const std::lock_guard lock(mutex);
    std::erase_if(luate, [&](const auto& luata) { return luata.second < acum - UnMinut; });
    TDateTime ora = std::max(acum, urmatoarea(ultimaDinFisier));
    while (!luate.emplace(fisier, ora).second) ora = urmatoarea(ora);
    return ora;
}

// How many log rows this user's reads of a code at this station and time have. The sessions of one server share process
// and computer, and many of them their post.
int TDataModuleTalvikClient::RanduriInLog(const QString& cod, TDateTime ora) {
    const QString tabel = TabelLog(ora);
    if (tabel.isEmpty()) return 0;
    TSqlQuery uq(&FNVConn->ucDL());
    uq.Open(u"SELECT COUNT(*) FROM %1 WHERE UserName=:U AND Actiune='InregistreazaCitirea' AND IDUnicOferta=:ID AND "
            "CodBare=:B AND Data=:D AND Post=:N AND Statie=:S AND ProcessId=:P AND ComputerName=:C"_s.arg(tabel),
            ValoriProfil() + QVariantList{u"U"_s, FNVConn->UserNameTalvik, u"B"_s, cod, u"D"_s, ora, u"N"_s, FNrPost,
                                          u"S"_s, u""_s + FNumeStatie.left(20), u"P"_s, FProcessId, u"C"_s,
                                          FComputerName.left(50)});
    return uq.Fields(0).AsInteger();
}
