// The dimension lines of a window: the chains below and beside it, the heights of its handles, and those of the selected
// opening with their edit boxes.
#include "KSComponents/drawing/EditButtonRight.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/ListaEditCote.h"
#include "design/model/window/FereastraUsa.h"

namespace {

using TLaTasta = void (TFereastraUsa::*)(TEditButtonRight&, quint16);

// Where the chains break, from the corner of the window with its additional profiles.
struct TLanturi {
    // Positions are collected in no fixed order, but DeseneazaLantul subtracts neighbours and so
    // needs Valori in ascending order.
    TPozitiiCote X, Y;

    // The mode decides the detail: Simplu leaves out the corners of the shape, and only Complet
    // adds the ends of slanting mullions.
    TLanturi(TFereastraUsa& fereastra, TTipDesenCoteFU mod) : FSup(*fereastra.FPrSup) {
        PeX(0), PeX(fereastra.Width()), PeY(0), PeY(fereastra.Height());
        // Profiles that go inwards take their place from the window's own size, so their inner
        // edges become breaks too.
        if (FSup.SpreInterior()) {
            PeX(FSup.FC_TotalIntSt), PeX(fereastra.Width() - FSup.FC_TotalIntDr);
            PeY(FSup.FC_TotalIntSus), PeY(fereastra.Height() - FSup.FC_TotalIntJos);
        }
        if (fereastra.FFormaNereg && mod != TTipDesenCoteFU::Simplu)
            for (const TLatura* latura : *fereastra.FFormaNereg) PeX(latura->FX), PeY(latura->FY);
        // Openings on a shape give the ends of their mullions, the others give the edges between
        // their parts.
        for (TOchi* ochi : fereastra.FOchiuri)
            if (ochi->FFormaNereg)
                for (const TImpartLat& bandou : ochi->FFormaNereg->FDimImpartLat)
                    Bandou(bandou, mod == TTipDesenCoteFU::Complet);
            else
                for (int i = 1; i < ochi->NrOchiuri(); ++i)
                    ochi->FImpartire == imVERTICAL ? PeX(ochi->FOchiuri[i]->Left()) : PeY(ochi->FOchiuri[i]->Top());
        X.Adauga(RotunjesteLa(-3, fereastra.TotalWidth()));
        Y.Adauga(RotunjesteLa(-3, fereastra.TotalHeight()));
    }

private:
    // Shifts a window coordinate to the outer corner of the left profile: with FC_TotalExtSt 40, a
    // mullion at 500 breaks the chain at 540.
    void PeX(double x) { X.Adauga(RotunjesteLa(-3, x + FSup.FC_TotalExtSt)); }
    void PeY(double y) { Y.Adauga(RotunjesteLa(-3, y + FSup.FC_TotalExtSus)); }

    // An end gives a Y only if it does not rest on a horizontal side, and an X only if it does not
    // rest on a vertical one, since that side already fixes the coordinate. A vertical mullion
    // between two horizontal sides thus adds its X values and no Y.
    void Bandou(const TImpartLat& bandou, bool siOblice) {
        // Without a side at both ends there is nothing to tell which coordinate is worth a break.
        if (!bandou.LatInt1 || !bandou.LatInt2) return;
        const TPozitieProfil directie = bandou.PozitieStrictaProfilOV();
        const TPozitieProfil latura1 = bandou.LatInt1->PozProfilOV(), latura2 = bandou.LatInt2->PozProfilOV();
        if (latura1 != ppORIZONTAL && (siOblice || directie == ppORIZONTAL)) {
            PeY(bandou.Y1);
            if (latura2 != ppORIZONTAL) PeY(bandou.Y2);
        }
        if (latura1 != ppVERTICAL && (siOblice || directie == ppVERTICAL)) {
            PeX(bandou.X1);
            if (latura2 != ppVERTICAL) PeX(bandou.X2);
        }
    }

