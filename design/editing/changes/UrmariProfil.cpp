// Additional profiles and drip profiles after a change of the outer frame.
#include "design/editing/changes/UrmariProfil.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/StringTree.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/editing/changes/Spune.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/engine/NVEngine.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

// Brings the extras of the outer frame and the sashes into line with a changed frame profile. An
// additional profile stays when the catalogue does not have it, when its list of frames is blank
// or names the side's profile, or when it cannot be deleted; so for a side with T1, a list with T1
// and T2 keeps it and one with only T2 removes it.
void StergeProfileSupNepermise(const TLatura& latura, TStringTreeNode* nod) {
    TProfileSupLatura* lista = latura.FProfileSupLatura.get();
    if (!lista || lista->Count() == 0) return;
    TKSClientDataSet catalog;
    TTabeleSerie::Cere(*latura.FNVEng, lista->FParinteObj->FSerieProfile).Deschide(catalog, u"Profile"_s);
    const auto numit = [](const TProfil& profil) { return profil.Cod + u", "_s + profil.Denumire; };
    for (const TProfilSupLatura* adaus : lista->ListaProfile()) {
        // Copied, because the message below still names the profile after its deletion.
        const TProfil profil = adaus->FProfil;
        if (!catalog.Locate(u"Cod_Mag;Varianta"_s, {profil.Cod, profil.Varianta}) ||
            TextInRanduriSauGol(latura.FProfil.Cod, CitesteCampText(catalog, u"CoduriTocPermise"_s)) ||
            !lista->Delete(lista->IndexProfil(adaus), false))
            continue;
        const QString mesaj =
            FormateazaMesaj(latura.FRS->rsPrAdausTocXNuAcceptaTocXVaFiSters, {numit(profil), numit(latura.FProfil)});
        Spune(*latura.FNVEng, nod, mesaj);
    }
}

void PuneLacrimareleImplicite(TFereastraUsa& fer, int idProfilJos) {
    for (TRama* ccv : fer.Cercevele()) {
        const TOchi& ochi = *ccv->FParinteOchi;
        // The opening's outline is asked, not the sash's, since the id is that of a frame profile.
        if (ochi.FFormaNereg->AreIDUnicProfil(idProfilJos)) ccv->SchimbaLacrimarPeImplicit(false);
    }
}
