// Glazing beads as cut pieces. Each side of a glass gets up to three: an inner additional profile, the bead, and an outer
// additional profile. The series' table of beads and gaskets names them by colour category, kind and glass thickness.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/calculation/cutting/CapeteSipci.h"
#include "design/calculation/cutting/LaturiDeDebitat.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/ConturSipci.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

namespace {

// Spaces out the drawer groups of the glass units: unit 2 with position group 3 becomes 203.
// Groups of different units stay apart only while the position group is below this value.
constexpr int GrupePeUmplutura = 100;
// The number of layer columns, `CodUmplutura1` to `CodUmplutura5`, that are read from a glass
// type.
constexpr int NrStraturi = 5;

// A bead or additional profile that the catalogue gives a side.
struct TArticolSipca {
    std::optional<TBookmark> Rand; // of its profile row; none: the side has no such piece
    double C_Total = 0;
    QString Culoare;
    TBookmark RandSipci; // of the bead table, which holds its cutting deviations
};

// What one side gets. A default one, with no rows set, means that the side has no pieces, although
// its neighbours still look at its zero widths.
struct TDateSipca {
    TArticolSipca PrSup, Bagheta, PrSupExt;
};

// Returns the side of the opening's inner outline on which the bead lies: the same one for beads that meet at a step.
const TLatura& LaturaIntreaga(const TLatura& latura, const TOchi& ochi) {
    // Counts whole sides, moving on only past a side that is neither a step nor followed by one.
    // For sides A, step S, B, C, D, each the `FLDr` of the one before, A, S and B all get 0, C
    // gets 1 and D gets 2, which makes 3 whole sides.
    int numar = 0, aBaghetei = 0;
    for (const TLatura* parte : *latura.FParinteFormaN) {
        if (parte == &latura) aBaghetei = numar;
        numar += !EsteTreapta(*parte) && !EsteTreapta(*parte->FLDr);
    }
    const TFormaNereg& contur = *ochi.FFormaNC_Int;
    // The number is used only if the inner outline has exactly as many sides as were counted.
    // Otherwise the two cannot be matched and the side stands for itself.
    return numar == contur.NrLaturi() ? *contur.LaturaDupaNr(aBaghetei) : latura;
}

double LungimeaLaturii(const TLatura& latura) {
    return latura.AreBolta() ? ArcSipca(latura).Lungime() : latura.LengthProfile();
}

} // namespace

// The beads of one glazed opening.
class TBaghete {
public:
    // Holds references into the calculation, which must outlive it. The row template is copied, so
    // what one opening writes in it does not reach the next.
    TBaghete(TCalculareDimDebGen& calcul, TOchi& ochi, const TDate_DimDebGen& rand)
        : FCalcul(calcul), DG(calcul.DG), FTab(calcul.FTab), FRS(calcul.FRS), FFunctiiNV(calcul.FFunctiiNV),
          FProfile(*calcul.FcdsClonaPrCodCat), FOchi(ochi), FRand(rand) {}

    void Adauga(const TTaiereSipci& taiere);

private:
    double GrosimeTermopan();
    TDateSipca CompleteazaDateSipca(const TProfil& profil);
    QString TipSipci(const TProfil& profil);
    bool AlegeCuloarea(QString& culoare, const QString& alternativa, const QString& tipSG);
    bool CautaSipciSiGarnituri(const QString& categorie, const QString& tipSG, bool cuMesaj);
    void CautaSipcaApropiata(const QString& categorie, const QString& tipSG);
    TArticolSipca Articol(const QString& camp, const QString& culoare, const QString& tipPreferat = {});
    bool CautaCuloarea(const QString& culoare);
    bool AuLoc(const TFormaNereg& contur) const;

