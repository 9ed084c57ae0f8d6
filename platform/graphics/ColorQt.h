// Between the system's colour numbers and the colours of Qt.
#pragma once

#include "platform/base/Color.h"

class QColor;

QColor QColorDinTColor(TColor culoare, int alpha = 255); // clNone is transparent, whatever alpha says
TColor TColorDinQColor(const QColor& culoare);           // clNone for a fully transparent colour
