// The link engine around its rules: texts that end or lead back to themselves, the context, the adder, user functions,
// and link texts read for steels and cut pieces.
#include "tests/design/bom/LinkBench.h"

#include "containers/FolderCache.h"
#include "design/bom/rules/Regula.h"
#include "design/bom/scripts/ScriptFunctii.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/orders/ComandaCFU.h"
#include "platform/script/Script.h"
#include "tests/design/support/TestWindows.h"

#include <QFile>
#include <QScopeGuard>
#include <QScopedValueRollback>

using enum On;
using enum TLegaturi::TTipModificareArticol;

namespace {

using Texts = LinkBench;
using UserFunctions = LinkBench;

// Tests of the adder on one known article. The net quantity is 10 m and the 11 m include the loss.
// A net metre weighs 1.5 kg, and a metre with loss costs 15 RON, so the totals below can be worked
// out by hand.
class Adder : public LinkBench {
protected:
    // 11 m of steel R61 (1500 g a metre) with 10 % loss, at 3 EUR = 15 RON.
    TArticolConsum Steel() {
        // The article carries pointers to the two tables and not the rows themselves, so both
        // cursors have to stand on R61 before it goes to the adder.
        Catalogue.cdsProfile.Locate(u"Cod_Mag"_s, u"R61"_s);
        Catalogue.cdsProfilePreturi.Locate(u"Cod_Mag"_s, u"R61"_s);
        return {.Pozitie = 1,
                .Cod = u"R61"_s,
                .Denumire = u"Armatura"_s,
                .UM = u"m"_s,
                .Cantitate = 11,
                .NrBuc = 2,
                .Pierdere = 10,
                .PretCuTaxe = 3,
                .Valuta = u"EUR"_s,
                .TabelOrigine = &Catalogue.cdsProfile,
                .TabelPretOrigine = &Catalogue.cdsProfilePreturi};
    }

    // Books a loss for R61 in the table of measured losses. The adder then takes this percentage
    // for a steel in metres in place of the 10 % that the article brings.
    void MeasuredLoss(double percent) {
        TDataSet& losses = *Links.FcdsPierderiP;
        losses.Append();
        losses.FieldByName(u"CodSimplu"_s).SetAsString(u"R61"_s);
        losses.FieldByName(u"Pierdere"_s).SetAsFloat(percent);
        losses.Post();
    }

    // Joins one column of the whole table with spaces, in the table's current order. Floats go
    // through QString::number, so 21 prints without decimals. The walk leaves the cursor behind
    // the last row, so a test that needs a certain row afterwards has to locate it again.
    static std::string Column(TDataSet& table, const QString& name) {
        QStringList values;
        for (table.First(); !table.Eof(); table.Next()) {
            const TField& field = table.FieldByName(name);
            values += field.DataType() == ftFloat ? QString::number(field.AsFloat()) : field.AsString();
        }
        return Str(values.join(u' '));
    }
};

class Cutting : public LinkBench {
protected:
    // Of a profile whose row has that text.
    TArrayOfTCodOtelDXF Steels(On element, const QString& text, bool withChosen = false) {
        // The text is not an argument of CoduriOtelDinProfil. It is stored as the links of the
        // profile's own code, and the cursor is then put on that row, where the walk finds it.
        const TProfilDeLegat p = Profile(element);
        SetLinks(p.Profil->Cod, text);
        Catalogue.cdsProfile.Locate(u"Cod_Mag"_s, p.Profil->Cod);
        return Links.CoduriOtelDinProfil({.Element = p, .swCuOtelAles = withChosen});
    }

    // "code:parent" of each.
    static std::string Tree(const TArrayOfTCodOtelDXF& steels) {
        // The parent is a position in this same array, counted from 0, and -1 marks a steel named
        // by the profile's text itself.
        QStringList items;
        for (const TCodOtelDXF& steel : steels) items += steel.Cod + u':' + QString::number(steel.IndexParinte);
        return Str(items.join(u' '));
    }

    // The text is stored under I69 whichever element is asked for, and the cursor is put on that
    // row. The links thus come from I69, while lengths, sides and colours come from the element.
    TArrayOfTProfilLung Pieces(On element, const QString& text) {
        const TProfilDeLegat p = Profile(element);
        SetLinks(u"I69"_s, text);
        Catalogue.cdsProfile.Locate(u"Cod_Mag"_s, u"I69"_s);
        return Links.ProfileDinMLPerML(
            {.TableFunctii = p.Table, .Element = p, .Fer = &Window(element), .Nod = Node, .NodWarn = Node});
    }
};

} // namespace

TEST_F(Texts, OnlyCheckingRunsPastAFalseCondition) {
    // With this flag on, the false +ifSerie(X) still makes Run answer false, but the walk goes on
    // and MT adds MA. With the flag off a false condition ends the text, as Wide() does in
    // AddArticlesAndCallRules.
    const QScopedValueRollback checking(Links.swSeVerificaLegaturi, true);
    EXPECT_FALSE(Run(FrameTop, u"+ifSerie(X)\nMT(MA)"_s));
    EXPECT_EQ(Str(Rows()), "MA 2/2");
}

TEST_F(Texts, ATextThatLeadsBackToItselfEndsWithAMessage) {
    SetLinks(u"K63"_s, u"BucPerArt(K63, 1)"_s);
    EXPECT_TRUE(Run(FrameTop, u"BucPerArt(K63, 1)"_s));
    // Each text adds 2 of K63, so 202 means that 101 texts ran before the walk was cut off. What
    // was added up to then stays, and the message comes once.
    EXPECT_EQ(Str(Rows()), "K63 202/202"); // 101 texts
    EXPECT_EQ(Str(Messages()), "K63: se apelează el pe el (apel recursiv)");

    // Two such lines would be 2^100 runs; and the next line of the outermost text has its links again.
    SetLinks(u"K63"_s, u"BucPerArt(K63, 1)\nmlPerml(K63, 0)"_s);
    SetLinks(u"K61"_s, u"MT(MA)"_s);
    Run(FrameTop, u"BucPerArt(K63, 1)\nBucPerArt(K61, 1)"_s);
    EXPECT_TRUE(Rows().endsWith(u"MA 2/2"_s)) << Str(Rows());
    EXPECT_TRUE(Messages().contains(u"apel recursiv"_s));

    // The limit holds for calls nested within a single line too. The name before the message is
    // that of the article whose text runs, and Element stands for the element's own text, as no
    // article was entered here.
    Run(FrameTop, u"IfWithInstallation("_s + u"IfWithInstallation, "_s.repeated(5000) + u"MT, MA)"_s);
    EXPECT_EQ(Str(Rows() + Messages()), "Element: se apelează el pe el (apel recursiv)");
}

TEST_F(Texts, TheContextComesBackAfterNestedWalksAndExceptions) {
    // UseTable switches the tables for its inner function. The next line works out its volume from
    // the window again, which needs the context that was there before the switch.
    Run(Installation, u"UseTable(0, mlPerml, I60, -1000)\nVolumPerPFer(SPUMA, 4800)"_s);
    EXPECT_TRUE(Rows().endsWith(u"SPUMA 2/2"_s)) << Str(Rows());

    // Without this table the BucPerArt inside UseTable throws while the tables are switched. The
    // expectations below show that the context is put back when an exception passes through, and
    // not just on a normal return.
    Links.FcdsCnsPart = nullptr;
    EXPECT_THROW(Run(Hardware, u"UseTable(2, BucPerArt, BLK, 1)"_s), Exception);
    EXPECT_FALSE(Links.IOchi || Links.ITable || Links.FArticolChematDinFeronerie);
    EXPECT_EQ(Links.TabLeg.cdsPreturi, &Catalogue.cdsProfilePreturi);
}

