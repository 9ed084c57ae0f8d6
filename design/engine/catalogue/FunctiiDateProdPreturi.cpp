// The full price table: every priced row of the catalogue in one flat table, which a user edits outside and brings back.
#include "design/engine/catalogue/FunctiiDateProd.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "design/definitions/engine/FunctiiNVBaza.h"
#include "design/engine/NVEngine.h"
#include "design/engine/catalogue/TabeleCatalog.h"
#include "platform/base/Cai.h"
#include "platform/base/TextRules.h"

namespace {

const QString TabelSursa = u"TabelSursa"_s, Cod_Mag = u"Cod_Mag"_s, Denumire = u"Denumire"_s;
const QString CheieCuCuloare = u"Cod_Mag;CategorieCuloare"_s;
const QString CheieCuCategorii = u"Cod_Mag;CategoriePretBaza;CategoriePretInt;CategoriePretExt;CategoriePretFlt"_s;

struct TTabelCuPreturi {
    TTabelBazaDate Tabel;
    TCNCClientDataSet TBazaDateCDS::*Membru;
    QString Fisier;
    QString Cheie; // its first field travels in the price table's "Cod_Mag"
};

// The global tables, in the order in which they follow the profile prices of the series.
const TTabelCuPreturi TabeleGlobale[] = {
    {tabArticoleFeronerie, &TBazaDateCDS::cdsArticoleFeronerie, u"ArticoleFeronerie.cds"_s, Cod_Mag},
    {tabArticoleMontaj, &TBazaDateCDS::cdsArticoleMontaj, u"ArticoleMontaj.cds"_s, Cod_Mag},
    {tabTipuriUmplutura, &TBazaDateCDS::cdsTipuriUmplutura, u"TipuriUmplutura.cds"_s, Denumire},
    {tabUmpluturi, &TBazaDateCDS::cdsUmpluturi, u"Umpluturi.cds"_s, Cod_Mag},
    {tabAccesorii, &TBazaDateCDS::cdsAccesorii, u"Accesorii.cds"_s, Denumire},
    {tabAccesoriiComp, &TBazaDateCDS::cdsAccesoriiComp, u"AccesoriiComp.cds"_s, CheieCuCuloare},
    {tabSprosuriAplicateProfile, &TBazaDateCDS::cdsSprAplPr, u"SprosuriAplicateProfile.cds"_s, CheieCuCuloare},
    {tabSprosuriInterioareProfile, &TBazaDateCDS::cdsSprIntPr, u"SprosuriInterioareProfile.cds"_s, CheieCuCuloare},
};

// Returns the key of a table that the export writes; empty for any other file, which an import must not touch.
QString CheiaTabelului(const QString& fisier) {
    for (const TTabelCuPreturi& tabel : TabeleGlobale)
        if (SameName(fisier, tabel.Fisier)) return tabel.Cheie;
    const bool alUneiSerii = fisier.endsWith(u"ProfilePreturi.cds"_s, Qt::CaseInsensitive);
    return alUneiSerii && ExtrageNumeFisier(fisier) == fisier ? Cod_Mag : QString();
}

// One catalogue table while rows of the price table are written back into it.
class TTabelInPreluare {
public:
    TTabelInPreluare(TFolderCache& cache, const QString& fisier, const TDataSet& preturi);

    bool Este(const QString& fisier) const { return SameName(fisier, FFisier); }
    bool PreiaRandul(); // the current one of the price table; false when this table lacks its key
    void Salveaza() { FCache.SaveTable(FTabel); }

private:
    TFolderCache& FCache;
    const QString FFisier;
    TKSClientDataSet FTabel;                                 // closed when there is no such table
    std::vector<const TField*> FCheie;                       // of the price table
    std::vector<std::pair<const TField*, TField*>> FCampuri; // from, to
};

TTabelInPreluare::TTabelInPreluare(TFolderCache& cache, const QString& fisier, const TDataSet& preturi)
    : FCache(cache), FFisier(fisier) {
    QString cheie = CheiaTabelului(fisier);
    if (!cheie.isEmpty()) cache.OpenTable(FTabel, fisier, true);
    if (!FTabel.Active()) return;
    FTabel.SetLogChanges(false);
    if (FTabel.FindField(u"CategoriePretBaza"_s)) cheie = CheieCuCategorii;
    FTabel.SetIndexFieldNames(cheie);

    FCheie = {&preturi.FieldByName(Cod_Mag)};
    if (cheie != CheieCuCuloare || preturi.FindField(u"CategorieCuloare"_s))
        for (const QString& camp : cheie.split(u';').mid(1)) FCheie.push_back(&preturi.FieldByName(camp));
    for (int i = 0; i < preturi.FieldCount(); ++i) {
        const TField& sursa = preturi.Fields(i);
        if (TField* tinta = FTabel.FindField(sursa.FieldName()); tinta && &sursa != FCheie.front())
            FCampuri.emplace_back(&sursa, tinta);
    }
}

bool TTabelInPreluare::PreiaRandul() {
    if (!FTabel.Active()) return false;
    QVariantList cheie;
    for (const TField* camp : FCheie) cheie << camp->AsString();
    if (!FTabel.FindKey(cheie)) return false;
    FTabel.Edit();
    for (const auto& [sursa, tinta] : FCampuri) tinta->SetValue(sursa->Value());
    FTabel.Post();
    return true;
}

} // namespace

