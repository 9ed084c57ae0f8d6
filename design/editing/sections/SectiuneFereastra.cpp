// The cross-sections of windows and panels.
#include "design/editing/sections/SectiuneFereastra.h"

#include "platform/base/Check.h"

void TSectiuneFerUsa::CreazaSectiuneFerUsa(TFereastraUsa&, TNVDXF&, double, bool) { NotBuiltYet(); }
void TSectiuneFerUsa::CreazaSectiunePanou(TPanou&, TNVDXF&, double, bool) { NotBuiltYet(); }
