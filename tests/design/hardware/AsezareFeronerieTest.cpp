// Where hardware articles and their blockers lie on a sash, and what the layout writes into a set's rows.
#include "design/editing/hardware/AsezareFeronerie.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/NameValue.h"
#include "tests/design/support/TestShapes.h"
#include "tests/design/support/TestWindows.h"

namespace {

// In the cases below D comes with articles on ppSus and ppJos and not with those on ppSt and ppDr,
// so the diagonal flip is what lays an article along a horizontal side.
constexpr TFlip X = fltFlipX, Y = fltFlipY, D = fltFlipDiagonal;

// 800 x 1200 from (100, 50), hinges left, the handle on the right, 500 from the bottom.
TFaltCcv Rebate() {
    // The numbers must agree with each other, as nothing here derives one from another: 900 - 100
    // gives the lengths of 800 and 1250 - 50 those of 1200. Lungimi is indexed by side, and its
    // first entry belongs to no side.
    TFaltCcv rebate;
    rebate.Colturi = {{{100, 50}, {100, 1250}, {900, 50}, {900, 1250}}};
    rebate.Lungimi = {0, 800, 800, 1200, 1200};
    rebate.LaturaManer = rebate.LaturaOpusaBalamale = ppDr;
    rebate.LaturaBalamale = rebate.LaturaOpusaManer = ppSt;
    rebate.InaltimeManer = 500;
    rebate.ReferintaManer = u"JosDr"_s;
    rebate.LatimeFereastra = 1100;
    return rebate;
}

// The order is the one that the expected arrays below use: the room ahead of the article, the room
// behind it, then the two ends.
std::array<double, 4> Room(const TArticolAsezat& article) {
    return {article.Cuplare.C1, article.Cuplare.C2, article.Cuplare.Capat1, article.Cuplare.Capat2};
}

// Each case lays out a fresh sash, so no article has taken room and a "Leg" reference starts from
// the bare corner. On ppSus, SusSt at 100 gives x = 100 + 100 = 200, C1 = 800 - 100 = 700 and C2 =
// 100; the ends are 800 and 100 + 150 = 250. Measured from the other end, LatManer has its ends at
// 0 and 800 - 250 = 550.
TEST(AsezareFeronerie, EveryReferenceOnAnEmptySash) {
    struct TCase {
        TPozitieProfilSDSJ Side;
        QString Reference;
        TKSPointD Position;
        TDirAxaX Direction;
        TFlipTypes Flip;
        std::array<double, 4> Room;
    };
    // On ppDr the handle is at y = 1250 - 500 = 750. CotaManerSusSt goes 100 up from there to 650,
    // which leaves 600 to the top and 500 + 100 = 600 to the bottom; CotaManerJosDr goes 100 down
    // to 850, with 400 ahead and 800 behind.
    const TCase cases[] = {
        // 100 from its reference, 150 long
        {ppSus, u"SusSt"_s, {200, 50}, daCeas, {D}, {700, 100, 800, 250}},
        {ppSus, u"LatManer"_s, {800, 50}, daInvCeas, {Y, D}, {700, 100, 0, 550}},
        {ppJos, u"LatBal"_s, {200, 1250}, daInvCeas, {X, D}, {700, 100, 0, 550}},
        {ppSt, u"JosDr"_s, {100, 1150}, daCeas, {Y}, {1100, 100, 1200, 250}},
        {ppDr, u"SusStLeg"_s, {900, 150}, daCeas, {X}, {1100, 0, 1200, 0}},
        {ppJos, u"JosDrLeg"_s, {800, 1250}, daCeas, {X, Y, D}, {700, 0, 800, 0}},
        {ppDr, u"CotaManerSusSt"_s, {900, 650}, daInvCeas, {X, Y}, {600, 600, 0, 1200}},
        {ppDr, u"CotaManerJosDr"_s, {900, 850}, daCeas, {X}, {400, 800, 1200, 0}},
        {ppSus, u"CotaManerJosDr"_s, {300, 50}, daCeas, {Y, D}, {400, 400, 800, 0}},
        {ppDr, u"LatManer"_s, {0, 0}, daCeas, {}, {0, 0, 0, 0}}, // the handle's side is not at an end of itself
    };
    for (const TCase& c : cases) {
        // The reference alone would not name a case, as LatManer comes with two sides.
        SCOPED_TRACE(c.Reference.toStdString() + std::to_string(c.Side));
        const TArticolAsezat article =
            TAsezareFeronerie(Rebate()).PozitioneazaArticol({1, c.Side, c.Reference, 100, 150});
        EXPECT_TRUE(IsAt(article.Pozitie, c.Position.X, c.Position.Y));
        EXPECT_EQ(article.Directie, c.Direction);
        EXPECT_TRUE(article.Brat1.Flip == c.Flip);
        EXPECT_EQ(Room(article), c.Room);
    }
}

// One layout serves all the requests, so their order matters: each result depends on the room that
// the earlier articles took.
TEST(AsezareFeronerie, ArticlesTakeRoomFromTheFollowingOnes) {
    TAsezareFeronerie layout(Rebate());
    // The sixth value is the length of the second leg, which goes round the corner onto ppSus. It
    // takes 120 there, besides the 0.05 + 150 taken on ppDr.
    const TArticolAsezat corner = layout.PozitioneazaArticol({1, ppDr, u"SusSt"_s, 0.05, 150, 120});
    EXPECT_EQ(corner.Brat2.Latura, ppSus);
    EXPECT_TRUE(corner.Brat2.Flip == (TFlipTypes{Y, D}));
    EXPECT_EQ(corner.Cuplare.C2, 800);

    // A linked article starts where the one before it ended: 50 + 0.05 + 150 = 200.05. The
    // fraction shows that the distance of the corner article counts too.
    EXPECT_TRUE(IsAt(layout.PozitioneazaArticol({2, ppDr, u"SusStLeg"_s, 0, 300}).Pozitie, 900, 200.05));
    // From the other end the room reaches only as far as the linked article: 1200 - 450.05 - 0.2 =
    // 749.75.
    EXPECT_NEAR(layout.PozitioneazaArticol({3, ppDr, u"JosDr"_s, 0.2, 900}).Cuplare.C1, 749.75, 1e-9);
    EXPECT_EQ(layout.PozitioneazaArticol({4, ppSus, u"SusSt"_s, 100, 150}).Cuplare.C1, 580); // 120 went to the corner
    // Articles 1 and 4 have taken the top up to 100 + 150 = 250, so 300 - 250 = 50 is left behind
    // this one.
    EXPECT_EQ(layout.PozitioneazaArticol({5, ppSus, u"SusSt"_s, 300, 100, 0, true}).Cuplare.C2, 50);
    // Had it extended forwards, the taken length would be 300 + 100 = 400.
    EXPECT_EQ(layout.FLungLegC[ppSus][0], 300); // an inverted article extends backwards
}

// A positive distance lies on the first leg and a negative one on the second, both measured from
// the corner at (900, 1250): 80.5 gives x = 819.5 on the bottom, -60 gives y = 1190 on the right.
TEST(AsezareFeronerie, BlockersLieOnBothLegs) {
    const TCerereArticol request{7, ppJos, u"JosDr"_s, 0, 300, 300};
    const TArticolAsezat corner = TAsezareFeronerie(Rebate()).PozitioneazaArticol(request);
    EXPECT_TRUE(IsAt({corner.WS1, corner.WS2}, 900, 200));
    // The two lists are matched line by line, whether the lines end in \r\n or \n. The codes set
    // the count, so the fourth distance gives no blocker, while the unreadable third one keeps its
    // place with a zero point.
    const auto blockers =
        TAsezareFeronerie::CalculeazaBlocatori(request, corner, u"80.5\r\n-60\r\nabc\r\n40"_s, u"A\nB\nC"_s);
    ASSERT_EQ(blockers.size(), 3);
    EXPECT_TRUE(IsAt(blockers[0].P, 819.5, 1250));
    EXPECT_TRUE(IsAt(blockers[1].P, 900, 1190));
    EXPECT_EQ(blockers[1].PozLatura, ppDr);
    EXPECT_TRUE(blockers[2].P.IsZero());
}

// Seen in a mirror, the sash has its handle on the left, and all that is measured from one end is measured from the other.
TEST(AsezareFeronerie, TheMirrorImageOfASashHasTheMirrorImageOfItsHardware) {
    // Swapping the sides is enough, as the corners and lengths of this sash are the same in a
    // mirror.
    TFaltCcv mirrored = Rebate();
    std::swap(mirrored.LaturaManer, mirrored.LaturaBalamale);
    std::swap(mirrored.LaturaOpusaManer, mirrored.LaturaOpusaBalamale);
    // A plain reference ignores what is taken at its end: JosDr gives 800 - 100 - 200 = 500. A
    // "Leg" reference adds it: JosDrLeg gives 800 - 120 - 100 - 200 = 380, where 120 is what
    // place() finds taken on the right.
    const struct {
        QString Reference, Mirrored;
        double Blocker; // from the left edge of the rebate: 100 from its reference, then 200 on
    } cases[] = {
        {u"SusSt"_s, u"JosDr"_s, 300},       {u"JosDr"_s, u"SusSt"_s, 500},
        {u"LatManer"_s, u"LatManer"_s, 500}, {u"LatBalLeg"_s, u"LatBalLeg"_s, 100 + 50 + 200},
        {u"JosDrLeg"_s, u"SusStLeg"_s, 380},
    };
    for (TPozitieProfilSDSJ side : {ppSus, ppJos})
        for (const auto& c : cases) {
            SCOPED_TRACE(c.Reference.toStdString() + std::to_string(side));
            const auto place = [&](const TFaltCcv& rebate, const QString& reference, double left, double right) {
                TAsezareFeronerie layout(rebate);
                // Index 0 is the left end and index 1 the right one on both horizontal sides. The
                // mirrored call below therefore passes 120 and 50 in exchanged places.
                layout.FLungLegC[side] = {left, right}; // taken by other articles
                const TCerereArticol request{1, side, reference, 100, 150};
                const TArticolAsezat article = layout.PozitioneazaArticol(request);
                const auto blocker = TAsezareFeronerie::CalculeazaBlocatori(request, article, u"200"_s, u"A"_s).at(0);
                return std::tuple(blocker.P.X - 100, article.Cuplare.C1, article.Cuplare.C2);
            };
            const auto [x, c1, c2] = place(Rebate(), c.Reference, 50, 120);
            EXPECT_NEAR(x, c.Blocker, 1e-9);
            // Only x is turned round, to 800 - x. C1 and C2 are measured from the article and must
            // come out the same.
            EXPECT_EQ(place(mirrored, c.Mirrored, 120, 50), std::tuple(800 - x, c1, c2));
        }
}

// C1 is 240 and C2 is 390. Together they are 630, the 800 of the side less the 170 taken at its
// ends, so the room on both sides of a handle article stops at its neighbours. The ends are 800 -
// 50 = 750 and 120.
TEST(AsezareFeronerie, AnArticleAtTheHandleOfTheBottomSide) {
    TAsezareFeronerie layout(Rebate());
    layout.FLungLegC[ppJos] = {50, 120};
    // The handle is 500 from the right; 50 are taken on the left and 120 on the right.
    EXPECT_EQ(Room(layout.PozitioneazaArticol({3, ppJos, u"CotaManerSusSt"_s, 10, 100})),
              (std::array<double, 4>{800 - 500 - 50 - 10, 500 - 120 + 10, 750, 120}));
}

// The arch rises by 300 over 1200. The lip line lies 8 inside it, so its radius is 742, or 758 when the arch bends inwards.
TEST(AsezareFeronerie, ArticlesFollowAnArch) {
    for (const int direction : {1, -1}) {
        const auto shape = NewShape({{0, 300, 300, direction}, {1200, 300}, {1200, 1600}, {0, 1600}});
        // Half the chord is 600 and the rise 300, so the outer radius is (600² + 300²) / (2 * 300)
        // = 750 and the centre lies 450 from the chord: at y = 750 for an outward arch and at -150
        // for an inward one.
        const double radius = 750 - 8 * direction, centre = 300 + 450 * direction;
        TFaltCcv rebate = Rebate();
        // The rebate holds a plain pointer to the shape, so the shape has to outlive every layout
        // made from it.
        rebate.Forma = shape.get();
        // Distances run along the lip line and not along the chord. The side must have that length
        // for arc / 2 to reach the crown from either end.
        const double arc = rebate.Lungimi[ppSus] = shape->FLatura->LengthProfileC(cpBuza);
        for (const QString& end : {u"SusSt"_s, u"JosDr"_s}) {
            const TCerereArticol request{1, ppSus, end, arc / 2, 100};
            const TArticolAsezat article = TAsezareFeronerie(rebate).PozitioneazaArticol(request);
            // The crown is at y = 750 - 742 = 8 for the outward arch and at -150 + 758 = 608 for
            // the inward one.
            EXPECT_TRUE(IsAt(article.Pozitie, 600, centre - radius * direction));
            const auto blocker = TAsezareFeronerie::CalculeazaBlocatori(request, article, u"371"_s, u"A"_s).at(0);
            // The blocker's distance is an arc length too: on the outward arch 371 / 742 is half a
            // radian from the crown, to the right for SusSt and to the left for JosDr.
            const double turn = 371 / radius;
            EXPECT_TRUE(IsAt(blocker.P, 600 + (end == u"SusSt"_s ? radius : -radius) * std::sin(turn),
                             centre - radius * direction * std::cos(turn)));
        }
    }
}

// A tilt-and-turn sash with its handle on the right, whose set the test fills. Its rebate runs from (56, 56) to
// (944, 1344).
class SetFeronerie : public testing::Test {
protected:
    // The set's table has to exist before AddRow can append to it.
    SetFeronerie() { Opening.Recreaza_FcdsSetFer(); }

