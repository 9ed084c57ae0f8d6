// A frame ring: the outer frame of a window, or a sash. Its geometry and side profiles are those of its inner opening;
// the ring adds its number, its drip profile, the handle, and what the calculations leave on it. Lengths are mm.
#pragma once

#include "design/definitions/engine/FunctiiNVTipuri.h"
#include "design/definitions/model/CustomClase.h"
#include "design/definitions/parts/Profil.h"
#include "design/model/ReferinteMotor.h"

#include <memory>
#include <vector>

class QPoint;
class TComandaCFU;
class TEditButtonRight;
class TFormaNereg;
class TKSClientDataSet;
class TLatura;
class TListaEditCote;
struct TParametriDesenFerUsa;
struct TPlansa;

// The window owns its outer frame, an opening its sash. Pointers returned are references, null when there is none.
// Questions about hardware answer ppNu, null, 0 or an empty text for the outer frame.
class TRama : public TCustomRama, public TReferinteMotor {
public:
    // Both make the inner opening, with the number NrOchi, and give the sides new profile ids. ParinteO holds the sash;
    // null for the outer frame. The caller enters ring and opening into the window's registers.
    TRama(int NrRama, int NrOchi, double CoordX, double CoordY, double dimX, double dimY, TOchi* ParinteO,
          TFereastraUsa* ParinteF, TProfil ProfilSt, TProfil ProfilSus, TProfil ProfilDr, TProfil ProfilJos);
    TRama(int NrRama, int NrOchi, TOchi* ParinteO, TFereastraUsa* ParinteF, std::unique_ptr<TFormaNereg> FormaN);
    // For readers and copies, which fill every field.
    static std::unique_ptr<TRama> CreateEmpty(TNVEngine* NVEngine);
    ~TRama() override;
    TRama(const TRama&) = delete;
    TRama& operator=(const TRama&) = delete;

    int FNrRama = 0;               // within the window; 1 for the outer frame
    std::unique_ptr<TOchi> FOchi;  // the inner opening; it owns the ring's shape, see FN
    TOchi* FParinteOchi = nullptr; // the opening that holds the sash
    TFereastraUsa* FParinteFereastraUsa = nullptr;
    TProfil FProfilLacrimar; // drip profile; none without a code
    int FPlanCcv = 0;        // depth order of sashes

    TPozitieProfilSDSJ FPozLaturaManer = ppNu; // side of the handle
    TPozitieProfilSDSJ FRefLaturaManer = ppNu; // side from which its height is measured
    bool FAreFaltSubStulp = false;             // no rebate under the false mullion
    bool FSetFeroTrebuieRefacut = false;       // the glass changed: the hardware set must be placed again
    TKSPointD FPCotaManerDinDesen;             // where the hardware drawing puts the handle height

    // Left by the calculations: drawers and trolley of the cut pieces, welded ring, weight, stiffness, bead.
    QString FSertarCcvToc, FSertarBndRama, FCaruciorCcvTocV2, FSertarCcvTocV2;
    int FID_RamaSudura = 0;
    double FGramaj = 0;
    TRezultatStaticaCcv FRezultatVerifCCV = rscNeverificat;
    QString FCodBaghetaDinFunctii, FDenBaghetaDinFunctii;

    // ---- Geometry and place in the window (Rama.cpp) ----

    TFormaNereg* FN() const; // its shape; null for a rectangular ring
    double Left();
    double Top();
    double Right() { return Left() + Width(); }
    double Bottom() { return Top() + Height(); }
    double Width() override;
    double Height() override;
    // These mark the window.
    void SetWidth(double Value);
    void SetHeight(double Value);
    void ChangeLeft(double Dif);
    void ChangeTop(double Dif);
    void SetPlanCcv(int Value);
    // Corner angles, degrees.
    double UnghiSusSt();
    double UnghiSusDr();
    double UnghiJosSt();
    double UnghiJosDr();
    bool HasArch() override;
    bool IsRectangle() override;
    int NumarLaturi();

    TNVSquare* ParentSquare() override;
    TNVSquare* Square() override;
    TComandaCFU* ParinteComanda() const;
    bool DeschidereInterior() const;           // opens inwards; true for the outer frame
    int IndexRama() const;                     // in the window's FRame; -1 when absent
    int NrRamaInListaRame();                   // in the window's sorted rings; -1 when absent
    bool EsteInRama(const TRama* ARama) const; // that ring encloses it
    std::vector<TOchi*> ListaOchiuriCuTermopanDimPeste0mm(bool AIntraInCercevele); // its glazed openings
    double TotalWeight_ConsumElmPart() override;
    void AdaugaLaGramaj(double Value) { FGramaj += Value; }

