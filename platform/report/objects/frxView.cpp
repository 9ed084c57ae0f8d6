// What all views do: find their data, draw background and frame, and tell how they differ.
#include "platform/report/objects/frxView.h"

#include "platform/graphics/ColorQt.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxStretcheable.h"

#include <QPainter>
#include <QScopeGuard>

// Gives views their shared data lookup, copying, comparison and drawing. Drawing enters through
// frxDraw, which guards the painter's state and calls the view's Draw. That must call BeginDraw
// first, because Box, Pen and the other drawing helpers work from the canvas, scales and pixel
// edges it stores. Copy and Diff go through Class(), so they treat a descendant as what it really
// is, without an override.
const TfrxClass& TfrxView::StaticClass() {
    using T = TfrxView;
    static const TfrxClass row = frxClass<T, TfrxFramed>(
        u"TfrxView"_s, {frxEnum(u"Align"_s, u"baNone baLeft baRight baCenter baWidth baBottom baClient"_s, &T::Align),
                        frxEnum(u"ShiftMode"_s, u"smDontShift smAlways smWhenOverlapped"_s, &T::ShiftMode),
                        frxEnum(u"Visibility"_s, u"vsPreview vsExport vsPrint"_s, &T::Visibility),
                        frxProp(u"Printable"_s, &T::Printable), frxProp(u"DataSetName"_s, &T::DataSetName),
                        frxProp(u"DataSet"_s, &T::DataSetComponent), frxProp(u"DataField"_s, &T::DataField),
                        frxProp(u"TagStr"_s, &T::TagStr), frxProp(u"OnAfterData"_s, &T::OnAfterData)});
    return row;
}

const TfrxClass& TfrxStretcheable::StaticClass() {
    using T = TfrxStretcheable;
    static const TfrxClass row = frxClass<T, TfrxView>(
        u"TfrxStretcheable"_s,
        {frxEnum(u"StretchMode"_s, u"smDontStretch smActualHeight smMaxHeight"_s, &T::StretchMode),
         frxProp(u"CanShrink"_s, &T::CanShrink)});
    return row;
}

TDataSet* TfrxView::DataSet() const {
    TfrxReport* report = Report();
    return report ? report->Expressions().OpenDataSet(DataSetName, DataSetComponent) : nullptr;
}

// Without a report or a complete link the answer is null and no lookup takes place, so a view that
// is not bound to data raises nothing here.
TField* TfrxView::Field() const {
    TfrxReport* report = Report();
    if (!report || DataField.isEmpty() || (DataSetName.isEmpty() && DataSetComponent.isEmpty())) return nullptr;
    return report->Expressions().FindField(DataSetName, DataSetComponent, DataField);
}

QString TfrxView::Diff(const TfrxComponent& other) const {
    QString text;
    // Goes from the view's own class up through its ancestors, so a descendant's properties are
    // written before inherited ones.
    for (const TfrxClass* row = &Class(); row; row = row->Ancestor) {
        for (const TfrxProp& prop : row->Props) {
            if (prop.Alias || prop.Kind == frxBytes || prop.Name.startsWith(u"Int_")) continue;
            if (Class().FindProp(prop.Name) != &prop) continue; // published again by a descendant
            const QVariant value = prop.Get(*this);
            // A side that is like the default must be written too when the frame as a whole is not.
            const qsizetype side = prop.Name.indexOf(u"Line.");
            // For a name such as "Frame.LeftLine.Color" this looks up "Frame.Color": the part
            // before the last two sections, joined to what follows "Line".
            const TfrxProp* whole =
                side > 0 ? Class().FindProp(prop.Name.section(u'.', 0, -3) + prop.Name.sliced(side + 4)) : nullptr;
            // A side is compared with this view's whole frame, other properties with the other
            // view. If the whole frame has width 2 and the left side 1, the side is written even
            // when the other view's side is 1 too.
            if (value == (whole ? whole->Get(*this) : prop.Get(other))) continue;
            text += frxAttr(prop.Name, prop.Kind == frxEnumeration ? prop.Members.value(value.toInt()) : value);
        }
    }
    return text;
}

std::unique_ptr<TfrxView> TfrxView::Copy() const {
    // The class row copies the real type; release and the cast only pass ownership on under the
    // view's type.
    return std::unique_ptr<TfrxView>(static_cast<TfrxView*>(Class().Copy(*this).release()));
}

std::unique_ptr<TfrxView> TfrxView::PreparedCopy() const { return Copy(); }

// Only a plain view can be cut anywhere. A descendant that does not override this has another
// class row, answers 0 and stays in one piece.
double TfrxView::SplitInto(double space, TfrxView&) { return &Class() == &StaticClass() ? space : 0; }

