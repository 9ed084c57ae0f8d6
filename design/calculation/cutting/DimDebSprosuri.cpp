// Glazing bars as cut pieces: each bar between its crossings, and what the links of its article derive.
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/FereastraUsa.h"

// The bars of one glass in one article and colour: inner bars, or one or both faces of applied ones.
struct TCalculareDimDebGen::TTrecereSprosuri {
    const TSprosuri& Sprosuri;
    // Held by reference, so copies of this struct share the current rows of the tables. Whoever
    // moves Articole must put it back before the next bar or piece reads it.
    TKSClientDataSet &Articole, &Culori;
    QString Cod, Denumire;
    TCuloare Culoare;
    // Becomes 2 when both faces of applied bars are alike and are handled in one pass.
    int NrBucPiesa = 1;

    bool Aplicate() const { return Sprosuri.FTip == tsAPLICAT; }
};

namespace {

// Returns the lengths of a bar's pieces. The article's row tells what its ends and crossings take.
std::vector<double> BucatiSpros(const TSprosuri& sprosuri, const TSpros& spros, const TDataSet& articol) {
    // Taken off on both sides of each crossing. At 0 the crossings are not collected at all, and
    // the bar stays in one piece.
    const double laIntersectie =
        CitesteCampFloat(articol, spros.Oriz ? u"CotaImpartireOriz"_s : u"CotaImpartireVert"_s, 0);
    std::vector<double> intersectii;
    for (const TSpros& altul : sprosuri.FItem)
        if (laIntersectie > 0 && spros.EsteIntersectatDe(altul, sprosuri.FTip)) intersectii.push_back(altul.Cota);
    // The pieces are measured from Capat1 towards Capat2, so the crossings must be in ascending
    // order, whatever the order of the bars.
    std::ranges::sort(intersectii);

    // A bar that is divided has its own end allowance, which is why the crossings are collected
    // first.
    const double laCapat = CitesteCampFloat(articol, intersectii.empty() ? u"CotaCapat"_s : u"CotaCapatImpartire"_s, 0);
    std::vector<double> lungimi;
    // For a bar from 0 to 1000 with 5 at the ends, 10 at a crossing and crossings at 400 and 700,
    // the pieces are 400-10-5 = 385, 700-10-410 = 280 and 1000-5-710 = 285. So n crossings give n
    // + 1 pieces. A length may come out at 0 or below; AdaugaBucataSpros tests for that before it
    // adds a piece.
    double inceput = spros.Capat1() + laCapat;
    for (const double cota : intersectii) {
        lungimi.push_back(cota - laIntersectie - inceput);
        inceput = cota + laIntersectie;
    }
    lungimi.push_back(spros.Capat2() - laCapat - inceput);
    return lungimi;
}

// Colour names are joined by a semicolon, codes without a separator, and a shared suffix is
// written once. Codes A and B with suffix x on both give ABx; with suffixes x and y they give
// ABxy.
void PuneDouaCulori(TCuloareBaza& culoare, const TCuloare& interior, const TCuloare& exterior) {
    culoare.Culoare = interior.Culoare + u';' + exterior.Culoare;
    culoare.CodCuloare = interior.CodCuloare + exterior.CodCuloare + interior.SufixCodCuloare;
    if (exterior.SufixCodCuloare != interior.SufixCodCuloare) culoare.CodCuloare += exterior.SufixCodCuloare;
}

} // namespace

// The same Rand serves all bars of the window, so fields that do not apply to bars are emptied
// first and cannot carry over from rows filled earlier.
void TCalculareDimDebGen::AdaugaSprosuriFereastra(TFereastraUsa& Fer, TDate_DimDebGen& Rand) {
    Rand.ToateLaturileAuAcelasiPr = false;
    Rand.NrProfilInCadru = 0;
    Rand.ObsOchiuri = Rand.DimBaghete = Rand.SertarBnd = QString();
    // The loop runs over its own copy of the list of openings.
    for (TOchi* ochi : std::vector(Fer.OchiuriCuGeamSort()))
        if (ochi->AreSprosuri()) AdaugaSprosuriOchi(*ochi, Rand);
    // Clears what the last bar left behind, so that later rows carry neither its pane number nor
    // its profile.
    Rand.NrTermopanSpros = 0;
    DG.Profil.Reset();
}

