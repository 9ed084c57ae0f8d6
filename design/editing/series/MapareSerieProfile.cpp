// Which row of the new series takes the place of a profile, and the record that is read from it.
#include "design/editing/series/MapareSerie.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/parts/CuloriVizibile.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FiltreCatalog.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/library/RandProfil.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "platform/base/TextRules.h"

#include <QScopeGuard>
#include <algorithm>

namespace {

// Chooses a row of the new series' profile table for an old profile and builds the new record from
// it. InlocuiesteProfilSerie passes a TCerere through the rules in turn: a named variant, then the
// rule for bars or the change table, then the same code. IaRandul joins search and reading: its
// Locate puts the cursor on a row, and ProfilDinCatalog and its helpers read from there, so
// nothing may move that cursor in between. The change table's current row is shared in the same
// way. SchimbaProfilSupDupaGrupa does without the change table and goes by code, then by change
// group and nearest size.
const QString Oricare = u"ALL"_s; // in a change table: any colour category, and the old one
const QString Varianta = u"Varianta"_s, NVarianta = u"NVarianta"_s, NCod = u"NCOD_MAG"_s;
// The values given to Locate must follow the order of the fields in these keys.
const QString CodSiVariantaCheie = u"COD_MAG;Varianta"_s, CodSiCategorie = u"COD_MAG;CATEGORIECULOARE"_s,
              CodCategorieSiTip = u"COD_MAG;CATEGORIECULOARE;Tip_Profil"_s;

} // namespace

// Carries the question and its answer through the rules, which write to Nou and Dedus when they
// find a row.
struct TMapareSerie::TCerere {
    const TProfil& Vechi;
    TPozitieProfilSDSJ Loc;
    TStringTreeNode& Nod;
    // Starts as a copy of the old profile, so a search that finds nothing gives that one back.
    // Vechi has to be declared before it, since members are initialised in order of declaration.
    TProfil Nou = Vechi;
    bool Dedus = false; // a rule chose the row, not an entry of the change table
};

// ---- Finding the row ----

TProfil TMapareSerie::InlocuiesteProfilSerie(const TProfil& vechi, TPozitieProfilSDSJ loc, TOchi* ochi,
                                             TStringTreeNode& nod) {
    TCerere cerere{vechi, loc, nod};
    // An entry with a named variant ends the matter even when the catalogue lacks the row; the old
    // profile then stays, with a message in the node.
    if (vechi.Cod.isEmpty() || DupaVariantaExplicita(cerere)) return cerere.Nou;
    // A bar without its opening cannot be judged by its place, so it goes through the table like
    // other profiles.
    if (ochi && FFunctiiNV.RO_ProfilBandou(vechi.TipProfil))
        DupaRegulaBandourilor(cerere, ochi->EOchiInToc());
    else
        DupaTabel(cerere);

    // This is a warning: the profile is returned all the same. Rows taken straight from the change
    // table are not tested.
    if (cerere.Dedus && !AcceptatDeSubSerie(cerere.Nou))
        nod.AddChild(FormateazaMesaj(FNVEng.RS()->rsProfilulXNuEsteAcceptatPeSubSeriaX,
                                     {cerere.Nou.Cod, cerere.Nou.Varianta, FNoua.SubSerie}));
    return cerere.Nou;
}

// Takes the profile with those values, if the new series has it.
bool TMapareSerie::IaRandul(TCerere& cerere, const QString& campuri, const QVariantList& valori, bool dinTabel) {
    // A miss changes neither Nou nor Dedus, so an earlier find survives later attempts.
    if (!FTab.cdsProfile.Locate(campuri, valori)) return false;
    cerere.Nou = ProfilDinCatalog(cerere.Vechi, cerere.Loc, cerere.Nod);
    cerere.Dedus = !dinTabel;
    return true;
}

