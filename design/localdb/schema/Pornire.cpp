// The steps of the local database's start-up, in their order, and the order in which its tables are created.
#include "design/localdb/schema/Pornire.h"

#include "containers/FisierPartajat.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/schema/Actualizare.h"
#include "design/localdb/schema/Perioade.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/localtables/TabeleLocale.h"
#include "platform/base/Cai.h"
#include "platform/base/LacatFisier.h"
#include "platform/base/NVLog.h"
#include "platform/base/TextRules.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QLockFile>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QThread>

namespace {
// Ruleaza names the tables for the server's date, then PregatesteTabelele brings the database up
// to date, and the lists of the engine are rebuilt last. While tables are changed, TRandLaPornire
// keeps other programs out. Older databases are converted first, missing tables are then created
// and filled from old files, the structure is upgraded, and only then are settings and extra
// fields read. The steps share the state of TDateLoc: its connection, its table names and its list
// of known tables, which has to be reset when tables change behind it. Markers such as
// TransformareOK, CurrentENGINE and the table CodUnicOferta are written after the work they stand
// for, so an interrupted start repeats it.
const QString TabelSetari = u"SetariDateLoc"_s, TabelVersiune = u"NV_Ver"_s, OferteTemp = u"Oferte_Temp"_s;
// A database without it is new, or from the time when most tables were files.
const QString TabelCoduriOferte = u"CodUnicOferta"_s;

// A new settings table says that its database needs no conversions.
const QString RanduriInitiale =
    u"INSERT INTO SetariDateLoc (Categorie, Denumire, ValBool, ValStr) VALUES "
    u"('Unicode', 'TransformareOK', 'X', NULL), ('MySQL', 'DefaultENGINE', NULL, 'InnoDB'), ('MySQL', 'CurrentENGINE', NULL, 'InnoDB')"_s;

// Returns what a column of an older server database becomes; nothing when it stays as it is.
std::optional<TCampDeAdaugatSQL> ColoanaUnicode(const QString& tabel, const TSqlColumn& coloana) {
    // The order of the tests matters: exclusions come first, then columns with a fixed new length,
    // then the general rule.
    const QString& nume = coloana.Name;
    const auto este = [&](const QString& una, const QString& alta) {
        return SameName(nume, una) || SameName(nume, alta);
    };
    if (CampExclusDeLaUnicode(nume)) return {};
    if (tabel.startsWith(u"Miscari"_s, Qt::CaseInsensitive) && este(u"Tip"_s, u"ID"_s)) return {};
    if (SameName(tabel, u"Clienti"_s) && este(u"CodClient"_s, u"Nume1"_s))
        return CampDeAdaugatSQL(nume, ftWideString, true, SameName(nume, u"Nume1"_s) ? 100 : 20, true, true);
    // The underscore keeps "Oferte2_2024" out, while "Oferte_2024" and "Oferte_Temp" get 70
    // characters in both columns.
    if (tabel.startsWith(u"Oferte_"_s, Qt::CaseInsensitive) && este(u"CreatDe"_s, u"InregistratDe"_s))
        return CampDeAdaugatSQL(nume, ftWideString, true, 70, true);
    // Numbers, dates, memos and texts of a single character stay as they are. Other texts keep
    // their length: 50 characters remain 50.
    if (KindOf(coloana.DataType) != ckText || IsMemoType(coloana.DataType) || coloana.Size < 2) return {};
    return CampDeAdaugatSQL(nume, ftWideString, true, coloana.Size);
}

// Programs that start together create and upgrade the tables one after the other: later ones find the work done. Who does
// not get his turn goes on without it. SQL Server's programs do not wait.
class TRandLaPornire {
public:
    // Whether the turn was obtained is not recorded, so the work under it must also bear another
    // program doing the same. CreateTable does, by accepting a table that has just appeared.
    TRandLaPornire(TSqlConnection& con, const std::function<bool()>& renunta)
        : FCon(con), FLacat(CalePeDisc(con.Database()) + u".start.lock"_s) {
        // The wait lasts at most 300,000 ms, which is five minutes.
        constexpr int Rabdare = 300'000, Pauza = 20; // ms
        for (const QDeadlineTimer sfarsit(Rabdare); !sfarsit.hasExpired() && !renunta(); QThread::msleep(Pauza)) {
            // The server is asked with functions that answer at once, so that renunta is looked at
            // between attempts. For a file, an error other than "locked by another", such as a
            // folder without write access, ends the wait, since waiting would not cure it.
            if (FCon.Kind() == svSQLite ? IncuieFisier(FLacat, Pauza) || FLacat.error() != QLockFile::LockFailedError
                                        : PeServer(u"GET_LOCK(%1, 0)"_s, u"pg_try_advisory_lock(%1)"_s))
                return;
        }
    }
    ~TRandLaPornire() {
        try {
            // The answer is ignored, as the turn may never have been obtained. The lock file needs
            // no step here: QLockFile lets go of it in its own destructor, which runs afterwards.
            if (FCon.Connected()) PeServer(u"RELEASE_LOCK(%1)"_s, u"pg_advisory_unlock(%1)"_s);
        } catch (...) { // the server takes it back with the connection
        }
    }
    TRandLaPornire(const TRandLaPornire&) = delete;
    TRandLaPornire& operator=(const TRandLaPornire&) = delete;

private:
    // A lock of MySQL is the whole server's, one of PostgreSQL the database's.
    bool PeServer(const QString& mySQL, const QString& postgreSQL) {
        // Other kinds of database count as having got the turn, so SQL Server leaves the loop at
        // the first attempt.
        if (FCon.Kind() != svMySQL && FCon.Kind() != svPostgreSQL) return true;
        TSqlQuery raspuns(&FCon);
        // CASE makes one number of MySQL's integer and PostgreSQL's boolean, and turns a NULL from
        // a failed GET_LOCK into 0. SHA1 gives 40 characters whatever the database is called, so
        // the MySQL name has 12 + 40 = 52, below that server's limit of 64. Taking and releasing
        // must use the same key.
        raspuns.Open(u"SELECT CASE WHEN %1 THEN 1 ELSE 0 END"_s.arg(
            FCon.Kind() == svMySQL ? mySQL.arg(u"CONCAT('nilvo_start_', SHA1(DATABASE()))"_s)
                                   : postgreSQL.arg(u"7017043"_s)));
        return raspuns.Fields(0).AsInteger() == 1;
    }

