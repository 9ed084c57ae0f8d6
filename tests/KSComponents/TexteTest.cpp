// Texts, lists kept as texts, and the calls of link texts.
#include "KSComponents/text/Texte.h"
#include "KSComponents/text/Limbi.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/TexteFunctii.h"
#include "platform/base/Exception.h"

#include <gtest/gtest.h>

TEST(Texte, LinesAndBlanks) {
    // Without a line break there is no first line, and the result is empty, not the whole text.
    EXPECT_EQ(PrimulRand(u"a"_s), "");
    EXPECT_EQ(PrimulRand(u"a\r\nb"_s), "a");
    EXPECT_TRUE(TexteEgaleFaraCR(u"a\r\nb"_s, u"a\nb"_s));
    // Only the CR is ignored; a missing LF still makes the texts different.
    EXPECT_FALSE(TexteEgaleFaraCR(u"a\nb"_s, u"ab"_s));
    EXPECT_EQ(InlocuiesteRanduriNoi(u"a\r\nb\n"_s, u"; "_s), "a; b; ");
    QString text = u"a\tb\u00a0"_s;
    InlocuiesteCaractereControl(text, '_');
    // The tab is a control character and is replaced, the no-break blank is not.
    EXPECT_EQ(text, "a_b\u00a0");
    // A line break at the end is marked like a blank, while blanks between the letters stay.
    EXPECT_EQ(MarcheazaSpatiiLaMargini(u"  a b\n"_s), "□□a b□");
    EXPECT_EQ(MarcheazaSpatiiLaMargini(u"  "_s), "□□");
    EXPECT_EQ(TrimText(u"\t \u00a0a "), u"\u00a0a"); // a no-break blank is text
    QString lista;
    // "z," already ends with the separator, so no second one is put before "t".
    for (const char* element : {"x", "y", "z,", "t"}) AdaugaCuSeparator(lista, element, u","_s);
    EXPECT_EQ(lista, "x,y,z,t");
}

TEST(Texte, LettersWithoutMarks) {
    EXPECT_EQ(FaraDiacritice(u"Fereastră țăran ệ Ελληνικά 😀"_s), "Fereastra taran e Ελληνικα 😀");
    // Half a pair is not valid text, but it has to pass through unchanged and may not disturb the
    // letters beside it.
    const QString jumatate = u"ă"_s + QChar(0xD800) + u"ș"_s; // half of a pair
    EXPECT_EQ(FaraDiacritice(jumatate), u"a"_s + QChar(0xD800) + u"s"_s);
    // Position and length refer to the original text in UTF-16 units, so the result can be used to
    // mark the place: 😀 takes two units, and "ăb" after it is found at 2. Separate marks are
    // counted in, which makes "a" with two marks 3 long. Nothing found is -1 with length 0, also
    // when the searched text is empty or consists only of a mark.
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
    EXPECT_EQ(CautaTextNLS(jumatate, u"S"_s, false).Pozitie, 2);
}

TEST(Texte, TextsOfReportsToTranslate) {
    for (const char* text : {"Pagina", "Label profil", "Minim", "memo", "Setari", "Memoriu"})
        EXPECT_TRUE(EsteTextDeTradus(text)) << text;
    // Not translated are numbers, units and currencies whatever their case or outer blanks,
    // formulas with "=", names of report objects, and the program's own names. "Memoriu" above
    // shows that the beginning "Memo" alone does not make an object name.
    for (const char* text : {"", "12.5", "mm", "[]", "a1b", " Buc. ", "eur", "=Suma", "lblTotal", "Memo12", "Page_1",
                             "Nilvo", "NVTalvik 17"})
        EXPECT_FALSE(EsteTextDeTradus(text)) << text;
}

TEST(Texte, OfferIdentifiers) {
    EXPECT_TRUE(EsteIDUnicOfertaValid(u"20260504070809010ab3"_s));
    // Quotes, semicolon, backslash, backtick, blank, letters outside ASCII, an empty text and 65
    // characters are each refused.
    for (const QString& id :
         {QString(), u"a'b"_s, u"a\"b"_s, u"a;b"_s, u"a\\b"_s, u"a`b"_s, u"a b"_s, u"ă"_s, QString(65, 'a')})
        EXPECT_FALSE(EsteIDUnicOfertaValid(id)) << id.toStdString();
    EXPECT_NO_THROW(VerificaIDUnicOferta(u"a-b"_s));
    // Caught by hand because the message matters too: the "%1" in the identifier has to appear as
    // it is and may not be taken for a placeholder.
    try {
        VerificaIDUnicOferta(u"%1'"_s);
        FAIL();
    } catch (const EDoNotSendException& e) {
        EXPECT_EQ(e.Message(), "IDUnicOferta=%1' nu este un ID de oferta valid");
    }
}

