// One way to a container's files, whether they lie in its folder or in an archive there.
#include "containers/FolderCache.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/system/GestiuneContainere.h"
#include "containers/FisierPartajat.h"
#include "containers/TabeleCitite.h"
#include "platform/base/Cai.h"
#include "platform/base/Formate.h"

#include <QBuffer>
#include <QDir>
#include <QDirIterator>
#include <QThread>
#include <atomic>

namespace {

// A table knows by this number whether it came from what a cache has open now.
quint64 SursaNoua() {
    // Atomic because several caches, each under its own lock, draw from the same counter. The
    // first number given is 1.
    static std::atomic<quint64> ultima = 0;
    return ++ultima;
}

QString CuSeparator(QString folder) {
    if (folder.isEmpty()) return {}; // the current one
    while (folder.endsWith(u'\\') || folder.endsWith(u'/')) folder.chop(1);
    return folder + u'\\';
}

// Joins again what TineMinte has split; for a table from the root folder this is the full path.
QString CaleTabel(const TKSClientDataSet& tabel) { return tabel.FCache_SubPath + tabel.FCache_FileName; }

TDataPacket Decodeaza(QByteArray bytes) {
    QBuffer memorie(&bytes);
    memorie.open(QIODevice::ReadOnly);
    TDataPacket randuri;
    CitesteDataPacket(memorie, randuri);
    return randuri;
}

[[noreturn]] void Schimbat(const QString& cale) {
    throw EFisierSchimbat(cale + u": changed by another program since it was opened"_s);
}

} // namespace

QString NumeFisierBazaDateCurenta(const QString& folder) {
    const QString baza = CuSeparator(folder);
    const QString ales = CalePeDisc(baza + u"currentDBFile"_s);
    if (StareFisier(ales).Exista()) {
        const QByteArray bytes = CitesteFisierPartajat(ales).Continut;
        // The three bytes are the UTF-8 mark; without them the file is taken as ANSI text.
        const QString text = bytes.startsWith("\xEF\xBB\xBF") ? QString::fromUtf8(bytes.sliced(3)) : ANSIInText(bytes);
        const QString nume = text.section(u'\n', 0, 0).trimmed();
        // An empty first line is an answer too, and no archive is looked for then. A name with a
        // folder in it is not accepted, and the search below decides instead.
        if (nume.isEmpty() || (EsteCaleSigura(nume) && ExtrageNumeFisier(nume) == nume)) return nume;
    }
    QStringList arhive;
    for (QDirIterator i(CalePeDisc(baza), QDir::Files); i.hasNext();) {
        i.next();
        if (i.fileName().endsWith(u".nv17b"_s, Qt::CaseInsensitive)) arhive.push_back(i.fileName());
    }
    // The order in which a folder lists its files is not fixed; sorting makes the choice
    // repeatable. Without any archive the answer is an empty name.
    arhive.sort(Qt::CaseInsensitive);
    return arhive.value(0);
}

TFolderCache::TFolderCache(const QString& folder, IGenericGestiuneContainere* gest, const QString& rootPath,
                           const QString& container)
    : FFolder(CuSeparator(folder)), FGest(gest), FRootPath(CuSeparator(rootPath)), FContainer(container),
      FSursa(SursaNoua()), FTabele(std::make_unique<TTabeleCitite>()) {}

TFolderCache::~TFolderCache() = default;

// ---- The archive -----------------------------------------------------------------------------------------------------

TDeschidereArhiva TFolderCache::SetArhivaNVFile(const QString& fisier, quint8 versiune) {
    // CloseWithoutSave takes FLacat again on the same thread, here as in other methods that call
    // each other, so it has to be a recursive mutex.
    const std::lock_guard lacat(FLacat);
    // What was open is closed before the new archive is tried. After a failure no archive is open,
    // and paths lead to the files in the folder.
    CloseWithoutSave();
    const QString cale = FFolder + fisier;
    if (!EsteCaleSigura(fisier) || !StareFisier(CalePeDisc(cale)).Exista()) return {raLipsa, u"File not found!"_s};
    try {
        std::unique_ptr<IArhivaNV> arhiva = CitesteArhivaNV(cale);
        // Compared while the archive is still in a local variable, so one of another version is
        // freed on return and never becomes the current one.
        if (arhiva->Versiune() != versiune)
            return {raAltaVersiune, u"Format version %1, expected %2"_s.arg(arhiva->Versiune()).arg(versiune)};
        FArhiva = std::move(arhiva);
    } catch (const EFormatArhiva& e) {
        return {raFaraFormat, e.Message()};
    } catch (const Exception& e) {
        return {raDefecta, e.Message()};
    }
    FArhivaNVFile = fisier;
    if (FGest) FGest->ArhivaDeschisa(cale);
    return {raDeschisa, {}};
}

