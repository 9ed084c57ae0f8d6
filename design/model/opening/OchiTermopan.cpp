// The glass unit of an opening: changing it for everything inside, the corrections of its glass line, and the check of
// its size against the catalogue.
#include "design/model/opening/Ochi.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Numere.h"
#include "KSComponents/text/Versiune.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/scripts/ScriptTermopan.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/FeronerieSalvata.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Exception.h"

#include <climits>
#include <utility>

namespace {

// ---- Changing the glass ----

TValoriGeam GeamFaraConsum(const TTermopan& termopan) {
    // The other elements keep their defaults, so assigning the whole tuple to an opening also
    // clears what was worked out for its former glass.
    TValoriGeam valori;
    std::get<TTermopan>(valori) = termopan;
    return valori;
}

// The sash around the glass weighs something else now.
void CereAltSet(const TOchi& ochi) {
    // Just sets a mark; SchimbaTermopan has the marked sets rebuilt together at the end. Glass
    // outside a sash marks nothing.
    if (TRama* rama = ochi.RamaInCareEste()) rama->FSetFeroTrebuieRefacut = true;
}

// Collects the openings in and below that one which a change of glass reaches, the inner ones first.
void AdunaOchiurileDeSchimbat(TOchi& ochi, const QString& denNoua, const QString& denDeSchimbat,
                              std::vector<TOchi*>& ochiuri) {
    for (const auto& copil : ochi.FOchiuri) AdunaOchiurileDeSchimbat(*copil, denNoua, denDeSchimbat, ochiuri);
    if (ochi.FRama) AdunaOchiurileDeSchimbat(*ochi.FRama->FOchi, denNoua, denDeSchimbat, ochiuri);
    const QString& denumire = ochi.FTermopan.Denumire;
    // An empty denDeSchimbat reaches every opening. When A is changed to B, openings with A and
    // those that already have B are collected, while one with C is left alone.
    if (denDeSchimbat.isEmpty() || denumire == denDeSchimbat || denumire == denNoua) ochiuri.push_back(&ochi);
}

// ---- Checking its size ----

struct TLimitePlaca {
    int Min, Max;

