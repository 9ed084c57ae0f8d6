// Routines on single texts.
#include "KSComponents/text/Texte.h"

#include "platform/base/Exception.h"
#include "platform/base/TextRules.h"

#include <QVarLengthArray>
#include <algorithm>

QChar PrimulCaracter(const QString& text) { return text.isEmpty() ? QChar() : text[0]; }

QString CharInText(QChar c) { return c.isNull() ? QString() : QString(c); }

QString PrimulRand(const QString& text) {
    const qsizetype capat = text.indexOf(u'\n');
    // "a\r\nb" gives "a".
    return capat < 0 ? QString() : text.left(capat).remove(u'\r');
}

bool TexteEgaleFaraCR(const QString& a, const QString& b) {
    // Spares the two copies below when the texts are identical.
    if (a == b) return true;
    return QString(a).remove(u'\r') == QString(b).remove(u'\r');
}

// The negation binds before the comparison: an empty text with the flag false gives true.
bool TextNevidEgal(const QString& text, bool nevid) { return !text.isEmpty() == nevid; }

QString InlocuiesteRanduriNoi(const QString& text, const QString& cu) {
    // Carriage returns go first, so those within the replacement survive: "a\nb" with CR LF
    // becomes "a\r\nb".
    return QString(text).remove(u'\r').replace(u'\n', cu);
}

void InlocuiesteCaractereControl(QString& text, QChar cu) {
    // Looks through const iterators first, because begin() on a shared QString makes a deep copy,
    // which a text with nothing to replace does not need.
    if (std::none_of(text.cbegin(), text.cend(), [](QChar c) { return c < u' '; })) return;
    std::replace_if(
        text.begin(), text.end(), [](QChar c) { return c < u' '; }, cu);
}

QString MarcheazaSpatiiLaMargini(const QString& text) {
    constexpr QChar semn = u'\u25a1';
    QString rezultat = text;
    const auto eSpatiu = [](QChar c) { return c <= u' '; };
    const auto inceput = std::find_if_not(rezultat.begin(), rezultat.end(), eSpatiu);
    std::fill(rezultat.begin(), inceput, semn);
    // Stops at the first character that is no blank. In a text of blanks only, that is the end,
    // and the loop does not run. " a b " becomes "□a b□".
    for (auto p = rezultat.end(); p != inceput && eSpatiu(p[-1]); --p) p[-1] = semn;
    return rezultat;
}

QString BytesInTextLatin1(const QByteArray& bytes) { return QString::fromLatin1(bytes); }

void AdaugaCuSeparator(QString& text, const QString& element, const QString& separator) {
    // An empty element leaves a separator at the end, which the next call reuses: "a", "" and "b"
    // joined with ";" give "a;b".
    if (!text.isEmpty() && !text.endsWith(separator)) text += separator;
    text += element;
}

namespace {
bool EsteAscii(QStringView text) {
    return std::all_of(text.cbegin(), text.cend(), [](QChar c) { return c < u'\u0080'; });
}

bool EsteSemnFaraLoc(char32_t c) { return QChar::category(c) == QChar::Mark_NonSpacing; }

// A text in lower case without marks, with the place in the original of every unit.
class TTextPliat {
public:
    // ASCII takes a short path without Unicode tables. A surrogate pair is handled as one
    // character whose place is that of its first half; a lone half goes through as it is.
    explicit TTextPliat(QStringView original) {
        for (qsizetype i = 0; i < original.size(); ++i) {
            const char16_t c = original[i].unicode();
            if (c < 0x80) {
                // Setting bit 0x20 turns a capital into its small letter: 0x41 becomes 0x61.
                Adauga(c >= 'A' && c <= 'Z' ? c | 0x20 : c, i);
            } else if (QChar::isHighSurrogate(c) && i + 1 < original.size() && original[i + 1].isLowSurrogate()) {
                Descompune(QChar::surrogateToUcs4(c, original[i + 1].unicode()), i);
                ++i;
            } else {
                Descompune(c, i);
            }
        }
    }

    QStringView Text() const { return QStringView(FText.data(), FText.size()); }
    qsizetype Loc(qsizetype i) const { return FLocuri[i]; }

private:
    void Adauga(char16_t unitate, qsizetype loc) {
        FText.append(unitate);
        FLocuri.append(loc);
    }
    // Splits a character until no canonical decomposition is left, drops the marks and folds the
    // case of the rest. "Ș" becomes S and a mark, so only "s" is stored. All units from one
    // character share its place.
    void Descompune(char32_t c, qsizetype loc) {
        if (EsteSemnFaraLoc(c)) return;
        if (QChar::decompositionTag(c) == QChar::Canonical) {
            for (const uint parte : QChar::decomposition(c).toUcs4()) Descompune(parte, loc);
        } else {
            for (const char16_t unitate : QChar::fromUcs4(QChar::toCaseFolded(c))) Adauga(unitate, loc);
        }
    }

