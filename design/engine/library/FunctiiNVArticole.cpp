// Single articles of the hardware: telling their kinds in a sash's set, numbering the set's rows, what the catalogue says
// of an article, its function texts and its blockers.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/StringTree.h"
#include "KSComponents/text/TexteFunctii.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/engine/NVEngine.h"
#include "design/model/opening/Ochi.h"
#include "platform/base/TextRules.h"

#include <QSet>

namespace {

// Recognises the articles of a hardware set by kind, quantity and leaf, numbers the set's rows,
// and reads catalogue data and function texts. The Este methods judge the current row, and the
// Locate methods walk the set with them and leave the cursor on the first match. Numbering first
// fixes the order in Sortare and then fills in ID, so that writing does not move rows during the
// walk. ArticolFeronerie hands out the shared catalogue table itself, so each lookup moves the
// same cursor. ExtrageBlocatori joins these parts: it filters a piece's blockers by side, size and
// conditions, and returns their positions and codes as two parallel texts.
const QString TipArticol = u"TipArticol"_s, Maner = u"Maner"_s;

QString Tip(const TDataSet& set) { return ValoareCampText(set, TipArticol); }

// The row has a quantity and belongs to that leaf.
bool InCanat(const TDataSet& set, bool canatActiv, const QString& campCantitate = u"Cantitate"_s) {
    // The two flags must differ: a row with CanatInactiv true fits canatActiv false. A quantity of
    // zero rules the row out on either leaf.
    return set.FieldByName(campCantitate).AsFloat() > 0 && ValoareCampBool(set, u"CanatInactiv"_s) != canatActiv;
}

// The test reads the set's current row, so it must look at the same dataset that is walked here.
// After a failure the earlier position is lost.
bool CautaRand(TDataSet& set, const std::function<bool()>& potrivit) {
    set.First();
    while (!set.Eof() && !potrivit()) set.Next();
    return !set.Eof();
}

// "fata": the face asked for; "ambele": the code of a pair of handles that names that face first.
bool CautaManerPeFata(const TFunctiiNV& functii, TDataSet& set, bool canatActiv, const QString& fata,
                      const QString& ambele) {
    // The order is the preference: the exact face, then the pair, then rows that name no face,
    // whether stored as empty text or as null.
    const QVariant incercari[] = {fata, ambele, u""_s, QVariant()};
    // any_of stops at the first hit, which leaves the cursor on the best candidate.
    const bool gasit = std::ranges::any_of(incercari, [&](const QVariant& intExt) {
        return set.Locate(u"TipArticol;IntExt"_s, {Maner, intExt});
    });
    // Locate compares only kind and face, so quantity and leaf still have to be tested on the row
    // it stopped at.
    if (functii.EsteManer(set, canatActiv)) return gasit;
    // This wider search takes a pair in either order, and the first fitting row in the set's order
    // wins, without the preference used above.
    const QStringList acceptate = {fata, u"IE"_s, u"EI"_s, u""_s};
    return CautaRand(set, [&] {
        return functii.EsteManer(set, canatActiv) && acceptate.contains(ValoareCampText(set, u"IntExt"_s));
    });
}

// ---- Numbers of the rows ----

const QString ID = u"ID"_s;

// Skips rows that already hold the value, sparing an Edit and Post. Null is tested first because
// it reads as 0 and would pass for a stored 0.
void Scrie(TField& camp, int valoare) {
    if (!camp.IsNull() && camp.AsInteger() == valoare) return;
    camp.DataSet().Edit();
    camp.SetAsInteger(valoare);
    camp.DataSet().Post();
}

// Fixes an order that writing the numbers does not disturb, and leaves the set in it.
void ScrieSortarea(TDataSet& set) {
    // ID comes last to separate rows that are alike in all the other columns.
    set.SetIndexFieldNames(u"Cod;CantitateInit;NrCrt;Latura;Referinta;Cota;CotaProcent;ID"_s);
    TField& sortare = set.FieldByName(u"Sortare"_s);
    int numar = 0;
    for (TBookmark rand : set.VisibleRows()) {
        set.GotoBookmark(rand);
        Scrie(sortare, ++numar);
    }
    // From here on the order depends on Sortare alone, so the callers can write ID while they walk
    // the set.
    set.SetIndexFieldNames(sortare.FieldName());
}

// ---- Blockers ----

// The row is meant for such a piece on that side.
bool BlocatorPentruPiesa(const TDataSet& blocator, const TCerereBlocatori& cerere) {
    // The requested value is also the fallback, so a row that doesn't settle the question fits
    // both kinds of piece.
    const bool prelungire = CitesteCampBool(blocator, u"PtPrelungiri"_s, cerere.EstePrelungire);
    return prelungire == cerere.EstePrelungire && CampGolSauEgal(blocator, u"StDr"_s, cerere.StDrNecesar);
}

bool BlocatorPentruFalt(const TDataSet& blocator, const TCerereBlocatori& cerere) {
    const auto limita = [&](const QString& camp) { return ValoareCampInt(blocator, camp); };
    return ValoriInIntervale(cerere.FFB, limita(u"MinX"_s), limita(u"MaxX"_s), cerere.FFH, limita(u"MinY"_s),
                             limita(u"MaxY"_s));
}

} // namespace

