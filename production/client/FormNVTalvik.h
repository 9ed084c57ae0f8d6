// The main window of a workstation: takes the codes that readers and users enter, hands them to the data module and shows
// what came of them: a large message, the state of the login at the bottom, and the satellite windows.
//
// Split by subject: FormNVTalvik.cpp (the window, its satellites, its settings) and CoduriFormNVTalvik.cpp (readers and
// codes).
#pragma once

#include "production/client/SunetOK.h"
#include "production/client/readers/CititorSerial.h"
#include "production/client/satellites/Sateliti.h"
#include "production/client/settings/SetariLocale.h"

#include <QMainWindow>
#include <QTimer>

class QCheckBox;
class QKeyEvent;
class QLabel;
class QLineEdit;
class QMdiArea;
class QMdiSubWindow;
class TPanouMesaj;
class TPanouSetari;

struct TLegaturiFereastra {
    // A message box. With a caption "anulare" it has a second button, which answers false, also to Enter.
    std::function<bool(const QString& text, TTipDialog tip, const QString& anulare)> Dialog;
    std::function<void()> OpresteCalculatorul; // the code SHUTDOWN
    std::span<const TTipSatelit> Sateliti = ::Sateliti();
};

class TFormNVTalvik : public QMainWindow {
public:
    // Connects to the server, after the start delay; without a connection the window works all the same, and each code
    // tries again.
    explicit TFormNVTalvik(TLegaturiFereastra legaturi);
    ~TFormNVTalvik() override; // stores the local settings

    void Porneste(); // once, when the window is shown: opens reader and satellites

    TDataModuleTalvikClient& dmTalvikC() const { return *FdmTalvikC; }
    bool TrebuieRepornit() const { return FswRestart; } // settings were saved that a new run must read

    // Every code comes here, whatever reader it is from. One that comes while another is handled (a dialog is open) waits.
    void ProceseazaCodCitit(const QString& cod);
    void LogOff();

protected:
    bool eventFilter(QObject* obiect, QEvent* e) override;

private:
    // The window (FormNVTalvik.cpp).
    void CreeazaControale();
    void CreeazaModulDate();
    // Whether to connect again to a server that is away. Codes scanned meanwhile wait until what has asked is over.
    bool IntreabaDeReconectare(const QString& text, TTipDialog tip);
    void Conecteaza(); // unless there is a connection; raises
    void Mesaj(const QString& text, TTipDialog tip) { FLegaturi.Dialog(text, tip, {}); }
    void ScrieSetari();
    void AplicaSetari(); // the local settings to data module and satellites
    void SetariSchimbate();
    void DeschideCititorul();
    bool PoateSchimbaSetari(); // connects first
    void DeschideSetari();     // or closes them again
    void DoarAdmin();          // says who may
    void InchideSetari();
    void SalveazaSetari();
    void Cascada();
    void ArataPostul();
    void Traduce();
    void AsazaPanourile();
    static void ScriePeBara(QLabel& eticheta, const QString& text);
    void DeschideSQL();

    struct TSatelit {
        const TTipSatelit& Tip;
        QMdiSubWindow* Cadru = nullptr; // null while closed
        TFormSatelit* Fereastra = nullptr;
        QRectF Parti{}; // its place, as parts of the area
        QRect Asezat{}; // what came of it; another place is the user's
    };
    bool TrebuieDeschis(const TTipSatelit& tip) const;
    void DeschideSatelit(TSatelit& s);
    void AsazaSatelitul(TSatelit& s);
    void ZonaSchimbata(QSize inainte);
    void InchideSatelit(TSatelit& s);
    // Tells all open satellites. The error of one does not keep the others from hearing it.
    void Spune(const std::function<void(TFormSatelit&)>& ce);
    void TiparesteDocument(int nr); // raises EMesajUtilizator when nothing is printed

    // Codes (CoduriFormNVTalvik.cpp).
    void ProceseazaCodurile(); // those that wait
    void ProceseazaUnCod(const QString& cod);
    bool TrateazaCodul(const QString& cod); // false: the satellites need not follow
    void DupaLoginReusit();
    void ReseteazaAfisari();
    void AfiseazaMesajMare();
    void AfiseazaContoarele();
    void IaTastele(); // those that wait for the window
    bool DoarCoduri() const;
    bool TastaApasata(const QKeyEvent& e);        // true: the key goes no further
    bool AdaugaLaCod(const QKeyEvent& e, int vk); // true: the key belongs to a code
    void DupaLiniste();                           // 100 ms without a key
    void IncheieCodul(QString cod);
    void EnterInCititor();
    void IntroducereManuala(bool manuala);
    void PastreazaFocusul();
    void UtilizatorSchimbat(const QString& text);

    TLegaturiFereastra FLegaturi;
    const std::unique_ptr<TKSClientDataSet> FcdsTexteSup;
    std::unique_ptr<TDataModuleTalvikClient> FdmTalvikC;
    std::unique_ptr<TLegaturiSateliti> FLegaturiSateliti;
    std::vector<TSatelit> FSateliti;
    TSetariLocale FSetari;
    bool FPreluareSetariLaPornireOK = false; // only settings that were read are written back
    bool FswRestart = false;

    QMdiArea* FZona = nullptr;
    TPanouMesaj* pnlMesajMare = nullptr;
    TPanouSetari* pnlSetari = nullptr;
    QWidget* Panel4 = nullptr; // the status bar; its colour tells whether somebody is logged in
    QLabel* lblPostCurent = nullptr;
    QLabel *lblNumeUser = nullptr, *lblNrFerAzi = nullptr, *lblCodCurent = nullptr;
    QLineEdit* edtCititor = nullptr;
    QCheckBox* cbxManual = nullptr;

    // The keys since the last silence. What a reader types comes fast and is a code by itself; all else is typed by hand,
    // stands in the reader box and ends with Enter.
    struct TSirTaste {
        QString Cod;
        int Taste = 0;
        quint64 Prima = 0, Ultima = 0; // when they were pressed, ms
        bool EsteAlCititorului() const;
    } FSir;
    QTimer TimerCititor;      // ends a reader's code
    QTimer TimerFocusCititor; // brings the focus back from the satellites
    QTimer TimerLogoff{this}; // logs off after the post's minutes without a code
    TCititorSerial ComPortScaner;
    TSunetOK FSunetOK;
    bool FInLucru = false;  // a code is being handled
    bool FIntreaba = false; // IntreabaDeReconectare was called, and what has called it is not over
    bool FIaTastele = false;
    QStringList FCoduriInAsteptare;
    QStringList FEroriSateliti;  // of the code being handled
    bool FPrimaTastaSQL = false; // the last key was the first one of the SQL window's chord
    QWidget* FFormSQL = nullptr;
};
