// What the engine asks of its local database, on real servers: offers, orders, extra fields, stock, machine settings, locks.
#include "containers/FolderCache.h"
#include "containers/NVTrsStringsV2.h"
#include "design/localdb/settings/StringLists.h"
#include "tests/design/localdb/BazaDeProba.h"

#include <QBuffer>
#include <barrier>
#include <thread>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Runs each test on a database of its own, through two connections: the engine's module does the
// work, while Con prepares and reads the data behind its back. What the module remembers of the
// database can therefore be out of date, which some tests rely on.
class Interogari : public TBazaDeProba {
protected:
    // The module belongs to the engine held in Motor. Another Porneste destroys that engine, so
    // Modul must then be assigned again or no longer used.
    void SetUp() override { Modul = &Porneste(); }

    // Returns its identifier.
    QString AdaugaOferta(int luni, int cod) {
        const TDateTime data = Acum(luni);
        // The identifier is the day followed by the code: code 5 on 15 March 2024 gives
        // "202403155".
        const QString zi = FormatDateTime(u"yyyymmdd"_s, data), id = zi + QString::number(cod);
        // Must come before the INSERT, since it points FsNumeTabelOferte at the year of this date.
        // The module stays on that year afterwards, and callers read the table name from it.
        Modul->SeteazaTabelOferte(data, true);
        Con.Execute(
            u"INSERT INTO %1 (CreatIn, CreatDe, InregistratDe, IDUnicClient, Salvari, IDUnicOferta, CodUnicOferta) VALUES(%2, '0', '0', '', '', :id, :cod)"_s
                .arg(Modul->FsNumeTabelOferte, zi),
            {u"id"_s, id, u"cod"_s, cod});
        return id;
    }

    static std::vector<int> Valori(TDataSet& ds, const QString& camp) {
        std::vector<int> valori;
        // Opened here so that callers need only prepare the statement; rows come in the order of
        // the query.
        ds.Open();
        for (ds.First(); !ds.Eof(); ds.Next()) valori.push_back(ds.FieldByName(camp).AsInteger());
        return valori;
    }

    // Names and values in turn; posts the row.
    static void Scrie(TDataSet& ds, const QVariantList& perechi) {
        // Takes two entries a step, so the list must have an even length, as in {"Cod", "A",
        // "Bara", "x"}.
        for (int i = 0; i < perechi.size(); i += 2) ds.FieldByName(perechi[i].toString()).SetValue(perechi[i + 1]);
        ds.Post();
    }
    static void RandNou(TDataSet& ds, const QVariantList& perechi) {
        ds.Open();
        ds.Append();
        Scrie(ds, perechi);
    }

    // Not owned; points into the engine that Motor holds.
    TDateLoc* Modul = nullptr;
    const QString Cod = u"CodUnicOferta"_s, X = u"X"_s;
};
PE_TOATE_SERVERELE(Interogari);

TEST_P(Interogari, AnOfferIsFoundAsFarBackAsAsked) {
    const QString id = AdaugaOferta(-24, 1);
    // The second argument limits how many years back the search goes: an offer of 24 months ago is
    // missed with 1 and found with 2.
    EXPECT_EQ(Modul->CautaTabelOfertaDupaID(id, 1), nullptr);
    const auto oferta = Modul->CautaTabelOfertaDupaID(id, 2);
    ASSERT_NE(oferta, nullptr);
    const QString tabel = oferta->FieldByName(u"SourceTable"_s).AsString();
    // A table name carries only its year, so the date read back from it is 1 January, whatever day
    // the offer was made.
    EXPECT_EQ(TDateLoc::DataTabelOferteDinNume(tabel), TDateTime::FromDate(Acum().Year() - 2, 1, 1));

    ASSERT_TRUE(Modul->SeteazaSQLQueryOferteXCuID(Modul->uq, id, {}, tabel));
    EXPECT_THAT(Valori(Modul->uq, Cod), ElementsAre(1));
    // The query must remain editable: Post has to write to the year's own table, which is then
    // read over the other connection.
    Modul->uq.Edit();
    Scrie(Modul->uq, {u"Nume"_s, u"Pop"_s});
    EXPECT_THAT(Citeste(u"SELECT Nume FROM "_s + tabel), ElementsAre("Pop"));

    Con.Execute(u"DROP TABLE "_s +
                TDateLoc::NumeTabelOferte2DinOferte(tabel)); // without its documents a year is absent
    EXPECT_FALSE(Modul->SeteazaTabelOferte(Acum(-24), true));
    // A year without a table gives false rather than an exception from the server.
    EXPECT_FALSE(Modul->SeteazaSQLQueryOferteXCuID(Modul->uq, id, {}, u"Oferte_1999"_s));
}

