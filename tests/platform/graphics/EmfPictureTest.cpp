// Metafiles written by hand, record by record, and what they draw; damaged ones.
#include "platform/graphics/EmfPicture.h"
#include "platform/base/NVLog.h"

#include <QDir>
#include <QFile>
#include <QPainter>
#include <QTemporaryDir>
#include <QtEndian>
#include <bit>
#include <gmock/gmock.h>

namespace {
using TFields = std::vector<qint64>; // 32 bits each

// Builds metafiles in memory from single records, plays them onto images and checks the result as
// letters, as the bounds of the dark pixels or as colours at chosen points. Record lays out one
// record, File puts a header before the records and an end record behind them, and Drawn loads and
// plays the whole. Numbers are written as 32-bit fields, so floats go in by their bit pattern and
// 16-bit points in pairs. The last test feeds in broken files and reads the log through a
// temporary folder.
qint64 F(float v) { return std::bit_cast<quint32>(v); }
// x goes in the low half, y in the high one: Pair(0, 6) is 0x60000. The casts to 16 bits keep the
// sign bits of a negative x from running into y.
qint64 Pair(int x, int y) { return quint32(quint16(x)) | quint32(quint16(y)) << 16; }

// Fields are cut to 32 bits, which lets negative numbers and colours share one list. The record's
// length counts the padding: with no fields, 10 bytes of rest give 8 + 12 = 20, and two zero bytes
// are appended. Cutting the first 8 bytes off the result leaves bare fields, which the tests use
// for data inside other records.
QByteArray Record(quint32 type, const TFields& fields, const QByteArray& rest = {}) {
    QByteArray r;
    auto put = [&r](quint32 v) {
        v = qToLittleEndian(v);
        r.append(reinterpret_cast<const char*>(&v), 4);
    };
    put(type);
    put(quint32(8 + fields.size() * 4 + (rest.size() + 3) / 4 * 4));
    for (qint64 v : fields) put(quint32(v));
    r += rest;
    r.append(-r.size() & 3, 0);
    return r;
}

// A picture of width × height pixels on a device of 100 inches at 100 dpi, so that 0.254 mm are a pixel.
QByteArray File(int width, int height, const QByteArray& records) {
    // 10000 pixels over 2540 mm are 25.4 hundredths of a millimetre each, so 8 pixels become 203
    // after rounding.
    auto hundredthsMm = [](int pixels) { return std::lround(pixels * 25.4); };
    QByteArray header = Record(1, {0,
                                   0,
                                   width - 1,
                                   height - 1,
                                   0,
                                   0,
                                   hundredthsMm(width),
                                   hundredthsMm(height),
                                   0x464D4520,
                                   0x10000,
                                   0,
                                   0,
                                   1,
                                   0,
                                   0,
                                   0,
                                   10000,
                                   10000,
                                   2540,
                                   2540});
    return header + records + Record(14, {0, 16, 20});
}

QImage Drawn(const QByteArray& file, QSize size) {
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    auto picture = EmfPicture::Load(file);
    // A file that does not load gives a null image, which Letters turns into an empty text and Ink
    // into an empty rectangle, so the comparison fails instead of crashing.
    if (!picture) return {};
    QPainter painter(&image);
    picture->Play(painter, QRectF(QPointF(0, 0), size));
    return image;
}

// The picture as text: a letter per pixel, a line per row.
std::string Letters(const QImage& image) {
    // Only these pure colours have a letter; a blended one becomes ? and fails the comparison, so
    // the expected pictures also demand hard edges.
    static const std::map<QRgb, char> Names{{0xFFFFFFFF, '.'}, {0xFF000000, '#'}, {0xFFFF0000, 'r'}, {0xFF00FF00, 'g'},
                                            {0xFF0000FF, 'b'}, {0xFFFFFF00, 'y'}, {0xFF00FFFF, 'c'}, {0xFFFF00FF, 'm'}};
    std::string s;
    for (int y = 0; y < image.height(); ++y, s += '\n')
        for (int x = 0; x < image.width(); ++x) {
            auto name = Names.find(image.pixel(x, y));
            s += name == Names.end() ? '?' : name->second;
        }
    return s;
}

QRect Ink(const QImage& image) {
    QRect ink;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            if (qGray(image.pixel(x, y)) < 128) ink |= QRect(x, y, 1, 1);
    return ink;
}

// Colours have red in the low byte. Stock marks an object that exists without being created in the
// file.
const qint64 Red = 0x0000FF, Green = 0x00FF00, Blue = 0xFF0000, Stock = 0x80000000;
const QByteArray NoPen = Record(37, {Stock + 8}), NoBrush = Record(37, {Stock + 5});
QByteArray Brush(int handle, qint64 color) { return Record(39, {handle, 0, color, 0}) + Record(37, {handle}); }
// Right and bottom are exclusive, and without a pen the shape is one pixel smaller still: that is
// why Box(0, 0, 9, 7) is used to fill 8 × 6.
QByteArray Box(int l, int t, int r, int b) { return Record(43, {l, t, r, b}); }

// Two lines of two pixels, as bitmap files have them: the lower one first. Upper: red, green; lower: blue, white.
const QByteArray Dib = [] {
    // Cutting off the type leaves the length first, which is where a bitmap header keeps its own
    // size; Record wrote 44, so the first byte is set to 40. Rows are padded to 8 bytes and pixels
    // are stored blue, green, red.
    QByteArray d = Record(0, {2, 2, 1 | 24 << 16, 0, 16, 0, 0, 0, 0}).mid(4);
    d[0] = 40;
    return d + QByteArray::fromHex("FF0000FFFFFF00000000FF00FF000000");
}();
} // namespace