TEST_F(Texts, CodesAreRenamedAndRead) {
    // A code counts where it stands whole between separators, so A12 and XA1 stay, and so does the
    // unclosed A1(A1 at the end, which leaves 2 replacements. The new text A1,A1 contains the old
    // code, so what was inserted must not be searched again.
    QString text = u"BucPerArt(A1, 2)\nX(2, A1 )\nBucPerArt(A12, 2)\nBucPerArt(XA1, 2)\nA1(A1"_s;
    EXPECT_EQ(TLegaturi::ModificaCodInLegaturi(text, u"A1"_s, u"A1,A1"_s), 2);
    EXPECT_EQ(Str(text), "BucPerArt(A1,A1, 2)\nX(2, A1,A1 )\nBucPerArt(A12, 2)\nBucPerArt(XA1, 2)\nA1(A1");

    // Function names are matched without regard to case. Of the two tees the first one, T1, is
    // taken, and as no line names a cross, that code stays empty.
    Set(Catalogue.cdsSprAplPr, u"SA1"_s, u"Functii"_s, u"teusp(T1)\nCapatSp(C1)\nTeuSp(T2)\nmlPermlGeam(SI1)"_s);
    const TCoduriPieseSpros codes = Links.CodTeuCruceCapatDinSprosuri(Catalogue.cdsSprAplPr, u"SA1"_s, u"Color"_s);
    EXPECT_EQ(Str(codes.CodTeu + u'|' + codes.CodCruce + u'|' + codes.CodCapat), "T1||C1");
    EXPECT_EQ(Str(Links.CodSpIntPtSpApl(Catalogue.cdsSprAplPr)), "SI1");
}

TEST_F(Texts, OfJointsAndOptionsRunForEveryPieceOfTheWindow) {
    TKSClientDataSet *profiles = &Catalogue.cdsProfile, *prices = &Catalogue.cdsProfilePreturi;
    TLatura& left = *Profile(FrameLeft).Latura;
    Window(Transom);
    Clear();
    // A joint knows its side and that side's profile, but no window.
    Links.PrelucreazaLegaturiImbinari(
        {u"IfPosition(L, BucPerArtCul, A60, 3)\nIfPosition(T, MT, MA)\n+ifSerie(Sigma 60)\nMT(MB)"_s}, profiles, prices,
        &Catalogue.cdsCulori, left);
    EXPECT_EQ(Str(Rows()), "A60 6/6");

    Clear();
    // Transom's window is 1200 wide, so FerLata lets MB through. FrameTop's window does not pass
    // the same test, so MA stays out. The third text has no condition and adds the perimeter as a
    // quantity.
    Links.PrelucreazaLegaturiOptiuniSel({u"FerLata()\nMT(MB)"_s}, profiles, prices, Window(Transom)); // above 1000 wide
    Links.PrelucreazaLegaturiOptiuniSel({u"FerLata()\nMT(MA)"_s}, profiles, prices, Window(FrameTop));
    Links.PrelucreazaLegaturiOptiuniSel({u"Obiect(perimeter, K63)"_s}, profiles, prices, Window(FrameTop));
    EXPECT_EQ(Str(Rows()), "K63 9.6/9.6; MB 1/1");
}

// ---- The adder ----

TEST_F(Adder, MergesRowsAndTotalsPriceAndWeight) {
    Set(Catalogue.cdsProfile, u"R61"_s, u"MinuteNormare"_s, 1.5);
    Set(Catalogue.cdsProfile, u"R61"_s, u"Cat2Centralizator"_s, u"x"_s);
    EXPECT_EQ(Links.AdaugaArticol(Steel()).tma, Adaugare);
    // The push opens a fresh element total. Until the pop it holds just the second addition, 10 x
    // 15 = 150. Afterwards the first one is back, 11 x 15 = 165, while the category total has
    // both, 315. A push without its pop would leave the outer total hidden.
    Links.PushAndResetPretTotal_Elm();
    TArticolConsum more = Steel();
    more.Cantitate = 10;
    more.Pierdere = 0;
    const auto merged = Links.AdaugaArticol(more);
    EXPECT_EQ(merged.tma, Modificare);
    EXPECT_EQ(merged.CantitateInit_Anterioara.toDouble(), 11);
    EXPECT_DOUBLE_EQ(Links.PretTotal_Elm(), 150);
    Links.PopPretTotal_Elm();

    // Both additions share one row: 11 + 10 = 21 m in 2 + 2 = 4 pieces. The loss is worked out
    // anew from the sums, 1 m on 20 m net = 5 %. Minutes go by pieces, 4 x 1.5 = 6, the price
    // stays in EUR, 21 x 3 = 63, and the weight counts net metres, 20 x 1.5 = 30 kg.
    EXPECT_EQ(Str(Rows()), "R61 21/4");
    EXPECT_EQ(Column(Consumption, u"ProcentPierdere"_s), "5"); // 21 for 20
    EXPECT_EQ(Column(Consumption, u"Cat2Centralizator"_s), "Armatura");
    EXPECT_EQ(Column(Elements, u"MinuteNormareTotal"_s), "6");
    EXPECT_EQ(Column(Prices, u"PretCuTaxe"_s), "63");
    EXPECT_DOUBLE_EQ(Links.PretTotal_Elm(), 165);
    EXPECT_DOUBLE_EQ(Links.PretTotalCat()[u"Profile"_s], 315);
    EXPECT_DOUBLE_EQ(Links.GreutateTotalaKg(), 30);

    // The sub-position belongs to what tells element rows apart, so the same steel under another
    // one gets a row and an ID of its own instead of raising the 21.
    const QScopedValueRollback other(Links.sSubPozitie2, u"2"_s);
    Links.AdaugaArticol(Steel());
    EXPECT_EQ(Column(Elements, u"Cantitate"_s), "21 11");
    EXPECT_EQ(Column(Elements, u"ID"_s), "1 2");
}

TEST_F(Adder, KeepsApartWhatDiffersInPriceOrDelivery) {
    // 3.0 and 3.0005 count as the same price and share the row with 22. The prices 4 and 5 open
    // R61_1 and R61_2. The last article costs 3 again but is delivered mounted on the window, so
    // it becomes R61_3 and does not join the first row.
    for (const double price : {3.0, 3.0005, 4.0, 5.0}) {
        TArticolConsum article = Steel();
        article.DubleazaArticol = true;
        article.PretCuTaxe = price;
        Links.AdaugaArticol(article);
    }
    const QScopedValueRollback mounted(Links.FswLivrarePeFer, QVariant(true));
    Links.AdaugaArticol(Steel());
    EXPECT_EQ(Str(Rows()), "R61 22/4; R61_1 11/2; R61_2 11/2; R61_3 11/2");
}

TEST_F(Adder, AppliesTheMeasuredLoss) {
    // The loss is replaced on the net quantity: 11 m hold 10 m net, and 10 x 1.08 = 10.8. An
    // article counted in pieces keeps its own 10 % and stays at 11, so the shared row ends at
    // 21.8.
    MeasuredLoss(8);
    EXPECT_DOUBLE_EQ(Links.AdaugaArticol(Steel()).CantitateFinala, 10.8);
    TArticolConsum pieces = Steel();
    pieces.UM = u"BUC"_s;
    EXPECT_DOUBLE_EQ(Links.AdaugaArticol(pieces).CantitateFinala, 11);
    EXPECT_EQ(Str(Rows()), "R61 21.8/4");
}

