// Makes the databases once for every server, and puts the rows back for every test.
#include "tests/production/ProbaProductie.h"

#include "KSComponents/DefinitieTabel.h"
#include "KSComponents/FunctiiCDS.h"
#include "KSComponents/TexteCifrate.h"
#include "containers/NVTrsStringsV2.h"
#include "containers/SetariDateCDS.h"
#include "platform/base/Formate.h"
#include "platform/sql/SqlQuery.h"
#include "platform/sql/SqlTable.h"
#include "production/exporter/ModulDateNVTalvik.h"
#include "production/exporter/TabeleNVTalvik.h"

#include <QBuffer>
#include <QDir>
#include <QFile>
#include <QImage>
#include <QRegularExpression>
#include <QtEndian>

namespace {

const QString MySQL = "MySQL", PostgreSQL = "PostgreSQL";

// The design database's tables, as far as production reads them: column and type, "100" a text of that length.
const std::pair<const char*, const char*> TabeleProiectare[] = {
    {"SetariDateLoc",
     "Categorie:100 Denumire:100 ValAnsiStr:100 ValStr:100 ValInt:int ValFloat:real ValBool:1 ValBlob:blob"},
    {"NV_Ver", "Ver:int"},
    {"UsersList", "UserName:20 Password:blob NewPassword:blob Dezactivat:1 FiltruObligOferte:500 R0:1 R1:1 R2:1 R10:1 "
                  "R12:1 R13:1 R26:1"},
    {"Clienti", "IDUnicClient:int Nume:100 TaraLivrare:50"},
    {"CampuriSupOfCom", "Nume:50 VizibilInOferte:1 VizibilInComenzi:1 VizibilInComenziEx:1 UtilizatoriVizualizare:500"},
    {"Oferte_{Y}", nullptr},
    {"Oferte_{Y-1}", nullptr},
    {"Oferte2_{Y}", "IDUnicOferta:20"},
    {"Oferte2_{Y-1}", "IDUnicOferta:20"},
    {"Optimizari_{Y}_{M}", "NrFisierCNC:int NrOpti:int Opti_NDR:blob Opti2_PDF:blob"},
};
const char ColoaneOferte[] =
    "IDUnicOferta:20 CodUnicOferta:int IDUnicClient:int NrOferta:int CreatIn:int NumeFisier:100 CreatDe:20 "
    "InregistratDe:20 TrimisDe:20 Nume:100 Obs:100 DataCreare:data DataInregistrare:data DataModificare:data "
    "DataLivrare:data DataMontaj:data ComandaFerma:20 DataComandaFerma:data AprobatTehnic:20 DataAprobatTehnic:data "
    "TrecutInProdDe:20 TrecutInProductie:20 DataTrecutInProd:data StradaLivrare:100 CodPostalLivrare:20 OrasLivrare:50 "
    "TaraLivrare:50 TotalSuprafata:real TotalFerestreUsi:int TotalRame:int CodIntern:50 CodIntern2:50 "
    "CodPunctOfertare:20 Dealer:50 DZ_Cod:20 CP_Cod:20 FT_Cod:20 Div1_Cod:20 Label_Cod:20 SerieProfile:50 Culoare:50 "
    "CuloareAplInt:50 CuloareAplExt:50 CuloareAplFlt:50 CuloarePlcExt:50 AreFormeNereg:1 AreFeronerieDeUsa:1 "
    "GrupeAccesorii:100 FurnizoriFeronerie:100 GrupeFeronerie:100 SeturiFeronerie:100 TipuriMontaj:100 "
    "TipuriFerestre:100 OptiuniSelectabile:100 DeschisDe:20 NrFisiereCNC:100 CoduriUniceComanda:100 "
    "CoduriCicluProd:100 NrDispLivrare:100 TotalPret:real Urgenta:20";

TDefinitieTabel DefinitieDinText(const QString& text) {
    TDefinitieTabel def;
    for (const QString& camp : text.split(' ', Qt::SkipEmptyParts)) {
        const QString tip = camp.section(':', 1);
        def.Coloane.push_back({camp.section(':', 0, 0), tip == "int"    ? Coloana::Intreg()
                                                        : tip == "real" ? Coloana::Real()
                                                        : tip == "data" ? Coloana::DataOra()
                                                        : tip == "blob" ? Coloana::Blob(10485760)
                                                                        : Coloana::Text(tip.toInt())});
    }
    return def;
}

QByteArray Imagine(const char* format) {
    QImage imagine(16, 12, QImage::Format_RGB32);
    imagine.fill(Qt::white);
    QBuffer buffer;
    imagine.save(&buffer, format);
    return buffer.data();
}

// A metafile of header and end alone.
QByteArray MetafisierGol() {
    constexpr quint32 header[] = {1,       88,  0, 0, 15, 11, 0, 0,    400, 300, 0x464D4520,
                                  0x10000, 108, 2, 1, 0,  0,  0, 1024, 768, 320, 240};
    constexpr quint32 sfarsit[] = {14, 20, 0, 16, 20};
    QByteArray bytes;
    const auto scrie = [&bytes](quint32 n) {
        n = qToLittleEndian(n);
        bytes.append(reinterpret_cast<const char*>(&n), sizeof n);
    };
    for (quint32 n : header) scrie(n);
    for (quint32 n : sfarsit) scrie(n);
    return bytes;
}

// "Cod_Mag,Cantitate;T60,2": the columns, then the rows.
QByteArray Tabel(const QString& text) {
    TKSClientDataSet tabel;
    QStringList randuri = text.split(';');
    const QStringList coloane = randuri.takeFirst().split(',');
    for (const QString& coloana : coloane)
        tabel.FieldDefs().Add(coloana, coloana == "Cantitate" ? ftFloat : ftWideString,
                              coloana == "Cantitate" ? 0 : 50);
    tabel.CreateDataSet();
    tabel.SetLogChanges(false);
    for (const QString& rand : randuri) {
        tabel.Append();
        for (int i = 0; i < coloane.size(); ++i) tabel.Fields(i).SetAsString(rand.section(',', i, i));
        tabel.Post();
    }
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    tabel.SaveToStream(buffer);
    return buffer.data();
}

// Cells "hash(…)", "parola(…)", "png()", "jpeg()", "emf()", "tabel(…)"; nothing for every other text.
std::optional<QVariant> ValoareCalculata(const QString& text) {
    static QHash<QString, QVariant> calculate; // passwords take their time
    static const QRegularExpression forma("^(hash|parola|png|jpeg|emf|tabel)\\((.*)\\)$");
    const QRegularExpressionMatch m = forma.match(text);
    if (!m.hasMatch()) return {};
    const auto gasit = calculate.constFind(text);
    if (gasit != calculate.constEnd()) return *gasit;
    const QString fel = m.captured(1), argument = m.captured(2);
    const QVariant valoare = fel == "hash"     ? QVariant(ParolaInHash(argument))
                             : fel == "parola" ? ParolaInFormaStocata(argument)
                             : fel == "emf"    ? MetafisierGol()
                             : fel == "tabel"  ? Tabel(argument)
                                               : Imagine(fel == "png" ? "PNG" : "JPG");
    return calculate[text] = valoare;
}

// Tests stop the server to lose connections: these come back by themselves.
void Pregateste(TSqlConnection& con, const TTestDatabase& baza) {
    baza.Assign(con);
    if (baza.ProviderName == PostgreSQL) con.SetSpecificOption("Schema", "nilvo");
    con.OnConnectionLost = [](const ESqlError&) { return rmReconnectExecute; };
}

struct TGazda : IGazdaDateNVTalvik {
    TSqlConnection& Con;
    TSqlTable Tabel;
    TNVTrsStringsV2 Texte;
    std::unique_ptr<TSetariDateCDS> Setari;
    QStringList Mesaje;

