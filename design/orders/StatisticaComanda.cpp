// The figures that the local database keeps beside an order for its statistics: counts and markup variables, each for the
// whole order, by profile series and by colour.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/files/ArhivaZip.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "design/orders/TabelInMemorie.h"

#include <QBuffer>

namespace {

// Builds a table of figures in memory and can pack it for storage. Each figure passes through
// AdaugaValoareStatistica, which finds its row by code, series and colour or creates it, then adds
// to it. CreazaTabelVariabileStatistica writes the counters for the whole order first, then lets
// each included window add its shares and markup variables, and ends with the variables of the
// order's own accessories. The index must keep the field order in which FindKey receives its
// values.
const TTabelInMemorie TabelStatistica{.Campuri = {{u"Cod"_s, ftWideString, 50},
                                                  {u"Serie"_s, ftWideString, 50},
                                                  {u"Culoare"_s, ftWideString, 200},
                                                  {u"Denumire"_s, ftWideString, 250},
                                                  {u"Valoare"_s, ftFloat}},
                                      .Index = u"Cod;Serie;Culoare"_s};

// One counter: Denumire points to a member of the translated strings, so the name is looked up in
// the FRS of the object at hand. PeBucata counts for a single piece; the two flags choose the
// breakdowns it gets.
struct TNumaratoare {
    QString Cod;
    QString TNVTrsStringsV2::*Denumire;
    bool PeSerie, PeCuloare;
    TBucPerFerUsaFunc PeBucata;
};

// The type tests yield true or false, which count as 1 or 0 per piece. A window whose FTip is none
// of the three texts is therefore counted in 001 but not in 002, 003 or 004.
const TNumaratoare Numaratori[] = {
    {u"001"_s, &TNVTrsStringsV2::rsDenCvsNrTotalElm, true, true, [](TFereastraUsa&) { return 1; }},
    {u"002"_s, &TNVTrsStringsV2::rsDenCvsNrTotalFer, true, true,
     [](TFereastraUsa& f) { return f.FTip == u"Fereastra"; }},
    {u"003"_s, &TNVTrsStringsV2::rsDenCvsNrTotalUsi, true, true, [](TFereastraUsa& f) { return f.FTip == u"Usa"; }},
    {u"004"_s, &TNVTrsStringsV2::rsDenCvsNrTotalUsiB, true, true,
     [](TFereastraUsa& f) { return f.FTip == u"UsaBalcon"; }},
    {u"005"_s, &TNVTrsStringsV2::rsDenCvsNrTotalOchiFix, true, false, &TFereastraUsa::NrTotalOchiFix},
    {u"006"_s, &TNVTrsStringsV2::rsDenCvsNrTotalCcv, false, true, [](TFereastraUsa& f) { return f.NrTotalRame() - 1; }},
};

// Adds to the row of that code, series and colour; the last two are empty for the whole order.
void AdaugaValoareStatistica(TDataSet& tabel, const QString& cod, const QString& serie, const QString& culoare,
                             const QString& denumire, double valoare) {
    // Two windows of one series with 2 and 3 pieces share a row: the first call appends it with 2,
    // the second finds it and leaves 5.
    if (tabel.FindKey({cod, serie, culoare})) {
        tabel.Edit();
    } else {
        // The name is written only here, so a row keeps the name it was created with.
        tabel.Append();
        ScrieCampText(tabel, u"Cod"_s, cod);
        ScrieCampText(tabel, u"Serie"_s, serie);
        ScrieCampText(tabel, u"Culoare"_s, culoare);
        ScrieCampText(tabel, u"Denumire"_s, denumire);
    }
    // In a row just appended the sum relies on the unset value reading as 0.
    TField& suma = tabel.FieldByName(u"Valoare"_s);
    suma.SetAsFloat(suma.AsFloat() + valoare);
    PostDacaEditare(tabel);
}

void AdaugaPeSerie(TDataSet& tabel, const TObjComanda& obj, const QString& cod, const QString& denumire,
                   double valoare) {
    // The two-argument arg fills both places in one pass, so a percent sign inside the name is not
    // taken for a placeholder.
    AdaugaValoareStatistica(tabel, cod, obj.FSerieProfile, {}, u"%1 (%2)"_s.arg(denumire, obj.FSerieProfile), valoare);
}

void AdaugaPeCuloare(TDataSet& tabel, const TObjComanda& obj, const QString& cod, const QString& denumire,
                     double valoare) {
    const QString culoare = obj.FCuloare.CuloareCompleta();
    AdaugaValoareStatistica(tabel, cod, {}, culoare, u"%1 (%2)"_s.arg(denumire, culoare), valoare);
}

// Here a panel's member counts with its own pieces only.
void AdaugaFereastra(TDataSet& tabel, TFereastraUsa& fereastra) {
    for (const TNumaratoare& numaratoare : Numaratori) {
        const QString& denumire = fereastra.FRS->*numaratoare.Denumire;
        // For 006, a window with 3 frames and 4 pieces gives (3 - 1) * 4 = 8.
        const int numar = numaratoare.PeBucata(fereastra) * fereastra.NrBucati();
        // Only the breakdowns are added here. The caller has already written the counter's total
        // for the whole order, and adding it again would double it.
        if (numaratoare.PeSerie) AdaugaPeSerie(tabel, fereastra, numaratoare.Cod, denumire, numar);
        if (numaratoare.PeCuloare) AdaugaPeCuloare(tabel, fereastra, numaratoare.Cod, denumire, numar);
    }
    // Variables have no total from the caller, so their row for the whole order is fed here as
    // well. Val goes in as it stands, without multiplying by the pieces.
    for (const TVariabila& variabila : fereastra.VariabileAdausuri()) {
        if (!variabila.EsteVariabila) continue;
        AdaugaValoareStatistica(tabel, variabila.Den, {}, {}, variabila.DenLung, variabila.Val);
        AdaugaPeSerie(tabel, fereastra, variabila.Den, variabila.DenLung, variabila.Val);
        AdaugaPeCuloare(tabel, fereastra, variabila.Den, variabila.DenLung, variabila.Val);
    }
}

} // namespace

