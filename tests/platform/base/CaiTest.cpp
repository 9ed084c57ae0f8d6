#include "platform/base/Cai.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

TEST(Cai, PartsOfAPath) {
    EXPECT_EQ(ExtrageCaleFisier("A/B\\c.cfu"), "A/B\\");
    EXPECT_EQ(ExtrageCaleFisier("A\\B/c.cfu"), "A\\B\\");
    EXPECT_EQ(ExtrageCaleFisier("c.cfu"), "");
    EXPECT_EQ(ExtrageCaleFisier("C:c.cfu"), "C:\\");
    EXPECT_EQ(ExtrageNumeFisier("A/B\\c.cfu"), "c.cfu");
    EXPECT_EQ(ExtrageNumeFisier("C:c.cfu"), "c.cfu");
    EXPECT_EQ(NumeFisierFaraExtensie("D\\a.b.cfu"), "a.b");
    EXPECT_EQ(NumeFisierFaraExtensie("D.x\\a"), "a");
}

TEST(Cai, NumeFisierValid) {
    EXPECT_EQ(NumeFisierValid("4/16*4?"), "4_16_4_");
    EXPECT_EQ(NumeFisierValid(""), "---");
    EXPECT_EQ(NumeFisierValid(".."), "__");
    EXPECT_EQ(NumeFisierValid("a\r\n\"<b>:\\|ș."), "a___"
                                                   "_b____ș.");
}

TEST(Cai, EsteCaleSigura) {
    for (const char* buna : {"a\\b.png", "a/b c/ș.png", "a..b", "..a\\b..", ".hidden", "a\\.\\b"})
        EXPECT_TRUE(EsteCaleSigura(buna)) << buna;
    for (const char* rea : {"", "..", "..\\b", "a/..", "a\\..\\..\\b", "a/.. /b", "C:\\b", "C:b", "/b", "\\b",
                            "\\\\srv\\b", "a\nb", "a.txt:stream"})
        EXPECT_FALSE(EsteCaleSigura(rea)) << rea;
    EXPECT_FALSE(EsteCaleSigura(QString("a") + QChar(0) + "b"));
}

TEST(Cai, CalePeDiscFindsTheFileWhateverItsLetterCase) {
    QTemporaryDir folder;
    const QString radacina = folder.path() + "/";
    ASSERT_TRUE(QDir(radacina).mkpath("Images/termopan"));
    for (const char* nume : {"Images/termopan/x.png", "Images/termopan/ȘIPCĂ.cds", "Images/Y.png", "Images/y.png"}) {
        QFile fisier(radacina + nume);
        ASSERT_TRUE(fisier.open(QIODevice::WriteOnly));
    }

    EXPECT_EQ(CalePeDisc(radacina + "images\\Termopan\\X.PNG"), radacina + "Images/termopan/x.png");
    EXPECT_EQ(CalePeDisc(radacina + "images\\termopan\\șipcă.CDS"), radacina + "Images/termopan/ȘIPCĂ.cds");
    EXPECT_EQ(CalePeDisc(radacina + "images\\y.png"), radacina + "Images/y.png"); // as written, when there is one
    EXPECT_EQ(CalePeDisc(radacina + "images\\"), radacina + "Images/");
    // What does not exist keeps its form, below what exists.
    EXPECT_EQ(CalePeDisc(radacina + "IMAGES\\Nou\\Z.png"), radacina + "Images/Nou/Z.png");
    EXPECT_EQ(CalePeDisc(""), "");
    EXPECT_EQ(CalePeDisc("nowhere\\A.txt"), "nowhere/A.txt");
}
