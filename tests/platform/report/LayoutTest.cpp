// Where bands and their objects end up. A4 with margins of 10 mm leaves 718.11 × 1046.93 pixels.
#include "platform/data/DataSource.h"
#include "platform/report/objects/frxRichView.h"
#include "platform/report/text/frxTextLayout.h"
#include "tests/platform/report/TestReport.h"

namespace {
// The band is named B as well as bound to T. Totals such as SUM(…, B) and scripts that call
// Engine.ShowBand(B) find it by this name, so a change here breaks them.
const QString OverT = uR"( Name="B" DataSetName="T")"_s;
const QString Stretching = uR"( StretchMode="smActualHeight")"_s;
// A data band that prints the row numbers of T. Further attributes are appended, so a test can add
// keep or column options and still refer to the band as B.
QString Rows(double height, const QString& more = {}) {
    return Band(u"MasterData"_s, 50, height, OverT + more, Memo(u"Row"_s, u"[T.`N`]"_s));
}
// A new group starts where the letter differs from that of the row before. Nothing sorts the rows
// first, so a letter that comes back later opens a group of its own.
QString Group(const QString& more = {}) {
    return Band(u"GroupHeader"_s, 20, 100, uR"( Condition="T.`L`")"_s + more, Memo(u"Head"_s, u"[T.`L`]"_s));
}
} // namespace

TEST(ReportLayout, RowsBreakBetweenPageHeaderAndFooter) {
    // The footer is listed first and the header last; the pages must still come out as header,
    // rows, footer.
    const auto page = [](double height, int rows) {
        return Page(
            Band(u"PageFooter"_s, 90, 18.89765, {}, Memo(u"Foot"_s, u"[Page#] / [TotalPages#] [TotalPages]"_s)) +
            Band(u"MasterData"_s, 50, height, uR"( RowCount="%1")"_s.arg(rows), Memo(u"Row"_s, u"[Line]"_s)) +
            Band(u"PageHeader"_s, 0, 37.7953, {}, Memo(u"Head"_s, u"[Page]"_s)));
    };
    TTestReport report;
    ASSERT_TRUE(report.Run(page(18.89765, 100)));
    // 1046.93 less 37.80 for the header and 18.90 for the footer leaves 990.24, which is room for
    // 52.4 rows of 18.90. So 52 rows go on the first page and the other 48 on the second.
    EXPECT_EQ(report.Views(u"Row"_s, 0).size(), 52);
    EXPECT_EQ(report.Views(u"Row"_s, 1).size(), 48);
    EXPECT_EQ(report.Views(u"Row"_s, 1)[0]->Text, u"53"_s);
    // The page header is exactly as high as the margin, so the first row below it lies two margins
    // down.
    EXPECT_NEAR(report.Views(u"Row"_s, 1)[0]->Top, 2 * Margin, 0.01);
    EXPECT_EQ(report.Texts(u"Head"_s), u"1|2"_s);
    // With a single pass [TotalPages] is still 0 when the footers are printed, while [TotalPages#]
    // shows the final count. The double pass below gives both the value 2.
    EXPECT_EQ(report.Texts(u"Foot"_s), u"1 / 2 0|2 / 2 0"_s);
    for (const TfrxMemoView* foot : report.Views(u"Foot"_s)) EXPECT_NEAR(foot->Top, Margin + 1046.93 - 18.9, 0.01);

    ASSERT_TRUE(report.Run(page(18.89765, 100), uR"( EngineOptions.DoublePass="True")"_s));
    EXPECT_EQ(report.Texts(u"Foot"_s), u"1 / 2 2|2 / 2 2"_s);
    // A row of 1500 fits on no page. It must still end after two pages, with its text printed
    // once.
    ASSERT_TRUE(report.Run(page(1500, 1)));
    EXPECT_EQ(report.PreviewPages().Count(), 2);
    EXPECT_EQ(report.Texts(u"Row"_s), u"1"_s);
    // Without rows and with PrintIfEmpty off not even the header and footer make a page.
    ASSERT_TRUE(report.Run(page(20, 0), uR"( EngineOptions.PrintIfEmpty="False")"_s));
    EXPECT_EQ(report.PreviewPages().Count(), 0);
}

