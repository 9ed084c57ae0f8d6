// Draws an opening: the filling of a leaf with its label and picture, the bars and children of a divided one, its selection,
// and its glass alone with the glazing bars. Sashes are drawn by the window, in passes of their own.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/drawing/Imagini.h"
#include "KSComponents/text/IDUnic.h"
#include "containers/TraducereDate.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/engine/NVEngine.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Sprosuri.h"
#include "design/orders/ComandaCFU.h"

#include <QPolygonF>

namespace {

constexpr int PrindereInVarf = 10; // the fastening kind of a bar that ends in a tip

// Gives the box of the glass in the opening's own coordinates. Without a separate glass shape, the
// right and bottom edges are drawn in by C_Geam of their profiles: Right() 1000 and C_Geam 50 give
// XMax 950.
TLimite CutiaGeamului(TOchi& ochi) {
    if (ochi.FFormaNC_Geam) return ochi.FFormaNC_Geam->DeterminaMargini(cp0);
    return {.XMin = ochi.GlassLeft(),
            .YMin = ochi.GlassTop(),
            .XMax = ochi.Right() - ochi.PProfilDr()->C_Geam,
            .YMax = ochi.Bottom() - ochi.PProfilJos()->C_Geam};
}

// ---- The picture of a panel's plate ----

struct TPlaca {
    QImage Imagine;
    // The real size that the whole picture stands for. Placa returns only sizes above zero, since
    // Mijlocul divides by them.
    double Latime = 0, Inaltime = 0; // mm
};

// Finds the picture by the name of the glass. The result is empty without an order, a record, a
// readable image or a positive plate size, and the callers then draw no picture.
std::optional<TPlaca> Placa(TOchi& ochi) {
    TComandaCFU* comanda = ochi.ParinteComanda();
    if (!comanda || !comanda->FImgTermopan->FindKey({ochi.DenTermopan()})) return {};
    TDataSet& imagini = *comanda->FImgTermopan;
    const TField& imagine = imagini.FieldByName(u"ImaginePlaca"_s);
    // With fewer than 10 bytes in the field the record is taken out of the data set, so a later
    // search for this glass already ends at FindKey. The field must not be read after that.
    if (imagine.AsBytes().size() < 10) {
        imagini.Delete();
        return {};
    }
    TPlaca placa{CreateBitmapFromField(*ochi.FFunctiiNV->KSGraphicsGlobal(), imagine),
                 imagini.FieldByName(u"LatimeMaxPlaca"_s).AsFloat(),
                 imagini.FieldByName(u"InaltimeMaxPlaca"_s).AsFloat()};
    if (placa.Imagine.isNull() || placa.Latime <= 0 || placa.Inaltime <= 0) return {};
    return placa;
}

// The part of the picture that a filling of that size is cut from.
QRectF Mijlocul(const TPlaca& placa, TDimensiuniOchi umplutura) {
    // Scales millimetres to picture pixels and centres the result. A picture 2000 pixels wide for
    // a plate of 1000 mm gives a 500 mm filling 1000 pixels, from 500 to 1500. A filling larger
    // than the plate gives a rectangle that reaches beyond the picture.
    QRectF parte(0, 0, placa.Imagine.width() * umplutura.Width / placa.Latime,
                 placa.Imagine.height() * umplutura.Height / placa.Inaltime);
    parte.moveCenter(QRectF(placa.Imagine.rect()).center());
    return parte;
}

// ---- The name of the glass ----

// Shrinks the font, and splits the name in two lines when that keeps it larger.
QStringList IncadreazaEticheta(TVCLCanvasEml& suprafata, const QString& nume, double latime, double inaltime) {
    TVCLFontEml& font = suprafata.FKSFont;
    // Only shrinks, in proportion and rounded down: size 12 with room for 20 where 30 are needed
    // becomes 8.
    const auto micsoreaza = [&](double loc, int necesar) {
        if (necesar > loc) font.SetSize(int(font.Size() * loc / necesar));
    };
    micsoreaza(inaltime, suprafata.TextHeight(nume) + 4);

    QStringList linii{nume};
    // The size at which the whole name fits the width on one line: size 12, width 60 and a
    // measured length of 90 give 8. For a short name it can be larger than the present size; the
    // two last steps bring it back.
    const int lungime = suprafata.TextWidth(nume) + 4, peOLinie = int(font.Size() * latime / lungime);
    // Compares this with the size that two lines would allow by height. At size 12 with a text
    // height of 16, a height of 30 allows 12 * 30 / 40 = 9, which beats 8, so the name may be
    // split; a height of 24 allows only 7, and the name stays on one line at size 8.
    if (int(font.Size() * inaltime / (2 * (suprafata.TextHeight(nume) + 4))) <= peOLinie) {
        font.SetSize(peOLinie);
    } else if (lungime > latime) {
        // Breaks after the first plus, or after the first space if there is no plus, and keeps the
        // separator on the first line: "4+16+4" becomes "4+" and "16+4". A name with neither stays
        // whole and is shrunk to the width.
        const qsizetype rupere = nume.contains(u'+') ? nume.indexOf(u'+') : nume.indexOf(u' ');
        if (rupere >= 0) linii = {nume.left(rupere + 1), nume.mid(rupere + 1)};
        micsoreaza(latime, std::max(suprafata.TextWidth(linii.first()), suprafata.TextWidth(linii.last())) + 4);
    }
    // The height is checked again because there may now be two lines, or a larger font. The upper
    // limit comes last, so a roomy opening does not get an oversized name.
    micsoreaza(inaltime, int(linii.size()) * suprafata.TextHeight(nume) + 4);
    font.SetSize(std::min(font.Size(), RoundSigur(suprafata.FontSizeMul(9))));
    return linii;
}

void DeseneazaNumeleGeamului(const TPlansa& plansa, TOchi& ochi, bool Color, TShowGlassNames mod) {
    const TFereastraUsa& fereastra = *ochi.FParinteFereastraUsa;
    // Outside the modes True and All, a name is written only if the glass differs from the default
    // one, which is the panel's for a window in a panel and otherwise the window's own.
    const bool toate = mod == TShowGlassNames::True || mod == TShowGlassNames::All;
    const bool diferit = ochi.DenTermopan() != (fereastra.InPanou() ? fereastra.FParintePanou->DenTermopanImplicit()
                                                                    : fereastra.DenTermopanImplicit());
    if (mod == TShowGlassNames::None || !(toate || diferit)) return;

    const TLimite lumina = ochi.FFormaNC_Total ? ochi.FFormaNC_Total->DeterminaMargini(cp0) : ochi.CutiaLuminii();
    // The text runs to the right from this corner, so it must be the one that lands on the left of
    // the drawing: XMin seen from inside, XMax seen from outside.
    TKSPointD colt{plansa.DinInterior() ? lumina.XMin : lumina.XMax, lumina.YMin};
    if (const TFormaNereg* total = ochi.FFormaNC_Total.get(); total && ochi.FFormaNC_Geam)
        colt = {(plansa.DinInterior() ? total->LaturaSt() : total->LaturaDr())->XDr(),
                std::max(total->LaturaSt()->YDr(), ochi.FFormaNC_Geam->LaturaSt()->YDr())};

    TVCLCanvasEml& suprafata = plansa.Suprafata;
    const TColor culoareText = suprafata.FKSFont.Color();
    suprafata.FKSFont.SetStyle(toate && diferit ? TSet<TFontStyle>{fsBold} : TSet<TFontStyle>{});
    const QStringList linii =
        IncadreazaEticheta(suprafata, ochi.FNVEng->TradDate()->Traduce(ttTermopan, ochi.DenTermopan()),
                           (lumina.XMax - lumina.XMin) * plansa.Zoom(), (lumina.YMax - lumina.YMin) * plansa.Zoom());
    suprafata.FKSFont.SetStyle({});
    plansa.Pensula(Color ? ochi.FTermopan.Culoare : clWhite);
    // On a coloured filling the text turns white or black by the darkness of the glass. The font
    // is shared with later drawing, hence the old colour is put back at the end.
    if (Color) suprafata.FKSFont.SetColor(CuloareEsteInchisa(ochi.FTermopan.Culoare) ? clWhite : clBlack);
    for (int y = plansa.Y(colt.Y) + 2; const QString& linie : linii) {
        suprafata.TextOut(plansa.X(colt.X) + 2, y, linie);
        y += suprafata.TextHeight(linie);
    }
    suprafata.FKSFont.SetColor(culoareText);
}

// The order matters: the filling is painted first, and the accessory, the glazing bars, the name
// and the centre mark go over it.
void DeseneazaUmplutura(const TPlansa& plansa, TOchi& ochi, const TParametriDesenFerUsa& p, bool DeseneazaFix) {
    const TColor culoare = p.Color ? ochi.FTermopan.Culoare : clWhite;
    if (ochi.FFormaNereg) {
        // The brush is set in the condition's initialiser, so it is changed even when the test
        // fails and no picture is drawn.
        ochi.FFormaNereg->UmpleInteriorGeamLaCotaTotal(plansa, culoare, p.Color, ochi);
    } else if (plansa.Pensula(culoare); p.Color && !ochi.FParinteFereastraUsa->FswSeScriuDocumenteNVTalvik) {
        const TLimite lumina = ochi.CutiaLuminii();
        // In a mirrored view the pixel of XMin can lie to the right of that of XMax; normalized()
        // puts the edges back in order before the picture is stretched.
        const QRectF cutie(plansa.Pixel({lumina.XMin, lumina.YMin}), plansa.Pixel({lumina.XMax, lumina.YMax}));
        ochi.DeseneazaImaginePlacaInDreptunghi(plansa, cutie.normalized(),
                                               {lumina.XMax - lumina.XMin, lumina.YMax - lumina.YMin});
    }
    ochi.DeseneazaAccesoriulDinFataFerestreiCarePicaDirectPeAcestOchi(plansa, p.Color, true);
    if (ochi.FSprosuri)
        ochi.FSprosuri->Deseneaza(plansa.Suprafata, plansa.DepX, plansa.DepY, plansa.Zoom(), plansa.Zoom(),
                                  plansa.WidthOglindire, p.Color, p.SprosSel);
    DeseneazaNumeleGeamului(plansa, ochi, p.Color, p.swAfisToateTipU);
    if (!DeseneazaFix) return;

    const QPoint centru = plansa.Pixel(ochi.CentruUmplutura());
    // The cross is twice as tall as it is wide: with Mm() at 4 pixels its arms reach 4 pixels
    // sideways and 8 up and down.
    const int mm = RoundSigur(plansa.Mm());
    plansa.Creion(clBlack);
    plansa.Suprafata.Line(centru - QPoint(mm, 0), centru + QPoint(mm, 0));
    plansa.Suprafata.Line(centru - QPoint(0, 2 * mm), centru + QPoint(0, 2 * mm));
}

// ---- Bars ----

void DeseneazaStulp(const TPlansa& plansa, TKSPointD a, TKSPointD b) {
    TVCLCanvasEml& suprafata = plansa.Suprafata;
    suprafata.FKSBrush.SetStyle(bsClear);
    plansa.Creion(clWhite);
    // The wide white line blanks what lies under the axis, so that the two dotted lines, one pixel
    // apart, can be seen on it. The width must go back to 1 before the dots are drawn.
    suprafata.FKSPen.SetWidth(3);
    plansa.Linie(a, b);
    plansa.Creion(clBlack, psDot);
    suprafata.FKSPen.SetWidth(1);
    plansa.Linie(a, b);
    suprafata.Line(plansa.Pixel(a) + QPoint(1, 0), plansa.Pixel(b) + QPoint(1, 0));
}

// Draws the bars that DeseneazaBandouri passes over. It runs after the children, whose fillings
// would otherwise cover the posts. In an irregular shape both end sides must be known, as the axis
// is cut back by their C_Total: from 0 to 1000 with 70 and 60 it runs from 70 to 940.
void DeseneazaStulpii(const TPlansa& plansa, TOchi& ochi) {
    const auto esteStulp = [&](const TProfil& profil) { return ochi.FFunctiiNV->RO_ProfilStulp(profil.TipProfil); };
    if (ochi.FFormaNereg) {
        for (const TImpartLat& bandou : ochi.FFormaNereg->FDimImpartLat)
            if (esteStulp(bandou.Profil) && bandou.LatInt1 && bandou.LatInt2)
                DeseneazaStulp(plansa, PunctLaDistantaDeP1(bandou.P1(), bandou.P2(), bandou.LatInt1->FProfil.C_Total),
                               PunctLaDistantaDeP1(bandou.P2(), bandou.P1(), bandou.LatInt2->FProfil.C_Total));
    } else if (ochi.FImpartire == imVERTICAL) {
        const TLimite lumina = ochi.CutiaLuminii();
        // Bar i lies between openings i and i + 1, so its axis is the left edge of the latter.
        // This needs one opening more than there are bars.
        for (int i = 0; i < ochi.NumarBandouri(); ++i)
            if (const double x = ochi.FOchiuri[i + 1]->Left(); esteStulp(ochi.FProfilTeuri[i]))
                DeseneazaStulp(plansa, {x, lumina.YMin}, {x, lumina.YMax});
    }
}

// Goes round the bar: along one face, then back along the other. C_Total is measured from the axis
// to either side, so an axis at 500 with C_Total 40 has its faces at 460 and 540. The ends lie on
// the edges of the box from CutiaLuminii.
TArrayOfTPointF ConturBandouDrept(const TPlansa& plansa, TOchi& ochi, int index) {
    const TProfil& profil = ochi.FProfilTeuri[index];
    const TLimite lumina = ochi.CutiaLuminii();
    const bool orizontal = ochi.FImpartire == imORIZONTAL;
    const double ax = orizontal ? ochi.FOchiuri[index + 1]->Top() : ochi.FOchiuri[index + 1]->Left();
    const double inceput = orizontal ? lumina.XMin : lumina.YMin, sfarsit = orizontal ? lumina.XMax : lumina.YMax;

    TArrayOfTPointF contur;
    const auto adauga = [&](double deALungul, double deLaAx) {
        contur << plansa.Pixel(orizontal ? KSPointD(deALungul, ax + deLaAx) : KSPointD(ax + deLaAx, deALungul));
    };
    // A tip is one more point on the axis, C_Total beyond the end: a start at 70 with C_Total 40
    // puts it at 30. As the first point it closes the polygon between the last corner and the next
    // one.
    if (profil.TipPrindere1 == PrindereInVarf) adauga(inceput - profil.C_Total, 0);
    adauga(inceput, -profil.C_Total), adauga(sfarsit, -profil.C_Total);
    if (profil.TipPrindere2 == PrindereInVarf) adauga(sfarsit + profil.C_Total, 0);
    adauga(sfarsit, profil.C_Total), adauga(inceput, profil.C_Total);
    return contur;
}

// Follows the outline in one direction: across the first end from st1 to dr1, along that face to
// dr2, across the second end to st2, and back. Points added in another order would make the
// polygon cross itself.
TArrayOfTPointF ConturBandouNeregulat(const TPlansa& plansa, TOchi& ochi, int index) {
    const TImpartLat& b = ochi.FFormaNereg->FDimImpartLat[index];
    const TKSPointD ax1{b.X1T, b.Y1T}, ax2{b.X2T, b.Y2T};
    const TKSPointD st1{b.X1st, b.Y1st}, dr1{b.X1dr, b.Y1dr}, st2{b.X2st, b.Y2st}, dr2{b.X2dr, b.Y2dr};
    TArrayOfTPointF contur;
    const auto adauga = [&](TKSPointD punct) { contur << plansa.Pixel(punct); };
    // The corners of the opening that lie between the faces of the bar.
    const auto colturi = [&](const TLatura* ax, const TLatura* inainte, const TLatura* dupa) {
        // P1C is the corner where a side starts. If the side before is the left neighbour of the
        // one met by the axis, the corner between them is the axis side's own start; if the side
        // after is its right neighbour, it is that neighbour's start. Without an axis side no
        // corner is added.
        if (ax && inainte == ax->FLSt) adauga(ax->P1C(cpTotal));
        if (ax && dupa == ax->FLDr) adauga(dupa->P1C(cpTotal));
    };

    // An end for which this test holds uses its own pair of points and gets neither tip nor
    // corners.
    if (ochi.FParinteFereastraUsa->BandouPeTocSiPrag(&ochi, index, 1)) {
        adauga({b.X1St0, b.Y1St0}), adauga({b.X1Dr0, b.Y1Dr0});
    } else {
        adauga(st1);
        if (b.Profil.TipPrindere1 == PrindereInVarf)
            adauga(PunctLaDistantaDeP1(ax1, ax2, -b.Profil.C_Total));
        else
            colturi(b.LatInt1, b.LatInt1Dr, b.LatInt1St);
        adauga(dr1);
    }
    // The two faces are walked in opposite directions, so the flag is true for just one of these
    // arcs: here for DirBolta 1, on the way back for -1.
    if (b.AreBolta()) plansa.AdaugaArc(contur, dr1, dr2, b.PCentruCerc(), b.RazaCerc(), b.DirBolta == 1);
    if (ochi.FParinteFereastraUsa->BandouPeTocSiPrag(&ochi, index, 2)) {
        adauga({b.X2Dr0, b.Y2Dr0}), adauga({b.X2St0, b.Y2St0});
    } else {
        adauga(dr2);
        if (b.Profil.TipPrindere2 == PrindereInVarf)
            adauga(PunctLaDistantaDeP1(ax2, ax1, -b.Profil.C_Total));
        else
            colturi(b.LatInt2, b.LatInt2St, b.LatInt2Dr);
        adauga(st2);
    }
    if (b.AreBolta()) plansa.AdaugaArc(contur, st2, st1, b.PCentruCerc(), b.RazaCerc(), b.DirBolta == -1);
    return contur;
}

// A bar that runs from side to side of its ring may be welded in: the window marks its ends.
void RetineSudura(TOchi& ochi, TImpartLat& bandou, const TArrayOfTPointF& contur) {
    // Four points mean plain ends, without tips, ring corners or arc points. WeldGeneral keeps the
    // outline whatever the variant, while Weld needs a variant ending in "weld". Otherwise they
    // are emptied, so that no outline from an earlier drawing remains.
    const bool prins = contur.size() == 4 && ochi.FFormaNereg->EsteDreptunghi() &&
                       ochi.FFunctiiNV->BandouPrinsPeAmbelePartiAleRamei(bandou.PozitieStrictaProfilOV(), ochi,
                                                                         *ochi.RamaInCareEste(), true);
    bandou.WeldGeneral = prins ? contur : TArrayOfTPointF();
    bandou.Weld =
        bandou.Profil.Varianta.endsWith(u"weld", Qt::CaseInsensitive) ? bandou.WeldGeneral : TArrayOfTPointF();
}

} // namespace

