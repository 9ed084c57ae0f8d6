// The verification of an order against the catalogue: the walk over everything in it, the removal of positions that
// cannot be repaired, and the messages. TInlocuireArticole does the repairs.
#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "design/orders/InlocuireArticole.h"

namespace {

// These values describe the glazing that was in the opening when the consumption was made. Once
// another takes its place they no longer fit, so they are emptied together.
void StergeValorileDinConsum(TOchi& ochi) {
    ochi.FGrosimeTermopanDinConsum = 0;
    ochi.FPretUnitarDinConsum = 0;
    for (QString* text :
         {&ochi.FCodBaghetaDinConsum, &ochi.FDenBaghetaDinConsum, &ochi.FCodPrSupBaghetaDinConsum,
          &ochi.FDenPrSupBaghetaDinConsum, &ochi.FCodGarnituraGeamDinConsum, &ochi.FPretUnitarDinConsum_Valuta})
        text->clear();
}

// The checks of one position, whose messages go under one node. Each returns false when the position is to be removed.
class TVerificarePozitie {
public:
    TVerificarePozitie(TInlocuireArticole& articole, TTipVerificareComanda tip, TStringTreeNode& nod)
        : FArticole(articole), FTip(tip), FNod(nod) {}

    // The first check that fails ends the verification, as the position is then removed and
    // further repairs would be lost. Fitting sets, accessories and colours are put right where
    // possible but do not decide the result.
    bool Verifica(TFereastraUsa& fereastra) {
        if (!FArticole.VerificaSerie(fereastra.FSerieProfile)) return false;
        for (TRama* rama : fereastra.FRame)
            if (!Laturile(*rama->FOchi) || !Profil(rama->FProfilLacrimar, &fereastra)) return false;
        for (TOchi* ochi : fereastra.FOchiuri)
            if (!Laturile(*ochi)) return false;
        if (!Termopan(fereastra.FTermopanImplicit)) return false;
        for (TOchi* ochi : fereastra.FOchiuri) {
            if (!Bandourile(*ochi) || !Umplutura(*ochi)) return false;
            FArticole.VerificaSetFeronerie(*ochi);
        }
        if (!ProfileSup(fereastra.FFormaNereg, &fereastra)) return false;
        FArticole.VerificaAccesorii(*fereastra.FAccesorii, FNod);
        Culorile(fereastra);
        // The measures are rebuilt last, when no profile or glazing of the window will be
        // exchanged any more.
        for (TOchi* ochi : fereastra.FOchiuri) ochi->Reface_FormaNCote();
        return true;
    }

    // Members pass through the same checks as single windows, with their messages under the
    // panel's node. A member that fails takes the whole panel with it, unless Trece lets it pass.
    bool Verifica(TPanou& panou) {
        if (!FArticole.VerificaSerie(panou.FSerieProfile) || !ProfileSup(panou.FFormaNereg.get(), nullptr))
            return false;
        for (const auto& membru : panou.FFerestreUsi)
            if (!Trece(Verifica(*membru))) return false;
        for (const auto& legatura : panou.FProfileLegatura)
            if (!FArticole.VerificaSerie(legatura->Profil().Serie) || !Profil(*legatura->PProfil(), nullptr))
                return false;
        FArticole.VerificaAccesorii(*panou.FAccesorii, FNod);
        Culorile(panou);
        return true;
    }

private:
    // Where nothing may be removed, a failed check is only noted.
    bool Trece(bool bun) {
        if (bun || FTip != tvcFaraMesajeFaraStergere) return bun;
        FArticole.FProbleme = true;
        return true;
    }

    // pozitie is null for profiles that belong to no single window, such as a panel's joints.
    bool Profil(TProfil& profil, TObjComanda* pozitie) {
        return Trece(FArticole.VerificaProfil(profil, pozitie, FNod).Bun);
    }

    bool Laturile(TOchi& ochi) {
        const auto bun = [&](TProfil* profil) { return Profil(*profil, ochi.FParinteFereastraUsa); };
        // An opening with a shape keeps its profiles on the sides of that shape, and a rectangular
        // one in four fixed fields. In both cases the check stops at the first side that fails.
        if (ochi.FFormaNereg) return std::ranges::all_of(ochi.FFormaNereg->Laturi(), bun, &TLatura::PProfil);
        return std::ranges::all_of(std::array{&ochi.FProfilSt, &ochi.FProfilSus, &ochi.FProfilDr, &ochi.FProfilJos},
                                   bun);
    }

