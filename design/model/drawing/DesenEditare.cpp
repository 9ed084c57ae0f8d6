// What an editor adds to the drawing of a window: selections, the guides and dimensions of a bar that is being moved, the
// glazing bars in work; and what happens to the values typed into its boxes.
#include "KSComponents/drawing/EditButtonRight.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/ListaEditCote.h"
#include "design/model/shape/Sprosuri.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Formate.h"

namespace {

// The three key handlers at the end react to this code alone; other keys pass through them without
// effect.
constexpr quint16 TastaEnter = 13;

// Leaves the pen at width 2, so whatever is drawn next has to set its own width. The brush opacity
// goes back to 255 at the end because the canvas, and with it the brush, is shared with the later
// passes.
void Evidentiaza(const TPlansa& plansa, const TArrayOfTPointF& contur, TColor culoare) {
    plansa.Creion(culoare);
    plansa.Suprafata.FKSPen.SetWidth(2);
    plansa.PensulaDeSelectie();
    plansa.Suprafata.PolygonF(contur);
    plansa.Suprafata.FKSBrush.SetAlpha(255);
}

// The points go around the bar: along its left edge from end 1 to end 2, then back along the right
// edge. Listing both edges in the same direction would give a polygon that crosses itself. For an
// arched bar the second arc therefore also gets the opposite direction test.
TArrayOfTPointF ConturulBandoului(const TPlansa& plansa, const TImpartLat& b) {
    const TKSPointD st1{b.X1stT, b.Y1stT}, st2{b.X2stT, b.Y2stT}, dr1{b.X1drT, b.Y1drT}, dr2{b.X2drT, b.Y2drT};
    if (b.NuAreBolta()) return {plansa.Pixel(st1), plansa.Pixel(st2), plansa.Pixel(dr2), plansa.Pixel(dr1)};
    TArrayOfTPointF contur;
    plansa.AdaugaArc(contur, st1, st2, b.PCentruCerc(), b.RazaCerc(), b.DirBolta == 1, true);
    plansa.AdaugaArc(contur, dr2, dr1, b.PCentruCerc(), b.RazaCerc(), b.DirBolta == -1, true);
    return contur;
}

// The strip outside a side, where additional profiles go.
TArrayOfTPointF FasiaLaturii(const TPlansa& plansa, const TLatura& latura) {
    // Runs from P2 back to P1 and then along the parallel segment, so the polygon closes without
    // crossing. Walking an arched side backwards is also why its direction test is negated.
    TArrayOfTPointF contur;
    if (latura.AreBolta())
        plansa.AdaugaArc(contur, latura.P2(), latura.P1(), latura.PCentruCerc(), latura.RazaCerc(),
                         latura.FDirBolta != 1, true);
    else
        contur << plansa.Pixel(latura.P2()) << plansa.Pixel(latura.P1());
    // The outer edge is parallel to the straight line between the ends, 200 units away, even when
    // the side itself is arched.
    const auto [start, sfarsit] = SegmentParalelLaDistanta(latura.P1(), latura.P2(), 200);
    return contur << plansa.Pixel(start) << plansa.Pixel(sfarsit);
}

// The line or circle of a bar, continued beyond its ends.
void DeseneazaGhidaj(const TPlansa& plansa, const TImpartLat& bandou, TKSPointD a, TKSPointD b, double raza) {
    // Only an arched bar uses the radius; a straight one is extended from its two points.
    if (bandou.AreBolta()) return plansa.Arc(a, b, {bandou.PCentruCerc(), raza}, bandou.DirBolta);
    // The extension is 100 times the length of the bar, capped at 10000 pixels so that coordinates
    // stay moderate at high zoom. At zoom 0.5 a bar of 800 gets min(80000, 20000) = 20000 units,
    // while one of 100 gets 10000.
    const double lungime = std::min(100 * DistantaPuncte(a, b), 10000 / plansa.Zoom());
    // The negative distance goes from one end away from the other, so the stretch between the ends
    // stays free of the guide.
    plansa.Linie(a, PunctLaDistantaDeP1(a, b, -lungime));
    plansa.Linie(b, PunctLaDistantaDeP1(b, a, -lungime));
}

// Draws three guides for the bar: its two edges and its axis. An irregular bar supplies its own
// points and radii; for a regular one they come from the opening that follows it. The index must
// belong to an existing bar.
void DeseneazaGhidajele(const TPlansa& plansa, TOchi& ochi, int index) {
    plansa.Creion(clGray, psDot);
    plansa.Suprafata.FKSPen.SetWidth(1);
    if (const TImpartLat* b = ochi.PImpartLatNereg(index)) {
        DeseneazaGhidaj(plansa, *b, {b->X1st, b->Y1st}, {b->X2st, b->Y2st}, b->RazaCercCota(dbndSt, cpTotal));
        DeseneazaGhidaj(plansa, *b, {b->X1dr, b->Y1dr}, {b->X2dr, b->Y2dr}, b->RazaCercCota(dbndDr, cpTotal));
        return DeseneazaGhidaj(plansa, *b, b->P1(), b->P2(), b->RazaCercCota(dbndAx, cp0));
    }
    const TLimite lumina = ochi.CutiaLuminii();
    // Bar number index separates openings index and index + 1, so its axis lies at the top or left
    // of the second one.
    TOchi& urmatorul = *ochi.FOchiuri[index + 1];
    // With the axis at 600 and C_Total of 40, the guides fall at 560, 600 and 640, across the
    // whole daylight box.
    for (const double parte : {-1, 0, 1})
        if (const double deLaAx = parte * ochi.FProfilTeuri[index].C_Total; ochi.FImpartire == imORIZONTAL)
            plansa.Linie({lumina.XMin, urmatorul.Top() + deLaAx}, {lumina.XMax, urmatorul.Top() + deLaAx});
        else
            plansa.Linie({urmatorul.Left() + deLaAx, lumina.YMin}, {urmatorul.Left() + deLaAx, lumina.YMax});
}

// Accepts a null opening and one without glazing bars, so callers may pass a second choice that
// has not been made yet.
void DeseneazaDeAliniat(const TPlansa& plansa, TOchi* ochi, int index, TMarcajSpros marcaj) {
    if (ochi && ochi->FSprosuri)
        ochi->FSprosuri->DeseneazaSpros(index, plansa.Suprafata, plansa.DepX, plansa.DepY, plansa.Zoom(), plansa.Zoom(),
                                        plansa.WidthOglindire, true, marcaj);
}

// Remembers the window, changes it, and shows the result. The change may put another window in its place.
void AplicaSauRevoca(TFereastraUsa& fereastra, double valoare, const std::function<bool()>& schimbare) {
    // Context, order and position are read before the change, because afterwards the window may
    // have been replaced. Below the call to schimbare only these three are used, not the window
    // itself.
    TVariabile_DefOchiuri& context = *fereastra.FVarDefO;
    TComandaCFU& comanda = *fereastra.ParinteComanda();
    const int pozitie = fereastra.Pozitie();
    // The state must be stored before the change, or there would be nothing to return to. The
    // typed value goes along as text with at most two decimals: 1200.5 stays 1200.5 and 1200 gets
    // no decimals.
    context.UndoRedo_RetineFerUsaPentruUndo(fereastra, FormatFloat(u"0.##"_s, valoare));
    // A false result means the change was refused, and the window at that position is restored.
    // The refresh below runs in both cases, so the drawing and the properties also follow a
    // restored window.
    if (!schimbare()) context.UndoRedo_UndoFerUsa(comanda, pozitie);
    if (context.DesenPaintBoxRefresh) context.DesenPaintBoxRefresh();
    if (context.FormProprietati_RefaceProprietatiOchi) context.FormProprietati_RefaceProprietatiOchi();
}

} // namespace

