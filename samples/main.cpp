// Makes the sample plant, for ./run and for everybody who wants to look at it:
//
//     nvtalvik_samples fisiere FOLDER PROGRAMS    its data root, and what stands beside the programs (PlantFiles.h)
//     nvtalvik_samples statie FOLDER EXPORTER     the programs' settings, and the databases when there are none yet
//     nvtalvik_samples fereastra                  a first window in the databases of a real plant
//     nvtalvik_samples receptie FOLDER            the outside endpoint, which keeps there what it is sent
//     nvtalvik_samples captura FILE.png CODE...   a picture of what that workstation shows after these codes
//     nvtalvik_samples luna                       a month of work, for the supervisors' screens
//     nvtalvik_samples watch|admin FILE.png       a picture of the watch console, of the administration
//
// Settings go where NVTALVIK_MACHINE_SETTINGS and NVTALVIK_USER_SETTINGS say.
#include "platform/base/Exception.h"
#include "platform/settings/Registru.h"
#include "platform/sql/SqlConnection.h"
#include "production/client/FormNVTalvik.h"
#include "production/clientcore/SetariConexiune.h"
#include "samples/PlantDatabase.h"
#include "samples/PlantFiles.h"
#include "samples/SampleEndpoint.h"
#include "samples/supervision/Supervision.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QLoggingCategory>
#include <QPixmap>
#include <QTimer>
#include <cstdio>

namespace {

// Document and picture of what was read, and below them its order.
const QString BrowserLayout = uR"(<?xml version="1.0" standalone="yes"?>
<Base ID="1">
  <SidePanel Region="north" Height="55%" ID="2">
    <SidePanel Region="west" Width="55%" PanelType="1" ID="3"/>
    <CenterPanel Region="center" PanelType="2" ID="4"/>
  </SidePanel>
  <CenterPanel Region="center" PanelType="11" ID="5"/>
</Base>)"_s;

void Connect(TSqlConnection& con, const TSetariConexiune& connection) {
    con.SetProviderName(connection.ServerType);
    con.SetServer(connection.HostN);
    con.SetPort(connection.PortList.toInt());
    con.SetDatabase(connection.Database);
    con.SetUserName(connection.UserN);
    con.SetPassword(connection.Password);
    con.SetSpecificOption(u"Schema"_s, u"nilvo"_s);
    con.Connect();
}

// The assembly post, which shows the documents of its windows. It takes a window as often as one likes, for people who try
// things. What a user has changed since stays.
void MakeWorkstation(const TSetariConexiune& connection) {
    TSqlConnection con;
    Connect(con, connection);
    TPlantDatabase plant(con);
    if (!plant.Exists()) {
        plant.Create();
        con.Execute(plant.Completed(u"UPDATE {P}Posturi SET BlocareRescanare=NULL, NrTabPr='1', NrImgPr='1', "
                                    "NrDocFer='1,2,3', NrDocAcc='1', NrDocTerm='1' WHERE Cod=3"_s));
        con.Execute(plant.Completed(u"UPDATE {P}ConfigClient SET Forma=:Forma, Urmarire_ListaDesenFer='X', "
                                    "Urmarire_DetaliiFer='X' WHERE Cod='WEB'"_s),
                    {u"Forma"_s, BrowserLayout});
    }

    for (bool server : {false, true}) connection.Scrie(server);
    TRegistru workstation(rdUtilizator, CheieSetariClient);
    if (workstation.ValueExists(u"NrPost"_s)) return;
    workstation.WriteInteger(u"NrPost"_s, 3);
    workstation.WriteString(u"Statie"_s, u"Asamblare 1"_s);
    workstation.WriteString(u"Locatie"_s, u"Hala 1"_s);
}

