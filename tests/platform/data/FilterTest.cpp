// Filter texts on a small table: which rows pass, and what is refused.
#include "platform/data/Filter.h"

#include "platform/base/Formate.h"
#include "platform/data/DatabaseError.h"

#include <QElapsedTimer>
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Rows are named by their field Pozitie, which counts from 1.
class FilterTest : public testing::Test {
protected:
    // The order of these definitions matters: Add fills the columns from A on by position, so a
    // test's values stand for A, B, N, F, L, D, Zi, Pret, Steag and Data in turn.
    FilterTest() {
        FFields.Add(u"Pozitie"_s, ftInteger);
        FFields.Add(u"A"_s, ftWideString, 20);
        FFields.Add(u"B"_s, ftWideString, 20);
        FFields.Add(u"N"_s, ftInteger);
        FFields.Add(u"F"_s, ftFloat);
        FFields.Add(u"L"_s, ftBoolean);
        FFields.Add(u"D"_s, ftDateTime);
        FFields.Add(u"Zi"_s, ftDate);
        FFields.Add(u"Pret"_s, ftBCD, 10).Precision = 2;
        FFields.Add(u"Steag"_s, ftString, 1);
        FFields.Add(u"Data"_s, ftTime);
        FFields.AddCalculated(u"Suma"_s, ftFloat);
        // Built last, because the rows take their columns from the finished list of fields.
        FRows = TRows(FFields);
    }

    // Value i goes to column i + 1, since column 0 holds the row's number. An invalid QVariant or
    // a value left out at the end gives NULL: Add({}) makes a row with nothing but its number.
    void Add(const QVariantList& values) {
        const TRow row = FRows.Append();
        // The count is read after Append, so it already includes this row and the first row gets
        // 1.
        FRows.Writable(0).SetWhole(row, FRows.Count());
        for (int i = 0; i < values.size(); ++i)
            FRows.Writable(i + 1).SetCell(row, VariantInCell(values[i], FFields[i + 1]));
    }

    // Compiles once, then tests the rows in their stored order, so the expected numbers ascend. A
    // refused text throws out of here and fails the test.
    std::vector<int> Passing(const QString& text) const {
        const TFilter filter = TFilter::Compile(text, FFields);
        std::vector<int> rows;
        for (TRow row : FRows.InOrder())
            if (filter.Passes({FRows, row})) rows.push_back(int(FRows.Column(0).Whole(row)));
        return rows;
    }

    // Returns a word instead of failing when the text compiles, so that the comparison in the
    // caller shows which text got through.
    QString Refusal(const QString& text) const {
        try {
            TFilter::Compile(text, FFields);
            return u"accepted"_s;
        } catch (const EDatabaseError& e) {
            return e.Message();
        }
    }

    TFieldDefs FFields;
    TRows FRows;
};

// Sets the process's formats for one test.
class TFormats {
public:
    // FFormer is filled before the body runs and so keeps the settings as they were. The object
    // has to live through the compiling and the passing, hence a named local at the start of a
    // test.
    TFormats(QChar decimal, const QString& date) : FFormer(FormatSettings()) {
        TFormatSettings f = FFormer;
        f.DecimalSeparator = decimal;
        f.ShortDateFormat = date;
        SetFormatSettings(f);
    }
    // Runs also when a test is left early, so the next test does not inherit a decimal comma.
    ~TFormats() { SetFormatSettings(FFormer); }

private:
    TFormatSettings FFormer;
};

struct TCase {
    const char* Filter;
    std::vector<int> Rows;
};

