// The properties of the order.
#include "design/editing/properties/ProprietatiOferta.h"

#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/StringTree.h"
#include "KSComponents/text/Texte.h"
#include "design/editing/properties/Schimbare.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/TabeleOptionale.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/editing/changes/PreluareFereastra.h"
#include "design/editing/changes/SchimbareCuloare.h"
#include "design/editing/creation/AlegeriCatalog.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/editing/properties/Proprietati.h"
#include "design/editing/series/SchimbareSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/runner/Listare.h"
#include "platform/base/Check.h"
#include "platform/base/Formate.h"

#include <QScopeGuard>
#include <map>

namespace {

// Numbers of user rights, as PoateAproba passes them to IsUserRigthTrue. The first is needed to
// approve or withdraw; the second exempts the user from the age limit on windows.
constexpr int DreptAprobareTehnica = 5, DreptFerestreVechi = 34;
// Column names that are used both in queries and in reading the rows they return, so the two must
// stay the same.
const QString AprobatTehnic = u"AprobatTehnic"_s, CampCP = u"CP_Cod"_s;

// The text is the source and the flag is worked out from it by the order's own library. Setting
// them together keeps one from contradicting the other.
void PreiaAprobarea(TComandaCFU& comanda, const QString& text) {
    comanda.Stocat().FDateOferta.TextAprobataT = text;
    comanda.Stocat().FDateOferta.EsteAprobataT = comanda.FFunctiiNV->EsteAprobatTehnic(text);
}

} // namespace

// The getters and setters that come through here need an order to be set. SetOferta accepts null,
// so a caller that isn't sure asks OfertaValida first.
TComandaCFU& TProprietatiOferta::Comanda() const {
    NV_CHECK(FOferta);
    return *FOferta;
}

// Null only detaches the order. The tables and codes are filled again when the next order is set.
void TProprietatiOferta::SetOferta(TComandaCFU* v) {
    FOferta = v;
    if (!v) return;
    TBazaDateCDS& catalog = FPropParinte.Catalog(v->FSerieProfile);
    CloneazaTabel(FcdsCulori, catalog.cdsCulori);
    CloneazaTabel(FcdsCuloriPlc, catalog.cdsCuloriPlc);
    // Cleared before the read, because without a server connection there is no read, and a missing
    // table leaves a code unset. Otherwise the codes of the previous order would show for this
    // one.
    FDZ_Cod = FCP_Cod = QString();
    if (FPropParinte.FNVEng.ConectatLaServerSQL()) CitesteDinBazaDeDate();
}

// A firm order has a production centre of its own; all else is its offer's.
void TProprietatiOferta::CitesteDinBazaDeDate() {
    TDateLoc& dateLoc = *FPropParinte.FNVEng.DateLoc();
    TSqlQuery rand(&dateLoc.ucDL);
    // The offers table depends on the date kept in the order, so it may not exist. The approval,
    // the depot and an offer's centre are then left as they are.
    if (const QString oferte = TDateLoc::NumeTabelOferte(FOferta->FDataTabelOferta); dateLoc.TableExists(oferte)) {
        rand.Open(u"SELECT AprobatTehnic, DZ_Cod, CP_Cod FROM %1 WHERE IDUnicOferta=:pIDUnicOferta"_s.arg(oferte),
                  {u"pIDUnicOferta"_s, dateLoc.ValoareParamIDUnicOferta(FOferta->FIDUnicOferta)});
        // Without a row for this offer the approval already held in the order stays; an empty
        // result is not taken for a withdrawal.
        if (!rand.IsEmpty()) PreiaAprobarea(*FOferta, ValoareCampText(rand, AprobatTehnic));
        FDZ_Cod = ValoareCampText(rand, u"DZ_Cod"_s);
        // A firm order skips this value, since its centre is read below from its own row.
        if (!FOferta->EsteComandaSauComandaEx()) FCP_Cod = ValoareCampText(rand, CampCP);
    }
    // An order opened from the orders list is in the fixed table; any other is looked for in the
    // table named after its own date.
    const QString comenzi =
        FOferta->DeschisDinListaDeComenzi() ? u"Comenzi"_s : TDateLoc::NumeTabelComenziEx(FOferta->FDataTabelComenziEx);
    // For an offer the work ends here. For a firm order whose table is missing, the centre code
    // stays empty.
    if (!FOferta->EsteComandaSauComandaEx() || !dateLoc.TableExists(comenzi)) return;
    rand.Open(u"SELECT CP_Cod FROM %1 WHERE CodUnic=:pCodUnic"_s.arg(comenzi), {u"pCodUnic"_s, FOferta->FCodUnic});
    FCP_Cod = ValoareCampText(rand, CampCP);
}

