// Texts, lists kept as texts, and the calls of link texts.
#include "KSComponents/text/Texte.h"
#include "KSComponents/text/Limbi.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/TexteFunctii.h"
#include "platform/base/Exception.h"

#include <gtest/gtest.h>

TEST(Texte, LinesAndBlanks) {
    EXPECT_EQ(PrimulRand("a"), "");
    EXPECT_EQ(PrimulRand("a\r\nb"), "a");
    EXPECT_TRUE(TexteEgaleFaraCR("a\r\nb", "a\nb"));
    EXPECT_FALSE(TexteEgaleFaraCR("a\nb", "ab"));
    EXPECT_EQ(InlocuiesteRanduriNoi("a\r\nb\n", "; "), "a; b; ");
    QString text = "a\tb\u00a0";
    InlocuiesteCaractereControl(text, '_');
    EXPECT_EQ(text, "a_b\u00a0");
    EXPECT_EQ(MarcheazaSpatiiLaMargini("  a b\n"), "□□a b□");
    EXPECT_EQ(MarcheazaSpatiiLaMargini("  "), "□□");
    EXPECT_EQ(TrimText(u"\t \u00a0a "), u"\u00a0a"); // a no-break blank is text
    QString lista;
    for (const char* element : {"x", "y", "z,", "t"}) AdaugaCuSeparator(lista, element, ",");
    EXPECT_EQ(lista, "x,y,z,t");
}

TEST(Texte, LettersWithoutMarks) {
    EXPECT_EQ(FaraDiacritice("Fereastră țăran ệ Ελληνικά 😀"), "Fereastra taran e Ελληνικα 😀");
    const QString jumatate = QString("ă") + QChar(0xD800) + "ș"; // half of a pair
    EXPECT_EQ(FaraDiacritice(jumatate), QString("a") + QChar(0xD800) + "s");
    const struct {
        const char *Text, *Cautat;
        bool LaInceput;
        int Pozitie, Lungime;
    } cazuri[] = {
        {"Fereastră țăran", "TARAN", false, 10, 5},
        {"Fereastră", "fere", true, 0, 4},
        {"Fereastră", "astra", true, -1, 0},
        {"xa\u0306\u0323b", "ă", false, 1, 3}, // separate marks belong to the match
        {"😀ăb", "AB", false, 2, 2},
        {"abc", "", false, -1, 0},
        {"", "a", true, -1, 0},
        {"abc", "\u0306", false, -1, 0},
    };
    for (const auto& c : cazuri) {
        const TPozitieText p = CautaTextNLS(c.Text, c.Cautat, c.LaInceput);
        EXPECT_EQ(p.Pozitie, c.Pozitie) << c.Text << " " << c.Cautat;
        EXPECT_EQ(p.Lungime, c.Lungime) << c.Text << " " << c.Cautat;
    }
    EXPECT_EQ(CautaTextNLS(jumatate, "S", false).Pozitie, 2);
}

TEST(Texte, TextsOfReportsToTranslate) {
    for (const char* text : {"Pagina", "Label profil", "Minim", "memo", "Setari", "Memoriu"})
        EXPECT_TRUE(EsteTextDeTradus(text)) << text;
    for (const char* text : {"", "12.5", "mm", "[]", "a1b", " Buc. ", "eur", "=Suma", "lblTotal", "Memo12", "Page_1",
                             "Nilvo", "NVTalvik 17"})
        EXPECT_FALSE(EsteTextDeTradus(text)) << text;
}

TEST(Texte, OfferIdentifiers) {
    EXPECT_TRUE(EsteIDUnicOfertaValid("20260504070809010ab3"));
    for (const QString& id : {QString(), QString("a'b"), QString("a\"b"), QString("a;b"), QString("a\\b"),
                              QString("a`b"), QString("a b"), QString("ă"), QString(65, 'a')})
        EXPECT_FALSE(EsteIDUnicOfertaValid(id)) << id.toStdString();
    EXPECT_NO_THROW(VerificaIDUnicOferta("a-b"));
    try {
        VerificaIDUnicOferta("%1'");
        FAIL();
    } catch (const EDoNotSendException& e) {
        EXPECT_EQ(e.Message(), "IDUnicOferta=%1' nu este un ID de oferta valid");
    }
}

TEST(ListeTexte, Membership) {
    EXPECT_FALSE(TextInTablou("A", {"a"}));
    EXPECT_TRUE(TextInTablou("A ", {" a"}, false, true));
    EXPECT_TRUE(TextInListaDelimitata("a,b", "a,b"));
    EXPECT_TRUE(TextInListaDelimitata("b", "a; b,c", ",;"));
    EXPECT_FALSE(TextInListaDelimitata("B", "a,b"));
    EXPECT_TRUE(TextInRanduri("", "", true));
    EXPECT_FALSE(TextInRanduri("x", "", true));
    EXPECT_TRUE(TextInRanduri("X", "a\r\n x \r\n", true));
    EXPECT_FALSE(TextInRanduri("X", "a\r\n x \r\n", false));
    EXPECT_TRUE(TextInRanduriSauGol("x", " \r\n"));
    EXPECT_TRUE(CodValoareInRanduri("C1", "v", "c2\nc1,V"));
    EXPECT_TRUE(CodValoareInRanduri("C1", "v", "c1"));
    EXPECT_FALSE(CodValoareInRanduri("C1", "v", "c1,w"));
    EXPECT_TRUE(TextInListaSauGoala("x", {}));
    EXPECT_FALSE(TextInListaSauGoala("x", {"y"}));
}

