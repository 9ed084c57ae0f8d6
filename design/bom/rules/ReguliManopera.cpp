// Rules that add labour: in minutes at the hourly cost, or in pieces where the labour has a direct cost. Several of
// them choose among the codes of their call by the form of the profile's ends.
#include "design/bom/rules/Regula.h"

#include "KSComponents/geometry/Geometrie.h"
#include "KSComponents/text/Expresii.h"
#include "design/bom/rules/MasuriPozitie.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/shape/Sprosuri.h"

namespace {

// Turns labour calls from the catalogue into consumption articles. A rule checks its parameters,
// has Manopera look the code up and learns from it the unit and the minutes or piece per unit,
// then works out a quantity from the current side (ILatura), bar (IImpartLat), opening or window
// and passes it to AdaugaManopera. Rules about ends first choose a code per end and go through
// AdaugaPeCapete, which joins equal codes. A rule that does not apply, or whose parameters fail,
// returns without adding. ReguliManopera, at the end, ties the methods to the names used in calls.
constexpr double Toleranta = 0.2; // degrees

bool EsteDrept(double unghi) { return std::abs(unghi - 90) <= Toleranta; }
// The looser test, for cutting, welding and regular profiles. The codes of "MT" that count angled
// ends of a side use EsteDrept, so a mitred corner is usual here and angled there.
bool EsteObisnuit(double unghi) { return Unghi45sau90(unghi, Toleranta); }

// The end of a bar is cut square, in one plane.
bool Capat1Drept(const TImpartLat& b) {
    // The angle alone is not enough: an end cut to a point can still report a square angle. The
    // right, middle and left points of the end must also lie on one line.
    return b.Unghi1TaiereEste90sau270(Toleranta) &&
           PuncteColiniare({b.X1drT, b.Y1drT}, {b.X1T, b.Y1T}, {b.X1stT, b.Y1stT});
}

bool Capat2Drept(const TImpartLat& b) {
    return b.Unghi2TaiereEste90sau270(Toleranta) &&
           PuncteColiniare({b.X2drT, b.Y2drT}, {b.X2T, b.Y2T}, {b.X2stT, b.Y2stT});
}

// ---- The codes that "MT" knows by name. Each gives a factor for the quantity; 0: the labour does not apply. ----

int CapeteInUnghi(const TLegaturi& L) {
    // A bar wins over a side, and the two negated tests add up to 0, 1 or 2. For a side, the
    // corner at its start has its own FUnghi and the corner at its end has that of the next side,
    // so corners of 90 and 135 degrees give 1. With neither, the 0 reads as "no angled end", and
    // M02 and M03 apply.
    if (L.IImpartLat) return !Capat1Drept(*L.IImpartLat) + !Capat2Drept(*L.IImpartLat);
    return L.ILatura ? !EsteDrept(L.ILatura->FUnghi) + !EsteDrept(L.ILatura->FLDr->FUnghi) : 0;
}

// Of a bar: ends that are neither straight nor on an arch.
int CapeteProfilate(const TLegaturi& L) {
    if (!L.IImpartLat) return 0;
    // An arched bar counts with both ends, however they are cut.
    if (L.IImpartLat->AreBolta()) return 2;
    // Ends on a curved profile are left out because M95 counts those separately.
    return (!Capat1Drept(*L.IImpartLat) && !L.ProfilCurbatInt1()) +
           (!Capat2Drept(*L.IImpartLat) && !L.ProfilCurbatInt2());
}

// The corner at the profile's start is welded, at a right angle or not as asked.
bool ColtSudat(const TLegaturi& L, bool drept) {
    // For an additional profile the corner counts only if welding is set at its start and the list
    // before it has a visible profile. Otherwise the result is false for both values of "drept",
    // so neither M05 nor M89 applies.
    if (L.IPrSupLat) {
        const TProfileSupLatura* lista = L.ILatura ? L.ILatura->FProfileSupLatura.get() : nullptr;
        if (!L.IPrSupLat->FSuduraSt || !lista || !lista->FPrSupSt || lista->FPrSupSt->NrProfileVizibile() == 0)
            return false;
    }
    // Without a side the corner passes as a right one: M05 applies and M89 does not.
    return (!L.ILatura || EsteDrept(L.ILatura->UnghiCuLatSt())) == drept;
}

bool ImbinareColt(const TLegaturi& L, int tip) { return L.IFereastra && L.IFereastra->TipImbColt() == tip; }

// MT compares its code with these lists exactly as written. A code in none of them keeps the
// factor 1. Lambdas that return a condition give 1 for true, the others give a count that
// multiplies the labour.
const struct {
    QStringList Coduri;
    int (*Factor)(const TLegaturi&);
    // When set, the factor is 0 for a labour paid by the minute, whatever the profile looks like.
    bool DoarCuCostDirect = false;
} CoduriSpeciale[] = {
    {{u"M83"_s, u"M84"_s, u"M85"_s}, [](const TLegaturi& L) -> int { return L.ProfilCurbat(); }, true},
    {{u"M86"_s, u"M87"_s, u"M88"_s}, [](const TLegaturi& L) -> int { return L.ProfilCurbat(); }},
    {{u"M83C"_s, u"M84C"_s, u"M85C"_s},
     [](const TLegaturi& L) -> int {
         return L.ILatura && (L.ILatura->BoltaCuplataCuLatSt() || L.ILatura->BoltaCuplataCuLatDr());
     }},
    {{u"M02"_s, u"M03"_s}, [](const TLegaturi& L) -> int { return CapeteInUnghi(L) == 0; }},
    {{u"M92"_s}, [](const TLegaturi& L) -> int { return L.IImpartLat ? CapeteInUnghi(L) : CapeteInUnghi(L) >= 1; }},
    {{u"M93"_s}, [](const TLegaturi& L) -> int { return CapeteInUnghi(L) == 1; }},
    {{u"M94"_s}, [](const TLegaturi& L) -> int { return CapeteInUnghi(L) == 2; }},
    {{u"M19U"_s}, [](const TLegaturi& L) -> int { return CapeteInUnghi(L) >= 1; }},
    {{u"M05"_s}, [](const TLegaturi& L) -> int { return ColtSudat(L, true); }},
    {{u"M89"_s}, [](const TLegaturi& L) -> int { return ColtSudat(L, false); }},
    {{u"M10"_s}, [](const TLegaturi& L) -> int { return CapeteProfilate(L) == 0; }},
    {{u"M90"_s}, [](const TLegaturi& L) -> int { return CapeteProfilate(L) == 1; }},
    {{u"M91"_s}, [](const TLegaturi& L) -> int { return CapeteProfilate(L) == 2; }},
    {{u"M95"_s}, [](const TLegaturi& L) -> int { return L.ProfilCurbatInt1() + L.ProfilCurbatInt2(); }},
    {{u"M96"_s}, [](const TLegaturi& L) -> int { return ImbinareColt(L, 1); }}, // wood look
    {{u"M98"_s}, [](const TLegaturi& L) -> int { return ImbinareColt(L, 2); }}, // without deburring
    {{u"M97"_s},
     [](const TLegaturi& L) -> int { return L.ILatura && L.ILatura->FProfil.C_BuzaBaza > L.ILatura->FProfil.C_Buza; }},
};

// A row of a labour table.
struct TManopera {
    TArticolConsum Articol;
    QString Aplicare; // what one unit is, in lower case
    bool CostDirect;
    // AdaugaManopera multiplies the units by this, so a rule need not know how the labour is paid.
    double PeUnitate; // minutes, or one piece