// Row 6 has NULL in A and row 7 an empty text. A='' takes both and A<>'' neither, while A IS NULL
// tells them apart; the same pair in B is rows 4 and 5.
TEST_F(FilterTest, Texts) {
    Add({u"F000"_s, u"x"_s});
    Add({u"F000T12"_s, u"x"_s});
    Add({u"F000T123"_s, u"y"_s});
    Add({u"F000Sab"_s, QVariant()});
    Add({u"P"_s, u""_s});
    Add({QVariant(), u"y"_s});
    Add({u""_s, u"x"_s});
    Add({u"d'x"_s, u"50%"_s});
    Add({u"ș"_s, u"a_b"_s});
    // Where a case is less plain: LIKE 'F000T__' wants exactly two more characters, so F000T12
    // passes and F000T123 does not. BETWEEN includes its upper end, F000T12. SUBSTRING counts from
    // 1, so character 5 of F000T12 is the T. In '50 mm' LIKE B the pattern comes from the row:
    // '50%' in row 8. Texts compare by case, and 'P' sorts before 'd'.
    const TCase cases[] = {
        {"", {1, 2, 3, 4, 5, 6, 7, 8, 9}},
        {"(A='F000' OR A LIKE 'F000T__'  OR A LIKE 'F000S%' OR A LIKE 'P')", {1, 2, 4, 5}},
        {"((A='F000'AND B='x'OR A IN ('P')) AND NOT A IN ('C3'))", {1, 5}},
        {"B='x' AND A='P' OR A='P'", {5}},
        {"A='P' OR A='F000' AND B='y'", {5}}, // AND binds closer
        {"A IS NULL", {6}},
        {"A=NULL or a = 'P'", {5, 6}},
        {"(A IS NULL OR A='' OR A='E')", {6, 7}},
        {"A=''", {6, 7}},
        {"A<>'' AND B<>''", {1, 2, 3, 8, 9}},
        {"(NOT(A IS NULL) AND (A<>''))", {1, 2, 3, 4, 5, 8, 9}},
        {"A='d''x'", {8}},
        {"A=N'ș'", {9}},
        {"[A]='P' OR \"a\"='d''x' OR t.A='ș' OR [t].[A]='F000'", {1, 5, 8, 9}},
        {"A='p'", {}},
        {"LOWER(A)='p' OR LOWER(A) LIKE '%sab%'", {4, 5}},
        {"NOT(A LIKE '%_')", {6, 7}},
        {"B LIKE '50*%' ESCAPE '*' OR B LIKE '%!_%' ESCAPE '!'", {8, 9}},
        {"A LIKE '%0%0%1%3'", {3}},
        {"'50 mm' LIKE B", {8}},
        {"A NOT LIKE 'F%' AND A NOT IN ('P', '')", {8, 9}},
        {"'P'=A", {5}},
        {"A > 'F000T12' AND A < 'd'", {3, 5}},
        {"A BETWEEN 'F000S' AND 'F000T12'", {2, 4}},
        {"A IN ('P', B) OR B IN (A)", {5}},
        {"A || B = 'Fx' OR A+B='d''x50%'", {8}},
        {"LENGTH(A)=4 OR SUBSTRING(A, 5)='T12' OR SUBSTRING(A, 5, 1)='S'", {1, 2, 4}},
        {"TRIM(' P ')=A", {5}},
    };
    // The filter is printed with a mismatch, and EXPECT lets the remaining cases run. The texts
    // become QString as UTF-8, which the case with 'ș' relies on.
    for (const TCase& c : cases) EXPECT_EQ(Passing(c.Filter), c.Rows) << c.Filter;
}

