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

// Builds a small translation tree in a temporary folder and runs the language engine on it. Limbi
// holds one table per language, while Date X stands for a container with its own additions in
// Translation/Add_English.cds. Texts are Romanian at the source: the engine looks them up by name
// or by text, lets the additions override the language table, and returns the original where
// nothing fits. Unknown texts can be collected in memory and reach the additions when SaveAddTrs()
// is called. Tests therefore write the tables first, then create the engine or set its language,
// and read the saved additions back from disk.
class Traducere : public testing::Test {
protected:
    Traducere() {
        QDir(Folder.path()).mkpath(u"Limbi"_s);
        QDir(Folder.path()).mkpath(u"Date X/Translation"_s);
        Scrie(u"Limbi/Romana.cds"_s, {});
        // Rows give name, Romanian text, translation, category and origin. "Salvează" occurs with
        // and without a name, "Alb" in three categories, and "Stejar" once with an empty
        // translation, so that the tests can see which row wins.
        Scrie(u"Limbi/English.cds"_s, {{{}, u"Salvează"_s, u"Save"_s, ttNu, {}},
                                       {{}, u"Renunță"_s, u"Cancel"_s, ttNu, {}},
                                       {u"rsError"_s, u"Eroare"_s, u"Error"_s, ttNu, {}},
                                       {u"rsNC_Cod"_s, u"Cod"_s, u"Code"_s, ttNu, {}},
                                       {u"FormaX.Titlu"_s, u"Salvează"_s, u"Save order"_s, ttNu, {}},
                                       {u"ReportsNames_Oferta"_s, u"Oferta"_s, u"Offer"_s, ttNu, {}},
                                       {u"TrsText_A"_s, u"a"_s, u"it's\nA"_s, ttNu, {}},
                                       {{}, u"Alb"_s, u"White profile"_s, ttCuloriProfile, {}},
                                       {{}, u"Alb"_s, u"White"_s, ttDenCuloare, {}},
                                       {{}, u"Alb"_s, u"White rod"_s, ttCuloriSprosuri, {}},
                                       {{}, u"Nuc"_s, u"Walnut"_s, ttDenCuloare, {}},
                                       {{}, u"Stejar"_s, u""_s, ttTermopan, {}},
                                       {{}, u"Stejar"_s, u"Oak"_s, ttDenCuloare, {}}});
    }
    // The registered translator is not tied to the engine that supplied it, so it is taken back
    // before the next test.
    ~Traducere() override { InregistreazaTraducatorMesaj({}); }

    // Creates the five fields in the order in which Fields(0) to Fields(4) are used here and in
    // Adaugiri(), and saves straight to disk without a cache.
    void Scrie(const QString& fisier, const TRanduri& randuri) {
        TKSClientDataSet tabel;
        tabel.FieldDefs().Add(u"Nume"_s, ftWideString, 150);
        tabel.FieldDefs().Add(u"Text"_s, ftWideMemo);
        tabel.FieldDefs().Add(u"Traducere"_s, ftWideMemo);
        tabel.FieldDefs().Add(u"Categorie"_s, ftInteger);
        tabel.FieldDefs().Add(u"Origine"_s, ftWideString, 100);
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
        // Loads the file anew, so the list shows saved rows and none that an engine still holds in
        // memory. The category is left out.
        tabel.LoadFromFile(Folder.filePath(u"Date X/Translation/Add_English.cds"_s));
        QStringList randuri;
        for (tabel.First(); !tabel.Eof(); tabel.Next())
            randuri.push_back(QStringList({tabel.Fields(0).AsString(), tabel.Fields(1).AsString(),
                                           tabel.Fields(2).AsString(), tabel.Fields(4).AsString()})
                                  .join('|'));
        return randuri;
    }

    QTemporaryDir Folder;
    // Initialized from Folder, which has to be declared before it.
    const QString Limbi = Folder.filePath(u"Limbi"_s);
    const QString Date = Folder.filePath(u"Date X"_s) + u"\\"_s;
};