    void AdaugaBaghetePeLatura(TLatura& latura, const TTaiereSipci& taiere);
    // Relies on `Adauga` having filled `FLaturi` in outline order, one entry for each side, so
    // that the side number is the index.
    const TDateSipca& Date(const TLatura& latura) const { return FLaturi[latura.NrLatura()]; }
    double LungimeInPrSup(const TLatura& latura, const TCapeteBara& capete) const;
    TPiesaDebitare PiesaSipca(const TLatura& latura, const TArticolSipca& articol, TOrdineDebitare ordine, int id,
                              bool cuInversare);
    void ProfilBaghetaDinTabel(const TProfil& alLaturii, const TArticolSipca& articol, bool cuInversare);
    double CuDeviatii(double lungime, const TArticolSipca& articol);
    bool Masoara(TPiesaDebitare& piesa, const TDateSipca& date, TArticolSipca TDateSipca::*articol, double lungime,
                 const TCapatSipca& capat1, const TCapatSipca& capat2);
    void VerificaLatimea() const;
    void AdaugaDerivatele(TLatura& latura, const TPiesaDebitare& bagheta);

    TCalculareDimDebGen& FCalcul;
    TDateGenerale_DimDebGen& DG;
    TBazaDateCDS& FTab;
    const TNVTrsStringsV2& FRS;
    TFunctiiNV& FFunctiiNV;
    TKSClientDataSet& FProfile; // by code, colour category and kind
    TOchi& FOchi;
    TDate_DimDebGen FRand;
    int FGrosime = 0;                    // of the glass
    // May hold a merely near row although the search returned false, so callers test this and not
    // just the result.
    std::optional<TBookmark> FRandSipci; // what the last search of the bead table allows to use
    std::vector<TDateSipca> FLaturi;     // by side number
    // Reads `FLaturi` at the moment it is called, so it gives widths only after all sides have
    // been looked up. It captures `this`, so a copy of the object would go on reading the sides of
    // the original.
    TAdancimi FLatimePrSup = [this](const TLatura& latura) { return Date(latura).PrSup.C_Total; };
};

// Goes through the glazed openings of a window and gives each its own `TBaghete`. What is the same
// for the whole window, such as the lock details and the owner, is put once in the template that
// they copy.
void TCalculareDimDebGen::AdaugaBaghete(TFereastraUsa& Fer) {
    // Without the setting, a window with odd angles or arches gets no beads at all, not even on
    // its straight openings.
    if (!FOptiuni.swInclusivSipciNereg && Fer.AreUnghiuriSauBolte(mnfuToate)) return;
    const TTaiereSipci taiere(FSetariNV, Fer.FSerieProfile);
    TDate_DimDebGen rand;
    rand.TabelOrigine = FcdsClonaPrCodCat.get();
    const auto broasca = Fer.AreFeronerieCuBroasca();
    rand.FeroCuBroasca = broasca.has_value();
    rand.DetaliiBroasca = broasca.value_or(TDetaliiCremon());
    rand.ActualizeazaCuloareProfil = rand.ToateLaturileAuAcelasiPr = true;
    rand.FerDeCareApartine = &Fer;
    // The loop runs over a vector of its own, so it does not depend on the window's list staying
    // unchanged. Openings without an inner outline are passed over, since `LaturaIntreaga`
    // dereferences it.
    for (TOchi* ochi : std::vector(Fer.OchiuriCuGeamSort()))
        if (ochi->FFormaNC_Int) TBaghete(*this, *ochi, rand).Adauga(taiere);
}

