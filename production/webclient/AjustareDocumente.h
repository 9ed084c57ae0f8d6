// The settings page's tab of the posts: the margins of each document, shown on a real one, and the texts printed over them.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "platform/web/WebGrid.h"
#include "production/webclient/ConversieImagini.h"

class TDataModuleTalvikClient;

namespace ClientSrv {

class TUniMainModule;

// The column of margins with the line of that document, from 1, replaced; missing lines before it are added empty.
QString CuMarginiSchimbate(const QString& coloana, int nrDoc, const TNVBorder& margini);

class TTabAjustareDoc : public TWebPart {
public:
    TTabAjustareDoc(TWebPage& pagina, TUniMainModule& sesiune);
    ~TTabAjustareDoc() override;

private:
    void PregatesteGriduri();
    QString ColoanaMargini() const;
    TNVBorder MarginileScrise() const; // throws for one that is no whole number
    void ArataMarginile();
    void ArataDocumentul();
    std::optional<QByteArray> DocumentDeProba() const; // nothing when the search met a week without table
    void IncarcaTextele();
    void SalveazaTextele();

    TUniMainModule& FSesiune;
    TDataModuleTalvikClient& FdmTalvikC;
    TDataSet& FPosturi;
    TKSClientDataSet cdsTexteSup;
    TWebGrid dbgPosturi, dbgTexteSup;
    int FNrDoc = 1;
    int FFel = 0; // windows, accessories, glass units
    TMarimeInPagina FMarime;
};

} // namespace ClientSrv
