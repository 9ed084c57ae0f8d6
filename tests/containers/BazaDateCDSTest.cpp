// Catalogues of two series, opened, changed and shared as the parts of an engine do it.
#include "containers/BazaDateCDS.h"

#include "containers/FolderCache.h"
#include "platform/data/Field.h"
#include "platform/data/Filter.h"
#include "tests/containers/ContainerDeProba.h"

#include <QDir>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

// Each test has a temporary folder of its own with one container, A.nv17b, which is filled through
// the same cache that the catalogues under test read from.
class BazaDate : public testing::Test {
protected:
    // Series A and B have all tables; each row tells in its first text whose it is.
    void SetUp() override {
        // The container is saved first, so that the cache is pointed to a file that exists.
        ArhivaNVNoua(Folder.filePath(u"A.nv17b"_s), 17)->Salveaza();
        Cache.SetArhivaNVFile(u"A.nv17b"_s, 17);
        for (const TTabelProba& t : TabeleProba()) {
            // Left out are tables inside other tables, tables kept outside the container, and two
            // more by name, which GlobalTablesOpenAtOnce expects to find closed.
            if (t.Fisier.isEmpty() || !t.InContainer || t.Nume == u"ImaginiSerii"_s || t.Nume == u"ZoneOf"_s) continue;
            // TabeleProba puts S60 where a file name has the code of the series, so this prefix
            // marks the tables of a series. S60Culori.cds is written as ACulori.cds and
            // BCulori.cds.
            if (!t.Fisier.startsWith(u"S60"_s)) {
                Scrie(t.Campuri, t.Fisier, t.Nume);
                continue;
            }
            for (const QString& serie : {u"A"_s, u"B"_s})
                Scrie(t.Campuri, serie + t.Fisier.mid(3), serie + u" "_s + t.Nume);
        }
        // The loop has filled this table with sample rows, which are no series of this container.
        // B goes in before A, so that a list in the order of the file can be told from a sorted
        // one.
        TKSClientDataSet serii;
        Cache.OpenTable(serii, u"SeriiProfile.cds"_s);
        serii.EmptyDataSet();
        for (const auto& [cod, denumire] : {std::pair("B", "Sigma B"), std::pair("A", "Sigma A")}) {
            serii.Append();
            serii.FieldByName(u"Cod"_s).SetAsString(cod);
            serii.FieldByName(u"Denumire"_s).SetAsString(denumire);
            serii.Post();
        }
        // Saved without a name, as the table goes back to the file it was opened from.
        Cache.SaveTable(serii);
    }

    // Writes five sample rows and puts the mark in the first field of the current row, if that
    // field is text. The other four rows keep their sample values, and tests count on that when
    // they filter by the mark.
    void Scrie(const TFieldDefs& campuri, const QString& fisier, const QString& semn) {
        TKSClientDataSet tabel;
        tabel.SetContents(RanduriProba(campuri, 5));
        if (KindOf(tabel.Fields(0).DataType()) == ckText) {
            tabel.Edit();
            tabel.Fields(0).SetAsString(semn);
            tabel.Post();
        }
        Cache.SaveTable(tabel, fisier);
    }

    // The first letter of the file that the table was read from, which for tables of a series is
    // its code here.
    static std::string Al(const TKSClientDataSet& tabel) { // "A", "B", or closed
        return tabel.Active() ? tabel.FCache_FileName.first(1).toStdString() : "closed";
    }

    // The folder is declared before the cache, which takes its path from it and has to be
    // destroyed first.
    QTemporaryDir Folder;
    TFolderCache Cache{Folder.path(), nullptr, {}, {}};
};

} // namespace

