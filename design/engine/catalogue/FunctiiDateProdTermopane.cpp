// The table of glass types: its columns as they grew over the versions, and the glass units and price scripts that a
// dealer keeps in his root folder and that every start merges into the catalogue.
#include "design/engine/catalogue/FunctiiDateProd.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/system/ProgressBar.h"
#include "KSComponents/text/Numere.h"
#include "containers/FolderCache.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/engine/catalogue/TabeleCatalog.h"
#include "design/model/VariabileDefOchiuri.h"
#include "platform/base/Cai.h"
#include "platform/base/Color.h"

#include <QDir>
#include <QSaveFile>
#include <QScopeGuard>

namespace {

const QString TipuriUmplutura = u"TipuriUmplutura.cds"_s, ScriptPretTermopan = u"ScriptPretTermopan.cds"_s;
const QString TermopaneDealer = u"AditionalGlazing.cds"_s, ScripturiDealer = u"AditionalGlazingScript.cds"_s;
const QString ImaginiVechi = u"ImaginiTipuriUmplutura.cds"_s;
const QString Denumire = u"Denumire"_s, AlDealerului = u"AditionalGlazing"_s, Bifat = u"X"_s;
const QString LimitePlaca = u"LatimeMinPlaca I, LatimeMaxPlaca I, InaltimeMinPlaca I, InaltimeMaxPlaca I"_s;
constexpr int NrStraturi = 5;

QString CampStrat(int nr) { return u"CodUmplutura"_s + QString::number(nr); }

// ---- Columns ----

enum TOperatie { opAdauga, opLargeste, opSterge };
struct TPasColoane {
    TOperatie Operatie;
    QString Campuri;   // a layout; for opSterge one name
    QString Dupa = {}; // the first one goes behind this field and each other behind the one before; empty: to the end
    QVariant Valoare = {}; // for the rows that are there
};

// In this order, which decides where the columns stand.
std::vector<TPasColoane> PasiColoane(int marimeDenumire) {
    return {
        {opAdauga, u"Grosime I, GrosimeDinStraturi I"_s},
        {opAdauga, u"GrosimeSticla I"_s, u"Grosime"_s},
        {opAdauga, u"AdausProcentFormaNereg F, AdausFixFormaNereg F, SuprafataMinima F, CatCentralizMontaj W70"_s},
        {opLargeste, u"CatCentralizMontaj W70"_s},
        {opAdauga, u"Cat1Centralizator W70, Cat2Centralizator W70, Cat3Centralizator W70"_s, u"CatCentralizMontaj"_s},
        {opAdauga, u"GrupaCentraliz0 W20"_s, u"CatCentralizMontaj"_s},
        {opAdauga, u"GrupaCentraliz1 W20"_s, u"Cat1Centralizator"_s},
        {opAdauga, u"GrupaCentraliz2 W20"_s, u"Cat2Centralizator"_s},
        {opAdauga, u"GrupaCentraliz3 W20"_s, u"Cat3Centralizator"_s},
        {opAdauga, u"swConsum A1"_s},
        {opAdauga, u"Culoare I"_s, {}, int(clWhite)},
        {opAdauga, u"DenumireVeche W50, Cumparat A1, Gramaj I, ProcentPierdere F, TransmitantaSuprafata F, "
                   "TransmitantaLiniara F"_s},
        {opAdauga, u"TransmitantaLiniaraAl F, Sg_FactorSolar F"_s, u"TransmitantaLiniara"_s},
        {opAdauga, u"Gaz W20, Categorie1 W30, Categorie2 W30, Categorie3 W30, Categorie4 W30, Categorie5 W30, "
                   "Categorie6 W30, Furnizor W50, Fonic_Rw I, Fonic_C I, Fonic_Ctr I, Ascuns A1"_s},
        {opLargeste, u"Denumire W150, DenumireVeche W150"_s},
        {opAdauga, u"TransLuminoasa F, PermLaEnergTotala F, ArePretLaBuc A1, AditionalGlazing A1"_s},
        {opSterge, u"LocalGlazing"_s},
        {opAdauga, u"CodScriptPret W30, UMScript W5, CodScriptVerif W30, SePoateRoti A1, FaraSprosuriInterioare A1, "
                   "TermenAprovizionare I"_s},
        {opAdauga, u"ExportPomex A1, ExportNVTalvik A1"_s, {}, Bifat},
        {opSterge, u"swPretLaBuc"_s},
        {opSterge, u"ExMtrlDinPret"_s},
        {opAdauga, u"ZoneOf W20, Tip I, CodAccesoriu W20, CodGeamExport W20, OptiPtConsum A1, Opti_LatMinTaiere I, "
                   "Opti_GrosimeDisc F, Opti_SePoateRoti A1, Opti_DimColi A30, Opti_CoduriColi W60"_s},
        {opAdauga, u"DenumireTrad W%1, Functii WM"_s.arg(marimeDenumire)},
        {opAdauga,
         u"ProcentRabat F, ProcentVama F, ProcentAlteTaxe F, ProcentAlteTaxe2 F, ProcentAlteTaxe3 F, "
         "ProcentAlteTaxe4 F, AdaosFix F"_s,
         u"ProcentPierdere"_s},
    };
}

// Returns whether it changed the table.
bool Aplica(const TPasColoane& pas, TKSClientDataSet& cds) {
    if (pas.Operatie == opSterge) return StergeCampDinCDS(cds, pas.Campuri);
    bool schimbat = false;
    QString dupa = pas.Dupa;
    for (const TFieldDef& camp : CampuriDinText(pas.Campuri)) {
        if (pas.Operatie == opAdauga)
            schimbat |= AdaugaCampInCDS(cds, camp.Name, camp.DataType, camp.Size, dupa, pas.Valoare);
        else if (const TField* vechi = cds.FindField(camp.Name); vechi && vechi->Size() < camp.Size)
            schimbat |= SchimbaDimensiuneCampInCDS(cds, camp.Name, camp.Size);
        if (!dupa.isEmpty()) dupa = camp.Name;
    }
    return schimbat;
}

// Before there were categories, panels were told by their names.
void PunePanourileInCategorie(TDataSet& cds) {
    const TField& denumire = cds.FieldByName(Denumire);
    for (cds.First(); !cds.Eof(); cds.Next())
        for (const QString& categorie : {u"Panel"_s, u"Panou"_s}) {
            if (!denumire.AsString().startsWith(categorie, Qt::CaseInsensitive)) continue;
            cds.Edit();
            ScrieCampText(cds, u"Categorie1"_s, categorie);
            cds.Post();
        }
}

// Room for "Termopan\", the longest name and ".jpg".
int MarimeDbImage(TDataSet& cds) {
    qsizetype marime = 80;
    const TField& denumire = cds.FieldByName(Denumire);
    for (cds.First(); !cds.Eof(); cds.Next()) marime = std::max(marime, denumire.AsString().size() + 13);
    return int(marime);
}

// Returns whether it changed the table.
bool ActualizeazaCampuriTipuriUmplutura(TKSClientDataSet& cds) {
    cds.SetLogChanges(false);
    const bool faraCategorii = !cds.FindField(u"Categorie1"_s);
    bool schimbat = false;
    for (const TPasColoane& pas : PasiColoane(std::max(150, cds.FieldByName(Denumire).Size())))
        schimbat |= Aplica(pas, cds);
    if (faraCategorii) PunePanourileInCategorie(cds);
    if (!cds.FindField(u"DbImage"_s))
        schimbat |= Aplica({opAdauga, u"DbImage W%1, %2"_s.arg(MarimeDbImage(cds)).arg(LimitePlaca)}, cds);
    return schimbat;
}

void ScrieImagine(const QString& cale, const QByteArray& imagine) {
    QSaveFile fisier(CalePeDisc(cale));
    if (!fisier.open(QIODevice::WriteOnly) || fisier.write(imagine) != imagine.size() || !fisier.commit())
        throw Exception(cale + u": "_s + fisier.errorString());
}

// ---- The dealer's rows ----

// Switches a table's change log off until the returned guard goes.
[[nodiscard]] auto FaraJurnal(TClientDataSet& cds) {
    const bool era = cds.LogChanges();
    cds.SetLogChanges(false);
    return qScopeGuard([&cds, era] { cds.SetLogChanges(era); });
}

bool StergeRandurileDealerului(TClientDataSet& cds) {
    const TField* marcaj = cds.FindField(AlDealerului);
    if (!marcaj) return false;
    const auto jurnal = FaraJurnal(cds);
    cds.SetFiltered(false);
    bool sters = false;
    for (TBookmark rand : cds.VisibleRows()) {
        cds.GotoBookmark(rand);
        if (marcaj->AsString().isEmpty()) continue;
        cds.Delete();
        sters = true;
    }
    return sters;
}

// "fixe": values that every new row gets, as far as the table has their fields.
bool AdaugaRandurileDealerului(TClientDataSet& cds, TDataSet& dealer, const QString& campCheie, TPerechi fixe) {
    if (dealer.IsEmpty()) return false;
    const auto jurnal = FaraJurnal(cds);
    std::erase_if(fixe, [&](const TNVNameValuePair& camp) { return !cds.FindField(camp.Name); });
    cds.SetIndexFieldNames(campCheie);
    bool adaugat = false;
    for (dealer.First(); !dealer.Eof(); dealer.Next()) {
        const QString cheie = u'+' + ValoareCampText(dealer, campCheie);
        if (cds.FindKey({cheie})) continue;
        TPerechi valori = fixe;
        valori.push_back({campCheie, cheie});
        AdaugaInregistrareaCurenta(cds, dealer, valori);
        adaugat = true;
    }
    return adaugat;
}

// REQUIRES the layers ordered by their code.
int SumaGrosimiStraturi(const TDataSet& termopan, TDataSet& straturi) {
    double suma = 0;
    for (int nr = 1; nr <= NrStraturi; ++nr)
        if (const QString cod = CitesteCampText(termopan, CampStrat(nr)); !cod.isEmpty() && straturi.FindKey({cod}))
            suma += CitesteCampFloat(straturi, u"Grosime"_s, 0);
    return RotunjesteLaIntreg(suma);
}

} // namespace

