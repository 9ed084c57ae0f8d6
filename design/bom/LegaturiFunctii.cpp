// How the link engine runs a function of the users' library and where its messages go, and the functions that the
// program itself calls at fixed points.
#include "design/bom/Legaturi.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/StringTree.h"
#include "design/bom/ContextPropriu.h"
#include "design/bom/rules/ArticoleScript.h"
#include "design/bom/rules/Regula.h"
#include "design/bom/scripts/GazdaScript.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/orders/ComandaCFU.h"

#include <QScopedValueRollback>

using enum TTipApelFunctieScript;

namespace {

// Tells the value object, for one block, of a profile's code, kind and colour codes.
class TProfilInValori {
public:
    // Each rollback member writes its value on construction and puts the old one back on
    // destruction, so the codes hold just as long as this object lives. The caller must keep it
    // alive across the function call and across whatever reads the value object afterwards. The
    // profile itself is read only here, so a temporary one will do.
    TProfilInValori(TLegaturi& legaturi, const QString& cod, const TProfil& profil, TStringTreeNode* nod,
                    TStringTreeNode* nodWarn)
        : FVal(Pregatite(legaturi)), FNod(legaturi.INod, nod), FNodWarn(legaturi.INodWarn, nodWarn),
          FTip(FVal.FPrType, int(legaturi.FFunctiiNV->TipProfilSimplu(profil.TipProfilConsDeb)) & 0x7F),
          FCod(FVal.FCallerCode, cod), FBaza(FVal.FPrBaseColorCode, profil.CulBaza.CodCuloare),
          FInt(FVal.FPrIntAplColorCode, profil.CulAplInt.CodCuloare),
          FExt(FVal.FPrExtAplColorCode, profil.CulAplExt.CodCuloare),
          FFlt(FVal.FPrRabbetAplColorCode, profil.CulAplFlt.CodCuloare) {}

    // Must stay the first member: members are initialised in the order of their declaration, and
    // the rollbacks below need a value object that has already been filled.
    TFuncScriptVal& FVal;

private:
    // A pending fill is done before the codes are written. Were it left for later, the rollbacks
    // would save stale values and put those back over the filled ones.
    static TFuncScriptVal& Pregatite(TLegaturi& legaturi) {
        if (legaturi.IValoriDeCompletat) legaturi.CompleteazaValoriScript();
        return *legaturi.IFuncScriptVal;
    }

    QScopedValueRollback<TStringTreeNode*> FNod, FNodWarn;
    QScopedValueRollback<int> FTip;
    QScopedValueRollback<QString> FCod, FBaza, FInt, FExt, FFlt;
};

// Gives the profile the colours whose codes a function has set.
void PreiaCulorile(TLegaturi& legaturi, const TFuncScriptVal& val, TProfil& profil, const TDataSet& profile,
                   TDataSet* culori, TDataSet* culoriApl) {
    // The flags tell what the last run set, since ExecutaFunctieScript clears them just before it
    // executes. This therefore has to be called before another function runs on the same value
    // object.
    if (!val.FPrBaseColorCode_Modif && !val.FPrIntAplColorCode_Modif && !val.FPrExtAplColorCode_Modif &&
        !val.FPrRabbetAplColorCode_Modif)
        return;
    // A profile without a colour category ends with its colours wiped, even though the function
    // gave codes for them.
    if (profil.CulBaza.CategorieCuloare.isEmpty()) return StergeCulorile(profil);
    if (!culori) return;

    // Starts from the names of the present colours, so a part whose code the function left alone
    // keeps its colour when the names are turned back into colours below.
    TCuloareSimplu nume = CuloareSimpluDinProfil(profil);
    // Swaps a code for the colour name on its row. A code that the table lacks is reported and the
    // former name stays, so one bad code does not spoil the other parts.
    const auto preia = [&](bool schimbat, const QString& cod, TDataSet* tabel, QString& culoare, const QString& mesaj) {
        if (!schimbat) return;
        if (Cauta(tabel, u"CodCuloare"_s, {cod}))
            culoare = ValoareCampText(*tabel, u"Culoare"_s);
        else
            legaturi.Eroare(mesaj, {cod});
    };
    const QString& lipsaApl = legaturi.FRS->rsNuExistaCodCuloareAplX;
    preia(val.FPrBaseColorCode_Modif, val.FPrBaseColorCode, culori, nume.Baza, legaturi.FRS->rsNuExistaCodCuloareX);
    preia(val.FPrIntAplColorCode_Modif, val.FPrIntAplColorCode, culoriApl, nume.AplInt, lipsaApl);
    preia(val.FPrExtAplColorCode_Modif, val.FPrExtAplColorCode, culoriApl, nume.AplExt, lipsaApl);
    preia(val.FPrRabbetAplColorCode_Modif, val.FPrRabbetAplColorCode, culoriApl, nume.AplFlt, lipsaApl);
    // The names alone are not enough for the profile; this looks them up and fills in its colours.
    // INod is still the caller's node here, because the caller's TProfilInValori is alive.
    legaturi.FFunctiiNV->ExtrageCuloriPrDinTabel(profile, culori, culoriApl, nume, profil, legaturi.INod, {});
}

// Without a node the message is dropped, so callers need not test for one.
void Noteaza(TStringTreeNode* nod, const QString& mesaj, const QStringList& valori) {
    if (nod) nod->AddChild(FormateazaMesaj(mesaj, valori));
}

} // namespace