TEST_P(Interogari, PeriodsSelectTheirYearsAndDays) {
    AdaugaOferta(0, 1);
    AdaugaOferta(-2, 2);
    AdaugaOferta(-12, 3);
    AdaugaOferta(-30, 4);
    // Offer 5 lies within the 36 months but is excluded by the condition that `selecteaza` passes,
    // so its absence from the results shows that the condition is applied.
    AdaugaOferta(-24, 5);
    const int an = Acum().Year();
    const QStringList perioade = Modul->CompleteazaPerioadeOferte(Acum());
    EXPECT_EQ(perioade.mid(0, 3), (QStringList{u"o săptămână"_s, u"o lună"_s, u"3 luni"_s}));
    EXPECT_EQ(perioade[7], u"%1+%2 (an înregistrare)"_s.arg(an).arg(an - 1));

    TSqlQuery lista(&Modul->ucDL);
    const auto selecteaza = [&](const QString& perioada,
                                const TSelectieOferte& selectie = {.OrderBy = u"CodUnicOferta"_s}) {
        return Modul->SeteazaSQLQueryOferteXPePerioada(
            perioada, lista, [&] { lista.Open(); }, 3, {u"CodUnicOferta<>5"_s}, selectie);
    };
    // Offer 3 was made exactly 12 months ago and still belongs to "12 luni". Entry 7 goes by
    // calendar years, this one and the last, which offer 4 at 30 months back can never reach.
    const std::pair<QString, std::vector<int>> cazuri[] = {{perioade[0], {1}},           {perioade[1], {1}},
                                                           {perioade[2], {1, 2}},        {u"12 luni"_s, {1, 2, 3}},
                                                           {u"36 luni"_s, {1, 2, 3, 4}}, {perioade[7], {1, 2, 3}}};
    for (const auto& [perioada, coduri] : cazuri) {
        ASSERT_TRUE(selecteaza(perioada));
        EXPECT_EQ(Valori(lista, Cod), coduri) << qPrintable(perioada);
    }

    int anuntat = 0;
    // Records the row the cursor moved to last, to show where the selection itself leaves the
    // list.
    lista.AfterScroll = [&](TDataSet& ds) { anuntat = ds.FieldByName(Cod).AsInteger(); };
    EXPECT_FALSE(selecteaza(u"2001 (an înregistrare)"_s));
    // Of offers 1 to 4 the filter leaves 2, 3 and 4, and the limit of two rows cuts these to 2 and
    // 3.
    const auto texte = selecteaza(u"36 luni"_s, {.Filtru = u"CodUnicOferta>:min"_s,
                                                 .Parametri = {u"min"_s, 1},
                                                 .ListaCampuri = Cod,
                                                 .NrMaxArticole = 2,
                                                 .OrderBy = Cod,
                                                 .Offset = 0});
    ASSERT_TRUE(texte);
    // The list starts at offer 2, yet the last move was to 3, the number that `selecteaza` passes
    // after the callback.
    EXPECT_EQ(anuntat, 3);
    // Only CodUnicOferta was asked for; the identifier is added to the columns in front of it.
    EXPECT_EQ(texte->ListaCampuri, u"IDUnicOferta, CodUnicOferta"_s);
    EXPECT_THAT(Valori(lista, Cod), ElementsAre(2, 3));
    // The total ignores the row limit but keeps the filter and its parameter: offers 2, 3 and 4
    // make 3.
    EXPECT_EQ(Modul->NumaraRanduriSQL(texte->SQLTotal, &lista.Params()), 3);
    ASSERT_TRUE(selecteaza(u"36 luni"_s, {.NrMaxArticole = 3}));
    EXPECT_EQ(lista.RecordCount(), 3);
    EXPECT_THROW(selecteaza(u"ieri"_s), EConvertError);
}

TEST_P(Interogari, UntilTheNewYearHasTablesTheListsShowLastYears) {
    AdaugaOferta(-12, 3);
    const QString tabel = TDateLoc::NumeTabelOferte(Acum()), tabel2 = TDateLoc::NumeTabelOferte2(Acum());
    // Recreates the state just after New Year, when offers exist only in last year's tables.
    for (const QString& alAnului : {tabel, tabel2}) Con.Execute(u"DROP TABLE "_s + alAnului);
    // The tables were dropped over the test's connection, so the module must forget that it has
    // seen them.
    Modul->TableExistsReset();

    const QStringList perioade = Modul->CompleteazaPerioadeOferte(Acum());
    EXPECT_EQ(perioade.mid(8), QStringList(u"%1 (an înregistrare)"_s.arg(Acum().Year() - 1)));
    TSqlQuery lista(&Modul->ucDL);
    // The week lies in the missing table's time and is empty, but the selection still succeeds.
    // The longer periods show last year's offer without failing on the absent table.
    const std::pair<QString, std::vector<int>> cazuri[] = {
        {perioade[0], {}}, {u"24 luni"_s, {3}}, {perioade[7], {3}}, {perioade[8], {3}}};
    for (const auto& [perioada, coduri] : cazuri) {
        ASSERT_TRUE(Modul->SeteazaSQLQueryOferteXPePerioada(perioada, lista, [&] { lista.Open(); }, 0, {}, {}))
            << qPrintable(perioada);
        EXPECT_EQ(Valori(lista, Cod), coduri) << qPrintable(perioada);
    }
    lista.Close();

    // Asked before the other engine starts, so that a remembered "no" would make the second check
    // fail: only the presence of a table may be kept, not its absence.
    EXPECT_FALSE(Modul->TableExists(tabel2));
    const auto altProgram = MotorNou(); // which makes them
    EXPECT_TRUE(Modul->TableExists(tabel2));
}

