// Counts the seconds down before the first connect.
#include "production/client/dialogs/FormIntarzierePornire.h"

#include "design/definitions/engine/LegaturiProces.h"
#include "production/client/satellites/Butoane.h"

#include <QDialog>
#include <QLabel>
#include <QTimer>
#include <QVBoxLayout>

// Shows a dialog that counts secunde down and returns when it closes, by the timer, the button or
// Esc; the caller is not told which. The function blocks in exec, so the timer and the lambdas can
// work on its locals by reference.
void AsteaptaPornirea(int secunde) {
    QDialog forma(nullptr, Qt::Dialog | Qt::WindowTitleHint);
    forma.setObjectName(u"FormIntarzierePornire"_s);
    forma.setWindowTitle(TraduceTextGeneral(u"Așteptare"_s));
    auto* Label1 = new QLabel;
    Label1->setObjectName(u"Label1"_s);
    Label1->setAlignment(Qt::AlignCenter);
    QFont font(u"Arial"_s);
    font.setPixelSize(27);
    Label1->setFont(font);
    auto* Button1 = new TButonMare("Button1", TraduceTextGeneral(u"Conectare imediată"_s));
    auto* tot = new QVBoxLayout(&forma);
    tot->setContentsMargins(24, 24, 24, 20);
    tot->setSpacing(20);
    tot->addWidget(Label1, 1);
    tot->addWidget(Button1);
    forma.setFixedSize(340, 180);

    const auto arata = [&] { Label1->setText(TraduceTextGeneral(u"%1 secunde"_s).arg(secunde)); };
    QTimer Timer1;
    Timer1.setInterval(1000);
    // Starting from 3 it shows 3, 2, 1 and 0, and closes with the 0 after three seconds. The first
    // text is set before the timer starts, or the label would be empty for a second.
    QObject::connect(&Timer1, &QTimer::timeout, &forma, [&] {
        --secunde;
        arata();
        if (secunde < 1) forma.accept();
    });
    QObject::connect(Button1, &QPushButton::clicked, &forma, &QDialog::accept);
    arata();
    Timer1.start();
    forma.exec();
}
