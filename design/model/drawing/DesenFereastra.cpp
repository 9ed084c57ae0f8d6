// Draws a window pass by pass, in the order that decides what covers what; its hardware; and its fillings alone, for the
// documents of glass orders.
#include "containers/BazaDateCDS.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/hardware/DesenArtFeronerie.h"
#include "design/editing/hardware/DesenSetFeronerie.h"
#include "design/editing/hardware/DesenSetFeronerieDinSET.h"
#include "design/engine/NVEngine.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Formate.h"
#include "platform/data/Filter.h"

namespace {

// Draws the sashes that open inwards, or those that open outwards, beginning with the one farthest from the viewer.
void DeseneazaCercevelele(const TPlansa& plansa, const TFereastraUsa& fereastra, const TParametriDesenFerUsa& p,
                          bool spreInterior) {
    // Sets the base order: the list is reversed except for inward sashes of an irregular window.
    // The sort below keeps this order among sashes of equal plane.
    std::vector<TRama*> cercevele = fereastra.Cercevele();
    if (!spreInterior || !fereastra.FFormaNereg) std::ranges::reverse(cercevele);
    // Higher planes are drawn first, so planes 0, 2, 1 are drawn as 2, 1, 0. The sort has to be
    // stable, or sashes in one plane would lose the order set above.
    if (fereastra.FFormaNereg) std::ranges::stable_sort(cercevele, std::greater(), &TRama::FPlanCcv);
    for (TRama* cercevea : cercevele)
        if (cercevea->DeschidereInterior() == spreInterior) cercevea->Deseneaza(plansa, p, !spreInterior);
}

// The ends of the bars that are welded in; the bars' own drawing has left their outlines.
void DeseneazaSudurile(const TPlansa& plansa, TFereastraUsa& fereastra) {
    constexpr int prindereSudata = 11;
    const auto marcheaza = [&](const TArrayOfTPointF& contur, TColor culoare) {
        plansa.Creion(culoare);
        plansa.Suprafata.FKSPen.SetWidth(5);
        for (int i = 0; i + 1 < contur.size(); i += 2) plansa.Suprafata.Line(contur[i], contur[i + 1]);
        plansa.Suprafata.FKSPen.SetWidth(1);
    };
    for (const TOchi* ochi : fereastra.OchiuriImpartite())
        for (const TImpartLat& bandou : ochi->FFormaNereg->FDimImpartLat) marcheaza(bandou.Weld, clFuchsia);

    // The fastenings are worked out on demand, once for each time the flag is raised, and not
    // while reports are generated. This comes before the loop below, which picks bars by their
    // fastening types.
    if (fereastra.FswRe_AplicaLogica_PrindereBandou && !fereastra.FVarNV->swSeGenereazaRapoarte) {
        fereastra.FFunctiiNV->AplicaLogica_PrindereBandouCuSetariDinBazaDate(fereastra, nullptr, nullptr);
        fereastra.FswRe_AplicaLogica_PrindereBandou = false;
    }
    for (const TOchi* ochi : fereastra.OchiuriImpartite())
        for (const TImpartLat& bandou : ochi->FFormaNereg->FDimImpartLat)
            if (bandou.Profil.TipPrindere1 == prindereSudata || bandou.Profil.TipPrindere2 == prindereSudata)
                marcheaza(bandou.WeldGeneral, clLime);
}

// The opening must have a sash, since FRama is dereferenced unchecked; DeseneazaFeroneria selects
// only such openings. The set is looked up by the four parts of the hardware's description, the
// first being the opening direction.
bool DeseneazaSetulDinTabele(const TPlansa& plansa, TOchi& ochi, TBazaDateCDS& catalog) {
    TDataSet& seturi = catalog.cdsDesenSetFer;
    const TFeronerie& feronerie = ochi.FFeronerie;
    // Narrows the shared table to one set, ordered by NrCrt, and stands on its first row. The
    // filter stays on, because the drawing call below reads the same table.
    const auto alege = [&](const QString& deschidere) {
        seturi.SetFilter(u"(DESCHIDERE=%1) and (FU=%2) and (MARCA=%3) and (SetF=%4)"_s.arg(
            TextInFiltru(deschidere), TextInFiltru(feronerie[1]), TextInFiltru(feronerie[2]),
            TextInFiltru(feronerie[3])));
        seturi.SetFiltered(true);
        seturi.SetIndexFieldNames(u"NrCrt"_s);
        seturi.First();
    };
    alege(feronerie[0]);
    // Must be read before the second selection, which moves the table to other rows. Spaces and
    // letter case do not matter. A reversed set has no drawing of its own: the set of the opposite
    // direction is used and mirrored.
    const bool inversat = seturi.FieldByName(u"Desen"_s).AsString().trimmed().toUpper() == u"DRAWREVERSED";
    // For these two directions the mirroring is vertical, for the others horizontal.
    const bool peVerticala = feronerie[0] == u"BJOS" || feronerie[0] == u"BSUS";
    if (inversat) alege(ochi.FFunctiiNV->DeschidereOpusa_RO(feronerie[0]));

    // The left reference edge in pixels. With a sash it is the sash's left plus C_Buza, so 40 and
    // 20 give 60 before conversion; a leaf without a sash is measured from the opening and its
    // frame profile.
    const auto stangaFaltului = [&](TOchi& o) {
        const TProfil& toc = *o.PProfilSt();
        return plansa.XExact(o.FRama ? o.FRama->Left() + o.FRama->PProfilSt()->C_Buza
                                     : o.Left() + toc.C_Int + toc.C_Luft);
    };
    const TDimFalt falt = ochi.CalculeazaDimFalt();
    TOchi* inactiv = ochi.OchiInactiv();
    const double sus = plansa.YExact(ochi.FRama->Top() + ochi.FRama->PProfilSus()->C_Buza);
    // Without an inactive leaf the second position gets the value FaraCanatulDoi and its width is
    // 0. The horizontal mirroring compares two reasons, a reversed set and an outward opening:
    // when both hold they cancel out and the set is drawn unmirrored.
    return ochi.FNVEng->DesenSetFer()->DeseneazaSetFeronerie(
        plansa.Suprafata, plansa.DPI, stangaFaltului(ochi), sus,
        inactiv ? stangaFaltului(*inactiv) : TDesenSetFeronerie::FaraCanatulDoi,
        plansa.YExact(ochi.FParinteFereastraUsa->TotalHeight()) - sus, plansa.Scara, falt.FFB_Jos, falt.FFH_St,
        inactiv ? falt.Inactiv.FFB_Jos : 0, seturi, catalog.cdsDesenArtFer, {},
        (inversat && !peVerticala) != ochi.DeschidereExterior(), inversat && peVerticala);
}

void EticheteazaLaturaGeamului(const TPlansa& plansa, const TLatura& latura, const TLimite& cutie, bool cuUnghi) {
    TVCLCanvasEml& suprafata = plansa.Suprafata;
    // Lengths are rounded as in the chain below the drawing.
    const int lungime = RotunjesteLaIntreg(latura.Length()), bolta = RotunjesteLaIntreg(latura.FHBolta),
              unghi = RoundSigur(latura.FUnghi);
    const QString text = QString::number(lungime);
    plansa.FontImplicit(8);
    // A short or arched side gets its label beside the line with a clear background; otherwise the
    // label sits on the line and its white background interrupts it. A length of 150 goes beside,
    // a straight 800 goes on the line.
    const bool alaturi = lungime < 200 || bolta > 1;
    plansa.Pensula(clWhite, alaturi ? bsClear : bsSolid);
    // Half the text width plus a small gap, turned from pixels into drawing units. A text of 27
    // pixels needs 15, which at zoom 0.5 is 30 units.
    const double spreInterior = (suprafata.TextWidth(text) + 3) / 2.0 / plansa.Zoom();
    const QRect eticheta = plansa.TextCentrat(
        plansa.Pixel(alaturi ? latura.CalculeazaPunctPeMijlocBolta(-spreInterior) : latura.PMijloc()), text);
    if (bolta > 1) {
        // The inner call runs first, so the radius stands under the length and the arch height
        // under the radius.
        plansa.Pensula(clWhite);
        plansa.TextSub(plansa.TextSub(eticheta, u'r' + FormatFloat(u"0"_s, latura.RazaCerc())),
                       u'h' + QString::number(bolta));
    }
    // The angle is compared after rounding, so 89.6 counts as a right angle and is not written.
    if (!cuUnghi || unghi == 90 || unghi == 180) return;
    plansa.FontImplicit(6);
    suprafata.FKSBrush.SetStyle(bsClear);
    const QString grade = QString::number(unghi) + u'°';
    // The same distance from both sides keeps the text clear of the corner: 16 pixels of width
    // give 10, or 20 units at zoom 0.5.
    const double deLaLaturi = (suprafata.TextWidth(grade) / 2.0 + 2) / plansa.Zoom();
    const TKSPointD colt = latura.CalculeazaPunctInterior(deLaLaturi, deLaLaturi);
    if (colt.X > cutie.XMin || colt.Y > cutie.YMin) plansa.TextCentrat(plansa.Pixel(colt), grade);
}

} // namespace

