// An irregular shape: the outline of a window, an opening, a frame ring or a glass pane as a closed ring of sides, with
// the records of the bars that divide it.
//
// Millimetres, Y downwards; the ring runs clockwise as drawn, so its top side runs from left to right.
#pragma once

#include "design/model/shape/ImpartLat.h"
#include "design/model/shape/Latura.h"

#include <memory>
#include <vector>

// Owns its sides, and keeps even a side that has left the ring until it ends itself: other shapes and division records
// may still point at it. The ring is closed at all times; a finished one has at least two sides.
//
//     auto forma = std::make_unique<TFormaNereg>(0, 0, 0, 0, false, ochi, engine);
//     forma->AdaugaLatura(1000, 0, 0, 0, false); ...
//     for (TLatura* latura : *forma) ...
class TFormaNereg : public TCustomFormaNereg, public TReferinteMotor {
public:
    // Makes the first side, which is also the selected one.
    TFormaNereg(double X, double Y, double HBolta, int DirBolta, bool Prag, TOchi* AParinteOchi, TNVEngine* NVEngine);
    ~TFormaNereg() override;
    TFormaNereg(const TFormaNereg&) = delete;
    TFormaNereg& operator=(const TFormaNereg&) = delete;

    // A new side that starts at (X, Y): at the end of the ring, after the side Dupa. It takes the opening and the
    // window of the side before it.
    TLatura* AdaugaLatura(double X, double Y, double HBolta = 0, int DirBolta = 0, bool Prag = false);
    TLatura* InsereazaLatura(TLatura* Dupa, double X, double Y, double HBolta = 0, int DirBolta = 0, bool Prag = false);
    // Takes a side out of the ring without moving any point; the shape's references to it pass to the next side.
    // REQUIRES another side in the ring.
    void ScoateLatura(TLatura* L);

    TLatura* FLatura;          // the first side; never null
    TLatura* FLaturaSelectata; // always a side of this ring, see SetLaturaSelectata
    // Hinge and handle side: when this is the shape of a sash; when it is that of the opening that holds the sash.
    TLatura *FLaturaBalamaleCcv = nullptr, *FLaturaManerCcv = nullptr;
    TLatura *FLaturaBalamaleOchiCuCcv = nullptr, *FLaturaManerOchiCuCcv = nullptr;
    // Apexes of the opening symbols: opposite the hinge side, the side before it and the side after it.
    double FXOscilant = 0, FYOscilant = 0, FXBatantSt = 0, FYBatantSt = 0, FXBatantDr = 0, FYBatantDr = 0;
    // The same from the handle side.
    double FXOscilantImperial = 0, FYOscilantImperial = 0, FXBatantStImperial = 0, FYBatantStImperial = 0;
    double FXBatantDrImperial = 0, FYBatantDrImperial = 0;

    TDimImpartLat FDimImpartLat;      // the bars that divide it
    TDimImpartLat FDimImpartLatGrupa; // the bars that continue across its child openings
    TTipImpNereg FTipImpNereg = tinNu;
    TLatura* FLaturaImp = nullptr;        // the side along which a tinLaturaUnghi division is measured
    bool FImpartireInainteDeVer6 = false; // divided by the rules of versions before 6

    // ---- The ring, from FLatura on ----
    class TIterator { // the loop's body may change a side, but not the links
    public:
        explicit TIterator(TLatura* prima) : FPrima(prima), FCurenta(prima) {}
        TLatura* operator*() const { return FCurenta; }
        void operator++() { FCurenta = FCurenta->FLDr == FPrima ? nullptr : FCurenta->FLDr; }
        bool operator!=(const TIterator& alt) const { return FCurenta != alt.FCurenta; }

    private:
        TLatura *FPrima, *FCurenta;
    };
    TIterator begin() const { return TIterator(FLatura); }
    TIterator end() const { return TIterator(nullptr); }

