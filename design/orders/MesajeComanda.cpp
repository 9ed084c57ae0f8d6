// The messages that the model and the calculations left on an order's positions, gathered: errors, and what forbids
// saving or reports.
#include "containers/NVTrsStringsV2.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

namespace {

// Where the messages of one kind stand.
struct TFelMesaje {
    // These are pointers to data members: the same walk over the order serves each kind, and the
    // constant passed in decides which list is read from an object.
    TStringList TObjComanda::*AlePozitiei;
    TStringList TAccesorii::*AleAccesoriilor;
    TStringList TObjComanda::*DeRezistenta;
    TStringList TOchi::*AleFeroneriei; // null: openings have none
};

// The initialisers go by position. The first and third fields have the same type, so exchanging
// them would still compile and merely reorder the messages.
const TFelMesaje Erori{&TObjComanda::FMsgErr, &TAccesorii::FMsgErr, &TObjComanda::FMsgErr_Rezistenta, nullptr};
const TFelMesaje BlocheazaSalvarea{&TObjComanda::FMsgBlockSave, &TAccesorii::FMsgBlockSave,
                                   &TObjComanda::FMsgBlockSave_Rezistenta,
                                   &TOchi::FMsgBlockSave_IntroducereSetFeronerie};
const TFelMesaje BlocheazaRapoartele{&TObjComanda::FMsgBlockReports, &TAccesorii::FMsgBlockReports,
                                     &TObjComanda::FMsgBlockReports_Rezistenta,
                                     &TOchi::FMsgBlockReports_IntroducereSetFeronerie};

TStringList MesajelePozitiilor(const TComandaCFU& comanda, const TFelMesaje& fel) {
    TStringList linii;
    for (const TObjComanda* obj : comanda.ListaToateFerUsiSiPanouri()) {
        // The name is formatted inside the loop, so positions without messages cost no formatting.
        const auto adauga = [&](const TStringList& mesaje, const QString& precizare = {}) {
            for (const QString& mesaj : mesaje) linii.Add(comanda.DenumirePozitie(*obj) + precizare + u": "_s + mesaj);
        };
        adauga(obj->*fel.AlePozitiei);
        // Where rsAccesorii reads "Accessories", a line becomes "<position name> (Accessories):
        // <message>".
        adauga(comanda.AccesoriiObj(obj)->*fel.AleAccesoriilor, u" ("_s + comanda.FRS->rsAccesorii + u')');
        adauga(obj->*fel.DeRezistenta);
        // Members of panels come as entries of their own in the list, so a panel needs no descent
        // here. The null test must stay: reading through a null member pointer is undefined, and
        // Erori has one.
        if (const auto* fereastra = dynamic_cast<const TFereastraUsa*>(obj); fereastra && fel.AleFeroneriei)
            for (const TOchi* ochi : fereastra->FOchiuri) adauga(ochi->*fel.AleFeroneriei);
    }
    return linii;
}

// Those of the positions, then those of the order's own accessories.
TStringList ToateMesajele(const TComandaCFU& comanda, const TFelMesaje& fel) {
    TStringList linii = MesajelePozitiilor(comanda, fel);
    // Unary * binds tighter than .*, so this reads the list inside the object that FAccesorii
    // points to.
    for (const QString& mesaj : *comanda.FAccesorii.*fel.AleAccesoriilor)
        linii.Add(comanda.FRS->rsAccesorii + u": "_s + mesaj);
    return linii;
}

} // namespace

QString TComandaCFU::DenumirePozitie(const TObjComanda& Obj) const {
    return FFunctiiNV->FormateazaDenumire(Obj, false, false, true);
}

bool TComandaCFU::AreMsgErr() { return !ToateMesajele(*this, Erori).IsEmpty(); }
TStringList TComandaCFU::MsgErrStrings() { return MesajelePozitiilor(*this, Erori); }
QString TComandaCFU::MsgErrText() { return MsgErrStrings().Text(); }
// Test and text gather through the same function, so this is true exactly when MsgBlockSaveText
// has a line to show.
bool TComandaCFU::AreMsgBlockSave() { return !ToateMesajele(*this, BlocheazaSalvarea).IsEmpty(); }
QString TComandaCFU::MsgBlockSaveText() { return ToateMesajele(*this, BlocheazaSalvarea).Text(); }
bool TComandaCFU::AreMsgBlockReports() { return !ToateMesajele(*this, BlocheazaRapoartele).IsEmpty(); }
QString TComandaCFU::MsgBlockReportsText() { return ToateMesajele(*this, BlocheazaRapoartele).Text(); }
