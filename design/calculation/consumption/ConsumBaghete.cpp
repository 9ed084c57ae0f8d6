// What holds the glass on each side of an opening: glazing bead and its additional profiles, gaskets, adaptor and clamp.
// The row of the beads-and-gaskets table names them, by colour category, type and glass thickness.
#include "design/calculation/consumption/ElementeConsum.h"

#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/cutting/CapeteSipci.h"
#include "design/calculation/cutting/DateDimDeb.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/ConturSipci.h"

namespace {

// The colour wanted for a bead and the one to fall back on, each with the column that names it.
struct TCuloriBagheta {
    QString Prima, CampPrima, ADoua, CampADoua;
};

struct TCerereBagheta {
    QString Cod;
    int IDUnicProfil;
    TCuloriBagheta Culori;
    bool CuInversare = false; // its applied colours follow the face on which the bead sits
};

// The inner additional profiles and the beads of an opening, which shorten each other.
struct TSipciOchi {
    // Both stay 0 for a side without a usable row or whose profile takes no bead, so such a side
    // shortens no other.
    struct TLatimi {
        double PrSup = 0, Bagheta = 0;
    };
    // The side's number is used directly as an index, so it must be below the contour's number of
    // sides, for which the vector is sized.
    TLatimi& Latimi(const TLatura& latura) { return DupaNrLatura[latura.NrLatura()]; }

    TTaiereSipci Taiere;
    std::vector<TLatimi> DupaNrLatura;
    // The lambda holds the address of this object. A copy would go on reading the widths of the
    // original, so the object is built once and passed by reference.
    TAdancimi LatimePrSup = [this](const TLatura& latura) { return Latimi(latura).PrSup; };
};

// Charges one side in two passes. Pregateste picks the row and puts the widths of the inner pieces
// into the TSipciOchi that all sides share; Adauga works out the lengths and books the articles.
// Every side must be prepared before the first one is added, because a bead is cut back by the
// widths of its neighbours. The sides also share the cursor of the table, hence the bookmark kept
// between the passes.
class TBagheteLatura {
public:
    TBagheteLatura(TContextConsum& context, TOchi& ochi, TLatura& latura, TSipciOchi& sipci)
        : c(context), FOchi(ochi), FFereastra(*ochi.FParinteFereastraUsa), FLatura(latura), FProfil(latura.FProfil),
          FSipci(sipci), FRand(c.FTab.cdsSipciSiGarnituri), FNrBuc(FFereastra.NrBucatiTotal()),
          FCuSipca(c.FFunctiiNV.RO_ProfilCuSipca(FProfil.TipProfilConsDeb)) {
        // An arch is measured along its bead, with the bending allowance at both ends: an arc of
        // 1200 with an allowance of 50 gives 1300. A straight side keeps its full length and its
        // daylight length apart, as the outer profile is measured from the latter.
        if (latura.AreBolta()) {
            FAdaus = 2 * c.FSetariNV.SetariDiverse_edtAdausLaBolte;
            FLungime = FLungimeInterioara = ArcSipca(latura).Lungime() + FAdaus;
        } else {
            FLungime = latura.Length();
            FLungimeInterioara = LungimeLuminii(latura);
        }
    }

    // Finds the side's row, and notes the widths by which its articles shorten those of other sides.
    void Pregateste() {
        if (CautaCheia(&c.FTab.cdsProfile, {FProfil.Cod, FProfil.Varianta}))
            FTip = CitesteCampText(c.FTab.cdsProfile, u"TipSG"_s);
        // The type named by the profile's own row comes before that of the opening.
        if (FTip.isEmpty()) FTip = FOchi.FTipSipciSiGarnituri;
        if (!FProfil.CulBaza.Culoare.isEmpty()) {
            // Leaving here or at the row search keeps FRandInterior empty, and Adauga then books
            // nothing for the side. A profile without a base colour skips this block and has empty
            // bead colours.
            if (!c.ExistaCuloarea(FProfil.CulBaza.Culoare)) return;
            FCulori = c.FFunctiiNV.DeterminaCulBazaBaghetaIntExt(FProfil, FOchi, c.TabeleCulori());
        }

        if (!AlegeRandulInterior()) return;
        FRandInterior = FRand.GetBookmark();
        if (!FCuSipca) return;
        const TCuloriBagheta culori = CuloriInterioare();
        FSipci.Latimi(FLatura) = {Latime(u"ProfilSuplimentar"_s, culori), Latime(u"Bagheta"_s, culori)};
    }