    const TProfileSupPeLaturi& FSup;
};

// A figure that is too long for its place gets smaller and, of a run of such figures, every other one steps aside.
void DeseneazaLantul(const TLinieDeCote& linie, const std::vector<double>& pozitii, bool inghesuit) {
    const TPlansa& plansa = linie.Plansa;
    TVCLCanvasEml& suprafata = plansa.Suprafata;
    const auto pixel = [&](double v) { return linie.Orizontala ? plansa.XExact(v) : plansa.YExact(v); };
    const int marime = suprafata.FKSFont.Size();
    // Upright figures beside a vertical chain are not moved aside. They only get smaller.
    const bool alterneaza = linie.Orizontala || inghesuit;
    bool ingust = false;
    for (std::size_t i = 1; i < pozitii.size(); ++i) {
        const double lungime = pozitii[i] - pozitii[i - 1], mijloc = pixel(pozitii[i] - lungime / 2);
        const QString text = plansa.Definitii().DimToText(lungime, 1);
        linie.Liniuta(pixel(pozitii[i]));
        // The flag still holds the previous figure's state. When three neighbours in an
        // alternating chain are too long, the first and third shrink and step aside while the
        // second stays on the line at full size.
        ingust = suprafata.TextWidth(text) > lungime * plansa.Zoom() && !(alterneaza && ingust);
        // Integer arithmetic: size 10 becomes 7.
        if (ingust) suprafata.FKSFont.SetSize(3 * marime / 4);
        // Measured after the font has changed, so the step fits the smaller figure.
        const double deoparte = ingust && alterneaza ? suprafata.TextHeight(text) : 0;
        if (linie.Orizontala)
            plansa.TextCentrat({RoundSigur(mijloc), RoundSigur(linie.Loc() - 0.8 * deoparte)}, text);
        else if (inghesuit)
            suprafata.AfiseazaTextRotit90(RoundSigur(linie.Loc() - 1.2 * deoparte), RoundSigur(mijloc), text, true);
        else
            linie.Text(mijloc, text);
        // The next figure must be measured at the full size again.
        suprafata.FKSFont.SetSize(marime);
    }
}

// Takes the next box from the list and ties its keys to a method of the window. The handler keeps
// a reference to the window, so the window must outlive the box's use.
TEditButtonRight& EditNou(TListaEditCote& lista, TFereastraUsa& fereastra, double valoare, TLaTasta laTasta) {
    TEditButtonRight& edit = *lista.GetNextItem();
    edit.SetMaxNumberOfDigits(1);
    edit.SetSistemImperial(fereastra.FDefRapoarte->swDesenInSistemImperial);
    edit.SetValueMM_Double(valoare);
    edit.OnKeyDown = [&fereastra, laTasta](TEditButtonRight& sender, quint16& key) {
        (fereastra.*laTasta)(sender, key);
    };
    return edit;
}

// Moves the figure below the filling numbers that it would cover, or above them when there is no room.
QRect OcolesteNumerele(QRect text, const std::vector<QRect>& numere, int yReferinta, int yLimita) {
    // Moving off one number can land the figure on another, or send it back and forth between two.
    // The limit on moves guarantees an end, even if an overlap remains.
    for (std::size_t mutari = 0; mutari <= numere.size(); ++mutari) {
        const auto numar = std::ranges::find_if(numere, [&](const QRect& cutie) { return cutie.intersects(text); });
        if (numar == numere.end()) break;
        const int dedesubt = numar->y() + numar->height() + 2;
        // For a number at 100 with height 20, the place below starts at 122. A text 15 high would
        // end at 137, so with yReferinta at 130 it goes above instead, at 83.
        text.moveTop(dedesubt + text.height() > yReferinta || dedesubt > yLimita ? numar->y() - 2 - text.height()
                                                                                 : dedesubt);
    }
    return text;
}

void CoteazaManerul(const TPlansa& plansa, TRama& cercevea, const TParametriDesenFerUsa& p, double yReferinta) {
    const TKSPointD maner = cercevea.FPCotaManerDinDesen;
    // Y grows downwards, so the height of the handle is the reference minus its position.
    const double cota = yReferinta - maner.Y,
                 yLumina = plansa.YExact(cercevea.Bottom() - cercevea.PProfilJos()->C_Total);
    plansa.Font(plansa.Definitii().FontImplicit.Size);
    const QString text = plansa.Definitii().DimToText(cota, 0);
    const int x = plansa.X(maner.X), latime = plansa.Suprafata.TextWidth(text),
              inaltime = plansa.Suprafata.TextHeight(text);
    // Tells how far one and a half text heights under the handle would pass the inner edge of the
    // bottom profile. With the handle at 480, a text of 20 and the edge at 505 the excess is 5, so
    // the text starts at 475 instead of 483.
    const double pestePrag = plansa.YExact(maner.Y) + 1.5 * inaltime - yLumina;
    // The text lies on the inner side of the handle: to its left when the handle is on the right,
    // otherwise to its right. The lift stops at half the text's height, which centres it on the
    // handle.
    QRect cutie(cercevea.FPozLaturaManer == ppDr ? x - 3 - latime : x + 3,
                plansa.Y(maner.Y) + (pestePrag > 0 ? -RoundSigur(std::min(pestePrag, inaltime / 2.0)) : 3), latime,
                inaltime);
    // The rectangles of the filling numbers are kept on the window in pixels, so they must already
    // belong to this drawing when the handles are dimensioned.
    cutie = OcolesteNumerele(cutie, cercevea.FParinteFereastraUsa->FNrUmpluturiRects, plansa.Y(yReferinta),
                             RoundSigur(yLumina - 1.5 * inaltime));

    TListaEditCote* edituri = AreCote(p.DeseneazaCote) ? p.EditCote : nullptr;
    // The result may be null, for instance with no list of boxes to take one from, and then there
    // is nothing to fill in.
    if (TEditButtonRight* edit =
            cercevea.DeseneazaCotaManer(plansa, p.Color, edituri, x, maner.Y, cota, cutie.topLeft())) {
        edit->SetMaxNumberOfDigits(1);
        edit->SetValueMM(RotunjesteLaIntreg(cota));
        // Keeps the handle position that the displayed value was computed from.
        edit->FYInitial = maner.Y;
    }
}

} // namespace

