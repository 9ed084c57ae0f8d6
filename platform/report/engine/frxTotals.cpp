// Finding the calls of totals in a template, and counting for them.
#include "platform/report/engine/frxTotals.h"

#include "platform/base/TextRules.h"
#include "platform/report/engine/frxBandTree.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/frxReport.h"
#include "platform/report/objects/frxMemoView.h"
#include "platform/report/objects/frxReportPage.h"
#include "platform/report/objects/frxRichView.h"
#include "platform/report/text/frxBrackets.h"
#include "platform/report/text/frxCalls.h"
#include "platform/report/text/frxRtf.h"
#include "platform/script/Script.h"
#include "platform/script/ScriptOps.h"

#include <QRegularExpression>

namespace {
// Numbers each distinct call of a total, keeps a counter for each pair of call and holding band,
// and gives the value to show while that band is printed. Take, TakeScript and BeginPass find the
// calls through Replace and ReadCall; the index in FCalls is the number in frxTotal. BeginPass
// makes the counters, BeginRows resets them, AddRow feeds them, Value reads them for Holder, and
// AfterPrinting settles or empties them. Rows that a page break may still move wait in OnPage, and
// Horizon decides whether they count.
constexpr int WithInvisible = 1, Running = 2;
constexpr int MostCalls = 2000; // each may get a counter for every band
const auto AnyCase = QRegularExpression::CaseInsensitiveOption;

// A null holder, the page's own objects, is no page end; BeginsPage takes it.
bool EndsPage(const TfrxBand* holder) {
    return holder && (holder->Kind == bkPageFooter || holder->Kind == bkColumnFooter);
}
// What may be printed anew after a break, before rows that a break has taken along.
bool BeginsPage(const TfrxBand* holder) {
    return !holder || holder->Kind == bkPageHeader || holder->Kind == bkColumnHeader || holder->Kind == bkOverlay ||
           holder->Kind == bkHeader || holder->Kind == bkGroupHeader;
}
bool IsFooter(const TfrxBand* holder) {
    return EndsPage(holder) || (holder && (holder->Kind == bkFooter || holder->Kind == bkGroupFooter));
}
} // namespace

// Numbers in texts taken before this no longer hold, because FCalls starts again from 0.
void TfrxTotals::Clear() {
    FCalls.clear();
    FScriptCalls.clear();
    FScriptRoutines.clear();
    FCounters.clear();
}

// The set is dropped: only the text matters here, and BeginPass gets the same number from ReadCall
// when it meets the same call.
QString TfrxTotals::Take(const QString& expression) {
    std::set<int> found;
    return Replace(expression, found);
}

QString TfrxTotals::TakeScript(const QString& script) {
    static const QRegularExpression routine(uR"(\b(?:function|procedure)\s+(SUM|AVG|MIN|MAX|COUNT)\b)"_s, AnyCase);
    static const QRegularExpression literal(uR"('((?:[^'\n]|'')*)')"_s);
    // Has to come before any call is read, since Replace gives no number to a one-argument call of
    // a name declared here.
    for (const QRegularExpressionMatch& match : routine.globalMatch(script))
        FScriptRoutines.insert(FoldName(match.captured(1)));
    // Only the numbers are kept from this step, not the changed literal. Doubled quotes are halved
    // first, so that the expression is read as it will be at run time.
    for (const QRegularExpressionMatch& match : literal.globalMatch(script)) // texts for memos and for Calc
        Replace(match.captured(1).replace(u"''"_s, u"'"_s), FScriptCalls);
    return Replace(script, FScriptCalls);
}

QString TfrxTotals::Replace(const QString& text, std::set<int>& found) {
    // The position in this list is cast to TFunction, so both must keep the same order.
    static const QStringList functions = u"sum avg min max count"_s.split(u' ');
    return frxReplaceCalls(text, functions, [&](const QString& name, const QStringList& arguments) {
        if (arguments.size() == 1 && FScriptRoutines.contains(name)) return QString();
        const std::optional<int> call = ReadCall(TFunction(functions.indexOf(name)), arguments);
        if (call) found.insert(*call);
        return call ? u"frxTotal(%1)"_s.arg(*call) : QString();
    });
}

