// Price formation of positions, accessory lists and accessories: which markup text applies, and the variables that it sees.
#include "design/calculation/consumption/CalculareAdausuriObj.h"

#include "KSComponents/text/Numere.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/consumption/CalculareAdausuriText.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/window/FerestrelePozitiei.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "platform/data/Filter.h"

#include <QRegularExpression>

namespace {

// Computes a price formation by writing input variables as lines of text, putting the chosen
// markup text behind them and passing the whole to the engine's evaluator. The variables that come
// back are stored on the position, the accessory list or the accessory. Pregateste must come first
// in each calculation, because it sets the order, the precision and the category table that the
// line builders read. The lines keep a fixed sequence: categories, then the object's and the
// offer's values, then the order's global values, with SfarsitDeGrupa after the first and the last
// group.
const QString SfarsitDeGrupa = u"|\r\n"_s;
constexpr auto Linie = &TCalculareAdausuriText::LinieVariabila;

bool EsteGol(const QString& text) { return text.trimmed().isEmpty(); }
QString MontajApoiAdausuri(const QString& montaj, const QString& adausuri) { return montaj + u"\r\n"_s + adausuri; }

// The position's own texts win; then those of its panel, for a window of another series than the order's.
QString TextulPozitiei(const TObjComanda& obj, const TComandaCFU& comanda) {
    // The object's own installation text wins whatever source gives the joinery text. A window
    // with only an installation text thus gets that one together with the joinery text of its
    // panel or order.
    const auto cuMontaj = [&](const auto& sursa) {
        return MontajApoiAdausuri(EsteGol(obj.AdausuriMontaj()) ? sursa.AdausuriMontaj() : obj.AdausuriMontaj(),
                                  sursa.Adausuri());
    };
    // Here the source is the object itself, so an empty installation text stays empty and the
    // order's is not fetched.
    if (!EsteGol(obj.Adausuri())) return cuMontaj(obj);
    const auto* fereastra = dynamic_cast<const TFereastraUsa*>(&obj);
    const TPanou* panou = fereastra ? fereastra->FParintePanou : nullptr;
    // A window of the order's own series skips the panel's text and takes the order's, as does one
    // whose panel has a blank text.
    if (panou && obj.FSerieProfile != comanda.FSerieProfile && !EsteGol(panou->Adausuri())) return cuMontaj(*panou);
    return cuMontaj(comanda);
}

// ---- Installation that is in no price ----

template <class TConditie>
bool AreText(const TDataSet& tabel, const QString& camp, const TConditie& conditie) {
    // A table that is not open counts as having no matching text.
    if (!tabel.Active()) return false;
    const int index = tabel.FieldByName(camp).Index();
    return std::ranges::any_of(tabel.VisibleRows(),
                               [&](TBookmark rand) { return conditie(tabel.Row(rand).AsString(index)); });
}

// A catalogue from before there were installation markups has none: its joinery markups then say all that a position costs.
bool AreAdausuriMontaj(TFunctiiNV& functii) {
    // Opened first, since AreText answers false for a closed table. One row with a text that is
    // not blank is enough.
    functii.cdsAdausuriMontaj_Open();
    return AreText(*functii.cdsAdausuriMontaj(), u"Adausuri"_s, std::not_fn(EsteGol));
}

// Whether a markup text names a category of the catalogue's installation articles or labour.
bool CuprindeMontajul(const QString& text, const TBazaDateCDS& catalog) {
    // The text is cut at everything that is not a word character, so a category must match a whole
    // name, in the same case. "PretMontaj = MONT1 * 1.2" gives PretMontaj, MONT1, 1 and 2, and a
    // category MONT is not found in it. The Unicode option keeps letters with diacritics inside
    // names.
    static const QRegularExpression intreNume(u"\\W+"_s, QRegularExpression::UseUnicodePropertiesOption);
    const QStringList nume = text.split(intreNume, Qt::SkipEmptyParts);
    const auto esteNumita = [&](const QString& categorie) { return nume.contains(categorie); };
    return AreText(catalog.cdsArticoleMontaj, u"CategorieConsum"_s, esteNumita) ||
           AreText(catalog.cdsManoperaMontaj, u"CategorieConsum"_s, esteNumita);
}

// ---- The variables that the settings switch on ----

template <double (TFereastraUsa::*Suprafata)()>
double PentruToateBucatile(TFereastraUsa& fereastra) {
    // The figure of the window is multiplied by its total number of pieces: 1.5 with 3 pieces
    // gives 4.5.
    return fereastra.NrBucatiTotal() * (fereastra.*Suprafata)();
}

// The largest width or height among the windows of the position, 0 without windows. Windows of
// 1200 x 1500 and 900 x 2100 give 2100.
double DimensiuneMaxima(TObjComanda& obj) {
    double maxim = 0;
    for (TFereastraUsa* fereastra : FerestrelePozitiei(obj))
        maxim = std::max({maxim, fereastra->Width(), fereastra->Height()});
    return maxim;
}

double EsteNeregulata(TObjComanda& obj) { return obj.AreIntradevarFormeNereg(mnfuToate); }
double Bucati(TObjComanda& obj) { return obj.NrBucatiTotal(); }
double SuprafataBruta(TObjComanda& obj) { return obj.SuprafataTamplarieMPBrutTotal(); }
// Only what the panel adds itself, joints and frame extensions. The surfaces of its windows come
// in when the variables of the members are added to the panel's.
double SuprafataProprie(TPanou& panou) { return panou.SuprafataImbinariMP() + panou.SuprafataAdausTocMP(); }

// Describes a variable by pointers to settings members, so the table can be constant while switch,
// code and name are read from the current settings at each calculation. An empty function does not
// drop the line: it is written with the value 0.
struct TVariabilaOptionala {
    bool TValoriSetari::*Activa;
    QString TValoriSetari::*Cod, TValoriSetari::*Denumire;
    std::function<double(TFereastraUsa&)> LaFereastra; // empty: 0
    std::function<double(TPanou&)> LaPanou;
    bool Rotunjita = false;
};

// Fills the first three members from one name, in their order in the struct: SETARI(NrBuc) stands
// for FormarePret_cbxVarNrBuc, FormarePret_edtCodVarNrBuc and FormarePret_edtDenVarNrBuc.
#define SETARI(Nume)                                                                                                   \
    &TValoriSetari::FormarePret_cbxVar##Nume, &TValoriSetari::FormarePret_edtCodVar##Nume,                             \
        &TValoriSetari::FormarePret_edtDenVar##Nume

// The order of the rows is the order of the lines in the text. A panel's variables later receive
// those of its members, so a row must not count the same thing in both: the opening areas are
// empty for panels, and SupBrutaPozBaza is 0 for a window in a panel because the panel gives its
// whole gross surface. Only rows ending in true are rounded to the markup precision.
const TVariabilaOptionala VariabileleOptionale[] = {
    {SETARI(SFixFer), PentruToateBucatile<&TFereastraUsa::SuprafataOchiuriFixeFerMP>, {}, true},
    {SETARI(SFixUsa), PentruToateBucatile<&TFereastraUsa::SuprafataOchiuriFixeUsaMP>, {}, true},
    {SETARI(SFixUsaB), PentruToateBucatile<&TFereastraUsa::SuprafataOchiuriFixeUsaBalconMP>, {}, true},
    {SETARI(SCcvFer), PentruToateBucatile<&TFereastraUsa::SuprafataOchiuriCuCerceveaFerMP>, {}, true},
    {SETARI(SCcvUsa), PentruToateBucatile<&TFereastraUsa::SuprafataOchiuriCuCerceveaUsaMP>, {}, true},
    {SETARI(SCcvUsaB), PentruToateBucatile<&TFereastraUsa::SuprafataOchiuriCuCerceveaUsaBalconMP>, {}, true},
    {SETARI(DimMax), DimensiuneMaxima, DimensiuneMaxima, true},
    {SETARI(FormaNereg), EsteNeregulata, EsteNeregulata},
    {SETARI(NrBuc), Bucati, Bucati},
    {SETARI(NrBucFerUsi), Bucati, &TPanou::NrTotalFerestreUsi},
    {SETARI(SupBruta), SuprafataBruta, SuprafataProprie},
    {SETARI(SupNeta), &TFereastraUsa::SuprafataTamplarieMPTotal, SuprafataProprie},
    {SETARI(SupBrutaPozBaza), [](TFereastraUsa& fer) { return fer.InPanou() ? 0 : SuprafataBruta(fer); },
     SuprafataBruta},
    {SETARI(SupBrutaPanou), {}, SuprafataBruta},
};

#undef SETARI

} // namespace

