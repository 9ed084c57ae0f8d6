// Parses an expression by recursive descent into the steps of a stack machine, and runs them.
#include "KSComponents/text/Expresii.h"

#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Numere.h"
#include "platform/base/TextRules.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {
// Turns an arithmetic text into a flat list of steps in postfix order, then works them off on a
// stack of doubles. TCititorExpresie reads the text once, while a TExpresie is constructed, and
// appends to its FPasi: 2+3*x becomes 2, 3, x, *, +. Calculeaza can then run the steps again and
// again, asking a callback for the value of each name. The free functions that evaluate differ in
// that callback and in whether they refuse a zero divisor. Names are kept as places in FText, so
// the text and its steps belong together.
constexpr double Toleranta = 1e-10;
// Bounds the recursion of the reader and also the size of stiva in Calculeaza.
constexpr int AdancimeMaxima = 200; // of parentheses and functions: the texts come from catalogues and order files

// TPas stores these as int. A new operation needs a case in Calculeaza, and one that takes
// operands must be known to NumarOperanzi too.
enum TOperatie {
    opNumar,
    opNume,
    opPlus,
    opMinus,
    opOri,
    opImpartit,
    opNegativ,
    opInceputSubSerie,
    opSubSerie,
    opIf,
    opInt,
    opFrac,
    opAbs,
    opRound,
    opRoundUp,
    opRoundDown,
    opZero,
    opNotZero,
    opEqual,
    opInequal,
    opLess,
    opGreater,
    opLessOrEqual,
    opGreaterOrEqual
};

struct TFunctie {
    QStringView Nume;
    TOperatie Operatie;
    int Argumente;
};

// Searched by name while reading and by operation in NumarOperanzi, so an operation may stand here
// only once. SUBSERIES isn't here because its arguments are texts, not expressions.
constexpr TFunctie Functii[] = {{u"IF", opIf, 3},
                                {u"INT", opInt, 1},
                                {u"FRAC", opFrac, 1},
                                {u"ABS", opAbs, 1},
                                {u"ROUND", opRound, 2},
                                {u"ROUNDUP", opRoundUp, 2},
                                {u"ROUNDDOWN", opRoundDown, 2},
                                {u"ZERO", opZero, 1},
                                {u"NOTZERO", opNotZero, 1},
                                {u"EQUAL", opEqual, 2},
                                {u"INEQUAL", opInequal, 2},
                                {u"LESS", opLess, 2},
                                {u"GREATER", opGreater, 2},
                                {u"LESSOREQUAL", opLessOrEqual, 2},
                                {u"GREATEROREQUAL", opGreaterOrEqual, 2}};

// ASCII digits only, since Numar narrows them to char; isDigit in InNume also takes the digits of
// other scripts.
bool EsteCifra(QChar c) { return c >= u'0' && c <= u'9'; }
bool InceputDeNume(QChar c) { return c == u'_' || c.isLetter(); }
bool InNume(QChar c) { return InceputDeNume(c) || c.isDigit(); }

bool Zero(double x) { return std::abs(x) <= Toleranta; }
// The plain comparison is for equal infinities: their difference is NaN, which Zero doesn't
// accept.
bool Egal(double a, double b) { return a == b || Zero(a - b); }

// x at n decimals by a rule for whole numbers.
double LaZecimale(double x, double n, double (*intreg)(double)) {
    // For ROUNDUP, 2.341 at 2 decimals goes through 234.1 and 235 to 2.35, and 1234 at -2 through
    // 12.34 and 13 to 1300.
    const double putere = std::pow(10.0, std::abs(n));
    const double scalat = n < 0 ? x / putere : x * putere;
    // putere needs its own test: at n = -400 it is infinite while x / putere is a finite 0, and
    // multiplying back would give NaN.
    if (!std::isfinite(scalat) || !std::isfinite(putere)) return x;
    const double rezultat = intreg(scalat);
    return n < 0 ? rezultat * putere : rezultat / putere;
}