TEST(ListeTexte, SplittingAndJoining) {
    EXPECT_EQ(ElementListaDelimitata("a, b ;c", 1, ",;"), "b");
    EXPECT_EQ(CampDelimitat("a,b", 2), "");
    EXPECT_EQ(CampDelimitat("a,b", -1), "");
    EXPECT_EQ(ListaDinText("a\r\n\r\nb\n").ToQStringList(), QStringList({"a", "", "b"}));
    EXPECT_EQ(ListaDinText("a\nA").IndexOf("A"), 1);
    EXPECT_EQ(ImparteTextInLista("a, ,b", ',', true).ToQStringList(), QStringList({"a", "b"}));
    EXPECT_EQ(ImparteTextInLista("a, ,", ',', false, true).ToQStringList(), QStringList({"a", " ", ""}));
    EXPECT_TRUE(ImparteTextInLista("", ',').IsEmpty());
    EXPECT_EQ(RanduriInListaStringuri(" a \r\n\r\n b"), QStringList({"a", "b"}));
    EXPECT_EQ(ListaStringuriInRanduri({"a", "b", ""}), "a\nb");
    EXPECT_EQ(TextListaFaraRandNou({"a", "b"}), "a\r\nb");
    EXPECT_EQ(UnesteListaCuSeparator({"", "a", ""}, ", "), ", a, ");
    EXPECT_EQ(UnesteListaCuVirguleSiElibereaza({"", "a", ""}), "a, ");
    EXPECT_EQ(RanduriInTextCuVirgule("a\r\nb\nc"), "a, b, c");
    EXPECT_EQ(TextCuVirguleInRanduri("a, b"), "a\r\nb");
}

TEST(ListeTexte, ListsWithLists) {
    TStringList lista;
    lista.SetNameValueSeparator('>');
    SeteazaTextNumeValori(lista, "a\r\n\r\nb>1");
    EXPECT_EQ(lista.ToQStringList(), QStringList({"a>", "", "b>1"}));

    TStringList a{"x", "y"};
    AdaugaRanduriNoi(a, {"Y", "z", "z"});
    EXPECT_EQ(a.ToQStringList(), QStringList({"x", "y", "z"}));
    IntersecteazaListe(a, {}, true);
    EXPECT_EQ(a.Count(), 3);
    IntersecteazaListe(a, {"Z", "x"});
    EXPECT_EQ(a.ToQStringList(), QStringList({"x", "z"}));
    IntersecteazaListe(a, {});
    EXPECT_TRUE(a.IsEmpty());
}

TEST(TexteFunctii, Calls) {
    const struct {
        const char *Text, *Nume;
        QStringList Param;
    } cazuri[] = {
        {"F(1&#44;5, Q(2, 3)) >LEN(-10)", "F", {"1,5", "Q(2, 3)"}},
        {"+ifNotCCV()", "+ifNotCCV", {}},
        {" Otel ", "Otel", {}},
        {"F( , a)", "F", {"", "a"}},
        {"F(1", "", {}},
        {"F(G(1)", "", {}},
        {"(1)", "", {}},
    };
    for (const auto& c : cazuri) {
        const TApelFunctie apel = ParseazaApelFunctie(c.Text);
        EXPECT_EQ(apel.Nume, c.Nume) << c.Text;
        EXPECT_EQ(apel.Param, c.Param) << c.Text;
    }
}

TEST(TexteFunctii, Markers) {
    const QString linie = "A(1) >DXF(X,1,2) >DXF(Y,(3),4) >POS(B, 0, 1, M7)";
    EXPECT_EQ(MarcajDXF(linie, 0), "DXF(X,1,2)");
    EXPECT_EQ(MarcajDXF(linie, 1), "DXF(Y,(3),4)");
    EXPECT_EQ(MarcajDXF(linie, 2), "");
    EXPECT_EQ(MarcajDXF(linie, -1), "");
    EXPECT_EQ(MarcajPOS(linie), ">POS(B, 0, 1, M7)");
    EXPECT_EQ(MarcajPOS("A(1) >POS(B"), "");

    const struct {
        const char* Linie;
        double Valoare;
        int Stare;
    } cazuri[] = {
        {"Otel(S-20) >len(-10)", -10, 0},  {"Otel(S) >LEN(x)", 0, 1},
        {"Otel(S) >LEN(5", 0, 1},          {"Otel(S) >LEN(2,5)", 0, 1},
        {"Otel(S) // >LEN(5)", 0, 0},      {"// Otel(S) >LEN(5)", 0, 0},
        {"Otel(S) >LEN(5) >LEN(6)", 5, 2}, {"Otel(a//b) >LEN( 5.5 )", 5.5, 0},
        {"Otel(>LEN(5))", 0, 0},           {"Otel", 0, 0},
    };
    for (const auto& c : cazuri) {
        const TMarcajLEN marcaj = CitesteMarcajLEN(c.Linie);
        EXPECT_EQ(marcaj.Valoare, c.Valoare) << c.Linie;
        EXPECT_EQ(marcaj.Stare, c.Stare) << c.Linie;
    }
}

TEST(TexteFunctii, DeclaredNames) {
    EXPECT_EQ(ListaFunctiiScript({"procedure A; forward;", "  FUNCTION B(x: Integer): Integer;", "functional C;",
                                  "Procedure a;", "// procedure D;", "function  E : Integer;"}),
              QStringList({"A", "B", "E"}));
}

TEST(Limbi, BothWays) {
    EXPECT_EQ(NumeLimbaNativ("Romana"), "Română");
    EXPECT_EQ(NumeLimbaASCII("Ελληνικά"), "Greek");
    EXPECT_EQ(NumeLimbaNativ("English"), "English");
}
