// Drops rows that the user may not add, and says what became of one that can't be written any more.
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

void RefuzaRandulNou(TDataSet& ds) {
    ds.Cancel();
    throw EAbort(u"The user can add no rows to this list."_s);
}
