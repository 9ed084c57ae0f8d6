// The first days of a year: what console, handhelds and workstations answer until the year's tables are made, and once
// they are.
#include "platform/base/Formate.h"
#include "production/clientcore/desktop/GroupGrid.h"
#include "production/mobileserver/DataSnapTalvikMobile.h"
#include "tests/production/ProbaProductie.h"
#include "tests/production/supervision/ProbaFerestre.h"

#include <QDateEdit>

namespace {

// Asks console, handheld and workstation one list of questions twice on the same database: first
// with this year's tables renamed away, then with them back in place. Proba holds the sample,
// FTerminal and FStatie the two clients, and the console window comes from the base class. Each
// round renames first and opens the clients afterwards, so they start with the tables as that
// round has them. What the first round writes is still there in the second, and some expected
// answers count on it.
class AnNou : public testing::TestWithParam<QString>, public TProbaFerestre {
protected:
    // This year's tables go to other names, and come back.
    void MutaTabelele(bool inapoi) {
        // MySQL takes a qualified name after RENAME TO, so the prefix has to be repeated there.
        // PostgreSQL accepts a bare name in that place.
        const bool mysql = GetParam() == u"MySQL"_s;
        const auto muta = [&](const QString& prefix, const QString& baza) {
            // For ferestre the pair is ferestre_{Y} and pastrat_ferestre. The next line only swaps
            // source and target, so both directions use the same two names and the second call
            // undoes the first.
            const QString an = baza + u"_{Y}"_s, pastrat = u"pastrat_"_s + baza;
            const QString &de = inapoi ? pastrat : an, &la = inapoi ? an : pastrat;
            Proba.Executa(u"ALTER TABLE %1%2 RENAME TO %3%4"_s.arg(prefix, de, mysql ? prefix : QString(), la));
        };
        // These eight tables carry the prefix {P}; the two offer tables below have none and pass
        // an empty one.
        for (const char* baza :
             {"ferestre", "accesorii", "termopane", "profile", "rame", "profileunice", "consumelement", "log"})
            muta(u"{P}"_s, QLatin1String(baza));
        for (const char* baza : {"Oferte", "Oferte2"}) muta({}, QLatin1String(baza));
    }

    // What a tab of the console shows after a click on its refresh button.
    QString Vedere(const QString& fila, const QString& grila, const QString& coloana, const QString& buton) {
        // The tab comes before the click because btnRefresh is asked for on many tabs. Rows are
        // joined by blanks, so one string checks both which rows are shown and their order.
        Fila(fila);
        Apasa(buton);
        return Randuri(Grid(grila), {coloana}).replace(u'\n', u' ');
    }
    QString Citite(const QString& fila, const QString& grila) { // users with what they have read today
        Fila(fila);
        const TDateTime::TParti azi = Proba.Azi.Parti();
        for (const QString& data : {u"dtpDataStart"_s, u"dtpDataEnd"_s})
            Control<QDateEdit>(data).setDate({azi.Year, azi.Month, azi.Day});
        // The end of the day has to be included: the windows are read at noon, and the scan of the
        // first round happens whenever the test runs.
        Control<QTimeEdit>(u"dtpOraEnd"_s).setTime({23, 59});
        Apasa(u"btnRefresh"_s);
        TDataSet& ds = *Control<TGroupGrid>(grila).DataSet();
        QStringList parti;
        for (ds.First(); !ds.Eof(); ds.Next())
            parti << ds.Fields(0).AsString() + u'=' + ds.FieldByName(u"Post8"_s).AsString();
        return parti.join(u' ');
    }
    // The texts and numbers that a handheld gets, without the time of the call.
    QString Terminal(const char* metoda, const QStringList& parametri = {}) {
        // An empty output keeps its place between the bars, so "||false" means two empty texts and
        // a false. Line ends become ¶ to keep an answer on one line.
        QStringList iesiri;
        for (const QVariant& iesire : FTerminal->Apeleaza(QLatin1String(metoda), parametri))
            if (iesire.canConvert<QString>()) iesiri << iesire.toString().replace(u"\r\n"_s, u"¶"_s);
        return iesiri.join(u'|');
    }
    QString Scaneaza(const QString& cod) {
        // The big message is returned just when it is visible, so an empty result means that the
        // scan raised no complaint.
        FStatie->VerificaCodBare_FiindLogat(cod);
        return FStatie->pnlMesajMare.Visible ? FStatie->pnlMesajMare.Text : QString();
    }