    TSqlConnection& FCon;
    QLockFile FLacat;
};
} // namespace

// Both members are references into the given TDateLoc, which must outlive this object.
TPornireDateLoc::TPornireDateLoc(TDateLoc& dateLoc) : FDateLoc(dateLoc), FCon(dateLoc.ucDL) {}

bool TPornireDateLoc::VersiuneaEsteAcceptata() {
    if (!FDateLoc.TableExists(TabelVersiune)) return true;
    const int stocata = VersiuneaBazeiDeDate(FCon);
    if (stocata == 0) return true; // its first start has not ended
    const TKSVersion versiune = VersiuneDinIntreg(stocata);
    // Only the major number decides. With a program of major 7, a database of 8 is refused with a
    // message, one of 6 is refused silently, and any 7.x is accepted.
    if (versiune.Major > VersiuneProgram().Major) {
        const QString aBazei =
            VersiuneMajoraText(versiune.Major, versiune.Minor) + u'.' + QString::number(versiune.Release);
        FDateLoc.FNVEng->ShowMessageActualizare(
            FormateazaMesaj(FDateLoc.FRS->rsVersiuneXMaiVecheDecatXPeServer, {VersiuneCompletaText(), aBazei}));
    }
    return versiune.Major == VersiuneProgram().Major;
}

bool TPornireDateLoc::EsteBazaDeProiectare() {
    // The answer is no only for a database that has the version table but no Clienti.
    // CreeazaTabeleleLipsa makes Clienti before the version table, so an interrupted first start
    // is still recognised.
    return !FDateLoc.TableExists(TabelVersiune) || FDateLoc.TableExists(u"Clienti"_s);
}