std::unique_ptr<TKSClientDataSet> TFunctiiDateProd::CreazaTabelExportPreturiComplet() const {
    auto preturi = TabelNou(TabeleCatalog::ExportPreturi);
    preturi->SetDisableStringTrim(true); // a key keeps its blanks
    return preturi;
}

std::unique_ptr<TKSClientDataSet> TFunctiiDateProd::GenereazaTabelExportPreturiComplet() const {
    auto preturi = CreazaTabelExportPreturiComplet();
    CompleteazaTabelExportPreturiComplet(*preturi);
    return preturi;
}

void TFunctiiDateProd::CompleteazaTabelExportPreturiComplet(TKSClientDataSet& preturi) const {
    TTabeleBazaDate tabele = {tabProfilePreturi};
    for (const TTabelCuPreturi& tabel : TabeleGlobale) tabele.Include(tabel.Tabel);
    const auto catalog = std::make_unique<TBazaDateCDS>(tabele, Cache());
    for (const QString& serie : catalog->DenumiriiSeriiProfile())
        if (catalog->SeteazaSerie(serie)) AdaugaTabelInExportPreturi(catalog->cdsProfilePreturi, preturi);
    for (const TTabelCuPreturi& tabel : TabeleGlobale) AdaugaTabelInExportPreturi((*catalog).*tabel.Membru, preturi);
}

void TFunctiiDateProd::AdaugaTabelInExportPreturi(TKSClientDataSet& sursa, TKSClientDataSet& preturi) const {
    if (!sursa.Active()) return;
    const TFunctiiNVBaza& functii = *FNVEng->FunctiiNVBaza();
    const QString fisier = sursa.FCache_FileName, pret = u"Pret"_s, pretCulApl = u"PretCulAplDiferite"_s;
    const bool cheiaEsteDenumirea = CheiaTabelului(fisier) == Denumire;
    const bool cuTaxe = sursa.FindField(u"ProcentRabat"_s), cuPretCulApl = sursa.FindField(pretCulApl);
    const TField* campPret = sursa.FindField(pret);
    for (sursa.First(); !sursa.Eof(); sursa.Next()) {
        TPerechi valori = {{TabelSursa, fisier}};
        if (cheiaEsteDenumirea) valori.push_back({Cod_Mag, ValoareCampText(sursa, Denumire)});
        if (campPret) valori.push_back({u"PretFinal"_s, cuTaxe ? functii.PretCuTaxe(sursa, pret) : campPret->Value()});
        if (cuPretCulApl) valori.push_back({u"PretFinalCulAplDiferite"_s, functii.PretCuTaxe(sursa, pretCulApl)});
        AdaugaInregistrareaCurenta(preturi, sursa, valori);
    }
}

int TFunctiiDateProd::PreiaPreturiDinTabelComplet(TDataSet& preturi) const {
    const TField& sursa = preturi.FieldByName(TabelSursa);
    std::optional<TTabelInPreluare> tabel;
    int preluate = 0;
    for (preturi.First(); !preturi.Eof(); preturi.Next()) {
        if (!tabel || !tabel->Este(sursa.AsString())) {
            if (tabel) tabel->Salveaza();
            tabel.emplace(Cache(), sursa.AsString(), preturi);
        }
        preluate += tabel->PreiaRandul();
    }
    if (tabel) tabel->Salveaza();
    return preluate;
}
