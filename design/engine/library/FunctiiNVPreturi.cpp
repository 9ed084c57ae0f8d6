// Prices: currencies, the markup sets of a series, the prices of positions and accessories as the last calculation left them.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/parts/OtelDebitare.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/TextRules.h"

#include <QScopeGuard>
#include <ranges>

namespace {

const QString Denumire = u"Denumire"_s, Cod_Mag = u"Cod_Mag"_s, DenumireSet = u"DenumireSet"_s;
const QString PretTamplarie = u"PretTamplarie"_s, PretMontaj = u"PretMontaj"_s;

// A NaN in either half of a sum makes the whole sum NaN, so callers apply this once, to the
// finished total.
double ZeroDacaNaN(double pret) { return std::isnan(pret) ? 0 : pret; }

// Of the last variable of that name.
double Variabila(const TArrayOfTVariabila& variabile, const QString& den) {
    // Entries that are not EsteVariabila are skipped even if their name matches. A missing
    // variable gives 0, so callers cannot tell it from a price of 0.
    for (const TVariabila& variabila : variabile | std::views::reverse)
        if (variabila.EsteVariabila && SameName(variabila.Den, den)) return variabila.Val;
    return 0;
}

// Empty also for a currency whose rate is 0 or blank: it would make everything free.
std::optional<double> Curs(TDataSet& valute, const QString& valuta) {
    // Locate moves the cursor of the currency table, so callers must not count on its earlier
    // position.
    const double curs = valute.Locate(Denumire, valuta) ? valute.FieldByName(u"Valoare"_s).AsFloat() : 0;
    return curs == 0 ? std::nullopt : std::optional(curs);
}

// The markup sets of the series that the offer zones allow; a table without zones has none to refuse.
void FiltreazaSeturiOferite(TDataSet& seturi, const TSetariNV& setari, const QString& serie) {
    // The filter stays on the table after the return. Both callers lift it again through a scope
    // guard.
    const QString zone = seturi.FindField(u"ZoneOf"_s) ? setari.FiltruZoneOfertare() : QString();
    Filtreaza(seturi, CombinaConditiiAND(zone, ConditieEgal(u"Serie"_s, serie)));
}

// Brings the rows of a consumption table into one currency, and reports prices and weights of 0.
class TConversieConsum {
public:
    // TransformaInValutaPrincipala fills these fields by position in one braced list, so a field
    // that is added or moved here must be added or moved there too.
    const TFunctiiNV& Functii;
    const TNVTrsStringsV2& RS;
    const TValoriSetari& Setari;
    TDataSet &Consum, &Valute;
    TDataSet* CategoriiCuGreutate; // null: weights are not checked
    const QString ValutaBaza;
    // Must not be 0, because InmultestePreturile divides by it. TransformaInValutaPrincipala
    // returns before building the object when it is.
    const double CursBaza;
    TStringTreeNode *NodErr, *NodWarn; // null: nothing is reported
    TComandaCFU* Comanda;

