// One browser's session of the delivery pages, with its own data module, database connection and language. It shows the
// login page, then the list of dispositions, and the editor above that.
#pragma once

#include "platform/web/WebDialog.h"
#include "platform/web/WebSession.h"

class TDataModuleTalvikClient;
class TNVTrsStringsV2;
struct TWebColumn;

namespace GestMobSrv {

class TDispLivBaza;

class TUniMainModule : public TWebSession {
public:
    TUniMainModule();
    ~TUniMainModule() override;

    // They are there as long as there is a page.
    TDataModuleTalvikClient& dmTalvikC() const { return *FdmTalvikC; }
    TDispLivBaza& DispLivBaza() const { return *FDispLivBaza; }
    void AfterWork() override;
    void Rest() override;
    void Wake() override;
    const TNVTrsStringsV2& TS() const;

    QString Translate(const QString& caption) override;
    void TraduceColoana(TWebColumn& coloana) const; // gives it its field's caption
    // Opens a dialog; the title is a caption that is still to be translated.
    void Intreaba(TWebDialog::TKind fel, const QString& titlu, const QString& eticheta,
                  std::function<void(const QString&)> laOK);

private:
    void OpenFirstPage() override;

    std::unique_ptr<TDataModuleTalvikClient> FdmTalvikC;
    std::unique_ptr<TDispLivBaza> FDispLivBaza;
};

} // namespace GestMobSrv
