// Stored bar optimisations as they touch the stock and the orders: adding to the stock, undoing an optimisation, and an
// order's share of the bars that were really cut.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/definitions/orders/OptiProfileBaza.h"
#include "design/definitions/orders/ScripturiTabele.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/offers/RandSQL.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "platform/base/Check.h"

namespace {

// ---- The stock ----

// Appends a row of the stock and leaves it unposted.
void AdaugaRand(TDataSet& stoc, const TAddProfilInStocOpti_Params& profil) {
    stoc.Append();
    ScrieCampText(stoc, u"SerieProfile"_s, profil.SerieProfile);
    ScrieCampText(stoc, u"Cod"_s, profil.Cod);
    ScrieCampText(stoc, u"Culoare"_s, profil.Culoare.CuloareCompleta());
    ScrieCampText(stoc, u"CulBaza"_s, profil.Culoare.Baza);
    ScrieCampText(stoc, u"CulAplInt"_s, profil.Culoare.AplInt);
    ScrieCampText(stoc, u"CulAplExt"_s, profil.Culoare.AplExt);
    ScrieCampText(stoc, u"CulAplFlt"_s, profil.Culoare.AplFlt);
    ScrieCampText(stoc, u"SufixCod"_s, profil.SufixCod);
    ScrieCampText(stoc, u"Denumire"_s, profil.Denumire);
    ScrieCampText(stoc, u"Bara"_s, profil.Bara ? u"X"_s : u""_s);
    stoc.FieldByName(u"NrBucati"_s).SetAsInteger(profil.NrBuc);
    stoc.FieldByName(u"Lung"_s).SetValue(profil.Lung);
}

void AdaugaRand(TDataSet& stoc, const TListaProfile& lista, const TOptimizat& bara) {
    AdaugaRand(stoc, {lista.Serie, lista.Cod, lista.Culoare, lista.SufixCod, lista.Denumire, 1, bara.Lung, bara.Bara});
}

bool CautaRest(TDataSet& resturi, qint64 idRest, qint64 idInStoc) {
    return (idRest > 0 && resturi.Locate(u"IDRest"_s, idRest)) || (idInStoc > 0 && resturi.Locate(u"ID"_s, idInStoc));
}

void StergeResturileRezultate(TDataSet& resturi, const TOptimizat& bara) {
    if (!bara.swCeARamasEsteRest) return;
    if (CautaRest(resturi, bara.IDRestRezultat, bara.ID_InStocRestRezultat)) resturi.Delete();
    if (bara.swRestulSeTaieInDoua && CautaRest(resturi, bara.IDRest2Rezultat, bara.ID_InStocRest2Rezultat))
        resturi.Delete();
}

void DaInapoiBara(TDataSet& stoc, const TListaProfile& lista, const TOptimizat& bara) {
    if (stoc.Locate(u"Cod;Culoare;Lung;SufixCod;Bara"_s,
                    {lista.Cod, lista.CuloareCompleta(), bara.Lung, lista.SufixCod, u"X"_s})) {
        stoc.Edit();
        stoc.FieldByName(u"NrBucati"_s).SetAsInteger(ValoareCampInt(stoc, u"NrBucati"_s) + 1);
    } else {
        AdaugaRand(stoc, lista, bara);
    }
    stoc.Post();
}

// Remnants that are managed by hand stay in stock while in use, with a mark; others were taken out.
void DaInapoiRestul(TDataSet& resturi, const TListaProfile& lista, const TOptimizat& rest, bool gestiuneManuala) {
    if (!gestiuneManuala) {
        AdaugaRand(resturi, lista, rest);
        ScrieCampText(resturi, u"GrupaSertarRest"_s, lista.Setari.GrupaSertarRest);
        for (const auto& [camp, valoare] : {std::pair(u"SertarRest"_s, rest.SertarRestIntrat),
                                            {u"CodCicluProdSertarRest"_s, rest.CodCicluProdRestIntrat},
                                            {u"NrFisierCNCSertarRest"_s, rest.NrFisierCNCRestIntrat},
                                            {u"VechimeRest"_s, rest.VechimeRestIntrat}})
            resturi.FieldByName(camp).SetAsInteger(valoare);
        resturi.FieldByName(u"IDRest"_s).SetAsLargeInt(rest.IDRestIntrat);
        resturi.Post();
    } else if (CautaRest(resturi, rest.IDRestIntrat, rest.ID_InStoc)) {
        resturi.Edit();
        ScrieCampText(resturi, u"RestFolosit"_s, u""_s);
        resturi.FieldByName(u"FolositInCicluProd"_s).Clear();
        resturi.Post();
    }
}

// Optimisations are numbered anew each month, and each machine numbers its cutting files by itself: another optimisation can
// have both numbers. Returns the condition that leaves out the orders that only such ones have cut; mostly it is empty.
QString FaraAlteOptimizari(TDateLoc& dateLoc, TDateTime azi, const QVariantList& numere) {
    QSet<int> dinAceasta, dinAltele; // unique codes of orders
    TSqlQuery uq(&dateLoc.ucDL);
    for (TDateTime luna = azi; luna.Year() >= azi.Year() - 1; luna = luna.AddMonths(-1)) {
        const QString tabel = TDateLoc::NumeTabelOptimizari(luna);
        if (!dateLoc.TableExists(tabel, luna == azi)) continue;
        uq.Open(u"SELECT CoduriUniceOferta FROM %1 WHERE NrOpti=:NrOpti AND NrFisierCNC=:NrFisierCNC"_s.arg(tabel),
                numere);
        if (uq.IsEmpty()) continue;
        for (const QString& cod : uq.Fields(0).AsString().split(u'|', Qt::SkipEmptyParts))
            (tabel == dateLoc.FsNumeTabelOptimizari ? dinAceasta : dinAltele) << cod.toInt();
    }
    QStringList coduri, oferte;
    for (const int cod : dinAltele - dinAceasta) coduri << QString::number(cod);
    for (const TDateTime an : {azi, azi.AddMonths(-12)}) {
        const QString tabel = TDateLoc::NumeTabelOferte(an);
        if (coduri.isEmpty() || !dateLoc.TableExists(tabel)) continue;
        for (uq.Open(u"SELECT IDUnicOferta FROM %1 WHERE CodUnicOferta IN (%2)"_s.arg(tabel, coduri.join(u',')));
             !uq.Eof(); uq.Next())
            oferte << uq.Fields(0).AsString();
    }
    return oferte.isEmpty() ? QString() : u" AND NOT "_s + FiltruIDUnicOfertaDinLista(oferte, 499);
}

void StergeDinProductie(TDateLoc& dateLoc, IDateNVTalvik* productie, int nrOpti, int nrFisierCNC) {
    if (!productie || !productie->BazaTalvikExista()) return;
    const QVariantList numere = {u"NrOpti"_s, nrOpti, u"NrFisierCNC"_s, nrFisierCNC};
    const TDateTime azi = dateLoc.DataDePeServer();
    const QString faraAltele = FaraAlteOptimizari(dateLoc, azi, numere);
    for (const int an : {azi.Year(), azi.Year() - 1}) {
        const QString tabel = productie->NumeTabelProfileAn(an);
        if (!productie->TableExists(tabel)) continue;
        dateLoc.ucDL.Execute(u"DELETE FROM "_s + tabel +
                                 u" WHERE NrOpti=:NrOpti AND NrFisierCNC=:NrFisierCNC AND NOT NrRama IS NULL"_s +
                                 faraAltele,
                             numere);
    }
}

// ---- An order's share of the bars ----

constexpr int LuniDeOptimizari = 6;
using TArticol = std::pair<QString, QString>; // code, colour

TDateTime DataServerului(TSqlConnection& con) {
    if (con.Kind() == svSQLite) return TDateTime::Now();
    TSqlQuery acum(&con);
    acum.Open(con.Kind() == svSQLServer ? u"SELECT GETDATE() AS D"_s : u"SELECT NOW() AS D"_s);
    return acum.Fields(0).AsDateTime();
}

// Returns the query for the recent optimisations that cut pieces of the offer; empty when those months have no tables.
QString OptimizarileOfertei(int codUnicOferta, TDateTime azi, const TTableExists& exista) {
    QStringList selectii;
    for (int luni = 0; luni < LuniDeOptimizari; luni++) {
        const QString tabel = TDateLoc::NumeTabelOptimizari(azi.AddMonths(-luni));
        if (exista(tabel, luni == 0))
            selectii << u"SELECT Opti, NrOpti, OptiPrExOpti, '"_s + tabel + u"' AS TableN FROM "_s + tabel +
                            u" WHERE CoduriUniceOferta LIKE '%|"_s + QString::number(codUnicOferta) + u"|%'"_s;
    }
    return selectii.join(u" UNION ALL "_s);
}

// Returns the metres of the list's bars that fall to the offer, by its share of the cut length. cuExcluse: the pieces that
// were cut outside the optimisation count too.
std::optional<double> ParteaOfertei(const TListaProfile& lista, int codUnicOferta, bool cuExcluse) {
    if (lista.Opti.empty()) return {};
    const std::vector<TDeOptimizat>& dePePrimaBara = lista.Opti.front().Profile;
    if (dePePrimaBara.empty() && (!cuExcluse || lista.ExOpti.empty())) return {};

    double folosit = 0, taiat = 0; // m, mm
    std::map<int, double> peOferta;
    const auto numara = [&](const TDeOptimizat& piesa) {
        taiat += piesa.LungTaiere;
        peOferta[piesa.CodUnicOferta] += piesa.LungTaiere;
    };
    for (const TOptimizat& bara : lista.Opti) {
        folosit += bara.Lung / 1000.0;
        if (bara.swCeARamasEsteRest && !lista.boolOptiPtConsum()) folosit -= bara.LungRamas / 1000;
        std::ranges::for_each(bara.Profile, numara);
    }
    if (cuExcluse) {
        for (const TDeOptimizat& piesa : lista.ExOpti) folosit += piesa.LungTaiere / 1000;
        std::ranges::for_each(lista.ExOpti, numara);
    }
    if (taiat <= 0 || !peOferta.contains(codUnicOferta)) return {};

    const auto parte = [&](double lungime) { return RoundTo(lungime / taiat * folosit, -2); };
    if (dePePrimaBara.empty() || dePePrimaBara.front().CodUnicOferta != codUnicOferta)
        return parte(peOferta[codUnicOferta]);
    double aleAltora = 0; // the owner of the first piece takes what rounding leaves
    for (const auto& [oferta, lungime] : peOferta)
        if (oferta != codUnicOferta) aleAltora += parte(lungime);
    return folosit - aleAltora;
}

std::map<TArticol, double> ConsumDinOptimizari(TDataSet& optimizari, int codUnicOferta, TCacheOptimizari& cache,
                                               QStringList* log) {
    bool exclusePeBare = false; // a later optimisation took the pieces that the others left out
    for (optimizari.First(); !optimizari.Eof(); optimizari.Next())
        exclusePeBare |= !ValoareCampText(optimizari, u"OptiPrExOpti"_s).isEmpty();

    std::map<TArticol, double> consum;
    for (optimizari.First(); !optimizari.Eof(); optimizari.Next()) {
        const QString cheie =
            ValoareCampText(optimizari, u"TableN"_s) + u"."_s + ValoareCampText(optimizari, u"NrOpti"_s);
        try {
            if (!cache.GetOpti(cheie)) cache.Add(cheie, optimizari.FieldByName(u"Opti"_s).AsBytes());
        } catch (const Exception& e) {
            if (log) *log << u"Ajustare consum: "_s + e.Message();
            continue;
        }
        for (const TListaProfile& lista : *cache.GetOpti(cheie))
            if (const auto metri = ParteaOfertei(lista, codUnicOferta, !exclusePeBare))
                consum[{lista.Cod, lista.CuloareCompleta()}] += *metri;
    }
    return consum;
}

// Scales the rows of each article so that they add up to its real consumption.
void Repartizeaza(TDataSet& randuri, const std::map<TArticol, double>& real) {
    randuri.SetIndexFieldNames({});
    const TField &cod = randuri.FieldByName(u"CodSimplu"_s), &culoare = randuri.FieldByName(u"Culoare"_s);
    TField& cantitate = randuri.FieldByName(u"Cantitate"_s);
    std::map<TArticol, double> calculat;
    for (randuri.First(); !randuri.Eof(); randuri.Next())
        calculat[{cod.AsString(), culoare.AsString()}] += cantitate.AsFloat();

    for (randuri.First(); !randuri.Eof(); randuri.Next()) {
        const TArticol articol{cod.AsString(), culoare.AsString()};
        if (!real.contains(articol) || calculat[articol] == 0) continue;
        randuri.Edit();
        cantitate.SetAsFloat(cantitate.AsFloat() * real.at(articol) / calculat[articol]);
        randuri.Post();
    }
}

} // namespace

