// Towards production: the lock that keeps two users from optimising on one stock, the drawer of a cut piece, the bar codes
// of a window's profiles.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/DateNVTalvikIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/orders/OptiProfileBaza.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

#include <numeric>
#include <set>

namespace {

constexpr int DreptIgnoraOptimizarea = 24;

// The row of "Variabile" that names who optimises on the stock.
QString CodLacat(int nrStoc) { return u"SeOptimizeaza"_s + FormatFloat(u"00"_s, nrStoc); }

void ScrieLacatul(TSqlConnection& con, int nrStoc, const QString& detinator) {
    con.Execute(u"UPDATE Variabile SET Valoare=:Valoare WHERE Cod=:Cod"_s,
                {u"Valoare"_s, detinator, u"Cod"_s, CodLacat(nrStoc)});
}

// Returns nothing while the stock has no row.
std::optional<QString> Detinator(TSqlConnection& con, int nrStoc) {
    TSqlQuery lacat(&con);
    lacat.Open(u"SELECT Cod, Valoare FROM Variabile WHERE Cod=:Cod"_s, {u"Cod"_s, CodLacat(nrStoc)});
    if (lacat.IsEmpty()) return {};
    return ValoareCampText(lacat, u"Valoare"_s);
}

// Marks the bars of these profiles as used by an optimisation from now on. Returns false, and marks none, when another has
// taken some of them within the last two minutes; of two that ask at once, the server lets one wait for the other's marks.
bool IaBarele(TDateLoc& dateLoc, int nrStoc, const std::vector<TListaProfile>& profile) {
    struct TSuntLuate {};
    const TDateTime recent = dateLoc.DataDePeServer() - 2.0 / (24 * 60);
    const QString tabel = TDateLoc::NumeTabelStocProfile(std::max(nrStoc, 1)),
                  barele = u" WHERE Bara='X' AND Cod=:Cod AND COALESCE(Culoare, '')=:Culoare AND "
                           "COALESCE(SufixCod, '')=:Sufix"_s;
    std::set<QStringList> chei; // everybody takes them in the same order
    for (const TListaProfile& profil : profile)
        if (!profil.Setari.IgnoraMsgFolosit)
            chei.insert({u""_s + profil.Cod, u""_s + profil.CuloareCompleta(), u""_s + profil.SufixCod});
    TSqlConnection& con = dateLoc.ucDLUpdateOpti;
    try {
        con.AllOrNothing([&] {
            for (const QStringList& cheie : chei) {
                const QVariantList valori{u"Cod"_s,   cheie[0], u"Culoare"_s, cheie[1],
                                          u"Sufix"_s, cheie[2], u"Recent"_s,  recent};
                const int luate =
                    con.Execute(u"UPDATE %1 SET OptiTime=%2%3 AND (OptiTime IS NULL OR OptiTime<=:Recent)"_s.arg(
                                    tabel, dateLoc.FSQL_NOW, barele),
                                valori);
                TSqlQuery toate(&con);
                toate.Open(u"SELECT COUNT(*) FROM "_s + tabel + barele, valori.first(6));
                if (luate < toate.Fields(0).AsInteger()) throw TSuntLuate();
            }
        });
    } catch (const TSuntLuate&) {
        return false;
    }
    return true;
}

struct TRastel {
    int Coloane, Linii;
    bool ColoaneDuble; // horizontal pieces have columns of their own
};

TRastel RastelulProfilului(const TFunctiiNV& functii, const TSetariCNC& s, const QString& tip) {
    if ((functii.RO_ProfilSipca(tip) || functii.RO_ProfilSupSipca(tip)) &&
        (s.SertarBaghetaSeparat || s.Deb_LMT2_DouaDimDeTaiereDeodata))
        return {s.ColoaneRastel_Bagheta, s.LiniiRastel_Bagheta, s.DubleazaColoaneSertar_Bagheta};
    if (functii.RO_ProfilToc(tip) && s.ColoaneRastel_Toc > 0 && s.LiniiRastel_Toc > 0)
        return {s.ColoaneRastel_Toc, s.LiniiRastel_Toc, s.DubleazaColoaneSertar_Toc};
    return {s.ColoaneRastel, s.LiniiRastel, s.DubleazaColoaneSertar};
}

} // namespace

// ---- The stock's lock ----