    void Converteste() const;

private:
    void InmultestePreturile(double curs) const;
    void VerificaGreutatea() const;
    QString Proprietar() const;
    QString Articol(const QString& separator) const {
        return ValoareCampText(Consum, Cod_Mag) + separator + ValoareCampText(Consum, Denumire);
    }
    bool AreCantitate() const { return CitesteCampFloat(Consum, u"Cantitate"_s, 0) > 0; }
};

void TConversieConsum::Converteste() const {
    TField& valuta = Consum.FieldByName(u"Valuta"_s);
    const TField& pret = Consum.FieldByName(u"PretCuTaxe"_s);
    for (TBookmark rand : Consum.VisibleRows()) {
        Consum.GotoBookmark(rand);
        // With EUR as base, a price of 10 in EUR is left alone and 10 in USD is converted. A price
        // of 0 enters the branch under any currency but "0", even EUR, because it may need a
        // warning.
        const bool gratuit = pret.AsFloat() == 0;
        // The currency "0" says that the price is meant to be 0.
        if (gratuit ? valuta.AsString() != u"0" : valuta.AsString() != ValutaBaza) {
            // A free row needs no rate of its own, so CursBaza only serves to make the optional
            // non-empty, and an unknown currency on such a row is no error. A priced row with an
            // unknown currency keeps both its price and its currency.
            if (const std::optional<double> curs = gratuit ? CursBaza : Curs(Valute, valuta.AsString())) {
                Consum.Edit();
                if (!gratuit) InmultestePreturile(*curs);
                // Price and currency change within the same edit. A priced row that already
                // carries the base currency is skipped by the test above, so a second run does not
                // multiply it again.
                valuta.SetAsString(ValutaBaza);
                Consum.Post();
            } else if (NodErr) {
                NodErr->AddChild(Articol(u" "_s) + u": "_s +
                                 FormateazaMesaj(RS.rsNuExistaXInTabelulDeValuta, {valuta.AsString()}));
            }
            // Comanda is tested here because Proprietar dereferences it without a check of its
            // own.
            if (gratuit && NodWarn && Comanda && AreCantitate())
                NodWarn->AddChild(FormateazaMesaj(RS.rsXArePretul0, {Proprietar() + Articol(u", "_s)}));
        }
        // Outside the currency test, so that rows already in the base currency have their weight
        // checked as well.
        if (NodWarn && CategoriiCuGreutate) VerificaGreutatea();
    }
}

void TConversieConsum::InmultestePreturile(double curs) const {
    double factor = curs / CursBaza;
    factor += Setari.ConsumSiOferta_ProcentConversieValuta * factor / 100;
    // Either field may be absent from the table, and a null price stays null instead of turning
    // into 0.
    for (const QString& nume : {u"PretCuTaxe"_s, u"PretFaraFormarePret"_s})
        if (TField* pret = Consum.FindField(nume); pret && !pret->IsNull()) pret->SetAsFloat(pret->AsFloat() * factor);
}

// Relies on Converteste having checked NodWarn and CategoriiCuGreutate for null. A row is reported
// only if it has a quantity and its category is in that list.
void TConversieConsum::VerificaGreutatea() const {
    const TField* gramaj = Consum.FindField(u"Gramaj"_s);
    if (gramaj && gramaj->AsFloat() == 0 && AreCantitate() &&
        CategoriiCuGreutate->Locate(u"Cod"_s, ValoareCampText(Consum, u"Categorie"_s)))
        NodWarn->AddChild(FormateazaMesaj(RS.rsXAreGreutatea0, {Articol(u", "_s)}));
}

// Returns the window or accessory to which the row belongs, as the start of a message.
QString TConversieConsum::Proprietar() const {
    // A missing field reads as 0 and gives an empty text, so the message then starts with the
    // article itself. Otherwise the text ends in a comma and a space, ready for the article to
    // follow.
    const int codElement = CitesteCampInt(Consum, u"PrimulCodUnicElement"_s, 0);
    if (codElement <= 0) return {};
    if (const TFereastraUsa* fer = Comanda->FereastraUsaDupaCodUnicElm(codElement))
        return u"(%1) "_s.arg(fer->Pozitie()) + Functii.FormateazaDenumire(*fer, false, false, false) + u", "_s;
    if (const auto [lista, index] = Comanda->AccesoriiDupaCodElm(codElement); lista)
        return u"(%1) "_s.arg(index + 1) + lista->PAccesoriu(index)->Denumire + u", "_s;
    return {};
}

} // namespace

// ---- Currencies ----

QString TFunctiiNV::ValutaPrincipala_cdsValuta(TDataSet& cdsVlt) const {
    // The main currency is the first one by Ordine. The table is left open, sorted by that field
    // and on its first row.
    cdsVlt.Open();
    cdsVlt.SetIndexFieldNames(u"Ordine"_s);
    cdsVlt.First();
    return ValoareCampText(cdsVlt, Denumire);
}

// Changes valoare only when it returns true and the currencies differ: 100 at rate 5 becomes 125
// in a currency at rate 4. Equal currencies succeed even if the table does not list them.
bool TFunctiiNV::ConversieValuta(TDataSet& cdsVlt, const QString& valuta, double& valoare,
                                 const QString& valutaNoua) const {
    if (valuta == valutaNoua) return true;
    cdsVlt.Open();
    const double cursNou = Curs(cdsVlt, valutaNoua).value_or(0), curs = Curs(cdsVlt, valuta).value_or(0);
    if (cursNou == 0 || curs == 0) return false;
    valoare = curs / cursNou * valoare;
    return true;
}

bool TFunctiiNV::ConversieValuta(TComandaCFU& comanda, const QString& valuta, double& valoare,
                                 const QString& valutaNoua) const {
    if (valuta == valutaNoua) return true;
    // The order's own currencies replace the general table as a whole. A currency missing from a
    // filled order table is not looked up in the general one, and the conversion fails.
    TKSClientDataSet& proprii = *comanda.FTabelValute;
    return ConversieValuta(proprii.Active() && !proprii.IsEmpty() ? proprii : TabConsDeb().cdsValutaEx, valuta, valoare,
                           valutaNoua);
}