    TArrayOfTLatura Laturi() const;
    TArrayOfTLatura LaturiSarindPesteColiniare() const; // the first side of every collinear run
    int NrLaturi() const;
    int NrLaturiDistincte() const;             // a collinear run counts once
    TLatura* LaturaDupaNr(int Nr) const;       // null for a negative number; larger ones wrap around
    int NrLatura(const TLatura* Lat) const;    // -1 for a side of another shape
    TLatura* LaturaDupaIDProfil(int ID) const; // by any id of its profile, the first side tried last; may be null
    bool AreIDUnicProfil(int ID) const;
    bool AreTipProfil(const QString& Tip) const;
    TLatura* LaturaSimilara(const TLatura* ALaturaAltaFormaN) const; // the nearest to a side of another shape
    std::vector<TProfileSupLatura*> ListaProfileSupLat() const; // of the first sides of the runs; entries may be null
    TArrayOfTLatura LaturiTocJos() const;                       // bottom sides with a frame profile
    std::vector<TCodOtelDXF> CoduriOtelLatura(TPozitieProfilSDSJ APozLatura) const; // steels of that side's profile

    // ---- Selection ----
    void SetLaturaSelectata(TLatura* Value); // ignores a side of another shape
    void SelecteazaLaturaAnterioara() { FLaturaSelectata = FLaturaSelectata->FLSt; }
    void SelecteazaLaturaUrmatoare() { FLaturaSelectata = FLaturaSelectata->FLDr; }
    void SelecteazaLatura(double X, double Y); // the one whose line is nearest
    double XPunctLaturaSelectata() const { return FLaturaSelectata->FX; }
    double YPunctLaturaSelectata() const { return FLaturaSelectata->FY; }
    // Move the selected side's start point, then the shape back to the origin, and compute the inner points.
    void SetXPunctLaturaSelectata(double Value);
    void SetYPunctLaturaSelectata(double Value);

    // ---- Sides by position ----
    TLatura* LaturaSus() const; // top, bottom, left, right; never null
    TLatura* LaturaJos() const;
    TLatura* LaturaSt() const;
    TLatura* LaturaDr() const;
    TLatura* LaturaDupaPozitie(TPozitieProfilSDSJ Pos) const; // null for ppNu
    TLatura* LaturaPrag() const;                              // the first threshold side, else the bottom one
    TLatura* LaturaDreaptaOrizontalaSus() const;              // null unless that side is straight and on its axis
    TLatura* LaturaDreaptaOrizontalaJos() const;
    TLatura* LaturaDreaptaVerticalaSt() const;
    TLatura* LaturaDreaptaVerticalaDr() const;
    TLatura* LaturaPunctSt() const; // the side that starts leftmost, rightmost, highest, lowest
    TLatura* LaturaPunctDr() const;
    TLatura* LaturaPunctSus() const;
    TLatura* LaturaPunctJos() const;
    TKSPointD PunctSt() const { return LaturaPunctSt()->P1(); }
    TKSPointD PunctDr() const { return LaturaPunctDr()->P1(); }
    TKSPointD PunctSus() const { return LaturaPunctSus()->P1(); }
    TKSPointD PunctJos() const { return LaturaPunctJos()->P1(); }
    // The position of a side: ppNu when it is none of the four; then by its direction or place; as a translated word;
    // as a Romanian word.
    TPozitieProfilSDSJ PozProfilLaturaSDSJ(const TLatura* L, bool InverseazaStDr = false) const;
    TPozitieProfilSDSJ PozObligatorieProfil(const TLatura* L, bool InverseazaStDr = false) const;
    QString PozProfilLatura(const TLatura* L, bool InverseazaStDr = false) const;
    QString PozProfilLatura_RO(const TLatura* L, bool InverseazaStDr = false) const;

