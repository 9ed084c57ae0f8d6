// Draws a frame ring: its profiles, its inner opening, the handle of a sash with its height, and the name of its hardware
// set. A height typed into the drawing comes back here.
#include "KSComponents/drawing/EditButtonRight.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/engine/NVEngine.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/FeronerieSalvata.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/ListaEditCote.h"
#include "design/model/shape/Orientare.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

namespace {

// Painting goes from back to front: Deseneaza draws the profiles of the ring, lets the opening
// FOchi draw itself over them, and puts the handle of a sash last. The handle's point is found
// once and then feeds its picture, the check against nearby bars and the dimension line. When the
// caller supplies a list of edit controls, the dimension becomes a control that remembers how its
// value relates to the stored height. EdtCotaManerKeyDown uses that memory to turn the typed
// number back into a height, with an undo step saved first. The hardware set's name is drawn by a
// separate method.
constexpr double DeLaBuza = 20; // from the lip of the sash to its handle

// One profile of a rectangular ring, which runs clockwise from one corner to the next.
void DeseneazaLatura(const TPlansa& plansa, TKSPointD start, TKSPointD sfarsit, const TProfil& profil,
                     const TProfil& inainte, const TProfil& dupa) {
    // The inner edge runs parallel to the outer one at C_Total. Its ends are cut back by the
    // C_Total of the neighbours, which gives the mitre: a side 1000 long between neighbours of 70
    // has an inner edge from 70 to 930. With UnghiIntregSt or UnghiIntregDr set, that end takes
    // the same trim as the outer edge instead, so it is cut square.
    const auto [startInauntru, sfarsitInauntru] = SegmentParalelLaDistantaInvers(start, sfarsit, profil.C_Total);
    plansa.Poligon({PunctLaDistantaDeP1(start, sfarsit, profil.CotaImbStDesen),
                    PunctLaDistantaDeP1(sfarsit, start, profil.CotaImbDrDesen),
                    PunctLaDistantaDeP1(sfarsitInauntru, startInauntru,
                                        profil.UnghiIntregDr ? profil.CotaImbDrDesen : dupa.C_Total),
                    PunctLaDistantaDeP1(startInauntru, sfarsitInauntru,
                                        profil.UnghiIntregSt ? profil.CotaImbStDesen : inainte.C_Total)});
}

// Moves the point given by PunctManer 20 towards the middle of the sash. Y grows downwards, so a
// handle on the top side moves by +20 and one on the bottom side by -20. The right side falls
// under default, and so would ppNu, which Deseneaza excludes before calling.
TKSPointD PunctulManerului(TRama& rama, double inaltime) {
    const TKSPointD inFalt = rama.PunctManer(inaltime);
    switch (rama.FPozLaturaManer) {
    case ppSus: return {inFalt.X, inFalt.Y + DeLaBuza};
    case ppJos: return {inFalt.X, inFalt.Y - DeLaBuza};
    case ppSt: return {inFalt.X + DeLaBuza, inFalt.Y};
    default: return {inFalt.X - DeLaBuza, inFalt.Y};
    }
}

// "plansa" has its origin in the handle's point.
void DeseneazaManerul(const TPlansa& plansa, const QString& tipArt, TPozitieProfilSDSJ latura, bool inDreapta) {
    // The lever reaches 10 past the pivot on one side and its full length on the other, pointing
    // away from the side that carries it. With 120 and inDreapta it covers X from -120 to 10.
    const auto brat = [&](double lungime) {
        plansa.Dreptunghi({inDreapta ? -lungime : -10, -10}, {inDreapta ? 10 : lungime, 10});
    };
    if (tipArt == u"Broasca") {
        plansa.Dreptunghi({-20, -35}, {20, 130});
        plansa.Dreptunghi({-10, 60}, {10, 100});
        brat(120);
    } else if (tipArt == u"Cremon" && EsteOrizontala(latura)) {
        // On a horizontal side the plate lies flat and the lever stands upright, pointing into the
        // sash: down to 100 from the top side, up to -100 from the bottom one.
        plansa.Dreptunghi({-35, -15}, {35, 15});
        plansa.Dreptunghi({-10, latura == ppSus ? -10.0 : -100.0}, {10, latura == ppSus ? 100.0 : 10.0});
    } else if (tipArt == u"Cremon") {
        plansa.Dreptunghi({-15, -35}, {15, 35});
        brat(100);
    }
}

// Puts an ellipse beside the handle as a warning that a bar is too close. Opening modes outside
// the two groups tested here get no mark, even though the caller found a collision.
void MarcheazaInghesuiala(const TPlansa& plansa, TModDeschidere mod, bool inDreapta) {
    constexpr TColor violet = 0x800080;
    const TSetModDeschidere laterale{mdOBS, mdOBD, mdOS,  mdOD,  mdCBD,   mdCBS,
                                     mdCD,  mdCS,  mdCRD, mdCRS, mdPVTVS, mdPVTVD};
    const bool lateral = laterale.Contains(mod);
    if (!lateral && mod != mdBJOS && mod != mdBSUS && mod != mdPVT) return;
    plansa.Creion(lateral ? violet : clRed);
    plansa.Pensula(clRed);
    const QPoint centru = plansa.Pixel(lateral ? KSPointD(inDreapta ? -20 : 20, 0) : KSPointD(0, 20));
    // These radii are pixels, not model units, so the mark keeps its size at any zoom while its
    // centre moves with the drawing.
    const QPoint raze = lateral ? QPoint(10, 6) : QPoint(6, 10);
    plansa.Suprafata.Ellipse(centru.x() - raze.x(), centru.y() - raze.y(), centru.x() + raze.x(),
                             centru.y() + raze.y());
}

// The faces of the opening's bars where they meet the handle's side, as coordinates along that side.
std::vector<double> FeteLaManer(TOchi& ochi, int idProfil, TPozitieProfilSDSJ latura) {
    const bool lateral = latura == ppSt || latura == ppDr;
    std::vector<double> fete;
    if (ochi.FFormaNereg) {
        // Each end of a bar may touch two sides of the shape. If either carries the handle's
        // profile, both faces at that end are kept, as Y for an upright side and as X for a
        // horizontal one.
        const auto capat = [&](const TLatura* st, const TLatura* dr, TKSPointD fataSt, TKSPointD fataDr) {
            if ((st && st->FProfil.IDUnicProfil == idProfil) || (dr && dr->FProfil.IDUnicProfil == idProfil))
                fete.insert(fete.end(), {lateral ? fataSt.Y : fataSt.X, lateral ? fataDr.Y : fataDr.X});
        };
        for (const TImpartLat& b : ochi.FFormaNereg->FDimImpartLat) {
            capat(b.LatInt1StI, b.LatInt1DrI, {b.X1stI, b.Y1stI}, {b.X1drI, b.Y1drI});
            capat(b.LatInt2StI, b.LatInt2DrI, {b.X2stI, b.Y2stI}, {b.X2drI, b.Y2drI});
        }
    } else if (ochi.FImpartire == (lateral ? imORIZONTAL : imVERTICAL) &&
               ochi.PProfilLatura(latura)->IDUnicProfil == idProfil) {
        // The divisions are distances from one bar axis to the next, so they are summed up from
        // the edge. With Top at 0, divisions of 600 and 500 and a C_Int of 35, the faces are 565,
        // 635, 1065 and 1135.
        double ax = lateral ? ochi.Top() : ochi.Left();
        for (int i = 0; i < ochi.NumarBandouri(); ++i) {
            ax += ochi.FDimImpartire[i];
            fete.insert(fete.end(), {ax - ochi.FProfilTeuri[i].C_Int, ax + ochi.FProfilTeuri[i].C_Int});
        }
    }
    return fete;
}

} // namespace

