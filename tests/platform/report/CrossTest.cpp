// Cross tables: their sums, the looks of their cells, and their way over the pages.
#include "tests/platform/report/TestReport.h"

#include <QScopeGuard>
#include <QtEndian>

namespace {
// The texts of a page as they stand: from left to right, then down.
QString Grid(TTestReport& report, int page = 0) {
    // The maps sort by rounded top and then by rounded left, so the order in which the views were
    // made does not matter and small fractions do not split a line. Two views at the same rounded
    // place would leave only the later text. An empty text becomes a dash, to keep its place
    // visible.
    std::map<int, std::map<int, QString>> lines;
    for (const TfrxMemoView* memo : report.Views({}, page))
        lines[qRound(memo->Top)][qRound(memo->Left)] = memo->Text.isEmpty() ? u"-"_s : memo->Text;
    QStringList all;
    for (const auto& [top, texts] : lines) {
        QStringList line;
        for (const auto& [left, text] : texts) line << text;
        all << line.join(u' ');
    }
    // Cells are joined by spaces and lines by bars; a line break inside a cell becomes a plus, as
    // in mar+apr+mar.
    return all.join(u'|').replace(u"\r\n"_s, u"+"_s);
}

// The further attributes are pasted directly behind a quote, so they have to begin with a space.
QString Cross(const QString& more) { return uR"(<TfrxDBCrossView Name="X" DataSetName="P"%1/>)"_s.arg(more); }

// The attribute that holds the looks of the cells.
QString Memos(const QString& xml) {
    // The length in front of the XML counts bytes and not characters, so it is taken after the
    // conversion to UTF-8: În total has 8 characters but 9 bytes. The whole is then written as
    // hexadecimal digits.
    const QByteArray bytes = u"<cross>%1</cross>"_s.arg(xml).toUtf8();
    QByteArray length(4, 0);
    qToLittleEndian(quint32(bytes.size()), length.data());
    return uR"( PropData="%1")"_s.arg(QString::fromLatin1((QByteArray("\x05Memos\x0A") + length + bytes).toHex()));
}

QString InTitle(const QString& objects) { return Page(Band(u"ReportTitle"_s, 0, 20, {}, objects)); }

class ReportCross : public testing::Test {
protected:
    // The rows hold the cases that matter: two rows for 2023, mar and Sud, which must meet in one
    // cell, no row for Sigma in apr, which leaves a gap, and one price that is null.
    ReportCross() {
        Report.Table(u"P"_s,
                     {{u"An"_s, ftInteger},
                      {u"Luna"_s, ftWideString, 5},
                      {u"Serie"_s, ftWideString, 9},
                      {u"Buc"_s, ftInteger},
                      {u"Pret"_s, ftFloat}},
                     {{2023, u"mar"_s, u"Sud"_s, 2, 10.5},
                      {2023, u"apr"_s, u"Sud"_s, 3, 1.25},
                      {2024, u"mar"_s, u"Sigma"_s, 5, 7.0},
                      {2023, u"mar"_s, u"Sigma"_s, 1, 2.0},
                      {2023, u"mar"_s, u"Sud"_s, 4, QVariant()}});
    }
    TTestReport Report;
};
} // namespace