    // ---- Its form ----
    bool EsteCuDouaLaturi() const { return NrLaturi() == 2; }
    bool EsteTriunghi() const { return NrLaturi() == 3; }
    bool EsteDreptunghi() const;                // an upright rectangle of four sides, within 1 mm
    bool EsteDreptunghiChiarSiColiniar() const; // its edges may consist of several sides
    bool EsteCuBolta() const;                   // a side is arched
    bool AreBolte() const;                      // a side has a positive arch height above 0.5 mm
    int NrBoltePeLaturi() const;                // arched sides
    int NrBolteImpartiri() const;               // arched bars
    bool AreUnghiuri() const;                   // a cut that is neither 45 nor 90 degrees
    bool AreSusJosStDrClare() const;            // four sides that are plainly top, bottom, left and right
    bool AreSusJosStDrDiferite() const;         // those four are different sides

    // ---- Measures ----
    TLimite DeterminaMargini(TTipCotaProfil TipCota) const;      // bounding box at a dimension line
    TKSPointD DeterminaDimensiuni(TTipCotaProfil TipCota) const; // its width as X, its height as Y
    double Left() const { return DeterminaMargini(cp0).XMin; }
    double Top() const { return DeterminaMargini(cp0).YMin; }
    double Right() const { return DeterminaMargini(cp0).XMax; }
    double Bottom() const { return DeterminaMargini(cp0).YMax; }
    double Width() const { return DeterminaDimensiuni(cp0).X; }
    double Height() const { return DeterminaDimensiuni(cp0).Y; }
    double SuprafataAproxMP() const;        // area, square metres
    double SuprafataCuSensMP() const;       // the same, but negative when it runs counter-clockwise
    double PerimetruML() const;             // metres
    TKSPointD CentruDeGreutate() const;     // the mean of the sides' middles
    TKSPointD CentruDeGreutateGeam() const; // the same on the total line
    // A point of the window's drawing lies inside. The ring is taken to be convex.
    bool PunctInterior(int CoordX, int CoordY) const;
    // A point of the window's drawing, with its margins and seen from either side, in the shape's coordinates.
    TKSPointD PunctDinDesen(int CoordX, int CoordY) const;

    // ---- Inner points. The two sides, which may be null, walk their own rings in step; see TLatura. ----
    void CalculeazaPuncteInterioare(const TLatura* LCcv = nullptr, const TLatura* LRamaParinte = nullptr);
    // Only the start points of one line.
    void CalculeazaPuncteInterioareTipCota(TTipCotaProfil TipCota, const TLatura* LCcv = nullptr,
                                           const TLatura* LRamaParinte = nullptr);
    void CalculeazaPuncteInterioareCcv_DeLaCotaInt(const TLatura* LCcv); // REQUIRES a side
    void CalculeazaPuncteOsciloBatant(); // handle side and apexes of a sash's shape; nothing without a hinge side

    // ---- Division records. An index outside the array throws. ----
    TImpartLat* DimPImpartLat(int Index);
    TImpartLat* DimPImpartLatGrupa(int Index);
    std::vector<TImpartLat*> ListaDimPImpartLat();
    // Copies axis, rebate points, arch, profile and line; the sides met become FormaDest's of the same numbers.
    static void CopiazaImpartLat(TImpartLat& Dest, const TFormaNereg& FormaDest, const TFormaNereg& FormaSursa,
                                 const TImpartLat& Sursa);
    void Copiaza_DimImpartLatGrupa(const TFormaNereg& FormaSursa);