// ---- Kinds ----

bool TFunctiiNV::TipArticol_RO_Maner(const QString& sTip) const { return sTip == Maner; }
// The kinds are compared exactly, case included: "cremon" is not a Cremon.
bool TFunctiiNV::TipArticol_RO_Cremon(const QString& sTip) const { return sTip == u"Cremon"; }
bool TFunctiiNV::TipArticol_RO_CasetaManer(const QString& sTip) const { return sTip == u"CasetaManer"; }
bool TFunctiiNV::TipArticol_RO_Broasca(const QString& sTip) const { return sTip == u"Broasca"; }
bool TFunctiiNV::TipArticol_RO_MecanismStulp(const QString& sTip) const { return sTip == u"MecanismStulp"; }
bool TFunctiiNV::TipArticol_RO_BalamaUsa(const QString& sTip) const { return sTip == u"BalamaUsa"; }
bool TFunctiiNV::TipArticol_RO_Butuc(const QString& sTip) const { return sTip == u"Butuc"; }
bool TFunctiiNV::TipArticol_RO_CremonSauBroasca(const QString& sTip) const {
    return TipArticol_RO_Cremon(sTip) || TipArticol_RO_Broasca(sTip);
}
// Builds on the pair above, so a kind added there counts here as well.
bool TFunctiiNV::TipArticol_RO_CremonSauBroascaSauMecanismStulp(const QString& sTip) const {
    return TipArticol_RO_CremonSauBroasca(sTip) || TipArticol_RO_MecanismStulp(sTip);
}