// ---- One call ----

QVariant TLegaturi::ExecutaFunctieScript(const QString& Nume, const QStringList& Param, TTipApelFunctieScript Tip) {
    // Both stay empty unless the call type fills them: consumption may add articles and cut
    // pieces, cutting and steel calls just cut pieces, and the other types neither.
    TProcAdaugaArticolConsumFunctii articol;
    TProcAdaugaArticolDebitareFunctii piesa;
    if (Tip == Consum) {
        articol = std::bind_front(AdaugaArticolDinScript, std::ref(*this));
        piesa = std::bind_front(AdaugaArticolTaiatDinScript, std::ref(*this));
    } else if (Tip == Debitare || Tip == Otel) {
        piesa = std::bind_front(Tip == Otel ? AdaugaOtelDinScript : AdaugaProfilDebitareDinScript, std::ref(*this));
    }
    // The script host is shared, and a function may start a walk that runs further functions. The
    // rollbacks give the outer call its own callbacks, order and name again when the inner one
    // ends, also when it ends by an exception.
    const QScopedValueRollback addItem(FScriptFunc->FAddItem, std::move(articol));
    const QScopedValueRollback addCutItem(FScriptFunc->FAddCutItem, std::move(piesa));
    const QScopedValueRollback<TCustomComandaCFU*> comanda(FScriptFunc->FCFU, ComandaCurenta());
    const QScopedValueRollback nume(INumeFunctie, Nume);

    TFuncScriptVal& val = *IFuncScriptVal;
    // Has to come before the run: the _Modif tests below and in PreiaCulorile would otherwise
    // react to what an earlier function set.
    val.Clear_Modif();
    const TRezultatFunctieScript rezultat = FScriptFunc->Execute(Nume, Param, &val);
    // The model is written only where the function set the value, so a function that says nothing
    // about it leaves the earlier value of the window or opening standing.
    if (IFereastra && val.FWindowUfValue_Modif) IFereastra->FTransmitantaSuprafataUf_DinScript = val.FWindowUfValue;
    if (IOchi && val.FSquareRemark_Modif) IOchi->FObsOchi = val.FSquareRemark;
    TrimiteMesajele(rezultat, Tip);
    return rezultat.Rezultat;
}