// Remembers the texts with which it was made.
struct TFormular : ITexteFormular {
    QString Titlu, Buton, Sfat;
    QString NumeFormular() const override { return u"FormaX"_s; }
    // The engine passes in the translating function; the form hands it each text's name with the
    // Romanian original and stores the answer.
    void ParcurgeTexte(const TTraduce& traduce) override {
        Titlu = traduce(u"Titlu"_s, u"Salvează"_s);
        Buton = traduce(u"Buton"_s, u"Salvează"_s);
        Sfat = traduce(u"Buton.Hint"_s, u"Necunoscut"_s);
    }
    QStringList Texte() const { return {Titlu, Buton, Sfat}; }
};

} // namespace

TEST_F(Traducere, TextsFollowTheLanguageAndComeBack) {
    TNVTrsEngineV2 limba(Limbi, u""_s);
    TFormular formular;
    // A reference, not a copy: the string must change in place when the language does, because
    // code may hold on to it.
    const QString& eroare = limba.TS()->rsError;
    const auto texte = [&] {
        QString alte;
        // The callback copies the title into alte. That this equals the new title in each language
        // shows that it runs after the form's texts were set.
        limba.TranslateForm(formular, [&] { alte = formular.Titlu; });
        return QStringList({eroare, limba.TS()->FTrsFN->TranslateFieldName(u"Cod"_s), limba.TranslateText(u"Renunță"_s),
                            limba.TranslateReportName(u"Oferta"_s, false), alte}) +
               formular.Texte();
    };
    const QStringList romana = {u"Eroare"_s,   u"Cod"_s,      u"Renunță"_s,  u"Oferta"_s,
                                u"Salvează"_s, u"Salvează"_s, u"Salvează"_s, u"Necunoscut"_s};
    EXPECT_EQ(texte(), romana);
    limba.SetLangUnicodeName(u"English"_s);
    // The title has a row of its own under "FormaX.Titlu" and gives "Save order". The button has
    // none and falls back to the plain text, "Save". The hint is unknown and stays Romanian.
    EXPECT_EQ(texte(), QStringList({u"Error"_s, u"Code"_s, u"Cancel"_s, u"Offer"_s, u"Save order"_s, u"Save order"_s,
                                    u"Save"_s, u"Necunoscut"_s}));
    // The language can be set by its own spelling, while LangASCIIName() gives the name used for
    // the table file.
    limba.SetLangUnicodeName(u"Română"_s);
    EXPECT_EQ(limba.LangASCIIName(), "Romana");
    EXPECT_EQ(limba.GetLangUnicodeName(), "Română");
    EXPECT_EQ(texte(), romana);
}

TEST_F(Traducere, AdditionsOfTheContainerWin) {
    // Written before the engine exists, which reads it on construction. The empty translation of
    // "Renunță" must not hide "Cancel" from the language table.
    Scrie(u"Date X/Translation/Add_English.cds"_s, {{{}, u"Salvează"_s, u"Store"_s, ttNu, {}},
                                                    {{}, u"Renunță"_s, u""_s, ttNu, {}},
                                                    {u"rsError"_s, u"Eroare"_s, u"Failure"_s, ttNu, {}},
                                                    {{}, u"Nuc"_s, u"Nut"_s, ttDenCuloare, {}}});
    TNVTrsEngineV2 limba(Limbi, u"English"_s, {}, Date);
    EXPECT_EQ(limba.TranslateText(u"Salvează"_s), "Store");
    EXPECT_EQ(limba.TranslateText(u"Renunță"_s), "Cancel");
    EXPECT_EQ(limba.TS()->rsError, "Failure");
    EXPECT_EQ(limba.TradDate()->Traduce(ttDenCuloare, u"Nuc"_s), "Nut");

    QDir(Folder.path()).mkpath(u"Date Y"_s);
    // A container without additions: with its cache set, the plain language table answers again.
    TFolderCache alta(Folder.filePath(u"Date Y"_s), nullptr, Folder.path(), u"Y"_s);
    limba.SetDateCache(&alta);
    EXPECT_EQ(limba.TS()->rsError, "Error");
    // Without a cache the engine returns to the additions of its own container. This also detaches
    // alta, which is destroyed before limba.
    limba.SetDateCache(nullptr);
    EXPECT_EQ(limba.TS()->rsError, "Failure");
}

