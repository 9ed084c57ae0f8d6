// The arithmetic texts of the catalogues.
#include "KSComponents/text/Expresii.h"

#include <gtest/gtest.h>

// Texts are parsed as arithmetic with functions and names, and the result is an optional that is
// empty when the text is invalid or the value must not be used. Values are compared exactly, so
// 0.1+0.2 has to come out as 0.3 itself. Names get their values from X and Y, from parallel lists
// or from a callback, and a TExpresie keeps a parsed text for repeated evaluation. Differences as
// small as 1e-11 count as equality, both in comparisons and in the condition of IF.
TEST(Expresii, Values) {
    const struct {
        const char* Text;
        double Valoare;
    } cazuri[] = {
        {"2*3 + 10/100", 6.1},
        {"-(2-5)*-1", -3},
        {"1.5E-3*2", 0.003},
        {" .5 + 2. ", 2.5},
        {"8/4/2-1-1", -1},
        {"2+3*4", 14},
        {"--2", 2},
        {"10/0", 100000000000},
        {"0/0", 0},
        {"0.1+0.2", 0.3},
        {"int(2.9999999999999)", 3},
        {"FRAC(2.9999999999999)", 0},
        {"FRAC(-2.25)", -0.25},
        {"INT(-1e100)", -1e100},
        {"IF(1,2,3)+IF(0,2,3)+IF(1e-11,2,3)", 8},
        {"ROUND(2.5)+ROUND(-2.5)+ROUND(1.005,2)+ROUND(14.5,-1)", 21.01},
        {"ROUNDUP(2.00000000001)+ROUNDUP(-2.1)+ROUNDUP(0.301,1)+ROUNDUP(0.1*3,1)", -0.3},
        {"ROUNDDOWN(2.9)+ROUNDDOWN(-2.9)+ROUNDDOWN(0.39,1)+ROUNDDOWN(199,-2)", 100.3},
        {"ABS(-2)*10+ZERO(0)+NOTZERO(0)", 21},
        {"EQUAL(0.3,0.1+0.2)+INEQUAL(1,2)*10+LESS(1,1.00000000001)*100", 11},
        {"GREATER(2,1)+LESSOREQUAL(1.00000000001,1)*10+GREATEROREQUAL(1,2)*100", 11},
        {"IF (GREATER(3, 2), ABS ( -1 ), 0)", 1},
    };
    // Several rows add up calls so that one number checks them all. For ROUNDUP it is 2 - 3 + 0.4
    // + 0.3 = -0.3: a tiny excess is ignored and negative values move away from zero. A constant
    // zero divisor still gives a number, 10/0 being 1e11.
    for (const auto& c : cazuri) EXPECT_EQ(EvalueazaExpresie(c.Text), c.Valoare) << c.Text;
}

TEST(Expresii, InvalidTexts) {
    for (const char* text :
         {"",        " ",           "2+",    "2,5",          "(1",          "1)",          "X",     "FOO(1)",
          "5%",      "2x",          "2 3",   "1.2.3",        "1e",          ".",           "1e400", "()",
          "IF(1,2)", "IF(1,2,3,4)", "ABS()", "ROUND(1,2,3)", "1e300*1e300", "SUBSERIES(a", "*2",    "2**3"})
        EXPECT_FALSE(EvalueazaExpresie(text)) << text;
    // The literal has two characters; the embedded zero must be seen as a wrong character and not
    // as the end of the text.
    EXPECT_FALSE(EvalueazaExpresie(u"1\0"_s));
    EXPECT_TRUE(EvalueazaExpresie(QString(200, '(') + u"1"_s + QString(200, ')')));
    // 200 open brackets are the limit. It is what lets a million of them return empty instead of
    // using up the stack, while signs do not count as nesting.
    EXPECT_FALSE(EvalueazaExpresie(QString(201, '(') + u"1"_s + QString(201, ')')));
    EXPECT_FALSE(EvalueazaExpresie(QString(1000000, '(')));
    EXPECT_EQ(EvalueazaExpresie(QString(1000000, '-') + u"1"_s), 1);
}

TEST(Expresii, DeepestNestingFitsTheStack) {
    QString text = u"1"_s;
    // Each level evaluates to 1 + 1 * 0 = 1, since the condition is 1 and the nested text sits in
    // the branch not taken.
    for (int i = 0; i < 200; ++i) text = u"1+1*IF(1,0,"_s + text + u")"_s; // four values wait at every level
    EXPECT_EQ(EvalueazaExpresie(text), 1);
}

