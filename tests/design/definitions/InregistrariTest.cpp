// Glass units, price variables, offers, accessories.
#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/orders/DateOferta.h"
#include "design/definitions/orders/DatePozitie.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/definitions/parts/Termopan.h"

#include <gtest/gtest.h>

// One object is loaded again and again, so each load must also overwrite what the previous one
// left behind.
TEST(Termopan, DinCatalog) {
    TKSClientDataSet tabel;
    EXPECT_EQ(TTermopan::CreateFromDataSet(tabel), TTermopan::Vid()); // closed

    tabel.FieldDefs().Add("Denumire", ftWideString, 150);
    tabel.FieldDefs().Add("SwPretLaMP", ftString, 1);
    for (const char* camp : {"Culoare", "Tip", "Grosime", "GrosimeDinStraturi"}) tabel.FieldDefs().Add(camp, ftInteger);
    tabel.CreateDataSet();
    TTermopan t;
    // A leftover code shows whether loading from an empty table clears the whole record or just
    // returns early.
    t.Cod = "vechi";
    t.LoadFromDataSet(tabel);
    EXPECT_EQ(t, TTermopan::Vid()); // empty

    tabel.Append();
    tabel.FieldByName("Denumire").SetAsString("24 clar");
    // An unknown kind is read as ordinary insulating glass, as EsteTermopan() shows below.
    tabel.FieldByName("Tip").SetAsInteger(7); // no such kind
    // A thickness of 0 counts as not given, so the 24 from GrosimeDinStraturi is used instead.
    tabel.FieldByName("Grosime").SetAsInteger(0);
    tabel.FieldByName("GrosimeDinStraturi").SetAsInteger(24);
    tabel.FieldByName("SwPretLaMP").SetAsString("X");
    tabel.Post();
    t.LoadFromDataSet(tabel);
    EXPECT_EQ(t.Denumire, "24 clar");
    EXPECT_EQ(t.Culoare, clWhite);
    EXPECT_TRUE(t.EsteTermopan());
    EXPECT_EQ(t.Grosime, 24);
    EXPECT_TRUE(t.EsteTermLaMP);

    tabel.Edit();
    // The first load had no value here and gave white. A stored 0 must stay black, so null and
    // zero have to be told apart.
    tabel.FieldByName("Culoare").SetAsInteger(0); // black is a colour
    tabel.FieldByName("Tip").SetAsInteger(1);
    tabel.Post();
    t.LoadFromDataSet(tabel);
    EXPECT_EQ(t.Culoare, clBlack);
    EXPECT_TRUE(t.EstePanel());
}

// The major number is multiplied by 1,000,000 and the last part is added: 12.0.109 gives
// 12,000,000 + 109. Absent parts count as 0, and a text that does not start with a number gives 0
// for both results.
TEST(DateCreare, VersiuneaProgramului) {
    struct {
        const char* Text;
        int Major, Version;
    } cazuri[] = {{"12.0.109", 12, 12000109}, {"", 0, 0}, {"17", 17, 17000000}, {"beta.1", 0, 0}};
    for (const auto& c : cazuri) {
        TDateCreare d;
        d.VersiuneNV = c.Text;
        EXPECT_EQ(d.MajorVersion(), c.Major) << c.Text;
        EXPECT_EQ(d.Version(), c.Version) << c.Text;
    }
}

TEST(DateOferta, CampSupPrimulDinNume) {
    TDateOferta o;
    // Two names differing only in case are the same name to the lookup; the earlier entry wins and
    // an unknown name gives an empty text.
    o.CampSup = {{"Santier", "A"}, {"santier", "B"}};
    EXPECT_EQ(o.ValoareCampSup("SANTIER"), "A");
    EXPECT_EQ(o.ValoareCampSup("Alt"), "");
}

TEST(Accesoriu, Bucati) {
    // A quantity in "ml" is one piece however long it is, but the whole count divides it by X when
    // there is one: 2.4 * 1000 / 1200 = 2. With the other units the quantity is itself the count,
    // and 2.5 becomes 3 whole pieces.
    struct {
        const char* UM;
        double Cantitate, X, Bucati;
        int BucatiIntregi;
    } cazuri[] = {{"ml", 2.4, 0, 1, 1}, {"ml", 2.4, 1200, 1, 2}, {"BUC", 2.5, 0, 2.5, 3}, {"script", 4, 0, 4, 4}};
    for (const auto& c : cazuri) {
        TAccesoriu a;
        a.UM = c.UM;
        a.Cantitate = c.Cantitate;
        a.X = c.X;
        EXPECT_EQ(a.NrBucDinCantitate(), c.Bucati) << c.UM << c.X;
        EXPECT_EQ(a.NrBucIntegerDinCantitate(), c.BucatiIntregi) << c.UM << c.X;
    }
}

