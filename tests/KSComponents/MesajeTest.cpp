// What users read of an exception, and versions.
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/Versiune.h"
#include "platform/base/Exception.h"

#include <gtest/gtest.h>
#include <stdexcept>

namespace {
class Mesaje : public testing::Test {
protected:
    ~Mesaje() override { InregistreazaTraducatorMesaj({}); }
};
} // namespace

TEST_F(Mesaje, TextsWithAndWithoutTranslator) {
    const EDoNotSendException asteptata("x");
    const EVerNVMinException descendent("x");
    const EConvertError conversie("x");
    const std::runtime_error straina("x");
    QString mesaj = "m", pozitie = "p", unitate = "u";

    EXPECT_EQ(TextExceptie(&conversie), "x");
    TraduceMesajSiStergeDetalii(mesaj, pozitie, unitate);
    EXPECT_EQ(mesaj + pozitie + unitate, "mpu");

    InregistreazaTraducatorMesaj([](const QString& text) { return text + "!"; });
    EXPECT_EQ(TextExceptie(&asteptata), "x");
    EXPECT_EQ(TextExceptie(&descendent), "x");
    EXPECT_EQ(TextExceptie(&conversie), "EConvertError: x!");
    EXPECT_EQ(TextExceptie(&straina), "std::runtime_error: x!");
    EXPECT_EQ(TextExceptie(nullptr), "");
    QString gol;
    TraduceMesajSiStergeDetalii(gol, pozitie, unitate);
    EXPECT_EQ(pozitie + unitate, "pu");
    TraduceMesajSiStergeDetalii(mesaj, pozitie, unitate);
    EXPECT_EQ(mesaj + pozitie + unitate, "m!");
}

TEST_F(Mesaje, FailingTranslatorDoesNotHideTheError) {
    InregistreazaTraducatorMesaj([](const QString&) -> QString { throw Exception("no table"); });
    try {
        throw EConvertError("x");
    } catch (...) {
        EXPECT_EQ(TextExceptieCurenta(), "EConvertError: x");
    }
    EXPECT_EQ(TextExceptieCurenta(), "");
}

TEST(Versiune, TextsAndNumbers) {
    EXPECT_EQ(TKSVersion::FromString("17. 1 "), TKSVersion(17, 1, 0));
    EXPECT_EQ(TKSVersion::FromString(""), TKSVersion());
    EXPECT_THROW(TKSVersion::FromString("17.x"), EConvertError);
    EXPECT_THROW(TKSVersion::FromString("1.2.3.4.5"), EConvertError);
    EXPECT_EQ(TKSVersion(17, 1, 89, 5).ToInteger(), 17001089);
    EXPECT_EQ(VersiuneDinIntreg(17001089), TKSVersion(17, 1, 89));
    EXPECT_EQ(TKSVersion(17, 1, 0).ToStringComplete_NilvoAfisata_FaraZero(), "17.1");
    EXPECT_EQ(TKSVersion(17, 1, 2).ToStringComplete_NilvoAfisata_FaraZero(), "17.1.2");
    EXPECT_EQ(TKSVersion(17, 1, 0, 3).ToStringComplete_NilvoAfisata_FaraZero(), "17.1.0.3");
}

TEST(Versiune, BuildCountsOnlyWhenBothAreKnown) {
    EXPECT_FALSE(TKSVersion(17, 1, 89, 0).LowerThan({17, 1, 89, 5}));
    EXPECT_TRUE(TKSVersion(17, 1, 89, 4).LowerThan(17, 1, 89, 5));
    EXPECT_TRUE(TKSVersion(17, 1, 89, 9).LowerThan(17, 2, 0, 1));
    EXPECT_FALSE(TKSVersion(17, 1, 89).MajorMinorLowerThan({17, 1, 90}));
}
