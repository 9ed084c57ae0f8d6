// The run as a whole: when it calculates, what it keeps, what holds for any window, and what it says of a bad catalogue.
#include "KSComponents/data/Perechi.h"
#include "KSComponents/system/ProgressBar.h"
#include "containers/NVTrsEngineV2.h"
#include "design/bom/Legaturi.h"
#include "design/bom/scripts/ScriptAccesorii.h"
#include "design/bom/scripts/ScriptTermopan.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/properties/ProprietatiFereastra.h"
#include "design/editing/properties/ProprietatiObiect.h"
#include "design/editing/properties/ProprietatiOchi.h"
#include "design/localdb/DateLoc.h"
#include "design/model/ring/Rama.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Formate.h"
#include "platform/script/Script.h"
#include "tests/design/consumption/ConsumptionBench.h"
#include "tests/support/TestHttpServer.h"

#include <QScopedValueRollback>

#include <random>

namespace {

using Runs = TConsumptionBench;

// Takes the column names from the table itself, so a comparison of two snapshots covers each
// column without a list to maintain. Rows expects the names separated by blanks.
QString AllFields(TDataSet& table) {
    QStringList names;
    for (int i = 0; i < table.FieldCount(); ++i) names += table.Fields(i).FieldName();
    return Rows(table, names.join(u' '));
}

// Run calculates whatever the state of the order, while RunWhatIsDue leaves an order alone that
// has nothing marked. The dearer argon therefore shows in a price only after something has been
// marked with SetswReConsum.
TEST_F(Runs, OnlyWhatIsDueIsCalculatedAndOnePositionMakesAllDue) {
    TFereastraUsa &first = AddFixedWindow(*Order), &second = AddFixedWindow(*Order);
    Run();
    EXPECT_FALSE(Order->swReConsumNecesarInConsum());
    const double price = first.PretFaraTVA();
    Change(Tab.cdsUmpluturi, u"Cod_Mag='AR'"_s, {{u"Pret"_s, 3}});
    RunWhatIsDue();
    EXPECT_EQ(first.PretFaraTVA(), price);

    second.SetswReConsum(true);
    // With this switch the single run calculates only the marked second window and leaves the
    // first at its old price, although the argon in the catalogue has changed for both. The
    // quantity of argon is still the sum of the two windows, 1 each.
    TConsum single(&Errors, &Warnings, {}, Engine.get());
    single.CalculareConsumPtOPozitieFaraDimDebGen = true;
    single.CalculatieConsum(*Order, 1, false);
    EXPECT_EQ(first.PretFaraTVA(), price);
    // Without a cutting list the four steels, at 3 euros a metre, keep the 1 mm at their ends.
    EXPECT_NEAR(second.PretFaraTVA(), price + (2 + 0.008 * Lossy * 3) * Euro, 0.002);
    EXPECT_EQ(Of(u"AR"_s), 2);

    // Either of the two flags, on the engine or on the order, holds back the calculation. The
    // rollback resets the flag at the end of each pass, and the mark on the second window outlives
    // both blocked runs, so the run after the loop still finds it.
    second.SetswReConsum(true);
    for (bool* blocked : {&Engine->BlocheazaCompletCalculareConsum, &Order->FBlocareCalculareConsum}) {
        const QScopedValueRollback block(*blocked, true);
        RunWhatIsDue();
        EXPECT_EQ(first.PretFaraTVA(), price);
    }
    RunWhatIsDue();
    // The first window was not marked itself. It gets the new price, 2 euros more for its one
    // argon, because one marked position makes an ordinary run calculate all of them.
    EXPECT_NEAR(first.PretFaraTVA(), price + 2 * Euro, 0.002);
}

// Age alone can make an order due. With a limit of 30 days, 29 days leave it as it is and 31 days
// calculate it again, but a date of the firm order switches this off even at 31 days.
TEST_F(Runs, AnOldOfferIsCalculatedAgainUnlessItIsFirm) {
    AddFixedWindow(*Order);
    Settings.ConsumSiOferta_edtNrZileMaxRecalcConsum = 30;
    // The first Run leaves nothing else due, so that only the date set back by the given number of
    // days can start the second one. A calculation stamps the order with the present time, hence
    // less than one day of difference means that it took place.
    const auto calculatedAgain = [&](int age) {
        Run();
        Order->FDateCalcConsum.Data = TDateTime::Now() - age;
        RunWhatIsDue();
        return TDateTime::Now() - Order->FDateCalcConsum.Data < 1;
    };
    EXPECT_FALSE(calculatedAgain(29));
    EXPECT_TRUE(calculatedAgain(31));
    Order->Stocat().FDateOferta.DataComandaFerma = TDateTime::Now();
    EXPECT_FALSE(calculatedAgain(31));
}

// Two rules in turn. An order without rates of its own is calculated with borrowed ones, which are
// not written into its table. And a quantity changed by hand is carried on as a difference to the
// calculated one, not as a fixed number.
TEST_F(Runs, ChangesByHandAndBorrowedRates) {
    AddFixedWindow(*Order);
    Order->FTabelValute->EmptyDataSet();
    Run();
    EXPECT_TRUE(Order->FTabelValute->IsEmpty());
    EXPECT_EQ(Of(u"AR"_s, u"PretCuTaxe"_s), Euro);

    // The calculated 1 is raised to 3, a difference of 2. With two windows 2 are calculated, and
    // the difference on top gives 4. CantitateInit holds the calculated quantity, Cantitate the
    // final one.
    Change(*Order->FConsum, u"Cod_Mag='AR'"_s, {{u"Cantitate"_s, 3}});
    Order->SetConsumulAFostModificat(true);
    Order->FerestreUsi(0)->SetNrBucati(2);
    Run();
    EXPECT_EQ(RowOf(u"AR"_s, u"CantitateInit Cantitate"_s), u"2|4"_s);
}

TEST_F(Runs, RoundingUpIsNotTakenForAChangeByHand) {
    AddFixedWindow(*Order); // 8 clamps
    // The 8 clamps are rounded up to one pack of 20. If the 12 added by rounding were taken for a
    // change by hand, two windows with 16 clamps would come to 28 before rounding, and so to more
    // than one pack.
    Change(Tab.cdsProfile, u"Cod_Mag='K61'"_s, {{u"Impachetare"_s, 20}, {u"RotunjesteLaImpachetare"_s, u"X"_s}});
    Run();
    EXPECT_EQ(Of(u"K61"_s), 20);
    Order->SetConsumulAFostModificat(true);
    Order->FerestreUsi(0)->SetNrBucati(2);
    Run();
    EXPECT_EQ(Of(u"K61"_s), 20);

    for (TDataSet* table : {Order->FConsum.get(), Order->FConsumElement.get()})
        Change(*table, u"CodSimplu='K61'"_s, {{u"Cantitate"_s, 3}});
    Order->FerestreUsi(0)->SetNrBucati(1);
    Run();
    EXPECT_EQ(Of(u"K61"_s), 20) << "lowered, it is rounded up too";
}

TEST_F(Runs, SmallChangesByHandOfOptimisedBarsAndFinalOptionsSurvive) {
    Change(Tab.cdsProfile, u"Cod_Mag='T60'"_s, {{u"OptiPtConsum"_s, u"X"_s}});
    Change(Tab.cdsOptiuniSel, u"Cod='Colt intarit'"_s, {{u"FunctiiFinal"_s, u"BucPerArt(L60, 1)"_s}});
    AddFixedWindow(*Order, 1000, 1400).FOptiuniSel.Add(u"Colt intarit"_s);
    ASSERT_EQ(Run(), u""_s);
    // The expected sums are fixed before the tables are edited. T60 has its quantity from the
    // optimisation of bars and L60 from an option's final function, so neither is simply the sum
    // of what the single pieces ask for.
    const std::map<QString, double> changed{{u"T60"_s, Of(u"T60"_s) + 0.2}, {u"L60"_s, Of(u"L60"_s) + 0.2}};
    const auto tables = {Order->FConsum.get(), Order->FConsumElement.get()};
    for (const auto& [code, quantity] : changed)
        for (TDataSet* table : tables) {
            ASSERT_TRUE(table->Locate(u"Cod_Mag"_s, code));
            Set(*table, {{u"Cantitate"_s, CitesteCampFloat(*table, u"Cantitate"_s, 0) + 0.2}});
        }
    Order->SetConsumulAFostModificat(true);
    // The first run rewrites the tables that the second one reads back. Only the second shows
    // whether the 0.2 is lost, or added once more, when the result of a run is taken as the
    // starting point. Many tests below run twice for the same reason.
    for (int run = 0; run < 2; ++run) {
        Run();
        for (const auto& [code, quantity] : changed)
            for (TDataSet* table : tables)
                EXPECT_NEAR(Sum(*table, u"CodSimplu='%1'"_s.arg(code)), quantity, 1e-6) << qPrintable(code);
    }
}

TEST_F(Runs, ChangesByHandOfGlassFromSheetsWithTheirOwnCodesSurvive) {
    Change(Tab.cdsTipuriUmplutura, u"Denumire='24 Clar'"_s,
           {{u"Cod_Mag"_s, u"G"_s},
            {u"SwPretLaMP"_s, u"X"_s},
            {u"Pret"_s, 100},
            {u"Valuta"_s, u"RON"_s},
            {u"OptiPtConsum"_s, u"X"_s},
            {u"Opti_DimColi"_s, u"2000x1500"_s},
            {u"Opti_CoduriColi"_s, u"CO"_s}});
    // Sheets are charged whole: 2000 x 1500 makes 3 square metres, though the pane of a window of
    // 1000 x 1400 takes less than half of that.
    const double sheet = 2 * 1.5;
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    const auto expectGlass = [&](const QString& code, double quantity) {
        EXPECT_EQ(Run(), u""_s);
        for (TDataSet* table : {Order->FConsum.get(), Order->FConsumElement.get()})
            EXPECT_NEAR(Sum(*table, u"Categorie='Geam'"_s), quantity, 1e-6);
        // Besides the sum of the glass category the code is checked, since the quantity must stand
        // under the code of the sheet and not under that of the glass.
        EXPECT_NEAR(Of(code), quantity, 1e-6);
    };
    expectGlass(u"CO"_s, sheet);
    const double price = Order->PretFaraTVA();

    for (TDataSet* table : {Order->FConsum.get(), Order->FConsumElement.get()})
        Change(*table, u"Cod_Mag='CO'"_s, {{u"Cantitate"_s, sheet + 0.25}});
    Order->SetConsumulAFostModificat(true);
    for (int run = 0; run < 3; ++run) expectGlass(u"CO"_s, sheet + 0.25);
    // The added 0.25 square metres are charged at 100 a square metre. The glass is priced in RON
    // here, so no rate enters.
    EXPECT_NEAR(Order->PretFaraTVA(), price + 0.25 * 100, 0.002);

    // The change by hand was made on a row with the code CO. It has to pass to CX when the sheets
    // get another code, and to the glass's own code G when they have none.
    Change(Tab.cdsTipuriUmplutura, u"Denumire='24 Clar'"_s, {{u"Opti_CoduriColi"_s, u"CX"_s}});
    for (int run = 0; run < 2; ++run) expectGlass(u"CX"_s, sheet + 0.25);
    // Two panes fit side by side on a sheet 2000 wide, so three windows need a second sheet: 2 x 3
    // square metres and the 0.25 added by hand.
    window.SetNrBucati(3);
    for (int run = 0; run < 2; ++run) expectGlass(u"CX"_s, 2 * sheet + 0.25);
    Change(Tab.cdsTipuriUmplutura, u"Denumire='24 Clar'"_s, {{u"Opti_CoduriColi"_s, QVariant()}});
    for (int run = 0; run < 2; ++run) expectGlass(u"G"_s, 2 * sheet + 0.25);
}

// The glass has no stock code, nor has the row a simple code; the glass is cut from sheets that have one.
TEST_F(Runs, ARowTypedInIsNotTakenForGlassFromSheets) {
    Change(Tab.cdsTipuriUmplutura, u"Denumire='24 Clar'"_s,
           {{u"OptiPtConsum"_s, u"X"_s}, {u"Opti_DimColi"_s, u"2000x1500"_s}, {u"Opti_CoduriColi"_s, u"CO"_s}});
    AddFixedWindow(*Order, 1000, 1400);
    Run();
    // The row carries no CodSimplu, and the glass no Cod_Mag. Compared by these codes alone the
    // two would look alike, and the 7 typed in would be moved to the code of the sheets.
    AdaugaPerechi(*Order->FConsum,
                  {{u"Pozitie"_s, 1}, {u"Cod_Mag"_s, u"X"_s}, {u"Denumire"_s, u"X"_s}, {u"Cantitate"_s, 7}});
    Order->SetConsumulAFostModificat(true);
    EXPECT_EQ(Run(), u""_s);
    EXPECT_EQ(RowOf(u"X"_s, u"Denumire Cantitate"_s), u"X|7"_s);
}

TEST_F(Runs, ChangesByHandOfAnAccessoryFollowItAndGoWithIt) {
    TAccesorii& list = *Order->FAccesorii;
    AddAccessory(list, u"Pervaz"_s, u"ml"_s, 2.5);
    AddAccessory(list, u"Cheie"_s, u"buc"_s, 3);
    AddAccessory(list, u"Plasa"_s, u"ex"_s, 1, 1200, 600);
    Run();
    const auto expectKeys = [&](double quantity) {
        for (int run = 0; run < 2; ++run) {
            EXPECT_EQ(Run(), u""_s);
            for (TDataSet* table : {Order->FConsum.get(), Order->FConsumElement.get()})
                EXPECT_EQ(Sum(*table, u"CodSimplu='CHE'"_s), quantity);
        }
    };
    for (TDataSet* table : {Order->FConsum.get(), Order->FConsumElement.get()})
        Change(*table, u"CodSimplu='CHE'"_s, {{u"Cantitate"_s, 4}});
    Order->SetConsumulAFostModificat(true);
    expectKeys(4);
    // The keys move from the second place in the list to the first. A change remembered by the
    // place would now land on another accessory, or be lost.
    list.Delete(0);
    expectKeys(4);
    // The price follows the changed quantity: 4 keys at 10 each, and 54 for the remaining
    // accessory.
    EXPECT_NEAR(Order->PretAccComandaFaraTVA(), 4 * 10 + 54, 1e-9);
    // Now the keys themselves are deleted. The one key added by hand must not stay behind as a row
    // of its own, so the sum is 0 and not 1.
    list.Delete(0);
    expectKeys(0);
}

// Windows 1, 2 and 3, and panel 4 with two members. Window 2 and member 2 have more argon and a row that was typed in.
TEST_F(Runs, ChangesByHandFollowTheirWindow) {
    struct TCase {
        const char* Name;
        std::function<void()> Change;
        int Window, Member; // where they stand afterwards; 0: they are gone
    };
    // Members are numbered 1000 times the panel's position plus their own place, so a change of
    // position renumbers them too. Moved past the panel: the panel goes from 4 to 3 and then to 2,
    // which pushes window 3 to 4 and window 2 to 3, and the second member becomes 2002.
    const TCase cases[] = {
        {"unchanged", [] {}, 2, 4002},
        {"deleted before it", [&] { Order->StergeObiect(1); }, 1, 3002},
        {"deleted", [&] { Order->StergeObiect(2); }, 0, 3002},
        {"moved", [&] { Order->UrcaPozitiaObj(2); }, 3, 4002},
        {"moved past a panel", [&] { Order->CoboaraPozitiaObj(4), Order->CoboaraPozitiaObj(3); }, 3, 2002},
        {"swapped", [&] { Order->InterschimbaPozitiaObj(1, 2); }, 1, 4002},
        {"member swapped", [&] { Order->InterschimbaPozitiaObj(4001, 4002); }, 2, 4001},
        {"member deleted before it", [&] { Order->StergeObiect(4001); }, 2, 4001},
        {"member deleted", [&] { Order->StergeObiect(4002); }, 2, 0},
    };
    for (const TCase& c : cases) {
        SCOPED_TRACE(c.Name);
        Order = NewOrder(*Engine);
        for (int i = 0; i < 3; ++i) AddFixedWindow(*Order);
        AddPanelOfTwo(*Order);
        Run();
        for (const auto& [position, window] : {std::pair(2, 2), {4, 4002}})
            for (TDataSet* table : {Order->FConsum.get(), Order->FConsumElement.get()}) {
                // The table of sums has no column for the member, so a panel's rows are found
                // there by position 4 only, while the table of elements is asked for member 4002.
                const QString rows = table->FindField(u"PozitieFerUsa"_s) ? u"PozitieFerUsa=%1"_s.arg(window)
                                                                          : u"Pozitie=%1"_s.arg(position);
                // Change writes the same value into each row it finds, so sum plus 4 is right only
                // while the filter meets a single row. The argon goes from 1 to 5 on a window or
                // member, and from 2 to 6 in the panel's sum.
                Change(*table, rows + u" AND Cod_Mag='AR'"_s,
                       {{u"Cantitate"_s, Sum(*table, rows + u" AND Cod_Mag='AR'"_s) + 4}});
                TPerechi typed{
                    {u"Pozitie"_s, position}, {u"Cod_Mag"_s, u"X"_s}, {u"Denumire"_s, u"X"_s}, {u"Cantitate"_s, 7}};
                if (table->FindField(u"PozitieFerUsa"_s)) typed.push_back({u"PozitieFerUsa"_s, window});
                AdaugaPerechi(*table, typed);
            }
        Order->SetConsumulAFostModificat(true);
        c.Change();
        for (int run = 0; run < 2; ++run) {
            EXPECT_EQ(Run(), u""_s);
            for (const TObjComanda* obj : Order->ListaToateFerUsi()) {
                const int position = obj->Pozitie();
                const bool changed = position == c.Window || position == c.Member;
                const QString rows = u"PozitieFerUsa=%1 AND "_s.arg(position);
                // The calculated 1 and the added 4 make 5 where the change belongs and 1
                // elsewhere. A change that stayed with the old number would show up as 5 on the
                // window that has moved into its place.
                EXPECT_EQ(Sum(*Order->FConsumElement, rows + u"Cod_Mag='AR'"_s), changed ? 5 : 1) << position;
                EXPECT_EQ(Sum(*Order->FConsumElement, rows + u"Cod_Mag='X'"_s), changed ? 7 : 0) << position;
            }
            if (c.Window > 0) {
                // The typed-in row also carries the name of its product, and that name has to be
                // the one of the position where the window stands now.
                ASSERT_TRUE(Order->FConsum->Locate(u"Pozitie;Cod_Mag"_s, {c.Window, u"X"_s}));
                EXPECT_EQ(Row(*Order->FConsum, u"Produs"_s),
                          Order->DenumirePozitie(*Order->ObiectDupaPozitie(c.Window)));
            }
            // The two tables are carried on separately, so their sums are compared for each
            // position and article. This also covers a deleted window, whose changes must be gone
            // from both.
            for (const TObjComanda* obj : Order->ListaObjComanda())
                for (const QString& code : {u"AR"_s, u"X"_s})
                    EXPECT_EQ(
                        Sum(*Order->FConsum, u"Pozitie=%1 AND Cod_Mag='%2'"_s.arg(obj->Pozitie()).arg(code)),
                        Sum(*Order->FConsumElement, u"Pozitie=%1 AND Cod_Mag='%2'"_s.arg(obj->Pozitie()).arg(code)))
                        << obj->Pozitie() << qPrintable(code);
        }
    }
}

// The articles with what they have beyond the calculated quantity.
QString ChangesByHand(TDataSet& table) {
    // A typed-in row has no calculated quantity, which is read as 0, so it counts with its whole
    // 7. Rows of one article are added up first: 1 more on one piece and 1 less on another leave
    // nothing to report. The map sorts by code, which fixes the order of the text.
    std::map<QString, double> articles;
    for (table.First(); !table.Eof(); table.Next())
        articles[ValoareCampText(table, u"Cod_Mag"_s)] +=
            CitesteCampFloat(table, u"Cantitate"_s, 0) - CitesteCampFloat(table, u"CantitateInit"_s, 0);
    QStringList texts;
    for (const auto& [code, change] : articles)
        if (std::abs(change) > 1e-6) texts += code + u' ' + QString::number(change);
    return texts.join(u", "_s);
}

// What was added to one piece of the frame or taken off it, and a row that was typed in.
TEST_F(Runs, ChangesByHandFollowTheArticleIntoAnotherColourOrSeries) {
    // In another colour T60 becomes T60.08 and takes the change along in both directions. In the
    // other series the frame is a different article: the added 2 m stay as a row of T60, but the
    // 0.5 m taken off vanish, as there is no T60 left to take them from. The typed-in X stays in
    // all four cases.
    const struct {
        const char *Series, *Colour;
        double Change;
        QString Due;
    } cases[] = {
        {"Sigma 60", "Maro", 2, u"T60.08 2, X 7"_s},
        {"Sigma 60", "Maro", -0.5, u"T60.08 -0.5, X 7"_s},
        {"Sigma 70", "Alb", 2, u"T60 2, X 7"_s}, // where the frame is another article
        {"Sigma 70", "Alb", -0.5, u"X 7"_s},
    };
    for (const bool panel : {false, true})
        for (const auto& [series, colour, change, due] : cases) {
            SCOPED_TRACE(std::string(series) + ' ' + colour + (panel ? ", a panel" : ""));
            Order = NewOrder(*Engine);
            if (panel)
                AddPanelOfTwo(*Order).SetNrBucati(2);
            else
                AddFixedWindow(*Order);
            Run();
            for (TDataSet* table : {Order->FConsum.get(), Order->FConsumElement.get()}) {
                ASSERT_TRUE(table->Locate(u"Cod_Mag"_s, u"T60"_s));
                // Locate stops at the first row of T60. Among the elements that is one piece of
                // the frame, in the table of sums it is the article's row, and both get the same
                // difference.
                Set(*table, {{u"Cantitate"_s, CitesteCampFloat(*table, u"Cantitate"_s, 0) + change}});
                AdaugaPerechi(*table, {{u"Pozitie"_s, 1}, {u"Cod_Mag"_s, u"X"_s}, {u"Cantitate"_s, 7}});
            }
            Order->SetConsumulAFostModificat(true);
            TProprietatiObiect& position = Engine->Proprietati()->PropObj();
            // The object has to be set first, since the series and the colour are applied to
            // whatever the properties currently point at. For a panel that is the whole position,
            // not one member.
            position.SetObj(Order->ObjUltimaPozitie());
            position.SetSerieSubSerie(QString::fromUtf8(series), u"Standard"_s);
            position.SetCuloare({QString::fromUtf8(colour)});
            for (int run = 0; run < 2; ++run) {
                EXPECT_EQ(Run(), u""_s);
                for (TDataSet* table : {Order->FConsum.get(), Order->FConsumElement.get()})
                    EXPECT_EQ(ChangesByHand(*table), due);
            }
        }
}

// Of a panel's first member the left upright is taken out, and 1 m is added to the right one. Then that member gets another
// colour, or the whole panel.
TEST_F(Runs, ChangesByHandFollowEachPieceIntoAnotherColour) {
    for (const bool whole : {false, true}) {
        SCOPED_TRACE(whole);
        Order = NewOrder(*Engine);
        TPanou& panel = AddPanelOfTwo(*Order, 900, 1200);
        Run();
        TFereastraUsa& member = *panel.FereastraUsa(0);
        const double upright = (1.2 + 2 * 0.003) * Lossy; // with what melts at its two ends
        // The rows given must come down to one row, because each row met is set to the sum plus
        // the metres. That is why the pieces below are named by member and profile number.
        const auto add = [](TDataSet& table, const QString& rows, double metres) {
            Change(table, rows, {{u"Cantitate"_s, Sum(table, rows) + metres}});
        };
        const auto piece = [&](const TProfil* profile) {
            return u"Cod_Mag='T60' AND PozitieFerUsa=%1 AND IDUnicProfil=%2"_s.arg(member.Pozitie())
                .arg(profile->IDUnicProfil);
        };
        // The pieces lose one upright and gain 1 m, while the sum gets only the net difference of
        // 1 m less the upright. With an upright of 1.206 m before losses the net is negative, yet
        // both pieces must keep their own change when the code becomes T60.08.
        add(*Order->FConsumElement, piece(member.Toc()->PProfilSt()), -upright);
        add(*Order->FConsumElement, piece(member.Toc()->PProfilDr()), 1);
        add(*Order->FConsum, u"Cod_Mag='T60'"_s, 1 - upright);
        Order->SetConsumulAFostModificat(true);
        Engine->Proprietati()->PropObj().SetObj(whole ? static_cast<TObjComanda*>(&panel) : &member);
        Engine->Proprietati()->PropObj().SetCuloare({u"Maro"_s});
        for (int run = 0; run < 2; ++run) {
            EXPECT_EQ(Run(), u""_s);
            // Only the brown article may show a difference. When the first member alone changes
            // colour, the second one keeps its white frame, and nothing may be left behind on that
            // T60.
            for (TDataSet* table : {Order->FConsum.get(), Order->FConsumElement.get()})
                EXPECT_EQ(ChangesByHand(*table), u"T60.08 "_s + QString::number(1 - upright));
        }
    }
}

// Two panes one above the other, or two sashes, each with a lock.
TFereastraUsa& AddTwoPanes(TComandaCFU& order, bool sashes) {
    TFereastraUsa* window = &AddFixedWindow(order, 700, 1700);
    // The transom at 800 leaves an upper and a lower part, and the heights 400 and 1200 below are
    // points inside them. PutSash returns the window to go on with, so the pointer is renewed
    // after each sash.
    Divide(*window, 350, 800, false, 800);
    for (const double y : {400, 1200})
        if (sashes) window = &PutSash(*window, 350, y, mdOBD);
    return *window;
}

// Two sashes one above the other, or two panes, each with one piece of the article. One of them loses it by hand. Then one
// has no use for it any more: a higher sash gets another lock, and other glass has no gas.
TEST_F(Runs, WhatWasTakenOffAnElementThatIsGoneIsTakenOffNoOther) {
    // Two elements have one piece each and one loses it, so the sum is 1. If that element goes,
    // the reduction goes with it and the other keeps its piece: 1. If it stays, the other
    // element's piece goes and its own stays out: 0.
    const struct {
        QString Code;
        bool Sashes;
        QString Goes, Stays; // the elements
        std::function<void()> Change;
    } cases[] = {
        {u"CR1"_s, true, u"F000R02"_s, u"F000R01"_s,
         [&] { Engine->Proprietati()->PropFer().SetTotalWidthAndHeight(700, 2300); }},
        {u"AR"_s, false, u"F000R00T001"_s, u"F000R00T002"_s,
         [&] { Engine->Proprietati()->PropOchi().SetDenTermopan(u"28 Clar"_s); }},
    };
    for (const auto& [code, sashes, goes, stays, change] : cases)
        for (const QString& changed : {goes, stays}) {
            SCOPED_TRACE(qPrintable(code + u' ' + changed));
            Order = NewOrder(*Engine);
            TFereastraUsa& window = AddTwoPanes(*Order, sashes);
            Run();
            const QString article = u"CodSimplu='%1'"_s.arg(code);
            Change(*Order->FConsum, article, {{u"Cantitate"_s, 1}});
            Change(*Order->FConsumElement, article + u" AND SubPozitie2='%1'"_s.arg(changed), {{u"Cantitate"_s, 0}});
            Order->SetConsumulAFostModificat(true);

            Engine->Proprietati()->PropObj().SetObj(&window);
            // The upper opening is chosen for the case that changes the glass. The case with
            // sashes changes the height of the whole window instead and makes no use of the
            // opening.
            Engine->Proprietati()->PropOchi().SetOchi(&OpeningAt(window, 350, 400));
            change();
            for (int run = 0; run < 2; ++run) {
                EXPECT_EQ(Run(), u""_s);
                // The row of the element that is gone must not linger with a quantity of 0, or the
                // reduction could be passed on from there to the other element.
                EXPECT_FALSE(Order->FConsumElement->Locate(u"SubPozitie2;CodSimplu"_s, {goes, code}));
                for (TDataSet* table : {Order->FConsum.get(), Order->FConsumElement.get()})
                    EXPECT_EQ(Sum(*table, article), changed == goes ? 1 : 0);
            }
        }
}

// The user takes the lock off one of two sashes. He gives it to the other one, or takes that one's off too after a run.
TEST_F(Runs, LocksMovedOrTakenOffByHandMakeTheirSum) {
    const QString locks = u"CodSimplu='CR1'"_s;
    // Without a run between, one sash has 0 and the other 2, so the sum is 2 again as calculated.
    // With a run between, the first reduction is already part of the stored sum when the second
    // one is made, and both together must give 0.
    for (const auto& [runBetween, count] : {std::pair(false, 2), {true, 0}})
        for (const auto& [first, second] : {std::pair(u"F000R01"_s, u"F000R02"_s), {u"F000R02"_s, u"F000R01"_s}}) {
            SCOPED_TRACE(qPrintable(first + u' ' + QString::number(count)));
            const auto change = [&](const QString& sash, int quantity) {
                // Only the table of elements is edited here. The sum has to follow from it by
                // itself.
                Change(*Order->FConsumElement, locks + u" AND SubPozitie2='%1'"_s.arg(sash),
                       {{u"Cantitate"_s, quantity}});
                Order->SetConsumulAFostModificat(true);
            };
            Order = NewOrder(*Engine);
            AddTwoPanes(*Order, true);
            Run();
            change(first, 0);
            if (runBetween) Run();
            change(second, count);
            for (int run = 0; run < 2; ++run) {
                Run();
                for (TDataSet* table : {Order->FConsum.get(), Order->FConsumElement.get()})
                    EXPECT_EQ(Sum(*table, locks), count);
            }
        }
}

// Three panes one above the other, some with sashes. One handle, gasket or glass unit is taken out by hand, then a sash
// is added, removed or replaced.
TEST_F(Runs, WhatIsTakenOffASashOrPaneStaysOffThatOneWhenSashesChange) {
    // The middles of three panes of 800 each in a window 2400 high. The transoms at 800 and 1600
    // lie between them, so each height finds exactly one pane.
    constexpr double Upper = 400, Middle = 1200, Lower = 2000;
    TFereastraUsa* window = nullptr;
    // The cases are built while the pointer is still null. That is allowed because the functions
    // hold a reference to it and are called only after each pass has set it to its own window.
    const auto put = [&](double y, TModDeschidere mode = mdOBD) { window = &PutSash(*window, 350, y, mode); };
    const auto remove = [&](double y) {
        // The point lies inside the sash, but what must be emptied is the opening in which the
        // sash hangs. So the way goes from the inner opening to its sash and from there to the
        // parent opening.
        window->SelecteazaOchi(OpeningAt(*window, 350, y).RamaInCareEste()->FParinteOchi->FNrOchi);
        window->GolesteOchiulSelectat();
    };
    const auto reglaze = [&](double x, double y) {
        Engine->Proprietati()->PropObj().SetObj(window);
        Engine->Proprietati()->PropOchi().SetOchi(&OpeningAt(*window, x, y));
        Engine->Proprietati()->PropOchi().SetDenTermopan(u"28 Clar"_s);
    };
    // Sashes are numbered from the top, so adding or removing one above shifts the numbers below:
    // with a new upper sash the middle one turns from R01 into R02. A new sash in another pane is
    // a new element even if it gets the old number, as when the middle sash goes and a lower one
    // comes. One put back in the same pane inherits what was taken out.
    const struct {
        std::vector<double> Sashes;
        QString Code, Place;
        std::function<void()> Change;
        QString Now; // where it is; empty: nowhere
    } cases[] = {
        {{Middle, Lower}, u"MNA"_s, u"R01"_s, [&] { put(Upper); }, u"R02"_s},
        {{Upper, Middle}, u"MNA"_s, u"R01"_s, [&] { put(Lower); }, u"R01"_s},
        {{Upper, Middle, Lower}, u"MNA"_s, u"R02"_s, [&] { remove(Upper); }, u"R01"_s},
        {{Upper, Middle, Lower}, u"MNA"_s, u"R02"_s, [&] { remove(Lower); }, u"R02"_s},
        {{Upper, Middle, Lower}, u"MNA"_s, u"R01"_s, [&] { remove(Upper); }, {}},
        {{Upper, Middle}, u"MNA"_s, u"R02"_s, [&] { remove(Middle), put(Lower); }, {}},
        {{Upper, Middle}, u"MNA"_s, u"R01"_s, [&] { remove(Upper), put(Upper, mdOBS); }, u"R01"_s},
        {{Upper, Middle}, u"Q61"_s, u"R01"_s, [&] { remove(Upper), put(Upper, mdOBS); }, u"R01"_s},
        {{Middle}, u"Geam"_s, u"R00T001"_s, [&] { put(Upper); }, u"R01T001"_s},
        {{Middle}, u"Geam"_s, u"R01T002"_s, [&] { put(Upper); }, u"R02T002"_s},
        {{Upper, Middle}, u"Geam"_s, u"R01T001"_s, [&] { remove(Upper); }, u"R00T001"_s},
        {{Upper, Middle}, u"Geam"_s, u"R00T003"_s, [&] { remove(Upper); }, u"R00T003"_s},
        {{Upper, Middle}, u"Geam"_s, u"R02T002"_s, [&] { Divide(*window, 350, Upper, true); }, u"R02T003"_s},
        {{}, u"Geam"_s, u"R00T002"_s, [&] { Divide(*window, 350, Upper, true), reglaze(500, Upper); }, u"R00T003"_s},
    };
    for (const bool member : {false, true})
        for (const auto& c : cases) {
            SCOPED_TRACE(qPrintable(c.Code + u' ' + c.Place + u" -> "_s + c.Now + (member ? u", a member"_s : u""_s)));
            Order = NewOrder(*Engine);
            // The second member of the panel has the position 1002 and its elements begin with
            // F002, while a single window has F000. The cases are otherwise the same, so the
            // places are compared behind this prefix.
            window = member ? AddPanelOfTwo(*Order, 700, 2400).GetFereastraUsaDupaPozitie(1002)
                            : &AddFixedWindow(*Order, 700, 2400);
            for (const double y : {800, 1600}) Divide(*window, 350, y, false, 800);
            for (const double y : c.Sashes) put(y);
            Run();
            TDataSet &total = *Order->FConsum, &elements = *Order->FConsumElement;
            const QString article = u"CodSimplu='%1'"_s.arg(c.Code), prefix = member ? u"F002"_s : u"F000"_s,
                          row = article + u" AND SubPozitie2='%1'"_s.arg(prefix + c.Place);
            // The sum is lowered first, as it needs the quantity that the next line sets to 0. The
            // other way round nothing would be taken off the sum.
            Change(total, article, {{u"Cantitate"_s, Sum(total, article) - Sum(elements, row)}});
            Change(elements, row, {{u"Cantitate"_s, 0}});
            Order->SetConsumulAFostModificat(true);
            c.Change();
            for (int run = 0; run < 2; ++run) {
                EXPECT_EQ(Run(), u""_s);
                QStringList out;
                // All places of the article with a quantity of 0 are collected, not only the
                // expected one. So a reduction that has jumped to a second place, or been doubled,
                // fails as well.
                for (elements.First(); !elements.Eof(); elements.Next())
                    if (ValoareCampText(elements, u"CodSimplu"_s) == c.Code &&
                        CitesteCampFloat(elements, u"Cantitate"_s, 0) == 0)
                        out += ValoareCampText(elements, u"SubPozitie2"_s);
                EXPECT_EQ(out.join(u' '), c.Now.isEmpty() ? QString() : prefix + c.Now);
                EXPECT_NEAR(Sum(total, article), Sum(elements, article), 1e-6);
            }
        }
}

// As many windows as there are handles; their number is changed by hand, then that of the windows.
TEST_F(Runs, AQuantityLoweredByHandNeverComesToNothing) {
    // The difference counts first: 5 set to 3 is 2 less, so 7 windows give 5 and 3 give 1. Where
    // nothing would be left, the smaller of the set quantity and the new number applies: for 2
    // windows 2, and for 9 set to 2 with 7 windows again 2. A quantity set to 0 stays 0. The
    // stored -1 counts as 2 less, so 5 windows give 3.
    const struct {
        int Before, Set, Now, Due;
    } cases[] = {{5, 3, 7, 5}, {5, 3, 3, 1}, {5, 3, 2, 2}, {5, 3, 1, 1},  {9, 2, 8, 1},
                 {9, 2, 7, 2}, {9, 2, 1, 1}, {5, 0, 2, 0}, {1, -1, 1, 1}, {1, -1, 5, 3}}; // older versions stored -1
    // The user may edit the sum, the elements or both, and each table keeps its own change. The
    // sum normally ignores a change made among the elements only, except for a quantity set to 0,
    // which reaches it.
    for (const auto& [inTotal, inElements] : {std::pair(true, true), {true, false}, {false, true}})
        for (const auto& [before, set, now, due] : cases) {
            SCOPED_TRACE(testing::Message() << before << " set to " << set << ", now " << now << ' ' << inTotal);
            Order = NewOrder(*Engine);
            TFereastraUsa& window = PutSash(AddFixedWindow(*Order, 700, 1000, before), 350, 500, mdOBD);
            Run();
            TDataSet &total = *Order->FConsum, &elements = *Order->FConsumElement;
            const QString handles = u"CodSimplu='MNA'"_s;
            if (inTotal) Change(total, handles, {{u"Cantitate"_s, set}});
            if (inElements) Change(elements, handles, {{u"Cantitate"_s, set}});
            Order->SetConsumulAFostModificat(true);
            window.SetNrBucati(now);
            for (int run = 0; run < 2; ++run) {
                EXPECT_EQ(Run(), u""_s);
                EXPECT_EQ(Sum(elements, handles), inElements ? due : now);
                EXPECT_EQ(Sum(total, handles), inTotal || set == 0 ? due : now);
            }
        }
}

// Ten windows with two sashes. The handles of one sash are lowered, and their sum by more. Then there are fewer windows.
TEST_F(Runs, ASumLoweredByMoreThanItsElementsNeverComesToNothing) {
    // Calculated are 10 for each sash and 20 in all. A sum set to 5 is 15 less: 9 windows give 18
    // - 15 = 3, while 5 windows give 10 - 15, below nothing, so the 5 applies. In the last case
    // the 8 is more than the elements still have, 1 + 2, so the sum is 3.
    const struct {
        int Sash, Total, Now, SashDue, TotalDue;
    } cases[] = {{2, 5, 9, 1, 3}, {2, 5, 5, 2, 5}, {2, 4, 5, 2, 4}, {1, 8, 2, 1, 3}};
    for (const auto& [sash, total, now, sashDue, totalDue] : cases) {
        SCOPED_TRACE(testing::Message() << sash << " and " << total << ", now " << now);
        Order = NewOrder(*Engine);
        TFereastraUsa& window = AddTwoPanes(*Order, true);
        window.SetNrBucati(10);
        Run();
        const QString handles = u"CodSimplu='MNA'"_s;
        Change(*Order->FConsum, handles, {{u"Cantitate"_s, total}});
        Change(*Order->FConsumElement, handles + u" AND SubPozitie2='F000R01'"_s, {{u"Cantitate"_s, sash}});
        Order->SetConsumulAFostModificat(true);
        window.SetNrBucati(now);
        for (int run = 0; run < 2; ++run) {
            EXPECT_EQ(Run(), u""_s);
            EXPECT_EQ(Sum(*Order->FConsumElement, handles), sashDue + now);
            EXPECT_EQ(Sum(*Order->FConsum, handles), totalDue);
        }
    }
}

// Of the clamps 8 are calculated for the window, and 12 for an option at the end of the run.
TEST_F(Runs, ASumLoweredByHandIsKeptWithFinalOptionsAndInAnotherColour) {
    Change(Tab.cdsOptiuniSel, u"Cod='Colt intarit'"_s, {{u"FunctiiFinal"_s, u"BucPerArt(K61, 12)"_s}});
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    window.FOptiuniSel.Add(u"Colt intarit"_s);
    Run();
    EXPECT_EQ(Of(u"K61"_s), 20);
    // Only the sums are lowered, not the elements. The clamps go from 8 + 12 to 5, which is less
    // than the final option alone adds, so the reduction has to reach across both sources.
    for (const auto& [code, left] : {std::pair(u"K61"_s, 5), {u"T60"_s, 2}})
        Change(*Order->FConsum, u"CodSimplu='%1'"_s.arg(code), {{u"Cantitate"_s, left}});
    Order->SetConsumulAFostModificat(true);
    Engine->Proprietati()->PropObj().SetObj(&window);
    Engine->Proprietati()->PropObj().SetCuloare({u"Maro"_s});
    for (int run = 0; run < 2; ++run) {
        EXPECT_EQ(Run(), u""_s);
        EXPECT_NEAR(Of(u"K61"_s), 5, 1e-6);
        EXPECT_NEAR(Of(u"T60"_s), 2, 1e-6);
    }
}

// The frames of a panel's first member are taken out of the sum, but not of its elements. Then members get other colours.
TEST_F(Runs, AnArticleTakenOutOfTheSumStaysOutInAnotherColourAndThatOneOnly) {
    // A member of 900 x 1200 takes 4.2 m of frame, with 3 mm at each of the 8 ends 4.224 m, and
    // 4.4352 with losses. The white article is set to 0, so only a second member that was brown at
    // that time may be charged later. Where both were white, both stay out, whatever colours they
    // get.
    const struct {
        const char* Second; // colour of the second member
        std::array<const char*, 2> Colours;
        QString Due;
    } cases[] = {
        {"Maro", {"Maro", "Maro"}, u"T60.08 4.4352"_s},
        {"Maro", {"Alb/Maro", "Maro"}, u"T60.08 4.4352"_s},
        {"Maro", {"Alb/Maro", "Alb/Maro"}, u"T60.18 4.4352"_s},
        {"Alb", {"Maro", "Maro"}, {}},
        {"Alb", {"Maro", "Alb"}, {}},
    };
    for (const auto& [second, colours, due] : cases) {
        SCOPED_TRACE(std::string(second) + ' ' + colours[0] + ' ' + colours[1]);
        Order = NewOrder(*Engine);
        AddPanelOfTwo(*Order, 900, 1200);
        TProprietatiObiect& properties = Engine->Proprietati()->PropObj();
        const auto paint = [&](int member, const char* colour) {
            properties.SetObj(Order->FereastraUsaDupaPozitie(member));
            properties.SetCuloare({QString::fromUtf8(colour)});
        };
        // The second member gets its colour before the run, so that the two frames stand in
        // different rows when the white one is taken out. The colours painted after the edit are
        // the change under test.
        paint(1002, second);
        Run();
        Change(*Order->FConsum, u"Cod_Mag='T60'"_s, {{u"Cantitate"_s, 0}});
        Order->SetConsumulAFostModificat(true);
        for (int member : {0, 1}) paint(1001 + member, colours[member]);
        for (int run = 0; run < 2; ++run) {
            EXPECT_EQ(Run(), u""_s);
            QStringList frames;
            TDataSet& total = *Order->FConsum;
            // Frames of all colours share the simple code T60 and are told apart by Cod_Mag. A row
            // may remain with a quantity of 0, which counts as not there.
            for (total.First(); !total.Eof(); total.Next())
                if (const double metres = CitesteCampFloat(total, u"Cantitate"_s, 0);
                    ValoareCampText(total, u"CodSimplu"_s) == u"T60" && std::abs(metres) > 1e-6)
                    frames += ValoareCampText(total, u"Cod_Mag"_s) + u' ' + QString::number(metres);
            EXPECT_EQ(frames.join(u", "_s), due);
        }
    }
}

// Carried on as a mere difference, the reduction would be too small for the wider window: top and
// bottom grow by 200 mm each, and 0.4 m would be charged. An article set to 0 therefore has to
// stay at 0 whatever its new length.
TEST_F(Runs, AnArticleTakenOutOfTheSumStaysOutOfAWiderWindow) {
    for (const bool alsoItsTop : {false, true}) {
        SCOPED_TRACE(alsoItsTop);
        Order = NewOrder(*Engine);
        TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
        Run();
        Change(*Order->FConsum, u"Cod_Mag='T60'"_s, {{u"Cantitate"_s, 0}});
        // Profile 1 is the top. Taken out among the elements as well, it is missing from their
        // sum, and the total must not fall below 0 because both reductions are applied.
        if (alsoItsTop) Change(*Order->FConsumElement, u"Cod_Mag='T60' AND IDUnicProfil=1"_s, {{u"Cantitate"_s, 0}});
        Order->SetConsumulAFostModificat(true);
        Engine->Proprietati()->PropObj().SetObj(&window);
        Engine->Proprietati()->PropFer().SetTotalWidthAndHeight(1200, 1400);
        for (int run = 0; run < 2; ++run) {
            EXPECT_EQ(Run(), u""_s);
            EXPECT_NEAR(Of(u"T60"_s), 0, 1e-6);
        }
    }
}

// Of a sash 1128 x 954 the left upright is taken out. Then the pane above, which comes first, gets a sash of 1128 x 354.
TEST_F(Runs, APieceTakenOutByHandStaysOutWhenAnotherSashIsAdded) {
    TFereastraUsa& window = AddTransomOverSash(*Order, 1200, 1400, 400);
    Run();
    TDataSet &total = *Order->FConsum, &elements = *Order->FConsumElement;
    // The number of the profile is read before the other sash is added. Both edits need it to name
    // this one upright among the four sides.
    const TProfil& upright = *OpeningAt(window, 600, 900).RamaInCareEste()->PProfilSt();
    const QString sashes = u"CodSimplu='C60'"_s, row = sashes + u" AND IDUnicProfil=%1"_s.arg(upright.IDUnicProfil);
    Change(total, sashes, {{u"Cantitate"_s, Sum(total, sashes) - Sum(elements, row)}});
    Change(elements, row, {{u"Cantitate"_s, 0}});
    Order->SetConsumulAFostModificat(true);
    PutSash(window, 600, 200, mdOBD);
    // Four horizontals of 1128, the one upright of 954 that is left and two new uprights of 354,
    // each 6 mm longer for welding. That is 6.216 m, which must be both charged and cut; only the
    // charged quantity has the losses on top.
    const double metres = 4 * 1.134 + 0.960 + 2 * 0.360; // with what melts at their ends
    for (int run = 0; run < 2; ++run) {
        EXPECT_EQ(Run(), u""_s);
        for (TDataSet* table : {&total, &elements}) EXPECT_NEAR(Sum(*table, sashes), metres * Lossy, 1e-6);
        EXPECT_NEAR(Sum(*Order->FcdsDimDebGen, u"CodP='C60'"_s, u"LungP"_s), metres * 1000, 1e-6);
    }
}

// Of the left side of a fixed window 1000 x 1400 one article is taken out. In another series the steel has another code.
TEST_F(Runs, WhatIsTakenOutOfAPieceIsNeitherChargedNorCut) {
    // The bead gets a link text, so that A60 is cut along with each bead and can be taken out
    // alone. C_otel is not used, so its length is that of the bead.
    Change(Tab.cdsProfile, u"Cod_Mag='G64'"_s, {{u"Functii"_s, u"mlPermlCul(A60, 0)"_s}});
    const struct {
        QString Code;
        // Says which number of the left side names the piece: its bead's for G64 and A60, its own
        // for the steel. It is read from the window of each pass.
        int TProfil::*Piece;
        QString Series, Now, Column, Length;
        // The window less 44 on each side gives beads of 912 and 1312; less 1 at each end it gives
        // steels of 998 and 1398. Without the left side, two horizontals and one upright remain.
        double Metres; // of the three other sides
    } cases[] = {
        {u"G64"_s, &TProfil::IDUnicProfilBagheta, u"Sigma 60"_s, u"G64"_s, u"CodP"_s, u"LungP"_s, 2 * 0.912 + 1.312},
        {u"A60"_s, &TProfil::IDUnicProfilBagheta, u"Sigma 60"_s, u"A60"_s, u"CodP"_s, u"LungP"_s, 2 * 0.912 + 1.312},
        {u"R61"_s, &TProfil::IDUnicProfil, u"Sigma 60"_s, u"R61"_s, u"CodO0"_s, u"LungO"_s, 2 * 0.998 + 1.398},
        {u"R61"_s, &TProfil::IDUnicProfil, u"Sigma 70"_s, u"R71"_s, u"CodO0"_s, u"LungO"_s, 2 * 0.998 + 1.398},
    };
    for (const auto& [code, piece, series, now, column, length, metres] : cases) {
        SCOPED_TRACE(qPrintable(code + u' ' + series));
        Order = NewOrder(*Engine);
        TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
        Run();
        TDataSet &total = *Order->FConsum, &elements = *Order->FConsumElement;
        const QString rows = u"CodSimplu='%1'"_s.arg(code),
                      row = rows + u" AND IDUnicProfil=%1"_s.arg(window.Toc()->PProfilSt()->*piece);
        Change(total, rows, {{u"Cantitate"_s, Sum(total, rows) - Sum(elements, row)}});
        Change(elements, row, {{u"Cantitate"_s, 0}});
        Order->SetConsumulAFostModificat(true);
        Engine->Proprietati()->PropObj().SetObj(&window);
        // In the other series the steel is called R71 instead of R61. What was taken out under the
        // old code must stay out under the new one, both in the quantities and in the list. In the
        // first three cases the series stays the same.
        Engine->Proprietati()->PropObj().SetSerieSubSerie(series, u"Standard"_s);
        for (int run = 0; run < 2; ++run) {
            EXPECT_EQ(Run(), u""_s);
            for (TDataSet* table : {&total, &elements})
                EXPECT_NEAR(Sum(*table, u"CodSimplu='%1'"_s.arg(now)), metres * Lossy, 1e-6);
            double cut = 0;
            TDataSet& pieces = *Order->FcdsDimDebGen;
            for (pieces.First(); !pieces.Eof(); pieces.Next())
                if (ValoareCampText(pieces, column) == now)
                    cut += ValoareCampInt(pieces, u"NrBucati"_s) * CitesteCampFloat(pieces, length, 0) / 1000;
            EXPECT_NEAR(cut, metres, 1e-6);
        }
    }
}

// The tops of window 1 and of a panel's first member, and a steel of window 1, before another window changes the bars and
// those two their colour.
TEST_F(Runs, APieceTakenOutByHandStaysOutWithItsSteelAndThatOneOnly) {
    Change(Tab.cdsProfile, u"Cod_Mag='T60' OR Cod_Mag='R61'"_s,
           {{u"OptiPtConsum"_s, u"X"_s}, {u"LungBara"_s, 6}, {u"LungBara2"_s, QVariant()}});
    // Each side of the frame now brings a steel and a piece of A60 as long as that steel. The
    // latter shows whether something that depends on the steel also goes when the steel does.
    Change(Tab.cdsProfile, u"Cod_Mag='T60'"_s, {{u"Functii"_s, u"Otel(R61)\nmlPermlCul(A60, C_otel)"_s}});
    AddFixedWindow(*Order);
    AddPanelOfTwo(*Order);
    TFereastraUsa& other = AddFixedWindow(*Order);
    EXPECT_EQ(Run(), u""_s);
    TDataSet &total = *Order->FConsum, &elements = *Order->FConsumElement;
    const auto piece = [](const QString& code, int window, int profile = 1) {
        return u"CodSimplu='%1' AND PozitieFerUsa=%2 AND IDUnicProfil=%3"_s.arg(code).arg(window).arg(profile);
    };
    const auto article = [](const QString& code, int position) {
        return u"CodSimplu='%1' AND Pozitie=%2"_s.arg(code).arg(position);
    };
    const auto takeOut = [&](const QString& code, int position, const QString& rows) {
        const QString all = article(code, position);
        // The difference is written into the sum of this position before the element is set to 0.
        // The positions are handled apart, so the third window, which is edited nowhere, must not
        // lose anything.
        Change(total, all, {{u"Cantitate"_s, Sum(total, all) - Sum(elements, rows)}});
        Change(elements, rows, {{u"Cantitate"_s, 0}});
    };
    const int left = Order->FerestreUsi(0)->Toc()->PProfilSt()->IDUnicProfil;
    takeOut(u"T60"_s, 1, piece(u"T60"_s, 1));
    takeOut(u"T60"_s, 2, piece(u"T60"_s, 2001));
    takeOut(u"R61"_s, 1, piece(u"R61"_s, 1, left));
    Order->SetConsumulAFostModificat(true);

    // The number of other windows changes how the pieces fall on the bars. The repeated 5 runs
    // again without any change, and at 6 both edited windows turn brown.
    for (int count : {2, 5, 5, 6, 6}) {
        SCOPED_TRACE(count);
        other.SetNrBucati(count);
        for (int window : {1, 2001}) {
            if (count < 6) continue;
            Engine->Proprietati()->PropObj().SetObj(Order->FereastraUsaDupaPozitie(window));
            Engine->Proprietati()->PropObj().SetCuloare({u"Maro"_s});
        }
        EXPECT_EQ(Run(), u""_s);
        // Only the profile of the two tops was taken out, yet its steel must be gone too and the
        // piece must not be in the cutting list. The top of the panel's other member has the same
        // profile number, so it shows that the window is looked at as well.
        for (const auto& [window, out] : {std::pair(1, true), {2001, true}, {2002, false}, {3, false}}) {
            EXPECT_EQ(Sum(elements, piece(u"T60"_s, window)) == 0, out) << window;
            EXPECT_EQ(Sum(elements, piece(u"R61"_s, window)) == 0, out) << window;
            EXPECT_EQ(Order->FcdsDimDebGen->Locate(u"PozFerUsa;IDUnicProfil"_s, {window, 1}), !out) << window;
        }
        // It does not work the other way round: the steel taken out of the left side leaves its
        // profile in place.
        EXPECT_EQ(Sum(elements, piece(u"R61"_s, 1, left)), 0);
        EXPECT_GT(Sum(elements, piece(u"T60"_s, 1, left)), 0);
        for (const QString& code : {u"T60"_s, u"R61"_s}) {
            for (int position : {1, 2, 3})
                EXPECT_NEAR(Sum(total, article(code, position)), Sum(elements, article(code, position)), 1e-3);
            const double bars = Of(code) / 6; // the bars that are cut are charged whole
            EXPECT_NEAR(bars, std::round(bars), 1e-6) << qPrintable(code);
        }
        // What is as long as the steel goes with it.
        double cut = 0;
        TDataSet& pieces = *Order->FcdsDimDebGen;
        for (pieces.First(); !pieces.Eof(); pieces.Next())
            if (ValoareCampText(pieces, u"CodP"_s) == u"A60")
                cut += ValoareCampInt(pieces, u"NrBucati"_s) * CitesteCampFloat(pieces, u"LungP"_s, 0) / 1000;
        EXPECT_NEAR(Of(u"A60"_s), cut * Lossy, 1e-6);
    }
}

TEST_F(Runs, ACurrencyWithoutARateIsNamed) {
    AddFixedWindow(*Order);
    for (const QVariant& rate : {QVariant(0), QVariant()}) {
        // The order's own rates are emptied so that the changed ones of the catalogue are
        // borrowed. A rate of 0 and a missing one must both be named, and neither may stop the
        // calculation of the price.
        Order->FTabelValute->EmptyDataSet();
        Change(Tab.cdsValutaEx, u"Denumire='EUR'"_s, {{u"Valoare"_s, rate}});
        EXPECT_HAS(Run(), u"T60 Toc 60, Alb: Nu Există EUR în tabelul de valută!"_s);
        EXPECT_GT(Order->PretFaraTVA(), 0);
    }
}

TEST_F(Runs, TheDaysRatesAreTakenWhenTheSettingSaysSo) {
    TTestHttpServer bank([](const QByteArray&) {
        // The answer is dated today, with a rate of 4.9 for the euro. The local settings lead the
        // request to this server, so the test needs no outside connection.
        const QByteArray today = FormatDateTime(u"yyyy-mm-dd"_s, TDateTime::Now()).toUtf8();
        return TTestHttpServer::Response("200 OK", "<DataSet><Body><Cube date='" + today +
                                                       "'><Rate currency='EUR'>4.9</Rate></Cube></Body></DataSet>");
    });
    WriteBytes(Engine.Plant().Root() + u"Local.INI"_s, "[CursBNR]\nURL=" + bank.Url().toUtf8());
    AddFixedWindow(*Order);
    Run();
    EXPECT_EQ(Of(u"AR"_s, u"PretCuTaxe"_s), Euro);
    // Without the setting the source of the day's rates is not even asked.
    EXPECT_TRUE(bank.Requests().empty());

    Settings.ConsumSiOferta_cbxFolosesteCursValutarCurentLaCalcConsum = true;
    EXPECT_EQ(Run(), u""_s);
    EXPECT_DOUBLE_EQ(Of(u"AR"_s, u"PretCuTaxe"_s), 4.9);
}

// Writes down the ranges, steps and ends of the operations that bear the consumption's title.
struct TProgressLog : IGenericProgressBar {
    // The title comes before the range. Operations with another title leave the flag off, so their
    // calls are not written down.
    void SetTitlePB(const QString& title) override { Ours = title == u"Calculare consum"; }
    void SetAndShowPB(int, int last, int, int) override { Note(QString::number(last)); }
    void StepItPB() override { Note(u"+"_s); }
    // The end is noted first, because Note writes only while the flag is set. Afterwards the next
    // operation has to give its title again to be recorded.
    void HidePB() override { Note(u"."_s), Ours = false; }
    void Note(const QString& text) { Text += Ours ? text : QString(); }

