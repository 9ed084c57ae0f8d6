// Lists the selectable configurations and selects one of them.
#include "production/clientcore/ConfiguratiiNumite.h"

#include "KSComponents/FunctiiDataSet.h"

TConfiguratiiNumite::TConfiguratiiNumite(TSqlConnection& con, const QString& tabel) : FQuery(&con) {
    FQuery.SetSQLText(QStringLiteral("SELECT * FROM ") + tabel);
    FQuery.SetKeyFields(QStringLiteral("Cod"));
    FQuery.SetIndexFieldNames(QStringLiteral("Denumire"));
    RefreshListeCodDen();
}

void TConfiguratiiNumite::RefreshListeCodDen() {
    if (FQuery.Active())
        FQuery.Refresh();
    else
        FQuery.Open();
    FListaCoduri.clear();
    FListaDenumiri.clear();
    const TPastreazaVedere vedere(FQuery);
    for (FQuery.First(); !FQuery.Eof(); FQuery.Next()) {
        if (ValoareCampBool(FQuery, QStringLiteral("ExVizualizare"))) continue;
        FListaCoduri << ValoareCampText(FQuery, QStringLiteral("Cod"));
        FListaDenumiri << ValoareCampText(FQuery, QStringLiteral("Denumire"));
    }
}

void TConfiguratiiNumite::RefreshConfiguratie() {
    RefreshListeCodDen();
    SetCodConfig(QString(FCodConfig));
}

void TConfiguratiiNumite::SetCodConfig(const QString& cod) {
    const bool gasit =
        FQuery.Locate(QStringLiteral("Cod"), cod) && !ValoareCampBool(FQuery, QStringLiteral("ExVizualizare"));
    FCodConfig = gasit ? cod : QString();
    if (FCodConfig.isEmpty())
        Goleste();
    else
        Preia();
}

QString TConfiguratiiNumite::DenConfig() const {
    return FCodConfig.isEmpty() ? QString() : FListaDenumiri.value(FListaCoduri.indexOf(FCodConfig));
}

void TConfiguratiiNumite::SetDenConfig(const QString& denumire) {
    SetCodConfig(FListaCoduri.value(FListaDenumiri.indexOf(denumire)));
}
