// What the property objects of windows and panels do alike.
#include "design/editing/properties/ProprietatiPozitie.h"

#include "design/editing/properties/Schimbare.h"

#include "KSComponents/data/TabeleOptionale.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/creation/AlegeriCatalog.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/properties/ProprietatiObiect.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

#include <QScopedValueRollback>

namespace {

// Returns why the accessories of a panel's member cannot take that colour; nothing when they can. They stand in the panel's
// list, so they change only when the panel gets the new member.
QString DeCeNuSeSchimbaAccesoriile(TObjComanda& pozitie, const TCuloareSimplu& culoare) {
    auto* membru = dynamic_cast<TFereastraUsa*>(&pozitie);
    // Only a window inside a panel needs the trial below; anything else passes at once.
    if (!membru || !membru->InPanou()) return {};
    std::vector<TAccesoriu>& accesorii = membru->AccesoriiValide()->FAccesorii;
    // The trial runs on the real member with the new colour put in for the moment. Both rollbacks
    // restore the list and the colour on every way out, also when an exception leaves the block.
    const QScopedValueRollback neschimbate(accesorii);
    const QScopedValueRollback deProba(membru->FCuloare, culoare);
    try {
        const std::vector<int> esuate = membru->RefaceCuloriAccesorii();
        if (esuate.empty()) return {};
        // Only the first failure is reported. The message is built from the list before the
        // rollback puts the old accessories back.
        const TAccesoriu& esuat = accesorii.at(std::size_t(esuate.front()));
        return FormateazaMesaj(membru->FRS->rsNuPoateFiSchimbataCuloareaLa, {esuat.Denumire + u", "_s + esuat.Culoare});
    } catch (const EDoNotSendException& e) {
        return e.Message();
    }
}

} // namespace

TObjComanda& TProprietatiPozitie::Pozitia() const {
    NV_CHECK(FObj);
    return *FObj;
}

void TProprietatiPozitie::Leaga(TObjComanda& obj) {
    // This object and the position object must point to the same element, so both are set
    // together.
    FObj = FPropParinte.PropObj().FObj = &obj;
    // The colour tables depend on the series of the bound object, so a replaced position has to be
    // bound again even if its place in the order is the same.
    TBazaDateCDS& catalog = FPropParinte.Catalog(obj.FSerieProfile);
    CloneazaTabel(FcdsCulori, catalog.cdsCulori);
    CloneazaTabel(FcdsCuloriPlc, catalog.cdsCuloriPlc);
}

QString TProprietatiPozitie::SerieProfile() const { return Pozitia().FSerieProfile; }
QString TProprietatiPozitie::SubSerieProfile() const { return Pozitia().FSubSerieProfile; }
TCuloareSimplu TProprietatiPozitie::Culoare() const { return Pozitia().FCuloare; }
QString TProprietatiPozitie::TipMontaj() const { return Pozitia().TipMontaj(); }
int TProprietatiPozitie::Cantitate() const { return Pozitia().NrBucati(); }

void TProprietatiPozitie::SetTipMontaj(const QString& v) {
    const TSchimbare schimbare(FPropParinte, Pozitia());
    // When the mounting does not exist for this series, the position keeps the one it has.
    if (FPropParinte.ExistaMontajul(v, SerieProfile())) Pozitia().SetTipMontaj(v);
}

void TProprietatiPozitie::SetCantitate(int v) {
    const TSchimbare schimbare(FPropParinte, Pozitia());
    Pozitia().SetNrBucati(v);
    // The position may keep another number than the one asked for, so it is read back: if 5 was
    // set and 3 is read, 5 is refused.
    if (Cantitate() != v) FPropParinte.Refuza(FPropParinte.RS().rsNC_Cantitate, v);
}

void TProprietatiPozitie::SetCuloare(const TCuloareSimplu& v) {
    TObjComanda& vechi = Pozitia();
    const TSchimbare schimbare(FPropParinte, vechi);
    // The recoloured copy is held here and the order still has the old position, so each early
    // return below simply drops the copy.
    std::unique_ptr<TObjComanda> recolorat =
        FPropParinte.FNVEng.SchimbCul()->SchimbaCuloareObj(vechi, v, opSchimbCul, FPropParinte.FNod);
    FPropParinte.TerminaMesaje();
    if (!recolorat || FPropParinte.VarNV().MesajeCount() > 0) return;
    // This comes last and asks the old position, which still stands in its panel.
    if (const QString motiv = DeCeNuSeSchimbaAccesoriile(vechi, v); !motiv.isEmpty()) {
        FPropParinte.VarNV().Mesaje->AddChild(motiv);
        return;
    }
    // The reference is taken before the move empties the pointer. After the exchange the old
    // position lives on only because of the TSchimbare above.
    TObjComanda& nou = *recolorat;
    ComandaPozitiei(vechi)->SchimbaObjComanda(vechi.Pozitie(), std::move(recolorat));
    Leaga(nou);
}

void TProprietatiPozitie::SetDenTermopanImplicit(const QString& ADenTermopan,
                                                 const std::function<void()>& APostExecute) {
    {
        // The inner block ends the change, and with it the message scope, before the callback
        // runs.
        const TSchimbare schimbare(FPropParinte, Pozitia());
        // A name that finds no glazing clears the implicit one instead.
        if (const auto termopan = TermopanDupaNume(FPropParinte.FNVEng, ADenTermopan))
            Pozitia().SchimbaTermopan(*termopan, DenTermopanImplicit());
        else
            GolesteTermopanulImplicit();
    }
    if (APostExecute) APostExecute();
}

QString TProprietatiPozitie::GrupaFeronerieImplicita() const {
    const std::vector<TFereastraUsa*> ferestre = Ferestre();
    // A position without windows gives an empty text.
    return ferestre.empty() ? QString() : ferestre.front()->GrupaFeronerieImplicita();
}

void TProprietatiPozitie::SetGrupaFeronerieImplicita(const QString& v) {
    const TSchimbare schimbare(FPropParinte, Pozitia());
    for (TFereastraUsa* ferUsa : Ferestre())
        FPropParinte.FunctiiNV().SchimbaGrupaFeronerie(*ferUsa, v, FPropParinte.FNod);
}

TRama* TProprietatiPozitie::RamaCuManer() const {
    // The first ring with a handle height above 0 wins, in the order of the windows and then of
    // RameSort. Reading and setting both go through here, so they mean the same handle.
    for (const TFereastraUsa* ferUsa : Ferestre())
        for (TRama* rama : ferUsa->RameSort())
            if (rama->InaltimeManer(cmDeJos) > 0) return rama;
    return nullptr;
}

int TProprietatiPozitie::HManerCcv() const {
    TRama* rama = RamaCuManer();
    return rama ? RoundSigur(rama->InaltimeManer(cmDeJos)) : 0;
}

void TProprietatiPozitie::SetHManerCcv(int v) {
    const TSchimbare schimbare(FPropParinte, Pozitia());
    // The ring is null when no ring has a handle, and PuneManerul is called with that too.
    FPropParinte.PuneManerul(RamaCuManer(), v);
}
