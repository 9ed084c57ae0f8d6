// Optimisation records and their stored form.
#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/orders/OptiProfileBaza.h"
#include "platform/base/Exception.h"

#include <gtest/gtest.h>

// A piece uses up its length plus the 5 of the cut, so 1000 takes 1005 from the bar; this is the
// amount that comes back when it is removed. exclusa marks it for the tests that take such pieces
// out.
static TDeOptimizat Piesa(double lung, bool exclusa = false) {
    TDeOptimizat p;
    p.LungTotal = p.LungTaiere = lung;
    p.GrosT = 5;
    p.LungTotal_GrosT = lung + 5;
    p.ExDebInOpti = exclusa;
    return p;
}

// The rest is taken as given, not worked out from the 6000 and the pieces, so the caller decides
// whether the bar adds up.
static TOptimizat Bara(std::vector<TDeOptimizat> piese, double ramas) {
    TOptimizat b;
    b.Lung = 6000;
    b.Bara = true;
    b.Profile = std::move(piese);
    b.LungRamas = ramas;
    return b;
}

// Fills the fields with values that a text form easily spoils, writes them plain and packed, and
// expects both to read back alike.
TEST(OptiProfile, RezultatulStocatSeCitesteLaFel) {
    TListaProfile lista;
    lista.Cod = "P<1>&\"x\"";
    // An XML reader turns a raw line break in an attribute into a space, so the break has to be
    // escaped to survive, along with the quotes.
    lista.Denumire = "Toc \"ăîșț\"\r\n2";
    lista.Culoare = TCuloareSimplu("Alb", "", "Nuc");
    lista.TipProfilSimplu = TTipProfilSimplu::Bagheta;
    // Gives 0.30000000000000004, which comes back equal only if all 17 significant digits are
    // written.
    lista.C_Total = 0.1 + 0.2;
    lista.IndiceOpti = -1;
    // Infinity has no stored form: it is expected back as 0.
    lista.vPierdere = std::numeric_limits<double>::infinity();
    // Above the 32-bit range, so it shows a reader or writer that goes through int.
    lista.StocBare = 5'000'000'000;
    lista.vNrBareInMinim = std::numeric_limits<int>::max();
    lista.OptiPtConsum = tacOptiPtConsum_Manual;
    lista.Setari.Grupare = "G";
    lista.SetariCNC.Initializat = true;
    lista.SetariCNC.ModExcludereDomeniu2 = ModExDomeniu_Int;
    lista.BareStoc = {{6000, 10, 8}, {6500, 2, 2}};
    TDeOptimizat piesa = Piesa(1200.5);
    // A leap day with milliseconds, to catch a date stored with less precision.
    piesa.DataLivrare = TDateTime::FromDateAndTime(2024, 2, 29, 13, 5, 7, 9);
    piesa.DenOtelS[9] = "S9";
    piesa.AjustariOtel[3] = {-1.5, 2};
    piesa.CampSupElm = {{"Ușă", "da"}, {"b", ""}};
    // The second bar has no pieces and must still be there after reading.
    lista.Opti = {Bara({piesa, Piesa(7)}, 4000), Bara({}, 0)};
    lista.ExOpti = {Piesa(9)};
    lista.ExOpti[0].MotivExOpti = "ExNereg";
    const std::vector<TListaProfile> liste = {lista, TListaProfile()};

    // The plain form is the reference. The packed one, which is the default, starts with OPTZ and
    // must be smaller.
    const QByteArray xml = ScrieListaProfileInStream(liste, false), impachetat = ScrieListaProfileInStream(liste);
    EXPECT_TRUE(impachetat.startsWith("OPTZ"));
    EXPECT_LT(impachetat.size(), xml.size());
    // The reader is not told which form it gets; it has to recognise it from the content.
    for (const QByteArray& stocat : {xml, impachetat}) {
        const std::vector<TListaProfile> citite = CitesteListaProfileDinStream(stocat);
        ASSERT_EQ(citite.size(), 2u);
        const TListaProfile& l = citite[0];
        // Writing again must give the same bytes, which also covers the fields not compared one by
        // one below.
        EXPECT_EQ(ScrieListaProfileInStream(citite, false), xml); // whatever is written is read
        EXPECT_EQ(l.Cod, lista.Cod);
        EXPECT_EQ(l.Denumire, lista.Denumire);
        EXPECT_EQ(l.Culoare, lista.Culoare);
        EXPECT_EQ(l.TipProfilSimplu, lista.TipProfilSimplu);
        EXPECT_EQ(l.C_Total, lista.C_Total);
        EXPECT_EQ(l.vPierdere, 0);
        EXPECT_EQ(l.StocBare, lista.StocBare);
        EXPECT_EQ(l.SetariCNC.ModExcludereDomeniu2, ModExDomeniu_Int);
        EXPECT_EQ(l.BareStoc.size(), 2u);
        ASSERT_EQ(l.Opti.size(), 2u);
        ASSERT_EQ(l.Opti[0].Profile.size(), 2u);
        const TDeOptimizat& p = l.Opti[0].Profile[0];
        EXPECT_EQ(p.DataLivrare, piesa.DataLivrare);
        EXPECT_EQ(p.DenOtelS[9], "S9");
        EXPECT_EQ(p.AjustariOtel[3].A, -1.5);
        // Never set on the piece, so this is the default surviving the round trip.
        EXPECT_EQ(p.NrUnicProfil, -1);
        ASSERT_EQ(p.CampSupElm.size(), 2u);
        EXPECT_EQ(p.CampSupElm[0].Name, "Ușă");
        ASSERT_EQ(l.ExOpti.size(), 1u);
        EXPECT_EQ(l.ExOpti[0].MotivExOpti, "ExNereg");
    }
}

