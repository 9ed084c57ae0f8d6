// The pieces that are not in the model but follow from link texts of the catalogue: those of a placed profile, level by
// level, and those of an installation type and of a filling type.
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/calculation/cutting/ColoaneDebitare.h"
#include "design/calculation/cutting/RandDebitare.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/panel/ProfilLegatura.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

#include <QScopedValueRollback>

// What all pieces derived from one placed profile share.
struct TCalculareDimDebGen::TLantDerivate {
    // The references point to objects of the caller, so a chain must not outlive the call of
    // AdaugaProfileDerivate that builds it.
    const TPiesaDebitare& PiesaBaza;
    const TDate_DimDebGen& RandBaza;
    // One request serves the whole chain; AdaugaNivelDerivat changes its profile and length at
    // each level, while the place stays that of the placed profile.
    TCerereProfileDerivate Cerere;
    // Not constant, because PiesaDerivata may write the code of the replacing piece into it.
    TProfil& Baza;
    // The caller's own counter, so ids handed out here are not given again on a later call with
    // the same counter.
    int& IDUnicProfilLiber;
    std::vector<std::pair<QString, QString>> Stramosi{}; // codes and variants from the placed profile down
};

namespace {

constexpr int NrIDuriFunctii = 50; // in a profile's block of ids

// Used for lengths, widths and angles alike; a difference of 0.01 still counts as equal.
bool Egale(double a, double b) { return std::abs(a - b) <= 0.01; }

// The window at hand comes first, then the first one of the panel. The result is null when there
// is neither.
TFereastraUsa* FereastraSauPrimaDinPanou(const TObiect_DimDebGen& obiect) {
    if (obiect.FerUsa || !obiect.Pan || obiect.Pan->FFerestreUsi.empty()) return obiect.FerUsa;
    return obiect.Pan->FFerestreUsi.front().get();
}

// The opening may be null; the piece then counts as not being in a sash.
TDate_DimDebGen RandDinDerivat(const TProfilLung& derivat, const TObiect_DimDebGen& obiect, const TOchi* ochi,
                               double lungBaza) {
    TDate_DimDebGen rand;
    rand.EsteInCCV = ochi && ochi->EOchiInCcv();
    rand.OptiPtConsum = derivat.OptiPtConsum;
    rand.EsteArticolLaBucata = derivat.EsteArticolLaBucata;
    rand.UBeta1 = derivat.UBeta1;
    rand.UBeta2 = derivat.UBeta2;
    rand.LungProfilBaza = lungBaza;
    rand.FerDeCareApartine = FereastraSauPrimaDinPanou(obiect);
    return rand;
}

// Returns the piece's length and width, with its own angles or else its parent's.
TDimensiuni_DimDebGen DimensiuniProprii(const TProfilLung& derivat, const TDimensiuni_DimDebGen& parinte) {
    TDimensiuni_DimDebGen dim = TDimensiuni_DimDebGen::Dreapta(derivat.Lungime, derivat.Profil.C_Total);
    // A negative angle means that the link gave none. With -1 and 90 under a parent of 45 and 45,
    // the piece gets 45 and 90. An angle of 0 is taken as given.
    dim.UnghiA = derivat.U1 >= 0 ? derivat.U1 : parinte.UnghiA;
    dim.UnghiB = derivat.U2 >= 0 ? derivat.U2 : parinte.UnghiB;
    return dim;
}

bool AceeasiTaiere(const TDimensiuni_DimDebGen& dim, const TDimensiuni_DimDebGen& baza) {
    return Egale(dim.LungP, baza.LungP) && Egale(dim.UnghiA, baza.UnghiA) && Egale(dim.UnghiB, baza.UnghiB);
}

// The width does not matter between square cuts.
bool IdenticCuBaza(const TDimensiuni_DimDebGen& dim, const TDimensiuni_DimDebGen& baza) {
    // Testing the piece alone is enough, since AceeasiTaiere asks for the same angles in the base.
    // At 90 and 90 a width of 60 matches one of 70; at 45 and 45 it does not, because the width
    // changes the corners.
    const bool drept = std::abs(dim.UnghiA - 90) <= 0.1 && std::abs(dim.UnghiB - 90) <= 0.1;
    return AceeasiTaiere(dim, baza) && (drept || Egale(dim.C_TotalP, baza.C_TotalP));
}

void PuneOtelCentrat(TDimensiuni_DimDebGen& dim, double lungime, double cotaOtel) {
    // With a length of 1000 and an offset of 15 at each end the steel is 970.
    dim.LungO = lungime - 2 * cotaOtel;
    dim.C_OtelA = dim.C_OtelB = cotaOtel;
}

TDimensiuni_DimDebGen DimensiuniCaBaza(const TProfilLung& derivat, const TDimensiuni_DimDebGen& baza, double cotaOtel) {
    TDimensiuni_DimDebGen dim = baza;
    dim.C_TotalP = derivat.Profil.C_Total;
    // With equal widths the copy stands whole, with the arch and the steel of the base.
    if (Egale(dim.C_TotalP, baza.C_TotalP)) return dim;
    // The arch measures belong to the width of the base, so a piece of another width must not
    // inherit them, and its steel is centred anew. The offsets along the axis stay.
    dim.HBoltaCerc = dim.RazaCerc = dim.CoardaCerc = 0;
    PuneOtelCentrat(dim, derivat.Lungime, cotaOtel);
    return dim;
}

// Sets the offsets that tell where the piece lies along the axis of the placed profile.
void Pozitioneaza(TDimensiuni_DimDebGen& dim, const TProfilLung& derivat, const TDimensiuni_DimDebGen& parinte,
                  const TDimensiuni_DimDebGen& baza) {
    if (derivat.CapatCotaDif == ccpCentrat) {
        // Half of the difference in length goes to each end: a piece of 900 on a base of 1000
        // stands back 50, so an offset of 5 becomes -45. A longer piece gives a negative setback
        // and sticks out.
        const double retragere = (baza.LungP - dim.LungP) / 2;
        dim.C_DifA = baza.C_DifA - retragere;
        dim.C_DifB = baza.C_DifB - retragere;
        return;
    }
    // The member pointers let one formula serve both directions. The piece is measured from end A
    // unless the link names B.
    auto masurat = &TDimensiuni_DimDebGen::C_DifA, celalalt = &TDimensiuni_DimDebGen::C_DifB;
    if (derivat.CapatCotaDif == ccpB) std::swap(masurat, celalalt);
    const TStartCotaPozitionareProfil start = derivat.StartCotaDif;
    // The link's offset counts from the parent, from the placed profile or, for another start,
    // from zero. On the first level parent and base have the same dimensions.
    dim.*masurat = derivat.C_Dif + (start == scpParentPr ? parinte.*masurat : start == scpBasePr ? baza.*masurat : 0);
    // Closes the sum so that the axis length plus both offsets gives the piece's length. For an
    // axis of 1000, a piece of 900 and a measured offset of -30 the other is -70.
    dim.*celalalt = -(baza.LungimeLaAx() - dim.LungP + dim.*masurat);
}

void PuneColturile(TDimensiuni_DimDebGen& dim) {
    // Sets the same angles again for the sake of the corner lengths, which plain assignment to the
    // two fields does not renew. It must come first, as the next two lines use the corners.
    dim.SetUnghiuri(dim.UnghiA, dim.UnghiB);
    dim.LungPInterior -= dim.ColturiAscutite();
    if (dim.UnghiA > 90) dim.LungP_UnCap += dim.LungColtA;
}

TPozitieProfil Directie(const TProfilDeLegat& loc) {
    // The most exact source wins: the side, then the bar, then the linking profile. Without them
    // the named position decides, and just left and right count as vertical.
    if (loc.Latura) return loc.Latura->PozObligatorieProfilOV();
    if (loc.ImpartLat) return loc.ImpartLat->PozitieProfilOV();
    if (loc.PrLegatura) return loc.PrLegatura->FPozitie;
    return loc.Pozitie == ppSt || loc.Pozitie == ppDr ? ppVERTICAL : ppORIZONTAL;
}

} // namespace

