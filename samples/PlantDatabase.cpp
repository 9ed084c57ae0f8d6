// Makes the sample plant's databases and puts their rows in.
#include "samples/PlantDatabase.h"

#include "KSComponents/data/DefinitieTabel.h"
#include "KSComponents/text/TexteCifrate.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/Utilizatori.h"
#include "design/localtables/TabeleLocale.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"
#include "platform/data/DataPacket.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "platform/sql/SqlTable.h"
#include "production/exporter/ModulDateNVTalvik.h"
#include "production/exporter/TabeleNVTalvik.h"
#include "samples/Pictures.h"
#include "samples/SourceTables.h"
#include "samples/TableFiles.h"

#include <QRegularExpression>

namespace {

// Builds and refills the plant's tables through one connection, from source texts whose marks
// Completed replaces by the prefix and the server's date. Create makes the design tables, the
// questions and the windows table, lets the exporter's module make the other production tables and
// ends with RestoreRows. RestoreRows empties and fills both places but leaves the questions alone.
// Rows from the sources go through Insert, which asks the server for the columns and lets
// MadeValue turn cells such as "hash(x)" into values.
const QString PostgreSQL = u"PostgreSQL"_s, Questions = u"IntrebariFormular"_s;

// The design database's tables that production reads or the plant has rows for; an engine adds the others when it starts.
std::vector<std::pair<QString, TDefinitieTabel>> DesignTables() {
    using namespace TabelLocal;
    TDefinitieTabel offers = Oferte();
    TDefinitieTabel orders = Comenzi();
    for (TDefinitieTabel* table : {&offers, &orders})
        table->Coloane.push_back({u"Urgenta"_s, Coloana::Text(20)}); // the plant's extra field
    // The names still hold their marks, and Create completes them: in March "{M}" gives "03", with
    // its zero.
    return {{u"SetariDateLoc"_s, SetariDateLoc()},
            {u"NV_Ver"_s, NV_Ver()},
            {u"UsersList"_s, UsersList()},
            {u"Clienti"_s, Clienti()},
            {u"Dealer"_s, Dealer()},
            {u"CampuriSupOfCom"_s, CampuriSupOfCom()},
            {u"Oferte_{Y}"_s, offers},
            {u"Oferte_{Y-1}"_s, offers},
            {u"Oferte2_{Y}"_s, Oferte2()},
            {u"Oferte2_{Y-1}"_s, Oferte2()},
            {u"Comenzi"_s, orders},
            {u"Optimizari_{Y}_{M}"_s, Optimizari()},
            {u"StocProfile01"_s, StocProfile()},
            {u"SetariOptiProfile01"_s, SetariOptiProfile()},
            {u"SetariMasini"_s, SetariMasini()}};
}

// The format ends at the first semicolon and the rest is the caption, so "PNG;a;b" gives a PNG
// with the caption "a;b".
QVariant PlaceholderCell(const QString& formatAndCaption, QSize size) {
    return Placeholder(formatAndCaption.section(u';', 0, 0), size, formatAndCaption.section(u';', 1));
}

// Cells like "parola(admin1)", whose value is made; nothing for every other text. Making one takes its time, and tests
// put the same rows in again and again.
std::optional<QVariant> MadeValue(const QString& text) {
    using TMake = QVariant (*)(const QString&);
    static const QHash<QString, TMake> makers = {
        {"hash", [](const QString& s) { return QVariant(ParolaInHash(s)); }},           // a production user's password
        {"parola", [](const QString& s) { return QVariant(ParolaInFormaStocata(s)); }}, // a designer's
        {"tabel", [](const QString& s) { return QVariant(NestedTable(s)); }},           // see TableFiles.h
        {"imagine",
         [](const QString& s) {
             return PlaceholderCell(s, {320, 320});
         }}, // "PNG;caption", see Pictures.h
        {"document",
         [](const QString& s) {
             return PlaceholderCell(s, {595, 842});
         }},
    };
    // The whole cell must have this form, and the argument runs to the last bracket:
    // "parola(a(b))" passes on "a(b)".
    static const QRegularExpression form(u"^(\\w+)\\((.*)\\)$"_s);
    // Keyed by the whole cell, so "hash(x)" and "parola(x)" stay apart. It lives as long as the
    // process and has no lock, so calls must not overlap in two threads.
    static QHash<QString, QVariant> made;
    const auto known = made.constFind(text);
    if (known != made.constEnd()) return *known;
    const QRegularExpressionMatch m = form.match(text);
    // A word that is not among the makers gives a null pointer here, and the cell stays plain
    // text.
    const TMake maker = m.hasMatch() ? makers.value(m.captured(1)) : nullptr;
    if (!maker) return {};
    // The maker runs before the entry is added, so one that throws leaves no empty value behind
    // for the next call.
    return made[text] = maker(m.captured(2));
}

// What the exporter's module needs around it while Create makes the tables: the connection, the
// settings and the texts. Messages are collected instead of shown, as there may be nobody to read
// them.
struct TProductionHost : IGazdaDateNVTalvik {
    TSqlConnection& Con;
    TSqlTable Table;
    TNVTrsStringsV2 Texts;
    // Built in the constructor's body, once Table has its connection and name. It stands after
    // Table so that it is destroyed before it.
    std::unique_ptr<TSetariDateCDS> Settings;
    QStringList Messages;

