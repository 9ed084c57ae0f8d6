// The sample plant's pictures that no engine makes: those of its catalogue, and placeholders for the production rows.
// nvtalvik_orders replaces the placeholders by the engine's pictures (orders/PlantDocuments.h); tests keep them.
#pragma once

#include <QByteArray>
#include <QSize>
#include <QString>

// Returns a framed white picture with that caption. "format" is "PNG", "JPG" or "EMF".
QByteArray Placeholder(const QString& format, QSize size, const QString& caption);

QByteArray GlassPicture(); // a pane of frosted glass, PNG
QByteArray KeyPicture();   // the accessory "Cheie", PNG
