// The file form of tables. The packets here are written byte by byte from the layout, not by the system's own writer, so
// that a mistake shared by reader and writer shows.
#include "platform/data/DataPacket.h"

#include "platform/base/Formate.h"
#include "platform/data/DatabaseError.h"

#include <QBuffer>
#include <QFile>
#include <QStringConverter>
#include <QTemporaryDir>
#include <gmock/gmock.h>
#include <limits>

namespace {

// Hexadecimal bytes, 'text', and comments from # to the line's end.
QByteArray Bytes(const char* text) {
    // Words are split at blanks, so quoted text can hold neither a blank nor a #. In a line such
    // as 04 'x' BA 'y' 00 the quoted words give their characters and the others are read as
    // hexadecimal.
    QByteArray bytes;
    for (const QByteArray& line : QByteArray(text).split('\n')) {
        for (const QByteArray& word :
             line.left(line.indexOf('#') < 0 ? line.size() : line.indexOf('#')).simplified().split(' '))
            bytes += word.startsWith('\'') ? word.mid(1, word.size() - 2) : QByteArray::fromHex(word);
    }
    return bytes;
}

// Parses one packet from memory. Errors pass through to the caller, so a damaged packet fails the
// test unless it is read through ErrorOf.
TDataPacket Read(const QByteArray& bytes) {
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    TDataPacket packet;
    CitesteDataPacket(buffer, packet);
    return packet;
}

// Gives "read" when the packet is accepted, so that a missing error shows up as a wrong text in
// the comparison. Only database errors are caught.
std::string ErrorOf(const QByteArray& bytes) {
    try {
        Read(bytes);
        return "read";
    } catch (const EDatabaseError& e) {
        return e.what();
    }
}

// The bytes exactly as the writer puts them out, for comparison with a layout or for reading back.
QByteArray Written(const TDataPacket& packet) {
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    ScrieDataPacket(buffer, packet);
    return buffer.data();
}

// "Cod=A|Pret=12.5" for every row; a Null field is left out.
std::vector<std::string> Rows(const TDataPacket& packet) {
    std::vector<std::string> rows;
    // Takes the rows in their logical order, which differs from the order of adding once a row has
    // been inserted between others.
    for (TRow row : packet.Rows.InOrder()) {
        QStringList cells;
        for (int i = 0; i < packet.Rows.ColumnCount(); ++i) {
            const TColumn& column = packet.Rows.Column(i);
            // A Null is skipped but an empty value is not: an empty Den gives "Den=", so the two
            // can be told apart.
            if (column.IsNull(row)) continue;
            QString value = CellInText(column.Cell(row), column.Type());
            // Dates go through a form with milliseconds, because CellInText shows whole seconds
            // and would hide a lost fraction.
            if (IsDateType(column.Type()))
                value = TDateTime::FromDouble(column.Real(row)).ToQDateTime().toString(Qt::ISODateWithMs);
            // Bytes are shown in hexadecimal, so 00 FF 00 becomes "00ff00" and zero bytes stay
            // visible.
            if (column.Kind() == ckBytes) value = QString::fromLatin1(column.Bytes(row).toHex());
            cells += packet.Fields[i].Name + '=' + value;
        }
        rows.push_back(cells.join('|').toStdString());
    }
    return rows;
}

// Describes each field as name, type number, size and precision, with a ! for a required one, so
// that two structures compare as one text.
std::string Structure(const TDataPacket& packet) {
    QStringList fields;
    for (const TFieldDef& f : packet.Fields)
        fields +=
            u"%1 %2 %3,%4%5"_s.arg(f.Name).arg(f.DataType).arg(f.Size).arg(f.Precision).arg(f.Required ? "!" : "");
    return fields.join('|').toStdString();
}

// RefusesWhatIsNoPacket damages this packet at fixed offsets such as 8, 14 and 444 and at the
// names Den, Pret and UNKNOWN. Bytes added or removed here shift those places, so the offsets
// there must be counted again.
const char AllTypes[] = R"(
    96 19 E0 BD  01 00 00 00  18 00 00 00  # mark, version 1.0, header size
    10 00  02 00 00 00  03 00 00 00  BC 01  # 16 columns, 2 rows, flags, first row
    03 'Cod'   01 00  4A 00  04 00  01 00  05 'WIDTH' 02 00 02 00 1E 00    # required, 30 characters
    03 'Den'   01 00  49 00  00 00  01 00  05 'WIDTH' 02 00 02 00 0A 00
    02 'Nr'    04 00  01 00  00 00  00 00
    03 'Mic'   01 00  01 00  00 00  00 00
    03 'Cuv'   02 00  02 00  00 00  00 00
    04 'Pret'  08 00  04 00  00 00  00 00
    04 'Gata'  02 00  03 00  00 00  00 00
    04 'Suma'  12 00  05 00  00 00  02 00  05 'WIDTH' 02 00 02 00 0C 00  08 'DECIMALS' 02 00 02 00 02 00
    02 'Zi'    04 00  06 00  00 00  00 00
    03 'Ora'   04 00  07 00  00 00  00 00
    05 'Clipa' 08 00  08 00  00 00  00 00
    03 'Obs'   04 00  4B 00  00 00  01 00  07 'SUBTYPE' 02 00 49 00 05 00 'Text' 00
    04 'ObsU'  04 00  4B 00  00 00  01 00  07 'SUBTYPE' 02 00 49 00 09 00 'WideText' 00
    04 'Poza'  04 00  4B 00  00 00  01 00  07 'SUBTYPE' 02 00 49 00 09 00 'Graphics' 00
    02 'Id'    04 00  01 00  00 00  01 00  07 'SUBTYPE' 02 00 49 00 08 00 'Autoinc' 00
    05 'Marca' 10 00  11 00  00 00  00 00
    04 00                                                    # packet properties
    04 'LCID'  04 00 01 00  18 04 00 00                      # Romanian: code page 1250
    07 'UNKNOWN'  02 00 81 00  03 00 00 00  01 00 02 00 03 00  # an array of three
    0D 'DEFAULT_ORDER'  02 00 82 00  02 00 00 00  03 00 01 00
    0C 'AUTOINCVALUE'  04 00 01 00  09 00 00 00
    00  00 00 00 00                            # all columns have a value
    04 41 00 19 02                             # Aș
    04 'x' BA 'y' 00                           # 8-bit, with a zero byte behind
    FE FF FF FF
    80
    FF FF
    00 00 00 00 00 00 29 40                    # 12.5
    01 00
    05 82 12 34 50 00 00 00 00 00 00 00 00 00 00 00 00 00  # -123.45
    81 46 0B 00                                # 2024-02-29
    59 93 2F 02                                # 10:11:12.345
    80 AC F7 D5 85 08 CD 42
    02 00 00 00 'a' FE
    04 00 00 00 41 00 1B 02
    03 00 00 00 00 FF 00
    07 00 00 00
    E8 07 02 00 1D 00 0A 00 0B 00 0C 00 59 01 00 00
    00  55 55 55 55                            # all Null
)";

