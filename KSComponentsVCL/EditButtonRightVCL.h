// The dimension box as a control of desktop windows.
#pragma once

#include "KSComponents/drawing/EditButtonRight.h"

#include <QFrame>

class QLineEdit;
class QToolButton;

// Enter, Up and Down go to OnKeyDown and no further; Escape puts the last set text back and gives the focus to the parent;
// leaving the box in any other way changes nothing.
class TEditButtonRightVCL : public QFrame, public TEditButtonRight {
public:
    explicit TEditButtonRightVCL(QWidget* parinte);

    QString GetText() const override;
    void SetText(const QString& text) override;
    double ValueMM_Double() const override;
    void SetValueMM_Double(double mm) override;
    double DegreeValue() const override;

    bool SistemImperial() const override { return FSistemImperial; }
    void SetSistemImperial(bool v) override;
    int MaxNumberOfDigits() const override { return FMaxNumberOfDigits; }
    void SetMaxNumberOfDigits(int v) override;
    bool IntegerValues() const override { return FIntegerValues; }
    void SetIntegerValues(bool v) override { FIntegerValues = v; }

    bool ButtonVisible() const override;
    void SetButtonVisible(bool v) override;
    bool AutoSizeWidth() const override { return FAutoSizeWidth; }
    void SetAutoSizeWidth(bool v) override;
    const TFont& Font() const override { return FFont; }
    void SetFont(const TFont& font) override;

    int KSLeft() const override { return x(); }
    void SetKSLeft(int v) override { move(v, y()); }
    int KSTop() const override { return y(); }
    void SetKSTop(int v) override { move(x(), v); }
    int Width() const override { return width(); }
    void SetWidth(int v) override { resize(v, height()); }
    int Height() const override { return height(); }
    void SetHeight(int v) override { resize(width(), v); }

    bool Visible() const override { return !isHidden(); }
    void SetVisible(bool v) override { setVisible(v); }
    void BringToFront() override { raise(); }
    bool Focused() const override;

protected:
    bool eventFilter(QObject* sursa, QEvent* eveniment) override;

private:
    void ShowValue();
    void Reshow(); // after a change of unit or decimals; a typed text stays
    void FitWidth();

    QLineEdit* FEdit;
    QToolButton* FButton;
    std::optional<double> FValue;
    QString FValueText; // the value as shown: while it stands there, the exact value counts
    QString FSetText;   // what Escape brings back
    TFont FFont;
    int FMaxNumberOfDigits = 0;
    bool FSistemImperial = false, FIntegerValues = false, FAutoSizeWidth = false;
};

// From now on drawings get dimension boxes; called at the start of a desktop program.
void InstaleazaEditButtonRightVCL();
