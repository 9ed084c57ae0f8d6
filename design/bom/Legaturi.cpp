// The link engine's core: its life, its context, and how a link text is read and run line by line.
#include "design/bom/Legaturi.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/TraducereDate.h"
#include "design/bom/ContextPropriu.h"
#include "design/bom/rules/Regula.h"
#include "design/bom/scripts/GazdaScript.h"
#include "design/bom/scripts/ScriptFunctii.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/model/panel/ProfilLegatura.h"
#include "platform/base/Check.h"
#include "platform/base/TextRules.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

// The test is "greater than", so a text is still started at depth 100 and refused at 101.
constexpr int MaximTexteImbricate = 100;
constexpr int MaximReguliImbricate = 500; // conditions may wrap one another within a single line
// Reaching this number empties the whole cache of parsed texts; single entries are not aged out.
constexpr int MaximTexteCitite = 4096;

// Builds an empty table in memory. The fields must be defined before CreateDataSet, and the index
// fixes the column order in which FindKey takes its values.
std::unique_ptr<TKSClientDataSet> TabelPierderi(std::initializer_list<TFieldDef> campuri, const QString& index) {
    auto tabel = std::make_unique<TKSClientDataSet>();
    for (const TFieldDef& camp : campuri) tabel->FieldDefs().Add(camp);
    tabel->CreateDataSet();
    tabel->SetLogChanges(false);
    tabel->SetIndexFieldNames(index);
    return tabel;
}

// The index order must stay the one in which cdsPierderiP_Locate lists its key values; SufixCod
// comes last because that search may leave it out.
std::unique_ptr<TKSClientDataSet> PierderiProfile() {
    return TabelPierderi({{u"CodSimplu"_s, ftWideString, 30},
                          {u"Culoare"_s, ftWideString, 200},
                          {u"SufixCod"_s, ftWideString, 10},
                          {u"Pierdere"_s, ftFloat},
                          {u"LungTotalIntrat"_s, ftInteger}},
                         u"CodSimplu;Culoare;SufixCod"_s);
}

std::unique_ptr<TKSClientDataSet> PierderiGeam() {
    return TabelPierderi({{u"CodSimplu"_s, ftWideString, 30},
                          {u"Pierdere"_s, ftFloat},
                          {u"SupTotalIntratMP"_s, ftFloat},
                          {u"ColiOptimizate"_s, ftWideMemo}},
                         u"CodSimplu"_s);
}

} // namespace

// FSalvat copies only the TContextLegaturi part of the engine, before the body swaps the value
// object, so the old IFuncScriptVal is saved with the rest.
TContextPropriu::TContextPropriu(TLegaturi& Legaturi, TValori Valori) : FLegaturi(Legaturi), FSalvat(Legaturi) {
    if (Valori == ValoriProprii) {
        FValori = std::make_unique<TFuncScriptVal>();
        Legaturi.IFuncScriptVal = FValori.get();
    }
    ++Legaturi.FNrContexte;
}

// Only the context part is put back; caches, totals and depth counters keep what the block did to
// them. FValori is destroyed after this body, when IFuncScriptVal already points to the earlier
// object again.
TContextPropriu::~TContextPropriu() {
    static_cast<TContextLegaturi&>(FLegaturi) = std::move(FSalvat);
    --FLegaturi.FNrContexte;
}

// The engine owns the value object that IFuncScriptVal points to from here on, which is what keeps
// that pointer from being null. The script host receives a callback bound to this object, so the
// engine must stay at its address.
TLegaturi::TLegaturi(TNVEngine& NVEngine)
    : FNVEng(&NVEngine), FRS(NVEngine.RS()), FFunctiiNV(NVEngine.FunctiiNV()), FSetariNV(NVEngine.SetariNV()),
      FTabConsDeb(NVEngine.TabConsDeb()), FcdsPierderiP(PierderiProfile()), FcdsPierderiG(PierderiGeam()),
      FValoriScript(std::make_unique<TFuncScriptVal>()), FScriptFunc(std::make_unique<TScriptFunctii>(NVEngine)),
      FColoane(ColoaneNoi()) {
    IFuncScriptVal = FValoriScript.get();
    FScriptFunc->FExecutaFunctie = std::bind_front(&TLegaturi::ExecutaFunctieDinScript, this);
}

