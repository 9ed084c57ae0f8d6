// Changing the series of windows, panels and orders, by tables and after the position itself; positions after a model.
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/data/Perechi.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/editing/changes/ImpartNereg.h"
#include "design/editing/creation/CreareDupaModel.h"
#include "design/editing/series/SchimbareSerie.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "samples/orders/SampleOrders.h"
#include "tests/design/support/ShapedWindow.h"
#include "tests/design/support/TestEditing.h"

#include <QScopedValueRollback>

namespace {

// Checks how windows, panels and whole orders move between two profile series, and that a refused
// move leaves no trace. A change runs along one of two paths: the successor tables, or, where no
// table exists and the switch for it is on, a rebuild that uses the position as its own model. The
// usual pattern is to take a snapshot with Saved or Layout, bind the order or position to its
// property object, set the series, then compare snapshot, codes and messages. Tests in the Series
// fixture use the sample tables as they stand, while those in SeriesTables alter a plant first and
// build the engine from it afterwards.
const QString S60 = u"Sigma 60"_s, S70 = u"Sigma 70"_s;

// The openings by place, each with what it holds.
std::string Layout(TFereastraUsa& window) {
    // The text leaves out opening numbers and profile codes, so two windows compare equal when
    // their division and hardware agree, even if their series differ. Positions and sizes are
    // rounded to whole units, which hides tiny shifts from recalculation.
    QStringList lines;
    for (TOchi* opening : window.FOchiuri)
        if (opening->EOchiInToc())
            lines << u"%1 %2 %3 %4 %5"_s.arg(qRound(opening->Left()))
                         .arg(qRound(opening->Top()))
                         .arg(qRound(opening->FWidth))
                         .arg(qRound(opening->FHeight))
                         .arg(opening->FRama ? opening->OpeningType() + opening->OpeningSet() : QString());
    // Sorting makes the result independent of the sequence in FOchiuri, which a rebuilt window
    // need not share with its source. The sort goes by text and not by number, which is enough for
    // a test of equality.
    lines.sort();
    return lines.join(u'\n').toStdString();
}

struct Series : testing::Test, TEditing {};

// Runs the same move on two sample orders, each with a panel added. The first covers mullion,
// threshold, sash and a filling without successor; the second covers two colours, extensions,
// accessories and glazing bars.
TEST_F(Series, AnOrderTakesAllItsPositionsAlong) {
    for (const int number : {1, 2}) {
        Order = MakeSampleOrder(Engine, number);
        AddPanelOfTwo(*Order);
        std::vector<std::string> layouts;
        for (TFereastraUsa* window : Order->ListaToateFerUsi(true)) layouts.push_back(Layout(*window));
        const int element = Window(2).CodUnicElement();
        if (number == 2) // its extensions are made without colours
            for (TProfilSupLatura* extension : Window().FPrSup->ProfileSupLaturi())
                extension->FProfil.CulBaza = Window().ProfilToc().CulBaza;

        // The property object must be bound to the order before the series is set. The positions
        // follow because FSiLaToatePozDinComanda is left alone here; switched off, as in the price
        // test below, the order moves by itself.
        Props.PropOf().SetOferta(Order.get());
        Props.PropOf().SetSerieProfile(S70);
        ASSERT_EQ(Errors() + Warnings(), QString());
        EXPECT_EQ(Order->FSerieProfile, S70);
        EXPECT_EQ(Order->DenTermopanImplicit(), u"28 Clar"_s);
        EXPECT_TRUE(Order->Adausuri().contains(u"* 1.2"));
        EXPECT_EQ(Order->CoduriToc(), u"T70"_s);
        EXPECT_EQ(Order->Panouri(0)->GetProfileLegatura(0)->Profil().Cod, u"I70"_s);
        EXPECT_EQ(Window(2).CodUnicElement(), element);
        // The index pairs each window with its earlier layout, so this relies on
        // ListaToateFerUsi(true) giving the windows in the same sequence before and after the
        // change.
        size_t i = 0;
        for (TFereastraUsa* window : Order->ListaToateFerUsi(true)) EXPECT_EQ(Layout(*window), layouts[i++]);
        if (number == 1) {
            EXPECT_EQ(Window(2).CodStulp() + Window(3).CodPrag() + Window(3).CodCercevea(), u"V70P70U70"_s);
            EXPECT_EQ(Window(3).ListaDenTermopan().trimmed(), u"24 Panou"_s) << "it has no successor";
        } else {
            EXPECT_EQ(Window().FCuloare, TCuloareSimplu(u"Maro"_s, u"Nuc"_s));
            EXPECT_EQ(Window().FPrSup->ProfileSupLaturi().front()->FProfil.Cod, u"A70"_s);
            EXPECT_EQ(Window().FAccesorii->Count(), 1);
            EXPECT_TRUE(Window().AreSprosuri());
        }
    }
}

// Covers three results of a null return: no table for this direction, an unknown series, and the
// series the window already has. The last is no failure, so its error text is empty. The order as
// a whole is then refused too, and one snapshot serves for the lot.
TEST_F(Series, ARefusalSaysWhyAndChangesNothing) {
    Order = NewOrder(Engine, S70);
    AddTwoLeaves(*Order);
    const std::string before = Saved();
    EXPECT_EQ(Bind().SetSerieSubSerie(S60, u"Standard"_s), nullptr);
    EXPECT_TRUE(Errors().endsWith(u"Nu este definită schimbarea profilelor din Sigma 70 în Sigma 60  Standard"));
    EXPECT_EQ(Bind().SetSerieSubSerie(u"Omega"_s, {}), nullptr);
    EXPECT_TRUE(Errors().endsWith(u"Nu Există seria de profile Omega"));
    EXPECT_EQ(Bind().SetSerieSubSerie(S70, u"Standard"_s), nullptr);
    EXPECT_EQ(Errors(), QString());
    Props.PropOf().SetOferta(Order.get());
    Props.PropOf().SetSerieProfile(S60);
    EXPECT_NE(Errors(), QString());
    EXPECT_EQ(Saved(), before);
}

TEST_F(Series, AnOrderStaysWhereTheNewSeriesLacksItsMarkups) { // only Sigma 60 has those named "Sud"
    AddFixedWindow(*Order);
    Props.PropOf().SetOferta(Order.get());
    Props.PropOf().SetDenSetAdausuri(u"Sud"_s);
    // Taken after the set "Sud" is chosen, so the comparison also proves that the refused change
    // did not put the order back on another set of markups.
    const std::string before = Saved();
    Props.PropOf().SetSerieProfile(S70);
    EXPECT_TRUE(Errors().endsWith(u"Nu există setul de adaosuri \"Sud\" pentru seria \"Sigma 70\""));
    EXPECT_EQ(Saved(), before);
}

TEST_F(Series, APositionKeepsItsMarkupsWhereItsSeriesLacksTheOrdersNewOnes) {
    AddFixedWindow(*Order);
    AddFixedWindow(*Order);
    // Only the second window goes to Sigma 70. The order stays in Sigma 60, where "Sud" exists, so
    // the order can take the new set while this window has no row for it.
    ASSERT_TRUE(Bind(2).SetSerieSubSerie(S70, u"Standard"_s));
    const QString markups = Window(2).Adausuri(), installation = Window(2).AdausuriMontaj();
    // Guards the last comparison: with empty installation markups, a window that had lost them
    // would look the same as one that kept them.
    ASSERT_FALSE(installation.isEmpty());
    Props.PropOf().SetOferta(Order.get());
    Props.PropOf().SetDenSetAdausuri(u"Sud"_s);
    EXPECT_EQ(Order->FDenSetAdausuri, u"Sud"_s);
    EXPECT_EQ(Window(2).Adausuri() + Window(2).AdausuriMontaj(), markups + installation);
}

TEST_F(Series, AnUndoneChangeLeavesNoNoteOfItsSeries) {
    AddFixedWindow(*Order);
    AddFixedWindow(*Order);
    const std::string before = Saved();
    // The state has to be stored before the change, since the undo puts back what was stored. The
    // snapshot covers the whole order, so anything the change had noted outside the window would
    // show up too.
    Undo.RetineFerUsaPentruUndo(&Window(), u"serie"_s);
    ASSERT_TRUE(Bind().SetSerieSubSerie(S70, u"Standard"_s));
    ASSERT_TRUE(Undo.UndoFerUsa(Order.get(), 1));
    EXPECT_EQ(Saved(), before);
}

// Calculates the consumption afresh and returns the value of the order. The elements are marked
// for recalculation first, because the tests call this twice on the same order and the second
// price must not come from the first run.
double Price(TComandaCFU& order) {
    TStringTree errors, warnings;
    order.SeteazaSwReconsumLaToateElementele();
    EXPECT_FALSE(TConsum(&errors, &warnings, {}, order.FNVEng).CalculatieConsum(order, 1, false));
    return order.DeterminaValoareComanda(-2);
}

TEST(SeriesTables, APositionThatStaysInItsSeriesKeepsItsPrice) {
    const TTestPlant plant; // all markups of Sigma 70 differ
    // The new series gets a different installation formula on purpose. If the window took over
    // markups from the order's new series, its price would move and the last comparison would
    // fail.
    ChangeRow(plant, u"AdausuriMontaj.cds"_s, {u"Serie"_s, S70}, {{u"Adausuri"_s, u"PretMontaj = Montaj * 3"_s}});
    const TTestEngine engine(plant);
    TEditing edit(*engine);
    AddFixedWindow(*edit.Order);
    AddPanelOfTwo(*edit.Order);
    const double before = Price(*edit.Order);
    // Two prices of zero would also be equal, so the test first makes sure that there is something
    // to compare.
    EXPECT_GT(before, 0);
    TProprietatiOferta& offer = edit.Props.PropOf();
    offer.FSiLaToatePozDinComanda = false;
    offer.SetOferta(edit.Order.get());
    offer.SetSerieProfile(S70);
    // The two names are joined to check both in one go: the order comes first and has changed, the
    // window comes second and has not.
    EXPECT_EQ(edit.Order->FSerieProfile + edit.Window().FSerieProfile, S70 + S60);
    EXPECT_EQ(Price(*edit.Order), before);
}

// Gives each pair of set and series its own price, so that the total tells which row was used. The
// order stays in Sigma 60 while its panel goes to Sigma 70.
TEST(SeriesTables, TheWindowsOfAPanelTakeTheOrdersNewMarkupsForTheirOwnSeries) {
    const TTestPlant plant;
    std::vector<TPerechi> joinery, installation;
    for (const auto& [set, series, price] :
         {std::tuple(u"Standard"_s, S60, 1), {u"Standard"_s, S70, 2}, {u"Nord"_s, S60, 3}, {u"Nord"_s, S70, 4}}) {
        const TPerechi row{{u"DenumireSet"_s, set}, {u"Serie"_s, series}};
        // Copies the key of set and series into the given table and adds the formula with this
        // row's number. For "Nord" in Sigma 70 the number is 4, which gives 4 for joinery and 40
        // for installation.
        const auto add = [&](std::vector<TPerechi>& rows, const QString& markups) {
            rows.push_back(row);
            rows.back().emplace_back(u"Adausuri"_s, markups.arg(price));
        };
        add(joinery, u"PretTamplarie = %1"_s);
        add(installation, u"PretMontaj = %1 * 10"_s);
    }
    ReplaceRows(plant, u"Adausuri.cds"_s, joinery);
    ReplaceRows(plant, u"AdausuriMontaj.cds"_s, installation);
    const TTestEngine engine(plant);
    TEditing edit(*engine);
    edit.Props.PropOf().SetOferta(edit.Order.get());
    edit.Props.PropObj().SetObj(&AddPanelOfTwo(*edit.Order));
    ASSERT_TRUE(edit.Props.PropObj().SetSerieSubSerie(S70, u"Standard"_s));
    EXPECT_EQ(Price(*edit.Order), 3 * (2 + 20)); // the panel and its two windows
    edit.Props.PropOf().SetDenSetAdausuri(u"Nord"_s);
    // The row for "Nord" in Sigma 70 gives 3 * (4 + 40) = 132. Had the order's own series been
    // used for the lookup, the row with 3 would give 3 * (3 + 30) = 99.
    EXPECT_EQ(Price(*edit.Order), 3 * (4 + 40));
}

TEST(SeriesTables, OnlyTheBottomTakesTheGlassLineOfABottom) {
    const TTestPlant plant;
    ChangeRow(plant, u"S70Profile.cds"_s, {u"Cod_Mag"_s, u"T70"_s}, {{u"C_Geam"_s, 52}, {u"C_GeamJos"_s, 60}});
    const TTestEngine engine(plant);
    TEditing edit(*engine);
    // Y grows downwards, so the fourth side, from (600, 1400) to (0, 1400), is the bottom. The
    // third, from (1000, 1000) to (600, 1400), slants down to it but does not count as one, hence
    // 60 in the fourth place only.
    AddShapedWindow(*edit.Order,
                    {{0, 0}, {1000, 0}, {1000, 1000}, {600, 1400}, {0, 1400}}); // a lower corner is cut off
    ASSERT_TRUE(edit.Bind().SetSerieSubSerie(S70, u"Standard"_s)) << edit.Errors().toStdString();
    std::vector<double> lines;
    for (const TLatura* side : *edit.Window().FFormaNereg) lines.push_back(side->FProfil.C_Geam);
    EXPECT_EQ(lines, (std::vector<double>{52, 52, 52, 60, 52}));
}

TEST(SeriesTables, RulesForBarsColoursAndWhatIsMissing) {
    const TTestPlant plant;
    // Takes away the successor of the mullion V60, so that the window with two leaves cannot
    // follow, and gives the bar B60 three further successors for coloured profiles.
    plant.ChangeTable(u"S60_S70Standard_Profile.cds"_s, [](TKSClientDataSet& table) {
        while (table.Locate(u"Cod_Mag"_s, u"V60"_s)) table.Delete();
        for (const QString& code :
             {u"B71"_s, u"B72"_s, u"B79"_s}) // the exact category wins over "ALL", the last hit over others
            table.Append(), PostValues(table, {{u"Cod_Mag"_s, u"B60"_s},
                                               {u"CategorieCuloare"_s, u"Color"_s},
                                               {u"NCod_Mag"_s, code},
                                               {u"NCategorieCuloare"_s, u"ALL"_s}});
    });
    plant.ChangeTable(u"S70Profile.cds"_s, [](TKSClientDataSet& table) {
        // B71 and B72 are made as copies of B70, while B79 is left out of the new series. It is
        // the last row of the three but leads to no profile, so B72 is the last real hit. Each
        // copy locates its source again and so does not depend on where the previous one left the
        // table.
        for (const QString& category : {u"Color"_s, u"Alb"_s})
            for (const QString& code : {u"B71"_s, u"B72"_s}) {
                ASSERT_TRUE(table.Locate(u"Cod_Mag;CategorieCuloare"_s, {u"B70"_s, category}));
                AdaugaInregistrareaCurenta(table, table, {{u"Cod_Mag"_s, code}});
            }
    });
    ChangeRow(plant, u"SetariSeriiProfile.cds"_s, {u"SerieProfile"_s, S70}, {{u"CuloriAcceptate"_s, u"Alb"_s}});
    const TTestEngine engine(plant);
    TEditing edit(*engine);
    AddTwoLeaves(*edit.Order);
    AddTransomOverSash(*edit.Order);
    // The order's colour is set between the two transom windows: the second position is still
    // drawn in white and the third in brown. That way the same bar B60 meets both colour
    // categories.
    edit.Order->SetCuloare({u"Maro"_s});
    AddTransomOverSash(*edit.Order);

    const std::string before = edit.Saved();
    EXPECT_FALSE(edit.Bind(1).SetSerieSubSerie(S70, u"Standard"_s));
    EXPECT_TRUE(edit.Errors().endsWith(u"V60 Alb  nu este definit în tabelul de schimbări !"))
        << edit.Errors().toStdString();
    EXPECT_EQ(edit.Saved(), before);

    ASSERT_TRUE(edit.Bind(2).SetSerieSubSerie(S70, u"Standard"_s));
    EXPECT_EQ(edit.Window(2).CodBandou(), u"B70"_s);
    EXPECT_TRUE(edit.Window(2).Adausuri().contains(u"* 1.2")) << "its series is not the order's";
    EXPECT_FALSE(edit.Window(2).ProfilToc().ArePlacareExt());

    ASSERT_TRUE(edit.Bind(3).SetSerieSubSerie(S70, u"Standard"_s)) << edit.Errors().toStdString();
    // The successor is chosen by the old colour, brown, which gives B72 and not B70, although the
    // window ends up white. This is why the copies above were made for "Alb" as well.
    EXPECT_EQ(edit.Window(3).CodBandou(), u"B72"_s);
    EXPECT_EQ(edit.Window(3).FCuloare.Baza, u"Alb"_s);
    EXPECT_TRUE(edit.Warnings().endsWith(
        u"Culoarea \"Maro\" nu este disponibilă în seria Sigma 70. S-a folosit culoarea implicită \"Alb\"."));
}

TEST(SeriesTables, RulesForHardwareTheBottomSideAndSubSeries) {
    const TTestPlant plant;
    // No set has a successor. Both series list those of the leaves, but not the door's.
    ReplaceRows(plant, u"S60_S70Standard_Feronerie.cds"_s, {});
    // With another make in the list of Sigma 70, the door's set no longer matches there. The sets
    // of the leaves are still found in both series and can stay without a successor.
    ChangeRow(plant, u"S70ListaSeturi.cds"_s, {u"SetF"_s, u"US65"_s}, {{u"Marca"_s, u"Alta"_s}});
    ChangeRow(plant, u"S70Profile.cds"_s, {u"Cod_Mag"_s, u"T70"_s}, {{u"C_GeamJos"_s, 55}, {u"C_LuftJos"_s, 8}});
    ChangeRow(plant, u"S70Profile.cds"_s, {u"Cod_Mag"_s, u"V70"_s}, {{u"C_ActivStulp"_s, 3}, {u"C_InactivStulp"_s, 2}});
    ChangeRow(plant, u"SetariSeriiProfile.cds"_s, {u"SerieProfile"_s, S70}, {{u"CoduriProfileExcluse"_s, u"B70"_s}});
    ChangeRow(plant, u"SetariSeriiProfile.cds"_s, {u"SubSerie"_s, u"Renov"_s}, {{u"ExSchimbareSerie"_s, u"X"_s}});
    const TTestEngine engine(plant);
    TEditing edit(*engine);
    AddTwoLeaves(*edit.Order);
    AddDoor(*edit.Order);
    AddTransomOverSash(*edit.Order);

    ASSERT_TRUE(edit.Bind(1).SetSerieSubSerie(S70, u"Standard"_s)) << edit.Errors().toStdString();
    EXPECT_EQ(edit.Window().FFormaNereg->LaturaJos()->FProfil.C_Geam, 55);
    EXPECT_EQ(edit.Window().FFormaNereg->LaturaSus()->FProfil.C_Geam, 52);
    // The window is the same as one drawn in the new series.
    const auto drawn = NewOrder(*engine, S70);
    // The comparison window is drawn directly in Sigma 70 with the same altered tables. Taking the
    // sash heights from it avoids fixed numbers and shows that the converted sashes were sized by
    // the new profiles.
    const TFereastraUsa& model = AddTwoLeaves(*drawn);
    for (int sash : {1, 2}) EXPECT_EQ(edit.Window().GetRame(sash)->Height(), model.GetRame(sash)->Height());
    EXPECT_EQ(edit.Window().ProfilStulp().C_ActivStulp, 3);

    // Taken after the first window has moved, so that change is part of the snapshot. The three
    // refusals that follow, for hardware, an excluded profile and a barred sub-series, must add
    // nothing to it.
    const std::string before = edit.Saved();
    EXPECT_FALSE(edit.Bind(2).SetSerieSubSerie(S70, u"Standard"_s)) << "a warning is enough";
    EXPECT_TRUE(edit.Warnings().contains(
        u"Pentru OD, Usa, Feroline, US65 nu este definită schimbarea. Se pune feroneria implicită."));
    EXPECT_FALSE(edit.Bind(3).SetSerieSubSerie(S70, u"Standard"_s));
    EXPECT_TRUE(edit.Errors().endsWith(u"Profilul B70  nu este acceptat pe subseria Standard"));
    EXPECT_FALSE(edit.Bind(3).SetSerieSubSerie(S60, u"Renov"_s));
    EXPECT_TRUE(edit.Errors().endsWith(u"Schimbarea de serie nu este permisă pe subseria Sigma 60 - Renov"));
    EXPECT_EQ(edit.Saved(), before);
}

TEST_F(Series, WithoutTablesAPositionIsItsOwnModel) {
    // The rollback puts the switch back when the test ends, even if an ASSERT leaves it early, so
    // the setting does not outlast the test.
    const QScopedValueRollback afterModel(Engine.SchimbSerie()->FPermiteSchimbareDupaModel, true);
    Order = NewOrder(Engine, S70);
    AddTwoLeaves(*Order).SetObservatii(u"bucatarie"_s);
    AddArchedWithMullion(*Order);
    AddDoor(*Order);
    TFereastraUsa& nested = AddFixedWindow(*Order, 1500, 1800);
    // The second division and the sash go into the lower part made by the first one, which makes
    // the rebuild repeat a division inside a division. Openings are addressed by a point that lies
    // in them.
    Divide(nested, 700, 900, false, 500);
    Divide(nested, 700, 1200, true, 0, TTipPrImplicitImpartire::Stulp);
    PutSash(nested, 300, 1200, mdOBS);
    TFereastraUsa& slanted = AddFixedWindow(*Order, 1000, 1000);
    // The call that divides names no opening but works on the selected one, so the root has to be
    // selected first.
    slanted.SelecteazaRadacina();
    ASSERT_TRUE(TImpartNereg::ImparteOchiSelSimplu(slanted, 2, true, TTipPrImplicitImpartire::Bandou, 60));
    AddPanelOfTwo(*Order);
    Bind();
    ASSERT_TRUE(Props.PropObj().SetProfilAdausToc(u"A70"_s, {}, 0, 1));
    // Codes, creator names and consumption rows do not follow from the geometry. They are filled
    // in here because a position rebuilt from scratch would lose them unless they are carried
    // over.
    for (TObjComanda* position : Order->ListaObjComanda()) position->SetCodObj(u"c%1"_s.arg(position->Pozitie()));
    for (TObjComanda* position : Order->ListaToateFerUsiSiPanouri()) position->FDateCreare.NumeUtilizator = u"ana"_s;
    Order->SetswSeFolosesteCodifElemente(true);
    std::vector<std::string> layouts;
    for (TFereastraUsa* window : Order->ListaToateFerUsi(true)) layouts.push_back(Layout(*window));
    const double panelWidth = Order->Panouri(0)->Width();
    for (const TFereastraUsa* window :
         Order->ListaToateFerUsi()) // what the user typed into the consumption stays there
        AdaugaPerechi(*Order->FConsumElement, {{u"Pozitie"_s, window->PozitieBaza()},
                                               {u"PozitieFerUsa"_s, window->Pozitie()},
                                               {u"Cod_Mag"_s, QString::number(window->Pozitie())}});

    Props.PropOf().SetOferta(Order.get());
    // Sigma 70 to Sigma 60 has no table, so each position is rebuilt. Unlike in the refusals
    // above, error messages here do not stop the change: the connecting profile has no counterpart
    // and is only reported.
    Props.PropOf().SetSerieSubSerie(S60, u"Standard"_s);
    EXPECT_EQ(Engine.VarNV()->Mesaje->Count(), 3) << Errors().toStdString(); // order, panel, and its connecting profile
    EXPECT_TRUE(Errors().contains(u"un profil corespunzător pentru \"I70\" (grupă schimbare serie: \"\")"));
    ASSERT_EQ(Order->NrPozitii(), 6);
    size_t i = 0;
    for (TFereastraUsa* window : Order->ListaToateFerUsi(true)) {
        EXPECT_EQ(Layout(*window), layouts.at(i++));
        // A window in a panel carries the code of its panel: both members of position 6 are
        // expected to have "c6", since PozitieBaza gives the position of the whole and not their
        // own.
        EXPECT_EQ(window->CodObj(), u"c%1"_s.arg(window->PozitieBaza()));
        EXPECT_EQ(window->CodToc() + window->DenTermopan(), u"T6024 Clar"_s);
    }
    for (const TFereastraUsa* window : Order->ListaToateFerUsi())
        EXPECT_TRUE(
            Order->FConsumElement->Locate(u"Pozitie;PozitieFerUsa;Cod_Mag"_s, {window->PozitieBaza(), window->Pozitie(),
                                                                               QString::number(window->Pozitie())}));
    EXPECT_EQ(Window().Observatii(), u"bucatarie"_s);
    EXPECT_EQ(Window().FPrSup->ProfileSupLaturi().at(0)->FProfil.Cod, u"A60"_s) << "by its change group";
    // The connecting profile stays the I70 of the old series. The panel therefore keeps its exact
    // width, which the next check confirms.
    EXPECT_EQ(Order->Panouri(0)->GetProfileLegatura(0)->Profil().Serie, S70);
    EXPECT_EQ(Order->Panouri(0)->Width(), panelWidth);
    for (const TObjComanda* position : Order->ListaToateFerUsiSiPanouri())
        EXPECT_EQ(position->FDateCreare.NumeUtilizator, u"ana"_s) << position->Pozitie();
}

// Sigma 60 is left without a set for inactive leaves of the usual heights.
TEST(SeriesTables, ARefusedRebuildFromAModelChangesNothing) {
    const TTestPlant plant;
    // Caps this hardware at a height of 500. The leaves in the test are taller, so the rebuild
    // finds no set for them and has to give up.
    plant.ChangeTable(u"S60Feronerie.cds"_s, [](TKSClientDataSet& table) {
        ASSERT_TRUE(table.Locate(u"SetF;Cod_Mag"_s, {u"O13"_s, u"XY"_s}));
        table.Edit();
        PostValues(table, {{u"MaxY"_s, 500}});
    });
    const TTestEngine engine(plant);
    engine->SetariNV()->SetariDiverse_cbxFortareDomeniuFeronerie = false;
    engine->SchimbSerie()->FPermiteSchimbareDupaModel = true;
    TEditing edit(*engine);
    edit.Order = NewOrder(*engine, S70);
    AddTwoLeaves(*edit.Order);
    TPanou& panel = AddPanelOfTwo(*edit.Order, 1200); // the first member can follow, the second cannot
    // Window 2002 is the second member of the panel at position 2. Its failure comes when the
    // first member may already have been rebuilt, which tests that a half-finished panel is
    // dropped as a whole.
    Divide(edit.Window(2002), 600, 600, true, 0, TTipPrImplicitImpartire::Stulp);
    PutSash(edit.Window(2002), 300, 600, mdOBS);
    for (TObjComanda* position : edit.Order->ListaObjComanda()) position->SetCodObj(u"c%1"_s.arg(position->Pozitie()));
    edit.Order->SetswSeFolosesteCodifElemente(true);

    const std::string before = edit.Saved();
    for (TObjComanda* position : edit.Order->ListaObjComanda()) {
        SCOPED_TRACE(position->Pozitie());
        edit.Props.PropObj().SetObj(position);
        EXPECT_FALSE(edit.Props.PropObj().SetSerieSubSerie(S60, u"Standard"_s));
        EXPECT_EQ(engine->VarNV()->Mesaje->Count(), 2) << edit.Errors().toStdString(); // its name, and the reason
        EXPECT_EQ(edit.Saved(), before);
        // Compares the pointer and not just the content: after a refusal the order must still hold
        // the very same object, so that pointers kept elsewhere remain valid.
        EXPECT_EQ(edit.Order->ObiectDupaOricePozitie(position->Pozitie()), position);
    }

    // The same as templates for another order.
    edit.Order->SetFormePredefCaMacheta(true);
    const auto other = NewOrder(*engine);
    AddFixedWindow(*other);
    const std::string otherBefore = SavedDocument(*other);
    // Creating in another order reports the failure by an exception and not by a null result. The
    // receiving order must still be as it was, with no partly built position left in it.
    for (TObjComanda* model : {edit.Order->ObiectDupaOricePozitie(1), static_cast<TObjComanda*>(&panel)}) {
        EXPECT_THROW(
            TCreareDupaModel(engine.get(), false).CreareObjComanda(*other, *model, S60, u"Standard"_s, nullptr, false),
            EMesajUtilizator);
        EXPECT_EQ(SavedDocument(*other), otherBefore);
    }
}

// Windows of the oldest orders have no outline. The new frame is 4 wider on each side, which the last opening makes up for.
TEST_F(Series, AWindowWithoutAnOutline) {
    TFereastraUsa& source = AddTransomOverSash(*Order);
    TDateFerUsa data = source.DateFerUsa();
    data.dimX = 1500;
    const TProfil frame = source.ProfilToc();
    // The window is built from its data and four frame profiles, without a shape, and that is what
    // leaves it without an outline. The source window only lends its data and profiles.
    Order->AdaugaFereastraUsa(std::make_unique<TFereastraUsa>(data, frame, frame, frame, frame, &Engine));
    const TOchi& whole = *Window(2).OchiRadacina();
    Window(2).ImparteOchiDupaNr(whole.FNrOchi, imVERTICAL, 2, {600, whole.FWidth - 600}, {source.ProfilBandou()});
    const double glass = Window(2).OchiRadacina()->GetOchiuri(1)->GlassWidth();

    ASSERT_TRUE(Bind(2).SetSerieSubSerie(S70, u"Standard"_s)) << Errors().toStdString();
    TFereastraUsa& window = Window(2);
    EXPECT_EQ(window.Width(), 1500);
    EXPECT_EQ(window.CodToc() + window.OchiRadacina()->GetProfilTeuri(0).Cod + window.DenTermopan(),
              u"T70B7028 Clar"_s);
    EXPECT_EQ(window.OchiRadacina()->GetOchiuri(0)->FWidth, 600);
    // The first opening keeps its 600, so the bar does not move and the last opening loses width
    // at the frame alone. The glass line lies 48 from the edge in T60 and 52 in T70, hence 4 less.
    EXPECT_EQ(window.OchiRadacina()->GetOchiuri(1)->GlassWidth(), glass - 4);

    const QScopedValueRollback afterModel(Engine.SchimbSerie()->FPermiteSchimbareDupaModel, true);
    // A rebuild needs an outline to start from, so this window is refused even with the switch on.
    // Above it could follow because the tables only exchange its profiles.
    EXPECT_FALSE(Bind(2).SetSerieSubSerie(S60, u"Standard"_s));
    EXPECT_TRUE(Errors().contains(u"Doar formele atipice pot fi create pe sisteme"));
}

TEST_F(Series, AModelIsCopiedOrRebuiltInTheSeriesAskedFor) {
    const auto models = NewOrder(Engine);
    TFereastraUsa& model = AddTransomOverSash(*models, 1234.9);
    TPanou& panel = AddPanelOfTwo(*models);
    TAccesoriu screen;
    screen.Denumire = u"Plasa"_s;
    screen.PozitieFerUsa = 1;
    screen.NrOchi1 = OpeningAt(model, 600, 200).FNrOchi;
    model.FAccesorii->AddSimple(screen, false);
    // Each successful call adds one position to Order, and the numbers used below depend on the
    // sequence of calls: the copy is 1, the template 2, the panel 3, and the last three windows 4
    // to 6.
    const auto create = [&](TObjComanda& from) {
        Order->SetPozObjSelUnic(-1);
        return TCreareDupaModel(&Engine, false).CreareObjComanda(*Order, from, S70, u"Standard"_s, nullptr, false);
    };

    Order->SetCuloare({u"Maro"_s});
    // With this switch alone the model is copied: it takes the order's brown but stays in Sigma
    // 60, although Sigma 70 is asked for, and keeps its width of 1234.9.
    models->SetFormePredefCuloareComanda(true);
    ASSERT_TRUE(create(model));
    EXPECT_EQ(Window(1).CodToc() + Window(1).FCuloare.Baza, u"T60Maro"_s);
    EXPECT_NEAR(Window(1).Width(), 1234.9, 0.001);

    // From here on the models serve as templates and are rebuilt in the series asked for. The
    // width is cut to whole units, 1234.9 to 1234; rounding would give 1235.
    models->SetFormePredefCaMacheta(true);
    ASSERT_TRUE(create(model));
    EXPECT_EQ(Window(2).CodToc() + Window(2).CodBandou() + Window(2).CodCercevea(), u"T70B70C70"_s);
    EXPECT_NEAR(Window(2).Width(), 1234, 0.001);
    // The accessory refers to its window and opening by number. Both references must be moved to
    // the new window, or the screen would still point to position 1.
    EXPECT_EQ(Window(2).FAccesorii->PAccesoriu(0)->PozitieFerUsa, 2);
    EXPECT_EQ(Window(2).FAccesorii->PAccesoriu(0)->NrOchi1, OpeningAt(Window(2), 600, 200).FNrOchi);

    auto* made = dynamic_cast<TPanou*>(create(panel));
    ASSERT_TRUE(made);
    EXPECT_EQ(made->NrFerestreUsi(), 2);
    EXPECT_EQ(made->GetProfileLegatura(0)->Profil().Cod, u"I70"_s);
    EXPECT_EQ(made->Width(), panel.Width());

    // Older releases divided an opening into three parts at once.
    TFereastraUsa& divided = AddFixedWindow(*models, 1500, 1400);
    Divide(divided, 700, 700, true, 500);
    TOchi& root = *divided.OchiRadacina();
    // An ordinary division supplies a valid bar, which is copied before the opening is emptied.
    // Its two copies are set at 500 and 900 and applied in one step, which leaves parts of 500,
    // 400 and 600 in the width of 1500.
    TDimImpartLat bars = root.FFormaNereg->FDimImpartLat;
    bars.push_back(bars[0]);
    bars[0].DreaptaImp = EcuatieDreapta({500, 0}, {500, 1400});
    bars[1].DreaptaImp = EcuatieDreapta({900, 0}, {900, 1400});
    divided.GolesteOchiulDupaNr(root.FNrOchi);
    divided.ImparteOchiNeregDupaNr(root.FNrOchi, tinDreapta, bars);
    ASSERT_EQ(root.NrOchiuri(), 3);
    ASSERT_TRUE(create(divided));
    for (const auto& [x, width] : {std::pair(200, 500), {700, 400}, {1200, 600}})
        EXPECT_NEAR(OpeningAt(Window(4), x, 700).FWidth, width, 0.01);

    TFereastraUsa& arched = AddFixedWindow(*models, 1000, 1400);
    Divide(arched, 500, 700, false, 500);
    // The bar near this point has to be picked first, as SetHBolta is given only a height and no
    // bar.
    ASSERT_TRUE(arched.VerificaBandouApropiat(500, 500, true));
    models->FNVEng->Proprietati()->PropObj().SetObj(&arched);
    models->FNVEng->Proprietati()->PropFer().SetHBolta(100);
    // The window is fetched again by its position, so the test does not rely on the edit having
    // kept the same object. The check after it makes sure that the model really has a curved bar
    // before it is rebuilt.
    TFereastraUsa& curved = *models->FereastraUsaDupaPozitie(arched.Pozitie());
    ASSERT_NEAR(curved.OchiRadacina()->FFormaNereg->FDimImpartLat.at(0).HBolta, 100, 0.01);
    ASSERT_TRUE(create(curved));
    EXPECT_NEAR(Window(5).OchiRadacina()->FFormaNereg->FDimImpartLat.at(0).HBolta, 100, 0.01);

    TFereastraUsa& outwards = AddFixedWindow(*models, 600, 700); // its sash is only offered to such a window
    // Has to be set before the sash is put in, because the choice of sash depends on it. The
    // rebuilt window must keep this trait to arrive at E70 and not at the C70 of the window above.
    outwards.FCreataCaFiindCuDeschidereExterior = true;
    ASSERT_TRUE(create(PutSash(outwards, 300, 350, mdOBS)));
    EXPECT_EQ(Window(6).CodCercevea(), u"E70"_s);
}

} // namespace
