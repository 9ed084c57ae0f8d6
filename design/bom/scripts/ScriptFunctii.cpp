// Compiles the plant's function library and runs one of its functions at a time. The declarations registered here are
// a contract with the plant's scripts.
#include "design/bom/scripts/ScriptFunctii.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/TexteFunctii.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/scripts/GazdaScript.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/engine/NVEngine.h"
#include "design/model/accessories/Accesorii.h"
#include "design/orders/ComandaCFU.h"
#include "design/orders/SelectieAccesorii.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/NVLog.h"
#include "platform/script/Script.h"
#include "platform/settings/MemIniFile.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

#include <array>

namespace {

// Keeps the plant's function library compiled in one script engine and calls single functions from
// it by name. Compile clears the engine, registers the host's functions and variables, compiles
// the library text and loads the lists stored beside it. Execute checks the name and the number of
// parameters, then Ruleaza sets the variables, makes the call and collects result and messages.
// Calls may nest, because a script can reach back into the host through callbacks such as
// FExecutaFunctie, so the outer call's state is saved and put back around the inner one.
// Persistent values live outside the calls, some in memory and some in a file.
const QString FisierBiblioteca = u"ScriptFunctii.txt"_s;
const QString FisierDebitare = u"ScriptFunctii_Debitare.txt"_s;
const QString FisierOtel = u"ScriptFunctii_Otel.txt"_s;
const QString FisierPlusIf = u"ScriptFunctii_PlusIf.txt"_s;
const QString SectiuneValori = u"Values"_s;
const QString Categorie = u"Nilvo"_s;

// Ties a script variable to the result field that it fills. The table below drives the declaring,
// the blanking, the saving around nested calls and the reading back, so a new message needs only a
// row there and its field.
struct TVariabilaMesaj {
    QString Nume;
    QString TRezultatFunctieScript::*Camp;
    bool SiLaEroare; // also read after a fault of the script
};
const std::array<TVariabilaMesaj, 5> VariabileMesaj = {{
    {u"BlockSaveMsg"_s, &TRezultatFunctieScript::MsgBlockSave, true},
    {u"BlockReportsMsg"_s, &TRezultatFunctieScript::MsgBlockReports, true},
    {u"ErrorMsg"_s, &TRezultatFunctieScript::MsgErr, false},
    {u"WarnMsg"_s, &TRezultatFunctieScript::MsgWarn, false},
    {u"ReportsMsg"_s, &TRezultatFunctieScript::MsgReports, false},
}};

// The article of a call whose first argument is its code; table and colours stand from "primul" on.
TArticolDinScript Articol(ScriptCall& c, int primul) {
    // NV_AddCutItem passes 6, so the table is argument 6 and the colours are 7 to 10. NV_AddItem
    // passes 2, so they are 2 and 3 to 6.
    return {c[0].ToText(),          TTipTabelScriptFunctii(c[primul].ToInt()),
            c[primul + 1].ToText(), c[primul + 2].ToText(),
            c[primul + 3].ToText(), c[primul + 4].ToText()};
}

// The order's own list has an accessory that was added under that code.
bool AreAccesoriul(const TNVOrder& comanda, const QString& cod) {
    const auto& accesorii = dynamic_cast<const TComandaCFU&>(comanda).FAccesorii->FAccesorii;
    return std::ranges::find(accesorii, cod, &TAccesoriu::CodInitial) != accesorii.end();
}

// The arguments from "primul" on as the parameters of a rule.
QStringList ParametriRegula(ScriptCall& c, int primul) {
    // Reals are written with a point, so 2.5 becomes "2.5" and never "2,5"; other kinds give their
    // own text.
    QStringList param;
    for (int i = primul; i < c.Count(); ++i)
        param += c[i].Kind() == ScriptValue::kReal ? FloatInTextCuSeparator(u'.', c[i].ToDouble()) : c[i].ToText();
    return param;
}

// Takes back, at the end of a block, the filters and orders that a script put on the tables of an order.
class TVederiComanda {
public:
    // Notes the index settings before the script can change them. Without an order the entries
    // keep a null table, which the destructor skips. Only pointers are held, so the tables must
    // outlive this object.
    explicit TVederiComanda(TCustomComandaCFU* comanda) {
        if (!comanda) return;
        FVederi = {Vedere(comanda->FConsum.get()), Vedere(comanda->FConsumElement.get()),
                   Vedere(comanda->FcdsDimDebGen.get())};
    }

