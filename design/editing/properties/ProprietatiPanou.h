// A panel as properties.
#pragma once

#include "design/editing/properties/ProprietatiPozitie.h"
#include "design/model/panel/Panou.h"

// Narrows the shared position properties to a panel: the base class makes the changes and asks
// these overrides for the panel's windows and its implicit glazing.
class TProprietatiPanou final : public TProprietatiPozitie {
public:
    using TProprietatiPozitie::TProprietatiPozitie;

    // The cast is unchecked, so only a panel may be bound; null until then.
    TPanou* Panou() const { return static_cast<TPanou*>(FObj); }
    void SetPanou(TPanou& v) { Leaga(v); }
    bool PanouValid() const { return FObj; }

    TPanou* SetSerieSubSerie(const QString& ASerie, const QString& ASubSerie) override;
    QString DenTermopanImplicit() const override { return Panoul().DenTermopanImplicit(); }
    float HBolta() const override { return 0; }
    void SetHBolta(float v) override; // one arch over all members

private:
    // Unlike Panou(), this checks that something is bound.
    TPanou& Panoul() const { return static_cast<TPanou&>(Pozitia()); }
    std::vector<TFereastraUsa*> Ferestre() const override { return Panoul().ListaFerUsi(); }
    void GolesteTermopanulImplicit() override { Panoul().SchimbaSimpluTermopan(TTermopan::Vid()); }
};
