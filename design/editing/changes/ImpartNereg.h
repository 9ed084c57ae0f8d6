// Divides the selected opening of an irregular window by bars, one after the other or all at once. The bars are
// measured along a reference side of the opening; every change of the current bar divides at once, as a preview.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/model/BareCerute.h"
#include "design/model/ReferinteMotor.h"
#include "design/model/shape/ImpartLat.h"
#include "platform/data/DataSource.h"

#include <functional>
#include <span>

class TFereastraUsa;
class TVCLCanvasEml;

// InitializariDupaCreare starts a division, ButtonOKClick and ButtonToateClick fix bars. Ending before the last bar,
// also by the destructor, removes what is not fixed. The window must outlive the division.
class TImpartNereg : public TReferinteMotor {
public:
    // One requested bar. A Cota or Unghi of 0 and empty codes leave what is proposed.
    struct TAtributeImp {
        double Cota = 0; // mm
        TTipCotaImpart TipCota = tcAxAx;
        QString CodBandou, VariantaBandou, CodOtel;
        double Unghi = 0; // degrees to the reference side
        TEcuatieDreapta DreaptaImp;
        bool AreDreapta = false; // the bar lies on DreaptaImp
    };
    using TArrayOfAtributeImp = std::vector<TAtributeImp>;

    // Divides the selected opening by the given bars; none empties it. With ASemanticaApi bars that lie outside the
    // opening or on one another are refused, and the result tells which.
    static TRefuzBare ImparteOchiSel(TFereastraUsa& FerUsa, TArrayOfAtributeImp AtributeImp, bool Vertical,
                                     bool ASemanticaApi);
    // Divides it into equal openings and selects the first bar; one opening empties it. Returns whether it did.
    static bool ImparteOchiSelSimplu(TFereastraUsa& FerUsa, int NrOchiuri, bool Vertical,
                                     TTipPrImplicitImpartire ATipProfil, double AUnghi);

    explicit TImpartNereg(TNVEngine* NVEngine);
    ~TImpartNereg();
    TImpartNereg(const TImpartNereg&) = delete;
    TImpartNereg& operator=(const TImpartNereg&) = delete;

    // ---- The run ----
    // PozLaturaImp is the direction of the reference side: horizontal for vertical bars. cdsProfilAfterScroll, which
    // may be empty, is called after every move in FcdsBandou.
    void InitializariDupaCreare(TFereastraUsa* FerUsa, int NrOchiuri, std::function<void()> cdsProfilAfterScroll,
                                TPozitieProfil PozLaturaImp);
    void InitializeazaImpartirea(bool CuImpartire); // proposes equal distances
    void ImparteFaraAInainta();                     // the preview of the current bar
    void ButtonOKClick();                           // fixes the current bar and moves on
    void ButtonToateClick();                        // fixes all remaining bars
    void FinalizeazaFaraDestroy();                  // ends the division

    TFereastraUsa* FerUsa() const { return FFerUsa; } // null when idle
    int IndexBandou() const { return FIndexBandou; }  // the current bar
    bool ImpartireFinalizata() const { return FImpartireFinalizata; }
    bool ButtonToateVisible() const { return FButtonToateVisible; }
    bool ButtonMinVisible() const { return FButtonMinVisible; }
    bool ButtonMaxVisible() const { return FButtonMaxVisible; }

    // ---- The current bar. "SetSimplu" stores without a preview. Angle and arch of the first bar go to all bars. ----
    double EditDim() const;
    double EditUnghi() const;
    double EditHBolta() const; // its sign is the direction
    TEcuatieDreapta EditDreaptaImp() const;
    void SetEditDim(double Value);
    void SetEditUnghi(double Value);
    void SetEditHBolta(double Value);
    void SetEditDreaptaImp(const TEcuatieDreapta& Value);
    void SetSimplu_EditDim(double Value);
    void SetSimplu_EditUnghi(double Value);
    void SetSimplu_EditHBolta(double Value);
    TTipCotaImpart TipCota() const { return FTipCota; } // how EditDim is measured
    void SetTipCota(TTipCotaImpart Value);
    TTipImpNereg TipImpartire() const { return FTipImpartire; }
    void SetTipImpartire(TTipImpNereg Value);
    bool ImparteCuVirgula() const { return FImparteCuVirgula; } // two decimals instead of whole millimetres
    void SetImparteCuVirgula(bool Value);

