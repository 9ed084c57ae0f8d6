// Statements without rows.
#include "platform/sql/SqlCommand.h"

#include "platform/sql/SqlConnection.h"

// Execute calls Prepare, which raises without a connection or text, then passes the statement and
// its values to the connection's Run and keeps the row count.
void TSqlCommand::Prepare() {
    if (!FConnection) throw EDatabaseError(u"The command has no connection"_s);
    if (FStatement.IsEmpty()) throw EDatabaseError(u"The command has no text"_s);
    FStatement.Read(FConnection);
    FPrepared = true;
}

int TSqlCommand::Execute() {
    Prepare();
    // Stays 0 when Run raises, so no earlier count is left standing.
    FRowsAffected = 0;
    FRowsAffected = int(FConnection->Run(FStatement.Read(FConnection), FStatement.Params(FConnection)));
    return FRowsAffected;
}
