// The small views: lines, shapes, gradients, check boxes, and those that draw nothing of their own.
#include "platform/data/Field.h"
#include "platform/graphics/ColorQt.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxCheckBoxView.h"
#include "platform/report/objects/frxGradientView.h"
#include "platform/report/objects/frxLineView.h"
#include "platform/report/objects/frxMemoView.h"
#include "platform/report/objects/frxShapeView.h"
#include "platform/report/objects/frxSubreport.h"
#include "platform/report/objects/frxUnprintedView.h"

#include <QPainter>

// ---- Lines

const TfrxClass& TfrxLineView::StaticClass() {
    using T = TfrxLineView;
    // Only the arrows are added here; position and frame properties come through the parent class.
    static const TfrxClass row = frxClass<T, TfrxStretcheable>(
        u"TfrxLineView"_s, {frxProp(u"ArrowStart"_s, &T::ArrowStart), frxProp(u"ArrowEnd"_s, &T::ArrowEnd)});
    return row;
}

void TfrxLineView::Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) {
    BeginDraw(canvas, scaleX, scaleY, offsetX, offsetY);
    const QLineF line(FX, FY, FX1, FY1);
    // Level and upright lines stay sharp without smoothing; slanted ones would show steps.
    canvas.setRenderHint(QPainter::Antialiasing, FX != FX1 && FY != FY1);
    DrawLine(line, Frame);
    // Draws two strokes from the tip, 15 degrees to either side of the given line and 12 units
    // long before scaling. They are solid even when the line itself is dashed, and since they
    // slant, smoothing is switched on.
    const auto arrow = [&](const QLineF& fromTip) {
        canvas.setRenderHint(QPainter::Antialiasing);
        for (double turn : {-15, 15})
            DrawLine(QLineF::fromPolar(12 * scaleX, fromTip.angle() + turn).translated(fromTip.p1()),
                     {Frame.Color, fsSolid, Frame.Width});
    };
    if (ArrowStart) arrow(line);
    // The line is reversed so that it starts at the end point and the strokes lead back along it.
    if (ArrowEnd) arrow({line.p2(), line.p1()});
}

// ---- Shapes

const TfrxClass& TfrxShapeView::StaticClass() {
    using T = TfrxShapeView;
    static const TfrxClass row = frxClass<T, TfrxView>(
        u"TfrxShapeView"_s,
        {frxEnum(u"Shape"_s, u"skRectangle skRoundRectangle skEllipse skTriangle skDiamond skDiagonal1 skDiagonal2"_s,
                 &T::Shape),
         frxProp(u"Curve"_s, &T::Curve)});
    return row;
}

// Fills only the shape itself, so the corners of the box around an ellipse or diamond keep what
// lies beneath.
void TfrxShapeView::Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) {
    BeginDraw(canvas, scaleX, scaleY, offsetX, offsetY);
    const QRectF box = Box();
    const QPointF middle = box.center();
    // A Curve of 2 at scale 1.5 gives a radius of 15. Without a positive Curve it is an eighth of
    // the shorter side: 5 for a box of 80 by 40.
    const double radius = Curve > 0 ? 5.0 * Curve * scaleX : std::min(box.width(), box.height()) / 8;
    canvas.setRenderHint(QPainter::Antialiasing, Shape != skRectangle);
    canvas.setPen(Pen(Frame));
    // A default brush paints nothing, so without a background the inside stays transparent.
    canvas.setBrush(HasBackground() ? QBrush(QColorDinTColor(Color)) : QBrush());
    switch (Shape) {
    case skRectangle: canvas.drawRect(box); break;
    case skRoundRectangle: canvas.drawRoundedRect(box, radius, radius); break;
    case skEllipse: canvas.drawEllipse(box); break;
    case skTriangle:
        canvas.drawPolygon(QPolygonF({{middle.x(), box.top()}, box.bottomRight(), box.bottomLeft()}));
        break;
    case skDiamond:
        canvas.drawPolygon(QPolygonF({{middle.x(), box.top()},
                                      {box.right(), middle.y()},
                                      {middle.x(), box.bottom()},
                                      {box.left(), middle.y()}}));
        break;
    // The first diagonal rises to the right, the second falls. Both are plain lines, so the brush
    // has no effect.
    case skDiagonal1: canvas.drawLine(box.bottomLeft(), box.topRight()); break;
    case skDiagonal2: canvas.drawLine(box.topLeft(), box.bottomRight()); break;
    }
}

