// A line to type in and a small button in a thin frame: the drawing gives it as little room as a written dimension.
#include "KSComponentsVCL/EditButtonRightVCL.h"

#include "KSComponents/text/Numere.h"
#include "platform/graphics/ColorQt.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QTimer>
#include <QToolButton>

namespace {
constexpr int ButtonWidth = 16;
constexpr int AroundText = 2 * (1 + 2) + 1; // frame and the line's own margin on both sides, the caret
} // namespace

TEditButtonRightVCL::TEditButtonRightVCL(QWidget* parinte)
    : QFrame(parinte), FEdit(new QLineEdit(this)), FButton(new QToolButton(this)) {
    setFrameStyle(QFrame::Box | QFrame::Plain);
    auto* line = new QHBoxLayout(this);
    line->setContentsMargins(0, 0, 0, 0);
    line->setSpacing(0);
    line->addWidget(FEdit, 1);
    line->addWidget(FButton);
    FEdit->setFrame(false);
    FEdit->setMinimumSize(1, 1);
    // Together with the minimum of 1 by 1 this lets the box shrink below the size that the line
    // would ask for.
    FEdit->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    FEdit->installEventFilter(this);
    FButton->setText(u"…"_s);
    // A click on the button leaves the focus, and with it the typed text and caret, in the line.
    FButton->setFocusPolicy(Qt::NoFocus);
    FButton->setFixedWidth(ButtonWidth);
    FButton->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Ignored);
    setFocusProxy(FEdit);
    connect(FEdit, &QLineEdit::textChanged, this, &TEditButtonRightVCL::FitWidth);
    connect(FButton, &QToolButton::clicked, this, [this] {
        if (auto handler = FOnButtonClick) handler(*this);
    });
    SetFont(FFont);
}

QString TEditButtonRightVCL::GetText() const { return FEdit->text(); }

void TEditButtonRightVCL::SetText(const QString& text) {
    FSetText = text;
    FEdit->setText(text);
}

// While the text is still the one that ShowValue wrote, the exact value is returned: 12.4 shown as
// "12" stays 12.4. Another text is parsed, and one that cannot be read falls back to the set
// value, or to 0 when none was set.
double TEditButtonRightVCL::ValueMM_Double() const {
    const double set = FValue.value_or(0);
    if (GetText() == FValueText) return set;
    std::optional<double> typed = CotaDinText(GetText(), FSistemImperial);
    if (typed && FIntegerValues && FMaxNumberOfDigits <= 0 && !FSistemImperial) typed = RotunjesteLaIntreg(*typed);
    return typed.value_or(set);
}

void TEditButtonRightVCL::SetValueMM_Double(double mm) {
    FValue = mm;
    ShowValue();
}

// Unlike ValueMM_Double, answers FaraValoare for an empty or unreadable text instead of the old
// value.
double TEditButtonRightVCL::DegreeValue() const {
    QString text = GetText().trimmed();
    if (text.isEmpty()) return FaraValoare;
    if (FValue && GetText() == FValueText) return *FValue;
    if (FCotaBandouSel == tcbsUnghi) {
        if (text.endsWith(u'°')) text.chop(1);
        return CotaDinText(text, false).value_or(FaraValoare);
    }
    // Parsed here only to see whether it can be read, since ValueMM_Double would hide a failure
    // behind the set value.
    return CotaDinText(text, FSistemImperial) ? ValueMM_Double() : FaraValoare;
}

// FValue must hold a value: SetValueMM_Double sets it just before, and Reshow tests it.
void TEditButtonRightVCL::ShowValue() {
    FValueText = CotaInText(*FValue, FSistemImperial, FMaxNumberOfDigits);
    SetText(FValueText);
}

// Setters store the new unit or decimals first, because ShowValue reads them. The comparison still
// works, as FValueText holds the text made with the old ones.
void TEditButtonRightVCL::Reshow() {
    if (FValue && GetText() == FValueText) ShowValue();
}