void TPornireDateLoc::Ruleaza() {
    AscundeMesajul();
    // The server's date makes workstations with different clocks use the same yearly and monthly
    // tables.
    FAzi = FDateLoc.DataDePeServer();
    // Must come before the query on the actions table below and before the tables are created, as
    // both use these names.
    FDateLoc.NumesteTabeleleDatate(FAzi);
    FDateLoc.FSetariDateLoc.reset();
    FDateLoc.CloseAll();
    FDateLoc.EmptyFileNameToAll();
    FDateLoc.uqActiuni.SetSQLText(u"SELECT * FROM "_s + FDateLoc.FsNumeTabelActiuni);

    PregatesteTabelele();
    // From here on the turn has been given back: the rest works on tables that already exist.
    FDateLoc.CompleteazaListeCampuriComenzi();
    FDateLoc.SeteazaSQLQueryComenzi(FDateLoc.uqComenzi2, {});
    RefaceListele();
}

void TPornireDateLoc::PregatesteTabelele() {
    // Messages come when others no longer wait for this program: nobody may be there to read them.
    TNVEngine& engine = *FDateLoc.FNVEng;
    // Declared before the guard that refers to it, so it still exists when the guard shows the
    // texts.
    QStringList mesaje;
    // Declared before the turn and therefore destroyed after it: other programs may go on before
    // the first message appears. It also runs when a step throws, so collected messages are not
    // lost.
    const auto arata = qScopeGuard(
        [&, gazda = std::exchange(engine.ExternalShowMessage, [&](const QString& text) { mesaje << text; })] {
            // The former receiver is put back first; otherwise ShowMessage would hand the texts to
            // the list again.
            engine.ExternalShowMessage = gazda;
            for (const QString& text : std::as_const(mesaje)) engine.ShowMessage(text);
        });
    // A service that is stopping or an engine that is closing gives up the wait.
    const TRandLaPornire rand(
        FCon, [&engine] { return engine.GetServiceTerminatedOrFalse() || engine.swNVEngineSeInchide(); });
    // Another program may have created tables during the wait, so what was known before it no
    // longer counts.
    FDateLoc.TableExistsReset();

    // Must precede the creation of missing tables: once an empty "StocProfile01" existed, the old
    // "StocProfile" would no longer be renamed.
    RedenumesteTabeleleVechi();
    // Must precede the conversion, which looks for the mark that these rows bring.
    CompleteazaSetarileNoi();
    ConvertesteLaUnicode();
    // Must precede the creation of tables, because CreateTable passes the engine chosen here.
    StabilesteMotorMySQL();
    RaporteazaProgres(u"......"_s);
    CreeazaTabeleleLipsa();
    // Comes after the old files have been taken over in the creation of the missing tables.
    if (FCon.Kind() == svSQLite) StergeFisiereleCDS();
    if (TActualizareDateLoc(FDateLoc, FAzi).ActualizeazaStructuraTabele()) AscundeMesajul();
    // What an earlier version left behind when a user took his new password.
    FCon.Execute(u"UPDATE UsersList SET NewPassword=NULL WHERE NewPassword=Password"_s);

    // Read after the upgrade, so that the settings come from the final structure. The stored
    // procedure and the extra fields below depend on them.
    CitesteSetarile();
    FDateLoc.InitializeazaProcUSP_ValidareCodIntern();
    PregatesteCampurileSup();
}

void TPornireDateLoc::AscundeMesajul() const {
    if (FDateLoc.FFataCD_AscundeMesajDacaSePoate) FDateLoc.FFataCD_AscundeMesajDacaSePoate();
}

bool TPornireDateLoc::AreRanduri(const QString& tabel) const {
    return FDateLoc.NumaraRanduriSQL(u"SELECT COUNT(*) FROM "_s + tabel) > 0;
}

// ---- Older databases -------------------------------------------------------------------------------------------------

// These tables had no number while there was only one of each.
void TPornireDateLoc::RedenumesteTabeleleVechi() {
    for (const QString& numerotat : {TDateLoc::NumeTabelStocProfile(1), TDateLoc::NumeTabelSetariOptiProfile(1)}) {
        // Cutting the two digits off "StocProfile01" gives the old name "StocProfile".
        const QString vechi = numerotat.chopped(2);
        // When both tables exist neither is touched, so the numbered one keeps its rows.
        if (!FDateLoc.TableExists(vechi) || FDateLoc.TableExists(numerotat)) continue;
        FDateLoc.RenameTable(vechi, numerotat);
        FDateLoc.TableExistsReset();
    }
}