// The opening less the depth of its four profiles: from 0 to 1000 with C_Total 70 on the left and
// 40 on the right, the box runs from 70 to 960.
TLimite TOchi::CutiaLuminii() {
    if (FFormaNereg) return FFormaNereg->DeterminaMargini(cpTotal);
    return {.XMin = Left() + FProfilSt.C_Total,
            .YMin = Top() + FProfilSus.C_Total,
            .XMax = Right() - FProfilDr.C_Total,
            .YMax = Bottom() - FProfilJos.C_Total};
}

// For a rectangle this is the middle of the opening with its profiles, so unequal profiles do not
// shift it: FLeft 100 and FWidth 600 give 400.
TKSPointD TOchi::CentruUmplutura() {
    return FFormaNereg ? FFormaNereg->CentruDeGreutateGeam() : KSPointD(FLeft + FWidth / 2, FTop + FHeight / 2);
}

// Works recursively: an undivided opening draws its filling, a divided one its bars, then its
// children, then the posts. An opening that holds a sash stops early and leaves its contents to
// the window.
void TOchi::Deseneaza(const TPlansa& Plansa, const TParametriDesenFerUsa& p, bool DeseneazaFix) {
    Plansa.Grosime(p.Color, p.GrosimeLinii);
    Plansa.Creion(clBlack);
    Plansa.Suprafata.FKSBrush.SetStyle(bsClear);
    // The size is set anew here because the name of the glass drawn before may have changed the
    // font.
    Plansa.Font(9, Plansa.Suprafata.FKSFont.Style());
    if (FRama) return;
    if (!EOchiImpartit()) {
        if (EOchiCuGeamDimPeste0mm()) DeseneazaUmplutura(Plansa, *this, p, DeseneazaFix);
        return;
    }
    DeseneazaBandouri(Plansa, p.Color, p.GrosimeLinii);
    // The first pass takes the children that open away from the viewer, the second those that open
    // towards him, so that the latter lie on top where they overlap.
    for (const bool sprePrivitor : {false, true})
        for (const auto& copil : FOchiuri)
            if ((copil->DeschidereInterior() == Plansa.DinInterior()) == sprePrivitor)
                copil->Deseneaza(Plansa, p, DeseneazaFix);
    DeseneazaStulpii(Plansa, *this);
}