    // ---- Changes. The inner points stay as they were. ----
    void Deplaseaza(double DepX, double DepY); // moves it
    void Repozitioneaza();                     // moves its bounding box to the origin
    // Scales it, arches up to a half circle, and moves it to the origin. Returns false when no such arch lets it have
    // the new size: the width and height of a circle change only together.
    bool Scaleaza(double ZoomX, double ZoomY);
    void ScaleazaLaturileCuCota(double ACota, double ACotaSupSus); // moves every side inwards, the top one further
    void ImparteInDoua(TLatura* L, double ALungLaturaL);           // splits a side at that distance; 0: in the middle
    void ExcludeLatura(TLatura* L); // extends its neighbours until they meet; nothing when they do not
    // The bare outline, without profiles, opening or divisions, mirrored about X = 0 when asked.
    std::unique_ptr<TFormaNereg> CopieForma(bool AOglindireStDr) const;
    std::unique_ptr<TFormaNereg> FormaRotita(double Unghi, bool AOglindireStDr) const; // clockwise, then to the origin
    void SchimbaProfile(const std::vector<TProfil>& ListaProfile); // by side number; the last one serves the rest
    // Replace code, variant and steel code; a null profile leaves its kind alone: of frame and threshold, of the sash
    // sides of the same kind, of bars and false mullions.
    void SchimbaCodVariantaProfile(const TProfil* PProfilToc, const TProfil* PProfilPrag);
    void SchimbaCodVariantaProfile(const TProfil& PProfil);
    void SchimbaCodVariantaProfileImpartire(const TProfil* PProfilBnd, const TProfil* PProfilStulp);
    void SchimbaCuloarePlacare(const TCuloare& Culoare);                         // cladding colour of every side
    void Set_CuloarePlcObs(const QString& AObs, const QString& ACulDeVerificat); // remark, where it has that colour
    void SetParinteOchi(TOchi* AOchi);                                           // of every side
    void SetParinteFerUsa(TFereastraUsa* AFereastraUsa);

    // ---- Drawing (drawing/DesenFormaNereg.cpp) ----

    // The lines of its profiles, mirrored over its window's width or else its own.
    void Deseneaza(const TPlansa& Plansa, bool Exterior, bool Interior, bool LegaturaIntExt, bool GolesteInterior,
                   const TOchi* OchiParinte, TColor Culoare = clBlack, TColor CuloarePrag = clBlack) const;
    void DeseneazaSimplu(const TPlansa& Plansa, TColor Culoare) const;                // its outline
    void DeseneazaProfilul(const TPlansa& Plansa, bool Color, bool NrLaLaturi) const; // its profiles, filled
    // The glass of the opening whose shape it is.
    void UmpleInteriorGeamLaCotaTotal(const TPlansa& Plansa, TColor CuloareGeam, bool Color, TOchi& OchiParinte) const;
    void DeseneazaSelectie(const TPlansa& Plansa, TColor Culoare, int PenWidth, bool SiLaturaSelectata,
                           const std::vector<TEditButtonRight*>& EditProfile);
    // Its outline in pixels; corners above YMinim are brought down to it.
    TArrayOfTPointF GenereazaPoligon(const TPlansa& Plansa,
                                     double YMinim = std::numeric_limits<double>::lowest()) const;
    // These three draw it alone, with the box of that line at the origin.
    void DeseneazaGeam(const TPlansa& Plansa, TColor Culoare) const;
    TPlansa DeseneazaFalt(const TPlansa& Plansa, TColor Culoare) const; // returns where its points fell
    void DeseneazaCote(const TPlansa& Plansa, TTipCotaProfil TipCota, bool AFaraZecimale) const;

private:
    void PreiaVederea() const; // the side from which its window is seen
    void MutaPunctulSelectat(TKSPointD P);
    void ScaleazaColturile(double ZoomX, double ZoomY, const std::vector<double>& Sageti);
    bool PotrivesteDimensiunile(TKSPointD Dimensiuni, const std::vector<double>& Sageti);
    template <class TMasura>
    TLatura* LaturaCuMinim(TMasura masura) const { // the first of those with the smallest measure
        TLatura* gasita = FLatura;
        for (TLatura* latura : *this)
            if (masura(*latura) < masura(*gasita)) gasita = latura;
        return gasita;
    }

    std::vector<std::unique_ptr<TLatura>> FLaturiDetinute; // every side that it ever made
};