    // Declared before the two clients and therefore destroyed after them, so the sample outlives
    // both.
    TProbaProductie Proba{GetParam(), true};
    std::unique_ptr<GestMobSrv::TDataSnapTalvikMobile> FTerminal;
    std::unique_ptr<TDataModuleTalvikClient> FStatie;
};
INSTANTIATE_TEST_SUITE_P(Servere, AnNou, testing::ValuesIn(ServereProductie()), TestServerName);

// Last year's order 99 has one window, made and read today; this year's 101 and 103 have six, 102 none.
TEST_P(AnNou, EverythingAnswersBeforeAndAfterTheYearsTablesAreMade) {
    const QString azi = FormatDateTime(u"yyyymmdd"_s, Proba.Azi);
    Proba.Executa(u"UPDATE Oferte_{Y-1} SET CreatIn=%1, CodIntern='99'"_s.arg(azi));
    Proba.Executa(u"UPDATE Oferte_{Y} SET CreatIn=%1, CodIntern='1234' WHERE CodUnicOferta=101"_s.arg(azi));
    // Half a day added to the date gives noon today, which lies inside the span that Citite sets.
    // Disposition 16 and the name Oferta 99 are what the handheld's answers below are recognised
    // by.
    Proba.Executa(u"UPDATE {P}ferestre_{Y-1} SET Data=:D, Post8='ion', Post8Data=:D, NrDispLivrare=16, "
                  "NumeFisier='Oferta 99'"_s,
                  {u"D"_s, Proba.Azi.Date() + 0.5});
    Proba.Executa(u"UPDATE {P}ferestre_{Y} SET NrDispLivrare=15 WHERE CodUnicElement=4"_s);
    const QString negasit = u"Cod bare negăsit!"_s;
    const QString anulAcesta = Proba.Completat(u"{Y}"_s), anulTrecut = Proba.Completat(u"{Y-1}"_s);
    // The order of the rows matters: the scans stand last because they write. In the first round
    // "windows read" still finds ion at post 8; ana's scan then takes his place, which the second
    // round sees.
    const struct {
        const char* Ce;
        std::function<QString()> Intreaba;
        QString Fara, Cu; // this year's tables
    } cazuri[] = {
        {"offers of a year",
         [&] {
             Fila(u"tsOferte"_s);
             Alege(u"cboxPerioadaOf"_s, u"1 an în urmă"_s);
             return Vedere(u"tsOferte"_s, u"dbgfOferte"_s, u"CodUnicOferta"_s, u"btnRefresh_2"_s);
         },
         u"99"_s, u"103 102 101 99"_s},
        {"the newest year to choose", [&] { return Control<QComboBox>(u"cboxPerioadaOf"_s).itemText(3); }, anulTrecut,
         anulAcesta},
        {"windows read", [&] { return Citite(u"tsFerestreCitite"_s, u"cxgFerestreCitite"_s); }, u"ion=1"_s,
         u"ana=1"_s}, // her scan at the end of the first round
        {"rings read", [&] { return Citite(u"tsRameCitite"_s, u"cxgRameCitite"_s); }, {}, {}},
        {"profiles read", [&] { return Citite(u"tsProfileCitite"_s, u"cxgProfileCitite"_s); }, {}, {}},
        {"glass read", [&] { return Citite(u"tsTermopaneCitite"_s, u"cxgTermopaneCitite"_s); }, {}, {}},
        {"accessories read", [&] { return Citite(u"tsAccesoriiCitite"_s, u"cxgAccesoriiCitite"_s); }, {}, {}},
        {"windows with glass",
         [&] {
             // The rows are counted, one for each glass unit: last year's window, six of this year
             // and one more for the second unit make 8.
             Vedere(u"tsFerCuTerm"_s, u"dbgfFerCuTerm"_s, u"Nume"_s, u"btnRefresh"_s);
             return QString::number(Grid(u"dbgfFerCuTerm"_s).DataSet()->RecordCount());
         },
         u"1"_s, u"8"_s}, // one of the windows has two glass units
        {"windows not scanned",
         [&] {
             Vedere(u"tsFerNescanate"_s, u"dbgfFerNescanate"_s, u"Nume"_s, u"btnRefresh"_s);
             return QString::number(Grid(u"dbgfFerNescanate"_s).DataSet()->RecordCount());
         },
         u"1"_s, u"7"_s},
        {"racks",
         [&] {
             // This tab shows one year at a time, hence 6 and not 7 once this year's tables exist.
             Vedere(u"tsRasteleLivrare"_s, u"dbgfRasteleLivrare"_s, u"Denumire"_s, u"btnRefresh"_s);
             return QString::number(Grid(u"dbgfRasteleLivrare"_s).DataSet()->RecordCount());
         },
         u"1"_s, u"6"_s},
        {"summaries of orders", [&] { return Fila(u"tsCentrComenzi"_s), QString(); }, {}, {}},
        {"summaries of cycles", [&] { return Fila(u"tsCentrCicluri"_s), QString(); }, {}, {}},

        {"last year's order", [&] { return Terminal("LocatiiComanda_PrelucreazaCodIntern", {u"99"_s}); },
         u" - Fereastra 1¶¶¶|99||true"_s, u" - Fereastra 1¶¶¶|99||true"_s},
        {"this year's order",
         [&] { return Terminal("LocatiiComanda_PrelucreazaCodIntern", {u"1234"_s}).section(u'|', 1); },
         u"|"_s + negasit + u"|false"_s, u"1234||true"_s},
        {"rings", [&] { return Terminal("LocatiiTocCcv_PrelucreazaCodBare", {u"010100010001"_s}); },
         u"|"_s + negasit + u"|2|false"_s, u" - Fereastra 1¶||1|false"_s},
        {"a disposition of last year's", [&] { return Terminal("Livrare_SetNrDispLivrare", {u"16"_s}); },
         u"|--, 99, Fereastra 1|true"_s, u"|--, 99, Fereastra 1|true"_s},
        {"a disposition of this year's", [&] { return Terminal("Livrare_SetNrDispLivrare", {u"15"_s}); }, u"||false"_s,
         u"TR-1|--, 1234, Usa 3|true"_s},
        {"a package", [&] { return Terminal("PachetMobile_PrelucreazaCodBare", {u"009900010001"_s}); },
         u"1|Oferta 99¶¶Fereastra 1¶||1"_s, u"1|Oferta 99¶¶Fereastra 1¶||1"_s},
        {"what a package holds", [&] { return Terminal("ContinutPachet_PrelucreazaCodBare", {u"PK9"_s}).right(5); },
         u"PK9|0"_s, u"PK9|0"_s},
        {"a place", [&] { return Terminal("InregProdFinit_PrelucreazaCodBare", {u"009900010001"_s}); },
         u"009900010001|1"_s, u"009900010001|1"_s},
        {"a product that is not there yet",
         [&] { return Terminal("InregProdFinit_PrelucreazaCodBare", {u"010100010001"_s}); }, negasit + u"|2"_s,
         u"010100010001|1"_s},

        {"windows that remain at a post",
         [&] {
             // The list is loaded for post 3, then the station goes back to post 8, because the
             // scans that follow belong there. The count is still that of the loaded list.
             FStatie->SetNrPost(3);
             FStatie->FerRamase_Refresh();
             FStatie->SetNrPost(8);
             return QString::number(FStatie->uqTabFerRamase->RecordCount());
         },
         u"1"_s, u"7"_s}, // last year's window goes on waiting
        {"a scan of last year's window", [&] { return Scaneaza(u"009900010001"_s); }, {}, {}},
        {"a scan of this year's window", [&] { return Scaneaza(u"010100010001"_s); }, negasit, {}},
    };
    // The round without tables has to be the first: the second one renames them back before it
    // asks, so the database ends with its own names.
    for (const bool cuTabele : {false, true}) {
        MutaTabelele(cuTabele);
        ASSERT_TRUE(Consola());
        FTerminal = std::make_unique<GestMobSrv::TDataSnapTalvikMobile>();
        // The expected texts are Romanian, so the language is set before anything is asked. Each
        // round has a new handheld object and logs in again.
        Terminal("SetLanguage", {u"Romana"_s});
        EXPECT_EQ(Terminal("LoginNVTalvik", {u"ANAparola1"_s}), u"true"_s);
        FStatie = Proba.Logat(8);
        for (const auto& c : cazuri) {
            EXPECT_EQ(c.Intreaba(), cuTabele ? c.Cu : c.Fara) << c.Ce << (cuTabele ? " with" : " without");
            // Taken after each question, so an unexpected message is reported with the question
            // that caused it.
            EXPECT_EQ(IaMesajele(), QString()) << c.Ce << (cuTabele ? " with" : " without");
        }
    }
}

} // namespace