TEST(Accesoriu, CuloriCuTabeleProprii) {
    TAccesoriu a;
    a.Culoare = a.CuloareInt = "alb";
    a.CuloareExt = "nuc";
    EXPECT_EQ(a.CuloareCompleta(), "alb"); // the others only repeat it
    // A colour table of its own makes the outer colour count, so it is appended after a semicolon.
    // The inner one still has no table and stays out.
    a.TabelCuloriExt = "Rulouri";
    EXPECT_EQ(a.CuloareCompleta([](const QString& s) { return s.toUpper(); }), "ALB;NUC");
}

TEST(Accesoriu, ParametriiScripturilor) {
    TAccesoriu a;
    // y has a name but a null value: it must be reported as present although its text is empty,
    // which only HasScriptParam can tell from a parameter that is absent.
    const TNVNameValuePair x{"A", 1.5}, y{"b", QVariant()};
    a.ScriptParams = {x, y};
    EXPECT_TRUE(a.SameScriptParams({x, y}));
    // The same parameters in another order count as different.
    EXPECT_FALSE(a.SameScriptParams({y, x}));
    EXPECT_FALSE(a.SameScriptParams({x}));
    EXPECT_EQ(a.ScriptParamAsString("a"), "1.5");
    EXPECT_TRUE(a.HasScriptParam("B"));
    EXPECT_EQ(a.ScriptParamAsString("B"), "");
    EXPECT_FALSE(a.HasScriptParam("C"));
}

TEST(Accesoriu, ResetCachePastreazaRestul) {
    TAccesoriu a;
    a.PretBaza = 12;
    // Every kind gets its own number, k + 1, so two kinds sharing one cache would overwrite each
    // other and fail the check on CacheDesenVExt.
    for (int k = 0; k < 4; ++k) {
        a.Cache(TTipScriptAcc(k)).swReScript = false;
        a.Cache(TTipScriptAcc(k)).OutScale = k + 1;
    }
    EXPECT_EQ(a.CacheDesenVExt.OutScale, 4); // each kind has its own
    a.ResetCache();
    // After the reset each kind must ask for its script to be run again and keep no old output,
    // while the price, which is no part of the caches, stays.
    for (int k = 0; k < 4; ++k) {
        EXPECT_TRUE(a.Cache(TTipScriptAcc(k)).swReScript);
        EXPECT_EQ(a.Cache(TTipScriptAcc(k)).OutScale, 0);
    }
    EXPECT_EQ(a.PretBaza, 12);
}

TEST(Accesoriu, DescrieriPeLimbi) {
    TAccScriptCache c;
    // A null description still registers the language, so "described as nothing" differs from "not
    // described yet".
    c.SetOutDescription("RO", QString());
    EXPECT_TRUE(c.ExistaDescriereInLimba("RO"));
    EXPECT_FALSE(c.ExistaDescriereInLimba("EN"));
    c.SetOutDescription("RO", "rulou");
    EXPECT_EQ(c.OutDescription("RO"), "rulou");
    // The second call for RO replaced the text instead of adding another entry.
    EXPECT_EQ(c.OutDescriptionList.size(), 1u);
}

TEST(Accesoriu, TextulAmplasarii) {
    // The text of each kind before tsoFARA must lead back to that kind, so no two of them may
    // share a text.
    for (int t = tsoOricare; t < tsoFARA; ++t)
        EXPECT_EQ(TipSelectieOchiDinText(TextTipSelectieOchi(TTipSelectieOchi(t))), t);
    EXPECT_EQ(TipSelectieOchiDinText("Tocul ferestrei (inclusiv panou)"), tsoOchiRadacinaSiPanou);
    // Unknown text ends in tsoFARA. That includes "oricare", which is not the text of tsoOricare,
    // since that one passes the round trip above.
    for (const char* text : {"", "oricare", "altceva"}) EXPECT_EQ(TipSelectieOchiDinText(text), tsoFARA) << text;
}
