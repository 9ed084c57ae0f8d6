// Panels of several windows: a changed one is the same as one drawn afresh, and a refused change leaves it as it was.
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/editing/creation/CreareDupaModel.h"
#include "design/editing/creation/CreareFerUsa.h"
#include "design/editing/creation/CrearePanou.h"
#include "design/editing/creation/CreareProfilLeg.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "tests/design/support/TestEditing.h"

namespace {

// A window of a panel, placed relative to the one before it. Below and Corner describe the
// connection to that one, so they have no effect on the first member.
struct TMember {
    double Width, Height;
    bool Below = false; // under the one before it, not to its right
    int Pieces = 1;
    bool Corner = false; // joined by a corner post
};

// Connecting profiles are 20 thick, corner posts 60.
struct TPlantWithThickProfiles : TTestPlant {
    TPlantWithThickProfiles() {
        // The second character of the code gives the table: I69 is in S60Profile.cds, I79 in
        // S70Profile.cds. The four thicknesses all differ, so a profile of the wrong series or
        // kind shows in the places of the windows.
        for (const auto& [code, thickness] : {std::pair(u"I60"_s, 20), {u"I69"_s, 60}, {u"I70"_s, 30}, {u"I79"_s, 70}})
            ChangeTable(u"S%1Profile.cds"_s.arg(code.mid(1, 1) + u'0'), [&](TKSClientDataSet& table) {
                for (table.First(); !table.Eof(); table.Next())
                    if (ValoareCampText(table, u"Cod_Mag"_s) == code) {
                        table.Edit();
                        PostValues(table, {{u"C_Int"_s, thickness}});
                    }
            });
    }
};

// The engine is shared by the tests of this suite, while each test has orders of its own. Messages
// collect in the engine, so a test that causes errors again and again has to clear them between
// its runs.
class Panels : public testing::Test {
protected:
    static void SetUpTestSuite() {
        Engine = std::make_unique<TTestEngine>(Plant.emplace());
        (*Engine)->SetariNV()->SetariDiverse_cbxPermiteFerMultipleInPanou = true;
        (*Engine)->SetariNV()->SetariDiverse_cbxPermiteAdaugareaDeProfileSupLaPanou = true;
    }
    static void TearDownTestSuite() {
        // The engine works on the plant, so it has to go first.
        Engine.reset();
        Plant.reset();
    }
    static TNVEngine& Eng() { return **Engine; }

    // Builds a panel as a user would: the last window is selected, a connecting profile is put
    // beside or under it, and the next window goes to that profile. The order of these steps
    // matters, since each relies on what the one before has selected or added.
    static TPanou& Draw(TEditing& edit, const std::vector<TMember>& members) {
        TPanou& panel = *TCrearePanou(&Eng(), edit.Order.get()).CreazaPanou().Panou;
        for (const TMember& member : members) {
            if (panel.NrFerestreUsi() > 0) {
                panel.SetPozFereastraUsaSel(panel.FUltimaPozitie);
                TCreareProfilLeg connector(&Eng());
                connector.Initializeaza(&panel, member.Below ? ppORIZONTAL : ppVERTICAL);
                // Without this, the connector stays at the profile that Initializeaza has chosen.
                if (member.Corner) connector.cdsProfilLeg().Locate(u"Tip_Profil"_s, u"Imbinare90"_s);
                // Thrown and not asserted, because the fatal assertions of GoogleTest can't be
                // used in a function that returns a value.
                if (!connector.CreazaProfil()) throw EDesignRefused(u"The connecting profile was refused"_s);
            }
            TCreareFerUsa editor(&Eng());
            editor.SetariInitiale(*edit.Order, &panel, tcfuFereastra);
            editor.FDimX = member.Width, editor.FDimY = member.Height;
            editor.SetNrBuc(member.Pieces);
            if (!editor.CreazaFereastraUsa().FerUsa) throw EDesignRefused(u"The window was refused"_s);
        }
        return panel;
    }

    // Works for a window as well as for a whole panel. On a rectangle, side 0 is the top and side
    // 2 the bottom. The extension is A60, which adds 30.
    static void Extend(TEditing& edit, TObjComanda& position, int side) {
        edit.Props.PropObj().SetObj(&position);
        if (!edit.Props.PropObj().SetProfilAdausToc(u"A60"_s, {}, side, 1))
            throw EDesignRefused(u"The frame extension was refused"_s);
    }

