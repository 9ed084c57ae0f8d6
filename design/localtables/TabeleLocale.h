// The tables of the local database as data: columns, indexes, and the steps that bring an older table up to date. The order
// in which they are created stands in Pornire.cpp, that of their upgrades in Actualizare.cpp.
#pragma once

#include "KSComponents/data/DefinitieTabel.h"

namespace TabelLocal {

// ---- TabeleGenerale.cpp ----
const TDefinitieTabel& NV_Ver();        // one row: the version of the program that last upgraded the tables
const TDefinitieTabel& SetariDateLoc(); // also "SetariNVServer"
const TDefinitieTabel& CampuriSupOfCom();
const TDefinitieTabel& Clienti();
const TDefinitieTabel& UsersList();
const TDefinitieTabel& UserSettings();
const TDefinitieTabel& Actiuni(); // monthly: what the users did
const TDefinitieTabel& Dealer();
const TDefinitieTabel& Logo();
const TDefinitieTabel& IntInc(); // opening and closing texts of offers
const TDefinitieTabel& DepozitZonal();
const TDefinitieTabel& CoduriCuCuloare();   // "CentruProductie", "FurnizorTermopan", "ListaDiverse1"
const TDefinitieTabel& CoduriFaraCuloare(); // "LabelType", "TipuriFerestre"
const TDefinitieTabel& Variabile();
const TDefinitieTabel& CoduriExProfile();
const TDefinitieTabel& SchimbCodGestiune();

// ---- TabeleOferte.cpp; yearly but for "Comenzi" and the three generators of codes ----
const TDefinitieTabel& Oferte(); // also "Oferte_Temp"
const TDefinitieTabel& Oferte2();
const TDefinitieTabel& Comenzi();
const TDefinitieTabel& ComenziEx();
const TDefinitieTabel& ComenziEx2();
const TDefinitieTabel& ConsumElement(); // also "ConsumElementComplet"
const TDefinitieTabel& Elemente();
const TDefinitieTabel& FerOptiAnterior();
const TDefinitieTabel& CodUnicOferta();
const TDefinitieTabel& CodComandaUnic();
const TDefinitieTabel& CodCicluProd();

// ---- TabeleStoc.cpp ----
const TDefinitieTabel& Stoc();
const TDefinitieTabel& Miscari();     // monthly
const TDefinitieTabel& FisaMagazie(); // the stock ledger
const TDefinitieTabel& StocProfile(); // numbered: bars and remnants
const TDefinitieTabel& ResturiOpti(); // the register of remnants
const TDefinitieTabel& GrupeSertarRest();
const TDefinitieTabel& SetariOptiProfile(); // numbered
const TDefinitieTabel& Optimizari();        // monthly
const TDefinitieTabel& Optimizari_Detalii();
// Returns a line for each code and colour that "Stoc" holds more than once; none once it has its unique index.
QStringList VerificaDubluriStoc(TSqlConnection& con);

// ---- TabeleMasini.cpp ----
const TDefinitieTabel& SetariMasini(); // also "SetariMasiniCuVar"
const TDefinitieTabel& SetariMasini_Variante();

} // namespace TabelLocal
