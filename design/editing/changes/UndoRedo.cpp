// The history of a window's changes. It only ever hands out copies, so that a state can be restored many times.
#include "design/editing/changes/UndoRedo.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Mesaje.h"
#include "design/engine/NVEngine.h"
#include "design/model/Clonare.h"
#include "design/model/window/FereastraUsa.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

namespace {

// Keeps a list of copied states with an index to the one that the next undo restores, and puts
// copies of them back into the order. While nothing is undone the index is at the last entry, and
// the current window is not in the list; the first undo adds it so that redo can return to it.
// Each stored state also lists the series that the order had noted, from which undo tells whether
// a note came with the change. TPunctDeRevenire uses the same copies to take back a single change,
// apart from the list.
std::vector<TNumeSerie> SeriiNotate(const TComandaCFU& comanda) {
    TDataSet& note = *comanda.FcdsSetariSeriiLoc;
    std::vector<TNumeSerie> serii;
    for (int rand = 1; rand <= note.RecordCount(); ++rand) {
        // Rows count from 1. The fields are read from note itself, so privire has to live until
        // both are read.
        const TRowLook privire(note, rand);
        serii.push_back({ValoareCampText(note, u"SerieProfile"_s), ValoareCampText(note, u"SubSerie"_s)});
    }
    return serii;
}

// Takes back the note of a series that came with the undone change, unless something else is of that series by now.
void UitaSeria(const TComandaCFU& comanda, const TNumeSerie& serie) {
    // The order's own series keeps its note whatever its windows use. The caller has to put the
    // earlier window back first, or the undone one would still count as a user of the series.
    if (serie == TNumeSerie{comanda.FSerieProfile, comanda.FSubSerieProfile}) return;
    for (const TFereastraUsa* ferUsa : comanda.ListaToateFerUsi())
        if (SeriaLui(*ferUsa) == serie) return;
    if (comanda.FcdsSetariSeriiLoc->Locate(u"SerieProfile;SubSerie"_s, {serie.Serie, serie.SubSerie}))
        comanda.FcdsSetariSeriiLoc->Delete();
}

} // namespace

std::unique_ptr<TFereastraUsa> Instantaneu(TFereastraUsa& ferUsa) {
    auto copie = CloneazaFereastraUsa(ferUsa, ferUsa.FNVEng, {.PastreazaCoduri = true, .CuSelectie = true});
    TValoriPozitie& valori = copie->Stocat();
    valori.FTipMontaj = ferUsa.Stocat().FTipMontaj; // a member's own, not its panel's
    valori.FTipMontaj_Dibluri = ferUsa.Stocat().FTipMontaj_Dibluri;
    valori.FswSaListatProductie = ferUsa.swSaListatProductie();
    valori.FExclusLaListare = ferUsa.Stocat().FExclusLaListare;
    return copie;
}

TNVUndoRedo::TNVUndoRedo(TNVEngine* engine) : FNVEng(*engine) {}

TNVUndoRedo::~TNVUndoRedo() = default;

void TNVUndoRedo::RetineFerUsaPentruUndo(TFereastraUsa* ferUsa, const QString& obs) {
    // Reset before any return, so that a request that stored nothing cannot be withdrawn later.
    FUltimaCerereRetinuta = false;
    if (!ferUsa) return;
    if (ferUsa->ParinteComanda() != FCFU || ferUsa->Pozitie() != FPozitie) Clear();
    const auto acum = Ceas();
    // A joined change does not move the time on. With changes at 0, 0.6 and 1.2 seconds the second
    // joins the first, but the third is stored, being 1.2 seconds after the last stored one.
    if (Exista_Undo() && NimicAnulat() && acum - FRetineFerUsaSelPentruUndo_Time < std::chrono::seconds(1)) return;

    ClearRedo();
    FCFU = ferUsa->ParinteComanda();
    FPozitie = ferUsa->Pozitie();
    FRetineFerUsaSelPentruUndo_Time = acum;
    try {
        // The index moves only after the state is in the list, so a copy that fails leaves both in
        // agreement.
        FUndoFerUsi.push_back({Instantaneu(*ferUsa), obs, FCFU ? SeriiNotate(*FCFU) : std::vector<TNumeSerie>()});
        ++FIndexUndo;
        FUltimaCerereRetinuta = true;
    } catch (const std::exception& e) {
        FNVEng.ShowMessage(TextExceptie(&e));
    }
}

void TNVUndoRedo::SchimbaTextUltimulUndo(const QString& obs) {
    if (!FUndoFerUsi.empty()) FUndoFerUsi.back().Obs = obs;
}

void TNVUndoRedo::StergeUltimaFerUsaUndo() {
    // A joined request withdraws nothing, since the last state belongs to the change before it.
    // The flag is used up, so a second call does nothing either.
    if (!std::exchange(FUltimaCerereRetinuta, false) || FUndoFerUsi.empty()) return;
    FUndoFerUsi.pop_back();
    FIndexUndo = std::min(FIndexUndo, int(FUndoFerUsi.size()) - 1);
    FRetineFerUsaSelPentruUndo_Time = {}; // the next change has nothing to be joined with
}