// Moves the origin from the sheet with its margins to the corner of the frame and passes the width
// for mirroring. With DepX 10, a margin of 50 and zoom 0.2 the new origin is at 20. It also sets
// the shared viewing side, which later conversions depend on.
TPlansa TFereastraUsa::PlansaTocului(const TPlansa& Foaie) {
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    return Foaie.La(Foaie.DepX + TotalLeftPaintWidth() * Foaie.Zoom(), Foaie.YExact(TotalTopPaintHeight()), Width());
}

void TFereastraUsa::Deseneaza(TVCLCanvasEml& Suprafata, const TParametriDesenFerUsa& p) {
    if (FRame.empty()) return;
    // Two sheets are used below: foaie includes the margins and serves dimensions and legends,
    // plansa starts at the frame and serves the window itself.
    const TPlansa foaie{Suprafata, *FVarDefO, p.DPI, p.DepX, p.DepY, p.Scara}, plansa = PlansaTocului(foaie);
    const TTipTransparenta pale = FVarDefO->TipTransparenta;
    FVarDefO->Transparenta =
        pale == TTipTransparenta::Toate || (pale == TTipTransparenta::ExDinCom && DesenareTransparenta()) ? 7 : 1;
    // The value is shared through the context, so it is put back to 1 on every way out and does
    // not reach other drawings.
    const auto culoriPline = qScopeGuard([&] { FVarDefO->Transparenta = 1; });
    plansa.FontImplicit(9);

    FPrSup->Deseneaza(Suprafata, p.DPI, p.DepX, p.DepY, plansa.Zoom(), plansa.Zoom(), p.Color, p.GrosimeLinii);
    for (TOchi* ochi : FOchiuri) ochi->DeseneazaAccesoriulDinSpateleFerestreiCarePicaDirectPeAcestOchi(plansa);
    // Sashes that open away from the viewer come before the frame, which then covers their edges;
    // those that open towards the viewer come after it. Seen from inside, the first pass draws the
    // outward ones.
    DeseneazaCercevelele(plansa, *this, p, !plansa.DinInterior());
    Toc()->Deseneaza(plansa, p, true);
    DeseneazaCercevelele(plansa, *this, p, plansa.DinInterior());
    // Emptied even when no numbers are asked for, so that boxes of an earlier drawing do not
    // linger.
    FNrUmpluturiRects.clear();
    if (p.NrLaUmpluturi) DeseneazaNrUmpluturi(plansa);

    const bool dinTabele = p.Feronerie && DeseneazaFeroneria(Suprafata, p.DPI, plansa.DepX, plansa.DepY, p.Scara);
    // When the tables have already supplied a drawing, this still runs but gets no canvas, so the
    // hardware is not drawn twice.
    DeseneazaFeroneriaDinSet(dinTabele ? nullptr : &Suprafata, p.DesenFeronerieDinSet, p.DPI, plansa.DepX, plansa.DepY,
                             p.Scara);
    for (TOchi* ochi : FOchiuri)
        ochi->DeseneazaAccesoriulDinFataFerestreiCarePicaDirectPeAcestOchi(plansa, p.Color, false);
    DeseneazaCotaManerDupaPCotaManerDinDesen(plansa, p);
    for (TRama* rama : FRame) rama->DeseneazaDenumireSetFeronerie(plansa);
    {
        // The inverting pen mode must end with this block, or the dimensions and texts below would
        // be drawn inverted too.
        const auto modulCreionului = qScopeGuard([&, mod = Suprafata.FKSPen.Mode()] { Suprafata.FKSPen.SetMode(mod); });
        if (p.Color && !FDefRapoarte->ListareLaImprimata) Suprafata.FKSPen.SetMode(pmNot); // shows on any filling
        for (TRama* rama : FRame) rama->DeseneazaSimbolDeschidere(plansa, p.Color, p.GrosimeLinii);
    }

    if (AreCote(p.DeseneazaCote)) DeseneazaCoteFereastra(foaie, p);
    // The text goes below the dimension chains, so their height is passed on, plus the row of
    // boxes and a gap of 2 when there are any.
    if (!InPanou() && FVarDefO->swDeseneazaTextVedereIntExt())
        DeseneazaTextVedereIntExt(foaie, *this, p.Color,
                                  CoteHeightMM(nullptr) + (p.EditCote ? CoteEditHeightMM() + 2 : 0));
    if (!InPanou() && FVarDefO->swDesenPentruExportDXF) DeseneazaPentruExportDXF(foaie);
    // Comes after the window and its dimensions, so that the highlight is not covered.
    if (p.Selectie) DeseneazaSelectia(plansa, p);
    // Has to follow the passes that draw the bars, since those leave the outlines read here.
    DeseneazaSudurile(plansa, *this);
    // Two independent marks may be set: an opening number from 0 up, and a filling number from 1
    // up. The line is 0.7 times Mm(), so a value of 4 gives 2.8, rounded to 3.
    for (TOchi* marcat :
         {p.NrOchiMarcat >= 0 ? OchiDupaNrOchi(p.NrOchiMarcat) : nullptr,
          FDefRapoarte->MARCARE_NrTermopan > 0 ? OchiDupaNrUmplutura(FDefRapoarte->MARCARE_NrTermopan) : nullptr})
        if (marcat) marcat->DeseneazaSelectie(plansa, clBlack, RoundSigur(0.7 * plansa.Mm()));
    if (p.NrLaLaturi) DeseneazaNrLaturi(plansa);
    // The check is required, because the call dereferences the parent opening of the selected bar.
    if (BandouSelectatValid()) DeseneazaBandoulEditat(plansa, p.EditCote);
    if (FVarDefO->DesenSectiuni.PeFerUsa == TShowCrossSection::WindowScale) DeseneazaSectiunile(foaie, *this, *FPrSup);
}

