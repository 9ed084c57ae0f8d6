// The decisions of the row writer: what the catalogue changes in a piece, whether it is listed, and how it is split.
#include "design/calculation/cutting/RandDebitare.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/bom/rules/Regula.h"
#include "design/bom/scripts/ScriptDebitare.h"
#include "design/calculation/consumption/TabeleConsum.h"
#include "design/calculation/cutting/AjustareOteluri.h"
#include "design/calculation/cutting/BareDebitare.h"
#include "design/calculation/cutting/ColoaneDebitare.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"

namespace {

constexpr int PrindereInDouaUnghiuri = 10; // the fastening kind whose end is cut from both faces
constexpr int OrdineImagineOtel = INT_MAX; // steels come last in the picture list

// SetLungimi does not replace the two lengths set separately here; they must follow, or the part
// would keep the original and milled lengths of the undivided piece.
void SeteazaLungimeaPartii(TDimProfilLaAdaugare& parte, double lungime) {
    parte.SetLungimi(lungime);
    parte.LungPOrig = parte.LungBandouFrezat = lungime;
}

void ImparteInPartiEgale(TDimProfilLaAdaugare& parte, int nrParti) {
    // A piece of 6000 in 3 parts gets 2000 in each of these lengths. The inner length and the
    // steel length are left out because DimensiuniParte works them out from the new LungP.
    for (double* lungime : {&parte.LungPOrig, &parte.LungP_UnCap, &parte.LungP, &parte.LungPTotal, &parte.LungPInitial,
                            &parte.LungBandouFrezat})
        *lungime /= nrParti;
}

// An end inside the piece is cut square and joins nothing; its offsets tell how much of the piece lies beyond it.
void TaieCapatulA(TDimProfilLaAdaugare& parte, double dincolo) {
    // For the A end, the length beyond is the sum of the parts already cut. The joint code and
    // name are cleared along with the angles, so that the row does not announce a joint at a plain
    // saw cut.
    parte.C_OtelA += dincolo;
    parte.C_DifA -= dincolo;
    parte.C_SuduraA = 0;
    parte.CodPrindereA = parte.DenImbinareA = QString();
    parte.UnghiA = parte.Unghi1 = parte.UBeta1 = 90;
}

// The mirror of TaieCapatulA; the length beyond is what remains of the piece after this part.
void TaieCapatulB(TDimProfilLaAdaugare& parte, double dincolo) {
    parte.C_OtelB += dincolo;
    parte.C_DifB -= dincolo;
    parte.C_SuduraB = 0;
    parte.CodPrindereB = parte.DenImbinareB = QString();
    parte.UnghiB = parte.Unghi2 = parte.UBeta2 = 90;
}

} // namespace

// Gives what pieces of the current object have in common. The article, its dimensions and its
// steels are left for the caller to fill.
TPiesaDebitare TCalculareDimDebGen::Piesa() const {
    TPiesaDebitare piesa;
    piesa.Ordine = DG.Ordine;
    piesa.NrBuc = DG.NrBuc;
    piesa.TipObj = DG.TipObj;
    piesa.CodObj = DG.CodObj;
    piesa.Amplasare = DG.Amplasare;
    piesa.Produs = DG.Produs;
    piesa.ProdusFisaMontaj = DG.ProdusFisaMontaj;
    piesa.Sup = DG.Sup;
    piesa.SupB = DG.SupB;
    piesa.PozFerUsa = DG.PozFerUsa;
    piesa.PozObiect = DG.PozObiect;
    piesa.NrRama = DG.NrRama;
    piesa.ListaSertar = piesa.ListaID_FerUsa = DG.ID_FerUsa;
    return piesa;
}

// The piece keeps a pointer to the profile, which must therefore live until the row is written.
TPiesaDebitare TCalculareDimDebGen::PiesaDinProfil(TProfil& Profil, const QString& ACodCuloare) const {
    TPiesaDebitare piesa = Piesa();
    piesa.swEsteProfil = true;
    piesa.Profil = &Profil;
    piesa.TipProfilConsDeb = Profil.TipProfilConsDeb;
    piesa.Serie = Profil.Serie;
    piesa.Cod = Profil.Cod;
    piesa.Varianta = Profil.Varianta;
    piesa.Denumire = Profil.Denumire;
    piesa.CategorieCuloare = Profil.CulBaza.CategorieCuloare;
    piesa.CodCuloare = ACodCuloare;
    piesa.Culoare = Profil.CuloareCompleta();
    piesa.Armatura45gr = Profil.Armatura45gr;
    piesa.IDUnicProfil = piesa.IDUnicProfilConsum = Profil.IDUnicProfil;
    // A piece outside a window has no element to take the code from, so the profile's own is used.
    piesa.PrimulCodUnicElement = DG.FerUsa ? DG.FerUsa->CodUnicElement() : Profil.CodUnicElement;
    piesa.PozProfil = DG.PozProfil;
    piesa.PozProfilSimplu = DG.PozProfilSimplu;
    return piesa;
}

// A writer serves a single piece, since it gathers state while it works. False means that no row
// was written.
bool TCalculareDimDebGen::AdaugaInDimDebGen(const TPiesaDebitare& APiesa, TDate_DimDebGen& Rand) {
    return TRandDebitare(*this, APiesa, Rand).Scrie();
}

