// The performance values of a position that the catalogue's tables give: sound insulation, light values, and the
// parameters of its typology.
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "design/calculation/performance/CalculareTransmitanta.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FerestrelePozitiei.h"

namespace {

// Returns the window's value for that of its glass: of the row with that key, else the nearest below, else the first.
// Nothing when the table is missing or empty. Its columns are the name followed by "Termopan" and by "Fereastra".
std::optional<int> ValoareaFerestrei(TFolderCache& cache, const QString& fisier, const QString& marime, int cheie) {
    TKSClientDataSet tabel;
    cache.OpenTable(tabel, fisier + u".cds"_s, true);
    if (!tabel.Active()) return {};
    // The walk below relies on ascending glass values.
    tabel.SetIndexFieldNames(marime + u"Termopan"_s);
    const TField &aGeamului = tabel.FieldByName(marime + u"Termopan"_s),
                 &aFerestrei = tabel.FieldByName(marime + u"Fereastra"_s);
    std::optional<int> valoare;
    for (tabel.First(); !tabel.Eof(); tabel.Next()) {
        // With rows 30→33, 35→36 and 40→39, key 37 gives 36, key 45 gives 39, and key 25 gives 33
        // because the first row is taken whatever its key.
        if (!valoare || aGeamului.AsInteger() <= cheie) valoare = aFerestrei.AsInteger();
        // Among rows with exactly the key sought, the first one decides.
        if (aGeamului.AsInteger() >= cheie) break;
    }
    return valoare;
}

// Larger windows insulate less: dB to take off.
int CorectieDeSuprafata(double suprafataMP) {
    // The limits belong to the lower step: 2.7 m² takes off nothing, 3.6 m² takes off 1 dB, and
    // anything above 4.6 m² takes off 3.
    return suprafataMP <= 2.7 ? 0 : suprafataMP <= 3.6 ? 1 : suprafataMP <= 4.6 ? 2 : 3;
}

struct TCoduriTipologie {
    int FaraStulp, CuStulp;
};

const std::pair<TSetModDeschidere, TCoduriTipologie> TipologiiDupaDeschidere[] = { // the first that applies counts
    {{mdCBD, mdCBS}, {5, 9}},
    {{mdPVT}, {8, 8}},
    {{mdPVTVS, mdPVTVD}, {24, 24}},
    {{mdCRD, mdCRS}, {6, 6}},
    {{mdCD, mdCS}, {17, 17}}};

constexpr TCoduriTipologie TipologieFereastra{1, 2};

const struct {
    QStringView ProfilJos;
    TCoduriTipologie UsaBalcon, CuBroasca;
} TipologiiUsi[] = {{u"Prag", {18, 21}, {7, 13}},
                    {u"Toc", {3, 4}, {10, 14}},
                    {u"PragAuto", {19, 22}, {11, 15}},
                    {u"PragNul", {20, 23}, {12, 16}}};

TCoduriTipologie CodurileFerestrei(TFereastraUsa& fer) {
    // Opening types are tested before door types, so a balcony door whose hardware matches a row
    // here gets that row's codes.
    for (const auto& [moduri, coduri] : TipologiiDupaDeschidere)
        if (fer.AreFeronerie(moduri)) return coduri;
    if (!fer.EsteTipUsaBalcon() && !fer.AreFeronerieCuBroasca()) return TipologieFereastra;
    // For doors the type of the bottom profile selects the row; within it a balcony door takes
    // precedence over one with a lock.
    for (const auto& usa : TipologiiUsi)
        if (fer.Toc()->PProfilJos()->TipProfilConsDeb == usa.ProfilJos)
            return fer.EsteTipUsaBalcon() ? usa.UsaBalcon : usa.CuBroasca;
    // A bottom profile that isn't listed gives code 0, on which AdaugaParamPerformanta stops.
    return {0, 0};
}

} // namespace