void TFunctiiDateProd::ActualizeazaTipuriUmpluturaAleCatalogului(TKSClientDataSet& cds) const {
    const bool cuImaginiVechi = !cds.FindField(u"DbImage"_s) && Cache().FileExists2(ImaginiVechi);
    if (!ActualizeazaCampuriTipuriUmplutura(cds)) return;
    if (cuImaginiVechi) PreiaImaginileTermopanelor(cds);
    Cache().SaveTable(cds);
    if (cuImaginiVechi) StergeFisier(FVarNV->sDatePath + ImaginiVechi); // only now nothing is lost with it
}

// Pictures and size limits of panels once had a table of their own; the pictures become files.
void TFunctiiDateProd::PreiaImaginileTermopanelor(TKSClientDataSet& cds) const {
    const QString folderImagini = FVarNV->Path.sDateImgPath;
    QDir().mkpath(CalePeDisc(folderImagini + u"Termopan"_s));
    TKSClientDataSet imagini;
    Cache().OpenTable(imagini, ImaginiVechi);
    const TFieldDefs limite = CampuriDinText(LimitePlaca);
    for (imagini.First(); !imagini.Eof(); imagini.Next()) {
        const QString denumire = ValoareCampText(imagini, Denumire);
        if (!cds.Locate(Denumire, denumire)) continue;
        cds.Edit();
        for (const TFieldDef& limita : limite)
            cds.FieldByName(limita.Name).SetAsInteger(ValoareCampInt(imagini, limita.Name));
        if (const QByteArray imagine = imagini.FieldByName(u"ImaginePlaca"_s).AsBytes(); imagine.size() > 10) {
            const QString cale = u"Termopan\\"_s + NumeFisierValid(denumire) + u".jpg"_s;
            ScrieCampText(cds, u"DbImage"_s, cale);
            RaporteazaTabel(cale);
            ScrieImagine(folderImagini + cale, imagine);
        }
        cds.Post();
    }
}