TEST(ReportLayout, GroupsAndTheirTotals) {
    TTestReport report;
    TClientDataSet& table = report.Letters(u"AABAC"_s);
    // The cursor is placed on row 2 so that the end of the test can tell whether the run puts it
    // back and enables the controls again.
    table.SetRecNo(2);
    // The last total has the flag 2, which keeps it running across groups; the others start again
    // with each group. For the groups A, B, A with rows 1+2, 3 and 4 the sums are 3, 3, 4 and the
    // running ones 3, 6, 10.
    const QString footer = Memo(u"Foot"_s, u"[T.`L`] [SUM(‹T.`N`›)] [COUNT(B)] [sum(‹T.`N`›, B, 2)]"_s);
    const QString summary = Memo(u"Sum"_s, u"[SUM(‹T.`N`›,B) * 2] [AVG(‹T.`N`›,B)] [MIN(‹T.`N`›)] [MAX(‹T.`L`›,B)]"_s);
    const QString row =
        Memo(u"Line"_s, u"[Line]/[Line#]"_s) + Memo(u"Once"_s, u"[T.`L`]"_s, uR"( SuppressRepeated="True")"_s);
    ASSERT_TRUE(
        report.Run(Page(Group() + Band(u"MasterData"_s, 50, 20, OverT + uR"( Filter="‹T.`N`› ‹ 5")"_s, row) +
                        Band(u"GroupFooter"_s, 60, 20, {}, footer) + Band(u"ReportSummary"_s, 70, 20, {}, summary))));
    EXPECT_EQ(report.Texts(u"Head"_s), u"A|B|A"_s);
    // The footer shows the letter of the group that has just ended, although its end is known only
    // from the next row.
    EXPECT_EQ(report.Texts(u"Foot"_s), u"A 3 2 3|B 3 1 6|A 4 1 10"_s);
    // The filter drops row 5, so the sum is 10, doubled to 20, and the average 10 / 4 = 2,5. MAX
    // also compares texts. Group footers must not reset what the summary adds up.
    EXPECT_EQ(report.Texts(u"Sum"_s), u"20 2,5 1 B"_s);
    // [Line] starts again in each group, [Line#] counts on through the whole band.
    EXPECT_EQ(report.Texts(u"Line"_s), u"1/1|2/2|1/3|1/4"_s);
    // A suppressed repeat leaves an empty text rather than no memo. The last A is printed again
    // because a B came between.
    EXPECT_EQ(report.Texts(u"Once"_s), u"A||B|A"_s);
    EXPECT_EQ(table.RecNo(), 2);
    EXPECT_FALSE(table.ControlsDisabled());

    ASSERT_TRUE(report.Run(Page(Group(uR"( StartNewPage="True" ResetPageNumbers="True")"_s) + Rows(600) +
                                Band(u"PageFooter"_s, 90, 20, {}, Memo(u"Foot"_s, u"[Page#]/[TotalPages#]"_s)))));
    // This run has no filter, so C is there as well. A header of 100 and two rows of 600 need two
    // pages, the other groups one each. Page number and page count both restart with the group.
    EXPECT_EQ(report.Texts(u"Foot"_s), u"1/2|2/2|1/1|1/1|1/1"_s);
}

TEST(ReportLayout, DetailsFollowTheirMaster) {
    TTestReport report;
    TDataSource master(&report.Letters(u"abc"_s));
    TClientDataSet& detail =
        report.Table(u"D"_s, {{u"N"_s, ftInteger}, {u"V"_s, ftInteger}}, {{1, 10}, {1, 20}, {3, 5}});
    // The detail is linked through its index: the field N must be both the index and the master
    // field, so that a step in the master leaves just the matching rows.
    detail.SetIndexFieldNames(u"N"_s);
    detail.SetMasterFields(u"N"_s);
    detail.SetMasterSource(&master);
    // The bands belong together by their order from top to bottom: the first footer closes the
    // details of one master row, the second closes the master band.
    const auto page = [](const QString& more) {
        return Page(Band(u"Header"_s, 0, 20, {}, Memo({}, u"H"_s)) +
                    Band(u"MasterData"_s, 1, 20, OverT + more, Memo({}, u"[T.`L`]"_s)) +
                    Band(u"DetailData"_s, 2, 20, uR"( Name="D" DataSetName="D")"_s, Memo({}, u"[D.`V`]"_s)) +
                    Band(u"Footer"_s, 3, 20, {}, Memo({}, u"=[SUM(‹D.`V`›)]"_s)) +
                    Band(u"Footer"_s, 4, 20, {}, Memo({}, u"[SUM(‹D.`V`›, D)] in [COUNT()]"_s)));
    };
    ASSERT_TRUE(report.Run(page({})));
    // Row b has no details and is left out, so COUNT() in the master's footer gives 2. The sum
    // over D there is 30 + 5 = 35, not reset by the footers in between.
    EXPECT_EQ(report.Texts(), u"H|a|10|20|=30|c|5|=5|35 in 2"_s);
    ASSERT_TRUE(report.Run(page(uR"( PrintIfDetailEmpty="True")"_s)));
    // Now b is printed and counted, but an empty detail band still brings no footer of its own.
    EXPECT_EQ(report.Texts(), u"H|a|10|20|=30|b|c|5|=5|35 in 3"_s);
}

