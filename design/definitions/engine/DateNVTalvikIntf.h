// The production database as the design engine sees it. The exporter's TDateNVTalvik implements it, a floor above, and
// hands itself to the engine.
#pragma once

#include "platform/base/DateTime.h"

#include <QStringList>
#include <QVariant>

// While the production database is not usable, the questions find nothing.
class IDateNVTalvik {
public:
    virtual ~IDateNVTalvik() = default;

    virtual bool BazaTalvikExista() const = 0; // it exists and passed the checks
    virtual const QString& SQL_DB() const = 0; // the qualifier in front of its table names
    // Takes a qualified name. listaProaspata: asks the server anew.
    virtual bool TableExists(const QString& nume, bool listaProaspata = false) = 0;

    // Returns the qualified name of a year's table of windows, or of cut profiles.
    virtual QString NumeTabelFerestreAn(int an) const = 0;
    virtual QString NumeTabelProfileAn(int an) const = 0;

    virtual bool OfertaExista(const QString& idUnicOferta) = 0; // the offer has been written into production
    // Returns the bar codes of this year's, then of last year's profiles that meet the SQL condition. "parametri" holds
    // the names and values of the condition's parameters in turn.
    virtual QStringList CompleteazaCoduriBareCuFiltru(const QString& filtru, const QVariantList& parametri = {}) = 0;
};
