// Brings a catalogue to the structure that this program expects. An archive only gets the tables that it lacks; loose
// files are also converted to Unicode and reshaped step by step. Every step saves what it changed.
#include "design/engine/catalogue/FunctiiDateProd.h"

#include "KSComponents/data/FunctiiCDS.h"
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/files/Fisiere.h"
#include "KSComponents/text/Conversii.h"
#include "containers/BazaDateCDS.h"
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/FunctiiNVBaza.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "design/engine/NVEngine.h"
#include "design/engine/catalogue/TabeleCatalog.h"
#include "design/model/VariabileDefOchiuri.h"
#include "platform/base/Cai.h"
#include "platform/base/NVLog.h"
#include "platform/base/TextRules.h"
#include "platform/settings/MemIniFile.h"

#include <QDir>
#include <QScopeGuard>

namespace {

constexpr int VersiuneTehnicaFaraCheiDuble = 17049;
constexpr int VersiuneCuDomeniiRotunde = 3001017, VersiuneFaraLaturaLaXY = 15000079; // of the catalogue

// The change marks: for each table file the time of its last change when it was last checked.
const QString FisierMarcaje = u"LastModified.ini"_s, SectiuneMarcaje = u"Modified"_s;

QString MarcajFisier(const QString& cale) {
    const TDateTime modificat = TDateTime::FromQDateTime(QFileInfo(CalePeDisc(cale)).lastModified());
    return FloatInTextCuSeparator(u'.', modificat.ToDouble());
}

bool EsteFisierCDS(const QString& nume) { return nume.endsWith(u".cds"_s, Qt::CaseInsensitive); }

void AdaugaRanduri(TDataSet& tabel, const QString& camp, const QStringList& valori) {
    for (const QString& valoare : valori) {
        tabel.Append();
        ScrieCampText(tabel, camp, valoare);
        tabel.Post();
    }
}

// Rounds a positive value down to a multiple of 5.
void RotunjesteValoareLa5(TField& camp) {
    const int valoare = camp.AsInteger();
    if (valoare <= 0 || valoare % 5 == 0) return;
    camp.DataSet().Edit();
    camp.SetAsInteger(valoare - valoare % 5);
    camp.DataSet().Post();
}

} // namespace

class TFunctiiDateProd::TActualizare {
public:
    explicit TActualizare(TFunctiiDateProd& parinte)
        : FParinte(parinte), FVarNV(*parinte.FVarNV), FCache(parinte.Cache()) {}

    void ActualizeazaTabeleleBaza();

private:
    bool EsteLaZi() const;
    void EliminaCheiDuplicate();
    void CreazaTabeleLipsa();
    void CreazaDacaLipseste(const QString& fisier, const QString& campuri, const QString& camp = {},
                            const QStringList& valori = {});

    void ActualizeazaFisiereLibere();
    void CreazaArticoleMontaj();
    void CreazaAdausuriMontaj();
    void DespartManopera();
    void StergeManopere(const QString& fisier, bool celeDeMontaj);
    void ActualizeazaTipuriUmplutura();
    void CreazaImaginiSerii();
    void ActualizeazaTabeleFeronerie(int versiune);
    void RotunjesteDomeniiFeronerie();
    void StergeLaturaArticoleXY();
    QStringList FisiereFeronerie();
    void RedeschideCataloagele();

    QString Cale(const QString& fisier) const { return CalePeDisc(FVarNV.sDatePath + fisier); } // in the data folder
    bool InFolder(const QString& fisier) const { return QFile::exists(Cale(fisier)); }
    void Ascunde() const {
        if (FParinte.FAscundMesaj) FParinte.FAscundMesaj();
    }

    TFunctiiDateProd& FParinte;
    TVariabile_NV& FVarNV;
    TFolderCache& FCache;
    std::unique_ptr<TBazaDateCDS> FTab;
};

