// Keeps what a page shows, and collects what of it has changed since the last answer.
#include "platform/web/WebPage.h"

TWebPart::TWebPart(TWebPage& page, const QString& name) : FPage(page), FName(name) { page.FParts.push_back(this); }

TWebPart::~TWebPart() {
    // A page's own part has no name. FParts is a member of the derived TWebPage and is already
    // destroyed when this runs for it.
    if (!FName.isEmpty()) std::erase(FPage.FParts, this);
}

QJsonValue TWebPart::Value(const QString& key) const {
    const auto found = FValues.find(key);
    return found == FValues.end() ? QJsonValue(QJsonValue::Undefined) : found->second;
}

void TWebPart::Set(const QString& key, const QJsonValue& value) {
    // A key that was never set reads as Undefined, so even a first null goes down.
    if (Value(key) == value) return;
    FValues[key] = value;
    FChanged[key] = value;
}

void TWebPart::Tell(const QString& key, const QJsonValue& value) { FTold.append(QJsonArray{key, value}); }

void TWebPart::On(const QString& event, THandler handler) { FHandlers[event] = std::move(handler); }

void TWebPart::On(const QString& event, std::function<void()> handler) {
    FHandlers[event] = [handler = std::move(handler)](const QJsonObject&) { handler(); };
}

void TWebPart::Receive(const QString& event, const QJsonObject& args) {
    // The browser already shows this value, so FChanged is left alone: a handler that sets the
    // same one sends nothing, one that corrects it sends the correction.
    if (args.contains(u"value"_s) && FValues.contains(event)) FValues[event] = args[u"value"_s];
    if (const auto found = FHandlers.find(event); found != FHandlers.end())
        THandler(found->second)(args); // it may destroy its part
}

TWebPage::TWebPage(TWebSession& session, const QString& name)
    : TWebPart(*this), FSession(session), FPageName(name), FParts{this} {}

TWebPage::~TWebPage() = default;

void TWebPage::Dispatch(const QString& part, const QString& event, const QJsonObject& args) {
    // The page's own name as a part is empty, so an event that names no part reaches the page
    // itself.
    const auto found = std::find_if(FParts.begin(), FParts.end(), [&](const TWebPart* p) { return p->FName == part; });
    if (found != FParts.end()) (*found)->Receive(event, args);
}

void TWebPage::RenderParts() {
    // A Render must not make or destroy parts of this page: that would invalidate the loop over
    // FParts.
    for (TWebPart* part : FParts) part->Render();
}

QJsonObject TWebPage::TakeChanges() {
    QJsonArray parts;
    // Taking empties both, so each change goes into one answer. The page's id goes down even when
    // no part has changed.
    for (TWebPart* part : FParts)
        if (!part->FChanged.isEmpty() || !part->FTold.isEmpty())
            parts.append(QJsonObject{{u"name"_s, part->FName},
                                     {u"values"_s, std::exchange(part->FChanged, {})},
                                     {u"told"_s, std::exchange(part->FTold, {})}});
    return {{u"id"_s, FId}, {u"name"_s, FPageName}, {u"parts"_s, parts}};
}
