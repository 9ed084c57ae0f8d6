// The client and offer records of an order. Plain values, stored under their field names; a date of 0 is none.
#pragma once

#include "platform/base/DateTime.h"
#include "platform/base/NameValue.h"

#include <QString>
#include <vector>

struct TDateClient {
    QString Titlu, Nume1, Nume2, Nume3, Tel, Mobil, Fax, eMail, Strada, CodPostal, Oras, Judet, Tara;
    TDateTime DataCreare;
    QString CodClient;
    bool PersoanaJuridica = false; // a company
    QString CIF, NrRegCom;         // tax identifier, trade register
    QString Categorie;

    void Reset();
};

// Delivery distance, with the answer of the distance service under the service's own names.
struct TDistLiv {
    int Km = 0;
    QString destination_addresses, origin_addresses, distance_text, distance_value, status;
    bool IntrodusManual = false;
};

struct TDateOferta {
    QString Obs;
    TDateTime DataCreare, DataModificare, DataLivrare, DataMontaj, DataComandaFerma;
    QString StradaLivrare, CodPostalLivrare, OrasLivrare, JudetLivrare, TaraLivrare;
    TDistLiv DistLiv;
    int CodUnicOferta = 0, CodUnicOfertaAnterior = 0; // the second: of the offer that it was copied from
    QString CodPunctOfertare;                         // offering point
    QString ComandaFerma;                             // firm-order mark
    QString Dealer;
    QString DZ_Cod, DZ_Denumire; // zonal depot
    QString CP_Cod;              // production centre
    QString FT_Cod;              // invoicing firm
    QString Div1_Cod, Label_Cod;
    int NrOfertaClient = 0;
    double TotalPret = 0;
    bool EsteAprobataT = false; // technical approval
    QString TextAprobataT;
    QString NrFisiereCNC;
    std::vector<TNVNameValuePairStr> CampSup; // extra fields

    void Reset();
    QString ValoareCampSup(const QString& Nume) const; // letter case ignored, the first match; empty when absent
    void SetTotalPret(double v) { TotalPret = v; }
};
