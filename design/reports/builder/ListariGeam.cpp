// The listings of glass: the sizes of all fillings, the order to the glass supplier, and the stored optimisations.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/optimisation/glass/OptiGeamBaza.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/builder/AccesoriiListare.h"
#include "design/reports/builder/CreareTabeleListare.h"
#include "design/reports/builder/DialoguriListare.h"
#include "design/reports/builder/RandListare.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Formate.h"

namespace {

// ---- The fillings of a window ----

TUmpluturaListata UmpluturaOchiului(TFereastraUsa& fer, TOchi& ochi) {
    // Collects the data of one filling for all pieces of its window. The sizes stay unrounded
    // here; they are rounded where they are compared, written or turned into an area.
    const TKSPointD geam = DimensiuniGeam(ochi);
    TUmpluturaListata umplutura;
    umplutura.NrUmplutura = ochi.NrUmplutura();
    umplutura.NrUmpluturaInPanou = ochi.NrUmpluturaStr(true);
    umplutura.TipProfilPVC = fer.EOchiInCercevea(&ochi) ? fer.FRS->vtpCercevea : fer.FRS->vtpToc;
    umplutura.DimX = geam.X;
    umplutura.DimY = geam.Y;
    umplutura.NrBuc = fer.NrBucatiTotal();
    // An opening without a shape object for its glass counts as a plain rectangle.
    umplutura.swFormaNereg = ochi.FFormaNC_Geam && !ochi.FFormaNC_Geam->EsteDreptunghi();
    umplutura.swSprosuri = ochi.AreSprosuri();
    // The bars are read only after this test, since FSprosuri is dereferenced without one of its
    // own. For a filling without bars, the code, name and colours are left as they were created.
    if (umplutura.swSprosuri) {
        const TSprosuri& sprosuri = *ochi.FSprosuri;
        const bool bicolore = fer.FNVEng->SetariNV()->SprosuriInterioareBicolore;
        umplutura.CodSpros = sprosuri.FCod;
        umplutura.DenSpros = sprosuri.FDenumire;
        umplutura.CuloareSpros = sprosuri.CuloareIntAfisata(bicolore).Culoare;
        umplutura.CuloareExtSpros = sprosuri.CuloareExtAfisata(bicolore).Culoare;
    }
    return umplutura;
}

// Returns what an opening gives to the table: all its pieces at once, or each of them; with a selection only that one.
std::vector<TUmpluturaListata> UmpluturiDeListat(TFereastraUsa& fer, TOchi& ochi, bool oBucataPerLinie) {
    const auto& selectie = ComandaLui(fer).FTermopanPtListareDoc;
    // Only the number of the filling is compared with the selection here; CreazaTabelDimGeam has
    // already compared the position of the window.
    if (!ochi.EOchiCuGeamDimPeste0mm() || (selectie.Enabled() && ochi.NrUmplutura() != selectie.NrUmplutura)) return {};
    TUmpluturaListata umplutura = UmpluturaOchiului(fer, ochi);
    if (!oBucataPerLinie) return {umplutura};

    std::vector<TUmpluturaListata> bucati;
    umplutura.NrBuc = 1;
    // The counter is the field itself, so each copy pushed into the list carries its own piece
    // number. A window of 3 pieces gives three entries of quantity 1, numbered 1 to 3; with piece
    // 2 selected, only the second is kept.
    for (umplutura.NrBucata = 1; umplutura.NrBucata <= fer.NrBucatiTotal(); ++umplutura.NrBucata)
        if (!selectie.Enabled() || umplutura.NrBucata == selectie.NrBucata) bucati.push_back(umplutura);
    return bucati;
}

// ---- The row of a filling ----

double SuprafataMP(const TUmpluturaListata& umplutura) {
    // The sides are rounded before they are multiplied, so the area agrees with the DimX and DimY
    // that are shown: 1000.4 by 500.2, 2 pieces, gives 1000 * 500 * 2 / 1000000 = 1 square metre.
    // The cast makes the whole product a double, which large panes could otherwise overflow.
    return double(RotunjesteLaIntreg(umplutura.DimX)) * RotunjesteLaIntreg(umplutura.DimY) * umplutura.NrBuc / 1000000;
}

// Adds a plain rectangle to the row of an equal one of the same window, with the same remark. Returns false when there is
// no such row.
bool AdaugaLaRandulEgal(const TRandListare& rand, TFereastraUsa& fer, TOchi& ochi, const TUmpluturaListata& umplutura) {
    TDataSet& tabel = rand.FTabel;
    const TComandaCFU& comanda = ComandaLui(fer);
    // The values sought must have the form in which ScrieOferta, ScrieFereastra, ScrieOchiul and
    // ScrieUmplutura store them: the translated glass name and the rounded sizes. Irregular shapes
    // and glazing bars are ruled out on both sides, for the new filling and for the row found,
    // because equal outer sizes do not make such panes equal.
    if (umplutura.swFormaNereg || umplutura.swSprosuri ||
        !tabel.Locate(u"IDUnicOferta;FisierComanda;DenTermopan;PozFerUsa;DimX;DimY;Obs"_s,
                      {comanda.FIDUnicOferta, comanda.DoarFisierComanda(), rand.Tradus(ttTermopan, ochi.DenTermopan()),
                       fer.Pozitie(), RotunjesteLaIntreg(umplutura.DimX), RotunjesteLaIntreg(umplutura.DimY),
                       ochi.FObsOchi}) ||
        ValoareCampBool(tabel, u"swFormaNereg"_s) || ValoareCampBool(tabel, u"swSprosuri"_s))
        return false;

    const auto urmatDe = [&](const QString& camp, const QString& nr) -> QString {
        return ValoareCampText(tabel, camp) + u',' + nr;
    };
    // Locate has left the cursor on the equal row, which is now extended. A row of 2 pieces for
    // filling 1 that receives 2 pieces of filling 3 ends with the quantity 4 and NrOchiuri "1,3".
    tabel.Edit();
    rand.Scrie({{u"Cantitate"_s, ValoareCampInt(tabel, u"Cantitate"_s) + umplutura.NrBuc},
                {u"NrOchiuri"_s, urmatDe(u"NrOchiuri"_s, QString::number(umplutura.NrUmplutura))},
                {u"NrOchiuriInPanou"_s, urmatDe(u"NrOchiuriInPanou"_s, umplutura.NrUmpluturaInPanou)},
                {u"Suprafata"_s, tabel.FieldByName(u"Suprafata"_s).AsFloat() + SuprafataMP(umplutura)}});
    tabel.Post();
    return true;
}

// FisierComanda has to be stored exactly as DoarFisierComanda gives it, because AdaugaLaRandulEgal
// looks the row up by that value.
void ScrieOferta(const TRandListare& rand, const TComandaCFU& comanda) {
    rand.ScrieComanda(comanda);
    rand.Scrie({{u"FisierComanda"_s, comanda.DoarFisierComanda()},
                {u"DataLivrare"_s, DataSauNimic(comanda.DateOferta().DataLivrare)},
                {u"DataMontaj"_s, DataSauNimic(comanda.DateOferta().DataMontaj)},
                {u"DataComandaFerma"_s, DataSauNimic(comanda.DateOferta().DataComandaFerma)},
                {u"NumeClient"_s, comanda.DateClient().Nume1}});
}

void ScrieFereastra(const TRandListare& rand, TFereastraUsa& fer) {
    const TFunctiiNV& functii = *rand.FNVEng.FunctiiNV();
    const TComandaCFU& comanda = ComandaLui(fer);
    const QString indice = functii.ROTipObjToIndiceObj(fer.FTip), fisier = comanda.DoarFisierComanda();
    // FswSaOptimizat is a text of name=value entries, read below by name; an entry that is not
    // there gives an empty text.
    const TStringList optimizare = ListaDinText(fer.FswSaOptimizat);
    // Type, profile series and sub-series also go untranslated into columns of their own.
    // ObiectNrBuc is the total of the window, while Cantitate, written by ScrieUmplutura, counts
    // only the pieces of the row.
    rand.Scrie({{u"TipObj"_s, rand.FNVEng.RS()->TraduceTipFerUsaDinRO(fer.FTip)},
                {u"TipObjNetradus"_s, fer.FTip},
                {u"PozFerUsa"_s, fer.Pozitie()},
                {u"CodObiect"_s, fer.CodObj()},
                {u"Amplasare"_s, fer.Amplasare()},
                {u"Obiect"_s, comanda.swSeFolosesteCodifElemente()
                                  ? functii.ObiectComandaCodObj(fer.Pozitie(), indice, fisier, fer.CodObj(), false)
                                  : functii.ObiectComanda(fer.Pozitie(), indice, fisier, false)},
                {u"Produs"_s, NumeProdus(fer)},
                {u"ProdusBaza"_s, NumeProdusBaza(fer)},
                {u"SerieProfileNetradusa"_s, fer.FSerieProfile},
                {u"SubSerieProfileNetradusa"_s, fer.FSubSerieProfile},
                {u"CodToc"_s, fer.Toc()->PProfilSus()->Cod},
                {u"ObiectNrBuc"_s, fer.NrBucatiTotal()},
                {u"ObiectSerie"_s, fer.FSerieProfile},
                {u"ObiectCul"_s, fer.FCuloare.Baza},
                {u"ToateSertareleFer"_s, optimizare.Values(u"SertarToc"_s)},
                {u"ToateCarutSertarV2Fer"_s, optimizare.Values(u"CaruciorSertarV2Toc"_s)},
                {u"OptiNrFisierCNC"_s, optimizare.Values(u"OptiNrFisierCNC"_s)}});
}

// Returns the index under which report objects draw the opening's script accessory; -1 when it has none.
int IndexAccesoriuCuScript(const TRandListare& rand, TOchi& ochi) {
    // The accessory tied to the glass comes first, and the first one with a script on the opening
    // is the fallback.
    int index = ochi.IndexAccesoriuLegatDeTermopan();
    if (index < 0) index = ochi.IndexPrimulAccesoriuCuScriptPeOchi();
    const TAccesoriu* acc = index < 0 ? nullptr : ochi.PrimulAccesoriuCuScriptPeOchi();
    // Only an accessory whose source is tsaAccesorii is looked up in the catalogue. One from
    // another source, or one that the catalogue does not confirm as scripted, ends as -1.
    const TDataSet* catalog = acc && acc->Sursa == tsaAccesorii ? AccesoriuDinCatalog(rand, acc->Denumire) : nullptr;
    if (!catalog || !EsteAccesoriuCuScript(*catalog)) return -1;
    return AdaugaAccesoriuCuScript(*ochi.AccesoriiBaza(), index, *catalog);
}

// Writes what the row takes from the opening and from the frame or sash around it. DenTermopan is
// stored translated, which is why the catalogue is later searched with the name from the opening
// and not from the row.
void ScrieOchiul(const TRandListare& rand, TOchi& ochi) {
    TRama& rama = *ochi.RamaInCareEste();
    rand.Scrie({{u"CodProfil"_s, rama.PProfilSus()->Cod},
                {u"CodTermopan"_s, ochi.FTermopan.Cod},
                {u"DenTermopan"_s, rand.Tradus(ttTermopan, ochi.DenTermopan())},
                {u"GrosimeTermopan"_s, ochi.FGrosimeTermopanDinConsum},
                {u"Tip"_s, int(ochi.FTermopan.Tip)},
                {u"Obs"_s, ochi.FObsOchi},
                {u"ListaAccScriptIndex"_s, IndexAccesoriuCuScript(rand, ochi)}});
    // A frame that sits in no other opening has no way of opening, so the two columns below are
    // not written for it.
    if (!rama.FParinteOchi) return;
    const QString deschidere = rama.FParinteOchi->OpeningType();
    rand.Scrie({{u"TipDeschidere"_s, deschidere}, {u"EsteInCcvFixa"_s, Bifa(deschidere == u"CF")}});
}

void ScrieUmplutura(const TRandListare& rand, const TUmpluturaListata& umplutura) {
    // The index of the window registered last, so DefRapoarte must have received this window just
    // before. For the third window and its filling 2, Imagine becomes "2;2;x;x;2".
    const int fereastra = int(rand.FNVEng.DefRapoarte()->ListaObj().size()) - 1;
    rand.Scrie({{u"DimX"_s, RotunjesteLaIntreg(umplutura.DimX)},
                {u"DimY"_s, RotunjesteLaIntreg(umplutura.DimY)},
                {u"Cantitate"_s, umplutura.NrBuc},
                {u"Suprafata"_s, SuprafataMP(umplutura)},
                {u"NrOchiuri"_s, QString::number(umplutura.NrUmplutura)},
                {u"NrOchiuriInPanou"_s, umplutura.NrUmpluturaInPanou},
                {u"CodSpros"_s, umplutura.CodSpros},
                {u"DenSpros"_s, rand.Tradus(ttDenSprosuri, umplutura.DenSpros)},
                {u"CuloareSpros"_s, rand.Tradus(ttCuloriSprosuri, umplutura.CuloareSpros)},
                {u"CuloareExtSpros"_s, rand.Tradus(ttCuloriSprosuri, umplutura.CuloareExtSpros)},
                {u"TipProfilPVC"_s, umplutura.TipProfilPVC},
                {u"Imagine"_s, u"%1;%2;x;x;%2"_s.arg(fereastra).arg(umplutura.NrUmplutura)}});
    // The two marks are written only when they hold. AdaugaLaRandulEgal reads them back to keep
    // plain panes out of such rows.
    if (umplutura.swFormaNereg) rand.Scrie(u"swFormaNereg"_s, Bifa(true));
    if (umplutura.swSprosuri) rand.Scrie(u"swSprosuri"_s, Bifa(true));
}

// Returns how many equal bars the row of the cutting table gives to that piece of the window, 0 to all of them. An
// article that is divided bar by bar has a row for each piece, any other one row for all.
int BucatiSpros(const TDataSet& rand, const QSet<QString>& coduriPeBucata, int bucata, int bucatiFereastra) {
    // The row counts bars, not panes. For piece 2 of a window of 3, an article with a single row
    // of 6 bars gives 6 / 3 = 2; an article divided bar by bar gives its count only from the row
    // whose NrBucataFereastra is 2.
    const int bucati = ValoareCampInt(rand, u"NrBucati"_s);
    if (bucata == 0) return bucati;
    if (coduriPeBucata.contains(ValoareCampText(rand, u"CodP"_s)))
        return ValoareCampInt(rand, u"NrBucataFereastra"_s) == bucata ? bucati : 0;
    // The lower limit of 1 keeps a window with no pieces from causing a division by zero.
    return bucati / std::max(bucatiFereastra, 1);
}

// Lists the cut glazing bars of a filling under their headings; nothing when the order's cutting table has none.
void CompleteazaSprosuri(const TRandListare& rand, TFereastraUsa& fer, const TUmpluturaListata& umplutura) {
    // Reads the cutting table of the order itself, which may not be open.
    TKSClientDataSet& debitare = *ComandaLui(fer).FcdsDimDebGen;
    if (!debitare.Active()) return;
    TKSClientDataSet piese;
    // The clone is a second cursor over the same data, so the filter and index set on it leave the
    // order's own table as it was. The second argument starts it without the settings of the
    // source.
    piese.CloneCursor(debitare, true);
    piese.SetFilter(u"PozFerUsa=%1 AND NrTermopanSpros=%2"_s.arg(fer.Pozitie()).arg(umplutura.NrUmplutura));
    piese.SetFiltered(true);
    piese.SetIndexFieldNames(u"LungP;PozProfilSimplu"_s);
    // Leaves before the headings are written, so a filling without cut bars gets no empty table.
    if (piese.IsEmpty()) return;

    const TNVTrsStringsV2& rs = *rand.FNVEng.RS();
    const TField &pozitie = piese.FieldByName(u"PozProfilSimplu"_s), &cod = piese.FieldByName(u"CodP"_s),
                 &lungime = piese.FieldByName(u"LungP"_s), &nrBucata = piese.FieldByName(u"NrBucataFereastra"_s);
    QSet<QString> coduriPeBucata;
    // A separate pass is needed, because the row of piece 1 alone does not show whether its
    // article is divided. A number above 1 on any row of that code does, and BucatiSpros must know
    // it from the first row on.
    for (piese.First(); !piese.Eof(); piese.Next())
        if (nrBucata.AsInteger() > 1) coduriPeBucata.insert(cod.AsString());
    std::vector<QStringList> linii{{rs.rsNC_Pozitie, rs.rsNC_Cod, rs.rsNC_Lungime, rs.rsNC_Cantitate}};
    // Rows that give nothing to this piece are skipped, and the remaining ones keep the order by
    // length and then by position.
    for (piese.First(); !piese.Eof(); piese.Next())
        if (const int bucati = BucatiSpros(piese, coduriPeBucata, umplutura.NrBucata, fer.NrBucatiTotal()); bucati > 0)
            linii.push_back(
                {pozitie.AsString(), cod.AsString(), FormatFloat(u"0"_s, lungime.AsFloat()), QString::number(bucati)});
    rand.ScrieLinii({u"Spros_Pozitie"_s, u"Spros_Cod"_s, u"Spros_Lungime"_s, u"Spros_Cantitate"_s}, linii);
}

// Gives the current row price, supplier and layers of its type of glass, and the weight of all its panes together, when the
// catalogue has that type.
void CompleteazaDinCatalog(const TRandListare& rand, const QString& denumire) {
    // Works on the row where the cursor of the table stands, so it must follow AdaugaUmplutura
    // directly, whether that appended a row or extended one.
    TDataSet& tip = rand.FNVEng.TabConsDeb()->cdsTipuriUmplutura;
    if (!tip.Active() || !tip.Locate(u"Denumire"_s, denumire)) return;
    // The area is read back from the row and already includes the panes joined to it. The weight
    // is therefore computed anew and overwrites the earlier one instead of being added to it.
    const double suprafata = rand.FTabel.FieldByName(u"Suprafata"_s).AsFloat();
    rand.FTabel.Edit();
    // Without swPretLaMP neither price column is written; with it, ArePretLaBuc decides which of
    // the two receives the price.
    if (CitesteCampBool(tip, u"swPretLaMP"_s, false))
        rand.Scrie(CitesteCampBool(tip, u"ArePretLaBuc"_s, false) ? u"PretPerBuc"_s : u"PretPerMP"_s,
                   CitesteCampFloat(tip, u"Pret"_s, 0));
    // Gramaj is in grams for a square metre, hence the division: 2.5 square metres at 20000 give
    // 50 kg.
    rand.Scrie({{u"Valuta_PretPerMP"_s, CitesteCampText(tip, u"Valuta"_s)},
                {u"CategorieConsum"_s, CitesteCampText(tip, u"CategorieConsum"_s)},
                {u"TermenAprovizionare"_s, CitesteCampInt(tip, u"TermenAprovizionare"_s, 0)},
                {u"GreutateKg"_s, suprafata * CitesteCampFloat(tip, u"Gramaj"_s, 0) / 1000},
                {u"Furnizor"_s, CitesteCampText(tip, u"Furnizor"_s)}});
    for (int strat = 1; strat <= 5; ++strat)
        rand.Scrie(u"CodStrat"_s + QString::number(strat),
                   CitesteCampText(tip, u"CodUmplutura"_s + QString::number(strat)));
    rand.FTabel.Post();
}

// ---- The glass order ----

// Returns the bar code of a row of glass, or why it has none. Empty when the code does not fit: cut, it would be
// that of another glass.
QString CodBareGeam(const TDataSet& geam, int lungimeMaxima) {
    // The element is tested before the filling. AdaugaUmplutura writes CodUnicElement only for
    // rows of a single piece, so a code needs the listing by pieces.
    const int element = ValoareCampInt(geam, u"CodUnicElement"_s);
    const int umplutura = TextInIntreg(ValoareCampText(geam, u"NrOchiuri"_s)).value_or(0);
    // After a merge NrOchiuri may be a list such as "1,3", which is no whole number and so falls
    // back to 0: several fillings cannot share one code.
    if (element < 1) return u"CodElm=0"_s;
    if (umplutura < 1) return u"OchiuriMulti"_s;
    // Order 1234, element 5 and filling 2 give T000123400502, which is 13 characters. The zeros
    // set only the least width, so a larger number makes the code longer, and the length has to be
    // checked.
    const QString cod = u'T' + FormatFloat(u"0000000"_s, ValoareCampInt(geam, u"CodUnicOferta"_s)) +
                        FormatFloat(u"000"_s, element) + FormatFloat(u"00"_s, umplutura);
    return cod.size() <= lungimeMaxima ? cod : QString();
}

} // namespace

