// The offer: a row for each listed position with all that an offer may print of it, its accessories, and the logo.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/FiltreConsum.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/window/Parcurgere.h"
#include "design/model/window/ReguliPozitie.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/builder/AccesoriiListare.h"
#include "design/reports/builder/CreareTabeleListare.h"
#include "design/reports/builder/DialoguriListare.h"
#include "design/reports/builder/RandListare.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Formate.h"

namespace {

// An order that hides its positions, or lists one group of accessories, shows the positions that have accessories.
bool ApareInOferta(TObjComanda& obj, const TComandaCFU& comanda) {
    // In these two cases only the accessories decide. ExclusLaListare() is not asked, so a
    // position excluded from listing still gets a row when it has accessories to list.
    if (comanda.EsteInclusDoarOGrupaDeAcc() || comanda.FAscundeFerUsi) return obj.AreAccesoriiIncluseLaListare();
    return !obj.ExclusLaListare();
}

// ---- What windows and panels write alike ----

void ScrieIdentitatea(const TRandListare& rand, TObjComanda& obj) {
    // RO_Obiect keeps the type as stored, while ScrieDupaFel writes the translated one to Obiect.
    // PozObiect and PozitieBaza receive the same value here.
    rand.Scrie({{u"Produs"_s, NumeProdus(obj)},
                {u"RO_Obiect"_s, obj.FTip},
                {u"PozObiect"_s, obj.Pozitie()},
                {u"PozitieBaza"_s, obj.Pozitie()},
                {u"CodUnicOferta"_s, ComandaLui(obj).DateOferta().CodUnicOferta},
                {u"CodObiect"_s, obj.CodObj()},
                {u"AmplasareObiect"_s, obj.Amplasare()},
                {u"Cantitate"_s, obj.NrBucati()}});
}

void ScrieSeria(const TRandListare& rand, const TObjComanda& obj, TBazaDateCDS& catalog) {
    TDataSet &serii = catalog.cdsSeriiProfile, &imagini = catalog.cdsImaginiSerii;
    // The stored series name is the key for both tables. The Active() tests let the listing go on
    // with a closed table, and then the row simply lacks what that table would add.
    const bool gasita = serii.Active() && serii.Locate(u"Denumire"_s, obj.FSerieProfile);
    const QString deOfertare = gasita ? CitesteCampText(serii, u"DenumireOfertare"_s) : QString();
    // Only the offer name from the catalogue is translated. When the series is not found or has no
    // such name, the stored name is shown as it is.
    QString nume = deOfertare.isEmpty() ? obj.FSerieProfile : rand.Tradus(ttDenumireSerieOf, deOfertare);
    // A subseries other than "Standard" follows the name after two blanks; "Standard" itself is
    // never shown.
    if (obj.FSubSerieProfile != u"Standard") nume += u"  "_s + rand.Tradus(ttSubSerie, obj.FSubSerieProfile);
    rand.Scrie(u"SerieProfile"_s, nume);
    if (imagini.Active() && imagini.Locate(u"Serie"_s, obj.FSerieProfile))
        rand.Scrie(u"ImagineSerie"_s, imagini.FieldByName(u"Imagine"_s).Value());
}

void ScrieCulorile(const TRandListare& rand, const TObjComanda& obj) {
    const TCuloareSimplu& culoare = obj.FCuloare;
    rand.ScrieCulorileAplicate(culoare);
    // The RO_ columns at the end hold the basic and applied colours as stored. Their translations
    // are written here for CulBaza and by ScrieCulorileAplicate for the other three.
    rand.Scrie({{u"Culoare"_s, rand.CuloareTradusa(culoare)},
                {u"CuloareBaza"_s, rand.Tradus(ttCuloriProfile, obj.FCuloareBaza)},
                {u"CuloareInt"_s, rand.Tradus(ttCuloriProfile, obj.FCuloareInt)},
                {u"CuloareExt"_s, rand.Tradus(ttCuloriProfile, obj.FCuloareExt)},
                {u"CuloarePlc"_s, rand.Tradus(ttCuloriPlacare, obj.CuloarePlc())},
                {u"CuloarePlcObs"_s, rand.Tradus(ttCuloriPlacare, obj.CuloarePlcObs())},
                {u"DenCuloare"_s, rand.Tradus(ttDenCuloare, obj.FDenCuloare)},
                {u"DenCuloarePlc"_s, rand.Tradus(ttDenCuloarePlc, obj.FDenCuloarePlc)},
                {u"CulBaza"_s, rand.Tradus(ttCuloriProfile, culoare.Baza)},
                {u"RO_CulBaza"_s, culoare.Baza},
                {u"RO_CulAplInt"_s, culoare.AplInt},
                {u"RO_CulAplExt"_s, culoare.AplExt},
                {u"RO_CulAplFlt"_s, culoare.AplFlt}});
}

// TPozitie: a window or a panel.
template <class TPozitie>
void ScrieDescrierea(const TRandListare& rand, TPozitie& obj) {
    // Windows and panels are served by the same source text, so each getter used here must exist
    // in both classes under the same name. Texts that may hold several names, such as handles or
    // glass units, are translated line by line, and single choices such as the type of mounting as
    // a whole.
    rand.Scrie({{u"OptiuniSelComplet"_s, obj.OptiuniSelComplet()},
                {u"ReportsMsg"_s, obj.ReportsMsgComplet()},
                {u"MsgErr"_s, obj.MsgErrComplet()},
                {u"MsgErrRezistenta"_s, obj.MsgErrRezistentaComplet()},
                {u"CuloareTocSus"_s, rand.CuloareTradusa(CuloareSimpluDinProfil(obj.ProfilToc()))},
                {u"CuloareCcvSus"_s, rand.CuloareTradusa(CuloareSimpluDinProfil(obj.ProfilCcv()))},
                {u"ListaCodTermopanVirgula"_s, obj.ListaCodTermopanVirgula()},
                {u"ListaDenTermopan"_s, rand.TradusPeLinii(ttTermopan, obj.ListaDenTermopan())},
                {u"DenMontaj"_s, rand.Tradus(ttMontaj, obj.TipMontaj())},
                {u"DenMontaj_Dibluri"_s, rand.Tradus(ttMontaj, obj.TipMontaj_Dibluri())},
                {u"DenManer"_s, rand.TradusPeLinii(ttDenArtFeronerie, obj.DenumireManer())},
                {u"CoteManerDeJos"_s, obj.CoteManerDeJos()},
                {u"CoteManerFalt"_s, obj.CoteManerFalt()},
                {u"ArticoleFeronerie"_s, rand.TradusPeLinii(ttDenArtFeronerie, obj.ArticoleFeronerieAfisatePeOferta())},
                {u"Fero_Desc"_s, obj.Fero_Desc(true)},
                {u"LatimeGolTrecere"_s, TruncDupaRotunjire(obj.LatimeGolTrecere())},
                {u"LatimeGolTrecereActiv"_s, TruncDupaRotunjire(obj.LatimeGolTrecereActiv())},
                {u"InaltimeGolTrecere"_s, TruncDupaRotunjire(obj.InaltimeGolTrecere())},
                {u"TipImbColt"_s, rand.FNVEng.FunctiiNV()->TipImbColtCaText(obj.TipImbColt())},
                {u"AreSusJosStDrClare"_s, Bifa(obj.AreSusJosStDrClare())},
                {u"DeschidereExterior"_s, Bifa(obj.AreDeschidereExtInToc())}});
}

// Of a panel: its first member's. Fer is null when it has none.
void ScrieDinPrimaFereastra(const TRandListare& rand, TFereastraUsa* fer) {
    // Called with null as well: the lip columns then get their marker for an unchanged lip, while
    // the three columns below stay Null.
    rand.ScrieBuzele(fer);
    if (fer)
        rand.Scrie({{u"CuloareFixaFeronerie"_s, fer->PrimaCuloareFixaFeronerie()},
                    {u"Sertar_v2_FerUsa"_s, fer->FSertarV2FerUsa},
                    {u"Carucior_v2_FerUsa"_s, fer->FCaruciorV2FerUsa}});
}

// ---- What they write differently ----

// Returns "2(25), 4(30)": the numbers of the frame's sides whose lip was changed, with the lips.
QString LaturiCuBuzaModificata(TFereastraUsa& fer) {
    QStringList laturi;
    // Goes through all sides of the frame and not only the four that ScrieBuzele knows, so frames
    // with more sides are covered. The lip is shown without decimals: 25.4 appears as 25.
    for (const TLatura* latura : Laturile(fer.Toc()->FN()))
        if (BuzaModificata(latura->FProfil))
            laturi << u"%1(%2)"_s.arg(latura->NrLatura()).arg(FormatFloat(u"0"_s, latura->FProfil.C_Buza));
    return laturi.join(u", "_s);
}

// Each entry fills one column from a window or from a panel. The two versions of ScrieDupaFel run
// through the same table, so a new entry reaches both kinds of position, and the offer table must
// have its column.
const struct {
    QString Coloana;
    // A set, since one text may be looked up in more than one category, as for DenTipSG.
    TSet<TCategorieTraducereBazaDate> Categorii;
    // std::function accepts pointers to fields as well as to methods, and the table mixes the two:
    // FTipScurgere is a field, TipSGTocImplicita a method. A plain pointer type could not hold
    // both.
    std::function<QString(const TFereastraUsa&)> LaFereastra;
    QString (TPanou::*LaPanou)() const; // a line for each value of its members
} TipuriDeGarnituri[] = {
    {u"TipScurgere"_s, {ttTipScurgere}, &TFereastraUsa::FTipScurgere, &TPanou::TipScurgere_FerUsi},
    {u"TipSGToc"_s, {ttTipSipciTermopan}, &TFereastraUsa::TipSGTocImplicita, &TPanou::TipSGTocImplicita_FerUsi},
    {u"TipSGCcv"_s, {ttTipSipciTermopan}, &TFereastraUsa::TipSGCcvImplicita, &TPanou::TipSGCcvImplicita_FerUsi},
    {u"DenTipSG"_s, {ttTipSipciTermopan, ttDenTipSG}, &TFereastraUsa::DenTipSG, &TPanou::DenTipSG_FerUsi},
    {u"DenTipGarnituriBataie"_s,
     {ttDenTipGarnituriBataie},
     &TFereastraUsa::FDenTipGarnituriBataie,
     &TPanou::DenTipGarnituriBataie_FerUsi},
    {u"DenTipGarnituriBataieInt"_s,
     {ttDenTipGarnituriBataie},
     &TFereastraUsa::FDenTipGarnituriBataieInt,
     &TPanou::DenTipGarnituriBataieInt_FerUsi},
    {u"DenTipGarnituriBataieExt"_s,
     {ttDenTipGarnituriBataie},
     &TFereastraUsa::FDenTipGarnituriBataieExt,
     &TPanou::DenTipGarnituriBataieExt_FerUsi},
    {u"DenTipGarnituriBataieFlt"_s,
     {ttDenTipGarnituriBataie},
     &TFereastraUsa::FDenTipGarnituriBataieFlt,
     &TPanou::DenTipGarnituriBataieFlt_FerUsi},
};

void ScrieDupaFel(const TRandListare& rand, TFereastraUsa& fer) {
    const bool dupaCod = ComandaLui(fer).swSeFolosesteCodifElemente();
    // Where the order uses codes, the code takes the place of the translated type. Every column
    // written in this block must also be written by the panel's version below.
    rand.Scrie({{u"Obiect"_s, dupaCod ? fer.CodObj() : rand.FNVEng.RS()->TraduceTipFerUsaDinRO(fer.FTip)},
                {u"OptiuniSelFerUsa"_s, fer.FOptiuniSel.Text()},
                {u"SerieProfileNetradusa"_s, fer.FSerieProfile},
                {u"SubSerieProfileNetradusa"_s, fer.FSubSerieProfile},
                {u"CantitateFerUsi"_s, fer.NrBucati()},
                {u"C_BuzaX"_s, LaturiCuBuzaModificata(fer)}});
    for (int nr = 1; nr <= 5; ++nr) rand.Scrie(u"Obs"_s + SufixObservatie(nr), fer.ObservatiiNr(nr));
    // A window has a single value for each type, so the text is translated whole, unlike a
    // panel's.
    for (const auto& tip : TipuriDeGarnituri)
        rand.Scrie(tip.Coloana, rand.FNVEng.TradDate()->TraduceBazaDeDate(tip.Categorii, tip.LaFereastra(fer)));
    ScrieDinPrimaFereastra(rand, &fer);
}

void ScrieDupaFel(const TRandListare& rand, TPanou& panou) {
    QStringList buze;
    // Only members with a changed lip add a line, made of the window's short code, a colon and its
    // sides, as in "2(25), 4(30)". If no member has one, the column gets an empty text.
    for (TFereastraUsa* fer : panou.ListaFerUsi())
        if (const QString laturi = LaturiCuBuzaModificata(*fer); !laturi.isEmpty())
            buze << rand.FNVEng.FunctiiNV()->CodificareScurtaFerUsa(*fer) + u": "_s + laturi;
    // Series and subseries come from the panel's methods for its members, and the quantity counts
    // its windows and doors, not the panels.
    rand.Scrie({{u"Obiect"_s, rand.FNVEng.RS()->toPanou},
                {u"OptiuniSelFerUsa"_s, panou.OptiuniSel()},
                {u"SerieProfileNetradusa"_s, panou.SerieProfileFU()},
                {u"SubSerieProfileNetradusa"_s, panou.SubSerieProfileFU()},
                {u"CantitateFerUsi"_s, panou.NrTotalFerestreUsi()},
                {u"C_BuzaX"_s, buze.join(u"\r\n"_s)}});
    for (int nr = 1; nr <= 5; ++nr) rand.Scrie(u"Obs"_s + SufixObservatie(nr), panou.ObservatiiInclusivFer(nr));
    // A panel without members has no values to collect, so these columns stay Null. Otherwise the
    // texts hold a line for each value, which is why the translation is told to go line by line.
    if (panou.NrFerestreUsi() > 0)
        for (const auto& tip : TipuriDeGarnituri)
            rand.Scrie(tip.Coloana,
                       rand.FNVEng.TradDate()->TraduceBazaDeDate(tip.Categorii, (panou.*tip.LaPanou)(), true));
    ScrieDinPrimaFereastra(rand, panou.FereastraUsa(0));
}

// ---- Prices ----

// A price fixed by hand wins over the computed one.
double ValoareaInOferta(const TVariabila& variabila, const TObjComanda& obj) {
    // Only the prices of the joinery and of the mounting can be fixed by hand. Any other variable
    // gets an invalid QVariant here and so keeps its computed value.
    const QVariant fixat = variabila.Den == u"PretTamplarie" ? obj.PretTamplarieFixat()
                           : variabila.Den == u"PretMontaj"  ? obj.PretMontajFixat()
                                                             : QVariant();
    // Validity decides, not the amount: a price fixed at 0 is valid and replaces a computed 350.
    return fixat.isValid() ? fixat.toDouble() : variabila.Val;
}

// "Var_": of the whole position. "ObjVar_": of a panel without its members.
void CompleteazaVariabileOfertare(const TRandListare& rand, const TObjComanda& obj) {
    const auto* panou = dynamic_cast<const TPanou*>(&obj);
    for (const TVariabila& variabila : obj.VariabileAdausuri()) {
        // The list also holds entries that are not variables, and these get no columns.
        if (!variabila.EsteVariabila) continue;
        const double valoare = ValoareaInOferta(variabila, obj);
        // The column names are built from the variable's name, and Scrie throws when one is
        // missing. The offer table must therefore have been created with Var_ and Den_ columns for
        // all variables of the order's positions.
        rand.Scrie({{u"Var_"_s + variabila.Den, valoare}, {u"Den_"_s + variabila.Den, variabila.DenLung}});
        // A window has no members to leave out, so its own value equals that of the whole
        // position, including a price fixed by hand.
        if (!panou) rand.Scrie(u"ObjVar_"_s + variabila.Den, valoare);
    }
    if (!panou) return;
    // The panel's own values are the computed ones; fixed prices apply to the whole position only.
    // A variable without a column is passed over here, where the loop above would throw.
    for (const TVariabila& variabila : panou->VariabileAdausuriFaraFer())
        if (variabila.EsteVariabila) rand.ScrieDacaExista(u"ObjVar_"_s + variabila.Den, variabila.Val);
}

void ScriePozitia(const TRandListare& rand, TObjComanda& obj, TBazaDateCDS& catalog, const QString& filtruGreutate) {
    // The row must already be in edit mode, and it is left unposted for the caller to add prices.
    // Weights are read from the order's consumption, which must be up to date by now.
    ScrieIdentitatea(rand, obj);
    ScrieSeria(rand, obj, catalog);
    ScrieCulorile(rand, obj);
    rand.ScrieTermopanul(obj);
    rand.ScrieFeroneria(obj);
    rand.ScrieBalamalele(obj);
    rand.ScrieProfilele(obj, TFelListare::Oferta);
    // The lambda is compiled once for windows and once for panels, so the right version of
    // ScrieDupaFel is chosen by the type of the argument.
    CaFereastraSauPanou(obj, [&](auto& pozitie) {
        ScrieDescrierea(rand, pozitie);
        ScrieDupaFel(rand, pozitie);
    });
    rand.ScriePerformanta(obj, TFelListare::Oferta);
    rand.ScrieDimensiunile(obj);
    // The areas are written for all pieces of the position, whereas the dimensions above are those
    // of one.
    rand.ScrieSuprafetele(obj, obj.NrBucati());
    rand.ScrieGreutatea(obj, filtruGreutate);
    rand.ScrieImaginea(obj);
    rand.CompleteazaGeamSiFalt(obj);
}

} // namespace

