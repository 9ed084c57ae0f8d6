// The link engine: runs the link texts of catalogue rows ("BucPerml(ART-1, 2)", one call a line) and so turns each
// element of an order into articles of its consumption, into steels and into cut pieces.
// The rules that the lines call stand in rules/, the hosts of the users' scripts in scripts/.
#pragma once

#include "KSComponents/text/TexteFunctii.h"
#include "design/bom/CereriLegaturi.h"

#include <QHash>

#include <functional>
#include <memory>
#include <optional>

class IFunctiiNV;
class TBazaDateCDS;
class TClientDataSet;
class TComandaCFU;
class TCustomOchi;
class TDataSet;
class TNVEngine;
class TNVTrsStringsV2;
class TObjComanda;
class TScriptFunctii;
class TSetariNV;
struct TColoaneCunoscute;
struct TFunctie;
struct TRezultatFunctieScript;

// One for each design engine, on its thread. Its base is the context of the current element: callers set the message
// nodes and TabLeg there, walks the rest. Every operation leaves the context as it found it, also on an exception.
class TLegaturi : public TContextLegaturi {
public:
    // REQUIRES the engine's messages, variables, function library, settings and consumption catalogue.
    explicit TLegaturi(TNVEngine& NVEngine);
    ~TLegaturi();
    TLegaturi(const TLegaturi&) = delete;
    TLegaturi& operator=(const TLegaturi&) = delete;

    TNVEngine* const FNVEng;
    TNVTrsStringsV2* const FRS;
    IFunctiiNV* const FFunctiiNV;
    TSetariNV* const FSetariNV;
    TBazaDateCDS* FTabConsDeb; // the catalogue for consumption and cutting

    TScriptFunctii& ScriptFunc() { return *FScriptFunc; } // the users' function library

    // ---- Set by the calculations before they walk or add ----

    // Consumption, consumption per element (optional), price per category (optional).
    TClientDataSet *FcdsCnsPart = nullptr, *FcdsCnsElmPart = nullptr, *FcdsPretPerCatPart = nullptr;
    // Losses that the optimisation measured: of profiles, of glass. Never null.
    const std::unique_ptr<TKSClientDataSet> FcdsPierderiP, FcdsPierderiG;

    double CostOraMunca = 0; // of a labour hour, where the labour row names none
    QString ValutaOraMunca;
    // These replace what the catalogue says of an article.
    QString CategorieConsumExtern, CatCentralizMontajExtern, CodCuloareDoarInTabel_Extern;
    double MinOrderQtyExtern = 0;
    QVariant PretSimplu;

    bool swCantitateAjustataDejaDinOptiPtConsum = false; // the loss tables are not applied again
    bool swExcludeGramajInConsum = false, swExcludeMaterialeDinPret = false;
    bool swSeVerificaLegaturi = false; // texts are only checked: a false condition ends none
    bool EsteAccesoriu = false;        // the article is an accessory of the order itself
    bool FIgnoraAdaugaArticol = false; // the adder writes and totals nothing
    // The column of link texts, see TextLegaturiRand.
    bool FunctiiCaAcc = false, FunctiiMontajFereastra = false, FunctiiMontajPanou = false;
    bool FOrigine_cdsArticoleMontaj = false; // true while an installation walk runs
    bool FArticolChematDinFeronerie = false; // true while a hardware walk runs

    // Written to the consumption rows as they are.
    int PozitieFerUsa = 0;
    QString sSubPozitie, sSubPozitie2;
    QVariant IDUnicProfil, NrRama, NrTermopan, GrupaAccesoriu, IndexAccesoriu, PretFaraFormarePret;
    void SeteazaCodUnicElm(int ACodUnicElm, int ANrBucTotal); // the element's first unique code and its pieces
    void Reset_ID_ConsumElement() { FID_ConsumElement = 0; }  // the next element row gets ID 1

    void ReseteazaVariabileI(); // forgets the current element and empties the value object
    void RefreshTabeleBD();     // reads the catalogue's glass tables again

    // ---- Running totals: prices in the base currency, weights in kg ----

    bool swSeCalculezaPretTotal() const { return FswSeCalculezaPretTotal; }
    void SetswSeCalculezaPretTotal(bool v); // true starts the next three from zero
    double PretTotal() const { return FPretTotal; }
    const QHash<QString, double>& PretTotalCat() const { return FPretTotalCat; } // by consumption category
    double GreutateTotalaKg() const { return FGreutateTotalaKg; }

    double PretTotal_Elm() const { return FTotalElm.Pret; } // of the current element
    double GreutateTotalaKg_Elm() const { return FTotalElm.GreutateKg; }
    void ResetPretTotal_Elm() { FTotalElm = {}; }
    void PushAndResetPretTotal_Elm(); // around a sub-element whose totals stay out of its parent's
    void PopPretTotal_Elm();