// Enters one filling into the table, either by extending an equal row or by writing a new one. In
// both cases it ends with a posted row under the cursor, on which CompleteazaDinCatalog relies.
void TCreareTableleListare::AdaugaUmplutura(TDataSet& Table, TFereastraUsa& Fer, TOchi& AOchi,
                                            const TUmpluturaListata& Umplutura, bool swOBucataPerLinie) {
    const TRandListare rand(Table, *FNVEng);
    // Rows of single pieces are never joined, as each needs a code of its own.
    if (!swOBucataPerLinie && AdaugaLaRandulEgal(rand, Fer, AOchi, Umplutura)) return;
    Table.Append();
    ScrieOferta(rand, ComandaLui(Fer));
    ScrieFereastra(rand, Fer);
    ScrieOchiul(rand, AOchi);
    ScrieUmplutura(rand, Umplutura);
    // Follows the numbering used in the list of windows and doors: piece 3 of a window with code
    // 40 gets 42.
    if (Umplutura.NrBucata > 0) rand.Scrie(u"CodUnicElement"_s, Fer.CodUnicElement() + Umplutura.NrBucata - 1);
    if (Umplutura.swSprosuri) CompleteazaSprosuri(rand, Fer, Umplutura);
    Table.Post();
}

// Fills cdsDimGeam with the fillings of all listed windows. The glass types are reopened first,
// since every row is completed from them.
void TCreareTableleListare::CreazaTabelDimGeam(const TComenzi& Comenzi, bool swOBucataPerLinie) {
    if (!AreDreptDeListareProductie(Comenzi)) return;
    FTabConsDeb->RedeschideTabele(false, {tabTipuriUmplutura});
    CalculeazaConsumul(Comenzi);

    TKSClientDataSet& geamuri = FDateList->cdsDimGeam;
    geamuri.SetFiltered(false);
    geamuri.EmptyDataSet();
    for (TFereastraUsa* fer : ColecteazaElementeComenzi(Comenzi, true).FerUsi) {
        const auto& selectie = ComandaLui(*fer).FTermopanPtListareDoc;
        // With a selection only the position decides, so a window that is not included in the
        // order can still be listed; without one, the inclusion decides.
        if (selectie.Enabled() ? fer->Pozitie() != selectie.PozFerUsa : !fer->InclusInComanda()) continue;
        // Must come before the fillings are added, because ScrieUmplutura takes the last
        // registered object as the window to draw.
        FNVEng->DefRapoarte()->AdaugaObj(fer);
        for (TOchi* ochi : fer->FOchiuri)
            for (const TUmpluturaListata& umplutura : UmpluturiDeListat(*fer, *ochi, swOBucataPerLinie)) {
                AdaugaUmplutura(geamuri, *fer, *ochi, umplutura, swOBucataPerLinie);
                CompleteazaDinCatalog({geamuri, *FNVEng}, ochi->DenTermopan()); // the row holds the translated name
            }
    }
    geamuri.MergeChangeLog();
}

