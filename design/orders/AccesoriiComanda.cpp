// The order's view of all its accessory lists, and the editing of accessories by scripts and web pages.
#include "KSComponents/text/FaraRepetare.h"
#include "KSComponents/text/ListeTexte.h"
#include "containers/NVTrsStringsV2.h"
#include "design/model/FiltreConsum.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "design/orders/SelectieAccesorii.h"
#include "platform/base/TextRules.h"
#include "platform/data/DataSet.h"

namespace {

// Returns the host's editor, opened on the list; null when the host has none.
std::unique_ptr<ISelectieAccesorii> DeschideSelectia(TAccesorii& lista) {
    if (!FabricaSelectieAccesorii) return {};
    std::unique_ptr<ISelectieAccesorii> selectie = FabricaSelectieAccesorii(*lista.FNVEng, lista);
    selectie->Open();
    return selectie;
}

// The same, standing on that accessory; null also when there is no such accessory.
std::unique_ptr<ISelectieAccesorii> DeschideSelectiaPe(TAccesorii& lista, int index) {
    std::unique_ptr<ISelectieAccesorii> selectie = DeschideSelectia(lista);
    // The index is looked up in the editor's own table, not used as a row number. On a miss the
    // editor is dropped without a Save, so the list is not written.
    if (selectie && !selectie->ListTable().Locate(u"IndexAccVechi"_s, index)) selectie.reset();
    return selectie;
}

// On success the added article is the row that the setters called next work on. False means that
// the catalogue has no such code and nothing was added.
bool AdaugaDinCatalog(ISelectieAccesorii& selectie, const QString& cod) {
    if (!selectie.CatalogueTable().Locate(u"Cod_Mag"_s, cod)) return false;
    selectie.AddCurrentCatalogueRow();
    return true;
}

// A price of 0 means "not given" and leaves the price that the row already has. The quantity is
// written even when it is 0.
void SeteazaCantitateaSiPretul(ISelectieAccesorii& selectie, double cantitate, double pret) {
    selectie.SetQuantity(cantitate);
    if (pret != 0) selectie.SetPrice(pret);
}

} // namespace

TAccesorii* TComandaCFU::AccesoriiObj(const TObjComanda* Obj) const { return AccesoriiFereastraSauPanou(Obj); }

std::vector<TAccesorii*> TComandaCFU::ListaToateAcc() const {
    std::vector<TAccesorii*> liste{FAccesorii.get()};
    for (const TObjComanda* obj : ListaObjComanda()) liste.push_back(AccesoriiObj(obj));
    return liste;
}

// Serves searches and resets, which do not need the position order that ListaToateAcc gives.
// Members of panels need no entry of their own, because their accessories are in the panel's list.
std::vector<TAccesorii*> TComandaCFU::ListeAccesorii() const {
    std::vector<TAccesorii*> liste{FAccesorii.get()};
    for (const TObjComanda* obj : ListaFerUsiSiPanouri()) liste.push_back(AccesoriiObj(obj));
    return liste;
}

// The order's own accessories are searched before those of the positions, and the first match
// wins. The index is good only within the returned list, and only until that list changes.
TLocAccesoriu TComandaCFU::AccesoriiDupaCodElm(int PrimulCodUnicElm) const {
    for (TAccesorii* lista : ListeAccesorii())
        for (int i = 0; i < lista->Count(); ++i)
            if (lista->FAccesorii[i].CodUnicElement == PrimulCodUnicElm) return {lista, i};
    return {};
}

TAccesoriu TComandaCFU::AccesoriuDupaCodElm(int PrimulCodUnicElm) const {
    const TLocAccesoriu loc = AccesoriiDupaCodElm(PrimulCodUnicElm);
    return loc.Accesorii ? loc.Accesorii->GetAccesorii(loc.Index) : TAccesoriu();
}

// The first list whose marked index yields an accessory wins, so a mark left in an earlier list
// would hide one in a later list. Reseteaza_IndexAccPtDocumenteAccesoriu clears them all by
// setting -1.
TAccesoriu TComandaCFU::AccesoriuPtGenereazaDocumenteAccesoriu() const {
    for (TAccesorii* lista : ListeAccesorii())
        if (const TAccesoriu* acc = lista->PAccesoriu(lista->FIndexAccPtDocumenteAccesoriu)) return *acc;
    return {};
}

void TComandaCFU::Reseteaza_IndexAccPtDocumenteAccesoriu() {
    for (TAccesorii* lista : ListeAccesorii()) lista->FIndexAccPtDocumenteAccesoriu = -1;
}

bool TComandaCFU::AreAccesoriiIncluseInComanda() const {
    return !AccesoriiIncluse(*FAccesorii).empty() ||
           std::ranges::any_of(ListaFerUsiSiPanouri(), &TObjComanda::AreAccesoriiIncluseInComanda);
}

