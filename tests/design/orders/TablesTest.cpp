// The working tables of an order, its pictures, its rows in the local database, and the editing of its accessories.
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "containers/BazaDateCDS.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/orders/SelectieAccesorii.h"
#include "tests/design/orders/OrderFixture.h"

#include <QScopedValueRollback>

namespace {

using Tables = TOrderFixture;

TEST_F(Tables, ANewOrderTakesCurrenciesGlobalValuesAndGasketsFromTheCatalogue) {
    order->SetValutaBaza(u"EUR"_s);
    EXPECT_EQ(order->ValoareValutaBaza(), 5);
    // Global values are looked up with regard to case: "Transport" gives 100, "transport" finds
    // nothing and yields 0 instead of an error.
    EXPECT_EQ(std::pair(order->GlobalValuesValue(u"Transport"_s), order->GlobalValuesValue(u"transport"_s)),
              std::pair(100.0, 0.0));

    // A series that the catalogue lacks neither takes nor changes the gaskets of another.
    order->FSerieProfile = u"Lipsa"_s;
    EXPECT_EQ(order->TipGarnituriFer(), u""_s);
    // No row belongs to the series Lipsa, so this has to be dropped. Had it landed on the row with
    // EPDM, the column would read "TPE TPE".
    order->SetTipGarnituriFer(u"TPE"_s);
    EXPECT_EQ(Column(*order->FcdsSetariSeriiLoc, u"TipGarnituriFereastra"_s), u"TPE EPDM"_s);
    EXPECT_EQ(order->TipGarnituriUsa(), u""_s);
}

TEST_F(Tables, ConsumptionRowsAreRenumberedAndSplitByPosition) {
    TDataSet& rows = *order->FConsumElement;
    // Sorting by code fixes the order in which Column joins the values: a, b, c, d.
    rows.SetIndexFieldNames(u"Cod_Mag"_s);
    for (const auto& [code, position] : {std::pair(u"a"_s, 2), {u"b"_s, 5}, {u"c"_s, 2}, {u"d"_s, 3}})
        AddRow(rows, {{u"Cod_Mag"_s, code}, {u"Pozitie"_s, position}});
    // The positions start as 2 5 2 3. The swap must treat both numbers in one pass and gives 5 2 5
    // 3; two plain replacements in a row would merge the groups. Moving 3 to 3 changes nothing.
    TComandaCFU::InverseazaPozitieInConsum(rows, 2, 5);
    TComandaCFU::ModificaPozitieInConsum(rows, 3, 3);
    EXPECT_EQ(Column(rows, u"Pozitie"_s), u"5 2 5 3"_s);
    order->Genereaza_ConsumElementPozitieBaza();
    EXPECT_EQ(order->ConsumElementPozitieBaza(5)->RecordCount(), 2);
    // A position without rows has no table at all, so callers must expect null rather than an
    // empty table.
    EXPECT_EQ(order->ConsumElementPozitieBaza(4), nullptr);
}

TEST_F(Tables, EachBlockerHasOneRow) {
    // Four lines go in: BLK, an unknown code after a space, an empty line, and BLK with a trailing
    // space. After trimming, the last one repeats the first, so one row remains, under the
    // catalogue's name.
    order->AdaugaBlocatoriLaDetaliiBlocatori(u"BLK\r\n LIPSA\r\n\r\nBLK "_s, engine.TabConsDeb()->cdsArticoleFeronerie);
    EXPECT_EQ(Column(*order->FDetaliiBlocatori, u"Denumire"_s), u"Inchidere"_s);
}

TEST_F(Tables, GlassImagesAreKeptWhileAnOpeningUsesThem) {
    EXPECT_TRUE(order->AdaugaImagineTermopan(u"24 Mat"_s));
    for (const QString& name : {u"24 Mat"_s, u"28 Clar"_s, u"Lipsa"_s})
        EXPECT_FALSE(order->AdaugaImagineTermopan(name));
    EXPECT_EQ(Column(*order->FImgTermopan, u"LatimeMaxPlaca"_s), u"1000"_s);
    for (const QString& name : {u"A"_s, u"B"_s}) AddRow(*order->FImgTermopan, {{u"Denumire"_s, name}});
    // The glass is used by a member of a panel, so the search must descend into panels. A and B
    // are used nowhere and lie next to each other, which exposes a loop that skips the row after a
    // deleted one.
    AddPanelOfTwo(*order).FereastraUsa(1)->OchiRadacina()->FTermopan.Denumire = u"24 Mat"_s;
    order->StergeImaginiTermopaneInexistente();
    EXPECT_EQ(Column(*order->FImgTermopan, u"Denumire"_s), u"24 Mat"_s);
}

TEST_F(Tables, AProfileIsPaintedWithItsTextureAlongItsDirection) {
    TProfil profile;
    profile.CulBaza.RGBInt = 0x123456;
    const auto brush = [&](const QString& image, double angle) {
        profile.CulBaza.DbImageInt = image;
        // The lambda returns a copy of the brush, which therefore outlives this canvas.
        TVCLCanvasEml canvas(*engine.VarNV()->FKSGraphicsGlobal);
        order->SeteazaBrushProfil(canvas, profile, false, angle);
        return canvas.FKSBrush;
    };
    const QString texture = u"Termopan\\Mat.png"_s;
    const QImage lying = brush(texture, 180).Imagine(), upright = brush(texture, 90.5).Imagine();
    ASSERT_FALSE(lying.isNull());
    EXPECT_EQ(upright.size(), lying.size().transposed());
    // Swapped sizes would also fit a mirrored picture or a turn the other way. A clockwise quarter
    // turn is what brings the top left pixel to the top right.
    EXPECT_EQ(upright.pixel(upright.width() - 1, 0), lying.pixel(0, 0));
    EXPECT_GT(brush(texture, 45).Imagine().height(), lying.height());
    for (const QString& other : {u"Lipsa.png"_s, u"..\\Valuta.cds"_s}) EXPECT_EQ(brush(other, 0).Color(), 0x123456);
    // The texture was asked for at three angles, yet there are two rows in total, so a repeated
    // request can't add a row each time.
    EXPECT_EQ(order->FDbImage->RecordCount(), 2);
}

// Columns that need a value and are given none get a number of their own.
void InsertRow(TSqlConnection& db, const QString& table, QVariantMap values) {
    // The counter lives on between calls, so generated keys don't collide. They start at 1001,
    // above the 9 and 301 that the test sets itself.
    static int number = 1000;
    TSqlQuery required(&db);
    required.Open(u"SELECT name FROM pragma_table_info('%1') WHERE \"notnull\" AND dflt_value IS NULL"_s.arg(table));
    for (const QString& column : Column(required, u"name"_s).split(u' ', Qt::SkipEmptyParts))
        if (!values.contains(column)) values[column] = ++number;
    QVariantList parameters;
    for (const auto& [column, value] : values.asKeyValueRange()) parameters << column << value;
    // Names can't be bound as parameters, so they go into the text. Columns A and B give "(A, B)
    // VALUES (:A, :B)": the format supplies the first colon, the separator the others.
    db.Execute(u"INSERT INTO %1 (%2) VALUES (:%3)"_s.arg(table, values.keys().join(u", "), values.keys().join(u", :")),
               parameters);
}

TEST(DatabaseRows, AreReadOverTheFileAndPartlyWrittenBack) {
    const TTestEngine engine;
    TSqlConnection& db = engine->DateLoc()->ucDL;
    const TDateTime today = TDateTime::Now();
    const QString offers = TDateLoc::NumeTabelOferte(today);
    InsertRow(db, u"Clienti"_s, {{u"IDUnicClient"_s, u"C1"_s}, {u"Nume1"_s, u"Din tabel"_s}});
    InsertRow(db, u"Clienti"_s, {{u"IDUnicClient"_s, u"C2"_s}, {u"Nume1"_s, u"Dupa CIF"_s}, {u"CIF"_s, u"RO7"_s}});
    InsertRow(
        db, offers,
        {{u"IDUnicOferta"_s, u"O1"_s}, {u"Obs"_s, u"Oferta"_s}, {u"Dealer"_s, u"D"_s}, {u"AprobatTehnic"_s, u"ana"_s}});
    InsertRow(db, offers, {{u"IDUnicOferta"_s, u"O2"_s}, {u"Dealer"_s, u"Altul"_s}});
    InsertRow(db, u"Comenzi"_s,
              {{u"CodUnic"_s, 9}, {u"IDUnicOferta"_s, u"O1"_s}, {u"Obs"_s, u"Comanda"_s}, {u"CodCicluProd"_s, 301}});
    const auto saved = NewOrder(*engine);
    saved->FIDUnicOferta = u"O1"_s;
    saved->SetIDUnicClient(u"C1"_s);
    // The identifier leads to client C1, the CIF to C2. Which name appears later tells by which of
    // them the client was looked up.
    saved->Stocat().FDateClient.CIF = u"RO7"_s;
    const QByteArray file = saved->Salveaza();

    TComandaCFU offer(engine.get()), firm(engine.get()), old(engine.get());
    EXPECT_TRUE(offer.Deschide(file, {.DataTabelO = today, .TipListaDeschidere = tlOferte}).swGasitInListaDeOferte);
    // The remark comes from the offer's row and the name from C1. The field is found as DEALER
    // although the column is written Dealer.
    EXPECT_EQ(offer.DateOferta().Obs + offer.DateClient().Nume1 + offer.FDateTabelSursa.Value(u"DEALER"_s),
              u"OfertaDin tabelD"_s);
    EXPECT_TRUE(offer.DateOferta().EsteAprobataT);

    engine->SetariNV()->MediuDeLucru_cbxCIFClientUnic = true;
    // Opened as an order, the row in Comenzi wins over that of the offer, and with the setting on
    // the client is found by CIF.
    EXPECT_TRUE(firm.Deschide(file, {.DataTabelO = today, .CodUnicComanda = 9, .TipListaDeschidere = tlComenzi}).Ok);
    EXPECT_EQ(std::tuple(firm.DateOferta().Obs, firm.DateClient().Nume1, firm.FCodCicluProd),
              std::tuple(u"Comanda"_s, u"Dupa CIF"_s, 301));
    // Saving writes the name of C1, not the one that was read by CIF.
    EXPECT_EQ(Element(DocumentOf(firm.Salveaza(), *engine), u"FDateClient"_s).GetAttribute(u"Nume1"_s), u"Din tabel"_s);

    // Without the offers table of its year not even the order's row is read.
    EXPECT_FALSE(old.Deschide(file, {.DataTabelO = TDateTime::FromDate(2001, 1, 1),
                                     .CodUnicComanda = 9,
                                     .TipListaDeschidere = tlComenzi})
                     .swGasitInListaDeOferte);
    EXPECT_EQ(old.FCodCicluProd, -1);

    const auto dealers = [&] {
        TSqlQuery rows(&db);
        // UNION ALL keeps equal names, so the three rows stay visible: O1, O2, then the order.
        rows.Open(u"SELECT Dealer FROM %1 UNION ALL SELECT Dealer FROM Comenzi"_s.arg(offers));
        return Column(rows, u"Dealer"_s);
    };
    // The apostrophe would break a statement that had the value pasted into its text.
    firm.Stocat().FDateOferta.Dealer = u"N'ou"_s;
    firm.SalvarePartialDateOfertaInTabel();
    EXPECT_EQ(dealers(), u"N'ou Altul N'ou"_s);

    // Errors: writing changes both rows or none; reading changes nothing and does not throw.
    db.Execute(u"CREATE TRIGGER Refuza BEFORE UPDATE ON Comenzi BEGIN SELECT RAISE(ABORT, 'nu'); END"_s);
    firm.Stocat().FDateOferta.Dealer = u"Pierdut"_s;
    EXPECT_THROW(firm.SalvarePartialDateOfertaInTabel(), Exception);
    EXPECT_EQ(dealers(), u"N'ou Altul N'ou"_s);
    db.Execute(u"DROP TABLE Comenzi"_s);
    EXPECT_FALSE(firm.CitesteDateOfertaDinTabel());
    // The failed write leaves the new dealer in memory, and the failed read doesn't overwrite it.
    EXPECT_EQ(firm.DateOferta().Obs + firm.DateOferta().Dealer, u"ComandaPierdut"_s);
}

// A host's editor that knows one article and saves into a text.
class TTextEditor : public ISelectieAccesorii {
public:
    // The text belongs to the test and must outlive the editor, because it is read after the
    // editor is gone.
    explicit TTextEditor(QString& saved) : FSaved(saved) {}

