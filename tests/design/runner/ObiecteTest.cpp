// The system's own report objects: the sizes that they choose, what they draw, what they leave behind.
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/localdb/DateLoc.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/window/FereastraUsa.h"
#include "design/reports/objects/frxNV_Bare.h"
#include "design/reports/objects/frxNV_Elemente.h"
#include "design/reports/objects/frxNV_Imagini.h"
#include "design/reports/objects/frxNV_ObjImage.h"
#include "platform/report/exports/frxPDFExport.h"
#include "tests/design/runner/Reports.h"
#include "tests/design/support/TestWindows.h"

#include <QPainter>

namespace {

// Builds report views in memory, measures them with CalcHeight, paints them into a picture and
// compares sizes, scales and single pixels with values worked out by hand. Bound ties a view to
// the engine, and On adds the list number of a model object, from which the view finds what to
// draw. Picture measures before it paints, while Drawn paints with the size that is already set.
// Tests that need data bands go through AddReport and Save instead and pick the printed views from
// the prepared pages. The lists and the order belong to the engine of the fixture, so whatever a
// test puts there is seen by the views it draws later.
class Objects : public Reports {
protected:
    // The view finds its engine by a handle written as decimal text. The height of 10 is a marker:
    // where a test expects 10 from CalcHeight, the view has kept the height that it was given.
    template <class T>
    T Bound(double width) const {
        T object;
        object.Width = width, object.Height = 10;
        object.Int_AdrNVEngine = QString::number(Engine->ScriptHandle());
        return object;
    }
    // LocalData starts with the number that AdaugaObj returns for the model object. The rest
    // follows as further fields, each opened by a semicolon, so ";1" puts a 1 in the second field.
    // The number is good until the lists are emptied.
    template <class T>
    T On(TObjComanda& position, const QString& rest = {}, double width = 200) {
        T object = Bound<T>(width);
        object.LocalData = QString::number(Lists.AdaugaObj(&position)) + rest;
        return object;
    }
    // Stretches the object as a band does, and draws it at the top left of a white picture.
    static QImage Picture(TfrxStretcheable& object, bool measure = true) {
        // Measuring also settles the drawn width and scale, so it comes before painting. Pass
        // false to keep a height set by hand, or when the measuring itself is not to run.
        if (measure) object.Height = object.CalcHeight();
        return Drawn(object);
    }
    static QImage Drawn(TfrxView& object) {
        QImage picture(700, 500, QImage::Format_RGB32);
        // 3780 dots per metre are 96 dpi. At scale 1 a report unit is then one pixel, and a
        // millimetre on paper is 3.77953 of them.
        picture.setDotsPerMeterX(3780), picture.setDotsPerMeterY(3780);
        picture.fill(Qt::white);
        QPainter painter(&picture);
        frxDraw(object, painter, 1, 1);
        return picture;
    }

