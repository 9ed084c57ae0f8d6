// The pieces from which the library builds its filters on catalogue tables. Values are quoted here, so a name with an
// apostrophe stays a name.
#pragma once

#include <QStringList>
#include <functional>

class TDataSet;
class TStringList;

void Filtreaza(TDataSet& tabel, const QString& filtru); // sets the filter and switches it on
// Runs the moves with the table's AfterScroll and controls silent, then calls AfterScroll once.
void CaOSinguraMiscare(TDataSet& tabel, const std::function<void()>& miscari);

QString ConditieEgal(const QString& camp, const QString& valoare);  // "Camp='valoare'"
QString ConditieIN(const QString& camp, const QStringList& valori); // "Camp IN ('a','b')". REQUIRES a value.
QString ConditieCategorieCuloare(const QString& categorie);         // rows of that colour category or of none
QString ConditieIntExt(bool deschidereExterior);                    // profiles that may be built to open that way

struct TCodSiVarianta {
    QString Cod, Varianta;
    bool AreVarianta = false;
};
TCodSiVarianta CodSiVarianta(const QString& linie); // of "code" or "code,variant", both trimmed
// Stands on that variant of the code, or on its first row when no variant is named.
bool CautaProfil(TDataSet& profile, const TCodSiVarianta& profil);

// The lines "steel code>drawing function" of a profile, as names and values; an empty one stands for no steel.
TStringList ListaArmaturi(const QString& text);