TEST_F(Adder, BooksLossesInCategoriesOfTheirOwn) {
    // Each addition splits into three rows. The main one keeps 11 m with the article's 10 %.
    // Profile_Opti takes the difference to the measured 8 %, 10.8 - 11 = -0.2. Profile_Loss takes
    // 5 % of the 10 m net, 0.5. Two additions give 22, -0.4 and 1.
    MeasuredLoss(8);
    Set(Catalogue.cdsProfilePreturi, u"R61"_s, u"ProcentPierdInCatSeparat"_s, 5);
    const QScopedValueRollback apart(Engine.SetariNV()->OptiPtConsumInCategorieSeparata, true);
    TArticolConsum steel = Steel();
    steel.SuprafataVopsire = 1.5;
    Links.AdaugaArticol(steel);
    Links.AdaugaArticol(steel);
    for (TDataSet* table : {&Consumption, &Elements}) {
        // The painted surface goes to the main row alone, 2 x 1.5 = 3. Repeating it on the two
        // loss rows would count the same paint again.
        EXPECT_EQ(Column(*table, u"SuprafataVopsire"_s), "3 0 0");
        EXPECT_EQ(Column(*table, u"Categorie"_s), "Profile Profile_Opti Profile_Loss");
        // The order number of the base category, 1, is raised by 2000000 and 3000000, so the loss
        // categories sort behind it and still keep the order of their base categories.
        EXPECT_EQ(Column(*table, u"OrdineCat"_s), "1 2000001 3000001");
        EXPECT_EQ(Column(*table, u"Cantitate"_s), "22 -0.4 1");
    }
    EXPECT_EQ(Column(Prices, u"PretCuTaxe"_s), "66 -1.2 3");
    // The total takes in the main row and the negative difference, 22 - 0.4 = 21.6 m at 15. The
    // separate loss of 1 m has a price in its own row but is not part of this total.
    EXPECT_NEAR(Links.PretTotal(), 21.6 * 15, 1e-9);
}

TEST_F(Adder, ComponentsAndUnpricedMaterialsGetCategoriesThatWeighNothing) {
    const QScopedValueRollback setting(Engine.SetariNV()->ConsumSiOferta_cbxNotInPrice, true);
    // One mode is on at a time, and the rollback ends it before the next pass, so each addition
    // shows the category of a single mode. The steel is the same both times, and yet no weight is
    // added.
    for (bool* mode : {&Links.swExcludeMaterialeDinPret, &Links.FunctiiCaAcc}) {
        const QScopedValueRollback on(*mode, true);
        Links.AdaugaArticol(Steel());
    }
    EXPECT_EQ(Column(Consumption, u"Categorie"_s), "Profile_NotInPrice Profile_FunctiiCaAcc");
    EXPECT_EQ(Column(Consumption, u"OrdineCat"_s), "1000001 2147483645");
    EXPECT_EQ(Links.GreutateTotalaKg(), 0);
}

TEST_F(Adder, TakesTheLongestSupplyTermAndTheLargestMinimum) {
    // Article, base colour and applied colour can each bring a term and a minimum, and the larger
    // value wins field by field. Alb brings none: 3 and 6. Maro raises them to 5 and 12. Nuc
    // brings a term of 9 but no minimum, so the 12 of Maro stays.
    Set(Catalogue.cdsProfile, u"B60"_s, u"TermenAprovizionare"_s, 3);
    Set(Catalogue.cdsProfile, u"B60"_s, u"MinOrderQty"_s, 6);
    Set(Catalogue.cdsCulori, u"Maro"_s, u"TermenAprovizionare"_s, 5);
    Set(Catalogue.cdsCulori, u"Maro"_s, u"MinOrderQty"_s, 12);
    Set(Catalogue.cdsCuloriApl, u"Nuc"_s, u"TermenAprovizionare"_s, 9);
    const auto supply = [&](On element, const QString& colour) {
        Run(element, u"ProfilExp(B60, %1)"_s.arg(colour));
        // Puts the cursor on the B60 row, which the two reads below depend on. The last check of
        // the test reads the colour from the row where the third call left it.
        EXPECT_TRUE(Consumption.Locate(u"CodSimplu"_s, u"B60"_s)) << Str(Messages());
        return std::pair(ValoareCampInt(Consumption, u"TermenAprovizionare"_s),
                         Consumption.FieldByName(u"MinOrderQty"_s).AsFloat());
    };
    EXPECT_EQ(supply(FrameTop, u"Alb"_s), std::pair(3, 6.0));
    EXPECT_EQ(supply(FrameTop, u"Maro"_s), std::pair(5, 12.0));
    EXPECT_EQ(supply(BrownFrame, u"parent;;ApplInt"_s), std::pair(9, 12.0));
    EXPECT_EQ(Str(ValoareCampText(Consumption, u"Culoare"_s)), "Maro;;Nuc;");
}

TEST_F(Adder, TellsWhatItCannotPrice) {
    TArticolConsum article = Steel();
    article.Valuta = u"USD"_s;
    const QScopedValueRollback category(Links.CategorieConsumExtern, u"Alta"_s);
    Links.AdaugaArticol(article);
    // The net quantity is 11 / (1 + loss / 100), which has no value at a loss of -100, so this
    // article is refused with Nu. An unknown category or currency just gives a message: the row is
    // still added, sorted last by the largest 32-bit number, and it adds nothing to the total.
    article.Pierdere = -100;
    EXPECT_EQ(Links.AdaugaArticol(article).tma, Nu);
    EXPECT_EQ(Str(Messages()), "R61 Armatura: nu există categorie consum \"Alta\"\n"
                               "R61 Armatura: Nu Există USD în tabelul de valută!\n"
                               "R61 Armatura - Parametrul '-100' nu este definit pt. ProcentPIERDERE !");
    EXPECT_EQ(Column(Consumption, u"OrdineCat"_s), "2147483647");
    EXPECT_EQ(Links.PretTotal(), 0);
}

TEST_F(Adder, AddsNothingWhenToldSo) {
    {
        // This flag leaves the result at Adaugare although nothing is stored, so a caller cannot
        // tell from the result that a row exists. An article marked in ExConsum is answered with
        // Nu.
        const QScopedValueRollback ignore(Links.FIgnoraAdaugaArticol, true);
        EXPECT_EQ(Links.AdaugaArticol(Steel()).tma, Adaugare);
    }
    Set(Catalogue.cdsProfile, u"R61"_s, u"ExConsum"_s, u"X"_s);
    EXPECT_EQ(Links.AdaugaArticol(Steel()).tma, Nu);
    EXPECT_EQ(Consumption.RecordCount() + Elements.RecordCount() + Prices.RecordCount() + Links.PretTotal(), 0);
}

TEST_F(Adder, LabourIsPricedByTheHourOrByThePiece) {
    Run(Arch, u"MT(M01)\nMT(M84)"_s);
    EXPECT_EQ(Column(Consumption, u"UM"_s), "min buc");
    // Labour in minutes is priced by the hour: 4 x 12 = 48 minutes at 5 an hour are 4. Labour by
    // the piece is 2 x 5 = 10.
    EXPECT_DOUBLE_EQ(Links.PretTotal(), 4 * 12 / 60.0 * 5 + 2 * 5);
}

// ---- User functions ----