void TfrxView::Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) {
    BeginDraw(canvas, scaleX, scaleY, offsetX, offsetY);
    DrawBackground();
    DrawFrame();
}

void TfrxView::BeginDraw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) {
    const double shadow = Frame.DropShadow ? Frame.ShadowWidth : 0;
    FCanvas = &canvas;
    FScaleX = scaleX;
    FScaleY = scaleY;
    // Edges are rounded, not widths, so that neighbours meet. At scale 1, a view at 10.4 that is
    // 10.4 wide ends at 21, where a neighbour at 20.8 begins; a rounded width would end it at 20.
    FX = frxRound(AbsLeft() * scaleX + offsetX);
    FY = frxRound(AbsTop() * scaleY + offsetY);
    FX1 = frxRound((AbsLeft() + Width - shadow) * scaleX + offsetX);
    FY1 = frxRound((AbsTop() + Height - shadow) * scaleY + offsetY);
}

void TfrxView::DrawBackground() {
    if (HasBackground()) FCanvas->fillRect(Box(), QColorDinTColor(Color));
}

QRectF TfrxView::Box() const { return QRectF(QPointF(FX, FY), QPointF(FX1, FY1)); }

QPen TfrxView::Pen(const TfrxFrameLine& line) const {
    constexpr Qt::PenStyle styles[] = {Qt::SolidLine, Qt::DashLine, Qt::DotLine, Qt::DashDotLine, Qt::DashDotDotLine};
    if (line.Color == clNone) return Qt::NoPen;
    // The table is indexed by the line style, so its order must follow the enumeration. Styles
    // from fsDouble on get a solid pen; DrawLine makes the double line out of two.
    const Qt::PenStyle style = line.Style >= fsSolid && line.Style < fsDouble ? styles[line.Style] : Qt::SolidLine;
    // A thin line at a small scale still gets one pixel and does not vanish.
    const int width = std::clamp(frxRound(line.Width * FScaleX), 1, 1000);
    return QPen(QColorDinTColor(line.Color), width, style, Qt::SquareCap, Qt::MiterJoin);
}

void TfrxView::DrawLine(const QLineF& line, const TfrxFrameLine& look) {
    const QPen pen = Pen(look);
    FCanvas->setPen(pen);
    // A line without length has no direction to move aside in, so it is drawn once.
    if (look.Style != fsDouble || line.isNull()) return FCanvas->drawLine(line);
    const QLineF normal = line.normalVector().unitVector();
    // Each line moves one pen width from the middle: at width 2 their centres are 4 apart, which
    // leaves a gap of 2.
    const QPointF aside = QPointF(normal.dx(), normal.dy()) * pen.widthF();
    FCanvas->drawLine(line.translated(aside));
    FCanvas->drawLine(line.translated(-aside));
}

void TfrxView::DrawFrame() {
    const QRectF box = Box();
    if (Frame.DropShadow) {
        const double width = frxRound(Frame.ShadowWidth * FScaleX);
        const QColor color = QColorDinTColor(Frame.ShadowColor);
        // The box was shortened by the shadow, so the strips stay within the view's size. A view
        // of 100 by 100 with shadow 4 at scale 1 has a box of 96, and the right strip runs from 4
        // to 100 downwards.
        FCanvas->fillRect(QRectF(box.right(), box.top() + width, width, box.height()), color);
        FCanvas->fillRect(QRectF(box.left() + width, box.bottom(), box.width(), width), color);
    }
    // Indexed by side below, so the order must match the values of TfrxFrameType.
    const QLineF sides[] = {{box.topLeft(), box.bottomLeft()},
                            {box.topRight(), box.bottomRight()},
                            {box.topLeft(), box.topRight()},
                            {box.bottomLeft(), box.bottomRight()}};
    FCanvas->setRenderHint(QPainter::Antialiasing, false);
    for (TfrxFrameType side : {ftLeft, ftRight, ftTop, ftBottom})
        if (Frame.Typ.Contains(side)) DrawLine(sides[side], Frame.Line(side));
}

void frxDraw(TfrxView& view, QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) {
    constexpr double Farthest = 1e6; // beyond any paper; dashes along such lines would take minutes
    for (double length : {view.Left, view.Top, view.Width, view.Height})
        if (!(std::abs(length) < Farthest)) return;
    canvas.save();
    // Restores the painter even when Draw raises, and undoes clips and transformations that a view
    // leaves set.
    const auto restore = qScopeGuard([&] { canvas.restore(); });
    view.Draw(canvas, scaleX, scaleY, offsetX, offsetY);
}
