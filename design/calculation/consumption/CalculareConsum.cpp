// The consumption run of an order, from its checks and optimisations over its positions to its corrections and markups;
// the sum over orders; and the entries that make a calculator of their own.
#include "design/calculation/consumption/CalculareConsum.h"

#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/system/Sistem.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/bom/scripts/GazdaScript.h"
#include "design/bom/scripts/ScriptFunctii.h"
#include "design/calculation/consumption/CalculareAdausuriObj.h"
#include "design/calculation/consumption/CalculareAdausuriText.h"
#include "design/calculation/consumption/ElementeConsum.h"
#include "design/calculation/consumption/OptimizarePtConsum.h"
#include "design/calculation/consumption/TabeleConsum.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/calculation/strength/VerificaRezistenta.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"

#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QThread>

namespace {

const QString NodGeneral = u"-"_s;

// Both conditions are needed: the order's approval alone does not silence its messages.
bool IgnoraMesajele(const TSetariNV& setari, const TComandaCFU& comanda) {
    return comanda.DateOferta().EsteAprobataT && setari.MediuDeLucru_cbxIgnoraMesajeDacaEAprobatTehnic;
}

// A panel's member is as old as its panel.
bool TrebuieRecalculat(TObjComanda& obj) {
    // The cast gives null for other kinds of position, which then answer for themselves.
    const auto* fereastra = dynamic_cast<const TFereastraUsa*>(&obj);
    return fereastra && fereastra->InPanou() ? fereastra->FParintePanou->swReConsumNecesarInConsum()
                                             : obj.swReConsumNecesarInConsum();
}

// Positions without markup variables stay due: they have no price yet.
bool ArePret(TObjComanda& obj) {
    // A panel without windows, link profiles and supplementary profiles is accepted without
    // variables; otherwise it would stay due after every run.
    const auto* panou = dynamic_cast<const TPanou*>(&obj);
    return !obj.VariabileAdausuri().empty() ||
           (panou && panou->NrFerestreUsi() == 0 && panou->NrProfileLegatura() == 0 &&
            std::ranges::none_of(ProfileleSuplimentare(panou->FFormaNereg.get()), &TProfilSupLatura::EsteProfil));
}

// Messages of a panel's members, at any depth, land directly below the panel's own node.
void CopiazaMesajele(const TObjComanda& obj, TStringTreeNode& nod) {
    for (const QString& mesaj : obj.FMesajeCalculareConsum)
        if (!mesaj.isEmpty()) nod.AddChild(mesaj);
    if (const auto* panou = dynamic_cast<const TPanou*>(&obj))
        for (const auto& membru : panou->FFerestreUsi) CopiazaMesajele(*membru, nod);
}

// One run on one order. It lends the order to the context, the link engine and the users' functions while it lives.
class TRulareConsum {
public:
    // Whether the rates are borrowed is settled here, before Pregateste fills the table. Asked
    // later, the order's own rates and the borrowed ones could not be told apart.
    TRulareConsum(TContextConsum& context, TComandaCFU& comanda, const TConsum& calculator)
        : c(context), FComanda(comanda), FCalculator(calculator), FValuteImprumutate(comanda.FTabelValute->IsEmpty()) {
        c.FComanda = &comanda;
    }

    // Also runs when Pregateste refuses the order or a step throws, so the shared context never
    // keeps pointers to an order or to tree nodes of a finished run.
    ~TRulareConsum() {
        c.SetNodTree(c.FNodTreeGeneral = nullptr);
        c.SetNodTreeWarn(c.FNodTreeWarnGeneral = nullptr);
        c.FCampuriDebitare.reset();
        c.FComanda = nullptr;
        c.FLegaturi.ScriptFunc().FCFU = nullptr;
        // Borrowed rates are removed again, so the next run finds the table empty and takes the
        // catalogue's rates anew.
        if (FValuteImprumutate) FComanda.FTabelValute->EmptyDataSet();
        if (FProgres) FProgres->HidePB();
    }

