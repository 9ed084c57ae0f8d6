// The edit box that tests hand to drawings, and type into.
#pragma once

#include "KSComponents/drawing/EditButtonRight.h"
#include "KSComponents/drawing/VCLFontEml.h"

// Gives drawings an edit box that keeps its state in plain fields, so that a test can set and read
// what a drawing would show. The macro makes a field, its getter and its setter for each property,
// with the field starting at zero or false. Type plays the user's part by calling the key handler.
#define PROPERTY(Type, Name)                                                                                           \
    Type F##Name{};                                                                                                    \
    Type Name() const override { return F##Name; }                                                                     \
    void Set##Name(Type value) override { F##Name = value; }

// An edit box without a window.
struct TBox : TEditButtonRight {
    // clang-format off
    PROPERTY(double, ValueMM_Double) PROPERTY(bool, SistemImperial) PROPERTY(int, MaxNumberOfDigits)
    PROPERTY(bool, IntegerValues) PROPERTY(bool, ButtonVisible) PROPERTY(bool, AutoSizeWidth) PROPERTY(bool, Visible)
    PROPERTY(int, KSLeft) PROPERTY(int, KSTop) PROPERTY(int, Width) PROPERTY(int, Height)
    QString FText;
    // clang-format on
    TFont FFont;
    // Set by the test alone; BringToFront leaves it unchanged.
    bool FFocused = false;

    QString GetText() const override { return FText; }
    void SetText(const QString& text) override { FText = text; }
    double DegreeValue() const override { return FValueMM_Double; }
    const TFont& Font() const override { return FFont; }
    void SetFont(const TFont& font) override { FFont = font; }
    void BringToFront() override {}
    bool Focused() const override { return FFocused; }

    // The text is stored before the handler runs, so a handler that calls GetText finds the new
    // text. The key code 13 is Enter.
    void Type(const QString& text) {
        FText = text;
        quint16 enter = 13;
        OnKeyDown(*this, enter);
    }
};

#undef PROPERTY