// ---- Of a placed profile ----

void TCalculareDimDebGen::AdaugaProfileDerivate(const TPiesaDebitare& APiesa, const TDate_DimDebGen& Rand,
                                                const TCerereProfileDerivate& Loc, TProfil& Baza,
                                                int& IDUnicProfilLiber) {
    // The profile table is both the source of the link texts and the table of the articles that
    // they name. The request starts without an opening; the place is filled in below.
    TLantDerivate lant{APiesa, Rand, CerereDerivate(FTab.cdsProfile, FTab.cdsProfile, nullptr), Baza,
                       IDUnicProfilLiber};
    lant.Cerere.LivrarePeFer = Loc.LivrarePeFer;
    // The T joints are those that were last made current; for a bar MasoaraBandou has set them
    // just before.
    lant.Cerere.LegT1 = DG.LegT1;
    TProfilDeLegat& element = lant.Cerere.Element;
    element.TablePreturi = &FTab.cdsProfilePreturi;
    element.Ochi = Loc.Element.Ochi ? Loc.Element.Ochi : DG.Ochi;
    element.NrTeu = Loc.Element.NrTeu;
    element.Pozitie = Loc.Element.Pozitie;
    element.Latura = Loc.Element.Latura;
    element.ImpartLat = Loc.Element.ImpartLat;
    element.PrLegatura = Loc.Element.PrLegatura;
    element.PrSupLat = Loc.Element.PrSupLat;
    // The steel length is that of the placed piece and is computed once. The deeper levels keep it
    // in the request and change just profile and length.
    element.LungimeO = LungOtelInLegaturi(APiesa);
    // Starts from the working profile in DG, not from "Baza", and with one piece.
    AdaugaNivelDerivat(lant, DG.Profil, APiesa.Dim, Rand.FunctiiDXF, 1);
}