// The pointers lead into the list itself, so they must be used before it is changed or destroyed.
std::vector<const TAccesoriu*> TComandaCFU::AccesoriiIncluse(const TAccesorii& Lista) {
    std::vector<const TAccesoriu*> incluse;
    for (int i = 0; i < Lista.Count(); ++i)
        if (Lista.GetInclusInComandaV12(i)) incluse.push_back(&Lista.FAccesorii[i]);
    return incluse;
}

// Collects the values of all the parameters into one list, which no longer tells which parameter
// gave which value. Empty and repeated values are left out: "red", "", "red", "blue" becomes
// "blue", "red".
TStringList TComandaCFU::ListaValoriParametriAccesorii(const QString& Parametri) const {
    TStringList valori = ListaDinText({});
    for (const QString& parametru : ImparteTextInLista(Parametri, u',', true))
        for (const TAccesorii* lista : ListaToateAcc())
            for (const TAccesoriu* acc : AccesoriiIncluse(*lista)) {
                AdaugaNevidDacaLipseste(valori, acc->ScriptParamAsString(parametru));
            }
    valori.Sort();
    return valori;
}

QString TComandaCFU::ValoriParametriAccesorii(const QString& Parametri) const {
    return TrimText(ListaValoriParametriAccesorii(Parametri).Text()).toString();
}

// ---- Editing ----

TRezultatAccesoriu TComandaCFU::AddAccessory(const QString& Code, double Quantity, double Price, const QString& Obs) {
    // Adds a new row even when the list already has this code; AddOrModifyAccessory is the one
    // that looks for it first.
    const auto selectie = DeschideSelectia(*FAccesorii);
    if (!selectie) return {false, FormateazaMesaj(FRS->rsAccXNuAFostAdaugat, {Code})};
    if (!AdaugaDinCatalog(*selectie, Code)) return {false, FormateazaMesaj(FRS->rsNuExistaArticolulX, {Code})};
    SeteazaCantitateaSiPretul(*selectie, Quantity, Price);
    selectie->SetRemark(Obs);
    // A save that fails returns false with an empty message, unlike the two failures above.
    return {selectie->Save(), {}};
}

bool TComandaCFU::AddOrModifyAccessory(const QString& Code, double Quantity, double Price, const QString& Obs) {
    const auto selectie = DeschideSelectia(*FAccesorii);
    if (!selectie) return false;
    // The catalogue is asked only when the list has no row with this code. If the list has
    // several, just the one that Locate stops on is changed.
    if (!selectie->ListTable().Locate(u"CodInitial"_s, Code) && !AdaugaDinCatalog(*selectie, Code)) return false;
    SeteazaCantitateaSiPretul(*selectie, Quantity, Price);
    // An empty remark keeps the existing one, whereas AddAccessory writes it in any case.
    if (!Obs.isEmpty()) selectie->SetRemark(Obs);
    return selectie->Save();
}

// Searches again after each deletion until no row with the code is left. The result is that of the
// save, so true does not prove that something was deleted.
bool TComandaCFU::DeleteAccessory(const QString& Code) {
    const auto selectie = DeschideSelectia(*FAccesorii);
    if (!selectie) return false;
    while (selectie->ListTable().Locate(u"CodInitial"_s, Code)) selectie->ListTable().Delete();
    return selectie->Save();
}

bool TComandaCFU::ModifyAccessoryByIndex(TAccesorii& Lista, int Index, const QVariant& Quantity, const QVariant& Price,
                                         const QVariant& Obs) {
    const auto selectie = DeschideSelectiaPe(Lista, Index);
    if (!selectie) return false;
    // Each value is tested for being given, not for being 0, so a price of 0 can be set here,
    // which SeteazaCantitateaSiPretul does not allow.
    if (Quantity.isValid()) selectie->SetQuantity(Quantity.toDouble());
    if (Price.isValid()) selectie->SetPrice(Price.toDouble());
    if (Obs.isValid()) selectie->SetRemark(Obs.toString());
    return selectie->Save();
}

bool TComandaCFU::ModifyAccessoryDetailsByIndex(TAccesorii& Lista, int Index, const TAccDetaliiWebMod& Detalii) {
    const auto selectie = DeschideSelectiaPe(Lista, Index);
    if (!selectie) return false;
    selectie->SetDetails(Detalii);
    // EAbort, the exception that stops work without an error message, is turned into false here;
    // other exceptions reach the caller.
    try {
        return selectie->Save();
    } catch (const EAbort&) {
        return false;
    }
}

// Removes the one accessory with this index, where DeleteAccessory removes all that share a code.
bool TComandaCFU::DeleteAccessoryByIndex(TAccesorii& Lista, int Index) {
    const auto selectie = DeschideSelectiaPe(Lista, Index);
    if (!selectie) return false;
    selectie->ListTable().Delete();
    return selectie->Save();
}