// Each case is a file of its own, so no brush, clip or mode passes to the next one. Within a case
// the order counts: what should affect a shape must stand before it.
TEST(EmfPicture, DrawsWhatEachRecordSays) {
    struct TCase {
        const char* Name;
        QByteArray Records;
        const char* Expected;
    };
    const QByteArray save = Record(33, {}), restore = Record(34, {-1});
    const QByteArray dibPlace = Record(0, {80, 40, 120, 16}).mid(8);
    // Some of the sums behind the expected pictures. Window and viewport: 80 × 60 units on 8 × 6
    // pixels make a tenth, so x = 30 becomes (30 + 10) / 10 = 4 and y = 40 becomes (40 - 20) / 10
    // + 1 = 3. At 0.1 mm, 5 units are 0.5 / 0.254, about 2 pixels. World transforms: the doubling
    // comes first, so the corner 2, 1 goes to 4, 2 and then to 6, 3. Exclusive or with blue gives
    // magenta on red and yellow on white.
    const TCase cases[] = {
        {"a rectangle leaves out its right and bottom edge", Brush(1, Green) + Box(1, 1, 6, 5),
         "........\n.#####..\n.#ggg#..\n.#ggg#..\n.#####..\n........\n"},
        {"lines leave out their end; the position moves on",
         Record(27, {1, 1}) + Record(54, {5, 1}) + Record(54, {5, 4}),
         "........\n.#####..\n.....#..\n.....#..\n........\n........\n"},
        {"polygons of 16 bits with a hole",
         NoPen + Brush(1, Red) +
             Record(91, {0, 0, 0, 0, 2, 8, 4, 4, Pair(0, 0), Pair(6, 0), Pair(6, 6), Pair(0, 6), Pair(2, 2), Pair(4, 2),
                         Pair(4, 4), Pair(2, 4)}),
         "rrrrrr..\nrrrrrr..\nrr..rr..\nrr..rr..\nrrrrrr..\nrrrrrr..\n"},
        {"winding fill has no hole where both run the same way",
         NoPen + Brush(1, Red) + Record(19, {2}) +
             Record(8, {0, 0, 0, 0, 2, 8, 4, 4, 0, 0, 6, 0, 6, 6, 0, 6, 2, 2, 4, 2, 4, 4, 2, 4}),
         "rrrrrr..\nrrrrrr..\nrrrrrr..\nrrrrrr..\nrrrrrr..\nrrrrrr..\n"},
        {"window and viewport",
         NoPen + Brush(1, Red) + Record(17, {8}) + Record(9, {80, 60}) + Record(11, {8, 6}) + Record(10, {-10, 20}) +
             Record(12, {0, 1}) + Record(3, {0, 0, 0, 0, 4, 0, 20, 30, 20, 30, 40, 0, 40}),
         "........\n.rrr....\n.rrr....\n........\n........\n........\n"},
        {"a map mode with Y upwards: 0.1 mm",
         NoPen + Brush(1, Red) + Record(17, {2}) + Record(12, {0, 5}) +
             Record(3, {0, 0, 0, 0, 4, 0, 0, 5, 0, 5, 10, 0, 10}),
         "........\nrr......\nrr......\nrr......\nrr......\n........\n"},
        {"world transforms: moved, then the new one first",
         NoPen + Brush(1, Red) + Record(35, {F(1), 0, 0, F(1), F(2), F(1)}) + Record(36, {F(2), 0, 0, F(2), 0, 0, 2}) +
             Record(3, {0, 0, 0, 0, 4, 0, 0, 2, 0, 2, 1, 0, 1}),
         "........\n..rrrr..\n..rrrr..\n........\n........\n........\n"},
        {"saving and restoring covers brush, position and clip",
         NoPen + Brush(1, Red) + Record(27, {0, 5}) + save + Record(30, {0, 0, 3, 2}) + Brush(2, Blue) +
             Record(27, {5, 5}) + Box(0, 0, 9, 7) + restore + Box(4, 0, 9, 3) + Record(37, {Stock + 7}) +
             Record(54, {3, 5}),
         "bbb.rrrr\nbbb.rrrr\n........\n........\n........\n###.....\n"},
        {"a clip without a rectangle, then a region, then none",
         NoPen + Brush(1, Red) + Record(29, {1, 1, 3, 3}) + Box(0, 0, 5, 5) +
             Record(75, {64, 5, 32, 1, 2, 32, 0, 0, 0, 0, 5, 0, 6, 1, 6, 2, 8, 3}) + Brush(2, Green) +
             Box(0, 0, 10, 10) + Record(75, {0, 5}) + Brush(3, Blue) + Box(0, 5, 4, 8),
         "rrrr.g..\nr..r....\nr..r..gg\nrrrr....\n........\nbbb.....\n"},
        {"a path collects shapes, is filled, then clips",
         NoPen + Brush(1, Red) + Record(59, {}) + Record(27, {0, 0}) +
             Record(89, {0, 0, 0, 0, 3, Pair(4, 0), Pair(4, 4), Pair(0, 4)}) + Record(61, {}) + Record(60, {}) +
             Record(62, {0, 0, 0, 0}) + Record(59, {}) + Box(2, 2, 7, 7) + Record(60, {}) + Record(67, {1}) +
             Brush(2, Blue) + Box(0, 0, 9, 7),
         "rrrr....\nrrrr....\nrrbbbb..\nrrbbbb..\n..bbbb..\n..bbbb..\n"},
        {"raster operations: invert, exclusive or, white, nothing",
         NoPen + Brush(1, Red) + Box(0, 0, 9, 4) + Record(20, {6}) + Box(0, 1, 3, 7) + Record(20, {7}) +
             Brush(2, Blue) + Box(3, 1, 5, 7) + Record(20, {16}) + Box(5, 1, 7, 7) + Record(20, {11}) + Box(0, 0, 9, 9),
         "rrrrrrrr\nccrmr.rr\nccrmr.rr\n##.y....\n##.y....\n##.y....\n"},
        {"pens: width in units, stock, deleted but still selected",
         NoBrush + Record(38, {1, 0, 2, 0, Blue}) + Record(37, {1}) + Record(40, {1}) +
             Record(4, {0, 0, 0, 0, 2, 4, 0, 4, 6}) + Record(37, {Stock + 7}) + Record(4, {0, 0, 0, 0, 2, 6, 0, 6, 6}),
         "...bb.#.\n...bb.#.\n...bb.#.\n...bb.#.\n...bb.#.\n...bb.#.\n"},
        {"a pen with dashes of its own",
         Record(95, {1, 0, 0, 0, 0, 0x10207, 1, 0, Red, 0, 2, 2, 1}) + Record(37, {1}) + Record(27, {0, 1}) +
             Record(54, {8, 1}),
         "........\nrr.rr.rr\n........\n........\n........\n........\n"},
        {"a picture, and a part of one counted from below",
         Record(81, {0, 0, 0, 0, 0, 0, 0, 0, 2, 2, 80, 40, 120, 16, 0, 0x00CC0020, 2, 2}, Dib) +
             Record(81, {0, 0, 0, 0, 4, 0, 0, 0, 1, 1, 80, 40, 120, 16, 0, 0x00CC0020, 2, 2}, Dib) +
             Record(81, {0, 0, 0, 0, 2, 4, 0, 0, 2, 2, 80, 40, 120, 16, 0, 0x00CC0020, -2, 2}, Dib),
         "rg..bb..\nb...bb..\n........\n........\ngr......\n.b......\n"},
        {"a picture whose pixels name colours that its table of one does not have",
         Record(81, {0, 0, 0, 0, 0, 0, 0, 0, 8, 1, 80, 44, 124, 8, 0, 0x00CC0020, 8, 1},
                Record(0, {40, 8, 1, 1 | 8 << 16, 0, 8, 0, 0, 1, 0, 0xFF0000}).mid(8) +
                    QByteArray::fromHex("0004080C10203200")),
         "r######r\n........\n........\n........\n........\n........\n"},
        {"single lines of a picture",
         Record(80, {0, 0, 0, 0, 0, 0, 0, 0, 2, 2, 76, 40, 116, 8, 0, 1, 1}, Dib.left(40) + Dib.mid(48)),
         "rg......\n........\n........\n........\n........\n........\n"},
        {"block copies: the brush, invert, a picture with and",
         Brush(1, Red) +
             Record(76, {0, 0, 0, 0, 0, 0, 4, 2, 0x00F00021, 0, 0, F(1), 0, 0, F(1), 0, 0, 0, 0, 0, 0, 0, 0}) +
             Record(76, {0, 0, 0, 0, 2, 0, 4, 2, 0x00550009, 0, 0, F(1), 0, 0, F(1), 0, 0, 0, 0, 0, 0, 0, 0}) +
             Record(77,
                    {0, 0, 0, 0, 0, 0, 2, 2, 0x008800C6, 0, 0, F(1), 0, 0, F(1), 0, 0, 0, 0, 108, 40, 148, 16, 2, 2},
                    Dib),
         "r#cc##..\n#rcc##..\n........\n........\n........\n........\n"},
        {"shapes that reach far out",
         NoPen + Brush(1, Red) + Record(3, {0, 0, 0, 0, 4, -100000, 1, 100000, 1, 100000, 3, -100000, 3}) +
             Record(37, {Stock + 7}) + Record(4, {0, 0, 0, 0, 2, -100000, -100000, 100000, 100000}),
         "#.......\nr#rrrrrr\nrr#rrrrr\n...#....\n....#...\n.....#..\n"},
        {"pixels", Record(15, {3, 2, Green}), "........\n........\n...g....\n........\n........\n........\n"},
    };
    for (const TCase& c : cases) EXPECT_EQ(Letters(Drawn(File(8, 6, c.Records), {8, 6})), c.Expected) << c.Name;
}

