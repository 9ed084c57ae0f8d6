// What the module does with any table: dropping and renaming it, making it after a dataset, filling it from a dataset or
// from the file in which an older version kept it.
#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/DefinitieTabel.h"
#include "KSComponents/files/Fisiere.h"
#include "containers/FisierPartajat.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "platform/base/Cai.h"
#include "platform/base/Check.h"
#include "platform/base/TextRules.h"

#include <QFileInfo>
#include <QScopeGuard>

// Builds SQL text to drop, rename, create and fill tables of the local database. There are two
// ways to fill one. A dataset first shapes the table after its own fields, then sends its rows as
// arrays of parameter values. An older .cds file works the other way round: the columns the table
// already has decide what is looked up in the file, and the rows go in one by one. Dataset fields
// and parameters are matched by position, so the order of the field names must stay the same from
// the statement text to the binding.
bool TDateLoc::DropTable(const QString& TableName) { return DropTableInDB(TableName, ucDL); }

bool TDateLoc::DropTableInDB(const QString& TableName, TSqlConnection& UniConn) {
    VerificaNumeSQL(TableName);
    UniConn.Execute(u"DROP TABLE "_s + TableName);
    return true;
}

// False means that there was no such table, since DropTableInDB returns nothing but true.
bool TDateLoc::DropTableIfExistsInDB(const QString& TableName, TSqlConnection& UniConn) {
    return TableExistsInDB(TableName, UniConn) && DropTableInDB(TableName, UniConn);
}

bool TDateLoc::TableExistsInDB(const QString& TableName, TSqlConnection& UniConn) {
    return !TableName.isEmpty() && NumeleTabelelor(UniConn).contains(TableName, Qt::CaseInsensitive);
}

bool TDateLoc::RenameTable(const QString& OldTableName, const QString& NewTableName) {
    VerificaNumeSQL(OldTableName);
    VerificaNumeSQL(NewTableName);
    // SQL Server renames through a procedure that takes the names as arguments: A to B gives
    // sp_rename 'A', B. The other servers get ALTER TABLE A RENAME TO B.
    const QString sql = ucDL.Kind() == svSQLServer ? u"sp_rename '%1', %2"_s : u"ALTER TABLE %1 RENAME TO %2"_s;
    ucDL.Execute(sql.arg(OldTableName, NewTableName));
    return true;
}

// ---- A table after a dataset -----------------------------------------------------------------------------------------

namespace {

// The names come in field order and are checked here because the callers paste them into SQL text,
// where a name cannot be a parameter.
QStringList NumeleCampurilor(const TDataSet& ds) {
    QStringList nume;
    for (int i = 0; i < ds.FieldCount(); ++i) {
        nume << ds.Fields(i).FieldName();
        VerificaNumeSQL(nume.last());
    }
    return nume;
}

QString TextInsert(const QString& tabel, const QStringList& coloane) {
    return u"INSERT INTO %1 (%2) VALUES(%3)"_s.arg(tabel, coloane.join(u", "_s),
                                                   ListaParametriSQL(int(coloane.size()), 1));
}

// Runs the statement once for each of these rows; parameter n is the dataset's field n, counted from 1.
void RuleazaPeRanduri(TSqlConnection& con, const QString& sql, TDataSet& ds, const std::vector<TBookmark>& randuri) {
    if (randuri.empty()) return;
    TSqlCommand comanda(&con);
    comanda.SetSQLText(sql);
    // Each parameter carries one value per row, so the single Execute below covers all the rows.
    comanda.Params().SetValueCount(int(randuri.size()));
    std::vector<TSqlParam*> parametri;
    for (int i = 0; i < ds.FieldCount(); ++i) {
        const TFieldType tip = ds.Fields(i).DataType();
        // Looked up by name, not by place: in an UPDATE the key fields come first in the dataset
        // but last in the statement.
        parametri.push_back(&comanda.Params().ParamByName(QString::number(i + 1)));
        parametri.back()->SetDataType(tip == ftAutoInc ? ftLargeint : tip == ftBoolean ? ftString : tip);
    }
    for (int rand = 0; rand < int(randuri.size()); ++rand) {
        // This moves the dataset's own cursor, which stays on the last of these rows afterwards.
        ds.GotoBookmark(randuri[rand]);
        for (int i = 0; i < ds.FieldCount(); ++i) {
            const TField& camp = ds.Fields(i);
            const bool fanion = camp.DataType() == ftBoolean && !camp.IsNull(); // its column is a text of one character
            // True becomes X and false an empty text. Null takes the other branch, so it is not
            // turned into false.
            parametri[i]->SetValueAt(rand, fanion ? QVariant(camp.AsBoolean() ? u"X"_s : u""_s) : camp.Value());
        }
    }
    comanda.Execute();
}

} // namespace

