// An order on the sample plant, edited as a host would: through the engine's property objects, with a clock that it sets.
#pragma once

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/StringTree.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/properties/ProprietatiFereastra.h"
#include "design/editing/properties/ProprietatiObiect.h"
#include "design/editing/properties/ProprietatiOchi.h"
#include "design/editing/properties/ProprietatiOferta.h"
#include "design/engine/NVEngine.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/support/TestCatalogue.h"
#include "tests/design/support/TestDocuments.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <gtest/gtest.h>

// Holds a new order together with the engine's property objects and undo list, so that a test can
// edit and then compare results. Bind and BindOpening point the property objects at a window or
// opening, the test changes values through them, and Saved, Errors and Warnings show the outcome.
// Property objects, undo list and messages belong to the engine, which must outlive this object.
class TEditing {
public:
    // Every reading of the undo clock moves Now on by Step, so with the default the readings lie
    // 2000 ms apart. A test may change Step to bring changes closer together or further apart.
    explicit TEditing(TNVEngine& engine = SharedEngine()) : Engine(engine) {
        Undo.Ceas = [this] { return Now += Step; };
    }
    // The undo list stays with the engine, and its clock refers to this object; the real clock has
    // to replace it before the object goes.
    ~TEditing() { Undo.Ceas = std::chrono::steady_clock::now; }

    // The position must exist, as the result is dereferenced unchecked.
    TFereastraUsa& Window(int position = 1) const { return *Order->FereastraUsaDupaPozitie(position); }
    // The property objects are shared, so bind again before going back to another window.
    TProprietatiFereastra& Bind(int position = 1) const {
        Props.PropObj().SetObj(&Window(position));
        return Props.PropFer();
    }
    TProprietatiOchi& BindOpening(double x, double y, int position = 1) const {
        Props.PropOchi().SetOchi(&OpeningAt(Window(position), x, y));
        return Props.PropOchi();
    }
    QString Errors() const { return Engine.VarNV()->Mesaje->Lines().join(u'|'); }
    QString Warnings() const { return Engine.VarNV()->MesajeWarn->Lines().join(u'|'); }
    std::string Saved() const { return SavedDocument(*Order); }

    // Engine stands first because the members below are initialised from it, in the order of
    // declaration.
    TNVEngine& Engine;
    TProprietati& Props = *Engine.Proprietati();
    TNVUndoRedo& Undo = *Engine.UndoRedo();
    std::unique_ptr<TComandaCFU> Order = NewOrder(Engine);
    std::chrono::steady_clock::time_point Now;
    std::chrono::milliseconds Step{2000}; // between two changes
};

// Returns the articles of a sash's set that have a quantity, sorted: "B40x2 COL".
inline QString Articles(TOchi& opening) {
    // The map adds up rows with the same code and sorts by code: rows B40, COL and B40 with 1 each
    // give "B40x2 COL".
    QMap<QString, double> quantities;
    TDataSet& set = *opening.cdsSetFerOchiActiv();
    // Rows whose quantity is missing, zero or negative are left out. The walk leaves the set
    // behind its last row.
    for (set.First(); !set.Eof(); set.Next())
        if (const double quantity = CitesteCampFloat(set, u"Cantitate"_s, 0); quantity > 0)
            quantities[ValoareCampText(set, u"Cod"_s)] += quantity;
    QStringList articles;
    for (const auto& [code, quantity] : quantities.asKeyValueRange())
        articles << (quantity == 1 ? code : code + u'x' + QString::number(quantity));
    return articles.join(u' ');
}
