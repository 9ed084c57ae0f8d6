// The base of the satellite windows: the views that stand beside the large message and show the element just scanned or
// the post's own lists. The main window creates them from the table in Sateliti.cpp, places them in its area, tells all of
// them what happens and closes them; neither side knows more of the other than this header, and a satellite knows no
// other.
//
// The life of a satellite:
//   constructor                 makes the controls; texts of controls with an object name are translated from Romanian
//   CitesteSetari, Porneste     once it stands in its place, translated
//   ElementGasit ... Reseteaza  as codes come
//   ScrieSetari, destructor     when its toggle is switched off and when the program ends
// The main window gives it its object name and caption and keeps its position and size. Everything runs on the main thread.
// A reader that types its codes reaches the main window wherever the focus is; a user can type into a satellite only while
// manual entry is on.
//
// The hooks below may raise an Exception: the operator reads it under the window's caption, and the code is handled all the
// same. What a satellite does by itself (buttons, timers, painting) runs inside Attempt (platform/desktop/EventErrors.h).
#pragma once

#include "production/clientcore/ModulDateTalvikClient.h"

#include <QWidget>
#include <array>
#include <functional>

class TRegistru;

// What the main window lends to its satellites. The values follow the settings panel: read them when needed.
struct TLegaturiSateliti {
    TDataModuleTalvikClient& dmTalvikC;

    std::array<QString, 3> PrinterDoc{};          // of documents 1 to 3; empty: the default printer
    TKSClientDataSet* cdsTexteSup = nullptr;      // date and time printed over documents; null: none
    bool TabelCuTermopane = false;                // the table window shows the window's glass units
    QString PrefixModifText20{};                  // for TextPentruModifText20
    TTipCentr Centralizator = TTipCentr::Comezi;  // which summary sheets
    QString PosturiFinalFer{}, PosturiFinalAcc{}; // final posts of the tracking window, one a line

    // Connects anew when the connection has been given up after an error. Raises while the server is away.
    std::function<void()> Conecteaza = [] {};
    // A message box with OK; empty in tests that expect none.
    std::function<void(const QString& text, TTipDialog tip)> Mesaj{};
};

class TFormSatelit : public QWidget {
public:
    explicit TFormSatelit(const TLegaturiSateliti& legaturi) : FLegaturi(legaturi) {}

    // What the window keeps in the program's settings key beside position and size: the zoom of its documents
    // ("Prev_TrackBarPos_IMG"), the width of a list. Grid layouts have files of their own.
    virtual void CitesteSetari(const TRegistru&) {}
    virtual void ScrieSetari(TRegistru&) const {}
    virtual void Porneste() {}
    virtual void LimbaSchimbata() {} // the captions are translated: texts that the window builds itself are due

    // What happens at the workstation, told to every open satellite.
    virtual void ElementGasit() {}          // an element was found, or its location changed: show it
    virtual void Reseteaza() {}             // the element is forgotten: show nothing
    virtual void DupaCod() {}               // after every handled code, also an empty or refused one
    virtual void SalveazaModificarile() {}  // before every code and log-off: stores what the present user has typed
    virtual void DupaLogin() {}             // another user: rights may differ
    virtual void DupaComanda() {}           // CANCEL, DEFECT, NOTDEFECT, CORRECTED changed an element
    virtual void SincronizeazaUrmarire() {} // after each code handled for a user, while the tracking window is open

    // Commands for documents; numbers count from 1, any may come.
    virtual void ArataDocument(int) {}
    virtual bool TiparesteDocument(int) { return false; } // whether the window prints; raises when it can't
    virtual void PgUp() {}
    virtual void PgDown() {}

    // While one satellite answers false, the reader box refuses codes.
    virtual bool SaRaspunsLaToateIntrebarile() { return true; }

protected:
    const TLegaturiSateliti& Legaturi() const { return FLegaturi; }
    TDataModuleTalvikClient& dmTalvikC() const { return FLegaturi.dmTalvikC; }

private:
    const TLegaturiSateliti& FLegaturi;
};