TEST_F(UserFunctions, AddArticlesAndCallRules) {
    Library(uR"(
        procedure Items(Factor: Double);
        begin
          NV_AddItem('Q61', Factor);
          NV_AddCutItem('A60', 1500, 2, 0, 90, 90, 0, 'Maro');
          NV_AddItem('BLK', 3, 2);
          ExecFunc('BucPerArt', 'K63', Val.PrLength / 400, '');
        end;
        function Wide: Boolean; begin Result := Val.Up > 1000 end;
        procedure Steel; begin NV_AddCutItem('R61', 5, 1, 1, 90, 90, 0, '', '', '', '', False, '', -100) end;
        procedure Labour; begin NV_AddItem('M01', 1, 4) end;
        procedure Missing; begin NV_AddItem('A60', 1, 0, 'Roz') end;)"_s,
            {u"Steel"_s});
    // The frame is 1000 long and counts twice. Q61 is 0.5 x 2 with 5 % on top = 1.05, A60 is 1.5 m
    // x 2 x 2 x 1.05 = 6.3, and K63 is 1000 / 400 x 2 = 5. R61 does not take the 5 it was given as
    // length: as a listed steel it gets 900 from the frame, less 100, and 0.8 x 2 x 1.05 = 1.68.
    // Wide() is false, so MA is not reached.
    EXPECT_FALSE(Run(FrameTop, u"Items(0.5)\nSteel()\nWide()\nMT(MA)"_s));
    EXPECT_EQ(Str(Rows() + Messages()), "A60.08 6.3/4; BLK 6/6; K63 5/5; Q61 1.05/2; R61 1.68/2");

    // The number of arguments is compared with the declaration, so Items() and Wide(1) are not
    // run. A failing line leaves its message, and the lines after it still get their turn.
    Run(FrameTop, u"Labour()\nMissing()\nItems()\nWide(1)"_s);
    EXPECT_EQ(Str(Rows() + Messages()),
              "Script Exception (TScriptFunctii)(Labour): Pentru adaugarea de manopera folositi functia ExecFunc()\n"
              "Element (Missing) - Nu există culoarea Roz la seria Sigma 60\n"
              " - Funcția Items necesită minim 1 parametrii !\n"
              " - Funcția Wide necesită maxim 0 parametrii !");
}

TEST_F(UserFunctions, AddNoSteelWithoutALengthAndNothingWithoutItsPrice) {
    Library(u"procedure Steel; begin NV_AddCutItem('R61', 500) end;\n"
            u"procedure Plain; begin NV_AddItem('A60', 1, 0, 'Maro') end;"_s,
            {u"Steel"_s});
    Set(Catalogue.cdsCulori, u"Maro"_s, u"CategoriePretBaza"_s, u"Z"_s);
    // The drainage element gives the listed steel function no length, and R61 is left out without
    // a message. A60 is different: its colour now asks for price category Z, where it has no
    // price, so it is left out and named.
    Run(Drainage, u"Steel()\nPlain()"_s);
    EXPECT_EQ(Str(Rows() + Messages()),
              R"(Element (Plain) - Nu există prețul pentru "A60" categorie preț: "Z", "", "", "")");
}

TEST_F(UserFunctions, WalkTheirWindow) {
    Library(uR"(
        procedure Tell;
        begin
          WarnMsg := FloatToStr(Val.WindowDoor.Width) + ' ' + IntToStr(Val.WindowDoor.FramesCount) + ' ' +
            Val.WindowDoor.Frames(1).TopPrCode + ' ' + Val.Square.ParentFrame.ParentSquare.OpeningType + ' ' +
            FloatToStr(Val.Side.Angle) + ' ' + IntToStr(Val.NVOrder.WindowsDoorsTotalQty);
        end;
        procedure TellPanel; begin WarnMsg := IntToStr(Val.Panel.WindowsCount) + ' ' + IntToStr(Val.Left) end;
        procedure NoWindow; begin WarnMsg := FloatToStr(Val.WindowDoor.Width) end;)"_s);
    Run(SashLeft, u"Tell()"_s);
    EXPECT_EQ(Str(Messages()), "1400 3 C60 OBS 90 1");
    Run(Panel, u"TellPanel()"_s);
    EXPECT_EQ(Str(Messages()), "2 1200");
    // No window stands behind the accessory, so reading Val.WindowDoor fails inside the script.
    // The failure ends as a message that names the function and does not reach the caller as an
    // exception.
    Run(Accessory, u"NoWindow()"_s);
    EXPECT_TRUE(Messages().contains(u"NoWindow"_s)) << Str(Messages());
}

TEST_F(UserFunctions, MayDeleteTheAccessoryWhoseTextRuns) {
    Library(u"procedure Drop; begin ExecFunc('', '') end;"_s);
    TAccesorii& list = *Order->FAccesorii;
    list.FAccesorii.resize(2);
    // In place of NV_DeleteAccessory, which needs an editor of accessories.
    const QScopedValueRollback<TProcExecutaFunctie> drop(Links.ScriptFunc().FExecutaFunctie,
                                                         [&](const QString&, const QStringList&) {
                                                             list.FAccesorii.erase(list.FAccesorii.begin());
                                                             return true;
                                                         });
    // The 700 belongs to the accessory that Drop() erases. The other one then moves to index 0,
    // where the walk's reference points. AccExp still has to give 700, so the walk must go on with
    // the values of the erased accessory and not read through the reference again.
    list.PAccesoriu(0)->X = 700;
    Links.PrelucreazaLegaturiAccesorii(
        {u"Drop()\nAccExp(CLM, X)"_s, 1, {}, {}, {}, Node},
        {.Table = &Catalogue.cdsAccesoriiComp, .Acc = {&list, 0}, .PAcc = list.PAccesoriu(0)});
    EXPECT_EQ(list.Count(), 1);
    EXPECT_EQ(Str(Rows() + Messages()), "CLM 700/1");
}

TEST_F(UserFunctions, FollowARenamedCode) {
    Library(u"function Old: Boolean; begin NV_AddItem('K61', 1); NV_AddItem('K611', 1) end;"_s);
    TScriptFunctii& library = Links.ScriptFunc();
    // Codes are replaced whole, so K611 keeps its name and is reported as unknown. The change is
    // made in the script's text and the library is compiled again before the run, which then adds
    // K63: 1 x 2 with 5 % = 2.1.
    library.ModificaCodInScript(u"K61"_s, u"K63"_s);
    library.Compile();
    Run(FrameTop, u"Old()"_s);
    EXPECT_EQ(Str(Rows() + Messages()), "K63 2.1/2Element (Old) - Nu există articolul cu codul: K611");
}

TEST_F(UserFunctions, NameTheAccessoriesThatTheyCannotChangeWithoutAnEditor) {
    Library(u"procedure Add; begin NV_AddAccessory('CHE', 1) end;\n"
            u"procedure Put; begin NV_AddOrModifyAccessory('CHE', 1) end;\n"
            u"procedure Drop; begin NV_DeleteAccessory('CHE') end;"_s);
    // Gives the functions an order whose accessories they can search, but no editor. Deleting can
    // thus find out that there is no CHE and stay silent, while a change that would need the
    // editor is reported.
    const QScopedValueRollback<TCustomComandaCFU*> order(Links.ScriptFunc().FCFU, Order.get());
    const auto told = [&](const QString& function, const QString& done) {
        Run(FrameTop, function + u"()"_s);
        const QString expected = u"Accesoriul \"CHE\" nu a fost %1:"_s.arg(done);
        EXPECT_TRUE(done.isEmpty() ? Messages().isEmpty() : Messages().contains(expected)) << Str(Messages());
    };
    told(u"Add"_s, u"adăugat"_s);
    told(u"Put"_s, u"adăugat sau modificat"_s);
    told(u"Drop"_s, {}); // there is none
    TAccesoriu key;
    key.CodInitial = u"CHE"_s;
    // Now there is an accessory whose initial code is CHE, so the same Drop that was silent before
    // finds one and has to say that it was not deleted.
    Order->FAccesorii->AddSimple(key, false);
    told(u"Drop"_s, u"șters"_s);
}

