// Rebuilds a window on a changed outline: the frame, then the divisions, then the sashes, then all that the old window
// carried besides.
#include "design/editing/changes/SchimbareDimensiuni.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/editing/changes/PreluareFereastra.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSup4Laturi.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/NVLog.h"

#include <QScopedValueRollback>
#include <numeric>

namespace {

// The same 1 mm is the smallest clear opening that GresealaMarimii accepts and the amount by which
// an opening may exceed its ring before it counts as too large.
constexpr double LuminaMinima = 1; // between the profiles, mm

// Carries bars that lie on given lines from the ring of an old opening into the ring of a new one.
class TScalareRama {
public:
    // Bars of type tinLaturaUnghi keep a zoom of 1, so Aplica leaves them alone: they are given by
    // distances along a side, and BandouriScalate stretches those distances itself. For the other
    // types the zoom comes from the two rings: from 1000 x 1000 to 1200 x 1000 it is {1.2, 1}.
    TScalareRama(const TOchi& vechi, const TOchi& nou) {
        if (vechi.FFormaNereg->FTipImpNereg == tinLaturaUnghi) return;
        TRama &ramaVeche = *vechi.RamaInCareEste(), &ramaNoua = *nou.RamaInCareEste();
        const TKSPointD inainte = ramaVeche.FN()->DeterminaDimensiuni(cp0),
                        dupa = ramaNoua.FN()->DeterminaDimensiuni(cp0);
        // A ring without width or height would lead to a division by zero, so the zoom then stays
        // {1, 1} and the bars keep their lines.
        if (inainte.X > 0 && inainte.Y > 0) FZoom = {dupa.X / inainte.X, dupa.Y / inainte.Y};
        FOrigineVeche = {ramaVeche.Left(), ramaVeche.Top()};
        FOrigineNoua = {ramaNoua.Left(), ramaNoua.Top()};
    }

    // A ring that was only built again differs by rounding errors, and its bars must keep their lines.
    void Aplica(TImpartLat& bandou) const {
        if (FZoom.SimilarTo({1, 1}, 1e-9)) return;
        bandou.SetP1(Muta(bandou.P1()));
        bandou.SetP2(Muta(bandou.P2()));
        // The line equation is stored beside the two points, so it has to be derived again once
        // they have moved, or the bar would still be cut along its old line.
        bandou.DreaptaImp = bandou.EcuatieDr();
    }

private:
    // The point is taken relative to the old ring's corner, stretched, and set down from the new
    // ring's corner. With the old left at 100, the new left at 0 and a zoom of 1.2, an X of 600
    // becomes 500, then 600.
    TKSPointD Muta(TKSPointD punct) const {
        punct.SubPoint(FOrigineVeche);
        punct.Zoom(FZoom.X, FZoom.Y);
        return AdunaPuncte(punct, FOrigineNoua);
    }