void TEditButtonRightVCL::SetSistemImperial(bool v) {
    FSistemImperial = v;
    Reshow();
}

void TEditButtonRightVCL::SetMaxNumberOfDigits(int v) {
    FMaxNumberOfDigits = v;
    Reshow();
}

// Asks isHidden because isVisible would also be false while the window itself is not shown yet,
// and FitWidth would then leave out the button.
bool TEditButtonRightVCL::ButtonVisible() const { return !FButton->isHidden(); }

void TEditButtonRightVCL::SetButtonVisible(bool v) {
    FButton->setVisible(v);
    FitWidth();
}

void TEditButtonRightVCL::SetAutoSizeWidth(bool v) {
    FAutoSizeWidth = v;
    FitWidth();
}

void TEditButtonRightVCL::SetFont(const TFont& font) {
    FFont = font;
    QFont f(font.Name, std::max(1, font.Size));
    f.setBold(font.Style.Contains(fsBold));
    f.setItalic(font.Style.Contains(fsItalic));
    f.setUnderline(font.Style.Contains(fsUnderline));
    f.setStrikeOut(font.Style.Contains(fsStrikeOut));
    FEdit->setFont(f);
    QPalette colors = FEdit->palette();
    if (font.Color != clBlack) colors.setColor(QPalette::Text, QColorDinTColor(font.Color)); // black: the theme's own
    FEdit->setPalette(colors);
    FitWidth();
}

// Runs after each change of text, font or button. A text 30 pixels wide gives 30 + 7 + 16 = 53
// with the button and 37 without.
void TEditButtonRightVCL::FitWidth() {
    if (!FAutoSizeWidth) return;
    SetWidth(FEdit->fontMetrics().horizontalAdvance(GetText()) + AroundText + (ButtonVisible() ? ButtonWidth : 0));
}

bool TEditButtonRightVCL::Focused() const { return FEdit->hasFocus(); }

bool TEditButtonRightVCL::eventFilter(QObject* sursa, QEvent* eveniment) {
    switch (eveniment->type()) {
    case QEvent::ShortcutOverride: // so that the window's shortcuts do not take these keys
    case QEvent::KeyPress: {
        quint16 code = 0;
        switch (static_cast<QKeyEvent*>(eveniment)->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter: code = 13; break;
        case Qt::Key_Up: code = 38; break;
        case Qt::Key_Down: code = 40; break;
        case Qt::Key_Escape: code = 27; break;
        default: return QFrame::eventFilter(sursa, eveniment);
        }
        eveniment->accept();
        // Accepting the override makes Qt send the same key again as a KeyPress; acting already
        // here would run the handler twice.
        if (eveniment->type() == QEvent::ShortcutOverride) return true;
        if (code == 27) {
            // If the last set text came from ShowValue, it equals FValueText again, and so the
            // exact value counts once more.
            FEdit->setText(FSetText);
            if (parentWidget()) parentWidget()->setFocus();
        } else if (auto handler = OnKeyDown) { // a copy: the drawing that it refreshes clears the handlers of its boxes
            handler(*this, code);
        }
        // The key ends here even without a handler, so neither the line nor the parent sees it.
        return true;
    }
    case QEvent::FocusIn: {
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(eveniment)->reason();
        // Coming back from another window or a popup menu keeps the caret and selection as the
        // user left them.
        if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason)
            QTimer::singleShot(0, FEdit, &QLineEdit::selectAll); // behind the click, which places the caret
        break;
    }
    case QEvent::MouseButtonRelease:
        if (auto handler = FOnClick) handler(*this);
        break;
    default: break;
    }
    return QFrame::eventFilter(sursa, eveniment);
}

void InstaleazaEditButtonRightVCL() {
    // The pointer is cast back from void* without a check, so callers must pass a QWidget*, not a
    // pointer to another base of the same object. The parent widget then owns the box.
    SetFabricaEditButtonRight([](void* parinte) { return new TEditButtonRightVCL(static_cast<QWidget*>(parinte)); });
}
