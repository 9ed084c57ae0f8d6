// The texts of dimension boxes, and who makes the boxes.
#include "KSComponents/drawing/EditButtonRight.h"

#include "KSComponents/text/Numere.h"
#include "platform/base/Formate.h"

#include <QRegularExpression>

namespace {
TFabricaEditButtonRight& Fabrica() {
    // Built on the first call, so the factory can be installed even while other static objects are
    // still being initialised.
    static TFabricaEditButtonRight fabrica;
    return fabrica;
}
} // namespace

int TEditButtonRight::ValueMM() const { return RotunjesteLaIntreg(ValueMM_Double()); }

void SetFabricaEditButtonRight(TFabricaEditButtonRight f) { Fabrica() = std::move(f); }

TEditButtonRight* CreeazaEditButtonRight(void* parinte) { return Fabrica() ? Fabrica()(parinte) : nullptr; }

std::optional<double> CotaDinText(const QString& text, bool sistemImperial) {
    QString number = text.trimmed();
    if (sistemImperial) {
        if (number.endsWith(u'"')) number.chop(1);
        // Blanks or a hyphen must part the whole number from the fraction. At most nine digits
        // each are taken; a text that does not match goes on to the decimal reading below.
        static const QRegularExpression fraction(
            u"^(-?)\\s*(?:(\\d{1,9})(?:\\s+|\\s*-\\s*))?(\\d{1,9})\\s*/\\s*(\\d{1,9})$"_s);
        if (QRegularExpressionMatch m = fraction.match(number.trimmed()); m.hasMatch()) {
            const double denominator = m.captured(4).toDouble();
            if (denominator == 0) return {};
            // A missing whole part converts to 0, so "3/8" is 0.375. The sign covers the whole
            // sum: "-12 3/16" is -12.1875 inches, or -309.5625 mm.
            const double inches = m.captured(2).toDouble() + m.captured(3).toDouble() / denominator;
            return (m.captured(1).isEmpty() ? 25.4 : -25.4) * inches;
        }
    }
    std::optional<double> v = TextInFloat(number.replace(u',', u'.'), FormatInvariant());
    if (v && sistemImperial) *v *= 25.4;
    return v;
}

QString CotaInText(double mm, bool sistemImperial, int zecimale) {
    if (sistemImperial) return MmInInchFractii(false, mm);
    // The negative digit count rounds behind the decimal point. With zecimale 2 the pattern is
    // "0.##", so 12.5 does not become "12.50".
    return FormatFloat(zecimale > 0 ? u"0."_s + QString(zecimale, u'#') : u"0"_s, RotunjesteLa(-zecimale, mm));
}
