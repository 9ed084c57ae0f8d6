// The titles of the columns that the supervision programs and the web workstation show.
#pragma once

#include <QString>

class TDataSet;
class TNVTrsEngineV2;

// The language's caption of the field; where it has none, the programs' own, translated; else the field's name.
QString TitluColoana(const QString& camp, TNVTrsEngineV2& trs);
void PuneTitluri(TDataSet& ds, TNVTrsEngineV2& trs); // on all fields, for an export