    // Each table has its own try, so one that cannot be restored is logged and the others still
    // get their order back. An exception leaving a destructor would end the program.
    ~TVederiComanda() {
        for (const TVedere& vedere : FVederi) {
            try {
                if (vedere.Tabel) Restaureaza(vedere);
            } catch (const Exception& e) {
                TNVLog::ScrieInLog(u"TScriptFunctii: "_s + e.Message());
            }
        }
    }

private:
    struct TVedere {
        TKSClientDataSet* Tabel = nullptr;
        QString Campuri{}, Index{};
    };

    static TVedere Vedere(TKSClientDataSet* tabel) {
        return tabel ? TVedere{tabel, tabel->IndexFieldNames(), tabel->IndexName()} : TVedere{};
    }

    // A filter is switched off whatever it was before, since only the index settings are
    // remembered. The index name is compared after the field names are set, so the test sees the
    // state which that step left.
    static void Restaureaza(const TVedere& vedere) {
        TKSClientDataSet& tabel = *vedere.Tabel;
        if (tabel.Filtered()) tabel.SetFiltered(false);
        if (tabel.IndexFieldNames() != vedere.Campuri) tabel.SetIndexFieldNames(vedere.Campuri);
        if (tabel.IndexName() != vedere.Index) tabel.SetIndexName(vedere.Index);
    }

    std::array<TVedere, 3> FVederi;
};

} // namespace

// A library that does not compile is logged and does not stop the construction. Without an
// available database nothing is compiled here, and the functions can be found only after a later
// Compile.
TScriptFunctii::TScriptFunctii(TNVEngine& NVEngine)
    : FNVEng(&NVEngine), FScriptEng(CreeazaScript()),
      FDevicePersistentVal(DeschideIniCuReincercare(NVEngine.VarNV()->sRootPath + u"DevicePersistentVal.ini"_s)) {
    if (!NVEngine.BazaDateDisponibila()) return;
    const TEroareCompilare eroare = Compile();
    if (!eroare.ErrorMsg.isEmpty())
        TNVLog::ScrieInLog(u"%1 %2: %3"_s.arg(FisierBiblioteca, eroare.ErrorPos, eroare.ErrorMsg));
}

// Values changed by scripts are saved here at the latest. A failed save is logged, because the
// exception must not leave the destructor.
TScriptFunctii::~TScriptFunctii() {
    try {
        SalveazaValorileDispozitivului();
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(FDevicePersistentVal->FileName() + u": "_s + e.Message());
    }
}

// Other engines write the same file: only what this one changed goes into it.
void TScriptFunctii::SalveazaValorileDispozitivului() {
    if (FCheiSchimbate.isEmpty()) return;
    // Opened afresh to pick up what was written since this engine read it. If another engine has
    // stored B_str and this one changed A_str, the fresh copy already holds B_str and gets A_str
    // on top; writing the old copy whole would lose B_str.
    const auto fisier = DeschideIniCuReincercare(FDevicePersistentVal->FileName());
    for (const QString& cheie : std::as_const(FCheiSchimbate))
        fisier->WriteString(SectiuneValori, cheie, FDevicePersistentVal->ReadString(SectiuneValori, cheie, {}));
    fisier->UpdateFile();
}

// ---- Compiling ----

