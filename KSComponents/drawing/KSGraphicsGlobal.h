// The fonts and text measures that all canvases of one engine share.
//
// Text measures shape drawings and even prices (scripts place things by them, labels are fitted), so they are taken
// without hinting, kerning and ligatures: the same text has the same size on every machine that has the same font.
// Needs a QGuiApplication; services start an offscreen one. For one thread.
#pragma once

#include "platform/base/Font.h"
#include "platform/base/ScriptVisible.h"

#include <QSize>
#include <memory>

class QFont;

class TKSGraphicsGlobal : public ScriptVisible {
public:
    TKSGraphicsGlobal();
    ~TKSGraphicsGlobal() override;
    TKSGraphicsGlobal(const TKSGraphicsGlobal&) = delete;
    TKSGraphicsGlobal& operator=(const TKSGraphicsGlobal&) = delete;

    // Em height = size x resolution / 72 pixels, rounded, at least 1. The reference stays valid as long as this object.
    const QFont& Font(const TFont& font, int rezolutie);

    // Width: the sum of the advances, rounded up. Height: ascent + descent, rounded up, the same for every text.
    QSize TextSize(const TFont& font, int rezolutie, const QString& text);
    int Ascent(const TFont& font, int rezolutie); // from the top of the text's box to its baseline, rounded

private:
    struct TFontPregatit;
    struct TFonturi;
    TFontPregatit& Pregateste(const TFont& font, int rezolutie);
    std::unique_ptr<TFonturi> FFonturi;
};
