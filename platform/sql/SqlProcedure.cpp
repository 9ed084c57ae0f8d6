// Builds the call of a procedure for each server and brings its outputs back.
#include "platform/sql/SqlProcedure.h"

#include "platform/data/DataPacket.h"
#include "platform/sql/SqlCatalogue.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlText.h"

// Turns a stored procedure into statements in the dialect of its server and runs them. Prepare
// reads the declared parameters from the catalogue into FDeclared and gives FParams the same names
// and types; ExecProc prepares when needed, builds the call from FDeclared, binds the values by
// name and stores the output row back in FParams. Changing the connection or the name makes the
// next ExecProc prepare again. Inputs appear as :name placeholders; on MySQL and SQL Server
// outputs pass through variables, which a final SELECT returns under the parameters' names.
QStringList ProcedureCallSql(TSqlServerKind server, const QString& name, const std::vector<TSqlProcedureParam>& params,
                             bool function) {
    QStringList arguments, outputs, before;
    for (const TSqlProcedureParam& param : params) {
        const QString value = param.In ? u':' + param.Name : u"NULL"_s;
        const QString variable = u"@nv_"_s + param.Name;
        switch (server) {
        case svMySQL: // outputs need a variable of the session
            arguments.push_back(param.Out ? variable : value);
            // An in-out id gives SET @nv_id=:id, then CALL p(@nv_id), then a SELECT of @nv_id. A
            // pure output is set to NULL, which clears what an earlier call left in the session's
            // variable.
            if (param.Out) before.push_back(u"SET %1=%2"_s.arg(variable, value));
            if (param.Out) outputs.push_back(u"%1 AS %2"_s.arg(variable, QuoteSqlName(server, param.Name)));
            break;
        case svPostgreSQL:
            // A function that is selected from takes only its inputs; CALL wants a place for each
            // output too, filled with NULL.
            if (param.In || !function) arguments.push_back(value);
            break;
        case svSQLServer: // an argument is a constant or a variable
            before.push_back(u"%1 %2=%3"_s.arg(variable, param.TypeText, value));
            arguments.push_back(u"@%1=%2%3"_s.arg(param.Name, variable, param.Out ? u" OUTPUT"_s : QString()));
            if (param.Out) outputs.push_back(u"%1 AS %2"_s.arg(variable, QuoteSqlName(server, param.Name)));
            break;
        case svSQLite: throw EDatabaseError(u"SQLite has no stored procedures"_s);
        }
    }
    const QString list = arguments.join(u", "_s);
    if (server == svPostgreSQL) return {(function ? u"SELECT * FROM "_s : u"CALL "_s) + name + u'(' + list + u')'};
    const QString select = outputs.isEmpty() ? QString() : u"SELECT "_s + outputs.join(u", "_s);
    if (server == svMySQL) {
        QStringList statements = before;
        statements.push_back(u"CALL "_s + name + u'(' + list + u')');
        if (!select.isEmpty()) statements.push_back(select);
        return statements;
    }
    // One batch: variables end with it.
    QString batch = u"SET NOCOUNT ON; "_s;
    // An in-out id of type int gives DECLARE @nv_id int=:id; EXEC p @id=@nv_id OUTPUT; and then
    // the SELECT of @nv_id.
    if (!before.isEmpty()) batch += u"DECLARE "_s + before.join(u", "_s) + u"; "_s;
    batch += u"EXEC "_s + name + (list.isEmpty() ? QString() : u' ' + list);
    return {select.isEmpty() ? batch : batch + u"; "_s + select};
}

void TSqlProcedure::SetConnection(TSqlConnection* c) {
    FConnection = c;
    FPrepared = false;
}

void TSqlProcedure::SetStoredProcName(const QString& name) {
    FName = name;
    FPrepared = false;
}

