// The columns of a cutting row: the contract with cutting lists, labels, the optimiser and machine exports.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/Texte.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/cutting/ColoaneDebitare.h"
#include "design/calculation/cutting/LegaturiT.h"
#include "design/calculation/cutting/RandDebitare.h"
#include "design/calculation/cutting/Sertare.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

namespace {

// Without the noise of the trigonometry.
void ScrieReal(TField& camp, double valoare) { camp.SetAsFloat(RotunjesteLa(-10, valoare)); }

// Null when the order has none.
void ScrieData(TField& camp, TDateTime data) { camp.SetValue(data.IsZero() ? QVariant() : QVariant(data)); }

} // namespace

// Fills the columns that identify the order; fisier is stored as given. The offer and client data
// are read through the order, and the two dates pass through ScrieData, so a missing one ends as
// null and not as a zero date.
void TColoaneComandaDebitata::Scrie(const TComandaCFU& comanda, const QString& fisier) const {
    const TDateOferta& oferta = comanda.DateOferta();
    FisierComanda.SetAsString(fisier);
    NumeClient.SetAsString(comanda.DateClient().Nume1);
    // CodDocument and IDUnicOferta both receive the same unique offer ID, so a change to one
    // leaves readers of the other with a different key.
    CodDocument.SetAsString(comanda.FIDUnicOferta);
    IDUnicOferta.SetAsString(comanda.FIDUnicOferta);
    IDUnicClient.SetAsString(comanda.IDUnicClient());
    NrOferta.SetAsInteger(oferta.NrOfertaClient);
    ScrieData(DataLivrare, oferta.DataLivrare);
    ScrieData(DataMontaj, oferta.DataMontaj);
    CodUnicOferta.SetAsInteger(oferta.CodUnicOferta);
    CodUnicComanda.SetAsInteger(comanda.FCodUnic);
    CodCicluProd.SetAsInteger(comanda.FCodCicluProd);
    CodInternComanda.SetAsString(comanda.CodInternComanda());
}

// Hands the identifying columns to FCol.Comanda and writes the remaining order data itself.
// DG.Comanda is dereferenced without a test, so an order must be set before a row is written.
void TRandDebitare::ScrieComanda() const {
    const TComandaCFU& comanda = *DG.Comanda;
    const TDateOferta& oferta = comanda.DateOferta();
    FCol.Comanda.Scrie(comanda, FCalcul.FFisierComanda);
    FCol.OrdineVizualizareCom.SetAsInteger(comanda.FOrdineVizualizareCom);
    // The setting names which supplementary field of the offer goes into this column, so its
    // content varies with the user's settings and not with the piece.
    FCol.OrdineCampSup.SetAsString(oferta.ValoareCampSup(FCalcul.FSetariNV.Rapoarte_cbxCampSupPentruSortare));
    FCol.ObjObsOferta.SetAsString(oferta.Obs);
    FCol.ObjOrasLivrare.SetAsString(oferta.OrasLivrare);
    FCol.ObjJudetLivrare.SetAsString(oferta.JudetLivrare);
    FCol.ObjTaraLivrare.SetAsString(oferta.TaraLivrare);
    FCol.ObjJudetClient.SetAsString(comanda.DateClient().Judet);
    FCol.ObjDealer.SetAsString(oferta.Dealer);
    FCol.DataTabelOferta.SetAsDateTime(comanda.FDataTabelOferta);
    ScrieData(FCol.DataComandaFerma, oferta.DataComandaFerma);
    FCol.CodIntern2Comanda.SetAsString(comanda.CodIntern2Comanda());
    FCol.CodIntern3Comanda.SetAsString(comanda.CodIntern3Comanda());
    FCol.CodClient.SetAsString(comanda.DateClient().CodClient);
    FCol.CodPunctOfertare.SetAsString(oferta.CodPunctOfertare);
    FCol.DZ_Cod.SetAsString(oferta.DZ_Cod);
    FCol.DZ_Denumire.SetAsString(oferta.DZ_Denumire);
    FCol.Div1_Cod.SetAsString(oferta.Div1_Cod);
    FCol.Label_Cod.SetAsString(oferta.Label_Cod);
    FCol.CampSupXML.SetAsString(FCalcul.FCampSupXML);
}

