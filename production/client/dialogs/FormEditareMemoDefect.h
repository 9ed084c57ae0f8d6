// Asks what a defect command covers, and for a note.
#pragma once

#include "production/client/satellites/Satelit.h"

// There is no way to cancel: closing the window counts as OK, so that a scanned defect is never lost.
std::optional<TDataModuleTalvikClient::TInfoDefect>
IntreabaDefectul(QWidget* parinte, const TLegaturiSateliti& legaturi, bool cuIntrodMesaj);