void Capture(const QString& file, const QStringList& codes) {
    // The platform without a screen warns of every window.
    QLoggingCategory::defaultCategory()->setEnabled(QtWarningMsg, false);
    TLegaturiFereastra links;
    links.Dialog = [](const QString& text, TTipDialog, const QString&) {
        std::fprintf(stderr, "%s\n", qUtf8Printable(text));
        return true;
    };
    TFormNVTalvik window(std::move(links));
    window.resize(1280, 800);
    window.show();
    window.Porneste();
    // Nobody is here to answer dialogs, as that of DEFECT.
    QTimer closing;
    QObject::connect(&closing, &QTimer::timeout, [] {
        if (QWidget* dialog = QApplication::activeModalWidget()) dialog->close();
    });
    closing.start(200);
    for (const QString& code : codes) window.ProceseazaCodCitit(code);
    QApplication::processEvents();
    if (!window.grab().save(file)) throw Exception(file + u" cannot be written"_s);
}

} // namespace

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication app(argc, argv);
    QApplication::setStyle(u"Fusion"_s);
    QCommandLineParser line;
    const auto option = [&line](const char* name, const char* text, const char* value) {
        line.addOption({QLatin1String(name), QLatin1String(text), QLatin1String(name), QLatin1String(value)});
    };
    option("tip", "kind of server: PostgreSQL or MySQL", "PostgreSQL");
    option("server", "its host", "127.0.0.1");
    option("port", "its port", "5432");
    option("baza", "design database, which exists", "nilvo");
    option("utilizator", "user; the password stands in NVTALVIK_PASSWORD", "nilvo");
    option("port-web", "where the workstation in a browser is served", "56000");
    option("port-livrari", "where the delivery pages are served", "57000");
    option("port-terminale", "where handhelds are answered", "57001");
    option("port-receptie", "where the outside endpoint answers", "58443");
    line.addHelpOption();
    line.addPositionalArgument(
        u"what"_s, u"fisiere, statie, fereastra, receptie, captura, luna, watch or admin, with its arguments"_s);
    line.process(app);
    const QStringList what = line.positionalArguments();
    try {
        TSetariConexiune connection;
        connection.ServerType = line.value(u"tip"_s);
        connection.HostN = line.value(u"server"_s);
        connection.PortList = line.value(u"port"_s);
        connection.Database = line.value(u"baza"_s);
        connection.UserN = line.value(u"utilizator"_s);
        connection.Password = qEnvironmentVariable("NVTALVIK_PASSWORD");
        if (what.value(0) == u"fereastra"_s) {
            TSqlConnection con;
            Connect(con, connection);
            TPlantDatabase(con).AddFirstWindow();
        } else if (what.value(0) == u"statie" && what.size() == 3) {
            MakeWorkstation(connection);
            PointPlantAtServer(what[1], connection);
            PointExporterAt(what[2], what[1], u"https://127.0.0.1:%1/"_s.arg(line.value(u"port-receptie"_s)));
            TRegistru services(rdMasina, CheieSetariNVTalvik);
            services.WriteInteger(u"ClientSrv_Port"_s, line.value(u"port-web"_s).toInt());
            services.WriteInteger(u"PortGestMobSrv"_s, line.value(u"port-livrari"_s).toInt());
            services.WriteInteger(u"GestMobSrv_TransportPort"_s, line.value(u"port-terminale"_s).toInt());
        } else if (what.value(0) == u"receptie" && what.size() == 2) {
            const TSampleEndpoint endpoint(what[1], line.value(u"port-receptie"_s).toInt(), true);
            return QApplication::exec();
        } else if (what.value(0) == u"fisiere" && what.size() == 3) {
            MakePlantFiles(what[1], what[2]);
        } else if (what.value(0) == u"captura" && what.size() > 1) {
            Capture(what[1], what.mid(2));
        } else if (what.value(0) == u"luna"_s) {
            PrepareSupervision();
        } else if ((what.value(0) == u"watch"_s || what.value(0) == u"admin"_s) && what.size() == 2) {
            CaptureSupervision(what[0], what[1]);
        } else {
            line.showHelp(2);
        }
    } catch (const Exception& e) {
        std::fprintf(stderr, "%s\n", qUtf8Printable(e.Message()));
        return 1;
    }
    return 0;
}