// Nothing when the arguments are not those of a total, as in Max(a, b).
std::optional<int> TfrxTotals::ReadCall(TFunction function, const QStringList& arguments) {
    // COUNT takes (band, flags), the others (expression, band, flags). Missing arguments read as
    // empty: SUM(x) has no band and flags 0, while SUM(x, Band1, 3) sets both flags.
    const int band = function == TFunction::Count ? 0 : 1;
    TCall call{function, band ? arguments[0] : QString(), nullptr, arguments.value(band + 1).toInt()};
    if (const QString name = arguments.value(band); !name.isEmpty()) {
        call.Data = dynamic_cast<const TfrxBand*>(FReport.FindObject(name));
        if (!call.Data || call.Data->Kind != bkData) return {};
    }
    const auto known = std::ranges::find(FCalls, call);
    const int number = int(known - FCalls.begin());
    // A new call gets the size of the list as its number, so the 2001st distinct call stops the
    // report, while a repeat of an earlier call still finds its number.
    if (number == MostCalls) throw EfrxStopped(u"too many totals"_s);
    if (known == FCalls.end()) FCalls.push_back(call);
    return number;
}

void TfrxTotals::FindCalls(const TfrxComponent& object, std::set<int>& found) {
    const auto inBrackets = [&](const QString& text, const QString& delimiters) {
        for (const TfrxBracket& bracket : frxBrackets(text, delimiters)) Replace(bracket.Expression, found);
    };
    const auto* memo = dynamic_cast<const TfrxMemoView*>(&object);
    // These texts hold expressions only inside brackets, and a memo has its own delimiters. The
    // properties read further down are expressions as a whole.
    for (QStringView name : {u"Text", u"FileLink"})
        if (const TfrxProp* prop = object.Class().FindProp(name))
            inBrackets(prop->Get(object).toString(), memo ? memo->ExpressionDelimiters : u"[,]"_s);
    if (const auto* rich = dynamic_cast<const TfrxRichView*>(&object))
        for (const TfrxParagraph& paragraph : frxReadRtf(rich->Rtf, {}))
            inBrackets(paragraph.Text(), rich->ExpressionDelimiters);
    for (QStringView name : {u"Highlight.Condition", u"Condition", u"Filter", u"Expression"})
        if (const TfrxProp* prop = object.Class().FindProp(name)) Replace(prop->Get(object).toString(), found);
    // Bands inside are passed over because BeginPass visits them as holders, or as children of a
    // holder, with counters of their own.
    for (const auto& child : object.Objects())
        if (!dynamic_cast<const TfrxBand*>(child.get())) FindCalls(*child, found);
}

void TfrxTotals::BeginPass(const std::vector<TfrxBandTree>& pages) {
    FCounters.clear();
    // Calls in the script and in variables may be asked for while any band prints, so they get a
    // counter with every holder.
    std::set<int> anywhere = FScriptCalls;
    for (const TfrxVariable& variable : FReport.Variables) Replace(variable.Expression, anywhere);
    for (const TfrxBandTree& page : pages) {
        std::set<int> calls = anywhere;
        FindCalls(page.Page, calls);
        AddCounters(nullptr, page, calls);
        for (TfrxBand* holder : page.Bands) {
            calls = anywhere;
            // Child bands add their calls to the band they hang on, which is also what Holder
            // names while they print.
            for (const TfrxBand* band : page.WithChildren(holder)) FindCalls(*band, calls);
            AddCounters(holder, page, calls);
        }
    }
}

void TfrxTotals::AddCounters(const TfrxBand* holder, const TfrxBandTree& page, const std::set<int>& calls) {
    const TfrxBand* owner = page.DataBandOf(holder);
    for (int number : calls) {
        const TCall& call = FCalls[std::size_t(number)];
        TCounter counter;
        // Without a named band the call counts rows of the holder's data band. If there is none
        // either, no counter is made and Value gives 0.
        counter.Data = call.Data ? call.Data : owner;
        // A footer starts afresh with the rows of its own data band, even when it totals another
        // band. Group, page and column footers and the report summary keep null here:
        // AfterPrinting empties the footers, and the summary goes on adding.
        if (holder && holder->Kind == bkFooter)
            counter.ResetWithRowsOf = owner;
        else if (!IsFooter(holder) && !(holder && holder->Kind == bkReportSummary))
            counter.ResetWithRowsOf = counter.Data;
        if (call.Flags & Running) counter.ResetWithRowsOf = nullptr;
        if (counter.Data) FCounters.try_emplace({number, holder}, counter);
    }
}

