// Datasets, their fields and queries as scripts see them. What they refuse reaches hosts as the dataset's own exception.
#include "platform/data/ClientDataSet.h"
#include "platform/script/ScriptFunction.h"
#include "platform/script/ScriptMachine.h"
#include "platform/script/ScriptStrings.h"
#include "platform/sql/SqlParams.h"
#include "platform/sql/SqlQuery.h"

using V = ScriptValue;

namespace {
// Reads each byte as one Latin-1 character, so the literals passed here must stay within that set:
// a UTF-8 letter such as é would arrive as two characters.
QString Q(const char* text) { return QString::fromLatin1(text); }

// Reads a field as the script value closest to its type. FieldValues and TField.Value both go
// through here, so a script gets the same value by either way.
V ValueOf(const TField& field) {
    // Null has to be tested first: the typed getters below have no way to tell it from a real
    // value, while an empty script value does.
    if (field.IsNull()) return {};
    switch (KindOf(field.DataType())) {
    // Booleans fall under the whole kind, so they are picked out here; a script then sees True
    // rather than a number. Dates are picked out of the real kind in the same way.
    case ckWhole: return field.DataType() == ftBoolean ? V(field.AsBoolean()) : V(field.AsLargeInt());
    case ckReal: return IsDateType(field.DataType()) ? V(field.AsDateTime()) : V(field.AsFloat());
    default: return field.AsString();
    }
}

// The handler finds the dataset of the call and passes it to f along with the arguments. A handler
// must return a value, so when f returns void an empty one is returned after it has run.
template <class F>
ScriptHandler On(F f) { // a handler on the dataset; f may give nothing
    // f is captured by copy because the handler is called long after On has returned.
    return [f](ScriptCall& c) -> V {
        TDataSet& ds = ScriptClass<TDataSet>::Self(c);
        if constexpr (std::is_void_v<decltype(f(ds, c))>)
            return f(ds, c), V();
        else
            return f(ds, c);
    };
}

// IndexName is registered on TDataSet, so a script can ask any dataset for it; the type is checked
// only when the property is used. The cast is made on a pointer to get null, and so this message,
// rather than std::bad_cast.
TClientDataSet& Client(TDataSet& ds) {
    if (auto* client = dynamic_cast<TClientDataSet*>(&ds)) return *client;
    throw EDatabaseError(u"Only client datasets have named indexes"_s);
}

TField& FieldAt(TDataSet& ds, qint64 index) {
    // The check is made on all 64 bits, before the cast to int: cast first, 4294967296 would turn
    // into 0 and pass. With three fields, 0 to 2 pass, while -1 and 3 raise.
    if (index < 0 || index >= ds.FieldCount()) throw EDatabaseError(u"Index out of range: %1"_s.arg(index));
    return ds.Fields(int(index));
}

// The text of a query. The query may end before the script lets go of it.
class TQueryLines : public ScriptStrings {
public:
    // Keeps only the handle, never a pointer, so a script that holds the list neither keeps the
    // query alive nor reaches into a destroyed one.
    explicit TQueryLines(const TSqlQuery& query) : FQuery(query.ScriptHandle()) {}
    TStringList& Lines() override {
        // Looked up anew on each access, as the query may have ended since the last one. The
        // reference returned belongs to the query and must not be stored.
        auto* query = dynamic_cast<TSqlQuery*>(OfHandle(FQuery));
        if (!query) throw EDatabaseError(u"The query is gone"_s);
        return query->SQL();
    }

private:
    quint64 FQuery;
};

V QuerySql(ScriptCall& c) {
    const TSqlQuery& query = *c.Instance<TSqlQuery>();
    return ScriptMachine::Of(c.Caller()).PartOf(query, [&] { return std::make_shared<TQueryLines>(query); });
}

V SetQuerySql(ScriptCall& c) { // a text or a list of lines
    // Null when the argument is not a list, and then it is taken as text. With q1.SQL := q2.SQL
    // the argument is a list; if its query is gone, Lines raises before the text of q1 is touched.
    auto* lines = c[0].To<ScriptStrings>();
    c.Instance<TSqlQuery>()->SetSQLText(lines ? lines->Lines().Text() : c[0].ToText());
    return {};
}
} // namespace

