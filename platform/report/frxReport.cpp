// A report's life: loading a template and the order of a run. Exporting and printing are in exports/frxReportOutput.cpp.
#include "platform/report/frxReport.h"

#include "platform/base/Cai.h"
#include "platform/base/Check.h"
#include "platform/base/NVLog.h"
#include "platform/base/StringList.h"
#include "platform/base/TextRules.h"
#include "platform/report/engine/frxEngine.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/engine/frxScriptObjects.h"
#include "platform/report/frxReader.h"
#include "platform/report/objects/frxDialogPage.h"
#include "platform/report/objects/frxPictureStore.h"
#include "platform/script/Script.h"

#include <QFileInfo>
#include <QScopeGuard>

namespace {
constexpr qint64 ScriptSteps = 100'000'000;   // of one event or expression: seconds of work
constexpr std::chrono::minutes ScriptTime(2); // for loops whose few steps call slow functions
constexpr int MostLines = 200;                // of errors, and of warnings

bool AddOnce(QStringList& lines, const QString& line) {
    if (lines.size() >= MostLines || lines.contains(line)) return false;
    lines << line;
    return true;
}

TfrxProp ScriptTextProp() {
    return {u"ScriptText.Text"_s,
            frxText,
            {},
            [](const TfrxComponent& c) { return static_cast<const TfrxReport&>(c).ScriptText.join(u"\r\n"_s); },
            [](TfrxComponent& c, const QVariant& v) {
                TStringList lines;
                lines.SetText(v.toString());
                static_cast<TfrxReport&>(c).ScriptText = lines.ToQStringList();
            }};
}
} // namespace

const TfrxClass& TfrxReport::StaticClass() {
    using T = TfrxReport;
    static const TfrxClass row{
        u"TfrxReport"_s,
        &TfrxComponent::StaticClass(),
        {ScriptTextProp(), frxProp(u"ScriptLanguage"_s, &T::ScriptLanguage),
         frxProp(u"ReportOptions.Name"_s, &T::ReportOptions, &TReportOptions::Name),
         frxProp(u"ReportOptions.Author"_s, &T::ReportOptions, &TReportOptions::Author),
         frxProp(u"EngineOptions.DoublePass"_s, &T::EngineOptions, &TEngineOptions::DoublePass),
         frxProp(u"EngineOptions.ConvertNulls"_s, &T::EngineOptions, &TEngineOptions::ConvertNulls),
         frxProp(u"EngineOptions.PrintIfEmpty"_s, &T::EngineOptions, &TEngineOptions::PrintIfEmpty),
         frxProp(u"PrintOptions.Printer"_s, &T::PrintOptions, &TPrintOptions::Printer),
         frxProp(u"PrintOptions.Copies"_s, &T::PrintOptions, &TPrintOptions::Copies),
         frxProp(u"PrintOptions.Collate"_s, &T::PrintOptions, &TPrintOptions::Collate),
         frxProp(u"PrintOptions.PageNumbers"_s, &T::PrintOptions, &TPrintOptions::PageNumbers),
         frxProp(u"OnStartReport"_s, &T::OnStartReport), frxProp(u"OnStopReport"_s, &T::OnStopReport),
         frxProp(u"OnReportPrint"_s, &T::OnReportPrint)},
        {}};
    return row;
}

TfrxReport::TfrxReport()
    : FScript(std::make_unique<::Script>()), FExpressions(std::make_unique<TfrxExpressions>(*this)),
      FScriptObjects(std::make_unique<TfrxScriptObjects>(*this)),
      FPictures(std::make_unique<TfrxPictureStore>(Limits)) {
    FScript->SetLimits({.Steps = ScriptSteps, .Time = ScriptTime});
    Clear();
}

TfrxReport::~TfrxReport() = default;

bool TfrxReport::LoadFromFile(const QString& path) {
    QFile file(CalePeDisc(path));
    if (!QFileInfo(file).isFile()) return false;
    Clear();
    if (!file.open(QIODevice::ReadOnly))
        throw Exception(u"Cannot open file \"%1\". %2"_s.arg(path, file.errorString()));
    FileName = path;
    LoadFromStream(file);
    return true;
}

