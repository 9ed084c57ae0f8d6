// Creates local tables from their definitions, with what belongs to some of them: extra fields, a documents table, the rows
// of an older version's file. Also the stored procedure.
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/schema/Actualizare.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localtables/TabeleLocale.h"

// Table creation here runs through CreateTable, which checks the name, lowers the recorded
// version, runs the definition and makes the list of known tables be read again. The creators
// around it add extra fields, a documents table or the rows of an old file.
// ScrieVersiuneActualaDacaEsteMaiMica only lowers the number in NV_Ver and the mark in
// SetariDateLoc, when they stand above this program's, and passes over a table that does not exist
// yet. The stored procedure is made when the server and the settings call for it, and prepared
// once.
void TDateLoc::ScrieVersiuneActualaDacaEsteMaiMica() {
    if (TableExists(u"NV_Ver"_s))
        ucDL.Execute(u"UPDATE NV_Ver SET Ver=:versiune WHERE :versiune < Ver"_s,
                     {u"versiune"_s, VersiuneProgram().ToInteger()});
    if (TableExists(u"SetariDateLoc"_s)) {
        ucDL.Execute(
            u"UPDATE SetariDateLoc SET ValInt=:marcaj WHERE Categorie='ServerDBVer' AND Denumire='Value' AND ValInt > :marcaj"_s,
            {u"marcaj"_s, MarcajSchema});
    }
}

void TDateLoc::CreateTable(const TDefinitieTabel& def, const QString& sNumeTabel, TSqlConnection& sqlc,
                           TModCreareTabelSQL ModCreare) {
    VerificaNumeSQL(sNumeTabel);
    // Done before the table is made: an interruption in between then leaves a version that is too
    // low, not a table of this program under a higher version.
    ScrieVersiuneActualaDacaEsteMaiMica();
    const bool aBazeiLocale = &sqlc == &ucDL && ModCreare == mctsqlComplet;
    try {
        CreeazaTabel(def, sqlc, sNumeTabel, FMySQLDefaultEngine, ModCreare);
    } catch (const ESqlError& e) { // no error when another program has just made it
        // The error is dropped only for a complete creation on ucDL, and only when a fresh list
        // shows the table. A lost connection is passed on before that list is asked for, since the
        // question needs the connection.
        if (!aBazeiLocale || e.Kind() == skConnectionLost || !TableExists(sNumeTabel, true)) throw;
    }
    TableExistsReset();
}

void TDateLoc::CreeazaDacaLipseste(const TDefinitieTabel& def, const QString& tabel, bool swListaProaspata) {
    if (!TableExists(tabel, swListaProaspata)) CreateTable(def, tabel, ucDL);
}

void TDateLoc::CreeazaCuCampuriSup(const TDefinitieTabel& def, TTipTabelDateLoc tip, const QString& tabel,
                                   TSqlConnection& sqlc, TModCreareTabelSQL mod) {
    CreateTable(def, tabel, sqlc, mod);
    // A pass for the indexes alone adds no columns, so the extra fields are left out of it.
    if (mod != mctsqlIndex) ActualizeazaCampuriSupOfCom(tabel, tip, false, false, sqlc);
}

// Whether a table made on that connection gets its documents table and the rows of its older file.
bool TDateLoc::EsteBazaProprie(const TSqlConnection& sqlc) const {
    // The kinds of server are compared, not the connections: a second connection of the same kind
    // as ucDL passes too.
    return !swSeExportaPeAltServer && sqlc.Kind() == ucDL.Kind();
}

// The documents table comes first, so that an interrupted creation is completed by whoever finds the main table missing.
void TDateLoc::CreateTableOferte(const QString& sNumeTabel, const QString& sNumeTabel2, TSqlConnection& sqlc,
                                 TModCreareTabelSQL ModCreare) {
    const bool cuDocumente = !sNumeTabel2.isEmpty() && EsteBazaProprie(sqlc);
    // An index pass goes on even when the documents table exists, because it works on a table that
    // is already there. Otherwise an existing one is left alone.
    if (cuDocumente && (ModCreare == mctsqlIndex || !TableExistsInDB(sNumeTabel2, sqlc)))
        CreateTable(TabelLocal::Oferte2(), sNumeTabel2, sqlc, ModCreare);
    CreeazaCuCampuriSup(TabelLocal::Oferte(), TTipTabelDateLoc::Oferte, sNumeTabel, sqlc, ModCreare);
    const TSetariNV* setari = FNVEng->SetariNV();
    // Both tables must exist by now, since the rows and their documents are taken over together.
    // Without loaded settings the rows are taken over as well.
    if (cuDocumente && !(setari && setari->MediuDeLucru_SeLucreazaDoarCuFisiereDeOf))
        UmpleSQLDinCDS(sNumeTabel, sNumeTabel2);
}