void TFereastraUsa::DeseneazaSelectia(const TPlansa& Plansa, const TParametriDesenFerUsa& p) {
    // The selected side is marked only when no multiple selection exists, since it belongs to a
    // single opening.
    if (TOchi* ochi = OchiSelectat())
        ochi->DeseneazaSelectie(Plansa, clRed, 1, FOchiuriSel.empty() && FVarDefO->swDesenLaturaSel, p.EditProfile);
    for (int nr : FOchiuriSel)
        if (TOchi* ochi = OchiDupaNrOchi(nr)) ochi->DeseneazaSelectie(Plansa, clRed, 1);
    // Bars and sides for additional profiles are highlighted only on irregular windows.
    if (!FFormaNereg) return;
    // The highlight is red, but turns blue on a bar whose own colour is reddish, where red would
    // hardly show.
    if (const TImpartLat* bandou = BandouSelectatValid() ? BandouSauGrupaSelectata() : nullptr)
        Evidentiaza(Plansa, ConturulBandoului(Plansa, *bandou),
                    CuloareEsteRosiatica(FVarDefO->CuloareProfil(*OchiParinteBandouSelectat()->PProfilSus())) ? clBlue
                                                                                                              : clRed);
    if (const TLatura* latura = FFormaNereg->LaturaDupaNr(LaturaAdausTocSelectata())) {
        const TArrayOfTPointF fasie = FasiaLaturii(Plansa, *latura);
        Evidentiaza(Plansa, fasie, clRed);
        Plansa.Voaleaza(fasie);
    }
}