void TSqlProcedure::Prepare() {
    if (!FConnection || FName.isEmpty()) throw EDatabaseError(u"The procedure has no connection or name"_s);
    const TSqlServerKind server = FConnection->Kind();
    const TSqlName name = SplitSqlName(server, FName);
    // MySQL has no schemas inside a database, so the database part of the name takes that role.
    const QString in = server == svMySQL ? name.Database : name.Schema;
    const QString sql = CatalogueSql(server, sqParameters, server == svSQLServer ? name.Database : QString());
    if (sql.isEmpty()) throw EDatabaseError(u"SQLite has no stored procedures"_s);
    // A procedure without parameters gives no rows below, just as an unknown one would, so its
    // existence is checked apart.
    if (!FConnection->GetProcedureNames(in).contains(name.Name, Qt::CaseInsensitive))
        throw EDatabaseError(u"Stored procedure '%1' not found"_s.arg(FName));
    const TDataPacket rows = FConnection->Select(
        sql, {u"name"_s, server == svSQLServer ? FName : name.Name, u"schema"_s, in.isEmpty() ? QVariant() : in});
    FDeclared.clear();
    QStringList names;
    for (TRow row : rows.Rows.InOrder()) {
        const QString mode = rows.Rows.Column(1).Text(row);
        QString param = rows.Rows.Column(0).Text(row);
        // The bare name serves for the :name placeholders; ProcedureCallSql puts the "@" back for
        // SQL Server.
        if (param.startsWith(u'@')) param.remove(0, 1);
        // Whatever is not OUT counts as an input and whatever is not IN as an output, so INOUT is
        // both.
        FDeclared.push_back({param, mode != u"OUT", mode != u"IN", rows.Rows.Column(2).Text(row)});
        names.push_back(param);
    }
    // Values set before Prepare survive by name, and SetDataType below converts them to the
    // declared types.
    FParams.TakeNames(names);
    for (const TSqlProcedureParam& declared : FDeclared) {
        TSqlColumn type;
        type.TypeText = declared.TypeText;
        ReadSqlType(server, type);
        FParams.ParamByName(declared.Name).SetDataType(type.DataType);
    }
    if (server == svPostgreSQL) {
        const TDataPacket kind = FConnection->Select(
            u"SELECT prokind::text FROM pg_proc WHERE proname = LOWER(:1) LIMIT 1"_s, {u"1"_s, name.Name});
        // A name without a row in pg_proc counts as a function, as does every kind but "p".
        FFunction = kind.Rows.Count() == 0 || kind.Rows.Column(0).Text(kind.Rows.InOrder().front()) != u"p";
    }
    FPrepared = true;
}

void TSqlProcedure::ExecProc() {
    if (!FPrepared) Prepare();
    const QStringList statements = ProcedureCallSql(FConnection->Kind(), FName, FDeclared, FFunction);
    QVariantList pairs;
    // Copied before the run, so a repeated attempt sends the original inputs even when outputs
    // have already been written to FParams.
    for (int i = 0; i < FParams.Count(); ++i) pairs << FParams[i].Name() << FParams[i].Value();
    bool outputs = false;
    for (const TSqlProcedureParam& param : FDeclared) outputs = outputs || param.Out;
    // One after the other on the same session: variables of a lost one are gone.
    FConnection->Retrying([&] {
        for (const QString& sql : statements) {
            // Only the last statement returns a row, and only when there are outputs. Comparing
            // addresses works because sql refers to the element in the list itself.
            if (!outputs || &sql != &statements.back()) {
                FConnection->Execute(sql, pairs);
                continue;
            }
            const TDataPacket rows = FConnection->Select(sql, pairs);
            if (rows.Rows.Count() == 0) continue;
            const TRow row = rows.Rows.InOrder().front();
            for (int i = 0; i < rows.Fields.Count(); ++i) {
                // A column without a parameter of its name is ignored.
                if (TSqlParam* param = FParams.FindParam(rows.Fields[i].Name))
                    param->SetValue(CellInVariant(rows.Rows.Column(i).Cell(row), rows.Fields[i].DataType));
            }
        }
    });
}