    // Returns false when the order's base currency has no rate.
    bool Pregateste() {
        // Resets what the context and the link engine hold from an earlier order. The catalogue
        // tables are reopened before the rates are copied, since the copy needs an active
        // cdsValutaEx.
        c.FLegaturi.Reset_ID_ConsumElement();
        c.FFunctiiNV.GenereazaCodUnicElement(FComanda, false);
        c.FTab.RedeschideToateTabele();
        if (FValuteImprumutate && c.FTab.cdsValutaEx.Active())
            c.FFunctiiNV.CopiazaDinCDS(c.FTab.cdsValutaEx, *FComanda.FTabelValute);
        c.FLegaturi.FcdsCnsPart = &c.FDateList.cdsConsumPart;
        c.FLegaturi.FcdsCnsElmPart = &c.FDateList.cdsConsumElmPart;
        c.FLegaturi.RefreshTabeleBD();
        c.FLegaturi.PozitieFerUsa = 0;

        // The old consumption is set aside first, because later steps delete or replace the
        // order's rows.
        RetineConsumulVechi(c.FConsVechi, *FComanda.FConsum);
        RetineConsumulVechi(c.FConsElmVechi, *FComanda.FConsumElement);
        c.FConsRamase.clear();
        c.FConsElmRamase.clear();
        c.FLocuriGeamuri.clear();
        if (c.FSetariNV.ConsumSiOferta_cbxPreiaAdausuriOrigLaReConsum && FComanda.swReConsumNecesarInConsum())
            FComanda.PreiaAdausuriGeneraleOriginale();
        // Without this row the caller stops before anything of the order's consumption has been
        // deleted.
        return FComanda.FTabelValute->Locate(u"Denumire"_s, FComanda.ValutaBaza());
    }

    // The order of the steps matters. Thicknesses and strength come first, then cutting and
    // optimisation, whose results the positions use. Corrections need the quantities of all
    // positions, and markups come last because they build on corrected quantities and category
    // prices.
    void Calculeaza() {
        DeterminaGrosimileTermopanelor();
        VerificaRezistenta();
        if (c.FSetariNV.FolosesteOptimizareaPtNecesar && FCalculator.OptiPtNecesarObligatoriu)
            OptimizareProfilePentruNecesar(FComanda);
        // CorecteazaCantitatile applies these tables to the order, so losses left from an earlier
        // run must go before the optimisations.
        c.FLegaturi.FcdsPierderiP->EmptyDataSet();
        c.FLegaturi.FcdsPierderiG->EmptyDataSet();
        // Must precede the reading of necesar, so that an order with outdated prices counts as
        // due.
        if (ConsumulEsteVechi()) FComanda.SeteazaSwReconsumLaToateElementele();

        // Kept in a variable because CalculeazaAdausurile clears the flags of positions and
        // accessories, while the last step still has to know how the run began.
        const bool necesar = FComanda.swReConsumNecesarInConsum();
        // Three cases follow: a due order is cut and optimised as a whole; a due order with
        // CalculareConsumPtOPozitieFaraDimDebGen only has its cutting table emptied; an order that
        // is not due keeps that table.
        FComplet = necesar && !FCalculator.CalculareConsumPtOPozitieFaraDimDebGen;
        if (FComplet)
            DebiteazaSiOptimizeaza();
        else if (necesar)
            FComanda.FcdsDimDebGen->EmptyDataSet();

        PregatestePozitiile();
        VerificaLungimiBare(c);
        CalculeazaPozitiile();
        CalculeazaAccesoriileComenzii();
        // The corrections work on the whole order, so they are left out when only single positions
        // were calculated anew.
        if (FComplet) CorecteazaCantitatile();
        for (TFereastraUsa* fereastra : FComanda.ListaToateFerUsi())
            if (TrebuieRecalculat(*fereastra)) ConsumOptiuniFinale(c, *fereastra);
        c.PreiaModificarileRamase();
        if (necesar) CalculeazaPretPerCategorie(FComanda);
        CalculeazaAdausurile();
        if (necesar) RetineVariabileleComenzii();
    }

private:
    // A closed copy means that the old consumption holds no modifications to carry over.
    void RetineConsumulVechi(TKSClientDataSet& copie, TKSClientDataSet& consum) const {
        FComanda.ConsumulAFostModificat() ? CopiazaDateCDS(copie, consum) : copie.Close();
    }

    // ---- Before the positions ----

    void DeterminaGrosimileTermopanelor() const {
        c.PregatesteTabeleleConsum();
        // Each name is looked up in the catalogue once per run; further openings with the same
        // name take the stored thickness.
        QHash<QString, int> grosimi;
        for (const TFereastraUsa* fereastra : FComanda.ListaToateFerUsi())
            for (TOchi* ochi : fereastra->FOchiuri) {
                if (!ochi->EOchiCuGeamDimPeste0mm()) continue;
                const QString denumire = ochi->DenTermopan();
                if (!grosimi.contains(denumire)) grosimi[denumire] = GrosimeTermopanDinCatalog(c, denumire);
                ochi->FGrosimeTermopanDinConsum = grosimi[denumire];
            }
    }

