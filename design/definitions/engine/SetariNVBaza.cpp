// Settings of a series stand in the catalogue under its name and the setting's.
#include "design/definitions/engine/SetariNVBaza.h"

#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"

// Reads and writes values of a series through the SetariDate of the shared variables, which is
// tested at each call because it stays null until the engine has a data container. The series name
// comes directly before the setting's: "S70" gives "S70DefaultPrImgFolder", and reader and writer
// must join them alike.
static const QString SectiuneImagini = u"SetariImgProfile"_s;
static const QString CheieFolder = u"DefaultPrImgFolder"_s;

TSetariNVBaza::~TSetariNVBaza() = default;

QString TSetariNVBaza::Read_DefaultPrImgFolder(const QString& serie) const {
    return FVarNV->SetariDate ? FVarNV->SetariDate->ReadValStr(SectiuneImagini, serie + CheieFolder) : QString();
}

void TSetariNVBaza::Write_DefaultPrImgFolder(const QString& serie, const QString& folder) {
    if (FVarNV->SetariDate) FVarNV->SetariDate->WriteValStr(SectiuneImagini, serie + CheieFolder, folder);
}

bool TSetariNVBaza::Read_FolosesteOptimizareaPtPierdere_OLD(const QString& serie) const {
    return FVarNV->SetariDate &&
           FVarNV->SetariDate->ReadValBool(u"ConsumSiOferta"_s, serie + u"FolosesteOptimizareaPtPierdere"_s);
}