TEST(ReportLayout, StretchingShiftsWhatLiesBelow) {
    TTestReport report;
    // Three lines of 15 and 2 pixels of padding make 47, so the first memo grows by 32 from its
    // 15. The others differ in how they answer to that growth.
    const QString objects =
        Memo(u"Grows"_s, u"1¶2¶3"_s, uR"( Height="15")"_s + Stretching) +
        Memo(u"Always"_s, {}, uR"( Top="20" Width="90" Height="10")"_s) +
        Memo(u"Needed"_s, {}, uR"( Left="100" Top="30" Width="90" Height="10" ShiftMode="smWhenOverlapped")"_s) +
        Memo(u"Beside"_s, {}, uR"( Left="200" Top="20" Height="10")"_s) +
        Memo(u"Max"_s, {}, uR"( Left="400" Top="5" StretchMode="smMaxHeight")"_s) +
        Memo(u"Corner"_s, {}, uR"( Left="600" Width="50" Align="baRight")"_s);
    ASSERT_TRUE(report.Run(Page(Band(u"MasterData"_s, 0, 40, uR"( RowCount="2" Stretched="True")"_s, objects))));
    for (int row : {0, 1}) {
        // Takes away the margin and the rows above. A row is 62 high: the memo at 20 moves down by
        // 32 to 52 and is itself 10 high.
        const auto top = [&](const QString& name) { return report.Views(name).at(row)->Top - Margin - 62 * row; };
        EXPECT_EQ(report.Views(u"Grows"_s)[row]->Height, 47);
        EXPECT_NEAR(top(u"Always"_s), 52, 1e-6);
        // Moved only as far as needed: from 30 to the lower edge of the grown memo at 47, not by
        // the full 32.
        EXPECT_NEAR(top(u"Needed"_s), 47, 1e-6);
        // Nothing above it grows, since it starts to the right of the stretched memo, so it stays
        // at 20.
        EXPECT_NEAR(top(u"Beside"_s), 20, 1e-6);
        // Reaches from 5 down to the final height of the band: 62 - 5 = 57. It can be set only
        // after the others have been stretched and shifted.
        EXPECT_EQ(report.Views(u"Max"_s)[row]->Height, 57);
    }
    // Right alignment overrides the designed Left of 600: 718.11 - 50 = 668.11.
    EXPECT_NEAR(report.Views(u"Corner"_s)[0]->Left, Margin + 668.11, 0.01);
}

