// Questions about the rows of an opening's hardware set, and the replacement of one article by another by hand.
#include "design/model/opening/Ochi.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "containers/BazaDateCDS.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "design/engine/NVEngine.h"
#include "design/model/opening/IntroduceSetFeronerie.h"
#include "design/model/opening/TabelSetFeronerie.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"

#include <algorithm>

namespace {

// Stands on the first row in use whose text in that field passes the test.
bool CautaRandFolosit(TDataSet* randuri, const QString& camp, const std::function<bool(const QString&)>& test) {
    // A missing or closed table counts as no match, so the callers may pass the pointer on without
    // a test of their own.
    if (!randuri || !randuri->Active()) return false;
    const TField &text = randuri->FieldByName(camp), &cantitate = randuri->FieldByName(u"Cantitate"_s);
    // Replaced rows may stay in the table with quantity 0. Skipping them here is what lets the
    // loop in SchimbaArticolFeronerie come to an end.
    return CautaRand(*randuri, [&] { return cantitate.AsFloat() > 0 && test(text.AsString()); });
}

// Quantity plays no part here, so a row that stands at 0 still counts. A hit leaves the cursor on
// that row.
bool AreArticolDeTipul(TDataSet* randuri, const QString& tip) {
    return randuri && randuri->Active() && randuri->Locate(u"TipArticol"_s, tip);
}

// An existing table is enough, even one without rows; AreBalamaleUsaPeLatura adds the search for
// an actual hinge.
bool AreBalamale(TOchi& ochi, TPozitieProfilSDSJ latura) {
    return ochi.FRama && ochi.cdsSetFerOchiActiv() && ochi.FRama->PozLaturaBalamale() == latura;
}

bool ArePeLaturaManerului(TOchi& ochi, TPozitieProfilSDSJ latura, const QString& tip) {
    // The rows are searched before the side is compared, so the cursor can move even when the
    // answer is false.
    return ochi.FActiv && ochi.FRama && AreArticolDeTipul(ochi.FcdsSetFer.get(), tip) &&
           ochi.FRama->PozLaturaManerChiarSiFaraManer().Latura == latura;
}

// The test holds for the opening of the sash whose inner opening this is, or for any with the same profile on that side.
bool PeAcelasiProfil(TOchi& ochi, TPozitieProfilSDSJ latura, const std::function<bool(TOchi&)>& test) {
    if (ochi.FParinteRama && ochi.FParinteRama->FParinteOchi && test(*ochi.FParinteRama->FParinteOchi)) return true;
    // The profile is compared on the same side of both openings. An opening that has this profile
    // on its opposite side is therefore not matched by it.
    const int id = ochi.PrLat_IDUnicProfil(latura);
    return std::ranges::any_of(ochi.FParinteFereastraUsa->FOchiuri,
                               [&](TOchi* altul) { return altul->PrLat_IDUnicProfil(latura) == id && test(*altul); });
}

// ---- Replacing an article; the articles stand on the new one ----

// The article itself when its colour suits the opening, else the first of its twins in other colours that does.
QString CodInCuloareaOchiului(const TOchi& ochi, TDataSet& articole, const QString& cod) {
    // Reads whatever row the articles stand on, so a call makes sense only just after they have
    // been placed on a code.
    const auto seAsorteaza = [&] { return ochi.CuloareFeronerieOK(CitesteCampText(articole, u"Culoare"_s)); };
    if (seAsorteaza()) return cod;
    // The list is read once, from the row of cod, before the search moves the cursor away from it.
    // Twins are tried in the order in which they are listed.
    for (const QString& altul : RanduriInListaStringuri(CitesteCampText(articole, u"CoduriLaSchimbCuloare"_s)))
        if (CautaArticol(articole, altul) && seAsorteaza()) return altul;
    // The failed tries have moved the cursor, and the caller copies fields from the current
    // article. Without this step the new code would get another article's name and colour.
    CautaArticol(articole, cod);
    return cod;
}

// Each hinge keeps its own position, so the new row is a copy of the old one. Leaves it in edit.
void InlocuiesteBalamaua(TDataSet& randuri, const TDataSet& articol, const QString& codV, const QString& codN) {
    // SchimbaArticolFeronerie searches for codV with a positive quantity again after this call, so
    // a row of codV left with a quantity would be found once more.
    DuplicaInregistrarea(randuri, {{u"Cantitate"_s, 0.0}});
    randuri.FieldByName(u"ID"_s).SetAsInteger(-1);
    randuri.FieldByName(u"Cod"_s).SetAsString(codN);
    // These fields describe the article and come from the catalogue row, which must already be
    // that of codN. What is not overwritten here stays as copied from the old hinge.
    for (const QString& camp : {u"Culoare"_s, u"Denumire"_s, u"DenumireFurnizor"_s, u"Desen"_s})
        randuri.FieldByName(camp).SetAsString(CitesteCampText(articol, camp));
    randuri.FieldByName(u"SelectatManual"_s).SetAsString(u"X"_s);
    randuri.FieldByName(u"CodVechi"_s).SetAsString(codV);
    randuri.FieldByName(u"CantitateInit"_s).SetAsFloat(0);
}

// A placed row stays with quantity 0, and is used again when the user comes back to it. Leaves the new row in edit.
void InlocuiesteRandul(TDataSet& randuri, TDataSet& articol, const QString& codV, const QString& codN, bool broasca) {
    const auto pastrat = [&](const QString& camp) { return TNVNameValuePair{camp, randuri.FieldByName(camp).Value()}; };
    // Taken before the row is deleted or set to 0, because afterwards the cursor or the quantity
    // is no longer that of the replaced row.
    const TPerechi inaltimi = {pastrat(u"InaltimeManer"_s), pastrat(u"InaltimeManerCeruta"_s)};
    const TNVNameValuePair cantitate = pastrat(u"Cantitate"_s);
    // Used only when a row has to be added. A row that is taken up again keeps its own values,
    // except for the quantity and, for a lock, the handle heights.
    const TPerechi randNou = {{u"Cod"_s, codN},
                              {u"CantitateInit"_s, 0.0},
                              cantitate,
                              pastrat(u"CanatInactiv"_s),
                              pastrat(u"CodGrupaOpt"_s),
                              pastrat(u"CodOpt"_s),
                              {u"SelectatManual"_s, u"X"_s},
                              {u"CodVechi"_s, codV}};
    // Rows added by hand have CantitateInit 0 and can go. Say A was placed with quantity 2 and is
    // replaced by B: A stays with 0 and B is added with 2. Going back to A deletes B, finds A at 0
    // and gives it 2 again.
    if (randuri.FieldByName(u"CantitateInit"_s).AsFloat() == 0) {
        randuri.Delete();
    } else {
        randuri.Edit();
        randuri.FieldByName(u"Cantitate"_s).SetAsFloat(0);
        randuri.Post();
    }
    // Searching for quantity 0 as well keeps a row of codN that is already in use out of this: its
    // quantity is not overwritten, and a separate row is added.
    if (!randuri.Locate(u"Cod;Cantitate"_s, {codN, 0.0})) AdaugaInregistrareaCurenta(randuri, articol, randNou);
    randuri.Edit();
    randuri.FieldByName(cantitate.Name).SetValue(cantitate.Value);
    // A lock brings its own row but the handle must stay where it was, so both heights are carried
    // over, also onto a row that is taken up again.
    if (broasca)
        for (const auto& [camp, valoare] : inaltimi) randuri.FieldByName(camp).SetValue(valoare);
}

} // namespace