void TFunctiiDateProd::ActualizeazaTermopaneDealer() {
    if (!FVarNV->FccDateCache) return;
    ActualizeazaTabelAditionalGlazing();
    ActualizeazaTipuriUmpluturaDealer();
    ActualizeazaTabelAditionalGlazingScript();
    ActualizeazaScriptPretTermopanDealer();
}

void TFunctiiDateProd::ActualizeazaTabelAditionalGlazing() const {
    RaporteazaTabel(TermopaneDealer);
    const QString cale = CalePeDisc(FVarNV->sRootPath + TermopaneDealer);
    TKSClientDataSet tabel;
    if (QFile::exists(cale)) {
        if (IncarcaCDSDinFisier(tabel, cale) && ActualizeazaCampuriTipuriUmplutura(tabel)) tabel.SaveToFile(cale);
        return;
    }
    Cache().OpenTable(tabel, TipuriUmplutura);
    tabel.EmptyDataSet();
    for (int nr = 1; nr <= NrStraturi; ++nr) StergeCampDinCDS(tabel, CampStrat(nr));
    tabel.SaveToFile(cale);
}

void TFunctiiDateProd::ActualizeazaTipuriUmpluturaDealer() const {
    RaporteazaTabel(TipuriUmplutura);
    TKSClientDataSet dealer, tipuri, straturi;
    dealer.LoadFromFileMsgPlus(CalePeDisc(FVarNV->sRootPath + TermopaneDealer));
    Cache().OpenTable(tipuri, TipuriUmplutura);
    const bool sterse = StergeTermopaneDealer(tipuri), adaugate = AdaugaTermopaneDealer(tipuri, dealer);
    if (adaugate) {
        Cache().OpenTable(straturi, u"Umpluturi.cds"_s);
        CompleteazaGrosimeDinStraturi(tipuri, straturi);
    }
    if (!sterse && !adaugate) return;
    Cache().SaveTable(tipuri);
    ActualizeazaDataModificarii(Cache().FFolder + TipuriUmplutura);
}