// Writes what the row says of the object: names and position from the piece, colours, remarks and
// options from DG. These values do not depend on which piece of the position is written, hence no
// parameter.
void TRandDebitare::ScrieObiectul() const {
    const QString& fisier = FCalcul.FFisierComanda;
    // The object's text comes from one of two builders: with object codes in use the piece's code
    // takes part in it, otherwise position and type suffice.
    FCol.Obiect.SetAsString(
        DG.swFolositCodObj
            ? FFunctiiNV.ObiectComandaCodObj(FPiesa.PozFerUsa, FPiesa.TipObj, fisier, FPiesa.CodObj, false)
            : FFunctiiNV.ObiectComanda(FPiesa.PozFerUsa, FPiesa.TipObj, fisier, false));
    FCol.TipObj.SetAsString(FPiesa.TipObj);
    FCol.PozFerUsa.SetAsInteger(FPiesa.PozFerUsa);
    FCol.PozObiect.SetAsInteger(FPiesa.PozObiect);
    FCol.Produs.SetAsString(FPiesa.Produs);
    FCol.ProdusFisaMontaj.SetAsString(FPiesa.ProdusFisaMontaj);
    // Keeps the first 10 characters of the code, and 50 of the placement below; a longer text is
    // cut without a message. The object text above was built from the uncut code.
    FCol.CodObiect.SetAsString(FPiesa.CodObj.left(10));
    FCol.Amplasare.SetAsString(FPiesa.Amplasare.left(50));
    ScrieReal(FCol.Suprafata, FPiesa.Sup);
    ScrieReal(FCol.SuprafataBrut, FPiesa.SupB);
    FCol.Imagine.SetAsString(DG.Imagine);
    FCol.ObjNrBuc.SetAsInteger(DG.ObjNrBuc);
    FCol.ObjSerie.SetAsString(DG.ObjSerie);
    FCol.ObjSubSerie.SetAsString(DG.ObjSubSerie);
    FCol.ObjCuloare.SetAsString(DG.ObjCuloare.CuloareCompleta());
    FCol.ObjCuloareBaza.SetAsString(DG.ObjCuloare.Baza);
    FCol.ObjCuloareAplInt.SetAsString(DG.ObjCuloare.AplInt);
    FCol.ObjCuloareAplExt.SetAsString(DG.ObjCuloare.AplExt);
    FCol.ObjCuloareAplFlt.SetAsString(DG.ObjCuloare.AplFlt);
    FCol.ObjCuloarePlcExt.SetAsString(DG.ObjCuloarePlc);
    FCol.ObjCuloarePlcExtObs.SetAsString(DG.ObjCuloarePlcObs);
    FCol.ObjObs.SetAsString(TrimText(DG.ObjObs).toString());
    FCol.ObjObs2.SetAsString(TrimText(DG.ObjObs2).toString());
    FCol.ObjObs3.SetAsString(TrimText(DG.ObjObs3).toString());
    FCol.ObjObs4.SetAsString(TrimText(DG.ObjObs4).toString());
    FCol.ObjObs5.SetAsString(TrimText(DG.ObjObs5).toString());
    FCol.OptiuniSelFerUsa.SetAsString(TrimText(DG.OptiuniSelFerUsa).toString());
    FCol.OptiuniSelComplet.SetAsString(DG.OptiuniSelComplet);
    FCol.OptionaleFeronerie.SetAsString(DG.OptionaleFeronerie);
    FCol.ObjTipMontaj.SetAsString(DG.ObjTipMontaj);
    FCol.ObjGarnituriBataieFer.SetAsString(DG.ObjGarnituriBataieFer);
    FCol.ObjGarnituriBataieUsa.SetAsString(DG.ObjGarnituriBataieUsa);
    FCol.ObjGarnituriTermopanToc.SetAsString(DG.ObjGarnituriTermopanToc);
    FCol.ObjGarnituriTermopanCcv.SetAsString(DG.ObjGarnituriTermopanCcv);
    FCol.ObjFeroMarcaCuloare.SetAsString(DG.ObjFeroMarcaCuloare);
    FCol.DeschidereExt.SetAsString(MarcajX(DG.swDescExt));
    // The two columns below need the window itself. For an object without one they stay as the new
    // row had them, so a column meant for every object must be written above this return.
    if (!DG.FerUsa) return;
    FCol.TipObjRO.SetAsString(DG.FerUsa->FTip.left(1));
    FCol.TipImbColt.SetAsString(FFunctiiNV.TipImbColtCaText(DG.FerUsa->TipImbColt()));
}

