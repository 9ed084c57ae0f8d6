// The values of the script language outside a script: made from and turned into what hosts work with.
#include "platform/script/ScriptValue.h"

#include "platform/script/ScriptFormat.h"
#include "platform/script/ScriptOps.h"

#include <QDateTime>
#include <QVariant>

// Builds script values from texts, arrays, objects and QVariants, and turns them back into what
// hosts use. Texts and arrays live in counted blocks that Share and Release manage, while the
// other kinds fit into the value itself. Conversions between kinds are left to ScriptOps, with the
// program-wide FormatSettings where the caller gives none.
ScriptValue::ScriptValue(const QString& value) : ScriptValue(QString(value)) {}

ScriptValue::ScriptValue(QString&& value) : FText(nullptr), FKind(kText) {
    // An empty text allocates nothing and keeps a null FText, so whoever follows the pointer must
    // test it first. A new block starts with one reference, that of this value.
    if (!value.isEmpty()) FText = new ScriptText{{1}, std::move(value)};
}

ScriptValue::ScriptValue(std::vector<ScriptValue> value) : FArray(new ScriptArray), FKind(kArray) {
    FArray->Items = std::move(value);
    for (const ScriptValue& item : FArray->Items) {
        // Weight adds 16 for each element to the element's own weight. Depth is one more than that
        // of the deepest array inside and stops at 255, since 256 would wrap to 0 in a quint8.
        FArray->Weight += 16 + ScriptOps::Weight(item);
        if (item.FKind == kArray)
            FArray->Depth = std::max<quint8>(FArray->Depth, quint8(std::min(item.FArray->Depth + 1, 255)));
    }
}

ScriptValue::ScriptValue(const QStringList& value)
    : ScriptValue(std::vector<ScriptValue>(value.begin(), value.end())) {}

ScriptValue::ScriptValue(const ScriptVisible* object)
    : FInt(object ? qint64(object->ScriptHandle()) : 0), FKind(kObject) {}

ScriptValue::ScriptValue(const QVariant& value) : ScriptValue() {
    int type = value.typeId();
    if (type == qMetaTypeId<TDateTime>()) {
        *this = value.value<TDateTime>();
        return;
    }
    // Kinds that would also convert to a whole number are caught before the default: there the
    // text "12" would become the number 12 and a fraction would be lost. What matches nothing
    // stays Null from the delegated constructor.
    switch (type) {
    case QMetaType::UnknownType:
    case QMetaType::Nullptr: break;
    case QMetaType::Bool: *this = value.toBool(); break;
    case QMetaType::Double:
    case QMetaType::Float: *this = value.toDouble(); break;
    case QMetaType::QDateTime: *this = TDateTime::FromQDateTime(value.toDateTime()); break;
    case QMetaType::QDate: *this = TDateTime::FromQDateTime(value.toDate().startOfDay()); break;
    // A time is a fraction of a day: 06:00 is 21600000 ms, which gives 0.25.
    case QMetaType::QTime: *this = TDateTime::FromDouble(value.toTime().msecsSinceStartOfDay() / 86400000.0); break;
    case QMetaType::QStringList: *this = ScriptValue(value.toStringList()); break;
    case QMetaType::QVariantList: {
        const QVariantList list = value.toList();
        *this = ScriptValue(std::vector<ScriptValue>(list.begin(), list.end()));
        break;
    }
    case QMetaType::QByteArray: *this = ScriptValue(ANSIInText(value.toByteArray())); break;
    case QMetaType::QString: *this = ScriptValue(value.toString()); break;
    default:
        if (bool whole = false; value.canConvert<qlonglong>() && (value.toLongLong(&whole), whole))
            *this = value.toLongLong();
        else if (value.canConvert<QString>())
            *this = ScriptValue(value.toString());
    }
}