TEST(DataPacket, ReadsEveryType) {
    // The expected values show the less obvious rules. Den is 8-bit text in the code page named by
    // LCID, and the zero byte at its end is dropped. A time alone falls on 1899-12-30, the day
    // zero. The second row is all Null and gives an empty text.
    const TDataPacket packet = Read(Bytes(AllTypes));
    EXPECT_THAT(
        Rows(packet),
        testing::ElementsAre(
            "Cod=Aș|Den=xşy|Nr=-2|Mic=-128|Cuv=65535|Pret=12.5|Gata=True|Suma=-123.45|Zi=2024-02-29T00:00:00.000|"
            "Ora=1899-12-30T10:11:12.345|Clipa=2024-02-29T10:11:12.345|Obs=aţ|ObsU=Aț|Poza=00ff00|Id=7|"
            "Marca=2024-02-29T10:11:12.345",
            ""));
    // Two columns of the same width in the packet can differ in type: Nr and Id are both four-byte
    // integers, but the subtype Autoinc makes Id an ftAutoInc. The subtypes of the memo columns
    // decide in the same way.
    const std::pair<TFieldType, int> types[] = {
        {ftWideString, 30}, {ftString, 10}, {ftInteger, 0}, {ftShortint, 0},  {ftWord, 0},     {ftFloat, 0},
        {ftBoolean, 0},     {ftBCD, 12},    {ftDate, 0},    {ftTime, 0},      {ftDateTime, 0}, {ftMemo, 0},
        {ftWideMemo, 0},    {ftGraphic, 0}, {ftAutoInc, 0}, {ftTimeStamp, 0},
    };
    for (int i = 0; i < packet.Fields.Count(); ++i)
        EXPECT_EQ(std::pair(packet.Fields[i].DataType, packet.Fields[i].Size), types[i]) << i;
    EXPECT_EQ(packet.Fields[7].Precision, 2);
    EXPECT_TRUE(packet.Fields[0].Required);
    EXPECT_FALSE(packet.Fields[1].Required);
    // The packet stores the order as column numbers counted from 1, so 3 and 1 become Nr and Cod.
    EXPECT_EQ(packet.DefaultOrder, "Nr;Cod");
    EXPECT_EQ(packet.Rows.NextAutoInc, 9);
    // Equal moments are equal numbers, also when one was made from its parts.
    EXPECT_EQ(packet.Rows.Column(10).Real(0), TDateTime::FromDateAndTime(2024, 2, 29, 10, 11, 12, 345).ToDouble());
}

