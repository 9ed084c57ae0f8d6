// The message catalogue by field, name and number, in Romanian and translated.
#include "containers/NVTrsStringsV2.h"

#include "KSComponents/data/KSClientDataSet.h"

#include <gtest/gtest.h>

namespace {

// A language that knows these texts.
TCautaTraducere Limba(const QHash<QString, QString>& texte) {
    return [texte](const QString& nume, const QString&) {
        const auto gasit = texte.constFind(nume);
        return gasit == texte.constEnd() ? std::nullopt : std::optional(*gasit);
    };
}

} // namespace

TEST(Mesaje, EachTextHasOneNameInAnyLetterCase) {
    const TNVTrsStringsV2 mesaje;
    const struct {
        const char *Identificator, *Text;
        QString TNVTrsStringsV2::*Camp;
    } randuri[] = {
#define MESAJ(identificator, text) {#identificator, text, &TNVTrsStringsV2::identificator},
#include "containers/Mesaje.inc"
#undef MESAJ
    };
    for (const auto& rand : randuri) {
        EXPECT_EQ(mesaje.*rand.Camp, rand.Text) << rand.Identificator;
        EXPECT_EQ(mesaje.Text(QString(rand.Identificator).toUpper()), rand.Text) << rand.Identificator;
    }
    EXPECT_EQ(mesaje.Text("rsInexistent"), "");
    EXPECT_EQ(mesaje.MesajNumerotat(903), "%s - Eroare de sintaxă în legături: %s");
    EXPECT_EQ(mesaje.MesajNumerotat(100), "100");
}

TEST(Mesaje, TranslationsThatWouldLoseValuesAreLeftOut) {
    TNVTrsStringsV2 mesaje;
    const QString& versiune = mesaje.rsVersiune;
    mesaje.Traduce(Limba({{"rsVersiune", "Version %s"}, {"rsFisierulXNuExista", "No file"}, {"rsError", "Error"}}));
    EXPECT_EQ(versiune, "Versiune");
    EXPECT_EQ(mesaje.rsFisierulXNuExista, "Fișierul %s nu există!");
    EXPECT_EQ(mesaje.rsError, "Error");
    mesaje.Traduce(Limba({{"rsVersiune", "Version"}, {"rsFisierulXNuExista", "%s is missing"}}));
    EXPECT_EQ(versiune, "Version");
    EXPECT_EQ(mesaje.rsFisierulXNuExista, "%s is missing");
    EXPECT_EQ(mesaje.rsError, "Eroare");
}

TEST(Mesaje, ValuesInTheirPlaces) {
    EXPECT_EQ(FormateazaMesaj("%s: 5% %s", {"a%s", "b"}), "a%s: 5% b");
    EXPECT_EQ(FormateazaMesaj("%s: 5% %s", {"a%s"}), "a%s: 5% ");
    EXPECT_EQ(FormateazaMesaj("%%s%", {"a", "b"}), "%a%");
    EXPECT_EQ(FormateazaMesaj("", {"a"}), "");
}

TEST(Mesaje, StoredKeywordsAsTranslatedWords) {
    TNVTrsStringsV2 mesaje;
    mesaje.Traduce(Limba({{"vtpSipca", "Glazing bead"},
                          {"vtpOtel", "Steel"},
                          {"vtpBandouC", "Mullion"},
                          {"vtpBandou", "Mullion"},
                          {"vtpBandouCFaraBg", "Mullion without bead"},
                          {"toUsaBalcon", "Balcony door"},
                          {"rsUM_BUC", "pcs"}}));
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO("Bagheta"), "Glazing bead");
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO("bagheta "), "Glazing bead");
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO("bagheta ", true), "bagheta ");
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO("Otel", true), "Steel");
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO("BandouFaraBg"), "Mullion without bead");
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO("Feronerie"), "Feronerie");
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO(""), "");
    EXPECT_EQ(mesaje.TraduceTipProfilInRO("glazing bead"), "Bagheta");
    EXPECT_EQ(mesaje.TraduceTipProfilInRO("glazing bead", true), "glazing bead");
    EXPECT_EQ(mesaje.TraduceTipProfilInRO("Mullion"), "Bandou"); // the first one in the table
    EXPECT_EQ(mesaje.TraduceTipFerUsaDinRO("UsaBalcon"), "Balcony door");
    EXPECT_EQ(mesaje.TraduceTipFerUsaDinRO("Usa"), "Ușă");
    EXPECT_EQ(mesaje.TraduceTipFerUsaDinRO("Panou"), "Panou");
    EXPECT_EQ(mesaje.TraduceUM_DinRO("BUC"), "pcs");
    EXPECT_EQ(mesaje.TraduceUM_DinRO("BUC", true), "BUC");
    EXPECT_TRUE(mesaje.Trs_ProfilT("Mullion"));
    EXPECT_FALSE(mesaje.Trs_ProfilT("Bandou"));
}

TEST(Mesaje, CaptionsOfFields) {
    TNVTrsStringsV2 mesaje;
    const TNVTrsFieldNameV2& titluri = *mesaje.FTrsFN;
    mesaje.FTrsFN->AddFieldName("Camp1", "Culoare mâner");
    mesaje.Traduce(Limba({{"rsNC_Cod", "Code"}, {"rsNC_Stoc1", "Stock"}}));

    TKSClientDataSet tabel;
    for (const char* nume : {"CAMP1", "Cod", "Stoc1", "XYZ"}) tabel.FieldDefs().Add(nume, ftInteger);
    tabel.CreateDataSet();
    titluri.TranslateDataSetFields(tabel);
    QStringList afisate;
    for (int i = 0; i < tabel.FieldCount(); ++i) afisate.push_back(tabel.Fields(i).DisplayLabel());
    EXPECT_EQ(afisate, QStringList({"Culoare mâner", "Code", "Stock", "XYZ"}));
    EXPECT_EQ(titluri.FieldNameFromCaption("Culoare mâner"), "CAMP1");
    EXPECT_EQ(titluri.FieldNameFromCaption("Stock"), "Stoc1");
    EXPECT_EQ(titluri.FieldNameFromCaption("Altceva"), "Altceva");

    mesaje.Traduce({});
    EXPECT_EQ(titluri.TranslateFieldName("Cod"), "Cod");
    EXPECT_EQ(titluri.TranslateFieldName("Stoc1"), "Stoc1");
    EXPECT_EQ(titluri.TranslateFieldName("camp1"), "Culoare mâner");
}