    void Debiteaza() const {
        TCalculareDimDebGen::CalculareDimDebGenPtConsum(c.FNVEng, {&FComanda}, c.FTree, c.FTreeWarn);
    }

    // The cutting dimensions may be needed even when the check itself is not due, so they are made
    // before the flag is tested.
    void VerificaRezistenta() const {
        if (TVerificaRezistenta::TrebuieCalculatDimDebGenCom(FComanda)) Debiteaza();
        if (!FComanda.FswVerificareRezistenta) return;
        // The request is cleared even if the check throws.
        const auto facuta = qScopeGuard([this] { FComanda.FswVerificareRezistenta = false; });
        // The check answers true when all is well, hence the negation.
        // CalculeazaConsumDacaEsteNecesarCuRezultat reads this flag to decide whether saving is
        // blocked.
        FComanda.FswSuntMesajeVerificareRezistenta = !TVerificaRezistenta::VerificaRezistentaCom(FComanda);
    }

    // The prices of an offer that is neither approved nor firm hold for so many days.
    bool ConsumulEsteVechi() const {
        // Zero days switches the limit off. With 30, an order last calculated 31 days ago is due
        // again and one calculated 29 days ago is not.
        const int zile = c.FSetariNV.ConsumSiOferta_edtNrZileMaxRecalcConsum;
        const TDateOferta& oferta = FComanda.DateOferta();
        return zile > 0 && !oferta.EsteAprobataT && oferta.DataComandaFerma.IsZero() &&
               FComanda.DataCalcConsumMin() < TDateTime::Now() - zile;
    }

    // Losses are shared among all positions, so one that changed makes the whole order due.
    void DebiteazaSiOptimizeaza() {
        // Only a full run sets the progress bar, so the other steps must test it for null.
        FProgres = c.FNVEng.ProgressConsDeb();
        FComanda.SeteazaSwReconsumLaToateElementele();
        Debiteaza(); // without the pieces that the user has taken out of the consumption
        // The old consumption may be deleted only after the cutting, which still needs it to know
        // the pieces taken out. The optimisations then start without old rows.
        FComanda.SeteazaSwReconsumLaToateElementeleSiStergeConsum();
        OptimizareProfilePentruConsum(FComanda);
        OptimizareGeamPentruConsumInAtrium(FComanda, FProgres);
        FComanda.CompleteazaTDateCalcConsum();
        if (c.FSetariNV.ConsumSiOferta_cbxFolosesteCursValutarCurentLaCalcConsum) ActualizeazaCursurile();
    }

    void ActualizeazaCursurile() const {
        TSetariNV& setari = c.FSetariNV;
        // Waits at most 10 times 300 ms, so about 3 seconds. After that the run goes on with the
        // rates at hand, even if the download has not ended.
        if (setari.DescarcaCursuriValutare({}, false))
            for (int asteptari = 0; asteptari < 10 && setari.SeDescarcaCursul(); ++asteptari) QThread::msleep(300);
        setari.PreiaCursuriValutare(setari.CompleteazaListaDateCursuriValutare(nullptr, true), *FComanda.FTabelValute);
    }