TLegaturi::~TLegaturi() = default;

// ---- The context ----

void TLegaturi::ReseteazaVariabileI() {
    // Starts from a blank context and carries over what outlives one element, so a field added to
    // TContextLegaturi is cleared unless it is copied here. IFuncScriptVal has to be carried over:
    // its default is null and it is used right after the assignment.
    TContextLegaturi gol;
    gol.IPoz = IPoz;
    gol.IProdus = IProdus;
    gol.TabLeg = TabLeg;
    gol.INod = INod;
    gol.INodWarn = INodWarn;
    gol.IFuncScriptVal = IFuncScriptVal;
    gol.swCuMontaj = swCuMontaj;
    gol.FswLivrarePeFer = FswLivrarePeFer;
    static_cast<TContextLegaturi&>(*this) = std::move(gol);
    IFuncScriptVal->Reset();
}

void TLegaturi::RefreshTabeleBD() { FTabConsDeb->RedeschideTabele(false, {tabUmpluturi, tabTipuriUmplutura}); }

void TLegaturi::SeteazaCodUnicElm(int ACodUnicElm, int ANrBucTotal) {
    FPrimulCodUnicElement = ACodUnicElm;
    FNrBucTotalElement = ANrBucTotal;
}

// The first pointer that is set decides. A connecting profile is asked last and reaches the order
// through its panel; with nothing set the result is null.
TComandaCFU* TLegaturi::ComandaCurenta() const {
    if (IFereastra) return IFereastra->ParinteComanda();
    if (IPanou) return IPanou->ParinteComanda();
    if (IOchi) return IOchi->ParinteComanda();
    if (IOchiBaza) return IOchiBaza->ParinteComanda();
    if (ILatura) return ILatura->ParinteComanda();
    if (IAccesorii) return IAccesorii->FParinteCom;
    return IPrLeg && IPrLeg->ParintePanou() ? IPrLeg->ParintePanou()->ParinteComanda() : nullptr;
}

TObjComanda* TLegaturi::FereastraSauPanou() const {
    return IFereastra ? static_cast<TObjComanda*>(IFereastra) : IPanou;
}

bool TLegaturi::ProfilCurbat() const { return Boltita(ILatura) || (IImpartLat && IImpartLat->AreBolta()); }

// A curved bar answers true for both Int1 and Int2. For a straight bar, the sides at the two ends
// of the part in question decide.
bool TLegaturi::ProfilCurbatInt1() const {
    return IImpartLat && (IImpartLat->AreBolta() || Boltita(IImpartLat->LatInt1StT) || Boltita(IImpartLat->LatInt1DrT));
}

bool TLegaturi::ProfilCurbatInt2() const {
    return IImpartLat && (IImpartLat->AreBolta() || Boltita(IImpartLat->LatInt2StT) || Boltita(IImpartLat->LatInt2DrT));
}

QString TLegaturi::TraduceTextConsum(const QString& Text) const {
    const TTraducereDate* traducator = FNVEng->TradDate();
    return traducator && FSetariNV->ConsumSiOferta_cbxTraduceConsumSiDebitare ? traducator->TraduceGenerala(Text)
                                                                              : Text;
}

// Without a node the message is dropped, whereas EroareSauMesaj shows it to the user.
void TLegaturi::Eroare(const QString& Mesaj, const QStringList& Valori) const {
    if (INod) INod->AddChild(FormateazaMesaj(Mesaj, Valori));
}

void TLegaturi::EroareSauMesaj(const QString& Text) const {
    if (INod)
        INod->AddChild(Text);
    else
        FNVEng->ShowMessage(Text);
}

// ---- Totals and losses ----

