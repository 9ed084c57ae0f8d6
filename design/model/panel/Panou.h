// A panel: one position of an order that joins windows and doors, its members, with connecting profiles. It has an
// outline of its own for additional profiles, and holds the accessories of all its members.
//
// The members of the panel at position P are P x 1000 + 1, + 2, ... without gaps. Coordinates are mm from the panel's
// outer top left corner, seen from inside. Its sources are split by topic, in the order of the sections below.
#pragma once

#include "design/model/panel/ProfilLegatura.h"
#include "design/model/window/FereastraUsa.h"

using TFerUsiSelectate = std::vector<TFerUsaSelectata>;

struct TDimensiuniFerUsi { // the box around the members' outer frames, and the frame profiles on its edges
    double X = 0, Y = 0;
    TProfil *PrSus = nullptr, *PrJos = nullptr, *PrSt = nullptr, *PrDr = nullptr;
};

// The values of a panel whose writers do more than store them. Order files hold them under these names.
struct TValoriPanou {
    int FPozFereastraUsaSel = -1; // position of the selected member
    // The connecting profiles, additional profiles and accessories: count in a firm order, are left out of listings.
    bool FInclusInComandaPrLegAdausTocAcc = false, FExclusLaListarePrLegAdausTocAcc = false;
    TArrayOfTVariabila FVariabileAdausuriFaraFer; // markup variables without those of the members
};

// Owned by its order. Pointers that it returns are null when there is none, also for an index out of range.
class TPanou final : public TCustomPanou, public TSprosuriDeAliniat {
public:
    // ==== Construction, members and connecting profiles ====

    explicit TPanou(TNVEngine* Eng); // empty and without outline, for file readers and copying
    TPanou(int Pozitie, int NrBucati, const QString& Serie, const QString& SubSerie, const TCuloareSimplu& Culoare,
           const QString& Destinatie, const QString& TipMontaj, const TTermopan& Termopan, TNVEngine* Eng);
    ~TPanou() override;

    // The engine's.
    TVariabile_DefOchiuri* const FVarDefO;
    TVariabile_NV* const FVarNV;
    IFunctiiNV* const FFunctiiNV;
    TNVTrsStringsV2* const FRS;
    TDefinitiiRapoarte* const FDefRapoarte;

    std::vector<std::unique_ptr<TFereastraUsa>> FFerestreUsi;
    std::vector<std::unique_ptr<TProfilLegatura>> FProfileLegatura;
    int FUltimaPozitie = 0;                      // last position handed to a member
    std::unique_ptr<TAccesorii> FAccesorii;      // never null
    std::unique_ptr<TFormaNereg> FFormaNereg;    // the outline
    std::unique_ptr<TProfileSupPeLaturi> FPrSup; // additional profiles by side; never null
    TTermopan FTermopanImplicit;
    bool FSaAranjatManual = false; // something was placed by hand: the layout runs only when forced

    TProfilLegatura* FProfilLegaturaSel = nullptr;
    TFerUsiSelectate FFerUsiSel;                  // several selected pieces
    std::vector<TProfilLegatura*> FProfileLegSel; // those between the members of the last common arch

    // Returns the panel's own values as stored, for file readers and copying: writing them marks nothing.
    TValoriPanou& StocatPanou() { return FStare; }
    const TValoriPanou& StocatPanou() const { return FStare; }

    void CreazaFormaNeregMinima(); // the outline becomes a square of 2 mm, which the size queries stretch

