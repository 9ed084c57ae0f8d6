// The drawings of windows and panels: the figures that they carry, where their parts stand, and the picture files. With
// NV_DRAWINGS naming a folder, the test windows are left there to be looked at.
#include "KSComponents/drawing/NVDXF.h"
#include "design/editing/creation/CreareFerUsa.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/properties/ProprietatiObiect.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/drawing/Plansa.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "platform/graphics/EmfPicture.h"
#include "tests/design/support/ShapedWindow.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <gtest/gtest.h>

namespace {

// Draws windows and panels and checks the result in two ways: as DXF, whose texts and their places
// are read back, and as picture files, which are decoded for their size and pixels. Texts sets the
// side of view, draws at 1:10 and hands the work to TextsOf, which collects the figures. The side
// stays set in the engine afterwards, and later clicks and drags are understood from it. Engine is
// declared before Library and Order, because both are made from it.
class Desen : public testing::Test {
protected:
    // The texts of the position's drawing at 1:10, each with the X of its left end in mm of paper.
    QMultiMap<QString, double> Texts(TObjComanda& position, TTipViewSide side) {
        const TParametriDesen p{.Scara = 0.1, .DeseneazaCote = TTipDesenCoteFU::Complet, .NrLaUmpluturi = true};
        Engine->VarDefO()->SetTipVedereIntExt(side);
        return TextsOf([&](TVCLCanvasEml& canvas) {
            // Panels and windows are drawn by different methods. What is not a panel is taken for
            // a window without a check, so other kinds of position must not be passed.
            if (auto* panel = dynamic_cast<TPanou*>(&position))
                panel->DeseneazaPanou(canvas, {p, false, false});
            else
                static_cast<TFereastraUsa&>(position).Deseneaza(canvas, {p, false, -1, nullptr, {}});
        });
    }

    // A figure may stand in a drawing several times, hence the multimap: its count tells how
    // often, its values where.
    QMultiMap<QString, double> TextsOf(const std::function<void(TVCLCanvasEml&)>& draw) {
        TNVDXF drawing;
        TVCLCanvasEml canvas(*Library.KSGraphicsGlobal(), drawing, 96);
        draw(canvas);
        QMultiMap<QString, double> texts;
        for (int i = 0; i < drawing.Count(); ++i)
            if (const TEntitateDXF& entity = drawing.GetEntity(i); entity.Tip == tedText)
                texts.insert(entity.Text, entity.X1);
        return texts;
    }

    TTestEngine Engine;
    TFunctiiNV& Library = *Engine->FunctiiNV();
    std::unique_ptr<TComandaCFU> Order = NewOrder(*Engine);
};

TEST_F(Desen, ChainsBreakAtBarsAndMembersAndOnlyThenGetATotal) {
    // A single opening has one figure each way. The transom at 400 breaks 1400 into 400 and 1000,
    // and the total is added. The arch of 300 leaves 1300 of 1600, and the mullion halves 1200.
    // Figures that are not listed here are not looked for.
    const std::pair<TObjComanda*, QMap<QString, int>> cases[] = {
        {&AddFixedWindow(*Order, 1000, 1400), {{u"1000"_s, 1}, {u"1400"_s, 1}}},
        {&AddTransomOverSash(*Order, 1200, 1400, 400), {{u"1200"_s, 1}, {u"400"_s, 1}, {u"1000"_s, 1}, {u"1400"_s, 1}}},
        {&AddArchedWithMullion(*Order, 1200, 1600, 300),
         {{u"600"_s, 2}, {u"1200"_s, 1}, {u"300"_s, 1}, {u"1300"_s, 1}, {u"1600"_s, 1}}},
        {&AddPanelOfTwo(*Order, 900, 1200), {{u"900"_s, 2}, {u"1800"_s, 1}, {u"1200"_s, 2}}}};
    for (const auto& [position, figures] : cases)
        for (const QString& figure : figures.keys())
            EXPECT_EQ(Texts(*position, wsFromInside).count(figure), figures[figure])
                << position->Pozitie() << ": " << figure.toStdString();
}

// The frame covers 48 of each side of the glass. The upper right corner is cut out, so that its sides are seen singly.
TEST_F(Desen, AGlassSideHasTheSameFigureAsItsChain) {
    // The right side of the glass is the height less 400 and twice 48: 704.46 and 704.44. Rounded
    // to tenths first, these are 704.5 and 704.4, which give 705 and 704. The figure is expected
    // twice, at the side and in the chain, so both must be rounded alike.
    for (const auto& [height, figure] : {std::pair(1200.46, u"705"_s), {1200.44, u"704"_s}}) {
        TFereastraUsa& window =
            AddShapedWindow(*Order, {{0, 0}, {500, 0}, {500, 400}, {1000, 400}, {1000, height}, {0, height}});
        const auto texts = TextsOf([&](TVCLCanvasEml& canvas) {
            window.DeseneazaFormaNeregUmpl(canvas, 96, 0, 0, 0.1, 0, true, window.OchiRadacina()->NrUmplutura());
        });
        EXPECT_EQ(texts.count(figure), 2) << height;
    }
}

TEST_F(Desen, FromOutsideChainAndFillingsChangeSides) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1200, 1400);
    Divide(window, 600, 700, true, 400);
    const auto inside = Texts(window, wsFromInside), outside = Texts(window, wsFromOutside);
    EXPECT_NEAR(outside.value(u"400"_s) - inside.value(u"400"_s), 80, 0.5); // from 200 to 1000 mm
    // The numbers belong to the panes, so they change places when the window is seen from the
    // other side.
    EXPECT_LT(inside.value(u"1"_s), inside.value(u"2"_s));
    EXPECT_GT(outside.value(u"1"_s), outside.value(u"2"_s));
}

