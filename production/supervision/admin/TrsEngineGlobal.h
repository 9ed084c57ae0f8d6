// The one translation engine of the administration program, which lives as long as its main window.
#pragma once

#include "containers/NVTrsEngineV2.h"

TNVTrsEngineV2& CreeazaTrsEngineGlobal(const QString& folderTraduceri, const QString& limba);
void ElibereazaTrsEngineGlobal();  // also when there is none
TNVTrsEngineV2& TrsEngineGlobal(); // REQUIRES that it was created
