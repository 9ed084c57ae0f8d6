// One placing of a hardware set on one opening: the working copy of the catalogue's set and all that is settled on the
// way. Only TIntroduceSetFeronerie uses it.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "design/definitions/engine/FunctiiNVTipuri.h"
#include "design/model/opening/IntroduceSetFeronerie.h"
#include "design/model/opening/Ochi.h"

class TBazaDateCDS;
class TSetariNV;

class TPlasareSet {
public:
    TPlasareSet(TOchi& Ochi, TFuncScriptVal& Valori, int CotaManerCeruta, const TSetFeronerieVechi& Vechi);

    bool Executa(); // call once

private:
    // What the placing works out for the current row of the set.
    struct TRandSet {
        QString TipArticol, CuloareArticol, Latura, Referinta;
        bool CanatInactiv = false;
        TOchi* Ochi = nullptr; // the leaf that carries the article
        TPozitieProfilSDSJ PosLatura = ppNu, PosReferinta = ppNu;
        int FFB = 0, FFH = 0; // the rebate that its range must hold
        int InaltimeTest = 0; // FFH, or for an espagnolette the height that the handle search gave
        int LungimeFalt = 0;  // the rebate along its side
    };
    struct TLaturiCanat {
        TModDeschidere Mod = mdFIX;
        TPozitieProfilSDSJ Balamale = ppNu, Maner = ppNu;
    };
    // The length that extensions must add at one end of an espagnolette: when that is longest, when it is shortest.
    struct TNecesarPrelungire {
        int Min = 0, Max = 0;
    };
    struct TNecesarPrelungiri {
        TNecesarPrelungire Sus, Jos;
    };

    // The course of a placing (PlasareSet.cpp).
    bool Plaseaza();
    bool DeschideSetulDinCatalog();
    void RenumeroteazaRanduriSet();
    bool RaspundeLaSetInexistent();
    void GasesteCanateleSiSetulDinLista();
    bool PozitioneazaListaSeturi();
    void SeteazaFaltSubStulp();
    void CitesteCulorileProfilului();
    bool VerificaDomeniulGeneral();
    void ForteazaDomeniul(const std::vector<TBookmark>& Domenii);
    void AlegeCuloareaFeroneriei();
    void ScoateTabeleleVechi();
    void PuneLaLocTabeleleVechi();
    void StergeRanduriFaraParinte();
    void PreiaModificarileManuale();
    void ReaduceManerulPeCercevea();
    void RestaureazaCotaManerCremon();
    bool VerificariFinale();
    bool CuloareaImplicitaEsteInSet();
    bool VerificaDomeniileLaturilor();
    void RenuntaLaSet();

    // Choosing and writing rows (PlasareSetRanduri.cpp).
    bool ScrieRandurile();
    TRandSet CitesteRandul();
    void AlegeFaltulRandului(TRandSet& Rand) const;
    TPozitieProfilSDSJ PozitiaLaturii(const QString& Latura, bool CanatInactiv) const;
    QString TextDinSetSauArticol(const QString& Camp) const;
    bool ConditiileRanduluiTin(TOchi* OchiRand, TPozitieProfilSDSJ PosLatura);
    enum class TGreutate { Acceptata, RandRespins, GrupaRespinsa };
    TGreutate VerificaGreutate(const TRandSet& Rand);
    bool ForteazaUltimaGrupaDeGreutate();
    void ScrieRandul(const TRandSet& Rand);
    TBlocatori BlocatoriiArticolului(const TRandSet& Rand, bool EstePrelungire, bool PrimaCota);
    void IncepeRandul(const TRandSet& Rand, const TBlocatori& Blocatori);
    void IncheieRandul();
    bool ProfileleSuntAcceptate(const TRandSet& Rand);
    bool VerificaProfilAcceptat(const QString& Camp, const TProfil& Profil, const QString& Mesaj);

    // What the conditions of the rows read (PlasareSetScript.cpp).
    void CompleteazaValoriScriptOchi();
    void CompleteazaValoriScriptRand(const TRandSet& Rand);
    void CompleteazaValoriComune(const TProfil& ProfilToc);