// As the consumption does, from the piece's row; of a piece without a row or without steels from its length.
double TCalculareDimDebGen::LungOtelInLegaturi(const TPiesaDebitare& APiesa) {
    if (EsteScosDinConsum(DG, APiesa, APiesa.Cod, APiesa.Denumire)) return 0; // its steel is out too
    const TColoaneRandDebitat& rand = FColoane->Rand;
    // The current row may belong to another piece, so id and element must match, and it must stand
    // for a single piece. A piece without an id never matches.
    const bool areRand = APiesa.IDUnicProfil > 0 && rand.IDUnicProfil.AsInteger() == APiesa.IDUnicProfil &&
                         rand.PrimulCodUnicElement.AsInteger() == APiesa.PrimulCodUnicElement &&
                         rand.NrBucImpInDeb.AsInteger() == 1;
    const double dinRand = areRand ? LungOtelFaraAjustare(*DG.Table) : 0;
    // A positive length from the row wins. The search comes second because it also places the
    // table for the calculation below.
    if (dinRand > 0 || !CautaInProfile(DG.Profil)) return dinRand;
    const TDimensiuni_DimDebGen& dim = APiesa.Dim;
    const double lungime =
        dim.LungPInitial - dim.C_DifA_Buza - dim.C_DifB_Buza - DG.Profil.CotaOtelSt() - DG.Profil.CotaOtelDr();
    return std::max(Rotunjeste(LungOtelCuPasArmatura(FTab.cdsProfile, lungime)), 0.0);
}