void TRama::Deseneaza(const TPlansa& Plansa, const TParametriDesenFerUsa& p, bool DeseneazaFix) {
    Plansa.Grosime(p.Color, p.GrosimeLinii);
    Plansa.Creion(clBlack);
    Plansa.Suprafata.FKSBrush.SetStyle(bsSolid);
    // In a DXF export the profiles of a sash are drawn just in the view from the side it opens to.
    // A ring without a parent opening is drawn in both views, and the opening inside is drawn
    // below in either case.
    if (!FParinteOchi || !FVarDefO->swDesenPentruExportDXF || DeschidereInterior() == Plansa.DinInterior()) {
        if (FN())
            FN()->DeseneazaProfilul(Plansa, p.Color, p.NrLaLaturi && !FN()->AreSusJosStDrClare());
        else
            DeseneazaProfilul(Plansa, p.Color);
    }
    FOchi->Deseneaza(Plansa, p, DeseneazaFix);

    // dcmNu drops the handle itself as well as its dimension. A nonzero DesenFeronerieDinSet also
    // ends the drawing here.
    if (!FParinteOchi || p.TipDesenCotaManer == dcmNu || p.DesenFeronerieDinSet != 0) return;
    if (const double inaltime = InaltimeManer(cmFaltCcv); inaltime > 0 && FPozLaturaManer != ppNu)
        DeseneazaManerSiCotaManer(Plansa, p, DetaliiCremonDinSet(), PunctulManerului(*this, inaltime));
}

