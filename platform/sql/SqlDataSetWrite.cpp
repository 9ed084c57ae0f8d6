// Writes one changed row of a dataset to the table behind it.
#include "platform/base/TextRules.h"
#include "platform/sql/RowGone.h"
#include "platform/sql/SqlCatalogue.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlDataSet.h"
#include "platform/sql/SqlReader.h"

#include <algorithm>

namespace {

// A statement that grows value by value.
struct TGrowing {
    QString Text;
    TSqlParams Params;

    // Adds a parameter and answers its place holder.
    QString Value(const QVariant& value, TFieldType type) {
        TSqlParam& param = Params.Add(QString::number(Params.Count() + 1));
        // A Boolean field is a Boolean column: the flags of this system are texts.
        if (type == ftBoolean && value.isValid())
            param.SetAsInteger(value.toBool());
        else
            param.SetDataType(type == ftAutoInc ? ftLargeint : type), param.SetValue(value);
        return u':' + param.Name();
    }
};

bool StartsWith(const TSqlColumn& column, const char* word) {
    return column.TypeText.startsWith(QLatin1String(word), Qt::CaseInsensitive);
}

// Servers keep other fractions of a second than we do, and round or cut what they are given: so the server itself brings
// the moment into the column's form. Beyond milliseconds we hold the beginning of the fraction only.
QString HoldsMoment(TSqlServerKind server, const QString& name, const TSqlColumn& column, const TDateTime& moment,
                    TGrowing& sql) {
    constexpr double ms = 1.0 / 86400000;
    const auto at = [&](double later) { return sql.Value(moment + later, ftDateTime); };
    if (server == svSQLite) return name + u'=' + at(0);
    if (server == svSQLServer) // 1/300 s
        return u"%1 BETWEEN %2 AND %3"_s.arg(name, at(-2 * ms), at(2 * ms));
    const qsizetype digits = column.TypeText.indexOf(u'(');
    const int fraction = digits >= 0 ? column.TypeText.mid(digits + 1, 1).toInt() : server == svPostgreSQL ? 6 : 0;
    // Of the hour that comes twice, at the end of summer time, we have read the local time only.
    const QString held = server == svPostgreSQL ? u"CAST(%1 AS TIMESTAMP)"_s.arg(name) : name;
    if (fraction > 3) return u"%1>=%2 AND %1<%3"_s.arg(held, at(0), at(ms));
    return u"%1=CAST(%2 AS %3(%4))"_s.arg(held, at(0), server == svMySQL ? u"DATETIME"_s : u"TIMESTAMP"_s,
                                          QString::number(fraction));
}

QString HoldsNumber(TSqlServerKind server, const QString& name, const TSqlColumn& column, double number,
                    TGrowing& sql) {
    if (StartsWith(column, server == svMySQL ? "FLOAT" : "REAL") && server != svSQLite)
        return name + u'=' + sql.Value(double(float(number)), ftFloat); // it has four bytes
    QString value = sql.Value(number, ftFloat);
    const bool decimal = StartsWith(column, "NUMERIC") || StartsWith(column, "DECIMAL");
    if (!decimal || server == svSQLite || server == svSQLServer) return name + u'=' + value;
    // The column rounds what it is given; of a long number we hold the first digits only.
    constexpr int DigitsOfDouble = 15;
    if (column.Size > 0) value = u"CAST(%1 AS DECIMAL(%2,%3))"_s.arg(value).arg(column.Size).arg(column.Precision);
    if (column.Size > 0 && column.Size <= DigitsOfDouble) return name + u'=' + value;
    return (server == svMySQL ? u"%1+0e0=%2+0e0"_s : u"CAST(%1 AS DOUBLE PRECISION)=CAST(%2 AS DOUBLE PRECISION)"_s)
        .arg(name, value);
}

// Condition that a column still holds the value which was read from it or written to it. "exactly": texts that the
// server's order takes for equal, such as "a" and "A", differ.
QString Holds(TSqlServerKind server, const QString& name, const TSqlColumn& column, TFieldType type,
              const QVariant& value, bool exactly, TGrowing& sql) {
    if (!value.isValid()) return name + u" IS NULL"_s;
    if (type == ftDateTime || type == ftTimeStamp)
        return HoldsMoment(server, name, column, TDateTime::FromVariant(value), sql);
    if (KindOf(type) == ckReal && !IsDateType(type)) return HoldsNumber(server, name, column, value.toDouble(), sql);
    const QString text = sql.Value(value, type);
    if (KindOf(type) == ckText && exactly && server == svMySQL)
        return u"%1=%2 AND BINARY CONVERT(%1 USING utf8mb4)=%2"_s.arg(name, text);
    if (IsMemoType(type) && server == svPostgreSQL) return u"CAST(%1 AS TEXT)=%2"_s.arg(name, text); // JSON too
    return name + u'=' + text;
}

// Columns that can be compared. The long texts of SQL Server cannot, at least the old kinds.
bool IsComparable(TSqlServerKind server, TFieldType type) {
    return IsMemoType(type) ? server != svSQLServer : !IsBlobType(type) && KindOf(type) != ckBytes;
}

} // namespace

