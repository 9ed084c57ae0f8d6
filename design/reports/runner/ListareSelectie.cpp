// The catalogue's list of reports, and loading the template of one of them.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/xml/NVXMLDocument.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/reports/runner/Listare.h"
#include "design/reports/runner/TraducereRaport.h"
#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"
#include "platform/report/frxReport.h"

#include <QBuffer>
#include <QDir>

namespace {

// FolderMachete goes in front of a template name when it is sought through the folder cache.
// Direct reads from disk use FVarNV->sFastReport_Path instead.
const QString CampDenumire = u"Denumire"_s, FolderMachete = u"FastReport\\"_s, FisierVisibleDoc = u"VisibleDoc.cds"_s;

// Recurses depth first. The root's own name is not tested, so the caller's root node stays in
// place whatever it is called.
void StergeNoduriTfrxRichView(TNVXMLNode& nod) {
    // Counts down because deleting node i shifts the ones after it. With children 0, 1, 2 and a
    // match at 1, the old node 2 moves to 1, but it has been handled by then and the loop goes on
    // with 0.
    for (int i = nod.NodesCount() - 1; i >= 0; --i)
        if (nod.GetNode(i)->Name() == u"TfrxRichView")
            nod.DeleteNode(i);
        else
            StergeNoduriTfrxRichView(*nod.GetNode(i));
}

// Returns the template without its rich texts. What is no XML comes back as it is, for the report to refuse.
QByteArray EliminaTfrxRichView(QByteArray macheta) {
    // The buffer reads straight from macheta, so the bytes must not change until the document is
    // loaded.
    QBuffer flux(&macheta);
    flux.open(QIODevice::ReadOnly);
    TNVXMLDocument document;
    // The byte search comes first, so a template that never mentions the class skips the parsing
    // and comes back byte for byte, not rewritten by the XML writer.
    if (!macheta.contains("TfrxRichView") || !document.LoadFromStream(flux) || !document.GetRoot()) return macheta;
    StergeNoduriTfrxRichView(*document.GetRoot());
    return document.SaveToString().toUtf8();
}

} // namespace

// ---- The list ----

void TListare::IncarcaSetariRapoarte(bool AObligatoriu) {
    // Without AObligatoriu an unchanged file leaves the table, and so its current row, as it is.
    // The clone is made again after each load so that it shows the same data as the table.
    TFolderCache& cache = *FVarNV->FccDateCache;
    if (!AObligatoriu && !cache.FileChangedFromLastOpen(cdsSetariRapoarte_Loc)) return;
    cache.OpenTable(cdsSetariRapoarte_Loc, u"SetariRapoarte.cds"_s);
    cdsClonaSetariRap.CloneCursor(cdsSetariRapoarte_Loc, true);
}

// Reads the row on which cdsSetariRapoarte_Loc stands. The answer therefore belongs to the report
// that SelecteazaRaport located last, and any code that moves this cursor changes what the listing
// builds.
bool TListare::Bifat(const QString& camp) const { return CitesteCampBool(cdsSetariRapoarte_Loc, camp, false); }

QString TListare::DenumireRaportSelectat() const { return ValoareCampText(cdsSetariRapoarte_Loc, CampDenumire); }

// Judges the current row, so the caller positions the cursor first. A row without a name is
// hidden, and so is one outside the offer zones or, while the database is locked, one flagged
// ExcludeDinBDAtrium.
bool TListare::RaportDinCdsSetariRapoarte_Loc_EsteVizibil() const {
    return !DenumireRaportSelectat().isEmpty() &&
           FNVEng->SetariNV()->ZoneOfertareOK(CitesteCampText(cdsSetariRapoarte_Loc, u"ZoneOf"_s)) &&
           !(FNVEng->BazaDeDateBlocata() && Bifat(u"ExcludeDinBDAtrium"_s));
}