void TFunctiiNV::TransformaInValutaPrincipala(TClientDataSet& cds, TDataSet& cdsVlt, const QString& valutaBaza,
                                              TStringTreeNode* nodErr, TStringTreeNode* nodWarn,
                                              TComandaCFU* comanda) const {
    cdsVlt.Open();
    const double cursBaza = Curs(cdsVlt, valutaBaza).value_or(0);
    // Without a base rate no row is touched, since every factor would divide by 0.
    if (cursBaza == 0) {
        if (nodErr) nodErr->AddChild(FormateazaMesaj(FRS->rsValutaDeBazaXAreValoarea0, {valutaBaza}));
        return;
    }
    // Clearing nodWarn also switches off the weight check, which runs only with a warning node.
    if (!cds.FindField(Cod_Mag)) nodErr = nodWarn = nullptr; // the messages name articles
    const bool cuGreutate =
        Setari().ConsumSiOferta_cbxMesajDacaGreutateaEste0 && TabConsDeb().cdsCatListGreutate.Active();
    TConversieConsum{
        *this,      *FRS,     Setari(), cds,     cdsVlt, cuGreutate ? &TabConsDeb().cdsCatListGreutate : nullptr,
        valutaBaza, cursBaza, nodErr,   nodWarn, comanda}
        .Converteste();
    // Makes the converted rows the table's base state, so the conversion no longer counts as
    // pending changes that could be undone.
    cds.MergeChangeLog();
}

// ---- Positions and accessories ----

double TFunctiiNV::CautaPretTamplarieObjCom(TObjComanda& obj) {
    return Variabila(obj.VariabileAdausuri(), PretTamplarie);
}

double TFunctiiNV::CautaPretMontajObjCom(TObjComanda& obj) { return Variabila(obj.VariabileAdausuri(), PretMontaj); }

double TFunctiiNV::CautaPretTamplarieDoarPanou(TPanou& panou) {
    return Variabila(panou.VariabileAdausuriFaraFer(), PretTamplarie);
}

double TFunctiiNV::CautaPretMontajDoarPanou(TPanou& panou) {
    return Variabila(panou.VariabileAdausuriFaraFer(), PretMontaj);
}

double TFunctiiNV::CautaPretObjCom(TObjComanda& obj) {
    // The check comes after the addition, so a NaN in one part gives 0 for both together.
    return ZeroDacaNaN(CautaPretTamplarieObjCom(obj) + CautaPretMontajObjCom(obj));
}

// Takes each price either from the accessory's markup variables or from its consumption row, then
// applies surcharge and discount. Without an order the result is empty, with Gasit false; with
// one, an index out of range throws.
TPretAcc TFunctiiNV::PretAccDinConsum(TAccesorii& acc, int indexAcc) {
    const TComandaCFU* comanda = acc.Comanda();
    if (!comanda) return {};
    const TAccesoriu& accesoriu = acc.FAccesorii.at(std::size_t(indexAcc));
    // Accessories that hang on no window or panel are filed in the consumption under a position of
    // their own.
    const int pozitie = acc.FParinteObj ? acc.FParinteObj->Pozitie() : PozitieAccesoriiComanda;
    TDataSet& consum = *comanda->FConsum;
    const auto cauta = [&](const QString& cod) { return consum.Locate(u"Cod_Mag;Pozitie"_s, {cod, pozitie}); };
    // Reads whatever row the cursor is on, so it may be called only right after a successful
    // Locate.
    const auto valoareaRandului = [&] {
        return consum.FieldByName(u"Cantitate"_s).AsFloat() * consum.FieldByName(u"PretCuTaxe"_s).AsFloat();
    };
    // With a surcharge of 10 and a discount of 5, a price of 200 becomes 220 and then 209. The
    // discount is taken from the price that already holds the surcharge.
    const auto cuAdausSiRabat = [&](double pret) {
        if (comanda->AdausSuplimentarSiLaAcc()) pret = (comanda->AdausSuplimentar() + 100) * pret / 100;
        return (1 - accesoriu.ProcentRabat / 100) * pret;
    };

    TPretAcc preturi;
    // Older files may hold markup variables beside a price that was typed in later.
    const bool dinAdausuri = accesoriu.PretLocal <= 0 && accesoriu.ArePretCalculatDinAdausuri();
    // The mounting row is read before the search below moves the shared cursor. With markup
    // variables no mounting row is needed at all.
    if (accesoriu.Montaj && (dinAdausuri || cauta(accesoriu.CodMontaj))) {
        preturi.PretMontajFaraAdausuri = dinAdausuri ? accesoriu.PretMontajDinAdausuri() : valoareaRandului();
        preturi.PretMontaj = cuAdausSiRabat(preturi.PretMontajFaraAdausuri);
    }
    // The search with OrdineCat tells apart rows of the same article; if it finds none, any row
    // with that code and position will do. It also runs for prices from markup variables, so an
    // accessory absent from the consumption gets no price.
    preturi.Gasit = consum.Locate(u"Cod_Mag;Pozitie;OrdineCat"_s, {accesoriu.Cod, pozitie, accesoriu.OrdineCat}) ||
                    cauta(accesoriu.Cod);
    if (preturi.Gasit) {
        preturi.PretFaraAdausuri = dinAdausuri ? accesoriu.PretDinAdausuri() : valoareaRandului();
        preturi.Pret = cuAdausSiRabat(preturi.PretFaraAdausuri);
    }
    return preturi;
}

