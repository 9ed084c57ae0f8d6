// Draws one side of a shape: the lines of its profile, its plain, glass and rebate line, and its selection.
#include "KSComponents/drawing/EditButtonRight.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"

namespace {

// Along the side: straight, with its last pixel, or on an arc of that radius about the side's centre.
void Traseaza(const TPlansa& plansa, const TLatura& latura, TKSPointD start, TKSPointD sfarsit, double raza) {
    // The radius counts only on an arc; a straight side ignores it, which is why DeseneazaSelectie
    // can pass 0 for one.
    if (latura.AreBolta()) return plansa.Arc(start, sfarsit, {latura.PCentruCerc(), raza}, latura.FDirBolta);
    plansa.Linie(start, sfarsit);
    plansa.Suprafata.SetPixel(plansa.X(sfarsit.X), plansa.Y(sfarsit.Y), plansa.Suprafata.FKSPen.Color());
}

// Takes the end from the start corner of the next side, FLDr, at the same depth, so that
// neighbouring lines meet in one point. The radius follows the depth by the sign of FDirBolta:
// with a radius of 1000 and a depth of 60 it becomes 940 for 1 and 1060 for -1.
void TraseazaCota(const TPlansa& plansa, const TLatura& latura, TTipCotaProfil cota, TColor culoare) {
    plansa.Creion(culoare);
    const double adancime = cota == cp0 ? 0 : latura.FProfil.Cota(cota);
    Traseaza(plansa, latura, latura.P1C(cota), latura.FLDr->P1C(cota), latura.RazaCerc() - latura.FDirBolta * adancime);
}

TKSPointD MijloculProfilului(const TLatura& latura) {
    if (latura.NuAreBolta())
        return MijloculSegmentului(latura.PMijloc(), {latura.XMijlocC_Total(), latura.YMijlocC_Total()});
    // Measured from the chord P1-P2 to the middle of the profile at the crown of the arc. With
    // FHBolta 200 and C_Total 70 this gives 165 for FDirBolta 1, and -235 for -1, where the crown
    // lies on the other side of the chord.
    const double spreExterior = latura.FDirBolta * latura.FHBolta - latura.FProfil.C_Total / 2;
    const auto [a, b] = SegmentParalelLaDistanta(latura.P1(), latura.P2(), spreExterior);
    return MijloculSegmentului(a, b);
}

} // namespace

void TLatura::Deseneaza(const TPlansa& Plansa, bool Exterior, bool Interior, bool LegaturaIntExt,
                        bool DeshidereSprePrivitor, TColor Culoare) const {
    TVCLPenEml& creion = Plansa.Suprafata.FKSPen;
    Plansa.Creion(Culoare, DeshidereSprePrivitor ? creion.Style() : psDot);
    auto [start, sfarsit] = FLinieDesen;
    const auto [startTotal, sfarsitTotal] = FLinieDesenTotal;

    if (LegaturaIntExt) {
        // With a coupled arc the joint at an end is left out when this side or its neighbour there
        // is an arc and the angle test for that end holds.
        const bool cuplare = FParinteFereastraUsa && FParinteFereastraUsa->BoltaCuplataCuProfileleAlaturate();
        const auto imbinare = [&](TKSPointD afara, TKSPointD inauntru) {
            Plansa.Linie(afara, inauntru);
            Plansa.Suprafata.SetPixel(Plansa.X(inauntru.X), Plansa.Y(inauntru.Y), creion.Color());
        };
        if (!(cuplare && (AreBolta() || FLSt->AreBolta()) && UnghiCuLatStPtCuplareBolta())) imbinare(start, startTotal);
        if (!(cuplare && (AreBolta() || FLDr->AreBolta()) && UnghiCuLatDrPtCuplareBolta()))
            imbinare(sfarsit, sfarsitTotal);
    }
    if (Exterior) {
        // Moves the end by about 1.41 pixels along the arc at whatever zoom: at zoom 0.5 and
        // radius 1000 the angle is 1.41 / 500 radians. It comes after the joints, which need the
        // true corner, and changes only a local copy of FLinieDesen.
        if (AreBolta() && !Plansa.Image32())
            sfarsit = RotestePunct(PCentruCerc(), sfarsit, std::numbers::sqrt2 / (Plansa.Zoom() * RazaCerc()));
        Traseaza(Plansa, *this, start, sfarsit, RazaCerc());
    }
    if (Interior) {
        // The inner line is solid even when the outer one is dotted, and the pen is left solid for
        // the caller.
        creion.SetStyle(psSolid);
        Traseaza(Plansa, *this, startTotal, sfarsitTotal, RazaCercC(cpTotal));
    }
}

