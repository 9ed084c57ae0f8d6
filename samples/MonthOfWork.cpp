// Makes the month's rows from a few tables of choices. Nothing is random: the same day gives the same plant.
#include "samples/MonthOfWork.h"

#include "platform/base/Formate.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/FunctiiNVTalvik.h"
#include "samples/PlantDatabase.h"

#include <QMap>

namespace {

constexpr int Orders = 36;
// The orders count from 0 to 35, which gives offers 41 to 76, orders 141 to 176 and cycles 281 to
// 289. More than 60 orders would run into the sample order 201.
constexpr int FirstOffer = 41, FirstOrder = 141, FirstCycle = 281; // below the sample orders' codes

struct TClient {
    QString Name, Town, Country;
};
// Order n belongs to client n modulo 7, so order 8 goes to the second one. AddOrder takes the
// country and AddOffer the name and town by this same rule, and they must agree.
const TClient Clients[] = {
    {u"Mihai Rus"_s, u"Cluj"_s, u"Romania"_s},        {u"SC Vest SRL"_s, u"Wien"_s, u"Austria"_s},
    {u"Pensiunea Brazi"_s, u"Sibiu"_s, u"Romania"_s}, {u"Elena Dobre"_s, u"Oradea"_s, u"Romania"_s},
    {u"Casa Verde SRL"_s, u"Graz"_s, u"Austria"_s},   {u"Scoala nr. 4"_s, u"Turda"_s, u"Romania"_s},
    {u"Paul Marin"_s, u"Zalau"_s, u"Romania"_s}};

// The month makes the windows of the sample orders again, and takes its pictures from their rows.
struct TWindow {
    int Order, Element;
    // In millimetres. Without sashes the glass sits in the frame itself, and AddWindow then gives
    // the frame a pane.
    int Width, Height, Sashes;
    int Price; // RON
};
// Taken in turn by order plus window, modulo 5. Order and element must exist among the sample
// orders, or CopyPictures finds no row to copy.
const TWindow Windows[] = {{201, 3, 1400, 1400, 2, 1150},
                           {203, 1, 900, 1200, 1, 690},
                           {201, 1, 1000, 1400, 0, 330},
                           {201, 4, 1000, 2100, 1, 1160},
                           {203, 2, 900, 1200, 0, 310}};

// Summed over the windows of one order while they are added. Rings counts each frame and each
// sash.
struct TTotals {
    int Windows = 0, Rings = 0, Price = 0;
    double Area = 0; // m²
};

struct TStep {
    int Post;
    // Fractions are parts of a day: welding at 1.1 comes 2 hours and 24 minutes after cutting at
    // 1.0.
    double Days; // after the order was made
    QString Station;
    QStringList Users;
};
// The post numbers do not follow the time: glazing at post 6 comes before assembly at post 3.
// Where an element passes several steps, they have to be listed by rising days, as AddElement
// stops at the first one still to come.
const TStep Cutting{1, 1.0, u"Debitare 1"_s, {u"ion"_s, u"radu"_s}},
    Welding{2, 1.1, u"Sudura 1"_s, {u"radu"_s, u"vasile"_s, u"ion"_s}}, Glazing{6, 2.0, u"Geam 1"_s, {u"ana"_s}},
    Assembly{3, 2.1, u"Asamblare 1"_s, {u"ana"_s, u"vasile"_s, u"irina"_s}},
    Control{4, 4.0, u"Control"_s, {u"irina"_s, u"ana"_s}}, Packing{7, 4.1, u"Ambalare"_s, {u"vasile"_s}},
    Delivery{8, 7.0, u"Rampa"_s, {u"ion"_s, u"irina"_s}};

using TRow = QMap<QString, QString>; // by column

QString Text(int number) { return QString::number(number); }
QString Text(TDateTime moment) { return FormatDateTime(u"yyyy-mm-dd hh:nn:ss"_s, moment); }

// For a column that both have, the right side wins. The left row is a copy, so shared ones such as
// FKeys stay unchanged.
TRow operator+(TRow row, const TRow& more) {
    row.insert(more);
    return row;
}

// Collects all rows in memory and writes to the database only in Store and CopyPictures. AddOrder
// sets the state of the current order, on which AddWindow, AddElement and AddOffer depend, so they
// work only from within it.
class TMonth {
public:
    explicit TMonth(TPlantDatabase& plant) : FPlant(plant) {}