    TKSPointD FZoom{1, 1}, FOrigineVeche, FOrigineNoua;
};

int Semn(double valoare) { return (valoare > 0) - (valoare < 0); }

// Moves one of the bars that are measured along a side through a point, but not into a neighbour.
void MutaBandoulPeLatura(TDimImpartLat& noi, const TFormaNereg& formaVeche, int index, TKSPointD tinta) {
    // Each Dim is the distance from the bar before it, or from the start of the side for the first
    // one. A move therefore changes two values: with distances 400 and 300, moving the first bar
    // 50 away from the start gives 450 and 250, and the second bar stays where it is.
    const TDimImpartLat& vechi = formaVeche.FDimImpartLat;
    const TImpartLat& bandou = vechi[index];
    const double panaLaTinta = DistantaCuSemnPunctDreapta(tinta, bandou.P1(), bandou.P2());
    const double panaLaInceput = DistantaCuSemnPunctDreapta(formaVeche.FLaturaImp->P1(), bandou.P1(), bandou.P2());
    double deLaInceput = 0;
    for (int i = 0; i <= index; ++i) deLaInceput += vechi[i].Dim;
    // A target on the same side of the bar as the start of the side means a move back towards the
    // start. Distances that run negative turn the sign round: moving from -400 a further 50 away
    // from the start has to give -450.
    const int sens = (Semn(panaLaTinta) == Semn(panaLaInceput) ? -1 : 1) * (deLaInceput < 0 ? -1 : 1);

    const bool areUrmator = index + 1 < std::ssize(vechi);
    // The wanted move is the plain distance from the target to the bar's line. The limits below
    // shorten it, so that the profiles of two neighbours do not overlap: with 300 between them and
    // a C_Total of 30 each, at most 240 is left.
    double mutare = std::abs(panaLaTinta);
    if (sens > 0 && areUrmator)
        mutare =
            std::min(mutare, std::abs(noi[index + 1].Dim) - bandou.Profil.C_Total - vechi[index + 1].Profil.C_Total);
    if (sens < 0 && index > 0)
        mutare = std::min(mutare, std::abs(noi[index].Dim) - bandou.Profil.C_Total - vechi[index - 1].Profil.C_Total);
    // When the neighbours are already closer than their profiles allow, the limit is negative. It
    // is raised to 0, so the bar stays in place and does not jump the other way.
    mutare = sens * std::max(mutare, 0.0);

    noi[index].Dim = bandou.Dim + mutare;
    // What one distance gains the next one loses, so their sum and all the bars further on remain
    // unchanged.
    if (areUrmator) noi[index + 1].Dim = vechi[index + 1].Dim - mutare;
}

// The side of the same number in another shape is selected.
void PreiaLaturaSelectata(TFormaNereg* noua, const TFormaNereg* veche) {
    // The selected side is a pointer into its own shape, so it can only be carried over by its
    // number. Nothing happens when either shape is null.
    if (noua && veche) noua->SetLaturaSelectata(noua->LaturaDupaNr(veche->NrLatura(veche->FLaturaSelectata)));
}

// All children get their old numbers at once: a provisional number may be the old number of another opening, and
// openings are divided and selected by number.
void PreiaNumereleCopiilor(TOchi& nou, const TOchi& vechi) {
    // When the counts differ, only the children that both openings have are numbered. For
    // irregular openings ImparteNeregulat has then already refused the result.
    for (int i = 0; i < std::min(nou.NrOchiuri(), vechi.NrOchiuri()); ++i)
        nou.GetOchiuri(i)->SeteazaFortatNrOchi(vechi.GetOchiuri(i)->FNrOchi);
}

// Returns what is wrong with the size of an undivided opening, or null: its profiles meet, or a bar that is bent too far
// reaches out of the ring.
QString TNVTrsStringsV2::*GresealaMarimii(TOchi& ochi) {
    const TKSPointD marime = ochi.FFormaNereg->DeterminaDimensiuni(cp0),
                    rama = ochi.RamaInCareEste()->FN()->DeterminaDimensiuni(cp0);
    // Two opposite profiles each take their C_Int from the size. An opening 80 wide between
    // profiles of 40 has 0 left, less than the minimum of 1, and is reported as too narrow. The
    // width is tested before the height, so only the first problem is returned.
    const double latime = marime.X - ochi.PProfilSt()->C_Int - ochi.PProfilDr()->C_Int,
                 inaltime = marime.Y - ochi.PProfilSus()->C_Int - ochi.PProfilJos()->C_Int;
    if (latime < LuminaMinima) return &TNVTrsStringsV2::rsOchiulXAreLatimeaPreaMicaPtTermopanulX;
    if (inaltime < LuminaMinima) return &TNVTrsStringsV2::rsOchiulXAreInaltimeaPreaMicaPtTermopanulX;
    if (marime.X > rama.X + LuminaMinima) return &TNVTrsStringsV2::rsOchiulXAreLatimeaPreaMarePtTermopanulX;
    if (marime.Y > rama.Y + LuminaMinima) return &TNVTrsStringsV2::rsOchiulXAreInaltimeaPreaMarePtTermopanulX;
    return nullptr;
}

// Returns why the new opening cannot hold what the old one does, or nothing.
QString DeCeNuIncape(TOchi& nou, TOchi& vechi) {
    // Rectangular openings have no FFormaNereg and are not measured here, so this check does not
    // refuse them.
    const auto mesaj = nou.FFormaNereg ? GresealaMarimii(nou) : nullptr;
    if (!mesaj || GresealaMarimii(vechi)) return {}; // what was wrong before may still be changed
    return vechi.FRama
               ? CerceveauaNuPoateFiPusa(*vechi.FParinteFereastraUsa).Message()
               : FormateazaMesaj(vechi.FNVEng->RS()->*mesaj, {QString::number(vechi.FNrOchi), vechi.DenTermopan()});
}

// The new opening's inner outline with the profiles of the old sash; null when it has no such outline.
std::unique_ptr<TFormaNereg> FormaCcvPeOchiNou(TOchi& nou, const TRama& ccvVeche) {
    // The inner outline has to be rebuilt first, because both the copy and the matching of the
    // sides below read it.
    nou.Reface_FormaNC_Int();
    if (!nou.FFormaNC_Int || !ccvVeche.FN()) return nullptr;
    auto forma = CopiazaLaturile(*nou.FFormaNC_Int);
    TLatura* latura = forma->FLatura;
    // The sides of the copy are walked from FLatura through FLDr, one step for each old side
    // returned, so the profiles land correctly only while LaturileVechi gives the old sides in
    // that same order.
    for (const TLatura* veche : LaturileVechi(*nou.FFormaNC_Int, *ccvVeche.FN())) {
        latura->FProfil = veche->FProfil;
        latura = latura->FLDr;
    }
    return forma;
}

// Additional profiles are kept in FPrSup for a window with an irregular outline and in
// FProfileSupOLD for a rectangular one, so only the matching holder is copied. The accessories are
// added one by one here, and Executa calls PostAddAll once the options have been taken over too.
void PreiaAccesoriile(TFereastraUsa& noua, TFereastraUsa& veche) {
    for (const TAccesoriu& accesoriu : veche.FAccesorii->FAccesorii) noua.FAccesorii->AddSimple(accesoriu, false);
    if (veche.FFormaNereg)
        noua.FPrSup->CopiazaProfileSupLatura(*veche.FFormaNereg, true);
    else
        noua.FProfileSupOLD->Assign(*veche.FProfileSupOLD, true);
}

// Three cases exclude each other: a selected bar, a selected opening, or neither. This can run
// only after the openings have their old numbers, because an index or a pointer from the old
// window means nothing in the new one and the number is the link between them.
void PreiaSelectia(TFereastraUsa& noua, TFereastraUsa& veche) {
    TBandouSelectat bandou = veche.BandouSelectat();
    if (const TOchi* cuBandou = veche.GetOchiuri(bandou.IndexOchi)) {
        bandou.IndexOchi = noua.IndexOchi(noua.GetOchiDupaNr(cuBandou->FNrOchi));
        noua.SetBandouSelectat(bandou);
    } else if (const TOchi* selectat = veche.OchiSelectat()) {
        noua.SetOchiSel(selectat->FNrOchi);
        if (noua.OchiSelectat())
            PreiaLaturaSelectata(noua.OchiSelectat()->FFormaNereg.get(), selectat->FFormaNereg.get());
    } else {
        // The deselection is needed even though the old window had nothing selected, because
        // RefaceCcv selects each opening into which it puts a sash.
        noua.DeselecteazaOchi();
        PreiaLaturaSelectata(noua.FFormaNereg, veche.FFormaNereg);
    }
}

// One rebuild of one window.
class TRefacere {
public:
    // tintaBandou: the point through which the selected bar is to pass.
    TRefacere(TFereastraUsa& veche, std::optional<TKSPointD> tintaBandou, TStringTreeNode* nod)
        : FVeche(veche), FEng(*veche.FNVEng), FContext(*veche.FVarDefO), FTintaBandou(tintaBandou), FNod(nod) {}