    // ---- Walks: each runs one link text for one kind of element ----
    // True for an empty text; false when a condition or a user function ended it.

    bool PrelucreazaLegaturiProfile(const TTextLegaturi& Text, const TProfilDeLegat& Element);
    bool PrelucreazaLegaturiFeronerie(const TTextLegaturi& Text, const TFeronerieDeLegat& Element); // hardware
    // Installation of a window, of a panel.
    bool PrelucreazaLegaturiMontajFer(const TTextLegaturi& Text, TKSClientDataSet* Table, TFereastraUsa& Fereastra,
                                      TLocAccesoriu Acc = {});
    bool PrelucreazaLegaturiMontajPanou(const TTextLegaturi& Text, TKSClientDataSet* Table, TPanou& Panou,
                                        TLocAccesoriu Acc = {});
    // Glass unit of an opening.
    bool PrelucreazaLegaturiGeam(const TTextLegaturi& Text, TKSClientDataSet* Table, TOchi* Ochi, double Cant,
                                 double NrBuc);
    // Drainage.
    bool PrelucreazaLegaturiScurgere(const TTextLegaturi& Text, TKSClientDataSet* Table, TKSClientDataSet* TablePret,
                                     TFereastraUsa& Fereastra, double NrBuc);
    bool PrelucreazaLegaturiSprosuri(const TTextLegaturi& Text, const TSprosDeLegat& Element); // glazing bar
    // Corner joint between a side and its left neighbour.
    bool PrelucreazaLegaturiImbinari(const TTextLegaturi& Text, TKSClientDataSet* Table, TKSClientDataSet* TablePret,
                                     TKSClientDataSet* TableCulori, TLatura& Latura2);
    // Selected option.
    bool PrelucreazaLegaturiOptiuniSel(const TTextLegaturi& Text, TKSClientDataSet* Table,
                                       TKSClientDataSet* TablePreturi, TFereastraUsa& Fereastra);
    bool PrelucreazaLegaturiAccesorii(const TTextLegaturi& Text, const TAccesoriuDeLegat& Element);

    // Evaluates only the conditions of a text for an opening. User conditions run only with a value object; the error
    // text of one raises EDoNotSendException.
    bool PrelucreazaLegaturiPlusIF(const QString& Legaturi, TCustomOchi* OchiBaza, TCustomOchi* Ochi,
                                   TPozitieProfilSDSJ PosLatura, TFuncScriptVal* AFuncScriptVal);

    // ---- The article adder ----

    enum class TTipModificareArticol { Nu, Adaugare, Modificare }; // nothing, a new row, a row increased
    struct TResultAdaugaArticol {
        TTipModificareArticol tma = TTipModificareArticol::Nu;
        QVariant CantitateInit_Anterioara{}; // of the row before it was increased
        double CantitateFinala = 0;          // with the optimisation's loss
    };
    // Completes the article from the catalogue and books it. The consumption tables stay on its rows.
    TResultAdaugaArticol AdaugaArticol(const TArticolConsum& Articol);

    // Stands on the article's row of FcdsPierderiP. Articles counted in pieces have none; a Null suffix fits any.
    bool cdsPierderiP_Locate(const QString& UM, const QString& CodSimplu, const QString& Culoare,
                             const QVariant& SufixCod);
    // The loss percent of the located rows: of the price table if it has the column, else of the article, else 0.
    static double ProcentPierdereArticol(const TDataSet& Table, const TDataSet* TablePret);

    // ---- Link texts read for steels and cut pieces; nothing is added ----
    // They are the same lines that the walks run: the same conditions hold, for the same element.

    // Every steel that the profile's links give, steels of steels included. Empty when called from inside itself.
    TArrayOfTCodOtelDXF CoduriOtelDinProfil(const TCerereCoduriOtel& Cerere);
    // The pieces to cut that an element's link text derives.
    TArrayOfTProfilLung ProfileDinMLPerML(const TCerereProfileDerivate& Cerere);
    // The same for the "AccExp" lines of an accessory's row in ATableOrig.
    std::vector<TAccesoriuDebitare> ArticoleDeDebitatDinAccExp(TKSClientDataSet& ATableOrig,
                                                               const TAccesoriuDeLegat& Element, TStringTreeNode* Nod,
                                                               TStringTreeNode* NodWarn);
    // Appends the codes that one line names as profiles or steels, whatever its conditions.
    static void AdaugaProfileDinFunctieDebitareFaraExecutie(const QString& AFunctie, QStringList& AProfile);
    // Length of the drip of the sash in AOchiToc, corrected for a false mullion beside it.
    double AjusteazaLungimeLacrimarPeDescInactiva(TOchi& AOchiToc, double Lung, double C_Bandou, double C_ActivStulp,
                                                  double C_InactivStulp) const;

