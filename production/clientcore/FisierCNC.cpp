// Which profiles of the scanned one's cutting file a read marks besides it, and which of these a cancel takes back.
#include "production/clientcore/FisierCNC.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlError.h"
#include "platform/sql/SqlQuery.h"

#include <set>

namespace {
constexpr int PrimulProfilFaraOrdine = 9000; // profiles numbered from here on stand outside the cutting order
constexpr int LuniFisierCNC = 6;             // the orders of one cutting file go into production within that time
constexpr double OraSiJumatate = 1 / 16.0;
} // namespace

// ---- The file

QStringList TDataModuleTalvikClient::BlocheazaFisierulCNC() const {
    if (!Post.swBifeazaInOptimizare) return {};
    const TField &numar = uqProfil->FieldByName(u"NrFisierCNC"_s), &opti = uqProfil->FieldByName(u"NrOpti"_s);
    if (numar.AsInteger() == 0) return {};
    // One lock for all files of a number: a read can reach into several. MySQL locks all rows that it looks at.
    const QString sql = FNVConn->ucDL().Kind() == svPostgreSQL
                            ? u"SELECT pg_advisory_xact_lock(:F) FROM %1 WHERE %2 LIMIT 1"_s
                            : u"UPDATE %1 SET NrOpti=NrOpti WHERE %2"_s;
    const QString fisier = u"NrFisierCNC=:F AND COALESCE(NrOpti, -1)=COALESCE(:O, -1)"_s;
    QStringList tabele = opti.IsNull() ? QStringList() : TabeleAniVecini(FGasitProfile);
    tabele << FGasitProfile;
    tabele.sort(); // always the same order: two that meet never wait for each other
    tabele.removeIf([&](const QString& tabel) {
        return FNVConn->ucDL().Execute(sql.arg(tabel, fisier), {u"F"_s, numar.Value(), u"O"_s, opti.Value()}) == 0;
    });
    return tabele;
}

// The others of the file up to the scanned profile were cut before it. File 0 is none.
bool TFisierCNC::SeMarcheaza(const TDataModuleTalvikClient& modul) {
    const auto profil = [&](const QString& camp) { return modul.uqProfil->FieldByName(camp).AsInteger(); };
    return modul.Post.swBifeazaInOptimizare && profil(u"NrFisierCNC"_s) != 0 &&
           profil(u"NrUnicProfil"_s) < PrimulProfilFaraOrdine;
}

// Every machine numbers its cutting files by itself: what another optimisation has put into a file of the same number
// does not belong to this one. Optimisations are numbered anew each month, and a machine's files perhaps each year: a
// file of long ago can have both numbers. Around New Year a file holds profiles of two years.
TFisierCNC::TFisierCNC(TDataModuleTalvikClient& modul)
    : dm(modul), FCon(modul.NVConn().ucDL()), FPost(u"Post%1"_s.arg(modul.NrPost())) {
    const QStringList tabele = dm.BlocheazaFisierulCNC();
    const QString profile = dm.FGasitProfile.chopped(4); // without the year
    FProfile = {dm.FGasitProfileUnice,
                u"NrFisierCNC=:D3 AND NrUnicProfil<%2 AND COALESCE(CodBare, '') NOT IN "
                "(SELECT CodBare FROM %1{an} WHERE NrFisierCNC=:D3 AND NrOpti<>:D4)"_s.arg(profile)
                    .arg(PrimulProfilFaraOrdine),
                {u"D3"_s, dm.uqProfil->FieldByName(u"NrFisierCNC"_s).Value(), u"D4"_s,
                 dm.uqProfil->FieldByName(u"NrOpti"_s).Value()},
                u"IDUnicProfil"_s};
    if (const TField& data = dm.uqProfileUnice->FieldByName(u"Data"_s); !data.IsNull()) {
        FProfile.Conditie += u" AND (Data IS NULL OR Data BETWEEN :D6 AND :D7)"_s;
        FProfile.Valori << u"D6"_s << data.AsDateTime().AddMonths(-LuniFisierCNC) << u"D7"_s
                        << data.AsDateTime().AddMonths(LuniFisierCNC);
    }
    for (const QString& tabel : dm.TabeleAniVecini(dm.FGasitProfileUnice))
        if (tabele.contains(profile + tabel.right(4))) FProfile.AltiAni << tabel;
}

