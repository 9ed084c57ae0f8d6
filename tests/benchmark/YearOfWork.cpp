// The server makes the rows itself, as copies of the sample plant's with other keys.
#include "tests/benchmark/YearOfWork.h"

#include "KSComponents/text/TexteCifrate.h"
#include "samples/PlantDatabase.h"

namespace {
// A user's place in this list is his number modulo 4. PostOf and OfWindow both count on that, so
// that reads carry the names of users of that post.
constexpr int Posts[] = {1, 2, 3, 8};
constexpr qint64 FirstCode = 500'000'000'000;

// In statements, "n" is the number of the row that is made.
QString Div(const QString& a, int b) { return u"CAST(FLOOR(%1/%2) AS INTEGER)"_s.arg(a).arg(b); }
// Both helpers paste "a" as it stands. Div needs a sum in parentheses, or the division would take
// its last term alone.
QString Mod(const QString& a, int b) { return u"MOD(%1, %2)"_s.arg(a).arg(b); }
} // namespace

TYearOfWork& TYearOfWork::On(const QString& server) {
    static auto& years = *new std::map<QString, std::unique_ptr<TYearOfWork>>; // go with their servers
    // The entry is null until the constructor has finished; if that throws, the next call for the
    // server builds it again.
    std::unique_ptr<TYearOfWork>& year = years[server];
    if (!year) year = std::make_unique<TYearOfWork>(server);
    // Done at each call, not just the first, as another server's year may have been asked for in
    // between.
    year->PointSettingsHere();
    return *year;
}

// Unset, unreadable, zero and negative values all give the default. The variable is read at each
// call, so it must not change once the rows are made.
int TYearOfWork::Windows() {
    const int asked = qEnvironmentVariableIntValue("NV_WINDOWS");
    return asked > 0 ? asked : 100'000;
}
// At 100,000 windows the last 8000 are unread, from 92,000 on; at 1000 windows it is the last
// half, from 500 on.
int TYearOfWork::FirstUnread() { return Windows() - std::min(Windows() / 2, 8000); }
// Window 2, profile 3 gives 500000000023. AddOrders numbers the rows of profiles the same way, as
// window * 10 + profile.
QString TYearOfWork::Code(int window, int profile) {
    return QString::number(FirstCode + qint64(window) * ProfilesPerWindow + profile);
}
// The number is the ID that the constructor gives the user, in five digits: user 7 has USER00107
// before the password.
QString TYearOfWork::LoginCode(int user) { return u"USER%1secret"_s.arg(100 + user, 5, 10, QChar(u'0')); }
int TYearOfWork::PostOf(int user) { return Posts[user % std::size(Posts)]; }

// The order matters: AddReads selects from the rows that AddOrders makes, and the statistics are
// taken last, or the planner would still reckon with the few rows of the sample.
TYearOfWork::TYearOfWork(const QString& server) : TProbaProductie(server, true), FMySQL(server == u"MySQL"_s) {
    if (FMySQL) Executa(u"SET GLOBAL innodb_buffer_pool_size=2147483648, innodb_log_file_size=536870912"_s);
    const QString password = ParolaInHash(u"secret"_s);
    // The names u0 to u49 are the ones that OfWindow writes as readers.
    for (int user = 0; user < Users; ++user)
        Executa(u"INSERT INTO {P}Utilizatori (ID, UserName, Nume, Parola) VALUES (:id, :u, :u, :p)"_s,
                {u"id"_s, 100 + user, u"u"_s, u"u%1"_s.arg(user), u"p"_s, password});
    Executa(u"UPDATE {P}Posturi SET BlocareRescanare=''"_s);
    AddOrders();
    AddReads();
    if (!FMySQL) Executa(u"VACUUM ANALYZE"_s);
    for (const QString& table : {u"ferestre"_s, u"rame"_s, u"profile"_s, u"profileunice"_s, u"log"_s})
        if (FMySQL) Randuri(u"ANALYZE TABLE {P}%1_{Y}"_s.arg(table));
}

QString TYearOfWork::Text(const QString& prefix, const QString& number) const {
    return u"CONCAT('%1', %2)"_s.arg(prefix, number);
}

// When that window was made.
QString TYearOfWork::Moment(const QString& window) const {
    // The seconds from New Year to Azi, shared out among the windows. With Azi 181 days into the
    // year and 100,000 windows, each gets 156.384 seconds, and window 10 falls 1563 seconds after
    // New Year.
    const double seconds = (Azi.ToDouble() - TDateTime::FromDate(Azi.Year(), 1, 1).ToDouble()) * 86400;
    const QString after = u"FLOOR(%1*%2)"_s.arg(window, QString::number(seconds / Windows(), 'f', 3));
    return (FMySQL ? u"TIMESTAMP '{Y}-01-01 00:00:00' + INTERVAL %1 SECOND"_s
                   : u"TIMESTAMP '{Y}-01-01' + %1 * INTERVAL '1 second'"_s)
        .arg(after);
}