    // Both spellings of the metre occur. Manopera has already lowered the text, so the table may
    // hold "ML".
    bool LaMetru() const { return Aplicare == u"ml"_s || Aplicare == u"m"_s; }
};

// The labour codes of a profile's two ends; an empty one adds nothing.
struct TCoduriCapete {
    // The default for the second end matters: TCoduriCapete{code} stands for one operation that
    // covers both ends.
    QString Capat1{}, Capat2{};
};

// The public methods are the rules; the private ones find labour, choose codes and add quantities.
// The methods hold no data of their own between calls.
class TReguliManopera : public TRegula {
public:
    using TRegula::TRegula;

    // (code, optional expression over "Length")
    void MT() {
        if (!UnulSauDoiParametri()) return;
        const auto manopera = Manopera(Param[0]);
        if (!manopera) return;
        // The expression sees the length undivided, in the millimetres that the metre units below
        // divide by 1000. A missing second parameter means 1; a text that cannot be evaluated is
        // reported and nothing is added.
        const auto numar =
            Param.size() == 1 ? 1.0 : EvalueazaExpresieCuVariabile(Param[1], {u"Length"_s}, {L.ILungime});
        if (!numar) return L.Eroare(RS.rsExpresieEronataLaAccesorii, {ApelantCuRegula(), Param[1]});

        // The factor is replaced, not multiplied, so a code should stand in one row of the table;
        // in two, the later would win.
        int factor = 1;
        for (const auto& special : CoduriSpeciale)
            if (special.Coduri.contains(Param[0]))
                factor = special.DoarCuCostDirect && !manopera->CostDirect ? 0 : special.Factor(L);
        // Metres, pieces or plain count, by the labour's unit. With ICant 2, ILungime 1500 and
        // unit "ml" there are 3 units; at factor 2 and 4 minutes per unit that makes 24 minutes.
        const double unitati = manopera->LaMetru()              ? L.ICant * L.ILungime / 1000
                               : manopera->Aplicare == u"buc"_s ? L.INrBuc
                                                                : L.ICant;
        if (factor > 0) AdaugaManopera(*manopera, *numar * unitati * factor, L.INrBuc);
    }

