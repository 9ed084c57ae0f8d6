// The walks: for each kind of element, which context its link text runs in.
#include "design/bom/Legaturi.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "design/bom/ContextPropriu.h"
#include "design/bom/rules/Regula.h"
#include "design/bom/scripts/GazdaScript.h"
#include "design/bom/scripts/ScriptFunctii.h"
#include "design/definitions/model/FuncScriptVal.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/panel/Panou.h"
#include "design/model/panel/ProfilLegatura.h"
#include "platform/base/TextRules.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

// A walk that passes no second table sets it to null, so the one of an outer walk cannot be taken
// for its own.
void PuneTabelele(TContextLegaturi& c, TKSClientDataSet* articole, TKSClientDataSet* preturi,
                  TKSClientDataSet* secund = nullptr) {
    c.ITable = articole;
    c.TabLeg.cdsPreturi = preturi;
    c.ITable2 = secund;
}

// Sets the base opening too; a caller that needs another one must write it afterwards. Without an
// opening there is no window either.
void PuneOchiul(TContextLegaturi& c, TOchi* ochi) {
    c.IOchi = c.IOchiBaza = ochi;
    c.IFereastra = ochi ? ochi->FParinteFereastraUsa : nullptr;
}

void PuneLocul(TContextLegaturi& c, TLocAccesoriu acc) {
    c.IAccesorii = acc.Accesorii;
    c.IIndexAcc = acc.Index;
}

// Width as X, height as Y.
TKSPointD DimensiuniGeam(TOchi& ochi) {
    // An irregular opening is measured on the contour of its glass if it has one, else on its own
    // shape with the glass allowance.
    if (ochi.FFormaNereg)
        return ochi.FFormaNC_Geam ? ochi.FFormaNC_Geam->DeterminaDimensiuni(cp0)
                                  : ochi.FFormaNereg->DeterminaDimensiuni(cpGeam);
    // A rectangular opening loses the glass allowance of the two opposite profiles: a width of
    // 1000 with 40 on the left and 40 on the right gives 920. The four side profiles must exist.
    return {ochi.FWidth - ochi.PProfilSt()->C_Geam - ochi.PProfilDr()->C_Geam,
            ochi.FHeight - ochi.PProfilSus()->C_Geam - ochi.PProfilJos()->C_Geam};
}

} // namespace

// What all walks share. CuPregatire: the value object is filled when a user function needs it.
bool TLegaturi::Parcurge(const TTextLegaturi& Text, bool CuPregatire, const std::function<void()>& SeteazaContextul) {
    // An empty text lets the caller go on and leaves both the context and the value object
    // untouched.
    if (Text.Legaturi.isEmpty()) return true;
    // Declared before the context so that it runs after the context has been put back. FNrContexte
    // is then the count without this walk, and ICant and INrBuc are again those of the outer one.
    const auto laSfarsit = qScopeGuard([this] {
        // The value object must not go on pointing into a model that may be gone at its next use.
        if (FNrContexte == 0 && IFuncScriptVal->BazaDateCDS()) IFuncScriptVal->Reset();
        // A user function may have started this walk; when it goes on, it finds its own quantities
        // again.
        IFuncScriptVal->FCallerQty = ICant;
        IFuncScriptVal->FCallerPcs = INrBuc;
    });
    const TContextPropriu context(*this);
    ICitire = nullptr; // a user function of a text that is read may start a walk
    IPoz = Text.Poz;
    IProdus = Text.Produs;
    IApelant = Text.Apelant;
    ICodApelant = Text.CodApelant;
    INod = Text.Nod;
    INodWarn = Text.NodWarn;
    IValoriDeCompletat = CuPregatire;
    // Called after the common fields are set, so an element can overrule them, and before the text
    // is processed, which needs the full context.
    SeteazaContextul();
    return PrelucreazaLegaturi(Text.Legaturi, CuPregatire);
}

