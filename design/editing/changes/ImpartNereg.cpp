// Divides an irregular opening bar by bar: the tables of its series, the proposed distances, the preview, and fixing.
#include "design/editing/changes/ImpartNereg.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/Numere.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "platform/base/NVLog.h"

#include <QScopedValueRollback>

namespace {

// Divides the selected opening of a window by the bars in DimImpN, one after another, and previews
// each by dividing the window itself. InitializariDupaCreare must come first: it opens the tables,
// picks the reference side and proposes the distances. Each edit or scroll of the profile list
// then goes through ImparteFaraAInainta, while ButtonOKClick fixes the current bar and
// ButtonToateClick all that remain. FIndexBandou marks the current bar, and passing the last one
// leads to Incheie. A division not finished by then is removed again by FinalizeazaFaraDestroy.
// The static calls at the end run this same sequence without a user.
void SeteazaDrept(TImpartLat& bandou, double dim) {
    bandou.Dim = dim;
    bandou.Unghi1Impartire = 90;
    bandou.SeteazaHBoltaSiDirectia(0);
}

// Selects, from the selected side on, the first one that meets the condition; the selection stays when none does.
template <class TConditie>
bool SelecteazaPrimaLatura(TFormaNereg& forma, TConditie conditie) {
    // The counter stops the walk after one full round, so a condition that no side meets cannot
    // loop forever.
    for (int ramase = forma.NrLaturi(); ramase > 0; --ramase, forma.SelecteazaLaturaUrmatoare())
        if (conditie(*forma.FLaturaSelectata)) return true;
    return false;
}

} // namespace

TImpartNereg::TImpartNereg(TNVEngine* NVEngine) : TReferinteMotor(NVEngine) {
    NV_CHECK(FVarNV->FccDateCache);
    FVarNV->FccDateCache->OpenTable(FcdsSeriiProfile, u"SeriiProfile.cds"_s);
    FVarNV->FccDateCache->OpenTable(FcdsSetariSeriiProfile, u"SetariSeriiProfile.cds"_s);
    FFunctiiNV->SelProfil_CreazaTabelOtel(FcdsOtel);
    // Until InitializariDupaCreare sets FFerUsa, the handler returns at once, so scrolling during
    // the setup divides nothing.
    FcdsBandou.AfterScroll = [this](TDataSet&) { cdsBandouAfterScroll(); };
}

TImpartNereg::~TImpartNereg() {
    // Detached first, so that no scroll during the cleanup can start another preview. Exceptions
    // end in the log, because one that left a destructor would terminate the program.
    FcdsBandou.AfterScroll = nullptr;
    try {
        FinalizeazaFaraDestroy();
    } catch (const std::exception& eroare) {
        TNVLog::ScrieInLog(u"An unfinished division could not be removed: "_s + TextExceptie(&eroare));
    }
}

// ---- Starting ----

void TImpartNereg::InitializariDupaCreare(TFereastraUsa* FerUsa, int NrOchiuri,
                                          std::function<void()> cdsProfilAfterScroll, TPozitieProfil PozLaturaImp) {
    NV_CHECK(!FerUsa || (FerUsa->OchiSelectat() && FerUsa->OchiSelectat()->FFormaNereg && NrOchiuri >= 1));
    FFerUsa = FerUsa;
    // Without a window the object stays idle: the handlers and buttons find FFerUsa null or no
    // current bar and do nothing.
    if (!FFerUsa) return;
    FNrOchiuri = NrOchiuri;
    DimImpN.clear();
    swImpartireGrupata = TFereastraUsa::EOchiImpartitSauCuCercevea(FFerUsa->OchiSelectat());
    FcdsProfilLocAfterScroll_Extern = std::move(cdsProfilAfterScroll);
    FImparteCuVirgula = FNVEng->SetariNV()->MediuDeLucru_cbxImpartireImplicitaCuVirgula;
    FImpartireFinalizata = swSeImparte = swFaraStulp = false;
    FIndexBandou = 0;
    Cumulat = 0;

    DeschideTabeleleSeriei();
    // DimImpN is still empty here, so the scrolls and the redraw that these two setters may cause
    // find no bar to divide with.
    SetCuloare(FFerUsa->FCuloare);
    SetTipCota(tcAxAx);
    // One bar fewer than openings; for a single opening the list stays empty.
    DimImpN.resize(NrOchiuri - 1);
    for (TImpartLat& bandou : DimImpN) bandou.IDGrupa = swImpartireGrupata ? FFerUsa->GenereazaIDGrupaBandou() : 0;
    AlegeLaturaDeReferinta(PozLaturaImp);
    // Only computes the distances. The first preview comes from the handler call below, which
    // fills the steel table before it divides.
    InitializeazaImpartirea(false);
    cdsBandouAfterScroll();
}