    // Builds a member on the outline and returns its position. Date.Pozitie and Date.Culoare are not used.
    int AdaugaFerUsa(TDateFerUsa Date, std::unique_ptr<TFormaNereg> FormaN);
    bool AdaugaFereastraUsa(std::unique_ptr<TFereastraUsa> FerUsa); // takes it over, with its accessories
    bool StergeFereastra(int Poz);                                  // with what belongs to it; later members move down
    bool StergeFereastraSelectata();
    // Puts Value in the place of the member at that position, which the order retires.
    // Without such a member Value is dropped.
    void SetFereastraUsaDupaPozitie(int Poz, std::unique_ptr<TFereastraUsa> Value);
    TFereastraUsa* GetFereastraUsaDupaPozitie(int Poz) const;
    int IndexFereastraDupaPozitie(int Poz) const; // -1 when absent
    TFereastraUsa* FereastraUsa(int Index) const;
    int NrFerestreUsi() const { return int(FFerestreUsi.size()); }
    std::vector<TFereastraUsa*> ListaFerUsi() const;
    TNVWindowDoor* Windows(int Index) override { return FereastraUsa(Index); }
    int WindowsCount() override { return NrFerestreUsi(); }

    TProfilLegatura* AdaugaProfilLegatura(double Lungime, TPozitieProfil Pozitie, const TProfil& Profil); // selected
    void StergeProfilLegatura(int Index);
    void StergeProfilLegaturaSelectat();
    TProfilLegatura* GetProfileLegatura(int Index) const;
    TProfilLegatura* ProfilLegaturaDupaID(int ID) const;
    int NrProfileLegatura() const { return int(FProfileLegatura.size()); }
    void StergeProfileSupDacaPanouGol(); // an empty panel has no additional profiles

    // ==== Properties and change flags; most reach the members ====

    TComandaCFU* ParinteComanda() const;
    void SetParinteComanda(TCustomComandaCFU* v) override;
    bool swModificat() override;
    bool swReConsum() override;
    void SetswModificat(bool v) override;
    void SetswReConsum(bool v) override;
    void SetswVerificatIy(bool v) override;
    bool swReConsumNecesarInConsum() override;
    void SetPozitie(int v) override;
    void SetAmplasare(const QString& v) override;
    void SetEtaj(const QString& v) override;
    void SetApartament(const QString& v) override;
    void SetCodObj(const QString& v) override;
    bool CodObjEsteUnic() override;
    void SetNrBucati(int v) override;
    QString TipFereastra() override; // the members' types, one a line
    void SetTipFereastra(const QString& v) override;
    void SetAdausuri(const QString& v) override;
    void SetAdausuriMontaj(const QString& v) override;
    QString TipMontaj() override { return Stocat().FTipMontaj; }
    QString TipMontaj_Dibluri() override { return Stocat().FTipMontaj_Dibluri; }
    void ConformeazaTipMontaj_Dibluri() override;
    const TArrayOfTVariabila& VariabileAdausuriFaraFer() const { return FStare.FVariabileAdausuriFaraFer; }
    void SetVariabileAdausuriFaraFer(const TArrayOfTVariabila& v);
    bool InclusInComandaPrLegAdausTocAcc() const;
    void SetInclusInComandaPrLegAdausTocAcc(bool v);
    bool ExclusLaListarePrLegAdausTocAcc() const;
    void SetExclusLaListarePrLegAdausTocAcc(bool v);
    void SchimbaSimpluTermopan(const TTermopan& Nou); // only the default
    // Only the panel's own series and what depends on it; marks nothing.
    void SchimbaSeriaSimpluFaraFerestre(const QString& Serie, const QString& SubSerie, const QString& TipMontaj,
                                        const TTermopan& Termopan);

    // ==== Layout and sizes ====

