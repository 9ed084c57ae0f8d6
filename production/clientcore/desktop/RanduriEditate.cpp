// Says what became of a row that can't be written any more, and what to do about it.
#include "production/clientcore/desktop/RanduriEditate.h"

#include "design/definitions/engine/LegaturiProces.h"
#include "platform/data/RowChange.h"
#include "platform/sql/RowGone.h"

void TRanduriEditate::WriteChange(TRowChange& schimbare) {
    if (InainteDeScriere) InainteDeScriere(schimbare);
    try {
        TSqlQuery::WriteChange(schimbare);
    } catch (const ERowGone&) {
        throw EDoNotSendException(TraduceTextGeneral(schimbare.Status() == usDeleted
                                                         ? u"Altcineva a mutat sau a șters rândul între timp."_s
                                                         : u"Altcineva a mutat sau a șters rândul între timp. "
                                                           "Apăsați Escape în el pentru a renunța la ce ați scris."_s));
    }
}
