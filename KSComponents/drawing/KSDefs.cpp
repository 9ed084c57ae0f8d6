// The text form of margins.
#include "KSComponents/drawing/KSDefs.h"

#include "platform/base/Formate.h"

#include <QStringList>

TNVBorder TNVBorder::Create(const QString& text) {
    const QStringList parts = text.split(u' '); // two blanks leave a part out
    auto part = [&parts](int i) { return TextInIntreg(parts.value(i)).value_or(0); };
    return {part(0), part(1), part(2), part(3)};
}

QString TNVBorder::AsString() const { return u"%1 %2 %3 %4"_s.arg(Left).arg(Right).arg(Top).arg(Bottom); }