// An empty list of tables means the global ones; those of a series stay closed until a series is
// selected.
TEST_F(BazaDate, GlobalTablesOpenAtOnce) {
    TBazaDateCDS tab({}, Cache);
    for (const TCNCClientDataSet* t :
         {&tab.cdsSeriiProfile, &tab.cdsValutaEx, &tab.cdsCatAdausuri, &tab.cdsCatListDiverseCat, &tab.cdsSprIntCul,
          &tab.cdsDesenArtFer, &tab.cdsValoriGlobale})
        EXPECT_TRUE(t->Active()) << t->Name().toStdString();
    EXPECT_FALSE(tab.cdsImaginiSerii.Active()); // this container has none
    EXPECT_FALSE(tab.cdsZoneOf.Active());
    EXPECT_FALSE(tab.cdsProfile.Active());
    EXPECT_EQ(tab.cdsTipuriUmplutura.IndexFieldNames(), "Denumire");
    EXPECT_FALSE(tab.cdsManopera.LogChanges());

    // With a list, the tables it names are opened and the others are not. The third argument
    // switches the log of changes on, and a false fourth one opens nothing.
    TBazaDateCDS cateva({tabManopera, tabProfile}, Cache, true);
    EXPECT_TRUE(cateva.cdsManopera.Active());
    EXPECT_TRUE(cateva.cdsManopera.LogChanges());
    EXPECT_FALSE(cateva.cdsAccesorii.Active());
    EXPECT_FALSE(TBazaDateCDS({}, Cache, false, false).cdsManopera.Active());
}

TEST_F(BazaDate, SeriesAreSelected) {
    // Nothing is open at the start, so what the checks find was opened by SeteazaSerie.
    TBazaDateCDS tab({}, Cache, false, false);
    TCNCClientDataSet* const aleSeriei[] = {
        &tab.cdsProfile,          &tab.cdsProfilePreturi, &tab.cdsCulori,
        &tab.cdsCuloriPlc,        &tab.cdsCuloriApl,      &tab.cdsCuloriAplExOptiPtConsum,
        &tab.cdsListaSeturi,      &tab.cdsFeronerie,      &tab.cdsOptionaleFerArt,
        &tab.cdsDesenSetFer,      &tab.cdsOptionaleFer,   &tab.cdsTipGarnituri,
        &tab.cdsSipciSiGarnituri, &tab.cdsMontaj,         &tab.cdsScurgere,
        &tab.cdsImbinariColt,     &tab.cdsOptiuniSel,     &tab.cdsTransmitPrComb,
        &tab.cdsParamPerformanta, &tab.cdsRezistentaCcv};
    // Expects the same letter, or "closed", for each table of the list, and names the one that
    // differs.
    const auto toate = [&](const char* ale) {
        for (const TCNCClientDataSet* t : aleSeriei) EXPECT_EQ(Al(*t), ale) << t->Name().toStdString();
    };
    EXPECT_TRUE(tab.SeteazaSerie(u"Sigma A"_s));
    EXPECT_EQ(tab.FSerieProfile, "Sigma A");
    toate("A");
    EXPECT_TRUE(tab.SeteazaSerie(u"Sigma B"_s));
    EXPECT_EQ(tab.FSerieProfile, "Sigma B");
    toate("B");
    // An unknown series does not leave the former one in place: the name is emptied and its tables
    // are closed.
    EXPECT_FALSE(tab.SeteazaSerie(u"Sigma C"_s));
    EXPECT_EQ(tab.FSerieProfile, "");
    toate("closed");
    // In the order of the rows in the file, not of the alphabet.
    EXPECT_EQ(tab.DenumiriiSeriiProfile(), QStringList({u"Sigma B"_s, u"Sigma A"_s}));

    // Whoever sees the name may rely on every table.
    tab.SeteazaSerie(u"Sigma A"_s);
    // One table moves to B while the others stay with A. No single name is true of them all, so it
    // is emptied, until a full selection brings them together again.
    EXPECT_TRUE(tab.SeteazaSerie(u"Sigma B"_s, {tabOptionaleFer}));
    EXPECT_EQ(Al(tab.cdsOptionaleFer), "B");
    EXPECT_EQ(Al(tab.cdsProfile), "A");
    EXPECT_EQ(tab.FSerieProfile, "");
    EXPECT_TRUE(tab.SeteazaSerie(u"Sigma A"_s));
    toate("A");
    // A partial selection of the series that is already there leaves the tables in agreement, so
    // the name stays.
    EXPECT_TRUE(tab.SeteazaSerie(u"Sigma A"_s, {tabProfile}));
    EXPECT_EQ(tab.FSerieProfile, "Sigma A");

    // A table that the series lacks is closed, and that is all there is of it.
    Cache.DeleteFile(u"BMontaj.cds"_s);
    EXPECT_TRUE(tab.SeteazaSerie(u"Sigma B"_s));
    EXPECT_FALSE(tab.cdsMontaj.Active());
    EXPECT_EQ(tab.FSerieProfile, "Sigma B");
}

