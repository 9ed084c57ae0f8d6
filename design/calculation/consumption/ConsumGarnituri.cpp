// The rebate gaskets around a sash: inner, middle and outer one, chosen by the gasket type and the colour of each face.
#include "design/calculation/consumption/ElementeConsum.h"

#include "containers/BazaDateCDS.h"
#include "design/bom/rules/Regula.h"
#include "design/orders/ComandaCFU.h"

namespace {

class TGarnituriBataie {
public:
    TGarnituriBataie(TContextConsum& context, TOchi& ochi)
        : c(context), FOchi(ochi), FFereastra(*ochi.FParinteFereastraUsa), FProfil(*ochi.PProfilSus()),
          FTipuri(c.FTab.cdsTipGarnituri), FTip(TipGarnituri()),
          FCategorie(c.CategorieCuloare(FProfil.CulBaza.Culoare)) {}

    void Calculeaza() {
        const QString interior = u"GarnituraInt"_s, mijloc = u"GarnituraMij"_s, exterior = u"GarnituraExt"_s;
        TFereastraUsa& f = FFereastra;
        if (FProfil.AreCuloriAplicate() || FProfil.ArePlacareExt()) {
            AlegeRandul({}, FProfil.CulAplInt.Culoare);
            f.FDenTipGarnituriBataieInt = Adauga(interior, false);
            AlegeRandul(FProfil.CulPlcExt.Culoare, FProfil.CulAplExt.Culoare);
            f.FDenTipGarnituriBataie = f.FDenTipGarnituriBataieExt = Adauga(exterior, true);
            AlegeRandul({}, FProfil.CulAplFlt.Culoare);
            f.FDenTipGarnituriBataieFlt = Adauga(mijloc, true);
        } else {
            CautaTipul(FCategorie);
            f.FDenTipGarnituriBataieInt = Adauga(interior, false);
            f.FDenTipGarnituriBataieFlt = Adauga(mijloc, true);
            f.FDenTipGarnituriBataie = f.FDenTipGarnituriBataieExt = Adauga(exterior, true);
        }
    }

private:
    // The sash's profile may demand a type; else the order's choice for the series holds, else the catalogue's.
    QString TipGarnituri() const {
        const TProfil& sus = *FOchi.FRama->PProfilSus();
        if (CautaCheia(&c.FTab.cdsProfile, {sus.Cod, sus.Varianta}))
            if (const QString tip = CitesteCampText(c.FTab.cdsProfile, u"TipGBataie"_s); !tip.isEmpty()) return tip;

        const QString camp = c.FFunctiiNV.RO_ProfilPrag(FOchi.PProfilJos()->TipProfil) ? u"TipGarnituriUsa"_s
                                                                                       : u"TipGarnituriFereastra"_s;
        TDataSet* const tabele[] = {c.FComanda->FcdsSetariSeriiLoc.get(), &c.FTab.cdsSetariSeriiProfile};
        for (TDataSet* setari : tabele)
            if (c.CautaSetarileSeriei(*setari, FFereastra.FSerieProfile, FFereastra.FSubSerieProfile))
                return CitesteCampText(*setari, camp);
        return {};
    }

    // Without a row for the type the table stays on any row, as the warning says.
    bool CautaTipul(const QString& categorie) const {
        const QString cheie = u"TipGarnituri;CategorieCuloare"_s;
        if (Cauta(&FTipuri, cheie, {FTip, categorie}) || Cauta(&FTipuri, cheie, {FTip, u""_s})) return true;
        c.AvertizareGenerala(c.FRS.rsNuExistaGarnituriXPtCatCulX, {FTip, categorie});
        return false;
    }

    // A cladding or a foil may ask for the gaskets of other base colours than the profile's.
    void AlegeRandul(const QString& placare, const QString& aplicata) const {
        TDataSet& culori = placare.isEmpty() ? c.FTab.cdsCuloriApl : c.FTab.cdsCuloriPlc;
        const QString& culoare = placare.isEmpty() ? aplicata : placare;
        const bool gasita = !culoare.isEmpty() && Cauta(&culori, u"Culoare"_s, {culoare});
        const QString ceruta = gasita ? CitesteCampText(culori, u"CulBazaCeruta"_s) : QString();
        if (ceruta.isEmpty()) {
            CautaTipul(FCategorie);
        } else if (!CautaTipul(c.CategorieCuloare(ceruta))) {
            const QString aDoua = CitesteCampText(culori, u"CulBazaCeruta2"_s);
            if (!aDoua.isEmpty()) CautaTipul(c.CategorieCuloare(aDoua));
        }
    }

    // The inactive leaf has no gasket towards the active one.
    double Lungime(bool faraPrag) const {
        double lungime = 0;
        for (const TLatura* latura : *FOchi.FFormaNereg) {
            const QString& tip = latura->FProfil.TipProfil;
            const bool spreCanatulActiv =
                !FOchi.FActiv && (tip == u"Stulp" || tip == u"TipStulp" || tip == u"TipBandou");
            if (!spreCanatulActiv && !(faraPrag && c.FFunctiiNV.RO_ProfilPrag(tip))) lungime += latura->LengthC(cpInt);
        }
        return lungime;
    }

    // Charges the gasket that the current row names in that column. Returns the row's name.
    QString Adauga(const QString& camp, bool faraPrag) const {
        if (!FTipuri.Active()) return {};
        ConsumPiesaDinProfile(
            c,
            {.Cod = CitesteCampText(FTipuri, camp),
             .MesajLipsa = c.FRS.rsNuExistaGarnitura,
             .Element = {.Ochi = &FOchi, .Lungime = Lungime(faraPrag), .NrBuc = double(FFereastra.NrBucatiTotal())}});
        return CitesteCampText(FTipuri, u"Denumire"_s);
    }

    TContextConsum& c;
    TOchi& FOchi;
    TFereastraUsa& FFereastra;
    const TProfil& FProfil; // the top one of the opening, whose colours count
    TDataSet& FTipuri;
    const QString FTip, FCategorie;
};

} // namespace

void ConsumGarnituriBataie(TContextConsum& c, TOchi& Ochi) { TGarnituriBataie(c, Ochi).Calculeaza(); }
