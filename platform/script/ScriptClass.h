// A C++ class as scripts see it: methods, properties and constructors by declaration, bound to handlers or to members.
#pragma once

#include "platform/base/Set.h"
#include "platform/script/ScriptCall.h"

#include <memory>
#include <optional>

// Values between C++ and scripts. What a member function or field of a registered class takes and gives.
template <class T>
struct ScriptConvert {
    static T From(const ScriptValue& v) {
        if constexpr (std::is_same_v<T, ScriptValue>)
            return v;
        else if constexpr (std::is_same_v<T, bool>)
            return v.ToBool();
        else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
            return static_cast<T>(v.ToInt());
        else if constexpr (std::is_floating_point_v<T>)
            return static_cast<T>(v.ToDouble());
        else if constexpr (std::is_same_v<T, QString>)
            return v.ToText();
        else if constexpr (std::is_same_v<T, TDateTime>)
            return v.ToDateTime();
        else if constexpr (std::is_same_v<T, QVariant>)
            return v.ToVariant();
        else
            return v.To<std::remove_pointer_t<T>>(); // an object
    }
};
template <class E>
struct ScriptConvert<TSet<E>> { // members are bits
    static TSet<E> From(const ScriptValue& v) { return TSet<E>::FromBits(v.ToBits()); }
};

template <class T>
ScriptValue ScriptResult(T&& value) {
    if constexpr (requires { value.ToBits(); })
        return ScriptValue(qint64(value.ToBits()));
    else if constexpr (requires { value.has_value(); })
        return value ? ScriptResult(*value) : ScriptValue();
    else
        return ScriptValue(std::forward<T>(value));
}

// The part that does not depend on T.
class ScriptClassBase {
public:
    virtual ~ScriptClassBase();
    ScriptClassBase(const ScriptClassBase&) = delete;
    ScriptClassBase& operator=(const ScriptClassBase&) = delete;

    const QString& Name() const { return FName; }
    virtual bool Holds(const ScriptVisible* object) const = 0; // the object is a T

protected:
    using TMake = std::function<std::shared_ptr<ScriptVisible>(ScriptCall&)>;
    ScriptClassBase(const QString& name, const QString& ancestor);
    void AddMethod(const QString& declaration, ScriptHandler handler);
    void AddProperty(const QString& declaration, ScriptHandler getter, ScriptHandler setter);
    void AddConstructor(const QString& declaration, TMake make);

private:
    friend class ScriptNamesInScope;
    friend class ScriptRegistry;
    ScriptFunction& AddMember(const QString& declaration, bool routine);
    struct TMembers;
    QString FName, FAncestor;
    std::unique_ptr<TMembers> FMembers;
};

template <class T>
class ScriptClass : public ScriptClassBase {
public:
    ScriptClass(const QString& name, const QString& ancestor) : ScriptClassBase(name, ancestor) {}

    // "function Squares(Index: Integer): TNVSquare"
    ScriptClass& Method(const QString& declaration, ScriptHandler handler) {
        AddMethod(declaration, std::move(handler));
        return *this;
    }
    // A member function or a field of T or of a base of T.
    template <class C, class F>
    ScriptClass& Method(const QString& declaration, F C::*member) {
        AddMethod(declaration, Getter(member));
        return *this;
    }

    // "Width: Double"; read-only without setter; "Fields[Index: Integer]: TField"; with "default" in front: also Obj[i].
    // Getter and setter are members of T or of a base, or handlers; the setter's last argument is the new value. A field
    // of T as setter is written directly.
    template <class G, class S = std::nullptr_t>
    ScriptClass& Property(const QString& declaration, G getter, S setter = nullptr) {
        AddProperty(declaration, Getter(std::move(getter)), Setter(std::move(setter)));
        return *this;
    }

    // "constructor Create": for TStringList.Create in scripts. The script frees the object by Free, at the latest with
    // the next Clear.
    ScriptClass& Constructor(const QString& declaration, std::function<std::unique_ptr<T>(ScriptCall&)> make) {
        AddConstructor(declaration, [make = std::move(make)](ScriptCall& c) { return std::shared_ptr<T>(make(c)); });
        return *this;
    }

    bool Holds(const ScriptVisible* object) const override { return dynamic_cast<const T*>(object) != nullptr; }

    // The object in a handler of this class, known to be a T without asking again.
    static T& Self(ScriptCall& c) {
        if constexpr (requires(ScriptVisible * v) { static_cast<T*>(v); })
            return *static_cast<T*>(c.FInstance);
        else
            return *dynamic_cast<T*>(c.FInstance);
    }

private:
    template <class R, class... A, class Member, std::size_t... I>
    static ScriptValue Invoke(ScriptCall& c, Member member, std::index_sequence<I...>) {
        if constexpr (std::is_void_v<R>)
            return (Self(c).*member)(ScriptConvert<std::decay_t<A>>::From(c[I])...), ScriptValue();
        else
            return ScriptResult((Self(c).*member)(ScriptConvert<std::decay_t<A>>::From(c[I])...));
    }
    template <class R, class C, class... A>
    static ScriptHandler Getter(R (C::*member)(A...)) {
        return [member](ScriptCall& c) { return Invoke<R, A...>(c, member, std::index_sequence_for<A...>()); };
    }
    template <class R, class C, class... A>
    static ScriptHandler Getter(R (C::*member)(A...) const) {
        return [member](ScriptCall& c) { return Invoke<R, A...>(c, member, std::index_sequence_for<A...>()); };
    }
    template <class F, class C>
    requires(!std::is_function_v<F>) static ScriptHandler Getter(F C::*field) {
        return [field](ScriptCall& c) { return ScriptResult(Self(c).*field); };
    }
    static ScriptHandler Getter(ScriptHandler handler) { return handler; }

    template <class F, class C>
    requires(!std::is_function_v<F>) static ScriptHandler Setter(F C::*field) {
        return [field](ScriptCall& c) {
            Self(c).*field = ScriptConvert<F>::From(c[c.Count() - 1]);
            return ScriptValue();
        };
    }
    static ScriptHandler Setter(std::nullptr_t) { return nullptr; }
    template <class S>
    static ScriptHandler Setter(S setter) {
        return Getter(std::move(setter));
    }
};