// A first start that ended right after its first table must not look like an old database.
void TPornireDateLoc::CompleteazaSetarileNoi() {
    // Clienti is made after the settings, so its absence together with an empty settings table
    // shows the interrupted start. Without the rows the new database would be converted
    // needlessly, and on MySQL its further tables would be made with MyISAM.
    if (FDateLoc.TableExists(TabelSetari) && !FDateLoc.TableExists(u"Clienti"_s) && !AreRanduri(TabelSetari))
        FCon.Execute(RanduriInitiale);
}

void TPornireDateLoc::ConvertesteLaUnicode() {
    RaporteazaProgres(FDateLoc.FRS->rsSeActualizeazaDateleLocale);
    // A server database without a settings table is new, and its tables will be created in their
    // present form.
    if (FCon.Kind() == svSQLite || !FDateLoc.TableExists(TabelSetari)) return;
    const QVariant terminata = FDateLoc.CitesteDirectDin_SetariDateLoc(u"Unicode"_s, u"TransformareOK"_s, u"ValBool"_s);
    if (terminata.toString() == u"X"_s) return;

    const QStringList exceptate = {u"CampuriSupOfCom"_s, u"CodComandaUnic"_s, u"CodCicluProd"_s, TabelCoduriOferte};
    for (const QString& tabel : TDateLoc::NumeleTabelelor(FCon))
        if (!exceptate.contains(tabel, Qt::CaseInsensitive)) ConvertesteTabelulLaUnicode(tabel);

    using namespace Coloana;
    // ColoanaUnicode proposes only texts with a length and passes over memos; these columns get
    // their large types here.
    const struct {
        QString Tabel, Coloane;
        TTipColoana Tip;
    } lungi[] = {
        {u"UsersList"_s, u"Password, Rights"_s, Blob(10485760)},
        {u"Comenzi"_s, u"DocumenteListate"_s, Memo(10485760)},
        {u"SetariMasini"_s, u"Grupe, NVTalvik_GrupeAcc"_s, Memo(1000)},
        {u"SetariMasini"_s,
         u"LocSalvareCNC, LocSalvareCNC_Sudura, CentruP_LocSalvareCNC, CentruP_LocSalvareCNC2, "
         u"CentruPFero_LocSalvareCNC, NVTalvik_Documente"_s,
         Memo(4000)},
        {u"Logo"_s, u"Subsol, Subsol2"_s, Memo(4000)},
    };
    for (const auto& [tabel, coloane, tip] : lungi) {
        TPasActualizare schimba = Pas::Schimba(coloane, tip);
        schimba.Fortat = true; // the type may stay while its character set changes
        if (FDateLoc.TableExists(tabel)) ActualizeazaTabel({.Pasi = {schimba}}, FCon, tabel);
    }
    // Written only when all tables are through, so a conversion that breaks off starts again next
    // time.
    ScrieSetareaDirect(FCon, u"Unicode"_s, u"TransformareOK"_s, u"ValBool"_s, u"X"_s);
}

// A column that the server will not change stays as it is, with a line in the log.
void TPornireDateLoc::ConvertesteTabelulLaUnicode(const QString& tabel) {
    RaporteazaProgres(u"%1 (change to Unicode: %2)"_s.arg(FDateLoc.FRS->rsSeActualizeazaDateleLocale, tabel));
    for (const TSqlColumn& coloana : FCon.GetColumns(tabel)) {
        // An empty result means that the column needs no change.
        const std::optional<TCampDeAdaugatSQL> noua = ColoanaUnicode(tabel, coloana);
        try {
            if (noua) ModifyFieldOnlyToSQL(nullptr, FCon, tabel, *noua, {}, true);
        } catch (const EDatabaseError& e) {
            // After a lost connection the remaining columns would fail as well, and the start must
            // not go on as if each of them had been refused.
            if (EsteConexiunePierduta(e)) throw;
            // The mark is still set at the end, so a refused column is not tried again at the next
            // start.
            TNVLog::ScrieInLog(u"%1.%2 is not converted to Unicode: %3"_s.arg(tabel, coloana.Name, e.Message()));
        }
    }
}

