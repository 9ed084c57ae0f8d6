// The arguments and results of the function library's routines on offers, orders and the pieces cut for them.
// Pointers are borrowed.
#pragma once

#include "design/definitions/Enumerari.h"

#include <QString>
#include <functional>
#include <vector>

class TAccesorii;
class TComandaCFU;
class TDataSet;
class TFereastraUsa;
class TLatura;
class TOchi;
class TPanou;
class TProfilLegatura;
class TProfilSupLatura;
class TRama;
struct TImpartLat;
struct TProfil;

enum TTipCampMarcatOferte { tcmoComandaFerma, tcmoAprobatTehnic, tcmoTrecutInProductie }; // the marks of an offer

struct TDateNumeFisier { // what the name of a saved order may be made of
    QString CreatDe{}, Nume{}, Nume2{}, Nume3{}, CodIntern{}, CodIntern2{}, CodIntern3{}, Dealer{}, CategorieClient{};
    int NrOferta = 0, CodUnicOferta = 0, CodUnic = 0;
};

struct TOfertaDublata {
    QString IDUnicOferta;
    int An = 0; // of its offers table
};

// ---- Passing into production, splitting ----

struct TOptiuniTrecereInProductie {
    QStringList* ListaMesaje = nullptr;             // takes the messages; null: the engine shows them
    std::function<void(bool)> AfiseazaMesajeTree{}; // shows the messages of the consumption run
    // Exports the consumption when the settings ask for it: the order's own table, or the summed one.
    std::function<void(const QString& denFisier, TDataSet& consum, TComandaCFU& cfu, bool totalPerComanda,
                       bool formatExcel)>
        ExportaConsum{};
};

// Returns the elements, out of the order's element list, that go into the new order.
using TProcImpartireElementeComanda = std::function<QString(TComandaCFU& cfu, const QString& elementeOrig)>;

enum TRefuzImpartire {
    riDeschisa = -2,             // another user has the order open
    riFaraRand = -3,             // no order has that code
    riFisierNedeschis = -4,      // its file cannot be opened
    riListaAccGresita = -5,      // of an order of one accessory group: a list is not the group and its numbers,
    riAccesoriiNeschimbate = -6, // or what stays equals what was chosen
    riNimicAles = -7,            // none of the chosen elements is the order's
    riNimicRamas = -8,           // nothing would stay, or everything
    riSalvareRefuzata = -9       // one of the two orders may not be saved
};
struct TImpartireComanda {
    int CodUnic = -1;   // of the new order; negative: a TRefuzImpartire
    QString ElmV, ElmN; // the element lists of the old and of the new order
};

// ---- The parts of orders ----

struct TListeElemente {
    std::vector<TFereastraUsa*> FerUsi; // with the members of panels
    std::vector<TProfilLegatura*> Leg;
    std::vector<TProfilSupLatura*> PrSupPanou;
    std::vector<TAccesorii*> AccPanouri, AccCom; // of panels, and of windows that are not in FerUsi; of orders
    std::vector<TPanou*> Panouri;
};

struct TLocFerUsa { // where a cut piece belongs
    TPanou* Panou = nullptr;
    TFereastraUsa* FerUsa = nullptr;
    TRama* Rama = nullptr;
};

struct TBandouIdentificat {                                      // a mullion or transom in its window
    TOchi* OchiBnd = nullptr;                                    // the opening that it divides
    TOchi *OchiStBnd = nullptr, *OchiDrBnd = nullptr;            // left of it or above; right of it or below
    int IndexBandou = -1;                                        // among the bars of that opening
    TImpartire TipImpBandou = imNU;                              // imNU: slanted
    TLatura *LaturaBandou = nullptr, *LaturaBandouBnd = nullptr; // the bar as a side of those two openings
    TImpartLat* ImpartLatNereg = nullptr;
    TProfil* ProfilBandou = nullptr;
    TProfil *PrTocPrindere1 = nullptr, *PrTocPrindere2 = nullptr; // on which it ends: top or right, bottom or left
};