TScriptFunctii::TEroareCompilare TScriptFunctii::Compile() {
    FScriptEng->Clear();
    // The marks are keyed by the address of a compiled routine, so they must not outlive the
    // compile: a new function placed at an old address would inherit its error.
    FOprite.clear();
    // Comes before the library is compiled, because its text calls these functions and uses these
    // variables.
    Inregistreaza();

    const TFolderCache* cache = FNVEng->VarNV()->FccDateCache.get();
    if (!cache) return {};

    TEroareCompilare eroare;
    QStringList biblioteca;
    // A missing library is not an error. The text stays empty, and the lists are loaded all the
    // same.
    if (cache->FileExists2(FisierBiblioteca)) {
        biblioteca = LiniiScriptTraduse(*FNVEng, cache->OpenStrings(FisierBiblioteca).join(u'\n'), true);
        try {
            FScriptEng->Compile(biblioteca.join(u'\n'));
        } catch (const EScript& e) {
            // An EScript brings its own position. The other exceptions have none, so the engine is
            // asked where it stopped.
            eroare = {e.Message(), e.Position()};
        } catch (const Exception& e) { // of a function that computes a constant
            eroare = {e.Message(), FScriptEng->FailPosition()};
        }
    }
    TraduceMesajSiStergeDetaliu(eroare.ErrorMsg, eroare.ErrorPos);
    // Runs after a failed compile too, since the lists are built from files and the library's
    // text, not from the compiled program.
    IncarcaListele(biblioteca);
    return eroare;
}

// Needs the cache to exist: it is dereferenced without a test, and Compile has already returned
// when it is null.
void TScriptFunctii::IncarcaListele(const QStringList& biblioteca) {
    const TFolderCache& cache = *FNVEng->VarNV()->FccDateCache;
    // Answers whether the file was there, and leaves the list untouched when it was not. The
    // assignment replaces the whole list object, so the locale setting is made after it.
    const auto incarca = [&](TStringList& lista, const QString& fisier) {
        if (!cache.FileExists2(fisier)) return false;
        lista = TStringList(cache.OpenStrings(fisier));
        lista.SetUseLocale(false);
        return true;
    };
    incarca(FFunctiiDebitare, FisierDebitare);
    incarca(FFunctiiOtel, FisierOtel);
    // The plant's own list wins when it exists. With a locked database no default list is built
    // either, and nothing is written.
    if (incarca(FFunctiiPlusIf, FisierPlusIf) || FNVEng->BazaDeDateBlocata()) return;

    // Until the plant writes its own list, every function may serve as a condition.
    FFunctiiPlusIf = TStringList(ListaFunctiiScript(TStringList(biblioteca)));
    // The list in memory is already usable, so a failed write is only logged. While the file is
    // missing, the next Compile builds the list again.
    try {
        ScrieTextInFisier(FFunctiiPlusIf.Text(), FNVEng->VarNV()->sDatePath + FisierPlusIf);
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(FisierPlusIf + u": "_s + e.Message());
    }
}

// Only declares the variables. Ruleaza gives them their values before each call.
void TScriptFunctii::Inregistreaza() {
    InregistreazaArticolele();
    InregistreazaTabelele();
    InregistreazaValorile();
    InregistreazaAccesoriile();

    FScriptEng->AddVariable(u"NVEngine: Variant"_s);
    FScriptEng->AddVariable(u"NVParentReport: Variant"_s);
    FScriptEng->AddVariable(u"Val: TFuncScriptVal"_s);
    for (const TVariabilaMesaj& variabila : VariabileMesaj) FScriptEng->AddVariable(variabila.Nume + u": String"_s);
}