void TPornireDateLoc::StabilesteMotorMySQL() {
    // The value for older databases whose settings name no engine. A database without a settings
    // table gets InnoDB below, in agreement with RanduriInitiale.
    FDateLoc.FMySQLDefaultEngine = u"MyISAM"_s;
    FDateLoc.FMySQLEngineChanged = false;
    if (FCon.Kind() != svMySQL) return;
    RaporteazaProgres(FDateLoc.FRS->rsSeActualizeazaDateleLocale);
    if (!FDateLoc.TableExists(TabelSetari)) {
        FDateLoc.FMySQLDefaultEngine = u"InnoDB"_s;
        return;
    }
    const QString categorie = u"MySQL"_s, cheieActual = u"CurrentENGINE"_s, coloana = u"ValStr"_s;
    const QString dorit = FDateLoc.CitesteDirectDin_SetariDateLoc(categorie, u"DefaultENGINE"_s, coloana).toString();
    if (dorit.isEmpty()) return;
    // The name comes from a table and goes into the text of statements, so it is checked before it
    // is kept.
    VerificaNumeSQL(dorit);
    FDateLoc.FMySQLDefaultEngine = dorit;
    // With 'InnoDB' wanted and nothing recorded as current, all tables are altered and 'InnoDB' is
    // recorded; the next start finds both equal and stops here.
    if (FDateLoc.CitesteDirectDin_SetariDateLoc(categorie, cheieActual, coloana).toString() == dorit) return;
    FDateLoc.FMySQLEngineChanged = true;
    FDateLoc.ActualizeazaMySQLTableEngine(TDateLoc::NumeleTabelelor(FCon));
    // Recorded after the last table, so that an interrupted change is taken up again.
    ScrieSetareaDirect(FCon, categorie, cheieActual, coloana, dorit);
}

// ---- The missing tables ----------------------------------------------------------------------------------------------

void TPornireDateLoc::CreeazaTabeleleLipsa() {
    using namespace TabelLocal;
    const auto creeaza = [this](std::initializer_list<std::pair<const TDefinitieTabel&, QString>> tabele) {
        for (const auto& [definitie, nume] : tabele) FDateLoc.CreeazaDacaLipseste(definitie, nume);
    };
    // The settings table comes first: a database that has other tables but not this one would be
    // taken for new by the conversion and the choice of engine.
    if (!FDateLoc.TableExists(TabelSetari)) {
        FDateLoc.CreateTable(SetariDateLoc(), TabelSetari, FCon);
        // CreateTable also succeeds when another program has just made the table, and that program
        // may have put the rows in already.
        if (!AreRanduri(TabelSetari)) FCon.Execute(RanduriInitiale);
    }
    creeaza({{SetariDateLoc(), u"SetariNVServer"_s}, {CampuriSupOfCom(), u"CampuriSupOfCom"_s}});
    // The table tested here is created only after the old files are taken over, so an interrupted
    // takeover is repeated at the next start.
    if (!FDateLoc.TableExists(TabelCoduriOferte)) PreiaFisiereleVechi();
    creeaza({{CodComandaUnic(), u"CodComandaUnic"_s},
             {CodCicluProd(), u"CodCicluProd"_s},
             {CodUnicOferta(), TabelCoduriOferte}});
    CreeazaTabeleleOfertelor();
    creeaza({
        {FerOptiAnterior(), FDateLoc.FsNumeTabelFerOptiAnterior},
        {Clienti(), u"Clienti"_s},
        {StocProfile(), TDateLoc::NumeTabelStocProfile(1)},
        {SetariOptiProfile(), TDateLoc::NumeTabelSetariOptiProfile(1)},
    });
    CreeazaSetariMasini();
    creeaza({
        {SetariMasini(), u"SetariMasiniCuVar"_s},
        {SetariMasini_Variante(), u"SetariMasini_Variante"_s},
        {CoduriExProfile(), u"CoduriExProfile"_s},
        {UsersList(), u"UsersList"_s},
        {UserSettings(), u"UserSettings"_s},
        {Variabile(), u"Variabile"_s},
        {Logo(), u"Logo"_s},
        {IntInc(), u"IntInc"_s},
        {Dealer(), u"Dealer"_s},
        {DepozitZonal(), u"DepozitZonal"_s},
        {CoduriCuCuloare(), u"CentruProductie"_s},
        {CoduriCuCuloare(), u"FurnizorTermopan"_s},
        {CoduriCuCuloare(), u"ListaDiverse1"_s},
        {CoduriFaraCuloare(), u"LabelType"_s},
        {CoduriFaraCuloare(), u"TipuriFerestre"_s},
        {GrupeSertarRest(), u"GrupeSertarRest"_s},
    });
    CreeazaResturiOpti();
    // The version table stays near the end of the order. Its absence tells CreeazaResturiOpti and
    // VersiuneaEsteAcceptata that the first start has not finished.
    creeaza({
        {Miscari(), FDateLoc.FsNumeTabelMiscari},
        {Stoc(), u"Stoc"_s},
        {FisaMagazie(), u"FisaMagazie"_s},
        {SchimbCodGestiune(), u"SchimbCodGestiune"_s},
        {Optimizari(), FDateLoc.FsNumeTabelOptimizari},
        {Optimizari_Detalii(), u"Optimizari_Detalii"_s},
        {NV_Ver(), TabelVersiune},
        {Actiuni(), FDateLoc.FsNumeTabelActiuni},
    });
}

