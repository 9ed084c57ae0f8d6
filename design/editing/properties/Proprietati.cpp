// The frame of the property objects: its parts, its services and the message scope.
#include "design/editing/properties/Proprietati.h"

#include "design/editing/properties/ProprietatiBandou.h"
#include "design/editing/properties/ProprietatiFereastra.h"
#include "design/editing/properties/ProprietatiObiect.h"
#include "design/editing/properties/ProprietatiOchi.h"
#include "design/editing/properties/ProprietatiOferta.h"
#include "design/editing/properties/ProprietatiPanou.h"
#include "design/editing/properties/ProprietatiPrLeg.h"
#include "design/editing/properties/Schimbare.h"

#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/changes/UndoRedo.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

// The property objects receive this frame while it is still being built: FNVEng is already bound,
// but FTab is null until the constructor's body runs. Their constructors must therefore not ask
// for the catalogue.
TProprietati::TProprietati(TNVEngine* engine)
    : FNVEng(*engine), FPropOf(std::make_unique<TProprietatiOferta>(*this)),
      FPropObj(std::make_unique<TProprietatiObiect>(*this)), FPropFer(std::make_unique<TProprietatiFereastra>(*this)),
      FPropOchi(std::make_unique<TProprietatiOchi>(*this)), FPropBnd(std::make_unique<TProprietatiBandou>(*this)),
      FPropPanou(std::make_unique<TProprietatiPanou>(*this)), FPropPrLeg(std::make_unique<TProprietatiPrLeg>(*this)) {
    // Without a database FTab stays null and the rest of the frame still works; only Catalog
    // insists on it.
    if (engine->BazaDateDisponibila())
        FTab = std::make_unique<TBazaDateCDS>(
            TTabeleBazaDate{tabProfile, tabCulori, tabCuloriPlc, tabCuloriApl, tabListaSeturi, tabOptionaleFer},
            CacheDate(*engine));
}

// Defined here because the unique_ptr members need the complete types, which the header only
// declares.
TProprietati::~TProprietati() = default;

// These accessors ask the engine at every call and keep no pointer of their own. They dereference
// the result unchecked, so the engine must have the service.
TNVTrsStringsV2& TProprietati::RS() const { return *FNVEng.RS(); }
TFunctiiNV& TProprietati::FunctiiNV() const { return *FNVEng.FunctiiNV(); }
TVariabile_NV& TProprietati::VarNV() const { return *FNVEng.VarNV(); }
TVariabile_DefOchiuri& TProprietati::VarDefO() const { return *FNVEng.VarDefO(); }
TNVUndoRedo& TProprietati::UndoRedo() const { return *FNVEng.UndoRedo(); }

// All callers share one catalogue object. A call for another series also switches the reference
// that an earlier call returned, so finish reading one series before asking for the next.
TBazaDateCDS& TProprietati::Catalog(const QString& serie) {
    NV_CHECK(FTab);
    FTab->SeteazaSerie(serie);
    return *FTab;
}

QString TProprietati::TraduceDate(TCategorieTraducereBazaDate iCodGr, const QString& sText) const {
    return FNVEng.TradDate()->Traduce(iCodGr, sText);
}

QString TProprietati::TraduceDateInvers(TCategorieTraducereBazaDate iCodGr, const QString& sTextTradus) const {
    return FNVEng.TradDate()->TraduceInvers(iCodGr, sTextTradus);
}

QString TProprietati::PrimaSubSerie(const QString& serie) const {
    QStringList subSerii;
    FunctiiNV().SubSeriiLaSeria(serie, subSerii, true, {});
    // value(0) yields an empty string for an empty list, where indexing would be out of range.
    return subSerii.value(0);
}

// Clearing comes first, since it would otherwise take the new nodes away. Scopes do not nest: a
// second start discards the messages of the first and overwrites both node pointers.
void TProprietati::IncepeMesaje(const QString& Titlu) {
    VarNV().ClearMesaje();
    FNod = VarNV().Mesaje->AddChild(Titlu);
    FNodWarn = VarNV().MesajeWarn->AddChild(Titlu);
}

