// The rules by which texts are compared as names and trimmed. None of them allocates, but for FoldName.
#pragma once

#include <QString>
#include <QStringView>

// Names of fields, columns and the script language: letter case does not count, by simple folding, one character for one.
inline char16_t FoldLetter(char16_t c) {
    if (c < 128) return c >= 'A' && c <= 'Z' ? char16_t(c + 32) : c;
    return QChar(c).toCaseFolded().unicode();
}

QString FoldName(QStringView name);
bool SameName(QStringView a, QStringView b);
quint32 HashName(QStringView name); // the same for same names

// Without the blanks and control characters around; a no-break space belongs to the text.
QStringView TrimText(QStringView text);
