// What a leaf of the main page's layout holds: one view of the scanned element or of the post's lists. A frame keeps no data
// of its own; the main page tells it when to look at the data module again.
#pragma once

#include "platform/web/WebPage.h"

class TDataModuleTalvikClient;

namespace ClientSrv {

class TUniMainModule;

class TFrame : public TWebPart {
public:
    // The name is that of its template in pages/main.html.
    TFrame(TWebPage& pagina, TUniMainModule& sesiune, const QString& nume);

    virtual void ElementGasit() {} // an element was found, or its location set
    virtual void Reseteaza() {}    // before a new result
    virtual void DupaCod() {}      // after every code, also one that failed

protected:
    TUniMainModule& FSesiune;
    TDataModuleTalvikClient& FdmTalvikC;
};

// Null for a number that is no type of panel.
std::unique_ptr<TFrame> CreeazaFrame(int tip, TWebPage& pagina, TUniMainModule& sesiune);

} // namespace ClientSrv
