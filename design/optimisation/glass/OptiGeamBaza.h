// What a glass optimisation works on and produces, by glass type: pieces, settings, the sheets used with their cutting
// trees; and the result as tables, as stored bytes and as a drawing. Sizes are whole mm, areas mm² unless a name says "MP".
//
// The records share their names with those of the bar optimiser, so they have a namespace.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "platform/base/Exception.h"
#include "platform/base/Font.h"

#include <QStringList>
#include <memory>
#include <vector>

class QPainter;
class TKSGraphicsGlobal;

// The first three are stored by number.
enum TSursaGeam { // where a glass type stands in the catalogue
    sgStraturi,   // a layer of a glass unit: fillings, by code
    sgTermopan,   // a whole glass unit: filling types, by name
    sgCompAcc     // a component of an accessory, by code
};
enum TDirTaiere { dtORIZ, dtVERT };
enum TDirPrimaTaietura { ptIndiferent, ptOrizontal, ptVertical }; // what the first cut of a sheet must be
enum TTipAfisIdentificare {                                       // the texts on a drawn piece
    taiNumeComDesc1Desc2,
    taiNrCrtFata,
    taiNumeComDesc1NrCrtFata,
    taiNumeCom_Desc1_Desc2_NrCrtFata
};

// A stored optimisation that is cut short, contradicts itself or has an unknown version.
class EOptimizareDeteriorata : public Exception {
public:
    using Exception::Exception;
};

namespace MesajeOptiGeam {
inline const QString Rest = u"Rest"_s, Coala = u"Coala"_s, NrCoala = u"Nr. coala: "_s, NrRest = u"Nr. rest: "_s,
                     CodRest = u"Cod rest: "_s, VersiuneNecunoscuta = u"Versiune de optimizare neconoscuta!"_s,
                     Solutii = u"Solutii in %d ms.:"_s, FaraColi = u"Nu mai exista coli in stoc!"_s,
                     GeamPreaMare = u"Geam %s depaseste dimensiunea colilor si este eliminat din optimizare!"_s;
}

inline QString FisierINIListareOpti; // holds the fonts of the drawing; empty: the defaults

// Whether a leftover rectangle is too small to keep.
inline bool EsteDeseu(int AruncaXsauY, int AruncaXsiY, int X, int Y) {
    return X < AruncaXsauY || Y < AruncaXsauY || (X < AruncaXsiY && Y < AruncaXsiY);
}

namespace Geamuri {

struct TDeOptimizat { // one piece to cut
    int X = 0, Y = 0;
    QString NumeCom{}, Descriere{}, Descriere2{}; // order, place in it
    QString DenTermopan{}, FormaNereg{}, NrComanda{};
    bool swFolosit = false;
    int NrCrt = 0; // number of its glass unit
    QChar Fata{};  // letter of its layer in that unit
    int CodCicluProd = 0;
    QString CodBare{}, CodDist1{}, CodDist2{}, CodGeam1{}, CodGeam2{}, CodGeam3{}, ObsOchi{};

    bool operator==(const TDeOptimizat&) const = default;
};
using ArrayOfTDeOptimizat = std::vector<TDeOptimizat>;

// A rectangle of a sheet. Two edge-to-edge cuts free a piece in its lower left corner and leave Rest1, beyond the first cut,
// and Rest2, beyond the second; either may have a side of 0 or less. A rectangle without a piece has no children.
struct TPasTaiere {
    int X = 0, Y = 0;
    int CodRest = 0; // of the remnant that it becomes; -1: reusable, not yet in stock
    std::unique_ptr<TDeOptimizat> Geam;
    bool Rotit = false;
    TDirTaiere PrimaTaiere = dtORIZ;
    std::unique_ptr<TPasTaiere> Rest1, Rest2;
    int NrPas = 0;

    // The piece's extents as it lies. REQUIRES a piece.
    int XGeam() const { return Rotit ? Geam->Y : Geam->X; }
    int YGeam() const { return Rotit ? Geam->X : Geam->Y; }
};

// Calls "vizita" for a node, then for the nodes of Rest1, then for those of Rest2.
template <class TPas, class TVizita>
void PentruFiecarePas(TPas* pas, const TVizita& vizita) {
    if (!pas) return;
    vizita(*pas);
    PentruFiecarePas<TPas>(pas->Rest1.get(), vizita);
    PentruFiecarePas<TPas>(pas->Rest2.get(), vizita);
}

struct TOptimizat { // a sheet or stock remnant that is cut
    int X = 0, Y = 0;
    int CodRest = 0;    // of a remnant
    bool Coala = false; // a whole sheet
    QString CodCoala{};
    std::unique_ptr<TPasTaiere> PasTaiere{};
};
using TListaOptimizata = std::vector<TOptimizat>;

struct TSetariProfile {                  // of one glass type
    int RefolosireResturi = 0;           // 0 to 10: how readily remnants are used
    int AruncaXsauY = 0, AruncaXsiY = 0; // see EsteDeseu
    int LatMinTaiere = 0;                // narrowest strip that can be broken off
    double GrosimeDisc = 0;              // width of a cut
    bool Rotire = false;                 // pieces may be turned
    bool SlefuireLowE = false;
    TDirPrimaTaietura DirPrimaTaietura = ptIndiferent;

