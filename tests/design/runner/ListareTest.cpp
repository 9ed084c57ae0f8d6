// The report runner: selecting, refusing, variables, what it writes back, saving, translating, answering dealers.
#include "KSComponents/data/FunctiiDataSet.h"
#include "containers/NVTrsEngineV2.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/model/ObjComanda.h"
#include "design/editing/creation/CreareCercevea.h"
#include "design/engine/catalogue/FunctiiDateProd.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/window/FereastraUsa.h"
#include "design/reports/tables/DateList.h"
#include "platform/report/objects/frxImageControl.h"
#include "platform/report/objects/frxPictureView.h"
#include "platform/report/objects/frxRichView.h"
#include "platform/script/Script.h"
#include "tests/design/runner/Reports.h"
#include "tests/design/support/TestWindows.h"

#include <QBuffer>
#include <QPrinter>
#include <QThread>
#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

// Drives the report runner through the steps its callers take and checks what each leaves behind:
// printed texts, log lines, files, and values in the order and in the database. Generate fills the
// list of orders, selects a report, builds its tables and runs it without writing a file; Save,
// from the base class, goes on to a file. The runner, its report and the engine live through a
// whole test, so many tests run several documents in a row to show that one does not leak into the
// next. OfferColumn reads the stored row, to tell it from the order in memory.
class Running : public Reports {
protected:
    // Column and table names cannot be bound as parameters and are put into the text of the query;
    // only the ID is bound. The table is the one that the order's FDataTabelOferta points to.
    QVariant OfferColumn(const TComandaCFU& order, const QString& column) {
        TSqlQuery row(&Engine->DateLoc()->ucDL);
        row.Open(u"SELECT %1 FROM %2 WHERE IDUnicOferta=:ID"_s.arg(column,
                                                                   TDateLoc::NumeTabelOferte(order.FDataTabelOferta)),
                 {u"ID"_s, order.FIDUnicOferta});
        return row.Fields(0).Value();
    }
    // The order of the calls matters: the list is filled before the implicit selection is made
    // from it, and the tables are built for the report selected just before. A report that cannot
    // be selected, or tables that end in mrCancel, give an empty result whose Generat is false;
    // the reason is then in the engine's log.
    TListare::TRaportGenerat Generate(const QString& report, const TListare::TComenzi& orders) {
        Runner.ListaComenzi = orders;
        Runner.CreazaListaComenziSelImplicit();
        if (!Runner.SelecteazaRaport(report, true, true) || Runner.CreazaTabeleRaportSelectat() == mrCancel) return {};
        return Runner.GenereazaRaportSelectat();
    }
};

TEST_F(Running, ListsTheReportsThatTheUserMaySee) {
    AddTemplate(u"Intern"_s, {}, {u"ExcludeDinBDAtrium"_s});
    Runner.SelecteazaRaport(u"Comanda geam"_s, true, true);
    const QStringList names = Runner.CompleteazaListaRapoarteVizibile().Denumiri;
    // Only the head of the list is compared; the dash is a separator standing among the names.
    EXPECT_EQ(names.mid(0, 3), QStringList({u"Oferta"_s, u"-"_s, u"Comanda geam"_s}));
    EXPECT_FALSE(names.contains(u"Intern"_s));
    // Building the list must not move the selection away from the report chosen before.
    EXPECT_EQ(Runner.DenumireRaportSelectat(), u"Comanda geam"_s);
}

TEST_F(Running, AMissingTemplateNeverPrintsThePreviousOne) {
    TComandaCFU& order = Offer(1);
    AddReport(u"Bun"_s, Title({u"primul"_s}));
    // This report has a row in the list but no template behind it, whereas the next one has a
    // template that breaks off in the middle of a tag.
    AddTemplate(u"Lipsa"_s, {});
    AddTemplate(u"Stricat"_s, "<TfrxReport><TfrxReportPa");

    // Three ways to fail: no template, no such report, and a template that cannot be read. Names
    // are told apart by case, so "bun" is not found although "Bun" exists.
    const std::pair<QString, std::string> cases[] = {
        {u"Lipsa"_s, "Macheta \"Lipsa.fr3\" nu există în lista de machete a rapoartelor!"},
        {u"bun"_s, "Raportul \"bun\" nu există în lista de rapoarte!"},
        {u"Stricat"_s, ""}};
    for (const auto& [report, message] : cases) {
        // Each round first prints a good report, so that there is a previous document that could
        // wrongly show up again.
        ASSERT_TRUE(Generate(u"Bun"_s, {&order}).Generat);
        EXPECT_EQ(Texts(), "primul");
        EXPECT_THAT([&] { Save(order, report); }, testing::ThrowsMessage<Exception>(HasSubstr(message)));
        // After the failed selection nothing may be left to run: no selected report, no pages and
        // no orders in the list.
        EXPECT_EQ(Runner.GenereazaRaportSelectat().Mesaj, u"Report not sellected"_s);
        EXPECT_EQ(Texts(), "");
        EXPECT_TRUE(Runner.ListaComenzi.empty());
    }
    // With false as the last argument a template that is not there is answered by false; the cases
    // above end in an exception.
    EXPECT_FALSE(Runner.SelecteazaRaport(u"Lipsa"_s, true, false));
    // The separator can be named but not selected, which gives a message and no exception.
    EXPECT_EQ(Save(order, u"-"_s).Mesaj, u"Report not sellected"_s);
    EXPECT_EQ(Files(), QStringList());
}

