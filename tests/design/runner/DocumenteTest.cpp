// The sample plant's documents, read back by poppler and zbar. With NV_DOCUMENTS naming a folder they are kept there.
#include "design/localdb/DateLoc.h"
#include "platform/base/Formate.h"
#include "platform/script/Script.h"
#include "tests/design/runner/Reports.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

// Prints sample orders through the runner, then has outside tools read the saved PDF, so the
// checks see what a reader or a scanner sees and not the runner's own objects. Offer makes an
// order, Pdf saves one report of it, and Text or a direct Output call turns the file into
// something comparable. Where several orders go into one report, the printed texts are taken from
// the runner itself.
class Documents : public Reports {
protected:
    // Gives the path of the saved file. A message from the runner fails the test here but does not
    // end it, so the caller still goes on with whatever path came back.
    QString Pdf(int number, TComandaCFU& order, const QString& report) {
        const TListare::TDocumentSalvat saved = Save(order, report);
        EXPECT_EQ(saved.Mesaj.toStdString(), "");
        // QFile::copy does not replace an existing file: of a report saved twice for the same
        // number, the first copy stays in the folder.
        if (const QString folder = qEnvironmentVariable("NV_DOCUMENTS"); !folder.isEmpty())
            QFile::copy(saved.Fisier, u"%1/%2 %3.pdf"_s.arg(folder, report).arg(number));
        return saved.Fisier;
    }
    // With one blank for all white space.
    static std::string Text(const QString& pdf) {
        // With -layout the cells of one table row stay on one line, so a label is directly
        // followed by its value; the lone dash sends the text to standard output.
        return Output(u"pdftotext"_s, {u"-layout"_s, pdf, u"-"_s}).simplified().toStdString();
    }
};

TEST_F(Documents, TheOffersTotalIsTheOrdersPriceAndIsStored) {
    for (int number = 1; number <= 3; ++number) {
        TComandaCFU& order = Offer(number);
        // Only order 2 has a discount, so the total is compared both with and without one. It is
        // set before saving, because the report computes the total.
        order.SetDiscount(number == 2 ? 7.5 : 0);
        const QString pdf = Pdf(number, order, u"Oferta"_s);
        const double price = order.DeterminaValoareComanda(-2);
        // With a price of 0 the comparisons below would also hold for a total that was never
        // computed.
        ASSERT_GT(price, 0);
        EXPECT_NEAR(order.DateOferta().TotalPret, price, 1e-6);

        TSqlQuery row(&Engine->DateLoc()->ucDL);
        // Read by a query of its own, so that the stored row is compared and not the value held by
        // the order.
        row.Open(
            u"SELECT TotalPret FROM %1 WHERE IDUnicOferta=:ID"_s.arg(TDateLoc::NumeTabelOferte(order.FDataTabelOferta)),
            {u"ID"_s, order.FIDUnicOferta});
        EXPECT_NEAR(row.Fields(0).AsFloat(), price, 1e-6);

        const TFormatSettings& formats = Engine->VarNV()->AFormatSettings;
        // The expected number is formatted without grouping, so the separators have to leave the
        // printed text before the two can match.
        const QString text = QString::fromStdString(Text(pdf)).remove(formats.ThousandSeparator);
        EXPECT_THAT(text.toStdString(),
                    HasSubstr("Total fără TVA " + FormatFloat(u"0.00"_s, price, formats).toStdString()));
        EXPECT_THAT(Text(pdf), HasSubstr(number == 3 ? "SC Vest SRL" : "Ana Pop"));
        EXPECT_THAT(Output(u"pdfinfo"_s, {pdf}).simplified().toStdString(), HasSubstr("Title: Oferta, "));
        const std::string accessories[] = {"", "+ Rulou 1 buc ", "+ Set prindere 1 buc "}; // also with a size
        EXPECT_THAT(Text(pdf), HasSubstr(accessories[number - 1]));
    }

    // Halves that the binary form has lost, and what becomes one at the third decimal.
    Script& script = Runner.frxReport1().Script();
    const ScriptRoutine* money = script.Find(u"Bani"_s, true);
    ASSERT_TRUE(money);
    // Rounding goes in two steps, first to three decimals and then to two: 0.5045 becomes 0.505
    // and then 0.51, while 1.0044 becomes 1.004 and then 1.00. Rounding straight to two decimals
    // would give 0.50 for the first.
    for (const auto& [amount, rounded] : {std::pair(0.5045, 0.51), {23394.3145, 23394.32}, {1.0044, 1.0}})
        EXPECT_DOUBLE_EQ(script.Call(*money, {amount}).ToDouble(), rounded) << amount;
}

TEST_F(Documents, TheWorkshopsListsNameEveryPosition) {
    // The arch of order 2 is 1600 high, with 30 of extension above and below.
    const QStringList names[] = {
        {u"1000"_s, u"2100"_s, u"24 Panou"_s}, {u"1660"_s, u"24 Mat"_s, u"Maro Nuc"_s}, {u"900"_s, u"28 Clar"_s}};
    for (int number = 1; number <= 3; ++number) {
        TComandaCFU& order = Offer(number);
        for (const QString& report : {u"Fisa montaj"_s, u"Lista ferestre"_s}) {
            const std::string text = Text(Pdf(number, order, report));
            // Both reports must show the same sizes and fillings; for order 2 the height looked
            // for is 1600 + 30 + 30 = 1660.
            for (const QString& name : names[number - 1]) EXPECT_THAT(text, HasSubstr(name.toStdString()));
            EXPECT_THAT(text, HasSubstr("Pagina 1 din"));
        }
    }
}

