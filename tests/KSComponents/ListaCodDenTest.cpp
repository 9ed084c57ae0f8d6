// Lists of codes with names, filled from a dataset.
#include "KSComponents/text/ListaCodDen.h"

#include "platform/base/Exception.h"
#include "platform/data/DataPacket.h"
#include "platform/data/DataSet.h"

#include <gtest/gtest.h>

namespace {

class TCulori : public TDataSet {
public:
    bool Lipseste = false;

protected:
    void FetchRows() override {
        // Throwing while the rows are fetched makes Open fail, as a missing table would.
        if (Lipseste) throw EDatabaseError(u"no such table"_s);
        TFieldDefs campuri;
        for (const char* camp : {"Cod", "Denumire", "Vizibil"}) campuri.Add(camp, ftString, 20);
        campuri.Add(u"RGB"_s, ftInteger);
        SetRows({campuri, TRows(campuri), {}});
    }
};

} // namespace

class ListaCodDen : public testing::Test {
protected:
    TCulori Tabel;

    void SetUp() override {
        Tabel.Open();
        // The rows cover the cases that matter: a row without a mark in Vizibil, marks other than
        // "V", and a code that occurs twice with different names.
        Rand("1", "Nuc", "V", 255);
        Rand("2", "Alb", "", 7);
        Rand("3", "Cires", "V", 9);
        Rand("3", "Zmeur", "X", 9);
    }
    void Rand(const char* cod, const char* denumire, const char* vizibil, int rgb) {
        Tabel.Append();
        Tabel.FieldByName(u"Cod"_s).SetAsString(cod);
        Tabel.FieldByName(u"Denumire"_s).SetAsString(denumire);
        Tabel.FieldByName(u"Vizibil"_s).SetAsString(vizibil);
        Tabel.FieldByName(u"RGB"_s).SetAsInteger(rgb);
        Tabel.Post();
    }
};

TEST_F(ListaCodDen, VisibleRowsForSelectionAllForNames) {
    // The user's own filter lets through just one row. The lists must be filled in spite of it,
    // and the filter must be back in force afterwards, with one record showing.
    Tabel.SetFilter(u"Cod='1'"_s);
    Tabel.SetFiltered(true);
    TListaCodDen lista;
    lista.RefaceListaCodDen(Tabel);
    // The three lists run in parallel and are ordered by name, so Cires with code 3 and colour 9
    // comes first. Alb is missing because its Vizibil is empty.
    EXPECT_EQ(lista.FListaCod, TStringList({u"3"_s, u"1"_s, u"3"_s}));
    EXPECT_EQ(lista.FListaDen, TStringList({u"Cires"_s, u"Nuc"_s, u"Zmeur"_s}));
    EXPECT_EQ(lista.FListaCuloare, std::vector<int>({9, 255, 9}));
    // Names are found for hidden rows too. For a code used twice the first name wins, and an
    // unknown code gives an empty text.
    EXPECT_EQ(lista.IntoarceDenumire(u"2"_s), "Alb");
    EXPECT_EQ(lista.IntoarceDenumire(u"3"_s), "Cires");
    EXPECT_EQ(lista.IntoarceDenumire(u"4"_s), "");
    EXPECT_EQ(Tabel.Filter(), "Cod='1'");
    EXPECT_EQ(Tabel.RecordCount(), 1);

    // Without a field for visibility, the filter expression alone chooses the rows; when that is
    // empty as well, all four appear.
    lista.SetCampVizibil(u""_s);
    lista.SetFiltruVizibil(u"Vizibil='X'"_s);
    lista.RefaceListaCodDen(Tabel);
    EXPECT_EQ(lista.FListaDen, TStringList({u"Zmeur"_s}));
    lista.SetCampDenumire(u"Cod"_s);
    lista.SetFiltruVizibil(u""_s);
    lista.RefaceListaCodDen(Tabel);
    EXPECT_EQ(lista.FListaDen, TStringList({u"1"_s, u"2"_s, u"3"_s, u"3"_s}));
}

TEST_F(ListaCodDen, WhatCannotBeReadLeavesTheDatasetAsItWas) {
    TListaCodDen lista;
    // This fill puts entries in the lists, so that finding them empty at the end proves they were
    // cleared.
    lista.RefaceListaCodDen(Tabel);
    Tabel.SetFilter(u"Cod='1'"_s);
    lista.SetFiltruVizibil(u"Missing='X'"_s);
    EXPECT_THROW(lista.RefaceListaCodDen(Tabel), Exception);
    EXPECT_EQ(Tabel.Filter(), "Cod='1'");

    TCulori inchis;
    inchis.Lipseste = true;
    // A dataset that cannot be opened raises nothing here, unlike the bad filter above; it just
    // leaves the lists empty.
    lista.RefaceListaCodDen(inchis);
    EXPECT_FALSE(inchis.Active());
    EXPECT_TRUE(lista.FListaCod.IsEmpty());
    EXPECT_EQ(lista.IntoarceDenumire(u"1"_s), "");
}

TEST_F(ListaCodDen, ListsByName) {
    // The argument false makes a list that only refers to its items, while the default one owns
    // them.
    TNameListaCodDenList proprii, altele(false);
    auto lista = std::make_unique<TListaCodDen>();
    // The plain pointer is taken before the move empties the unique_ptr. It is valid only until
    // proprii is cleared.
    TListaCodDen* loc = lista.get();
    altele.Add(u"DZ_COD"_s, loc);
    proprii.Add(u"Depozit"_s, std::move(lista));
    EXPECT_EQ(altele.ItemByName(u"dz_cod"_s), loc);
    EXPECT_EQ(proprii.ItemByName(u"DEPOZIT"_s), loc);
    EXPECT_EQ(proprii.ItemByName(u"dz_cod"_s), nullptr);
    altele.Clear();
    loc->RefaceListaCodDen(Tabel); // still there
    proprii.Clear();
    EXPECT_EQ(proprii.ItemByName(u"Depozit"_s), nullptr);
}
