// The listing tables of the sample orders.
//
// Sizes of Sigma 60: glass lies 48 inside the frame's edge and 22 from a transom's axis. A sash begins 44 + 12 - 20 = 36
// inside the frame's edge, 10 from a transom's axis, 2 from a false mullion's and at the threshold's edge; its glass
// lies 60 inside it, that of a door 88, its rebate 20. In Sigma 70 frames and sashes are 4 wider. 1 EUR is 5 RON.
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/engine/offers/TipuriOferte.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/Parcurgere.h"
#include "design/optimisation/glass/OptiGeamBaza.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/builder/CreareTabeleListare.h"
#include "design/reports/builder/DialoguriListare.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Formate.h"
#include "samples/orders/SampleOrders.h"
#include "tests/design/support/TestAccessories.h"
#include "tests/design/support/TestCatalogue.h"
#include "tests/design/support/TestWindows.h"

#include <gtest/gtest.h>

namespace {

using TLines = std::vector<std::string>;

// Adds up one or more columns, named with single spaces between them, over the rows that the table
// shows under its current filter. It leaves the cursor behind the last row, so a caller that reads
// a field afterwards has to call First() again.
double Sum(TDataSet& table, const QString& columns) {
    double sum = 0;
    for (table.First(); !table.Eof(); table.Next())
        for (const QString& column : columns.split(u' ')) sum += table.FieldByName(column).AsFloat();
    return sum;
}

// Every test gets its own engine, orders and builder. Tables and Builder take references and
// pointers from Engine, so Engine has to stay the first member: members are built in the order of
// declaration and destroyed in reverse, which also releases the orders before the engine.
class Listings : public testing::Test {
protected:
    // With swListProdDinOrice on, production documents may be listed from any kind of order.
    // ProductionDocumentsNeedTheRight turns it off again to get the refusal.
    explicit Listings(const TTestEngineOptions& options = {}) : Engine(options) {
        Engine->VarNV()->swListProdDinOrice = true;
    }

    // The fixture owns the order until the test ends. The returned pointer stays valid when Orders
    // grows, because the vector moves the unique_ptrs and not the orders behind them.
    TComandaCFU* Keep(std::unique_ptr<TComandaCFU> order) { return Orders.emplace_back(std::move(order)).get(); }
    TComandaCFU* Sample(int number) { return Keep(MakeSampleOrder(*Engine, number)); }
    // The report's lists are emptied first, since "Imagine" holds an index into ListaObj: without
    // this, a second offer in the same test would number its drawings on from the first. A null
    // order is passed through and gives mrAbort.
    TRezultatListare Offer(TComandaCFU* order, const TOptiuniListare& options = {}) {
        Engine->DefRapoarte()->GolesteListe();
        return Builder.CreazaTabelOfertare(order, 1, false, options);
    }

    // Returns the columns of every row, joined by "|". Lines are joined by "/", Null is "~", numbers have three decimals at
    // most, and "Imagine" begins with "#" and the number of the position that it draws.
    TLines Rows(TDataSet& table, const QString& columns) const {
        TLines rows;
        // Rows come in the order of the table's current index and under its current filter.
        // Starting with First() lets a test read the same table several times with different
        // columns.
        for (table.First(); !table.Eof(); table.Next()) {
            QStringList cells;
            for (const QString& column : columns.split(u' ')) cells << Cell(table.FieldByName(column));
            rows.push_back(cells.join(u'|').toStdString());
        }
        return rows;
    }
    QString Cell(const TField& field) const {
        // Null is tested before the type, so that a price left out ("~") can be told from a price
        // of zero ("0") and from an empty text ("").
        if (field.IsNull()) return u"~"_s;
        // Three decimals hide the noise of floating point: 2 x 0.904 x 1.304 x 20 = 47.15264 is
        // compared as "47.153".
        if (field.DataType() == ftFloat) return FormatFloat(u"0.###"_s, field.AsFloat());
        // "Imagine" may carry more than the index: "0;1;x;x;1" becomes "#1;1;x;x;1" if entry 0
        // draws position 1. Other texts with semicolons, such as "34(0;0)", are split and joined
        // again unchanged.
        QStringList parts = field.AsString().split(u';');
        // -1 stands for a row without a drawing, as in the summed materials, and must not reach
        // at(), which would throw for it.
        if (field.FieldName() == u"Imagine" && parts[0] != u"-1")
            parts[0] = u"#%1"_s.arg(Engine->DefRapoarte()->ListaObj().at(parts[0].toUInt())->Pozitie());
        return parts.join(u';').replace(u"\r\n"_s, u"/"_s);
    }

