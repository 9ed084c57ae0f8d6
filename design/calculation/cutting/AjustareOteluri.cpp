// Applies the length adjustments of a profile's steels.
#include "design/calculation/cutting/AjustareOteluri.h"

#include "KSComponents/text/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "platform/base/Formate.h"

namespace {

// Drops the steels that adjustment leaves without length, closes the gaps in the list, then
// applies the first remaining steel's adjustment to the shared dimensions. CodO, FAjustari and
// FCazut run in parallel by index until Compacteaza shortens the first two. From then on FCazut no
// longer matches, so Ramane must not be called. The final check of the end distances relies on the
// dimensions already being changed.
class TAjustare : TOteluriDeAjustat {
public:
    TAjustare(const TOteluriDeAjustat& oteluri, const IFunctiiNV& functii, const TNVTrsStringsV2& rs)
        : TOteluriDeAjustat(oteluri), FFunctii(functii), FRS(rs), FCazut(CodO.size()) {
        for (const TCodOtelDXF& otel : CodO) FAjustari.push_back(AjustareInDoua(otel.AjustareLungime, LaIntreg));
    }

    std::optional<std::vector<TAjustareOtel>> Executa() {
        // Without any adjustment the length check is skipped and only excluded steels are removed.
        // The result is then an empty list, whereas no value at all means that no steel is left.
        const bool areAjustari = !std::ranges::all_of(FAjustari, &TAjustareOtel::EsteZero);
        if (areAjustari && !ScoateCeleFaraLungime())
            CodO.clear();
        else
            Compacteaza();
        if (CodO.empty()) return {};
        if (!areAjustari) return std::vector<TAjustareOtel>();
        AplicaConducatorul();
        VerificaCotele();
        return FAjustari;
    }

private:
    double Rotunjit(double x) const { return RotunjesteLa2ZecimaleSauIntreg(LaIntreg, x); }
    int Numar() const { return int(CodO.size()); }
    bool Ramane(int i) const { return !FCazut[i] && !(FaraCeleExcluse && CodO[i].ExDebitare); }

    // Returns the nearest steel above steel i that passes the test, or -1.
    template <class TTest>
    int Stramos(int i, TTest test) const {
        // The step limit ends the climb even if parent indexes form a circle.
        for (int pas = 0; pas < Numar(); ++pas) {
            const int parinte = CodO[i].IndexParinte;
            if (parinte < 0 || parinte >= Numar() || parinte == i) break;
            if (test(parinte)) return parinte;
            i = parinte;
        }
        return -1;
    }

    void MarcheazaCeleFaraLungime() {
        for (int i = 0; i < Numar(); ++i) {
            // Dim.LungO does not yet contain the leader's own adjustment here, so each steel adds
            // its full total. Length 100 with a total of -100 gives 0, and the steel falls.
            const double lungime = Rotunjit(Dim.LungO + FAjustari[i].Total());
            if (FCazut[i] || lungime > 0) continue;
            FCazut[i] = true;
            AdaugaMesajDebitare(Nod, FRS.rsXArmaturaXNuSePuneLungimeX,
                                {Apelant, CodO[i].Cod, FloatInText(lungime, FormatSettings())});
        }
        // Whatever hangs below a fallen steel falls too, without a message of its own. One pass is
        // enough, because Stramos climbs the whole chain.
        for (int i = 0; i < Numar(); ++i)
            if (Stramos(i, [&](int parinte) { return FCazut[parinte]; }) >= 0) FCazut[i] = true;
    }

    // A new leader brings its own deviations, so the lengths are checked again. Returns whether a steel remains.
    bool ScoateCeleFaraLungime() {
        // Fallen steels stay fallen, so later rounds repeat no message and the leader can only
        // move down the list, which ends the loop.
        for (;;) {
            MarcheazaCeleFaraLungime();
            int primul = 0;
            while (primul < Numar() && !Ramane(primul)) ++primul;
            if (primul == Numar()) return false;
            if (Conducator == -1 || Conducator == primul) return true;

            Conducator = primul;
            // Both lengths restart from the raw values, since the current ones may carry the
            // previous leader's deviations.
            Dim.LungO = CuDeviatii(LungOBruta);
            LungO_Nerotunjit = CuDeviatii(LungO_NerotunjitBruta);
            if (Dim.LungO <= 0) return false;
        }
    }