TEST(ListeTexte, Membership) {
    EXPECT_FALSE(TextInTablou(u"A"_s, {u"a"_s}));
    EXPECT_TRUE(TextInTablou(u"A "_s, {u" a"_s}, false, true));
    // The text contains the separator and so equals no single element; it counts because it is the
    // whole list.
    EXPECT_TRUE(TextInListaDelimitata(u"a,b"_s, u"a,b"_s));
    // Each character of the last argument separates by itself, and blanks around an element are
    // ignored.
    EXPECT_TRUE(TextInListaDelimitata(u"b"_s, u"a; b,c"_s, u",;"_s));
    EXPECT_FALSE(TextInListaDelimitata(u"B"_s, u"a,b"_s));
    EXPECT_TRUE(TextInRanduri(u""_s, u""_s, true));
    EXPECT_FALSE(TextInRanduri(u"x"_s, u""_s, true));
    EXPECT_TRUE(TextInRanduri(u"X"_s, u"a\r\n x \r\n"_s, true));
    EXPECT_FALSE(TextInRanduri(u"X"_s, u"a\r\n x \r\n"_s, false));
    EXPECT_TRUE(TextInRanduriSauGol(u"x"_s, u" \r\n"_s));
    // Each line holds a code and a value, compared without regard to case. A line with the code
    // alone fits every value, as the next check shows.
    EXPECT_TRUE(CodValoareInRanduri(u"C1"_s, u"v"_s, u"c2\nc1,V"_s));
    EXPECT_TRUE(CodValoareInRanduri(u"C1"_s, u"v"_s, u"c1"_s));
    EXPECT_FALSE(CodValoareInRanduri(u"C1"_s, u"v"_s, u"c1,w"_s));
    // An empty list means no restriction, so everything is in it.
    EXPECT_TRUE(TextInListaSauGoala(u"x"_s, {}));
    EXPECT_FALSE(TextInListaSauGoala(u"x"_s, {u"y"_s}));
}

TEST(ListeTexte, SplittingAndJoining) {
    EXPECT_EQ(ElementListaDelimitata(u"a, b ;c"_s, 1, u",;"_s), "b");
    EXPECT_EQ(CampDelimitat(u"a,b"_s, 2), "");
    EXPECT_EQ(CampDelimitat(u"a,b"_s, -1), "");
    // Empty lines in the middle are kept, but the line break at the end does not add another one.
    EXPECT_EQ(ListaDinText(u"a\r\n\r\nb\n"_s).ToQStringList(), QStringList({u"a"_s, u""_s, u"b"_s}));
    EXPECT_EQ(ListaDinText(u"a\nA"_s).IndexOf(u"A"_s), 1);
    EXPECT_EQ(ImparteTextInLista(u"a, ,b"_s, ',', true).ToQStringList(), QStringList({u"a"_s, u"b"_s}));
    // Without the first switch, blank elements stay, even the one after the last comma. The second
    // switch keeps their blanks untrimmed.
    EXPECT_EQ(ImparteTextInLista(u"a, ,"_s, ',', false, true).ToQStringList(), QStringList({u"a"_s, u" "_s, u""_s}));
    EXPECT_TRUE(ImparteTextInLista(u""_s, ',').IsEmpty());
    EXPECT_EQ(RanduriInListaStringuri(u" a \r\n\r\n b"_s), QStringList({u"a"_s, u"b"_s}));
    EXPECT_EQ(ListaStringuriInRanduri({u"a"_s, u"b"_s, u""_s}), "a\nb");
    EXPECT_EQ(TextListaFaraRandNou({u"a"_s, u"b"_s}), "a\r\nb");
    // Here the separator stands between all elements, also beside empty ones. The next function
    // puts it only where the result already has some text, so the empty first element leaves no
    // trace.
    EXPECT_EQ(UnesteListaCuSeparator({u""_s, u"a"_s, u""_s}, u", "_s), ", a, ");
    EXPECT_EQ(UnesteListaCuVirguleSiElibereaza({u""_s, u"a"_s, u""_s}), "a, ");
    EXPECT_EQ(RanduriInTextCuVirgule(u"a\r\nb\nc"_s), "a, b, c");
    EXPECT_EQ(TextCuVirguleInRanduri(u"a, b"_s), "a\r\nb");
}