void TScriptFunctii::InregistreazaArticolele() {
    // One body serves both declarations below, as their parameters stand at the same positions and
    // only the type of argument 11 differs. Without a callback or a code nothing is added and the
    // script gets 0.
    const auto adaugaPiesa = [this](ScriptCall& c) -> ScriptValue {
        if (!FAddCutItem || c[0].ToText().isEmpty()) return 0.0;
        // The two declarations meet here: a Boolean True becomes "X" and False an empty text,
        // while the text of NV_AddCutItem2 passes unchanged. The callback therefore receives a
        // text in both cases.
        const ScriptValue& marca = c[11];
        const QString optimizare = marca.Kind() != ScriptValue::kBool ? marca.ToText()
                                   : marca.ToBool()                   ? u"X"_s
                                                                      : QString();
        // The copy stays valid for the whole call, whereas calling through the member would run a
        // callable that is overwritten meanwhile.
        const auto adauga = FAddCutItem; // a function that it calls replaces the member
        return adauga({Articol(c, 6), c[1].ToDouble(), c[2].ToDouble(), int(c[3].ToInt()), c[4].ToDouble(),
                       c[5].ToDouble(), optimizare, c[12].ToText(), c[13].ToDouble()});
    };
    // %1 is the name and %2 the type and default of OptimizationNeeded. Positions count from 0:
    // Code is 0, SourceTable 6, OptimizationNeeded 11 and LengthAdjustment 13. A parameter
    // inserted in the middle shifts the indexes read above.
    const QString piesa =
        u"function %1(Code: String; Length: Double; NumberOfPieces: Double = 1; NumberOfCutedPieces: Integer = 0; "
        u"Angle1: Double = 90; Angle2: Double = 90;SourceTable: Integer = 0; BaseColor: String = ''; "
        u"IntApplColor: String = ''; ExtApplColor: String = ''; RabbetApplColor: String = ''; "
        u"OptimizationNeeded: %2; Positioning: String = ''; LengthAdjustment: Double = 0): Double"_s;
    FScriptEng->AddFunction(piesa.arg(u"NV_AddCutItem"_s, u"Boolean = False"_s), adaugaPiesa, Categorie);
    FScriptEng->AddFunction(piesa.arg(u"NV_AddCutItem2"_s, u"String = ''"_s), adaugaPiesa, Categorie);

    // Price is argument 7 and Description 8, after the table and the four colours. A 0 is passed
    // in the place where NV_AddCutItem passes its length.
    FScriptEng->AddFunction(
        u"function NV_AddItem(Code: String; Quantity: Double; SourceTable: Integer = 0; BaseColor: String = ''; "
        u"IntApplColor: String = ''; ExtApplColor: String = ''; RabbetApplColor: String = ''; Price: Double = 0; "
        u"Description: String = ''): Double"_s,
        [this](ScriptCall& c) -> ScriptValue {
            if (!FAddItem || c[0].ToText().isEmpty()) return 0.0;
            const auto adauga = FAddItem; // a function that it calls replaces the member
            return adauga({Articol(c, 2), 0, c[1].ToDouble(), c[7].ToDouble(), c[8].ToText()});
        },
        Categorie);

    // All arguments are handed on in their declared order, defaults included, so the declaration
    // fixes what each position means to PROFILEXP. Without a callback the script gets False.
    FScriptEng->AddFunction(
        u"function ProfilExp(Cod: String; Culoare: String = ''; Catitate: Variant = '1'; NrBuc: Variant = '1'; "
        u"PozProfil: String = ''; U1: Double = -1; U2: Double = -1; SubSerie: String = ''; UBeta1: Double = 90; "
        u"UBeta2: Double = 90): Boolean"_s,
        [this](ScriptCall& c) -> ScriptValue {
            return FExecutaFunctie && FExecutaFunctie(u"PROFILEXP"_s, ParametriRegula(c, 0));
        },
        Categorie);

    FScriptEng->AddFunction(
        u"function ExecFunc(FunctionName: String; Param1: Variant; Param2: Variant = ''; Param3: Variant = ''; "
        u"Param4: Variant = ''; Param5: Variant = ''; Param6: Variant = ''; Param7: Variant = ''; "
        u"Param8: Variant = ''; Param9: Variant = ''; Param10: Variant = ''): Boolean"_s,
        [this](ScriptCall& c) -> ScriptValue {
            if (!FExecutaFunctie) return false;
            // Argument 0 is the function's name, so the parameters start at 1. Trailing empty ones
            // are cut, since unused parameters default to an empty text, but one is kept because
            // Param1 is required. The values 'a', '', 'b' stay three, 'a', '' becomes one, and a
            // single '' stays.
            QStringList param = ParametriRegula(c, 1);
            while (param.size() > 1 && param.last().isEmpty()) param.removeLast();
            return FExecutaFunctie(c[0].ToText(), param);
        },
        Categorie);
}