// With a decimal comma, F>=12,5 reads one number, but in the list of IN the comma separates: F IN
// (12,5) means 12 or 5 and takes rows 2 and 3. The point is read as well, as in 1.25E1.
TEST_F(FilterTest, Numbers) {
    const TFormats formats(',', u"dd.mm.yyyy"_s);
    Add({u"7"_s, {}, 11, 12.5});
    Add({u"x"_s, {}, 5, 12.0});
    Add({{}, {}, 0, 5});
    Add({u""_s, {}, {}, {}});
    // A comparison with NULL fails but its negation passes: N<>11 leaves row 4 out, NOT N=11 lets
    // it in. Division by zero gives NULL, so N/0=1 and N/0<>1 both fail. Whole numbers are
    // compared with fractions unrounded: 5 lies between 4.5 and 5.5 and equals neither. N+F*2 is
    // 11 + 25 = 36 in row 1.
    const TCase cases[] = {
        {"N=NULL or N=0", {3, 4}},
        {"N IS NULL OR N=''", {4}},
        {"NOT(N IS NULL) AND N<>''", {1, 2, 3}},
        {"N<>11", {2, 3}},
        {"NOT N=11", {2, 3, 4}},
        {"NOT N IS NULL", {1, 2, 3}},
        {"F>=12,5", {1}},
        {"F IN (12,5)", {2, 3}},
        {"(F >= 12,4999999999) and (F <= 12,5000000001)", {1}},
        {"F=1.25E1", {1}},
        {"N='5' OR F='12,5'", {1, 2}},
        {"N=5.5", {}},
        {"N>4.5 AND N<5.5", {2}},
        {"N IN (5.5, 11, NULL)", {1, 4}},
        {"N BETWEEN 5 AND 11", {1, 2}},
        {"N+F*2=36 OR -N=-5", {1, 2}},
        {"N/0 IS NULL", {1, 2, 3, 4}},
        {"N/0=1 OR N/0<>1", {}},
        {"N>F", {}},
        {"A=7", {1}},
        {"A<N", {1}}, // "x" is no number: it compares with nothing
        {"Pozitie=1 AND (1=1)", {1}},
        {"1=0", {}},
        {"0=0", {1, 2, 3, 4}},
        {"(0=1) OR N=5", {2}},
        {"NULL=NULL", {1, 2, 3, 4}},
    };
    for (const TCase& c : cases) EXPECT_EQ(Passing(c.Filter), c.Rows) << c.Filter;
}

// L is true, false and NULL in rows 1 to 3. NULL behaves like False for NOT L, L IN (False) and
// (N=1)=L, where N is NULL throughout and N=1 therefore false; L IS NULL still finds it. The flag
// 'X' in Steag equals True.
TEST_F(FilterTest, BooleansAndFlags) {
    Add({u"x"_s, {}, {}, {}, true, {}, {}, {}, u"X"_s});
    Add({u"x"_s, {}, {}, {}, false, {}, {}, {}, u""_s});
    Add({u"y"_s});
    const TCase cases[] = {
        {"L", {1}},
        {"NOT L", {2, 3}},
        {"(A='x') AND (L=False)", {2}},
        {"L=True OR L='X' OR L=1", {1}},
        {"L<>False", {1}},
        {"L IS NULL", {3}},
        {"((L IS NULL) OR (L=''))", {3}},
        {"L IN (False)", {2, 3}},
        {"LOWER(L) LIKE '%tr%'", {1}},
        {"(N=1)=L", {2, 3}},
        {"Steag=True", {1}},
    };
    for (const TCase& c : cases) EXPECT_EQ(Passing(c.Filter), c.Rows) << c.Filter;
}