TEST_P(Interogari, AnOffersFileComesFromDiskOrFromItsColumn) {
    const QString id = AdaugaOferta(0, 1), alta = AdaugaOferta(0, 2), documente = Modul->FsNumeTabelOferte2;
    const auto fisierul = [&](const QString& oferta) {
        return Modul->SalveazaInStreamCampDinOferte2(documente, oferta, u"Fisier"_s);
    };
    EXPECT_EQ(fisierul(id), QByteArray()); // which adds the row
    // Gives the second offer a row as well. It is never read again, so a mark on it would show
    // that too many rows were changed.
    fisierul(alta);
    const auto cuCalea = [&](const QString& cale) {
        // There is no WHERE: both offers get the same content and path, while only the first is
        // read afterwards.
        Con.Execute(u"UPDATE %1 SET Fisier=:continut, CaleFisier=:cale"_s.arg(documente),
                    {u"continut"_s, QByteArray("din baza"), u"cale"_s, cale});
        return fisierul(id);
    };
    const auto marcate = [&](const QString& tabel) {
        return Citeste(u"SELECT IDUnicOferta FROM %1 WHERE CaleFisier='?'"_s.arg(tabel));
    };
    ScrieFisier(Plant.Root() + u"a.cfu"_s, "de pe disc");
    // While the file exists its content wins over the column, which holds "din baza" at the same
    // time.
    EXPECT_EQ(cuCalea(Plant.Root() + u"a.cfu"_s), "de pe disc");
    // A network path that cannot be reached falls back to the column but is not marked, since the
    // file may be there again later.
    EXPECT_EQ(cuCalea(uR"(\\server\oferte\a.cfu)"_s), "din baza");
    EXPECT_THAT(marcate(documente), IsEmpty());
    // A local path without its file also falls back to the column, but is marked with '?' in the
    // documents table and in the offers table, for the offer that was read only.
    EXPECT_EQ(cuCalea(Plant.Root() + u"sters.cfu"_s), "din baza");
    EXPECT_THAT(marcate(documente), ElementsAre(id.toStdString()));
    EXPECT_THAT(marcate(Modul->FsNumeTabelOferte), ElementsAre(id.toStdString()));
    EXPECT_THROW(Modul->SalveazaInStreamCampDinOferte2(documente, id, u"1; DROP TABLE Clienti"_s), EDatabaseError);
}