void TFereastraUsa::DeseneazaCoteFereastra(const TPlansa& Foaie, const TParametriDesenFerUsa& p) {
    TVCLCanvasEml& suprafata = Foaie.Suprafata;
    // The selected opening is dimensioned on the frame's own sheet, before the origin moves to the
    // corner of the whole drawing.
    if (p.EditCote && OchiSelectat()) DeseneazaCoteOchi(PlansaTocului(Foaie), *p.EditCote, *OchiSelectat());

    const TPlansa plansa = Foaie.La(Foaie.XExact(DxfWidth()), Foaie.YExact(DxfHeight()), TotalWidth());
    // Both chains and totals change the font size, so the guard puts the caller's size back on
    // return.
    const auto fontul = qScopeGuard([&, marime = suprafata.FKSFont.Size()] { suprafata.FKSFont.SetSize(marime); });
    const TColor scris = CuloareTextPeFundal(suprafata.BackgroundColor());
    plansa.FontDeCote();
    suprafata.FKSFont.SetColor(FVarDefO->ColorTrs(scris));
    plansa.Creion(p.Color ? clRed : scris);
    suprafata.FKSBrush.SetColor(suprafata.BackgroundColor());
    suprafata.FKSBrush.SetStyle(bsSolid);

    const bool inghesuit = FDefRapoarte->swInghesuieCotele;
    const double dreapta = Foaie.XExact(TotalWidthPlusDxf()), jos = Foaie.YExact(TotalHeightPlusDxf());
    // Compressed figures are turned by 90 degrees and take up their height instead of their width,
    // so the vertical chain can stay closer.
    const TLinieDeCote latimi{plansa, true, jos, 2}, inaltimi{plansa, false, dreapta, inghesuit ? 2.0 : 5.0};
    latimi.Intre(plansa.DepX, dreapta);
    inaltimi.Intre(plansa.DepY, jos);
    const TLanturi lanturi(*this, p.DeseneazaCote);
    DeseneazaLantul(latimi, lanturi.X.Valori, inghesuit);
    DeseneazaLantul(inaltimi, lanturi.Y.Valori, inghesuit);

    if (p.EditCote && p.Color) plansa.Creion(clBlue);
    // The total appears in one of three ways: as an edit box when there is a list for it, turned
    // beside the compressed chain, or as plain text.
    const auto total = [&](const TLinieDeCote& linie, double inceput, double sfarsit, double valoare,
                           TLaTasta laTasta) {
        linie.Intre(inceput, sfarsit);
        const double mijloc = (inceput + sfarsit) / 2;
        const QString text = FDefRapoarte->DimToText(valoare, 1);
        if (p.EditCote)
            linie.Aseaza(EditNou(*p.EditCote, *this, valoare, laTasta), mijloc);
        else if (inghesuit && !linie.Orizontala)
            suprafata.AfiseazaTextRotit90(RoundSigur(linie.Loc()), RoundSigur(mijloc), text, true);
        else
            linie.Text(mijloc, text);
    };
    // A chain with two positions has a single segment that already shows the total, so the total
    // line is left out unless it has to carry an edit box.
    if (p.EditCote || lanturi.X.Valori.size() > 2)
        total({plansa, true, jos, p.EditCote ? 7.0 : 6.0}, plansa.DepX, dreapta, TotalWidth(),
              &TFereastraUsa::EditTotalWidthKeyDown);
    if (p.EditCote || lanturi.Y.Valori.size() > 2)
        total({plansa, false, dreapta,
               p.EditCote  ? 14.0
               : inghesuit ? 6.0
                           : 15.0},
              plansa.DepY, jos, TotalHeight(), &TFereastraUsa::EditTotalHeightKeyDown);
}