    // Installation: (code, optional factor)
    void MM() {
        // A position without installation ends here, before the parameters are checked, so wrong
        // calls are reported only where installation is on.
        if (!L.swCuMontaj || !UnulSauDoiParametri()) return;
        const auto manopera = Manopera(Param[0], L.TabLeg.cdsManoperaMontaj);
        auto numar = manopera ? RealSau(1, 1) : std::nullopt;
        if (!numar) return;
        TObjComanda* pozitie = L.FereastraSauPanou();
        if (manopera->Aplicare == u"per"_s) *numar *= L.IPerimetru / 1000;
        // Without a window or panel the area is 0, so the labour is still added, with quantity 0.
        if (manopera->Aplicare == u"mp"_s) *numar *= pozitie ? pozitie->SuprafataTamplarieMPBrutTotal() : 0;
        if (manopera->LaMetru()) *numar *= L.ILungime / 1000;
        // This comes on top of the unit: M21 is also multiplied by the number of windows in the
        // panel.
        if (Param[0] == u"M21"_s) *numar *= L.INrFerestreInPanou;
        // A labour per perimeter with factor 2, a perimeter of 5200 mm and 3 pieces gives 5.2 * 2
        // * 3 = 31.2 units.
        AdaugaManopera(*manopera, *numar * L.INrBuc, L.INrBuc);
    }

    // Glass: (code, optional factor)
    void MG() {
        if (!UnulSauDoiParametri()) return;
        const auto manopera = Manopera(Param[0]);
        auto numar = manopera ? RealSau(1, 1) : std::nullopt;
        if (!numar) return;
        // A pane of 1000 by 1500 mm has 5 m of perimeter or 1.5 m2 of area. Other units, the metre
        // included, leave the factor as it is, to be multiplied by ICant.
        if (manopera->Aplicare == u"per"_s) *numar *= (2 * L.IWidthGeam + 2 * L.IHeightGeam) / 1000;
        if (manopera->Aplicare == u"mp"_s) *numar *= L.IWidthGeam * L.IHeightGeam / 1'000'000;
        AdaugaManopera(*manopera, *numar * L.ICant, *numar * L.ICant);
    }

    // Welding: (all four corners at once, a usual corner, another corner, largest size, optional smallest size)
    void MSudura4() {
        // Shares are per end and this rule runs for one profile at a time. Four sides with two
        // ends at 0.125 make one weld for the whole frame; at 0.5, the two ends that meet in a
        // corner make one weld.
        const auto limite = Limite();
        if (!limite || !L.IOchi) return;
        // A corner has two ends, four corners at once have eight.
        AdaugaPeCapete(CoduriSudura(*L.IOchi, *limite),
                       [&](const QString& cod) { return cod == Param[0] ? 0.125 : 0.5; });
    }

