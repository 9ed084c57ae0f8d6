// The hosts of the scripts for cutting, glass units and accessories.
#include "tests/design/bom/LinkBench.h"

#include "KSComponents/drawing/VCLCanvasEml.h"
#include "containers/FolderCache.h"
#include "design/bom/scripts/ScriptAccesorii.h"
#include "design/bom/scripts/ScriptDebitare.h"
#include "design/bom/scripts/ScriptTermopan.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/script/Script.h"

#include <QBuffer>
#include <QRegularExpression>

namespace {

using CuttingScript = LinkBench;
using GlassScript = LinkBench;

// Each test starts with one 1000 x 500 accessory in the list of the first window's frame, with the
// script parameter Pas set to 12.5. Requests name it by index 0, and the results that a script
// leaves for later runs are read back from the accessory itself.
class AccessoryScript : public LinkBench {
protected:
    AccessoryScript() : Host(Engine), List(*Window(On::FrameTop).FAccesorii) {
        TAccesoriu accessory;
        accessory.X = 1000;
        accessory.Y = 500;
        accessory.ScriptParams = {{u"Pas"_s, u"12.5"_s}};
        List.AddSimple(accessory, false);
    }

    // Looked up on each call instead of kept as a reference, since a test may grow the list and so
    // move its elements.
    TAccesoriu& Accessory() { return *List.PAccesoriu(0); }

    // Builds a request that is the same on every call, with a fixed script date, so a test that
    // repeats it changes only the input it is about.
    TCerereScriptAcc Request(TTipScriptAcc kind, const QString& text) {
        return {.TipScript = kind,
                .Accesorii = &List,
                .IndexAcc = 0,
                .ScriptBaza = text,
                .ScriptCommonUnit = u"function Twice(X: Double): Double; begin Result := 2 * X end;"_s,
                .DataModifScript = TDateTime::FromDate(2026, 1, 1)};
    }

    // On a white picture whose whole area is the box.
    QImage Draw(const TCerereScriptAcc& request) {
        // 200 x 100 pixels for 1000 x 500 units makes 0.2 pixel per unit, the factor behind the
        // pixel positions in the tests.
        QImage picture(200, 100, QImage::Format_RGB32);
        picture.fill(Qt::white);
        TVCLCanvasEml canvas(*Engine.VarNV()->FKSGraphicsGlobal, picture, 96, ldtGdi);
        Host.InitDrawing(&canvas, 0, 0, 0, 200, 100);
        EXPECT_EQ(Str(Host.Execute(request).ErrorMsg), "");
        Host.CloseDrawing();
        canvas.WriteToCanvas();
        return picture;
    }

    TScriptAccesorii Host;
    TAccesorii& List;
};

} // namespace

TEST_F(CuttingScript, RunsForAWindowAndTellsItsErrors) {
    TScriptDebitare host(Engine);
    // Joins error, position and warning with bars, so one comparison also proves that the other
    // parts are empty.
    const auto run = [&](const QString& text) {
        const TMesajeScript m = host.Execute(text, &Window(On::FrameTop), &Catalogue.cdsProfile, nullptr);
        return Str(m.ErrorMsg + u'|' + m.ErrorPos + u'|' + m.WarningMsg);
    };
    // Runs is a global of the script, so it goes on counting only while the same compiled program
    // is reused: width 1000 + 1, then 1000 + 2. If either profile condition fails, the warning
    // stays empty.
    const QString counting = u"var Runs: Integer; begin Runs := Runs + 1; if RO_ProfilPrag('PragAuto') and not "
                             u"RO_ProfilToc('Prag') then WarningMsg := FloatToStr(Window.Width + Runs) end."_s;
    EXPECT_EQ(run(counting), "||1001");
    EXPECT_EQ(run(counting), "||1002"); // compiled once
    EXPECT_EQ(run(u"begin ErrorMsg := 'a' end."_s), "a||");
    // The raised text replaces the 'a' already in ErrorMsg, while the warning set before it
    // survives. The position is line:column, here the start of the second line.
    EXPECT_EQ(run(u"begin ErrorMsg := 'a'; WarningMsg := 'w';\nRaiseException('b') end."_s), "b|2:1|w");
    // Run twice because a text that failed to compile must give the same error again, not pass as
    // a program already known.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(run(u"begin\nNimic end."_s), "Undeclared identifier: Nimic|2:1|");
    // An exception from the host's own data, here a field that does not exist, comes back as a
    // message prefixed with the class name instead of leaving Execute.
    EXPECT_TRUE(
        run(u"begin cdsProfile.FieldByName('Nimic') end."_s).starts_with("Script Exception (TScriptDebitare): "));
}

