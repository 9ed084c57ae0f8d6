// Draws a panel: its members and connecting profiles, its own dimension lines, and the selections.
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/orders/NVOrder.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Orientare.h"

namespace {

// The pixels of an element whose left edge is given as the viewer sees it.
QRect Cutia(const TPlansa& plansa, double stanga, double sus, double latime, double inaltime) {
    // The size is rounded apart from the position, so an element keeps its width in pixels
    // wherever it stands: 1000 mm at zoom 0.25 are 250.
    return {plansa.X(stanga), plansa.Y(sus), RoundSigur(latime * plansa.Zoom()), RoundSigur(inaltime * plansa.Zoom())};
}

// The pieces of a member differ in place but share one size.
QRect Cutia(const TPlansa& plansa, TFereastraUsa& membru, int bucata) {
    return Cutia(plansa, membru.GetLeft_Privitor(bucata), membru.GetTop(bucata), membru.TotalWidth(),
                 membru.TotalHeight());
}

QRect Cutia(const TPlansa& plansa, const TProfilLegatura& profil) {
    return Cutia(plansa, profil.Left_Privitor(), profil.Top(), profil.Width(), profil.Height());
}

void DeseneazaMembrul(const TPlansa& plansa, TFereastraUsa& membru, int bucata, const TParametriDesenPanou& p) {
    TParametriDesenFerUsa alMembrului;
    // Copies only the part common to both parameter types; the fields that belong to windows alone
    // keep their defaults unless set below.
    static_cast<TParametriDesen&>(alMembrului) = p;
    const QRect cutie = Cutia(plansa, membru, bucata);
    // The member draws from its own origin, given in pixels. Its dimension lines are switched off,
    // since the panel draws chains for the whole.
    alMembrului.DepX = cutie.x(), alMembrului.DepY = cutie.y();
    alMembrului.Selectie = p.DeseneazaSelOchi;
    alMembrului.DeseneazaCote = TTipDesenCoteFU::Nu;
    membru.Deseneaza(plansa.Suprafata, alMembrului);
}

void DeseneazaLegatura(const TPlansa& plansa, TProfilLegatura& profil, bool color) {
    const QRect cutie = Cutia(plansa, profil);
    profil.Deseneaza(plansa.Suprafata, plansa.DPI, cutie.x(), cutie.y(), plansa.Scara, color);
}

void DeseneazaSelectiile(const TPlansa& plansa, TPanou& panou, const TParametriDesenPanou& p) {
    TVCLCanvasEml& suprafata = plansa.Suprafata;
    const auto incadreaza = [&](const QRect& cutie, int grosime, TPenStyle stil, bool cuVal) {
        plansa.Creion(clRed, stil);
        suprafata.FKSPen.SetWidth(grosime);
        cuVal ? plansa.PensulaDeSelectie() : suprafata.FKSBrush.SetStyle(bsClear);
        suprafata.Rectangle(cutie.x(), cutie.y(), cutie.x() + cutie.width(), cutie.y() + cutie.height());
        // The opacity is put back so that later fills do not come out see-through.
        suprafata.FKSBrush.SetAlpha(255);
    };
    // The selected piece is drawn again before its frame, which brings it above neighbours painted
    // after it.
    if (TFereastraUsa* membru = panou.FereastraUsaSelectata()) {
        DeseneazaMembrul(plansa, *membru, membru->FNrBucataSel, p);
        incadreaza(Cutia(plansa, *membru, membru->FNrBucataSel), 1, psSolid, true);
    }
    if (TProfilLegatura* profil = panou.FProfilLegaturaSel) {
        DeseneazaLegatura(plansa, *profil, p.Color);
        incadreaza(Cutia(plansa, *profil).adjusted(-1, -1, 0, 0), 1, psSolid, true);
        // A connecting profile delivered with a window also gets a dotted frame round the first
        // piece of that window.
        if (TFereastraUsa* membru = profil->LivrarePeFer() ? profil->FereastraDeCareAparinte() : nullptr)
            incadreaza(Cutia(plansa, *membru, 0).adjusted(-1, -1, 0, 0), 1, psDot, false);
    }
    for (const TFerUsaSelectata& bucata : panou.FFerUsiSel)
        if (TFereastraUsa* membru = panou.GetFereastraUsaDupaPozitie(bucata.Poz)) {
            // Marks the piece in the member itself. With several selected pieces of one member,
            // the last in the list remains.
            membru->FNrBucataSel = bucata.NrBuc;
            incadreaza(Cutia(plansa, *membru, bucata.NrBuc), 2, psSolid, false);
        }
}

// Adds the places of an opening's horizontal and vertical edges. Of an opening in a sash only the edges along a bar
// count.
void AdaugaMuchiile(TPozitiiCote& peX, TPozitiiCote& peY, TOchi& ochi, TKSPointD origine) {
    for (const TPozitieProfilSDSJ muchie : {ppSus, ppJos, ppSt, ppDr}) {
        const bool orizontala = EsteOrizontala(muchie);
        const TLatura* latura = ochi.LaturaPozitie(muchie);
        // A slanted edge has no single place on a chain and is passed over. Where the opening has
        // no side object, the edge is taken as straight.
        if (latura && !(orizontala ? latura->EsteOrizontala() : latura->EsteVerticala())) continue;
        if (!ochi.EOchiInToc() && !ochi.FFunctiiNV->RO_ProfilBandou(ochi.PProfilLatura(muchie)->TipProfilConsDeb))
            continue;
        if (orizontala)
            peY.Adauga(RotunjesteLa(-3, origine.Y + (muchie == ppSus ? ochi.Top() : ochi.Bottom())));
        else
            peX.Adauga(RotunjesteLa(-3, origine.X + (muchie == ppSt ? ochi.Left() : ochi.Right())));
    }
}

// Draws the line over the whole length, then a tick at the end of each stretch and its length in
// the middle. The places must be in ascending order: 400 and 1000 give the text for 600 at 700.
// The font size is chosen by the pixels the stretch takes up.
void DeseneazaLantul(const TLinieDeCote& linie, const TPozitiiCote& pozitii, double total) {
    const TPlansa& plansa = linie.Plansa;
    const auto pixel = [&](double v) { return linie.Orizontala ? plansa.XExact(v) : plansa.YExact(v); };
    linie.Intre(pixel(0), pixel(total));
    for (std::size_t i = 1; i < pozitii.Valori.size(); ++i) {
        const double lungime = pozitii.Valori[i] - pozitii.Valori[i - 1];
        const QString text = plansa.Definitii().DimToText(lungime, 1);
        linie.Liniuta(pixel(pozitii.Valori[i]));
        linie.Text(pixel(pozitii.Valori[i] - lungime / 2), text, linie.MarimeCareIncape(text, lungime * plansa.Zoom()));
    }
}

} // namespace

