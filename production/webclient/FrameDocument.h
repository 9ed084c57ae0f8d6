// The documents of the scanned element, one at a time, and their way to the workstation's print agent.
#pragma once

#include "production/webclient/ConversieImagini.h"
#include "production/webclient/Frame.h"

namespace ClientSrv {

class TFrameDocument : public TFrame {
public:
    TFrameDocument(TWebPage& pagina, TUniMainModule& sesiune);

    void ElementGasit() override { SetIndexDocCurent(0); }
    void SetIndexDocCurent(int index); // from 0, as for printing
    void DoPgUP() { Tell(u"pagina"_s, -1); }
    void DoPgDOWN() { Tell(u"pagina"_s, 1); }
    void PrintDoc(int index);

private:
    void Refresh();

    int FIndexDocCurent = -1;
    TMarimeInPagina FMarime;
};

} // namespace ClientSrv
