// The bar optimiser's life: its machine, its small questions and switches, the listing tables after a run.
#include "design/optimisation/bars/OptiProfile.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "containers/BazaDateCDS.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/Necesar.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/optimisation/bars/CautaCampSupElm.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Check.h"

namespace {

// Stands in for a machine when the run has none, so that later steps can read FSetariCNC without a
// special case. Domeniu2 and Deb_LungMaxRest hold the largest int, so no int length can exceed
// them.
TSetariCNC SetariFaraMasina() {
    TSetariCNC setari;
    setari.NrStoc = setari.NrSetariCNC = 1;
    setari.Domeniu2 = setari.Deb_LungMaxRest = std::numeric_limits<int>::max();
    setari.Deb_ExcludeDomeniuUnghi_U2 = setari.Deb_ExcludeDomeniuUnghi_U2_2 = 180;
    setari.Deb_GrosimeDisc = 5;
    setari.Deb_GrosimeDiscDubla = true;
    setari.Deb_PierdereLaInceput = setari.Deb_PierdereLaSfarsit = 10;
    return setari;
}

} // namespace

TOptiProfile::TOptiProfile(TNVEngine& NVEngine, TTipOptimizare ATipOpti)
    : FNVEng(NVEngine), FRS(*NVEngine.RS()), FDateLoc(Necesar(NVEngine.DateLoc())), FFunctiiNV(*NVEngine.FunctiiNV()),
      FDateList(Necesar(NVEngine.DateList())), FTipOpti(ATipOpti), FuqSetariOptiPr(&FDateLoc.ucDL),
      FSQLOptiTime(&FDateLoc.ucDLUpdateOpti) {
    // Tests the enum by its order, with toNormal first and toNormalFaraMesaje last. A new kind has
    // to lie between the two, or this line must change with it.
    if (ATipOpti < toNormal || ATipOpti > toNormalFaraMesaje) throw Exception(u"TTipOptimizare necunoscut!"_s);
    // Comes before the table choices below, since NrSetariCNC(), NrStoc() and the number of the
    // remnant stock are all read from the FSetariCNC that it fills.
    CitesteMasina();
    FDateLoc.SeteazaTabel_SetariOptiProfileInUQ(NrSetariCNC(), FuqSetariOptiPr);
    FuqSetariOptiPr.Open();

    // The catalogue run replaces the machine's stock numbers with the scratch stock, for bars and
    // for remnants. This has to happen before the remnant table is chosen on the next line.
    if (swOptiPtConsumInAtrium()) FSetariCNC.NrStoc = FSetariCNC.NrStocResturi = StocDeLucru;
    FDateLoc.SeteazaTabel_StocProfileResturi(NrStocEfectivResturi());
    // Stock number 0 counts as table 1 here. With NrStoc 0 and remnants in table 1 the two share a
    // table; with remnants in table 2 they are separate.
    FStocResturiSeparat = FDateLoc.NrTabel_StocProfileResturi() != std::max(NrStoc(), 1);
    FGestiuneManualaResturi = Necesar(FNVEng.SetariNV()).Read_GestiuneManualaResturi(NrStocEfectivResturi());
    if (FDateLoc.FSetariDateLoc)
        FCampuriElementePeEtichete = RanduriInTextCuVirgule(
            FDateLoc.FSetariDateLoc->ReadValStr(u"Optimizare"_s, u"CampuriElementePeEtichete"_s));
}

// Fills FSetariCNC and writes the machine's code back into the engine's shared variables, so it
// changes more than this object. The path without a machine clears that code and returns before a
// stock table is chosen.
void TOptiProfile::CitesteMasina() {
    TVariabile_NV& variabile = *FNVEng.VarNV();
    FuqSetariCNC = FDateLoc.CreazaUniQuerySetariMasiniCuVar(variabile.sDenSetariCNC, variabile.sDenSetariCNCVarianta);
    if (!FuqSetariCNC || (swOptiPtConsum() && variabile.sDenSetariCNC.isEmpty())) {
        variabile.sCodSetariCNC.clear();
        FSetariCNC = SetariFaraMasina();
        return;
    }
    variabile.sCodSetariCNC = ValoareCampText(*FuqSetariCNC, u"CodSetariMasini"_s);
    // Also remembers whether the variant works without remnants. NrStoc() on the next line already
    // reads the new settings.
    FSetariCNC = SetarileMasinii(FuqSetariCNC.get(), variabile.sDenSetariCNCVarianta);
    FDateLoc.SeteazaTabel_StocProfile(NrStoc());
}

