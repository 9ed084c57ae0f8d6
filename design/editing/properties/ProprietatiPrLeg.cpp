// The length of a connecting profile, within the limits of its catalogue row.
#include "design/editing/properties/ProprietatiPrLeg.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/properties/Schimbare.h"
#include "design/model/panel/Panou.h"
#include "design/model/panel/ProfilLegatura.h"
#include "platform/base/Check.h"

// Reads and sets the length of a panel's connecting profile. A new length must be above 0 and,
// unless the profile is diagonal, within the maximum width or height of its catalogue row. A
// refused length leaves the old one in place. Setting also needs the parent panel, whose change
// scope collects the message.
double TProprietatiPrLeg::Length() const {
    NV_CHECK(FPrLeg);
    return FPrLeg->Lungime();
}

void TProprietatiPrLeg::SetLength(double v) {
    NV_CHECK(FPrLeg && FPrLeg->ParintePanou());
    const TSchimbare schimbare(FPropParinte, *FPrLeg->ParintePanou());
    const TNVTrsStringsV2& rs = FPropParinte.RS();
    // Written as a negation so that NaN is refused too.
    if (!(v > 0)) return FPropParinte.Refuza(rs.rsNC_Lungime, v);
    const TProfil& profil = FPrLeg->Profil();
    TDataSet& profile = FPropParinte.Catalog(profil.Serie).cdsProfile;
    if (FPrLeg->FPozitie != ppDIAGONAL && profile.Active() &&
        profile.Locate(u"Cod_Mag;Varianta"_s, {profil.Cod, profil.Varianta})) {
        const bool culcat = FPrLeg->FPozitie == ppORIZONTAL;
        // A maximum of 0 sets no limit. With 6000, a length of 6000 passes and 6001 is refused.
        const double maxim = CitesteCampFloat(profile, culcat ? u"LatimeMax"_s : u"InaltimeMax"_s, 0);
        if (maxim > 0 && v > maxim) {
            FPropParinte.FNod->AddChild(
                FormateazaMesaj(culcat ? rs.rsLatimeMaximaX : rs.rsInaltimeMaximaX, {FloatInText(maxim)}));
            return;
        }
    }
    FPrLeg->SetLungime(v);
}