    void AddRow(const QString& code, const QString& side, const QString& reference, double distance, double length,
                const std::vector<TNVNameValuePair>& more = {}) {
        TDataSet& set = *Opening.FcdsSetFer;
        set.Append();
        std::vector<TNVNameValuePair> values{{u"Cod"_s, code},      {u"Latura"_s, side},    {u"Referinta"_s, reference},
                                             {u"Cota"_s, distance}, {u"Lungime"_s, length}, {u"Cantitate"_s, 1}};
        // The extra values are written after the common ones, so a test that names a common field
        // again replaces its value.
        values.insert(values.end(), more.begin(), more.end());
        for (const auto& [name, value] : values) set.FieldByName(name).SetValue(value);
        set.Post();
    }

    // Locate moves the table to that row and the field reads from the current row, so read the
    // value before the next call with another code.
    TField& Field(const QString& code, const QString& name) {
        EXPECT_TRUE(Opening.FcdsSetFer->Locate(u"Cod"_s, code));
        return Opening.FcdsSetFer->FieldByName(name);
    }

    // Without a canvas the layout is still worked out and written into the rows, which is all that
    // most of these tests read. The 0 is the explosion, and 25.4 dots per inch make one millimetre
    // one pixel.
    void Run(TVCLCanvasEml* canvas = nullptr, int kind = 1) {
        Layout.DeseneazaSetFeronerie(canvas, 25.4, {}, 1, 1000, 0, 1, kind, *Opening.FRama);
    }

