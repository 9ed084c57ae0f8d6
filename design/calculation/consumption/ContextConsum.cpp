// The shared operations of a consumption run: catalogue tables, series, message nodes, currencies, the part tables.
#include "design/calculation/consumption/ContextConsum.h"

#include "KSComponents/data/TabeleOptionale.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/TraducereDate.h"
#include "design/bom/rules/Regula.h"
#include "design/calculation/consumption/CalculareAdausuriObj.h"
#include "design/calculation/consumption/TabeleConsum.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"

#include <cmath>

namespace {

using T = TBazaDateCDS;
using TTabel = TCNCClientDataSet T::*;

// The table is named by a pointer to member, so the lists below can be fixed once and applied to
// whichever catalogue the engine has open.
struct TOrdine {
    TTabel Tabel;
    QString Campuri;
};

constexpr TTabel TabeleFaraFiltru[] = {&T::cdsProfile,           &T::cdsCulori,      &T::cdsCuloriPlc,
                                       &T::cdsArticoleFeronerie, &T::cdsListaSeturi, &T::cdsUmpluturi,
                                       &T::cdsTipGarnituri,      &T::cdsScurgere,    &T::cdsMontaj,
                                       &T::cdsArticoleMontaj,    &T::cdsManopera,    &T::cdsManoperaMontaj,
                                       &T::cdsSipciSiGarnituri,  &T::cdsSprAplPr,    &T::cdsSprAplCul,
                                       &T::cdsSprIntPr,          &T::cdsSprIntCul};

// CautaCheia receives values without field names, so the order set here decides what is compared:
// the glass-unit types are found by their name, the layers by their code.
const TOrdine OrdiniGlobale[] = {
    {&T::cdsTipuriUmplutura, u"Denumire"_s}, {&T::cdsUmpluturi, u"Cod_Mag"_s},
    {&T::cdsManopera, u"Cod_Mag"_s},         {&T::cdsManoperaMontaj, u"Cod_Mag"_s},
    {&T::cdsArticoleMontaj, u"Cod_Mag"_s},   {&T::cdsArticoleFeronerie, u"Cod_Mag"_s},
    {&T::cdsAccesorii, u"Denumire"_s},       {&T::cdsAccesoriiComp, u"Cod_Mag;CategorieCuloare"_s},
    {&T::cdsValutaEx, u"Ordine"_s}};

// Set again after each change of series, once the tables hold the rows of the new one. The colours
// must be ordered by Culoare for ExistaCuloarea to find them.
const TOrdine OrdinileSeriei[] = {{&T::cdsCulori, u"Culoare"_s},
                                  {&T::cdsCuloriPlc, u"Culoare"_s},
                                  {&T::cdsScurgere, u"TipScurgere"_s},
                                  {&T::cdsSipciSiGarnituri, u"CategorieCuloareProfil;TipSG;Grosime"_s},
                                  {&T::cdsImbinariColt, u"CodProfil1;CodProfil2;IDUnicImbinare"_s},
                                  {&T::cdsArticoleFeronerie, u"Cod_Mag"_s}};

// The template parameter hides the alias T above, so inside this function T is the type of the
// engine's part.
template <class T>
T& Necesar(T* parte, const QString& nume) {
    // Throwing here, in the constructor's initialisers, stops the run before any table or flag is
    // touched.
    if (!parte) throw EDoNotSendException(u"The consumption cannot be calculated without "_s + nume);
    return *parte;
}

} // namespace

TContextConsum::TContextConsum(TNVEngine& NVEngine, TStringTree& Tree, TStringTree& TreeWarn)
    : FNVEng(NVEngine), FRS(*NVEngine.RS()), FFunctiiNV(*NVEngine.FunctiiNV()),
      FSetariNV(Necesar(NVEngine.SetariNV(), u"settings"_s)), FLegaturi(Necesar(NVEngine.Legaturi(), u"link rules"_s)),
      FDateList(Necesar(NVEngine.DateList(), u"listing tables"_s)),
      FTab(Necesar(NVEngine.TabConsDeb(), u"a catalogue"_s)), FTree(&Tree), FTreeWarn(&TreeWarn),
      FCalculareAdausuri(std::make_unique<TCalculareAdausuriObj>(&NVEngine)) {
    // A run starts with both exclusions off; the steps that need one turn it on for a limited
    // scope and then put the old value back.
    FLegaturi.swExcludeGramajInConsum = FLegaturi.swExcludeMaterialeDinPret = false;
    FLegaturi.FcdsPierderiP->EmptyDataSet();
    // Comes last because it works on the catalogue and the link rules bound above.
    PregatesteTabeleleConsum();
}