void TLegaturi::SetswSeCalculezaPretTotal(bool v) {
    // Switching on starts the totals from zero, also when they were already on; switching off
    // keeps them so that they can still be read.
    FswSeCalculezaPretTotal = v;
    if (!v) return;
    FPretTotal = FGreutateTotalaKg = 0;
    FPretTotalCat.clear();
}

// Sets the running total aside and starts an empty one for a nested element. Each push needs its
// pop, and the nested total must be read before the pop, which overwrites it.
void TLegaturi::PushAndResetPretTotal_Elm() { FTotaluriElm_Stack.push_back(std::exchange(FTotalElm, {})); }

void TLegaturi::PopPretTotal_Elm() {
    NV_CHECK(!FTotaluriElm_Stack.empty());
    FTotalElm = FTotaluriElm_Stack.back();
    FTotaluriElm_Stack.pop_back();
}

// On success the loss table stays on the found row, from which the caller can read. Articles
// counted by the piece are never found. An invalid SufixCod means a search by code and colour
// alone.
bool TLegaturi::cdsPierderiP_Locate(const QString& UM, const QString& CodSimplu, const QString& Culoare,
                                    const QVariant& SufixCod) {
    if (FcdsPierderiP->IsEmpty() || UnitateLaBucata(UM, Qt::CaseInsensitive)) return false;
    QVariantList cheie{CodSimplu, Culoare};
    if (SufixCod.isValid()) cheie += SufixCod;
    return FcdsPierderiP->FindKey(cheie);
}

// The price table wins as soon as it has the column, even when the value there is 0; the article's
// table is asked only when the column is missing.
double TLegaturi::ProcentPierdereArticol(const TDataSet& Table, const TDataSet* TablePret) {
    const TField* camp = TablePret ? TablePret->FindField(u"ProcentPIERDERE"_s) : nullptr;
    if (!camp) camp = Table.FindField(u"ProcentPIERDERE"_s);
    return camp ? camp->AsFloat() : 0;
}

// ---- Reading link texts ----

QString TLegaturi::TextLegaturiRand(const TDataSet& Table) const {
    // The flags are tested in this order and the first one set picks the column; with none set it
    // is the ordinary link text.
    if (FunctiiCaAcc) return CitesteCampText(Table, u"FunctiiCaAcc"_s);
    if (FunctiiMontajFereastra) return CitesteCampText(Table, u"FunctiiFereastra"_s);
    if (FunctiiMontajPanou) return CitesteCampText(Table, u"FunctiiPanou"_s);
    return ValoareCampText(Table, u"Functii"_s);
}

// Carriage returns become line feeds, so either kind of line ending splits the text. Only lines
// that begin with the slashes are dropped.
QStringList TLegaturi::ImparteLiniiLegaturi(const QString& Legaturi) {
    QStringList linii = RanduriInListaStringuri(QString(Legaturi).replace(u'\r', u'\n'));
    linii.removeIf([](const QString& linie) { return linie.startsWith(u"//"_s); });
    return linii;
}

// The same texts run for every element of an order, so each is parsed once.
TLegaturi::TLinii TLegaturi::Linii(const QString& Legaturi) {
    if (const auto citit = FTexteCitite.constFind(Legaturi); citit != FTexteCitite.cend()) return *citit;

    auto linii = std::make_shared<std::vector<TLinie>>();
    for (const QString& text : ImparteLiniiLegaturi(Legaturi)) {
        const TApelFunctie apel = ParseazaApelFunctie(text);
        // The rule is looked up once and kept with the line. Null means that no rule has this
        // name, and RuleazaLiniile then takes the line for a user function.
        linii->push_back({text, apel, CautaRegula(apel.Nume)});
    }
    // Clearing is harmless to a walk in progress, because it holds its own shared pointer to its
    // lines.
    if (FTexteCitite.size() >= MaximTexteCitite) FTexteCitite.clear();
    FTexteCitite.insert(Legaturi, linii);
    return linii;
}

