// The builder itself: what it owns, the elements and totals of a list of orders, and its small operations.
#include "design/reports/builder/CreareTabeleListare.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/model/FiltreConsum.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/window/FerestrelePozitiei.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"

#include <QScopeGuard>

// Sets up the catalogue cursors and calculators that the listings use, and holds the steps that
// several of them share. ColecteazaElementeComenzi sorts the parts of the orders into lists by
// kind, applying the exclusions, and CalculeazaDebitarea hands those lists to the cutting
// calculator. The totals and the list of offers go through working datasets of the engine, which
// are filled, read and then emptied or replaced, so the order of steps matters there. Both
// calculators report into the same two trees as the builder.
TCreareTableleListare::TCreareTableleListare(TStringTree* StringTree, TStringTree* StringTreeWarn, TNVEngine* NVEngine)
    : FNVEng(NVEngine), FDateList(NVEngine->DateList()), FTabConsDeb(NVEngine->TabConsDeb()), FTree(StringTree),
      FTreeWarn(StringTreeWarn),
      FTab(std::make_unique<TBazaDateCDS>(
          TTabeleBazaDate{tabSeriiProfile, tabValuta, tabCatAdausuri, tabCatListConsum, tabCatListFisaFer,
                          tabCatListGreutate, tabCatListDiverseCat, tabCatListComProfile, tabCatListComFeronerie,
                          tabImaginiSerii, tabProfile, tabProfilePreturi, tabCulori, tabSipciSiGarnituri},
          *NVEngine->VarNV()->FccDateCache)),
      FConsum(std::make_unique<TConsum>(StringTree, StringTreeWarn, nullptr, NVEngine)),
      FCalcDimDebGen(std::make_unique<TCalculareDimDebGen>(*StringTree, *StringTreeWarn, nullptr, *NVEngine)) {
    FTab->cdsValutaEx.SetIndexFieldNames(u"Ordine"_s);
}

TCreareTableleListare::~TCreareTableleListare() = default;

// Kept here for CalculeazaConsumul and passed on to FConsum as well, so that both ways of
// calculating show their messages through the same function.
void TCreareTableleListare::SetAfiseazaMesajeTree(const std::function<void(bool)>& Value) {
    FAfiseazaMesajeTree = Value;
    FConsum->SetAfiseazaMesajeTree(Value);
}

// The series is reset after the tables are reopened, so that the cutting calculator does not go on
// with one chosen before the change.
void TCreareTableleListare::RefreshBazadate() {
    FTab->RedeschideTabele();
    FCalcDimDebGen->ReseteazaSeria();
}

// ---- The elements to list ----

namespace {

// Adds everything that may hold accessories, for an order that hides its positions or that makes one group of
// accessories. Of the latter's windows only the accessories are listed: other orders make the windows.
void AdaugaFaraExcluderi(TListeElemente& elemente, TComandaCFU& comanda) {
    for (TFereastraUsa* fer : comanda.ListaDoarFerUsi())
        if (comanda.EsteInclusDoarOGrupaDeAcc())
            elemente.AccPanouri.push_back(fer->FAccesorii.get());
        else
            elemente.FerUsi.push_back(fer);
    for (TPanou* panou : comanda.ListaDoarPanouri()) elemente.AccPanouri.push_back(panou->FAccesorii.get());
    elemente.AccCom.push_back(comanda.FAccesorii.get());
}

// Adds what is the panel's own. For production, a profile delivered fitted on a window is listed with that window only.
void AdaugaElementelePanoului(TListeElemente& elemente, TPanou& panou, bool pentruProductie) {
    // Outside production, a panel that is excluded or not in the order stops here. The one thing
    // it may still add is its accessory list, when the panel is not in the order but some of its
    // accessories are. For production this test is skipped.
    if (!pentruProductie && (panou.ExclusLaListarePrLegAdausTocAcc() || !panou.InclusInComandaPrLegAdausTocAcc())) {
        if (!panou.InclusInComandaPrLegAdausTocAcc() && panou.AreAccesoriiIncluseInComanda()) // they go with a member
            elemente.AccPanouri.push_back(panou.FAccesorii.get());
        return;
    }
    // Drops an element only when all four conditions hold. One without a window (null) is kept,
    // and outside production nothing is dropped here.
    const auto seListeaza = [&](bool livratPeFer, const TFereastraUsa* fer) {
        return !(pentruProductie && livratPeFer && fer && fer->ExclusLaListare());
    };
    for (const auto& legatura : panou.FProfileLegatura)
        if (seListeaza(legatura->LivrarePeFer(), legatura->FereastraDeCareAparinte()))
            elemente.Leg.push_back(legatura.get());
    for (const TLatura* latura : Laturile(panou.FFormaNereg.get())) {
        const TProfileSupLatura* profile = latura->FProfileSupLatura.get();
        // GetProfile counts from 1, hence the inclusive upper bound. A side without extension
        // profiles has a null pointer, which ends the loop before its first pass.
        for (int index = 1; profile && index <= profile->Count(); ++index)
            if (seListeaza(profile->GetProfile(index)->LivrarePeFer(), profile->FereastraDeCareAparinte(index)))
                elemente.PrSupPanou.push_back(profile->GetProfile(index));
    }
    elemente.AccPanouri.push_back(panou.FAccesorii.get());
    elemente.Panouri.push_back(&panou);
}

} // namespace

