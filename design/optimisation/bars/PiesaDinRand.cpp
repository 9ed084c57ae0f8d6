// A piece from its cutting row: the columns as tables, then the machine's rules for angles, allowances, saw cuts and lengths.
#include "design/optimisation/bars/PiesaDinRand.h"

#include "KSComponents/data/Bife.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/geometry/Geometrie.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/optimisation/bars/ColoanaPiesei.h"

#include <cmath>

namespace {

using P = TDeOptimizat;

// clang-format off
constexpr TColoanaPiesei AleOricareiPiese[] = {
    LA_FEL(OrdineGenerare), LA_FEL(tipBara_ScurtareProfilStart), LA_FEL(RazaCerc), LA_FEL(CodPrag), LA_FEL(DenPrag),
    LA_FEL(DenPragScurta), LA_FEL(DenAccesoriu), LA_FEL(GrupaAcc), LA_FEL(ObsAccesoriu), LA_FEL(NrOchi),
    LA_FEL(Fero_Marca), LA_FEL(Fero_Desc), LA_FEL(Fero_Set), LA_FEL(ObjFeroMarcaCuloare), LA_FEL(DeschidereExt),
    LA_FEL(Unghi1Bold), LA_FEL(Unghi2Bold), LA_FEL(PozProfil), LA_FEL(PozProfilSimplu), LA_FEL(PozProfilSimpluRO),
    LA_FEL(NrProfilInCadru), LA_FEL(PozObligProfilOV), LA_FEL(AreManer), LA_FEL(DenManer),
    // The order.
    {u"FisierComanda", &P::NumeCom}, LA_FEL(NumeClient), LA_FEL(IDUnicClient), LA_FEL(IDUnicOferta), LA_FEL(NrOferta),
    LA_FEL(DataTabelOferta), LA_FEL(DataLivrare), LA_FEL(DataMontaj), LA_FEL(CodUnicComanda), LA_FEL(CodCicluProd),
    LA_FEL(CodInternComanda), LA_FEL(CodIntern2Comanda), LA_FEL(CodIntern3Comanda), LA_FEL(CodClient),
    LA_FEL(CodUnicOferta), LA_FEL(CodPunctOfertare), LA_FEL(DZ_Cod), LA_FEL(DZ_Denumire), LA_FEL(Div1_Cod),
    LA_FEL(Label_Cod), LA_FEL(CampSupXML), {u"ObjObsOferta", &P::ObsOferta}, {u"ObjOrasLivrare", &P::OrasLivrare},
    {u"ObjJudetLivrare", &P::JudetLivrare}, {u"ObjTaraLivrare", &P::TaraLivrare}, {u"ObjDealer", &P::Dealer},
    // The position.
    LA_FEL(Obiect), LA_FEL(TipObj), {u"PozObiect", &P::PozObj}, LA_FEL(PozFerUsa), LA_FEL(CodObiect), LA_FEL(Amplasare),
    LA_FEL(ObjObs), LA_FEL(OptiuniSelFerUsa), LA_FEL(OptiuniSelComplet), LA_FEL(ObjSerie), LA_FEL(ObjSubSerie),
    {u"Imagine", &P::ImagineObj}, LA_FEL(NrBucataFereastra), LA_FEL(ObjNrBuc), LA_FEL(NrRama), LA_FEL(IndexRama),
    LA_FEL(CodUnicElement), LA_FEL(PrimulCodUnicElement),
    // Drawers.
    {u"ID_Sertar", &P::Sertar}, {u"MaxID_Sertar", &P::SertarMax}, LA_FEL(ID_Rama), LA_FEL(ID_RamaDeLaToc),
    LA_FEL(ID_FerUsa), LA_FEL(SertarBnd), LA_FEL(ID_SertarPrSup), LA_FEL(ID_Sertare_Cercevele),
    LA_FEL(ID_Sertare_Bagheta), LA_FEL(ID_Sertare_Bagheta_Ochi), LA_FEL(ToateSertareleFer),
    // Labels and machining.
    {u"Ordine", &P::OrdineDebitare}, LA_FEL(GrosimeTermopanDinConsum), LA_FEL(CodBaghetaDinConsum),
    LA_FEL(CodGarnituraGeamDinConsum), LA_FEL(DimBaghete), LA_FEL(EsteDreptunghi), LA_FEL(EsteInCCV),
    LA_FEL(FeroCuBroasca), LA_FEL(FeroCuArticol1), LA_FEL(DornmassBroasca), LA_FEL(ObsOchiuri), LA_FEL(LivrarePeFer),
    LA_FEL(C_DifA), LA_FEL(C_DifB), LA_FEL(C_DifA_Buza), LA_FEL(C_DifB_Buza), LA_FEL(C_SuduraA), LA_FEL(C_SuduraB),
    LA_FEL(CodPrindereA), LA_FEL(CodPrindereB), LA_FEL(DenImbinareA), LA_FEL(DenImbinareB), LA_FEL(CodPtPrelucrari),
    LA_FEL(IDUnicProfil), LA_FEL(IDUnicProfilBaza), LA_FEL(NrTermopanBagheta), LA_FEL(BaghetaDirectInCadru),
    LA_FEL(LungSiUnghiIdenticeCuProfilBaza),
};
// Read for profile pieces alone. Where the name of a column and its member differ, the pair gives
// both, so a renamed member must keep the column's text.
constexpr TColoanaPiesei AleProfilului[] = {
    {u"LungPOrig", &P::LungTaiereOrig}, {u"LungP", &P::LungTaiere}, {u"LungPTotal", &P::LungTotal},
    {u"LungPInitial", &P::LungInitial}, {u"LungPInterior", &P::LungInterior}, LA_FEL(LungBandouFrezat),
    {u"LungO", &P::LungOtel}, {u"LungO_Nerotunjit", &P::LungOtel_Nerotunjit}, LA_FEL(Unghi1Otel), LA_FEL(Unghi2Otel),
    LA_FEL(UnghiA), LA_FEL(UnghiB), LA_FEL(InvSensLaDescExt), LA_FEL(Unghi1), LA_FEL(Unghi2), LA_FEL(Unghi1Afisat),
    LA_FEL(Unghi2Afisat), LA_FEL(UnghiBeta1), LA_FEL(UnghiBeta2), LA_FEL(Lung_Alaturi), {u"DenP", &P::Denumire},
    {u"CotaManerP", &P::CotaManer}, LA_FEL(TipProfil), LA_FEL(TipProfilSimplu), LA_FEL(TipProfilSimpluDupaUtilizare),
    LA_FEL(C_OtelA), LA_FEL(C_OtelB),
};
// A steel takes its own end angles as the angles of the piece. The row's TipProfil goes to
// TipProfilPVC, because CitesteOtelul overwrites TipProfil; TipulDinRand reads it back from there.
constexpr TColoanaPiesei AleOtelului[] = {
    {u"Unghi1Otel", &P::Unghi1}, {u"Unghi2Otel", &P::Unghi2}, {u"TipProfil", &P::TipProfilPVC},
};
// clang-format on

struct TZeceColoane { // numbered from 0
    QString Nume;
    std::array<QString, 10> P::*Membru;
    // When set, the ten columns are not copied into a steel piece.
    bool DoarProfil;
};
const TZeceColoane Numerotate[] = {
    {u"LabelCod%1"_s, &P::LabelCod, false}, {u"LabelVal%1"_s, &P::LabelVal, false},  {u"CodO%1"_s, &P::CodOtel, true},
    {u"DenO%1"_s, &P::DenOtel, true},       {u"DenO%1Scurta"_s, &P::DenOtelS, true},
};

// The overload is picked by the type of the member, so a column table entry with a new member type
// needs its own DinCamp here before the constructor compiles.
void DinCamp(const TField& camp, QString& valoare) { valoare = camp.AsString(); }
void DinCamp(const TField& camp, int& valoare) { valoare = camp.AsInteger(); }
void DinCamp(const TField& camp, double& valoare) { valoare = camp.AsFloat(); }
void DinCamp(const TField& camp, TDateTime& valoare) { valoare = camp.AsDateTime(); }
void DinCamp(const TField& camp, TTipProfilSimplu& valoare) { valoare = TTipProfilSimplu(camp.AsInteger()); }
void DinCamp(const TField& camp, bool& valoare) { valoare = EsteBifat(camp); }

// The tolerance absorbs small deviations: 44.95 counts as 45, 44.8 does not.
bool AproapeDe(double unghi, double valoare) { return std::abs(unghi - valoare) <= 0.1; }
// An angle of practically 0 means that none was given; the callers then take 90.
bool UnghiLipsa(double unghi) { return std::abs(unghi) <= 0.01; }

// The two ends of a piece.
struct TCapat {
    // Pointers to members let one loop serve both ends. Capete[0] goes with Unghi1 and the A side,
    // Capete[1] with Unghi2 and the B side.
    double P::*Unghi, P::*Afisat, P::*UnghiOtel, P::*C_Dif;
    bool P::*FaraUnghi;

