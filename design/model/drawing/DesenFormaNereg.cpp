// Draws an irregular shape side by side: its outlines, the band of its profiles, its glass, selection and dimension lines.
#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

namespace {

void UmpleProfilul(const TPlansa& plansa, const TLatura& latura, bool cuNumar) {
    // Both lines are only read here, so they must already match the current drawing when the fill
    // begins.
    const auto& [start, sfarsit] = latura.FLinieDesen;
    const auto& [startTotal, sfarsitTotal] = latura.FLinieDesenTotal;
    // The band runs along one arc and back along the other with the direction reversed, which
    // closes it without crossing. An arched side leaves here and gets no number.
    if (latura.AreBolta()) {
        TArrayOfTPointF banda;
        const bool sens = latura.FDirBolta == 1;
        plansa.AdaugaArc(banda, start, sfarsit, latura.PCentruCerc(), latura.RazaCerc() * plansa.Zoom(), sens, true);
        plansa.AdaugaArc(banda, sfarsitTotal, startTotal, latura.PCentruCerc(),
                         latura.RazaCercC(cpTotal) * plansa.Zoom(), !sens, true);
        return plansa.Suprafata.PolygonF(banda);
    }
    plansa.Poligon({start, startTotal, sfarsitTotal, sfarsit});
    if (!cuNumar) return;
    plansa.Font(6, plansa.Suprafata.FKSFont.Style());
    // The average of the four corners: for (0,0), (100,0), (10,20) and (90,20) the midpoints are
    // (50,0) and (50,20), and the number lands at (50,10).
    const TKSPointD mijloc =
        MijloculSegmentului(MijloculSegmentului(start, sfarsit), MijloculSegmentului(startTotal, sfarsitTotal));
    plansa.TextCentrat(plansa.Pixel(mijloc), QString::number(latura.NrLatura()));
}

} // namespace

// Run first by the drawing methods below, since the viewing side is a shared setting that another
// window may have changed. A shape without a window leaves it as it stands.
void TFormaNereg::PreiaVederea() const {
    if (TFereastraUsa* fereastra = FLatura->FParinteFereastraUsa)
        FVarDefO->swDesenVedereDinInterior = fereastra->DesenVedereInterior();
}

// A straight side adds just its first point, because the next side supplies the other end. YMinim
// cuts off the top of straight sides only: with 100, a corner at 40 is drawn at 100, while arcs
// keep their points.
TArrayOfTPointF TFormaNereg::GenereazaPoligon(const TPlansa& Plansa, double YMinim) const {
    TArrayOfTPointF poligon;
    for (const TLatura* latura : *this)
        if (latura->AreBolta())
            Plansa.AdaugaArc(poligon, latura->P1(), latura->P2(), latura->PCentruCerc(), latura->RazaCerc(),
                             latura->FDirBolta == 1);
        else
            poligon << Plansa.Pixel({latura->FX, std::max(latura->FY, YMinim)});
    return poligon;
}

void TFormaNereg::Deseneaza(const TPlansa& Plansa, bool Exterior, bool Interior, bool LegaturaIntExt,
                            bool GolesteInterior, const TOchi* OchiParinte, TColor Culoare, TColor CuloarePrag) const {
    PreiaVederea();
    TFereastraUsa* fereastra = FLatura->FParinteFereastraUsa;
    // Mirroring needs the width of the whole window; a shape that stands alone is mirrored within
    // its own width.
    const TPlansa plansa = Plansa.La(Plansa.DepX, Plansa.DepY, fereastra ? fereastra->Width() : Width());
    // True when the opening turns towards the viewer, and also when there is no parent opening.
    const bool sprePrivitor = !OchiParinte || OchiParinte->DeschidereInterior() == plansa.DinInterior();
    // The clearing pass goes over the whole shape before the real drawing begins, so that clearing
    // one side cannot wipe the lines of its neighbour.
    if (GolesteInterior && sprePrivitor)
        for (const TLatura* latura : *this) latura->Deseneaza(plansa, Exterior, false, false, true, clBlack);
    for (const TLatura* latura : *this)
        latura->Deseneaza(plansa, Exterior, Interior, LegaturaIntExt, sprePrivitor,
                          latura->FswPrag ? CuloarePrag : Culoare);
}