// True only within an order, when the panel's connecting parts are not included in it or the order
// hides its windows.
bool TPanou::DesenareTransparentaPrLegAdausTocAcc() const {
    const TCustomComandaCFU* comanda = ParinteCustomComanda();
    return comanda && comanda->EsteComandaSauComandaEx() &&
           (!InclusInComandaPrLegAdausTocAcc() || comanda->FAscundeFerUsi);
}

bool TPanou::DesenareTransparentaCote() const {
    const TCustomComandaCFU* comanda = ParinteCustomComanda();
    // Stricter than the test above: the dimension lines also need the panel and its windows to be
    // included. A panel without windows passes the last condition.
    const bool toateIncluse = InclusInComanda() && InclusInComandaPrLegAdausTocAcc() &&
                              std::ranges::all_of(FFerestreUsi, &TObjComanda::InclusInComanda);
    return comanda && comanda->EsteComandaSauComandaEx() && (!toateIncluse || comanda->FAscundeFerUsi);
}

void TPanou::DeseneazaPanou(TVCLCanvasEml& Suprafata, const TParametriDesenPanou& p) {
    FVarDefO->swDesenVedereDinInterior = DesenVedereInterior();
    const TPlansa foaie{Suprafata, *FVarDefO, p.DPI, p.DepX, p.DepY, p.Scara};
    // Shifted past the space kept at the left and top. The last argument turns mirroring off,
    // because the members and profiles drawn on this plate already give their left edge as the
    // viewer sees it.
    const TPlansa plansa = foaie.La(foaie.X(TotalLeftPaintWidth()), foaie.Y(TotalTopPaintHeight()), 0);
    const auto paleste = [&, mod = FVarDefO->TipTransparenta](bool exclus) {
        // The mode Toate gives 7 whatever the argument, ExDinCom gives 7 only for what is
        // excluded, and the rest gives 1.
        FVarDefO->Transparenta =
            mod == TTipTransparenta::Toate || (mod == TTipTransparenta::ExDinCom && exclus) ? 7 : 1;
    };
    // The transparency is shared through FVarDefO, so it goes back to 1 however the method ends.
    const auto culoriPline = qScopeGuard([&] { FVarDefO->Transparenta = 1; });

    paleste(DesenareTransparentaPrLegAdausTocAcc());
    plansa.FontImplicit(9);
    FPrSup->Deseneaza(Suprafata, p.DPI, p.DepX, p.DepY, plansa.Zoom(), plansa.Zoom(), p.Color, p.GrosimeLinii);
    for (const auto& membru : FFerestreUsi)
        for (int bucata = 0; bucata < membru->NrBucati(); ++bucata) DeseneazaMembrul(plansa, *membru, bucata, p);
    for (const auto& profil : FProfileLegatura) DeseneazaLegatura(plansa, *profil, p.Color);

    paleste(DesenareTransparentaCote());
    if (AreCote(p.DeseneazaCote))
        DeseneazaCotePanou(plansa.La(plansa.DepX, plansa.DepY, TotalWidth()), p.Color, p.GrosimeLinii);
    if (FVarDefO->swDeseneazaTextVedereIntExt())
        DeseneazaTextVedereIntExt(foaie, *this, p.Color, CoteHeightMM(nullptr));
    // Selections and sections are drawn after the paling has ended, in full colours.
    FVarDefO->Transparenta = 1;
    if (p.Selectie && p.CuSelInt) DeseneazaSelectiile(plansa, *this, p);
    if (FVarDefO->DesenSectiuni.PePanou != TShowCrossSection::None) DeseneazaSectiunile(foaie, *this, *FPrSup);
}