// The original length is saved here, before deviations and rounding change FDim. The second steel
// length starts equal to LungO but is not shortened to the steel's step. A piece without a profile
// works on an empty one, and FEsteProfil tells the two apart.
TRandDebitare::TRandDebitare(TCalculareDimDebGen& Calcul, const TPiesaDebitare& Piesa, TDate_DimDebGen& Rand)
    : FCalcul(Calcul), DG(Calcul.DG), FTab(Calcul.FTab), FFunctiiNV(Calcul.FFunctiiNV), FCol(Calcul.FColoane->Rand),
      FPiesa(Piesa), FRand(Rand), FProfil(Piesa.Profil ? *Piesa.Profil : FProfilVid), FEsteProfil(!FProfil.IsEmpty()),
      FLungPOrig(Piesa.Dim.LungP), FLungO_Nerotunjit(Piesa.Dim.LungO) {}

bool TRandDebitare::Scrie() {
    // Cleared first because only CitesteProfilul sets it; a value from an earlier use of the
    // profile would otherwise remain for a piece not found in the catalogue.
    FProfil.ExDebitare = false;
    // Decided before steels are erased below, so it also counts an adjustment on a steel that is
    // then taken out.
    FAreAjustari = std::ranges::any_of(FPiesa.CodO, [](const TCodOtelDXF& otel) { return otel.AjustareLungime != 0; });
    const auto esteScos = [this](const auto& articol) {
        return EsteScosDinConsum(DG, FPiesa, articol.Cod, articol.Denumire);
    };
    // When the article itself is taken out, no row is written even if some of its steels remain.
    if (esteScos(FPiesa)) return false;
    std::erase_if(FPiesa.CodO, esteScos);
    // Translated only after the check above, which compares names with those of the consumption.
    FPiesa.Denumire = FCalcul.TraduceTextDebitare(FPiesa.Denumire);
    for (TCodOtelDXF& otel : FPiesa.CodO) otel.Denumire = FCalcul.TraduceTextDebitare(otel.Denumire);
    // The article comes first: its record decides whether the profile is excluded, and the steels
    // are judged with that in mind.
    if (!CitesteArticolul() || !PregatesteOtelurile()) return false;
    OrdoneazaCapetele();
    RezolvaCulorile();

    // Pieces cut from whole bars need a row each, because each one changes the remnant from which
    // the next is cut, so equal pieces may be split differently.
    FUnRandPeBucata = FCalcul.FOptiuni.swCuID || FArticol.Impartire == tipBara || ExistaOtelImpartitLaBara();
    const int nrRanduri = FUnRandPeBucata ? FPiesa.NrBuc : 1;
    for (int bucata = 0; bucata < nrRanduri; ++bucata) ScrieBucata(bucata);
    if (nrRanduri > 0) AdaugaImaginile();
    // A quantity of 0 in the mode with a row for each piece writes nothing, and the caller is told
    // so.
    return nrRanduri > 0;
}

// ---- The catalogue ----

bool EsteScosDinConsum(const TDateGenerale_DimDebGen& DG, const TPiesaDebitare& Piesa, const QString& Cod,
                       const QString& Denumire) {
    // Only an order whose consumption was edited can have articles taken out, so the others skip
    // the search.
    if (!DG.Comanda->ConsumulAFostModificat()) return false;
    // What a member carries for its panel is charged to the panel.
    const int pozitie = DG.Pan ? DG.Pan->Pozitie() * FactorMembruPanou : Piesa.PozFerUsa;
    return PiesaEsteScoasa(*DG.Comanda->FConsumElement, pozitie, Piesa.IDUnicProfilConsum, Cod, Denumire);
}

// Fills FArticol from the table that suits the kind of piece. An article that is not found leaves
// the defaults and is still listed; false comes only from a catalogue profile that must not be
// listed.
bool TRandDebitare::CitesteArticolul() {
    const auto dupaCodSiCuloare = [&](TDataSet* tabel) {
        if (Cauta(tabel, u"Cod_Mag;CategorieCuloare"_s, {FPiesa.Cod, FPiesa.CategorieCuloare})) CitesteBarele(*tabel);
    };
    switch (FPiesa.Ordine) {
    case odAccesoriu: dupaCodSiCuloare(FCalcul.FAccCurent_Param.TableOrig); return true;
    case odSprosInt: dupaCodSiCuloare(&FTab.cdsSprIntPr); return true;
    case odSprosExt: dupaCodSiCuloare(&FTab.cdsSprAplPr); return true;
    case odUmplutura:
        if (Cauta(&FTab.cdsUmpluturi, u"Cod_Mag"_s, {FPiesa.Cod})) CitesteBarele(FTab.cdsUmpluturi);
        return true;
    default: break;
    }
    // Without an open profile table there is nothing to exclude or correct by, so the piece is
    // listed as it is.
    if (!FTab.cdsProfile.Active()) return true;
    // Has to run before the search below: it moves the profile table to the threshold, while the
    // steps after the search read the piece's own record.
    CitestePragul();
    FArticol.InProfile = FTab.cdsProfile.FindKey({FPiesa.Cod, FPiesa.Varianta});
    if (FArticol.InProfile && !CitesteProfilul()) return false;
    // A rod is read after the profile because its bar lengths replace those of the profile table.
    if (FPiesa.Ordine == odTija) CitesteTija();
    if (FRand.ActualizeazaCuloareProfil && FEsteProfil) ActualizeazaCulorile();
    return true;
}

