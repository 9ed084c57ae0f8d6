// The columns that several listing tables share.
#include "design/reports/builder/RandListare.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/performance/CalculareTransmitanta.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/FiltreConsum.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"

// The position's own order decides between code and description, and it is asked on each call, so
// positions from different orders can be named by different rules in one table.
QString NumeProdus(const TObjComanda& obj) {
    return obj.FNVEng->FunctiiNV()->FormateazaDenumire(obj, ComandaLui(obj).swSeFolosesteCodifElemente(), false, true);
}

// A window that belongs to a panel takes the panel's name, and one that stands alone takes its
// own. FParintePanou is dereferenced only once InPanou() has confirmed the panel.
QString NumeProdusBaza(const TFereastraUsa& fer) {
    return fer.InPanou() ? NumeProdus(*fer.FParintePanou) : NumeProdus(fer);
}

TKSPointD DimensiuniGeam(TOchi& ochi) {
    // Glass with a shape of its own is measured by that shape. The opening's glass width and
    // height serve only when there is none.
    if (ochi.FFormaNC_Geam) return ochi.FFormaNC_Geam->DeterminaDimensiuni(cp0);
    return {ochi.GlassWidth(), ochi.GlassHeight()};
}

bool BuzaModificata(const TProfil& profil) {
    // The difference is absolute, so a lip moved either way counts. With a base of 20, both 20.2
    // and 19.8 are changes, while 20.05 is not.
    return MaiMicRotunjit(-10, 0.1, std::abs(profil.C_Buza - profil.C_BuzaBaza));
}

// ---- Single columns ----

void TRandListare::Scrie(const QString& Nume, const QVariant& Valoare) const {
    // The value goes into the record that the table is editing, so the caller must have started
    // one with Append or Edit. A misspelt column name stops the listing here instead of losing the
    // value quietly.
    FTabel.FieldByName(Nume).SetValue(Valoare);
}

void TRandListare::Scrie(std::initializer_list<TColoana> Coloane) const {
    // The columns are set one after another, so when one is missing from the table, those listed
    // before it have already been written to the row.
    for (const auto& [nume, valoare] : Coloane) Scrie(nume, valoare);
}

void TRandListare::ScrieDacaExista(const QString& Nume, const QVariant& Valoare) const {
    // FindField answers null where FieldByName would throw, so the value of a column that the
    // table lacks is dropped without notice. Use it only for columns that are truly optional.
    if (TField* camp = FTabel.FindField(Nume)) camp->SetValue(Valoare);
}

void TRandListare::Copiaza(const TDataSet& Sursa, const QString& Nume) const {
    // Split keeps empty parts, so exactly one blank may stand between names: a double or trailing
    // blank would be looked up as a column with an empty name. Each name must exist in both
    // tables.
    for (const QString& nume : Nume.split(u' ')) Scrie(nume, Sursa.FieldByName(nume).Value());
}

void TRandListare::ScrieLinii(const QStringList& Nume, const std::vector<QStringList>& Linii) const {
    // The lines come in row by row but are stored by column. {"1", "600"} and {"2", "800"} become
    // "1\r\n2" in the first column and "600\r\n800" in the second, so the same line of every
    // column belongs together. Each line needs at least as many texts as there are names; without
    // lines, the columns get an empty text.
    for (int coloana = 0; coloana < Nume.size(); ++coloana) {
        QStringList texte;
        for (const QStringList& linie : Linii) texte << linie.at(coloana);
        Scrie(Nume[coloana], texte.join(u"\r\n"_s));
    }
}

QString TRandListare::Tradus(TCategorieTraducereBazaDate Categorie, const QString& Text) const {
    return FNVEng.TradDate()->TraduceBazaDeDate({Categorie}, Text);
}

QString TRandListare::TradusPeLinii(TCategorieTraducereBazaDate Categorie, const QString& Text) const {
    // The last argument has each line looked up by itself. It suits texts that join several
    // catalogue names with line breaks, which as a whole would match no entry.
    return FNVEng.TradDate()->TraduceBazaDeDate({Categorie}, Text, true);
}