// Everything is 100 high: nine bands and the page footer fill a page.
TEST(ReportLayout, KeepingTogether) {
    const QString pageFooter = Band(u"PageFooter"_s, 90, 100, {}, Memo(u"Sum"_s, u"[SUM(‹T.`N`›, B)]"_s));
    TTestReport report;
    report.Letters(u"AAAABBBBCCCCCCCCCC"_s);
    ASSERT_TRUE(report.Run(Page(Group(uR"( KeepTogether="True" ReprintOnNewPage="True")"_s) + Rows(100) + pageFooter)));
    ASSERT_EQ(report.PreviewPages().Count(), 4);
    // Group A takes five bands, and group B, also five, does not fit into the four places left.
    // The footer must count rows 1 to 4 alone: 10.
    EXPECT_EQ(report.Texts({}, 0), u"A|1|2|3|4|10"_s);
    EXPECT_EQ(report.Texts({}, 1), u"B|5|6|7|8|26"_s);
    // Ten rows and a header exceed a page, so C cannot be kept whole. It fills its page with the
    // header and eight rows, 9 + … + 16 = 100, and its header is printed again on the next.
    EXPECT_EQ(report.Texts({}, 2), u"C|9|10|11|12|13|14|15|16|100"_s);
    EXPECT_EQ(report.Texts({}, 3), u"C|17|18|35"_s);
    // The moved rows close up below their header at the top of the new page: the fourth one lies
    // at 400.
    EXPECT_NEAR(report.Views(u"Row"_s, 1)[3]->Top, Margin + 400, 1e-6);

    TTestReport other;
    other.Letters(u"AAAAAAABB"_s);
    ASSERT_TRUE(other.Run(Page(Group(uR"( KeepHeader="True")"_s) + Rows(100) + pageFooter)));
    // The header and seven rows leave one place, which would hold the header B without a row. It
    // moves on to row 8 instead.
    EXPECT_EQ(other.Texts({}, 1), u"B|8|9|17"_s);
    const QString footer = Band(u"Footer"_s, 60, 100, {}, Memo({}, u"F"_s));
    ASSERT_TRUE(other.Run(Page(Rows(100) + footer + pageFooter)));
    // Nine rows fill the page, so the footer stands alone on the next, whose sum is 0. With
    // KeepFooter, below, row 9 goes along and is counted there.
    EXPECT_EQ(other.Texts({}, 1), u"F|0"_s);
    ASSERT_TRUE(other.Run(Page(Rows(100, uR"( KeepFooter="True")"_s) + footer + pageFooter)));
    EXPECT_EQ(other.Texts({}, 1), u"9|F|9"_s);
    ASSERT_TRUE(other.Run(Page(Rows(100, uR"( Child="C" KeepChild="True")"_s) + pageFooter +
                               Band(u"Child"_s, 60, 100, uR"( Name="C")"_s, Memo({}, u"c"_s)))));
    // Row and child need 200 together. After four pairs one place stays empty, because row 5 would
    // be parted from its child.
    EXPECT_EQ(other.Texts({}, 0), u"1|c|2|c|3|c|4|c|10"_s);
}

TEST(ReportLayout, AHeaderMovesWithWhatItIsKeptWith) {
    const QString title = Band(u"ReportTitle"_s, 0, 600, {}, {});
    const QString header = Band(u"Header"_s, 10, 100, {}, Memo({}, u"H"_s));
    const QString details = Band(u"DetailData"_s, 60, 100, uR"( RowCount="3")"_s, Memo({}, u"d"_s));
    const QString keptRow = Rows(100, uR"( KeepHeader="True" KeepTogether="True")"_s);
    TTestReport report;
    report.Letters(u"AAA"_s);
    ASSERT_TRUE(
        report.Run(Page(title + header + Group(uR"( KeepTogether="True")"_s) + Rows(100, uR"( KeepHeader="True")"_s))));
    // Title and header end at 700. The kept group needs 400 and only 346 are left, so the header
    // already printed must move along with it.
    EXPECT_EQ(report.Texts({}, 1), u"H|A|1|2|3"_s);
    ASSERT_TRUE(report.Run(Page(title + header + keptRow + details)));
    // The same for a row kept with its three details. Two such blocks and the header fill 900 of
    // the new page; the third block no longer fits.
    EXPECT_EQ(report.Texts({}, 1), u"H|1|d|d|d|2|d|d|d"_s);
    ASSERT_TRUE(report.Run(Page(title + Group(uR"( KeepHeader="True")"_s) + keptRow + details)));
    EXPECT_EQ(report.Texts({}, 1), u"A|1|d|d|d|2|d|d|d"_s);

    // What no page holds begins below the title: a group of 12 rows, a row with 12 details, a row of 1200.
    report.Table(u"Long"_s, {{u"L"_s, ftWideString, 5}}, QList<QVariantList>(12, {u"A"_s}));
    // Returns the texts of the first page. It uses EXPECT_TRUE because ASSERT_TRUE would not
    // compile in a function that returns a value.
    const auto below = [&](const QString& bands) {
        EXPECT_TRUE(report.Run(Page(Band(u"ReportTitle"_s, 0, 300, {}, {}) + header + bands)));
        return report.Texts({}, 0);
    };
    const QString over = uR"( Name="B" DataSetName="Long" KeepHeader="True")"_s;
    EXPECT_EQ(
        below(Band(u"GroupHeader"_s, 20, 100, uR"( Condition="Long.`L`" KeepTogether="True")"_s, Memo({}, u"G"_s)) +
              Band(u"MasterData"_s, 50, 100, over, Memo({}, u"[Line]"_s))),
        u"H|G|1|2|3|4|5"_s);
    EXPECT_EQ(below(keptRow + Band(u"DetailData"_s, 60, 100, uR"( RowCount="12")"_s, Memo({}, u"d"_s))),
              u"H|1|d|d|d|d|d"_s);
    EXPECT_EQ(below(Band(u"MasterData"_s, 50, 1200, over, Memo({}, u"high"_s))), u"H|high"_s);
}