// ---- Input variables ----

double TCalculareAdausuriObj::Rotunjit(double Valoare) const { return RotunjesteLa(-FPrecizie, Valoare); }

// Writes a line for each category of the table, also when its price is 0, so that a text can name
// a category which the object does not use. Moves the cursor of FcdsCatAdausuri; the sequence
// comes from the index set in Pregateste.
QString TCalculareAdausuriObj::VariabileCategorii(const std::function<double(const QString&)>& Pret) {
    QString linii;
    TDataSet& categorii = FcdsCatAdausuri;
    const TField &cod = categorii.FieldByName(u"Cod"_s), &denumire = categorii.FieldByName(u"Denumire"_s);
    for (categorii.First(); !categorii.Eof(); categorii.Next())
        linii += Linie(cod.AsString(), denumire.AsString(), Rotunjit(Pret(cod.AsString())));
    return linii + SfarsitDeGrupa;
}

// With a null object both casts give null, and each variable that is switched on is written as 0.
// No group end follows, because the offer's lines continue the same group.
QString TCalculareAdausuriObj::VariabileOptionale(TObjComanda* Obj) const {
    const TValoriSetari& setari = *FNVEng->SetariNV();
    auto* const fereastra = dynamic_cast<TFereastraUsa*>(Obj);
    auto* const panou = dynamic_cast<TPanou*>(Obj);
    QString linii;
    for (const TVariabilaOptionala& variabila : VariabileleOptionale) {
        if (!(setari.*variabila.Activa)) continue;
        double valoare = 0;
        if (fereastra && variabila.LaFereastra) valoare = variabila.LaFereastra(*fereastra);
        if (panou && variabila.LaPanou) valoare = variabila.LaPanou(*panou);
        linii +=
            Linie(setari.*variabila.Cod, setari.*variabila.Denumire, variabila.Rotunjita ? Rotunjit(valoare) : valoare);
    }
    // The delivery distance belongs to the order, so it has its real value for an accessory list
    // too.
    if (setari.FormarePret_cbxVarDistLivKm)
        linii += Linie(setari.FormarePret_edtCodVarDistLivKm, setari.FormarePret_edtDenVarDistLivKm,
                       FCom->DateOferta().DistLiv.Km);
    return linii;
}