// Leaves out the orders that another cutting file of the same numbers lists: these profiles may be its own.
TDomeniuCitire TFisierCNC::FaraAlteFisiere(TDomeniuCitire profile) const {
    const QString oferta = CitesteCampText(*dm.uqProfileUnice, u"CodUnicOferta"_s);
    int aleOfertei = 0;
    QStringList dinAltele;
    for (const QStringList& oferte : OferteInFisiere())
        if (oferte.contains(oferta))
            ++aleOfertei;
        else
            dinAltele += oferte;
    if (aleOfertei > 1) { // nothing tells which of them the scanned profile is from: it stands for itself alone
        const TDomeniuCitire profil = dm.DomeniiElement().ProfilUnic;
        profile.Conditie += u" AND "_s + profil.Conditie;
        profile.Valori += profil.Valori;
        return profile;
    }
    dinAltele.removeIf([](const QString& cod) { return cod.toInt() <= 0; });
    if (!dinAltele.isEmpty()) profile.Conditie += u" AND CodUnicOferta NOT IN (%1)"_s.arg(dinAltele.join(u','));
    return profile;
}

// Cutting files of different months can agree in both numbers, but each optimisation lists its orders. Returns a list
// for each file that has the scanned profile's numbers, mostly for one, and none where the table is too old for it.
QList<QStringList> TFisierCNC::OferteInFisiere() const {
    const QStringList tabele = dm.TabeleOptimizari();
    if (tabele.isEmpty()) return {};
    QStringList selectii;
    for (const QString& tabel : tabele)
        selectii << u"SELECT %1 FROM %2 WHERE NrFisierCNC=:F AND NrOpti=:O"_s.arg(dm.ColoanaOferte(tabel), tabel);
    TSqlQuery uq(&FCon);
    try {
        FCon.AllOrNothing([&] { // a failure must not end the transaction around it
            uq.Open(selectii.join(u" UNION ALL "_s), {u"F"_s, dm.uqProfil->FieldByName(u"NrFisierCNC"_s).Value(),
                                                      u"O"_s, dm.uqProfil->FieldByName(u"NrOpti"_s).Value()});
        });
    } catch (const ESqlError& e) {
        if (EsteConexiunePierduta(e)) throw;
        dm.NVConn().TableExists_DL(tabele.front(), true); // one may have been removed since the day's list was read
        return dm.TabeleOptimizari() == tabele ? QList<QStringList>() : OferteInFisiere();
    }
    QList<QStringList> liste;
    for (; !uq.Eof(); uq.Next()) liste << uq.Fields(0).AsString().split(u'|', Qt::SkipEmptyParts);
    return liste;
}

// ---- A read

TDomeniuCitire TFisierCNC::NecititeDinainte(TDateTime& ora) const {
    const TDomeniuCitire profil = dm.DomeniiElement().ProfilUnic;
    TDomeniuCitire necitite = FProfile;
    necitite.Conditie += FaraDefect + u" AND NrUnicProfil<=:D5 AND %1='NO'"_s.arg(FPost);
    necitite.Valori << u"D5"_s << dm.uqProfil->FieldByName(u"NrUnicProfil"_s).Value();
    // Many reads at once run ahead of the clock, and at the end of summer time it goes back by an hour. Times still
    // later are mistakes.
    const QVariantList recente = {u"T1"_s, ora, u"T2"_s, ora + OraSiJumatate};
    int numar = 0;
    TSqlQuery uq(&FCon);
    for (const QString& tabel : necitite.Tabele()) {
        uq.Open(u"SELECT COUNT(*), (SELECT MAX(%1Data) FROM %2 WHERE NrFisierCNC=:D3 AND %1Data BETWEEN :T1 AND :T2) "
                "FROM %2 WHERE %3 AND NOT (%4)"_s.arg(FPost, tabel, necitite.ConditiePentru(tabel), profil.Conditie),
                necitite.Valori + profil.Valori + recente);
        numar += uq.Fields(0).AsInteger();
        ora = std::max(ora, OraStocata(FCon, uq.Fields(1).AsDateTime(), 1));
    }
    // Mostly there are none, and no need to look at the optimisations.
    return numar == 0 ? TDomeniuCitire() : FaraAlteFisiere(necitite);
}

// ---- A cancel

