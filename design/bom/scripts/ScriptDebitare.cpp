// Compiles and runs the cutting script. The names registered here are a contract with the plant's scripts.
#include "design/bom/scripts/ScriptDebitare.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Mesaje.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/script/Script.h"
#include "platform/sql/SqlQuery.h"

namespace {

// Hosts one script engine, compiles the cutting script into it and runs it for one window at a
// time. Execute compiles only when the text differs from the one last compiled, then sets the
// variables that Compileaza declared, runs the script and collects its messages. Faults are caught
// in Execute and turned into messages as well. A run that ends in a stop is remembered with its
// messages, and the same text then gets that answer without running until UitaOpririle or a new
// compile clears it.
struct TTestProfil {
    QString Nume;
    bool (TFunctiiNVBaza::*Test)(const QString&) const;
};
// Builds a row from one identifier, so the name that scripts call and the member that answers
// cannot drift apart: RO_ProfilT gives the text "RO_ProfilT" and the address of that member.
// Renaming the member therefore renames the script function too.
#define TEST_PROFIL(Nume)                                                                                              \
    { u"" #Nume ""_s, &TFunctiiNVBaza::Nume }
const TTestProfil TesteProfil[] = {
    TEST_PROFIL(RO_ProfilCuSipca),     TEST_PROFIL(RO_ProfilSipca),
    TEST_PROFIL(RO_ProfilT),           TEST_PROFIL(RO_ProfilBandou),
    TEST_PROFIL(RO_ProfilToc),         TEST_PROFIL(RO_ProfilPrag),
    TEST_PROFIL(RO_ProfilCcv),         TEST_PROFIL(RO_ProfilCcvInterior),
    TEST_PROFIL(RO_ProfilCcvExterior), TEST_PROFIL(RO_ProfilCcvInversor),
    TEST_PROFIL(RO_ProfilStulp),       TEST_PROFIL(RO_ProfilCcvBandou),
    TEST_PROFIL(RO_ProfilAdausToc),    TEST_PROFIL(RO_ProfilCcvStulpCcvbandouCcvInv),
    TEST_PROFIL(RO_ProfilImbinare),    TEST_PROFIL(RO_ProfilPtDebitare),
};
#undef TEST_PROFIL

// Execute sets each of these by the name before the colon, so a name changed here must change
// there as well.
const QString Variabile[] = {
    u"NVEngine: Variant"_s,   u"Window: TFereastraUsa"_s, u"cdsProfile: TDataSet"_s,
    u"cdsCut: TDataSet"_s,    u"UniQuery1FR: TQuery"_s,   u"UniQuery2FR: TQuery"_s,
    u"UniQuery3FR: TQuery"_s, u"WarningMsg: String"_s,    u"ErrorMsg: String"_s,
};

} // namespace

TScriptDebitare::TScriptDebitare(TNVEngine& NVEngine) : FNVEng(&NVEngine), FScriptEng(CreeazaScript()) {}

TScriptDebitare::~TScriptDebitare() = default;

// The new text is recorded only after Compile returns. If compiling throws, FOldScrip stays empty
// and the next Execute compiles again instead of running an incomplete program.
void TScriptDebitare::Compileaza(const QString& AScript) {
    FOldScrip.clear();
    FOprire.reset();
    FScriptEng->Clear();
    // The lambda keeps a reference to the table row, which works because TesteProfil lives as long
    // as the program.
    for (const TTestProfil& test : TesteProfil)
        FScriptEng->AddFunction(
            u"function %1(TipProfil: String): Boolean"_s.arg(test.Nume),
            [this, &test](ScriptCall& c) { return ScriptValue((FNVEng->FunctiiNV()->*test.Test)(c[0].ToText())); });
    using TClasa = ScriptClass<TFereastraUsa>;
    FScriptEng->AddClass<TFereastraUsa>(u"TFereastraUsa"_s, u"TObject"_s)
        .Property(u"Width: Double"_s, [](ScriptCall& c) { return ScriptValue(TClasa::Self(c).Width()); })
        .Property(u"Height: Double"_s, [](ScriptCall& c) { return ScriptValue(TClasa::Self(c).Height()); });
    for (const QString& variabila : Variabile) FScriptEng->AddVariable(variabila);

    FScriptEng->Compile(TextScriptTradus(*FNVEng, AScript, false));
    FOldScrip = AScript;
}

TMesajeScript TScriptDebitare::Execute(const QString& AScript, TFereastraUsa* AWindow, TKSClientDataSet* AcdsProfile,
                                       TKSClientDataSet* AcdsCut) {
    TMesajeScript mesaje;
    if (AScript.isEmpty()) return mesaje;
    if (FOprire && AScript == FOldScrip) return *FOprire;

    Script& script = *FScriptEng;
    // Tells a fault during the run from an earlier one. WarningMsg belongs to this window only
    // once it has been blanked above the run.
    bool pornit = false;
    try {
        if (AScript != FOldScrip) Compileaza(AScript);
        TDateLoc* date = FNVEng->DateLoc();
        script.SetVar(u"NVEngine"_s, IdentitateScript(*FNVEng));
        script.SetVar(u"Window"_s, ScriptValue(AWindow));
        script.SetVar(u"cdsProfile"_s, ScriptValue(AcdsProfile));
        script.SetVar(u"cdsCut"_s, ScriptValue(AcdsCut));
        script.SetVar(u"UniQuery1FR"_s, ScriptValue(date ? &date->UniQuery1FR : nullptr));
        script.SetVar(u"UniQuery2FR"_s, ScriptValue(date ? &date->UniQuery2FR : nullptr));
        script.SetVar(u"UniQuery3FR"_s, ScriptValue(date ? &date->UniQuery3FR : nullptr));
        script.SetVar(u"WarningMsg"_s, QString());
        script.SetVar(u"ErrorMsg"_s, QString());
        pornit = true;
        script.Run();
        // Reached only when Run returns. After a script fault the error comes from the exception
        // instead.
        mesaje.ErrorMsg = TextDinScript(script, u"ErrorMsg"_s);
    } catch (const EScript& e) {
        mesaje = MesajeleErorii(e);
        if (EsteOprire(e)) FOprire = mesaje;
    } catch (const Exception& e) {
        mesaje.ErrorMsg = u"Script Exception (TScriptDebitare): "_s + e.Message();
        if (!EsteExceptieMesajUtilizator(e)) mesaje.ErrorMsg = TraduceMesajExceptie(mesaje.ErrorMsg);
        return mesaje;
    }
    // A warning that the script set before it failed is still reported beside the error.
    if (pornit) mesaje.WarningMsg = TextDinScript(script, u"WarningMsg"_s);
    return mesaje;
}

QVariant TScriptDebitare::ScriptVar(const QString& AVarName) { return FScriptEng->Var(AVarName).ToVariant(); }
