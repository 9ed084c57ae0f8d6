// Compares names, trims texts.
#include "platform/base/TextRules.h"

QString FoldName(QStringView name) {
    QString folded(name.size(), Qt::Uninitialized);
    QChar* to = folded.data();
    for (QChar c : name) *to++ = QChar(FoldLetter(c.unicode()));
    return folded;
}

bool SameName(QStringView a, QStringView b) {
    if (a.size() != b.size()) return false;
    const char16_t *x = a.utf16(), *y = b.utf16();
    for (qsizetype i = 0, size = a.size(); i < size; ++i)
        if (x[i] != y[i] && FoldLetter(x[i]) != FoldLetter(y[i])) return false;
    return true;
}

quint32 HashName(QStringView name) {
    quint32 hash = 2166136261u;
    // Setting the bit of the small letters joins more characters than folding does, which a hash may.
    for (const char16_t *at = name.utf16(), *end = at + name.size(); at != end; ++at)
        hash = (hash ^ ((*at < 128 ? *at : FoldLetter(*at)) | 0x20u)) * 16777619u;
    return hash ^ (hash >> 15);
}

QStringView TrimText(QStringView text) {
    while (!text.isEmpty() && text.front() <= u' ') text = text.sliced(1);
    while (!text.isEmpty() && text.back() <= u' ') text.chop(1);
    return text;
}