    // Lines up pieces and connecting profiles in turn. Unless forced, only when two or more lie at the origin and
    // nothing was arranged by hand.
    void ExecutaAliniereFerestre(bool Obligatoriu);
    // The size queries also move all elements back against the panel's additional profiles.
    double Width() override;
    double Height() override;
    void SetWidth(double) override {} // a panel's size follows from its elements
    void SetHeight(double) override {}
    double TotalWidth() override;
    double TotalHeight() override;
    void AjusteazaFormaNereg(); // stretches the outline to the elements
    // Stretches the additional profiles and accessories too, as the total sizes do. They are as long as before until then,
    // also after a member was changed.
    void PotrivesteLaElemente() { TotalWidth(), TotalHeight(); }
    bool FormaNeregEsteLaMinim() const;
    TDimensiuniFerUsi DeterminaDimensiuniDoarCuFerUsi() const;
    double PerimetruPtMontaj() { return 2 * TotalWidth() + 2 * TotalHeight(); }
    // One arch of that height, or up to 5 mm one straight edge, over the tops of the selected pieces.
    void SeteazaHBolta(double Value);

    // Sizes of a member and of the selected opening; -1 when there is none. Writing rebuilds an irregular member.
    double GetTotalWidthFerUsaPoz(int Poz) const;
    double GetTotalHeightFerUsaPoz(int Poz) const;
    void SetTotalWidthFerUsaPoz(int Poz, double v);
    void SetTotalHeightFerUsaPoz(int Poz, double v);
    void SetTotalWidthAndHeightFerUsaPoz(int Poz, double TotalWidth, double TotalHeight);
    double TotalWidthFerUsaSel() const { return GetTotalWidthFerUsaPoz(PozFereastraUsaSel()); }
    double TotalHeightFerUsaSel() const { return GetTotalHeightFerUsaPoz(PozFereastraUsaSel()); }
    void SetTotalWidthFerUsaSel(double v) { SetTotalWidthFerUsaPoz(PozFereastraUsaSel(), v); }
    void SetTotalHeightFerUsaSel(double v) { SetTotalHeightFerUsaPoz(PozFereastraUsaSel(), v); }
    double WidthOchiSel() const;
    double HeightOchiSel() const;
    void SetWidthOchiSel(double v);
    void SetHeightOchiSel(double v);

    // Room in a drawing.
    double CotaVedereIntExt(double LatimeMax, double Cota) const; // mirrors an X for the view from outside
    bool DesenVedereInterior(TTipViewSide Vedere = wsGlobalSettings) override;
    void CalculeazaSectiuni(); // builds the two section drawings
    void CalculeazaSectiuniDacaSuntVide();
    double DxfWidth() override;
    double DxfHeight() override;
    double TotalLeftPaintWidth() { return DxfWidth(); } // where the panel starts
    double TotalTopPaintHeight() { return DxfHeight(); }
    double TotalWidthPlusDxf() { return TotalWidth() + DxfWidth(); }
    double TotalHeightPlusDxf() { return TotalHeight() + DxfHeight(); }
    int CoteWidthMM(TVCLCanvasEml* Suprafata) override;
    int CoteHeightMM(TVCLCanvasEml* Suprafata) override;

    // ==== Selection ====
    // Points are whole mm of the drawing, except for the two hit tests, which take the panel's own.

    int PozFereastraUsaSel() const { return FStare.FPozFereastraUsaSel; }
    void SetPozFereastraUsaSel(int Poz); // clears the other selections
    TFereastraUsa* FereastraUsaSelectata() const;
    TFereastraUsa* GetFerUsiSel(int Index) const;
    int NrFerUsiSel() const { return int(FFerUsiSel.size()); }
    TProfilLegatura* GetProfileLegSel(int Index) const;
    int NrProfileLegSel() const { return int(FProfileLegSel.size()); }
    int IndexProfilLegaturaSel() const; // -1 when there is none
    int PozProfilLegSel() const;        // its number in the order
    void SetPozProfilLegSel(int Nr);

    QPoint AjusteazaCoordDesen(int CoordX, int CoordY);  // from the drawing to the panel
    int IntoarceFereastraUsaSel(int CoordX, int CoordY); // position of the member there, whose piece gets selected
    int IntoarceProfilLegaturaSel(int CoordX, int CoordY, double Scara); // index of the connecting profile there