// Clears the loss tables again so that no rows stay behind in the link rules, which belong to the
// engine and outlive the run.
TContextConsum::~TContextConsum() {
    FLegaturi.FcdsPierderiP->EmptyDataSet();
    FLegaturi.FcdsPierderiG->EmptyDataSet();
}

// ---- Messages ----

void TContextConsum::SetNodTree(TStringTreeNode* Nod) {
    // The context, the link rules and the surcharge calculation each hold the current node.
    // Setting them together keeps all their messages under the same heading.
    FNodTree = FLegaturi.INod = FCalculareAdausuri->FNodTree = Nod;
}

void TContextConsum::SetNodTreeWarn(TStringTreeNode* Nod) { FNodTreeWarn = FLegaturi.INodWarn = Nod; }

// A message without values is added as it is, so a percent sign in it is not taken for a
// placeholder. A current node must be set before the call.
void TContextConsum::Eroare(const QString& Mesaj, const QStringList& Valori) const {
    FNodTree->AddChild(Valori.isEmpty() ? Mesaj : FormateazaMesaj(Mesaj, Valori));
}

// Goes to the general warning node, not to that of the current position, so the message itself has
// to name the position.
void TContextConsum::AvertizareGenerala(const QString& Mesaj, const QStringList& Valori) const {
    FNodTreeWarnGeneral->AddChild(Valori.isEmpty() ? Mesaj : FormateazaMesaj(Mesaj, Valori));
}

void TContextConsum::Arata(const QString& Mesaj, const QStringList& Valori) const {
    FNVEng.ShowMessage(FormateazaMesaj(Mesaj, Valori));
}

// Opens a heading in both trees and makes it current for as long as the object lives.
TNoduriCurente::TNoduriCurente(TContextConsum& Context, const QString& Nume)
    : FContext(Context), FNod(Context.FTree->AddChild(Nume)), FNodWarn(Context.FTreeWarn->AddChild(Nume)) {
    Context.SetNodTree(FNod);
    Context.SetNodTreeWarn(FNodWarn);
}

TNoduriCurente::~TNoduriCurente() {
    // Returns to the general nodes, not to those that were current before, so one such object must
    // not be nested in another. The switch comes before the deletion, so the context is not left
    // pointing to a deleted node.
    FContext.SetNodTree(FContext.FNodTreeGeneral);
    FContext.SetNodTreeWarn(FContext.FNodTreeWarnGeneral);
    if (FNodWarn != FNod) TStringTreeNode::DeleteAndNilIfEmpty(FNodWarn); // one tree may take both kinds
    TStringTreeNode::DeleteAndNilIfEmpty(FNod);
}

// ---- The catalogue ----

void TContextConsum::PregatesteTabeleleConsum() {
    // The tables are reopened first, as the filters and orders below are meant for the freshly
    // opened ones.
    FTab.RedeschideTabele();
    for (TTabel tabel : TabeleFaraFiltru) (FTab.*tabel).SetFiltered(false);
    for (const auto& [tabel, campuri] : OrdiniGlobale) (FTab.*tabel).SetIndexFieldNames(campuri);

    // The link rules get the addresses of the catalogue's own tables, so both sides share the
    // current rows: a search on one side moves the other.
    TTabelePentruLegaturi& tabele = FLegaturi.TabLeg;
    tabele.cdsCulori = &FTab.cdsCulori;
    tabele.cdsCuloriPlc = &FTab.cdsCuloriPlc;
    tabele.cdsCuloriApl = &FTab.cdsCuloriApl;
    tabele.cdsManopera = &FTab.cdsManopera;
    tabele.cdsManoperaMontaj = &FTab.cdsManoperaMontaj;
    tabele.cdsCatAdausuri = &FTab.cdsCatAdausuri;
}

