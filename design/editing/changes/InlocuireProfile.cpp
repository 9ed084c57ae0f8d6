// Reads a profile anew from its catalogue row in the colour wanted, and chooses its joints and steel again.
#include "design/editing/changes/InlocuireProfile.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/StringTree.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/model/ObjComanda.h"
#include "design/editing/changes/Spune.h"
#include "design/editing/creation/TabeleSerie.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/library/RandProfil.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

namespace {

// A lip that was set by hand survives; any other follows the catalogue.
void PastreazaBuza(TProfil& nou, const TProfil& vechi) {
    // Compares the old lip with its own base value. With an old base of 20, a lip of 20.05 becomes
    // the new base, while one of 25 stays 25 whatever the new base is. nou must already hold
    // C_BuzaBaza from its new row.
    nou.C_Buza = std::abs(vechi.C_Buza - vechi.C_BuzaBaza) <= 0.1 ? nou.C_BuzaBaza : vechi.C_Buza;
}

// Overwrites only what describes the kind of profile; the dimensions, bar ends and colours are
// read separately by Recitit.
void CitesteFelul(TProfil& profil, const TDataSet& rand) {
    const auto text = [&](const QString& camp) { return CitesteCampText(rand, camp); };
    profil.Denumire = text(u"Denumire"_s);
    profil.Armatura45gr = !text(u"Armatura45gr"_s).isEmpty();
    profil.Material = text(u"Material"_s);
    profil.ExDebitare = CitesteCampBool(rand, u"ExDebitare"_s, false);
    // profil comes in as a copy of the old record, whose value would otherwise survive the new
    // reading.
    profil.CodDinFunctii.clear();
    CitesteTipulProfilului(profil, rand);
    profil.PrindereBndProfileEx = text(u"PrindereBndProfileEx"_s).trimmed();
    profil.RazaCurburaMin = CitesteCampInt(rand, u"RazaCurburaMin"_s, 0);
}

// The code alone is not enough: the same steel with another FuncDXFOtel counts as a different
// choice.
bool AcelasiOtel(const TProfil& a, const TProfil& b) {
    return a.CodOtel == b.CodOtel && a.FuncDXFOtel == b.FuncDXFOtel;
}

} // namespace

TInlocuireProfile::TInlocuireProfile(TNVEngine& engine, TOperatieSchimbCuloare operatie,
                                     const TProfil* profilPeToataFer)
    : FOperatie(operatie), FNVEng(engine), FFunctiiNV(*engine.FunctiiNV()), FProfilPeToataFer(profilPeToataFer) {
    // Filtreaza and DeschideTabeleSerie use these two without testing them again.
    NV_CHECK(engine.SetariNV() && engine.TabConsDeb());
    // FindKey searches the fields of the current index, so both tables need it before a colour is
    // looked up by name.
    FcdsCulori.SetIndexFieldNames(u"Culoare"_s);
    FcdsCuloriApl.SetIndexFieldNames(u"Culoare"_s);
}

void TInlocuireProfile::Raporteaza(const QString& text) const { Spune(FNVEng, FNod, text); }

// ---- Tables ----

bool TInlocuireProfile::DeschideTabeleSerie(const QString& serie, const QString& subSerie) {
    // Without a series there is nothing to open, which is a failure only for a colour change. The
    // tables and the two public settings then stay as they were.
    if (serie.isEmpty() && FOperatie != opSchimbCul) return true;
    const auto tabele = TTabeleSerie::Cauta(FNVEng, serie);
    if (!tabele) {
        Raporteaza(FormateazaMesaj(FNVEng.RS()->rsNuExistaSeriaDeProfile, {serie}));
        return false;
    }

    TBazaDateCDS& catalog = *FNVEng.TabConsDeb();
    catalog.RedeschideTabele(false, {tabSetariSeriiProfile});
    TDataSet& setari = catalog.cdsSetariSeriiProfile;
    TComandaCFU::CautaSetariSerie(setari, serie, subSerie);
    FPermiteImbTehnoHFL = !CitesteCampText(setari, u"PermiteImbTehnoHFL"_s).isEmpty();
    // A number that matches no member of the enumeration falls back to the same value the field
    // starts with.
    FTipInversareTocIntExt =
        MembruDinOrdinal<TTipInversareTocIntExt>(CitesteCampInt(setari, u"TipInversareTocIntExt"_s, 0))
            .value_or(ttbDescExtInToc);

    // With opSchimbProfil and no chosen profile, InlocuiesteProfil hands back each record as it is
    // and needs no colours.
    if (FOperatie != opSchimbProfil || FProfilPeToataFer) {
        tabele->Deschide(FcdsCulori, u"Culori"_s);
        tabele->Deschide(FcdsCuloriApl, u"CuloriApl"_s);
        tabele->Deschide(FcdsCuloriPlc, u"CuloriPlc"_s);
    }
    // Needs the colour tables just opened, and FCuloare set by the caller beforehand. It comes
    // before the profiles so that a series without the colour stops here.
    if (FOperatie == opSchimbCul && !SeriaAreCuloarea(serie)) return false;
    tabele->Deschide(FcdsProfile, u"Profile"_s);
    tabele->Deschide(FcdsImbColt, u"ImbinariColt"_s);
    // Must follow the opening of FcdsProfile, its source.
    CloneazaLista(FcdsOteluri, FcdsProfile, {});
    return true;
}