void TFormaNereg::DeseneazaSimplu(const TPlansa& Plansa, TColor Culoare) const {
    PreiaVederea();
    for (const TLatura* latura : *this) latura->DeseneazaSimplu(Plansa, Culoare);
}

void TFormaNereg::DeseneazaGeam(const TPlansa& Plansa, TColor Culoare) const {
    PreiaVederea();
    // The sheet is fitted to the glass outline, so the result does not depend on the profiles
    // around it.
    const TPlansa plansa = Plansa.DoarCutia(DeterminaMargini(cpGeam));
    for (const TLatura* latura : *this) latura->DeseneazaGeam(plansa, Culoare);
}

// Returns the sheet fitted to this outline, so that the caller can go on drawing in the same
// coordinates.
TPlansa TFormaNereg::DeseneazaFalt(const TPlansa& Plansa, TColor Culoare) const {
    PreiaVederea();
    const TPlansa plansa = Plansa.DoarCutia(DeterminaMargini(cpFalt));
    for (const TLatura* latura : *this) latura->DeseneazaFalt(plansa, Culoare);
    return plansa;
}

void TFormaNereg::DeseneazaProfilul(const TPlansa& Plansa, bool Color, bool NrLaLaturi) const {
    PreiaVederea();
    TComandaCFU* comanda = FLatura->ParinteComanda();
    // Fills come in a loop of their own, before the outlines; in a single loop the fill of one
    // side could cover the outline of the one before it.
    for (const TLatura* latura : *this) {
        Plansa.PensulaProfilului(comanda, latura->FProfil, Plansa.EsteMarcat(latura->FProfil), Color,
                                 latura->UnghiInSensulAcelorDeLaAxaX());
        // The pen takes the colour of the brush, so the fill shows no border of its own.
        Plansa.Creion(Plansa.Suprafata.FKSBrush.Color());
        // Threshold profiles are left unfilled here, but the second loop still outlines them.
        if (!FFunctiiNV->RO_ProfilPrag(latura->FProfil.TipProfilConsDeb)) UmpleProfilul(Plansa, *latura, NrLaLaturi);
    }
    for (const TLatura* latura : *this) {
        // A marked profile comes first with the report's colour, then the order's colour if
        // colours are wanted and an order exists, and white otherwise.
        const TColor culoare = Plansa.EsteMarcat(latura->FProfil) ? FDefRapoarte->CULOARE_IDUnicProfil
                               : Color && comanda                 ? comanda->CuloareProfil(latura->FProfil).RGB
                                                                  : clWhite;
        latura->DeseneazaDupaCulPr(Plansa, true, true, true, true, culoare);
    }
}