double DeLaZero(double x) { // the next whole number away from zero
    const double intreg = ParteIntreaga(x);
    // A remainder within the tolerance counts as none: 234.00000000001 stays 234 instead of
    // becoming 235.
    return Zero(x - intreg) ? intreg : intreg + std::copysign(1.0, x);
}

int NumarOperanzi(TOperatie operatie) {
    if (operatie == opNegativ) return 1;
    if (operatie == opPlus || operatie == opMinus || operatie == opOri || operatie == opImpartit) return 2;
    const TFunctie* functie = std::ranges::find(Functii, operatie, &TFunctie::Operatie);
    return functie == std::end(Functii) ? 0 : functie->Argumente;
}

// Returns whether the operation on the values below `sus` divides by zero, or needs the NaN that such a division left.
bool RamaneFaraValoare(TOperatie operatie, const double* sus) {
    // Only the condition counts: a NaN in the branch not taken is dropped, one in the branch taken
    // becomes the result. With d = 0, IF(ZERO(d), 7, 5/d) gives 7.
    if (operatie == opIf) return std::isnan(sus[-3]);
    if (operatie == opImpartit && Zero(sus[-1]) && !Zero(sus[-2])) return true;
    return std::any_of(sus - NumarOperanzi(operatie), sus, [](double x) { return std::isnan(x); });
}
} // namespace

class TCititorExpresie {
public:
    TCititorExpresie(QStringView text, TExpresie& expresie) : FText(text), FPasi(expresie.FPasi) {}

    // A null character inside the text looks like the end to Urmator, so the place is checked
    // against the length too.
    bool Citeste() { return Expresie() && Urmator().isNull() && FLoc == FText.size(); }

private:
    // The next character that is no blank; null at the end.
    QChar Urmator() {
        while (FLoc < FText.size() && FText[FLoc].isSpace()) ++FLoc;
        return FLoc < FText.size() ? FText[FLoc] : QChar();
    }
    bool Trece(char16_t c) {
        if (Urmator() != c) return false;
        ++FLoc;
        return true;
    }

    void Pas(TOperatie operatie) { FPasi.append({operatie, 0, {0}}); }
    void PasNumar(double v) { FPasi.append({opNumar, 0, {v}}); }
    void PasText(TOperatie operatie, qsizetype loc, qsizetype lungime) {
        TExpresie::TPas pas{operatie, int(lungime), {0}};
        // The union starts with Numar as its active member; this makes it Loc, which Calculeaza
        // reads for opNume and opSubSerie.
        pas.Loc = loc;
        FPasi.append(pas);
    }

    bool Expresie() {
        if (!Termen()) return false;
        // Each operator is written right after its second operand, so equal ranks group from the
        // left: 9-4-2 becomes 9, 4, -, 2, - and gives 3.
        for (QChar c = Urmator(); c == u'+' || c == u'-'; c = Urmator()) {
            ++FLoc;
            if (!Termen()) return false;
            Pas(c == u'+' ? opPlus : opMinus);
        }
        return true;
    }

    bool Termen() {
        if (!Factor()) return false;
        for (QChar c = Urmator(); c == u'*' || c == u'/'; c = Urmator()) {
            ++FLoc;
            if (!Factor()) return false;
            Pas(c == u'*' ? opOri : opImpartit);
        }
        return true;
    }

    bool Factor() {
        bool negativ = false;
        QChar c = Urmator();
        // Signs are folded in a loop, so a long row of them costs no depth: --3 is 3 and ---3 is
        // -3. They are taken before any operand, which makes 2*-3 valid.
        for (; c == u'+' || c == u'-'; c = Urmator()) {
            negativ ^= c == u'-';
            ++FLoc;
        }
        // Stays false for any other character, for the end of the text and for a "(" beyond the
        // depth limit.
        bool bun = false;
        if (EsteCifra(c) || c == u'.') {
            bun = Numar();
        } else if (InceputDeNume(c)) {
            bun = NumeSauFunctie();
        } else if (c == u'(' && FAdancime < AdancimeMaxima) {
            ++FLoc;
            ++FAdancime;
            bun = Expresie() && Trece(u')');
            --FAdancime;
        }
        if (bun && negativ) Pas(opNegativ);
        return bun;
    }