// Writes what one profile of the chain derives, each piece followed by what it derives in turn.
void TCalculareDimDebGen::AdaugaNivelDerivat(TLantDerivate& Lant, const TProfil& Profil,
                                             const TDimensiuni_DimDebGen& Dim, const QString& FunctiiDXF,
                                             int NrBucPiesa) {
    // A profile that is not in the catalogue ends its branch. Otherwise the table now stands on
    // the record of this level.
    if (!CautaInProfile(Profil)) return;
    Lant.Cerere.Element.Profil = &Profil;
    Lant.Cerere.Element.Lungime = Dim.LungP;
    // Must be asked before the profile itself is added to its ancestors.
    const bool primulNivel = Lant.Stramosi.empty();
    Lant.Stramosi.emplace_back(Profil.Cod, Profil.Varianta);

    // The list is asked for once, before the first pass, which matters because the recursion
    // changes the request and moves the profile table.
    for (TProfilLung& derivat : FLegaturi.ProfileDinMLPerML(Lant.Cerere)) {
        TProfil& profil = derivat.Profil;
        // A skipped article takes its whole branch with it, as what it would derive is not looked
        // at.
        if (!FFunctiiNV.RO_ProfilPtDebitare(profil.TipProfilConsDeb) || !CautaInProfile(profil)) continue;
        TDate_DimDebGen rand = RandDerivat(Lant, Profil, derivat);
        // The path of functions grows from the front: B derived through A reads "B|A". Below the
        // first level a piece whose parent has no path gets none either.
        if (!FunctiiDXF.isEmpty())
            rand.FunctiiDXF = derivat.FunctieDXF + u'|' + FunctiiDXF;
        else if (primulNivel)
            rand.FunctiiDXF = derivat.FunctieDXF;
        TPiesaDebitare piesa = PiesaDerivata(Lant, derivat, Dim, rand);
        // Quantities multiply down the chain: 2 pieces that derive 3 each give 6.
        piesa.NrBucPiesa = NrBucPiesa * derivat.NrBuc;
        AdaugaInDimDebGen(piesa, rand);

        // Stops endless loops. In a chain where A derives B and B derives A, the second A is still
        // written, then reported and not followed further. Twice the same profile side by side is
        // no loop, since just the ancestors are compared.
        if (std::ranges::count(Lant.Stramosi, std::pair(profil.Cod, profil.Varianta)))
            AdaugaMesajDebitare(DG.Nod, FRS.rsXApelRecursiv, {profil.Cod});
        else
            AdaugaNivelDerivat(Lant, profil, piesa.Dim, rand.FunctiiDXF, piesa.NrBucPiesa);
    }
    // Pairs with the addition above, so that the next branch sees its own ancestors alone.
    Lant.Stramosi.pop_back();
}

TDate_DimDebGen TCalculareDimDebGen::RandDerivat(const TLantDerivate& Lant, const TProfil& Parinte,
                                                 const TProfilLung& Derivat) const {
    // Base length, lock, hardware and direction are taken from the placed profile on every level;
    // the remarks on the openings alone go by the direct parent.
    TDate_DimDebGen rand = RandDinDerivat(Derivat, DG, DG.Ochi, Lant.PiesaBaza.Dim.LungP);
    rand.TabelOrigine = &FTab.cdsProfile;
    rand.FeroCuBroasca = Lant.RandBaza.FeroCuBroasca;
    rand.DetaliiBroasca = Lant.RandBaza.DetaliiBroasca;
    rand.FeroCuArticol1 = AreFeroCuArticol1(Lant.Baza.IDUnicProfil);
    rand.NrProfilInCadru = FFunctiiNV.PozitieProfilCaNumar(Lant.Cerere.Element.Pozitie);
    rand.PozProfilSimpluRO = Lant.RandBaza.PozProfilSimpluRO;
    rand.PozObligProfilOV = FFunctiiNV.PozitieProfilOVRO(Directie(Lant.Cerere.Element));
    if (DG.FerUsa) rand.ObsOchiuri = DG.FerUsa->ObsOchiuri(Parinte.IDUnicProfil);
    rand.LivrarePeFer = Lant.RandBaza.LivrarePeFer;
    rand.IDUnicProfilBaza = Lant.Baza.IDUnicProfil;
    return rand;
}