void TScriptFunctii::InregistreazaTabelele() {
    // The getter runs whenever a script calls the function, not at registration, so the script
    // gets the table that is current at that moment.
    const auto tabel = [this](const QString& nume, std::function<const TDataSet*()> care) {
        FScriptEng->AddFunction(
            u"function %1: TKSClientDataSet"_s.arg(nume),
            [care = std::move(care)](ScriptCall&) { return ScriptValue(care()); }, Categorie);
    };

    struct TTabelCatalog {
        QString Nume;
        TCNCClientDataSet TBazaDateCDS::*Tabel;
        std::optional<TTabelBazaDate> AlSeriei; // has a procedure that opens it
    };
    // Static because the lambdas below keep references to its rows and are called long after this
    // method has returned.
    static const TTabelCatalog catalog[] = {
        {u"cdsProfile"_s, &TBazaDateCDS::cdsProfile, tabProfile},
        {u"cdsColor"_s, &TBazaDateCDS::cdsCulori, tabCulori},
        {u"cdsAppliedColor"_s, &TBazaDateCDS::cdsCuloriApl, tabCuloriApl},
        {u"cdsPlatingColor"_s, &TBazaDateCDS::cdsCuloriPlc, tabCuloriPlc},
        {u"cdsHardware"_s, &TBazaDateCDS::cdsArticoleFeronerie, {}},
        {u"cdsGlass"_s, &TBazaDateCDS::cdsTipuriUmplutura, {}},
    };
    for (const TTabelCatalog& t : catalog) {
        tabel(t.Nume, [this, &t] { return &(FNVEng->TabConsDeb()->*t.Tabel); });
        if (!t.AlSeriei) continue;
        FScriptEng->AddFunction(
            u"procedure %1Open"_s.arg(t.Nume),
            [this, &t](ScriptCall&) {
                // The filter is dropped in every case, while the series is set only when the
                // running function was given one.
                TBazaDateCDS& baza = *FNVEng->TabConsDeb();
                (baza.*t.Tabel).SetFiltered(false);
                // A colour-code function runs outside the walks and is told no series; asking for none would close the
                // tables that the calculation is reading.
                if (FFuncScriptVal && !FFuncScriptVal->FPrSeries.isEmpty())
                    baza.SeteazaSerie(FFuncScriptVal->FPrSeries, {*t.AlSeriei});
                return ScriptValue();
            },
            Categorie);
    }

    // These tables belong to the order, so a script that runs without one gets a null table.
    tabel(u"cdsCons"_s, [this] { return FCFU ? FCFU->FConsum.get() : nullptr; });
    tabel(u"cdsConsElm"_s, [this] { return FCFU ? FCFU->FConsumElement.get() : nullptr; });
    tabel(u"cdsCutDim"_s, [this] { return FCFU ? FCFU->FcdsDimDebGen.get() : nullptr; });
    tabel(u"cdsDimGeam"_s, [this] { return FCFU && FNVEng->DateList() ? &FNVEng->DateList()->cdsDimGeam : nullptr; });
}