TEST(UserConditions, OfACatalogueInAFolderAreAllItsFunctionsUntilThePlantListsThem) {
    const TTestPlant plant;
    // Without the archive the catalogue is read from the folder, where the script is then saved
    // without a list of conditions. Compiling writes that list itself, with functions and
    // procedures alike, and the lookup in it ignores case.
    ASSERT_TRUE(QFile::remove(plant.Archive()));
    const TTestEngine engine(plant, {.LocalDatabase = false});
    TFolderCache& files = *engine->VarNV()->FccDateCache;
    files.SaveStrings({u"function A: Boolean; begin end;"_s, u"procedure B; begin end;"_s}, u"ScriptFunctii.txt"_s);
    TScriptFunctii library(*engine);
    library.Compile();
    EXPECT_TRUE(library.EsteFunctiePlusIf(u"a"_s));
    EXPECT_EQ(Str(files.OpenStrings(u"ScriptFunctii_PlusIf.txt"_s).join(u' ')), "A B");
}

TEST_F(UserFunctions, SeeTheirElement) {
    Library(uR"(
        procedure Tell;
        begin
          WarnMsg := Val.CallerCode + ' ' + Val.FrameCode + ' ' + Val.BasePrCode + ' ' + Val.OpeningType + ' ' +
            Val.FalseMullionCode + ' ' + Val.PrBaseColor + ' ' + IntToStr(Val.Left) + ' ' + FloatToStr(Val.CallerQty);
        end;
        procedure TellHardware; begin WarnMsg := Val.SashCode + ' ' + Val.FrameCode + ' ' + IntToStr(Val.Left) end;
        procedure Change; begin Val.WindowUfValue := 1.3; Val.SquareRemark := 'mat'; BlockSaveMsg := 'Nu' end;)"_s);
    Run(SashRight, u"Tell()"_s);
    EXPECT_TRUE(Messages().startsWith(u"COD V60 "_s) && Messages().endsWith(u" OBS V60 Alb 1328 2"_s))
        << Str(Messages());
    Run(Hardware, u"TellHardware()"_s);
    EXPECT_EQ(Str(Messages()), "C60 V60 1288"); // the rebate: 1400 - 2 x 56

    // In the links of an added article too, though no function ran before for this element.
    SetLinks(u"K63"_s, u"Tell()"_s);
    Run(BrownFrame, u"BucPerArt(K63, 3)"_s);
    EXPECT_TRUE(Messages().startsWith(u"K63 "_s) && Messages().endsWith(u" Maro 1400 6"_s)) << Str(Messages());

    // What the function assigns is carried over after the call: the Uf value and the message that
    // blocks saving go to the window, and the remark goes to its root opening.
    Run(FrameTop, u"Change()"_s);
    EXPECT_EQ(Window(FrameTop).FTransmitantaSuprafataUf_DinScript, 1.3);
    EXPECT_EQ(Str(Window(FrameTop).OchiRadacina()->FObsOchi + Window(FrameTop).FMsgBlockSave[0]), "matNu");
}

// Four extensions: the left one runs through at both its ends, the lower one at its right end; at the top right they are
// mitred and welded.
TEST_F(UserFunctions, SeeTheEndsOfAFrameExtension) {
    Library(uR"(
        procedure Ends;
        begin
          WarnMsg := FloatToStr(Val.PrAngle1) + Val.PrFallingOnEnd1Code + ' ' +
            FloatToStr(Val.PrAngle2) + Val.PrFallingOnEnd2Code;
          if Val.PrWeld1 then WarnMsg := WarnMsg + ' welded 1';
          if Val.PrWeld2 then WarnMsg := WarnMsg + ' welded 2';
        end;)"_s);
    TFereastraUsa& window = Window(FrameTop);
    TProfileSupPeLaturi& around = *window.FPrSup;
    const struct {
        TProfileSupLatura* List;
        QString Code;
        std::string Ends;
    } cases[] = {{around.St(), u"L"_s, "90 90"},
                 {around.Sus(), u"T"_s, "90L 45 welded 2"},
                 {around.Dr(), u"R"_s, "45 90B welded 1"},
                 {around.Jos(), u"B"_s, "90 90L"}};
    for (const auto& c : cases) {
        auto extension = std::make_unique<TProfilSupLatura>(*window.FVarNV, &window, c.List->FLatura->NrLatura(),
                                                            TTipProfilSupLatura::Profil, false);
        extension->FProfil.Cod = c.Code;
        extension->FProfil.C_Total = 30;
        c.List->Add(std::move(extension), true);
    }
    around.SetImbSusSt(ips1Complet);
    around.SetImbSusDr(ips12Complet);
    around.SetSuduraSusDr(true);
    around.SetImbJosDr(ips2Complet);
    around.SetImbJosSt(ips2Complet);
    around.Recalculeaza();

    for (const auto& c : cases)
        for (TLatura* side : std::initializer_list<TLatura*>{c.List->FLatura, nullptr}) { // also found by its number
            TProfilDeLegat element = Profile(FrameTop);
            element.PrSupLat = c.List->GetProfile(1);
            element.Profil = &element.PrSupLat->FProfil;
            element.Latura = side;
            Clear();
            Links.PrelucreazaLegaturiProfile({u"Ends()"_s, 1, u"Produs"_s, u"COD"_s, u"Element"_s, Node, Node},
                                             element);
            EXPECT_EQ(Str(Messages()), c.Ends) << Str(c.Code);
        }
}

TEST_F(UserFunctions, ThatFailOrNeverEndAreNamedWithTheirPlace) {
    Library(u"procedure Fails;\nbegin RaiseException('gata') end;\n"
            u"procedure Endless;\nbegin while True do; end;\n"
            u"procedure Again; begin ExecFunc('BucPerArt', 'K63', 1) end;"_s);
    Script& script = Links.ScriptFunc().ScriptEng();
    // Short enough to stop Endless soon. If each of the 100 calls waited for it, they would take
    // 100 x 0.3 = 30 seconds, so the bound of 15 seconds below proves that a function that ran out
    // of time is not started again in the same run.
    script.SetLimits({.Time = std::chrono::milliseconds(300)});
    const auto restore = qScopeGuard([&] { script.SetLimits({.Time = std::chrono::seconds(60)}); });

    // A hundred calls wait for it once.
    const auto start = std::chrono::steady_clock::now();
    Run(FrameTop, u"Fails()\n"_s + u"Endless()\n"_s.repeated(100) + u"MT(MA)"_s);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15));
    EXPECT_EQ(Str(Messages()), "gata (at 2:7 in 'Fails')\nScript stopped: out of time (at 4:7 in 'Endless')");
    EXPECT_EQ(Str(Rows()), "MA 2/2");
    // The window's error list has one entry for Fails and one for Endless, not one for each of the
    // 101 failing lines.
    EXPECT_EQ(Window(FrameTop).FMsgErr.Count(), 2);

    // Takes the short limit away, so that the next run is ended by the recursion check and not by
    // the clock. Here the circle goes through the script: Again adds K63, whose links call Again
    // twice.
    script.SetLimits({});
    SetLinks(u"K63"_s, u"Again()\nAgain()"_s);
    Run(FrameTop, u"Again()"_s);
    EXPECT_EQ(Str(Messages()), "K63: se apelează el pe el (apel recursiv)");
}

