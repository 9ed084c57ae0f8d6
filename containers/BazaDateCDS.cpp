// The catalogue's tables, listed once; opening, re-opening and changing series walk that list.
#include "containers/BazaDateCDS.h"

#include "containers/FolderCache.h"
#include "platform/data/Filter.h"

// Opens, re-opens and closes a catalogue's tables by walking one list that ties each table member
// to its kind and file name. Fisier turns a list entry into the file that belongs to it at the
// moment, and Deschide opens the entries that a caller's condition picks. SeteazaSerie sets
// FCodSerie before it opens the series tables, because their file names depend on it;
// FSerieProfile gets the name only when the series tables looked after all fit. Files are opened
// and saved through the folder cache.
enum TFelTabel {
    felGlobal,    // one file
    felSerie,     // a file for each series: its code, then the name
    felLaCerere,  // opened by its users, from a file of their choice
    felSchimbare, // the same, for no member of the enumeration
};

struct TBazaDateCDS::TDefinitie {
    TTabelBazaDate Tabel;
    TFelTabel Fel;
    // A pointer to member lets one static list serve every catalogue: each applies it to itself
    // with this->*d.Membru.
    TCNCClientDataSet TBazaDateCDS::*Membru;
    const char* Nume;   // of the file, without ".cds"
    const char* Ordine; // at start; callers set others
};