    // The cut is made at 90 while the displayed angle becomes 0 and the flag records that the end
    // has no angle of its own.
    void TaieDrept(TDeOptimizat& otel) const {
        otel.*Unghi = 90;
        otel.*Afisat = 0;
        otel.*FaraUnghi = true;
    }
};
constexpr TCapat Capete[] = {{&P::Unghi1, &P::Unghi1Afisat, &P::Unghi1Otel, &P::C_DifA, &P::swUnghi1Null},
                             {&P::Unghi2, &P::Unghi2Afisat, &P::Unghi2Otel, &P::C_DifB, &P::swUnghi2Null}};

// The result refers into the piece, so it must not outlive it.
const QString& TipulDinRand(const TDeOptimizat& piesa) {
    return piesa.swEsteOtel ? piesa.TipProfilPVC : piesa.TipProfil;
}

// Writes each drawer of a list "1,2,3" anew, followed by the item at its place in "adaosuri".
QString ScrieSertarele(const QString& sertare, const QString& adaosuri, const std::function<QString(QString)>& scrie) {
    // Splitting an empty text would give one empty entry, which would then be written as if it
    // were a drawer.
    if (sertare.isEmpty()) return {};
    QStringList scrise;
    // The number of entries already written serves as the index into "adaosuri", so the first
    // drawer takes item 0. An entry must therefore be written for each drawer, even an empty one,
    // or the later items would shift.
    for (const QString& sertar : sertare.split(u','))
        scrise << scrie(sertar.trimmed()) + CampDelimitat(adaosuri, int(scrise.size()));
    return scrise.join(u", "_s);
}

} // namespace