TEST_F(Documents, TheGlassOrdersBarCodesDecode) {
    TComandaCFU& order = Offer(1);
    // With -singlefile only one page is drawn and its name gets no page number, so the picture is
    // pagina.png; pdftoppm adds the extension itself.
    Output(u"pdftoppm"_s, {u"-r"_s, u"200"_s, u"-png"_s, u"-singlefile"_s, Pdf(1, order, u"Comanda geam"_s),
                           Folder.filePath(u"pagina"_s)});
    QStringList codes =
        Output(u"zbarimg"_s, {u"-q"_s, u"--raw"_s, Folder.filePath(u"pagina.png"_s)}).split(u'\n', Qt::SkipEmptyParts);
    // zbar lists codes in the order it finds them on the page, which says nothing about their
    // numbers.
    codes.sort();
    // Offer, element and filling: two pieces of the fixed window, the two leaves, the door.
    const QString offer = u"T%1"_s.arg(order.DateOferta().CodUnicOferta, 7, 10, QChar(u'0'));
    // The offer's code is padded to seven digits, then come three for the element and two for the
    // filling. For offer 12, the second leaf of element 3 reads T0000012 followed by 00302. Each
    // piece of the fixed window counts as an element, hence 001 and 002.
    EXPECT_EQ(codes, QStringList({offer + u"00101"_s, offer + u"00201"_s, offer + u"00301"_s, offer + u"00302"_s,
                                  offer + u"00401"_s}));

    // The total adds up what is printed: 1,179 + 1,179 + 0,655 + 0,655.
    EXPECT_THAT(Text(Pdf(1, order, u"Comanda geam"_s)), HasSubstr("Total 24 Clar 4 3,668 "));
    EXPECT_THAT(Text(Pdf(2, Offer(2), u"Comanda geam"_s)), HasSubstr("24 Mat"));
}

TEST_F(Documents, TheCuttingPlanShowsEveryPiece) {
    TComandaCFU& order = Offer(1);
    ListCuttingPlan(order);
    const std::string text = Text(Pdf(1, order, u"Plan debitare"_s));
    EXPECT_THAT(text, HasSubstr("T60 Toc 60"));
    // The door's two jambs: 2100 with 3 mm for the weld at the top.
    EXPECT_THAT(text, testing::ContainsRegex(" 2103 (.* )?2103 "));
    // Offer(2) puts the new order at the end of Orders, and the save below has to take that same
    // one: a second call of Offer would make another order.
    ListCuttingPlan(Offer(2));
    EXPECT_THAT(Text(Pdf(2, *Orders.back(), u"Plan debitare"_s)), HasSubstr("B60"));
}

TEST_F(Documents, OnesForSeveralOrdersNameTheOrderOfEachWindow) {
    // The orders land in Orders[0] and Orders[1] in this sequence, with the codes 201 and 202 that
    // the first report prints. The glass order names each window's offer instead.
    for (const int number : {1, 2}) Offer(number).FCodUnic = 200 + number;
    for (const auto& [report, texts] : {std::pair(u"Fisa post"_s, std::vector{"Comanda 201|", "Comanda 202|"}),
                                        {u"Comanda geam"_s, {"|Oferta 1\r\nFereastr", "|Oferta 2\r\nFereastr"}}}) {
        // Filled anew for each report, so that the second run does not depend on what the first
        // leaves in the list.
        Runner.ListaComenzi = {Orders[0].get(), Orders[1].get()};
        EXPECT_EQ(Runner.SalveazaRaportXInFormatX(report, {.sCaleSalvare = Folder.filePath(u"doc"_s)}).Mesaj,
                  QString());
        for (const char* text : texts) EXPECT_THAT(Texts(), HasSubstr(text));
    }
    // Of several clients each sheet names its own.
    Runner.ListaComenzi = {Orders[0].get(), &Offer(3)};
    Runner.SalveazaRaportXInFormatX(u"Fisa post"_s, {.sCaleSalvare = Folder.filePath(u"doc"_s)});
    EXPECT_THAT(Texts(), AllOf(HasSubstr("|Client|Ana Pop|"), HasSubstr("|Client|SC Vest SRL|")));
}

// The filter takes the code of an element, not the position of a window: the two pieces of F1 are
// elements 1 and 2, so F2 begins at 3. The weight is that of one piece, 75.432 / 2 = 37.716,
// printed as 37,7.
TEST_F(Documents, AWorkstationsSheetIsThatOfOnePiece) {
    TComandaCFU& order = Offer(1);
    // The two pieces of window 1 weigh 75.432 kg together.
    for (const auto& [element, title, weight] :
         {std::tuple(1, "F1, elementul 1|", "|37,7 kg|"), {3, "F2, elementul 3|", "|68,7 kg|"}}) {
        const TListare::TDocumentSalvat saved = Runner.SaveDocToStream(
            order, u"Fisa post"_s, {.sCaleSalvare = Folder.filePath(u"post"_s), .FiltruCodUnicElement = element});
        EXPECT_EQ(saved.Mesaj, QString());
        EXPECT_EQ(Runner.frxReport1().PreviewPages().Count(), 1);
        EXPECT_THAT(Texts(), AllOf(HasSubstr(title), HasSubstr(weight)));
    }
    // The same sheet without the filter, for the whole order, must also save without a message.
    Pdf(1, order, u"Fisa post"_s);
}

} // namespace