bool TContextConsum::CautaSetarileSeriei(TDataSet& Setari, const QString& Serie, const QString& SubSerie) {
    return Setari.Active() && TComandaCFU::CautaSetariSerie(Setari, Serie, SubSerie);
}

bool TContextConsum::SeteazaSeria(const QString& Serie, const QString& SubSerie) {
    // Done even if the series stays the same, because the sub-series may have changed and its
    // settings row with it.
    CautaSetarileSeriei(FTab.cdsSetariSeriiProfile, Serie, SubSerie);
    // The catalogue's own series is compared too, since it can be switched without going through
    // here. An empty series is always set again.
    if (!Serie.isEmpty() && Serie == FSeriePrecedenta && Serie == FTab.FSerieProfile) return true;

    const bool exista = FTab.SeteazaSerie(Serie);
    if (exista) {
        // Remembered only on success, so a series that was not found is tried and reported again
        // at the next call.
        FSeriePrecedenta = Serie;
        try {
            FTab.cdsProfile.SetIndexFieldNames(u"Cod_Mag;Varianta"_s);
        } catch (const EDatabaseError&) {
            // A failed order is shown to the user and the run goes on with the other tables.
            FNVEng.ShowMessage(u"Eroare la: cdsProfile.IndexFieldNames := 'Cod_Mag;Varianta'"_s);
        }
        for (const auto& [tabel, campuri] : OrdinileSeriei) (FTab.*tabel).SetIndexFieldNames(campuri);
        // Both copies are made from cdsProfile after the switch, so they must be renewed with
        // every new series.
        CloneazaTabel(FcdsProfile_Cod, FTab.cdsProfile, u"Cod_Mag"_s);
        CloneazaTabel(FcdsProfile_Cod_CCul, FTab.cdsProfile, u"Cod_Mag;CategorieCuloare;Tip_Profil"_s);
    } else {
        Arata(FRS.rsNuExistaSeriaDeProfile, {Serie});
    }
    // Read even if the series was not found. The early return above skips these lines, as the
    // values already belong to the same series.
    C_Sudura = FSetariNV.Read_CotaSudura(Serie);
    FImbColtObligatorii = FSetariNV.Read_ImbColtObligatorii(Serie);
    return exista;
}

TTabeleCulori TContextConsum::TabeleCulori() const {
    return {.Culori = &FTab.cdsCulori, .CuloriApl = &FTab.cdsCuloriApl, .CuloriPlc = &FTab.cdsCuloriPlc};
}

bool TContextConsum::ExistaCuloarea(const QString& Culoare) const {
    // No colour is not an error: the answer is false without a message, whereas an unknown colour
    // is reported.
    if (Culoare.isEmpty()) return false;
    if (CautaCheia(&FTab.cdsCulori, {Culoare})) return true;
    Eroare(FRS.rsNuExistaCuloareaX, {Culoare});
    return false;
}

QString TContextConsum::CategorieCuloare(const QString& Culoare) const {
    // Relies on ExistaCuloarea leaving the table on the row it found; without a colour the
    // category is empty.
    return ExistaCuloarea(Culoare) ? ValoareCampText(FTab.cdsCulori, u"CategorieCuloare"_s) : QString();
}

void TContextConsum::SeteazaMontajul(TObjComanda& Obj) const {
    FLegaturi.swCuMontaj = FLegaturi.AreMontaj(Obj.TipMontaj());
}

TPretCuValuta TContextConsum::PretPeMinut(const TDataSet& Manopera) const {
    const double peOra = CitesteCampFloat(Manopera, u"CostOraMunca"_s, 0);
    // An hourly cost on the row wins over the general one, and the currency is taken from the same
    // place as the cost: 120 per hour is 2 per minute in the row's currency.
    if (peOra > 0) return {peOra / 60, CitesteCampText(Manopera, u"ValutaOraMunca"_s)};
    return {FLegaturi.CostOraMunca / 60, FLegaturi.ValutaOraMunca};
}

// ---- Texts and currencies ----

QString TContextConsum::TraduceText(const QString& Text) const { return FLegaturi.TraduceTextConsum(Text); }

