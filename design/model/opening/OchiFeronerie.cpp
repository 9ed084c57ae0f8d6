// Choosing the hardware of a sash: opening type, set, active role, optional items. Every such change places the set
// again, and is taken back when that fails.
#include "design/model/opening/Ochi.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "containers/BazaDateCDS.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/FeronerieSalvata.h"
#include "design/model/opening/IntroduceSetFeronerie.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"

#include <QScopeGuard>
#include <utility>

namespace {

// Places the set of a changed opening. When that fails or throws, "anuleaza" and the saved hardware take the change back.
bool Reintroduce(
    TOchi& ochi, TFeronerieSalvata& salvata, const std::function<void()>& anuleaza = [] {}) {
    // Runs on every way out, exceptions included, unless dismissed. The caller's undo goes first,
    // so the saved hardware has the last word. For this to work, the caller must build the saved
    // state before its first change.
    auto revino = qScopeGuard([&] {
        anuleaza();
        salvata.Restaureaza();
    });
    const bool reusit = ochi.FIntrodSetFero->IntroduceSetFeronerieCuReincercareCotaManer();
    if (reusit) revino.dismiss();
    return reusit;
}

// Stores the opening type; on a shape the hinge and handle sides and the opening marks follow. False when they had no
// need to.
bool SchimbaModDeschidere(TOchi& ochi, TModDeschidere mod) {
    // Reads the sash without a test, so callers must have made sure there is one.
    TFormaNereg* cercevea = ochi.FRama->FN();
    // The new type is stored in any case; the result only tells whether sides had to follow. False
    // comes back for an unchanged type, for an opening without a shape and for a sash without one.
    if (std::exchange(ochi.FModDeschidere, mod) == mod || !ochi.FFormaNereg || !cercevea) return false;
    ochi.FFormaNereg->FLaturaBalamaleOchiCuCcv = ochi.FFunctiiNV->DeterminaLaturaBalamale(*ochi.FFormaNereg, mod);
    cercevea->FLaturaBalamaleCcv = ochi.FFunctiiNV->DeterminaLaturaBalamale(*cercevea, mod);
    ochi.FRama->Seteaza_PozLaturaManer_DupaModDeschidere();
    ochi.FFormaNereg->FLaturaManerOchiCuCcv = cercevea->FLaturaManerCcv = nullptr; // a fixed sash has none
    cercevea->CalculeazaPuncteOsciloBatant();
    return true;
}

// Splitting and joining again gives one fixed form, so texts that differ only in layout compare as
// equal.
QString AlegeriNormalizate(const QString& text) { return UnesteCuCRLF(ImparteTextInListaCurata(text)); }

TTipFerUsaOpt TipFerUsaOpt(const QString& tip) {
    if (tip == u"Fereastra"_s) return tfoFereastra;
    if (tip == u"Usa"_s) return tfoUsa;
    return tip == u"UsaBalcon"_s ? tfoUsaBalcon : tfoNecunoscut;
}

} // namespace

void TOchi::SetFeronerie(const TFeronerie& Value) {
    if (!FRama) return MarcheazaReConsum();
    // Taken before anything is marked or changed, because this is the state that a failed placing
    // returns to.
    TFeronerieSalvata salvata(*FParinteFereastraUsa);
    MarcheazaReConsum();
    const TModDeschidere modVechi = FModDeschidere;
    FFeronerie = Value;
    // Read after the new hardware is stored, so that the type belongs to the new choice. An
    // opening to the outside then swaps left and right.
    TModDeschidere mod = FFunctiiNV->ModDeschidere_RO(OpeningType());
    if (DeschidereExterior()) mod = FFunctiiNV->DeschidereOpusa_StDr(mod);
    // The user's changes to the rows survive only a change between left and right.
    if (SchimbaModDeschidere(*this, mod) && FFunctiiNV->DeschidereOpusa_StDr(mod) != modVechi && FcdsSetFer)
        FcdsSetFer->EmptyDataSet();
    // The undo goes through SchimbaModDeschidere again, not just back to the old value, so that
    // the hinge sides and the marks on a shape return with the type.
    Reintroduce(*this, salvata, [&] { SchimbaModDeschidere(*this, modVechi); });
}

