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
    Close();
    QString text = FTableName.isEmpty() ? QString() : QLatin1String("SELECT * FROM ") + FTableName;
    if (!text.isEmpty() && !FFilterSQL.trimmed().isEmpty()) text += QLatin1String("\r\nWHERE ") + FFilterSQL;
    FStatement.SetText(text);
}
