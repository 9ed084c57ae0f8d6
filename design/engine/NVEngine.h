// The design engine of one data container: it creates and owns the objects through which the model and all routines reach
// the rest of the system, and carries their messages to the user or into its log.
#pragma once

#include "design/engine/ApeluriNV.h"
#include "design/engine/Dialog.h"
#include "platform/base/DateTime.h"
#include "platform/base/ScriptVisible.h"

#include <QStringList>
#include <memory>

class IDateNVTalvik;
class IGenericGestiuneContainere;
class IGenericProgressBar;
class TBazaDateCDS;
class TCalculareAdausuriText;
class TCFUList;
class TClientDataSet;
class TDataSet;
class TDateList;
class TDateLoc;
class TDefinitiiRapoarte;
class TDesenArtFeronerie;
class TDesenArtFeronerieDinSET;
class TDesenSetFeronerie;
class TDesenSetFeronerieDinSET;
class TFunctiiDateProd;
class TFunctiiNV;
class TFunctiiNVBaza;
class TLegaturi;
class TListare;
class TNVTrsEngineV2;
class TNVTrsStringsV2;
class TNVUndoRedo;
class TProprietati;
class TSchimbareCuloare;
class TSchimbareDimensiuni;
class TSchimbareInFormaNereg;
class TSchimbareSerie;
class TScriptAccesorii;
class TScriptDebitare;
class TScriptTermopan;
class TSectiuneFerUsa;
class TSetariNV;
class TStringLists;
class TTraducereDate;
class TVariabile_DefOchiuri;
class TVariabile_NV;
struct TCaiNilvo;
struct TDateCreare;
struct TListaProfile;
struct TSetariProfile;

// Belongs to the thread that created it. Orders and positions must not outlive it.
//
// Its parts are given the engine while it is still being built: an accessor returns null until its object exists, in the
// order of the members below, and again once the object is being destroyed. Afterwards only those that say so are null.
class TNVEngine : public ScriptVisible {
public:
    // trsEng: outlives the engine. The container manager and the progress sinks may be null and are not owned.
    // cuBazaDeDate: works with a catalogue and settings. logMessages: starts in log mode.
    // A catalogue that is missing or damaged is no error, see BazaDateDisponibila.
    TNVEngine(TNVTrsEngineV2& trsEng, IGenericGestiuneContainere* gestContainere, IGenericProgressBar* progressConsDeb,
              const TCaiNilvo& cai, bool cuBazaDeDate, bool logMessages,
              IGenericProgressBar* progressConsDebBaza = nullptr);
    ~TNVEngine();
    TNVEngine(const TNVEngine&) = delete;
    TNVEngine& operator=(const TNVEngine&) = delete;

    // ---- Texts ----

    TNVTrsEngineV2* TrsEng() const { return FTrsEng; }
    TNVTrsStringsV2* RS() const { return FRS; }            // the message catalogue
    TTraducereDate* TradDate() const { return FTradDate; } // translates the catalogue's own texts
    void SetLangASCIIName(const QString& limba);           // changes the language of all texts

    // ---- What it owns ----

    TCFUList* ListaCFU() const { return FListaCFU.get(); }                 // the open orders
    TVariabile_NV* VarNV() const { return FVarNV.get(); }                  // paths, user, folder cache
    TFunctiiNVBaza* FunctiiNVBaza() const;                                 // the library, or its base before it exists
    TFunctiiDateProd* FunctiiDateP() const { return FFunctiiDateP.get(); } // catalogue upkeep
    TBazaDateCDS* TabConsDeb() const { return FTabConsDeb.get(); }         // the catalogue; null when not available
    TStringLists* StrLists() const { return FStrLists.get(); }
    TNVUndoRedo* UndoRedo() const { return FUndoRedo.get(); }
    TFunctiiNV* FunctiiNV() const { return FFunctiiNV.get(); }        // the function library
    TVariabile_DefOchiuri* VarDefO() const { return FVarDefO.get(); } // the window model's context
    TSchimbareDimensiuni* SchimbDim() const { return FSchimbDim.get(); }
    TSchimbareCuloare* SchimbCul() const { return FSchimbCul.get(); }
    TSchimbareSerie* SchimbSerie() const { return FSchimbSerie.get(); }
    TSchimbareInFormaNereg* SchimbInFN() const { return FSchimbInFN.get(); }
    TProprietati* Proprietati() const { return FProprietati.get(); }
    TDesenArtFeronerie* DesenArtFer() const { return FDesenArtFer.get(); }
    TDesenSetFeronerie* DesenSetFer() const { return FDesenSetFer.get(); }
    TDesenArtFeronerieDinSET* DesenArtFerDinSET() const { return FDesenArtFerDinSET.get(); }
    TDesenSetFeronerieDinSET* DesenSetFerDinSET() const { return FDesenSetFerDinSET.get(); }
    TSectiuneFerUsa* SectiuneFer() const { return FSectiuneFer.get(); }
    TSetariNV* SetariNV() const { return FSetariNV.get(); } // null in an engine without a database
    TLegaturi* Legaturi() const { return FLegaturi.get(); } // the link rules
    TCalculareAdausuriText* CalcAdausuri() const { return FCalcAdausuri.get(); }
    TDefinitiiRapoarte* DefRapoarte() const { return FDefRapoarte.get(); }
    TScriptAccesorii* ScriptAcc() const { return FScriptAcc.get(); }
    TScriptTermopan* ScriptTerm() const { return FScriptTerm.get(); }
    TScriptDebitare* ScriptDeb() const { return FScriptDeb.get(); }