void TFunctiiDateProd::ActualizeazaTabelele(const TAfisMesaj& afisMesaj, const TAscundMesaj& ascundMesaj) {
    FAfisMesaj = afisMesaj;
    FAscundMesaj = ascundMesaj;
    const auto uita = qScopeGuard([this] {
        FAfisMesaj = {};
        FAscundMesaj = {};
    });
    TActualizare(*this).ActualizeazaTabeleleBaza();
    if (ascundMesaj) ascundMesaj();
}

void TFunctiiDateProd::TActualizare::ActualizeazaTabeleleBaza() {
    if (!FParinte.VerificaIntegritateTabele()) return;
    const bool blocata = FParinte.FswBazaDeDateBlocata;
    if ((!blocata && !InFolder(u"SeriiProfile.cds"_s)) || EsteLaZi()) return;

    if (FVarNV.TechnicalDBVersionFromDB() < VersiuneTehnicaFaraCheiDuble) EliminaCheiDuplicate();
    FTab = std::make_unique<TBazaDateCDS>(TTabeleBazaDate{tabSeriiProfile, tabSetariSeriiProfile, tabTipuriUmplutura,
                                                          tabAdausuri, tabAccesorii, tabProfile},
                                          FCache);
    CreazaTabeleLipsa();
    if (!blocata) ActualizeazaFisiereLibere();
    if (!FVarNV.TechnicalDBVersionOK()) FVarNV.SetTechnicalDBVersion();
    if (!blocata) RedeschideCataloagele();
}

bool TFunctiiDateProd::TActualizare::EsteLaZi() const {
    return FParinte.FVerNilvoInBD / 1000000 >= VersiuneProgram().Major && FVarNV.TechnicalDBVersionOK();
}

void TFunctiiDateProd::TActualizare::EliminaCheiDuplicate() {
    if (!FVarNV.SetariDateInitializat()) return;
    if (FVarNV.SetariDate->EliminaCheiDuplicate(TNVLog::ScrieInLog) > 0) FVarNV.SetariDate->SalveazaSetari();
}

// ---- Missing tables ----

// The new table gets a row for each of the values, in that field.
void TFunctiiDateProd::TActualizare::CreazaDacaLipseste(const QString& fisier, const QString& campuri,
                                                        const QString& camp, const QStringList& valori) {
    if (FCache.FileExists2(fisier)) return;
    const auto tabel = TabelNou(campuri);
    AdaugaRanduri(*tabel, camp, valori);
    FCache.SaveTable(*tabel, fisier);
}

void TFunctiiDateProd::TActualizare::CreazaTabeleLipsa() {
    using namespace TabeleCatalog;
    CreazaDacaLipseste(u"NV_Ver.cds"_s, NV_Ver);
    StergeFisier(FCache.FFolder + u"NV_VerFer.cds"_s);
    CreazaDacaLipseste(u"ValoriGlobale.cds"_s, ValoriGlobale);
    CreazaDacaLipseste(u"TipuriUmpluturaEtichete.cds"_s, TipuriUmpluturaEtichete, u"Camp"_s,
                       {u"Grosime"_s, u"Gaz"_s, u"Categorie1"_s, u"Categorie2"_s, u"Categorie3"_s, u"Categorie4"_s,
                        u"Categorie5"_s, u"Categorie6"_s, u"Furnizor"_s});
    const QString greutate = u"CategoriiListGreutate.cds"_s, consum = u"CategoriiListConsum.cds"_s;
    if (!InFolder(greutate) && InFolder(consum)) CopiazaFisier(Cale(consum), Cale(greutate));
    CreazaDacaLipseste(u"FiltreOfertarePeSisteme.cds"_s, FiltreOfertarePeSisteme);
    CreazaDacaLipseste(u"FormeOfertarePeSisteme.cds"_s, FormeOfertarePeSisteme);
    CreazaDacaLipseste(u"ScriptTrsTables.cds"_s, ScriptTrsTables);
    FParinte.CreazaTabelConfigurariAtriumDacaNuExista();
    CreazaDacaLipseste(u"AccesoriiComp.cds"_s, AccesoriiComp);
    CreazaDacaLipseste(u"SetariOptiPtConsum.cds"_s, SetariOptiPtConsum, u"Serie"_s, FTab->DenumiriiSeriiProfile());
    CreazaDacaLipseste(u"FunctiiDXF.cds"_s, FunctiiDXF);
    CreazaDacaLipseste(u"ZoneOf.cds"_s, ZoneOf);
}