// Needs a valid bar selection, because the parent opening is dereferenced unchecked; the caller
// tests BandouSelectatValid first. With a list of boxes the measures become editable, without one
// they are written as text.
void TFereastraUsa::DeseneazaBandoulEditat(const TPlansa& Plansa, TListaEditCote* EditCote) {
    if (FVarDefO->swDesenMiscareBandou)
        DeseneazaGhidajele(Plansa, *OchiParinteBandouSelectat(), BandouSelectat().IndexBandou);
    // A regular window has no such bar, so it gets the guides at most and leaves at the next test.
    const TImpartLat* bandou = FFormaNereg ? BandouSauGrupaSelectata() : nullptr;
    if (!bandou || !(FVarDefO->swDesenEditareAvansata || FVarDefO->swDesenMiscareBandou)) return;

    Plansa.Suprafata.FKSFont.SetSize(int(Plansa.Suprafata.FontSizeMul(10)));
    Plansa.Suprafata.FKSFont.SetColor(clBlack);
    Plansa.Pensula(clYellow);
    // Shows one measure at the given place, either as text or in the next box of the list. The
    // order of the calls therefore decides which box receives which measure.
    const auto arata = [&](TCotaBandouSelectat cota, TKSPointD loc, double valoare) {
        const QPoint centru = Plansa.Pixel(loc);
        if (!EditCote) {
            Plansa.TextCentrat(centru, cota == tcbsUnghi ? FormatFloat(u"0.#"_s, valoare) + u'°'
                                                         : FDefRapoarte->DimToText(valoare, 0));
            return;
        }
        TEditButtonRight& edit = *EditCote->GetNextItem();
        edit.SetAutoSizeWidth(true);
        // An angle is not a length, so it stays out of the imperial system; it also keeps its
        // decimals below, while lengths are rounded to whole millimetres.
        edit.SetSistemImperial(cota != tcbsUnghi && FDefRapoarte->swDesenInSistemImperial);
        edit.SetValueMM_Double(cota == tcbsUnghi ? valoare : RoundSigur(valoare));
        edit.SetXCenter(centru.x());
        edit.SetYCenter(centru.y());
        // EditBandouNeregKeyDown reads both of these back: without the opening it ignores the key,
        // and the measure tells it what the typed value changes.
        edit.Ochi = OchiParinteBandouSelectat();
        edit.FCotaBandouSel = cota;
        // The handler keeps a plain pointer to this window, so the box must not fire it after the
        // window is gone.
        edit.OnKeyDown = [this](TEditButtonRight& sender, quint16& key) { EditBandouNeregKeyDown(sender, key); };
        edit.SetVisible(true);
    };
    // Boxes measure the axis, texts the daylight.
    for (int cota = tcbsLatBaza1P1; const TNumarLatInt capat : {nrl1, nrl2})
        for (const TLatura* latura : {bandou->LatInt(capat)->FLBaza, bandou->LatInt(capat)->FLBaza->FLDr}) {
            const TKSPointD colt = latura->P1C(EditCote ? cp0 : cpTotal);
            const TKSPointD st{bandou->XstT(capat), bandou->YstT(capat)}, dr{bandou->XdrT(capat), bandou->YdrT(capat)};
            // A box measures from the axis end, a text from the bar edge nearer to the corner.
            // With edges at 380 and 420 along a side and daylight corners at 50 and 950, the texts
            // show 330 and 530, while the boxes start from the axis at 400.
            const TKSPointD peBandou = EditCote                                              ? bandou->P(capat)
                                       : DistantaPuncte(st, colt) < DistantaPuncte(dr, colt) ? st
                                                                                             : dr;
            FVarDefO->DeseneazaCotaIntreDouaPuncte(Plansa.Suprafata, Plansa.DPI, Plansa.DepX, Plansa.DepY,
                                                   Plansa.Zoom(), Plansa.Zoom(), Width(), peBandou, colt);
            // The measure is counted up from tcbsLatBaza1P1: two corners for the first end of the
            // bar, then two for the second. The enumeration must keep these four values
            // consecutive and in this order.
            arata(TCotaBandouSelectat(cota++), MijloculSegmentului(peBandou, colt), DistantaPuncte(peBandou, colt));
        }
    arata(tcbsUnghi, MijloculSegmentului(bandou->P1(), bandou->P2()), FFunctiiNV->UnghiAbsolutBandouSelectat(*this));
}