TEST_F(Running, FailingScriptsAndStaleNumbersGiveAnErrorAndNoFile) {
    TComandaCFU& order = Offer(1);
    // The order is a temporary and is gone at the end of this statement, so its handle is a number
    // that no longer belongs to an object.
    const QString gone = QString::number(NewOrder(*Engine)->ScriptHandle());
    // Scripts pass objects as numbers, and one that belongs to no living object must give an error
    // instead of being used as an address. The fourth script sets a total before it fails, and the
    // last would run for ever.
    const std::pair<QString, std::string> cases[] = {
        {u"var NVEngine: String; begin NVEngine := '%1'; NV_TableFilter('Ofertare', ''); end."_s.arg(gone),
         "Object is nil: NVEngine"},
        {u"var NVParentReport: String; begin NVParentReport := '93824992236885'; NV_LoadImage2('M0', 'a.png'); end."_s,
         "Object is nil: NVParentReport"},
        {u"begin NV_CDSToBase64(%1); end."_s.arg(gone), "Object is nil"},
        {u"var TabelOferte_TotalPret: Double; begin TabelOferte_TotalPret := 5; RaiseException('gata'); end."_s,
         "gata"},
        {u"begin while True do ; end."_s, "Script stopped"}};
    // The limit on steps is what ends the endless loop, with "Script stopped".
    Runner.frxReport1().Script().SetLimits({.Steps = 100000});
    for (int number = 0; const auto& [script, error] : cases) {
        const QString name = u"R%1"_s.arg(number++);
        AddReport(name, Title({u"text"_s}), script);
        const TListare::TDocumentSalvat saved = Save(order, name);
        EXPECT_THAT(saved.Mesaj.toStdString(),
                    testing::AllOf(testing::StartsWith("frxReport1.Errors: "), HasSubstr(error)));
        EXPECT_EQ(saved.Fisier, QString());
    }
    EXPECT_EQ(Files(), QStringList());
    // The total that the fourth script had set before raising must not have reached the order.
    EXPECT_NE(order.DateOferta().TotalPret, 5);
    // The flag that reports are being generated has to be lowered on the failing paths too.
    EXPECT_FALSE(Engine->VarNV()->swSeGenereazaRapoarte);
}

// Codes printed before an order is saved must be those it has afterwards, or labels already stuck
// on would name other pieces. Each round prints an order with pieces added, saves it, opens it
// anew, prints again and compares the two lists.
TEST_F(Running, BarCodesAreThoseThatSavingWillGive) {
    AddReport(u"Geamuri"_s, Title({u"text"_s}), u"begin end."_s,
              {u"CreazaComandaGeam"_s, u"ComandaGeam_OBucataPerLinie"_s, u"AutoPreview"_s});
    AddReport(u"Etichete"_s, Title({u"text"_s}), u"begin end."_s,
              {u"CreazaListaFerUsi"_s, u"CreazaListaFerUsiXNrBuc"_s});
    // Takes one column in the order of the rows, so the comparisons cover the sequence as well as
    // the codes. The table is left at its end.
    const auto codes = [&](TDataSet& table, const QString& column) {
        QStringList all;
        for (table.First(); !table.Eof(); table.Next()) all << ValoareCampText(table, column);
        return all;
    };
    TDateList& tables = *Engine->DateList();
    const struct {
        QString Report;
        TDataSet& Table;
        QString Column;
    } cases[] = {{u"Geamuri"_s, tables.cdsComandaGeam, u"CodBare"_s},
                 {u"Etichete"_s, tables.cdsListaFerUsi, u"CodUnicElement"_s}};
    TFunctiiNV& functii = *Engine->FunctiiNV();
    const QString id = RegisterSampleOrder(*Engine, 1), offers = functii.OfertaEsteInListaDeOferte(id);
    std::unique_ptr<TComandaCFU> order;
    const auto print = [&](const QString& report, int morePieces) {
        // Opened from the list for every print: added pieces are there the next time only if the
        // order was saved in between.
        order = functii.DeschideFisierDinListaOferte(offers, id, false, tvcNu);
        TFereastraUsa& first = *order->FereastraUsaDupaPozitie(1); // the next window has the codes behind its own
        if (morePieces > 0) first.SetNrBucati(first.NrBucati() + morePieces);
        return Generate(report, {order.get()}).Generat;
    };
    for (const auto& [report, table, column] : cases) {
        SCOPED_TRACE(report.toStdString());
        ASSERT_TRUE(print(report, 2));
        const QStringList printed = codes(table, column);
        // In the first round the window goes from 2 to 4 pieces, and the next window and the door
        // add at least one code each. In the second round it starts from the saved 4 and has 6, so
        // this is a lower bound.
        EXPECT_GE(printed.size(), 4 + 1 + 1);
        // A repeated code would make the set smaller than the list.
        EXPECT_EQ(QSet(printed.begin(), printed.end()).size(), printed.size()) << qPrintable(printed.join(u' '));
        ASSERT_TRUE(functii.SalveazaComanda(*order, {}, nullptr));
        ASSERT_TRUE(print(report, 0));
        EXPECT_EQ(codes(table, column), printed);
    }

    functii.TreceOfertaInProductie(offers, id); // from here on codes stay
    for (const auto& [report, table, column] : cases) {
        Engine->Log.clear();
        // One more piece would need a code, and in production those behind it are taken. The print
        // is refused with a log entry, while the unchanged order still prints.
        EXPECT_FALSE(print(report, 1));
        EXPECT_EQ(Engine->Log, QStringList{Engine->RS()->rsOfertaEsteInProductieCoduriOcupate});
        EXPECT_TRUE(print(report, 0));
    }
}

