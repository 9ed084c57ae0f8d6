// The symbols that tell how a sash opens, on the window and on the sheet of its rebate.
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Formate.h"

namespace {

// The apexes point to the hinges, not to the handle.
bool ConventieInversa(const TPlansa& plansa) {
    return plansa.Definitii().swDesenInSistemImperial || plansa.Definitii().swDesenDeschideriVarfSpreBalama;
}

void Traseaza(const TPlansa& plansa, const std::vector<TKSPointD>& puncte) {
    // The first point only positions the pen, so the list must not be empty.
    plansa.Suprafata.MoveTo(plansa.X(puncte[0].X), plansa.Y(puncte[0].Y));
    for (std::size_t i = 1; i < puncte.size(); ++i)
        plansa.Suprafata.LinieIngrosata(plansa.X(puncte[i].X), plansa.Y(puncte[i].Y));
}

// The symbols in a box. Its points are fractions of the box's width and height.
struct TSimbolInCutie {
    // Held by reference, so the symbol must not outlive the sheet. Here it is used as a temporary
    // within one expression.
    const TPlansa& Plansa;
    TKSPointD Colt, Marime;

    // With the corner at (100, 50) and a size of 800 by 1200, the fraction (0.5, 0) becomes (500,
    // 50).
    TKSPointD Punct(TKSPointD p) const { return {Colt.X + p.X * Marime.X, Colt.Y + p.Y * Marime.Y}; }

    // The list is taken by value because its fractions are overwritten with sheet coordinates.
    void Linii(std::vector<TKSPointD> puncte) const {
        for (TKSPointD& punct : puncte) punct = Punct(punct);
        Traseaza(Plansa, puncte);
    }
    void VarfSus() const { Linii({{0, 1}, {0.5, 0}, {1, 1}}); }
    void VarfJos() const { Linii({{0, 0}, {0.5, 1}, {1, 0}}); }
    // Tilting follows the same convention as turning: the apex is at the top, or at the bottom
    // when it points to the hinges.
    void Rabatare() const { ConventieInversa(Plansa) ? VarfJos() : VarfSus(); }

    void Sageata(TKSPointD coada, TKSPointD varf) const {
        Linii({coada, varf});
        // The head is solid even on a dotted shaft. The pen stays solid afterwards, so anything
        // that must keep the dotted style has to be drawn before the arrow.
        Plansa.Suprafata.FKSPen.SetStyle(psSolid);
        const TKSPointD pixel = Plansa.Exact(Punct(varf));
        // The barbs start 2 mm back along the shaft and 1 mm to either side of it. They are
        // computed in pixels, so the head keeps its size at any zoom.
        const TKSPointD inapoi = PunctLaDistantaDeP1(pixel, Plansa.Exact(Punct(coada)), 2 * Plansa.Mm());
        for (double parte : {-1, 1}) {
            const TKSPointD barba = SegmentParalelLaDistanta(inapoi, pixel, parte * Plansa.Mm()).first;
            Plansa.Suprafata.Line(RoundSigur(pixel.X), RoundSigur(pixel.Y), RoundSigur(barba.X), RoundSigur(barba.Y));
        }
    }

    void Culisare(bool spreStanga, bool cuRidicare = false) const {
        // The arrow covers the middle third: towards the left it runs from 2/3 to 1/3, otherwise
        // the other way round.
        const double coada = spreStanga ? 2.0 / 3 : 1.0 / 3;
        Sageata({coada, 0.5}, {1 - coada, 0.5});
        // The lifting variant adds a short stroke down from the tail, a sixth of the box's height.
        if (cuRidicare) Linii({{coada, 0.5}, {coada, 2.0 / 3}});
    }

    void Cruce() const {
        const TKSPointD centru = Plansa.Exact(Punct({0.5, 0.5}));
        const double mm = Plansa.Mm();
        // The arms are half lengths, so the cross is 2 mm wide and 4 mm high whatever the size of
        // the sash.
        for (const TKSPointD brat : {KSPointD(mm, 0), KSPointD(0, 2 * mm)}) {
            Plansa.Suprafata.MoveTo(RoundSigur(centru.X - brat.X), RoundSigur(centru.Y - brat.Y));
            Plansa.Suprafata.LinieIngrosata(RoundSigur(centru.X + brat.X), RoundSigur(centru.Y + brat.Y));
        }
    }

    // About the axis between two points: the half that comes forward, then the other one dotted.
    void Pivot(TKSPointD ax1, TKSPointD ax2, TKSPointD inFata, TKSPointD inSpate) const {
        const auto jumatate = [&](TKSPointD deLa, TKSPointD varf, TKSPointD panaLa) {
            Plansa.Linie(Punct(deLa), Punct(varf));
            Plansa.Linie(Punct(varf), Punct(panaLa));
        };
        jumatate(ax1, inFata, ax2);
        Plansa.Suprafata.FKSPen.SetStyle(psDot);
        // Runs back from the second end of the axis to the first, which closes the figure begun by
        // the first half.
        jumatate(ax2, inSpate, ax1);
        Plansa.Suprafata.FKSPen.SetStyle(psSolid);
    }