void TFunctiiNV::AddProfilInStocOpti(TDataSet& stoc, const TAddProfilInStocOpti_Params& params) {
    const TDateTime acum = DateLoc().DataDePeServer();
    AdaugaRand(stoc, params);
    stoc.FieldByName(u"DataCreare"_s).SetAsDateTime(acum);
    stoc.Post();
}

void TFunctiiNV::StergeCompletOptimizarea(int nrOpti, int nrFisierCNC, const std::vector<TListaProfile>& listaProfile,
                                          TDataSet* uds, TDataSet* udsResturi, int nrStoc, int nrStocResturi,
                                          const std::function<void()>& inregActiune) {
    NV_CHECK(uds);
    TDateLoc& dateLoc = DateLoc();
    TDataSet& resturi = udsResturi ? *udsResturi : *uds;
    const bool gestiuneManuala = Setari().Read_GestiuneManualaResturi(nrStocResturi > 0 ? nrStocResturi : nrStoc);
    const auto* peServer = dynamic_cast<TSqlDataSet*>(uds);

    (peServer ? *peServer->Connection() : dateLoc.ucDL).AllOrNothing([&] {
        for (const TListaProfile& lista : listaProfile)
            for (const TOptimizat& bara : lista.Opti) StergeResturileRezultate(resturi, bara);
        for (const TListaProfile& lista : listaProfile)
            for (const TOptimizat& bara : lista.Opti)
                bara.Bara ? DaInapoiBara(*uds, lista, bara) : DaInapoiRestul(resturi, lista, bara, gestiuneManuala);
        if (!listaProfile.empty()) StergeDinProductie(dateLoc, FNVEng->DateNVTalvik(), nrOpti, nrFisierCNC);

        const QVariantList optimizarea{u"NrOpti"_s, nrOpti, u"FisierOpti"_s, dateLoc.FsNumeTabelOptimizari};
        dateLoc.ucDL.Execute(u"DELETE FROM "_s + NumeSQL(dateLoc.FsNumeTabelOptimizari) + u" WHERE NrOpti=:NrOpti"_s,
                             optimizarea);
        dateLoc.ucDL.Execute(u"DELETE FROM Optimizari_Detalii WHERE FisierOpti=:FisierOpti AND NrOpti=:NrOpti"_s,
                             optimizarea);
        if (inregActiune) inregActiune();
    });
}

void TFunctiiNV::AjusteazaConsumCuOptimizariFinale_ResturiIncluse(TDataSet& cdsConsDeAjustat, int codUnicOferta,
                                                                  QStringList* log, TCacheOptimizari* cacheOpti,
                                                                  TSqlConnection* conexiune,
                                                                  const TTableExists& tableExists) {
    const TTableExists inBazaLocala = [this](const QString& tabel, bool proaspat) {
        return DateLoc().TableExists(tabel, proaspat);
    };
    const QString sql =
        OptimizarileOfertei(codUnicOferta, conexiune ? DataServerului(*conexiune) : DateLoc().DataDePeServer(),
                            tableExists ? tableExists : inBazaLocala);
    if (sql.isEmpty()) return;
    TSqlQuery optimizari(conexiune ? conexiune : &DateLoc().ucDL);
    optimizari.Open(sql);
    TCacheOptimizari cachePropriu;
    Repartizeaza(cdsConsDeAjustat,
                 ConsumDinOptimizari(optimizari, codUnicOferta, cacheOpti ? *cacheOpti : cachePropriu, log));
}
