// The typed value comes up together with the OK.
#include "platform/web/WebDialog.h"

TWebDialog::TWebDialog(TWebSession& session, TKind kind, const QString& title, const QString& label,
                       std::function<void(const QString&)> accepted)
    : TWebPage(session, u"dialog"_s) {
    Set(u"title"_s, title);
    Set(u"label"_s, label);
    // A Warning leaves both flags false, so the page is told of no input.
    Set(u"line"_s, kind == Line);
    Set(u"lines"_s, kind == Lines);
    Tell(u"focus"_s);
    On(u"cancel"_s, [this] { Close(); });
    On(u"ok"_s, [this, accepted = std::move(accepted)](const QJsonObject& args) {
        // Closes first and leaves the call to AfterClose. The value is copied out of "args", which
        // is only a reference; a missing one becomes an empty string.
        Close();
        AfterClose = [accepted, value = args[u"value"_s].toString()] { accepted(value); };
    });
}