// Like the other Este methods, it judges only the row under the cursor and moves nothing; the
// caller positions the set.
bool TFunctiiNV::EsteManer(const TDataSet& cdsSet, bool canatActiv) const {
    return TipArticol_RO_Maner(Tip(cdsSet)) && InCanat(cdsSet, canatActiv);
}
bool TFunctiiNV::EsteCremonSauBroasca(const TDataSet& cdsSet, bool canatActiv) const {
    return TipArticol_RO_CremonSauBroasca(Tip(cdsSet)) && InCanat(cdsSet, canatActiv);
}
bool TFunctiiNV::EsteCasetaManer(const TDataSet& cdsSet, bool canatActiv) const {
    return TipArticol_RO_CasetaManer(Tip(cdsSet)) && InCanat(cdsSet, canatActiv);
}
bool TFunctiiNV::EsteBroasca(const TDataSet& cdsSet, bool canatActiv) const {
    return TipArticol_RO_Broasca(Tip(cdsSet)) && InCanat(cdsSet, canatActiv);
}
bool TFunctiiNV::EsteButuc(const TDataSet& cdsSet, bool canatActiv) const {
    return TipArticol_RO_Butuc(Tip(cdsSet)) && InCanat(cdsSet, canatActiv);
}
bool TFunctiiNV::EsteBalamaUsa(const TDataSet& cdsSet, bool canatActiv) const {
    return TipArticol_RO_BalamaUsa(Tip(cdsSet)) && InCanat(cdsSet, canatActiv);
}
bool TFunctiiNV::EsteMecanismStulp(const TDataSet& cdsSet, bool canatActiv) const {
    return TipArticol_RO_MecanismStulp(Tip(cdsSet)) && InCanat(cdsSet, canatActiv);
}
// Tests the initial quantity, so an article since set to zero still counts: with Cantitate 0 and
// CantitateInit 1 this is true, while EsteCremonSauBroasca is false.
bool TFunctiiNV::EsteCremonSauBroasca_OriginalInSet(const TDataSet& cdsSet, bool canatActiv) const {
    return TipArticol_RO_CremonSauBroasca(Tip(cdsSet)) && InCanat(cdsSet, canatActiv, u"CantitateInit"_s);
}

// ---- Finding an article in the set ----

bool TFunctiiNV::LocateTipArticol_RO_CremonSauBroasca(TDataSet& cdsSet, bool canatActiv) const {
    // On true the found row stays current, ready for the caller to read its fields.
    return CautaRand(cdsSet, [&] { return EsteCremonSauBroasca(cdsSet, canatActiv); });
}
bool TFunctiiNV::LocateTipArticol_RO_CremonSauBroasca_OriginalInSet(TDataSet& cdsSet, bool canatActiv) const {
    return CautaRand(cdsSet, [&] { return EsteCremonSauBroasca_OriginalInSet(cdsSet, canatActiv); });
}
bool TFunctiiNV::LocateTipArticol_RO_CasetaManer(TDataSet& cdsSet, bool canatActiv) const {
    return CautaRand(cdsSet, [&] { return EsteCasetaManer(cdsSet, canatActiv); });
}
bool TFunctiiNV::LocateTipArticol_RO_Broasca(TDataSet& cdsSet, bool canatActiv) const {
    return CautaRand(cdsSet, [&] { return EsteBroasca(cdsSet, canatActiv); });
}
bool TFunctiiNV::LocateTipArticol_RO_Butuc(TDataSet& cdsSet, bool canatActiv) const {
    return CautaRand(cdsSet, [&] { return EsteButuc(cdsSet, canatActiv); });
}
bool TFunctiiNV::LocateTipArticol_RO_BalamaUsa(TDataSet& cdsSet, bool canatActiv) const {
    return CautaRand(cdsSet, [&] { return EsteBalamaUsa(cdsSet, canatActiv); });
}
bool TFunctiiNV::LocateTipArticol_RO_MecanismStulp(TDataSet& cdsSet, bool canatActiv) const {
    return CautaRand(cdsSet, [&] { return EsteMecanismStulp(cdsSet, canatActiv); });
}

bool TFunctiiNV::LocateTipArticol_RO_Maner(TDataSet& cdsSet, bool canatActiv, TPozitieProfilSDSJ posProfil,
                                           TOchi* ochiToc) const {
    const auto esteManer = [&] { return EsteManer(cdsSet, canatActiv); };
    // Without a side, or without the frame needed to work one out, any handle of the leaf will do.
    if (posProfil == ppNu || !ochiToc) return CautaRand(cdsSet, esteManer);
    // A quick try for rows that store the side's own text. The second test is needed because
    // Locate knows nothing of quantity or leaf.
    if (cdsSet.Locate(u"TipArticol;Latura"_s, {Maner, PozitieProfilRO(posProfil)}) && esteManer()) return true;
    // Here the text in Latura is converted to a side with the help of the frame, which also finds
    // rows that write the side differently.
    return CautaRand(cdsSet, [&] {
        return esteManer() &&
               PozitieLaturaDupaCampulLaturaFero(ValoareCampText(cdsSet, u"Latura"_s), *ochiToc) == posProfil;
    });
}

