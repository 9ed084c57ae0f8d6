// Decides whether an accessory's script must run, runs it with its variables, and stores what it left in the cache.
#include "design/bom/scripts/ScriptAccesorii.h"

#include "KSComponents/drawing/KSGraphicsGlobal.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/Numere.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsEngineV2.h"
#include "design/calculation/consumption/CalculareAdausuriText.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/definitions/parts/CustomAccesorii.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"
#include "platform/script/Script.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

// The name by which a script's text refers to the common text as a unit. Compileaza also reports
// errors in that text under it.
const QString UnitateComuna = u"CommonUnit"_s;

// Names that a script may use without declaring them, beside its parameters.
const QString Variabile[] = {
    u"NVEngine"_s, u"NVParentReport"_s, u"KSGraphicsGlobal"_s,      u"FinalPrice"_s,
    u"UgValue"_s,  u"U_Value"_s,        u"Description"_s,           u"MaxDrawW"_s,
    u"MaxDrawH"_s, u"CanvasDPI"_s,      u"ViewFromInside"_s,        u"WarningMsg"_s,
    u"ErrorMsg"_s, u"Scale"_s,          u"rho_FactorReflexieExt"_s, u"tau_FactorTransmisieExt"_s,
    u"OffsetX"_s,  u"OffsetY"_s,        u"UMToDisplay"_s,
};

// What a script is told of its accessory and of the window, sash and glass on which that lies.
std::vector<TNVNameValuePair> ParametriDerivati(TCustomAccesorii& lista, int i, const TAccesoriu& acc,
                                                bool paramsInit) {
    // These values are appended after the accessory's own parameters. Parametru searches from the
    // back and PuneVariabilele writes from the front, so a derived value wins over an own
    // parameter of the same name. CacheVechi and ScrieCache look them up by these names too; a
    // renamed entry would read as 0 or empty there.
    const TCuloareSimplu culoare = lista.CuloareParinte(i);
    return {
        {u"ParentFrameProfileWidth"_s, lista.ParentFrameProfileWidth(i)},
        {u"Angle1"_s, acc.U1},
        {u"Angle2"_s, acc.U2},
        {u"ParentType"_s, int(lista.TipParinte())},
        {u"Width"_s, acc.X},
        {u"Height"_s, acc.Y},
        {u"AccColor"_s, acc.Culoare},
        {u"AccColorCode"_s, acc.CodCuloare},
        {u"DelivOnWnd"_s, acc.LivrarePeFer},
        {u"ParentOutsideOpening"_s, lista.DeschidereExtCcvParinte(i)},
        {u"ParentOpeningType"_s, lista.TipDeschidereCcvParinte(i)},
        {u"ParentSashCode"_s, lista.CodCcvParinte(i)},
        {u"ParentThresholdCode"_s, lista.CodPragParinte(i)},
        {u"ParentDownFrameCode"_s, lista.CodRamaJosParinte(i)},
        {u"ParentDornmass"_s, lista.DornmassParinte(i)},
        {u"ParentHandleHeight"_s, lista.InaltimeManerFaltParinte(i)},
        {u"ParentIntHandleCode"_s, lista.CodManerIntParinte(i)},
        {u"ParentExtHandleCode"_s, lista.CodManerExtParinte(i)},
        {u"ParentProfileSeries"_s, lista.SerieProfileParinte(i)},
        {u"ParentProfileSubSeries"_s, lista.SubSerieProfileParinte(i)},
        {u"ParentWidth"_s, lista.WidthParinte(i)},
        {u"ParentTotalWidth"_s, lista.TotalWidthParinte(i)},
        {u"ParentHeight"_s, lista.HeightParinte(i)},
        {u"ParentTotalHeight"_s, lista.TotalHeightParinte(i)},
        {u"ParentBaseColor"_s, culoare.Baza},
        {u"ParentIntColor"_s, culoare.AplInt},
        {u"ParentExtColor"_s, culoare.AplExt},
        {u"ParentGlass"_s, lista.TermopanParinte(i)},
        {u"ParentGlassThickness"_s, lista.GrosimeTermopanParinte(i)},
        {u"ParamsInit"_s, paramsInit},
    };
}

