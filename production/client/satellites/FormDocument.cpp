// Shows, turns and prints the documents of the scanned element.
#include "production/client/satellites/FormDocument.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "platform/base/Exception.h"
#include "platform/desktop/EventErrors.h"
#include "platform/settings/Registru.h"
#include "platform/sql/SqlQuery.h"
#include "production/client/satellites/Butoane.h"
#include "production/clientcore/desktop/PreviewImg.h"
#include "production/clientcore/desktop/TiparireDocument.h"

#include <QButtonGroup>
#include <QVBoxLayout>

namespace {
// Stored under the same keys by ScrieSetari and read back by CitesteSetari, where a missing zoom
// also marks a workstation that has saved nothing yet.
const QString CheieZoom = u"Prev_TrackBarPos_IMG"_s, CheiePotrivire = u"Prev_Potrivire_IMG"_s;
} // namespace

TFormDocument::TFormDocument(const TLegaturiSateliti& legaturi)
    : TFormSatelit(legaturi), FButoane(new QButtonGroup(this)), FPreview(new TFormPreviewImg) {
    auto* tot = new QHBoxLayout(this);
    tot->setContentsMargins({});
    tot->setSpacing(0);
    tot->addWidget(FPreview, 1);
    tot->addLayout(ButoaneNumerotate(*FButoane, u"sbtnDoc"_s, 1, 10, 41));
    // idClicked follows a press and a click() from code, but not setChecked(), so code that only
    // checks a button must load the document itself.
    connect(FButoane, &QButtonGroup::idClicked, this, [this](int nr) { Attempt([this, nr] { Afiseaza(nr); }); });
}

void TFormDocument::CitesteSetari(const TRegistru& registru) {
    // Zoom and fit belong to the preview class, not to FPreview, so they are set without an
    // object.
    TFormPreviewImg::SetZoom(registru.ReadInteger(CheieZoom, 100));
    // A new workstation shows documents in their whole width.
    const int implicit = registru.ValueExists(CheieZoom) ? piZoom : piLatime;
    const int potrivire = registru.ReadInteger(CheiePotrivire, implicit);
    // A stored number out of range goes to the nearest end before the cast, so that no value
    // outside piZoom to piPagina becomes the enum.
    TFormPreviewImg::SetPotrivire(TPotrivireImagine(std::clamp<int>(potrivire, piZoom, piPagina)));
    FPreview->LoadImage(nullptr);
}

void TFormDocument::ScrieSetari(TRegistru& registru) const {
    registru.WriteInteger(CheieZoom, TFormPreviewImg::Zoom());
    registru.WriteInteger(CheiePotrivire, TFormPreviewImg::Potrivire());
}

// Buttons count from 1 and documents from 0: button 3 loads index 2. The owner of the stream is a
// temporary, so the pointer is meant for this call only.
void TFormDocument::Afiseaza(int nr) { FPreview->LoadImage(dmTalvikC().CreateBlobStreamDocument(nr - 1).get()); }

void TFormDocument::ElementGasit() {
    // Without a profile, the picture and the pressed button stay as they were.
    if (dmTalvikC().FGasitProfile.isEmpty()) return;
    // setChecked() does not raise idClicked, hence the explicit load after it.
    FButoane->button(1)->setChecked(true);
    Afiseaza(1);
}

void TFormDocument::Reseteaza() { FPreview->LoadImage(nullptr); }

void TFormDocument::ArataDocument(int nr) {
    // A number without a button gives null and nothing happens; otherwise click() both presses the
    // button and loads, even if it was down already.
    if (QAbstractButton* buton = FButoane->button(nr)) buton->click();
}

bool TFormDocument::TiparesteDocument(int nr) {
    const auto imagine = dmTalvikC().CreateBlobStreamDocument(nr - 1);
    // Raised before the print call, so a missing document prints nothing.
    if (!imagine)
        throw EMesajUtilizator(dmTalvikC().Mesaj(u"Elementul nu are documentul %s!"_s, {QString::number(nr)}));
    // The printer list counts from 0: document 3 needs at least three entries and takes entry 2.
    // With a shorter list an empty name is passed on.
    const bool areImprimanta = nr <= int(Legaturi().PrinterDoc.size());
    TiparesteImagineDocument({.Imagine = *imagine,
                              .IndexDoc = nr - 1,
                              .NrPagini = CitesteCampInt(*dmTalvikC().uqFerAccTerm, u"NrBucatiTotal"_s, 1),
                              .cdsTexteSup = Legaturi().cdsTexteSup},
                             areImprimanta ? Legaturi().PrinterDoc[std::size_t(nr - 1)] : QString());
    return true;
}

void TFormDocument::PgUp() { FPreview->PagePrev(); }
void TFormDocument::PgDown() { FPreview->PageNext(); }