TEST_F(CuttingScript, ThatNeverEndsIsStartedOncePerCalculation) {
    TScriptDebitare& host = *Engine.ScriptDeb();
    // The low step limit ends the endless loop quickly and turns it into an ordinary error
    // message.
    host.ScriptEng().SetLimits({.Steps = 1000});
    // Returns how often the script has really started. The error is the same whether it ran or was
    // refused, so only the counter tells the two apart.
    const auto starts = [&] {
        const QString text = u"var Starts: Integer; begin Starts := Starts + 1; while True do; end."_s;
        EXPECT_EQ(Str(host.Execute(text, nullptr, nullptr, nullptr).ErrorMsg), "Script stopped: too many steps");
        return host.ScriptVar(u"Starts"_s).toInt();
    };
    EXPECT_EQ(starts(), 1);
    EXPECT_EQ(starts(), 1);
    // Forgets which scripts were stopped, but not the compiled program: the counter goes on to 2
    // instead of beginning again at 1.
    UitaScripturileOprite(Engine);
    EXPECT_EQ(starts(), 2);
}

TEST_F(GlassScript, PricesAUnitAndKeepsItsProgram) {
    TScriptTermopan host(Engine);
    TKSClientDataSet scripts;
    scripts.FieldDefs().Add(u"Cod"_s, ftWideString, 20);
    scripts.FieldDefs().Add(u"Script"_s, ftWideMemo);
    scripts.CreateDataSet();
    Catalogue.cdsTipuriUmplutura.Locate(u"Denumire"_s, u"24 Mat"_s);
    TDateScriptTermopan data{.PriceOfMaterials = 10, .HasArch = true, .SquareRemark = u"obs"_s};
    // Appends a record and leaves it current, so the host reads the code and text just given. The
    // data is captured by reference, so later changes to it reach later runs.
    const auto run = [&](const QString& code, const QString& text) {
        scripts.Append();
        scripts.Fields(0).SetAsString(code);
        scripts.Fields(1).SetAsString(text);
        return host.Execute(scripts, &Catalogue.cdsTipuriUmplutura, data);
    };

    const QString price = u"begin if HasArc then FinalPrice := PriceOfMaterials + NV_AddItem('F4', 2) + "
                          u"ConvertToBaseCurrency(GlassTableField('Pret'), 'EUR'); ReportsMsg := NVScriptCode end."_s;
    // No ProcAddItem is set yet, so NV_AddItem adds nothing: 10 for materials plus 200 for the
    // converted glass price.
    const TRezultatScriptTermopan first = run(u"P"_s, price);
    EXPECT_EQ(first.FinalPrice, 10 + 40 * 5);
    EXPECT_EQ(Str(first.SquareRemark + first.ReportsMsg + first.ErrorMsg), "obsP");
    data.ProcAddItem = [](const QString&, const QString&, const QString&, double quantity) { return quantity; };
    // The program is found by code without regard to case, and the new text is not looked at. The
    // old one runs again and now gets 2 from ProcAddItem: 10 + 2 + 200.
    EXPECT_EQ(run(u"p"_s, u"begin end."_s).FinalPrice, 212); // known by its code
    // With the kept programs gone, the empty text is compiled at last and sets no price.
    host.ResetCache();
    EXPECT_EQ(run(u"p"_s, u"begin end."_s).FinalPrice, 0);

    // The first run ends, because Starts is 1 and the loop is skipped. From the second run on
    // Starts is above 1 and the loop never ends, so a program that once worked is stopped later.
    const QString endless = u"var Starts: Integer; begin Starts := Starts + 1; while Starts > 1 do; end."_s;
    run(u"E"_s, endless);
    host.ScriptEng()->SetLimits({.Steps = 1000});
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Str(run(u"E"_s, endless).ErrorMsg), "Script stopped: too many steps");
    EXPECT_EQ(host.ScriptVarDouble(u"Starts"_s), 2); // it is waited for once

    const TRezultatScriptTermopan broken = run(u"B"_s, u"begin\nNimic end."_s);
    EXPECT_EQ(Str(broken.ErrorMsg + broken.ErrorPos + broken.SquareRemark), "Undeclared identifier: Nimic2:1obs");
    // The same code with a corrected text is compiled anew, so a failed program is not kept under
    // its code. Unlike in the cutting host, the missing field leaves Execute as an exception.
    EXPECT_THROW(run(u"B"_s, u"begin GlassTableField('Nimic') end."_s), Exception);
}

