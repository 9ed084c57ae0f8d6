// The arithmetic texts of catalogues, link rules and drawing scripts: + - * / and parentheses, numbers with ".", names
// that the caller knows, and the functions IF, SUBSERIES, INT, FRAC, ABS, ROUND, ROUNDUP, ROUNDDOWN, ZERO, NOTZERO,
// EQUAL, INEQUAL, LESS, GREATER, LESSOREQUAL, GREATEROREQUAL. Letter case counts nowhere; "zero" and "equal" mean
// within 10^-10; results are rounded at ten decimals. Nothing is raised and nothing logged: a text that cannot be
// evaluated gives no value.
//
// What sets a quantity, a length or a price has no value when it divides by zero, unless it divides 0 or stands in the
// branch that IF doesn't take. Elsewhere a divisor of about zero counts as 1e-10, so that a division never fails.
#pragma once

#include <QString>
#include <QStringList>
#include <QVarLengthArray>
#include <functional>
#include <optional>
#include <vector>

// The value of a name; a text put into `eroare` makes the evaluation fail.
using TValoareVariabila = std::function<double(const QString& nume, QString& eroare)>;

// The parsed form, for texts that are evaluated many times. A value; evaluating it changes nothing, so threads may
// share it.
class TExpresie {
public:
    explicit TExpresie(const QString& text, bool refuzaDivizorZero = false);

    bool Valida() const { return !FPasi.isEmpty(); }

    // Every name is asked of `valoare`, once per occurrence, in text order, also in the branch that IF doesn't take.
    // `subSerie` is what SUBSERIES compares with. An exception of `valoare` passes through.
    std::optional<double> Evalueaza(const TValoareVariabila& valoare, const QString& subSerie = {}) const;

    // The same with bool valoare(QStringView nume, double& v): no text is made for a name; false makes it fail.
    template <class F>
    std::optional<double> EvalueazaCu(F valoare, const QString& subSerie = {}) const {
        const auto cheama = [](void* f, QStringView nume, double& v) { return (*static_cast<F*>(f))(nume, v); };
        return Calculeaza(cheama, &valoare, subSerie);
    }

private:
    friend class TCititorExpresie;
    struct TPas { // of a stack machine
        int Operatie;
        int Lungime; // of a name or a plain text in FText, which begins at Loc
        union {
            double Numar;
            qsizetype Loc;
        };
    };
    using TRezolvare = bool (*)(void* f, QStringView nume, double& v);
    std::optional<double> Calculeaza(TRezolvare rezolva, void* f, const QString& subSerie) const;

    QString FText;
    bool FRefuzaDivizorZero;
    QVarLengthArray<TPas, 24> FPasi; // none: the text is no expression
};

// Without variables. A division never fails.
std::optional<double> EvalueazaExpresie(const QString& expresie, const QString& subSerie = {});

// In these a division by zero gives no value.

// A name stands for the value at the same position; the first of two equal names counts, one without value is unknown.
std::optional<double> EvalueazaExpresieCuVariabile(const QString& expresie, const QStringList& nume,
                                                   const std::vector<double>& valori, const QString& subSerie = {});

// The names X and Y stand for the two values, rounded to three decimals.
std::optional<double> EvalueazaExpresieXY(const QString& expresie, double x, double y);

std::optional<double> EvalueazaExpresieCuFunctie(const QString& expresie, const TValoareVariabila& valoare);

// The text with every whole-word occurrence of the name replaced by the number, in parentheses when negative.
QString InlocuiesteVariabilaInExpresie(const QString& expresie, const QString& nume, double valoare);