    // Cutting: (both ends at once, a usual end, another end, largest length, optional smallest length)
    void MDebTC2_1U() {
        const auto limite = Limite();
        if (!limite) return;
        // These values hold when the element is neither side nor bar: both ends are then cut at
        // once, with no check of the length.
        bool obisnuit1 = true, obisnuit2 = true, deodata = true;
        if (const TLatura* latura = L.ILatura) {
            // An arch makes both ends unusual, whatever their angles.
            obisnuit1 = latura->NuAreBolta() && EsteObisnuit(latura->UnghiDebitareSt(false));
            obisnuit2 = latura->NuAreBolta() && EsteObisnuit(latura->UnghiDebitareDr(false));
            deodata = limite->Cuprind(L.ILungime) && obisnuit1 && obisnuit2;
        } else if (const TImpartLat* b = L.IImpartLat) {
            // The end must meet the same side on its left and right edge; an end that reaches into
            // a corner touches two.
            const bool simplu1 = b->NuAreBolta() && b->LatInt1StT == b->LatInt1DrT;
            // The first end is judged by Unghi1Bandou when it is priced alone and by its cutting
            // angle when both are cut at once, so it can be usual here and still rule out the
            // single cut.
            obisnuit1 = simplu1 && EsteObisnuit(b->Unghi1Bandou());
            obisnuit2 = b->NuAreBolta() && b->LatInt2StT == b->LatInt2DrT && b->Unghi2TaiereEste45sau90(Toleranta);
            deodata = limite->Cuprind(L.ILungime) && simplu1 && b->Unghi1TaiereEste45sau90(Toleranta) && obisnuit2;
        }
        // Cutting at once fills one code, so it counts once for both ends. If the length is out of
        // range, two usual ends give Param[1] twice; one usual and one other end give Param[1] and
        // Param[2] once each.
        AdaugaPeCapete(deodata ? TCoduriCapete{Param[0]}
                               : TCoduriCapete{Param[obisnuit1 ? 1 : 2], Param[obisnuit2 ? 1 : 2]});
    }

    // Cutting a bar: (a plain end, another end)
    void MDebBnd1U() {
        if (!NrParametri(2)) return;
        const TImpartLat* b = BandouInForma();
        // In a regular opening, or without a bar, both ends are taken as plain and their geometry
        // is not looked at.
        if (!b) return AdaugaPeCapete({Param[0], Param[0]});
        const bool simplu1 =
            b->NuAreBolta() && b->Unghi1TaiereEste90sau270(Toleranta) && b->LatInt1StT == b->LatInt1DrT;
        const bool simplu2 =
            b->NuAreBolta() && b->Unghi2TaiereEste90sau270(Toleranta) && b->LatInt2StT == b->LatInt2DrT;
        AdaugaPeCapete({Param[simplu1 ? 0 : 1], Param[simplu2 ? 0 : 1]});
    }

    // Milling a bar: (a plain end, an angled end, an end on an arch)
    void MFrezareBnd() {
        if (!NrParametri(3)) return;
        const TImpartLat* b = BandouInForma();
        if (!b) return AdaugaPeCapete({Param[0], Param[0]});
        // An arch at either edge decides first, then the square cut on a single side; what is left
        // counts as angled.
        const auto cod = [&](const TLatura* stanga, const TLatura* dreapta, bool drept) {
            return Param[Boltita(stanga) || Boltita(dreapta) ? 2 : drept && stanga == dreapta ? 0 : 1];
        };
        AdaugaPeCapete({cod(b->LatInt1StT, b->LatInt1DrT, b->Unghi1TaiereEste90sau270(Toleranta)),
                        cod(b->LatInt2St, b->LatInt2Dr, b->Unghi2TaiereEste90sau270(Toleranta))});
    }

    // (code and quantity for a regular profile, the same for an irregular one)
    void MRegNereg() {
        // An empty code is allowed and needs no quantity. Both pairs are checked although one is
        // used, so a bad number stops the rule for regular and irregular profiles alike.
        if (!NrParametri(4) || (!Param[0].isEmpty() && !Real(1)) || (!Param[2].isEmpty() && !Real(3))) return;
        const int pereche = ProfilRegulat() ? 0 : 2;
        AdaugaPeElement(Param[pereche], TextPunctInFloat(Param[pereche + 1]));
    }

    // (measure of the window or panel, code, optional factor)
    void MLObj() {
        const auto factor = ParametriIntre(2, 3) ? RealSau(2, 1) : std::nullopt;
        // Each step runs only if the one before gave a value, so one failed call does not report
        // further errors.
        const auto manopera = factor ? Manopera(Param[1]) : std::nullopt;
        if (!manopera) return;
        const auto masura = MasuraPozitiei(L, Param[0], TCititorMasuri::MLObj);
        if (!masura) return L.Eroare(u"%s: MLObj(%s?"_s, {L.IApelant, Param[0]});
        AdaugaManopera(*manopera, *factor * *masura * L.ICant, *factor * *masura * L.ICant);
    }