double TFunctiiNV::CautaPretAccesoriu(TAccesorii& acc, int indexAcc, int precizie) {
    const TPretAcc preturi = PretAccDinConsum(acc, indexAcc);
    // The two parts are rounded separately: to hundredths, 10.004 + 5.004 gives 15.00, not 15.01.
    // If the article was not found, its mounting price is dropped too.
    return preturi.Gasit ? RoundTo(preturi.Pret, precizie) + RoundTo(preturi.PretMontaj, precizie) : 0;
}

double TFunctiiNV::CautaPretAcc(TAccesorii& acc, int precizie) {
    double suma = 0;
    for (int i = 0; i < acc.Count(); ++i) suma += CautaPretAccesoriu(acc, i, precizie);
    return ZeroDacaNaN(suma);
}

double TFunctiiNV::CautaPretAccObjCom(TObjComanda& obj, int precizie) {
    if (const auto* fer = dynamic_cast<TFereastraUsa*>(&obj)) return CautaPretAcc(*fer->FAccesorii, precizie);
    if (const auto* panou = dynamic_cast<TPanou*>(&obj)) return CautaPretAcc(*panou->FAccesorii, precizie);
    return 0;
}

// ---- Glazing bars ----

double TFunctiiNV::PretSprosPeRand(const TDataSet& cdsSpr, TTipCalculSprosuri tipCalcul) const {
    // Works on the current row, so the caller must have located it first.
    return tipCalcul == TTipCalculSprosuri::LaML ? cdsSpr.FieldByName(u"PretML"_s).AsFloat()
                                                 : PretCuTaxe(cdsSpr, u"Pret"_s);
}

bool TFunctiiNV::LocateSprosCuCuloareCuPretMaiMare(TDataSet& cdsSpr, const QString& codLocate, const TCuloare& culoare1,
                                                   const TCuloare& culoare2, TStringTreeNode* nod,
                                                   TCuloare& culoareGasita, TTipSpros tipSpros,
                                                   TTipCalculSprosuri tipCalculGeneral) const {
    const auto pretul = [&](const TCuloare& culoare) -> std::optional<double> {
        if (cdsSpr.Locate(u"Cod_Mag;CategorieCuloare"_s, {codLocate, culoare.CategorieCuloare}))
            return PretSprosPeRand(cdsSpr, TipCalculDinCamp(cdsSpr, tipSpros, tipCalculGeneral));
        if (nod) nod->AddChild(FormateazaMesaj(FRS->rsNuExistaSpros, {codLocate + u", "_s + culoare.CategorieCuloare}));
        return {};
    };
    const std::optional<double> pret1 = pretul(culoare1);
    // The first colour is required: without it the second is not tried, and culoareGasita stays as
    // it was.
    if (!pret1) return false;
    // The second lookup moves the cursor. On success the table must stand on the row of
    // culoareGasita, so this bookmark leads back when the first colour wins.
    const TBookmark primul = cdsSpr.GetBookmark();
    // An empty optional compares less than any price, so a second colour without a row loses,
    // though its message is still added. Equal prices keep the first colour.
    const bool aDoua = culoare2.CategorieCuloare != culoare1.CategorieCuloare && pretul(culoare2) > pret1;
    if (!aDoua) cdsSpr.GotoBookmark(primul);
    culoareGasita = aDoua ? culoare2 : culoare1;
    return true;
}

// ---- Markup sets ----

TKSClientDataSet* TFunctiiNV::cdsAdausuri() const { return FTab ? &FTab->cdsAdausuri : nullptr; }