void TFormaNereg::UmpleInteriorGeamLaCotaTotal(const TPlansa& Plansa, TColor CuloareGeam, bool Color,
                                               TOchi& OchiParinte) const {
    PreiaVederea();
    const auto contur = [&](const TArrayOfTPointF& poligon, TColor culoare) {
        Plansa.Creion(culoare);
        Plansa.Suprafata.FKSBrush.SetStyle(bsClear);
        Plansa.Suprafata.PolygonF(poligon);
    };
    const TFormaNereg* geam = OchiParinte.FFormaNC_Geam.get();
    if (const TFormaNereg* lumina = OchiParinte.FFormaNC_Total.get()) {
        // The daylight is cut at the top of the glass, so the filling does not rise above it on
        // straight sides. Without glass the limit is 0.
        const TArrayOfTPointF poligon = lumina->GenereazaPoligon(Plansa, geam ? geam->Top() : 0);
        if (poligon.size() >= 2) {
            if (Color && FVarDefO->swDesenCuloareTermopan) {
                Plansa.Creion(clBlack);
                Plansa.Pensula(CuloareGeam);
                Plansa.Suprafata.PolygonF(poligon);
            }
            // Drawn again over the filling with a clear brush; without colour this is the only
            // outline.
            contur(poligon, clBlack);
        }
        TLimite cutie = geam ? lumina->DeterminaMargini(cp0) : DeterminaMargini(cpTotal);
        // The box is cut like the polygon, so the image is sized for the visible part: a daylight
        // from 50 to 1050 with glass starting at 70 gives a height of 980.
        if (geam) cutie.YMin = std::max(cutie.YMin, geam->Top());
        if (Color && !OchiParinte.FParinteFereastraUsa->FswSeScriuDocumenteNVTalvik)
            OchiParinte.DeseneazaImaginePlacaInPoligon(
                Plansa, poligon, {cutie.XMax - cutie.XMin, cutie.YMax - cutie.YMin}, EsteDreptunghi());
    }
    // The inner and glass outlines are working aids, shown only in advanced editing.
    if (!FVarDefO->swDesenEditareAvansata) return;
    constexpr TColor bleu = 0xFFFFAA;
    if (OchiParinte.FFormaNC_Int) contur(OchiParinte.FFormaNC_Int->GenereazaPoligon(Plansa), clSilver);
    if (geam) contur(geam->GenereazaPoligon(Plansa), bleu);
}

void TFormaNereg::DeseneazaSelectie(const TPlansa& Plansa, TColor Culoare, int PenWidth, bool SiLaturaSelectata,
                                    const std::vector<TEditButtonRight*>& EditProfile) {
    PreiaVederea();
    TVCLCanvasEml& suprafata = Plansa.Suprafata;
    // Boxes are matched to sides by position; sides beyond the end of the list get none, so an
    // empty list is allowed.
    for (int nr = 0; TLatura * latura : *this) {
        latura->DeseneazaSelectie(Plansa, Culoare, PenWidth, nr < std::ssize(EditProfile) ? EditProfile[nr] : nullptr,
                                  nr);
        ++nr;
    }
    Plansa.Voaleaza(GenereazaPoligon(Plansa));
    if (!SiLaturaSelectata) return;
    // Drawn again over the general selection so that it stands out. A selected side must exist
    // when SiLaturaSelectata is set, as it is not checked here.
    FLaturaSelectata->DeseneazaSelectie(Plansa, clBlue, 4, nullptr, -1);
    Plansa.Creion(clBlack);
    // The circle marks the first point of the selected side. Its radius is 4 pixels at 96 DPI and
    // grows with the resolution up to 10: 144 DPI gives 6, while 300 gives 12.5, rounded up to 13
    // and limited to 10.
    Plansa.Pensula(clBlue);
    suprafata.Circle(Plansa.X(FLaturaSelectata->FX), Plansa.Y(FLaturaSelectata->FY),
                     std::min(10, int(RotunjesteInSus(4.0 * suprafata.FCanvasDPI / 96))));
}

void TFormaNereg::DeseneazaCote(const TPlansa& Plansa, TTipCotaProfil TipCota, bool AFaraZecimale) const {
    PreiaVederea();
    const TLimite cutie = DeterminaMargini(TipCota);
    TPozitiiCote peX, peY;
    for (const TLatura* latura : *this) {
        // Positions are counted from the corner of the box: a point at 350 in a box starting at 50
        // is entered as 300. Corners and box must use the same TipCota, or the chains would not
        // start at zero.
        peX.AdaugaDeparte(latura->P1C(TipCota).X - cutie.XMin);
        peY.AdaugaDeparte(latura->P1C(TipCota).Y - cutie.YMin);
    }
    DeseneazaCoteleCutiei(Plansa, cutie, peX, peY, 8, 2.0 / 3, AFaraZecimale);
}