void TPornireDateLoc::CreeazaTabeleleOfertelor() {
    if (!FDateLoc.TableExists(FDateLoc.FsNumeTabelOferte))
        FDateLoc.CreateTableOferte(FDateLoc.FsNumeTabelOferte, FDateLoc.FsNumeTabelOferte2, FCon);

    constexpr double ZilePastrate = 10; // other workstations may be working on the temporary offers of a server
    // The empty second name means no documents table and no old rows for the temporary offers. In
    // an existing table SQLite loses all rows, while a server loses only those older than ten
    // days: on 15 March, those from before 5 March. Rows without a DataCreare stay there, since a
    // comparison with NULL is not true.
    if (!FDateLoc.TableExists(OferteTemp))
        FDateLoc.CreateTableOferte(OferteTemp, {}, FCon);
    else if (FCon.Kind() == svSQLite)
        FCon.Execute(u"DELETE FROM Oferte_Temp"_s);
    else
        FCon.Execute(u"DELETE FROM Oferte_Temp WHERE DataCreare < :limita"_s, {u"limita"_s, FAzi - ZilePastrate});

    FDateLoc.CreeazaDacaLipseste(TabelLocal::ConsumElement(), FDateLoc.FsNumeTabelConsumElement);
    FDateLoc.CreeazaDacaLipseste(TabelLocal::ConsumElement(), FDateLoc.FsNumeTabelConsumElementComplet);
    FDateLoc.CreeazaDacaLipseste(TabelLocal::Elemente(), FDateLoc.FsNumeTabelElemente);
    if (!FDateLoc.TableExists(u"Comenzi"_s)) FDateLoc.CreateTableComenzi(u"Comenzi"_s, FCon);
    // Made by its own method, not by the plain creation, because the documents table and the extra
    // fields belong to it.
    if (!FDateLoc.TableExists(FDateLoc.FsNumeTabelComenziEx))
        FDateLoc.CreateTableComenziEx(FDateLoc.FsNumeTabelComenziEx, FDateLoc.FsNumeTabelComenziEx2, FCon);
}

// Older MySQL databases call it "SetariCNCDeb". The copy gets its name only when it is complete.
void TPornireDateLoc::CreeazaSetariMasini() {
    const QString tabel = u"SetariMasini"_s;
    if (FDateLoc.TableExists(tabel)) return;
    // The old table is copied only within this database's own MySQL server; otherwise an empty
    // table is created from the definition.
    if (FCon.Kind() != svMySQL || FDateLoc.swSeExportaPeAltServer || !FDateLoc.TableExists(u"SetariCNCDeb"_s))
        return FDateLoc.CreateTable(TabelLocal::SetariMasini(), tabel, FCon);
    // CreateTable does this for other tables; the copy goes round it and must do it itself.
    FDateLoc.ScrieVersiuneActualaDacaEsteMaiMica();
    // A copy that broke off earlier may have left this table behind, and the next statement would
    // fail on it.
    FCon.Execute(u"DROP TABLE IF EXISTS SetariMasini_temp"_s);
    FCon.Execute(u"CREATE TABLE SetariMasini_temp LIKE SetariCNCDeb"_s);
    FCon.Execute(u"INSERT SetariMasini_temp SELECT * FROM SetariCNCDeb"_s);
    FDateLoc.RenameTable(u"SetariMasini_temp"_s, tabel);
    FDateLoc.TableExistsReset();
}