TEST_F(FilterTest, Dates) {
    const TFormats formats(',', u"dd.mm.yyyy"_s);
    const auto at = [](int day, int hour) { return QVariant(TDateTime::FromDateAndTime(2024, 2, day, hour, 30, 0)); };
    // One moment goes into three fields: D keeps it whole, Zi compares as the day alone, Data as
    // the time alone.
    const auto row = [&](int day, int hour) {
        Add({{}, {}, {}, {}, {}, at(day, hour), at(day, hour), {}, {}, at(day, hour)});
    };
    row(28, 23);
    row(29, 0);
    row(29, 23);
    Add({});
    // Zi counts as midnight, so the 29th is before '2024-02-29 10:00:00' and row 3 passes. D - Zi
    // is in days: 23:30 gives about 0.98, 00:30 about 0.02. LIKE sees a date with the year first,
    // whatever ShortDateFormat says.
    const TCase cases[] = {
        {"D >= '2024-02-29' and D < '01.03.2024'", {2, 3}},
        {"D = '2024-02-29 23:30:00'", {3}},
        {"D < '29.02.2024 01:00'", {1, 2}},
        {"Zi = '2024-02-29'", {2, 3}},
        {"Zi < '2024-02-29 10:00:00'", {1, 2, 3}},
        {"D <> '2024-02-29 23:30:00'", {1, 2}},
        {"D IS NULL OR D=''", {4}},
        {"YEAR(D)=2024 AND MONTH(D)=2 AND DAY(D)=29 AND HOUR(D)=23 AND MINUTE(D)=30 AND SECOND(D)=0", {3}},
        {"DATE(D)=Zi AND D > DATE('2024-02-28')", {1, 2, 3}},
        {"TIME(D) < '08:00'", {2}},
        {"Data > '08:00:00'", {1, 3}},
        {"Data = '23:30:00'", {1, 3}}, // also when the time was part of a moment
        {"D + 1 > '2024-03-01 12:00:00'", {3}},
        {"D - Zi > 0.5", {1, 3}},
        {"D < GETDATE()", {1, 2, 3}},
        {"D LIKE '2024-02-28%'", {1}},
    };
    for (const TCase& c : cases) EXPECT_EQ(Passing(c.Filter), c.Rows) << c.Filter;
}