TEST_F(UserFunctions, InnerCallsLeaveTheOuterOneAlone) {
    Library(uR"(
        function NoDeburringWelding: Boolean; begin Result := Val.PrLength = 0 end;
        procedure Inner; begin end;
        procedure Outer;
        begin
          WarnMsg := 'a';
          ExecFunc('BucPerArt', 'K63', 1);
          WarnMsg := WarnMsg + Val.SteelCode(0) + ' ' + FloatToStr(Val.PrLength);
        end;)"_s);
    SetLinks(u"K63"_s, u"Inner()"_s);
    // Adding K63 runs Inner in the middle of Outer. The outer WarnMsg must still be a afterwards,
    // and Val must still describe the arch. BucPerml comes after further calls and still reads the
    // length 1000: 1000 / 500 x 2 = 4.
    Run(Arch, u"Outer()\nMT(M96)\nBucPerml(K61, 500)"_s);
    EXPECT_EQ(Str(Messages()), "aR61 1000");
    EXPECT_EQ(Str(Rows()), "K61 4/4; K63 2/2");
    // The function is true just for a length of 0. The arch is 1000 long, so the answer shows that
    // it is asked about the window, with no profile in its values.
    EXPECT_TRUE(Links.FunctieNoDeburringWelding(Window(Arch), Node, Node));
}

TEST_F(UserFunctions, ConditionsOfAnOpeningAddNothing) {
    Library(u"function No: Boolean; begin Result := False end;\n"
            u"function Bad: Boolean; begin BlockSaveMsg := 'stop'; ErrorMsg := 'rau' end;"_s,
            {u"No"_s, u"Bad"_s});
    TOchi* opening = Window(FrameTop).OchiRadacina();
    const auto holds = [&](const QString& text, TFuncScriptVal* values) {
        return Links.PrelucreazaLegaturiPlusIF(text, opening, opening, ppSus, values);
    };
    // Without script values No() does not count, and the built-in condition decides. With values
    // its False is the answer. MT is passed over, as this walk evaluates conditions and books
    // nothing.
    EXPECT_TRUE(holds(u"+ifSerie(Sigma 60)\nMT(MA)\nNo()"_s, nullptr));
    EXPECT_FALSE(holds(u"No()"_s, Links.IFuncScriptVal));
    // ErrorMsg turns into an exception, but the message that blocks saving has to be in the
    // opening's list already, because the caller gets no result to take it from.
    EXPECT_THROW(holds(u"Bad()"_s, Links.IFuncScriptVal), EDoNotSendException);
    EXPECT_EQ(opening->FMsgBlockSave_IntroducereSetFeronerie.IndexOf(u"stop"_s), 0);
    EXPECT_EQ(Str(Rows()), "");
}

TEST_F(UserFunctions, OfTheCatalogueChangeColourAndSupplyTerm) {
    Library(uR"(
        function Code: String;
        begin cdsColorOpen; Result := Val.CallerCode + Val.PrBaseColorCode; Val.PrBaseColorCode := '08'; Val.PrExtAplColorCode := '00' end;
        procedure Term; begin Val.MinOrderQty := Val.SupplyTerm + 1 end;
        function Twice(Text: String): String; begin Result := Text + Text end;)"_s);
    // A copy, because FunctieCodCuloare changes the colours of the profile it is given, and the
    // frame of the order must keep its own.
    TProfil profile = *Profile(FrameTop).Profil;
    Set(Catalogue.cdsProfile, u"T60"_s, u"FunctieCodCuloare"_s, u"Code"_s);
    Set(Catalogue.cdsProfile, u"T60"_s, u"FunctieTermenAprovizionare"_s, u"Term"_s);
    // The result is built before the codes are assigned, so it is T60 with an empty colour code.
    // Code 08 is then looked up and makes the profile Maro. Code 00 is unknown, so no applied
    // colour is set and a message is left.
    EXPECT_EQ(Str(Links.FunctieCodCuloare(profile, nullptr, Catalogue.cdsProfile, false, &Catalogue.cdsCulori,
                                          &Catalogue.cdsCuloriApl, Node, Node)),
              "T60");
    EXPECT_EQ(Str(profile.CuloareCompleta()), "Maro");
    EXPECT_EQ(Str(Messages()), "Nu există codul de culoare aplicată \"00\"!");

    // Term sets just the minimum, from the term of 7 that was passed in: 7 + 1 = 8. What the
    // function does not assign comes back as it was given.
    const TAprovizionare supply = Links.FunctieTermenAprovizionareProfil(&profile, {7, 2, tacOptiPtConsum_Manual},
                                                                         &Catalogue.cdsProfile, Node, Node);
    EXPECT_EQ(std::tuple(supply.TermenAprovizionare, supply.MinOrderQty, supply.OptiPtConsum),
              std::tuple(7, 8.0, tacOptiPtConsum_Manual));

    EXPECT_EQ(Str(Links.FunctiePostProcesareCampSup(u"Twice"_s, u"ab"_s, Node, Node)), "abab");
    // A missing function leaves the text as it was and adds a message, so the field is not lost.
    EXPECT_EQ(Str(Links.FunctiePostProcesareCampSup(u"Absent"_s, u"ab"_s, Node, Node)), "ab");
    EXPECT_TRUE(Messages().endsWith(u"Nu există funcția Absent pentru postprocesarea câmpurilor suplimentare"_s));
}

TEST_F(UserFunctions, DecideOnWindowsOpeningsAndAccessoriesInAContextOfTheirOwn) {
    TFereastraUsa& window = Window(Transom);
    // The two points lie above and below the transom, so the openings have different top profiles,
    // T60 and C60. The functions can then be seen to judge the opening they were given.
    TOchi &above = OpeningAt(window, 600, 200), &below = OpeningAt(window, 600, 900);
    const auto texts = [&](const QString& function) {
        return QStringList{Links.FunctiePtOchiResultStr(function, above, Node, Node),
                           Links.FunctiePtOchiResultStr(function, below, Node, Node)};
    };
    const auto decisions = [&](TOchi& opening) {
        return std::tuple(Links.FunctieAddGlassToNVTalvik(opening, Node, Node),
                          Links.FunctieAddGlassToNVTalvik_DelivOnWnd(opening, Node, Node),
                          Links.Functie_ModifyOrderAccessoryAfterWindowsConsumption(*Order->FAccesorii, Node, Node));
    };
    const QScopedValueRollback setting(Engine.SetariNV()->Liste_edtFunctieAutomataTipFereastra, u"Kind"_s);
    const auto kind = [&] {
        window.ActualizeazaTipFereastra(Node, Node);
        return window.TipFereastra();
    };

    Library({});
    Clear();
    // With an empty library the three decisions fall back to true, false and false without a word,
    // as their functions are optional. A function that was asked for by name, like Top or Kind, is
    // reported when it is missing.
    EXPECT_EQ(decisions(above), std::tuple(true, false, false));
    EXPECT_EQ(Str(Messages()), "");
    EXPECT_EQ(texts(u"Top"_s), (QStringList{{}, {}}));
    EXPECT_EQ(kind(), QString());
    EXPECT_EQ(Str(Messages()), " - Nu există funcția: Top\nNu există funcția Kind");

    Library(uR"(
        function Top: String; begin Result := Val.Square.TopPrCode end;
        function Kind: String; begin Result := 'W' + FloatToStr(Val.WindowDoor.Width) end;
        function AddGlassToNVTalvik: Boolean; begin Result := Val.Square.TopPrCode = 'C60' end;
        function AddGlassToNVTalvik_DelivOnWnd: Boolean; begin Result := Val.Square.TopPrCode <> 'C60' end;
        function ModifyOrderAccessoryAfterWindowsConsumption: Boolean; begin WarnMsg := 'asked'; Result := True end;)"_s);
    Clear();
    // Another window is made the current one on purpose. The answers must come from the window and
    // openings passed in, and the pointer must still be at the arch's window afterwards.
    const QScopedValueRollback<TFereastraUsa*> other(Links.IFereastra, &Window(Arch));
    EXPECT_EQ(texts(u"Top"_s), (QStringList{u"T60"_s, u"C60"_s}));
    EXPECT_EQ(decisions(above), std::tuple(false, true, true));
    EXPECT_EQ(decisions(below), std::tuple(true, false, true));
    EXPECT_EQ(kind(), u"W1200"_s);
    // Two rounds of decisions ran the function that says this, yet the text is listed once.
    EXPECT_EQ(Str(Messages()), "asked");
    EXPECT_EQ(Links.IFereastra, &Window(Arch));
    EXPECT_FALSE(Links.IOchi || Links.IAccesorii);

    Engine.SetariNV()->Liste_edtFunctieAutomataTipFereastra.clear(); // the user chooses it
    EXPECT_EQ(kind(), u"W1200"_s);
}