QString TRandListare::CuloareTradusa(const TCuloareSimplu& Culoare) const {
    // The colour puts its full name together itself and calls back for the parts, so each part is
    // looked up under the profile colours on its own.
    return Culoare.CuloareCompletaTradusa([this](const QString& parte) { return Tradus(ttCuloriProfile, parte); });
}

QString TRandListare::Numar(double Valoare) const { return FloatInText(Valoare, FNVEng.VarNV()->AFormatSettings); }

// ---- Order and position ----

void TRandListare::ScrieComanda(const TComandaCFU& Comanda) const {
    const TDateOferta& oferta = Comanda.DateOferta();
    // CodDocument and IDUnicOferta carry the same identifier. OrdineCampSup takes its value from
    // the additional offer field chosen in the settings, so what it sorts by changes with that
    // setting and not with this code.
    Scrie({{u"OrdineVizualizareCom"_s, Comanda.FOrdineVizualizareCom},
           {u"OrdineCampSup"_s, oferta.ValoareCampSup(FNVEng.SetariNV()->Rapoarte_cbxCampSupPentruSortare)},
           {u"CodDocument"_s, Comanda.FIDUnicOferta},
           {u"IDUnicOferta"_s, Comanda.FIDUnicOferta},
           {u"IDUnicClient"_s, Comanda.IDUnicClient()},
           {u"NrOferta"_s, oferta.NrOfertaClient},
           {u"CodUnicOferta"_s, oferta.CodUnicOferta},
           {u"CodUnicComanda"_s, Comanda.FCodUnic},
           {u"CodCicluProd"_s, Comanda.FCodCicluProd},
           {u"CodInternComanda"_s, Comanda.CodInternComanda()}});
}

void TRandListare::ScrieImaginea(TObjComanda& Obj) const {
    // The column holds the number that AdaugaObj returns, as text, and not a picture. The call
    // also registers the position with the report definitions, so it has an effect beyond this
    // row.
    Scrie(u"Imagine"_s, QString::number(FNVEng.DefRapoarte()->AdaugaObj(&Obj)));
}

void TRandListare::ScrieObservatii(TObjComanda& Obj) const {
    // A null pointer here means a window. The cast further down is by reference, so an object that
    // is neither a panel nor a window throws instead of leaving columns out.
    const auto* panou = dynamic_cast<TPanou*>(&Obj);
    // The columns are ObiectObs, ObiectObs2 and so on up to ObiectObs5. For a panel, each one also
    // takes in the remarks of its windows.
    for (int nr = 1; nr <= 5; ++nr)
        Scrie(u"ObiectObs"_s + SufixObservatie(nr),
              panou ? panou->ObservatiiInclusivFer(nr) : Obj.ObservatiiNr(nr).trimmed());
    Scrie(u"OptiuniSelFerUsa"_s,
          panou ? panou->OptiuniSel() : dynamic_cast<TFereastraUsa&>(Obj).FOptiuniSel.Text().trimmed());
    Scrie(u"OptiuniSelComplet"_s, CaFereastraSauPanou(Obj, [](auto& obj) { return obj.OptiuniSelComplet(); }));
}

void TRandListare::ScrieCulorileAplicate(const TCuloareSimplu& Culoare) const {
    Scrie({{u"CulAplInt"_s, Tradus(ttCuloriProfile, Culoare.AplInt)},
           {u"CulAplExt"_s, Tradus(ttCuloriProfile, Culoare.AplExt)},
           {u"CulAplFlt"_s, Tradus(ttCuloriProfile, Culoare.AplFlt)}});
}

void TRandListare::ScrieTermopanul(TObjComanda& Obj) const {
    // The name is kept untranslated because it is also the key for finding the supplier below;
    // only the written copy is translated.
    const QString denumire = CaFereastraSauPanou(Obj, [](auto& obj) { return obj.DenTermopan(); });
    Scrie(u"DenTermopan"_s, Tradus(ttTermopan, denumire));
    TDataSet& tipuri = FNVEng.TabConsDeb()->cdsTipuriUmplutura;
    // The supplier is read from the record that Locate has just moved to. When the table is closed
    // or does not know the name, the column stays Null.
    if (tipuri.Active() && tipuri.Locate(u"Denumire"_s, denumire))
        Scrie(u"FurnizorTermopan"_s, CitesteCampText(tipuri, u"Furnizor"_s));
}