void TDateLoc::CreateTableComenziEx(const QString& sNumeTabel, const QString& sNumeTabel2, TSqlConnection& sqlc,
                                    TModCreareTabelSQL ModCreare) {
    // Unlike CreateTableOferte, this takes over no rows; PreiaFisiereleVechi does that itself
    // after the call.
    if (!sNumeTabel2.isEmpty() && EsteBazaProprie(sqlc) &&
        (ModCreare == mctsqlIndex || !TableExistsInDB(sNumeTabel2, sqlc)))
        CreateTable(TabelLocal::ComenziEx2(), sNumeTabel2, sqlc, ModCreare);
    CreeazaCuCampuriSup(TabelLocal::ComenziEx(), TTipTabelDateLoc::ComenziEx, sNumeTabel, sqlc, ModCreare);
}

void TDateLoc::CreateTableComenzi(const QString& sNumeTabel, TSqlConnection& sqlc, TModCreareTabelSQL ModCreare) {
    CreeazaCuCampuriSup(TabelLocal::Comenzi(), TTipTabelDateLoc::Comenzi, sNumeTabel, sqlc, ModCreare);
}

void TDateLoc::CreateTableCodUnicOferta(TSqlConnection& sqlc, TModCreareTabelSQL ModCreare) {
    TableExistsReset(); // its callers have just dropped it
    CreateTable(TabelLocal::CodUnicOferta(), u"CodUnicOferta"_s, sqlc, ModCreare);
}

void TDateLoc::CreateTableFerOptiAnterior_DacaNuExista(const QString& sNumeTabel) {
    // The known list is asked first and a fresh one only when the table seems missing, so the
    // usual case stays cheap.
    if (!TableExists(sNumeTabel)) CreeazaDacaLipseste(TabelLocal::FerOptiAnterior(), sNumeTabel, true);
}

void TDateLoc::ActualizeazaMySQLTableEngine(const QStringList& AListaTabele) {
    if (ucDL.Kind() != svMySQL) return;
    for (const QString& tabel : AListaTabele) {
        RaporteazaProgres(
            u"%1 (change to %2: %3)"_s.arg(FRS->rsSeActualizeazaDateleLocale, FMySQLDefaultEngine, tabel));
        // The name becomes part of the statement's text and cannot be a parameter, so it is
        // checked first.
        VerificaNumeSQL(tabel);
        ucDL.Execute(u"ALTER TABLE %1 ENGINE = %2"_s.arg(tabel, FMySQLDefaultEngine));
    }
}

// ---- The stored procedure --------------------------------------------------------------------------------------------

namespace {
const QString NumeProcedura = u"usp_ValidareCodIntern"_s;

// %1, %2 and %3 are the types of Unicode texts of 70, 30 and 200 characters.
const QString ProceduraMySQL = uR"(CREATE PROCEDURE usp_ValidareCodIntern
(
IN IDUnicOferta VARCHAR(20),
IN CodUnicComanda INTEGER,
IN TabelOferte VARCHAR(11),
IN CodIntern %1,
IN CodIntern2 %1,
IN Dealer %2,
OUT MesajRaspuns %3,
OUT Invalid INTEGER
)
BEGIN
  SET MesajRaspuns = '';
  SET Invalid = 0;
END)"_s;

// Has the same parameters in the same order as the MySQL text. Both bodies answer any input with
// an empty message and 0 in Invalid.
const QString ProceduraSQLServer = uR"(CREATE PROCEDURE usp_ValidareCodIntern
(
@IDUnicOferta VARCHAR(20),
@CodUnicComanda INTEGER,
@TabelOferte VARCHAR(11),
@CodIntern %1,
@CodIntern2 %1,
@Dealer %2,
@MesajRaspuns %3 OUTPUT,
@Invalid INTEGER OUTPUT
)
AS
  SELECT @MesajRaspuns = '';
  SELECT @Invalid = 0;
RETURN 1)"_s;
} // namespace

bool TDateLoc::SeFolosescProceduriStocate() const {
    // Without loaded settings the answer is no, so a call before CitesteSetarile may skip the
    // procedure.
    return ucDL.Kind() == svSQLServer && FNVEng->SetariNV() && FNVEng->SetariNV()->SetariSQL_ProceduriStocate;
}

void TDateLoc::CreateProcedureUSP_ValidareCodIntern(TSqlConnection& sqlc) {
    if (ucDL.Kind() == svSQLite || (sqlc.Kind() != svMySQL && sqlc.Kind() != svSQLServer)) return;
    const auto text = [&](int marime) { return Coloana::Text(marime).SQL(sqlc.ProviderName()); };
    // The three types are put in together: 70 characters for both internal codes, which share %1,
    // 30 for the dealer and 200 for the message.
    sqlc.Execute((sqlc.Kind() == svMySQL ? ProceduraMySQL : ProceduraSQLServer).arg(text(70), text(30), text(200)));
}

void TDateLoc::InitializeazaProcUSP_ValidareCodIntern() {
    if (!SeFolosescProceduriStocate()) return;
    if (!ProceduraExistaSQL(ucDL, NumeProcedura)) CreateProcedureUSP_ValidareCodIntern(ucDL);
    // A repeated call ends here. Preparing comes last because the procedure must exist on the
    // server by then.
    if (uspUSP_ValidareCodIntern.Prepared()) return;
    uspUSP_ValidareCodIntern.SetStoredProcName(NumeProcedura);
    uspUSP_ValidareCodIntern.Prepare();
}