    explicit TProductionHost(TSqlConnection& con) : Con(con) {
        Table.SetConnection(&con);
        Table.SetTableName(u"SetariDateLoc"_s);
        Settings = std::make_unique<TSetariDateCDS>(Table);
    }
    TSqlConnection& DateLocale() override { return Con; }
    TSetariDateCDS& SetariDateLoc() override { return *Settings; }
    const TNVTrsStringsV2& RS() override { return Texts; }
    void ShowMessage(const QString& text) override { Messages << text; }
};

} // namespace

TPlantDatabase::TPlantDatabase(TSqlConnection& con)
    : FCon(con), FPlace(LocDateTalvik(con.ProviderName(), con.Database())) {
    if (!FPlace.Cunoscut()) throw Exception(con.ProviderName() + u" holds no production database."_s);
    CompleteazaNumeTabeleTalvik(FNames, FPlace.Prefix);
    // Read once, so that all names and rows made through this object agree, even when midnight or
    // a new year passes meanwhile.
    FToday = DataOraDePeServer(con, FPlace.SQL_NOW);
}

QString TPlantDatabase::Completed(QString text) const {
    const int year = FToday.Year();
    return text.replace(u"{P}"_s, FPlace.Prefix)
        .replace(u"{Y}"_s, QString::number(year))
        .replace(u"{Y-1}"_s, QString::number(year - 1))
        .replace(u"{M}"_s, u"%1"_s.arg(FToday.Month(), 2, 10, QChar(u'0')))
        .replace(u"{W}"_s, NumeTabelSaptamana({}, FToday).mid(1))
        .replace(u"{T}"_s, FormatDateTime(u"yyyymmdd"_s, FToday))
        .replace(u"{D}"_s, FormatDateTime(u"yyyy-mm-dd hh:nn:ss"_s, FToday));
}

// Looks for a production table that is not in DesignTables, so the design tables alone do not
// count. Case is ignored because PostgreSQL turns unquoted names into lower case.
bool TPlantDatabase::Exists() const {
    const QStringList tables =
        FCon.GetTableNames(FCon.ProviderName() == PostgreSQL ? u"nvtalvik"_s : FPlace.BazaDeDate);
    return tables.contains(u"Posturi"_s, Qt::CaseInsensitive);
}

void TPlantDatabase::Create() {
    const QString server = FCon.ProviderName();
    // On PostgreSQL both places are schemas of the connected database. Otherwise the connected
    // database is the design one, and only the production database has to be made.
    if (server == PostgreSQL) {
        FCon.Execute(u"CREATE SCHEMA nilvo"_s);
        FCon.Execute(u"CREATE SCHEMA nvtalvik"_s);
    } else {
        FCon.Execute(u"CREATE DATABASE "_s + FPlace.BazaDeDate);
    }
    const auto create = [&](const TDefinitieTabel& def, const QString& table) {
        CreeazaTabel(def, FCon, table, u"InnoDB"_s);
    };
    for (const auto& [table, definition] : DesignTables()) create(definition, Completed(table));
    // The windows table has a column for every question that there is when it is made.
    create(TabelNVTalvik(&TNVTalvikTableNames::IntrebariFormular).Definitie({}), FNames.IntrebariFormular);
    Fill(Design, {});
    // Only the questions go in now, as the other production tables do not exist yet; RestoreRows
    // brings their rows.
    Fill(Production, Questions);

    TProductionHost host(FCon);
    TDateNVTalvik production(host);
    production.SeteazaNumeTabele_An(FToday.AddMonths(-12));
    // The host shows nothing, so a collected message is the sign that something went wrong, and it
    // ends Create before the production rows go in.
    if (!host.Messages.isEmpty()) throw Exception(host.Messages.join(u'\n'));
    // This also empties the design tables filled above, so their rows are not there twice.
    RestoreRows();
}

void TPlantDatabase::RestoreRows() {
    for (TSchema schema : {Design, Production}) {
        Empty(schema);
        // Empty has kept the questions, so filling them again would double them.
        Fill(schema, {}, schema == Production ? Questions : QString());
    }
}

void TPlantDatabase::AddFirstWindow() {
    const auto exists = [this](const QString& rows) {
        TSqlQuery query(&FCon);
        query.Open(Completed(u"SELECT 1 FROM "_s + rows));
        return !query.IsEmpty();
    };
    if (exists(u"{P}profile_{Y} WHERE CodBare='000100010001'"_s))
        throw Exception(u"The first window is there already."_s);
    const QString users = u"UsersList"_s;
    // Asked before any row goes in, because the rows of the source may include a user themselves.
    const bool hasUsers = exists(users);
    // The rows go in as one unit: half a window could already satisfy the check above and block a
    // second attempt.
    FCon.AllOrNothing([&] {
        for (const TSourceTable& table :
             ReadSourceTables(u"PrimaFereastra.txt"_s, [this](QString text) { return Completed(std::move(text)); }))
            if (table.Name != users || !hasUsers) Insert(table.Name, table.Columns, table.Rows);
    });
}