TEST_F(AccessoryScript, RunsOnlyWhenItsInputsChangeAndReplaysOtherwise) {
    QStringList added;
    bool ignored = false;
    // Collects the cut items, except those reported while the host has asked through
    // ProcSetIgnoraScript to ignore them.
    Host.FAddCutItem = [&](const TPiesaAccScript& p) {
        if (!ignored) added += u"%1 %2 %3 %4"_s.arg(p.Cod).arg(p.Lungime).arg(p.NrBucConsum).arg(p.OptiPtConsum);
        return 0.0;
    };
    // The expected item follows from these inputs: the parent's height of 1400 doubled by the
    // common unit gives 2800, and 500 / 12.5 gives 40 pieces.
    TCerereScriptAcc request = Request(TTipScriptAcc::ConsumDeb, uR"(uses CommonUnit;
        const PRICEVAR_B = 1;
        var Pas: Double;
        begin
          NV_AddCutItem('LAM', Twice(ParentHeight), Height / Pas, 0, '', 90, 90, '', '', '', True);
          FinalPrice := PRICEVAR_B; UgValue := 1.1;
        end.)"_s);
    // Only the entry B "Baza" = 50% may replace the constant PRICEVAR_B, giving 0.5. AB and B2 are
    // other names and B = 5 is commented out, so a sloppy match would show up as 4, 5 or 6, and no
    // match as 1.
    request.TextAdausuri = u"Baza = 3; AB \"B\" = 4\r\n// B = 5\r\n B \"Baza\" = 50%; B2 = 6"_s;
    request.ProcSetIgnoraScript = [&](bool ignore) { ignored = ignore; };
    const auto ran = [&] {
        const TRezultatScriptAcc result = Host.Execute(request);
        EXPECT_EQ(Str(result.ErrorMsg), "");
        return result.swScriptRecalculat;
    };

    EXPECT_TRUE(ran());
    // A change of 0.0005 is too small to count as a new size, so the kept result is used.
    Accessory().X += 0.0005;
    EXPECT_FALSE(ran());
    // The second item comes from the replay: the script did not run, yet its cut item was handed
    // to the callback again.
    EXPECT_EQ(Str(added.join(u'|')), "LAM 2800 40 X|LAM 2800 40 X");
    EXPECT_EQ(std::pair(Accessory().CacheConsumDeb.OutFinalPrice, Accessory().CacheConsumDeb.OutU_Value),
              std::pair(0.5, 1.1));
    // Now 0.0025 away from the size of the last real run, which is enough to run again.
    Accessory().X += 0.002;
    EXPECT_TRUE(ran());
    // A later script date alone forces a run, though the text is unchanged; the call after it
    // replays again.
    request.DataModifScript = request.DataModifScript + 1;
    EXPECT_TRUE(ran());
    EXPECT_FALSE(ran());
}

