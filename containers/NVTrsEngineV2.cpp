// Changes the language of all texts, finds translations, and collects what translators still have to do.
#include "containers/NVTrsEngineV2.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/Limbi.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/Traduceri.h"
#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"
#include "platform/data/DataPacket.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>

namespace {

// Holds one current language as a standard table from the folder of translations plus the
// additions of a data container, both searched through FTraduceri. A change of language reads the
// standard table, then the old tables, then the additions, and ends by refilling the messages in
// FTS. A look-up that finds nothing can leave a row for the translators, which goes into the
// additions in memory and into FNesalvate. SaveAddTrs merges FNesalvate into a freshly read copy
// of the container's table, so that several programs can add to it.
constexpr int LungimeNume = 150, LungimeOrigine = 100; // of the columns in the tables

const QString& Romana() {
    static const QString limba = u"Romana"_s;
    return limba;
}

// An empty folder stays empty, which lets the constructor recognise it and take the default.
QString CuSeparator(const QString& folder) {
    return folder.isEmpty() || folder.endsWith(u'\\') || folder.endsWith(u'/') ? folder : folder + u'\\';
}

// Languages come from cookies and handhelds too, and name files.
bool EsteNumeLimba(const QString& limba) {
    // The name becomes part of a file path and of a folder that DeleteOldTrsFolder removes. One
    // with a folder in it, "a\b", differs from its own file name and is refused; the leading dot
    // rules out "." and "..", which would mean the folder of translations itself or the one above.
    return EsteCaleSigura(limba) && ExtrageNumeFisier(limba) == limba && !limba.startsWith(u'.');
}

QString CaleAdaugiri(const QString& limba) { return u"Translation\\Add_%1.cds"_s.arg(limba); }

QString FolderVechi(const QString& datePath, const QString& limba) {
    return CalePeDisc(CuSeparator(datePath) + u"Translation\\"_s + limba);
}

void CreeazaTabelAdaugiri(TKSClientDataSet& tabel) {
    tabel.FieldDefs().Add(u"Nume"_s, ftWideString, LungimeNume);
    tabel.FieldDefs().Add(u"Text"_s, ftWideMemo);
    tabel.FieldDefs().Add(u"Traducere"_s, ftWideMemo);
    tabel.FieldDefs().Add(u"Categorie"_s, ftInteger);
    tabel.FieldDefs().Add(u"Origine"_s, ftWideString, LungimeOrigine);
    tabel.CreateDataSet();
}

// Adds the rows that the table lacks, and their translations to rows that have none.
void PuneRanduri(TKSClientDataSet& tabel, const std::vector<TRandTraducere>& randuri) {
    const TTabelTraduceri existente(CitesteRanduriTraducere(tabel.Contents()));
    for (const TRandTraducere& rand : randuri) {
        const QString* tradus = existente.Gaseste(rand);
        // A translation already in the table wins over the new one, and a row without a
        // translation has nothing to give to an existing one. Only an existing row with an empty
        // translation, met by a new row that has one, goes on to be edited.
        if (tradus && (!tradus->isEmpty() || rand.Traducere.isEmpty())) continue;
        // Rows with a name are identified by it alone, in any letter case. Those without are
        // sought by text and category with an empty name, so that a named row with the same text
        // is not taken for them.
        const bool gasit = tradus && (rand.Nume.isEmpty() ? tabel.Locate(u"Text;Categorie;Nume"_s,
                                                                         {rand.Text, rand.Categorie, QString()})
                                                          : tabel.Locate(u"Nume"_s, rand.Nume, {loCaseInsensitive}));
        if (gasit) {
            // Only the translation is written into a row that exists; its text, category and
            // origin stay.
            tabel.Edit();
        } else {
            tabel.Append();
            tabel.FieldByName(u"Nume"_s).SetAsString(rand.Nume);
            tabel.FieldByName(u"Text"_s).SetAsString(rand.Text);
            tabel.FieldByName(u"Categorie"_s).SetAsInteger(rand.Categorie);
            tabel.FieldByName(u"Origine"_s).SetAsString(rand.Origine);
        }
        tabel.FieldByName(u"Traducere"_s).SetAsString(rand.Traducere);
        tabel.Post();
    }
}

} // namespace

