// The engine's settings: read from four stores into the public fields of ValoriSetari.h, saved on request. Also the
// settings of each profile series, the offer zones in force and the national bank's exchange rates.
#pragma once

#include "design/definitions/engine/SetariNVBaza.h"
#include "design/localdb/settings/ValoriSetari.h"

#include <functional>
#include <memory>

class TSetariDateCDS;
class TTelemetruLaser;
class TValoriCitite;

// Whether a day's exchange rates were taken over; if not, what to tell the user, which may be nothing.
struct TPreluareCursuri {
    bool Preluat = false;
    QString Mesaj{};
};

// Owned by one engine and used on its thread only.
class TSetariNV : public TSetariNVBaza, public TValoriSetari {
public:
    // Reads the workstation's settings and "Local.INI". The engine has its messages, variables and lists by then.
    explicit TSetariNV(TNVEngine* NVEngine);
    ~TSetariNV() override;

    // ---- The stores (SetariNV.cpp, SetariNVLocale.cpp) ----

    void CitesteToateSetarile();
    void SalveazaToateSetarile();
    // The catalogue's. Both hand values on to the engine's series change, model context and link rules, which must exist.
    void CitesteSetariDate();
    void SalveazaSetariDate();
    void CitesteSetariDateLoc(); // the local database's, as the server has them now
    void SalveazaSetariDateLoc();
    void CitesteSetariLocale();  // the workstation's
    void SalveazaSetariLocale(); // also follows a change of the laser meter
    void CitesteSetariINI();
    void SalveazaSetariINI();

    QString varParolaDL; // a new password of the database server, for SalveazaSetariINI; "Password": unchanged

    // The AI assistant. "InBD": its settings are shared through the catalogue.
    bool Read_Administrator_cbxAIAssistantInBD() const;
    TSetariDateCDS& SetariAsistentAI(bool AInBD) const; // returns the store that holds them
    void CitesteSetariAsistentAI();
    void SalveazaSetariAsistentAI();
    QString Read_Administrator_cbxAIAssistantKey(const QString& AService, bool AInBD) const; // empty when unreadable
    void Write_Administrator_cbxAIAssistantKey(const QString& AService, const QString& AValue, bool AInBD);
    QString Read_Administrator_cbxAIAssistantModel(const QString& AService, bool AInBD) const;
    void Write_Administrator_cbxAIAssistantModel(const QString& AService, const QString& AValue, bool AInBD);

    TTelemetruLaser* Telemetru() const { return FTelemetru.get(); } // the laser distance meter; null when none is set

    // ---- Derived values ----

    TTipCalculSprosuri TipCalculSprosuriGeneral() const; // how inner glazing bars are priced
    TShowGlassNames SetariDiverse_cbxAfiseazaToateGeamurile_TShowGlassNames() const;
    bool SeLucreazaCuOferteDinFisier() const; // offers are kept in files only
    // Returns the definitions of the extra price variables with test values, for checking markup texts.
    QString CreazaListaVariabileSuplimentareCalculatePtTEST() const;

    // ---- Offer zones: each is one character. Setting them refilters the selection models and rebuilds the lists. ----

    QString ZoneOfertare() const; // the user's when he has any, else those set
    void SetZoneOfertare(const QString& zone);
    const QString& ZoneOfertareUser() const { return FZoneOfertareUser; }
    void SetZoneOfertareUser(const QString& zone);
    const QString& FiltruZoneOfertare() const { return FFiltruZoneOfertare; } // for catalogue tables with "ZoneOf"
    static QString FiltruZoneOfertareDupaZone(const QString& AZoneOf);
    bool ZoneOfertareOK(const QString& ZoneOf) const; // a row with these zones is offered
    static bool ZoneOfertareOKDupaBaza(const QString& ZoneOfBaza, const QString& ZoneOf);

    // ---- The models behind a host's choice of colours, series and glass; not owned, null when there is none ----