// The table must already be on the article's record. The bar lengths are in metres. All these
// fields are overwritten, so a caller that wants to keep one has to save it first.
void TRandDebitare::CitesteBarele(TDataSet& tabel) {
    const auto articol = FCalcul.FColoane->Articol(&tabel);
    FArticol.LungBara = {articol->LungBara.Real(), articol->LungBara2.Real(), articol->LungBara3.Real(),
                         articol->LungBara4.Real(), articol->LungBara5.Real()};
    FArticol.IgnoraLungMaxBara = articol->IgnoraLungMaxBara.Bifat();
    FArticol.OptiPtConsum = TipAjustareConsumDinText(articol->OptiPtConsum.Text());
    FArticol.Impartire = TipImpartPrInDebLaBaraDinText(articol->ImpartPrInDebLaBara.Text());
    FArticol.LungMinParte = articol->ImpartPrInDebLaBara_LungMin.Intreg();
}

void TRandDebitare::CitestePragul() {
    // A short name already present is kept and saves the search.
    if (FRand.CodPrag.isEmpty() || !FRand.DenPragScurta.isEmpty()) return;
    if (!FTab.cdsProfile.FindKey({FRand.CodPrag, FRand.VariantaPrag})) return;
    FRand.DenPragScurta = CitesteCampText(FTab.cdsProfile, u"DenumireScurta"_s);
    // The dash marks a threshold that is in the catalogue but has no short name; one that is not
    // found leaves the name empty.
    if (FRand.DenPragScurta.isEmpty()) FRand.DenPragScurta = u"-"_s;
}

bool TRandDebitare::CitesteProfilul() {
    const auto profil = FCalcul.FColoane->Articol(&FTab.cdsProfile);
    AplicaDeviatiile(*profil);
    AplicaPasulArmaturii();

    // A catalogue without the column for offers excludes from them what it excludes from cutting.
    const TTipGenerareDimDeb tip = FCalcul.FOptiuni.TipGenerare;
    FProfil.ExDebitare = profil->ExDebitare.Bifat();
    // Only a piece entered as a profile can be excluded by this field. For cutting it is enough
    // alone; for the other kinds of list it counts only when the offer column does not exist.
    FArticol.Exclus =
        FProfil.ExDebitare && FPiesa.swEsteProfil && (tip == tgddDebitare || !profil->ExOfertare.Exista());
    // An excluded profile that carries steels goes on, because its row is still needed for them.
    if (FArticol.Exclus && FPiesa.CodO.empty()) return false;
    if (tip == tgddOfertare && profil->ExOfertare.Bifat()) return false;
    if (tip == tgddFisaMontaj && profil->ExFisaMontaj.Bifat()) return false;

    // Read after the refusals above, while the table is still on the piece's record.
    CitesteBarele(FTab.cdsProfile);
    FArticol.CodMasina = profil->CodMasina.Text();
    FArticol.SufixCod = profil->SufixCod.Text();
    FArticol.DbImage = profil->DbImage.Text();
    if (FCalcul.FSursaLivrarePeFer == TSursaLivrarePeFer::TabelArticol)
        FArticol.LivrarePeFer = profil->LivrarePeFer.Bifat();

    TDataSet& preturi = FTab.cdsProfilePreturi;
    // The price record is consulted only if the profile does not set the mode itself. The price
    // search also places the table on the record read next; a result with the currency "!!!" is
    // taken as no price found.
    if (FArticol.OptiPtConsum == tacNu && preturi.Active() &&
        FFunctiiNV.PretCuTaxeProfileCuPr(&preturi, {}, {}, nullptr, FProfil).Valuta != u"!!!"_s)
        FArticol.OptiPtConsum = TipAjustareConsumDinText(FCalcul.FColoane->Articol(&preturi)->OptiPtConsum.Text());
    return true;
}

// Corrects the profile lengths only. The steels take the deviations of their own article in
// AlegeConducatorul.
void TRandDebitare::AplicaDeviatiile(const TColoaneArticolDebitat& profil) {
    const double peMetru = profil.DeviatieDebitareMMperM.Real(), fixa = profil.DeviatieDebitare.Real();
    const auto abate = [&](double& lungime, bool peJumatate) {
        FFunctiiNV.AdaugaDeviatiiDebitare(lungime, peMetru, fixa, peJumatate);
    };
    for (double* lungime : {&FDim.LungP, &FDim.LungPInterior, &FDim.LungP_UnCap}) abate(*lungime, false);
    // 0 means no milled length, and a fixed deviation would turn it into a small false one.
    if (FRand.LungBandouFrezat != 0) abate(FRand.LungBandouFrezat, false);
    if (!profil.DeviatieDebitareSiLaSudura.Bifat()) return;
    // The full length and the end offsets follow only if the deviation also holds at welding. The
    // length takes all of it and each end is asked for a half share, so that the two ends together
    // match the length.
    abate(FDim.LungPTotal, false);
    abate(FDim.C_DifA, true);
    abate(FDim.C_DifB, true);
}

// A steel that comes in steps is shortened to the next one and stays centred.
void TRandDebitare::AplicaPasulArmaturii() {
    const double lungime = LungOtelCuPasArmatura(FTab.cdsProfile, FDim.LungO);
    // No step fits into this length, so the piece is left without steels.
    if (lungime == 0) return FPiesa.CodO.clear();
    const double scurtare = FDim.LungO - lungime;
    if (std::abs(scurtare) <= 0.01) return;
    FDim.LungO = lungime;
    // A steel of 1003 shortened to 1000 loses 3, so 1.5 is added to the gap at each end.
    FDim.C_OtelA += scurtare / 2;
    FDim.C_OtelB += scurtare / 2;
}