void ScriptValue::Share() const {
    if (FKind == kArray)
        FArray->Refs.fetch_add(1, std::memory_order_relaxed);
    else if (FText)
        FText->Refs.fetch_add(1, std::memory_order_relaxed);
}

void ScriptValue::Release() {
    // A value with a note is only lent and was never counted, so its block must not be counted
    // down here.
    if (std::exchange(FNote, 0)) return;
    auto last = [](std::atomic<int>& refs) {
        // A count of 1 means that no other value shares the block, which saves the atomic
        // subtraction. The acquire makes what other threads did before their release visible
        // before the delete.
        return refs.load(std::memory_order_acquire) == 1 || refs.fetch_sub(1, std::memory_order_acq_rel) == 1;
    };
    if (FKind == kArray) {
        if (last(FArray->Refs)) delete FArray;
    } else if (FText && last(FText->Refs)) {
        delete FText;
    }
}

bool ScriptValue::ToBool() const { return ScriptOps::Condition(*this, FormatSettings()); }
qint64 ScriptValue::ToInt() const { return ScriptOps::Whole(*this, FormatSettings()); }
double ScriptValue::ToDouble() const { return FKind == kReal ? FReal : ToDouble(FormatSettings()); }
double ScriptValue::ToDouble(const TFormatSettings& formats) const { return ScriptOps::Number(*this, formats).D; }
TDateTime ScriptValue::ToDateTime() const {
    return TDateTime::FromDouble(ScriptOps::Date(*this, FormatSettings()).FReal);
}
QString ScriptValue::ToText() const { return FKind == kText ? ScriptOps::TextOf(*this) : ToText(FormatSettings()); }
const QString& ScriptValue::Text() const { return ScriptOps::TextOf(*this); }
QString ScriptValue::ToText(const TFormatSettings& formats) const { return ScriptOps::Text(*this, formats); }

QVariant ScriptValue::ToVariant() const {
    switch (FKind) {
    case kNull: return {};
    case kBool: return FInt != 0;
    // A number that survives the cast becomes an int, a larger one a qlonglong: 3000000000 would
    // turn into -1294967296 and therefore stays 64 bits wide.
    case kInt: return FInt == int(FInt) ? QVariant(int(FInt)) : QVariant(qlonglong(FInt));
    case kReal: return FReal;
    case kDate: return TDateTime::FromDouble(FReal);
    // Coming back through a QVariant the handle is a plain number, which Object accepts as well.
    case kObject: return QVariant(qulonglong(FInt));
    case kVariable: return FRef->ToVariant();
    case kText: return ScriptOps::TextOf(*this);
    case kArray: {
        QVariantList list;
        list.reserve(qsizetype(FArray->Items.size()));
        for (const ScriptValue& item : FArray->Items) list.append(item.ToVariant());
        return list;
    }
    }
    return {};
}

const std::vector<ScriptValue>& ScriptValue::Items() const {
    // Static, because the caller gets a reference that has to outlive the call.
    static const std::vector<ScriptValue> none;
    return FKind == kArray ? FArray->Items : none;
}

quint64 ScriptValue::ToBits() const {
    if (FKind == kNull || (FKind == kText && !FText)) return 0;
    if (FKind != kArray) return quint64(ToInt());
    quint64 bits = 0;
    // Members are combined by OR, so duplicates do no harm: 1, 4 and 4 give 5. Nested arrays are
    // followed too.
    for (const ScriptValue& item : FArray->Items) bits |= item.ToBits();
    return bits;
}

ScriptVisible* ScriptValue::Object() const {
    if (FKind == kObject || FKind == kInt) return ScriptVisible::OfHandle(quint64(FInt));
    if (FKind != kText || !FText) return nullptr;
    bool whole = false;
    // Only a text that is a whole decimal number apart from surrounding blanks counts as a handle;
    // anything else yields null instead of an error.
    quint64 handle = FText->S.trimmed().toULongLong(&whole);
    return whole ? ScriptVisible::OfHandle(handle) : nullptr;
}