// Where a variant has a row for each colour category, the profile keeps its category.
bool TMapareSerie::IaVarianta(TCerere& cerere, const QString& cod, const QString& varianta, const QString& categorie,
                              bool dinTabel) {
    // The second search drops the category, for variants whose row is kept under another one.
    return IaRandul(cerere, CodSiCategorie + u";Varianta"_s, {cod, categorie, varianta}, dinTabel) ||
           IaRandul(cerere, CodSiVariantaCheie, {cod, varianta}, dinTabel);
}

void TMapareSerie::NuExista(TCerere& cerere, const QString& cod, const QString& categorie) const {
    cerere.Nod.AddChild(FormateazaMesaj(FNVEng.RS()->rsNuExistaInBazaDeDate, {cod, categorie, {}}));
}

// Of the current row of the change table.
QString TMapareSerie::CategorieNoua(const TProfil& vechi) const {
    const QString categorie = ValoareCampText(FTab.cdsSchimbareProfile, u"NCATEGORIECULOARE"_s);
    return categorie == Oricare ? vechi.CulBaza.CategorieCuloare : categorie;
}

// Returns whether the change table names a variant for the old variant, which settles the matter.
bool TMapareSerie::DupaVariantaExplicita(TCerere& cerere) {
    TDataSet& schimbari = FTab.cdsSchimbareProfile;
    const TProfil& vechi = cerere.Vechi;
    if (vechi.Varianta.isEmpty() || !schimbari.Locate(CodSiVariantaCheie, {vechi.Cod, vechi.Varianta})) return false;
    const QString cod = ValoareCampText(schimbari, NCod), varianta = CitesteCampText(schimbari, NVarianta);
    // The entry exists but leaves the variant open, so the general rules decide.
    if (varianta.isEmpty()) return false;
    // The miss is reported here and the result is still true, so that no other rule picks a
    // profile against the table.
    if (!IaVarianta(cerere, cod, varianta, CategorieNoua(vechi), true)) NuExista(cerere, cod, varianta);
    return true;
}

// A bar may have several successors, for the frame and for sashes. Of those that suit its place the last one counts.
void TMapareSerie::DupaRegulaBandourilor(TCerere& cerere, bool inToc) {
    TDataSet& schimbari = FTab.cdsSchimbareProfile;
    const TProfil& vechi = cerere.Vechi;
    const QString& categorieVeche = vechi.CulBaza.CategorieCuloare;
    // The filter has to go on every way out, because the later lookups in this table would
    // otherwise see the rows of this one bar.
    const auto faraFiltru = qScopeGuard([&] { schimbari.SetFiltered(false); });
    // Rows for the profile's own category come first; those for ALL are used when there are none.
    for (const QString& categorie : {categorieVeche, Oricare}) {
        Filtreaza(schimbari, CombinaConditiiAND(ConditieEgal(u"COD_MAG"_s, vechi.Cod),
                                                ConditieEgal(u"CategorieCuloare"_s, categorie)));
        if (!schimbari.IsEmpty()) break;
    }

    bool gasit = false;
    // A bar that the table does not name may pass under its own code, if the new series has it
    // with the same category and kind. The loop below then has no rows to go through.
    if (schimbari.IsEmpty()) {
        gasit = IaRandul(cerere, CodCategorieSiTip, {vechi.Cod, categorieVeche, vechi.TipProfil}, false);
        if (!gasit)
            cerere.Nod.AddChild(
                FormateazaMesaj(FNVEng.RS()->rsNuEsteDefinitInTabelulDeSchimbari, {vechi.Cod, categorieVeche, {}}));
    }
    // The kind made for the place stands before the general one, and the search within a row stops
    // at the first kind that the catalogue has.
    const QStringList tipuri =
        inToc ? QStringList{u"BandouT"_s, u"Bandou"_s} : QStringList{u"BandouC"_s, u"BandouFaraBg"_s, u"Bandou"_s};
    for (; !schimbari.Eof(); schimbari.Next())
        gasit |= std::ranges::any_of(tipuri, [&](const QString& tip) {
            return IaRandul(cerere, CodCategorieSiTip, {ValoareCampText(schimbari, NCod), CategorieNoua(vechi), tip},
                            false);
        });
    if (gasit) return;

    const QString cod = ValoareCampText(schimbari, NCod), categorie = CategorieNoua(vechi);
    // No kind suited the place, so the last attempt leaves the kind out and goes by code and
    // category.
    if (!IaRandul(cerere, CodSiCategorie, {cod, categorie}, false)) NuExista(cerere, cod, categorie);
}