void TFunctiiDateProd::CreazaTabelConfigurariAtriumDacaNuExista() {
    const QString fisier = u"ConfigurariAtrium.cds"_s;
    if (!Cache().FileExists2(fisier)) return Cache().SaveTable(*TabelNou(TabeleCatalog::ConfigurariAtrium), fisier);
    TKSClientDataSet tabel;
    Cache().OpenTable(tabel, fisier);
    if (AdaugaCampInCDS(tabel, u"ModulEditareDealerFaraMontaj"_s, ftString, 1, u"ModulEditareDealer"_s))
        Cache().SaveTable(tabel);
}

// ---- A catalogue of loose files ----

void TFunctiiDateProd::TActualizare::ActualizeazaFisiereLibere() {
    if (FParinte.FAfisMesaj) FParinte.FAfisMesaj(FParinte.FRS->rsSeActualizeazaBazaDeDate);
    if (const QString fisier = u"AdausuriAccesorii.cds"_s; !FCache.FileExists2(fisier))
        TabelNou(TabeleCatalog::AdausuriAccesorii)->SaveToFile(Cale(fisier));
    if (!FCache.FileExists2(u"ArticoleMontaj.cds"_s)) CreazaArticoleMontaj();
    if (!FCache.FileExists2(u"AdausuriMontaj.cds"_s)) CreazaAdausuriMontaj();
    if (!InFolder(u"ManoperaMontaj.cds"_s)) DespartManopera();
    ActualizeazaTipuriUmplutura();
    if (!InFolder(u"ImaginiSerii.cds"_s)) CreazaImaginiSerii();
    Ascunde();
    ActualizeazaTabeleFeronerie(FVarNV.GetVersiuneNVInBD()); // FVerNilvoInBD is an archive's
}

// Installation articles once stood among the profiles of every series. The first series that has a code gives its row.
void TFunctiiDateProd::TActualizare::CreazaArticoleMontaj() {
    const auto articole = TabelNou(TabeleCatalog::ArticoleMontaj);
    TDataSet& profile = FTab->cdsProfile;
    for (const QString& serie : FTab->DenumiriiSeriiProfile()) {
        if (!FTab->SeteazaSerie(serie, {tabProfile}) || !profile.Active()) continue;
        for (profile.First(); !profile.Eof(); profile.Next()) {
            const QString categorie = ValoareCampText(profile, u"CategorieConsum"_s);
            if (categorie != u"Montaj" && categorie != u"Montage") continue;
            if (!articole->Locate(u"Cod_Mag"_s, ValoareCampText(profile, u"Cod_Mag"_s)))
                AdaugaInregistrareaCurenta(*articole, profile);
        }
    }
    articole->SaveToFile(Cale(u"ArticoleMontaj.cds"_s));
}

// Every markup set gets an empty one for installation. Catalogues of that age hold their markups as rich text.
void TFunctiiDateProd::TActualizare::CreazaAdausuriMontaj() {
    const auto montaj = TabelNou(TabeleCatalog::AdausuriMontaj);
    TKSClientDataSet& adausuri = FTab->cdsAdausuri;
    if (adausuri.Active()) {
        for (TBookmark rand : adausuri.VisibleRows()) {
            adausuri.GotoBookmark(rand);
            AdaugaInregistrareaCurenta(*montaj, adausuri, {{u"Adausuri"_s, QVariant()}});
            TField& text = adausuri.FieldByName(u"Adausuri"_s);
            adausuri.Edit();
            text.SetAsString(FParinte.FNVEng->FunctiiNVBaza()->ExtrageDoarTextDinRTF(text.AsString()));
            adausuri.Post();
        }
        FTab->SaveTable(adausuri);
    }
    montaj->SaveToFile(Cale(u"AdausuriMontaj.cds"_s));
}