    TSelectieCuloriBaza* SelCulBaza() const { return FSelCulBaza; }
    TSelectieCuloriBaza* SelCulPlcBaza() const { return FSelCulPlcBaza; }
    TSelectieSistemBaza* SelSistemBaza() const { return FSelSistemBaza; }
    TSelectieTermopanBaza* SelTermBaza() const { return FSelTermBaza; }
    // Each binds the model to the catalogue, the captions and the zones.
    void SetSelCulBaza(TSelectieCuloriBaza* model);
    void SetSelCulPlcBaza(TSelectieCuloriBaza* model);
    void SetSelSistemBaza(TSelectieSistemBaza* model);
    void SetSelTermBaza(TSelectieTermopanBaza* model);
    void SeteazaDateCache(TFolderCache* ADateCache); // of all models; null unbinds them

    // ---- Settings of a profile series (SetariNVSerii.cpp): read at each call; the caller saves what he writes ----

    bool Read_VerificaDimTermopan(const QString& Serie) const;         // check the sizes of glass units
    bool Read_VerificaMesajeFeronerie(const QString& Serie) const;     // report the hardware's messages
    bool Read_VerifLimiteDimensionale(const QString& Serie) const;     // check the limits of size
    bool Read_BaghetaLa90(const QString& Serie) const;                 // glazing beads are cut square
    bool Read_BaghetaLa90PrSup(const QString& Serie) const;            // so are their additional profiles
    bool Read_BaghetaLa90PrSup_OrizScurte(const QString& Serie) const; // the horizontal ones are the short ones
    bool Read_BlocheazaEditareaFeroneriei(const QString& Serie) const; // hardware may not be edited
    QString Read_BlocheazaEditareaFeroneriei_ZoneOf(const QString& Serie) const; // in these zones; none: in all
    bool Read_EditareaFeronerieiArticoleNefiltrat(const QString& Serie) const;   // editing offers all articles
    bool Read_PastrareCotaManer(const QString& Serie) const;                     // a new set keeps the handle height
    bool Read_PermiteDescExtDoarInToc(const QString& Serie) const; // opening outwards only in the outer frame
    bool Read_PermiteDescExtDoarInTocSauFaraOchiFix(const QString& Serie) const; // or where no pane is fixed
    bool Read_cbxSetImpl_CuLinieVida(const QString& Serie) const; // the choice of default sets has an empty line
    bool Read_cbxSetImpl_IgnoraExVizaulizare(const QString& Serie) const; // and offers hidden sets
    bool Read_cbxSetImpl_DoarSeturiPrToc(const QString& Serie) const;     // only sets for the frame's profile
    bool Read_cbxSetImpl_DoarSeturiPrCcv(const QString& Serie) const;     // only sets for the sash's profile
    double Read_CotaSudura(const QString& Serie) const;                   // welding allowance, mm
    bool Read_CulFixaFeroDeLaOriceCulApl(const QString& Serie) const; // any applied colour fixes the hardware colour
    bool Read_DezactiveazaOptionaleFeronerie(const QString& Serie) const;             // no optional hardware
    bool Read_ImbColtObligatorii(const QString& Serie) const;                         // corner joints must be chosen
    bool Read_ImparteProfileTocDacaSuntMaiLungiDecatBara(const QString& Serie) const; // split frames longer than a bar
    bool Read_ImparteTocCurbatMaiLungDecat(const QString& Serie) const;               // split long arched frames
    int Read_ImparteTocCurbatMaiLungDecat_Lungime(const QString& Serie) const;        // from this length, mm
    bool Read_SchimbCulCuProfileAscunse(const QString& Serie) const; // a colour change may take hidden profiles
    QString Read_DefaultDXFFolder(const QString& Serie) const;       // folder of the section drawings
    bool
    Read_ExToateCulAplDinOptiPtConsum(const QString& Serie) const; // applied colours are not optimised for consumption
    bool Read_FolosesteOptiRealPtPierdere(const QString& Serie) const; // losses come from the real optimisation
    QString Read_SufixCodCuloriApl(const QString& Serie) const;        // suffix of article codes with applied colours
    bool Read_TransmitantaDetaliataExclude0AdausToc(
        const QString& Serie) const; // frame extensions without a U value do not count
    bool Read_TransmitantaDetaliataIgnora0(const QString& Serie) const; // nor do other parts without one
    bool Read_VerifRezistCcv(const QString& Serie) const;               // check the strength of sashes
    QString Read_VerifRezistCcvCuloriAlbe(const QString& Serie) const;  // colours that count as white for it
    bool Read_VerifRezistStatica(const QString& Serie) const;           // check the static strength