void TfrxReport::LoadFromStream(QIODevice& from) {
    Clear();
    try {
        TfrxReader(*this, from.readAll()).Read();
    } catch (...) {
        Clear();
        throw;
    }
    Left = Top = 0; // places on prepared pages count from here
}

void TfrxReport::Clear() {
    NV_CHECK(!FPreparing);
    FScriptObjects->Unbind();
    TakeObjects();
    ScriptText = {u"begin"_s, u"end."_s};
    ScriptLanguage = u"PascalScript"_s;
    Variables.clear();
    OnStartReport = OnStopReport = OnReportPrint = QString();
    EngineOptions.DoublePass = false;
    EngineOptions.ConvertNulls = EngineOptions.PrintIfEmpty = true;
    ReportOptions = {};
    const bool showDialog = PrintOptions.ShowDialog;
    PrintOptions = {};
    PrintOptions.ShowDialog = showDialog;
    FWarnings.clear();
    FPictures->Clear();
    FExpressions->Reset();
}

QList<TfrxPage*> TfrxReport::Pages() const {
    QList<TfrxPage*> pages;
    for (const auto& child : Objects())
        if (auto* page = dynamic_cast<TfrxPage*>(child.get())) pages << page;
    return pages;
}

TfrxDBDataset* TfrxReport::FindDataSet(const QString& userName, const QString& name) const {
    for (TfrxDBDataset* link : EnabledDataSets)
        if (!userName.isEmpty() && SameName(link->UserName, userName)) return link;
    const QStringView component = QStringView(name).sliced(name.lastIndexOf(u'.') + 1);
    for (TfrxDBDataset* link : EnabledDataSets)
        if (!component.isEmpty() && SameName(link->Name, component)) return link;
    return nullptr;
}

void TfrxReport::AddError(const QString& line) { AddOnce(FErrors, line); }

void TfrxReport::AddWarning(const QString& line) {
    if (AddOnce(FWarnings, line)) TNVLog::ScrieInLog(u"Report %1: %2"_s.arg(ExtrageNumeFisier(FileName), line));
}

void TfrxReport::NotPrinted(const TfrxComponent& object, const QString& feature) {
    const QString line = u"%1: %2 is not printed"_s.arg(object.Name, feature);
    AddError(line);
    AddWarning(line);
}

QVariant TfrxReport::GetValue(const QString& name) { return FExpressions->Variable(name).ToVariant(); }
QVariant TfrxReport::Calc(const QString& expression) { return FExpressions->Calc(expression).ToVariant(); }

bool TfrxReport::PrepareReport(bool clearLast) {
    if (FPreparing) throw Exception(u"The report is already being prepared"_s);
    FPreparing = true;
    const auto done = qScopeGuard([this] { FPreparing = false; });
    FErrors.clear();
    FPictures->Clear();
    if (clearLast) FPrepared.Clear();
    try {
        TfrxEngine engine(*this);
        RunScript(engine);
        RunDialogs();
        if (OnBeginDoc) OnBeginDoc();
        engine.Run();
    } catch (const Exception& e) {
        AddError(FExpressions->Describe(e));
    }
    return FErrors.isEmpty();
}

void TfrxReport::RunScript(TfrxEngine& engine) {
    FExpressions->Reset();
    FScript->Compile(u"begin end."_s); // whatever fails below, the variables of the run before are gone
    if (!SameName(ScriptLanguage, u"PascalScript"))
        throw Exception(u"Script language not supported: %1"_s.arg(ScriptLanguage));
    FScriptObjects->Bind(engine);
    const QString text = ScriptText.join(u'\n');
    if (!TrimText(text).isEmpty()) FScript->Compile(FExpressions->Totals.TakeScript(text));
    if (OnAfterScriptCompile) OnAfterScriptCompile();
    FScript->Run();
}

void TfrxReport::RunDialogs() {
    for (TfrxPage* page : Pages()) {
        auto* dialog = dynamic_cast<TfrxDialogPage*>(page);
        if (dialog && dialog->Visible && OnRunDialog) OnRunDialog(*dialog);
    }
}

void TfrxReport::ShowReport() {
    if (PrepareReport() && OnShowReport && !EngineOptions.SilentMode) OnShowReport();
}
