// Carries the expressions of a markup text into the declarations of an accessory script.
#include "design/calculation/consumption/CalculareAdausuriText.h"

#include <QRegularExpression>

namespace {

// Of the first line that defines a variable of exactly that name, with or without a name to show.
QString ExpresiaVariabilei(const QString& adausuri, const QString& nume) {
    const QRegularExpression definitie(
        u"(?:^|[;\r\n])\\s*%1\\s*(?:\"[^\"=;\r\n]*\"\\s*)?=([^;\r\n]*)"_s.arg(QRegularExpression::escape(nume)));
    return definitie.match(adausuri).captured(1).replace(u'%', u"/100"_s);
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