    TTestEngine Engine;
    TDateList& Tables = *Engine->DateList();
    std::vector<std::unique_ptr<TComandaCFU>> Orders;
    TCreareTableleListare Builder{Engine->VarNV()->Mesaje.get(), Engine->VarNV()->MesajeWarn.get(), Engine.get()};
};

// ---- The offer ----

TEST_F(Listings, OfferOfPlainWindows) {
    TComandaCFU* order = Sample(1);
    EXPECT_EQ(Offer(order).Rezultat, mrOk);
    TDataSet& offer = Tables.cdsOfertare;
    // The area is that of all pieces of a position: 2 x 1.0 x 1.4 = 2.8 for the first. The window
    // list gives it for one piece instead.
    EXPECT_EQ(
        Rows(offer,
             u"PozObiect RO_Obiect CodUnicOferta Cantitate Latime Inaltime Suprafata Imagine SerieProfile Culoare"_s),
        (TLines{"1|Fereastra|101|2|1000|1400|2.8|#1|Sigma 60|Alb", "2|Fereastra|101|1|1400|1400|1.96|#2|Sigma 60|Alb",
                "3|Usa|101|1|1000|2100|2.1|#3|Sigma 60|Alb"}));
    // 1000 - 96, 1400 - 96; 700 - 36 - 2 - 120, 1400 - 72 - 120; 1000 - 72 - 176, 2100 - 36 + 4 - 176.
    EXPECT_EQ(
        Rows(offer,
             u"Geam_NrOchi Geam_Latime Geam_Inaltime Geam_Denumire Geam_Cantitate Geam_CodBagheta FurnizorTermopan"_s),
        (TLines{"1|904|1304|24 Clar|2|G64|Geam Nord", "1/2|542/542|1208/1208|24 Clar/24 Clar|1/1|G64/G64|Geam Nord",
                "1|752|1888|24 Panou|1|G64|Geam Nord"}));
    EXPECT_EQ(
        Rows(offer,
             u"CodToc CodCcv CodStulp CodPrag CodBalamaUsa C_BuzaSt IzolareFonica IzolareFonicaTerm_Rw Tipologie"_s),
        (TLines{"T60|||||-10000|34(0;0)|32|Fereastra", "T60|C60|V60|||-10000|34(0;0)|32|",
                "T60|U60||P60|BUS|-10000|34(0;0)|25|"}));
    offer.First(); // 0.872 x 1.272 of glass are seen
    // The glass seen is 0.872 x 1.272 = 1.109184 m² of the window's 1.4, which leaves 0.290816 for
    // the profiles, and its edge is 2 x (0.872 + 1.272) = 4.288 m long. The result is the mean by
    // area of 1.3 and 1.1, with 0.06 added per metre of edge.
    EXPECT_NEAR(offer.FieldByName(u"Transmitanta"_s).AsFloat(), (0.290816 * 1.3 + 1.109184 * 1.1 + 4.288 * 0.06) / 1.4,
                1e-9);
    EXPECT_TRUE(offer.FieldByName(u"g_FactorSolarTotal"_s).IsNull());

    EXPECT_EQ(Rows(Tables.cdsAccesoriiOferta, u"Produs Cod Denumire CantitateNum Pret ListaAccScriptIndex"_s),
              TLines{"Accesorii|CHE|Cheie|3|30|-1"}); // 3 x 2 EUR
    // The weights of the rows must add up to what the builder totals for the order on its own
    // path, so a change in one of the two calculations shows here.
    EXPECT_NEAR(Sum(offer, u"GreutateKg"_s), Builder.CalculeazaGreutateTotala({order}).Kg, 1e-3);
    EXPECT_TRUE(Tables.cdsConsum.IsEmpty());

    order->ObiectDupaPozitie(2)->SetPretTamplarieFixat(500.0);
    // A fixed price of zero is still a price: the row has to show "0", not Null and not the
    // calculated amount. The offer is made again below because the rows already in the table keep
    // the old prices.
    order->ObiectDupaPozitie(2)->SetPretMontajFixat(0.0);
    Offer(order);
    EXPECT_EQ(Rows(offer, u"Var_PretMontaj"_s).at(1), "0");
    EXPECT_EQ(Rows(offer, u"Var_PretTamplarie ObjVar_PretTamplarie Den_PretTamplarie"_s).at(1),
              "500|500|Pret tamplarie");
}

TEST_F(Listings, OfferOfShapesAndOfAPanel) {
    TComandaCFU* shapes = Sample(2);
    // The discount comes back as a remark on the accessory's row, "(-12,5%)", with a decimal
    // comma.
    shapes->FereastraUsaDupaPozitie(1)->FAccesorii->FAccesorii[0].ProcentRabat = 12.5;
    Offer(shapes, {.swProfileSuplimentare = true});
    EXPECT_EQ(Rows(Tables.cdsOfertare, u"SerieProfile Culoare RO_CulAplInt CodSpros Geam_NrOchi"_s),
              (TLines{"Sigma 60  Renov|Maro;Nuc;;|Nuc|SA1|* 1/* 2", "Sigma 60  Renov|Maro;Nuc;;|Nuc||1/2",
                      "Sigma 60  Renov|Maro;Nuc;;|Nuc||* 1/* 2"}));
    const auto& drawn = Engine->DefRapoarte()->ListaAccScript; // each cutting run before has entered the shutter too
    // The sill has no drawing made by a script and gets -1. The shutter points to the last entry
    // of the list, which is why the expected index is computed from the size and not written as a
    // number.
    EXPECT_EQ(Rows(Tables.cdsAccesoriiProdus, u"Cod DimX Obs ListaAccScriptIndex DescriereDinScript"_s),
              (TLines{"PVZ|1200|(-12,5%)|-1|~", "RUL|1200||" + std::to_string(drawn.size() - 1) + "|Rulou"}));
    EXPECT_EQ(drawn.at(drawn.size() - 1).ScriptParamH, 1400);
    EXPECT_EQ(Sum(Tables.cdsFisaMontaj_Imb, u"Cantitate"_s), 4); // an extension on each side
    EXPECT_TRUE(Tables.cdsDimDebGen.IsEmpty());

    TComandaCFU* panel = Sample(3);
    TProfil& lip = *panel->Panouri(0)->FereastraUsa(1)->Toc()->PProfilSus();
    // The lip is made 25 longer than its base value. The offer shows the difference in brackets,
    // hence the ending ": 0(25)" below.
    lip.C_Buza = lip.C_BuzaBaza + 25;
    Offer(panel, {.swProfileImbinare = true});
    // 900 - 80 - 128, 1200 - 80 - 128; 900 - 104, 1200 - 104.
    EXPECT_EQ(Rows(Tables.cdsOfertare,
                   u"Obiect Cantitate CantitateFerUsi Inaltime Geam_NrOchi Geam_Latime Geam_Inaltime C_BuzaSus"_s),
              TLines{"Panou|1|2|1200|1.1/2.1|692/796|992/1096|-10000"});
    EXPECT_TRUE(Tables.cdsOfertare.FieldByName(u"C_BuzaX"_s).AsString().endsWith(u": 0(25)"_s));
    EXPECT_EQ(Rows(Tables.cdsFisaMontaj_Imb, u"CodP LungP Cantitate RO_TipProfil"_s), TLines{"I70|1200|1|Imbinare"});
    // The price is shown in RON: 0.9 x 1.2 x 15 = 16.2 EUR, times 5 is 81.
    EXPECT_EQ(Rows(Tables.cdsAccesoriiProdus, u"Cod Pret"_s), TLines{"PLS|81"}); // 0.9 x 1.2 x 15 EUR
    EXPECT_LT(Sum(Tables.cdsOfertare, u"ObjVar_PretTamplarie"_s), Sum(Tables.cdsOfertare, u"Var_PretTamplarie"_s) / 4);
}

TEST_F(Listings, AnOfferMayListDripProfilesOnly) {
    TComandaCFU* order = Keep(NewOrder(*Engine));
    // The point 500, 700 is the middle of the window and so lies in its single opening, which gets
    // the sash.
    TRama& sash = *PutSash(AddFixedWindow(*order, 1000, 1400), 500, 700, mdOBD).OchiRadacina()->FRama;
    TProfil& drip = sash.FProfilLacrimar;
    // The sash gets a drip profile by code, with the base colour taken over from its own upper
    // profile.
    drip.Cod = u"L60"_s, drip.CulBaza = sash.PProfilSus()->CulBaza;
    drip.TipProfil = drip.TipProfilConsDeb = u"Lacrimar"_s;
    // Keeps the rows whose type, the first column, is "Lacrimar", so that the other extra profiles
    // of the first offer do not disturb the comparison.
    const auto drips = [&] {
        TLines rows = Rows(Tables.cdsFisaMontaj_Imb, u"RO_TipProfil CodP LungP Cantitate"_s);
        std::erase_if(rows, [](const std::string& row) { return !row.starts_with("Lacrimar"); });
        return rows;
    };
    Offer(order, {.swProfileSuplimentare = true, .swProfileLacrimar = true});
    const TLines amongOthers = drips();
    EXPECT_FALSE(amongOthers.empty());
    // Emptied by hand, so that rows left over from the first offer cannot make the second
    // comparison succeed.
    Tables.cdsFisaMontaj_Imb.EmptyDataSet();
    Offer(order, {.swProfileLacrimar = true});
    EXPECT_EQ(drips(), amongOthers);
    // Read directly and not through Cell, to see the raw index: the order's one position is entry
    // 0 again, although this is the second offer.
    Tables.cdsOfertare.First();
    EXPECT_EQ(Tables.cdsOfertare.FieldByName(u"Imagine"_s).AsString(), u"0"_s);
}

TEST_F(Listings, TheOfferAddsUpToTheOrdersPrice) {
    for (const int number : {1, 2, 3}) {
        SCOPED_TRACE(number);
        TComandaCFU* order = Sample(number);
        Offer(order);
        const double positions = Sum(Tables.cdsOfertare, u"Var_PretTamplarie Var_PretMontaj"_s);
        // Keeps the comparison below from passing on prices that are all zero.
        EXPECT_GT(positions, 500);
        // The order's price without VAT is split over three tables: positions, accessories of
        // positions and accessories of the order. An accessory listed twice or in none of them
        // would break the sum.
        EXPECT_NEAR(positions + Sum(Tables.cdsAccesoriiProdus, u"Pret PretMontaj"_s) +
                        Sum(Tables.cdsAccesoriiOferta, u"Pret PretMontaj"_s),
                    order->PretFaraTVA(), 0.02); // prices of positions are rounded to hundredths
        EXPECT_EQ(Engine->Log, QStringList());
    }
}

TEST_F(Listings, TheOfferLeavesOutWhatIsExcludedOrHidden) {
    TComandaCFU* order = Sample(2);
    order->ObiectDupaPozitie(2)->SetExclusLaListare(true);
    // The third argument, false in Offer, makes the offer without prices: they come out as Null,
    // for the accessories too.
    Builder.CreazaTabelOfertare(order, 1, true, {});
    // Position 2 is gone, and with it its shutter: only the sill of position 1 remains among the
    // accessories.
    EXPECT_EQ(Rows(Tables.cdsOfertare, u"PozObiect Var_PretTamplarie"_s), (TLines{"1|~", "3|~"}));
    EXPECT_EQ(Rows(Tables.cdsAccesoriiProdus, u"Cod Pret"_s), TLines{"PVZ|~"});
    // The sample of shapes has 2 of its 3 positions left, as the excluded one does not count. The
    // plain order has 2 + 1 + 1 = 4 pieces.
    EXPECT_EQ(Builder.CalculeazaNrFerUsiTotal({order, Sample(1)}), 2 + 4);

    order->FAscundeFerUsi = true; // then only accessories count
    Offer(order);
    // Positions are now listed for their accessories. Position 2 comes back although it is still
    // excluded, since it carries the shutter, and position 3, which has no accessory, drops out.
    EXPECT_EQ(Rows(Tables.cdsOfertare, u"PozObiect Var_PretTamplarie"_s), (TLines{"1|~", "2|~"}));
    EXPECT_EQ(Offer(nullptr).Rezultat, mrAbort);
}

TEST_F(Listings, AccessoriesOutsideTheOrderOrFittedOnTheWindowAreListedOnRequest) {
    TComandaCFU* order = Sample(2);
    TAccesorii &sill = *order->FereastraUsaDupaPozitie(1)->FAccesorii,
               &shutter = *order->FereastraUsaDupaPozitie(2)->FAccesorii;
    // The two accessories differ in this flag, so that the last argument of CreazaTabelFisaMontaj
    // can be seen at work: false leaves out what is delivered on the window, true lists it marked
    // with "X".
    shutter.FAccesorii[0].LivrarePeFer = true;
    sill.FAccesorii[0].LivrarePeFer = false;
    Builder.CreazaTabelFisaMontaj(order, {}, {}, false);
    EXPECT_EQ(Rows(Tables.cdsAccesoriiProdus, u"Cod LivrarePeFer"_s), TLines{"PVZ|"});
    Builder.CreazaTabelFisaMontaj(order, {}, {}, true);
    EXPECT_EQ(Rows(Tables.cdsAccesoriiProdus, u"Cod LivrarePeFer"_s), (TLines{"PVZ|", "RUL|X"}));

    // No accessory has this group, so both fall out of the order. On request they are listed all
    // the same, but with Null for price, fitting and discount, as they add nothing to the order's
    // price.
    order->FGrupaAccInclusa = u"---"_s; // no accessory is part of the order
    Offer(order);
    EXPECT_EQ(Rows(Tables.cdsAccesoriiProdus, u"Cod"_s), TLines());
    Offer(order, {.swIncludeAccExcluseDinCom = true});
    EXPECT_EQ(Rows(Tables.cdsAccesoriiProdus, u"Cod Pret PretMontaj ProcentRabat"_s),
              (TLines{"PVZ|~|~|~", "RUL|~|~|~"}));
}

TEST_F(Listings, WeightsCountTheListedCategoriesOfEachPosition) {
    TKSClientDataSet categories;
    Engine->VarNV()->FccDateCache->OpenTable(categories, u"CategoriiListGreutate.cds"_s);
    // The table is cut down to the category of glass, so the weights expected below contain no
    // profiles or fittings. It has to be saved before the offer is made.
    categories.EmptyDataSet();
    categories.Append();
    PostValues(categories, {{u"Cod"_s, u"Geam"_s}});
    Engine->VarNV()->FccDateCache->SaveTable(categories);
    TComandaCFU* order = Sample(1);
    Offer(order);
    // Two panes of 10 kg/m²: 2 x 0.904 x 1.304 x 20, 2 x 0.542 x 1.208 x 20. The door's panel: 0.752 x 1.888 x 12.
    EXPECT_EQ(Rows(Tables.cdsOfertare, u"GreutateKg"_s), (TLines{"47.153", "26.189", "17.037"}));
}

TEST_F(Listings, ReportsAnAccessoryThatTheConsumptionLacks) {
    TComandaCFU* order = Sample(1);
    // Blocking the calculation leaves the order without consumption, so the key's row cannot be
    // priced from it. The accessory is then left out of the table and named in the log.
    order->FBlocareCalculareConsum = true;
    Offer(order);
    EXPECT_TRUE(Tables.cdsAccesoriiOferta.IsEmpty());
    EXPECT_EQ(Engine->Log, QStringList{u"Accesoriul \"CHE\" cu denumirea \"Cheie\" nu este găsit în consum!"_s});
}

// Stands in for the dialog that chooses a logo. Number ends up different for each way of choosing:
// 7 if the dialog was shown, the number in the name if the logo was preselected, or the number
// handed over.
struct TLogoDialog : IFormSelectLogo {
    bool MustShow = false, MakeDefault = false;
    QString Preselected;
    int Number = 0;