// An entry with {} in the first place holds the enumeration's zero value, which may be that of a
// real table. The conditions therefore rule out felSchimbare, or ask for another kind, before they
// look at Tabel; a new condition must do the same. The three colour tables of accessories share
// one value and are picked together.
const TBazaDateCDS::TDefinitie TBazaDateCDS::Definitii[] = {
    {tabSeriiProfile, felGlobal, &TBazaDateCDS::cdsSeriiProfile, "SeriiProfile", ""},
    {tabSetariSeriiProfile, felGlobal, &TBazaDateCDS::cdsSetariSeriiProfile, "SetariSeriiProfile", ""},
    {tabSetariFeronerieImplicita, felGlobal, &TBazaDateCDS::cdsSetariFeronerieImplicita, "SetariFeronerieImplicita",
     ""},
    {tabSetariOptiPtConsum, felGlobal, &TBazaDateCDS::cdsSetariOptiPtConsum, "SetariOptiPtConsum", ""},
    {tabImaginiSerii, felGlobal, &TBazaDateCDS::cdsImaginiSerii, "ImaginiSerii", ""},
    {tabManopera, felGlobal, &TBazaDateCDS::cdsManopera, "Manopera", ""},
    {tabManoperaMontaj, felGlobal, &TBazaDateCDS::cdsManoperaMontaj, "ManoperaMontaj", ""},
    {tabUmpluturi, felGlobal, &TBazaDateCDS::cdsUmpluturi, "Umpluturi", "Cod_Mag"},
    {tabTipuriUmplutura, felGlobal, &TBazaDateCDS::cdsTipuriUmplutura, "TipuriUmplutura", "Denumire"},
    {tabScriptPretTermopan, felGlobal, &TBazaDateCDS::cdsScriptPretTermopan, "ScriptPretTermopan", ""},
    {tabSprosuriAplicateProfile, felGlobal, &TBazaDateCDS::cdsSprAplPr, "SprosuriAplicateProfile", ""},
    {tabSprosuriAplicateCulori, felGlobal, &TBazaDateCDS::cdsSprAplCul, "SprosuriAplicateCulori", ""},
    {tabSprosuriInterioareProfile, felGlobal, &TBazaDateCDS::cdsSprIntPr, "SprosuriInterioareProfile", ""},
    {tabSprosuriInterioareCulori, felGlobal, &TBazaDateCDS::cdsSprIntCul, "SprosuriInterioareCulori", ""},
    {tabValuta, felGlobal, &TBazaDateCDS::cdsValutaEx, "Valuta", ""},
    {tabAdausuri, felGlobal, &TBazaDateCDS::cdsAdausuri, "Adausuri", ""},
    {tabAdausuriMontaj, felGlobal, &TBazaDateCDS::cdsAdausuriMontaj, "AdausuriMontaj", ""},
    {tabCatAdausuri, felGlobal, &TBazaDateCDS::cdsCatAdausuri, "CategoriiAdausuri", ""},
    {tabCatListConsum, felGlobal, &TBazaDateCDS::cdsCatListConsum, "CategoriiListConsum", ""},
    {tabCatListFisaFer, felGlobal, &TBazaDateCDS::cdsCatListFisaFer, "CategoriiListFisaFer", ""},
    {tabCatListGreutate, felGlobal, &TBazaDateCDS::cdsCatListGreutate, "CategoriiListGreutate", ""},
    {tabCatListDiverseCat, felGlobal, &TBazaDateCDS::cdsCatListDiverseCat, "CategoriiListDiverseCat", ""},
    {tabCatListComProfile, felGlobal, &TBazaDateCDS::cdsCatListComProfile, "CategoriiListComProfile", ""},
    {tabCatListComFeronerie, felGlobal, &TBazaDateCDS::cdsCatListComFeronerie, "CategoriiListComFeronerie", ""},
    {tabAccesorii, felGlobal, &TBazaDateCDS::cdsAccesorii, "Accesorii", "Denumire"},
    {tabAccesoriiCulori, felLaCerere, &TBazaDateCDS::cdsAccesoriiCulori, "AccesoriiCulori", ""},
    {tabAccesoriiCulori, felLaCerere, &TBazaDateCDS::cdsAccesoriiCuloriInt, "AccesoriiCulori", ""},
    {tabAccesoriiCulori, felLaCerere, &TBazaDateCDS::cdsAccesoriiCuloriExt, "AccesoriiCulori", ""},
    {tabAccesoriiComp, felGlobal, &TBazaDateCDS::cdsAccesoriiComp, "AccesoriiComp", "Cod_Mag;CategorieCuloare"},
    {tabArticoleMontaj, felGlobal, &TBazaDateCDS::cdsArticoleMontaj, "ArticoleMontaj", ""},
    {tabArticoleFeronerie, felGlobal, &TBazaDateCDS::cdsArticoleFeronerie, "ArticoleFeronerie", "Cod_Mag"},
    {tabFunctiiDXF, felGlobal, &TBazaDateCDS::cdsFunctiiDXF, "FunctiiDXF", "CodProfilBaza;CodProfil"},
    {tabZoneOf, felGlobal, &TBazaDateCDS::cdsZoneOf, "ZoneOf", ""},
    {tabDesenArtFer, felGlobal, &TBazaDateCDS::cdsDesenArtFer, "DesenArtFer", ""},
    {tabValoriGlobale, felGlobal, &TBazaDateCDS::cdsValoriGlobale, "ValoriGlobale", ""},

    {tabProfile, felSerie, &TBazaDateCDS::cdsProfile, "Profile", "Cod_Mag;Varianta"},
    {tabProfilePreturi, felSerie, &TBazaDateCDS::cdsProfilePreturi, "ProfilePreturi",
     "Cod_Mag;CategoriePretBaza;CategoriePretInt;CategoriePretExt;CategoriePretFlt"},
    {tabCulori, felSerie, &TBazaDateCDS::cdsCulori, "Culori", ""},
    {tabCuloriPlc, felSerie, &TBazaDateCDS::cdsCuloriPlc, "CuloriPlc", ""},
    {tabCuloriApl, felSerie, &TBazaDateCDS::cdsCuloriApl, "CuloriApl", ""},
    {tabCuloriAplExOptiPtConsum, felSerie, &TBazaDateCDS::cdsCuloriAplExOptiPtConsum, "CuloriAplExOptiPtConsum", ""},
    {tabListaSeturi, felSerie, &TBazaDateCDS::cdsListaSeturi, "ListaSeturi", ""},
    {tabFeronerie, felSerie, &TBazaDateCDS::cdsFeronerie, "Feronerie", ""},
    {tabOptionaleFerArt, felSerie, &TBazaDateCDS::cdsOptionaleFerArt, "OptionaleFerArt", ""},
    {tabDesenSetFer, felSerie, &TBazaDateCDS::cdsDesenSetFer, "DesenSetFer", ""},
    {tabOptionaleFer, felSerie, &TBazaDateCDS::cdsOptionaleFer, "OptionaleFer", ""},
    {tabTipGarnituri, felSerie, &TBazaDateCDS::cdsTipGarnituri, "TipGarnituri", ""},
    {tabSipciSiGarnituri, felSerie, &TBazaDateCDS::cdsSipciSiGarnituri, "SipciSiGarnituri", ""},
    {tabMontaj, felSerie, &TBazaDateCDS::cdsMontaj, "Montaj", ""},
    {tabScurgere, felSerie, &TBazaDateCDS::cdsScurgere, "Scurgere", ""},
    {tabImbinariColt, felSerie, &TBazaDateCDS::cdsImbinariColt, "ImbinariColt", ""},
    {tabOptiuniSel, felSerie, &TBazaDateCDS::cdsOptiuniSel, "OptiuniSel", ""},
    {tabTransmitPrComb, felSerie, &TBazaDateCDS::cdsTransmitPrComb, "TransmitPrComb", "CodPrCcv;CodPrOchi"},
    {tabParamPerformanta, felSerie, &TBazaDateCDS::cdsParamPerformanta, "ParamPerformanta", ""},
    {tabRezistentaCcv, felSerie, &TBazaDateCDS::cdsRezistentaCcv, "RezistentaCcv", ""},

    {{}, felSchimbare, &TBazaDateCDS::cdsSchimbareProfile, "SchimbareProfile", ""},
    {{}, felSchimbare, &TBazaDateCDS::cdsSchimbareTermopan, "SchimbareTermopan", ""},
    {{}, felSchimbare, &TBazaDateCDS::cdsSchimbareFeronerie, "SchimbareFeronerie", ""},
};