// ---- Hardware and profiles ----

void TRandListare::ScrieFeroneria(TObjComanda& Obj) const {
    TBazaDateCDS* catalog = FNVEng.TabConsDeb();
    // The series has to be set before either branch, because the descriptions and optional items
    // are then taken from this same catalogue. Without it they would be looked up in whatever
    // series the previous position left there.
    catalog->SeteazaSerie(Obj.FSerieProfile, {tabListaSeturi});
    const TFunctiiNV& functii = *FNVEng.FunctiiNV();
    // The panel branch returns here. The window branch below must fill the same four columns, or
    // rows of the two kinds would differ.
    if (auto* panou = dynamic_cast<TPanou*>(&Obj))
        return Scrie({{u"SetFeronerie"_s, functii.MarcaPlusCuloareFeroneriePanou(*panou)},
                      {u"DenSetFeronerie"_s, functii.DenFeroneriePanou(*panou)},
                      {u"DescriereSetFeronerie"_s, functii.DescriereFeroneriePanou(*panou, catalog->cdsListaSeturi)},
                      {u"OptionaleFeronerie"_s, functii.OptionaleFeroneriePanou(*panou, catalog)}});
    auto& fer = dynamic_cast<TFereastraUsa&>(Obj);
    Scrie({{u"SetFeronerie"_s, functii.MarcaPlusCuloareFeronerieFereastra(fer)},
           {u"DenSetFeronerie"_s, functii.DenFeronerieFereastra(fer)},
           {u"DescriereSetFeronerie"_s, functii.DescriereFeronerieFereastra(fer, catalog->cdsListaSeturi)},
           {u"OptionaleFeronerie"_s, functii.OptionaleFeronerieFereastra(fer, catalog)}});
}

void TRandListare::ScrieBalamalele(TObjComanda& Obj) const {
    TListeCodDenCant balamale =
        CaFereastraSauPanou(Obj, [](auto& obj) { return obj.CreazaLista_CodDenCant_BalamaleUsa(); });
    // The names are translated in the list, before they are joined. Once joined with commas, the
    // text would no longer match single entries of the catalogue.
    FNVEng.TradDate()->TraduceBazaDeDate({ttDenArtFeronerie}, balamale.Den);
    Scrie({{u"CodBalamaUsa"_s, UnesteListaCuVirguleSiElibereaza(balamale.Cod)},
           {u"DenBalamaUsa"_s, UnesteListaCuVirguleSiElibereaza(balamale.Den)},
           {u"CantitateBalamaUsa"_s, UnesteListaCuVirguleSiElibereaza(balamale.Cant)}});
}