// Of the first line that calls the rule.
QString TLegaturi::PrimulParametru(const QString& Legaturi, const QString& Regula) const {
    // Conditions are not evaluated here. The search ends at the first matching line, even if that
    // call has no parameters and the result is empty.
    for (const QString& linie : ImparteLiniiLegaturi(Legaturi)) {
        const TApelFunctie apel = ParseazaApelFunctie(linie);
        if (SameName(apel.Nume, Regula)) return apel.Param.value(0);
    }
    return {};
}

QString TLegaturi::CodSpIntPtSpApl(const TDataSet& Table) const {
    return PrimulParametru(TextLegaturiRand(Table), u"mlPermlGeam"_s);
}

TCoduriPieseSpros TLegaturi::CodTeuCruceCapatDinSprosuri(TDataSet& Table, const QString& CodSpros,
                                                         const QString& CatCulSpros) const {
    // The search must come first, since it puts the table on the row whose text is read next. If
    // it fails, all three codes are empty.
    if (!CautaInCategorie(&Table, CodSpros, CatCulSpros)) return {};
    const QString text = TextLegaturiRand(Table);
    return {PrimulParametru(text, u"TeuSp"_s), PrimulParametru(text, u"CruceSp"_s),
            PrimulParametru(text, u"CapatSp"_s)};
}

// Replaces a code only where it is a whole parameter, and returns the number of replacements. With
// CodV "A1", the text "R(A1, 2)" changes, but "R(A12)" does not, because "2" follows the match.
int TLegaturi::ModificaCodInLegaturi(QString& Legaturi, const QString& CodV, const QString& CodN) {
    // An empty text would match at every position.
    if (CodV.isEmpty()) return 0;
    int inlocuiri = 0;
    for (qsizetype loc = Legaturi.indexOf(CodV); loc >= 0; loc = Legaturi.indexOf(CodV, loc)) {
        const QStringView inainte = QStringView(Legaturi).left(loc).trimmed();
        const QStringView dupa = QStringView(Legaturi).mid(loc + CodV.size()).trimmed();
        if ((inainte.endsWith(u'(') || inainte.endsWith(u',')) && (dupa.startsWith(u',') || dupa.startsWith(u')'))) {
            Legaturi.replace(loc, CodV.size(), CodN);
            // Continues after the new code; otherwise a CodN that contains CodV would be replaced
            // again without end.
            loc += CodN.size();
            ++inlocuiri;
        } else {
            ++loc;
        }
    }
    return inlocuiri;
}

bool TLegaturi::ExistaFunctieSauScript(const QString& Nume) const {
    return CautaRegula(Nume) || FScriptFunc->ExistaFunctie(Nume);
}

// Tells whether the function's result may end the walk, as a rule's does when its name is written
// with a plus.
bool TLegaturi::FunctiePlusIf(const QString& NumeF) const {
    return NumeF.startsWith(u'+') || FScriptFunc->EsteFunctiePlusIf(NumeF);
}

// ---- Running link texts ----

bool TLegaturi::PrelucreazaLegaturiArticol(const QString& Legaturi, const QString& CodApelant, const QString& Apelant,
                                           double NrBuc, double Cant) {
    if (Legaturi.isEmpty()) return true;
    // Declared before the context guard, so it runs after it: ICant and INrBuc are by then the
    // caller's again, and the value object gets those back instead of the article's.
    const auto laSfarsit = qScopeGuard([this] {
        IFuncScriptVal->FCallerQty = ICant;
        IFuncScriptVal->FCallerPcs = INrBuc;
    });
    const TContextPropriu context(*this);
    ICodApelant = CodApelant;
    IApelant = Apelant;
    INrBuc = NrBuc;
    ICant = Cant;
    return PrelucreazaLegaturi(Legaturi, false);
}