// FTradDate keeps to the tables in FTraduceri, which therefore has to be made first. The data path
// is stored before SetLangASCIIName gets the same one, otherwise that call would see a change and
// forget the archive's name.
TNVTrsEngineV2::TNVTrsEngineV2(const QString& folderTraduceri, const QString& limba, const QString& rootPath,
                               const QString& datePath, const QString& container, const QString& arhiva,
                               int versiuneArhiva)
    : FFolderTraduceri(CuSeparator(folderTraduceri)), FRootPath(rootPath), FContainer(container), FArhiva(arhiva),
      FVersiuneArhiva(versiuneArhiva), FDatePath(datePath), FTraduceri(std::make_unique<TTraduceri>()),
      FTS(std::make_unique<TNVTrsStringsV2>()), FTradDate(std::make_unique<TTraducereDate>(*FTraduceri)) {
    if (FFolderTraduceri.isEmpty()) FFolderTraduceri = QCoreApplication::applicationDirPath() + u"/Translation/"_s;
    SetLangASCIIName(limba, datePath);
}

TNVTrsEngineV2::~TNVTrsEngineV2() = default;

// The additions are read last because CitesteAdaugiri also translates the messages, and for that
// the standard table must be in place. A standard table that cannot be read is only logged; the
// language stays chosen and its additions are still used.
void TNVTrsEngineV2::SetLangASCIIName(const QString& limba, const QString& datePath) {
    // The archive's name and the own cache belong to the former data path. With an unchanged path
    // both stay, and a mere change of language does not open the archive again.
    if (datePath != FDatePath) {
        FDatePath = datePath;
        FArhiva.clear();
        FCachePropriu.reset();
    }
    FLangASCIIName = limba;
    if (!limba.isEmpty() && !EsteNumeLimba(limba)) {
        TNVLog::ScrieInLog(u"Nu este o limba: "_s + limba);
        FLangASCIIName.clear();
    }
    // EsteRomana compares exactly, so "ROMANA" is brought to the one spelling here. A refused name
    // has become empty above and ends as Romanian too.
    if (FLangASCIIName.isEmpty() || FLangASCIIName.compare(Romana(), Qt::CaseInsensitive) == 0)
        FLangASCIIName = Romana();

    // Dropped before loading, so that a failure does not leave the previous language's table in
    // use.
    FTraduceri->Standard.reset();
    if (!EsteRomana()) {
        try {
            FTraduceri->Standard = TabelTraduceriStandard(FFolderTraduceri + FLangASCIIName + u".cds"_s);
        } catch (const Exception& e) {
            TNVLog::ScrieInLog(u"Textele raman in romana: "_s + e.Message());
        }
    }
    CitesteTabeleVechi();
    CitesteAdaugiri();
    FTradDate->FInchis = false;
}

void TNVTrsEngineV2::SetLangUnicodeName(const QString& limba) { SetLangASCIIName(NumeLimbaASCII(limba), FDatePath); }

QString TNVTrsEngineV2::GetLangUnicodeName() const { return NumeLimbaNativ(FLangASCIIName); }

bool TNVTrsEngineV2::EsteRomana() const { return FLangASCIIName == Romana(); }

// ---- Look-ups ----------------------------------------------------------------------------------------------------------

QString TNVTrsEngineV2::TranslateText(const QString& text, bool adauga, const QString& origine) {
    // Looks only among texts of category ttNu, the one that AdaugaNetradus gives to its rows.
    static const TCategoriiTraducere aleProgramului{ttNu};
    if (const std::optional<QString> tradus = FTraduceri->DupaText(aleProgramului, text)) return *tradus;
    if (adauga) AdaugaNetradus({}, text, origine);
    return text;
}

// The text is not searched for; it only goes into the row for the translators. An empty result
// lets the caller tell a missing translation from one that equals the text.
std::optional<QString> TNVTrsEngineV2::FindTranslatedVarText(const QString& nume, const QString& text, bool adauga,
                                                             const QString& origine) {
    std::optional<QString> tradus = FTraduceri->DupaNume(nume);
    if (!tradus && adauga) AdaugaNetradus(nume, text, origine);
    return tradus;
}

QString TNVTrsEngineV2::TranslateVarText(const QString& nume, const QString& textImplicit, bool adauga,
                                         const QString& origine) {
    return FindTranslatedVarText(nume, textImplicit, adauga, origine).value_or(textImplicit);
}

QString TNVTrsEngineV2::TranslateReportName(const QString& nume, bool adauga) {
    return TranslateVarText(u"ReportsNames_"_s + nume, nume, adauga, u"Reports list"_s);
}

void TNVTrsEngineV2::TranslateForm(ITexteFormular& form, const std::function<void()>& alteTexte) {
    const QString prefix = form.NumeFormular() + u'.';
    form.ParcurgeTexte([&](const QString& nume, const QString& text) {
        // A hint "Button1.Hint" of the form "Main" is looked up as "Main.Button1.Hint" first, so
        // one form can differ from the others; failing that, its text alone decides. Nothing is
        // collected for the translators here.
        const std::optional<QString> tradus = FTraduceri->DupaNume(prefix + nume);
        return tradus ? *tradus : TranslateText(text);
    });
    if (alteTexte) alteTexte();
}

