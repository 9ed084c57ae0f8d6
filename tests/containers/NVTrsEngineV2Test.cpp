// Languages as programs, containers and translators use them: tables in real folders and archives.
#include "containers/NVTrsEngineV2.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Mesaje.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "containers/Traduceri.h"
#include "platform/base/StringList.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <thread>

namespace {

using TRanduri = std::vector<TRandTraducere>;

class Traducere : public testing::Test {
protected:
    Traducere() {
        QDir(Folder.path()).mkpath("Limbi");
        QDir(Folder.path()).mkpath("Date X/Translation");
        Scrie("Limbi/Romana.cds", {});
        Scrie("Limbi/English.cds", {{{}, "Salvează", "Save", ttNu, {}},
                                    {{}, "Renunță", "Cancel", ttNu, {}},
                                    {"rsError", "Eroare", "Error", ttNu, {}},
                                    {"rsNC_Cod", "Cod", "Code", ttNu, {}},
                                    {"FormaX.Titlu", "Salvează", "Save order", ttNu, {}},
                                    {"ReportsNames_Oferta", "Oferta", "Offer", ttNu, {}},
                                    {"TrsText_A", "a", "it's\nA", ttNu, {}},
                                    {{}, "Alb", "White profile", ttCuloriProfile, {}},
                                    {{}, "Alb", "White", ttDenCuloare, {}},
                                    {{}, "Alb", "White rod", ttCuloriSprosuri, {}},
                                    {{}, "Nuc", "Walnut", ttDenCuloare, {}},
                                    {{}, "Stejar", "", ttTermopan, {}},
                                    {{}, "Stejar", "Oak", ttDenCuloare, {}}});
    }
    ~Traducere() override { InregistreazaTraducatorMesaj({}); }

    void Scrie(const QString& fisier, const TRanduri& randuri) {
        TKSClientDataSet tabel;
        tabel.FieldDefs().Add("Nume", ftWideString, 150);
        tabel.FieldDefs().Add("Text", ftWideMemo);
        tabel.FieldDefs().Add("Traducere", ftWideMemo);
        tabel.FieldDefs().Add("Categorie", ftInteger);
        tabel.FieldDefs().Add("Origine", ftWideString, 100);
        tabel.CreateDataSet();
        for (const TRandTraducere& rand : randuri) {
            tabel.Append();
            tabel.Fields(0).SetAsString(rand.Nume);
            tabel.Fields(1).SetAsString(rand.Text);
            tabel.Fields(2).SetAsString(rand.Traducere);
            tabel.Fields(3).SetAsInteger(rand.Categorie);
            tabel.Fields(4).SetAsString(rand.Origine);
            tabel.Post();
        }
        tabel.SaveToFile(Folder.filePath(fisier));
    }
    QStringList Adaugiri() { // of the container, as "name|text|translation|origin"
        TKSClientDataSet tabel;
        tabel.LoadFromFile(Folder.filePath("Date X/Translation/Add_English.cds"));
        QStringList randuri;
        for (tabel.First(); !tabel.Eof(); tabel.Next())
            randuri.push_back(QStringList({tabel.Fields(0).AsString(), tabel.Fields(1).AsString(),
                                           tabel.Fields(2).AsString(), tabel.Fields(4).AsString()})
                                  .join('|'));
        return randuri;
    }

    QTemporaryDir Folder;
    const QString Limbi = Folder.filePath("Limbi");
    const QString Date = Folder.filePath("Date X") + "\\";
};

// Remembers the texts with which it was made.
struct TFormular : ITexteFormular {
    QString Titlu, Buton, Sfat;
    QString NumeFormular() const override { return "FormaX"; }
    void ParcurgeTexte(const TTraduce& traduce) override {
        Titlu = traduce("Titlu", "Salvează");
        Buton = traduce("Buton", "Salvează");
        Sfat = traduce("Buton.Hint", "Necunoscut");
    }
    QStringList Texte() const { return {Titlu, Buton, Sfat}; }
};

} // namespace