    // Brings tables, message nodes and script state to a known start. It has to follow the
    // cutting, whose table it reads, and precede the first position.
    void PregatestePozitiile() const {
        TDataSet& debitare = *FComanda.FcdsDimDebGen;
        debitare.SetFiltered(false);
        FComanda.cdsDimDebGen_Initializeaza();
        const auto camp = [&](const QString& nume) -> const TField& { return debitare.FieldByName(nume); };
        // The fields are looked up once here and not again for each position. They belong to this
        // order's table, so the destructor drops them.
        c.FCampuriDebitare.emplace(camp(u"PrimulCodUnicElement"_s), camp(u"IDUnicProfil"_s),
                                   camp(u"NrTermopanBagheta"_s), camp(u"LungPTotal"_s), camp(u"LungPInitial"_s),
                                   camp(u"LungProfilBaza"_s), camp(u"NrBucImpInDeb"_s));
        c.PregatesteTabeleleConsum();
        // The general node is also the current one until a position or the accessories open their
        // own.
        c.SetNodTree(c.FNodTreeGeneral = c.FTree->AddChild(NodGeneral));
        c.SetNodTreeWarn(c.FNodTreeWarnGeneral = c.FTreeWarn->AddChild(NodGeneral));

        TLegaturi& l = c.FLegaturi;
        // Cleared so that scripts of this order do not see values of the order before it.
        for (QVariant* valoare : {&l.IDUnicProfil, &l.NrRama, &l.NrTermopan, &l.GrupaAccesoriu, &l.IndexAccesoriu,
                                  &l.PretSimplu, &l.FswLivrarePeFer})
            valoare->clear();
        l.ScriptFunc().NV_ClearPersistentVal();
        UitaScripturileOprite(c.FNVEng);
        l.ScriptFunc().FCFU = &FComanda;
        l.ReseteazaVariabileI();

        c.FSeriePrecedenta.clear();
        c.FTipCalculSprGeneral = c.FSetariNV.TipCalculSprosuriGeneral();
        // The list starts with all selected options, and those still in it at the end are
        // reported. In a partial run, options that belong to skipped positions would be reported
        // wrongly, so the list stays empty.
        const bool seCautaOptiuni = FComplet && !FComanda.FAscundeFerUsi && !FComanda.ListaToateFerUsi().empty();
        c.FOptiuniSelNegasite = seCautaOptiuni ? FComanda.FOptiuniSel : TStringList();

        // A filter or index left by a view would hide rows from the run or change their order.
        FComanda.FConsum->SetFiltered(false);
        FComanda.FConsum->SetIndexName(u"IndexPrimar"_s);
        FComanda.FConsumElement->SetFiltered(false);
        FComanda.FConsumElement->SetIndexFieldNames({});
    }

    // ---- The positions ----

    void CalculeazaPozitiile() const {
        if (FProgres) {
            FProgres->SetDoProcessMessages1(false);
            FProgres->SetTitlePB(c.FRS.rsCalculareConsum);
            FProgres->SetAndShowPB(0, FComanda.UltimaPozitie(), 1, 0);
        }
        for (TObjComanda* obj : FComanda.ListaObjComanda()) {
            CalculeazaPozitia(*obj);
            if (FProgres) FProgres->StepItPB();
        }
    }

    // FPoz and FProdus are set before the nodes are opened, as the node takes its label from
    // FProdus and the steps below rely on both.
    void CalculeazaPozitia(TObjComanda& obj) const {
        c.FPoz = obj.Pozitie();
        c.FProdus = c.DenumirePozitie(obj);
        const TNoduriCurente noduri(c, c.FProdus);
        // In a full run the old rows are already gone; otherwise only those of a due position are
        // removed, and the other positions keep theirs.
        if (!FComplet && obj.swReConsumNecesarInConsum()) StergeConsumPozitie(FComanda, c.FPoz);
        ConsumPozitie(c, obj);
        c.FFunctiiNV.RefreshCacheDesenAccDinScriptDacaEsteCazul(*FComanda.AccesoriiObj(&obj));
        // Goes to the node that noduri has made current, so it must happen while noduri lives.
        CopiazaMesajele(obj, *c.NodTree());

        if (!FComanda.swSeFolosesteCodifElemente()) return;
        if (obj.CodObj().isEmpty())
            c.Eroare(c.FRS.rsNuAreCodificare);
        else if (FComanda.CodObjEsteUnic(obj.CodObj()) > 1)
            c.Eroare(c.FRS.rsCodObjNuEsteUnic);
    }

    QString DenumireaComenzii() const { return c.FRS.rsComanda + u" ("_s + FComanda.FisierComanda() + u')'; }

    // Runs after the positions, because the order's accessories are the last place where a
    // selected option can still be found.
    void CalculeazaAccesoriileComenzii() const {
        const TNoduriCurente noduri(c, DenumireaComenzii());
        ConsumAccesoriiComanda(c);
        c.FFunctiiNV.RefreshCacheDesenAccDinScriptDacaEsteCazul(*FComanda.FAccesorii);
        for (const QString& optiune : c.FOptiuniSelNegasite)
            if (!optiune.isEmpty()) c.Eroare(c.FRS.rsOptiuneSelNegasita, {optiune});
    }

    // ---- After them ----

