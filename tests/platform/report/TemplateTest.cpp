// Reading templates, their expressions and scripts, and what bad ones do.
#include "platform/graphics/Imagini.h"
#include "platform/report/objects/frxPictureView.h"
#include "platform/report/objects/frxRichView.h"
#include "platform/report/text/frxRtf.h"
#include "platform/report/text/frxTaggedText.h"
#include "tests/platform/report/TestReport.h"

#include <QTemporaryDir>
#include <QtEndian>
#include <sys/stat.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
// Puts the size before the bytes as four bytes, lowest first, whatever the byte order of the
// machine.
QByteArray Length(const QByteArray& bytes) {
    QByteArray length(4, 0);
    qToLittleEndian(quint32(bytes.size()), length.data());
    return length + bytes;
}
// Here the size is a single byte, so a name may have at most 255 bytes.
QByteArray Short(const QByteArray& name) { return char(name.size()) + name; }
QString Hex(const QByteArray& bytes) { return QString::fromLatin1(bytes.toHex()); }

// Builds a picture as a template stores it: the class name, then the file. The JPEG data has a
// length of its own before it and the PNG data has none, so a reader must tell them apart by the
// name. The outer length covers name and file together. The view is named after the kind, so tests
// can ask for it.
QString PictureView(const QString& kind) {
    QImage image(8, 4, QImage::Format_RGB32);
    image.fill(Qt::red);
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    SalveazaImagine(image, file, kind);
    const QByteArray data =
        kind == u"png" ? Short("TPngImage") + file.data() : Short("TJPEGImage") + Length(file.data());
    return uR"(<TfrxPictureView Name="%1" Width="8" Height="4" Picture.PropData="%2"/>)"_s.arg(
        kind, Hex(Short("Data") + '\x0A' + Length(data)));
}

// The finished pages as bytes, to compare whole results in one step.
QByteArray Saved(TfrxReport& report) {
    QBuffer stream;
    stream.open(QIODevice::WriteOnly);
    report.PreviewPages().SaveToStream(stream);
    return stream.data();
}

// One printed row without a data set, in a band named B that scripts and events can refer to.
QString OneRow(const QString& objects, const QString& more = {}) {
    return Page(Band(u"MasterData"_s, 0, 20, uR"( Name="B" RowCount="1")"_s + more, objects));
}
} // namespace

TEST(ReportTemplate, BothGenerationsGiveTheSamePages) {
    // The part common to both templates. What differs comes in through the attributes: where the
    // colour is kept and whether numbers have a point or a comma.
    const auto page = [](const QString& attributes) {
        return OneRow(Memo(u"M"_s, u"[Id]"_s, uR"( Style="Titlu")"_s + attributes) +
                      u"<TfrxZipCodeView/><TfrxZipCodeView/>"_s + PictureView(u"png"_s) + PictureView(u"jpg"_s));
    };
    // One binary list with a single item, whose attributes are written as text with their length
    // in front.
    const auto list = [](const QByteArray& name, const QByteArray& item) {
        return Short(name) + "\x01\x01\x0C" + Length(item) + QByteArray(2, 0);
    };
    TTestReport older, newer;
    // The older form keeps variables and styles as binary lists in an attribute of the report; the
    // newer one, below, has elements for them.
    const QByteArray lists =
        list("Variables", R"( Name="Id" Value="3+4")") + list("Style", R"( Name="Titlu" Font.Style="1")");
    ASSERT_TRUE(
        older.Run(page(uR"( Left="18.89765" Color="255")"_s), uR"( Version="4.7" PropData="%1")"_s.arg(Hex(lists))));
    const QString lists2 = uR"(<Variables><item Name=" Heading"/><item Name="Id" Value="3+4"/></Variables>
                               <Style><item Name="Titlu" Font.Style="1" Color="0"/></Style>)"_s;
    ASSERT_TRUE(newer.Run(lists2 + page(uR"( Left="18,89765" Fill.BackColor="255" AllowVectorExport="True")"_s)));

    // Equal bytes cover text, place, style and pictures at once. The checks after it make sure
    // that the two are not merely equal but also right.
    EXPECT_EQ(Saved(older), Saved(newer));
    const TfrxMemoView& memo = *newer.Views().at(0);
    // The variable Id holds an expression, which is worked out when the memo is printed: 3+4 gives
    // 7.
    EXPECT_EQ(memo.Text, u"7"_s);
    EXPECT_NEAR(memo.Left, Margin + 18.89765, 1e-6);
    // Red is the memo's own 255, which must hold although the newer style carries a Color of 0;
    // bold comes from the style.
    EXPECT_TRUE(memo.Color == clRed && memo.Font.Style.Contains(fsBold));
    for (const QString& kind : {u"png"_s, u"jpg"_s})
        EXPECT_EQ(newer.Views<TfrxPictureView>(kind).at(0)->Picture().size(), QSize(8, 4));
    // The element stands twice in the template but is reported once.
    EXPECT_THAT(newer.Warnings(), ElementsAre(u"Unknown element TfrxZipCodeView skipped"_s));

    // A file that cannot be opened leaves the loaded report as it was. The object is found
    // although its name is written in the other case.
    EXPECT_FALSE(newer.LoadFromFile(u"/no/such/file.fr3"_s));
    EXPECT_TRUE(newer.FindObject(u"m"_s));
    const QByteArray xml = TTestReport::Xml(page({}));
    for (const QByteArray& damaged :
         {xml.first(xml.size() / 2), QByteArray(), QByteArray("text"), QByteArray("<html/>")}) {
        // Unlike a missing file, damaged content clears the report: nothing of the old or the
        // half-read template may remain.
        EXPECT_THROW(newer.Load(damaged), Exception);
        EXPECT_TRUE(newer.Objects().empty());
    }
    // Cut off within the second list. The variables read before the damage are kept, and the loss
    // is told as a warning, not an exception.
    newer.Load(TTestReport::Xml({}, uR"( PropData="%1")"_s.arg(Hex(lists.chopped(9)))));
    EXPECT_EQ(newer.Variables.size(), 1u);
    EXPECT_EQ(newer.Warnings().size(), 1);
}

