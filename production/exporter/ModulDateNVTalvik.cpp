// Connects an engine to its production database, creates the tables that are missing and upgrades the older ones.
#include "production/exporter/ModulDateNVTalvik.h"

#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/VersiuneProgram.h"
#include "platform/sql/SqlConnection.h"
#include "platform/sql/SqlQuery.h"
#include "platform/sql/SqlTable.h"
#include "production/exporter/TabeleNVTalvik.h"

namespace {
// Constructing the object connects it: Conectare_NVTalvik locates the database, fills in the table
// names, compares versions, creates what is missing from the definitions in TabeleNVTalvik and
// lets ActualizeazaTabelele reshape older tables. FswBazaTalvikExista holds the outcome, and
// queries such as OfertaExista return early while it is false. Tables are fixed or exist once per
// year or week, with names worked out from a date that mostly comes from the server's clock.
// Existence is looked up in a remembered list, so code that creates a table must call
// TableExistsReset afterwards.
constexpr int VersiuneSchema = 17001089; // major * 1000000 + minor * 1000 + release, in NV_Ver
constexpr int VersiuneMajora = 17;
constexpr int NivelSchema = 17015; // in the design database's settings
constexpr int PrimaVersiuneActualizabila = 4002019;
constexpr int AniCautatiInUrma = 11, SaptamaniCautateInUrma = 11;

const QString PostgreSQL = u"PostgreSQL"_s;
} // namespace

TDateNVTalvik::TDateNVTalvik(IGazdaDateNVTalvik& gazda, std::function<void()> fataCD_AscundeMesajDacaSePoate)
    : FGazda(gazda), FucDL(gazda.DateLocale()), FTipServer(FucDL.ProviderName()),
      FTabele(
          FucDL,
          [this](TStringList& lista) {
              // Reads FLoc when it is called, since Conectare_NVTalvik fills it only in the
              // constructor's body. On PostgreSQL the tables are listed by schema, on the other
              // servers by database.
              ListaTabeleSQL(FucDL, FTipServer == PostgreSQL ? u"nvtalvik"_s : FLoc.BazaDeDate, FLoc.Prefix, lista);
          },
          [this] { return DataDePeServer(); }),
      FFataCD_AscundeMesajDacaSePoate(std::move(fataCD_AscundeMesajDacaSePoate)) {
    Conectare_NVTalvik();
}

TDateNVTalvik::~TDateNVTalvik() {
    // The settings exist only if the connection ran to its end; each early return in
    // Conectare_NVTalvik leaves them null.
    if (!FSetariNVTalvik) return;
    try {
        FSetariNVTalvik->SalveazaSetari();
    } catch (const Exception& e) {
        // An exception that left the destructor would end the program, so a failed save is only
        // reported.
        FGazda.ShowMessage(e.Message());
    }
}

void TDateNVTalvik::Conectare_NVTalvik() {
    FLoc = LocDateTalvik(FTipServer, FucDL.Database());
    if (!FLoc.Cunoscut()) return;
    FswBazaTalvikExista = FTipServer == PostgreSQL ? SchemaExistaSQL(FucDL, FLoc.BazaDeDate, u"nvtalvik"_s)
                                                   : BazaDeDateExistaSQL(FucDL, FLoc.BazaDeDate);
    CompleteazaNumeTabeleTalvik(FTblNames, FLoc.Prefix);
    FNrMaxPosturi = FGazda.SetariDateLoc().ReadValInt(u"NVTalvik"_s, u"NVTalvik_NrMAX_Posturi"_s, 20);
    if (!FswBazaTalvikExista) return; // the database itself is made outside the system

    const auto ascundeMesaj = [this] {
        if (FFataCD_AscundeMesajDacaSePoate) FFataCD_AscundeMesajDacaSePoate();
    };
    if (TableExists(FTblNames.NV_Ver) && !TableExists(FTblNames.Posturi)) {
        // A creation that was cut short looks so too: what is missing is made below, for the next connection.
        FswBazaTalvikExista = false;
        FGazda.ShowMessage(FormateazaMesaj(FGazda.RS().rsBazaDateNVTalvikInvalida, {FLoc.BazaDeDate}));
    }
    ascundeMesaj();
    // An older major version turns the engine off for this connection but doesn't stop here: the
    // upgrade below still runs and records the new version, which the next connection accepts.
    // Without NV_Ver the database counts as new and stays usable at once.
    if (!VersiuneTalvikCompatibila()) FswBazaTalvikExista = false;
    // A newer program knows tables that this one would make in their old shape.
    if (TableExists(FTblNames.NV_Ver) && CitesteVersiune() / 1000000 > VersiuneMajora) return;

    FGazda.RaporteazaProgres(u"......"_s);
    const TDateTime data = DataDePeServer();
    if (FGazda.MySQLEngineChanged()) {
        // Refreshes the list first, so that the change of storage engine reaches the tables that
        // exist now.
        TableExists(FTblNames.NV_Ver, true);
        FGazda.ActualizeazaMySQLTableEngine(FTabele.Nume().ToQStringList());
    }
    for (const TTabelNVTalvik& t : TabeleNVTalvik())
        if (t.Perioada == TTabelNVTalvik::Fix)
            CreeazaDacaLipseste(t, FTblNames.*t.Nume, t.Nume == &TNVTalvikTableNames::Utilizatori);
    SeteazaNumeTabele_An(data);
    SeteazaNumeTabele_Saptamana(data);
    TableExistsReset();
    ActualizeazaTabelele();

    FutSetariNVTalvik = std::make_unique<TSqlTable>();
    FutSetariNVTalvik->SetConnection(&FucDL);
    FutSetariNVTalvik->SetTableName(FTblNames.SetariNVTalvik);
    FSetariNVTalvik =
        std::make_unique<TSetariDateCDS>(*FutSetariNVTalvik, [this](const QString& text) { FGazda.ShowMessage(text); });
    ascundeMesaj();
}

