// The list of the recent delivery dispositions: here they are added, their transport is entered, and the editor is opened.
#pragma once

#include "platform/web/WebGrid.h"

namespace GestMobSrv {

class TDispLivBaza;
class TUniMainModule;

class TfrmMainForm : public TWebPage {
public:
    explicit TfrmMainForm(TUniMainModule& sesiune);

private:
    void Tick() override; // also while other pages cover this one
    void Adauga(const QString& numar);
    void DeschideEditorul();
    void Exporta();

    TUniMainModule& FSesiune;
    TDispLivBaza& FBaza;
    TWebGrid FdbgDispLiv{*this, u"dbgDispLiv"_s};
};

} // namespace GestMobSrv
