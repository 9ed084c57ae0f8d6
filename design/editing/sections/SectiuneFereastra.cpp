// The cross-sections of windows and panels: which sides a cut crosses, and where each of them comes to lie. What is drawn of
// a side is in ElementeSectiune.h.
#include "design/editing/sections/SectiuneFereastra.h"

#include "design/editing/sections/ElementeSectiune.h"

#include "KSComponents/drawing/NVDXF.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/IntersectiiLaturi.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/panel/ProfilLegatura.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

namespace {

// Turns a cut line through a window or panel into a drawing, by placing the catalogue drawing of
// each profile that the line crosses. The line is intersected with the rings, the bars and the
// glass; each hit gets a list of transforms (mirrors first, then a shift), and TElementeSectiune
// or the glass outline adds the result to the caller's drawing. A panel repeats this for the
// pieces of its members that lie under the cut, then adds connecting profiles and the extensions
// on its contour. The drawing accumulates, so the public methods clear it first; series and
// position must be set before a side is added.
const QString OglindaX = u"X"_s, OglindaY = u"Y"_s, Diagonala = u"D"_s;

// One window in a section.
class TTaieturaFereastra {
public:
    // origine: of the window in the section.
    TTaieturaFereastra(TFereastraUsa& ferUsa, TNVDXF& tinta, bool verticala, TKSPointD origine)
        : FFerUsa(ferUsa), FFunctiiNV(*ferUsa.FFunctiiNV), FDXF(tinta), FSectiuneVert(verticala), FDepDXF(origine),
          FAreDeschidereExtInToc(ferUsa.AreDeschidereExtInToc()),
          FElemente(*ferUsa.FNVEng, ferUsa.ParinteComanda(), verticala) {}

    // Measures cota from the window's own zero, without the extensions, and adds to the drawing
    // without clearing it.
    void SectiuneFereastra(double cota);

private:
    void AdaugaLaturi(const TIntersectieLaturi& taietura);
    void AdaugaGeam(const TIntersectieLaturi& taietura);
    TKSPointD PunctInSectiune(TKSPointD punct) const;
    QStringList TransformariLatura(const TPunctPeLatura& loc) const;
    QStringList OrientareOrizontala(const TPunctPeLatura& loc) const;
    double DecalajAdancime(const TLatura& latura) const;
    TTipProfilSimplu Fel(const TProfil& profil) const { return FFunctiiNV.TipProfilSimplu(profil.TipProfilConsDeb); }
    bool EsteCcvExterioara(TRama& rama) const { return FFunctiiNV.RO_ProfilCcvExterior(rama.PProfilSus()->TipProfil); }
    bool Intoarsa(const TLatura& latura) const { return FAreDeschidereExtInToc && latura.FParinteOchi->EOchiInToc(); }