    explicit TGazda(TSqlConnection& con) : Con(con) {
        Tabel.SetConnection(&con);
        Tabel.SetTableName("SetariDateLoc");
        Setari = std::make_unique<TSetariDateCDS>(Tabel);
    }
    TSqlConnection& DateLocale() override { return Con; }
    TSetariDateCDS& SetariDateLoc() override { return *Setari; }
    const TNVTrsStringsV2& RS() override { return Texte; }
    void ShowMessage(const QString& text) override { Mesaje << text; }
};

} // namespace

std::vector<QString> ServereProductie() { return {MySQL, PostgreSQL}; }

struct TProbaProductie::TBaza {
    TTestDatabase Test;
    TSqlConnection Con;
    TLocDateTalvik Loc;
    TNVTalvikTableNames Nume;
    TDateTime Azi;

    explicit TBaza(const QString& server) : Test(NewTestDatabase(server)) {
        Pregateste(Con, Test);
        Con.Connect();
        Loc = LocDateTalvik(server, Test.Database);
        CompleteazaNumeTabeleTalvik(Nume, Loc.Prefix);
        Azi = DataOraDePeServer(Con, Loc.SQL_NOW);
        for (const QString& schema : {QString("nilvo"), QString("nvtalvik")})
            if (server == PostgreSQL) Con.Execute("CREATE SCHEMA " + schema);
        if (server == MySQL) Con.Execute("CREATE DATABASE " + Loc.BazaDeDate);

        const auto creeaza = [&](const TDefinitieTabel& def, const QString& tabel) {
            CreeazaTabel(def, Con, tabel, server, "InnoDB");
        };
        for (const auto& [tabel, coloane] : TabeleProiectare)
            creeaza(DefinitieDinText(coloane ? coloane : ColoaneOferte), Completat(tabel));
        // The windows table has a column for every question that there is when it is made.
        creeaza(TabelNVTalvik(&TNVTalvikTableNames::IntrebariFormular).Definitie({}), Nume.IntrebariFormular);
        Umple("RanduriProiectare.txt", {});
        Umple("RanduriProductie.txt", "IntrebariFormular");

        TGazda gazda(Con);
        TDateNVTalvik date(gazda);
        date.SeteazaNumeTabele_An(Azi.AddMonths(-12));
        if (!gazda.Mesaje.isEmpty()) throw Exception(gazda.Mesaje.join('\n'));
    }