TEST(ListeTexte, ListsWithLists) {
    TStringList lista;
    lista.SetNameValueSeparator('>');
    SeteazaTextNumeValori(lista, u"a\r\n\r\nb>1"_s);
    // A line without the separator becomes a name with an empty value, while an empty line stays
    // empty.
    EXPECT_EQ(lista.ToQStringList(), QStringList({u"a>"_s, u""_s, u"b>1"_s}));

    TStringList a{u"x"_s, u"y"_s};
    // "Y" is already there as "y", since case does not count, and the repeated "z" is added once.
    AdaugaRanduriNoi(a, {u"Y"_s, u"z"_s, u"z"_s});
    EXPECT_EQ(a.ToQStringList(), QStringList({u"x"_s, u"y"_s, u"z"_s}));
    // With the last argument set, an empty second list means no restriction; without it, as
    // further down, the intersection is empty.
    IntersecteazaListe(a, {}, true);
    EXPECT_EQ(a.Count(), 3);
    IntersecteazaListe(a, {u"Z"_s, u"x"_s});
    EXPECT_EQ(a.ToQStringList(), QStringList({u"x"_s, u"z"_s}));
    IntersecteazaListe(a, {});
    EXPECT_TRUE(a.IsEmpty());
}

TEST(TexteFunctii, Calls) {
    // Only the first call is read. A comma inside inner brackets does not split, and &#44; is a
    // comma that belongs to the parameter. If a bracket is not closed, the name is empty too, so
    // an empty name means no usable call.
    const struct {
        const char *Text, *Nume;
        QStringList Param;
    } cazuri[] = {
        {"F(1&#44;5, Q(2, 3)) >LEN(-10)", "F", {u"1,5"_s, u"Q(2, 3)"_s}},
        {"+ifNotCCV()", "+ifNotCCV", {}},
        {" Otel ", "Otel", {}},
        {"F( , a)", "F", {u""_s, u"a"_s}},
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
    const QString linie = u"A(1) >DXF(X,1,2) >DXF(Y,(3),4) >POS(B, 0, 1, M7)"_s;
    EXPECT_EQ(MarcajDXF(linie, 0), "DXF(X,1,2)");
    // The marker ends at the bracket that closes it, not at the first one, so "(3)" stays inside.
    // MarcajDXF leaves out the ">" that MarcajPOS keeps.
    EXPECT_EQ(MarcajDXF(linie, 1), "DXF(Y,(3),4)");
    EXPECT_EQ(MarcajDXF(linie, 2), "");
    EXPECT_EQ(MarcajDXF(linie, -1), "");
    EXPECT_EQ(MarcajPOS(linie), ">POS(B, 0, 1, M7)");
    EXPECT_EQ(MarcajPOS(u"A(1) >POS(B"_s), "");

    // Stare is 0 if there is no marker or a good one, 1 if its value cannot be read, and 2 if
    // there are several, in which case the first value is kept. "//" ends the line only outside
    // brackets, and a marker inside brackets is an ordinary parameter.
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
    // The keyword may have any case but must be a whole word, so "functional" does not count. "a"
    // is dropped because "A" came first, and a declaration behind "//" is skipped.
    EXPECT_EQ(
        ListaFunctiiScript({u"procedure A; forward;"_s, u"  FUNCTION B(x: Integer): Integer;"_s, u"functional C;"_s,
                            u"Procedure a;"_s, u"// procedure D;"_s, u"function  E : Integer;"_s}),
        QStringList({u"A"_s, u"B"_s, u"E"_s}));
}

TEST(Limbi, BothWays) {
    EXPECT_EQ(NumeLimbaNativ(u"Romana"_s), "Română");
    EXPECT_EQ(NumeLimbaASCII(u"Ελληνικά"_s), "Greek");
    // A name that is the same in both forms comes back unchanged.
    EXPECT_EQ(NumeLimbaNativ(u"English"_s), "English");
}