    // "left,top width x height" of the pieces and connecting profiles, and the size of the whole.
    static std::string Places(TPanou& panel) {
        QStringList lines;
        const auto add = [&](TKSPointD place, double width, double height) {
            lines << u"%1,%2 %3 x %4"_s.arg(place.X, 0, 'f', 3)
                         .arg(place.Y, 0, 'f', 3)
                         .arg(width, 0, 'f', 3)
                         .arg(height, 0, 'f', 3);
        };
        const TKSPointD total{panel.TotalWidth(), panel.TotalHeight()}; // also fits the outline to the elements
        // In this first line the total size stands where the others have their place, followed by
        // the size of the outline, so both are compared.
        add(total, panel.FFormaNereg->Width(), panel.FFormaNereg->Height());
        // The pieces of one window share their size, but each has its own place.
        for (TFereastraUsa* window : panel.ListaFerUsi())
            for (int piece = 0; piece < window->NrBucati(); ++piece)
                add({window->GetLeft(piece), window->GetTop(piece)}, window->TotalWidth(), window->TotalHeight());
        for (const auto& profile : panel.FProfileLegatura) add(profile->LeftTop(), profile->Width(), profile->Height());
        return lines.join(u'\n').toStdString();
    }

    // The same with the cutting list and the price.
    static std::string Outcome(TEditing& edit) {
        std::string text = Places(*edit.Order->Panouri(0));
        TStringTree errors, warnings;
        // Marks everything for calculation, so that no consumption or price from before the change
        // is taken over.
        edit.Order->SeteazaSwReconsumLaToateElementele();
        // False is the good outcome of this call.
        EXPECT_FALSE(TConsum(&errors, &warnings, {}, &Eng()).CalculatieConsum(*edit.Order, 1, false));
        TDataSet& rows = *edit.Order->FcdsDimDebGen;
        QStringList pieces;
        for (rows.First(); !rows.Eof(); rows.Next())
            pieces << u"%1 %2 x%3"_s.arg(ValoareCampText(rows, u"CodP"_s))
                          .arg(CitesteCampFloat(rows, u"LungP"_s, 0), 0, 'f', 3)
                          .arg(ValoareCampInt(rows, u"NrBucati"_s));
        // A changed panel may list its pieces in another order than one drawn afresh, and that is
        // no difference.
        pieces.sort();
        return text + '\n' + pieces.join(u'\n').toStdString() + "\nprice " +
               std::to_string(edit.Order->DeterminaValoareComanda(-2));
    }