bool TFunctiiNV::LocateTipArticol_RO_ManerInt(TDataSet& cdsSet, bool canatActiv, TOchi* ochiActivCuCcv) const {
    const bool spreExterior = ochiActivCuCcv && ochiActivCuCcv->DeschidereExterior();
    return CautaManerPeFata(*this, cdsSet, canatActiv, u"I"_s, spreExterior ? u"EI"_s : u"IE"_s);
}

bool TFunctiiNV::LocateTipArticol_RO_ManerExt(TDataSet& cdsSet, bool canatActiv, TOchi* ochiActivCuCcv) const {
    const bool spreExterior = ochiActivCuCcv && ochiActivCuCcv->DeschidereExterior();
    // Mirrors the inner handle: E and then IE when opening outwards, otherwise E and then EI.
    return CautaManerPeFata(*this, cdsSet, canatActiv, u"E"_s, spreExterior ? u"IE"_s : u"EI"_s);
}

// ---- Numbering the set ----

int TFunctiiNV::SeteazaIDulInSetulDeFeronerie(TDataSet& cdsSetFer) const {
    // A single row with ID 0 causes the whole set to be renumbered; otherwise the valid numbers
    // are kept and just the gaps are filled. An empty set goes the same way and returns -1.
    if (cdsSetFer.IsEmpty() || cdsSetFer.Locate(ID, 0)) return SeteazaIDulInSetulDeFeronerieVechi(cdsSetFer);
    ScrieSortarea(cdsSetFer);
    TField& id = cdsSetFer.FieldByName(ID);
    QSet<int> folosite;
    std::vector<TBookmark> faraID;
    int celMaiMare = 0;
    for (cdsSetFer.First(); !cdsSetFer.Eof(); cdsSetFer.Next()) {
        // The first row to hold a number keeps it. Later duplicates, nulls, which read as 0, and
        // negative numbers are set aside.
        if (id.AsInteger() <= 0 || folosite.contains(id.AsInteger())) faraID.push_back(cdsSetFer.GetBookmark());
        folosite << id.AsInteger();
        celMaiMare = std::max(celMaiMare, id.AsInteger());
    }
    // Done after the walk, when the highest number is known, so that a new ID can't clash with one
    // further down. IDs 3, 3, null, 5 become 3, 6, 7, 5, and 7 is returned.
    for (TBookmark rand : faraID) {
        cdsSetFer.GotoBookmark(rand);
        Scrie(id, ++celMaiMare);
    }
    return celMaiMare;
}

int TFunctiiNV::SeteazaIDulInSetulDeFeronerieVechi(TDataSet& cdsSetFer) const {
    ScrieSortarea(cdsSetFer);
    TField& id = cdsSetFer.FieldByName(ID);
    const TField& cantitate = cdsSetFer.FieldByName(u"CantitateInit"_s);
    int numar = 0;
    // Two passes give the rows with an initial quantity the lower numbers: quantities 1, 0, 2 get
    // the IDs 1, 3, 2.
    for (const bool cuCantitate : {true, false})
        for (cdsSetFer.First(); !cdsSetFer.Eof(); cdsSetFer.Next())
            if ((cantitate.AsFloat() != 0) == cuCantitate) Scrie(id, ++numar);
    return numar > 0 ? numar : -1;
}

// ---- The catalogue's article ----

TDataSet* TFunctiiNV::ArticolFeronerie(const QString& cod) const {
    if (!FTab) return nullptr;
    FTab->RedeschideTabele(false, {tabArticoleFeronerie});
    TDataSet& articole = FTab->cdsArticoleFeronerie;
    // The result is the shared table standing on the article, not a copy, so its fields must be
    // read before another code is looked up. Null means no tables, a closed table or an unknown
    // code.
    return articole.Active() && articole.FindKey({cod}) ? &articole : nullptr;
}