    // Glazing bars: (code)
    void MSp() {
        // The parameter count is tested last, so a wrong call stays silent in openings without
        // glazing bars.
        if (!L.IOchi || !L.IOchi->FSprosuri || !NrParametri(1)) return;
        static const QStringList peBucata = {u"MSp01"_s, u"MSp10"_s, u"MSp11"_s, u"MSp12"_s};
        const TSprosuri& sprosuri = *L.IOchi->FSprosuri;
        const QString& cod = Param[0];
        // Pieces, ends or crossings, by code; an opening with 4 ends at the edge and 2 in the air
        // gives 6 for MSp02. Other codes count once per element.
        const int numar = peBucata.contains(cod) ? sprosuri.NrBucatiSprosuri()
                          : cod == u"MSp02"_s    ? sprosuri.NrCapetiLaMargine() + sprosuri.NrCapetiInAer()
                          : cod == u"MSp03"_s    ? sprosuri.NrIntersectiiCruce() + sprosuri.NrIntersectiiTeu()
                                                 : 1;
        AdaugaPeElement(cod, numar);
    }

private:
    struct TLimiteMasina {
        int Minim, Maxim;
        // Both limits are included: with 300 and 2500, a length of 2500 fits and 2500.5 does not.
        bool Cuprind(double dimensiune) const { return dimensiune >= Minim && dimensiune <= Maxim; }
    };

    bool UnulSauDoiParametri() const {
        if (Param.size() == 1 || Param.size() == 2) return true;
        L.Eroare(RS.rsXFunctiaXNecesita1Sau2Parametrii, {L.IApelant, Nume});
        return false;
    }

    // The largest size comes before the smallest because the smallest may be left out.
    std::optional<TLimiteMasina> Limite() const {
        const auto maxim = ParametriIntre(4, 5) ? Intreg(3) : std::nullopt;
        // The 0 becomes an optional that holds a value, so a missing smallest size passes the test
        // below, while one that cannot be read fails it.
        const auto minim = maxim && Param.size() == 5 ? Intreg(4) : 0;
        return maxim && minim ? std::optional(TLimiteMasina{*minim, *maxim}) : std::nullopt;
    }

    std::optional<TManopera> Manopera(const QString& cod) const { return Manopera(cod, L.TabLeg.cdsManopera); }

    std::optional<TManopera> Manopera(const QString& cod, TKSClientDataSet* tabel) const {
        // The search leaves the table on the labour's row, and the reads below depend on that
        // position.
        if (!CautaCheia(tabel, {cod})) {
            LipsesteArticolul(cod);
            return {};
        }
        TArticolConsum articol{.Pozitie = L.IPoz,
                               .Produs = L.IProdus,
                               .Cod = cod,
                               .Denumire = ValoareCampText(*tabel, u"Denumire"_s),
                               .TabelOrigine = tabel};
        const QString aplicare = CitesteCampText(*tabel, u"Aplicare"_s).toLower();
        // A direct cost above zero wins over the minutes: one unit is then one piece at that price
        // and in its own currency.
        if (const double direct = CitesteCampFloat(*tabel, u"CostDirect"_s, 0); direct > 0) {
            articol.UM = u"buc"_s;
            articol.PretCuTaxe = direct;
            articol.Valuta = CitesteCampText(*tabel, u"ValutaCostDirect"_s);
            return TManopera{articol, aplicare, true, 1};
        }
        const double peOra = CitesteCampFloat(*tabel, u"CostOraMunca"_s, 0);
        articol.UM = u"min"_s;
        // The row's hourly cost comes first, then the general one. Price and currency must be
        // chosen by the same test, or one source's amount would carry the other's currency. A cost
        // of 90 per hour becomes 1.5 per minute.
        articol.PretCuTaxe = (peOra > 0 ? peOra : L.CostOraMunca) / 60;
        articol.Valuta = peOra > 0 ? CitesteCampText(*tabel, u"ValutaOraMunca"_s) : L.ValutaOraMunca;
        return TManopera{articol, aplicare, false, CitesteCampFloat(*tabel, u"Minute"_s, 0)};
    }

    void AdaugaManopera(const TManopera& manopera, double unitati, double nrBuc) const {
        Adauga(manopera.Articol, unitati * manopera.PeUnitate, nrBuc);
    }