TEST_F(Running, RefusesOrders) {
    AddReport(u"Simplu"_s, Title({u"text"_s}));
    // Two orders made from the same sample carry the same unique ID, which the check for
    // duplicates further down relies on.
    const auto fromFile = MakeSampleOrder(*Engine, 3), itsCopy = MakeSampleOrder(*Engine, 3);
    fromFile->SetFisierComanda(u"a.cfu"_s), itsCopy->SetFisierComanda(u"b.cfu"_s);
    // Gives the logged messages of a refused print, or "none" if it was generated. The log is
    // cleared first, so each answer belongs to its own call.
    const auto refusal = [&](const QString& report, const TListare::TComenzi& orders) {
        Engine->Log.clear();
        return Generate(report, orders).Generat ? "none" : Engine->Log.join(u'|').toStdString();
    };
    TComandaCFU &first = Offer(1), &second = Offer(2);
    EXPECT_THAT(refusal(u"Simplu"_s, {fromFile.get()}), HasSubstr("pe oferte deschise din fișier\r\nPentru a putea"));
    // Several orders are no reason to refuse in themselves; the next report is refused because it
    // also asks for CreazaOfertare.
    EXPECT_EQ(refusal(u"Simplu"_s, {&first, &second}), "none");

    // The glass order is still built, and does not take the refusal back.
    AddReport(u"Doua"_s, Title({u"text"_s}), u"begin end."_s,
              {u"CreazaOfertare"_s, u"CreazaComandaGeam"_s, u"AutoPreview"_s});
    EXPECT_THAT(refusal(u"Doua"_s, {&first, &second}), HasSubstr("Trebuie să fie selectată doar o ofertă!"));
    EXPECT_GT(Engine->DateList()->cdsComandaGeam.RecordCount(), 0);

    // One blocked position is enough to stop the whole order, and its text appears in the message.
    first.ListaObjComanda()[0]->MsgBlockReportsAdd(u"prea mare"_s);
    EXPECT_THAT(refusal(u"Simplu"_s, {&first}),
                testing::AllOf(HasSubstr("documente pentru comenzile:"), HasSubstr("prea mare")));
    // Through Save the same refusal comes back as the message "Canceled".
    EXPECT_EQ(Save(first, u"Simplu"_s).Mesaj, u"Canceled"_s);

    TFereastraUsa& outwards = AddFixedWindow(second, 1200, 1400);
    outwards.FCreataCaFiindCuDeschidereExterior = true;
    // Switched off while the sash is put in and switched on afterwards, so that the refusal comes
    // from printing and not from the editing step.
    Engine->SetariNV()->Write_PermiteDescExtDoarInToc(outwards.FSerieProfile, false);
    Divide(outwards, 600, 700, true);
    // The window is divided at 600 of its 1200 width; the point at 900 lies in the right half, so
    // the left one stays fixed beside the sash.
    outwards.SelecteazaOchi(OpeningAt(outwards, 900, 700).FNrOchi);
    TCreareCercevea sash(Engine.get());
    sash.InitializariDupaCreare(outwards, mdOBS);
    ASSERT_TRUE(sash.PuneCerceveaua()) << qPrintable(Engine->Log.join(u'|'));
    sash.Finalizeaza();
    // The same window prints while the setting is off, which shows that the refusal below comes
    // from the two settings.
    EXPECT_EQ(refusal(u"Simplu"_s, {&second}), "none");
    Engine->SetariNV()->Write_PermiteDescExtDoarInToc(outwards.FSerieProfile, true);
    Engine->SetariNV()->Write_PermiteDescExtDoarInTocSauFaraOchiFix(outwards.FSerieProfile, true);
    EXPECT_THAT(refusal(u"Simplu"_s, {&second}), HasSubstr("impreună cu ochiuri fixe in toc.\r\n"));

    // In this mode orders opened from files may be printed, but not two with the same ID in one
    // run.
    Engine->SetariNV()->MediuDeLucru_SeLucreazaDoarCuFisiereDeOf = true;
    EXPECT_THAT(refusal(u"Simplu"_s, {fromFile.get(), itsCopy.get()}),
                HasSubstr("Ofertele \"a\" și \"b\" au același ID unic"));
    // Now the file's order shares a table with the first one, so its row could collide with that
    // order's row.
    fromFile->FDataTabelOferta = first.FDataTabelOferta;
    EXPECT_EQ(refusal(u"Simplu"_s, {fromFile.get()}), "none");
    const QVariant code = OfferColumn(*fromFile, u"CodUnicOferta"_s);
    EXPECT_EQ(refusal(u"Simplu"_s, {fromFile.get()}), "none");
    // Printing again must find the row written the first time and keep its code, instead of giving
    // out a new one.
    EXPECT_EQ(OfferColumn(*fromFile, u"CodUnicOferta"_s), code);
    // The row of the other order in the same table is left as it was.
    EXPECT_EQ(OfferColumn(first, u"Nume"_s).toString(), u"Ana"_s);
}

// Each text prints one variable, and the expected strings list them in that sequence. The
// "Inexistent" variables are X when a value does not hold for the run, and empty otherwise.
TEST_F(Running, Variables) {
    TComandaCFU &first = Offer(1), &second = Offer(2), &other = Offer(3);
    first.SetDiscount(2.5);
    first.FValoriGlobale->Edit();
    first.FValoriGlobale->FieldByName(u"Valoare"_s).SetAsFloat(70);
    first.FValoriGlobale->Post();
    // Without a row of its own the second order prints 100 for the transport, against the 70
    // entered in the first.
    second.FValoriGlobale->EmptyDataSet();
    AddReport(u"V"_s, Title({u"[procenttva]"_s, u"[ProcentRabat]"_s, u"[GVal_Transport]"_s, u"[TotalFerestreUsi]"_s,
                             u"[ClientInexistent]/[Client2Inexistent]/[OfertaInexistenta]"_s, u"[Clienti.\"Oras\"]"_s,
                             u"[NV_ValueExists('VersiuneNVLaCreare')]"_s, u"[CodCicluProd]"_s}));
    const auto texts = [&](const TListare::TComenzi& orders) {
        EXPECT_EQ(Generate(u"V"_s, orders).Mesaj, QString());
        return Texts();
    };
    EXPECT_EQ(texts({&first}), "19|2,5|70|4|/X/|Cluj|True|-");
    Runner.SetariGenerale_CodCP = 301;
    EXPECT_EQ(texts({&second}), "19|0|100|3|/X/|Cluj|True|301");
    // With two orders the windows add up, 4 + 3 = 7, and the transport value stays empty. They
    // share a client, so the city is still printed.
    EXPECT_EQ(texts({&first, &second}), "19|0||7|/X/X|Cluj|False|301");
    // Here the clients differ as well, so the client counts as absent and the city is empty; the
    // windows are 4 + 2 = 6.
    EXPECT_EQ(texts({&first, &other}), "19|0||6|X/X/X||False|301");

    first.SetFisierComanda(QString(250, u'a'));
    texts({&first});
    // A long file name is cut so that the report's name stays below 200 characters: 3 in front,
    // 191 of the 250 letters, and 5 behind make 199.
    EXPECT_EQ(Runner.frxReport1().ReportOptions.Name, u"V ("_s + QString(191, u'a') + u"....)"_s);
}

