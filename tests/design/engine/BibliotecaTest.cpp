// The function library on texts, small tables and the sample plant's catalogue.
#include "KSComponents/data/FunctiiCDS.h"
#include "containers/BazaDateCDS.h"
#include "design/definitions/engine/GenericComboBox.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/orders/OptiProfileBaza.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/definitions/parts/Profil.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/engine/library/ListeBandouri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/ImpartLat.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "tests/design/engine/Tabele.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <QBuffer>
#include <QDir>
#include <QScopedValueRollback>
#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <ranges>
#include <set>

namespace {

// Checks the function library by feeding it small in-memory tables, windows built on the spot and
// the sample catalogue, then comparing the results with worked values. Tests that only ask
// questions take the library of the shared engine through Library(), so a value they set there has
// to be put back. The fastening tests rewrite profile rows or machine settings and therefore build
// an engine of their own; where a catalogue table itself must differ, a plant is changed before an
// engine is opened on it. Results are often joined into one text, so that a single comparison
// covers order and content.
TFunctiiNV& Library() { return *SharedEngine().FunctiiNV(); }

// Nests a whole table in a blob field by saving it to a memory buffer and loading the field from
// that. The row must already stand on the record that is to receive it.
void PutTable(TDataSet& row, const QString& field, TKSClientDataSet& table) {
    QBuffer blob;
    blob.open(QIODevice::ReadWrite);
    table.SaveToStream(blob);
    // Writing leaves the buffer at its end; without going back to the start the field would load
    // nothing.
    blob.seek(0);
    row.Edit();
    row.FieldByName(field).LoadFromStream(blob);
    row.Post();
}

// Gives the bar B60 a fastening rule, and a fastening of every kind for whatever it meets. Returns the series' profiles.
TDataSet& ProfilesWithRule(TNVEngine& engine, int rule) {
    // The series comes first, because the profiles walked below are those of the series that is
    // set.
    NV_CHECK(engine.TabConsDeb()->SeteazaSerie(u"Sigma 60"_s));
    TDataSet& profiles = engine.TabConsDeb()->cdsProfile;
    // The numbers become seven rows that fill only TipPrindere. Their Profile column stays empty,
    // so no row is tied to a certain neighbour.
    const auto fastenings =
        Table(u"TipPrindere I, Profile W20, Cod W9, C_Otel F, C_Bandou F"_s, u"1 2 3 5 6 7 11"_s.split(u' '));
    // The loop leaves the cursor at the end of the table, so whoever uses the returned profiles
    // has to position it again.
    for (profiles.First(); !profiles.Eof(); profiles.Next()) {
        if (Row(profiles, u"Cod_Mag"_s) != u"B60") continue;
        Set(profiles, {{u"RegulaPrindereBandou"_s, rule}});
        PutTable(profiles, u"PrindereBandou"_s, *fastenings);
    }
    return profiles;
}

// The kinds at both ends of the upright bars, in the order of the openings: "3/3 1/1".
QString KindsOfUprights(TFereastraUsa& window) {
    QStringList kinds;
    for (const TBandouSelectat& at : window.FNVEng->FunctiiNV()->CautaBandouriOVInRama(*window.FToc).ListaBndVert) {
        // An entry of the list holds only indices: the opening within the window, then the bar
        // within that opening. The kinds are read from the window's own bar, where the fastening
        // logic has written them.
        const TProfil& bar = window.FOchiuri[at.IndexOchi]->PImpartLatNereg(at.IndexBandou)->Profil;
        kinds << u"%1/%2"_s.arg(bar.TipPrindere1).arg(bar.TipPrindere2);
    }
    return kinds.join(u' ');
}

TEST(Biblioteca, NamesOfPositionsAreTakenApartAgain) {
    const TDenumireDescompusa parts =
        Library().DeformateazaDenumire(Library().FormateazaDenumire(u"Fereastră"_s, 3, 2, u"A1"_s));
    EXPECT_EQ(std::tie(parts.Nume, parts.NrNume, parts.NrBuc, parts.Codif), std::tuple(u"Fereastră"_s, 3, 2, u"A1"_s));
}

TEST(Biblioteca, OpeningModesGiveTheirSides) {
    const TFunctiiNV& f = Library();
    // The last letter decides the side: S puts the hinges on ppSt and the handle on ppDr, D the
    // other way round. So "OBS" gives ppSt and ppDr.
    for (const QString& code : {u"OBS"_s, u"OBD"_s, u"OS"_s, u"OD"_s}) {
        const TModDeschidere mode = f.ModDeschidere_RO(code);
        EXPECT_EQ(f.CodDeschidere_RO(mode), code);
        // Mirroring the mode and mirroring the code are separate functions and must lead to the
        // same code.
        EXPECT_EQ(f.CodDeschidere_RO(f.DeschidereOpusa_StDr(mode)), f.DeschidereOpusa_RO(code));
        EXPECT_EQ(f.PozitieLaturaBalamale(mode), code.endsWith(u'S') ? ppSt : ppDr);
        EXPECT_EQ(f.PozitieLaturaManerDupaModDeschidere(mode).Latura, code.endsWith(u'S') ? ppDr : ppSt);
    }
    EXPECT_EQ(f.PozitieLaturaBalamale(mdFIX), ppNu);
    EXPECT_EQ(f.PozitieLaturaManerDupaModDeschidere(mdBSUS).Latura, ppJos);
    EXPECT_EQ(f.PozitieLaturaManerDupaModDeschidere(mdBSUS).Referinta, ppDr);
    // The field name alone does not settle the side: with other sides passed in, the same field
    // gives ppSus in one call and ppSt in the next.
    EXPECT_EQ(f.PozitieLaturaDupaCampulReferintaFero(u"CotaManerSusSt"_s, ppSt, ppSt, ppDr), ppSus);
    EXPECT_EQ(f.PozitieLaturaDupaCampulReferintaFero(u"CotaManerSusSt"_s, ppSus, ppSus, ppJos), ppSt);
    EXPECT_EQ(f.PozitieLaturaDupaCampulLaturaFero(u"sus"_s, mdBSUS, ppSus, ppJos), ppNu);
    EXPECT_EQ(f.DeschidereRO(u"OBD"_s, false), u"OBD"_s);
}

TEST(Biblioteca, CatalogueTextsAreRead) {
    const TFunctiiNV& f = Library();
    // Only "ix" after a comma is split off, whatever its case and with or without a space. "R61
    // IX" has no comma and stays a code as a whole.
    for (const auto& [text, code, ix] :
         {std::tuple(u"R61,ix"_s, u"R61"_s, true), {u"R61, IX"_s, u"R61"_s, true}, {u"R61 IX"_s, u"R61 IX"_s, false}}) {
        const TCodOtelSiIx steel = f.ExtrageCodOtelSiIx(text);
        EXPECT_EQ(std::tie(steel.CodOtel, steel.swIx), std::tie(code, ix));
    }
    // X counts only where it stands alone as a variable. In MAXIM it is a letter of a word and in
    // X2 the start of a longer name.
    for (const auto& [formula, found] :
         {std::pair(u"X-20"_s, true), {u"2*X"_s, true}, {u"MAXIM"_s, false}, {u"X2"_s, false}})
        EXPECT_EQ(f.GasitXYPtAcc(formula, u'X'), found) << qPrintable(formula);

    // The offset comes back with its sign turned: 12.5 in the text is -12.5 in C_Dif. The blanks
    // after the commas do not reach the other parts.
    const TDateFunctiePOS place = f.ExtrageDateDinFunctiePOS(u"POS(B, ParentPr, 12.5, K1)"_s, nullptr, {});
    EXPECT_EQ(std::tie(place.CapatCota, place.StartCota, place.C_Dif, place.CodPtPrelucrari),
              std::tuple(ccpB, scpParentPr, -12.5, u"K1"_s));
    EXPECT_EQ(f.NumeCamp_CoteXBlocatori(u"3"_s, false), u"Cote3Blocatori"_s);
    EXPECT_EQ(f.NumeCamp_CoteXBlocatori(u"X"_s, false), u"Cote2Blocatori"_s);
    EXPECT_EQ(f.StrToInaltimeMontaj({}), inm20_100m);
    // Bytes are written as two hexadecimal digits, so 1 keeps its leading zero and becomes 01.
    EXPECT_EQ(f.PregatesteStreamPentruSalvareInSQL("\x01\xAB\xFF", u"SQL Server"_s), u"0x01ABFF"_s);
    double length = 2000;
    f.AdaugaDeviatiiDebitare(length, 0.5, 1, true);
    EXPECT_EQ(length, 2001);
}

TEST(Biblioteca, SubSeriesFilterAndTestAgree) {
    // A list has one entry a line, a code or "code,variant". An empty accepted list admits
    // everything that is not excluded, while one that names only an absent code admits nothing. In
    // the second case "B2,x" lets B2 pass with the variant x but not without one.
    const struct {
        QString Accepted, Excluded, Passing;
    } cases[] = {
        {{}, {}, u"A1| B2| B2|x C'3|"_s},
        {u"A1\nB2,x"_s, u"C'3"_s, u"A1| B2|x"_s},
        {u"B2\nC'3"_s, u"B2,x"_s, u"B2| C'3|"_s},
        {{}, u"B2,x"_s, u"A1| B2| C'3|"_s},
        {u"absent"_s, {}, {}},
    };
    for (const auto& c : cases) {
        const auto profiles = Table(u"Cod_Mag W9, Varianta W9"_s, {u"A1"_s, u"B2"_s, u"B2|x"_s, u"C'3"_s});
        QStringList accepted;
        for (; !profiles->Eof(); profiles->Next())
            if (Library().ProfilAcceptatDeSubSerie(c.Accepted, c.Excluded, Row(*profiles, u"Cod_Mag"_s),
                                                   Row(*profiles, u"Varianta"_s)))
                accepted << Row(*profiles, u"Cod_Mag Varianta"_s);
        EXPECT_EQ(accepted.join(u' '), c.Passing);
        // The filter text has to choose the same rows as the test made row by row above. The
        // apostrophe in C'3 is there because it also delimits texts in a filter.
        profiles->SetFilter(Library().CreazaFiltruExSubSerie(*profiles, c.Accepted, c.Excluded));
        profiles->SetFiltered(true);
        EXPECT_EQ(Rows(*profiles, u"Cod_Mag Varianta"_s), c.Passing);
    }
}

// Keeps in memory what the library needs of a combo box, so that filling and choosing can be
// checked without a user interface. Selected is an index into Items, and -1 means that nothing is
// chosen.
struct TComboBox : IGenericComboBox {
    void Clear() override { Items.clear(), Selected = -1; }
    void Add(const QString& text) override { Items << text; }
    int Count() const override { return int(Items.size()); }
    int IndexOf(const QString& text) const override { return int(Items.indexOf(text)); }
    QString Item(int index) const override { return Items.at(index); }
    int ItemIndex() const override { return Selected; }
    void SetItemIndex(int index) override { Selected = index; }
    // QStringList::value gives an empty text for an index out of range, so no selection reads as
    // no text. Item uses at, which demands a valid index.
    QString Text() const override { return Items.value(Selected); }
    void SetEnabled(bool enabled) override { Enabled = enabled; }