void TRandDebitare::CitesteTija() {
    TDataSet& articole = FTab.cdsArticoleFeronerie;
    if (!articole.Active() || !articole.FindKey({FPiesa.Cod})) return;
    // CitesteBarele overwrites the mode read from the profile table, so it is put back afterwards.
    const TTipAjustareConsum dinProfile = FArticol.OptiPtConsum;
    CitesteBarele(articole);
    FArticol.OptiPtConsum = dinProfile;
    // An article without a bar length uses its own length, turned from millimetres into metres:
    // 2000 becomes 2.
    if (FArticol.LungBara[0] == 0) FArticol.LungBara[0] = FCalcul.FColoane->Articol(&articole)->Lungime.Real() / 1000;
}

// A colour that the catalogue has renamed since the order was made is found by its code.
void TRandDebitare::ActualizeazaCulorile() {
    const auto redenumeste = [](TDataSet& culori, QString& nume, const QString& cod) {
        // A name that is still in the table is left alone. False also covers an empty name and a
        // closed table, so true means that the name really changed.
        if (nume.isEmpty() || !culori.Active() || culori.Locate(u"Culoare"_s, nume)) return false;
        if (!culori.Locate(u"CodCuloare"_s, cod)) return false;
        nume = ValoareCampText(culori, u"Culoare"_s);
        return true;
    };
    // The base colour is searched by the code of the piece; its full text is rebuilt from the new
    // name. The applied colours below each use their own code.
    if (redenumeste(FTab.cdsCulori, FProfil.CulBaza.Culoare, FPiesa.CodCuloare))
        FPiesa.Culoare = FProfil.CuloareCompleta();
    for (TCuloare* aplicata : {&FProfil.CulAplInt, &FProfil.CulAplExt, &FProfil.CulAplFlt})
        redenumeste(FTab.cdsCuloriApl, aplicata->Culoare, aplicata->CodCuloare);
}

// ---- Steels, rounding and ends ----

bool TRandDebitare::PregatesteOtelurile() {
    const bool pastreazaExcluse = FAreAjustari && FPiesa.swEsteProfil; // others may depend on them
    // Kept from before the leading steel's deviations are added, because the adjustments need both
    // the raw and the corrected lengths.
    const double lungOBruta = FDim.LungO, nerotunjitBruta = FLungO_Nerotunjit;
    // An accessory has no leading steel: its steels are neither filtered nor given deviations
    // here.
    const int conducator = FPiesa.Ordine == odAccesoriu ? -1 : AlegeConducatorul(pastreazaExcluse);
    // Tested again because the choice above may have emptied the list of an excluded profile.
    if (FArticol.Exclus && FPiesa.CodO.empty()) return false;

    Rotunjeste();
    // After rounding, a length of 0 or less leaves nothing to cut.
    if (FDim.LungO <= 0) FPiesa.CodO.clear();
    if (!FAreAjustari || FPiesa.CodO.empty()) return true;

    const auto ajustari = AjusteazaLungimiOtel({.CodO = FPiesa.CodO,
                                                .Dim = FDim,
                                                .LungO_Nerotunjit = FLungO_Nerotunjit,
                                                .CotaManerO = FPiesa.CotaManerO,
                                                .CotaManerODinCapatB = FRand.CotaManerODinCapatB,
                                                .LungOBruta = lungOBruta,
                                                .LungO_NerotunjitBruta = nerotunjitBruta,
                                                .Conducator = conducator,
                                                .FaraCeleExcluse = pastreazaExcluse,
                                                .LaIntreg = FCalcul.FSetariNV.SetariDiverse_RotunjireDimDebitare,
                                                .Apelant = FPiesa.Cod + u", "_s + FPiesa.Denumire,
                                                .Nod = DG.NodWarn ? DG.NodWarn : DG.Nod},
                                               FFunctiiNV, FCalcul.FRS);
    // When the adjustments cannot be worked out, the steel lengths become 0 but the row stays for
    // the sake of its profile. An excluded profile was listed only for its steels, so its row is
    // dropped.
    if (ajustari)
        FAjustari = *ajustari;
    else
        FDim.LungO = FLungO_Nerotunjit = 0;
    return ajustari || !FArticol.Exclus;
}

// The first steel that is cut leads: the row's steel lengths take its deviations. Returns its index, or -1.
int TRandDebitare::AlegeConducatorul(bool pastreazaExcluse) {
    TArrayOfTCodOtelDXF& oteluri = FPiesa.CodO;
    const auto exclus = [&](const TCodOtelDXF& otel) { return FPiesa.swEsteProfil && otel.ExDebitare; };
    // Without adjustments the excluded steels go at once. With them they stay in the list, but
    // cannot lead.
    if (!pastreazaExcluse) std::erase_if(oteluri, exclus);
    const auto conducator = std::ranges::find_if_not(oteluri, exclus);
    // Only excluded steels are left, and nothing that is cut depends on them, so they go too.
    if (conducator == oteluri.end()) {
        oteluri.clear();
        return -1;
    }
    for (double* lungime : {&FDim.LungO, &FLungO_Nerotunjit})
        FFunctiiNV.AdaugaDeviatiiDebitare(*lungime, conducator->DeviatieDebitareMMperM, conducator->DeviatieDebitare,
                                          false);
    // The index counts in the list as it now stands, so no steel may be removed before the
    // adjustments have used it.
    return int(conducator - oteluri.begin());
}

void TRandDebitare::Rotunjeste() {
    // Runs after the deviations, so that they are part of the rounded lengths.
    for (double* lungime : {&FDim.LungP, &FDim.LungPTotal, &FDim.LungO, &FLungO_Nerotunjit, &FRand.LungBandouFrezat,
                            &FPiesa.CotaManerP, &FPiesa.CotaManerO})
        *lungime = FCalcul.Rotunjeste(*lungime);
    for (double* unghi : {&FDim.UnghiA, &FDim.UnghiB, &FRand.UBeta1, &FRand.UBeta2}) *unghi = RotunjesteLa(-1, *unghi);
    // An angle of about 0 is taken as not given and becomes a square cut.
    for (double* unghi : {&FDim.UnghiA, &FDim.UnghiB})
        if (std::abs(*unghi) <= 0.01) *unghi = 90;
}

