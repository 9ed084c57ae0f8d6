// Builds the irregular twin of a rectangular window: its outline, then its divisions, then its sashes with the hardware
// rows that they have, then all that the old window carried besides.
#include "design/editing/changes/SchimbareInFormaNereg.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Mesaje.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/editing/changes/PreluareFereastra.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/NVLog.h"

#include <QScopedValueRollback>

namespace {

// Rebuilds a rectangular window as one with an outline of explicit sides and swaps it into the
// order. SchimbaInFormaNereg has Convertita finish the whole replacement first, so a failure on
// the way leaves the order with the old window. Convertita walks the old and the new tree of
// openings side by side: ConvertesteOchi repeats the divisions and notes the openings that hold a
// sash, and RefaceCcv inserts those sashes and goes back into ConvertesteOchi for what lies in
// them. Openings are paired by number, so an opening has to get its old number before it is
// divided.
struct TCcvDeRefacut { // an opening with a sash, and the one that takes its place
    TOchi *OchiV, *OchiN;
};

// Each side is added by the corner where it starts, going round from the top left. An opening from
// (0, 0) to (1000, 1400) gives the top from (0, 0), the right from (1000, 0), the bottom from
// (1000, 1400) and the left from (0, 1400). Only the bottom is told about a threshold.
std::unique_ptr<TFormaNereg> FormaDinOchiDreptunghiular(TOchi& ochi, bool cuPrag) {
    auto forma = std::make_unique<TFormaNereg>(ochi.Left(), ochi.Top(), 0, 0, false, nullptr, ochi.FNVEng);
    forma->FLatura->FProfil = ochi.FProfilSus;
    forma->AdaugaLatura(ochi.Right(), ochi.Top())->FProfil = ochi.FProfilDr;
    forma->AdaugaLatura(ochi.Right(), ochi.Bottom(), 0, 0, cuPrag)->FProfil = ochi.FProfilJos;
    forma->AdaugaLatura(ochi.Left(), ochi.Bottom())->FProfil = ochi.FProfilSt;
    for (TLatura* latura : *forma) latura->FUnghi = 90;
    forma->CalculeazaPuncteInterioare();
    return forma;
}

// ---- Openings ----

TDimImpartLat BandourileOchiului(const TOchi& vechi) {
    TDimImpartLat bandouri;
    for (int i = 0; i < vechi.NumarBandouri(); ++i) {
        // Bar i lies before opening i + 1, so that opening's top left corner places it. If it
        // starts at Y = 600 under a horizontal division, the line runs through (0, 600) and (1000,
        // 600); the 1000 only gives the direction.
        const TKSPointD dupa = vechi.GetOchiuri(i + 1)->TopLeft();
        TImpartLat& bandou = bandouri.emplace_back();
        // at() throws when the old lists are shorter than the number of bars, which ends the
        // conversion instead of building a bar from nothing.
        bandou.Dim = vechi.FDimImpartire.at(size_t(i));
        bandou.Unghi1Impartire = 90;
        bandou.Profil = vechi.FProfilTeuri.at(size_t(i));
        bandou.DreaptaImp = vechi.FImpartire == imORIZONTAL ? EcuatieDreapta(0, dupa.Y, 1000, dupa.Y)
                                                            : EcuatieDreapta(dupa.X, 0, dupa.X, 1000);
    }
    return bandouri;
}

// Returns the old children in the order of the new ones, which may be the reverse of their own.
std::vector<TOchi*> CopiiiCorespunzatori(const TOchi& vechi, const TOchi& nou) {
    std::vector<TOchi*> copii;
    // Both first openings are read below, so an undivided one has to leave here.
    if (nou.NrOchiuri() == 0) return copii;
    for (const auto& copil : vechi.FOchiuri) copii.push_back(copil.get());
    const auto inceput = vechi.FImpartire == imORIZONTAL ? &TOchi::Top : &TOchi::Left;
    // Different starts of the two first openings mean that the new ones are counted from the other
    // end. With old tops at 0 and 600 and a new first top at 600, the difference of 600 exceeds
    // 0.1 and the old list is turned round.
    if (std::abs((nou.GetOchiuri(0)->*inceput)() - (copii[0]->*inceput)()) > 0.1) std::ranges::reverse(copii);
    copii.resize(size_t(std::min(nou.NrOchiuri(), vechi.NrOchiuri())));
    return copii;
}

// REQUIRES that the new opening has the old one's number.
void ConvertesteOchi(TOchi& vechi, TOchi& nou, std::vector<TCcvDeRefacut>& cercevele) {
    if (vechi.FImpartire != imNU) {
        // The opening to divide is named by its number alone, hence the requirement above.
        nou.FParinteFereastraUsa->ImparteOchiNeregDupaNr(nou.FNrOchi, tinDreapta, BandourileOchiului(vechi));
        if (nou.NrOchiuri() != vechi.NrOchiuri()) // the old window stays as it is
            throw Exception(vechi.FRS->rsSauPierdutImpartiriLaRefacereaFerestrei);
        const std::vector<TOchi*> copii = CopiiiCorespunzatori(vechi, nou);
        // All are numbered first: a provisional number may be the old one of another opening.
        for (size_t i = 0; i < copii.size(); ++i) nou.FOchiuri[i]->SeteazaFortatNrOchi(copii[i]->FNrOchi);
        for (size_t i = 0; i < copii.size(); ++i) ConvertesteOchi(*copii[i], *nou.FOchiuri[i], cercevele);
    } else if (vechi.FRama) {
        // Only noted here; RefaceCcv inserts the sash later and takes the filling from the opening
        // inside it.
        cercevele.push_back({&vechi, &nou});
    } else {
        PreiaUmplutura(nou, vechi);
    }
    PreiaSetarileOchiului(nou, vechi);
    nou.SetAuFostSchimbariManualeInCdsSetFer(vechi.FAuFostSchimbariManualeInCdsSetFer);
}

// ---- Sashes ----

void IntroduceCcvFaraSet(TOchi& vechi, TOchi& nou) {
    nou.Reface_FormaNC_Int();
    // Without an inner outline there is nothing to fit a sash into; RefaceCcv notices that FRama
    // is still null.
    if (!nou.FFormaNC_Int) return;
    auto forma = CopiazaLaturile(*nou.FFormaNC_Int);
    // The copy and the inner outline are walked in step, so that each side's position in the
    // opening picks the profile that the old sash had there.
    const TLatura* interioara = nou.FFormaNC_Int->FLatura;
    for (TLatura* latura : *forma) {
        latura->FProfil = vechi.FRama->ProfilLatura(interioara->PozitieProfil());
        interioara = interioara->FLDr;
    }
    // The hinge side is needed twice, once on the opening's outline and once on the sash's own.
    TLatura* balamaleOchi = nou.FFunctiiNV->DeterminaLaturaBalamale(*nou.FFormaNereg, vechi.FModDeschidere);
    TLatura* balamaleCcv = nou.FFunctiiNV->DeterminaLaturaBalamale(*forma, vechi.FModDeschidere);

    const QScopedValueRollback faraSet(nou.FVarDefO->swIntroduceRamaFaraSetFero, true);
    nou.SeteazaOptionaleFer_FaraReintroducere(vechi.FOptionaleFer.Text());
    // The insertion below is not told which opening is meant, so the selection has to name it.
    nou.FParinteFereastraUsa->SetOchiSel(nou.FNrOchi);
    // balamaleCcv points into the outline that is moved here. It stays valid because only the
    // ownership changes hands, not the sides.
    nou.FParinteFereastraUsa->IntroduceRamaNereg(CerceveaCaInOchiul(vechi), std::move(forma), balamaleOchi,
                                                 balamaleCcv);
}

// A sash that cannot be inserted leaves its opening without one.
void RefaceCcv(TOchi& vechi, TOchi& nou, std::vector<TCcvDeRefacut>& cercevele) {
    IntroduceCcvFaraSet(vechi, nou);
    if (!nou.FRama) return;
    nou.Recreaza_FcdsSetFer();
    if (vechi.FcdsSetFer) CopiazaDateCDS(*nou.FcdsSetFer, *vechi.FcdsSetFer);
    nou.SetFerAreManer(vechi.FFerAreManer);
    nou.FCuloareFixaFeronerie = vechi.FCuloareFixaFeronerie;
    nou.FCuloareFeronerieAleasa = vechi.FCuloareFeronerieAleasa;
    nou.FRama->SetProfilLacrimar(vechi.FRama->FProfilLacrimar);
    // The opening inside the sash needs its old number before ConvertesteOchi divides it. Sashes
    // found there are added to the caller's list.
    nou.FRama->FOchi->SeteazaFortatNrOchi(vechi.FRama->FOchi->FNrOchi);
    ConvertesteOchi(*vechi.FRama->FOchi, *nou.FRama->FOchi, cercevele);
}

// Inactive leaves first, as when a window is rebuilt. Sashes that lie in sashes follow in the next round.
void ConvertesteArborele(TOchi& vechi, TOchi& nou) {
    std::vector<TCcvDeRefacut> deRefacut;
    nou.SeteazaFortatNrOchi(vechi.FNrOchi);
    ConvertesteOchi(vechi, nou, deRefacut);
    while (!deRefacut.empty()) {
        // The round is taken out of the list before the loop, since RefaceCcv appends to deRefacut
        // while the round is being read.
        const std::vector<TCcvDeRefacut> runda = std::exchange(deRefacut, {});
        for (const bool active : {false, true})
            for (const auto& [ochiV, ochiN] : runda)
                if (ochiV->FActiv == active) RefaceCcv(*ochiV, *ochiN, deRefacut);
    }
}

// ---- The window ----

std::unique_ptr<TFereastraUsa> Convertita(TFereastraUsa& veche) {
    auto noua = std::make_unique<TFereastraUsa>(
        veche.DateFerUsa(), FormaDinOchiDreptunghiular(*veche.OchiRadacina(), veche.EsteUsaDeOriceTip()), veche.FNVEng);
    PreiaLocul(*noua, veche);
    ConvertesteArborele(*veche.OchiRadacina(), *noua->OchiRadacina());

    noua->FProfileSupOLD->Assign(*veche.FProfileSupOLD, true);
    PreiaTexteleSiPreturile(*noua, veche);
    noua->Seteaza_TLatura_LBaza_si_LTocPeCareSta();
    PreiaOptiunile(*noua, veche);
    noua->SetswSaListatProductie(veche.swSaListatProductie());
    noua->SetTransmitanta_Uw(veche.Transmitanta_Uw());
    // The accessories are added one by one without follow-up work, which PostAddAll then does once
    // for all of them.
    for (const TAccesoriu& accesoriu : veche.FAccesorii->FAccesorii) noua->FAccesorii->AddSimple(accesoriu, false);
    noua->FAccesorii->PostAddAll();
    noua->AnuleazaSetFeroTrebuieRefacut();
    noua->RefaceAccAsociateCuTermopaneDacaTrebuie();
    return noua;
}

void PreiaSelectia(TFereastraUsa& noua, const TFereastraUsa& veche, bool pentruBolta) {
    // The opening is found again by a point just inside its corner: one that starts at (100, 200)
    // is selected through (102, 202).
    if (TOchi* selectat = veche.OchiSelectat())
        noua.Selecteaza(int(selectat->Left()) + 2, int(selectat->Top()) + 2, {tsOchiuri});
    if (!pentruBolta) return;
    // A selected bar has a non-negative opening index and goes before the top side.
    if (veche.BandouSelectat().IndexOchi >= 0) return noua.SetBandouSelectat(veche.BandouSelectat());
    noua.SelecteazaRadacina();
    noua.FFormaNereg->SetLaturaSelectata(noua.FFormaNereg->LaturaSus());
}

} // namespace

