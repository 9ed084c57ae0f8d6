// What the tests of orders share: an empty offer on the shared engine, and short ways to files and documents.
#pragma once

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/StringTree.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestOrderFiles.h"
#include "tests/design/support/TestWindows.h"

#include <gmock/gmock.h>

class TOrderFixture : public testing::Test {
protected:
    TNVEngine& engine = SharedEngine();
    std::unique_ptr<TComandaCFU> order = NewOrder(engine);

    // Makes "order" the one in that file.
    TRezultatDeschidere Open(const QByteArray& file, const TParametriDeschidere& how = {}) {
        order = std::make_unique<TComandaCFU>(&engine);
        return order->Deschide(file, how);
    }

    TNVXMLDocument FullDocument() { return DocumentOf(NewFullOrder(engine)->Salveaza(), engine); }
    QStringList Messages() const { return engine.VarNV()->Mesaje->Lines(); }
};

// Returns the element at a path of names joined by "/" below the root.
inline TNVXMLNode& Element(const TNVXMLDocument& document, const QString& path = {}) {
    TNVXMLNode* element = document.GetRoot();
    for (const QString& name : path.split(u'/', Qt::SkipEmptyParts)) element = CautaNod(element, name);
    NV_CHECK(element);
    return *element;
}

inline TAccesoriu& AddAccessory(TAccesorii& list, const QString& group = {}) {
    TAccesoriu accessory;
    accessory.Denumire = u"Cheie"_s;
    accessory.Cantitate = 1;
    accessory.Grupa = group;
    list.AddSimple(accessory, false);
    return list.FAccesorii.back();
}

inline void AddRow(TDataSet& table, const TPerechi& values) {
    table.Append();
    for (const auto& [field, value] : values) table.FieldByName(field).SetValue(value);
    table.Post();
}

// The texts of one field, in the order of the rows, joined by blanks. Reals are written with a point.
inline QString Column(TDataSet& table, const QString& field) {
    QStringList texts;
    for (table.First(); !table.Eof(); table.Next()) texts << table.FieldByName(field).Value().toString();
    return texts.join(u' ');
}