// Registers two separate stores. Device values go through FDevicePersistentVal to a file and
// outlive the engine, while the plain ones are held in FPersistentVal and are not written there.
void TScriptFunctii::InregistreazaValorile() {
    FScriptEng->AddFunction(
        u"function NV_GetDevicePersistentVal(AName: String): Variant"_s,
        [this](ScriptCall& c) {
            // A device value takes two keys: X is kept as X_str for the text and X_type for its
            // type. Without a type the text cannot be turned back into a value, so the script gets
            // an empty one.
            const auto citeste = [&](const QString& sufix) {
                return FDevicePersistentVal->ReadString(SectiuneValori, c[0].ToText() + sufix, {});
            };
            const QString tip = citeste(u"_type"_s);
            return tip.isEmpty() ? ScriptValue() : ScriptValue(TextCuTipInVariant(citeste(u"_str"_s), tip, false));
        },
        Categorie);
    FScriptEng->AddFunction(
        u"procedure NV_SetDevicePersistentVal(AName: String; AValue: Variant)"_s,
        [this](ScriptCall& c) {
            // Changes the copy in memory and notes the key for SalveazaValorileDispozitivului. A
            // key written many times is listed once, and its latest text is what gets saved.
            const auto scrie = [&](const QString& sufix, const QString& text) {
                const QString cheie = c[0].ToText() + sufix;
                FDevicePersistentVal->WriteString(SectiuneValori, cheie, text);
                if (!FCheiSchimbate.contains(cheie)) FCheiSchimbate += cheie;
            };
            const TTextCuTip valoare = VariantInTextCuTip(c[1].ToVariant(), true);
            scrie(u"_str"_s, valoare.Text);
            scrie(u"_type"_s, valoare.Tip);
            return ScriptValue();
        },
        Categorie);

    // An unknown name gives an empty Variant and adds no entry.
    FScriptEng->AddFunction(
        u"function NV_GetPersistentVal(AName: String): Variant"_s,
        [this](ScriptCall& c) { return ScriptValue(FPersistentVal.value(c[0].ToText())); }, Categorie);
    FScriptEng->AddFunction(
        u"procedure NV_SetPersistentVal(AName: String; AValue: Variant)"_s,
        [this](ScriptCall& c) {
            FPersistentVal.insert(c[0].ToText(), c[1].ToVariant());
            return ScriptValue();
        },
        Categorie);
    FScriptEng->AddFunction(
        u"procedure NV_ClearPersistentVal"_s,
        [this](ScriptCall&) {
            FPersistentVal.clear();
            return ScriptValue();
        },
        Categorie);
}

void TScriptFunctii::InregistreazaAccesoriile() {
    FScriptEng->AddFunction(
        u"procedure NV_AddAccessory(Code: String; Quantity: Double; Price: Double = 0; Obs: String = '')"_s,
        [this](ScriptCall& c) {
            // Without an order the call does nothing and the script goes on.
            if (!FCFU) return ScriptValue();
            const TRezultatAccesoriu rezultat =
                FCFU->AddAccessory(c[0].ToText(), c[1].ToDouble(), c[2].ToDouble(), c[3].ToText());
            // A procedure has no result that could report a refusal, so the message is thrown and
            // ends the call unless the script handles it.
            if (!rezultat.Mesaj.isEmpty()) throw EMesajUtilizator(rezultat.Mesaj);
            return ScriptValue();
        },
        Categorie);
    FScriptEng->AddFunction(
        u"procedure NV_AddOrModifyAccessory(Code: String; Quantity: Double; Price: Double = 0; Obs: String = '')"_s,
        [this](ScriptCall& c) {
            // A refusal is worded in one of two ways, depending on whether
            // FabricaSelectieAccesorii is set. Without an order the left side is false and nothing
            // is thrown.
            if (FCFU && !FCFU->AddOrModifyAccessory(c[0].ToText(), c[1].ToDouble(), c[2].ToDouble(), c[3].ToText()))
                throw EMesajUtilizator(FormateazaMesaj(FabricaSelectieAccesorii
                                                           ? FNVEng->RS()->rsInListaDeAccNuExistaX
                                                           : FNVEng->RS()->rsAccXNuAFostAdaugatSauModificat,
                                                       {c[0].ToText()}));
            return ScriptValue();
        },
        Categorie);
    FScriptEng->AddFunction(
        u"procedure NV_DeleteAccessory(Code: String)"_s,
        [this](ScriptCall& c) {
            if (!FCFU) return ScriptValue();
            // A failed deletion counts as an error only without FabricaSelectieAccesorii and when
            // the order still holds the accessory. Deleting a code that is not in the list is
            // therefore accepted silently. The list is searched after the attempt, so it shows
            // what that left.
            const QString cod = c[0].ToText();
            if (!FCFU->DeleteAccessory(cod) && !FabricaSelectieAccesorii && AreAccesoriul(*FCFU, cod))
                throw EMesajUtilizator(FormateazaMesaj(FNVEng->RS()->rsAccXNuAFostSters, {cod}));
            return ScriptValue();
        },
        Categorie);
}