// Handles an opening in a fixed order: glass thickness, articles of all sides, check of the room,
// then the pieces side by side. The thickness comes first because it is part of the key of the
// bead table.
void TBaghete::Adauga(const TTaiereSipci& taiere) {
    DG.Ochi = &FOchi;
    DG.NrRama = FOchi.RamaInCareEste()->NrRamaInListaRame();
    FRand.EsteInCCV = FOchi.EOchiInCcv();
    FRand.EsteDreptunghi = FOchi.EsteDreptunghi();
    FRand.NrTermopanBagheta = FOchi.NrUmplutura();
    FRand.BaghetaDirectInCadru = FOchi.FParinteRama;
    // The bead table is searched by whole thickness, so 23.6 looks for 24.
    FGrosime = RotunjesteLaIntreg(GrosimeTermopan());

    // A piece is shortened by its neighbours', so all sides are looked up first.
    const TConturSipci sipci(FOchi);
    const TFormaNereg& contur = *sipci;
    for (const TLatura* latura : contur) FLaturi.push_back(CompleteazaDateSipca(latura->FProfil));
    // Must come before the check of the room and the measuring of beads, as both work with
    // `FLatimePrSup`.
    if (taiere.PrSupLa90) FLatimePrSup.SeIntalnesc = SipcileSeTaieDrept;
    // When the profiles do not fit, the whole opening is left without beads; only the message
    // remains.
    if (!AuLoc(contur)) return;
    for (TLatura* latura : LaturiDeDebitat(contur, FCalcul.FSetariNV.SetariDiverse_ExcludeBolteleLaDimDebitare))
        AdaugaBaghetePeLatura(*latura, taiere);
}

// ---- The articles ----

double TBaghete::GrosimeTermopan() {
    // Takes the thickness of the glass type itself if it is at least 1, else adds up its layers.
    // An unknown type gives a message and 0, and the search for beads goes on with that 0.
    TDataSet &tipuri = FTab.cdsTipuriUmplutura, &straturi = FTab.cdsUmpluturi;
    if (!Cauta(&tipuri, u"Denumire"_s, {FOchi.DenTermopan()})) {
        AdaugaMesajDebitare(DG.Nod, FRS.rsNuExistaTermopanul, {FOchi.DenTermopan()});
        return 0;
    }
    if (const double grosime = CitesteCampFloat(tipuri, u"Grosime"_s, 0); grosime >= 1) {
        // The opening in the model is brought in line with the table. With 23.6 in the table and
        // 23 in the model, the model gets 24, while the caller receives the unrounded 23.6.
        if (RotunjesteLaIntreg(grosime) != FOchi.FTermopan.Grosime)
            FOchi.SetGrosimeTermopan(RotunjesteLaIntreg(grosime));
        return grosime;
    }
    double suma = 0;
    // Empty columns are skipped, so the layers need not be consecutive. Layers of 4, 16 and 4 make
    // 24; a code missing from the layer table adds nothing and leaves a message.
    for (int nr = 1; nr <= NrStraturi; ++nr) {
        const QString cod = CitesteCampText(tipuri, u"CodUmplutura"_s + QString::number(nr));
        if (cod.isEmpty()) continue;
        if (Cauta(&straturi, u"Cod_Mag"_s, {cod}))
            suma += CitesteCampFloat(straturi, u"Grosime"_s, 0);
        else
            AdaugaMesajDebitare(DG.Nod, FRS.rsNuExistaInStraturi, {cod});
    }
    return suma;
}

// Finds the row of the bead table for a side and then the articles that it names. The steps share
// the position of the colour table and `FRandSipci`, so their order matters. A kind of profile
// that carries no beads, or an unknown colour, gives an empty result.
TDateSipca TBaghete::CompleteazaDateSipca(const TProfil& profil) {
    if (!FFunctiiNV.RO_ProfilCuSipca(profil.TipProfilConsDeb)) return {};
    const QString tipSG = TipSipci(profil);
    if (!CautaCuloarea(profil.CulBaza.Culoare)) return {};
    const TCulBazaBagheta culori = FFunctiiNV.DeterminaCulBazaBaghetaIntExt(
        profil, FOchi, {&FTab.cdsCulori, &FTab.cdsCuloriApl, &FTab.cdsCuloriPlc});

    // With applied colours the row is sought by the category of the bead's colour, with a second
    // colour in reserve. Otherwise the category of the profile itself decides. The results are not
    // used, because a near row also counts.
    QString culoare = culori.Bagheta1, culoareExt = culori.Ext1;
    if (profil.AreCuloriAplicate())
        AlegeCuloarea(culoare, culori.Bagheta2, tipSG);
    else
        CautaSipciSiGarnituri(profil.CulBaza.CategorieCuloare, tipSG, true);
    if (!CautaCuloarea(culoare) || !FRandSipci) return {};

    TDateSipca date;
    // Both articles must be read before the outer colour is searched below, since that search
    // replaces `FRandSipci`.
    date.PrSup = Articol(u"ProfilSuplimentar"_s, culoare);
    date.Bagheta = Articol(u"Bagheta"_s, culoare, u"Bagheta"_s);
    // The outer piece can have a row of its own. An outer colour that does not exist keeps the row
    // found before, but a failed search clears it, hence the next test.
    if (profil.AreCuloriAplicate() && FCalcul.ExistaCuloarea(culoareExt)) AlegeCuloarea(culoareExt, culori.Ext2, tipSG);
    if (FRandSipci) date.PrSupExt = Articol(u"ProfilSuplimentarExt"_s, culoareExt);
    return date;
}

