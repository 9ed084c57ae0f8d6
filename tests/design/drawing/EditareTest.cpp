// What drawings add for an editor and for the workshop: edit boxes and the values typed into them, selections, opening
// symbols, hardware, and the sheets of single parts. The drawings go into DXF at 1:10, where their lines can be read.
#include "KSComponents/drawing/NVDXF.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/ListaEditCote.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestEditBox.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <deque>
#include <gtest/gtest.h>

namespace {

using TEntities = std::vector<TEntitateDXF>;

class DesenDeLucru : public testing::Test {
protected:
    DesenDeLucru() {
        SetFabricaEditButtonRight([this](void*) { return &Boxes.emplace_back(); });
        Context.UndoRedo_RetineFerUsaPentruUndo = [this](TFereastraUsa&, const QString&) { ++Remembered; };
        Context.UndoRedo_UndoFerUsa = [](TComandaCFU&, int) { ADD_FAILURE() << "the change was refused"; };
        How.Scara = 0.1;
    }
    ~DesenDeLucru() override { SetFabricaEditButtonRight({}); }

    TEntities Record(const std::function<void(TVCLCanvasEml&)>& draw) {
        TNVDXF drawing;
        TVCLCanvasEml canvas(*Engine->VarNV()->FKSGraphicsGlobal, drawing, 96);
        draw(canvas);
        TEntities entities;
        for (int i = 0; i < drawing.Count(); ++i) entities.push_back(drawing.GetEntity(i));
        return entities;
    }
    TEntities Draw(TFereastraUsa& window) {
        Pool.ReseteazaPosition();
        return Record([&](TVCLCanvasEml& canvas) { window.Deseneaza(canvas, How); });
    }
    static QStringList Texts(const TEntities& entities) {
        QStringList texts;
        for (const TEntitateDXF& entity : entities)
            if (entity.Tip == tedText) texts << entity.Text;
        return texts;
    }
    std::vector<int> Values() const {
        std::vector<int> values;
        for (int i = 0; i <= Pool.FPosition; ++i) values.push_back(Boxes[i].ValueMM());
        return values;
    }
    void Type(int box, double value, quint16 key = 13) {
        Boxes.at(box).SetValueMM_Double(value);
        Boxes[box].OnKeyDown(Boxes[box], key);
    }

    TTestEngine Engine;
    TVariabile_DefOchiuri& Context = *Engine->VarDefO();
    std::unique_ptr<TComandaCFU> Order = NewOrder(*Engine);
    std::deque<TBox> Boxes;
    TListaEditCote Pool;
    TParametriDesenFerUsa How;
    int Remembered = 0;
};

// The frame shows 64 mm of itself.
TEST_F(DesenDeLucru, BoxesShowTheSelectedOpeningAndChangeTheWindow) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    const int position = window.Pozitie();
    Order->SetPozFereastraUsaSel(position);
    window.SelecteazaRadacina();
    How.DeseneazaCote = TTipDesenCoteFU::Complet, How.EditCote = &Pool, How.Selectie = true;
    Draw(window);
    ASSERT_EQ(Values(), (std::vector{872, 1000, 1272, 1400, 1400, 1000, 1400}));

    Type(6, 1500, 'A');
    EXPECT_EQ(Remembered, 0);
    Type(6, 1500);
    EXPECT_EQ(Remembered, 1);
    TFereastraUsa& higher = *Order->FereastraUsaDupaPozitie(position);
    EXPECT_NEAR(higher.TotalHeight(), 1500, 1e-6);

    Divide(higher, 500, 700, true, 400);
    TFereastraUsa& divided = *Order->FereastraUsaDupaPozitie(position);
    divided.SetOchiSelectat(&OpeningAt(divided, 200, 700));
    Draw(divided);
    Type(0, Boxes[0].ValueMM_Double() + 50); // the daylight grows, and so the axis moves
    EXPECT_NEAR(OpeningAt(*Order->FereastraUsaDupaPozitie(position), 200, 700).FWidth, 450, 1e-3);
}

TEST_F(DesenDeLucru, TheSelectedBarTellsItsDistancesAndAngle) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    Divide(window, 500, 700, true, 400);
    ASSERT_TRUE(window.VerificaBandouApropiat(400, 700, true));
    Context.swDesenEditareAvansata = Context.swDesenMiscareBandou = true;
    How.EditCote = &Pool, How.Selectie = true;
    Draw(window);
    std::vector<int> values = Values();
    std::ranges::sort(values);
    EXPECT_EQ(values, (std::vector{90, 400, 400, 600, 600}));
}