    void Deseneaza(TModDeschidere mod) const {
        switch (mod) {
        case mdOS:
        // Turn and turn-tilt sashes share the turning triangle. The tilting lines of the latter
        // are added after the switch.
        case mdOBS: Linii({{0, 0}, {1, 0.5}, {0, 1}}); break;
        case mdOD:
        case mdOBD: Linii({{1, 0}, {0, 0.5}, {1, 1}}); break;
        case mdBJOS: VarfSus(); break;
        case mdBSUS: VarfJos(); break;
        case mdCBD:
        // The tilting lines come before the arrow, because the arrow leaves the pen solid and
        // would lose their dotted style.
        case mdCBS: Rabatare(), Culisare(mod == mdCBD); break;
        case mdCD:
        case mdCRD: Culisare(true, mod == mdCRD); break;
        case mdCS:
        case mdCRS: Culisare(false, mod == mdCRS); break;
        case mdCF: Cruce(); break;
        case mdGLTN: Sageata({0.5, 2.0 / 3}, {0.5, 1.0 / 3}); break;
        case mdGLTNJ: Sageata({0.5, 1.0 / 3}, {0.5, 2.0 / 3}); break;
        case mdPVT: Pivot({0, 0.5}, {1, 0.5}, {0.5, 0}, {0.5, 1}); break;
        case mdPRLL: VarfJos(), VarfSus(); break;
        case mdPVTVS: Pivot({0.25, 0}, {0.25, 1}, {1, 0.5}, {0, 0.5}); break;
        case mdPVTVD: Pivot({0.75, 0}, {0.75, 1}, {0, 0.5}, {1, 0.5}); break;
        // Other modes, such as a fixed sash, get no symbol.
        default: break;
        }
        if (mod == mdOBS || mod == mdOBD) Rabatare();
    }
};

// A range test that depends on the order of the enumeration: a mode inserted between these two
// would count as hinged.
bool PeBalamale(TModDeschidere mod) { return mod >= mdOBS && mod <= mdBSUS; }

// The lines of a hinged sash on a shape: from the ends of a side to the turn apex, and on over the tilt apex to "baza".
void TraseazaPeForma(const TPlansa& plansa, const TFormaNereg& forma, TModDeschidere mod, TKSPointD start,
                     TKSPointD sfarsit, TKSPointD baza) {
    const bool invers = ConventieInversa(plansa);
    // The shape holds two sets of apexes, one for each convention, and the choice must be the same
    // for all three points or the lines would mix them.
    const TKSPointD rotire = invers ? KSPointD(forma.FXOscilantImperial, forma.FYOscilantImperial)
                                    : KSPointD(forma.FXOscilant, forma.FYOscilant);
    const TKSPointD stanga = invers ? KSPointD(forma.FXBatantStImperial, forma.FYBatantStImperial)
                                    : KSPointD(forma.FXBatantSt, forma.FYBatantSt);
    const TKSPointD dreapta = invers ? KSPointD(forma.FXBatantDrImperial, forma.FYBatantDrImperial)
                                     : KSPointD(forma.FXBatantDr, forma.FYBatantDr);
    // One unbroken path: the turning triangle ends at the corner from which the tilting lines
    // start, so that corner is shared. For the opposite hand the two ends of the side swap roles.
    if (mod == mdOBS)
        Traseaza(plansa, {sfarsit, rotire, start, stanga, baza});
    else if (mod == mdOBD)
        Traseaza(plansa, {start, rotire, sfarsit, dreapta, baza});
    else
        Traseaza(plansa, {sfarsit, rotire, start});
}

// The turning lines start from the side opposite their apex: the handle side when the apex points
// to the hinges, otherwise the hinge side. The result can be null, so callers must check it.
const TLatura* LaturaSimbolului(const TPlansa& plansa, const TFormaNereg& forma) {
    return ConventieInversa(plansa) ? forma.FLaturaManerCcv : forma.FLaturaBalamaleCcv;
}

void EticheteazaFaltul(const TPlansa& plansa, const TFormaNereg& forma) {
    // Shows at most one decimal and drops a zero: 90 stays 90 and 22.5 stays 22.5, with the
    // separator from the format settings.
    const auto numar = [&](double v) { return FormatFloat(u"0.#"_s, v, forma.FVarNV->AFormatSettings); };
    const TLimite cutie = forma.DeterminaMargini(cpFalt);
    plansa.Pensula(clWhite);
    for (const TLatura* latura : forma) {
        plansa.FontImplicit(8);
        const QRect lungime = plansa.TextCentrat(plansa.Pixel({latura->XMijlocC_Falt(), latura->YMijlocC_Falt()}),
                                                 numar(latura->LengthC(cpGeam)));
        // A bowed side also gets its radius, placed by the rectangle that the length's text
        // returned.
        if (latura->AreBolta()) plansa.TextSub(lungime, u'r' + numar(latura->RazaCercC(cpFalt)));
        plansa.FontImplicit(6);
        const TKSPointD colt = latura->CalculeazaPunctInterior(latura->FProfil.Cota(cpFalt) + 6 * plansa.Mm(),
                                                               latura->FLSt->FProfil.Cota(cpFalt) + 6 * plansa.Mm());
        if (colt.X > cutie.XMin || colt.Y > cutie.YMin)
            plansa.TextCentrat(plansa.Pixel(colt), numar(latura->FUnghi) + u'°');
    }
}

} // namespace

