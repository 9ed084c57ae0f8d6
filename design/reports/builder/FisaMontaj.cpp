// The assembly sheet: a row for each position, its accessories, and the profiles that the fitters take along.
#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/cutting/DateDimDeb.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/FiltreConsum.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/builder/AccesoriiListare.h"
#include "design/reports/builder/CreareTabeleListare.h"
#include "design/reports/builder/RandListare.h"
#include "design/reports/tables/DateList.h"

#include <QScopeGuard>

namespace {

// ---- Positions ----

void ScrieDupaFel(const TRandListare& rand, TFereastraUsa& fer) {
    // With codes in use, Obiect holds the window's own code and PozObiect is written as null,
    // since the code already names the position. Without them, Obiect holds the translated type
    // and PozObiect the number.
    const bool dupaCod = ComandaLui(fer).swSeFolosesteCodifElemente();
    rand.Scrie({{u"Obiect"_s, dupaCod ? fer.CodObj() : rand.FNVEng.RS()->TraduceTipFerUsaDinRO(fer.FTip)},
                {u"PozObiect"_s, dupaCod ? QVariant() : fer.Pozitie()},
                {u"CulPlcExt"_s, rand.Tradus(ttCuloriPlacare, fer.CuloarePlc())},
                {u"CulPlcExtObs"_s, fer.CuloarePlcObs()},
                {u"TipScurgere"_s, rand.Tradus(ttTipScurgere, fer.FTipScurgere)}});
}

// The overload for panels shows the general word for a panel and its number, whether or not the
// order uses codes.
void ScrieDupaFel(const TRandListare& rand, TPanou& panou) {
    rand.Scrie({{u"Obiect"_s, rand.FNVEng.RS()->toPanou}, {u"PozObiect"_s, panou.Pozitie()}});
    // A panel without windows or doors has no drainage to name, so its TipScurgere column is not
    // written at all.
    if (panou.NrFerestreUsi() > 0)
        rand.Scrie(u"TipScurgere"_s, rand.TradusPeLinii(ttTipScurgere, panou.TipScurgere_FerUsi()));
}

// An order of one group of accessories shows the positions on which they go.
bool ApareInFisa(TObjComanda& obj, const TComandaCFU& comanda) {
    // This test has to come first: for an order of one accessory group, neither FAscundeFerUsi nor
    // ExclusLaListare has a say.
    if (comanda.EsteInclusDoarOGrupaDeAcc()) return obj.AreAccesoriiIncluseLaListare();
    // When FAscundeFerUsi is set, even positions excluded from listing get a row.
    return comanda.FAscundeFerUsi || !obj.ExclusLaListare();
}

// Fills the current row of the sheet for one position. It neither appends nor posts, so the caller
// must have the row open in insert mode and post it afterwards.
void ScriePozitia(const TRandListare& rand, TObjComanda& obj, const QString& filtruGreutate) {
    const TComandaCFU& comanda = ComandaLui(obj);
    rand.Scrie({{u"FisierComanda"_s, comanda.DoarFisierComanda()},
                {u"CodUnicComanda"_s, comanda.FCodUnic},
                {u"DataLivrare"_s, DataSauNimic(comanda.DateOferta().DataLivrare)},
                {u"DataMontaj"_s, DataSauNimic(comanda.DateOferta().DataMontaj)},
                {u"Produs"_s, NumeProdus(obj)},
                {u"CodObiect"_s, obj.CodObj()},
                {u"AmplasareObiect"_s, obj.Amplasare()},
                {u"SerieProfile"_s, obj.FSerieProfile},
                {u"Culoare"_s, rand.CuloareTradusa(obj.FCuloare)},
                {u"CulBaza"_s, rand.Tradus(ttCuloriProfile, obj.FCuloare.Baza)},
                {u"DenMontaj"_s, obj.TipMontaj()},
                {u"DenMontaj_Dibluri"_s, obj.TipMontaj_Dibluri()},
                {u"Cantitate"_s, obj.NrBucati()}});
    // The generic lambda receives the position under its concrete type, so the compiler picks the
    // matching overload of ScrieDupaFel. A further kind of position would need its own overload.
    CaFereastraSauPanou(obj, [&](auto& pozitie) { ScrieDupaFel(rand, pozitie); });
    rand.ScrieObservatii(obj);
    rand.ScrieCulorileAplicate(obj.FCuloare);
    rand.ScrieTermopanul(obj);
    rand.ScrieFeroneria(obj);
    // The piece count passed here is the one written to Cantitate above; the list of windows and
    // doors passes 1 for the same argument.
    rand.ScrieSuprafetele(obj, obj.NrBucati(), TFelListare::FisaMontaj);
    rand.ScrieGreutatea(obj, filtruGreutate, TFelListare::FisaMontaj);
    rand.ScrieImaginea(obj);
    rand.CompleteazaGeamSiFalt(obj, TFelListare::FisaMontaj);
    CompleteazaAccesoriiFisaMontaj(rand, AccesoriilePozitiei(obj));
}

// ---- Profiles ----

QString FiltruProfile(const TFunctiiNV& functii, const TOptiuniListare& optiuni, bool siLivratePeFer) {
    // Builds the filter from alternatives on the profile type, joined by OR, and then from
    // conditions that must hold besides. With only swProfileLacrimar set the type part is
    // RO_TipProfil='Lacrimar'. With none of the three options there is no type part, and pieces
    // are not restricted by type.
    QStringList feluri;
    if (optiuni.swProfileSuplimentare) feluri << u"RO_TipProfil='AdausToc' OR RO_TipProfil='TipAdausToc'"_s;
    if (optiuni.swProfileLacrimar) feluri << u"RO_TipProfil='Lacrimar'"_s;
    if (optiuni.swProfileImbinare) feluri << functii.RO_FiltruImbinare(u"RO_TipProfil"_s);
    QString filtru = feluri.join(u" OR "_s);
    if (!siLivratePeFer) AdaugaConditieAND(filtru, u"LivrarePeFer=False"_s);
    // Applies whatever the options are: accessory rows share the cutting table with the profiles
    // and are not to appear among them.
    AdaugaConditieAND(filtru, u"Ordine<>"_s + QString::number(odAccesoriu));
    return filtru;
}

// Writes what a group of equal pieces takes from its first one.
void ScriePiesa(const TRandListare& rand, const TDataSet& piesa) {
    // Reads the row on which the cursor of piesa stands. GrupeazaPiesele calls it before moving
    // on, so columns outside the grouping key, such as PrimulCodUnicElement, come from the first
    // piece of the run.
    const TNVTrsStringsV2& rs = *rand.FNVEng.RS();
    const auto text = [&](const QString& camp) { return ValoareCampText(piesa, camp); };
    // These columns have the same name and value in both tables. The space that ends the first
    // literal must stay, since it separates FisierComanda from ProdusFisaMontaj once the literals
    // are joined.
    rand.Copiaza(piesa, u"OrdineGenerare Ordine SerieProfile CodCuloareP CodP CulPlcExtObs FisierComanda "
                        "ProdusFisaMontaj PrimulCodUnicElement LungP C_TotalP C_SuduraA C_SuduraB"_s);
    // The colour columns keep their names but change their values, so they are translated one by
    // one and not copied.
    for (const QString& camp : {u"CuloareP"_s, u"CulBaza"_s, u"CulAplInt"_s, u"CulAplExt"_s, u"CulAplFlt"_s})
        rand.Scrie(camp, rand.Tradus(ttCuloriProfile, text(camp)));
    // These columns change their name or their form on the way. The profile type is written twice:
    // translated in TipProfil, and as the cutting table holds it in RO_TipProfil.
    rand.Scrie({{u"C_Buza"_s, piesa.FieldByName(u"C_BuzaP"_s).Value()},
                {u"C_BuzaFinal"_s, piesa.FieldByName(u"C_BuzaPFinal"_s).Value()},
                {u"CulPlcExt"_s, rand.Tradus(ttCuloriPlacare, text(u"CulPlcExt"_s))},
                {u"DenP"_s, rand.Tradus(ttTabelProfile, text(u"DenP"_s))},
                {u"LungPEngleza"_s, MmInInchFractii(false, piesa.FieldByName(u"LungP"_s).AsFloat())},
                {u"TipProfil"_s, rs.TraduceTipProfilDinRO(text(u"TipProfil"_s), true)},
                {u"RO_TipProfil"_s, text(u"TipProfil"_s)},
                {u"UM"_s, rs.TraduceUM_DinRO(text(u"UM"_s))},
                {u"LivrarePeFer"_s, Bifa(ValoareCampBool(piesa, u"LivrarePeFer"_s))}});
}

// Appends a row for each run of equal pieces.
void GrupeazaPiesele(const TRandListare& rand, TDataSet& piese) {
    // The fields are looked up once; each reference then gives the value of whichever row the
    // cursor has reached, which is what lets the key below be read again after Next.
    const TField &culoare = piese.FieldByName(u"CuloareP"_s), &cod = piese.FieldByName(u"CodP"_s),
                 &lungime = piese.FieldByName(u"LungP"_s), &produs = piese.FieldByName(u"ProdusFisaMontaj"_s),
                 &livrare = piese.FieldByName(u"LivrarePeFer"_s), &comanda = piese.FieldByName(u"FisierComanda"_s),
                 &bucati = piese.FieldByName(u"NrBucati"_s), &pozitie = piese.FieldByName(u"PozProfil"_s);
    // The key that makes pieces equal. The length enters as a whole number of hundredths, so
    // 1250.5 becomes 125050 and tiny floating-point differences do not split a run.
    const auto cheie = [&] {
        return std::tuple(culoare.AsString(), cod.AsString(), TruncDupaRotunjire(lungime.AsFloat() * 100),
                          produs.AsString(), livrare.AsString(), comanda.AsString());
    };
    // The loop has no step of its own: the inner loop advances the cursor, and does so at least
    // once because the first row equals its own key. Only neighbouring rows are joined, so the
    // rows must arrive sorted.
    for (piese.First(); !piese.Eof();) {
        rand.FTabel.Append();
        ScriePiesa(rand, piese);
        int cantitate = 0;
        QStringList pozitii;
        // The key of the run is a copy of the values, so it survives Next. Eof is tested before
        // the key is read again, as there is no row to compare past the end.
        for (const auto aGrupei = cheie(); !piese.Eof() && cheie() == aGrupei; piese.Next()) {
            cantitate += bucati.AsInteger();
            // Pieces without a position count in the quantity but leave no gap in the list. Rows
            // of 2, 1 and 4 pieces with positions "1", "" and "3" give the quantity 7 and the list
            // "1,3".
            if (!pozitie.AsString().isEmpty()) pozitii << pozitie.AsString();
        }
        // Both totals are known only after the run has been walked, so the row appended before it
        // stays open until here.
        rand.Scrie({{u"Cantitate"_s, cantitate}, {u"PozProfil"_s, pozitii.join(u',')}});
        rand.FTabel.Post();
    }
}

} // namespace