    TDefinitiiRapoarte& Lists = *Engine->DefRapoarte();
    // Orders is a member of the base class and owns the order, so this reference is good until
    // Orders is cleared.
    TComandaCFU& Order = *Orders.emplace_back(NewOrder(*Engine));
};

// The window is 2000 by 1500 mm, and 1:50 is the largest scale expected. A maximum of 2 cm cuts
// the height to 20 mm, which is 75.59 pixels, and the width follows to 100.79. A width of 100
// gives 100 by 75 in the same way. A hidden window keeps the height of 10.
TEST_F(Objects, AWindowTakesItsScaleFromTheRoomThatItHas) {
    TFereastraUsa& window = AddFixedWindow(Order, 2000, 1500);
    const struct {
        double Width, MaxHeight, ExpandWidth;
        bool HideIfOver, HideIfUnder, Printed;
        double DrawnWidth, Height;
    } cases[] = {{200, 8, 0, false, false, true, 151.18, 113.39}, // 40 mm by 30 mm
                 {200, 2, 0, false, false, true, 100.79, 75.59},  {100, 8, 0, false, false, true, 100, 75},
                 {100, 8, 5, true, false, true, 151.18, 113.39}, // the room is 5 cm
                 {200, 8, 3, true, false, false, 113.39, 10},     {200, 8, 5, false, true, false, 151.18, 10},
                 {200, 8, 3, false, true, true, 151.18, 113.39}};
    for (const auto& one : cases) {
        auto object = On<TfrxNV_ObjImage>(window, {}, one.Width);
        object.ImageDimension = TTipDesenCoteFU::Nu;
        object.ImageMaxHeight = one.MaxHeight, object.ImageExpandWidth = one.ExpandWidth;
        // A HideIfOver row passes true to both setters, and the later call must win. The fourth
        // row shows it: 151.18 pixels are less than 5 cm (188.98), which would hide the window
        // under the other rule, as in the sixth row.
        object.SetImageHideIfUnderExpWidth(one.HideIfOver || one.HideIfUnder);
        object.SetImageHideIfOverExpWidth(one.HideIfOver);
        EXPECT_NEAR(object.CalcHeight(), one.Height, 0.01);
        EXPECT_NEAR(object.WidthToPrintImg, one.DrawnWidth, 0.01);
        EXPECT_NEAR(Ink(Picture(object)).width(), one.Printed ? one.DrawnWidth : 0, 2);
    }
}

TEST_F(Objects, AWindowIsDrawnAsItsObjectSaysAndLeavesTheEngineAsItWas) {
    TFereastraUsa& window = AddTwoLeaves(Order);
    auto object = On<TfrxNV_ObjImage>(window, u";x;x;x;1"_s, 400);
    object.ImageDimension = TTipDesenCoteFU::Nu;
    // Taken with the default side, colour and alignment, before the next line changes them. It
    // serves below as the left-aligned picture.
    const QImage inside = Picture(object);
    object.ImageViewSide = wsFromOutside, object.ImageColorPrinting = tlcColor, object.ImageHAlign = ihaRight;
    object.Font.Name = u"Courier New"_s;
    EXPECT_NEAR(Ink(Picture(object)).right(), 400, 1);
    EXPECT_NEAR(Ink(inside).left(), 0, 1);
    // The object has just asked for the outside view, colour and another font. Those settings are
    // shared by the whole engine, so they must be back at their former values once the drawing is
    // done.
    EXPECT_TRUE(Engine->VarDefO()->swDesenVedereDinInterior);
    EXPECT_FALSE(Lists.ListareColor);
    EXPECT_EQ(Lists.FontImplicit.Name, u"Arial"_s);
    EXPECT_EQ(Lists.MARCARE_NrTermopan, -1);

    auto hidden = On<TfrxNV_ObjImage>(window, u";2"_s);
    EXPECT_TRUE(Ink(Picture(hidden)).isEmpty());
    auto withoutPanel = On<TfrxNV_ObjImage>(window);
    // The window stands in no panel, so there is no parent to measure and the height stays at 10.
    withoutPanel.ImageParentPanel = true;
    EXPECT_EQ(withoutPanel.CalcHeight(), 10);

    Lists.GolesteListe(); // a grey cross over the whole object
    EXPECT_EQ(Picture(object, false).pixel(100, 0), 0xFF808080);
    // A live handle of another kind of object draws nothing at all, unlike a lost list number,
    // which gives the cross. Text that is no number throws.
    object.Int_AdrNVEngine = QString::number(Order.ScriptHandle());
    EXPECT_TRUE(Ink(Picture(object, false)).isEmpty());
    object.Int_AdrNVEngine = u"x"_s;
    EXPECT_THROW(Picture(object, false), EConvertError);
}

TEST_F(Objects, AGlassNameIsAsLargeOnPaperAsOnTheScreen) {
    auto object = On<TfrxNV_ObjImage>(AddFixedWindow(Order, 2000, 1500));
    object.Height = object.CalcHeight();
    // Draws the window without and with glass names at the given resolution and measures the area
    // where the two pictures differ. Dividing by the scale, 3.125 at 300 dpi, brings the widths
    // back to one unit so that they can be compared.
    const auto nameWidth = [&](int dpi) { // in pixels of the report
        const double scale = dpi / 96.0;
        QImage drawn[2];
        for (const bool named : {false, true}) {
            QImage& picture = drawn[named] = QImage(QSize(220, 170) * scale, QImage::Format_RGB32);
            picture.setDotsPerMeterX(qRound(dpi / 0.0254)), picture.setDotsPerMeterY(qRound(dpi / 0.0254));
            picture.fill(Qt::white);
            object.ImageShowAllGlassNames = named ? TShowGlassNames::All : TShowGlassNames::None;
            QPainter painter(&picture);
            frxDraw(object, painter, scale, scale);
        }
        QPainter painter(&drawn[1]);
        // The operation inverts the source and XORs it with the target. Equal pixels thus become
        // all ones, which is white, and Ink then finds the names alone.
        painter.setCompositionMode(QPainter::RasterOp_NotSourceXorDestination); // white where both are alike
        painter.drawImage(0, 0, drawn[0]);
        return Ink(drawn[1]).width() / scale;
    };
    EXPECT_GT(nameWidth(96), 30);
    EXPECT_NEAR(nameWidth(300), nameWidth(96), 5);
}

TEST_F(Objects, PagesThatOutliveTheirOrderAreNotExported) {
    ASSERT_NE(Save(Offer(1), u"Oferta"_s).Fisier, QString());
    // This destroys the order of the fixture as well as the saved offer, so Order must not be used
    // after it. The prepared pages remain and still refer to the offer.
    Orders.clear();
    TfrxPDFExport pdf;
    pdf.ShowDialog = false, pdf.FileName = Folder.filePath(u"tarziu.pdf"_s);
    EXPECT_FALSE(Runner.frxReport1().Export(pdf));
    EXPECT_TRUE(Runner.frxReport1().Errors().join(u' ').contains(u"the order has changed"_s));
    // Files lists hidden files too, so this also rules out a partly written file from the refused
    // export.
    EXPECT_EQ(Files(), QStringList{u"doc(1).PDF"_s});
}

TEST_F(Objects, ElementsAreDrawnOnlyWhenTheyAreNoPlainRectangles) {
    TFereastraUsa &plain = AddFixedWindow(Order), &arched = AddArchedWindow(Order, 1200, 1600, 300);
    // The rectangle keeps its height of 10 but draws nothing. Without an opening number in
    // LocalData the height becomes 0, even though the window is arched.
    auto rectangle = On<TfrxNV_GlassShape>(plain, u";1"_s), unnamed = On<TfrxNV_GlassShape>(arched);
    EXPECT_EQ(rectangle.CalcHeight(), 10);
    EXPECT_EQ(unnamed.CalcHeight(), 0);
    EXPECT_EQ(On<TfrxNV_GlassGBar>(arched, u";1"_s).CalcHeight(), 0);
    EXPECT_TRUE(Ink(Picture(rectangle)).isEmpty());

    auto shape = On<TfrxNV_GlassShape>(arched, u";1"_s, 400), bordered = shape;
    bordered.Border = 0.5;
    TOchi& glass = OpeningAt(arched, 600, 1000);
    // The glass is drawn at 1:50, while the room for its dimensions is already in millimetres of
    // paper and is not scaled.
    EXPECT_NEAR(shape.CalcHeight(), (glass.GlassHeight() * 0.02 + glass.GlassHeightCote()) * 3.77953, 1e-6);
    // The border is in centimetres and counts twice in the height: 2 * 5 mm * 3.77953 = 37.80. The
    // drawing itself moves down by one border, 18.9.
    EXPECT_NEAR(bordered.CalcHeight() - shape.CalcHeight(), 37.80, 0.01);
    EXPECT_NEAR(Ink(Picture(bordered)).bottom() - Ink(Picture(shape)).bottom(), 18.9, 1);

    auto narrow = On<TfrxNV_GlassShape>(arched, u";1"_s, 100), low = shape;
    low.MaxHeight = 3;
    // ScaleToPrintImg is a result of CalcHeight. The copy in low still has the scale of shape
    // until it is measured again with its own MaxHeight.
    narrow.CalcHeight(), low.CalcHeight();
    const double beside = glass.GlassWidthCote(), below = glass.GlassHeightCote();
    // 100 pixels are 26.46 mm of paper. The dimension room is taken from that length and also
    // added to the glass size in the divisor. The height limit of 3 cm works the same way, with 30
    // mm.
    EXPECT_NEAR(narrow.ScaleToPrintImg, (100 / 3.77953 - beside) / (glass.GlassWidth() + beside), 1e-9);
    EXPECT_NEAR(low.ScaleToPrintImg, (30 - below) / (glass.GlassHeight() + below), 1e-9);

    TFereastraUsa& withSash = AddArchedWithMullion(Order);
    // The point lies in the glass of the sash. Going up through its frame gives the opening that
    // holds the sash, and the rebate is asked for by the number of that outer opening.
    const auto* sash = static_cast<TOchi*>(OpeningAt(withSash, 300, 1000).ParentFrame()->ParentSquare());
    auto rebate = On<TfrxNV_DesenFalt>(withSash, u";%1"_s.arg(sash->FNrOchi), 400);
    EXPECT_FALSE(Ink(Picture(rebate)).isEmpty());
    EXPECT_NEAR(rebate.ScaleToPrintImg, 0.04, 1e-9);
}

TEST_F(Objects, AMullionWithItsJoints) {
    auto bar = Bound<TfrxNV_JoinPos>(600);
    bar.LungP = 2000, bar.C_TotalP = 60, bar.TipProfil = u"Bandou"_s, bar.Unghi2 = 45; // Unghi1 stays 0, as from Null
    EXPECT_EQ(bar.CalcHeight(), 10);
    // Joints are separated by semicolons and have four fields separated by commas: two positions,
    // an angle and a text that may be empty. The switch and the list together add 20 pixels to the
    // bar, which is 120 * 0.04 * 3.77953 = 18.14 high.
    bar.SwLegaturaT2 = 1, bar.LegT2 = u"500,500,90,;900,900,180,"_s;
    EXPECT_NEAR(bar.CalcHeight(), 120 * 0.04 * 3.77953 + 20, 1e-6);

    // 302 pixels long and 18 high; the slope takes 18 of the top edge.
    const QImage picture = Picture(bar);
    const int top = Ink(picture).top();
    EXPECT_NEAR(Ink(picture.copy(0, top, 700, 1)).left(), 18, 1);
    EXPECT_EQ(Ink(picture).right(), 302);
    // Joints of the second side are measured from the right end: 500 * 0.04 * 3.77953 is about 76.
    // The joint at 900 would begin further left, at about 166, but its angle of 180 keeps it from
    // being drawn.
    EXPECT_NEAR(Ink(picture.copy(0, top + 20, 700, 30)).left(), 302 - 76, 1); // the one mark, with its label

    bar.LungP = 0;
    EXPECT_EQ(bar.CalcHeight(), 0);
}

TEST_F(Objects, JointsOfTheFirstSideAreLabelledAboveTheBar) {
    auto bar = Bound<TfrxNV_JoinPos>(600);
    bar.LungP = 2000, bar.C_TotalP = 60, bar.TipProfil = u"Bandou"_s, bar.Unghi1 = bar.Unghi2 = 90,
    bar.SwLegaturaT1 = 1;
    // Leaves white space over the object, because stacked labels may rise above its top edge and
    // would otherwise be cut off by the picture.
    bar.Top = 50;
    const QRect outline = Ink(Picture(bar));
    // Looks only at the rows above the bar. Their limit comes from the outline drawn before any
    // joint was set, so it is the same for all lists of joints.
    const auto above = [&](const QString& joints) {
        bar.LegT1 = joints;
        return Ink(Picture(bar).copy(0, 0, 700, outline.top()));
    };
    const QRect one = above(u"1000,1000,90,"_s);
    EXPECT_NEAR(one.right(), 151, 2); // label and mark end at 40 mm
    // Two different positions make a longer label. It still ends at its mark, so it grows to the
    // left.
    EXPECT_LT(above(u"1000,1020,90,"_s).left(), one.left() - 20);
    EXPECT_EQ(above(u"1000,1000,90,;1500,1500,45,"_s).top(), one.top());
    // A joint at 1500 is about 76 pixels further on and its label fits on the same row. At 1050 it
    // is less than 8 pixels further on, so the label goes up by five sixths of the room above the
    // bar.
    EXPECT_NEAR(above(u"1000,1000,90,;1050,1050,90,"_s).top(), one.top() - (outline.top() - 50) * 5 / 6.0, 1);

    // The text in the fourth field is drawn below the bar, ending at the same 40 mm.
    bar.LegT1 = u"1000,1000,90,K7"_s;
    EXPECT_NEAR(Ink(Picture(bar).copy(0, outline.bottom() + 1, 700, 30)).right(), 151, 2);
}

TEST_F(Objects, PicturesByNumberAndByFileName) {
    auto& database = Engine->DateLoc()->ucDL;
    database.Execute(u"CREATE TABLE Poze (Nr INTEGER, Fisier VARCHAR(50))"_s);
    // One row for each case: a number and file that exist, a number past the end with a missing
    // file, and a negative number with Null.
    database.Execute(uR"(INSERT INTO Poze VALUES (0, 'Images\Termopan\Mat.png'), (1, 'Images\Nu.png'), (-1, NULL))"_s);
    const QString script = u"begin NV_UniQuery1FR_SetSQL('SELECT * FROM Poze'); end."_s;
    AddReport(u"I"_s, uR"(<TfrxMasterData Name="B" Height="30" DataSetName="UniQuery1FR">
        <TfrxNV_BMPImage Name="N" Width="40" Height="30" DataSetName="UniQuery1FR" DataField="Nr"/>
        <TfrxNV_DbImage Name="F" Width="40" Height="30" DataSetName="UniQuery1FR" DataField="Fisier"/></TfrxMasterData>)"_s,
              script);
    ASSERT_EQ(Save(Offer(1), u"I"_s).Mesaj, QString());
    QImage section(2, 2, QImage::Format_RGB32);
    section.fill(Qt::blue);
    // Set after the report was saved: numbered pictures are looked up when the view is drawn,
    // while a picture by file name is already in the printed view.
    Lists.ListaImaginiBMP = {section};
    for (int row = 0; row < 3; ++row) {
        EXPECT_EQ(Printed<TfrxNV_DbImage>().at(row)->Picture().isNull(), row > 0);
        TfrxView& numbered = *Printed<TfrxNV_BMPImage>().at(row);
        // Printed views keep their place on the page, so they are moved to the corner to make the
        // ink comparable.
        numbered.Left = numbered.Top = 0;
        EXPECT_EQ(Ink(Drawn(numbered)), row == 0 ? QRect(0, 0, 40, 30) : QRect());
    }
}

