// The operators and conversions of the script language on single values, as its tables define them. The machine does
// the frequent whole-number and real cases itself and leaves the rest to these.
#pragma once

#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/script/ScriptValue.h"

#include <atomic>

struct ScriptText {
    std::atomic<int> Refs{1};
    QString S;
};

// Arrays within arrays are counted with everything below them, shared parts as often as they occur: so no walk over a
// value ever takes longer than its weight tells, and no tower of arrays can end the stack.
struct ScriptArray {
    std::atomic<int> Refs{1};
    quint8 Elem = 0;           // its elements have been converted as this ScriptConv
    quint8 Depth = 1;          // levels of arrays, this one included
    bool Range = false;        // stands for items[0] .. items[1] in a list
    bool BoundedItems = false; // its elements are arrays whose bounds are declared
    qint64 Low = 0;            // index of the first element
    qint64 Declared = 0;       // so many elements it has at least, whatever list is assigned
    qint64 Weight = 64;        // bytes of it and all below
    std::vector<ScriptValue> Items;
};

// What a declared type makes of a value that is assigned: one of these, plus 8 for every "array of" before it.
enum ScriptConv : quint8 { cvNone, cvInt, cvReal, cvDate, cvBool, cvText, cvObject, cvArray = 8 };

// The kinds that a conversion leaves as they are, one bit each.
inline quint16 KindsKept(quint8 conv) {
    constexpr auto but = [](auto... kinds) { return quint16(0xffff & ~((1 << kinds) | ... | 0)); };
    constexpr quint16 kept[] = {but(),
                                but(ScriptValue::kText, ScriptValue::kDate),
                                but(ScriptValue::kText, ScriptValue::kDate),
                                but(ScriptValue::kInt, ScriptValue::kReal),
                                but(ScriptValue::kInt, ScriptValue::kReal, ScriptValue::kText),
                                quint16(1 << ScriptValue::kText | 1 << ScriptValue::kArray),
                                but(),
                                but()};
    return conv < cvArray ? kept[conv] : but(ScriptValue::kArray);
}

// A fault of the script itself. The machine adds the place.
class ScriptFault : public Exception {
public:
    using Exception::Exception;
};

// What an operation needs to know of the script that it works for.
class ScriptContext {
public:
    TFormatSettings Formats = FormatSettings();
    bool MaskFloatErrors = false;

    // Called before a text or array takes this many new bytes; ends the script when it would hold too many.
    void Take(qint64 bytes) {
        if ((FRoom -= bytes) < 0) FindRoom(bytes);
    }
    // Called for work that grows with the data but allocates nothing, such as searching a text.
    void Work(qint64 units) {
        if (units > 1024) FFuse -= units >> 8;
    }

    // An array may weigh more than it takes, when it holds the same one again and again.
    void CheckWeight(qint64 weight) {
        if (weight > FMaxWeight) FindRoom(weight);
    }

protected:
    ~ScriptContext() = default;
    virtual void FindRoom(qint64 bytes) = 0;
    qint64 FMaxWeight = 0;
    qint64 FRoom = 0;
    qint64 FFuse = 0; // turns and calls until the limits are looked at again
};

// For operations on constants, outside any script: nothing is limited.
class ScriptPlainContext final : public ScriptContext {
    void FindRoom(qint64) override {}
};

class ScriptOps {
public:
    struct TNumber {
        bool Whole;
        qint64 I;
        double D; // also when Whole
    };

    // Conversions. A value that does not convert raises EConvertError.
    static bool ReadNumber(QStringView text, const TFormatSettings& formats, TNumber& number);
    static TNumber Number(const ScriptValue& v, const TFormatSettings& formats); // Null: 0
    static qint64 Whole(const ScriptValue& v, const TFormatSettings& formats) {
        return v.FKind == ScriptValue::kInt ? v.FInt : WholeOf(v, formats);
    }
    static qint64 Whole(double d);
    static bool Condition(const ScriptValue& v, const TFormatSettings& formats);
    static QString Text(const ScriptValue& v, const TFormatSettings& formats);
    static const QString& TextOf(const ScriptValue& text) { // REQUIRES: kText
        static constinit const QString empty;
        return text.FText ? text.FText->S : empty;
    }
    static ScriptValue Date(const ScriptValue& v, const TFormatSettings& formats);
    static bool IsNil(const ScriptValue& v); // Null, nil, or an object that is gone

    // As an assignment to a variable of that type does; never fails but for want of memory.
    static void Assign(ScriptValue& v, quint8 conv, ScriptContext& c);
    static ScriptValue FirstValue(quint8 conv);
    // Gives a list the declared bounds of the variable that gets it and now holds "declared"; elements that are missing
    // get their first values.
    static void KeepBounds(ScriptValue& list, const ScriptValue& declared, ScriptContext& c);