// Writes the numbers that differ from one piece of the position to the next. bucata counts from 0
// and serves both as an offset to a first number and as an index into the lists of numbers, so
// both kinds must follow the same order of pieces.
void TRandDebitare::ScrieSertarele(int bucata) const {
    // Turns the number of the first piece into that of the current one. Below 1 means there is no
    // number, and it must stay 0 instead of growing with the piece: 7 gives 9 for bucata 2, while
    // 0 gives 0.
    const auto alBucatii = [&](int primul) { return primul < 1 ? 0 : primul + bucata; };
    // Decides whether the row stands for one piece of the position or for all of them. With
    // NrBucPiesa 2 and NrBuc 3, NrBucati is 2 in the first case and 6 in the second; multiplying
    // in both would count the pieces again on each row.
    const bool oSinguraBucata = FUnRandPeBucata || DG.Comanda->FSeGenereazaDocumenteAccesoriu;
    FCol.NrBucataFereastra.SetAsInteger(bucata + 1);
    FCol.NrBucati.SetAsInteger(FPiesa.NrBucPiesa * (oSinguraBucata ? 1 : FPiesa.NrBuc));
    // A piece without a list leaves the column untouched, as does ID_SertarBagheta below.
    // ID_FerUsa and SertarBnd are written in either case, with whatever the lookup gives.
    if (!FPiesa.ListaSertar.isEmpty()) FCol.ID_Sertar.SetAsInteger(NumarDinListaSertare(FPiesa.ListaSertar, bucata));
    FCol.ID_Rama.SetAsInteger(alBucatii(FPiesa.ID_Rama));
    FCol.ID_RamaDeLaToc.SetAsInteger(alBucatii(FPiesa.ID_RamaDeLaToc));
    FCol.ID_FerUsa.SetAsInteger(NumarDinListaSertare(FPiesa.ListaID_FerUsa, bucata));
    FCol.SertarBnd.SetAsInteger(NumarDinListaSertare(FRand.SertarBnd, bucata));
    if (!FPiesa.ID_SertarBagheta.isEmpty())
        FCol.ID_SertarBagheta.SetAsInteger(NumarDinListaSertare(FPiesa.ID_SertarBagheta, bucata));
    // Here the first number is shifted without the test for below 1 that alBucatii makes; the
    // condition is that the profiles exist.
    if (DG.PrSup && DG.PrSup->AreProfile()) FCol.ID_SertarPrSup.SetAsInteger(DG.ID_SertarPrSup + bucata);
    FCol.ToateSertareleFer.SetAsString(FPiesa.ListaID_FerUsa);
    FCol.GrupaInSertar.SetAsInteger(FPiesa.GrupaInSertar);

    FCol.PrimulCodUnicElement.SetAsInteger(FPiesa.PrimulCodUnicElement);
    // The pieces of a position take consecutive codes from the first one: starting at 100, the
    // piece with bucata 3 gets 103. PrimulCodUnicElement stays the same on all of them and ties
    // them together.
    FCol.CodUnicElement.SetAsInteger(FPiesa.PrimulCodUnicElement + bucata);
    // A position can hold more pieces than there are windows, so the code starts over after the
    // last window. With 3 windows from code 50, bucata 0 to 5 gives 50, 51, 52, 50, 51, 52. The
    // test for at least 1 also keeps the remainder from dividing by zero.
    if (TFereastraUsa* fer = FRand.FerDeCareApartine; fer && fer->NrBucatiTotal() >= 1)
        FCol.CodUnicElementFereastra.SetAsInteger(fer->CodUnicElement() + bucata % fer->NrBucatiTotal());
}