    void CorecteazaCantitatile() const {
        // Losses are added first, so that the roundings to bars, to minimum order quantities and
        // to packages work on quantities that already include them.
        AplicaPierderileProfile(FComanda, *c.FLegaturi.FcdsPierderiP);
        AplicaPierderileGeam(FComanda, *c.FLegaturi.FcdsPierderiG);
        RotunjesteConsumulOptiLaBara(FComanda);
        AjusteazaConsumulLaMinOrderQty(FComanda);
        RotunjesteConsumulInSusLaImpachetarePerComanda(FComanda);
    }

    // Members come before their panel, which adds their variables to its own.
    void CalculeazaAdausurile() const {
        // The sequence of this list matters, as a panel can take over variables only from members
        // that are already calculated.
        for (TObjComanda* obj : FComanda.ListaToateFerUsiSiPanouri()) {
            if (!TrebuieRecalculat(*obj)) continue;
            const TNoduriCurente noduri(c, c.DenumirePozitie(*obj));
            c.FCalculareAdausuri->Calculeaza(*obj);
            // The flag is left set here, so the next run calculates the position again.
            if (!ArePret(*obj)) continue;
            obj->SetswReConsum(false);
            FComanda.AccesoriiObj(obj)->SetswReConsum(false);
        }
        // The order's own accessories have a flag of their own and no price test: once calculated,
        // they are no longer due.
        if (TAccesorii& accesorii = *FComanda.FAccesorii; accesorii.swReConsum()) {
            const TNoduriCurente noduri(c, DenumireaComenzii());
            c.FCalculareAdausuri->Calculeaza(accesorii);
            accesorii.SetswReConsum(false);
        }
    }

    void RetineVariabileleComenzii() const {
        constexpr int Precizie = 4;
        // The line end keeps the last line of the first text apart from the first line of the
        // second. Names of the first text can be used in the second, but not the reverse.
        const QString text = FComanda.AdausuriMontaj() + u"\r\n"_s + FComanda.Adausuri();
        // Errors of evaluation are ignored, so such a variable counts 0. Only a syntax error
        // empties the list.
        FComanda.FVariabileAdausuri = c.FNVEng.CalcAdausuri()
                                          ->EvalueazaExpAdausuri(text, Precizie, true, FComanda.FSubSerieProfile)
                                          .value_or(TArrayOfTVariabila());
    }

    TContextConsum& c;
    TComandaCFU& FComanda;
    const TConsum& FCalculator;
    const bool FValuteImprumutate; // the order has no rates of its own, and uses the catalogue's for this run
    bool FComplet = false;         // the whole order is calculated anew
    IGenericProgressBar* FProgres = nullptr;
};

} // namespace

// ---- The calculator ----

TConsum::TConsum(TStringTree* StringTree, TStringTree* StringTreeWarn, std::function<void(bool)> AfiseazaMesajeTree,
                 TNVEngine* NVEngine)
    : FContext(std::make_unique<TContextConsum>(*NVEngine, *StringTree, *StringTreeWarn)),
      FAfiseazaMesajeTree(std::move(AfiseazaMesajeTree)) {}

// Defined here because the unique_ptr needs the complete TContextConsum to destroy it.
TConsum::~TConsum() = default;

// The result tells whether there are messages, not whether the calculation succeeded. A blocked
// calculation returns false at once, with an empty FMotivOprire.
bool TConsum::CalculatieConsum(TComandaCFU& CFU, double, bool swAfiseazaMesaje) {
    TContextConsum& c = *FContext;
    FMotivOprire.clear();
    if (c.FNVEng.BlocheazaCompletCalculareConsum || CFU.FBlocareCalculareConsum) return false;
    {
        // The inner block ends the run before the trees are cleared below; its destructor first
        // lets go of the nodes in them.
        TRulareConsum rulare(c, CFU, *this);
        if (!rulare.Pregateste()) {
            FMotivOprire = FormateazaMesaj(c.FRS.rsNuExistaXInTabelulDeValuta, {CFU.ValutaBaza()});
            c.FTree->AddChild(FMotivOprire);
            if (FAfiseazaMesajeTree) FAfiseazaMesajeTree(true);
            // Returns without IncheieMesajele, which would delete the reason just added, since
            // that node has no children.
            return true;
        }
        rulare.Calculeaza();
    }
    if (IgnoraMesajele(c.FSetariNV, CFU)) {
        c.FTree->Clear();
        c.FTreeWarn->Clear();
    }
    return IncheieMesajele(swAfiseazaMesaje);
}