    // ---- Its profile: the current rows of FcdsBandou and FcdsOtel ----
    TKSClientDataSet FcdsProfile, FcdsBandou, FcdsOtel; // all profiles of the series, the bars to choose from, steels
    TKSClientDataSet FcdsSeriiProfile, FcdsSetariSeriiProfile, FcdsCulori, FcdsCuloriApl, FcdsCuloriPlc;
    TDataSource FdsProfileBnd{&FcdsBandou}, FdsOtel{&FcdsOtel};
    bool FInSetariInitiale = true; // the filter stands on the series' default bar
    const QString& CuloriAcceptate() const { return FCuloriAcceptate; }
    const TCuloareSimplu& Culoare() const { return FCuloare; }
    void SetCuloare(const TCuloareSimplu& Value); // filters the bars again
    void SeteazaFiltruProfil(TTipPrImplicitImpartire TipPrImplicit);
    void RetineProfilImplicit(); // saves the chosen bar as the series' default

    // ---- Thresholds ----
    // The ends of a threshold that continue in the frame and carry no bar yet; empty points when there are fewer.
    TPerechePuncte PunctLiberPragColiniarCuToc(TOchi& Ochi) const;
    bool PunctAlUnuiCapatDeBandou(const TKSPointD& P) const; // a bar of the window ends within 1 mm of it

    // ---- The preview's drawing ----
    void InitializariDesenExt(double APixelPerMM, double AScara, int ADepDesenX, int ADepDesenY, double ADepDxfX,
                              double ADepDxfY, std::function<void()> AProceduraRepaint);
    void DeseneazaFerUsa(TVCLCanvasEml& Canvas, int AWidth, int AHeight); // the window, fitted into that size
    void DeseneazaCote(TVCLCanvasEml& Canvas); // the current bar's dimensions over the host's own drawing

private:
    struct TProiectie;

    void DeschideTabeleleSeriei();
    void AlegeLaturaDeReferinta(TPozitieProfil PozLaturaImp);
    TLatura& LaturaReferinta() const;
    const TImpartLat& BandouCurent() const { return DimImpN[FIndexBandou]; }
    std::span<TImpartLat> BandouriDeSchimbat();
    bool AreBandouCurent() const { return FFerUsa && FIndexBandou < int(DimImpN.size()); }
    double FixeazaBandourileDePePrag();
    void ImparteRestul(int DeLaBandoul, double Rest);
    double DimDinCotaDeLaMargine(double Cota) const;
    void CompleteazaProfilul(TImpartLat& Bandou);
    void ImparteCu(TImpartLat Bandou);
    void TreciLaBandoulUrmator();
    void SelecteazaOchiulDoiPentruImpartire();
    void Incheie();
    void cdsBandouAfterScroll();
    void Redeseneaza() const;
    void AplicaAtribute(const TAtributeImp& Atribute);
    TRefuzBare RezolvaAtribute(TArrayOfAtributeImp& AtributeImp, bool ASemanticaApi) const;
    void DeseneazaLinieCota(TVCLCanvasEml& Canvas, const TProiectie& Proiectie) const;
    void DeseneazaCapatul(TVCLCanvasEml& Canvas, const TProiectie& Proiectie, TKSPointD Capat,
                          const TLatura& Latura) const;

    TFereastraUsa* FFerUsa = nullptr;
    TTipImpNereg FTipImpartire = tinLaturaUnghi;
    TDimImpartLat DimImpN; // the bars, one fewer than the openings
    int FIndexBandou = 0, FNrOchiuri = 0;
    int FIndexDimImpNSchimbabil = 0; // leading bars whose distance a threshold fixes
    double Cumulat = 0;              // distance used by the fixed bars of a grouped division
    bool swSeImparte = false;        // a preview is running
    bool swFaraStulp = false;        // the previous bar is a false mullion
    bool swImpartireGrupata = false; // the opening is divided already or holds a sash: the bars run across all that
    bool FImparteCuVirgula = false, FImpartireFinalizata = false;
    bool FButtonToateVisible = true, FButtonMinVisible = false, FButtonMaxVisible = false;
    TTipCotaImpart FTipCota = tcAxAx;
    QString CoduriProfileAcceptate, CoduriProfileExcluse, FCuloriAcceptate;
    TCuloareSimplu FCuloare;
    std::function<void()> FcdsProfilLocAfterScroll_Extern, FProceduraRepaintExt;
    double FPixelPerMM = 96 / 25.4, FScara = 1;
    int FDepDesenX = 0, FDepDesenY = 0; // pixels
    double FDepDxfX = 0, FDepDxfY = 0;  // mm
};