TRezultatListare TCreareTableleListare::CreazaTabelOfertare(TComandaCFU* Comanda, double Dubiu, bool TablouTamplarie,
                                                            const TOptiuniListare& Optiuni) {
    // Without an order, nothing is calculated and no table is touched.
    if (!Comanda) return {mrAbort};
    // Must run before the rows are written, because ScrieGreutatea sums the elements of this
    // consumption.
    FConsum->CalculatieConsum(*Comanda, Dubiu, true);
    // Cutting is computed only when at least one of the three kinds of additional profiles is to
    // be listed. It has to come before the row loop, since the list of drawn positions is cleared
    // at its end and ScrieImaginea registers them anew for each row.
    if (Optiuni.swProfileSuplimentare || Optiuni.swProfileLacrimar || Optiuni.swProfileImbinare) {
        CalculeazaDebitarea({Comanda}, tgddOfertare);
        CompleteazaTabelFisaMontajImb(Optiuni, true);
        FDateList->cdsDimDebGen.EmptyDataSet();
        FNVEng->DefRapoarte()->FListaObj.clear(); // the pieces were numbered by them
    }

    TKSClientDataSet& oferta = FDateList->cdsOfertare;
    CreeazaTabelOfertaListare(*Comanda, oferta);
    // Both tables are prepared by the same method but filled differently: the first inside the
    // loop with the accessories of each position, the second after it with those of the order
    // itself.
    CompleteazaTabelAccesoriiProdus({Comanda}, FDateList->cdsAccesoriiProdus);
    CompleteazaTabelAccesoriiProdus({Comanda}, FDateList->cdsAccesoriiOferta);
    // ScrieTermopanul writes the supplier only while the table of filling types is active.
    FTabConsDeb->RedeschideTabele(false, {tabTipuriUmplutura, tabAccesorii});
    // The weight filter is fetched once and kept here, so positions and accessories are weighed by
    // the same rule.
    const TListareAccesorii accesorii{.FaraPreturi = TablouTamplarie,
                                      .IncludeExcluseDinComanda = Optiuni.swIncludeAccExcluseDinCom,
                                      .FiltruGreutate = FiltruGreutate()};

    // One writer serves all rows: it holds a reference to the table and writes to whichever record
    // is being edited.
    const TRandListare rand(oferta, *FNVEng);
    for (TObjComanda* obj : Comanda->ListaObjComanda()) {
        if (!ApareInOferta(*obj, *Comanda)) continue;
        oferta.Append();
        ScriePozitia(rand, *obj, *FTab, accesorii.FiltruGreutate);
        // Prices are left out of a joinery table, and also when the order hides its positions. In
        // that case the row stands for its accessories, and the price columns stay Null.
        if (!TablouTamplarie && !Comanda->FAscundeFerUsi) CompleteazaVariabileOfertare(rand, *obj);
        oferta.Post();
        // Accessories go to a table of their own, under the same name that the position's row
        // carries in Produs.
        AdaugaAccesoriiInTabel(FDateList->cdsAccesoriiProdus, AccesoriilePozitiei(*obj), NumeProdus(*obj), accesorii);
    }
    AdaugaAccesoriiInTabel(FDateList->cdsAccesoriiOferta, *Comanda->FAccesorii, FNVEng->RS()->toAccesorii, accesorii);
    // The logo is asked for last, when all tables are filled. A cancelled dialog therefore shows
    // only in the returned result, which the caller has to check.
    return AlegeSiglaOfertei();
}