void TMapareSerie::DupaTabel(TCerere& cerere) {
    TDataSet& schimbari = FTab.cdsSchimbareProfile;
    const TProfil& vechi = cerere.Vechi;
    const bool areVarianta = !vechi.Varianta.isEmpty();
    // Goes from the narrowest entry to the widest: the variant, the colour category, then ALL. The
    // first hit ends the chain and leaves the cursor on the row from which the new code is read
    // below.
    const bool inTabel = (areVarianta && schimbari.Locate(CodSiVariantaCheie, {vechi.Cod, vechi.Varianta})) ||
                         schimbari.Locate(CodSiCategorie, {vechi.Cod, vechi.CulBaza.CategorieCuloare}) ||
                         schimbari.Locate(CodSiCategorie, {vechi.Cod, Oricare});
    if (!inTabel) return DupaAcelasiCod(cerere);

    const QString cod = ValoareCampText(schimbari, NCod), categorie = CategorieNoua(vechi);
    const QString varianta = CitesteCampText(schimbari, NVarianta);
    // Tries the narrowest match first and gives up one condition at a time. A new variant found
    // here comes from an entry for a category or for ALL, since DupaVariantaExplicita has already
    // dealt with entries for the old variant that name one.
    const bool gasit = (!varianta.isEmpty() && IaVarianta(cerere, cod, varianta, categorie, true)) ||
                       (areVarianta && !schimbari.FindField(NVarianta) &&
                        IaRandul(cerere, CodCategorieSiTip + u";Varianta"_s,
                                 {cod, categorie, vechi.TipProfil, vechi.Varianta}, true)) ||
                       IaRandul(cerere, CodCategorieSiTip, {cod, categorie, vechi.TipProfil}, true) ||
                       IaRandul(cerere, CodSiCategorie, {cod, categorie}, true);
    if (!gasit) NuExista(cerere, cod, categorie);
}

// A profile that the change table does not name must be one that both series have.
void TMapareSerie::DupaAcelasiCod(TCerere& cerere) {
    const TProfil& vechi = cerere.Vechi;
    const QString& categorie = vechi.CulBaza.CategorieCuloare;
    // When the variant is missing, the next line accepts any variant with the same code, category
    // and kind.
    if (!vechi.Varianta.isEmpty() && IaVarianta(cerere, vechi.Cod, vechi.Varianta, categorie, false)) return;
    if (IaRandul(cerere, CodCategorieSiTip, {vechi.Cod, categorie, vechi.TipProfil}, false)) return;
    cerere.Nod.AddChild(FormateazaMesaj(FNVEng.RS()->rsNuEsteDefinitInTabelulDeSchimbari, {vechi.Cod, categorie, {}}));
}

bool TMapareSerie::AcceptatDeSubSerie(const TProfil& profil) const {
    const QString acceptate = Setare(u"CoduriProfileAcceptate"_s).trimmed(),
                  excluse = Setare(u"CoduriProfileExcluse"_s).trimmed();
    // The lists restrict nothing when both are empty, or when the settings row belongs to another
    // sub-series.
    if (!FSubSerieGasita || (acceptate.isEmpty() && excluse.isEmpty())) return true;
    if (FFunctiiNV.RO_ProfilLacrimar(profil.TipProfil)) return true;
    // Frame extensions are held to the lists when the sub-series asks for it with this setting;
    // without the field they pass.
    if (FFunctiiNV.RO_ProfilAdausToc(profil.TipProfil) &&
        !CitesteCampBool(FSetari, u"CoduriPrAccept_AdausToc"_s, false))
        return true;
    return FFunctiiNV.ProfilAcceptatDeSubSerie(acceptate, excluse, profil.Cod, profil.Varianta);
}