TEST_F(AccessoryScript, RunsAgainWhenATableThatItReadIsNewer) {
    const TCerereScriptAcc request =
        Request(TTipScriptAcc::ConsumDeb, uR"(begin NV_OpenTable('ScriptTabels\Rulouri.cds') end.)"_s);
    EXPECT_EQ(Str(Host.Execute(request).ErrorMsg), "");
    EXPECT_FALSE(Host.Execute(request).swScriptRecalculat);
    // A reference into the accessory's kept result, so the edit below changes what the next
    // Execute compares.
    QString& tables = Accessory().CacheConsumDeb.OutUsedScriptTablesList;
    // Sets the year of each recorded table date back to 2001, which makes the table on hand look
    // newer than the one the script read.
    tables.replace(QRegularExpression(u"\\d{4}-"_s), u"2001-"_s);
    EXPECT_TRUE(Host.Execute(request).swScriptRecalculat) << Str(tables);
}

TEST_F(AccessoryScript, AFailedRunIsNeverTakenForAGoodOne) {
    TCerereScriptAcc request = Request(TTipScriptAcc::ConsumDeb, u"begin NV_AddItem('CLM', 1) end."_s);
    // A good run first, so that there is a kept result which the failing script could wrongly be
    // given.
    Host.Execute(request);
    Host.ScriptEng().SetLimits({.Steps = 1000});
    request.ScriptBaza = u"var Starts: Integer; begin Starts := Starts + 1;\nwhile True do; end."_s;
    // The forced pass starts the script and fails; the unforced one must repeat that error with
    // its position, not replay an earlier success.
    for (const bool forced : {true, false}) {
        request.swPtDebug = forced;
        const TRezultatScriptAcc result = Host.Execute(request);
        EXPECT_EQ(Str(result.ErrorMsg + u' ' + result.ErrorPos), "Script stopped: too many steps 2:1");
    }
    EXPECT_EQ(NumarDinScript(Host.ScriptEng(), u"Starts"_s), 1); // it is waited for once
    request.swPtDebug = true;
    // The unit is compiled and blamed by name even though the main text has no uses clause.
    request.ScriptCommonUnit = u"procedure X; begin Nimic end;"_s;
    EXPECT_EQ(Str(Host.Execute(request).ErrorUnit), "CommonUnit");
}

TEST_F(AccessoryScript, DrawsScaledMirroredAndByFace) {
    // 1000 x 500 in 200 x 100 pixels: the left fifth is red from inside, green from outside.
    const QString text = uR"(begin
        NV_Line(0, 0, Width, 0); NV_Line(0, 0, 0, Height);
        NV_Side('int'); NV_Brush('RED'); NV_Rectangle(0, 0, 200, Height);
        NV_Side('EXT'); NV_Brush('GREEN'); NV_Rectangle(0, 0, 200, Height);
        end.)"_s;
    // The script's GREEN is the darker 0, 128, 0, not full green.
    const QRgb red = qRgb(255, 0, 0), green = qRgb(0, 128, 0), white = qRgb(255, 255, 255);
    TCerereScriptAcc request = Request(TTipScriptAcc::Desen, text);
    request.TipFiltru = TTipFiltruDesenAcc::ExtInt;
    // The band is 200 units wide, which is 40 pixels, so x = 30 lies inside it.
    EXPECT_EQ(Draw(request).pixel(30, 50), red);
    EXPECT_FLOAT_EQ(Host.CacheZoom(), 0.2f);
    request.TipFiltru = TTipFiltruDesenAcc::IntExt;
    EXPECT_EQ(Draw(request).pixel(30, 50), green);
    request.TipScript = TTipScriptAcc::DesenVExt;
    const QImage outside = Draw(request);
    // The outside view is mirrored: the band moves from pixels 0-40 to 160-200, leaving x = 30
    // white and x = 170 green.
    EXPECT_EQ(std::pair(outside.pixel(30, 50), outside.pixel(170, 50)), std::pair(white, green));

    // The same program for a smaller accessory has a smaller box.
    Accessory().X = 400;
    Draw(request);
    EXPECT_EQ(Accessory().CacheDesenVExt.CacheWidth, 400);
}