// ---- Gradients

const TfrxClass& TfrxGradientView::StaticClass() {
    using T = TfrxGradientView;
    static const TfrxClass row = frxClass<T, TfrxView>(
        u"TfrxGradientView"_s,
        {frxProp(u"BeginColor"_s, &T::BeginColor), frxProp(u"EndColor"_s, &T::EndColor),
         frxEnum(u"Style"_s, u"gsHorizontal gsVertical gsElliptic gsRectangle gsVertCenter gsHorizCenter"_s,
                 &T::Style)});
    return row;
}

// Ever smaller areas of one colour each, which every output can hold.
void TfrxGradientView::Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) {
    // Each step paints over the inner part of the one before, and what stays visible of it is a
    // narrow strip. More steps make finer strips but also more objects in the output.
    constexpr int Steps = 64;
    BeginDraw(canvas, scaleX, scaleY, offsetX, offsetY);
    const QColor begin = QColorDinTColor(BeginColor), end = QColorDinTColor(EndColor);
    // A pen would outline each of the steps.
    canvas.setPen(Qt::NoPen);
    for (int step = 0; step < Steps; ++step) {
        // Dividing by Steps - 1 makes the last step reach the end colour exactly. From 0 to 255,
        // step 0 gives 0, step 32 gives 129 and step 63 gives 255.
        const auto mixed = [&](int from, int to) { return from + (to - from) * step / (Steps - 1); };
        canvas.setBrush(
            QColor(mixed(begin.red(), end.red()), mixed(begin.green(), end.green()), mixed(begin.blue(), end.blue())));
        const double dx = Box().width() * step / Steps, dy = Box().height() * step / Steps;
        const QRectF inner = Box().adjusted(dx / 2, dy / 2, -dx / 2, -dy / 2);
        switch (Style) {
        // The right edge stays while the left one moves in: a box 640 wide loses 10 with each
        // step, and the last strip is 10 wide.
        case gsHorizontal: canvas.drawRect(Box().adjusted(dx, 0, 0, 0)); break;
        case gsVertical: canvas.drawRect(Box().adjusted(0, dy, 0, 0)); break;
        case gsHorizCenter: canvas.drawRect(Box().adjusted(dx / 2, 0, -dx / 2, 0)); break;
        case gsVertCenter: canvas.drawRect(Box().adjusted(0, dy / 2, 0, -dy / 2)); break;
        case gsRectangle: canvas.drawRect(inner); break;
        // The first step fills the whole box, so that the corners outside the ellipses have the
        // begin colour.
        case gsElliptic: step == 0 ? canvas.drawRect(inner) : canvas.drawEllipse(inner); break;
        }
    }
    // Comes last, because the first step covers the whole box and would hide the frame.
    DrawFrame();
}

// ---- Check boxes

const TfrxClass& TfrxCheckBoxView::StaticClass() {
    using T = TfrxCheckBoxView;
    // The names follow the order of the two enums, which Draw also uses as indexes into its lists
    // of marks.
    static const TfrxClass row = frxClass<T, TfrxView>(
        u"TfrxCheckBoxView"_s, {frxProp(u"Checked"_s, &T::Checked), frxProp(u"Expression"_s, &T::Expression),
                                frxEnum(u"CheckStyle"_s, u"csCross csCheck csLineCross csPlus"_s, &T::CheckStyle),
                                frxEnum(u"UncheckStyle"_s, u"usEmpty usCross usLineCross usMinus"_s, &T::UncheckStyle),
                                frxProp(u"CheckColor"_s, &T::CheckColor)});
    return row;
}

// A data field wins over Expression. With neither, Checked keeps the value it already has.
void TfrxCheckBoxView::GetData() {
    if (const TField* field = Field())
        Checked = ScriptValue(field->Value()).ToBool();
    else if (!Expression.isEmpty())
        Checked = Report()->Expressions().Calc(Expression).ToBool();
}

