// Walks the frame parts of a position (sides of fixed glass, frame-and-sash pairs, bars in sashes, additional and
// connecting profiles) and sums their areas and transmittances.
#include "design/calculation/performance/TransmitantaProfile.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/window/FerestrelePozitiei.h"
#include "design/model/window/Parcurgere.h"

namespace {

constexpr double MMPatratiPeMP = 1000000;

// Lives for one position and gathers over all its parts. AlegeSeria has to come before any part is
// added: it selects the catalogue tables that UProfil and UPereche search, and sets
// FIgnoraTransmit0. The part methods only work out an area and a catalogue value; Adauga alone
// decides what enters the sums, using the piece count and script value left by the last
// AdaugaFereastra.
class TSumaProfile {
public:
    explicit TSumaProfile(TNVEngine& engine) : FTab(*engine.TabConsDeb()), FSetari(*engine.SetariNV()) {}

    // Once false it stays false. Adding goes on, but TransmitantaProfile then returns nothing,
    // whatever the sums hold.
    bool FValida = true;
    double FSumaUA = 0, FSumaA = 0; // of the parts that have a transmittance
    double FSuprafataExclusa = 0;

    void AdaugaFereastra(TFereastraUsa& fer, int bucati) {
        if (!AlegeSeria(fer.FSerieProfile)) return;
        FBucati = bucati;
        FTransmitantaSuprafataUf_DinScript = fer.FTransmitantaSuprafataUf_DinScript;
        // An opening outside the frame contributes only its bars. The sides around a sash are
        // counted once, through the opening that holds the sash, so they must not be added here
        // again.
        for (TOchi* ochi : fer.FOchiuri) {
            if (!ochi->EOchiInToc())
                AdaugaBandourile(*ochi);
            else if (ochi->EOchiCuCcv())
                AdaugaCerceveaua(*ochi->FRama);
            else if (ochi->EOchiCuGeam())
                AdaugaLaturile(*ochi);
        }
        for (const TLatura* latura : Laturile(fer.FFormaNereg))
            if (latura->FProfileSupLatura) AdaugaProfileleSuplimentare(fer, *latura->FProfileSupLatura);
        // With nothing counted so far, the sides of the root opening stand in for the window,
        // provided its series lets parts without a value be skipped.
        if (FSumaA == 0 && FIgnoraTransmit0) AdaugaLaturile(*fer.OchiRadacina());
    }

    // The script's value of the last window still counts.
    void AdaugaLegatura(const TProfilLegatura& legatura) {
        FBucati = 1;
        if (AlegeSeria(legatura.Profil().Serie)) Adauga(legatura.SuprafataMP(), UProfil(legatura.Profil()));
    }

private:
    bool AlegeSeria(const QString& serie) {
        // The table is reloaded only for a different series. An unknown one invalidates the whole
        // result, and the assignment doubles as the false that is returned.
        if (FTab.FSerieProfile != serie && !FTab.SeteazaSerie(serie)) return FValida = false;
        // Read even when the series was already selected, because the catalogue may have stood on
        // it before this object was created.
        FIgnoraTransmit0 = FSetari.Read_TransmitantaDetaliataIgnora0(serie);
        return true;
    }

    // Returns whether the part has a transmittance.
    bool Adauga(double suprafataMP, double dinCatalog) {
        // A script value also covers parts that the catalogue lacks, so with one set no part of
        // the window is missing a transmittance.
        const double u = FTransmitantaSuprafataUf_DinScript > 0 ? FTransmitantaSuprafataUf_DinScript : dinCatalog;
        if (u > 0) {
            // Both sums must grow together to give a weighted mean: 0.2 m² at 1.5 and 0.1 m² at
            // 1.2 give 0.42 / 0.3 = 1.4.
            FSumaUA += u * suprafataMP * FBucati;
            FSumaA += suprafataMP * FBucati;
        } else if (!FIgnoraTransmit0) {
            FValida = false;
        }
        return u > 0;
    }

    double UProfil(const TProfil& profil) const {
        TDataSet& profile = FTab.cdsProfile;
        // Locate moves the shared table's current row, and the field is then read from that row. A
        // profile that isn't found yields 0, which Adauga treats as having no transmittance.
        if (!profile.Active() || !profile.Locate(u"Cod_Mag;Varianta"_s, {profil.Cod, profil.Varianta})) return 0;
        return CitesteCampFloat(profile, u"TransmitantaSuprafata"_s, 0);
    }

    double UPereche(const TProfil& cercevea, const TProfil& toc, const QString& subSerie) const {
        TDataSet& perechi = FTab.cdsTransmitPrComb;
        const auto cuSubSeria = [&](const QString& nume) {
            return perechi.Locate(u"CodPrCcv;CodPrOchi;SubSerie"_s, {cercevea.Cod, toc.Cod, nume});
        };
        // Goes from the most specific row to the least: the pair in this sub-series, the pair with
        // an empty sub-series, then the pair in any. The first hit ends the search, even if its
        // value is 0.
        const bool gasita = perechi.Active() && (cuSubSeria(subSerie) || cuSubSeria({}) ||
                                                 perechi.Locate(u"CodPrCcv;CodPrOchi"_s, {cercevea.Cod, toc.Cod}));
        double u = gasita ? CitesteCampFloat(perechi, u"TransmitantaSuprafata"_s, 0) : 0;
        // Only a series that skips missing values may borrow the sash's own value, then the
        // frame's. Otherwise the 0 must reach Adauga, so that the result becomes invalid.
        if (u <= 0 && FIgnoraTransmit0) u = UProfil(cercevea);
        if (u <= 0 && FIgnoraTransmit0) u = UProfil(toc);
        return u;
    }

