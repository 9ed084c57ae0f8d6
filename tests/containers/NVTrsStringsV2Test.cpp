// The message catalogue by field, name and number, in Romanian and translated.
#include "containers/NVTrsStringsV2.h"

#include "KSComponents/data/KSClientDataSet.h"

#include <gtest/gtest.h>

namespace {

// A language that knows these texts.
TCautaTraducere Limba(const QHash<QString, QString>& texte) {
    // The hash is captured by value, so the function keeps its own texts after the temporary that
    // was passed in is gone. An unknown name gives nullopt rather than an empty text, and the
    // second argument is ignored.
    return [texte](const QString& nume, const QString&) {
        const auto gasit = texte.constFind(nume);
        return gasit == texte.constEnd() ? std::nullopt : std::optional(*gasit);
    };
}

} // namespace

// MESAJ turns each entry of Mesaje.inc into a row with the name, the expected text and a pointer
// to the member of that name. A message added to the list is therefore checked here without
// touching this test.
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
    // An unknown name gives an empty text, while an unknown number gives the number itself.
    EXPECT_EQ(mesaje.Text(u"rsInexistent"_s), "");
    EXPECT_EQ(mesaje.MesajNumerotat(903), "%s - Eroare de sintaxă în legături: %s");
    EXPECT_EQ(mesaje.MesajNumerotat(100), "100");
}

TEST(Mesaje, TranslationsThatWouldLoseValuesAreLeftOut) {
    TNVTrsStringsV2 mesaje;
    // Bound before any translation, so the checks below also show that Traduce changes the field
    // in place and references to it stay good.
    const QString& versiune = mesaje.rsVersiune;
    // "Version %s" asks for a value that "Versiune" does not have, and "No file" drops the one of
    // the original. Both are refused and the Romanian text stays.
    mesaje.Traduce(Limba({{"rsVersiune", "Version %s"}, {"rsFisierulXNuExista", "No file"}, {"rsError", "Error"}}));
    EXPECT_EQ(versiune, "Versiune");
    EXPECT_EQ(mesaje.rsFisierulXNuExista, "Fișierul %s nu există!");
    EXPECT_EQ(mesaje.rsError, "Error");
    // rsError is absent this time and goes back to "Eroare": a text left untranslated falls back
    // to Romanian, not to the previous translation.
    mesaje.Traduce(Limba({{"rsVersiune", "Version"}, {"rsFisierulXNuExista", "%s is missing"}}));
    EXPECT_EQ(versiune, "Version");
    EXPECT_EQ(mesaje.rsFisierulXNuExista, "%s is missing");
    EXPECT_EQ(mesaje.rsError, "Eroare");
}

TEST(Mesaje, ValuesInTheirPlaces) {
    // A "%s" that arrives inside a value is not filled again, and a lone percent sign stays as it
    // is.
    EXPECT_EQ(FormateazaMesaj(u"%s: 5% %s"_s, {u"a%s"_s, u"b"_s}), "a%s: 5% b");
    EXPECT_EQ(FormateazaMesaj(u"%s: 5% %s"_s, {u"a%s"_s}), "a%s: 5% ");
    // The first percent sign is followed by another, so it is plain text; the "%s" after it takes
    // "a", and the surplus "b" is dropped.
    EXPECT_EQ(FormateazaMesaj(u"%%s%"_s, {u"a"_s, u"b"_s}), "%a%");
    EXPECT_EQ(FormateazaMesaj(u""_s, {u"a"_s}), "");
}

