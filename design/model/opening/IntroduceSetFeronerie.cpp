// The entries to placing a hardware set (TPlasareSet does one placing), and the carrying of the user's changes into a
// new set that has the same articles as the old one.
#include "design/model/opening/IntroduceSetFeronerie.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/TabeleOptionale.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/opening/PlasareSet.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

#include <algorithm>

namespace {

// Leaves the table on the row it finds; the callers then read or edit that current row.
bool CautaID(TDataSet* randuri, int id) { return Cauta(randuri, u"ID"_s, {id}); }

// Old files mark a height that was never asked for with a negative number.
void PosteazaCuInaltimeaCeruta(TDataSet& rand) {
    TField& ceruta = rand.FieldByName(u"InaltimeManerCeruta"_s);
    if (ceruta.AsInteger() < 0) ceruta.SetValue(rand.FieldByName(u"InaltimeManer"_s).Value());
    rand.Post();
}

// The three rows hold one article, or one kind of article whose colour changed.
bool AcelasiArticol(const TDataSet& nou, const TDataSet& vechi, const TDataSet& plasat) {
    const auto laFel = [&](const QString& camp) {
        const QString valoare = ValoareCampText(plasat, camp);
        return valoare == ValoareCampText(vechi, camp) && valoare == ValoareCampText(nou, camp);
    };
    if (laFel(u"Cod"_s)) return true;
    const QString culoareVeche = ValoareCampText(vechi, u"Culoare"_s), culoareNoua = ValoareCampText(nou, u"Culoare"_s);
    return !culoareVeche.isEmpty() && !culoareNoua.isEmpty() && culoareVeche != culoareNoua &&
           !ValoareCampText(plasat, u"TipArticol"_s).isEmpty() && laFel(u"TipArticol"_s);
}

// A merge of three rows: a field that the user changed since the placing takes his value, and the
// others keep that of the new set. With a quantity placed as 2, changed to 3 and now given as 4,
// the result is 3; had he left it at 2, it would be 4. Fields are paired by position, so the
// tables must have their columns in the same order.
void PreiaCampurileSchimbate(TDataSet& nou, const TDataSet& vechi, const TDataSet& plasat) {
    nou.Edit();
    const int nrCampuri = std::min({nou.FieldCount(), vechi.FieldCount(), plasat.FieldCount()});
    for (int i = 0; i < nrCampuri; ++i) {
        const QVariant valoare = vechi.Fields(i).Value();
        if (valoare != plasat.Fields(i).Value()) nou.Fields(i).SetValue(valoare);
    }
    PosteazaCuInaltimeaCeruta(nou);
}

// A row without its ID among the placed ones was added by the user and is copied whole. One that
// was placed is merged if the new set has that ID with the same article; otherwise the user's
// changes to it are dropped.
void PreiaRandurileSchimbateSiAdaugate(TDataSet& cdsN, TDataSet& cdsV, TDataSet& cdsVOrig) {
    const TField& id = cdsV.FieldByName(u"ID"_s);
    for (cdsV.First(); !cdsV.Eof(); cdsV.Next()) {
        if (!CautaID(&cdsVOrig, id.AsInteger())) {
            // The copy gets -1 in place of its own ID, which could equal that of another row in
            // the new set.
            AdaugaInregistrareaCurenta(cdsN, cdsV, {{u"ID"_s, -1}});
            cdsN.Edit();
            PosteazaCuInaltimeaCeruta(cdsN);
        } else if (CautaID(&cdsN, id.AsInteger()) && AcelasiArticol(cdsN, cdsV, cdsVOrig)) {
            PreiaCampurileSchimbate(cdsN, cdsV, cdsVOrig);
        }
    }
}

// A row that was placed but is gone from the old table was deleted by the user. Its counterpart in
// the new set stays, with quantity 0, provided that it still has the same code.
void PreiaRandurileSterse(TDataSet& cdsN, TDataSet& cdsV, TDataSet& cdsVOrig) {
    const TField &id = cdsVOrig.FieldByName(u"ID"_s), &cod = cdsVOrig.FieldByName(u"Cod"_s);
    for (cdsVOrig.First(); !cdsVOrig.Eof(); cdsVOrig.Next()) {
        if (CautaID(&cdsV, id.AsInteger()) || !CautaID(&cdsN, id.AsInteger())) continue;
        if (ValoareCampText(cdsN, u"Cod"_s) != cod.AsString()) continue;
        cdsN.Edit();
        cdsN.FieldByName(u"Cantitate"_s).SetAsFloat(0);
        cdsN.Post();
    }
}

QMap<QString, double> CantitatiPeCod(TDataSet& randuri) {
    QMap<QString, double> sume;
    const TField &cod = randuri.FieldByName(u"Cod"_s), &cantitate = randuri.FieldByName(u"Cantitate"_s);
    // A code met for the first time starts from 0. The loop leaves the table past its last row.
    for (randuri.First(); !randuri.Eof(); randuri.Next()) sume[cod.AsString()] += cantitate.AsFloat();
    return sume;
}

// What the user added to an article must not lift its total above what the old rows had.
void LimiteazaCantitatile(TDataSet& cdsN, TDataSet& cdsV) {
    const QMap<QString, double> vechi = CantitatiPeCod(cdsV);
    QMap<QString, double> noi = CantitatiPeCod(cdsN);
    const TField &cod = cdsN.FieldByName(u"Cod"_s), &initiala = cdsN.FieldByName(u"CantitateInit"_s);
    TField& cantitate = cdsN.FieldByName(u"Cantitate"_s);
    for (cdsN.First(); !cdsN.Eof(); cdsN.Next()) {
        if (!vechi.contains(cod.AsString())) continue;
        double& total = noi[cod.AsString()];
        // Takes off the smaller of two amounts: the excess of the article's total, and what this
        // row has above its initial quantity. Say the old total is 5 and the new rows have 4
        // (initially 2) and 3 (initially 3), so 7: the first row loses 2, the total becomes 5, and
        // the second stays. An excess that comes from the catalogue's own quantities is left.
        const double scazut = std::min(total - vechi[cod.AsString()], cantitate.AsFloat() - initiala.AsFloat());
        if (scazut <= 0) continue;
        // Keeps the total current, so that later rows of the same article are cut only by what is
        // still too much.
        total -= scazut;
        cdsN.Edit();
        cantitate.SetAsFloat(cantitate.AsFloat() - scazut);
        cdsN.Post();
    }
}

// The height at which the user put the handle of the present set; 0 when he never did.
int CotaManerCeruta(TRama* cercevea) {
    // The requested height only tells whether there was a request; what is returned is the height
    // that the set really has.
    return cercevea && cercevea->InaltimeManerCerutaDinSet() > 0 ? cercevea->InaltimeManerDinSet() : 0;
}

// Warns when the handle did not come to lie where the user wants it.
void VerificaCotaManer(TOchi& ochi, int ceruta) {
    if (ceruta == 0 || !ochi.FRama->LocateCremonSauBroasca()) return;
    // Rounded before comparing, so a fraction of a unit gives no warning. The message is both kept
    // with the opening and shown.
    const int gasita = RoundSigur(ochi.FRama->InaltimeManer(cmFaltCcv));
    if (gasita == ceruta) return;
    const QString mesaj =
        FormateazaMesaj(ochi.FRS->rsXManerulNuPoateFiLaXEsteLaX,
                        {ochi.FFunctiiNV->FormateazaDenumire(*ochi.FParinteFereastraUsa, false, false, false),
                         IntInText(ceruta), IntInText(gasita)});
    ochi.FMesajeIntroducereSetFeronerie += mesaj + u"\r\n"_s;
    ochi.FVarDefO->AfiseazaMesajWarn(mesaj);
}

} // namespace