TEST(ReportTemplate, MemoTexts) {
    TTestReport report;
    report.Table(
        u"Lista oferte"_s,
        {{u"Pret"_s, ftFloat}, {u"Buc"_s, ftInteger}, {u"Gol"_s, ftFloat}, {u"Da"_s, ftBoolean}, {u"Zi"_s, ftDateTime}},
        {{1234.565, 2, QVariant(), true, TDateTime::FromDateAndTime(2024, 3, 9, 14, 5, 0)}});
    // Answers for one name and leaves the value untouched for others. Its answer goes before the
    // template's own variable Gazda, which is 1, and its text 19,5 can still be formatted as a
    // number.
    report.OnGetValue = [](const QString& name, QVariant& value) {
        if (name == u"Gazda") value = u"19,5"_s;
    };
    const QString numeric = uR"( DisplayFormat.Kind="fkNumeric" DisplayFormat.FormatStr="%1")"_s;
    // A format within the brackets, after #, also sets the decimal separator: 7 becomes 7.0 or
    // 7-00. With a list of formats the first expression takes the first, the second the next. An
    // empty field stays empty by itself but counts as 0 in a sum. Unknown names print nothing, and
    // a bracket that is never closed is plain text. IIF works out just the branch it takes,
    // otherwise the 1 div 0 in one case would fail.
    const struct {
        QString Text, More, Expected, Formats = {};
    } cases[] = {
        {u"a [lista oferte.`PRET`] b"_s, {}, u"a 1234,565 b"_s},
        {u"[‹Lista oferte.`Pret`›*‹Lista oferte.`Buc`›]"_s, numeric.arg(u"%2.2n"_s), u"2.469,13"_s},
        {u"[1234.5]"_s, numeric.arg(u"%2.2n"_s) + uR"( DisplayFormat.DecimalSeparator=".")"_s, u"1,234.50"_s},
        {u"[-5] [0]"_s, numeric.arg(u"0.00;(0);zero"_s), u"(5) zero"_s},
        {u"[Gazda]"_s, numeric.arg(u"%2.2f%"_s), u"19,50%"_s},
        {u"[‹A›+1 #n%2,2f] [A #n%2.1f] [A #n%2-2f]"_s, {}, u"8,00 7.0 7-00"_s},
        {u"[A] [A]"_s,
         {},
         u"7,0 007"_s,
         uR"(<item Kind="fkNumeric" FormatStr="%2.1f"/><item Kind="fkNumeric" FormatStr="000"/>)"_s},
        {u"[Lista oferte.`Da`] [1=2]"_s, uR"( DisplayFormat.Kind="fkBoolean" DisplayFormat.FormatStr="Nu,Da")"_s,
         u"Da Nu"_s},
        {u"[Lista oferte.`Zi`] [Lista oferte.`Zi` #dhh:nn]"_s, {}, u"09.03.2024 14:05"_s},
        {u"([Lista oferte.`Gol`]) [‹Lista oferte.`Gol`› + 1]"_s, numeric.arg(u"%2.1f"_s), u"() 1,0"_s},
        {u"([A] [‹A›-7])"_s, uR"( HideZeros="True")"_s, u"(7 )"_s},
        {u"[mm] ‹%A%›"_s, uR"( ExpressionDelimiters="‹%,%›")"_s, u"[mm] 7"_s},
        {u"[A] [A"_s, {}, u"7 [A"_s},
        {u"[A]"_s, uR"( AllowExpressions="False")"_s, u"[A]"_s},
        {u"([Nimeni][Nimeni altul][‹Nimeni›])"_s, {}, u"()"_s},
        {u"[Gazda] [B] [Copy('a]b', 2, 2)] [IIF(‹A› in [6, 7], 'da', 'nu')] [7 div 2]"_s, {}, u"19,5 14 ]b da 3"_s},
        {u"[IIF(‹A› = 7, IIF(‹B› = 0, 1 div 0, 'l''a, b'), 1 / (‹A› - 7))]"_s, {}, u"l'a, b"_s},
        {{}, uR"( DataSet="Modul.dsLista oferte" DataField="Buc")"_s, u"2"_s}};
    // B refers to A in lower case and gives 14, so names ignore case. Cerc refers to itself and is
    // there for the error cases below.
    const QString variables = uR"(<Variables><item Name="A" Value="7"/><item Name="B" Value="‹a›*2"/>
        <item Name="Gazda" Value="1"/><item Name="Cerc" Value="‹Cerc›+1"/></Variables>)"_s;
    for (const auto& c : cases) {
        // Cuts off the closing "/>" of the memo so that a list of formats can be put inside the
        // element.
        const QString memo =
            Memo(u"M"_s, c.Text, c.More).chopped(2) + u"><Formats>%1</Formats></TfrxMemoView>"_s.arg(c.Formats);
        EXPECT_TRUE(report.Run(variables + OneRow(memo))) << c.Text.toStdString();
        EXPECT_EQ(report.Texts(), c.Expected);
    }

    // An error names the memo and ends the run as failed, but the other memo is still printed: the
    // texts are an empty one and 7.
    for (const auto& [text, error] : {std::pair(u"x[1 div (‹A›-7)]"_s, "M: Division by zero"),
                                      {u"[Cerc]"_s, "nested too deeply"},
                                      {u"[Lista oferte.`X`]"_s, "field not found"},
                                      {u"[Alta.`Buc`]"_s, "field not found"}}) {
        EXPECT_FALSE(report.Run(variables + OneRow(Memo(u"M"_s, text) + Memo(u"N"_s, u"[A]"_s))));
        ASSERT_EQ(report.Errors().size(), 1);
        EXPECT_THAT(report.Errors()[0].toStdString(), HasSubstr(error));
        EXPECT_EQ(report.Texts(), u"|7"_s);
    }
}