// A script hands results back through its variables: the total goes to the order and its row, and
// Nota goes to the column that CampuriSupOfCom assigns to it.
TEST_F(Running, StoresWhatTheScriptComputed) {
    TComandaCFU &order = Offer(1), &other = Offer(2);
    TDateLoc& database = *Engine->DateLoc();
    database.ucDL.Execute(
        u"INSERT INTO CampuriSupOfCom (Nume, VizibilInOferte, VariabilaRaport) VALUES ('Obs', 'X', 'Nota')"_s);
    // Closed so that the row just inserted by SQL is seen when the table is next opened.
    database.utCampuriSupOfCom.Close();
    const QVariant othersTotal = OfferColumn(other, u"TotalPret"_s);

    // The cases build on each other. The first stores 120.5, and 0, -2 and Null must leave it
    // there. With -1 the total counts as calculated and becomes 0 in the order, while the row
    // keeps 120.5.
    const struct {
        QString Value;
        bool Calculated;
        double InOrder, InTable;
    } cases[] = {{u"120.5"_s, true, 120.5, 120.5},
                 {u"0"_s, false, 120.5, 120.5},
                 {u"-2"_s, false, 120.5, 120.5},
                 {u"Null"_s, false, 120.5, 120.5},
                 {u"-1"_s, true, 0, 120.5}};
    for (const auto& [value, calculated, inOrder, inTable] : cases) {
        AddReport(
            u"T"_s + value, Title({u"text"_s}),
            u"var TabelOferte_TotalPret, Nota: Variant; begin TabelOferte_TotalPret := %1; Nota := 'd''a %1'; end."_s
                .arg(value));
        order.ListaObjComanda()[0]->SetExclusLaListare(true); // of a part of the offer nothing is stored
        EXPECT_FALSE(Generate(u"T"_s + value, {&order}).TotalPretCalculat);
        // The position was not included again by hand: the run before has done it, so this second
        // one covers the whole offer and may store.
        EXPECT_EQ(Generate(u"T"_s + value, {&order}).TotalPretCalculat, calculated) << qPrintable(value);
        EXPECT_EQ(order.DateOferta().TotalPret, inOrder);
        EXPECT_EQ(OfferColumn(order, u"TotalPret"_s).toDouble(), inTable);
        // The apostrophe has to reach the column unchanged, so the text cannot simply be pasted
        // into an SQL statement.
        EXPECT_EQ(OfferColumn(order, u"Obs"_s).toString(), u"d'a "_s + value);
    }
    EXPECT_EQ(OfferColumn(other, u"TotalPret"_s), othersTotal);
    EXPECT_EQ(OfferColumn(other, u"Obs"_s).toString(), QString());

    // From the orders list: the order's row takes the field, and the offer's row keeps its total.
    database.ucDL.Execute(u"UPDATE CampuriSupOfCom SET VizibilInComenzi='X'"_s);
    database.utCampuriSupOfCom.Close();
    database.ucDL.Execute(
        u"INSERT INTO Comenzi (CodUnic, IDUnicOferta, CreatDe, Salvari) VALUES (7, 'a', '0', ''), (8, 'b', '0', '')"_s);
    // From here on the order counts as opened from the orders list, and its code 8 picks the row
    // to write; row 7 is there to show that no other is touched.
    other.FTipListaLaDeschidere = tlComenzi, other.FCodUnic = 8;
    EXPECT_TRUE(Generate(u"T120.5"_s, {&other}).TotalPretCalculat);
    TSqlQuery written(&database.ucDL);
    written.Open(u"SELECT CodUnic FROM Comenzi WHERE Obs=:Obs"_s, {u"Obs"_s, u"d'a 120.5"_s});
    EXPECT_TRUE(written.RecordCount() == 1 && written.Fields(0).AsInteger() == 8);
    other.ReseteazaElementeleComenzii();
    other.ListaObjComanda()[0]->SetExclusLaListare(true);
    // A part of an order stores no total in this mode either.
    EXPECT_FALSE(Generate(u"T120.5"_s, {&other}).TotalPretCalculat);
    EXPECT_EQ(OfferColumn(other, u"TotalPret"_s), othersTotal);
}

// The script spoils the document only for the first order: it changes a text, filters out all rows
// and links two tables. The second order must find none of this.
TEST_F(Running, EachDocumentStartsFromItsTemplateAndAllRows) {
    TComandaCFU &first = Offer(1), &second = Offer(2);
    const QString script =
        u"begin if <CodUnicOferta> = '%1' then begin M0.Text := 'schimbat'; NV_TableFilter('Clienti', '1=0'); "
        "NV_TableFilter('Oferte', '1=0'); NV_SetMasterDetail('Ofertare', 'Produs', 'AccesoriiProdus', 'Produs'); end; "
        "NV_UniQuery1FR_SetSQLIfNotSame('SELECT COUNT(*) AS N FROM Dealer'); end."_s;
    AddReport(u"D"_s, Title({u"text"_s, u"[Clienti.\"Oras\"]"_s, u"[UniQuery1FR.\"N\"]"_s}),
              script.arg(first.DateOferta().CodUnicOferta));
    const auto texts = [&](TComandaCFU& order) {
        EXPECT_EQ(Generate(u"D"_s, {&order}).Mesaj, QString());
        return Texts();
    };
    EXPECT_EQ(texts(first), "schimbat||0");
    // The text of the query is the same in every document, but its result must be fetched again:
    // the count goes from 0 to 1.
    Engine->DateLoc()->ucDL.Execute(u"INSERT INTO Dealer (NrCheie) VALUES (7)"_s);
    EXPECT_EQ(texts(second), "text|Cluj|1");
    EXPECT_EQ(texts(first), "schimbat||1");
    // The link to a master table made by the last script must be gone once its document is done.
    EXPECT_EQ(Engine->DateList()->cdsAccesoriiProdus.MasterSource(), nullptr);

    // Without selecting it again; and another row of the same template.
    Runner.ListaComenzi = {&second};
    Runner.CreazaTabeleRaportSelectat();
    Runner.GenereazaRaportSelectat();
    EXPECT_EQ(Texts(), "text|Cluj|1");
}