// Returns the kind of beads and gaskets: the profile's, else the opening's.
QString TBaghete::TipSipci(const TProfil& profil) {
    QString tip;
    // A successful search leaves the profile table on the row from which the kind is read.
    if (FCalcul.CautaInProfile(profil))
        tip = CitesteCampText(FTab.cdsProfile, u"TipSG"_s);
    else
        AdaugaMesajDebitare(DG.Nod, FRS.rsNuExistaArticolulX,
                            {QStringList{profil.Cod, profil.Varianta, profil.Denumire}.join(u", "_s)});
    return tip.isEmpty() ? FOchi.FTipSipciSiGarnituri : tip;
}

// Searches the bead table for the colour; when it has no row, the alternative takes its place.
bool TBaghete::AlegeCuloarea(QString& culoare, const QString& alternativa, const QString& tipSG) {
    // Cleared first, so that an unknown colour cannot leave the row of an earlier search in force.
    FRandSipci.reset();
    // The colour search comes first because it places the colour table on the row whose category
    // is read. A missing bead row is reported only when there is no alternative left to try.
    if (CautaCuloarea(culoare) &&
        CautaSipciSiGarnituri(CitesteCampText(FTab.cdsCulori, u"CategorieCuloare"_s), tipSG, alternativa.isEmpty()))
        return true;
    // Recurses at most once, as the second call has no alternative. `culoare` is changed for the
    // caller even if that call fails too. A near row of the first colour is dropped here, so an
    // exact row of the alternative wins over it.
    return !alternativa.isEmpty() && AlegeCuloarea(culoare = alternativa, {}, tipSG);
}

// Returns whether the exact row exists. Without it the settings may allow the nearest one.
bool TBaghete::CautaSipciSiGarnituri(const QString& categorie, const QString& tipSG, bool cuMesaj) {
    TDataSet& sipci = FTab.cdsSipciSiGarnituri;
    FRandSipci.reset();
    if (sipci.Active() && sipci.FindKey({categorie, tipSG, FGrosime})) {
        FRandSipci = sipci.GetBookmark();
        return true;
    }
    if (cuMesaj)
        AdaugaMesajDebitare(DG.Nod, FRS.rsNuExistaSipciSiGarnituriTipXGrosimeXCatCulX,
                            {tipSG, QString::number(FGrosime), categorie});
    // Allowed by the setting, a near row is put in `FRandSipci`, yet the result stays false so
    // that `AlegeCuloarea` still tries its alternative.
    if (sipci.Active() && FCalcul.FSetariNV.AdaugaBGChiarDacaSuntNecorespunzatoare)
        CautaSipcaApropiata(categorie, tipSG);
    return false;
}