void TLegaturi::TrimiteMesajele(const TRezultatFunctieScript& Rezultat, TTipApelFunctieScript Tip) {
    // Null when the context has neither a window nor a panel; the accessory list may then still
    // take the blocking messages.
    TObjComanda* pozitie = FereastraSauPanou();
    // The steels are read without a node, and the walk tells the same.
    const auto spune = [&](const QString& text) {
        if (INod || Tip != Otel) EroareSauMesaj(text);
    };
    // A message that blocks is told once for the position and once for the accessory list.
    const auto blocheaza = [&](const QString& text, auto listaPozitiei, auto laPozitie, auto listaAcc, auto laAcc) {
        if (text.isEmpty()) return;
        // The list is searched first because the same function often runs for several bars of one
        // position, and the repeated text is then neither stored nor told again.
        if (pozitie && (pozitie->*listaPozitiei).IndexOf(text) < 0) {
            (pozitie->*laPozitie)(text);
            spune(text);
        }
        // The accessory list holds messages of several articles, so the code goes in front. "No
        // stock" from the accessories A1 and B2 gives two entries, "A1 No stock" and "B2 No
        // stock", while the position keeps the bare text once.
        const QString cuCod = (IPAcc ? IPAcc->CodOrig : ICodApelant) + u' ' + text;
        if (IAccesorii && (IAccesorii->*listaAcc).IndexOf(cuCod) < 0) {
            (IAccesorii->*laAcc)(cuCod);
            spune(cuCod);
        }
    };
    // The member pointers choose the list that is searched and the method that adds to it; the two
    // of a pair must belong together, or the search for duplicates would look in the wrong list.
    blocheaza(Rezultat.MsgBlockSave, &TObjComanda::FMsgBlockSave, &TObjComanda::MsgBlockSaveAdd,
              &TAccesorii::FMsgBlockSave, &TAccesorii::MsgBlockSaveAdd);
    blocheaza(Rezultat.MsgBlockReports, &TObjComanda::FMsgBlockReports, &TObjComanda::MsgBlockReportsAdd,
              &TAccesorii::FMsgBlockReports, &TAccesorii::MsgBlockReportsAdd);

    // Unlike the blocking messages, an error is passed on without a search for an earlier equal
    // one.
    if (!Rezultat.MsgErr.isEmpty()) {
        if (pozitie) pozitie->MsgErrAdd(Rezultat.MsgErr);
        spune(Rezultat.MsgErr);
    }
    if (!Rezultat.MsgWarn.isEmpty()) {
        // With no node for warnings the user gets a message box, except for steel listings and for
        // the welding question, which stay silent.
        if (INodWarn)
            INodWarn->AddChild(Rezultat.MsgWarn);
        else if (Tip != Otel && Tip != NoDeburringWelding)
            FNVEng->ShowMessage(Rezultat.MsgWarn);
    }
    // A report message belongs to the window. Where the context has none, as for a panel or a
    // loose accessory, it is shown at once, again not for steels.
    if (!Rezultat.MsgReports.isEmpty()) {
        if (IFereastra)
            IFereastra->ReportsMsgAdd(Rezultat.MsgReports);
        else if (Tip != Otel)
            FNVEng->ShowMessage(Rezultat.MsgReports);
    }
}

