/*
 * Shows one document image at a time, picked from a column of numbered buttons, and prints
 * documents by their number. A click, a found item or a call to ArataDocument leads to Afiseaza,
 * which hands the preview a stream from the data module. Button ids and stream indexes count from
 * 0, while captions and the numbers given to ArataDocument and TiparesteDocument count from 1.
 * Zoom and fit belong to the TFormPreviewImg class and not to this window, which moves them to and
 * from the settings.
 */
#include "production/client/FormDocument.h"

#include "KSComponents/FunctiiDataSet.h"
#include "KSComponents/KSClientDataSet.h"
#include "platform/desktop/EventErrors.h"
#include "platform/settings/Registru.h"
#include "platform/sql/SqlQuery.h"
#include "production/clientcore/desktop/PreviewImg.h"
#include "production/clientcore/desktop/TiparireDocument.h"

#include <QButtonGroup>
#include <QHBoxLayout>
#include <QToolButton>

namespace {
constexpr int NrButoane = 10;
const QString CheieZoom = QStringLiteral("Prev_TrackBarPos_IMG"), CheiePotrivire = QStringLiteral("Prev_Potrivire_IMG");
} // namespace

TFormDocument::TFormDocument(const TLegaturiSateliti& legaturi)
    : TFormSatelit(legaturi), FButoane(new QButtonGroup(this)), FPreview(new TFormPreviewImg) {
    auto* butoane = new QVBoxLayout;
    butoane->setContentsMargins(4, 4, 4, 4);
    butoane->setSpacing(2);
    for (int i = 0; i < NrButoane; ++i) {
        auto* buton = new QToolButton;
        buton->setObjectName(QStringLiteral("sbtnDoc%1").arg(i + 1));
        buton->setText(QString::number(i + 1));
        buton->setCheckable(true);
        buton->setFocusPolicy(Qt::NoFocus);
        buton->setMaximumSize(41, 41); // a low window makes them lower, so that all can be reached
        buton->setMinimumSize(41, 18);
        buton->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
        FButoane->addButton(buton, i);
        butoane->addWidget(buton, 1);
    }
    butoane->addStretch();
    auto* tot = new QHBoxLayout(this);
    tot->setContentsMargins({});
    tot->setSpacing(0);
    tot->addWidget(FPreview, 1);
    tot->addLayout(butoane);
    connect(FButoane, &QButtonGroup::idClicked, this, [this](int i) { Attempt([this, i] { Afiseaza(i); }); });
}

void TFormDocument::CitesteSetari(const TRegistru& registru) {
    TFormPreviewImg::SetZoom(registru.ReadInteger(CheieZoom, 100));
    const int potrivire = registru.ReadInteger(CheiePotrivire, piZoom);
    // A stored number outside piZoom to piPagina is brought to the nearer end before the cast, so
    // that a damaged setting cannot select a fit beyond that range.
    TFormPreviewImg::SetPotrivire(TPotrivireImagine(std::clamp<int>(potrivire, piZoom, piPagina)));
    FPreview->LoadImage(nullptr);
}

void TFormDocument::ScrieSetari(TRegistru& registru) const {
    registru.WriteInteger(CheieZoom, TFormPreviewImg::Zoom());
    registru.WriteInteger(CheiePotrivire, TFormPreviewImg::Potrivire());
}

void TFormDocument::Afiseaza(int index) { FPreview->LoadImage(dmTalvikC().CreateBlobStreamDocument(index).get()); }

void TFormDocument::ElementGasit() {
    if (dmTalvikC().FGasitProfile.isEmpty()) return;
    // setChecked does not emit idClicked, so the image has to be loaded by the call that follows.
    FButoane->button(0)->setChecked(true);
    Afiseaza(0);
}

void TFormDocument::Reseteaza() { FPreview->LoadImage(nullptr); }

void TFormDocument::ArataDocument(int nr) {
    // Number 3 clicks the button with id 2. For a number without a button, such as 11, the group
    // returns null and nothing happens.
    if (QAbstractButton* buton = FButoane->button(nr - 1)) buton->click();
}

void TFormDocument::TiparesteDocument(int nr) {
    const auto imagine = dmTalvikC().CreateBlobStreamDocument(nr - 1);
    if (!imagine) return;
    // The printer list may be shorter than the row of documents: with two entries, document 3 gets
    // an empty printer name instead of reading past the end.
    const bool areImprimanta = nr <= int(Legaturi().PrinterDoc.size());
    TiparesteImagineDocument({.Imagine = *imagine,
                              .IndexDoc = nr - 1,
                              .NrPagini = CitesteCampInt(*dmTalvikC().uqFerAccTerm, QStringLiteral("NrBucatiTotal"), 1),
                              .cdsTexteSup = Legaturi().cdsTexteSup},
                             areImprimanta ? Legaturi().PrinterDoc[std::size_t(nr - 1)] : QString());
}

void TFormDocument::PgUp() { FPreview->PagePrev(); }
void TFormDocument::PgDown() { FPreview->PageNext(); }