// The first AKeyFieldCount fields are the key; with 0 the table gets no index from here. An
// auto-number field becomes a plain large integer, because its values come from the dataset.
void TDateLoc::CreazaSiActualizeazaTabelSQLDupaCDS(TDataSet& cds, const QString& ANumeTabel, int AKeyFieldCount) {
    VerificaNumeSQL(ANumeTabel);
    const QStringList nume = NumeleCampurilor(cds);
    TDefinitieTabel tabel;
    for (int i = 0; i < cds.FieldCount(); ++i) {
        const TField& camp = cds.Fields(i);
        const TTipColoana tip{{}, camp.DataType() == ftAutoInc ? ftLargeint : camp.DataType(), true, camp.Size()};
        tabel.Coloane.push_back({nume[i], tip});
        tabel.Pasi.push_back(Pas::Adauga(nume[i], tip));
        // A text also gets a change step with the dataset's size, for a table that already has the
        // column in another size.
        if (tip.Tip == ftString || tip.Tip == ftWideString) tabel.Pasi.push_back(Pas::Schimba(nume[i], tip));
    }
    if (AKeyFieldCount > 0) {
        // With fields A, B, C and a count of 2 the index is on A,B.
        tabel.Indecsi = {{u"PrimaryIdx"_s, nume.mid(0, AKeyFieldCount).join(u',')}};
        tabel.Pasi.push_back(Pas::Indexeaza(tabel.Indecsi.front()));
    }
    if (TableExists(ANumeTabel)) return ActualizeazaTabel(tabel, ucDL, ANumeTabel);
    CreeazaTabel(tabel, ucDL, ANumeTabel, FMySQLDefaultEngine);
    // The table has just come into being, so what was known about existing tables no longer holds.
    TableExistsReset();
}

// Only adds rows. Those already in the table are not compared, so a second call with the same
// dataset tries to insert its rows again.
void TDateLoc::SalveazaCDSInTabel(TDataSet& cds, const QString& ANumeTabel) {
    CreazaSiActualizeazaTabelSQLDupaCDS(cds, ANumeTabel, 0);
    RuleazaPeRanduri(ucDL, TextInsert(ANumeTabel, NumeleCampurilor(cds)), cds, cds.VisibleRows());
}

