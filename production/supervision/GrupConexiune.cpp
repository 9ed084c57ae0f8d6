// Shows the connection's settings and takes them back.
#include "production/supervision/GrupConexiune.h"

#include "production/clientcore/SetariConexiune.h"
#include "production/supervision/Asezare.h"

#include <QButtonGroup>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>

// Shows the database connection's settings in a group box and copies the edited values back on
// request. The constructor fills the controls once, and until Completeaza is called the edits live
// in them alone. The server type travels as a place in this list, which serves as the radio
// button's id both ways, so the list and the captions in the constructor must keep the same order.
static const QStringList TipuriServer = {u"MySQL"_s, u"SQL Server"_s, u"PostgreSQL"_s};

TGrupConexiune::TGrupConexiune(const TSetariConexiune& setari)
    : QGroupBox(u"Bază de date"_s), edtNumeServer(CasetaText("edtNumeServer")), edtPort(CasetaText("edtPort")),
      edtUser(CasetaText("edtUser")), edtParola(CasetaText("edtParola")),
      edtBazaDateNilvo(CasetaText("edtBazaDateNilvo")) {
    setObjectName(u"gbBazaDeDate"_s);
    QBoxLayout* tipuri = InColoana({});
    FTipServer = Optiuni(*tipuri, u"rbtnServer"_s,
                         {u"Server MySQL"_s, u"Server Microsoft SQL Server"_s, u"Server PostgreSQL"_s});
    // An unknown type has the index -1, for which there is no button, so none is checked.
    if (QAbstractButton* tip = FTipServer->button(int(TipuriServer.indexOf(setari.ServerType)))) tip->setChecked(true);
    edtParola->setEchoMode(QLineEdit::Password);

    auto* casete = new QGridLayout;
    const auto adauga = [casete](int rand, int coloana, QLabel* eticheta, QLineEdit* caseta, const QString& text) {
        caseta->setText(text);
        // Each pair takes two grid columns: pair 1 has its label in column 2 and its box in column
        // 3.
        casete->addWidget(eticheta, rand, 2 * coloana);
        casete->addWidget(caseta, rand, 2 * coloana + 1);
    };
    adauga(0, 0, Eticheta("lblNumeServer", u"Server"_s), edtNumeServer, setari.HostN);
    adauga(1, 0, Eticheta("lblPort", u"Port (0 pentru implicit)"_s), edtPort, setari.PortList);
    adauga(0, 1, Eticheta("lblUser", u"Utilizator"_s), edtUser, setari.UserN);
    adauga(1, 1, Eticheta("lblParola", u"Parolă"_s), edtParola, setari.Password);
    adauga(2, 1, Eticheta("lblBazaDateNilvo", u"Bază de date Nilvo"_s), edtBazaDateNilvo, setari.Database);
    casete->addWidget(Eticheta("lblPortKnocking", u"(separație cu virgulă pentru \"Port knocking\")"_s), 2, 0, 1, 2);
    setLayout(InRand({tipuri, {casete, 1}}));
    layout()->setSpacing(16);
    // A nested layout without a spacing of its own would take over the 16 of the row around it.
    tipuri->setSpacing(6);
    casete->setSpacing(6);
}

void TGrupConexiune::Completeaza(TSetariConexiune& setari) const {
    // With no button checked the id is -1 and value() gives an empty text.
    setari.ServerType = TipuriServer.value(FTipServer->checkedId());
    setari.HostN = edtNumeServer->text();
    setari.PortList = edtPort->text();
    setari.UserN = edtUser->text();
    setari.Password = edtParola->text();
    setari.Database = edtBazaDateNilvo->text();
}
