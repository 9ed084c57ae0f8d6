// A small page above another one that asks for one value, or whether something is to be done.
#pragma once

#include "platform/web/WebPage.h"

class TWebDialog : public TWebPage {
public:
    enum TKind { Line, Lines, Warning }; // one line of text, several, or only OK and Cancel

    // "accepted" runs after the dialog has closed with OK, with what was typed.
    TWebDialog(TWebSession& session, TKind kind, const QString& title, const QString& label,
               std::function<void(const QString& value)> accepted);
};
