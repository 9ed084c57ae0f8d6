// One opening as properties: its size and glass, and the hardware and drip profile of the sash that it belongs to.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/engine/FunctiiNVTipuri.h"
#include "design/definitions/parts/Feronerie.h"
#include "design/definitions/parts/OptionaleFer.h"

#include <functional>
#include <optional>

class TComandaCFU;
class TOchi;
class TProprietati;

// A change of the hardware is one step of the history; when it throws the window is put back as it was. Without a bound
// opening the hardware reads as empty and is not written; the other properties REQUIRE one.
class TProprietatiOchi {
public:
    explicit TProprietatiOchi(TProprietati& Parent);

    TOchi* Ochi() const { return FOchi; }
    void SetOchi(TOchi* v);  // also selects its window in the order
    TOchi* OchiFERO() const; // the opening that holds the hardware: this one, or the one around its sash

    // ---- Size, mm, read to one decimal ----
    double Width() const;
    double Height() const;
    void SetWidth(double v);
    void SetHeight(double v);
    void SetWidthHeight(double AWidth, double AHeight);

    // ---- Glass unit; an unknown name empties it. APostExecute is called at the end. ----
    QString DenTermopan() const;
    void SetDenTermopan(const QString& ADenTermopan, const std::function<void()>& APostExecute = {});
    QString DenTermopan_Trad() const;
    void SetDenTermopan_Trad(const QString& ADenTermopan_Trad, const std::function<void()>& APostExecute = {});

    // ---- Hardware ----
    TFeronerie Feronerie() const;
    void SetFeronerie(const TFeronerie& v);
    QString DeschidereFeronerie() const { return Feronerie()[0]; } // opening type
    QString SetFeronerie() const { return Feronerie()[3]; }        // the name of its set
    void SetSetFeronerie(const QString& v);
    QString SetFeronerie_Trad() const;
    void SetSetFeronerie_Trad(const QString& v);
    QString MarcaFeronerie() const;           // brand
    void SetMarcaFeronerie(const QString& v); // with that brand's default set
    QString GrupaFeronerieImplicita() const;  // group
    void SetGrupaFeronerieImplicita(const QString& v);
    QString GrupaFeronerieImplicita_Trad() const;
    void SetGrupaFeronerieImplicita_Trad(const QString& v);
    int HManerCcvInCareEste() const; // height above the bottom of the handle of the ring that it lies in
    void SetHManerCcvInCareEste(int v);
    // What may be chosen.
    QStringList CompleteazaGrupeFeronerie(bool ACuTraducere) const;
    TSeturiFeronerie CompleteazaSeturiFeronerie(bool ACuTraducere) const;
    QStringList CompleteazaMarciFeronerie() const;

    // ---- Optional hardware ----
    QString OptionaleFer() const; // the codes chosen, one a line
    void SetOptionaleFer(const QString& v);
    QString OptionaleFerEfective() const;          // those that count, defaults included
    bool SchimbaActivPentruOptionale(bool AValue); // makes the leaf active or inactive; false when its set refuses
    std::optional<TCatalogOptionaleFer> CompleteazaOptionaleFer() const;

    // ---- Drip profile ----
    TKSClientDataSet FcdsLacrimare; // the choices: "Cod", "Denumire", "Varianta"; the first row stands for none
    void SetLacrimar();             // applies the current row

private:
    TOchi& Ochiul() const;
    TOchi* OchiCuCcv() const;
    void CompleteazaLacrimarele();
    void SchimbaMarimea(const std::function<void(TComandaCFU&)>& schimba);
    bool SchimbaFeroneria(const QString& obsUndo, const std::function<bool(TOchi&)>& schimba); // false when refused
    QString TextFeronerie() const;

    TProprietati& FPropParinte;
    TOchi* FOchi = nullptr;
};
