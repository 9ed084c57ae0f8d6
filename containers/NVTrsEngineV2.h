// One language of the programs: its tables, the messages, captions and catalogue texts translated through them.
#pragma once

#include <QString>
#include <QStringList>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

class TFolderCache;
class TNVTrsStringsV2;
class TTraducereDate;
class TTraduceri;
struct TRandTraducere;

// What a form lets itself be translated through; desktop and web forms implement it.
class ITexteFormular {
public:
    virtual ~ITexteFormular() = default;

    virtual QString NumeFormular() const = 0;
    // Calls "traduce" for each caption and hint ("Component", "Component.Hint") with its text as it was when the form was
    // created, and shows the answer.
    using TTraduce = std::function<QString(const QString& nume, const QString& text)>;
    virtual void ParcurgeTexte(const TTraduce& traduce) = 0;
};

// Texts are written in Romanian; the language "Romana" leaves them so. Every other one has a table "<Language>.cds" in the
// folder of translations, and a data container may add one of its own, which wins: "Translation\Add_<Language>.cds". With
// "adauga" a text that neither table has is put there for the translators.
//
// One engine per design engine or server session, made before it and outliving it. It belongs to one thread. Translating
// never raises; without a translation the text comes back unchanged.
class TNVTrsEngineV2 {
public:
    // No folder of translations: "Translation" beside the program. With a data path and an archive's name the additions
    // stand in that archive, until SetDateCache says otherwise.
    explicit TNVTrsEngineV2(const QString& folderTraduceri = {}, const QString& limba = u"English"_s,
                            const QString& rootPath = {}, const QString& datePath = {}, const QString& container = {},
                            const QString& arhiva = {}, int versiuneArhiva = 0);
    ~TNVTrsEngineV2();
    TNVTrsEngineV2(const TNVTrsEngineV2&) = delete;
    TNVTrsEngineV2& operator=(const TNVTrsEngineV2&) = delete;

    TNVTrsStringsV2* TS() const { return FTS.get(); }            // never null, lives as long as the engine
    TTraducereDate* TradDate() const { return FTradDate.get(); } // the same
    const QString& LangASCIIName() const { return FLangASCIIName; }
    const QString& DatePath() const { return FDatePath; }
    bool FLoadFromOldDBTrs = false; // the next change of language also reads the container's tables in the old form

    // Changes the language of all texts in place; unsaved additions are dropped. An empty name is "Romana".
    void SetLangASCIIName(const QString& limba, const QString& datePath);
    void SetLangUnicodeName(const QString& limba); // by its display name, with the same data path
    QString GetLangUnicodeName() const;
    // Where the additions stand from now on. Not owned; null takes it away, and they stand below the data path.
    void SetDateCache(TFolderCache* cache);

    QString TranslateText(const QString& text, bool adauga = false, const QString& origine = {});
    // Texts known by a name, in any letter case.
    std::optional<QString> FindTranslatedVarText(const QString& nume, const QString& text, bool adauga = false,
                                                 const QString& origine = {});
    QString TranslateVarText(const QString& nume, const QString& textImplicit, bool adauga = false,
                             const QString& origine = {});
    QString TranslateReportName(const QString& nume, bool adauga);
    void TranslateForm(ITexteFormular& form, const std::function<void()>& alteTexte = {}); // "alteTexte" runs last

    // For InregistreazaTraducatorMesaj; must not outlive the engine.
    std::function<QString(const QString&)> TraducatorMesaje();

    // The additions: open for every language but "Romana" once a data cache or data path is known.
    bool cdsAddTrs_Active() const;
    int cdsAddTrs_ChangeCount() const;
    void SaveAddTrs(); // raises when the file cannot be written; nothing to do without open additions

    // The old form: a folder "Translation\<Language>" of tables below the data path.
    bool OLD_ExistaFolderVechi(const QString& limba) const;
    bool cdsOldTrs_Active() const; // tables were read with the current language
    void UpgradeTraducereVeche();  // puts into the additions what only the old tables have translated
    void DeleteOldTrsFolder(const QString& limba);

private:
    bool EsteRomana() const;
    TFolderCache* CacheAdaugiri(); // null while neither data cache nor data path is known
    void CitesteAdaugiri();
    // unless a table has the text
    void AdaugaNetradus(const QString& nume, const QString& text, const QString& origine);
    void Adauga(const TRandTraducere& rand);
    void CitesteTabeleVechi();

    QString FFolderTraduceri; // ends in "\"
    QString FRootPath, FContainer;
    QString FArhiva; // of the constructor; empty once the additions stand elsewhere
    int FVersiuneArhiva;
    QString FLangASCIIName, FDatePath;

    std::unique_ptr<TTraduceri> FTraduceri;
    std::unique_ptr<TNVTrsStringsV2> FTS;
    std::unique_ptr<TTraducereDate> FTradDate;

    TFolderCache* FDateCache = nullptr;
    std::unique_ptr<TFolderCache> FCachePropriu; // on the data path, while no data cache is given
    bool FAdaugiriDeschise = false;
    std::vector<TRandTraducere> FNesalvate; // not yet in the file of the additions
    bool FVechiDeschise = false;
    std::vector<TRandTraducere> FVechi; // rows of the old tables
};

// The languages that have a table in the folder, sorted, as display or ASCII names; none when English is not among them.
QStringList ListaLimbiTraducere(const QString& folder, bool numeAfisate = true);
