// Remnants, minimum ends and the division of long profiles and steels into bars.
#include "design/calculation/cutting/BareDebitare.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "design/localdb/DateLoc.h"

namespace {

constexpr int PierdereImplicitaOptimizare = 10; // at each end of a steel bar
constexpr int NrMaximDeParti = 1000;            // more would be a fault of the catalogue, not a piece to cut

// The separator keeps code "AB" with colour "C" apart from code "A" with colour "BC".
QString Cheie(const QString& cod, const QString& culoare) { return cod + u'|' + culoare; }

// The marker UnghiDublu45 counts as 45, and an angle within 0.01 of zero, on either side, means a
// square cut and becomes 90. Others pass unchanged: 0.005 gives 90, 30 stays 30.
double UnghiDeFierastrau(double unghi) { return unghi == UnghiDublu45 ? 45 : std::abs(unghi) <= 0.01 ? 90 : unghi; }

} // namespace

// FMasina must be declared before FMasinaOtel in the class, because the latter may be copied from
// it. Second settings that are given but closed or empty do not fall back to that copy; they leave
// default values, which the body completes.
TBareDebitare::TBareDebitare(TDateLoc& DateLoc, TDataSet* SetariMasini, TDataSet* SetariMasiniImpartireOtel,
                             bool ImpartireOtelPtOptimizare)
    : FDateLoc(DateLoc), FMasina(CitesteMasina(SetariMasini)),
      FMasinaOtel(SetariMasiniImpartireOtel ? CitesteMasina(SetariMasiniImpartireOtel) : FMasina) {
    if (FMasinaOtel.Exista) return;
    // From here on there is no row for dividing steels, so the blade keeps the 5 mm of TMasina and
    // the losses are 0 until the optimiser's are set.
    FMasinaOtel.NrSetariOpti = FMasina.NrSetariOpti;
    if (!ImpartireOtelPtOptimizare) return;
    FMasinaOtel.PierdereLaInceput = FMasinaOtel.PierdereLaSfarsit = PierdereImplicitaOptimizare;
    FMasinaOtel.DiscDubla = true;
}

TBareDebitare::TMasina TBareDebitare::CitesteMasina(const TDataSet* Setari) {
    if (!Setari || !Setari->Active() || Setari->IsEmpty()) return {};
    return {.Exista = true,
            .GrosimeDisc = CitesteCampFloat(*Setari, u"Deb_GrosimeDisc"_s, 0),
            .PierdereLaInceput = CitesteCampInt(*Setari, u"Deb_PierdereLaInceput"_s, 0),
            .PierdereLaSfarsit = CitesteCampInt(*Setari, u"Deb_PierdereLaSfarsit"_s, 0),
            .DiscDubla = CitesteCampBool(*Setari, u"Deb_GrosimeDiscDubla"_s, false),
            .IndreaptaRest = CitesteCampBool(*Setari, u"Deb_IndreaptaRest"_s, false),
            .NrStoc = CitesteCampInt(*Setari, u"NrStoc"_s, 0),
            .NrSetariOpti = CitesteCampInt(*Setari, u"NrSetariOpti"_s, 0),
            .ExcludereProfile = CitesteCampInt(*Setari, u"ExcludereProfile"_s, 0)};
}

// Each result is cached under settings number, code and colour, because steels may be looked up
// with other settings than profiles. The key for settings 3 looks like "3#P1|ALB". The query
// ignores case but the key does not, so another spelling only costs a second query.
int TBareDebitare::LungMinCapeti(const QString& Cod, const QString& Culoare, int NrSetari) {
    if (NrSetari < 0) NrSetari = FMasina.NrSetariOpti;
    if (NrSetari <= 0) return 0;
    const QString cheie = QString::number(NrSetari) + u'#' + Cheie(Cod, Culoare);
    if (const auto citita = FLungMinCapeti.constFind(cheie); citita != FLungMinCapeti.cend()) return *citita;

    int lungime = 0;
    if (const QString tabel = TDateLoc::NumeTabelSetariOptiProfile(NrSetari); FDateLoc.TableExists(tabel)) {
        // A steel has no colour, which its row may hold as Null.
        TSqlQuery setari(&FDateLoc.ucDL);
        setari.Open(u"SELECT LungMinCapeti FROM "_s + tabel +
                        u" WHERE LOWER(Cod)=LOWER(:Cod) AND LOWER(COALESCE(Culoare, ''))=LOWER(:Culoare)"_s,
                    {u"Cod"_s, Cod, u"Culoare"_s, Culoare.isEmpty() ? u""_s : Culoare});
        lungime = setari.Fields(0).AsInteger();
    }
    // The 0 of an absent table is cached too, so it is not looked for again.
    return FLungMinCapeti[cheie] = lungime;
}

int TBareDebitare::RestDinStoc(const QString& Cod, const QString& Culoare, int LungBara) {
    const QString cheie = Cheie(Cod, Culoare);
    // Once a code and colour are known, the remembered value wins over the stock, whatever
    // LungBara is now. Without a stock the result is what SeteazaRestDinStoc stored, or 0.
    if (FMasina.NrStoc <= 0 || FLungRestDinStoc.contains(cheie)) return FLungRestDinStoc.value(cheie);

    int rest = 0;
    if (const QString tabel = TDateLoc::NumeTabelStocProfile(FMasina.NrStoc); FDateLoc.TableExists(tabel)) {
        TSqlQuery stoc(&FDateLoc.ucDL);
        stoc.Open(
            u"SELECT Lung FROM "_s + tabel +
                u" WHERE Cod=:Cod AND COALESCE(Culoare, '')=:Culoare AND (Bara='' OR Bara IS NULL) ORDER BY Lung"_s,
            {u"Cod"_s, Cod, u"Culoare"_s, Culoare.isEmpty() ? u""_s : Culoare});
        rest = stoc.Fields(0).AsInteger();
    }
    // A remnant as long as the bar or longer is not used: with bars of 6500, one of 6500 gives 0
    // and one of 6499 stays.
    return FLungRestDinStoc[cheie] = rest < LungBara ? rest : 0;
}

