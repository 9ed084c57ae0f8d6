// The documents of one window or accessory: a button for each, and a preview of the chosen one.
#pragma once

#include <QDialog>

class QBoxLayout;
class TDataSet;
class TFormPreviewImg;
class TNVTrsEngineV2;

class TFormDocumente : public QDialog {
public:
    TFormDocumente(QWidget* parinte, TNVTrsEngineV2& trs);

    // Offers "Doc1", "Doc2" ... of the current row, up to the first that is no field, and returns when the user has closed
    // the window. Its placement is kept in the settings file.
    void SetAndShow(const TDataSet& documente, const QString& fisierSetari);

private:
    QBoxLayout* const FButoane;
    TFormPreviewImg* const FFormPreview;
};