TEST_F(Traducere, TextsFollowTheLanguageAndComeBack) {
    TNVTrsEngineV2 limba(Limbi, "");
    TFormular formular;
    const QString& eroare = limba.TS()->rsError;
    const auto texte = [&] {
        QString alte;
        limba.TranslateForm(formular, [&] { alte = formular.Titlu; });
        return QStringList({eroare, limba.TS()->FTrsFN->TranslateFieldName("Cod"), limba.TranslateText("Renunță"),
                            limba.TranslateReportName("Oferta", false), alte}) +
               formular.Texte();
    };
    const QStringList romana = {"Eroare", "Cod", "Renunță", "Oferta", "Salvează", "Salvează", "Salvează", "Necunoscut"};
    EXPECT_EQ(texte(), romana);
    limba.SetLangUnicodeName("English");
    EXPECT_EQ(texte(),
              QStringList({"Error", "Code", "Cancel", "Offer", "Save order", "Save order", "Save", "Necunoscut"}));
    limba.SetLangUnicodeName("Română");
    EXPECT_EQ(limba.LangASCIIName(), "Romana");
    EXPECT_EQ(limba.GetLangUnicodeName(), "Română");
    EXPECT_EQ(texte(), romana);
}

TEST_F(Traducere, AdditionsOfTheContainerWin) {
    Scrie("Date X/Translation/Add_English.cds", {{{}, "Salvează", "Store", ttNu, {}},
                                                 {{}, "Renunță", "", ttNu, {}},
                                                 {"rsError", "Eroare", "Failure", ttNu, {}},
                                                 {{}, "Nuc", "Nut", ttDenCuloare, {}}});
    TNVTrsEngineV2 limba(Limbi, "English", {}, Date);
    EXPECT_EQ(limba.TranslateText("Salvează"), "Store");
    EXPECT_EQ(limba.TranslateText("Renunță"), "Cancel");
    EXPECT_EQ(limba.TS()->rsError, "Failure");
    EXPECT_EQ(limba.TradDate()->Traduce(ttDenCuloare, "Nuc"), "Nut");

    QDir(Folder.path()).mkpath("Date Y");
    TFolderCache alta(Folder.filePath("Date Y"), nullptr, Folder.path(), "Y");
    limba.SetDateCache(&alta);
    EXPECT_EQ(limba.TS()->rsError, "Error");
    limba.SetDateCache(nullptr);
    EXPECT_EQ(limba.TS()->rsError, "Failure");
}

TEST_F(Traducere, UnknownTextsAreCollectedOnceForTheTranslators) {
    TNVTrsEngineV2 limba(Limbi, "English", {}, Date);
    EXPECT_TRUE(limba.cdsAddTrs_Active());
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(limba.TranslateText("Geam nou", true, "oferta.fr3"), "Geam nou");
        EXPECT_EQ(limba.TranslateReportName("Consum", true), "Consum");
        limba.TranslateText("Salvează", true);
        limba.TranslateVarText("RSERROR", "Eroare", true);
        limba.TranslateText("", true);
        limba.TranslateVarText(QString(151, 'x'), "Nume prea lung", true);
    }
    EXPECT_EQ(limba.cdsAddTrs_ChangeCount(), 2);

    TNVTrsEngineV2 alta(Limbi, "English", {}, Date); // another program adds to the same table
    alta.TranslateText("Geam nou", true, "alt.fr3");
    alta.TranslateText("Rigla", true, "alt.fr3");
    limba.SaveAddTrs();
    alta.SaveAddTrs();
    EXPECT_EQ(limba.cdsAddTrs_ChangeCount() + alta.cdsAddTrs_ChangeCount(), 0);
    EXPECT_EQ(Adaugiri(),
              QStringList({"|Geam nou||oferta.fr3", "ReportsNames_Consum|Consum||Reports list", "|Rigla||alt.fr3"}));

    limba.SetLangASCIIName("Romana", Date);
    limba.TranslateText("Altceva", true);
    EXPECT_FALSE(limba.cdsAddTrs_Active());
    EXPECT_EQ(limba.cdsAddTrs_ChangeCount(), 0);
    limba.SaveAddTrs(); // nothing to do
}

// Sessions of a server and other programs collect texts into the same table at the same time.
TEST_F(Traducere, AdditionsOfManySessionsAllStay) {
    ArhivaNVNoua(Folder.filePath("Date X/A.nv17b"), 17)->Salveaza();
    for (const QString arhiva : {"", "A.nv17b"}) {
        constexpr int sesiuni = 4, texte = 4;
        const auto limba = [&] {
            return std::make_unique<TNVTrsEngineV2>(Limbi, "English", QString(), Date, "X", arhiva, 17);
        };
        std::vector<std::jthread> fire;
        for (int s = 0; s < sesiuni; ++s)
            fire.emplace_back([&, s] {
                const auto sesiune = limba();
                for (int t = 0; t < texte; ++t) {
                    sesiune->TranslateText(QString("Text %1 %2").arg(s).arg(t), true);
                    sesiune->SaveAddTrs();
                }
            });
        fire.clear();
        const auto noua = limba();
        for (int s = 0; s < sesiuni; ++s)
            for (int t = 0; t < texte; ++t) noua->TranslateText(QString("Text %1 %2").arg(s).arg(t), true);
        EXPECT_EQ(noua->cdsAddTrs_ChangeCount(), 0) << qPrintable(arhiva);
    }
    EXPECT_EQ(Adaugiri().size(), 16); // the archive's are not among them
}