void TfrxTotals::BeginRows(const TfrxBand& data) {
    for (auto& [key, counter] : FCounters)
        if (counter.ResetWithRowsOf == &data) counter.Total = {}, counter.OnPage.clear();
}

bool TfrxTotals::AddRow(const TfrxBand& data, bool visible, qint64 serial) {
    bool endsPage = false;
    int evaluated = -1; // the counters of one call stand together
    ScriptValue value;
    for (auto& [key, counter] : FCounters) {
        const auto& [number, holder] = key;
        if (counter.Data != &data) continue;
        // A copy, so that it stays good even if calculating the expression adds to FCalls and
        // moves its elements.
        const TCall call = FCalls[std::size_t(number)];
        if (!visible && !(call.Flags & WithInvisible)) continue;
        // Calculated once a row for each call and reused for its other holders.
        if (std::exchange(evaluated, number) != number) {
            // Set before calculating: if that breaks off, the value stays null and the row is left
            // out.
            value = call.Function == TFunction::Count ? ScriptValue(1) : ScriptValue();
            FReport.Expressions().Guarded(data, [&] {
                if (call.Function == TFunction::Count) return;
                const ScriptValue read = FReport.Expressions().Calc(call.Expression);
                const bool summed = call.Function == TFunction::Sum || call.Function == TFunction::Avg;
                // Whole numbers stay whole in a sum, other values become doubles, and an empty
                // text stays null. MIN and MAX compare values as they were read.
                if (!summed || read.IsNull() || read.Kind() == ScriptValue::kInt)
                    value = read;
                else if (read.Kind() != ScriptValue::kText || !read.Text().isEmpty())
                    value = read.ToDouble(FReport.Script().Formats());
            });
        }
        // Nulls do not count as rows either: AVG over 4, null and 8 is 12 / 2 = 6.
        if (value.IsNull()) continue;
        endsPage |= EndsPage(holder) && !FScriptCalls.contains(number);
        // Such a holder may print before it is known which rows stay on the page, so the row is
        // kept with its serial instead of being added for good.
        if (EndsPage(holder) || BeginsPage(holder))
            counter.OnPage.emplace_back(serial, value);
        else
            counter.Total.Add(call.Function, value);
    }
    return endsPage;
}

void TfrxTotals::AfterPrinting(const TfrxBand* holder) {
    if (!IsFooter(holder) && !BeginsPage(holder)) return;
    for (auto& [key, counter] : FCounters) {
        if (key.second != holder) continue;
        const TCall& call = FCalls[std::size_t(key.first)];
        // With Horizon 12 and waiting rows 10, 11 and 12, the first two go into the total and row
        // 12 waits for the next page.
        for (const auto& [serial, value] : counter.OnPage)
            if (serial < Horizon) counter.Total.Add(call.Function, value);
        std::erase_if(counter.OnPage, [&](const auto& row) { return row.first < Horizon; });
        // Emptied only after the settled rows were added, so a page footer starts the next page
        // with just the rows that moved. A running total keeps its sum.
        if (IsFooter(holder) && !(call.Flags & Running)) counter.Total = {};
    }
}

ScriptValue TfrxTotals::Value(int call) const {
    const auto counter = FCounters.find({call, Holder});
    if (counter == FCounters.end()) return 0;
    const TFunction function = FCalls[std::size_t(call)].Function;
    // Works on a copy: waiting rows are added for this reading only, so asking twice gives the
    // same result and AfterPrinting can still settle them.
    TTotal total = counter->second.Total;
    for (const auto& [serial, value] : counter->second.OnPage)
        if (serial < Horizon) total.Add(function, value);
    if (total.Count == 0) return 0;
    return function == TFunction::Avg ? ScriptValue(total.Value.ToDouble() / double(total.Count)) : total.Value;
}

// The first value is taken as it is, so MIN and MAX need no starting value. COUNT adds ones, and
// AVG keeps the sum here and is divided in Value.
void TfrxTotals::TTotal::Add(TFunction function, const ScriptValue& value) {
    ScriptPlainContext context;
    if (Count++ == 0)
        Value = value;
    else if (function != TFunction::Min && function != TFunction::Max)
        ScriptOps::Add(Value, Value, value, context);
    else if (ScriptOps::Order(value, Value, context) ==
             (function == TFunction::Min ? ScriptOps::oLess : ScriptOps::oGreater))
        Value = value;
}