void TImpartNereg::DeschideTabeleleSeriei() {
    const QString& serie = FFerUsa->FSerieProfile;
    if (!FcdsSeriiProfile.Locate(u"DENUMIRE"_s, serie))
        throw EMesajUtilizator(FormateazaMesaj(FRS->rsNuExistaSeriaDeProfile, {serie}));
    TFolderCache& cache = *FVarNV->FccDateCache;
    const QString cod = ValoareCampText(FcdsSeriiProfile, u"Cod"_s);
    cache.OpenTable(FcdsProfile, cod + u"Profile.cds"_s);
    cache.OpenTable(FcdsCulori, cod + u"Culori.cds"_s);
    // This table and the next may stay closed; CompleteazaProfilul then passes null in their
    // place.
    cache.OpenTable(FcdsCuloriApl, cod + u"CuloriApl.cds"_s, true);
    cache.OpenTable(FcdsCuloriPlc, cod + u"CuloriPlc.cds"_s, true);
    FcdsProfile.SetIndexFieldNames(u"Cod_Mag;Varianta"_s);

    const bool areSetari = TComandaCFU::CautaSetariSerie(FcdsSetariSeriiProfile, serie, FFerUsa->FSubSerieProfile);
    // Without a settings row for the series, the cursor stands on some other row, so the three
    // texts are left empty instead of being read from it.
    const auto setare = [&](const QString& camp) {
        return areSetari ? CitesteCampText(FcdsSetariSeriiProfile, camp).trimmed() : QString();
    };
    CoduriProfileAcceptate = setare(u"CoduriProfileAcceptate"_s);
    CoduriProfileExcluse = setare(u"CoduriProfileExcluse"_s);
    FCuloriAcceptate = setare(u"CuloriAcceptate"_s);

    const bool dupaDenumire =
        FNVEng->SetariNV()->MediuDeLucru_TipSortareProfileLaCreare == TTipSortareProfileLaCreare::Denumire;
    // The list of bars is a second cursor on the profile table, with its own order and filter.
    // What it shows is decided later by SeteazaFiltruProfil.
    FcdsBandou.CloneCursor(FcdsProfile);
    FcdsBandou.SetIndexFieldNames(dupaDenumire ? u"Denumire"_s : u"Cod_Mag"_s);
    FcdsBandou.SetFiltered(true);
}

// Distances are measured along a side that lies across the bars, so vertical bars ask for a
// horizontal side. The search starts at the right or top side and tries the actual position first,
// then the obligatory one. If both fail, the starting side remains selected.
void TImpartNereg::AlegeLaturaDeReferinta(TPozitieProfil PozLaturaImp) {
    TFormaNereg& forma = *FFerUsa->OchiSelectat()->FFormaNereg;
    forma.SetLaturaSelectata(PozLaturaImp == ppVERTICAL ? forma.LaturaDr() : forma.LaturaSus());
    if (!SelecteazaPrimaLatura(forma, [&](const TLatura& latura) { return latura.PozProfilOV() == PozLaturaImp; }))
        SelecteazaPrimaLatura(forma,
                              [&](const TLatura& latura) { return latura.PozObligatorieProfilOV() == PozLaturaImp; });
}

// Read anew at each call: once the selection moves to another opening, the same expression gives
// that opening's side.
TLatura& TImpartNereg::LaturaReferinta() const {
    NV_CHECK(FFerUsa && FFerUsa->OchiSelectat() && FFerUsa->OchiSelectat()->FFormaNereg);
    return *FFerUsa->OchiSelectat()->FFormaNereg->FLaturaSelectata;
}

void TImpartNereg::InitializeazaImpartirea(bool CuImpartire) {
    const TLatura& latura = LaturaReferinta();
    const double fixat = FixeazaBandourileDePePrag();
    const double rest = latura.Length() - fixat;
    const int restIntreg = TruncDupaRotunjire(rest);
    for (int i = FIndexDimImpNSchimbabil; i < std::ssize(DimImpN); ++i) {
        // In whole millimetres the first bars take the remainder, one each. With no threshold
        // bars, a side of 1000 and three openings give 334 and 333, which leaves 333 for the last
        // opening; with decimals both bars get 333.33.
        const double parte = FImparteCuVirgula ? RotunjesteLa(-2, rest / FNrOchiuri)
                                               : restIntreg / FNrOchiuri + (i < restIntreg % FNrOchiuri);
        SeteazaDrept(DimImpN[i], parte + fixat);
    }
    FButtonMinVisible = std::abs(latura.UnghiCuLatSt() - 90) <= 0.1;
    FButtonMaxVisible = std::abs(latura.UnghiCuLatDr() - 90) <= 0.1;
    if (CuImpartire && !DimImpN.empty()) {
        ImparteCu(DimImpN[0]);
        Redeseneaza();
    }
}