TEST(ReportLayout, WhatIsBroughtForwardIsWhatWasCarriedOver) {
    const QString total = u"[SUM(‹T.`N`›, B, 2)]"_s;
    TTestReport report;
    report.Letters(u"AAAABBBB"_s);
    ASSERT_TRUE(report.Run(Page(Band(u"PageHeader"_s, 0, 100, {}, Memo(u"Forward"_s, total)) +
                                Group(uR"( KeepTogether="True")"_s) + Rows(100) +
                                Band(u"PageFooter"_s, 90, 100, {}, Memo(u"Over"_s, total)))));
    // Header and footer leave 846, so group B would begin on the first page but moves as a whole.
    // Its rows must count in neither total there: the second page opens with 10, just what the
    // first closed with, and ends with 36.
    EXPECT_EQ(report.Texts(u"Forward"_s), u"0|10"_s);
    EXPECT_EQ(report.Texts(u"Over"_s), u"10|36"_s);
}

TEST(ReportLayout, Columns) {
    TTestReport report;
    report.Letters(u"abcdefg"_s);
    // Lists each memo as text:left,top without the margins, rounded to whole pixels, so that a
    // single comparison covers content, order and place.
    const auto places = [&] {
        QStringList all;
        for (const TfrxMemoView* memo : report.Views())
            all << u"%1:%2,%3"_s.arg(memo->Text).arg(qRound(memo->Left - Margin)).arg(qRound(memo->Top - Margin));
        return all.join(u' ');
    };
    ASSERT_TRUE(report.Run(Page(Band(u"ReportTitle"_s, 0, 30, {}, Memo({}, u"T"_s)) +
                                    Band(u"ColumnHeader"_s, 1, 20, {}, Memo({}, u"C"_s)) + Rows(200) +
                                    Band(u"ReportSummary"_s, 70, 20, {}, Memo({}, u"S"_s)),
                                uR"( Columns="2" ColumnWidth="90" ColumnPositions.Text="0¶100")"_s)));
    // A fifth row would end at 1050, beyond 1046.93. The second column, 100 mm or 378 pixels to
    // the right, begins below the title at 30 and repeats the column header. The summary goes back
    // to the left and lies below the longer column.
    EXPECT_EQ(places(), u"T:0,0 C:0,30 1:0,50 2:0,250 3:0,450 4:0,650 C:378,30 5:378,50 6:378,250 7:378,450 S:0,850"_s);
    ASSERT_TRUE(report.Run(Page(Rows(500, uR"( Columns="3" ColumnWidth="200" ColumnGap="10")"_s) +
                                Band(u"Footer"_s, 60, 9, {}, Memo({}, u"F"_s)))));
    // Here the band has the columns: rows run across first, at steps of 200 + 10. Row 7 starts a
    // line on a new page, and the footer lies a full row height below although that line is not
    // complete.
    EXPECT_EQ(places(), u"1:0,0 2:210,0 3:420,0 4:0,500 5:210,500 6:420,500 7:0,0 F:0,500"_s);
}