bool TInlocuireProfile::SeriaAreCuloarea(const QString& serie) {
    if (!FcdsCulori.FindKey({FCuloare.Baza})) {
        Raporteaza(FormateazaMesaj(FNVEng.RS()->rsInSeriaXNuExistaCuloareaX, {serie, FCuloare.Baza}));
        return false;
    }
    // An empty name means that nothing is applied on that face and passes. The first missing
    // colour is reported and ends the check, so there is one message at most.
    for (const QString& aplicata : {FCuloare.AplInt, FCuloare.AplExt, FCuloare.AplFlt}) {
        if (aplicata.isEmpty() || FcdsCuloriApl.FindKey({aplicata})) continue;
        Raporteaza(FormateazaMesaj(FNVEng.RS()->rsInSeriaXNuExistaCuloareaAplicataX, {serie, aplicata}));
        return false;
    }
    return true;
}

void TInlocuireProfile::Filtreaza() {
    const bool cuAscunse = FNVEng.SetariNV()->Read_SchimbCulCuProfileAscunse(FObjVechi->FSerieProfile);
    const QString filtru = cuAscunse ? QString() : FFunctiiNV.FiltruProfileExVizualizare(FObjVechi->FTip);
    // Called for each profile, while the filter depends only on the position and a setting; an
    // unchanged one is not set again.
    if (filtru == FcdsProfile.Filter()) return;
    FcdsProfile.SetFilter(filtru);
    FcdsProfile.SetFiltered(true);
}

// Stands on the profile's own row. Where a code and variant has a row for each colour category, on that of its own.
bool TInlocuireProfile::CautaRandul(const TProfil& profil) {
    return FcdsProfile.Locate(u"COD_MAG;Varianta;CATEGORIECULOARE"_s,
                              {profil.Cod, profil.Varianta, profil.CulBaza.CategorieCuloare}) ||
           FcdsProfile.Locate(u"COD_MAG;Varianta"_s, {profil.Cod, profil.Varianta});
}

QString TInlocuireProfile::CuloareFeronerieImplicita(const TCuloareSimplu& culoare, bool spreInterior) {
    return FFunctiiNV.CuloareFeronerieImplicita(culoare, FcdsCuloriApl, FcdsCulori, spreInterior);
}

void TInlocuireProfile::RefaceImbinarile(TFormaNereg& forma, TTipProfilSimplu tipRama) {
    if (!FcdsImbColt.Active()) return;
    // When one profile is exchanged, only rings of its kind get new joints: a new sash profile
    // leaves the joints of the frame alone.
    if (FOperatie == opSchimbProfil &&
        (!FProfilPeToataFer || FFunctiiNV.TipProfilSimpluConsDeb(*FProfilPeToataFer) != tipRama))
        return;
    // The reset has to come before the choice below, which it would otherwise undo.
    if (tipRama == TTipProfilSimplu::Ccv && FOperatie != opActualizCote) FFunctiiNV.ReseteazaImbinarileLaColturi(forma);
    FFunctiiNV.SeteazaImbinarileLaColturi(FcdsImbColt, forma, true, false);
}

// ---- One profile ----