    QString Text;
    bool Ours = false;
};

TEST(Progress, CountsPositionsAndOrdersAndEndsAlsoAfterAFailure) {
    const TTestPlant plant;
    TProgressLog positions, orders;
    TNVTrsEngineV2 translation(plant.Programs() + u"Translation"_s, u"Romana"_s);
    // The engine gets two bars: the first counts the positions of an order, the last argument
    // counts the orders.
    TNVEngine engine(translation, nullptr, &positions, DeterminaCaiNV(u"Date Proba"_s, plant.Root()), true, true,
                     &orders);
    engine.SetDateLoc(std::make_unique<TDateLoc>());
    engine.DateLoc()->Conecteaza(engine);
    engine.SetDateList(std::make_unique<TDateList>());
    engine.DateList()->InitializariLaCreare(engine);
    const auto order = NewOrder(engine);
    AddFixedWindow(*order);
    TFereastraUsa& door = AddDoor(*order);
    TStringTree messages;
    TConsum calculator(&messages, &messages, {}, &engine);
    const auto sum = [&] { calculator.CalculatieConsumInsumat({order.get()}, 1, false, false, mnfuToate); };

    sum();
    EXPECT_EQ(positions.Text + u' ' + orders.Text, u"2++. 1++."_s); // an order is calculated, then added
    // The door loses its table of fittings, on which its calculation then fails with an exception.
    // It is marked as due because otherwise it would not be calculated again.
    door.OchiRadacina()->cdsSetFer_Free();
    door.SetswReConsum(true);
    EXPECT_THROW(sum(), Exception);
    // The second run counts the fixed window, fails on the door and still closes both bars: "2+."
    // for the positions and "1." for the orders, whose only order got no step.
    EXPECT_EQ(positions.Text + u' ' + orders.Text, u"2++.2+. 1++.1."_s);
}

TEST_F(Runs, HiddenWindowsLeaveOnlyAccessories) {
    AddFixedWindow(*Order);
    TPanou& panel = AddPanelOfTwo(*Order);
    AddAccessory(*panel.FAccesorii, u"Cheie"_s, u"buc"_s, 1);
    Order->FAscundeFerUsi = true;
    Run();
    // Of the panel only its key is left, under the panel's own number 2000 and not under one of
    // its members. The single window, which has no accessories, gives no row.
    EXPECT_EQ(Rows(*Order->FConsumElement, u"PozitieFerUsa SubPozitie Cod_Mag"_s), u"2000|A000|CHE#ID0"_s);
    TConsum(&Errors, &Warnings, {}, Engine.get())
        .CalculatieConsumInsumat({Order.get()}, 1, false, false, mnfuNeExclusLaListare);
    EXPECT_EQ(Rows(Engine->DateList()->cdsConsum, u"Cod_Mag Cantitate"_s), u"CHE#ID0|1"_s);
}

TEST_F(Runs, SeveralOrdersGiveOneListAndKeepEachOthersMessages) {
    AddFixedWindow(*Order).FTipScurgere = u"Nicaieri"_s;
    Order->FerestreUsi(0)->FCodTipScurgere.clear();
    const auto approved = NewOrder(*Engine), foreign = NewOrder(*Engine);
    AddFixedWindow(*approved, 1000, 1400, 2).FOptiuniSel.Add(u"Colt intarit"_s);
    approved->FOptiuniSel.Add(u"Uitata"_s);
    // Both are set in one statement: the order is technically approved, and the setting says that
    // messages of such orders are ignored. That silences the unknown option "Uitata", while the
    // messages of the two other orders must still come through.
    approved->Stocat().FDateOferta.EsteAprobataT = Settings.MediuDeLucru_cbxIgnoraMesajeDacaEAprobatTehnic = true;
    foreign->Stocat().FValutaBaza = u"CHF"_s;

    const TConsum::TInsumare result =
        TConsum(&Errors, &Warnings, {}, Engine.get())
            .CalculatieConsumInsumat({Order.get(), foreign.get(), approved.get()}, 2, false, false, mnfuToate);
    const QString errors = Errors.Lines().join(u'\n');
    EXPECT_TRUE(result.swAuFostMesaje);
    EXPECT_EQ(result.ValutaFinala, u"RON"_s);
    EXPECT_HAS(errors, u"Nu există tipul de scurgere: Nicaieri"_s);
    EXPECT_HAS(errors, u"Nu Există CHF în tabelul de valută!"_s);
    EXPECT_FALSE(errors.contains(u"Uitata"_s));
    // One window of the first order and two of the approved one make 3 frames of 4.824 m with
    // their welding, and the list is asked for twice the orders. The order in the foreign currency
    // has no windows and adds nothing.
    EXPECT_NEAR(Sum(Engine->DateList()->cdsConsum, u"Cod_Mag='T60'"_s), 2 * 3 * 4.824 * Lossy, 1e-9);
}

TEST_F(Runs, SavingLearnsWhetherItMayGoOn) {
    // Asks as is done before saving. The same order goes through the possible answers one after
    // another, so each step builds on the state left by the one before.
    const auto ask = [&] { return TConsumHelper::CalculeazaConsumDacaEsteNecesarCuRezultat(*Order, false, false); };
    TFereastraUsa& door = AddDoor(*Order);
    EXPECT_EQ(ask().Rezultat, rccOK);
    EXPECT_GT(door.PretFaraTVA(), 0);

    Order->SetValutaBaza(u"CHF"_s);
    EXPECT_EQ(ask().Mesaj, u"Nu Există CHF în tabelul de valută!"_s);
    EXPECT_FALSE(TConsumHelper::CalculeazaConsumDacaEsteNecesar(*Order, false, false));
    // The currency is put back, or the missing rate would hide the answers that follow.
    Order->SetValutaBaza(u"RON"_s);

    Settings.ConsumSiOferta_cbxVerifBlocareSalvare = true;
    // Two settings work together here: one has the dimensions of the series checked, the other
    // lets a violation block saving. The door's profile gets a limit of 500, which the door
    // exceeds.
    Change(Tab.cdsProfile, u"Cod_Mag='U60'"_s, {{u"LatimeMax"_s, 500}});
    Settings.Write_VerifLimiteDimensionale(u"Sigma 60"_s, true);
    EXPECT_EQ(ask().Rezultat, rccSalvareBlocata);

    door.OchiRadacina()->cdsSetFer_Free();
    door.SetswReConsum(true);
    EXPECT_EQ(ask().Rezultat, rccEroare);
    // After the failure the engine, which lives on, must not keep pointing at the element that was
    // being calculated.
    EXPECT_EQ(Engine->Legaturi()->INod, nullptr);
}

TEST_F(Runs, ProfilesLongerThanEveryBarAreWarnedOf) {
    AddFixedWindow(*Order, 1000, 1400);
    // The longest piece of the frame is a little over 1400, too long for the bar of 1.2 m but not
    // for the second one of 1.5 m, so no warning is due. The steel of 1398 does not fit its bar of
    // 1.3 m and is named.
    Change(Tab.cdsProfile, u"Cod_Mag='T60'"_s, {{u"LungBara"_s, 1.2}, {u"LungBara2"_s, 1.5}});
    Change(Tab.cdsProfile, u"Cod_Mag='R61'"_s, {{u"LungBara"_s, 1.3}});
    Run();
    const QString warnings = Warnings.Lines().join(u'\n');
    EXPECT_HAS(warnings, u"Profil mai lung decăt bara (>1300): R61, Armatura 1,5"_s);
    EXPECT_FALSE(warnings.contains(u"T60"_s));
}

// ---- Generated windows ----

void AddRandomPositions(TComandaCFU& order, unsigned seed, int factor) {
    std::mt19937 random(seed);
    // Both bounds are included. The sequence of this generator is laid down by the standard, but
    // that of the library's distributions is not, so the plain remainder gives the same windows on
    // each platform.
    const auto between = [&](int low, int high) { return low + int(random() % unsigned(high - low + 1)); };
    for (int kind = 0; kind < 6; ++kind) {
        // All numbers are drawn for each kind, even those it does not use. The factor takes no
        // part in the drawing, so the same seed gives the same windows for a factor of 1 and of 2,
        // and only the number of pieces differs.
        const int width = between(1000, 1400), height = between(1300, 1700), extra = between(250, 450);
        const int pieces = between(1, 3);
        switch (kind) {
        case 0: AddFixedWindow(order, between(300, 2000), height); break;
        case 1: AddTwoLeaves(order, width, height); break;
        case 2: AddArchedWithMullion(order, width, height, extra - 100); break;
        case 3: AddTransomOverSash(order, width, height, extra); break;
        case 4: AddPanelOfTwo(order, width - 400, height); break;
        default: AddDoor(order, width - 250, height + 650);
        }
        order.ObjUltimaPozitie()->SetNrBucati(pieces * factor);
    }
}

// The value of each position's and article's rows.
std::map<QString, double> Totals(TDataSet& table, bool priced) {
    std::map<QString, double> totals;
    // A missing quantity or price is read as NAN instead of 0. It spoils the sum of its article
    // and makes the comparisons fail, where a 0 would pass unnoticed.
    for (table.First(); !table.Eof(); table.Next())
        totals[Row(table, u"Pozitie OrdineCat Cod_Mag"_s)] +=
            CitesteCampFloat(table, u"Cantitate"_s, NAN) * (priced ? CitesteCampFloat(table, u"PretCuTaxe"_s, NAN) : 1);
    return totals;
}

void ExpectTimes(const std::map<QString, double>& found, double factor, const std::map<QString, double>& base) {
    // The sizes have to agree first. After that, an article that is missing has another in its
    // place, and at() throws on it instead of comparing with an empty value.
    ASSERT_EQ(found.size(), base.size());
    for (const auto& [article, value] : base)
        EXPECT_NEAR(found.at(article), factor * value, 1e-6) << qPrintable(article);
}

TEST_F(Runs, OnAnyWindowElementsAddUpPiecesMultiplyAndASecondRunGivesTheSame) {
    for (unsigned seed = 1; seed <= 4; ++seed) {
        SCOPED_TRACE(seed);
        Order = NewOrder(*Engine);
        AddRandomPositions(*Order, seed, 1);
        ASSERT_EQ(Run(), u""_s);
        const std::map<QString, double> quantities = Totals(*Order->FConsum, false);
        for (const auto& [article, quantity] : quantities) EXPECT_GT(quantity, 0) << qPrintable(article);
        // The elements of each position and article must add up to the row of the sums, with a
        // factor of 1.
        ExpectTimes(Totals(*Order->FConsumElement, false), 1, quantities);

        // The set "Standard" adds nothing, so the order is worth what its rows are.
        double rows = 0, positions = 0;
        for (const auto& [article, value] : Totals(*Order->FConsum, true)) rows += value;
        for (TObjComanda* position : Order->ListaObjComanda()) positions += position->PretFaraTVA();
        EXPECT_NEAR(positions, rows, 0.05);
        EXPECT_NEAR(Order->PretFaraTVA(), positions, 0.05);

        // The snapshot is taken before the second run overwrites both tables. It covers all
        // columns, so texts and prices must be repeated too, not only the quantities.
        const QString first = AllFields(*Order->FConsum) + AllFields(*Order->FConsumElement);
        Run();
        EXPECT_TRUE(AllFields(*Order->FConsum) + AllFields(*Order->FConsumElement) == first);

        Order = NewOrder(*Engine);
        // The same seed gives the same six positions with twice the pieces. All quantities must
        // double exactly, which holds because no article here is rounded up to packs or whole
        // bars.
        AddRandomPositions(*Order, seed, 2);
        Run();
        ExpectTimes(Totals(*Order->FConsum, false), 2, quantities);
    }
}

// ---- The catalogue is outside input ----

struct TFault {
    // A pointer to the member of the catalogue, so that one loop can damage whichever table the
    // fault belongs to.
    TCNCClientDataSet TBazaDateCDS::*Table;
    QString Filter, Field;
    QVariant Value;
    // Only a part of the expected text: the messages of the run have to contain it and may say
    // more.
    QString Message;
};

TEST_F(Runs, EveryFaultOfTheCatalogueIsNamed) {
    using T = TBazaDateCDS;
    const QString frame = u"Cod_Mag='T60'"_s, glass = u"Denumire='24 Clar'"_s, shutter = u"Denumire='Rulou'"_s;
    const TFault faults[] = {
        {&T::cdsProfile, frame, u"Cod_Mag"_s, u"X"_s, u"T60 Alb Toc 60 nu există în baza de date"_s},
        {&T::cdsProfile, u"Cod_Mag='R61'"_s, u"Functii"_s, u"Otel(R61)"_s, u"R61"_s},
        {&T::cdsProfile, frame, u"Functii"_s, u"BucPerml(K63, 0)"_s, u"T60"_s},
        {&T::cdsProfile, frame, u"Functii"_s, u"Stricata()"_s, u"Stricata"_s},
        {&T::cdsProfile, u"Cod_Mag='G64'"_s, u"Cod_Mag"_s, u"X"_s, u"Nu Există Șipca: G64 Alb"_s},
        {&T::cdsProfile, u"Cod_Mag='Q61'"_s, u"Cod_Mag"_s, u"X"_s, u"Nu Există Garnitură: Q61"_s},
        {&T::cdsProfile, u"Cod_Mag='K61'"_s, u"Cod_Mag"_s, u"X"_s, u"Nu Există Adaptor Cloț: K61"_s},
        {&T::cdsProfilePreturi, frame, u"Cod_Mag"_s, u"X"_s, u"T60"_s},
        {&T::cdsProfilePreturi, frame, u"ProcentPierdere"_s, -100, u"T60"_s},
        {&T::cdsProfilePreturi, frame, u"Valuta"_s, u"USD"_s, u"T60 Toc 60, Alb: Nu Există USD"_s},
        {&T::cdsCulori, u"Culoare='Alb'"_s, u"Culoare"_s, u"X"_s, u"Nu există culoarea \"Alb\"!"_s},
        {&T::cdsTipuriUmplutura, glass, u"Denumire"_s, u"X"_s, u"Nu există termopanul: 24 Clar"_s},
        {&T::cdsTipuriUmplutura, glass, u"Gaz"_s, u"KR"_s, u"Nu există în tabelul de straturi: KR"_s},
        {&T::cdsTipuriUmplutura, glass, u"CodScriptPret"_s, u"SP9"_s, u"Nu există scriptul: SP9"_s},
        {&T::cdsArticoleFeronerie, u"Cod_Mag='COL'"_s, u"CodManoperaFer"_s, u"M99"_s, u"Coltar: Manopera 'M99'"_s},
        {&T::cdsManoperaMontaj, u"Cod_Mag='M22'"_s, u"Cod_Mag"_s, u"X"_s, u"Manopera 'M22' nu este definită"_s},
        {&T::cdsMontaj, u"TipMontaj='Cu montaj'"_s, u"TipMontaj"_s, u"X"_s, u"Nu există tipul de montaj: Cu montaj"_s},
        {&T::cdsAccesorii, shutter, u"Denumire"_s, u"X"_s, u"În lista de accesorii nu există \"Rulou\""_s},
        {&T::cdsAccesorii, shutter, u"ScriptConsDeb"_s, u"begin\nStrToInt('x');\nend."_s, u"(at 2:"_s},
        {&T::cdsAccesorii, shutter, u"ScriptConsDeb"_s, u"begin NV_AddItem('NU', 1); end."_s, u"codul: 'NU'"_s},
        {&T::cdsAccesorii, shutter, u"UM"_s, u"ex"_s, u"Expresie eronată la \"Rulou\""_s},
        {&T::cdsAccesorii, shutter, u"UM"_s, u"tabel"_s, u"Eroare în tabel la Rulou (1200x1400) 1"_s},
        {&T::cdsAccesorii, shutter, u"CodFormarePret"_s, u"NU"_s, u"cod formare preț \"NU\""_s}};

    // One window with a transom, a sash, glass and a shutter makes use of all the entries that are
    // damaged below. A fault in something the window does not use would raise no message.
    TFereastraUsa& window = AddTransomOverSash(*Order);
    AddAccessory(*window.FAccesorii, u"Rulou"_s, u"script"_s, 1, 1200, 1400);
    EXPECT_HAS(Run(), u"LAM Lamela"_s); // its script divides by the step, which it has not been given
    window.FAccesorii->PAccesoriu(0)->ScriptParams = {{u"Pas"_s, 50}};
    // Without this clean run a message could come from the bench instead of the fault.
    ASSERT_EQ(Run(), u""_s);
    for (const TFault& fault : faults) {
        SCOPED_TRACE(qUtf8Printable(fault.Filter + u' ' + fault.Field));
        // Only the first name is a reference, to the table of the catalogue. The second is a table
        // of its own, which holds the sound rows until they are copied back at the end of the
        // pass.
        TKSClientDataSet &table = Tab.*fault.Table, sound;
        CopiazaDateCDS(sound, table);
        Change(table, fault.Filter, {{fault.Field, fault.Value}});
        const QString messages = Run();
        EXPECT_HAS(messages, fault.Message);
        // Naming the fault is not enough. With a loss of -100 percent or a missing price the order
        // must still have a finite price.
        EXPECT_TRUE(std::isfinite(Order->PretFaraTVA()));
        CopiazaDateCDS(table, sound);
    }
    // Shows that the tables were restored and that no fault left anything behind in the engine.
    EXPECT_EQ(Run(), u""_s);

    window.FSerieProfile = u"Sigma 99"_s;
    EXPECT_HAS(Run(), u"Nu Există seria de profile Sigma 99"_s);
}

TEST_F(Runs, ScriptsThatNeverEndAreStoppedAndNamed) {
    // The script hangs only above a width of 1000. The first window is exactly 1000 wide and lets
    // it end, so the same text serves for the good run and for the endless one.
    const QString endless = u"begin if Width > 1000 then\nwhile True do; end."_s;
    Change(Tab.cdsAccesorii, u"Denumire='Rulou'"_s, {{u"ScriptConsDeb"_s, endless}});
    Change(Tab.cdsScriptPretTermopan, u"Cod='SP1'"_s, {{u"Script"_s, endless}});
    Change(Tab.cdsTipuriUmplutura, u"Denumire='24 Clar'"_s, {{u"CodScriptPret"_s, u"SP1"_s}});
    AddFixedWindow(*Order, 1000, 1400);
    ASSERT_EQ(Run(), u""_s);
    // The scripts of accessories and those of glass prices run in two engines, and each needs its
    // own limit. 1000 steps end the loop at once.
    Engine->ScriptAcc()->ScriptEng().SetLimits({.Steps = 1000});
    Engine->ScriptTerm()->ScriptEng()->SetLimits({.Steps = 1000});
    TAccesorii& list = *AddFixedWindow(*Order, 1200, 1400).FAccesorii;
    const TAccesoriu& shutter = AddAccessory(list, u"Rulou"_s, u"script"_s, 1, 1200, 1400);

    const QString errors = Run();
    // The place 2:1 is the start of the loop, on the second line of the script. The message names
    // the script for the glass and the accessory for the shutter, so the user finds the right
    // text.
    EXPECT_HAS(errors, u"Eroare în scriptul SP1: Script stopped: too many steps (2:1)"_s);
    EXPECT_HAS(errors, u"Rulou: Script stopped: too many steps (at 2:1"_s);
    EXPECT_TRUE(shutter.EroriLaCalculareConsDeb);
    // The scripts stopped on the second window do not cost the first one its price.
    EXPECT_GT(Order->FerestreUsi(0)->PretFaraTVA(), 0);
}

} // namespace