TEST(ReportLayout, LongTextsBreakBetweenLines) {
    QStringList words;
    for (int i = 1; i <= 150; ++i) words << u"cuvânt%1"_s.arg(i);
    // Leaves 46.93 on the first page.
    const QString title = Band(u"ReportTitle"_s, 0, 1000, {}, {});
    const QString split = uR"( RowCount="1" Stretched="True" AllowSplit="True")"_s;
    const QString below = Memo(u"Below"_s, u"x"_s, uR"( Top="18")"_s);
    TTestReport report;
    // Breaks in the text and breaks made by the narrow memo must give the same parts.
    for (const QString& between : {u"¶"_s, u" "_s}) { // one word a line either way
        const QString memo = Memo(u"M"_s, words.join(between), uR"( Width="80" Frame.Typ="15")"_s + Stretching);
        ASSERT_TRUE(report.Run(Page(title + Band(u"MasterData"_s, 1, 36, split, memo + below))));
        QList<int> lines;
        for (const TfrxMemoView* part : report.Views(u"M"_s)) {
            lines << part->Layout().LineCount();
            EXPECT_LE(part->Layout().Height() + 2, part->Height + 0.01);
            EXPECT_LE(part->Top + part->Height, Margin + 1046.94);
        }
        // Lines are 15 high, with 2 for padding. Three lines need 47 and just miss the 46.93 left,
        // so two go there. A full page takes 69 · 15 + 2 = 1037, and ten lines remain: 2 + 69 + 69
        // + 10 = 150.
        EXPECT_EQ(lines, QList({2, 69, 69, 10}));
        // Taking out the separators between parts must not run two words together, so the break at
        // a cut has to stay in one of the parts.
        EXPECT_EQ(report.Texts(u"M"_s).remove(u'|').simplified(), words.join(u' '));
        // What lies below a split memo is printed after its last part: 10 · 15 + 2 = 152.
        EXPECT_NEAR(report.Views(u"Below"_s, 3).at(0)->Top, Margin + 152, 1e-6);
    }

    const QString rich = uR"(<TfrxRichView Width="300" Height="18" RichEdit.Text="{\rtf1 %1}"%2/>)"_s.arg(
        words.join(u"\\par "_s), Stretching);
    ASSERT_TRUE(report.Run(Page(title + Band(u"MasterData"_s, 1, 18, split, rich))));
    QStringList read;
    // Comparing the words piece by piece shows that none is lost or doubled at a page break.
    for (const TfrxRichView* part : report.Views<TfrxRichView>()) {
        EXPECT_LE(part->Layout().Height(), part->Height);
        for (const TfrxTextLayout::TPiece& piece : part->Layout().Pieces()) read << piece.Runs.at(0).Text;
    }
    EXPECT_EQ(read, words);
}

TEST(ReportLayout, ChildrenAndSubreports) {
    // Two sub-reports in one band: the left prints five rows, the right two. The band is the child
    // of a hidden title, whose own text must not appear. One page is named with the report's name
    // before it and one without; both must be found.
    const auto pages = [](int height, const QString& more) {
        const auto rows = [&](const QString& name, int count) {
            return Page(Band(u"MasterData"_s, 0, height, uR"( RowCount="%1")"_s.arg(count), Memo(name, u"[Line]"_s)),
                        uR"( Name="P%1")"_s.arg(name));
        };
        return Page(
                   Band(u"ReportTitle"_s, 0, 500, uR"( Visible="False" Child="C" PrintChildIfInvisible="True")"_s,
                        Memo({}, u"hidden"_s)) +
                   Band(
                       u"Child"_s, 1, 10, uR"( Name="C")"_s,
                       uR"(<TfrxSubreport Page="R.PL" Width="200"%1/><TfrxSubreport Left="300" Width="200" Page="PR"%1/>)"_s
                           .arg(more)) +
                   Band(u"ReportSummary"_s, 2, 20, {}, Memo(u"After"_s, {}))) +
               rows(u"L"_s, 5) + rows(u"R"_s, 2);
    };
    TTestReport report;
    for (const QString& more : {QString(), uR"( PrintOnParent="True")"_s}) {
        ASSERT_TRUE(report.Run(pages(20, more)));
        EXPECT_EQ(report.Texts(), u"1|2|3|4|5|1|2|"_s);
        // The right sub-report starts at the top again, beside the left one, so its second row
        // lies at 20.
        EXPECT_EQ(QPointF(report.Views(u"R"_s)[1]->Left, report.Views(u"R"_s)[1]->Top),
                  QPointF(Margin + 300, Margin + 20));
        // What follows starts below the longer of the two: 5 · 20 = 100.
        EXPECT_NEAR(report.Views(u"After"_s)[0]->Top, Margin + 100, 1e-6);
    }
    ASSERT_TRUE(report.Run(pages(600, {})));
    // A page holds one row of 600. After the left sub-report has gone on to the fifth page, the
    // right one must return to the first and use the same pages.
    EXPECT_EQ(report.Texts({}, 1), u"2|2"_s);
    EXPECT_NEAR(report.Views(u"After"_s, 4).at(0)->Top, Margin + 600, 1e-6);
}