// Looks up the columns once and stores a copying function for each, so that Citeste has no name
// searches to do for these columns on every row. FMasina is a reference into the list, which is
// why the list must outlive this object.
TPiesaDinRand::TPiesaDinRand(TNVEngine& engine, TDataSet& rand, const TListaProfile& lista, bool AEsteOtel)
    : FNVEng(engine), FRand(rand), FLista(lista), FMasina(lista.SetariCNC), FEsteOtel(AEsteOtel) {
    const auto leaga = [&](const TColoanaPiesei& coloana) {
        // The address of the field is kept, not its value: the stored function reads whatever row
        // is current when it runs.
        const TField* camp = &Camp(coloana.Nume.toString());
        // The visit turns the variant into a concrete member pointer, which settles the DinCamp
        // overload at compile time. The inner function copies the field pointer and the member,
        // since both locals are gone when it is called.
        std::visit([&](auto membru) { FCopieri.push_back([=](P& piesa) { DinCamp(*camp, piesa.*membru); }); },
                   coloana.Membru);
    };
    std::ranges::for_each(AleOricareiPiese, leaga);
    // The explicit conversion gives both branches one type; the two arrays differ in length and
    // could not meet in the conditional otherwise.
    std::ranges::for_each(AEsteOtel ? TColoanePiesa(AleOtelului) : AleProfilului, leaga);
    // This column may be absent from the table, so it is tested for before it is bound.
    if (rand.FindField(u"OptionaleFeronerie"_s)) leaga(LA_FEL(OptionaleFeronerie));
    // The test for steel stands in the loop condition, so a profile-only entry ends at once. A
    // profile gets 5 x 10 = 50 copies here, a steel 20.
    for (const TZeceColoane& zece : Numerotate)
        for (int i = 0; i < NrSloturiOtel && !(zece.DoarProfil && AEsteOtel); ++i)
            FCopieri.push_back([camp = &Camp(zece.Nume.arg(i)), membru = zece.Membru, i](P& piesa) {
                (piesa.*membru)[i] = camp->AsString();
            });
}