    std::unique_ptr<TComandaCFU> Order = NewOrder(SharedEngine());
    // This refers into Order, so it must be declared after it and not outlive it. Layout below
    // belongs to the shared engine, so what it holds passes from one test to the next.
    TOchi& Opening = *PutSash(AddFixedWindow(*Order, 1000, 1400), 500, 700, mdOBS).OchiRadacina();
    TDesenSetFeronerieDinSET& Layout = *SharedEngine().DesenSetFerDinSET();
};

// The rebate is 888 x 1288. CORNER is entered after LONG but placed before it because of its
// OrdinePozitionare, so LONG finds 150 already taken at the top. OTHERLEAF is passed over: had its
// 900 been placed, LONG would not have 1038 left.
TEST_F(SetFeronerie, OrderedRowsArePlacedFirstAndTheRestIsCutToFit) {
    AddRow(u"LONG"_s, u"Dr"_s, u"JosDr"_s, 100, 1200,
           {{u"UM"_s, u"ML"_s},
            {u"Desen"_s, u"1:SetLength(C1 - 8)"_s},
            {u"CoteBlocatori"_s, u"200\nabc"_s},
            {u"CoduriBlocatori"_s, u"BLK\nBLK"_s}});
    AddRow(u"CORNER"_s, u"Dr"_s, u"SusSt"_s, 0, 150, {{u"OrdinePozitionare"_s, 1}, {u"Lungime2"_s, 120}});
    AddRow(u"FIXED"_s, u"Sus"_s, u"JosDrLeg"_s, 0, 500, {{u"LungimeStabilita"_s, 350}});
    AddRow(u"OTHERLEAF"_s, u"Dr"_s, u"SusSt"_s, 0, 900, {{u"OrdinePozitionare"_s, 0}, {u"CanatInactiv"_s, u"X"_s}});
    Run();

    // The 1200 asked for do not fit, so the article is cut to the room of 1038, and its script
    // then takes 8 off that.
    EXPECT_NEAR(Field(u"LONG"_s, u"LungTaiere1"_s).AsFloat(), 1288 - 150 - 100, 1e-6);
    EXPECT_NEAR(Field(u"LONG"_s, u"LungDinDesen"_s).AsFloat(), 1030, 1e-6);
    // These distances run clockwise, on the right side from the top down. LONG starts 100 above
    // the bottom, at 1288 - 100 = 1188, and ends at 1188 - 1038 = 150, where CORNER begins.
    EXPECT_NEAR(Field(u"LONG"_s, u"X1DirCeasPeFalt"_s).AsFloat(), 1188, 1e-6);
    EXPECT_NEAR(Field(u"LONG"_s, u"X1EndDirCeasPeFalt"_s).AsFloat(), 150, 1e-6);
    // The blocker is 200 above the start of the article: 1344 - 100 - 200 = 1044. The unreadable
    // distance still gets an entry of zeros in the row, but none in outBlocList.
    EXPECT_EQ(Field(u"LONG"_s, u"BlocList"_s).AsString(), u"BLK,4,944,1044;BLK,0,0,0;"_s);
    EXPECT_EQ(Layout.outBlocList.size(), 1);

    // CORNER has neither the unit ML nor a LungimeStabilita, so no cut length is written. FIXED
    // has the latter and gets its 350, though 500 would fit.
    EXPECT_TRUE(Field(u"CORNER"_s, u"LungTaiere1"_s).IsNull());
    EXPECT_EQ(Field(u"CORNER"_s, u"PozProfil2RO"_s).AsString(), u"Sus"_s);
    EXPECT_NEAR(Field(u"CORNER"_s, u"X2EndDirCeasPeFalt"_s).AsFloat(), 888 - 120, 1e-6);
    // FIXED begins where the second leg of CORNER ends on the top side.
    EXPECT_NEAR(Field(u"FIXED"_s, u"PunctX"_s).AsFloat(), 944 - 120, 1e-6);
    EXPECT_EQ(Field(u"FIXED"_s, u"LungTaiere1"_s).AsFloat(), 350);
    EXPECT_TRUE(Field(u"OTHERLEAF"_s, u"C1"_s).IsNull());

    // The rows still name their blockers, but a run for this kind must not leave the list of the
    // run before.
    Run(nullptr, 5);
    EXPECT_TRUE(Layout.outBlocList.empty());
}

// The height comes from the InaltimeManer of the CR row and counts from the bottom of the rebate:
// 1344 - 500 = 844. The distance of CR itself, 1, is not added.
TEST_F(SetFeronerie, HandleHeightIsWrittenInsideTheSash) {
    AddRow(u"CR"_s, u"Dr"_s, u"JosDr"_s, 1, 1000, {{u"TipArticol"_s, u"Cremon"_s}, {u"InaltimeManer"_s, 500}});
    AddRow(u"MN"_s, u"Dr"_s, u"CotaManerSusSt"_s, 77, 0,
           {{u"TipArticol"_s, u"Maner"_s}}); // its own distance is ignored
    Run();
    EXPECT_TRUE(IsAt(Opening.FRama->FPCotaManerDinDesen, 834, 844));
}

// SHOWN starts at y = 56 + 100 = 156 and is drawn 200 long, to 356, so 350 is red and 365 is not.
// The rectangle reaches 20 inwards from x = 944, hence the probe at 934.
TEST_F(SetFeronerie, OnlyArticlesOfThatDrawingAndFaceAreDrawn) {
    const TNVNameValuePair script{u"Desen"_s, u"Brush(red)\nRectangle(0, 0, 20, C1)"_s}, kind1{u"TipDesen1"_s, u"X"_s};
    AddRow(u"SHOWN"_s, u"Dr"_s, u"SusSt"_s, 100, 200, {script, kind1});
    AddRow(u"OUTSIDE"_s, u"St"_s, u"SusSt"_s, 100, 200, {script, kind1, {u"IntExt"_s, u"E"_s}});
    AddRow(u"OTHERKIND"_s, u"Sus"_s, u"SusSt"_s, 100, 200, {script});
    TVCLCanvasEml canvas(*SharedEngine().VarNV()->FKSGraphicsGlobal, QSize(1000, 1400), 96, ldtGdi);
    Run(&canvas);
    const QImage picture = canvas.Imagine();
    EXPECT_EQ(picture.pixelColor(934, 350), QColor(Qt::red));
    // The last two points lie where OUTSIDE and OTHERKIND would have been drawn, each 10 inside
    // its side.
    for (QPoint empty : {QPoint(934, 365), QPoint(66, 250), QPoint(250, 66)})
        EXPECT_EQ(picture.pixelColor(empty), QColor(Qt::white));
}

// LINKED starts at 56 + 20 = 76, over FIRST. In a newer set it would follow FIRST and start at 56
// + 10 + 300 + 20 = 386.
TEST_F(SetFeronerie, InOldSetsLinkedArticlesStartAtTheCorner) {
    AddRow(u"FIRST"_s, u"Dr"_s, u"SusSt"_s, 10, 300);
    AddRow(u"LINKED"_s, u"Dr"_s, u"SusStLeg"_s, 20, 200);
    Opening.FDesenFeronerieV8 = true;
    Run();
    EXPECT_NEAR(Field(u"FIRST"_s, u"C1"_s).AsFloat(), 1278, 1e-6);
    EXPECT_TRUE(Field(u"LINKED"_s, u"C1"_s).IsNull());
    EXPECT_NEAR(Field(u"LINKED"_s, u"PunctY"_s).AsFloat(), 76, 1e-6);
}

// The sash is 928 x 1328 about (500, 700). An explosion of 93 moves (944, 156) by (44.5, -19).
TEST_F(SetFeronerie, ExplosionMovesTheDrawnArticleButNotItsBlockerOrItsRow) {
    const TNVNameValuePair kind1{u"TipDesen1"_s, u"X"_s};
    AddRow(u"BOLT"_s, u"Dr"_s, u"SusSt"_s, 100, 200,
           {{u"Desen"_s, u"Brush(red)\nCircle(0, 0, 5)"_s},
            kind1,
            {u"CoteBlocatori"_s, u"300\n400"_s},
            {u"CoduriBlocatori"_s, u"BLK\nUNKNOWN"_s}});
    // A blocker's drawing is found by its code in this table of the order. UNKNOWN has no row
    // here, so its place at 156 + 400 = 556 stays white.
    TDataSet& details = *Order->FDetaliiBlocatori;
    details.Append();
    for (const auto& [name, value] : {{u"Cod"_s, u"BLK"_s}, {u"Desen"_s, u"Brush(blue)\nCircle(0, 0, 5)"_s}, kind1})
        details.FieldByName(name).SetValue(value);
    details.Post();
    TVCLCanvasEml canvas(*SharedEngine().VarNV()->FKSGraphicsGlobal, QSize(1000, 1400), 96, ldtGdi);
    Layout.DeseneazaSetFeronerie(&canvas, 25.4, {}, 1, 1000, 93, 1, 1, *Opening.FRama);
    const QImage picture = canvas.Imagine();
    EXPECT_EQ(picture.pixelColor(988, 137), QColor(Qt::red));
    // The blocker keeps to the unexploded position, 156 + 300 = 456 at x = 944.
    EXPECT_EQ(picture.pixelColor(944, 456), QColor(Qt::blue));
    EXPECT_EQ(picture.pixelColor(944, 556), QColor(Qt::white));
    EXPECT_NEAR(Field(u"BOLT"_s, u"PunctY"_s).AsFloat(), 156, 1e-6);
}

} // namespace