void TfrxCheckBoxView::Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) {
    // A mark is described independently of its size; reach later scales both its lines and their
    // thickness.
    struct TMark {
        QList<QLineF> Lines; // in a square from -1 to 1
        double Thickness;
    };
    const QList<QLineF> cross{{-1, -1, 1, 1}, {-1, 1, 1, -1}};
    // One entry for each TfrxCheckStyle, in its order. The line cross is the same cross with a
    // thinner pen. y grows downwards, so the check mark runs down to (-0.3, 0.9) and then up to
    // the right.
    const QList<TMark> checked{{cross, 0.4},
                               {{{-1, 0.1, -0.3, 0.9}, {-0.3, 0.9, 1, -0.9}}, 0.4},
                               {cross, 0.12},
                               {{{-1, 0, 1, 0}, {0, -1, 0, 1}}, 0.4}};
    // In the order of TfrxUncheckStyle; the first entry has no lines, so usEmpty shows only
    // background and frame.
    const QList<TMark> unchecked{{}, {cross, 0.4}, {cross, 0.12}, {{{-1, 0, 1, 0}}, 0.4}};
    // value() gives an empty mark for a style outside the list, where an index would go out of
    // bounds.
    const TMark mark = Checked ? checked.value(CheckStyle) : unchecked.value(UncheckStyle);

    BeginDraw(canvas, scaleX, scaleY, offsetX, offsetY);
    DrawBackground();
    // Half the side of the mark's square. A box of 20 by 30 gives 5.6, so the mark spans 11.2
    // around the centre and a thickness of 0.4 becomes 2.24. A negative size counts as 0.
    const double reach = 0.28 * std::max(0.0, std::min(Box().width(), Box().height()));
    canvas.setRenderHint(QPainter::Antialiasing);
    canvas.setPen(QPen(QColorDinTColor(CheckColor), mark.Thickness * reach, Qt::SolidLine, Qt::RoundCap));
    for (const QLineF& line : mark.Lines)
        canvas.drawLine(Box().center() + line.p1() * reach, Box().center() + line.p2() * reach);
    DrawFrame();
}

// ---- Sub-reports and what is not printed

const TfrxClass& TfrxSubreport::StaticClass() {
    using T = TfrxSubreport;
    // Templates call the property Page; it holds the name of a page, not the page itself.
    static const TfrxClass row = frxClass<T, TfrxView>(
        u"TfrxSubreport"_s, {frxProp(u"Page"_s, &T::PageName), frxProp(u"PrintOnParent"_s, &T::PrintOnParent)});
    return row;
}

// One row for each class that is read from templates but cannot be printed. They share the
// properties of TfrxView and one C++ type, and differ only by name.
const std::vector<TfrxClass>& TfrxUnprintedView::Kinds() {
    static const std::vector<TfrxClass> rows = [] {
        std::vector<TfrxClass> made;
        for (const QString& name : u"TfrxTableObject TfrxChartView TfrxOLEView"_s.split(u' ')) {
            // The factory looks its row up by index when it is called. An address taken now could
            // go stale as the vector grows, and the finished list is the one that objects must
            // refer to.
            made.push_back({name,
                            &TfrxView::StaticClass(),
                            {},
                            [i = made.size()] { return std::make_unique<TfrxUnprintedView>(Kinds()[i]); },
                            frxCopy<TfrxUnprintedView>});
        }
        return made;
    }();
    return rows;
}

// Puts a grey framed memo with the object's name on the prepared page, so that the reader sees
// where something is left out. The caller owns the memo. The object must belong to a report, which
// takes the warning.
std::unique_ptr<TfrxView> TfrxUnprintedView::PreparedCopy() const {
    Report()->AddWarning(u"%1: %2 is not printed, a frame stands in its place"_s.arg(Name, Class().Name));
    auto standIn = std::make_unique<TfrxMemoView>();
    standIn->Name = standIn->Text = Name;
    standIn->Left = Left, standIn->Top = Top, standIn->Width = Width, standIn->Height = Height;
    standIn->Printable = Printable, standIn->Visibility = Visibility;
    standIn->Frame.Typ = {ftLeft, ftRight, ftTop, ftBottom};
    standIn->Font.Color = standIn->Frame.Color = clGray;
    return standIn;
}