// Reports a bent frame, bar or sash profile whose text names no bending labour.
void TLegaturi::VerificaManoperaDeCurbare(const TTextLegaturi& Text, const TProfil& Profil) {
    // The bend is judged on the context as it stands before PuneProfilul replaces it, so the order
    // of the two calls in PrelucreazaLegaturiProfile matters.
    if (!ProfilCurbat() || Profil.Cod.isEmpty()) return;
    const QString& tip = Profil.TipProfil;
    if (!FFunctiiNV->RO_ProfilToc(tip) && !FFunctiiNV->RO_ProfilBandou(tip) && !FFunctiiNV->RO_ProfilCcv(tip)) return;
    // One of these codes anywhere in the text is enough, in whichever line it stands.
    for (const QString& manopera : {u"M83"_s, u"M84"_s, u"M85"_s, u"M86"_s, u"M87"_s, u"M88"_s})
        if (Text.Legaturi.contains(manopera)) return;
    // This only reports; the walk goes on with the text as it is.
    Eroare(FRS->rsProfilulXCurbatFaraManopera, {Text.Apelant});
}

bool TLegaturi::PrelucreazaLegaturiProfile(const TTextLegaturi& Text, const TProfilDeLegat& Element) {
    return Parcurge(Text, true, [&] {
        VerificaManoperaDeCurbare(Text, Element.Profil ? *Element.Profil : TProfil()); // on the caller's side or bar
        PuneProfilul(Element);
    });
}

void TLegaturi::PuneProfilul(const TProfilDeLegat& Element) {
    // A copy, so the walk does not depend on the caller's profile; an element without one gets an
    // empty profile.
    IProfil = Element.Profil ? *Element.Profil : TProfil();
    PuneTabelele(*this, Element.Table, Element.TablePreturi);
    TabLeg.cdsCulori = Element.TableCulori;
    PuneOchiul(*this, Element.Ochi);
    // Relies on PuneOchiul having set the window just before. The element's own panel counts only
    // where there is no window.
    IPanou = IFereastra ? IFereastra->FParintePanou : Element.Panou;
    IIndexBnd = Element.NrTeu;
    IPozitie = Element.Pozitie;
    ILatura = Element.Latura;
    IImpartLat = Element.ImpartLat;
    IPrLeg = Element.PrLegatura;
    IPrSupLat = Element.PrSupLat;
    ILungProfilBaza = Element.LungProfilBaza;
    ILungime = Element.Lungime;
    ILungimeO = ILungimeOtelPtScript = Element.LungimeO;
    // For a profile the quantity and the number of pieces start equal; other elements, such as
    // hardware and glass, pass them apart.
    ICant = INrBuc = Element.NrBuc;
    PuneLocul(*this, Element.Acc);
    IswAreArmaturiOptionale = Element.swAreArmaturiOptionale;
}

// The context of a profile whose text is only read. What the consumption sets around its walk comes from the element and
// from its position; Fereastra counts for an element without an opening.
void TLegaturi::PuneProfilulCitit(const TProfilDeLegat& Element, TFereastraUsa* Fereastra,
                                  const QVariant& LivrarePeFer) {
    PuneProfilul(Element);
    // Overrules what PuneProfilul has just copied from the element, so it has to follow it.
    ILungProfilBaza = ILungime; // reading starts from this profile
    if (!IFereastra) IFereastra = Fereastra;
    // Without an accessory, messages carry ICodApelant, set below, as their code.
    IPAcc = nullptr;
    // Reading does not pass through Parcurge, so the pending fill is marked here. It costs nothing
    // unless a function really runs.
    IValoriDeCompletat = true;
    IApelant = IProfil.Cod + u", "_s + IProfil.CulBaza.CategorieCuloare;
    ICodApelant = IProfil.Cod;
    // A connecting profile decides on delivery first, then an extra profile on the side, and the
    // caller's value serves when there is neither.
    FswLivrarePeFer = IPrLeg      ? QVariant(IPrLeg->LivrarePeFer())
                      : IPrSupLat ? QVariant(IPrSupLat->LivrarePeFer())
                                  : LivrarePeFer;
    // Needs the window or panel set above; without either the flag stays as it was.
    if (TObjComanda* pozitie = FereastraSauPanou()) swCuMontaj = AreMontaj(pozitie->TipMontaj());
}