// Adds copies of the table's one row that meets "model", in which the named columns have these values.
void TYearOfWork::Copy(const QString& table, const QString& model, int rows, const TValues& values) {
    QStringList columns, expressions;
    for (const TSqlColumn& column : Con.GetColumns(Completat(table))) {
        // The server numbers the copies itself; the model's own number would be a duplicate.
        if (column.AutoIncrement) continue;
        columns << column.Name;
        expressions << u"m."_s + column.Name;
        // Names are compared without case, as servers may report them in another case than ours. A
        // value whose column the table lacks is passed over, which lets OfWindow serve tables of
        // different shape.
        for (auto value = values.begin(); value != values.end(); ++value)
            if (value.key().compare(column.Name, Qt::CaseInsensitive) == 0) expressions.last() = *value;
    }
    // Both ranges include their end, hence rows - 1 below: n goes from 0 to rows - 1, and "rows"
    // has to be at least 1.
    const QString numbers = FMySQL ? u"(SELECT CAST(seq AS SIGNED) AS n FROM seq_0_to_%1) numbers"_s
                                   : u"generate_series(0::bigint, %1) n"_s;
    // One call of arg fills all markers in a single pass, so the percent signs of a date format
    // among the expressions survive. If no row meets the model, the join is empty and nothing is
    // added.
    Executa(u"INSERT INTO %1 (%2) SELECT %3 FROM (SELECT * FROM %1 WHERE %4 LIMIT 1) m, %5"_s.arg(
        table, columns.join(u','), expressions.join(u','), model, numbers.arg(rows - 1)));
}

// The large base keeps the number at fifteen digits: order 7 gives the year and 100000000000007.
QString TYearOfWork::OrderId(const QString& order) const { return Text(u"{Y}"_s, u"100000000000000+"_s + order); }

// The values of a row that belongs to that window and is read at these posts.
TYearOfWork::TValues TYearOfWork::OfWindow(const QString& window, std::initializer_list<int> posts,
                                           TValues values) const {
    // Window 23 is element 4 of order 2. Orders count from 0 and elements from 1.
    const QString order = Div(window, WindowsPerOrder), element = Mod(window, WindowsPerOrder) + u"+1"_s;
    // These replace values of the same name that the caller gave.
    values.insert({{u"IDUnicOferta"_s, OrderId(order)},
                   {u"CodUnicOferta"_s, u"1000+"_s + order},
                   {u"CodUnicComanda"_s, u"1000+"_s + order},
                   {u"CodCicluProd"_s, u"1000+"_s + Div(order, 10)},
                   {u"NrFisierCNC"_s, u"1000+"_s + order},
                   {u"Data"_s, Moment(window)}});
    for (const QString& column :
         {u"CodUnicElement"_s, u"PrimulCodUnicElement"_s, u"CodUnicElementFereastra"_s, u"NrFer"_s})
        values[column] = element;
    for (const int post : posts) {
        // A post outside the list gets 4, the position after the last. Window 13 at post 3 gives 2
        // + 4 * (13 mod 12), which is u6, and PostOf(6) is 3.
        const int firstUser = int(std::find(std::begin(Posts), std::end(Posts), post) - Posts);
        // arg fills the lowest markers first, so %3 and %4 are left for the values of each column
        // below.
        const QString read = u"CASE WHEN %1<%2 THEN %3 ELSE %4 END"_s.arg(window).arg(FirstUnread());
        values[u"Post%1"_s.arg(post)] =
            read.arg(Text(u"u"_s, u"%1+4*%2"_s.arg(firstUser).arg(Mod(window, Users / 4))), u"'NO'"_s);
        // AddReads takes the time and the station of the log from these columns, and knows an
        // unread row by 'NO'.
        values[u"Post%1Data"_s.arg(post)] = read.arg(Moment(window), u"NULL"_s);
        values[u"Post%1Statie"_s.arg(post)] = read.arg(u"'Statia 1'"_s, u"NULL"_s);
    }
    return values;
}