    // ---- Profiles (RamaProfile.cpp); sides are numbered as in TOchi ----

    TProfil* PProfilSt();
    TProfil* PProfilDr();
    TProfil* PProfilSus();
    TProfil* PProfilJos();
    TProfil* PProfilPrag();
    TProfil* PProfilLatura(TPozitieProfilSDSJ Pos);
    TProfil* PProfilLacrimar() { return &FProfilLacrimar; }
    TProfil ProfilSt() { return *PProfilSt(); }
    TProfil ProfilDr() { return *PProfilDr(); }
    TProfil ProfilSus() { return *PProfilSus(); }
    TProfil ProfilJos() { return *PProfilJos(); }
    TProfil ProfilPrag() { return *PProfilPrag(); }
    TProfil ProfilLatura(TPozitieProfilSDSJ Pos);
    TProfil ProfilLaturaNr(int Nr);
    TProfil ProfilDupaID(int AIDProfil);
    QString LeftPrCode() override { return PProfilSt()->Cod; }
    QString RightPrCode() override { return PProfilDr()->Cod; }
    QString TopPrCode() override { return PProfilSus()->Cod; }
    QString BottomPrCode() override { return PProfilJos()->Cod; }
    TPozitieProfilSDSJ PosProfilLaturaNr(int Nr);
    TLatura* LaturaPozitie(TPozitieProfilSDSJ Pos);
    double LungAproxProfilLaturaNr(int Nr); // approximate length of a side
    double LungAproxProfilPozitie(TPozitieProfilSDSJ Pos);
    TLatura* LaturaCcvDupaLaturaToc(TLatura* ALaturaToc); // its side along a side of the holding opening
    void Seteaza_TLatura_LTocPeCareSta(); // links each side to that of the holding opening on which it stands

    void SetProfilLacrimar(const TProfil& Value); // keeps the drip profile's ids, and marks the window
    // Takes the catalogue's drip profile for the bottom profile and colour; with the flag the present one, if it fits.
    void SchimbaLacrimarPeImplicit(bool FolosesteCelCurentDacaSePoate);

    // ---- Handle and hinge sides, rows of the hardware set (RamaManer.cpp) ----

    TPozitieProfilSDSJ PozLaturaBalamale() const; // hinge side, by the opening type
    TPozitieProfilSDSJ Intoarce_PozLaturaBalamale_DupaModDeschidere() const { return PozLaturaBalamale(); }
    TLaturaManer Intoarce_PozLaturaManer_DupaModDeschidere() const; // handle side by the opening type
    TLaturaManer Intoarce_PozLaturaManer();                         // as the espagnolette of the set has it
    void Seteaza_PozLaturaManer();                                  // stores the latter, also in the two shapes
    void Seteaza_PozLaturaManer_DupaModDeschidere();                // stores the former
    TLaturaManer PozLaturaManerChiarSiFaraManer() const;            // the stored one, else by the opening type
    TLatura* LaturaManerChiarSiFaraManer();
    TPozitieProfilSDSJ PozStulp(bool InverseazaStDr); // side of the false mullion beside the sash
    TProfil* PProfilStulp() override;
    bool AreFaltPeStulp() const { return !FAreFaltSubStulp; }
    bool AreCremonSiManer(); // an espagnolette or lock, and a handle

    // The rows of the set standing on that article of this leaf; null when it has none.
    TKSClientDataSet* LocateCremonSauBroasca();                          // espagnolette or lock
    TKSClientDataSet* LocateCremonSauBroasca_OriginalInSet();            // the one that was placed
    TKSClientDataSet* LocateCasetaManer();                               // handle box
    TKSClientDataSet* LocateMecanismStulp();                             // false-mullion mechanism
    TKSClientDataSet* LocateManer(TPozitieProfilSDSJ APosProfil = ppNu); // handle, preferably on that side
    TKSClientDataSet* LocateManerInt();                                  // inner, outer handle of the active leaf
    TKSClientDataSet* LocateManerExt();
    QString DenumireManer();  // name of its first handle
    QString DenumiriManere(); // of all, joined by ", "
    QString DenumiriManereCcvActiva() override;
    QString CoduriManereCcvActiva() override;
    // Widens the air gap of each side to what the set asks for; a change asks the window for a rebuild.
    void Modifica_C_LuftSupCcvUser_ConformSetuluiDeFeronerie();
    // Lets the hardware drawing of the active leaf compute its positions, without a canvas.
    void DeseneazaFeroneriaDinSetDoarPentruCalcul();