TRezultatListare TCreareTableleListare::AlegeSiglaOfertei() {
    TSetariNV& setari = *FNVEng->SetariNV();
    TDataSet& sigle = FNVEng->DateLoc()->uqLogo;
    sigle.Open();
    const auto& cereDialogul = FNVEng->VarDefO()->GetFormSelectLogo;
    // The user is asked only when there are at least two logos and a dialog has been registered.
    // Otherwise the pointer is null, and the setting alone says whether the logo is printed.
    const auto dialog = sigle.RecordCount() >= 2 && cereDialogul ? cereDialogul() : nullptr;
    if (!dialog) return {mrOk, setari.ListareOferta_ListeazaLogo};

    TModalResult rezultat = mrOk;
    dialog->Pregateste();
    // The first case that applies wins: a dialog that must be shown, a logo preselected by name,
    // the default from the settings, and finally the dialog after all. A negative default means
    // none, while 0 is a usable number. The two silent choices leave the result at mrOk.
    if (dialog->TrebuieAfisat())
        rezultat = dialog->ShowModal();
    else if (const QString nume = dialog->SiglaPreselectata(); !nume.isEmpty())
        dialog->SelecteazaSiglaDupaNume(nume);
    else if (setari.ListareOferta_SiglaImplicita >= 0)
        dialog->SelecteazaSiglaDupaNr(setari.ListareOferta_SiglaImplicita);
    else
        rezultat = dialog->ShowModal();

    // The choice is read from the dialog in every case, because the silent branches also make
    // their selection in it.
    const TRezultatListare alegere{rezultat, dialog->AfiseazaSigla(), dialog->NrUnicSigla()};
    if (dialog->DevineImplicita()) {
        // The saved number lets later offers take the default branch above without asking, unless
        // the dialog must be shown or a logo is preselected by name.
        setari.ListareOferta_SiglaImplicita = alegere.NrUnicSigla;
        setari.SalveazaSetariLocale();
    }
    return alegere;
}