TEST(OptiProfile, RezultateCareNuSePotCiti) {
    // No text, or nothing beyond the start of an XML header, means no result yet: an empty list,
    // not an error.
    EXPECT_TRUE(CitesteListaProfileDinStream("").empty());
    EXPECT_TRUE(CitesteListaProfileDinStream("<?xml").empty());
    const QByteArray bun = ScrieListaProfileInStream({TListaProfile()});
    TCacheOptimizari cache;
    // Each entry breaks at a different stage: a packed text cut in half, a packed header without
    // usable content, plain text, another root element, a word in place of a number, a number
    // beyond 32 bits, and a day number past the year 9999.
    const QByteArray proaste[] = {bun.first(bun.size() / 2),
                                  "OPTZ  ",
                                  "altceva",
                                  "<?xml version=\"1.0\"?><Alt/>",
                                  "<ListaProfile><TListaProfile C_Total=\"doi\"/></ListaProfile>",
                                  "<ListaProfile><TListaProfile NrStoc=\"99999999999\"/></ListaProfile>",
                                  "<ListaProfile><TListaProfile><TDeOptimizat DataLivrare=\"3000000\"/></TListaProfile>"
                                  "</ListaProfile>"};
    for (const QByteArray& rau : proaste) {
        // Reaching ADD_FAILURE means that Add accepted the text. Whatever the cause, the caller
        // gets the same message.
        try {
            cache.Add("1", rau);
            ADD_FAILURE() << rau.toStdString();
        } catch (const Exception& e) {
            EXPECT_EQ(e.Message(), "Rezultat de optimizare necunoscut");
        }
    }
    // A text that fails to read must leave no entry behind, not even an empty one.
    EXPECT_EQ(cache.GetOpti("1"), nullptr);
    // Written by a newer program.
    cache.Add(
        "1",
        "<ListaProfile><TListaProfile Cod=\"A\" Nou=\"x\" OptiPtConsum=\"77\"><TNou/></TListaProfile></ListaProfile>");
    // The unknown attribute and element are skipped, and the unknown value 77 falls back to tacNu,
    // while Cod is still read.
    ASSERT_NE(cache.GetOpti("1"), nullptr);
    EXPECT_EQ(cache.GetOpti("1")->at(0).Cod, "A");
    EXPECT_EQ(cache.GetOpti("1")->at(0).OptiPtConsum, tacNu);
}