void TCalculTransmitanta::CalculeazaFonic() {
    // An empty list has no smallest element to dereference.
    if (Lista.empty()) return;
    // The weakest glass decides for the whole position. A glass without a catalogue value has 0
    // and therefore counts as the weakest.
    const TSuprafataTermopan& geam = *std::ranges::min_element(Lista, {}, &TSuprafataTermopan::Fonic_Rw);
    TDetaliiFonic& fonic = FRezultat.DetaliiFonic;
    fonic.Term_Rw = geam.Fonic_Rw;
    fonic.Term_C = geam.Fonic_C;
    fonic.Term_Ctr = geam.Fonic_Ctr;

    TDataSet& serii = FTabConsDeb.cdsSeriiProfile;
    // The glass values set above remain even when the series is not found.
    if (!serii.Locate(u"Denumire"_s, FObj.FSerieProfile)) return;
    // One sliding window is enough to make the whole position use the sliding table.
    const bool culisanta =
        std::ranges::any_of(FerestrelePozitiei(FObj), &TFereastraUsa::AreDeschidereCulisanta_PtFonic);
    const QString fisier =
        serii.FieldByName(u"Cod"_s).AsString() + (culisanta ? u"FonicFerCulisantaRw"_s : u"FonicFerSimplaRw"_s);
    TFolderCache& cache = *FTabConsDeb.FCache;
    fonic.Rw = ValoareaFerestrei(cache, fisier, u"Rw"_s, geam.Fonic_Rw).value_or(0);
    // The second table gives the sum Rw + Ctr, so Rw is taken off again: 31 with Rw 36 gives -5.
    // Without that table Ctr is 0. This must come before the correction for area, which would
    // otherwise change Ctr as well.
    fonic.Ctr = ValoareaFerestrei(cache, fisier + u"Ctr"_s, u"RwPlusCtr"_s, geam.Fonic_RwPlusCtr()).value_or(fonic.Rw) -
                fonic.Rw;
    if (fonic.Rw <= 0) return;
    // The window takes C over from the glass; there is no table for it.
    fonic.C = fonic.Term_C;
    fonic.Rw -= CorectieDeSuprafata(FObj.SuprafataTamplarieMPTotal());
}

void TCalculTransmitanta::CalculeazaLumina() {
    double suprafata = 0, lumina = 0, energie = 0;
    for (const TSuprafataTermopan& geam : Lista) {
        // Skipped surfaces are left out of the area too, so they don't lower the mean: 2 m² at 0.8
        // beside a 1 m² panel gives 0.8, not 0.53.
        if (geam.TransLuminoasa <= 0) continue; // a panel, or the catalogue doesn't say
        suprafata += geam.SuprafataMP;
        lumina += geam.TransLuminoasa * geam.SuprafataMP;
        energie += geam.PermLaEnergTotala * geam.SuprafataMP;
    }
    if (suprafata > 0) FRezultat.DetaliiPropRad = {float(lumina / suprafata), float(energie / suprafata)};
}

int TCalculTransmitanta::CodTipologie(TFereastraUsa& Fer) {
    const TCoduriTipologie coduri = CodurileFerestrei(Fer);
    return Fer.AreStulp() ? coduri.CuStulp : coduri.FaraStulp;
}

void TCalculTransmitanta::AdaugaParamPerformanta(TFereastraUsa& Fer) {
    // Windows of one position may have different series, so the catalogue follows the window. If
    // its series can't be selected, the window adds nothing.
    if (FTabConsDeb.FSerieProfile != Fer.FSerieProfile && !FTabConsDeb.SeteazaSerie(Fer.FSerieProfile)) return;
    TDataSet& tabel = FTabConsDeb.cdsParamPerformanta;
    const int cod = CodTipologie(Fer);
    // The row must match both the typology code and the window's subseries; there is no fallback
    // to another subseries.
    if (cod == 0 || !tabel.Active() || !tabel.Locate(u"CodTipologie;SubSerie"_s, {cod, Fer.FSubSerieProfile})) return;

    const auto adauga = [&](QStringList& lista, const QString& camp) {
        const QString text = CitesteCampText(tabel, camp);
        // Several windows add to the same lists, which keep the order in which texts first appear.
        if (!text.isEmpty() && !lista.contains(text)) lista << text;
    };
    TParamPerformanta& parametri = FRezultat.ParamPerformanta;
    // The array's size sets how many columns are read, so P[i] belongs to the column "P" followed
    // by i.
    for (size_t i = 0; i < parametri.P.size(); ++i) adauga(parametri.P[i], u'P' + QString::number(i));
    adauga(parametri.Tipologie, u"Tipologie"_s);
}