TEST(Expresii, SubSeries) {
    EXPECT_EQ(EvalueazaExpresie(u"SubSeries(Alfa, Beta 70)"_s, u"beta 70"_s), 1);
    // Without a series to look for, the call gives 0 and is not an error.
    EXPECT_EQ(EvalueazaExpresie(u"SubSeries(Alfa, Beta 70)"_s), 0);
    EXPECT_EQ(EvalueazaExpresie(u"SUBSERIES(\"Beta 70\", 'x')*2+1"_s, u"BETA 70"_s), 3);
}

TEST(Expresii, Variables) {
    const QString treapta = u"IF(GREATER(X,100), ROUNDUP(X/100), 1)"_s;
    EXPECT_EQ(EvalueazaExpresieXY(treapta, 250, 0), 3);
    EXPECT_EQ(EvalueazaExpresieXY(treapta, 80, 0), 1);
    // X is cut to three decimals before use: 0.123 * 1000 + 0.5 = 123.5, where the unrounded value
    // would give 123.9.
    EXPECT_EQ(EvalueazaExpresieXY(u"x*1000+y"_s, 0.1234, 0.5), 123.5);
    EXPECT_FALSE(EvalueazaExpresieXY(u"x+z"_s, 1, 2));
    // Names ignore case, and of two equal ones the first wins: 5 * 2 + 0.5 = 10.5.
    EXPECT_EQ(EvalueazaExpresieCuVariabile(u"length*2 + _a1"_s, {u"Length"_s, u"LENGTH"_s, u"_a1"_s}, {5, 6, 0.5}),
              10.5);
    EXPECT_FALSE(EvalueazaExpresieCuVariabile(u"Length*2 + LengthX"_s, {u"Length"_s}, {5}));
    // B has a name but no value in the shorter list, so the text has no result.
    EXPECT_FALSE(EvalueazaExpresieCuVariabile(u"B"_s, {u"A"_s, u"B"_s}, {5}));
}

TEST(Expresii, NothingIsChargedForADivisionByZero) {
    const struct {
        QString Text;
        std::optional<double> Valoare;
    } cazuri[] = {
        {u"X/Y"_s, {}}, {u"2 + INT(X/(Y*3))"_s, {}},   {u"IF(X/Y, 1, 2)"_s, {}},
        {u"Y/Y"_s, 0},  {u"IF(ZERO(Y), 7, X/Y)"_s, 7},
    };
    for (const auto& [text, valoare] : cazuri) {
        // All three ways of supplying values must agree. A zero divisor that comes from a variable
        // empties the result, even inside INT or a condition, unless the numerator is zero too or
        // the division sits in a branch not taken.
        EXPECT_EQ(EvalueazaExpresieXY(text, 5, 0), valoare) << text.toStdString();
        EXPECT_EQ(EvalueazaExpresieCuVariabile(text, {u"X"_s, u"Y"_s}, {5, 0}), valoare) << text.toStdString();
        const auto deNume = [](const QString& nume, QString&) { return nume == u"X"_s ? 5.0 : 0.0; };
        EXPECT_EQ(EvalueazaExpresieCuFunctie(text, deNume), valoare) << text.toStdString();
    }
}

TEST(Expresii, ResolverIsAskedForEveryName) {
    QStringList cerute;
    const auto valoare = [&cerute](const QString& nume, QString& eroare) {
        cerute += nume;
        if (nume == u"rau"_s) eroare = u"necunoscut"_s;
        return -1e100;
    };
    EXPECT_EQ(EvalueazaExpresieCuFunctie(u"IF(1, a, b) + a"_s, valoare), -2e100); // marks survive the rounding
    // The callback is asked once per occurrence, in text order and for both branches, so b is
    // requested although IF picks a.
    EXPECT_EQ(cerute, QStringList({u"a"_s, u"b"_s, u"a"_s}));
    EXPECT_FALSE(EvalueazaExpresieCuFunctie(u"IF(1, 1, rau)"_s, valoare)); // also in the branch not taken

    const TExpresie expresie(u"a/2"_s);
    EXPECT_EQ(expresie.Evalueaza([](const QString&, QString&) { return 3; }), 1.5);
    EXPECT_EQ(TExpresie(expresie).Evalueaza([](const QString&, QString&) { return 5; }), 2.5);
    EXPECT_FALSE(TExpresie(u"a/"_s).Valida());
}

TEST(Expresii, NamesReplacedInText) {
    // A negative value gets brackets, or the text would read "a - -2". Whole names are replaced
    // whatever their case, so "xa" stays.
    EXPECT_EQ(InlocuiesteVariabilaInExpresie(u"a - x + xa"_s, u"X"_s, -2), "a - (-2) + xa");
    EXPECT_EQ(InlocuiesteVariabilaInExpresie(u"xx x_ x2 2x X"_s, u"x"_s, 0.5), "xx x_ x2 2x 0.5");
    EXPECT_EQ(InlocuiesteVariabilaInExpresie(u"a"_s, u""_s, 1), "a");
}