QString TFunctiiNV::DenumireArtFero(const QString& cod) const {
    const TDataSet* articol = ArticolFeronerie(cod);
    return articol ? ValoareCampText(*articol, u"Denumire"_s) : QString();
}

QString TFunctiiNV::FunctiiArticoleFero(const TDataSet& articol) const {
    // An article with this use yields no function text, so it adds no conditions to a blocker.
    return CitesteCampText(articol, u"Utilizare"_s) == u"!GROUP" ? QString() : ValoareCampText(articol, u"Functii"_s);
}

std::optional<int> TFunctiiNV::AreInaltimeManerFixa(const TDataSet& cdsArtFer) const {
    // No value means that the height is not fixed, which a caller must tell apart from a fixed
    // height of 0.
    if (!ValoareCampBool(cdsArtFer, u"InaltimeManerFixa"_s)) return {};
    return ValoareCampInt(cdsArtFer, u"InaltimeManer"_s);
}

std::optional<int> TFunctiiNV::AreInaltimeManerFixa(const QString& cod) const {
    const TDataSet* articol = ArticolFeronerie(cod);
    // An unknown code gives the same answer as an article whose height is not fixed.
    return articol ? AreInaltimeManerFixa(*articol) : std::nullopt;
}

// ---- Function texts ----

QString TFunctiiNV::ExtrageNumeFunc(const QString& sir) const { return sir.section(u'(', 0, 0); }

TApelFunctie TFunctiiNV::ExtrageNumeSiParamFunc(const QString& sir, TStringTreeNode* nod,
                                                const QString& apelant) const {
    // An empty text is no error and leaves no message.
    if (sir.isEmpty()) return {};
    TApelFunctie apel = ParseazaApelFunctie(sir);
    // The message is added only when there is a node to hold it; either way the caller sees the
    // failure as an empty name.
    if (apel.Nume.isEmpty() && nod) nod->AddChild(FormateazaMesaj(FRS->rsXEroareDeSintaxa, {apelant, sir}));
    return apel;
}

TDateFunctiePOS TFunctiiNV::ExtrageDateDinFunctiePOS(const QString& functie, TStringTreeNode* nod,
                                                     const QString& apelant) const {
    TDateFunctiePOS date;
    const TApelFunctie apel = ExtrageNumeSiParamFunc(functie, nod, apelant);
    // Any other function leaves the result at its defaults, without a message.
    if (apel.Nume != u"POS" && apel.Nume != u">POS") return date;
    // Returns what has been read so far: for POS(A,x) the end A is kept although the second
    // parameter is refused.
    const auto refuza = [&](const QString& mesaj, int parametru, const QString& valori = {}) {
        if (nod) nod->AddChild(FormateazaMesaj(mesaj, {apelant, IntInText(parametru), u"POS"_s, valori}));
        return date;
    };

    // A missing parameter counts as Center, which leaves CapatCota at its default. A and B must be
    // capitals.
    const QString capat = apel.Param.value(0, u"Center"_s);
    if (capat == u"A" || capat == u"B")
        date.CapatCota = capat == u"A" ? ccpA : ccpB;
    else if (!SameName(capat, u"Center"))
        return refuza(FRS->rsXParametrulXDinXTrebuieSaAibaDoarValorileX, 1, u"A, B, Center"_s);

    const QString start = apel.Param.value(1, u"0"_s);
    if (SameName(start, u"ParentPr") || SameName(start, u"BasePr"))
        date.StartCota = SameName(start, u"BasePr") ? scpBasePr : scpParentPr;
    else if (start != u"0")
        return refuza(FRS->rsXParametrulXDinXTrebuieSaAibaDoarValorileX, 2, u"0, BasePr"_s);

    const QString distanta = apel.Param.value(2, u"0"_s);
    if (!EsteNumar(distanta)) return refuza(FRS->rsXParametrulXDinXTrebuieSaFieNumarRealCuPunct, 3);
    // The distance is subtracted: POS(A,0,12.5) lowers C_Dif by 12.5, and a negative distance
    // raises it.
    date.C_Dif -= TextPunctInFloat(distanta);
    date.CodPtPrelucrari = apel.Param.value(3);
    return date;
}