std::unique_ptr<TKSClientDataSet> TComandaCFU::CreazaTabelVariabileStatistica() const {
    std::unique_ptr<TKSClientDataSet> tabel = TabelStatistica.Nou();
    // Runs even for an order without windows, so the row of each counter exists and carries the
    // plain name.
    for (const TNumaratoare& numaratoare : Numaratori)
        AdaugaValoareStatistica(*tabel, numaratoare.Cod, {}, {}, FRS->*numaratoare.Denumire,
                                NrTotalFerUsi(mnfuInclusInComanda, numaratoare.PeBucata));
    for (TFereastraUsa* fereastra : ListaToateFerUsi())
        if (fereastra->InclusInComanda()) AdaugaFereastra(*tabel, *fereastra);
    // These variables belong to no window, so they reach only the rows for the whole order, and
    // only when all the order's accessories are included.
    if (FAccesorii->IncluseToateInComanda())
        for (const TVariabila& variabila : FAccesorii->FVariabileAdausuri)
            if (variabila.EsteVariabila)
                AdaugaValoareStatistica(*tabel, variabila.Den, {}, {}, variabila.DenLung, variabila.Val);
    return tabel;
}

// Compression comes before encryption, since encrypted bytes hardly shrink; a reader has to
// decrypt first and unzip afterwards. The encryption works in place on continut.
QByteArray TComandaCFU::CreazaTabelVariabileStatisticaInStreamCriptat() const {
    QBuffer tabel;
    tabel.open(QIODevice::WriteOnly);
    CreazaTabelVariabileStatistica()->SaveToStream(tabel);
    QByteArray continut = ArhiveazaStreamZip(tabel.data());
    FFunctiiNV->CripteazaCuParolaCFU(continut);
    return continut;
}
