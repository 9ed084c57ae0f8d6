// The selected element of an order as plain properties, for a property grid: the frame that holds the seven property objects,
// their catalogue and their message scope, and the optional hardware of many openings at once.
#pragma once

#include "containers/TraducereDate.h"
#include "design/definitions/parts/OptionaleFer.h"

#include <functional>
#include <memory>
#include <optional>

class TBazaDateCDS;
class TComandaCFU;
class TFereastraUsa;
class TFunctiiNV;
class TNVEngine;
class TNVTrsStringsV2;
class TNVUndoRedo;
class TOchi;
class TProprietatiBandou;
class TProprietatiFereastra;
class TProprietatiObiect;
class TProprietatiOchi;
class TProprietatiOferta;
class TProprietatiPanou;
class TProprietatiPrLeg;
class TRama;
class TStringTreeNode;
class TVariabile_DefOchiuri;
class TVariabile_NV;

using TOchiuri = std::vector<TOchi*>;

struct TOptFerLotCereri { // the same requests for several openings
    TOchiuri Ochiuri;
    std::vector<TOptFerCerereGrupa> Cereri;
};
struct TOptionaleFerComune : TCatalogOptionaleFer { // what any of several openings offers
    QString Comune;                                 // the codes that all have chosen alike, one a line
    QStringList GrupeDiferite;                      // the groups in which they differ
};
struct TGrupeFaraButon {
    QStringList Coduri;
    bool swCuButoane = false; // there are also groups with a change button
};
struct TOchiuriButonSchimbare { // how a change button serves each opening
    TOchiuri Rutate;            // through optional hardware, of these groups
    QStringList Grupe;
    TOchiuri Ramase;  // by replacing the article in its set
    TOchiuri Blocate; // not at all: the hardware of its series may not be edited
};

// The engine owns one. The property objects never own what they show, and most changes replace a window: the object that made
// the change follows, all others must be bound again. Messages stay in the engine's two trees for the caller to show.
class TProprietati {
public:
    explicit TProprietati(TNVEngine* engine);
    ~TProprietati();

    TProprietatiOferta& PropOf() const { return *FPropOf; }      // the order
    TProprietatiObiect& PropObj() const { return *FPropObj; }    // any position
    TProprietatiFereastra& PropFer() const { return *FPropFer; } // a window or door
    TProprietatiOchi& PropOchi() const { return *FPropOchi; }    // an opening
    TProprietatiBandou& PropBnd() const { return *FPropBnd; }    // the selected bar of a window
    TProprietatiPanou& PropPanou() const { return *FPropPanou; } // a panel
    TProprietatiPrLeg& PropPrLeg() const { return *FPropPrLeg; } // a connecting profile

    // ---- For the property objects ----
    TNVEngine& FNVEng;
    TNVTrsStringsV2& RS() const;
    TFunctiiNV& FunctiiNV() const;
    TVariabile_NV& VarNV() const;
    TVariabile_DefOchiuri& VarDefO() const;
    TNVUndoRedo& UndoRedo() const;
    TBazaDateCDS& Catalog(const QString& serie); // its own, on that series. REQUIRES an engine with a catalogue.
    QString TraduceDate(TCategorieTraducereBazaDate iCodGr, const QString& sText) const;
    QString TraduceDateInvers(TCategorieTraducereBazaDate iCodGr, const QString& sTextTradus) const;
    QString PrimaSubSerie(const QString& serie) const; // empty when it has none

    // Empties both message trees and gives each a node with that title; the end removes a node that got no message.
    void IncepeMesaje(const QString& Titlu);
    void TerminaMesaje();
    TStringTreeNode *FNod = nullptr, *FNodWarn = nullptr; // errors, warnings; null outside a scope

    // Refused values. All REQUIRE a message scope, which gets the reason.
    void Refuza(const QString& ce, double valoare); // "ce" names the property
    // Return false for a name that the catalogue lacks; an empty one stands for none.
    bool ExistaMontajul(const QString& v, const QString& serie);
    bool ExistaCuloareaFeroneriei(const QString& v, const QString& serie);
    bool ExistaGrupaFeronerie(const QString& v, const QString& serie, const QString& subSerie);
    void PuneManerul(TRama* rama, int v); // height above the window's bottom; null: there is no handle

