// Markup texts: what they evaluate to, how they fail, and the place that an editor marks.
#include "KSComponents/data/KSClientDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/consumption/CalculareAdausuriText.h"
#include "design/engine/NVEngine.h"
#include "platform/base/Formate.h"
#include "tests/design/support/TestEngine.h"

#include <gtest/gtest.h>

namespace {

// Gives the tests one evaluator that is used again for text after text. Err() speaks of the latest
// evaluation, so a test reads it straight after the call it belongs to. Messages is declared
// before Evaluator because the evaluator is constructed from it, and members are built in the
// order of declaration.
class MarkupText : public testing::Test {
protected:
    // Returns "name=value" for each variable and the name of each separator; "!" when there is no result.
    QString Values(const QString& text, bool ignoreErrors = false) {
        // The 3 is the number of decimals kept, which is why 1/3 becomes 0.333. The last argument
        // is the series that SubSeries() compares with: SubSeries(Renov) counts as 1 and
        // SubSeries(Standard) as 0.
        const auto variables = Evaluator.EvalueazaExpAdausuri(text, 3, ignoreErrors, u"Renov"_s);
        if (!variables) return u"!"_s;
        QStringList items;
        for (const TVariabila& v : *variables) items << (v.EsteVariabila ? v.Den + u'=' + FloatInText(v.Val) : v.Den);
        return items.join(u' ');
    }

    TNVTrsStringsV2 Messages;
    TCalculareAdausuriText Evaluator{Messages};
};

TEST_F(MarkupText, EvaluatesLinesInOrder) {
    // A percentage is a plain fraction: 2*3 + 10% is 6.1, not 6.6. Names are case-sensitive, so
    // Pret and pret give 1*10+2 = 12. A note ends at the semicolon. 0/0 counts as 0, and IF leaves
    // the branch not chosen unevaluated, so 5/z does no harm there. An E inside a number is an
    // exponent, but alone it is a variable: 1.5+20+7 = 28.5.
    const std::pair<QString, QString> cases[] = {
        {u"a = 2; b \"Total\" = a*3 + 10%"_s, u"a=2 b=6.1"_s},
        {u"\r\n ;a=1\r\n\r\n- rest = ignored\n|\r_b2=a"_s, u"a=1 - | _b2=1"_s},
        {u"// note; x = 1"_s, u"x=1"_s},
        {u"Pret=1;pret=2;c=Pret*10+pret"_s, u"Pret=1 pret=2 c=12"_s},
        {u"a=-5;b=10-a"_s, u"a=-5 b=15"_s},
        {u"a=1/3;b=a*3"_s, u"a=0.333 b=0.999"_s},        // later lines see the rounded value
        {u"a=0.00049;b=0.0005"_s, u"a=0.001 b=0.001"_s}, // rounded in two steps
        {u"E=7;a=1.5E-3*1000+2e+1+E"_s, u"E=7 a=28.5"_s},
        {u"z=0;a=z/z;b=IF(ZERO(z),1,5/z);c=IF(z,ROUND(5/z),2)"_s, u"z=0 a=0 b=1 c=2"_s},
        {u"n=1E-9"_s, u"n=0"_s},
        {u"a=2.6;b=ROUNDDOWN(a)+if(LESS(a,3),100,200)"_s, u"a=2.6 b=102"_s},
        {u"Renov=5;a=subseries(Renov)*Renov+SubSeries(Standard)"_s, u"Renov=5 a=5"_s},
    };
    for (const auto& [text, values] : cases) {
        EXPECT_EQ(Values(text), values) << text.toStdString();
        EXPECT_EQ(Evaluator.Err(), QString());
    }
}

TEST_F(MarkupText, KeepsNamesAndExpressionsForShowing) {
    // value() throws when there is no result, so the indexing below never touches a missing list.
    const auto variables = Evaluator.EvalueazaExpAdausuri(u"a=-5;b \" Total \" = a*3 + 10%;|"_s, 3, false).value();
    EXPECT_EQ(variables[0].DenLung, u"a"_s);
    EXPECT_EQ(variables[1].DenLung, u"Total"_s);
    // Exp keeps the expression as written, while ExpCifre shows it with numbers put in. The value
    // of a goes in brackets, since a bare -5 could run into the operator before it, and 10% is
    // spelled out as 10/100.
    EXPECT_EQ(variables[1].Exp, u"a*3 + 10%"_s);
    EXPECT_EQ(variables[1].ExpCifre, u" (-5)*3 + 10/100"_s);
    EXPECT_EQ(variables[2].DenLung, QString());
}

TEST_F(MarkupText, ReportsErrors) {
    // Faults in the form of a line give no result even when errors are ignored. A repeated or
    // unknown variable stops the evaluation, leaving itself and the later ones at 0: "a=1;a=2;c=3"
    // yields 1, 0, 0. A faulty expression costs just its own value, so c=b+1 still becomes 1. A
    // division by zero spoils the whole expression, even when nested in a function or multiplied
    // by 0.
    const struct {
        QString Text, Error, WhenIgnored;
    } cases[] = {
        {u" \r\n"_s, u"Adaos inexistent !"_s, u"!"_s},
        {u"a=1;2b=1"_s, u"Variabila trebuie să înceapă cu o literă sau '_'"_s, u"!"_s},
        {u"a;b=1"_s, u"Lipsește '='"_s, u"!"_s},
        {u"a \"x=y\" = 1"_s, u"Lipsește '\"'. Denumirea nu poate fi definită!"_s, u"!"_s},
        {u"a b=1"_s, u"Eroare"_s, u"!"_s},
        {u"a \"x\" b=1"_s, u"Eroare"_s, u"!"_s},
        {u"a=1;a=2;c=3"_s, u"Această variabilă a mai fost declarată! (a)"_s, u"a=1 a=0 c=0"_s},
        {u"a=1;b=c+a;c=3"_s, u"Variabilă \"c\" inexistentă sau necalculată!\r\n(b=c+a)"_s, u"a=1 b=0 c=0"_s},
        {u"a=a"_s, u"Variabilă \"a\" inexistentă sau necalculată!\r\n(a=a)"_s, u"a=0"_s},
        {u"z=0;a=5/z"_s, u"Expresie eronată: 5/0"_s, u"z=0 a=0"_s},
        {u"a=1+IF(LESS(-(5/0),1),2,3)"_s, u"Expresie eronată: 1+IF(LESS(-(5/0),1),2,3)"_s, u"a=0"_s},
        {u"a=IF(1,0*INT(5/0),3)"_s, u"Expresie eronată: IF(1,0*INT(5/0),3)"_s, u"a=0"_s},
        {u"a=2;b= a*( ;c=b+1"_s, u"Expresie eronată: 2*("_s, u"a=2 b=0 c=1"_s},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Text.toStdString());
        EXPECT_EQ(Values(c.Text), u"!"_s);
        // Read before the next call, because evaluating again with errors ignored replaces the
        // message.
        EXPECT_EQ(Evaluator.Err(), c.Error);
        EXPECT_EQ(Values(c.Text, true), c.WhenIgnored);
    }
    EXPECT_EQ(Evaluator.Err(), QString()); // an ignored expression is no error
}

