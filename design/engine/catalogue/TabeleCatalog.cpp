// The layouts of the tables that the catalogue upkeep creates.
#include "design/engine/catalogue/TabeleCatalog.h"

#include "platform/base/Check.h"

// Turns layout texts into field definitions and those into open tables. TabelNou passes its text
// to CampuriDinText, which cuts it into items and looks up each type, then creates the table from
// the result. The constants below are such texts, so a typing error in one shows only when its
// layout is parsed, through NV_CHECK.
TFieldDefs CampuriDinText(const QString& campuri) {
    static const QHash<QString, TFieldType> tipuri = {
        {u"W"_s, ftWideString}, {u"A"_s, ftString}, {u"WM"_s, ftWideMemo}, {u"M"_s, ftMemo},
        {u"I"_s, ftInteger},    {u"F"_s, ftFloat},  {u"G"_s, ftGraphic}};
    TFieldDefs definitii;
    // Empty items are kept by this split, so a trailing or doubled comma yields an item without
    // parts and fails the check on two parts.
    for (const QString& camp : campuri.split(u',')) {
        const QStringList parti = camp.split(u' ', Qt::SkipEmptyParts);
        NV_CHECK(parti.size() == 2);
        // "W50" gives 50; "WM" and "F" give 0, because toInt returns 0 for text that is not a
        // number.
        const int marime = parti[1].mid(1).toInt();
        // A positive size means that only the first letter is the key: "W50" looks up "W" with
        // size 50. Otherwise the whole text is the key, which keeps "WM" apart from "W".
        const TFieldType tip = tipuri.value(marime > 0 ? parti[1].left(1) : parti[1], ftUnknown);
        NV_CHECK(tip != ftUnknown);
        definitii.Add(parti[0], tip, marime);
    }
    return definitii;
}

std::unique_ptr<TKSClientDataSet> TabelNou(const QString& campuri) {
    auto tabel = std::make_unique<TKSClientDataSet>();
    // The definitions must be in place before CreateDataSet, which builds the columns from them.
    tabel->FieldDefs() = CampuriDinText(campuri);
    tabel->CreateDataSet();
    tabel->SetLogChanges(false);
    return tabel;
}

