// Orders and windows for tests: they are made as those of the sample plant are.
#pragma once

#include "samples/orders/Designer.h"
