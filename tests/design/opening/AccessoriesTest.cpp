// Which accessories of its window an opening counts as its own.
#include "design/model/accessories/Accesorii.h"
#include "tests/design/opening/OpeningTest.h"

namespace {

using OpeningAccessories = OpeningTest;

// Fills the window's list with seven accessories, numbered 0 to 6 in the order they are added, and
// asks the root, the pane and the sash which of them they own. The index methods answer with these
// numbers, so a row inserted or moved here shifts the expected values below.
TEST_F(OpeningAccessories, AreFoundByOpeningGlassAndUnit) {
    TFereastraUsa& window = AddTransomOverSash(*order);
    TOchi &root = *window.OchiRadacina(), &pane = OpeningAt(window, 600, 200), &sash = SashAt(window, 600, 900);
    const auto add = [&](const QString& name, const TOchi* opening, TTipAccesoriu kind) -> TAccesoriu& {
        TAccesoriu& accessory = window.FAccesorii->FAccesorii.emplace_back();
        accessory.Denumire = accessory.CodOrig = name;
        accessory.NrOchi1 = opening ? opening->FNrOchi : 0;
        accessory.TipAccesoriu = kind;
        return accessory;
    };
    using enum TTipAccesoriu;
    add(u"Shutter"_s, nullptr, Rulou);
    // Opening number 0 counts as the root. The profile id still keeps this row out of the root's
    // types, which hold only Rulou from row 0.
    add(u"Extension"_s, nullptr, RulouCuPlasa).IDUnicProfilAdausToc = 5;
    add(u"Blind"_s, &sash, Nedefinit).IDAccLegatDeTermopan = u"A"_s;
    add(u"Blind"_s, &pane, Nedefinit).IDAccLegatDeTermopan = u"B"_s;
    add(u"Blind"_s, &pane, Nedefinit).IDAccLegatDeTermopan = u"A"_s;
    add(u"Undrawn"_s, &pane, RulouCuPlasa).UM = u"Script"_s;
    TAccesoriu& drawn = add(u"Drawn "_s, &pane, Rulou);
    drawn.UM = u"script"_s;
    // With both offsets at 0 the row is listed by index, as 6, and its type Rulou stays out of
    // onPane.Tipuri. Row 5 keeps its initial offsets and is counted by type.
    drawn.CacheDesen.OutOffsetX = drawn.CacheDesen.OutOffsetY = 0;

    EXPECT_EQ(pane.ListaAccesorii(), u"Blind\r\nBlind\r\nUndrawn\r\nDrawn"_s);
    EXPECT_EQ(pane.IndexPrimulAccesoriuCuScriptPeOchi(), 5);
    EXPECT_FALSE(sash.PrimulAccesoriuCuScriptPeOchi());

    pane.FIDAccLegatDeTermopan = u"A"_s;
    // The id alone is not enough; the code must match too. Then row 4 is found: row 2 has both but
    // lies on the sash, and row 3 has id B.
    EXPECT_FALSE(pane.AccesoriuLegatDeTermopan());
    pane.FTermopan.CodAcc = u"Blind"_s;
    EXPECT_EQ(pane.IndexAccesoriuLegatDeTermopan(), 4);

    const TAccesoriiPeOchi onRoot = root.TipuriAccesoriiCuDesenGenericDirectPeAcestOchi();
    EXPECT_EQ(onRoot.Tipuri, TSet<TTipAccesoriu>{Rulou});
    EXPECT_EQ(onRoot.PAccRulou, window.FAccesorii->PAccesoriu(0));
    const TAccesoriiPeOchi onPane = pane.TipuriAccesoriiCuDesenGenericDirectPeAcestOchi();
    EXPECT_EQ(onPane.Tipuri, (TSet<TTipAccesoriu>{Nedefinit, RulouCuPlasa}));
    EXPECT_EQ(onPane.PAccRulou, window.FAccesorii->PAccesoriu(5));
    EXPECT_EQ(onPane.IndexAccScript, std::vector{6});
}

} // namespace
