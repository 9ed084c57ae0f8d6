// A real design engine for tests: on the sample plant's files in a temporary folder, with its local database on SQLite.
#pragma once

#include "design/engine/NVEngine.h"
#include "platform/base/Literals.h"

#include <QTemporaryDir>

class TKSClientDataSet;

// The files of the sample plant, in a folder of their own that goes with the object. Tests may change them before they
// start an engine.
class TTestPlant {
public:
    TTestPlant();

    QString Root() const;     // the data root, ending in "/"
    QString Programs() const; // what stands beside the programs, ending in "/"
    QString Archive() const;  // the file of the container "Proba"

    // Changes a table of the container for the engines that start afterwards: ChangeTable(u"S60Profile.cds"_s, ...).
    void ChangeTable(const QString& file, const std::function<void(TKSClientDataSet&)>& change) const;

private:
    QTemporaryDir FFolder;
};

struct TTestEngineOptions {
    QString Container = u"Proba"_s;
    QString Language = u"Romana"_s;
    QString User = u"admin"_s;
    bool LocalDatabase = true; // TDateLoc is handed over and connected
};

// An engine started as the exporter starts it, in log mode, without a production database. Orders go before it does.
class TTestEngine {
public:
    explicit TTestEngine(const TTestEngineOptions& options = {});                 // on a fresh plant of its own
    TTestEngine(const TTestPlant& plant, const TTestEngineOptions& options = {}); // the plant outlives the engine
    ~TTestEngine();

    TNVEngine* get() const { return FEngine.get(); }
    TNVEngine* operator->() const { return get(); }
    TNVEngine& operator*() const { return *FEngine; }
    const TTestPlant& Plant() const { return *FPlant; }

private:
    void Start(const TTestEngineOptions& options);

    std::unique_ptr<TTestPlant> FOwnPlant;
    const TTestPlant* FPlant;
    std::unique_ptr<TNVTrsEngineV2> FTranslation;
    std::unique_ptr<TNVEngine> FEngine;
};

// The engine that all tests of a program share, for those that leave catalogue, settings and database as they find them.
// Its log and message trees are empty at the start of each test.
TNVEngine& SharedEngine();