void TRama::DeseneazaProfilul(const TPlansa& Plansa, bool Color) {
    const TKSPointD stSus{Left(), Top()}, drSus{Right(), Top()}, drJos{Right(), Bottom()}, stJos{Left(), Bottom()};
    const TProfil &st = *PProfilSt(), &dr = *PProfilDr(), &sus = *PProfilSus(), &jos = *PProfilJos();
    // Filling and outlining are two passes over the four sides. In a single pass the fill of a
    // later side could cover the outline of a neighbour already drawn.
    for (const bool umple : {true, false}) {
        Plansa.Creion(clBlack, umple ? psClear : psSolid);
        Plansa.Suprafata.FKSBrush.SetStyle(bsClear);
        const auto latura = [&](TKSPointD start, TKSPointD sfarsit, const TProfil& profil, const TProfil& inainte,
                                const TProfil& dupa) {
            if (umple)
                Plansa.PensulaProfilului(ParinteComanda(), profil, Plansa.EsteMarcat(profil), Color,
                                         UnghiInSensulAcelorDeLaAxaX(start, sfarsit));
            DeseneazaLatura(Plansa, start, sfarsit, profil, inainte, dupa);
        };
        // The corners must be given clockwise and the neighbours in the same sense: the left side
        // runs upwards, so the bottom profile comes before it and the top one after. Swapping them
        // would cut the mitres by the wrong widths.
        latura(stJos, stSus, st, jos, sus);
        latura(drSus, drJos, dr, sus, jos);
        latura(stSus, drSus, sus, st, dr);
        latura(drJos, stJos, jos, dr, st);
    }
}

void TRama::DeseneazaManerSiCotaManer(const TPlansa& Plansa, const TParametriDesenFerUsa& p,
                                      const TDetaliiCremon& DetaliiCremon, TKSPointD P) {
    const TPlansa laManer = Plansa.La(Plansa.XExact(P.X), Plansa.YExact(P.Y), 0);
    const bool lateral = FPozLaturaManer == ppSt || FPozLaturaManer == ppDr;
    // Tells on which hand the handle appears in this view. A handle on the right side is at the
    // right from inside and at the left from outside; top and bottom handles count as right.
    const bool inDreapta = !lateral || (FPozLaturaManer == ppDr) == Plansa.DinInterior();
    const TComandaCFU* comanda = ParinteComanda(); // knows the colour of a profile without foil too
    Plansa.Pensula(p.Color && comanda ? comanda->CuloareProfil(*PProfilLatura(FPozLaturaManer)).RGB : clWhite);
    Plansa.Creion(clBlack);
    DeseneazaManerul(laManer, DetaliiCremon.TipArt, FPozLaturaManer, inDreapta);
    // The check has to run on each drawing of the handle, because it also refreshes
    // FMullionTooCloseToTheHandle.
    if (VerificaBandouPreaAproapeDeManer(P, DetaliiCremon))
        MarcheazaInghesuiala(laManer, FParinteOchi->FModDeschidere, inDreapta);
    if (!lateral || (DetaliiCremon.TipArt != u"Cremon" && DetaliiCremon.TipArt != u"Broasca")) return;

    // The dimension is the distance from the handle down to the reference: with the reference at
    // 2100 and the handle at 1050 it is 1050. A value of zero or less draws nothing, nor does a
    // line that would fall off the left edge of the canvas.
    const double cota = YReferintaCotaManer(p.TipDesenCotaManer) - P.Y;
    const int x = laManer.X(inDreapta ? -110 : 110);
    if (cota <= 0 || x <= 0) return;
    const int latimeText = Plansa.Suprafata.TextWidth(FDefRapoarte->DimToText(cota, 0));
    const QPoint text(inDreapta ? x - 3 - latimeText : x + 3, laManer.Y(20));
    // A control comes back just when there is a list to take it from. FYInitial keeps the
    // unrounded position of the handle for the key handler.
    if (TEditButtonRight* edit = DeseneazaCotaManer(Plansa, p.Color, p.EditCote, x, P.Y, cota, text)) {
        edit->SetValueMM(RoundSigur(cota));
        edit->FYInitial = P.Y;
    }
}