// ---- Reading the record from the current row ----

TProfil TMapareSerie::ProfilDinCatalog(const TProfil& vechi, TPozitieProfilSDSJ loc, TStringTreeNode& nod) {
    const auto text = [this](const QString& camp) { return CitesteCampText(FTab.cdsProfile, camp); };
    // The copy keeps what the row does not supply. It also brings along the old colour, which the
    // helpers below need for finding its counterpart.
    TProfil profil = vechi;
    profil.Serie = FNoua.Serie;
    profil.Marca = FFunctiiNV.MarcaProfile(FNoua.Serie, false);
    profil.Cod = text(u"COD_MAG"_s);
    profil.Varianta = text(Varianta);
    profil.Denumire = text(u"DENUMIRE"_s);
    profil.SufixCod = text(u"SufixCod"_s);
    profil.SufixCodCuloareApl = FNVEng.SetariNV()->Read_SufixCodCuloriApl(FNoua.Serie);
    profil.PrindereBndProfileEx = text(u"PrindereBndProfileEx"_s);
    CitesteTipulProfilului(profil, FTab.cdsProfile);
    CitesteCoteleProfilului(profil, FTab.cdsProfile, loc);
    CitesteCapeteleBarei(profil, FTab.cdsProfile);
    profil.C_Total = FTab.cdsProfile.FieldByName(u"C_Total"_s).AsFloat();
    profil.RazaCurburaMin = CitesteCampInt(FTab.cdsProfile, u"RazaCurburaMin"_s, 0);
    // Code and variant are already set at this point, as the messages about colours name the
    // profile by them.
    CitesteCuloareaDeBaza(profil, nod);
    // The old steel is passed from the old record, because the method first empties the fields of
    // the new one.
    CitesteArmatura(profil, vechi.CodOtel);
    CitestePlacarea(profil, vechi);
    return profil;
}

// The colour keeps its name if the row's category has it, else it becomes the first of that category.
void TMapareSerie::CitesteCuloareaDeBaza(TProfil& profil, TStringTreeNode& nod) {
    TCuloareBaza& culoare = profil.CulBaza;
    // A profile without a colour stays without one; the category of the row is not entered either.
    if (culoare.Culoare.isEmpty()) return culoare.Clear();
    TDataSet& culori = FTab.cdsCulori;
    const QString categorie = ValoareCampText(FTab.cdsProfile, u"CATEGORIECULOARE"_s);
    culori.First();
    // Each search runs when the one before it has failed. For White in category C1 these are White
    // within C1, then the first colour of C1, then White in any category.
    if (!culori.Locate(u"CategorieCuloare;CULOARE"_s, {categorie, culoare.Culoare}) &&
        !culori.Locate(u"CategorieCuloare"_s, categorie))
        culori.Locate(u"CULOARE"_s, culoare.Culoare); // a profile without a category takes any colour

    // Reads from the rows on which both cursors now stand, so it has to follow the searches
    // directly.
    culoare =
        FFunctiiNV.ExtrageCuloareBazaPrDinTabel(FTab.cdsProfile, culori, &nod, profil.Cod + u", "_s + profil.Varianta);
    // Set after the extraction, which replaces the whole record; the category is that of the
    // profile's row, even if the colour was found under another.
    culoare.CategorieCuloare = categorie;
}