// Of the colour category's rows the first with the nearest thickness; of two as near, one of that kind.
void TBaghete::CautaSipcaApropiata(const QString& categorie, const QString& tipSG) {
    TDataSet& sipci = FTab.cdsSipciSiGarnituri;
    // A search by the first key field alone gives the start of the category. The loop stops at the
    // first other category, so it needs the rows in the order of that key.
    if (!sipci.FindKey({categorie})) return;
    const TField &aRandului = sipci.FieldByName(u"CategorieCuloareProfil"_s), &tip = sipci.FieldByName(u"TipSG"_s),
                 &grosime = sipci.FieldByName(u"Grosime"_s);
    std::pair<double, bool> ceaMaiMica;
    for (; !sipci.Eof() && aRandului.AsString() == categorie; sipci.Next()) {
        // Pairs compare by thickness first and then by kind, where false, the same kind, is
        // smaller. For a glass of 24, a row of 22 of another kind gives (2, true) and is replaced
        // by one of 26 of the same kind, (2, false). Equal pairs keep the earlier row.
        const std::pair abatere(std::abs(grosime.AsFloat() - FGrosime), tip.AsString() != tipSG);
        if (FRandSipci && abatere >= ceaMaiMica) continue;
        ceaMaiMica = abatere;
        FRandSipci = sipci.GetBookmark();
    }
}

// Returns the article that a column of the bead table's row names, in that colour.
TArticolSipca TBaghete::Articol(const QString& camp, const QString& culoare, const QString& tipPreferat) {
    // `FRandSipci` must be set. The bead table is placed again, because searches made in between
    // may have moved it.
    FTab.cdsSipciSiGarnituri.GotoBookmark(*FRandSipci);
    const QString cod = CitesteCampText(FTab.cdsSipciSiGarnituri, camp);
    // An empty column means that the series has no such piece, which is no reason for a message.
    if (cod.isEmpty() || !FProfile.Active() || !CautaCuloarea(culoare)) return {};
    const QString categorie = CitesteCampText(FTab.cdsCulori, u"CategorieCuloare"_s);
    // The preferred kind is tried first and then any kind of that code and category. The search
    // that succeeds leaves `FProfile` on the row whose bookmark and width are returned.
    if ((!tipPreferat.isEmpty() && FProfile.FindKey({cod, categorie, tipPreferat})) ||
        FProfile.FindKey({cod, categorie}))
        return {FProfile.GetBookmark(), CitesteCampFloat(FProfile, u"C_Total"_s, 0), culoare, *FRandSipci};
    AdaugaMesajDebitare(DG.Nod, FRS.rsNuExistaArticolulX, {cod + u", "_s + categorie});
    return {};
}

// Besides answering, it leaves `cdsCulori` on the colour found, and the callers read the category
// from there.
bool TBaghete::CautaCuloarea(const QString& culoare) {
    if (FCalcul.ExistaCuloarea(culoare)) return true;
    AdaugaMesajDebitare(DG.Nod, FRS.rsNuExistaCuloareaX, {culoare});
    return false;
}

// Returns whether the beads have room, and their inner additional profiles fit together; a message tells when they do not.
bool TBaghete::AuLoc(const TFormaNereg& contur) const {
    if (IncapeLaAdancimi(contur, FLatimePrSup)) return true;
    QString pentru = FOchi.DenTermopan();
    // If some side has an inner additional profile, the message names the first of these instead
    // of the glass.
    const auto cuPrSup =
        std::ranges::find_if(FLaturi, [](const TDateSipca& date) { return date.PrSup.Rand.has_value(); });
    if (cuPrSup != FLaturi.end()) {
        FProfile.GotoBookmark(*cuPrSup->PrSup.Rand);
        pentru = CitesteCampText(FProfile, u"Denumire"_s);
    }
    // The smaller dimension is the one blamed: an opening of 600 by 400 is reported as too low,
    // and a square one as well.
    const bool ingust = contur.Width() < contur.Height();
    AdaugaMesajDebitare(
        DG.Nod, ingust ? FRS.rsOchiulXAreLatimeaPreaMicaPtTermopanulX : FRS.rsOchiulXAreInaltimeaPreaMicaPtTermopanulX,
        {QString::number(FOchi.FNrOchi), pentru});
    return false;
}

