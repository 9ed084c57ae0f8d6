// The classes that templates name, each with the table of its published properties. One table serves the template
// reader, scripts and saved prepared pages. A class of another room derives from a view, says FRX_CLASS, and gives
//
//     const TfrxClass& TfrxNV_ObjImage::StaticClass() {
//         using T = TfrxNV_ObjImage;
//         static const TfrxClass row = frxClass<T, TfrxStretcheable>(u"TfrxNV_ObjImage"_s, {
//             frxProp(u"ImageScale"_s, &T::ImageScale),
//             frxEnum(u"ImageHAlign"_s, u"ihaLeft ihaRight"_s, &T::ImageHAlign),
//             frxAccessors(u"ImageHideIfOverExpWidth"_s, &T::HideIfOver, &T::SetHideIfOver)});
//         return row;
//     }
//
// to frxRegister. Defaults are what the constructor leaves. Prepared pages hold copies made by the copy constructor.
#pragma once

#include "platform/base/Set.h"

#include <QStringList>
#include <QVariant>
#include <functional>
#include <memory>
#include <vector>

class TfrxComponent;

enum EfrxKind { frxBoolean, frxInteger, frxReal, frxText, frxEnumeration, frxSet, frxBytes }; // colours are integers

struct TfrxProp {
    QString Name; // "Width", "Frame.LeftLine.Color"
    EfrxKind Kind = frxText;
    QStringList Members; // of an enumeration, by ordinal; of a set, by bit
    std::function<QVariant(const TfrxComponent&)> Get;
    std::function<void(TfrxComponent&, const QVariant&)> Set;
    bool Alias = false; // another name of a property: read, never written
};
using TfrxProps = std::vector<TfrxProp>;

struct TfrxClass {
    QString Name; // of the element in a template, and of the class in scripts
    const TfrxClass* Ancestor = nullptr;
    TfrxProps Props;                                      // without the ancestor's
    std::function<std::unique_ptr<TfrxComponent>()> Make; // empty for a class that is only an ancestor
    std::unique_ptr<TfrxComponent> (*Copy)(const TfrxComponent&) = nullptr;

    const TfrxProp* FindProp(QStringView name) const; // also the ancestors', without regard to case; null when absent
    bool Descends(const TfrxClass& ancestor) const;   // or is it
};

// Templates and the scripts of reports made from now on know the class. Registering twice does no harm.
// REQUIRES: called from a start routine, before other threads use reports; the row lives until it is unregistered
void frxRegister(const TfrxClass& row);
void frxUnregister(const TfrxClass& row);
const TfrxClass* frxFindClass(QStringView name);   // null when unknown
const std::vector<const TfrxClass*>& frxClasses(); // the engine's own, then the registered ones

// ` Name="value"` for Diff: escaped, numbers with a point, Booleans as -1 and 0.
QString frxAttr(const QString& name, const QVariant& value);

#define FRX_CLASS                                                                                                      \
public:                                                                                                                \
    static const TfrxClass& StaticClass();                                                                             \
    const TfrxClass& Class() const override { return StaticClass(); }

template <class T>
std::unique_ptr<TfrxComponent> frxCopy(const TfrxComponent& original) {
    return std::make_unique<T>(static_cast<const T&>(original));
}

template <class T, class Ancestor>
TfrxClass frxClass(const QString& name, TfrxProps props) {
    return {name, &Ancestor::StaticClass(), std::move(props), [] { return std::make_unique<T>(); }, frxCopy<T>};
}

// How a value of a C++ type travels in a property.
template <class V>
struct TfrxValue {
    static constexpr bool Whole = std::is_enum_v<V> || (std::is_integral_v<V> && !std::is_same_v<V, bool>);
    static constexpr EfrxKind Kind = Whole                           ? frxInteger
                                     : std::is_same_v<V, bool>       ? frxBoolean
                                     : std::is_floating_point_v<V>   ? frxReal
                                     : std::is_same_v<V, QByteArray> ? frxBytes
                                                                     : frxText;
    static QVariant Out(const V& v) {
        if constexpr (Whole)
            return int(v);
        else
            return v;
    }
    static V In(const QVariant& v) {
        if constexpr (Whole)
            return V(v.toInt());
        else
            return v.value<V>();
    }
};
template <class E>
struct TfrxValue<TSet<E>> {
    static constexpr EfrxKind Kind = frxSet;
    static QVariant Out(const TSet<E>& v) { return int(v.ToBits()); }
    static TSet<E> In(const QVariant& v) { return TSet<E>::FromBits(v.toUInt()); }
};

// A field of the class, or a field within that field: frxProp(u"Font.Name"_s, &T::Font, &TfrxFont::Name).
template <class F, class C, class... Path>
TfrxProp frxProp(const QString& name, F C::*field, Path... path) {
    using V = TfrxValue<std::remove_cvref_t<decltype(((std::declval<C&>().*field).*....*path))>>;
    return {name,
            V::Kind,
            {},
            [=](const TfrxComponent& c) { return V::Out(((static_cast<const C&>(c).*field).*....*path)); },
            [=](TfrxComponent& c, const QVariant& v) { ((static_cast<C&>(c).*field).*....*path) = V::In(v); }};
}

// The same for an enumeration or a set, with the members' names in their order, parted by blanks.
template <class... Path>
TfrxProp frxEnum(const QString& name, const QString& members, Path... path) {
    TfrxProp prop = frxProp(name, path...);
    if (prop.Kind != frxSet) prop.Kind = frxEnumeration;
    prop.Members = members.split(u' ');
    return prop;
}

// A property whose writing does more than store the value.
template <class R, class C, class A>
TfrxProp frxAccessors(const QString& name, R (C::*get)() const, void (C::*set)(A)) {
    using V = TfrxValue<std::remove_cvref_t<R>>;
    return {name,
            V::Kind,
            {},
            [=](const TfrxComponent& c) { return V::Out((static_cast<const C&>(c).*get)()); },
            [=](TfrxComponent& c, const QVariant& v) { (static_cast<C&>(c).*set)(V::In(v)); }};
}

TfrxProp frxAlias(TfrxProp prop);
TfrxProps operator+(TfrxProps a, const TfrxProps& b);
