// What the main windows of the watch console and of the administration program share: language, login dialog, the key
// chord of the hidden SQL window, closing, and the program around the window.
#pragma once

#include <QWidget>
#include <functional>
#include <memory>

class QComboBox;
class QLabel;
class TFormLogin;
class TNVTrsEngineV2;

class TFormSupervizare : public QWidget {
public:
    ~TFormSupervizare() override;

    // Asks for the login when there is a connection, then shows the window. False: no login was accepted, nothing was
    // shown, and the program ends.
    virtual bool Porneste() = 0;

protected:
    TFormSupervizare(const char* nume, const QString& titlu);

    // REQUIRES FFisierIni. Selects the stored language, "implicita" while none is stored; when the list lacks it,
    // "rezerva" or else the list's first. Translates the controls that exist. The engine outlives them.
    void PregatesteLimba(TNVTrsEngineV2& trs, const QStringList& limbi, const QString& implicita,
                         const QString& rezerva = {});
    QLayout* ControaleLimba();               // the language list and the version, for the settings tab
    void SchimbaLimba(const QString& limba); // by display name; stores the choice
    std::unique_ptr<TFormLogin> CreeazaLogin();
    void ArataFereastra(); // where the user left it

    virtual void LimbaSchimbata() = 0;  // the captions are translated: grids and lists are due
    virtual void DeschideFormSQL() = 0; // the chord was pressed after an accepted login
    // At closing. When the first raises, the user may stay and correct what he typed; an error of the second is shown.
    virtual void SalveazaModificarile() = 0;
    virtual void SalveazaAspectul() = 0;

    void closeEvent(QCloseEvent* eveniment) override;
    bool eventFilter(QObject* obiect, QEvent* eveniment) override;

    QString FFisierIni;
    bool FLogat = false; // a login was accepted

private:
    TNVTrsEngineV2* FTrs = nullptr;
    QStringList FLimbi;
    QComboBox* const cbxLimba;
    QLabel* const lblVer;
    bool FStartOK = false;                  // the window was shown; nothing is saved before
    bool swInitializeazaPornireSQl = false; // the last key was the chord's first
};

// The whole of a program's main function. Errors are shown, and unexpected ones go to the crash reports.
int RuleazaProgramul(int argc, char** argv, const QString& nume,
                     const std::function<std::unique_ptr<TFormSupervizare>()>& creeaza);
