// A row of the table "Clienti" as a client record.
#pragma once

#include "design/definitions/orders/DateOferta.h"

// Declares the conversion of a client row into a TDateClient, with a list that pairs each text
// column with the member it belongs to, so that code can walk the pairs instead of naming every
// field; the names agree except for the column CategorieClient, which belongs to Categorie.
class TDataSet;

// Its text columns.
inline const std::pair<QString, QString TDateClient::*> TexteClient[] = {
    {u"Titlu"_s, &TDateClient::Titlu},
    {u"Nume1"_s, &TDateClient::Nume1},
    {u"Nume2"_s, &TDateClient::Nume2},
    {u"Nume3"_s, &TDateClient::Nume3},
    {u"Tel"_s, &TDateClient::Tel},
    {u"Mobil"_s, &TDateClient::Mobil},
    {u"Fax"_s, &TDateClient::Fax},
    {u"eMail"_s, &TDateClient::eMail},
    {u"Strada"_s, &TDateClient::Strada},
    {u"CodPostal"_s, &TDateClient::CodPostal},
    {u"Oras"_s, &TDateClient::Oras},
    {u"Judet"_s, &TDateClient::Judet},
    {u"Tara"_s, &TDateClient::Tara},
    {u"CodClient"_s, &TDateClient::CodClient},
    {u"CIF"_s, &TDateClient::CIF},
    {u"NrRegCom"_s, &TDateClient::NrRegCom},
    {u"CategorieClient"_s, &TDateClient::Categorie},
};

TDateClient ClientDinRand(const TDataSet& rand);