TEST_P(Interogari, EveryPreparedQueryOpens) {
    Con.Execute(
        u"INSERT INTO Comenzi (CodUnic, IDUnicOferta, CreatDe, Salvari, TotalRame, TotalFerestreUsi, Consum) VALUES(7, 'a', '0', '', 5, 2, :consum)"_s,
        {u"consum"_s, QByteArray("c")});
    // The column is calculated by the query: 5 from TotalRame less 2 from TotalFerestreUsi gives
    // 3.
    EXPECT_THAT(Valori(Modul->uqComenzi2, u"TotalCercevele"_s), ElementsAre(3));
    Modul->SeteazaSQLQueryComenzi2CuCodUnic(7);
    EXPECT_THAT(Valori(Modul->uqComenzi2, u"CodUnic"_s), ElementsAre(7));
    // An empty column of an existing order comes back as empty bytes, while an order that does not
    // exist gives nullopt, as the next check shows.
    EXPECT_EQ(Modul->SalveazaInStreamCampuriDinComanda(7, u"Fisier;Consum"_s), (QByteArrayList{{}, "c"}));
    EXPECT_EQ(Modul->SalveazaInStreamCampDinComanda(8, u"Consum"_s), std::nullopt);
    EXPECT_EQ(Modul->ListaCampuriBlobComenzi.count(u',') + 1, 14);
    // The commas around the name make it match a whole column name and not part of a longer one.
    EXPECT_TRUE(Modul->ListaCampuriComenziFaraBlob.contains(u",DocumenteListate,"_s, Qt::CaseInsensitive));

    EXPECT_FALSE(Modul->SeteazaSQLQueryComenziExX(Modul->uqComenziEx2, Acum(-12), {}));
    EXPECT_TRUE(
        Modul->SeteazaSQLQueryComenziExX(Modul->uqComenziEx2, Acum(-12), u"CodUnic>:cod"_s, {u"cod"_s, 0}, 5, true));
    EXPECT_EQ(Modul->SalveazaInStreamCampDinComandaEx2(1, u"Doc10"_s), std::nullopt);
    EXPECT_FALSE(Modul->SeteazaSQLQueryOptimizari({}, false, Acum(1)));
    EXPECT_TRUE(Modul->SeteazaSQLQueryOptimizari(u"ORDER BY NrOpti"_s, true, Acum(1)));
    EXPECT_TRUE(Modul->SeteazaSQLQueryMiscari(Acum()));
    EXPECT_TRUE(Modul->SeteazaSQLQueryOferteXCuFiltru(Modul->uqOferteB, u"1=1"_s));
    EXPECT_TRUE(Modul->SeteazaSQLQueryOferteX(Modul->uqListaOferte, Acum(), Acum(), {}, {}));
    Modul->SeteazaSQLQueryClienti2(u"c"_s);
    // The calls above only prepare statements. Opening sends them to the server, where a wrong
    // column or syntax for one kind of server would show.
    for (TDataSet* set : std::initializer_list<TDataSet*>{
             &Modul->uqComenziEx2, &Modul->uqOptimizari, &Modul->uqMiscari, &Modul->uqOferteB, &Modul->uqListaOferte,
             &Modul->uqClienti2, &Modul->uqLogo, &Modul->uqUsers, &Modul->uqActiuni, &Modul->utStoc,
             &Modul->utVariabile, &Modul->utGrupeSertarRest})
        EXPECT_NO_THROW(set->Open());
    Modul->OpenUserSettings();
    // The second opening must find the user's row and not add another.
    Modul->OpenUserSettings();
    EXPECT_THAT(Citeste(u"SELECT UserName FROM UserSettings"_s), ElementsAre("0"));
}

TEST_P(Interogari, ActionsAreLoggedWithTheServersTimeAndCutToTheirColumns) {
    // The long texts exceed their columns: 25 characters are cut to 20 and 300 to 200, where a
    // strict server would otherwise refuse the row.
    Modul->InregistrareActiunePeServer(u"Login"_s, 1, 2, QString(25, u'i'), u"a"_s, u"b"_s, QString(300, u'f'), u"o"_s);
    EXPECT_THAT(
        Citeste(
            u"SELECT NrInreg, UserName, Actiune, CodUnicOferta, CodUnicComanda, LENGTH(IDUnicOferta), CodIntern, CodIntern2, LENGTH(NumeFisier), Obs FROM "_s +
            Modul->FsNumeTabelActiuni),
        ElementsAre("1|0|Login|1|2|20|a|b|200|o"));
    Modul->uqActiuni.Open();
    // Dates are counted in days, so 60.0 / 86400 allows a difference of one minute.
    EXPECT_NEAR(Modul->uqActiuni.FieldByName(u"Data"_s).AsDateTime() - Acum(), 0, 60.0 / 86400);
}