    void Adauga() {
        if (!FRandInterior) return;
        // Preparing and adding other sides has moved the shared table since the bookmark was
        // taken.
        FRand.GotoBookmark(*FRandInterior);
        AdaugaInteriorul();
        // With applied colours or exterior cladding the outside may need a row of its own. That
        // search moves the table off the inner row, so the inside must be booked first. If it
        // finds nothing usable, the inside stays booked and the outside gets nothing.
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
        // The looser search only notes that the table stands on some row. The result remains false
        // and the message still goes out; SePoateFolosi decides whether such a row will do.
        if (gasit || Cauta(&FRand, u"CategorieCuloareProfil;Grosime"_s, {categorie, grosime})) FAreRand = true;
        if (!gasit && cuMesaj)
            FFereastra.AddMesajeCalculareConsum(FProfil.Cod + u": "_s +
                                                FormateazaMesaj(c.FRS.rsNuExistaSipciSiGarnituriTipXGrosimeXCatCulX,
                                                                {FTip, IntInText(grosime), categorie}));
        return gasit;
    }

    bool CautaPentruCulori(const QString& prima, const QString& aDoua) {
        if (!c.ExistaCuloarea(prima)) return false;
        // The message waits for the last attempt: the first colour complains only when there is no
        // second one. If the first colour doesn't exist, the second isn't tried.
        return CautaRandul(c.CategorieCuloare(prima), aDoua.isEmpty()) ||
               (c.ExistaCuloarea(aDoua) && CautaRandul(c.CategorieCuloare(aDoua), true));
    }

    bool SePoateFolosi(bool potrivit) const {
        // A row that doesn't fit in full is accepted only when the setting allows it and a search
        // has left the table on one.
        return potrivit || (c.FSetariNV.AdaugaBGChiarDacaSuntNecorespunzatoare && FAreRand);
    }

    bool AlegeRandulInterior() {
        const bool aplicate = FProfil.AreCuloriAplicate();
        const QString& culoare = aplicate ? FCulori.Bagheta1 : FProfil.CulBaza.Culoare;
        // Without a colour the row must match the empty category, the type and the thickness; the
        // looser row isn't accepted here.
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
        // From here FLungime is the length of the bead, so both gaskets are charged by it. The two
        // articles above are booked first because they go by the length of the side.
        if (FCuSipca) AdaugaBaghetele();
        // When the row brings no bead, the opening takes over the one noted on its frame. The code
        // was cleared before the first side, so a bead from an earlier side also prevents this.
        if (FOchi.FCodBaghetaDinConsum.isEmpty()) {
            const TRama& rama = *FOchi.RamaInCareEste();
            FOchi.FCodBaghetaDinConsum = rama.FCodBaghetaDinFunctii;
            FOchi.FDenBaghetaDinConsum = rama.FDenBaghetaDinFunctii;
        }
        AdaugaGarnitura(Cod(u"GarnituraSipca"_s));
    }

    void AdaugaBaghetele() {
        const TCuloriBagheta culori = CuloriInterioare();
        FOchi.FCodPrSupBaghetaDinConsum = Cod(u"ProfilSuplimentar"_s);
        // Booked before FLungime is replaced below, because LungimePrSup starts from the length of
        // the side.
        FOchi.FDenPrSupBaghetaDinConsum = AdaugaBagheta(
            {FOchi.FCodPrSupBaghetaDinConsum, FProfil.IDUnicProfilBaghetaSup, culori, true}, LungimePrSup());

        // Replaced even when the row names no bead, so the gaskets then go by the shortened length
        // too.
        FLungime = LungimeBagheta();
        const QString cod = Cod(u"Bagheta"_s);
        if (cod.isEmpty()) return;
        FOchi.FCodBaghetaDinConsum = cod;
        FOchi.FDenBaghetaDinConsum = AdaugaBagheta({cod, FProfil.IDUnicProfilBagheta, culori, true}, FLungime);
    }

    // ---- Lengths, as in the cutting list ----

    double LungimePrSup() const {
        return IntreVecine(FLungime, &TSipciOchi::TLatimi::PrSup, CapatPrSup(FLatura, true, FSipci.Taiere),
                           CapatPrSup(FLatura, false, FSipci.Taiere));
    }

    double LungimeBagheta() const {
        const TAdancimi& latime = FSipci.LatimePrSup;
        const TCapatSipca capat1 = CapatBagheta(FLatura, true, latime, FSipci.Taiere),
                          capat2 = CapatBagheta(FLatura, false, latime, FSipci.Taiere);
        double lungime = FLungime;
        // The bead lies inside the additional profiles. One on this side or on either neighbour
        // changes where its ends fall, so the length is taken anew at those depths; without any,
        // the length of the side stands.
        if (latime(FLatura) != 0 || latime(capat1.Vecina) != 0 || latime(capat2.Vecina) != 0) {
            lungime = LungimeLaAdancimi(FLatura, latime);
            // The new length lacks the bending allowance that FLungime already holds. It is added
            // only to a positive length, so that the allowance alone doesn't make a piece.
            if (lungime > 0) lungime += FAdaus;
        }
        return IntreVecine(lungime, &TSipciOchi::TLatimi::Bagheta, capat1, capat2);
    }

