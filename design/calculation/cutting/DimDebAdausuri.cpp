// The additional profiles on the sides of a window or panel as cut pieces.
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/CereriLegaturi.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/calculation/cutting/LaturiDeDebitat.h"
#include "design/calculation/cutting/Sertare.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/ColturiBara.h"
#include "design/model/shape/Curbura.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Exception.h"

namespace {

// Takes the place of `FID_RamaSudura` as the ring id when `FereastraAdausului` returns null and
// there is no frame to ask.
constexpr int RamaPanouluiGol = 10000; // the welded ring of a panel without windows
constexpr int NrAdausInCadru = 4;

// Returns the window with whose frame an object's additional profiles go; null for a panel without windows.
const TFereastraUsa* FereastraAdausului(const TObjComanda* obiect) {
    // A window answers for itself and a panel answers with its first window. Anything else, a null
    // pointer included, ends in the exception.
    if (const auto* fer = dynamic_cast<const TFereastraUsa*>(obiect)) return fer;
    const auto* panou = dynamic_cast<const TPanou*>(obiect);
    if (!panou) throw Exception(u"TCalculareDimDebGen.AdaugaProfileAdausToc"_s);
    return panou->FFerestreUsi.empty() ? nullptr : panou->FFerestreUsi.front().get();
}

// Returns how far an outer corner of the profile reaches beyond that end of its side; negative when it stops short.
double DincoloDeLatura(const TLatura& latura, TKSPointD capatLatura, TKSPointD colt, TKSPointD celalaltColt) {
    // The perpendicular raised on the outer edge at `colt` is cut with the line of the side, and
    // the result is measured from the end of the side to that foot. When the lines give no
    // intersection the corner counts as level with the end.
    const auto picior = IntersectieDrepte(EcuatiePerpendicularaInP1(colt, celalaltColt), latura.EcuatieDr(cp0));
    if (!picior) return 0;
    const double distanta = DistantaPuncte(capatLatura, *picior);
    // A foot inside the side, within 0.001, means that the profile stops short. On a side from 0
    // to 1000, measured at the end 1000, a foot at 990 gives -10 and one at 1012 gives 12.
    return PunctPeSegment(*picior, latura.P1(), latura.P2(), 0.001) ? -distanta : distanta;
}

} // namespace

bool TCalculareDimDebGen::AdaugaProfileAdausObiect(TObjComanda& Obiect, TDate_DimDebGen& Rand) {
    FSursaLivrarePeFer = TSursaLivrarePeFer::Fara;
    // `AdaugaProfileAdausToc` sets this only when there is a current window, so without the reset
    // a panel would inherit the value of whatever was cut before.
    DG.swInversareProfilIntExt = false;
    bool scris = false;
    // The inner condition passes over a null list, and positions in a list count from 1. The
    // results are joined with `|=`, which does not short-circuit, so the remaining profiles are
    // still processed after one has written rows.
    for (TProfileSupLatura* lista : static_cast<TFormaNereg*>(Obiect.FN())->ListaProfileSupLat())
        for (int index = 1; lista && index <= lista->Count(); ++index)
            scris |= AdaugaProfileAdausToc(*lista->FLatura, index, Rand);
    return scris;
}

// Works from a loose list of profiles: each one is traced back to its panel, its side and its
// position there, because `AdaugaProfileAdausToc` addresses a profile by side and index.
void TCalculareDimDebGen::AdaugaProfileAdausPanou(const std::vector<TProfilSupLatura*>& AProfileSup) {
    for (const TProfilSupLatura* adaus : AProfileSup) {
        auto* panou = dynamic_cast<TPanou*>(adaus->FParinteObj);
        // Profiles whose parent is not a panel, or whose panel belongs to another order than the
        // current one, are passed over silently.
        if (!panou || panou->ParinteComanda() != DG.Comanda) continue;
        TLatura* latura = panou->FFormaNereg ? panou->FFormaNereg->LaturaDupaNr(adaus->FNrLatura) : nullptr;
        const int index = latura && latura->FProfileSupLatura ? latura->FProfileSupLatura->IndexProfil(adaus) : -1;
        if (index < 1) continue;

        // A new row template for each profile, so that no field set for one reaches the next.
        TDate_DimDebGen rand;
        rand.ActualizeazaCuloareProfil = true;
        rand.FerDeCareApartine = latura->FProfileSupLatura->FereastraDeCareAparinte(index);
        SeteazaPanou(*panou, adaus->LivrarePeFer() ? rand.FerDeCareApartine : nullptr);
        DG.PrSup = panou->FPrSup.get();
        // The weld allowance is kept divided by the square root of 2, so a setting of 3 is stored
        // as about 2.12. `DimensiuniAdaus` converts it with the actual cut angle of each end.
        DG.C_Sudura90 = FSetariNV.Read_CotaSudura(panou->FSerieProfile) / std::numbers::sqrt2;
        // The drawer number moves on only when rows were written, and by the number of pieces:
        // with `NrBuc` 3 it goes from 7 to 10. `AdaugaProfileAdausToc` builds its drawer list from
        // the same two values, so the two must stay in step.
        if (PregatesteSerieDimDeb(panou->FSerieProfile) && AdaugaProfileAdausToc(*latura, index, rand))
            DG.ID_SertarPrSup += DG.NrBuc;
    }
}

