// Makes the sample plant in a temporary folder and starts engines on it.
#include "tests/design/support/TestEngine.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsEngineV2.h"
#include "design/definitions/engine/FrazeInstalare.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "design/localdb/DateLoc.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Check.h"
#include "platform/settings/MemIniFile.h"
#include "samples/PlantFiles.h"

#include <QCoreApplication>
#include <gtest/gtest.h>

// Creates the files of a plant in a temporary folder, lets tests change its tables, and starts
// engines on it. A plant must be complete, with its changes made, before TTestEngine reads it in
// Start. An engine either owns its plant or borrows one. SharedEngine keeps a single engine for
// the whole program and clears its messages between tests.
TTestPlant::TTestPlant() {
    NV_CHECK(FFolder.isValid());
    MakePlantFiles(Root(), Programs());
    const TMemIniFile phrases(Programs() + u"Fraze.ini"_s);
    for (const QString& name : phrases.ReadSection(u"Fraze"_s))
        SetFrazaInstalare(name, phrases.ReadString(u"Fraze"_s, name, {}));
}

QString TTestPlant::Root() const { return FFolder.path() + u"/Nilvo/"_s; }
QString TTestPlant::Programs() const { return FFolder.path() + u"/Programe/"_s; }
QString TTestPlant::Archive() const { return Root() + u"Date Proba/Proba.nv17b"_s; }

void TTestPlant::ChangeTable(const QString& file, const std::function<void(TKSClientDataSet&)>& change) const {
    TFolderCache container(Root() + u"Date Proba/"_s, nullptr, Root(), u"Proba"_s);
    // The archive has to open with the program's own major version; any other result stops the
    // test here.
    NV_CHECK(container.SetArhivaNVFile(u"Proba.nv17b"_s, quint8(VersiuneProgram().Major)).Rezultat == raDeschisa);
    TKSClientDataSet table;
    container.OpenTable(table, file);
    change(table);
    // The table goes back into the container before the archive is saved, or the saved archive
    // would lack the change.
    container.SaveTable(table);
    container.ArhivaNV_SaveMemoryArchive();
}

// FOwnPlant is declared before FPlant, so it is already made when its address is taken.
TTestEngine::TTestEngine(const TTestEngineOptions& options)
    : FOwnPlant(std::make_unique<TTestPlant>()), FPlant(FOwnPlant.get()) {
    Start(options);
}

// FOwnPlant stays empty here, so the files are left to the caller's plant.
TTestEngine::TTestEngine(const TTestPlant& plant, const TTestEngineOptions& options) : FPlant(&plant) {
    Start(options);
}

// Members go in reverse order of declaration: the engine first, then the translation that it
// refers to, and an own plant with its folder last.
TTestEngine::~TTestEngine() = default;

void TTestEngine::Start(const TTestEngineOptions& options) {
    TCaiNilvo paths = DeterminaCaiNV(u"Date "_s + options.Container, FPlant->Root());
    paths.sAppExePath = FPlant->Programs();
    // The translation is made first because the engine is constructed with a reference to it.
    FTranslation = std::make_unique<TNVTrsEngineV2>(FPlant->Programs() + u"Translation"_s, options.Language);
    FEngine = std::make_unique<TNVEngine>(*FTranslation, nullptr, nullptr, paths, true, true);
    // Both objects are handed to the engine before they are set up with it, and DateLoc is
    // connected before DateList is initialised. Without this option neither is handed over.
    if (options.LocalDatabase) {
        FEngine->SetDateLoc(std::make_unique<TDateLoc>());
        FEngine->DateLoc()->Conecteaza(*FEngine);
        FEngine->SetDateList(std::make_unique<TDateList>());
        FEngine->DateList()->InitializariLaCreare(*FEngine);
    }
    FEngine->VarNV()->sUserName = options.User;
}

// The engine is made on the first call and then reused.
TNVEngine& SharedEngine() {
    static std::unique_ptr<TTestEngine> engine;
    static const testing::TestInfo* servedTest = nullptr;
    if (!engine) {
        engine = std::make_unique<TTestEngine>();
        qAddPostRoutine([] { engine.reset(); }); // while the application object still exists
    }
    // Remembers the test that was served last, so only the first call within a test clears the log
    // and messages. Later calls in the same test keep what has been gathered since.
    if (const auto* test = testing::UnitTest::GetInstance()->current_test_info();
        std::exchange(servedTest, test) != test) {
        (*engine)->Log.clear();
        (*engine)->VarNV()->ClearMesaje();
    }
    return **engine;
}
