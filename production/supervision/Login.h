// The dialog in which both supervision programs ask for user, password and language. The caller checks the password.
#pragma once

#include <QDialog>
#include <functional>

class QComboBox;
class QLineEdit;
class TNVTrsEngineV2;

class TFormLogin : public QDialog {
public:
    // Offers the languages under their display names and speaks the engine's.
    TFormLogin(QWidget* parinte, TNVTrsEngineV2& trs, const QStringList& limbi);

    QLineEdit *const edtUser, *const edtParola;
    std::function<void(const QString& limba)> cbxLimbaMainFormChange; // switches the engine to the chosen language

protected:
    void showEvent(QShowEvent* eveniment) override; // with an empty password, each time
    void keyPressEvent(QKeyEvent* tasta) override;
};