    static void Add(ScriptValue& out, const ScriptValue& a, const ScriptValue& b, ScriptContext& c); // out may be a
    static ScriptValue Subtract(const ScriptValue& a, const ScriptValue& b, ScriptContext& c);
    static ScriptValue Multiply(const ScriptValue& a, const ScriptValue& b, ScriptContext& c);
    static ScriptValue Divide(const ScriptValue& a, const ScriptValue& b, ScriptContext& c);
    static ScriptValue DivideWhole(const ScriptValue& a, const ScriptValue& b, ScriptContext& c);
    static ScriptValue Modulo(const ScriptValue& a, const ScriptValue& b, ScriptContext& c);
    static ScriptValue ShiftLeft(const ScriptValue& a, const ScriptValue& b, ScriptContext& c);
    static ScriptValue ShiftRight(const ScriptValue& a, const ScriptValue& b, ScriptContext& c);
    static ScriptValue And(const ScriptValue& a, const ScriptValue& b, ScriptContext& c);
    static ScriptValue Or(const ScriptValue& a, const ScriptValue& b, ScriptContext& c);
    static ScriptValue Xor(const ScriptValue& a, const ScriptValue& b, ScriptContext& c);
    static ScriptValue Not(const ScriptValue& a, ScriptContext& c);
    static ScriptValue Negate(const ScriptValue& a, ScriptContext& c);

    enum EOrder { oLess = -1, oEqual = 0, oGreater = 1, oNone = 2 }; // oNone: one is no number at all (NaN)
    static bool Equal(const ScriptValue& a, const ScriptValue& b, ScriptContext& c);
    static EOrder Order(const ScriptValue& a, const ScriptValue& b, ScriptContext& c);
    static bool In(const ScriptValue& v, const ScriptValue& set, ScriptContext& c);

    // Texts count from 1, arrays from their lower bound. An index outside is a ScriptFault.
    static ScriptValue Item(const ScriptValue& v, const ScriptValue& index, ScriptContext& c);
    static const ScriptValue& Element(const ScriptValue& array, const ScriptValue& index, ScriptContext& c);
    static void SetItem(ScriptValue& v, const ScriptValue* indexes, int count, ScriptValue&& value, ScriptContext& c);

    static ScriptValue NewArray(std::vector<ScriptValue> items, ScriptContext& c);
    static ScriptValue NewRange(const ScriptValue& low, const ScriptValue& high, ScriptContext& c);
    struct TBounds {
        qint64 Low, High;
    };
    static ScriptValue NewArray(const TBounds* dims, int count, quint8 elem, ScriptContext& c); // of first values
    static void SetLength(ScriptValue& v, qint64 length, ScriptContext& c);
    // In a text: count characters at offset "from" become "with". REQUIRES: kText, from within the text
    static void Replace(ScriptValue& text, qint64 from, qint64 count, const QString& with, ScriptContext& c);
    static qint64 Length(const ScriptValue& v, ScriptContext& c);
    static qint64 Low(const ScriptValue& v);

    static qint64 Weight(const ScriptValue& v) {
        if (v.FKind < ScriptValue::kText) return 0;
        if (v.FKind == ScriptValue::kArray) return v.FArray->Weight;
        return v.FText ? 64 + 2 * v.FText->S.size() : 0;
    }
    static ScriptArray& OwnArray(ScriptValue& v, ScriptContext& c); // not shared with other values any more
    // The text or array belongs to this value alone and may change in place.
    static bool IsOwn(const ScriptValue& v) {
        const std::atomic<int>* refs = v.FKind == ScriptValue::kArray ? &v.FArray->Refs
                                       : v.FText                      ? &v.FText->Refs
                                                                      : nullptr;
        return refs && !v.FNote && refs->load(std::memory_order_acquire) == 1;
    }
    static const ScriptArray* ArrayOf(const ScriptValue& v) {
        return v.FKind == ScriptValue::kArray ? v.FArray : nullptr;
    }

private:
    static qint64 WholeOf(const ScriptValue& v, const TFormatSettings& formats);
    static void SetLength(ScriptValue& array, qint64 length, ScriptContext& c, const ScriptValue& first);
    static QString& OwnText(ScriptValue& v, ScriptContext& c);
    static void Append(ScriptArray& array, ScriptValue&& item, ScriptContext& c);
    static void Weigh(ScriptArray& array, const ScriptValue& item, qint64 before, ScriptContext& c);
    static qint64 Offset(const ScriptArray& array, const ScriptValue& index, ScriptContext& c);
    [[noreturn]] static void NotA(const char* what, const ScriptValue& v);
};
