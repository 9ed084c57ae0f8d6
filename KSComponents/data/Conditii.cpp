// Conditions and SQL literals: the small texts that the statements and filters of all programs are put together from.
#include "KSComponents/data/Conditii.h"

#include "platform/base/Formate.h"

namespace {

// The number at a fixed place of the text; the default where the text is too short or holds no number.
int Part(const QString& text, int from, int length, int missing) {
    return TextInIntreg(text.mid(from, length)).value_or(missing);
}

} // namespace

void AdaugaConditieAND(QString& filtru, const QString& conditie) { filtru = CombinaConditiiAND(filtru, conditie); }

QString CombinaConditiiAND(const QString& a, const QString& b) {
    if (a.isEmpty()) return b;
    if (b.isEmpty()) return a;
    return u'(' + a + u") AND ("_s + b + u')';
}

QString ConditieSQLIN(const QString& camp, const std::vector<int>& numere) {
    if (numere.empty()) return u"1=0"_s; // the servers refuse an empty list
    QString text = camp + u" IN ("_s;
    for (int n : numere) text += QString::number(n) + u',';
    text.back() = u')';
    return text;
}

QString ListaParametriSQL(int numar, int start) {
    QString text;
    for (int i = 0; i < numar; ++i) text += (i ? u",:"_s : u":"_s) + QString::number(start + i);
    return text;
}

QString DataInTextSQL(TDateTime d) { return d.Year() < 1901 ? u"NULL"_s : FormatDateTime(u"'yyyy-mm-dd'"_s, d); }

QString DataOraInTextSQL(bool cuGhilimele, TDateTime d) {
    if (d.Year() < 1901) return u"NULL"_s;
    return FormatDateTime(cuGhilimele ? u"'yyyy-mm-dd hh:nn:ss'"_s : u"yyyy-mm-dd hh:nn:ss"_s, d);
}

QVariant DataSQLInVariant(const QString& text) {
    if (text == u"NULL") return {};
    return TDateTime::FromDate(Part(text, 0, 4, 1900), Part(text, 5, 2, 1), Part(text, 8, 2, 1));
}

QVariant DataOraSQLInVariant(const QString& text) {
    if (text == u"NULL") return {};
    const int from = text.startsWith(u'\'');
    const int year = Part(text, from, 4, 0);
    if (year == 0) return TDateTime();
    return TDateTime::FromDateAndTime(year, Part(text, from + 5, 2, 0), Part(text, from + 8, 2, 0),
                                      Part(text, from + 11, 2, 0), Part(text, from + 14, 2, 0),
                                      Part(text, from + 17, 2, 0));
}