// The script adds a "!" to the text of the template itself. If a run, even a failed one, left that
// behind, the next would print "text!!".
TEST_F(Running, RefusedRepeatedAndSilentDocumentsLeaveTheTemplateAsItWas) {
    TComandaCFU &refused = Offer(1), &order = Offer(2);
    // The comparison is written with ‹ and ›, which are exchanged for the XML entities further
    // down, because a bare less-than sign is not allowed inside an attribute.
    const QString file = uR"(<TfrxReport ScriptText.Text="begin M0.Text := M0.Text + '!'; if ‹CodUnicOferta› = '%1' then
            RaiseException('gata') end."><TfrxDialogPage Name="D"/><TfrxReportPage Name="P">%2</TfrxReportPage></TfrxReport>)"_s;
    AddTemplate(u"Tacut"_s,
                file.arg(refused.DateOferta().CodUnicOferta)
                    .arg(Title({u"text"_s}))
                    .replace(u'‹', u"&lt;"_s)
                    .replace(u'›', u"&gt;"_s)
                    .toUtf8(),
                {u"AutoPreview"_s});
    // This row gets no template of its own; the edit below points it to Tacut.fr3. Two reports
    // then share one template and differ in AutoPreview, which decides whether the dialog is run.
    AddTemplate(u"Intreaba"_s, {});
    Runner.cdsSetariRapoarte_Loc.Edit();
    ScrieCampText(Runner.cdsSetariRapoarte_Loc, u"DenRaport"_s, u"Tacut.fr3"_s);
    Runner.cdsSetariRapoarte_Loc.Post();
    int dialogs = 0;
    Runner.frxReport1().OnRunDialog = [&](TfrxDialogPage&) { ++dialogs; };

    // The numbers of dialogs are running totals. Of the three runs in a round the first fails in
    // the script, so "Intreaba" asks twice; the silent report adds none, even right after the
    // other has used the template.
    for (const auto& [report, asked] : {std::pair(u"Tacut"_s, 0), {u"Intreaba"_s, 2}, {u"Tacut"_s, 2}}) {
        EXPECT_THAT(Generate(report, {&refused}).Mesaj.toStdString(), HasSubstr("gata"));
        EXPECT_TRUE(Generate(report, {&order}).Generat);
        EXPECT_EQ(Texts(), "text!");
        // Run once more without selecting the report, which also has to start from the untouched
        // template.
        EXPECT_TRUE(Runner.GenereazaRaportSelectat().Generat);
        EXPECT_EQ(Texts(), "text!");
        EXPECT_EQ(dialogs, asked);
    }
}

TEST_F(Running, SavesUnderFreeNamesOrIntoAStream) {
    TComandaCFU& order = Offer(1);
    AddReport(u"S"_s, Title({u"text"_s}));
    // Numbers are counted for each extension: the second PDF becomes doc(2).PDF, while every other
    // format starts at doc(1).
    for (const TFormatDocument format : {fdPDF, fdPDF, fdJPEG, fdPNG, fdEMF, fdHTML})
        EXPECT_TRUE(QFile::exists(Save(order, u"S"_s, format).Fisier)) << format;
    const QStringList files = {u"doc(1).EMF"_s, u"doc(1).HTML"_s, u"doc(1).JPG"_s,
                               u"doc(1).PDF"_s, u"doc(1).PNG"_s,  u"doc(2).PDF"_s};
    EXPECT_EQ(Files(), files);

    QBuffer stream;
    // The stream starts with more bytes than the document needs. Anything left of them behind the
    // PDF would show at the end, where %%EOF must be the last text.
    stream.setData(QByteArray(1 << 20, 'x'));
    // With a stream the result still names the next free file, doc(3).PDF, but nothing is written
    // to the folder.
    EXPECT_EQ(Runner.SaveDocToStream(order, u"S"_s, {.sCaleSalvare = Folder.filePath(u"doc"_s), .AOutStream = &stream})
                  .Fisier,
              Folder.filePath(u"doc(3).PDF"_s));
    EXPECT_TRUE(stream.data().startsWith("%PDF") && stream.data().trimmed().endsWith("%%EOF"));
    EXPECT_EQ(Files(), files);

    const TListare::TDocumentSalvat nowhere =
        Runner.SaveDocToStream(order, u"S"_s, {.sCaleSalvare = Folder.filePath(u"nu/doc"_s)});
    // A folder that does not exist gives a message and no file name, not an exception.
    EXPECT_TRUE(nowhere.Fisier.isEmpty() && !nowhere.Mesaj.isEmpty());
}

TEST_F(Running, AHostsWindowRunsTheOfferAndIncludesEverythingAgain) {
    TComandaCFU& order = Offer(1);
    TObjComanda& position = *order.ListaObjComanda().at(0);
    Runner.FormShow();
    position.SetExclusLaListare(true);
    // The position left out above is included again for this run, so the total is calculated and
    // covers all positions.
    ASSERT_TRUE(Runner.GenereazaRaportOferta(order).TotalPretCalculat);
    EXPECT_NEAR(order.DateOferta().TotalPret, order.DeterminaValoareComanda(-2), 1e-6); // of all positions
    QBuffer pdf;
    // The runner keeps only a pointer, so the buffer has to live until the saving is done.
    Runner.StreamSavePDFLaListare = &pdf;
    Runner.SalveazaInStreamPDFLaListare();
    EXPECT_TRUE(pdf.data().startsWith("%PDF"));

    position.SetExclusLaListare(true);
    Runner.ListaComenzi = {&order};
    // Hiding the window includes the positions again and empties the list; the order itself stays
    // with the test.
    Runner.FormHide();
    EXPECT_FALSE(position.ExclusLaListare());
    EXPECT_TRUE(Runner.ListaComenzi.empty());
}

// The text mixes a letter outside ASCII, markup characters and a line break, all of which must
// come through the XML. The script ends on the line after a // comment, so losing its line break
// would swallow the end.
TEST_F(Running, RichTextsOfAnArchiveAreLeftOutWhenNobodyIsThere) {
    AddReport(u"R"_s, Title({u"ș <&>\r\n[1 + 1]"_s}) + uR"(<TfrxRichView Width="90" Height="20" RichEdit.Text="a"/>)"_s,
              u"begin // one line\nend."_s);
    for (const bool threadSafe : {true, false}) {
        Runner.frxReport1().EngineOptions.EnableThreadSafe = threadSafe;
        // Selected anew after the switch is set, so that the template is loaded under it. With the
        // switch on no rich view is printed, with it off there is one.
        Runner.SelecteazaRaport(u"R"_s, false, true);
        EXPECT_EQ(Runner.GenereazaRaportSelectat().Mesaj, QString());
        EXPECT_EQ(Printed<TfrxRichView>().size(), threadSafe ? 0 : 1);
        EXPECT_THAT(Texts(), testing::MatchesRegex("ș <&>.+2"));
    }
}