    // Each side lies between its own line or arc and its total one.
    void AdaugaLaturile(const TOchi& ochi) {
        // The mean of the two lengths times the width gives the area of a side with mitred ends:
        // lengths of 1000 and 1140 mm at a width of 70 give 74900 mm², or 0.0749 m².
        for (const TLatura* latura : Laturile(ochi.FFormaNereg.get()))
            Adauga((latura->LengthProfile() + latura->LengthProfileC(cpTotal)) / 2 * latura->FProfil.C_Total /
                       MMPatratiPeMP,
                   UProfil(latura->FProfil));
    }

    // Each side counts together with the side of the frame under it.
    void AdaugaCerceveaua(TRama& rama) {
        for (TLatura* latura : Laturile(rama.FN())) {
            const TLatura* dedesubt = TFereastraUsa::LaturaCorespunzatoareDinOchi(&rama, latura);
            // A sash side with no frame side under it has no pair to look up and adds nothing.
            if (!dedesubt) continue;
            const TProfil &cercevea = latura->FProfil, &toc = dedesubt->FProfil;
            const double latime =
                cercevea.C_LuftSupCcvTotal() + toc.C_Int + toc.C_Luft + cercevea.C_Total - cercevea.C_Buza;
            // Sash and frame form one strip with one transmittance, from the frame side's own line
            // to the sash side's total one. Lengths of 1200 and 1040 mm at a width of 110 give
            // 0.1232 m².
            Adauga((dedesubt->LengthProfile() + latura->LengthProfileC(cpTotal)) * latime / 2 / MMPatratiPeMP,
                   UPereche(cercevea, toc, rama.FParinteFereastraUsa->FSubSerieProfile));
        }
    }

    void AdaugaBandourile(const TOchi& ochi) {
        for (const TImpartLat& bandou : Bandourile(&ochi)) {
            // The two edges of a bar can differ in length, so their mean is used. C_Total counts
            // once for each half of the bar: edges of 900 and 920 mm with a C_Total of 35 give 910
            // * 70 = 63700 mm².
            const double lungime = (bandou.LungimeBruta(true, 0) + bandou.LungimeBruta(false, 0)) / 2;
            Adauga(lungime * 2 * bandou.Profil.C_Total / MMPatratiPeMP, UProfil(bandou.Profil));
        }
    }

    void AdaugaProfileleSuplimentare(TFereastraUsa& fer, const TProfileSupLatura& profile) {
        // GetProfile and SuprafataMP count from 1.
        for (int index = 1; index <= profile.Count(); ++index) {
            const TProfilSupLatura& profil = *profile.GetProfile(index);
            // A hidden profile gets no area and is passed over before its transmittance is looked
            // up, so a missing value there can't invalidate the result.
            const double suprafata = profil.Vizibil() ? profile.SuprafataMP(index) : 0;
            if (suprafata <= 0) continue;
            if (profil.FEsteAcc) {
                TAccesorii& lista = *fer.AccesoriiValide();
                const TAccesoriu* acc =
                    lista.PAccesoriu(lista.IndexAccDupaIDUnicProfilAdausToc(profil.FProfil.IDUnicProfil));
                // An accessory takes its value from its cached consumption, not from the profile
                // table; one that isn't in the list counts as having none.
                Adauga(suprafata, acc ? acc->CacheConsumDeb.OutU_Value : 0);
            } else if (!Adauga(suprafata, UProfil(profil.FProfil)) &&
                       FSetari.Read_TransmitantaDetaliataExclude0AdausToc(fer.FSerieProfile)) {
                // Takes effect only where the series also skips missing values, since otherwise
                // Adauga has already invalidated the result.
                FSuprafataExclusa += suprafata * FBucati;
            }
        }
    }

    TBazaDateCDS& FTab;
    const TSetariNV& FSetari;
    int FBucati = 1;                               // pieces of the current window
    bool FIgnoraTransmit0 = false;                 // parts without a transmittance are skipped
    double FTransmitantaSuprafataUf_DinScript = 0; // above 0 it replaces every value of the catalogue
};

} // namespace

std::optional<TTransmitantaProfile> TransmitantaProfile(TObjComanda& Obj) {
    TSumaProfile suma(*Obj.FNVEng);
    const auto* panou = dynamic_cast<TPanou*>(&Obj);
    // Piece counts matter only inside a panel; a window that is a position by itself is summed for
    // one piece.
    for (TFereastraUsa* fer : FerestrelePozitiei(Obj)) suma.AdaugaFereastra(*fer, panou ? fer->NrBucati() : 1);
    if (panou)
        for (const auto& legatura : panou->FProfileLegatura) suma.AdaugaLegatura(*legatura);

    // The area comes from the position, not from FSumaA. Parts that were skipped but not excluded
    // therefore stay in Af and take on the mean of the others.
    const double suprafata = Obj.SuprafataProfilVizibilMPTotal() - suma.FSuprafataExclusa;
    // A visible area with nothing to average has no answer, while a position with practically no
    // profile area gets a valid mean of 0.
    if (!suma.FValida || (suprafata > 0.0001 && suma.FSumaA == 0)) return {};
    return TTransmitantaProfile{suma.FSumaA > 0 ? suma.FSumaUA / suma.FSumaA : 0, suprafata};
}