    // The openings are divided before any sash is placed, and accessories, texts, selection and
    // options follow only when both steps succeeded. Null means that the partly built window is
    // dropped with this object; the old one is not replaced here.
    std::unique_ptr<TFereastraUsa> Executa(const TFormaNereg* formaModif) {
        FNoua = FVeche.FFormaNereg ? CreeazaPeForma(formaModif ? *formaModif : *FVeche.FFormaNereg)
                                   : CreeazaDreptunghiulara();
        FNoua->FDateCreare = FVeche.FDateCreare;
        PreiaLocul(*FNoua, FVeche);
        // The flag is tested besides the two results because a refusal does not always return
        // false: ImparteNeregulat goes on after lost divisions, and RefaceCcv ignores the result
        // for the inside of a sash.
        if (!RefaceOchiurile() || !RefaceCercevelele() || FSaPierdutCeva) return nullptr;

        PreiaAccesoriile(*FNoua, FVeche);
        PreiaTexteleSiPreturile(*FNoua, FVeche);
        FNoua->FDenCuloarePlc = FVeche.FDenCuloarePlc;
        PreiaSelectia(*FNoua, FVeche);
        FNoua->Seteaza_TLatura_LBaza_si_LTocPeCareSta();
        PreiaOptiunile(*FNoua, FVeche);
        FNoua->SetTipImbColtDorita(FVeche.TipImbColtDorita());
        FNoua->FAccesorii->PostAddAll();
        return Finiseaza() ? std::move(FNoua) : nullptr;
    }

private:
    // An old opening that has a sash, with its counterpart in the new window. The windows own
    // both, so the pairs hold only as long as FNoua is not exchanged, which happens in Finiseaza
    // after the list has been emptied.
    struct TCcvDeRefacut {
        TOchi *OchiV, *OchiN;
    };