TPiesaDebitare TCalculareDimDebGen::PiesaDerivata(TLantDerivate& Lant, TProfilLung& Derivat,
                                                  const TDimensiuni_DimDebGen& DimParinte, TDate_DimDebGen& Rand) {
    TProfil& profil = Derivat.Profil;
    int& idLiber = Lant.IDUnicProfilLiber;
    // The profile has a block of 50 ids. If it starts at 1000, the pieces get 1000 to 1049 and
    // later ones get 0, as do those whose counter was not positive. The counter moves just when an
    // id is given.
    profil.IDUnicProfil = idLiber > 0 && idLiber < Lant.Baza.IDUnicProfilFunctii + NrIDuriFunctii ? idLiber++ : 0;
    // A derived piece has no blocks of its own; ids copied from the catalogue text or the parent
    // would clash.
    profil.IDUnicProfilOtel = profil.IDUnicProfilFunctii = 0;
    profil.CodUnicElement = DG.Profil.CodUnicElement;

    const TPiesaDebitare& baza = Lant.PiesaBaza;
    TPiesaDebitare piesa = PiesaDinProfil(profil, Derivat.CodCuloare);
    piesa.swCuloareRezolvata = Derivat.swCuloarePlacare;
    // The fixtures are those of the placed profile, in the order of ends A and B that its
    // measuring left in DG.
    piesa.CodPrindereA = DG.Profil.CodPrindere1;
    piesa.CodPrindereB = DG.Profil.CodPrindere2;
    piesa.DenImbinareA = DG.Profil.DenImbinareSt;
    piesa.DenImbinareB = DG.Profil.DenImbinareDr;
    // Drawer, frame and group follow the placed piece, so that the derived ones are laid beside
    // it.
    piesa.ListaSertar = baza.ListaSertar;
    piesa.ID_Rama = baza.ID_Rama;
    piesa.ID_RamaDeLaToc = baza.ID_RamaDeLaToc;
    piesa.GrupaInSertar = baza.GrupaInSertar;
    piesa.IDUnicProfilConsum = baza.IDUnicProfilConsum;
    piesa.Sertare_Bagheta = DG.ID_Sertare_Bagheta;
    piesa.ID_SertarBagheta = DG.ID_SertarBaghetaPtProfileDinFunctii;

    TDimensiuni_DimDebGen& dim = piesa.Dim = DimensiuniProprii(Derivat, DimParinte);
    // Decided before the corners are added, while the dimensions still hold the bare length, width
    // and angles.
    Rand.LungSiUnghiIdenticeCuProfilBaza = IdenticCuBaza(dim, baza.Dim);
    if (Rand.LungSiUnghiIdenticeCuProfilBaza) {
        // When the placed profile itself is not cut, this piece is cut in its place.
        if (Lant.Baza.ExDebitare && Egale(dim.C_TotalP, baza.Dim.C_TotalP)) Lant.Baza.CodDinFunctii = profil.Cod;
        // The steel offset here and below is that of the placed profile, not the one of the
        // derived article.
        dim = DimensiuniCaBaza(Derivat, baza.Dim, DG.Profil.C_Otel);
    } else {
        // The piece differs from its base, so corners, steel and place are worked out from its own
        // length.
        PuneColturile(dim);
        PuneOtelCentrat(dim, Derivat.Lungime, DG.Profil.C_Otel);
        Pozitioneaza(dim, Derivat, DimParinte, baza.Dim);
    }
    dim.CodPtPrelucrari = Derivat.CodPtPrelucrari;
    // A copy, because the request must keep the parent's values for the pieces that follow on this
    // level.
    TProfilDeLegat element = Lant.Cerere.Element;
    element.Lungime = Derivat.Lungime;
    element.LungimeO = dim.LungO;
    // Reads the path of functions from the row, so the caller has to fill it before this call.
    piesa.CodO = CoduriOtelProfil(profil, element, Rand.FunctiiDXF);
    return piesa;
}

// ---- Of installation and filling types ----

void TCalculareDimDebGen::AdaugaMontajObiect(TObjComanda& Obiect) {
    FSursaLivrarePeFer = TSursaLivrarePeFer::TabelArticol;
    DG.Ordine = odMontaj;
    DG.NrRama = 0;
    // The search leaves the installation table on the type whose links are then read. An unknown
    // series or type adds nothing and gives no message.
    if (SelecteazaSeria(Obiect.FSerieProfile) && Cauta(&FTab.cdsMontaj, u"TipMontaj"_s, {Obiect.TipMontaj()}))
        AdaugaProfileMontaj();
}

void TCalculareDimDebGen::AdaugaProfileMontaj() {
    // One of the two flags is on and the other off, depending on whether a window is at hand. Both
    // get their former values back on leaving, also after an exception.
    const QScopedValueRollback alFerestrei(FLegaturi.FunctiiMontajFereastra, DG.FerUsa != nullptr);
    const QScopedValueRollback alPanoului(FLegaturi.FunctiiMontajPanou, DG.FerUsa == nullptr);
    AdaugaProfileFaraLoc(CerereDerivate(FTab.cdsMontaj, FTab.cdsArticoleMontaj, nullptr));
}