// ---- Running ----

TRezultatFunctieScript TScriptFunctii::Execute(const QString& AFunctionName, const QStringList& AParams,
                                               TFuncScriptVal* AFuncScriptVal) {
    TRezultatFunctieScript rezultat;
    if (AFunctionName.isEmpty()) return rezultat;

    const TNVTrsStringsV2& rs = *FNVEng->RS();
    const ScriptRoutine* functie = FScriptEng->Find(AFunctionName, true);
    // A function with one required parameter out of three accepts one to three texts; none or four
    // give a message before any script code runs. The upper limit also keeps the lookup by
    // position in Ruleaza within Params.
    if (!functie)
        rezultat.MsgErr = FormateazaMesaj(rs.rsNuExistaFunctiaX, {AFunctionName});
    else if (AParams.size() < functie->Required)
        rezultat.MsgErr =
            FormateazaMesaj(rs.rsXFunctiaXNecesitaMinimXParametrii, {{}, AFunctionName, IntInText(functie->Required)});
    else if (AParams.size() > std::ssize(functie->Params))
        rezultat.MsgErr = FormateazaMesaj(rs.rsXFunctiaXNecesitaMaximXParametrii,
                                          {{}, AFunctionName, IntInText(std::ssize(functie->Params))});
    else // a function that never ends is waited for once, not for every element of the order
        rezultat.MsgErr = FOprite.value(functie);
    // FOprite gives an empty text for a function that it does not hold, so an empty message means
    // that the call may go ahead.
    if (!rezultat.MsgErr.isEmpty()) return rezultat;

    // A call inside another one gives the outer one its variables back.
    std::vector<std::pair<QString, ScriptValue>> exterioare;
    // The outermost call has nothing to give back. Its variables keep their last values, which
    // ScriptVar can then read.
    if (FNrApeluri > 0) {
        exterioare.emplace_back(u"Val"_s, FScriptEng->Var(u"Val"_s));
        for (const TVariabilaMesaj& v : VariabileMesaj) exterioare.emplace_back(v.Nume, FScriptEng->Var(v.Nume));
    }
    // These guards undo themselves on every way out. FFuncScriptVal must be in place before
    // Ruleaza, which hands it to the script as Val, and FNrApeluri is 1 during the outermost call.
    const QScopedValueRollback valori(FFuncScriptVal, AFuncScriptVal);
    const QScopedValueRollback apeluri(FNrApeluri, FNrApeluri + 1);
    const TVederiComanda vederi(FCFU);
    try {
        Ruleaza(*functie, AParams, rezultat);
    } catch (const Exception& e) {
        // Ruleaza turns a script fault into a message itself, so this is for other exceptions. A
        // user message keeps its text behind the prefix, while the rest is translated.
        rezultat.MsgErr = u"Script Exception (TScriptFunctii)("_s + AFunctionName + u"): "_s + e.Message();
        if (!EsteExceptieMesajUtilizator(e)) rezultat.MsgErr = TraduceMesajExceptie(rezultat.MsgErr);
    }
    // Stands after the catch so that the outer call gets its variables back even when the inner
    // one failed. The inner messages are not lost, as they are already in rezultat.
    for (const auto& [nume, valoare] : exterioare) FScriptEng->SetVar(nume, valoare);
    return rezultat;
}