TEST_F(Traducere, UnknownTextsAreCollectedOnceForTheTranslators) {
    TNVTrsEngineV2 limba(Limbi, u"English"_s, {}, Date);
    EXPECT_TRUE(limba.cdsAddTrs_Active());
    // The second turn repeats the same texts and must add nothing.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(limba.TranslateText(u"Geam nou"_s, true, u"oferta.fr3"_s), "Geam nou");
        EXPECT_EQ(limba.TranslateReportName(u"Consum"_s, true), "Consum");
        // From here on nothing is collected: a known text, a known name in other case, an empty
        // text, and a name of 151 characters where the field holds 150.
        limba.TranslateText(u"Salvează"_s, true);
        limba.TranslateVarText(u"RSERROR"_s, u"Eroare"_s, true);
        limba.TranslateText(u""_s, true);
        limba.TranslateVarText(QString(151, 'x'), u"Nume prea lung"_s, true);
    }
    // "Geam nou" and the report name "Consum", once each.
    EXPECT_EQ(limba.cdsAddTrs_ChangeCount(), 2);

    // Created before limba saves, so it does not know limba's rows and regards "Geam nou" as new
    // as well.
    TNVTrsEngineV2 alta(Limbi, u"English"_s, {}, Date); // another program adds to the same table
    alta.TranslateText(u"Geam nou"_s, true, u"alt.fr3"_s);
    alta.TranslateText(u"Rigla"_s, true, u"alt.fr3"_s);
    limba.SaveAddTrs();
    // The second save has to merge with what limba has just written. "Geam nou" stays a single row
    // with the origin of the first save, and "Rigla" is added.
    alta.SaveAddTrs();
    EXPECT_EQ(limba.cdsAddTrs_ChangeCount() + alta.cdsAddTrs_ChangeCount(), 0);
    EXPECT_EQ(Adaugiri(), QStringList({u"|Geam nou||oferta.fr3"_s, u"ReportsNames_Consum|Consum||Reports list"_s,
                                       u"|Rigla||alt.fr3"_s}));

    // Romanian is the source language and has no additions table, so unknown texts are not
    // collected.
    limba.SetLangASCIIName(u"Romana"_s, Date);
    limba.TranslateText(u"Altceva"_s, true);
    EXPECT_FALSE(limba.cdsAddTrs_Active());
    EXPECT_EQ(limba.cdsAddTrs_ChangeCount(), 0);
    limba.SaveAddTrs(); // nothing to do
}