namespace {

// A column that takes a text of the position.
struct TColoanaText {
    QString Nume{}; // empty: the table has no such column
    // Codes keep this default category. They pass through the same translation call as the names,
    // so ScrieProfilele needs no separate path for them.
    TCategorieTraducereBazaDate Categorie = ttNu;
    bool PeLinii = false, LaVirgula = false; // what is translated by itself
};

// Sets translation line by line and leaves LaVirgula off. A column that also needs its
// comma-separated parts translated is spelled out in full, as CuloareSpros is for the offer.
TColoanaText PeLinii(const QString& nume, TCategorieTraducereBazaDate categorie = ttTabelProfile) {
    return {nume, categorie, true};
}

// Ties one text of the position to its column in each kind of listing. The text is a pointer to a
// method, so ScrieProfilele can run through the table without a branch for each column.
struct TTextPozitie {
    QString (TObjComanda::*Text)();
    // The order of these two members matters: when an entry gives no second column, InListaFerUsi
    // is initialised as a copy of InOferta. An explicit {} is different, as it leaves the name
    // empty and so drops the column.
    TColoanaText InOferta, InListaFerUsi = InOferta;
};

// One column may be fed by different texts. DenToc takes DenumireTocCuPozitii in the offer, but
// DenumireToc in the window list, where the first entry is switched off by its {}. Keep such pairs
// in step, or one text would overwrite the other.
const TTextPozitie TextelePozitiei[] = {
    {&TObjComanda::CodToc, {u"CodToc"_s}},
    {&TObjComanda::DenumireTocCuPozitii, {u"DenToc"_s}, {}},
    {&TObjComanda::DenumireToc, {u"DenTocSimplu"_s}, {u"DenToc"_s, ttTabelProfile}},
    {&TObjComanda::CodCulAplIntToc, {u"CodCulAplIntToc"_s}},
    {&TObjComanda::CodCulAplExtToc, {u"CodCulAplExtToc"_s}},
    {&TObjComanda::CodCercevea, {u"CodCcv"_s}},
    {&TObjComanda::DenumireCercevea, PeLinii(u"DenCcv"_s), {u"DenCcv"_s, ttTabelProfile}},
    {&TObjComanda::CodBandou, {u"CodBandou"_s}},
    {&TObjComanda::DenumireBandou, PeLinii(u"DenBandou"_s), {u"DenBandou"_s, ttTabelProfile}},
    {&TObjComanda::CodPrag, {u"CodPrag"_s}},
    {&TObjComanda::DenumirePrag, PeLinii(u"DenPrag"_s), {u"DenPrag"_s, ttTabelProfile}},
    {&TObjComanda::CodStulp, {u"CodStulp"_s}},
    {&TObjComanda::DenumireStulp, PeLinii(u"DenStulp"_s), {u"DenStulp"_s, ttTabelProfile}},
    {&TObjComanda::CodSpros, {u"CodSpros"_s}},
    {&TObjComanda::DenumireSpros, PeLinii(u"DenSpros"_s, ttDenSprosuri)},
    {&TObjComanda::CuloareSpros,
     {u"CuloareSpros"_s, ttCuloriSprosuri, true, true},
     PeLinii(u"CuloareSpros"_s, ttCuloriSprosuri)},
    {&TObjComanda::CodLacrimar, {u"CodLacrimar"_s}},
    {&TObjComanda::DenumireLacrimar, PeLinii(u"DenLacrimar"_s), PeLinii(u"DenLacrimar"_s, ttDenSprosuri)},
    {&TObjComanda::CodBaghetaDinConsum, {u"CodBaghetaDinConsum"_s}, {u"CodBagheta"_s}},
    {&TObjComanda::DenBaghetaDinConsum, PeLinii(u"DenBaghetaDinConsum"_s), PeLinii(u"DenBagheta"_s)},
    {&TObjComanda::CodPrSupBaghetaDinConsum, {u"CodPrSupBaghetaDinConsum"_s}, {u"CodPrSupBagheta"_s}},
    {&TObjComanda::DenPrSupBaghetaDinConsum, PeLinii(u"DenPrSupBaghetaDinConsum"_s), PeLinii(u"DenPrSupBagheta"_s)},
    {&TObjComanda::CodGarnituraGeamDinConsum, {u"CodGarnituraGeamDinConsum"_s}, {u"CodGarnituraGeam"_s}},
};

} // namespace

void TRandListare::ScrieProfilele(TObjComanda& Obj, TFelListare Fel) const {
    for (const TTextPozitie& text : TextelePozitiei) {
        const TColoanaText& coloana = Fel == TFelListare::Oferta ? text.InOferta : text.InListaFerUsi;
        // The name is tested first, so a text without a column in this listing is not even
        // computed.
        if (!coloana.Nume.isEmpty())
            Scrie(coloana.Nume, FNVEng.TradDate()->TraduceBazaDeDate({coloana.Categorie}, (Obj.*text.Text)(),
                                                                     coloana.PeLinii, coloana.LaVirgula));
    }
    // The short names are endings of column names: "Toc" leads to CodOtelToc and DenOtelToc. Codes
    // are written as they are, names translated line by line.
    const std::pair<QString, TCodDen> oteluri[] = {
        {u"Toc"_s, Obj.CodDenOtelToc()}, {u"Ccv"_s, Obj.CodDenOtelCercevea()}, {u"Bnd"_s, Obj.CodDenOtelBandou()}};
    for (const auto& [profil, otel] : oteluri)
        Scrie({{u"CodOtel"_s + profil, otel.Cod}, {u"DenOtel"_s + profil, TradusPeLinii(ttTabelProfile, otel.Den)}});
}

