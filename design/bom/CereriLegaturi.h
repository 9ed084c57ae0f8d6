// What callers hand to the link engine and get back: link texts to walk, articles to add, elements whose steels or cut
// pieces they want. Pointers are borrowed for the call; lengths are mm.
#pragma once

#include "KSComponents/text/TexteFunctii.h"
#include "design/bom/ContextLegaturi.h"
#include "design/definitions/parts/LocAccesoriu.h"

#include <functional>

// ---- Walks ----

// A link text with its place in the order and the nodes for its messages.
struct TTextLegaturi {
    QString Legaturi{};
    int Poz = 0;
    QString Produs{};
    QString CodApelant{}; // the article whose text it is; not for installation, drainage, joints and options
    QString Apelant{};    // first part of every message
    TStringTreeNode *Nod = nullptr, *NodWarn = nullptr;
};

// The profile piece whose link text runs or is read.
struct TProfilDeLegat {
    TKSClientDataSet *Table = nullptr, *TablePreturi = nullptr, *TableCulori = nullptr;
    TOchi* Ochi = nullptr;
    TPanou* Panou = nullptr; // counts only without an opening
    int NrTeu = -1;          // place of the bar in the opening
    TPozitieProfilSDSJ Pozitie = ppNu;
    const TProfil* Profil = nullptr; // null: an empty one
    TLatura* Latura = nullptr;
    TImpartLat* ImpartLat = nullptr;
    TProfilLegatura* PrLegatura = nullptr;
    TProfilSupLatura* PrSupLat = nullptr;
    double LungProfilBaza = 0, Lungime = 0, LungimeO = 0;
    double NrBuc = 1;
    TLocAccesoriu Acc{};
    bool swAreArmaturiOptionale = false;
};

// The hardware article whose link text runs.
struct TFeronerieDeLegat {
    TKSClientDataSet *Table = nullptr, *TablePret = nullptr; // the series' profiles and their prices
    TKSClientDataSet* Table2 = nullptr;                      // the article's own table: hardware or components
    TOchi* Ochi = nullptr;
    TPozitieProfilSDSJ PozitiePr = ppNu;
    TLocAccesoriu Acc{};
    double Cant = 1, NrBuc = 1;
};

// The glazing bar whose link text runs.
struct TSprosDeLegat {
    TKSClientDataSet *Table = nullptr, *TableCulori = nullptr;
    TOchi* Ochi = nullptr;
    const TProfil* Profil = nullptr; // null: an empty one
    double Lungime = 0;
    double Cant = 1, NrBuc = 1;
};

// The accessory whose link text runs or is read for cut pieces. REQUIRES PAcc.
struct TAccesoriuDeLegat {
    TKSClientDataSet *Table = nullptr, *Table2 = nullptr;
    TKSClientDataSet *TableCulori = nullptr, *TableCuloriInt = nullptr, *TableCuloriExt = nullptr;
    TLocAccesoriu Acc{};
    TAccesoriu* PAcc = nullptr;
    double Cant = 1, NrBuc = 1;
};

// ---- The article adder ----

// One article on its way into the consumption.
struct TArticolConsum {
    int Pozitie = 0;
    QString Produs{};
    QString Cod{}; // without colour code
    QString Culoare{}, CodCuloare{};
    QString Denumire{}, UM{};
    double Cantitate = 0; // with its loss, for all pieces of the element; below -1e50: nothing is added
    double NrBuc = 0;
    double Pierdere = 0; // percent
    double PretCuTaxe = 0;
    QString Valuta{};
    TKSClientDataSet* TabelOrigine = nullptr;     // on the article's row
    TKSClientDataSet* TabelPretOrigine = nullptr; // on its price row; null: TabelOrigine
    TKSClientDataSet *TabelCulOrigine = nullptr, *TabelCulAplOrigine = nullptr;
    const TProfil* AProfil = nullptr; // of a profile article
    bool DubleazaArticol = false;     // another name or price gets a row of its own
    QString CantStr{}, CantStrEngleza{};
    QString CodSimplu{};      // key of the loss tables; empty: Cod
    QString CodInitial{};     // before any substitution; empty: the final code
    double MinuteNormare = 0; // labour per unit; 0: the catalogue's, below 0: none
    double SuprafataVopsire = 0;
    int X = 0, Y = 0;           // of a cut piece
    int AGramajPrestabilit = 0; // grams per unit; from 1 on it replaces the catalogue's
};

// ---- Steels and cut pieces ----

// The profile whose steel codes are listed, for one piece of it.
struct TCerereCoduriOtel {
    TProfilDeLegat Element{}; // REQUIRES Profil, and Table on its row
    QString FunctiiDXFParinte{};
    bool swCuOtelAles = false; // also the steel chosen for the profile
};

// The element whose link text is read for the profiles that it derives.
struct TCerereProfileDerivate {
    TKSClientDataSet* TableFunctii = nullptr; // on the row whose text is read
    TProfilDeLegat Element{};
    TFereastraUsa* Fer = nullptr; // counts only without an opening
    QVariant LivrarePeFer{};      // of an element that is neither a connecting nor an additional profile
    TArrayOfLegT LegT1{};
    double GlassWidth = 0, GlassHeight = 0;
    TStringTreeNode *Nod = nullptr, *NodWarn = nullptr;
};

// What user functions add to cut pieces and steels.
struct TPieseDinScript {
    TArrayOfTProfilLung Profile;
    std::vector<double> AjustareLungimeOtel; // of a steel function: one for each piece
};

// What the reader of a link text wants from it. Conditions, "UseTable" and the users' conditions decide as in a walk; what
// they let through is handed over in place of running it.
struct TCitireLegaturi {
    TTipApelFunctieScript Tip;                           // Debitare or Otel: the user functions that give pieces
    std::function<void(const TApelFunctie&)> Regula;     // takes the call of a rule
    std::function<void(const TPieseDinScript&)> Piese{}; // takes what a user function gave; none: they don't run
};

// A cut piece that an accessory's link text derives.
struct TAccesoriuDebitare {
    QString Cod, Den, SerieProfile, Obs, NrOchi;
    double Lung = 0;
    int NrBuc = 0;
    QString Pozitie;
    double U1 = 90, U2 = 90, C_Total = 0;
    QString Culoare, CodCuloare, CategorieCuloare;
    TTipAjustareConsum OptiPtConsum = tacNu;
    bool LivrarePeFer = false;
    TKSClientDataSet* TableOrig = nullptr; // holds the article
    bool InWeldedFrame = false;
};

// The T, cross and end pieces of a glazing bar.
struct TCoduriPieseSpros {
    QString CodTeu, CodCruce, CodCapat;
};

// What the users' supply-term function may change.
struct TAprovizionare {
    int TermenAprovizionare = 0; // days
    double MinOrderQty = 0;
    TTipAjustareConsum OptiPtConsum = tacNu;
};
