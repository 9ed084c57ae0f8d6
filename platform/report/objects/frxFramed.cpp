// The published properties of backgrounds, frames and fonts.
#include "platform/report/objects/frxFramed.h"

namespace {
// A value within the part that "find" gives.
template <class V, class Part, class Read, class Write>
TfrxProp PartProp(const QString& name, Part& (*find)(TfrxComponent&), Read read, Write write, const QString& members) {
    using Value = TfrxValue<V>;
    // Member names make the value an enumeration, unless its own kind is a set, which stays one.
    // "find" wants a changeable component, so the getter casts const away, and "read" must
    // therefore change nothing. The lambdas copy what they capture, since they outlive this call.
    return {name, members.isEmpty() || Value::Kind == frxSet ? Value::Kind : frxEnumeration,
            members.split(u' ', Qt::SkipEmptyParts),
            [=](const TfrxComponent& c) { return Value::Out(read(find(const_cast<TfrxComponent&>(c)))); },
            [=](TfrxComponent& c, const QVariant& v) { write(find(c), Value::In(v)); }};
}

// Owner is deduced apart from Part because a pointer to an inherited member has the base's type:
// &TfrxFrame::Width is a double TfrxFrameLine::*.
template <class Part, class V, class Owner>
TfrxProp FieldProp(const QString& name, Part& (*find)(TfrxComponent&), V Owner::*field, const QString& members = {}) {
    return PartProp<V>(
        name, find, [=](Part& part) { return part.*field; }, [=](Part& part, V v) { part.*field = v; }, members);
}

// Reading gives the merged look of Line(), writing sets only the side's own value. After a side's
// Width was set to 3, a change of the frame's Width no longer reaches that side, while its colour
// still follows the frame.
template <class V>
TfrxProp SideProp(const QString& name, TfrxFrame& (*find)(TfrxComponent&), TfrxFrameType side, V TfrxFrameLine::*field,
                  std::optional<V> TfrxFrame::TOwn::*own, const QString& members = {}) {
    return PartProp<V>(
        name, find, [=](TfrxFrame& frame) { return frame.Line(side).*field; },
        [=](TfrxFrame& frame, V v) { frame.Sides[side].*own = v; }, members);
}
} // namespace

// Size has no field here: it is read and written through the font's Size and SetSize, while the
// others go straight to their fields. "font" is a plain function pointer, so a lambda passed for
// it can't capture anything.
TfrxProps frxFontProps(const QString& prefix, TfrxFont& (*font)(TfrxComponent&)) {
    return {FieldProp(prefix + u"Name"_s, font, &TfrxFont::Name),
            FieldProp(prefix + u"Height"_s, font, &TfrxFont::Height),
            FieldProp(prefix + u"Style"_s, font, &TfrxFont::Style, u"fsBold fsItalic fsUnderline fsStrikeOut"_s),
            FieldProp(prefix + u"Color"_s, font, &TfrxFont::Color),
            frxAlias(PartProp<int>(prefix + u"Size"_s, font, std::mem_fn(&TfrxFont::Size),
                                   std::mem_fn(&TfrxFont::SetSize), {}))};
}

TfrxProps frxFrameProps(const QString& prefix, TfrxFrame& (*frame)(TfrxComponent&)) {
    using T = TfrxFrame;
    // The names stand in the order of TfrxFrameStyle, whose values start at 0; a new style has to
    // be added in both places.
    const QString styles = u"fsSolid fsDash fsDot fsDashDot fsDashDotDot fsDouble"_s;
    TfrxProps props{FieldProp(prefix + u"Typ"_s, frame, &T::Typ, u"ftLeft ftRight ftTop ftBottom"_s),
                    FieldProp(prefix + u"Width"_s, frame, &T::Width),
                    FieldProp(prefix + u"Color"_s, frame, &T::Color),
                    FieldProp(prefix + u"Style"_s, frame, &T::Style, styles),
                    FieldProp(prefix + u"DropShadow"_s, frame, &T::DropShadow),
                    FieldProp(prefix + u"ShadowWidth"_s, frame, &T::ShadowWidth),
                    FieldProp(prefix + u"ShadowColor"_s, frame, &T::ShadowColor)};
    // Indexed by TfrxFrameType, so the order must be that of the enum. With the prefix "Frame."
    // and ftRight the names begin with "Frame.RightLine.".
    const QStringList sides{u"LeftLine."_s, u"RightLine."_s, u"TopLine."_s, u"BottomLine."_s};
    for (TfrxFrameType side : {ftLeft, ftRight, ftTop, ftBottom}) {
        const QString line = prefix + sides[side];
        props.push_back(SideProp(line + u"Color"_s, frame, side, &TfrxFrameLine::Color, &T::TOwn::Color));
        props.push_back(SideProp(line + u"Style"_s, frame, side, &TfrxFrameLine::Style, &T::TOwn::Style, styles));
        props.push_back(SideProp(line + u"Width"_s, frame, side, &TfrxFrameLine::Width, &T::TOwn::Width));
    }
    return props;
}

const TfrxClass& TfrxFramed::StaticClass() {
    using T = TfrxFramed;
    // The position of a name is the number in BrushStyle: bsClear comes second and is 1, the value
    // for which HasBackground() gives false.
    const auto brushes = [] {
        return u"bsSolid bsClear bsHorizontal bsVertical bsFDiagonal bsBDiagonal bsCross bsDiagCross"_s;
    };
    // Built at the first call, which builds the parent's row first, so the order in which source
    // files are initialised doesn't matter. The empty last member means that the row has no maker;
    // the rows in TfrxDialogControl::Kinds() have one there.
    static const TfrxClass row{
        u"TfrxReportComponent"_s,
        &TfrxComponent::StaticClass(),
        TfrxProps{frxProp(u"Color"_s, &T::Color), frxAlias(frxProp(u"Fill.BackColor"_s, &T::Color)),
                  frxEnum(u"BrushStyle"_s, brushes(), &T::BrushStyle),
                  frxAlias(frxEnum(u"Fill.Style"_s, brushes(), &T::BrushStyle))} +
            frxFrameProps(u"Frame."_s, [](TfrxComponent& c) -> TfrxFrame& { return static_cast<T&>(c).Frame; }),
        {}};
    return row;
}
