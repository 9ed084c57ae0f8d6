// Selecting a series and finding its profiles, for the strength checks.
#include "design/calculation/strength/ProfileleSeriei.h"

#include "containers/BazaDateCDS.h"
#include "design/bom/Legaturi.h"
#include "design/engine/NVEngine.h"
#include "platform/data/DatabaseError.h"

// cdsP refers to the engine's own table, so every search here moves the row that other users of
// the catalogue see.
TProfileleSeriei::TProfileleSeriei(TNVEngine* NVEngine) : cdsP(NVEngine->TabConsDeb()->cdsProfile), FNVEng(NVEngine) {}

bool TProfileleSeriei::PregatesteSerie(const QString& Serie) {
    TBazaDateCDS& catalog = *FNVEng->TabConsDeb();
    // The first call always selects, as the empty optional differs from any series. Later calls
    // also compare with the catalogue, because other code can select another series in between.
    const bool altaSerie = Serie != sUltimaSerie || Serie != catalog.FSerieProfile;
    if (altaSerie) {
        catalog.SeteazaSerie(Serie);
        sUltimaSerie = Serie;
    }
    try {
        // Set on each call, even if the series stayed the same. A failure is shown to the user and
        // the check goes on.
        cdsP.SetIndexFieldNames(u"Cod_Mag;Varianta"_s);
    } catch (const EDatabaseError&) {
        FNVEng->ShowMessage(u"Eroare la: cdsProfile.IndexFieldNames := 'Cod_Mag;Varianta'"_s);
    }
    return altaSerie;
}

bool TProfileleSeriei::Gaseste(const TProfil& Profil) {
    return cdsP.Active() && cdsP.Locate(u"Cod_Mag;Varianta"_s, {Profil.Cod, Profil.Varianta});
}

bool TProfileleSeriei::GasesteOtel(const QString& Cod) { return cdsP.Active() && cdsP.Locate(u"Cod_Mag"_s, Cod); }

std::vector<TCodOtelDXF> TProfileleSeriei::Oteluri(TCerereCoduriOtel Cerere) {
    // The request is a copy, so filling in the tables leaves the caller's untouched.
    Cerere.Element.Table = &cdsP;
    Cerere.Element.TablePreturi = &FNVEng->TabConsDeb()->cdsProfilePreturi;
    return FNVEng->Legaturi()->CoduriOtelDinProfil(Cerere);
}
