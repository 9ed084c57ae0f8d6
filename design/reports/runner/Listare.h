// The report runner: selects a report of the catalogue, has the listing tables built for the orders that it was handed,
// prepares the template over them and saves the pages.
//
//     SelecteazaRaport, CreazaTabeleRaportSelectat, GenereazaRaportSelectat, then a preview, a print or an export
//
// SaveDocToStream does all of it for one order. The sources beside this header take one step each.
#pragma once

#include "KSComponents/data/KSClientDataSet.h"
#include "containers/SetariDateMemory.h"
#include "design/engine/Dialog.h"
#include "design/reports/runner/LogoExtern.h"

#include <memory>
#include <vector>

class QBuffer;
class TComandaCFU;
class TCreareTableleListare;
class TDateLoc;
class TfrxCustomExportFilter;
class TfrxReport;
class TNVEngine;
class TScriptRaportFaraUI;
class TVariabile_NV;
struct TfrxDBDataset;
struct TFiltreExport;
struct TListaProfile;

enum TFormatDocument { fdJPEG, fdPDF, fdPNG, fdEMF, fdHTML };

// Where and how a document is saved.
struct TSalvareDocument {
    TFormatDocument FormatDocument = fdPDF;
    QString sCaleSalvare{}; // the file's name is this, "(", the first free number, ")." and the format's extension
    QBuffer* AOutStream = nullptr; // when given it is emptied and takes the document; the name is chosen all the same
    bool ACompressed = true, AEmbeddedFonts = true; // PDF
    int dpi = 96;                                   // pictures
    bool swPastreaza_ExclusLaListare = false;       // for CreazaTreeOferte
    int FiltruCodUnicElement = 0;                   // above 0: the one element of a window list
};

// At most one for each engine, on the engine's thread; only a host that runs reports creates it. All runners of the
// process prepare and save one at a time.
class TListare {
public:
    using TComenzi = std::vector<TComandaCFU*>;

    explicit TListare(TNVEngine* NVEngine); // REQUIRES the engine to have catalogue, local database and listing tables
    ~TListare();

    TfrxReport& frxReport1() const { return *FfrxReport1; }
    TCreareTableleListare& CreareTab() const {
        return *FCreareTab;
    }                                                  // also takes ApelPentruNVTalvik, AfiseazaMesajeTree
    TFiltreExport& Filtre() const { return *FFiltre; } // the exports that a preview offers
    void EnableThreadSafe(); // from now on no template waits for a person, and errors of exports end in messages

    TLogoExtern LogoExtern;
    int SetariGenerale_CodCP = 0;              // the production cycle that templates get as "CodCicluProd"
    QBuffer* StreamSavePDFLaListare = nullptr; // see SalveazaInStreamPDFLaListare

    // ---- The orders; none is owned ----

    TComenzi ListaComenzi;             // as the caller hands them over
    TComenzi ListaComenziSel;          // those on which the report runs
    TComandaCFU* ComandaSel = nullptr; // the selected one, when it is the only one
    // A host may choose the orders itself. Both get swPastreaza_ExclusLaListare; the second, which may be empty, runs at
    // the start of every save.
    std::function<void(bool)> CreazaListaComenziSel, CreazaTreeOferte;
    void CreazaListaComenziSelImplicit(); // selects all
    void GolesteListaComenzi();
    QString CoduriUniceOfertaComenziSel() const; // joined by ", "

    // For a host's window of reports: when it opens, and when it closes, which includes everything in listings again.
    void FormShow();
    void FormHide();
    void RefreshBazaDate();

    // ---- The list of reports, and selecting one (ListareSelectie.cpp) ----

    TKSClientDataSet cdsSetariRapoarte_Loc, cdsClonaSetariRap; // a row for each report; a second cursor on them
    void IncarcaSetariRapoarte(bool AObligatoriu);             // reads them again: when they changed, or in any case
    bool RaportDinCdsSetariRapoarte_Loc_EsteVizibil() const;   // the user may see the current row's report
    struct TRapoarteVizibile {
        QStringList Denumiri, Traduse;
    };
    TRapoarteVizibile CompleteazaListaRapoarteVizibile();
    QString DenumireRaportSelectat() const;
    QStringList frxReport1_GetReportList(bool swCuExtensie) const; // the templates in the report folder

    // Makes the report current and loads its template. For a missing report or template it throws EDoNotSendException
    // with swMesajeEroare, else returns false. After any failure no template is loaded.
    bool SelecteazaRaport(const QString& Denumire, bool swCuTraducere, bool swMesajeEroare);
    bool swUltimulRapSel() const { return FswUltimulRapSel; } // the last selection succeeded
    void ResetLastReportFile() { FLastReportFile.clear(); }   // the next report is loaded and translated anew

    void TraduceRapoarte_Denumiri(); // adds the names of all reports to the translation's additions
    void TraduceToateRapoartele(const std::function<void(const QString&)>& AfisMesaj); // and the texts of all templates

    TKSClientDataSet cdsVisibleDoc; // which documents the user shows: "Denumire", "Vizibil"
    void Save_cdsVisibleDoc();

    // ---- Tables and variables (ListareTabele.cpp, ListareVariabile.cpp) ----

    // Selects and checks the orders, builds the tables that the current report asks for and sets the variables.
    // Returns mrCancel when the user cancelled, or the orders were refused with a message.
    TModalResult CreazaTabeleRaportSelectat(bool swPastreaza_ExclusLaListare = false, int FiltruCodUnicElement = -1,
                                            bool swCuVerificareRezistenta = false);