// REQUIRES a TContextPropriu. CuPregatire: the value object is filled anew for every user function.
bool TLegaturi::PrelucreazaLegaturi(const QString& Legaturi, bool CuPregatire) {
    // Without the latch a text with two lines that lead back to it would run 2^100 times.
    if (FLantOprit && FNrApelRecursiv > 0) return true;
    // Reports the endless chain once and sets the latch, which makes the nested texts still to
    // come return at once. The result is true, so the refusal does not count as a failed
    // condition.
    if (FNrApelRecursiv > MaximTexteImbricate) {
        Eroare(FRS->rsXApelRecursiv, {IApelant});
        FLantOprit = true;
        return true;
    }
    const QScopedValueRollback adancime(FNrApelRecursiv, FNrApelRecursiv + 1);
    // This local pointer keeps the lines alive while nested texts add to the cache or clear it.
    const TLinii linii = Linii(Legaturi);
    return RuleazaLiniile(*linii, CuPregatire);
}

bool TLegaturi::RuleazaLiniile(const std::vector<TLinie>& linii, bool CuPregatire) {
    bool continua = true;
    for (const auto& [text, apel, regula] : linii) {
        // Each line of the outermost text starts with the latch released, so a chain stopped in
        // one line does not silence the next.
        if (FNrApelRecursiv == 1) FLantOprit = false;
        if (apel.Nume.isEmpty()) {
            Eroare(FRS->rsXEroareDeSintaxa, {IApelant, text});
            continue;
        }
        IFunctie = ILinieFunctie = text;
        if (regula) {
            const bool rezultat = ApeleazaRegula(regula, apel.Nume, apel.Param);
            // A rule without the plus cannot stop the walk; its result is ignored. The result of a
            // user function is taken every time.
            if (apel.Nume.startsWith(u'+')) continua = rezultat;
        } else {
            continua = RuleazaFunctieUtilizator(apel, CuPregatire);
        }
        // While link texts are being verified, the walk goes on past a failed condition, so the
        // later lines are run too.
        if (!continua && !swSeVerificaLegaturi) break;
    }
    return continua;
}

// Goes through a text without adding anything: its conditions decide as ever, all else goes to the reader.
void TLegaturi::CitesteLegaturi(const QString& Legaturi, const TCitireLegaturi& Citire) {
    // Rules and texts reached from here see the reader as well, until the previous one is put back
    // on return.
    const QScopedValueRollback citire(ICitire, &Citire);
    const TLinii linii = Linii(Legaturi);
    RuleazaLiniile(*linii, true);
}

bool TLegaturi::ApeleazaFunctie(const QString& Nume, const QStringList& Param) {
    return ApeleazaRegula(CautaRegula(Nume), Nume, Param);
}

bool TLegaturi::ApeleazaRegula(const TFunctie* Functie, const QString& Nume, const QStringList& Param) {
    if (!Functie) { // a walk tells it, a reader passes over it
        if (!ICitire) EroareSauMesaj(FormateazaMesaj(FRS->rsXNuExistaFunctia, {IApelant, Nume}));
        return true;
    }
    // Counts the rules now running inside one another: 500 may be open, the next is refused. The
    // latch also stops the nested texts that would follow.
    if (FNrReguli >= MaximReguliImbricate) {
        Eroare(FRS->rsXApelRecursiv, {IApelant});
        FLantOprit = true;
        return true;
    }
    const QScopedValueRollback adancime(FNrReguli, FNrReguli + 1);
    const QScopedValueRollback nume(INumeFunctie, Nume);
    // Rules that only choose are run even while reading, as they decide which lines count. Others
    // are handed to the reader under their registered name, not as the line spells it.
    if (!ICitire || Functie->DoarAlege()) return Functie->Func(*this, Param);
    ICitire->Regula({Functie->Nume, Param});
    return true;
}

// A script's ExecFunc.
bool TLegaturi::ExecutaFunctieDinScript(const QString& Nume, const QStringList& Param) {
    // If the line "F(1)" calls rule "R", messages show "F(1) -> R" while the rule runs.
    // ILinieFunctie is empty meanwhile, because the call does not come from a line of the text.
    const QScopedValueRollback<QString> functie(IFunctie, IFunctie + u" -> "_s + Nume);
    const QScopedValueRollback linie(ILinieFunctie, QString());
    return ApeleazaFunctie(Nume, Param);
}