// The inputs that a cache remembers.
const struct {
    QString Nume;
    // A pointer to the cache's field lets one table serve both the comparison in CacheVechi and
    // the storing in ScrieCache, so an input added here is handled in both.
    double TAccScriptCache::*Camp;
    // The largest difference that still counts as unchanged. With 0.001, a width going from 1000
    // to 1000.0005 keeps the cache, and one going to 1000.002 makes it stale.
    double Toleranta;
} IntrariReale[] = {
    {u"Angle1"_s, &TAccScriptCache::InAngle1, 0.01},
    {u"Angle2"_s, &TAccScriptCache::InAngle2, 0.01},
    {u"Width"_s, &TAccScriptCache::InWidth, 0.001},
    {u"Height"_s, &TAccScriptCache::InHeight, 0.001},
};
// Texts are compared exactly, so a difference in case alone makes the script run again.
const std::pair<QString, QString TAccScriptCache::*> IntrariText[] = {
    {u"AccColor"_s, &TAccScriptCache::InAccColor},
    {u"ParentProfileSeries"_s, &TAccScriptCache::InParentProfileSeries},
    {u"ParentProfileSubSeries"_s, &TAccScriptCache::InParentProfileSubSeries},
    {u"ParentBaseColor"_s, &TAccScriptCache::InParentBaseColor},
    {u"ParentIntColor"_s, &TAccScriptCache::InParentIntColor},
    {u"ParentExtColor"_s, &TAccScriptCache::InParentExtColor},
    {u"ParentGlass"_s, &TAccScriptCache::InParentGlass},
};

// A parameter's value as a variable of the declared type takes it.
ScriptValue ValoarePentruTip(const ScriptValue& valoare, ScriptType tip) {
    const ScriptValue::EKind fel = valoare.Kind();
    // Numbers and booleans pass unchanged whatever the declared type; only texts, Null and the
    // remaining kinds are adapted below.
    if (fel == ScriptValue::kBool || fel == ScriptValue::kInt || fel == ScriptValue::kReal) return valoare;

    const bool esteText = fel == ScriptValue::kText;
    const QString text = esteText ? valoare.ToText() : QString();
    switch (tip) {
    // A text that cannot be read as a number becomes 0 rather than an error, for the other numeric
    // types as well.
    case stInteger: return TextInIntreg(text).value_or(0);
    case stInt64: return TextInIntreg64(text).value_or(0);
    case stFloat: return TextPunctInFloatDef(text, 0);
    case stString: return valoare.IsNull() ? ScriptValue(QString()) : valoare;
    // Being non-empty is what counts: the text "0" gives true, and only an empty text gives false.
    case stBoolean: return esteText ? ScriptValue(!text.isEmpty()) : valoare;
    default: return valoare;
    }
}

} // namespace

TScriptAccesorii::TScriptAccesorii(TNVEngine& NVEngine) : FNVEng(&NVEngine) {}

// Defined here, where Script is a complete type, as destroying an owned script requires.
TScriptAccesorii::~TScriptAccesorii() = default;

Script& TScriptAccesorii::ScriptEng() {
    if (FScriptEng) return *FScriptEng;
    FScriptEng = CreeazaScript();
    FScriptEng->SetMaskFloatErrors(true);
    // The callback reads FCommonUnit when a unit is asked for, not now, so the field must hold the
    // current text before anything is compiled. Other unit names are answered with nothing.
    FScriptEng->SetUnits([this](const QString& nume) {
        return SameName(nume, UnitateComuna) ? std::optional(FCommonUnit) : std::nullopt;
    });
    return *FScriptEng;
}

Script& TScriptAccesorii::ScriptEngForEditor() {
    // NV_Line stands for the whole set: if it is found, the functions are taken as registered. The
    // call of ScriptEng also creates the engine that the return below dereferences.
    if (!ScriptEng().Find(u"NV_Line"_s, false)) InregistreazaFunctiile();
    return *FScriptEng;
}

// The canvas is kept as a pointer, so it must live as long as requests are made with it. It may be
// null; Execute then leaves out its own canvas work.
void TScriptAccesorii::InitDrawing(TVCLCanvasEml* AVCLCanvasEml, int ADepX, int ADepY, int ABorder, int AMaxDrawW,
                                   int AMaxDrawH) {
    FKSCanvas = AVCLCanvasEml;
    FDepX = ADepX;
    FDepY = ADepY;
    FBorder = ABorder;
    FMaxDrawW = AMaxDrawW;
    FMaxDrawH = AMaxDrawH;
    // The offset includes the border: an offset of 10 with a border of 5 gives 15.
    FDepXTotal = ADepX + ABorder;
    FDepYTotal = ADepY + ABorder;
    FCanvasDPI = FKSCanvas ? FKSCanvas->FCanvasDPI : 96;
}