void TRandListare::ScrieBuzele(TFereastraUsa* Fer) const {
    constexpr double BuzaDeBaza = -10000;
    const auto buza = [&](TPozitieProfilSDSJ latura) {
        // The profile is null without a window, or when the frame has none on that side. Both
        // cases must be ruled out before BuzaModificata, which takes a reference. A lip of 25 over
        // a base of 20 is written as 25, and one of 20 as -10000.
        const TProfil* profil = Fer ? Fer->Toc()->PProfilLatura(latura) : nullptr;
        return profil && BuzaModificata(*profil) ? profil->C_Buza : BuzaDeBaza;
    };
    Scrie({{u"C_BuzaSt"_s, buza(ppSt)},
           {u"C_BuzaDr"_s, buza(ppDr)},
           {u"C_BuzaSus"_s, buza(ppSus)},
           {u"C_BuzaJos"_s, buza(ppJos)}});
}

// ---- Measures ----

namespace {

// Returns whether a listing leaves out what the position does not include in the order. Only assembly sheets do. When
// the order hides its positions, they are listed for the sake of their accessories, and whole.
bool DoarCeEsteInclus(const TObjComanda& obj, TFelListare fel) {
    return fel == TFelListare::FisaMontaj && !ComandaLui(obj).FAscundeFerUsi;
}

} // namespace

void TRandListare::ScrieSuprafetele(TObjComanda& Obj, int NrBucati, TFelListare Fel) const {
    // Takes the area as a pointer to a method, so that the net and the gross column follow exactly
    // the same rules of deduction.
    const auto suprafata = [&](double (TObjComanda::*aPartii)()) {
        double total = (Obj.*aPartii)();
        if (!DoarCeEsteInclus(Obj, Fel)) return total * NrBucati;
        const auto* panou = dynamic_cast<TPanou*>(&Obj);
        // A window that stands alone counts either whole or not at all; only a panel can be
        // included in part.
        if (!panou) return Obj.InclusInComanda() ? total * NrBucati : 0;
        // The panel's area is reduced by each excluded member times its own count. From 6 m², an
        // excluded window of 1.5 m² present twice leaves 3 m², and two such panels are written as
        // 6 m².
        for (TObjComanda* membru : panou->ListaFerUsi())
            if (!membru->InclusInComanda()) total -= (membru->*aPartii)() * membru->NrBucati();
        // Joints and frame extensions share one switch and are deducted together, by the same
        // amount from the net and the gross area.
        if (!panou->InclusInComandaPrLegAdausTocAcc())
            total -= panou->SuprafataImbinariMP() + panou->SuprafataAdausTocMP();
        // The number of pieces is applied last because the deductions above are those of a single
        // panel.
        return total * NrBucati;
    };
    Scrie({{u"Suprafata"_s, suprafata(&TObjComanda::SuprafataTamplarieMPTotal)},
           {u"SuprafataBruta"_s, suprafata(&TObjComanda::SuprafataTamplarieMPBrutTotal)}});
}

void TRandListare::ScrieDimensiunile(TObjComanda& Obj) const {
    Scrie(
        {{u"Latime"_s, TruncDupaRotunjire(Obj.TotalWidth())}, {u"Inaltime"_s, TruncDupaRotunjire(Obj.TotalHeight())}});
}

