// Markup texts: cutting a text into its lines, writing the values of earlier variables into an expression, evaluating it.
#include "design/calculation/consumption/CalculareAdausuriText.h"

#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Expresii.h"
#include "KSComponents/text/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "design/engine/NVEngine.h"
#include "platform/data/DataSet.h"

#include <QHash>
#include <cmath>

namespace {

// A separator or a variable, as parts of the text.
struct TVarRel {
    // A separator sets only Den. The parts are views into the text given to Citeste, so that text
    // must live as long as the evaluation.
    bool EsteVariabila = false;
    QStringView Complet{}, Den{}, DenLung{}, Exp{};
};

struct TEroare {
    QString Text;
    QStringView Loc; // the part of the text at fault; null for none
};

// CR LF counts as two ends with an empty line between them, which CitesteLinia accepts.
bool EsteSfarsitDeLinie(QChar c) { return c == u'\r' || c == u'\n' || c == u';'; }
bool IncepeUnNume(QChar c) { return c.isLetter() || c == u'_'; }

// Digits count at any place here, so callers first test the first character with IncepeUnNume;
// otherwise "110%" would yield the name "110".
QStringView NumeleDeLaInceput(QStringView text) {
    const auto sfarsit = std::ranges::find_if_not(text, [](QChar c) { return IncepeUnNume(c) || c.isDigit(); });
    return text.first(sfarsit - text.begin());
}

QStringView FaraSpatiiLaInceput(QStringView text) {
    while (text.startsWith(u' ')) text = text.sliced(1);
    return text;
}

// The E of "1.5E-3".
bool EsteExponent(QStringView text, qsizetype loc) {
    // Only an E inside a number gets here as an exponent: in "A1E-3" the name "A1E" has been taken
    // whole before its E is looked at.
    return text[loc].toUpper() == u'E' && loc > 0 && text[loc - 1].isDigit() && loc + 1 < text.size() &&
           (text[loc + 1] == u'+' || text[loc + 1] == u'-');
}

// One evaluation of one text. Its steps answer false after they have set FEroare.
class TEvaluare {
public:
    TEvaluare(const TNVTrsStringsV2& mesaje, int zecimale) : FRS(mesaje), FZecimale(zecimale) {}

    std::optional<TEroare> FEroare;
    TArrayOfTVariabila FVariabile;

    // Collects the lines in FVarRel and copies them to FVariabile only once all have passed, so a
    // syntax error leaves no variables. Both lists then have the same indexes, on which Calculeaza
    // relies. A blank text is an error, but one with only comments gives an empty list.
    bool Citeste(QStringView text) {
        if (text.trimmed().isEmpty()) return Refuza(FRS.rsErrorAdausInexistent, {});
        while (!text.isEmpty()) {
            const qsizetype lungime = std::ranges::find_if(text, EsteSfarsitDeLinie) - text.begin();
            if (!CitesteLinia(FaraSpatiiLaInceput(text.first(lungime)))) return false;
            // Skips the line end as well. The last line may have none: for "A=1" the length is 3,
            // and min(4, 3) leaves an empty rest.
            text = text.sliced(std::min(lungime + 1, text.size()));
        }
        for (const TVarRel& linie : FVarRel)
            FVariabile.push_back({linie.EsteVariabila,
                                  linie.Den.toString(),
                                  linie.DenLung.trimmed().toString(),
                                  linie.Exp.trimmed().toString(),
                                  {}});
        return true;
    }

