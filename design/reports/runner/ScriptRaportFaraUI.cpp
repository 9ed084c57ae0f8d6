// The interactive calls of report scripts, and their answers when nobody is there.
#include "design/reports/runner/ScriptRaportFaraUI.h"

#include "design/engine/Dialog.h"
#include "platform/report/objects/frxDialogPage.h"
#include "platform/script/Script.h"

namespace {

// As scripts count them, unlike TModalResult.
constexpr int RaspunsOK = 1, RaspunsCancel = 2, RaspunsRetry = 4, RaspunsYes = 6;

// Aplica replaces each of these calls by RaspundeApel, which tells them apart by name alone and
// compares in capitals. An entry added here without a branch there gets the empty answer.
const struct {
    QString Clasa, Metoda; // no class: a function
} ApeluriInteractive[] = {{u"TfrxDialogPage"_s, u"ShowModal"_s},
                          {u"TCustomForm"_s, u"ShowModal"_s},
                          {u"TCommonDialog"_s, u"Execute"_s},
                          {u"TfrxReport"_s, u"ShowReport"_s},
                          {u"TfrxReport"_s, u"Print"_s},
                          {{}, u"ShowMessage"_s},
                          {{}, u"MessageDlg"_s},
                          {{}, u"InputBox"_s},
                          {{}, u"InputQuery"_s},
                          {{}, u"NV_UniQuery1FR_ExportExcel"_s},
                          {{}, u"NV_UniQuery2FR_ExportExcel"_s},
                          {{}, u"NV_UniQuery3FR_ExportExcel"_s}};

// The button that lets the script go on.
int Raspuns(quint64 biti) {
    // The order is OK, Yes, Retry, then Cancel for whatever else is offered. A set with Yes and No
    // gives 6, one with Abort, Retry and Ignore gives 4, and an empty set counts as OK.
    const auto butoane = TMsgDlgButtons::FromBits(biti);
    if (biti == 0 || butoane.Contains(mbOK)) return RaspunsOK;
    return butoane.Contains(mbYes) ? RaspunsYes : butoane.Contains(mbRetry) ? RaspunsRetry : RaspunsCancel;
}

} // namespace

void TScriptRaportFaraUI::Aplica(Script& script) const {
    // The handler keeps a bare pointer to this object, hence the lifetime rule in the header.
    for (const auto& [clasa, metoda] : ApeluriInteractive)
        script.Replace(clasa, metoda, [this](ScriptCall& apel) { return RaspundeApel(apel); });
}

ScriptValue TScriptRaportFaraUI::RaspundeApel(ScriptCall& apel) const {
    const QString& nume = apel.Name();
    if (nume == u"SHOWMODAL") {
        // A script may read the page's ModalResult instead of the call's result, so both say OK.
        // Other forms have only the result.
        if (auto* pagina = apel.Instance<TfrxDialogPage>()) pagina->ModalResult = RaspunsOK;
        return RaspunsOK;
    }
    // Unlike ShowModal this counts as cancelled, since nobody has chosen anything in the dialog.
    if (nume == u"EXECUTE") return false;
    if (nume == u"SHOWMESSAGE" || nume == u"MESSAGEDLG") {
        Scrie(apel[0].ToText());
        // The third argument is the set of buttons; ShowMessage has no result to give.
        return nume == u"MESSAGEDLG" ? Raspuns(apel[2].ToBits()) : ScriptValue();
    }
    if (nume == u"INPUTBOX" || nume == u"INPUTQUERY") {
        Scrie(apel[0].ToText() + u" - "_s + apel[1].ToText());
        // InputBox returns its default, the third argument. InputQuery reports success and leaves
        // its third argument as it is, so the script goes on with the value it had put there.
        return nume == u"INPUTBOX" ? apel[2] : ScriptValue(true);
    }
    // ShowReport, Print and the Excel exports end here: the call is swallowed.
    return {};
}

void TScriptRaportFaraUI::Scrie(const QString& text) const {
    // Calling an empty std::function would throw, so without a journal the text is dropped.
    if (FJurnal) FJurnal(text);
}