// Where the sashes and beads that go with the piece wait.
void TRandDebitare::ScrieListeleDeSertare(int bucata) const {
    // The comparison relies on the order of the enumeration: odStulp and whatever stands before it
    // get the list. A value inserted before odStulp would be included as well.
    if (FPiesa.Ordine <= odStulp && DG.FerUsa && DG.FerUsa->AreCercevea()) {
        QString sertare;
        // The separator depends on the text gathered so far, not on the index, so empty results at
        // the start leave no leading comma. Sashes come in the order of CcvSort, which readers of
        // the list see.
        for (const TRama* ccv : DG.FerUsa->CcvSort())
            sertare += (sertare.isEmpty() ? QString() : u", "_s) + ElementListaDelimitata(ccv->FSertarCcvToc, bucata);
        FCol.ID_Sertare_Cercevele.SetAsString(sertare);
    }
    // Without beads both columns below stay unset; nothing that concerns other pieces may follow
    // this return.
    if (FPiesa.Sertare_Bagheta.empty()) return;
    // The two lists grow together, one entry per bead, so entry n of both speaks of the same bead.
    QStringList sertare, cuOchi;
    for (const TSertarBagheta& baghete : FPiesa.Sertare_Bagheta) {
        sertare += ElementListaDelimitata(baghete.Sertar, bucata);
        // Reads back the entry just appended, so the line above must come first. Number 12 with
        // filling 3 becomes 12, then in brackets the translated word for the opening and 3.
        cuOchi += sertare.last() + u'(' + FCalcul.FRS.rsIPOchi + baghete.NrUmplutura + u')';
    }
    FCol.ID_Sertare_Bagheta.SetAsString(sertare.join(u", "_s));
    FCol.ID_Sertare_Bagheta_Ochi.SetAsString(cuOchi.join(u", "_s));
}

// Writes where the piece sits in its window: its frame, its profile positions and, for a matching
// length, its T links.
void TRandDebitare::ScrieLocul() const {
    FCol.Ordine.SetAsInteger(FPiesa.Ordine);
    // The frame number is optional; when it is missing the column stays unset, which differs from
    // a frame numbered 0.
    if (FPiesa.NrRama) FCol.NrRama.SetAsInteger(*FPiesa.NrRama);
    // Both steps can fail: the piece may have no opening, and the opening may lie in no frame. In
    // either case the index stays unset.
    if (const TRama* rama = DG.Ochi ? DG.Ochi->RamaInCareEste() : nullptr)
        FCol.IndexRama.SetAsInteger(rama->IndexRama());
    FCol.PozProfil.SetAsString(FPiesa.PozProfil);
    FCol.PozProfilSimplu.SetAsString(FPiesa.PozProfilSimplu);
    FCol.PozProfilSimpluRO.SetAsString(FRand.PozProfilSimpluRO);
    FCol.NrProfilInCadru.SetAsInteger(FRand.NrProfilInCadru);
    FCol.PozObligProfilOV.SetAsString(FRand.PozObligProfilOV);
    FCol.IDUnicProfil.SetAsInteger(FPiesa.IDUnicProfil);
    FCol.IDUnicProfilBaza.SetAsInteger(FRand.IDUnicProfilBaza);
    FCol.LungSiUnghiIdenticeCuProfilBaza.SetAsBoolean(FRand.LungSiUnghiIdenticeCuProfilBaza);
    FCol.EsteInCCV.SetAsBoolean(FRand.EsteInCCV);
    FCol.ObsOchiuri.SetAsString(FRand.ObsOchiuri);
    FCol.EsteDreptunghi.SetAsBoolean(FRand.EsteDreptunghi);
    FCol.ToateLaturileAuAcelasiPr.SetAsBoolean(FRand.ToateLaturileAuAcelasiPr);
    FCol.AreAccSauPrCuLivrarePeFer.SetAsBoolean(FRand.AreAccSauPrCuLivrarePeFer);
    FCol.InvSensLaDescExt.SetAsBoolean(DG.swInversareProfilIntExt);
    FCol.CodPrag.SetAsString(FRand.CodPrag);
    FCol.DenPrag.SetAsString(FRand.DenPrag);
    FCol.DenPragScurta.SetAsString(FRand.DenPragScurta);
    ScrieReal(FCol.Lung_Alaturi, FPiesa.Lung_Alaturi);

    // DG holds the T links together with an original length, and they are written to rows whose
    // own original length agrees within 0.1. Against 1200, a piece of 1200.05 gets them and one of
    // 1200.5 does not. The comparison uses FLungPOrig, which is constant, so later rounding of the
    // piece cannot break the match.
    if (std::abs(DG.LungPrOrigBaza - FLungPOrig) > 0.1) return;
    FCol.SwLegaturaT1.SetAsInteger(int(DG.LegT1.size()));
    FCol.SwLegaturaT2.SetAsInteger(int(DG.LegT2.size()));
    FCol.LegT1.SetAsString(LegTInText(DG.LegT1));
    FCol.LegT2.SetAsString(LegTInText(DG.LegT2));
}