// Besides painting, this renews the weld outlines kept in the bars of an irregular shape, so they
// match the last drawing. The bars come from FDimImpartLat there, and from FProfilTeuri in a
// rectangular opening.
void TOchi::DeseneazaBandouri(const TPlansa& Plansa, bool Color, double GrosimeLinii) {
    Plansa.Grosime(Color, GrosimeLinii);
    Plansa.Creion(clBlack);
    const int bandouri = FFormaNereg ? int(FFormaNereg->FDimImpartLat.size()) : NumarBandouri();
    for (int i = 0; i < bandouri; ++i) {
        TImpartLat* bandou = FFormaNereg ? &FFormaNereg->FDimImpartLat[i] : nullptr;
        const TProfil& profil = bandou ? bandou->Profil : FProfilTeuri[i];
        if (FFunctiiNV->RO_ProfilStulp(profil.TipProfil)) continue;
        // The angle goes to the brush along with the profile: an irregular shape's bar gives its
        // own, a straight one has 0 when horizontal and 90 when vertical.
        const double unghi = bandou ? bandou->UnghiDreaptaInSensulAcelorDeLaAxaX() : FImpartire == imORIZONTAL ? 0 : 90;
        Plansa.PensulaProfilului(ParinteComanda(), profil, profil.IDUnicProfil == FDefRapoarte->MARCARE_IDUnicProfil,
                                 Color, unghi);
        const TArrayOfTPointF contur =
            bandou ? ConturBandouNeregulat(Plansa, *this, i) : ConturBandouDrept(Plansa, *this, i);
        Plansa.Suprafata.PolygonF(contur);
        if (bandou) RetineSudura(*this, *bandou, contur);
    }
}