TEST_F(ReportCross, SumsByRowsAndColumns) {
    const QString years = uR"( RowFields.Text="Serie" ColumnFields.Text="An" ShowTitle="False" ShowCorner="False")"_s;
    // In the first case Sud has 3 pieces in apr and 2 + 4 = 6 in mar, so 9 for 2023; nothing in
    // 2024 gives dashes, not zeros. The second case prints Sud's months as 3 and 6, and its last
    // line adds Sigma's 6 to mar for 12. In the third, doubling makes 12 of the same 6, while the
    // null price adds nothing to 10,5.
    const struct {
        QString Attributes, Expected;
    } cases[] = {
        {uR"( RowFields.Text="Serie" ColumnFields.Text="An¶Luna" CellFields.Text="Buc")"_s,
         u"Buc An, Luna|Serie 2023 2024 Total|apr mar Total mar Total|"
         "Sigma - 1 1 5 5 6|Sud 3 6 9 - - 9|Total 3 7 10 5 5 15"_s},
        {uR"( RowFields.Text="Serie¶An" ColumnFields.Text="Luna" CellFields.Text="Buc" ShowTitle="0"
              ShowColumnTotal="False" RowLevels="2")"_s,
         u"Serie An apr mar|Sigma 2023 - 1|2024 - 5|Total - 6|Sud 2023 3 6|Total 3 6|Total 3 12"_s},
        // Two values in each cell stand below one another; a year's header stands beside both.
        {uR"( RowFields.Text="Serie¶P.`An`¶" ColumnFields.Text="Luna" CellFields.Text="‹P.`Buc`› * 2¶Pret" ShowTitle="0"
              ShowColumnTotal="False" ShowRowTotal="False")"_s,
         u"Serie An - apr mar|Sigma 2023 ‹P.`Buc`› * 2 - 2|Pret - 2|2024 ‹P.`Buc`› * 2 - 10|Pret - 7|"
         "Sud 2023 ‹P.`Buc`› * 2 6 12|Pret 1,25 10,5"_s},
        {uR"( ColumnFields.Text="An" CellFields.Text="Buc" ShowRowHeader="False")"_s, u"An|2023 2024 Total|10 5 15"_s},
        {uR"( RowFields.Text="An" CellFields.Text="Buc" ShowColumnHeader="False")"_s, u"2023 10|2024 5|Total 15"_s},
        {years + uR"( CellFields.Text="Luna")"_s, u"2023 2024 Total|Sigma mar mar -|Sud mar+apr+mar - -|Total - - -"_s},
        {years + uR"( CellFields.Text="EncodeDate(2024, 1, ‹P.`Buc`›) ")"_s,
         u"2023 2024 Total|Sigma 01.01.2024 05.01.2024 -|Sud 02.01.2024+03.01.2024+04.01.2024 - -|Total - - -"_s},
        {years + uR"( CellFields.Text="‹P.`Buc`› ‹ 4")"_s, u"2023 2024 Total|Sigma 1 0 1|Sud 2 - 2|Total 3 0 3"_s}};
    // The last cases show values that are not numbers. Texts and dates stand below one another in
    // their cell and leave the totals empty. A comparison counts how often it is true: Sud's 2, 3
    // and 4 pieces tested against less than 4 give 2.
    for (const auto& c : cases) {
        ASSERT_TRUE(Report.Run(InTitle(Cross(c.Attributes))));
        // The expected texts write ‹, › and ` for the two angle brackets and the quote, which are
        // put back before comparing.
        EXPECT_EQ(Grid(Report), QString(c.Expected).replace(u'‹', u'<').replace(u'›', u'>').replace(u'`', u'"'));
    }

    // A misspelt field stops the run, and the message names both the table and the field.
    ASSERT_FALSE(Report.Run(InTitle(Cross(uR"( RowFields.Text="Seria" CellFields.Text="Buc")"_s))));
    EXPECT_EQ(Report.Errors(), QStringList(u"X: Seria: field not found"_s));
    ASSERT_FALSE(Report.Run(InTitle(uR"(<TfrxCrossView Name="X"/>)"_s)));
    EXPECT_EQ(Report.Errors(), QStringList(u"X: a cross table without a dataset is not printed"_s));
}

