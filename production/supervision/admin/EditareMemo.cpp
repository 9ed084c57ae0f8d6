// A memo that fills its dialog.
#include "production/supervision/admin/EditareMemo.h"

#include "production/supervision/Asezare.h"
#include "production/supervision/admin/TrsEngineGlobal.h"

#include <QPlainTextEdit>

TFormEditareMemo::TFormEditareMemo(QWidget* parinte, const QString& titlu, const QString& text)
    : TDialogOK(parinte, "FormEditareMemo", InRand({{Memo("Memo"), 1}}), TrsEngineGlobal()) {
    setWindowTitle(titlu);
    findChild<QPlainTextEdit*>()->setPlainText(text);
    resize(560, 400);
}

QString TFormEditareMemo::Text() const { return TextMemo(*findChild<QPlainTextEdit*>()); }