TRama* TIntroduceSetFeronerie::Rama() const { return FOchi->FRama.get(); }

TFereastraUsa* TIntroduceSetFeronerie::FerUsa() const { return FOchi->FParinteFereastraUsa; }

bool TIntroduceSetFeronerie::IntroduceSetFeronerie(TFuncScriptVal& AFuncScriptVal, int ACotaManer,
                                                   const TSetFeronerieVechi& AVechi) {
    NV_CHECK(FerUsa());
    return TPlasareSet(*FOchi, AFuncScriptVal, ACotaManer, AVechi).Executa();
}

bool TIntroduceSetFeronerie::IntroduceSetFeronerieCuReincercareCotaManer(int ACotaManer,
                                                                         const TSetFeronerieVechi& AVechi) {
    // Read before the placing, which replaces the rows that it comes from. It serves only the
    // warning at the end; the placing itself gets ACotaManer, which stays 0 when the caller asked
    // for nothing.
    const int ceruta = ACotaManer != 0 ? ACotaManer : CotaManerCeruta(Rama());
    TFuncScriptVal valori;
    bool reusit = IntroduceSetFeronerie(valori, ACotaManer, AVechi);
    if (ACotaManer == 0 && Rama() && !Rama()->LocateCremonSauBroasca()) {
        const TDimFalt falt = FOchi->CalculeazaDimFalt();
        const bool manerInDreapta = Rama()->Intoarce_PozLaturaManer_DupaModDeschidere().Latura == ppDr;
        // Half the rebate height on the handle's side, as the two sides may differ: 1200 gives
        // 600. This result replaces that of the first try. No former set is passed, so the
        // opening's own one counts here.
        reusit = IntroduceSetFeronerie(valori, (manerInDreapta ? falt.FFH_Dr : falt.FFH_St) / 2);
    }
    if (reusit && Rama()) VerificaCotaManer(*FOchi, ceruta);
    return reusit;
}