TEST_F(BazaDate, SelectingAgainKeepsWhereCallersAre) {
    TBazaDateCDS tab({tabSeriiProfile, tabProfile}, Cache);
    tab.cdsSeriiProfile.SetIndexFieldNames(u"Cod"_s);
    // By Cod the last row is B. Selecting the series of the other row must not move the caller
    // from it.
    tab.cdsSeriiProfile.Last();
    tab.SeteazaSerie(u"Sigma A"_s);
    EXPECT_EQ(tab.cdsSeriiProfile.FieldByName(u"Cod"_s).AsString(), "B");

    tab.cdsProfile.SetIndexFieldNames(u"Denumire"_s);
    // The filter hides the one marked row, which leaves four of the five.
    tab.cdsProfile.SetFilter(u"Cod_Mag<>'A Profile'"_s);
    tab.cdsProfile.SetFiltered(true);
    tab.cdsProfile.MoveBy(2);
    const QVariant rand = tab.cdsProfile.FieldByName(u"Cod_Mag"_s).Value();
    // The table is selected again under an index, a filter and a position, and has to come back
    // with all three.
    tab.SeteazaSerie(u"Sigma A"_s);
    EXPECT_EQ(tab.cdsProfile.FieldByName(u"Cod_Mag"_s).Value(), rand);
    EXPECT_EQ(tab.cdsProfile.RecordCount(), 4);
    EXPECT_EQ(tab.cdsProfile.IndexFieldNames(), "Denumire");
}

TEST_F(BazaDate, MissingFilesWhenReopened) {
    TBazaDateCDS tab({}, Cache);
    Cache.DeleteFile(u"Manopera.cds"_s);
    Cache.DeleteFile(u"Valuta.cds"_s);
    // With false, a table whose file is gone keeps the rows it had, both when it is named and when
    // the list is left empty.
    tab.RedeschideTabele(false, {tabManopera, tabValuta});
    tab.RedeschideTabele();
    EXPECT_EQ(tab.cdsManopera.RecordCount(), 5);
    EXPECT_EQ(tab.cdsValutaEx.RecordCount(), 5);
    // With true, such a table is closed, but just the ones in the list are looked at: Valuta lacks
    // its file too and stays open.
    tab.RedeschideTabele(true, {tabManopera});
    EXPECT_FALSE(tab.cdsManopera.Active());
    EXPECT_TRUE(tab.cdsValutaEx.Active());
    // Without a list this reaches Valuta as well, while tables that still have their files stay
    // open.
    tab.RedeschideToateTabele();
    EXPECT_FALSE(tab.cdsValutaEx.Active());
    EXPECT_TRUE(tab.cdsAccesorii.Active());
}