    QString Completat(QString text) const {
        const int an = Azi.Year();
        return text.replace("{P}", Loc.Prefix)
            .replace("{Y}", QString::number(an))
            .replace("{Y-1}", QString::number(an - 1))
            .replace("{M}", QString("%1").arg(Azi.Month(), 2, 10, QChar('0')))
            .replace("{W}", NumeTabelSaptamana({}, Azi).mid(1))
            .replace("{D}", FormatDateTime("yyyy-mm-dd hh:nn:ss", Azi));
    }

    void PuneRandurile() {
        const bool schema = Con.ProviderName() == PostgreSQL;
        const auto goleste = [this](const QStringList& tabele, const QString& prefix) {
            for (const QString& tabel : tabele)
                if (tabel.compare("IntrebariFormular", Qt::CaseInsensitive) != 0 &&
                    !(tabel.compare("NV_Ver", Qt::CaseInsensitive) == 0 && !prefix.isEmpty()))
                    Con.Execute("DELETE FROM " + prefix + tabel);
        };
        goleste(Con.GetTableNames(schema ? QString("nilvo") : Test.Database), {});
        goleste(Con.GetTableNames(schema ? QString("nvtalvik") : Loc.BazaDeDate), Loc.Prefix);
        Umple("RanduriProiectare.txt", {});
        Umple("RanduriProductie.txt", {}, "IntrebariFormular");
    }

    // The rows of one table or of all, but for one. Columns that may not be Null get 0, an empty text, or "NO" at the posts.
    void Umple(const char* fisier, const QString& doar, const QString& faraTabel = {}) {
        QFile f(QString(PROBA_PRODUCTIE_RANDURI "/") + fisier);
        if (!f.open(QIODevice::ReadOnly)) throw Exception(f.fileName());
        const bool productie = f.fileName().endsWith("RanduriProductie.txt");
        for (const QString& bloc : Completat(QString::fromUtf8(f.readAll())).split("@", Qt::SkipEmptyParts)) {
            QStringList randuri = bloc.split('\n', Qt::SkipEmptyParts);
            const QString cap = randuri.takeFirst(), tabel = cap.section(' ', 0, 0);
            if ((!doar.isEmpty() && tabel != doar) || tabel == faraTabel) continue;
            Adauga(productie ? Loc.Prefix + tabel : tabel, cap.section(' ', 1).split('|'), randuri);
        }
    }

