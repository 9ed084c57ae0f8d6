// The report runner of an engine.
#include "design/reports/runner/Listare.h"

#include "platform/base/Check.h"

void TListare::IncarcaSetariRapoarte(bool) { NotBuiltYet(); }
void TListare::ResetLastReportFile() { NotBuiltYet(); }
void TListare::TraduceRapoarte_Denumiri() { NotBuiltYet(); }
void TListare::TraduceToateRapoartele(const std::function<void(const QString&)>&) { NotBuiltYet(); }
TListare::TRaportOferta TListare::GenereazaRaportOferta(TComandaCFU&) { NotBuiltYet(); }