    bool Numar() {
        QVarLengthArray<char, 64> ascii;
        for (qsizetype i = FLoc; i < FText.size(); ++i) {
            const QChar c = FText[i];
            // A sign belongs to the number only straight after the exponent letter: 2e-3 is one
            // number, while 2-3 stops after the 2.
            const bool semnDeExponent = (c == u'+' || c == u'-') && !ascii.isEmpty() && ascii.last() == 'e';
            if (!EsteCifra(c) && c != u'.' && c != u'e' && c != u'E' && !semnDeExponent) break;
            ascii.append(c == u'E' ? 'e' : char(c.unicode()));
        }
        double v = 0;
        // from_chars ignores the locale, takes the longest valid beginning and reports an error
        // for a value out of range such as 1e999.
        const auto [stop, eroare] = std::from_chars(ascii.constData(), ascii.constData() + ascii.size(), v);
        if (eroare != std::errc()) return false;
        FLoc += stop - ascii.constData();
        if (FLoc < FText.size() && (InNume(FText[FLoc]) || FText[FLoc] == u'.')) return false; // "2x", "1.2.3"
        PasNumar(v);
        return true;
    }

    bool NumeSauFunctie() {
        const qsizetype inceput = FLoc;
        while (FLoc < FText.size() && InNume(FText[FLoc])) ++FLoc;
        const QStringView nume = FText.mid(inceput, FLoc - inceput);
        // Only a "(" makes a function; IF without one is a name for the caller to resolve. Blanks
        // may stand before the parenthesis, and the name was cut out before they are skipped.
        if (Urmator() != u'(') {
            PasText(opNume, inceput, nume.size());
            return true;
        }
        ++FLoc;
        if (FAdancime == AdancimeMaxima) return false;
        if (SameName(nume, u"SUBSERIES")) return SubSerii();
        for (const TFunctie& f : Functii) {
            if (!SameName(nume, f.Nume)) continue;
            ++FAdancime;
            const bool bun = Argumente(f);
            --FAdancime;
            return bun;
        }
        return false;
    }

    bool Argumente(const TFunctie& f) {
        for (int i = 0; i < f.Argumente; ++i) {
            // The rounding functions may leave out the decimals: ROUND(x) is read as ROUND(x, 0).
            // For the others a missing argument is an error.
            if (i > 0 && !Trece(u',')) {
                const bool cuZecimale = f.Operatie == opRound || f.Operatie == opRoundUp || f.Operatie == opRoundDown;
                if (!cuZecimale) return false;
                PasNumar(0);
                break;
            }
            if (!Expresie()) return false;
        }
        if (!Trece(u')')) return false;
        Pas(f.Operatie);
        return true;
    }

    // The arguments are plain texts up to the next "," or ")".
    bool SubSerii() {
        // Starts the result at 0, and each opSubSerie that matches sets it to 1. The call thus
        // takes one place on the stack, however many texts it lists.
        Pas(opInceputSubSerie);
        for (;;) {
            qsizetype capat = FLoc;
            while (capat < FText.size() && FText[capat] != u',' && FText[capat] != u')') ++capat;
            if (capat == FText.size()) return false;
            QStringView text = FText.mid(FLoc, capat - FLoc).trimmed();
            // Quotes come off after the trimming, so blanks inside them are kept.
            if (text.size() >= 2 && text.front() == text.back() && (text.front() == u'"' || text.front() == u'\''))
                text = text.mid(1, text.size() - 2);
            // The view lies within FText, so the difference of the pointers is its place there.
            PasText(opSubSerie, text.data() - FText.data(), text.size());
            FLoc = capat + 1;
            if (FText[capat] == u')') return true;
        }
    }