// The line of a link text that names no rule. Returns whether the text goes on. While it is only read, the functions run
// that the plant lists as conditions or as giving pieces.
bool TLegaturi::RuleazaFunctieUtilizator(const TApelFunctie& Apel, bool CuPregatire) {
    // A null ICitire means that the text is being consumed and not just read.
    const TTipApelFunctieScript tip = ICitire ? ICitire->Tip : Consum;
    // Pieces are taken only if the reader has a handler for them and the function stands in the
    // list that fits the reading: the steel list for steels, the cutting list otherwise.
    const bool daPiese =
        ICitire && ICitire->Piese &&
        (tip == Otel ? FScriptFunc->EsteFunctieOtel(Apel.Nume) : FScriptFunc->EsteFunctieDebitare(Apel.Nume));
    // A function that neither gives pieces nor is a condition is passed over while reading, and
    // true lets the following lines go on.
    if (ICitire && !daPiese && !FScriptFunc->EsteFunctiePlusIf(Apel.Nume)) return true;

    if (CuPregatire || IValoriDeCompletat) CompleteazaValoriScript();
    // Written after the fill and before each call, so the function sees the quantities of the
    // running context and not those left by an earlier call.
    IFuncScriptVal->FCallerQty = ICant;
    IFuncScriptVal->FCallerPcs = INrBuc;
    IFuncScriptVal->FCallerCode = ICodApelant;
    TPieseDinScript piese;
    bool continua;
    {
        const QScopedValueRollback exterioare(FPieseDinScript, {}); // a cutting function may ask for steel codes
        continua = RezultatLogic(ExecutaFunctieScript(Apel.Nume, Apel.Param, tip));
        // Moved out inside the block, because the rollback puts the outer call's pieces back at
        // its end.
        piese = std::move(FPieseDinScript);
    }
    // Handed over once the rollback is done, since the handler may read further link texts that
    // run functions of their own. The pieces count even when the function returned false and so
    // stops the text.
    if (daPiese) ICitire->Piese(piese);
    return continua;
}

// ---- Functions that the catalogue names for a profile ----

QString TLegaturi::FunctieCodCuloare(TProfil& AProfil, TFereastraUsa* AFerUsa, TDataSet& AcdsProfile,
                                     bool AcdsProfileDejaPozitionat, TDataSet* AcdsCulori, TDataSet* AcdsCuloriApl,
                                     TStringTreeNode* ANodTree, TStringTreeNode* ANodTreeWarn) {
    // The row is sought by code and variant, then by code alone, unless the caller has already
    // placed the table. A found row with an empty field clears the profile's function; with no
    // column or no row the profile keeps the one it had.
    const TField* functie = AcdsProfile.FindField(u"FunctieCodCuloare"_s);
    if (functie &&
        (AcdsProfileDejaPozitionat || Cauta(&AcdsProfile, u"Cod_Mag;Varianta"_s, {AProfil.Cod, AProfil.Varianta}) ||
         Cauta(&AcdsProfile, u"Cod_Mag"_s, {AProfil.Cod})))
        AProfil.FunctieCodCuloare = functie->AsString();
    if (AProfil.FunctieCodCuloare.isEmpty()) return AProfil.CodCuloareCompleta();

    const TProfilInValori valori(*this, AProfil.Cod, AProfil, ANodTree, ANodTreeWarn);
    // Declared after valori, whose constructor may fill the value object; set earlier, this flag
    // could be overwritten by that fill. An element without a window counts as not opening
    // outwards.
    const QScopedValueRollback exterior(valori.FVal.FOutsideOpening, AFerUsa && SeDeschideInAfara(*AFerUsa));
    const QString cod = RezultatText(ExecutaFunctieScript(AProfil.FunctieCodCuloare, {}, CodCuloare));
    // Runs while valori is alive, because the colour codes set by the function are gone from the
    // value object once the rollbacks fire. The returned code is the function's own result, not
    // one worked out from the new colours.
    PreiaCulorile(*this, valori.FVal, AProfil, AcdsProfile, AcdsCulori, AcdsCuloriApl);
    return cod;
}

TAprovizionare TLegaturi::FunctieTermenAprovizionareProfil(const TProfil* AProfil, TAprovizionare Valori,
                                                           const TDataSet* AcdsProfile, TStringTreeNode* ANodTree,
                                                           TStringTreeNode* ANodTreeWarn) {
    // With no table or no function named on its current row, the terms come back unchanged.
    const QString functie = AcdsProfile ? CitesteCampText(*AcdsProfile, u"FunctieTermenAprovizionare"_s) : QString();
    if (functie.isEmpty()) return Valori;

    const QString cod = AProfil ? AProfil->Cod : ValoareCampText(*AcdsProfile, u"Cod_Mag"_s);
    const TProfilInValori valori(*this, cod, AProfil ? *AProfil : TProfil(), ANodTree, ANodTreeWarn);
    TFuncScriptVal& val = valori.FVal;
    // The three terms go in and come out through the same fields, so a function that changes just
    // one of them returns the other two as given. The call's own result is not used.
    val.FSupplyTerm = Valori.TermenAprovizionare;
    val.FMinOrderQty = Valori.MinOrderQty;
    val.FOptimizationNeeded = TextDinTipAjustareConsum(Valori.OptiPtConsum);
    ExecutaFunctieScript(functie, {}, TermenAprovizionare);
    return {val.FSupplyTerm, val.FMinOrderQty, TipAjustareConsumDinText(val.FOptimizationNeeded)};
}