TEST(EmfPicture, PlacesTexts) {
    // 8-bit and 16-bit texts of three letters in a font of 20 pixels, at (60, 60).
    auto text = [](qint64 align, qint64 turn, TFields spacing, bool wide = true, qint64 options = 0,
                   qint64 letterWidth = 0) {
        // The face name has two bytes per letter, every second one zero, so its length has to be
        // given; the same goes for the letters below. The turn is in tenths of a degree and stands
        // twice, for the line and for the letters.
        QByteArray font = Record(82, {1, -20, letterWidth, turn, turn, 400, 0, 0},
                                 QByteArray("A\0r\0i\0a\0l\0", 10) + QByteArray(282, 0));
        QByteArray letters = wide ? QByteArray("H\0H\0H\0\0\0", 8) : QByteArray("HHH\0", 4);
        // The letters start behind 8 bytes of head and 17 fields: 8 + 17 * 4 = 76. The spacing
        // follows them at a multiple of 4, since both kinds of text are padded; 0 says there is
        // none.
        qint64 at = 76, places = spacing.empty() ? 0 : at + letters.size();
        for (qint64 s : spacing) letters += Record(0, {s}).mid(8);
        return Record(18, {1}) + font + Record(37, {1}) + Record(22, {align}) +
               Record(wide ? 84 : 83, {0, 0, 0, 0, 1, 0, 0, 60, 60, 3, at, options, 70, 50, 90, 70, places}, letters);
    };
    auto ink = [](const QByteArray& records) { return Ink(Drawn(File(120, 80, records), {120, 80})); };

    const QRect plain = ink(text(24, 0, {}));
    EXPECT_NEAR(plain.left(), 61, 2); // on the baseline, from the reference point on
    EXPECT_NEAR(plain.bottom(), 59, 1);
    EXPECT_NEAR(plain.height(), 15, 1);
    EXPECT_EQ(ink(text(24, 0, {}, false)), plain);

    const QRect wide = ink(text(24, 0, {20, 20, 20})); // the letters stand where the file says
    // The third letter starts 40 behind the first; a third of the plain width stands in for the
    // width of one letter.
    EXPECT_NEAR(wide.width(), 40 + plain.width() / 3., 3);
    // Places that are all zero count as none given; taken literally they would pile the letters
    // up.
    EXPECT_EQ(ink(text(24, 0, {0, 0, 0})), plain);
    // Letters of 4 where this font's are about 9 on average: narrow enough for places 7 apart, and as high as before.
    const QRect condensed = ink(text(24, 0, {7, 7, 7}, true, 0, 4));
    EXPECT_LE(condensed.width(), 21);
    EXPECT_GE(condensed.width(), 18);
    EXPECT_NEAR(condensed.height(), plain.height(), 1);
    // The text advances 3 * 20 = 60, so right alignment moves it by all of that and centring by
    // half.
    EXPECT_NEAR(ink(text(24 + 2, 0, {20, 20, 20})).left(), wide.left() - 60, 1);
    EXPECT_NEAR(ink(text(24 + 6, 0, {20, 20, 20})).left(), wide.left() - 30, 1);
    EXPECT_GT(ink(text(0, 0, {})).top(), 60);
    EXPECT_LT(ink(text(8, 0, {})).bottom(), 59);

    const QRect turned = ink(text(24, 900, {20, 20, 20})); // a quarter turn counter-clockwise: reads upwards
    EXPECT_NEAR(turned.right(), 59, 1);
    EXPECT_NEAR(turned.bottom(), 60 - (wide.left() - 60), 2);
    EXPECT_NEAR(turned.height(), wide.width(), 2);

    const QRect clipped = ink(text(24, 0, {20, 20, 20}, true, 4));
    // A null rectangle is not contained in any other, so this also fails if clipping removes
    // everything.
    EXPECT_TRUE(QRect(70, 50, 20, 20).contains(clipped)) << clipped.left() << " " << clipped.right();

    // The position moves on behind a text, and the next one goes there.
    const QByteArray twice = Record(27, {10, 40}) + text(25, 0, {10, 10, 10}) + text(25, 0, {10, 10, 10}).mid(0);
    // The first text starts at 10 and advances 30; the third letter of the second then starts at
    // 10 + 30 + 20 = 60, and about one letter's width follows.
    EXPECT_NEAR(ink(twice).right(), 10 + 50 + plain.width() / 3., 2);
    // With an opaque background the text's box is filled.
    const QByteArray box =
        text(24, 0, {}).replace(Record(18, {1}), Record(18, {2}) + Record(25, {0}) + Record(24, {0xFFFFFF}));
    // The letters are white on a black box here, so the ink is the box: a whole line high, more
    // than the 15 of the letters.
    EXPECT_NEAR(ink(box).height(), 23, 2);

    // Stretched out of proportion the letters are still drawn; some of these ended the program.
    const QByteArray stretched = Record(35, {F(1040), 0, 0, F(0.00078f), F(-1e9), 0}) + text(0, 0, {1, 1, 1});
    for (int letter = ' '; letter < 256; ++letter)
        ink(QByteArray(stretched).replace(QByteArray("H\0", 2), QByteArray(1, char(letter)) + char(0)));
    const QRect flat = ink(Record(35, {F(1), 0, 0, F(0.1f), 0, 0}) + text(24, 0, {}));
    EXPECT_NEAR(flat.width(), plain.width(), 2);
    EXPECT_LE(flat.height(), 3);
}