TSqlDataSet::TNumber TSqlDataSet::Write(const TRowChange& change) {
    const std::optional<QString>& given = change.Status() == usInserted  ? FSQLInsert
                                          : change.Status() == usDeleted ? FSQLDelete
                                                                         : FSQLUpdate;
    try {
        if (given) {
            if (!given->trimmed().isEmpty()) WriteGiven(change, *given);
            return {};
        }
        const QString table = TargetTable();
        if (table.isEmpty()) Fail(DatabaseTexts::ReadOnly);
        if (change.Status() == usInserted) return WriteNewRow(change, table);
        WriteByKey(change, table);
    } catch (const ESqlError& e) {
        // All datasets answer alike; the server's text is in the log.
        if (e.Kind() == skKeyViolation)
            throw ESqlError(skKeyViolation, e.Code(), QLatin1String(DatabaseTexts::KeyViolation));
        throw;
    }
    return {};
}

void TSqlDataSet::WriteGiven(const TRowChange& change, const QString& sql) {
    const TSqlText text(sql, FConnection->Kind() == svMySQL);
    TSqlParams params;
    params.TakeNames(text.Params());
    params.AssignValues(FStatement.Params(FConnection));
    for (int i = 0; i < params.Count(); ++i) {
        TSqlParam& param = params[i];
        const TField* field = FindField(param.Name());
        const bool old = !field && param.Name().startsWith(u"OLD_"_s, Qt::CaseInsensitive);
        if (old) field = FindField(param.Name().mid(4));
        if (!field) continue;
        const int place = field->Index();
        const bool former = old || change.Status() == usDeleted;
        param.SetDataType(field->DataType() == ftAutoInc ? ftLargeint : field->DataType());
        param.SetValue(former ? change.OldValue(place) : change.NewValue(place));
    }
    const qint64 changed = FConnection->Run(text, params);
    const QString word = text.FirstWord();
    if (changed == 0 && (word == u"UPDATE" || word == u"DELETE"))
        throw ERowGone(skOther, {}, u"The row was changed or deleted by another user"_s);
}

TSqlDataSet::TNumber TSqlDataSet::WriteNewRow(const TRowChange& change, const QString& table) {
    const TSqlServerKind server = FConnection->Kind();
    TGrowing sql;
    QStringList columns, values;
    int numbered = -1; // the field whose value the server gives
    for (int i = 0; i < int(FOrigins.size()); ++i) {
        const QString& column = FOrigins[std::size_t(i)];
        if (column.isEmpty()) continue;
        const QVariant value = change.NewValue(i);
        const bool sequenced =
            !FKeySequence.isEmpty() && server == svPostgreSQL &&
            FKeyFields.section(u';', 0, 0).trimmed().compare(Fields(i).FieldName(), Qt::CaseInsensitive) == 0;
        if (value.isValid()) {
            columns.push_back(QuoteSqlName(server, column));
            values.push_back(sql.Value(value, Fields(i).DataType()));
        } else if (sequenced) {
            columns.push_back(QuoteSqlName(server, column));
            values.push_back(u"nextval(%1)"_s.arg(sql.Value(FKeySequence, ftWideString)));
            numbered = i;
        } else if (Fields(i).DataType() == ftAutoInc) {
            numbered = i;
        }
    }
    const QString number = numbered < 0 ? QString() : QuoteSqlName(server, FOrigins[std::size_t(numbered)]);
    const bool output = server == svSQLServer && numbered >= 0, returning = server == svPostgreSQL && numbered >= 0;
    sql.Text = u"INSERT INTO "_s + table;
    if (!columns.isEmpty() || server == svMySQL) sql.Text += u" ("_s + columns.join(u", "_s) + u')';
    if (output) sql.Text += u" OUTPUT INSERTED."_s + number;
    if (columns.isEmpty() && server != svMySQL)
        sql.Text += u" DEFAULT VALUES"_s;
    else
        sql.Text += u" VALUES ("_s + values.join(u", "_s) + u')';
    if (returning) sql.Text += u" RETURNING "_s + number;

    const TSqlText text(sql.Text, server == svMySQL);
    if (!output && !returning) {
        FConnection->Run(text, sql.Params);
        return numbered < 0 ? TNumber() : TNumber{numbered, FConnection->LastInsertId()};
    }
    TSqlReader reader;
    FConnection->Run(text, sql.Params, &reader);
    const TDataPacket rows = reader.Finish();
    return rows.Rows.Count() == 1 ? TNumber{numbered, rows.Rows.Column(0).Whole(rows.Rows.InOrder().front())}
                                  : TNumber();
}

