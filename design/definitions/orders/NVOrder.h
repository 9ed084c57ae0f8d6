// The order as positions, scripts and reports see it: clients, offer data, tables of the last consumption run, and the
// state that decides what is shown, listed and saved. TComandaCFU implements it.
#pragma once

#include "KSComponents/text/Versiune.h"
#include "design/definitions/Enumerari.h"
#include "design/definitions/orders/DateOferta.h"
#include "design/definitions/orders/DatePozitie.h"
#include "platform/base/ScriptVisible.h"

#include <memory>

class TKSClientDataSet;
class TStringList;

struct TRezultatAccesoriu {
    bool Ok = false;
    QString Mesaj;
};

// The values of an order whose writers do more than store them.
struct TValoriComanda {
    bool FIsReadOnly = false;
    TMotivReadOnly FMotivReadOnly = mroNu;    // the first reason
    bool FswSeFolosesteCodifElemente = false; // elements are named by their codes
    TDateClient FDateClient, FDateClient2;
    TDateOferta FDateOferta;
    QString FValutaBaza;                    // base currency
    QString FTipMontaj, FTipMontaj_Dibluri; // installation and dowel kind of new positions
};

// An order owns its positions and never outlives its engine.
class TNVOrder : public ScriptVisible {
public:
    struct TTermopanPtListareDoc {                        // the one glass to list
        int PozFerUsa = 0, NrUmplutura = 0, NrBucata = 0; // position, filling number, piece
        bool Enabled() const { return PozFerUsa > 0 && NrUmplutura > 0; }
    };

    TNVOrder();
    ~TNVOrder() override;
    TNVOrder(const TNVOrder&) = delete;
    TNVOrder& operator=(const TNVOrder&) = delete;

    bool FSeInchide = false;                                // the order is being destroyed
    TKSVersion FVerFisierCFU;                               // of its file; at first the program's own
    bool FBlocareCalculareConsum = false;                   // no consumption may be calculated
    int FCodCicluProd = -1;                                 // production cycle code
    TTipListaComanda FTipListaLaDeschidere = tlNu;          // list from which it was opened,
    TTipListaComanda FTipListaLaDeschidereLaSalvare = tlNu; // the same as stored in its file
    TTipDeschidereCFU FTipDeschidereCFU = tdcfuComplet;
    bool FEsteInSalvare = false;                 // a save is running
    bool FAscundeFerUsi = false;                 // positions are hidden
    QString FGrupaAccInclusa;                    // the accessory group included; empty: all, "---": none
    bool FSeGenereazaDocumenteAccesoriu = false; // accessory documents are being generated
    TTermopanPtListareDoc FTermopanPtListareDoc;
    int FOrdineVizualizareCom = 0;                  // display order
    QString FExCFU;                                 // export password kept in the file
    TDictionaryStringStringCaseIns FDateTabelSursa; // the row from which it came, by column name
    TDateCreare FDateCreare, FDateCalcConsum;       // creation, last consumption calculation
    // Consumption, consumption per element, cutting dimensions; made by TComandaCFU.
    std::unique_ptr<TKSClientDataSet> FConsum, FConsumElement, FcdsDimDebGen;
    bool FActualizeazaAdresaLivrareDupaEditareClient = true; // editing the client renews the delivery address

    // Returns the values as stored, for file readers and copying: writing them marks nothing.
    TValoriComanda& Stocat() { return FValori; }
    const TValoriComanda& Stocat() const { return FValori; }

    bool IsReadOnly() const;                  // the flag is set, or the file is newer than the program
    void SetIsReadOnly(bool v);               // false also forgets the reason
    void MarcheazaReadOnly(TMotivReadOnly m); // the first reason stays; mroNu counts as mroNespecificat
    TMotivReadOnly MotivReadOnly() const { return FValori.FMotivReadOnly; }

    bool DeschisDinListaDeOferte() const { return FTipListaLaDeschidere == tlOferte; }
    bool EsteOferta() const { return DeschisDinListaDeOferte(); }
    bool DeschisDinListaDeComenzi() const { return FTipListaLaDeschidere == tlComenzi; }
    bool DeschisDinListaDeComenziEx() const { return FTipListaLaDeschidere == tlComenziEx; }
    bool EsteComandaSauComandaEx() const { return DeschisDinListaDeComenzi() || DeschisDinListaDeComenziEx(); } // firm
    bool SuntExcluseToateAccesoriile() const { return FGrupaAccInclusa == u"---"_s; }
    bool EsteInclusDoarOGrupaDeAcc() const { return !FGrupaAccInclusa.isEmpty() && !SuntExcluseToateAccesoriile(); }

    bool swSeFolosesteCodifElemente() const { return FValori.FswSeFolosesteCodifElemente; }
    virtual void SetswSeFolosesteCodifElemente(bool v) = 0;
    const TDateClient& DateClient() const { return FValori.FDateClient; }
    const TDateClient& DateClient2() const { return FValori.FDateClient2; }
    virtual void SetDateClient(const TDateClient& v) = 0;
    virtual void SetDateClient2(const TDateClient& v) = 0;
    const TDateOferta& DateOferta() const { return FValori.FDateOferta; }
    virtual void SetDateOferta(const TDateOferta& v) = 0;
    const QString& ValutaBaza() const { return FValori.FValutaBaza; }
    virtual void SetValutaBaza(const QString& v) = 0;

    virtual int WindowsDoorsTotalQty() = 0;
    virtual QString InternalCode() = 0;
    virtual QString InternalCode2() = 0;
    virtual int NumarProfileCuBolta() = 0;                     // arched profile pieces
    virtual double GlobalValuesValue(const QString& Code) = 0; // a global value, 0 when absent

    // The order's own accessories, for scripts.
    virtual TRezultatAccesoriu AddAccessory(const QString& Code, double Quantity, double Price, const QString& Obs) = 0;
    virtual bool AddOrModifyAccessory(const QString& Code, double Quantity, double Price, const QString& Obs) = 0;
    virtual bool DeleteAccessory(const QString& Code) = 0;

    // Messages of the order and its positions: errors, what forbids saving, reports.
    virtual bool AreMsgErr() = 0;
    virtual QString MsgErrText() = 0;
    virtual TStringList MsgErrStrings() = 0;
    virtual bool AreMsgBlockSave() = 0;
    virtual QString MsgBlockSaveText() = 0;
    virtual bool AreMsgBlockReports() = 0;
    virtual QString MsgBlockReportsText() = 0;

private:
    TValoriComanda FValori;
};

// The order as lower floors name it.
class TCustomComandaCFU : public TNVOrder {
public:
    const QString& TipMontaj() const { return Stocat().FTipMontaj; }
    const QString& TipMontaj_Dibluri() const { return Stocat().FTipMontaj_Dibluri; }
    virtual void SetTipMontaj(const QString& v) = 0;
    virtual void SetTipMontaj_Dibluri(const QString& v) = 0;
};