int TDateNVTalvik::CitesteVersiune() {
    TSqlQuery uq(&FucDL);
    uq.Open(u"SELECT Ver FROM "_s + FTblNames.NV_Ver);
    // NV_Ver must exist. An empty one gives 0, which is older than any version and so leads to the
    // upgrade.
    return uq.IsEmpty() ? 0 : uq.Fields(0).AsInteger();
}

bool TDateNVTalvik::VersiuneTalvikCompatibila() {
    if (!TableExists(FTblNames.NV_Ver)) return true;
    // Takes the number apart: 17001089 gives 17, 1 and 89. Only the major part decides
    // compatibility, and only a newer one brings a message; an older one just returns false.
    const int ver = CitesteVersiune(), major = ver / 1000000, minor = ver % 1000000 / 1000, release = ver % 1000;
    if (major > VersiuneMajora)
        FGazda.ShowMessageActualizare(FormateazaMesaj(
            FGazda.RS().rsVersiuneXMaiVecheDecatXPeServer,
            {VersiuneCompletaText(), VersiuneMajoraText(major, minor) + '.' + QString::number(release)}));
    return major == VersiuneMajora;
}

bool TDateNVTalvik::TableExists(const QString& nume, bool listaProaspata) {
    return listaProaspata ? FTabele.Exista(nume, true) : FTabele.ExistaIntreTimp(nume);
}

TDateTime TDateNVTalvik::DataDePeServer() { return DataOraDePeServer(FucDL, FLoc.SQL_NOW); }

// Gathers what the table definitions depend on besides the code: the number of posts and the
// questions with their answer lengths. Until the table of questions exists, the definitions are
// made without any.
TContextTabele TDateNVTalvik::Context() {
    TContextTabele context{FNrMaxPosturi, {}};
    if (!TableExists(FTblNames.IntrebariFormular)) return context;
    TSqlQuery uq(&FucDL);
    uq.SetSQLText(u"SELECT Numar, Lungime FROM %1 WHERE Numar>=0"_s.arg(FTblNames.IntrebariFormular));
    for (uq.Open(); !uq.Eof(); uq.Next())
        context.Intrebari.push_back({uq.Fields(0).AsInteger(), uq.Fields(1).AsInteger()});
    return context;
}

// Makes the table under the given name if it isn't there. Some definitions bring a statement for a
// first row, with a placeholder that receives the table's name. The list of tables is reset last,
// so that the next check sees the new one.
void TDateNVTalvik::CreeazaDacaLipseste(const TTabelNVTalvik& tabel, const QString& nume, bool listaProaspata) {
    if (TableExists(nume, listaProaspata)) return;
    CreeazaTabel(tabel.Definitie(Context()), FucDL, nume, FGazda.MySQLDefaultEngine());
    if (tabel.PrimulRand) FucDL.Execute(QString::fromLatin1(tabel.PrimulRand).arg(nume));
    TableExistsReset();
}

