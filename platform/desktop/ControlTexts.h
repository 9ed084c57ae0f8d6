// The texts that controls write while the program runs: their questions and the menus that they make when asked.
#pragma once

#include <QString>
#include <functional>

// Returns the Romanian text in the program's language; unchanged while no translator is set.
QString ControlText(const QString& text);

// Whoever sets a translator sets an empty one before what it uses is freed.
void SetControlTextTranslator(std::function<QString(const QString&)> translator);