const TField& TPiesaDinRand::Camp(const QString& nume) const { return FRand.FieldByName(nume); }

// ---- What a row holds ----

std::vector<TGrupOtelDeOptimizat> TPiesaDinRand::GrupeDinRand() const {
    // With the division done at the bar, the row is not checked against the machine's exclusions
    // below.
    const bool laBara = FLista.ImpartPrInDebLaBara == tipBara;
    if (!laBara && !RandSeOptimizeaza()) return {};
    // A profile forms a single group; the index -1 says that no steel slot belongs to it.
    if (!FEsteOtel) return {{.IndexOtel = -1, .NrOteluri = 1, .Lungime = Camp(u"LungP"_s).AsFloat()}};

    // Three parallel lists: position k in each describes the same slot, so they must be filled
    // together.
    std::vector<int> sloturi;
    std::vector<double> lungimi;
    QStringList bucati;
    for (int i = 0; i < NrSloturiOtel; ++i) {
        // Code and suffix must both match. One row can hold the list's steel in several slots, or
        // in none, and then the lists stay empty.
        if (Camp(CampOtel(u"CodO"_s, i)).AsString() != FLista.Cod ||
            Camp(CampOtel(u"SufixCodO"_s, i)).AsString() != FLista.SufixCod)
            continue;
        sloturi.push_back(i);
        lungimi.push_back(LungOtelCuAjustare(FRand, i));
        bucati << CitesteBucatiDebO(FRand, i);
    }
    return GrupeazaOteluriDeOptimizat(sloturi, lungimi, bucati, !laBara || FLista.swOtelBucatiProprii);
}

bool TPiesaDinRand::RandSeOptimizeaza() const {
    // The length test concerns the profile; a steel is let through here whatever LungP holds.
    if (!FEsteOtel && Camp(u"LungP"_s).AsFloat() <= 0) return false;
    const bool bolta = Camp(u"HBoltaCerc"_s).AsFloat() != 0;
    // Each switch removes one half of the rows, those with a value in HBoltaCerc or those without.
    // With both switches on, no row is left.
    if (bolta ? FMasina.Deb_ExcludeCompletBoltele : FMasina.Deb_ExcludeTotulInAfaraDeBolte) return false;

    const auto tip = TTipProfilSimplu(Camp(u"TipProfilSimplu"_s).AsInteger());
    const bool bagheta = tip == TTipProfilSimplu::Bagheta || tip == TTipProfilSimplu::SupBagheta;
    // The exclusions below concern Bagheta and SupBagheta that do not sit directly in the frame;
    // everything else is accepted at this point.
    if (!bagheta || Camp(u"BaghetaDirectInCadru"_s).AsBoolean()) return true;
    // The first switch drops all the remaining ones. The second spares those with EsteInCCV set.
    return !FMasina.Deb_ExcludeCompletBagheteDinRameImpartite &&
           (!FMasina.Deb_ExcludeCompletBagheteDinTocurileImpartite || Camp(u"EsteInCCV"_s).AsBoolean());
}

// A negative count in the row is taken as 0. Three pieces with two steels each give 6, but a part
// of a divided steel counts at most once, whatever NrBucati says.
int TPiesaDinRand::CantitateGrupOtel(const TGrupOtelDeOptimizat& AGrup) const {
    const int bucati = std::max(Camp(u"NrBucati"_s).AsInteger(), 0);
    return AGrup.swBucata ? std::min(bucati, 1) : bucati * AGrup.NrOteluri;
}

// ---- The piece as the row has it ----

