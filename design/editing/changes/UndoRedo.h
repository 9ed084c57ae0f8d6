// The undo and redo history of the one window or door that is being edited.
#pragma once

#include <QString>

class TComandaCFU;
class TFereastraUsa;
class TNVEngine;

class TNVUndoRedo {
public:
    explicit TNVUndoRedo(TNVEngine* engine) : FNVEng(engine) {}

    void RetineFerUsaPentruUndo(TFereastraUsa* ferUsa, const QString& obs); // stores the state before a change
    void SchimbaTextUltimulUndo(const QString& obs);                        // renames the last change
    bool UndoFerUsa(TComandaCFU* comanda, int pozitie);                     // false when there is nothing to undo
    void ClearRedo();
    void StergeUltimaFerUsaUndo(); // withdraws the state just stored

protected:
    TNVEngine* const FNVEng;
};
