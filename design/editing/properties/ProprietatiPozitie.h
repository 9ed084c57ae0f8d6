// The properties that a window and a panel have alike.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "design/editing/properties/ProprietatiComune.h"

#include <vector>

class TFereastraUsa;
class TObjComanda;
class TRama;

class TProprietatiPozitie : public TProprietatiComune {
public:
    using TProprietatiComune::TProprietatiComune;

    TKSClientDataSet FcdsCulori, FcdsCuloriPlc; // colours and cladding colours of its series

    QString SerieProfile() const override;
    QString SubSerieProfile() const override;
    virtual TObjComanda* SetSerieSubSerie(const QString& ASerie, const QString& ASubSerie) = 0; // null: nothing changed
    TCuloareSimplu Culoare() const override;
    void SetCuloare(const TCuloareSimplu& v) override; // any message at all leaves the position as it was
    void SetDenTermopanImplicit(const QString& ADenTermopan, const std::function<void()>& APostExecute = {}) override;
    QString TipMontaj() const override;
    void SetTipMontaj(const QString& v) override;
    QString GrupaFeronerieImplicita() const override; // of its first window
    void SetGrupaFeronerieImplicita(const QString& v) override;
    int Cantitate() const; // pieces
    void SetCantitate(int v);
    int HManerCcv() const; // height of its first handle above the bottom, mm; 0 without one
    void SetHManerCcv(int v);
    virtual float HBolta() const = 0; // height of an arch, mm, with the sign of its direction
    virtual void SetHBolta(float v) = 0;

protected:
    void SchimbaSeria(const QString& serie, const QString& subSerie) override { SetSerieSubSerie(serie, subSerie); }
    virtual void Leaga(TObjComanda& obj); // binds it, also as the element of the position object
    virtual std::vector<TFereastraUsa*> Ferestre() const = 0;
    virtual void GolesteTermopanulImplicit() = 0;
    TObjComanda& Pozitia() const;

    TObjComanda* FObj = nullptr;

private:
    TRama* RamaCuManer() const;
};