// Writes the piece of one additional profile and then whatever derives from it. The side must have
// a profile list and `Index` must be valid in it, since neither is checked here. `DG` is left
// describing this profile.
bool TCalculareDimDebGen::AdaugaProfileAdausToc(TLatura& Latura, int Index, TDate_DimDebGen& Rand) {
    TProfilSupLatura& adaus = *Latura.FProfileSupLatura->GetProfile(Index);
    if (!adaus.EsteProfil() || (FSetariNV.SetariDiverse_ExcludeBolteleLaDimDebitare && Latura.AreBolta())) return false;
    if (!CautaInProfile(adaus.FProfil)) return false;
    // The earlier profiles of the list are taken off the radius: with 1000 and 60 already used,
    // 940 is tested. An impossible bend only produces a message, and the piece is still generated.
    if (Latura.AreBolta() && Latura.FDirBolta < 0) { // outside of it the radius shrinks from profile to profile
        const double raza = Latura.RazaCerc() - Latura.FProfileSupLatura->C_TotalPart(Index - 1);
        if (const QString mesaj = MesajCurburaImposibila(raza, adaus.FProfil, FRS); !mesaj.isEmpty())
            AdaugaMesajDebitare(DG.Nod, mesaj, {});
    }
    // Compared again at the end to tell whether any row came out of this call.
    const int primulRand = FOrdineGenerare;

    DG.Ordine = odAdausToc;
    DG.NrRama = 0;
    DG.Profil = adaus.FProfil;
    if (DG.FerUsa) DG.swInversareProfilIntExt = InverseazaCuloareIntExt(DG.Profil, DG.Ochi);
    DG.PozProfil = Rand.PozProfilSimpluRO = FRS.rsPPLatura + QString::number(Latura.NrLatura());
    // The position made of the prefix and the side number is a default, replaced here when the
    // shape has clear sides.
    if (Latura.FParinteFormaN->AreSusJosStDrClare()) {
        Rand.PozProfilSimpluRO = Latura.PozProfilLatura_RO(DG.ObjCom()->DesenVedereExterior());
        DG.PozProfil = FFunctiiNV.PozitieProfilTradus(Rand.PozProfilSimpluRO);
    }
    DG.PozProfilSimplu = DG.PozProfil;
    Rand.TabelOrigine = &FTab.cdsProfile;
    Rand.EsteInCCV = Rand.EsteDreptunghi = Rand.ToateLaturileAuAcelasiPr = false;
    Rand.NrProfilInCadru = NrAdausInCadru;
    Rand.PozObligProfilOV = FFunctiiNV.PozitieProfilOVRO(Latura.PozObligatorieProfilOV());
    Rand.ObsOchiuri = Rand.DimBaghete = Rand.SertarBnd = QString();
    Rand.LivrarePeFer = adaus.LivrarePeFer();
    Rand.IDUnicProfilBaza = adaus.FProfil.IDUnicProfil;

    TOchi* ochi = DG.FerUsa ? DG.FerUsa->OchiRadacina() : nullptr;
    const TFereastraUsa* fer = FereastraAdausului(adaus.FParinteObj);
    TPiesaDebitare piesa = PiesaDinProfil(DG.Profil, CodCuloare(DG.Profil));
    piesa.PrimulCodUnicElement = adaus.FProfil.CodUnicElement;
    piesa.GrupaInSertar = gsStanga;
    piesa.ID_RamaDeLaToc = fer ? fer->Toc()->FID_RamaSudura : RamaPanouluiGol;
    piesa.ListaSertar = fer ? fer->FSertarFerUsa : QString();
    // Must follow the assignment from the window, which it overrides when these profiles have
    // their own drawers.
    if (FVarNV.SertarPrSupSeparatDeToc) piesa.ListaSertar = ListaNumere(DG.ID_SertarPrSup, DG.NrBuc);
    // The dimensions come before the steel codes, which are chosen by `LungPTotal` and `LungO`. An
    // arched side gets no codes, and `DimensiuniAdaus` computes no steel length for it either.
    piesa.Dim = DimensiuniAdaus(Latura, Index);
    if (Latura.NuAreBolta())
        piesa.CodO = CoduriOtelProfil(DG.Profil, {.Ochi = ochi,
                                                  .Panou = DG.Pan,
                                                  .Pozitie = Latura.PozitieInCatalog(),
                                                  .Latura = &Latura,
                                                  .PrSupLat = &adaus,
                                                  .Lungime = piesa.Dim.LungPTotal,
                                                  .LungimeO = piesa.Dim.LungO});

    // A placeholder is not cut itself: only what its links derive.
    if (DG.Profil.TipProfilConsDeb != u"TipAdausToc"_s ||
        (FOptiuni.TipGenerare != tgddDebitare && FTab.cdsProfile.FindField(u"ExOfertare"_s)))
        AdaugaInDimDebGen(piesa, Rand);
    // Runs even if the profile itself was not written, so a placeholder can still make the
    // function return true through its derived pieces.
    AdaugaDerivateleProfilului(
        adaus.FProfil, piesa, Rand,
        {.Element = {.Ochi = ochi, .Pozitie = Latura.PozitieInCatalog(), .Latura = &Latura, .PrSupLat = &adaus}});
    // `Rand` belongs to the caller and may serve the next profile, so the two values specific to
    // this one are cleared.
    Rand.IDUnicProfilBaza = 0;
    Rand.LivrarePeFer = false;
    return FOrdineGenerare > primulRand;
}

