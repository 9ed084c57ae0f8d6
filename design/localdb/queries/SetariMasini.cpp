// The machine settings: the values of a new set, sets with their variants laid over them, and the counter of CNC files.
#include "KSComponents/text/Conversii.h"
#include "containers/NVTrsStringsV2.h"
#include "design/localdb/DateLoc.h"
#include "platform/base/Formate.h"

namespace {

// The parameter name is written without its colon and must match the one in the condition. The
// condition begins with a space and can be extended with AND.
const QString Nume = u"nume"_s, AleSetarilor = u" WHERE DenumireDoc=:nume"_s;

// What a new set of settings begins with; all other columns stay Null.
const std::pair<QString, QVariant> ValoriInitiale[] = {
    {u"Deb_GrosimeDisc"_s, 3.0},
    {u"Deb_GrosimeDiscDubla, OptiPrToc, OptiPrPrag, OptiPrCercevea, OptiPrBandou, OptiPrStulp, "
     u"OptiPrOtel, OptiPrLacrimar, OptiPrAdausToc, OptiPrLeg, OptiPrBagheta, OptiPrSupBagheta, "
     u"OptiPrToateCelelalte"_s,
     u"X"_s},
    {u"Deb_PierdereLaInceput, Deb_PierdereLaSfarsit, Deb_AdausLaNereg90, "
     u"Deb_AdausLaNereg90_Unghiuri, Deb_AdausLaNereg90_U1, Deb_ExcludeDomeniuUnghi_U1, "
     u"Deb_ExcludeDomeniuUnghi_U1_2, NrExportCNC, NrExportCNC_Sudura"_s,
     0},
    {u"Deb_AdausLaNereg90_U2, Deb_ExcludeDomeniuUnghi_U2, Deb_ExcludeDomeniuUnghi_U2_2"_s, 180},
    {u"Domeniu1"_s, 300},
    {u"Domeniu2"_s, 4000},
    {u"Domeniu1X_Sudura, Domeniu1Y_Sudura, Domeniu1X_Sudura2, Domeniu1Y_Sudura2, "
     u"Domeniu1X_Sudura3, Domeniu1Y_Sudura3"_s,
     400},
    {u"Domeniu2X_Sudura, Domeniu2Y_Sudura, Domeniu2X_Sudura2, Domeniu2Y_Sudura2, "
     u"Domeniu2X_Sudura3, Domeniu2Y_Sudura3"_s,
     3000},
    {u"NVTalvik_Img1Pr_TipCotaManer"_s, 4},
    {u"Deb_ExcludeCompletBoltele, Deb_ExcludeTotulInAfaraDeBolte, "
     u"Deb_ExcludeCompletBagheteDinRameImpartite, "
     u"Deb_ExcludeCompletBagheteDinTocurileImpartite, Deb_LMT2_DouaDimDeTaiereDeodata, "
     u"Deb_EticNuSeListeazaLaDebitare, LocSalvareCNC, LocSalvareCNC2, LocSalvareCNC3, "
     u"LocSalvareCNC4, LocSalvareCNC5, LocSalvareCNC6, LocSalvareCNC7, LocSalvareCNC_Sudura, "
     u"LocSalvareCNC_Sudura2, LocSalvareCNC_Sudura3, CentruP_LocSalvareCNC, "
     u"CentruP_LocSalvareCNC2, CentruP_LocSalvareCNC3, Grupe, SertarBandouPerRama, "
     u"SertarBandouDeLaRamaInCareEste, SertarStulpDupaCcvInactiva, SertarPrSupSeparatDeToc, "
     u"SertarToc_PrimeleCeleFaraCcv, SertarTocSiCcv_DupaRastelLivrare, "
     u"SertarTocSiCcv_DupaTipImbColt, Sudura_DoarCuPrindreMecanica"_s,
     u""_s},
};

// A variant holds its values as texts; for a number the empty one means Null.
void PuneValoareaVariantei(TField& camp, const TField& valoare) {
    // Fields that are not numbers take the value unchanged; an empty text stays an empty text
    // there.
    const TCellKind fel = KindOf(camp.DataType());
    if (fel != ckWhole && fel != ckReal) return camp.SetValue(valoare.Value());
    const QString text = valoare.AsString();
    // This test must precede the conversion, so that an empty text gives Null and not a number.
    if (text.isEmpty()) return camp.Clear();
    fel == ckWhole ? camp.SetAsInteger(IntregDinText(text)) : camp.SetAsFloat(TextPunctInFloat(text));
}

// Values for columns that the settings no longer have are deleted.
void AplicaVarianta(TDataSet& rezultat, const TDataSet& setari, TDataSet& varianta, bool retineValorileDeBaza) {
    // The fields are looked up once and follow the cursor, so in the loop they show the current
    // row.
    const TField &numeCamp = varianta.FieldByName(u"NumeCamp"_s), &valoare = varianta.FieldByName(u"Valoare"_s);
    TField& valoareBaza = varianta.FieldByName(u"ValoareBaza"_s);
    // Goes by bookmarks because rows are deleted on the way: a walk with Next could skip the row
    // that moves into the place of a deleted one.
    for (const TBookmark rand : varianta.VisibleRows()) {
        varianta.GotoBookmark(rand);
        // The column is sought in the base settings, but the value is written to the result, so a
        // column of the settings must also exist in SetariMasiniCuVar.
        const TField* baza = setari.FindField(numeCamp.AsString());
        if (!baza) {
            varianta.Delete();
            continue;
        }
        PuneValoareaVariantei(rezultat.FieldByName(numeCamp.AsString()), valoare);
        // The deletion above happens with or without this flag; just the recording of base values
        // depends on it.
        if (!retineValorileDeBaza) continue;
        varianta.Edit();
        const bool real = KindOf(baza->DataType()) == ckReal;
        // Null stays Null, so it can be told from an empty text. The value comes from the base set
        // and not from the result, which already has the variant's value.
        baza->IsNull() ? valoareBaza.Clear()
                       : valoareBaza.SetAsString(real ? FloatInText(baza->AsFloat()) : baza->AsString());
        varianta.Post();
    }
}

} // namespace