    QStringView FText;
    decltype(TExpresie::FPasi)& FPasi;
    qsizetype FLoc = 0;
    int FAdancime = 0;
};

TExpresie::TExpresie(const QString& text, bool refuzaDivizorZero) : FText(text), FRefuzaDivizorZero(refuzaDivizorZero) {
    // Steps written before an error must go, since Valida looks only at whether there are any.
    if (!TCititorExpresie(FText, *this).Citeste()) FPasi.clear();
}

std::optional<double> TExpresie::Calculeaza(TRezolvare rezolva, void* f, const QString& subSerie) const {
    if (!Valida()) return {};
    // Each nesting holds at most the left sides of a sum and a product and two earlier arguments.
    double stiva[4 * (AdancimeMaxima + 2)];
    // A step with two operands lowers sus first; then sus[-1] is the left operand, and the place
    // of the result, and sus[0] the right one.
    double* sus = stiva; // the place above the topmost value
    for (const TPas& pas : FPasi) {
        const auto operatie = TOperatie(pas.Operatie);
        // NaN stands for "no value" and travels on through the later steps. One NaN replaces all
        // operands: for 5/0, sus goes down by one and the NaN takes the place of the 5.
        if (FRefuzaDivizorZero && RamaneFaraValoare(operatie, sus)) {
            sus -= NumarOperanzi(operatie) - 1;
            sus[-1] = NAN;
            continue;
        }
        switch (operatie) {
        case opNumar: *sus++ = pas.Numar; break;
        case opNume: {
            double v = 0;
            if (!rezolva(f, QStringView(FText).mid(pas.Loc, pas.Lungime), v)) return {};
            *sus++ = v;
            break;
        }
        case opPlus: --sus, sus[-1] += sus[0]; break;
        case opMinus: --sus, sus[-1] -= sus[0]; break;
        case opOri: --sus, sus[-1] *= sus[0]; break;
        // When zero divisors are refused, one gets here only under a dividend of about zero, and
        // 0/0 gives 0. Otherwise 5/0 gives 5/1e-10 = 5e10.
        case opImpartit: --sus, sus[-1] /= Zero(sus[0]) ? Toleranta : sus[0]; break;
        case opNegativ: sus[-1] = -sus[-1]; break;
        case opInceputSubSerie: *sus++ = 0; break;
        case opSubSerie:
            if (SameName(QStringView(FText).mid(pas.Loc, pas.Lungime), subSerie)) sus[-1] = 1;
            break;
        // After the step back sus[-1] is the condition, sus[0] the second argument and sus[1] the
        // third; both branches have been computed by now.
        case opIf: sus -= 2, sus[-1] = Zero(sus[-1]) ? sus[1] : sus[0]; break;
        case opInt: sus[-1] = ParteIntreaga(sus[-1]); break;
        case opFrac: sus[-1] -= ParteIntreaga(sus[-1]); break;
        case opAbs: sus[-1] = std::abs(sus[-1]); break;
        // RotunjesteLa counts in powers of ten, so 2 decimals are passed as -2; LaZecimale takes
        // the decimals themselves.
        case opRound: --sus, sus[-1] = RotunjesteLa(-RoundSigur(sus[0]), sus[-1]); break;
        case opRoundUp: --sus, sus[-1] = LaZecimale(sus[-1], RoundSigur(sus[0]), DeLaZero); break;
        case opRoundDown: --sus, sus[-1] = LaZecimale(sus[-1], RoundSigur(sus[0]), ParteIntreaga); break;
        case opZero: sus[-1] = Zero(sus[-1]); break;
        case opNotZero: sus[-1] = !Zero(sus[-1]); break;
        case opEqual: --sus, sus[-1] = Egal(sus[-1], sus[0]); break;
        case opInequal: --sus, sus[-1] = !Egal(sus[-1], sus[0]); break;
        // Strict comparisons leave out what counts as equal, so for two finite numbers exactly one
        // of LESS, EQUAL and GREATER gives 1.
        case opLess: --sus, sus[-1] = sus[-1] < sus[0] && !Egal(sus[-1], sus[0]); break;
        case opGreater: --sus, sus[-1] = sus[-1] > sus[0] && !Egal(sus[-1], sus[0]); break;
        case opLessOrEqual: --sus, sus[-1] = sus[-1] < sus[0] || Egal(sus[-1], sus[0]); break;
        case opGreaterOrEqual: --sus, sus[-1] = sus[-1] > sus[0] || Egal(sus[-1], sus[0]); break;
        }
    }
    // Catches both the NaN of a refused division and a result that overflowed.
    if (!std::isfinite(sus[-1])) return {};
    return RotunjesteLa(-10, sus[-1]);
}