bool TOchi::SeteazaActivPentruOptionale(bool AValue) {
    if (AValue == FActiv) return true;
    // The set depends on the role only where a side has a stulp; without one both roles are
    // tcSimplu. Then, or with no sash or no set, the role is simply stored and nothing is placed.
    if (!FRama || OpeningSet().isEmpty() || TipCanatOptionaleFer(AValue) == TipCanatOptionaleFer(FActiv)) {
        SetActiv(AValue);
        return true;
    }
    TFeronerieSalvata salvata(*FParinteFereastraUsa);
    SetActiv(AValue);
    // No undo step of its own is given, so a failed placing is taken back by the saved state
    // alone.
    return Reintroduce(*this, salvata);
}

// ---- Optional hardware ----

void TOchi::SeteazaOptionaleFer(const QString& AValori, const std::function<void(TOchi&)>& AInainteDeIntroducere) {
    // The same choices in another layout change nothing, and the opening is not even marked.
    if (AlegeriNormalizate(AValori) == AlegeriNormalizate(FOptionaleFer.Text())) return;
    if (!FRama) {
        MarcheazaReConsum();
        return SeteazaOptionaleFer_FaraReintroducere(AValori);
    }
    TFeronerieSalvata salvata(*FParinteFereastraUsa);
    MarcheazaReConsum();
    FOptionaleFer.SetText(AlegeriNormalizate(AValori));
    // Called when the new choices are stored but the set is not yet placed, so what it changes
    // goes into the same placing.
    if (AInainteDeIntroducere) AInainteDeIntroducere(*this);
    Reintroduce(*this, salvata);
}

void TOchi::SeteazaOptionaleFer_FaraReintroducere(const QString& AValori) {
    FOptionaleFer.SetText(AlegeriNormalizate(AValori));
    FOptionaleFerEfective.clear();
    // Only drops the effective choices; OptionaleFerEfective works them out at the next question.
    FOptionaleFerEfectiveCalculat = false;
}

const QString& TOchi::OptionaleFerEfective() {
    // The first question after a reset does the work. The result is a reference to the member, so
    // its text changes with the next recalculation.
    if (!FOptionaleFerEfectiveCalculat) RecalculeazaOptionaleFerEfective();
    return FOptionaleFerEfective;
}

void TOchi::RecalculeazaOptionaleFerEfective() {
    // Set before the early returns, so an opening without a set, window or catalogue keeps an
    // empty text as its valid result and is not worked out again each time.
    FOptionaleFerEfectiveCalculat = true;
    FOptionaleFerEfective.clear();
    if (OpeningSet().isEmpty() || !FParinteFereastraUsa || !FVarDefO) return;
    TBazaDateCDS* catalog = FVarDefO->FTab.get();
    // The catalogue must be switched to the window's series before its tables are read; if that
    // fails there are no optional items.
    if (!catalog || !catalog->SeteazaSerie(FParinteFereastraUsa->FSerieProfile)) return;
    const auto [grupe, valori] = OptionaleFerValabile(*catalog);
    if (grupe.empty()) return;
    // The user's choices are resolved against the groups and values valid for this sash, and only
    // the resulting codes are kept.
    FOptionaleFerEfective =
        TextAlegeriOptionaleFer(RezolvaAlegeriOptionaleFer(grupe, valori, AlegeriOptionaleFer()).Coduri, valori);
}

TCatalogOptionaleFer TOchi::OptionaleFerValabile(TBazaDateCDS& ACatalog) {
    if (!ACatalog.cdsOptionaleFer.Active()) return {};
    const TCatalogOptionaleFer toate = IncarcaCatalogOptionaleFer(ACatalog.cdsOptionaleFer);
    if (toate.Grupe.empty()) return {};
    // Groups and values are filtered by one key, so that both fit the same sash and set.
    const TCheieSetOptFer cheie = CheieOptionaleFer(&ACatalog.cdsListaSeturi);
    return {GrupeValabilePentruCheie(toate.Grupe, cheie), ValoriValabilePentruCheie(toate.Valori, cheie)};
}

