// What the tests of the bar optimiser share: results as texts, and an engine whose job is cleared for each test.
#pragma once

#include "design/engine/NVEngine.h"
#include "design/optimisation/bars/OptiProfile.h"
#include "design/reports/tables/DateList.h"
#include "tests/design/engine/Tabele.h"
#include "tests/design/support/TestCutting.h"
#include "tests/design/support/TestEngine.h"

#include <gmock/gmock.h>

// "r1500:1400 6000:3000+2900": remnants with an "r"; pieces that the machine does not cut in brackets.
inline QString Layout(const std::vector<TOptimizat>& bars) {
    QStringList texts;
    for (const TOptimizat& bar : bars) {
        QStringList pieces;
        for (const TDeOptimizat& piece : bar.Profile)
            pieces << (piece.ExDebInOpti ? u"[%1]"_s : u"%1"_s).arg(piece.LungTotal);
        texts << (bar.Bara ? u"%1:%2"_s : u"r%1:%2"_s).arg(bar.Lung).arg(pieces.join(u'+'));
    }
    return texts.join(u' ');
}

inline QString LeftOut(const TListaProfile& list) {
    QStringList texts;
    for (const TDeOptimizat& piece : list.ExOpti) texts << u"%1 %2"_s.arg(piece.LungTotal).arg(piece.MotivExOpti);
    return texts.join(u", "_s);
}

// With the few variants that every list gets at least.
inline std::unique_ptr<TOptiProfile> Prepared(TNVEngine& engine, TTipOptimizare kind = toNormalFaraMesaje) {
    auto optimiser = std::make_unique<TOptiProfile>(engine, kind);
    optimiser->FCeas = SteppingClock();
    optimiser->FTimpMaxPerProfilDeOpti = 0;
    optimiser->Initializeaza();
    return optimiser;
}

inline std::unique_ptr<TOptiProfile> Optimised(TNVEngine& engine, TTipOptimizare kind = toNormalFaraMesaje) {
    auto optimiser = Prepared(engine, kind);
    optimiser->swOptiPtConsum() ? optimiser->OptimizeazaPentruConsum() : optimiser->Optimizeaza();
    return optimiser;
}

class TBarsTest : public testing::Test {
protected:
    TBarsTest() { ClearCuttingJob(Engine); }
    ~TBarsTest() override { ClearCuttingJob(Engine); }

    TNVEngine& Engine = SharedEngine();
    TDateList& Tables = *Engine.DateList();
};