// ---- A request ----

TRezultatScriptAcc TScriptAccesorii::Execute(const TCerereScriptAcc& Cerere) {
    using enum TTipFiltruDesenAcc;
    using TFata = TTipFiltruInternDesenAcc;

    // This must come first, as the cache, the parameters and the kind of script used below all
    // depend on the chosen accessory.
    Alege(Cerere.TipScript, Cerere.Accesorii, Cerere.IndexAcc, Cerere.ScriptParams, Cerere.ParamsInit);
    // The object is reused between requests, so the face filter and the zoom of the previous one
    // are reset.
    FFiltruDesen = FFiltruDesenCurent = TFata::Nedefinit;
    FZoomIncadrare = 1;
    // Drawing starts with a solid black pen and brush, whatever the canvas was used for before.
    if (FKSCanvas) {
        FKSCanvas->FKSBrush.SetStyle(bsSolid);
        FKSCanvas->FKSBrush.SetColor(clBlack);
        FKSCanvas->FKSPen.SetStyle(psSolid);
        FKSCanvas->FKSPen.SetColor(clBlack);
    }

    TRezultatScriptAcc rezultat;
    // A reference to the base part of the result: assigning to it fills in the messages and leaves
    // swScriptRecalculat alone.
    TMesajeScript& mesaje = rezultat;
    // Without an accessory there is no cache, so the script has to run. The order of the tests
    // matters, since CacheVechi reads the accessory's cache.
    if (Cerere.swPtDebug || !FAccesorii || CacheVechi(Cerere.DataModifScript)) {
        if (Cerere.ProcSetIgnoraScript) Cerere.ProcSetIgnoraScript(true);
        // The guard takes the flag back even when an exception leaves the block; otherwise the
        // caller would go on ignoring the script.
        const auto laSfarsit = qScopeGuard([&] {
            if (Cerere.ProcSetIgnoraScript) Cerere.ProcSetIgnoraScript(false);
        });
        // This has to happen before the run: Ruleaza copies FZoomIncadrare for its drawing and,
        // without an accessory, draws straight on the canvas.
        if (!FAccesorii && PoateIncadra()) MasoaraFaraAccesoriu(Cerere);
        mesaje = Ruleaza(Cerere);
        rezultat.swScriptRecalculat = true;
    }

    if (mesaje.ErrorMsg.isEmpty()) {
        const TTipFiltruDesenAcc filtru = Cerere.TipFiltru;
        const bool ambeleFete = filtru == IntExt || filtru == ExtInt;
        // For a request with both faces this sets the first one: IntExt starts with Int and ExtInt
        // with Ext. The second call of Reia below then gets the opposite face. An undefined filter
        // leaves FFiltruDesen undefined.
        if (filtru != Nedefinit) FFiltruDesen = filtru == Int || filtru == IntExt ? TFata::Int : TFata::Ext;
        if (FAccesorii && PoateIncadra()) IncadreazaCache(ambeleFete);
        mesaje = Reia();
        if (ambeleFete) {
            FFiltruDesen = filtru == IntExt ? TFata::Ext : TFata::Int;
            mesaje = Reia();
        }
    }
    // The error is also written on the canvas, at the offset without the border.
    if (!mesaje.ErrorMsg.isEmpty() && FKSCanvas) {
        FKSCanvas->FKSBrush.SetStyle(bsClear); // the black brush would hide the text
        FKSCanvas->TextOut(FDepX, FDepY, mesaje.ErrorMsg);
    }
    return rezultat;
}

bool TScriptAccesorii::TrebuieRecalculatScriptul(TTipScriptAcc ATipScript, TCustomAccesorii& AAccesorii, int AIndexAcc,
                                                 TDateTime ADataModifScript) {
    // Nothing is run, but the call is not neutral: the accessory asked about becomes the current
    // one, in place of that of an earlier request.
    Alege(ATipScript, &AAccesorii, AIndexAcc, {}, false);
    return CacheVechi(ADataModifScript);
}