    void Adauga(const QString& tabel, const QStringList& coloane, const QStringList& randuri) {
        QStringList toate = coloane;
        QHash<QString, QString> implicite;
        for (const TSqlColumn& c : Con.GetColumns(tabel)) {
            if (c.Nullable || c.AutoIncrement) continue;
            const bool text = c.DataType == ftString || c.DataType == ftWideString;
            implicite[c.Name.toLower()] = c.Name.startsWith("Post", Qt::CaseInsensitive) ? "'NO'" : text ? "''" : "0";
            if (!toate.contains(c.Name, Qt::CaseInsensitive)) toate << c.Name;
        }
        QStringList grupe;
        QVariantList perechi;
        for (const QString& rand : randuri) {
            const QStringList celule = rand.split('|');
            QStringList valori;
            for (int i = 0; i < toate.size(); ++i) {
                const QString text = celule.value(i);
                if (const auto calculata = ValoareCalculata(text)) {
                    const QString nume = QString("p%1").arg(perechi.size());
                    valori << ':' + nume;
                    perechi << nume << *calculata;
                } else {
                    valori << (text.isEmpty() ? implicite.value(toate[i].toLower(), "NULL")
                                              : '\'' + QString(text).replace("\\n", "\n").replace("'", "''") + '\'');
                }
            }
            grupe << '(' + valori.join(", ") + ')';
        }
        if (!grupe.isEmpty())
            Con.Execute(QString("INSERT INTO %1 (%2) VALUES %3").arg(tabel, toate.join(", "), grupe.join(", ")),
                        perechi);
    }
};

TProbaProductie::TBaza& TProbaProductie::BazaComuna(const QString& server) {
    static std::map<QString, std::unique_ptr<TBaza>> baze;
    std::unique_ptr<TBaza>& baza = baze[server];
    if (!baza) baza = std::make_unique<TBaza>(server);
    return *baza;
}

TProbaProductie::TProbaProductie(const QString& server, bool doarAiMei)
    : FBazaMea(doarAiMei ? std::make_unique<TBaza>(server) : nullptr), FBaza(FBazaMea ? *FBazaMea : BazaComuna(server)),
      FSetari((QFileInfo("/dev/shm").isWritable() ? "/dev/shm" : QDir::tempPath()) + "/proba-XXXXXX") {
    FBaza.PuneRandurile();
    Pregateste(Con, FBaza.Test);
    Con.Connect();
    Nume = FBaza.Nume;
    Azi = FBaza.Azi;

    const QByteArray folder = QFile::encodeName(FSetari.path());
    qputenv("NVTALVIK_MACHINE_SETTINGS", folder + "/machine");
    qputenv("NVTALVIK_USER_SETTINGS", folder + "/user");
    qputenv("XDG_DATA_HOME", folder + "/data");
    Setari.ServerType = server;
    Setari.Database = FBaza.Test.Database;
    Setari.HostN = FBaza.Test.Server;
    Setari.UserN = FBaza.Test.UserName;
    Setari.Password = FBaza.Test.Password;
    Setari.PortList = QString::number(FBaza.Test.Port);
    for (bool server : {false, true}) Setari.Scrie(server);
}

TProbaProductie::~TProbaProductie() {
    for (const char* nume : {"NVTALVIK_MACHINE_SETTINGS", "NVTALVIK_USER_SETTINGS", "XDG_DATA_HOME"}) qunsetenv(nume);
    SetNrMaxPosturi(20);
}

std::unique_ptr<TDataModuleTalvikClient> TProbaProductie::Post(int nrPost, TSetariCreareModul setari) {
    auto dm = std::make_unique<TDataModuleTalvikClient>(std::move(setari));
    EXPECT_EQ(dm->MesajeCreare().Text().toStdString(), "");
    dm->SetNumeStatie("Statia 1");
    dm->SetLocatie({});
    dm->SetNrPost(nrPost);
    dm->CitesteSetariPost();
    return dm;
}

QString TProbaProductie::Completat(QString text) const { return FBaza.Completat(std::move(text)); }

void TProbaProductie::Executa(const QString& sql, const QVariantList& perechi) { Con.Execute(Completat(sql), perechi); }

QString TProbaProductie::Randuri(const QString& sql) {
    TSqlQuery uq(&Con);
    uq.SetSQLText(Completat(sql));
    QStringList randuri;
    for (uq.Open(); !uq.Eof(); uq.Next()) {
        QStringList valori;
        for (int i = 0; i < uq.FieldCount(); ++i) valori << uq.Fields(i).AsString();
        randuri << valori.join('|');
    }
    return randuri.join('\n');
}
