// The properties that the order, a window and a panel all have, with their twins in the user's language.
#pragma once

#include "KSComponents/drawing/Culori.h"

#include <QStringList>
#include <functional>

class TProprietati;

// A name that ends in "_Trad" reads and takes the translated text of its plain twin. All REQUIRE a bound element.
class TProprietatiComune {
public:
    explicit TProprietatiComune(TProprietati& Parent) : FPropParinte(Parent) {}
    virtual ~TProprietatiComune() = default;

    virtual QString SerieProfile() const = 0;
    void SetSerieProfile(const QString& v); // with its first sub-series
    virtual QString SubSerieProfile() const = 0;
    void SetSubSerieProfile(const QString& v) { SchimbaSeria(SerieProfile(), v); }
    virtual TCuloareSimplu Culoare() const = 0;
    virtual void SetCuloare(const TCuloareSimplu& v) = 0;
    virtual QString DenTermopanImplicit() const = 0; // default glass unit
    // Also changes the fillings that have the present default. An unknown name only empties the default. APostExecute is
    // called at the end.
    virtual void SetDenTermopanImplicit(const QString& ADenTermopan,
                                        const std::function<void()>& APostExecute = {}) = 0;
    virtual QString TipMontaj() const = 0; // installation type
    virtual void SetTipMontaj(const QString& v) = 0;
    virtual QString GrupaFeronerieImplicita() const = 0; // default hardware group
    virtual void SetGrupaFeronerieImplicita(const QString& v) = 0;
    virtual QString DenSetAdausuri() const { return {}; } // markup set; only the order has one
    virtual void SetDenSetAdausuri(const QString&) {}

    QString SerieProfile_Trad() const;
    void SetSerieProfile_Trad(const QString& v);
    TCuloareSimplu Culoare_Trad() const;
    void SetCuloare_Trad(const TCuloareSimplu& v);
    QString DenTermopanImplicit_Trad() const;
    void SetDenTermopanImplicit_Trad(const QString& ADenTermopan, const std::function<void()>& APostExecute = {});
    QString TipMontaj_Trad() const;
    void SetTipMontaj_Trad(const QString& v);
    QString GrupaFeronerieImplicita_Trad() const;
    void SetGrupaFeronerieImplicita_Trad(const QString& v);

    // What its series offers.
    QStringList CompleteazaCuloriFeronerie(bool ACuTraducere) const; // hardware colours
    QStringList CompleteazaGrupeFeronerie(bool ACuTraducere) const;  // hardware groups

protected:
    virtual void SchimbaSeria(const QString& serie, const QString& subSerie) = 0;

    TProprietati& FPropParinte;
};