// The opening keeps ownership. The pointer is null after cdsSetFer_Free and no longer valid once
// Recreaza_FcdsSetFer has put a new table in place.
TKSClientDataSet* TOchi::cdsSetFerOchiActiv() { return OchiActivOricare()->FcdsSetFer.get(); }

void TOchi::Recreaza_FcdsSetFer() {
    FcdsSetFerOrig = CreeazaTabelSetFeronerie();
    FcdsSetFer = CreeazaTabelSetFeronerie();
}

// FcdsSetFerOrig stays. The questions below accept the missing table and answer false, 0 or an
// empty text.
void TOchi::cdsSetFer_Free() { FcdsSetFer.reset(); }

bool TOchi::ReintroduceSeturileFeronerie(int CotaManer) { return FIntrodSetFero->IntroduceSeturiInArbore(CotaManer); }

bool TOchi::cdsSetFer_AreArticoleInactive() {
    // Looks at rows of quantity 0 too, unlike the searches for articles in use.
    return FcdsSetFer && CautaRand(*FcdsSetFer, [&] { return ValoareCampBool(*FcdsSetFer, u"CanatInactiv"_s); });
}

bool TOchi::cdsSetFer_LocateCodCuCantitatePozitiva(const QString& Cod) {
    // On success the cursor stands on the row found, and SchimbaArticolFeronerie edits that row.
    return CautaRandFolosit(FcdsSetFer.get(), u"Cod"_s, [&](const QString& cod) { return cod == Cod; });
}