TEST_F(UserFunctions, LeaveTheOrdersTablesAsTheyWere) {
    Library(u"procedure Sort; begin cdsCons.IndexFieldNames := 'UM'; cdsCons.Filter := 'NrBuc > 1';\n"
            u"cdsCons.Filtered := True; RaiseException(cdsCons.IndexFieldNames) end;"_s);
    const QString index = Order->FConsum->IndexName(), fields = Order->FConsum->IndexFieldNames();
    Run(FrameTop, u"Sort()"_s);
    // The function raises its error after it has changed index and filter, and the UM in the
    // message proves that the change was in force. The order's table has to be put back even
    // though the function failed.
    EXPECT_TRUE(Messages().startsWith(u"UM (at "_s)) << Str(Messages());
    EXPECT_FALSE(Order->FConsum->Filtered());
    EXPECT_EQ(Str(Order->FConsum->IndexName() + Order->FConsum->IndexFieldNames()), Str(index + fields));
}

TEST_F(UserFunctions, DeviceValuesOfTwoHostsBothSurvive) {
    Library(u"procedure Put(Name: String; Value: Double); begin NV_SetDevicePersistentVal(Name, Value) end;\n"
            u"function Get(Name: String): Variant; begin Result := NV_GetDevicePersistentVal(Name) end;"_s);
    {
        // Both hosts live at the same time and are gone before the third one is made, so it can
        // know the values just from storage. Neither host may write back a set that lacks the
        // other's value. A name that was not stored gives an invalid variant.
        TScriptFunctii first(Engine), second(Engine);
        first.Execute(u"Put"_s, {u"a"_s, u"1.5"_s}, nullptr);
        second.Execute(u"Put"_s, {u"b"_s, u"2.5"_s}, nullptr);
    }
    TScriptFunctii later(Engine);
    EXPECT_EQ(later.Execute(u"Get"_s, {u"a"_s}, nullptr).Rezultat, QVariant(1.5));
    EXPECT_EQ(later.Execute(u"Get"_s, {u"b"_s}, nullptr).Rezultat, QVariant(2.5));
    EXPECT_FALSE(later.Execute(u"Get"_s, {u"c"_s}, nullptr).Rezultat.isValid());
}

// ---- Steels and cut pieces ----

TEST_F(Cutting, SteelsAreListedWithTheirOwnSteels) {
    Library(u"procedure Mine; begin NV_AddCutItem('Q62;V', 1, 1, 1, 90, 90, 0, '', '', '', '', False, '', -7) end;"_s,
            {u"Mine"_s});
    // Of several >DXF the last one stays. A >LEN is added to what the function itself asked for:
    // Mine gives -7, and -7 + 2 = -5.
    const auto steels = Steels(SashRight, u"OtelCcv(OTEL2(X, 0, Y, 1), R62) >DXF(a) >DXF(b) >DXF(c) >LEN(-5)\n"
                                          u"IfPrag(Otel, R61, x)\nIfNotSubSerie(Renov, Otel, R61)\nMine() >LEN(2)"_s);
    ASSERT_EQ(Tree(steels), "R62:-1 R61:-1 Q62:-1");
    EXPECT_EQ(Str(steels[0].FunctieDXF + steels[0].Denumire), "DXF(c)Armatura 2");
    EXPECT_EQ(std::tuple(steels[0].AjustareLungime, steels[0].OptiPtConsum),
              std::tuple(-5.0, tacRotunjesteInSusLaBara));
    EXPECT_EQ(steels[2].AjustareLungime, -5);

    // The sash's chosen steel is R61. R62 leads back to itself.
    SetLinks(u"R61"_s, u"Otel(Q61)"_s);
    SetLinks(u"R62"_s, u"Otel(Q62)\nOtel(R62)"_s);
    // Q61 has parent 3, which is R61, the chosen steel brought in by OtelAles, and Q62 has parent
    // 1, which is R62. The line in R62 that names R62 again adds no entry, and the walk ends.
    EXPECT_EQ(Tree(Steels(SashLeft, u"Otel(R62)\nOtelAles()\nOtel(K61)"_s, true)), "Q61:3 R62:-1 Q62:1 R61:-1 K61:-1");
    EXPECT_EQ(Str(Rows()), "");
}

TEST_F(Cutting, LinesDerivePieces) {
    const auto pieces =
        Pieces(BrownFrame, u"mlPerml(Q61, 30) >DXF(F1) >POS(B, BasePr, 12.5, M7)\nmlPerml(Q61, 1200)\nMT(MA)\n"
                           u"IfPrag(mlPerml, Q61, 0)\nIfNotPrag(mlPermlCul, B60, 100)\nmlPermlAlb(A60, 0)\n"
                           u"ProfilExp(A60, Alb/Maro, Y/2000, 3, , 45)"_s);
    QStringList lines;
    for (const TProfilLung& p : pieces)
        lines +=
            u"%1 %2x%3 %4 %5"_s.arg(p.Profil.Cod).arg(p.NrBuc).arg(p.Lungime).arg(p.U1).arg(p.Profil.CuloareCompleta());
    // The frame is 1000 long: 1000 - 30 = 970 for Q61 and 1000 - 100 = 900 for B60. A deduction of
    // 1200 would leave less than nothing and gives no piece. ProfilExp counts in metres: Y is
    // 1400, 1400 / 2000 = 0.7 m = 700. An end angle of -1 means that the line named none.
    ASSERT_EQ(Str(lines.join(u'|')), "Q61 1x970 -1 |B60 1x900 -1 Maro;Nuc;;|A60 1x1000 -1 Alb|A60 3x700 45 Alb/Maro");
    // The distance in >POS is stored with its sign reversed, 12.5 as -12.5.
    EXPECT_EQ(std::tuple(pieces[0].CapatCotaDif, pieces[0].StartCotaDif, pieces[0].C_Dif),
              std::tuple(ccpB, scpBasePr, -12.5));
    EXPECT_EQ(Str(pieces[0].FunctieDXF + pieces[0].CodPtPrelucrari), "DXF(F1)M7");
    EXPECT_EQ(std::tuple(pieces[0].OptiPtConsum, pieces[1].OptiPtConsum), std::tuple(tacNu, tacOptiPtConsum));
    EXPECT_EQ(pieces[1].Profil.C_Total, 38);
    EXPECT_EQ(Pieces(LeavesFrame, u"ifCCV_LmC(C60, L60, 6)"_s).size(), 2u);
    EXPECT_EQ(Str(Rows() + Messages()), "");
}