    void Pregateste() override { Number = 0; }
    bool TrebuieAfisat() override { return MustShow; }
    // Records 7 and cancels, so a result of mrCancel with 7 proves that the user was really asked.
    TModalResult ShowModal() override { return Number = 7, mrCancel; }
    QString SiglaPreselectata() override { return Preselected; }
    // The names used in the test are numbers themselves, which shows that the preselected name was
    // the one passed on.
    void SelecteazaSiglaDupaNume(const QString& name) override { Number = name.toInt(); }
    void SelecteazaSiglaDupaNr(int number) override { Number = number; }
    bool AfiseazaSigla() override { return true; }
    int NrUnicSigla() override { return Number; }
    bool DevineImplicita() override { return MakeDefault; }
};

TEST_F(Listings, AsksForALogoWhenThereAreSeveral) {
    TComandaCFU* order = Keep(NewOrder(*Engine));
    const auto dialog = std::make_shared<TLogoDialog>();
    // The lambda refers to the local variable, so it may be called only while this test's body
    // runs. Each call hands out the same dialog, whose state the test can therefore change between
    // offers.
    Engine->VarDefO()->GetFormSelectLogo = [&] { return dialog; };
    const auto choice = [&] {
        const TRezultatListare result = Offer(order);
        return std::pair(result.Rezultat, result.NrUnicSigla);
    };
    // Held by reference, because the listing writes to this setting when the chosen logo is to
    // become the default. Logo 4 does not exist yet, so the first offer returns 1 and does not
    // ask.
    int& defaultLogo = Engine->SetariNV()->ListareOferta_SiglaImplicita = 4;
    EXPECT_EQ(choice(), std::pair(mrOk, 1));

    Engine->DateLoc()->ucDL.Execute(u"INSERT INTO Logo (NrUnic, Denumire) VALUES (4, 'a'), (5, 'b')"_s);
    // Closed so that the next listing opens the query again and finds the two logos just inserted.
    Engine->DateLoc()->uqLogo.Close();
    EXPECT_EQ(choice(), std::pair(mrOk, 4));
    // Without a default and without a preselected logo nothing decides between the logos, so the
    // dialog appears and its cancelling ends the offer.
    defaultLogo = -1;
    EXPECT_EQ(choice(), std::pair(mrCancel, 7));
    dialog->Preselected = u"5"_s;
    // The preselected logo is taken without showing the dialog, and DevineImplicita makes 5 the
    // new default.
    dialog->MakeDefault = true;
    EXPECT_EQ(choice(), std::pair(mrOk, 5));
    EXPECT_EQ(defaultLogo, 5);
    // A dialog that must be shown wins over both the preselected logo and the default, which are 5
    // by now.
    dialog->MustShow = true;
    EXPECT_EQ(choice(), std::pair(mrCancel, 7));
}

// ---- Assembly ----

TEST_F(Listings, AssemblySheet) {
    TComandaCFU *plain = Sample(1), *shapes = Sample(2), *panel = Sample(3);
    TPanou& joined = *panel->Panouri(0);
    // A copy, taken before the panel's list of joints grows in the loop.
    const TProfil joint = joined.GetProfileLegatura(0)->Profil();
    // With the panel's own joint of 1200 there are three pieces. Equal lengths share a row, which
    // gives 1200 twice and 1100 once.
    for (const double length : {1100, 1200}) joined.AdaugaProfilLegatura(length, ppVERTICAL, joint);
    Builder.CreazaTabelFisaMontaj(nullptr, {plain, panel}, {.swProfileImbinare = true}, true);
    // The inactive leaf's rebate reaches 2 x 10 + 12 further, to that on the false mullion.
    // Rebates: 700 - 36 - 2 - 40, 1400 - 72 - 40; 1000 - 72 - 40, 2100 - 36 + 4 - 40; 900 - 80 - 40, 1200 - 80 - 40.
    EXPECT_EQ(Rows(Tables.cdsFisaMontaj,
                   u"PozObiect Cantitate DenMontaj Falt_NrOchi Falt_Latime Falt_Inaltime Acc_Denumire Acc_Latime"_s),
              (TLines{"1|2|Cu montaj|||||", "2|1|Cu montaj|1/2|622/654|1288/1288||", "3|1|Cu montaj|1|888|2024||",
                      "1|1|Cu montaj|1.1|780|1080|Plasa|900"}));
    // The assembly sheet shows accessories without prices, so they are Null.
    EXPECT_EQ(Rows(Tables.cdsAccesoriiOferta, u"Cod Pret"_s), (TLines{"CHE|~", "SPR|~"}));
    EXPECT_EQ(Rows(Tables.cdsFisaMontaj_Imb, u"CodP LungP Cantitate"_s), (TLines{"I70|1200|2", "I70|1100|1"}));

    // When an order is given as the first argument, the sheet is for that order alone: 3 rows,
    // where the positions of both orders would make 6.
    Builder.CreazaTabelFisaMontaj(shapes, {plain}, {.swProfileSuplimentare = true}, true);
    EXPECT_EQ(Tables.cdsFisaMontaj.RecordCount(), 3);
    EXPECT_EQ(Rows(Tables.cdsFisaMontaj_Imb, u"CodP"_s), TLines(4, "A60"));
}

TEST_F(Listings, TheAssemblySheetOfSeveralOrdersKeepsTheirProfilesApart) {
    // The same sample twice, so that file names are all that tells the profiles apart. If rows
    // were merged across orders, a single row with quantity 2 would come out.
    TComandaCFU *first = Sample(3), *second = Sample(3);
    first->SetFisierComanda(u"a.cfu"_s), second->SetFisierComanda(u"b.cfu"_s);
    Builder.CreazaTabelFisaMontaj(nullptr, {first, second}, {.swProfileImbinare = true}, true);
    EXPECT_EQ(Rows(Tables.cdsFisaMontaj_Imb, u"FisierComanda CodP LungP Cantitate"_s),
              (TLines{"a|I70|1200|1", "b|I70|1200|1"}));
    for (TDataSet* table : {&Tables.cdsFisaMontaj, &Tables.cdsDimDebGen}) // the orders have no dates
        EXPECT_EQ(Rows(*table, u"DataLivrare DataMontaj"_s), TLines(2, "~|~"));

    // By a field that both have alike: pieces of both sides of a window would alternate.
    Engine->DateLoc()->FSetariDateLoc->WriteValInt(u"Rapoarte"_s, u"gbSortareComenziInListare"_s, 5);
    // The index depends on the setting just written and has to be set again for the change to take
    // effect.
    Tables.SeteazaIndex_cdsDimDebGen();
    first = Sample(2), second = Sample(2);
    first->SetFisierComanda(u"a.cfu"_s), second->SetFisierComanda(u"b.cfu"_s);
    const auto sheet = [&](const TCreareTableleListare::TComenzi& orders) {
        Builder.CreazaTabelFisaMontaj(nullptr, orders, {.swProfileSuplimentare = true}, true);
        return Rows(Tables.cdsFisaMontaj_Imb, u"FisierComanda CodP LungP Cantitate PozProfil"_s);
    };
    // The sheets of the single orders, put one after the other, must equal the sheet of both. This
    // fails as soon as the sorting mixes pieces of the two orders.
    TLines each = sheet({first});
    EXPECT_FALSE(each.empty());
    std::ranges::copy(sheet({second}), std::back_inserter(each));
    EXPECT_EQ(sheet({first, second}), each);
}

TEST_F(Listings, TheAssemblySheetLeavesOutWhatIsExcludedOrFitted) {
    TComandaCFU *plain = Sample(1), *panel = Sample(3);
    plain->ObiectDupaPozitie(2)->SetExclusLaListare(true);
    // The joint is now delivered on a window, so the first sheet, which leaves out what is fitted,
    // has no connecting profiles. The second lists it with an "X".
    panel->Panouri(0)->GetProfileLegatura(0)->SetLivrarePeFer(true);
    Builder.CreazaTabelFisaMontaj(nullptr, {plain, panel}, {.swProfileImbinare = true}, false);
    EXPECT_EQ(Rows(Tables.cdsFisaMontaj, u"PozObiect"_s), (TLines{"1", "3", "1"}));
    EXPECT_TRUE(Tables.cdsFisaMontaj_Imb.IsEmpty());
    // Hiding the windows does not shorten this sheet as it does the offer: all three positions of
    // the plain order are expected, the excluded one among them, and then the panel's.
    plain->FAscundeFerUsi = true;
    Builder.CreazaTabelFisaMontaj(nullptr, {plain, panel}, {.swProfileImbinare = true}, true);
    EXPECT_EQ(Rows(Tables.cdsFisaMontaj, u"PozObiect"_s), (TLines{"1", "2", "3", "1"}));
    EXPECT_EQ(Rows(Tables.cdsFisaMontaj_Imb, u"CodP LivrarePeFer"_s), TLines{"I70|X"});
}

TEST_F(Listings, AnExcludedAccessoryIsNotCutAndKeepsNoOtherFromIt) {
    TComandaCFU* order = Keep(NewOrder(*Engine));
    AddFixedWindow(*order);
    TAccesorii& own = *order->FAccesorii;
    // The order of the two calls matters: the key gets index 0 and the shutter index 1, the
    // numbers that slats() takes.
    AddAccessory(own, u"Cheie"_s, 1);
    AddShutter(own, 1200, 1400);
    const auto slats = [&](int excluded) {
        // Sets the flag on all accessories, so that the exclusion of the call before is taken
        // back. -1 matches none.
        for (int i = 0; i < own.Count(); i++) own.SetExclusLaListare(i, i == excluded);
        Builder.CreazaTabelFisaMontaj(order, {}, {}, true);
        Tables.cdsDimDebGen.SetIndexFieldNames({});
        double pieces = 0;
        for (Tables.cdsDimDebGen.First(); !Tables.cdsDimDebGen.Eof(); Tables.cdsDimDebGen.Next())
            if (Tables.cdsDimDebGen.FieldByName(u"CodP"_s).AsString() == u"LAM")
                pieces += Tables.cdsDimDebGen.FieldByName(u"NrBucati"_s).AsFloat();
        return pieces;
    };
    EXPECT_EQ(slats(-1), 28); // 1400 / 50
    // Excluding the key must not keep the shutter behind it from being cut.
    EXPECT_EQ(slats(0), 28);
    EXPECT_EQ(slats(1), 0);
}

TEST_F(Listings, OrdersThatShareAPanelShareItsSheet) {
    TComandaCFU* order = Sample(3);
    // Restricts the order to some elements and lists it. Members are named by the numbers seen as
    // PozFerUsa elsewhere: 1001 and 1002 are the two windows of the panel at position 1. An empty
    // text brings all elements back.
    const auto sheet = [&](const QString& elements) {
        order->FTipListaLaDeschidere = elements.isEmpty() ? tlOferte : tlComenzi;
        order->SeteazaElementeleComenzii(elements);
        if (elements.isEmpty()) order->ReseteazaElementeleComenzii();
        Builder.CreazaTabelFisaMontaj(order, {}, {}, true);
        return Rows(Tables.cdsFisaMontaj, u"Geam_Latime"_s);
    };
    EXPECT_EQ(sheet({}), TLines{"692/796"});
    // The sums have to be taken before the next call of sheet(), which fills the same table anew.
    const double weight = Sum(Tables.cdsFisaMontaj, u"GreutateKg"_s), area = Sum(Tables.cdsFisaMontaj, u"Suprafata"_s);
    EXPECT_EQ(sheet(u"1000,1001"_s), TLines{"692"});
    const double first = Sum(Tables.cdsFisaMontaj, u"GreutateKg"_s), ofArea = Sum(Tables.cdsFisaMontaj, u"Suprafata"_s);
    EXPECT_EQ(sheet(u"1002"_s), TLines{"796"});
    // Makes sure that the first order really bears weight of its own; otherwise the sum below
    // could hold with everything counted on the second.
    EXPECT_GT(first, 10);
    // What the two orders show must add up to the whole panel, so nothing is counted twice or
    // lost. The second window's share of the area is 0.9 x 1.2 = 1.08.
    EXPECT_NEAR(first + Sum(Tables.cdsFisaMontaj, u"GreutateKg"_s), weight, 1e-6);
    EXPECT_NEAR(ofArea + Sum(Tables.cdsFisaMontaj, u"Suprafata"_s), area, 1e-9);
    EXPECT_NEAR(Sum(Tables.cdsFisaMontaj, u"Suprafata"_s), 1.08, 1e-9);
}

TEST_F(Listings, AssemblyMaterials) {
    TComandaCFU* order = Sample(1);
    order->ObiectDupaPozitie(2)->SetExclusLaListare(true);
    QString currency;
    Builder.CreazaTabelListareConsumMontaj(order, {order}, 1, false, currency);
    // The catalogue is an archive, whose prices are not shown.
    EXPECT_EQ(Rows(Tables.cdsListareConsum, u"FisierComanda Pozitie Cod_Mag Imagine PretCuTaxe"_s),
              (TLines{"Proba|1|DIB10|#1|~", "Proba|1|SPUMA|#1|~", "Proba|3|DIB10|#3|~", "Proba|3|SPUMA|#3|~"}));
    // The summed table has a row for each material and belongs to no single position, hence -1 for
    // the drawing.
    EXPECT_EQ(Rows(Tables.cdsListConsInsumat, u"Cod_Mag Imagine"_s), (TLines{"DIB10|-1", "SPUMA|-1"}));
    const double quantity = Sum(Tables.cdsListareConsum, u"Cantitate"_s);
    EXPECT_NEAR(Sum(Tables.cdsListConsInsumat, u"Cantitate"_s), quantity, 1e-6);

    // The same order is passed twice, so the total has to double. Rows of several orders are
    // merged by material, which leaves the file name empty.
    Builder.CreazaTabelListareConsumMontaj(nullptr, {order, order}, 1, true, currency);
    EXPECT_EQ(currency, u"RON"_s);
    EXPECT_EQ(Rows(Tables.cdsListareConsum, u"FisierComanda Cod_Mag"_s), (TLines{"|DIB10", "|SPUMA"}));
    EXPECT_NEAR(Sum(Tables.cdsListConsInsumat, u"Cantitate"_s), 2 * quantity, 1e-6);
    EXPECT_TRUE(Tables.cdsConsum.IsEmpty());
}

// ---- Windows and doors ----

TEST_F(Listings, WindowList) {
    Builder.CreazaTabelListaFerUsi({Sample(3)}, false, false, 0);
    EXPECT_EQ(
        Rows(Tables.cdsListaFerUsi,
             u"FisierComanda Pozitie PozitieBaza ProdusPrescurtatNV ProdusPrescurtat2NV Suprafata "
             "Geam_NrOchi Geam_Latime Falt_Latime CodCcv CodBagheta DataLivrare"_s),
        (TLines{" Proba|1001|1|F.1.1|P1-F1|1.08|1|692|780|C70|G78|~", " Proba|1002|1|F.1.2|P1-F2|1.08|1|796|||G78|~"}));

    TComandaCFU* order = Keep(NewOrder(*Engine));
    TFereastraUsa& window = PutSash(AddFixedWindow(*order, 1000, 1200, 3), 500, 600, mdOBD);
    order->FBlocareCalculareConsum = true; // which would number the drawers anew
    // The first of the three pieces gets 20, so the others are 21 and 22.
    window.SetCodUnicElement(20);
    // The texts are lists with one entry per piece behind a leading "-": the first piece has
    // drawer 4 and cart A, the second drawer 5 and no cart.
    window.FSertarV2FerUsa = u"-,4,5"_s;
    window.FCaruciorV2FerUsa = u"-,A"_s;
    const QString columns = u"ProdusPrescurtat CodUnicElement Sertar_v2_FerUsa Carucior_v2_FerUsa"_s;
    Builder.CreazaTabelListaFerUsi({order}, true, true, 21);
    EXPECT_EQ(Rows(Tables.cdsListaFerUsi, columns), (TLines{"F.1|21|5|", "F.1|21|5|"}));
    // The second argument gives each piece a row of its own, with its own code. The third piece,
    // for which neither list has an entry, is expected with both texts whole.
    Builder.CreazaTabelListaFerUsi({order}, true, false, 0);
    EXPECT_EQ(Rows(Tables.cdsListaFerUsi, columns), (TLines{"F.1|20|4|A", "F.1|21|5|", "F.1|22|-,4,5|-,A"}));
    // Without rows per piece the window is still found by the code of any piece: 21 lies within 20
    // to 22, and the row shows the window's own code, 20.
    Builder.CreazaTabelListaFerUsi({order}, false, false, 21);
    EXPECT_EQ(Rows(Tables.cdsListaFerUsi, columns), TLines{"F.1|20|-,4,5|-,A"});
}

TEST_F(Listings, AllSashesHaveTheirHandleHeightsAndAllMembersTheirCodes) {
    TComandaCFU* order = Keep(NewOrder(*Engine));
    TFereastraUsa& wide = AddFixedWindow(*order, 4000, 2200);
    // Each call splits the opening that contains the point. Transoms at 500, 1000, 2000 and 3000
    // leave five openings, and the points of the next line lie one in each.
    for (const double x : {2000, 1000, 3000, 500}) Divide(wide, x, 1100, true);
    for (const double x : {250, 750, 1500, 2500, 3500}) PutSash(wide, x, 1100, mdOBD);
    TPanou& panel = AddPanelOfTwo(*order); // a sash beside a fixed window
    const QString heights = wide.CoteManerDeJos(), height = panel.FereastraUsa(0)->CoteManerDeJos();
    // The text for five sashes is long, so a column too narrow for it would show up in the
    // comparison below.
    EXPECT_GT(heights.size(), 30);
    EXPECT_FALSE(height.isEmpty());
    Offer(order);
    EXPECT_EQ(Rows(Tables.cdsOfertare, u"CoteManerDeJos"_s), (TLines{heights.toStdString(), height.toStdString()}));

    order->SetswSeFolosesteCodifElemente(true);
    // The codes are given against the order of positions: the list must keep B before A. Members
    // of a panel add their own number to the panel's code.
    wide.SetCodObj(u"B"_s), panel.SetCodObj(u"A"_s);
    Builder.CreazaTabelListaFerUsi({order}, false, false, 0);
    EXPECT_EQ(Rows(Tables.cdsListaFerUsi, u"ProdusPrescurtat"_s), (TLines{"B", "A-F1", "A-F2"}));
}

TEST_F(Listings, MembersCountThePiecesOfTheirPanel) {
    TComandaCFU* order = Keep(NewOrder(*Engine));
    TPanou& panel = AddPanelOfTwo(*order);
    panel.FereastraUsa(1)->SetNrBucati(2);
    // Pieces multiply: 3 panels with 1 and 2 pieces of their windows make 3 and 6.
    panel.SetNrBucati(3);
    Builder.CreazaTabelListaFerUsi({order}, false, false, 0);
    EXPECT_EQ(Rows(Tables.cdsListaFerUsi, u"NrBucati Suprafata"_s), (TLines{"3|1.08", "6|1.08"})); // of one piece
    Builder.CreazaTabelDimGeam({order}, false);
    EXPECT_EQ(Rows(Tables.cdsDimGeam, u"PozFerUsa Cantitate"_s), (TLines{"1001|3", "1002|6"}));
}

TEST_F(Listings, CollectsTheElementsToList) {
    TComandaCFU *shapes = Sample(2), *panel = Sample(3);
    // Returns the numbers of windows, connecting profiles, accessories of panels and accessories
    // of the order, in this sequence.
    const auto counts = [&](TComandaCFU* order, bool withShapes) {
        const TListeElemente found = Builder.ColecteazaElementeComenzi({order}, withShapes);
        return std::vector{found.FerUsi.size(), found.Leg.size(), found.AccPanouri.size(), found.AccCom.size()};
    };
    using TCounts = std::vector<size_t>;
    // Two of the three windows have irregular shapes and are left out, which is reported in the
    // log.
    EXPECT_EQ(counts(shapes, false), (TCounts{1, 0, 0, 0}));
    EXPECT_EQ(Engine->Log, QStringList{u"Lista nu conține formele neregulate !"_s});
    EXPECT_EQ(counts(panel, true), (TCounts{2, 1, 1, 1}));

    // For production a connecting profile goes with the window on which it is delivered.
    TProfilLegatura& joint = *panel->Panouri(0)->GetProfileLegatura(0);
    joint.SetLivrarePeFer(true);
    joint.FereastraDeCareAparinte()->SetExclusLaListare(true);
    // The joint still counts although the window that carries it is excluded. Only with the
    // builder's flag set below does it go together with that window.
    EXPECT_EQ(counts(panel, true), (TCounts{1, 1, 1, 1}));
    Builder.FApelPentruNVTalvik = true;
    EXPECT_EQ(counts(panel, true), (TCounts{1, 0, 1, 1}));
    panel->FAscundeFerUsi = true;
    // Hidden windows leave the accessories of the panel and of the order in place.
    EXPECT_EQ(counts(panel, true), (TCounts{0, 0, 1, 1}));
}

TEST_F(Listings, OfferList) {
    TComandaCFU *registered = Sample(1), *unknown = Sample(2);
    registered->FIDUnicOferta = RegisterSampleOrder(*Engine, 1);
    // A registered offer that is not asked for, so a list that ignores the given orders would show
    // a row too many.
    RegisterSampleOrder(*Engine, 3);
    registered->FDataTabelOferta = registered->DateOferta().DataCreare;
    unknown->FDataTabelOferta = {}; // a year without a table
    Builder.CreazaTabelListaOferte({registered, unknown});
    EXPECT_EQ(Rows(Engine->DateLoc()->vtListaOferte, u"IDUnicOferta NumeFisier"_s),
              TLines{registered->FIDUnicOferta.toStdString() + "|Proba"});
    // The empty result also shows that the row of the call before does not stay in the table.
    Builder.CreazaTabelListaOferte({unknown});
    EXPECT_EQ(Rows(Engine->DateLoc()->vtListaOferte, u"IDUnicOferta"_s), TLines());
    // An identifier with quotation marks must be refused with an exception and not end up in the
    // query's condition.
    unknown->FIDUnicOferta = u"x') OR ('1'='1"_s;
    EXPECT_THROW(Builder.CreazaTabelListaOferte({unknown}), Exception);
}

// ---- Glass ----

class ListingsInEnglish : public Listings {
protected:
    // The language goes to the engine before its catalogue is read here, so the glass is named "24
    // Clear" where the other tests see "24 Clar".
    ListingsInEnglish() : Listings({.Language = u"English"_s}) {}
};

// Glasses are merged within a position and not across positions: the two openings of position 2
// share a row as "1,2" with quantity 2, where the offer lists them one by one.
TEST_F(ListingsInEnglish, EqualGlassesShareARowWithTheirCatalogueData) {
    Builder.CreazaTabelDimGeam({Sample(1)}, false);
    // 2 x 0.904 x 1.304 and 2 x 0.542 x 1.208 m² at 20 kg; 0.752 x 1.892 at 12 kg.
    EXPECT_EQ(
        Rows(Tables.cdsDimGeam,
             u"PozFerUsa DenTermopan DimX DimY Cantitate NrOchiuri Suprafata GreutateKg PretPerMP CodStrat2 Imagine"_s),
        (TLines{"1|24 Clear|904|1304|2|1|2.358|47.153|~|D16|#1;1;x;x;1",
                "2|24 Clear|542|1208|2|1,2|1.309|26.189|~|D16|#2;1;x;x;1",
                "3|24 Panou|752|1888|1|1|1.42|17.037|30||#3;1;x;x;1"}));
}

TEST_F(Listings, GlassWithShapesAndBars) {
    TComandaCFU* order = Sample(2);
    // Picks the opening by a point inside it. The main colour has to be set before it is copied to
    // the inner and outer one, which makes the three equal.
    TSprosuri& bars = *OpeningAt(*order->FereastraUsaDupaPozitie(1), 900, 1000).FSprosuri;
    bars.FCuloare.Culoare = bars.FCuloare.CategorieCuloare = u"Alb"_s;
    bars.FCuloareInt = bars.FCuloareExt = bars.FCuloare; // one bar on each face
    Builder.CreazaTabelDimGeam({order}, false);
    // Sorted by position and drawing, so that the glasses of one window have a fixed sequence to
    // compare.
    Tables.cdsDimGeam.SetIndexFieldNames(u"PozFerUsa;Imagine"_s);
    EXPECT_EQ(Rows(Tables.cdsDimGeam, u"PozFerUsa swFormaNereg swSprosuri TipProfilPVC Spros_Cod Spros_Cantitate"_s),
              (TLines{"1|X|~|Cercevea|~|~", "1|X|X|Toc|Cod/SA1|Cantitate/2", "2|~|~|Toc|~|~", "2|~|~|Cercevea|~|~",
                      "3|X|~|Toc|~|~", "3|X|~|Toc|~|~"}));

    order->FereastraUsaDupaPozitie(1)->SetNrBucati(3);
    // The second argument lists each piece by itself: 3 rows with quantity 1. The two bars are
    // those of one glass and do not grow with the pieces.
    Builder.CreazaTabelDimGeam({order}, true);
    Tables.cdsDimGeam.SetFilter(u"swSprosuri='X'"_s);
    Tables.cdsDimGeam.SetFiltered(true);
    EXPECT_EQ(Rows(Tables.cdsDimGeam, u"Cantitate Spros_Cantitate"_s), TLines(3, "1|Cantitate/2"));

    // Restricts the list to a single glass: position 2, opening 2, first piece. It has no bars, so
    // the row is seen only if the listing has dropped the filter set above.
    order->FTermopanPtListareDoc = {.PozFerUsa = 2, .NrUmplutura = 2, .NrBucata = 1};
    Builder.CreazaTabelDimGeam({order}, true); // 1200 - 72 - 120, 1000 - 10 - 36 - 120
    EXPECT_EQ(Rows(Tables.cdsDimGeam, u"DimX DimY TipDeschidere CodProfil CodToc"_s), TLines{"1008|834|OBD|C60|T60"});
}

TEST_F(Listings, EqualGlassesWithDifferentRemarksAreOrderedApart) {
    TComandaCFU* order = Keep(NewOrder(*Engine));
    TFereastraUsa& window = AddFixedWindow(*order, 1200, 1400);
    Divide(window, 600, 700, true);
    // Transoms at 300, 600 and 900 make four openings of 300. The outer glasses are 300 - 48 - 22
    // = 230 wide and the inner ones 300 - 2 x 22 = 256.
    for (const double x : {300, 900}) Divide(window, x, 700, true);
    // The outer two are of one size, and so are the inner two.
    OpeningAt(window, 150, 700).FObsOchi = u"gaura"_s;
    const QString remark(120, u'm');
    // The remark is part of what makes glasses equal: the inner two have the same one and share a
    // row, while the outer two, equal in size, are kept apart. Its 120 characters must come back
    // uncut.
    for (const double x : {450, 750}) OpeningAt(window, x, 700).FObsOchi = remark;
    Builder.CreazaTabelDimGeam({order}, false);
    EXPECT_EQ(Rows(Tables.cdsDimGeam, u"Cantitate NrOchiuri Obs"_s),
              (TLines{"1|1|gaura", "1|4|", "2|2,3|" + remark.toStdString()}));
    Builder.CreazaTabelComandaGeam({order}, false, true);
    EXPECT_EQ(Rows(Tables.cdsComandaGeam, u"DataLivrare Obs"_s),
              (TLines{"~|gaura", "~|", "~|" + remark.toStdString()}));
}

// Stands in for the dialog that chooses the kinds of glass to order. It keeps the kinds it was
// offered, ticks "24 Panou" alone and asks for logo 3.
struct TGlassDialog : IFormSetariComandaGeam {
    QStringList Offered;