// Places count from 1, and a text that ends too soon is reported one behind its last character:
// "A=" gives 3. For 'x'*2=1 the place is where the error is noticed, after the product. Depth 201
// is refused, which is character 201 for brackets and 200 * 4 + 1 = 801 for "NOT ".
TEST_F(FilterTest, RefusesWhatIsNoFilter) {
    const struct {
        QString Text;
        const char* Message;
    } cases[] = {
        {u"A="_s, "Filter: value expected at character 3"},
        {u"X='1'"_s, "Filter: unknown field 'X' at character 1"},
        {u"A='x"_s, "Filter: text without closing ' at character 3"},
        {u"[A='x'"_s, "Filter: text without closing ] at character 1"},
        {u"A=='x'"_s, "Filter: value expected at character 3"},
        {u"N='x'"_s, "Filter: 'x' is no number at character 3"},
        {u"D>'2024-02-30'"_s, "Filter: '2024-02-30' is no date at character 3"},
        {u"N IN (1, 'x')"_s, "Filter: 'x' is no number at character 10"},
        {u"YEAR('x')=1"_s, "Filter: 'x' is no date at character 6"},
        {u"A"_s, "Filter: comparison expected at character 1"},
        {u"A='x' AND 5"_s, "Filter: comparison expected at character 11"},
        {u"A='x' B='y'"_s, "Filter: 'B' not expected at character 7"},
        {u"(A='x'"_s, "Filter: ')' expected at character 7"},
        {u"A IN ()"_s, "Filter: value expected at character 7"},
        {u"A IS 5"_s, "Filter: NULL expected at character 6"},
        {u"A NOT 'x'"_s, "Filter: LIKE, IN or BETWEEN expected at character 7"},
        {u"A LIKE 'x' ESCAPE '!!'"_s, "Filter: one character between quotes expected at character 19"},
        {u"N BETWEEN 1"_s, "Filter: AND expected at character 12"},
        {u"FOO(A)='x'"_s, "Filter: unknown function 'FOO' at character 1"},
        {u"LOWER()='x'"_s, "Filter: value expected at character 7"},
        {u"LOWER(A, B)='x'"_s, "Filter: too many values at character 10"},
        {u"SUBSTRING(A)='x'"_s, "Filter: too few values at character 1"},
        {u"Suma>1"_s, "Filter: calculated field 'Suma' at character 1"},
        {u"N=1E999"_s, "Filter: number out of range at character 3"},
        {u"'x'*2=1"_s, "Filter: text that is no number before at character 6"},
        {QString(201, u'(') + u"1=1"_s + QString(201, u')'), "Filter: nested too deeply at character 201"},
        {u"NOT "_s.repeated(100'000) + u"L"_s, "Filter: nested too deeply at character 801"},
        {QString(100'000, u'-') + u"1=1"_s, "Filter: nested too deeply at character 201"},
        {QString(10'000'001, u' '), "Filter: text too long at character 10000001"},
    };
    // Cut to 50 characters, as some of these texts have 100,000 or even millions.
    for (const auto& c : cases) EXPECT_EQ(Refusal(c.Text), c.Message) << c.Text.left(50).toStdString();
}

// Operators in a row do not count as nesting, unlike brackets: 20,000 of them pass, and 200
// brackets are just within the limit. In the first text the last comparison alone is true, so the
// chain has to be followed to its end.
TEST_F(FilterTest, LongTextsNeedNoDepth) {
    Add({u"x"_s, {}, 5});
    EXPECT_THAT(Passing(u"A='y' OR "_s.repeated(20'000) + u"A='x'"_s), ElementsAre(1));
    EXPECT_THAT(Passing(u"N=5"_s + u"+0"_s.repeated(20'000)), ElementsAre(1));
    EXPECT_THAT(Passing(QString(200, u'(') + u"A='x'"_s + QString(200, u')')), ElementsAre(1));
}

// What a cursor takes its candidates from an index by.
TEST_F(FilterTest, TellsTheEqualitiesThatEveryRowMeets) {
    const auto of = [this](const char* text) {
        const TFilter filter = TFilter::Compile(text, FFields);
        QStringList list;
        for (const auto& e : filter.Equalities())
            list += FFields[e.Field].Name + '=' + CellInText(e.Value, FFields[e.Field].DataType);
        return list.join(' ').toStdString();
    };
    // Equalities joined by AND count, also inside brackets, with the value on the left, or as IN
    // with one value. The OR in the middle adds nothing, since a row may meet either side.
    EXPECT_EQ(of("(Pozitie=7 AND (A='x' OR B='y')) AND ('z'=A) AND N IN (5)"), "Pozitie=7 A=z N=5");
    EXPECT_EQ(of("Pozitie=7 OR A='x'"), "");
    // None of these forms is listed: an equality under NOT, a Boolean, a fraction for a whole
    // field, NULL, and LIKE even without a wildcard.
    EXPECT_EQ(of("NOT (Pozitie=7) AND L=True AND N=2.5 AND F=NULL AND A LIKE 'x'"), "");
    // Values are listed in the form of their field: the text '5' as 5 for N, a moment as its day
    // for Zi.
    EXPECT_EQ(of("N='5' AND F=5 AND Zi='2024-02-29 10:00'"), "N=5 F=5 Zi=2024-02-29");
    // Both answers come from the text alone, without looking at rows: N=1 is not called impossible
    // although the table is empty here.
    EXPECT_TRUE(TFilter::Compile(u" "_s, FFields).PassesAll());
    EXPECT_TRUE(TFilter::Compile(u"(1=1)"_s, FFields).PassesAll());
    EXPECT_TRUE(TFilter::Compile(u"0=1"_s, FFields).PassesNone());
    EXPECT_FALSE(TFilter::Compile(u"N=1"_s, FFields).PassesNone());
}

TEST_F(FilterTest, WritesValues) {
    Add({u"a'b''c"_s, {}, {}, 0.1});
    EXPECT_EQ(TextInFiltru(u"a'b"_s), "'a''b'");
    EXPECT_EQ(NumarInFiltru(-1234.5), "-1234.5");
    // The way there and back: the doubled quotes must give the stored text again, and the written
    // 0.1 must equal the stored number exactly.
    EXPECT_THAT(Passing(u"A="_s + TextInFiltru(u"a'b''c"_s) + u" AND F="_s + NumarInFiltru(0.1)), ElementsAre(1));
    // NaN has to give a text that compiles, since a refusal would throw here, and that no row
    // passes.
    EXPECT_THAT(Passing(u"F="_s + NumarInFiltru(std::nan(""))), IsEmpty());
}

} // namespace
