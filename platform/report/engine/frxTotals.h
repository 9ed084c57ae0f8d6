// SUM, AVG, MIN, MAX and COUNT. Before a run every such call in the template gets a counter for each band that holds
// it; in expressions and in the script the call is replaced by frxTotal(number).
#pragma once

#include "platform/script/ScriptValue.h"

#include <map>
#include <set>

class TfrxBand;
class TfrxBandTree;
class TfrxComponent;
class TfrxReport;

class TfrxTotals {
public:
    explicit TfrxTotals(TfrxReport& report) : FReport(report) {}
    void Clear();

    QString Take(const QString& expression);                // the text with its calls replaced
    QString TakeScript(const QString& script);              // the same; any band may turn out to hold these
    void BeginPass(const std::vector<TfrxBandTree>& pages); // makes the counters

    void BeginRows(const TfrxBand& data);
    // True when the row counts in the footer of its page or column. serial: of the printed band, growing
    bool AddRow(const TfrxBand& data, bool visible, qint64 serial);
    void AfterPrinting(const TfrxBand* holder); // null: the page's own objects
    ScriptValue Value(int call) const;          // for Holder

    const TfrxBand* Holder = nullptr;                    // being printed; for a child the band that it hangs on
    qint64 Horizon = std::numeric_limits<qint64>::max(); // rows from this serial on move to the next page

private:
    enum class TFunction { Sum, Avg, Min, Max, Count };
    struct TCall {
        TFunction Function;
        QString Expression;
        const TfrxBand* Data; // null: the holder's
        int Flags;
        friend bool operator==(const TCall&, const TCall&) = default;
    };
    struct TTotal {
        ScriptValue Value;
        qint64 Count = 0;
        void Add(TFunction function, const ScriptValue& value);
    };
    struct TCounter {
        const TfrxBand* Data = nullptr;
        const TfrxBand* ResetWithRowsOf = nullptr;
        TTotal Total;
        std::vector<std::pair<qint64, ScriptValue>> OnPage; // of what is printed on each page: rows that may still move
    };

    QString Replace(const QString& text, std::set<int>& found);
    std::optional<int> ReadCall(TFunction function, const QStringList& arguments);
    void FindCalls(const TfrxComponent& object, std::set<int>& found);
    void AddCounters(const TfrxBand* holder, const TfrxBandTree& page, const std::set<int>& calls);

    TfrxReport& FReport;
    std::vector<TCall> FCalls;
    std::set<int> FScriptCalls;
    std::set<QString> FScriptRoutines; // folded names of the script's own Sum, Max and so on
    std::map<std::pair<int, const TfrxBand*>, TCounter> FCounters; // by call and holder
};