// Sessions of a server and other programs collect texts into the same table at the same time.
TEST_F(Traducere, AdditionsOfManySessionsAllStay) {
    // The archive must exist before the second turn, in which the sessions are told to use it; the
    // first turn passes an empty archive name.
    ArhivaNVNoua(Folder.filePath(u"Date X/A.nv17b"_s), 17)->Salveaza();
    for (const QString arhiva : {"", "A.nv17b"}) {
        constexpr int sesiuni = 4, texte = 4;
        const auto limba = [&] {
            return std::make_unique<TNVTrsEngineV2>(Limbi, "English", QString(), Date, "X", arhiva, 17);
        };
        std::vector<std::jthread> fire;
        // Each thread takes its own copy of s, as the loop goes on changing the variable while the
        // threads run.
        for (int s = 0; s < sesiuni; ++s)
            fire.emplace_back([&, s] {
                const auto sesiune = limba();
                for (int t = 0; t < texte; ++t) {
                    sesiune->TranslateText(u"Text %1 %2"_s.arg(s).arg(t), true);
                    // Saving after each text, not once at the end, makes the sessions meet at the
                    // table as often as possible.
                    sesiune->SaveAddTrs();
                }
            });
        // Destroying a jthread joins it, so all sessions have finished before the result is read.
        fire.clear();
        const auto noua = limba();
        for (int s = 0; s < sesiuni; ++s)
            for (int t = 0; t < texte; ++t) noua->TranslateText(u"Text %1 %2"_s.arg(s).arg(t), true);
        // A new session asks for all 16 texts. A lost one would be unknown and be collected again,
        // so 0 means that none is missing.
        EXPECT_EQ(noua->cdsAddTrs_ChangeCount(), 0) << qPrintable(arhiva);
    }
    // 4 sessions with 4 texts each; more rows would mean that a text was stored twice.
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
    // With both tables unreadable the engine must still start and return each text as it was
    // given.
    strica(u"Limbi/English.cds"_s);
    strica(u"Date X/Translation/Add_English.cds"_s);
    TNVTrsEngineV2 limba(Limbi, u"English"_s, {}, Date);
    EXPECT_EQ(limba.TranslateText(u"Salvează"_s, true), "Salvează");
    EXPECT_EQ(limba.TS()->rsError, "Eroare");
    EXPECT_FALSE(limba.cdsAddTrs_Active()); // what can still be saved of the file is not written over

    QDir(Folder.filePath(u"Date X/Translation"_s)).removeRecursively();
    // A file now takes the name of the folder. Loading finds no additions and starts an empty
    // table, and the trouble appears when saving.
    strica(u"Date X/Translation"_s); // no folder can be made there
    limba.SetLangASCIIName(u"English"_s, Date);
    EXPECT_TRUE(limba.cdsAddTrs_Active());
    limba.TranslateText(u"Salvează"_s, true);
    EXPECT_THROW(limba.SaveAddTrs(), Exception);
    // The failed save keeps the collected text, so that it can be tried again.
    EXPECT_EQ(limba.cdsAddTrs_ChangeCount(), 1);
}

TEST_F(Traducere, LanguageNamesNeverLeadOutOfTheirFolders) {
    // The folder that a careless deletion would take along: "." or an empty name, appended to the
    // path, would mean Translation itself.
    QDir(Folder.path()).mkpath(u"Date X/Translation/English"_s);
    TNVTrsEngineV2 limba(Limbi, u"English"_s, {}, Date);
    for (const char* nume : {"..\\Limbi\\English", "../Limbi/English", "/etc", "C:English", ".", "..", ""}) {
        limba.SetLangASCIIName(nume, Date);
        // A refused name does not leave the previous language in place but selects Romanian.
        EXPECT_EQ(limba.LangASCIIName(), "Romana") << nume;
        EXPECT_FALSE(limba.OLD_ExistaFolderVechi(nume)) << nume;
        limba.DeleteOldTrsFolder(nume);
    }
    EXPECT_TRUE(QDir(Folder.filePath(u"Date X/Translation/English"_s)).exists());
}