bool TLegaturi::PrelucreazaLegaturiFeronerie(const TTextLegaturi& Text, const TFeronerieDeLegat& Element) {
    const QScopedValueRollback feronerie(FArticolChematDinFeronerie, true);
    // Lives outside the lambda so that the row of the hardware set stays kept until the whole walk
    // has ended; inside, it would be given back before the text is processed.
    std::optional<TPastreazaVedere> randulSetului;
    return Parcurge(Text, false, [&] {
        PuneTabelele(*this, Element.Table, Element.TablePret, Element.Table2);
        PuneOchiul(*this, Element.Ochi);
        IPanou = IFereastra ? IFereastra->FParintePanou : nullptr;
        // The profile is the one on the side where the hardware sits, so the opening has to be set
        // first.
        IProfil = IOchi ? IOchi->ProfilLatura(Element.PozitiePr) : TProfil();
        IPozitie = Element.PozitiePr;
        ICant = Element.Cant;
        INrBuc = Element.NrBuc;
        PuneLocul(*this, Element.Acc);

        if (TKSClientDataSet* set = IOchi ? IOchi->cdsSetFerOchiActiv() : nullptr) randulSetului.emplace(*set);
        // Hardware has its own fill, done here at once, which is why Parcurge is told not to
        // prepare the general one.
        CompleteazaValoriScriptFeronerie();
    });
}

bool TLegaturi::PrelucreazaLegaturiMontajFer(const TTextLegaturi& Text, TKSClientDataSet* Table,
                                             TFereastraUsa& Fereastra, TLocAccesoriu Acc) {
    // Tells for the length of the walk that the articles come from the installation table; the
    // rollback clears it also after an exception.
    const QScopedValueRollback montaj(FOrigine_cdsArticoleMontaj, true);
    return Parcurge(Text, true, [&] {
        PuneTabelele(*this, Table, Table);
        IFereastra = &Fereastra;
        // The window is installed by itself here, hence no panel and a count of one window below.
        IPanou = nullptr;
        PuneLocul(*this, Acc);
        ICant = INrBuc = Fereastra.NrBucati();
        IPerimetru = Fereastra.Perimetru();
        // Installation has no bar length; the zero keeps the length of an outer walk out of the
        // calculations.
        ILungime = 0;
        INrFerestreInPanou = 1;
    });
}

bool TLegaturi::PrelucreazaLegaturiMontajPanou(const TTextLegaturi& Text, TKSClientDataSet* Table, TPanou& Panou,
                                               TLocAccesoriu Acc) {
    const QScopedValueRollback montaj(FOrigine_cdsArticoleMontaj, true);
    return Parcurge(Text, true, [&] {
        PuneTabelele(*this, Table, Table);
        // The window is cleared because the panel as a whole is the position.
        IFereastra = nullptr;
        IPanou = &Panou;
        PuneLocul(*this, Acc);
        ICant = INrBuc = Panou.NrBucati();
        IPerimetru = Panou.PerimetruPtMontaj();
        ILungime = 0;
        // Windows per single panel: 6 windows over 2 equal panels give 3. A panel with no pieces
        // gives 0 and avoids the division.
        INrFerestreInPanou = Panou.NrBucati() == 0 ? 0 : Panou.NrTotalFerestreUsi() / Panou.NrBucati();
    });
}

bool TLegaturi::PrelucreazaLegaturiGeam(const TTextLegaturi& Text, TKSClientDataSet* Table, TOchi* Ochi, double Cant,
                                        double NrBuc) {
    return Parcurge(Text, true, [&] {
        PuneTabelele(*this, Table, Table);
        PuneOchiul(*this, Ochi);
        ICant = Cant;
        INrBuc = NrBuc;
        // Glass may come without an opening; its width and height are then not set by this walk.
        if (!Ochi) return;
        const TKSPointD geam = DimensiuniGeam(*Ochi);
        IWidthGeam = geam.X;
        IHeightGeam = geam.Y;
    });
}

bool TLegaturi::PrelucreazaLegaturiScurgere(const TTextLegaturi& Text, TKSClientDataSet* Table,
                                            TKSClientDataSet* TablePret, TFereastraUsa& Fereastra, double NrBuc) {
    return Parcurge(Text, true, [&] {
        // Articles and prices may come from different tables here, unlike for glass and
        // installation.
        PuneTabelele(*this, Table, TablePret);
        IFereastra = &Fereastra;
        ICant = INrBuc = NrBuc;
    });
}

