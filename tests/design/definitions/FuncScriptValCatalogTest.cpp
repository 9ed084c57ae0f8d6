// The value object before a real catalogue.
#include "ModelDeProba.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "design/definitions/model/FuncScriptVal.h"

#include <QTemporaryDir>
#include <gtest/gtest.h>

// A glass field is answered from the catalogue's table of fillings, on the row named by the
// current opening's DenTermopan. The table starts closed, which gives an invalid value, and is
// then filled with two rows so that the lookup can be told apart from a plain read of the current
// row.
TEST(FuncScriptVal, CampulTermopanuluiFaraSaMuteCatalogul) {
    const QTemporaryDir dir;
    TFolderCache cache(dir.path(), nullptr, dir.path(), "Proba");
    TBazaDateCDS catalog({}, cache, false, false);
    struct TOchi24 : TOchiDeProba {
        QString DenTermopan() override { return "24 clar"; }
    } ochi;

    TFuncScriptVal v;
    v.SetBazaDateCDS(&catalog);
    v.SetOchi(&ochi);
    EXPECT_FALSE(v.GlassTableField("Ug").isValid()); // the table is closed

    TKSClientDataSet& tipuri = catalog.cdsTipuriUmplutura;
    tipuri.FieldDefs().Add("Denumire", ftWideString, 150);
    tipuri.FieldDefs().Add("Ug", ftFloat);
    tipuri.CreateDataSet();
    for (const auto& [denumire, ug] : {std::pair{"24 clar", 1.1}, {"6 clar", 5.7}}) {
        tipuri.Append();
        tipuri.FieldByName("Denumire").SetAsString(denumire);
        tipuri.FieldByName("Ug").SetAsFloat(ug);
        tipuri.Post();
    }
    // The cursor goes to "6 clar", so 1.1 can come only from a search for "24 clar". The field is
    // asked for as "ug", in another case than its definition.
    tipuri.Last();
    EXPECT_EQ(v.GlassTableField("ug").toDouble(), 1.1);
    EXPECT_EQ(tipuri.FieldByName("Ug").AsFloat(), 5.7); // still on its row
    EXPECT_FALSE(v.GlassTableField("Altul").isValid());
}