TListeElemente TCreareTableleListare::ColecteazaElementeComenzi(const TComenzi& Comenzi,
                                                                bool IncludeFormeNeregulate) const {
    // The lists hold plain pointers to objects that the orders own, so they are valid only while
    // the orders keep those objects.
    TListeElemente elemente;
    for (TComandaCFU* comanda : Comenzi) {
        // Such an order skips all the exclusion tests below, and the message about irregular
        // shapes too.
        if (comanda->EsteInclusDoarOGrupaDeAcc() || comanda->FAscundeFerUsi) {
            AdaugaFaraExcluderi(elemente, *comanda);
            continue;
        }
        // Kept for each order, so the message comes once however many windows were left out: two
        // orders with three omitted windows each give two messages.
        bool formeOmise = false;
        for (TObjComanda* obj : comanda->ListaObjComanda()) {
            if (obj->ExclusLaListare()) continue;
            for (TFereastraUsa* fer : FerestrelePozitiei(*obj)) {
                if (fer->ExclusLaListare()) continue;
                if (IncludeFormeNeregulate || !fer->AreIntradevarFormeNereg(mnfuToate))
                    elemente.FerUsi.push_back(fer);
                else
                    formeOmise = true;
            }
            // The cast gives null for a position that is no panel; such a position adds only its
            // windows.
            if (auto* panou = dynamic_cast<TPanou*>(obj))
                AdaugaElementelePanoului(elemente, *panou, FApelPentruNVTalvik);
        }
        TAccesorii& accesorii = *comanda->FAccesorii;
        if (!accesorii.ExcluseToateLaListare()) elemente.AccCom.push_back(&accesorii);
        if (formeOmise) FNVEng->ShowMessage(FNVEng->RS()->rsListaNuContineFormeleNeregulate);
    }
    return elemente;
}

// ---- Steps of several operations ----

void TCreareTableleListare::CalculeazaConsumul(const TComenzi& Comenzi) {
    TConsumHelper::CalculatieConsumComenzi(Comenzi, FTree, FTreeWarn, FAfiseazaMesajeTree, FNVEng);
}

// Irregular shapes are always included here, so collecting the elements never brings up the
// message about omitted ones.
void TCreareTableleListare::CalculeazaDebitarea(const TComenzi& Comenzi, TTipGenerareDimDeb Tip) {
    FCalcDimDebGen->CalculeazaDimDebitareGen(Comenzi, ColecteazaElementeComenzi(Comenzi, true),
                                             {.TipGenerare = Tip, .swUnghiLaBolte = true});
}

// The table is reopened first so that the filter follows its current rows.
QString TCreareTableleListare::FiltruGreutate() {
    FTab->RedeschideTabele(false, {tabCatListGreutate});
    return FiltruCategoriiDinCoduri(FTab->cdsCatListGreutate);
}

// Either the general setting or the way in which every order was opened gives the right. An empty
// list passes as well, since all_of is true for an empty range. A refusal shows its own message,
// so callers need only stop.
bool TCreareTableleListare::AreDreptDeListareProductie(const TComenzi& Comenzi) const {
    const TVariabile_NV& variabile = *FNVEng->VarNV();
    if (variabile.swListProdDinOrice || std::ranges::all_of(Comenzi, &TComandaCFU::DeschisDinListaDeComenzi))
        return true;
    FNVEng->ShowMessage(
        FormateazaMesaj(FNVEng->RS()->rsXNuAreDreptulDeAListaDocDeProdDecatDinProd, {variabile.sUserName}));
    return false;
}

// ---- Totals ----

int TCreareTableleListare::CalculeazaNrFerUsiTotal(const TComenzi& Comenzi) const {
    int total = 0;
    for (const TComandaCFU* comanda : Comenzi) total += comanda->NrTotalFerestreUsi(mnfuNeExclusLaListare);
    return total;
}