TEST_P(Interogari, ExtraFieldsBecomeColumnsWhereTheyAreVisible) {
    const QString oferta = AdaugaOferta(-12, 1), anulTrecut = Modul->FsNumeTabelOferte;
    TDataSet& definitii = Modul->utCampuriSupOfCom;
    // Adds a definition with common values, length 5 and visible in offers. `altele` is taken by
    // value, so it can be extended here.
    const auto defineste = [&](const QString& nume, const QString& tip, QVariantList altele) {
        RandNou(definitii, altele << u"Nume"_s << nume << u"Ordine"_s << QString::number(definitii.RecordCount())
                                  << u"Tip"_s << tip << u"Lungime"_s << 5 << u"VizibilInOferte"_s << X);
    };
    // DataSiUserModif brings two companion columns, Santier_date and Santier_user, so this one
    // definition yields three columns.
    defineste(u"Santier"_s, u"string"_s, {u"DataSiUserModif"_s, X, u"Descriere"_s, u"Șantier"_s});
    defineste(u"a; DROP TABLE Clienti"_s, u"String"_s, {});
    defineste(u"Select"_s, u"String"_s, {});  // which the servers refuse
    defineste(u"Dealer"_s, u"Integer"_s, {}); // a column of the program
    defineste(u"FaraTip"_s, u"Text"_s, {});
    // Limited to two users, one on each line, and the only one of these definitions that is
    // visible in orders too.
    defineste(u"Secret"_s, u"Integer"_s, {u"UtilizatoriVizualizare"_s, u"ana\r\nion"_s, u"VizibilInComenzi"_s, X});
    Modul->ActualizeazaToateTabeleleCuCampuriSupOfCom(false);

    const QStringList inOferte = {u"santier"_s, u"santier_date"_s, u"santier_user"_s, u"secret"_s};
    for (const QString& tabel : {anulTrecut, TDateLoc::NumeTabelOferte(Acum()), u"Oferte_Temp"_s})
        EXPECT_EQ(Coloane(tabel).last(4), inOferte);
    // Orders gain only Secret: the column before it is still doc10, the last one the program
    // itself creates.
    EXPECT_EQ(Coloane(u"Comenzi"_s).last(2), (QStringList{u"doc10"_s, u"secret"_s}));
    EXPECT_EQ(Coloane(Modul->FsNumeTabelComenziEx).last(), u"nrfisierecnc"_s);
    // The unusable name, Dealer and FaraTip are logged once each, making 3; Select is logged once
    // for each of the three offers tables, making 3 more.
    EXPECT_EQ(Engine().Log.size(), 3 + 3); // each is told once, what the servers refuse for each table
    EXPECT_EQ(Citeste(u"SELECT Nume FROM CampuriSupOfCom"_s).size(), 6u);
    // The program's own column keeps its text type, although the definition asked for Integer.
    EXPECT_EQ(Modul->CautaTabelOfertaDupaID(oferta, 1)->FieldByName(u"Dealer"_s).DataType(), ftWideString);
    EXPECT_EQ(Modul->ListaCampuriSupOfCom(u"Oferte_Temp"_s, true, u","_s), u"Santier,Santier_date,Santier_user"_s);
    // The user is listed as "ion", so the comparison must ignore case. The user "0" did not see
    // the field in the check above.
    Engine().VarNV()->sUserName = u"ION"_s;
    EXPECT_EQ(Modul->ListaCampuriSupOfCom(u"Comenzi"_s, true, u","_s), u"Secret"_s);
    EXPECT_EQ(Modul->ListaCDSCampuriSupOfCom(tlComenzi, false)->RecordCount(), 1);
    EXPECT_EQ(Modul->ListaCDSCampuriSupOfCom(tlComenziEx, false), nullptr);
    // A table created after the definitions must get the extra columns as well.
    Modul->SeteazaTabelOferte(Acum(12), true);
    EXPECT_EQ(Coloane(Modul->FsNumeTabelOferte).last(4), inOferte);

    // The lists show the columns that exist, over several years those of all.
    const auto coloaneleListei = [&] {
        TSqlQuery lista(&Modul->ucDL);
        Modul->SeteazaSQLQueryOferteX(lista, Acum(), Acum(-12), {},
                                      {.swCuCampuriSup = true, .OrderBy = u"CodUnicOferta"_s});
        lista.Open();
        return std::pair(lista.FindField(u"Santier"_s) != nullptr, lista.FindField(u"Secret"_s) != nullptr);
    };
    EXPECT_EQ(coloaneleListei(), std::pair(true, true));
    // Only this year's table loses the column. Last year's still has it, but a list over both
    // years can select only what both contain.
    Con.Execute(u"ALTER TABLE %1 DROP COLUMN Secret"_s.arg(TDateLoc::NumeTabelOferte(Acum())));
    EXPECT_EQ(coloaneleListei(), std::pair(true, false));

    // A field that is widened while another is hidden: both keep their values.
    Con.Execute(u"UPDATE %1 SET Santier='abc', Secret=4"_s.arg(anulTrecut));
    // Changed directly in the definitions, so the running module does not know of it; the restart
    // below applies it.
    Executa({u"UPDATE CampuriSupOfCom SET Lungime=50 WHERE Nume='Santier'"_s,
             u"UPDATE CampuriSupOfCom SET VizibilInOferte='' WHERE Nume<>'Santier'"_s});
    // Modul has to be taken anew, because Porneste destroys the engine that owned the old one.
    Modul = &Porneste();
    // Hiding a field leaves its column and data in place, and widening Santier does not lose its
    // text.
    EXPECT_THAT(Citeste(u"SELECT Santier, Secret FROM "_s + anulTrecut), ElementsAre("abc|4"));
    EXPECT_EQ(Modul->CautaTabelOfertaDupaID(oferta, 1)->FieldByName(u"Santier"_s).Size(), 50);
    // Changing a column may mean rebuilding the table, which must not cost it its indexes.
    EXPECT_EQ(Con.GetIndexNames(anulTrecut).size(), 5);
    EXPECT_EQ(Engine().RS()->FTrsFN->TranslateFieldName(u"Santier"_s), u"Șantier"_s);
}

