// What the tests of openings and rings share: an order on the sample plant, profiles and bars made by hand.
//
// The sample's dimension lines (total, inner, glass, rebate): frame T60 64, 44, 48, 56; bar B60 38, 18, 22, 30; false
// mullion V60 30, 10, 14, 22; threshold P60 20, 4, 8, 20; sash C60 76, 56, 60 and door sash U60 104, 84, 88, both with a
// lip of 20. Its glass weighs 20 kg per square metre.
#pragma once

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <gtest/gtest.h>

class OpeningTest : public testing::Test {
protected:
    TNVEngine& engine = SharedEngine();
    std::unique_ptr<TComandaCFU> order = NewOrder(engine);

    // Here a sash outside the range of its set is refused.
    bool& forceRange = engine.SetariNV()->SetariDiverse_cbxFortareDomeniuFeronerie;
    const bool rangeWasForced = std::exchange(forceRange, false);
    ~OpeningTest() override { forceRange = rangeWasForced; }

    // Returns the opening that holds the one sash of a new window.
    TOchi& AddSash(double width, double height, TModDeschidere mode = mdOBS) {
        return *PutSash(AddFixedWindow(*order, width, height), width / 2, height / 2, mode).OchiRadacina();
    }

    // A window without a shape, as the oldest orders hold them; its frame is 50 wide.
    std::unique_ptr<TFereastraUsa> Rectangular(double width, double height) {
        TDateFerUsa data = AddFixedWindow(*order).DateFerUsa();
        data.dimX = width;
        data.dimY = height;
        const TProfil frame = Profile(u"Toc"_s, 50, 30, 35);
        return std::make_unique<TFereastraUsa>(data, frame, frame, frame, frame, &engine);
    }

public:
    static TProfil Profile(const QString& kind, double total, double inner, double glass) {
        TProfil profile;
        profile.Cod = profile.TipProfil = profile.TipProfilConsDeb = kind;
        profile.C_Total = total;
        profile.C_Int = inner;
        profile.C_Geam = profile.C_GeamBaza = glass;
        profile.C_Luft = 12;
        return profile;
    }

    // A bar like B60 on the line through two points.
    static TImpartLat Bar(TKSPointD a, TKSPointD b) {
        TImpartLat bar;
        bar.Profil = Profile(u"Bandou"_s, 38, 18, 22);
        bar.DreaptaImp = EcuatieDreapta(a, b);
        return bar;
    }
    static TImpartLat Mullion(double x) { return Bar({x, 0}, {x, 1000}); }
    static TImpartLat Transom(double y) { return Bar({0, y}, {1000, y}); }
};

// Returns the opening that holds the sash at that point.
inline TOchi& SashAt(TFereastraUsa& window, double x, double y) {
    return *OpeningAt(window, x, y).RamaInCareEste()->FParinteOchi;
}

// Returns the hardware rows as "B20*2 CR2*1", by code.
inline std::string Rows(const TOchi& opening) {
    QStringList rows;
    TDataSet& set = *opening.FcdsSetFer;
    for (set.First(); !set.Eof(); set.Next())
        rows << ValoareCampText(set, u"Cod"_s) + u'*' + ValoareCampText(set, u"Cantitate"_s);
    return rows.join(u' ').toStdString();
}

// Returns a field of the first hardware row with that code.
inline std::string RowField(const TOchi& opening, const QString& code, const QString& field) {
    return opening.FcdsSetFer->Locate(u"Cod"_s, code) ? ValoareCampText(*opening.FcdsSetFer, field).toStdString()
                                                      : "no such row";
}

// Returns "left top right bottom" of an outline, to a tenth of a millimetre.
inline std::string Box(const std::unique_ptr<TFormaNereg>& outline) {
    if (!outline) return "none";
    QStringList edges;
    for (double edge : {outline->Left(), outline->Top(), outline->Right(), outline->Bottom()})
        edges << QString::number(std::round(edge * 10) / 10 + 0.0);
    return edges.join(u' ').toStdString();
}