// The old steel stays if the row lists it, else the first one listed is taken.
void TMapareSerie::CitesteArmatura(TProfil& profil, const QString& codVechi) {
    // Emptied first, so that a row without a list of steels does not leave the old steel behind.
    profil.CodOtel.clear();
    profil.DenOtel.clear();
    const QStringList oteluri = RanduriInListaStringuri(CitesteCampText(FTab.cdsProfile, u"Armaturi"_s));
    if (oteluri.isEmpty()) return;
    // The code is the part of a line before the first >, so a line that starts with A10> matches
    // the old code A10. An empty old code matches no line.
    const auto acelasi = std::ranges::find_if(
        oteluri, [&](const QString& linie) { return !codVechi.isEmpty() && linie.section(u'>', 0, 0) == codVechi; });
    FFunctiiNV.CompleteazaCodOtelSiExtrageFunctieDXFSiIx(acelasi != oteluri.end() ? *acelasi : oteluri.front(), profil);

    // The steel is itself a row of the profile table. A search with the catalogue's own cursor
    // would leave the profile's row, from which SchimbaProfilSupDupaGrupa still reads the colours
    // afterwards.
    TKSClientDataSet toate; // the catalogue stays on the profile's row
    toate.CloneCursor(FTab.cdsProfile, true);
    if (toate.Locate(u"COD_MAG"_s, profil.CodOtel)) profil.DenOtel = ValoareCampText(toate, u"DENUMIRE"_s);
}

void TMapareSerie::CitestePlacarea(TProfil& profil, const TProfil& vechi) {
    TDataSet& placari = FTab.cdsCuloriPlc;
    TCuloare& culoare = profil.CulPlcExt;
    // The cladding is dropped if the sub-series takes none, if the old profile has no colour
    // category, or if the table is closed or lacks the colour. The test for an open table stands
    // before the search in it.
    if (ExcludePlacarea() || vechi.CulBaza.CategorieCuloare.isEmpty() || !placari.Active() ||
        !placari.Locate(u"Culoare"_s, vechi.CulPlcExt.Culoare)) {
        culoare.Clear();
        profil.CuloarePlcObs.clear();
        return;
    }
    culoare.Culoare = ValoareCampText(placari, u"CULOARE"_s);
    culoare.CategorieCuloare = CitesteCampText(placari, u"CATEGORIECULOARE"_s);
    culoare.CodCuloare = CitesteCampText(placari, u"CODCULOARE"_s);
    culoare.RGB = CitesteCampInt(placari, u"RGBExterior"_s, 0);
    culoare.DbImage = CitesteCampText(placari, u"DbImageExt"_s);
}

// ---- By change group ----

TProfil TMapareSerie::SchimbaProfilSupDupaGrupa(const TProfil& vechi, TStringTreeNode& nod) {
    if (vechi.Cod.isEmpty() ||
        !(FFunctiiNV.RO_ProfilAdausToc(vechi.TipProfil) || FFunctiiNV.RO_ProfilImbinare(vechi.TipProfil)))
        return vechi;
    TCuloareSimplu culoare = CuloareSimpluDinProfil(vechi);
    // The colours are kept or replaced together: if one of the four is not offered, all become the
    // series' defaults.
    if (!CuloareAcceptataDeSerie(culoare)) culoare = CuloareImplicitaSerie();
    CompleteazaCuloareDupaTipCuloriApl(culoare, FTab.cdsCulori, FTab.cdsCuloriApl, Setare(u"CuloriAplFltAcceptate"_s),
                                       Setare(u"CuloriAplExtAcceptate"_s), Setare(u"CuloriAplIntAcceptate"_s));
    const QString categorie = FTab.cdsCulori.Locate(u"CULOARE"_s, culoare.Baza)
                                  ? ValoareCampText(FTab.cdsCulori, u"CATEGORIECULOARE"_s)
                                  : QString();

    TDataSet& profile = FTab.cdsProfile;
    // The same code in the right category is preferred, with its variant or else without. The
    // group is asked when both searches fail.
    if (!profile.Locate(CodSiCategorie + u";Varianta"_s, {vechi.Cod, categorie, vechi.Varianta}) &&
        !profile.Locate(CodSiCategorie, {vechi.Cod, categorie})) {
        if (const QString grupa = GrupaSchimbareSerie(vechi); !CautaInGrupa(vechi, grupa, categorie)) {
            nod.AddChild(
                FormateazaMesaj(FNVEng.RS()->rsNuSaGasitProfilPtGrupaSchimbareSerie, {FNoua.Serie, vechi.Cod, grupa}));
            return vechi;
        }
    }
    // Each way to this point has left the cursor on the chosen row. Extensions and connecting
    // profiles have no place among the sides, hence ppNu.
    TProfil nou = ProfilDinCatalog(vechi, ppNu, nod);
    // The record was built with the old base colour; this puts in the colours that were settled
    // above.
    FFunctiiNV.ExtrageCuloriPrDinTabel(profile, &FTab.cdsCulori, &FTab.cdsCuloriApl, culoare, nou, &nod, {});
    return nou;
}

