// Hands the chosen document to the preview.
#include "production/supervision/watch/DocumenteUI.h"

#include "platform/data/DataSet.h"
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"
#include "production/clientcore/desktop/PreviewImg.h"
#include "production/clientcore/desktop/TexteFereastra.h"
#include "production/supervision/Asezare.h"

#include <QBuffer>
#include <QPushButton>

// Shows a row of numbered buttons above an image preview in a modal window. SetAndShow adds the
// buttons, restores the placement, blocks in exec and stores the placement once the window closes.
// Buttons are added and never removed, so an object is meant for one call.
TFormDocumente::TFormDocumente(QWidget* parinte, TNVTrsEngineV2& trs)
    : QDialog(parinte), FButoane(InRand({})), FFormPreview(Denumit(new TFormPreviewImg, "FormPreviewImg")) {
    setObjectName(u"FormDocumente"_s);
    setWindowTitle(u"Documente"_s);
    FButoane->setSpacing(2);
    setLayout(InColoana({FButoane, {FFormPreview, 1}}));
    resize(800, 640);
    TraduceFereastra(*this, trs);
}

void TFormDocumente::SetAndShow(const TDataSet& documente, const QString& fisierSetari) {
    for (int nr = 1; const TField* camp = documente.FindField(u"Doc%1"_s.arg(nr)); ++nr) {
        // The handler keeps the field's pointer, not its bytes, and reads them at each click. The
        // dataset must therefore stay on its row until exec returns.
        QPushButton* buton = Buton("", QString::number(nr), [this, camp] {
            QBuffer flux;
            flux.setData(camp->AsBytes());
            flux.open(QIODevice::ReadOnly);
            FFormPreview->LoadImage(&flux);
        });
        buton->setObjectName(u"btnDoc%1"_s.arg(nr));
        buton->setFixedSize(32, 32);
        buton->setCheckable(true);
        buton->setAutoExclusive(true);
        FButoane->addWidget(buton);
    }
    FButoane->addStretch();
    RestaureazaPozitieForma(*this, objectName(), fisierSetari);
    exec();
    SalveazaPozitieForma(*this, objectName(), fisierSetari);
}