// ---- Defaults ----

QString TProprietatiOferta::SerieProfile() const { return Comanda().FSerieProfile; }
QString TProprietatiOferta::SubSerieProfile() const { return Comanda().FSubSerieProfile; }
TCuloareSimplu TProprietatiOferta::Culoare() const { return Comanda().Culoare(); }
QString TProprietatiOferta::DenTermopanImplicit() const { return Comanda().DenTermopanImplicit(); }
QString TProprietatiOferta::TipMontaj() const { return Comanda().TipMontaj(); }
QString TProprietatiOferta::GrupaFeronerieImplicita() const { return Comanda().GrupaFeronerieImplicita(); }
QString TProprietatiOferta::CuloareFeronerieImplicita() const { return Comanda().CuloareFeronerieImplicita(); }
QString TProprietatiOferta::DenSetAdausuri() const { return Comanda().FDenSetAdausuri; }
QString TProprietatiOferta::Valuta() const { return Comanda().ValutaBaza(); }

void TProprietatiOferta::SetSerieSubSerie(const QString& ASerie, const QString& ASubSerie) {
    // The setters that change the order's defaults hold such an object for the whole change, so it
    // must be created before the first modification and live until the last.
    const TSchimbare schimbare(FPropParinte, Comanda());
    // The flag decides whether the positions follow the order to the new series. The parent's
    // nodes are handed over to take the messages of the change.
    FPropParinte.FNVEng.SchimbSerie()->SchimbaSerieComanda(Comanda(), ASerie, ASubSerie, FSiLaToatePozDinComanda,
                                                           FPropParinte.FNod, FPropParinte.FNodWarn);
}

void TProprietatiOferta::SetCuloare(const TCuloareSimplu& v) {
    const TSchimbare schimbare(FPropParinte, Comanda());
    FPropParinte.FNVEng.SchimbCul()->SchimbaCuloareComanda(Comanda(), v, opSchimbCul, FPropParinte.FNod,
                                                           FSiLaToatePozDinComanda);
}

void TProprietatiOferta::SetDenTermopanImplicit(const QString& ADenTermopan,
                                                const std::function<void()>& APostExecute) {
    // The field gives the scope here; the longer overload lets a caller choose the scope for one
    // call without altering the field for later changes.
    SetDenTermopanImplicit(ADenTermopan, APostExecute, FSiLaToatePozDinComanda);
}

void TProprietatiOferta::SetDenTermopanImplicit(const QString& ADenTermopan, const std::function<void()>& APostExecute,
                                                bool SiLaToatePozDinComanda) {
    {
        // The inner block ends the TSchimbare object before the callback runs, so APostExecute
        // finds the change closed. Moving the callback inside the block would break that order.
        const TSchimbare schimbare(FPropParinte, Comanda());
        // The old default's name is passed along with the new glazing, so it has to be read before
        // the default changes. A name that isn't found sets an empty default instead, and the
        // scope flag plays no part in that case.
        if (const auto termopan = TermopanDupaNume(FPropParinte.FNVEng, ADenTermopan))
            Comanda().SchimbaTermopan(*termopan, DenTermopanImplicit(), SiLaToatePozDinComanda);
        else
            Comanda().SchimbaSimpluTermopanImplicit(TTermopan::Vid());
    }
    if (APostExecute) APostExecute();
}

void TProprietatiOferta::SetTipMontaj(const QString& v) {
    const TSchimbare schimbare(FPropParinte, Comanda());
    // A mounting that doesn't exist for the order's series leaves the order as it was.
    if (!FPropParinte.ExistaMontajul(v, SerieProfile())) return;
    FSiLaToatePozDinComanda ? Comanda().SetTipMontaj(v) : Comanda().SetTipMontaj_Simplu(v);
}