// Message boxes return at once and leave their text in the log. The answers are Delphi's modal
// results, 6 for yes and 4 for retry; a box with abort alone gives 2, one without buttons 1, and
// InputBox returns its default.
TEST_F(Running, ScriptsWaitForNobody) {
    AddReport(u"D"_s,
              Title({u"[MessageDlg('a', mtError, mbYes + mbNo, 0)]"_s,
                     u"[MessageDlg('b', mtError, mbAbort + mbRetry + mbIgnore, 0)]"_s,
                     u"[MessageDlg('c', mtError, mbAbort, 0)]"_s, u"[MessageDlg('d', mtError, 0, 0)]"_s,
                     u"[InputBox('Titlu', 'Text', 'x')]"_s}),
              u"begin ShowMessage('start'); Report.Print; Report.ShowReport; end."_s);
    TComandaCFU& order = Offer(1);
    Engine->Log.clear();
    EXPECT_EQ(Generate(u"D"_s, {&order}).Mesaj, QString());
    EXPECT_EQ(Texts(), "6|4|2|1|x");
    // "start" comes first because the script's main block runs before the texts are printed. Its
    // calls of Print and ShowReport must not hold up the run either.
    EXPECT_EQ(Engine->Log.join(u'|'), u"start|a|b|c|d|Titlu - Text"_s);
}

// A is found, B is not, and T is no picture view. A picture that is not found gets the height 0
// and one log entry; the wrong kind of object is passed over without one.
TEST_F(Running, ScriptsLoadPicturesOfTheContainer) {
    AddReport(
        u"P"_s, uR"(<TfrxReportTitle Name="T" Height="50"><TfrxPictureView Name="A" Width="50" Height="50"/>
                          <TfrxPictureView Name="B" Width="50" Height="50"/></TfrxReportTitle>)"_s,
        u"begin NV_LoadImage2('A', '/Termopan/Mat.png'); NV_LoadImage(<NVEngine>, 'B', 'Nu.png'); NV_LoadImage2('T', 'x'); end."_s);
    TComandaCFU& order = Offer(1);
    Engine->Log.clear();
    ASSERT_EQ(Generate(u"P"_s, {&order}).Mesaj, QString());
    EXPECT_FALSE(Printed<TfrxPictureView>().at(0)->Picture().isNull());
    EXPECT_EQ(Runner.frxReport1().FindObject(u"B"_s)->Height, 0);
    // The path in the message shows that a name without a leading slash is looked for under
    // FastReport.
    EXPECT_EQ(Engine->Log, QStringList{u"NV_LoadImage()\r\nFastReport\\Nu.png\r\nFile not found!"_s});
}

TEST_F(Running, DrawsTheAccessoryBeingConfigured) {
    AddTemplate(u"D"_s, R"(<TfrxReport ScriptText.Text="var Width, Height: Double;
        begin Width := 200; Height := 100; NV_DrawSelectedAcc('I'); end.">
        <TfrxDialogPage Name="D"><TfrxImageControl Name="I" Width="110.7" Height="110"/></TfrxDialogPage></TfrxReport>)");
    TSelectedAcc& selected = Engine->VarDefO()->SelectedAcc;
    TComandaCFU& order = Offer(1);
    ASSERT_EQ(Generate(u"D"_s, {&order}).Mesaj, QString());
    // The control's name is noted although no drawing script has been set yet.
    EXPECT_EQ(selected.DrawTargets, QStringList{u"I"_s});

    selected.frxReport = &Runner.frxReport1();
    selected.ScriptDesen = u"begin NV_Line(0, 0, Width, Height); end."_s;
    ASSERT_EQ(Generate(u"D"_s, {&order}).Mesaj, QString());
    const QImage picture = dynamic_cast<TfrxImageControl&>(*selected.frxReport->FindObject(u"I"_s)).Picture();
    // The control is 110.7 wide, and its picture takes whole pixels only.
    ASSERT_EQ(picture.size(), QSize(110, 110));
    // Of 110 pixels a margin of 5 on each side leaves 100. The drawing of 200 by 100 is halved to
    // 100 by 50, so the diagonal starts at 5 and its ink is half as high as it is wide.
    EXPECT_NEAR(Ink(picture).left(), 5, 1); // fitted into 100 by 100, within a margin of 5
    EXPECT_NEAR(Ink(picture).width(), 100, 2);
    EXPECT_NEAR(Ink(picture).height(), 50, 2);

    selected.ScriptDesen = u"begin RaiseException('vai'); end."_s;
    Engine->Log.clear();
    // An error in the drawing script goes to the log with its line.
    Generate(u"D"_s, {&order});
    EXPECT_THAT(Engine->Log.join(u' ').toStdString(), HasSubstr("Drawing Script: vai (line "));
}

// One text is meant for export only and the other for paper only; the name of the printer decides
// which of them comes out.
TEST_F(Running, APrinterThatWritesPdfGetsWhatIsExported) {
    AddReport(u"P"_s, Title({u"exportat"_s, u"tiparit"_s}));
    ASSERT_TRUE(Generate(u"P"_s, {&Offer(1)}).Generat);
    TfrxReport& report = Runner.frxReport1();
    const auto view = [&](const QString& name) { return dynamic_cast<TfrxView*>(report.FindObject(name)); };
    view(u"M0"_s)->Visibility = {vsExport}, view(u"M1"_s)->Visibility = {vsPrint};
    // Prepared again because the visibilities were changed after the pages had been made.
    report.PrepareReport();
    // The name is recognised in lower case and with a blank in front. Both rounds write to a PDF
    // file, so only the name can make the difference.
    for (const auto& [name, text] :
         {std::pair(u" microsoft print to pdf"_s, u"exportat"_s), {u"Laser"_s, u"tiparit"_s}}) {
        QPrinter printer;
        printer.setOutputFileName(Folder.filePath(u"tipar.pdf"_s));
        report.PrintOptions.Printer = name;
        ASSERT_TRUE(report.Print(printer));
        EXPECT_EQ(Output(u"pdftotext"_s, {printer.outputFileName(), u"-"_s}).trimmed(), text);
    }
}

