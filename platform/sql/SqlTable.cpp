// One table by name.
#include "platform/sql/SqlTable.h"

void TSqlTable::SetTableName(const QString& name) {
    FTableName = name;
    Compose();
}

void TSqlTable::SetFilterSQL(const QString& where) {
    FFilterSQL = where;
    Compose();
}

void TSqlTable::Compose() {
    // Closed first, so no rows of the old statement stay open beside the new text.
    Close();
    QString text = FTableName.isEmpty() ? QString() : u"SELECT * FROM "_s + FTableName;
    // Blanks alone add no WHERE, which would otherwise end the statement.
    if (!text.isEmpty() && !FFilterSQL.trimmed().isEmpty()) text += u"\r\nWHERE "_s + FFilterSQL;
    FStatement.SetText(text);
}