// ---- The pieces ----

void TBaghete::AdaugaBaghetePeLatura(TLatura& latura, const TTaiereSipci& taiere) {
    // One bar can run on over the sides at its ends, so `Prima` and `Ultima` may differ from
    // `latura`. Angles and neighbours are therefore taken from them, while articles and ids come
    // from `latura`.
    const TProfil& profil = latura.FProfil;
    const TCapeteBara capete(latura);
    const TLatura &prima = capete.Prima, &ultima = capete.Ultima;
    const TDateSipca& date = Date(latura);
    // The two conditions cancel out: a bead on the outside of a window that is already inverted is
    // not inverted.
    DG.swInversareProfilIntExt =
        (DG.swInversareProfileFereastraIntExt && FOchi.EOchiInToc()) != profil.BaghetaPeExterior;
    const TLatura& intreaga = LaturaIntreaga(latura, FOchi);
    FRand.PozProfilSimpluRO = FCalcul.SeteazaPozitiaLaturii(
        intreaga, DG.FerUsa->NrPrimeiUmpluturiStr(&FOchi, false, intreaga.PozProfilLaturaSDSJ(false)));
    FRand.IDUnicProfilBaza = profil.IDUnicProfil;
    FRand.NrProfilInCadru = FFunctiiNV.PozitieProfilCaNumar(latura.PozObligatorieProfil());
    FRand.PozObligProfilOV = FFunctiiNV.PozitieProfilOVRO(latura.PozObligatorieProfilOV());

    // The allowance for an arch, once for each end.
    const double adaus = latura.AreBolta() ? 2 * FCalcul.FSetariNV.SetariDiverse_edtAdausLaBolte : 0;
    double lungime = LungimeaLaturii(latura) + adaus + capete.LungCuplate;

    // Measured along the full side, before the length is reduced for the bead.
    if (date.PrSup.Rand) {
        TPiesaDebitare piesa = PiesaSipca(latura, date.PrSup, odSupBagheta, profil.IDUnicProfilBaghetaSup, true);
        if (Masoara(piesa, date, &TDateSipca::PrSup, lungime, CapatPrSup(prima, true, taiere),
                    CapatPrSup(ultima, false, taiere)))
            FCalcul.AdaugaInDimDebGen(piesa, FRand);
    }

    const TCapatSipca capat1 = CapatBagheta(prima, true, FLatimePrSup, taiere),
                      capat2 = CapatBagheta(ultima, false, FLatimePrSup, taiere);
    // The neighbours count too, as their additional profiles shorten the line of this bead even
    // when its own side has none.
    if (date.PrSup.Rand || Date(capat1.Vecina).PrSup.Rand || Date(capat2.Vecina).PrSup.Rand) {
        lungime = LungimeInPrSup(latura, capete);
        // Added only to a positive length. Otherwise the allowance could bring back a bead for
        // which the additional profiles leave no room.
        if (lungime > 0) lungime += adaus;
    }
    if (date.Bagheta.Rand && lungime > 0) {
        TPiesaDebitare piesa = PiesaSipca(latura, date.Bagheta, odBagheta, profil.IDUnicProfilBagheta, true);
        if (Masoara(piesa, date, &TDateSipca::Bagheta, lungime, capat1, capat2)) {
            FCalcul.AdaugaInDimDebGen(piesa, FRand);
            AdaugaDerivatele(latura, piesa);
        }
    }
    if (!date.PrSupExt.Rand) return;
    // The outer piece starts from the daylight and not from the side, except on an arch, which
    // keeps its own length with the allowance.
    double lumina = latura.AreBolta() ? LungimeaLaturii(latura) + adaus : LungimeLuminii(latura);
    for (const TLatura* capat : {&prima, &ultima}) // bent with the arch
        if (capat != &latura) lumina += LungimeLuminii(*capat);
    if (lumina <= 0) return;
    TPiesaDebitare piesa = PiesaSipca(latura, date.PrSupExt, odSupBagheta, profil.IDUnicProfilBaghetaSupExt, false);
    VerificaLatimea();
    // The angles must be set before the lengths, as `ColturiAscutite` in the next step depends on
    // them.
    piesa.Dim.SetUnghiuri(CapatBagheta(prima, true, PanaLaLumina(), taiere).Unghi,
                          CapatBagheta(ultima, false, PanaLaLumina(), taiere).Unghi);
    // It lies around the daylight, so its mitres add to the length.
    piesa.Dim.SetLungimi(CuDeviatii(lumina + piesa.Dim.ColturiAscutite(), date.PrSupExt));
    // The inner length is the bare daylight, without mitres or cutting deviations.
    piesa.Dim.LungPInterior = lumina;
    FCalcul.AdaugaInDimDebGen(piesa, FRand);
}