// Makes an accessory, or none, the current one and builds its script's variables.
void TScriptAccesorii::Alege(TTipScriptAcc tip, TCustomAccesorii* accesorii, int index,
                             const std::vector<TNVNameValuePair>& parametri, bool paramsInit) {
    FTipScript = tip;
    FAccesorii = accesorii;
    FIndexAcc = index;
    // Without a list the caller's parameters are the script's only ones. With a list they are
    // ignored, and the accessory's own parameters are used together with the derived ones.
    if (!accesorii) {
        FScriptParams = parametri;
        return;
    }
    FScriptParams = Accesoriu().ScriptParams;
    std::ranges::move(ParametriDerivati(*accesorii, index, Accesoriu(), paramsInit), std::back_inserter(FScriptParams));
}

// The last variable of that name.
QVariant TScriptAccesorii::Parametru(const QString& nume) const {
    // The name must match exactly, including case. An unknown name gives an invalid value, which
    // the callers' conversions read as 0, false or empty.
    const auto gasit = std::find_if(FScriptParams.rbegin(), FScriptParams.rend(),
                                    [&](const TNVNameValuePair& pereche) { return pereche.Name == nume; });
    return gasit == FScriptParams.rend() ? QVariant() : gasit->Value;
}

// Looked up at every use: the link texts of a script's articles may add accessories to the list, or delete some.
TAccesoriu& TScriptAccesorii::Accesoriu() const {
    TAccesoriu* accesoriu = FAccesorii->PAccesoriu(FIndexAcc);
    if (!accesoriu) throw EDoNotSendException(u"The script's accessory is not in its list"_s);
    return *accesoriu;
}

// Each kind of script has its own cache on the accessory, so FTipScript must be set before this is
// used.
TAccScriptCache& TScriptAccesorii::Cache() const { return Accesoriu().Cache(FTipScript); }

bool TScriptAccesorii::EsteDesen() const {
    return FTipScript == TTipScriptAcc::Desen || FTipScript == TTipScriptAcc::DesenVExt;
}

// Compares the inputs that Alege has just built with those stored by the last completed run. The
// first difference is enough, and the dates of the used tables are looked at only when everything
// else agrees.
bool TScriptAccesorii::CacheVechi(TDateTime dataModifScript) const {
    const TAccScriptCache& cache = Cache();
    if (cache.swReScript || MaiMicRotunjit(-7, cache.DataModifScript.ToDouble(), dataModifScript.ToDouble()))
        return true;
    // A cache that has no script date is stale as soon as the script has one, however small the
    // difference.
    if (cache.DataModifScript.IsZero() && dataModifScript.ToDouble() > 0) return true;
    for (const auto& intrare : IntrariReale)
        if (std::abs(Parametru(intrare.Nume).toDouble() - cache.*intrare.Camp) > intrare.Toleranta) return true;
    for (const auto& [nume, camp] : IntrariText)
        if (Parametru(nume).toString() != cache.*camp) return true;
    // These two inputs are in neither table, so they are compared here and stored in ScrieCache by
    // hand; a change to one place needs the same in the other.
    if (Parametru(u"DelivOnWnd"_s).toBool() != cache.InDelivOnWnd) return true;
    if (Parametru(u"ParentGlassThickness"_s).toInt() != cache.InParentGlassThickness) return true;
    // Descriptions are stored by language. After a change of language the other inputs still
    // agree, yet the text is missing, so the script must run again.
    if (FTipScript == TTipScriptAcc::Descriere && !cache.ExistaDescriereInLimba(FNVEng->TrsEng()->LangASCIIName()))
        return true;
    return TabeleMaiNoi(cache.OutUsedScriptTablesList);
}

// The list has three lines for each table that a run opened: folder, file, date.
bool TScriptAccesorii::TabeleMaiNoi(const QString& lista) const {
    const TFolderCache* fisiere = FNVEng->VarNV()->FccDateCache.get();
    // No recorded tables, or no source of file dates, means that nothing can be found newer.
    if (lista.isEmpty() || !fisiere) return false;
    // Dropping the carriage returns lets lists with either kind of line end split alike.
    const QStringList linii = QString(lista).remove(u'\r').split(u'\n');
    // An incomplete group at the end is skipped. Three lines and a final line break split into
    // four entries: the group at 0 is read, and at 3 the condition 5 < 4 ends the loop.
    for (qsizetype i = 0; i + 2 < linii.size(); i += 3) {
        const QString& folder = linii[i];
        // A separator is added only between a non-empty folder and the file when the folder does
        // not end in one; an empty folder leaves the bare file name.
        const QString separator = folder.isEmpty() || folder.endsWith(u'\\') ? QString() : u"\\"_s;
        // The recorded date may stand in apostrophes, which are removed before reading. A date
        // that cannot be read becomes the default one, so a file with a real date then counts as
        // newer and the script runs again.
        const TDateTime citit =
            TextInData(QString(linii[i + 2]).remove(u'\''), FormatInvariant()).value_or(TDateTime());
        if (MaiMicRotunjit(-5, citit.ToDouble(), fisiere->GetFileDate(folder + separator + linii[i + 1]).ToDouble()))
            return true;
    }
    return false;
}

