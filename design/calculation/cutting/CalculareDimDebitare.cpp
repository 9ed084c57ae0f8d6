// A cutting run from its start to its end, and the runs with fixed switches. Its objects stand in DimDebObiecte.cpp.
#include "design/calculation/cutting/CalculareDimDebitare.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/bom/scripts/GazdaScript.h"
#include "design/calculation/cutting/BareDebitare.h"
#include "design/calculation/cutting/ColoaneDebitare.h"
#include "design/calculation/cutting/Sertare.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/Necesar.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"

#include <QScopeGuard>

namespace {

// What the runs with fixed switches differ in, besides the switches of the pass.
struct TRulare {
    TOptiuniDimDeb Optiuni;
    bool ImparteOteluriLaBara = true, ImpartireOtelPtOptimizare = false;
    TStringTree *Tree = nullptr, *TreeWarn = nullptr;
};

// The trees are declared before the calculator because it keeps references to them. Its public
// switches must be set before the pass, which hands them to TBareDebitare at its start.
void Ruleaza(TNVEngine& engine, const std::vector<TComandaCFU*>& comenzi, const TListeElemente& liste,
             const TRulare& rulare) {
    TStringTree erori, avertismente;
    TCalculareDimDebGen calcul(rulare.Tree ? *rulare.Tree : erori, rulare.TreeWarn ? *rulare.TreeWarn : avertismente,
                               {}, engine);
    calcul.FImparteOteluriLaBara = rulare.ImparteOteluriLaBara;
    calcul.FImpartireOtelPtOptimizare = rulare.ImpartireOtelPtOptimizare;
    TOptiuniDimDeb optiuni = rulare.Optiuni;
    // Set for each of these runs, whatever its own options say.
    optiuni.SiAccExcluse = true;
    calcul.CalculeazaDimDebitareGen(comenzi, liste, optiuni);
}

void Ruleaza(TNVEngine& engine, const std::vector<TComandaCFU*>& comenzi, const TRulare& rulare) {
    Ruleaza(engine, comenzi, engine.FunctiiNV()->CreazaListaFerLegCompletaComenzi(comenzi), rulare);
}

void CopiazaInSinguraComanda(TDateList& tabele, const std::vector<TComandaCFU*>& comenzi) {
    // The tables hold the rows of all orders of the run together, so they can be given to an order
    // only when it is the sole one.
    if (comenzi.size() != 1) return;
    TComandaCFU& comanda = *comenzi.front();
    CopiazaDateCDS(*comanda.FcdsDimDebGen, tabele.cdsDimDebGen);
    comanda.cdsDimDebGen_Initializeaza();
    CopiazaDateCDS(*comanda.FcdsAccCompOptiGeam, tabele.cdsAccCompOptiGeam);
}

void ArataProgresul(IGenericProgressBar& progres, const QString& titlu, int nrFerestre) {
    progres.SetDoProcessMessages1(false);
    progres.SetMinPB(0);
    progres.SetMaxPB(nrFerestre);
    progres.SetPositionPB(0);
    progres.SetStepPB(1);
    progres.SetTitlePB(titlu);
    progres.ShowPB();
}

} // namespace

// RS, VarNV and FunctiiNV are dereferenced at once and must exist. Both trees are kept by
// reference and must outlive the object.
TCalculareDimDebGen::TCalculareDimDebGen(TStringTree& StringTree, TStringTree& StringTreeWarn,
                                         std::function<void(bool)> AfiseazaMesajeTree, TNVEngine& NVEngine)
    : FNVEng(NVEngine), FRS(*NVEngine.RS()), FVarNV(*NVEngine.VarNV()), FFunctiiNV(*NVEngine.FunctiiNV()),
      FSetariNV(Necesar(NVEngine.SetariNV())), FLegaturi(Necesar(NVEngine.Legaturi())),
      FDateList(Necesar(NVEngine.DateList())), FDefRapoarte(Necesar(NVEngine.DefRapoarte())),
      FTab(Necesar(NVEngine.TabConsDeb())), FTree(StringTree), FTreeWarn(StringTreeWarn),
      FTreeIgnorat(std::make_unique<TStringTree>()), FAfiseazaMesajeTree(std::move(AfiseazaMesajeTree)),
      FcdsClonaPrCod(std::make_unique<TKSClientDataSet>()), FcdsClonaPrCodCat(std::make_unique<TKSClientDataSet>()) {}

// Defined here because the header only forward-declares types that the unique_ptr members own, and
// deleting them needs their full definitions.
TCalculareDimDebGen::~TCalculareDimDebGen() = default;