void TFunctiiNV::UpdateVariabilaSeOptimizeazaXX(int nrStoc) {
    DateLoc().ucDLUpdateOpti_Connect();
    ScrieLacatul(DateLoc().ucDLUpdateOpti, nrStoc, CaculatorPlusUserName());
}

void TFunctiiNV::ReseteazaVariabilaSeOptimizeazaXX(int nrStoc) { ScrieLacatul(DateLoc().ucDL, nrStoc, u""_s); }

// Takes the lock of the stock. A caller that gives the stock's table takes the bars that it needs instead, whoever holds
// the lock, and the lock only when it is free.
bool TFunctiiNV::SePoateFolosiStoculDeOptimizare(int nrStoc, const std::vector<TListaProfile>& listaPr,
                                                 TDataSet* utStoc) {
    TDateLoc& dateLoc = DateLoc();
    if (dateLoc.ucDL.Kind() == svSQLite) return true;
    dateLoc.ucDLUpdateOpti_Connect();
    const auto ocupa = [&] { return dateLoc.OcupaVariabila(CodLacat(nrStoc), CaculatorPlusUserName()); };

    for (;;) {
        const bool liber = utStoc ? IaBarele(dateLoc, nrStoc, listaPr) : ocupa();
        if (utStoc) utStoc->Active() ? utStoc->Refresh() : utStoc->Open();
        if (liber) {
            if (utStoc) ocupa(); // another's lock stays his
            return true;
        }

        TMsgDlgButtons butoane = {mbAbort, mbRetry};
        if (IsCurrentUserRigthTrue(DreptIgnoraOptimizarea)) butoane.Include(mbIgnore);
        const QString cine = Detinator(dateLoc.ucDLUpdateOpti, nrStoc).value_or(QString());
        const TModalResult raspuns =
            FNVEng->MessageDlgProc(FormateazaMesaj(FRS->rsCinevaEsteInOpti, {cine}), mtWarning, butoane);
        if (raspuns == mrAbort || !FNVEng->AreUtilizator()) return false;
        if (raspuns == mrIgnore) {
            ocupa();
            return true;
        }
    }
}

bool TFunctiiNV::GestiuneBareStocOpti() const {
    return !FVarNV->SetariLocale ||
           FVarNV->SetariLocale->ReadValBool(u"Optimizare"_s, u"cbxGestiuneBareStocOpti"_s, true);
}

// ---- Drawers and bar codes ----

TSertarCarucior TFunctiiNV::GenereazaSertarCarucior(const TSetariCNC& setari, int id, const QString& pozProfilSimpluRO,
                                                    const QString& tipProfilRO) const {
    if (id <= 0 || !setari.Initializat) return {};
    const TRastel rastel = RastelulProfilului(*this, setari, tipProfilRO);
    TSertarCarucior loc;
    if (rastel.Coloane > 0 && rastel.Linii > 0) {
        const int linie = (id - 1) / rastel.Coloane;
        loc.Carucior = linie / rastel.Linii + 1;
        if (rastel.Linii > 1) loc.Sertar = IntInText(linie % rastel.Linii + 1);
        if (rastel.Coloane > 1 || rastel.Linii == 1) loc.Sertar += QChar(char16_t(u'A' + (id - 1) % rastel.Coloane));
    }
    if (rastel.ColoaneDuble && (pozProfilSimpluRO == u"Sus" || pozProfilSimpluRO == u"Jos")) loc.Sertar += u"--"_s;
    return loc;
}

QStringList TFunctiiNV::CompleteazaCoduriBareFerUsa(TFereastraUsa& ferUsa) const {
    IDateNVTalvik* productie = FNVEng->DateNVTalvik();
    if (!productie || !ferUsa.ParinteComanda()) return {};
    std::vector<int> elemente(std::size_t(std::max(ferUsa.NrBucatiTotal(), 0)));
    std::iota(elemente.begin(), elemente.end(), ferUsa.CodUnicElement());
    return productie->CompleteazaCoduriBareCuFiltru(u"IDUnicOferta=:pIDUnicOferta AND "_s +
                                                        ConditieSQLIN(u"CodUnicElement"_s, elemente),
                                                    {u"pIDUnicOferta"_s, ferUsa.ParinteComanda()->FIDUnicOferta});
}