void TScriptFunctii::Ruleaza(const ScriptRoutine& functie, const QStringList& param, TRezultatFunctieScript& rezultat) {
    FScriptEng->SetVar(u"NVEngine"_s, IdentitateScript(*FNVEng));
    FScriptEng->SetVar(u"NVParentReport"_s, 0);
    FScriptEng->SetVar(u"Val"_s, ScriptValue(FFuncScriptVal));
    // Blanked so that messages of an earlier call are not taken for those of this one.
    for (const TVariabilaMesaj& variabila : VariabileMesaj) FScriptEng->SetVar(variabila.Nume, QString());

    std::vector<ScriptValue> argumente;
    for (const QString& text : param) {
        // One value is pushed for each text, so the size so far is the index of the parameter
        // being filled. A Float parameter turns "2.5" into the number 2.5, while other types are
        // passed as text.
        const bool real = functie.Params[argumente.size()].Type == stFloat;
        argumente.push_back(real ? ScriptValue(TextPunctInFloat(text)) : ScriptValue(text));
    }

    bool esuat = false;
    try {
        const ScriptValue valoare = FScriptEng->Call(functie, argumente);
        // A procedure has no result, so Rezultat keeps its initial value.
        if (functie.Result != stNone) rezultat.Rezultat = valoare.ToVariant();
    } catch (const EScript& e) {
        esuat = true;
        rezultat.MsgErr = u"%1 (at %2 in '%3')"_s.arg(TraduceMesajExceptie(e.Message()), e.Position(), functie.Name);
        // Only a stop of the outermost call is remembered; a function stopped inside another one
        // is run again next time. Once marked, Execute answers with this text and does not start
        // the function.
        if (FNrApeluri == 1 && EsteOprire(e)) FOprite.insert(&functie, rezultat.MsgErr);
    }
    // After a fault only the two block messages are read, so a block set before it still holds.
    // Reading ErrorMsg as well would overwrite the fault's text in MsgErr.
    for (const TVariabilaMesaj& variabila : VariabileMesaj)
        if (!esuat || variabila.SiLaEroare) rezultat.*variabila.Camp = TextDinScript(*FScriptEng, variabila.Nume);
}

bool TScriptFunctii::ExistaFunctie(const QString& ANume) const { return FScriptEng->Find(ANume, false); }

// Replaces a code only where it is a whole quoted literal: changing A1 to B2 alters 'A1' but
// neither 'A10' nor an unquoted A1, and letter case must match. Only the stored file changes here,
// so the engine keeps running the old text until the next Compile.
void TScriptFunctii::ModificaCodInScript(const QString& CodV, const QString& CodN) {
    TFolderCache* cache = FNVEng->VarNV()->FccDateCache.get();
    if (!cache || !cache->FileExists2(FisierBiblioteca)) return;
    QStringList linii = cache->OpenStrings(FisierBiblioteca);
    linii.replaceInStrings(u'\'' + CodV + u'\'', u'\'' + CodN + u'\'');
    cache->SaveStrings(linii, FisierBiblioteca);
}

// Between calls this shows what the last outermost call left, because Execute restores variables
// only after nested ones.
QVariant TScriptFunctii::ScriptVar(const QString& AVarName) { return FScriptEng->Var(AVarName).ToVariant(); }

double TScriptFunctii::ScriptVarDouble(const QString& AVarName) { return NumarDinScript(*FScriptEng, AVarName); }
