// Adds names to errors, and errors to one another.
#include "production/supervision/Salvare.h"

#include "platform/data/DatabaseError.h"

void SalveazaLista(const QString& nume, const TActiune& salveaza) {
    const QString lista = nume + u": "_s;
    try {
        salveaza();
    } catch (const EDatabaseError& e) {
        throw EDatabaseError(lista + e.Message());
    } catch (const Exception& e) {
        throw EDoNotSendException(lista + e.Message());
    }
}

void SalveazaToate(const std::vector<TActiune>& salvari) {
    QStringList refuzate;
    for (const TActiune& salveaza : salvari) {
        try {
            salveaza();
        } catch (const Exception& e) {
            refuzate << e.Message();
        }
    }
    if (!refuzate.isEmpty()) throw EDoNotSendException(refuzate.join(u'\n'));
}
