// Asks what a defect command covers, and for a note.
#pragma once

#include "production/client/Satelit.h"

// Nothing when the operator closes the window instead of answering.
std::optional<TDataModuleTalvikClient::TInfoDefect>
IntreabaDefectul(QWidget* parinte, const TLegaturiSateliti& legaturi, bool cuIntrodMesaj);