    void Raporteaza(const QString& mesaj) const {
        if (FNod) FNod->AddChild(mesaj);
    }

    // What the old window holds has no place in the new one, so the old one stays.
    void Refuza(const QString& mesaj) {
        Raporteaza(mesaj);
        FSaPierdutCeva = true;
    }

    // The new window gets its own copy of the outline, without divisions; RefaceOchi adds those
    // later. The width and height are read from the copy before it is handed over, since the
    // outline may differ from the size in the old window's data.
    std::unique_ptr<TFereastraUsa> CreeazaPeForma(const TFormaNereg& model) const {
        auto forma = FEng.SchimbDim()->CopieFormaNereg(model);
        if (FTintaBandou && FVeche.ImpLatSelectat())
            TFereastraUsa::MiscaIntersectieTocPragDupaBandouVert(FVeche.ImpLatSelectat(), forma.get(), FTintaBandou->X);
        VerificaBoltele(*forma, *FVeche.FFormaNereg);
        TDateFerUsa date = FVeche.DateFerUsa();
        date.dimX = forma->Width();
        date.dimY = forma->Height();
        // Both values must be set before the window is constructed. They belong to the shared
        // context, and SchimbaDimFerUsa puts the earlier values back when it ends, also after an
        // exception.
        FContext.swPastreazaIDUnicProfilLaRecreare = true;
        FContext.UltimulIDUnicProfilInainteDeRecreare = FVeche.FUltimulIDUnicProfil;
        return std::make_unique<TFereastraUsa>(date, std::move(forma), &FEng);
    }

    // A window without an irregular outline is rebuilt from its own data and the four frame
    // profiles; a changed outline passed to Executa has no effect on it.
    std::unique_ptr<TFereastraUsa> CreeazaDreptunghiulara() const {
        TRama& toc = *FVeche.Toc();
        return std::make_unique<TFereastraUsa>(FVeche.DateFerUsa(), toc.ProfilSt(), toc.ProfilSus(), toc.ProfilDr(),
                                               toc.ProfilJos(), &FEng);
    }

    bool RefaceOchiurile() { return RefaceOchi(*FVeche.OchiRadacina(), *FNoua->OchiRadacina()); }

    // Inactive leaves first: the active one's hardware set covers both. Sashes inside these follow in the next round.
    bool RefaceCercevelele() {
        while (!FCcvDeRefacut.empty()) {
            // Taking the whole list out first lets RefaceCcv append the sashes it finds deeper
            // inside without disturbing the loop over this round. The outer loop ends when a round
            // has added none.
            const std::vector<TCcvDeRefacut> runda = std::exchange(FCcvDeRefacut, {});
            for (bool active : {false, true})
                for (const auto& [vechi, nou] : runda)
                    if (vechi->FActiv == active && !RefaceCcv(*vechi, *nou)) return false;
        }
        return true;
    }

