// Calls through the hooks of the process, and its command-line switch.
#include "design/definitions/engine/LegaturiProces.h"

#include <QCoreApplication>

// Hands out one table of hooks for the whole process, built at the first call, and wraps each hook
// in a function that copes with its being empty. Whoever fills a hook through the reference
// changes it for all later callers.
TLegaturiProces& LegaturiProces() {
    static TLegaturiProces legaturi;
    return legaturi;
}

void RaporteazaProgres(const QString& text) {
    if (LegaturiProces().RaporteazaProgres) LegaturiProces().RaporteazaProgres(text);
}

void AscundeProgres() {
    if (LegaturiProces().AscundeProgres) LegaturiProces().AscundeProgres();
}

static QString Tradus(const std::function<QString(const QString&)>& legatura, const QString& text) {
    return legatura ? legatura(text) : text;
}

QString TraduceNumeCamp(const QString& numeCamp) { return Tradus(LegaturiProces().TraduceNumeCamp, numeCamp); }
QString TraduceTextGeneral(const QString& text) { return Tradus(LegaturiProces().TraduceTextGeneral, text); }
QString NumeCampDinTitlu(const QString& titlu) { return Tradus(LegaturiProces().NumeCampDinTitlu, titlu); }

bool TestHeadless() {
    // Evaluated once and kept, so the first call must come after the QCoreApplication exists:
    // before that, arguments() is empty and false would stick.
    static const bool cerut = AreComutator(QCoreApplication::arguments(), u"TestHeadless"_s);
    return cerut;
}

bool AreComutator(const QStringList& argumente, const QString& nume) {
    return std::any_of(argumente.begin(), argumente.end(), [&](const QString& argument) {
        // Just one leading sign is dropped: "-testheadless" matches, while "--TestHeadless" leaves
        // "-TestHeadless" and does not.
        return (argument.startsWith(u'-') || argument.startsWith(u'/')) &&
               QStringView(argument).mid(1).compare(nume, Qt::CaseInsensitive) == 0;
    });
}
