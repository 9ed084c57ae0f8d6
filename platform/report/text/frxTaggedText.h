// The text of a memo as paragraphs, one for each of its lines. With tags, <b> <i> <u> <strike> <sub> <sup> and
// <font color="#RRGGBB"> and their ends give formats; anything else stays text.
#pragma once

#include "platform/report/text/frxTextLayout.h"

std::vector<TfrxParagraph> frxParagraphs(const QString& text, const TfrxRunFont& font, bool tags);

// The text before a place among those paragraphs and the text from it on, which opens the open tags again.
std::pair<QString, QString> frxCutText(const QString& text, TfrxTextPlace place, bool tags);