TEST(OptiProfile, SetariMasina) {
    // Without a query the settings come back marked as not initialised instead of raising an
    // error.
    EXPECT_FALSE(CitesteSetariCNCDinQuery(nullptr, "v", 0).Initializat);
    TKSClientDataSet masini;
    masini.FieldDefs().Add("DenumireDoc", ftWideString, 70);
    masini.FieldDefs().Add("ExNereg", ftString, 1);
    masini.FieldDefs().Add("InvStDrLaTocExt", ftString, 1);
    masini.FieldDefs().Add("Deb_LMT2_DouaDimDeTaiereDeodata", ftString, 1);
    for (const char* camp : {"NrStoc", "NrStocResturi", "NrSetariOpti", "Deb_LungMaxRest", "Deb_LungRest2",
                             "ModExcludereDomeniu1", "Domeniu1X_Sudura3"})
        masini.FieldDefs().Add(camp, ftInteger);
    masini.FieldDefs().Add("Deb_GrosimeDisc", ftFloat);
    masini.CreateDataSet();
    masini.Append();
    masini.FieldByName("ExNereg").SetAsString("X");
    masini.FieldByName("InvStDrLaTocExt").SetAsString("X");
    masini.FieldByName("Deb_LMT2_DouaDimDeTaiereDeodata").SetAsString("X");
    masini.FieldByName("NrStoc").SetAsInteger(99);
    masini.FieldByName("NrStocResturi").SetAsInteger(3);
    masini.FieldByName("NrSetariOpti").SetAsInteger(2);
    // This limit and Deb_LungRest2 are both 1000, and the limit is then expected as the largest
    // int, which no rest can exceed.
    masini.FieldByName("Deb_LungMaxRest").SetAsInteger(1000);
    masini.FieldByName("Deb_LungRest2").SetAsInteger(1000);
    masini.FieldByName("ModExcludereDomeniu1").SetAsInteger(1);
    masini.FieldByName("Domeniu1X_Sudura3").SetAsInteger(300);
    masini.FieldByName("Deb_GrosimeDisc").SetAsFloat(4.5);
    masini.Post();

    TSetariCNC s = CitesteSetariCNCDinQuery(&masini, "varianta", wsFromInside);
    EXPECT_TRUE(s.Initializat && s.ExNereg && s.InvStDrLaTocExt && s.SertarBaghetaSeparat);
    EXPECT_EQ(s.DenumireDocVarianta, "varianta");
    EXPECT_EQ(s.NrSetariCNC, 2);
    EXPECT_EQ(s.Deb_LungMaxRest, std::numeric_limits<int>::max());
    EXPECT_EQ(s.ModExcludereDomeniu1, ModExDomeniu_Int);
    EXPECT_EQ(s.Deb_GrosimeDisc, 4.5);
    EXPECT_EQ(s.Domeniu1X_SuduraX(3), 300);
    // No column supplies a value for 9, and the answer is 0.
    EXPECT_EQ(s.Domeniu1X_SuduraX(9), 0);
    // With NrStoc at 99 the separate number for rests, 3, is not used; once NrStoc is 1, it is.
    EXPECT_EQ(s.NrStocEfectivResturi(), 99);
    s.NrStoc = 1;
    EXPECT_EQ(s.NrStocEfectivResturi(), 3);
    // The column is still ticked: the flag also depends on the side the elements are viewed from.
    EXPECT_FALSE(CitesteSetariCNCDinQuery(&masini, "", wsFromInside_DoorDIN).InvStDrLaTocExt);

    TOptimizat bara = Bara({}, 4000);
    // The rest of 4000 is below the unlimited value read above, so the bar stays whole. With the
    // limit at 3000 it is cut in two, and the second part takes its length from Deb_LungRest2.
    bara.Set_swRestulSeTaieInDoua(s);
    EXPECT_FALSE(bara.swRestulSeTaieInDoua);
    s.Deb_LungMaxRest = 3000;
    bara.Set_swRestulSeTaieInDoua(s);
    EXPECT_TRUE(bara.swRestulSeTaieInDoua);
    EXPECT_EQ(bara.LungRest2, 1000);

    TSetariProfile p;
    EXPECT_EQ(p.NrBareOdataEfectiv(), 1);
    // More than can be cut at once: the effective number stops at 60, and aligning the settings
    // switches double optimisation on.
    p.NrBareOdata = 100;
    p.AliniazaDupaNrBareOdata();
    EXPECT_TRUE(p.OptimizareDubla);
    EXPECT_EQ(p.NrBareOdataEfectiv(), 60);
}

// Bars 0 and 1 hold pieces of the same lengths and are cut together, so a piece marked in one
// takes its twin out of the other.
TEST(OptiProfile, PieseleMarcatePleacaDinTotGrupul) {
    TListaProfile l;
    l.Setari.OptimizareDubla = true;
    l.SetariCNC.Deb_LungMaxRest = 1500;
    l.Opti = {Bara({Piesa(3000), Piesa(1000)}, 1000), Bara({Piesa(3000), Piesa(1000, true)}, 1000),
              Bara({Piesa(3000), Piesa(900)}, 1100), Bara({Piesa(5000, true)}, 995)};
    l.Opti[3].swCeARamasEsteRest = true;
    l.vNrBareIn = 4;
    l.vNrCapetiOut = 1;
    l.vLungCapetiOut = 995;
    // Up to 5 bars are asked for, but only two in a row are alike. The result is never below 1
    // here, even for index 9, past the end.
    EXPECT_EQ(NrBareInGrup(l, 0, 5), 2);
    EXPECT_EQ(NrBareInGrup(l, 2, 2), 1); // other pieces
    EXPECT_EQ(NrBareInGrup(l, 9, 2), 1);

    EXPECT_TRUE(l.AreProfileExDebInOpti());
    // Bars 0 and 1 each get back 1000 + 5, so their rest grows from 1000 to 2005; that is over the
    // limit of 1500, so it is now cut in two. Bar 3 held nothing but a marked piece and
    // disappears, taking its 995 out of the totals of rests.
    l.StergeProfileExDebInOpti();
    EXPECT_FALSE(l.AreProfileExDebInOpti());
    ASSERT_EQ(l.Opti.size(), 3u);
    for (int i : {0, 1}) {
        EXPECT_EQ(l.Opti[size_t(i)].Profile.size(), 1u) << i;
        EXPECT_EQ(l.Opti[size_t(i)].LungRamas, 2005) << i;
        EXPECT_TRUE(l.Opti[size_t(i)].swRestulSeTaieInDoua) << i;
    }
    EXPECT_FALSE(l.Opti[2].swCeARamasEsteRest);
    EXPECT_EQ(l.vNrBareIn, 3);
    EXPECT_EQ(l.vNrCapetiOut, 0);
    EXPECT_EQ(l.vLungCapetiOut, 0);
    // 3000 + 3000 from the first two bars and 3000 + 900 from the third; below, three bars of
    // 6000.
    EXPECT_EQ(l.LungTotalProfileOptimizate(), 9900);
    EXPECT_EQ(l.LungTotalBareIntrate(), 18000);
}