TEST_P(Interogari, TheExtraFieldsOfAnOlderCatalogueAreMergedOnce) {
    // The database already knows the field with length 5, visible in orders. The older catalogue
    // brings the same field as ETAJ with length 10, so the two must meet regardless of case.
    Con.Execute(
        u"INSERT INTO CampuriSupOfCom (Ordine, Nume, Tip, Lungime, VizibilInComenzi) VALUES('7', 'Etaj', 'String', 5, 'X')"_s);
    TKSClientDataSet valori, vechi;
    for (const QString& camp : {u"Cod"_s, u"Denumire"_s, u"Vizibil"_s}) valori.FieldDefs().Add(camp, ftWideString, 20);
    valori.CreateDataSet();
    Adauga(valori, {u"P"_s, u"Parter"_s, X});
    QBuffer stocate;
    stocate.open(QIODevice::WriteOnly);
    // The list of values is itself a dataset, stored as bytes in the ListaValori field of the
    // older catalogue.
    valori.SaveToStream(stocate);
    const TFieldDef campuri[] = {{u"Nume"_s, ftString, 50},  {u"Tip"_s, ftString, 30},
                                 {u"Lungime"_s, ftInteger},  {u"Editabil"_s, ftBoolean},
                                 {u"ListaValori"_s, ftBlob}, {u"VariabilaRaport"_s, ftString, 30}};
    for (const TFieldDef& camp : campuri) vechi.FieldDefs().Add(camp);
    vechi.CreateDataSet();
    Adauga(vechi, {u"ETAJ"_s, u"String"_s, 10, true, stocate.data(), u" v "_s});
    Engine().VarNV()->FccDateCache->SaveTable(vechi, u"!CampuriSupOferta.cds"_s);
    // The archive is written out so that the next engine, started on the same plant, finds the
    // older table.
    Engine().VarNV()->FccDateCache->ArhivaNV_SaveMemoryArchive();
    // The first start merges, the second must change nothing more. Modul is not renewed, so the
    // checks below go through Engine().
    Porneste();
    Porneste();

    // One row remains. Order, name and visibility in orders come from the database; the greater
    // length, the visibility and editing in offers and the trimmed variable "v" come from the
    // older catalogue.
    EXPECT_THAT(
        Citeste(
            u"SELECT Ordine, Nume, Lungime, VizibilInOferte, VizibilInComenzi, EditabilInOferte, VariabilaRaport FROM CampuriSupOfCom"_s),
        ElementsAre("7|Etaj|10|X|X|X|v"));
    EXPECT_FALSE(Engine().VarNV()->FccDateCache->TableExists(u"!CampuriSupOferta"_s));
    const TListaCodDen* lista = Engine().StrLists()->ListeCodDenCampuriSup.ItemByName(u"Etaj"_s);
    ASSERT_NE(lista, nullptr);
    EXPECT_EQ(lista->IntoarceDenumire(u"P"_s), u"Parter"_s);
}

TEST_P(Interogari, RowsAreBroughtIntoFormBeforeTheyArePosted) {
    // Numbers below 1 become 1, so -3 selects the first table while 3 stays as it is.
    Modul->SeteazaTabel_StocProfile(-3);
    Modul->SeteazaTabel_StocProfileResturi(3);
    EXPECT_EQ(std::pair(Modul->NrTabel_StocProfile(), Modul->NrTabel_StocProfileResturi()), std::pair(1, 3));
    RandNou(Modul->utStocProfileResturi, {u"Cod"_s, u"A"_s, u"Bara"_s, u"x"_s});
    RandNou(Modul->utStocProfileResturi, {u"Cod"_s, u"B"_s, u"Bara"_s, u" "_s});
    // On posting, the rows are numbered, "x" becomes a capital X and a lone blank becomes empty.
    EXPECT_THAT(Citeste(u"SELECT ID, Bara, Culoare, SufixCod FROM StocProfile03 ORDER BY 1"_s),
                ElementsAre("1|X||", "2|||"));
    RandNou(Modul->uqDealer, {u"Dealer"_s, u"D"_s});
    EXPECT_THAT(Citeste(u"SELECT NrCheie FROM Dealer"_s), ElementsAre("?"));

    const QString bare = u"NrBareOdata"_s, dubla = u"OptimizareDubla"_s;
    RandNou(Modul->uqSetariOptiProfile, {u"Cod"_s, u"T"_s, u"Culoare"_s, u"Alb"_s, bare, 0, dubla, u""_s});
    // The edits build on each other, so their order matters. Several bars at once (3) switch
    // double optimisation on, 0 leaves it, 1 clears it, and setting it by hand returns the number
    // of bars from 1 to 0.
    const std::pair<QVariantList, std::string> editari[] = {
        {{bare, 3}, "3|X|0"}, {{bare, 0}, "0|X|0"}, {{bare, 1}, "1||0"}, {{dubla, X}, "0|X|0"}};
    for (const auto& [valori, asteptat] : editari) {
        Modul->uqSetariOptiProfile.Edit();
        Scrie(Modul->uqSetariOptiProfile, valori);
        EXPECT_THAT(Citeste(u"SELECT NrBareOdata, OptimizareDubla, ModificatDe FROM SetariOptiProfile01"_s),
                    ElementsAre(asteptat));
    }
}

