// The text of a statement as callers build it, line by line, with its parameters. Commands and queries share it.
#pragma once

#include "platform/base/StringList.h"
#include "platform/sql/SqlParams.h"
#include "platform/sql/SqlText.h"

class TSqlConnection;

// The list is handed out itself, so everything here compares it with the text last seen.
class TSqlStatement {
public:
    TStringList& Lines() { return FLines; }
    const TStringList& Lines() const { return FLines; }
    QString Text() const; // without a line break at the end
    void SetText(const QString& text);
    bool IsEmpty() const;
    bool Changed() const { return !(FLines == FSeen); } // since Read

    // "connection" may be null: it tells only how the server quotes.
    const TSqlText& Read(const TSqlConnection* connection);
    TSqlParams& Params(const TSqlConnection* connection);

private:
    TStringList FLines, FSeen;
    std::shared_ptr<const TSqlText> FText = TSqlText::Shared({}, false);
    TSqlParams FParams;
    bool FBackslashes = false;
};
