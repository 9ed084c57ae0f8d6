// The columns of a data grid as its user left them, kept in the program's INI file, under titles that fit.
#pragma once

#include <QObject>
#include <QStringList>
#include <functional>

class TDBGrid;

// Runs "titluri", which may set titles, then widens the columns that have their default width to fit their titles.
void PuneTitluri(TDBGrid& grid, const std::function<void()>& titluri = {});
// After a change of language: translates the titles, runs "titluri", and widens the columns whose title has changed.
void TraduceTitluri(TDBGrid& grid, const std::function<void()>& titluri = {});

// Belongs to its grid. Widths are bounded by the grid's own, so a hidden grid gets its columns when it is shown.
class TColoanePastrate : public QObject {
public:
    // "pregateste" runs after every restoring and gives the columns their own titles and editors.
    TColoanePastrate(TDBGrid& grid, const QString& sectiune, const QString& fisier, std::function<void()> pregateste);

    void Restaureaza(); // after the dataset was opened; the columns stay as long as its fields are the same
    void Salveaza();    // before it is closed; writes only when the user has changed something
    void LimbaSchimbata();

private:
    bool eventFilter(QObject* obiect, QEvent* eveniment) override;
    QStringList Coloane() const; // names and widths

    TDBGrid& FGrid;
    const QString FSectiune, FFisier;
    const std::function<void()> FPregateste;
    QStringList FCampuri; // for which the columns were made
    QStringList FSalvate; // the columns as last restored or saved
    bool FAmanat = false; // restoring waits until the grid is shown
};