    void Write_VerificaDimTermopan(const QString& Serie, bool Value);
    void Write_VerificaMesajeFeronerie(const QString& Serie, bool Value);
    void Write_VerifLimiteDimensionale(const QString& Serie, bool Value);
    void Write_BaghetaLa90(const QString& Serie, bool Value);
    void Write_BaghetaLa90PrSup(const QString& Serie, bool Value);
    void Write_BaghetaLa90PrSup_OrizScurte(const QString& Serie, bool Value);
    void Write_BlocheazaEditareaFeroneriei(const QString& Serie, bool Value);
    void Write_BlocheazaEditareaFeroneriei_ZoneOf(const QString& Serie, const QString& Value);
    void Write_EditareaFeronerieiArticoleNefiltrat(const QString& Serie, bool Value);
    void Write_PastrareCotaManer(const QString& Serie, bool Value);
    void Write_PermiteDescExtDoarInToc(const QString& Serie, bool Value);
    void Write_PermiteDescExtDoarInTocSauFaraOchiFix(const QString& Serie, bool Value);
    void Write_cbxSetImpl_CuLinieVida(const QString& Serie, bool Value);
    void Write_cbxSetImpl_IgnoraExVizaulizare(const QString& Serie, bool Value);
    void Write_cbxSetImpl_DoarSeturiPrToc(const QString& Serie, bool Value);
    void Write_cbxSetImpl_DoarSeturiPrCcv(const QString& Serie, bool Value);
    void Write_CotaSudura(const QString& Serie, double Value);
    void Write_CulFixaFeroDeLaOriceCulApl(const QString& Serie, bool Value);
    void Write_DezactiveazaOptionaleFeronerie(const QString& Serie, bool Value);
    void Write_ImbColtObligatorii(const QString& Serie, bool Value);
    void Write_ImparteProfileTocDacaSuntMaiLungiDecatBara(const QString& Serie, bool Value);
    void Write_ImparteTocCurbatMaiLungDecat(const QString& Serie, bool Value);
    void Write_ImparteTocCurbatMaiLungDecat_Lungime(const QString& Serie, int Value);
    void Write_SchimbCulCuProfileAscunse(const QString& Serie, bool Value);
    void Write_DefaultDXFFolder(const QString& Serie, const QString& Value);
    void Write_ExToateCulAplDinOptiPtConsum(const QString& Serie, bool Value);
    void Write_FolosesteOptiRealPtPierdere(const QString& Serie, bool Value);
    void Write_SufixCodCuloriApl(const QString& Serie, const QString& Value);
    void Write_TransmitantaDetaliataExclude0AdausToc(const QString& Serie, bool Value);
    void Write_TransmitantaDetaliataIgnora0(const QString& Serie, bool Value);
    void Write_VerifRezistCcv(const QString& Serie, bool Value);
    void Write_VerifRezistCcvCuloriAlbe(const QString& Serie, const QString& Value);
    void Write_VerifRezistStatica(const QString& Serie, bool Value);