void TProprietatiOferta::SetGrupaFeronerieImplicita(const QString& v) {
    const TSchimbare schimbare(FPropParinte, Comanda());
    // The group is checked against both series and subseries of the order; if it fails, neither
    // the default nor a window is touched.
    if (!FPropParinte.ExistaGrupaFeronerie(v, SerieProfile(), SubSerieProfile())) return;
    // The default is set in either case. The windows are changed one by one only when the scope
    // covers the positions, and their messages go to the parent's node.
    Comanda().SetGrupaFeronerieImplicita(v);
    if (!FSiLaToatePozDinComanda) return;
    for (TFereastraUsa* ferUsa : Comanda().ListaToateFerUsi())
        FPropParinte.FunctiiNV().SchimbaGrupaFeronerie(*ferUsa, v, FPropParinte.FNod);
}

void TProprietatiOferta::SetCuloareFeronerieImplicita(const QString& v) {
    const TSchimbare schimbare(FPropParinte, Comanda());
    if (FPropParinte.ExistaCuloareaFeroneriei(v, SerieProfile()))
        Comanda().SetCuloareFeronerieImplicita_PerComanda(v, FSiLaToatePozDinComanda);
}

QString TProprietatiOferta::CuloareFeronerieImplicita_Trad() const {
    return FPropParinte.TraduceDate(ttCuloareFeronerie, CuloareFeronerieImplicita());
}

void TProprietatiOferta::SetCuloareFeronerieImplicita_Trad(const QString& v) {
    // The user sees the translated name but the order keeps the untranslated one, so the text is
    // turned back before the usual setter checks it.
    SetCuloareFeronerieImplicita(FPropParinte.TraduceDateInvers(ttCuloareFeronerie, v));
}

// ---- Prices ----

void TProprietatiOferta::SetDenSetAdausuri(const QString& v) {
    // Takes the named set of markups from the library into the order, then into the positions.
    // Both texts of the order are looked up before anything is written, so that a missing set or a
    // refusal leaves the prices untouched.
    TComandaCFU& comanda = Comanda();
    TFunctiiNV& functii = FPropParinte.FunctiiNV();
    const TSchimbare schimbare(FPropParinte, comanda);
    const QString adausuri = functii.CautaAdaus(v, comanda.FSerieProfile); // shows a message when there is none
    if (adausuri.isEmpty()) return;                                        // everything would cost nothing
    const QString montaj = functii.CautaAdausMontaj(v, comanda.FSerieProfile);
    // Under the same name the contents may still differ from those in the order. Equal texts need
    // no work; different ones replace the order's only after the user agrees. Choosing another
    // name is itself the decision and asks nothing.
    if (v == comanda.FDenSetAdausuri) {
        if (TexteEgaleFaraCR(adausuri, comanda.Adausuri()) && TexteEgaleFaraCR(montaj, comanda.AdausuriMontaj()))
            return;
        if (FPropParinte.FNVEng.MessageDlgProc(FPropParinte.RS().rsFormareaPretuluiDiferaPreiau, mtConfirmation,
                                               {mbOK, mbCancel}) != mrOk)
            return;
    }

    comanda.SetAdausuri(adausuri);
    SchimbaAdausurileMontaj(comanda, montaj);
    comanda.FDenSetAdausuri = v;
    comanda.FswModificat = true;
    // Grouped by series so that the library is searched once for each. With an order of series A
    // and positions in A, B and B, B is looked up once, and a missing set gives one message
    // instead of two.
    std::map<QString, std::vector<TObjComanda*>> dupaSerie;
    for (TObjComanda* obj : comanda.ListaToateFerUsiSiPanouri()) dupaSerie[obj->FSerieProfile].push_back(obj);
    for (const auto& [serie, pozitii] : dupaSerie) {
        if (serie == comanda.FSerieProfile) { // they follow the order
            // Empty markups of its own make a position use those of the order, which were replaced
            // above.
            for (TObjComanda* obj : pozitii) obj->SetAdausuri({});
        } else if (const QString proprii = functii.CautaAdaus(v, serie);
                   !proprii.isEmpty()) { // else they keep their price
            // Mounting markups are looked up only once the series is known to have the set, and
            // both texts are then given to its positions together.
            const QString alMontajului = functii.CautaAdausMontaj(v, serie);
            for (TObjComanda* obj : pozitii) obj->SetAdausuri(proprii), obj->SetAdausuriMontaj(alMontajului);
        }
    }
}