TEST_F(BazaDate, CataloguesSeeWhatOthersSave) {
    // Two catalogues on one cache, as two parts of the program would have them.
    TBazaDateCDS a({}, Cache), b({}, Cache);
    b.SeteazaSerie(u"Sigma A"_s);
    // These two are opened by file name, not through the catalogue's own selection, and still have
    // to be refreshed below.
    Cache.OpenTable(b.cdsSchimbareProfile, u"A_S70Standard_Profile.cds"_s);
    Cache.OpenTable(b.cdsAccesoriiCuloriInt, u"AccesoriiCuloriRAL.cds"_s);
    a.cdsTipuriUmplutura.Append();
    a.cdsTipuriUmplutura.FieldByName(u"Denumire"_s).SetAsString(u"24 Clar"_s);
    a.cdsTipuriUmplutura.Post();
    a.SaveTable(a.cdsTipuriUmplutura);
    // What another catalogue saves is not seen until the table is reopened. The search goes by
    // Denumire, the index that the reopened table must have kept.
    EXPECT_FALSE(b.cdsTipuriUmplutura.FindKey({u"24 Clar"_s}));
    b.RedeschideTabele(false, {tabTipuriUmplutura});
    EXPECT_TRUE(b.cdsTipuriUmplutura.FindKey({u"24 Clar"_s}));
    EXPECT_EQ(b.cdsTipuriUmplutura.IndexFieldNames(), "Denumire");

    // Each of the three files loses one of its five rows.
    for (const char* fisier : {"ACulori.cds", "A_S70Standard_Profile.cds", "AccesoriiCuloriRAL.cds"}) {
        TKSClientDataSet tabel;
        Cache.OpenTable(tabel, fisier);
        tabel.Delete();
        Cache.SaveTable(tabel);
    }
    // With a list, the named table alone is read again: cdsCulori has four rows,
    // cdsSchimbareProfile still five.
    b.RedeschideToateTabele({tabCulori});
    EXPECT_EQ(b.cdsCulori.RecordCount(), 4);
    EXPECT_EQ(b.cdsSchimbareProfile.RecordCount(), 5);
    // Without a list, the tables opened by file name are read again too.
    b.RedeschideToateTabele();
    EXPECT_EQ(b.cdsSchimbareProfile.RecordCount(), 4);
    EXPECT_EQ(b.cdsAccesoriiCuloriInt.RecordCount(), 4);
}

TEST(ValutaComenzii, NamesAndRatesAreCleaned) {
    TKSClientDataSet valute;
    valute.SetContents(RanduriProba(CampuriProba(u"Valuta"_s), 1));
    TField &nume = valute.FieldByName(u"Denumire"_s), &curs = valute.FieldByName(u"Valoare"_s);
    // One handler serves both fields and corrects the value in the field that has changed: spaces
    // around a name go, and a negative or cleared rate becomes 0.
    nume.OnChange = curs.OnChange = TBazaDateCDS::cdsValutaChange;
    valute.Edit();
    nume.SetAsString(u" EU "_s);
    EXPECT_EQ(nume.AsString(), "EU");
    curs.SetAsFloat(4.97);
    EXPECT_EQ(curs.AsFloat(), 4.97);
    curs.SetAsFloat(-1);
    EXPECT_EQ(curs.Value(), 0.0);
    curs.Clear();
    EXPECT_EQ(curs.Value(), 0.0);
}