bool TFolderCache::ArhivaNV_Active() const {
    const std::lock_guard lacat(FLacat);
    return FArhiva != nullptr;
}

bool TFolderCache::TestArhivaNV_CRC() const {
    const std::lock_guard lacat(FLacat);
    // False as well when no archive is open, and once CitesteTabel has met a table in it that
    // could not be decoded. That mark stays until the archive is closed.
    return FArhiva && !FArhivaDefecta && FArhiva->VerificaCRC();
}

void TFolderCache::CloseWithoutSave() {
    const std::lock_guard lacat(FLacat);
    FTabele->Uita();
    // A new number cuts off the tables opened so far: EsteDeschis no longer recognises them,
    // FileChangedFromLastOpen answers true, and saving one back under its old date is refused.
    // This happens even if no archive was open.
    FSursa = SursaNoua();
    FArhivaDefecta = false;
    if (!FArhiva) return;
    FArhiva.reset();
    // Takes the name for the notice and empties the field in one step, so archive and name
    // disappear together.
    const QString cale = FFolder + std::exchange(FArhivaNVFile, {});
    if (FGest) FGest->ArhivaInchisa(cale);
}

void TFolderCache::ArhivaNV_SaveMemoryArchive() {
    const std::lock_guard lacat(FLacat);
    if (FArhiva && FArhiva->Modificata()) FArhiva->Salveaza();
}

// ---- Files. A path is one of the container, or the root path followed by a name. ---------------------------------------

bool TFolderCache::InRadacina(const QString& cale) const { return !FRootPath.isEmpty() && cale.startsWith(FRootPath); }

// Files under the root path lie on disk even while an archive is open.
bool TFolderCache::InArhiva(const QString& cale) const { return FArhiva && !InRadacina(cale); }

QString TFolderCache::PeDisc(const QString& cale) const { return CalePeDisc(InRadacina(cale) ? cale : FFolder + cale); }

// To the millisecond; 0 when absent.
TDateTime TFolderCache::Data(const QString& cale) const {
    // A path that EsteCaleSigura rejects looks like a missing file. Root paths are exempt here;
    // ValutaInRadacina has tested the name before OpenTableValuta puts the root in front.
    if (!InRadacina(cale) && !EsteCaleSigura(cale)) return {};
    return InArhiva(cale) ? FArhiva->Data(cale) : TDateTime::FromQDateTime(StareFisier(PeDisc(cale)).Data);
}

void TFolderCache::Lipseste(const QString& cale) const {
    // A root path is complete already; other paths get the folder in front and, if one is open,
    // the archive's name.
    const QString unde = InRadacina(cale) ? QString() : FArhiva ? FFolder + FArhivaNVFile + u'/' : FFolder;
    throw Exception(unde + cale + u"\r\nFile not found!"_s);
}

QByteArray TFolderCache::Citeste(const QString& cale) const {
    // Must come first: the archive's answer is dereferenced below without asking whether there is
    // one.
    if (Data(cale).IsZero()) Lipseste(cale);
    return InArhiva(cale) ? *FArhiva->Citeste(cale) : CitesteFisierPartajat(PeDisc(cale)).Continut;
}

// Answers the new date. "deschis": the date that the file must still have, if it is there.
TDateTime TFolderCache::Scrie(const QString& cale, const QByteArray& continut, std::optional<TDateTime> deschis) {
    // Without "deschis" anything may be overwritten, and a missing file passes in any case. A zero
    // date as "deschis" differs from that of any existing file, so it means "only if there is none
    // yet".
    const auto verifica = [&](TDateTime acum) {
        if (deschis && !acum.IsZero() && acum != *deschis) Schimbat(cale);
    };
    if (!InRadacina(cale) && !EsteCaleSigura(cale)) throw Exception(cale + u": not a file name for a data container"_s);
    if (InArhiva(cale)) {
        verifica(FArhiva->Data(cale));
        FArhiva->Scrie(cale, continut);
        return FArhiva->Data(cale);
    }
    const QString disc = PeDisc(cale);
    QDir().mkpath(QFileInfo(disc).path());
    // The check is handed down so that it runs under the lock file. Done before the call, it would
    // leave time for another program to replace the file between check and write.
    const auto stare = ScrieFisierPartajat(
        disc, continut, [&](const TStareFisier& veche) { verifica(TDateTime::FromQDateTime(veche.Data)); });
    return TDateTime::FromQDateTime(stare.Data);
}