void TProprietatiOferta::SetValuta(const QString& v) {
    const TSchimbare schimbare(FPropParinte, Comanda());
    const TStringList& valute = FPropParinte.FNVEng.StrLists()->ListaValute;
    // A currency is accepted from the settings' list or from the order's own rates. The table is
    // searched only when the list lacks the name, so its cursor moves only then. An unknown name
    // leaves the currency alone and adds a message.
    if (std::ranges::count(valute, v) > 0 || Comanda().FTabelValute->Locate(u"Denumire"_s, v))
        Comanda().SetValutaBaza(v);
    else
        FPropParinte.FNod->AddChild(FormateazaMesaj(FPropParinte.RS().rsNuExistaXInTabelulDeValuta, {v}));
}

void TProprietatiOferta::ModificaCursuriValute(const TFuncEditareCursValutar& EditareCursValutar) {
    if (!FOferta) return;
    TNVEngine& engine = FPropParinte.FNVEng;
    TKSClientDataSet& valute = *FOferta->FTabelValute;
    // Remembered because a table filled here from the catalogue must be emptied again if the user
    // gives up, and counts as a change if he accepts.
    const bool eraGol = valute.IsEmpty();
    if (eraGol) {
        engine.TabConsDeb()->RedeschideTabele(false, {tabValuta});
        engine.FunctiiNV()->CopiazaDinCDS(engine.TabConsDeb()->cdsValutaEx, valute);
    }
    // Earlier changes, the filling above included, are merged first. CancelUpdates then takes back
    // only what the user edits, and ChangeCount counts only that.
    valute.MergeChangeLog();
    const bool cuJurnal = valute.LogChanges();
    valute.SetLogChanges(true); // the log is what lets the edits be cancelled
    for (const QString& camp : {u"Denumire"_s, u"Valoare"_s})
        valute.FieldByName(camp).OnChange = TBazaDateCDS::cdsValutaChange;

    // Runs on a refusal and also when the editing callback throws. The row still being edited is
    // dropped first, then the logged edits, and only then does the log return to its former state.
    auto anuleaza = qScopeGuard([&] {
        valute.Cancel();
        valute.CancelUpdates();
        if (eraGol) valute.EmptyDataSet();
        valute.SetLogChanges(cuJurnal);
    });
    if (!EditareCursValutar(*FOferta, engine.SetariNV()->SetariDiverse_cbxPermiteSchimbValute)) return;
    // A row still in editing must be finished before the changes are counted. The guard is still
    // armed here, so a failure at this step also takes the edits back.
    IncheieEditarea(valute);
    anuleaza.dismiss();
    // A table that was empty and accepted without edits has a change count of 0, yet the order has
    // gained rates, so it is marked all the same. The positions are then flagged along with the
    // order.
    if (eraGol || valute.ChangeCount() > 0) {
        FOferta->SetswModificat(true);
        FOferta->SeteazaSwReconsumLaToateElementele();
    }
    // The accepted edits are made permanent before the log gets its old setting back.
    valute.MergeChangeLog();
    valute.SetLogChanges(cuJurnal);
}

// ---- Texts ----

QStringList TProprietatiOferta::CompleteazaDenumireIntInc() const {
    const TStringList& nume = FPropParinte.FNVEng.StrLists()->ListaIntInc;
    return {nume.begin(), nume.end()};
}

bool TProprietatiOferta::SetDenumireIntInc(const QString& Value) {
    NV_CHECK(FPropParinte.FNVEng.DateLoc());
    TDataSet& texte = FPropParinte.FNVEng.DateLoc()->uqIntInc;
    texte.Open();
    // Locate also places the cursor on the row from which the two texts below are read. An unknown
    // name leaves the order's texts as they are.
    if (!texte.Locate(u"Denumire"_s, Value)) return false;
    Comanda().SetIntroducere(ValoareCampText(texte, u"Introducere"_s));
    Comanda().SetIncheiere(ValoareCampText(texte, u"Incheiere"_s));
    return true;
}

// ---- Technical approval ----