TEST_F(Traducere, CatalogueTexts) {
    TNVTrsEngineV2 limba(Limbi);
    TTraducereDate& date = *limba.TradDate();
    EXPECT_EQ(date.Traduce(ttDenCuloare, u"Alb"_s), "White");
    // Catalogue texts are matched with their case; "alb" has no row and comes back unchanged.
    EXPECT_EQ(date.Traduce(ttDenCuloare, u"alb"_s), "alb");
    // ttNu marks interface texts. "Salvează" has such a row, but the catalogue lookup does not use
    // it.
    EXPECT_EQ(date.Traduce(ttNu, u"Salvează"_s), "Salvează");
    // Both categories have a row for "Alb", and the one of ttCuloriSprosuri is used.
    EXPECT_EQ(date.TraduceBazaDeDate({ttDenCuloare, ttCuloriSprosuri}, u"Alb"_s), "White rod");
    EXPECT_EQ(date.TraduceGenerala(u"Alb"_s), "White profile");
    // The ttTermopan row has an empty translation and is passed over in favour of "Oak".
    EXPECT_EQ(date.TraduceGenerala(u"Stejar"_s), "Oak");
    EXPECT_EQ(date.TraduceGenerala(u"Salvează"_s), "Salvează");
    EXPECT_EQ(date.TraduceInvers(ttDenCuloare, u"White"_s), "Alb");
    // "White rod" belongs to another category, so the reverse lookup returns it as it came.
    EXPECT_EQ(date.TraduceInvers(ttDenCuloare, u"White rod"_s), "White rod");
    EXPECT_EQ(date.TraduceInvers(ttDenCuloare, u"Alb"_s), "Alb");

    const QString linii = u"Alb, Nuc ,x,\r\n Nuc\n,"_s;
    // Without further arguments the whole string is looked up as one text, and no row matches it.
    EXPECT_EQ(date.TraduceBazaDeDate({ttDenCuloare}, linii), linii);
    // Now each line is looked up without its surrounding blanks: " Nuc" becomes " Walnut", while
    // the first line as a whole has no row. Blanks and both kinds of line break stay.
    EXPECT_EQ(date.TraduceBazaDeDate({ttDenCuloare}, linii, true), "Alb, Nuc ,x,\r\n Walnut\n,");
    // With the last argument the parts between commas are looked up too, so the first line gives
    // "White" and "Walnut"; "x" and the empty parts remain.
    EXPECT_EQ(date.TraduceBazaDeDate({ttDenCuloare}, linii, true, true), "White, Walnut ,x,\r\n Walnut\n,");

    TStringList lista{u"Nuc"_s, u"Alb"_s};
    date.TraduceBazaDeDate({ttDenCuloare}, lista);
    EXPECT_EQ(lista.ToQStringList(), QStringList({u"Walnut"_s, u"White"_s}));

    date.InchideTabelTraducereBazaDeDate();
    // With the tables closed both directions return what they were given, "Alb" and "White",
    // joined here into one string.
    EXPECT_EQ(date.Traduce(ttDenCuloare, u"Alb"_s) + date.TraduceInvers(ttDenCuloare, u"White"_s), "AlbWhite");
    // Setting the language loads the tables again, even when it is the language already in use.
    limba.SetLangASCIIName(u"English"_s, {});
    EXPECT_EQ(date.Traduce(ttDenCuloare, u"Alb"_s), "White");
}

TEST_F(Traducere, TextsDeclaredByScripts) {
    TNVTrsEngineV2 limba(Limbi);
    // The first line is a declaration, with its name in other case. The next ones must stay as
    // they are: the name inside a string, the name without a value, a literal whose doubled quote
    // leaves it open, and a name without a translation. BEGIN ends the declarations, so the last
    // line changes only when the whole script is asked for.
    const QStringList script = {u"  trstext_a: string = 'it''s';"_s,
                                u"x := 'TrsText_A';"_s,
                                u"TrsText_A"_s,
                                u"TrsText_A = 'open''"_s,
                                u"TrsText_B = 'b';"_s,
                                u" BEGIN"_s,
                                u"TrsText_A='a' + 'b'"_s};
    QStringList declaratii = script, toate = script;
    limba.TradDate()->TraduceTrsTextScript(declaratii, false);
    limba.TradDate()->TraduceTrsTextScript(toate, true);
    QStringList asteptate = script;
    // The translation is "it's\nA". In the script's literal the quote is doubled and the line
    // break becomes "_".
    asteptate[0] = u"  trstext_a: string = 'it''s_A';"_s;
    EXPECT_EQ(declaratii, asteptate);
    // The first literal is replaced and the rest of the expression stays.
    asteptate.back() = u"TrsText_A='it''s_A' + 'b'"_s;
    EXPECT_EQ(toate, asteptate);
}

