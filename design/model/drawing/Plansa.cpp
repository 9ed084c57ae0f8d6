// The tools of the model's drawings.
#include "design/model/drawing/Plansa.h"

#include "KSComponents/drawing/EditButtonRight.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/model/ObjComanda.h"
#include "design/engine/NVEngine.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/orders/ComandaCFU.h"

// Turns model measures into strokes, fills and texts on a canvas, for a given origin, scale and
// mirroring. A TPlansa is a light view: derived ones move the origin but share the same canvas, so
// pen, brush and font set through one stay in force for the others. Dimension lines build on it,
// working in pixels along and across the line so that the same code serves horizontal and vertical
// ones. The last functions add the sections, their cutting lines and the captions around a window
// or panel, in a band left free beside and above it.
const TDefinitiiRapoarte& TPlansa::Definitii() const { return *Context.FNVEng->DefRapoarte(); }

// The new origin is in pixels of the canvas, not in model units, so callers convert a model point
// with XExact and YExact first.
TPlansa TPlansa::La(double depX, double depY, double widthOglindire) const {
    return {Suprafata, Context, DPI, depX, depY, Scara, widthOglindire};
}

// Shifts the origin so that the box's corner lands where the origin was: with XMin 100, a zoom of
// 0.5 and DepX 20, the new origin is -30 and X 100 falls on 20 again. The sum of XMin and XMax as
// mirror width turns the box over within its own bounds.
TPlansa TPlansa::DoarCutia(const TLimite& cutie) const {
    return La(DepX - Zoom() * cutie.XMin, DepY - Zoom() * cutie.YMin, cutie.XMin + cutie.XMax);
}

void TPlansa::Creion(TColor culoare, TPenStyle stil) const {
    Suprafata.FKSPen.SetColor(Context.ColorTrs(culoare));
    Suprafata.FKSPen.SetStyle(stil);
}

void TPlansa::Pensula(TColor culoare, TBrushStyle stil) const {
    Suprafata.FKSBrush.SetColor(Context.ColorTrs(culoare));
    Suprafata.FKSBrush.SetStyle(stil);
}

// Leaves the brush at alpha 40, which Pensula doesn't reset. Whoever calls this directly must put
// the alpha back to 255, as Voaleaza does, or later fills come out pale.
void TPlansa::PensulaDeSelectie() const {
    Pensula(clRed, Image32() ? bsSolid : bsClear);
    Suprafata.FKSBrush.SetAlpha(40);
}

void TPlansa::Voaleaza(const TArrayOfTPointF& contur) const {
    // Without a 32-bit image there is no transparency for the veil, so nothing is drawn.
    if (!Image32()) return;
    PensulaDeSelectie();
    Suprafata.FKSPen.SetStyle(psClear);
    Suprafata.PolygonF(contur);
    Suprafata.FKSPen.SetStyle(psSolid);
    Suprafata.FKSBrush.SetAlpha(255);
}

// The width asked for counts just in drawings without colour, where it is in millimetres. Coloured
// ones use one pixel, and the optimised PDF with transparency uses 3 in both cases.
void TPlansa::Grosime(bool Color, double GrosimeLinii) const {
    const bool pentruPDF = Context.PDF_PrintOptimized && Context.PDF_Transparency;
    Suprafata.FKSPen.SetWidth(pentruPDF ? 3 : Color ? 1 : RoundSigur(Mm() * GrosimeLinii));
}

void TPlansa::Font(double marime, TSet<TFontStyle> stil) const {
    Suprafata.FKSFont.SetSize(RoundSigur(Suprafata.FontSizeMul(marime)));
    Suprafata.FKSFont.SetStyle(stil);
}

// The size and colour have to be set after Assign, which overwrites them: the size must pass
// through the canvas's scaling in Font, and the colour through ColorTrs.
void TPlansa::FontImplicit(double marime) const {
    Suprafata.FKSFont.Assign(Definitii().FontImplicit);
    Font(marime, Definitii().FontImplicit.Style);
    Suprafata.FKSFont.SetColor(Context.ColorTrs(clBlack));
}

void TPlansa::FontDeCote() const { Font(Definitii().FontImplicit.Size, Definitii().FontImplicit.Style); }

bool TPlansa::EsteMarcat(const TProfil& profil) const {
    return profil.AreIDUnicProfilOricare(Definitii().MARCARE_IDUnicProfil);
}

// The first match wins: a marked profile takes the marking colour even in a drawing without
// colour. Next comes the order's own brush, which receives the angle of the side, then a flat
// colour when there is no order, and white when colour is off.
void TPlansa::PensulaProfilului(TComandaCFU* comanda, const TProfil& profil, bool marcat, bool Color,
                                double unghi) const {
    if (marcat)
        Pensula(Definitii().CULOARE_IDUnicProfil);
    else if (Color && comanda)
        comanda->SeteazaBrushProfil(Suprafata, profil, true, unghi);
    else
        Pensula(Color ? Context.CuloareProfil(profil) : clWhite);
}