QStringList TOchi::AlegeriOptionaleFer() {
    TSetariNV* setari = FNVEng->SetariNV();
    // Either the general switch or the one for the series turns the items off. The stored choices
    // stay in FOptionaleFer and count again once the switch is off.
    const bool oprite = setari && (setari->SetariDiverse_cbxDezactiveazaOptionaleFeronerie ||
                                   setari->Read_DezactiveazaOptionaleFeronerie(FParinteFereastraUsa->FSerieProfile));
    return oprite ? QStringList() : ImparteTextInListaCurata(FOptionaleFer.Text());
}

TCheieSetOptFer TOchi::CheieOptionaleFer(TDataSet* AcdsListaSeturi) {
    TCheieSetOptFer cheie;
    cheie.DescStDrX = FFunctiiNV->DeschidereStDrX_RO(OpeningType());
    cheie.FU = FFeronerie[1];
    cheie.Marca = OpeningMark();
    cheie.SetF = OpeningSet();
    cheie.TipCanat = TipCanatOptionaleFer(FActiv);
    // Without a window the subseries and the door type keep their defaults, and the key is still
    // usable.
    if (FParinteFereastraUsa) {
        cheie.SubSerie = FParinteFereastraUsa->FSubSerieProfile;
        cheie.TipFerUsa = TipFerUsaOpt(FParinteFereastraUsa->FTip);
    }
    if (TSetariNV* setari = FNVEng->SetariNV()) cheie.ZoneOfBaza = setari->ZoneOfertare();
    // All four fields must match a row of the set list. The excluded groups are read from the row
    // that Locate has moved to; with no list or no match none are set.
    if (AcdsListaSeturi && AcdsListaSeturi->Active() &&
        AcdsListaSeturi->Locate(u"Deschidere;FU;Marca;SetF"_s, {cheie.DescStDrX, cheie.FU, cheie.Marca, cheie.SetF}))
        cheie.GrupeExcluseDinListaSeturi = CitesteCampText(*AcdsListaSeturi, u"GrupeOptionaleExcluse"_s);
    return cheie;
}

TOptFerTipCanat TOchi::TipCanatOptionaleFer(bool AswActiv) {
    // A stulp on either side is enough to tell active from inactive; otherwise the argument has no
    // effect.
    if (!EsteStulp(ppSt) && !EsteStulp(ppDr)) return tcSimplu;
    return AswActiv ? tcStulpActiv : tcStulpInactiv;
}

bool TOchi::AreOptionalFer(const QString& ACod) { return TextAlegeriAreCod(OptionaleFerEfective(), ACod); }

bool TOchi::AreGrupaOptionalFer(const QString& ACodGrupa) {
    return TextAlegeriAreGrupa(OptionaleFerEfective(), ACodGrupa);
}

bool TOchi::RandVechiDinOptionalDeselectat(const TDataSet* AcdsV) {
    // A row without a code does not come from an optional item and is never reported as old. A row
    // with a code is, once that code is missing from the effective choices.
    const QString cod = AcdsV ? CitesteCampText(*AcdsV, u"CodOpt"_s).trimmed() : QString();
    return !cod.isEmpty() && !AreOptionalFer(cod);
}

// ---- Colour ----

QString TOchi::CuloareFeronerieAleasa() {
    // An inactive sash without a colour takes over the active one's and stores it, so asking
    // changes the object. Once a colour is stored, later changes on the active sash no longer
    // reach it this way.
    if (!FActiv && FCuloareFeronerieAleasa.isEmpty())
        if (const TOchi* activ = OchiActiv()) FCuloareFeronerieAleasa = activ->FCuloareFeronerieAleasa;
    return FCuloareFeronerieAleasa;
}

bool TOchi::CuloareFeronerieOK(const QString& ACuloare) const {
    // An empty colour always fits. The chosen colour is compared as stored, without taking it over
    // from the active sash first.
    return ACuloare.isEmpty() || ACuloare == FCuloareFixaFeronerie || ACuloare == FCuloareFeronerieAleasa;
}