bool TIntroduceSetFeronerie::IntroduceSeturiInArbore(int ACotaManer) {
    bool reusit = !Rama() || IntroduceSetFeronerieCuReincercareCotaManer(ACotaManer);
    // An undivided opening goes on with the one inside its sash, any other with its children. The
    // call stands before "&& reusit" so that it runs even after an earlier failure; the other way
    // round, the rest of the tree would be skipped.
    if (Rama() && !FOchi->EOchiImpartit()) return Rama()->FOchi->ReintroduceSeturileFeronerie(ACotaManer) && reusit;
    for (const auto& copil : FOchi->FOchiuri) reusit = copil->ReintroduceSeturileFeronerie(ACotaManer) && reusit;
    return reusit;
}

void TIntroduceSetFeronerie::PreiaModificariDinSetFeronerieVechi(TDataSet& cdsN, TDataSet& cdsV, TDataSet* cdsVOrig) {
    if (!cdsV.Active()) return;
    if (cdsVOrig && cdsVOrig->Active() && !cdsVOrig->IsEmpty()) {
        const TField& id = cdsVOrig->FieldByName(u"ID"_s);
        // Rows are paired by ID, which needs numbered rows. A single 0 among the placed ones has
        // both tables numbered again, so that they still match.
        if (CautaRand(*cdsVOrig, [&] { return id.AsInteger() == 0; })) {
            FOchi->FFunctiiNV->SeteazaIDulInSetulDeFeronerie(*cdsVOrig);
            FOchi->FFunctiiNV->SeteazaIDulInSetulDeFeronerie(cdsV);
        }
        PreiaRandurileSchimbateSiAdaugate(cdsN, cdsV, *cdsVOrig);
        PreiaRandurileSterse(cdsN, cdsV, *cdsVOrig);
    }
    // Comes last because it measures the quantities after the merge. It also runs when there are
    // no placed rows to compare with.
    LimiteazaCantitatile(cdsN, cdsV);
}