    // ---- Modules that the host hands over, once, right after construction; null until then ----

    TDateLoc* DateLoc() const { return FDateLoc.get(); } // the local database
    void SetDateLoc(std::unique_ptr<TDateLoc> dateLoc);
    TDateList* DateList() const { return FDateList.get(); } // the listing tables
    void SetDateList(std::unique_ptr<TDateList> dateList);
    IDateNVTalvik* DateNVTalvik() const { return FDateNVTalvik.get(); } // the production database
    void SetDateNVTalvik(std::unique_ptr<IDateNVTalvik> dateNVTalvik);
    TListare* Listare() const { return FListare.get(); } // the report runner; only a host that runs reports has one
    void SetListare(std::unique_ptr<TListare> listare);
    void EnableThreadSafe(); // makes the report runner answer its scripts' questions itself. REQUIRES a runner.

    // ---- State ----

    bool CuBazaDeDate() const { return FCuBazaDeDate; } // it was created to work with a catalogue
    bool BazaDateDisponibila() const;                   // the catalogue is available
    bool BazaDeDateBlocata() const;                     // the catalogue is an archive, which is used unchanged
    bool ConectatLaServerSQL() const;                   // the local database is connected
    QString NumeContainer() const;
    TDateTime DataCurentaServerSauLocal() const; // the server's date and time when connected, else the local clock's

    // Forcing the program to close forces the engine to close, which marks it as closing.
    bool swProgramulSeInchideFortat() const { return FswProgramulSeInchideFortat; }
    bool swNVEngineSeInchideFortat() const { return FswNVEngineSeInchideFortat || FswProgramulSeInchideFortat; }
    bool swNVEngineSeInchide() const { return FswNVEngineSeInchide || swNVEngineSeInchideFortat(); }
    void SetSwProgramulSeInchideFortat(bool v);
    void SetSwNVEngineSeInchideFortat(bool v);
    void SetSwNVEngineSeInchide(bool v) { FswNVEngineSeInchide = v; }

    std::function<bool()> ServiceTerminated; // asks the host whether its service is stopping
    bool GetServiceTerminatedOrFalse() const { return ServiceTerminated && ServiceTerminated(); }

    bool BlocheazaCompletCalculareConsum = false; // no order's consumption is calculated
    TUI_Globals UI_Globals;
    TApeluriNV ApeluriNV;
    // Lets the user edit the optimisation settings of a profile.
    std::function<void(TSetariProfile&, const TListaProfile&, TDataSet& setariOptiProfile)> OnEditSetariProfilOpti;

    // The progress sinks of consumption and cutting; null when there is none and while they are hidden.
    bool ProgressHidden = false;
    IGenericProgressBar* ProgressConsDeb() const { return ProgressHidden ? nullptr : FProgressConsDeb; }
    IGenericProgressBar* ProgressConsDebBaza() const { return ProgressHidden ? nullptr : FProgressConsDebBaza; }

    // ---- Messages ----
    // In log mode a text goes into Log, else to ExternalShowMessage when that is set, else into a dialog. Only a dialog
    // gets an answer: otherwise it is Cancel.

    QStringList Log;
    bool LogShowMessage() const { return FLogShowMessage; }
    void SetLogShowMessage(bool v); // switching it on empties the log
    std::function<void(const QString&)> ExternalShowMessage;