// Returns whether the history is that window's, and clears it when it is not.
bool TNVUndoRedo::Urmareste(const TComandaCFU* comanda, int pozitie) {
    if (comanda && comanda == FCFU && pozitie == FPozitie && comanda->FereastraUsaDupaPozitie(pozitie)) return true;
    Clear();
    return false;
}

bool TNVUndoRedo::UndoFerUsa(TComandaCFU* comanda, int pozitie) {
    if (!Urmareste(comanda, pozitie) || !Exista_Undo()) return false;
    TFereastraUsa& acum = *comanda->FereastraUsaDupaPozitie(pozitie);
    const TNumeSerie serie = SeriaLui(acum);
    // With A and B stored and C in the order, C is added, B is restored and the index falls from 1
    // to 0. Redo then finds C at 0 + 2.
    if (NimicAnulat()) FUndoFerUsi.push_back({Instantaneu(acum), {}, {}});
    const TUndoFerUsa& inainte = FUndoFerUsi[size_t(FIndexUndo)];
    comanda->SetFereastraUsaDupaPozitie(pozitie, Instantaneu(*inainte.FerUsa));
    // Only a series missing from the earlier state's notes can have come with the undone change.
    if (std::ranges::count(inainte.Serii, serie) == 0) UitaSeria(*comanda, serie);
    --FIndexUndo;
    FUltimaCerereRetinuta = false;
    FRetineFerUsaSelPentruUndo_Time = {};
    return true;
}

bool TNVUndoRedo::RedoFerUsa(TComandaCFU* comanda, int pozitie) {
    if (!Urmareste(comanda, pozitie) || !Exista_Redo()) return false;
    // Entry FIndexUndo + 1 is the state now in the order, so the next one is a step further.
    comanda->SetFereastraUsaDupaPozitie(pozitie, Instantaneu(*FUndoFerUsi[size_t(FIndexUndo + 2)].FerUsa));
    ++FIndexUndo;
    return true;
}

void TNVUndoRedo::ClearRedo() { FUndoFerUsi.resize(size_t(FIndexUndo + 1)); }

void TNVUndoRedo::Clear() {
    FUndoFerUsi.clear();
    // The time can stay, since joining also asks for a stored state.
    FIndexUndo = FPozitie = -1;
    FCFU = nullptr;
}

void TNVUndoRedo::UitaPozitiile(const TComandaCFU* comanda, int deLaPozitia) {
    const bool membru = deLaPozitia > PozitieMaxima;
    // A member's position is its panel's times FactorMembruPanou plus its own part, so dividing
    // gives the panel. From position 4 on, a member of panel 5 is affected too; from a member's
    // position on, only later members of the same panel are.
    const int baza = FPozitie > PozitieMaxima ? FPozitie / FactorMembruPanou : FPozitie;
    const bool afectata =
        membru ? baza == deLaPozitia / FactorMembruPanou && FPozitie >= deLaPozitia : baza >= deLaPozitia;
    if (comanda == FCFU && afectata) Clear();
}

void TNVUndoRedo::UitaMembrii(const TComandaCFU* comanda, int pozitiePanou) {
    UitaPozitiile(comanda, pozitiePanou * FactorMembruPanou);
}

QString TNVUndoRedo::Text_Undo() const {
    return Exista_Undo() ? u"Undo - "_s + FUndoFerUsi[size_t(FIndexUndo)].Obs : QString();
}

QString TNVUndoRedo::Text_Redo() const {
    // The text stands with the state before its change, which is the one now in the order, hence +
    // 1 here and + 2 in RedoFerUsa.
    return Exista_Redo() ? u"Redo - "_s + FUndoFerUsi[size_t(FIndexUndo + 1)].Obs : QString();
}

TPunctDeRevenire::TPunctDeRevenire(TFereastraUsa& ferUsa, const QString& obs)
    : FComanda(ComandaLui(ferUsa)), FPozitie(ferUsa.Pozitie()), FCopie(Instantaneu(ferUsa)) {
    ferUsa.FNVEng->UndoRedo()->RetineFerUsaPentruUndo(&ferUsa, obs);
}

TPunctDeRevenire::~TPunctDeRevenire() = default;

TFereastraUsa& TPunctDeRevenire::Revino() {
    NV_CHECK(FCopie);
    // Taken before the move: the window lives on in the order, while FCopie becomes empty and a
    // second call fails the check.
    TFereastraUsa& ferUsa = *FCopie;
    FComanda.SetFereastraUsaDupaPozitie(FPozitie, std::move(FCopie));
    FComanda.FNVEng->UndoRedo()->StergeUltimaFerUsaUndo();
    return ferUsa;
}
