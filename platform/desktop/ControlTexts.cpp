// Keeps the program's translator for the controls.
#include "platform/desktop/ControlTexts.h"

static std::function<QString(const QString&)> Translator;

QString ControlText(const QString& text) { return Translator ? Translator(text) : text; }

void SetControlTextTranslator(std::function<QString(const QString&)> translator) { Translator = std::move(translator); }