TFereastraUsa* TSchimbareInFormaNereg::SchimbaInFormaNereg(TFereastraUsa* Fer, bool swSelecteazaPtBolta) {
    if (!Fer || Fer->EsteFormaNereg() || !Fer->Toc() || !Fer->ParinteComanda() || !FNVEng->BazaDateDisponibila())
        return nullptr;
    TComandaCFU& comanda = *Fer->ParinteComanda();
    // Read now, because Fer must not be used once the order has taken the replacement.
    const int pozitie = Fer->Pozitie();
    try {
        std::unique_ptr<TFereastraUsa> noua = Convertita(*Fer);
        PreiaSelectia(*noua, *Fer, swSelecteazaPtBolta);
        comanda.SetFereastraUsaDupaPozitie(pozitie, std::move(noua));
    } catch (const std::exception& eroare) { // the order opens all the same, with the window that it had
        TNVLog::ScrieInLog(
            u"Position %1 could not be given an outline: %2"_s.arg(QString::number(pozitie), TextExceptie(&eroare)));
    }
    // The order is asked again, since noua has been given away. After a failure it still holds the
    // rectangular window, which gives null.
    TFereastraUsa* inComanda = comanda.FereastraUsaDupaPozitie(pozitie);
    return inComanda && inComanda->EsteFormaNereg() ? inComanda : nullptr;
}