void TPlansa::Poligon(std::initializer_list<TKSPointD> puncte) const {
    QList<QPoint> pixeli;
    for (TKSPointD punct : puncte) pixeli << Pixel(punct);
    Suprafata.Polygon(pixeli);
}

void TPlansa::Dreptunghi(TKSPointD a, TKSPointD b) const { Suprafata.Rectangle(X(a.X), Y(a.Y), X(b.X), Y(b.Y)); }

void TPlansa::Arc(TKSPointD start, TKSPointD sfarsit, const TCerc& cerc, int dirBolta) const {
    // Hard pixels leave a gap at the start, so the arc begins a little earlier.
    if (!Image32()) start = RotestePunct(cerc.Centru, start, -std::numbers::sqrt2 / (Zoom() * cerc.Raza));
    // Mirroring reverses the sense of the arc, so the ends are swapped for one of the two
    // conditions but not for both. A dirBolta of 1 swaps them in a plain view and leaves them in a
    // mirrored one.
    if ((dirBolta != -1) != Oglindita()) std::swap(start, sfarsit); // the canvas draws counter-clockwise
    const TKSPointD centru = Exact(cerc.Centru);
    const double raza = Zoom() * cerc.Raza;
    Suprafata.Arc(RoundSigur(centru.X - raza), RoundSigur(centru.Y - raza), RoundSigur(centru.X + raza) + 1,
                  RoundSigur(centru.Y + raza) + 1, X(start.X), Y(start.Y), X(sfarsit.X), Y(sfarsit.Y),
                  {centru.X, centru.Y}, raza);
}

void TPlansa::AdaugaArc(TArrayOfTPointF& puncte, TKSPointD start, TKSPointD sfarsit, TKSPointD centru, double raza,
                        bool inSensulAcelor, bool cuUltimul) const {
    // The last point is dropped when the next piece of the outline will add it itself. The test
    // for added points keeps an empty arc from removing a point of the piece before it.
    if (AdaugaPuncteArc(puncte, inSensulAcelor != Oglindita(), raza, Exact(centru), Exact(sfarsit), Exact(start)) > 0 &&
        !cuUltimul)
        puncte.removeLast();
}

// Returns the box taken by the text, so that another line can be hung under it with TextSub.
QRect TPlansa::TextCentrat(QPoint centru, const QString& text) const {
    const QSize marime(Suprafata.TextWidth(text), Suprafata.TextHeight(text));
    const QRect cutie(centru - QPoint(marime.width() / 2, marime.height() / 2), marime);
    Suprafata.TextOut(cutie.x(), cutie.y(), text);
    return cutie;
}

QRect TPlansa::TextSub(const QRect& cutie, const QString& text) const {
    // Half the text's height below the box is the new centre, so the two touch: under a box from
    // 100 to 120, a text 16 high is centred at 128 and starts at 120.
    return TextCentrat({cutie.x() + cutie.width() / 2, cutie.y() + cutie.height() + Suprafata.TextHeight(text) / 2},
                       text);
}

// ---- Dimension lines ----

namespace {

// Maps a position along and across the line to a pixel; for a vertical line the two coordinates
// trade places.
QPoint Pe(const TLinieDeCote& linie, double deALungul, double transversal) {
    const QPoint punct(RoundSigur(deALungul), RoundSigur(transversal));
    return linie.Orizontala ? punct : punct.transposed();
}

} // namespace

// The tick is 3 mm long and starts Distanta millimetres from the edge of the drawing, while la is
// already in pixels.
void TLinieDeCote::Liniuta(double la) const {
    Plansa.Suprafata.Line(Pe(*this, la, Margine + Distanta * Plansa.Mm()),
                          Pe(*this, la, Margine + (Distanta + 3) * Plansa.Mm()));
}

void TLinieDeCote::Intre(double inceput, double sfarsit) const {
    Liniuta(inceput);
    Liniuta(sfarsit);
    Plansa.Suprafata.Line(Pe(*this, inceput, Loc()), Pe(*this, sfarsit, Loc()));
}

// A size of zero or less keeps the current font size. The old size is restored, so one shrunken
// text doesn't affect the next.
void TLinieDeCote::Text(double mijloc, const QString& text, int marime) const {
    TVCLFontEml& font = Plansa.Suprafata.FKSFont;
    const int inainte = font.Size();
    if (marime > 0) font.SetSize(marime);
    Plansa.TextCentrat(Pe(*this, mijloc, Loc()), text);
    font.SetSize(inainte);
}

