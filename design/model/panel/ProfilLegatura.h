// A connecting profile: the straight bar that joins two members of a panel along their common edge. It is a rectangle
// in the panel's coordinates, mm, seen from inside.
#pragma once

#include "KSComponents/geometry/Geometrie.h"
#include "design/definitions/parts/Profil.h"

class TFereastraUsa;
class TNVEngine;
class TPanou;
class TVCLCanvasEml;

struct TFerUsaSelectata { // one piece of a panel's member
    int Poz = -1;         // the member's position
    int NrBuc = 0;        // index of the piece
    bool operator==(const TFerUsaSelectata&) const = default;
};

// The values of a connecting profile whose writers mark its panel. Order files hold them under these names.
struct TValoriProfilLegatura {
    TPanou* FParintePanou = nullptr;
    TProfil FProfil;
    double FLungime = 0, FGrosime = 0; // along and across the bar
    double FLeft = 0, FTop = 0;
    bool FLivrarePeFer = false; // delivered mounted on a member
    int FIndexFerPtLivrare = 0; // index of that member
};

// Owned by its panel.
class TProfilLegatura {
public:
    explicit TProfilLegatura(TNVEngine* Eng) : FNVEng(Eng) {} // for file readers and copying
    TProfilLegatura(double Lungime, double Grosime, TPozitieProfil Pozitie, const TProfil& Profil, TNVEngine* Eng);

    TNVEngine* FNVEng;
    TPozitieProfil FPozitie = ppORIZONTAL; // anything else stands upright
    QString FSubPozitie, FSubPozitie2;     // sub-position codes of the last consumption run
    double FMateriale_Pret_Elm = 0, FMateriale_GreutateKg_Elm = 0;
    // The pieces at its upper left, lower left, upper right and lower right corner, as of the last common arch.
    TFerUsaSelectata FFerUsaStSus, FFerUsaStJos, FFerUsaDrSus, FFerUsaDrJos;

    // Returns the values as stored, for file readers and copying: writing them marks nothing.
    TValoriProfilLegatura& Stocat() { return FValori; }
    const TValoriProfilLegatura& Stocat() const { return FValori; }

    TPanou* ParintePanou() const { return FValori.FParintePanou; }
    const TProfil& Profil() const { return FValori.FProfil; }
    TProfil* PProfil() { return &FValori.FProfil; }
    double Lungime() const { return FValori.FLungime; }
    double Grosime() const { return FValori.FGrosime; }
    double Left() const { return FValori.FLeft; }
    double Top() const { return FValori.FTop; }
    bool LivrarePeFer() const { return FValori.FLivrarePeFer; }
    int IndexFerPtLivrare() const { return FValori.FIndexFerPtLivrare; }

    void SetParintePanou(TPanou* v);
    void SetProfil(const TProfil& v); // and the thickness from it
    void SetLungime(double v);
    void SetGrosime(double v);
    void SetLeft(double v); // these two count as arranging the panel by hand
    void SetTop(double v);
    void SetLivrarePeFer(bool v);
    void SetIndexFerPtLivrare(int v);
    void SeteazaCodOtel(const QString& Cod, const QString& Den, const QString& FunctieDXF, bool swIx); // its steel
    void SeteazaCodUnicElement(int Cod) { FValori.FProfil.CodUnicElement = Cod; }

    double Width() const { return FPozitie == ppORIZONTAL ? Lungime() : Grosime(); }
    double Height() const { return FPozitie == ppORIZONTAL ? Grosime() : Lungime(); }
    double Right() const { return Left() + Width(); }
    double Bottom() const { return Top() + Height(); }
    TKSPointD LeftTop() const { return {Left(), Top()}; }
    TKSPointD RightTop() const { return {Right(), Top()}; }
    TKSPointD LeftBottom() const { return {Left(), Bottom()}; }
    TKSPointD RightBottom() const { return {Right(), Bottom()}; }
    double Left_Privitor() const; // as the viewer sees it: mirrored in the panel from outside
    double UnghiDreaptaFaxaDeAxaX() const { return FPozitie == ppORIZONTAL ? 0 : 90; }
    double SuprafataMP() const { return Lungime() * Grosime() / 1000000; }

    int PozitieNrInPanou(int Index) const;          // its number in the order's selection, given its index in the panel
    TFereastraUsa* FereastraDeCareAparinte() const; // the member that delivers it; null when there is none
    TPozitieProfilSDSJ PozProfilSTDR() const;       // on which side of that member it lies

    TColor ColorTrs(TColor Culoare) const;
    double CotaVedereIntExt(double LatimeMax, double Cota) const;
    // DepX, DepY: its top left corner in pixels.
    void Deseneaza(TVCLCanvasEml& Suprafata, double DPI, int DepX, int DepY, double Scara, bool Color);

private:
    template <class T>
    bool Schimba(T& camp, T v); // stores and marks the panel when the value differs; returns whether it did
    void CereVerificareaRezistentei();

    TValoriProfilLegatura FValori;
};