// Stores no names: they are computed from the date wherever needed. Its effect is to create the
// tables missing for that year, so calling it for an old date makes tables for that old year.
void TDateNVTalvik::SeteazaNumeTabele_An(TDateTime data) {
    for (const TTabelNVTalvik& t : TabeleNVTalvik())
        if (t.Perioada == TTabelNVTalvik::An) CreeazaDacaLipseste(t, NumeTabelAn(FTblNames.*t.Nume, data), false);
}

void TDateNVTalvik::SeteazaNumeTabele_Saptamana(TDateTime data) {
    // A new week begins on Monday: another program may have made its tables a moment ago.
    bool proaspata = TDateTime::Now().ToQDateTime().date().dayOfWeek() == Qt::Monday;
    for (const TTabelNVTalvik& t : TabeleNVTalvik())
        if (t.Perioada == TTabelNVTalvik::Saptamana) {
            CreeazaDacaLipseste(t, NumeTabelSaptamana(FTblNames.*t.Nume, data), proaspata);
            // One fresh reading of the list is enough for all week tables of this call.
            proaspata = false;
        }
}

QString TDateNVTalvik::NumeTabelFerestreAn(int an) const { return FTblNames.ferestre + '_' + QString::number(an); }
QString TDateNVTalvik::NumeTabelProfileAn(int an) const { return FTblNames.profile + '_' + QString::number(an); }

// Brings the tables to the current shape unless three checks agree that nothing is due: the level
// in the design database's settings, the major version in NV_Ver, and the columns for posts and
// questions. The first two live in different databases, so either can lag behind the other.
void TDateNVTalvik::ActualizeazaTabelele() {
    const int ver = CitesteVersiune();
    TSetariDateCDS& setari = FGazda.SetariDateLoc();
    const QString categorie = u"ServerTalvikDBVer"_s, denumire = u"Value"_s;
    const int nivel = setari.ReadValInt(categorie, denumire);
    if (nivel >= NivelSchema && ver / 1000000 >= VersiuneMajora && AreColoanelePosturilor()) return;
    // Stops for versions from 2 up to 4002018. The values 0, for no recorded version, and 1 pass
    // on to the upgrade.
    if (ver > 1 && ver < PrimaVersiuneActualizabila) {
        FGazda.ShowMessage(
            u"Baza de date TALVIK de pe server este mai veche de 4.2.19 si trebuie modificata manual!"_s);
        FGazda.InchideFortat();
        return;
    }
    FGazda.RaporteazaProgres(FGazda.RS().rsSeActualizeazaDateleNVTalvik);
    // The level is set to 0 and saved before any table changes, and raised again only at the end.
    // After an interruption the next connection reads 0 and goes through all tables again.
    if (nivel >= NivelSchema) { // an upgrade that is cut short begins anew
        setari.WriteValInt(categorie, denumire, 0);
        setari.SalveazaSetari();
    }
    for (const auto nume : OrdineActualizare()) ActualizeazaTabelSiCeleVechi(TabelNVTalvik(nume));
    FGazda.RaporteazaProgres(u"..."_s);

    // What a later release has recorded stays.
    if (ver < VersiuneSchema && FucDL.Execute(u"UPDATE %1 SET Ver=%2"_s.arg(FTblNames.NV_Ver).arg(VersiuneSchema)) == 0)
        FucDL.Execute(u"INSERT INTO %1 (Ver) VALUES (%2)"_s.arg(FTblNames.NV_Ver).arg(VersiuneSchema));
    // Uses the level read before it was reset, so a higher one left by a newer program is put back
    // instead of lowered.
    setari.WriteValInt(categorie, denumire, std::max(nivel, NivelSchema));
    setari.SalveazaSetari();
    if (FFataCD_AscundeMesajDacaSePoate) FFataCD_AscundeMesajDacaSePoate();
}

// Posts and questions that the plant has added since the last upgrade need their columns, and longer answers wider ones:
// without them a post stores no read.
bool TDateNVTalvik::AreColoanelePosturilor() {
    TSqlQuery sonda(&FucDL);
    // The condition 1=0 brings the columns without any rows. This year's ferestre table stands for
    // the others, which aren't examined.
    sonda.Open(u"SELECT * FROM %1 WHERE 1=0"_s.arg(NumeTabelAn(FTblNames.ferestre, DataDePeServer())));
    const TContextTabele context = Context();
    return FldPostInex(sonda, {}).isEmpty() &&
           std::all_of(context.Intrebari.begin(), context.Intrebari.end(), [&](const auto& q) {
               if (q.Lungime <= 0) return true; // has no column
               const TField* raspuns = sonda.FindField(u"Raspuns%1"_s.arg(q.Numar));
               // A blob column has room for any length. Otherwise a question that now allows 100
               // characters over a column of 50 makes the result false and starts the upgrade.
               return raspuns && (raspuns->IsBlob() || raspuns->Size() >= q.Lungime);
           });
}