TEST(ReportTemplate, ScriptSteersTheRows) {
    TTestReport report;
    TClientDataSet& table = report.Letters(u"abXcde"_s);
    // A native function the script can call. The script's main part runs it before the rows are
    // read, so the filter already holds for the first row.
    report.Script().AddFunction(u"procedure Filtreaza(Text: String)"_s, [&](ScriptCall& c) {
        table.SetFilter(c[0].ToText());
        table.SetFiltered(true);
        return ScriptValue();
    });
    // Rand runs before each row and may hide it, Scrie changes the memo before it is printed, and
    // Gata takes the total at the end. The main part passes the text of the dialog's edit field on
    // through Set, and the added line reads it back with Get.
    const QString script = uR"( OnStopReport="Gata" ScriptText.Text="var Total, Suma: Double;¶
        procedure Rand(Sender: TfrxComponent); begin B.Visible := ‹T.`N`› ‹› 6; Total := Total + ‹T.`N`›; end;¶
        procedure Scrie(Sender: TfrxComponent);¶ begin¶
          if ‹T.`N`› = 2 then TfrxMemoView(Sender).Memo.Add('+[Get(''X'')]');¶
          if ‹T.`N`› = 5 then begin M.Font.Style := [fsBold]; M.Frame.LeftLine.Color := clBlue; M.HAlign := haRight; end;¶
        end;¶
        procedure Gata(Sender: TfrxComponent); begin Suma := SUM(‹T.`N`›, B); end;¶
        begin Filtreaza('N ‹› 3'); Set('X', Camp.Text); Report.ReportOptions.Name := 'Titlu'; end.")"_s;
    const QString memo =
        Memo(u"M"_s, u"[T.`L`]"_s,
             uR"( OnBeforePrint="Scrie" Highlight.Condition="‹Line› mod 2 = 0" Highlight.Color="65535")"_s);
    const QString pages =
        uR"(<TfrxDialogPage Name="D"><TfrxEditControl Name="Camp" Text="z"/></TfrxDialogPage>)"_s +
        Page(Band(u"MasterData"_s, 0, 20, uR"( Name="B" DataSetName="T" OnBeforePrint="Rand")"_s, memo));
    // The second run must give the same results: neither the script's variables nor the added line
    // may carry over from the first.
    for (int run = 0; run < 2; ++run) {
        ASSERT_TRUE(report.Run(pages, script));
        // The filter drops X and Rand hides e. The line added for b is gone again at c, so the
        // memo's text returns to that of the template after each row.
        EXPECT_EQ(report.Texts(), u"a|b\r\n+z|c|d"_s);
        // Rand adds up the hidden row too: 1 + 2 + 4 + 5 + 6 = 18. The report's own SUM counts
        // printed rows only, hence 12.
        EXPECT_EQ(report.Script().Var(u"Total"_s).ToDouble(), 18);
        EXPECT_EQ(report.Script().Var(u"Suma"_s).ToDouble(), 12);
    }
    const QList<TfrxMemoView*> memos = report.Views();
    // The highlight holds for even lines and must leave no colour on the next row.
    for (int i = 0; i < 4; ++i) EXPECT_EQ(memos[i]->Color, i % 2 ? clYellow : clNone);
    // The template names no font colour for the highlight, so this is the default one.
    EXPECT_EQ(memos[1]->Font.Color, clRed);
    EXPECT_TRUE(memos[3]->HAlign == haRight && memos[3]->Frame.Line(ftLeft).Color == clBlue);
    // Unlike the text, a format set by the script stays on the template's object after the run.
    EXPECT_TRUE(static_cast<TfrxMemoView*>(report.FindObject(u"M"_s))->Font.Style.Contains(fsBold));
    EXPECT_EQ(report.ReportOptions.Name, u"Titlu"_s);

    // A script in another language makes the run fail.
    EXPECT_FALSE(report.Run(pages, uR"( ScriptLanguage="JScript")"_s));
    EXPECT_TRUE(report.Script().Var(u"Total"_s).IsNull()); // not that of the template before
}

