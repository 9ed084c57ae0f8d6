// What reaches the program's window from below: progress texts and captions. The main window fills the hooks at program
// start; a program without a window leaves them empty.
#pragma once

#include <QString>
#include <QStringList>
#include <functional>

struct TLegaturiProces { // every member may stay empty
    std::function<void(const QString&)> RaporteazaProgres;
    std::function<void()> AscundeProgres;
    std::function<QString(const QString&)> TraduceNumeCamp, TraduceTextGeneral, NumeCampDinTitlu;
};
TLegaturiProces& LegaturiProces();

void RaporteazaProgres(const QString& text);
void AscundeProgres();

// Without a hook the argument itself.
QString TraduceNumeCamp(const QString& numeCamp); // field name -> caption
QString TraduceTextGeneral(const QString& text);
QString NumeCampDinTitlu(const QString& titlu); // caption -> field name

// The program was started with "-TestHeadless" or "/TestHeadless": it keeps its hands off settings and catalogue files.
bool TestHeadless();
bool AreComutator(const QStringList& argumente, const QString& nume); // that switch, in any letter case