TDeOptimizat TPiesaDinRand::Citeste(const TGrupOtelDeOptimizat& AGrup) const {
    TDeOptimizat piesa;
    // The plain copies come first because the steps that follow correct or overwrite some of these
    // members.
    for (const TCopiere& copiaza : FCopieri) copiaza(piesa);
    FEsteOtel ? CitesteOtelul(piesa, AGrup) : CitesteProfilul(piesa);
    // A steel takes its name from the list in any case, a profile when the setting asks for the
    // name in stock.
    if (FEsteOtel || FLista.Setari.swDenProfilDinStoc) piesa.Denumire = FLista.Denumire;
    // These copies and the C_DifTot sums are taken before the machine's rules. The allowances that
    // CompleteazaDeOptimizat adds later change the lengths for the saw but not the displayed ones.
    piesa.LungTaiereAfisata = piesa.LungTaiere;
    piesa.LungTotalAfisata = piesa.LungTotal;
    piesa.LungInteriorAfisata = piesa.LungInterior;
    piesa.C_DifTotA = piesa.C_DifA + piesa.C_SuduraA;
    piesa.C_DifTotB = piesa.C_DifB + piesa.C_SuduraB;
    // The side must be settled before the drawers, since PuneSertarele passes PozProfilSimpluRO on
    // when it asks for the place of the piece.
    InverseazaLaturaTocului(piesa);
    PuneSertarele(piesa);
    return piesa;
}

void TPiesaDinRand::CitesteProfilul(TDeOptimizat& piesa) const {
    for (int i = 0; i < NrSloturiOtel; ++i) piesa.AjustariOtel[i] = CitesteAjustariOtel(FRand, i);
    // A missing steel angle becomes a square end, so later users of Unghi1Otel and Unghi2Otel do
    // not meet a 0.
    for (const TCapat& capat : Capete)
        if (UnghiLipsa(piesa.*capat.UnghiOtel)) piesa.*capat.UnghiOtel = 90;
}

void TPiesaDinRand::CitesteOtelul(TDeOptimizat& piesa, const TGrupOtelDeOptimizat& grup) const {
    piesa.swEsteOtel = true;
    piesa.TipProfil = u"Otel"_s;
    piesa.TipProfilSimplu = piesa.TipProfilSimpluDupaUtilizare = TTipProfilSimplu::Otel;
    // A steel has one length for all four uses. A part of a divided steel brings its own from the
    // group, a whole one takes the adjusted length of its slot.
    piesa.LungTaiere = piesa.LungTotal = piesa.LungInitial = piesa.LungInterior =
        grup.swBucata ? grup.Lungime : LungOtelCuAjustare(FRand, grup.IndexOtel);
    piesa.UnghiBeta1 = piesa.UnghiBeta2 = 90;
    // The displayed angle is set first, because TaieDrept puts it to 0 again when the row gives no
    // angle.
    for (const TCapat& capat : Capete) {
        piesa.*capat.Afisat = piesa.*capat.Unghi;
        if (UnghiLipsa(piesa.*capat.Unghi)) capat.TaieDrept(piesa);
    }
    piesa.CotaManer = CotaManerOtel(grup);
    piesa.C_OtelA = C_OtelACuAjustare(FRand, grup.IndexOtel);
    piesa.C_OtelB = C_OtelBCuAjustare(FRand, grup.IndexOtel);
    if (!grup.swBucata) return;
    piesa.tipBara_ScurtareProfilStart = grup.swScurtareStart;
    // The parts before and after this one push its ends away from the ends of the profile: with
    // C_OtelA 5 and LungInainte 1000 the part starts at 1005.
    piesa.C_OtelA += grup.LungInainte;
    piesa.C_OtelB += grup.LungDupa;
}

double TPiesaDinRand::CotaManerOtel(const TGrupOtelDeOptimizat& grup) const {
    const double cota = CotaManerOtelCuAjustare(FRand, grup.IndexOtel);
    return grup.swBucata ? CotaManerPeBucataOtel(grup, cota) : cota;
}

// 0 when the handle lies on another part of the divided steel.
double TPiesaDinRand::CotaManerPeBucataOtel(const TGrupOtelDeOptimizat& grup, double cota) const {
    if (cota == 0) return 0;
    // The mark is measured from end A or from end B, so what is taken off is the steel lying
    // between that end and this part. A mark at 1050 with 800 before the part lies at 250 on it.
    const double peBucata =
        cota - (CitesteCampBool(FRand, u"CotaManerODinCapatB"_s, false) ? grup.LungDupa : grup.LungInainte);
    // The start of the part is excluded and its end included. A mark exactly on a joint thus falls
    // to one part, not to both or to neither.
    return peBucata > 0 && peBucata <= grup.Lungime ? peBucata : 0;
}