    void Selecteaza(int CoordX, int CoordY, double Scara); // a connecting profile, else a member
    void SelecteazaFerUsi(int CoordX, int CoordY);         // adds the piece to FFerUsiSel, or takes it out
    void SelecteazaToateFerUsi();
    // The member at the point, then inside it what the window's method of that name selects.
    bool SelecteazaCercevea(int CoordX, int CoordY);
    bool SelecteazaOchiInFer(int CoordX, int CoordY);
    bool SelecteazaOchiCuCerceveaInFer(int CoordX, int CoordY);
    bool SelecteazaOchiCuTermopanInFer(int CoordX, int CoordY);
    bool SelecteazaOchiInTocInFer(int CoordX, int CoordY);
    bool SelecteazaToculCompletSauOchiNeimpartitPeToculDeJosInFer(int CoordX, int CoordY);
    bool SelecteazaOchiRadacinaLaFerSel(int CoordX, int CoordY);
    bool VerificaBandouApropiatLaOriceFer(int CoordX, int CoordY, bool Selecteaza); // a bar lies under the point
    void SeteazaOchiSelLaFerSel(int NrOchi);
    void SelecteazaOchiurileRadacina();
    TOchi* SelecteazaOchiParinteLaFerSel();
    bool SelecteazaSprosuriPtAliniere(int CoordX, int CoordY); // picks the first glazing bar, then the second
    void AliniazaSprosuri();                                   // moves the first in line with the second

    void DeselecteazaFereastraUsa() { SetPozFereastraUsaSel(-1); }
    void DeselecteazaFerUsiSel() { FFerUsiSel.clear(); }
    void DeselecteazaProfilLegatura() { FProfilLegaturaSel = nullptr; }
    void DeselecteazaOchiuriInFerestre();
    void DeselecteazaSprosuri();
    void DeselecteazaTotul() override;

    // ==== Lists and texts, merged from the members' ====

    QString FrameCodeList() override;
    QString CodToc() override;
    QString DenumireToc() override;
    QString DenumireTocCuPozitii() override;
    QString CodCulAplIntToc() override;
    QString CodCulAplExtToc() override;
    QString CodCercevea() override;
    QString DenumireCercevea() override;
    QString CodLacrimar() override;
    QString DenumireLacrimar() override;
    QString CodBandou() override;
    QString DenumireBandou() override;
    QString CodStulp() override;
    QString DenumireStulp() override;
    QString CodPrag() override;
    QString DenumirePrag() override;
    QString CodSpros() override;
    QString DenumireSpros() override;
    QString CuloareSpros() override;
    QString DenumireManer() override;
    QString CoteManerDeJos() override;
    QString CoteManerFalt() override;
    QString ArticoleFeronerieAfisatePeOferta() override;
    QString CodBaghetaDinConsum() override;
    QString DenBaghetaDinConsum() override;
    QString CodPrSupBaghetaDinConsum() override;
    QString DenPrSupBaghetaDinConsum() override;
    QString CodGarnituraGeamDinConsum() override;
    QString ListaCodTermopanVirgula() override;
    QString ListaDenTermopan() override;
    TCodDen CodDenOtelToc() override;
    TCodDen CodDenOtelCercevea() override;
    TCodDen CodDenOtelBandou() override;
    TListeCodDenCant CreazaLista_CodDenCant_BalamaleUsa() const; // door hinges
    TStringList CreazaLista_CodPrSupPanou() const;               // its own frame extensions

    // The members' values of that name, one a line.
    QString TipScurgere_FerUsi() const;
    QString TipSGCcvImplicita_FerUsi() const;
    QString TipSGTocImplicita_FerUsi() const;
    QString DenTipSG_FerUsi() const;
    QString DenTipGarnituriBataie_FerUsi() const;
    QString DenTipGarnituriBataieInt_FerUsi() const;
    QString DenTipGarnituriBataieExt_FerUsi() const;
    QString DenTipGarnituriBataieFlt_FerUsi() const;
    QString OptiuniSel() const;
    QString OptiuniSelComplet() const; // and the order's
    QString Fero_Desc(bool Traduse) const;
    QString ObservatiiCompleteDirect() const;
    QString ObservatiiInclusivFer(int NrObs) const; // its remark of that number, then the members'
    QString MsgErrComplet() const;
    QString MsgErrRezistentaComplet() const;
    QString ReportsMsgComplet() const;
    void Msg_Rezistenta_Clear() override; // of the members