TEST_F(ReportCross, TextsAscendInTheLanguageOfTheUser) {
    // The default locale belongs to the whole process. The guard puts it back even when an ASSERT
    // leaves the test early, so later tests do not sort in Romanian.
    const auto restore = qScopeGuard([before = QLocale()] { QLocale::setDefault(before); });
    QLocale::setDefault(QLocale(u"ro_RO"_s));
    // The numbers give the place of each letter in this string, so ț is 1 and ș is 6. Sorting by
    // character codes would put ă, ș and ț behind z; Romanian puts ă first, ș after s and ț after
    // t.
    Report.Letters(u"țăsztș"_s);
    ASSERT_TRUE(Report.Run(InTitle(uR"(<TfrxDBCrossView DataSetName="T" RowFields.Text="L" CellFields.Text="N"
                                        ShowColumnHeader="False" ShowRowTotal="False"/>)"_s)));
    EXPECT_EQ(Grid(Report), u"ă 2|s 3|ș 6|t 5|ț 1|z 4");
}

TEST_F(ReportCross, WithoutRowsNothingIsPrinted) {
    Report.Letters({});
    const QString table = uR"(<TfrxDBCrossView DataSetName="T" RowFields.Text="L"/>)"_s,
                  no = uR"( PrintIfEmpty="False")"_s;
    // The memo beside the empty table is printed as usual; the table itself adds no header and no
    // total.
    ASSERT_TRUE(Report.Run(InTitle(Memo({}, u"Titlu"_s) + table)));
    EXPECT_EQ(Report.Texts(), u"Titlu");
    // The page whose only table is empty is left out, so the first printed page is already that of
    // the second table. Without cell fields its cells are dashes.
    ASSERT_TRUE(Report.Run(Page(table, no) + Page(Cross(uR"( RowFields.Text="An")"_s), no)));
    EXPECT_EQ(Grid(Report), u"2023 -|2024 -|Total -");
    // Set for the whole report, the option leaves no page at all, and the run still counts as a
    // success.
    ASSERT_TRUE(Report.Run(Page(table), uR"( EngineOptions.PrintIfEmpty="False")"_s));
    EXPECT_EQ(Report.PreviewPages().Count(), 0);
}

TEST_F(ReportCross, EachKindOfCellHasItsLook) {
    // Wraps each attribute list in a memo element and the memos in a list of the given name. Both
    // marks of the last line are filled in one call, so that the %2 of a format such as %2.1f is
    // not taken for a mark.
    const auto looks = [](const QString& list, const QStringList& memos) {
        QString xml;
        for (const QString& memo : memos) xml += u"<TfrxMemoView %1/>"_s.arg(memo);
        return u"<%1>%2</%1>"_s.arg(list, xml);
    };
    // The look of the first value, Buc: one decimal, colour 1, and colour 9 when the value is
    // above 5.
    const QString pieces = uR"(Color="1" DisplayFormat.Kind="fkNumeric" DisplayFormat.FormatStr="%2.1f"
                               Highlight.Condition="Value &gt; 5" Highlight.Color="9")"_s;
    // The two cell memos belong to the two values in their order, and likewise the two row memos
    // to the two levels of the rows' header. No look is given for the total of the columns, which
    // therefore shows as a dash among the colours.
    const QString memos = Memos(
        looks(u"cellmemos"_s, {pieces, uR"(Color="2")"_s}) + looks(u"other"_s, {{}}) +
        looks(u"rowmemos"_s, {uR"(Color="3")"_s, uR"(Color="4")"_s}) + looks(u"columnmemos"_s, {uR"(Color="5")"_s}) +
        looks(u"rowtotalmemos"_s, {uR"(Color="6" Text="În total")"_s}) + looks(u"cornermemos"_s, {uR"(Color="7")"_s}));
    ASSERT_TRUE(Report.Run(
        InTitle(Cross(uR"( RowFields.Text="Serie" ColumnFields.Text="An" CellFields.Text="Buc¶Pret")"_s + memos))));
    EXPECT_EQ(Grid(Report), u"Buc, Pret An|Serie - 2023 2024 Total|Sigma Buc 1,0 5,0 6,0|Pret 2 7 9|"
                            "Sud Buc 9,0 - 9,0|Pret 11,75 - 11,75|În total Buc 10,0 5,0 15,0|Pret 13,75 7 20,75");
    QString colors;
    for (const TfrxMemoView* view : Report.Views())
        colors += view->Color == clNone ? u"-"_s : QString::number(view->Color);
    // The digits follow the order of the views: two lines with the corner and the column headers,
    // then the three outer row headers 336, then one line for each value. In 4119 the pieces are
    // 1, 5 and 6: the 5 keeps colour 1 because the condition asks for more than 5. The empty cell
    // of Sud in 4919 is not highlighted either.
    EXPECT_EQ(colors, u"77"
                      "7755-"
                      "336"
                      "4119"
                      "4222"
                      "4919"
                      "4222"
                      "4919"
                      "4222");
    EXPECT_EQ(Report.Warnings(), QStringList(u"Unknown element other skipped"_s));
    // Looks that are cut off in the middle of their XML cost one warning, but the table is still
    // printed.
    EXPECT_TRUE(Report.Run(InTitle(Cross(Memos(u"<cellmemos><TfrxMemoView"_s)))));
    EXPECT_EQ(Report.Warnings().size(), 1);
}

// Cells of 100 by 100: six columns beside the rows' header, nine rows below the columns' header.
class ReportCrossPages : public testing::Test {
protected:
    ReportCrossPages() {
        // With 8 columns and 14 rows the table is too large both ways: it falls into 6 + 2 columns
        // and 9 + 5 rows, four parts in all.
        QList<QVariantList> rows;
        for (int row = 1; row <= 14; ++row)
            for (int column = 1; column <= 8; ++column) rows.append({row, column, row * column});
        Report.Table(u"P"_s, {{u"R"_s, ftInteger}, {u"C"_s, ftInteger}, {u"N"_s, ftInteger}}, rows);
    }

    // The same memo of 100 by 100 serves for cells, column headers and row headers, and AutoSize
    // is off, so the texts cannot change the sizes. Title, corner and totals are hidden to keep
    // the counting simple.
    static QString Table(const QString& more) {
        const QString memo = uR"(<TfrxMemoView Width="100" Height="100"/>)"_s;
        return Cross(
            uR"( RowFields.Text="R" CellFields.Text="N" AutoSize="False" ShowTitle="False" ShowCorner="False"
                          ShowRowTotal="False" ShowColumnTotal="False")"_s +
            more + Memos(u"<cellmemos>%1</cellmemos><columnmemos>%1</columnmemos><rowmemos>%1</rowmemos>"_s.arg(memo)));
    }

    // The first and last column, and the first and last row, of each page's part.
    QString Parts() {
        QStringList all;
        // The first line of a page holds the column headers alone, as the corner is hidden; from
        // the second line on, the first word is the row's header. A part with columns 1 to 6 and
        // rows 1 to 9 reads 1-6 1-9.
        for (int page = 0; page < Report.PreviewPages().Count(); ++page) {
            const QStringList lines = Grid(Report, page).split(u'|');
            all << u"%1-%2 %3-%4"_s.arg(lines[0].section(u' ', 0, 0), lines[0].section(u' ', -1),
                                        lines[1].section(u' ', 0, 0), lines.last().section(u' ', 0, 0));
        }
        return all.join(u'|');
    }

    TTestReport Report;
};

