// ZIP archives in memory: written, read back, damaged.
#include "KSComponents/files/ArhivaZip.h"

#include "platform/base/Exception.h"

#include <gtest/gtest.h>

namespace {

// One entry as another program may write it, with the sizes, sum and flags that the caller wants.
struct TZipDeMana {
    QByteArray Nume = "XML";
    QByteArray Date = "abc"; // as stored
    // The sum is the CRC-32 of "abc". The defaults describe a correct stored entry, so a test that
    // changes one field gets one defect.
    quint32 Marime = 3, Suma = 0x352441C2;
    quint16 Metoda = 0, Steaguri = 0;

    QByteArray Bytes() const {
        // Writes the lowest byte first, as ZIP wants: numar(20, 2) gives the bytes 20 and 0.
        const auto numar = [](quint64 v, int n) {
            QByteArray b;
            for (int i = 0; i < n; ++i) b += char(v >> 8 * i);
            return b;
        };
        // Both headers of an entry carry these 26 bytes in the same order. The packed size comes
        // from the real data, while the unpacked size is whatever the caller claims.
        const QByteArray comun = numar(20, 2) + numar(Steaguri, 2) + numar(Metoda, 2) + numar(0x210000, 4) +
                                 numar(Suma, 4) + numar(Date.size(), 4) + numar(Marime, 4) + numar(Nume.size(), 2) +
                                 numar(0, 2);
        const QByteArray local = "PK\3\4" + comun + Nume + Date;
        // The 14 zero bytes end with the offset of the local header, which is right because that
        // header opens the archive.
        const QByteArray cuprins = "PK\1\2" + numar(20, 2) + comun + QByteArray(14, 0) + Nume;
        return local + cuprins + "PK\5\6" + numar(0, 4) + numar(1, 2) + numar(1, 2) + numar(cuprins.size(), 4) +
               numar(local.size(), 4) + numar(0, 2);
    }
};

// Turns the outcome into text that can be compared. An archive without entries also gives
// "(none)", since only an Exception counts as a refusal.
std::string Eroare(const QByteArray& arhiva) {
    try {
        DezarhiveazaPrimulFisierZip(arhiva);
        return "(none)";
    } catch (const Exception& e) {
        return e.what();
    }
}

} // namespace

TEST(ArhivaZip, OneEntryThereAndBack) {
    QByteArray mare;
    // The unsigned factor matters: the last product, 2,375,692,081, is too large for a signed
    // 32-bit integer.
    for (int i = 0; i < 300'000; ++i) mare += QByteArray::number(i * 7919u);
    for (const QByteArray& continut : {QByteArray("x"), QByteArray(), QByteArray(5'000'000, '\0'), mare}) {
        const QByteArray arhiva = ArhiveazaStreamZip(continut, u"XML"_s);
        EXPECT_TRUE(arhiva.startsWith("PK\3\4"));
        EXPECT_EQ(arhiva, ArhiveazaStreamZip(continut, u"XML"_s));
        const auto intrare = DezarhiveazaPrimulFisierZip(arhiva);
        ASSERT_TRUE(intrare);
        EXPECT_EQ(intrare->Nume, "XML");
        // Compared inside EXPECT_TRUE so that a failure does not print megabytes.
        EXPECT_TRUE(intrare->Continut == continut);
        EXPECT_TRUE(DezarhiveazaInStream(arhiva) == continut);
    }
    EXPECT_EQ(DezarhiveazaPrimulFisierZip(ArhiveazaStreamZip("x"))->Nume, "NoName");
    EXPECT_LT(ArhiveazaStreamZip(QByteArray(5'000'000, '\0')).size(), 10'000);

    // Nothing to unpack is an empty result, not an error.
    EXPECT_FALSE(DezarhiveazaPrimulFisierZip({}));
    EXPECT_FALSE(DezarhiveazaPrimulFisierZip("PK\5\6" + QByteArray(18, '\0'))); // an archive without entries
    EXPECT_EQ(DezarhiveazaInStream({}), QByteArray());
}

TEST(ArhivaZip, WhatCannotBeTrustedIsRefused) {
    // Shows that the unchanged entry is accepted, so the refusals below come from the changed
    // fields.
    ASSERT_EQ(Eroare(TZipDeMana().Bytes()), "(none)");
    EXPECT_EQ(DezarhiveazaInStream(TZipDeMana().Bytes()), "abc");

    EXPECT_NE(Eroare("some text"), "(none)");
    const QByteArray intreg = ArhiveazaStreamZip("the content of an order");
    // Each cut must be refused. The count starts at 1 because empty input is accepted.
    for (int n = 1; n < intreg.size(); ++n) EXPECT_NE(Eroare(intreg.first(n)), "(none)") << n;

    // Deflate can grow data about 1032 times. Three bytes can never give 1,000,000,000, but
    // 2,000,000 bytes could give 1,100,000,000, so that case is not ruled out by the ratio.
    const struct {
        const char* Ce;
        TZipDeMana Zip;
    } cazuri[] = {
        {"wrong sum", {.Suma = 1}},
        {"too small", {.Marime = 2}},
        {"too large", {.Marime = 4}},
        {"larger than it can be", {.Marime = 1'000'000'000, .Metoda = 8}},
        {"above 1 GB", {.Date = QByteArray(2'000'000, 'x'), .Marime = 1'100'000'000, .Metoda = 8}},
        {"damaged data", {.Metoda = 8}},
        {"enciphered", {.Steaguri = 1}},
        {"a name that leads out", {.Nume = "../XML"}},
        {"an absolute name", {.Nume = "C:\\XML"}},
    };
    for (const auto& caz : cazuri) {
        const std::string eroare = Eroare(caz.Zip.Bytes());
        // The message must name the entry, which tells these refusals from those of an unreadable
        // archive.
        EXPECT_NE(eroare.find("ZIP archive: the entry \"" + caz.Zip.Nume.toStdString()), eroare.npos)
            << caz.Ce << ": " << eroare;
    }
}