// Texts stay level on vertical lines too, so there it is their height that must fit. A text 60
// wide with room for 40 goes from size 12 to 8, and the result is never below 1.
int TLinieDeCote::MarimeCareIncape(const QString& text, double loc) const {
    const TVCLCanvasEml& suprafata = Plansa.Suprafata;
    const int marime = suprafata.FKSFont.Size();
    const int necesar = Orizontala ? suprafata.TextWidth(text) : suprafata.TextHeight(text);
    return necesar > loc ? std::max(1, int(marime * loc / necesar)) : marime;
}

void TLinieDeCote::Aseaza(TEditButtonRight& edit, double mijloc) const {
    const QPoint centru = Pe(*this, mijloc, Loc());
    edit.SetXCenter(centru.x());
    edit.SetYCenter(centru.y());
    edit.SetVisible(true);
}

// Keeps the list sorted and without equal values, which the binary search here and in
// AdaugaDeparte relies on.
void TPozitiiCote::Adauga(double v) {
    const auto loc = std::ranges::lower_bound(Valori, v);
    if (loc == Valori.end() || *loc != v) Valori.insert(loc, v);
}

// Skips a value within 1 of its next larger neighbour, or of the last one when it goes at the end:
// 1000 is not added after 999.5. The list must not be empty, because the last value is read in
// that case.
void TPozitiiCote::AdaugaDeparte(double v) {
    const auto loc = std::ranges::lower_bound(Valori, v);
    if (std::abs((loc == Valori.end() ? Valori.back() : *loc) - v) > 1) Valori.insert(loc, v);
}

// The position lists are taken by value because the box's full width and height are added to them
// here. Positions are measured from the box's corner and need a starting value, since one
// dimension is written between each pair of neighbours.
void DeseneazaCoteleCutiei(const TPlansa& plansa, const TLimite& cutie, TPozitiiCote peX, TPozitiiCote peY,
                           double distantaJos, double textMinim, bool faraZecimale) {
    const double latime = cutie.XMax - cutie.XMin, inaltime = cutie.YMax - cutie.YMin;
    const TPlansa foaie = plansa.La(plansa.DepX, plansa.DepY, latime);
    foaie.Font(8);
    foaie.Creion(clBlack);
    foaie.Pensula(clWhite);
    const TLinieDeCote jos{foaie, true, foaie.YExact(inaltime), distantaJos};
    const TLinieDeCote dreapta{foaie, false, foaie.DepX + latime * foaie.Zoom(), 7};
    jos.Intre(foaie.DepX, dreapta.Margine);
    dreapta.Intre(foaie.DepY, jos.Margine);

    // Whole millimetres are rounded as in the lists beside the drawing.
    const TDefinitiiRapoarte& definitii = foaie.Definitii();
    const auto cota = [&](double lungime) {
        // Rounding to whole millimetres would distort a measure shown in imperial units, so those
        // are left as they are.
        const bool intreaga = faraZecimale && !definitii.swDesenInSistemImperial;
        return definitii.DimToText(intreaga ? RotunjesteLaIntreg(lungime) : lungime, faraZecimale ? 0 : 1);
    };
    // textMinim is a share of the normal size: at 0.5 a text of size 10 shrinks to 5 at most, even
    // if it then overruns its interval.
    const int marimeMinima = RoundSigur(foaie.Suprafata.FKSFont.Size() * textMinim);
    // Closes the last interval at the edge of the box, unless a position already lies within 1 of
    // it, which would give a sliver with its own dimension.
    peX.AdaugaDeparte(latime);
    for (std::size_t i = 1; i < peX.Valori.size(); ++i) {
        const double lungime = peX.Valori[i] - peX.Valori[i - 1];
        const QString text = cota(lungime);
        jos.Liniuta(foaie.XExact(peX.Valori[i]));
        jos.Text(foaie.XExact(peX.Valori[i] - lungime / 2), text,
                 std::max(jos.MarimeCareIncape(text, lungime * foaie.Zoom()), marimeMinima));
    }
    peY.AdaugaDeparte(inaltime);
    for (std::size_t i = 1; i < peY.Valori.size(); ++i) {
        const double lungime = peY.Valori[i] - peY.Valori[i - 1];
        dreapta.Liniuta(foaie.YExact(peY.Valori[i]));
        dreapta.Text(foaie.YExact(peY.Valori[i] - lungime / 2), cota(lungime));
    }
}

// Adds the three colour channels, so their order doesn't matter. A grey of 64 in each gives 192
// and is dark; pure red gives 255 and is not.
bool CuloareEsteInchisa(TColor culoare) { return (culoare & 255) + (culoare >> 8 & 255) + (culoare >> 16 & 255) < 200; }

