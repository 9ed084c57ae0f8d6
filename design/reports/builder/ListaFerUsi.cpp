// The list of windows and doors, from which production sheets and labels print: members of panels count as windows.
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/builder/AccesoriiListare.h"
#include "design/reports/builder/CreareTabeleListare.h"
#include "design/reports/builder/RandListare.h"
#include "design/reports/tables/DateList.h"

namespace {

// Writes the columns that depend on the order alone. FisierComanda gets a leading space here,
// unlike in the assembly sheet and the glass tables, so a comparison between these tables must
// allow for it.
void ScrieOferta(const TRandListare& rand, const TComandaCFU& comanda) {
    const TDateOferta& oferta = comanda.DateOferta();
    rand.ScrieComanda(comanda);
    rand.Scrie({{u"FisierComanda"_s, QString(u' ' + comanda.DoarFisierComanda())},
                {u"DataLivrare"_s, DataSauNimic(oferta.DataLivrare)},
                {u"DataMontaj"_s, DataSauNimic(oferta.DataMontaj)},
                {u"DataComandaFerma"_s, DataSauNimic(oferta.DataComandaFerma)},
                {u"DZ_Denumire"_s, oferta.DZ_Denumire}});
}

// Builds five column names from the prefix: "DateCreare" leads to DateCreare_Data,
// DateCreare_NumeUtilizator and so on. Every prefix passed in needs all five columns in the table.
void ScrieAutorul(const TRandListare& rand, const QString& prefix, const TDateCreare& date) {
    rand.Scrie({{prefix + u"_Data"_s, DataSauNimic(date.Data)},
                {prefix + u"_NumeUtilizator"_s, date.NumeUtilizator},
                {prefix + u"_BazaDeDate"_s, date.BazaDeDate},
                {prefix + u"_VersiuneNV"_s, date.VersiuneNV},
                {prefix + u"_ZoneOf"_s, date.ZoneOf}});
}

// The short names of window 12 are "F.12" and "F12", those of member 2 of panel 3 "F.3.2" and "P3-F2". With codes it is
// the window's, and "A-F2" for member 2 of panel A.
void ScrieNumele(const TRandListare& rand, TFereastraUsa& fer) {
    const TFunctiiNV& functii = *rand.FNVEng.FunctiiNV();
    const QString indice = functii.ROTipObjToIndiceObj(fer.FTip);
    QString scurt = indice + u'.' + QString::number(fer.PozitieBaza());
    // The position of a panel member carries both numbers. PozitieBaza gives that of the panel,
    // and the remainder by FactorMembruPanou that of the member.
    if (fer.InPanou()) scurt += u'.' + QString::number(fer.Pozitie() % FactorMembruPanou);
    const QString scurt2 = functii.ObiectComanda(fer.Pozitie(), indice, {}, false);
    const bool dupaCod = ComandaLui(fer).swSeFolosesteCodifElemente();
    // Only a panel member that has a code gets a composed name. Any other window gives its code as
    // it is, and that may be empty.
    const QString cod = fer.InPanou() && !fer.CodObj().isEmpty()
                            ? functii.ObiectComandaCodObj(fer.Pozitie(), indice, {}, fer.CodObj(), false)
                            : fer.CodObj();
    // The two columns ending in NV keep the numbered names even when the order uses codes; the two
    // without NV switch to the code. Produs is built from the numbered name in both cases.
    rand.Scrie({{u"ProdusPrescurtatNV"_s, scurt},
                {u"ProdusPrescurtat2NV"_s, scurt2},
                {u"ProdusPrescurtat"_s, dupaCod ? cod : scurt},
                {u"ProdusPrescurtat2"_s, dupaCod ? cod : scurt2},
                {u"Produs"_s, QString(rand.FNVEng.RS()->TraduceTipFerUsaDinRO(fer.FTip) + u' ' + scurt2)},
                {u"ProdusBaza"_s, NumeProdusBaza(fer)}});
}

// Fills the open row with everything that is the same for all pieces of the window. NrBucati is
// the window's total, so when a window of 3 pieces is listed piece by piece, each of its 3 rows
// says 3 and the column must not be summed.
void ScrieFereastra(const TRandListare& rand, TFereastraUsa& fer) {
    ScrieOferta(rand, ComandaLui(fer));
    ScrieAutorul(rand, u"DateCreare"_s, fer.FDateCreare);
    ScrieAutorul(rand, u"DateCalcConsum"_s, fer.FDateCalcConsum);
    ScrieNumele(rand, fer);
    rand.Scrie({{u"Grupare"_s, 0},
                {u"RO_Obiect"_s, fer.FTip},
                {u"Pozitie"_s, fer.Pozitie()},
                {u"PozitieBaza"_s, fer.PozitieBaza()},
                {u"CodObiect"_s, fer.CodObj()},
                {u"Amplasare"_s, fer.Amplasare()},
                {u"NrBucati"_s, fer.NrBucatiTotal()},
                {u"SerieProfile"_s, fer.FSerieProfile},
                {u"SubSerieProfile"_s, fer.FSubSerieProfile},
                {u"Culoare"_s, rand.Tradus(ttCuloriProfile, fer.FCuloare.Baza)},
                {u"DenTermopan"_s, rand.Tradus(ttTermopan, fer.DenTermopan())},
                {u"DenMontaj"_s, fer.TipMontaj()},
                {u"DenMontaj_Dibluri"_s, fer.TipMontaj_Dibluri()},
                {u"GreutateKg"_s, fer.Materiale_GreutateKg_Elm_Total()},
                {u"TipSGToc"_s, rand.Tradus(ttTipSipciTermopan, fer.TipSGTocImplicita())},
                {u"TipSGCcv"_s, rand.Tradus(ttTipSipciTermopan, fer.TipSGCcvImplicita())},
                {u"Fero_Desc"_s, fer.Fero_Desc(true)}});
    rand.ScrieObservatii(fer);
    rand.ScrieCulorileAplicate(fer.FCuloare);
    rand.ScrieFeroneria(fer);
    rand.ScrieBalamalele(fer);
    rand.ScrieProfilele(fer, TFelListare::ListaFerUsi);
    rand.ScrieBuzele(&fer);
    // The surfaces are asked for one piece, although NrBucati and GreutateKg in the same row are
    // totals.
    rand.ScrieSuprafetele(fer, 1);
    rand.ScrieDimensiunile(fer);
    rand.ScrieImaginea(fer);
    rand.ScriePerformanta(fer, TFelListare::ListaFerUsi);
    rand.CompleteazaGeamSiFalt(fer, TFelListare::ListaFerUsi);
    CompleteazaAccesoriiFerUsa(rand, fer);
}

// Returns the columns in which the pieces of a window differ. Its lists of drawers and trolleys begin with an item that
// belongs to no piece; a piece without an item, and piece 0, get the whole lists.
TPerechi ColoaneleBucatii(const TFereastraUsa& fer, int bucata) {
    // For the drawer list "x,a,b", piece 1 gets "a" and piece 2 gets "b"; piece 3 is past the end
    // and gets the whole text.
    const QStringList sertare = fer.FSertarV2FerUsa.split(u','), carucioare = fer.FCaruciorV2FerUsa.split(u',');
    // The drawer list decides for both columns. If the trolley list is the shorter one, value()
    // returns an empty text instead of reading past its end.
    const bool areSertar = bucata > 0 && bucata < sertare.size();
    // Pieces are numbered from the window's own code: if that is 40, piece 1 has 40 and piece 3
    // has 42. Piece 0, which stands for the whole window, has 40 as well.
    return {{u"CodUnicElement"_s, fer.CodUnicElement() + std::max(bucata - 1, 0)},
            {u"Sertar_v2_FerUsa"_s, areSertar ? sertare[bucata] : fer.FSertarV2FerUsa},
            {u"Carucior_v2_FerUsa"_s, areSertar ? carucioare.value(bucata) : fer.FCaruciorV2FerUsa}};
}

// Appends a row for each of so many rings of so many pieces.
void AdaugaRandurile(const TRandListare& rand, TFereastraUsa& fer, int bucati, int cadre) {
    // The costly filling of a row is done once; the other rows are copies in which only the
    // columns of ColoaneleBucatii change. At least one row is appended, whatever the product.
    const int randuri = bucati * cadre;
    rand.FTabel.Append();
    ScrieFereastra(rand, fer);
    // A single row stands for the whole window and takes the whole lists. As soon as there are
    // several, the first belongs to piece 1.
    for (const auto& [nume, valoare] : ColoaneleBucatii(fer, randuri > 1 ? 1 : 0)) rand.Scrie(nume, valoare);
    rand.FTabel.Post();
    // The rings of one piece follow each other. With 3 pieces of 2 rings, copy 1 belongs to piece
    // 1, copies 2 and 3 to piece 2, and copies 4 and 5 to piece 3.
    for (int copie = 1; copie < randuri; ++copie)
        AdaugaInregistrareaCurenta(rand.FTabel, rand.FTabel, ColoaneleBucatii(fer, copie / cadre + 1));
}

} // namespace