    // ---- Optional hardware (ProprietatiOptionale.cpp). swFaraButoane: only groups that no change button serves count. ----
    // Returns the groups and values that suit the opening's set; nothing when no group does.
    std::optional<TCatalogOptionaleFer> CompleteazaOptionaleFerOchi(TOchi* O);
    bool OptionaleFerDepindDeCanat(TOchi* O, bool AswActivNou); // the leaf would show other groups in that role
    TOchiuri OchiuriCuOptionaleFer(TFereastraUsa& AFerUsa, bool swFaraButoane);
    TOchiuri OchiuriCuOptionaleFer(TComandaCFU& ACFU, const QString& ASerie, bool swFaraButoane);
    QStringList SeriiCuOptionaleFer(TComandaCFU& ACFU, bool swFaraButoane);
    bool AreOptionaleFer(TComandaCFU& ACFU, bool swFaraButoane);
    TGrupeFaraButon GrupeFaraButonSchimbare(const TOchiuri& AOchiuri);
    std::optional<TOptionaleFerComune> CompleteazaOptionaleFerBulk(const TOchiuri& AOchiuri); // of one series
    // Returns how many openings changed. Windows may be replaced. After an exception, and with ASnapshotUndo, the window that
    // failed is as it was; those before it keep their changes.
    int AplicaCereriOptionaleFer(const TOchiuri& AOchiuri, const std::vector<TOptFerCerereGrupa>& ACereri,
                                 bool ASnapshotUndo, const std::function<void(TOchi&)>& AInainteDeAplicare = {});
    static int NrOchiuriCuModificariManuale(const TOchiuri& AOchiuri); // whose sets were edited by hand
    static TOchiuri OchiuriComenzii(TComandaCFU& ACFU);                // those with a sash

    // ---- The change buttons of the article types "Maner", "BalamaUsa", "Broasca" and "Butuc" ----
    QStringList GrupeButonSchimbareOchi(TOchi* O,
                                        const QString& ATipArticol); // the groups that the button offers there
    TOchiuriButonSchimbare ImparteOchiuriButonSchimbare(const TOchiuri& AOchiuri, const QString& ATipArticol);
    bool AreButonSchimbareFer(TFereastraUsa& AFerUsa, const QString& ATipArticol);
    bool AreButonSchimbareFer(TComandaCFU& ACFU, const QString& ATipArticol);
    // Returns the sum of the openings' answers.
    static double SchimbaArticolFeronerieInOchiuri(const TOchiuri& AOchiuri, const QString& ACodV,
                                                   const QString& ACodN);
    // Replaces the article in ARamase and applies the batches. Returns how many openings the batches changed.
    int AplicaButonSchimbareFer(const QString& ATipArticol, const TOchiuri& ARamase, const QString& ACodV,
                                const QString& ACodN, const std::vector<TOptFerLotCereri>& ALoturi, bool ASnapshotUndo,
                                const QString& AObsUndo);

private:
    TCatalogOptionaleFer OptionaleleSeriei(const QString& serie);
    std::optional<TCatalogOptionaleFer> OptionaleFerOchiPeCanat(TOchi* O);
    bool AplicaCereriInOchi(TOchi& ochi, std::vector<TOptFerCerereGrupa> cereri,
                            const std::function<void(TOchi&)>& inainte);

    std::unique_ptr<TProprietatiOferta> FPropOf;
    std::unique_ptr<TProprietatiObiect> FPropObj;
    std::unique_ptr<TProprietatiFereastra> FPropFer;
    std::unique_ptr<TProprietatiOchi> FPropOchi;
    std::unique_ptr<TProprietatiBandou> FPropBnd;
    std::unique_ptr<TProprietatiPanou> FPropPanou;
    std::unique_ptr<TProprietatiPrLeg> FPropPrLeg;
    std::unique_ptr<TBazaDateCDS> FTab; // null without a catalogue
};