// The model empties the trees itself in some changes, so a node may be gone.
void TProprietati::TerminaMesaje() {
    // HasNode searches the tree for the pointer before anything dereferences it; a node that the
    // model has already deleted is skipped.
    if (VarNV().Mesaje->HasNode(FNod, false)) TStringTreeNode::DeleteAndNilIfEmpty(FNod);
    if (VarNV().MesajeWarn->HasNode(FNodWarn, false)) TStringTreeNode::DeleteAndNilIfEmpty(FNodWarn);
    // Nodes that hold messages remain in the trees for display; only the pointers to them are
    // dropped.
    FNod = FNodWarn = nullptr;
}

// ---- Refused values ----

void TProprietati::Refuza(const QString& ce, double valoare) {
    FNod->AddChild(
        FormateazaMesaj(RS().rsValoareNepermisaX, {ce + u" = "_s + FloatInText(valoare, VarNV().AFormatSettings)}));
}

bool TProprietati::ExistaMontajul(const QString& v, const QString& serie) {
    TDataSet& montaj = FNVEng.StrLists()->cdsMontajSerii(serie);
    // A table that is not open counts as lacking the name, so any name but the empty one is
    // refused. Locate may also move the current row of the table.
    if (v.isEmpty() || (montaj.Active() && montaj.Locate(u"TipMontaj"_s, v))) return true;
    FNod->AddChild(FormateazaMesaj(RS().rsNuExistaMontaj, {v}));
    return false;
}

bool TProprietati::ExistaCuloareaFeroneriei(const QString& v, const QString& serie) {
    TDataSet& culori = FNVEng.StrLists()->cdsCuloriSerii(serie);
    // The empty name is accepted before the list of colours is built.
    if (v.isEmpty() || FunctiiNV().CompleteazaCuloriFeronerie(culori, false).contains(v)) return true;
    FNod->AddChild(FormateazaMesaj(RS().rsNuExistaCuloareaX, {v}));
    return false;
}

bool TProprietati::ExistaGrupaFeronerie(const QString& v, const QString& serie, const QString& subSerie) {
    if (v.isEmpty() || FunctiiNV().GrupeFeronerieLaSeria(serie, subSerie, false, false).contains(v)) return true;
    FNod->AddChild(FormateazaMesaj(RS().rsNuEsteDefinitaFerImplicitaPtGrupaX, {v}));
    return false;
}

// Tries to move the handle and otherwise refuses the value, unless it equals the present height.
// The move needs a sash whose set has a "Cremon" article with a type.
void TProprietati::PuneManerul(TRama* rama, int v) {
    if (rama && !rama->DetaliiCremonDinSet().TipArt.isEmpty()) {
        const double inFalt = rama->InaltimeInFalt(v, cmDeJos);
        // The height is converted to the sash's own measure and must lie strictly inside the
        // handle's side. On a side of 1200, converted heights of 1 and 1199 pass, while 0 and 1200
        // do not.
        const double latura = rama->FOchi->LengthProfil(rama->PozLaturaManerChiarSiFaraManer().Latura, cpBuza);
        if (inFalt > 0 && inFalt < latura) return rama->SeteazaInaltimeManerInSet(v, cmDeJos);
    }
    // Entering the present height again is no error, even where the handle cannot be moved. At
    // 1050.4 the value 1050 passes silently and 1051 is refused. Without a sash the present height
    // counts as 0.
    if (v != (rama ? RoundSigur(rama->InaltimeManer(cmDeJos)) : 0)) Refuza(RS().rsCotaManer, v);
}

// Opens the message scope for one change to a position, with the position's description as title.
// The object must live as long as the change, because Refuza and the Exista checks write to the
// nodes that it opens.
TSchimbare::TSchimbare(TProprietati& cadru, const TObjComanda& obj) : FCadru(cadru), FPastreaza(ComandaPozitiei(obj)) {
    cadru.IncepeMesaje(cadru.FunctiiNV().FormateazaDenumire(obj, false, false, true));
}

// The same scope for a change to the whole order, titled with the order's type.
TSchimbare::TSchimbare(TProprietati& cadru, TComandaCFU& comanda) : FCadru(cadru), FPastreaza(&comanda) {
    cadru.IncepeMesaje(comanda.TipOfCom());
}

// Closing in the destructor ends the scope on early returns and exceptions too. It runs before
// FPastreaza is destroyed.
TSchimbare::~TSchimbare() { FCadru.TerminaMesaje(); }