TEST_F(ReportCrossPages, WideAndLongTablesGoOnWithTheirHeaders) {
    const QString columns = uR"( ColumnFields.Text="C")"_s;
    ASSERT_TRUE(Report.Run(InTitle(Table(columns))));
    // By default the rows are finished before the next columns begin. With DownThenAcross off, the
    // second page goes on with columns 7 and 8 of the same rows.
    EXPECT_EQ(Parts(), u"1-6 1-9|1-6 10-14|7-8 1-9|7-8 10-14"_s);
    ASSERT_TRUE(Report.Run(InTitle(Table(columns + uR"( DownThenAcross="False")"_s))));
    EXPECT_EQ(Parts(), u"1-6 1-9|7-8 1-9|1-6 10-14|7-8 10-14"_s);
}

TEST_F(ReportCrossPages, NoneTakesAllTimeOrMemory) {
    // Twenty thousand rows with different numbers, so that grouping by N gives as many lines.
    Report.Letters(u"x"_s.repeated(20'000));
    const auto many = [](const QString& more) {
        return InTitle(uR"(<TfrxDBCrossView DataSetName="T"%1/>)"_s.arg(more));
    };
    Report.Limits.Time = std::chrono::seconds(30);
    // Only the headers say how many rows a page takes: the cells beside them need no height.
    ASSERT_TRUE(Report.Run(
        many(uR"( RowFields.Text="N")"_s + Memos(uR"(<cellmemos><TfrxMemoView GapY="-50"/></cellmemos>)"_s))));
    EXPECT_GT(Report.PreviewPages().Count(), 300);

    Report.Limits.Bytes = 1'000'000;
    // Each row header is padded to 1000 characters. Together they would need some twenty million,
    // far above the limit of one million bytes, so the run has to stop with an error.
    ASSERT_FALSE(Report.Run(many(uR"( RowFields.Text="Format('%1000d', [‹T.`N`›]) " ShowRowHeader="False")"_s)));
    EXPECT_EQ(Report.Errors(), QStringList(u"too much text"_s));
}

// Without column fields: 14 rows of 100.
TEST_F(ReportCrossPages, BandsGoOnBelow) {
    const auto tops = [&](const QString& name) { // "page:Y" of each line
        QStringList all;
        for (int page = 0; page < Report.PreviewPages().Count(); ++page) {
            // The set merges the views that share a line and sorts the lines. Positions are
            // counted from below the page margin.
            std::set<int> lines;
            for (const TfrxMemoView* memo : Report.Views(name, page)) lines.insert(qRound(memo->Top - Margin));
            for (int line : lines) all << u"%1:%2"_s.arg(page + 1).arg(line);
        }
        return all.join(u' ');
    };
    const QString after = Band(u"ReportSummary"_s, 900, 20, {}, Memo(u"After"_s, {}));
    const QString before = Band(u"MasterData"_s, 0, 50, uR"( RowCount="1")"_s, {});
    const auto data = [&](const QString& more) {
        return Page(before + Band(u"MasterData"_s, 100, 40, uR"( RowCount="1")"_s + more, Table(uR"( Top="30")"_s)) +
                    after);
    };
    ASSERT_TRUE(Report.Run(data({})));
    // The first band takes 50 and the table stands 30 down in its own band, so it begins at 80.
    // Nine lines reach 980 and a tenth would end at 1080, beyond the page. The other five fill 500
    // on page 2, where the summary follows.
    EXPECT_EQ(tops(u"X"_s), u"1:80 1:180 1:280 1:380 1:480 1:580 1:680 1:780 1:880 2:0 2:100 2:200 2:300 2:400"_s);
    EXPECT_EQ(tops(u"After"_s), u"2:500"_s);

    // A band that is kept together takes its table along to a new page.
    ASSERT_TRUE(Report.Run(data(uR"( KeepTogether="True")"_s)));
    // On the new page only the 30 inside the band remain above the table. Ten lines end at 1030
    // and still fit; four are left for page 3.
    EXPECT_EQ(tops(u"X"_s), u"2:30 2:130 2:230 2:330 2:430 2:530 2:630 2:730 2:830 2:930 3:0 3:100 3:200 3:300"_s);
    EXPECT_EQ(tops(u"After"_s), u"3:400"_s);

    // On the page itself it begins at its place, and on the next page below what stands above it there too.
    const QString own = Memo(u"Own"_s, {}, uR"( Top="100")"_s);
    ASSERT_TRUE(Report.Run(Page(own + Table(uR"( Top="300")"_s) + after, uR"( PrintIfEmpty="False")"_s)));
    EXPECT_EQ(tops(u"Own"_s), u"1:100 2:100"_s);
    // Seven lines fit below 300. The memo at 100 is repeated on page 2, so the table goes on under
    // it at 118 and not at 0, and the summary comes after the last line, at 818.
    EXPECT_EQ(tops(u"X"_s), u"1:300 1:400 1:500 1:600 1:700 1:800 1:900 2:118 2:218 2:318 2:418 2:518 2:618 2:718"_s);
    EXPECT_EQ(tops(u"After"_s), u"2:818"_s);
}