    // The variables that templates read. Building the tables clears them: set your own after it.
    void Rapoarte_SetParam(const QString& VarName, const QVariant& Value) { VariabileFR.SetValue(VarName, Value); }
    QVariant Rapoarte_GetParam(const QString& VarName) const { return VariabileFR.GetValue(VarName); }
    void SetCodBareOptimizare(const QString& text);
    void SetCodSetariMasini(const QString& text);
    void SetDenSetariMasini(const QString& text);
    void SetNrFisierCNC(int numar);
    void SetNrStocOpti(int numar);
    // Sets "NumeComenzi" and "CoduriUniceComenzi": of the orders whose pieces these lists hold, else of the selected ones.
    void GenereazaNumeComenziSiScrieInParamRapoarte(const std::vector<TListaProfile>* AListaProfile = nullptr);
    void ActualizeazaFunctiiTS(); // rewrites the script's table functions to their forms that name the engine

    // ---- Preparing and saving (ListareGenerare.cpp) ----

    struct TRaportGenerat {
        bool Generat = false;
        bool TotalPretCalculat = false; // the report wrote the offer's total
        QString Mesaj{};                // why it was not prepared
    };
    // Prepares the pages, then stores the offer's total and the extra fields that the template's script has computed.
    TRaportGenerat GenereazaRaportSelectat();
    TRaportGenerat GenereazaRaportOferta(TComandaCFU& comanda); // runs the first report of the list, the offer

    struct TDocumentSalvat {
        QString Fisier{}; // empty when there is no document,
        QString Mesaj{};  // and then this tells why
    };
    // Runs the report on the orders handed over. Throws for a missing report or template and a damaged template.
    TDocumentSalvat SalveazaRaportXInFormatX(const QString& NumeRaport, const TSalvareDocument& Salvare);
    TDocumentSalvat SaveDocToStream(TComandaCFU& comanda, const QString& sDocument, const TSalvareDocument& Salvare);
    void SalveazaInStreamPDFRaportCurentGenerat(QBuffer& AStream); // the pages as they are
    void SalveazaInStreamPDFLaListare();                           // into StreamSavePDFLaListare, when that is set

    // What is only exported becomes only printed and the other way round, for printers that write PDF. Returns whether
    // there was any such object; the report is then prepared again.
    bool InverseazaVisibilityExportPrint();
    static void ConvertRTF2HTML(QString&) {} // leaves the text as it is

    // ---- Answering a dealer (RaspunsEmail.cpp) ----

    // Saves the reports, one name a line, as PDF files and queues a request for the mail sender, which it starts.
    void TrimiteRaspunsEmail(TComandaCFU* comanda, const QString& AListaDoc, const QString& sCorpMesaj,
                             const QString& sTitluMesaj);
    QString ProgramEmail = u"NilvoEmailSender"_s; // the sender's executable, in the program's folder

private:
    class TDoarComanda;
    class TVederiTabele;

    void LeagaEvenimentele();
    void LeagaSeturileDeDateRaport();
    void IncarcaVisibleDoc();

    bool IncarcaMacheta(const QString& fisier);
    void UitaMacheta();
    void ReiaMacheta();                    // as it was before a document changed it
    void AscundeDialogurile();             // when nobody is to be asked
    bool Bifat(const QString& camp) const; // in the current row of the settings

    bool ComenzileSuntPermise();
    void CopiazaDateOferteInListaOferteSiClienti();
    void PregatesteListarea();
    TModalResult CreazaTabelele(int FiltruCodUnicElement);
    void CreazaTabeleDeProductie(int FiltruCodUnicElement);

    void SeteazaParametriiRaportului();
    void SeteazaVariabileleComenzii();
    void SeteazaValorileGlobale();
    void DeschideOfertaSiComenzile();
    void DeschideClientii();
    std::optional<QString> Adresa(const QString& nume) const; // the handle behind "NVEngine" and its three fellows

    bool ScrieTotalPret();
    void ScrieCampurileSuplimentare();
    TDocumentSalvat Exporta(const QString& NumeRaport, const TSalvareDocument& Salvare);
    std::unique_ptr<TfrxCustomExportFilter> FiltruDeSalvare(const TSalvareDocument& Salvare,
                                                            const QString& titlu) const;

    QString AdresaDealerului(const TComandaCFU& comanda);
    void PornesteProgramulDeEmail(const QString& jurnal) const;

    TNVEngine* const FNVEng;
    TVariabile_NV* const FVarNV;
    TDateLoc* const NVEng_DateLoc;
    TSetariDateMemory VariabileFR;
    QString FSetariGenerale_NumeComenzi, FSetariGenerale_CoduriUniceComenzi; // at most 1000 characters each
    QString FLastReportFile; // the template that is loaded and translated; empty: none
    bool FswUltimulRapSel = false, FswMachetaTradusa = false;
    bool FswMachetaFolosita = false, FswRaportGenerat = false; // since the template was loaded
    bool FswListareIntreaga = false;                           // the last tables left out nothing of the order

    std::vector<TfrxDBDataset> FLegaturi;
    std::unique_ptr<TScriptRaportFaraUI> FScriptFaraUI;
    std::unique_ptr<TfrxReport> FfrxReport1;
    std::unique_ptr<TFiltreExport> FFiltre;
    std::unique_ptr<TCreareTableleListare> FCreareTab;
};

// While one lives the runner works on that order alone, whatever the host has installed. It leaves no orders behind.
class TListare::TDoarComanda {
public:
    TDoarComanda(TListare& listare, TComandaCFU& comanda);
    ~TDoarComanda();

private:
    TListare& FListare;
    const std::function<void(bool)> FCreazaListaComenziSel, FCreazaTreeOferte;
};