    static inline std::optional<TPlantWithThickProfiles> Plant;
    static inline std::unique_ptr<TTestEngine> Engine;
};

TEST_F(Panels, AChangedPanelIsTheSameAsOneDrawnAfresh) {
    // Rows, columns and mixtures of both, some with windows of several pieces. The height of 1220
    // is that of two windows of 600 with the 20 of the profile between them, so these columns end
    // level until one member is changed.
    const std::vector<TMember> shapes[] = {
        {{900, 1200}, {900, 1200}},
        {{900, 1200}, {700, 1200}, {800, 1200}},
        {{900, 1200}, {700, 1200}, {800, 1000}, {600, 1200}},
        {{900, 600}, {900, 600, true}, {900, 600, true}},
        {{900, 1220}, {700, 600}, {700, 600, true}},                   // an L lying on its back
        {{900, 600}, {900, 600, true}, {700, 1220}, {700, 500, true}}, // two columns
        {{600, 1200, false, 2}, {700, 1200}},
        {{600, 1200}, {700, 1200, false, 2}, {800, 1200}},
    };
    // Every member of every shape is changed in two ways, once wider and once narrower and higher,
    // with and without extensions. The 24 members give 96 runs, which is why the trace names the
    // shape, the member and the change.
    for (const auto& shape : shapes)
        for (const bool extended : {false, true})
            for (size_t changed = 0; changed < shape.size(); ++changed)
                for (const auto& [wider, higher] : {std::pair(200, 0), {-100, 130}}) {
                    SCOPED_TRACE(testing::Message() << "shape " << &shape - shapes << ", member " << changed << ", "
                                                    << wider << ", " << higher << (extended ? ", extended" : ""));
                    std::vector<TMember> due = shape;
                    due[changed].Width += wider, due[changed].Height += higher;
                    TEditing edit(Eng()), afresh(Eng());
                    // Both panels go through the same steps. One is drawn in the old sizes and
                    // changed later, the other has the new sizes from the start, so the extensions
                    // of the first are already there when it is changed.
                    for (auto& [order, members] : {std::pair(&edit, &shape), {&afresh, &std::as_const(due)}}) {
                        TPanou& panel = Draw(*order, *members);
                        if (!extended) continue;
                        Extend(*order, *panel.FereastraUsa(0), 0);
                        Extend(*order, *panel.FereastraUsa(0), 1);
                        Extend(*order, panel, 3);
                        Extend(*order, panel, 0);
                    }
                    // The windows of the first panel have the positions 1001, 1002 and so on.
                    const int position = 1001 + int(changed);
                    const std::string before = Places(*edit.Order->Panouri(0));
                    // The state has to be kept before the change, as it is what the undo further
                    // down returns to.
                    edit.Undo.RetineFerUsaPentruUndo(&edit.Window(position), {});
                    // The size is that of the frame without its extensions, so the number typed
                    // here and the one drawn afresh mean the same in the extended runs too.
                    edit.Bind(position).SetTotalWidthAndHeight(due[changed].Width, due[changed].Height);
                    ASSERT_EQ(Outcome(edit), Outcome(afresh));

                    const std::string document = edit.Saved();
                    // A width of 0 must be refused with an error and leave the document exactly as
                    // the accepted change made it.
                    edit.Bind(position).SetTotalWidthAndHeight(0, 1200);
                    EXPECT_NE(edit.Errors(), QString());
                    EXPECT_EQ(edit.Saved(), document);
                    // Comes after the refused attempt, so that attempt must not have disturbed the
                    // kept state.
                    ASSERT_TRUE(edit.Undo.UndoFerUsa(edit.Order.get(), position));
                    EXPECT_EQ(Places(*edit.Order->Panouri(0)), before);

                    edit.Props.PropObj().SetObj(&edit.Window(position));
                    // No window has an extension on side 3 yet, as in the extended runs that one
                    // belongs to the panel. Setting it must move something, and removing it with
                    // an empty code must bring back the same places.
                    ASSERT_TRUE(edit.Props.PropObj().SetProfilAdausToc(u"A60"_s, {}, 3, 1));
                    EXPECT_NE(Places(*edit.Order->Panouri(0)), before);
                    ASSERT_TRUE(edit.Props.PropObj().SetProfilAdausToc({}, {}, 3, 1));
                    EXPECT_EQ(Places(*edit.Order->Panouri(0)), before);
                    // The refused width has left an error in the shared engine, which would
                    // otherwise be there in the next run.
                    Eng().VarNV()->ClearMesaje();
                }
}

TEST_F(Panels, AWindowWithAnotherNumberOfPiecesIsLinedUp) {
    // The middle window begins with 2 pieces and gets fewer or more, so the third one has to move
    // to the left or to the right.
    for (const int pieces : {1, 3}) {
        TEditing edit(Eng()), afresh(Eng());
        Draw(edit, {{600, 1200}, {700, 1200, false, 2}, {800, 1200}});
        Draw(afresh, {{600, 1200}, {700, 1200, false, pieces}, {800, 1200}});
        // The extension runs along the whole panel, so it has to follow the new arrangement as
        // well.
        for (TEditing* order : {&edit, &afresh}) Extend(*order, *order->Order->Panouri(0), 3);
        edit.Window(1002).SetNrBucati(pieces);
        EXPECT_EQ(Outcome(edit), Outcome(afresh));
    }
}

// Windows with one opening are not built anew when their outline changes.
TEST_F(Panels, AnOutlineChangedInItsPlaceMovesTheNextWindow) {
    TEditing edit(Eng());
    TPanou& panel = Draw(edit, {{900, 1200}, {900, 1200}});
    TProprietatiFereastra& window = edit.Bind(1001);
    TFormaNereg& outline = *edit.Window(1001).FFormaNereg;
    // The right side is selected before its corner is moved, and the top side before the arch is
    // set.
    outline.SetLaturaSelectata(outline.LaturaDr());
    window.MovePoint(1000, 0); // the upper right corner
    // The first window now ends at 1000 and the profile takes 20.
    EXPECT_EQ(panel.FereastraUsa(1)->GetLeft(0), 1020);
    outline.SetLaturaSelectata(outline.LaturaSus());
    window.SetHBolta(100);
    // The arch raises the first window from 1200 to 1300, and the profile beside it has to grow
    // with it.
    EXPECT_NEAR(panel.GetProfileLegatura(0)->Lungime(), 1300, 0.001);
}

// The third window is moved under the first one by hand. It follows the first one down, and only the second follows it to
// the right.
TEST_F(Panels, AnArrangementByHandFollowsAChangedElement) {
    TEditing edit(Eng());
    TPanou& panel = Draw(edit, {{900, 1200}, {700, 1200}, {800, 500}});
    // Removes the profile between the second and the third window, so that the third can be placed
    // freely. It then lies directly under the first at 1200, with no profile between them.
    panel.StergeProfilLegatura(1);
    panel.FereastraUsa(2)->SetLeft(0, 0);
    panel.FereastraUsa(2)->SetTop(0, 1200);
    edit.Bind(1001).SetTotalWidthAndHeight(1000, 1300);
    // The first window ends at 1000 and the profile at 1020, where the second begins; with its 700
    // that makes 1720. The third starts at 1300, the new lower edge of the first, and its 500 make
    // 1800.
    EXPECT_EQ(Places(panel), "1720.000,1800.000 1720.000 x 1800.000\n"
                             "0.000,0.000 1000.000 x 1300.000\n"
                             "1020.000,0.000 700.000 x 1200.000\n"
                             "0.000,1300.000 800.000 x 500.000\n"
                             "1000.000,0.000 20.000 x 1300.000");
    TCreareProfilLeg connector(&Eng());
    connector.Initializeaza(&panel, ppVERTICAL);
    connector.SetLungime(1300);
    ASSERT_TRUE(connector.cdsProfilLeg().Locate(u"Cod_Mag"_s, u"I69"_s));
    // Exchanging the profile of 20 for the corner post of 60 moves the second window from 1020 to
    // 1060. The third touches just the lower edge of the first and must stay.
    connector.AplicaProfilLa(panel.GetProfileLegatura(0));
    EXPECT_EQ(panel.FereastraUsa(1)->GetLeftTop(0), KSPointD(1060, 0));
    EXPECT_EQ(panel.FereastraUsa(2)->GetLeftTop(0), KSPointD(0, 1300));
}

TEST_F(Panels, ATemplateGivesItsArrangementInAnotherSeries) {
    const std::vector<TMember> shapes[] = {
        {{900, 600}, {900, 600, true}, {900, 600, true}},
        {{900, 1220}, {700, 600}, {700, 600, true}},
        {{900, 1200}, {.Width = 700, .Height = 1200, .Corner = true}, {.Width = 800, .Height = 1200, .Pieces = 2}},
    };
    for (const auto& shape : shapes) {
        SCOPED_TRACE(&shape - shapes);
        // The template stands in an order of Sigma 60, the copy and its reference in orders of
        // Sigma 70. There the connecting profiles are 30 thick, so the places can't simply be
        // copied from the template.
        TEditing models(Eng()), made(Eng()), afresh(Eng());
        models.Order->SetFormePredefCaMacheta(true);
        made.Order = NewOrder(Eng(), u"Sigma 70"_s);
        afresh.Order = NewOrder(Eng(), u"Sigma 70"_s);
        TPanou& model = Draw(models, shape);
        // Outcome doesn't show this value, so it is checked by itself after the copy is made.
        model.GetProfileLegatura(1)->SetIndexFerPtLivrare(2);
        Draw(afresh, shape);
        ASSERT_TRUE(TCreareDupaModel(&Eng(), false)
                        .CreareObjComanda(*made.Order, model, u"Sigma 70"_s, u"Standard"_s, nullptr, false));
        EXPECT_EQ(Outcome(made), Outcome(afresh));
        EXPECT_EQ(made.Order->Panouri(0)->GetProfileLegatura(1)->IndexFerPtLivrare(), 2);

        model.FereastraUsa(2)->SetLeft(0, 3000);      // by hand
        // The shape whose last window has two pieces gets no arch, since an arch over such a
        // window is refused.
        if (model.FereastraUsa(2)->NrBucati() == 1) { // an arch, under which the windows have odd heights
            models.Props.PropObj().SetObj(&model);
            models.Props.PropObj().SetHBolta(250);
        }
        // Needs a new order, as the first copy is still in the old one. The series is now that of
        // the template, so the template itself is the reference, including what was moved by hand.
        made.Order = NewOrder(Eng());
        ASSERT_TRUE(TCreareDupaModel(&Eng(), false)
                        .CreareObjComanda(*made.Order, model, u"Sigma 60"_s, u"Standard"_s, nullptr, false));
        EXPECT_EQ(Outcome(made), Outcome(models));
    }
}

// Four windows of 900 x 600 in two columns, with an extension of 30 under the upper ones.
TEST_F(Panels, AnArchLiesOnTheTopEdge) {
    TEditing edit(Eng());
    // The members 0 and 1 make the left column, 2 and 3 the right one, so the upper windows are 0
    // and 2 and the profile between the columns has the index 1.
    TPanou& panel = Draw(edit, {{900, 600}, {900, 600, true}, {900, 600}, {900, 600, true}});
    for (const int upper : {0, 2}) Extend(edit, *panel.FereastraUsa(upper), 2);
    edit.Props.PropObj().SetObj(&panel);
    edit.Props.PropObj().SetHBolta(300);
    EXPECT_EQ(edit.Errors(), QString());
    // The arch is 300 high over 900 + 20 + 900 = 1820. At 10 beside its middle it has dropped by
    // about 10 * 10 / (2 * 1530) = 0.033.
    const double rise = 299.967; // the windows begin 10 beside the middle of the arch, whose radius is 1530
    // From the top: the arch, the upper window with its extension, the level profile and the lower
    // window. The arch must be added on top and must not be taken from the lower windows.
    EXPECT_NEAR(panel.TotalHeight(), rise + 630 + 20 + 600, 0.001);
    for (const int lower : {1, 3}) {
        EXPECT_EQ(panel.FereastraUsa(lower)->TotalHeight(), 600);
        EXPECT_NEAR(panel.FereastraUsa(lower)->GetTop(0), rise + 650, 0.001);
        EXPECT_NEAR(panel.FereastraUsa(lower - 1)->GetBottom(0), rise + 630, 0.001);
    }
    // This profile stands under the highest point of the arch and so begins at 0. It ends with the
    // upper frame and not with the extension under it.
    EXPECT_NEAR(panel.GetProfileLegatura(1)->Top(), 0, 0.001);
    EXPECT_NEAR(panel.GetProfileLegatura(1)->Bottom(), rise + 600, 0.001);

    TEditing row(Eng());
    TPanou& extended = Draw(row, {{900, 1200}, {900, 1200}});
    for (TFereastraUsa* window : extended.ListaFerUsi())
        for (const int side : {0, 2}) Extend(row, *window, side);
    row.Props.PropObj().SetObj(&extended);
    row.Props.PropObj().SetHBolta(300);
    // In a single row the profile covers the extensions at the top and the bottom too, which makes
    // 1200 + 30 + 30, and it reaches up to the arch.
    EXPECT_NEAR(extended.GetProfileLegatura(0)->Lungime(), rise + 1260, 0.001);

    TEditing twice(Eng());
    TPanou& pieces = Draw(twice, {{600, 1200, false, 2}});
    // An arch over a window of two pieces must be refused with a message, and the document must
    // stay the same.
    const std::string before = twice.Saved();
    twice.Props.PropObj().SetObj(&pieces);
    twice.Props.PropObj().SetHBolta(100);
    EXPECT_TRUE(twice.Errors().endsWith(u"Valoare nepermisă: 2 buc.")) << twice.Errors().toStdString();
    EXPECT_EQ(twice.Saved(), before);
}

TEST_F(Panels, AnExtensionStaysWithTheWindowThatBringsIt) {
    TEditing edit(Eng());
    TPanou& panel = Draw(edit, {{900, 1200}, {700, 1200}, {800, 1200}});
    for (const int side : {0, 1, 2}) Extend(edit, panel, side);
    const auto extensions = panel.FPrSup->ProfileSupLaturi();
    // Each extension is tied to the window with the same index, so that it shows which window the
    // number means after one is deleted.
    for (const int i : {0, 1, 2}) extensions.at(size_t(i))->FIndexFerPtLivrare = i;
    ASSERT_TRUE(panel.StergeFereastra(1002));
    std::vector<int> deliveredWith;
    for (const TProfilSupLatura* extension : extensions) deliveredWith.push_back(extension->FIndexFerPtLivrare);
    // The window of index 1 is gone, so its extension belongs to none and gets -1. The third
    // window has moved up from 2 to 1, and its extension has to follow it.
    EXPECT_EQ(deliveredWith, (std::vector{0, -1, 1}));
}

TEST_F(Panels, AFurtherPieceJoinsTheSelectedOne) {
    TEditing edit(Eng());
    TPanou& panel = Draw(edit, {{600, 1200, false, 2}, {700, 1200}});
    // The first piece reaches from 0 to 600, so this selects piece 0. The point at 900 lies in
    // piece 1 of the same window, which must be added to the selection and not replace it.
    panel.Selecteaza(300, 600, 1);
    panel.SelecteazaFerUsi(900, 600);
    EXPECT_EQ(panel.FFerUsiSel, (TFerUsiSelectate{{1001, 0}, {1001, 1}}));
}

} // namespace