QVariant TLegaturi::FunctieArmaturaSel(const QString& ANume, const QStringList& AParam, const QString& ACodPr,
                                       const TCuloareSimplu& ACuloare, TStringTreeNode* ANodTree,
                                       TStringTreeNode* ANodTreeWarn) {
    // This function gets colour names and not codes, and it works on the value object as it
    // stands, with no fill beforehand. Only the two nodes are put back afterwards.
    TFuncScriptVal& val = *IFuncScriptVal;
    val.FCallerCode = ACodPr;
    val.FPrBaseColor = ACuloare.Baza;
    val.FPrIntAplColor = ACuloare.AplInt;
    val.FPrExtAplColor = ACuloare.AplExt;
    val.FPrRabbetAplColor = ACuloare.AplFlt;
    const QScopedValueRollback nod(INod, ANodTree), nodWarn(INodWarn, ANodTreeWarn);
    return ExecutaFunctieScript(ANume, AParam, ArmaturaSel);
}

// ---- Functions that run in a context of their own ----

// Nothing when the library lacks the function.
std::optional<QVariant> TLegaturi::ApeleazaInContext(const QString& Nume, const QStringList& Param,
                                                     TTipApelFunctieScript Tip, TStringTreeNode* Nod,
                                                     TStringTreeNode* NodWarn,
                                                     const std::function<void()>& SeteazaContextul) {
    // Tested before a context is built, so the callers can tell a missing function from one that
    // returned an empty value, and choose their own default or note.
    if (!FScriptFunc->ExistaFunctie(Nume)) return {};
    const TContextPropriu context(*this, TContextPropriu::ValoriProprii);
    // The order matters: the context is set aside first, then reset, then given its nodes and the
    // caller's element, and the value object is filled last because it is filled from that
    // context.
    ReseteazaVariabileI();
    INod = Nod;
    INodWarn = NodWarn;
    SeteazaContextul();
    CompleteazaValoriScript();
    return ExecutaFunctieScript(Nume, Param, Tip);
}

std::optional<QVariant> TLegaturi::ApeleazaPentruOchi(const QString& Nume, TTipApelFunctieScript Tip, TOchi& Ochi,
                                                      TStringTreeNode* Nod, TStringTreeNode* NodWarn) {
    // The window is taken from the opening, so messages and values that go to a window reach the
    // right one.
    return ApeleazaInContext(Nume, {}, Tip, Nod, NodWarn, [&] {
        IFereastra = Ochi.FParinteFereastraUsa;
        IOchi = &Ochi;
    });
}

bool TLegaturi::FunctieNoDeburringWelding(TFereastraUsa& AFerUsa, TStringTreeNode* ANodTree,
                                          TStringTreeNode* ANodTreeWarn) {
    const auto valoare = ApeleazaInContext(u"NoDeburringWelding"_s, {}, NoDeburringWelding, ANodTree, ANodTreeWarn,
                                           [&] { IFereastra = &AFerUsa; });
    // A library without this function counts as a yes.
    return RezultatLogic(valoare.value_or(true));
}