TEST_F(Objects, AStockBarWithItsPieces) {
    auto bar = Bound<TfrxNV_ProfileOpti>(600);
    bar.ImageScale = 0.05, bar.LungProfil = 6000, bar.C_Total = 300, bar.Int_DataField = 0;
    // Int_DataField is an index into ListaImpartiriOpti. The list is still empty here, which gives
    // a height of 0.
    EXPECT_EQ(bar.CalcHeight(), 0);
    Lists.ListaImpartiriOpti.push_back(
        {.Profile = {{.Lung = 2000, .LungT = 2000, .GrosT = 10, .U1 = 45, .U2 = 45},
                     {.Lung = 2000, .LungT = 2000, .U1 = 90, .U2 = 90, .ExDebInOpti = true}}});
    // At 0.05 the bar would be about 1134 pixels long, more than the width of 600. It is fitted
    // instead: 600 / 6000 is 0.1 pixel per millimetre, so 300 becomes 30.
    EXPECT_NEAR(bar.CalcHeight(), 30 + 20, 1e-6); // a pixel for 10 mm

    const QRgb waste = 0xFFC0C0C0, white = 0xFFFFFFFF, lime = 0xFF00FF00;
    QImage picture = Picture(bar);
    // The first piece covers pixels 0 to 200, and its 45 degree cuts leave waste near both ends,
    // at 5 and 190. The second is lime because of ExDebInOpti and ends near 400, so 500 is waste
    // again.
    for (const auto& [x, colour] : {std::pair(5, waste), {40, white}, {190, waste}, {220, lime}, {500, waste}})
        EXPECT_EQ(picture.pixel(x, 25), colour) << x;

    // With 180 on the second piece the rest of the bar is no longer painted as waste, but the cut
    // corner of the first piece still is.
    Lists.ListaImpartiriOpti[0].Profile[1].U1 = 180;
    picture = Picture(bar);
    EXPECT_EQ(picture.pixel(5, 25), waste);
    EXPECT_EQ(picture.pixel(500, 25), white);
}