// On some machines left and right of an outward-opening frame change places. The handle's mark follows in the finished piece.
void TPiesaDinRand::InverseazaLaturaTocului(TDeOptimizat& piesa) const {
    // True for "St"; once LaturaSeInverseaza has agreed, false can mean only "Dr".
    const bool stanga = piesa.PozProfilSimpluRO == u"St";
    if (!LaturaSeInverseaza(piesa)) return;
    // PozProfil gets the bare side text here, so a handle suffix from the row is lost until
    // CompleteazaDeOptimizat appends it again.
    piesa.PozProfil = piesa.PozProfilSimplu = stanga ? FNVEng.RS()->rsPPDreapta : FNVEng.RS()->rsPPStanga;
    piesa.PozProfilSimpluRO = stanga ? u"Dr"_s : u"St"_s;
}

// Accepts both sides, so the answer is the same before and after the exchange, and
// CompleteazaDeOptimizat can ask again. The type comes from the row because a steel piece carries
// Otel in TipProfilSimplu, and the steel of a Toc has to change sides with it.
bool TPiesaDinRand::LaturaSeInverseaza(const TDeOptimizat& piesa) const {
    return FMasina.InvStDrLaTocExt && piesa.DeschidereExt &&
           (piesa.PozProfilSimpluRO == u"St" || piesa.PozProfilSimpluRO == u"Dr") &&
           TTipProfilSimplu(Camp(u"TipProfilSimplu"_s).AsInteger()) == TTipProfilSimplu::Toc;
}

void TPiesaDinRand::PuneSertarele(TDeOptimizat& piesa) const {
    const QString& tip = TipulDinRand(piesa);
    // Replaces the drawer before the places are generated, so that Sertar_v2 and Carucior_v2
    // follow the separate drawer.
    if (FMasina.SertarBaghetaSeparat && (tip == u"Bagheta" || tip == u"PrSupBagheta"))
        piesa.Sertar = Camp(u"ID_SertarBagheta"_s).AsInteger();

    const TFunctiiNV& functii = *FNVEng.FunctiiNV();
    // Stores both halves of one generated place. Side and type are passed for the main drawer
    // alone; the other three calls leave them empty.
    const auto pune = [&](QString& sertar, int& carucior, int id, const QString& poz = {}, const QString& fel = {}) {
        const TSertarCarucior loc = functii.GenereazaSertarCarucior(FMasina, id, poz, fel);
        sertar = loc.Sertar;
        carucior = loc.Carucior;
    };
    pune(piesa.Sertar_v2, piesa.Carucior_v2, piesa.Sertar, piesa.PozProfilSimpluRO, tip);
    pune(piesa.Sertar_v2_FerUsa, piesa.Carucior_v2_FerUsa, piesa.ID_FerUsa);
    pune(piesa.Sertar_v2_Bnd, piesa.Carucior_v2_Bnd, piesa.SertarBnd);
    pune(piesa.Sertar_v2_PrSup, piesa.Carucior_v2_PrSup, piesa.ID_SertarPrSup);

    // Returns a function that writes a drawer as carriage, dash, drawer, for example "2-15". An
    // entry that is not a number is looked up as 0. The type is captured by copy so that the
    // returned function does not hang on the argument.
    const auto inRastel = [&](const QString& fel) {
        return [&, fel](const QString& id) {
            const TSertarCarucior loc = functii.GenereazaSertarCarucior(FMasina, TextInIntreg(id).value_or(0), {}, fel);
            return QString(IntInText(loc.Carucior) + u'-' + loc.Sertar);
        };
    };
    const QString &baghete = piesa.ID_Sertare_Bagheta, &ochiuri = piesa.ID_Sertare_Bagheta_Ochi;
    piesa.ID_Sertare_Cercevele_v2 = ScrieSertarele(piesa.ID_Sertare_Cercevele, {}, inRastel({}));
    // Here the drawer number stays as it is and only gets its item from the second list; the next
    // line does the same with the generated places.
    piesa.ID_Sertare_BaghetaCuOchi = ScrieSertarele(baghete, ochiuri, [](const QString& id) { return id; });
    piesa.ID_Sertare_Bagheta_v2CuOchi = ScrieSertarele(baghete, ochiuri, inRastel(u"Bagheta"_s));
    piesa.ToateCarutSertarV2Fer = ScrieSertarele(piesa.ToateSertareleFer, {}, inRastel({}));
}