void TFereastraUsa::DeseneazaPentruExportDXF(const TPlansa& Foaie) {
    DeseneazaLegenda(Foaie, *this, FFunctiiNV->FormateazaDenumire(*this, false, false, true),
                     RoundSigur(ProfilToc().C_Total), clBlack, clWhite);
}

void TFereastraUsa::DeseneazaNrUmpluturi(const TPlansa& Plansa) {
    TVCLCanvasEml& suprafata = Plansa.Suprafata;
    Plansa.Font(FDefRapoarte->FontImplicit.Size);
    suprafata.FKSBrush.SetStyle(bsClear);
    for (TOchi* ochi : FOchiuri) {
        // Openings without glass get neither a number nor a box.
        if (!ochi->EOchiCuGeamDimPeste0mm()) continue;
        const QString numar = NrUmpluturaStr(ochi, true);
        const QPoint centru = Plansa.Pixel(ochi->CentruUmplutura());
        const int latime = suprafata.TextWidth(numar), inaltime = suprafata.TextHeight(numar);
        // The box ends 2 pixels left of the centre and mostly above it. For a centre of (100, 100)
        // and a text of 12 by 10 in a regular opening it starts at (86, 92). The text is written
        // from the stored box, so the two agree.
        const QRect& cutie = FNrUmpluturiRects.emplace_back(
            centru.x() - latime - 2, centru.y() - inaltime + (ochi->FFormaNereg ? 1 : 2), latime, inaltime);
        suprafata.TextOut(cutie.x(), cutie.y(), numar);
    }
}