// Upright bars stand where a threshold ends in the bottom frame. Returns the distance that those bars use.
double TImpartNereg::FixeazaBandourileDePePrag() {
    FIndexDimImpNSchimbabil = 0;
    const TLatura& latura = LaturaReferinta();
    // Only a reference side at the top is handled, where distances grow with X from the start of
    // the side.
    if (latura.PozProfilLaturaSDSJ(false) != ppSus) return 0;
    const auto [primul, alDoilea] = PunctLiberPragColiniarCuToc(*FFerUsa->OchiSelectat());
    if (DimImpN.empty() || !primul.IsNotNaN() || primul.X < latura.FX) return 0;
    // FIndexDimImpNSchimbabil counts the bars placed here. The later sharing of lengths begins at
    // that index, so these keep their place.
    SeteazaDrept(DimImpN[FIndexDimImpNSchimbabil++], primul.X - latura.FX);
    if (DimImpN.size() < 2 || !alDoilea.IsNotNaN()) return DimImpN[0].Dim;
    // Measured from the first bar. With the side starting at X 0 and ends at 800 and 1400, the
    // bars get 800 and 600, and 1400 is returned.
    SeteazaDrept(DimImpN[FIndexDimImpNSchimbabil++], alDoilea.X - primul.X);
    return DimImpN[0].Dim + DimImpN[1].Dim;
}

// Looks for the ends where a bottom threshold continues in line with its neighbour, since a bar
// can stand there. If both ends qualify, P2 is the first point and P1 the second. A point that
// does not exist is returned as Gol, which the caller tests with IsNotNaN.
TPerechePuncte TImpartNereg::PunctLiberPragColiniarCuToc(TOchi& Ochi) const {
    TKSPointD primul = TKSPointD::Gol(), alDoilea = TKSPointD::Gol();
    if (!Ochi.FFormaNereg) return {primul, alDoilea};
    for (const TLatura* latura : *Ochi.FFormaNereg) {
        if (!FFunctiiNV->RO_ProfilPrag(latura->FProfil.TipProfilConsDeb) || latura->PozObligatorieProfil() != ppJos)
            continue;
        if (latura->EsteColiniaraCuLaturaDr()) primul = latura->P2();
        if (latura->FEsteColiniaraCuLaturaSt) (latura->EsteColiniaraCuLaturaDr() ? alDoilea : primul) = latura->P1();
    }
    // A first point that is missing or already holds the end of a bar gives up its place to the
    // second.
    if (!primul.IsNotNaN() || PunctAlUnuiCapatDeBandou(primul)) return {alDoilea, TKSPointD::Gol()};
    return {primul, PunctAlUnuiCapatDeBandou(alDoilea) ? TKSPointD::Gol() : alDoilea};
}

bool TImpartNereg::PunctAlUnuiCapatDeBandou(const TKSPointD& P) const {
    if (!FFerUsa) return false;
    for (const TOchi* ochi : FFerUsa->OchiuriImpartite())
        for (const TImpartLat& bandou : ochi->FFormaNereg->FDimImpartLat)
            if (P.SimilarTo(bandou.P1(), 1) || P.SimilarTo(bandou.P2(), 1)) return true;
    return false;
}

// ---- The current bar ----

// The bars that a change of the current one reaches: all of them while it is the first.
std::span<TImpartLat> TImpartNereg::BandouriDeSchimbat() {
    if (!AreBandouCurent()) return {};
    return FIndexBandou == 0 ? std::span(DimImpN) : std::span(DimImpN).subspan(FIndexBandou, 1);
}

double TImpartNereg::EditUnghi() const { return AreBandouCurent() ? BandouCurent().Unghi1Impartire : 0; }
// The rise carries its direction as a sign, the same form that SetSimplu_EditHBolta takes back.
double TImpartNereg::EditHBolta() const {
    return AreBandouCurent() ? BandouCurent().HBolta * BandouCurent().DirBolta : 0;
}
TEcuatieDreapta TImpartNereg::EditDreaptaImp() const {
    return AreBandouCurent() ? BandouCurent().DreaptaImp : TEcuatieDreapta();
}