static const QString Extensie = u".cds"_s;

TBazaDateCDS::TBazaDateCDS(TTabeleBazaDate tabele, TFolderCache& cache, bool logChanges, bool open)
    : FCache(&cache), FTabele(tabele) {
    for (const TDefinitie& d : Definitii) {
        TCNCClientDataSet& tabel = this->*d.Membru;
        tabel.SetName(QLatin1String(d.Nume));
        tabel.SetLogChanges(logChanges);
        tabel.SetIndexFieldNames(QLatin1String(d.Ordine));
        // The parameter is tested and not FTabele, which is no longer empty once the first table
        // has been included.
        if (tabele.IsEmpty() && d.Fel != felSchimbare) FTabele.Include(d.Tabel);
    }
    if (open) Deschide([this](const TDefinitie& d) { return d.Fel == felGlobal && FTabele.Contains(d.Tabel); }, true);
}

// The file that belongs into the table now; empty for none.
QString TBazaDateCDS::Fisier(const TDefinitie& d) const {
    const TCNCClientDataSet& tabel = this->*d.Membru;
    switch (d.Fel) {
    case felGlobal: return QLatin1String(d.Nume) + Extensie;
    // Code and name run together: "A1" and "Profile" give "A1Profile.cds". Without a series there
    // is no file, and Deschide then passes the table over without closing it.
    case felSerie: return FCodSerie.isEmpty() ? QString() : FCodSerie + QLatin1String(d.Nume) + Extensie;
    // The path is the one noted in the table itself, so re-opening goes back to the file its user
    // chose. While it is empty the table is left alone.
    default: return tabel.FCache_SubPath + tabel.FCache_FileName;
    }
}

void TBazaDateCDS::Deschide(const std::function<bool(const TDefinitie&)>& care, bool closeIfNotExists) {
    for (const TDefinitie& d : Definitii) {
        const QString fisier = care(d) ? Fisier(d) : QString();
        if (fisier.isEmpty()) continue;
        TCNCClientDataSet& tabel = this->*d.Membru;
        const bool valuta = &tabel == &cdsValutaEx;
        // Without the switch a missing file is skipped here, and an open table keeps its rows.
        // With it the cache is asked to open the table even so, which closes it.
        if (!closeIfNotExists && !(valuta ? FCache->ValutaExists(fisier) : FCache->FileExists2(fisier))) continue;
        valuta ? FCache->OpenTableValuta(tabel, fisier, true) : FCache->OpenTable(tabel, fisier, true);
    }
}

