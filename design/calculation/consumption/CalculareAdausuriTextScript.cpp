// Carries the expressions of a markup text into the declarations of an accessory script.
#include "design/calculation/consumption/CalculareAdausuriText.h"

#include <QRegularExpression>

namespace {

// What follows the first "=" behind the name's first occurrence, up to ";" or the end of the line.
QString ExpresiaVariabilei(const QString& adausuri, const QString& nume) {
    static const QRegularExpression sfarsit(u"[;\r\n]|$"_s);
    const qsizetype loc = nume.isEmpty() ? -1 : adausuri.indexOf(nume);
    const qsizetype egal = loc < 0 ? -1 : adausuri.indexOf(u'=', loc + nume.size());
    if (egal < 0) return {};
    return adausuri.mid(egal + 1, adausuri.indexOf(sfarsit, egal) - egal - 1).replace(u'%', u"/100"_s);
}

} // namespace

void TCalculareAdausuriText::PreiaPriceVarScript(QStringList& ScriptText, const QString& TextAdausuri) {
    if (TextAdausuri.isEmpty()) return;
    static const QRegularExpression declaratie(u"^[^:=]*?PRICEVAR_([^:=]*)[^=]*="_s);
    const QString adausuri = TextAdausuri.toUpper();
    for (QString& linie : ScriptText) {
        const QString mare = linie.toUpper().trimmed();
        if (!mare.contains(u"PRICEVAR_"_s) && (mare.startsWith(u"PROCEDURE "_s) || mare.startsWith(u"BEGIN"_s))) return;
        const QRegularExpressionMatch gasit = declaratie.match(mare);
        if (!gasit.hasMatch()) continue;
        const QString expresie = ExpresiaVariabilei(adausuri, gasit.captured(1).trimmed());
        if (!expresie.isEmpty()) linie = linie.left(linie.indexOf(u'=') + 1) + expresie + u';';
    }
}