// Fills a new row before the user sees it. One entry can serve several columns: the three of the
// angle limits get 180 from a single line. Each name in the table above must be a column of the
// data set.
void TDateLoc::utSetariCNCDebAfterInsert(TDataSet& ds) {
    for (const auto& [coloane, valoare] : ValoriInitiale)
        for (const QString& coloana : NumeDeColoane(coloane)) ds.FieldByName(coloana).SetValue(valoare);
}

// Moves the shared table's cursor and leaves the table open behind its last row.
QStringList TDateLoc::CreazaListaSetariMasini() {
    QStringList nume;
    utSetariCNCDeb.Open();
    const TField& denumire = utSetariCNCDeb.FieldByName(u"DenumireDoc"_s);
    for (utSetariCNCDeb.First(); !utSetariCNCDeb.Eof(); utSetariCNCDeb.Next()) nume << denumire.AsString();
    return nume;
}

// The base comes first, ahead of the stored variants. Without swClear the names are appended to
// what the list already holds.
void TDateLoc::CreazaListaVarianteSetariMasini(const QString& DenSetari, TStringList& lista, bool swClear) {
    if (swClear) lista.Clear();
    lista.Add(FRS->rsBaza);
    TSqlQuery variante(&ucDL);
    // A variant has one row for each value that it changes, so DISTINCT is needed to list its name
    // once.
    variante.Open(u"SELECT DISTINCT Varianta FROM SetariMasini_Variante"_s + AleSetarilor + u" ORDER BY Varianta"_s,
                  {Nume, DenSetari});
    for (; !variante.Eof(); variante.Next()) lista.Add(variante.Fields(0).AsString());
}

// Returns an open query that the caller owns, or null if there are no such settings.
std::unique_ptr<TSqlQuery> TDateLoc::CreazaUniQuerySetariMasini(const QString& DenSetari) {
    auto setari = std::make_unique<TSqlQuery>(&ucDL);
    // In SQL a comparison with = does not match Null, so unnamed settings need a condition of
    // their own that covers both the empty text and Null.
    const QString conditie = DenSetari.isEmpty() ? u" WHERE DenumireDoc='' OR DenumireDoc IS NULL"_s : AleSetarilor;
    setari->Open(u"SELECT * FROM SetariMasini"_s + conditie, {Nume, DenSetari});
    return setari->IsEmpty() ? nullptr : std::move(setari);
}

