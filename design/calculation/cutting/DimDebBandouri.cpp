// Mullions and transoms as cut pieces: their lengths between the profiles that they meet, steels, T joints and drawers.
#include "containers/NVTrsStringsV2.h"
#include "design/bom/CereriLegaturi.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/calculation/cutting/LaturiDeDebitat.h"
#include "design/calculation/cutting/LegaturiT.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/library/ListeBandouri.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/CapeteBandou.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/ColturiBara.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

namespace {

// A false mullion is turned around when the active leaf is the left one.
bool EsteStulpIntors(TOchi& lateral) {
    // Both leaves must exist, else nothing is turned. With the active leaf at Left 0 and the
    // inactive one at Left 800 the answer is true.
    TOchi *activ = lateral.OchiActivOricare(), *inactiv = lateral.OchiInactivOricare();
    return activ && inactiv && activ->Left() < inactiv->Left();
}

// Returns whether end A of the cut bar is end 2 of its axis. Where the two cuts differ, A is the start of the face that
// they are measured on. Else it is the end from which machines measure: the top, the right.
bool CapatulAEsteAl2lea(const TBandouSort& bandou, const TUnghiuriDebBandou& unghiuri, bool stulp) {
    // MasoaraBandou uses the answer to swap the values of the two ends, so a change here moves
    // angles, offsets and fixtures together.
    const TImpartLat& axa = *bandou.PImpLat;
    const TPozitieProfil directie = DirectieBandou(axa, 1);
    // A slanted bar has no plain top or right, and with cuts such as 45 and 90 the measured face
    // decides: measured on the St face, end A is end 1, otherwise end 2.
    if (directie == ppDIAGONAL || std::abs(unghiuri.Unghi1 - unghiuri.Unghi2) > 0.1) return !unghiuri.UnghiuriSt;
    // Y grows downwards, so a vertical bar with Y1 = 900 and Y2 = 100 has end 2 at the top, and A
    // is end 2. Equal coordinates count as end 2 as well.
    const bool al2lea = directie == ppVERTICAL ? axa.Y1 >= axa.Y2 : axa.X2 >= axa.X1;
    // The inequality works as an exclusive or: a turned mullion flips the answer. The leaves are
    // looked up just for a mullion.
    return al2lea != (stulp && EsteStulpIntors(*bandou.Ochi1()));
}

// The four pairs must move together, since each describes one physical end. A second call restores
// the first state. The caller passes DG.Profil, so PiesaDerivata later reads the ends in the
// turned order too.
void InverseazaPrinderile(TProfil& bandou) {
    std::swap(bandou.TipPrindere1, bandou.TipPrindere2);
    bandou.CodPrindere1.swap(bandou.CodPrindere2);
    std::swap(bandou.C_Otel1, bandou.C_Otel2);
    std::swap(bandou.C_Bandou1, bandou.C_Bandou2);
}

// One arched side is enough. A bar end may lack a side on either face, so null is accepted.
bool PeBolta(const TLatura* stanga, const TLatura* dreapta) {
    return (stanga && stanga->AreBolta()) || (dreapta && dreapta->AreBolta());
}

bool AreUnghiuriObisnuite(const TUnghiuriDebBandou& unghiuri) {
    // One unusual angle among the four makes this false, for instance 60 on a single face;
    // MasoaraBandou then adds the extra for angled bars.
    return std::ranges::all_of(std::array{unghiuri.Unghi1St, unghiuri.Unghi1Dr, unghiuri.Unghi2St, unghiuri.Unghi2Dr},
                               [](double unghi) { return Unghi45sau90sau270(unghi, 0.1); });
}

// Returns the side of the opening that the bar makes; null when it has none.
TLatura* LaturaBandoului(const TOchi* lateral, const TBandouSort& bandou) {
    // An opening without an irregular shape has no list of sides to search, so it gives null just
    // as a missing opening does.
    return lateral && lateral->FFormaNereg ? lateral->FFormaNereg->LaturaDupaIDProfil(bandou.IDUnicProfil()) : nullptr;
}

// Start and end are those of the cut bar, on its axis.
TArrayOfLegT LegTPeFata(const TOchi* lateral, const TBandouSort& bandou, TKSPointD start, TKSPointD capat) {
    // The order of the two points is the direction in which the side is walked, so the caller
    // reverses them for the second opening.
    const TLatura* latura = LaturaBandoului(lateral, bandou);
    return latura ? LegTBandouri(*lateral, *latura, start, capat, 0) : TArrayOfLegT();
}

} // namespace