// Upgrades one kind of table. A fixed one has a single table, and others are done for the current
// year or week; where the definition says SiCeleVechi, the older ones follow, from newest to
// oldest.
void TDateNVTalvik::ActualizeazaTabelSiCeleVechi(const TTabelNVTalvik& tabel) {
    const auto actualizeaza = [&](const QString& nume) {
        const QString progres = FGazda.RS().rsSeActualizeazaDateleNVTalvik + u"  "_s + nume;
        FGazda.RaporteazaProgres(progres);
        // The definition is requested anew for each table, so it takes in the posts and questions
        // as they stand at that moment.
        ActualizeazaTabel(tabel.Definitie(Context()), FucDL, nume,
                          [&](const QString& pas) { FGazda.RaporteazaProgres(progres + '.' + pas); });
    };
    const QString& baza = FTblNames.*tabel.Nume;
    if (tabel.Perioada == TTabelNVTalvik::Fix) return actualizeaza(baza);

    const bool an = tabel.Perioada == TTabelNVTalvik::An;
    const auto nume = [&](TDateTime data) { return an ? NumeTabelAn(baza, data) : NumeTabelSaptamana(baza, data); };
    TDateTime data = DataDePeServer();
    for (bool gasit = true; gasit;) {
        // Each year that still has a table gets the others of that year too.
        an ? SeteazaNumeTabele_An(data) : SeteazaNumeTabele_Saptamana(data);
        actualizeaza(nume(data));
        if (tabel.Actualizare != TTabelNVTalvik::SiCeleVechi) return;
        gasit = false;
        // The date keeps moving back from the last table found, and each find starts the count
        // again. With tables for 2024 and 2022, 2023 is passed over, 2022 is upgraded, and the
        // search goes on for up to 11 years before 2022.
        for (int i = 0; i < (an ? AniCautatiInUrma : SaptamaniCautateInUrma) && !gasit; ++i) {
            data = an ? data.AddMonths(-12) : data - 7;
            gasit = TableExists(nume(data));
        }
    }
}

bool TDateNVTalvik::OfertaExista(const QString& idUnicOferta) {
    if (!FucDL.Connected() || !FswBazaTalvikExista) return false;
    TSqlQuery uq(&FucDL);
    uq.Open(u"SELECT IDUnicOferta FROM "_s + FTblNames.IDUnicOferta + u" WHERE IDUnicOferta=:pIDUnicOferta"_s,
            {u"pIDUnicOferta"_s, idUnicOferta});
    return !uq.IsEmpty();
}

// Collects the bar codes that match a condition in this year's and last year's profile tables. The
// filter is SQL text that lands in the statement unchanged, so its values belong in parametri
// under the names it uses. It appears once for each table found, while the parameters are passed
// once.
QStringList TDateNVTalvik::CompleteazaCoduriBareCuFiltru(const QString& filtru, const QVariantList& parametri) {
    QStringList coduri;
    if (!FswBazaTalvikExista) return coduri;
    const TDateTime data = DataDePeServer();
    QStringList selecturi;
    for (const TDateTime an : {data, data.AddMonths(-12)}) // a new year begins without tables
        if (const QString tabel = NumeTabelAn(FTblNames.profile, an); TableExists(tabel))
            selecturi << u"SELECT CodBare FROM "_s + tabel + u" WHERE "_s + filtru;
    if (selecturi.isEmpty()) return coduri;
    TSqlQuery uq(&FucDL);
    // UNION ALL keeps repeated codes, so a code present in several rows or in both years comes
    // back as often as it occurs.
    for (uq.Open(selecturi.join(u" UNION ALL "_s), parametri); !uq.Eof(); uq.Next()) coduri << uq.Fields(0).AsString();
    return coduri;
}

// Lists, separated by commas, the post columns that the data set lacks; an empty result means that
// all are there. With 3 posts and only Post1 and Post2 present it returns Post3. The suffix is
// added after the number.
QString TDateNVTalvik::FldPostInex(const TDataSet& ds, const QString& sufix) const {
    QStringList lipsa;
    for (int i = 1; i <= FNrMaxPosturi; ++i)
        if (const QString nume = u"Post%1"_s.arg(i) + sufix; !ds.FindField(nume)) lipsa << nume;
    return lipsa.join(',');
}