// Positions and lists see rounded percentages, accessories the exact ones: with two decimals,
// 12.346 is written as 12.35 for the former and unchanged for the latter.
QString TCalculareAdausuriObj::VariabileOferta(bool Rotunjite) const {
    const auto scris = [&](double procent) { return Rotunjite ? Rotunjit(procent) : procent; };
    return Linie(u"NV_Adaus"_s, u"Adaos oferta"_s, scris(FCom->AdausSuplimentar())) +
           Linie(u"NV_Rabat"_s, u"Rabat oferta"_s, scris(FCom->Discount())) +
           Linie(u"NV_Rabat2"_s, u"Rabat 2 oferta"_s, scris(FCom->Discount2()));
}

QString TCalculareAdausuriObj::VariabileGlobale() const {
    TDataSet& valori = *FCom->FValoriGlobale;
    // The group end is written even without values, so the markup text behind it starts in the
    // same way in either case.
    if (!valori.Active()) return SfarsitDeGrupa;
    QString linii;
    const TField &campCod = valori.FieldByName(u"Cod"_s), &denumire = valori.FieldByName(u"Denumire"_s),
                 &valoare = valori.FieldByName(u"Valoare"_s);
    for (valori.First(); !valori.Eof(); valori.Next()) {
        const QString cod = campCod.AsString().trimmed();
        // Only codes that begin with a letter or an underscore become variables; a blank code or
        // one like "2x" is passed over.
        if (!cod.isEmpty() && (cod[0].isLetter() || cod[0] == u'_'))
            linii += Linie(cod, denumire.AsString(), Rotunjit(valoare.AsFloat()));
    }
    return linii + SfarsitDeGrupa;
}

QString TCalculareAdausuriObj::VariabileDeIntrare(TDataSet& PretPerCat, TObjComanda* Obj) {
    QHash<QString, double> preturi;
    const TField &categorie = PretPerCat.FieldByName(u"Categorie"_s), &pret = PretPerCat.FieldByName(u"PretCuTaxe"_s);
    // A category may stand on several rows, and their prices are summed: 100 and 50 give 150.
    for (PretPerCat.First(); !PretPerCat.Eof(); PretPerCat.Next()) preturi[categorie.AsString()] += pret.AsFloat();

    const TValoriSetari& setari = *FNVEng->SetariNV();
    const double adaus = FCom->AdausSuplimentar();
    // A negative markup counts only if the settings permit it. With 10 the factor is 1.1; with -10
    // it is 0.9 if permitted and otherwise 1. AdausulNuSeAplica keeps it at 1 in either case.
    const bool cuAdaus = !setari.AdausulNuSeAplica && (adaus > 0 || setari.PermiteAdausNegativ);
    const double factor = cuAdaus ? 1 + adaus / 100 : 1;
    // The markup of the offer is already inside the category prices, while the discounts are only
    // handed over as variables for the text to use. A category without a price gives 0.
    return VariabileCategorii([&](const QString& cod) { return preturi.value(cod) * factor; }) +
           VariabileOptionale(Obj) + VariabileOferta(true) + VariabileGlobale();
}

