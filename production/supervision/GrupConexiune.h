// The group "Bază de date" of both programs' settings: how to reach the database server.
#pragma once

#include <QGroupBox>

class QButtonGroup;
class QLineEdit;
struct TSetariConexiune;

class TGrupConexiune : public QGroupBox {
public:
    explicit TGrupConexiune(const TSetariConexiune& setari);

    void Completeaza(TSetariConexiune& setari) const; // with what the controls hold

private:
    QButtonGroup* FTipServer; // ids: places in the list of server types
    QLineEdit *edtNumeServer, *edtPort, *edtUser, *edtParola, *edtBazaDateNilvo;
};
