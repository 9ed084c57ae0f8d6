#include "design/calculation/cutting/CalculareDimDebitare.h"
