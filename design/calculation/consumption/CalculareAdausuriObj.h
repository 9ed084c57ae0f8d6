// The price formation of a position, an accessory list or one accessory: chooses the markup text that applies, puts the
// input variables in front of it, evaluates it and stores the resulting variables.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/orders/Variabila.h"

#include <QHash>

class TAccesorii;
class TComandaCFU;
class TNVEngine;
class TObjComanda;
class TStringTreeNode;
struct TAccesoriu;

// Lives for one consumption run. An error in a text is shown through the engine, is added under the node
// and leaves no variables.
class TCalculareAdausuriObj {
public:
    explicit TCalculareAdausuriObj(TNVEngine* NVEngine) : FNVEng(NVEngine) {}

    TStringTreeNode* FNodTree = nullptr; // takes the messages; may be null

    struct TRezultat {
        TArrayOfTVariabila Variabile;
        QString ErrMsg; // empty without an error
    };
    // Compute the variables from the object's prices per category. REQUIRE that the object belongs to an order.
    TRezultat CalculeazaSiIntoarceVariabile(TObjComanda& Obj);
    TRezultat CalculeazaSiIntoarceVariabile(TAccesorii& Accesorii);
    // The same, and store them. A panel then adds those of its members, which must have been computed before.
    void Calculeaza(TObjComanda& Obj);
    void Calculeaza(TAccesorii& Accesorii);

    // Computes the variables of an accessory by its pricing code; none without a code. The consumption takes the
    // accessory's price from them (TAccesoriu::PretDinAdausuri), and reports can print them (columns "Var_...").
    // PretCategorii: by category code, in the engine's base currency.
    void CalculeazaPerAcc(TAccesoriu& PAcc, const QHash<QString, double>& PretCategorii, TComandaCFU& ACom,
                          double ProcentMontaj, double ProcentPierdere, double PretTotal);

private:
    void Pregateste(TComandaCFU* Comanda);
    // Articol: what the message under the node names, where the node does not.
    TRezultat Evalueaza(const QString& Text, const QString& SubSerie, const QString& Articol = {},
                        bool DivizorZeroDaZero = false);
    void AdaugaMesaj(const QString& Text);

    // The lines of the input variables. Obj is null for an accessory list.
    QString VariabileDeIntrare(TDataSet& PretPerCat, TObjComanda* Obj);
    QString VariabileCategorii(const std::function<double(const QString& Cod)>& Pret);
    QString VariabileOptionale(TObjComanda* Obj) const;
    QString VariabileOferta(bool Rotunjite) const;
    QString VariabileGlobale() const;
    double Rotunjit(double Valoare) const;

    TNVEngine* const FNVEng;
    TComandaCFU* FCom = nullptr;
    TKSClientDataSet FcdsCatAdausuri, FcdsAdausuriAcc; // markup categories; markup texts of accessories
    int FPrecizie = 0;                                 // decimals
};