void TRandDebitare::OrdoneazaCapetele() {
    // Set after the rounding of the angles, which must not touch this special value.
    if (FEsteProfil && FProfil.TipPrindere1 == PrindereInDouaUnghiuri) FDim.UnghiA = UnghiDublu45;
    if (FEsteProfil && FProfil.TipPrindere2 == PrindereInDouaUnghiuri) FDim.UnghiB = UnghiDublu45;
    FUnghi1 = FDim.UnghiA;
    FUnghi2 = FDim.UnghiB;
    // Only the angles 1 and 2 and their UBeta values change places; UnghiA and UnghiB keep the
    // order of the ends in the model.
    if (!DG.swInversareProfilIntExt) return;
    std::swap(FUnghi1, FUnghi2);
    std::swap(FRand.UBeta1, FRand.UBeta2);
}

// ---- Colours ----

void TRandDebitare::RezolvaCulorile() {
    // The colour shown is recorded before the steps below may replace the profile's colour by the
    // one whose bars are used.
    FCulori.CodAfisat = FPiesa.CodCuloare;
    FCulori.Afisata = FEsteProfil ? FProfil.CuloareCompleta() : FPiesa.Culoare;
    const TOrdineDebitare ordine = FPiesa.Ordine;
    if (!FPiesa.swCuloareRezolvata && ordine != odTija && ordine != odSprosInt && ordine != odSprosExt)
        ordine == odAccesoriu ? RezolvaCuloareaAccesoriului() : RezolvaCuloareaProfilului();
    // The article's own mode goes before the one that came from its colour.
    if (FArticol.OptiPtConsum != tacNu) FRand.OptiPtConsum = FArticol.OptiPtConsum;

    const TDataSet* origine = FRand.TabelOrigine;
    // Without the article's table there is no record to ask, and the mode found so far stands.
    if (!origine || !origine->Active()) return;
    if (origine == &FTab.cdsProfile && !FArticol.InProfile && ordine != odAccesoriu) return; // on another's row
    FRand.OptiPtConsum =
        FCalcul.FLegaturi
            .FunctieTermenAprovizionareProfil(FEsteProfil ? &FProfil : nullptr, {.OptiPtConsum = FRand.OptiPtConsum},
                                              origine, DG.Nod, DG.NodWarn)
            .OptiPtConsum;
}

void TRandDebitare::RezolvaCuloareaProfilului() {
    // Starts from no optimisation, so an unknown colour ends with that mode.
    FRand.OptiPtConsum = tacNu;
    if (!FCalcul.ExistaCuloarea(FProfil.CulBaza.Culoare)) return;
    const auto culoare = FCalcul.FColoane->Culoare(&FTab.cdsCulori);
    // Read before the base colour is looked up, since that search moves the table and these texts
    // belong to the colour ordered.
    FCulori.Interior = culoare->CuloareInt.Text();
    FCulori.Exterior = culoare->CuloareExt.Text();
    FCulori.Denumire = culoare->Denumire.Text();
    if (!FRand.EsteArticolLaBucata) FRand.OptiPtConsum = TipAjustareConsumDinText(culoare->OptiPtConsum.Text());

    // The bar is taken from the stock of another colour.
    if (FCalcul.ExistaCuloarea(culoare->CuloareBaza.Text())) {
        // The table is now on the base colour, so its name and code go into the profile. The
        // piece's own colour text is not changed.
        FProfil.CulBaza.Culoare = culoare->Culoare.Text();
        FProfil.CulBaza.CodCuloare = FPiesa.CodCuloare =
            FFunctiiNV.VariantaCodCuloare(FProfil.VariantaCodCuloare, FTab.cdsCulori, DG.Nod, FPiesa.Cod);
    }
    // Comes after the change to the base colour, which is the one the list of exceptions is
    // searched by.
    if (FRand.OptiPtConsum == tacNu && CuloareAplicataSeOptimizeaza()) FRand.OptiPtConsum = tacOptiPtConsum;
}

bool TRandDebitare::CuloareAplicataSeOptimizeaza() const {
    // Needs at least one applied colour and an article that is not counted by the piece.
    if (!FProfil.AreCuloriAplicate() || FRand.EsteArticolLaBucata) return false;
    if (FCalcul.FSetariNV.Read_ExToateCulAplDinOptiPtConsum(FPiesa.Serie)) return false;
    const auto exclusa = [&](const QString& codProfil) {
        // An exception must match the base colour and all three applied colours, not just one of
        // them.
        return Cauta(&FTab.cdsCuloriAplExOptiPtConsum, u"CodProfil;CulBaza;CulAplInt;CulAplExt;CulAplFlt"_s,
                     {codProfil, FProfil.CulBaza.Culoare, FProfil.CulAplInt.Culoare, FProfil.CulAplExt.Culoare,
                      FProfil.CulAplFlt.Culoare});
    };
    return !exclusa(u""_s) && !exclusa(FProfil.Cod);
}