TEST_F(DesenDeLucru, AHeightTypedAtTheHandleGoesIntoTheSetFromTheRebate) {
    TFereastraUsa& window = AddTransomOverSash(*Order);
    TRama& sash = *window.CcvSort().at(0);
    How.DeseneazaCote = TTipDesenCoteFU::Complet, How.EditCote = &Pool, How.TipDesenCotaManer = dcmDeJos;
    for (const int fromSet : {0, 1}) {
        How.DesenFeronerieDinSet = fromSet;
        const double before = sash.InaltimeManer(cmFaltCcv);
        Draw(window);
        const double rebateAboveBottom = 1400 - sash.Bottom() + sash.PProfilJos()->C_Buza;
        ASSERT_NEAR(Boxes.at(0).ValueMM(), before + rebateAboveBottom, 0.51);
        Type(0, Boxes[0].ValueMM() - 20, 40); // the arrow down takes one more
        EXPECT_NEAR(sash.InaltimeManer(cmFaltCcv), before - 21, 0.51);
    }
}

TEST_F(DesenDeLucru, TheTurnSymbolPointsToTheHandleUnlessAskedOtherwise) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400);
    TRama& sash = *PutSash(window, 500, 700, mdOBD).CcvSort().at(0); // hinged on the right
    const struct {
        bool Inside, ToHinges;
        double Apex;
    } cases[] = {{true, false, sash.Left()}, {false, false, sash.Right()}, {true, true, sash.Right()}};
    for (const auto& [inside, toHinges, apex] : cases) {
        Context.swDesenVedereDinInterior = inside;
        Engine->DefRapoarte()->swDesenDeschideriVarfSpreBalama = toHinges;
        const TEntities lines = Record([&](TVCLCanvasEml& canvas) {
            sash.DeseneazaSimbolDeschidere({canvas, Context, 96, 0, 0, 0.1, 1000}, true, 0);
        });
        ASSERT_EQ(lines.size(), 4u);
        EXPECT_NEAR(lines[0].X2 * 10, apex, 3) << inside << toHinges;
    }
}

TEST_F(DesenDeLucru, AWindowShowsHandleAndHingesOnlyFromInside) {
    TFereastraUsa& window = AddTransomOverSash(*Order);
    const auto hardware = [&](TTipViewSide side) {
        Context.SetTipVedereIntExt(side);
        return Record([&](TVCLCanvasEml& canvas) { window.DeseneazaFeroneriaDinSet(&canvas, 1, 96, 0, 0, 0.1); });
    };
    EXPECT_FALSE(hardware(wsFromInside).empty());
    EXPECT_TRUE(hardware(wsFromOutside).empty());
}

TEST_F(DesenDeLucru, SheetsOfRebateAndGlazingBars) {
    TFereastraUsa& arched = AddArchedWithMullion(*Order);
    const auto rebate = [&](const TOchi& opening) {
        return Record(
            [&](TVCLCanvasEml& canvas) { arched.DeseneazaFormaFalt(canvas, 96, 0, 0, 0.1, 0, opening.FNrOchi); });
    };
    EXPECT_EQ(Texts(rebate(*arched.CcvSort().at(0)->FParinteOchi)).filter(u"r"_s).size(), 1);
    EXPECT_TRUE(rebate(OpeningAt(arched, 900, 900)).empty());

    TFereastraUsa& window = AddFixedWindow(*Order, 1000, 1400); // the glass lies 48 mm inside
    TOchi& pane = *window.OchiRadacina();
    pane.AddSprosuri(u"S20"_s, u"Spros"_s, {}, {}, tsAPLICAT);
    pane.FSprosuri->SetC_Total(10);
    pane.FSprosuri->AddSpros(348, false);
    EXPECT_EQ(Texts(Record([&](TVCLCanvasEml& canvas) {
                  window.DeseneazaSprosuriUmpl(canvas, 96, 0, 0, 0.1, 0, pane.NrUmplutura(), true);
              })),
              (QStringList{u"300"_s, u"604"_s, u"1304"_s}));
}

} // namespace
