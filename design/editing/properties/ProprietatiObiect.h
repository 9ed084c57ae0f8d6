// Any position, window or panel, as one set of properties; and the additional profiles on the sides of its outline.
#pragma once

#include "design/definitions/parts/Profil.h"
#include "design/editing/properties/ProprietatiPozitie.h"

class TFormaNereg;
class TProfileSupLatura;
class TProfileSupPeLaturi;

// It passes the properties on to the frame's object for windows or for panels. Without a position they throw.
class TProprietatiObiect final : public TProprietatiComune {
public:
    using TProprietatiComune::TProprietatiComune;

    TObjComanda* Obj() const { return FObj; }
    void SetObj(TObjComanda* v);        // binds that other object too; throws for null
    TFereastraUsa* ObjAsFerUsa() const; // null for a panel

    QString SerieProfile() const override { return Delegat().SerieProfile(); }
    QString SubSerieProfile() const override { return Delegat().SubSerieProfile(); }
    TObjComanda* SetSerieSubSerie(const QString& ASerie, const QString& ASubSerie) {
        return Delegat().SetSerieSubSerie(ASerie, ASubSerie);
    }
    TCuloareSimplu Culoare() const override { return Delegat().Culoare(); }
    void SetCuloare(const TCuloareSimplu& v) override { Delegat().SetCuloare(v); }
    QString DenTermopanImplicit() const override { return Delegat().DenTermopanImplicit(); }
    void SetDenTermopanImplicit(const QString& ADenTermopan, const std::function<void()>& APostExecute = {}) override {
        Delegat().SetDenTermopanImplicit(ADenTermopan, APostExecute);
    }
    QString TipMontaj() const override { return Delegat().TipMontaj(); }
    void SetTipMontaj(const QString& v) override { Delegat().SetTipMontaj(v); }
    QString GrupaFeronerieImplicita() const override { return Delegat().GrupaFeronerieImplicita(); }
    void SetGrupaFeronerieImplicita(const QString& v) override { Delegat().SetGrupaFeronerieImplicita(v); }
    QString DenSetAdausuri() const override { return Delegat().DenSetAdausuri(); }
    void SetDenSetAdausuri(const QString& v) override { Delegat().SetDenSetAdausuri(v); }
    float HBolta() const { return Delegat().HBolta(); }
    void SetHBolta(float v) { Delegat().SetHBolta(v); }
    int Cantitate() const { return Delegat().Cantitate(); }
    void SetCantitate(int v) { Delegat().SetCantitate(v); }
    int HManerCcv() const { return Delegat().HManerCcv(); }
    void SetHManerCcv(int v) { Delegat().SetHManerCcv(v); }

    // ---- Additional profiles. Sides count from 0, the profiles of a side from 1. ----
    TFormaNereg* FormaNeregObiect() const; // its outline; may be null
    TProfileSupPeLaturi* PrSupObiect() const;
    bool PoateAdaugaProfilAdausToc();                           // a panel may be empty, or the settings may forbid it
    TArrayOfTProfilSimplu GetAdditionalProfiles(int ANrLatura); // the candidates for that side
    // Adds a profile when the number lies beyond the side's list, else replaces that one; an empty code deletes it.
    bool SetProfilAdausToc(const QString& ACod, const QString& AVarianta, int ANrLatura, int ANrProfil);
    void FinalizeazaProfileAdausToc(); // computes their geometry and the sizes of the accessories again

private:
    friend class TProprietatiPozitie; // keeps FObj on the position that replaces it

    void SchimbaSeria(const QString& serie, const QString& subSerie) override { SetSerieSubSerie(serie, subSerie); }
    TProprietatiPozitie& Delegat() const;
    TProfileSupLatura* ListaLaturii(int nrLatura);
    bool PuneProfilul(TProfileSupLatura& lista, int nrProfil, const QString& cod, const QString& varianta);

    TObjComanda* FObj = nullptr;
};
