// What the sample plant's pictures show: windows as a workshop draws them, and the sheets that go with them.
#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

// "1400x1200" in mm and the leaves from left to right: "F" fixed, "OBS" tilt and turn with its hinges at the left, "OD"
// turn with its hinges at the right. "1000x1400 F", "1400x1400 OBS+OD".
QByteArray WindowPicture(const QString& window, const char* format); // "PNG", "JPG"
QByteArray WindowMetafile(const QString& window);

// A printed sheet: a title, lines of text and the window.
QByteArray WindowSheet(const QStringList& lines, const QString& window, const char* format);

QByteArray GlassPicture(); // a pane of frosted glass, PNG