TProfil TInlocuireProfile::InlocuiesteProfil(const TProfil& vechi, TPozitieProfilSDSJ pozitie, bool cuMesaj) {
    // An empty code stands for no profile, and a closed table for a series that was not opened;
    // both leave the record unchanged.
    if (vechi.Cod.isEmpty() || !FcdsProfile.Active()) return vechi;
    // Code and variant must both match the chosen profile; another variant of the same code is
    // left alone.
    if (FOperatie == opSchimbProfil &&
        !(FProfilPeToataFer && FProfilPeToataFer->Cod == vechi.Cod && FProfilPeToataFer->Varianta == vechi.Varianta))
        return vechi;
    // Has to precede the lookups of both branches, which find only rows that the filter lets
    // through.
    Filtreaza();
    return FOperatie == opSchimbCul ? InCuloareaNoua(vechi, pozitie, cuMesaj) : Recitit(vechi, pozitie);
}

TProfil TInlocuireProfile::InCuloareaNoua(const TProfil& vechi, TPozitieProfilSDSJ pozitie, bool cuMesaj) {
    if (vechi.CulBaza.Culoare.isEmpty() && !FObjVechi->FCuloare.Baza.isEmpty()) return vechi; // it has no colour

    TCuloareSimplu culoare = FCuloare;
    // The result needs no test, as SeriaAreCuloarea found this colour when the tables were opened.
    FcdsCulori.FindKey({culoare.Baza});
    const QString categorie = ValoareCampText(FcdsCulori, u"CategorieCuloare"_s);
    if (!CautaInCategorie(vechi, categorie)) {
        // Last resort: the profile's own row, if it allows keeping the old base colour.
        // CautaRandul must run first, because the flag is read from the row it finds, and that row
        // also feeds the extraction below.
        if (!CautaRandul(vechi) || !CitesteCampBool(FcdsProfile, u"IgnoraCulBazaDacaNuExista"_s, false)) {
            if (FNod && cuMesaj && !FFunctiiNV.RO_ProfilPrag(vechi.TipProfil))
                FNod->AddChild(FormateazaMesaj(FNVEng.RS()->rsProfilulXNuAreCategorieCuloare,
                                               {vechi.Cod, vechi.TipProfil, categorie}));
            return vechi;
        }
        // Only the base colour goes back to the old one; the applied colours of FCuloare are still
        // taken. FcdsCulori moves along so that its row agrees with culoare.
        culoare.Baza = vechi.CulBaza.Culoare;
        FcdsCulori.FindKey({culoare.Baza});
    }

    TProfil nou = vechi;
    FFunctiiNV.ExtrageProfilDinTabel(nou, pozitie, FcdsProfile, {&FcdsCulori, &FcdsCuloriApl, &FcdsCuloriPlc},
                                     {culoare, vechi.CulPlcExt.Culoare, vechi.CuloarePlcObs}, vechi.Serie, FNod, {});
    // AlegeOtel leaves nou untouched when the new row lists no steel, so the old code would stay
    // in the copy. It decides by the code in vechi, which is not cleared.
    nou.CodOtel.clear();
    AlegeOtel(nou, vechi);
    PastreazaBuza(nou, vechi);
    return nou;
}

// Stands on the row of that colour category that suits best: the same variant, a similar profile, another variant.
bool TInlocuireProfile::CautaInCategorie(const TProfil& vechi, const QString& categorie) {
    const auto cuVarianta = [&](const QString& cod, const QString& varianta) {
        return FcdsProfile.Locate(u"COD_MAG;CATEGORIECULOARE;Tip_Profil;Varianta"_s,
                                  {cod, categorie, vechi.TipProfil, varianta});
    };
    const auto cuOriceVarianta = [&](const QString& cod) {
        return FcdsProfile.Locate(u"COD_MAG;CATEGORIECULOARE;Tip_Profil"_s, {cod, categorie, vechi.TipProfil});
    };
    if (cuVarianta(vechi.Cod, vechi.Varianta)) return true;

    // Only asks whether such a row exists; the cursor is moved again by the lookups that follow.
    const bool areAltaVarianta = cuOriceVarianta(vechi.Cod);
    // The list of similar codes comes from the row the profile has now, not from one of the wanted
    // category.
    const QString similare = CautaRandul(vechi) ? CitesteCampText(FcdsProfile, u"CoduriSimilare"_s) : QString();
    for (const QString& linie : RanduriInListaStringuri(similare)) {
        const QString cod = linie.section(u',', 0, 0).trimmed(), varianta = linie.section(u',', 1).trimmed();
        // A line "1234,V2" is tried with exactly that variant. A line "1234" accepts any variant,
        // but only if the profile's own code has none in this category, since the own code is
        // preferred then.
        if (varianta.isEmpty() ? !areAltaVarianta && cuOriceVarianta(cod) : cuVarianta(cod, varianta)) return true;
    }
    // Searches again although areAltaVarianta knows the answer, because the cursor has moved and
    // the caller reads the row it stands on.
    return cuOriceVarianta(vechi.Cod);
}

