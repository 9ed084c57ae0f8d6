// Shows the pictures of the scanned profile, or that of its window.
#include "production/client/satellites/FormImagini.h"

#include "platform/desktop/EventErrors.h"
#include "production/client/satellites/Butoane.h"
#include "production/client/satellites/PaintBoxImagine.h"

#include <QButtonGroup>
#include <QVBoxLayout>

// Shows the element's pictures in two windows. The first has no buttons and loads picture index 0
// whenever an element is found; the second lets buttons 2 to 5 choose among the following ones. A
// reset empties either paint box by giving it a null picture.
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
    auto* tot = new QHBoxLayout(this);
    tot->setContentsMargins({});
    tot->setSpacing(0);
    tot->addLayout(ButoaneNumerotate(*FButoane, u"sbtnImg"_s, 2, 5, 33));
    tot->addWidget(PaintBox2, 1);
    connect(FButoane, &QButtonGroup::idClicked, this, [this](int nr) {
        // Button 2 loads index 1 and button 5 index 4; index 0 belongs to the first window.
        Attempt([this, nr] { PaintBox2->SetImagine(dmTalvikC().CreateBlobStreamImagine(nr - 1).get()); });
    });
}

// click() raises idClicked, so the button goes down and its picture loads by the same path as for
// the user.
void TFormImagine2::ElementGasit() { FButoane->button(2)->click(); }
void TFormImagine2::Reseteaza() { PaintBox2->SetImagine(nullptr); }