TEST(ReportTemplate, BadOnesEndInAnError) {
    // Wraps the statements in the handler E, which the band or memo calls through its
    // OnBeforePrint attribute.
    const auto script = [](const QString& body) {
        return uR"( ScriptText.Text="procedure E(Sender: TfrxComponent); begin %1 end; begin end.")"_s.arg(body);
    };
    const QString event = uR"( OnBeforePrint="E")"_s;
    // Each case has to end with its own message, by a limit where nothing else would stop it:
    // endless loops, endless pages, a text that grows by itself, a row 1e300 high, bands or pages
    // that contain themselves. The try … except around the impossible paper shows that a script
    // cannot swallow that error. The check digit for the bar code would be 7: 17 + 3 · 22 = 83,
    // and 7 is missing to 90.
    const struct {
        QString Pages, More;
        const char* Error;
    } cases[] = {
        {OneRow({}), script(u"if then"_s), "Expression expected"},
        {OneRow({}, event), script(u"RaiseException('vai')"_s), "B: vai"},
        {OneRow({}, event), script(u"while True do;"_s), "too many steps"},
        {OneRow({}, event), script(u"while True do Engine.NewPage;"_s), "too many pages"},
        {OneRow({}, event), script(u"Engine.ShowBand(B)"_s), "within itself"},
        {OneRow({}, event), script(u"try TfrxReportPage(B.Parent).PaperHeight := 0; Engine.NewPage; except end"_s),
         "impossible paper"},
        {OneRow({}, event), script(u"B.Font.Typ := 1"_s), "no property Font.Typ"},
        {OneRow(Memo(u"M"_s, u"x"_s), event), script(u"while True do M.Memo.Add(M.Text)"_s), "M: too much text"},
        {Page(Band(u"MasterData"_s, 0, 1e300, uR"( RowCount="1")"_s, {})), {}, "too many pages"},
        {Page(Band(u"MasterData"_s, 0, 20, uR"( DataSetName="X")"_s, {})), {}, "dataset X not found"},
        {Page(Band(u"PageHeader"_s, 0, 2000, {}, {}) + Band(u"MasterData"_s, 1, 20, uR"( RowCount="1")"_s, {})),
         {},
         "no room"},
        {Page({}, uR"( PaperHeight="-3")"_s), {}, "impossible paper"},
        {Page(Band(u"ReportTitle"_s, 0, 9, uR"( Child="C")"_s, {}) +
              Band(u"Child"_s, 1, 9, uR"( Name="C" Child="C")"_s, {})),
         {},
         "circle"},
        {Page(uR"(<TfrxSubreport Page="P"/>)"_s, uR"( Name="P")"_s), {}, "within itself"},
        {OneRow({}) + Page(Band(u"MasterData"_s, 0, 20, uR"( Name="V" Vertical="True")"_s, Memo({}, u"x"_s))),
         {},
         "V: a vertical band is not printed"},
        {OneRow(Memo(u"M"_s, u"1¶2"_s, uR"( FlowTo="N")"_s)), {}, "M: text that should flow to N is not printed"},
        {OneRow(uR"(<TfrxBarCodeView Name="X" BarType="bcCodeEAN13" Text="5901234123450"/>)"_s),
         {},
         "wrong check digit"}};
    TTestReport report;
    // Fewer steps let the endless loops end soon.
    report.Script().SetLimits({.Steps = 1'000'000});
    for (const auto& c : cases) {
        // One report is used for all cases, so a failed run must not disturb the next.
        EXPECT_FALSE(report.Run(c.Pages, c.More)) << c.Error;
        EXPECT_THAT(report.Errors().join(u'\n').toStdString(), HasSubstr(c.Error));
    }
    // A script that sets the columns to 0 while the band prints in two must not make the run fail.
    EXPECT_TRUE(report.Run(OneRow({}, event + uR"( Columns="2")"_s), script(u"B.Columns := 0"_s)));
}