// As the profile's own series has it; empty when it has none.
QString TMapareSerie::GrupaSchimbareSerie(const TProfil& vechi) {
    // Has cursors of its own, because the main catalogue must stay on the new series while the old
    // one is read. The file cache is shared.
    if (!FTabProfileVechi)
        FTabProfileVechi = std::make_unique<TBazaDateCDS>(TTabeleBazaDate{tabSeriiProfile, tabProfile}, *FTab.FCache);
    TDataSet& profile = FTabProfileVechi->cdsProfile;
    // An empty result is reported by the caller as a group without a match.
    if (!FTabProfileVechi->SeteazaSerie(vechi.Serie) || !profile.Active()) return {};
    const bool cuVarianta = !vechi.Varianta.isEmpty() && profile.FindField(Varianta);
    return CautaProfil(profile, {vechi.Cod, vechi.Varianta, cuVarianta})
               ? CitesteCampText(profile, u"GrupaSchimbareSerie"_s)
               : QString();
}

// Stands on the profile of that group, colour category and kind whose size is nearest to the old one; the first of equals.
bool TMapareSerie::CautaInGrupa(const TProfil& vechi, const QString& grupa, const QString& categorie) {
    TDataSet& profile = FTab.cdsProfile;
    const TField* campGrupa = profile.FindField(u"GrupaSchimbareSerie"_s);
    // An empty group must not be compared, since it would match every profile that has no group.
    if (grupa.isEmpty() || !campGrupa) return false;
    const bool imbinare = FFunctiiNV.RO_ProfilImbinare(vechi.TipProfil);
    // The field objects follow the cursor, so they are fetched once and give the values of the
    // current row at each step.
    const TField &campCategorie = profile.FieldByName(u"CATEGORIECULOARE"_s),
                 &tip = profile.FieldByName(u"TIP_PROFIL"_s),
                 &masura = profile.FieldByName(imbinare ? u"C_INT"_s : u"C_TOTAL"_s);

    std::optional<TBookmark> ales;
    double diferentaMinima = 0;
    for (profile.First(); !profile.Eof(); profile.Next()) {
        const QString aRandului = campCategorie.AsString();
        // A row without a colour category suits any colour; the kind must agree too, so a
        // connecting profile is not replaced by an extension.
        if (!SameName(campGrupa->AsString(), grupa) || !(aRandului.isEmpty() || SameName(aRandului, categorie)) ||
            !(imbinare ? FFunctiiNV.RO_ProfilImbinare(tip.AsString()) : FFunctiiNV.RO_ProfilAdausToc(tip.AsString())))
            continue;
        // Connecting profiles are compared by C_Int, extensions by C_Total. For an old size of 50
        // and rows of 45, 55 and 48 the differences are 5, 5 and 2: the second does not displace
        // the first, the third does.
        const double diferenta = std::abs(masura.AsFloat() - (imbinare ? vechi.C_Int : vechi.C_Total));
        if (ales && diferenta >= diferentaMinima) continue;
        ales = profile.GetBookmark();
        diferentaMinima = diferenta;
    }
    // The loop has run past the last row, so the cursor must return to the chosen one, which the
    // caller reads next.
    if (ales) profile.GotoBookmark(*ales);
    return ales.has_value();
}