    std::vector<TCustomOchi*> ListaOchiuri() override;
    std::vector<TCustomRama*> ListaRame() override;
    std::vector<TCustomRama*> ListaCcv() override;
    TNVSquare* SquaresWithGlass(int Index) override;
    int SquaresWithGlassCount() override;
    TCustomFormaNereg* FN() override;

    // What stands for the whole panel: mostly the first member's.
    QString SerieProfileFU() const;
    QString SubSerieProfileFU() const;
    TTermopan Termopan() const;
    QString DenTermopan() const { return Termopan().Denumire; }
    QString DenTermopanImplicit() const { return FTermopanImplicit.Denumire; }
    int GrosimeTermopanLaMPImplicit() const { return FTermopanImplicit.Grosime; }
    bool swTermopanLaMPImplicit() const { return FTermopanImplicit.EsteTermLaMP; }
    TProfil ProfilToc() const;
    TProfil ProfilCcv() const;
    quint8 TipImbColt() const;

    // ==== Totals, prices and changes across the members ====

    // Pieces in all pieces of the panel: all, windows, doors, balcony doors; the rings of those in the order.
    int NrTotalFerestreUsi() const;
    int NrTotalFerestre() const;
    int NrTotalUsi() const;
    int NrTotalUsiBalcon() const;
    int NrTotalRame() const;
    int NrCercevele() const; // these two count each member once
    int NrCerceveleActive() const;
    int NrGeamuri() const;
    int NrFerCuSprosuriTip(TTipSpros Tip, TModInsumareElemente ModNumarare) const;

    double SuprafataImbinariMP() const; // connecting profiles
    double SuprafataAdausTocMP() const; // its own additional profiles
    double SuprafataTamplarieMP() override;
    double SuprafataTamplarieMPTotal() override;
    double SuprafataTamplarieMPBrut() override;
    double SuprafataTamplarieMPBrutTotal() override;
    double SuprafataProfilVizibilMP() override;
    double SuprafataProfilVizibilMPTotal() override;
    double SuprafataGeamMP();
    double SuprafataGeamVizibilMP() override;
    double PerimetruGeamVizibilML() override;
    double SuprafataOchiuriFixeFerMP();
    double SuprafataOchiuriFixeUsaMP();
    double SuprafataOchiuriFixeUsaBalconMP();
    double SuprafataOchiuriCuCerceveaFerMP();
    double SuprafataOchiuriCuCerceveaUsaMP();
    double SuprafataOchiuriCuCerceveaUsaBalconMP();
    void CompleteazaSuprafataSiPerimetruGeam(std::vector<TSuprafataTermopan>& Lista, int NrBuc) override;

    double Materiale_Pret_Elm_Total() override;
    double Materiale_GreutateKg_Elm_Total() override;
    double Materiale_Pret_Elm_Montaj_Total() override;
    double Materiale_GreutateKg_Elm_Montaj_Total() override;
    TGreutateTermen GreutateInKgDinConsum(bool CuTermopan) override;
    TGreutateTermen GreutateInKgDinConsumPart(bool CuTermopan) override;
    TGreutateTermen GreutateInKgDinTabelConsumSursa(TKSClientDataSet& cdsSursa, bool CuTermopan);
    double PretFaraTVA() override;
    double PretCuTVA() override;
    double PretAccFaraTVA() override;
    double PretAccCuTVA() override;
    double PretTamplarie() override;
    double PretMontaj() override;
    void InsumeazaVariabileAdausuri(); // its markup variables become its own plus the members'
    double ValVariabilaAdausuri(const QString& Den) override;
    double ValVariabilaAdausuriFaraFer(const QString& Den) const;