    // Both arrays grow together in Adauga, one place per unit. Up to 128 units need no heap
    // memory.
    QVarLengthArray<char16_t, 128> FText;
    QVarLengthArray<qsizetype, 128> FLocuri;
};
} // namespace

QString FaraDiacritice(const QString& text) {
    if (EsteAscii(text)) return text;
    // Form D separates letters from their marks, so that the loop can leave the marks out. Letter
    // case stays, unlike in TTextPliat.
    const QString descompus = text.normalized(QString::NormalizationForm_D);
    QString rezultat;
    rezultat.reserve(descompus.size());
    for (qsizetype i = 0; i < descompus.size(); ++i) {
        const bool pereche =
            descompus[i].isHighSurrogate() && i + 1 < descompus.size() && descompus[i + 1].isLowSurrogate();
        const char32_t c = pereche ? QChar::surrogateToUcs4(descompus[i], descompus[i + 1]) : descompus[i].unicode();
        const bool semn = EsteSemnFaraLoc(c) || QChar::category(c) == QChar::Mark_SpacingCombining;
        if (!semn) rezultat += QStringView(descompus).mid(i, pereche ? 2 : 1);
        if (pereche) ++i;
    }
    return rezultat;
}

TPozitieText CautaTextNLS(const QString& text, const QString& cautat, bool laInceput) {
    const TTextPliat ac(cautat);
    // A search text that is empty or holds only marks folds to nothing. It counts as not found,
    // where indexOf would match at 0.
    if (ac.Text().isEmpty()) return {};
    const TTextPliat fan(text);
    const qsizetype loc = laInceput ? (fan.Text().startsWith(ac.Text()) ? 0 : -1) : fan.Text().indexOf(ac.Text());
    if (loc < 0) return {};
    // The match ends where the next letter begins, so that the marks of its last letter belong to it.
    qsizetype dupa = loc + ac.Text().size();
    while (dupa < fan.Text().size() && fan.Loc(dupa) == fan.Loc(dupa - 1)) ++dupa;
    // With "a" followed by a separate breve and "r", the folded text is "ar" with places 0 and 2.
    // Searching "a" therefore ends at 2, and the length is 2, breve included.
    const qsizetype capat = dupa < fan.Text().size() ? fan.Loc(dupa) : text.size();
    return {int(fan.Loc(loc)), int(capat - fan.Loc(loc))};
}

bool EsteTextDeTradus(const QString& text) {
    // Units and currencies; the shorter ones (mm, kg, m2 …) have too few letters anyway.
    constexpr QStringView unitati[] = {u"buc", u"per", u"set", u"min", u"ore", u"EUR", u"RON", u"LEI", u"USD"};
    constexpr QStringView prefixeControale[] = {u"lbl", u"edt",  u"btn",   u"cbx",   u"chk",  u"pnl",    u"grp",
                                                u"mm",  u"Memo", u"Label", u"Panel", u"Page", u"Picture"};
    const QStringView t = TrimText(text);
    // Also turns away the empty text, so that front() and back() below have a character to read.
    if (std::count_if(t.cbegin(), t.cend(), [](QChar c) { return c.isLetter(); }) < 3) return false;
    if (t.front() == u'=' || t == u"Nilvo" || t.startsWith(u"NVTalvik")) return false;
    // With the full stop cut off, "buc." is compared as "buc".
    const QStringView faraPunct = t.back() == u'.' ? t.chopped(1) : t;
    for (const QStringView unitate : unitati)
        if (SameName(faraPunct, unitate)) return false;
    for (const QStringView prefix : prefixeControale) {
        // A text that is just the prefix, such as "Label", may be translated. Skipping it also
        // keeps the index below within the text.
        if (t.size() == prefix.size() || !t.startsWith(prefix)) continue;
        const QChar urmator = t[prefix.size()];
        // "lblTitlu" and "Panel2" look like control names and are refused, while "Panelul" and
        // "Panel alb" go on.
        if (urmator.isUpper() || urmator.isDigit() || urmator == u'_') return false;
    }
    return true;
}

bool EsteIDUnicOfertaValid(const QString& id) {
    if (id.isEmpty() || id.size() > 64) return false;
    // The range starts above the blank, so blanks, control characters and letters with marks are
    // all refused.
    return std::all_of(id.cbegin(), id.cend(),
                       [](QChar c) { return c >= u'!' && c <= u'~' && !QStringView(u"\"';\\`").contains(c); });
}

void VerificaIDUnicOferta(const QString& id) {
    if (EsteIDUnicOfertaValid(id)) return;
    // The cut keeps an overlong identifier from flooding the message. EsteExceptieMesajUtilizator
    // recognises this type, so TextExceptie shows the message without class name.
    throw EDoNotSendException(u"IDUnicOferta=%1 nu este un ID de oferta valid"_s.arg(id.left(64)));
}