bool TLegaturi::PrelucreazaLegaturiSprosuri(const TTextLegaturi& Text, const TSprosDeLegat& Element) {
    return Parcurge(Text, true, [&] {
        PuneTabelele(*this, Element.Table, Element.Table);
        TabLeg.cdsCulori = Element.TableCulori;
        PuneOchiul(*this, Element.Ochi);
        // The bar's profile is optional; an empty one keeps the profile of an outer walk from
        // being used.
        IProfil = Element.Profil ? *Element.Profil : TProfil();
        ILungime = Element.Lungime;
        ICant = Element.Cant;
        INrBuc = Element.NrBuc;
    });
}

bool TLegaturi::PrelucreazaLegaturiImbinari(const TTextLegaturi& Text, TKSClientDataSet* Table,
                                            TKSClientDataSet* TablePret, TKSClientDataSet* TableCulori,
                                            TLatura& Latura2) {
    return Parcurge(Text, true, [&] {
        PuneTabelele(*this, Table, TablePret);
        TabLeg.cdsCulori = TableCulori;
        IOchi = IOchiBaza = Latura2.FParinteOchi;
        // A side belongs to an opening or directly to a window, so the window is sought through
        // whichever it has. The joint is counted once per piece of that window, and once if there
        // is none.
        TFereastraUsa* fereastra = IOchi ? IOchi->FParinteFereastraUsa : Latura2.FParinteFereastraUsa;
        ICant = INrBuc = fereastra ? fereastra->NrBucatiTotal() : 1;
        ILatura = &Latura2;
        IProfil = Latura2.FProfil;
        IPozitie = Latura2.PozObligatorieProfil();
    });
}

bool TLegaturi::PrelucreazaLegaturiOptiuniSel(const TTextLegaturi& Text, TKSClientDataSet* Table,
                                              TKSClientDataSet* TablePreturi, TFereastraUsa& Fereastra) {
    return Parcurge(Text, true, [&] {
        PuneTabelele(*this, Table, TablePreturi);
        IFereastra = &Fereastra;
        IPanou = nullptr;
        // Uses the total number of pieces, where the installation walk above takes NrBucati.
        ICant = INrBuc = Fereastra.NrBucatiTotal();
        IPerimetru = Fereastra.Perimetru();
    });
}

bool TLegaturi::PrelucreazaLegaturiAccesorii(const TTextLegaturi& Text, const TAccesoriuDeLegat& Element) {
    // Parcurge makes the same test, but here it also comes before PAcc is followed and the
    // accessory copied.
    if (Text.Legaturi.isEmpty()) return true;
    TAccesoriu accesoriu = *Element.PAcc; // a user function that adds or deletes accessories moves the list's own
    return Parcurge(Text, true, [&] { PuneAccesoriul(Element, accesoriu); });
}

void TLegaturi::PuneAccesoriul(const TAccesoriuDeLegat& Element, TAccesoriu& Accesoriu) {
    PuneTabelele(*this, Element.Table, Element.Table, Element.Table2);
    TabLeg.cdsCulori = Element.TableCulori;
    TabLeg.cdsCuloriInt = Element.TableCuloriInt;
    TabLeg.cdsCuloriExt = Element.TableCuloriExt;
    PuneLocul(*this, Element.Acc);
    // Points to the caller's copy, which must outlive the walk. The place in the real list is
    // still known through IAccesorii and IIndexAcc.
    IPAcc = &Accesoriu;
    FswLivrarePeFer = Accesoriu.LivrarePeFer;
    ILungime = Accesoriu.X;
    ICant = Element.Cant;
    INrBuc = Element.NrBuc;
}

// ---- Installation types ----

bool TLegaturi::EsteFaraMontaj(const QString& TipMontaj) const {
    // No installation can be written in three ways: as an empty text, as the fixed name, or as the
    // name from the program's texts.
    return TipMontaj.isEmpty() || SameName(TipMontaj, u"Fara montaj") || SameName(TipMontaj, FRS->rsFaraMontaj);
}