TEST(EmfPicture, TellsItsSizeAndStretches) {
    auto size = [](TFields device, TFields frame = {0, 0, 2540, 1270}) {
        TFields fields{0, 0, 29, 19};
        fields.insert(fields.end(), frame.begin(), frame.end());
        for (qint64 v : TFields{0x464D4520, 0x10000, 0, 0, 0, 0, 0, 0}) fields.push_back(v);
        fields.insert(fields.end(), device.begin(), device.end());
        return EmfPicture::Load(Record(1, fields))->Size();
    };
    // 2540 hundredths are 25.4 mm, a tenth of the device's 254 mm, hence a tenth of its 1000
    // pixels.
    EXPECT_EQ(size({1000, 1000, 254, 254}), QSize(100, 50));
    EXPECT_EQ(size({1000, 2000, 254, 254}), QSize(100, 100));
    EXPECT_EQ(size({0, 0, 254, 254}), QSize(30, 20)); // by the bounds
    EXPECT_EQ(size({1000, 1000, 254, 254}, {0, 0, -5, 0}), QSize(30, 20));
    // The sizes would run into billions, so both are held at a million.
    EXPECT_EQ(size({0x7FFFFFFF, 0x7FFFFFFF, 1, 1}), QSize(1'000'000, 1'000'000));

    const QByteArray file = File(8, 6, NoPen + Brush(1, Red) + Record(3, {0, 0, 0, 0, 4, 1, 1, 4, 1, 4, 3, 1, 3}));
    QImage image(40, 40, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.translate(4, 0);
    // 8 × 6 on 16 × 24 doubles x and quadruples y. The left edge 1 goes to 1 * 2 + 4 = 6, the top
    // to 10 + 1 * 4 = 14, and 3 × 2 pixels become 6 × 8.
    EmfPicture::Load(file)->Play(painter, QRectF(0, 10, 16, 24));
    EXPECT_EQ(painter.transform(), QTransform::fromTranslate(4, 0));
    QRect red;
    for (int i = 0; i < 1600; ++i)
        if (image.pixelColor(i % 40, i / 40) == Qt::red) red |= QRect(i % 40, i / 40, 1, 1);
    EXPECT_EQ(red, QRect(6, 14, 6, 8));
    EXPECT_TRUE(EmfPicture::Load(file)->ToImage({100'000, 100'000}).isNull());
}

TEST(EmfPicture, SurvivesDamagedFilesAndLogsOneLineForEach) {
    QTemporaryDir folder;
    TNVLog::SetLogProgram(std::make_unique<TNVLog>(folder.path() + u"/"_s, "log"));
    // Reads and deletes the log files, so a call returns just the lines written since the call
    // before.
    auto log = [&folder] {
        QString text;
        for (const QString& name : QDir(folder.path()).entryList(QDir::Files)) {
            QFile f(folder.filePath(name));
            if (f.open(QIODevice::ReadOnly)) text += QString::fromLatin1(f.readAll());
            f.remove();
        }
        return text.toStdString();
    };
    using ::testing::HasSubstr;
    EXPECT_FALSE(EmfPicture::Load("no picture", u"Doc1"_s));
    EXPECT_THAT(log(), HasSubstr("Metafile Doc1: not loaded"));

    // A hundred thousand wild corners would keep the painter busy for minutes.
    QByteArray wild(100'000 * 8, 0);
    // A fixed formula instead of real randomness gives the same corners in each run; the shift by
    // 22 leaves 10 bits, so coordinates lie between 0 and 1023.
    for (quint32 i = 0, random = 1; i < 200'000; ++i, random = random * 1664525 + 1013904223)
        qToLittleEndian(random >> 22, wild.data() + i * 4);

    // Records that lie about their contents are left out; what stands behind them is drawn.
    const QByteArray lies = Record(3, {0, 0, 0, 0, 1 << 30, 1, 1}) + Record(3, {0, 0, 0, 0, 100'000}, wild) +
                            Record(8, {0, 0, 0, 0, 1 << 30, 1 << 30, 5}) +
                            Record(84, {0, 0, 0, 0, 1, 0, 0, 0, 0, -1, 76, 0, 0, 0, 0, 0, 0}) + Record(34, {7}) +
                            Record(37, {12}) + Record(39, {1 << 20, 0, 0, 0}) + Record(35, {F(NAN), 0, 0, F(1), 0, 0}) +
                            Record(9, {0, 5}) +
                            Record(81, {0, 0, 0, 0, 0, 0, 0, 0, 30000, 30000, 80, 40, 120, 4, 0, 0, 8, 8},
                                   Record(0, {40, 30000, 30000, 1 | 24 << 16, 0, 0, 0, 0, 0, 0, 0}).mid(8));
    // The box behind the lies covers the whole picture, so red at 700, 500 shows that playing went
    // on after the last of them.
    auto picture = EmfPicture::Load(File(800, 600, lies + NoPen + Brush(1, Red) + Box(0, 0, 801, 601)), u"Doc2"_s);
    // Played twice, because the second time must not log again: the count of one line below covers
    // both.
    for (int i = 0; i < 2; ++i) {
        QImage image = picture->ToImage({800, 600});
        EXPECT_EQ(image.pixelColor(700, 500), Qt::red);
    }
    const std::string lines = log();
    // The header is record 1, so the first lie is record 2; the line names this one and sums up
    // the ten.
    EXPECT_THAT(lines, HasSubstr("Metafile Doc2: record 2: left out"));
    EXPECT_THAT(lines, HasSubstr("(10 damaged records in all)"));
    EXPECT_EQ(std::count(lines.begin(), lines.end(), '\n'), 1);

    // Everything that the records can do, cut off anywhere, and with every byte of a record's head changed.
    const QByteArray all =
        File(8, 6,
             Record(33, {}) + Brush(1, Red) + Record(30, {0, 0, 3, 2}) + Record(91, {0, 0, 0, 0, 1, 3, 3, 1, 2, 3}) +
                 Record(45, {0, 0, 5, 5, 1, 1, 3, 3}) + Record(95, {2, 0, 0, 0, 0, 0x10207, 1, 0, Red, 0, 2, 2, 1}) +
                 Record(37, {2}) + Record(54, {8, 8}) +
                 Record(84, {0, 0, 0, 0, 1, 0, 0, 0, 5, 2, 76, 0, 0, 0, 0, 0, 80, 'a' | 'b' << 16, 3, 3}) +
                 Record(75, {64, 5, 32, 1, 2, 32, 0, 0, 0, 0, 5, 0, 6, 1, 6, 2, 8, 3}) + Record(34, {-1}) +
                 Record(81, {0, 0, 0, 0, 0, 0, 0, 0, 2, 2, 80, 40, 120, 16, 0, 0x00CC0020, 2, 2}, Dib));
    ASSERT_TRUE(EmfPicture::Load(all));
    for (int length = 0; length < all.size(); ++length)
        if (auto p = EmfPicture::Load(all.left(length))) p->ToImage({8, 6});
    for (int at = 0; at < all.size(); ++at)
        for (int change : {0x01, 0x7F, 0x80, 0xFF}) {
            // A fresh copy each time, so exactly one byte is wrong: its lowest bit, its lower
            // seven, its top bit or all eight are flipped.
            QByteArray damaged = all;
            damaged[at] = char(damaged[at] ^ change);
            if (auto p = EmfPicture::Load(damaged)) p->ToImage({8, 6});
        }
    // The logger writes into folder, which is deleted at the end of the test, so it has to go
    // first.
    TNVLog::SetLogProgram(nullptr);
}
