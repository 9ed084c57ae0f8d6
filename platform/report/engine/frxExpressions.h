// The values of a report's expressions: fields of the linked datasets, system names, variables, and the rest through
// the template's script.
#pragma once

#include "platform/report/engine/frxTotals.h"
#include "platform/report/frxLimits.h"

#include <QHash>

class TDataSet;
class TField;
class TfrxComponent;
class TfrxReport;

class TfrxExpressions {
public:
    explicit TfrxExpressions(TfrxReport& report);
    void Reset(); // before a run

    // These raise what goes wrong.
    ScriptValue Calc(const QString& expression); // as it stands between brackets, without a format tag
    ScriptValue Variable(const QString& name);   // Null when unknown
    ScriptValue Value(const QString& name);      // behind <Name> in a script: a field or a variable
    void SetVariable(const QString& name, const ScriptValue& value); // until the next run
    QString PlainText(const ScriptValue& value) const;
    QString Formatted(QString expression); // its value by its format tag
    QString Expand(const QString& text);   // with the formatted values in place of the expressions in "[" and "]"

    // Null without such a link, and when it has no open dataset.
    TDataSet* OpenDataSet(const QString& userName, const QString& name) const;
    TField* FindField(const QString& userName, const QString& name, const QString& field) const; // null when closed

    // Runs the action; what it raises becomes an error line in the object's name. False after an error.
    bool Guarded(const TfrxComponent& object, const std::function<void()>& action);
    QString Describe(const Exception& e) const; // with its place in the script

    // Where the layout stands.
    struct TRow {
        int Line = 0;        // in the group or detail
        int LineThrough = 0; // of the band in the whole run
    } Row;
    int Page = 0, TotalPages = 0;
    ScriptValue MemoValue;
    TfrxTotals Totals;

private:
    enum class TForm { Name, NameOrScript, Script };
    struct TExpression {
        TForm Form;
        QString Text;
    };
    TExpression Classify(const QString& expression);
    std::optional<ScriptValue> SystemValue(QStringView name) const;
    ScriptValue TemplateVariable(const QString& name);
    ScriptValue FieldOrVariable(const QString& name, bool convertNull);
    ScriptValue ScriptName(const QString& name);

    TfrxReport& FReport;
    TDateTime FStart;
    QHash<QString, TExpression> FExpressions;
    QHash<QString, ScriptValue> FSet; // by folded name
    int FDepth = 0;
    int FVariablesLeft = 0; // for the outermost one: variables may name each other many times over
};
