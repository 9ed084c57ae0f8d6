// What the engine does for its parts: messages and questions, posting and saving tables, stamping who made a position.
#include "design/engine/NVEngine.h"

#include "KSComponents/text/Mesaje.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "design/definitions/model/ObjComanda.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "platform/base/NVLog.h"
#include "platform/data/ClientDataSet.h"

namespace {

// Kept at namespace level, so one dialog serves all engines of the process; it is empty until
// SetArataDialog fills it.
TArataDialog DialogulProgramului;

// Without a dialog the text goes to the log and the answer is mrCancel, so a question that nobody
// saw counts as refused.
TModalResult ArataDialog(const QString& text, TMsgDlgType tip, TMsgDlgButtons butoane) {
    if (DialogulProgramului) return DialogulProgramului(text, tip, butoane);
    TNVLog::ScrieInLog(text);
    return mrCancel;
}

} // namespace

void TNVEngine::SetArataDialog(TArataDialog dialog) { DialogulProgramului = std::move(dialog); }

void TNVEngine::ShowMessageWnd(const QString& text) { ArataDialog(text, mtCustom, {mbOK}); }

bool TNVEngine::AreUtilizator() const { return !FLogShowMessage && !ExternalShowMessage && DialogulProgramului; }

// The log is emptied when collecting starts, not when it ends, so the texts can still be read
// after switching off.
void TNVEngine::SetLogShowMessage(bool v) {
    FLogShowMessage = v;
    if (v) Log.clear();
}

void TNVEngine::ShowMessage(const QString& text) { MessageDlgProc(text, mtCustom, {mbOK}); }

bool TNVEngine::MessageDlg(const QString& text, TMsgDlgType tip, TMsgDlgButtons butoane) {
    static const TSet<TModalResult> pozitive = {mrOk, mrYes, mrAll, mrYesToAll, mrContinue};
    return pozitive.Contains(MessageDlgProc(text, tip, butoane));
}

TModalResult TNVEngine::MessageDlgProc(const QString& text, TMsgDlgType tip, TMsgDlgButtons butoane,
                                       const std::function<void(TModalResult)>& laInchidere) {
    // Stays mrCancel when the text is collected or passed on, so MessageDlg then returns false;
    // laInchidere is called on those routes too.
    TModalResult raspuns = mrCancel;
    if (FLogShowMessage)
        Log << text;
    else if (ExternalShowMessage)
        ExternalShowMessage(text);
    else
        raspuns = ArataDialog(text, tip, butoane);
    if (laInchidere) laInchidere(raspuns);
    return raspuns;
}

bool TNVEngine::ExecutaPostOK(TDataSet& ds, bool cuMesaj) {
    try {
        // In other states no row waits to be posted, and that counts as success.
        if (ds.State() == dsEdit || ds.State() == dsInsert) ds.Post();
        return true;
    } catch (const EAbort&) { // the table's own handler has told the user
    } catch (const Exception& e) {
        const bool dublura = e.Message() == QLatin1StringView(DatabaseTexts::KeyViolation);
        if (cuMesaj) ShowMessage(dublura ? FRS->rsArticolDublu : TextExceptie(&e));
    }
    return false;
}

void TNVEngine::ApplyUpdatesCDS(TClientDataSet& cds) {
    // Posting comes first so that a row still being edited reaches the file; its failure has
    // already been shown to the user.
    if (!ExecutaPostOK(cds, true) || !cds.Active()) return;
    if (cds.FileName().isEmpty()) throw Exception(u"OLD ApplyUpdatesCDS!"_s);
    // With a change log, a count of 0 means the file needs no writing. Otherwise the changes are
    // merged first, so that the file holds plain rows. Without a log the table is saved each time.
    if (cds.LogChanges()) {
        if (cds.ChangeCount() == 0) return;
        cds.MergeChangeLog();
    }
    cds.SaveToFile();
}

void TNVEngine::CompleteazaTDateCreare(TDateCreare& date) {
    date.Data = DataCurentaServerSauLocal();
    date.NumeUtilizator = FVarNV->sUserName;
    date.BazaDeDate = FFunctiiNV->NumeBazaDeDateActuala();
    date.VersiuneNV = VersiuneProgramText();
    date.ZoneOf = FSetariNV ? FSetariNV->ZoneOfertare() : QString();
}

void TNVEngine::CompleteazaTDateCreareObjCom(TObjComanda& obj) {
    // Emptied first so that nothing of an earlier stamp survives.
    obj.FDateCreare = {};
    CompleteazaTDateCreare(obj.FDateCreare);
}

void TNVEngine::CompleteazaTDateCalcConsumObjCom(TObjComanda& obj) {
    obj.FDateCalcConsum = {};
    CompleteazaTDateCreare(obj.FDateCalcConsum);
}