// Gives the Y from which the handle's height is measured, for the chosen kind of dimension. The 0
// returned when there is no reference makes the caller's difference negative for a handle below Y
// 0, so no dimension appears.
double TRama::YReferintaCotaManer(TTipDesenCotaManer Tip) {
    switch (Tip) {
    case dcmDeJos: return FParinteFereastraUsa->Height();
    case dcmMargineCcv: return Bottom();
    case dcmCotaPeProfilCcv: return Bottom() + DifSuduraCapatReferintaManer();
    case dcmFaltCcv:
        if (!FN()) return Bottom() - PProfilJos()->C_Buza;
        if (const TLatura* latura = FN()->FLaturaManerCcv) return latura->YFaltJosPropriu();
        return 0;
    default: return 0;
    }
}

TEditButtonRight* TRama::DeseneazaCotaManer(const TPlansa& Plansa, bool Color, TListaEditCote* EditCote, int X,
                                            double YManer, double Cota, QPoint Text) {
    TVCLCanvasEml& suprafata = Plansa.Suprafata;
    const int sus = Plansa.Y(YManer), jos = Plansa.Y(YManer + Cota);
    Plansa.Creion(Color ? clRed : clBlack);
    suprafata.Line(X, sus, X, jos);
    for (int y : {sus, jos}) suprafata.Line(X - 5, y, X + 5, y);
    Plansa.Pensula(clWhite);
    // Without a list the dimension is plain text and the result is null, so callers must test it.
    if (!EditCote) {
        Plansa.FontImplicit(FDefRapoarte->FontImplicit.Size);
        suprafata.FKSFont.SetStyle({});
        suprafata.TextOut(Text.x(), Text.y(), FDefRapoarte->DimToText(Cota, 0));
        return nullptr;
    }
    TEditButtonRight* edit = EditCote->GetNextItem();
    edit->SetSistemImperial(FDefRapoarte->swDesenInSistemImperial);
    edit->SetKSLeft(Text.x());
    edit->SetKSTop(Text.y());
    edit->Ochi = FOchi.get();
    // Keeps how much the shown dimension exceeds the height measured from the rebate line of the
    // handle's side. If 1050 is shown and that height is 1030, the difference is 20, and typing
    // 1100 later yields 1080.
    edit->CotaDiferenta = Cota - (YFaltJosPropriuLatManer() - YManer);
    edit->FCotaInitiala = Cota;
    // The handler captures this ring, so it must not be called after the ring is destroyed.
    edit->OnKeyDown = [this](TEditButtonRight& Sender, quint16& Key) { EdtCotaManerKeyDown(Sender, Key); };
    edit->SetVisible(true);
    return edit;
}

bool TRama::VerificaBandouPreaAproapeDeManer(TKSPointD P, const TDetaliiCremon& DetaliiCremon) {
    // Cleared before the early return, so a ring that no longer has a handle doesn't keep an old
    // warning.
    FMullionTooCloseToTheHandle = false;
    if (FPozLaturaManer == ppNu || (FN() && !FN()->FLaturaManerCcv)) return false;
    const int idProfil = (FN() ? FN()->FLaturaManerCcv->FProfil : *PProfilLatura(FPozLaturaManer)).IDUnicProfil;
    // Where the hardware isn't drawn from its set, only its height tells where the handle stands.
    if (P.IsZero()) P = PunctManer(DetaliiCremon.InaltimeManerFalt);
    const double maner = FPozLaturaManer == ppSt || FPozLaturaManer == ppDr ? P.Y : P.X;
    for (TOchi* ochi : FParinteFereastraUsa->FOchiuri)
        if (ochi == FOchi.get() || FOchi->IsChild(ochi))
            for (double fata : FeteLaManer(*ochi, idProfil, FPozLaturaManer))
                if (ValoareIntreCapete(fata - maner, DetaliiCremon.Evitare1Bandou, DetaliiCremon.Evitare2Bandou, 0))
                    return FMullionTooCloseToTheHandle = true;
    return false;
}