    // Equalising may exchange the whole window, so hardware and accessories are dealt with
    // afterwards, on the window that stays. Equalising or updating the dimensions may yield null,
    // and then the current window is kept; only a failure of the hardware sets ends the rebuild.
    bool Finiseaza() {
        if (auto egalizata = FNoua->FereastraEgalizataDacaSaBifat(FNod)) FNoua = std::move(egalizata);
        if (!FNoua->RefaceSeturiFeronerieDacaTrebuie()) {
            Raporteaza(CerceveauaNuPoateFiPusa(FVeche).Message());
            return false;
        }
        FNoua->RefaceAccAsociateCuTermopaneDacaTrebuie();
        if (FNoua->FEsteNecesaraRecreareaFerestrei)
            if (auto actualizata = FEng.SchimbCul()->ActualizeazaCote(*FNoua, FNod)) FNoua = std::move(actualizata);
        return true;
    }

    // ---- Openings ----

    bool RefaceOchi(TOchi& vechi, TOchi& nou) {
        // The number comes first, because the division below finds the new opening by it.
        nou.SeteazaFortatNrOchi(vechi.FNrOchi);
        if (vechi.FFormaNereg ? !vechi.FFormaNereg->FDimImpartLat.empty() : vechi.FImpartire != imNU) {
            if (!(vechi.FFormaNereg ? ImparteNeregulat(vechi, nou) : ImparteDreptunghiular(vechi, nou))) return false;
            // The children need their old numbers before the recursion, which divides them by
            // number in turn.
            PreiaNumereleCopiilor(nou, vechi);
            for (int i = 0; i < std::min(nou.NrOchiuri(), vechi.NrOchiuri()); ++i)
                if (!RefaceOchi(*vechi.GetOchiuri(i), *nou.GetOchiuri(i))) return false;
        } else if (const QString motiv = DeCeNuIncape(nou, vechi); !motiv.isEmpty()) {
            Refuza(motiv);
            return false;
        } else if (vechi.FRama) {
            // The sash is only noted here, so that it is placed when the whole outer division
            // exists and in the order that RefaceCercevelele keeps.
            FCcvDeRefacut.push_back({&vechi, &nou});
        } else {
            PreiaUmplutura(nou, vechi);
        }
        PreiaSetarileOchiului(nou, vechi);
        return true;
    }

    // The last child takes up the change of size.
    bool ImparteDreptunghiular(const TOchi& vechi, const TOchi& nou) {
        std::vector<double> dimensiuni = vechi.FDimImpartire;
        // Without sizes there is no last child to adjust, and reading the back of an empty vector
        // would be undefined. The opening then stays undivided, which does not count as a failure.
        if (dimensiuni.empty()) return true;
        // With children of 400, 400 and 400 and a new width of 1500, the first two keep their size
        // and the last becomes 1500 - 800 = 700. A horizontal division shares out the height, any
        // other the width.
        dimensiuni.back() = (vechi.FImpartire == imORIZONTAL ? nou.FHeight : nou.FWidth) -
                            std::accumulate(dimensiuni.begin(), dimensiuni.end() - 1, 0.0);
        FNoua->ImparteOchiDupaNr(nou.FNrOchi, vechi.FImpartire, vechi.NrOchiuri(), dimensiuni, vechi.FProfilTeuri);
        return true;
    }