// Its own extensions are 30 wide.
TEST_F(Desen, APanelIsMirroredWithItsExtensions) {
    // Without this setting a panel may not be given extension profiles of its own.
    Engine->SetariNV()->SetariDiverse_cbxPermiteAdaugareaDeProfileSupLaPanou = true;
    TPanou& bare = AddPanelOfTwo(*Order, 900, 1200);
    TPanou& panel = AddPanelOfTwo(*Order, 900, 1200);
    TFereastraUsa& right = *panel.FereastraUsa(1);
    Divide(right, 450, 600, true);
    TProprietatiObiect& property = Engine->Proprietati()->PropObj();
    property.SetObj(&panel);
    for (const auto side : {&TFormaNereg::LaturaSt, &TFormaNereg::LaturaDr})
        ASSERT_TRUE(property.SetProfilAdausToc(u"A60"_s, {}, (panel.FFormaNereg.get()->*side)()->NrLatura(), 1));
    EXPECT_EQ(Texts(panel, wsFromInside).count(u"30"_s), 4); // in the chains of all edges and of the windows

    // In mirrored views the two places of a text add up to the width of the drawing and a constant
    // that comes from the text itself. Subtracting the sum of the bare panel removes the constant:
    // two extensions of 30 leave 6 mm of paper.
    const auto bothViews = [&](TPanou& drawn, const QString& number) {
        return Texts(drawn, wsFromInside).value(number) + Texts(drawn, wsFromOutside).value(number);
    };
    EXPECT_NEAR(bothViews(panel, u"2.1"_s) - bothViews(bare, u"1.1"_s), 2 * 30 / 10, 0.5);

    // The bar lies 30 + 450 from the left edge as seen from outside.
    for (const auto& [x, opening] : {std::pair(460, 450), {500, 0}}) {
        // The right window stands on the left from outside, with its bar at 480. A click at 460
        // falls left of the bar, which is the half that begins at 450 in the window's own measure;
        // one at 500 falls in the half that begins at 0.
        ASSERT_TRUE(panel.SelecteazaOchiInFer(x, 600));
        EXPECT_EQ(panel.FereastraUsaSelectata(), &right);
        EXPECT_NEAR(right.OchiSelectat()->Left(), opening, 0.01) << x;
    }
}

TEST_F(Desen, AClickOrDragCountsFromTheSideOfItsOwnWindow) {
    TCreareFerUsa editor(&*Engine);
    editor.SetariInitiale(*Order, nullptr, tcfuUsa);
    editor.FDimX = 1200, editor.FDimY = 2100;
    TFereastraUsa* door = editor.CreazaFereastraUsa().FerUsa;
    ASSERT_TRUE(door);
    door->FCreataCaFiindCuDeschidereExterior = true;
    Divide(*door, 600, 1000, true);
    TFereastraUsa& other = AddFixedWindow(*Order);
    // Drawing another window leaves the view of that one behind; a click on the door must still be
    // read from the door's own side.
    Texts(other, wsFromInside_DoorDIN);
    ASSERT_TRUE(door->VerificaBandouApropiat(600, 1000, true));
    ASSERT_TRUE(Engine->VarDefO()->ModificaFormaNeregDirect(door, nullptr, true, true, 400, 1000));
    // The bar dropped at 400 is 800 from the door's own left edge, so the opening there is 800
    // wide.
    EXPECT_NEAR(OpeningAt(*door, 100, 1000).FWidth, 800, 0.01);

    Texts(other, wsFromInside_DoorDIN);
    EXPECT_TRUE(door->VerificaBandouApropiat(400, 1000, false));
    EXPECT_FALSE(door->VerificaBandouApropiat(800, 1000, false));
}

