// Queries with a text of their own.
#include "platform/sql/SqlQuery.h"

#include "platform/sql/SqlConnection.h"

// Open and Execute both close the dataset before they touch the statement; Open then sets the text
// and the parameters, while Execute prepares and runs at once.
void TSqlQuery::SetSQLText(const QString& text) {
    Close();
    FStatement.SetText(text);
}

int TSqlQuery::Execute() {
    Close();
    Prepare();
    // Zero first, so a failing Run does not leave the earlier count.
    FRowsAffected = 0;
    FRowsAffected = int(Connection()->Run(FStatement.Read(Connection()), FStatement.Params(Connection())));
    return FRowsAffected;
}

void TSqlQuery::Open(const QString& sql, const QVariantList& perechi) {
    SetSQLText(sql);
    Params().AssignPairs(perechi);
    Open();
}
