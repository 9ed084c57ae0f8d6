// Accessory lists of windows, panels and orders: flags, belonging, inclusion, quantities and what scripts are told.
#include "design/model/accessories/Accesorii.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <QScopedValueRollback>
#include <gtest/gtest.h>

namespace {

// Gives each test a new order on the shared engine. Since the engine outlives the test, settings
// changed on it are held in a scoped rollback that restores them even after a failed assertion.
class Accesorii : public testing::Test {
protected:
    // Returns the stored entry itself, so a test can set further fields in place, as in
    // Add(own).InclusInComanda = false. Assigned to a plain variable it becomes an independent
    // copy.
    static TAccesoriu& Add(TAccesorii& list, double quantity = 1) {
        TAccesoriu accessory;
        accessory.Cantitate = quantity;
        accessory.UM = u"buc"_s;
        list.AddSimple(accessory, false);
        return list.FAccesorii.back();
    }

    std::unique_ptr<TComandaCFU> Order = NewOrder(SharedEngine());
};

TEST_F(Accesorii, FailedAccessoryKeepsTheConsumptionDue) {
    TAccesorii list(Order.get(), &SharedEngine());
    // Asking an empty list about entry 0 answers false and does not throw.
    EXPECT_FALSE(list.swModificat() || list.swReConsum() || list.GetInclusInComandaV12(0));
    TAccesoriu& accessory = Add(list);
    accessory.CacheDesen.swReScript = false;
    list.SetswReConsum(false);
    EXPECT_FALSE(list.swReConsum() || accessory.CacheDesen.swReScript);

    accessory.EroriLaCalculareConsDeb = true;
    // Clearing the flag is not accepted while an accessory has failed: the list stays due, and the
    // accessory's script flag, false until now, is raised again.
    list.SetswReConsum(false);
    EXPECT_TRUE(list.swReConsum() && accessory.CacheDesen.swReScript);
}

TEST_F(Accesorii, OnlyARealChangeIsStored) {
    TAccesorii& list = *AddFixedWindow(*Order).FAccesorii;
    TAccesoriu changed = Add(list);
    // Adding may already have marked the list, so the mark is cleared to see the effect of
    // SetAccesorii alone.
    list.FswModificat = false;
    list.SetAccesorii(0, changed);
    EXPECT_FALSE(list.swModificat());
    changed.CoteManual = true;
    list.SetAccesorii(0, changed);
    EXPECT_TRUE(list.swModificat() && list.GetAccesorii(0).CoteManual);
    EXPECT_THROW(list.SetAccesorii(1, changed), Exception);
}

TEST_F(Accesorii, InclusionAndListingInOffersAndFirmOrders) {
    // A list without a window, next to one that belongs to a window. Entry 0 is switched off by
    // its own flag, entry 1 has a group, and the window's entry has neither.
    TAccesorii own(Order.get(), &SharedEngine());
    Add(own).InclusInComanda = false;
    Add(own).Grupa = u"Plase"_s;
    TFereastraUsa& window = AddFixedWindow(*Order);
    TAccesorii& onWindow = *window.FAccesorii;
    Add(onWindow);
    const auto included = [&] {
        return std::array{own.GetInclusInComandaV12(0), own.GetInclusInComandaV12(1),
                          onWindow.GetInclusInComandaV12(0)};
    };
    // With the list type the order starts with, the flag of entry 0 has no effect.
    EXPECT_EQ(included(), (std::array{true, true, true}));

    Order->FTipListaLaDeschidere = tlComenzi;
    // From here the flags count: entry 0 drops out by its own, the window's entry because its
    // window is excluded.
    window.SetInclusInComanda(false);
    EXPECT_EQ(included(), (std::array{false, true, false}));
    // Entry 0 is not in the order, so it stays excluded from listing although false is asked for.
    own.SetExclusLaListare(0, false);
    EXPECT_TRUE(own.GetAccesorii(0).ExclusLaListare);
    EXPECT_FALSE(own.GetExclusLaListare(1));

    window.SetInclusInComanda(true);
    // Once a group is named, membership decides. The window is included again, but its entry has
    // no group and stays out.
    Order->FGrupaAccInclusa = u"Plase"_s;
    EXPECT_EQ(included(), (std::array{false, true, false}));
    Order->FGrupaAccInclusa = u"---"_s;
    EXPECT_EQ(included(), (std::array{false, false, false}));

    const QScopedValueRollback tied(SharedEngine().SetariNV()->MediuDeLucru_mmImparteCom_AccGr_ListaGrLegateDeFer,
                                    TStringList{u"Glafuri"_s});
    onWindow.FAccesorii[0].Grupa = u"Glafuri"_s; // goes with its window, whatever group is included
    EXPECT_TRUE(onWindow.GetInclusInComandaV12(0));
}

TEST_F(Accesorii, QuantitiesFollowThePieces) {
    TSetariNV& settings = *SharedEngine().SetariNV();
    const QScopedValueRollback follow(settings.SetariAccesorii_ImplicitCantFerUsa, true);
    const QScopedValueRollback all(settings.SetariAccesorii_ImplicitCantFerUsaDoarLaMarcate, false);
    TAccesorii& list = *AddFixedWindow(*Order, 1000, 1400, 3).FAccesorii;
    Add(list, 2);
    Add(list, 5);
    Add(list, 5).TipSelectieOchi = u"Cercevea"_s;
    // The 2 is the earlier number of pieces; the window now has 3. A quantity of 2 matched it and
    // becomes 3, while 5 was someone's own choice and stays. The third entry is also 5, but it has
    // TipSelectieOchi set and becomes 3.
    list.RefaceNrBucAccDacaTrebuie(2);
    EXPECT_EQ((std::array{list.FAccesorii[0].Cantitate, list.FAccesorii[1].Cantitate, list.FAccesorii[2].Cantitate}),
              (std::array{3.0, 5.0, 3.0}));
}

TEST_F(Accesorii, PanelAccessoryFindsAndFollowsItsMember) {
    TPanou& panel = AddPanelOfTwo(*Order);
    TAccesorii& list = *panel.FAccesorii;
    TFereastraUsa* second = panel.FFerestreUsi[1].get();
    // The last three digits tell the member and the thousands the panel. If the member is now at
    // 1002, the entry holds 7002 and must still find it.
    Add(list).PozitieFerUsa = 7000 + second->Pozitie() % 1000; // from when the panel was position 7
    Add(list);
    list.ActualizeazaPozitieFerUsa();
    EXPECT_EQ(list.FereastraDeCareApartine(0), second);
    EXPECT_EQ(list.WidthParinte(0), 900);
    // The second entry names no member. It belongs to none, yet the lookup for any member falls
    // back to the first, and its width is that of the whole panel.
    EXPECT_EQ(list.FereastraDeCareApartine(1), nullptr);
    EXPECT_EQ(list.FereastraDeCareApartineOricare(1), panel.FFerestreUsi[0].get());
    EXPECT_EQ(list.WidthParinte(1), panel.Width());
    EXPECT_EQ(list.TipParinte(), tpNu);
}

TEST_F(Accesorii, ScriptsAreToldAboutTheSash) {
    TFereastraUsa& door = AddDoor(*Order);
    TAccesorii& list = *door.FAccesorii;
    TOchi& glass = OpeningAt(door, 500, 1000);
    TAccesoriu& grille = Add(list);
    // Ties the accessory to the pane by number. The queries below get only the index of the entry
    // and reach the sash, its fittings and its glass through this number.
    grille.NrOchi1 = glass.FNrOchi;
    grille.DifC_GeamAccSus = 80;
    EXPECT_EQ(list.TipParinte(), tpUsa);
    EXPECT_EQ(list.TipDeschidereCcvParinte(0), u"OD"_s);
    EXPECT_EQ(list.CodCcvParinte(0), u"U60"_s);
    EXPECT_EQ(list.CodPragParinte(0), u"P60"_s);
    EXPECT_EQ(list.DornmassParinte(0), 35);
    EXPECT_EQ(list.BucArtFeroInSetParinte(0, u"BUS"_s), 3);
    EXPECT_EQ(list.TermopanParinte(0), u"24 Clar"_s);
    // The allowance applies to the tied opening alone; the root of the same door gets 0.
    EXPECT_EQ(list.DifC_GeamAccSus(&glass), 80);
    EXPECT_EQ(list.DifC_GeamAccSus(door.OchiRadacina()), 0);
}

} // namespace