// ---- A run ----

TMesajeScript TScriptAccesorii::Ruleaza(const TCerereScriptAcc& cerere) {
    // Creates the engine on first use; the steps called below use FScriptEng directly and rely on
    // it.
    Script& script = ScriptEng();
    // The recorded calls and their bounding box belong to one run. ScrieCache later moves them
    // into the cache, so leftovers would end up in another accessory's drawing.
    FApeluri.clear();
    FCutie = {};
    FFiltruDesenCurent = TTipFiltruInternDesenAcc::Nedefinit;
    FCacheZoom = FZoomIncadrare;
    // Must be worked out before the mark is set below. A cache that was already stale stays so
    // even after a good run when the base text or the common text is empty, so the next request
    // runs again.
    const bool ramaneMarcat =
        FAccesorii && Cache().swReScript && (cerere.ScriptBaza.isEmpty() || cerere.ScriptCommonUnit.isEmpty());
    if (FAccesorii) { // a run that fails leaves the cache stale
        Accesoriu().swModificat = true;
        Cache().OutScriptCache.clear();
        Cache().swReScript = true;
    }

    // Both texts together are the key, as a change in either may cure a script that ran too long.
    // The early return comes after the cache was marked, so the accessory stays stale until the
    // script really runs. Debugging always tries again.
    const QString texte = cerere.ScriptBaza + cerere.ScriptCommonUnit;
    if (!cerere.swPtDebug && FOprite.contains(texte)) return FOprite[texte];

    TMesajeScript mesaje;
    // Tells the handler below whether this run's variables were set. After a failed compilation
    // there is no warning of this run to read.
    bool pornit = false;
    try {
        Compileaza(cerere);
        // With an accessory the run only records.
        const QScopedValueRollback canvas(FKSCanvas, FAccesorii ? nullptr : FKSCanvas);
        PuneVariabilele();
        pornit = true;
        script.Run();
        // The script may change its drawing limits, so they are read back as whole numbers and go
        // into the cache from these fields.
        FMaxDrawW = RoundSigur(NumarDinScript(script, u"MaxDrawW"_s));
        FMaxDrawH = RoundSigur(NumarDinScript(script, u"MaxDrawH"_s));
        mesaje.WarningMsg = TextDinScript(script, u"WarningMsg"_s);
        mesaje.ErrorMsg = TextDinScript(script, u"ErrorMsg"_s);
        if (FAccesorii) {
            ScrieCache(cerere, mesaje);
            // An error that the script reports itself keeps the cache stale, just like one that is
            // thrown, although its results have been stored.
            Cache().swReScript = ramaneMarcat || !mesaje.ErrorMsg.isEmpty();
        }
    } catch (const EScript& e) {
        mesaje = MesajeleErorii(e);
        // Only stopped scripts are remembered. Other errors come back from a new run at each
        // request, as the cache stays stale.
        if (EsteOprire(e)) FOprite.insert(texte, mesaje);
        // A warning that the script had set before it failed is still passed on.
        if (pornit) mesaje.WarningMsg = TextDinScript(script, u"WarningMsg"_s);
    } catch (const Exception& e) {
        mesaje = {
            u"Script Exception (TScriptAccesorii): "_s + e.Message(), script.FailPosition(), script.FailUnit(), {}};
        // Messages meant for the user keep their wording; the others are translated and lose their
        // details.
        if (!EsteExceptieMesajUtilizator(e))
            TraduceMesajSiStergeDetalii(mesaje.ErrorMsg, mesaje.ErrorPos, mesaje.ErrorUnit);
    }
    return mesaje;
}

