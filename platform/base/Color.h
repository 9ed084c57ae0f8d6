// Colours as settings, catalogue tables and order files store them. They need no graphics library.
#pragma once

#include <QtGlobal>

// 0x00BBGGRR: red in the low byte. A negative value names a colour of the system: 0xFF000000 + index.
using TColor = qint32;

constexpr TColor clBlack = 0x000000;
constexpr TColor clMaroon = 0x000080;
constexpr TColor clGreen = 0x008000;
constexpr TColor clSilver = 0xC0C0C0;
constexpr TColor clGray = 0x808080;
constexpr TColor clRed = 0x0000FF;
constexpr TColor clLime = 0x00FF00;
constexpr TColor clYellow = 0x00FFFF;
constexpr TColor clBlue = 0xFF0000;
constexpr TColor clFuchsia = 0xFF00FF;
constexpr TColor clAqua = 0xFFFF00;
constexpr TColor clWhite = 0xFFFFFF;
constexpr TColor clNone = 0x1FFFFFFF; // transparent; report templates store it as 536870911

// The system's colours have fixed values here: a picture or a printed page must not depend on a desktop's theme.
constexpr TColor CuloareSistem(int index) { return TColor(0xFF000000u + quint32(index)); }
constexpr TColor clWindow = CuloareSistem(5);
constexpr TColor clWindowText = CuloareSistem(8);
constexpr TColor clHighlight = CuloareSistem(13);
constexpr TColor clHighlightText = CuloareSistem(14);
constexpr TColor clBtnFace = CuloareSistem(15);
constexpr TColor clBtnShadow = CuloareSistem(16);
constexpr TColor clGrayText = CuloareSistem(17);
constexpr TColor clBtnText = CuloareSistem(18);
constexpr TColor clGradientActiveCaption = CuloareSistem(27);

TColor ColorToRGB(TColor culoare); // a system colour as 0x00BBGGRR; any other without its top byte

// The text colour that can be read on a background.
TColor CuloareContrastRGB(TColor fundal);  // clBlack when red + green + blue >= 200, else clWhite
TColor CuloareTextPeFundal(TColor fundal); // the same, but clWindow and clHighlight answer their own text colours
