// What the link rules know of the element that is being processed. It is one value: every walk saves it, sets what it
// needs and puts the whole of it back, so walks and script calls nest freely.
#pragma once

#include "design/definitions/parts/OtelDebitare.h"
#include "design/definitions/parts/Profil.h"

#include <QVariant>

class TAccesorii;
class TFereastraUsa;
class TFuncScriptVal;
class TKSClientDataSet;
class TLatura;
class TOchi;
class TPanou;
class TProfilLegatura;
class TProfilSupLatura;
class TStringTreeNode;
struct TAccesoriu;
struct TCitireLegaturi;
struct TImpartLat;

// The catalogue tables in use beside the article table. Walks set prices and colours, the calculations the rest.
struct TTabelePentruLegaturi {
    TKSClientDataSet* cdsPreturi = nullptr;
    TKSClientDataSet *cdsCulori = nullptr, *cdsCuloriInt = nullptr, *cdsCuloriExt = nullptr; // base, inside, outside
    TKSClientDataSet *cdsCuloriPlc = nullptr, *cdsCuloriApl = nullptr;                       // cladding, applied
    TKSClientDataSet *cdsManopera = nullptr, *cdsManoperaMontaj = nullptr; // labour, installation labour
    TKSClientDataSet* cdsCatAdausuri = nullptr;                            // markup categories
};

// All pointers are borrowed and null where the element has no such thing. Lengths are mm.
struct TContextLegaturi {
    int IPoz = 0;    // position of the order
    QString IProdus; // its product text

    TKSClientDataSet* ITable = nullptr;  // where rules look articles up
    TKSClientDataSet* ITable2 = nullptr; // hardware articles or accessory components, searched second
    TTabelePentruLegaturi TabLeg;

    TFereastraUsa* IFereastra = nullptr;
    TPanou* IPanou = nullptr;
    TOchi *IOchi = nullptr, *IOchiBaza = nullptr; // the current opening, the one the walk started from
    TLatura* ILatura = nullptr;
    TImpartLat* IImpartLat = nullptr;      // bar of a shape
    int IIndexBnd = -1;                    // place of the bar in IOchi; -1: the element is no bar
    TProfilLegatura* IPrLeg = nullptr;     // connecting profile of a panel
    TProfilSupLatura* IPrSupLat = nullptr; // additional profile of a side
    TPozitieProfilSDSJ IPozitie = ppNu;

    TProfil IProfil;
    bool IswAreArmaturiOptionale = false; // its row lists steels to choose from
    TArrayOfLegT ILegT1;                  // its T joints

    TAccesorii* IAccesorii = nullptr;
    int IIndexAcc = -1;
    TAccesoriu* IPAcc = nullptr;

    bool swCuMontaj = false;  // the position, or the accessory itself, is sold with installation
    QVariant FswLivrarePeFer; // the element is delivered mounted on the window; Null: nothing says so

    double ILungProfilBaza = 0;                     // of the profile the walk started from
    double ILungime = 0;                            // current length
    double ILungimeO = 0, ILungimeOtelPtScript = 0; // of the steel: for rules, for user functions
    double IPerimetru = 0;                          // of the window, or of the panel's installation
    double IWidthGeam = 0, IHeightGeam = 0;         // glass
    int INrFerestreInPanou = 0;                     // windows in one piece of the panel
    double ICant = 0, INrBuc = 0;                   // quantity multiplier and piece count of the element

    const TCitireLegaturi* ICitire = nullptr; // link texts are only read, for this; null: their rules run

    QString IApelant;      // names the element; first part of every message
    QString ICodApelant;   // code of the calling article
    QString ILinieFunctie; // the running line
    QString IFunctie;      // the same for messages; " -> rule" follows when a user function calls a rule
    QString INumeFunctie;  // the running rule or user function, as the line spells it
    TStringTreeNode *INod = nullptr, *INodWarn = nullptr; // collect errors and warnings; null: dropped

    TFuncScriptVal* IFuncScriptVal = nullptr; // what user functions see as "Val"; never null in a link engine
    bool IValoriDeCompletat = false;          // it has not been filled for this element yet
};