    TFereastraUsa& FFerUsa;
    const IFunctiiNV& FFunctiiNV;
    TNVDXF& FDXF;
    const bool FSectiuneVert;
    const TKSPointD FDepDXF;
    const bool FAreDeschidereExtInToc;
    TElementeSectiune FElemente;
};

void TTaieturaFereastra::SectiuneFereastra(double cota) {
    if (!FFerUsa.EsteFormaNereg()) return;
    FElemente.SeteazaSeria(FFerUsa.FSerieProfile);
    FElemente.FiltreazaPozitia(FFerUsa.Pozitie());
    // The cut is given by two points on it: a vertical one at 600 goes through (600, 0) and (600,
    // 1000).
    const TDreaptaSauCerc linie =
        FSectiuneVert ? TDreaptaSauCerc{{cota, 0}, {cota, 1000}} : TDreaptaSauCerc{{0, cota}, {1000, cota}};

    for (const TRama* rama : FFerUsa.FRame)
        AdaugaLaturi(IntersectieLaturiLaCota(rama->FN()->FLatura, nullptr, cp0, linie));
    for (const TOchi* ochi : FFerUsa.FOchiuri) {
        for (int i = 0; i < ochi->NumarBandouri(); ++i) {
            // The bars are reached through the children, so the count of bars is the bound: with
            // two bars, children 0 and 1 are asked.
            TLatura* bandou = ochi->GetOchiuri(i)->FFormaNereg->FLatura; // a child begins with the bar behind it
            AdaugaLaturi(IntersectieLaturiLaCota(bandou, bandou, cp0, linie));
        }
    }
    for (const TOchi* ochi : FFerUsa.OchiuriCuGeamSort())
        AdaugaGeam(IntersectieLaturiLaCota(ochi->FFormaNereg->FLatura, nullptr, cpGeam, linie));
}

// Without a hit nothing is added; a bar crossed once gives P1 alone, a ring crossed twice gives
// both.
void TTaieturaFereastra::AdaugaLaturi(const TIntersectieLaturi& taietura) {
    const auto adauga = [this](const TPunctPeLatura& loc) {
        FElemente.AdaugaLatura(*loc.Latura, loc.Punct, FDXF, TransformariLatura(loc));
    };
    if (taietura.NrPuncte >= 1) adauga(taietura.P1);
    if (taietura.NrPuncte >= 2) adauga(taietura.P2);
}

void TTaieturaFereastra::AdaugaGeam(const TIntersectieLaturi& taietura) {
    // The pane is drawn between two opposite edges, so a cut that does not give exactly two points
    // shows no glass.
    if (taietura.NrPuncte != 2) return;
    const int grosime = taietura.P1.Latura->FParinteOchi->FGrosimeTermopanDinConsum;
    // Draws the thickness of the glass as a line in the catalogue's coordinates and sends it
    // through the transforms of its side, so that the pane follows the profile's mirroring and
    // depth.
    const auto muchie = [&](const TPunctPeLatura& loc) {
        // With C_GarnGeam 50, C_Latime 70 and a thickness of 24, the line runs from -20 to 4
        // across the depth.
        const double fata = loc.Latura->FProfil.C_GarnGeam - loc.Latura->FProfil.C_Latime;
        TNVDXF desen;
        desen.DrawLINE(fata, 0, fata + grosime, 0);
        desen.Transform(TransformariLatura(loc));
        return desen.GetEntity(0);
    };
    const TEntitateDXF prima = muchie(taietura.P1), aDoua = muchie(taietura.P2);
    // The second edge is given end first, so that the outline goes round the pane instead of
    // crossing itself.
    FDXF.AddGlass4({prima.X1, prima.Y1}, {prima.X2, prima.Y2}, {aDoua.X2, aDoua.Y2}, {aDoua.X1, aDoua.Y1});
}

// Adds the extensions and the origin of the piece: y 600 with 30 of extension above and an origin
// of 1000 gives 1630, which a vertical section then draws at -1630.
TKSPointD TTaieturaFereastra::PunctInSectiune(TKSPointD punct) const {
    const TProfileSupPeLaturi& adaosuri = *FFerUsa.FPrSup;
    return {punct.X + adaosuri.FC_TotalExtSt + FDepDXF.X, punct.Y + adaosuri.FC_TotalExtSus + FDepDXF.Y};
}

// Returns the transforms that take the catalogue's drawing of the side's profile to its place.
QStringList TTaieturaFereastra::TransformariLatura(const TPunctPeLatura& loc) const {
    const TLatura& latura = *loc.Latura;
    const TKSPointD punct = PunctInSectiune(loc.Punct);
    const double adancime = DecalajAdancime(latura);
    // The shift comes last, because the mirrors must turn the profile about its own line while
    // that still lies at zero.
    if (!FSectiuneVert) return OrientareOrizontala(loc) << Translatie(punct.X, -adancime);

    QStringList transformari;
    if (Intoarsa(latura)) transformari << OglindaX;
    // The catalogue draws a bottom side, with the glass above its line. The opposite side runs to
    // the right and needs the mirror; a bar keeps the drawing as it is.
    if (PozitieLaturaInSectiune(latura, loc.Punct, true) == dsSpreDreapta &&
        Fel(latura.FProfil) != TTipProfilSimplu::Bandou)
        transformari << OglindaY;
    return transformari << Translatie(adancime, -punct.Y);
}

QStringList TTaieturaFereastra::OrientareOrizontala(const TPunctPeLatura& loc) const {
    const TLatura& latura = *loc.Latura;
    const TTipProfilSimplu fel = Fel(latura.FProfil);
    QStringList transformari;
    if (fel == TTipProfilSimplu::Stulp) { // the catalogue draws it lying, as a horizontal section shows it
        // The side on which the profile counts as mirrored changes with the active state of its
        // opening: right when active, left when not.
        const bool oglindit = latura.PozProfilLaturaSDSJ(false) == (latura.FParinteOchi->FActiv ? ppDr : ppSt);
        if (oglindit) transformari << OglindaX;
        // Shifts by C_Int away from its own line, in the direction of the mirror: 20 becomes -20
        // when mirrored. The caller's shift to the place in the window is added after this.
        transformari << Translatie(oglindit ? -latura.FProfil.C_Int : latura.FProfil.C_Int, 0);
        if (Intoarsa(latura)) transformari << OglindaY;
        return transformari;
    }
    const bool bandou = fel == TTipProfilSimplu::Bandou;
    // A frame turns with the window's flag alone, a bar also has to lie in the frame, and other
    // kinds are not turned here.
    const bool intoarsa = fel == TTipProfilSimplu::Toc ? FAreDeschidereExtInToc : bandou && Intoarsa(latura);
    // Swaps the axes, so that a point 5 deep and 40 towards the glass goes from (5, 40) to (40,
    // 5). The next mirror makes it (40, -5), as Y is minus the depth, and a side that runs down
    // ends at (-40, -5), with its glass to the left.
    transformari << Diagonala;
    if (!intoarsa) transformari << OglindaY;
    if (!bandou && PozitieLaturaInSectiune(latura, loc.Punct, false) == dsInJos) transformari << OglindaX;
    return transformari;
}

// Returns how far the side stands out of the outer frame's plane, mm: each sash rests on the gasket of its lip.
double TTaieturaFereastra::DecalajAdancime(const TLatura& latura) const {
    TOchi& ochi = *latura.FParinteOchi;
    TRama& rama = *ochi.RamaInCareEste();
    const TTipProfilSimplu fel = Fel(latura.FProfil);
    double decalaj = 0;
    // Climbs from the side's ring to the outer frame, which has no parent opening and adds
    // nothing. A sash within a sash therefore adds the lips of both.
    for (TRama* ccv = &rama; ccv->FParinteOchi; ccv = ccv->FParinteOchi->RamaInCareEste()) {
        const TProfil& sus = *ccv->PProfilSus();
        // The flag swaps which kind of sash counts as opposed, and the return line swaps the sign
        // again. With a lip of 15 and the flag off, an interior sash gives 15 and an exterior one
        // -15.
        const bool opusa =
            FAreDeschidereExtInToc ? FFunctiiNV.RO_ProfilCcvInterior(sus.TipProfil) : EsteCcvExterioara(*ccv);
        decalaj += opusa ? -sus.C_GarnBuza : sus.C_GarnBuza;
    }
    // A bar in an exterior sash, or a sash held by one, goes back by its own width as well: a lip
    // of 15 and a bar of 70 give -85.
    const bool bandouInCcvExterioara = fel == TTipProfilSimplu::Bandou && EsteCcvExterioara(rama);
    const bool ccvInCcvExterioara =
        fel == TTipProfilSimplu::Ccv && rama.FParinteOchi && EsteCcvExterioara(*rama.FParinteOchi->RamaInCareEste());
    if (bandouInCcvExterioara || ccvInCcvExterioara) decalaj -= latura.FProfil.C_Latime;
    // Here the loop has not counted the sash of this opening, so its lip is added now, or 0 when
    // the opening has none.
    if (fel == TTipProfilSimplu::Stulp)
        decalaj += (ochi.FRama ? ochi.FRama->PProfilSt()->C_GarnBuza : 0) - latura.FProfil.C_Latime;
    return FAreDeschidereExtInToc ? -decalaj : decalaj;
}

// Moves the drawing along the depth alone; the other axis keeps the coordinates of the window or
// panel. Needs the finished drawing, since the limits depend on all that is in it.
void AliniazaSectiunea(TNVDXF& desen, bool verticala) {
    const TRectDXF limite = desen.GetLimits();
    desen.Translate(verticala ? -limite.Left : 0, verticala ? 0 : -limite.Top);
}

// ---- Panels. "loc" is the cut in the panel's coordinates. ----

void AdaugaMembrii(TPanou& panou, TNVDXF& desen, double loc, bool verticala) {
    for (TFereastraUsa* membru : panou.ListaFerUsi()) {
        const double adaos = verticala ? membru->FPrSup->FC_TotalExtSt : membru->FPrSup->FC_TotalExtSus;
        for (int bucata = 0; bucata < membru->NrBucati(); ++bucata) {
            const double stanga = membru->GetLeft(bucata), sus = membru->GetTop(bucata);
            const double inceput = verticala ? stanga : sus;
            // Both borders belong to the piece, so a cut exactly where two pieces meet shows both.
            if (loc < inceput || loc > (verticala ? membru->GetRight(bucata) : membru->GetBottom(bucata))) continue;
            // The origin carries the position along the section, while the position across it goes
            // into the cut: at loc 1500, a piece that begins at 1000 with an extension of 30 is
            // cut at 470.
            TTaieturaFereastra(*membru, desen, verticala, verticala ? TKSPointD(0, sus) : TKSPointD(stanga, 0))
                .SectiuneFereastra(loc - inceput - adaos);
        }
    }
}

void AdaugaProfileLegatura(TPanou& panou, TElementeSectiune& elemente, TNVDXF& desen, double loc, bool verticala) {
    for (const auto& legatura : panou.FProfileLegatura) {
        // A vertical section meets horizontal connecting profiles and a horizontal section
        // vertical ones; those parallel to the cut are passed over.
        if (verticala && legatura->FPozitie == ppORIZONTAL && legatura->Left() <= loc && loc <= legatura->Right())
            elemente.AdaugaProfilLegatura(*legatura, desen, {Translatie(0, -legatura->Bottom())});
        if (!verticala && legatura->FPozitie == ppVERTICAL && legatura->Top() <= loc && loc <= legatura->Bottom())
            elemente.AdaugaProfilLegatura(*legatura, desen, {Diagonala, OglindaY, Translatie(legatura->Left(), 0)});
    }
}

} // namespace