// Builds the glass order from the table of sizes, adds the bar codes and lets the user choose the
// types. Without the right to list, or without orders, it reports a cancel and changes nothing.
TRezultatListare TCreareTableleListare::CreazaTabelComandaGeam(const TComenzi& Comenzi, bool swOBucataPerLinie,
                                                               bool AAutoPreview) {
    if (!AreDreptDeListareProductie(Comenzi) || Comenzi.empty()) return {mrCancel};
    CreazaTabelDimGeam(Comenzi, swOBucataPerLinie);

    TKSClientDataSet &geamuri = FDateList->cdsDimGeam, &comanda = FDateList->cdsComandaGeam;
    comanda.SetFiltered(false);
    comanda.EmptyDataSet();
    // The width of the column is the limit for the code, so widening the field is enough to admit
    // longer ones.
    const int lungimeCod = comanda.FieldByName(u"CodBare"_s).Size();
    for (geamuri.First(); !geamuri.Eof(); geamuri.Next())
        AdaugaInregistrareaCurenta(comanda, geamuri, {{u"CodBare"_s, CodBareGeam(geamuri, lungimeCod)}});
    comanda.MergeChangeLog();
    // The sizes served only as a source here, and cdsDimGeam is left empty; whoever needs them
    // must build them again.
    geamuri.EmptyDataSet();
    // An automatic preview asks nothing and keeps every type of glass.
    return AAutoPreview ? TRezultatListare() : AlegeTipurileDeGeam(Comenzi);
}