// A document is still made when something in it cannot be printed as designed, as long as the reader sees what is missing.
TEST(ReportTemplate, WhatIsNotPrintedLeavesAFrameWithItsName) {
    const QString place = uR"( Left="10" Top="20" Width="300" Height="150")"_s;
    // The table has no size of its own. Its frame is worked out from the parts: 40 + 60,5 wide and
    // 18 + 20 high.
    const QString table = uR"(<TfrxTableObject Name="Tabel" Left="400"><TfrxTableColumn Width="40"/>
        <TfrxTableColumn Width="60,5"/><TfrxTableRow Height="18"><TfrxTableCell Text="a"/></TfrxTableRow>
        <TfrxTableRow Height="20"/></TfrxTableObject>)"_s;
    TTestReport report;
    report.Letters(u"aab"_s);
    ASSERT_TRUE(report.Run(
        Page(Band(u"ReportTitle"_s, 0, 200, {},
                  uR"(<TfrxChartView Name="Grafic"%1 Chart="5450"/><TfrxOLEView Name="Ascuns" Visible="False"/>)"_s.arg(
                      place) +
                      table) +
             Band(u"MasterData"_s, 1, 20, uR"( DataSetName="T")"_s,
                  Memo(u"L"_s, u"[T.`L`]"_s, uR"( Duplicates="dmMerge" FlowTo="Grafic")"_s)))));
    // Each frame shows the name of its object. The hidden one leaves neither a frame nor a
    // warning.
    EXPECT_EQ(report.Texts(), u"Grafic|Tabel|a|a|b"_s);
    const TfrxMemoView &chart = *report.Views()[0], &grid = *report.Views()[1];
    EXPECT_EQ(QRectF(chart.Left, chart.Top, chart.Width, chart.Height), QRectF(Margin + 10, Margin + 20, 300, 150));
    EXPECT_EQ(chart.Frame.Typ.ToBits(), 15u);
    EXPECT_EQ(QSizeF(grid.Width, grid.Height), QSizeF(100.5, 38));
    // One warning for each object, although L is printed in three rows. FlowTo brings none here,
    // since these short texts have nothing left over to flow on.
    EXPECT_THAT(report.Warnings(), ElementsAre(u"Grafic: TfrxChartView is not printed, a frame stands in its place"_s,
                                               u"Tabel: TfrxTableObject is not printed, a frame stands in its place"_s,
                                               u"L: equal texts are printed in each row, not merged"_s));
}