double TImpartNereg::EditDim() const {
    if (!AreBandouCurent()) return 0;
    double cota = BandouCurent().Dim;
    if (FTipCota == tcJosAx) {
        // Dim is kept along the reference side, whatever the dimension type. For tcJosAx it is
        // turned into a distance to the bottom or right edge: in a window 1400 high, 500 down a
        // vertical side that starts at Y 0 reads 900. DimDinCotaDeLaMargine is the way back.
        const TKSPointD punct = LaturaReferinta().PLaDistDeP1(cota);
        cota = LaturaReferinta().PozProfilOV() == ppVERTICAL ? FFerUsa->Height() - punct.Y : FFerUsa->Width() - punct.X;
    }
    return FImparteCuVirgula ? RotunjesteLa(-2, cota) : TruncDupaRotunjire(cota);
}

// From a distance to the window's bottom or right edge to one along the reference side.
double TImpartNereg::DimDinCotaDeLaMargine(double Cota) const {
    const TLatura& latura = LaturaReferinta();
    const bool verticala = latura.PozProfilOV() == ppVERTICAL;
    // Both this and the extent below are signed along the side, so the direction cancels out. With
    // a height of 1400 and a distance of 900, a side going down from Y 0 gives 500 * 1400 / 1400 =
    // 500, and one going up from 1400 gives -900 * 1400 / -1400 = 900.
    const double deLaInceput = verticala ? FFerUsa->Height() - Cota - latura.FY : FFerUsa->Width() - Cota - latura.FX;
    const double intindere = verticala ? latura.YDr() - latura.FY : latura.XDr() - latura.FX;
    // On a slanting side the length exceeds the extent, and the ratio stretches the distance to
    // match. An extent of zero would divide by zero, so the plain distance is used.
    return intindere == 0 ? std::abs(deLaInceput) : deLaInceput * latura.Length() / intindere;
}

// The SetSimplu setters only store, and SetEditDim and its siblings add the preview. A distance
// belongs to the current bar alone, while angle and rise reach all the bars when the first is
// current.
void TImpartNereg::SetSimplu_EditDim(double Value) {
    if (AreBandouCurent()) DimImpN[FIndexBandou].Dim = FTipCota == tcJosAx ? DimDinCotaDeLaMargine(Value) : Value;
}

void TImpartNereg::SetSimplu_EditUnghi(double Value) {
    // Angles too close to the side's own direction become 10: 5 and 175 do, while 170 and 200 are
    // kept.
    const bool preaAscutit = Value < 10 || (Value > 170 && Value < 190);
    for (TImpartLat& bandou : BandouriDeSchimbat()) bandou.Unghi1Impartire = preaAscutit ? 10 : Value;
}

void TImpartNereg::SetSimplu_EditHBolta(double Value) {
    for (TImpartLat& bandou : BandouriDeSchimbat()) bandou.SeteazaHBoltaSiDirectia(Value);
}

void TImpartNereg::SetEditDim(double Value) { SetSimplu_EditDim(Value), ImparteFaraAInainta(); }
void TImpartNereg::SetEditUnghi(double Value) { SetSimplu_EditUnghi(Value), ImparteFaraAInainta(); }
void TImpartNereg::SetEditHBolta(double Value) { SetSimplu_EditHBolta(Value), ImparteFaraAInainta(); }

// Stores without a preview; the line takes effect at the next division, such as the one in
// ButtonOKClick.
void TImpartNereg::SetEditDreaptaImp(const TEcuatieDreapta& Value) {
    if (AreBandouCurent()) DimImpN[FIndexBandou].DreaptaImp = Value;
}

// Needs no new division: the stored distances keep their meaning, and only EditDim and
// SetSimplu_EditDim read the type.
void TImpartNereg::SetTipCota(TTipCotaImpart Value) {
    FTipCota = Value;
    Redeseneaza();
}

void TImpartNereg::SetTipImpartire(TTipImpNereg Value) {
    // Only entering the line mode resets the lines. Setting it again keeps those already given.
    if (Value == tinDreapta && FTipImpartire != tinDreapta)
        for (TImpartLat& bandou : DimImpN) bandou.DreaptaImp = {1, 1, 1};
    FTipImpartire = Value;
}

void TImpartNereg::SetImparteCuVirgula(bool Value) {
    // Rounding can change only while the first bar is current, because bars already fixed were
    // placed with the old one.
    if (FIndexBandou != 0 || Value == FImparteCuVirgula) return;
    FImparteCuVirgula = Value;
    FButtonToateVisible = false;
    // For 1000 and three openings this gives 333.33 with decimals and 333 without. The bars after
    // it are shared out again by ImparteFaraAInainta. A first bar that stands at a threshold keeps
    // its distance.
    if (AreBandouCurent() && FIndexDimImpNSchimbabil == 0)
        DimImpN[0].Dim = RotunjesteLa(Value ? -2 : 0, (LaturaReferinta().Length() - Cumulat) / FNrOchiuri);
    ImparteFaraAInainta();
}