void RegisterScriptDataSets(ScriptRegistry& registry) {
    // The declarations are strings, so the compiler does not check them against the handlers:
    // c[0], c[1] and so on must follow the declared parameters by hand. In a property's setter the
    // indexes come first and the new value last, as in FieldValues, where c[0] is the field name
    // and c[1] the value.
    registry.AddClass<TDataSet>(Q("TDataSet"), Q("TObject"))
        .Method(Q("procedure Open"), &TDataSet::Open)
        .Method(Q("procedure Close"), &TDataSet::Close)
        .Property(Q("Active: Boolean"), &TDataSet::Active, &TDataSet::SetActive)
        .Method(Q("procedure First"), &TDataSet::First)
        .Method(Q("procedure Next"), &TDataSet::Next)
        .Method(Q("procedure Prior"), &TDataSet::Prior)
        .Method(Q("procedure Last"), &TDataSet::Last)
        .Property(Q("Eof: Boolean"), &TDataSet::Eof)
        .Property(Q("Bof: Boolean"), &TDataSet::Bof)
        .Property(Q("RecordCount: Integer"), &TDataSet::RecordCount)
        .Property(Q("RecNo: Integer"), &TDataSet::RecNo, &TDataSet::SetRecNo)
        .Method(Q("function IsEmpty: Boolean"), &TDataSet::IsEmpty)
        .Method(Q("procedure Edit"), &TDataSet::Edit)
        .Method(Q("procedure Append"), &TDataSet::Append)
        .Method(Q("procedure Insert"), &TDataSet::Insert)
        .Method(Q("procedure Post"), &TDataSet::Post)
        .Method(Q("procedure Cancel"), &TDataSet::Cancel)
        .Method(Q("procedure Delete"), &TDataSet::Delete)
        .Method(Q("function Locate(KeyFields: String; KeyValues: Variant; Options: TLocateOptions = 0): Boolean"),
                On([](TDataSet& ds, ScriptCall& c) {
                    // The options come as the bits of a set; the declared default of 0 is the
                    // empty set.
                    return V(ds.Locate(c[0].ToText(), c[1].ToVariant(), TSet<TLocateOption>::FromBits(c[2].ToBits())));
                }))
        .Method(Q("function FieldByName(FieldName: String): TField"),
                On([](TDataSet& ds, ScriptCall& c) { return V(&ds.FieldByName(c[0].ToText())); }))
        .Method(Q("function FindField(FieldName: String): TField"), &TDataSet::FindField)
        .Property(Q("Fields[Index: Integer]: TField"),
                  On([](TDataSet& ds, ScriptCall& c) { return V(&FieldAt(ds, c[0].ToInt())); }))
        .Property(Q("FieldCount: Integer"), &TDataSet::FieldCount)
        .Property(Q("default FieldValues[FieldName: String]: Variant"),
                  On([](TDataSet& ds, ScriptCall& c) { return ValueOf(ds.FieldByName(c[0].Text())); }),
                  On([](TDataSet& ds, ScriptCall& c) { ds.FieldByName(c[0].Text()).SetValue(c[1].ToVariant()); }))
        .Property(Q("Filter: String"), &TDataSet::Filter, &TDataSet::SetFilter)
        .Property(Q("Filtered: Boolean"), &TDataSet::Filtered, &TDataSet::SetFiltered)
        .Method(Q("procedure DisableControls"), &TDataSet::DisableControls)
        .Method(Q("procedure EnableControls"), &TDataSet::EnableControls)
        .Property(Q("IndexFieldNames: String"), &TDataSet::IndexFieldNames, &TDataSet::SetIndexFieldNames)
        .Property(Q("IndexName: String"), On([](TDataSet& ds, ScriptCall&) { return V(Client(ds).IndexName()); }),
                  On([](TDataSet& ds, ScriptCall& c) { Client(ds).SetIndexName(c[0].ToText()); }));

    registry.AddClass<TField>(Q("TField"), Q("TObject"))
        .Property(
            Q("Value: Variant"), [](ScriptCall& c) -> V { return ValueOf(ScriptClass<TField>::Self(c)); },
            &TField::SetValue)
        .Property(Q("AsString: String"), &TField::AsString, &TField::SetAsString)
        .Property(Q("AsInteger: Integer"), &TField::AsLargeInt, &TField::SetAsLargeInt)
        .Property(Q("AsFloat: Double"), &TField::AsFloat, &TField::SetAsFloat)
        .Property(Q("AsBoolean: Boolean"), &TField::AsBoolean, &TField::SetAsBoolean)
        .Property(Q("AsDateTime: TDateTime"), &TField::AsDateTime, &TField::SetAsDateTime)
        .Property(Q("IsNull: Boolean"), &TField::IsNull)
        .Method(Q("procedure Clear"), &TField::Clear)
        .Property(Q("FieldName: String"), &TField::FieldName)
        .Property(Q("DisplayText: String"),
                  [](ScriptCall& c) -> V { return ScriptClass<TField>::Self(c).DisplayText(); });

    registry.AddClass<TSqlQuery>(Q("TQuery"), Q("TDataSet"))
        .Property(Q("SQL: TStrings"), QuerySql, SetQuerySql)
        .Method(Q("function ParamByName(Name: String): TParam"),
                [](ScriptCall& c) -> V { return &c.Instance<TSqlQuery>()->Params().ParamByName(c[0].ToText()); })
        .Method(Q("procedure ExecSQL"), [](ScriptCall& c) -> V { return c.Instance<TSqlQuery>()->Execute(); });

    // AsInteger, AsFloat, AsBoolean and AsDateTime share the getter of Value and differ only in
    // their setters; AsString has a getter of its own.
    registry.AddClass<TSqlParam>(Q("TParam"), Q("TObject"))
        .Property(Q("Value: Variant"), &TSqlParam::Value, &TSqlParam::SetValue)
        .Property(Q("AsString: String"), &TSqlParam::AsString, &TSqlParam::SetAsString)
        .Property(Q("AsInteger: Integer"), &TSqlParam::Value, &TSqlParam::SetAsLargeInt)
        .Property(Q("AsFloat: Double"), &TSqlParam::Value, &TSqlParam::SetAsFloat)
        .Property(Q("AsBoolean: Boolean"), &TSqlParam::Value, &TSqlParam::SetAsBoolean)
        .Property(Q("AsDateTime: TDateTime"), &TSqlParam::Value, &TSqlParam::SetAsDateTime)
        .Property(Q("IsNull: Boolean"), &TSqlParam::IsNull)
        .Property(Q("FieldName: String"), &TSqlParam::Name)
        .Method(Q("procedure Clear"), &TSqlParam::Clear);
}