// Lists the windows of the orders, one row each or multiplied by pieces, by rings or by both. The
// table is left filtered to one element when such a filter applies.
void TCreareTableleListare::CreazaTabelListaFerUsi(const TComenzi& Comenzi, bool swXNrBucati, bool swXNrCadre,
                                                   int FiltruCodUnicElement) {
    CalculeazaConsumul(Comenzi);
    TKSClientDataSet& lista = FDateList->cdsListaFerUsi;
    // An earlier call may have left its filter on, so it is lifted before the table is emptied and
    // filled again.
    lista.SetFiltered(false);
    lista.EmptyDataSet();
    FTabConsDeb->RedeschideTabele(false, {tabUmpluturi, tabTipuriUmplutura});
    // FerUsi is a data member of the returned object, so the language keeps that object alive for
    // the whole loop. Ranging over the result of a further call on it would not give the same
    // guarantee.
    for (TFereastraUsa* fer : ColecteazaElementeComenzi(Comenzi, true).FerUsi)
        AdaugaRandurile({lista, *FNVEng}, *fer, swXNrBucati ? fer->NrBucatiTotal() : 1,
                        swXNrCadre ? fer->NrTotalRame() : 1);
    lista.MergeChangeLog();

    // The filter needs a row for each piece. Without that split, a window of 3 pieces starting at
    // code 40 has only rows with 40, and a search for 41 would show nothing.
    const bool doarUnElement = FiltruCodUnicElement > 0 && swXNrBucati;
    lista.SetFilter(doarUnElement ? u"CodUnicElement="_s + QString::number(FiltruCodUnicElement) : QString());
    lista.SetFiltered(doarUnElement); // and goes to the first row
}
