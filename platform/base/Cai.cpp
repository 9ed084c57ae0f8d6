// The one place where stored paths meet the file system.
#include "platform/base/Cai.h"

#include <QFile>
#include <QFileInfo>
#include <QStringList>
#include <filesystem>

namespace {

// Translates stored paths into paths that exist on disk, and checks and takes apart paths and file
// names. CalePeDisc turns backslashes into slashes and, where the path as written is not found,
// goes down it part by part, asking IntrareFaraCaz for an entry that differs only in case. The
// other functions work on the text alone; those that split a path share UltimulSeparator, which
// gives -1 when there is no separator.
qsizetype UltimulSeparator(const QString& cale) {
    for (qsizetype i = cale.size() - 1; i >= 0; --i)
        if (cale[i] == u'\\' || cale[i] == u'/' || cale[i] == u':') return i;
    return -1;
}

// The entry of the folder that differs from the name only in case, the first by character codes; empty when none.
QString IntrareFaraCaz(const QString& folder, const QString& nume) {
    QString gasit;
    std::error_code eroare;
    const std::filesystem::path cale(QFile::encodeName(folder.isEmpty() ? u"."_s : folder).toStdString());
    // Errors go into eroare instead of being thrown: a folder that is missing or cannot be read
    // ends the loop, as if nothing matched.
    for (std::filesystem::directory_iterator i(cale, eroare), sfarsit; !eroare && i != sfarsit; i.increment(eroare)) {
        const QString intrare = QFile::decodeName(i->path().filename().c_str());
        if (intrare.compare(nume, Qt::CaseInsensitive) == 0 && (gasit.isEmpty() || intrare < gasit)) gasit = intrare;
    }
    return gasit;
}

} // namespace

QString CalePeDisc(const QString& cale) {
    QString scrisa = cale;
    scrisa.replace(u'\\', u'/');
    if (scrisa.isEmpty() || QFileInfo::exists(scrisa)) return scrisa;

    QString gasita;
    for (qsizetype loc = 0; loc < scrisa.size();) {
        qsizetype capat = scrisa.indexOf(u'/', loc);
        if (capat < 0) capat = scrisa.size();
        QString parte = scrisa.mid(loc, capat - loc);
        // An empty part comes from a leading or doubled slash; only its slash is kept.
        if (!parte.isEmpty() && !QFileInfo::exists(gasita + parte)) {
            parte = IntrareFaraCaz(gasita, parte);
            // The rest stays as written, so a file yet to be created lands in the existing folder:
            // "Date/Nou.cds" becomes "date/Nou.cds" when the disk has only "date".
            if (parte.isEmpty()) return gasita + scrisa.mid(loc);
        }
        gasita += parte;
        if (capat < scrisa.size()) gasita += u'/';
        loc = capat + 1;
    }
    return gasita;
}

bool EsteCaleSigura(const QString& cale) {
    if (cale.isEmpty() || cale[0] == u'\\' || cale[0] == u'/') return false;
    for (QChar c : cale)
        if (c < u' ' || c == u':') return false;
    qsizetype inceput = 0;
    // Runs one step past the end so that the last part is checked too, as in "a\..".
    for (qsizetype i = 0; i <= cale.size(); ++i) {
        if (i < cale.size() && cale[i] != u'\\' && cale[i] != u'/') continue;
        // Windows drops blanks at the end of a part: ".. " leads out as well.
        if (QStringView(cale).mid(inceput, i - inceput).trimmed() == u"..") return false;
        inceput = i + 1;
    }
    return true;
}

QString ExtrageCaleFisier(const QString& cale) {
    const qsizetype separator = UltimulSeparator(cale);
    if (separator < 0) return {};
    return cale.left(cale[separator] == u':' ? separator + 1 : separator) + u'\\';
}

QString ExtrageNumeFisier(const QString& cale) { return cale.mid(UltimulSeparator(cale) + 1); }

QString NumeFisierFaraExtensie(const QString& cale) {
    const QString nume = ExtrageNumeFisier(cale);
    // Searched in the name only, so the dot in "v1.2\plan" does not count; "a.tar.gz" gives
    // "a.tar".
    const qsizetype punct = nume.lastIndexOf(u'.');
    return punct < 0 ? nume : nume.left(punct);
}

QString NumeFisierValid(const QString& nume) {
    if (nume.isEmpty()) return u"---"_s;
    // In a name made only of dots each one is replaced, so ".." becomes "__", while "a.b" keeps
    // its dot.
    const bool doarPuncte = nume.count(u'.') == nume.size(); // "." and ".." are folders
    QString valid = nume;
    for (QChar& c : valid)
        if (c < u' ' || QStringView(u"\"*/:<>?\\|").contains(c) || doarPuncte) c = u'_';
    return valid;
}