// ---- Evaluating ----

void TCalculareAdausuriObj::Pregateste(TComandaCFU* Comanda) {
    // The order is required: the global values, the offer's percentages and the delivery distance
    // are all read from it.
    NV_CHECK(Comanda);
    FCom = Comanda;
    FPrecizie = FNVEng->SetariNV()->ConsumSiOferta_sedtPrecizieAdausuri;
    FNVEng->VarNV()->FccDateCache->OpenTable(FcdsCatAdausuri, u"CategoriiAdausuri.cds"_s);
    FcdsCatAdausuri.SetIndexFieldNames(u"Ordine"_s);
}

void TCalculareAdausuriObj::AdaugaMesaj(const QString& Text) {
    // Without a node the message is dropped. Evaluation errors still reach the user, since
    // Evalueaza also shows them through the engine.
    if (FNodTree) FNodTree->AddChild(Text);
}

TCalculareAdausuriObj::TRezultat TCalculareAdausuriObj::Evalueaza(const QString& Text, const QString& SubSerie,
                                                                  const QString& Articol, bool DivizorZeroDaZero) {
    TCalculareAdausuriText& evaluator = *FNVEng->CalcAdausuri();
    if (auto variabile = evaluator.EvalueazaExpAdausuri(Text, FPrecizie, false, SubSerie, DivizorZeroDaZero))
        return {std::move(*variabile), {}};
    // The evaluator is the engine's and is used for every text, so its error is copied right after
    // the call that failed.
    const QString eroare = evaluator.Err();
    const QString mesaj = FNVEng->RS()->rsEroareInFormareaPretului + u' ' + eroare;
    FNVEng->ShowMessage(mesaj);
    AdaugaMesaj(Articol.isEmpty() ? mesaj : Articol + u": "_s + mesaj); // so that the run does not end as a success
    // The caller gets the bare error, without the introduction that the shown message has.
    return {{}, eroare};
}

TCalculareAdausuriObj::TRezultat TCalculareAdausuriObj::CalculeazaSiIntoarceVariabile(TObjComanda& Obj) {
    Pregateste(ComandaPozitiei(Obj));
    const QString text = TextulPozitiei(Obj, *FCom);
    // A blank text is reported but still evaluated, with the input lines alone.
    if (EsteGol(text)) AdaugaMesaj(FNVEng->RS()->rsFormareaPretuluiEsteGoala);

    TRezultat rezultat = Evalueaza(VariabileDeIntrare(*Obj.FcdsPretPerCat, &Obj) + text, Obj.FSubSerieProfile);
    // After an error there are no variables, and a blank text has been reported already, so
    // messages about missing prices would only repeat the cause.
    if (!rezultat.ErrMsg.isEmpty() || EsteGol(text)) return rezultat;
    const auto lipseste = [&](QStringView nume) {
        return std::ranges::none_of(rezultat.Variabile,
                                    [&](const TVariabila& v) { return v.Den.compare(nume, Qt::CaseInsensitive) == 0; });
    };
    if (lipseste(u"PretTamplarie")) AdaugaMesaj(FNVEng->RS()->rsFormareaPretuluiNuContinePretTamplarie);
    // Warns only if the position has an installation cost that shows up nowhere: no PretMontaj in
    // the result, no installation category named in the text, and a catalogue that does have
    // installation markups. The test that opens a table comes last and is reached only when the
    // others hold.
    if (Obj.FMateriale_Pret_Elm_Montaj > 0 && lipseste(u"PretMontaj") &&
        !CuprindeMontajul(text, *FNVEng->TabConsDeb()) && AreAdausuriMontaj(*FNVEng->FunctiiNV()))
        AdaugaMesaj(FNVEng->RS()->rsFormareaPretuluiNuContinePretMontaj);
    return rezultat;
}

