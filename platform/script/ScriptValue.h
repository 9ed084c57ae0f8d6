// One value of the script language. It carries its own kind; conversions follow the language's table.
#pragma once

#include "platform/base/DateTime.h"
#include "platform/base/ScriptVisible.h"

#include <QString>
#include <concepts>
#include <type_traits>
#include <utility>
#include <vector>

class QVariant;
struct ScriptArray;
struct ScriptText;
struct TFormatSettings;

// 16 bytes; only texts and arrays own memory, shared between copies until one of them changes. Copies may live in
// different threads, as those of QString may. Objects are held by their handle: a value never keeps an object alive and
// never points at one that is gone.
class ScriptValue {
public:
    enum EKind : quint8 { kNull, kBool, kInt, kReal, kDate, kObject, kVariable, kText, kArray };
    // kVariable never leaves the machine: it stands for a variable that was given to a var parameter.

    ScriptValue() : FInt(0), FKind(kNull) {}
    template <std::same_as<bool> B> // nothing else becomes a Boolean by accident, least of all a pointer
    ScriptValue(B value) : FInt(value), FKind(kBool) {}
    template <std::integral I>
    requires(!std::same_as<I, bool>) ScriptValue(I value) : FInt(qint64(value)), FKind(kInt) {}
    template <class E>
    requires std::is_enum_v<E> ScriptValue(E value) : FInt(qint64(value)), FKind(kInt) {}
    ScriptValue(double value) : FReal(value), FKind(kReal) {}
    ScriptValue(TDateTime value) : FReal(value.ToDouble()), FKind(kDate) {}
    ScriptValue(const QString& value);
    ScriptValue(QString&& value);
    ScriptValue(const char*) = delete; // texts are QStrings
    ScriptValue(const QStringList& value);
    ScriptValue(std::vector<ScriptValue> value); // an array that counts from 0
    ScriptValue(const ScriptVisible* object);    // null: nil
    ScriptValue(std::nullptr_t) : FInt(0), FKind(kObject) {}
    ScriptValue(const QVariant& value); // an invalid one and a type that scripts do not know: Null

    ScriptValue(const ScriptValue& other) : FInt(other.FInt), FKind(other.FKind) {
        if (FKind >= kText) Share();
    }
    ScriptValue(ScriptValue&& other) noexcept : FInt(other.FInt), FKind(std::exchange(other.FKind, kNull)) {
        if (other.FNote && FKind >= kText) Share();
    }
    ScriptValue& operator=(const ScriptValue& other) { return *this = ScriptValue(other); }
    ScriptValue& operator=(ScriptValue&& other) noexcept {
        std::swap(FInt, other.FInt);
        std::swap(FKind, other.FKind);
        std::swap(FNote, other.FNote);
        if (FNote && FKind >= kText) Share(), FNote = 0;
        return *this;
    }
    ~ScriptValue() {
        if (FKind >= kText) Release();
    }

    EKind Kind() const { return FKind; }
    bool IsNull() const { return FKind == kNull; }

    // What does not convert raises EConvertError. Separators and date formats are the program-wide ones unless given.
    bool ToBool() const;
    qint64 ToInt() const; // rounded, halves to even
    double ToDouble() const;
    double ToDouble(const TFormatSettings& formats) const;
    TDateTime ToDateTime() const; // also from a number of days or a text that spells a date
    QString ToText() const;
    const QString& Text() const; // without a copy. REQUIRES: kText, as arguments declared String are, arrays excepted
    QString ToText(const TFormatSettings& formats) const;
    QVariant ToVariant() const;                    // Null: invalid; an array: QVariantList; an object: its handle
    const std::vector<ScriptValue>& Items() const; // the elements of an array, none of any other value
    quint64 ToBits() const; // a set: its bits as a number, or an array of members' bits; Null and '' are the empty set

    // The object itself, also when the value is its handle as a number or a decimal text. Null when there is none, when
    // it is gone or no T.
    template <class T>
    T* To() const {
        return dynamic_cast<T*>(Object());
    }
    ScriptVisible* Object() const;

private:
    friend class ScriptOps; // the operators of the language
    friend class ScriptMachine;
    friend class ScriptCall;
    void Share() const;
    void Release();

    union {
        qint64 FInt;         // kBool, kInt; kObject: the handle
        double FReal;        // kReal, kDate
        ScriptText* FText;   // null: the empty text
        ScriptArray* FArray; // null: the empty array
        ScriptValue* FRef;   // kVariable: the variable meant
    };
    EKind FKind;
    // kVariable: what assignments to that variable convert to. A text or array with a note belongs to a constant (1) or a
    // variable (2) of the script and is only lent for a call.
    quint8 FNote = 0;
};
