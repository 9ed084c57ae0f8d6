// The settings panel: the database connection and the post, which "Salvează și închide" stores, and the local settings, which
// act while they are changed.
#pragma once

#include "platform/data/DataSource.h"
#include "production/client/settings/SetariLocale.h"

#include <QFrame>
#include <functional>
#include <vector>

class QBoxLayout;
class QButtonGroup;
class QCheckBox;
class QComboBox;
class QLineEdit;
class QPlainTextEdit;
class QSpinBox;
class TDataModuleTalvikClient;

class TPanouSetari : public QFrame {
public:
    TPanouSetari(QWidget* parinte, TDataModuleTalvikClient& dm, TDataSet& cdsTexteSup);

    void Arata(const TSetariLocale& setari); // fills all controls; calls nothing
    void LimbaSchimbata();                   // the titles of its table
    const TSetariLocale& Setari() const { return FSetari; }
    std::function<void()> OnSchimbare; // the user changed a local setting
    std::function<void()> OnSalveaza;

    // As the boxes stand.
    QString PosturiFinalFer() const;
    QString PosturiFinalAcc() const;

    // Stores connection and post. Raises when the connection's settings cannot be stored; then nothing is.
    void Salveaza();

private:
    QWidget* GrupConexiune();
    QWidget* GrupUrmarire();
    QWidget* GrupPost();
    QWidget* GrupFerestre();
    QWidget* GrupDispozitive();
    QWidget* GrupEticheta();
    QWidget* GrupContor();
    QWidget* GrupTexteSup();
    void ArataConexiuneaSiPostul();
    void CompleteazaListe(); // ports and printers: asked for when the panel is first shown

    // Controls that show one local setting each and change it.
    using S = TSetariLocale;
    template <class T>
    struct TLegatura {
        std::function<T(const S&)> Citeste;
        std::function<void(S&, const T&)> Scrie;
    };
    template <class T>
    static TLegatura<T> Camp(T S::*camp);
    QCheckBox* Bifa(const char* nume, const QString& text, const TLegatura<bool>& legatura);
    QLineEdit* Caseta(const char* nume, const TLegatura<QString>& legatura, int lungime = 0);
    QComboBox* Lista(const char* nume, const QStringList& texte, const TLegatura<QString>& legatura);
    void Optiuni(QBoxLayout* loc, const char* nume, const QStringList& texte, const TLegatura<int>& legatura);
    void Schimbat();

    TDataModuleTalvikClient& FdmTalvikC;
    TDataSource FdsTexteSup;
    TSetariLocale FSetari;
    std::vector<std::function<void()>> FArata; // one for each control: from FSetari
    bool FListeComplete = false;

    QButtonGroup* FTipServer = nullptr; // ids: places in the list of server types
    QLineEdit *edtNumeServer = nullptr, *edtBazaDateNilvo = nullptr, *edtPort = nullptr, *edtUser = nullptr,
              *edtParola = nullptr, *edtStatie = nullptr, *edtLocatie = nullptr;
    QSpinBox *UpDownIntarziere = nullptr, *UpDownPost = nullptr;
    QPlainTextEdit *MemoPosturiFinalFer = nullptr, *MemoPosturiFinalAcc = nullptr;
    QComboBox *dscboxInputPort = nullptr, *dscboxPrinterPort = nullptr;
    std::vector<QComboBox*> FPrinterDoc;
};