    bool ImparteNeregulat(TOchi& vechi, TOchi& nou) {
        const TFormaNereg& formaVeche = *vechi.FFormaNereg;
        TFormaNereg& formaNoua = *nou.FFormaNereg;
        TLatura* laturaImp = formaNoua.LaturaDupaNr(formaVeche.NrLatura(formaVeche.FLaturaImp));
        formaNoua.SetLaturaSelectata(laturaImp);
        formaNoua.FImpartireInainteDeVer6 = formaVeche.FImpartireInainteDeVer6;
        const bool peLatura = formaVeche.FTipImpNereg == tinLaturaUnghi;
        // Distances along a side mean nothing when the new outline has no side of that number, so
        // the rebuild of this opening ends with a message.
        if (peLatura && !laturaImp) {
            Raporteaza(FEng.RS()->rsNuAFostCreatInVer23);
            return false;
        }

        // Distances grow with the side they are measured on: from 1000 to 1200 the factor is 1.2,
        // and a bar at 500 goes to 600. A side without length, or a division of another type,
        // keeps the factor 1.
        const double lungimeVeche = peLatura ? formaVeche.FLaturaImp->Length() : 0;
        TDimImpartLat bandouri = BandouriScalate(vechi, nou, lungimeVeche > 0 ? laturaImp->Length() / lungimeVeche : 1);
        // The selected bar is moved after the scaling and before the bars are handed over, so that
        // the stretching does not carry it away from the target again.
        MutaBandoulSelectat(bandouri, vechi);
        FNoua->ImparteOchiNeregDupaNr(nou.FNrOchi, formaVeche.FTipImpNereg, std::move(bandouri));
        if (nou.NrOchiuri() != vechi.NrOchiuri()) Refuza(FEng.RS()->rsSauPierdutImpartiriLaRefacereaFerestrei);
        RefaceImpartiriGrupa(vechi, nou);
        return true;
    }

    static TDimImpartLat BandouriScalate(const TOchi& vechi, const TOchi& nou, double zoomDistante) {
        const TScalareRama scalare(vechi, nou);
        TDimImpartLat bandouri;
        for (const TImpartLat& model : vechi.FFormaNereg->FDimImpartLat) {
            TImpartLat& bandou = bandouri.emplace_back();
            bandou.Dim = model.Dim * zoomDistante;
            bandou.Unghi1Impartire = model.Unghi1Impartire;
            bandou.HBolta = model.HBolta, bandou.DirBolta = model.DirBolta;
            bandou.SetP1(model.P1()), bandou.SetP2(model.P2());
            // The line is copied as it is, and Aplica derives it anew only when the ring has
            // changed size. In an unchanged ring it thus stays exactly the same.
            bandou.DreaptaImp = model.DreaptaImp;
            bandou.IDGrupa = model.IDGrupa;
            bandou.Profil = model.Profil;
            scalare.Aplica(bandou);
        }
        return bandouri;
    }

    // A bar of a group moves with its group instead.
    void MutaBandoulSelectat(TDimImpartLat& bandouri, const TOchi& vechi) const {
        const TImpartLat* selectat = FTintaBandou ? FVeche.ImpLatSelectat() : nullptr;
        // This runs for each divided irregular opening, but only the one that holds the selected
        // bar may move it; in the others the index would hit an unrelated bar.
        if (!selectat || selectat->IDGrupa != 0 || FVeche.OchiParinteBandouSelectat() != &vechi) return;
        const int index = FVeche.BandouSelectat().IndexBandou;
        if (vechi.FFormaNereg->FTipImpNereg == tinLaturaUnghi)
            MutaBandoulPeLatura(bandouri, *vechi.FFormaNereg, index, *FTintaBandou);
        else if (vechi.FFormaNereg->FTipImpNereg == tinDreapta)
            bandouri[index].DreaptaImp = EcuatieParalelaPrinPunct(*FTintaBandou, selectat->DreaptaImp);
    }

