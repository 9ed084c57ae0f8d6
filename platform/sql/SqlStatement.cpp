// Keeps a statement's lines, its outline and its parameters in step.
#include "platform/sql/SqlStatement.h"

#include "platform/sql/SqlConnection.h"

QString TSqlStatement::Text() const { return FLines.ToQStringList().join(u"\r\n"_s); }

void TSqlStatement::SetText(const QString& text) { FLines.SetText(text); }

bool TSqlStatement::IsEmpty() const { return Text().trimmed().isEmpty(); }

// Cuts the text anew only when the lines differ from those last seen or the server's quoting has
// changed, and then hands the names found to FParams. No connection counts as no backslashes.
const TSqlText& TSqlStatement::Read(const TSqlConnection* connection) {
    const bool backslashes = connection && connection->ProviderName() == u"MySQL";
    if (Changed() || backslashes != FBackslashes) {
        FSeen = FLines;
        FBackslashes = backslashes;
        FText = TSqlText::Shared(Text(), backslashes);
        FParams.TakeNames(FText->Params());
    }
    return *FText;
}

// Reads first, so that the names match lines changed since the last call.
TSqlParams& TSqlStatement::Params(const TSqlConnection* connection) {
    Read(connection);
    return FParams;
}