// ---- Its profile ----

void TImpartNereg::SetCuloare(const TCuloareSimplu& Value) {
    FCuloare = Value;
    SeteazaFiltruProfil(TTipPrImplicitImpartire::Bandou);
}

void TImpartNereg::SeteazaFiltruProfil(TTipPrImplicitImpartire TipPrImplicit) {
    TOchi* ochi = FFerUsa ? FFerUsa->OchiSelectat() : nullptr;
    if (!ochi) return;
    // Must precede the reading of CatCul below, which takes the category from the row found here.
    FcdsCulori.Locate(u"CULOARE"_s, FCuloare.Baza);
    TFiltruProfilImpartire filtru;
    filtru.cdsPrBnd = &FcdsBandou;
    filtru.cdsPrOtel = &FcdsOtel;
    filtru.cdsPr = &FcdsProfile;
    filtru.cdsSetariSeriiPr = &FcdsSetariSeriiProfile;
    filtru.CatCul = ValoareCampText(FcdsCulori, u"CATEGORIECULOARE"_s);
    filtru.TipPrOchi = ochi->PProfilSus()->TipProfil;
    filtru.CoduriProfileAcceptate = CoduriProfileAcceptate;
    filtru.CoduriProfileExcluse = CoduriProfileExcluse;
    filtru.swFaraStulp = swFaraStulp;
    filtru.TipPrImplicit = TipPrImplicit;
    filtru.FerUsa = FFerUsa;
    filtru.OchiImp = ochi;
    filtru.swImpartireGrupataInTocCuCcv = swImpartireGrupata && ochi->EOchiInToc() && FFerUsa->AreCercevea();
    filtru.InSetariInitiale = FInSetariInitiale;
    FFunctiiNV->Impartire_SeteazaFiltruProfil(filtru);
}

// The order matters: the steel list depends on the profile and colour just chosen, and the
// division reads the current steel row. The outside handler comes last and so finds the opening
// already divided.
void TImpartNereg::cdsBandouAfterScroll() {
    if (!FFerUsa) return;
    FFunctiiNV->SelProfil_CompleteazaTabelOtel(FcdsOtel, FcdsProfile, FcdsBandou, FCuloare, FFerUsa->FTip);
    ImparteFaraAInainta();
    if (FcdsProfilLocAfterScroll_Extern) FcdsProfilLocAfterScroll_Extern();
}

// Builds the bar's profile from the rows on which the profile, colour and steel tables stand now.
// Whoever wants another profile moves those cursors first.
void TImpartNereg::CompleteazaProfilul(TImpartLat& Bandou) {
    const auto dacaExista = [](TDataSet& tabel) { return tabel.Active() ? &tabel : nullptr; };
    if (FcdsCuloriPlc.Active()) FcdsCuloriPlc.Locate(u"CULOARE"_s, FFerUsa->CuloarePlc());
    FFunctiiNV->ExtrageProfilDinTabel(Bandou.Profil, ppNu, FcdsBandou,
                                      {&FcdsCulori, dacaExista(FcdsCuloriApl), dacaExista(FcdsCuloriPlc), &FcdsOtel},
                                      {FCuloare, FFerUsa->CuloarePlc(), FFerUsa->CuloarePlcObs()},
                                      FFerUsa->FSerieProfile, nullptr, u"TImpartNereg"_s);
}

void TImpartNereg::RetineProfilImplicit() {
    NV_CHECK(FFerUsa && FFerUsa->OchiSelectat());
    // A series without settings has no row to keep it in; the table then stands on another series.
    if (ValoareCampText(FcdsSetariSeriiProfile, u"SERIEPROFILE"_s) != FFerUsa->FSerieProfile) return;
    FcdsSetariSeriiProfile.Edit();
    // Openings in the frame and those in a sash remember their usual bar in separate fields.
    ScrieCampText(FcdsSetariSeriiProfile, FFerUsa->OchiSelectat()->EOchiInToc() ? u"CodBandou"_s : u"CodBandouCcv"_s,
                  ValoareCampText(FcdsBandou, u"COD_MAG"_s));
    FcdsSetariSeriiProfile.Post();
    FVarNV->FccDateCache->SaveTable(FcdsSetariSeriiProfile);
}

// ---- Dividing ----

void TImpartNereg::Redeseneaza() const {
    if (FProceduraRepaintExt) FProceduraRepaintExt();
}

// The bar is a copy, so adding Cumulat leaves the distance in DimImpN relative to the bar before.
// Grouped bars of 300 and 400 are thus placed at 300 and 700; ungrouped ones find Cumulat at 0.
void TImpartNereg::ImparteCu(TImpartLat Bandou) {
    Bandou.Dim += Cumulat;
    FFerUsa->ImparteOchiNeregSelectat(FTipImpartire, {Bandou}, swImpartireGrupata);
}