    QStringList Items;
    int Selected = -1;
    bool Enabled = true;
};

TEST(Biblioteca, AnOfferPointOffersForItselfAndADealerlessOneForAll) {
    TFunctiiNV& f = Library();
    // The key of the own point is state of the shared library. The rollback restores it when the
    // test ends, so that later tests do not inherit "55".
    const QScopedValueRollback own(f.FNrCheiePunctOfertare);
    const auto points = Table(u"NrCheie W20, Nume W20, Oras W20, Dealer W20, CodPunctOfertare W20"_s,
                              {u"1002|Vest|Arad|D2|P2"_s, u"1001|Est|Iasi|D1|P1"_s, u"7|Centru|Deva||"_s});
    // A point is shown as name, city and key padded with zeros. The key lets the library find the
    // row again from the shown text alone.
    const QString east = u"Est Iasi 00000000000000001001"_s, west = u"Vest Arad 00000000000000001002"_s,
                  centre = u"Centru Deva 00000000000000000007"_s;
    // Point 1001 has a dealer, so both boxes are set to its own values and locked. Point 7 has
    // none and may choose freely, with nothing chosen at first. Key 55 is not in the table and
    // shows up as the only entry "#55", locked as well. The expected lists are sorted, although
    // the table has Vest before Est.
    const struct {
        QString Own;
        QStringList Dealers, Points;
        QString Dealer, Point;
        bool DealerFree, PointFree;
    } cases[] = {{u"1001"_s, {{}, u"D1"_s, u"D2"_s}, {centre, east, west}, u"D1"_s, east, false, false},
                 {u"7"_s, {{}, u"D1"_s, u"D2"_s}, {centre, east, west}, {}, {}, true, true},
                 {u"55"_s, {}, {u"#55"_s}, {}, u"#55"_s, false, false}};
    for (const auto& c : cases) {
        f.FNrCheiePunctOfertare = c.Own;
        TComboBox dealer, point;
        f.InitializeazaListaDealerSiPunctOfertare(*points, dealer, point);
        EXPECT_EQ(std::tie(dealer.Items, point.Items), std::tie(c.Dealers, c.Points)) << qPrintable(c.Own);
        EXPECT_EQ(std::tuple(dealer.Text(), point.Text()), std::tie(c.Dealer, c.Point)) << qPrintable(c.Own);
        EXPECT_EQ(std::tie(dealer.Enabled, point.Enabled), std::tie(c.DealerFree, c.PointFree)) << qPrintable(c.Own);
    }

    TComboBox dealer, point;
    // Choosing a point sets its dealer, and changing the dealer then narrows the points. Index 2
    // is west, so the dealer becomes D2 and the list shrinks to west at index 0.
    dealer.Items = {QString(), u"D1"_s, u"D2"_s}, point.Items = {centre, east, west}, point.Selected = 2;
    f.cboxNumeSiCodPunctOfChange(*points, dealer, point);
    EXPECT_EQ(dealer.Text(), u"D2"_s);
    f.cboxDealerChange(*points, dealer, point);
    EXPECT_EQ(std::pair(point.Items, point.Selected), std::pair(QStringList{west}, 0));
    // Entry 0 is the empty dealer, which brings all points back. West must stay chosen although
    // its index moves from 0 to 2, so the selection has to follow the text.
    dealer.Selected = 0;
    f.cboxDealerChange(*points, dealer, point);
    EXPECT_EQ(std::pair(point.Items, point.Text()), std::pair(QStringList{centre, east, west}, west));
    EXPECT_EQ(f.CodPunctOfDinNumeSiNrCheie(*points, west), u"P2"_s);
    EXPECT_EQ(f.NumeSiNrCheieDinCodPunctOf(*points, u"P1"_s), east);

    const auto order = NewOrder(SharedEngine());
    // The empty code must not be found, although the row of Centru has an empty code too.
    for (const auto& [code, found] : {std::pair(u"P1"_s, true), {u"P9"_s, false}, {u""_s, false}}) {
        order->Stocat().FDateOferta.CodPunctOfertare = code;
        EXPECT_EQ(f.LocateAtrium(*points, *order), found) << qPrintable(code);
    }
}

TEST(Biblioteca, FilesOfTheMachinesAreFoundByTheirPatterns) {
    const QTemporaryDir root;
    for (const QString& file :
         {u"Azi/M1/a.cnc"_s, u"Azi/M1/b.txt"_s, u"Azi/M2/c.CNC"_s, u"Azi/X1/d.cnc"_s, u"M3/e.cnc"_s}) {
        // The section up to the last but one part is the folder, "Azi/M1" for the first file; it
        // has to exist before the file can be written.
        QDir(root.path()).mkpath(file.section(u'/', 0, -2));
        WriteBytes(root.filePath(file), "x");
    }
    const auto found = [&](const QString& folder) {
        QStringList files;
        Library().CautaFisiereCNC(root.path() + u'\\', folder, u"M*"_s, u"*.cnc"_s, files);
        return files.join(u' ');
    };
    // b.txt fails the file pattern and X1 the folder pattern, while c.CNC passes because case does
    // not count. The paths come back relative to the root, with backslashes.
    EXPECT_EQ(found(u"Azi"_s), uR"(Azi\M1\a.cnc Azi\M2\c.CNC)"_s);
    // Without a folder the pattern M* applies directly below the root. M1 and M2 lie one level
    // deeper, under Azi, and are not reached.
    EXPECT_EQ(found({}), uR"(M3\e.cnc)"_s);
}

TEST(Biblioteca, HardwareLinesKeepTheirIDsAndDuplicatesGetNewOnes) {
    const auto set =
        Table(u"Cod W9, ID I, CantitateInit F, NrCrt I, Latura W9, Referinta W9, Cota F, CotaProcent F, Sortare I"_s,
              {u"A|5"_s, u"B|5"_s, u"C|7"_s});
    // A and B share the ID 5. The first keeps it and the second gets 8, one above the highest ID
    // in the set, 7; C is left as it was. The value returned is 8 too.
    EXPECT_EQ(Library().SeteazaIDulInSetulDeFeronerie(*set), 8);
    EXPECT_EQ(Rows(*set, u"Cod ID"_s), u"A|5 B|8 C|7"_s);
}

// Of a pair, "IE" lies on the face towards which the sash opens and "EI" on the other; one without a face serves both.
TEST(Biblioteca, TheInnerAndTheOuterHandleOfALeafAreFound) {
    const struct {
        QStringList Handles; // code, face, quantity, X for the inactive leaf
        bool ActiveLeaf;
        QString Inwards, Outwards; // the inner and the outer handle of a sash that opens so
    } cases[] = {
        {{u"A|E|1"_s, u"B|I|1"_s}, true, u"B A"_s, u"B A"_s},  {{u"A|IE|1"_s, u"B|EI|1"_s}, true, u"A B"_s, u"B A"_s},
        {{u"A||1"_s, u"B|EI|1"_s}, true, u"A B"_s, u"B A"_s},  {{u"A|I|1"_s}, true, u"A -"_s, u"A -"_s},
        {{u"A|I|0"_s, u"B|I|1"_s}, true, u"B -"_s, u"B -"_s}, // the first was taken out of the set
        {{u"A|I|1|X"_s, u"B||1"_s}, true, u"B B"_s, u"B B"_s}, {{u"A||1"_s, u"B|I|1|X"_s}, false, u"B -"_s, u"B -"_s},
    };
    const auto order = NewOrder(SharedEngine());
    TOchi& sash = *PutSash(AddFixedWindow(*order), 500, 700, mdOBS).OchiRadacina();
    for (const bool inwards : {true, false}) {
        sash.SetDeschidereInterior(inwards);
        for (const auto& c : cases) {
            // A line of another type comes first in the set. It has a face and a quantity that
            // would suit, so a search that ignored TipArticol would return K.
            QStringList rows{u"Cremon|K|I|1"_s};
            for (const QString& handle : c.Handles) rows << u"Maner|"_s + handle;
            const auto set = Table(u"TipArticol W9, Cod W9, IntExt W2, Cantitate F, CanatInactiv W1"_s, rows);
            // A successful search leaves the cursor on the row it found, so the code has to be
            // read before the next search moves it.
            const auto code = [&](bool found) { return found ? Row(*set, u"Cod"_s) : u"-"_s; };
            const QString inner = code(Library().LocateTipArticol_RO_ManerInt(*set, c.ActiveLeaf, &sash));
            const QString outer = code(Library().LocateTipArticol_RO_ManerExt(*set, c.ActiveLeaf, &sash));
            EXPECT_EQ(inner + u' ' + outer, inwards ? c.Inwards : c.Outwards) << rows.join(u' ').toStdString();
        }
    }
}

TEST(Biblioteca, CurrenciesConvertOnlyWithBothRates) {
    // The value is multiplied by the rate of the source and divided by that of the target: 10 EUR
    // become 10 * 5 / 1 = 50 RON, and 10 RON become 2 EUR. A rate of zero counts as missing, since
    // nothing can be divided by it.
    const auto rates = Table(u"Denumire W3, Valoare F"_s, {u"RON|1"_s, u"EUR|5"_s, u"NUL|0"_s});
    // A failed conversion returns false and leaves the value at 10. From USD to USD succeeds
    // although the table has no USD, because equal currencies need no rate.
    const struct {
        QString From, To;
        bool Converted;
        double Value;
    } cases[] = {{u"EUR"_s, u"RON"_s, true, 50},  {u"RON"_s, u"EUR"_s, true, 2},   {u"USD"_s, u"USD"_s, true, 10},
                 {u"USD"_s, u"RON"_s, false, 10}, {u"RON"_s, u"USD"_s, false, 10}, {u"RON"_s, u"NUL"_s, false, 10}};
    for (const auto& c : cases) {
        double value = 10;
        EXPECT_EQ(Library().ConversieValuta(*rates, c.From, value, c.To), c.Converted);
        EXPECT_DOUBLE_EQ(value, c.Value);
    }
}

TEST(Biblioteca, ChoicesComeFromTheCatalogue) {
    TFunctiiNV& f = Library();
    EXPECT_EQ(f.MarcaProfile(u"Sigma 60"_s, false), u"Sigma"_s);
    EXPECT_EQ(f.SeparCodCodCulSerie(u"Sigma 60"_s), u"."_s);
    EXPECT_EQ(f.SubSerii(u"Sigma 60"_s, {}).size(), 2u);
    EXPECT_EQ(f.SubSerii(u"Sigma 60"_s, {.Filtru1 = {}, .AtriumLite = true}).size(), 1u);
    EXPECT_EQ(f.GrupeFeronerieLaSeria(u"Sigma 60"_s, u"Renov"_s, false, false), QStringList{u"Standard"_s});
    EXPECT_EQ(f.DenumireArtFero(u"CR1"_s), u"Cremon mic"_s);
    EXPECT_EQ(f.AreInaltimeManerFixa(u"BRO"_s), 1050);
    // An article without a fixed handle height gives no value at all, which keeps it apart from a
    // height of 0.
    EXPECT_EQ(f.AreInaltimeManerFixa(u"CR1"_s), std::nullopt);
    EXPECT_TRUE(f.TermopanFaraSprosuriInterioare(u"24 Mat"_s));
    EXPECT_FALSE(f.TermopanFaraSprosuriInterioare(u"24 Clar"_s));

    QString markups = u"Absent"_s; // the series' only set stands in for it
    EXPECT_TRUE(f.CautaAdausPentruPreluareOrig(markups, u"Sigma 70"_s).endsWith(u"* 1.2"_s));
    // The name is passed by reference and comes back as that of the set really used.
    EXPECT_EQ(markups, u"Standard"_s);
}

// In English the groups A and B and their types sort the other way round.
TEST(Biblioteca, InstallationTypesStandBelowTheirGroup) {
    const TTestPlant plant;
    // A becomes Z and B becomes Y, a1 becomes z and a2 becomes y. Sorted by translation, B stands
    // before A and a2 before a1, while the list still carries the untranslated texts.
    plant.ChangeTable(u"Translation\\Add_English.cds"_s, [](TKSClientDataSet& table) {
        AddRows(table, {u"Text"_s, u"Traducere"_s, u"Categorie"_s}, {u"A|Z|8"_s, u"B|Y|8"_s, u"a1|z|8"_s, u"a2|y|8"_s});
    });
    const TTestEngine engine(plant, {.Language = u"English"_s, .LocalDatabase = false});
    const TFunctiiNV& f = *engine->FunctiiNV();
    // The list comes by value because the headings are marked with a colon in place; without the
    // mark they could not be told from the types in the joined text.
    const auto text = [](TListaMontajGrupat list) {
        for (const int heading : list.Titluri) list.Linii[heading] += u':';
        return list.Linii.join(u' ');
    };
    const QString columns = u"TipMontaj W50, Grupa W50"_s;
    // "B " and " A" carry blanks that must not make groups of their own, and a group of blanks
    // counts as none. The types without a group, c and d, come first and have no heading.
    const auto grouped = Table(columns, {u"d"_s, u"a1|A"_s, u"b|B "_s, u"c| "_s, u"a2| A"_s});
    EXPECT_EQ(text(f.CompleteazaListaMontajGrupat(*grouped)), u"c d B: b A: a2 a1"_s);
    EXPECT_EQ(text(f.CompleteazaListaMontajGrupat(*Table(columns, {u"d"_s, u"c"_s}))), u"c d"_s);
    // A table that lacks the column Grupa altogether is read as if no type had a group.
    EXPECT_EQ(text(f.CompleteazaListaMontajGrupat(*Table(u"TipMontaj W50"_s, {u"d"_s, u"c"_s}))), u"c d"_s);
    EXPECT_EQ(text(f.CompleteazaListaMontajGrupatStringLists(u"Sigma 60"_s)), u"Cu montaj Fara montaj"_s);
    EXPECT_EQ(text(f.CompleteazaListaMontajGrupatStringLists(u"Alta"_s)), QString());
}

TEST(Biblioteca, AnAccessorysExpressionIsShownAndEditedAndNeverLost) {
    const auto stored = Library().CreazaSiDeschideCdsAccesorii(); // the sample stores the column that shows it
    ASSERT_TRUE(stored->Locate(u"Cod_Mag"_s, u"PLS"_s));
    // Posting an edit of another field must not touch the expression.
    Set(*stored, {{u"Pret"_s, 1}});
    EXPECT_EQ(Row(*stored, u"Expresie"_s), u"X*Y/1000000*15"_s);

    const TTestPlant plant;
    // Without the column EXP in the stored table the library has to supply it when it opens the
    // accessories, filled from the expression.
    plant.ChangeTable(u"Accesorii.cds"_s, [](TKSClientDataSet& table) { StergeCampDinCDS(table, u"EXP"_s); });
    const TTestEngine engine(plant, {.LocalDatabase = false});
    const auto accessories = engine->FunctiiNV()->CreazaSiDeschideCdsAccesorii();
    ASSERT_TRUE(accessories->Locate(u"Cod_Mag"_s, u"PLS"_s));
    EXPECT_EQ(Row(*accessories, u"EXP"_s), u"X*Y/1000000*15"_s);
    Set(*accessories, {{u"Pret"_s, 1}});
    EXPECT_EQ(Row(*accessories, u"Expresie"_s), u"X*Y/1000000*15"_s);
    // The two columns are kept together on editing: what is written to Expresie also appears in
    // EXP.
    Set(*accessories, {{u"Expresie"_s, u"X+Y"_s}});
    EXPECT_EQ(Row(*accessories, u"Expresie EXP"_s), u"X+Y|X+Y"_s);
}

TEST(Biblioteca, WindowsTellTheirHardwareGlassAndMullions) {
    const auto order = NewOrder(SharedEngine());
    TFunctiiNV& f = Library();
    TFereastraUsa& fixed = AddFixedWindow(*order);
    EXPECT_NEAR(f.GreutateTermopane(OpeningAt(fixed, 500, 700)).KgPerMP, 20, 0.001);
    EXPECT_EQ(f.MarcaFeronerieFereastra(fixed), QString());

    TFereastraUsa& transom = AddTransomOverSash(*order);
    // The transom window was added second, hence F2.
    EXPECT_EQ(f.ObiectCom(transom, true, false), u"F2"_s);
    EXPECT_EQ(f.MarcaFeronerieFereastra(transom), u"Feroline"_s);
    EXPECT_TRUE(f.ToateCerceveleleSuntPeGrupaFero(transom));
    const TListeBandouri bars = f.CautaBandouriOVInRama(*transom.FToc);
    EXPECT_EQ(std::pair(bars.ListaBndOriz.size(), bars.ListaBndVert.size()), std::pair(1ul, 0ul));
}

TEST(Biblioteca, ASashWithoutHardwareHasNoHardwareColour) {
    const auto order = NewOrder(SharedEngine());
    PutSash(AddTransomOverSash(*order), 600, 200, mdCF);
    // The colour is asked of the order in memory and of one reopened from its saved form, since
    // the sash without hardware must not add a colour in either.
    TComandaCFU reopened(&SharedEngine());
    ASSERT_TRUE(reopened.Deschide(order->Salveaza()).Ok);
    for (const TComandaCFU* each : {order.get(), &reopened})
        EXPECT_EQ(Library().MarcaPlusCuloareFeronerieFereastra(*each->FereastraUsaDupaPozitie(1)), u"Feroline Alb"_s);
}

TEST(Biblioteca, TheBaseColoursRuleDecidesWhichFacesTakeAFoil) {
    // The row permits a foil on all three faces, so what is left out below is due to the base
    // colour's rule in TipCuloriApl.
    const auto profileRow =
        Table(u"VariantaCodCuloare I, PermiteCulAplInt A1, PermiteCulAplExt A1, PermiteCulAplFlt A1"_s, {u"0|X|X|X"_s});
    const auto foils =
        Table(u"Culoare W9, CodCuloare W9, CategoriePret W9, RGB I, DbImage W9"_s, {u"In"_s, u"Out"_s, u"Rebate"_s});
    TCuloareSimplu wanted;
    wanted.Baza = u"Maro"_s, wanted.AplInt = u"In"_s, wanted.AplExt = u"Out"_s, wanted.AplFlt = u"Rebate"_s;
    const auto faces = [&](int rule) {
        const auto bases = Table(u"Culoare W9, CodCuloare W9, CategorieCuloare W9, TipCuloriApl I"_s,
                                 {u"Maro|08|Color|%1"_s.arg(rule)});
        TProfil p;
        if (!Library().ExtrageCuloriPrDinTabel(*profileRow, bases.get(), foils.get(), wanted, p, nullptr, {}))
            return u"refused"_s;
        return QStringList{p.CulAplInt.Culoare, p.CulAplExt.Culoare, p.CulAplFlt.Culoare}.join(u'|');
    };
    // The position in the list is the rule. Rule 0 gives no foil, 1 and 2 all three, 3 and 4 leave
    // out the rebate, 5 and 6 give only the inner and 7 only the outer one.
    const QStringList byRule = u"|| In|Out|Rebate In|Out|Rebate In|Out| In|Out| In|| In|| |Out|"_s.split(u' ');
    for (int rule = 0; rule < byRule.size(); ++rule) EXPECT_EQ(faces(rule), byRule[rule]) << "rule " << rule;
    EXPECT_THROW(faces(8), Exception);
    wanted.AplInt = u"Absent"_s;
    EXPECT_THROW(faces(1), Exception);
    // AplInt still names an absent foil here, yet the result is a refusal and not an exception. An
    // unknown base colour is thus noticed before the foils are looked up.
    wanted.Baza = u"Absent"_s;
    EXPECT_EQ(faces(1), u"refused"_s);
}

TEST(Biblioteca, ACornerKeepsItsJointElseGetsTheDefault) {
    TBazaDateCDS& catalogue = *SharedEngine().TabConsDeb();
    ASSERT_TRUE(catalogue.SeteazaSerie(u"Sigma 60"_s));
    // A joint known to the catalogue stays, TT90 here. An empty one and one the catalogue does not
    // know are both replaced by TT45.
    for (const auto& [present, joint] : {std::pair(u""_s, u"TT45"_s), {u"TT90"_s, u"TT90"_s}, {u"gone"_s, u"TT45"_s}}) {
        TProfil left;
        left.Cod = u"T60"_s;
        left.IDUnicImbinareSt = left.IDUnicImbinareDr = present;
        TProfil right = left, top = left, bottom = left;
        Library().SeteazaImbinarileLaColturi(catalogue.cdsImbinariColt, left, right, top, bottom);
        // Joining the two ends checks both at once: after the default they read TT45TT45 on all
        // four sides.
        for (const TProfil& side : {left, right, top, bottom})
            EXPECT_EQ(side.IDUnicImbinareSt + side.IDUnicImbinareDr, joint + joint) << qPrintable(present);
    }
}

TEST(Biblioteca, DrawersFillRowByRowThenTheNextTrolley) {
    // Four columns by three rows make 12 drawers. Piece 5 is the first of the second row, 2A, and
    // piece 13 starts the second trolley at 1A. With a single row the number is dropped and with a
    // single column the letter. Piece 0 gets no drawer and trolley 0.
    const struct {
        int Columns, Rows, Piece;
        QString Drawer;
        int Trolley;
    } cases[] = {{4, 3, 1, u"1A"_s, 1}, {4, 3, 5, u"2A"_s, 1}, {4, 3, 13, u"1A"_s, 2},
                 {4, 1, 3, u"C"_s, 1},  {1, 3, 3, u"3"_s, 1},  {4, 3, 0, {}, 0}};
    for (const auto& c : cases) {
        TSetariCNC machine;
        machine.Initializat = true, machine.ColoaneRastel = c.Columns, machine.LiniiRastel = c.Rows;
        const TSertarCarucior place = Library().GenereazaSertarCarucior(machine, c.Piece, u"St"_s, u"Cercevea"_s);
        EXPECT_EQ(std::tie(place.Sertar, place.Carucior), std::tie(c.Drawer, c.Trolley));
    }
}

// Two upright bars in line, above and below a transom.
TEST(Biblioteca, BarsThatCrossATransomTakeDifferentKinds) {
    const TTestEngine engine;
    const auto order = NewOrder(*engine);
    TFereastraUsa& window = AddFixedWindow(*order, 1200, 1400);
    Divide(window, 600, 700, false);
    Divide(window, 600, 300, true);
    Divide(window, 600, 1100, true);
    // Under rule 20 the two ends that meet at the transom take 5 and 6, which gives {1, 1, 5, 6}
    // with the ends on the frame. Rule 3 names one kind, so first and last of the set coincide and
    // 2 is expected twice.
    for (const auto& [rule, kinds] : {std::pair(20, std::set{5, 6}), {21, {6, 7}}, {4, {1, 2}}, {3, {2}}}) {
        engine->FunctiiNV()->AplicaLogica_PrindereBandou(window, ProfilesWithRule(*engine, rule), nullptr);
        const TListeBandouri bars = engine->FunctiiNV()->CautaBandouriOVInRama(*window.FToc);
        // Collected without regard to bar or end, because the rule only asks that the kinds
        // differ, not which bar gets which.
        ASSERT_EQ(bars.ListaBndVert.size(), 2u);
        std::multiset<int> ends;
        for (const TBandouSelectat& at : bars.ListaBndVert) {
            const TProfil& bar = window.FOchiuri[at.IndexOchi]->PImpartLatNereg(at.IndexBandou)->Profil;
            ends.insert({bar.TipPrindere1, bar.TipPrindere2});
        }
        // The two ends on the frame are of kind 1.
        EXPECT_EQ(ends, (std::multiset{1, 1, *kinds.begin(), *kinds.rbegin()})) << "rule " << rule;
    }
}

// An upright bar from the top of the frame down to a transom.
TEST(Biblioteca, FasteningRulesGiveEachEndItsKind) {
    const TTestEngine engine;
    const auto order = NewOrder(*engine);
    TFereastraUsa& window = AddFixedWindow(*order, 1200, 1400);
    Divide(window, 600, 700, false);
    Divide(window, 600, 300, true);
    // The search runs from the back to reach the last opening in the list with a single bar. The
    // iterator is used for all the rules below, so the window must not be divided again after
    // this.
    const auto divided =
        std::ranges::find_if(window.FOchiuri | std::views::reverse, [](TOchi* o) { return o->NumarBandouri() == 1; });
    TDataSet& profiles = engine->TabConsDeb()->cdsProfile;
    ASSERT_TRUE(engine->TabConsDeb()->SeteazaSerie(u"Sigma 60"_s));
    // The sample bar's fastening of kind 1 fits only the frame: an end of that kind on the transom finds none, 0.
    for (const auto& [rule, top, bottom] : {std::tuple(3, 1, 2),
                                            {8, 1, 0},
                                            {9, 1, 2},
                                            {1, 1, 0},
                                            {12, 1, 2},
                                            {10, 10, 10},
                                            {4, 1, 0},
                                            {7, 1, 2},
                                            {2, 1, 0},
                                            {6, 1, 0},
                                            {11, 1, 0}}) {
        // Only the rule is changed and the sample's own fastenings stay, unlike in
        // ProfilesWithRule. That is why an end can be left without one here.
        for (profiles.First(); !profiles.Eof(); profiles.Next())
            if (Row(profiles, u"Cod_Mag"_s) == u"B60") Set(profiles, {{u"RegulaPrindereBandou"_s, rule}});
        engine->FunctiiNV()->AplicaLogica_PrindereBandou(window, profiles, nullptr);
        const TProfil& bar = (*divided)->PImpartLatNereg(0)->Profil;
        EXPECT_EQ(std::pair(bar.TipPrindere1, bar.TipPrindere2), std::pair(top, bottom)) << "rule " << rule;
        EXPECT_EQ(bar.CodPrindere1, u"K63"_s);
        // An end that loses its fastening keeps nothing of it.
        EXPECT_EQ(bar.CodPrindere2, bottom == 0 ? QString() : u"K63"_s) << "rule " << rule;
        // With rule 8 the lower end finds nothing, so C_Bandou2 falls to 0 and C_Otel2 returns to
        // the bar's own C_Otel. The rules run one after another on the same bar, so values left
        // over from an earlier rule would show up here.
        EXPECT_EQ(std::pair(bar.C_Bandou2, bar.C_Otel2),
                  bottom == 0 ? std::pair(0.0, bar.C_Otel) : std::pair(5.0, 10.0))
            << "rule " << rule;
    }
}

TEST(Biblioteca, RuleFiveWeldsOneMullionThatCarriesNoHinges) {
    const TTestEngine engine;
    const auto order = NewOrder(*engine);
    // The sash sits left of the bar at 600. With mdOBS its hinges are on the frame, so that bar is
    // free and gets 3; with mdOBD they are on the bar, and the next bar gets 3 instead. At 1800 x
    // 1501 and at 3000 x 1400 neither bar does.
    for (const auto& [width, height, mode, kinds] : {std::tuple(1800, 1500, mdOBS, u"3/3 1/1"_s),
                                                     {1800, 1500, mdOBD, u"1/1 3/3"_s},
                                                     {1800, 1501, mdOBS, u"1/1 1/1"_s},
                                                     {3000, 1400, mdOBS, u"1/1 1/1"_s}}) {
        TFereastraUsa& fixed = AddFixedWindow(*order, width, height);
        Divide(fixed, 300, 700, true, 600);
        Divide(fixed, 900, 700, true);
        TFereastraUsa& window = PutSash(fixed, 300, 700, mode);
        engine->FunctiiNV()->AplicaLogica_PrindereBandou(window, ProfilesWithRule(*engine, 5), nullptr);
        EXPECT_EQ(KindsOfUprights(window), kinds) << width << " x " << height << ", mode " << mode;
    }
}

// Uprights at 600 and 1200 of 1800 x 1400.
TEST(Biblioteca, TheWeldingLineTakesTheMullionsThatItCanHold) {
    const TTestEngine engine;
    const auto order = NewOrder(*engine);
    TFereastraUsa& window = AddFixedWindow(*order, 1800, 1400);
    Divide(window, 300, 700, true, 600);
    Divide(window, 900, 700, true);
    using S = TVariabile_NV_Baza&;
    // Of the heads, 8 suffice for both bars, 6 for one and 5 for none; with ToateBndSauNu_SuduraX,
    // one alone is not taken either. The limits include their own value: a height of 1400 passes
    // at 1400 and fails at 1399, and the 600 between frame and bar pass at 600 and fail at 601.
    // Where only the distance between the bars is too small, one of them is still welded.
    const std::pair<void (*)(S), QString> cases[] = {
        {[](S) {}, u"11/11 11/11"_s},
        {[](S s) { s.NrCapete_SuduraX = 6; }, u"1/1 11/11"_s},
        {[](S s) { s.NrCapete_SuduraX = 6, s.ToateBndSauNu_SuduraX = true; }, u"1/1 1/1"_s},
        {[](S s) { s.NrCapete_SuduraX = 5; }, u"1/1 1/1"_s},
        {[](S s) { s.Domeniu2X_Sudura = 1799, s.Domeniu2Y_Sudura = 3000; }, u"1/1 1/1"_s},
        {[](S s) { s.DimRamaMax_SuduraX = 1400, s.DimMinAxAxTocBnd_SuduraX = 600; }, u"11/11 11/11"_s},
        {[](S s) { s.DimRamaMax_SuduraX = 1399; }, u"1/1 1/1"_s},
        {[](S s) { s.DimMinAxAxTocBnd_SuduraX = 601; }, u"1/1 1/1"_s},
        {[](S s) { s.DimMinAxAxBndBnd_SuduraX = 601; }, u"1/1 11/11"_s},
        {[](S s) { s.PerechiBndToc_SuduraX = {u"B60,T70"_s}; }, u"1/1 1/1"_s},
        {[](S s) { s.DoarBndCuWeld_SuduraX = true; }, u"1/1 1/1"_s},
    };
    for (int i = 0; const auto& [set, kinds] : cases) {
        // The same settings object serves all the cases, so what one case sets has to be cleared
        // before the next, and the 8 heads set again.
        engine->VarNV()->Reset_SetariCNC_Sudura();
        engine->VarNV()->NrCapete_SuduraX = 8;
        set(*engine->VarNV());
        engine->FunctiiNV()->AplicaLogica_PrindereBandou(window, ProfilesWithRule(*engine, 20), nullptr);
        EXPECT_EQ(KindsOfUprights(window), kinds) << "case " << i;
        ++i;
    }
}

TEST(Biblioteca, AnAccessoryIsMeasuredOnItsOpenings) {
    const auto order = NewOrder(SharedEngine());
    TFereastraUsa& window = AddFixedWindow(*order, 1200, 1400);
    Divide(window, 600, 700, true, 500);
    // The upright stands at 500, so the left opening measures 500 between the axes and the right
    // one 1200 - 500 = 700. The bar is the right-hand profile of the left opening.
    TOchi *left = &OpeningAt(window, 200, 700), *right = &OpeningAt(window, 900, 700);
    const TProfil &frame = *left->PProfilSt(), &bar = *left->PProfilDr();
    const struct {
        QString Where, Rule;
        TOchiAcc Openings;
        double X, Y;
    } cases[] = {
        {u"Dimensiunea totala a ferestrei"_s, u"De la axul profilelor"_s, {left}, 1200, 1400},
        {u"Oricare"_s, u"De la axul profilelor"_s, {right}, 700, 1400},
        {u"Oricare"_s, u"De la cota de lumina"_s, {left}, 500 - frame.C_Total - bar.C_Total, 1400 - 2 * frame.C_Total},
        {u"Oricare"_s, u"De la cota de lumina"_s, {right, left}, 1200 - 2 * frame.C_Total, 1400 - 2 * frame.C_Total},
        {u"Oricare"_s, u"De la cota de geam"_s, {left}, 500 - frame.C_Geam - bar.C_Geam, 1400 - 2 * frame.C_Geam},
    };
    for (const auto& c : cases) {
        TAccesoriu accessory;
        accessory.TipSelectieOchi = c.Where;
        accessory.TipCalcCote = c.Rule;
        // The rule decides what is taken off the axis measure: nothing, C_Total or C_Geam of the
        // profiles at the edges. For both openings together the bar between them is not deducted,
        // and their order in the list does not matter.
        accessory.CotaCalcX = 20;
        Library().CalculeazaSiSeteazaCoteAcc(accessory, &window, c.Openings);
        // CotaCalcX is subtracted from X alone: 1200 becomes 1180 and the height stays 1400.
        EXPECT_EQ(std::pair(accessory.X, accessory.Y), std::pair(c.X - 20, c.Y)) << qPrintable(c.Rule);
    }
}

TEST(Biblioteca, BlockersAreThoseOfTheRebateAndThePiece) {
    const auto order = NewOrder(SharedEngine());
    TOchi* sash = AddTransomOverSash(*order).OchiuriCuCcvSort().front();
    const auto article = Table(u"Cod_Mag W9, Blocatori G"_s, {u"CR"_s});
    PutTable(
        *article, u"Blocatori"_s,
        *Table(u"Cod W9, IndexCota I, Cota F, MinX I, MaxX I, StDr W2, PtPrelungiri A1, MinY I, MaxY I, Functii WM"_s,
               {u"B1|1"_s, u"Fix|-1|12.5"_s, u"B0|0||500|900"_s, u"Lat|0||901|2000"_s, u"Dr|0||||Dr"_s,
                u"Prel|0|||||X"_s, u"Text|2"_s, u"Afara|7"_s}));
    // IndexCota picks a line of Cote counted from 0, and -1 takes the row's own Cota instead. Lat
    // asks for at least 901, Dr for the other side and Prel is marked for extensions, so these
    // three drop out. Afara points beyond the three lines and is left out without a message.
    const TBlocatori found = Library().ExtrageBlocatori({.OchiBaza = sash,
                                                         .OchiPiesa = sash,
                                                         .Cote = u"100\r\n 250 \r\nsus"_s,
                                                         .Blocatori = &article->FieldByName(u"Blocatori"_s),
                                                         .FFB = 900,
                                                         .FFH = 800,
                                                         .StDrNecesar = u"St"_s});
    // The result is ordered by position, 12.5 then 100 then 250, not by the rows of the table.
    // Codes and positions are parallel lists, so line n of one belongs to line n of the other.
    EXPECT_EQ(found.Coduri, u"Fix\r\nB0\r\nB1"_s);
    EXPECT_EQ(found.Cote, u"12.5\r\n100\r\n250"_s);
    // "sus" at index 2 is not a number, so its blocker is skipped and reported, counted from 1 as
    // the third.
    EXPECT_EQ(SharedEngine().Log, QStringList{u"Cota blocatorului 3 la piesa CR nu este număr"_s});
}

} // namespace