TRezultatListare TCreareTableleListare::AlegeTipurileDeGeam(const TComenzi& Comenzi) {
    // Both the hook and the dialog it returns may be missing, as in a host without a user
    // interface. The answer is then a cancel, and the order table stays filled.
    const auto& cereDialogul = FNVEng->VarDefO()->GetFormSetariComandaGeam;
    const auto dialog = cereDialogul ? cereDialogul() : nullptr;
    if (!dialog) return {mrCancel};

    TKSClientDataSet& comanda = FDateList->cdsComandaGeam;
    const TField& tip = comanda.FieldByName(u"DenTermopan"_s);
    QStringList tipuri;
    // The names offered are those stored in the rows, so EsteBifat is later asked with exactly the
    // same texts.
    for (comanda.First(); !comanda.Eof(); comanda.Next()) tipuri << tip.AsString();
    tipuri.removeDuplicates();
    dialog->Pregateste(tipuri, Comenzi.size() == 1 ? Comenzi.front() : nullptr);

    const TModalResult rezultat = dialog->ShowModal();
    if (rezultat == mrOk) {
        // Goes through bookmarks instead of Next, because Delete moves the cursor to a
        // neighbouring row and a further Next would skip that one.
        for (const TBookmark rand : comanda.VisibleRows()) {
            comanda.GotoBookmark(rand);
            if (!dialog->EsteBifat(tip.AsString())) comanda.Delete();
        }
        comanda.MergeChangeLog();
    }
    // After any answer other than mrOk all rows remain. The logo choice is returned whatever the
    // answer was, so the caller has to check the result first.
    return {rezultat, dialog->AfiseazaLogo(), dialog->NrUnicLogo()};
}

// Loads the optimisations stored with the order into the global optimiser and then builds the
// table from them, in that order. The object is shared, so its list afterwards is the one loaded
// for this order.
bool TCreareTableleListare::CreazaTabelOptiGeam(TComandaCFU& CFU) {
    auto& optimizari = OptiGeamBazaGlobal();
    optimizari.IncarcaListaOptimizari(CFU.FGeamOpti);
    optimizari.CreazaTabelToateOptimizarile(false, true);
    return true;
}