// The bars from that one on share a length with the opening after the last of them.
void TImpartNereg::ImparteRestul(int DeLaBandoul, double Rest) {
    // Callers pass at most the number of bars, so at least one opening is left to divide by. With
    // four openings, from bar 1 on and 1000 left, three openings share: the bars get 334 and 333,
    // and the last opening 333.
    const int nrOchiuri = FNrOchiuri - DeLaBandoul, restIntreg = TruncDupaRotunjire(Rest);
    for (int i = DeLaBandoul; i < std::ssize(DimImpN); ++i)
        DimImpN[i].Dim = FImparteCuVirgula ? Rest / nrOchiuri : restIntreg / nrOchiuri + (i <= restIntreg % nrOchiuri);
}

void TImpartNereg::ImparteFaraAInainta() {
    // swSeImparte stops the preview from entering itself when something it calls scrolls a table
    // or uses a setter. The rollback below clears it even if the division throws.
    if (FImpartireFinalizata || !AreBandouCurent() || swSeImparte) return;
    const QScopedValueRollback inCurs(swSeImparte, true);
    TImpartLat& bandou = DimImpN[FIndexBandou];
    CompleteazaProfilul(bandou);
    // The current bar keeps its distance and the ones after it share what is left. Bars fixed at a
    // threshold are passed over, since sharing would move the next of them.
    if (FIndexBandou >= FIndexDimImpNSchimbabil)
        ImparteRestul(FIndexBandou + 1, LaturaReferinta().Length() - Cumulat - bandou.Dim);
    try {
        ImparteCu(bandou);
    } catch (const Exception&) { // the bar does not fit the opening: the user goes on from one that does
        // The fallback values are written into DimImpN, so the editor shows them too. A right
        // angle set at the first bar applies to all of them. If this second attempt also fails,
        // its exception goes to the caller.
        if (FIndexBandou == 0) SetSimplu_EditUnghi(90);
        bandou.Dim = 200;
        ImparteCu(bandou);
    }
    Redeseneaza();
}

void TImpartNereg::ButtonOKClick() {
    // With an empty profile list nothing is fixed and the current bar stays current.
    if (FImpartireFinalizata || !AreBandouCurent() || FcdsBandou.IsEmpty()) return;
    TImpartLat& bandou = DimImpN[FIndexBandou];
    CompleteazaProfilul(bandou);
    ImparteCu(bandou);
    const TOchi* ochi = FFerUsa->OchiSelectat();
    // In line mode the step to the next bar selects half 0 of the opening just divided. If the
    // line misses it, the opening is still undivided and half 1 gets the same bar.
    if (FTipImpartire == tinDreapta && !ochi->EOchiImpartit() && FNrOchiuri > 2 && ochi->FParinteOchi) {
        FFerUsa->SetOchiSel(ochi->FParinteOchi->GetOchiuri(1)->FNrOchi); // the line lies in the other half
        ImparteCu(bandou);
    }
    TreciLaBandoulUrmator();
    if (!AreBandouCurent()) return Incheie();

    // The length is taken again after the step: ungrouped bars now measure on the side of the
    // remaining opening, grouped ones on the same side less Cumulat.
    if (FIndexBandou >= FIndexDimImpNSchimbabil) ImparteRestul(FIndexBandou, LaturaReferinta().Length() - Cumulat);
    // What may follow a false mullion differs from what may follow another bar, so the filter is
    // rebuilt only when this changes. The reference still points at the bar just fixed.
    if (const bool dupaStulp = FFunctiiNV->RO_ProfilStulp(bandou.Profil.TipProfil); dupaStulp != swFaraStulp) {
        swFaraStulp = dupaStulp;
        SeteazaFiltruProfil(TTipPrImplicitImpartire::Bandou);
    }
    CompleteazaProfilul(DimImpN[FIndexBandou]);
    ImparteCu(DimImpN[FIndexBandou]);
}

void TImpartNereg::ButtonToateClick() {
    if (FImpartireFinalizata || !FFerUsa || FcdsBandou.IsEmpty()) return;
    // Starts at the current bar, so those already fixed one by one stay as they are.
    while (AreBandouCurent()) {
        TImpartLat& bandou = DimImpN[FIndexBandou];
        CompleteazaProfilul(bandou);
        swFaraStulp = FIndexBandou > 0 && FFunctiiNV->RO_ProfilStulp(bandou.Profil.TipProfil);
        // Only the first bar may be a false mullion: the new filter's preview gives this one another profile.
        if (swFaraStulp) SeteazaFiltruProfil(TTipPrImplicitImpartire::Bandou);
        ImparteCu(bandou);
        TreciLaBandoulUrmator();
    }
    Incheie();
}

