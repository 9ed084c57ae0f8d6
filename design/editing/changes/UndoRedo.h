// The undo and redo history of the one window or door that is being edited: whole copies of it, each with a text that
// tells the change made afterwards.
#pragma once

#include "design/editing/series/NumeSerie.h"

#include <chrono>
#include <functional>
#include <memory>
#include <vector>

class TComandaCFU;
class TFereastraUsa;
class TNVEngine;

std::unique_ptr<TFereastraUsa> Instantaneu(TFereastraUsa& ferUsa); // a copy that stands for the same position

// The engine owns one. It follows one position of one order: turning to another starts it afresh. Undo and redo replace
// the window in its order.
class TNVUndoRedo {
public:
    explicit TNVUndoRedo(TNVEngine* engine);
    ~TNVUndoRedo();

    // Stores the state before a change and drops what could be redone. A change that follows the last stored one within a
    // second is undone together with it.
    void RetineFerUsaPentruUndo(TFereastraUsa* ferUsa, const QString& obs);
    void SchimbaTextUltimulUndo(const QString& obs); // renames the last change
    void StergeUltimaFerUsaUndo();                   // withdraws the state just stored: its change did not happen

    bool UndoFerUsa(TComandaCFU* comanda, int pozitie); // false when there is nothing to undo
    bool RedoFerUsa(TComandaCFU* comanda, int pozitie); // false when there is nothing to redo
    void ClearRedo();
    void Clear();
    // Clears the history of a window at or behind that position, since its number is about to mean another window.
    void UitaPozitiile(const TComandaCFU* comanda, int deLaPozitia);
    // Clears the history of a window in that panel, since its earlier states don't suit what the panel is about to be.
    void UitaMembrii(const TComandaCFU* comanda, int pozitiePanou);

    bool Exista_Undo() const { return FIndexUndo >= 0; }
    bool Exista_Redo() const { return FIndexUndo + 2 < int(FUndoFerUsi.size()); }
    QString Text_Undo() const; // for a menu; empty when there is none
    QString Text_Redo() const;

    std::function<std::chrono::steady_clock::time_point()> Ceas = std::chrono::steady_clock::now; // tells the time

private:
    struct TUndoFerUsa {
        std::unique_ptr<TFereastraUsa> FerUsa;
        QString Obs;                   // the change that led to the next state
        std::vector<TNumeSerie> Serii; // of which the order had noted the gaskets
    };
    bool Urmareste(const TComandaCFU* comanda, int pozitie);
    bool NimicAnulat() const { return FIndexUndo == int(FUndoFerUsi.size()) - 1; } // nothing was undone

    TNVEngine& FNVEng;
    const TComandaCFU* FCFU = nullptr;
    int FPozitie = -1;
    std::vector<TUndoFerUsa> FUndoFerUsi; // oldest first
    int FIndexUndo = -1;                  // the state that the next undo restores
    std::chrono::steady_clock::time_point FRetineFerUsaSelPentruUndo_Time;
    bool FUltimaCerereRetinuta = false; // the last request stored a state of its own
};

// Announces a change of a window to the history, and can take the change back. It keeps a copy of its own, since the history
// may have joined this change with the one before.
class TPunctDeRevenire {
public:
    TPunctDeRevenire(TFereastraUsa& ferUsa, const QString& obs);
    ~TPunctDeRevenire();

    // Puts the window as it was into its order, withdraws the announcement, and returns that window. Called at most once.
    TFereastraUsa& Revino();

private:
    TComandaCFU& FComanda;
    const int FPozitie;
    std::unique_ptr<TFereastraUsa> FCopie;
};