TProfil TInlocuireProfile::Recitit(const TProfil& vechi, TPozitieProfilSDSJ pozitie) {
    if (!CautaRandul(vechi)) return vechi;
    // Starts from a copy, so whatever the row does not supply stays as it was.
    TProfil nou = vechi;
    CitesteFelul(nou, FcdsProfile);
    // Must come before PastreazaBuza, which needs the new base value of the lip.
    CitesteCoteleProfilului(nou, FcdsProfile, pozitie);
    PastreazaBuza(nou, vechi);
    if (!FFunctiiNV.RO_ProfilAdausToc(nou.TipProfil)) CitesteCapeteleBarei(nou, FcdsProfile);
    nou.C_Total = FFunctiiNV.C_TotalDinListaCotaTotal(vechi.C_Total, FcdsProfile);
    nou.Marca = FFunctiiNV.MarcaProfile(nou.Serie, false);
    nou.SufixCodCuloareApl = FNVEng.SetariNV()->Read_SufixCodCuloriApl(nou.Serie);
    // The colours passed are those of the old record: this path refreshes data and never
    // recolours.
    FFunctiiNV.ExtrageCuloriPrDinTabel(FcdsProfile, &FcdsCulori, &FcdsCuloriApl, CuloareSimpluDinProfil(vechi), nou,
                                       FNod, {});
    // Comes last because it may move FcdsProfile to another row. Unlike in InCuloareaNoua the
    // steel code is not cleared, so the old steel stays when the row lists none.
    AlegeOtel(nou, vechi);
    return nou;
}

// ---- Its steel ----

// Returns the steels of the current row, each in a record that holds nothing else.
std::vector<TProfil> TInlocuireProfile::OteluriPermise(const TProfil& profil) {
    const QString tipFerUsa = FObjVechi->FTip == u"Panou"_s ? QString() : FObjVechi->FTip;
    std::vector<TProfil> oteluri;
    for (const QString& text : FFunctiiNV.SelProfil_CompleteazaOtelInLista(
             FcdsOteluri, FcdsProfile, CuloareSimpluDinProfil(profil), tipFerUsa, true)) {
        TProfil& otel = oteluri.emplace_back();
        otel.Cod = profil.Cod;
        FFunctiiNV.CompleteazaCodOtelSiExtrageFunctieDXFSiIx(text, otel);
    }
    return oteluri;
}

// A reinforced profile takes the first steel of its new row, unless the user had chosen another one that the row allows.
// REQUIRES FcdsProfile on the new row.
void TInlocuireProfile::AlegeOtel(TProfil& nou, const TProfil& vechi) {
    if (vechi.CodOtel.isEmpty() || CitesteCampText(FcdsProfile, u"Armaturi"_s).isEmpty()) return;
    const std::vector<TProfil> permise = OteluriPermise(nou);
    if (permise.empty()) return;
    // The new row's steels are collected first, since CautaRandul moves FcdsProfile away from it.
    // Nothing after this line may read the new row from there.
    const std::vector<TProfil> permiseInainte = CautaRandul(vechi) ? OteluriPermise(vechi) : std::vector<TProfil>();

    // The first steel of a row is its default. If the old row allows S1, S2 and the new one S3,
    // S2, a profile with S1 gets S3, while one with S2 keeps it. Without an old row the steel
    // counts as chosen by hand.
    const bool eraImplicit = !permiseInainte.empty() && AcelasiOtel(permiseInainte.front(), vechi);
    const auto pastrat = std::ranges::find_if(permise, [&](const TProfil& otel) { return AcelasiOtel(otel, vechi); });
    const TProfil& ales = eraImplicit || pastrat == permise.end() ? permise.front() : *pastrat;
    nou.CodOtel = ales.CodOtel;
    nou.FuncDXFOtel = ales.FuncDXFOtel;
    nou.swIx = ales.swIx;
    // Uses the second cursor on the same profiles; when the steel has no row there, the name is
    // left unchanged.
    if (FcdsOteluri.Locate(u"Cod_Mag"_s, nou.CodOtel)) nou.DenOtel = ValoareCampText(FcdsOteluri, u"Denumire"_s);
}