// Grouped bars are all measured from the start of the same side; any other bar divides what the one before has left.
void TImpartNereg::TreciLaBandoulUrmator() {
    if (!swImpartireGrupata)
        SelecteazaOchiulDoiPentruImpartire();
    else if (FIndexBandou + 1 < std::ssize(DimImpN))
        Cumulat += BandouCurent().Dim;
    ++FIndexBandou;
}

void TImpartNereg::SelecteazaOchiulDoiPentruImpartire() {
    const TOchi& impartit = *FFerUsa->OchiSelectat();
    // An opening that was not divided has no second part, and the selection stays where it is.
    if (impartit.NrOchiuri() < 2) return;
    if (FTipImpartire == tinDreapta) return FFerUsa->SetOchiSel(impartit.GetOchiuri(0)->FNrOchi);
    if (FTipImpartire != tinLaturaUnghi)
        throw Exception(u"TImpartNereg.SelecteazaOchiulDoiPentruImpartire, TipImpartire undefined"_s);

    // Keeps referring to the side of the divided opening even after SetOchiSel below, which the
    // search for the same profile relies on.
    const TLatura& referinta = LaturaReferinta();
    const auto departarea = [&](int copil) {
        return DistantaPuncte(impartit.GetOchiuri(copil)->CentruDeGreutate(), referinta.P1());
    };
    // Distances run from P1 of the reference side, so the part whose centre is farther from P1 is
    // the one still to be divided.
    TOchi& urmatorul = *impartit.GetOchiuri(departarea(1) > departarea(0) ? 1 : 0);
    FFerUsa->SetOchiSel(urmatorul.FNrOchi);
    // The part has sides of its own. The one with the same unique profile number continues the old
    // reference side, so measuring goes on along the same profile.
    SelecteazaPrimaLatura(*urmatorul.FFormaNereg, [&](const TLatura& latura) {
        return latura.FProfil.IDUnicProfil == referinta.FProfil.IDUnicProfil;
    });
}

void TImpartNereg::Incheie() {
    // Set first: from here on a scroll starts no preview, and FinalizeazaFaraDestroy leaves the
    // division in place.
    FImpartireFinalizata = true;
    FFunctiiNV->AplicaLogica_PrindereBandouCuSetariDinBazaDate(*FFerUsa, &FcdsProfile, nullptr);
    FFerUsa->AjusteazaDupaCreareaCompleta();
}

void TImpartNereg::FinalizeazaFaraDestroy() {
    // Clearing the pointer first makes a second call harmless, such as the destructor's after an
    // explicit one, and silences the scroll handler during the removal.
    TFereastraUsa* fereastra = std::exchange(FFerUsa, nullptr);
    if (!fereastra || FImpartireFinalizata) return;
    if (swImpartireGrupata)
        fereastra->StergeBandouGrupatLaOchiSelectat(DimImpN);
    else
        fereastra->GolesteOchiulSelectat();
}

// ---- Whole divisions in one call ----

TRefuzBare TImpartNereg::ImparteOchiSel(TFereastraUsa& FerUsa, TArrayOfAtributeImp AtributeImp, bool Vertical,
                                        bool ASemanticaApi) {
    if (AtributeImp.empty()) {
        FerUsa.GolesteOchiulSelectat();
        return {};
    }
    TImpartNereg impartire(FerUsa.FNVEng);
    // Three bars make four openings. The orientation is that of the reference side, hence
    // horizontal for vertical bars.
    impartire.InitializariDupaCreare(&FerUsa, int(AtributeImp.size()) + 1, {}, Vertical ? ppORIZONTAL : ppVERTICAL);
    if (AtributeImp.front().AreDreapta) impartire.SetTipImpartire(tinDreapta);
    const TRefuzBare refuz = impartire.RezolvaAtribute(AtributeImp, ASemanticaApi);
    // Returning here lets the destructor remove the preview that the initialisation began. Without
    // the API semantics a refusal is passed over and the bars are applied in the order given.
    if (ASemanticaApi && refuz.Index >= 0) return refuz;
    for (const TAtributeImp& atribute : AtributeImp) {
        impartire.AplicaAtribute(atribute);
        impartire.ButtonOKClick();
    }
    return {};
}