// The articles that a filling type's links name are layers, as in the consumption.
void TCalculareDimDebGen::AdaugaUmpluturiFereastra(TFereastraUsa& Fer) {
    DG.Ordine = odUmplutura;
    // Iterates over a vector of its own, so the loop does not depend on what the window does with
    // its list meanwhile.
    for (TOchi* ochi : std::vector(Fer.OchiuriCuGeamSort())) {
        DG.Ochi = ochi;
        DG.NrRama = ochi->RamaInCareEste()->NrRamaInListaRame();
        // Stands on the filling type, whose links CerereDerivate then takes as source. A filling
        // that is not in the catalogue is passed over.
        if (Cauta(&FTab.cdsTipuriUmplutura, u"Denumire"_s, {ochi->DenTermopan()}))
            AdaugaProfileFaraLoc(CerereDerivate(FTab.cdsTipuriUmplutura, FTab.cdsUmpluturi, ochi));
    }
}

TCerereProfileDerivate TCalculareDimDebGen::CerereDerivate(TKSClientDataSet& Functii, TKSClientDataSet& Articole,
                                                           TOchi* Ochi) const {
    // The tables are handed over by address and read at their current record, so the type must
    // have been searched for before the request is used. Without an opening the glass size is 0.
    return {.TableFunctii = &Functii,
            .Element = {.Table = &Articole,
                        .TablePreturi = &Articole,
                        .TableCulori = &FTab.cdsCulori,
                        .Ochi = Ochi,
                        .Panou = DG.FerUsa ? DG.FerUsa->FParintePanou : DG.Pan,
                        .NrBuc = double(DG.NrBuc)},
            .Fer = DG.FerUsa,
            .GlassWidth = Ochi ? Ochi->GlassWidth() : 0,
            .GlassHeight = Ochi ? Ochi->GlassHeight() : 0,
            .Nod = DG.Nod,
            .NodWarn = DG.NodWarn};
}

void TCalculareDimDebGen::AdaugaProfileFaraLoc(const TCerereProfileDerivate& Cerere) {
    // These pieces have no place in a frame, so the marks left by the last profile must not show
    // on them.
    DG.PozProfil = DG.PozProfilSimplu = QString();
    for (TProfilLung& derivat : FLegaturi.ProfileDinMLPerML(Cerere))
        if (FFunctiiNV.RO_ProfilPtDebitare(derivat.Profil.TipProfilConsDeb))
            AdaugaProfilFaraLoc(derivat, {}, Cerere.Element.Ochi, 1, derivat.Profil.TipProfilConsDeb);
}

TDimensiuni_DimDebGen TCalculareDimDebGen::AdaugaProfilFaraLoc(TProfilLung& Derivat,
                                                               const TDimensiuni_DimDebGen& DimBaza, TOchi* Ochi,
                                                               int NrBucPiesa, const QString& TipProfilConsDeb) {
    // The dimensions are returned in both cases, so a caller can go on from a piece that is itself
    // not cut.
    TProfil& profil = Derivat.Profil;
    TDimensiuni_DimDebGen dim = DimensiuniProprii(Derivat, DimBaza);
    // If cut and width match the base, its full dimensions are taken, with corners and steel.
    // Otherwise the article's own steel offset holds at both ends.
    if (AceeasiTaiere(dim, DimBaza) && Egale(dim.C_TotalP, DimBaza.C_TotalP))
        dim = DimBaza;
    else
        dim.C_OtelA = dim.C_OtelB = profil.C_Otel;
    // No row is written for an excluded article.
    if (Derivat.ExDebitare) return dim;

    TPiesaDebitare piesa = PiesaDinProfil(profil, profil.CulBaza.CodCuloare);
    piesa.TipProfilConsDeb = TipProfilConsDeb;
    piesa.Serie = piesa.Varianta = QString();
    piesa.Culoare = profil.CulBaza.Culoare;
    piesa.Armatura45gr = false;
    // The number in the parent times the number in the link, as in the chain of a placed profile.
    piesa.NrBucPiesa = NrBucPiesa * Derivat.NrBuc;
    piesa.GrupaInSertar = gsStanga;
    piesa.Dim = dim;
    TDate_DimDebGen rand = RandDinDerivat(Derivat, DG, Ochi, DimBaza.LungP);
    AdaugaInDimDebGen(piesa, rand);
    return dim;
}
