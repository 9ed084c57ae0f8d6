// How a report object finds its position.
#include "design/reports/objects/frxNV_Pozitie.h"

#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/definitions/model/ObjComanda.h"
#include "platform/base/Exception.h"

// Turns the locator text of a data field into a position of the order. GetData stores the text and
// the position's handle, and later calls parse the text again. IndexGasit has to return true
// before Pozitia is called, because it binds the engine and checks the index that Pozitia uses.
TfrxProps TfrxNV_Pozitie::PropsPozitie() {
    using T = TfrxNV_Pozitie;
    return {frxProp(u"ImageScale"_s, &T::ImageScale),   frxProp(u"ImageLineWidth"_s, &T::ImageLineWidth),
            frxProp(u"Int_swPrint"_s, &T::Int_swPrint), frxProp(u"Int_ScaleToPrintImg"_s, &T::ScaleToPrintImg),
            frxProp(u"Int_LocalData"_s, &T::LocalData), frxPropMostenita<T>(u"Int_AdrNVEngine"_s, &T::Int_AdrNVEngine)};
}

void TfrxNV_Pozitie::GetData() {
    LocalData = TextulCampului(*this);
    // The previous row's handle has to go first, or Pozitia would compare the new position with it
    // and throw.
    TineMinte(nullptr);
    if (IndexGasit()) TineMinte(Pozitia());
}

int TfrxNV_Pozitie::Locator(int camp) const { return TDefinitiiRapoarte::GasesteValoare(LocalData, camp); }

bool TfrxNV_Pozitie::IndexGasit() {
    return !LocalData.isEmpty() && BindEngine() && Locator(0) >= 0 && Locator(0) < std::ssize(FDefRapoarte->ListaObj());
}

TObjComanda* TfrxNV_Pozitie::Pozitia() {
    TObjComanda* pozitie = FDefRapoarte->ListaObj().at(std::size_t(Locator(0)));
    const ScriptVisible* masurata = Amintit(Name);
    // With nothing remembered, as during GetData, there is no comparison.
    if (pozitie && masurata && dynamic_cast<const TObjComanda*>(masurata) != pozitie)
        throw EDoNotSendException(Name + u": another report has been made since this one was prepared"_s);
    return pozitie;
}
