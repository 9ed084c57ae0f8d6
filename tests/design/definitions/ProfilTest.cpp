// The profile record.
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/definitions/parts/TipuriProfil.h"
#include "platform/base/Exception.h"

#include <gtest/gtest.h>

// Checks the rules a profile record applies to its own fields, from measures and ids to colours,
// steel and corner joints, and then the extra profiles along a side. The record has open fields,
// so the tests set just those a rule reads and then ask for the derived value. Several methods
// also change the record: they complete a gap, drop a note or reset a corner, and the tests look
// at the fields afterwards. The extra profiles take their visibility from a shared set of
// switches.
TEST(Profil, CoteleLiniilor) {
    TProfil p;
    p.C_Int = 60;
    p.C_Luft = 12;
    p.C_Buza = 20;
    // The rebate line is derived, 60 + 12, while the lip is returned as stored. A number outside
    // the known kinds throws instead of giving 0.
    EXPECT_EQ(p.Cota(cpFalt), 72);
    EXPECT_EQ(p.Cota(cpBuza), 20);
    EXPECT_EQ(p.Cota(cp0), 0);
    EXPECT_THROW(p.Cota(TTipCotaProfil(6)), Exception);
}

TEST(Profil, LuftulCerutDeFeronerieSeCompleteazaOData) {
    TProfil p;
    p.C_LuftCcvMinCerutDeFero = 12;
    p.C_LuftSpreToc = 3;
    p.C_LuftSupCcv = 2;
    // The hardware asks for 12 and there are 4 + 3 + 2 = 9, so the missing 3 go into the user's
    // gap. The second call finds 12 and changes nothing, so repeating it cannot widen the gap
    // further.
    EXPECT_TRUE(p.AjusteazaLuftulCaSaCorespundaCuCeeaCeCereFeroneria(4));
    EXPECT_EQ(p.C_LuftSupCcvUser, 3);
    EXPECT_FALSE(p.AjusteazaLuftulCaSaCorespundaCuCeeaCeCereFeroneria(4));
}

TEST(Profil, IdurileLui) {
    TProfil p;
    p.IDUnicProfil = 7;
    p.IDUnicProfilOtel = 20;
    p.IDUnicProfilBagheta = 90;
    // The steel id covers a block of ten, 20 to 29, while the profile and the bead match only
    // their own number.
    for (int id : {7, 20, 29, 90}) EXPECT_TRUE(p.AreIDUnicProfilOricare(id)) << id;
    for (int id : {5, 19, 30, 49}) EXPECT_FALSE(p.AreIDUnicProfilOricare(id)) << id; // no functions: id 0
}

TEST(Profil, Culori) {
    TProfil p;
    p.CulBaza.Culoare = "Alb";
    p.CulBaza.CodCuloare = "01";
    p.SufixCodCuloareApl = "X";
    // Without other colours the base stands alone, with no separators, and the code suffix is not
    // added.
    EXPECT_EQ(p.CuloareCompleta(), "Alb");
    EXPECT_EQ(p.CodCuloareCompleta(), "01");
    p.CulAplExt.Culoare = "Nuc";
    p.CulAplExt.CodCuloare = "23";
    // Once one applied colour is set, all four places are written and the empty ones keep their
    // separator, so a reader can tell which face has the colour.
    EXPECT_EQ(p.CuloareCompleta(), "Alb;;Nuc;");
    EXPECT_EQ(p.CodCuloareCompleta(), "0123X");
    EXPECT_EQ(p.CodCuloareCompletaSeparator(), "01;;23;");
    EXPECT_TRUE(p.CulAplDiferite());
    // With only the outer colour set the faces differ; they count as equal when all three hold the
    // same one.
    p.CulAplInt = p.CulAplFlt = p.CulAplExt;
    EXPECT_FALSE(p.CulAplDiferite());
}

TEST(Profil, CuloareaPlacariiSiObservatiaEi) {
    TProfil p;
    p.CulPlcExt.CategoriePret = "P1";
    p.CuloarePlcObs = "veche";
    // The note belonged to the old colour, so it goes with it, while an empty price category in
    // the new colour leaves the old one standing.
    p.SchimbaCuloarePlacare({"Rosu", "R", {}, {}, {}, 5, {}});
    EXPECT_EQ(p.CulPlcExt.Culoare, "Rosu");
    EXPECT_EQ(p.CulPlcExt.CategoriePret, "P1"); // the new colour has none
    EXPECT_EQ(p.CuloarePlcObs, "");
    // The note is taken only when the colour named with it is the current one, and here letter
    // case counts.
    p.Set_CuloarePlcObs("a", "rosu");
    EXPECT_EQ(p.CuloarePlcObs, "");
    p.Set_CuloarePlcObs("a", "Rosu");
    EXPECT_EQ(p.CuloarePlcObs, "a");
}