void TRandDebitare::RezolvaCuloareaAccesoriului() {
    TDataSet* culori = FCalcul.FAccCurent_Param.TableCulori;
    // A colour missing from the accessory's table leaves the code and the shown colours as they
    // were.
    if (!Cauta(culori, u"Culoare"_s, {FPiesa.Culoare})) return;
    const auto culoare = FCalcul.FColoane->Culoare(culori);
    FCulori.Interior = culoare->CuloareInt.Text();
    FCulori.Exterior = culoare->CuloareExt.Text();
    const TDataSet* articol = FCalcul.FAccCurent_Param.TableOrig;
    // The code goes into both the profile and the piece, so that they agree. The variant comes
    // from the article's record, or is 0 when its table is not open.
    FProfil.CulBaza.CodCuloare = FPiesa.CodCuloare =
        articol && articol->Active() ? FFunctiiNV.VariantaCodCuloare(*articol, *culori, DG.Nod, FPiesa.Cod)
                                     : FFunctiiNV.VariantaCodCuloare(0, *culori, DG.Nod, FPiesa.Cod);
}

// ---- Pieces and their parts ----

bool TRandDebitare::ExistaOtelImpartitLaBara() const {
    // One such steel is enough to give each piece its own row, because the steels too are then cut
    // from bars one piece at a time.
    return FCalcul.FImparteOteluriLaBara && std::ranges::any_of(FPiesa.CodO, [](const TCodOtelDXF& otel) {
               return !otel.Cod.isEmpty() && otel.ImpartPrInDebLaBara == tipBara;
           });
}

// The longest of the five lengths counts: with 6 and 6.5 metres and the others 0, the result is
// 6500.
int TRandDebitare::LungBaraMM() const { return RotunjesteLaIntreg(std::ranges::max(FArticol.LungBara) * 1000); }

int TRandDebitare::NumarParti() const {
    // A piece is split only if its cut length and total length agree within 0.1; otherwise it
    // stays whole.
    if (FArticol.Impartire == tipNu || std::abs(FDim.LungP - FDim.LungPTotal) > 0.1) return 1;
    const bool laBara = FArticol.Impartire == tipBara;
    int nrParti = FCalcul.FBare->NrBucatiDinBare(LungBaraMM(), FDim, laBara, FPiesa.Culoare, FPiesa.Cod);
    // The count allows for the saw's losses while the parts are whole bars, so nothing may be left for the last one.
    while (laBara && nrParti > 1 && CapeteLaBara(nrParti).Ultima <= 0.005) --nrParti;
    return nrParti;
}

// The first part is the remnant or a whole bar, less what the last one lacks to be long enough.
TRandDebitare::TCapeteLaBara TRandDebitare::CapeteLaBara(int nrParti) const {
    TBareDebitare& bare = *FCalcul.FBare;
    // Reads the remnant as the previous piece left it. If there is none, the first part is a whole
    // bar.
    const int bara = LungBaraMM(), rest = bare.RestDinStoc(FPiesa.Cod, FPiesa.Culoare, bara);
    const double prima = rest > 0 ? rest : bara;
    // For 14000 in 3 parts from bars of 6000 without a remnant, the first is 6000, one whole bar
    // lies between, and 2000 is left for the last.
    const double ultima = FDim.LungP - prima - (nrParti - 2) * double(bara);
    const int minimCerut =
        FArticol.LungMinParte > 0 ? FArticol.LungMinParte : bare.LungMinCapeti(FPiesa.Cod, FPiesa.Culoare);
    // The minimum is capped at half of both end parts together, so that lengthening the last
    // cannot make the first the shorter one.
    const double minim = std::min<double>(minimCerut, ParteIntreaga((ultima + prima) / 2));
    if (ultima >= minim) return {prima, ultima, false};
    // What the last part gains the first loses, so the sum stays the same. For 6200 from a bar of
    // 6000 with a minimum of 500, the parts 6000 and 200 become 5700 and 500.
    return {prima - (minim - ultima), minim, true};
}

void TRandDebitare::ScrieBucata(int bucata) {
    const bool laBara = FArticol.Impartire == tipBara;
    // The parts are counted again for each piece, since the piece before it may have changed the
    // remnant.
    TLocRand loc{.Bucata = bucata, .NrParti = NumarParti()};
    double taiat = 0;
    for (; loc.Parte <= loc.NrParti; ++loc.Parte) {
        const TDimProfilLaAdaugare dim = loc.NrParti == 1 ? DimensiuniIntregi() : DimensiuniParte(loc, taiat);
        taiat += dim.LungP;
        // The remnant changes only after the last part has been measured, because the first part's
        // length depends on its old value.
        if (laBara && loc.Parte == loc.NrParti) ActualizeazaRestul(loc.NrParti, dim.LungP);
        ScrieRandul(loc, dim);
    }
}

TDimProfilLaAdaugare TRandDebitare::DimensiuniIntregi() const {
    TDimProfilLaAdaugare dim;
    // Copies the dimensions common to both types; the fields set below exist only in the row's
    // type or come from elsewhere.
    static_cast<TDimensiuni_DimDebGen&>(dim) = FDim;
    dim.LungPOrig = FLungPOrig;
    dim.LungProfilBaza = FRand.LungProfilBaza;
    dim.LungBandouFrezat = FRand.LungBandouFrezat;
    dim.LungO_Nerotunjit = FLungO_Nerotunjit;
    dim.CodPrindereA = FPiesa.CodPrindereA;
    dim.CodPrindereB = FPiesa.CodPrindereB;
    dim.DenImbinareA = FPiesa.DenImbinareA;
    dim.DenImbinareB = FPiesa.DenImbinareB;
    dim.Unghi1 = FUnghi1;
    dim.Unghi2 = FUnghi2;
    dim.UBeta1 = FRand.UBeta1;
    dim.UBeta2 = FRand.UBeta2;
    return dim;
}