// Raises EScript for a text that does not compile.
void TScriptAccesorii::Compileaza(const TCerereScriptAcc& cerere) {
    // The text is compared below after its translation, so a change of language that alters it
    // leads to a new compilation.
    QStringList linii = LiniiScriptTraduse(*FNVEng, cerere.ScriptBaza, false);
    TCalculareAdausuriText::PreiaPriceVarScript(linii, cerere.TextAdausuri);
    const QString text = linii.join(u'\n');
    // Has to be set before compiling, because the engine fetches the unit's text from this field.
    FCommonUnit = TextScriptTradus(*FNVEng, cerere.ScriptCommonUnit, false);

    // When debugging, the common text is first compiled alone, which finds its errors even if the
    // base script does not use it. The engine is reset again before the real compilation.
    if (cerere.swPtDebug && !FCommonUnit.trimmed().isEmpty()) {
        ReseteazaScriptul();
        try {
            FScriptEng->Compile(FCommonUnit);
        } catch (const EScript& e) {
            // Compiled alone, the text is the main program, so its unit name is put into the error
            // for the user to know where the line belongs.
            throw EScript(e.Message(), UnitateComuna, e.Line(), e.Column());
        }
    }
    // Compilation is skipped when both texts are those of the last successful one; the run then
    // only gets new values for its variables. An empty text is compiled each time.
    const bool compilat = !text.isEmpty() && text == FScriptBazaOld && FCommonUnit == FScriptCommonUnitOld;
    if (compilat && !cerere.swPtDebug) return;

    ReseteazaScriptul();
    // A blank script is replaced by the smallest valid program, so it runs and yields the initial
    // values.
    FScriptEng->Compile(text.trimmed().isEmpty() ? u"begin end."_s : text);
    // Stored only after Compile has returned. If it throws, both fields are still empty from the
    // reset, and the failed text is not taken for a compiled one.
    FScriptBazaOld = text;
    FScriptCommonUnitOld = FCommonUnit;
}

// Empties the engine and declares everything a script may use. The functions come before the
// parameters, since the check in the loop below must be able to find them.
void TScriptAccesorii::ReseteazaScriptul() {
    FScriptEng->Call(u"NV_ClearUsedScriptTables"_s);
    FScriptEng->Clear();
    FScriptBazaOld.clear();
    FScriptCommonUnitOld.clear();
    InregistreazaFunctiile();

    for (const QString& nume : Variabile) FScriptEng->AddVariable(nume + u": Variant"_s);
    for (const TNVNameValuePair& parametru : FScriptParams) {
        // The same check skips names that are already declared, so an own parameter and a derived
        // one with the same name share one variable.
        if (FScriptEng->Find(parametru.Name, false)) continue; // it would hide a function
        try {
            FScriptEng->AddVariable(parametru.Name + u": Variant"_s);
        } catch (const EScript&) { // no identifier: no script can name it
        }
    }
}

void TScriptAccesorii::PuneVariabilele() {
    Script& script = *FScriptEng;
    script.SetVar(u"NVEngine"_s, IdentitateScript(*FNVEng));
    script.SetVar(u"NVParentReport"_s, 0);
    script.SetVar(u"KSGraphicsGlobal"_s, QString::number(FNVEng->VarNV()->FKSGraphicsGlobal->ScriptHandle()));
    if (FAccesorii) {
        // Shared state of the engine, not of this script: it holds the openings of the accessory
        // whose script ran last. Both are set each time, so that none of a previous accessory
        // remains.
        auto& ales = FNVEng->VarDefO()->SelectedAcc;
        ales.Ochi = static_cast<TOchi*>(FAccesorii->CustomOchiDeCareApartine(FIndexAcc));
        ales.Ochi2 = static_cast<TOchi*>(FAccesorii->CustomOchi2DeCareApartine(FIndexAcc));
    }
    for (const TNVNameValuePair& parametru : FScriptParams) PuneParametrul(parametru);

    // A compiled script is reused for other accessories. Without these initial values, a price or
    // text that this run does not set could be taken over from the previous one. They are written
    // after the parameters and so replace a parameter of the same name.
    for (const QString& nume : {u"FinalPrice"_s, u"UgValue"_s, u"U_Value"_s}) script.SetVar(nume, 0.0);
    for (const QString& nume : {u"Description"_s, u"WarningMsg"_s, u"ErrorMsg"_s}) script.SetVar(nume, QString());
    script.SetVar(u"MaxDrawW"_s, FMaxDrawW);
    script.SetVar(u"MaxDrawH"_s, FMaxDrawH);
    script.SetVar(u"CanvasDPI"_s, FCanvasDPI);
    // True for every kind of script except the drawing seen from outside, so also for those that
    // draw nothing.
    script.SetVar(u"ViewFromInside"_s, FTipScript != TTipScriptAcc::DesenVExt);
}