void TYearOfWork::AddOrders() {
    const QString n = u"n"_s, window3 = u"CodUnicElement=3"_s, profile = u"CodBare='010100030005'"_s;
    // The counts fit together when the number of windows is a multiple of ten; otherwise the last
    // windows would name an order that has no row.
    const int windows = Windows(), orders = windows / WindowsPerOrder, profiles = windows * ProfilesPerWindow;
    const QString created = Moment(u"n*%1"_s.arg(WindowsPerOrder));
    Copy(u"Oferte_{Y}"_s, u"CodUnicOferta=101"_s, orders,
         {{u"IDUnicOferta"_s, OrderId(n)},
          {u"CodUnicOferta"_s, u"1000+n"_s},
          {u"NumeFisier"_s, Text(u"Oferta "_s, u"1000+n"_s)},
          {u"CreatIn"_s,
           (FMySQL ? u"DATE_FORMAT(%1, '%Y%m%d')"_s : u"CAST(TO_CHAR(%1, 'YYYYMMDD') AS INTEGER)"_s).arg(created)},
          {u"TotalFerestreUsi"_s, QString::number(WindowsPerOrder)},
          {u"TotalRame"_s, QString::number(2 * WindowsPerOrder)}});
    // Copy needs a row to start from, and "1=1" accepts whichever it finds.
    TPlantDatabase(Con).Insert(u"Comenzi"_s, {u"CodUnic"_s, u"Nume"_s}, {{u"201"_s, u"Ana Pop"_s}});
    Copy(u"Comenzi"_s, u"1=1"_s, orders,
         {{u"CodUnic"_s, u"1000+n"_s},
          {u"CodUnicOferta"_s, u"1000+n"_s},
          {u"IDUnicOferta"_s, OrderId(n)},
          {u"CodCicluProd"_s, u"1000+"_s + Div(n, 10)}});
    Copy(u"{P}IDUnicOferta"_s, u"1=1"_s, orders, {{u"IDUnicOferta"_s, OrderId(n)}});
    Copy(u"{P}ferestre_{Y}"_s, window3, windows, OfWindow(n, {3, 8}, {}));
    // Two rings for each window: row 7 is ring 1 of window 3.
    Copy(u"{P}rame_{Y}"_s, window3, 2 * windows, OfWindow(Div(n, 2), {2}, {{u"NrRama"_s, Mod(n, 2)}}));
    // Row 235 is the sixth profile of window 23, on ring 1.
    const TValues ofProfile = OfWindow(Div(n, ProfilesPerWindow), {1},
                                       {{u"CodBare"_s, Text({}, u"%1+n"_s.arg(FirstCode))},
                                        {u"NrRama"_s, Mod(n, 2)},
                                        {u"IDUnicProfil"_s, Mod(n, ProfilesPerWindow) + u"+1"_s}});
    Copy(u"{P}profile_{Y}"_s, profile, profiles, ofProfile);
    Copy(u"{P}profileunice_{Y}"_s, profile, profiles, ofProfile);

    // This week's tables hold the documents of the windows that are still to be read.
    const int unread = windows - FirstUnread();
    // The parentheses are for Div, which would otherwise divide FirstUnread() alone.
    Copy(u"{P}ferestre2_{W}"_s, window3, unread, OfWindow(u"(n+%1)"_s.arg(FirstUnread()), {}, {}));
    Copy(u"{P}profile2_{W}"_s, profile, unread * ProfilesPerWindow,
         {{u"CodBare"_s, Text({}, Code(FirstUnread(), 0) + u"+n"_s)}});
}

void TYearOfWork::AddOtherElements() {
    // Another run would add the rows a second time.
    if (std::exchange(FOtherElements, true)) return;
    const QString n = u"n"_s;
    Copy(u"{P}termopane_{Y}"_s, u"NrTermopan=1"_s, Windows(), OfWindow(n, {6}, {{u"CodBare"_s, Text(u"T"_s, n)}}));
    Copy(u"{P}accesorii_{Y}"_s, u"CodUnicElement=5"_s, Windows(), OfWindow(n, {7}, {}));
    Copy(u"{P}consumelement_{Y}"_s, u"PrimulCodUnicElement=1"_s, Windows(), OfWindow(n, {}, {}));
    // Just the new tables are analysed here; the constructor has done the others. The casts give
    // both branches one type.
    for (const QString& table : {u"termopane"_s, u"accesorii"_s, u"consumelement"_s})
        FMySQL ? void(Randuri(u"ANALYZE TABLE {P}%1_{Y}"_s.arg(table)))
               : void(Executa(u"VACUUM ANALYZE {P}%1_{Y}"_s.arg(table)));
}

// Each post's log is selected from the table it reads, so times, users and stations agree with it.
// At 100,000 windows that is 920,000 profiles, 184,000 rings and twice 92,000 windows.
void TYearOfWork::AddReads() {
    for (const auto& [table, post] :
         {std::pair(u"profileunice"_s, 1), {u"rame"_s, 2}, {u"ferestre"_s, 3}, {u"ferestre"_s, 8}})
        Executa(
            u"INSERT INTO {P}log_{Y} (Data, AppName, UserName, UserNameSecundar, IDUnicOferta, CodUnicOferta, Obiect, "
            u"CodBare, "
            "Actiune, Msg, MemoryUsedKB, Statie, Post) SELECT Post%2Data, 'NVTalvik_Client', Post%2, '', IDUnicOferta, "
            "CodUnicOferta, Denumire, '', 'InregistreazaCitirea', 'OK', 0, Post%2Statie, %2 FROM {P}%1_{Y} WHERE Post%2<>'NO'"_s
                .arg(table)
                .arg(post));
}