void TFereastraUsa::DeseneazaNrLaturi(const TPlansa& Plansa) {
    const int marime = Plansa.Suprafata.FKSFont.Size();
    Plansa.FontDeCote();
    Plansa.Pensula(clWhite);
    // Numbers start at 1 and follow the order of BandouriSort, so a change in that order renumbers
    // the drawing.
    for (int nr = 0; const TBandouSort& bandou : BandouriSort())
        Plansa.TextCentrat(Plansa.Pixel(bandou.CentruBnd()), QString::number(++nr));
    Plansa.Suprafata.FKSFont.SetSize(marime);
}

// Tells whether the tables supplied a drawing; Deseneaza uses the answer to decide whether the
// other kind of hardware drawing gets a canvas.
bool TFereastraUsa::DeseneazaFeroneria(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara) {
    if (!FNVEng->BazaDateDisponibila() || !AreCercevea()) return false;
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    TStringList& variabile = FNVEng->DesenArtFer()->Variabile;
    variabile.Clear();
    // The list belongs to the shared drawing engine, so it is emptied before use and again on
    // every way out, including the early return below.
    const auto faraVariabile = qScopeGuard([&] { variabile.Clear(); });
    TBazaDateCDS& catalog = *FVarDefO->FTab;
    // The series is set before the tables are reopened, so that they open for the profiles of this
    // window.
    catalog.SeteazaSerie(FSerieProfile, {tabDesenArtFer, tabDesenSetFer});
    catalog.RedeschideTabele(true, {tabDesenArtFer, tabDesenSetFer});
    if (!catalog.cdsDesenArtFer.Active() || !catalog.cdsDesenSetFer.Active()) return false;

    bool desenat = false;
    // Only undivided openings with a sash qualify, without the modes mdFIX and mdCF.
    for (TOchi* ochi : FOchiuri)
        if (ochi->FRama && ochi->FImpartire == imNU && ochi->FModDeschidere != mdFIX && ochi->FModDeschidere != mdCF)
            desenat |= DeseneazaSetulDinTabele({Suprafata, *FVarDefO, DPI, DepX, DepY, Scara}, *ochi, catalog);
    return desenat;
}