void TBareDebitare::SeteazaRestDinStoc(const QString& Cod, const QString& Culoare, int Valoare) {
    // The minimum is that of the machine's own settings. With a minimum of 300, 250 becomes 0 and
    // 300 is kept.
    FLungRestDinStoc[Cheie(Cod, Culoare)] = Valoare <= 0 || Valoare < LungMinCapeti(Cod, Culoare) ? 0 : Valoare;
}

void TBareDebitare::ScadeRestDinStoc(const QString& Cod, const QString& Culoare, int Lungime) {
    const QString cheie = Cheie(Cod, Culoare);
    // A remnant that was never looked up is left alone; storing a value here would keep
    // RestDinStoc from reading the stock. With 2000 known, a minimum of 300 and 1800 used, 200
    // remain and are stored as 0.
    if (FLungRestDinStoc.contains(cheie)) SeteazaRestDinStoc(Cod, Culoare, FLungRestDinStoc[cheie] - Lungime);
}

int TBareDebitare::NrBucatiDinBare(int LungBara, const TDimensiuni_DimDebGen& Dim, bool LaBara, const QString& Culoare,
                                   const QString& Cod) {
    if (LungBara <= 0 || Dim.LungP <= 0) return 1;
    // The usable length of one bar: its end losses go first, then a cut to straighten the remnant
    // if the machine does so, and for equal parts also the blade's width at both end angles.
    double util = LungBara - FMasina.PierdereLaInceput - FMasina.PierdereLaSfarsit;
    if (FMasina.IndreaptaRest) util -= GrosimeDisc();
    if (!LaBara)
        for (const double unghi : {Dim.UnghiA, Dim.UnghiB})
            util -= LatimeInUnghi(GrosimeDisc(), UnghiDeFierastrau(unghi));
    if (util <= 0) return 1;

    const int rest = LaBara ? std::max(RestDinStoc(Cod, Culoare, LungBara), 0) : 0;
    // Bar by bar, with a piece of 10000, 6400 usable and a remnant of 2000: 8000 / 6400 rounds up
    // to 2, and the remnant's own part makes 3. Rounding to six decimals first keeps an exact fit
    // from gaining a part through floating-point noise.
    const double parti = std::ceil(RotunjesteLa(-6, (Dim.LungP - rest) / util)) + (rest > 0);
    // The range is tested before the conversion to int. Outside it the piece counts as one part,
    // as with a remnant much longer than the piece, where the quotient is negative.
    return parti >= 1 && parti <= NrMaximDeParti ? int(parti) : 1;
}

std::optional<TParametriImpartireOtel> TBareDebitare::ParametriImpartireOtel(const TCodOtelDXF& Otel) {
    // The longest of the three bar lengths counts; they are multiplied by 1000 to get mm, so 6.5
    // gives 6500.
    const int lungBara = TruncDupaRotunjire(std::max({Otel.LungBara, Otel.LungBara2, Otel.LungBara3}) * 1000);
    if (lungBara <= 0) return {};
    const int capat = LungMinCapeti(Otel.Cod, {}, FMasinaOtel.NrSetariOpti);
    return TParametriImpartireOtel{.LungBara = lungBara,
                                   .PierdereLaInceput = FMasinaOtel.PierdereLaInceput,
                                   .PierdereLaSfarsit = FMasinaOtel.PierdereLaSfarsit,
                                   .GrosimeDisc = FMasinaOtel.GrosimeDisc,
                                   .DiscDubla = FMasinaOtel.DiscDubla,
                                   .LungMin =
                                       Otel.ImpartPrInDebLaBara_LungMin < 1 ? capat : Otel.ImpartPrInDebLaBara_LungMin,
                                   .LungMinCapat = capat};
}

QString TBareDebitare::ImparteOtel(const TCodOtelDXF& Otel, double Lung, int NrBuc, double Unghi1, double Unghi2,
                                   TTipProfilSimplu Tip) {
    auto parametri = Lung > 0 && NrBuc > 0 ? ParametriImpartireOtel(Otel) : std::nullopt;
    if (!parametri) return {};
    parametri->Unghi1 = UnghiDeFierastrau(Unghi1);
    parametri->Unghi2 = UnghiDeFierastrau(Unghi2);

    // The steels of profiles that the machine refuses are cut elsewhere, from bars of their own.
    const bool exclus = ExcludereProfilDupaTip(FMasina.ExcludereProfile, Tip);
    // The prefix gives refused profiles a separate running bar, so that their steels never use up
    // what the others left.
    const QString cheie = (exclus ? u"EX|"_s : QString()) + Cheie(Otel.Cod, Otel.SufixCod);
    // -1 stands for a steel of which nothing has been divided yet in this run.
    double consumBara = FLungRestOtel.value(cheie, -1);
    std::vector<TImpartireLaBara> impartiri;
    // ImparteOtelLaBara takes consumBara by turns, so each steel starts where the one before it
    // ended. The value is stored after the loop and carries over to the next call with the same
    // key.
    for (int i = 0; i < NrBuc; ++i) impartiri.push_back(ImparteOtelLaBara(*parametri, consumBara, Lung));
    FLungRestOtel[cheie] = consumBara;
    return TextImpartireLaBara(impartiri);
}