void TRama::EdtCotaManerKeyDown(TEditButtonRight& Sender, quint16 Key) {
    constexpr quint16 enter = 13, sus = 38, jos = 40;
    if (!Sender.Ochi || !Sender.Ochi->FParinteRama || (Key != enter && Key != sus && Key != jos)) return;
    // Enter takes the typed value as it is, while the up and down arrows change it by one
    // millimetre.
    const int valoare = Sender.ValueMM() + (Key == sus) - (Key == jos);
    // Redraws on leaving the method by whichever path. The guard holds the context and not the
    // ring, so it doesn't depend on the ring once the handle has been moved.
    const auto redeseneaza = qScopeGuard([context = FVarDefO] {
        if (context->DesenPaintBoxRefresh) context->DesenPaintBoxRefresh();
    });
    // The state must be saved before the handle moves. If the new height is refused, pune removes
    // this undo step again.
    FVarDefO->UndoRedo_RetineFerUsaPentruUndo(*FParinteFereastraUsa, FRS->vtafManer + u'=' + Sender.GetText());

    const auto pune = [&](int cota) {
        if (!PuneManerulSauRevine(*Sender.Ochi->FParinteRama, cota)) FVarDefO->UndoRedo_StergeUltimaFerUsaUndo();
    };
    const TLatura* latura = FN() ? FN()->FLaturaManerCcv : nullptr;
    if (!FN() || (latura && latura->EsteDreaptaVerticala())) {
        // On a straight vertical side the shown dimension and the stored height differ by a
        // constant, so subtracting it is enough.
        pune(RoundSigur(valoare - Sender.CotaDiferenta));
    } else if (latura && Sender.FYInitial > 0) {
        const double margine = FParinteFereastraUsa->Height() + FParinteFereastraUsa->FPrSup->FC_TotalExtJos;
        // On other sides that difference changes along the side, so the new Y is worked out first.
        // From Y 1000 and a dimension of 1050, typing 1060 gives 990; the height from the bottom
        // margin is then converted by InaltimeInFalt.
        const double y = Sender.FYInitial - (valoare - Sender.FCotaInitiala);
        pune(RoundSigur(InaltimeInFalt(margine - y, cmDeJos)));
    }
}

void TRama::DeseneazaDenumireSetFeronerie(const TPlansa& Plansa) {
    if (!FParinteOchi || FParinteOchi->OpeningSet().isEmpty() || FDefRapoarte->swDesenHideHardwareSetName) return;
    const QString nume = FNVEng->TradDate()->Traduce(ttSetFeronerie, FParinteOchi->OpeningSet());
    const QString modificat = FParinteOchi->SetFerEsteSchimbat() ? FRS->rsSetFerModificat : QString();
    TVCLCanvasEml& suprafata = Plansa.Suprafata;
    TVCLFontEml& font = suprafata.FKSFont;
    suprafata.FKSBrush.SetColor(ColorTrs(clWhite));
    font.SetColor(ColorTrs(clBlack));
    Plansa.Font(8);

    // The ratio of the room inside the opening to the size of the text, in pixels, taking the
    // tighter direction. The font only shrinks: at 0.75 a size of 12 becomes 9, and above 1 it
    // stays.
    const double incape =
        std::min(RoundSigur(FOchi->WidthCota(cpInt) * Plansa.Zoom()) / double(suprafata.TextWidth(nume)),
                 RoundSigur(FOchi->HeightCota(cpInt) * Plansa.Zoom()) / double(suprafata.TextHeight(nume)));
    if (incape < 1) font.SetSize(int(font.Size() * incape));
    // The name is measured before bold is set, because it is drawn in normal weight; the mark for
    // a modified set is measured and drawn in bold. The two are centred together, the mark
    // starting where the name ends.
    const int latime = suprafata.TextWidth(nume),
              y = Plansa.Y(Bottom() - PProfilJos()->C_Int) - suprafata.TextHeight(nume);
    font.SetStyle({fsBold});
    const int x = RoundSigur(Plansa.XExact(Left() + Width() / 2) - (latime + suprafata.TextWidth(modificat)) / 2.0);
    if (!modificat.isEmpty()) suprafata.TextOut(x + latime, y, modificat);
    font.SetStyle({});
    suprafata.TextOut(x, y, nume);
}