std::optional<double> TExpresie::Evalueaza(const TValoareVariabila& valoare, const QString& subSerie) const {
    return EvalueazaCu(
        [&valoare](QStringView nume, double& v) {
            QString eroare;
            v = valoare(nume.toString(), eroare);
            return eroare.isEmpty();
        },
        subSerie);
}

std::optional<double> EvalueazaExpresie(const QString& expresie, const QString& subSerie) {
    // The callback refuses every name, so a text that contains one has no value.
    return TExpresie(expresie).EvalueazaCu([](QStringView, double&) { return false; }, subSerie);
}

std::optional<double> EvalueazaExpresieCuVariabile(const QString& expresie, const QStringList& nume,
                                                   const std::vector<double>& valori, const QString& subSerie) {
    return TExpresie(expresie, true)
        .EvalueazaCu(
            [&](QStringView cautat, double& v) {
                for (qsizetype i = 0; i < nume.size(); ++i) {
                    if (!SameName(nume[i], cautat)) continue;
                    if (i >= qsizetype(valori.size())) return false;
                    v = valori[i];
                    return true;
                }
                return false;
            },
            subSerie);
}

std::optional<double> EvalueazaExpresieXY(const QString& expresie, double x, double y) {
    return TExpresie(expresie, true).EvalueazaCu([x, y](QStringView nume, double& v) {
        if (nume.size() != 1) return false;
        const QChar c = nume[0].toUpper();
        // v is set for a wrong letter too; the false returned then keeps it from being used.
        v = RotunjesteLa(-3, c == u'X' ? x : y);
        return c == u'X' || c == u'Y';
    });
}

std::optional<double> EvalueazaExpresieCuFunctie(const QString& expresie, const TValoareVariabila& valoare) {
    return TExpresie(expresie, true).Evalueaza(valoare);
}

QString InlocuiesteVariabilaInExpresie(const QString& expresie, const QString& nume, double valoare) {
    // An empty name would be found without moving loc forward, and the loop might not end.
    if (nume.isEmpty()) return expresie;
    QString numar = FloatInTextPunct(valoare);
    if (valoare < 0) numar = u'(' + numar + u')';
    QString rezultat;
    qsizetype scris = 0;
    for (qsizetype loc = expresie.indexOf(nume, 0, Qt::CaseInsensitive); loc >= 0;
         loc = expresie.indexOf(nume, loc, Qt::CaseInsensitive)) {
        const qsizetype capat = loc + nume.size();
        // For the name L, the L in L1 or AL is passed over and the search goes on one character
        // later.
        if ((loc > 0 && InNume(expresie[loc - 1])) || (capat < expresie.size() && InNume(expresie[capat]))) {
            ++loc;
            continue;
        }
        rezultat += QStringView(expresie).mid(scris, loc - scris);
        rezultat += numar;
        // The search goes on in the original text, so an inserted number is never searched itself.
        scris = loc = capat;
    }
    return rezultat.append(QStringView(expresie).mid(scris));
}
