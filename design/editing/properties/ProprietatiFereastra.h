// A window or door as properties: beside those of any position its size, the points and arches of its outline, and its profiles
// by kind.
#pragma once

#include "design/editing/properties/ProprietatiPozitie.h"
#include "design/model/window/FereastraUsa.h"

class TSelectieSchimbareProfil;

class TProprietatiFereastra final : public TProprietatiPozitie {
public:
    using TProprietatiPozitie::TProprietatiPozitie;

    TFereastraUsa* FerUsa() const { return static_cast<TFereastraUsa*>(FObj); }
    void SetFerUsa(TFereastraUsa& v) { Leaga(v); }
    bool FerUsaValida() const { return FObj; }
    TKSClientDataSet FcdsCuloriApl, FcdsProfile; // applied colours and profiles of its series

    TFereastraUsa* SetSerieSubSerie(const QString& ASerie, const QString& ASubSerie) override;
    QString SerieProfileTrad() const { return SerieProfile_Trad(); }
    QString SubSerieProfileTrad() const;
    void SetCuloareBaza(const QString& AValue); // keeps the applied colours
    QString DenTermopanImplicit() const override { return Fereastra().DenTermopanImplicit(); }
    QString CuloareFeronerieImplicita() const; // hardware colour
    void SetCuloareFeronerieImplicita(const QString& v);
    QString CuloareFeronerieImplicita_Trad() const;
    void SetCuloareFeronerieImplicita_Trad(const QString& v);

    // ---- Outline, mm; Y grows downwards ----
    void SetTotalWidthAndHeight(double AWidth, double AHeight); // without the additional profiles
    // These move the start of the selected side.
    void MovePoint(double NewX, double NewY);
    void MovePointRight(double AStep) { MutaPunctul(AStep, 0); }
    void MovePointLeft(double AStep) { MutaPunctul(-AStep, 0); }
    void MovePointUp(double AStep) { MutaPunctul(0, -AStep); }
    void MovePointDown(double AStep) { MutaPunctul(0, AStep); }
    // The arch of the selected side. Unless the frame's own opening is selected, writing bends the selected bar.
    float HBoltaLaturaSel() const;
    void SetHBoltaLaturaSel(float v);
    float HBolta() const override { return HBoltaLaturaSel(); }
    void SetHBolta(float v) override { SetHBoltaLaturaSel(v); }

    // ---- Profiles ----
    // Each returns FcdsProfile, filtered to what may replace the frame, threshold, sash, bar or false mullion.
    TKSClientDataSet& FiltreazaProfileToc();
    TKSClientDataSet& FiltreazaProfilePrag();
    TKSClientDataSet& FiltreazaProfileCercevea();
    TKSClientDataSet& FiltreazaProfileBandou();
    TKSClientDataSet& FiltreazaProfileStulp();
    TArrayOfTProfilSimplu GetProfiles(TTipProfilSimplu ATipProfil); // what SetProfil is offered
    // Puts the profile on every place of that kind, as one step of the history. When false the window is as it was.
    bool SetProfil(const QString& ACod, const QString& AVarianta, TTipProfilSimplu ATipProfil);

private:
    TFereastraUsa& Fereastra() const { return static_cast<TFereastraUsa&>(Pozitia()); }
    void Leaga(TObjComanda& obj) override;
    std::vector<TFereastraUsa*> Ferestre() const override { return {&Fereastra()}; }
    void GolesteTermopanulImplicit() override { Fereastra().SchimbaSimpluTermopan(TTermopan::Vid()); }
    void MutaPunctul(double dx, double dy);
    void SchimbaLaturaSelectata(TKSPointD inceput, double bolta, int directie);
    TKSClientDataSet& FiltreazaPentru(const TProfil* profil, TLatura* latura, TRama* rama, TOchi* ochi);
    TKSClientDataSet& FiltreazaPentruLatura(TRama* rama, TLatura* (TFormaNereg::*alege)() const);
    TKSClientDataSet& FiltreazaPentruBandou(int index);
    void Pregateste(TSelectieSchimbareProfil& selectie, const TProfil& profil);
};

TArrayOfTProfilSimplu ProfileDinLista(TDataSet& lista); // its rows in their order; it does not move

// Bends the selected bar and has the window rebuilt. Returns the window as it stands in the order; a refusal leaves it as it was.
TFereastraUsa& CurbeazaBandoulSelectat(TFereastraUsa& ferUsa, double bolta);