    bool Bandourile(TOchi& ochi) {
        const auto bun = [&](TProfil& profil) { return Profil(profil, ochi.FParinteFereastraUsa); };
        if (ochi.FFormaNereg) return std::ranges::all_of(ochi.FFormaNereg->FDimImpartLat, bun, &TImpartLat::Profil);
        return std::ranges::all_of(ochi.FProfilTeuri, bun);
    }

    bool Termopan(TTermopan& termopan) {
        const auto rezultat = FArticole.VerificaTermopan(termopan, FNod);
        // A replacement is written into the opening or window before the verdict is looked at, so
        // it stays even where a failure is only noted.
        if (rezultat.Nou) termopan = *rezultat.Nou;
        return Trece(rezultat.Bun);
    }

    bool Umplutura(TOchi& ochi) {
        // An opening without glass of a real size has no glazing to check and passes.
        if (!ochi.EOchiCuGeamDimPeste0mm()) return true;
        // The name is copied because Termopan may overwrite the glazing. Comparing it afterwards
        // shows whether another one was put in.
        const QString denumire = ochi.FTermopan.Denumire;
        const bool bun = Termopan(ochi.FTermopan);
        if (ochi.FTermopan.Denumire != denumire) StergeValorileDinConsum(ochi);
        return bun;
    }

    // An additional profile takes the changes only together with a new code or steel.
    bool ProfileSup(const TFormaNereg* forma, TObjComanda* pozitie) {
        if (!forma) return true;
        for (const TLatura* latura : *forma) {
            if (!latura->FProfileSupLatura) continue;
            for (TProfilSupLatura* suplimentar : latura->FProfileSupLatura->ListaProfile()) {
                // VerificaProfil changes the profile it is given, so it works on a copy. The copy
                // is written back only when Schimbat is set.
                TProfil profil = suplimentar->FProfil;
                const auto rezultat = FArticole.VerificaProfil(profil, pozitie, FNod);
                if (!Trece(rezultat.Bun)) return false;
                if (rezultat.Schimbat) suplimentar->FProfil = profil;
            }
        }
        return true;
    }

    void Culorile(TObjComanda& pozitie) {
        // Colours are looked up only for a series that passes its check; otherwise the position
        // keeps the colours it has.
        if (FArticole.VerificaSerie(pozitie.FSerieProfile))
            FArticole.InlocuiesteCuloriVechi(pozitie.FCuloare, pozitie.Stocat().FCuloarePlc, &pozitie);
    }

    TInlocuireArticole& FArticole;
    const TTipVerificareComanda FTip;
    TStringTreeNode& FNod;
};

// Verifies the whole order once: windows, panels, then what belongs to the order itself. Messages
// collect under one root node, and each position gets a child node for as long as it has something
// to say.
class TVerificareComanda {
public:
    TVerificareComanda(TComandaCFU& comanda, TTipVerificareComanda tip, IGenericProgressBar* progres)
        : FComanda(comanda), FTip(tip), FProgres(progres), FArticole(comanda, tip),
          FRadacina(comanda.FVarNV->Mesaje->AddChild(comanda.DoarFisierComanda())) {}
    // An order that raised no message leaves no empty node in the tree.
    ~TVerificareComanda() { TStringTreeNode::DeleteAndNilIfEmpty(FRadacina); }

    bool Executa() {
        ArataProgresul();
        const int ferestreSterse = VerificaPozitiile(FComanda.ListaDoarFerUsi());
        const int panouriSterse = VerificaPozitiile(FComanda.ListaDoarPanouri());
        FArticole.VerificaAccesorii(*FComanda.FAccesorii, *FRadacina);
        const auto termopan = FArticole.VerificaTermopan(FComanda.FTermopanImplicit, *FRadacina);
        if (termopan.Nou) FComanda.FTermopanImplicit = *termopan.Nou;
        VerificaSetulDeAdausuri();
        if (!FComanda.FSerieProfile.isEmpty() && FArticole.VerificaSerie(FComanda.FSerieProfile))
            FArticole.InlocuiesteCuloriVechi(FComanda.StocatComanda().FCuloare, FComanda.StocatComanda().FCuloarePlc,
                                             nullptr);

        AnuntaSterse(FComanda.FRS->rsAuFostSterseXFerestreIncompatibile, ferestreSterse);
        AnuntaSterse(FComanda.FRS->rsAuFostSterseXPanouriIncompatibile, panouriSterse);
        // The strict mode accepts an order only if nothing was removed and its default glazing is
        // good. The plain complete mode accepts it even after removals, and the remaining modes
        // refuse it as soon as a problem was noted.
        if (FTip == tvcCompletStrict) return termopan.Bun && ferestreSterse + panouriSterse == 0;
        return FTip == tvcComplet || !FArticole.FProbleme;
    }

private:
    void ArataProgresul() {
        if (!FProgres || FComanda.NrPozitii() == 0) return;
        FProgres->SetStepPB(1);
        FProgres->SetTitlePB(FComanda.FRS->rsVerifica + u' ' + FComanda.DoarFisierComanda());
        FProgres->SetMaxPB(FComanda.NrPozitii());
        FProgres->SetPositionPB(0);
        FProgres->ShowPB();
    }