    void AddPeopleAndSummaries();
    void AddOrder(int number);
    void Store();
    void CopyPictures(TSqlConnection& con) const;

private:
    void AddOffer(int number, const TTotals& totals);
    void AddWindow(int number, const TWindow& window);
    void AddElement(const QString& table, int window, TRow row, std::initializer_list<TStep> steps);
    // The table of the year in which the order was made, even for elements that are read in the
    // next one.
    QString OfYear(const QString& table) const { return NumeTabelAn(table, FCreated); }

    TPlantDatabase& FPlant;
    // Tables are filled in bits by different methods, so the rows of one table may have different
    // columns; Store evens them out.
    QMap<QString, std::vector<TRow>> FRows; // by table
    std::vector<QVariantList> FPictures;    // the parameters of CopyPictures, for each window

    // The order that is being added.
    int FNumber = 0;
    // Always 8 in the morning of a whole day; the times of all readings are counted from here.
    TDateTime FCreated;
    TRow FKeys, FLook; // columns of all its elements; series, colour and country
};

void TMonth::AddPeopleAndSummaries() {
    // The identifiers run 11, 12, 13. The names in small letters are the ones that the steps give
    // as readers.
    for (int id = 11; const QString& name : {u"Radu"_s, u"Vasile"_s, u"Irina"_s})
        FRows[u"{P}Utilizatori"_s].push_back({{u"ID"_s, Text(id++)},
                                              {u"UserName"_s, name.toLower()},
                                              {u"Nume"_s, name},
                                              {u"PrefixLogin"_s, name.toUpper()},
                                              {u"Parola"_s, u"hash(parola1)"_s}});
    for (const QString& table : {u"{P}CentrComenzi_Campuri"_s, u"{P}CentrCicluriProd_Campuri"_s})
        for (const auto& [name, post] : {std::pair(u"Asamblare"_s, 3), {u"Control"_s, 4}, {u"Livrare"_s, 8}})
            FRows[table].push_back({{u"Ordine"_s, Text(post)},
                                    {u"Nume"_s, name},
                                    {u"Descriere"_s, name},
                                    {u"Contor_TabelSursa"_s, u"Ferestre"_s},
                                    {u"Contor_Tip"_s, u"NumarCititePerTotal"_s},
                                    {u"Contor_NrPost"_s, Text(post)}});
}

void TMonth::AddOrder(int number) {
    FNumber = number;
    // Spreads the orders over 30 days in whole days, as the division drops the remainder: order 0
    // is 1050 / 36 = 29 days old, order 33 one day, and orders 34 and 35 are both of today.
    FCreated = FPlant.Today().Date() - (Orders - 1 - number) * 30 / Orders + 8 / 24.0;
    // Several orders can share a moment, as 34 and 35 do; the ending, M34 or M35, keeps their
    // identifiers apart.
    const QString id = FormatDateTime(u"yyyymmddhhnnsszzz"_s, FCreated) + u"M%1"_s.arg(number, 2, 10, QChar(u'0'));
    FKeys = {{u"IDUnicOferta"_s, id},
             {u"CodUnicOferta"_s, Text(FirstOffer + number)},
             {u"NumeFisier"_s, u"Oferta "_s + Text(FirstOffer + number)}};
    // Every third order has the other series and every fourth the other colour, so order 12 has
    // both.
    FLook = {{u"SerieProfile"_s, number % 3 ? u"Sigma 60"_s : u"Sigma 70"_s},
             {u"Culoare"_s, number % 4 ? u"Alb"_s : u"Maro"_s},
             {u"TaraLivrare"_s, Clients[number % std::size(Clients)].Country}};

    // Between 3 and 11 windows: order 2 has 3 + 10 % 9 = 4.
    TTotals totals{.Windows = 3 + number * 5 % 9};
    for (int window = 1; window <= totals.Windows; ++window) {
        // Order 0 begins with the second kind and order 1 with the third, so that neighbouring
        // orders differ.
        const TWindow& kind = Windows[(number + window) % std::size(Windows)];
        AddWindow(window, kind);
        totals.Rings += 1 + kind.Sashes;
        totals.Price += kind.Price;
        // Square millimetres to square metres: 900 by 1200 adds 1.08.
        totals.Area += kind.Width * kind.Height / 1e6;
    }
    // Each order also has one accessory. It takes the number after the last window, so its element
    // code repeats none of theirs, and it belongs to window 1.
    AddElement(u"accesorii"_s, totals.Windows + 1,
               {{u"Denumire"_s, u"Glaf"_s}, {u"CodUnicElementFereastra"_s, Text(1)}, {u"NrBucata"_s, Text(1)}},
               {Packing});
    // Only now are the totals complete.
    AddOffer(number, totals);
}

void TMonth::AddOffer(int number, const TTotals& totals) {
    const TClient& client = Clients[number % std::size(Clients)];
    // Four orders in a row share a production cycle: 0 to 3 are in 281, 4 to 7 in 282. AddElement
    // works out the same codes for the elements, and the two must stay alike.
    const QString order = Text(FirstOrder + number), cycle = Text(FirstCycle + number / 4);
    // The columns that the offer and its order have in common, written once so that the two rows
    // cannot differ.
    const TRow both = FKeys + FLook +
                      TRow{{u"Nume"_s, client.Name},
                           {u"OrasLivrare"_s, client.Town},
                           {u"CodIntern"_s, u"C-"_s + order},
                           {u"CreatDe"_s, u"maria"_s},
                           {u"DataLivrare"_s, Text(FCreated.Date() + Delivery.Days)},
                           {u"TotalFerestreUsi"_s, Text(totals.Windows)},
                           {u"TotalSuprafata"_s, FormatFloat(u"0.00"_s, totals.Area)},
                           {u"TotalRame"_s, Text(totals.Rings)}};
    FRows[OfYear(u"Oferte"_s)].push_back(both + TRow{{u"CreatIn"_s, FormatDateTime(u"yyyymmdd"_s, FCreated)},
                                                     {u"InregistratDe"_s, u"maria"_s},
                                                     {u"DataInregistrare"_s, Text(FCreated)},
                                                     {u"TotalPret"_s, Text(totals.Price)},
                                                     {u"TotalPretVal"_s, u"RON"_s},
                                                     {u"CoduriUniceComanda"_s, order},
                                                     {u"CoduriCicluProd"_s, cycle}});
    FRows[u"Comenzi"_s].push_back(both + TRow{{u"CodUnic"_s, order},
                                              {u"CodCicluProd"_s, cycle},
                                              {u"TotalGeneralPret"_s, Text(totals.Price)},
                                              {u"TotalGeneralPretVal"_s, u"RON"_s}});
    // Orders 7, 19 and 31 get 500, the others 200.
    FRows[u"{P}IDUnicOferta"_s].push_back(
        {{u"IDUnicOferta"_s, FKeys[u"IDUnicOferta"_s]}, {u"ExportKemraSarnix"_s, Text(number % 12 == 7 ? 500 : 200)}});
}

// Adds one window with all its parts: a row for the window, then for each ring a frame row, a
// profile and its work, and a pane where there is glass. Two sashes make three rings and two
// panes.
void TMonth::AddWindow(int number, const TWindow& window) {
    const QString element = Text(number), name = u"Fereastra "_s + element;
    const TRow piece = {
        {u"Denumire"_s, name}, {u"NrFer"_s, element}, {u"NrBucataFereastra"_s, Text(1)}, {u"NrBucatiTotal"_s, Text(1)}};
    AddElement(u"ferestre"_s, number,
               piece + FLook + TRow{{u"NumeFisFerestre2"_s, FPlant.Completed(u"ferestre2_{W}"_s)}},
               {Assembly, Control, Delivery});
    // Pairs of a parameter's name and its value; the names are those in the statement of
    // CopyPictures.
    FPictures.push_back({u"ID"_s, FKeys[u"IDUnicOferta"_s], u"Element"_s, number, u"SampleOrder"_s, window.Order,
                         u"SampleElement"_s, window.Element});
    // Ring 0 is the frame and the following ones are the sashes, so the loop runs once even for a
    // window without any.
    for (int ring = 0; ring <= window.Sashes; ++ring) {
        // Twelve digits, four each for offer, window and ring, the ring counted from 1: the frame
        // of window 2 in order 0 is 004100020001. The offer's part makes the code unique in the
        // whole month.
        const QString code = u"%1%2%3"_s.arg(FirstOffer + FNumber, 4, 10, QChar(u'0'))
                                 .arg(number, 4, 10, QChar(u'0'))
                                 .arg(ring + 1, 4, 10, QChar(u'0'));
        // The same ring under two countings: NrRama starts at 0 and IDUnicProfil at 1.
        const TRow profile = {{u"NrRama"_s, Text(ring)}, {u"IDUnicProfil"_s, Text(ring + 1)}};
        // All rings keep the window's number as their element code; NrRama tells them apart.
        AddElement(u"rame"_s, number, piece + TRow{{u"NrRama"_s, Text(ring)}}, {Welding});
        AddElement(u"profileunice"_s, number,
                   profile + TRow{{u"CodBare"_s, code},
                                  {u"CodUnicElementFereastra"_s, element},
                                  {u"Cod"_s, ring ? u"C60"_s : u"T60"_s},
                                  {u"Denumire"_s, ring ? u"Cercevea"_s : u"Toc"_s},
                                  {u"Lungime"_s, Text(window.Height - (ring ? 80 : 0))}},
                   {Cutting});
        // Pushed directly and not through AddElement, because work norms are never read at a post
        // and need no post columns.
        FRows[OfYear(u"{P}consumelement"_s)].push_back(profile + TRow{{u"IDUnicOferta"_s, FKeys[u"IDUnicOferta"_s]},
                                                                      {u"PrimulCodUnicElement"_s, element},
                                                                      {u"Cod_Mag"_s, u"M01"_s},
                                                                      {u"Denumire"_s, u"Debitare"_s},
                                                                      {u"MinuteNormareTotal"_s, Text(ring ? 9 : 12)},
                                                                      {u"NrBucTotalElement"_s, Text(1)},
                                                                      {u"PretCuTaxe"_s, u"0.2"_s}});
        // The frame of a window with sashes carries no glass, as its panes are in the sashes. The
        // pane's code is the ring's with a T in front, so the two are never taken for each other.
        if (ring > 0 || window.Sashes == 0)
            AddElement(u"termopane"_s, number,
                       {{u"CodBare"_s, u'T' + code}, {u"NrTermopan"_s, Text(ring + 1)}, {u"Denumire"_s, u"24 Clar"_s}},
                       {Glazing});
    }
}

// The element is read at the steps whose time has come; every third window waits a day.
void TMonth::AddElement(const QString& table, int window, TRow row, std::initializer_list<TStep> steps) {
    // Stands before the loop, as the log rows below take the order's codes from the completed row.
    row = row + FKeys +
          TRow{{u"CodUnicElement"_s, Text(window)},
               {u"PrimulCodUnicElement"_s, Text(window)},
               {u"CodUnicComanda"_s, Text(FirstOrder + FNumber)},
               {u"CodCicluProd"_s, Text(FirstCycle + FNumber / 4)},
               {u"Data"_s, Text(FCreated)}};
    for (const TStep& step : steps) {
        // Each window follows the one before by 0.017 days, about 24 minutes. Cut from an order
        // made at 8:00, window 2 is read the next day at about 8:49, and window 3, which waits a
        // day, the day after that at about 9:13.
        const TDateTime moment = FCreated + step.Days + (window % 3 == 0 ? 1 : 0) + window * 0.017;
        // The steps come by rising days, so none after this one can be due. An element is thus
        // read up to some step without gaps, and recent orders remain half done.
        if (moment > FPlant.Today()) break;
        // The reader changes with the order and after groups of windows: in order 0, ion cuts
        // windows 1 and 2 and radu 3 to 5.
        const QString post = u"Post"_s + Text(step.Post), user = step.Users[(FNumber + window / 3) % step.Users.size()];
        // Post 3 fills the columns Post3, Post3Data and Post3Statie.
        row.insert({{post, user}, {post + u"Data"_s, Text(moment)}, {post + u"Statie"_s, step.Station}});
        // The log goes by the year of the reading and not of the order, so an order made at the
        // end of December can have its readings in the next year's log.
        FRows[NumeTabelAn(u"{P}log"_s, moment)].push_back({{u"Data"_s, Text(moment)},
                                                           {u"AppName"_s, u"NVTalvik_Client"_s},
                                                           {u"UserName"_s, user},
                                                           {u"IDUnicOferta"_s, row[u"IDUnicOferta"_s]},
                                                           {u"CodUnicOferta"_s, row[u"CodUnicOferta"_s]},
                                                           {u"Obiect"_s, row[u"Denumire"_s]},
                                                           {u"Actiune"_s, u"InregistreazaCitirea"_s},
                                                           {u"Msg"_s, u"OK"_s},
                                                           {u"Statie"_s, step.Station},
                                                           {u"Post"_s, Text(step.Post)}});
    }
    // After the loop, so that the stored row has the columns of the posts it has passed.
    FRows[OfYear(u"{P}"_s + table)].push_back(row);
}

void TMonth::Store() {
    for (const auto& [table, rows] : FRows.asKeyValueRange()) {
        // Gathers the columns of all rows, and only its keys matter. An unread window has no
        // Post3, for example, while one already assembled does; both must fit into one insert.
        TRow all;
        for (const TRow& row : rows) all.insert(row);
        std::vector<QStringList> cells;
        for (const TRow& row : rows) {
            cells.emplace_back();
            // The keys of a QMap come sorted, so the cells stand in the same order as the column
            // names given to Insert. A column that the row lacks gives a null text.
            for (const QString& column : all.keys()) cells.back() << row.value(column);
        }
        FPlant.Insert(FPlant.Completed(table), all.keys(), cells);
    }
}

// Of a sample window's documents only the drawing (Doc3) names no order.
void TMonth::CopyPictures(TSqlConnection& con) const {
    // Each run copies one picture row from the sample window to the new one, under the new
    // identifier and element number. The sample is found by its order code, which only the window
    // table has, hence the join.
    const QString sql = FPlant.Completed(
        u"INSERT INTO {P}ferestre2_{W} (IDUnicOferta, CodUnicElement, Img1, Doc1) SELECT :ID, :Element, B.Img1, B.Doc3 "
        "FROM {P}ferestre_{Y} A JOIN {P}ferestre2_{W} B ON A.IDUnicOferta=B.IDUnicOferta AND "
        "A.CodUnicElement=B.CodUnicElement WHERE A.CodUnicComanda=:SampleOrder AND A.CodUnicElement=:SampleElement"_s);
    for (const QVariantList& window : FPictures) con.Execute(sql, window);
}

} // namespace

// Adds the month once and does nothing on later calls.
void AddMonthOfWork(TSqlConnection& con) {
    TPlantDatabase plant(con);
    TSqlQuery first(&con);
    first.Open(u"SELECT CodUnic FROM Comenzi WHERE CodUnic=%1"_s.arg(FirstOrder));
    // The first order stands for the whole month. That is enough because everything is written in
    // one transaction: if this row is there, so is the rest.
    if (!first.IsEmpty()) return;

    // The rows are made before the transaction begins, so it lasts only as long as the writing.
    TMonth month(plant);
    month.AddPeopleAndSummaries();
    for (int number = 0; number < Orders; ++number) month.AddOrder(number);
    con.AllOrNothing([&] {
        month.Store();
        month.CopyPictures(con);
        // Gives the posts differing minutes of work, from 6 to 15: post 2 gets 12, post 3 gets 15,
        // post 4 gets 6 and post 5 gets 9. Post 1 keeps what it has.
        con.Execute(plant.Completed(u"UPDATE {P}Posturi SET MinuteManopera=6+3*MOD(Cod, 4) WHERE Cod>1"_s));
    });
}