void TFereastraUsa::DeseneazaOchiCuSprosuri(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY,
                                            double Scara, const std::array<TEditButtonRight*, 6>& Edituri) {
    // The window goes down first, with selection but without hardware, so that the glazing bars
    // drawn afterwards lie over it.
    Deseneaza(Suprafata, {{.DPI = DPI,
                           .DepX = DepX,
                           .DepY = DepY,
                           .Scara = Scara,
                           .Selectie = true,
                           .Feronerie = false,
                           .GrosimeLinii = 1},
                          false,
                          -1,
                          nullptr,
                          {}});
    TSprosuri* sprosuri = OchiSelectat() ? OchiSelectat()->FSprosuri.get() : nullptr;
    // Without a selected opening, or when it has no glazing bars, the window alone is shown and
    // the boxes are left untouched.
    if (!sprosuri) return;
    // The six boxes are told apart by their place in the array alone, so the caller must fill it
    // in exactly this order.
    const auto& [cota, cota2, marg1, marg2, cota1Sp, cota2Sp] = Edituri;
    sprosuri->SetEditCota(cota), sprosuri->SetEditCota2(cota2);
    sprosuri->SetEditMarg1(marg1), sprosuri->SetEditMarg2(marg2);
    sprosuri->SetEditCota1Sp(cota1Sp), sprosuri->SetEditCota2Sp(cota2Sp);
    const TPlansa plansa = PlansaTocului({Suprafata, *FVarDefO, DPI, DepX, DepY, Scara});
    sprosuri->Deseneaza(Suprafata, plansa.DepX, plansa.DepY, plansa.Zoom(), plansa.Zoom(), Width(), true, true);
    sprosuri->DeseneazaContur(Suprafata, DPI, plansa.DepX, plansa.DepY, Scara);
    sprosuri->DeseneazaCoteSprosuri(Suprafata, DPI, plansa.DepX, plansa.DepY, Scara, Width());
}

void TFereastraUsa::DeseneazaSprosuriSelPtAliniere(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY,
                                                   double Scara) {
    // The second choice is marked only together with a first one.
    if (!FOchiSprosSel1) return;
    const TPlansa plansa = PlansaTocului({Suprafata, *FVarDefO, DPI, DepX, DepY, Scara});
    DeseneazaDeAliniat(plansa, FOchiSprosSel1, FNrSprosSel1, TMarcajSpros::PrimulDeAliniat);
    DeseneazaDeAliniat(plansa, FOchiSprosSel2, FNrSprosSel2, TMarcajSpros::AlDoileaDeAliniat);
}

void TPanou::DeseneazaSprosuriSelPtAliniere(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY,
                                            double Scara) {
    // The two glazing bars may belong to different windows of the panel, so each is drawn on a
    // sheet placed at its own window.
    if (!FOchiSprosSel1) return;
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    const TPlansa foaie{Suprafata, *FVarDefO, DPI, DepX, DepY, Scara};
    const auto marcheaza = [&](TOchi* ochi, int index, TMarcajSpros marcaj) {
        if (!ochi) return;
        TFereastraUsa& membru = *ochi->FParinteFereastraUsa;
        // Adds the panel's margin, the window's margin and the window's place in the panel: 100 +
        // 20 + 1200 puts the corner at 1320.
        const TKSPointD colt{TotalLeftPaintWidth() + membru.TotalLeftPaintWidth() + membru.GetLeft_Privitor(0),
                             TotalTopPaintHeight() + membru.TotalTopPaintHeight() + membru.GetTop(0)};
        DeseneazaDeAliniat(foaie.La(foaie.X(colt.X), foaie.Y(colt.Y), membru.Width()), ochi, index, marcaj);
    };
    marcheaza(FOchiSprosSel1, FNrSprosSel1, TMarcajSpros::PrimulDeAliniat);
    marcheaza(FOchiSprosSel2, FNrSprosSel2, TMarcajSpros::AlDoileaDeAliniat);
}

