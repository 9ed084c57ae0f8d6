// Colours of the catalogue and simple kinds of profiles.
#include "KSComponents/drawing/Culori.h"

#include <gtest/gtest.h>

// Composite colours are split at semicolons, trimmed and written back in a normal form: one part
// if the others are empty, otherwise four, with a fifth dropped. The third part alone decides
// AreCuloareAplExt, so "Alb;Nuc;;Gri;Rest" gives false. The second test loads plain colour records
// into a two-sided one and swaps two records.
TEST(Culori, CompositeColoursAsTexts) {
    const struct {
        const char *Text, *Complet;
        bool Exterior;
    } cazuri[] = {{"Alb; ;Nuc", "Alb;;Nuc;", true},
                  {"Alb", "Alb", false},
                  {" Alb ;;", "Alb", false},
                  {"Alb;Nuc;;Gri;Rest", "Alb;Nuc;;Gri", false},
                  {"", "", false}};
    for (const auto& caz : cazuri) {
        const TCuloareSimplu c = TCuloareSimplu::FromStr(caz.Text);
        EXPECT_EQ(c.CuloareCompleta(), caz.Complet);
        EXPECT_EQ(c.AreCuloareAplExt(), caz.Exterior) << caz.Text;
        EXPECT_TRUE(TCuloareSimplu::FromStr(c.CuloareCompleta()).SameWith(c));
    }
    TCuloareSimplu c(u"Alb"_s, u"Nuc"_s);
    // Empty parts are not passed through the translation, or they would come out as "!".
    EXPECT_EQ(c.CuloareCompletaTradusa([](const QString& t) { return t + u"!"_s; }), "Alb!;Nuc!;;");
    // The second and third parts change places.
    c.InvAplIntExt();
    EXPECT_EQ(c.CuloareCompleta(), "Alb;;Nuc;");
    EXPECT_FALSE(c.SameWith(TCuloareSimplu(u"alb"_s, u""_s, u"Nuc"_s)));
}

TEST(Culori, Records) {
    TCuloare nuc{u"Nuc"_s, u"N1"_s, u"Cat"_s, u"Pret"_s, u"-N"_s, 255, u"nuc.png"_s};
    TCuloareBaza baza;
    EXPECT_EQ(baza.RGBExt, 0);
    baza.DbImageExt = u"old.png"_s;
    // Loading fills the Int side and also resets the Ext side, so the old image and the 0 in
    // RGBExt do not survive.
    baza.LoadTCuloare(nuc);
    EXPECT_EQ(baza.CodCuloare, "N1");
    EXPECT_EQ(baza.RGBInt, 255);
    EXPECT_EQ(baza.RGBExt, 16777215);
    EXPECT_EQ(baza.DbImageInt, "nuc.png");
    EXPECT_EQ(baza.DbImageExt, "");

    TCuloare alb;
    alb.Clear();
    SchimbaCulori(alb, nuc);
    EXPECT_EQ(alb.Culoare, "Nuc");
    EXPECT_EQ(nuc.RGB, 16777215);
}