TEST(CNCClientDataSet, CriteriaOnLines) {
    TCNCClientDataSet tabel;
    tabel.FieldDefs().Add(u"Nr"_s, ftInteger);
    tabel.FieldDefs().Add(u"Lista"_s, ftWideMemo);
    tabel.CreateDataSet();
    for (const char* lista : {"A\r\n>B<\r\n C", "B", "A\n>B", "a", "", " \r\n"}) {
        tabel.Append();
        // A row counts only once it is posted, so the rows get the numbers 1 to 6.
        tabel.FieldByName(u"Nr"_s).SetAsInteger(tabel.RecordCount() + 1);
        tabel.FieldByName(u"Lista"_s).SetAsString(lista);
        tabel.Post();
    }
    // Gives the numbers of the visible rows as one string, which works while they have a single
    // digit. Earlier criteria are dropped first, so that each check stands alone.
    const auto trec = [&tabel](const TCriteriuListaCRLF& criteriu) {
        tabel.ResetezaToateFiltrele();
        tabel.AdaugaLaFiltruListaCRLF(criteriu);
        std::string numere;
        for (TBookmark rand : tabel.VisibleRows()) numere += char('0' + tabel.Row(rand).Whole(0));
        return numere;
    };
    EXPECT_EQ(trec({u"Lista"_s, u"B"_s, u">"_s, u"<"_s}), "123456"); // only while Filtered
    tabel.SetFiltered(true);
    // Row 1 has the line with both marks and row 2 the bare text. Rows 5 and 6 pass because they
    // have no lines but blank ones.
    EXPECT_EQ(trec({u"Lista"_s, u"B"_s, u">"_s, u"<"_s}), "1256");
    // The fifth argument keeps rows with blank lists out.
    EXPECT_EQ(trec({u"Lista"_s, u"B"_s, u">"_s, u"<"_s, false}), "12");
    // The sixth also lets row 3 through, whose line has the opening mark but not the closing one.
    EXPECT_EQ(trec({u"Lista"_s, u"B"_s, u">"_s, u"<"_s, false, true}), "123");
    // The line is " C", so the space before it does not count.
    EXPECT_EQ(trec({u"Lista"_s, u"C"_s, {}, {}, false}), "1");
    EXPECT_EQ(trec({u"Lista"_s, u"D"_s, {}, {}, false}), "");
    // A criterion on a field that the table lacks holds nothing back.
    EXPECT_EQ(trec({u"Absent"_s, u"D"_s, {}, {}, false}), "123456");
    trec({u"Lista"_s, u"A"_s, {}, {}, false});
    // Criteria add up: row 1 alone has both A and C among its lines, and it also meets Nr<3.
    tabel.AdaugaLaFiltruListaCRLF({u"Lista"_s, u"C"_s});
    tabel.SetFilter(u"Nr<3"_s);
    EXPECT_EQ(tabel.RecordCount(), 1);
    // This drops the criteria on lines but not the filter's own text, so rows 1 and 2 are left.
    tabel.ResetezaToateFiltrele();
    EXPECT_EQ(tabel.RecordCount(), 2);
    EXPECT_EQ(tabel.Filter(), "Nr<3");
}

TEST(CNCClientDataSet, LocateOnLines) {
    TCNCClientDataSet tabel;
    tabel.FieldDefs().Add(u"Cod"_s, ftWideString, 20);
    tabel.FieldDefs().Add(u"Culoare"_s, ftWideMemo);
    tabel.FieldDefs().Add(u"Lungime"_s, ftFloat);
    tabel.CreateDataSet();
    const struct {
        const char *Cod, *Culoare;
        double Lungime;
    } randuri[] = {{"T60", "Maro\r\nAlb", 6}, {"T60", "Alb", 6.5}, {"T70", "", 6}};
    for (const auto& r : randuri) {
        tabel.Append();
        tabel.FieldByName(u"Cod"_s).SetAsString(r.Cod);
        tabel.FieldByName(u"Culoare"_s).SetAsString(r.Culoare);
        tabel.FieldByName(u"Lungime"_s).SetAsFloat(r.Lungime);
        tabel.Post();
    }
    // Alb is the second line of row 1, so a match may be on a later line than the first.
    EXPECT_TRUE(tabel.LocateCRLF(u"Cod;Culoare"_s, {u"T60"_s, u"Alb"_s}));
    EXPECT_EQ(tabel.RecNo(), 1);
    // Row 1 has the colour too, but not the length. The number is given as text and still found in
    // a field of type ftFloat.
    EXPECT_TRUE(tabel.LocateCRLF(u"Culoare;Lungime"_s, {u"Alb"_s, u"6.5"_s}));
    EXPECT_EQ(tabel.RecNo(), 2);
    EXPECT_TRUE(tabel.LocateCRLF(u"Culoare"_s, {u""_s}));
    EXPECT_EQ(tabel.RecNo(), 3);
    EXPECT_FALSE(tabel.LocateCRLF(u"Cod;Culoare"_s, {u"T70"_s, u"Alb"_s}));
    // Part of a line is no match. A search that fails leaves the position where it was, at row 3.
    EXPECT_FALSE(tabel.LocateCRLF(u"Culoare"_s, {u"Mar"_s}));
    EXPECT_EQ(tabel.RecNo(), 3);
}
