// A report: loads a template (.fr3), prepares its pages over the linked datasets, exports and prints them.
//
//     report.EnabledDataSets = {&link};
//     if (report.LoadFromFile(path) && report.PrepareReport()) report.Export(pdf);   // else see report.Errors()
//
// One object serves many templates in turn. It belongs to one thread; reports of different threads share nothing.
#pragma once

#include "platform/report/frxComponent.h"
#include "platform/report/frxDBDataset.h"
#include "platform/report/frxLimits.h"
#include "platform/report/frxPreparedPages.h"

class QIODevice;
class QPrinter;
class Script;
class TfrxCustomExportFilter;
class TfrxDialogPage;
class TfrxExpressions;
class TfrxPictureStore;

struct TfrxVariable {
    QString Name;
    QString Expression;
};

class TfrxReport : public TfrxComponent {
    FRX_CLASS
    TfrxReport();
    ~TfrxReport() override;

    // Loading replaces pages, script text, variables and the options that templates hold; prepared pages, links, events
    // and the host's options stay. What is no template raises Exception and leaves the report empty.
    bool LoadFromFile(const QString& path); // false: no such file, the report is unchanged
    void LoadFromStream(QIODevice& from);
    void Clear();

    QString FileName;
    QStringList ScriptText; // lines; may be replaced until PrepareReport
    QString ScriptLanguage;
    std::vector<TfrxVariable> Variables;
    QString OnStartReport, OnStopReport, OnReportPrint; // names of script procedures
    QList<TfrxPage*> Pages() const;                     // report and dialog pages, in file order

    struct TEngineOptions {
        bool DoublePass = false, ConvertNulls = true, PrintIfEmpty = true; // the template's
        bool SilentMode = false; // no window; failed exports end in Errors() and do not raise
        QString TempDir;         // for slave exports
        bool EnableThreadSafe = false, DestroyForms = true, UseGlobalDataSetList = true,
             UseFileCache = false; // no effect
    } EngineOptions;
    struct TReportOptions {
        QString Name, Author;
    } ReportOptions;
    struct TPrintOptions {
        QString Printer = u"Default"_s; // an unknown one: the system's default
        QString PageNumbers;            // "1,3,5-12"; empty: all
        int Copies = 1;
        bool Collate = true;
        bool ShowDialog = true; // the host's
    } PrintOptions;
    struct TPreviewOptions {
        bool Modal = true, AllowEdit = true;
    } PreviewOptions; // for the host's preview
    bool ShowProgress = true;
    TfrxLimits Limits; // the host's; those of one event are the script's

    QList<TfrxDBDataset*> EnabledDataSets; // not owned; searched in order
    // By user name, then by component name, without regard to case; null when there is none.
    TfrxDBDataset* FindDataSet(const QString& userName, const QString& name = {}) const;

    // One for the report's life; what hosts register or replace in it stays. Its formats (SetFormats) are the run's.
    ::Script& Script() { return *FScript; }

    std::function<void()> OnBeginDoc, OnAfterScriptCompile, OnPrintReport, OnAfterPrintReport;
    std::function<void(const QString& name, QVariant& value)> OnGetValue; // may replace the value of any variable
    std::function<void(TfrxDialogPage&)> OnRunDialog; // for each visible dialog page; the engine shows none itself
    std::function<void()> OnShowReport;               // the host's preview

    // Runs the script and builds the pages. False when Errors() is not empty; the pages are then as far as they came.
    bool PrepareReport(bool clearLast = true);
    TfrxPreparedPages& PreviewPages() { return FPrepared; }
    const QStringList& Errors() const { return FErrors; }     // since PrepareReport began, each line once
    const QStringList& Warnings() const { return FWarnings; } // what was skipped since loading began; also logged
    void AddError(const QString& line);
    void AddWarning(const QString& line);
    void NotPrinted(const TfrxComponent& object, const QString& feature); // text is lost: an error, also in the log

    // A system name, a template variable or what OnGetValue answers; Null when unknown. Also between runs.
    QVariant GetValue(const QString& name);
    QVariant Calc(const QString& expression); // as between a memo's brackets; raises what goes wrong
    TfrxExpressions& Expressions() { return *FExpressions; }
    TfrxPictureStore& Pictures() { return *FPictures; }

    // False when cancelled, refused by the filter or, in silent mode, failed. No half-written file stays.
    bool Export(TfrxCustomExportFilter& filter);
    bool Print();                  // on PrintOptions.Printer; false when cancelled or failed (see Errors)
    bool Print(QPrinter& printer); // on that one, without a dialog
    int PrintingCopy() const { return FPrintingCopy; } // from 1
    void ShowReport();                                 // prepares, then OnShowReport

private:
    void RunScript(class TfrxEngine& engine); // compiles it and runs its main block
    void RunDialogs();
    void PrintPages(QPrinter& printer);

    std::unique_ptr<::Script> FScript;
    std::unique_ptr<TfrxExpressions> FExpressions;
    std::unique_ptr<class TfrxScriptObjects> FScriptObjects;
    std::unique_ptr<TfrxPictureStore> FPictures;
    TfrxPreparedPages FPrepared;
    QStringList FErrors, FWarnings;
    int FPrintingCopy = 1;
    bool FPreparing = false;
};