bool TBazaDateCDS::SeteazaSerie(const QString& serie, TTabeleBazaDate tabele) {
    if (!cdsSeriiProfile.Active()) RedeschideTabele(false, {tabSeriiProfile});
    // It stays empty also when a damaged file raises further down, so the name does not vouch for
    // a half-changed set.
    FSerieProfile.clear(); // until all tables are of one series again
    FCodSerie.clear();
    if (cdsSeriiProfile.Active()) {
        TCNCClientDataSet serii; // the caller's row, order and filter stay
        serii.CloneCursor(cdsSeriiProfile, true);
        // A series whose code is empty counts as unknown too, as no file names can be formed for
        // it.
        if (serii.Locate(u"Denumire"_s, serie)) FCodSerie = serii.FieldByName(u"Cod"_s).AsString();
    }
    if (FCodSerie.isEmpty()) {
        // This closes also the series tables outside FTabele, which an earlier call may have
        // opened by name.
        for (const TDefinitie& d : Definitii)
            if (d.Fel == felSerie) (this->*d.Membru).Close();
        return false;
    }

    // Named tables are opened even when FTabele lacks them; FTabele itself does not change.
    const TTabeleBazaDate aleSeriei = tabele.IsEmpty() ? FTabele : tabele;
    Deschide([&](const TDefinitie& d) { return d.Fel == felSerie && aleSeriei.Contains(d.Tabel); }, true);
    // Named tables of the other kinds are merely refreshed and keep their rows when the file is
    // missing. A series table closes in that case, since its rows may be those of another series.
    if (!tabele.IsEmpty())
        Deschide(
            [&](const TDefinitie& d) { return d.Fel != felSerie && d.Fel != felSchimbare && tabele.Contains(d.Tabel); },
            false);
    // After a call for some tables only, others may still hold the former series. With tabProfile
    // and tabCulori looked after, a change from code "A1" to "B2" that names just tabProfile
    // leaves cdsCulori on "A1Culori.cds": FSerieProfile stays empty although the answer is true. A
    // second call for the same series that names tabCulori completes the set.
    if (std::all_of(std::begin(Definitii), std::end(Definitii), [this](const TDefinitie& d) {
            return d.Fel != felSerie || !FTabele.Contains(d.Tabel) || EsteASeriei(d);
        }))
        FSerieProfile = serie;
    return true;
}

// Whether the table holds what the selected series has of it; none counts as well.
bool TBazaDateCDS::EsteASeriei(const TDefinitie& d) const {
    const TCNCClientDataSet& tabel = this->*d.Membru;
    const QString fisier = Fisier(d);
    // An open table is judged by the name of its file. A closed one fits only if the series has no
    // such file; otherwise it still has to be opened.
    return tabel.Active() ? tabel.FCache_FileName.compare(fisier, Qt::CaseInsensitive) == 0
                          : !FCache->FileExists2(fisier);
}

void TBazaDateCDS::RedeschideTabele(bool closeIfNotExists, TTabeleBazaDate tabele) {
    Deschide(
        [&](const TDefinitie& d) {
            // Series tables can be named here as well; with no series selected they have no file
            // and are passed over.
            if (!tabele.IsEmpty()) return d.Fel != felSchimbare && tabele.Contains(d.Tabel);
            // The currencies are re-opened even when this catalogue does not look after them.
            return d.Fel == felGlobal && (FTabele.Contains(d.Tabel) || d.Tabel == tabValuta);
        },
        closeIfNotExists);
}

void TBazaDateCDS::RedeschideToateTabele(TTabeleBazaDate tabele) {
    Deschide(
        [&](const TDefinitie& d) {
            // The tables for a change of series have no value by which they could be named, so
            // they take part only when no table is.
            if (d.Fel == felSchimbare) return tabele.IsEmpty();
            return (tabele.IsEmpty() ? FTabele : tabele).Contains(d.Tabel);
        },
        true);
}

QStringList TBazaDateCDS::DenumiriiSeriiProfile() {
    // Picks up a changed list of series first. If its file is gone, rows already read still serve.
    RedeschideTabele(false, {tabSeriiProfile});
    QStringList denumiri;
    if (!cdsSeriiProfile.Active()) return denumiri;
    TCNCClientDataSet serii;
    serii.CloneCursor(cdsSeriiProfile, true);
    const int denumire = serii.FieldByName(u"Denumire"_s).Index();
    for (TBookmark rand : serii.VisibleRows()) denumiri.push_back(serii.Row(rand).AsString(denumire));
    return denumiri;
}

bool TBazaDateCDS::TableExists(const QString& nume) const { return FCache->TableExists(nume); }

bool TBazaDateCDS::FileExists(const QString& cale) const { return FCache->FileExists2(cale); }

void TBazaDateCDS::SaveTable(TKSClientDataSet& tabel) { FCache->SaveTable(tabel); }

// The currencies are opened by a function of their own, but saved like other tables.
void TBazaDateCDS::SaveTableValuta() { FCache->SaveTable(cdsValutaEx); }

void TBazaDateCDS::cdsValutaChange(TField& camp) {
    if (KindOf(camp.DataType()) == ckText) {
        const QString nume = camp.AsString();
        // Written only when trimming changes something: should the assignment run this handler
        // again, the second pass finds nothing to do.
        if (nume.trimmed() != nume) camp.SetAsString(nume.trimmed());
    } else if (const double curs = camp.AsFloat(); camp.IsNull() || !std::isfinite(curs) || curs < 0) {
        // Null, infinite, not-a-number and negative values end here: -3.5 becomes 0, while 4.97
        // stays. Zero itself passes the test, so a repeated run changes nothing.
        camp.SetAsFloat(0);
    }
}
