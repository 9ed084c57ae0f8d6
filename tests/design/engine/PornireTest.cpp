// The engine's start on a good, a damaged and a missing container, its end, and the services that it gives its parts.
#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/CFUList.h"
#include "design/engine/catalogue/FunctiiDateProd.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/engine/Tabele.h"
#include "tests/design/support/TestEngine.h"

#include <QDirIterator>
#include <gtest/gtest.h>

namespace {

// Starts engines on plants that are whole, damaged or outdated and checks what each offers
// afterwards and what it leaves on the disk. A start on bad data must either end with the
// catalogue marked unavailable or raise, and the files of the container must survive it. The later
// tests turn to services that the running engine gives its parts: where messages go, how a row is
// posted and a table saved, and how open orders are found and freed. Whatever a test damages or
// changes is in place before its engine is constructed.
const TTestEngineOptions WithoutLocalDatabase = {.LocalDatabase = false};

// Keeps the whole content of each file under its path, so two snapshots can be compared byte by
// byte. The loop has no step of its own, as next() moves the iterator on.
QMap<QString, QByteArray> FilesBelow(const QString& folder) {
    QMap<QString, QByteArray> files;
    for (QDirIterator it(folder, QDir::Files, QDirIterator::Subdirectories); it.hasNext();) {
        const QString path = it.next();
        files[path] = ReadBytes(path);
    }
    return files;
}

TEST(Pornire, GoodContainerGivesALockedCatalogueWithPasswordsAndTheDealersRows) {
    const TTestPlant plant;
    // Read before the start and compared after the engine has ended, so a write during its
    // shutdown would show up as well.
    const QByteArray archive = ReadBytes(plant.Archive());
    {
        const TTestEngine engine(plant);
        EXPECT_EQ(engine->Log, QStringList());
        EXPECT_TRUE(engine->BazaDateDisponibila() && engine->BazaDeDateBlocata() && engine->ConectatLaServerSQL());
        EXPECT_TRUE(engine->FunctiiDateP()->VersiuneNVInBDEsteOK());
        EXPECT_EQ(engine->NumeContainer(), u"Proba"_s);
        EXPECT_EQ(engine->FunctiiNVBaza(), engine->FunctiiNV());
        EXPECT_TRUE(engine->FunctiiNV()->ParolaCFU().startsWith(u"~`"_s));
        EXPECT_EQ(engine->FunctiiNV()->ParolaExportERP(), u"proba-export"_s);

        TDataSet& glass = engine->TabConsDeb()->cdsTipuriUmplutura;
        // The dealer's units stand under a plus sign, which keeps them apart from the catalogue's
        // own.
        ASSERT_TRUE(glass.FindKey({u"+X1"_s}));
        EXPECT_EQ(Row(glass, u"AditionalGlazing SwPretLaMP CategorieConsum GrosimeDinStraturi"_s),
                  u"X|X|AditionalGlazing|26"_s);
        ASSERT_TRUE(glass.FindKey({u"24 Clar"_s}));
        EXPECT_EQ(Row(glass, u"GrosimeDinStraturi"_s), u"24"_s); // 4 + 16 + 4
        EXPECT_TRUE(engine->TabConsDeb()->cdsScriptPretTermopan.Locate(u"Cod"_s, u"+D1"_s));

        TDateCreare stamp;
        engine->CompleteazaTDateCreare(stamp);
        EXPECT_EQ(stamp.NumeUtilizator + u' ' + stamp.BazaDeDate + u' ' + stamp.VersiuneNV, u"admin Proba 17.1.89"_s);
    }
    EXPECT_EQ(ReadBytes(plant.Archive()), archive);
}

TEST(Pornire, DamagedOrMissingContainerLeavesTheCatalogueUnavailableAndDeletesNothing) {
    struct TCase {
        const char* Name;
        std::function<void(const TTestPlant&)> Damage;
        QString Message; // how the only one begins; empty: there is none
    };
    const TCase cases[] = {
        {"one byte changed",
         [](const TTestPlant& plant) {
             QByteArray bytes = ReadBytes(plant.Archive());
             // XOR with a value other than zero is sure to change the byte and leaves the length
             // of the file alone, so only a check of the content can notice the damage.
             bytes[bytes.indexOf("S60Profile.cds") + 1000] ^= 0x55; // within its packed data
             WriteBytes(plant.Archive(), bytes);
         },
         {}},
        {"no archive at all", [](const TTestPlant& plant) { WriteBytes(plant.Archive(), "just a text"); },
         u"Baza de date \"Proba.nv17b\" nu este o bază de date Nilvo validă!"_s},
        {"cut short", [](const TTestPlant& plant) { QFile::resize(plant.Archive(), 5000); },
         u"Baza de date \"Proba.nv17b\""_s},
        {"missing folder",
         [](const TTestPlant& plant) { QDir(plant.Root() + u"Date Proba"_s).removeRecursively(); },
         {}},
    };
    for (const TCase& c : cases) {
        SCOPED_TRACE(c.Name);
        const TTestPlant plant;
        c.Damage(plant);
        // Taken after the damage, so that a difference later on can only come from the engine.
        const auto before = FilesBelow(plant.Root());
        {
            const TTestEngine engine(plant);
            EXPECT_FALSE(engine->BazaDateDisponibila() || engine->BazaDeDateBlocata());
            EXPECT_FALSE(engine->TabConsDeb() || engine->FunctiiNV()->cdsAdausuri());
            // The table of markups is null here, so the search has to raise a proper error instead
            // of reaching for it.
            EXPECT_THROW(engine->FunctiiNV()->CautaAdaus(u"Standard"_s, u"Sigma 60"_s), EDoNotSendException);
            ASSERT_EQ(engine->Log.size(), c.Message.isEmpty() ? 0 : 1) << engine->Log.join(u'\n').toStdString();
            // For an empty log, value(0) gives an empty text, which begins with the empty message
            // of such a case. Plain indexing would go out of range.
            EXPECT_TRUE(engine->Log.value(0).startsWith(c.Message));
        }
        const auto after = FilesBelow(plant.Root());
        // Walks the earlier files only, so new ones are allowed. Outside the "Date" folders a file
        // may change but not vanish; inside them it must keep its bytes.
        for (const QString& file : before.keys()) {
            EXPECT_TRUE(after.contains(file)) << file.toStdString();
            if (file.contains(u"/Date "_s)) {
                EXPECT_EQ(after[file], before[file]) << file.toStdString();
            }
        }
    }
}

TEST(Pornire, WithoutADatabaseThereAreNeitherCacheNorSettings) {
    const TTestPlant plant;
    TNVTrsEngineV2 translation(plant.Programs() + u"Translation"_s, u"Romana"_s);
    // The first false asks for an engine without a database. The cache, the settings and the local
    // settings then remain null, so code that may run in such an engine has to check them.
    const TNVEngine engine(translation, nullptr, nullptr, DeterminaCaiNV(u"Date Proba"_s, plant.Root()), false, true);
    EXPECT_FALSE(engine.SetariNV() || engine.VarNV()->FccDateCache || engine.VarNV()->SetariLocale);
    EXPECT_FALSE(engine.BazaDateDisponibila() || engine.ConectatLaServerSQL());
    // The codes of the openings must work even so, as they depend on no table.
    EXPECT_EQ(engine.FunctiiNV()->CodDeschidere_RO(mdOD), u"OD"_s);
}

TEST(Pornire, AFailingStartRaisesAndLetsGoOfTheTranslation) {
    const TTestPlant plant;
    // Without its Denumire column the glass table can still be read, but the start cannot work
    // with it.
    plant.ChangeTable(u"TipuriUmplutura.cds"_s,
                      [](TKSClientDataSet& glass) { StergeCampDinCDS(glass, u"Denumire"_s); });
    // Lives outside the engine and outlasts it, which is why a reference left behind by the failed
    // start would do harm.
    TNVTrsEngineV2 translation(plant.Programs() + u"Translation"_s);
    const TCaiNilvo paths = DeterminaCaiNV(u"Date Proba"_s, plant.Root());
    // When a constructor throws, the destructor of that object does not run. The translation
    // therefore has to be released on the way out of the constructor and not only in the engine's
    // destructor.
    EXPECT_THROW(TNVEngine(translation, nullptr, nullptr, paths, true, true), EDatabaseError);
    translation.SetLangASCIIName(u"English"_s, paths.sDatePath); // must not reach for the engine's cache
    EXPECT_EQ(translation.LangASCIIName(), u"English"_s);
}

TEST(Pornire, OldLocalSettingsAreUpgradedOnceAndDamagedOnesPutAside) {
    const TTestPlant plant;
    const QString file = plant.Root() + u"SetariLocale.cds"_s;
    // The old layout has narrower fields and no ValAnsiStr. The letter ă in the value shows
    // whether the text survives the move to the wider type.
    Table(u"Categorie W50, Denumire W50, ValStr W200, ValInt I, ValFloat F, ValBool A1"_s, {u"Cat|Nume|păstrat"_s})
        ->SaveToFile(file);
    // The engine is a temporary that ends with this statement, so the file is read below only
    // after its shutdown.
    EXPECT_EQ(TTestEngine(plant, WithoutLocalDatabase)->VarNV()->SetariLocale->ReadValStr(u"Cat"_s, u"Nume"_s),
              u"păstrat"_s);
    TKSClientDataSet upgraded;
    upgraded.LoadFromFile(file);
    EXPECT_EQ(upgraded.FieldByName(u"Categorie"_s).Size(), 100);
    EXPECT_EQ(upgraded.FieldByName(u"ValStr"_s).DataType(), ftWideMemo);
    EXPECT_EQ(upgraded.FieldByName(u"ValAnsiStr"_s).DataType(), ftMemo);

    WriteBytes(file, "damaged");
    const TTestEngine engine(plant, WithoutLocalDatabase);
    ASSERT_EQ(engine->Log.size(), 1);
    EXPECT_TRUE(engine->Log[0].startsWith(u"Fișierul \"SetariLocale.cds\" este corupt!"_s));
    EXPECT_TRUE(engine->VarNV()->SetariLocale->FswInitializat);
    // The damaged file is kept under another name with its bytes unchanged, while the engine goes
    // on with fresh settings that count as initialised.
    EXPECT_EQ(ReadBytes(file + u".defect"_s), "damaged");
}

TEST(Motor, MessagesGoToTheLogTheHandlerOrTheDialogAndOnlyADialogAnswers) {
    const TTestEngine engine(WithoutLocalDatabase);
    QStringList shown, handled;
    // The dialog is set for the whole class and not for this engine. The lambda refers to a local
    // list, so it has to be taken away again before the test ends.
    TNVEngine::SetArataDialog([&](const QString& text, TMsgDlgType, TMsgDlgButtons) {
        shown << text;
        return mrYes;
    });
    const auto ask = [&](const QString& text) { return engine->MessageDlg(text, mtConfirmation, {mbYes, mbNo}); };
    engine->ExternalShowMessage = [&](const QString& text) { handled << text; };
    engine->ShowMessage(u"1"_s);
    // While the log is on, it takes the message before the handler does. Nobody can answer there,
    // so a question comes back as not confirmed.
    EXPECT_FALSE(ask(u"2"_s));
    engine->SetLogShowMessage(false);
    // With the log off, the handler gets the question. It returns nothing, so the answer is again
    // no.
    EXPECT_FALSE(ask(u"3"_s));
    engine->ExternalShowMessage = {};
    // Only with neither log nor handler does the dialog appear, and its mrYes becomes true.
    EXPECT_TRUE(ask(u"4"_s));
    TNVEngine::SetArataDialog({});
    EXPECT_EQ(engine->Log.join(u' ') + u'/' + handled.join(u' ') + u'/' + shown.join(u' '), u"1 2/3/4"_s);
    engine->SetLogShowMessage(true);
    // Switching the log on again empties it: "1" and "2" were still there a moment ago.
    EXPECT_TRUE(engine->Log.isEmpty());

    EXPECT_FALSE(engine->swNVEngineSeInchide());
    engine->SetSwProgramulSeInchideFortat(true);
    // A forced close cannot be taken back. The later false must leave both flags set.
    engine->SetSwProgramulSeInchideFortat(false);
    EXPECT_TRUE(engine->swNVEngineSeInchideFortat() && engine->swNVEngineSeInchide());
}

TEST(Motor, PostingTellsOfDuplicatesAndSavingNeedsAFile) {
    TNVEngine& engine = SharedEngine();
    const auto table = Table(u"Cod W5"_s, {u"A"_s});
    engine.FunctiiNV()->SeteazaIndexUnicCDS(*table, u"Cod"_s, {});
    EXPECT_TRUE(engine.ExecutaPostOK(*table, true));
    table->Append();
    ScrieCampText(*table, u"Cod"_s, u"A"_s);
    EXPECT_FALSE(engine.ExecutaPostOK(*table, false));
    // The duplicate is still pending, so the call has to stop before it saves. Had it gone on, the
    // missing file name would have raised, as it does below. The two refused attempts together
    // leave a single message.
    engine.ApplyUpdatesCDS(*table);
    EXPECT_EQ(engine.Log, QStringList{u"Articolul curent este o dublură!"_s});

    // The refused row is still being edited, so it can be corrected in place instead of being
    // entered again.
    ScrieCampText(*table, u"Cod"_s, u"B"_s);
    // The row is valid now, but the table has no file name yet, and that must raise rather than
    // lose the data silently.
    EXPECT_THROW(engine.ApplyUpdatesCDS(*table), Exception);
    const QTemporaryDir folder;
    table->SetFileName(folder.filePath(u"t.cds"_s));
    engine.ApplyUpdatesCDS(*table);
    TKSClientDataSet saved;
    saved.LoadFromFile(table->FileName());
    EXPECT_EQ(Rows(saved, u"Cod"_s), u"A B"_s);
}

TEST(Motor, OpenOrdersAreFoundAndFreedByTheirOffer) {
    TCFUList orders;
    // Add takes over the order and returns its index, through which the offer's id is then set.
    // Two orders share the id A.
    for (const QString& id : {u"A"_s, u"B"_s, u"A"_s})
        orders.GetItem(orders.Add(std::make_unique<TComandaCFU>(&SharedEngine())))->FIDUnicOferta = id;
    // Of several orders with the same id, the first one is found.
    EXPECT_EQ(orders.IndexOf(orders.DupaIDUnicOf(u"A"_s)), 0);
    // The id that is passed in belongs to an order that this very call frees. The function must
    // not rely on that text once the order is gone. Both orders of A have to go, not just the
    // first.
    orders.DeleteIDUnicOfAndFree(orders.GetItem(2)->FIDUnicOferta);
    ASSERT_EQ(orders.Count(), 1);
    EXPECT_THROW(orders.Delete(1), EArgumentOutOfRangeException);
    // Delete hands the removed order back, so its id can still be read here.
    EXPECT_EQ(orders.Delete(0)->FIDUnicOferta, u"B"_s);
}

} // namespace
