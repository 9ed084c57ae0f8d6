// Colour numbers of the system as colours of Qt, and back.
#include "platform/graphics/ColorQt.h"

#include <QColor>

QColor QColorDinTColor(TColor culoare, int alpha) {
    TColor c = ColorToRGB(culoare);
    return QColor(c & 0xFF, c >> 8 & 0xFF, c >> 16 & 0xFF, culoare == clNone ? 0 : alpha);
}

TColor TColorDinQColor(const QColor& culoare) {
    if (culoare.alpha() == 0) return clNone;
    return culoare.red() | culoare.green() << 8 | culoare.blue() << 16;
}