QString TContextConsum::DenumireCuCuloare(const QString& Denumire, const QString& Culoare) const {
    // Name and colour are translated apart, so each can be found as a text of its own. Without a
    // colour no comma is added.
    return Culoare.isEmpty() ? TraduceText(Denumire) : TraduceText(Denumire) + u", "_s + TraduceText(Culoare);
}

QString TContextConsum::DenumirePozitie(const TObjComanda& Obj) const { return FComanda->DenumirePozitie(Obj); }

QString TContextConsum::PrimaValuta() const {
    const TStringList& valute = FNVEng.StrLists()->ListaValute;
    // With an empty list the result is an empty text, not an access out of range.
    return valute.IsEmpty() ? QString() : valute[0];
}

// On any failure the error is reported and the price comes back unchanged in its old currency, so
// the caller can tell from the currency that nothing was converted.
TPretCuValuta TContextConsum::ConvertesteInValutaBaza(TPretCuValuta Pret) const {
    const QString& baza = FComanda->ValutaBaza();
    if (Pret.Valuta == baza) return Pret;
    // The order's own rates are used if it has any; otherwise those of the catalogue apply.
    TDataSet& cursuri = FComanda->FTabelValute->IsEmpty() ? FTab.cdsValutaEx : *FComanda->FTabelValute;
    // An empty result means that the currency is missing and already reported; a rate of 0 is a
    // value and is tested separately.
    const auto curs = [&](const QString& valuta) -> std::optional<double> {
        if (Cauta(&cursuri, u"Denumire"_s, {valuta})) return CitesteCampFloat(cursuri, u"Valoare"_s, 0);
        Eroare(FRS.rsNuExistaXInTabelulDeValuta, {valuta});
        return {};
    };

    const std::optional<double> cursBaza = curs(baza);
    if (!cursBaza) return Pret;
    // Rates almost 0 are refused too, as dividing by one would blow the price up.
    if (std::abs(*cursBaza) <= 1e-10) {
        Eroare(FRS.rsValutaDeBazaXAreValoarea0, {baza});
        return Pret;
    }
    const std::optional<double> cursPret = curs(Pret.Valuta);
    if (!cursPret) return Pret;
    // A price of 0 needs no rate and passes through as 0 in the base currency.
    if (*cursPret == 0 && Pret.Pret != 0) { // it would make the article free
        Eroare(FRS.rsNuExistaXInTabelulDeValuta, {Pret.Valuta});
        return Pret;
    }
    // A price of 10 at a rate of 5, with a base rate of 4, becomes 5 / 4 * 10 = 12.5.
    return {*cursPret / *cursBaza * Pret.Pret, baza};
}

bool TContextConsum::Converteste(TPretCuValuta& Pret, const QString& ValutaNoua, const QString& Apelant) const {
    // A price of 0 is not converted at all and just takes the new currency, so it cannot fail for
    // want of a rate.
    const bool convertit = Pret.Pret == 0 || FFunctiiNV.ConversieValuta(*FComanda, Pret.Valuta, Pret.Pret, ValutaNoua);
    if (convertit) {
        Pret.Valuta = ValutaNoua;
    } else {
        // Finds out which currency to name in the message: if the old one has a rate other than 0,
        // the new one must be the cause.
        const bool areCurs = Cauta(FComanda->FTabelValute.get(), u"Denumire"_s, {Pret.Valuta}) &&
                             CitesteCampFloat(*FComanda->FTabelValute, u"Valoare"_s, 0) != 0;
        Eroare(u"%s: "_s + FRS.rsNuExistaXInTabelulDeValuta, {Apelant, areCurs ? ValutaNoua : Pret.Valuta});
    }
    return convertit;
}

// ---- Rows ----

double TContextConsum::Adauga(TArticolConsum Articol) const {
    // Position and product are filled in here, on the method's own copy, so callers leave them
    // out. The result is the quantity that the link rules settle on.
    Articol.Pozitie = FPoz;
    Articol.Produs = FProdus;
    return FLegaturi.AdaugaArticol(Articol).CantitateFinala;
}

