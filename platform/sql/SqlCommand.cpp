// Statements without rows.
#include "platform/sql/SqlCommand.h"

#include "platform/sql/SqlConnection.h"

void TSqlCommand::Prepare() {
    if (!FConnection) throw EDatabaseError(QStringLiteral("The command has no connection"));
    if (FStatement.IsEmpty()) throw EDatabaseError(QStringLiteral("The command has no text"));
    FStatement.Read(FConnection);
    FPrepared = true;
}

int TSqlCommand::Execute() {
    Prepare();
    FRowsAffected = 0;
    FRowsAffected = int(FConnection->Run(FStatement.Read(FConnection), FStatement.Params(FConnection)));
    return FRowsAffected;
}