// ---- Blockers ----

QString TFunctiiNV::NumeCamp_CoteXBlocatori(const QString& swCote2Blocatori, bool swCota1Pt1_2) const {
    const bool prima = swCote2Blocatori.isEmpty() || (swCote2Blocatori == u"1-2" && swCota1Pt1_2);
    // An empty text gives Cote1Blocatori and "3" gives Cote3Blocatori. "1-2" depends on the flag:
    // 1 when it is set, otherwise the fallback 2, as for any text that is not a number.
    return u"Cote%1Blocatori"_s.arg(prima ? 1 : TextInIntreg(swCote2Blocatori).value_or(2));
}

TBlocatori TFunctiiNV::ExtrageBlocatori(const TCerereBlocatori& cerere) {
    const auto tabel = cerere.Blocatori ? CDSDinCampBlob(*cerere.Blocatori) : nullptr;
    if (!tabel) return {};
    const QString codPiesa = CitesteCampText(cerere.Blocatori->DataSet(), u"Cod_Mag"_s);
    const QStringList coteArticol = ImparteRanduri(cerere.Cote, false);
    QStringList cote, coduri;
    // Sorting by IndexCota fixes the order of the results; rows with -1, which carry their own
    // position, come first.
    tabel->SetIndexFieldNames(u"IndexCota"_s);
    for (tabel->First(); !tabel->Eof(); tabel->Next()) {
        const QString cod = ValoareCampText(*tabel, u"Cod"_s);
        if (cod.isEmpty() || !BlocatorPentruPiesa(*tabel, cerere)) continue;
        QString conditii = ValoareCampText(*tabel, u"Functii"_s);
        if (const TDataSet* articol = ArticolFeronerie(cod)) {
            // The article's conditions are joined to those of the row, so both sets are evaluated
            // in the one call below.
            conditii += u"\r\n"_s + FunctiiArticoleFero(*articol);
            // The colour has to be in place before that call, which receives the same
            // FuncScriptVal.
            if (cerere.FuncScriptVal) cerere.FuncScriptVal->SetArticleColor(ValoareCampText(*articol, u"Culoare"_s));
        }
        // The size is tested first, so the conditions are evaluated only for blockers that fit.
        if (!BlocatorPentruFalt(*tabel, cerere) ||
            !FNVEng->Legaturi()->PrelucreazaLegaturiPlusIF(conditii, cerere.OchiBaza, cerere.OchiPiesa,
                                                           cerere.PosLatura, cerere.FuncScriptVal))
            continue;

        const int index = ValoareCampInt(*tabel, u"IndexCota"_s);
        const TField* cotaFixa = index == -1 ? tabel->FindField(u"Cota"_s) : nullptr;
        // IndexCota counts from 0: with the positions 120 and 340, index 1 gives 340. An index
        // outside the list gives an empty text.
        const QString cota = cotaFixa ? FloatInText(cotaFixa->AsFloat()) : coteArticol.value(index);
        // Position and code are added together, which keeps the two lists in step.
        if (EsteNumar(cota)) {
            cote << cota;
            coduri << cod;
        } else if (!cota.isEmpty()) {
            // Reports only text that is not a number; a missing position is passed over silently.
            // The message counts from 1, hence index + 1.
            FNVEng->ShowMessage(
                FormateazaMesaj(FRS->rsCotaBlocatorXLaPiesaXNuEsteNumar, {IntInText(index + 1), codPiesa}));
        }
    }
    // Line n of the first text is the position of the blocker on line n of the second.
    return {cote.join(u"\r\n"_s), coduri.join(u"\r\n"_s)};
}