    void ShowMessage(const QString& text);
    void ShowMessageActualizare(const QString& text) { ShowMessage(text); }        // about an update
    bool MessageDlg(const QString& text, TMsgDlgType tip, TMsgDlgButtons butoane); // true for a positive answer
    // Returns the answer, after giving it to laInchidere.
    TModalResult MessageDlgProc(const QString& text, TMsgDlgType tip, TMsgDlgButtons butoane,
                                const std::function<void(TModalResult)>& laInchidere = {});
    bool AreUtilizator() const; // a question reaches a person

    // A program with windows installs its dialog at start. Without one the texts go to the program's log.
    static void SetArataDialog(TArataDialog dialog);
    static void ShowMessageWnd(const QString& text); // in a dialog, whatever the mode

    // ---- Services ----

    // Posts a running edit. Returns false when that fails, with a message if asked.
    bool ExecutaPostOK(TDataSet& ds, bool cuMesaj);
    // Posts, and saves a changed table to its own file. Throws for a table without one.
    void ApplyUpdatesCDS(TClientDataSet& cds);

    // Write date, user, catalogue, program version and offer zones: into the record, as a position's creation, as its
    // last calculation.
    void CompleteazaTDateCreare(TDateCreare& date);
    void CompleteazaTDateCreareObjCom(TObjComanda& obj);
    void CompleteazaTDateCalcConsumObjCom(TObjComanda& obj);

private:
    void Construieste(const TCaiNilvo& cai);
    void PregatesteCaiSiCache(const TCaiNilvo& cai);
    void CopiazaCai(const TCaiNilvo& cai);
    void SetariLocale_Create();
    void VerificaSiActualizeaza_SetariLocale(const QString& fisier);
    void DeschideTabConsDeb();
    void AnuleazaFunctiiNVBaza();
    void CreeazaEditorii();
    void Elibereaza();

    TNVTrsEngineV2* const FTrsEng;
    TNVTrsStringsV2* const FRS;
    TTraducereDate* const FTradDate;
    IGenericGestiuneContainere* const FGestContainere;
    IGenericProgressBar* const FProgressConsDeb;
    IGenericProgressBar* const FProgressConsDebBaza;
    const bool FCuBazaDeDate;
    bool FLogShowMessage;
    bool FswProgramulSeInchideFortat = false, FswNVEngineSeInchideFortat = false, FswNVEngineSeInchide = false;

    std::unique_ptr<TCFUList> FListaCFU;
    std::unique_ptr<TVariabile_NV> FVarNV;
    std::unique_ptr<TFunctiiNVBaza> FFunctiiNVBaza; // only until the library takes its place
    std::unique_ptr<TFunctiiDateProd> FFunctiiDateP;
    std::unique_ptr<TBazaDateCDS> FTabConsDeb;
    std::unique_ptr<TStringLists> FStrLists;
    std::unique_ptr<TNVUndoRedo> FUndoRedo;
    std::unique_ptr<TFunctiiNV> FFunctiiNV;
    std::unique_ptr<TVariabile_DefOchiuri> FVarDefO;
    std::unique_ptr<TSchimbareDimensiuni> FSchimbDim;
    std::unique_ptr<TSchimbareCuloare> FSchimbCul;
    std::unique_ptr<TSchimbareSerie> FSchimbSerie;
    std::unique_ptr<TSchimbareInFormaNereg> FSchimbInFN;
    std::unique_ptr<TProprietati> FProprietati;
    std::unique_ptr<TDesenArtFeronerie> FDesenArtFer;
    std::unique_ptr<TDesenSetFeronerie> FDesenSetFer;
    std::unique_ptr<TDesenArtFeronerieDinSET> FDesenArtFerDinSET;
    std::unique_ptr<TDesenSetFeronerieDinSET> FDesenSetFerDinSET;
    std::unique_ptr<TSectiuneFerUsa> FSectiuneFer;
    std::unique_ptr<TSetariNV> FSetariNV;
    std::unique_ptr<TLegaturi> FLegaturi;
    std::unique_ptr<TCalculareAdausuriText> FCalcAdausuri;
    std::unique_ptr<TDefinitiiRapoarte> FDefRapoarte;
    std::unique_ptr<TScriptAccesorii> FScriptAcc;
    std::unique_ptr<TScriptTermopan> FScriptTerm;
    std::unique_ptr<TScriptDebitare> FScriptDeb;
    std::unique_ptr<TDateLoc> FDateLoc;
    std::unique_ptr<TDateList> FDateList;
    std::unique_ptr<IDateNVTalvik> FDateNVTalvik;
    std::unique_ptr<TListare> FListare;
};
