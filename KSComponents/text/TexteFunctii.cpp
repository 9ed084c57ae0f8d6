// Reads calls and their markers from one line of text.
#include "KSComponents/text/TexteFunctii.h"

#include "KSComponents/text/Texte.h"
#include "platform/base/Formate.h"

namespace {
// The place of the ")" that closes the "(" at `deschisa`; -1 when it is not closed.
qsizetype ParantezaPereche(QStringView text, qsizetype deschisa) {
    // In "A(B(1),2)" from index 1 the depth runs 1, 2, 1, 0, and the answer is 8, the last ")".
    int adancime = 0;
    for (qsizetype i = deschisa; i < text.size(); ++i) {
        if (text[i] == u'(') ++adancime;
        if (text[i] == u')' && --adancime == 0) return i;
    }
    return -1;
}
} // namespace

TApelFunctie ParseazaApelFunctie(const QString& text) {
    const qsizetype deschisa = text.indexOf(u'(');
    const QStringView nume = TrimText(QStringView(text).left(deschisa < 0 ? text.size() : deschisa));
    if (nume.isEmpty()) return {};
    // A text without "(" is a call without parameters.
    if (deschisa < 0) return {nume.toString(), {}};
    const qsizetype inchisa = ParantezaPereche(text, deschisa);
    if (inchisa < 0) return {};

    const QStringView argumente = QStringView(text).mid(deschisa + 1, inchisa - deschisa - 1);
    TApelFunctie apel{nume.toString(), {}};
    // "F()" and "F( )" have no parameter, while "F(,)" goes on and yields two empty ones.
    if (TrimText(argumente).isEmpty()) return apel;
    int adancime = 0;
    qsizetype inceput = 0;
    for (qsizetype i = 0; i <= argumente.size(); ++i) {
        // A comma supplied behind the end closes the last argument. The depth is 0 again there,
        // since the text between paired parentheses is balanced.
        const QChar c = i < argumente.size() ? argumente[i] : QChar(u',');
        if (c == u'(') ++adancime;
        if (c == u')') --adancime;
        // Commas of an inner call do not separate: "F(a, G(b, c))" gives "a" and "G(b, c)".
        if (c != u',' || adancime > 0) continue;
        const QString argument = TrimText(argumente.mid(inceput, i - inceput)).toString();
        // Replaced after the split, so that "F(a&#44;b)" stays one parameter, "a,b".
        apel.Param.append(argument.contains(u'&') ? QString(argument).replace(u"&#44;"_s, u","_s) : argument);
        inceput = i + 1;
    }
    return apel;
}

QString MarcajDXF(const QString& linie, int index) {
    constexpr QStringView marcaj = u">DXF(";
    if (index < 0) return {};
    qsizetype loc = linie.indexOf(marcaj);
    // Goes on one marker per step; with too few markers loc becomes -1 and ends the loop.
    for (; loc >= 0 && index > 0; --index) loc = linie.indexOf(marcaj, loc + 1);
    if (loc < 0) return {};
    // The marker's last character is the "(" whose partner is sought.
    const qsizetype inchisa = ParantezaPereche(linie, loc + marcaj.size() - 1);
    // Leaves out the ">" and keeps the ")": ">DXF(a(1))" gives "DXF(a(1))".
    return inchisa < 0 ? QString() : linie.mid(loc + 1, inchisa - loc);
}

QString MarcajPOS(const QString& linie) {
    const qsizetype loc = linie.indexOf(u">POS(");
    // Ends at the first ")", without the pairing that MarcajDXF does.
    const qsizetype inchisa = loc < 0 ? -1 : linie.indexOf(u')', loc);
    return inchisa < 0 ? QString() : linie.mid(loc, inchisa - loc + 1);
}

TMarcajLEN CitesteMarcajLEN(const QString& linie) {
    constexpr QStringView marcaj = u">LEN(";
    const qsizetype deschisa = linie.indexOf(u'(');
    // With "//" before the first "(" the call itself stands in a remark.
    if (deschisa < 0 || QStringView(linie).left(deschisa).contains(u"//")) return {};
    const qsizetype inchisa = ParantezaPereche(linie, deschisa);
    if (inchisa < 0) return {};
    QStringView rest = QStringView(linie).mid(inchisa + 1);
    // A marker inside the remark does not count.
    if (const qsizetype comentariu = rest.indexOf(u"//"); comentariu >= 0) rest = rest.left(comentariu);

    const qsizetype loc = rest.indexOf(marcaj, 0, Qt::CaseInsensitive);
    if (loc < 0) return {};
    rest = rest.mid(loc + marcaj.size());
    const qsizetype capat = rest.indexOf(u')');
    const auto valoare = capat < 0 ? std::nullopt : TextInFloat(rest.left(capat).toString(), u'.');
    // Both a missing ")" and a text that is no number end here.
    if (!valoare) return {0, 1};
    // The search for a second marker starts at the first one's ")": "F(1) >LEN(12.5) >LEN(3)"
    // gives 12.5 with state 2.
    return {*valoare, rest.indexOf(marcaj, capat, Qt::CaseInsensitive) < 0 ? 0 : 2};
}

QStringList ListaFunctiiScript(const TStringList& linii) {
    QStringList nume;
    for (const QString& linie : linii) {
        const QStringView text = TrimText(linie);
        for (const QStringView cuvant : {QStringView(u"procedure "), QStringView(u"function ")}) {
            if (!text.startsWith(cuvant, Qt::CaseInsensitive)) continue;
            const QStringView rest = TrimText(text.mid(cuvant.size()));
            // The name ends at a blank, "(", ":" or ";": "function Aria(x: Real)" gives "Aria".
            const auto capat = std::find_if(rest.cbegin(), rest.cend(),
                                            [](QChar c) { return c <= u' ' || QStringView(u"(:;").contains(c); });
            const QString gasit = rest.left(capat - rest.cbegin()).toString();
            // Letter case does not make another name; the spelling found first stays.
            if (!gasit.isEmpty() && !nume.contains(gasit, Qt::CaseInsensitive)) nume.append(gasit);
        }
    }
    return nume;
}
