// The rows of a sash's hardware set as the cutting calculation reads them, and what it asks of them.
#pragma once

#include <QStringList>
#include <vector>

class TDataSet;

// A copy of one row, so that a walk is not disturbed by others who move the table.
struct TRandFeronerie {
    QString Cod, Denumire, TipArticol, UM;
    double Cantitate = 0, CantitateInit = 0; // now, as placed
    bool CanatInactiv = false;               // of the inactive leaf
    bool AfisCotaInDeb = false;              // its position is shown on the cutting list
    bool PeToc = false;                      // mounted on the frame or bar beside the sash
    QString Latura, Referinta, PozProfilRO;  // its side and the side from which it is measured; the profile's position
    double PunctX = 0, PunctY = 0;           // in the window
    double LungDinDesen = 0;                 // as drawn
    double X1DirCeasPeFalt = 0;              // its start, clockwise along the rebate
    bool InversCeasului = false;             // it runs counter-clockwise from there
    QString BlocList, CoduriBlocatori;       // its blockers: "code,side,X,Y;..."; their codes, one a line
};

// Returns the rows in the table's order; none for a table that is null or closed. The table keeps its row.
std::vector<TRandFeronerie> RanduriFeronerie(TDataSet* SetFer);

// The pins on an espagnolette rod, one a line: distances from its start; codes and names.
struct TPiniPeTija {
    QString Cote, Piese;
};
// Tija is one of the rows of Set. Empty for another kind of article.
TPiniPeTija PozitiiPiniPeTija(const TRandFeronerie& Tija, const std::vector<TRandFeronerie>& Set);

// Returns the code of the leaf's first bottom hinge in use, one of Coduri; empty when it has none.
QString CautaCodBalamaJosCcv(TDataSet* SetFer, bool Inactiv, const QStringList& Coduri);