// Fills the list of profiles from the rows already in cdsDimDebGen. It calculates no cutting
// itself, so that must be done before the call, as CreazaTabelFisaMontaj does.
void TCreareTableleListare::CompleteazaTabelFisaMontajImb(const TOptiuniListare& Optiuni, bool swIncludeLivratePeFer) {
    TKSClientDataSet &piese = FDateList->cdsDimDebGen, &profile = FDateList->cdsFisaMontaj_Imb;
    // The cutting table is shared through FDateList, so the filter is lifted on every way out,
    // exceptions included. The index chosen below stays set.
    const auto faraFiltru = qScopeGuard([&] { piese.SetFiltered(false); });
    // GrupeazaPiesele compares neighbours only, so this order decides which equal pieces end up in
    // one row.
    piese.SetIndexName(u"IndexPrelucrareProfil"_s);
    piese.SetFilter(FiltruProfile(*FNVEng->FunctiiNV(), Optiuni, swIncludeLivratePeFer));
    piese.SetFiltered(true);
    profile.EmptyDataSet();
    GrupeazaPiesele({profile, *FNVEng}, piese);
    // Turns the inserted rows into plain data, with no change log left behind.
    profile.MergeChangeLog();
}

// Calculates the orders first, then fills the sheet and the two accessory tables in one pass over
// the positions, and the list of profiles last. A given Comanda takes precedence over Comenzi,
// which is then not read.
TModalResult TCreareTableleListare::CreazaTabelFisaMontaj(TComandaCFU* Comanda, const TComenzi& Comenzi,
                                                          const TOptiuniListare& Optiuni,
                                                          bool swIncludeArtLivratePeFer) {
    const TComenzi comenzi = Comanda ? TComenzi{Comanda} : Comenzi;
    CalculeazaConsumul(comenzi);
    CalculeazaDebitarea(comenzi, tgddFisaMontaj);

    TKSClientDataSet& fisa = FDateList->cdsFisaMontaj;
    fisa.EmptyDataSet();
    CompleteazaTabelAccesoriiProdus(comenzi, FDateList->cdsAccesoriiProdus);
    CompleteazaTabelAccesoriiProdus(comenzi, FDateList->cdsAccesoriiOferta);
    FTabConsDeb->RedeschideTabele(false, {tabAccesorii});
    // One set of options serves the whole sheet. The weight filter is computed once, so that the
    // weight of a position and its accessories follow the same rule.
    const TListareAccesorii accesorii{.FaraPreturi = true,
                                      .IncludeExcluseDinComanda = Optiuni.swIncludeAccExcluseDinCom,
                                      .FaraLivratePeFer = !swIncludeArtLivratePeFer,
                                      .FiltruGreutate = FiltruGreutate()};

    for (TComandaCFU* comanda : comenzi) {
        for (TObjComanda* obj : comanda->ListaObjComanda()) {
            // A position left out here also gives no accessories to cdsAccesoriiProdus.
            if (!ApareInFisa(*obj, *comanda)) continue;
            fisa.Append();
            ScriePozitia({fisa, *FNVEng}, *obj, accesorii.FiltruGreutate);
            fisa.Post();
            AdaugaAccesoriiInTabel(FDateList->cdsAccesoriiProdus, AccesoriilePozitiei(*obj), NumeProdus(*obj),
                                   accesorii);
        }
        // The order's own accessories belong to no position. They are added once for each order,
        // outside the inner loop, and so appear even when none of its positions does.
        AdaugaAccesoriiInTabel(FDateList->cdsAccesoriiOferta, *comanda->FAccesorii, FNVEng->RS()->toAccesorii,
                               accesorii);
    }
    fisa.MergeChangeLog();
    CompleteazaTabelFisaMontajImb(Optiuni, swIncludeArtLivratePeFer);
    return mrOk;
}
