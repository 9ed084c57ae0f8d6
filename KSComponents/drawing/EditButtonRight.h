// The dimension box that the editing view lays over a window's drawing: an interface, because the window model names it
// and also runs in services, which have no windows. The control is TEditButtonRightVCL.
#pragma once

#include "platform/base/Font.h"

#include <QString>
#include <functional>
#include <optional>

class TOchi;

enum TCotaBandouSelectat { // which dimension of the selected bar a box shows: its ends from the sides they rest on, its angle
    tcbsLatBaza1P1,
    tcbsLatBaza1P2,
    tcbsLatBaza2P1,
    tcbsLatBaza2P2,
    tcbsLatBaza1P1T,
    tcbsLatBaza1P2T,
    tcbsLatBaza2P1T,
    tcbsLatBaza2P2T,
    tcbsUnghi
};

constexpr double FaraValoare = 2147483647; // DegreeValue of a text that is empty or no number

// Places are pixels of the drawing. Callers set the value first and centre the box after it: with AutoSizeWidth every
// change of value, decimals, font or unit computes the width anew.
class TEditButtonRight {
public:
    using TKeyDown = std::function<void(TEditButtonRight& Sender, quint16& Key)>;

    virtual ~TEditButtonRight() = default;

    QString Name;             // boxes are told apart by it
    int Tag = 0;              // the caller's number
    TOchi* Ochi = nullptr;    // the opening it belongs to
    double CotaDiferenta = 0; // shown value minus the value that the model stores
    double CotaMinima = 0;    // smallest value that the caller accepts
    double FCotaInitiala = 0; // shown value when the box was placed
    double FYInitial = 0;     // Y of the measured point then; 0 not set
    TCotaBandouSelectat FCotaBandouSel = tcbsLatBaza1P1;
    TKeyDown OnKeyDown;                                    // 13 Enter, 38 Up, 40 Down; it may replace or clear itself
    std::function<void(TEditButtonRight&)> FOnButtonClick; // the button at the right
    std::function<void(TEditButtonRight&)> FOnClick;       // the box itself

    virtual QString GetText() const = 0;
    virtual void SetText(const QString& text) = 0; // as if typed

    // Millimetres. A text that nobody has changed, or that is no dimension, reads as the exact value set.
    virtual double ValueMM_Double() const = 0;
    virtual void SetValueMM_Double(double mm) = 0;
    int ValueMM() const; // rounded
    void SetValueMM(int mm) { SetValueMM_Double(mm); }
    // What was typed, as it counts for FCotaBandouSel: degrees for tcbsUnghi, else millimetres; FaraValoare without.
    virtual double DegreeValue() const = 0;

    virtual bool SistemImperial() const = 0;
    virtual void SetSistemImperial(bool v) = 0; // shows and reads inches
    virtual int MaxNumberOfDigits() const = 0;
    virtual void SetMaxNumberOfDigits(int v) = 0; // decimals shown at most, 0 at start
    virtual bool IntegerValues() const = 0;
    virtual void SetIntegerValues(bool v) = 0; // typed millimetres count as whole ones while no decimals are shown

    virtual bool ButtonVisible() const = 0;
    virtual void SetButtonVisible(bool v) = 0;
    virtual bool AutoSizeWidth() const = 0;
    virtual void SetAutoSizeWidth(bool v) = 0; // as wide as text and button need
    virtual const TFont& Font() const = 0;
    virtual void SetFont(const TFont& font) = 0;

    virtual int KSLeft() const = 0;
    virtual void SetKSLeft(int v) = 0;
    virtual int KSTop() const = 0;
    virtual void SetKSTop(int v) = 0;
    virtual int Width() const = 0;
    virtual void SetWidth(int v) = 0;
    virtual int Height() const = 0;
    virtual void SetHeight(int v) = 0;
    void SetXCenter(int x) { SetKSLeft(x - Width() / 2); } // with the present size
    void SetYCenter(int y) { SetKSTop(y - Height() / 2); }

    virtual bool Visible() const = 0; // by itself, whatever its parents are
    virtual void SetVisible(bool v) = 0;
    virtual void BringToFront() = 0;
    virtual bool Focused() const = 0;
};

// Makes a box on the given parent (a QWidget), which owns it. Desktop programs install the factory at start; without one
// no boxes exist, and CreeazaEditButtonRight answers null.
using TFabricaEditButtonRight = std::function<TEditButtonRight*(void* parinte)>;
void SetFabricaEditButtonRight(TFabricaEditButtonRight f);
TEditButtonRight* CreeazaEditButtonRight(void* parinte);

// Dimensions as users write them: millimetres with "." or ","; inches as "12 3/16", "12-3/16", "3/8", "1.5", with or
// without the inch mark. Nothing for any other text. The result is in millimetres.
std::optional<double> CotaDinText(const QString& text, bool sistemImperial);
QString CotaInText(double mm, bool sistemImperial, int zecimale); // at most that many decimals; inches in sixteenths