// Pieces are written frame by frame, but the number of a bar is its place in the sorted list of
// the whole window. If bars 1 and 3 lie in the first frame and bar 2 in the second, they are
// written as 1, 3, 2.
void TCalculareDimDebGen::AdaugaBandouri(TFereastraUsa& Fer, TDate_DimDebGen& Rand) {
    const std::vector<TRama*> rame = Fer.RameSort();
    const std::vector<TBandouSort> bandouri = Fer.BandouriSort();
    for (size_t nrRama = 0; nrRama < rame.size(); ++nrRama) {
        DG.NrRama = int(nrRama);
        for (size_t i = 0; i < bandouri.size(); ++i) {
            if (bandouri[i].RamaInCareEste() != rame[nrRama]) continue;
            // A skipped arch still uses up its number, so the other bars keep theirs whether the
            // setting is on or off.
            if (FSetariNV.SetariDiverse_ExcludeBolteleLaDimDebitare && bandouri[i].PImpLat->AreBolta()) continue;
            AdaugaBandou(bandouri[i], int(i) + 1, *rame[nrRama], Rand);
        }
    }
}

// The fields of DG are filled first because the later steps read them: MasoaraBandou and
// SertarBandou both test DG.Ordine for a mullion, and the measuring must be done before the
// drawer, the row and the derived pieces.
void TCalculareDimDebGen::AdaugaBandou(const TBandouSort& Bandou, int NrBandou, TRama& Rama, TDate_DimDebGen& Rand) {
    TProfil& profil = Bandou.PImpLat->Profil;
    const TPozitieProfil directie = Bandou.Ochi->PozitieBandou(Bandou.IndexBnd);
    DG.Ochi = Bandou.Ochi;
    DG.Ordine = FFunctiiNV.RO_ProfilStulp(profil.TipProfilConsDeb) ? odStulp : odBandou;
    // A diagonal bar gets no direction mark, so its position is the bare number, such as "3".
    DG.PozProfilSimplu = directie == ppORIZONTAL  ? FRS.rsPPOrizontal
                         : directie == ppVERTICAL ? FRS.rsPPVertical
                                                  : QString();
    DG.PozProfil = QString::number(NrBandou) + DG.PozProfilSimplu;
    Rand.PozProfilSimpluRO = FFunctiiNV.PozitieProfilOVRO(directie);
    Rand.PozObligProfilOV = FFunctiiNV.PozitieProfilOVRO(Bandou.PImpLat->PozitieProfilOV());
    Rand.NrProfilInCadru = 0;

    TPiesaDebitare piesa = PiesaDinModel(profil, Rama, Rand);
    // The bar as cut is a separate object. MasoaraBandou compares it with the one in the model to
    // find how far each end has moved, so the two must not be merged.
    TImpartLat axa = BandouDeTaiat(*Bandou.Ochi, *Bandou.PImpLat);
    MasoaraBandou(Bandou, axa, piesa, Rand);
    piesa.ListaSertar = SertarBandou(Bandou, Rama);
    piesa.Fero_Marca = FFunctiiNV.MarcaFeronerieFereastra(*DG.FerUsa);
    // Asked for both openings beside the bar, since a handle on either side marks the same piece.
    // An opening in which the bar makes no side answers no.
    const auto areManer = [&](TOchi* lateral) {
        TLatura* latura = LaturaBandoului(lateral, Bandou);
        return latura && FFunctiiNV.LaturaNeregTocAreManer(*lateral, latura);
    };
    if (FSetariNV.SetariDiverse_cbxMarcajManerSiPeToc && (areManer(Bandou.Ochi1()) || areManer(Bandou.Ochi2())))
        MarcheazaManer(piesa);

    // A placeholder is not cut itself: only its steel and what its links derive.
    DG.LungPrOrigBaza = piesa.Dim.LungP;
    const bool fictiv = profil.TipProfilConsDeb == u"TipBandou"_s || profil.TipProfilConsDeb == u"TipStulp"_s;
    // A placeholder without steel codes gets no row, and the flag in the model then keeps its
    // value. The derived pieces are still made.
    if (!fictiv || !piesa.CodO.empty()) {
        AdaugaInDimDebGen(piesa, Rand);
        // "profil" refers to the model, while DG holds the working profile. The flag is copied
        // back before the derived pieces are made, because PiesaDerivata reads it from its base
        // profile.
        profil.ExDebitare = DG.Profil.ExDebitare;
    }
    // The request holds the address of the local "axa", so it must not be kept after this function
    // returns.
    AdaugaDerivateleProfilului(
        profil, piesa, Rand,
        {.Element = {.NrTeu = Bandou.IndexBnd,
                     .Pozitie = FFunctiiNV.PozitieProfilBandouSDSJ(*Bandou.Ochi, Bandou.IndexBnd),
                     .ImpartLat = &axa}});
    // The row data belongs to the caller and is used again for the next bar, so the milled length
    // must not stay in it.
    Rand.LungBandouFrezat = 0;
}