// What is set here in DG and Rand holds for all bars of the pane, and must be in place before the
// first of them is added.
void TCalculareDimDebGen::AdaugaSprosuriOchi(TOchi& Ochi, TDate_DimDebGen& Rand) {
    DG.Ochi = &Ochi;
    DG.NrRama = Ochi.RamaInCareEste()->NrRamaInListaRame();
    Rand.EsteDreptunghi = Ochi.EsteDreptunghi();
    Rand.EsteInCCV = Ochi.EOchiInCcv();
    Rand.NrTermopanSpros = Ochi.NrUmplutura();

    const TSprosuri& sprosuri = *Ochi.FSprosuri;
    // Inner bars need a single pass, and the piece count left out of the braces stays at 1.
    // Applied bars have an article and a colour for each face.
    if (sprosuri.FTip != tsAPLICAT) {
        DG.Ordine = odSprosInt;
        return AdaugaSprosuriCuloare(
            {sprosuri, FTab.cdsSprIntPr, FTab.cdsSprIntCul, sprosuri.FCod, sprosuri.FDenumire, sprosuri.FCuloare},
            Rand);
    }
    DG.Ordine = odSprosExt;
    const auto fata = [&](const QString& cod, const QString& denumire, const TCuloare& culoare, int nrFete) {
        AdaugaSprosuriCuloare({sprosuri, FTab.cdsSprAplPr, FTab.cdsSprAplCul, cod, denumire, culoare, nrFete}, Rand);
    };
    // Faces count as alike when colour name and article code both match. They then make one pass
    // with 2 pieces per length instead of two passes with 1 each.
    const bool laFel =
        sprosuri.FCuloareInt.Culoare == sprosuri.FCuloareExt.Culoare && sprosuri.FCod == sprosuri.FCodExt;
    fata(sprosuri.FCod, sprosuri.FDenumire, sprosuri.FCuloareInt, laFel ? 2 : 1);
    if (!laFel) fata(sprosuri.FCodExt, sprosuri.FDenumireExt, sprosuri.FCuloareExt, 1);
}

// An inner bar of two colours is cut from the article of the dearer one.
void TCalculareDimDebGen::AdaugaSprosuriCuloare(TTrecereSprosuri Trecere, TDate_DimDebGen& Rand) {
    // Copied first, because the search below receives both the requested colour and
    // Trecere.Culoare, and the pieces later take their colour from the latter. Trecere is a
    // parameter by value, so a change stays within this pass.
    const TCuloare ceruta = Trecere.Culoare;
    const bool bicolore = !Trecere.Aplicate() && FSetariNV.SprosuriInterioareBicolore;
    if (!Trecere.Articole.Active())
        return AdaugaMesajDebitare(DG.Nod, FRS.rsNuExistaSpros, {Trecere.Cod + u", "_s + ceruta.CategorieCuloare});
    // For bars of one colour the same colour is passed twice, which leaves nothing to choose
    // between. When the search fails, no bar of this pass is added.
    if (!FFunctiiNV.LocateSprosCuCuloareCuPretMaiMare(
            Trecere.Articole, Trecere.Cod, bicolore ? Trecere.Sprosuri.FCuloareExt : ceruta, ceruta, DG.Nod,
            Trecere.Culoare, Trecere.Sprosuri.FTip, FSetariNV.TipCalculSprosuriGeneral()))
        return;
    // All bars read the article row found above, so each of them has to leave the table on it.
    for (int i = 0; i < Trecere.Sprosuri.Count(); ++i) AdaugaSpros(Trecere, i, Rand);
}

void TCalculareDimDebGen::AdaugaSpros(const TTrecereSprosuri& Trecere, int Index, TDate_DimDebGen& Rand) {
    const TSpros spros = Trecere.Sprosuri.GetItem(Index);
    DG.Profil.Reset();
    DG.Profil.Cod = Trecere.Cod;
    DG.Profil.CulBaza.LoadTCuloare(Trecere.Culoare);
    DG.PozProfilSimplu = Rand.PozProfilSimpluRO = Rand.PozObligProfilOV =
        FFunctiiNV.PozitieProfilOVRO(spros.Oriz ? ppORIZONTAL : ppVERTICAL);
    // The pane number is put in front of the position, so bars at the same position in different
    // panes can be told apart.
    DG.PozProfil = QString::number(Rand.NrTermopanSpros) + DG.PozProfilSimplu;
    Rand.TabelOrigine = &Trecere.Articole;

    // A vertical bar may be cut under a code of its own; where that column is empty, and for
    // horizontal bars, the code of the article is used.
    const QString codVertical = spros.Oriz ? QString() : CitesteCampText(Trecere.Articole, u"CodSprVertical"_s);
    // The lengths are worked out once, before the first piece is added, so they all rest on the
    // same article row.
    for (const double lungime : BucatiSpros(Trecere.Sprosuri, spros, Trecere.Articole))
        AdaugaBucataSpros(Trecere, codVertical.isEmpty() ? Trecere.Cod : codVertical, lungime, Rand);
}