    // The inner glazing bar that goes with the applied one on which the table stands.
    QString CodSpIntPtSpApl(const TDataSet& Table) const;
    TCoduriPieseSpros CodTeuCruceCapatDinSprosuri(TDataSet& Table, const QString& CodSpros,
                                                  const QString& CatCulSpros) const;

    // ---- User functions that the program calls at fixed points; their messages go to the two nodes ----

    // The colour code of a profile's article code. The function may change the profile's colours.
    QString FunctieCodCuloare(TProfil& AProfil, TFereastraUsa* AFerUsa, TDataSet& AcdsProfile,
                              bool AcdsProfileDejaPozitionat, TDataSet* AcdsCulori, TDataSet* AcdsCuloriApl,
                              TStringTreeNode* ANodTree, TStringTreeNode* ANodTreeWarn);
    // Supply term, minimum order quantity and optimisation mark after the function that the table's row names.
    TAprovizionare FunctieTermenAprovizionareProfil(const TProfil* AProfil, TAprovizionare Valori,
                                                    const TDataSet* AcdsProfile, TStringTreeNode* ANodTree,
                                                    TStringTreeNode* ANodTreeWarn);
    // The value of a named steel selection.
    QVariant FunctieArmaturaSel(const QString& ANume, const QStringList& AParam, const QString& ACodPr,
                                const TCuloareSimplu& ACuloare, TStringTreeNode* ANodTree,
                                TStringTreeNode* ANodTreeWarn);
    // True without the function.
    bool FunctieNoDeburringWelding(TFereastraUsa& AFerUsa, TStringTreeNode* ANodTree, TStringTreeNode* ANodTreeWarn);
    // The window's type by the function that the settings name.
    QString FunctieAutomataTipFereastra(TFereastraUsa& AFerUsa, TStringTreeNode* ANodTree,
                                        TStringTreeNode* ANodTreeWarn);
    // The glass goes to production (true without the function); mounted in the window (false without it).
    bool FunctieAddGlassToNVTalvik(TOchi& AOchi, TStringTreeNode* ANodTree, TStringTreeNode* ANodTreeWarn);
    bool FunctieAddGlassToNVTalvik_DelivOnWnd(TOchi& AOchi, TStringTreeNode* ANodTree, TStringTreeNode* ANodTreeWarn);
    // The text that a named function gives for an opening.
    QString FunctiePtOchiResultStr(const QString& ANumeFunctie, TOchi& AOchi, TStringTreeNode* ANodTree,
                                   TStringTreeNode* ANodTreeWarn);
    // False without the function.
    bool Functie_ModifyOrderAccessoryAfterWindowsConsumption(TAccesorii& AccCom, TStringTreeNode* ANodTree,
                                                             TStringTreeNode* ANodTreeWarn);
    // The value of an order's extra field after its function.
    QString FunctiePostProcesareCampSup(const QString& AFunctie, const QString& AValoare, TStringTreeNode* ANodTree,
                                        TStringTreeNode* ANodTreeWarn);

    // ---- Installation types ----

    bool EsteFaraMontaj(const QString& TipMontaj) const; // the name says "no installation"
    bool AreMontaj(const QString& TipMontaj) const;      // neither its name nor its catalogue row says so

    // ---- Link texts and names ----

    // The row's link text: of "FunctiiCaAcc", "FunctiiFereastra" or "FunctiiPanou" by the switches, else "Functii".
    QString TextLegaturiRand(const TDataSet& Table) const;
    static QStringList ImparteLiniiLegaturi(const QString& Legaturi); // trimmed, without comments and empty lines
    // Renames a code wherever it is a whole parameter; returns how often.
    static int ModificaCodInLegaturi(QString& Legaturi, const QString& CodV, const QString& CodN);

    bool ExistaFunctieSauScript(const QString& Nume) const; // a rule or a user function
    static bool FunctieIf(const QString& NumeF);            // a condition that stands before a rule
    bool FunctiePlusIf(const QString& NumeF) const;         // a condition that ends its text when false
    bool FunctieDimDebGen(const QString& NumeF) const;      // its lines derive pieces to cut

    // ---- For the rules, within the current context ----

    // Runs the link text of an article that a rule has just added.
    bool PrelucreazaLegaturiArticol(const QString& Legaturi, const QString& CodApelant, const QString& Apelant,
                                    double NrBuc, double Cant);
    // Calls a rule by name. An unknown one is reported and counts as true.
    bool ApeleazaFunctie(const QString& Nume, const QStringList& Param);
    // Runs a user function and routes its messages.
    QVariant ExecutaFunctieScript(const QString& Nume, const QStringList& Param, TTipApelFunctieScript Tip);
    // The rule that a call reaches behind its conditions, without evaluating them. The name is in upper case.
    static TApelFunctie EliminaConditiePrefix(TApelFunctie Apel);