TEST_F(Traducere, DamagedTablesLeaveTheTextsRomanian) {
    const auto strica = [this](const QString& fisier) {
        QFile f(Folder.filePath(fisier));
        ASSERT_TRUE(f.open(QIODevice::WriteOnly));
        f.write("no table");
        f.flush();
        f.setFileTime(QDateTime::currentDateTime().addDays(-1), QFile::FileModificationTime); // nobody is writing it
    };
    strica("Limbi/English.cds");
    strica("Date X/Translation/Add_English.cds");
    TNVTrsEngineV2 limba(Limbi, "English", {}, Date);
    EXPECT_EQ(limba.TranslateText("Salvează", true), "Salvează");
    EXPECT_EQ(limba.TS()->rsError, "Eroare");
    EXPECT_FALSE(limba.cdsAddTrs_Active()); // what can still be saved of the file is not written over

    QDir(Folder.filePath("Date X/Translation")).removeRecursively();
    strica("Date X/Translation"); // no folder can be made there
    limba.SetLangASCIIName("English", Date);
    EXPECT_TRUE(limba.cdsAddTrs_Active());
    limba.TranslateText("Salvează", true);
    EXPECT_THROW(limba.SaveAddTrs(), Exception);
    EXPECT_EQ(limba.cdsAddTrs_ChangeCount(), 1);
}

TEST_F(Traducere, LanguageNamesNeverLeadOutOfTheirFolders) {
    QDir(Folder.path()).mkpath("Date X/Translation/English");
    TNVTrsEngineV2 limba(Limbi, "English", {}, Date);
    for (const char* nume : {"..\\Limbi\\English", "../Limbi/English", "/etc", "C:English", ".", "..", ""}) {
        limba.SetLangASCIIName(nume, Date);
        EXPECT_EQ(limba.LangASCIIName(), "Romana") << nume;
        EXPECT_FALSE(limba.OLD_ExistaFolderVechi(nume)) << nume;
        limba.DeleteOldTrsFolder(nume);
    }
    EXPECT_TRUE(QDir(Folder.filePath("Date X/Translation/English")).exists());
}

TEST_F(Traducere, CatalogueTexts) {
    TNVTrsEngineV2 limba(Limbi);
    TTraducereDate& date = *limba.TradDate();
    EXPECT_EQ(date.Traduce(ttDenCuloare, "Alb"), "White");
    EXPECT_EQ(date.Traduce(ttDenCuloare, "alb"), "alb");
    EXPECT_EQ(date.Traduce(ttNu, "Salvează"), "Salvează");
    EXPECT_EQ(date.TraduceBazaDeDate({ttDenCuloare, ttCuloriSprosuri}, "Alb"), "White rod");
    EXPECT_EQ(date.TraduceGenerala("Alb"), "White profile");
    EXPECT_EQ(date.TraduceGenerala("Stejar"), "Oak");
    EXPECT_EQ(date.TraduceGenerala("Salvează"), "Salvează");
    EXPECT_EQ(date.TraduceInvers(ttDenCuloare, "White"), "Alb");
    EXPECT_EQ(date.TraduceInvers(ttDenCuloare, "White rod"), "White rod");
    EXPECT_EQ(date.TraduceInvers(ttDenCuloare, "Alb"), "Alb");

    const QString linii = "Alb, Nuc ,x,\r\n Nuc\n,";
    EXPECT_EQ(date.TraduceBazaDeDate({ttDenCuloare}, linii), linii);
    EXPECT_EQ(date.TraduceBazaDeDate({ttDenCuloare}, linii, true), "Alb, Nuc ,x,\r\n Walnut\n,");
    EXPECT_EQ(date.TraduceBazaDeDate({ttDenCuloare}, linii, true, true), "White, Walnut ,x,\r\n Walnut\n,");

    TStringList lista{"Nuc", "Alb"};
    date.TraduceBazaDeDate({ttDenCuloare}, lista);
    EXPECT_EQ(lista.ToQStringList(), QStringList({"Walnut", "White"}));

    date.InchideTabelTraducereBazaDeDate();
    EXPECT_EQ(date.Traduce(ttDenCuloare, "Alb") + date.TraduceInvers(ttDenCuloare, "White"), "AlbWhite");
    limba.SetLangASCIIName("English", {});
    EXPECT_EQ(date.Traduce(ttDenCuloare, "Alb"), "White");
}

