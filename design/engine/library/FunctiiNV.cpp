// The function library's own life, and the way to what the engine holds for it.
#include "design/engine/library/FunctiiNV.h"

#include "containers/BazaDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "platform/base/Exception.h"
#include "platform/sql/SqlQuery.h"

namespace {

// Sets up the library's own catalogue tables and gives its other methods checked access to them
// and to what the engine holds. The accessors at the end pass their pointers through one helper
// that raises on null, so callers receive references. The library can thus be constructed without
// a catalogue or local database, and the error comes only when an operation asks for one.
template <class T>
T& Cerut(T* obiect, const QString& ceLipseste) {
    if (!obiect) throw EDoNotSendException(ceLipseste + u" is not available"_s);
    return *obiect;
}

} // namespace

// The engine must not be null and must already answer TradDate() and BazaDateDisponibila(), since
// both are called during construction.
TFunctiiNV::TFunctiiNV(TNVTrsStringsV2* rs, TVariabile_NV* varNV, TStringLists* strLists, TNVEngine* engine)
    : IFunctiiNV(rs, engine), FVarNV(varNV), FStrLists(strLists), FTradDate(engine->TradDate()),
      FuqIsUserRigthTrue(std::make_unique<TSqlQuery>()) {
    // Leaves FTab null, which Tab() later reports as an exception.
    if (!engine->BazaDateDisponibila()) return;
    FTab = std::make_unique<TBazaDateCDS>(TTabeleBazaDate{tabSeriiProfile, tabSetariFeronerieImplicita, tabManopera,
                                                          tabAdausuri, tabAdausuriMontaj, tabArticoleFeronerie,
                                                          tabFunctiiDXF, tabProfile, tabProfilePreturi, tabCulori,
                                                          tabCuloriPlc, tabCuloriApl},
                                          *varNV->FccDateCache);
    FTab->cdsArticoleFeronerie.SetIndexFieldNames(u"Cod_Mag"_s);
    // Sorts by code and then by variant, so the variants of one code stand next to each other.
    FTab->cdsProfile.SetIndexFieldNames(u"Cod_Mag;Varianta"_s);
}

TFunctiiNV::~TFunctiiNV() { FormePredef_Free(); }

void TFunctiiNV::AssignBase(const TFunctiiNVBaza& baza) {
    FParolaCFU = baza.ParolaCFU();
    FParolaCFU2 = baza.ParolaCFU2();
    FParolaCFUExpConsElmTotal = baza.ParolaCFUExpConsElmTotal();
    FParolaExportERP = baza.ParolaExportERP();
}

// The member is already empty when the old list is destroyed at the end of the statement. An order
// that a caller still holds through its shared_ptr lives on.
void TFunctiiNV::FormePredef_Free() { std::exchange(FFormePredef, {}); }

TKSGraphicsGlobal* TFunctiiNV::KSGraphicsGlobal() const { return FVarNV->FKSGraphicsGlobal.get(); }

TBazaDateCDS& TFunctiiNV::Tab() const { return Cerut(FTab.get(), u"The catalogue"_s); }
TBazaDateCDS& TFunctiiNV::TabConsDeb() const { return Cerut(FNVEng->TabConsDeb(), u"The catalogue"_s); }
TSetariNV& TFunctiiNV::Setari() const { return Cerut(FNVEng->SetariNV(), u"The settings table"_s); }
TDateLoc& TFunctiiNV::DateLoc() const { return Cerut(FDateLoc, u"The local database"_s); }
