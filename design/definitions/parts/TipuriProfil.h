// The kind texts of profiles in the catalogue ("Cercevea", "BandouT" ...) and the simple kind to which each belongs.
#pragma once

#include "KSComponents/drawing/Culori.h"

TTipProfilSimplu
TipProfilSimpluDinText(const QString& tipProfilRO); // compared exactly; Nedeterminat for any other text
