// The listing tables: their layouts, the orders in which they rest, and what emptying leaves.
#include "design/localdb/settings/SetariNV.h"
#include "design/reports/tables/DateList.h"
#include "tests/design/localdb/BazaDeProba.h"

using testing::ElementsAre;

namespace {

// Appends one record, fills the listed fields in order and posts it. Fields not listed stay unset.
// Key rules are checked by Post, so a duplicate surfaces as an exception out of this call, and the
// new row is the current one afterwards.
void RandNou(TDataSet& ds, std::initializer_list<std::pair<QString, QVariant>> valori) {
    ds.Append();
    for (const auto& [camp, valoare] : valori) ds.FieldByName(camp).SetValue(valoare);
    ds.Post();
}

// Pins the order of the report links and the field count of their datasets. Adding a field to one
// of these tables, or moving a link, changes the joined string. The shared engine is only read
// here, so it needs no reset.
TEST(TabeleListare, ReportsSeeThirtySixTablesInTheirLayouts) {
    const TDateList& tabele = *SharedEngine().DateList();
    QStringList vazute;
    for (const TLegaturaRaport& legatura : tabele.FLegaturiRaport)
        vazute << u"%1 %2"_s.arg(legatura.UserName).arg(legatura.DataSet->FieldCount());
    EXPECT_EQ(
        vazute.join(u", "_s),
        u"Ofertare 0, AccesoriiProdus 35, AccesoriiOferta 35, ListareConsum 39, ListConsInsumat 39, FormarePret 35, "
        u"FormarePretFerUsi 36, FormarePretAcc 41, ComandaProfile 19, ComandaFeronerie 16, ComandaGeam 65, ComandaAcc "
        u"39, "
        u"DimGeam 74, DimFalt 32, DimDebitare 43, ListaSuduri 178, ListaSuduri2 178, ListaSuduri3 178, ListaSuduriEx "
        u"178, "
        u"ListaSuduriEx2 178, ListaSuduriEx3 178, ListaFerUsi 172, ListareDimDebGen 186, ListaDebitareProfile 38, "
        u"ArmaturiProfileOpti 8, ImaginiProfileList 5, OptiProfile 165, EticOptiProfile 165, EticExOpti 142, "
        u"ProfileExOpti 97, "
        u"DetaliiOpti 31, CentMontaj 12, FisaMontaj_Imb 29, FisaMontaj 60, TabelGol 1, UserTable1 1"_s);
    // Joining the two names lets one comparison hold both positions: a field inserted before index
    // 133 would shift both. Index 377 needs at least 378 fields, so this is not the 186-field
    // ListareDimDebGen table listed above.
    EXPECT_EQ(tabele.cdsDimDebGen.Fields(133).FieldName() + tabele.cdsDimDebGen.Fields(377).FieldName(),
              u"CodO0BucatiDebO9"_s);
    EXPECT_EQ(tabele.cdsFormarePret.FieldByName(u"Cod_Mag"_s).Size(), 33);
    EXPECT_EQ(tabele.cdsConsumElmPart.FieldCount(), 74);
    EXPECT_EQ(TDateList::CreazaTabelDiagramaGreutate()->FieldCount(), 21);
    EXPECT_NE(tabele.DataSource(u"dsOfertare"_s), nullptr);
    // A report can see ListaSuduri2, yet no data source is found under this name; the lookup
    // answers with null instead of failing.
    EXPECT_EQ(tabele.DataSource(u"dsListaSuduri2"_s), nullptr);
}

// Works on an engine of its own because it changes a setting and fills tables, which would disturb
// tests that read the shared one.
TEST(TabeleListare, TheSettingSortsTheOrdersAndEmptyingSparesTheOptimisation) {
    const TTestEngine motor;
    TDateList& tabele = *motor->DateList();
    EXPECT_EQ(tabele.cdsListaFerUsi.IndexFieldNames(), u"FisierComanda;Grupare;Pozitie"_s);
    // With the value 3, reapplying the indexes puts DataComandaFerma ahead of the fields that
    // sorted the table before.
    motor->SetariNV()->Rapoarte_gbSortareComenziInListare = 3;
    motor->SetariNV()->SalveazaSetariDateLoc();
    tabele.SeteazaFiltruSiIndexTabeleListare();
    EXPECT_EQ(tabele.cdsListaFerUsi.IndexFieldNames(), u"DataComandaFerma;FisierComanda;Grupare;Pozitie"_s);
    // The count is asserted first, because reading entry 0 of an empty list below would not be a
    // valid check.
    ASSERT_EQ(tabele.cdsDimDebGen.IndexDefs().Count(), 3);
    EXPECT_TRUE(tabele.cdsDimDebGen.IndexDefs()[0].Fields.startsWith(u"DataComandaFerma;"_s));

    // Rows go in as 900 with X, then 500 and 700, and come out as 700, 500, 900. Rows without the
    // mark precede the marked one, and Lung descends within them.
    for (const auto& [exclus, lungime] : {std::pair{u"X"_s, 900}, {u""_s, 500}, {u""_s, 700}})
        RandNou(tabele.cdsArmaturiProfileOpti, {{u"ExOpti"_s, exclus}, {u"Cod"_s, u"R "_s}, {u"Lung"_s, lungime}});
    EXPECT_THAT(Randuri(tabele.cdsArmaturiProfileOpti),
                ElementsAre("|-|R |-|700|-|-|-", "|-|R |-|500|-|-|-", "X|-|R |-|900|-|-|-"));

    RandNou(tabele.cdsOptiProfile, {{u"Ordine"_s, 1}});
    // A master source is attached so that its removal by GolesteTabeleListare can be seen.
    tabele.cdsOptiProfile.SetMasterSource(tabele.DataSource(u"dsTabelGol"_s));
    tabele.GolesteTabeleListare();
    EXPECT_EQ(tabele.cdsOptiProfile.MasterSource(), nullptr);
    // ArmaturiProfileOpti loses its three rows, while OptiProfile keeps its row and loses just the
    // link to its master. UserTable1 holds one row, though none was added here.
    EXPECT_EQ(std::tuple(tabele.cdsArmaturiProfileOpti.RecordCount(), tabele.cdsOptiProfile.RecordCount(),
                         tabele.cdsUserTable1.RecordCount()),
              std::tuple(0, 1, 1));
}

TEST(TabeleListare, AnOrdersOwnTablesKeepTheirRules) {
    TKSClientDataSet consum, debitare;
    TDateList::CreazaTabelConsum(consum);
    RandNou(consum, {{u"Pozitie"_s, 1}, {u"Cod_Mag"_s, u"A"_s}});
    RandNou(consum, {{u"Pozitie"_s, 2}, {u"Cod_Mag"_s, u"A"_s}});
    // Pozitie and Cod_Mag repeat those of the first row, so posting fails. The second row shares
    // Cod_Mag "A" but has another Pozitie, and was accepted.
    EXPECT_THROW(RandNou(consum, {{u"Pozitie"_s, 1}, {u"Cod_Mag"_s, u"A"_s}}), EDatabaseError);

    TDateList::CreazaTabelDimDebGen(debitare);
    RandNou(debitare, {{u"OptiPtConsum"_s, 2}});
    // Must run before the next row is added: a lone row with OptiPtConsum 2 gives false, and
    // adding a row with OptiPtConsumO7 1 turns the answer to true.
    EXPECT_FALSE(TDateList::cdsDimDebGen_OptiPtConsum(debitare));
    RandNou(debitare, {{u"OptiPtConsumO7"_s, 1}});
    EXPECT_TRUE(TDateList::cdsDimDebGen_OptiPtConsum(debitare));
}

} // namespace