    void RefaceImpartiriGrupa(TOchi& vechi, TOchi& nou) {
        if (vechi.FFormaNereg->FDimImpartLatGrupa.empty()) return;
        nou.Copiaza_DimImpartLatGrupa(vechi.FFormaNereg.get());
        const TScalareRama scalare(vechi, nou);
        TDimImpartLat& grupe = nou.FFormaNereg->FDimImpartLatGrupa;
        // The groups are scaled first and the selected one is moved last, since scaling derives
        // the line from the points again and would overwrite the move.
        for (TImpartLat& grupa : grupe) scalare.Aplica(grupa);

        const TImpartLat* selectat = FTintaBandou ? FVeche.ImpLatSelectat() : nullptr;
        const TImpartLat* grupa =
            selectat && selectat->IDGrupa > 0 ? FVeche.ImpartLatGrupa(selectat->IDGrupa) : nullptr;
        // The group is looked for in this opening first, because the method runs for several
        // openings and the selected group need not occur in each.
        if (grupa && std::ranges::count(grupe, grupa->IDGrupa, &TImpartLat::IDGrupa) > 0)
            FNoua->Seteaza_DimImpartLatGrupa_DreaptaImp(grupa->IDGrupa,
                                                        EcuatieParalelaPrinPunct(*FTintaBandou, grupa->DreaptaImp));
    }

    // ---- Sashes ----

    bool RefaceCcv(TOchi& vechi, TOchi& nou) {
        // The calls that insert a sash are not told the new opening, so it has to be the selected
        // one before IntroduceCcv runs.
        FNoua->SetOchiSel(nou.FNrOchi);
        IntroduceCcv(vechi, nou);
        // The insertion returns no result here, so the presence of the sash is the test. It also
        // catches the case in which FormaCcvPeOchiNou found no inner outline and nothing was
        // inserted.
        if (!nou.FRama) {
            Raporteaza(CerceveauaNuPoateFiPusa(FVeche).Message());
            return false;
        }
        nou.FRama->SetProfilLacrimar(vechi.FRama->FProfilLacrimar);
        nou.FRama->SetPlanCcv(vechi.FRama->FPlanCcv);
        nou.SetAuFostSchimbariManualeInCdsSetFer(vechi.FAuFostSchimbariManualeInCdsSetFer);
        if (vechi.FFormaNereg) RefaceImpartiriGrupa(vechi, nou);
        // The sash's own opening goes through the same steps as the root, and sashes inside it
        // join the waiting list. A plain message leaves the sash undivided, whereas a refusal sets
        // FSaPierdutCeva and makes Executa drop the window.
        RefaceOchi(*vechi.FRama->FOchi, *nou.FRama->FOchi); // when it fails, the sash stays undivided
        return true;
    }

    // Without its hardware set: the sets are placed when all sashes are there.
    void IntroduceCcv(TOchi& vechi, TOchi& nou) {
        // The flag lies in the shared context, so the rollback restores it on every way out,
        // exceptions included.
        const QScopedValueRollback faraSet(FContext.swIntroduceRamaFaraSetFero, true);
        nou.SeteazaOptionaleFer_FaraReintroducere(vechi.FOptionaleFer.Text());
        TRama& ccv = *vechi.FRama;
        if (!vechi.FFormaNereg) {
            FNoua->IntroduceRama(CerceveaCaInOchiul(vechi), ccv.ProfilSt(), ccv.ProfilSus(), ccv.ProfilDr(),
                                 ccv.ProfilJos());
        } else if (auto forma = FormaCcvPeOchiNou(nou, ccv)) {
            // The hinge side is determined twice, since the opening and the sash have separate
            // shapes with sides of their own. The sash's side is looked up before its shape is
            // given away, and the pointer stays valid because only the ownership moves.
            TLatura* balamaleOchi = FVeche.FFunctiiNV->DeterminaLaturaBalamale(*nou.FFormaNereg, vechi.FModDeschidere);
            TLatura* balamaleCcv = FVeche.FFunctiiNV->DeterminaLaturaBalamale(*forma, vechi.FModDeschidere);
            FNoua->IntroduceRamaNereg(CerceveaCaInOchiul(vechi), std::move(forma), balamaleOchi, balamaleCcv);
        }
    }

    TFereastraUsa& FVeche;
    TNVEngine& FEng;
    TVariabile_DefOchiuri& FContext;
    const std::optional<TKSPointD> FTintaBandou;
    TStringTreeNode* const FNod;
    std::unique_ptr<TFereastraUsa> FNoua;
    std::vector<TCcvDeRefacut> FCcvDeRefacut; // the sashes that wait to be put back
    // Once set it stays set: one object serves one rebuild, and a single loss is enough to reject
    // the result.
    bool FSaPierdutCeva = false;
};

} // namespace