    void Pregateste(const QStringList& types, TComandaCFU*) override { Offered = types; }
    TModalResult ShowModal() override { return mrOk; }
    bool EsteBifat(const QString& type) override { return type == u"24 Panou"; }
    bool AfiseazaLogo() override { return true; }
    int NrUnicLogo() override { return 3; }
};

TEST_F(Listings, GlassOrder) {
    TComandaCFU* order = Sample(1);
    const QString columns = u"PozFerUsa Cantitate CodBare"_s;
    Builder.CreazaTabelComandaGeam({order}, false, true);
    EXPECT_EQ(Rows(Tables.cdsComandaGeam, columns), (TLines{"1|2|CodElm=0", "2|2|CodElm=0", "3|1|CodElm=0"}));

    order->FBlocareCalculareConsum = true; // which would number the elements anew
    // Codes of one, four and five digits, to try the width of the bar code.
    for (const auto& [position, code] : {std::pair(1, 7), {2, 1234}, {3, 12345}})
        order->FereastraUsaDupaPozitie(position)->SetCodUnicElement(code);
    EXPECT_EQ(Builder.CreazaTabelComandaGeam({order}, true, false).Rezultat, mrCancel); // nobody to ask
    // Behind the common beginning stand the element's code, with at least three digits, and the
    // number of the glass in two: 7 and 8 for the two pieces of position 1, then 1234 with 01 and
    // 02. A code of five digits gives no bar code.
    EXPECT_EQ(Rows(Tables.cdsComandaGeam, columns),
              (TLines{"1|1|T000010100701", "1|1|T000010100801", "2|1|T0000101123401", "2|1|T0000101123402", "3|1|"}));
    EXPECT_TRUE(Tables.cdsDimGeam.IsEmpty());

    const auto dialog = std::make_shared<TGlassDialog>();
    Engine->VarDefO()->GetFormSetariComandaGeam = [&] { return dialog; };
    EXPECT_EQ(Builder.CreazaTabelComandaGeam({order}, true, false).NrUnicSigla, 3);
    EXPECT_EQ(dialog->Offered, (QStringList{u"24 Clar"_s, u"24 Panou"_s}));
    EXPECT_EQ(Rows(Tables.cdsComandaGeam, u"PozFerUsa NumeClient"_s), TLines{"3|Ana"});
}

TEST_F(Listings, StoredGlassOptimisations) {
    TBazaDateCDS& catalogue = *Engine->TabConsDeb();
    // An assertion and not an expectation, because Edit() after a failed search would change some
    // other kind of glass.
    ASSERT_TRUE(catalogue.cdsTipuriUmplutura.Locate(u"Denumire"_s, u"24 Clar"_s));
    catalogue.cdsTipuriUmplutura.Edit();
    PostValues(catalogue.cdsTipuriUmplutura,
               {{u"Cod_Mag"_s, u"T24"_s}, {u"OptiPtConsum"_s, u"X"_s}, {u"Opti_DimColi"_s, u"2000x1500"_s}});
    TComandaCFU* order = Keep(NewOrder(*Engine));
    // Side by side 2 x 904 = 1808 fits into 2000, but a second row would need 2 x 1304 = 2608 of
    // 1500. The third glass therefore opens a second sheet, with index 1.
    AddFixedWindow(*order, 1000, 1400, 3); // two glasses of 904 x 1304 fit on a sheet
    Offer(order);

    // These tables are global and outlive the call, so an order without glass has to empty them,
    // as the end of the test checks.
    TOptiGeamBaza& listed = OptiGeamBazaGlobal();
    EXPECT_TRUE(Builder.CreazaTabelOptiGeam(*order));
    EXPECT_EQ(Rows(listed.cdsOptiGeam, u"Cod IndiceCoala"_s), (TLines{"T24|0", "T24|1"}));
    EXPECT_EQ(Rows(listed.cdsListaGeamuri, u"X Y"_s), TLines(3, "904|1304"));
    EXPECT_TRUE(listed.swAfiseazaDim && !listed.swAfiseazaCoord);

    Builder.CreazaTabelOptiGeam(*Keep(NewOrder(*Engine)));
    EXPECT_TRUE(listed.cdsOptiGeam.IsEmpty());
}

TEST_F(Listings, ProductionDocumentsNeedTheRight) {
    TComandaCFU* order = Sample(1);
    Engine->VarNV()->swListProdDinOrice = false;
    EXPECT_EQ(Builder.CreazaTabelComandaGeam({order}, false, true).Rezultat, mrCancel);
    EXPECT_TRUE(Tables.cdsComandaGeam.IsEmpty());
    EXPECT_EQ(Engine->Log,
              QStringList{FormateazaMesaj(Engine->RS()->rsXNuAreDreptulDeAListaDocDeProdDecatDinProd, {u"admin"_s})});
    // The right is still missing here: the list is allowed because the order is now opened from
    // among the orders in production.
    order->FTipListaLaDeschidere = tlComenzi;
    for (TObjComanda* position : order->ListaObjComanda()) position->SetInclusInComanda(position->Pozitie() != 2);
    EXPECT_EQ(Builder.CreazaTabelComandaGeam({order}, false, true).Rezultat, mrOk);
    EXPECT_EQ(Rows(Tables.cdsComandaGeam, u"PozFerUsa"_s), (TLines{"1", "3"})); // glass only for what was ordered
}

} // namespace