void TDateLoc::SalveazaCDSInTabelCuUpdate(TDataSet& cds, const QString& ANumeTabel, int AKeyFieldCount) {
    // Without a key the WHERE of the update would be empty, and rows could not be told apart as
    // new or existing.
    NV_CHECK(AKeyFieldCount > 0 && AKeyFieldCount <= cds.FieldCount());
    CreazaSiActualizeazaTabelSQLDupaCDS(cds, ANumeTabel, AKeyFieldCount);
    const QStringList nume = NumeleCampurilor(cds), chei = nume.mid(0, AKeyFieldCount);
    TSqlQuery existente(&ucDL);
    // The keys are read once, before anything is written. A new key that occurs twice in the
    // dataset therefore goes into noi both times.
    existente.Open(u"SELECT %1 FROM %2"_s.arg(chei.join(u", "_s), ANumeTabel));
    existente.SetIndexFieldNames(chei.join(u';'));

    std::vector<TBookmark> noi, deActualizat;
    for (cds.First(); !cds.Eof(); cds.Next()) {
        QVariantList cheie;
        for (int i = 0; i < AKeyFieldCount; ++i) cheie << cds.Fields(i).Value();
        (existente.FindKey(cheie) ? deActualizat : noi).push_back(cds.GetBookmark());
    }
    QStringList egalitati;
    // Numbered like the fields. With fields A, B, C and one key, the update reads SET B=:2, C=:3
    // WHERE A=:1.
    for (int i = 0; i < nume.size(); ++i) egalitati << u"%1=:%2"_s.arg(nume[i]).arg(i + 1);
    const QString update = u"UPDATE %1 SET %2 WHERE %3"_s.arg(ANumeTabel, egalitati.mid(AKeyFieldCount).join(u", "_s),
                                                              egalitati.mid(0, AKeyFieldCount).join(u" AND "_s));
    ucDL.AllOrNothing([&] {
        RuleazaPeRanduri(ucDL, TextInsert(ANumeTabel, nume), cds, noi);
        // When every field belongs to the key there is nothing to set, and the SET list would be
        // empty.
        if (nume.size() > AKeyFieldCount) RuleazaPeRanduri(ucDL, update, cds, deActualizat);
    });
}

// ---- A table from its older file -------------------------------------------------------------------------------------

namespace {

using TValoareVeche = std::function<QVariant()>;

// Returns how a column gets its value from the file's current row; an empty function when the file has nothing for it.
TValoareVeche SursaColoanei(const QString& coloana, const TDataSet& fisier) {
    // The fields are looked up once per column; the returned functions keep these pointers and
    // read whatever row is current when called. They must not outlive the dataset.
    const TField *omonim = fisier.FindField(coloana), *cale = fisier.FindField(u"CaleFisier"_s),
                 *id = fisier.FindField(u"IDUnicOferta"_s), *incheiere = fisier.FindField(u"DataIncheiereExec"_s);
    if (cale && SameName(coloana, u"Fisier"_s)) {
        // The content of the file that CaleFisier points to comes first. If the path is empty or
        // no such file is on the disk, the row's own Fisier field is used, if there is one.
        return [=]() -> QVariant {
            const QString peDisc = CalePeDisc(cale->AsString());
            if (!cale->AsString().isEmpty() && QFileInfo(peDisc).isFile())
                return CitesteFisierPartajat(peDisc).Continut;
            return omonim ? omonim->Value() : QVariant();
        };
    }
    // Taken from the first eight characters of IDUnicOferta: 12345678AB gives 12345678. Text that
    // is no number, or a file without that field, gives 0.
    if (SameName(coloana, u"CreatIn"_s))
        return [=] { return id ? TextInIntreg(id->AsString().left(8)).value_or(0) : 0; };
    // A date in March 2000 gives 200003; Null gives an empty text.
    if (incheiere && SameName(coloana, u"IncheiereExec"_s))
        return [=] { return incheiere->IsNull() ? QString() : FormatDateTime(u"yyyymm"_s, incheiere->AsDateTime()); };
    return omonim ? TValoareVeche([=] { return omonim->Value(); }) : TValoareVeche();
}

// Returns what a column gets in place of Null.
QVariant ValoareGoala(const TSqlColumn& coloana) {
    // A memo that allows Null keeps it; other texts become empty.
    if (KindOf(coloana.DataType) == ckText && (!IsMemoType(coloana.DataType) || !coloana.Nullable)) return u""_s;
    return SameName(coloana.Name, u"CodUnic"_s) ? QVariant(0) : QVariant();
}

// An auto-number is copied only when it is the one named; otherwise the server numbers the rows.
void CopiazaRandurile(TSqlConnection& con, TDataSet& fisier, const QString& tabel, const QString& autonumar) {
    std::vector<TSqlColumn> coloane = con.GetColumns(tabel);
    std::erase_if(coloane, [&](const TSqlColumn& c) { return c.AutoIncrement && !SameName(c.Name, autonumar); });
    QStringList nume;
    std::vector<TValoareVeche> surse;
    // nume, surse, coloane and the parameters share one index, so columns must be left out before
    // this loop, not in it.
    for (const TSqlColumn& coloana : coloane) {
        nume << coloana.Name;
        surse.push_back(SursaColoanei(coloana.Name, fisier));
    }
    TSqlCommand insert(&con);
    insert.SetSQLText(TextInsert(tabel, nume));
    TSqlParams& parametri = insert.Params();
    for (int i = 0; i < nume.size(); ++i)
        parametri[i].SetDataType(coloane[i].AutoIncrement ? ftLargeint : coloane[i].DataType);
    for (fisier.First(); !fisier.Eof(); fisier.Next()) {
        for (int i = 0; i < nume.size(); ++i) {
            const QVariant valoare = surse[i] ? surse[i]() : QVariant();
            parametri[i].SetValue(valoare.isValid() ? valoare : ValoareGoala(coloane[i]));
        }
        insert.Execute();
    }
}

// With the file's own numbers; the server's next one follows them.
void CopiazaCuAutonumar(TSqlConnection& con, TDataSet& fisier, const QString& tabel, const QString& autonumar) {
    // In this order the copying ends on the row with the highest number, which the sequence
    // restart below relies on.
    fisier.SetIndexFieldNames(autonumar);
    // SQL Server refuses explicit values for an identity column unless this is on, and a session
    // can have it on for one table only.
    if (con.Kind() == svSQLServer) con.Execute(u"SET IDENTITY_INSERT %1 ON"_s.arg(tabel));
    // Runs also when the copying throws. The exception is caught inside because one leaving a
    // scope guard would end the program.
    const auto laLoc = qScopeGuard([&] {
        try {
            if (con.Kind() == svSQLServer) con.Execute(u"SET IDENTITY_INSERT %1 OFF"_s.arg(tabel));
        } catch (const EDatabaseError&) { // the connection has logged it
        }
    });
    CopiazaRandurile(con, fisier, tabel, autonumar);
    // PostgreSQL does not advance a sequence when rows bring their own numbers. If the last one is
    // 41, the sequence restarts with 42.
    if (con.Kind() != svPostgreSQL) return;
    const qint64 urmatorul = fisier.FieldByName(autonumar).AsLargeInt() + 1;
    con.Execute(u"ALTER SEQUENCE %1_%2_seq RESTART WITH %3"_s.arg(tabel, autonumar).arg(urmatorul));
}

} // namespace