// The questions stay, as the windows table has columns for them, and so does the version of the production tables.
void TPlantDatabase::Empty(TSchema schema) {
    const bool production = schema == Production, schemas = FCon.ProviderName() == PostgreSQL;
    const QString place = schemas      ? QLatin1String(production ? "nvtalvik" : "nilvo")
                          : production ? FPlace.BazaDeDate
                                       : FCon.Database();
    // The list comes from the server and not from DesignTables, so tables that an engine added are
    // emptied too, while Fill brings back only the rows of the sources.
    for (const QString& table : FCon.GetTableNames(place))
        if (!production || (!SameName(table, Questions) && !SameName(table, u"NV_Ver"_s)))
            FCon.Execute(u"DELETE FROM "_s + (production ? FPlace.Prefix : QString()) + table);
}

// An empty onlyTable lets every table through. Both names are compared exactly as the source
// writes them, before the prefix is put in front.
void TPlantDatabase::Fill(TSchema schema, const QString& onlyTable, const QString& butTable) {
    const bool production = schema == Production;
    for (const TSourceTable& table : ReadSourceTables(QLatin1String(production ? "Productie.txt" : "Proiectare.txt"),
                                                      [this](QString text) { return Completed(std::move(text)); }))
        if ((onlyTable.isEmpty() || table.Name == onlyTable) && table.Name != butTable)
            Insert(production ? FPlace.Prefix + table.Name : table.Name, table.Columns, table.Rows);
}

// Columns that may not be Null get 0, an empty text, or "NO" at the posts.
void TPlantDatabase::Insert(const QString& table, const QStringList& columns, const std::vector<QStringList>& rows) {
    QStringList all = columns;
    QHash<QString, QString> defaults;
    QString numbered; // a column that the server numbers, whose values are given here
    for (const TSqlColumn& c : FCon.GetColumns(table)) {
        // Rows with given numbers do not move PostgreSQL's own counter. The column is remembered
        // so that the counter can be set at the end: with 7 as the highest number, the next row
        // gets 8.
        if (c.AutoIncrement && columns.contains(c.Name, Qt::CaseInsensitive)) numbered = c.Name;
        if (c.Nullable || c.AutoIncrement) continue;
        const bool text = c.DataType == ftString || c.DataType == ftWideString;
        // The name is tested before the type, so a "Post..." column gets 'NO' whatever its type.
        // The keys are in lower case because the server may spell a column differently from the
        // source.
        defaults[c.Name.toLower()] = QLatin1String(c.Name.startsWith(u"Post"_s, Qt::CaseInsensitive) ? "'NO'"
                                                   : text                                            ? "''"
                                                                                                     : "0");
        // Added behind the given columns, so the cells of a row keep their positions. A row has no
        // cell there, which reads as empty and takes the default.
        if (!all.contains(c.Name, Qt::CaseInsensitive)) all << c.Name;
    }
    QStringList groups;
    QVariantList parameters;
    for (const QStringList& row : rows) {
        QStringList values;
        for (int i = 0; i < all.size(); ++i) {
            const QString text = row.value(i);
            if (const auto made = MadeValue(text)) {
                // The list holds a name and a value for each parameter, so its size grows by two
                // and the names run p0, p2, p4. Made values are bound because a picture's bytes
                // cannot stand in the statement as plain text.
                const QString name = u"p%1"_s.arg(parameters.size());
                values << u':' + name;
                parameters << name << *made;
            } else {
                // An empty cell takes the column's default, or NULL where there is none. Other
                // text is quoted with its apostrophes doubled, so "l'an" becomes 'l''an'; numbers
                // are quoted too, and the server converts them.
                values << (text.isEmpty() ? defaults.value(all[i].toLower(), u"NULL"_s)
                                          : u'\'' + QString(text).replace(u'\'', u"''"_s) + u'\'');
            }
        }
        groups << u'(' + values.join(u", "_s) + u')';
    }
    // Without rows there is no statement, as VALUES needs at least one group.
    if (!groups.isEmpty())
        FCon.Execute(u"INSERT INTO %1 (%2) VALUES %3"_s.arg(table, all.join(u", "_s), groups.join(u", "_s)),
                     parameters);
    // PostgreSQL's numbers do not follow the given ones by themselves.
    if (!numbered.isEmpty() && FCon.Kind() == svPostgreSQL)
        FCon.Select(u"SELECT setval(pg_get_serial_sequence('%1', '%2'), MAX(%2)) FROM %1"_s.arg(table, numbered));
}