    // It lies around the daylight, so its mitres add to the length.
    double LungimePrSupExt(double latime) const {
        if (FLungimeInterioara <= 0) return 0;
        double lungime = FLungimeInterioara;
        for (const bool laStart : {true, false}) {
            // An end cut at less than 90 degrees adds the length of its corner, which depends on
            // the angle and the width; a square end adds nothing.
            const double unghi = CapatBagheta(FLatura, laStart, PanaLaLumina(), FSipci.Taiere).Unghi;
            if (unghi < 90) lungime += LungimeColt(unghi, latime);
        }
        return lungime;
    }

    // Returns what is left of a length between the pieces that it butts against.
    double IntreVecine(double lungime, double TSipciOchi::TLatimi::*latime, const TCapatSipca& capat1,
                       const TCapatSipca& capat2) const {
        // Each end loses what the piece it meets takes up: 1000 with 20 at either end leaves 960.
        // A negative rest becomes 0, for which AdaugaBagheta books no piece.
        for (const TCapatSipca* capat : {&capat1, &capat2})
            lungime -= capat->Scurtare(FSipci.Latimi(capat->Vecina).*latime);
        return std::max(lungime, 0.0);
    }

    void AdaugaExteriorul() {
        const QString campCuloare = u"CuloareExt"_s, campCod = u"ProfilSuplimentarExt"_s;
        // Both choices are the same, so outside there is no second colour to fall back on.
        const TCuloriBagheta culori{FCulori.Ext1, campCuloare, FCulori.Ext1, campCuloare};
        if (FCuSipca)
            AdaugaBagheta({Cod(campCod), FProfil.IDUnicProfilBaghetaSupExt, culori},
                          LungimePrSupExt(Latime(campCod, culori)));
        FOchi.FCodGarnituraGeamDinConsum = Cod(u"Garnitura"_s);
        AdaugaGarnitura(FOchi.FCodGarnituraGeamDinConsum);
    }

    // Built anew for each article, because FLungime changes between them.
    TProfilDeLegat Element(double nrBuc) const {
        return {.Ochi = &FOchi, .Latura = &FLatura, .Lungime = FLungime, .NrBuc = nrBuc};
    }

    void AdaugaGarnitura(const QString& cod) const {
        ConsumPiesaDinProfile(c, {cod, c.FRS.rsNuExistaGarnitura, true, Element(FNrBuc)});
    }

    // An empty code is passed over without a message. The column gives the number for each side,
    // by default 1: 5 windows with 2 each make 10.
    void AdaugaLaBucata(const QString& campCod, const QString& campNumar) const {
        if (const QString cod = Cod(campCod); !cod.isEmpty())
            ConsumPiesaDinProfile(
                c, {cod, c.FRS.rsNuExistaAdaptorClot, false, Element(FNrBuc * CitesteCampFloat(FRand, campNumar, 1))});
    }

    TCuloriBagheta CuloriInterioare() const {
        return {FCulori.Bagheta1, FCulori.Bagheta1Camp, FCulori.Bagheta2, FCulori.Bagheta2Camp};
    }

    // Stands on the colour that the bead gets; nothing when neither exists.
    std::optional<QString> CautaCuloarea(const TCuloriBagheta& culori) const {
        // The position left in the colour table is part of the result: CautaArticolul reads the
        // colour category from it and must follow directly.
        for (const QString& culoare : {culori.Prima, culori.ADoua})
            if (!culoare.isEmpty() && CautaCheia(&c.FTab.cdsCulori, {culoare})) return culoare;
        return {};
    }

    // Stands on the bead's article in the colour just found.
    bool CautaArticolul(const QString& cod) const {
        const QString categorie = ValoareCampText(c.FTab.cdsCulori, u"CategorieCuloare"_s);
        // A row marked as a bead comes first; failing that, any row with the code and the category
        // will do.
        return CautaCheia(&c.FcdsProfile_Cod_CCul, {cod, categorie, u"Bagheta"_s}) ||
               CautaCheia(&c.FcdsProfile_Cod_CCul, {cod, categorie});
    }

    // Returns the width of the article that a column of the row names; 0 without one.
    double Latime(const QString& camp, const TCuloriBagheta& culori) const {
        const QString cod = Cod(camp);
        // Silent on failure, since AdaugaBagheta repeats both searches and reports what is
        // missing.
        if (cod.isEmpty() || !CautaCuloarea(culori) || !CautaArticolul(cod)) return 0;
        return CitesteCampFloat(c.FcdsProfile_Cod_CCul, u"C_Total"_s, 0);
    }