// The canvas may be null, as Deseneaza passes it when the hardware has already been drawn.
void TFereastraUsa::DeseneazaFeroneriaDinSet(TVCLCanvasEml* Suprafata, int TipDesen, double DPI, double DepX,
                                             double DepY, double Scara) {
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    for (TRama* cercevea : CcvSort())
        if (cercevea->FParinteOchi->FModDeschidere != mdFIX)
            FNVEng->DesenSetFerDinSET()->DeseneazaSetFeronerie(Suprafata, DPI, {DepX, DepY}, Scara, Width(),
                                                               /*LungExplozie*/ 0, FVarDefO->Transparenta, TipDesen,
                                                               *cercevea);
}

void TFereastraUsa::DeseneazaFormaNeregUmpl(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY,
                                            double Scara, double, bool AAngles, int NrUmpluturaOchi) {
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    const TOchi* ochi = OchiDupaNrUmplutura(NrUmpluturaOchi);
    // Only glass that is not a rectangle gets this drawing; for a missing opening or missing glass
    // the canvas stays as it was.
    if (!ochi || !ochi->FFormaNC_Geam || ochi->FFormaNC_Geam->EsteDreptunghi()) return;
    const TFormaNereg& geam = *ochi->FFormaNC_Geam;
    const TLimite cutie = geam.DeterminaMargini(cp0);
    const TPlansa foaie{Suprafata, *FVarDefO, DPI, DepX, DepY, Scara}, plansa = foaie.DoarCutia(cutie);
    // The outline comes before the labels, whose white background has to cover it.
    geam.DeseneazaSimplu(plansa, clBlack);
    for (const TLatura* latura : geam) EticheteazaLaturaGeamului(plansa, *latura, cutie, AAngles);
    // Gets the full sheet instead of the one cut to the glass, because DeseneazaCote works out the
    // box of the shape itself.
    geam.DeseneazaCote(foaie, cp0, true);
}

void TFereastraUsa::DeseneazaSprosuriUmpl(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara,
                                          double, int NrUmpluturaOchi, bool swColor) {
    // A filling without glazing bars leaves the canvas unchanged, as does an unknown number.
    if (TOchi* ochi = OchiDupaNrUmplutura(NrUmpluturaOchi); ochi && ochi->FSprosuri)
        ochi->DeseneazaGeam({Suprafata, *FVarDefO, DPI, DepX, DepY, Scara}, clBlack, swColor);
}
