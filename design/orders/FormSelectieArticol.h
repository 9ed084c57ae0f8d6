// The dialog in which a user picks the catalogue article that replaces a missing one. A host with a user interface
// supplies it through the model context (GetFormSelectieArticol).
#pragma once

#include <QString>
#include <vector>

class TDataSet;

struct TCerereSelectieArticol {
    struct TColoana {
        QString Camp;
        int Latime; // pixels
    };
    QString Titlu{}, Text{};
    QString Indemn{}; // what the user is asked to do; empty: the dialog's own words
    std::vector<TColoana> Coloane{};
};

class IFormSelectieArticol {
public:
    virtual ~IFormSelectieArticol() = default;

    // Shows the rows of the table's view. Returns whether the user confirmed; the table then stands on his choice.
    virtual bool Executa(const TCerereSelectieArticol& Cerere, TDataSet& Date) = 0;
};