TEST_F(Traducere, TextsDeclaredByScripts) {
    TNVTrsEngineV2 limba(Limbi);
    const QStringList script = {"  trstext_a: string = 'it''s';",
                                "x := 'TrsText_A';",
                                "TrsText_A",
                                "TrsText_A = 'open''",
                                "TrsText_B = 'b';",
                                " BEGIN",
                                "TrsText_A='a' + 'b'"};
    QStringList declaratii = script, toate = script;
    limba.TradDate()->TraduceTrsTextScript(declaratii, false);
    limba.TradDate()->TraduceTrsTextScript(toate, true);
    QStringList asteptate = script;
    asteptate[0] = "  trstext_a: string = 'it''s_A';";
    EXPECT_EQ(declaratii, asteptate);
    asteptate.back() = "TrsText_A='it''s_A' + 'b'";
    EXPECT_EQ(toate, asteptate);
}

TEST_F(Traducere, OldTablesBecomeAdditions) {
    QDir(Folder.path()).mkpath("Date X/Translation/English");
    Scrie("Date X/Translation/Add_English.cds", {{{}, "Unu", "", ttNu, "a"}, {"rsDoi", "Doi", "", ttNu, "b"}});
    Scrie("Date X/Translation/English/Vechi.cds", {{{}, "Unu", "One", ttNu, {}},
                                                   {"RSDOI", "Doi", "Two", ttNu, {}},
                                                   {{}, "Trei", "Three", ttMontaj, {}},
                                                   {{}, "Patru", "", ttNu, {}},
                                                   {{}, "Salvează", "Old save", ttNu, {}}});
    TNVTrsEngineV2 limba(Limbi, "English", {}, Date);
    EXPECT_TRUE(limba.OLD_ExistaFolderVechi("English"));
    EXPECT_FALSE(limba.cdsOldTrs_Active());
    limba.FLoadFromOldDBTrs = true;
    limba.SetLangASCIIName("English", Date);
    EXPECT_TRUE(limba.cdsOldTrs_Active());
    EXPECT_EQ(limba.TranslateText("Unu"), "Unu");
    limba.UpgradeTraducereVeche();
    EXPECT_EQ(limba.TranslateText("Unu"), "One");
    EXPECT_EQ(limba.TradDate()->Traduce(ttMontaj, "Trei"), "Three");
    limba.SaveAddTrs();
    EXPECT_EQ(Adaugiri(), QStringList({"|Unu|One|a", "rsDoi|Doi|Two|b", "|Trei|Three|"}));
    limba.DeleteOldTrsFolder("English");
    EXPECT_FALSE(limba.OLD_ExistaFolderVechi("English"));
    EXPECT_EQ(Adaugiri().size(), 3);
}

TEST_F(Traducere, DuplicateKeysAsUsersReadThem) {
    TNVTrsEngineV2 limba(Limbi, "Romana");
    InregistreazaTraducatorMesaj(limba.TraducatorMesaje());
    TKSClientDataSet tabel;
    tabel.FieldDefs().Add("Cod", ftInteger);
    tabel.CreateDataSet();
    tabel.AddIndex("Unic", "Cod", {ixUnique});
    const auto adauga = [&tabel] {
        tabel.Append();
        tabel.Fields(0).SetAsInteger(1);
        tabel.Post();
    };
    adauga();
    QString text;
    try {
        adauga();
    } catch (const Exception& e) {
        text = TextExceptie(&e);
    }
    EXPECT_EQ(text, "Articolul curent este o dublură!");
    EXPECT_EQ(TraduceMesajExceptie("Altceva"), "Altceva");
}

TEST_F(Traducere, ListOfLanguages) {
    Scrie("Limbi/Greek.cds", {});
    EXPECT_EQ(ListaLimbiTraducere(Limbi), QStringList({"English", "Română", "Ελληνικά"}));
    EXPECT_EQ(ListaLimbiTraducere(Limbi + "\\", false), QStringList({"English", "Greek", "Romana"}));
    QFile::remove(Folder.filePath("Limbi/English.cds"));
    EXPECT_EQ(ListaLimbiTraducere(Limbi), QStringList());
}
