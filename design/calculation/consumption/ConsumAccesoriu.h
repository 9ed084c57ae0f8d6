// The consumption of one accessory. The accessories' own catalogue stands in ConsumAccesorii.cpp, their scripts in
// ConsumAccesoriiScript.cpp, articles taken from other tables in ConsumAccesoriiSurse.cpp.
#pragma once

#include "design/calculation/consumption/ContextConsum.h"

#include <QHash>

// Lives while one accessory is charged. It writes its results into the accessory's record, and leaves the link engine's
// switches as it found them.
class TConsumAccesoriu {
public:
    TConsumAccesoriu(TContextConsum& Context, TAccesorii& Accesorii, int Index)
        : c(Context), FAccesorii(Accesorii), FIndex(Index) {}

    void Calculeaza();

private:
    TAccesoriu& Acc() const; // looked up each time: a user function may add to the list
    TLocAccesoriu Loc() const { return {&FAccesorii, FIndex}; }
    QString CuID(const QString& Cod, bool Montaj = false) const; // "RUL#ID2", "RUL#ID2M"
    // Prices the accessory's Unitati by its markup text, when it has one. Returns whether it did.
    bool AplicaAdausurile(double Unitati, double ProcentMontaj, double ProcentPierdere);
    void AdaugaRandulAccesoriului();
    // Shows the text; without a price of its own the accessory is an error.
    void SpuneCaNuArePret(const QString& Mesaj, const QStringList& Valori) const;

    // ---- From the table of accessories ----
    void ConsumAccesoriuDinAccesorii();
    bool CautaInCatalog() const;
    void DeschideCulorile() const;
    bool CautaCuloarea(TKSClientDataSet& Culori, const QString& Tabel, QString& Culoare) const;
    void PuneCodulSiDenumirea();
    double CalculeazaPretul(); // returns the price without taxes
    double PretDinExpresie();
    double PretDinTabel();
    double PretDinFunctii(); // of all its units, in the first currency
    void AdaugaPretulFunctiilor();
    void PuneDimensiunile(const QString& Formula);
    void CitesteFactoriSolariAccesoriu() const;
    TAccesoriuDeLegat DeLegat(double NrBuc, double Cantitate, TKSClientDataSet* Tabel2) const;
    void AdaugaMaterialul() const;
    void AdaugaMontajul(bool DinAdausuri) const;

    // ---- Its script ----
    double AdaugaComponenteAccesoriuDinScript(); // returns the price of one unit
    struct TCerereComponenta;
    // Returns what the component costs in one unit of the accessory, in the accessory's currency.
    double AdaugaArticolDinScriptAccesoriu(TCerereComponenta Cerere) const;
    bool PreiaCuloareaParintelui(TCerereComponenta& Cerere) const;

    // ---- From other tables ----
    void ConsumAccesoriuDinAccesoriiComp();
    void ConsumAccesoriuDinFeronerie();
    void ConsumAccesoriuDinMontaj();
    void ConsumAccesoriuDinProfile();
    bool CautaProfilul() const;
    void PuneCantitateaProfilului();
    void IncepeArticolul(TKSClientDataSet& Tabel);
    void AdaugaFunctiiCaAcc(const std::function<void(const QString& Functii)>& Ruleaza);
    void LeagaCaFeronerie(const QString& Functii) const;
    void AdaugaArticoleGrupaFeronerie(const QString& Coduri) const;
    void IncheieArticolul(double ProcentPierdere);

    TContextConsum& c;
    TAccesorii& FAccesorii;
    const int FIndex;
    TArticolConsum FArticol;               // the accessory's own row
    QVariant FPretFaraFormarePret;         // its unit price before the markups; Null without them
    QHash<QString, double> FPretCategorii; // of the articles that its link text or script added
};