    // The prefix chooses the pair of fields, such as LatimeMinPlaca and LatimeMaxPlaca. The
    // fallbacks 0 and INT_MAX stand for no limit.
    TLimitePlaca(const TDataSet& tip, const QString& marime)
        : Min(CitesteCampInt(tip, marime + u"MinPlaca"_s, 0)),
          Max(CitesteCampInt(tip, marime + u"MaxPlaca"_s, INT_MAX)) {}
};

// The text of the first limit that is not kept; empty when the glass fits.
QString LimitaIncalcata(const TNVTrsStringsV2& rs, const TDataSet& tip, int latime, int inaltime) {
    const TLimitePlaca latimi(tip, u"Latime"_s), inaltimi(tip, u"Inaltime"_s);
    // A size exactly on a limit still fits. Width is tested before height, and the text comes back
    // with its places for the number and the glass unfilled.
    if (latime < latimi.Min) return rs.rsOchiulXAreLatimeaPreaMicaPtTermopanulX;
    if (latime > latimi.Max) return rs.rsOchiulXAreLatimeaPreaMarePtTermopanulX;
    if (inaltime < inaltimi.Min) return rs.rsOchiulXAreInaltimeaPreaMicaPtTermopanulX;
    return inaltime > inaltimi.Max ? rs.rsOchiulXAreInaltimeaPreaMarePtTermopanulX : QString();
}

TDateScriptTermopan DatePentruScript(TOchi& ochi, const TDataSet& tip, int latime, int inaltime) {
    TDateScriptTermopan date;
    date.Price = CitesteCampFloat(tip, u"Pret"_s, 0);
    // Without an order the price stays as the catalogue has it, and the fields filled in this
    // block keep their defaults.
    if (TComandaCFU* comanda = ochi.ParinteComanda()) {
        // The function holds a plain pointer to the order, so it may be called only while the
        // order exists. It converts its own copy of the amount and returns that.
        date.ProcConvertToBaseCurrency = [comanda, functii = ochi.FFunctiiNV](double valoare, const QString& valuta) {
            functii->ConversieValuta(*comanda, valuta, valoare, comanda->ValutaBaza());
            return valoare;
        };
        date.Price = date.ProcConvertToBaseCurrency(date.Price, CitesteCampText(tip, u"VALUTA"_s));
        date.CreationSalesAreas = comanda->FDateCreare.ZoneOf;
        date.PriceFormattingSet = comanda->FDenSetAdausuri;
    }
    date.LossPercent = CitesteCampFloat(tip, u"ProcentPierdere"_s, 0);
    date.SuprafataMinima = CitesteCampFloat(tip, u"SuprafataMinima"_s, 0);
    date.CanSpin = CitesteCampBool(tip, u"SePoateRoti"_s, false);
    date.Width = latime;
    date.Height = inaltime;
    // A glass of 1000 by 2000 gives 2, and with a Gramaj of 25000 the weight is 50. The cast makes
    // the product a double, so large sizes do not overflow an int.
    date.Weight = double(latime) * inaltime / 1e6 * CitesteCampFloat(tip, u"Gramaj"_s, 0) / 1000;
    date.Shape = !ochi.FormaGeamEsteDreptunghi();
    date.HasArch = ochi.FormaGeamEsteCuBolta();
    date.GlazingCode = ochi.FTermopan.Cod;
    date.GlazingName = ochi.FTermopan.Denumire;
    date.GlazingThickness = ochi.FGrosimeTermopanDinConsum;
    date.LeftPrCode = ochi.LeftPrCode();
    date.RightPrCode = ochi.RightPrCode();
    date.TopPrCode = ochi.TopPrCode();
    date.BottomPrCode = ochi.BottomPrCode();
    date.ProfileSeries = ochi.FParinteFereastraUsa->FSerieProfile;
    if (const TSetariNV* setari = ochi.FNVEng->SetariNV()) date.SalesAreas = setari->ZoneOfertare();
    date.HasInternalSashBars = ochi.AreSprosuriTip(tsINTERIOR);
    date.HasAppliedSashBars = ochi.AreSprosuriTip(tsAPLICAT);
    // The remark goes into the script and comes back from it: VerificaCuScriptul stores the
    // returned one in the same field.
    date.SquareRemark = ochi.FObsOchi;
    return date;
}

// Returns the script's error, else its warning; its other messages go to the window.
QString VerificaCuScriptul(TOchi& ochi, TBazaDateCDS& catalog, const QString& cod, int latime, int inaltime) {
    TDataSet& scripturi = catalog.cdsScriptPretTermopan;
    // A script that is named but not found is reported as a message, so the check does not pass in
    // silence.
    if (!scripturi.Active() || !scripturi.Locate(u"Cod"_s, cod))
        return FormateazaMesaj(ochi.FRS->rsNuExistaScriptulX, {cod});
    // Must already stand on the glass type of this opening; VerificaDimensiunileTermopanului
    // places it there before the call.
    const TDataSet& tip = catalog.cdsTipuriUmplutura;
    const TRezultatScriptTermopan rezultat =
        ochi.FNVEng->ScriptTerm()->Execute(scripturi, &tip, DatePentruScript(ochi, tip, latime, inaltime));

    TFereastraUsa& fereastra = *ochi.FParinteFereastraUsa;
    fereastra.MsgErr_RezistentaAdd(rezultat.ErrorMsg);
    fereastra.MsgBlockReports_RezistentaAdd(rezultat.BlockReportsMsg);
    fereastra.MsgBlockSave_RezistentaAdd(rezultat.BlockSaveMsg);
    fereastra.ReportsMsg_RezistentaAdd(rezultat.ReportsMsg);
    ochi.FObsOchi = rezultat.SquareRemark;

    // With both an error and a warning, the warning is dropped from the returned text. The error
    // carries the script's code and the position.
    const QString mesaj = rezultat.ErrorMsg.isEmpty()
                              ? rezultat.WarningMsg
                              : FormateazaMesaj(ochi.FRS->rsEroareInScriptulXX,
                                                {cod, rezultat.ErrorMsg + u" ("_s + rezultat.ErrorPos + u')'});
    return mesaj.isEmpty() ? mesaj : FormateazaMesaj(ochi.FRS->rsGeamXX, {ochi.NrUmpluturaStr(false), mesaj});
}

} // namespace