TEST_F(AccessoryScript, DrawsPicturesPatternsAndTexts) {
    const QRgb blue = qRgb(0, 0, 255), white = qRgb(255, 255, 255);
    QImage tile(8, 8, QImage::Format_RGB32);
    tile.fill(blue);
    QBuffer file;
    ASSERT_TRUE(tile.save(&file, "PNG"));
    // Stored under Images, while the script names only Blue.png.
    Engine.VarNV()->FccDateCache->SaveFile(file.data(), u"Images\\Blue.png"_s);

    // A fifth of a pixel for each unit.
    TCerereScriptAcc request = Request(TTipScriptAcc::Desen, uR"(begin
        NV_Line(0, 0, Width, 0); NV_Line(0, 0, 0, Height);
        NV_DrawImage(50, 50, 450, 150, 'Blue.png', False);
        NV_Brush('bitmap', 'Blue.png'); NV_Rectangle(50, 300, 250, 450);
        NV_Brush('GOLD'); NV_Circle(400, 400, 50);
        NV_Brush('CLEAR'); NV_Font(150, '', 'red', 'Bold'); NV_TextOut(550, 100, 'HH');
        end.)"_s);
    const QImage picture = Draw(request);
    // The picture's box is 10-90 by 10-30 in pixels. Blue near both ends shows that the 8 x 8 tile
    // is stretched over the full width, and y = 35 is just below it.
    EXPECT_EQ(QList({picture.pixel(15, 20), picture.pixel(85, 20), picture.pixel(50, 35)}), QList({blue, blue, white}));
    // The pattern fills 10-50 by 60-90, and the circle has its centre at pixel (80, 80).
    EXPECT_EQ(std::pair(picture.pixel(30, 75), picture.pixel(80, 80)), std::pair(blue, qRgb(255, 215, 0)));
    // Unites all pure red pixels into the bounds of the text; blended edge pixels are not counted.
    // The text starts at 550 x 0.2 = 110 and 100 x 0.2 = 20, and a font of 150 units is about 30
    // pixels high.
    QRect text;
    for (int x = 0; x < picture.width(); ++x)
        for (int y = 0; y < picture.height(); ++y)
            if (picture.pixel(x, y) == qRgb(255, 0, 0)) text |= QRect(x, y, 1, 1);
    EXPECT_TRUE(QRect(110, 20, 90, 60).contains(text) && text.height() > 20) << text.left() << ' ' << text.top();

    request.ScriptBaza = u"begin NV_DrawImage(0, 0, 50, 50, 'None.png') end."_s;
    request.swPtDebug = true;
    EXPECT_THROW(Draw(request), Exception);
}

TEST_F(AccessoryScript, SurvivesArticlesThatLengthenItsList) {
    Host.FAddItem = [&](const TArticolAccScript&) {
        // Growing past the capacity forces a reallocation in the middle of the run, so a pointer
        // to the accessory taken before the callback would dangle. The price must still reach the
        // accessory at its new place.
        List.FAccesorii.resize(List.FAccesorii.capacity() + 1);
        return 0.0;
    };
    Host.Execute(Request(TTipScriptAcc::ConsumDeb, u"begin NV_AddItem('CLM', 1); FinalPrice := 7 end."_s));
    EXPECT_EQ(Accessory().CacheConsumDeb.OutFinalPrice, 7);
}

TEST_F(AccessoryScript, FitsADrawingIntoItsBox) {
    Host.FIncadreazaDesenul = true;
    TCerereScriptAcc request =
        Request(TTipScriptAcc::Desen, u"begin NV_Brush('255'); NV_Rectangle(10, 10, 20, 20) end."_s);
    // The second pass has no accessory list at all, and the drawing must come out the same.
    for (TCustomAccesorii* list : std::initializer_list<TCustomAccesorii*>{&List, nullptr}) {
        request.Accesorii = list;
        const QImage picture = Draw(request); // 100 x 100 in the middle
        EXPECT_EQ(picture.pixel(45, 50), qRgb(255, 255, 255));
        // The 10 x 10 square grows to the box height of 100 and is centred, covering x from 50 to
        // 150. These points lie just inside two opposite corners, and x = 45 is just outside.
        // Colour 255 is red because the lowest byte holds red.
        EXPECT_EQ(picture.pixel(55, 5), qRgb(255, 0, 0));
        EXPECT_EQ(picture.pixel(145, 95), qRgb(255, 0, 0));
    }
}