void TLatura::DeseneazaDupaCulPr(const TPlansa& Plansa, bool Exterior, bool Interior, bool LegaturaIntExt,
                                 bool DeshidereSprePrivitor, TColor ACuloareProfil) const {
    Deseneaza(Plansa, Exterior, Interior, LegaturaIntExt, DeshidereSprePrivitor,
              CuloareEsteInchisa(ACuloareProfil) ? clSilver : clBlack);
}

void TLatura::DeseneazaSimplu(const TPlansa& Plansa, TColor Culoare) const {
    TraseazaCota(Plansa, *this, cp0, Culoare);
}
void TLatura::DeseneazaGeam(const TPlansa& Plansa, TColor Culoare) const {
    TraseazaCota(Plansa, *this, cpGeam, Culoare);
}
void TLatura::DeseneazaFalt(const TPlansa& Plansa, TColor Culoare) const {
    TraseazaCota(Plansa, *this, cpFalt, Culoare);
}

void TLatura::DeseneazaSelectie(const TPlansa& Plansa, TColor Culoare, int PenWidth, TEditButtonRight* EditProfil,
                                int NrPr) {
    TVCLCanvasEml& suprafata = Plansa.Suprafata;
    Plansa.Creion(Culoare, suprafata.FKSPen.Style());
    suprafata.FKSPen.SetWidth(PenWidth);
    // The angle below is divided by the length, so a side without length gets neither lines nor
    // button.
    if (Length() < 1e-20) return;

    const auto inAfara = [&](double pixeliDrept, double pixeliArc) {
        if (AreBolta()) return Traseaza(Plansa, *this, P1(), P2(), RazaCerc() + pixeliArc / Plansa.Zoom());
        // Turning both ends about each other by opposite angles shifts them to the same side. For
        // 1 pixel, zoom 0.5 and a length of 1000 the angle is 0.002, which moves an end by 2 mm,
        // that is 1 pixel.
        const double unghi = pixeliDrept / (Plansa.Zoom() * Length());
        Traseaza(Plansa, *this, RotestePunct(P1(), P2(), -unghi), RotestePunct(P2(), P1(), unghi), 0);
    };
    inAfara(1, 1);
    if (FVarDefO->swSelectiePlusPunctat) {
        suprafata.FKSPen.SetStyle(psDot);
        inAfara(2.1, 2);
        suprafata.FKSPen.SetStyle(psSolid);
    }
    suprafata.FKSPen.SetWidth(1);

    const TSetariNV* setari = FNVEng->SetariNV();
    if (!EditProfil || !FVarDefO->swDesenEditareAvansata || !setari || !setari->SetariDiverse_cbxPermiteSchimbProfile)
        return;
    Plansa.Pensula(0xDDDDFF);
    // The canvas takes over the button's font first, because the button's size is measured with it
    // below.
    suprafata.FKSFont.Assign(EditProfil->Font());
    const QPoint centru = Plansa.Pixel(MijloculProfilului(*this));
    EditProfil->SetText(FProfil.Cod);
    EditProfil->SetWidth(suprafata.TextWidth(FProfil.Cod) + 3);
    EditProfil->SetHeight(suprafata.TextHeight(FProfil.Cod) + 3);
    EditProfil->SetXCenter(centru.x());
    EditProfil->SetYCenter(centru.y());
    EditProfil->Tag = NrPr;
    // The handler keeps a bare pointer to this side, so the side must still exist when the button
    // is clicked.
    EditProfil->FOnClick = [this](TEditButtonRight&) { EditProfile_OnClick(); };
    EditProfil->SetVisible(true);
}

void TLatura::EditProfile_OnClick() {
    if (!FParinteFereastraUsa || FProfil.IDUnicProfil < 0) return;
    TFereastraUsa& fereastra = *FParinteFereastraUsa;
    // The frame is searched before the bars, and SchimbaProfil receives a copy of the profile
    // found. An identifier that matches neither changes nothing.
    if (const TLatura* latura = fereastra.LaturaRamaDupaIDProfil(FProfil.IDUnicProfil))
        FVarDefO->SchimbaProfil(TProfil(latura->FProfil), fereastra);
    else if (const TImpartLat* bandou = fereastra.ImpartLatBandou(FProfil.IDUnicProfil).ImpLat)
        FVarDefO->SchimbaProfil(TProfil(bandou->Profil), fereastra);
}