TEST(ReportTemplate, NoneTakesAllTimeOrMemory) {
    TTestReport report;
    // Too many bands or objects are refused while loading, before anything is laid out.
    EXPECT_THROW(report.Load(TTestReport::Xml(Page(u"<TfrxChild/>"_s.repeated(1001)))), Exception);
    EXPECT_THROW(report.Load(TTestReport::Xml(OneRow(u"<TfrxLineView/>"_s.repeated(20'000)))), Exception);
    // The limit is lower than the size of the picture, so loading stops there. It stays in force
    // for the runs below.
    report.Limits.Bytes = 100;
    EXPECT_THROW(report.Load(TTestReport::Xml(OneRow(PictureView(u"png"_s)))), EfrxStopped);

    // Bands of height 0 never fill a page, so a limit on pages cannot end these 900000 rows; the
    // amount of text or the time has to.
    const auto error = [&](const QString& text) {
        report.Run(Page(Band(u"MasterData"_s, 0, 0, uR"( RowCount="900000")"_s, Memo({}, text))));
        return report.Errors().join(u' ');
    };
    EXPECT_EQ(error(u"[Line]"_s), u"too much text"_s);
    report.Limits.Time = std::chrono::milliseconds(20);
    // Empty memos add no text, which leaves the time as the limit that is reached.
    EXPECT_EQ(error({}), u"the report takes too long"_s);
}

TEST(ReportTemplate, PicturesFromFiles) {
    const QTemporaryDir folder;
    QImage image(8, 4, QImage::Format_RGB32);
    image.fill(Qt::white);
    image.save(folder.filePath(u"a.png"_s));
    image.save(folder.filePath(u"b.png"_s));
    // A pipe without a writer: opening it to read would block, and the test would hang.
    ASSERT_EQ(mkfifo(qPrintable(folder.filePath(u"p.png"_s)), 0600), 0);

    TTestReport report;
    // The rows stand for a picture, a link that is just '?', a second file with the same image,
    // the pipe, a missing file and the first picture again.
    report.Letters(u"a?bpxa"_s);
    const QString view = uR"(<TfrxPictureView Name="P" Transparent="True" OnBeforePrint="E"/>)"_s;
    // The script sets a link with an expression in brackets, which is filled in from the current
    // row after the handler has run.
    const QString script = uR"( ScriptText.Text="procedure E(S: TObject);
        begin P.FileLink := IIF(‹T.`L`› = '?', '?', '%1/[T.`L`].png'); end; begin end.")"_s.arg(folder.path());
    // Links that lead to no picture leave the view empty and do not make the run fail.
    ASSERT_TRUE(report.Run(Page(Band(u"MasterData"_s, 0, 20, uR"( DataSetName="T")"_s, view)), script));
    QList<qint64> keys; // 0 without a picture
    for (const TfrxPictureView* row : report.Views<TfrxPictureView>()) keys << row->Picture().cacheKey();
    // QImage copies that share their data have the same key. Equal keys for a.png and b.png mean
    // that pictures are recognised by content, not by path.
    EXPECT_THAT(keys, ElementsAre(testing::Ne(0), 0, keys.value(0), 0, 0, keys.value(0))); // held once
    // The image is saved without an alpha channel, so the clear corner comes from Transparent,
    // which takes white out.
    EXPECT_EQ(report.Views<TfrxPictureView>().at(0)->Picture().pixelColor(0, 0).alpha(), 0);
}

TEST(ReportText, TagsAreFormatsAndSurviveACut) {
    const QString text = u"a<b>bc<font color=\"#FF0000\">d\r\ne</font></b> <x>\r\n"_s;
    const std::vector<TfrxParagraph> lines = frxParagraphs(text, {}, true);
    // The break at the end does not open a third, empty paragraph.
    ASSERT_EQ(lines.size(), 2u);
    // An unknown tag such as <x> stays in the text.
    EXPECT_EQ(lines[0].Text() + lines[1].Text(), u"abcde <x>"_s);
    // The formats opened in the first paragraph go on after the break, and they end at their
    // closing tags: the next run is plain again.
    EXPECT_TRUE(lines[1].Runs[0].Font.Color == clRed && lines[1].Runs[0].Font.Style.Contains(fsBold));
    EXPECT_TRUE(lines[1].Runs[1].Font == TfrxRunFont());
    // The cut is after two characters of the first paragraph, with tags not counted: a and b. The
    // rest opens <b> again, or it would lose its bold; the font tag comes after the cut and needs
    // no repeat.
    EXPECT_EQ(frxCutText(text, {0, 2}, true), std::pair(u"a<b>b"_s, u"<b>"_s + text.sliced(5)));
}

TEST(ReportText, RichTextTakesValuesAndOtherRichText) {
    const QByteArray rtf = R"({\rtf1\ansi\ansicpg1252\deff0{\fonttbl{\f0\fnil\fcharset238 Times New Roman;}}
{\colortbl ;\red255\green0\blue0;}{\*\generator X;}\pard\qc\fs30 Ofert\'e3 \u537?i \b [T."\b0 L"] \{x\}\par
\pard\tx1500 a\tab\cf1 b\par [Intro]\par})";
    TTestReport report;
    report.Letters(u"Țb"_s);
    // Answers [Intro] with rich text of its own, which must come in as two formatted paragraphs
    // rather than as its source.
    report.OnGetValue = [](const QString&, QVariant& value) { value = uR"({\rtf1\qr\i unu\par doi\par})"_s; };
    const QString view = uR"(<TfrxRichView Width="400" Height="5" StretchMode="smActualHeight" PropData="%1"/>)"_s.arg(
        Hex(Short("RichEdit") + '\x0A' + Length(rtf)));
    ASSERT_TRUE(report.Run(Page(Band(u"MasterData"_s, 0, 5, uR"( DataSetName="T" Stretched="True")"_s, view))));
    const QList<TfrxRichView*> views = report.Views<TfrxRichView>();
    const std::vector<TfrxParagraph> text = frxReadRtf(views.at(0)->Rtf, {});
    // Two paragraphs of the template and two from the inserted text.
    ASSERT_EQ(text.size(), 4u);
    EXPECT_EQ(text[0].Text(), u"Ofertă și Ț {x}"_s);
    // The second row shows its own letter, so filling in the first has not overwritten the
    // expression.
    EXPECT_EQ(frxReadRtf(views.at(1)->Rtf, {})[0].Text(), u"Ofertă și b {x}"_s);
    // The value takes the format in which its expression begins, here bold. \fs30 is 15 points, or
    // 20 pixels.
    const TfrxRunFont value = text[0].Runs.at(1).Font;
    EXPECT_TRUE(text[0].Align == haCenter && value.Style.Contains(fsBold) && value.Pixels == 20 &&
                value.Name == u"Times New Roman");
    EXPECT_EQ(text[1].Runs.back().Font.Color, clRed);
    // The tab stop at 1500 twips is 100 pixels: 15 twips make one.
    EXPECT_NEAR(views[0]->Layout().Pieces().at(2).Box.left(), 100, 0.1);
    // Alignment and italics come from the inserted text, not from the paragraph around it.
    EXPECT_TRUE(text[3].Text() == u"doi" && text[3].Align == haRight && text[3].Runs[0].Font.Style.Contains(fsItalic));
    // The view is designed 5 high and has to grow with its four paragraphs.
    EXPECT_GT(views[0]->Height, 80);
}