TEST_P(Interogari, AVariantIsLaidOverItsMachineSettings) {
    RandNou(Modul->utSetariCNCDeb, {u"DenumireDoc"_s, u"Hala"_s});
    // Variant V covers a field that no longer exists, two emptied values and a number. W holds a
    // text for a numeric field and serves the failure below.
    Con.Execute(
        u"INSERT INTO SetariMasini_Variante (DenumireDoc, Varianta, NumeCamp, Valoare) VALUES ('Hala', 'V', "
        u"'Aa_Sters', '1'), ('Hala', 'V', 'Domeniu1', ''), "
        u"('Hala', 'V', 'Deb_GrosimeDisc', '4.5'), ('Hala', 'V', 'OptiPrToc', ''), ('Hala', 'W', 'Domeniu2', 'mult')"_s);
    const auto setari = Modul->CreazaUniQuerySetariMasiniCuVar(u"Hala"_s, u"V"_s, false, true);
    ASSERT_NE(setari, nullptr);
    // An empty value in the variant is an override too and clears the field, whereas Domeniu2,
    // which V does not mention, keeps its base value of 4000.
    EXPECT_TRUE(setari->FieldByName(u"Domeniu1"_s).IsNull());
    EXPECT_EQ(setari->FieldByName(u"Domeniu2"_s).AsInteger(), 4000);
    EXPECT_EQ(setari->FieldByName(u"Deb_GrosimeDisc"_s).AsFloat(), 4.5);
    // Joined to check both at once: the variant empties OptiPrToc, while OptiPrPrag keeps its X.
    EXPECT_EQ(setari->FieldByName(u"OptiPrToc"_s).AsString() + setari->FieldByName(u"OptiPrPrag"_s).AsString(), X);
    setari->First();
    // The combined row must not stay on the server, although the query can still move through it.
    EXPECT_THAT(Citeste(u"SELECT DenumireDoc FROM SetariMasiniCuVar"_s), IsEmpty());
    // Laying V over the base also tidies its rows: the one for the missing field is gone and the
    // others record the base value. W was not opened, so its base value is still null, shown as
    // "-".
    EXPECT_THAT(Citeste(u"SELECT NumeCamp, ValoareBaza FROM SetariMasini_Variante ORDER BY 1"_s),
                ElementsAre("Deb_GrosimeDisc|3", "Domeniu1|300", "Domeniu2|-", "OptiPrToc|X"));

    EXPECT_EQ(Modul->CreazaUniQuerySetariMasiniCuVar(u"Alta"_s, {}), nullptr);
    EXPECT_EQ(Modul->CreazaUniQuerySetariMasiniCuVar(u"Hala"_s, u"Z"_s), nullptr);
    // With the third argument true an unknown variant is accepted instead of giving nullptr.
    EXPECT_NE(Modul->CreazaUniQuerySetariMasiniCuVar(u"Hala"_s, u"Z"_s, true), nullptr);
    // The text "mult" cannot become a number, so the variant is refused with an exception.
    EXPECT_THROW(Modul->CreazaUniQuerySetariMasiniCuVar(u"Hala"_s, u"W"_s), EConvertError);
    TStringList variante;
    Modul->CreazaListaVarianteSetariMasini(u"Hala"_s, variante, true);
    EXPECT_THAT(variante.ToQStringList(), ElementsAre(u"Bază"_s, u"V"_s, u"W"_s));
}

TEST_P(Interogari, ACncNumberIsGivenBackOnlyWhileItIsTheLast) {
    const QString hala = u"Hala"_s;
    for (const QString& nume : {hala, u"Alta"_s}) RandNou(Modul->utSetariCNCDeb, {u"DenumireDoc"_s, nume});
    const auto urmatorul = [&](const QString& nume) {
        return Modul->IntoarceSiIncrementeaza_NumarFisierCNC_utSetariCNCDeb(nume);
    };
    Modul->Salveaza_NumarFisierCNC_cdsSetariCNCDeb(hala, 6);
    EXPECT_EQ(urmatorul(hala), 7);
    EXPECT_EQ(urmatorul(hala), 8);
    // Number 8 has been given out since, so returning 7 changes nothing and the next number is 9.
    Modul->DecrementeazaDacaELaFel_NumarFisierCNC_cdsSetariCNCDeb(hala, 7);
    EXPECT_EQ(urmatorul(hala), 9);
    // Now 9 is the last one given, so it is taken back and the counter ends at 8.
    Modul->DecrementeazaDacaELaFel_NumarFisierCNC_cdsSetariCNCDeb(hala, 9);
    // An unknown machine yields 0 and gets no row, as the table below shows.
    EXPECT_EQ(urmatorul(u"Niciuna"_s), 0);
    EXPECT_THAT(Citeste(u"SELECT DenumireDoc, NrExportCNC FROM SetariMasini ORDER BY 1"_s),
                ElementsAre("Alta|0", "Hala|8"));
}