void TFereastraUsa::DeseneazaCotaManerDupaPCotaManerDinDesen(const TPlansa& Plansa, const TParametriDesenFerUsa& p) {
    constexpr TColor violet = 0x800080;
    for (TRama* cercevea : CcvSort()) {
        // A fixed sash has no handle to dimension.
        if (cercevea->FParinteOchi->FModDeschidere == mdFIX) continue;
        const TKSPointD maner = cercevea->FPCotaManerDinDesen;
        const bool inghesuit = cercevea->VerificaBandouPreaAproapeDeManer(maner, cercevea->DetaliiCremon());
        const bool lateral = cercevea->FPozLaturaManer == ppSt || cercevea->FPozLaturaManer == ppDr;
        // A zero point means that no handle position is known. Handles on the top or bottom side
        // have no height to show here.
        if (maner.IsZero() || p.TipDesenCotaManer == dcmNu || !lateral) continue;

        // A reference that is not positive leaves out the figure, but the warning mark below can
        // still appear.
        if (const double y = cercevea->YReferintaCotaManer(p.TipDesenCotaManer); y > 0)
            CoteazaManerul(Plansa, *cercevea, p, y);
        if (!inghesuit) continue;
        // The mark has a fixed size of 20 by 12 pixels, whatever the zoom.
        const QPoint centru = Plansa.Pixel(maner);
        Plansa.Creion(violet);
        Plansa.Pensula(clRed);
        Plansa.Suprafata.Ellipse(centru.x() - 10, centru.y() - 6, centru.x() + 10, centru.y() + 6);
    }
}

void TFereastraUsa::DeseneazaCoteOchi(const TPlansa& Plansa, TListaEditCote& EditCote, TOchi& Ochi) {
    TVCLCanvasEml& suprafata = Plansa.Suprafata;
    const auto fontul = qScopeGuard([&, marime = suprafata.FKSFont.Size()] { suprafata.FKSFont.SetSize(marime); });
    Plansa.FontDeCote();
    Plansa.Pensula(clWhite);
    // The boxes take the canvas font, so this must follow FontDeCote and come before the first box
    // is placed.
    EditCote.SeteazaFont(suprafata.FKSFont.Font());

    const TLimite lumina = Ochi.CutiaLuminii();
    const double jos = Plansa.YExact(Height() + FPrSup->FC_TotalExtJos);
    // Taken from the sheet without mirroring, so that the heights stay to the right of the window
    // in both views.
    const double dreapta = Plansa.FaraOglindire().XExact(Width() + FPrSup->FC_TotalExtDr),
                 baza = OchiRadacina()->Bottom();
    Plansa.Creion(clGray, psDot);
    // The dotted lines reach down to 13 mm, where the first width is drawn. Those for the heights
    // likewise end at the 27 and 51 mm lines they serve.
    for (double x : {lumina.XMin, lumina.XMax})
        suprafata.Line(Plansa.X(x), Plansa.Y(lumina.YMax), Plansa.X(x), jos + 13 * Plansa.Mm());
    for (const auto& [y, panaLa] : {std::pair(lumina.YMin, 27), {lumina.YMax, 27}, {Ochi.Top(), 51}, {baza, 51}})
        suprafata.Line(Plansa.X(lumina.XMax), Plansa.Y(y), dreapta + panaLa * Plansa.Mm(), Plansa.Y(y));

    Plansa.Creion(clBlue);
    // Draws one dimension with its edit box and returns how much it differs from the opening's own
    // size, without the sign.
    const auto coteaza = [&](bool latime, double distanta, double deLa, double panaLa, double minim) {
        const TLinieDeCote linie{Plansa, latime, latime ? jos : dreapta, distanta};
        const auto pixel = [&](double v) { return latime ? Plansa.XExact(v) : Plansa.YExact(v); };
        linie.Intre(pixel(deLa), pixel(panaLa));
        TEditButtonRight& edit =
            EditNou(EditCote, *this, panaLa - deLa,
                    latime ? &TFereastraUsa::EditWidthOchiKeyDown : &TFereastraUsa::EditHeightOchiKeyDown);
        edit.SetAutoSizeWidth(true);
        edit.Ochi = &Ochi;
        // The box's value less this difference is the opening's own size. A clear width of 880 in
        // an opening of 1000 gives -120, and the call returns 120.
        edit.CotaDiferenta = panaLa - deLa - (latime ? Ochi.FWidth : Ochi.FHeight);
        edit.CotaMinima = minim;
        linie.Aseaza(edit, pixel((deLa + panaLa) / 2));
        return std::abs(edit.CotaDiferenta);
    };
    // The clear size comes first because its difference, the width taken by the profiles, is the
    // minimum for the full width that follows. The heights work the same way.
    const double latimeProfile = coteaza(true, 13, lumina.XMin, lumina.XMax, 0);
    coteaza(true, 18, Ochi.Left(), Ochi.Right(), latimeProfile);
    const double inaltimeProfile = coteaza(false, 27, lumina.YMin, lumina.YMax, 0);
    coteaza(false, 39, Ochi.Top(), Ochi.Bottom(), inaltimeProfile);
    // Measures from the opening's top to the bottom of the root opening: with 200, 1500 and an
    // FHeight of 800 the value is 1300 and the difference 500.
    coteaza(false, 51, Ochi.Top(), baza, inaltimeProfile);
}