TTextLegaturi TContextConsum::Legaturi(const QString& Text, const QString& Apelant, const QString& CodApelant) const {
    // The nodes are those current at this moment, so the result should be used before the
    // position's nodes are closed.
    return {Text, FPoz, FProdus, CodApelant, Apelant, FNodTree, FNodTreeWarn};
}

void TContextConsum::SeteazaSubPozitii(const QString& SubPozitie, const QString& SubPozitie2) const {
    FLegaturi.sSubPozitie = SubPozitie;
    FLegaturi.sSubPozitie2 = SubPozitie2;
}

void TContextConsum::GolesteTabelelePartiale() const {
    FDateList.cdsConsumPart.EmptyDataSet();
    FDateList.cdsConsumElmPart.EmptyDataSet();
}

void TContextConsum::ConvertesteTabelelePartiale() const {
    const auto converteste = [this](TClientDataSet& tabel, TComandaCFU* comanda) {
        // Conversion messages go to the general nodes, as the rows of a table can come from more
        // than one article. Just the element table is passed together with the order.
        FFunctiiNV.TransformaInValutaPrincipala(tabel, *FComanda->FTabelValute, FComanda->ValutaBaza(), FNodTreeGeneral,
                                                FNodTreeWarnGeneral, comanda);
    };
    converteste(FDateList.cdsConsumPart, nullptr);
    converteste(FDateList.cdsConsumElmPart, FComanda);
}

void TContextConsum::PreiaModificarileManuale() {
    const TTabeleConsum partiale{FDateList.cdsConsumPart, FDateList.cdsConsumElmPart};
    // The glass places noted by ConsumTermopan let changes follow a pane whose number has moved.
    // Changes that find no row are appended to those of earlier calls and wait for
    // PreiaModificarileRamase.
    std::ranges::copy(
        PreiaModificarileElementelor({FConsVechi, FConsElmVechi}, partiale, FPoz, FProdus, FLocuriGeamuri),
        std::back_inserter(FConsElmRamase));
    std::ranges::copy(PreiaModificarileSumelor(FConsVechi, partiale.Consum, FPoz, FProdus),
                      std::back_inserter(FConsRamase));
}

// The leading colons pick the free function; without them the name would mean this method. It
// works on the order's full tables and on the leftovers collected so far.
void TContextConsum::PreiaModificarileRamase() {
    ::PreiaModificarileRamase({FConsVechi, FConsElmVechi}, FConsElmRamase, FConsRamase,
                              {*FComanda->FConsum, *FComanda->FConsumElement});
}

void TContextConsum::UnesteTabelelePartiale() const {
    MutaRandurile(FDateList.cdsConsumPart, *FComanda->FConsum);
    MutaRandurile(FDateList.cdsConsumElmPart, *FComanda->FConsumElement);
}

TPastreazaSubPozitiile::TPastreazaSubPozitiile(TLegaturi& Legaturi)
    : FLegaturi(Legaturi), FSubPozitie(Legaturi.sSubPozitie), FSubPozitie2(Legaturi.sSubPozitie2) {}

// An empty suffix gives back the texts remembered by the constructor.
TPastreazaSubPozitiile::~TPastreazaSubPozitiile() { Adauga({}); }

// Starts from the remembered texts, not the current ones, so a second call replaces the first
// suffix: F001 with T002 and then T003 ends as F001T003.
void TPastreazaSubPozitiile::Adauga(const QString& Sufix) const {
    FLegaturi.sSubPozitie = FSubPozitie + Sufix;
    FLegaturi.sSubPozitie2 = FSubPozitie2 + Sufix;
}

// ---- Small sums ----

QString NumarCuZerouri(int Numar, int Cifre) { return u"%1"_s.arg(Numar, Cifre, 10, QChar(u'0')); }

// The loss is added on top of the net quantity: 4 with 10 percent is 4.4.
double CuPierdere(double Cantitate, double Procent) { return (1 + Procent / 100) * Cantitate; }

// Meant for counts, where no pieces should give 0 and not infinity; only an exact 0 is caught.
double ImparteSauZero(double Valoare, double Numar) { return Numar == 0 ? 0 : Valoare / Numar; }

bool EsteInMetri(const QString& UM) { return UM == u"m" || UM == u"ml"; }
