// Routines on lists of texts. The membership tests run for every article of a catalogue: they walk views of the text.
#include "KSComponents/text/ListeTexte.h"

#include "KSComponents/text/FaraRepetare.h"
#include "KSComponents/text/Texte.h"
#include "platform/base/TextRules.h"

#include <algorithm>

namespace {
// Calls f for every line until it answers true; answers whether it did.
template <class F>
bool OriceLinie(const QString& text, F f) {
    // The text is copied only when it holds a "\r". The views given to f may point into this local
    // text, so f must copy what it wants to keep.
    const QString curat = text.contains(u'\r') ? QString(text).remove(u'\r') : text;
    // A line break at the end opens no further line: "a\n" has one line, "a\n\nb" three, and an
    // empty text none.
    for (QStringView rest = curat; !rest.isEmpty();) {
        const qsizetype capat = rest.indexOf(u'\n');
        if (f(capat < 0 ? rest : rest.left(capat))) return true;
        if (capat < 0) break;
        rest = rest.mid(capat + 1);
    }
    return false;
}

// Calls f for every trimmed item until it answers true; an empty text has one empty item.
template <class F>
bool OriceElement(QStringView rest, QStringView separatori, F f) {
    // Unlike with lines, a separator at the end is followed by one more, empty item: "a;" has two.
    // Each character of separatori separates by itself.
    for (;;) {
        const auto capat =
            std::find_if(rest.cbegin(), rest.cend(), [separatori](QChar c) { return separatori.contains(c); });
        if (f(TrimText(rest.left(capat - rest.cbegin())))) return true;
        if (capat == rest.cend()) return false;
        rest = rest.mid(capat - rest.cbegin() + 1);
    }
}

QString Element(QStringView lista, int index, QStringView separatori) {
    QString gasit;
    if (index >= 0)
        OriceElement(lista, separatori, [&](QStringView element) {
            // Counts down to the item: for index 2 in "a;b;c" it passes a and b and takes c. An
            // index past the end leaves the result empty, just like an empty item.
            if (index-- > 0) return false;
            gasit = element.toString();
            return true;
        });
    return gasit;
}
} // namespace

bool TextInTablou(const QString& text, const QStringList& tablou, bool caseSensitive, bool cuTrim) {
    const Qt::CaseSensitivity litere = caseSensitive ? Qt::CaseSensitive : Qt::CaseInsensitive;
    if (!cuTrim) return tablou.contains(text, litere);
    const QStringView cautat = TrimText(text);
    return std::any_of(tablou.cbegin(), tablou.cend(),
                       [&](const QString& element) { return TrimText(element).compare(cautat, litere) == 0; });
}

bool IntregInTablou(int n, const std::vector<int>& tablou) {
    return std::find(tablou.begin(), tablou.end(), n) != tablou.end();
}

bool TextInListaDelimitata(const QString& text, const QString& lista, const QString& separatori) {
    // The first comparison also finds a text that contains separators, when it is the whole list:
    // "a;b" in "a;b". Items are trimmed, the text sought is not.
    return text == lista || OriceElement(lista, separatori, [&text](QStringView element) { return element == text; });
}

bool TextInRanduri(const QString& text, const QString& lista, bool cuTrim) {
    // An empty text counts as found, whatever the list holds.
    return text.isEmpty() ||
           OriceLinie(lista, [&](QStringView linie) { return SameName(cuTrim ? TrimText(linie) : linie, text); });
}

bool TextInRanduriSauGol(const QString& text, const QString& lista) {
    // A blank list sets no restriction, so every text passes.
    return TrimText(lista).isEmpty() || TextInRanduri(text, lista, true);
}

bool CodValoareInRanduri(const QString& cod, const QString& valoare, const QString& lista) {
    if (TrimText(lista).isEmpty()) return true;
    // A line "12" accepts every value of the code 12, a line "12,5" only the value 5.
    const QString codValoare = cod + u',' + valoare;
    return OriceLinie(lista, [&](QStringView linie) {
        linie = TrimText(linie);
        return SameName(linie, cod) || SameName(linie, codValoare);
    });
}

bool TextInListaSauGoala(const QString& text, const TStringList& lista) {
    // An empty list lets everything through here, while EsteInLista finds nothing in it.
    return lista.IsEmpty() || lista.IndexOf(text) >= 0;
}

bool EsteInLista(const QString& text, const TStringList& lista) { return lista.IndexOf(text) >= 0; }

QString ElementListaDelimitata(const QString& lista, int index, const QString& separatori) {
    return Element(lista, index, separatori);
}