// Copies the base settings into a row in memory and lays the variant over it. If the base has
// Domeniu1 300 and the variant "350", the result has 350; with ActualizeazaValoareBazaInVar the
// variant's row also records "300" as its base value.
std::unique_ptr<TSqlQuery> TDateLoc::CreazaUniQuerySetariMasiniCuVar(const QString& DenSetari, const QString& Varianta,
                                                                     bool IntoarceChiarDacaNuExistaVarianta,
                                                                     bool ActualizeazaValoareBazaInVar) {
    const auto setari = CreazaUniQuerySetariMasini(DenSetari);
    if (!setari) return nullptr;
    auto rezultat = std::make_unique<TSqlQuery>(&ucDL);
    rezultat->SetLocalUpdates(true); // the table only lends its columns: not even a move of the cursor writes the row
    // No row is read; the one appended next is filled here and handed over without being posted.
    rezultat->Open(u"SELECT * FROM SetariMasiniCuVar WHERE 1=0"_s);
    rezultat->Append();
    // Columns are matched by name, and those that the result does not have are passed over.
    for (int i = 0; i < setari->FieldCount(); ++i)
        if (TField* camp = rezultat->FindField(setari->Fields(i).FieldName()))
            camp->SetValue(setari->Fields(i).Value());
    // No variant asked for means the plain base settings.
    if (Varianta.isEmpty()) return rezultat;

    TSqlQuery valori(&ucDL);
    valori.Open(u"SELECT * FROM SetariMasini_Variante"_s + AleSetarilor + u" AND Varianta=:varianta"_s,
                {Nume, DenSetari, u"varianta"_s, Varianta});
    // The flag decides what an unknown variant means: the base settings unchanged, or null.
    if (valori.IsEmpty() && !IntoarceChiarDacaNuExistaVarianta) return nullptr;
    AplicaVarianta(*rezultat, *setari, valori, ActualizeazaValoareBazaInVar);
    return rezultat;
}

// ---- The counter of CNC files ----------------------------------------------------------------------------------------

int TDateLoc::IntoarceSiIncrementeaza_NumarFisierCNC_utSetariCNCDeb(const QString& DenSetari) {
    // MySQL's older tables know no transactions; there the connection itself remembers the number that it wrote.
    const bool mySQL = ucDL.Kind() == svMySQL;
    // COALESCE lets a counter that is still Null begin at 1; one at 7 goes to 8. On MySQL,
    // LAST_INSERT_ID with an argument also stores that number for the connection.
    const QString urmatorul = mySQL ? u"LAST_INSERT_ID(COALESCE(NrExportCNC,0)+1)"_s : u"COALESCE(NrExportCNC,0)+1"_s;
    int numar = 0;
    // The update comes before the read. Where there are transactions, the changed row stays locked
    // until the end, so the number read is the one written here and two programs do not get the
    // same.
    ucDL.AllOrNothing([&] {
        // No row means no settings of that name; the function then leaves the block and returns 0.
        if (ucDL.Execute(u"UPDATE SetariMasini SET NrExportCNC="_s + urmatorul + AleSetarilor, {Nume, DenSetari}) == 0)
            return;
        TSqlQuery contor(&ucDL);
        // The MySQL form must run on the same connection as the update, since the number is
        // remembered there.
        contor.Open(mySQL ? u"SELECT LAST_INSERT_ID()"_s : u"SELECT NrExportCNC FROM SetariMasini"_s + AleSetarilor,
                    {Nume, DenSetari});
        numar = contor.Fields(0).AsInteger();
    });
    return numar;
}

// Sets the counter to the given number whatever it was before, unlike the two functions around it,
// which start from the stored value.
void TDateLoc::Salveaza_NumarFisierCNC_cdsSetariCNCDeb(const QString& DenSetari, int numar) {
    ucDL.Execute(u"UPDATE SetariMasini SET NrExportCNC=:numar"_s + AleSetarilor, {Nume, DenSetari, u"numar"_s, numar});
}

// Takes a number back if nobody has drawn another since. With numar 8 a counter at 8 returns to 7,
// while one at 9 stays, because 9 is already in use. Test and change are one statement, so no
// other program can come between them.
void TDateLoc::DecrementeazaDacaELaFel_NumarFisierCNC_cdsSetariCNCDeb(const QString& DenSetari, int numar) {
    ucDL.Execute(u"UPDATE SetariMasini SET NrExportCNC=NrExportCNC-1"_s + AleSetarilor + u" AND NrExportCNC=:numar"_s,
                 {Nume, DenSetari, u"numar"_s, numar});
}

// Creates the data set in memory, with its columns but without rows; the caller owns it and fills
// it. The address is limited to 100 characters, while title, body and attachments are memos and
// can be long.
std::unique_ptr<TKSClientDataSet> TDateLoc::CreazaCDS_RaspunsEMail() {
    auto cerere = std::make_unique<TKSClientDataSet>();
    cerere->FieldDefs().Add(u"email"_s, ftWideString, 100);
    cerere->FieldDefs().Add(u"DataEmitere"_s, ftDateTime);
    for (const QString& text : {u"TitulMesaj"_s, u"CorpMesaj"_s, u"FisiereAtasate"_s})
        cerere->FieldDefs().Add(text, ftWideMemo);
    cerere->CreateDataSet();
    return cerere;
}
