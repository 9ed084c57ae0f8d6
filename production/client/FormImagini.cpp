/*
 * Draws the images of the found item, in one window the image at index 0 and in the other the one
 * chosen by a button, indexes 1 to 4. Both windows fetch a stream from the data module and pass it
 * to the paint box, which keeps the bytes and draws them at its next paint. ElementGasit loads an
 * image and Reseteaza empties the box.
 */
#include "production/client/FormImagini.h"

#include "KSComponents/Imagini.h"
#include "platform/desktop/EventErrors.h"
#include "production/client/PaintBoxImagine.h"

#include <QBuffer>
#include <QButtonGroup>
#include <QHBoxLayout>
#include <QPainter>
#include <QToolButton>

// ---- The box -----------------------------------------------------------------------------------------------------------

TPaintBoxImagine::TPaintBoxImagine() { setMinimumSize(40, 40); }

// The bytes are copied out because the callers' streams are temporaries that end with the call,
// while painting comes later and may be repeated. Null empties the box.
void TPaintBoxImagine::SetImagine(QIODevice* flux) {
    FImagine = flux ? flux->readAll() : QByteArray();
    // A null pixmap has size 0 x 0, so the next paint finds a different size and draws anew.
    FDesenata = {};
    update();
}

void TPaintBoxImagine::paintEvent(QPaintEvent*) {
    // The pixmap is kept in device pixels: a box of 200 x 100 at ratio 1.5 needs 300 x 150.
    // Resizing or moving to a screen with another ratio thus also causes a new drawing.
    const QSize pixeli = size() * devicePixelRatioF();
    if (FDesenata.size() != pixeli) {
        constexpr int Margine = 15;
        FDesenata = QPixmap(pixeli);
        FDesenata.setDevicePixelRatio(devicePixelRatioF());
        FDesenata.fill(palette().color(QPalette::Base));
        QPainter p(&FDesenata);
        p.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
        QBuffer flux(&FImagine);
        flux.open(QIODevice::ReadOnly);
        if (!FImagine.isEmpty()) DeseneazaImagineDinStream(flux, p, rect(), true, 0, Margine);
    }
    QPainter(this).drawPixmap(0, 0, FDesenata);
}

// ---- The windows -------------------------------------------------------------------------------------------------------

TFormImagine1::TFormImagine1(const TLegaturiSateliti& legaturi)
    : TFormSatelit(legaturi), PaintBox1(new TPaintBoxImagine) {
    auto* tot = new QHBoxLayout(this);
    tot->setContentsMargins({});
    tot->addWidget(PaintBox1);
}

void TFormImagine1::ElementGasit() { PaintBox1->SetImagine(dmTalvikC().CreateBlobStreamImagine(0).get()); }
void TFormImagine1::Reseteaza() { PaintBox1->SetImagine(nullptr); }

TFormImagine2::TFormImagine2(const TLegaturiSateliti& legaturi)
    : TFormSatelit(legaturi), FButoane(new QButtonGroup(this)), PaintBox2(new TPaintBoxImagine) {
    auto* butoane = new QVBoxLayout;
    butoane->setContentsMargins(4, 4, 4, 4);
    butoane->setSpacing(2);
    for (int i = 1; i <= 4; ++i) {
        auto* buton = new QToolButton;
        // Names and captions are one above the id: id 1 is sbtnImg2 with caption 2.
        buton->setObjectName(QStringLiteral("sbtnImg%1").arg(i + 1));
        buton->setText(QString::number(i + 1));
        buton->setCheckable(true);
        buton->setFocusPolicy(Qt::NoFocus);
        buton->setMinimumSize(33, 18);
        buton->setMaximumSize(33, 33);
        buton->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
        FButoane->addButton(buton, i);
        butoane->addWidget(buton, 1);
    }
    butoane->addStretch();
    auto* tot = new QHBoxLayout(this);
    tot->setContentsMargins({});
    tot->setSpacing(0);
    tot->addLayout(butoane);
    tot->addWidget(PaintBox2, 1);
    connect(FButoane, &QButtonGroup::idClicked, this, [this](int i) {
        Attempt([this, i] { PaintBox2->SetImagine(dmTalvikC().CreateBlobStreamImagine(i).get()); });
    });
}

// click() emits idClicked even if the button is checked already, so a new item always reloads its
// image.
void TFormImagine2::ElementGasit() { FButoane->button(1)->click(); }
void TFormImagine2::Reseteaza() { PaintBox2->SetImagine(nullptr); }
