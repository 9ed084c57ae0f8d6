// The words in which the engine asks its user something: the kind of question, the buttons offered, the answer.
#pragma once

#include "platform/base/Set.h"

#include <QString>
#include <functional>

enum TMsgDlgType { mtWarning, mtError, mtInformation, mtConfirmation, mtCustom };
enum TMsgDlgBtn { mbYes, mbNo, mbOK, mbCancel, mbAbort, mbRetry, mbIgnore, mbAll, mbNoToAll, mbYesToAll };
using TMsgDlgButtons = TSet<TMsgDlgBtn>;
enum TModalResult { mrOk, mrCancel, mrAbort, mrRetry, mrIgnore, mrYes, mrNo, mrContinue, mrAll, mrNoToAll, mrYesToAll };

// Shows a modal dialog and returns the answer; mrCancel when it was closed.
using TArataDialog = std::function<TModalResult(const QString& text, TMsgDlgType tip, TMsgDlgButtons butoane)>;