// ---- The machine's rules ----

QString TPiesaDinRand::CompleteazaDeOptimizat(TDeOptimizat& APiesa, const TGrupOtelDeOptimizat& AGrup) const {
    // The ends created by dividing a steel are square. The first part keeps the row's angle at end
    // 1, the last at end 2, and a part in between loses both. This comes first because every later
    // rule looks at the angles.
    if (AGrup.swBucata && !AGrup.swPrimaBucata) Capete[0].TaieDrept(APiesa);
    if (AGrup.swBucata && !AGrup.swUltimaBucata) Capete[1].TaieDrept(APiesa);
    if (LaturaSeInverseaza(APiesa)) {
        const QString maner = u'+' + FNVEng.RS()->rsHandleInitial;
        // The row still holds the side text from before the exchange, so its ending tells whether
        // a handle mark has to be put back.
        if (Camp(u"PozProfil"_s).AsString().endsWith(maner)) APiesa.PozProfil += maner;
    }

    // Must be judged before the allowances: they turn an irregular end into 90, and ExNereg would
    // then no longer see it.
    QString motiv = MotivDupaUnghiuri(APiesa);
    // Steels and pieces already left out get no allowance. A mode other than 0 or 1 changes
    // nothing.
    if (motiv.isEmpty() && !FEsteOtel && FMasina.Deb_AdausLaNereg90 > 0) {
        if (FMasina.Deb_AdausLaNereg90_Unghiuri == 0) AdausNeregLa90(APiesa);
        if (FMasina.Deb_AdausLaNereg90_Unghiuri == 1) AdausNeregInAfaraDomeniului(APiesa);
    }
    // Computed from the angles as the allowances left them, and before the ranges, so these two
    // values are filled in even when a reason is returned.
    APiesa.GrosT = (FEsteOtel ? GrosimeTaiereOtel : GrosimeTaiereProfil)(
        FMasina.Deb_GrosimeDiscDubla, FMasina.Deb_GrosimeDisc, APiesa.Unghi1, APiesa.Unghi2);
    APiesa.LungTotal_GrosT = APiesa.LungTotal + APiesa.GrosT;

    // The ranges are compared with the angles and lengths that will really be sawn, allowances
    // included.
    if (motiv.isEmpty()) motiv = MotivDupaDomenii(APiesa);
    // With this setting a piece passes only if it belongs to a rectangle whose sides all have the
    // same profile.
    if (motiv.isEmpty() && FMasina.Deb_LMT2_DouaDimDeTaiereDeodata &&
        !(APiesa.EsteDreptunghi && Camp(u"ToateLaturileAuAcelasiPr"_s).AsBoolean()))
        motiv = MotivExOpti::LMT2;
    return motiv;
}

// Here and in the ranges: of several reasons the one named first below counts.
QString TPiesaDinRand::MotivDupaUnghiuri(const TDeOptimizat& piesa) const {
    const auto regulat = [](double unghi) {
        return AproapeDe(unghi, 45) || AproapeDe(unghi, 90) || AproapeDe(unghi, 4545);
    };
    // Both ends have to be at 45. This test precedes ExNereg, so a piece that breaks both rules is
    // reported under Doar45Grade.
    if (FMasina.Doar45Grade && !(AproapeDe(piesa.Unghi1, 45) && AproapeDe(piesa.Unghi2, 45)))
        return MotivExOpti::Doar45Grade;
    if (FMasina.ExNereg && !(regulat(piesa.Unghi1) && regulat(piesa.Unghi2))) return MotivExOpti::ExNereg;
    return {};
}