bool TOchi::cdsSetFer_LocateCoduriCuCantitatePozitiva(const TStringList& Coduri) {
    // The order of the rows decides, not that of Coduri: the first row whose code is anywhere in
    // the list wins.
    return CautaRandFolosit(FcdsSetFer.get(), u"Cod"_s, [&](const QString& cod) { return EsteInLista(cod, Coduri); });
}

void TOchi::Seteaza_FerAreManer() {
    TDataSet* randuri = cdsSetFerOchiActiv();
    // The answer is stored, so it holds for the rows as they are now and has to be worked out
    // again after the set changes.
    FFerAreManer = randuri && CautaRand(*randuri, [&] { return FFunctiiNV->EsteManer(*randuri, FActiv); });
}

bool TOchi::AreCremonSiManer() {
    TDataSet* randuri = cdsSetFerOchiActiv();
    // Two separate searches, so the lock and the handle may stand in different rows and in either
    // order.
    return randuri && CautaRand(*randuri, [&] { return FFunctiiNV->EsteCremonSauBroasca(*randuri, FActiv); }) &&
           CautaRand(*randuri, [&] { return FFunctiiNV->EsteManer(*randuri, FActiv); });
}

bool TOchi::AreCuloareFeronerieInSet(const QString& ACuloare) {
    return CautaRandFolosit(FcdsSetFer.get(), u"Culoare"_s,
                            [&](const QString& culoare) { return culoare == ACuloare; });
}

QString TOchi::AlegeCuloareFeronerieDinSet() {
    // The window's default colours come first, in their own order, whatever the order of the rows.
    // With defaults "A,B" and rows in use coloured C and B, the answer is B; with C alone it is C,
    // from the search below.
    for (const QString& culoare : ImparteTextInListaCurata(FParinteFereastraUsa->CuloareFeronerieImplicita(), u","_s))
        if (AreCuloareFeronerieInSet(culoare)) return culoare;
    if (!CautaRandFolosit(FcdsSetFer.get(), u"Culoare"_s, [](const QString& culoare) { return !culoare.isEmpty(); }))
        return {};
    // Reads the row on which the search just above has stopped.
    return ValoareCampText(*FcdsSetFer, u"Culoare"_s);
}

void TOchi::FurnizoriFeronerieDinSet(QMap<QString, int>& ALista) {
    if (!FcdsSetFer || !FcdsSetFer->Active()) return;
    const TField& furnizor = FcdsSetFer->FieldByName(u"DenumireFurnizor"_s);
    const TField& cantitate = FcdsSetFer->FieldByName(u"Cantitate"_s);
    // Adds to what ALista already holds, so several openings can be summed in one map. A supplier
    // whose rows all have quantity 0 still gets an entry. The cursor is left at the end of the
    // table.
    for (FcdsSetFer->First(); !FcdsSetFer->Eof(); FcdsSetFer->Next())
        ALista[furnizor.AsString()] += cantitate.AsInteger();
}

// Scripts ask these two in the midst of a walk over the same rows, so the rows keep their cursor.
double TOchi::CantitateArtFeroInSet(const QString& ACod) {
    TDataSet* randuri = cdsSetFerOchiActiv();
    if (!randuri || !randuri->Active()) return 0;
    const TField &cod = randuri->FieldByName(u"Cod"_s), &cantitate = randuri->FieldByName(u"Cantitate"_s);
    double suma = 0;
    for (int nr = 1; nr <= randuri->RecordCount(); ++nr) {
        // The look lasts for one pass of the loop, and the field references read row nr while it
        // does. Row numbers start at 1.
        const TRowLook rand(*randuri, nr);
        if (cod.AsString() == ACod) suma += cantitate.AsFloat();
    }
    return suma;
}

double TOchi::CantitateTipArtFeroInSet(const QString& ATipRO, TPozitieProfilSDSJ APozLatura) {
    TDataSet* randuri = cdsSetFerOchiActiv();
    if (!randuri || !randuri->Active()) return 0;
    const TField &tip = randuri->FieldByName(u"TipArticol"_s), &cantitate = randuri->FieldByName(u"Cantitate"_s);
    const TField &latura = randuri->FieldByName(u"Latura"_s), &blocatori = randuri->FieldByName(u"CoduriBlocatori"_s);
    // Blockers are counted in two ways: as rows of their own and as codes listed in the rows of
    // other articles. A row with quantity 2 and three codes in CoduriBlocatori adds 6.
    const bool cuBlocatori = ATipRO == u"Blocator"_s;
    double suma = 0;
    for (int nr = 1; nr <= randuri->RecordCount(); ++nr) {
        const TRowLook rand(*randuri, nr);
        // With ppNu the side is not looked at. Otherwise the text in the row is first turned into
        // a side of this opening, since the two cannot be compared directly.
        if (APozLatura != ppNu && FFunctiiNV->PozitieLaturaDupaCampulLaturaFero(latura.AsString(), *this) != APozLatura)
            continue;
        if (tip.AsString() == ATipRO) suma += cantitate.AsFloat();
        if (cuBlocatori) suma += cantitate.AsFloat() * double(RanduriInListaStringuri(blocatori.AsString()).size());
    }
    return suma;
}