QString TLegaturi::FunctieAutomataTipFereastra(TFereastraUsa& AFerUsa, TStringTreeNode* ANodTree,
                                               TStringTreeNode* ANodTreeWarn) {
    const QString nume = FSetariNV->Liste_edtFunctieAutomataTipFereastra;
    // An empty setting means that no function is wanted and passes silently; a name that the
    // library lacks is noted in the tree.
    if (nume.isEmpty()) return {};
    const auto valoare = ApeleazaInContext(nume, {}, TTipApelFunctieScript::FunctieAutomataTipFereastra, ANodTree,
                                           ANodTreeWarn, [&] { IFereastra = &AFerUsa; });
    if (!valoare) Noteaza(ANodTree, FRS->rsNuExistaFunctiaX, {nume});
    return RezultatText(valoare.value_or(QVariant()));
}

bool TLegaturi::FunctieAddGlassToNVTalvik(TOchi& AOchi, TStringTreeNode* ANodTree, TStringTreeNode* ANodTreeWarn) {
    const auto valoare = ApeleazaPentruOchi(u"AddGlassToNVTalvik"_s, TTipApelFunctieScript::FunctieAddGlassToNVTalvik,
                                            AOchi, ANodTree, ANodTreeWarn);
    // Without the function the glass is added; the variant for delivery on the window below has
    // the opposite default.
    return RezultatLogic(valoare.value_or(true));
}

bool TLegaturi::FunctieAddGlassToNVTalvik_DelivOnWnd(TOchi& AOchi, TStringTreeNode* ANodTree,
                                                     TStringTreeNode* ANodTreeWarn) {
    const auto valoare =
        ApeleazaPentruOchi(u"AddGlassToNVTalvik_DelivOnWnd"_s,
                           TTipApelFunctieScript::FunctieAddGlassToNVTalvik_DelivOnWnd, AOchi, ANodTree, ANodTreeWarn);
    // Defaults to false, so that variant takes effect only where the library has the function and
    // it says so.
    return RezultatLogic(valoare.value_or(false));
}

QString TLegaturi::FunctiePtOchiResultStr(const QString& ANumeFunctie, TOchi& AOchi, TStringTreeNode* ANodTree,
                                          TStringTreeNode* ANodTreeWarn) {
    const auto valoare =
        ApeleazaPentruOchi(ANumeFunctie, TTipApelFunctieScript::FunctiePtOchiResultStr, AOchi, ANodTree, ANodTreeWarn);
    // This message takes two values, and the first is left empty here.
    if (!valoare) Noteaza(ANodTree, FRS->rsXNuExistaFunctia, {{}, ANumeFunctie});
    return RezultatText(valoare.value_or(QVariant()));
}

bool TLegaturi::Functie_ModifyOrderAccessoryAfterWindowsConsumption(TAccesorii& AccCom, TStringTreeNode* ANodTree,
                                                                    TStringTreeNode* ANodTreeWarn) {
    // Only the accessory list is put in the context, so blocking messages of this function can be
    // stored with the order's accessories.
    const auto valoare = ApeleazaInContext(u"ModifyOrderAccessoryAfterWindowsConsumption"_s, {},
                                           ModifyOrderAccessoryAfterWindowsConsumption, ANodTree, ANodTreeWarn,
                                           [&] { IAccesorii = &AccCom; });
    return RezultatLogic(valoare.value_or(false));
}

QString TLegaturi::FunctiePostProcesareCampSup(const QString& AFunctie, const QString& AValoare,
                                               TStringTreeNode* ANodTree, TStringTreeNode* ANodTreeWarn) {
    // The value is the function's single parameter. The call borrows the type of the window type
    // function, which gives it no callbacks for adding articles or pieces.
    const auto valoare = ApeleazaInContext(AFunctie, {AValoare}, TTipApelFunctieScript::FunctieAutomataTipFereastra,
                                           ANodTree, ANodTreeWarn, [] {});
    if (!valoare) Noteaza(ANodTree, FRS->rsNuExistaFunctiaXPostProcCampSup, {AFunctie});
    // A missing function leaves the value as it came in, next to the note in the tree.
    return RezultatText(valoare.value_or(AValoare));
}
