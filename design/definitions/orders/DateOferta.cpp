// Extra fields of an offer.
#include "design/definitions/orders/DateOferta.h"

#include "platform/base/TextRules.h"

// Assigning a fresh record restores the defaults declared with the fields, so a field added there
// is reset as well.
void TDateClient::Reset() { *this = TDateClient(); }

void TDateOferta::Reset() { *this = TDateOferta(); }

QString TDateOferta::ValoareCampSup(const QString& Nume) const {
    for (const TNVNameValuePairStr& camp : CampSup)
        if (SameName(camp.Name, Nume)) return camp.Value;
    return {};
}
