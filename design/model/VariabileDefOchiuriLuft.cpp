// The extra clearance that a sash needs to swing free of its frame, by the settings of its profile series.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Numere.h"
#include "containers/FolderCache.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/window/FereastraUsa.h"

namespace {

struct TSetariLuft {
    double LuftFix = 0;        // added to every sash
    double AdancimeProfil = 0; // of the sash; 0: no automatic clearance
    double LuftMin = 0;        // the gap that must remain while it swings
};

// A series without settings gets no clearance.
TSetariLuft CitesteSetariLuft(TKSClientDataSet& setari, TFolderCache& cache, const TFereastraUsa& fereastra) {
    if (!setari.Active()) cache.OpenTable(setari, u"SetariSeriiProfile.cds"_s);
    const QString index = u"SerieProfile;SubSerie"_s;
    if (setari.IndexFieldNames() != index) setari.SetIndexFieldNames(index);
    if (!setari.FindKey({fereastra.FSerieProfile, fereastra.FSubSerieProfile}) &&
        !setari.FindKey({fereastra.FSerieProfile}))
        return {};
    return {CitesteCampFloat(setari, u"LuftAuto_LuftFixSuplimentar"_s, 0),
            CitesteCampFloat(setari, u"LuftAuto_AdancimeProfil"_s, 0),
            CitesteCampFloat(setari, u"LuftAuto_CotaLuftMin"_s, 0)};
}

// The top of the sash swings away: by itself, or with the tilting leaf beside it.
bool SeDeschideSus(TOchi& ochi, TModDeschidere mod) {
    const TSetModDeschidere oscilante{mdOBS, mdOBD, mdCBD, mdCBS};
    if (oscilante.Contains(mod) || mod == mdBJOS || mod == mdPVT) return true;
    const TOchi* vecin = ochi.OchiLangaStulp();
    return vecin && oscilante.Contains(vecin->FModDeschidere);
}

} // namespace

void TVariabile_DefOchiuri::ModificaC_LuftSupCcv(TOchi& Ochi, TModDeschidere TipDeschidere, bool SeCreazaCcv,
                                                 TProfil& PrStCcv, TProfil& PrSusCcv, TProfil& PrDrCcv,
                                                 TProfil& PrJosCcv) {
    if (!loc_cdsSetSeriiPr_LuftSup) return;
    const TSetariLuft setari =
        CitesteSetariLuft(*loc_cdsSetSeriiPr_LuftSup, *FVarNV->FccDateCache, *Ochi.FParinteFereastraUsa);
    if (SeCreazaCcv)
        for (TProfil* profil : {&PrStCcv, &PrSusCcv, &PrDrCcv, &PrJosCcv}) profil->C_LuftSupCcv = setari.LuftFix;
    if (!(setari.AdancimeProfil > 0)) return;

    const TProfil &st = *Ochi.PProfilSt(), &dr = *Ochi.PProfilDr(), &sus = *Ochi.PProfilSus(),
                  &jos = *Ochi.PProfilJos();
    const double latime = Ochi.FWidth - st.C_Int - dr.C_Int, inaltime = Ochi.FHeight - sus.C_Int - jos.C_Int;

    // While it swings the sash needs the room of its diagonal. Where two edges share that, each gives half.
    const auto seteaza = [&](TProfil& ccv, const TProfil& toc, double deschidere, bool peJumatate) {
        const double ramas =
            toc.C_Luft + ccv.C_LuftSpreToc - (std::hypot(setari.AdancimeProfil, deschidere) - deschidere);
        const double luft = std::max(RotunjesteLa(-2, setari.LuftMin - ramas), 0.0) + setari.LuftFix;
        ccv.C_LuftSupCcv = peJumatate ? luft / 2 : luft;
    };
    const bool pivotanta = TipDeschidere == mdPVT;
    if (SeDeschideSus(Ochi, TipDeschidere)) seteaza(PrSusCcv, sus, inaltime, pivotanta);
    if (TipDeschidere == mdBSUS || pivotanta) seteaza(PrJosCcv, jos, inaltime, pivotanta);
    if (TSetModDeschidere{mdOBD, mdOD, mdPVTVD}.Contains(TipDeschidere))
        seteaza(PrStCcv, st, latime, FFunctiiNV->RO_ProfilStulp(st.TipProfil));
    if (TSetModDeschidere{mdOBS, mdOS, mdPVTVS}.Contains(TipDeschidere))
        seteaza(PrDrCcv, dr, latime, FFunctiiNV->RO_ProfilStulp(dr.TipProfil));
}