TEST_F(Traducere, OldTablesBecomeAdditions) {
    QDir(Folder.path()).mkpath(u"Date X/Translation/English"_s);
    // Two collected texts still without translation; their origins "a" and "b" must outlast the
    // upgrade.
    Scrie(u"Date X/Translation/Add_English.cds"_s,
          {{{}, u"Unu"_s, u""_s, ttNu, u"a"_s}, {u"rsDoi"_s, u"Doi"_s, u""_s, ttNu, u"b"_s}});
    // "Unu" and "RSDOI" fill the waiting rows, the latter despite its case. "Trei" is new and gets
    // added. "Patru" has no translation, and "Salvează" is already translated in the language
    // table, so neither is taken over.
    Scrie(u"Date X/Translation/English/Vechi.cds"_s, {{{}, u"Unu"_s, u"One"_s, ttNu, {}},
                                                      {u"RSDOI"_s, u"Doi"_s, u"Two"_s, ttNu, {}},
                                                      {{}, u"Trei"_s, u"Three"_s, ttMontaj, {}},
                                                      {{}, u"Patru"_s, u""_s, ttNu, {}},
                                                      {{}, u"Salvează"_s, u"Old save"_s, ttNu, {}}});
    TNVTrsEngineV2 limba(Limbi, u"English"_s, {}, Date);
    EXPECT_TRUE(limba.OLD_ExistaFolderVechi(u"English"_s));
    EXPECT_FALSE(limba.cdsOldTrs_Active());
    // The flag takes effect when the language is set next; the engine constructed above did not
    // open the old tables.
    limba.FLoadFromOldDBTrs = true;
    limba.SetLangASCIIName(u"English"_s, Date);
    EXPECT_TRUE(limba.cdsOldTrs_Active());
    // Opening the old tables does not change any answer yet; UpgradeTraducereVeche() brings their
    // rows in.
    EXPECT_EQ(limba.TranslateText(u"Unu"_s), "Unu");
    limba.UpgradeTraducereVeche();
    EXPECT_EQ(limba.TranslateText(u"Unu"_s), "One");
    EXPECT_EQ(limba.TradDate()->Traduce(ttMontaj, u"Trei"_s), "Three");
    limba.SaveAddTrs();
    EXPECT_EQ(Adaugiri(), QStringList({u"|Unu|One|a"_s, u"rsDoi|Doi|Two|b"_s, u"|Trei|Three|"_s}));
    // Removes the old folder beside the additions; the three saved rows have to remain.
    limba.DeleteOldTrsFolder(u"English"_s);
    EXPECT_FALSE(limba.OLD_ExistaFolderVechi(u"English"_s));
    EXPECT_EQ(Adaugiri().size(), 3);
}

TEST_F(Traducere, DuplicateKeysAsUsersReadThem) {
    TNVTrsEngineV2 limba(Limbi, u"Romana"_s);
    InregistreazaTraducatorMesaj(limba.TraducatorMesaje());
    TKSClientDataSet tabel;
    tabel.FieldDefs().Add(u"Cod"_s, ftInteger);
    tabel.CreateDataSet();
    // The unique index makes the second row with code 1 fail in adauga().
    tabel.AddIndex(u"Unic"_s, u"Cod"_s, {ixUnique});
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
        // If no exception came, text would stay empty and the comparison below would fail.
        text = TextExceptie(&e);
    }
    EXPECT_EQ(text, "Articolul curent este o dublură!");
    // A message the translator does not know passes through unchanged.
    EXPECT_EQ(TraduceMesajExceptie(u"Altceva"_s), "Altceva");
}

TEST_F(Traducere, ListOfLanguages) {
    Scrie(u"Limbi/Greek.cds"_s, {});
    // Sorted by the names shown, so Greek comes last in its own script but second under its ASCII
    // name below.
    EXPECT_EQ(ListaLimbiTraducere(Limbi), QStringList({u"English"_s, u"Română"_s, u"Ελληνικά"_s}));
    EXPECT_EQ(ListaLimbiTraducere(Limbi + u"\\"_s, false), QStringList({u"English"_s, u"Greek"_s, u"Romana"_s}));
    // Without the English table the list is empty, although the Romanian and Greek ones are still
    // there.
    QFile::remove(Folder.filePath(u"Limbi/English.cds"_s));
    EXPECT_EQ(ListaLimbiTraducere(Limbi), QStringList());
}