// A placeholder takes the first number, so that no remnant gets it. The second test completes an interrupted first start.
void TPornireDateLoc::CreeazaResturiOpti() {
    const QString tabel = u"ResturiOpti"_s;
    // Once the version table exists the placeholder is not added again, even if the table has
    // become empty.
    if (FDateLoc.TableExists(tabel) && FDateLoc.TableExists(TabelVersiune)) return;
    FDateLoc.CreeazaDacaLipseste(TabelLocal::ResturiOpti(), tabel);
    if (!AreRanduri(tabel)) FCon.Execute(u"INSERT INTO ResturiOpti (Cod) VALUES('0')"_s);
}

// ---- Tables that older versions kept as files ------------------------------------------------------------------------

void TPornireDateLoc::PreiaFisiereleVechi() {
    const auto areFisier = [this](const QString& tabel) {
        return StareFisier(CalePeDisc(FDateLoc.FVarNV->sDateLocalePath + tabel + u".cds"_s)).Exista();
    };
    const auto cuFisier = [&](QString (*numeTabel)(TDateTime), TPerioada pas, int lipsaLaRand) {
        return PerioadeInUrma(TDateTime::Now(), pas, lipsaLaRand,
                              [&](TDateTime data) { return areFisier(numeTabel(data)); });
    };
    // An empty table is what an interrupted start leaves, too.
    const auto umple = [this](const QString& tabel, const QString& documente, const QString& autonumar) {
        // Filling only an empty table keeps a repeated start from entering the rows twice.
        if (!AreRanduri(tabel)) FDateLoc.UmpleSQLDinCDS(tabel, documente, autonumar);
    };
    const auto preia = [&](const TDefinitieTabel& definitie, const QString& tabel, const QString& autonumar = {}) {
        if (!areFisier(tabel)) return;
        // Reached only when there is a file, so numbers and months without one get no table.
        FDateLoc.CreeazaDacaLipseste(definitie, tabel);
        umple(tabel, {}, autonumar);
    };

    // One missing year ends the walk, except the current one. In 2024, with files for 2023, 2022
    // and 2020, it finds 2023 and 2022 and stops at 2021.
    for (const TDateTime an : cuFisier(TDateLoc::NumeTabelOferte, PeAni, 1)) {
        const QString tabel = TDateLoc::NumeTabelOferte(an), documente = TDateLoc::NumeTabelOferte2(an);
        if (FDateLoc.TableExists(tabel))
            umple(tabel, documente, {});
        else
            FDateLoc.CreateTableOferte(tabel, documente, FCon); // which fills it
    }
    for (const TDateTime an : cuFisier(TDateLoc::NumeTabelComenziEx, PeAni, 1)) {
        const QString tabel = TDateLoc::NumeTabelComenziEx(an), documente = TDateLoc::NumeTabelComenziEx2(an);
        // This creation brings no rows, so the filling below follows in both cases, unlike with
        // the offers above.
        if (!FDateLoc.TableExists(tabel)) FDateLoc.CreateTableComenziEx(tabel, documente, FCon);
        umple(tabel, documente, {});
    }
    // Each number is tested by itself, from "01" to "10", so a gap does not hide the later ones.
    for (int numar = 1; numar <= 10; ++numar) {
        preia(TabelLocal::StocProfile(), TDateLoc::NumeTabelStocProfile(numar), u"ID"_s);
        preia(TabelLocal::SetariOptiProfile(), TDateLoc::NumeTabelSetariOptiProfile(numar));
    }
    // Eleven missing months in a row end the walk. In June 2024 a last file of July 2023 is still
    // found, as only ten months lie between; one of June 2023 is not.
    constexpr int LuniFaraFisier = 11;
    for (const TDateTime luna : cuFisier(TDateLoc::NumeTabelMiscari, PeLuni, LuniFaraFisier))
        preia(TabelLocal::Miscari(), TDateLoc::NumeTabelMiscari(luna));
    for (const TDateTime luna : cuFisier(TDateLoc::NumeTabelOptimizari, PeLuni, LuniFaraFisier))
        preia(TabelLocal::Optimizari(), TDateLoc::NumeTabelOptimizari(luna), u"NrOpti"_s);
}