bool TFolderCache::FileExists2(const QString& cale) const {
    const std::lock_guard lacat(FLacat);
    return EsteCaleSigura(cale) && !Data(cale).IsZero();
}

bool TFolderCache::TableExists(const QString& nume) const { return FileExists2(nume + u".cds"_s); }

TDateTime TFolderCache::GetFileDate(const QString& cale) const {
    const std::lock_guard lacat(FLacat);
    if (!EsteCaleSigura(cale)) return {};
    const TDateTime data = Data(cale);
    if (data.IsZero()) return {};
    TDateTime::TParti parti = data.Parti();
    // The answer is cut to whole seconds. Do not compare it with FCache_FileDate, which keeps the
    // milliseconds.
    parti.MSec = 0;
    return *TDateTime::FromParti(parti);
}

QStringList TFolderCache::GetFilesWithExtensionRecursive(const QString& subFolder, const QString& extensie) const {
    const std::lock_guard lacat(FLacat);
    const QString sub = CuSeparator(QString(subFolder).replace(u'/', u'\\'));
    // An empty subfolder means the whole container; one that is not accepted finds nothing.
    if (!sub.isEmpty() && !EsteCaleSigura(sub)) return {};
    const QString sfarsit = extensie.startsWith(u'.') ? extensie : u'.' + extensie;
    QStringList gasite;
    const auto adauga = [&](const QString& cale) {
        if (cale.endsWith(sfarsit, Qt::CaseInsensitive)) gasite.push_back(cale);
    };
    if (FArhiva) {
        // Answers are relative to the subfolder: with "a\" the file "a\b\x.cds" is found as
        // "b\x.cds". They keep the order of the archive's own list, whereas files on disk are
        // sorted below.
        for (const QString& cale : FArhiva->Fisiere())
            if (cale.startsWith(sub, Qt::CaseInsensitive)) adauga(cale.mid(sub.size()));
        return gasite;
    }
    const QDir folder(PeDisc(sub));
    for (QDirIterator i(folder.path(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); i.hasNext();)
        adauga(folder.relativeFilePath(i.next()).replace(u'/', u'\\'));
    gasite.sort(Qt::CaseInsensitive);
    return gasite;
}

QByteArray TFolderCache::OpenFile(const QString& cale) const {
    const std::lock_guard lacat(FLacat);
    if (!EsteCaleSigura(cale)) Lipseste(cale);
    return Citeste(cale);
}

void TFolderCache::SaveFile(const QByteArray& continut, const QString& cale) {
    const std::lock_guard lacat(FLacat);
    if (!EsteCaleSigura(cale)) throw Exception(cale + u": not a file name for a data container"_s);
    // No date is passed, so a file that is there is replaced whoever changed it last.
    Scrie(cale, continut, {});
}

QStringList TFolderCache::OpenStrings(const QString& cale) const {
    QByteArray text = OpenFile(cale);
    if (text.startsWith("\xEF\xBB\xBF")) text.remove(0, 3);
    // Splits at line feeds and then drops the carriage returns, so both kinds of line break are
    // read: "a\r\nb\n" gives "a", "b" and an empty rest, which is removed. An empty file gives an
    // empty list.
    QStringList linii = QString::fromUtf8(text).split(u'\n');
    for (QString& linie : linii)
        if (linie.endsWith(u'\r')) linie.chop(1);
    if (linii.back().isEmpty()) linii.pop_back(); // what follows the last line break
    return linii;
}

void TFolderCache::SaveStrings(const QStringList& linii, const QString& cale) {
    QString text;
    // The last line gets its break as well, which OpenStrings counts on: without it, an empty last
    // line would be lost on reading.
    for (const QString& linie : linii) text += linie + u"\r\n"_s;
    SaveFile(text.toUtf8(), cale);
}

void TFolderCache::DeleteFile(const QString& cale) {
    const std::lock_guard lacat(FLacat);
    // A path that is not accepted is passed over in silence, while SaveFile raises for it.
    if (!EsteCaleSigura(cale)) return;
    FArhiva ? FArhiva->Sterge(cale) : StergeFisier(PeDisc(cale));
}

// ---- Tables ----------------------------------------------------------------------------------------------------------

void TFolderCache::OpenTable(TKSClientDataSet& tabel, const QString& cale, bool closeIfNotExists) {
    // Slashes become backslashes so that one file has one spelling when open tables are compared
    // with it. A path that is not accepted is treated like a missing file: the table is closed,
    // and the error depends on "closeIfNotExists".
    if (EsteCaleSigura(cale)) return Deschide(tabel, QString(cale).replace(u'/', u'\\'), closeIfNotExists);
    tabel.Close();
    tabel.ClearTableInfo();
    if (!closeIfNotExists) Lipseste(cale);
}

void TFolderCache::OpenTableValuta(TKSClientDataSet& tabel, const QString& fisier, bool closeIfNotExists) {
    // A file in the root folder goes before one of the same name in the container.
    ValutaInRadacina(fisier) ? Deschide(tabel, FRootPath + fisier, closeIfNotExists)
                             : OpenTable(tabel, fisier, closeIfNotExists);
}

bool TFolderCache::ValutaExists(const QString& fisier) const { return ValutaInRadacina(fisier) || FileExists2(fisier); }

bool TFolderCache::ValutaInRadacina(const QString& fisier) const {
    return !FRootPath.isEmpty() && EsteCaleSigura(fisier) && StareFisier(CalePeDisc(FRootPath + fisier)).Exista();
}

void TFolderCache::Deschide(TKSClientDataSet& tabel, const QString& cale, bool closeIfNotExists) {
    // A lock that can be released early is needed, because the rows are handed to the table
    // outside it.
    std::unique_lock lacat(FLacat);
    TDateTime data = Data(cale);
    if (data.IsZero()) {
        // The table is closed and loses its tie to a file before the error is raised, so it never
        // goes on showing rows of another file.
        tabel.Close();
        tabel.ClearTableInfo();
        if (!closeIfNotExists) Lipseste(cale);
        return;
    }
    // Copied under the lock. Once it is released, another archive may be opened and change FSursa,
    // but the table must keep the number of the source it was read from.
    const quint64 sursa = FSursa;
    // Same source, date and path: the table is left as it is, with no reading and no run of its
    // handlers.
    if (EsteDeschis(tabel, cale, data)) return;
    TDataPacket randuri;
    try {
        randuri = CitesteTabel(cale, data);
    } catch (const Exception&) {
        tabel.Close();
        TineMinte(tabel, cale, data, sursa); // a new table may take the place of exactly this file
        throw;
    }
    lacat.unlock(); // the table's handlers run now
    tabel.SetContents(std::move(randuri));
    TineMinte(tabel, cale, data, sursa);
}

bool TFolderCache::EsteDeschis(const TKSClientDataSet& tabel, const QString& cale, TDateTime data) const {
    // The source number is needed besides path and date, as two archives may hold a file with the
    // same path and the same date.
    return tabel.Active() && tabel.FCache_Sursa == FSursa && tabel.FCache_FileDate == data &&
           CaleTabel(tabel).compare(cale, Qt::CaseInsensitive) == 0;
}

// "data" becomes the date of what was read. EDatabaseError for a damaged table.
TDataPacket TFolderCache::CitesteTabel(const QString& cale, TDateTime& data) {
    // Rows read before are used again if path and date still fit, which saves reading and
    // decoding.
    if (std::optional<TDataPacket> randuri = FTabele->Cauta(cale, data)) return *std::move(randuri);
    TDataPacket randuri;
    const auto eroare = [&cale](const Exception& e) {
        return u"Error loading %1: %2"_s.arg(ExtrageNumeFisier(cale), e.Message());
    };
    if (InArhiva(cale)) {
        try {
            randuri = Decodeaza(*FArhiva->Citeste(cale));
        } catch (const Exception& e) {
            // Remembered for TestArhivaNV_CRC, which then answers false without computing
            // anything.
            FArhivaDefecta = true;
            throw EDatabaseError(eroare(e));
        }
    } else {
        // Four attempts with three pauses, 1.5 seconds in all, besides the time that
        // CitesteFisierPartajat itself may wait.
        constexpr int incercari = 4, pauza = 500; // ms
        constexpr qint64 proaspat = 10;           // s
        for (int i = 1;; ++i) {
            // Stands outside the "try" because the handler needs the date of what was just read: a
            // damaged file changed 3 seconds ago is tried again, one changed a minute ago fails at
            // once.
            TStareFisier stare;
            try {
                const TFisierCitit citit = CitesteFisierPartajat(PeDisc(cale));
                stare = citit.Stare;
                // The file may have been replaced since the caller asked for its date, so the date
                // is taken from the same reading as the rows.
                data = TDateTime::FromQDateTime(stare.Data);
                randuri = Decodeaza(citit.Continut);
                break;
            } catch (const EDatabaseError& e) {
                // A program that does not replace its files whole may still be writing this one.
                if (i == incercari || stare.Data.secsTo(QDateTime::currentDateTime()) > proaspat)
                    throw EDatabaseError(eroare(e));
            } catch (const Exception& e) {
                // Errors other than a damaged table are not tried again; for a busy file
                // CitesteFisierPartajat has already done the waiting.
                throw Exception(eroare(e));
            }
            QThread::msleep(pauza);
        }
    }
    // Reached only after decoding succeeded, so damaged content is not kept. "data" is by now the
    // date of these very rows.
    FTabele->Pastreaza(cale, data, randuri);
    return randuri;
}

void TFolderCache::TineMinte(TKSClientDataSet& tabel, const QString& cale, TDateTime data, quint64 sursa) {
    // Splits after the last separator: "a\b.cds" gives "a\" and "b.cds". Without a separator the
    // search answers -1, the position is 0 and all of it is the name.
    const qsizetype nume = cale.lastIndexOf(u'\\') + 1;
    tabel.FCache_SubPath = cale.left(nume);
    tabel.FCache_FileName = cale.mid(nume);
    tabel.FCache_FileDate = data;
    tabel.FCache_Sursa = sursa;
}

bool TFolderCache::FileChangedFromLastOpen(const TKSClientDataSet& tabel) const {
    const std::lock_guard lacat(FLacat);
    // A closed table and one from an earlier source count as changed. A deleted file does too,
    // since its date is now 0.
    return !tabel.Active() || tabel.FCache_Sursa != FSursa || Data(CaleTabel(tabel)) != tabel.FCache_FileDate;
}

void TFolderCache::SaveTable(TKSClientDataSet& tabel) {
    if (!tabel.Active()) return;
    if (tabel.FCache_FileName.isEmpty())
        throw Exception(tabel.FileOrTableName() + u": the table was opened from no file"_s);
    // Passes the date of opening, so a file changed by another program since then raises
    // EFisierSchimbat and is not overwritten.
    Salveaza(tabel, CaleTabel(tabel), tabel.FCache_FileDate);
}

void TFolderCache::SaveTable(TKSClientDataSet& tabel, const QString& cale, bool doarNou) {
    if (!EsteCaleSigura(cale)) throw Exception(cale + u": not a file name for a data container"_s);
    const QString loc = QString(cale).replace(u'/', u'\\');
    // Three cases: "doarNou" sets a zero date, which any existing file fails; the file that the
    // table was opened from must still have its date; any other file is replaced without a
    // question.
    std::optional<TDateTime> deschis;
    if (doarNou)
        deschis = TDateTime();
    else if (tabel.FCache_Sursa == FSursa && CaleTabel(tabel).compare(loc, Qt::CaseInsensitive) == 0)
        deschis = tabel.FCache_FileDate;
    Salveaza(tabel, loc, deschis);
}

void TFolderCache::Salveaza(TKSClientDataSet& tabel, const QString& cale, std::optional<TDateTime> deschis) {
    QBuffer memorie;
    memorie.open(QIODevice::WriteOnly);
    // The table is turned into bytes before the lock is taken, so other users of the cache do not
    // wait for it.
    tabel.SaveToStream(memorie);
    std::unique_lock lacat(FLacat);
    // The remembered date belongs to a file of the earlier source and proves nothing about the one
    // of the same name now. A zero date is let through, as it asks only that there be no such
    // file.
    if (deschis && !deschis->IsZero() && tabel.FCache_Sursa != FSursa) Schimbat(cale); // another archive is open now
    const TDateTime data = Scrie(cale, memorie.data(), deschis);
    // The table takes on the path and date just written, so its next save is measured against this
    // one and not against the first opening.
    TineMinte(tabel, cale, data, FSursa);
    lacat.unlock();
    // Comes last and outside the lock: if the write raises, this line is not reached and the
    // table's pending changes are still unmerged.
    tabel.MergeChangeLog();
}
