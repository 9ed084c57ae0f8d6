// The model's enumerations and their names.
#include "design/definitions/Enumerari.h"

#include <gtest/gtest.h>

// Numbers in files.
static_assert(mdPVTVD == 19 && mroDeschisDeAltUtilizator == 11 && tsoFARA == 10);
static_assert(int(TTipAccesoriu::GrilaVentJosProfil) == 6);

// Conversion from a number takes only ordinals that belong to a member. 2^32 is in the list
// because it becomes 0 when cut to 32 bits, so the range has to be checked on the full 64-bit
// number.
TEST(Enumerari, NumaraDoarMembriiLor) {
    EXPECT_EQ(MembruDinOrdinal<TModDeschidere>(20), mdNedefinit);
    for (qint64 n : {21LL, -1LL, 1LL << 32}) EXPECT_FALSE(MembruDinOrdinal<TModDeschidere>(n)) << n;
}

TEST(Enumerari, NumeleDinSabloane) {
    // Names are found in any letter case but must match whole.
    EXPECT_EQ(MembruDinNume<TShowGlassNames>(u"justdifferent"), TShowGlassNames::JustDifferent);
    EXPECT_EQ(MembruDinNume<TTipDesenCoteBandou>(u"dcbNu"), dcbNu);
    // Neither the end of a name nor a comma-separated list counts as a name.
    for (const QString nume : {"Different", "", "JustDifferent, All"})
        EXPECT_FALSE(MembruDinNume<TShowGlassNames>(nume)) << nume.toStdString();

    EXPECT_EQ(NumeMembru(wsFromInside_DoorDIN), "wsFromInside_DoorDIN");
    EXPECT_EQ(NumeMembru(TImageSistemImperial::GlobalSettings), "GlobalSettings");
    // The cast makes a value that has no member; its name is empty text.
    EXPECT_EQ(NumeMembru(TObjImageHAlign(2)), "");
}
