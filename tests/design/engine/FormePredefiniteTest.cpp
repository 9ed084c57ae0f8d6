// The predefined shapes of a data container: which are offered for a series, how they open, what a position takes from one.
#include "containers/FolderCache.h"
#include "containers/NVTrsEngineV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/engine/Tabele.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestShapes.h"
#include "tests/design/support/TestWindows.h"

#include <QScopedValueRollback>

namespace {

// Follows a predefined shape from the list in which it is offered to the position that is made
// from it. The shapes are put into the engine's file cache, and the profile series' settings,
// changed in the plant before the start, decide which of them GetListaFormePredef returns.
// GetCFUFormePredef opens a shape as an order of its own, whose objects AdaugaObjDinFormaPredef
// then rebuilds or copies into another order. Outlines made from bare coordinates are checked last
// and need no container data of their own.
const QString Sigma60 = u"Sigma 60"_s, Sigma70 = u"Sigma 70"_s, Standard = u"Standard"_s;

// The name is joined with a backslash, also between folder and shape. The lists return it in that
// form, without the ending.
void SaveShape(TNVEngine& engine, const QString& file, const QByteArray& content) {
    engine.VarNV()->FccDateCache->SaveFile(content, u"FormePredef\\"_s + file); // in memory
}

TEST(FormePredefinite, ASeriesOffersTheShapesThatItNames) {
    const TTestPlant plant;
    plant.ChangeTable(u"SetariSeriiProfile.cds"_s, [](TKSClientDataSet& table) {
        const QString shapes = u"FormePredefAcceptate"_s, inEdition = u"NilvoServerAtrium"_s;
        ASSERT_TRUE(table.Locate(u"SerieProfile;SubSerie"_s, {Sigma60, Standard}));
        // A series names its shapes one to a line, and the server has a list of its own. The X
        // releases this sub-series for the server.
        Set(table, {{shapes, u"Standard\\Fix\r\nUsa"_s}, {inEdition, u"X"_s}, {shapes + u"_NilvoServer"_s, u"Usa"_s}});
        ASSERT_TRUE(table.Locate(u"SerieProfile;SubSerie"_s, {Sigma60, u"Renov"_s}));
        // Renov has a list for the server but is not released for it. Its "Doua" must therefore
        // not turn up when the whole series is asked for on the server's behalf.
        Set(table, {{shapes, u"Doua"_s}, {shapes + u"_NilvoServer"_s, u"Doua"_s}});
    });
    plant.ChangeTable(u"Translation\\Add_English.cds"_s, [](TKSClientDataSet& table) {
        // Folder and shape are translated each on its own, so "Standard\Fix" becomes
        // "Basic\Fixed".
        AddRows(table, {u"Text"_s, u"Traducere"_s, u"Categorie"_s}, {u"Standard|Basic|28"_s, u"Fix|Fixed|28"_s});
    });
    const TTestEngine engine(plant, {.Language = u"English"_s, .LocalDatabase = false});
    // Desen.png lies among the shapes only to show that files with another ending are not offered.
    for (const QString& file : {u"Usa.cfu"_s, u"Standard\\Fix.cfu"_s, u"Doua.cfu"_s, u"Desen.png"_s})
        SaveShape(*engine, file, "shape");

    TFunctiiNV& f = *engine->FunctiiNV();
    // Without a sub-series the shapes of all that qualify are joined: Standard gives Fix and Usa,
    // Renov adds Doua. A sub-series that names nothing offers every shape. An unknown or
    // unreleased one raises an error.
    const struct {
        QString Series, SubSeries;
        bool ForServer;
        QString Shapes; // or why there are none
    } cases[] = {
        {Sigma60, Standard, false, uR"(Standard\Fix Usa)"_s},
        {Sigma60, Standard, true, u"Usa"_s},
        {Sigma60, {}, false, uR"(Doua Standard\Fix Usa)"_s},
        {Sigma60, {}, true, u"Usa"_s},
        {Sigma70, Standard, false, uR"(Doua Standard\Fix Usa)"_s}, // it names none
        {{}, {}, false, uR"(Doua Standard\Fix Usa)"_s},
        {Sigma70, {}, true, {}}, // released for the server in no sub-series
        {{}, {}, true, u"Usa"_s},
        {Sigma60, u"Alta"_s, false, u"Subseria Sigma 60, Alta nu există"_s},
        {Sigma60, u"Renov"_s, true, u"Subseria Sigma 60, Renov nu este acceptată pentru Nilvo Server"_s},
        {u"Alta"_s, {}, false, u"Nu Există seria de profile Alta"_s},
    };
    for (const auto& c : cases) {
        QString shapes;
        try {
            shapes = f.GetListaFormePredef(c.Series, c.SubSeries, false, nullptr, c.ForServer).join(u' ');
        } catch (const EDoNotSendException& e) {
            // The message takes the place of the list, so failures and results go through the same
            // comparison.
            shapes = e.Message();
        }
        EXPECT_EQ(shapes, c.Shapes) << qPrintable(c.Series + u' ' + c.SubSeries) << c.ForServer;
    }
    QStringList stored;
    // The second list holds the stored names in the same order as the translated ones. A caller
    // shows an entry of the first and opens the shape by the entry at the same index of the
    // second.
    EXPECT_EQ(f.GetListaFormePredef(Sigma60, Standard, true, &stored, false),
              (QStringList{u"Basic\\Fixed"_s, u"Usa"_s}));
    EXPECT_EQ(stored, (QStringList{u"Standard\\Fix"_s, u"Usa"_s}));
}

TEST(FormePredefinite, APositionIsMadeAfterAShapeInTheSeriesOfItsOrder) {
    const TTestEngine engine({.LocalDatabase = false});
    const auto shapes = NewOrder(*engine);
    TPanou& panel = AddPanelOfTwo(*shapes);
    // The two members of the panel are marked as well as the panel itself, since the code has to
    // reach each of them in the copy.
    for (TObjComanda* shape : std::initializer_list<TObjComanda*>{&AddTwoLeaves(*shapes), &panel, panel.FereastraUsa(0),
                                                                  panel.FereastraUsa(1)}) {
        shape->SetCodFormaPredef(u"FP"_s);
        shape->SetObservatii(u"Model"_s);
    }
    SaveShape(*engine, u"Standard\\Doua.cfu"_s, shapes->Salveaza());
    SaveShape(*engine, u"Stricat.cfu"_s, "no order");

    TFunctiiNV& f = *engine->FunctiiNV();
    // A missing shape raises, while an unreadable one gives null, so a caller has to deal with
    // both.
    EXPECT_THROW(f.GetCFUFormePredef(u"Lipsa"_s, nullptr), Exception);
    EXPECT_FALSE(f.GetCFUFormePredef(u"Stricat"_s, nullptr));
    const auto opened = f.GetCFUFormePredef(u"Standard\\Doua"_s, nullptr);
    ASSERT_TRUE(opened) << engine->Log.join(u'|').toStdString();
    EXPECT_EQ(opened->FFisierCompletFormaPredef, u"Standard\\Doua.cfu"_s);
    // The same object comes back, with or without the ending. An opened shape is thus shared, and
    // a change to it is seen by whoever opens it next.
    EXPECT_EQ(f.GetCFUFormePredef(u"Standard\\Doua.cfu"_s, nullptr), opened);

    // A template is built anew in the series that is asked for, anything else is copied with its texts.
    const struct {
        // The setting for remarks matters only when a shape is copied: the template gets none
        // although the setting is on. The copies stay in Sigma 60 although Sigma 70 is asked for,
        // and are locked to their shape's code.
        bool Template, KeepsRemarks;
        QString Series, LockedTo, Remarks;
    } cases[] = {{true, true, Sigma70, {}, {}},
                 {false, true, Sigma60, u"FP"_s, u"Model"_s},
                 {false, false, Sigma60, u"FP"_s, {}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        const auto order = NewOrder(*engine, Sigma70);
        // Set in each pass, because the shape is one shared object and would otherwise keep the
        // mode of the pass before.
        opened->SetFormePredefCaMacheta(c.Template);
        // Puts the engine's setting back at the end of each pass, even when an ASSERT leaves the
        // test early.
        const QScopedValueRollback setting(engine->SetariNV()->SetariDiverse_cbxPastreazaObsFormePredef,
                                           c.KeepsRemarks);
        for (TObjComanda* shape : opened->ListaObjComanda()) {
            TObjComanda* made = f.AdaugaObjDinFormaPredef(*order, *shape, Sigma70, Standard, nullptr);
            ASSERT_TRUE(made) << engine->Log.join(u'|').toStdString();
            // The new object must belong to the order under its own position and also be the only
            // one selected there.
            EXPECT_EQ(order->ObiectDupaOricePozitie(made->Pozitie()), made);
            EXPECT_EQ(order->PozObjSelUnic(), made->Pozitie());
            EXPECT_EQ(std::tuple(made->FSerieProfile, made->CodFormaPredefBlocata(), made->Observatii()),
                      std::tie(c.Series, c.LockedTo, c.Remarks));
            EXPECT_EQ(std::pair(made->TotalWidth(), made->TotalHeight()),
                      std::pair(shape->TotalWidth(), shape->TotalHeight()));
            // A single window is no TPanou, so the pointer is null and the loop runs over an empty
            // list. For a panel, each member must carry the same lock as the panel.
            const auto* group = dynamic_cast<TPanou*>(made);
            for (TFereastraUsa* member : group ? group->ListaFerUsi() : std::vector<TFereastraUsa*>())
                EXPECT_EQ(member->CodFormaPredefBlocata(), c.LockedTo);
        }
    }
}

TEST(FormePredefinite, AShapeIsMadeOfPairsOfCoordinates) {
    const TFunctiiNV& f = *SharedEngine().FunctiiNV();
    // Ten numbers make five corners, kept in the order in which they are given.
    EXPECT_TRUE(HasCorners(*f.CreareFormaNereg({0, 250, 800, 0, 1600, 250, 1600, 1500, 0, 1500}),
                           {{0, 250}, {800, 0}, {1600, 250}, {1600, 1500}, {0, 1500}}));
    EXPECT_TRUE(HasCorners(*f.CreareFormaNereg({1, 2, 3, 4, 5}), {{1, 2}, {3, 4}})); // the last one has no partner
    const auto single = f.CreareFormaNereg({1, 2});
    // The sides form a ring, so the only side is its own neighbour both ways. Code that walks
    // round the shape therefore needs no check for null.
    EXPECT_EQ(single->FLatura->LDr(), single->FLatura);
    EXPECT_EQ(single->FLatura->LSt(), single->FLatura);
}

} // namespace