QString TSchimbareDimensiuni::MarimeRefuzata(double Latime, double Inaltime) const {
    const TDefinitiiRapoarte& cote = *FNVEng->DefRapoarte();
    return FormateazaMesaj(FNVEng->RS()->rsValoareNepermisaX,
                           {cote.DimToText(Latime, 1) + u" x "_s + cote.DimToText(Inaltime, 1)});
}

std::unique_ptr<TFereastraUsa> TSchimbareDimensiuni::SchimbaDimFerUsa(TFereastraUsa& Fer, const TFormaNereg* FormaModif,
                                                                      bool swSeMiscaBandou, double X_Bandou,
                                                                      double Y_Bandou, TStringTreeNode* Nod) {
    // An outline of 0.1 or less in either direction is turned down before anything is built, with
    // its size in the message. A null outline skips the test, because the window then keeps its
    // own.
    if (FormaModif && (FormaModif->Width() <= 0.1 || FormaModif->Height() <= 0.1)) {
        if (Nod) Nod->AddChild(MarimeRefuzata(FormaModif->Width(), FormaModif->Height()));
        return nullptr;
    }
    TVariabile_DefOchiuri& context = *FNVEng->VarDefO();
    // CreeazaPeForma changes these two values for the window it builds. Without the rollbacks,
    // windows created later would still be built with the settings of this one.
    const QScopedValueRollback pastreazaID(context.swPastreazaIDUnicProfilLaRecreare);
    const QScopedValueRollback ultimulID(context.UltimulIDUnicProfilInainteDeRecreare);
    const auto tintaBandou = swSeMiscaBandou ? std::optional(KSPointD(X_Bandou, Y_Bandou)) : std::nullopt;
    // An exception becomes a message under the node, or a line in the log when there is no node,
    // and the caller gets null as for any other failure. The unfinished window is destroyed with
    // the temporary TRefacere.
    try {
        return TRefacere(Fer, tintaBandou, Nod).Executa(FormaModif);
    } catch (const std::exception& eroare) {
        if (Nod)
            Nod->AddChild(TextExceptie(&eroare));
        else
            TNVLog::ScrieInLog(u"A window could not be rebuilt: "_s + TextExceptie(&eroare));
        return nullptr;
    }
}

std::unique_ptr<TFormaNereg> TSchimbareDimensiuni::FormaNeregNoua(const TFormaNereg* FormaV, TKSPointD PNouLatSel,
                                                                  double HNouLatSel, int DirBoltaNouLatSel,
                                                                  TKSPointD PNouLatDr) const {
    if (!FormaV) return nullptr;
    auto forma = CopiazaLaturile(*FormaV);
    // The side is found in the copy by the number it has in the old outline, so FormaV must have a
    // selected side.
    TLatura& schimbata = *forma->LaturaDupaNr(FormaV->NrLatura(FormaV->FLaturaSelectata));
    schimbata.SetP2(PNouLatDr);
    schimbata.SetP1(PNouLatSel);
    // The height is stored without a sign and the direction separately. A height of -50 with
    // direction 0 is stored as 50 with direction 1, so that an arch is not left without a
    // direction; any other direction given is kept.
    schimbata.FHBolta = std::abs(HNouLatSel);
    schimbata.FDirBolta = schimbata.AreBolta() && DirBoltaNouLatSel == 0 ? 1 : DirBoltaNouLatSel;
    // The outline is moved before the inner points are calculated, so that these fit its final
    // position.
    forma->Repozitioneaza();
    forma->CalculeazaPuncteInterioare();
    return forma;
}

// CreeazaPeForma starts from such a copy, so the new window can own its outline while the source
// shape stays with its owner. The inner points are calculated last, from the copied sides.
std::unique_ptr<TFormaNereg> TSchimbareDimensiuni::CopieFormaNereg(const TFormaNereg& FormaV) const {
    auto forma = CopiazaLaturile(FormaV);
    forma->FImpartireInainteDeVer6 = FormaV.FImpartireInainteDeVer6;
    forma->CalculeazaPuncteInterioare();
    return forma;
}