TEST(OptiProfile, RestulFaraPieseleMarcateInDoua) {
    // Asks about bar 0: once the marked pieces are gone, is the rest cut in two, with those pieces
    // not fitting on the two parts? Each marked piece gives back its length plus 5, and the cut
    // between the parts takes another 5. Without rest2 the parts are about equal.
    const auto seTaie = [](std::vector<TDeOptimizat> piese, double ramas, int rest2 = 0) {
        TListaProfile l;
        l.SetariCNC.Deb_LungMaxRest = 2000;
        l.SetariCNC.Deb_LungRest2 = rest2;
        l.SetariCNC.Deb_GrosimeDisc = 5;
        l.Opti = {Bara(std::move(piese), ramas)};
        return l.RestulFaraPrExDebInOptiSeTaieInDouaSiPrExDebNuIntraPeCeleDouaJumatati(0);
    };
    EXPECT_FALSE(seTaie({Piesa(995, true), Piesa(900)}, 1000));       // 2000 is not longer than the limit
    EXPECT_FALSE(seTaie({Piesa(995, true)}, 1400));                   // halves of 1195 and 1200
    // 1000 + 1305 = 2305, less 5 for the cut, leaves parts of 1150, too short for 1300.
    EXPECT_TRUE(seTaie({Piesa(1300, true)}, 1000));                   // fits on neither half
    EXPECT_FALSE(seTaie({Piesa(1300, true)}, 1000, 500));             // 1800 and 500
    // 1000 + 705 + 705 = 2410 leaves about 1200 for each part: too short for both pieces together,
    // enough for one.
    EXPECT_FALSE(seTaie({Piesa(700, true), Piesa(700, true)}, 1000)); // one on each
}

TEST(OptiProfile, TexteDinPiese) {
    TDeOptimizat p;
    // Names and values are paired by number. Entry 1 has no value and still counts, while the gap
    // at 2 ends the reading, so entry 3 is left out.
    p.CampSupElmXML = "<CampSupElm 0N=\"Urgent\" 0V=\"da\" 1N=\"b\" 3N=\"d\"/>";
    p.InitializeazaCampSupElmDinXML();
    ASSERT_EQ(p.CampSupElm.size(), 2u);
    EXPECT_EQ(p.CampSupElm[0].Value, "da");
    EXPECT_TRUE(p.CampSupElmXML.isEmpty());
    // The XML text was emptied by the first call, and an empty text must not clear the list
    // already built.
    p.InitializeazaCampSupElmDinXML(); // again: they stay
    EXPECT_EQ(p.CampSupElm.size(), 2u);

    p.IDUnicProfil = 7;
    EXPECT_TRUE(p.EsteProfilDeBaza());
    // A piece that points to another profile, here 6 for piece 7, is no longer a base profile
    // itself.
    p.IDUnicProfilBaza = 6;
    EXPECT_FALSE(p.EsteProfilDeBaza());

    TListaProfile l;
    // The third bar repeats the first, and 0 stands for a piece without an order code: it is left
    // out of the order codes, but its offer code 10 is kept.
    for (int comanda : {3, 0, 3, 4}) {
        TDeOptimizat piesa;
        piesa.NumeCom = comanda == 4 ? "B" : "A";
        piesa.CodUnicOferta = 10 + comanda;
        piesa.CodUnicComanda = comanda;
        l.Opti.push_back(Bara({piesa}, 0));
    }
    // The same list is passed twice to show that repeats are dropped across lists too; what
    // remains keeps the order of first appearance, 13 before 10.
    const TComenziDinLista comenzi = NumeSiCoduriComenziDinListaProfile({l, l});
    EXPECT_EQ(comenzi.Nume, "A, B");
    EXPECT_EQ(comenzi.CoduriOferta, "13|10|14");
    EXPECT_EQ(comenzi.CoduriComanda, "3|4");
}