    // Works from top to bottom, so an expression finds only names from lines above it, and not its
    // own. Duplicate and unknown names stop the loop even with ignoraEroriEvaluare; lines after
    // that keep their empty values.
    bool Calculeaza(bool ignoraEroriEvaluare, const QString& subSerie, bool divizorZeroDaZero) {
        for (size_t i = 0; i < FVarRel.size(); ++i) {
            const TVarRel& linie = FVarRel[i];
            if (!linie.EsteVariabila) continue;
            if (FCalculate.contains(linie.Den))
                return Refuza(FRS.rsErrorVariabilaDubla + u" ("_s + linie.Den.toString() + u')', linie.Den);
            const std::optional<QString> cifre = ExpresiaInCifre(linie);
            if (!cifre) return false;
            std::optional<double> valoare = EvalueazaExpresieCuVariabile(*cifre, {}, {}, subSerie);
            // An infinite or NaN result is handled like an expression without a value.
            if (valoare && !std::isfinite(*valoare)) valoare.reset();
            // The zero is given only if the second evaluator accepts the same text; what it turns
            // down too remains an error.
            if (!valoare && divizorZeroDaZero && EvalueazaExpresie(*cifre, subSerie)) valoare = 0;
            if (!valoare && !ignoraEroriEvaluare)
                return Refuza(FormateazaMesaj(FRS.rsErrorExpresieEronataX, {cifre->trimmed()}), linie.Exp);
            FVariabile[i].ExpCifre = *cifre;
            // Later lines calculate with the rounded value: with 2 decimals, A = 1/3 gives 0.33
            // and B = A*3 gives 0.99.
            FCalculate[linie.Den] = FVariabile[i].Val = RotunjesteLa(-FZecimale, valoare.value_or(0));
        }
        return true;
    }

private:
    bool Refuza(const QString& text, QStringView loc) {
        FEroare = TEroare{text, loc};
        return false;
    }

    // The line has already been cut at ";", so in "A = 1; // note" the comment arrives as a line
    // of its own. A comment that itself contains ";" ends there.
    bool CitesteLinia(QStringView linie) {
        if (linie.isEmpty() || linie.startsWith(u"//")) return true;
        // Just the first character of a separator is kept; the rest of its line is dropped.
        if (linie[0] == u'-' || linie[0] == u'|') {
            FVarRel.push_back({.Den = linie.first(1)});
            return true;
        }
        if (!IncepeUnNume(linie[0])) return Refuza(FRS.rsErrorVariabilaIncepeCu, linie.first(1));
        // The first "=" ends the declaration, even inside quotes. This is why LinieVariabila
        // blanks that character in names to show.
        const qsizetype egal = linie.indexOf(u'=');
        if (egal < 0) return Refuza(FRS.rsErrorLipsesteEgal, linie);

        const QStringView nume = NumeleDeLaInceput(linie);
        QStringView numeAfisat = nume;
        // For Total "Name to show" = Baza * 110%, nume is Total and rest begins at the quote.
        // After the closing quote only blanks may follow, so rest ends up empty.
        QStringView rest = FaraSpatiiLaInceput(linie.first(egal).sliced(nume.size()));
        if (rest.startsWith(u'"')) {
            const qsizetype inchidere = rest.indexOf(u'"', 1);
            if (inchidere < 0) return Refuza(FRS.rsErrorLipsesteGhilimele, rest);
            numeAfisat = rest.sliced(1, inchidere - 1);
            rest = FaraSpatiiLaInceput(rest.sliced(inchidere + 1));
        }
        // In "A B = 1" this marks the B.
        if (!rest.isEmpty()) return Refuza(FRS.rsError, rest.first(1));
        FVarRel.push_back({true, linie, nume, numeAfisat, linie.sliced(egal + 1)});
        return true;
    }

    // Returns the line's expression with values in place of variables, and "/100" in place of "%".
    std::optional<QString> ExpresiaInCifre(const TVarRel& linie) {
        // With Baza at 50, "Baza * 110%" becomes "50 * 110/100".
        const QStringView expresie = linie.Exp;
        QString cifre;
        bool inSubSeries = false; // its arguments are names of sub-series
        for (qsizetype loc = 0; loc < expresie.size();) {
            const QChar caracter = expresie[loc];
            if (!IncepeUnNume(caracter) || EsteExponent(expresie, loc)) {
                if (caracter == u')') inSubSeries = false;
                cifre += caracter == u'%' ? QStringView(u"/100") : expresie.sliced(loc, 1);
                ++loc;
                continue;
            }
            const QStringView nume = NumeleDeLaInceput(expresie.sliced(loc));
            loc += nume.size();
            // The bracket must follow the name directly; with a blank between them the name is
            // looked up as a variable.
            const bool esteFunctie = expresie.sliced(loc).startsWith(u'(');
            if (esteFunctie) inSubSeries = nume.compare(u"SubSeries", Qt::CaseInsensitive) == 0;
            if (esteFunctie || inSubSeries) {
                cifre += nume;
            } else if (const auto gasita = FCalculate.constFind(nume); gasita != FCalculate.cend()) {
                const QString valoare = FloatInTextCuSeparator(u'.', *gasita);
                // Brackets keep the sign apart from the operator before it: with A at -2, "3-A"
                // becomes "3-(-2)".
                cifre += *gasita < 0 ? u'(' + valoare + u')' : valoare;
            } else {
                Refuza(FormateazaMesaj(FRS.rsErrorVariabilaXInexistenta, {nume.toString()}) + u"\r\n("_s +
                           linie.Complet.toString() + u')',
                       nume);
                return {};
            }
        }
        return cifre;
    }

