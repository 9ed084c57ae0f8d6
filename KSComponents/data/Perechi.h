// Rows written from pairs of field name and value. A missing field raises EDatabaseError.
#pragma once

#include "KSComponents/data/FunctiiDataSet.h"

void ScriePerechi(TDataSet& ds, const TPerechi& valori);  // into the running edit
void AdaugaPerechi(TDataSet& ds, const TPerechi& valori); // as a new row, which is posted