TEST(Mesaje, StoredKeywordsAsTranslatedWords) {
    TNVTrsStringsV2 mesaje;
    // Stored words need not resemble the names of their messages: "Bagheta" is translated through
    // vtpSipca.
    mesaje.Traduce(Limba({{"vtpSipca", "Glazing bead"},
                          {"vtpOtel", "Steel"},
                          {"vtpBandouC", "Mullion"},
                          {"vtpBandou", "Mullion"},
                          {"vtpBandouCFaraBg", "Mullion without bead"},
                          {"toUsaBalcon", "Balcony door"},
                          {"rsUM_BUC", "pcs"}}));
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO(u"Bagheta"_s), "Glazing bead");
    // The search overlooks letter case and the space at the end; with true neither is forgiven,
    // and the word comes back unchanged.
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO(u"bagheta "_s), "Glazing bead");
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO(u"bagheta "_s, true), "bagheta ");
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO(u"Otel"_s, true), "Steel");
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO(u"BandouFaraBg"_s), "Mullion without bead");
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO(u"Feronerie"_s), "Feronerie");
    EXPECT_EQ(mesaje.TraduceTipProfilDinRO(u""_s), "");
    EXPECT_EQ(mesaje.TraduceTipProfilInRO(u"glazing bead"_s), "Bagheta");
    EXPECT_EQ(mesaje.TraduceTipProfilInRO(u"glazing bead"_s, true), "glazing bead");
    // Two stored words share the translation "Mullion", so the way back is ambiguous and the order
    // of the table decides.
    EXPECT_EQ(mesaje.TraduceTipProfilInRO(u"Mullion"_s), "Bandou"); // the first one in the table
    EXPECT_EQ(mesaje.TraduceTipFerUsaDinRO(u"UsaBalcon"_s), "Balcony door");
    EXPECT_EQ(mesaje.TraduceTipFerUsaDinRO(u"Usa"_s), "Ușă");
    EXPECT_EQ(mesaje.TraduceTipFerUsaDinRO(u"Panou"_s), "Panou");
    EXPECT_EQ(mesaje.TraduceUM_DinRO(u"BUC"_s), "pcs");
    EXPECT_EQ(mesaje.TraduceUM_DinRO(u"BUC"_s, true), "BUC");
    // The test goes by the translated word, so the stored "Bandou" does not count while "Mullion"
    // is its translation.
    EXPECT_TRUE(mesaje.Trs_ProfilT(u"Mullion"_s));
    EXPECT_FALSE(mesaje.Trs_ProfilT(u"Bandou"_s));
}

TEST(Mesaje, CaptionsOfFields) {
    TNVTrsStringsV2 mesaje;
    const TNVTrsFieldNameV2& titluri = *mesaje.FTrsFN;
    mesaje.FTrsFN->AddFieldName(u"Camp1"_s, u"Culoare mâner"_s);
    mesaje.Traduce(Limba({{"rsNC_Cod", "Code"}, {"rsNC_Stoc1", "Stock"}}));

    TKSClientDataSet tabel;
    // "CAMP1" differs in case from the name its caption was added under, and "XYZ" has no caption,
    // so it has to keep its own name as label.
    for (const char* nume : {"CAMP1", "Cod", "Stoc1", "XYZ"}) tabel.FieldDefs().Add(nume, ftInteger);
    tabel.CreateDataSet();
    titluri.TranslateDataSetFields(tabel);
    QStringList afisate;
    for (int i = 0; i < tabel.FieldCount(); ++i) afisate.push_back(tabel.Fields(i).DisplayLabel());
    EXPECT_EQ(afisate, QStringList({u"Culoare mâner"_s, u"Code"_s, u"Stock"_s, u"XYZ"_s}));
    EXPECT_EQ(titluri.FieldNameFromCaption(u"Culoare mâner"_s), "CAMP1");
    EXPECT_EQ(titluri.FieldNameFromCaption(u"Stock"_s), "Stoc1");
    EXPECT_EQ(titluri.FieldNameFromCaption(u"Altceva"_s), "Altceva");

    // An empty search undoes the translation of the catalogue, but the caption added by hand
    // stays.
    mesaje.Traduce({});
    EXPECT_EQ(titluri.TranslateFieldName(u"Cod"_s), "Cod");
    EXPECT_EQ(titluri.TranslateFieldName(u"Stoc1"_s), "Stoc1");
    EXPECT_EQ(titluri.TranslateFieldName(u"camp1"_s), "Culoare mâner");
}
