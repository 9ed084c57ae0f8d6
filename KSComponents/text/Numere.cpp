// Rounds on whole numbers, so that the second step of a rounding sees no binary noise of the first.
#include "KSComponents/text/Numere.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {
constexpr double DoiLa53 = 9007199254740992.0; // from here on a double has no digits after the point

double PutereaLuiZece(int n) { // n >= 0
    constexpr double exacte[] = {1e0,  1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,  1e8,  1e9,  1e10, 1e11,
                                 1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22};
    return n < int(std::size(exacte)) ? exacte[n] : std::pow(10.0, n);
}

// x × 10^n with one rounding: a negative power would be inexact itself.
double Scaleaza(double x, int n) { return n >= 0 ? x * PutereaLuiZece(n) : x / PutereaLuiZece(-n); }

template <class T>
T IntregSauZero(double x) {
    // The upper bound of a 64-bit integer is no double; its successor is.
    constexpr double minim = double(std::numeric_limits<T>::min());
    return x >= minim && x < -minim ? T(x) : T(0);
}

// The whole number that x is meant to be, when it is near enough to one; else x itself.
double FaraZgomot(double x) {
    const double intreg = std::nearbyint(x);
    return std::abs(x - intreg) <= std::max(0.5e-10, std::abs(x) * 1e-15) ? intreg : x;
}
} // namespace

double RotunjesteLa(int d, double x) {
    const double marime = std::abs(x);
    if (!(marime < Scaleaza(DoiLa53, d))) return x; // no digit left to round; NaN and infinities too
    double rezultat;
    const double f = Scaleaza(marime, 1 - d);
    if (f < DoiLa53) {
        // The small factor keeps the halves that the binary form has lost: 0.5045 × 1000 is 504.49999999999994.
        const qint64 n = qint64(f * (1 + 4.5e-16) + 0.5);
        rezultat = double((n + 5) / 10);
    } else {
        rezultat = std::round(Scaleaza(marime, -d));
    }
    if (rezultat == 0) return 0;
    return std::copysign(Scaleaza(rezultat, d), x);
}

int RotunjesteLaIntreg(double x) { return IntregSauZero<int>(RotunjesteLa(0, x)); }

int RotunjesteLaIntregBancar(double x) {
    const qint64 zecimi = IntregSauZero<qint64>(std::nearbyint(x * 10));
    const qint64 rest = zecimi % 10;
    qint64 n = zecimi / 10;
    if (std::abs(rest) > 5 || (std::abs(rest) == 5 && n % 2 != 0)) n += rest > 0 ? 1 : -1;
    return IntregSauZero<int>(double(n));
}

int RoundSigur(double x) { return IntregSauZero<int>(std::nearbyint(x)); }

double RoundTo(double x, int d) {
    const double scalat = Scaleaza(x, -d);
    if (!(std::abs(scalat) < DoiLa53)) return x;
    const double rezultat = std::nearbyint(scalat);
    return rezultat == 0 ? 0 : Scaleaza(rezultat, d);
}

double ParteIntreaga(double x) { return std::trunc(FaraZgomot(x)); }

int TruncDupaRotunjire(double x) { return IntregSauZero<int>(ParteIntreaga(x)); }

qint64 RotunjesteInSus(double x) { return IntregSauZero<qint64>(std::ceil(FaraZgomot(x))); }

bool MaiMicRotunjit(int d, double a, double b) { return RotunjesteLa(d, a) < RotunjesteLa(d, b); }

bool MaiMareSauEgalRotunjit(int d, double a, double b) { return RotunjesteLa(d, a) >= RotunjesteLa(d, b); }

bool ValoareInInterval(double v, double minim, double maxim) {
    return (minim == 0 && maxim == 0) || (minim <= v && v <= maxim);
}

bool ValoriInIntervale(double v1, double min1, double max1, double v2, double min2, double max2) {
    return ValoareInInterval(v1, min1, max1) && ValoareInInterval(v2, min2, max2);
}

bool ValoareInIntervalCuToleranta(int minim, int maxim, double v, double tol) {
    return minim - tol <= v && v <= maxim + tol;
}

bool ValoareIntreCapete(double v, double capat1, double capat2, double tol) {
    return std::min(capat1, capat2) - tol <= v && v <= std::max(capat1, capat2) + tol;
}

int MaximIntreg(int a, int b) { return std::max(a, b); }

void SchimbaFloat(double& a, double& b) { std::swap(a, b); }

QString MmInInchFractii(bool glife, double mm) {
    constexpr QStringView optimi = u" ⅛¼⅜½⅝¾⅞";
    const qint64 saisprezecimi = IntregSauZero<qint64>(std::floor(std::abs(mm) / 25.4 * 16 + 0.5));
    const qint64 intregi = saisprezecimi / 16;
    int sus = int(saisprezecimi % 16), jos = 16;
    QString text;
    if (mm < 0 && saisprezecimi != 0) text += u'-';
    if (intregi != 0 || sus == 0) text += QString::number(intregi);
    if (sus == 0) return text;
    if (glife && sus % 2 == 0) return text + optimi[sus / 2];
    while (sus % 2 == 0) {
        sus /= 2;
        jos /= 2;
    }
    if (intregi != 0) text += u' ';
    return text + QString::number(sus) + u'/' + QString::number(jos);
}