    // Handle height and espagnolette extensions (PlasareSetCremon.cpp).
    void StabilesteCotaManer();
    int LungimePentruManer() const;
    void CautaCotaManer(int Cota);
    bool ArticolCuCotaManer(int Cota, const QString& TipArticol, bool SiMecanisme, TPozitieProfilSDSJ PosLatura) const;
    TNecesarPrelungiri LungimiSubSiPesteManer(TPozitieProfilSDSJ PosLatura, int Cota, int LungimeLatura) const;
    void AdaugaPrelungirile(const TRandSet& Rand);
    void AdaugaPrelungiriCremon(const TRandSet& Rand, bool Sus, TNecesarPrelungire Necesar, int OrdinePozitionare);
    std::vector<TPrelungire> PrelungiriPosibile(bool Sus);
    void AdaugaRandPrelungire(const TRandSet& Rand, bool Sus, const TPrelungire& Prelungire, int OrdinePozitionare);

    // Optional hardware (PlasareSetOptionale.cpp).
    void IncarcaOptionaleFeronerie();
    void RaporteazaProblema(const TOptFerProblema& Problema);
    void AdaugaArticoleleOptionale(const QStringList& Coduri);
    const TOptFerValoare* ValoareOptionala(const QString& Cod) const; // null when it is not valid for the set
    void VerificaOptionaleFaraEfect();

    // Messages: kept on the opening and shown.
    void AdaugaMesaj(const QString& Text);
    void AdaugaMesajWarn(const QString& Text);
    void StergeMesajele();
    QString DenumireFereastra(bool CuNrBuc) const;
    QString NrUmplutura() const;

    TOchi& FOchi;
    TFereastraUsa& FFerUsa;
    TNVEngine* const FNVEng;
    TVariabile_DefOchiuri* const FVarDefO;
    IFunctiiNV* const FFunctiiNV;
    const TNVTrsStringsV2* const FRS;
    TSetariNV* const FSetariNV; // null in an engine without settings
    TFuncScriptVal& FValori;
    const int FCotaManerCeruta;

    // The catalogue's set.
    QString FDeschidereX, FStDr; // the side-neutral opening code; the side letter that it leaves out
    TBazaDateCDS* FTab = nullptr;
    TKSClientDataSet FcdsSet;      // its article rows, in the order of placing
    TKSClientDataSet FcdsXY;       // its range rows
    TKSClientDataSet FcdsArticole; // a cursor of its own on the articles: conditions move the catalogue's
    bool FIgnoraLipsaArtCulImpl = false;
    std::vector<TOptFerValoare> FOptFerValori; // optional values that are valid for it
    QMap<QString, int> FOptFerCandidati;       // chosen code -> articles that it added to the set

    // The sash.
    TOchi *FOchiActiv = nullptr, *FOchiInactiv = nullptr;
    TLaturiCanat FLaturiActiv, FLaturiInactiv;
    TDimFalt FFalt; // moved into the nearest range when that is forced
    TDimFaltExtrem FFaltMax;
    bool FDomeniuFortat = false;
    TGreutateTermopane FGreutate;
    QString FCodPicuratori;

    // The handle.
    int FLungimeLaturaManer = 0;
    int FCotaManer = 0;           // to place; 0: none
    int FInaltimePtCremon = 0;    // by which the espagnolette is chosen; 0: the rebate height
    int FInaltimeManerCeruta = 0; // remembered in the espagnolette's row; 0: none
    int FInaltimeManerGasita = 0; // of the espagnolette written last, in the middle when none was chosen
    QString FCodCremonActiv, FCodCremonInactiv;
    double FUltimaGreutate = 0; // weight group of the row written last

    // The former set: the caller's, or the opening's own, which is held here while it is out of the opening.
    TSetFeronerieVechi FVechi;
    const bool FVechiExtern;
    bool FTabeleScoase = false;
    std::unique_ptr<TKSClientDataSet> FcdsVechi, FcdsOrigVechi;
};
