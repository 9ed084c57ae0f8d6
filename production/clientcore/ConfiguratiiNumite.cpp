// Lists the selectable configurations and selects one of them.
#include "production/clientcore/ConfiguratiiNumite.h"

#include "KSComponents/data/FunctiiDataSet.h"

// Keeps a table open, lists its selectable rows and routes each selection to the derived class.
// Names resolve to codes through the parallel lists, and SetCodConfig then calls Preia or Goleste.
// Construction fills the lists without calling these virtuals.
TConfiguratiiNumite::TConfiguratiiNumite(TSqlConnection& con, const QString& tabel) : FQuery(&con) {
    FQuery.SetSQLText(u"SELECT * FROM "_s + tabel);
    FQuery.SetKeyFields(u"Cod"_s);
    FQuery.SetIndexFieldNames(u"Denumire"_s);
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
        if (ValoareCampBool(FQuery, u"ExVizualizare"_s)) continue;
        FListaCoduri << ValoareCampText(FQuery, u"Cod"_s);
        FListaDenumiri << ValoareCampText(FQuery, u"Denumire"_s);
    }
}

void TConfiguratiiNumite::RefreshConfiguratie() {
    RefreshListeCodDen();
    // Passes a copy, because SetCodConfig overwrites FCodConfig while reading its argument.
    SetCodConfig(QString(FCodConfig));
}

void TConfiguratiiNumite::SetCodConfig(const QString& cod) {
    // Locate leaves the query on the row that Preia reads.
    const bool gasit = FQuery.Locate(u"Cod"_s, cod) && !ValoareCampBool(FQuery, u"ExVizualizare"_s);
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
    // An unknown name gives index -1, hence an empty code, which selects none.
    SetCodConfig(FListaCoduri.value(FListaDenumiri.indexOf(denumire)));
}
