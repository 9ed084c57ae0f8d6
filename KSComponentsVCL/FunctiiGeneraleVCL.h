// Small helpers of the desktop windows: focus, combo boxes, check boxes, texts in grid cells.
//
// A combo box's change handler is what is connected to its signal activated(int), the user's choice. The functions that
// promise not to run handlers send no signal at all.
#pragma once

#include "KSComponents/drawing/VCLCanvasEml.h"

class QCheckBox;
class QComboBox;
class QWidget;

// The focus goes to the control when it can take it and it and all its parents are visible; else nothing. Null is none.
void FocuseazaDacaVizibil(QWidget* control);

// Selects the first item equal to the text (letter case ignored), else the first item; then runs the change handler, also
// without items.
void SelecteazaInComboDupaText(QComboBox& combo, const QString& text);

// Selects the item equal to the text, else the one at index `implicit`; for -1 none, and the text stands in the box as its
// hint. True when an item is selected. Runs no handler.
bool SelecteazaInKSComboDupaText(QComboBox& combo, const QString& text, int implicit);
inline bool SelecteazaInComboSauImplicit(QComboBox& combo, const QString& text, int implicit) {
    return SelecteazaInKSComboDupaText(combo, text, implicit);
}

void SeteazaCheckFaraClick(QCheckBox& check, bool bifat); // runs no handler

// The text of a grid cell on one line, in the painter's font. Colours of -1 are the usual ones: the background then tells
// whether the row is selected, unless a font colour is given, which leaves the background as it is.
void DeseneazaTextInCelulaGrid(QPainter& painter, const QRect& celula, bool selectata, TTextAlign aliniere,
                               QString text, TColor font = -1, TColor fundal = -1);