// The run is reset first, then all orders are read and their panels fitted, then drawers are
// assigned over the whole set, and only then are rows written. The last drawers and the weld lists
// come at the end because they need every row.
void TCalculareDimDebGen::CalculeazaDimDebitareGen(const std::vector<TComandaCFU*>& AComenzi,
                                                   const TListeElemente& AListe, const TOptiuniDimDeb& AOptiuni) {
    IncepeRularea(AOptiuni);
    {
        IGenericProgressBar* progres = FNVEng.ProgressConsDeb();
        if (progres) ArataProgresul(*progres, FRS.rsCalculDimensiuniDebitare, int(AListe.FerUsi.size()));
        // Hides the bar also when an error leaves the block. The block closes before the final
        // call to FAfiseazaMesajeTree, so the bar is gone by then.
        const auto laSfarsit = qScopeGuard([progres] {
            if (progres) progres->HidePB();
        });

        for (TComandaCFU* comanda : AComenzi) {
            comanda->CitesteDateOfertaDinTabel();
            comanda->CitesteDateClientDinTabel(1, false);
            if (FSetariNV.SeFolosesteSiClient2) comanda->CitesteDateClientDinTabel(2, false);
            for (TPanou* panou : comanda->ListaDoarPanouri()) panou->PotrivesteLaElemente();
        }
        // A copy, so that the caller's list stays as it was while the windows of accessories are
        // appended. Accessories whose parent is not a window add nothing.
        std::vector<TFereastraUsa*> ferestre = AListe.FerUsi;
        for (const TAccesorii* accesorii : AListe.AccPanouri) // they wait in the drawers of their windows
            if (auto* fer = dynamic_cast<TFereastraUsa*>(accesorii->FParinteObj)) ferestre.push_back(fer);
        AtribuieSertare(FNVEng, FOptiuni.SetariMasini, AComenzi, ferestre);
        for (TComandaCFU* comanda : AComenzi) AdaugaComanda(*comanda, AListe);
        CompleteazaMaxID_Sertar();
        IncheieListeleDeSuduri();
    }
    // An exception in the pass skips this call, so a caller cannot count on it after an error.
    if (FAfiseazaMesajeTree) FAfiseazaMesajeTree(false);
}

// The order matters: DG is reset before GolesteTabelele gives it its table, and FOptiuni is set
// before its machine settings are used. FBare is made anew, so remnants used up in one run do not
// carry over to the next.
void TCalculareDimDebGen::IncepeRularea(const TOptiuniDimDeb& AOptiuni) {
    DG = {};
    FOptiuni = AOptiuni;
    FOrdineGenerare = 1;
    FVarNV.Set_SetariCNC_Sudura(FOptiuni.SetariMasini);
    FBare = std::make_unique<TBareDebitare>(Necesar(FNVEng.DateLoc()), FOptiuni.SetariMasini,
                                            FSetariMasiniImpartireOtel, FImpartireOtelPtOptimizare);
    PregatesteCatalogul();
    GolesteTabelele();
    UitaScripturileOprite(FNVEng);
    // Cleared at the start and not at the end, so the caller can read the messages after the run.
    for (TStringTree* mesaje : {&FTree, &FTreeWarn, FTreeIgnorat.get()}) mesaje->Clear();
}

void TCalculareDimDebGen::PregatesteCatalogul() {
    // The tables are reopened next, so the series loaded before must not pass for current.
    ReseteazaSeria();
    FTab.RedeschideToateTabele();
    FTab.cdsArticoleFeronerie.SetIndexFieldNames(u"Cod_Mag"_s);
    FTab.cdsAccesorii.SetIndexFieldNames(u"Denumire"_s);
    FTab.cdsAccesoriiComp.SetIndexFieldNames(u"Cod_Mag;CategorieCuloare"_s);

    TTabelePentruLegaturi& tabele = FLegaturi.TabLeg;
    tabele.cdsCulori = &FTab.cdsCulori;
    tabele.cdsCuloriPlc = &FTab.cdsCuloriPlc;
    tabele.cdsCuloriApl = &FTab.cdsCuloriApl;
    // FLegaturi belongs to the engine and outlives this run; null keeps it from using tables that
    // were set for another purpose.
    tabele.cdsManopera = tabele.cdsManoperaMontaj = tabele.cdsCatAdausuri = nullptr;
}

void TCalculareDimDebGen::GolesteTabelele() {
    // A client dataset must be open to be emptied, as the loop below does. The other three tables
    // are expected to be open already.
    if (!FDateList.cdsAccCompOptiGeam.Active()) TDateList::CreazaTabelAccCompOptiGeam(FDateList.cdsAccCompOptiGeam);
    for (TKSClientDataSet* tabel : {&FDateList.cdsImaginiProfileList, &FDateList.cdsDimDebGen,
                                    &FDateList.cdsListaSuduri, &FDateList.cdsAccCompOptiGeam}) {
        tabel->Cancel(); // the row at which an error ended the last run
        tabel->EmptyDataSet();
    }
    // These keys mirror the rows of cdsImaginiProfileList and must be emptied with it, or a
    // picture would seem to be listed already.
    FImagini.clear();
    DG.Table = &FDateList.cdsDimDebGen;
    // The last run left the table indexed by "ID_Sertar"; without an index or filter, new rows
    // stay in the order in which they are added.
    DG.Table->SetIndexFieldNames({});
    DG.Table->SetFiltered(false);
    FColoane.reset(new TColoaneDebitare{{DG.Table}, {&FDateList.cdsListaSuduri}});
    EticheteGoaleLaInceput();

    TDateLoc& baza = *FNVEng.DateLoc();
    for (TSqlQuery* aRapoartelor : {&baza.UniQuery1FR, &baza.UniQuery2FR, &baza.UniQuery3FR}) aRapoartelor->Close();
}

