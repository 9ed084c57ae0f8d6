#include "design/calculation/strength/VerificaRezistenta.h"

#include "platform/base/Check.h"

bool TVerificaRezistenta::TrebuieVerificataRezistentaIyCom(TComandaCFU&) { NotBuiltYet(); }