TEST_F(Objects, AccessoriesByPictureFileAndByScript) {
    auto file = Bound<TfrxNV_AccImage>(100);
    EXPECT_EQ(file.CalcHeight(), 0);
    file.Int_AccIndex = 7, file.Int_AccScriptImage = true, file.Int_AccDbImage = u"Images\\Termopan\\Mat.png"_s,
    file.Border = 0.2;
    EXPECT_NEAR(file.CalcHeight(), 75.59, 0.01);
    file.Height = 50;
    // The border of 0.2 cm is 7.56 pixels on every side, so the picture starts at 8 and has about
    // 50 - 15 pixels of height left.
    EXPECT_EQ(Ink(Picture(file, false)).topLeft(), QPoint(8, 8));
    EXPECT_EQ(Ink(Picture(file, false)).height(), 34);

    // The roller shutter's script draws its diagonal, 1200 by 1400, which is fitted into 5 cm of height.
    AddReport(u"A"_s, uR"(<TfrxMasterData Name="B" Height="5" Stretched="True" DataSetName="AccesoriiProdus">
                          <TfrxNV_AccImage Name="D" Width="400" Height="5" DataSetName="AccesoriiProdus"/></TfrxMasterData>)"_s,
              u"begin end."_s, {u"CreazaOfertare"_s});
    ASSERT_EQ(Save(Offer(2), u"A"_s).Mesaj, QString());
    TfrxNV_AccImage& shutter = *Printed<TfrxNV_AccImage>().last();
    EXPECT_NEAR(shutter.Height, 188, 1);
    shutter.Left = shutter.Top = 0;
    // 5 cm are about 188 pixels for the 1400 of height, so the 1200 of width take about 161.
    EXPECT_NEAR(Ink(Picture(shutter, false)).width(), 188 * 1200 / 1400, 2);
}

} // namespace