// Leaves the article table on the bar's row.
void TCalculareDimDebGen::AdaugaBucataSpros(const TTrecereSprosuri& Trecere, const QString& Cod, double Lung,
                                            TDate_DimDebGen& Rand) {
    // Adding a piece and following the links can both move the table. It is put back before the
    // links, which start from the current row, and again at the end for the next piece.
    const TBookmark articol = Trecere.Articole.GetBookmark();
    const TDimensiuni_DimDebGen dim = TDimensiuni_DimDebGen::Dreapta(Lung);
    // An article excluded from cutting, or a length of 0 or less, gives no piece of its own, but
    // its derived profiles are still sought below.
    if (Lung > 0 && !CitesteCampBool(Trecere.Articole, u"ExDebitare"_s, true)) {
        // The double colour is written to a copy only. DG.Profil keeps the single colour, and that
        // is what the derived profiles start from.
        TProfil profil = DG.Profil;
        if (!Trecere.Aplicate() && FSetariNV.SprosuriInterioareBicolore)
            PuneDouaCulori(profil.CulBaza, Trecere.Sprosuri.FCuloare, Trecere.Sprosuri.FCuloareExt);
        TPiesaDebitare piesa = PiesaDinProfil(profil, profil.CulBaza.CodCuloare);
        piesa.TipProfilConsDeb = Trecere.Aplicate() ? u"SprosExt"_s : u"SprosInt"_s;
        piesa.Cod = Cod;
        piesa.Denumire = Trecere.Denumire;
        piesa.NrBucPiesa = Trecere.NrBucPiesa;
        piesa.ID_RamaDeLaToc = DG.FerUsa->Toc()->FID_RamaSudura;
        piesa.GrupaInSertar = gsStanga;
        piesa.Dim = dim;
        // If the colour is not in the table, its current row has nothing to do with this bar, so
        // the optimisation is set to tacNu and not read.
        const bool areCuloarea = Cauta(&Trecere.Culori, u"Culoare"_s, {Trecere.Culoare.Culoare});
        Rand.OptiPtConsum =
            areCuloarea ? TipAjustareConsumDinText(CitesteCampText(Trecere.Culori, u"OptiPtConsum"_s)) : tacNu;
        AdaugaInDimDebGen(piesa, Rand);
        Trecere.Articole.GotoBookmark(articol);
    }
    AdaugaProfileDerivateSpros(Trecere, DG.Profil, dim, Trecere.NrBucPiesa, {});
    Trecere.Articole.GotoBookmark(articol);
}

// Of the article on which the table stands. Lant: the codes of those that led to it.
void TCalculareDimDebGen::AdaugaProfileDerivateSpros(const TTrecereSprosuri& Trecere, const TProfil& Profil,
                                                     const TDimensiuni_DimDebGen& Dim, int NrBucPiesa,
                                                     QStringList Lant) {
    TKSClientDataSet& articole = Trecere.Articole;
    // The chain is passed by value, so each branch extends its own copy. Two branches may reach
    // the same article without being taken for a loop.
    Lant += ValoareCampText(articole, u"Cod_Mag"_s);
    TCerereProfileDerivate cerere = CerereDerivate(articole, articole, DG.Ochi);
    cerere.Element.TableCulori = &Trecere.Culori;
    cerere.Element.Profil = &Profil;
    cerere.Element.Lungime = Dim.LungP;

    // The links are evaluated once, while the table still stands on this article. The recursion
    // below moves it, but the loop goes on over the list already returned.
    for (TProfilLung& derivat : FLegaturi.ProfileDinMLPerML(cerere)) {
        const TProfil& profil = derivat.Profil;
        if (!FFunctiiNV.RO_ProfilPtDebitare(profil.TipProfilConsDeb)) continue;
        // The piece is added before the chain is tested, so a profile that leads back is still cut
        // once. Counts multiply down the chain: 2 pieces with a derived count of 3 pass 6 to the
        // next level.
        const TDimensiuni_DimDebGen dim = AdaugaProfilFaraLoc(derivat, Dim, DG.Ochi, NrBucPiesa, u"Spros"_s);
        if (profil.Cod == Lant.last()) continue;
        // An article that derives itself was left quietly above, without being followed. A longer
        // loop ends here: for A to B to A the chain is A, B, and the second A is reported.
        // Otherwise the row with the same colour category is preferred, then any row with the
        // code; without either, the branch ends.
        if (Lant.contains(profil.Cod))
            AdaugaMesajDebitare(DG.Nod, FRS.rsXApelRecursiv, {profil.Cod});
        else if (articole.Locate(u"Cod_Mag;CategorieCuloare"_s, {profil.Cod, profil.CulBaza.CategorieCuloare}) ||
                 articole.Locate(u"Cod_Mag"_s, profil.Cod))
            AdaugaProfileDerivateSpros(Trecere, profil, dim, NrBucPiesa * derivat.NrBuc, Lant);
    }
}