bool TOchi::AreBalamalePeLatura(TPozitieProfilSDSJ APozitiePr) {
    return PeAcelasiProfil(*this, APozitiePr, [&](TOchi& ochi) { return AreBalamale(ochi, APozitiePr); });
}

bool TOchi::AreBalamaleUsaPeLatura(TPozitieProfilSDSJ APozitiePr) {
    return PeAcelasiProfil(*this, APozitiePr, [&](TOchi& ochi) {
        // Both conditions must hold for the same opening; hinges on one and a door hinge article
        // in another do not add up to a yes.
        return AreBalamale(ochi, APozitiePr) && AreArticolDeTipul(ochi.cdsSetFerOchiActiv(), u"BalamaUsa"_s);
    });
}

bool TOchi::AreButucPeLatura(TPozitieProfilSDSJ APozitiePr) {
    return PeAcelasiProfil(*this, APozitiePr,
                           [&](TOchi& ochi) { return ArePeLaturaManerului(ochi, APozitiePr, u"Butuc"_s); });
}

bool TOchi::AreManerPeLatura(TPozitieProfilSDSJ APozitiePr) {
    return PeAcelasiProfil(*this, APozitiePr,
                           [&](TOchi& ochi) { return ArePeLaturaManerului(ochi, APozitiePr, u"Maner"_s); });
}

// Returns the quantity replaced, with 0 also for a refusal. Hinges are replaced too but do not
// enter the sum, so a result of 0 does not prove that the set is unchanged.
double TOchi::SchimbaArticolFeronerie(const QString& CodV, const QString& CodN, bool swInclusiv_CoduriLaSchimbCuloare) {
    if (CodV == CodN || !FcdsSetFer || !FNVEng->BazaDateDisponibila()) return 0;
    TDataSet& articole = FNVEng->TabConsDeb()->cdsArticoleFeronerie;
    // Places the articles on CodN; the type, the checks and the copied fields below are read from
    // the current article.
    if (!CautaArticol(articole, CodN)) return 0;
    const QString tip = CitesteCampText(articole, u"TipArticol"_s);
    const bool balama = FFunctiiNV->TipArticol_RO_BalamaUsa(tip), broasca = FFunctiiNV->TipArticol_RO_Broasca(tip);
    if (!balama && !broasca && !FFunctiiNV->TipArticol_RO_Maner(tip) && !FFunctiiNV->TipArticol_RO_Butuc(tip)) return 0;
    if (FFunctiiNV->ProfileExVizualizare(articole, FParinteFereastraUsa->FTip)) return 0;
    const QString codNou = swInclusiv_CoduriLaSchimbCuloare ? CodInCuloareaOchiului(*this, articole, CodN) : CodN;
    // The choice by colour can lead back to CodV. The loop would then keep finding the row it has
    // just written.
    if (codNou == CodV) return 0;

    double inlocuit = 0;
    // The search starts over on each pass, because a replacement adds or deletes rows and moves
    // the cursor.
    while (cdsSetFer_LocateCodCuCantitatePozitiva(CodV)) {
        MarcheazaReConsum();
        if (balama) {
            InlocuiesteBalamaua(*FcdsSetFer, articole, CodV, codNou);
        } else {
            // Must be read before the replacement, which deletes the row or sets its quantity to
            // 0.
            inlocuit += FcdsSetFer->FieldByName(u"Cantitate"_s).AsFloat();
            InlocuiesteRandul(*FcdsSetFer, articole, CodV, codNou, broasca);
        }
        // Both replacements leave the new row in edit, so this last field can still be written
        // before Post closes it.
        FcdsSetFer->FieldByName(u"C_LuftMinCerut"_s).SetAsFloat(CitesteCampFloat(articole, u"C_LuftMinCerut"_s, 0));
        FcdsSetFer->Post();
    }
    return inlocuit;
}