bool TProprietatiOferta::PoateAproba() const {
    // Checks first the right to approve, then the age of the windows, and tells the user which one
    // failed. It uses FOferta directly, so the caller must have checked it.
    TNVEngine& engine = FPropParinte.FNVEng;
    const QString& utilizator = engine.VarNV()->sUserName;
    if (!engine.FunctiiNV()->IsUserRigthTrue(utilizator, DreptAprobareTehnica)) {
        engine.ShowMessage(FormateazaMesaj(engine.RS()->rsXNuAreDreptulDeAAprobaTehnic, {utilizator}));
        return false;
    }
    // The settings are read again just before use, so the limit is the one stored now.
    engine.SetariNV()->CitesteSetariDateLoc();
    const int zile = engine.SetariNV()->Drept_VechimeMaxFerUsaPtComandaFermaSiAprobatTenic;
    // A limit below 1 means no limit. With 30, a user without the second right passes only if the
    // windows are at most 30 days old.
    if (zile < 1 || engine.FunctiiNV()->IsUserRigthTrue(utilizator, DreptFerestreVechi) ||
        FOferta->VechimeFerUsiCelMult(zile))
        return true;
    engine.ShowMessage(
        FormateazaMesaj(engine.RS()->rsNuAvetiDreptulDeComandaFermaSauAprobaTehnicXZile, {QString::number(zile)}));
    return false;
}

// The order's flag follows the database: it changes only after the offer's row has.
void TProprietatiOferta::SetEsteAprobataT(bool Value) {
    // PoateAproba comes last because it shows messages; without an offer, or for a firm order,
    // nothing is shown. The same rights are asked for withdrawing as for giving.
    if (!FOferta || FOferta->EsteComandaSauComandaEx() || !PoateAproba()) return;
    TDateLoc& dateLoc = *FPropParinte.FNVEng.DateLoc();
    // This call selects the table whose name is read just below, so it must come first.
    if (!dateLoc.SeteazaTabelOferte(FOferta->FDataTabelOferta, false)) return;
    TFunctiiNV& functii = FPropParinte.FunctiiNV();
    const QString tabel = dateLoc.FsNumeTabelOferte, id = FOferta->FIDUnicOferta;
    // An empty optional means that the row could not be read, which is different from a row whose
    // approval text is empty. Nothing is approved without a row.
    const auto dinTabel = [&]() -> std::optional<QString> {
        TSqlQuery rand(&dateLoc.ucDL);
        if (!dateLoc.SeteazaSQLQueryOferteXCuID(rand, id, AprobatTehnic, tabel)) return {};
        rand.Open();
        return rand.IsEmpty() ? std::nullopt : std::optional(ValoareCampText(rand, AprobatTehnic));
    };

    if (!Value) {
        functii.RespingeTehnic(tabel, id);
        // Set before the row is read again, so the offer counts as not approved even if that read
        // brings nothing.
        FOferta->Stocat().FDateOferta.EsteAprobataT = false;
        const auto text = dinTabel();
        // The library may leave the approval in place. The row then restores the flag cleared
        // above, and the user is told why the withdrawal had no effect.
        if (text) PreiaAprobarea(*FOferta, *text);
        if (text && functii.EsteAprobatTehnic(*text)) // it is in production
            FPropParinte.FNVEng.ShowMessage(
                FormateazaMesaj(FPropParinte.RS().rsOfertaXEsteInLucruSauExecutata, {FOferta->DoarFisierComanda()}));
    } else if (const auto text = dinTabel(); text && functii.EsteAprobatTehnic(*text)) {
        // The row is already approved, so only the flag is brought in line. Approving again would
        // overwrite the existing approval and send the dealer another message.
        FOferta->Stocat().FDateOferta.EsteAprobataT = true;
    } else if (text) {
        // Reached only with a row that exists and isn't approved. The table is written first, then
        // the order takes the user's name as approval text, and the e-mail goes out last.
        functii.AprobaTehnic(tabel, id);
        PreiaAprobarea(*FOferta, FPropParinte.VarNV().sUserName);
        AnuntaAprobarea();
    }
}

// Answers the dealer by e-mail, when the settings ask for it and the host runs reports.
void TProprietatiOferta::AnuntaAprobarea() const {
    TNVEngine& engine = FPropParinte.FNVEng;
    const TSetariNV& setari = *engine.SetariNV();
    if (!setari.SetariRaspunsEMail_cbxRaspunsAT || !engine.Listare()) return;
    // The date follows the short format of the program's own settings, so the message shows it the
    // way the user sees dates elsewhere.
    const QString azi = FormatDateTime(engine.VarNV()->AFormatSettings.ShortDateFormat, TDateTime::Now());
    engine.Listare()->TrimiteRaspunsEmail(
        FOferta, setari.SetariRaspunsEMail_ListBoxRaspunsAT, {},
        FormateazaMesaj(engine.RS()->rsXAFostAprobataTehnicInX, {FOferta->DoarFisierComanda(), azi}));
}