    void CompleteazaValoriScript();          // fills the value object from the context
    void CompleteazaValoriScriptFeronerie(); // the same for a hardware article

    TComandaCFU* ComandaCurenta() const;                  // the order of the context; null without one
    TObjComanda* FereastraSauPanou() const;               // the window, else the panel
    bool ProfilCurbat() const;                            // the side or bar is arched
    bool ProfilCurbatInt1() const;                        // the bar is arched, or the side that its first end meets
    bool ProfilCurbatInt2() const;                        // the same at its second end
    QString TraduceTextConsum(const QString& Text) const; // translated when the settings ask for it

    // Add a text of the message catalogue, with its values, to INod. The second shows it when there is no node.
    void Eroare(const QString& Mesaj, const QStringList& Valori) const;
    void EroareSauMesaj(const QString& Text) const;

    TPieseDinScript FPieseDinScript; // of the text that is read, or of the user function that it is running

private:
    friend class TAdaugareArticol;
    friend class TContextPropriu;
    friend class TListaOteluri;

    struct TLinie { // of a link text, parsed
        QString Text;
        TApelFunctie Apel;       // no name: a syntax error
        const TFunctie* Functie; // null: no rule
    };
    using TLinii = std::shared_ptr<const std::vector<TLinie>>;
    struct TTotal {
        double Pret = 0, GreutateKg = 0;
    };

    static std::shared_ptr<TColoaneCunoscute> ColoaneNoi();
    TLinii Linii(const QString& Legaturi);
    QString PrimulParametru(const QString& Legaturi, const QString& Regula) const;
    bool Parcurge(const TTextLegaturi& Text, bool CuPregatire, const std::function<void()>& SeteazaContextul);
    bool PrelucreazaLegaturi(const QString& Legaturi, bool CuPregatire);
    void TrimiteMesajele(const TRezultatFunctieScript& Rezultat, TTipApelFunctieScript Tip);
    bool RuleazaLiniile(const std::vector<TLinie>& linii, bool CuPregatire);
    void CitesteLegaturi(const QString& Legaturi, const TCitireLegaturi& Citire);
    bool RuleazaFunctieUtilizator(const TApelFunctie& Apel, bool CuPregatire);
    void PuneProfilul(const TProfilDeLegat& Element);
    void PuneProfilulCitit(const TProfilDeLegat& Element, TFereastraUsa* Fereastra, const QVariant& LivrarePeFer);
    void PuneAccesoriul(const TAccesoriuDeLegat& Element, TAccesoriu& Accesoriu);
    bool ApeleazaRegula(const TFunctie* Functie, const QString& Nume, const QStringList& Param);
    bool ExecutaFunctieDinScript(const QString& Nume, const QStringList& Param);
    bool ConditieDinScript(const TApelFunctie& Apel, TFuncScriptVal& Val);
    void VerificaManoperaDeCurbare(const TTextLegaturi& Text, const TProfil& Profil);
    std::optional<QVariant> ApeleazaInContext(const QString& Nume, const QStringList& Param, TTipApelFunctieScript Tip,
                                              TStringTreeNode* Nod, TStringTreeNode* NodWarn,
                                              const std::function<void()>& SeteazaContextul);
    std::optional<QVariant> ApeleazaPentruOchi(const QString& Nume, TTipApelFunctieScript Tip, TOchi& Ochi,
                                               TStringTreeNode* Nod, TStringTreeNode* NodWarn);

    const std::unique_ptr<TFuncScriptVal> FValoriScript;
    const std::unique_ptr<TScriptFunctii> FScriptFunc;
    const std::shared_ptr<TColoaneCunoscute> FColoane; // the adder's fields of the tables that it has met
    QHash<QString, TLinii> FTexteCitite;

    int FNrContexte = 0;     // saved ones
    int FNrApelRecursiv = 0; // link texts within link texts
    int FNrReguli = 0;       // rules within rules
    bool FLantOprit = false; // a text led back to itself: nothing nests any more until the outermost text goes on
    bool FCoduriOtelDinProfil_DejaApelat = false;

    qint64 FID_ConsumElement = 0;
    int FPrimulCodUnicElement = 0, FNrBucTotalElement = 0;
    bool FswSeCalculezaPretTotal = false;
    double FPretTotal = 0, FGreutateTotalaKg = 0;
    QHash<QString, double> FPretTotalCat;
    TTotal FTotalElm;
    std::vector<TTotal> FTotaluriElm_Stack;
};