// Of Sigma 70, whose cladding "Aluminiu" has the code A1 and the colour category "Color".
TEST_F(Cutting, CladdingHasItsOwnColours) {
    Library(u"procedure Clad; begin NV_AddCutItem('A70', 500, 1, 1, 90, 90, 1, 'Aluminiu') end;\n"
            u"procedure Pink; begin NV_AddItem('A70', 1, 1, 'Roz') end;"_s,
            {u"Clad"_s});
    TProfilDeLegat element = Profile(FrameTop);
    // A copy gets the other series and the cladding, so the frame itself stays in Sigma 60. The
    // element points to this copy, which therefore has to live as long as the walks below.
    TProfil profile = *element.Profil;
    profile.Serie = u"Sigma 70"_s;
    profile.CulPlcExt.Culoare = u"Aluminiu"_s;
    element.Profil = &profile;
    Catalogue.SeteazaSerie(profile.Serie);
    const auto walk = [&](const QString& text) {
        Clear();
        Links.PrelucreazaLegaturiProfile({text, 1, {}, {}, u"E"_s, Node}, element);
        return Str(Rows() + Messages());
    };
    // The code of the cladding colour is appended to the article code, A70 + A1. The quantity is 2
    // m x 2 with 5 % on top = 4.2.
    EXPECT_EQ(walk(u"ProfilExp(A70, plating, 2)"_s), "A70A1 4.2/2");
    EXPECT_EQ(Str(ValoareCampText(Consumption, u"Denumire"_s)), "Adaus 70, Aluminiu");
    EXPECT_GT(Links.PretTotal(), 0);
    // As a listed steel function Clad does not use its 500 but the 900 that the frame gives: 0.9 x
    // 2 x 1.05 = 1.89.
    EXPECT_TRUE(walk(u"Clad()"_s).ends_with("A1 1.89/2")) << Str(Rows() + Messages()); // listed as a steel function too
    EXPECT_EQ(walk(u"Pink()"_s), "E (Pink) - Nu există culoare placare Roz la seria Sigma 60");

    // A table in memory with the one column that is needed serves as the source of the links. The
    // element below has no side and no window, so the pieces have to come from the arguments and
    // the profile alone.
    TKSClientDataSet texts;
    texts.FieldDefs().Add(u"Functii"_s, ftWideMemo);
    texts.CreateDataSet();
    texts.Append();
    texts.Fields(0).SetAsString(u"ProfilExp(A70, plating, 2)\nClad()"_s);
    const auto pieces = Links.ProfileDinMLPerML({.TableFunctii = &texts,
                                                 .Element = {.Table = element.Table,
                                                             .TablePreturi = element.TablePreturi,
                                                             .TableCulori = element.TableCulori,
                                                             .Profil = &profile}});
    ASSERT_EQ(pieces.size(), 2u);
    for (const TProfilLung& piece : pieces) {
        EXPECT_TRUE(piece.swCuloarePlacare);
        EXPECT_EQ(Str(piece.Profil.CuloareCompleta() + u' ' + piece.CodCuloare), "Aluminiu A1");
    }
}

TEST_F(Cutting, ACuttingFunctionGivesItsOwnPieces) {
    Library(
        u"procedure Cut; begin NV_AddCutItem('Q61', 500, 1, 2); Val.SteelCode(0); ProfilExp('A60', 'Maro', 0.25, 3); "
        u"NV_AddItem('K63', 1) end;"_s,
        {u"Cut"_s});
    const auto pieces = Pieces(Arch, u"Cut()"_s);
    // When pieces are asked for, a function's cut items become pieces and nothing is booked.
    // ProfilExp counts in metres, so 0.25 becomes 250. K63 is not a cut article and is dropped
    // without a message.
    ASSERT_EQ(pieces.size(), 2u) << Str(Messages());
    EXPECT_EQ(std::tuple(pieces[0].Lungime, pieces[0].NrBuc, pieces[1].Lungime, pieces[1].NrBuc),
              std::tuple(500.0, 2, 250.0, 3));
    EXPECT_EQ(Str(pieces[1].CodCuloare), "08");
    EXPECT_EQ(Str(Rows() + Messages()), "");
}

TEST_F(Cutting, AccessoryLinesDerivePieces) {
    Set(Catalogue.cdsAccesorii, u"SPR"_s, u"Functii"_s,
        u"AccExp(CLM, 1)\nAccExp(LAM, X/1000, 2.5, Sus, parent, parent, 30)"_s);
    // The accessory names its colour table, Rulou, so the colours opened here have to be of that
    // table. Otherwise Maro would not lead to the code 08.
    Catalogue.FCache->OpenTable(Catalogue.cdsAccesoriiCulori, u"AccesoriiCuloriRulou.cds"_s);
    TAccesoriu accessory;
    accessory.Denumire = u"Set prindere"_s;
    accessory.X = 1200;
    accessory.U1 = 45;
    accessory.TabelCulori = u"Rulou"_s;
    accessory.Culoare = u"Maro"_s;
    const auto pieces = Links.ArticoleDeDebitatDinAccExp(Catalogue.cdsAccesorii,
                                                         {&Catalogue.cdsAccesorii,
                                                          &Catalogue.cdsAccesoriiComp,
                                                          &Catalogue.cdsAccesoriiCulori,
                                                          nullptr,
                                                          nullptr,
                                                          {},
                                                          &accessory},
                                                         Node, Node);
    ASSERT_EQ(pieces.size(), 1u); // CLM is not cut
    // X / 1000 is 1.2 m, given back as 1200. The count 2.5 becomes 2 whole pieces. The word parent
    // takes colour and first angle, 45, from the accessory, while the second angle is the 30 from
    // the line.
    EXPECT_EQ(std::tuple(pieces[0].Lung, pieces[0].NrBuc, pieces[0].U1, pieces[0].U2),
              std::tuple(1200.0, 2, 45.0, 30.0));
    EXPECT_EQ(Str(pieces[0].Cod + pieces[0].CodCuloare + pieces[0].Pozitie + Messages()), "LAM08Sus");
}

TEST(NamedProfiles, AreListedWithoutEvaluating) {
    // No element is at hand here, so conditions cannot be decided and the codes are read from the
    // text alone. Both steels of OTEL2 are listed, whatever length would choose between them.
    // Wrapped calls are opened down to the innermost, a code keeps its part after the semicolon,
    // and a bare name without brackets gives nothing.
    const std::pair<const char*, const char*> cases[] = {
        {"OTEL2(S1, 1000, S2, 2000)", "S1 S2"},
        {"OTEL3(SusJos, S1, 800, S2)", "S1"},
        {"OtelCcv2(St, OS, S1, 0, S2, 1)", "S1 S2"},
        {"OtelCcv(OTEL2(S1, 900, S2, 1500), S3)", "S1 S2 S3"},
        {"IFPRAG(mlPerml, P1;V2, 0)", "P1;V2"},
        {"ifCCV_LmC2(A, B, L1, 5)", "L1"},
        {"IfAdditionalBaseColor(INT)", ""},
        {"mlPerml", ""},
        {"IfSalesAreas(A, IfPosition, H, UseTable, 0, Otel, S1)", "S1"},
    };
    for (const auto& [line, expected] : cases) {
        QStringList codes;
        TLegaturi::AdaugaProfileDinFunctieDebitareFaraExecutie(QString::fromUtf8(line), codes);
        EXPECT_EQ(Str(codes.join(u' ')), expected) << line;
    }
}