void TDateLoc::UmpleSQLDinCDS(const QString& sNumeTabel, const QString& sNumeTabel2, const QString& AutoIncField) {
    const QString cale = FVarNV->sDateLocalePath + sNumeTabel + u".cds"_s;
    // The file itself marks work still to be done; without it the call does nothing.
    if (!StareFisier(CalePeDisc(cale)).Exista()) return;
    RaporteazaProgres(sNumeTabel + u" -> "_s + ucDL.ProviderName());
    try {
        TKSClientDataSet fisier;
        fisier.LoadFromFileMsgPlus(cale);
        // Both tables are filled in one unit, so a failure in the second also undoes the first.
        // The second one gets its auto-numbers from the server.
        ucDL.AllOrNothing([&] {
            if (!AutoIncField.isEmpty() && fisier.FindField(AutoIncField))
                CopiazaCuAutonumar(ucDL, fisier, sNumeTabel, AutoIncField);
            else
                CopiazaRandurile(ucDL, fisier, sNumeTabel, {});
            if (!sNumeTabel2.isEmpty()) CopiazaRandurile(ucDL, fisier, sNumeTabel2, {});
        });
        // Deleted only after the rows are in. After a failed import the file is still there for
        // the next attempt.
        StergeFisier(cale);
    } catch (const Exception& e) {
        // The error is shown and goes no further, so the caller carries on.
        FNVEng->ShowMessage(e.Message() + u"\r\n\r\n"_s + cale);
    }
}