namespace TabeleCatalog {

// These constants are visible to other files only because the header declares them extern; a const
// defined here without that declaration would stay private to this file.
const QString NV_Ver = u"Ver I"_s;
const QString ValoriGlobale = u"Cod W50, Denumire W100, Valoare F, VizibilLaOfertare A1, ListaObservatii WM"_s;
const QString TipuriUmpluturaEtichete = u"Camp W30, Eticheta W100, Descriere WM"_s;
// Ordine is text, so a plain sort puts "10" before "2" unless the values are padded.
const QString FiltreOfertarePeSisteme = u"Ordine A10, Grupa W50, Denumire W50, DbImage W80"_s;
const QString FormeOfertarePeSisteme = u"Ordine A10, Grupa W50, Denumire W50, DbImage W80, XML WM, SubSerii WM"_s;
const QString ScriptTrsTables = u"TableName W100, FieldName W50"_s;
// The pieces join into one text, so the comma at the end of a line matters: without the first one,
// "ModulEditareDealerFaraMontaj A1 ModulBonConsumFaraPret A1" would be a single item of four parts
// and fail the check.
const QString ConfigurariAtrium =
    u"Configuratie W100, ModulCoteGeam A1, ModulEditareDealer A1, ModulEditareDealerFaraMontaj A1, "
    "ModulBonConsumFaraPret A1, ModulPreturiTermopane A1, ModulRecalculareConsumLaFiecareOferta A1, "
    "ModulActualizeazaCoteProfil A1, ModulValutaLocal A1, ModulValutaAscunsa A1, ModulTVALocal A1, "
    "ModulSchimbaInValutaBaza A1, ModulDenAdaosNetradus A1, ZoneOfertare W50"_s;
// The item "UM W10" spans two literals; the blank after UM is what separates the name from its
// type.
const QString AccesoriiComp =
    u"Cod_Mag W30, TabelCulori W30, TabelCuloriInt W30, TabelCuloriExt W30, CategorieCuloare W30, Denumire W60, UM "
    u"W10, "
    "Pret F, Valuta W3, ProcentAlteTaxe F, ProcentAlteTaxe2 F, ProcentAlteTaxe3 F, ProcentAlteTaxe4 F, AdaosFix F, "
    "ProcentRabat F, GrupaRabat W10, ProcentVama F, Grupa W50, CategorieConsum W30, Functii WM, ProcentPierdere F, "
    "Impachetare F, DimDebitare A1, FisaMontaj A1, MaterialeMontaj A1, CatCentralizMontaj W70, Cat1Centralizator W70, "
    "Cat2Centralizator W70, Cat3Centralizator W70, GrupaCentraliz0 W20, GrupaCentraliz1 W20, GrupaCentraliz2 W20, "
    "GrupaCentraliz3 W20, Gramaj I, C_Total F, LivratNemontat A1, ExportPomex A1, ExportNVTalvik A1"_s;
const QString SetariOptiPtConsum =
    u"Serie W30, Deb_GrosimeDisc F, Deb_GrosimeDiscDubla A1, Deb_PierdereLaInceput I, Deb_PierdereLaSfarsit I, "
    "Deb_OptimizareDubla A1, Deb_OptimizareDublaDoarBagheta A1, Domeniu1X_Sudura I, Domeniu2X_Sudura I, "
    "Domeniu1Y_Sudura I, Domeniu2Y_Sudura I, NrCapete_SuduraX I, DoarBndV_SuduraX A1, DoarBndToc_SuduraX A1, "
    "DoarBndCuWeld_SuduraX A1, DimRamaMin_SuduraX I, DimRamaMax_SuduraX I, DimRamaMaxOriz_SuduraX I, "
    "DimRamaMaxLatInalt_SuduraX I, ToateBndSauNu_SuduraX A1, ToateBndAceeasiDirSauNu_SuduraX A1, "
    "ToateBndSudAceeasiDirSauNu_SuduraX A1, ToateBndSauNuCcvImpreunaSiTocSeparat_SuduraX A1, PerechiBndToc_SuduraX WM, "
    "DeschideriExSuduraBnd_SuduraX WM, BndSiDoarPeOParte_SuduraX A1, NuBndDinUsa_SuduraX A1"_s;
const QString FunctiiDXF = u"CodProfilBaza W30, CodProfil W30, FunctieDXF A30"_s;
const QString ZoneOf = u"Cod W1, Denumire W100, Ordine W10"_s;

const QString AdausuriAccesorii = u"DenumireSet W30, Cod W30, AdausuriMontaj M, Adausuri M"_s;
// A name shared with AccesoriiComp need not have the same type: Cod_Mag is W20 here and W30 there,
// Impachetare an integer here and a float there. Check both layouts before copying rows between
// them.
const QString ArticoleMontaj =
    u"Cod_Mag W20, Denumire W50, UM W10, Pret F, Valuta W3, GrupaRabat W10, Impachetare I, ProcentPierdere F, "
    "ProcentRabat F, ProcentVama F, ProcentAlteTaxe F, ProcentAlteTaxe2 F, ProcentAlteTaxe3 F, ProcentAlteTaxe4 F, "
    "AdaosFix F, CategorieConsum W30, Functii WM, FisaMontaj A1, MaterialeMontaj A1"_s;
const QString AdausuriMontaj = u"DenumireSet W30, Serie W50, Adausuri M"_s;
const QString ImaginiSerii = u"Serie W30, Imagine G"_s;
const QString DesenArtFer = u"Cod_Mag W20, Latime F, Inaltime F, Desen M"_s;

const QString AccesoriiCulori =
    u"CodCuloare W20, CodCuloare1 W20, CodCuloare2 W20, CodCuloare3 W20, Culoare W50, CuloareInt W50, CuloareExt W50, "
    "CategorieCuloare W30, RGBInterior I, DbImageInt W80, RGBExterior I, DbImageExt W80, ExVizualizare A1, "
    "tau_FactorTransmisieExt F, rho_FactorReflexieExt F, OptiPtConsum A1, MinOrderQty F"_s;
// ExVizualizare is wide text here but 8-bit text in AccesoriiCulori.
const QString AccesoriiCuloriApl = u"Culoare W50, CodCuloare W20, ExVizualizare W1, RGB I, DbImage W80, "
                                   "tau_FactorTransmisieExt F, rho_FactorReflexieExt F"_s;
const QString ExportPreturi =
    u"TabelSursa W50, Cod_Mag W150, CategorieCuloare W30, CategoriePretBaza W30, CategoriePretInt W30, "
    "CategoriePretExt W30, CategoriePretFlt W30, Denumire W200, UM W10, Pret F, PretCulAplDiferite F, ProcentRabat F, "
    "GrupaRabat W10, ProcentVama F, ProcentAlteTaxe F, ProcentAlteTaxe2 F, ProcentAlteTaxe3 F, ProcentAlteTaxe4 F, "
    "AdaosFix F, PretFinal F, PretFinalCulAplDiferite F, Valuta W3, GrupaPretGramaj W15, ProcentPierdere F, "
    "TermenAprovizionare I, Nefolosit A1"_s;

} // namespace TabeleCatalog