// Looks for a point that surely lies in the opening, in whole units that include the window's
// paint margins. The result is empty for an opening of another window, for a regular one, or when
// no candidate fits, so callers must test it.
std::optional<QPoint> TFereastraUsa::CoordonateInOchi(TOchi* O) {
    if (!O || O->FParinteFereastraUsa != this || !O->FFormaNereg) return {};
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    const TLimite cutie = O->FFormaNereg->DeterminaMargini(cp0);
    // The centre of gravity is the best candidate, but in a concave shape it can fall outside,
    // hence the grid that follows.
    std::vector<TKSPointD> incercari{O->CentruDeGreutate()};
    // The grid takes 10% to 90% of the box in both directions, leaving out its borders. A box from
    // 0 to 1000 is tried at 100, 200 and so on up to 900, which makes 82 candidates with the
    // centre.
    for (int i = 1; i <= 9; ++i)
        for (int j = 1; j <= 9; ++j)
            incercari.push_back(
                {std::lerp(cutie.XMin, cutie.XMax, j / 10.0), std::lerp(cutie.YMin, cutie.YMax, i / 10.0)});
    for (TKSPointD incercare : incercari) {
        const QPoint punct(RoundSigur(CotaVedereIntExt(Width(), incercare.X)) + RoundSigur(TotalLeftPaintWidth()),
                           RoundSigur(incercare.Y) + RoundSigur(TotalTopPaintHeight()));
        // The test uses the very point that is returned, after mirroring and rounding, so neither
        // step can push an accepted point out of the opening.
        if (O->FFormaNereg->PunctInterior(punct.x(), punct.y())) return punct;
    }
    return {};
}

void TFereastraUsa::SchimbaOchiul(TEditButtonRight& Sender, quint16 Key, bool Latimea) {
    if (Key != TastaEnter || !Sender.Ochi) return;
    // The box may show more than the opening itself, so the difference is taken off first and the
    // minimum applied last. With a difference of 50 and a minimum of 100, 650 gives 600, while 120
    // gives 70 and is raised to 100.
    const double v = std::max(Sender.ValueMM_Double() - Sender.CotaDiferenta, Sender.CotaMinima);
    AplicaSauRevoca(*this, v, [&] {
        // A regular opening reports whether it accepted the size, and a refusal is undone. An
        // irregular one is changed through the panel or the order, which act on the selection;
        // that path counts as successful.
        if (!FFormaNereg) return Latimea ? Sender.Ochi->ChangeWidth(v) : Sender.Ochi->ChangeHeight(v);
        const auto prin = [&](auto& parinte) { Latimea ? parinte.SetWidthOchiSel(v) : parinte.SetHeightOchiSel(v); };
        InPanou() ? prin(*FParintePanou) : prin(*ParinteComanda());
        return true;
    });
}

void TFereastraUsa::SchimbaTotalul(TEditButtonRight& Sender, quint16 Key, bool Latimea) {
    if (Key != TastaEnter) return;
    const double v = Sender.ValueMM_Double();
    // The context is captured by value because it is read again after the change, when this window
    // may already have been replaced.
    AplicaSauRevoca(*this, v, [&, context = FVarDefO] {
        const auto prin = [&](auto& parinte) {
            Latimea ? parinte.SetTotalWidthFerUsaSel(v) : parinte.SetTotalHeightFerUsaSel(v);
        };
        // The setters report failure through this shared flag, so it is cleared first; an error
        // left from earlier would otherwise undo a good change.
        context->swEroare = false;
        if (!FFormaNereg)
            Latimea ? SetTotalWidth(v) : SetTotalHeight(v);
        else
            InPanou() ? prin(*FParintePanou) : prin(*ParinteComanda());
        return !context->swEroare;
    });
}

void TFereastraUsa::EditBandouNeregKeyDown(TEditButtonRight& Sender, quint16 Key) {
    const double v = Sender.DegreeValue();
    // A box without a usable value changes nothing and leaves no undo step.
    if (Key != TastaEnter || !Sender.Ochi || v == FaraValoare) return;
    TFereastraUsa* fereastra = this;
    AplicaSauRevoca(
        *this, v, [&] { return FVarDefO->ModificaValoareBandouSelNereg(fereastra, float(v), Sender.FCotaBandouSel); });
}