TEST_P(Interogari, EnginesThatRaceShareNoStockLockAndNoCncNumber) {
    constexpr int Motoare = 3, Runde = 20;
    RandNou(Modul->utSetariCNCDeb, {u"DenumireDoc"_s, u"Hala"_s});
    // Even rounds find a row to update and odd ones must create it, so both ways of taking a lock
    // are raced.
    for (int runda = 0; runda < Runde; runda += 2) // half of the locks have a row already
        Con.Execute(u"INSERT INTO Variabile (Cod, Valoare) VALUES('SeOptimizeaza%1', '')"_s.arg(runda));
    // Serves two purposes: it lets the engines start one at a time, and it guards the two result
    // containers.
    std::mutex lacat;
    std::vector<int> castigatori(Runde);
    QSet<int> numere;
    std::barrier deodata(Motoare);
    const auto lucreaza = [&](int nr) {
        std::unique_lock pornire(lacat);
        const auto motor = MotorNou();
        // Must be released before the barrier. A thread waiting there with the mutex held would
        // keep the others from starting, and none would ever pass.
        pornire.unlock();
        TDateLoc& modul = *(*motor)->DateLoc();
        for (int runda = 0; runda < Runde; ++runda) {
            // Brings the three threads together before each round, so that their calls compete for
            // the same lock and counter.
            deodata.arrive_and_wait();
            const bool ocupat = modul.OcupaVariabila(u"SeOptimizeaza%1"_s.arg(runda), u"PC%1"_s.arg(nr));
            const int numar = modul.IntoarceSiIncrementeaza_NumarFisierCNC_utSetariCNCDeb(u"Hala"_s);
            const std::scoped_lock scrie(lacat);
            castigatori[runda] += ocupat;
            numere << numar;
        }
    };
    {
        // The jthreads join when this block ends, so the results are read only after the threads
        // have finished.
        std::vector<std::jthread> fire;
        for (int nr = 0; nr < Motoare; ++nr) fire.emplace_back(lucreaza, nr);
    }
    EXPECT_THAT(castigatori, testing::Each(1));
    // Three engines over 20 rounds draw 60 numbers; a number given twice would leave the set
    // smaller.
    EXPECT_EQ(numere.size(), Motoare * Runde);
}

TEST_P(Interogari, ADatasetBecomesATableAndUpdatesItByKey) {
    const auto tabel = [](int marime, const std::vector<QVariantList>& randuri) {
        auto cds = std::make_unique<TKSClientDataSet>();
        cds->FieldDefs().Add(u"Cod"_s, ftInteger);
        cds->FieldDefs().Add(u"Nume"_s, ftWideString, marime);
        // The wider dataset also has a third column, so the update must add a column to the
        // existing table and not only change rows.
        if (marime > 3) cds->FieldDefs().Add(u"Bifat"_s, ftBoolean);
        cds->CreateDataSet();
        for (const QVariantList& rand : randuri) Adauga(*cds, rand);
        return cds;
    };
    const QString nume = u"Export"_s;
    Modul->SalveazaCDSInTabel(*tabel(3, {{1, u"a"_s}, {2, u"b"_s}}), nume);
    // Rows are matched by Cod: 2 is changed, 3 is added and 1 stays. "schimbat" has 8 characters
    // and the first table allowed 3, so Nume must be widened as well.
    Modul->SalveazaCDSInTabelCuUpdate(*tabel(10, {{3, u"nou"_s, false}, {2, u"schimbat"_s, true}}), nume, 1);
    // Row 1 was not in the update, so its new column is null, shown as "-", while false is stored
    // as an empty text and true as X.
    EXPECT_THAT(Citeste(u"SELECT * FROM Export ORDER BY 1"_s), ElementsAre("1|a|-", "2|schimbat|X", "3|nou|"));
    EXPECT_TRUE(TDateLoc::DropTableIfExistsInDB(nume, Modul->ucDL));
    // The second call finds no table and reports false instead of failing.
    EXPECT_FALSE(TDateLoc::DropTableIfExistsInDB(nume, Modul->ucDL));
}

} // namespace