// In an irregular shape the answer is yes only for a rectangular outline with an upright or level
// bar. An index without a bar gives false.
bool TOchi::DesenCoteBandouDreptunghiular(int IndexBnd) {
    if (!FFormaNereg) return true;
    const TImpartLat* bandou = PImpartLatNereg(IndexBnd);
    return bandou && FFormaNereg->EsteDreptunghi() &&
           (bandou->EsteDreaptaVerticala() || bandou->EsteDreaptaOrizontala());
}

void TOchi::DeseneazaImaginePlacaInDreptunghi(const TPlansa& Plansa, const QRectF& Cutie, TDimensiuniOchi Umplutura) {
    // The rectangle is drawn in by one pixel at the left and top, which leaves the edge there
    // uncovered.
    if (const std::optional<TPlaca> placa = Placa(*this); placa && !Plansa.Suprafata.EsteDXF())
        Plansa.Suprafata.StretchDraw(Cutie.adjusted(1, 1, 0, 0), placa->Imagine, Mijlocul(*placa, Umplutura));
}

void TOchi::DeseneazaImaginePlacaInPoligon(const TPlansa& Plansa, const TArrayOfTPointF& Poligon,
                                           TDimensiuniOchi Umplutura, bool Dreptunghi) {
    const QRect cutie = QPolygonF(Poligon).boundingRect().toRect();
    // A rectangle can simply be stretched, except on a 32-bit image, where it goes through the
    // brush like other polygons.
    if (Dreptunghi && !Plansa.Image32()) return DeseneazaImaginePlacaInDreptunghi(Plansa, cutie, Umplutura);
    const std::optional<TPlaca> placa = Placa(*this);
    TVCLCanvasEml& suprafata = Plansa.Suprafata;
    if (!placa || suprafata.EsteDXF() || cutie.isEmpty()) return;
    // The cut-out is scaled to the polygon's bounding box and used as a brush. The offset makes it
    // start at the corner of that box, and the brush must be reset afterwards or later fills would
    // carry the picture.
    suprafata.SetBrushBitmap(placa->Imagine.copy(Mijlocul(*placa, Umplutura).toRect())
                                 .scaled(cutie.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation),
                             GenereazaIDUnic());
    suprafata.SetBrushImage32Offset(cutie.x(), cutie.y());
    Plansa.Creion(clBlack);
    suprafata.PolygonF(Poligon);
    suprafata.ResetBrushBitmap();
}