// Row 2 became row 4, row 3 was deleted, row 5 added; 6 is a hole.
const char ChangeLog[] = R"(
    96 19 E0 BD  01 00 00 00  18 00 00 00  03 00  06 00 00 00  03 00 00 00  6F 00
    01 'A'  04 00 01 00  00 00  00 00
    01 'B'  01 00 4A 00  00 00  00 00
    01 'C'  04 00 01 00  00 00  00 00
    01 00
    0A 'CHANGE_LOG'  04 00 81 00  09 00 00 00
       04 00 00 00 02 00 00 00 08 00 00 00  03 00 00 00 00 00 00 00 02 00 00 00  05 00 00 00 00 00 00 00 04 00 00 00
    00 00  01 00 00 00  02 'a' 00  0B 00 00 00
    01 10  02 00 00 00  02 'b' 00                  # the original: C is Null
    02 14  03 00 00 00                             # deleted
    08 22  02 'z' 00                               # of row 2 only B changed
    04 24  05 00 00 00                             # added; C was never written
    20 15                                          # a hole
)";

TEST(DataPacket, GivesThePresentRowsOfAChangeLog) {
    // Row 4 carries only B, so A=2 comes from its original, row 2, and C stays out because it is
    // Null there. The original, the deleted row and the hole are not given.
    EXPECT_THAT(Rows(Read(Bytes(ChangeLog))), testing::ElementsAre("A=1|B=a|C=11", "A=2|B=z", "A=5"));
    // The changed name has the same length, so the packet stays well formed but its log is now an
    // unknown property. Row 4 then refers to original values that nothing supplies.
    EXPECT_EQ(ErrorOf(Bytes(ChangeLog).replace("CHANGE_LOG", "CHANGE_LOO")), "missing original values at row 4");
    // The log now says that row 4 replaces row 7, but the packet has only six rows.
    EXPECT_EQ(
        ErrorOf(Bytes(ChangeLog).replace(Bytes("04 00 00 00 02 00 00 00 08"), Bytes("04 00 00 00 07 00 00 00 08"))),
        "missing original row 7");
}