// The stock tables belong to the local database and outlive this object. Both are closed and lose
// their filter, whether or not the remnants were separate, so that the run's restriction does not
// stay on them.
TOptiProfile::~TOptiProfile() {
    for (TSqlTable* tabel : {&FDateLoc.utStocProfile, &FDateLoc.utStocProfileResturi}) {
        tabel->Close();
        tabel->SetFilterSQL({});
    }
}

// ---- Questions and switches ----

bool TOptiProfile::AreProfileExDebInOpti() const {
    return std::ranges::any_of(ListaProfile, &TListaProfile::AreProfileExDebInOpti);
}

bool TOptiProfile::Deb_LMT2_DouaDimDeTaiereDeodata(int AIndexPr) const {
    NV_CHECK(AIndexPr >= 0 && AIndexPr < std::ssize(ListaProfile));
    return ListaProfile[AIndexPr].SetariCNC.Deb_LMT2_DouaDimDeTaiereDeodata;
}

// Asks the remembered variants, not the switch of the list. After SetFaraResturiProfilSel(true)
// alone, FaraResturiProfilSel() is true while this answer stays as it was.
bool TOptiProfile::FaraResturi() const {
    return EsteSelectata() &&
           FSetariCNC_Varianta_FaraResturi.contains(ListaProfile[FIndexListaProfile].SetariCNC.DenumireDocVarianta);
}

void TOptiProfile::SetFaraResturi(bool valoare) {
    if (!EsteSelectata()) return;
    PentruVariantaSelectata(&TSetariCNC::FaraResturi, valoare);
    // Has to follow the change above, because it reads the new value of the switch from the
    // selected list.
    RetineFaraResturi(ListaProfile[FIndexListaProfile].SetariCNC);
}

// Removing the name first keeps it in the list at most once, and makes switching off the same as
// forgetting it.
void TOptiProfile::RetineFaraResturi(const TSetariCNC& setari) {
    FSetariCNC_Varianta_FaraResturi.removeAll(setari.DenumireDocVarianta);
    if (setari.FaraResturi) FSetariCNC_Varianta_FaraResturi << setari.DenumireDocVarianta;
}

bool TOptiProfile::FaraResturiProfilSel() const {
    return EsteSelectata() && ListaProfile[FIndexListaProfile].SetariCNC.FaraResturi;
}

void TOptiProfile::SetFaraResturiProfilSel(bool valoare) {
    if (EsteSelectata()) ListaProfile[FIndexListaProfile].SetariCNC.FaraResturi = valoare;
}

bool TOptiProfile::OSinguraLungBara() const {
    return EsteSelectata() && ListaProfile[FIndexListaProfile].SetariCNC.OSinguraLungBara;
}

void TOptiProfile::SetOSinguraLungBara(bool valoare) {
    if (EsteSelectata()) PentruVariantaSelectata(&TSetariCNC::OSinguraLungBara, valoare);
}

// REQUIRES a selected list, since the index is used unchecked. The member pointer lets one loop
// serve both switches. The reference to the variant name stays valid, as the loop changes a bool
// and moves no list.
void TOptiProfile::PentruVariantaSelectata(bool TSetariCNC::*comutator, bool valoare) {
    const QString& varianta = ListaProfile[FIndexListaProfile].SetariCNC.DenumireDocVarianta;
    for (TListaProfile& lista : ListaProfile)
        if (lista.SetariCNC.DenumireDocVarianta == varianta) lista.SetariCNC.*comutator = valoare;
}

// ---- The listing tables ----

void TOptiProfile::SalveazaInTableOptiProfileTotul(int ANrEticGoale) {
    TKSClientDataSet& etichete = FDateList.cdsEticOptiProfile;
    for (TKSClientDataSet* tabel : {&FDateList.cdsOptiProfile, &etichete, &FDateList.cdsEticExOpti,
                                    &FDateList.cdsDetaliiOpti, &FDateList.cdsArmaturiProfileOpti})
        tabel->EmptyDataSet();
    // The blank labels go in before the lists are handed over, so they stand first in the label
    // table. Zero or a negative number adds none.
    for (int i = 0; i < ANrEticGoale; ++i) {
        etichete.Append();
        ScrieCampText(etichete, u"EmptyLabel"_s, u"X"_s);
        etichete.Post();
    }
    for (int i = 0; i < std::ssize(ListaProfile); ++i) SalveazaInTableOptiProfile(ListaProfile[i], i);
}
