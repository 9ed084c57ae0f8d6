// The tables of the machine settings: a row for each named set of settings, and the values in which its variants differ.
#include "design/localtables/PasiLocali.h"
#include "platform/sql/SqlQuery.h"

namespace TabelLocal {
namespace {

// Gives the columns anew at each call, for the table itself and for PasiMasini. Their order is
// more than looks: Adaugiri names stretches of this list by their first and last column, so a
// column inserted inside a stretch is also added to older tables, while one put outside needs its
// own entry there. Renaming a column at the end of a stretch means renaming it in Adaugiri too.
TColoane ColoaneMasini() {
    return Desfasoara({
        {u"DenumireDoc"_s, Text(70), NotNull, ImplicitGol},
        {u"CodSetariMasini"_s, Text(50)},
        {u"Grupe"_s, Memo(1000)},
        {u"VariantaSetariCNCPerGrupa"_s, Memo(4000)},
        {u"ExNereg, Doar45Grade, ExDomeniu, ExInDomeniu"_s, Varchar(1)},
        {u"Domeniu1, Domeniu2"_s, Intreg()},
        {u"FormatCNC, FormatCNC2, FormatCNC3, FormatCNC4, FormatCNC5, FormatCNC6, FormatCNC7"_s, TextLung(100)},
        {u"NrExportCNC"_s, Intreg()},
        {u"LocSalvareCNC, LocSalvareCNC2, LocSalvareCNC3, LocSalvareCNC4, LocSalvareCNC5, "
         u"LocSalvareCNC6, LocSalvareCNC7"_s,
         Memo(4000)},
        {u"Opti_CNCDeb3_DoarExOpti"_s, Varchar(1)},
        {u"FormatCNC_Sudura, FormatCNC_Sudura2, FormatCNC_Sudura3"_s, TextLung(100)},
        {u"NrExportCNC_Sudura"_s, Intreg()},
        {u"LocSalvareCNC_Sudura, LocSalvareCNC_Sudura2, LocSalvareCNC_Sudura3"_s, Memo(4000)},
        {u"SortareDupaOpti_Sudura, SortareDupaBac_Sudura"_s, Varchar(1)},
        {u"GauriBalamale, GauriBalamaleJosCcv"_s, Memo(4000)},
        {u"ExDomeniu_Sudura"_s, Varchar(1)},
        {u"Domeniu1X_Sudura, Domeniu2X_Sudura, Domeniu1Y_Sudura, Domeniu2Y_Sudura"_s, Intreg()},
        {u"ExDomeniu_Sudura2"_s, Varchar(1)},
        {u"Domeniu1X_Sudura2, Domeniu2X_Sudura2, Domeniu1Y_Sudura2, Domeniu2Y_Sudura2"_s, Intreg()},
        {u"ExDomeniu_Sudura3"_s, Varchar(1)},
        {u"Domeniu1X_Sudura3, Domeniu2X_Sudura3, Domeniu1Y_Sudura3, Domeniu2Y_Sudura3"_s, Intreg()},
        {u"InvStDrLaTocExt"_s, Varchar(1)},
        {u"NrCapete_SuduraX"_s, Intreg()},
        {u"DoarBndV_SuduraX, DoarBndToc_SuduraX, DoarBndCuWeld_SuduraX"_s, Varchar(1)},
        {u"DimRamaMin_SuduraX, DimRamaMax_SuduraX, DimRamaMaxOriz_SuduraX, "
         u"DimRamaMaxLatInalt_SuduraX, DimMinAxAxTocBnd_SuduraX, DimMinAxAxBndBnd_SuduraX"_s,
         Intreg()},
        {u"ToateBndSauNu_SuduraX, ToateBndAceeasiDirSauNu_SuduraX, "
         u"ToateBndSudAceeasiDirSauNu_SuduraX, ToateBndSauNuCcvImpreunaSiTocSeparat_SuduraX"_s,
         Varchar(1)},
        {u"PerechiBndToc_SuduraX"_s, Memo(250)},
        {u"DeschideriExSuduraBnd_SuduraX"_s, MemoIngust(1000)},
        {u"BndSiDoarPeOParte_SuduraX, NuBndDinUsa_SuduraX, SertarBandouPerRama, "
         u"SertarBandouDeLaRamaInCareEste, SertarStulpDupaCcvInactiva, SertarPrSupSeparatDeToc, "
         u"SertarToc_PrimeleCeleFaraCcv, SertarTocSiCcv_DupaRastelLivrare, "
         u"SertarTocSiCcv_DupaTipImbColt, Sudura_DoarCuPrindreMecanica, CentruP_ExNereg, "
         u"CentruP_ExDomeniu"_s,
         Varchar(1)},
        {u"CentruP_Domeniu1, CentruP_Domeniu2"_s, Intreg()},
        {u"CentruP_FormatCNC, CentruP_FormatCNC2, CentruP_FormatCNC3, CentruP_FormatCNC4, "
         u"CentruP_FormatCNC5"_s,
         Text(100)},
        {u"CentruP_NrExportCNC"_s, Intreg()},
        {u"CentruP_LocSalvareCNC, CentruP_LocSalvareCNC2, CentruP_LocSalvareCNC3, "
         u"CentruP_LocSalvareCNC4, CentruP_LocSalvareCNC5"_s,
         Memo(4000)},
        {u"CentruP_ApelDebitare, CentruP_ApelDebitare2, CentruP_ApelDebitare3, CentruP_DoarExOpti5"_s, Varchar(1)},
        {u"CentruPFero_FormatCNC, CentruPFero_FormatCNC2"_s, Text(100)},
        {u"CentruPFero_LocSalvareCNC, CentruPFero_LocSalvareCNC2"_s, Memo(4000)},
        {u"ColoaneRastel, LiniiRastel"_s, Intreg()},
        {u"DubleazaColoaneSertar, SertarBaghetaSeparat"_s, Varchar(1)},
        {u"ColoaneRastel_Toc, LiniiRastel_Toc"_s, Intreg()},
        {u"DubleazaColoaneSertar_Toc"_s, Varchar(1)},
        {u"ColoaneRastel_Bagheta, LiniiRastel_Bagheta"_s, Intreg()},
        {u"DubleazaColoaneSertar_Bagheta"_s, Varchar(1)},
        {u"NrStoc, NrStocResturi, NrSetariOpti"_s, Intreg()},
        {u"NVTalvik_SW"_s, Varchar(1)},
        {u"NVTalvik_Format"_s, Text(200)},
        {u"NVTalvik_Documente, NVTalvik_DocumenteAcc, NVTalvik_DocumenteTerm"_s, Memo(4000)},
        {u"NVTalvik_swCodBareSudura, NVTalvik_swCodBareFer"_s, Varchar(1)},
        {u"NVTalvik_GrupeAcc"_s, Memo(1000)},
        {u"NVTalvik_swToateAcc, NVTalvik_swPrLeg, NVTalvik_swPrAdausToc, "
         u"NVTalvik_swPrAdausToc_Toate, NVTalvik_swTermopan, NVTalvik_swTermopanCUOA, "
         u"NVTalvik_swTextSiImgSup"_s,
         Varchar(1)},
        {u"NVTalvik_Img1Pr_TipCotaManer"_s, Intreg()},
        {u"NVTalvik_swCutieDiverse, NVTalvik_swCutie2Diverse, NVTalvik_swDesenFeroIntDinspreInt, "
         u"NVTalvik_swExportaPrToc, NVTalvik_swExportaPrPrag, NVTalvik_swExportaPrCcv, "
         u"NVTalvik_swExportaPrBandou, NVTalvik_swExportaPrStulp, NVTalvik_swExportaPrOtel, "
         u"NVTalvik_swExportaPrLacrimar, NVTalvik_swExportaPrAdausTocInPrUnice, "
         u"NVTalvik_swExportaPrLegInPrUnice, NVTalvik_swExportaImgDXFProfil, OptiPrToc, OptiPrPrag, "
         u"OptiPrCercevea, OptiPrBandou, OptiPrStulp, OptiPrOtel, OptiPrLacrimar, OptiPrAdausToc, "
         u"OptiPrLeg, OptiPrBagheta, OptiPrSupBagheta, OptiPrToateCelelalte"_s,
         Varchar(1)},
        {u"NVTalvik_CentrCicluriProd_CampNrFisierCNC, NVTalvik_CentrComenzi_CampNrFisierCNC"_s, Varchar(50)},
        {u"NVTalvik_sFormatImg, NVTalvik_sFormatImgAcc"_s, Varchar(10)},
        {u"NVTalvik_sTexteSuplimentareProfil"_s, Memo(5000)},
        {u"ExcludereProfile"_s, Intreg()},
        {u"Deb_GrosimeDisc"_s, Decimal(4, 2)},
        {u"Deb_GrosimeDiscDubla"_s, Varchar(1)},
        {u"Deb_PierdereLaInceput, Deb_PierdereLaSfarsit, ModExcludereDomeniu1, "
         u"ModExcludereDomeniu2, Deb_LungMinIncarcare, Deb_LungMaxRest, Deb_LungRest2, "
         u"Deb_MMAjustareRestInStoc"_s,
         Intreg()},
        {u"Deb_IndreaptaRest, Deb_IndreaptaSiPierderea, Deb_LMT2_DouaDimDeTaiereDeodata, "
         u"swDoarDinResturi, swOSinguraLungBara, ReorganizareSertar"_s,
         Varchar(1)},
        {u"Deb_AdausLaNereg90"_s, Decimal(8, 4)},
        {u"Deb_AdausLaNereg90_Unghiuri, Deb_AdausLaNereg90_U1, Deb_AdausLaNereg90_U2"_s, Intreg()},
        {u"Deb_ExcludeDomeniuUnghi"_s, Varchar(1)},
        {u"Deb_ExcludeDomeniuUnghi_U1, Deb_ExcludeDomeniuUnghi_U2, Deb_ExcludeDomeniuUnghi_U1_2, "
         u"Deb_ExcludeDomeniuUnghi_U2_2"_s,
         Intreg()},
        {u"Deb_ExcludeCompletBoltele, Deb_ExcludeTotulInAfaraDeBolte, "
         u"Deb_ExcludeCompletBagheteDinRameImpartite, "
         u"Deb_ExcludeCompletBagheteDinTocurileImpartite, Deb_EticNuSeListeazaLaDebitare"_s,
         Varchar(1)},
        {u"InfoEtichete_FeroCuArticol1"_s, Memo(5000)},
        {u"Opti_InvPrPeBara"_s, Varchar(1)},
    });
}

// The columns that older tables lack, in the order in which they are added: from one to another, or one alone.
struct TAdaugire {
    // PanaLa stays empty when the entry is for one column; PasiMasini then takes DeLa for both
    // ends.
    QString DeLa, PanaLa{};
};
// Both ends belong to the stretch: from FormatCNC2 to FormatCNC7 makes six steps.
// Deb_ExcludeDomeniuUnghi_U2_2 is missing here on purpose of the code below: the step for
// Deb_ExcludeDomeniuUnghi_U1_2 adds it as well. Columns such as DenumireDoc, Grupe and Domeniu1
// stand in no stretch, so no step adds them.
const TAdaugire Adaugiri[] = {
    {u"CodSetariMasini"_s},
    {u"FormatCNC_Sudura"_s, u"Domeniu2Y_Sudura3"_s},
    {u"NrCapete_SuduraX"_s, u"NVTalvik_SW"_s},
    {u"NVTalvik_swCodBareSudura"_s, u"NVTalvik_sTexteSuplimentareProfil"_s},
    {u"NVTalvik_Format"_s, u"NVTalvik_DocumenteTerm"_s},
    {u"ExcludereProfile"_s, u"Deb_LMT2_DouaDimDeTaiereDeodata"_s},
    {u"InvStDrLaTocExt"_s},
    {u"swDoarDinResturi"_s, u"Deb_ExcludeDomeniuUnghi_U1_2"_s},
    {u"Deb_ExcludeCompletBoltele"_s, u"InfoEtichete_FeroCuArticol1"_s},
    {u"Doar45Grade"_s},
    {u"FormatCNC2"_s, u"FormatCNC7"_s},
    {u"LocSalvareCNC2"_s, u"Opti_CNCDeb3_DoarExOpti"_s},
    {u"Opti_InvPrPeBara"_s},
    {u"ExInDomeniu"_s},
    {u"VariantaSetariCNCPerGrupa"_s},
};

// Texts are added as of fixed width, and a few columns in another type than a new table has.
TTipColoana TipLaAdaugare(const TColoana& coloana) {
    // Looked up by the exact name of the column, so a rename in ColoaneMasini that is not repeated
    // here silently gives the column its general type.
    static const QHash<QString, TTipColoana> alteTipuri = {
        {u"PerechiBndToc_SuduraX"_s, Text(250)},
        {u"NVTalvik_sTexteSuplimentareProfil"_s, Ingust(5000)},
        {u"NVTalvik_Format"_s, TextLung(100)},
        {u"Deb_GrosimeDisc"_s, Zecimal(3)},
    };
    // Works on a copy, so the column of the definition keeps its own type. An entry of the table
    // above wins over this copy: NVTalvik_Format is Text(200) in a new table but is added as
    // TextLung(100).
    TTipColoana fix = coloana.Tip;
    fix.VarChar = false;
    return alteTipuri.value(coloana.Nume, fix);
}

// Returns what the existing rows get in an added column; Null for most.
QVariant ValoareLaAdaugare(const TColoana& coloana) {
    // A name that is not listed yields an invalid QVariant, which PasDeAdaugare takes as "nothing
    // to fill in". The empty text is a valid value and is something else: rows get '' and not
    // Null.
    static const QHash<QString, QVariant> valori = {
        {u"NVTalvik_CentrCicluriProd_CampNrFisierCNC"_s, u""_s},
        {u"NVTalvik_CentrComenzi_CampNrFisierCNC"_s, u""_s},
        {u"NVTalvik_sFormatImg"_s, u""_s},
        {u"NVTalvik_sFormatImgAcc"_s, u""_s},
        {u"NVTalvik_sTexteSuplimentareProfil"_s, u""_s},
        {u"InfoEtichete_FeroCuArticol1"_s, u""_s},
        {u"NrStoc"_s, 1},
        {u"NrStocResturi"_s, 0},
        {u"NrSetariOpti"_s, 1},
        {u"NVTalvik_Img1Pr_TipCotaManer"_s, 4},
        {u"Deb_GrosimeDisc"_s, 3},
        {u"Deb_AdausLaNereg90"_s, 0},
        {u"Deb_AdausLaNereg90_Unghiuri"_s, 0},
        {u"Deb_AdausLaNereg90_U1"_s, 0},
        {u"Deb_AdausLaNereg90_U2"_s, 180},
        {u"Deb_ExcludeDomeniuUnghi_U1"_s, 0},
        {u"Deb_ExcludeDomeniuUnghi_U2"_s, 180},
    };
    // A flag is a column of type ftString and size 1. Flags are settled before the table above is
    // asked, so an entry there for a flag would have no effect. OptiPrToc starts as "X", that is
    // switched on, and InvStDrLaTocExt as the empty text.
    const bool fanion = coloana.Tip.Tip == ftString && coloana.Tip.Marime == 1;
    if (fanion) return coloana.Nume.startsWith(u"OptiPr"_s) ? u"X"_s : u""_s;
    return valori.value(coloana.Nume);
}

// The hinge holes once were a setting of the whole database.
void PreiaGaurile(const TStareActualizare& stare, const QString& coloana) {
    // The name of the column is also the name of the setting, hence %2 twice: for GauriBalamale
    // the value comes from the row with Denumire='GauriBalamale'. There is no WHERE on the update,
    // so all sets of settings start with the same value; if the setting does not exist, the
    // subquery gives Null. The table SetariDateLoc has to be in the same database.
    stare.Con.Execute(
        u"UPDATE %1 SET %2=(SELECT ValStr FROM SetariDateLoc WHERE Categorie='SetariCNCSudura' AND Denumire='%2')"_s
            .arg(stare.Tabel, coloana));
}

// Puts together the step for one column: its type from TipLaAdaugare, the value for existing rows
// from ValoareLaAdaugare and, for a few names, further steps that take their values from
// elsewhere.
TPasActualizare PasDeAdaugare(const TColoana& coloana) {
    const QString& nume = coloana.Nume;
    TPasActualizare pas = Adauga(nume, TipLaAdaugare(coloana));
    // Umple is set only for a valid value; otherwise the step stays as Adauga made it.
    if (const QVariant valoare = ValoareLaAdaugare(coloana); valoare.isValid()) pas.Umple = valoare;
    // The beginning of the name covers both GauriBalamale and GauriBalamaleJosCcv. The name is
    // captured as a copy, since the list of columns it comes from is local to PasiMasini and is
    // gone when the step runs.
    if (nume.startsWith(u"GauriBalamale"_s))
        pas.Pasi = {Cheama([nume](const TStareActualizare& stare) { PreiaGaurile(stare, nume); })};
    if (nume == u"Deb_ExcludeDomeniuUnghi_U1_2"_s) { // the range of the second angle starts as a copy of the first
        // The second column must exist before the update writes both. The sources U1 and U2 come
        // earlier in the same stretch of Adaugiri and are already filled with 0 and 180, so on a
        // table that lacked all four, the second range also becomes 0 to 180.
        pas.Pasi = {Adauga(u"Deb_ExcludeDomeniuUnghi_U2_2"_s, Intreg()),
                    Ruleaza(u"UPDATE %1 SET Deb_ExcludeDomeniuUnghi_U1_2=Deb_ExcludeDomeniuUnghi_U1, "
                            u"Deb_ExcludeDomeniuUnghi_U2_2=Deb_ExcludeDomeniuUnghi_U2"_s)};
    }
    return pas;
}

// Asked when the step runs, on the table being upgraded, and not when the list of steps is built.
bool AreRanduriFaraNume(const TStareActualizare& stare) {
    TSqlQuery randuri(&stare.Con);
    randuri.Open(u"SELECT DenumireDoc FROM %1 WHERE DenumireDoc IS NULL"_s.arg(stare.Tabel));
    return !randuri.IsEmpty();
}

// Groups the rows by name and looks for a group of more than one. An empty table has no such group
// and counts as unique. What is equal is decided by the database, so names differing only in case
// may count as the same, depending on its collation.
bool AreNumeUnice(const TStareActualizare& stare) {
    TSqlQuery dubluri(&stare.Con);
    dubluri.Open(u"SELECT DenumireDoc FROM %1 GROUP BY DenumireDoc HAVING COUNT(*) > 1"_s.arg(stare.Tabel));
    return dubluri.IsEmpty();
}

// Settings without a name are the default ones, whose name is the empty text. Where there are two such rows, both stay
// until somebody deletes one, and the unique index waits.
TPasiActualizare PasiMasini() {
    // The same index is needed twice: its name to drop it, and the whole of it to create it again.
    const TIndexTabel indexNume = IndexUnic(u"DenumireDoc"_s);
    // The index goes first, since it covers the column about to change. Null becomes '' before the
    // column is made NotNull, which would fail on rows still holding Null. Uniqueness is tested
    // last: two rows without a name both become '', AreNumeUnice then answers no and the index is
    // not created, until an upgrade finds only one of them left.
    TPasiActualizare pasi = {
        Daca(AreRanduriFaraNume,
             {StergeIndex(indexNume.Nume), Ruleaza(u"UPDATE %1 SET DenumireDoc='' WHERE DenumireDoc IS NULL"_s),
              Schimba(u"DenumireDoc"_s, Ingust(80), NotNull)}),
        Daca(AreNumeUnice, {Indexeaza(indexNume)}),
    };
    // A local copy that the stretches are cut from; each step made from it keeps what it needs, as
    // the list does not outlive this function.
    const TColoane coloane = ColoaneMasini();
    // One step for each column, in the order of Adaugiri and not in that of the table.
    // ColoaneleDintre takes both ends, so the same name given twice yields that single column.
    for (const auto& [deLa, panaLa] : Adaugiri)
        for (const TColoana& coloana : ColoaneleDintre(coloane, deLa, panaLa.isEmpty() ? deLa : panaLa))
            pasi.push_back(PasDeAdaugare(coloana));
    // True for a column that cannot hold fractions. The change to Decimal(8, 4), four digits
    // before the point and four after, therefore runs on a table with the older type and is passed
    // over where the column already is a real number.
    const auto faraZecimale = [](const TField& camp) { return KindOf(camp.DataType()) != ckReal; };
    return pasi += {
               Sterge(u"swMaiMulteLungBara"_s),
               DacaColoana(u"Deb_AdausLaNereg90"_s, faraZecimale, {Schimba(u"Deb_AdausLaNereg90"_s, Decimal(8, 4))}),
           };
}

} // namespace

const TDefinitieTabel& SetariMasini() {
    // The steps write the table name as %1, so the same definition serves "SetariMasini" and
    // "SetariMasiniCuVar", as the header says. Columns and steps both start from ColoaneMasini,
    // which keeps new and upgraded tables on the same set of names.
    static const TDefinitieTabel tabel{
        .Coloane = ColoaneMasini(),
        .Indecsi = {IndexUnic(u"DenumireDoc"_s)},
        .Pasi = PasiMasini(),
    };
    return tabel;
}

const TDefinitieTabel& SetariMasini_Variante() {
    // One row for each field in which a variant differs: the unique index runs over document,
    // variant and field together, so a variant can change many fields but each only once. The
    // values are kept as texts whatever the type of the field, with the basic value beside that of
    // the variant.
    static const TDefinitieTabel tabel{
        .Coloane = Desfasoara({
            {u"DenumireDoc"_s, Text(70)},
            {u"Varianta, NumeCamp"_s, Text(100)},
            {u"ValoareBaza, Valoare"_s, Memo(100000)},
        }),
        .Indecsi = {IndexUnic(u"Varianta"_s, u"DenumireDoc, Varianta, NumeCamp"_s)},
    };
    return tabel;
}

} // namespace TabelLocal