// Joins three sources: the piece for its identity, FArticol for what the catalogue said, FRand for
// the values the calculation set on the row. The catalogue must have been read before this runs,
// or the defaults of TArticol are written.
void TRandDebitare::ScrieArticolul() const {
    FCol.SerieProfile.SetAsString(FPiesa.Serie);
    FCol.CodP.SetAsString(FPiesa.Cod);
    FCol.VariantaP.SetAsString(FPiesa.Varianta);
    FCol.DenP.SetAsString(FPiesa.Denumire);
    FCol.UM.SetAsString(FPiesa.UM);
    FCol.CodMasina.SetAsString(FArticol.CodMasina);
    FCol.SufixCodP.SetAsString(FArticol.SufixCod);
    // The order of the columns must match the order of FArticol.LungBara, since the loop pairs
    // them by index.
    const std::array bare{&FCol.LungBara, &FCol.LungBara2, &FCol.LungBara3, &FCol.LungBara4, &FCol.LungBara5};
    // The catalogue gives metres and the column takes whole millimetres: 6.5 becomes 6500.
    // Rounding matters because the product can land just beside the whole number. A bar length the
    // catalogue lacks is 0 and is written as 0.
    for (size_t i = 0; i < bare.size(); ++i) bare[i]->SetAsInteger(RotunjesteLaIntreg(FArticol.LungBara[i] * 1000));
    FCol.IgnoraLungMaxBara.SetAsBoolean(FArticol.IgnoraLungMaxBara);
    FCol.ImpartPrInDebLaBara.SetAsInteger(FArticol.Impartire);
    FCol.OptiPtConsum.SetAsInteger(FRand.OptiPtConsum);
    // An answer from the catalogue wins even when it is false; the value of the row counts when
    // the catalogue gave none. That is why the field is optional and not a plain bool.
    FCol.LivrarePeFer.SetAsBoolean(FArticol.LivrarePeFer.value_or(FRand.LivrarePeFer));
    FCol.FunctiiDXF.SetAsString(FRand.FunctiiDXF);
    // RO_TipProfil and TipProfil carry the same text. The two simplified types below can differ
    // from each other: one is derived from this text, the other from the piece's Ordine.
    FCol.RO_TipProfil.SetAsString(FPiesa.TipProfilConsDeb);
    FCol.TipProfil.SetAsString(FPiesa.TipProfilConsDeb);
    FCol.TipProfilSimplu.SetAsInteger(int(FFunctiiNV.TipProfilSimplu(FPiesa.TipProfilConsDeb)));
    FCol.TipProfilSimpluDupaUtilizare.SetAsInteger(int(TipProfilSimpluDupaOrdine(FPiesa.Ordine)));
    FCol.ObsProfil.SetAsString(DG.Profil.Obs);
    // For a piece that is no profile, FProfil is the empty one, so its brand, ID and widths would
    // be written as if they were real.
    if (!FEsteProfil) return;
    FCol.Marca.SetAsString(FProfil.Marca);
    FCol.IDUnicProfilOtel.SetAsInteger(FProfil.IDUnicProfilOtel);
    ScrieReal(FCol.C_LatimeP, FProfil.C_Latime);
    ScrieReal(FCol.C_BuzaP, FProfil.C_BuzaBaza);
    ScrieReal(FCol.C_BuzaPFinal, FProfil.C_Buza);
}