    void Open() override {
        FCatalogue.FieldDefs().Add(u"Cod_Mag"_s, ftWideString, 9);
        FCatalogue.CreateDataSet();
        AddRow(FCatalogue, {{u"Cod_Mag"_s, u"NOU"_s}});
        for (const QString& field : {u"CodInitial"_s, u"Valori"_s}) FList.FieldDefs().Add(field, ftWideString, 30);
        FList.FieldDefs().Add(u"IndexAccVechi"_s, ftInteger);
        FList.CreateDataSet();
        // RecordCount is evaluated before the row is added, so the old indexes are 0, 1 and 2.
        for (const QString& code : {u"A"_s, u"B"_s, u"A"_s})
            AddRow(FList, {{u"CodInitial"_s, code}, {u"Valori"_s, code}, {u"IndexAccVechi"_s, FList.RecordCount()}});
    }
    TDataSet& CatalogueTable() override { return FCatalogue; }
    TDataSet& ListTable() override { return FList; }
    void AddCurrentCatalogueRow() override {
        AddRow(FList, {{u"Valori"_s, ValoareCampText(FCatalogue, u"Cod_Mag"_s)}});
    }
    void SetQuantity(double v) override { Note(u":q"_s + QString::number(v)); }
    void SetPrice(double v) override { Note(u":p"_s + QString::number(v)); }
    void SetRemark(const QString& v) override { Note(u":r"_s + v); }
    void SetDetails(const TAccDetaliiWebMod&) override { FAborts = true; }
    QString BindToGlass(TOchi&) override { return {}; }
    bool Save() override {
        // Details make saving abort, which the order has to turn into a plain failure without
        // letting the exception out.
        if (FAborts) throw EAbort(u""_s);
        FSaved = Column(FList, u"Valori"_s);
        return true;
    }

private:
    // Appends to the current row, so the resulting text shows which setters were called, in what
    // order and on which row.
    void Note(const QString& text) {
        FList.Edit();
        ScrieCampText(FList, u"Valori"_s, ValoareCampText(FList, u"Valori"_s) + text);
        FList.Post();
    }
    QString& FSaved;
    TKSClientDataSet FCatalogue, FList;
    bool FAborts = false;
};

TEST_F(Tables, AccessoriesAreEditedThroughTheHostsEditor) {
    EXPECT_FALSE(order->AddAccessory(u"CHE"_s, 1, 0, {}).Ok || order->DeleteAccessory(u"CHE"_s));

    QString saved;
    // The factory captures a local by reference, so it must be restored when the test ends. It
    // builds a new editor for each action, which thus starts from A B A again.
    const QScopedValueRollback<decltype(FabricaSelectieAccesorii)> editor(
        FabricaSelectieAccesorii, [&](TNVEngine&, TAccesorii&) { return std::make_unique<TTextEditor>(saved); });
    const auto after = [&](bool done) { return done ? saved : u"-"_s; };
    TAccesorii& list = *order->FAccesorii;
    // A price of 0 isn't passed on here, while an empty remark is.
    EXPECT_EQ(after(order->AddAccessory(u"NOU"_s, 2, 0, {}).Ok), u"A B A NOU:q2:r"_s);
    EXPECT_EQ(order->AddAccessory(u"B"_s, 2, 0, {}).Mesaj, u"Nu există articolul: B!"_s);
    // B is missing from the editor's catalogue, but the list has it, so its row is changed in
    // place.
    EXPECT_EQ(after(order->AddOrModifyAccessory(u"B"_s, 2, 5, {})), u"A B:q2:p5 A"_s);
    EXPECT_EQ(after(order->DeleteAccessory(u"A"_s)), u"B"_s);
    // Here the empty quantity means "leave it", whereas 0 is a real price and is set.
    EXPECT_EQ(after(order->ModifyAccessoryByIndex(list, 2, {}, 0, u"x"_s)), u"A B A:p0:rx"_s);
    EXPECT_EQ(after(order->DeleteAccessoryByIndex(list, 3)), u"-"_s);
    EXPECT_EQ(after(order->ModifyAccessoryDetailsByIndex(list, 0, {})), u"-"_s);
}

} // namespace
