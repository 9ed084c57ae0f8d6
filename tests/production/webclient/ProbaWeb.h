// The sample plant with the web workstation's settings: a free port, and languages beside the program and beside the test.
#pragma once

#include "platform/settings/Registru.h"
#include "samples/PlantFiles.h"
#include "tests/production/ProbaProductie.h"
#include "tests/support/browser/TestService.h"

#include <QCoreApplication>
#include <QFileInfo>

// Prepares the database and the machine's settings that a web server started by a test will read,
// so it has to exist before that server. The helpers then change or query the tables directly,
// behind the server's back. The port is chosen once for each object and shared by the server and
// the test's browsers.
class TProbaWeb {
public:
    explicit TProbaWeb(const QString& server = u"PostgreSQL"_s) : Proba(server), FServer(server) {
        Masina().WriteInteger(u"ClientSrv_Port"_s, Port);
        // Being static, this runs once in a process. The plant's data goes with the temporary
        // folder; what was made beside the program stays.
        [[maybe_unused]] static const bool limbi = [] {
            const QTemporaryDir date;
            MakePlantFiles(date.path(), QCoreApplication::applicationDirPath());
            return true;
        }();
    }
    // A test may have stopped the database server. This body runs before Proba is destroyed, so
    // Proba finds it running.
    ~TProbaWeb() { StartTestServer(FServer); }

    static TRegistru Masina() { return {rdMasina, CheieSetariNVTalvik}; }
    QString Fereastra(int element, const QString& coloane = u"Post3"_s) {
        return Proba.Randuri(
            u"SELECT %1 FROM {P}ferestre_{Y} WHERE CodUnicOferta=101 AND CodUnicElement=%2"_s.arg(coloane).arg(
                element));
    }
    QString Citiri() { return Proba.Randuri(u"SELECT CodBare FROM {P}log_{Y} WHERE Actiune='InregistreazaCitirea'"_s); }
    void PermiteAdmin() {
        Proba.Executa(u"UPDATE {P}Utilizatori SET PrefixLogin='ADM', Parola='sef12345' WHERE UserName='Admin'"_s);
    }
    // These panels, by their types, side by side in the configuration "WEB".
    void SeteazaForma(const std::vector<int>& tipuri) {
        QString parti;
        // Built from the innermost pair outwards. Three types give 100/2 = 50% for the inner side
        // and 100/3 = 33% for the outer one, so each gets about a third. The identifiers fall by
        // two (100, then 98) and do not repeat. The cast keeps size() - 2 from wrapping round for
        // short lists.
        for (int i = int(tipuri.size()) - 2, id = 100; i >= 0; --i, id -= 2)
            parti = uR"(<SidePanel Region="west" Width="%1%" PanelType="%2" ID="%3"/>)"
                    uR"(<CenterPanel Region="center" PanelType="%4" ID="%5">%6</CenterPanel>)"_s
                        .arg(100 / (tipuri.size() - i))
                        .arg(tipuri[i])
                        .arg(id)
                        .arg(tipuri[i + 1])
                        .arg(id + 1)
                        .arg(parti);
        Proba.Executa(u"UPDATE {P}ConfigClient SET Forma=:F WHERE Cod='WEB'"_s,
                      {u"F"_s, u"<Base ID=\"1\">%1</Base>"_s.arg(parti)});
    }

    TProbaProductie Proba;
    const int Port = FreePort();

private:
    const QString FServer;
};