    // ---- Handle height (RamaInaltimeManer.cpp); the set stores it as measured in the rebate ----

    // The espagnolette or lock, of an inactive leaf without one the active leaf's; empty when there is none.
    TDetaliiCremon DetaliiCremonDinSet();                            // with the height as stored, 0 for none
    TDetaliiCremon DetaliiCremon(TTipCotaManer TipCota = cmFaltCcv); // with the height as InaltimeManer gives it
    int InaltimeManerDinSet();                                       // as stored, 0 for none
    int InaltimeManerCerutaDinSet();                                 // the one that was asked for
    // Of the espagnolette row. One placed by "Cota" has that height; with the flag the row's "InaltimeManer" follows.
    static int InaltimeManerGasitInSet(TDataSet& DataSet, bool swCorecteazaDacaEsteDinCota);
    // In that measure; the middle of the handle side when the espagnolette has no height.
    double InaltimeManer(TTipCotaManer TipCota);
    // Its own in the rebate; of an inactive leaf without espagnolette the active leaf's, in that measure.
    double InaltimeManerSiPtInactiv(TTipCotaManer TipCota);
    // From that measure to the height in the rebate; a height off the sash when the handle's side does not get there.
    double InaltimeInFalt(double Cota, TTipCotaManer TipCota);
    TKSPointD PunctManer(double InFalt);          // where in the window a handle of that height in the rebate stands
    TPozitieProfilSDSJ LaturaDeReferinta() const; // from which the height counts: bottom, right or left
    bool ManerMasuratDeLaInceput() const; // whether the height counts from the start of the shape's side; else its end
    void SeteazaInaltimeManerInSet(int CotaLaFalt); // places the sets again with that height, for both leaves
    void SeteazaInaltimeManerInSet(int Cota, TTipCotaManer TipCota);
    void SeteazaInaltimeManerInSetFortat(int CotaLaFalt);     // writes it straight into the rows,
    void SeteazaInaltimeManerInSetOrigFortat(int CotaLaFalt); // into the rows as placed
    // A height that was asked for on the sash that this one replaces stays as high above the sash's lower corner, though
    // the handle's side now leans or bends otherwise. REQUIRES that sash's rows in the holding opening.
    void PastreazaInaltimeaCeruta(TRama& Veche);
    void CorecteazaInaltimeManer();        // pulls a height that the espagnolette cannot reach back to half its length
    double CotaManerDeSusSt();             // the handle's X or Y along its side, in the window
    double XMijlocLatManer();              // middle of the handle side
    double YFaltJosPropriuLatManer();      // lower end of its rebate
    double DifSuduraCapatReferintaManer(); // cut difference and weld allowance where the height is measured from

    // ---- Drawing (drawing/DesenRama.cpp, DesenDeschideri.cpp) ----

    void Deseneaza(const TPlansa& Plansa, const TParametriDesenFerUsa& p, bool DeseneazaFix); // with its inner opening
    void DeseneazaProfilul(const TPlansa& Plansa, bool Color); // the four of a rectangular ring
    void DeseneazaDenumireSetFeronerie(const TPlansa& Plansa); // the name of its hardware set
    void DeseneazaSimbolDeschidere(const TPlansa& Plansa, bool Color, double GrosimeLinii); // how it opens
    // The handle at the point P, and its height.
    void DeseneazaManerSiCotaManer(const TPlansa& Plansa, const TParametriDesenFerUsa& p,
                                   const TDetaliiCremon& DetaliiCremon, TKSPointD P);
    double YReferintaCotaManer(TTipDesenCotaManer Tip); // from which that height is measured; 0 for none
    // The dimension line at the pixel X with its figure at Text; with a list, the box that stands there instead.
    TEditButtonRight* DeseneazaCotaManer(const TPlansa& Plansa, bool Color, TListaEditCote* EditCote, int X,
                                         double YManer, double Cota, QPoint Text);
    // A bar is in the way of a handle at that point; the answer stays in FMullionTooCloseToTheHandle.
    bool VerificaBandouPreaAproapeDeManer(TKSPointD P, const TDetaliiCremon& DetaliiCremon);
    void EdtCotaManerKeyDown(TEditButtonRight& Sender, quint16 Key); // Enter, Up and Down set the handle's height

private:
    explicit TRama(TNVEngine* NVEngine);
};