TEST(Profil, OtelCuFunctie) {
    TProfil p;
    // The same record is used for the three texts, so the second also proves that the function
    // left by the first is cleared. Only a DXF(...) after '>' is accepted.
    for (const auto& [text, functie] : std::initializer_list<std::pair<const char*, const char*>>{
             {"A1>DXF(x)", "DXF(x)"}, {"A1>y", ""}, {"A1", ""}}) {
        p.SetCodOtelCuFunctieDXF(text);
        EXPECT_EQ(p.CodOtel, "A1") << text;
        EXPECT_EQ(p.FuncDXFOtel, functie) << text;
    }
    // The '>' is written even when there is no function.
    EXPECT_EQ(p.CodOtelCuFunctieDXF(), "A1>");
}

TEST(Profil, CoteleOtelului) {
    TProfil p;
    p.C_Otel = 8;
    EXPECT_EQ(p.CotaOtelSt(), 8);
    p.UnghiIntregSt = true;
    // A whole angle at the left end replaces the measure of 8 by 1, and only at that end. A joint
    // measure of its own, 5, wins over both.
    EXPECT_EQ(p.CotaOtelSt(), 1);
    EXPECT_EQ(p.CotaOtelDr(), 8);
    p.CotaOtelImbSt = 5;
    EXPECT_EQ(p.CotaOtelSt(), 5);

    p.C_Otel1 = 3;
    p.TipPrindere1 = 1;
    // The separate measure holds only when both ends are fastened; until then the general 8 is
    // used.
    EXPECT_EQ(p.C_Otel1Bnd(), 8); // end 2 is not fastened
    p.TipPrindere2 = 1;
    EXPECT_EQ(p.C_Otel1Bnd(), 3);
}

TEST(Profil, ColtulFaraImbinareEsteCunoscut) {
    TProfil p;
    p.PrindereMecDr = true;
    p.CodImbinareDr = "I1";
    p.IDUnicImbinareSt = p.IDUnicImbinareDr = "id";
    EXPECT_TRUE(p.AreImbinariColt());
    p.ReseteazaImbColtDr();
    // The id becomes "-" and not empty, which tells a corner known to have no joint from one not
    // looked at yet.
    EXPECT_EQ(p.IDUnicImbinareDr, "-");
    EXPECT_EQ(p.CodImbinareDr, "");
    EXPECT_FALSE(p.PrindereMecDr);
    // The left corner still has its id, so both corners are needed for a yes.
    EXPECT_FALSE(p.AreImbinariColt());
}

TEST(Profil, TipulSimplu) {
    EXPECT_EQ(TipProfilSimpluDinText("CerceveaInversor"), TTipProfilSimplu::Ccv);
    EXPECT_EQ(TipProfilSimpluDinText("PrSupBagheta"), TTipProfilSimplu::SupBagheta);
    // An unknown name gives the undetermined kind and not an error.
    EXPECT_EQ(TipProfilSimpluDinText("toc"), TTipProfilSimplu::Nedeterminat);
}

TEST(ProfilSupLatura, VizibilitateaDupaFel) {
    // The profiles refer to these switches and do not copy them: the new values below reach
    // objects already built. The switches must therefore outlive the profiles.
    TComutatoareProfilSup comutatoare;
    const TProfilSupLatura profil(comutatoare, nullptr, 0, TTipProfilSupLatura::Profil, false);
    const TProfilSupLatura buza(comutatoare, nullptr, 0, TTipProfilSupLatura::BuzaToc, false);
    const TProfilSupLatura acc(comutatoare, nullptr, 0, TTipProfilSupLatura::Acc, false);
    EXPECT_TRUE(profil.Vizibil());
    EXPECT_FALSE(buza.Vizibil());
    EXPECT_TRUE(acc.Vizibil());
    comutatoare = {true, false};
    EXPECT_TRUE(buza.Vizibil());
    EXPECT_FALSE(acc.Vizibil());

    EXPECT_FALSE(profil.LivrarePeFer());
    EXPECT_TRUE(buza.LivrarePeFer());
}

TEST(ProfilSupLatura, IntersectiiPeNiveluri) {
    TComutatoareProfilSup comutatoare;
    TProfilSupLatura p(comutatoare, nullptr, 0, TTipProfilSupLatura::Profil, false);
    // Setting level 3 leaves a gap below it. The skipped level, a level past the end and a
    // negative one all read as a zero point, and the inner intersection stays untouched.
    p.SetI1Ext(3, {5, 6});
    EXPECT_EQ(p.I1Ext(3), TKSPointD({5, 6}));
    for (int nivel : {-1, 1, 9}) EXPECT_TRUE(p.I1Ext(nivel).IsZero()) << nivel;
    EXPECT_TRUE(p.I1Int(3).IsZero());
    // Reading a negative level is allowed, writing to one throws.
    EXPECT_THROW(p.SetI2Int(-1, {}), Exception);
}
