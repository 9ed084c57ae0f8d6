// Catalogue texts looked up whole, line by line or between commas; the texts that scripts declare.
#include "containers/TraducereDate.h"

#include "containers/Traduceri.h"
#include "platform/base/StringList.h"

namespace {

const TCategoriiTraducere& ToateCategoriile() {
    static const TCategoriiTraducere toate = [] {
        TCategoriiTraducere categorii;
        for (int i = ttNu + 1; i <= CategorieTraducereMaxima; ++i) categorii.Include(TCategorieTraducereBazaDate(i));
        return categorii;
    }();
    return toate;
}

} // namespace

std::optional<TTextScript> CitesteTextScript(const QString& linie) {
    if (!QStringView(linie).trimmed().startsWith(u"TrsText_", Qt::CaseInsensitive)) return {};
    qsizetype separator = 0;
    while (separator < linie.size() && linie[separator] != u':' && linie[separator] != u'=') ++separator;
    const qsizetype inceput = linie.indexOf(u'\'', separator) + 1;
    if (inceput == 0) return {};
    qsizetype sfarsit = linie.indexOf(u'\'', inceput);
    while (sfarsit >= 0 && QStringView(linie).sliced(sfarsit + 1).startsWith(u'\'')) // doubled: part of the text
        sfarsit = linie.indexOf(u'\'', sfarsit + 2);
    if (sfarsit < 0) return {};
    return TTextScript{linie.left(separator).trimmed(), inceput, sfarsit};
}

QString CaTextScript(QString text) {
    for (QChar& c : text)
        if (c < u' ') c = u'_';
    return text.replace(u'\'', u"''"_s);
}

QString TTraducereDate::Traduce(TCategorieTraducereBazaDate cat, const QString& text) const {
    return TraduceBazaDeDate({cat}, text);
}

QString TTraducereDate::TraduceInvers(TCategorieTraducereBazaDate cat, const QString& tradus) const {
    if (FInchis || cat == ttNu) return tradus;
    return FTraduceri.TextRO(cat, tradus).value_or(tradus);
}

QString TTraducereDate::TraduceBazaDeDate(TSet<TCategorieTraducereBazaDate> cat, const QString& text, bool peLinii,
                                          bool laVirgula) const {
    cat.Exclude(ttNu);
    if (FInchis || text.isEmpty()) return text;
    if (!peLinii && !laVirgula) return FTraduceri.DupaText(cat, text).value_or(text);

    const auto desparte = [=](QChar c) { return (peLinii && (c == u'\r' || c == u'\n')) || (laVirgula && c == u','); };
    QString rezultat;
    const QStringView intreg(text);
    for (qsizetype i = 0; i < text.size(); ++i) {
        const qsizetype inceput = i;
        while (i < text.size() && !desparte(text[i])) ++i;
        const QStringView parte = intreg.sliced(inceput, i - inceput), curata = parte.trimmed();
        const qsizetype inainte = curata.data() - parte.data();
        rezultat += parte.first(inainte);
        rezultat += FTraduceri.DupaText(cat, curata.toString()).value_or(curata.toString());
        rezultat += parte.sliced(inainte + curata.size());
        if (i < text.size()) rezultat += text[i];
    }
    return rezultat;
}

void TTraducereDate::TraduceBazaDeDate(TSet<TCategorieTraducereBazaDate> cat, TStringList& lista) const {
    QStringList traduse;
    for (const QString& text : lista) traduse.push_back(TraduceBazaDeDate(cat, text));
    lista.Clear();
    lista.AddStrings(traduse);
}

QString TTraducereDate::TraduceGenerala(const QString& text) const {
    return TraduceBazaDeDate(ToateCategoriile(), text);
}

void TTraducereDate::TraduceTrsTextScript(QStringList& linii, bool toateLiniile) const {
    if (FInchis) return;
    for (QString& linie : linii) {
        const QStringView fara = QStringView(linie).trimmed();
        if (!toateLiniile &&
            (fara.startsWith(u"procedure ", Qt::CaseInsensitive) || fara.startsWith(u"begin", Qt::CaseInsensitive)))
            return;
        const std::optional<TTextScript> text = CitesteTextScript(linie);
        if (!text) continue;
        if (const std::optional<QString> tradus = FTraduceri.DupaNume(text->Nume))
            linie.replace(text->Inceput, text->Sfarsit - text->Inceput, CaTextScript(*tradus));
    }
}
