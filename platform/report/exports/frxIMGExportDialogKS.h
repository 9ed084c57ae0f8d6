// The options form of the picture filters.
#pragma once

#include <QDialog>

class QCheckBox;
class QLabel;
class QLineEdit;
class QRadioButton;
class TfrxCustomImageExportKS;

class TfrxIMGExportDialogKS : public QDialog {
public:
    explicit TfrxIMGExportDialogKS(TfrxCustomImageExportKS& filter); // shows the filter's options

    void Apply();      // gives them back; EConvertError for a text that is no integer
    bool ChooseFile(); // asks for the filter's file name; false when the user cancels
    QString ProposedFileName() const;

    QRadioButton *AllRB, *CurPageRB, *PageNumbersRB;
    QLineEdit *PageNumbersE, *CompLevel, *Resolution;
    QCheckBox *SeparateCB, *CropPage;
    QLabel* lblPNGCom;

private:
    QWidget* MakePageRange();
    QWidget* MakeImageSettings();
    void ShowOptions();

    TfrxCustomImageExportKS& FFilter;
};
