// Tells what kind of expression a text is, once a run, and finds its value.
#include "platform/report/engine/frxExpressions.h"

#include "platform/base/TextRules.h"
#include "platform/data/DataSet.h"
#include "platform/report/frxReport.h"
#include "platform/report/text/frxBrackets.h"
#include "platform/report/text/frxCalls.h"
#include "platform/report/text/frxFormat.h"
#include "platform/script/Script.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {
// The depth stops variables that refer to themselves. The count stops wide nesting: thirty
// variables, each using the next one twice, stay within the depth but need about a billion
// calculations.
constexpr int MostDepth = 32, MostVariables = 100'000;

bool Matches(const QString& text, const QRegularExpression& form) { return form.match(text).hasMatch(); }

ScriptValue InPlaceOfNull(const TField& field) {
    if (field.DataType() == ftBoolean) return false;
    // Relies on the order of the field types: all from ftShortint to ftTimeStamp become 0, and the
    // rest an empty text.
    const bool number = field.DataType() >= ftShortint && field.DataType() <= ftTimeStamp;
    return number ? ScriptValue(0) : ScriptValue(QString());
}

// In IIF(<N> = 0, 0, 1 / <N>) only the chosen value may be computed: the two go in as texts, and Calc gets the chosen one.
QString WithLazyChoices(const QString& expression) {
    // The example becomes Calc(IIF(<N> = 0, '(0)', '(1 / <N>)')). Quotes inside are doubled and
    // line breaks become blanks, so that each choice remains one literal.
    return frxReplaceCalls(expression, {u"iif"_s}, [](const QString&, const QStringList& arguments) {
        const auto quoted = [&](int i) {
            return u"'(%1)'"_s.arg(
                QString(arguments[i]).replace(u'\'', u"''"_s).replace(u'\r', u' ').replace(u'\n', u' '));
        };
        return arguments.size() == 3 ? u"Calc(IIF(%1, %2, %3))"_s.arg(arguments[0], quoted(1), quoted(2)) : QString();
    });
}
} // namespace

TfrxExpressions::TfrxExpressions(TfrxReport& report) : Totals(report), FReport(report) {
    // Names that the script asks for come back through Value, which may replace Null fields; Calc
    // itself asks without that.
    FReport.Script().SetValues([this](const QString& name) { return Value(name); });
}

void TfrxExpressions::Reset() {
    // One moment for the whole run, so that Date and Time do not change between pages.
    FStart = TDateTime::Now();
    // Parsed expressions go together with the totals, since their texts contain what Totals.Take
    // returned.
    FExpressions.clear();
    FSet.clear();
    Totals.Clear();
    Row = {};
    Page = TotalPages = 0;
}

// The order decides. <Orders."Price"> is a name without its marks, a single word may also belong
// to the script, and "Unit Price" is a name, but "A div B" goes to the script because of the
// operator.
TfrxExpressions::TExpression TfrxExpressions::Classify(const QString& expression) {
    const auto unicode = QRegularExpression::UseUnicodePropertiesOption;
    static const QRegularExpression marked(uR"(^<[^<>"]+("[^"]*")?>$)"_s), field(uR"(^[^<>"'()]+\."[^"]*"$)"_s),
        word(uR"(^[^\W\d]\w*$)"_s, unicode), words(uR"(^[^\W\d][\w ]*#?$)"_s, unicode),
        operatorWord(uR"(\b(div|mod|and|or|xor|not|in|is|shl|shr)\b)"_s, QRegularExpression::CaseInsensitiveOption);
    const QString text = TrimText(expression).toString();
    if (Matches(text, marked)) return {TForm::Name, text.sliced(1).chopped(1)};
    if (Matches(text, word)) return {TForm::NameOrScript, text};
    // A declared variable counts as a name even if its characters would make it look like a
    // calculation.
    const bool declared =
        std::ranges::any_of(FReport.Variables, [&](const TfrxVariable& v) { return SameName(v.Name, text); });
    if (text.isEmpty() || declared || Matches(text, field) || (Matches(text, words) && !Matches(text, operatorWord)))
        return {TForm::Name, text};
    return {TForm::Script, WithLazyChoices(Totals.Take(text))};
}

// Variables call this again for their own expressions. Only the outermost call refills the
// allowance, so all nested ones draw on the same count.
ScriptValue TfrxExpressions::Calc(const QString& expression) {
    const QScopedValueRollback depth(FDepth, FDepth + 1);
    if (FDepth == 1) FVariablesLeft = MostVariables;
    if (FDepth > MostDepth + 1 || --FVariablesLeft < 0) throw Exception(u"Variables are nested too deeply"_s);
    auto known = FExpressions.constFind(expression);
    if (known == FExpressions.cend()) known = FExpressions.insert(expression, Classify(expression));
    // A copy, because nested calls may insert into FExpressions while this one is still in use.
    const TExpression parsed = *known;
    if (parsed.Form == TForm::Script) return FReport.Script().Evaluate(parsed.Text);
    const ScriptValue value = FieldOrVariable(parsed.Text, false);
    // Fields and report variables come first; the script is asked only for a single word that gave
    // Null.
    return value.IsNull() && parsed.Form == TForm::NameOrScript ? ScriptName(parsed.Text) : value;
}

// A variable, constant or function of the script; a name that it does not know either is Null.
ScriptValue TfrxExpressions::ScriptName(const QString& name) {
    if (SameName(name, u"True") || SameName(name, u"False")) return SameName(name, u"True");
    const ScriptValue value = FReport.Script().Var(name);
    // Objects of the script have no value to print and count as Null.
    return value.Kind() == ScriptValue::kObject ? ScriptValue() : value;
}