std::function<QString(const QString&)> TNVTrsEngineV2::TraducatorMesaje() {
    // Reads the tables and the message at each call, so a function registered once follows later
    // changes of language. Only the end of the text is compared, because details may stand before
    // it.
    return [this](const QString& text) {
        return text.endsWith(QLatin1String(DatabaseTexts::KeyViolation)) ? FTS->rsArticolDublu : TranslateText(text);
    };
}

// ---- The additions of the data container ---------------------------------------------------------------------------------

void TNVTrsEngineV2::SetDateCache(TFolderCache* cache) {
    FDateCache = cache;
    FArhiva.clear();
    FCachePropriu.reset();
    // Reading again also empties FNesalvate: rows not yet saved to the former place are lost, so
    // call SaveAddTrs before if they matter.
    CitesteAdaugiri();
}

// A given data cache goes before the own one, which is made at first need and kept until something
// resets it. An archive that does not open is logged, and the cache is returned without it.
TFolderCache* TNVTrsEngineV2::CacheAdaugiri() {
    if (FDateCache || FDatePath.isEmpty()) return FDateCache;
    if (!FCachePropriu) {
        FCachePropriu = std::make_unique<TFolderCache>(FDatePath, nullptr, FRootPath, FContainer);
        if (!FArhiva.isEmpty()) {
            const TDeschidereArhiva deschisa = FCachePropriu->SetArhivaNVFile(FArhiva, quint8(FVersiuneArhiva));
            if (deschisa.Rezultat != raDeschisa)
                TNVLog::ScrieInLog(u"Adaugirile la traduceri, %1: %2"_s.arg(FArhiva, deschisa.Eroare));
        }
    }
    return FCachePropriu.get();
}

// Those of the current language, and with them the messages.
void TNVTrsEngineV2::CitesteAdaugiri() {
    FTraduceri->Adaugiri = {};
    FNesalvate.clear();
    FAdaugiriDeschise = false;
    // Without a search function the messages return to their Romanian texts, and the additions
    // stay closed, so nothing is collected or saved.
    if (EsteRomana()) return FTS->Traduce({});
    try {
        if (TFolderCache* cache = CacheAdaugiri()) {
            TKSClientDataSet tabel;
            cache->OpenTable(tabel, CaleAdaugiri(FLangASCIIName), true);
            if (tabel.Active()) FTraduceri->Adaugiri = TTabelTraduceri(CitesteRanduriTraducere(tabel.Contents()));
            // Also reached when the file does not exist yet; SaveAddTrs will then create it. A
            // damaged table raises before this line, the flag stays false, and SaveAddTrs leaves
            // that file alone.
            FAdaugiriDeschise = true;
        }
    } catch (const Exception& e) { // a damaged table stays as it is
        TNVLog::ScrieInLog(u"Adaugirile la traduceri nu pot fi citite: "_s + e.Message());
    }
    // Runs after a failed reading too, since the standard table can still translate. FTS keeps the
    // function for field captions, so it must go through the engine's present tables and not
    // through a copy.
    FTS->Traduce([this](const QString& nume, const QString&) { return FTraduceri->DupaNume(nume); });
}

void TNVTrsEngineV2::AdaugaNetradus(const QString& nume, const QString& text, const QString& origine) {
    const TRandTraducere rand{nume, text, {}, ttNu, origine};
    if (!FTraduceri->AreRand(rand)) Adauga(rand);
}

void TNVTrsEngineV2::Adauga(const TRandTraducere& rand) {
    // The column would cut a longer name, and it would never be found again.
    if (!FAdaugiriDeschise || rand.Text.isEmpty() || rand.Nume.size() > LungimeNume) return;
    // In memory the row makes later look-ups of the same text find it, so that it is collected
    // once; in FNesalvate it waits for SaveAddTrs.
    FTraduceri->Adaugiri.Adauga(rand);
    FNesalvate.push_back(rand);
}

bool TNVTrsEngineV2::cdsAddTrs_Active() const { return FAdaugiriDeschise; }

int TNVTrsEngineV2::cdsAddTrs_ChangeCount() const { return int(FNesalvate.size()); }