TEST(DataPacket, WritesTheLayout) {
    TDataPacket packet;
    packet.Fields.Add(u"Cod"_s, ftWideString, 30, true);
    packet.Fields.Add(u"Suma"_s, ftBCD, 12).Precision = 2;
    packet.Fields.Add(u"Obs"_s, ftMemo);
    // A calculated field is not stored: the expected header counts three columns, and Total
    // appears nowhere.
    packet.Fields.AddCalculated(u"Total"_s, ftFloat);
    // The columns are made from the field list, so all fields have to be added before this line.
    packet.Rows = TRows(packet.Fields);
    const TRow row = packet.Rows.Append();
    packet.Rows.Writable(0).SetText(row, u"Aș"_s);
    packet.Rows.Writable(1).SetReal(row, -123.45);
    // A second row that is never written to must come out as Nulls throughout. In the first row
    // only Obs is left Null.
    packet.Rows.Append();
    // Both sides are turned into spaced hexadecimal, so a failure shows which byte differs.
    EXPECT_EQ(Written(packet).toHex(' ').toStdString(), Bytes(R"(
        96 19 E0 BD  01 00 00 00  18 00 00 00  03 00  02 00 00 00  03 00 00 00  86 00
        03 'Cod'   01 00  4A 00  04 00  01 00  05 'WIDTH' 02 00 02 00 1E 00
        04 'Suma'  12 00  05 00  00 00  02 00  05 'WIDTH' 02 00 02 00 0C 00  08 'DECIMALS' 02 00 02 00 02 00
        03 'Obs'   04 00  4B 00  00 00  01 00  07 'SUBTYPE' 02 00 49 00 05 00 'Text' 00
        01 00  04 'LCID' 04 00 02 00 18 04 00 00
        00 10  04 41 00 19 02  05 82 12 34 50 00 00 00 00 00 00 00 00 00 00 00 00 00
        00 15
    )")
                                                            .toHex(' ')
                                                            .toStdString());
}