// Writes the displayed colour from FCulori and the component colours from the piece or its
// profile. FCulori has to be resolved beforehand, as nothing is looked up here except the
// separator.
void TRandDebitare::ScrieCulorile() const {
    // The source table is passed on when it is set and open; otherwise the separator is asked for
    // with null, leaving the series to decide.
    const TDataSet* origine = FRand.TabelOrigine && FRand.TabelOrigine->Active() ? FRand.TabelOrigine : nullptr;
    FCol.SeparatorCodCul.SetAsString(FFunctiiNV.SeparCodCodCul(origine, FPiesa.Serie));
    FCol.CodCuloareAfisata.SetAsString(FCulori.CodAfisat);
    FCol.CuloareAfisata.SetAsString(FCulori.Afisata);
    FCol.CatCuloareP.SetAsString(FPiesa.CategorieCuloare);
    FCol.CodCuloareP.SetAsString(FPiesa.CodCuloare);
    FCol.CuloareIntP.SetAsString(FCulori.Interior);
    FCol.CuloareExtP.SetAsString(FCulori.Exterior);
    // A profile has a base colour with layers over it, so its full and base colours may differ.
    // Any other piece has one colour, which fills both this column and CulBaza.
    FCol.CuloareP.SetAsString(FEsteProfil ? FProfil.CuloareCompleta() : FPiesa.Culoare);
    FCol.CodCulBaza.SetAsString(FEsteProfil ? FProfil.CulBaza.CodCuloare : FPiesa.CodCuloare);
    FCol.CulBaza.SetAsString(FEsteProfil ? FProfil.CulBaza.Culoare : FPiesa.Culoare);
    if (!FEsteProfil) return;
    FCol.DenCuloareP.SetAsString(FCulori.Denumire);
    FCol.CodCulAplInt.SetAsString(FProfil.CulAplInt.CodCuloare);
    FCol.CulAplInt.SetAsString(FProfil.CulAplInt.Culoare);
    FCol.CodCulAplExt.SetAsString(FProfil.CulAplExt.CodCuloare);
    FCol.CulAplExt.SetAsString(FProfil.CulAplExt.Culoare);
    FCol.CodCulAplFlt.SetAsString(FProfil.CulAplFlt.CodCuloare);
    FCol.CulAplFlt.SetAsString(FProfil.CulAplFlt.Culoare);
    FCol.CulPlcExt.SetAsString(FProfil.CulPlcExt.Culoare);
    FCol.CulPlcExtObs.SetAsString(FProfil.CuloarePlcObs);
}

// Writes the steels of the piece into numbered groups of columns, steel i into group i. loc tells
// which part of a split piece the row is, which decides the end adjustments.
void TRandDebitare::ScrieOtelurile(const TLocRand& loc) const {
    // The row has a fixed number of column groups: steels beyond it are not written, and groups
    // without a steel stay unset.
    for (size_t i = 0; i < std::min(FPiesa.CodO.size(), FCol.Oteluri.size()); ++i) {
        const TCodOtelDXF& otel = FPiesa.CodO[i];
        const TColoaneOtelDebitat& coloane = FCol.Oteluri[i];
        coloane.CodO.SetAsString(otel.Cod);
        coloane.FunctiiDXFO.SetAsString(otel.FunctieDXF);
        coloane.SufixCodO.SetAsString(otel.SufixCod);
        coloane.DenO.SetAsString(otel.Denumire);
        coloane.DenOScurta.SetAsString(otel.DenumireScurta);
        coloane.LungBaraO.SetAsInteger(TruncDupaRotunjire(otel.LungBara * 1000));
        coloane.LungBara2O.SetAsInteger(TruncDupaRotunjire(otel.LungBara2 * 1000));
        coloane.LungBara3O.SetAsInteger(TruncDupaRotunjire(otel.LungBara3 * 1000));
        coloane.OptiPtConsumO.SetAsInteger(otel.OptiPtConsum);

        // FAjustari may be shorter than the list of steels, or empty; a steel without an entry
        // gets a default adjustment instead of a read past the end.
        const TAjustareOtel ajustare = i < FAjustari.size() ? FAjustari[i] : TAjustareOtel();
        // End A belongs to the first part and end B to the last. Of three parts, part 1 gets A,
        // part 3 gets B and part 2 neither; an unsplit piece is part 1 of 1 and gets both. Zero
        // leaves the column unset.
        if (ajustare.A != 0 && loc.Parte == 1) ScrieReal(coloane.AjustareOA, ajustare.A);
        if (ajustare.B != 0 && loc.Parte == loc.NrParti) ScrieReal(coloane.AjustareOB, ajustare.B);
    }
    // The steel has cutting angles of its own just for pieces with this flag; for the others the
    // two columns stay unset, not 90.
    if (!FPiesa.Armatura45gr) return;
    ScrieReal(FCol.Unghi1Otel, FUnghi1);
    ScrieReal(FCol.Unghi2Otel, FUnghi2);
}

