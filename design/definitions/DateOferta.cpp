// Extra fields of an offer.
#include "design/definitions/DateOferta.h"

void TDateClient::Reset() { *this = TDateClient(); }

void TDateOferta::Reset() { *this = TDateOferta(); }

QString TDateOferta::ValoareCampSup(const QString& Nume) const {
    // The first field with this name wins, letter case ignored; an unknown name gives an empty
    // text.
    for (const TNVNameValuePairStr& camp : CampSup)
        if (camp.Name.compare(Nume, Qt::CaseInsensitive) == 0) return camp.Value;
    return {};
}
