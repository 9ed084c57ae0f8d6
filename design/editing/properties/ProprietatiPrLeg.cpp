// The length of a connecting profile, within the limits of its catalogue row.
#include "design/editing/properties/ProprietatiPrLeg.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "design/editing/properties/Proprietati.h"
#include "design/model/panel/ProfilLegatura.h"
#include "platform/base/Check.h"

double TProprietatiPrLeg::Length() const {
    NV_CHECK(FPrLeg);
    return FPrLeg->Lungime();
}

void TProprietatiPrLeg::SetLength(double v) {
    NV_CHECK(FPrLeg);
    const TProfil& profil = FPrLeg->Profil();
    TDataSet& profile = FPropParinte.Catalog(profil.Serie).cdsProfile;
    if (FPrLeg->FPozitie != ppDIAGONAL && profile.Active() &&
        profile.Locate(u"Cod_Mag;Varianta"_s, {profil.Cod, profil.Varianta})) {
        const double maxim =
            CitesteCampFloat(profile, FPrLeg->FPozitie == ppORIZONTAL ? u"LatimeMax"_s : u"InaltimeMax"_s, 0);
        if (maxim > 0 && v > maxim) return;
    }
    FPrLeg->SetLungime(v);
}