TTermopan TOchi::TermopanPrimitLaSchimbare(const TTermopan& ATermNou) {
    // In the outer frame a window may have offsets for its glass, and then another glass takes the
    // place of the one asked for. The check for sash bars and the change itself both go through
    // here, so they judge the same glass.
    if (!EOchiInToc() || FParinteFereastraUsa->DecalajeGeamToc().isEmpty()) return ATermNou;
    return FParinteFereastraUsa->TermopanImplicitDecalatPtToc(ATermNou.Denumire);
}

// Changes nothing, so it can be asked before a change. It gathers the openings just as
// SchimbaTermopan does.
TSprosuriRefuzate TOchi::GeamuriCuSprosuriIntRefuzate(const TTermopan& ATermNou, const QString& ADenTermDeSchimbat) {
    std::vector<TOchi*> ochiuri;
    AdunaOchiurileDeSchimbat(*this, ATermNou.Denumire, ADenTermDeSchimbat, ochiuri);
    TSprosuriRefuzate refuzate;
    for (TOchi* ochi : ochiuri) {
        if (!ochi->AreSprosuriTip(tsINTERIOR)) continue;
        const TTermopan primit = ochi->TermopanPrimitLaSchimbare(ATermNou);
        // An opening that would get the glass it already has is not refused, even if that glass
        // does not take internal bars.
        if (primit.Denumire == ochi->FTermopan.Denumire || !primit.FaraSprosuriInterioare) continue;
        refuzate.Umpluturi << ochi->NrUmpluturaStr(false);
        // The fills are listed per opening, but a glass refused for several of them is named once.
        if (!refuzate.Termopane.contains(primit.Denumire)) refuzate.Termopane << primit.Denumire;
    }
    return refuzate;
}

// Works for all the openings reached or for none. Returns how many refused because of internal
// bars, or 0 when the change was made; a sash that can no longer be fitted ends in an exception.
int TOchi::SchimbaTermopan(const TTermopan& ATermopan, const QString& ADenTermDeSchimbat) {
    TFereastraUsa& fereastra = *FParinteFereastraUsa;
    const TSprosuriRefuzate refuzate = GeamuriCuSprosuriIntRefuzate(ATermopan, ADenTermDeSchimbat);
    if (!refuzate.Umpluturi.isEmpty()) {
        FVarDefO->AfiseazaMesajWarn(fereastra.MesajGeamuriCuSprosuriIntRefuzate(refuzate));
        return int(refuzate.Umpluturi.size());
    }

    // Has to be saved before the first glass is written, since the catch below restores from it.
    TFeronerieSalvata salvata(fereastra);
    MarcheazaReConsum();
    const TTermopan nou = ATermopan; // may be the record of one of the openings
    std::vector<TOchi*> ochiuri;
    AdunaOchiurileDeSchimbat(*this, nou.Denumire, ADenTermDeSchimbat, ochiuri);
    try {
        for (TOchi* ochi : ochiuri) {
            ValorileGeamului(*ochi) = GeamFaraConsum(ochi->TermopanPrimitLaSchimbare(nou));
            CereAltSet(*ochi);
        }
        // Rebuilt once, after all the glass is in place, as one sash can hold several of the
        // openings. Thrown inside the try, the error also leads to the restore.
        if (!fereastra.RefaceSeturiFeronerieDacaTrebuie())
            throw EMesajUtilizator(fereastra.FFunctiiNV->FormateazaDenumire(fereastra, false, false, false) + u": "_s +
                                   fereastra.FRS->rsCcvNuPoateFiPusa);
        fereastra.RefaceAccAsociateCuTermopaneDacaTrebuie();
    } catch (...) {
        salvata.Restaureaza();
        // The accessories tied to the glass are brought in line again with the restored state
        // before the exception goes on to the caller.
        fereastra.RefaceAccAsociateCuTermopaneDacaTrebuie();
        throw;
    }
    // Reached only after success, so a change that was undone adds no picture to the order.
    if (TComandaCFU* comanda = ParinteComanda()) comanda->AdaugaImagineTermopan(nou.Denumire);
    return 0;
}

