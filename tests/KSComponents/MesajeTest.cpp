// What users read of an exception, and versions.
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/Versiune.h"
#include "platform/base/Exception.h"

#include <gtest/gtest.h>
#include <stdexcept>

namespace {
class Mesaje : public testing::Test {
protected:
    // The translator is registered for the whole program, so it is removed after each test;
    // otherwise it would change the texts in later ones.
    ~Mesaje() override { InregistreazaTraducatorMesaj({}); }
};
} // namespace

TEST_F(Mesaje, TextsWithAndWithoutTranslator) {
    const EDoNotSendException asteptata(u"x"_s);
    const EVerNVMinException descendent(u"x"_s);
    const EConvertError conversie(u"x"_s);
    const std::runtime_error straina("x");
    QString mesaj = u"m"_s, pozitie = u"p"_s, unitate = u"u"_s;

    // As long as no translator is registered, the text stands alone, without the name of its
    // class.
    EXPECT_EQ(TextExceptie(&conversie), "x");
    TraduceMesajSiStergeDetalii(mesaj, pozitie, unitate);
    EXPECT_EQ(mesaj + pozitie + unitate, "mpu");

    InregistreazaTraducatorMesaj([](const QString& text) { return text + u"!"_s; });
    // Expected exceptions, and those of a class derived from them, are neither translated nor
    // given a class name. The others get both, even those foreign to the platform.
    EXPECT_EQ(TextExceptie(&asteptata), "x");
    EXPECT_EQ(TextExceptie(&descendent), "x");
    EXPECT_EQ(TextExceptie(&conversie), "EConvertError: x!");
    EXPECT_EQ(TextExceptie(&straina), "std::runtime_error: x!");
    EXPECT_EQ(TextExceptie(nullptr), "");
    QString gol;
    // An empty message leaves the details alone; only a message that has a text replaces them.
    TraduceMesajSiStergeDetalii(gol, pozitie, unitate);
    EXPECT_EQ(pozitie + unitate, "pu");
    TraduceMesajSiStergeDetalii(mesaj, pozitie, unitate);
    EXPECT_EQ(mesaj + pozitie + unitate, "m!");
}

TEST_F(Mesaje, FailingTranslatorDoesNotHideTheError) {
    InregistreazaTraducatorMesaj([](const QString&) -> QString { throw Exception(u"no table"_s); });
    try {
        throw EConvertError(u"x"_s);
    } catch (...) {
        // The class name is still added and the original text kept; the translator's own error
        // does not come out. The call has to stand inside the handler, since outside it there is
        // no current exception and the text is empty.
        EXPECT_EQ(TextExceptieCurenta(), "EConvertError: x");
    }
    EXPECT_EQ(TextExceptieCurenta(), "");
}

TEST(Versiune, TextsAndNumbers) {
    // Blanks around the numbers are ignored and parts left out count as 0.
    EXPECT_EQ(TKSVersion::FromString(u"17. 1 "_s), TKSVersion(17, 1, 0));
    EXPECT_EQ(TKSVersion::FromString(u""_s), TKSVersion());
    EXPECT_THROW(TKSVersion::FromString(u"17.x"_s), EConvertError);
    EXPECT_THROW(TKSVersion::FromString(u"1.2.3.4.5"_s), EConvertError);
    // The number is 17 * 1000000 + 1 * 1000 + 89. The fourth part has no place in it and is lost
    // on the way back.
    EXPECT_EQ(TKSVersion(17, 1, 89, 5).ToInteger(), 17001089);
    EXPECT_EQ(VersiuneDinIntreg(17001089), TKSVersion(17, 1, 89));
    EXPECT_EQ(TKSVersion(17, 1, 0).ToStringComplete_NilvoAfisata_FaraZero(), "17.1");
    EXPECT_EQ(TKSVersion(17, 1, 2).ToStringComplete_NilvoAfisata_FaraZero(), "17.1.2");
    // A zero in third place is shown only when a fourth part follows it.
    EXPECT_EQ(TKSVersion(17, 1, 0, 3).ToStringComplete_NilvoAfisata_FaraZero(), "17.1.0.3");
}

TEST(Versiune, BuildCountsOnlyWhenBothAreKnown) {
    // A build of 0 means that it is not known, so 0 against 5 decides nothing.
    EXPECT_FALSE(TKSVersion(17, 1, 89, 0).LowerThan({17, 1, 89, 5}));
    EXPECT_TRUE(TKSVersion(17, 1, 89, 4).LowerThan(17, 1, 89, 5));
    // The minor number decides first; the builds 9 and 1 are not reached.
    EXPECT_TRUE(TKSVersion(17, 1, 89, 9).LowerThan(17, 2, 0, 1));
    EXPECT_FALSE(TKSVersion(17, 1, 89).MajorMinorLowerThan({17, 1, 90}));
}
