// Stored paths and their places on the disk.
#include "platform/base/Cai.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

// Checks how stored paths are split at either slash or a drive colon, how names are made fit for
// files, and which paths count as staying inside their folder. These tests work on literal texts
// alone; the last one builds a temporary folder tree and looks up paths whose letter case differs
// from the disk.
TEST(Cai, PartsOfAPath) {
    EXPECT_EQ(ExtrageCaleFisier(u"A/B\\c.cfu"_s), "A/B\\");
    EXPECT_EQ(ExtrageCaleFisier(u"A\\B/c.cfu"_s), "A\\B\\");
    EXPECT_EQ(ExtrageCaleFisier(u"c.cfu"_s), "");
    EXPECT_EQ(ExtrageCaleFisier(u"C:c.cfu"_s), "C:\\");
    EXPECT_EQ(ExtrageNumeFisier(u"A/B\\c.cfu"_s), "c.cfu");
    EXPECT_EQ(ExtrageNumeFisier(u"C:c.cfu"_s), "c.cfu");
    EXPECT_EQ(NumeFisierFaraExtensie(u"D\\a.b.cfu"_s), "a.b");
    EXPECT_EQ(NumeFisierFaraExtensie(u"D.x\\a"_s), "a");
}

TEST(Cai, NumeFisierValid) {
    EXPECT_EQ(NumeFisierValid(u"4/16*4?"_s), "4_16_4_");
    EXPECT_EQ(NumeFisierValid(u""_s), "---");
    EXPECT_EQ(NumeFisierValid(u".."_s), "__");
    // Each of the four characters between a and b becomes one underscore, so the length stays; the
    // ș and the last dot are kept.
    EXPECT_EQ(NumeFisierValid(u"a\r\n\"<b>:\\|ș."_s), "a___"
                                                      "_b____ș.");
}

TEST(Cai, EsteCaleSigura) {
    for (const char* buna : {"a\\b.png", "a/b c/ș.png", "a..b", "..a\\b..", ".hidden", "a\\.\\b"})
        EXPECT_TRUE(EsteCaleSigura(buna)) << buna;
    // Two dots are refused only as a whole part of the path, also with a blank after them, while
    // "a..b" and "..a" above pass.
    for (const char* rea : {"", "..", "..\\b", "a/..", "a\\..\\..\\b", "a/.. /b", "C:\\b", "C:b", "/b", "\\b",
                            "\\\\srv\\b", "a\nb", "a.txt:stream"})
        EXPECT_FALSE(EsteCaleSigura(rea)) << rea;
    // The zero character is joined in as a QChar, because a plain C string would end at it.
    EXPECT_FALSE(EsteCaleSigura(u"a"_s + QChar(0) + u"b"_s));
}

TEST(Cai, CalePeDiscFindsTheFileWhateverItsLetterCase) {
    QTemporaryDir folder;
    const QString radacina = folder.path() + u"/"_s;
    ASSERT_TRUE(QDir(radacina).mkpath(u"Images/termopan"_s));
    // Y.png and y.png differ only by case, so the lookup below must prefer the exact name to the
    // first that resembles it.
    for (const char* nume : {"Images/termopan/x.png", "Images/termopan/ȘIPCĂ.cds", "Images/Y.png", "Images/y.png"}) {
        QFile fisier(radacina + nume);
        ASSERT_TRUE(fisier.open(QIODevice::WriteOnly));
    }

    EXPECT_EQ(CalePeDisc(radacina + u"images\\Termopan\\X.PNG"_s), radacina + u"Images/termopan/x.png"_s);
    EXPECT_EQ(CalePeDisc(radacina + u"images\\termopan\\șipcă.CDS"_s), radacina + u"Images/termopan/ȘIPCĂ.cds"_s);
    EXPECT_EQ(CalePeDisc(radacina + u"images\\y.png"_s), radacina + u"Images/y.png"_s); // as written, when there is one
    EXPECT_EQ(CalePeDisc(radacina + u"images\\"_s), radacina + u"Images/"_s);
    // What does not exist keeps its form, below what exists.
    EXPECT_EQ(CalePeDisc(radacina + u"IMAGES\\Nou\\Z.png"_s), radacina + u"Images/Nou/Z.png"_s);
    EXPECT_EQ(CalePeDisc(u""_s), "");
    EXPECT_EQ(CalePeDisc(u"nowhere\\A.txt"_s), "nowhere/A.txt");
}