void TRama::DeseneazaSimbolDeschidere(const TPlansa& Plansa, bool Color, double GrosimeLinii) {
    // The setting can switch the symbols off. When no settings are loaded they are drawn.
    if (!FParinteOchi || (FNVEng->SetariNV() && !FNVEng->SetariNV()->SetariDiverse_cbxDeseneazaDescFero)) return;
    Plansa.Grosime(Color, GrosimeLinii);
    // Solid lines mean that the sash opens towards the viewer, dotted ones that it opens away.
    Plansa.Creion(clBlack, DeschidereInterior() == Plansa.DinInterior() ? psSolid : psDot);
    Plansa.Suprafata.FKSBrush.SetStyle(bsClear);

    const TModDeschidere mod = FParinteOchi->FModDeschidere;
    const TModDeschidere desenat = ConventieInversa(Plansa) ? FFunctiiNV->DeschidereOpusa_Imperial(mod) : mod;
    // Sashes without a shape, and modes that are not hinged, are drawn in the bounding box. The
    // opposite mode applies only without a shape, since on a shape the convention is handled by
    // the choice of side and apexes.
    if (!FN() || !PeBalamale(mod))
        return TSimbolInCutie{Plansa, {Left(), Top()}, {Width(), Height()}}.Deseneaza(FN() ? mod : desenat);

    const TLatura* latura = LaturaSimbolului(Plansa, *FN());
    if (!latura) return;
    // The tilting lines end on the side opposite their apex, so the base changes with the
    // convention.
    const TLatura* baza = ConventieInversa(Plansa) ? FN()->LaturaSus() : FN()->LaturaJos();
    const double retras = FN()->EsteTriunghi() ? 0.2 : 0; // keeps the lines off the sides of a triangle
    // On a triangle a side of 1000 is used from 200 to 800, on other shapes from end to end.
    const auto capat = [&](const TLatura& l, bool start) {
        return l.PLaDistDeP1(l.Length() * (start ? retras : 1 - retras));
    };
    // The last point is the start of the base for mdOBS and its end otherwise. Modes without
    // tilting ignore it.
    TraseazaPeForma(Plansa, *FN(), mod, capat(*latura, true), capat(*latura, false), capat(*baza, mod == mdOBS));
}

void TFereastraUsa::DeseneazaFormaFalt(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara,
                                       double, int NrOchi) {
    // Sets the side of view in the shared FVarDefO before the sheet is built on it.
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    TOchi* ochi = OchiDupaNrOchi(NrOchi);
    if (!ochi || !ochi->FRama) return;
    const TPlansa plansa{Suprafata, *FVarDefO, DPI, DepX, DepY, Scara};
    TModDeschidere mod = ochi->FModDeschidere;
    if (!FFormaNereg) {
        plansa.Dreptunghi({}, {ochi->FWidth, ochi->FHeight});
        if (ConventieInversa(plansa)) mod = FFunctiiNV->DeschidereOpusa_Imperial(mod);
        // Another test on the order of the enumeration: modes from mdGLTN onwards get just the
        // rectangle here.
        if (mod < mdGLTN) TSimbolInCutie{plansa, {}, {ochi->FWidth, ochi->FHeight}}.Deseneaza(mod);
        return;
    }

    // The returned sheet is the one that matches the drawn rebate, so the labels and the opening
    // symbol use it, while the dimensions stay on the original sheet.
    const TPlansa falt = ochi->FFormaNereg->DeseneazaFalt(plansa, clBlack);
    // Lengths, angles and dimensions are added for shapes that are not plain rectangles.
    if (!ochi->FormaEsteDreptunghi()) {
        EticheteazaFaltul(falt, *ochi->FFormaNereg);
        ochi->FFormaNereg->DeseneazaCote(plansa, cpFalt, false);
    }
    const TFormaNereg& cercevea = *ochi->FRama->FN();
    // The tilting lines end on a neighbouring side: at the start of the previous one for mdOBS, at
    // the end of the next one otherwise. Sliding and other modes without hinges get no symbol on a
    // shape here.
    if (const TLatura* latura = LaturaSimbolului(plansa, cercevea); latura && PeBalamale(mod))
        TraseazaPeForma(falt, cercevea, mod, latura->P1(), latura->P2(),
                        mod == mdOBS ? latura->FLSt->P1() : latura->FLDr->P2());
}
