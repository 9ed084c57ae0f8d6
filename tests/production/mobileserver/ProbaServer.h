// The real program on the sample plant, on two free ports. The orders have the internal codes 1234, 2222, 11234 and 99.
#pragma once

#include "platform/settings/Registru.h"
#include "tests/production/ProbaProductie.h"
#include "tests/support/browser/TestService.h"

class TProbaServer {
public:
    explicit TProbaServer(const QString& server) : Proba(server) {
        Registru.WriteInteger(u"PortGestMobSrv"_s, PortWeb);
        Proba.Setari.PortGestMobSrv = PortWeb; // for the tests that write all settings again
        Registru.WriteInteger(u"GestMobSrv_TransportPort"_s, Port);
        Proba.Executa(u"UPDATE Oferte_{Y} SET CodIntern=CASE CodUnicOferta WHEN 101 THEN '1234' WHEN 102 THEN '2222' "
                      "ELSE '11234' END"_s);
        Proba.Executa(u"UPDATE Oferte_{Y-1} SET CodIntern='99'"_s);
    }
    ~TProbaServer() {
        EXPECT_EQ(Serviciu.Stop(), 0);
        for (const char* parola : {"parola1", "livrare1", "Q4rax"}) EXPECT_FALSE(Serviciu.Written().contains(parola));
    }

    QString Randuri(const QString& sql) { return Proba.Randuri(sql).replace(u"\r\n"_s, u"¶"_s).replace(u'\n', u';'); }

    TProbaProductie Proba;
    TRegistru Registru{rdMasina, CheieSetariNVTalvik};
    const int PortWeb = FreePort(), Port = FreePort();
    TTestService Serviciu{QStringLiteral(NV_PROGRAM), Port};
};
