// The pool of small edit boxes that a drawing lays over its dimension lines, so that the user can type a dimension
// where it is drawn.
#pragma once

#include <QString>
#include <vector>

class TEditButtonRight;
struct TFont;

// Makes boxes only when it runs out and never frees them: they belong to the parent control. Throws EInternalError
// when it has to make one in a program that has no boxes (see SetFabricaEditButtonRight).
class TListaEditCote {
public:
    std::vector<TEditButtonRight*> FItems; // in the order of their making
    void* FComponentaParinte = nullptr;    // the parent, a QWidget, of boxes made from now on
    QString FName = u"EditCote1"_s;        // the beginning of their names
    int FPosition = -1;                    // of the box handed out last

    void ReseteazaPosition() { FPosition = -1; }
    TEditButtonRight* GetNextItem() { return GetItem(++FPosition); }
    TEditButtonRight* GetItem(int Index); // makes the missing boxes up to it
    TEditButtonRight* CreeazaEdit(int Nr);
    void ReseteazaEdit();                // hides the boxes without focus and removes every key handler
    void SeteazaFont(const TFont& Font); // in bold
};