// The labour of installation moves into a table of its own.
void TFunctiiDateProd::TActualizare::DespartManopera() {
    const QString manopera = u"Manopera.cds"_s, montaj = u"ManoperaMontaj.cds"_s;
    if (!CopiazaFisier(Cale(manopera), Cale(montaj)))
        throw Exception(Cale(manopera) + u" cannot be copied to "_s + montaj);
    StergeManopere(manopera, true);
    StergeManopere(montaj, false);
}

void TFunctiiDateProd::TActualizare::StergeManopere(const QString& fisier, bool celeDeMontaj) {
    TKSClientDataSet tabel;
    FCache.OpenTable(tabel, fisier);
    const TField& categorie = tabel.FieldByName(u"CategorieConsum"_s);
    for (TBookmark rand : tabel.VisibleRows()) {
        tabel.GotoBookmark(rand);
        const bool deMontaj = categorie.AsString() == u"ManoperaMontaj" || categorie.AsString() == u"MontageLabour";
        if (deMontaj == celeDeMontaj) tabel.Delete();
    }
    FCache.SaveTable(tabel);
}

void TFunctiiDateProd::TActualizare::ActualizeazaTipuriUmplutura() {
    const QString fisier = u"TipuriUmplutura.cds"_s;
    FParinte.RaporteazaTabel(fisier);
    TKSClientDataSet tipuri;
    FCache.OpenTable(tipuri, fisier, true);
    if (tipuri.Active()) FParinte.ActualizeazaTipuriUmpluturaAleCatalogului(tipuri);
}

void TFunctiiDateProd::TActualizare::CreazaImaginiSerii() {
    const auto imagini = TabelNou(TabeleCatalog::ImaginiSerii);
    AdaugaRanduri(*imagini, u"Serie"_s, FTab->DenumiriiSeriiProfile());
    imagini->SaveToFile(Cale(u"ImaginiSerii.cds"_s));
}

void TFunctiiDateProd::TActualizare::ActualizeazaTabeleFeronerie(int versiune) {
    if (const QString fisier = u"DesenArtFer.cds"_s; !FCache.FileExists2(fisier))
        TabelNou(TabeleCatalog::DesenArtFer)->SaveToFile(Cale(fisier));
    if (versiune > 1 && versiune < VersiuneCuDomeniiRotunde) RotunjesteDomeniiFeronerie();
    if (versiune > 1 && versiune < VersiuneFaraLaturaLaXY) StergeLaturaArticoleXY();
    Ascunde();
}

// Of the series that have a hardware table.
QStringList TFunctiiDateProd::TActualizare::FisiereFeronerie() {
    QStringList fisiere;
    TDataSet& serii = FTab->cdsSeriiProfile;
    for (serii.First(); !serii.Eof(); serii.Next())
        if (const QString fisier = ValoareCampText(serii, u"Cod"_s) + u"Feronerie.cds"_s; FCache.FileExists2(fisier))
            fisiere << fisier;
    return fisiere;
}

void TFunctiiDateProd::TActualizare::RotunjesteDomeniiFeronerie() {
    for (const QString& fisier : FisiereFeronerie()) {
        TKSClientDataSet feronerie;
        FCache.OpenTable(feronerie, fisier);
        for (const QString& limita : {u"MinX"_s, u"MaxX"_s, u"MinY"_s, u"MaxY"_s}) {
            TField& camp = feronerie.FieldByName(limita);
            for (feronerie.First(); !feronerie.Eof(); feronerie.Next()) RotunjesteValoareLa5(camp);
        }
        FCache.SaveTable(feronerie);
    }
}

