// The query of the orders that have products in a delivery disposition, in a group of them, in none, or not yet delivered.
// Handhelds and the delivery pages both build it, one year at a time.
#pragma once

#include "production/mobileserver/ModulDate.h"

namespace GestMobSrv {

inline const QString FaraDispozitie = u"NrDispLivrare=0 OR NrDispLivrare IS NULL"_s;
inline const QString NemontatPeFereastra = u"LivrarePeFer='' OR LivrarePeFer IS NULL"_s; // accessories and glass units

// Which products count: by the first of the three that is set, else those that are not delivered.
struct TFiltruOferteLivrare {
    bool FaraDispLivrare = false;
    int NrDispLivrare = 0, Grupa = 0;
    TDateTime DataStart{}; // orders created from this day on; 0: all
    QString Tara{};        // the delivery country begins so
    QString NumeFisier{};  // the order's name contains this
};

// Appends the SELECT of that date's year to the query's text, behind "UNION ALL" when there is text already. Appends nothing
// when the year has no such order.
void AdaugaSQLOferteLivrare(TDataModuleTalvikClient& dm, TSqlQuery& uq, TDateTime dataAn,
                            const TFiltruOferteLivrare& filtru);

QString ConditieDispozitiiGrupa(TDataModuleTalvikClient& dm, int grupa); // on NrDispLivrare; "1=0" for an empty group
void AdaugaConditieSQL(QString& conditii, const QString& conditie);      // "(a) AND (b) AND (c)"
// "IDUnicOferta IN (…)". What is not safe to stand in a statement is appended to the parameters, named after the table.
QString ConditieOferte(const QStringList& oferte, const QString& tabel, QVariantList& parametri);
QString FaraCaractereLike(QString text); // matches only itself in a LIKE with ESCAPE '!'

} // namespace GestMobSrv