// Writes handle and hardware data, the descriptive part from the piece and the flags mostly from
// FRand.
void TRandDebitare::ScrieFeroneria() const {
    FCol.AreManer.SetAsString(FPiesa.AreManer);
    ScrieReal(FCol.CotaManerP, FPiesa.CotaManerP);
    ScrieReal(FCol.CotaManerO, FPiesa.CotaManerO);
    // True needs the row's flag, a handle position other than 0, and a steel whose length is
    // adjusted or that is split by bar. If one is missing, false is written, so the column is
    // never left unset here.
    FCol.CotaManerODinCapatB.SetAsBoolean(FRand.CotaManerODinCapatB && FPiesa.CotaManerO != 0 &&
                                          (!FAjustari.empty() || ExistaOtelImpartitLaBara()));
    FCol.DenManer.SetAsString(FRand.DenManer);
    FCol.Feronerie.SetAsString(FPiesa.Feronerie);
    FCol.FeronerieModif.SetAsBoolean(FRand.FeronerieModif);
    FCol.Fero_Marca.SetAsString(FPiesa.Fero_Marca);
    FCol.Fero_Desc.SetAsString(FPiesa.Fero_Desc);
    FCol.Fero_Set.SetAsString(FPiesa.Fero_Set);
    FCol.FeroCuBroasca.SetAsBoolean(FRand.FeroCuBroasca);
    FCol.FeroCuArticol1.SetAsBoolean(FRand.FeroCuArticol1);
    ScrieReal(FCol.DornmassBroasca, FRand.DetaliiBroasca.Dornmass);
    FCol.CotePeProfil.SetAsString(FRand.CotePeProfil);
    FCol.PiesePeProfil.SetAsString(FRand.PiesePeProfil);
}

void TRandDebitare::ScrieUmpluturaSiAccesoriul() const {
    // The index comes from the accessory the calculation is currently on, so the row must be
    // written while that one is still current. Other kinds of piece leave the column unset, since
    // the index would not be theirs.
    if (FPiesa.Ordine == odAccesoriu) FCol.IndexAccesoriu.SetAsInteger(FCalcul.FAccCurent_Param.IndexAcc);
    FCol.DenAccesoriu.SetAsString(FPiesa.DenAccesoriu);
    FCol.GrupaAcc.SetAsString(FPiesa.GrupaAcc);
    FCol.ObsAccesoriu.SetAsString(FRand.ObsAccesoriu);
    FCol.NrOchi.SetAsString(FRand.NrOchi);
    FCol.ListaAccScriptIndex.SetAsInteger(FRand.ListaAccScriptIndex);

    FCol.NrTermopanBagheta.SetAsInteger(FRand.NrTermopanBagheta);
    FCol.BaghetaDirectInCadru.SetAsBoolean(FRand.BaghetaDirectInCadru);
    FCol.NrTermopanSpros.SetAsInteger(FRand.NrTermopanSpros);
    FCol.DimBaghete.SetAsString(FRand.DimBaghete);
    // The lookup below needs a window and a profile with a valid ID, which starts at 1. Other
    // pieces leave the three consumption columns unset.
    if (!FEsteProfil || FPiesa.IDUnicProfil < 1 || !DG.FerUsa) return;
    const TOchi* ochi = DG.FerUsa->OchiCuGeamDimPeste0mmDupaIDProfil(FPiesa.IDUnicProfil);
    // No glazed opening found for this profile: the columns stay unset instead of showing a
    // thickness of 0.
    if (!ochi) return;
    FCol.GrosimeTermopanDinConsum.SetAsInteger(ochi->FGrosimeTermopanDinConsum);
    FCol.CodBaghetaDinConsum.SetAsString(ochi->FCodBaghetaDinConsum);
    FCol.CodGarnituraGeamDinConsum.SetAsString(ochi->FCodGarnituraGeamDinConsum);
}