    bool BaghetaEsteIntoarsa() const {
        // Which opening direction turns the bead depends on the face on which it sits. A profile
        // with InversareIntExtBlocata doesn't get its colours swapped.
        return !FProfil.InversareIntExtBlocata &&
               (FProfil.BaghetaPeExterior ? FOchi.EOchiInTocCuDescInt() : FOchi.EOchiInTocCuDescExt());
    }

    // Returns the article's name. Without a length there is no piece.
    QString AdaugaBagheta(const TCerereBagheta& cerere, double lungime) const {
        if (cerere.Cod.isEmpty()) return {};
        const std::optional<QString> culoare = CautaCuloarea(cerere.Culori);
        if (!culoare) {
            // The message names the last colour tried, with its column.
            const bool aDoua = !cerere.Culori.ADoua.isEmpty();
            c.Eroare(c.FRS.rsNuExistaCuloareaXDinCampulX,
                     {aDoua ? cerere.Culori.ADoua : cerere.Culori.Prima,
                      c.FRS.FTrsFN->TranslateFieldName(aDoua ? cerere.Culori.CampADoua : cerere.Culori.CampPrima)});
            return {};
        }
        if (!CautaArticolul(cerere.Cod)) {
            c.Eroare(c.FRS.rsNuExistaSipca,
                     {cerere.Cod + u' ' + ValoareCampText(c.FTab.cdsCulori, u"CategorieCuloare"_s)});
            return {};
        }

        // The applied colours come from the side's profile, but the base colour is the one just
        // found, which may be the fallback.
        TCuloareSimplu culori = CuloareSimpluDinProfil(FProfil);
        culori.Baza = *culoare;
        if (cerere.CuInversare && BaghetaEsteIntoarsa()) culori.InvAplIntExt();
        TProfil bagheta;
        bagheta.IDUnicProfil = cerere.IDUnicProfil;
        c.FFunctiiNV.ExtrageProfilDinTabel(bagheta, ppNu, c.FcdsProfile_Cod_CCul, c.TabeleCulori(), {culori, {}, {}},
                                           FFereastra.FSerieProfile, c.NodTree(), cerere.Cod);

        TProfilDeLegat element = Element(FNrBuc);
        element.Pozitie = FLatura.PozObligatorieProfil();
        // The name is returned even when nothing is booked, so the opening still shows which bead
        // belongs to it.
        if (lungime > 0)
            ConsumProfil(
                c, {.Profil = bagheta, .Lungime = lungime, .NrTermopan = FOchi.NrUmplutura(), .Element = element});
        return bagheta.Denumire;
    }

    // The constructor reads c, FFereastra and FProfil while it sets FRand, FNrBuc and FCuSipca, so
    // they must stay declared ahead of these.
    TContextConsum& c;
    TOchi& FOchi;
    TFereastraUsa& FFereastra;
    TLatura& FLatura;
    const TProfil& FProfil; // of the side
    TSipciOchi& FSipci;
    TDataSet& FRand;
    const double FNrBuc;
    const bool FCuSipca;                             // the profile takes a bead
    double FLungime, FLungimeInterioara, FAdaus = 0; // the last for bending an arch
    QString FTip;
    TCulBazaBagheta FCulori;
    bool FAreRand = false;                  // a search for this side has left the table on a row
    std::optional<TBookmark> FRandInterior; // for what lies inside; none: the side gets nothing
};

} // namespace

void ConsumBagheteOchi(TContextConsum& c, TOchi& Ochi) {
    if (!Ochi.EOchiCuGeamDimPeste0mm() || !Ochi.FFormaNC_Int) return;
    // AdaugaInteriorul takes an empty code as the sign to fall back on the frame's bead, so
    // nothing may remain from an earlier calculation.
    Ochi.FCodBaghetaDinConsum.clear();
    Ochi.FDenBaghetaDinConsum.clear();
    const TConturSipci contur(Ochi);
    TSipciOchi sipci{.Taiere{c.FSetariNV, Ochi.FParinteFereastraUsa->FSerieProfile},
                     .DupaNrLatura = std::vector<TSipciOchi::TLatimi>(contur->NrLaturi())};
    if (sipci.Taiere.PrSupLa90) sipci.LatimePrSup.SeIntalnesc = SipcileSeTaieDrept;
    std::vector<TBagheteLatura> laturi;
    for (TLatura* latura : *contur)
        if (!EsteTreapta(*latura)) laturi.emplace_back(c, Ochi, *latura, sipci).Pregateste();
    // Kept apart from the loop above, because the lengths need the widths of all the sides.
    for (TBagheteLatura& latura : laturi) latura.Adauga();
    Ochi.SeteazaC_GeamConformGrosimeTermopanDinConsum();
}