ScriptValue TfrxExpressions::Value(const QString& name) {
    return FieldOrVariable(name, FReport.EngineOptions.ConvertNulls);
}

ScriptValue TfrxExpressions::FieldOrVariable(const QString& name, bool convertNull) {
    const qsizetype dot = name.indexOf(u".\"");
    // Needs at least one character before the dot and a closing quote of its own: in Orders." the
    // only quote would otherwise serve as both.
    if (dot <= 0 || name.size() < dot + 3 || !name.endsWith(u'"')) return Variable(name);
    const QString link = name.first(dot).trimmed();
    // In Orders."Price" the dot is at 6, so the field name begins at 8. The link is tried as user
    // name and as name.
    const TField* field = FindField(link, link, name.sliced(dot + 2).chopped(1));
    if (!field) return {};
    return convertNull && field->IsNull() ? InPlaceOfNull(*field) : ScriptValue(field->Value());
}

ScriptValue TfrxExpressions::Variable(const QString& name) {
    const std::optional<ScriptValue> system = SystemValue(name);
    const ScriptValue own = system ? *system : TemplateVariable(name);
    if (!FReport.OnGetValue) return own;
    const QVariant before = own.ToVariant();
    QVariant value = before;
    FReport.OnGetValue(name, value);
    // An untouched value is returned as it was, without the way through QVariant. The type is
    // compared too, since QVariant takes an integer 1 and a floating-point 1.0 for equal.
    return value.metaType() == before.metaType() && value == before ? own : ScriptValue(value);
}

std::optional<ScriptValue> TfrxExpressions::SystemValue(QStringView name) const {
    const std::pair<QStringView, ScriptValue> names[] = {{u"Date", FStart.Date()},
                                                         {u"Time", TDateTime::FromDouble(FStart - FStart.Date())},
                                                         {u"Page", Page},
                                                         {u"Page#", Page},
                                                         {u"TotalPages", TotalPages},
                                                         {u"TotalPages#", TotalPages},
                                                         {u"Line", Row.Line},
                                                         {u"Line#", Row.LineThrough},
                                                         {u"CopyName#", 1},
                                                         {u"Value", MemoValue}};
    // A Null is passed over, so without a memo value a template variable called Value can still be
    // found.
    for (const auto& [known, value] : names)
        if (SameName(known, name) && !value.IsNull()) return value;
    return {};
}

ScriptValue TfrxExpressions::TemplateVariable(const QString& name) {
    // Values set during the run go before the expression in the template. The key is folded here
    // just as in SetVariable.
    if (const auto set = FSet.isEmpty() ? FSet.cend() : FSet.constFind(FoldName(name)); set != FSet.cend()) return *set;
    for (const TfrxVariable& variable : FReport.Variables)
        if (SameName(variable.Name, name)) return Calc(QString(variable.Expression));
    return {};
}

void TfrxExpressions::SetVariable(const QString& name, const ScriptValue& value) { FSet.insert(FoldName(name), value); }

QString TfrxExpressions::PlainText(const ScriptValue& value) const {
    return TfrxFormat().Write(value, FReport.Script().Formats());
}

// Takes its own copy of the text, because TakeTag changes it before the rest is calculated.
QString TfrxExpressions::Formatted(QString expression) {
    TfrxFormat format;
    format.TakeTag(expression);
    return format.Write(Calc(expression), FReport.Script().Formats());
}

QString TfrxExpressions::Expand(const QString& text) {
    return frxExpand(text, u"[,]"_s, [this](const QString& expression) { return Formatted(expression); });
}

// A closed dataset is opened only if its link allows that. Null covers an unknown link, one
// without a dataset, and a dataset that stays closed.
TDataSet* TfrxExpressions::OpenDataSet(const QString& userName, const QString& name) const {
    const TfrxDBDataset* link = FReport.FindDataSet(userName, name);
    if (!link || !link->DataSet) return nullptr;
    if (link->OpenDataSource && !link->DataSet->Active()) link->DataSet->Open();
    return link->DataSet->Active() ? link->DataSet : nullptr;
}

TField* TfrxExpressions::FindField(const QString& userName, const QString& name, const QString& field) const {
    const TDataSet* rows = OpenDataSet(userName, name);
    TField* found = rows ? rows->FindField(field) : nullptr;
    // A known link whose dataset is closed gives Null without an error; an unknown link, or an
    // open dataset without this field, throws.
    if (!found && (rows || !FReport.FindDataSet(userName, name)))
        throw Exception(u"%1.\"%2\": field not found"_s.arg(userName.isEmpty() ? name : userName, field));
    return found;
}

// An ordinary error is added to the report and printing goes on with false as the result.
// EfrxStopped passes through, and a stopped script is turned into it, so both end the run.
bool TfrxExpressions::Guarded(const TfrxComponent& object, const std::function<void()>& action) {
    try {
        action();
        return true;
    } catch (const EfrxStopped&) {
        throw;
    } catch (const Exception& e) {
        const QString line = u"%1: %2"_s.arg(object.Name.isEmpty() ? object.Class().Name : object.Name, Describe(e));
        if (dynamic_cast<const EScriptStopped*>(&e)) throw EfrxStopped(line);
        FReport.AddError(line);
        return false;
    }
}

QString TfrxExpressions::Describe(const Exception& e) const {
    const auto* fault = dynamic_cast<const EScript*>(&e);
    // The position is added only when the script error knows its line.
    return fault && fault->Line() > 0 ? u"%1 (%2)"_s.arg(e.Message(), fault->Position()) : e.Message();
}