// The additional profiles lie along the sides; the bead's length is that of the line which they leave.
double TBaghete::LungimeInPrSup(const TLatura& latura, const TCapeteBara& capete) const {
    // Adds the lines of the end sides to that of the side itself. The comparison below keeps a bar
    // that ends on its own side from counting it twice.
    double suma = LungimeLaAdancimi(latura, FLatimePrSup);
    for (const TLatura* capat : {&capete.Prima, &capete.Ultima})
        if (capat != &latura) suma += LungimeLaAdancimi(*capat, FLatimePrSup);
    return suma;
}

// Makes the article the current profile, and returns its piece without lengths and angles.
TPiesaDebitare TBaghete::PiesaSipca(const TLatura& latura, const TArticolSipca& articol, TOrdineDebitare ordine, int id,
                                    bool cuInversare) {
    // The order of the steps matters: `ProfilBaghetaDinTabel` resets `DG.Profil`, so the id can be
    // given only afterwards, and the piece is built from the finished profile.
    DG.Ordine = ordine;
    ProfilBaghetaDinTabel(latura.FProfil, articol, cuInversare);
    DG.Profil.IDUnicProfil = id;
    TPiesaDebitare piesa = FCalcul.PiesaDinProfil(DG.Profil, FCalcul.CodCuloare(DG.Profil));
    piesa.TipProfilConsDeb = ordine == odBagheta ? u"Bagheta"_s : u"PrSupBagheta"_s;
    piesa.ListaSertar = piesa.ID_SertarBagheta = FOchi.FSertarBagheta;
    piesa.ID_RamaDeLaToc = DG.FerUsa->Toc()->FID_RamaSudura;
    piesa.GrupaInSertar = FRand.NrTermopanBagheta * GrupePeUmplutura + FCalcul.GrupaDupaPozitie(false);
    piesa.Dim.C_TotalP = DG.Profil.C_Total;
    const TArcSipca arc = ArcSipca(latura);
    piesa.Dim.HBoltaCerc = arc.Sageata;
    piesa.Dim.RazaCerc = arc.Raza;
    piesa.Dim.CoardaCerc = arc.Coarda;
    return piesa;
}

// A piece that shows on the outside takes the outer applied colour of its side as its inner one.
void TBaghete::ProfilBaghetaDinTabel(const TProfil& alLaturii, const TArticolSipca& articol, bool cuInversare) {
    // Works on a copy of the side's colours: the base becomes that of the article and the applied
    // ones stay. They are exchanged only if the caller allows it, the profile does not block it,
    // and the opening lies in the frame with the matching opening direction.
    TCuloareSimplu culoare = CuloareSimpluDinProfil(alLaturii);
    culoare.Baza = articol.Culoare;
    if (cuInversare && !alLaturii.InversareIntExtBlocata &&
        (alLaturii.BaghetaPeExterior ? FOchi.EOchiInTocCuDescInt() : FOchi.EOchiInTocCuDescExt()))
        culoare.InvAplIntExt();

    FProfile.GotoBookmark(*articol.Rand);
    // Emptied before it is filled, so that nothing of the previous piece remains in the shared
    // profile.
    DG.Profil.Reset();
    FFunctiiNV.ExtrageProfilDinTabel(DG.Profil, ppNu, FProfile, {&FTab.cdsCulori, &FTab.cdsCuloriApl},
                                     {culoare, {}, {}}, DG.FerUsa->FSerieProfile, DG.Nod,
                                     CitesteCampText(FProfile, u"Denumire"_s));
}