TGreutateTermen TCreareTableleListare::CalculeazaGreutateTotala(const TComenzi& Comenzi) {
    if (Comenzi.empty()) return {};
    {
        bool& faraVerificare = FNVEng->VarNV()->swBlocheazaVerificareRezistenta;
        // The flag belongs to the whole engine and is meant to be true for this calculation only.
        // The guard sets it to false at the end of the block, even when the calculation throws.
        faraVerificare = true;
        const auto cuVerificare = qScopeGuard([&] { faraVerificare = false; });
        FConsum->CalculatieConsumInsumat(Comenzi, 1, true, false, mnfuNeExclusLaListare);
    }
    // The weight is read from the rows that the calculation left in cdsConsum, so it must be taken
    // before they are emptied.
    const TGreutateTermen total = GreutateKgConsumFiltrat(FDateList->cdsConsum, FiltruGreutate());
    FDateList->cdsConsum.EmptyDataSet();
    return total;
}

// ---- The list of offers ----

void TCreareTableleListare::CreazaTabelListaOferte(const TComenzi& Comenzi) {
    constexpr int LungimeNumeFisier = 200;
    TDateLoc& dateLoc = *FNVEng->DateLoc();
    // Closed before the test for an empty list, so that no earlier result stays open.
    dateLoc.uqListaOferte.Close();
    if (Comenzi.empty()) return;

    const QString conditie = FiltruIDUnicOferta(Comenzi);
    QStringList tabele, selectii;
    for (const TComandaCFU* comanda : Comenzi) tabele << TDateLoc::NumeTabelOferte(comanda->FDataTabelOferta);
    // Orders may share an offer table. Without this step UNION ALL would return its rows once for
    // each of them: three orders in tables T1, T1 and T2 must give two selections, not three.
    tabele.removeDuplicates();
    tabele.removeIf(
        [&](const QString& tabel) { return !dateLoc.TableExists(tabel, true); });        // of orders never registered
    // At least one table must remain, or the joined query text would be empty.
    if (tabele.isEmpty()) tabele << TDateLoc::NumeTabelOferte(dateLoc.DataDePeServer()); // for the columns
    // Every selection carries the condition for all the offers, and a table returns those that it
    // holds. UNION ALL needs the same number and order of columns from each, so they are listed by
    // name.
    for (const QString& tabel : tabele)
        selectii << u"SELECT %1\nFROM %2\nWHERE %3"_s.arg(dateLoc.ListaCampuriOferte(tabel, true), tabel, conditie);
    dateLoc.uqListaOferte.Open(selectii.join(u"\nUNION ALL\n"_s));

    TKSClientDataSet& oferte = dateLoc.vtListaOferte;
    // The file names are written into this copy, not into the query's result.
    CopiazaStructuraSiDate(oferte, dateLoc.uqListaOferte);
    for (const TComandaCFU* comanda : Comenzi) {
        // An order whose offer is not in the result, such as one never registered, is passed over.
        if (!oferte.Locate(u"IDUnicOferta"_s, comanda->FIDUnicOferta)) continue;
        oferte.Edit();
        // Longer names are cut: of 230 characters the first 200 are kept.
        ScrieCampText(oferte, u"NumeFisier"_s, comanda->DoarFisierComanda().left(LungimeNumeFisier));
        oferte.Post();
    }
}

// ---- Families without rows ----

void TCreareTableleListare::CreazaTabelDimDebDetaliat(const TComenzi& Comenzi, bool, bool, bool, bool) {
    // A refused user leaves the flag as it was; otherwise clearing it is all that happens here.
    if (AreDreptDeListareProductie(Comenzi)) FNVEng->VarNV()->swArticoleGoaleLaInceput = false;
}

void TCreareTableleListare::CreazaTabelListaPozitiiImbinari(const TComenzi& Comenzi) {
    // Called for its message alone, so the result is not used.
    AreDreptDeListareProductie(Comenzi);
}

// This operation and those below do nothing: no consumption is calculated, no table is emptied,
// and ValutaFinala keeps the caller's value.
void TCreareTableleListare::CreazaTabelListareConsum(TComandaCFU*, const TComenzi&, double, bool, bool, bool, bool,
                                                     TTipCategoriiListare, QString&, bool) {}
void TCreareTableleListare::CreazaTabelFormarePret(TComandaCFU*, double, bool, bool) {}
void TCreareTableleListare::CreazaTabelFormarePretFerUsi(TComandaCFU*, double, bool, bool) {}
void TCreareTableleListare::CreazaTabelFormarePretAcc(TComandaCFU*, double, bool) {}
void TCreareTableleListare::CreazaTabelFormarePretInsumat(const TComenzi&, double, bool, bool, QString&) {}
void TCreareTableleListare::CreazaTabelDimDebitare(const TComenzi&) {}
void TCreareTableleListare::CreazaTabelListaDebProfile(const TComenzi&) {}