TEST_F(Running, RewritesTableFunctionsAndSwapsVisibility) {
    AddReport(u"W"_s, Title({u"a"_s, u"b"_s}));
    Runner.SelecteazaRaport(u"W"_s, false, true);
    TfrxReport& report = Runner.frxReport1();
    // With the visibilities as loaded there is nothing to swap, which is answered by false.
    EXPECT_FALSE(Runner.InverseazaVisibilityExportPrint());
    auto& exported = *dynamic_cast<TfrxView*>(report.FindObject(u"M0"_s));
    exported.Visibility = {vsPreview, vsExport};
    EXPECT_TRUE(Runner.InverseazaVisibilityExportPrint());
    // Export becomes print, and preview is kept.
    EXPECT_EQ(exported.Visibility, (TSet{vsPreview, vsPrint}));

    report.ScriptText = {u"nv_tablefilter(T, F); NV_TableFilter(U, G);"_s, u"NV_TableLocateTS(<NVEngine>, T)"_s};
    Runner.ActualizeazaFunctiiTS();
    // The function is found whatever its case and gets the engine as its first argument. The
    // second call in the same line stays as it is, and so does a name that already ends in TS.
    EXPECT_EQ(report.ScriptText, QStringList({u"nv_tablefilterTS(<NVEngine>, T, F); NV_TableFilter(U, G);"_s,
                                              u"NV_TableLocateTS(<NVEngine>, T)"_s}));
}

TEST_F(Running, AnswersADealer) {
    TComandaCFU& order = Offer(1);
    AddReport(u"Bun"_s, Title({u"text"_s}));
    AddReport(u"Rau"_s, Title({u"[1 div 0]"_s}));
    const QDir folder(Engine->VarNV()->sRapunsEMail_Path);
    // No dealer with an address belongs to the order yet, so neither an answer nor a document is
    // written.
    Runner.TrimiteRaspunsEmail(&order, u"Bun"_s, {}, u"Aprobat"_s);
    EXPECT_EQ(folder.entryList({u"*.cds"_s, u"*.PDF"_s}), QStringList());

    Engine->DateLoc()->ucDL.Execute(
        u"INSERT INTO Dealer (NrCheie, CodPunctOfertare, email) VALUES (1, 'P1', 'p1@proba.example')"_s);
    order.Stocat().FDateOferta.CodPunctOfertare = u"P1"_s;
    Runner.TrimiteRaspunsEmail(&order, u"Bun"_s, {}, u"Aprobat"_s);
    // Report names come one to a line. The failing one in the middle leaves no file and does not
    // stop the third, so this answer has the documents 2 and 3 after number 1 of the answer
    // before.
    Runner.TrimiteRaspunsEmail(&order, u"Bun\r\nRau\r\nBun"_s, {}, u"Din nou"_s);
    // An unknown report stops the whole answer: the list below has no third file.
    EXPECT_THROW(Runner.TrimiteRaspunsEmail(&order, u"NuExista"_s, {}, {}), EDoNotSendException);
    EXPECT_EQ(folder.entryList({u"*.cds"_s}), QStringList({u"Raspuns_1.cds"_s, u"Raspuns_2.cds"_s}));

    TKSClientDataSet request;
    request.LoadFromFile(folder.filePath(u"Raspuns_2.cds"_s));
    EXPECT_EQ(ValoareCampText(request, u"email"_s), u"p1@proba.example"_s);
    EXPECT_EQ(ValoareCampText(request, u"TitulMesaj"_s), u"Din nou"_s);
    EXPECT_EQ(ValoareCampText(request, u"FisiereAtasate"_s),
              folder.filePath(u"(2).PDF"_s) + u"\r\n"_s + folder.filePath(u"(3).PDF"_s));
}

TEST_F(Running, StartsTheMailSenderWithTheRootFolder) {
    QFile sender(Folder.filePath(u"sender"_s));
    ASSERT_TRUE(sender.open(QIODevice::WriteOnly));
    // The shell repeats the format for each argument, so their number can be seen from the bars.
    // Moving the finished file into place means that the test never reads a half-written one.
    sender.write("#!/bin/sh\nprintf '%s|' \"$@\" > \"$0.part\" && mv \"$0.part\" \"$0.arguments\"\n");
    // Linux refuses to start a program that is still open for writing.
    sender.close();
    sender.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    // The program is named relative to this folder, so the path needs its closing slash.
    Engine->VarNV()->sAppExePath = Folder.path() + u'/';
    Runner.ProgramEmail = u"sender"_s;

    Runner.TrimiteRaspunsEmail(&Offer(1), {}, {}, {}); // also without an address
    QFile arguments(sender.fileName() + u".arguments"_s);
    // The sender runs on its own, so its file is waited for, up to 1000 times 10 ms.
    for (int turn = 0; turn < 1000 && !arguments.open(QIODevice::ReadOnly); ++turn) QThread::msleep(10);
    // One bar at the end means exactly one argument.
    EXPECT_EQ(QString::fromUtf8(arguments.readAll()), Engine->VarNV()->sRootPath + u'|');
}

TEST_F(Running, RemembersVisibleDocumentsAndSurvivesTheirDamagedFile) {
    Runner.cdsVisibleDoc.Append();
    ScrieCampText(Runner.cdsVisibleDoc, u"Denumire"_s, u"Oferta"_s);
    Runner.cdsVisibleDoc.Post();
    Runner.Save_cdsVisibleDoc();
    // A second runner reads the file in its constructor, which shows that the row was saved and
    // not merely held in memory.
    EXPECT_EQ(TListare(Engine.get()).cdsVisibleDoc.RecordCount(), 1);

    // Cut to 20 bytes, the file is there but cannot be read as a table.
    QFile::resize(Engine.Plant().Root() + u"VisibleDoc.cds"_s, 20);
    Engine->Log.clear();
    // Both runners start with an empty table, but the damage is logged only once.
    for (int turn = 0; turn < 2; ++turn) EXPECT_EQ(TListare(Engine.get()).cdsVisibleDoc.RecordCount(), 0);
    ASSERT_EQ(Engine->Log.size(), 1);
    EXPECT_THAT(Engine->Log[0].toStdString(), HasSubstr("\"VisibleDoc.cds\" este corupt"));
}

