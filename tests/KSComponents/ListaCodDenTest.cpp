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
        if (Lipseste) throw EDatabaseError("no such table");
        TFieldDefs campuri;
        for (const char* camp : {"Cod", "Denumire", "Vizibil"}) campuri.Add(camp, ftString, 20);
        campuri.Add("RGB", ftInteger);
        SetRows({campuri, TRows(campuri), {}});
    }
};

} // namespace

class ListaCodDen : public testing::Test {
protected:
    TCulori Tabel;

    void SetUp() override {
        Tabel.Open();
        Rand("1", "Nuc", "V", 255);
        Rand("2", "Alb", "", 7);
        Rand("3", "Cires", "V", 9);
        Rand("3", "Zmeur", "X", 9);
    }
    void Rand(const char* cod, const char* denumire, const char* vizibil, int rgb) {
        Tabel.Append();
        Tabel.FieldByName("Cod").SetAsString(cod);
        Tabel.FieldByName("Denumire").SetAsString(denumire);
        Tabel.FieldByName("Vizibil").SetAsString(vizibil);
        Tabel.FieldByName("RGB").SetAsInteger(rgb);
        Tabel.Post();
    }
};

TEST_F(ListaCodDen, VisibleRowsForSelectionAllForNames) {
    Tabel.SetFilter("Cod='1'");
    Tabel.SetFiltered(true);
    TListaCodDen lista;
    lista.RefaceListaCodDen(Tabel);
    EXPECT_EQ(lista.FListaCod, TStringList({"3", "1", "3"}));
    EXPECT_EQ(lista.FListaDen, TStringList({"Cires", "Nuc", "Zmeur"}));
    EXPECT_EQ(lista.FListaCuloare, std::vector<int>({9, 255, 9}));
    EXPECT_EQ(lista.IntoarceDenumire("2"), "Alb");
    EXPECT_EQ(lista.IntoarceDenumire("3"), "Cires");
    EXPECT_EQ(lista.IntoarceDenumire("4"), "");
    EXPECT_EQ(Tabel.Filter(), "Cod='1'");
    EXPECT_EQ(Tabel.RecordCount(), 1);

    lista.SetCampVizibil("");
    lista.SetFiltruVizibil("Vizibil='X'");
    lista.RefaceListaCodDen(Tabel);
    EXPECT_EQ(lista.FListaDen, TStringList({"Zmeur"}));
    lista.SetCampDenumire("Cod");
    lista.SetFiltruVizibil("");
    lista.RefaceListaCodDen(Tabel);
    EXPECT_EQ(lista.FListaDen, TStringList({"1", "2", "3", "3"}));
}

TEST_F(ListaCodDen, WhatCannotBeReadLeavesTheDatasetAsItWas) {
    TListaCodDen lista;
    lista.RefaceListaCodDen(Tabel);
    Tabel.SetFilter("Cod='1'");
    lista.SetFiltruVizibil("Missing='X'");
    EXPECT_THROW(lista.RefaceListaCodDen(Tabel), Exception);
    EXPECT_EQ(Tabel.Filter(), "Cod='1'");

    TCulori inchis;
    inchis.Lipseste = true;
    lista.RefaceListaCodDen(inchis);
    EXPECT_FALSE(inchis.Active());
    EXPECT_TRUE(lista.FListaCod.IsEmpty());
    EXPECT_EQ(lista.IntoarceDenumire("1"), "");
}

TEST_F(ListaCodDen, ListsByName) {
    TNameListaCodDenList proprii, altele(false);
    auto lista = std::make_unique<TListaCodDen>();
    TListaCodDen* loc = lista.get();
    altele.Add("DZ_COD", loc);
    proprii.Add("Depozit", std::move(lista));
    EXPECT_EQ(altele.ItemByName("dz_cod"), loc);
    EXPECT_EQ(proprii.ItemByName("DEPOZIT"), loc);
    EXPECT_EQ(proprii.ItemByName("dz_cod"), nullptr);
    altele.Clear();
    loc->RefaceListaCodDen(Tabel); // still there
    proprii.Clear();
    EXPECT_EQ(proprii.ItemByName("Depozit"), nullptr);
}