    void AdaugaPeElement(const QString& cod, double numar) const {
        // An empty code means "no labour here" and is skipped quietly; a code that is not in the
        // table is reported by Manopera.
        const auto manopera = cod.isEmpty() ? std::nullopt : Manopera(cod);
        if (manopera) AdaugaManopera(*manopera, numar * L.ICant, numar * L.ICant);
    }

    void AdaugaPeCapete(
        const TCoduriCapete& coduri,
        const std::function<double(const QString&)>& peCapat = [](const QString&) { return 1.0; }) const {
        // Equal codes are added once with the double quantity instead of as two entries. Two empty
        // codes end here too and add nothing.
        if (coduri.Capat1 == coduri.Capat2) return AdaugaPeElement(coduri.Capat1, 2 * peCapat(coduri.Capat1));
        AdaugaPeElement(coduri.Capat1, peCapat(coduri.Capat1));
        AdaugaPeElement(coduri.Capat2, peCapat(coduri.Capat2));
    }

    // Only ends that meet the same profile are welded.
    TCoduriCapete CoduriSudura(TOchi& ochi, const TLimiteMasina& limite) const {
        const bool dreptunghi = ochi.FormaEsteDreptunghi();
        // One profile all round lets the frame be welded at once, provided both width and height
        // fit the machine; otherwise its corners are priced as usual ones.
        if (dreptunghi && ochi.ToateLaturileAuAcelasiProfil(false, false)) {
            const QString& cod = Param[limite.Cuprind(ochi.FWidth) && limite.Cuprind(ochi.FHeight) ? 0 : 1];
            return {cod, cod};
        }
        if (const TLatura* latura = L.ILatura) {
            const auto cod = [&](const TLatura& vecina, double unghi) {
                if (vecina.FProfil.Cod != latura->FProfil.Cod) return QString();
                // In a rectangle the corners are usual without testing the angle. Elsewhere an
                // arch on either of the two sides makes the corner another one.
                return Param[dreptunghi || (EsteObisnuit(unghi) && latura->NuAreBolta() && vecina.NuAreBolta()) ? 1
                                                                                                                : 2];
            };
            // The corner at the end takes its angle from the next side, as in CapeteInUnghi.
            return {cod(*latura->FLSt, latura->FUnghi), cod(*latura->FLDr, latura->FLDr->FUnghi)};
        }
        // Without a side the neighbours are known only by position, which works in a rectangle
        // alone.
        if (!dreptunghi || L.IPozitie == ppNu) return {};
        const auto cod = [&](TPozitieProfilSDSJ vecina) {
            return ochi.PrLat_Cod(vecina) == L.IProfil.Cod ? Param[1] : QString();
        };
        // A horizontal profile meets the left and right ones, a vertical profile the top and
        // bottom ones.
        const bool orizontal = L.IPozitie == ppSus || L.IPozitie == ppJos;
        return {cod(orizontal ? ppSt : ppSus), cod(orizontal ? ppDr : ppJos)};
    }

    const TImpartLat* BandouInForma() const { return L.IOchi && L.IOchi->FFormaNereg ? L.IImpartLat : nullptr; }

    bool ProfilRegulat() const {
        if (const TLatura* latura = L.ILatura)
            return latura->NuAreBolta() && EsteObisnuit(latura->FUnghi) && EsteObisnuit(latura->FLDr->FUnghi);
        // An element that is neither side nor bar counts as regular.
        const TImpartLat* b = L.IImpartLat;
        return !b || (b->NuAreBolta() && b->Unghi1TaiereEste45sau90(Toleranta) &&
                      b->Unghi2TaiereEste45sau90(Toleranta) && b->LatInt1StT == b->LatInt1DrT);
    }
};

} // namespace

// The texts are the names by which calls find the methods, so changing one breaks the catalogue
// texts that use it.
TReguli ReguliManopera() {
    using T = TReguliManopera;
    return {
        Regula(u"MT"_s, &T::MT),
        Regula(u"MM"_s, &T::MM),
        Regula(u"MG"_s, &T::MG),
        Regula(u"MSudura4"_s, &T::MSudura4),
        Regula(u"MDebTC2_1U"_s, &T::MDebTC2_1U),
        Regula(u"MDebBnd1U"_s, &T::MDebBnd1U),
        Regula(u"MFrezareBnd"_s, &T::MFrezareBnd),
        Regula(u"MRegNereg"_s, &T::MRegNereg),
        Regula(u"MLObj"_s, &T::MLObj),
        Regula(u"MSp"_s, &T::MSp),
    };
}
