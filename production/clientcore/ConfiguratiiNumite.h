// Named configurations in a production table, of which a program selects one by its code or its name.
#pragma once

#include "platform/sql/SqlQuery.h"

class TConfiguratiiNumite {
public:
    virtual ~TConfiguratiiNumite() = default;
    TConfiguratiiNumite(const TConfiguratiiNumite&) = delete;
    TConfiguratiiNumite& operator=(const TConfiguratiiNumite&) = delete;

    // The selectable rows in the order of their names: codes and names side by side. Preview-only rows are left out.
    const QStringList& ListaCoduri() const { return FListaCoduri; }
    const QStringList& ListaDenumiri() const { return FListaDenumiri; }
    void RefreshListeCodDen();  // reads the table again
    void RefreshConfiguratie(); // the same, and selects the current code anew

    const QString& CodConfig() const { return FCodConfig; } // empty: none
    void SetCodConfig(const QString& cod);                  // an unknown or preview-only code selects none
    QString DenConfig() const;
    void SetDenConfig(const QString& denumire); // of equal names the first in the list

protected:
    TConfiguratiiNumite(TSqlConnection& con, const QString& tabel);

    // A row was selected and is the current one of the query; none was selected.
    virtual void Preia() = 0;
    virtual void Goleste() = 0;

    TSqlQuery FQuery;

private:
    QString FCodConfig;
    QStringList FListaCoduri, FListaDenumiri;
};