// "taiat": the length of the parts before this one.
TDimProfilLaAdaugare TRandDebitare::DimensiuniParte(const TLocRand& loc, double taiat) const {
    // Starts from the undivided piece, so a part keeps what is not changed below, such as the
    // joint at a real end.
    TDimProfilLaAdaugare parte = DimensiuniIntregi();
    const bool laBara = FArticol.Impartire == tipBara, prima = loc.Parte == 1, ultima = loc.Parte == loc.NrParti;
    if (laBara)
        MasoaraParteaLaBara(parte, loc, taiat);
    else
        ImparteInPartiEgale(parte, loc.NrParti);

    if (!prima) TaieCapatulA(parte, taiat);
    // With 14000 in parts of 6000, 6000 and 2000, the middle part has 6000 before its A end and
    // 2000 beyond its B end.
    if (!ultima) TaieCapatulB(parte, FDim.LungP - taiat - parte.LungP);
    // Only the first and last parts contain a corner, so a middle part has the same inner length
    // and cut length.
    parte.LungPInterior = parte.LungP - (prima ? FDim.LungColtA : ultima ? FDim.LungColtB : 0);
    // Uses the offsets of the undivided piece, since those of the part now include the length
    // beyond the cut. With an offset of 5 at the A end, a first part of 6000 has a steel of 5995,
    // and a middle part has one of 6000.
    parte.LungO = parte.LungP - (prima ? FDim.C_OtelA : ultima ? FDim.C_OtelB : 0);
    if (!ultima) parte.LungO_Nerotunjit = parte.LungO;
    return parte;
}

void TRandDebitare::MasoaraParteaLaBara(TDimProfilLaAdaugare& parte, const TLocRand& loc, double taiat) const {
    // Parts after the first are whole bars, and the last takes what is left, so the parts add up
    // to the length of the piece.
    if (loc.Parte > 1)
        return SeteazaLungimeaPartii(parte, loc.Parte == loc.NrParti ? FDim.LungP - taiat : LungBaraMM());
    const TCapeteLaBara capete = CapeteLaBara(loc.NrParti);
    // Tells the row that the first part was made shorter than the remnant or bar it comes from.
    parte.ScurtareStart = capete.PrimaScurtata;
    SeteazaLungimeaPartii(parte, capete.Prima);
}

void TRandDebitare::ActualizeazaRestul(int nrParti, double ultimaParte) const {
    TBareDebitare& bare = *FCalcul.FBare;
    const QString &cod = FPiesa.Cod, &culoare = FPiesa.Culoare;
    const int bara = LungBaraMM();
    // The last part of a split piece comes from a new bar, so the old remnant is replaced: 6000
    // less 2000 and a saw cut of 4 leaves 3996.
    if (nrParti > 1)
        return bare.SeteazaRestDinStoc(cod, culoare, TruncDupaRotunjire(bara - ultimaParte - bare.GrosimeDisc()));

    const int rest = bare.RestDinStoc(cod, culoare, bara);
    // Rounded up, as the remnant above is rounded down, so that the stock does not promise more
    // than is left.
    const int consumat = int(RotunjesteInSus(bare.GrosimeDisc() + ultimaParte));
    if (ultimaParte < rest)
        bare.ScadeRestDinStoc(cod, culoare, consumat);
    else
        bare.SeteazaRestDinStoc(cod, culoare, rest + bara - consumat);
}

// ---- One row ----

void TRandDebitare::ScrieRandul(const TLocRand& loc, const TDimProfilLaAdaugare& dim) {
    DG.Table->Append();
    // The number identifies this row after the script has run, when the table may be on another
    // one.
    const int ordineGenerare = FCalcul.FOrdineGenerare++;
    FCol.OrdineGenerare.SetAsInteger(ordineGenerare);
    FCol.NrBucImpInDeb.SetAsInteger(loc.NrParti);
    ScrieComanda();
    ScrieObiectul();
    ScrieSertarele(loc.Bucata);
    ScrieListeleDeSertare(loc.Bucata);
    ScrieLocul();
    ScrieArticolul();
    ScrieCulorile();
    ScrieOtelurile(loc);
    ScrieFeroneria();
    ScrieUmpluturaSiAccesoriul();
    ScrieLungimile(dim);
    ScrieCapetele(dim);

    // The script runs when the columns are filled, and the steels are divided after it, so that
    // its changes count. The post comes last and does nothing to a row that the script has already
    // posted.
    RuleazaScriptDebitare();
    ImparteOteluriLaBare(ordineGenerare);
    PostDacaEditare(*DG.Table);
}

// The plant's cutting script may change the row before it is posted.
void TRandDebitare::RuleazaScriptDebitare() {
    const QString& script = FCalcul.FSetariNV.Debitare_Script;
    if (script.isEmpty()) return;
    // The script works directly on the table, whose current record is the new row.
    const TMesajeScript mesaje = FCalcul.FNVEng.ScriptDeb()->Execute(script, DG.FerUsa, &FTab.cdsProfile, DG.Table);
    RaporteazaScript(mesaje, FCalcul.FRS.rsScriptDebitareDetaliata + u": "_s + FProfil.Cod + u", "_s + FProfil.Denumire,
                     DG.Nod, DG.Nod);
}