void TRandListare::ScrieGreutatea(TObjComanda& Obj, const QString& FiltruGreutate, TFelListare Fel) const {
    const auto* panou = dynamic_cast<TPanou*>(&Obj);
    const bool doarCeEsteInclus = DoarCeEsteInclus(Obj, Fel);
    int elemente = ecPropriu | ecTermopane | ecSprosuri | ecProfileSup;
    // An excluded window is filtered with no kinds of elements instead of being skipped, so both
    // columns are still written. These flags play no part for a panel, which picks its filter
    // below.
    if (doarCeEsteInclus && !Obj.InclusInComanda()) elemente = 0;
    ScrieGreutatea(ComandaLui(Obj),
                   !panou             ? FiltruPozitieSubPozitie(Obj, elemente)
                   : doarCeEsteInclus ? FiltruPanouInclusInComanda(*panou)
                                      : FiltruPozitieSubPozitiiPFLS(Obj),
                   FiltruGreutate);
}

void TRandListare::ScrieGreutatea(TComandaCFU& Comanda, const QString& FiltruElemente,
                                  const QString& FiltruGreutate) const {
    // Weight and supply term come from the same filtered elements of the order's consumption,
    // which must therefore be computed beforehand. The two conditions are joined by AND, so the
    // weight filter can only narrow the choice of elements.
    const TGreutateTermen greutate =
        GreutateKgConsumFiltrat(*Comanda.FConsumElement, CombinaConditiiAND(FiltruElemente, FiltruGreutate));
    Scrie({{u"GreutateKg"_s, greutate.Kg}, {u"TermenAprovizionare"_s, greutate.TermenAprovizionare}});
}

void TRandListare::ScriePerformanta(TObjComanda& Obj, TFelListare Fel) const {
    const auto [uw, termic, fonic, lumina, parametri] = TCalculTransmitanta::Transmitanta(Obj);
    Scrie(u"Transmitanta"_s, uw);
    // The offer gets these columns even when the transmittance is 0; in other listings they stay
    // Null then.
    if (uw > 0 || Fel == TFelListare::Oferta)
        Scrie({{u"Transmitanta_Uf"_s, termic.Uf_mediu},
               {u"Transmitanta_Af"_s, termic.Af},
               {u"Transmitanta_Ug"_s, termic.Ug_mediu},
               {u"Transmitanta_Ag"_s, termic.Ag},
               {u"Transmitanta_PSIg"_s, termic.PSIg_mediu},
               {u"Transmitanta_lg"_s, termic.Lg},
               {u"Transmitanta_Aw"_s, termic.Aw_total}});
    // Solar values are written only when there is a positive result, so a missing calculation
    // shows as Null and not as 0. The groups for the total factor and Term_Rw follow the same
    // rule.
    if (termic.Sw_FactorSolar > 0)
        Scrie({{u"FactorSolar_Sf"_s, termic.Sf_mediu},
               {u"FactorSolar_Sg"_s, termic.Sg_mediu},
               {u"FactorSolar_Sw"_s, termic.Sw_FactorSolar},
               {u"FactorSolar_alfa"_s, termic.alfa_FactorAbsorbtieExt}});
    if (termic.g_FactorSolarTotal > 0)
        Scrie({{u"g_FactorSolarTotal"_s, termic.g_FactorSolarTotal},
               {u"Acc_alfa_FactorAbsorbtieExt"_s, termic.Acc_alfa_FactorAbsorbtieExt},
               {u"Acc_rho_FactorReflexieExt"_s, termic.Acc_rho_FactorReflexieExt},
               {u"Acc_tau_FactorTransmisieExt"_s, termic.Acc_tau_FactorTransmisieExt}});

    // Rw 34 with C -1 and Ctr -4 is written as "34(-1;-4)". Below 1 there is no rating, and the
    // text is empty.
    Scrie(u"IzolareFonica"_s, fonic.Rw < 1 ? QString() : u"%1(%2;%3)"_s.arg(fonic.Rw).arg(fonic.C).arg(fonic.Ctr));
    if (fonic.Term_Rw > 0)
        Scrie({{u"IzolareFonicaTerm_Rw"_s, fonic.Term_Rw},
               {u"IzolareFonicaTerm_C"_s, fonic.Term_C},
               {u"IzolareFonicaTerm_Ctr"_s, fonic.Term_Ctr}});
    Scrie({{u"TransLuminoasa"_s, double(lumina.TransLuminoasa)},
           {u"PermLaEnergTotala"_s, double(lumina.PermLaEnergTotala)}});

    const bool peBucati = dynamic_cast<TPanou*>(&Obj); // a panel's texts join those of its members
    const auto tradus = [&](const QString& text) {
        return FNVEng.TradDate()->TraduceBazaDeDate({ttParamPerformanta}, text, peBucati, peBucati);
    };
    // The columns are numbered from 0, and Scrie throws for one that is missing. A table that
    // takes these values needs a column for each parameter in P.
    for (int i = 0; i < int(parametri.P.size()); ++i)
        Scrie(u"ParamPerformanta"_s + QString::number(i), tradus(parametri.P_AsString(i)));
    Scrie(u"Tipologie"_s, tradus(parametri.Tipologie_AsString()));
}