bool AreCote(TTipDesenCoteFU cote) { return cote != TTipDesenCoteFU::False && cote != TTipDesenCoteFU::Nu; }

// ---- Windows and panels ----

void DeseneazaSectiunile(const TPlansa& plansa, TObjComanda& obj, const TProfileSupPeLaturi& profileSup) {
    // Work on copies, because the mirroring below changes the drawing and the object's own
    // sections must stay as they are.
    TNVDXF orizontala = *obj.FSectiuneO, verticala = *obj.FSectiuneV;
    if (obj.DesenVedereExterior()) {
        const TRectDXF cutie = orizontala.GetLimits();
        orizontala.MirrorCenterX();
        // Mirroring about its own centre leaves the cut in place, so it is then moved to the
        // mirrored position in the whole width. A cut from 0 to 800 in a width of 1000 moves by
        // 200 and ends at 1000.
        orizontala.Translate(obj.TotalWidth() - (cutie.Left + cutie.Right), 0); // a cut through a slope is shorter
        orizontala.MirrorCenterY();
        verticala.MirrorCenterX();
    }
    // The sections have already been turned for the outside view, so they are placed without the
    // mirroring of the drawing.
    const TPlansa drept = plansa.FaraOglindire();
    orizontala.Draw(plansa.Suprafata, drept.X(obj.DxfWidth()), drept.Y(0), plansa.Scara, plansa.DPI);
    verticala.Draw(plansa.Suprafata, drept.X(0), drept.Y(obj.DxfHeight()), plansa.Scara, plansa.DPI);
    if (plansa.Context.DesenSectiuni.LiniiSectiuni) DeseneazaLiniiSectiuni(plansa, obj, profileSup);
}

void DeseneazaLiniiSectiuni(const TPlansa& plansa, TObjComanda& obj, const TProfileSupPeLaturi& profileSup) {
    const TPlansa drept = plansa.FaraOglindire();
    const TPlansa pozitie = drept.La(drept.XExact(obj.DxfWidth()), drept.YExact(obj.DxfHeight()), 0);
    // The frame here isn't mirrored, so the section point is converted to the current view and
    // added to the outer profiles at the viewer's left.
    const int x = pozitie.X(profileSup.C_TotalExtStPrivitor() +
                            plansa.Context.CotaVedereIntExt(obj.Width(), obj.PunctSectiune().X));
    const int y = pozitie.Y(profileSup.FC_TotalExtSus + obj.PunctSectiune().Y);
    plansa.Creion(clRed);
    plansa.Suprafata.FKSPen.SetWidth(1);
    // Both lines run 5 pixels past the object, whatever the scale.
    plansa.Suprafata.Line(pozitie.X(0) - 5, y, pozitie.X(obj.TotalWidth()) + 5, y);
    plansa.Suprafata.Line(x, pozitie.Y(0) - 5, x, pozitie.Y(obj.TotalHeight()) + 5);
    plansa.Pensula(clBlack);
    plansa.Suprafata.Circle(x, y, 5);
}

void DeseneazaLegenda(const TPlansa& plansa, TObjComanda& obj, const QString& text, double dedesubt, TColor culoare,
                      TColor fundal) {
    TVCLCanvasEml& suprafata = plansa.Suprafata;
    // The font is saved and put back at the end; the pen style and the brush stay as set here.
    const TFont inainte = suprafata.FKSFont.Font();
    plansa.Font(plansa.Definitii().FontImplicit.Size, {fsBold});
    suprafata.FKSFont.SetColor(plansa.Context.ColorTrs(culoare));
    suprafata.FKSPen.SetStyle(psSolid);
    plansa.Pensula(fundal);
    // This is the bottom edge of the caption, dedesubt millimetres under the object, so a taller
    // text grows upwards towards it.
    const double jos = plansa.YExact(obj.TotalHeight() + obj.DxfHeight()) + plansa.Mm() * dedesubt;
    suprafata.TextOut(plansa.FaraOglindire().X(obj.DxfWidth()), RoundSigur(jos - suprafata.TextHeight(text)), text);
    suprafata.FKSFont.Assign(inainte);
}

void DeseneazaTextVedereIntExt(const TPlansa& plansa, TObjComanda& obj, bool Color, double dedesubt) {
    const TVariabile_DefOchiuri& context = plansa.Context;
    DeseneazaLegenda(plansa, obj, obj.DesenVedereInterior() ? context.FRS->rsVedereInt : context.FRS->rsVedereExt,
                     dedesubt, Color ? context.FTipVedereIntExtColor : clBlack,
                     Color ? context.FTipVedereIntExtBrushColor : clWhite);
}