// The file of a table is deleted by its conversion; one that is still there holds rows that the database lacks, and stays.
void TPornireDateLoc::StergeFisiereleCDS() const {
    // Keeps names such as "Oferte_2023.cds", "Oferte2_2023.cds" and "StocProfile01.cds". Other
    // .cds files, such as "Clienti.cds", are deleted whether or not their rows were taken over.
    static const QRegularExpression alUnuiTabel(
        uR"(^(Oferte|ComenziEx|Miscari|Optimizari|StocProfile|SetariOptiProfile)[_\d]+\.cds$)"_s,
        QRegularExpression::CaseInsensitiveOption);
    QDir folder(CalePeDisc(FDateLoc.FVarNV->sDateLocalePath));
    for (const QString& fisier : folder.entryList({u"*.cds"_s}, QDir::Files))
        if (!fisier.contains(alUnuiTabel)) folder.remove(fisier);
}

// ---- What the engine reads -------------------------------------------------------------------------------------------

void TPornireDateLoc::CitesteSetarile() {
    TNVEngine* engine = FDateLoc.FNVEng;
    // The message function captures the engine's pointer by value, because it is kept after this
    // method has returned.
    FDateLoc.FSetariDateLoc = std::make_unique<TSetariDateCDS>(
        FDateLoc.uqSetariDateLoc, [engine](const QString& text) { engine->ShowMessage(text); });
    // Only the database that the engine itself works with may set the engine's settings; another
    // TDateLoc leaves them alone.
    if (engine->SetariNV() && engine->DateLoc() == &FDateLoc) engine->SetariNV()->CitesteSetariDateLoc();
}

void TPornireDateLoc::PregatesteCampurileSup() {
    TSqlTable& definitii = FDateLoc.utCampuriSupOfCom;
    definitii.Close(); // the upgrade may have added columns
    // Needs the settings object made in CitesteSetarile. When the setting is on, the definitions
    // in the database stay as they are.
    if (!FDateLoc.FSetariDateLoc->ReadValBool(u"CampuriSup"_s, u"BlocheazaActualizeazaCampuriSupDinBDAtrium"_s))
        FDateLoc.ImportaCampuriSupOfertaDinCDS();
    // Follows the import, so that newly imported fields get their columns in this same start.
    FDateLoc.ActualizeazaToateTabeleleCuCampuriSupOfCom(true);
    // Closed and opened again so that the rows shown include what the steps above changed, in the
    // order of Ordine.
    definitii.Close();
    definitii.Open();
    definitii.SetIndexFieldNames(u"Ordine"_s);
}

void TPornireDateLoc::RefaceListele() {
    // The order is set before the lists below are built from uqLogo2 and uqIntInc, which read the
    // rows in it.
    for (TSqlQuery* dupaDenumire : {&FDateLoc.uqLogo, &FDateLoc.uqLogo2, &FDateLoc.uqIntInc})
        dupaDenumire->SetIndexFieldNames(u"Denumire"_s);
    FDateLoc.utSetariCNCDeb.SetIndexFieldNames(u"DenumireDoc"_s);
    FDateLoc.uqUsers.SetIndexFieldNames(u"UserName"_s);

    // The lists belong to the engine, not to this database: they are rebuilt from its queries, so
    // the tables must be complete by now.
    TStringLists& liste = *FDateLoc.FNVEng->StrLists();
    liste.RefaceListaLogo(FDateLoc.uqLogo2);
    liste.RefaceListaIntInc(FDateLoc.uqIntInc);
    liste.ListaCodDen_DepozitZonal.RefaceListaCodDen(FDateLoc.uqDepozitZonal);
    liste.ListaCodDen_CentruProductie.RefaceListaCodDen(FDateLoc.uqCentruProductie);
    liste.ListaCodDen_FurnizorTermopan.RefaceListaCodDen(FDateLoc.uqFurnizorTermopan);
    liste.ListaCodDen_ListaDiverse1.RefaceListaCodDen(FDateLoc.uqListaDiverse1);
    liste.ListaCodDen_LabelType.RefaceListaCodDen(FDateLoc.uqLabelType);
    liste.ListaCodDen_TipuriFerestre.RefaceListaCodDen(FDateLoc.uqTipuriFerestre);
    FDateLoc.RefaceListeCodDenCampuriSup();
    FDateLoc.CompleteazaCampuriInTraducere();
}