// The columns of the scripts have never changed, so a table that is there needs nothing.
void TFunctiiDateProd::ActualizeazaTabelAditionalGlazingScript() const {
    RaporteazaTabel(ScripturiDealer);
    const QString cale = CalePeDisc(FVarNV->sRootPath + ScripturiDealer);
    if (QFile::exists(cale)) return;
    TKSClientDataSet tabel;
    Cache().OpenTable(tabel, ScriptPretTermopan, true);
    if (!tabel.Active()) return;
    tabel.EmptyDataSet();
    tabel.SaveToFile(cale);
}

void TFunctiiDateProd::ActualizeazaScriptPretTermopanDealer() const {
    const QString cale = CalePeDisc(FVarNV->sRootPath + ScripturiDealer);
    if (!QFile::exists(cale)) return;
    RaporteazaTabel(ScriptPretTermopan);
    TKSClientDataSet dealer, scripturi;
    dealer.LoadFromFileMsgPlus(cale);
    Cache().OpenTable(scripturi, ScriptPretTermopan, true);
    if (!scripturi.Active()) throw Exception(u"Table ScriptPretTermopan.cds does not exist"_s);
    const bool sterse = StergeScriptTermopaneDealer(scripturi);
    if (AdaugaScriptTermopaneDealer(scripturi, dealer) || sterse) Cache().SaveTable(scripturi);
}

bool TFunctiiDateProd::StergeTermopaneDealer(TClientDataSet& cdsTerm) const {
    return StergeRandurileDealerului(cdsTerm);
}

bool TFunctiiDateProd::StergeScriptTermopaneDealer(TClientDataSet& cdsScriptT) const {
    return StergeRandurileDealerului(cdsScriptT);
}

bool TFunctiiDateProd::AdaugaTermopaneDealer(TClientDataSet& cdsTerm, TDataSet& cdsLocG) const {
    return AdaugaRandurileDealerului(
        cdsTerm, cdsLocG, Denumire,
        {{u"CategorieConsum"_s, u"AditionalGlazing"_s}, {u"SwPretLaMP"_s, Bifat}, {AlDealerului, Bifat}});
}

bool TFunctiiDateProd::AdaugaScriptTermopaneDealer(TClientDataSet& cdsScriptT, TDataSet& cdsLocGScript) const {
    if (TField* marcaj = cdsScriptT.FindField(AlDealerului)) marcaj->SetReadOnly(false);
    return AdaugaRandurileDealerului(cdsScriptT, cdsLocGScript, u"Cod"_s, {{AlDealerului, Bifat}});
}

void TFunctiiDateProd::CompleteazaGrosimeDinStraturi(TDataSet& cdsTermopane, TDataSet& cdsStraturi) const {
    TField* dinStraturi = cdsTermopane.FindField(u"GrosimeDinStraturi"_s);
    if (!dinStraturi) return;
    const TVariabile_DefOchiuri* context = FNVEng->VarDefO();
    std::shared_ptr<IGenericProgressBar> progres = context && context->GetProgress ? context->GetProgress() : nullptr;
    if (!progres) progres = std::make_shared<TGenericProgressBar>();
    const auto elibereaza = qScopeGuard([&] { progres->FreeInternalResources(); });
    const TControlsLock termopane(cdsTermopane), straturi(cdsStraturi);
    cdsStraturi.SetIndexFieldNames(u"Cod_Mag"_s);
    cdsStraturi.SetFiltered(false);
    progres->SetMaxPB(cdsTermopane.RecordCount());
    progres->ShowPB();

    const TField& proprie = cdsTermopane.FieldByName(u"Grosime"_s);
    for (TBookmark rand : cdsTermopane.VisibleRows()) {
        cdsTermopane.GotoBookmark(rand);
        const int grosime =
            proprie.AsString().isEmpty() ? SumaGrosimiStraturi(cdsTermopane, cdsStraturi) : proprie.AsInteger();
        if (grosime != dinStraturi->AsInteger()) {
            cdsTermopane.Edit();
            dinStraturi->SetAsInteger(grosime);
            cdsTermopane.Post();
        }
        progres->StepItPB();
    }
}