// One row of Nulls, one of empty values, one of extremes.
TDataPacket EveryType() {
    // Each of these characters lies outside ASCII, so counting bytes instead of characters would
    // show in the length.
    const QString longText(4000, u'ț');
    const QVariant late = TDateTime::FromDateAndTime(9999, 12, 31, 23, 59, 59, 999);
    const QVariant early = TDateTime::FromDateAndTime(1, 1, 1, 0, 0, 0, 1);
    // Each type has an empty value, which must not turn into Null, and one at the edge of its
    // range. 0.1 + 0.2 is not exactly 0.3, so a detour through rounded text would show. The blobs
    // hold zero bytes, which must not end them early.
    const struct {
        TFieldType Type;
        int Size;
        QVariant Empty, Extreme;
    } cases[] = {
        {ftString, 300, u""_s, QString(300, u'ş')},
        {ftWideString, 20, u""_s, QString(20, u'ț')},
        {ftFixedChar, 5, u""_s, u"abcde"_s},
        {ftFixedWideChar, 5, u""_s, u"ab de"_s},
        {ftGuid, 38, u""_s, u"{00000000-0000-0000-0000-000000000000}"_s},
        {ftMemo, 0, u""_s, QString(70'000, u'x')},
        {ftWideMemo, 0, u""_s, longText},
        {ftShortint, 0, 0, -128},
        {ftByte, 0, 0, 255},
        {ftSmallint, 0, 0, -32768},
        {ftWord, 0, 0, 65535},
        {ftInteger, 0, 0, std::numeric_limits<int>::min()},
        {ftLongWord, 0, 0, 4294967295u},
        {ftLargeint, 0, 0, std::numeric_limits<qint64>::min()},
        {ftAutoInc, 0, 1, qint64(1) << 40},
        {ftBoolean, 0, false, true},
        {ftFloat, 0, 0.0, -std::numeric_limits<double>::max()},
        {ftCurrency, 0, 0.0, 0.1 + 0.2},
        {ftBCD, 18, 0.0, -1234567890.1234},
        {ftDate, 0, TDateTime(), late},
        {ftTime, 0, TDateTime(), TDateTime::FromDateAndTime(1899, 12, 30, 23, 59, 59, 999)},
        {ftDateTime, 0, early, late},
        {ftBlob, 0, QByteArray(""), QByteArray(70'000, '\0')},
        {ftGraphic, 0, QByteArray(""), QByteArray("\0\xff", 2)},
        {ftVarBytes, 20, QByteArray(""), QByteArray(20, '\xff')},
    };
    TDataPacket packet;
    // Fields are named after their type numbers, so names are unique only while each type stands
    // in the list once.
    for (const auto& c : cases) packet.Fields.Add(u"F%1"_s.arg(c.Type), c.Type, c.Size);
    // Set before the values are converted below, since the precision of the field governs the
    // rounding: -1234567890.1234 needs all four decimals.
    packet.Fields[packet.Fields.IndexOf(u"F%1"_s.arg(ftBCD))].Precision = 4;
    packet.Rows = TRows(packet.Fields);
    // Row 0 is never written and stays Null; the loop below fills row 1 with the empty values and
    // row 2 with the extremes.
    for (int i = 0; i < 3; ++i) packet.Rows.Append();
    int column = 0;
    for (const auto& c : cases) {
        packet.Rows.Writable(column).SetCell(1, VariantInCell(c.Empty, packet.Fields[column]));
        packet.Rows.Writable(column).SetCell(2, VariantInCell(c.Extreme, packet.Fields[column]));
        ++column;
    }
    // One above the largest number in the ftAutoInc column, and too large for 32 bits.
    packet.Rows.NextAutoInc = (qint64(1) << 40) + 1;
    packet.DefaultOrder = u"F8;F1"_s;
    return packet;
}

// Compares structure, order and rows as text first, which makes a failure easy to read. The loop
// then compares the stored cells themselves, since different reals can look the same as text.
void ExpectEqual(const TDataPacket& a, const TDataPacket& b) {
    EXPECT_EQ(Structure(a), Structure(b));
    EXPECT_EQ(a.DefaultOrder, b.DefaultOrder);
    EXPECT_EQ(Rows(a), Rows(b));
    const std::vector<TRow> rowsA = a.Rows.InOrder(), rowsB = b.Rows.InOrder();
    for (size_t i = 0; i < rowsA.size(); ++i)
        for (int c = 0; c < a.Fields.Count(); ++c)
            EXPECT_EQ(a.Rows.Column(c).Cell(rowsA[i]), b.Rows.Column(c).Cell(rowsB[i]))
                << a.Fields[c].Name.toStdString() << " row " << i + 1;
}

TEST(DataPacket, KeepsEveryType) {
    const TDataPacket packet = EveryType();
    const QByteArray bytes = Written(packet);
    const TDataPacket copy = Read(bytes);
    ExpectEqual(copy, packet);
    EXPECT_EQ(copy.Rows.NextAutoInc, packet.Rows.NextAutoInc);
    // Writing the copy must give the same bytes again, which also covers what ExpectEqual does not
    // look at.
    EXPECT_EQ(Written(copy), bytes);
}

TEST(DataPacket, WritesPresentRowsInTheOrderInWhichTheyCame) {
    TDataPacket packet;
    packet.Fields.Add(u"N"_s, ftInteger);
    packet.Rows = TRows(packet.Fields);
    for (int i = 1; i <= 4; ++i) packet.Rows.Writable(0).SetWhole(packet.Rows.Append(), i);
    // Row numbers count from 0, so this removes N=2. The others keep their numbers afterwards: 2
    // and 3 in the next step are still N=3 and N=4.
    packet.Rows.Delete(1);
    // Appended last but placed between 3 and 4, so a writer that followed the storage order would
    // put 35 at the end.
    packet.Rows.Writable(0).SetWhole(packet.Rows.InsertBetween(2, 3), 35);
    EXPECT_THAT(Rows(Read(Written(packet))), testing::ElementsAre("N=1", "N=3", "N=35", "N=4"));
}

TEST(DataPacket, CutNamesStayDifferentAndComeBackWhole) {
    TDataPacket packet;
    // Column names are cut to 31 characters in the packet, and the stem fills them exactly. With
    // "a" or "b" behind it, it would be cut to the stem itself and clash.
    const QString stem(31, u'N');
    for (const QString& name : {stem, stem + u"a"_s, stem + u"b"_s, stem.left(30) + u"1"_s, QString(200, u'x')})
        packet.Fields.Add(name, ftInteger);
    packet.Rows = TRows(packet.Fields);
    const QByteArray bytes = Written(packet);
    // The full names come back, even the one of 200 characters, although the column descriptions
    // hold only the cut ones.
    EXPECT_EQ(Structure(Read(bytes)), Structure(packet));
    // The two names that clash get a digit as their last character. The digit 1 is already taken
    // by a real field, so they become 2 and 3.
    for (const QByteArray& name : {stem.toLatin1(), stem.left(30).toLatin1() + '1', stem.left(30).toLatin1() + '2',
                                   stem.left(30).toLatin1() + '3'})
        EXPECT_EQ(bytes.count(char(31) + name), 1) << name.constData();
}

// Order files hold one table after another, and other things around them.
class TSequentialDevice : public QIODevice {
public:
    // Opens itself, so it can be read at once.
    explicit TSequentialDevice(QByteArray data) : FData(std::move(data)) { open(ReadOnly); }
    // Tells QIODevice that there is no position to seek to, so a reader cannot go back over what
    // it has taken.
    bool isSequential() const override { return true; }

protected:
    // A request for 2500 bytes gets 1000 at most, so a reader that takes one call for the whole
    // answer fails here. Bytes handed out are gone from the front.
    qint64 readData(char* to, qint64 size) override {
        const qint64 n = std::min<qint64>({size, FData.size(), 1000}); // in small portions, as pipes do
        memcpy(to, FData.constData(), size_t(n));
        FData.remove(0, n);
        return n;
    }
    // Writing is refused; the base class requires the method.
    qint64 writeData(const char*, qint64) override { return -1; }

private:
    // The bytes not read yet; its size is therefore what remains.
    QByteArray FData;
};

TEST(DataPacket, StandsBehindThePacketAfterwards) {
    const TDataPacket large = EveryType(), small = Read(Bytes(ChangeLog));
    // Two packets of very different size stand directly one after the other, with foreign bytes at
    // both ends. Reading one byte too many or too few spoils what follows.
    const QByteArray bytes = "head" + Written(large) + Written(small) + "tail";
    const auto check = [&](QIODevice& from) {
        EXPECT_EQ(from.read(4), "head");
        TDataPacket packet;
        CitesteDataPacket(from, packet);
        ExpectEqual(packet, large);
        // The same object is used again, so nothing of the large packet, such as its order or its
        // rows, may remain in it.
        CitesteDataPacket(from, packet);
        ExpectEqual(packet, small);
        EXPECT_EQ(from.readAll(), "tail");
    };
    // The same check runs on a buffer, a file and a device that cannot seek, because a reader that
    // reads ahead can go back only on the first two.
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    check(buffer);
    QTemporaryDir folder;
    QFile file(folder.filePath(u"a.cds"_s));
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    file.write(bytes);
    // Writing leaves the position at the end, so it must go back before reading.
    file.seek(0);
    check(file);
    TSequentialDevice pipe(bytes);
    check(pipe);
}

TEST(DataPacket, ReadsTheXmlForm) {
    // Col1 also has a fieldname, which becomes the name of the field, while the rows go on using
    // Col1. The nested field Detalii is left out together with its rows.
    const TDataPacket packet = Read(R"(<?xml version="1.0" standalone="yes"?>
<DATAPACKET Version="2.0"><METADATA><FIELDS>
<FIELD attrname="Cod" fieldtype="string.uni" WIDTH="60"/><FIELD attrname="Den" fieldtype="string" WIDTH="10"/>
<FIELD attrname="Pret" fieldtype="r8"/><FIELD attrname="Col1" fieldname="Nr. crt" fieldtype="i4"/>
<FIELD attrname="Suma" fieldtype="fixed" WIDTH="12" DECIMALS="2"/><FIELD attrname="Gata" fieldtype="boolean"/>
<FIELD attrname="Zi" fieldtype="date"/><FIELD attrname="Ora" fieldtype="time"/><FIELD attrname="Clipa" fieldtype="dateTime"/>
<FIELD attrname="Poza" fieldtype="bin.hex" SUBTYPE="Graphics"/><FIELD attrname="Obs" fieldtype="bin.hex" SUBTYPE="WideText"/>
<FIELD attrname="Detalii" fieldtype="nested"><FIELDS><FIELD attrname="X" fieldtype="i4"/></FIELDS></FIELD>
<FIELD attrname="Id" fieldtype="i4" SUBTYPE="Autoinc"/></FIELDS><PARAMS DEFAULT_ORDER="4 12 1" CHANGE_LOG="2 0 4"/></METADATA>
<ROWDATA><ROW Cod="A&quot;ș" Den="" Pret="12.5" Col1="-3" Suma="1.25" Gata="TRUE" Zi="20240229" Ora="10:11:12345"
 Clipa="20240229T10:11:12345" Poza="AP8=" Obs="QQAbAg==" Id="7"><Detalii><ROWDetalii X="1"/></Detalii></ROW>
<ROW RowState="4" Cod="B" Gata="FALSE"/><ROW RowState="2" Cod="C"/><ROW RowState="1" Cod="D"/></ROWDATA></DATAPACKET>)");
    // Of the four rows two remain: the one without a state and the one with state 4. Those with
    // states 2 and 1 are not given. An attribute that is absent means Null, while Den="" is an
    // empty text.
    EXPECT_THAT(Rows(packet), testing::ElementsAre(
                                  "Cod=A\"ș|Den=|Pret=12.5|Nr. crt=-3|Suma=1.25|Gata=True|Zi=2024-02-29T00:00:00.000|"
                                  "Ora=1899-12-30T10:11:12.345|Clipa=2024-02-29T10:11:12.345|Poza=00ff|Obs=Aț|Id=7",
                                  "Cod=B|Gata=False"));
    // The width of string.uni counts bytes, two for a character, so 60 becomes 30. The plain
    // string keeps its 10.
    EXPECT_EQ(packet.Fields[0].Size, 30);
    EXPECT_EQ(packet.Fields[1].Size, 10);
    // Of columns 4, 12 and 1 the twelfth is the nested one that was left out, so only two names
    // remain.
    EXPECT_EQ(packet.DefaultOrder, "Nr. crt;Cod");
    // The file names no next number, so it follows from the highest Id, 7.
    EXPECT_EQ(packet.Rows.NextAutoInc, 8);
}

TEST(DataPacket, ReadsXmlAsOtherProgramsSpellIt) {
    // Names of attributes, types and subtypes differ in case between the description and the rows,
    // and must still match.
    const TDataPacket packet = Read(R"(<DATAPACKET><METADATA><FIELDS>
<FIELD AttrName="Obs" FieldType="BIN.HEX" subtype="text"/><FIELD attrname="Suma" fieldtype="fixed"/>
<FIELD attrname="Clipa" fieldtype="datetime"/><FIELD attrname="Den" fieldtype="String" width="10"/>
</FIELDS></METADATA><ROWDATA><ROW OBS="Test" suma="12.345" Clipa="20240229" Den="abc"/><ROW rowstate="2"/></ROWDATA></DATAPACKET>)");
    // With the subtype text the memo is taken as it stands, although "Test" would also pass as
    // base64. A moment without a time means midnight, and a fixed number without DECIMALS keeps
    // its three decimals.
    EXPECT_THAT(Rows(packet), testing::ElementsAre("Obs=Test|Suma=12.345|Clipa=2024-02-29T00:00:00.000|Den=abc"));
    EXPECT_EQ(packet.Fields[3].Size, 10);
}

TEST(DataPacket, ReadsXmlWithByteOrderMarkAndComments) {
    // The comment holds an apostrophe and the start of a ROW tag, and the value holds a > and a
    // double quote. A reader that only searched for such characters would lose its place.
    const QString xml = u"<?xml version='1.0'?><!-- don't <ROW --><DATAPACKET><METADATA><FIELDS><FIELD attrname='N' "
                        u"fieldtype='string'/>"
                        "</FIELDS></METADATA><ROWDATA><ROW N='ș > \"'/></ROWDATA></DATAPACKET>"_s;
    for (const auto encoding : {QStringConverter::Utf8, QStringConverter::Utf16LE, QStringConverter::Utf16BE}) {
        // The mark at the start is what tells the encodings apart, since the declaration names
        // none.
        QStringEncoder encoder(encoding, QStringConverter::Flag::WriteBom);
        EXPECT_THAT(Rows(Read(encoder.encode(xml))), testing::ElementsAre("N=ș > \""));
    }
}

TEST(DataPacket, RefusesWhatIsNoPacket) {
    const QByteArray all = Bytes(AllTypes);
    // Overwrites as many bytes as it is given in a copy of the packet, so the length and all other
    // offsets stay the same.
    const auto with = [&all](qsizetype at, const char* bytes) {
        QByteArray changed = all;
        const QByteArray b = Bytes(bytes);
        return changed.replace(at, b.size(), b);
    };
    // Puts everything on one line, so the columns in the messages can be counted. The text before
    // the fields has 30 characters and the text from there to the rows 29, so with no fields the
    // ROWDATA tag ends at 59. The field N adds 36 and <ROW N='x'/> another 12, which gives 107.
    const auto xml = [](const QByteArray& fields, const QByteArray& rows) {
        return "<DATAPACKET><METADATA><FIELDS>" + fields + "</FIELDS></METADATA><ROWDATA>" + rows +
               "</ROWDATA></DATAPACKET>";
    };
    const QByteArray number = "<FIELD attrname='N' fieldtype='i4'/>";
    // Each case breaks one rule and expects the exact message. A row count of FF FF FF FF leaves
    // two good rows and fails at the third, where the data ends. 2001 attributes are one more than
    // allowed, 9999999999 does not fit an i4 field, and 20240230 has the right form but is no day
    // of the calendar.
    const struct {
        QByteArray Packet;
        const char* Error;
    } cases[] = {
        {"", "not a client dataset"},
        {"PK\3\4", "not a client dataset"},
        {with(8, "17"), "damaged column descriptions"},
        {with(12, "00 00"), "damaged column descriptions"},
        {with(14, "FF FF FF FF"), "unexpected end at row 3"},
        {with(22, "10 00"), "damaged column descriptions"},
        {with(all.indexOf("Den") + 5, "0C"), "unknown column type 12 of 'Den'"},
        {with(all.indexOf("Pret") + 4, "05"), "unknown column type 4 of 'Pret'"},
        {with(all.indexOf("UNKNOWN") + 11, "FF FF FF FF"), "unexpected end in the column descriptions"},
        {with(444, "00 00 00 00 C0"), "damaged cell at row 1"},
        {all.chopped(1), "unexpected end at row 2"},
        {"<html/>", "not a client dataset"},
        {"<DATAPACKET>", "Premature end of document. at line 1, column 12"},
        {"<!DOCTYPE DATAPACKET [<!ATTLIST ROW N CDATA '1'>]>" + xml(number, "<ROW/>"),
         "document type not expected at line 1, column 50"},
        {xml(number, "<ROW " + QByteArray("N='' ").repeated(2001) + "/>"), "more than 2000 attributes in a tag"},
        {xml("", "<ROW/>"), "missing column descriptions at line 1, column 59"},
        {xml("<FIELD attrname='N' fieldtype='i5'/>", ""), "unknown column type i5 of 'N' at line 1, column 66"},
        {xml(number, "<ROW N='x'/>"), "damaged value 'x' of 'N' at line 1, column 107"},
        {xml(number, "<ROW N='9999999999'/>"), "damaged value '9999999999' of 'N' at line 1, column 116"},
        {xml("<FIELD attrname='D' fieldtype='date'/>", "<ROW D='20240230'/>"),
         "damaged value '20240230' of 'D' at line 1, column 116"},
        {xml("<FIELD attrname='B' fieldtype='bin.hex'/>", "<ROW B='?'/>"),
         "damaged value '?' of 'B' at line 1, column 112"},
    };
    // On a failure the start of the packet is shown, cut to 200 bytes because the case with too
    // many attributes is long.
    for (const auto& c : cases) EXPECT_EQ(ErrorOf(c.Packet), c.Error) << c.Packet.left(200).constData();

    // Cut anywhere it is refused.
    for (qsizetype n = 0; n < all.size(); ++n)
        EXPECT_THAT(ErrorOf(all.left(n)), testing::AnyOf(testing::HasSubstr("unexpected end"), "not a client dataset"))
            << n;
}

} // namespace