// Reads the row, not the piece: the script may have changed or posted it.
void TRandDebitare::ImparteOteluriLaBare(int ordineGenerare) {
    TDataSet& rand = *DG.Table;
    // A row that is no longer being edited, or a different current row, must not be written to, so
    // the steels stay undivided.
    if (rand.State() != dsEdit && rand.State() != dsInsert) return;
    if (FCol.OrdineGenerare.AsInteger() != ordineGenerare) return;
    // The table has a fixed number of steel columns; steels beyond them are not divided.
    for (size_t i = 0; i < std::min(FPiesa.CodO.size(), FCol.Oteluri.size()); ++i) {
        const TCodOtelDXF& otel = FPiesa.CodO[i];
        const TColoaneOtelDebitat& loc = FCol.Oteluri[i];
        // A code changed by the script means that the catalogue data held here no longer describe
        // that steel.
        if (otel.Cod.isEmpty() || otel.ImpartPrInDebLaBara == tipNu || loc.CodO.AsString() != otel.Cod) continue;
        // The mode is written for each kind of division, but only the one by bars goes on to be
        // divided here.
        loc.ImpartPrInDebLaBaraO.SetAsInteger(otel.ImpartPrInDebLaBara);
        if (otel.ImpartPrInDebLaBara != tipBara || !FCalcul.FImparteOteluriLaBara) continue;
        // Length, quantity and angles come from the row, so what the script set is what gets cut.
        const QString bucati = FCalcul.FBare->ImparteOtel(
            otel, LungOtelCuAjustare(rand, int(i)), FCol.NrBucati.AsInteger(), FCol.Unghi1Otel.AsFloat(),
            FCol.Unghi2Otel.AsFloat(), TTipProfilSimplu(FCol.TipProfilSimplu.AsInteger()));
        if (!bucati.isEmpty()) loc.BucatiDebO.SetAsString(bucati);
    }
}

// ---- The picture list ----

void TRandDebitare::AdaugaImaginile() {
    const bool accesoriu = FPiesa.Ordine == odAccesoriu;
    // Without a series there is no folder to find a profile's picture in; an accessory may have a
    // picture of its own.
    if (FPiesa.Serie.isEmpty() && !accesoriu) return;
    const auto dinSerie = [&](const QString& cod, const QString& imagine) {
        return FFunctiiNV.PrImgFileName(cod, FCalcul.FDefaultPrImgFolder, imagine);
    };
    // The file is looked up through a function so that the search is made only for an article not
    // yet in the list.
    AdaugaImagine(FPiesa.Ordine, FPiesa.Cod, FPiesa.Culoare, [&] {
        const QString proprie = accesoriu ? ImagineAccesoriu() : QString();
        return proprie.isEmpty() ? dinSerie(FPiesa.Cod, FArticol.DbImage) : proprie;
    });

    // The steels are searched in a second table, keyed by code alone, which leaves the main
    // profile table on its record.
    TDataSet& profile = *FCalcul.FcdsClonaPrCod;
    if (!FTab.cdsProfile.Active() || !profile.Active()) return;
    for (const TCodOtelDXF& otel : FPiesa.CodO)
        if (profile.FindKey({otel.Cod}))
            AdaugaImagine(OrdineImagineOtel, otel.Cod, {},
                          [&] { return dinSerie(otel.Cod, CitesteCampText(profile, u"DbImage"_s)); });
}

void TRandDebitare::AdaugaImagine(int ordine, const QString& cod, const QString& culoare,
                                  const std::function<QString()>& fisier) {
    // The line break keeps the three values apart, so that different articles cannot run together
    // into the same key.
    const QString cheie = QString::number(ordine) + u'\n' + cod + u'\n' + culoare;
    if (cod.isEmpty() || FCalcul.FImagini.contains(cheie)) return;
    // Marked before the file is opened: an article without a picture still gets its row, and is
    // not searched again.
    FCalcul.FImagini.insert(cheie);

    const QString cale = u"Images\\"_s + fisier();
    const QByteArray imagine = FTab.FCache->FileExists2(cale) ? FTab.FCache->OpenFile(cale) : QByteArray();
    TDataSet& lista = FCalcul.FDateList.cdsImaginiProfileList;
    lista.Append();
    lista.FieldByName(u"Ordine"_s).SetAsInteger(ordine);
    ScrieCampText(lista, u"SerieProfile"_s, FPiesa.Serie);
    ScrieCampText(lista, u"Culoare"_s, culoare);
    ScrieCampText(lista, u"Cod"_s, cod);
    if (!imagine.isEmpty()) lista.FieldByName(u"Imagine"_s).SetAsBytes(imagine);
    PostDacaEditare(lista);
}

// Returns the picture of the accessory with the piece's name, else that of the piece's own row; empty for none.
QString TRandDebitare::ImagineAccesoriu() const {
    const auto imagine = [](TDataSet* tabel, const QString& campuri, const QVariantList& valori) {
        if (!tabel || !tabel->Active()) return QString();
        // Created before the search, which moves the table's current record.
        const TPastreazaVedere randul(*tabel);
        return tabel->Locate(campuri, valori) ? CitesteCampText(*tabel, u"DbImage"_s) : QString();
    };
    // The name is tried first, then the code with its colour category, then the code alone. A
    // record found without a picture counts as not found, so the next search is still made.
    QString fisier = imagine(&FTab.cdsAccesorii, u"Denumire"_s, {FPiesa.Denumire});
    if (fisier.isEmpty())
        fisier = imagine(FRand.TabelOrigine, u"Cod_Mag;CategorieCuloare"_s, {FPiesa.Cod, FPiesa.CategorieCuloare});
    return fisier.isEmpty() ? imagine(FRand.TabelOrigine, u"Cod_Mag"_s, {FPiesa.Cod}) : fisier;
}
