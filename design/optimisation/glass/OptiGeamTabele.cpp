// The four tables that the listings of a glass optimisation print: sheets, glass units, pieces, offcuts.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "design/optimisation/glass/OptiGeamBaza.h"
#include "design/reports/tables/Machete.h"
#include "platform/base/Check.h"

namespace Geamuri {

namespace {

// Lays out four in-memory tables and fills them from ListaGeamuri, where each entry is a glass
// with its optimised sheets. CreeazaTabelele has to run first, since the filling methods empty and
// extend tables that already have their columns. The full listing walks all glasses and writes
// sheets, initial pieces and offcuts; the listing of a single glass writes its sheets alone.
// Values go into the columns by position, so a change in a layout here needs the same change in
// the matching Scrie method.
constexpr TCampuriMacheta CampuriColi[] = {
    {{ftWideString, 20}, u"Cod"},
    {{ftWideString, 50}, u"Denumire"},
    {{ftInteger}, u"IndiceCod IndiceCoala"},
    {{ftWideString, 20}, u"Dimensiuni CoalaNr CodRest"},
    {{ftInteger}, u"NrOpti"},
    {{ftDateTime}, u"Data"},
};
// Serves both the table of glass units and the table of pieces, which lets ScriePiesa copy a row
// from one to the other and replace just Fata. In a unit's row Fata collects the letters of its
// pieces, hence more than one character.
constexpr TCampuriMacheta CampuriPiese[] = {
    {{ftInteger}, u"NrCrt"},
    {{ftString, 10}, u"Fata"},
    {{ftWideString, 50}, u"NumeCom"},
    {{ftWideString, 20}, u"Descriere Descriere2"},
    {{ftInteger}, u"X Y"},
    {{ftWideString, 50}, u"DenTermopan"},
    {{ftString, 1}, u"FormaNereg"},
    {{ftWideString, 20}, u"NrComanda"},
    {{ftInteger}, u"CodCicluProd"},
    {{ftString, 14}, u"CodBare"},
    {{ftWideString, 30}, u"CodDist1 CodDist2 CodGeam1 CodGeam2 CodGeam3"},
};
// CodRest is a number here, while the sheets' table holds it as text with a caption.
constexpr TCampuriMacheta CampuriCapete[] = {
    {{ftInteger}, u"X Y CodRest"},
    {{ftWideString, 30}, u"CodGeam"},
    {{ftWideString, 50}, u"DenGeam"},
    {{ftInteger}, u"IndiceCod IndiceCoala NrOpti"},
};

void Creeaza(TKSClientDataSet& tabel, const QString& nume, TMacheta macheta) {
    tabel.SetName(nume);
    tabel.FieldDefs() = CampurileMachetelor({macheta});
    tabel.CreateDataSet();
    tabel.SetLogChanges(true);
}

// The values stand in the order of the table's fields.
void AdaugaRand(TDataSet& tabel, const QVariantList& valori) {
    // Guards the match by position: a value added to a list but not to its layout would shift the
    // ones after it into the wrong fields. A sheet, for example, has nine columns and nine values.
    NV_CHECK(valori.size() == tabel.FieldCount());
    tabel.Append();
    for (int i = 0; i < valori.size(); ++i) tabel.Fields(i).SetValue(valori[i]);
    tabel.Post();
}

} // namespace

void TOptiGeamBaza::CreeazaTabelele() {
    Creeaza(cdsOptiGeam, u"cdsOptiGeam"_s, CampuriColi);
    Creeaza(cdsListaTermopane, u"cdsListaTermopane"_s, CampuriPiese);
    Creeaza(cdsListaGeamuri, u"cdsListaGeamuri"_s, CampuriPiese);
    Creeaza(cdsListaCapeti, u"cdsListaCapeti"_s, CampuriCapete);
}

void TOptiGeamBaza::GolesteTabelele() {
    for (TKSClientDataSet* tabel : {&cdsOptiGeam, &cdsListaTermopane, &cdsListaGeamuri, &cdsListaCapeti})
        tabel->EmptyDataSet();
}

void TOptiGeamBaza::CreazaTabelToateOptimizarile(bool bAfiseazaCoord, bool bAfiseazaDim) {
    swAfiseazaCoord = bAfiseazaCoord;
    swAfiseazaDim = bAfiseazaDim;
    GolesteTabelele();
    FListaNumereOpti.clear();
    // ScriePiesa looks for units with FindKey, which searches the fields of the current index, so
    // this must be set before the first piece is written.
    cdsListaTermopane.SetIndexFieldNames(u"NrCrt"_s);
    cdsListaGeamuri.SetIndexFieldNames(u"NrCrt"_s);
    for (int i = 0; i < std::ssize(ListaGeamuri); ++i) {
        FListaNumereOpti << IntInText(ListaGeamuri[i].NrOpti);
        ScrieColile(i);
        for (const TDeOptimizat& piesa : ListaGeamuri[i].ListaInit) ScriePiesa(piesa);
        ScrieCapetele(i);
    }
    for (TKSClientDataSet* tabel : {&cdsOptiGeam, &cdsListaTermopane, &cdsListaCapeti}) tabel->MergeChangeLog();
}

// The three other tables stay empty after this, while FListaNumereOpti keeps what the last full
// listing put there.
void TOptiGeamBaza::CreazaTabelOptimizare(int IndexLista, bool bAfiseazaCoord, bool bAfiseazaDim) {
    NV_CHECK(IndexLista >= 0 && IndexLista < std::ssize(ListaGeamuri));
    swAfiseazaCoord = bAfiseazaCoord;
    swAfiseazaDim = bAfiseazaDim;
    GolesteTabelele();
    ScrieColile(IndexLista);
    // Makes the new rows the table's base data instead of pending insertions.
    cdsOptiGeam.MergeChangeLog();
}

void TOptiGeamBaza::ScrieColile(int indice) {
    using namespace MesajeOptiGeam;
    const TGeamOpti& geam = ListaGeamuri[indice];
    // Full sheets and remnants are numbered apart, from 1 for each glass, while IndiceCoala counts
    // both from 0. Sheet, remnant, sheet gives the numbers 1, 1, 2 and the indexes 0, 1, 2.
    int coli = 0, resturi = 0;
    for (int i = 0; i < std::ssize(geam.Opti); ++i) {
        const TOptimizat& coala = geam.Opti[i];
        // The bare names Coala, Rest and CodRest are captions from MesajeOptiGeam; coala.Coala is
        // the flag that tells a full sheet from a remnant.
        const QString dimensiuni = u"%1: %2x%3"_s.arg(coala.Coala ? Coala : Rest).arg(coala.X).arg(coala.Y);
        const QString numar = coala.Coala ? NrCoala + IntInText(++coli) : NrRest + IntInText(++resturi);
        // Null for a full sheet, so its column stays empty; a remnant with code 57 gets the
        // caption followed by "(57)".
        const QVariant codRest = coala.Coala ? QVariant() : QVariant(u"%1(%2)"_s.arg(CodRest).arg(coala.CodRest));
        AdaugaRand(cdsOptiGeam,
                   {geam.Cod, geam.Denumire, indice, i, dimensiuni, numar, codRest, geam.NrOpti, geam.DataOpti});
    }
}

// The first piece of a glass unit gives the unit's row; later ones add their letter to it and take its other values.
void TOptiGeamBaza::ScriePiesa(const TDeOptimizat& piesa) {
    // A piece without a letter gives an empty text, so appending it leaves the unit's letters as
    // they are.
    const QString fata = piesa.Fata.isNull() ? QString() : QString(piesa.Fata);
    // Both branches end with the table standing on the unit's row, which the copy after them
    // relies on. Two pieces "A" and "B" with the same NrCrt give one unit row "AB" and two piece
    // rows, "A" and "B".
    if (cdsListaTermopane.FindKey({piesa.NrCrt})) {
        TField& fete = cdsListaTermopane.FieldByName(u"Fata"_s);
        cdsListaTermopane.Edit();
        fete.SetAsString(fete.AsString() + fata);
        cdsListaTermopane.Post();
    } else {
        AdaugaRand(cdsListaTermopane,
                   {piesa.NrCrt, fata, piesa.NumeCom, piesa.Descriere, piesa.Descriere2, piesa.X, piesa.Y,
                    piesa.DenTermopan, piesa.FormaNereg, piesa.NrComanda, piesa.CodCicluProd, piesa.CodBare,
                    piesa.CodDist1, piesa.CodDist2, piesa.CodGeam1, piesa.CodGeam2, piesa.CodGeam3});
    }
    AdaugaInregistrareaCurenta(cdsListaGeamuri, cdsListaTermopane, {{u"Fata"_s, fata}});
}

// The indexes of glass and sheet are the same pair that ScrieColile stores in IndiceCod and
// IndiceCoala, so an offcut can be matched to the sheet it comes from.
void TOptiGeamBaza::ScrieCapetele(int indice) {
    const TGeamOpti& geam = ListaGeamuri[indice];
    for (int i = 0; i < std::ssize(geam.Opti); ++i)
        PentruFiecarePas(geam.Opti[i].PasTaiere.get(), [&](const TPasTaiere& pas) {
            // The decision uses the settings of this glass, so equal cutting steps may count as an
            // offcut for one glass and not for another.
            if (geam.Setari.EsteCapat(pas))
                AdaugaRand(cdsListaCapeti,
                           {pas.X, pas.Y, pas.CodRest, geam.Cod, geam.Denumire, indice, i, geam.NrOpti});
        });
}

} // namespace Geamuri
