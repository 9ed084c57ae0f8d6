// How a value is written into a memo.
#pragma once

#include <QString>

class ScriptValue;
struct TFormatSettings;

enum TfrxFormatKind { fkText, fkNumeric, fkDateTime, fkBoolean };

struct TfrxFormat {
    TfrxFormatKind Kind = fkText;
    QString FormatStr;                           // "%2.2n", "#,##0.00;-0;zero", "dd.mm.yyyy", "Nu,Da"
    QString DecimalSeparator, ThousandSeparator; // empty: the run's

    // Null is empty; a value that is not of the format's kind is written as plain text.
    QString Write(const ScriptValue& value, const TFormatSettings& run) const;
    // Cuts a tag such as " #n%2,2f" off the end of the expression and becomes that format.
    void TakeTag(QString& expression);
};