TListare::TRapoarteVizibile TListare::CompleteazaListaRapoarteVizibile() {
    TRapoarteVizibile rapoarte;
    // The loop moves the very cursor that the rest of the class takes for the selected report, so
    // the view is kept by this object for the length of the method.
    const TPastreazaVedere raportulSelectat(cdsSetariRapoarte_Loc);
    for (cdsSetariRapoarte_Loc.First(); !cdsSetariRapoarte_Loc.Eof(); cdsSetariRapoarte_Loc.Next()) {
        if (!RaportDinCdsSetariRapoarte_Loc_EsteVizibil()) continue;
        rapoarte.Denumiri.append(DenumireRaportSelectat());
        // Denumiri and Traduse grow together: the same index gives the name for SelecteazaRaport
        // and the text to show for it.
        rapoarte.Traduse.append(FNVEng->TrsEng()->TranslateReportName(rapoarte.Denumiri.last(), false));
    }
    return rapoarte;
}

QStringList TListare::frxReport1_GetReportList(bool swCuExtensie) const {
    QStringList machete =
        QDir(CalePeDisc(FVarNV->sFastReport_Path)).entryList({u"*.fr3"_s}, QDir::Files | QDir::Hidden);
    if (!swCuExtensie)
        for (QString& macheta : machete) macheta = NumeFisierFaraExtensie(macheta);
    return machete;
}

// ---- Selecting ----

bool TListare::SelecteazaRaport(const QString& Denumire, bool swCuTraducere, bool swMesajeEroare) {
    // Stays false until the last line, so each early return and each exception on the way counts
    // as a failed selection.
    FswUltimulRapSel = false;
    const auto laEsec = qScopeGuard([this] { // or the report before would be printed under this name
        if (!FswUltimulRapSel) UitaMacheta();
    });
    // Ends the selection in one of two ways: an exception with the message when swMesajeEroare is
    // set, otherwise a plain false. The guard above clears the template in both cases.
    const auto refuza = [&](const QString& mesaj, const QString& nume) {
        if (swMesajeEroare) throw EDoNotSendException(FormateazaMesaj(mesaj, {nume}));
        return false;
    };
    if (Denumire.startsWith(u'-')) return false; // a line between the reports
    // Locate also makes this row current, and Bifat and DenumireRaportSelectat depend on that
    // afterwards.
    if (!cdsSetariRapoarte_Loc.Locate(CampDenumire, Denumire))
        return refuza(FNVEng->RS()->rsRaportulXNuExista, Denumire);

    const QString macheta = ValoareCampText(cdsSetariRapoarte_Loc, u"DenRaport"_s);
    if (macheta.isEmpty() || !FVarNV->FccDateCache->FileExistsInSubPath(FolderMachete + macheta))
        return refuza(FNVEng->RS()->rsMachetaXNuExista, macheta);
    // A loaded template is kept only if it is the same file, translation is wanted and no listing
    // has used it yet. Two reports that share "A.fr3", selected one after the other with
    // translation, load it once. FLastReportFile is filled only after translating, so an
    // untranslated template is loaded again at the next selection.
    if (macheta != FLastReportFile || !swCuTraducere || FswMachetaFolosita) {
        UitaMacheta();
        if (!IncarcaMacheta(macheta)) return refuza(FNVEng->RS()->rsMachetaXNuExista, macheta);
        if (swCuTraducere) {
            TraduceRaport(*FNVEng->TrsEng(), *FfrxReport1, FfrxReport1->FileName);
            FLastReportFile = macheta;
        }
        FswMachetaTradusa = swCuTraducere;
        FswMachetaFolosita = FswRaportGenerat = false;
    }
    return FswUltimulRapSel = true;
}

// With an open database the template comes from disk and the result is that of the load. With a
// locked one it comes through the folder cache as bytes, and the method returns true once the
// stream is loaded.
bool TListare::IncarcaMacheta(const QString& fisier) {
    if (!FNVEng->BazaDeDateBlocata()) return FfrxReport1->LoadFromFile(CalePeDisc(FVarNV->sFastReport_Path + fisier));

    QByteArray macheta = FVarNV->FccDateCache->OpenFile(FolderMachete + fisier);
    if (FfrxReport1->EngineOptions.EnableThreadSafe) macheta = EliminaTfrxRichView(macheta);
    QBuffer flux(&macheta);
    flux.open(QIODevice::ReadOnly);
    FfrxReport1->LoadFromStream(flux);
    // A stream carries no file name, and SelecteazaRaport hands FileName to TraduceRaport right
    // after this.
    FfrxReport1->FileName = fisier;
    return true;
}