// Nodes are opened for positions whether or not they get messages, so the empty ones are removed
// before the trees are asked for content.
bool TConsum::IncheieMesajele(bool swAfiseazaMesaje) {
    TStringTree &erori = *FContext->FTree, &avertizari = *FContext->FTreeWarn;
    erori.DeleteEmptyNodesFromBase();
    avertizari.DeleteEmptyNodesFromBase();
    const bool suntMesaje = erori.Base().HasChildren() || avertizari.Base().HasChildren();
    if (suntMesaje && swAfiseazaMesaje && FAfiseazaMesajeTree) FAfiseazaMesajeTree(true);
    return suntMesaje;
}

// Messages of an approved order are dropped, but those of the orders before it stay. Why an order was not calculated is
// repeated below the general node: as a node without children the message would be deleted at the end of the next order.
void TConsum::CalculeazaUnaDinMaiMulte(TComandaCFU& CFU, bool swAfiseazaMesaje) {
    TContextConsum& c = *FContext;
    {
        TStringTree erori, avertizari;
        const bool ignorate = IgnoraMesajele(c.FSetariNV, CFU);
        // For an order whose messages are ignored, the run writes to the local trees, and clearing
        // them leaves the messages of earlier orders alone. The rollbacks are declared after the
        // trees, so the context has its own trees back before the local ones are destroyed.
        const QScopedValueRollback peErori(c.FTree, ignorate ? &erori : c.FTree),
            peAvertizari(c.FTreeWarn, ignorate ? &avertizari : c.FTreeWarn);
        CalculatieConsum(CFU, 1, swAfiseazaMesaje);
    }
    // Stands after the block so that the reason reaches the shared tree even when the order's
    // messages are ignored.
    if (!FMotivOprire.isEmpty()) c.FTree->AddChild(NodGeneral)->AddChild(FMotivOprire);
}

// Goes through the orders twice: first each is calculated, then their consumptions are added up in
// cdsConsum. The sum is finally converted, with the first order's base currency given as its
// currency.
TConsum::TInsumare TConsum::CalculatieConsumInsumat(const std::vector<TComandaCFU*>& Comenzi, double Dubiu,
                                                    bool swAfiseazaMesaje, bool AInsumeazaStrictDupaCod,
                                                    TModInsumareElemente AModInsumare) {
    TContextConsum& c = *FContext;
    const QString valuta = Comenzi.empty() ? QString() : Comenzi.front()->ValutaBaza();
    // Takes the calls when the engine has no progress bar, so the code below needs no null tests.
    TGenericProgressBar nevazut;
    IGenericProgressBar& progres = c.FNVEng.ProgressConsDebBaza() ? *c.FNVEng.ProgressConsDebBaza() : nevazut;
    // Hides the bar even when a step throws. Being optional, it can also be released early, before
    // messages are shown.
    auto ascunde = std::make_optional(qScopeGuard([&] { progres.HidePB(); }));
    progres.SetTitlePB(c.FRS.rsCalculareConsum);
    progres.SetAndShowPB(0, int(Comenzi.size()), 1, 0);
    for (TComandaCFU* comanda : Comenzi) {
        CalculeazaUnaDinMaiMulte(*comanda, swAfiseazaMesaje);
        progres.StepItPB();
    }

    progres.SetPositionPB(0);
    TKSClientDataSet& suma = c.FDateList.cdsConsum;
    suma.SetFiltered(false);
    // The table belongs to the context and would otherwise still hold the previous sum.
    suma.EmptyDataSet();
    suma.SetIndexFieldNames(u"OrdineCat;Cod_Mag"_s);
    for (TComandaCFU* comanda : Comenzi) {
        AdaugaComandaLa_cdsConsum(*comanda, suma, {Dubiu, AInsumeazaStrictDupaCod, AModInsumare, CampuriPtNeinsumare});
        progres.StepItPB();
    }
    // Without orders there is no currency to convert from. The two nodes added here disappear in
    // IncheieMesajele if the conversion reports nothing.
    if (!Comenzi.empty())
        c.FFunctiiNV.TransformaInValutaPrincipala(suma, c.FTab.cdsValutaEx, valuta, c.FTree->AddChild(NodGeneral),
                                                  c.FTreeWarn->AddChild(NodGeneral), nullptr);
    ascunde.reset();
    return {IncheieMesajele(swAfiseazaMesaje), valuta};
}