    double CuDeviatii(double lungime) const {
        const TCodOtelDXF& otel = CodO[Conducator];
        FFunctii.AdaugaDeviatiiDebitare(lungime, otel.DeviatieDebitareMMperM, otel.DeviatieDebitare, false);
        return Rotunjit(lungime);
    }

    void Compacteaza() {
        std::vector<int> indexNou(CodO.size());
        // With steel 1 of three dropped, the new indexes are 0, -1, 1.
        for (int i = 0, urmatorul = 0; i < Numar(); ++i) indexNou[i] = Ramane(i) ? urmatorul++ : -1;

        TArrayOfTCodOtelDXF ramase;
        std::vector<TAjustareOtel> ajustari;
        for (int i = 0; i < Numar(); ++i) {
            if (!Ramane(i)) continue;
            // A steel whose parent was dropped is attached to the nearest ancestor that stays, or
            // becomes a root with -1.
            const int parinte = Stramos(i, [&](int stramos) { return Ramane(stramos); });
            ramase.push_back(CodO[i]);
            ramase.back().IndexParinte = parinte < 0 ? -1 : indexNou[parinte];
            ajustari.push_back(FAjustari[i]);
        }
        CodO = std::move(ramase);
        FAjustari = std::move(ajustari);
    }

    void AplicaConducatorul() {
        // Needs a non-empty list, which Executa ensures by returning earlier.
        const TAjustareOtel& ajustare = FAjustari.front();
        Dim.LungO += ajustare.Total();
        LungO_Nerotunjit += ajustare.Total();
        // Lengthening an end brings it closer to the profile's end: a distance of 10 with A = 4
        // becomes 6.
        Dim.C_OtelA -= ajustare.A;
        Dim.C_OtelB -= ajustare.B;
        // A handle position of 0 is left alone; any other shifts with the end it is measured from.
        if (CotaManerO != 0) CotaManerO += CotaManerODinCapatB ? ajustare.B : ajustare.A;
    }

    // Warns of a steel that was lengthened beyond the end of its profile.
    void VerificaCotele() const {
        constexpr double toleranta = 0.005;
        for (int i = 0; i < Numar(); ++i) {
            const TAjustareOtel& ajustare = FAjustari[i];
            // The leader's share is added back first, as AplicaConducatorul has already subtracted
            // it. Distance 6 after a leader with A = 4, for a steel with A = 12, gives 6 + 4 - 12
            // = -2 and a warning.
            const double cotaA = Dim.C_OtelA + (FAjustari.front().A - ajustare.A);
            const double cotaB = Dim.C_OtelB + (FAjustari.front().B - ajustare.B);
            if ((ajustare.A > 0 && cotaA < -toleranta) || (ajustare.B > 0 && cotaB < -toleranta))
                AdaugaMesajDebitare(
                    Nod, FRS.rsXArmaturaXCotaOtelNegativaX,
                    {Apelant, CodO[i].Cod, FloatInText(RotunjesteLa(-2, std::min(cotaA, cotaB)), FormatSettings())});
        }
    }

    const IFunctiiNV& FFunctii;
    const TNVTrsStringsV2& FRS;
    std::vector<TAjustareOtel> FAjustari;
    std::vector<bool> FCazut;
};

} // namespace

std::optional<std::vector<TAjustareOtel>> AjusteazaLungimiOtel(TOteluriDeAjustat Oteluri, const IFunctiiNV& Functii,
                                                               const TNVTrsStringsV2& RS) {
    // An empty input counts as success; Executa would report it as no steel left.
    if (Oteluri.CodO.empty()) return std::vector<TAjustareOtel>();
    return TAjustare(Oteluri, Functii, RS).Executa();
}
