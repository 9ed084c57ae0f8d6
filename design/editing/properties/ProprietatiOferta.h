// The order or offer as properties: its defaults, markups, currency, technical approval and texts.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "design/editing/properties/ProprietatiComune.h"

class TComandaCFU;

// Edits the order's currency table in place, and returns whether the edits are to be kept.
using TFuncEditareCursValutar = std::function<bool(TComandaCFU& ACom, bool APermiteSchimbValute)>;

class TProprietatiOferta final : public TProprietatiComune {
public:
    using TProprietatiComune::TProprietatiComune;

    TComandaCFU* Oferta() const { return FOferta; }
    void SetOferta(TComandaCFU* v); // also reads its approval and its two codes from the local database
    bool OfertaValida() const { return FOferta; }
    bool FSiLaToatePozDinComanda = true; // changes reach all positions too

    TKSClientDataSet FcdsCulori, FcdsCuloriPlc;       // colours and cladding colours of its series
    const QString& DZ_Cod() const { return FDZ_Cod; } // zonal depot
    const QString& CP_Cod() const { return FCP_Cod; } // production centre

    QString SerieProfile() const override;
    QString SubSerieProfile() const override;
    void SetSerieSubSerie(const QString& ASerie, const QString& ASubSerie);
    TCuloareSimplu Culoare() const override;
    void SetCuloare(const TCuloareSimplu& v) override;
    QString DenTermopanImplicit() const override;
    void SetDenTermopanImplicit(const QString& ADenTermopan, const std::function<void()>& APostExecute = {}) override;
    void SetDenTermopanImplicit(const QString& ADenTermopan, const std::function<void()>& APostExecute,
                                bool SiLaToatePozDinComanda);
    QString TipMontaj() const override;
    void SetTipMontaj(const QString& v) override;
    QString GrupaFeronerieImplicita() const override;
    void SetGrupaFeronerieImplicita(const QString& v) override;
    QString CuloareFeronerieImplicita() const; // default hardware colour
    void SetCuloareFeronerieImplicita(const QString& v);
    QString CuloareFeronerieImplicita_Trad() const;
    void SetCuloareFeronerieImplicita_Trad(const QString& v);
    QString DenSetAdausuri() const override;
    void SetDenSetAdausuri(const QString& v) override; // asks before it takes new contents under the present name
    QString Valuta() const;                            // base currency
    void SetValuta(const QString& v);

    QStringList CompleteazaDenumireIntInc() const; // the names of the pairs of opening and closing texts
    bool SetDenumireIntInc(const QString& Value);  // takes that pair; false when there is none
    // Gives or withdraws the technical approval, in the order and in its offers table. A refusal is shown to the user.
    void SetEsteAprobataT(bool Value);
    void ModificaCursuriValute(const TFuncEditareCursValutar& EditareCursValutar); // lets the user edit the rates

private:
    void SchimbaSeria(const QString& serie, const QString& subSerie) override { SetSerieSubSerie(serie, subSerie); }
    TComandaCFU& Comanda() const;
    void CitesteDinBazaDeDate();
    bool PoateAproba() const;
    void AnuntaAprobarea() const;

    TComandaCFU* FOferta = nullptr;
    QString FDZ_Cod, FCP_Cod;
};