// Writes the lengths from dim and not from FPiesa, because for a split piece dim describes the
// single part of this row.
void TRandDebitare::ScrieLungimile(const TDimProfilLaAdaugare& dim) const {
    FCol.tipBara_ScurtareProfilStart.SetAsBoolean(dim.ScurtareStart);
    ScrieReal(FCol.LungPOrig, dim.LungPOrig);
    // The setting changes what LungP means for whoever reads the row: the length for an angle at
    // one end replaces the usual one. LungP_UnCap has its own column below and is the same under
    // both settings.
    ScrieReal(FCol.LungP, FCalcul.FSetariNV.SetariDiverse_cbxDebitareUnghiLaUnCap ? dim.LungP_UnCap : dim.LungP);
    ScrieReal(FCol.LungPTotal, dim.LungPTotal);
    ScrieReal(FCol.LungPInterior, dim.LungPInterior);
    ScrieReal(FCol.LungP_UnCap, dim.LungP_UnCap);
    ScrieReal(FCol.LungPInitial, dim.LungPInitial);
    ScrieReal(FCol.LungBandouFrezat, dim.LungBandouFrezat);
    // Zero or less means no base length is known, and the column stays unset.
    if (dim.LungProfilBaza > 0) ScrieReal(FCol.LungProfilBaza, dim.LungProfilBaza);
    ScrieReal(FCol.LungO, dim.LungO);
    ScrieReal(FCol.LungO_Nerotunjit, dim.LungO_Nerotunjit);
    ScrieReal(FCol.C_TotalP, dim.C_TotalP);
    ScrieReal(FCol.HBoltaCerc, dim.HBoltaCerc);
    ScrieReal(FCol.RazaCerc, dim.RazaCerc);
    ScrieReal(FCol.CoardaCerc, dim.CoardaCerc);
    FCol.CodPtPrelucrari.SetAsString(dim.CodPtPrelucrari);
}

// Writes what is cut and joined at the two ends of the row's piece or part, then the angles, both
// as calculated and as displayed.
void TRandDebitare::ScrieCapetele(const TDimProfilLaAdaugare& dim) const {
    ScrieReal(FCol.C_OtelA, dim.C_OtelA);
    ScrieReal(FCol.C_OtelB, dim.C_OtelB);
    ScrieReal(FCol.C_DifA, dim.C_DifA);
    ScrieReal(FCol.C_DifB, dim.C_DifB);
    ScrieReal(FCol.C_DifA_Buza, dim.C_DifA_Buza);
    ScrieReal(FCol.C_DifB_Buza, dim.C_DifB_Buza);
    ScrieReal(FCol.C_SuduraA, dim.C_SuduraA);
    ScrieReal(FCol.C_SuduraB, dim.C_SuduraB);
    FCol.CodPrindereA.SetAsString(dim.CodPrindereA);
    FCol.CodPrindereB.SetAsString(dim.CodPrindereB);
    FCol.DenImbinareA.SetAsString(dim.DenImbinareA);
    FCol.DenImbinareB.SetAsString(dim.DenImbinareB);

    const bool dreptEste0 = FCalcul.FSetariNV.SetariDiverse_cbxUnghiu90este0;
    ScrieReal(FCol.UnghiA, dim.UnghiA);
    ScrieReal(FCol.UnghiB, dim.UnghiB);
    ScrieReal(FCol.Unghi1, dim.Unghi1);
    ScrieReal(FCol.Unghi2, dim.Unghi2);
    ScrieReal(FCol.UnghiBeta1, dim.UBeta1);
    ScrieReal(FCol.UnghiBeta2, dim.UBeta2);
    // With the setting on, a straight cut is shown as 0: 90 becomes 0, 60 becomes 30, and 45 stays
    // 45. UnghiDublu45 is a marker held in the angle field, so subtracting it would destroy it.
    // Unghi1 and Unghi2 above keep the unconverted values, and calculations should read those.
    const auto afisat = [&](double unghi) { return dreptEste0 && unghi != UnghiDublu45 ? 90 - unghi : unghi; };
    ScrieReal(FCol.Unghi1Afisat, afisat(dim.Unghi1));
    ScrieReal(FCol.Unghi2Afisat, afisat(dim.Unghi2));
    // The mark is chosen from the calculated angles, not the displayed ones, so the setting does
    // not affect it. The angle of the column's own end goes first and the opposite one second,
    // hence the swapped arguments on the next line.
    FCol.Unghi1Bold.SetAsString(MarcajUnghiNestandard(dim.Unghi1, dim.Unghi2));
    FCol.Unghi2Bold.SetAsString(MarcajUnghiNestandard(dim.Unghi2, dim.Unghi1));
}
