// What holds the glass on each side of an opening: glazing bead and its additional profiles, gaskets, adaptor and clamp.
// The row of the beads-and-gaskets table names them, by colour category, type and glass thickness.
#include "design/calculation/consumption/ElementeConsum.h"

#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/cutting/LaturiDeDebitat.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/ConturSipci.h"
#include "design/model/shape/ConturLaAdancimi.h"

namespace {

// The colour wanted for a bead and the one to fall back on, each with the column that names it.
struct TCuloriBagheta {
    QString Prima, CampPrima, ADoua, CampADoua;
};

struct TCerereBagheta {
    QString Cod;
    int IDUnicProfil;
    TCuloriBagheta Culori;
    bool CuInversare = false;    // its applied colours follow the face on which the bead sits
    bool IntreCelelalte = false; // it is cut square and fits between its two neighbours
};

struct TBaghetaPusa {
    QString Denumire{};
    double Latime = 0;
};

class TBagheteLatura {
public:
    TBagheteLatura(TContextConsum& context, TOchi& ochi, TLatura& latura, bool la90)
        : c(context), FOchi(ochi), FFereastra(*ochi.FParinteFereastraUsa), FLatura(latura), FProfil(latura.FProfil),
          FRand(c.FTab.cdsSipciSiGarnituri), FNrBuc(FFereastra.NrBucatiTotal()), FLa90(la90),
          FCuSipca(c.FFunctiiNV.RO_ProfilCuSipca(FProfil.TipProfil)) {
        if (latura.AreBolta()) {
            FAdaus = 2 * c.FSetariNV.SetariDiverse_edtAdausLaBolte;
            FLungime = FLungimeInterioara = ArcSipca(latura).Lungime() + FAdaus;
        } else {
            FLungime = latura.Length();
            FLungimeInterioara = LungimeLuminii(latura);
        }
    }

    void Calculeaza() {
        if (CautaCheia(&c.FTab.cdsProfile, {FProfil.Cod, FProfil.Varianta}))
            FTip = CitesteCampText(c.FTab.cdsProfile, u"TipSG"_s);
        if (FTip.isEmpty()) FTip = FOchi.FTipSipciSiGarnituri;
        if (!FProfil.CulBaza.Culoare.isEmpty()) {
            if (!c.ExistaCuloarea(FProfil.CulBaza.Culoare)) return;
            FCulori = c.FFunctiiNV.DeterminaCulBazaBaghetaIntExt(FProfil, FOchi, c.TabeleCulori());
        }

        if (!AlegeRandulInterior()) return;
        AdaugaInteriorul();
        if ((FProfil.AreCuloriAplicate() || FProfil.ArePlacareExt()) &&
            !SePoateFolosi(CautaPentruCulori(FCulori.Ext1, FCulori.Ext2)))
            return;
        AdaugaExteriorul();
    }

private:
    // ---- The row ----

    // Without a row of the type it stands on one of the same category and thickness, when there is one.
    bool CautaRandul(const QString& categorie, bool cuMesaj) {
        const int grosime = FOchi.FGrosimeTermopanDinConsum;
        const bool gasit = CautaCheia(&FRand, {categorie, FTip, grosime});
        if (gasit || Cauta(&FRand, u"CategorieCuloareProfil;Grosime"_s, {categorie, grosime})) FAreRand = true;
        if (!gasit && cuMesaj)
            FFereastra.AddMesajeCalculareConsum(FProfil.Cod + u": "_s +
                                                FormateazaMesaj(c.FRS.rsNuExistaSipciSiGarnituriTipXGrosimeXCatCulX,
                                                                {FTip, IntInText(grosime), categorie}));
        return gasit;
    }

    bool CautaPentruCulori(const QString& prima, const QString& aDoua) {
        if (!c.ExistaCuloarea(prima)) return false;
        return CautaRandul(c.CategorieCuloare(prima), aDoua.isEmpty()) ||
               (c.ExistaCuloarea(aDoua) && CautaRandul(c.CategorieCuloare(aDoua), true));
    }

    bool SePoateFolosi(bool potrivit) const {
        return potrivit || (c.FSetariNV.AdaugaBGChiarDacaSuntNecorespunzatoare && FAreRand);
    }