void TSectiuneFerUsa::CreazaSectiuneFerUsa(TFereastraUsa& AFerUsa, TNVDXF& ADXF, double ACota, bool AVertical) {
    ADXF.Clear();
    TTaieturaFereastra(AFerUsa, ADXF, AVertical, {0, 0}).SectiuneFereastra(ACota);
    AliniazaSectiunea(ADXF, AVertical);
}

void TSectiuneFerUsa::CreazaSectiunePanou(TPanou& APanou, TNVDXF& ADXF, double ACota, bool AVertical) {
    ADXF.Clear();
    const double latime = APanou.Width(), inaltime = APanou.Height(); // first, since they put the members in place
    const double stanga = APanou.FPrSup->FC_TotalExtSt, sus = APanou.FPrSup->FC_TotalExtSus;
    // ACota starts at the contour, the members' positions at the outer edge of the extensions: 800
    // with 40 on the left becomes 840.
    const double loc = ACota + (AVertical ? stanga : sus);
    AdaugaMembrii(APanou, ADXF, loc, AVertical);
    TElementeSectiune elemente(FNVEng, APanou.ParinteComanda(), AVertical);
    AdaugaProfileLegatura(APanou, elemente, ADXF, loc, AVertical);

    // A panel without a contour still shows its members and connecting profiles.
    if (const TFormaNereg* contur = APanou.FFormaNereg.get()) {
        elemente.SeteazaSeria(APanou.FSerieProfile);
        const auto adauga = [&](const TLatura* latura, const QStringList& transformari) {
            elemente.AdaugaProfileSupPanou(*latura, ADXF, transformari);
        };
        if (AVertical) {
            // With 30 above and a height of 1400, the top side lies at -30 and the bottom one at
            // -1430.
            adauga(contur->LaturaSus(), {OglindaY, Translatie(0, -sus)});
            adauga(contur->LaturaJos(), {Translatie(0, -(sus + inaltime))});
        } else {
            adauga(contur->LaturaSt(), {Diagonala, OglindaY, Translatie(stanga, 0)});
            adauga(contur->LaturaDr(), {Diagonala, OglindaY, OglindaX, Translatie(stanga + latime, 0)});
        }
    }
    AliniazaSectiunea(ADXF, AVertical);
}

void TSectiuneFerUsa::CreazaSectiuneProfil(TLatura& ALatura, TNVDXF& ADXF) {
    ADXF.Clear();
    const TFereastraUsa* ferUsa = ALatura.FParinteFereastraUsa;
    NV_CHECK(ferUsa);
    // A horizontal profile is treated as cut by a vertical section, an upright one as cut by a
    // horizontal section.
    TElementeSectiune elemente(FNVEng, ferUsa->ParinteComanda(), ALatura.PozObligatorieProfilOV() == ppORIZONTAL);
    elemente.SeteazaSeria(ferUsa->FSerieProfile);
    elemente.FiltreazaPozitia(ferUsa->Pozitie());
    // Without transforms the profile stays as the catalogue draws it, whichever side it is.
    elemente.AdaugaLatura(ALatura, ALatura.PMijlocPeBolta(), ADXF, {});
    const TRectDXF limite = ADXF.GetLimits();
    ADXF.Translate(-limite.Left, -limite.Top);
}