// Uses the row from which this very article came, since the outer additional profile may come from
// another row than the bead.
double TBaghete::CuDeviatii(double lungime, const TArticolSipca& articol) {
    FTab.cdsSipciSiGarnituri.GotoBookmark(articol.RandSipci);
    FFunctiiNV.AdaugaDeviatiiDebitare(lungime, FTab.cdsSipciSiGarnituri, false);
    return lungime;
}

// Returns false for a piece that its neighbours leave no length.
bool TBaghete::Masoara(TPiesaDebitare& piesa, const TDateSipca& date, TArticolSipca TDateSipca::*articol,
                       double lungime, const TCapatSipca& capat1, const TCapatSipca& capat2) {
    // The width matters only where a neighbour shortens the piece, so a zero width is reported
    // just in that case.
    if (capat1.Scurtat || capat2.Scurtat) VerificaLatimea();
    // Each end is shortened according to the same kind of article on the neighbouring side: beads
    // by beads, additional profiles by additional profiles. If the ends take 20 each, 1000 becomes
    // 960.
    for (const TCapatSipca* capat : {&capat1, &capat2})
        lungime -= capat->Scurtare((Date(capat->Vecina).*articol).C_Total);
    piesa.Dim.SetUnghiuri(capat1.Unghi, capat2.Unghi);
    piesa.Dim.SetLungimi(CuDeviatii(lungime, date.*articol));
    const double ascutite = piesa.Dim.ColturiAscutite();
    // With end corners of 20 and 15, of which only the 20 is acute, a total of 1000 grows by 15 to
    // 1015, and the inner length becomes 995.
    piesa.Dim.LungPTotal += piesa.Dim.LungColtA + piesa.Dim.LungColtB - ascutite; // above 90 degrees the cut leans out
    piesa.Dim.LungPInterior = piesa.Dim.LungPTotal - ascutite;
    // Tested after the deviations, which can themselves use up a short piece. The callers then
    // write nothing.
    return piesa.Dim.LungP > 0;
}

void TBaghete::VerificaLatimea() const {
    // Gives a message only; the piece is still cut, with nothing taken off for its width.
    if (DG.Profil.C_Total == 0) AdaugaMesajDebitare(DG.Nod, FRS.rsProfilulXAreC_Total0, {DG.Profil.Cod});
}

// They take their ids from the block of the side's profile, after those that it derived itself.
void TBaghete::AdaugaDerivatele(TLatura& latura, const TPiesaDebitare& bagheta) {
    // `baza` is a copy, whereas `inModel` points to the profile in the window. The conditional
    // below passes the id counter of the one in the window when the id is found there, and that of
    // the copy otherwise.
    TProfil baza = latura.FProfil;
    TProfil* inModel = DG.FerUsa->PProfilBazaDupaID(baza.IDUnicProfil);
    // Holds the drawer of the beads just for the call that derives the pieces. It is cleared
    // afterwards, so that pieces derived from other profiles do not land in it.
    DG.ID_SertarBaghetaPtProfileDinFunctii = FOchi.FSertarBagheta;
    FCalcul.AdaugaProfileDerivate(bagheta, FRand,
                                  {.Element = {.Pozitie = latura.PozObligatorieProfil(), .Latura = &latura}}, baza,
                                  (inModel ? *inModel : baza).IDUnicProfilFunctiiLiber);
    DG.ID_SertarBaghetaPtProfileDinFunctii.clear();
}