    bool AlegeRandulInterior() {
        const bool aplicate = FProfil.AreCuloriAplicate();
        const QString& culoare = aplicate ? FCulori.Bagheta1 : FProfil.CulBaza.Culoare;
        if (culoare.isEmpty()) return CautaRandul({}, true);
        return SePoateFolosi(CautaPentruCulori(culoare, aplicate ? FCulori.Bagheta2 : QString()));
    }

    QString Cod(const QString& camp) const { return CitesteCampText(FRand, camp); }

    // ---- Articles ----

    void AdaugaInteriorul() {
        FFereastra.FDenTipSG = Cod(u"Denumire"_s);
        FOchi.SetDifC_Geam(CitesteCampFloat(FRand, u"DifC_Geam"_s, 0));
        AdaugaLaBucata(u"AdaptorClot"_s, u"CantAdaptorClotPerLatura"_s);
        AdaugaLaBucata(u"CodClot"_s, u"CantClotPerLatura"_s);
        if (FCuSipca) AdaugaBaghetele();
        if (FOchi.FCodBaghetaDinConsum.isEmpty()) {
            const TRama& rama = *FOchi.RamaInCareEste();
            FOchi.FCodBaghetaDinConsum = rama.FCodBaghetaDinFunctii;
            FOchi.FDenBaghetaDinConsum = rama.FDenBaghetaDinFunctii;
        }
        AdaugaGarnitura(Cod(u"GarnituraSipca"_s));
    }

    void AdaugaBaghetele() {
        const TCuloriBagheta culori{FCulori.Bagheta1, FCulori.Bagheta1Camp, FCulori.Bagheta2, FCulori.Bagheta2Camp};
        FOchi.FCodPrSupBaghetaDinConsum = Cod(u"ProfilSuplimentar"_s);
        const TBaghetaPusa suplimentar =
            AdaugaBagheta({FOchi.FCodPrSupBaghetaDinConsum, FProfil.IDUnicProfilBaghetaSup, culori, true}, FLungime);
        FOchi.FDenPrSupBaghetaDinConsum = suplimentar.Denumire;
        FLatimePrSup = suplimentar.Latime;
        if (FLatimePrSup != 0) {
            FLungime = LungimeLaAdancimi(FLatura, FAdancime);
            if (FLungime > 0) FLungime += FAdaus;
        }

        const QString cod = Cod(u"Bagheta"_s);
        if (cod.isEmpty()) return;
        const bool intreCelelalte = FLa90 && SipcaEsteVerticala(FLatura);
        FOchi.FCodBaghetaDinConsum = cod;
        FOchi.FDenBaghetaDinConsum =
            AdaugaBagheta({cod, FProfil.IDUnicProfilBagheta, culori, true, intreCelelalte}, FLungime).Denumire;
    }

    void AdaugaExteriorul() {
        const QString camp = u"CuloareExt"_s;
        if (FCuSipca)
            AdaugaBagheta({Cod(u"ProfilSuplimentarExt"_s),
                           FProfil.IDUnicProfilBaghetaSupExt,
                           {FCulori.Ext1, camp, FCulori.Ext1, camp}},
                          FLungimeInterioara);
        FOchi.FCodGarnituraGeamDinConsum = Cod(u"Garnitura"_s);
        AdaugaGarnitura(FOchi.FCodGarnituraGeamDinConsum);
    }

    TProfilDeLegat Element(double nrBuc) const {
        return {.Ochi = &FOchi, .Latura = &FLatura, .Lungime = FLungime, .NrBuc = nrBuc};
    }

    void AdaugaGarnitura(const QString& cod) const {
        ConsumPiesaDinProfile(c, {cod, c.FRS.rsNuExistaGarnitura, true, Element(FNrBuc)});
    }

    void AdaugaLaBucata(const QString& campCod, const QString& campNumar) const {
        if (const QString cod = Cod(campCod); !cod.isEmpty())
            ConsumPiesaDinProfile(
                c, {cod, c.FRS.rsNuExistaAdaptorClot, false, Element(FNrBuc * CitesteCampFloat(FRand, campNumar, 1))});
    }