TEST_F(Running, WithoutAnArchiveTemplatesAndPicturesAreFiles) {
    // The cache is closed before the archive is removed from under it; the check that follows must
    // then settle for the loose files.
    Engine->VarNV()->FccDateCache->CloseWithoutSave();
    QFile::remove(Engine.Plant().Archive());
    QFile::remove(Engine->VarNV()->sDatePath + u"currentDBFile"_s);
    Engine->FunctiiDateP()->VerificaBazaDeDateDisponibila();
    ASSERT_FALSE(Engine->BazaDeDateBlocata());

    const QString images = Engine->VarNV()->Path.sDateImgPath;
    QImage image(8, 4, QImage::Format_RGB32);
    image.fill(Qt::red);
    ASSERT_TRUE(QDir().mkpath(images + u"Sub"_s) && image.save(images + u"Sub/1.png"_s));
    // The band is printed twice and asks for Sub\1.png and then Sub\2.png, of which only the first
    // exists. The backslash has to lead into the folder here too.
    AddReport(
        u"P"_s, uR"(<TfrxMasterData Name="B" Height="50" RowCount="2" OnBeforePrint="E">
                          <TfrxPictureView Name="A" Width="50" Height="50"/></TfrxMasterData>)"_s,
        uR"(procedure E(S: TObject); begin NV_LoadImage2('A', 'Sub\' + IntToStr(<Line>) + '.png'); end; begin end.)"_s);
    EXPECT_TRUE(Runner.frxReport1_GetReportList(false).contains(u"P"_s));
    Engine->Log.clear();
    ASSERT_TRUE(Runner.SelecteazaRaport(u"P"_s, true, true));
    ASSERT_EQ(Runner.GenereazaRaportSelectat().Mesaj, QString());
    EXPECT_EQ(Printed<TfrxPictureView>().at(0)->Picture().size(), image.size());
    EXPECT_TRUE(Printed<TfrxPictureView>().at(1)->Picture().isNull()); // not that of the row before
    EXPECT_EQ(Engine->Log, QStringList());

    // Removed after it was loaded and printed: the selection must fail and also drop the pages of
    // the last document.
    QFile::remove(Engine->VarNV()->sFastReport_Path + u"P.fr3"_s);
    EXPECT_FALSE(Runner.SelecteazaRaport(u"P"_s, true, false));
    EXPECT_EQ(Runner.frxReport1().PreviewPages().Count(), 0);
}

// The same fixture with English as the language, for whatever depends on the translation table.
class InEnglish : public Reports {
protected:
    InEnglish() : Reports({.Language = u"English"_s}) {}
};

TEST_F(InEnglish, TemplatesAreTranslatedAroundTheirExpressions) {
    // Each row holds a name, a text and its translation, with [] for each expression. A
    // translation may use fewer expressions than the text, as "First []" does, but one with more
    // is not applied. The apostrophe in the last row has to survive inside a script constant.
    const QString translations[][3] = {{{}, u"Suma [] din []"_s, u"Sum [] of []"_s},
                                       {{}, u"Prima [] si []"_s, u"First []"_s},
                                       {{}, u"Singura []"_s, u"Only [] and []"_s},
                                       {u"TrsText_Total"_s, u"Suma"_s, u"Ann's total"_s}};
    TKSClientDataSet table;
    table.LoadFromFile(Engine.Plant().Programs() + u"Translation/English.cds"_s);
    for (const auto& [name, text, translated] : translations) {
        table.Append();
        ScrieCampText(table, u"Nume"_s, name), ScrieCampText(table, u"Text"_s, text),
            ScrieCampText(table, u"Traducere"_s, translated);
        table.Post();
    }
    table.SaveToFile(Engine.Plant().Programs() + u"Translation/English.cds"_s);
    // Set again after the file was rewritten, so that the new rows are read.
    Engine->SetLangASCIIName(u"English"_s);

    AddReport(
        u"L"_s,
        Title({u"Suma [1+1] din [3]"_s, u"Prima [4] si [5]"_s, u"Singura [6]"_s, u"[TrsText_Total2]"_s, u"Text nou"_s}),
        u"const\n  TrsText_Total2 = 'Suma';\nbegin end."_s);
    const auto texts = [&](bool translated) {
        Runner.SelecteazaRaport(u"L"_s, translated, true);
        EXPECT_EQ(Runner.GenereazaRaportSelectat().Mesaj, QString());
        return Texts();
    };
    EXPECT_EQ(texts(false), "Suma 2 din 3|Prima 4 si 5|Singura 6|Suma|Text nou");
    EXPECT_EQ(texts(true), "Sum 2 of 3|First 4|Singura 6|Ann's total|Text nou");
    // Selecting the report a second time must not translate the translated texts once more.
    EXPECT_EQ(texts(true), "Sum 2 of 3|First 4|Singura 6|Ann's total|Text nou");

    TKSClientDataSet additions;
    Engine->VarNV()->FccDateCache->OpenTable(additions, u"Translation\\Add_English.cds"_s);
    // A text without a translation is printed as it stands and noted in the table of additions.
    EXPECT_TRUE(additions.Locate(u"Text"_s, u"Text nou"_s));
}

TEST_F(InEnglish, CollectsTheTextsOfAllReportsForTranslators) {
    AddReport(u"Raport nou"_s, Title({u"primul"_s}));
    Runner.SelecteazaRaport(u"Raport nou"_s, true, true);
    const QDir folder(Engine->VarNV()->sFastReport_Path);
    folder.mkpath(u"."_s);
    // This template lies only in the folder, without a row in the list of reports, and has its
    // extension in capitals; it must be found all the same.
    QFile other(folder.filePath(u"Alta.FR3"_s));
    ASSERT_TRUE(other.open(QIODevice::WriteOnly));
    other.write(
        R"(<TfrxReport><TfrxDialogPage><TfrxLabelControl Caption="Eticheta noua"/></TfrxDialogPage></TfrxReport>)");
    other.close();

    QString progress;
    Runner.TraduceRapoarte_Denumiri();
    // The progress text is overwritten at each call, so the check below sees the last one.
    Runner.TraduceToateRapoartele([&](const QString& text) { progress = text; });
    EXPECT_TRUE(progress.endsWith(u" - report - Alta.FR3"_s));
    TKSClientDataSet additions;
    Engine->VarNV()->FccDateCache->OpenTable(additions, u"Translation\\Add_English.cds"_s);
    // One text is the name of a report, the other a caption inside the template in the folder.
    for (const QString& text : {u"Raport nou"_s, u"Eticheta noua"_s})
        EXPECT_TRUE(additions.Locate(u"Text"_s, text)) << qPrintable(text);

    Runner.SelecteazaRaport(u"Raport nou"_s, true, true); // is loaded again
    EXPECT_TRUE(Runner.frxReport1().FindObject(u"M0"_s));
}

} // namespace