void TPanou::DeseneazaCotePanou(const TPlansa& Plansa, bool Color, double GrosimeLinii) {
    TVCLCanvasEml& suprafata = Plansa.Suprafata;
    // The font size is changed by the texts below, so the caller's size is restored on leaving.
    const auto fontul = qScopeGuard([&, marime = suprafata.FKSFont.Size()] { suprafata.FKSFont.SetSize(marime); });
    const TColor scris = CuloareTextPeFundal(suprafata.BackgroundColor());
    Plansa.FontDeCote();
    suprafata.FKSFont.SetColor(FVarDefO->ColorTrs(scris));
    Plansa.Creion(Color ? clRed : scris);
    Plansa.Grosime(Color, GrosimeLinii);
    suprafata.FKSBrush.SetColor(suprafata.BackgroundColor());
    suprafata.FKSBrush.SetStyle(bsSolid);

    TPozitiiCote toateX, toateY, membriX, membriY;
    const auto adauga = [](TPozitiiCote& lant, std::initializer_list<double> valori) {
        for (double v : valori) lant.Adauga(RotunjesteLa(-3, v));
    };
    for (const auto& membru : FFerestreUsi)
        for (int bucata = 0; bucata < membru->NrBucati(); ++bucata) {
            const TProfileSupPeLaturi& sup = *membru->FPrSup;
            const double st = membru->GetLeft(bucata), dr = membru->GetRight(bucata), sus = membru->GetTop(bucata),
                         jos = membru->GetBottom(bucata);
            // Openings are placed relative to the member without its additional profiles, whose
            // widths at the left and top are added to the origin.
            for (TOchi* ochi : membru->FOchiuri)
                AdaugaMuchiile(toateX, toateY, *ochi, {st + sup.FC_TotalExtSt, sus + sup.FC_TotalExtSus});
            // Gives both the outer edges and those without the additional profiles: from 0 to 1000
            // with 20 and 30 outside, the places are 0, 20, 970 and 1000.
            adauga(toateX, {st, dr, st + sup.FC_TotalExtSt, dr - sup.FC_TotalExtDr});
            adauga(toateY, {sus, jos, sus + sup.FC_TotalExtSus, jos - sup.FC_TotalExtJos});
            adauga(membriX, {st, dr});
            adauga(membriY, {sus, jos});
        }
    // These edges enter only the detailed chains. In the chain of members a connection appears as
    // the gap between two of them: members from 0 to 1000 and from 1050 to 2000 give 1000, 50 and
    // 950.
    for (const auto& profil : FProfileLegatura) {
        adauga(toateX, {profil->Left(), profil->Right()});
        adauga(toateY, {profil->Top(), profil->Bottom()});
    }

    if (!FFerestreUsi.empty()) { // up to the outer edges of the panel's additional profiles
        adauga(toateX, {TotalWidth()}), adauga(membriX, {TotalWidth()});
        adauga(toateY, {TotalHeight()}), adauga(membriY, {TotalHeight()});
    }

    // Three rows, each a step further out: every edge, the members, the whole.
    const auto coteaza = [&](TLinieDeCote linie, double pas, const TPozitiiCote& toate, const TPozitiiCote& membri,
                             double total) {
        DeseneazaLantul(linie, toate, total);
        linie.Distanta += pas;
        // With as many places in both chains the second row would repeat the first, so it is left
        // out. The distance still grows, which keeps the total in its own row: 3, 7 and 11 for the
        // horizontal rows.
        if (membri.Valori.size() != toate.Valori.size()) DeseneazaLantul(linie, membri, total);
        linie.Distanta += pas;
        if (membri.Valori.size() == 1) return;
        const double inceput = linie.Orizontala ? Plansa.DepX : Plansa.DepY;
        // Starts from the plate's left or top edge and not from place 0, which in a mirrored view
        // lies at the right.
        linie.Intre(inceput, inceput + total * Plansa.Zoom());
        linie.Text(inceput + total * Plansa.Zoom() / 2, FDefRapoarte->DimToText(total, 1));
    };
    coteaza({Plansa, true, Plansa.YExact(TotalHeight()), 3}, 4, toateX, membriX, TotalWidth());
    // The place is taken without mirroring, so the vertical rows stand at the right of the panel
    // in both views. They step by 8, against 4 for the horizontal rows.
    coteaza({Plansa, false, Plansa.FaraOglindire().XExact(TotalWidth()), 3}, 8, toateY, membriY, TotalHeight());
}