    const TNVTrsStringsV2& FRS;
    const int FZecimale;
    std::vector<TVarRel> FVarRel;
    // The keys are views into the evaluated text, like the parts in FVarRel.
    QHash<QStringView, double> FCalculate; // the rounded values so far, by name
};

} // namespace

TCalculareAdausuriText::TCalculareAdausuriText(TNVEngine* engine) : FRS(engine->RS()) {}

std::optional<TArrayOfTVariabila> TCalculareAdausuriText::EvalueazaExpAdausuri(const QString& TextAdausuri,
                                                                               int Precizie, bool IgnoraEroriEvaluare,
                                                                               const QString& ASubSerie,
                                                                               bool DivizorZeroDaZero) {
    const QStringView text = TextAdausuri;
    TEvaluare evaluare(*FRS, Precizie);
    // A syntax error always returns nothing. An error from Calculeaza is forgiven with
    // IgnoraEroriEvaluare, yet is still recorded, so Err can be set although variables are
    // returned.
    const bool areVariabile =
        evaluare.Citeste(text) &&
        (evaluare.Calculeaza(IgnoraEroriEvaluare, ASubSerie, DivizorZeroDaZero) || IgnoraEroriEvaluare);

    const TEroare eroare = evaluare.FEroare.value_or(TEroare());
    FErr = eroare.Text;
    // In "A=1;B=C" the unknown C gives position 7 and length 1. Zero means that the error has no
    // place.
    FErrPos = eroare.Loc.isNull() ? 0 : int(eroare.Loc.begin() - text.begin()) + 1;
    FErrLen = int(eroare.Loc.size());
    if (!areVariabile) return {};
    return std::move(evaluare.FVariabile);
}

// Puts one defining line per category before the text, so that its expressions find those names.
// The values are dropped; only the error counts.
void TCalculareAdausuriText::VerificaAdausuri(const QString& ATextAdausuri, int Precizie, TDataSet& cdsCatAdausuri,
                                              const QString& sVarSuplimentare,
                                              const std::function<void(int, int)>& AOnError) {
    QString prefix;
    cdsCatAdausuri.Open();
    {
        const TControlsLock faraAfisare(cdsCatAdausuri);
        const TField &cod = cdsCatAdausuri.FieldByName(u"Cod"_s), &denumire = cdsCatAdausuri.FieldByName(u"Denumire"_s);
        for (cdsCatAdausuri.First(); !cdsCatAdausuri.Eof(); cdsCatAdausuri.Next())
            prefix += LinieVariabila(cod.AsString(), denumire.AsString(), 1);
    }
    prefix += u"|\r\n"_s;
    // The separator is appended directly, so sVarSuplimentare must end with a line end of its own.
    if (!sVarSuplimentare.isEmpty()) prefix += sVarSuplimentare + u"|\r\n"_s;

    EvalueazaExpAdausuri(prefix + ATextAdausuri, Precizie, false);
    // Positions count from 1, so a fault at or before prefix.size() lies in the added lines and
    // has no place in the user's text. Err still reports it.
    if (AOnError && !FErr.isEmpty() && prefix.size() < FErrPos) AOnError(FErrPos - int(prefix.size()) + 2, FErrLen);
}

// Only the name to show is adapted; Cod must already be a valid variable name.
QString TCalculareAdausuriText::LinieVariabila(const QString& Cod, const QString& Denumire, double Valoare) {
    QString afisat = Denumire;
    for (QChar& caracter : afisat)
        if (EsteSfarsitDeLinie(caracter) || caracter == u'"' || caracter == u'=') caracter = u' ';
    return Cod + u" \""_s + afisat + u"\" = "_s + FloatInTextCuSeparator(u'.', Valoare) + u"\r\n"_s;
}