// ---- Glass and rebates ----

void TRandListare::CompleteazaGeamSiFalt(TObjComanda& Obj, TFelListare Fel) const {
    // Governs both the numbering of fillings and the translation of glass names; the assembly
    // sheet goes with the offer here.
    const bool caInOferta = Fel != TFelListare::ListaFerUsi;
    const TNVTrsStringsV2& rs = *FNVEng.RS();
    std::vector<QStringList> geamuri, falturi;
    for (TFereastraUsa* fer : FerestrelePozitiei(Obj)) {
        if (DoarCeEsteInclus(Obj, Fel) && !fer->InclusInComanda()) continue;
        for (TOchi* ochi : fer->OchiuriCuGeamSort()) {
            const TKSPointD geam = DimensiuniGeam(*ochi);
            // The eight texts must stay in the order of the column names passed to ScrieLinii
            // below. An asterisk before the number marks glass that is not rectangular, and the
            // quantity is that of the window.
            geamuri.push_back(
                {(ochi->EsteDreptunghi() ? QString() : u"* "_s) + fer->NrUmpluturaStr(ochi, caInOferta),
                 QString::number(RotunjesteLaIntreg(geam.X)), u"x"_s, QString::number(RotunjesteLaIntreg(geam.Y)),
                 caInOferta ? Tradus(ttTermopan, ochi->DenTermopan()) : ochi->DenTermopan(),
                 QString::number(fer->NrBucatiTotal()), ochi->FCodBaghetaDinConsum, ochi->FCodGarnituraGeamDinConsum});
        }
        for (TRama* cercevea : fer->CcvSort()) {
            const TDimFalt falt = cercevea->FParinteOchi->CalculeazaDimFalt();
            // The rebate is given by its top width and left height. The empty last text still adds
            // a line to Falt_Cantitate, which keeps that column level with the others.
            falturi.push_back({fer->NrPrimeiUmpluturiStr(cercevea->FOchi.get(), caInOferta, ppSus),
                               QString::number(falt.FFB_Sus), u"x"_s, QString::number(falt.FFH_St),
                               rs.vtpFeronerie_DimDebGen + u'-' + rs.vtpCercevea + u' ' + cercevea->PProfilSus()->Cod,
                               QString()});
        }
    }
    ScrieLinii({u"Geam_NrOchi"_s, u"Geam_Latime"_s, u"Geam_x"_s, u"Geam_Inaltime"_s, u"Geam_Denumire"_s,
                u"Geam_Cantitate"_s, u"Geam_CodBagheta"_s, u"Geam_CodGarnituraGeam"_s},
               geamuri);
    // One column stands for the whole group: a table that has Falt_NrOchi must have the other five
    // too, or ScrieLinii throws.
    if (FTabel.FindField(u"Falt_NrOchi"_s))
        ScrieLinii({u"Falt_NrOchi"_s, u"Falt_Latime"_s, u"Falt_x"_s, u"Falt_Inaltime"_s, u"Falt_Denumire"_s,
                    u"Falt_Cantitate"_s},
                   falturi);
}