// Sorts bars that are all given by distances, and measures each from the one before. A refusal changes nothing.
TRefuzBare TImpartNereg::RezolvaAtribute(TArrayOfAtributeImp& AtributeImp, bool ASemanticaApi) const {
    std::vector<TBaraCeruta> cerute;
    for (const TAtributeImp& atribute : AtributeImp) {
        // One line, or one bar without a positive distance, leaves the whole list in its given
        // order and form.
        if (atribute.AreDreapta || !(atribute.Cota > 0)) return {};
        const bool deLaMargine = atribute.TipCota == tcJosAx;
        cerute.push_back({deLaMargine, deLaMargine ? DimDinCotaDeLaMargine(atribute.Cota) : atribute.Cota});
    }
    const TRezolvareBare rezolvare = RezolvaBareCerute(cerute, ASemanticaApi, LaturaReferinta().Length());
    if (rezolvare.Refuz.Index >= 0) return rezolvare.Refuz;

    const bool cuUnghiuri =
        std::ranges::any_of(AtributeImp, [](const TAtributeImp& atribute) { return atribute.Unghi > 0; });
    // Taken from the bar requested first, before sorting may put another in front.
    const double unghiImplicit = AtributeImp.front().Unghi > 0 ? AtributeImp.front().Unghi : 90;
    TArrayOfAtributeImp ordonate;
    double anterioara = 0;
    for (const TBaraRezolvata& bara : rezolvare.Rezolvate) {
        TAtributeImp& atribute = ordonate.emplace_back(AtributeImp[bara.Index]);
        atribute.TipCota = tcAxAx;
        // Turns positions into steps: 300, 700 and 1200 become 300, 400 and 500. The exchange
        // hands over the old position while it stores the new one.
        atribute.Cota = bara.Pozitie - std::exchange(anterioara, bara.Pozitie);
        // The first bar's angle spreads to all the bars, so the others must state theirs. If 700
        // is asked first without an angle and 300 with 60, the bar at 700 gets 90 here; otherwise
        // it would inherit 60.
        if (cuUnghiuri && !(atribute.Unghi > 0)) atribute.Unghi = unghiImplicit;
    }
    AtributeImp = std::move(ordonate);
    return {};
}

void TImpartNereg::AplicaAtribute(const TAtributeImp& Atribute) {
    // Comes before the distance, which SetSimplu_EditDim reads according to this type. Zero values
    // and empty codes further down keep what was proposed.
    SetTipCota(Atribute.TipCota);
    if (Atribute.AreDreapta) {
        SetEditDreaptaImp(Atribute.DreaptaImp);
    } else {
        if (Atribute.Cota > 0) SetEditDim(Atribute.Cota);
        if (Atribute.Unghi > 0) SetEditUnghi(Atribute.Unghi);
    }
    if (!Atribute.VariantaBandou.isEmpty())
        FcdsBandou.Locate(u"Cod_Mag;Varianta"_s, {Atribute.CodBandou, Atribute.VariantaBandou});
    else if (!Atribute.CodBandou.isEmpty())
        FcdsBandou.Locate(u"Cod_Mag"_s, Atribute.CodBandou);
    // Must follow the choice of profile, because scrolling the list of bars refills the steel
    // table.
    if (!Atribute.CodOtel.isEmpty()) FcdsOtel.Locate(u"Cod_Mag"_s, Atribute.CodOtel);
}

bool TImpartNereg::ImparteOchiSelSimplu(TFereastraUsa& FerUsa, int NrOchiuri, bool Vertical,
                                        TTipPrImplicitImpartire ATipProfil, double AUnghi) {
    const TOchi* ochi = FerUsa.OchiSelectat();
    if (NrOchiuri < 1 || !ochi) return false;
    if (NrOchiuri == 1) {
        FerUsa.GolesteOchiulSelectat();
        return true;
    }
    if (!FerUsa.EsteFormaNereg()) return false;

    TImpartNereg impartire(FerUsa.FNVEng);
    impartire.InitializariDupaCreare(&FerUsa, NrOchiuri, {}, Vertical ? ppORIZONTAL : ppVERTICAL);
    // Replaces the filter for ordinary bars that the initialisation has set, and has to come
    // before the bars are fixed.
    impartire.SeteazaFiltruProfil(ATipProfil);
    if (AUnghi > 0) impartire.SetEditUnghi(AUnghi);
    impartire.ButtonToateClick();
    // If the list was empty, ButtonToateClick did nothing, and this takes the preview away before
    // the result is reported. After a complete division it only lets go of the window.
    impartire.FinalizeazaFaraDestroy();
    if (!impartire.FImpartireFinalizata) return false; // the series has no bar for this opening
    // The selection moved on while dividing, so the opening remembered at the start is used to
    // select its first bar.
    FerUsa.SetBandouSelectat({.IndexOchi = FerUsa.IndexOchi(ochi), .IndexBandou = 0});
    return true;
}