// Tries again from a fresh reading whenever the file changed between opening and saving.
// FNesalvate is emptied only after the table and the own archive are written, so after an
// exception the rows are still there for another call.
void TNVTrsEngineV2::SaveAddTrs() {
    if (!FAdaugiriDeschise) return;
    constexpr int incercari = 10;
    for (int i = 1;; ++i) {
        // Other sessions and programs add to the same table, or replace the archive: what they have saved by now stays.
        FCachePropriu.reset();
        // Not null here: the additions count as open only after a cache was found, and each change
        // of data cache or data path reads them anew.
        TFolderCache& cache = *CacheAdaugiri();
        TKSClientDataSet tabel;
        cache.OpenTable(tabel, CaleAdaugiri(FLangASCIIName), true);
        const bool nou = !tabel.Active();
        // An existing file is not rewritten without new rows, while a missing one is created even
        // if it stays empty.
        if (!nou && FNesalvate.empty()) return;
        if (nou) CreeazaTabelAdaugiri(tabel);
        PuneRanduri(tabel, FNesalvate);
        try {
            // For a new table the last argument refuses to overwrite a file that another program
            // has created since the check; for an existing one the cache compares it with what was
            // opened.
            nou ? cache.SaveTable(tabel, CaleAdaugiri(FLangASCIIName), true) : cache.SaveTable(tabel);
            // Only the own cache's archive is written back here; for a given data cache that is
            // left to its owner.
            if (FCachePropriu) FCachePropriu->ArhivaNV_SaveMemoryArchive();
            FNesalvate.clear();
            return;
        } catch (const EFisierSchimbat&) { // somebody was quicker
            if (i == incercari) throw;
        }
    }
}

// ---- The old form --------------------------------------------------------------------------------------------------------

bool TNVTrsEngineV2::OLD_ExistaFolderVechi(const QString& limba) const {
    return EsteNumeLimba(limba) && !FDatePath.isEmpty() && QFileInfo(FolderVechi(FDatePath, limba)).isDir();
}

bool TNVTrsEngineV2::cdsOldTrs_Active() const { return FVechiDeschise; }

void TNVTrsEngineV2::CitesteTabeleVechi() {
    FVechi.clear();
    FVechiDeschise = false;
    if (!FLoadFromOldDBTrs || EsteRomana() || !OLD_ExistaFolderVechi(FLangASCIIName)) return;
    const QDir folder(FolderVechi(FDatePath, FLangASCIIName));
    // Sorted, so that FVechi has the same order at each run, whatever order the file system gives.
    for (const QString& nume : folder.entryList({u"*.cds"_s}, QDir::Files, QDir::Name)) {
        try {
            QFile fisier(folder.filePath(nume));
            if (!fisier.open(QIODevice::ReadOnly)) throw Exception(fisier.errorString());
            TDataPacket tabel;
            CitesteDataPacket(fisier, tabel);
            // A table without these two columns holds no translations and is passed over; it does
            // not count as a failure.
            if (tabel.Fields.IndexOf("Text") < 0 || tabel.Fields.IndexOf("Traducere") < 0) continue;
            const std::vector<TRandTraducere> randuri = CitesteRanduriTraducere(tabel);
            FVechi.insert(FVechi.end(), randuri.begin(), randuri.end());
            FVechiDeschise = true;
        } catch (const Exception& e) { // all or none: after the conversion their folder is deleted
            TNVLog::ScrieInLog(u"Tabel vechi de traduceri, %1: %2"_s.arg(nume, e.Message()));
            FVechi.clear();
            FVechiDeschise = false;
            return;
        }
    }
}

// The rows reach only the memory. SaveAddTrs has to succeed before DeleteOldTrsFolder is called,
// or the old translations are gone.
void TNVTrsEngineV2::UpgradeTraducereVeche() {
    if (!FAdaugiriDeschise) return;
    for (const TRandTraducere& rand : FVechi)
        if (!rand.Traducere.isEmpty() && !FTraduceri->EsteTradus(rand)) Adauga(rand);
}

void TNVTrsEngineV2::DeleteOldTrsFolder(const QString& limba) {
    if (OLD_ExistaFolderVechi(limba)) StergeFolder(FolderVechi(FDatePath, limba), true);
}

QStringList ListaLimbiTraducere(const QString& folder, bool numeAfisate) {
    QStringList limbi;
    for (const QString& fisier : QDir(CalePeDisc(folder)).entryList({u"*.cds"_s}, QDir::Files))
        limbi.push_back(NumeFisierFaraExtensie(fisier));
    // Tested on the file names, before they are exchanged for display names.
    if (!limbi.contains(u"English"_s, Qt::CaseInsensitive)) return {};
    if (numeAfisate)
        for (QString& limba : limbi) limba = NumeLimbaNativ(limba);
    // Sorted after that exchange, so the order is that of the names the caller gets.
    limbi.sort(Qt::CaseInsensitive);
    return limbi;
}