TKSClientDataSet* TFunctiiNV::cdsAdausuriMontaj() const { return FTab ? &FTab->cdsAdausuriMontaj : nullptr; }

void TFunctiiNV::cdsAdausuri_Open() { Tab().RedeschideTabele(true, {tabAdausuri}); }

void TFunctiiNV::cdsAdausuriMontaj_Open() { Tab().RedeschideTabele(true, {tabAdausuriMontaj}); }

void TFunctiiNV::cdsAdausuri_Save() {
    // While the database is locked nothing is saved here, and the caller is not told.
    if (!FNVEng->BazaDeDateBlocata()) Tab().SaveTable(Tab().cdsAdausuri);
}

void TFunctiiNV::cdsAdausuriMontaj_Save() { Tab().SaveTable(Tab().cdsAdausuriMontaj); }

// An empty optional means that there is no such set, while an empty text is a set with blank
// markups. On success the cursor stays on the set, and CautaDenAdausDupaGrupaSet reads its group
// from there.
std::optional<QString> TFunctiiNV::FormarePret(TDataSet& cds, const QString& setA, const QString& serieA) const {
    if (!cds.Locate(u"DenumireSet;Serie"_s, {setA, serieA})) return {};
    return ValoareCampText(cds, u"Adausuri"_s);
}

// preluare: the only set that the series offers takes the place of setA.
QString TFunctiiNV::CautaAdausInTabel(bool montaj, QString& setA, const QString& serieA, bool preluare) {
    Tab().RedeschideTabele(false, {montaj ? tabAdausuriMontaj : tabAdausuri});
    TDataSet& seturi = montaj ? Tab().cdsAdausuriMontaj : Tab().cdsAdausuri;
    if (seturi.Active()) {
        // Lifts the filter on every way out of the block, including the early return, and before
        // the message below is shown.
        const auto faraFiltru = qScopeGuard([&] { seturi.SetFiltered(false); });
        FiltreazaSeturiOferite(seturi, Setari(), serieA);
        // If the series offers only "B" and setA is "A", setA becomes "B" in the caller too. With
        // two or more sets on offer setA is kept and must be among them.
        if (preluare && seturi.RecordCount() == 1) setA = ValoareCampText(seturi, DenumireSet);
        if (const auto adausuri = FormarePret(seturi, setA, serieA)) return *adausuri;
    }
    // Reached when the table is not open or the allowed sets lack this one. A set with blank
    // markups returns an empty text as well, but without a message.
    FNVEng->ShowMessage(FormateazaMesaj(montaj ? FRS->rsNuExistaSetulDeAdaosuriMontajXptSeriaX
                                               : FRS->rsNuExistaSetulDeAdausuriXptSeriaX,
                                        {setA, serieA}));
    return {};
}

QString TFunctiiNV::CautaAdaus(const QString& setA, const QString& serieA) {
    QString set = setA;
    return CautaAdausInTabel(false, set, serieA, false);
}

QString TFunctiiNV::CautaAdausMontaj(const QString& setA, const QString& serieA) {
    QString set = setA;
    return CautaAdausInTabel(true, set, serieA, false);
}

QString TFunctiiNV::CautaAdausPentruPreluareOrig(QString& setA, const QString& serieA) {
    return CautaAdausInTabel(false, setA, serieA, true);
}

QString TFunctiiNV::CautaAdausMontajPentruPreluareOrig(QString& setA, const QString& serieA) {
    return CautaAdausInTabel(true, setA, serieA, true);
}

QString TFunctiiNV::CautaDenAdausDupaGrupaSet(const QString& denSetAdaosVechi, const QString& serieA) {
    Tab().RedeschideTabele(false, {tabAdausuri});
    TDataSet& seturi = Tab().cdsAdausuri;
    if (!seturi.Active()) return {};
    // The old set is looked up without a filter, as the offer zones may no longer allow it. Only
    // its successor has to pass them.
    seturi.SetFiltered(false);
    const QString grupa =
        FormarePret(seturi, denSetAdaosVechi, serieA) ? CitesteCampText(seturi, u"GrupaSet"_s) : QString();
    // A blank group would otherwise match unrelated sets that have no group either.
    if (grupa.isEmpty()) return {};
    const auto faraFiltru = qScopeGuard([&] { seturi.SetFiltered(false); });
    FiltreazaSeturiOferite(seturi, Setari(), serieA);
    // Takes the first allowed set of the group, which may be the old set itself.
    return seturi.Locate(u"GrupaSet"_s, grupa) ? ValoareCampText(seturi, DenumireSet) : QString();
}