    // Returns how many were removed.
    template <class T>
    int VerificaPozitiile(const std::vector<T*>& pozitii) {
        int sterse = 0;
        for (T* pozitie : pozitii) {
            // The node must exist before the checks, which hang their messages on it. It goes away
            // again if it stays empty.
            TStringTreeNode* nod = FRadacina->AddChild(FComanda.DenumirePozitie(*pozitie));
            if (TVerificarePozitie(FArticole, FTip, *nod).Verifica(*pozitie)) {
                TStringTreeNode::DeleteAndNilIfEmpty(nod);
                if (FProgres) FProgres->StepItPB();
                continue;
            }
            // The messages of a removed position go with it, and AnuntaSterse later reports only
            // how many there were. After StergeObiect the pointer must not be used.
            TStringTreeNode::DeleteAndNil(nod);
            FComanda.StergeObiect(pozitie->Pozitie());
            ++sterse;
            // A removed position shortens the bar instead of moving it: with 10 positions and 2
            // removed, the maximum falls to 8 and 8 steps fill it. It never goes below 1.
            if (FProgres && FProgres->GetMaxPB() > 1) FProgres->SetMaxPB(FProgres->GetMaxPB() - 1);
        }
        return sterse;
    }

    // A markup set that is no longer offered gives way to the one of its group that is.
    void VerificaSetulDeAdausuri() {
        const TNVEngine& motor = *FComanda.FNVEng;
        // Nothing changes unless the setting is on, the order names a set and that set is missing
        // from the offered list; IndexOf gives a negative number for a missing one.
        if (!motor.SetariNV()->PreiaAutoDenAdaosNevizibilDacaExistaInAceeasiGrupa ||
            FComanda.FDenSetAdausuri.isEmpty() ||
            motor.StrLists()->ListaSetAdausuriOfertare.IndexOf(FComanda.FDenSetAdausuri) >= 0)
            return;
        const QString set =
            FComanda.FFunctiiNV->CautaDenAdausDupaGrupaSet(FComanda.FDenSetAdausuri, FComanda.FSerieProfile);
        // Where the group has no offered set, the order keeps its old one.
        if (set.isEmpty()) return;
        FComanda.FDenSetAdausuri = set;
        FComanda.SeteazaSwReconsumLaToateElementele();
        FComanda.PreiaAdausuriGeneraleOriginale();
    }

    void AnuntaSterse(const QString& mesaj, int numar) {
        if (numar > 0) FRadacina->AddChild(FormateazaMesaj(mesaj, {QString::number(numar)}));
    }

    TComandaCFU& FComanda;
    const TTipVerificareComanda FTip;
    IGenericProgressBar* const FProgres;
    // One object serves all positions, so a problem noted at any of them is still known when
    // Executa decides the result.
    TInlocuireArticole FArticole;
    TStringTreeNode* FRadacina;
};

} // namespace

bool TComandaCFU::VerificaComandaOK(TTipVerificareComanda Tip, IGenericProgressBar* iProg) {
    // True here means only that nothing was checked: no verification was asked for, or the
    // catalogue or its tables are not there.
    if (Tip == tvcNu || !FNVEng->BazaDateDisponibila() || !FVarDefO->FTab) return true;
    // This object outlives the verification, which is destroyed at the end of the return
    // statement, so its destructor runs only after all removals.
    const TPastreazaPozitiile pastreaza(this);
    return TVerificareComanda(*this, Tip, iProg).Executa();
}