TEST_F(Desen, TheMarkedProfileIsGreenOnTheSideFromWhichItIsSeen) {
    TFereastraUsa& window = AddFixedWindow(*Order, 1200, 1400);
    // The border of 10 on both sides leaves 479 pixels for the height of 1400, and so about 411
    // for the width of 1200. The picture shows the window from 10 to 421: the left profile lies at
    // 20 from inside and at 410 from outside, and 430 - x is the opposite one.
    for (const auto& [side, x] : {std::pair(wsFromInside, 20), {wsFromOutside, 410}}) {
        const TImagineFereastra png =
            Library.CreazaImagineFereastraPNG({.Obj = &window,
                                               .IDUnicProfil = window.OchiRadacina()->PProfilSt()->IDUnicProfil,
                                               .Border = 10,
                                               .Width = 500,
                                               .Height = 500,
                                               .TipVedereIntExt = side});
        EXPECT_NEAR(png.Scara, 479.0 / 96 / (1400 / 25.4), 1e-9);
        const QImage picture = QImage::fromData(png.Date);
        EXPECT_EQ(picture.pixelColor(x, 250), QColor(Qt::green));
        EXPECT_NE(picture.pixelColor(430 - x, 250), QColor(Qt::green));
    }
    // Marking a profile and choosing a side hold for the one picture; both must be as before when
    // it is done.
    EXPECT_EQ(Engine->DefRapoarte()->MARCARE_IDUnicProfil, -2);
    EXPECT_EQ(Engine->VarDefO()->TipVedereIntExt(), wsFromInside);
}

TEST_F(Desen, SizesOfPictureFiles) {
    TCerereImagineFereastra request{.Obj = &AddFixedWindow(*Order, 1000, 2000), .Border = 10, .Height = 420};
    // Less the borders, 400 pixels stand for 2000 mm; the width of 1000 takes 200, and 20 for the
    // borders.
    EXPECT_EQ(QImage::fromData(Library.CreazaImagineFereastra(request, u"png"_s, false).Date).size(), QSize(220, 420));
    request.Width = 160, request.Height = 200;
    const QByteArray pcx = Library.CreazaImagineFereastraPCX(request);
    // A header of 128 bytes, then 21 pairs of bytes for each of the 200 rows. In PCX, C1 announces
    // a run of one byte, and the byte itself follows.
    EXPECT_EQ(pcx.size(), 128 + 200 * 21 * 2);
    EXPECT_EQ(pcx.mid(128, 2), "\xC1\x00"_qba); // the top of the frame
}

TEST_F(Desen, APositionWithoutSizeGetsASquarePicture) {
    TPanou empty(&*Engine);
    TCerereImagineFereastra request{.Obj = &empty, .Border = 10, .Height = 420};
    // A panel without windows has no proportions from which the missing width could follow, so it
    // takes the height.
    EXPECT_EQ(QImage::fromData(Library.CreazaImagineFereastra(request, u"png"_s, false).Date).size(), QSize(420, 420));
}

TEST(PozitiiCote, AValueIsComparedOnlyWithTheNextOneOrTheLast) {
    TPozitiiCote breaks{{0, 200, 500}};
    // 199.6 is close to the next value, 200, and 500.4 to the last one, 500, so both are dropped.
    // The value after 200.4 is 500, so it is kept although 200 lies just before it.
    for (double value : {199.6, 500.4, 200.4}) breaks.AdaugaDeparte(value);
    EXPECT_EQ(breaks.Valori, (std::vector<double>{0, 200, 200.4, 500}));
}

TEST_F(Desen, EveryTestWindowMakesItsPictures) {
    TFereastraUsa& arched = AddArchedWithMullion(*Order);
    const std::vector<TObjComanda*> positions{&AddFixedWindow(*Order),     &AddTwoLeaves(*Order),  &arched,
                                              &AddTransomOverSash(*Order), &AddPanelOfTwo(*Order), &AddDoor(*Order)};
    const auto keep = [folder = qEnvironmentVariable("NV_DRAWINGS")](const QImage& picture, const QString& name) {
        // An empty picture has one colour. The conversion is needed for the count, as a picture
        // without a colour table reports none.
        EXPECT_GT(picture.convertToFormat(QImage::Format_Indexed8).colorCount(), 1) << name.toStdString();
        if (!folder.isEmpty()) picture.save(folder + u'/' + name + u".png"_s);
    };
    for (TObjComanda* position : positions)
        for (const TTipViewSide side : {wsFromInside, wsFromOutside}) {
            const TCerereImagineFereastra request{.Obj = position,
                                                  .Border = 5,
                                                  .Width = 440,
                                                  .Height = 440,
                                                  .DeseneazaCote = TTipDesenCoteFU::Complet,
                                                  .NrLaUmpluturi = true,
                                                  .TipDesenCotaManer = dcmDeJos,
                                                  .TipVedereIntExt = side};
            // Side and position number keep the files of one run apart.
            const QString name = u"%1-%2"_s.arg(NumeMembru(side)).arg(position->Pozitie());
            keep(QImage::fromData(Library.CreazaImagineFereastraPNG(request).Date), u"png-"_s + name);
            keep(EmfPicture::Load(Library.CreazaImagineFereastraEMF(request).Date).value().ToImage({440, 440}),
                 u"emf-"_s + name);
        }
    keep(QImage::fromData(
             Library.CreazaImagineTermopanPNG(tdtForma, OpeningAt(arched, 900, 900), 96, 15, 440, 440).Date),
         u"glass"_s);
}

} // namespace