TEST(ReportLayout, SubreportsSideBySideRepeatTheirOwnHeaders) {
    const auto rows = [](const QString& name, int count) {
        return Page(Band(u"Header"_s, 0, 100, uR"( ReprintOnNewPage="True")"_s, Memo({}, u"Head"_s + name)) +
                        Band(u"MasterData"_s, 1, 100, uR"( Name="B%1" RowCount="%2")"_s.arg(name).arg(count),
                             Memo(name, u"[Line]"_s)),
                    uR"( Name="P%1")"_s.arg(name));
    };
    const QString subreports =
        Band(u"ReportTitle"_s, 0, 10, {},
             uR"(<TfrxSubreport Page="PL" Width="200"/><TfrxSubreport Left="300" Width="200" Page="PR"/>)"_s);
    TTestReport report;
    ASSERT_TRUE(report.Run(Page(subreports) + rows(u"L"_s, 12) + rows(u"R"_s, 11)));
    // A header of 100 and nine rows fill the first page. On the next, each sub-report repeats its
    // own header above its own rows, and the right one does not start below the left one's header.
    EXPECT_EQ(report.Texts({}, 1), u"HeadL|10|11|12|HeadR|10|11"_s);
    EXPECT_NEAR(report.Views(u"R"_s, 1)[0]->Top, Margin + 100, 1e-6);

    // The footer of the first page is there before the second sub-report's rows.
    const QString footer = Band(u"PageFooter"_s, 90, 100, {}, Memo({}, u"[COUNT(BR)]"_s));
    EXPECT_FALSE(report.Run(Page(subreports + footer) + rows(u"L"_s, 12) + rows(u"R"_s, 2)));
    EXPECT_THAT(report.Errors(), testing::ElementsAre(u"PR: of sub-reports side by side only the last may run over a "
                                                      "page whose footer has totals"_s));
    // The other way round it works: the long sub-report comes last, so no footer is printed before
    // its rows are known.
    EXPECT_TRUE(report.Run(Page(subreports + footer) + rows(u"L"_s, 2) + rows(u"R"_s, 12)));
}

TEST(ReportLayout, PageOptions) {
    TTestReport report;
    report.Letters(u"ab"_s);
    const QString ends = Band(u"PageHeader"_s, 0, 20, uR"( PrintOnFirstPage="False")"_s, Memo({}, u"H"_s)) +
                         Band(u"PageFooter"_s, 90, 20, uR"( PrintOnLastPage="False")"_s, Memo({}, u"F"_s));
    ASSERT_TRUE(
        report.Run(Page(ends + Rows(600) + Memo({}, u"P"_s)) + Page(Rows(20), uR"( PrintOnPreviousPage="True")"_s)));
    // A memo placed directly on the page comes first on every page of it. The header is missing on
    // the first page, the footer on the last.
    EXPECT_EQ(report.Texts({}, 0), u"P|1|F"_s);
    // The second template page goes on below row 2 instead of beginning a new sheet.
    EXPECT_EQ(report.Texts({}, 1), u"P|H|2|1|2"_s);

    ASSERT_TRUE(report.Run(Page(Rows(3779.53), uR"( EndlessHeight="True")"_s)));
    // Two rows of 1000 mm each and two margins of 10 mm.
    EXPECT_NEAR(report.PreviewPages().Page(0).PaperHeight, 2020, 1e-6);

    // With OnManualBuild the script alone decides what is printed. ShowBand does not move the data
    // set, so both calls print row 1.
    ASSERT_TRUE(report.Run(Page(Rows(20), uR"( OnManualBuild="E")"_s),
                           uR"( ScriptText.Text="procedure E(S: TObject); begin Engine.ShowBand(B); Engine.NewPage;
                                Engine.CurY := 70; Engine.ShowBand(B); end; begin end.")"_s));
    EXPECT_EQ(report.Texts(), u"1|1"_s);
    EXPECT_NEAR(report.Views({}, 1).at(0)->Top, Margin + 70, 1e-6);
}