QString CampDelimitat(const QString& text, int index, QChar separator) {
    // The view points at the parameter, which is enough because Element returns a text of its own.
    return Element(text, index, QStringView(&separator, 1));
}

TStringList ListaDinText(const QString& text) {
    QStringList linii;
    OriceLinie(text, [&linii](QStringView linie) {
        linii.append(linie.toString());
        // Answering false keeps OriceLinie going to the last line.
        return false;
    });
    TStringList lista(linii);
    lista.SetCaseSensitive(true);
    lista.SetUseLocale(false);
    return lista;
}

TStringList ImparteTextInLista(const QString& text, QChar delimitator, bool faraGoale, bool faraTrim) {
    QStringList parti;
    // Splitting an empty text would give one empty part; this way the list has none.
    if (!text.isEmpty()) {
        for (QStringView parte : QStringView(text).split(delimitator)) {
            // Trimming comes before the test for empty parts, so with faraGoale "a, ,b" gives two
            // parts. With faraTrim the blank one isn't empty and stays.
            if (!faraTrim) parte = TrimText(parte);
            if (!faraGoale || !parte.isEmpty()) parti.append(parte.toString());
        }
    }
    TStringList lista(parti);
    // Letter case keeps the default of TStringList here, while ListaDinText sets it.
    lista.SetUseLocale(false);
    return lista;
}

QStringList ImparteRanduri(const QString& text, bool faraGoale) {
    QStringList linii;
    OriceLinie(text, [&](QStringView linie) {
        linie = TrimText(linie);
        if (!faraGoale || !linie.isEmpty()) linii.append(linie.toString());
        return false;
    });
    return linii;
}

QStringList RanduriInListaStringuri(const QString& text) { return ImparteRanduri(text, true); }

void SeteazaTextNumeValori(TStringList& lista, const QString& text) {
    const QChar separator = lista.NameValueSeparator();
    TStringList linii;
    linii.SetText(text);
    QStringList cuSeparator;
    // A line without the separator becomes a name with an empty value: with "=", "abc" turns into
    // "abc=". Empty lines stay as they are.
    for (const QString& linie : linii)
        cuSeparator.append(linie.isEmpty() || linie.contains(separator) ? linie : linie + separator);
    lista.Clear();
    lista.AddStrings(cuSeparator);
}

// The joined text is trimmed, not each element: the blank in "a " stays when "b" follows.
QString ListaStringuriInRanduri(const QStringList& lista) { return TrimText(lista.join(u'\n')).toString(); }

QString TextListaFaraRandNou(const TStringList& lista) { return lista.ToQStringList().join(u"\r\n"_s); }

QString UnesteListaCuSeparator(const TStringList& lista, const QString& separator) {
    return lista.ToQStringList().join(separator);
}

QString UnesteListaCuVirgule(const TStringList& lista) { return UnesteListaCuSeparator(lista, u", "_s); }

QString UnesteListaCuVirguleSiElibereaza(TStringList lista) {
    QString text;
    for (const QString& element : lista) {
        // Tests the text so far, not the position, so empty elements at the front leave no comma:
        // "", "a", "", "b" gives "a, , b".
        if (!text.isEmpty()) text += u", "_s;
        text += element;
    }
    return text;
}

QString RanduriInTextCuVirgule(const QString& text) {
    // The pairs go first; otherwise each would leave its "\r" in front of the comma.
    return QString(text).replace(u"\r\n"_s, u", "_s).replace(u'\n', u", "_s);
}

QString TextCuVirguleInRanduri(const QString& text) { return TextListaFaraRandNou(ImparteTextInLista(text, u',')); }

void AdaugaRanduriNoi(TStringList& lista, const TStringList& altele) {
    // Each element is sought in the list as it has grown so far, so one repeated in altele is
    // added once.
    for (const QString& element : TStringList(altele)) // a copy: it may be the list itself
        AdaugaDacaLipseste(lista, element);
}

void IntersecteazaListe(TStringList& lista, const TStringList& filtru, bool filtruGolPastreazaTot) {
    // Without the flag an empty filter removes everything.
    if (filtruGolPastreazaTot && filtru.IsEmpty()) return;
    QStringList pastrate;
    // Membership goes by the comparison rules of filtru, not of lista; order and repeated elements
    // are kept.
    for (const QString& element : lista)
        if (filtru.IndexOf(element) >= 0) pastrate.append(element);
    // The filter can only drop elements, so an equal count means that nothing changed and the list
    // can stay untouched.
    if (pastrate.size() == lista.Count()) return;
    lista.Clear();
    lista.AddStrings(pastrate);
}