TEST_F(MarkupText, ANameToShowCannotAddLines) {
    // The quote and the line break in the name would otherwise close it early and let b=9 and c=8
    // in as variables. Just a=-2.5 may come back.
    EXPECT_EQ(Values(TCalculareAdausuriText::LinieVariabila(u"a"_s, u"Profil 1\"; b=9\r\nc=8"_s, -2.5)), u"a=-2.5"_s);
}

TEST_F(MarkupText, TellsAnEditorOnlyOfFaultsInItsOwnText) {
    TDataSet& categories = SharedEngine().TabConsDeb()->cdsCatAdausuri;
    const auto marked = [&](const QString& text, const QString& extra) {
        // The pair stays at (0, 0) unless the callback runs, so that value means nothing was
        // marked.
        std::pair place(0, 0);
        Evaluator.VerificaAdausuri(text, 3, categories, extra, [&](int at, int length) { place = {at, length}; });
        return place;
    };
    EXPECT_EQ(marked(u"a = Profile + Sup"_s, u"Sup = 1\r\n"_s), std::pair(0, 0));
    // Without the extra line Sup is unknown, and its three characters are marked. Profile stands
    // before it and is accepted.
    EXPECT_EQ(marked(u"a = Profile + Sup"_s, {}), std::pair(15 + 2, 3));
    // The fault lies in the extra text, which the editor does not show, so no place is reported.
    // Err() is still set, so a caller cannot take a missing mark for success.
    EXPECT_EQ(marked(u"a = 1"_s, u"b = Lipsa\r\n"_s), std::pair(0, 0));
    EXPECT_NE(Evaluator.Err(), QString());
}

} // namespace