QString TPiesaDinRand::MotivDupaDomenii(const TDeOptimizat& piesa) const {
    const TSetariCNC& s = FMasina;
    if (s.Deb_ExcludeDomeniuUnghi) {
        // End 2 is tested first and gives the reason when both ends are outside. The limits
        // themselves are allowed.
        if (piesa.Unghi2 < s.Deb_ExcludeDomeniuUnghi_U1_2 || piesa.Unghi2 > s.Deb_ExcludeDomeniuUnghi_U2_2)
            return MotivExOpti::Unghi2;
        if (piesa.Unghi1 < s.Deb_ExcludeDomeniuUnghi_U1 || piesa.Unghi1 > s.Deb_ExcludeDomeniuUnghi_U2)
            return MotivExOpti::Unghi1;
    }
    if (!s.ExDomeniu) return {};
    // Each limit has its own mode, so the lower one may look at the inner length while the upper
    // one looks at the cutting length.
    const auto lungime = [&](TModExcludereDomeniu mod) {
        return mod == ModExDomeniu_Int ? piesa.LungInterior : piesa.LungTaiere;
    };
    const bool inDomeniu =
        lungime(s.ModExcludereDomeniu1) >= s.Domeniu1 && lungime(s.ModExcludereDomeniu2) <= s.Domeniu2;
    // ExInDomeniu decides which side of the range is dropped. With limits 300 and 2000, a length
    // of 250 is left out when it is off and kept when it is on.
    if (inDomeniu != s.ExInDomeniu) return {};
    return inDomeniu ? MotivExOpti::ExInDomeniu : MotivExOpti::ExDomeniu;
}

// An end that is not at 45 or 90 degrees is cut square and longer, to be finished by hand.
void TPiesaDinRand::AdausNeregLa90(TDeOptimizat& piesa) const {
    const double adaus = FMasina.Deb_AdausLaNereg90;
    int neregulate = 0;
    for (const TCapat& capat : Capete) {
        const bool regulat = Unghi45sau90(piesa.*capat.Unghi, 0.1);
        // A regular end is rounded, so 44.95 becomes 45; an irregular one is set square.
        piesa.*capat.Unghi = regulat ? RotunjesteLaIntreg(piesa.*capat.Unghi) : 90;
        if (regulat) continue;
        piesa.*capat.C_Dif += adaus;
        ++neregulate;
    }
    // With two regular ends the lengths stay as the row gave them, even if the angles were
    // rounded.
    if (neregulate == 0) return;
    piesa.LungTotal += neregulate * adaus;
    piesa.LungInterior = piesa.LungTaiere = piesa.LungTotal;
    // After the reset to the total length, each end still at 45 shortens the inner side by the
    // profile width. With a total of 1000, one irregular end, an allowance of 20 and a width of
    // 70, the total becomes 1020 and the inner length 950.
    for (const TCapat& capat : Capete)
        if (AproapeDe(piesa.*capat.Unghi, 45)) piesa.LungInterior -= FLista.C_Total;
}

// The same for an end outside the angles that the saw reaches.
void TPiesaDinRand::AdausNeregInAfaraDomeniului(TDeOptimizat& piesa) const {
    const double latime = FLista.C_Total * (FLista.TipProfilSimplu == TTipProfilSimplu::Bandou ? 2 : 1);
    for (const TCapat& capat : Capete) {
        // A reference into the piece: the length correction below needs the old angle, so 90 may
        // be written only after it.
        double& unghi = piesa.*capat.Unghi;
        if (ValoareInIntervalCuToleranta(FMasina.Deb_AdausLaNereg90_U1, FMasina.Deb_AdausLaNereg90_U2, unghi, 0.0001))
            continue;
        (unghi > 90 ? piesa.LungTaiere : piesa.LungInterior) += std::abs(std::tan(InRadiani(90 - unghi)) * latime);
        // The slant was worth width times tan(90 - angle), and the shorter side has just been
        // given that much: at 60 degrees and a width of 70 about 40.4. Up to 90 degrees it goes to
        // the inner length, above 90 to the cutting length.
        unghi = 90;
        // The allowance goes on all three lengths and on the difference of this end, so two ends
        // outside the range lengthen the piece twice.
        for (double P::*lungime : {&P::LungTaiere, &P::LungInterior, &P::LungTotal, capat.C_Dif})
            piesa.*lungime += FMasina.Deb_AdausLaNereg90;
    }
}