// Gives the piece its dimensions and steels, and makes its T joints the current ones. "axa" is the bar as it is cut.
void TCalculareDimDebGen::MasoaraBandou(const TBandouSort& Bandou, TImpartLat& axa, TPiesaDebitare& APiesa,
                                        TDate_DimDebGen& Rand) {
    const bool stulp = DG.Ordine == odStulp;
    const TImpartLat& dinModel = *Bandou.PImpLat;
    const TUnghiuriDebBandou unghiuri = axa.UnghiuriDebitare();
    TCuttingLengths bara{.Unghi1 = unghiuri.Unghi1, .Unghi2 = unghiuri.Unghi2};

    // The gross length lies between the total lines of the two sides; each end adds to it.
    const double bruta = axa.LungimeBruta(unghiuri.UnghiuriSt, FSetariNV.SetariDiverse_edtAdausLaBolte);
    // Starts from the same gross length as the cut but has its own two differences, so the extras
    // that the settings add below do not reach it.
    Rand.LungBandouFrezat =
        bruta + axa.Dif1_LungimeBruta_LungBagheta(bara.Unghi1) + axa.Dif2_LungimeBruta_LungBagheta(bara.Unghi2);
    double adaus1 = axa.Dif1_LungimeBruta_LungDebitare(bara.Unghi1, stulp, Bandou.Ochi1());
    double adaus2 = axa.Dif2_LungimeBruta_LungDebitare(bara.Unghi2, stulp, Bandou.Ochi1());
    // Fixed before the extras for arches and angles. With a gross length of 1000, 5 at each end
    // and an arch extra of 3 at one end, the reference is 1010 while the bar is cut at 1013. The
    // choice of steels gets the reference.
    const double lungReferinta = bruta + adaus1 + adaus2;

    const int peBolta = FSetariNV.SetariDiverse_edtAdausLaBandouPeBolta;
    if (DirectieBandou(axa, 1) != ppDIAGONAL) {
        const TUnghiuriDebBandou inModel = dinModel.UnghiuriDebitare();
        // Measures how far the middle of a cut lies from its place in the model. It is 0 where the
        // end was not moved, and the model's offset then stands; an offset of -10 with a shift of
        // 15 becomes -25.
        const auto scurtat = [&](TNumarLatInt capat) {
            return DistantaPuncte(MijloculTaieturii(dinModel, capat, inModel), MijloculTaieturii(axa, capat, unghiuri));
        };
        bara.C_DifSt = dinModel.C_DifSt(stulp, Bandou.Ochi1()) - scurtat(nrl1);
        bara.C_DifDr = dinModel.C_DifDr(stulp, Bandou.Ochi1()) - scurtat(nrl2);
    }
    // Added for each end separately, to the length and to the offset alike, so that the longer
    // piece still lies correctly along its axis.
    if (PeBolta(axa.LatInt1St, axa.LatInt1Dr)) adaus1 += peBolta, bara.C_DifSt += peBolta;
    if (PeBolta(axa.LatInt2St, axa.LatInt2Dr)) adaus2 += peBolta, bara.C_DifDr += peBolta;
    // The setting is for the whole bar and is split between the ends: 10 gives 5 and 5.
    if (FSetariNV.SetariDiverse_AdaugaXmmLaBandouriLaUnghi && !AreUnghiuriObisnuite(unghiuri))
        for (double* adaus : {&adaus1, &adaus2}) *adaus += FSetariNV.SetariDiverse_XmmLaBandouriLaUnghi / 2.0;
    bara.Lung = bara.LungInit = bruta + adaus1 + adaus2;
    // Has to run before the dimensions are taken over and before the steel length below, which
    // reads the total length and the corners.
    CompleteazaLungimileCuColturi(bara, 2 * DG.Profil.C_Total, 2 * DG.Profil.C_Total);

    // "dim" refers to the piece's own dimensions, which are replaced whole here; whatever is set
    // on them must come after this line.
    TDimensiuni_DimDebGen& dim = APiesa.Dim = DimensiuniDinBara(bara, DG.Profil.C_Total);
    dim.HBoltaCerc = axa.HBoltaC_Total();
    dim.RazaCerc = axa.RazaCercC_Total();
    dim.CoardaCerc = axa.CoardaCercC_Total();
    // From here on the dimensions speak of ends A and B, no longer of 1 and 2. Angle, corner and
    // offset turn together, or a corner would be paired with the other end's angle.
    const bool inversat = CapatulAEsteAl2lea(Bandou, unghiuri, stulp);
    if (inversat) {
        std::swap(dim.UnghiA, dim.UnghiB);
        std::swap(dim.LungColtA, dim.LungColtB);
        std::swap(dim.C_DifA, dim.C_DifB);
    }
    // Two reversals cancel: if A is end 2 and the bar's ends are already reversed against its
    // axis, the fixtures stay as they are.
    if (inversat != CapeteInversateFataDeAx(axa)) InverseazaPrinderile(DG.Profil);
    APiesa.CodPrindereA = DG.Profil.CodPrindere1;
    APiesa.CodPrindereB = DG.Profil.CodPrindere2;
    // Read after the possible swap, so that A gets the offset of the end that is now A.
    dim.C_OtelA = DG.Profil.C_Otel1Bnd();
    dim.C_OtelB = DG.Profil.C_Otel2Bnd();
    // For a total length of 1100, corners of 50 and 50 and steel offsets of 10 and 10 the steel is
    // 980.
    dim.LungO = bara.LungT - bara.LungColt1 - bara.LungColt2 - dim.C_OtelA - dim.C_OtelB;
    APiesa.CodO =
        CoduriOtelProfil(DG.Profil, {.Ochi = Bandou.Ochi,
                                     .NrTeu = Bandou.IndexBnd,
                                     .Pozitie = FFunctiiNV.PozitieProfilBandouSDSJ(*Bandou.Ochi, Bandou.IndexBnd),
                                     .ImpartLat = &axa,
                                     .Lungime = lungReferinta,
                                     .LungimeO = dim.LungO});

    const TKSPointD brut1 = MijloculTaieturii(axa, nrl1, unghiuri), brut2 = MijloculTaieturii(axa, nrl2, unghiuri);
    // The negative distance goes outwards: with 5 added at end 1 the point lies 5 beyond the gross
    // cut, away from end 2. A negative addition puts it inside.
    const TKSPointD capat1 = PunctLaDistantaDeP1(brut1, brut2, -adaus1);
    const TKSPointD capat2 = PunctLaDistantaDeP1(brut2, brut1, -adaus2);
    // The two openings see the bar from opposite faces, so the second one gets the ends in reverse
    // order.
    DG.LegT1 = LegTPeFata(Bandou.Ochi1(), Bandou, capat1, capat2);
    DG.LegT2 = LegTPeFata(Bandou.Ochi2(), Bandou, capat2, capat1);
}

QString TCalculareDimDebGen::SertarBandou(const TBandouSort& Bandou, const TRama& Rama) const {
    // The settings are tried in this order and the first that applies wins. A mullion without an
    // inactive leaf falls through to the last line, which chooses between the frame's bar drawer
    // and the one of the window.
    if (FVarNV.SertarBandouDeLaRamaInCareEste) return Rama.FSertarCcvToc;
    if (FVarNV.SertarStulpDupaCcvInactiva && DG.Ordine == odStulp)
        if (const TRama* inactiva = Bandou.CcvInactivaOricare()) return inactiva->FSertarCcvToc;
    return FVarNV.SertarBandouPerRama ? Rama.FSertarBndRama : DG.ID_FerUsa;
}