TDimensiuni_DimDebGen TCalculareDimDebGen::DimensiuniAdaus(const TLatura& Latura, int Index) const {
    const TProfileSupLatura& lista = *Latura.FProfileSupLatura;
    const TProfilSupLatura& adaus = *lista.GetProfile(Index);
    const TProfil& profil = adaus.FProfil;

    TCuttingLengths bara{.Unghi1 = 90, .Unghi2 = 90, .LungInit = lista.LungPr(Index)};
    double interior = lista.LungInteriorPr(Index);
    // A straight cut leaves both edges equally long, so the longer one decides: 1000 and 940 give
    // 1000 for both. The angles then stay at the 90 set above.
    if (FSetariNV.SetariDiverse_cbxAdausTocSeTaieLa90) {
        interior = bara.LungInit = std::max(bara.LungInit, interior);
    } else {
        bara.Unghi1 = lista.Unghi1Pr(Index, FOptiuni.swUnghiLaBolte);
        bara.Unghi2 = lista.Unghi2Pr(Index, FOptiuni.swUnghiLaBolte);
    }
    // Only a welded end gets an allowance. The absolute value keeps it an addition whatever sign
    // the angle conversion returns.
    if (adaus.FSuduraSt) bara.C_SuduraSt = std::abs(LatimeInUnghi(DG.C_Sudura90, bara.Unghi1));
    if (adaus.FSuduraDr) bara.C_SuduraDr = std::abs(LatimeInUnghi(DG.C_Sudura90, bara.Unghi2));
    // The extra for an arch is given once for each end, hence twice, and only when the arch is not
    // cut at an angle.
    if (Latura.AreBolta() && !FOptiuni.swUnghiLaBolte) bara.LungInit += 2 * FSetariNV.SetariDiverse_edtAdausLaBolte;
    // `LungInit` stays free of the weld: 1000 with 3 at each end gives `Lung` 1006, while the
    // steel is still reckoned from 1000.
    bara.Lung = bara.LungInit + bara.C_SuduraSt + bara.C_SuduraDr;
    CompleteazaLungimileCuColturi(bara, profil.C_Total, profil.C_Total);
    bara.LungInterior = interior;
    // The end `P1` goes with the corner `FP2`, and `P2` with `FP3`. The corner being measured
    // comes first, because the perpendicular is raised there.
    bara.C_DifSt = DincoloDeLatura(Latura, Latura.P1(), adaus.FP2, adaus.FP3);
    bara.C_DifDr = DincoloDeLatura(Latura, Latura.P2(), adaus.FP3, adaus.FP2);

    TDimensiuni_DimDebGen dim = DimensiuniDinBara(bara, profil.C_Total);
    dim.HBoltaCerc = lista.HBolta(Index);
    dim.RazaCerc = lista.RazaCerc(Index);
    dim.CoardaCerc = dim.RazaCerc > 0 ? lista.CoardaCerc(Index) : 0;
    // Everything below concerns the steel, which is measured for straight sides only.
    if (Latura.AreBolta()) return dim;
    dim.C_OtelA = CotaOtelLaUnghi(profil.C_Total, bara.Unghi1, profil.C_Otel);
    dim.C_OtelB = CotaOtelLaUnghi(profil.C_Total, bara.Unghi2, profil.C_Otel);
    // The steel is shorter than the unwelded length by its setback at each end: 1000 with 15 and
    // 15 leaves 970.
    dim.LungO = bara.LungInit - dim.C_OtelA - dim.C_OtelB;
    return dim;
}