    bool EditareaFeronerieiBlocata(const QString& SerieProfile) const; // in the zones in force
    // Copy, rename and delete all settings of a series.
    void DubleazaDenumireSerieProfile(const QString& DenV, const QString& DenN);
    void SchimbaDenumireSerieProfile(const QString& DenV, const QString& DenN);
    void StergeDenumireSerieProfile(const QString& Den);

    bool Read_GestiuneManualaResturi(int NrStocProfile) const; // the remnants of that stock are managed by hand
    void Write_GestiuneManualaResturi(int NrStocProfile, bool Value);
    QString Read_ListaTari() const; // countries
    void Write_ListaTari(const QString& ALista);

    // ---- Exchange rates (SetariNVCursuri.cpp). "…Valutare" do as "…BNR" when the base currency is the leu. ----

    QString MediuDeLucru_MesajErrDescarcaBnr; // the error of the last download; empty after a good one

    // Downloads the feed when that is due or demanded, and takes its rates into the catalogue's table; without a download
    // those of the saved feed. Returns whether it tried to download; never raises. The feed's address is "URL" of section
    // "CursBNR" in "Local.INI".
    bool DescarcaCursBNR(const std::function<void()>& OnFinish, bool AObligatoriu);
    bool DescarcaCursuriValutare(const std::function<void()>& OnFinish, bool AObligatoriu);
    bool SeDescarcaCursul() const { return FSeDescarcaCursul; } // a download is running
    void AnuleazaOnFinishCursBNR();                             // drops the procedure that waits for its end
    TDateTime UltimulCursBNR() const;                           // the newest day of the saved feed; 0 without one
    // Fills the list, if one is given, with an empty line and the days of the saved feed. Returns the day to take, or 0.
    TDateTime CompleteazaListaDateCursBNR(TStringList* ALista, bool AObligatoriuUnCurs) const;
    TDateTime CompleteazaListaDateCursuriValutare(TStringList* ALista, bool AObligatoriuUnCurs) const;
    // Writes that day's rates into a currency table; false when the saved feed lacks the day.
    bool PreiaCursuriBNR(TDateTime AData, TDataSet& cdsValuta) const;
    TPreluareCursuri PreiaCursuriValutare(TDateTime AData, TDataSet& cdsValuta) const;
    static bool ExistaValutaRON1(TDataSet& DataSet); // the table has "RON" at the rate 1

private:
    TSetariDateCDS& SetariCatalog() const;
    TSetariDateCDS& SetariLocale() const;
    TSetariDateCDS& SetariDateLoc() const;
    QString NumeContainer() const;
    void ConvertesteSchimbareaCuloriiAccesoriilor();
    void PredaValorileCatalogului();
    void PredaValorileLocale();
    void PredaFiltrareaTermopanelor();
    void PredaFiltrulZonelor();
    void PregatesteSelectiaCulorilor(TSelectieCuloriBaza* model);
    void ScrieParolaEMail();
    void RetineSetarileCatalogului();
    void RetineSetarileLocale();
    void RetineSetarileDateLoc();
    void PotrivesteTelemetrul();
    void DescarcaSiPreiaCursBNR();
    bool CatalogulEsteInLei() const;
    void PreiaCursurileInCatalog(bool descarcate);
    void DescarcaFisierulCursurilor() const;
    QString FisierulCursurilor() const;

    std::unique_ptr<TValoriCitite> FCitite; // by which saving tells what has been changed here
    QString FZoneOfertare, FZoneOfertareUser, FFiltruZoneOfertare;
    TSelectieCuloriBaza *FSelCulBaza = nullptr, *FSelCulPlcBaza = nullptr;
    TSelectieSistemBaza* FSelSistemBaza = nullptr;
    TSelectieTermopanBaza* FSelTermBaza = nullptr;
    std::unique_ptr<TTelemetruLaser> FTelemetru;
    std::function<void()> FOnFinish_DescarcaCursBNR;
    bool FSeDescarcaCursul = false;
    std::pair<TDateTime, quint64> FCursuriPreluate; // the day taken last, and the source of the table that got it
};
