// What a user typed under the columns of a grid, as one condition: literally for the dataset's own filter, and with
// parameters for a database server.
#pragma once

#include "platform/base/DateTime.h"
#include "platform/data/FieldTypes.h"

#include <QString>
#include <QVariant>
#include <vector>

enum TTextCondition { tcContains, tcEndsWith, tcDiffers, tcEmpty, tcNotEmpty, tcStartsWith };
QString TextConditionCaption(TTextCondition c);
TTextCondition NextTextCondition(TTextCondition c); // the first one after the last

enum TColumnEditors { ceWhole, ceReal, ceDate, ceText };
TColumnEditors EditorsFor(TFieldType type);

// One column with its two editors. Numbers and texts are as typed; of a column of texts only the second text counts.
struct TColumnCondition {
    QString FieldName{};
    TFieldType DataType = ftUnknown;
    QString First{}, Second{};
    TDateTime FirstDate{}, SecondDate{}; // 0: none
    TTextCondition TextCondition = tcContains;
    bool KeepCase = false; // memos of a table in memory are compared as they stand
};

struct TColumnFilter {
    QString Literal;
    QString WithParams;      // ":1000", ":1001" …
    QVariantList Parameters; // number, value, number, value …
};

struct TColumnFilterOptions {
    QString TableAlias{}; // before every field name
    bool ForSQL = false;
    bool Cancelling = false; // "empty" and "not empty" give no condition
};

// A text that is no number or date gives no condition.
TColumnFilter MakeColumnFilter(const std::vector<TColumnCondition>& columns, const TColumnFilterOptions& options);

// The literal condition with its texts as national ones: N'…' after "=" and LIKE.
QString WithNationalTexts(const QString& literal);