// For this opening alone, with neither a check of the sash bars nor a rebuild. The hardware is
// just marked, and the caller has to see to the rest.
void TOchi::SchimbaSimpluTermopan(const TTermopan& ADateTerm) {
    MarcheazaReConsum();
    // Compared before the assignment below, which overwrites the old name. Another record of the
    // same glass does not ask for new hardware, but still clears the worked-out values.
    if (ADateTerm.Denumire != FTermopan.Denumire) CereAltSet(*this);
    ValorileGeamului(*this) = GeamFaraConsum(ADateTerm);
}

// A rectangular opening corrects its profiles; one on a shape corrects its glass outline instead.
void TOchi::SeteazaC_GeamConformGrosimeTermopanDinConsum() {
    // On a shape the profiles get 0, so that the correction is not applied twice, once by them and
    // once by the outline.
    for (TProfil* profil : ProfileLaturi()) profil->SeteazaC_Geam(FFormaNereg ? 0 : FDifC_Geam);
    if (!FFormaNereg) return;
    // Keeps the former value beside the new one, so the test below can tell whether the
    // accessories' correction has changed.
    FDifC_GeamAccSusOLD = std::exchange(FDifC_GeamAccSus, AccesoriiBaza()->DifC_GeamAccSus(this));
    // Older program versions left the correction in the profiles, from which their outlines were built.
    const bool consumVechi = FParinteFereastraUsa->FDateCalcConsum.Version() < TKSVersion(14, 0, 33).ToInteger();
    // The old correction counts too: when FDifC_Geam has gone back to 0, the outline must be
    // rebuilt once more without it. A correction other than 0 leads to a rebuild each time.
    const bool neschimbat = FDifC_Geam == 0 && FDifC_GeamOLD == 0 && FDifC_GeamAccSus == FDifC_GeamAccSusOLD;
    if (neschimbat && !consumVechi) return;
    Reface_FormaNCote();
    FDifC_GeamAccSusOLD = FDifC_GeamAccSus;
}

// An empty result means there is nothing to report, which includes a missing catalogue, a closed
// table and a glass that is not in it.
QString TOchi::VerificaDimensiunileTermopanului() {
    TBazaDateCDS* catalog = FVarDefO->FTab.get();
    if (!catalog) return {};
    catalog->RedeschideTabele();
    TDataSet& tip = catalog->cdsTipuriUmplutura;
    if (!tip.Active() || !tip.Locate(u"Denumire"_s, FTermopan.Denumire)) return {};

    const TDimensiuniOchi geam = DeterminaDimensiuniCotaGeam();
    // Rounded first, because the limits are whole numbers. A width of 1000.3 still fits a maximum
    // of 1000.
    const int latime = RoundSigur(geam.Width), inaltime = RoundSigur(geam.Height);
    QString limita = LimitaIncalcata(*FRS, tip, latime, inaltime);
    // Turned only when the upright position fails. With maxima of 1000 in width and 2000 in
    // height, 1500 by 900 is too wide, but turned to 900 by 1500 it fits. If both fail, the text
    // is that of the turned glass.
    if (!limita.isEmpty() && CitesteCampBool(tip, u"SePoateRoti"_s, false))
        limita = LimitaIncalcata(*FRS, tip, inaltime, latime);

    const QString script = CitesteCampText(tip, u"CodScriptVerif"_s);
    // Run even when a limit is broken, because the script also sends messages to the window. It
    // gets the sizes unturned, along with CanSpin.
    const QString mesajScript =
        script.isEmpty() ? QString() : VerificaCuScriptul(*this, *catalog, script, latime, inaltime);
    // What the script says takes the place of a broken limit, so the two are not reported
    // together.
    return mesajScript.isEmpty() ? FormateazaMesaj(limita, {QString::number(FNrOchi), FTermopan.Denumire})
                                 : mesajScript;
}