void TScriptAccesorii::PuneParametrul(const TNVNameValuePair& parametru) {
    const ScriptValue valoare = ValoarePentruTip(ScriptValue(parametru.Value), FScriptEng->VarType(parametru.Name));
    // A value that the variable does not accept is reported to the user, and the remaining
    // parameters and the run itself go on.
    try {
        FScriptEng->SetVar(parametru.Name, valoare);
    } catch (const Exception& e) {
        FNVEng->ShowMessage(u"Eroare la scrierea in script a parametrului %1 cu valoarea \"%2\".\r\n\r\n%3"_s.arg(
            parametru.Name, parametru.Value.toString(), e.Message()));
    }
}

void TScriptAccesorii::ScrieCache(const TCerereScriptAcc& cerere, const TMesajeScript& mesaje) {
    Script& script = *FScriptEng;
    TAccScriptCache& cache = Cache();
    // The calls are moved, not copied; FApeluri is filled anew by the next run.
    cache.OutScriptCache = std::move(FApeluri);
    cache.OutUsedScriptTablesList = script.Call(u"NV_UsedScriptTablesList"_s).ToText();
    // The date of the script's text, not of the run: CacheVechi compares it with the date in the
    // next request.
    cache.DataModifScript = cerere.DataModifScript;
    cache.DataCalcul = TDateTime::Now();
    cache.CacheWidth = FCutie.MaxX - FCutie.MinX;
    cache.CacheHeight = FCutie.MaxY - FCutie.MinY;

    // The inputs are taken from the parameters and not from the script's variables, which the run
    // may have changed. Otherwise the next comparison would find a difference that does not exist.
    for (const auto& intrare : IntrariReale) cache.*intrare.Camp = Parametru(intrare.Nume).toDouble();
    for (const auto& [nume, camp] : IntrariText) cache.*camp = Parametru(nume).toString();
    cache.InDelivOnWnd = Parametru(u"DelivOnWnd"_s).toBool();
    cache.InParentGlassThickness = Parametru(u"ParentGlassThickness"_s).toInt();

    cache.OutErrorMsg = mesaje.ErrorMsg;
    cache.OutErrorPos = mesaje.ErrorPos;
    cache.OutErrorUnit = mesaje.ErrorUnit;
    cache.OutWarningMsg = mesaje.WarningMsg;
    cache.OutMaxDrawW = FMaxDrawW;
    cache.OutMaxDrawH = FMaxDrawH;
    cache.OutScale = NumarDinScript(script, u"Scale"_s);
    cache.OutFinalPrice = NumarDinScript(script, u"FinalPrice"_s);
    cache.OutU_Value = NumarDinScript(script, u"U_Value"_s);
    // UgValue is the fallback for a script that leaves U_Value at 0: with U_Value 0 and UgValue
    // 1.1 the cache gets 1.1.
    if (cache.OutU_Value == 0) cache.OutU_Value = NumarDinScript(script, u"UgValue"_s);
    cache.Out_rho_FactorReflexieExt = NumarDinScript(script, u"rho_FactorReflexieExt"_s);
    cache.Out_tau_FactorTransmisieExt = NumarDinScript(script, u"tau_FactorTransmisieExt"_s);
    cache.OutUMToDisplay = TextDinScript(script, u"UMToDisplay"_s);
    // Stored under the current language's name, the same one by which CacheVechi looks for it.
    cache.SetOutDescription(FNVEng->TrsEng()->LangASCIIName(), TextDinScript(script, u"Description"_s));
    // Kept as variants, since a conversion to a number would turn an offset that the script left
    // Null into 0.
    cache.OutOffsetX = script.Var(u"OffsetX"_s).ToVariant();
    cache.OutOffsetY = script.Var(u"OffsetY"_s).ToVariant();
    // Comes after the recorded calls, sizes and offsets have been stored, because it works on the
    // cache.
    if (FTipScript == TTipScriptAcc::DesenVExt) OglindesteCache();

    // A script may change the parameters of its accessory.
    for (TNVNameValuePair& parametru : Accesoriu().ScriptParams)
        parametru.Value = script.Var(parametru.Name).ToVariant();
}
