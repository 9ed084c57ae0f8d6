// The history of a window: its steps, its texts, and when it starts afresh.
#include "design/model/Clonare.h"
#include "design/model/panel/Panou.h"
#include "tests/design/support/TestEditing.h"

namespace {

// Exercises the undo history of a window against real orders, mostly by comparing saved documents.
// A change first hands the window and a caption to the history and only then alters the model, so
// an entry holds the state from before the change; Resize keeps this order. Back and Forward then
// act on the window at position 1 of the current order, which a test may replace while the same
// history lives on.
struct Undoing : testing::Test, TEditing {
    Undoing() { AddTransomOverSash(*Order); }
    void Resize(double width, const QString& caption) {
        Undo.RetineFerUsaPentruUndo(&Window(), caption);
        Bind().SetTotalWidthAndHeight(width, 1400);
    }
    bool Back() { return Undo.UndoFerUsa(Order.get(), 1); }
    bool Forward() { return Undo.RedoFerUsa(Order.get(), 1); }
};

TEST_F(Undoing, GivesBackTheSavedDocumentsInBothDirections) {
    const std::string first = Saved();
    Resize(1300, u"c1"_s);
    const std::string second = Saved();
    Undo.RetineFerUsaPentruUndo(&Window(), u"c2"_s);
    Bind().SetSerieProfile(u"Sigma 70"_s);
    ASSERT_EQ(Window().CodToc(), u"T70"_s) << Errors().toStdString();
    const std::string third = Saved();
    ASSERT_NE(first, second);
    EXPECT_EQ(Undo.Text_Undo(), u"Undo - c2"_s);
    EXPECT_EQ(Undo.Text_Redo(), QString());

    ASSERT_TRUE(Back());
    EXPECT_EQ(Window().CodToc(), u"T60"_s);
    EXPECT_EQ(Undo.Text_Undo(), u"Undo - c1"_s);
    EXPECT_EQ(Undo.Text_Redo(), u"Redo - c2"_s);
    ASSERT_TRUE(Forward());
    EXPECT_EQ(Saved(), third);
    EXPECT_FALSE(Forward());

    // The order keeps its note of the second series, so the way back is compared within the first one.
    Order = NewOrder(Engine);
    AddTransomOverSash(*Order);
    const std::string before = Saved();
    Resize(1300, u"c1"_s);
    const std::string after = Saved();
    // The second round shows that a step survives being undone and redone, and that Back still
    // fails once the single entry is used up.
    for (int round = 0; round < 2; ++round) {
        ASSERT_TRUE(Back());
        EXPECT_EQ(Saved(), before);
        EXPECT_FALSE(Back());
        ASSERT_TRUE(Forward());
        EXPECT_EQ(Saved(), after);
    }
}

TEST_F(Undoing, JoinsChangesWithinASecondButNotAcrossAnUndo) {
    Step = std::chrono::milliseconds(100);
    Resize(1300, u"a"_s);
    Resize(1350, u"b"_s);
    // Both resizes fall into one entry, so Back goes from 1350 straight to 1200, the width before
    // "a", and not to 1300.
    Undo.StergeUltimaFerUsaUndo(); // "b" stored nothing, so "a" stays
    ASSERT_TRUE(Back());
    EXPECT_EQ(Window().Width(), 1200);
    EXPECT_FALSE(Undo.Exista_Undo());

    // A new change after an undo drops what could have been redone.
    Resize(1100, u"c"_s);
    EXPECT_FALSE(Undo.Exista_Redo());
    EXPECT_EQ(Undo.Text_Undo(), u"Undo - c"_s);
}

TEST_F(Undoing, NeverPutsAWindowInThePlaceOfAnother) {
    AddFixedWindow(*Order, 700, 700);
    Resize(1300, u"a"_s);
    // The entry belongs to the first window. Asking for it at position 2 is refused and also
    // empties the history.
    EXPECT_FALSE(Undo.UndoFerUsa(Order.get(), 2));
    EXPECT_FALSE(Undo.Exista_Undo());

    Resize(1250, u"b"_s);
    // The window of width 700 moves up to position 1 and must not receive the state kept for the
    // deleted one.
    Order->StergeFereastra(1);
    EXPECT_FALSE(Back());
    EXPECT_EQ(Window().Width(), 700);

    AddFixedWindow(*Order, 900, 900);
    Resize(750, u"s"_s);
    Order->InterschimbaPozitiaObj(1, 2);
    EXPECT_FALSE(Back());
    EXPECT_EQ(Window().Width(), 900);

    Resize(800, u"c"_s);
    Order.reset();
    EXPECT_FALSE(Undo.Exista_Undo());
}

TEST_F(Undoing, NeverPutsAWindowIntoAnotherPanel) {
    const std::pair<const char*, std::function<void(TPanou&)>> changes[] = {
        {"replaced", [&](TPanou& panel) { Order->SetPanouDupaPozitie(2, CloneazaPanou(panel, &Engine, false)); }},
        {"another colour",
         [&](TPanou& panel) {
             Props.PropObj().SetObj(&panel);
             Props.PropObj().SetCuloare({u"Maro"_s});
         }},
        {"another series",
         [&](TPanou& panel) {
             Props.PropObj().SetObj(&panel);
             Props.PropObj().SetSerieProfile(u"Sigma 70"_s);
         }},
        {"an arch over it",
         [](TPanou& panel) {
             panel.SelecteazaToateFerUsi();
             panel.SeteazaHBolta(200);
         }},
        {"the order in another colour",
         [&](TPanou&) {
             Props.PropOf().SetOferta(Order.get());
             Props.PropOf().SetCuloare({u"Maro"_s});
         }},
    };
    for (const auto& [what, change] : changes) {
        SCOPED_TRACE(what);
        Order = NewOrder(Engine);
        AddFixedWindow(*Order);
        TPanou& panel = AddPanelOfTwo(*Order, 900, 1200);
        Undo.RetineFerUsaPentruUndo(&Window(2001), u"a"_s);
        Bind(2001).SetTotalWidthAndHeight(1000, 1200);
        change(panel);
        // Taken after the panel has changed, so the comparison shows that a refused undo alters
        // nothing at all.
        const std::string after = Saved();
        EXPECT_FALSE(Undo.UndoFerUsa(Order.get(), 2001));
        EXPECT_EQ(Saved(), after);
    }

    // Order is still the one from the last round, with the fixed window at 1 and the panel at 2.
    Resize(1300, u"b"_s);
    Order->SetPanouDupaPozitie(2, CloneazaPanou(*Order->Panouri(0), &Engine, false));
    EXPECT_TRUE(Back()); // the window beside the panel
}

} // namespace