// Gives a second listing of the same report a fresh template. It selects the current name again
// with the translation choice of last time; the set FswMachetaFolosita forces the reload there.
// The dialogue pages come back as the file holds them, so they are hidden again.
void TListare::ReiaMacheta() {
    if (!FswUltimulRapSel || !FswMachetaFolosita) return;
    if (SelecteazaRaport(DenumireRaportSelectat(), FswMachetaTradusa, false)) AscundeDialogurile();
}

void TListare::UitaMacheta() {
    // An empty name differs from that of any template SelecteazaRaport accepts, so its next call
    // is bound to load.
    FLastReportFile.clear();
    FfrxReport1->Clear();
    FfrxReport1->PreviewPages().Clear();
}

// ---- Collecting texts for translators ----

void TListare::TraduceRapoarte_Denumiri() {
    TNVTrsEngineV2& traducere = *FNVEng->TrsEng();
    if (traducere.LangASCIIName().isEmpty()) return;
    try {
        // Walks the clone, so the selected row of cdsSetariRapoarte_Loc does not move. The true
        // passed here, unlike the false used for display, is for collecting names; the additions
        // are saved only if there are any.
        for (cdsClonaSetariRap.First(); !cdsClonaSetariRap.Eof(); cdsClonaSetariRap.Next())
            traducere.TranslateReportName(ValoareCampText(cdsClonaSetariRap, CampDenumire), true);
        if (traducere.cdsAddTrs_ChangeCount() > 0) traducere.SaveAddTrs();
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(u"The names of the reports were not added to the translation: "_s + e.Message());
    }
}

void TListare::TraduceToateRapoartele(const std::function<void(const QString&)>& AfisMesaj) {
    TNVTrsEngineV2& traducere = *FNVEng->TrsEng();
    // Loads the templates one by one into the shared report object; one that fails to load is
    // passed over. FLastReportFile stays empty afterwards, so the next selection does not mistake
    // the last one loaded here for its own.
    for (const QString& macheta : frxReport1_GetReportList(true)) {
        if (AfisMesaj) AfisMesaj(traducere.GetLangUnicodeName() + u" - report - "_s + macheta);
        FswUltimulRapSel = false; // the selected report loses its template
        UitaMacheta();
        if (FfrxReport1->LoadFromFile(CalePeDisc(FVarNV->sFastReport_Path + macheta)))
            TraduceRaport(traducere, *FfrxReport1, macheta);
    }
}

// ---- The documents that the user shows ----

void TListare::IncarcaVisibleDoc() {
    const QString fisier = CalePeDisc(FVarNV->sRootPath + FisierVisibleDoc);
    try {
        if (QFile::exists(fisier)) cdsVisibleDoc.LoadFromFile(fisier);
    } catch (const Exception&) {
        FNVEng->ShowMessage(FormateazaMesaj(FNVEng->RS()->rsFisierXDefectVaFiRecreat, {FisierVisibleDoc}));
        QFile::remove(fisier);
    }
    // Reached without data when the file is absent or could not be read; in the second case it has
    // just been deleted. An empty table with the two columns then takes its place, to be written
    // by Save_cdsVisibleDoc.
    if (!cdsVisibleDoc.Active()) {
        cdsVisibleDoc.FieldDefs().Clear();
        cdsVisibleDoc.FieldDefs().Add(CampDenumire, ftWideString, 100);
        cdsVisibleDoc.FieldDefs().Add(u"Vizibil"_s, ftBoolean);
        cdsVisibleDoc.CreateDataSet();
    }
    // Without a change log, edits go straight into the data, and the saved file does not grow with
    // the history of every tick.
    cdsVisibleDoc.SetLogChanges(false);
}

void TListare::Save_cdsVisibleDoc() { cdsVisibleDoc.SaveToFile(CalePeDisc(FVarNV->sRootPath + FisierVisibleDoc)); }