    // Stands on the colour that the bead gets; nothing, with a message, when neither exists.
    std::optional<QString> AlegeCuloarea(const TCuloriBagheta& culori) const {
        for (const QString& culoare : {culori.Prima, culori.ADoua})
            if (!culoare.isEmpty() && CautaCheia(&c.FTab.cdsCulori, {culoare})) return culoare;
        const bool aDoua = !culori.ADoua.isEmpty();
        c.Eroare(c.FRS.rsNuExistaCuloareaXDinCampulX,
                 {aDoua ? culori.ADoua : culori.Prima,
                  c.FRS.FTrsFN->TranslateFieldName(aDoua ? culori.CampADoua : culori.CampPrima)});
        return {};
    }

    bool BaghetaEsteIntoarsa() const {
        return !FProfil.InversareIntExtBlocata &&
               (FProfil.BaghetaPeExterior ? FOchi.EOchiInTocCuDescInt() : FOchi.EOchiInTocCuDescExt());
    }

    // A bead between its neighbours shortens the length, for what follows it too.
    TBaghetaPusa AdaugaBagheta(const TCerereBagheta& cerere, double& lungime) const {
        const std::optional<QString> culoare = cerere.Cod.isEmpty() ? std::nullopt : AlegeCuloarea(cerere.Culori);
        if (!culoare) return {};
        const QString categorie = ValoareCampText(c.FTab.cdsCulori, u"CategorieCuloare"_s);
        TDataSet& articol = c.FcdsProfile_Cod_CCul;
        if (!CautaCheia(&articol, {cerere.Cod, categorie, u"Bagheta"_s}) &&
            !CautaCheia(&articol, {cerere.Cod, categorie})) {
            c.Eroare(c.FRS.rsNuExistaSipca, {cerere.Cod + u' ' + categorie});
            return {};
        }

        TCuloareSimplu culori = CuloareSimpluDinProfil(FProfil);
        culori.Baza = *culoare;
        if (cerere.CuInversare && BaghetaEsteIntoarsa()) culori.InvAplIntExt();
        TProfil bagheta;
        bagheta.IDUnicProfil = cerere.IDUnicProfil;
        c.FFunctiiNV.ExtrageProfilDinTabel(bagheta, ppNu, articol, c.TabeleCulori(), {culori, {}, {}},
                                           FFereastra.FSerieProfile, c.NodTree(), cerere.Cod);
        if (cerere.IntreCelelalte)
            for (const bool laStart : {true, false}) {
                const TVecinaSipca vecina = VecinaLaAdancimi(FLatura, laStart, FAdancime);
                if (SipcileSeTaieDrept(FLatura, vecina.Latura, vecina.Unghi))
                    lungime = std::max(lungime - LatimeInUnghi(bagheta.C_Total, vecina.Unghi), 0.0);
            }

        TProfilDeLegat element = Element(FNrBuc);
        element.Pozitie = FLatura.PozObligatorieProfil();
        ConsumProfil(c, {.Profil = bagheta, .Lungime = lungime, .NrTermopan = FOchi.NrUmplutura(), .Element = element});
        return {bagheta.Denumire, bagheta.C_Total};
    }

    TContextConsum& c;
    TOchi& FOchi;
    TFereastraUsa& FFereastra;
    TLatura& FLatura;
    const TProfil& FProfil; // of the side
    TDataSet& FRand;
    const double FNrBuc;
    const bool FLa90, FCuSipca;                      // beads are cut square; the profile takes a bead
    double FLungime, FLungimeInterioara, FAdaus = 0; // the last for bending an arch
    double FLatimePrSup = 0;                         // of the inner additional profile
    const TAdancimi FAdancime = [this](const TLatura& latura) { return EsteTreapta(latura) ? 0 : FLatimePrSup; };
    QString FTip;
    TCulBazaBagheta FCulori;
    bool FAreRand = false; // a search for this side has left the table on a row
};

} // namespace

void ConsumBagheteOchi(TContextConsum& c, TOchi& Ochi) {
    if (!Ochi.EOchiCuGeamDimPeste0mm() || !Ochi.FFormaNC_Int) return;
    const bool la90 = c.FSetariNV.Read_BaghetaLa90(Ochi.FParinteFereastraUsa->FSerieProfile);
    Ochi.FCodBaghetaDinConsum.clear();
    Ochi.FDenBaghetaDinConsum.clear();
    const TConturSipci contur(Ochi);
    for (TLatura* latura : *contur)
        if (!EsteTreapta(*latura)) TBagheteLatura(c, Ochi, *latura, la90).Calculeaza();
    Ochi.SeteazaC_GeamConformGrosimeTermopanDinConsum();
}