    bool AreSprosuri() override;
    bool AreSprosuriTip(TTipSpros Tip) override;
    bool AreFormeNereg() override;
    bool AreIntradevarFormeNereg(TModInsumareElemente Mod) override;
    bool AreDeschidereExtInToc() override;
    bool AreFerUsaCreataCaFiindCuDeschidereExteriorSiNuAreCcv() const;
    bool AreFeronerieDeUsa() override;
    std::optional<TDetaliiCremon> AreFeronerieCuBroasca() override;
    bool EsteUsaCuDeshidereExt() override;
    bool AreSusJosStDrClare() override;
    bool ToateLaturileToculuiAuAcelasiProfil() override;
    bool AreAccesoriiIncluseInComanda() override;
    bool AreAccesoriiIncluseLaListare() override;
    bool ArePrLegAdausTocAcc() const; // it has connecting profiles, additional profiles or accessories
    bool AreMaiMultDeOFereastraSiToatePrLegSeLivreazaPeFer() const; // several windows, which deliver all its joints
    bool HasAdditionalProfilesWithWeldingOnFrame() override;
    TTermopanComun ToateFerestreleAuTermopanulPanoului() const;

    TRama* CcvCeaMaiMare() const; // the largest sash, the largest active one
    TRama* CcvCeaMaiMareSiActiva() const;
    double InaltimeGolTrecere() const; // clear passage of the member that holds it
    double LatimeGolTrecere() const;
    double LatimeGolTrecereActiv() const;

    void SchimbaTermopan(const TTermopan& Nou, const QString& DenDeSchimbat) override;
    void SchimbaCuloarePlacare(const TCuloare& Culoare) override; // of what is of the panel's series
    void Set_CuloarePlcObs(const QString& Obs, const QString& CulDeVerificat) override;
    int SchimbaTipSprosuri(const TTipSprosuriNou& Nou); // returns how many openings refused
    void StergePrSupCaAccDacaAccNuMaiExista() override;
    void RefaceAccAsociateCuTermopaneDacaTrebuie();
    std::vector<int> RefaceCuloriAccesorii(); // of its own accessories; returns the indexes that found no colour
    void RefaceDimensiuniAccPePanou();        // sizes of the accessories that are measured on the whole panel

    // ==== Drawing ====

    void DeseneazaPanou(TVCLCanvasEml& Suprafata, const TParametriDesenPanou& p) override;
    bool DesenareTransparentaPrLegAdausTocAcc() const; // what is the panel's own is drawn faded
    bool DesenareTransparentaCote() const;             // its dimension lines are
    void DeseneazaSprosuriSelPtAliniere(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara);

private:
    void DeseneazaCotePanou(const TPlansa& Plansa, bool Color, double GrosimeLinii);
    void MarcheazaComandaSchimbata();
    void Adopta(TFereastraUsa& FerUsa, int Poz);
    void Retrage(std::unique_ptr<TFereastraUsa> FerUsa);
    void StergeLegaturileMembrului(int IndexMembru);
    void StergeAccesoriileMembrului(int Poz);
    void SeteazaLaToate(QString TValoriPozitie::*camp, const QString& v);
    bool LipsesteDinComandaFerma() const;
    void PotrivesteConturul(double AlConturului, double AlElementelor);
    void RedimensioneazaFerUsa(int Poz, std::optional<double> TotalWidth, std::optional<double> TotalHeight);
    TFereastraUsa* SelecteazaMembrul(QPoint Punct);
    template <class TSelecteaza>
    bool SelecteazaInFereastra(int CoordX, int CoordY, TSelecteaza Selecteaza);

    TValoriPanou FStare;
};