// Frames and bars are told their last drawer, and sashes theirs.
void TCalculareDimDebGen::CompleteazaMaxID_Sertar() {
    TDataSet& tabel = *DG.Table;
    // With this index, Last stands on the highest drawer of the filtered group. If frames and bars
    // have drawers 1, 2 and 5, each of their rows gets 5, while sashes with 3 and 4 get 4. The
    // index stays on afterwards, as callers are promised that order.
    tabel.SetIndexFieldNames(u"ID_Sertar"_s);
    // Otherwise the table would go on showing only the last group, also after an error.
    const auto faraFiltru = qScopeGuard([&] { tabel.SetFiltered(false); });
    for (const QString& grupe : {u"Ordine=1 OR Ordine=3 OR Ordine=4"_s, u"Ordine=5"_s}) {
        tabel.SetFilter(grupe);
        tabel.SetFiltered(true);
        tabel.Last();
        // Read before the loop moves the cursor. For an empty group the value is not used, since
        // there are no rows to visit.
        const int ultimul = FColoane->Rand.ID_Sertar.AsInteger();
        for (const TBookmark rand : tabel.VisibleRows()) {
            tabel.GotoBookmark(rand);
            tabel.Edit();
            // Neither the index nor the filter depends on this field, so posting it does not move
            // or hide the row.
            FColoane->Rand.MaxID_Sertar.SetAsInteger(ultimul);
            tabel.Post();
        }
    }
}

void TCalculareDimDebGen::IncheieListeleDeSuduri() {
    // All three lists start with the same rows, so this must wait until the last order has been
    // added. The lists of excluded rows start empty.
    CopiazaDateCDS(FDateList.cdsListaSuduri2, FDateList.cdsListaSuduri);
    CopiazaDateCDS(FDateList.cdsListaSuduri3, FDateList.cdsListaSuduri);
    for (TKSClientDataSet* excluse :
         {&FDateList.cdsListaSuduriEx, &FDateList.cdsListaSuduriEx2, &FDateList.cdsListaSuduriEx3})
        excluse->EmptyDataSet();
}

// ---- Runs with fixed switches ----

void TCalculareDimDebGen::CalculareDimDebGenCuIDPtTest(TNVEngine& NVEngine, const std::vector<TComandaCFU*>& CFU,
                                                       TStringTree* ATree, TStringTree* ATreeWarn) {
    // Steels are divided here without machine settings, so with a 5 mm blade and no losses at the
    // ends of a bar.
    Ruleaza(NVEngine, CFU,
            {.Optiuni = {.swCuID = true, .swFeronerie = true, .swInclusivSipciNereg = true, .DebitareCompleta = true},
             .Tree = ATree,
             .TreeWarn = ATreeWarn});
    CopiazaInSinguraComanda(*NVEngine.DateList(), CFU);
}

void TCalculareDimDebGen::CalculareDimDebGenPtConsum(TNVEngine& NVEngine, const std::vector<TComandaCFU*>& CFU,
                                                     TStringTree* ATree, TStringTree* ATreeWarn) {
    // Steels stay undivided, and without swCuID the pieces of a position do not get a row each.
    Ruleaza(NVEngine, CFU,
            {.Optiuni = {.swInclusivSipciNereg = true},
             .ImparteOteluriLaBara = false,
             .Tree = ATree,
             .TreeWarn = ATreeWarn});
    CopiazaInSinguraComanda(*NVEngine.DateList(), CFU);
}

void TCalculareDimDebGen::CalculareDimDebGenPtNecesar(TNVEngine& NVEngine, TComandaCFU& CFU,
                                                      const TListeElemente& AListe) {
    // The rows stay in the engine's listing tables and are not copied into the order. No trees are
    // given, so messages end with the run.
    Ruleaza(NVEngine, {&CFU}, AListe, {.Optiuni = {.swInclusivSipciNereg = true}, .ImparteOteluriLaBara = false});
}

void TCalculareDimDebGen::CalculareDimDebGenCompletaPtTeste(TNVEngine& NVEngine, const std::vector<TComandaCFU*>& CFU) {
    // The options hold only a plain pointer to this query, so it must live until Ruleaza returns.
    const auto masina = Necesar(NVEngine.DateLoc()).CreazaUniQuerySetariMasiniCuVar(u"Teste"_s, {}, true);
    // ImpartireOtelPtOptimizare takes effect only if the query has no row; otherwise steels are
    // divided with the losses of that machine.
    Ruleaza(NVEngine, CFU,
            {.Optiuni =
                 {.swCuID = true, .swInclusivSipciNereg = true, .DebitareCompleta = true, .SetariMasini = masina.get()},
             .ImpartireOtelPtOptimizare = true});
}