void TFisierCNC::AnuleazaCitirile() const {
    // PostgreSQL keeps moments. Of the hour that comes twice, at the end of summer time, we know the local time only.
    const QString ora = (FCon.Kind() == svPostgreSQL ? u"CAST(%1Data AS TIMESTAMP)"_s : u"%1Data"_s).arg(FPost);
    TDomeniuCitire anulate = FProfile;
    QStringList conditii;
    for (const TCitire& c : CitirileProfilului()) {
        const QString n = QString::number(conditii.size());
        conditii << u"(%1=:DT%3 AND %2=:DU%3 AND %2Statie=:DS%3)"_s.arg(ora, FPost, n);
        anulate.Valori << u"DT"_s + n << c.Ora << u"DU"_s + n << c.User << u"DS"_s + n << u""_s + c.Statie;
    }
    if (conditii.isEmpty()) return;
    anulate.Conditie += u" AND (%1)"_s.arg(conditii.join(u" OR "_s));
    if (dm.ValoriColoana(anulate, u"NrUnicProfil"_s).isEmpty()) return; // mostly there are none
    PredaMarcajele(anulate);
    dm.AnuleazaMarcajele(anulate);
}

// The scanned profile's reads that have marked profiles at this post, as the log has them. The last one is known also
// where there is no log.
QList<TFisierCNC::TCitire> TFisierCNC::CitirileProfilului() const {
    QList<TCitire> citiri;
    if (!dm.FCitireInFisier.Ora.IsZero()) citiri << dm.FCitireInFisier;
    const QString tabel = dm.TabelLog(dm.DataDePeServer());
    if (tabel.isEmpty()) return citiri;
    const QStringList tabele = dm.TabeleAniVecini(tabel) + QStringList{tabel};
    // A scan also logs the window, under the window's name.
    const auto linie = dm.LinieLogElement(*dm.uqProfileUnice, u"InregistreazaCitirea"_s, {});
    TSqlQuery uq(&FCon);
    for (const QString& log : tabele)
        for (uq.Open(u"SELECT * FROM %1 WHERE IDUnicOferta=:ID AND CodBare=:B AND Actiune=:A AND Obiect=:O"_s.arg(log),
                     {u"ID"_s, linie.IDUnicOferta, u"B"_s, linie.CodBare, u"A"_s, linie.Actiune, u"O"_s,
                      u""_s + linie.Obiect});
             !uq.Eof(); uq.Next())
            if (CitesteCampText(uq, u"Post"_s).toInt() == dm.NrPost()) // older tables have neither post nor station
                citiri << TCitire{uq.FieldByName(u"Data"_s).AsDateTime(), uq.FieldByName(u"UserName"_s).AsString(),
                                  uq.FieldByName(u"Statie"_s).AsString()};
    return citiri;
}

// A profile that a cancelled scan had marked was cut all the same if one further on in the file has been scanned since.
// Gives it the mark of the first such scan, whose own cancel then takes it back.
void TFisierCNC::PredaMarcajele(const TDomeniuCitire& anulate) const {
    const TDomeniuCitire fisier = FaraAlteFisiere(FProfile);
    // As text, PostgreSQL's times also tell the first from the second pass of the hour that comes twice.
    const QString ora = (FCon.Kind() == svPostgreSQL ? u"CAST(%1Data AS TEXT)"_s : u"%1Data"_s).arg(FPost);
    QStringList marcaje; // those without a station are no scans, but the supervisors' console's
    for (const QString& tabel : fisier.Tabele())
        marcaje << u"SELECT %1Data, NrUnicProfil, CASE WHEN %2 THEN 1 ELSE 0 END, %1, %1Secundar, %1Statie, %3 FROM %4 "
                   "WHERE %1 NOT IN ('NO', '[auto]') AND %1Statie IS NOT NULL AND %5"_s.arg(
                       FPost, anulate.ConditiePentru(tabel), ora, tabel, fisier.ConditiePentru(tabel));
    std::set<int> ramase; // numbers of the cancelled scans' profiles, until a later scan takes them over
    TSqlQuery uq(&FCon);
    for (uq.Open(marcaje.join(u" UNION ALL "_s) + u" ORDER BY 1"_s, anulate.Valori + fisier.Valori); !uq.Eof();
         uq.Next()) {
        const int nr = uq.Fields(1).AsInteger();
        if (uq.Fields(2).AsInteger() != 0) {
            ramase.insert(nr);
            continue;
        }
        const auto preluate = ramase.lower_bound(nr);
        if (preluate == ramase.begin()) continue;
        ramase.erase(ramase.begin(), preluate);
        TDomeniuCitire predate = anulate;
        predate.Conditie += u" AND NrUnicProfil<%1 AND %2Data<:T"_s.arg(nr).arg(FPost);
        dm.ScrieInDomeniu(predate, AtribuiriCitire(FPost),
                          {u"U"_s, uq.Fields(3).Value(), u"U2"_s, uq.Fields(4).Value(), u"S"_s, uq.Fields(5).Value(),
                           u"T"_s, uq.Fields(6).Value()});
    }
}