// The row "XY" of a set holds its size limits and lies on no side.
void TFunctiiDateProd::TActualizare::StergeLaturaArticoleXY() {
    for (const QString& fisier : FisiereFeronerie()) {
        TKSClientDataSet feronerie;
        FCache.OpenTable(feronerie, fisier);
        TField* latura = feronerie.FindField(u"Latura"_s);
        if (!latura) return; // the whole catalogue is older than that column
        const TField& cod = feronerie.FieldByName(u"Cod_Mag"_s);
        for (feronerie.First(); !feronerie.Eof(); feronerie.Next()) {
            if (cod.AsString() != u"XY" || latura->AsString().isEmpty()) continue;
            feronerie.Edit();
            latura->Clear();
            feronerie.Post();
        }
        FCache.SaveTable(feronerie);
    }
}

// At the engine's own start it has none yet.
void TFunctiiDateProd::TActualizare::RedeschideCataloagele() {
    const TNVEngine& engine = *FParinte.FNVEng;
    if (engine.VarDefO() && engine.VarDefO()->FTab) engine.VarDefO()->FTab->RedeschideToateTabele();
    if (engine.TabConsDeb()) engine.TabConsDeb()->RedeschideToateTabele();
}

// ---- Files that changed since the last check ----

// Returns false when a table is damaged. No mark is saved then, so the next start checks again.
bool TFunctiiDateProd::VerificaIntegritateTabele() {
    if (FAfisMesaj) FAfisMesaj(FRS->rsSeVerificaIntegritateaDatelor);
    if (FswBazaDeDateBlocata || TestHeadless()) return true;
    const QStringList fisiere =
        QDir(CalePeDisc(FVarNV->sDatePath)).entryList({u"*.cds"_s}, QDir::Files | QDir::Hidden | QDir::System);
    if (fisiere.isEmpty()) return true;

    TMemIniFile marcaje(CalePeDisc(FVarNV->sDatePath + FisierMarcaje));
    for (const QString& fisier : fisiere) {
        const QString cale = FVarNV->sDatePath + fisier;
        if (marcaje.ReadString(SectiuneMarcaje, fisier, {}) == MarcajFisier(cale)) continue;
        if (FAfisMesaj) FAfisMesaj(FRS->rsSeVerificaIntegritateaDatelor + u" ("_s + fisier + u')');
        try {
            ConvertesteTabelSchimbat(cale);
        } catch (const Exception& e) {
            TNVLog::ScrieInLog(e.Message());
            FswBazaDateDisponibila = false;
            FNVEng->ShowMessage(FormateazaMesaj(FRS->rsFisierXDefectReincarcareDate, {cale}));
            return false;
        }
        marcaje.WriteString(SectiuneMarcaje, fisier, MarcajFisier(cale));
    }
    marcaje.UpdateFile();
    return true;
}

void TFunctiiDateProd::ConvertesteTabelSchimbat(const QString& cale) {
    const QString fisier = ExtrageNumeFisier(cale);
    StergeAtributeFisier(cale);
    if (QFileInfo(CalePeDisc(cale)).size() == 0) throw Exception(fisier + u" file size is 0"_s);

    // The open settings stand on this file: what they hold goes into it first, and they are opened anew on the result.
    const bool setari = FVarNV->SetariDate && SameName(fisier, u"SetariDate.cds"_s);
    if (setari) FVarNV->SetariDate->SalveazaSetari();
    TKSClientDataSet tabel;
    tabel.LoadFromFile(CalePeDisc(cale));
    ConvertesteCDSLaUnicode(tabel, cale);
    if (tabel.ChangeCount() > 0) {
        tabel.MergeChangeLog();
        tabel.SaveToFile(CalePeDisc(cale));
    }
    if (setari) DeschideSetariDate();
}

void TFunctiiDateProd::ActualizeazaDataModificarii(const QString& cale) const {
    if (!EsteFisierCDS(cale) || FswBazaDeDateBlocata || TestHeadless()) return;
    const auto marcaje = DeschideIniCuReincercare(FVarNV->sDatePath + FisierMarcaje);
    const QString fisier = ExtrageNumeFisier(cale), marcaj = MarcajFisier(cale);
    if (marcaje->ReadString(SectiuneMarcaje, fisier, {}) == marcaj) return;
    marcaje->WriteString(SectiuneMarcaje, fisier, marcaj);
    marcaje->UpdateFile();
}