// A list has no texts of its own: the order's two texts apply.
TCalculareAdausuriObj::TRezultat TCalculareAdausuriObj::CalculeazaSiIntoarceVariabile(TAccesorii& Accesorii) {
    Pregateste(Accesorii.Comanda());
    // A list has no areas and no pieces, so the lines that divide by them do not apply to it. Its variables serve only
    // the statistics.
    return Evalueaza(VariabileDeIntrare(*Accesorii.FcdsPretPerCat, nullptr) +
                         MontajApoiAdausuri(FCom->AdausuriMontaj(), FCom->Adausuri()),
                     {}, {}, true);
}

// After an evaluation error the list is empty and is stored all the same, so no variables of an
// earlier calculation remain as the object's own.
void TCalculareAdausuriObj::Calculeaza(TObjComanda& Obj) {
    const TArrayOfTVariabila variabile = CalculeazaSiIntoarceVariabile(Obj).Variabile;
    if (auto* panou = dynamic_cast<TPanou*>(&Obj)) {
        // The panel's own variables are set apart from those of its windows, and this must come
        // before the summing that starts from them.
        panou->SetVariabileAdausuriFaraFer(variabile);
        panou->InsumeazaVariabileAdausuri();
    } else {
        Obj.SetVariabileAdausuri(variabile);
    }
}

void TCalculareAdausuriObj::Calculeaza(TAccesorii& Accesorii) {
    Accesorii.SetVariabileAdausuri(CalculeazaSiIntoarceVariabile(Accesorii).Variabile);
}

void TCalculareAdausuriObj::CalculeazaPerAcc(TAccesoriu& PAcc, const QHash<QString, double>& PretCategorii,
                                             TComandaCFU& ACom, double ProcentMontaj, double ProcentPierdere,
                                             double PretTotal) {
    // Cleared before the first return, so an accessory without a code or with an unknown one does
    // not keep old variables.
    PAcc.VariabileAdausuri.clear();
    if (PAcc.CodFormarePret.isEmpty()) return;
    Pregateste(&ACom);
    const TNVTrsStringsV2& rs = *FNVEng->RS();
    FNVEng->VarNV()->FccDateCache->OpenTable(FcdsAdausuriAcc, u"AdausuriAccesorii.cds"_s);
    // The code is unique only within a set, so the set of the order is part of the key.
    if (!FcdsAdausuriAcc.Locate(u"DenumireSet;Cod"_s, {ACom.FDenSetAdausuri, PAcc.CodFormarePret}))
        return AdaugaMesaj(FormateazaMesaj(rs.rsCodAccXNuExistaCodFormarePretXSetX,
                                           {PAcc.CodOrig, ACom.FDenSetAdausuri, PAcc.CodFormarePret}));

    const TStringList& valute = FNVEng->StrLists()->ListaValute;
    // Converts a category price from the first currency of the list to the order's currency. A
    // failed conversion adds a message and the calculation goes on; an empty currency list means
    // no conversion, and a category without a price starts from 0.
    const auto inValutaComenzii = [&](const QString& categorie) {
        double pret = PretCategorii.value(categorie);
        if (!valute.IsEmpty() && !FNVEng->FunctiiNV()->ConversieValuta(ACom, valute[0], pret, ACom.ValutaBaza()))
            AdaugaMesaj(FormateazaMesaj(rs.rsNuExistaXInTabelulDeValuta, {ACom.ValutaBaza()}));
        return pret;
    };
    const double bucati = PAcc.NrBucDinCantitate();
    // NV_NrBuc is never exactly 0, so a text may divide by it: with no pieces, 12 / NV_NrBuc gives
    // a huge number and not a division by zero.
    const QString intrari = VariabileCategorii(inValutaComenzii) + Linie(u"NV_Pret"_s, u"Pret initial"_s, PretTotal) +
                            Linie(u"NV_Pierdere"_s, u"Pierdere"_s, ProcentPierdere) +
                            Linie(u"NV_ProcentMontaj"_s, u"Procent montaj"_s, ProcentMontaj) + VariabileOferta(false) +
                            Linie(u"NV_NrBuc"_s, u"Numar bucati"_s, bucati == 0 ? 0.000000001 : bucati) +
                            VariabileGlobale();
    const QString text = MontajApoiAdausuri(FcdsAdausuriAcc.FieldByName(u"AdausuriMontaj"_s).AsString(),
                                            FcdsAdausuriAcc.FieldByName(u"Adausuri"_s).AsString());
    // The accessory's code is passed along because the node does not tell which accessory a
    // message is about.
    PAcc.VariabileAdausuri = Evalueaza(intrari + text, {}, PAcc.CodOrig).Variabile;
}