// ---- On demand ----

void TConsumHelper::CalculatieConsumComenzi(const std::vector<TComandaCFU*>& Comenzi, TStringTree* StringTree,
                                            TStringTree* StringTreeWarn,
                                            const std::function<void(bool)>& AfiseazaMesajeTree, TNVEngine* NVEngine) {
    // Each order gets a calculator with a fresh context, while the message trees are shared, so
    // messages of all orders gather in them.
    for (TComandaCFU* comanda : Comenzi)
        TConsum(StringTree, StringTreeWarn, AfiseazaMesajeTree, NVEngine).CalculeazaUnaDinMaiMulte(*comanda, true);
}

// Returns why nothing could be calculated; empty when all went well.
static QString CalculeazaCronometrat(TComandaCFU& comanda, bool optiPtNecesar, bool afiseazaMesaje) {
    // Read once, so that the start and the end of the timing agree even if the switch changes
    // during the run.
    const bool cronometrat = ProfilTiming().Activ;
    const qint64 start = ProfilTimingStart();
    if (cronometrat) ProfilTiming().InConsum = true;
    // InConsum is reset on an exception too.
    const auto opreste = qScopeGuard([&] {
        if (!cronometrat) return;
        ProfilTimingAdaugaConsum(start);
        ProfilTiming().InConsum = false;
    });

    TNVEngine& engine = *comanda.FNVEng;
    TConsum consum(engine.VarNV()->Mesaje.get(), engine.VarNV()->MesajeWarn.get(),
                   engine.VarDefO()->FAfiseazaMesajeTree, &engine);
    consum.OptiPtNecesarObligatoriu = optiPtNecesar;
    // The result is dropped, as it only says whether there are messages; the caller needs the
    // reason for a stop.
    consum.CalculatieConsum(comanda, 1, afiseazaMesaje);
    return consum.MotivOprire();
}

// Calculates only when something is due, and turns both a stop and an exception into a result
// whose text has already been shown to the user.
TConsumHelper::TRezultat TConsumHelper::CalculeazaConsumDacaEsteNecesarCuRezultat(TComandaCFU& CFU,
                                                                                  bool swOptiPtNecesarObligatoriu,
                                                                                  bool swAfiseazaMesaje) {
    TNVEngine& engine = *CFU.FNVEng;
    const TSetariNV& setari = *engine.SetariNV();
    const auto arata = [&](TRezultatCalculConsum rezultat, const QString& mesaj) {
        engine.ShowMessage(mesaj);
        return TRezultat{rezultat, mesaj};
    };

    // When warnings can block saving, the strength check is requested anew on every call, so the
    // decision does not rest on an old result.
    if (setari.ConsumSiOferta_cbxVerifBlocareSalvare) {
        CFU.SeteazaSwVerificaIyLaToateElementele();
        CFU.FswVerificareRezistenta = true;
    }
    try {
        // With FolosesteOptimizareaPtNecesar the run takes place on every call, even if the
        // consumption is not due.
        if (CFU.swReConsumNecesarInConsum() || TVerificaRezistenta::TrebuieVerificataRezistentaIyCom(CFU) ||
            setari.FolosesteOptimizareaPtNecesar) {
            const QString motiv = CalculeazaCronometrat(CFU, swOptiPtNecesarObligatoriu, swAfiseazaMesaje);
            if (!motiv.isEmpty()) return arata(rccEroare, motiv);
        }
    } catch (const Exception& e) {
        return arata(rccEroare, TextExceptie(&e));
    }
    // Tested after the run, because the run is what renews the flag.
    if (CFU.FswSuntMesajeVerificareRezistenta && setari.ConsumSiOferta_cbxVerifBlocareSalvare)
        return arata(rccSalvareBlocata, engine.RS()->rsSuntMesajeDeAvertizareRezistenta + u"\r\n"_s +
                                            engine.RS()->rsFisierulNuPoateFiSalvat);
    return {};
}

bool TConsumHelper::CalculeazaConsumDacaEsteNecesar(TComandaCFU& CFU, bool swOptiPtNecesarObligatoriu,
                                                    bool swAfiseazaMesaje) {
    // A blocked save gives false as well, even though the consumption itself has been calculated.
    return CalculeazaConsumDacaEsteNecesarCuRezultat(CFU, swOptiPtNecesarObligatoriu, swAfiseazaMesaje).Rezultat ==
           rccOK;
}