    // Whether a leftover of this size is worth keeping.
    bool EsteCapat(int X, int Y) const { return X > 0 && Y > 0 && !EsteDeseu(AruncaXsauY, AruncaXsiY, X, Y); }
    bool EsteCapat(const TPasTaiere& pas) const { return !pas.Geam && EsteCapat(pas.X, pas.Y); }
};

struct TCoala { // a sheet format in stock
    int X = 0, Y = 0, NrBuc = 0;
    QString CodCoala{};
};
using TArrayOfTCoala = std::vector<TCoala>;

struct TRest { // a remnant in stock
    int X = 0, Y = 0, CodRest = 0, Vechime = 0, NrBuc = 0;
};
using TArrayOfTRest = std::vector<TRest>;

using TListaSupCapeti = std::vector<qint64>; // areas of offcuts, largest first

struct TGeamOpti { // one glass type with its pieces and its result
    TSursaGeam SursaGeam = sgStraturi;
    QString Cod, Denumire;
    double Grosime = 0;
    int StocColi = 0, StocCapeti = 0, ColiRamase = 0;
    TSetariProfile Setari;
    ArrayOfTDeOptimizat ListaInit;  // as they were added
    ArrayOfTDeOptimizat DeOptiInit; // in the order in which the optimiser tries them
    TListaOptimizata Opti;          // in cutting order
    // Of the result: waste and offcuts in per cent, remnants used and left, sheets, number and length of the cuts.
    double vPierdere = 0, vCapeti = 0;
    int vNrCapetiIn = 0, vNrCapetiOut = 0, vNrColiIn = 0, vMetoda = 0, vNrTai = 0, vLungTai = 0;
    TListaSupCapeti vListaSupCapeti;
    double vSupCapeti = 0;
    TArrayOfTCoala ListaColiIn; // the formats that were on offer
    int NrOpti = 0;
    TDateTime DataOpti;

    // The new piece is good until ListaInit changes again.
    TDeOptimizat& AdaugaGeamLaListaInit(const QString& ANumeCom, const QString& ADescriere, int ANrCrt, int X, int Y);
    double SupTotalIntratMP() const; // of all sheets and remnants cut, m²
    void AnuleazaStatisticile();     // waste, offcuts and the counts of sheets and remnants become 0
};
using ArrayOfTListaGeamuri = std::vector<TGeamOpti>;

// Used by one thread at a time.
class TOptiGeamBaza {
public:
    TOptiGeamBaza();

    ArrayOfTListaGeamuri ListaGeamuri;
    // One row for each sheet or remnant cut, glass unit, piece, reusable offcut.
    TKSClientDataSet cdsOptiGeam, cdsListaTermopane, cdsListaGeamuri, cdsListaCapeti;
    bool swAfiseazaCoord = false, swAfiseazaDim = false; // the drawing shows positions of cuts, sizes of pieces

    // Adds a piece to the glass type of that code, which is made when it is new.
    TDeOptimizat& AdaugaGeamLaListaInit(const QString& Cod, const QString& Den, const QString& NumeCom,
                                        const QString& Descriere, int ANrCrt, int X, int Y, TSursaGeam ASursaGeam);
    void FreeListaGeamuri() { ListaGeamuri.clear(); }
    void FreeListaGeamuriOpti(int Pozitie); // drops the result of one type; nothing for a position outside the list
    void ClearAll();                        // types, tables and numbers

    // ---- Tables (OptiGeamTabele.cpp) ----

    void CreazaTabelToateOptimizarile(bool bAfiseazaCoord, bool bAfiseazaDim);
    // Fills cdsOptiGeam from one type and empties the other tables.
    void CreazaTabelOptimizare(int IndexLista, bool bAfiseazaCoord, bool bAfiseazaDim);
    QString ListaNumereOpti() const { return FListaNumereOpti.join(u','); } // one for each type in the tables

    // ---- Stored results (OptiGeamFormat.cpp). Readers throw EOptimizareDeteriorata; the loaders then leave no types. ----

    static QByteArray WriteOptimizare(TGeamOpti& Geam);               // renumbers the nodes
    static bool ReadOptimizare(const QByteArray& S, TGeamOpti& Geam); // false for no bytes
    // Replace all glass types. False when a stream was empty.
    bool IncarcaListaOptimizari(const std::vector<QByteArray>& ALista);
    bool IncarcaOptimizareaDinTabel(const TDataSet& DataSet); // from the field "Opti" of the current row

    // ---- Drawing (OptiGeamDesen.cpp) ----

    // Draws the cutting plan of one sheet from the painter's origin. REQUIRES valid indexes.
    void Tipareste(int IndiceCod, int IndiceCoala, TKSGraphicsGlobal& ADSGraphicsGlobal, QPainter& Suprafata, int DPI,
                   double Scara, TTipAfisIdentificare TipAfisIdentificare);

private:
    void CreeazaTabelele();
    void GolesteTabelele();
    void ScrieColile(int indice);
    void ScriePiesa(const TDeOptimizat& piesa);
    void ScrieCapetele(int indice);
    void SeteazaFonturiListare(const QPainter& Suprafata, int DPI);

    QStringList FListaNumereOpti;
    TFont FFontDim, FFontDesc; // of sizes and positions; of the texts on pieces and remnants
    bool FFontDimRotit90 = false;
};

} // namespace Geamuri

using Geamuri::TOptiGeamBaza;

// The one into which listings load an order's results. Each thread has its own.
TOptiGeamBaza& OptiGeamBazaGlobal();