QStringList TSqlDataSet::KeyNames(const TRowChange* row, bool& unique) {
    const QString table = FConnection ? TargetTable() : QString();
    QStringList names;
    for (const QString& name : FKeyFields.split(u';', Qt::SkipEmptyParts)) names.push_back(name.trimmed());
    unique = false;
    if (table.isEmpty()) return names;
    // Many rows may have Null in a unique key; only SQL Server allows just one.
    const auto isNull = [&](const QString& name) {
        const TField* field = row && FConnection->Kind() != svSQLServer ? FindField(name) : nullptr;
        return field && !row->OldValue(field->Index()).isValid();
    };
    if (std::ranges::any_of(names, isNull)) names.clear();
    for (const QStringList& key : FConnection->GetKeys(table)) {
        QStringList fields;
        for (const QString& column : key) {
            const int field = FieldOf(column);
            if (field >= 0) fields.push_back(Fields(field).FieldName());
        }
        if (fields.size() < key.size() || std::ranges::any_of(fields, isNull)) continue;
        if (names.isEmpty()) names = fields;
        unique = std::all_of(fields.begin(), fields.end(),
                             [&](const QString& f) { return names.contains(f, Qt::CaseInsensitive); });
        if (unique) break;
    }
    return names;
}

void TSqlDataSet::WriteByKey(const TRowChange& change, const QString& table) {
    const TSqlServerKind server = FConnection->Kind();
    TGrowing sql;
    if (change.Status() == usModified) {
        QStringList sets;
        for (int i = 0; i < int(FOrigins.size()); ++i) {
            const QString& column = FOrigins[std::size_t(i)];
            if (column.isEmpty() || !change.Changed(i)) continue;
            const QVariant value = change.NewValue(i);
            if (value == change.OldValue(i)) continue;
            sets.push_back(QuoteSqlName(server, column) + u'=' + sql.Value(value, Fields(i).DataType()));
        }
        if (sets.isEmpty()) return;
        sql.Text = u"UPDATE "_s + table + u" SET "_s + sets.join(u", "_s);
    } else {
        sql.Text = u"DELETE FROM "_s + table;
    }

    bool unique = false;
    const QStringList key = KeyNames(&change, unique);
    const std::vector<TSqlColumn>& declared = FConnection->Columns(table);
    QStringList conditions;
    for (int i = 0; i < int(FOrigins.size()); ++i) {
        const QString& origin = FOrigins[std::size_t(i)];
        const TField& field = Fields(i);
        const TFieldType type = field.DataType();
        if (origin.isEmpty() ||
            !(key.isEmpty() ? IsComparable(server, type) : key.contains(field.FieldName(), Qt::CaseInsensitive)))
            continue;
        const auto column =
            std::ranges::find_if(declared, [&](const TSqlColumn& c) { return SameName(c.Name, origin); });
        conditions.push_back(Holds(server, QuoteSqlName(server, origin),
                                   column == declared.end() ? TSqlColumn() : *column, type, change.OldValue(i), !unique,
                                   sql));
        if (type == ftDateTime || type == ftTimeStamp) unique = false; // two moments may be too close to be told apart
    }
    if (conditions.isEmpty()) Fail(DatabaseTexts::ReadOnly);
    sql.Text += u" WHERE "_s + conditions.join(u" AND "_s);

    const auto write = [&] {
        const qint64 changed = FConnection->Run(TSqlText(sql.Text, server == svMySQL), sql.Params);
        if (changed != 1 && changed >= 0) // SQL Server may not tell
            throw ERowGone(skOther, {}, u"The row was changed or deleted by another user"_s);
    };
    // Without a unique key the statement may meet more than this row, and must then leave no trace.
    unique ? write() : FConnection->AllOrNothing(write);
}
