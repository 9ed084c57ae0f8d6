// The part of RTF that letters need: paragraphs with indents, spacing and tabs; fonts, sizes, styles and colours. Table
// rows become lines with tabs; pictures, fields' codes and all else are left out.
#pragma once

#include "platform/report/text/frxParagraph.h"

bool frxIsRtf(const QString& text);
// Never fails. A text that is no RTF gives its lines in the font.
std::vector<TfrxParagraph> frxReadRtf(const QString& text, const TfrxRunFont& font);
QString frxWriteRtf(const std::vector<TfrxParagraph>& paragraphs);