bool TLegaturi::AreMontaj(const QString& TipMontaj) const {
    if (EsteFaraMontaj(TipMontaj)) return false;
    TKSClientDataSet& tipuri = FTabConsDeb->cdsMontaj;
    const TPastreazaVedere randul(tipuri); // its text may be the one that is read
    // A type that the table lacks, or whose flag cannot be read, counts as installed; only a row
    // that says otherwise makes it false.
    return !(Cauta(&tipuri, u"TipMontaj"_s, {TipMontaj}) && CitesteCampBool(tipuri, u"FaraMontaj"_s, false));
}

// ---- Conditions alone ----

bool TLegaturi::PrelucreazaLegaturiPlusIF(const QString& Legaturi, TCustomOchi* OchiBaza, TCustomOchi* Ochi,
                                          TPozitieProfilSDSJ PosLatura, TFuncScriptVal* AFuncScriptVal) {
    if (Legaturi.isEmpty()) return true;
    const TContextPropriu context(*this);
    PuneOchiul(*this, static_cast<TOchi*>(Ochi));
    // Comes after PuneOchiul, which has set both openings to the same one. The casts are
    // unchecked, so both arguments must really be TOchi objects or null.
    IOchiBaza = static_cast<TOchi*>(OchiBaza);
    IPozitie = PosLatura;
    INod = INodWarn = nullptr;

    const TLinii linii = Linii(Legaturi);
    // The conditions run in the order of the text and the first that fails ends it; the lines
    // after it are not looked at.
    for (const auto& [text, apel, regula] : *linii) {
        if (apel.Nume.startsWith(u'+')) {
            // A name with a plus sign is a built-in condition, run without a value object.
            if (!ApeleazaRegula(regula, apel.Nume, apel.Param)) return false;
        } else if (apel.Nume.isEmpty() || regula) {
            // Lines without a name, and rules that are not conditions, have no say here, and
            // nothing is consumed for them.
            continue;
        } else if (!FScriptFunc->ExistaFunctie(apel.Nume)) {
            // A missing function is shown to the user but does not count as a failed condition.
            FNVEng->VarDefO()->AfiseazaMesaj(FormateazaMesaj(FRS->rsNuExistaFunctiaX, {apel.Nume}));
        } else if (AFuncScriptVal && FunctiePlusIf(apel.Nume) && !ConditieDinScript(apel, *AFuncScriptVal)) {
            // User conditions need the caller's value object. Without one they are not run and
            // count as met, and so does a function that is not listed as a condition.
            return false;
        }
    }
    return true;
}

// Runs a user's condition; its messages stay with the opening's hardware set.
bool TLegaturi::ConditieDinScript(const TApelFunctie& Apel, TFuncScriptVal& Val) {
    // Goes straight to the script host and not through ExecutaFunctieScript, so it works on the
    // caller's value object and sorts the messages itself below.
    const TRezultatFunctieScript r = FScriptFunc->Execute(Apel.Nume, Apel.Param, &Val);
    // Stored before the error is thrown, so the blocking and report messages are not lost with it.
    if (IOchi) {
        if (!r.MsgBlockSave.isEmpty()) IOchi->MsgBlockSave_IntroducereSetFeronerie_Add(r.MsgBlockSave);
        if (!r.MsgBlockReports.isEmpty()) IOchi->MsgBlockReports_IntroducereSetFeronerie_Add(r.MsgBlockReports);
        if (!r.MsgReports.isEmpty()) IOchi->MsgReports_IntroducereSetFeronerie_Add(r.MsgReports);
    }
    // An error ends the whole check by an exception, and the function's result is then not used.
    if (!r.MsgErr.isEmpty()) throw EDoNotSendException(r.MsgErr);
    if (!r.MsgWarn.isEmpty()) {
        // The message box stands apart from the drawing, so the warning gets the window's name in
        // front if there is a window.
        const QString unde =
            IFereastra ? FFunctiiNV->FormateazaDenumire(*IFereastra, false, false, false) + u": "_s : QString();
        FNVEng->VarDefO()->AfiseazaMesaj(unde + r.MsgWarn);
    }
    return RezultatLogic(r.Rezultat);
}