void TOchi::DeseneazaSelectie(const TPlansa& Plansa, TColor Culoare, int PenWidth, bool SiLaturaSelectata,
                              const std::vector<TEditButtonRight*>& EditProfile) {
    // Keeps the selection visible: a reddish colour becomes blue on a reddish top profile and
    // plain red on others. Other colours stay as given.
    if (CuloareEsteRosiatica(Culoare)) Culoare = CuloareEsteRosiatica(CuloareProfil(*PProfilSus())) ? clBlue : clRed;
    const TOchi* cuCercevea = RamaInCareEste()->FParinteOchi;
    // Solid for an opening outside a sash or in one that opens towards the viewer, dotted for a
    // sash that opens away from him.
    Plansa.Creion(Culoare, !cuCercevea || cuCercevea->DeschidereInterior() == Plansa.DinInterior() ? psSolid : psDot);
    Plansa.Suprafata.FKSPen.SetWidth(PenWidth);
    Plansa.Suprafata.FKSBrush.SetStyle(bsClear);
    if (FFormaNereg) FFormaNereg->DeseneazaSelectie(Plansa, Culoare, PenWidth, SiLaturaSelectata, EditProfile);
}

void TOchi::DeseneazaGeam(const TPlansa& Plansa, TColor CuloareConturGeam, bool swColor) {
    // The side of view is shared state in FVarDefO. It is set before drawing and stays set after
    // the call.
    FVarDefO->swDesenVedereDinInterior = FParinteFereastraUsa->DesenVedereInterior();
    if (FFormaNereg) {
        FFormaNereg->DeseneazaGeam(Plansa, CuloareConturGeam);
    } else {
        Plansa.Creion(CuloareConturGeam);
        Plansa.Pensula(clWhite);
        // The rectangle starts at the origin with the size of the glass, so it is placed without
        // mirroring.
        Plansa.FaraOglindire().Dreptunghi({}, {GlassWidth(), GlassHeight()});
    }
    if (!FSprosuri) return;
    // The glazing bars get a plate limited to the box of the glass, as the glass is drawn here
    // without its opening. The last argument, which carries the selected bar in
    // DeseneazaUmplutura, is false.
    const TPlansa geam = Plansa.DoarCutia(CutiaGeamului(*this));
    FSprosuri->Deseneaza(geam.Suprafata, geam.DepX, geam.DepY, geam.Zoom(), geam.Zoom(), geam.WidthOglindire, swColor,
                         false);
    DeseneazaCoteSprosuri(Plansa);
}

void TOchi::DeseneazaCoteSprosuri(const TPlansa& Plansa) {
    if (!FSprosuri) return;
    const TLimite geam = CutiaGeamului(*this);
    TPozitiiCote peX, peY;
    for (const TSpros& spros : FSprosuri->FItem)
        if (spros.Oriz)
            peY.AdaugaDeparte(spros.CotaT + FSprosuri->FYMinT - geam.YMin);
        else
            peX.AdaugaDeparte(spros.CotaT + FSprosuri->FXMinT - geam.XMin);
    DeseneazaCoteleCutiei(Plansa, geam, peX, peY, 3, 0, false);
}
