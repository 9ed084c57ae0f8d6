// A window that was changed is the same as one that was drawn so from the start, and a refused change leaves no trace.
#include "KSComponents/xml/NVXMLDocument.h"
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/engine/library/FunctiiNV.h"
#include "tests/design/support/ShapedWindow.h"
#include "tests/design/support/TestEditing.h"
#include "tests/design/support/TestOrderFiles.h"

#include <set>

namespace {

// To a thousandth, so that rounding doesn't count.
QString Rounded(const QString& text) {
    // Text that isn't a number comes back as it is. A number gets three places, so 1527.9394 and
    // 1527.939 both give "1527.939". Adding 0.0 turns a negative zero into zero: -0.0001 rounds to
    // -0, which would otherwise be written "-0.000" and differ from "0.000".
    bool number = false;
    const double value = text.toDouble(&number);
    return number ? QString::number(std::round(value * 1000) / 1000 + 0.0, 'f', 3) : text;
}

// The cutting list, the prices, and where the corners lie; without the numbers that every window and order has for itself,
// and without the colours that its hardware was asked for in.
QStringList Result(TComandaCFU& order) {
    static const std::set<QString> ofItsOwn = {u"CodDocument"_s, u"IDUnicOferta"_s, u"Imagine"_s, u"IndexRama"_s,
                                               u"ObjFeroMarcaCuloare"_s};
    // Has to come first, as the cutting list and the prices below are read from the order after
    // the calculation.
    TConsumHelper::CalculeazaConsumDacaEsteNecesar(order, false, false);
    QStringList lines, corners;
    TDataSet& cutting = *order.FcdsDimDebGen;
    // Without the filter, rows that it would hide are compared too.
    cutting.SetFiltered(false);
    for (cutting.First(); !cutting.Eof(); cutting.Next())
        for (int i = 0; i < cutting.FieldCount(); ++i)
            if (const TField& field = cutting.Fields(i); !ofItsOwn.contains(field.FieldName()))
                lines << ValoareCampText(cutting, u"CodP"_s) + u' ' + field.FieldName() + u'=' +
                             Rounded(field.AsString());
    // The prices have no names in the list, so they are told apart by the order of the windows
    // alone.
    for (TFereastraUsa* window : order.ListaToateFerUsi())
        lines << u"%1 %2"_s.arg(window->PretTamplarie(), 0, 'f', 3).arg(window->PretMontaj(), 0, 'f', 3);
    // The corners are taken from the saved document, so what is compared is what a user would get
    // on opening the order again. That also covers geometry that the cutting list doesn't show.
    const TNVXMLDocument document = DocumentOf(order.Salveaza(), *order.FNVEng);
    for (const TNVXMLNode* element : AllElements(*document.GetRoot())) {
        QStringList place;
        for (int i = 0; i < element->AttributesCount(); ++i)
            if (QStringList{u"FX"_s, u"FY"_s, u"FHBolta"_s}.contains(element->AttributeName(i)))
                place << Rounded(element->AttributeValue(i));
        // An element without any of the three attributes adds no line.
        if (!place.isEmpty()) corners << place.join(u' ');
    }
    // Sorting makes the order of the elements in the document irrelevant. The cutting rows are
    // left as they come, so the same pieces in another order do count as a difference.
    corners.sort();
    return lines + corners;
}

// Returns the first line that differs, or an empty text if there is none. The loop runs to the end
// of the longer list, and value() gives an empty text beyond the end of the shorter one, so a
// missing or surplus line is reported as well.
QString Difference(const QStringList& a, const QStringList& b) {
    for (qsizetype i = 0; i < std::max(a.size(), b.size()); ++i)
        if (a.value(i) != b.value(i)) return a.value(i) + u"\n  instead of\n"_s + b.value(i);
    return {};
}

using TMake = std::function<void(TComandaCFU& order, double width, double height)>;

// Makes a function that draws a fixed window of whatever size it is given and puts a sash of this
// opening type at its middle. The mode is captured by value, because the function is used after
// this call has returned.
TMake Sash(TModDeschidere mode) {
    return [mode](TComandaCFU& order, double width, double height) {
        PutSash(AddFixedWindow(order, width, height), width / 2, height / 2, mode);
    };
}

// A way to draw a window, with two sizes for it. The window is drawn at both sizes and then
// changed from the first to the second and back, so Make must give a valid window at either.
struct TWindow {
    std::string Name;
    double Width, Height, NewWidth, NewHeight;
    TMake Make;
};

// Most of the shapes grow one way and shrink the other, so a mix-up of width and height would
// show; the arch keeps its height. The transom is drawn with a quarter of the height, 350 of 1400
// and 437.5 of 1750, so a resize has to keep that proportion to match the fresh drawing.
const TWindow Windows[] = {
    {"one leaf", 1000, 1400, 880, 1510, Sash(mdOBS)},
    {"two leaves", 1300, 1400, 1450, 1250, AddTwoLeaves},
    {"transom", 1000, 1400, 1150, 1750,
     [](auto& order, double w, double h) { AddTransomOverSash(order, w, h, h / 4); }},
    {"arch", 1300, 1600, 1500, 1600, [](auto& order, double w, double h) { AddArchedWithMullion(order, w, h, 300); }},
    {"door", 1000, 2100, 940, 2200, AddDoor},
};

struct ChangedWindows : testing::Test, TEditing {
    // Replaces the order, so results of an earlier drawing must be taken before the next call. The
    // colour is set before the window is made, so that the window has it from the start and isn't
    // recoloured afterwards.
    void Draw(const TMake& make, double width, double height, const QString& colour = {}) {
        Order = NewOrder(Engine);
        if (!colour.isEmpty()) Recolour(colour);
        make(*Order, width, height);
    }
    void Recolour(const QString& colour) {
        // Bound on each call, because Draw puts a new order in the place of the one that the
        // properties knew.
        Props.PropOf().SetOferta(Order.get());
        Props.PropOf().SetCuloare({colour});
    }
    // Comparing the difference with an empty text makes a failure print one pair of lines instead
    // of two whole lists.
    void ExpectResult(const QStringList& due) { EXPECT_EQ(Difference(Result(*Order), due), QString()); }
};

TEST_F(ChangedWindows, AreAsIfDrawnAfresh) {
    for (const TWindow& window : Windows) {
        SCOPED_TRACE(window.Name);
        // The three references are drawn before anything is changed. The drawing in the first size
        // comes last on purpose, as its order is the one that the changes below are made to.
        Draw(window.Make, window.NewWidth, window.NewHeight);
        const QStringList resized = Result(*Order);
        Draw(window.Make, window.Width, window.Height, u"Maro"_s);
        const QStringList brown = Result(*Order);
        Draw(window.Make, window.Width, window.Height);
        const QStringList first = Result(*Order);

        // Each change starts from the outcome of the one before. Going to the new size and back
        // shows that nothing of the intermediate size stays behind, and the two colours do the
        // same.
        Bind().SetTotalWidthAndHeight(window.NewWidth, window.NewHeight);
        ExpectResult(resized);
        Bind().SetTotalWidthAndHeight(window.Width, window.Height);
        ExpectResult(first);
        Recolour(u"Maro"_s);
        ExpectResult(brown);
        // The window drawn without a colour is the reference here, so this has to be the colour
        // that a new order starts with.
        Recolour(u"Alb"_s);
        ExpectResult(first);
    }
}

TEST_F(ChangedWindows, ASashThatOpensOtherwiseIsAsIfDrawnAfresh) {
    for (const auto& [mode, code] : {std::pair(mdOBD, u"OBD"_s), {mdCF, u"CF"_s}}) {
        SCOPED_TRACE(code.toStdString());
        Draw(Sash(mode), 800, 1200);
        const QStringList due = Result(*Order);
        Draw(Sash(mdOBS), 800, 1200);
        // The point is the middle of the 800 x 1200 window, where the sash is.
        TFeronerie hardware = BindOpening(400, 600).Feronerie();
        hardware[0] = code;
        // For this type the whole set is replaced, with its other three entries empty. For the
        // other type just the first entry changes and the rest of the old hardware is passed back
        // unchanged.
        if (mode == mdCF) hardware = {code, {}, {}, {}};
        BindOpening(400, 600).SetFeronerie(hardware);
        ExpectResult(due);
    }
}

// A bar makes room one way, the whole window the other.
TEST_F(ChangedWindows, BothSizesOfAPaneAreTypedAsOneAfterTheOther) {
    for (const bool upright : {true, false}) {
        SCOPED_TRACE(upright);
        // With an upright bar in the 1400 x 1400 window, a pane of 800 x 1500 gets its width by
        // moving the bar from 700 and its height by making the window 1500 high. With a level bar
        // it is the reverse, and the window becomes 1500 wide.
        const double width = upright ? 800 : 1500, height = upright ? 1500 : 800;
        // Each call starts from a newly drawn window and binds the pane in its corner. The
        // reference taken from the first call is read again after the second, so the test counts
        // on getting the same properties object, bound to the new pane.
        const auto pane = [&]() -> TProprietatiOchi& {
            Order = NewOrder(Engine);
            Divide(AddFixedWindow(*Order, 1400, 1400), 700, 700, upright);
            return BindOpening(10, 10);
        };
        TProprietatiOchi& opening = pane();
        // The reference is made by typing one size after the other; the single call further down
        // has to give the same.
        opening.SetWidth(width);
        opening.SetHeight(height);
        const QStringList due = Result(*Order);
        pane().SetWidthHeight(width, height);
        EXPECT_EQ(std::pair(opening.Width(), opening.Height()), std::pair(width, height));
        // The window may grow in the one direction that the bar can't serve and must keep 1400 in
        // the other.
        EXPECT_EQ(std::pair(Window().Width(), Window().Height()),
                  upright ? std::pair(1400.0, 1500.0) : std::pair(1500.0, 1400.0));
        ExpectResult(due);
    }
}

// The panes under the arch are 1527.939 high.
TEST_F(ChangedWindows, ASizeTypedAsItIsShownChangesNothing) {
    TProprietatiOchi& opening = Props.PropOchi();
    // In the first way the height is read before the width changes, in the second after it.
    // Neither may move anything beyond what the new width moves, although the height that is read
    // back may have been rounded for showing.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"both", [&] { opening.SetWidthHeight(620, opening.Height()); }},
        {"one after the other", [&] { opening.SetWidth(620), opening.SetHeight(opening.Height()); }},
    };
    const auto draw = [&] {
        Order = NewOrder(Engine);
        AddArchedWithMullion(*Order, 1300, 1600, 300);
        BindOpening(100, 1000);
    };
    draw();
    // The reference sets the width alone. Typing the height that is already there must add nothing
    // to it.
    opening.SetWidth(620);
    const QStringList due = Result(*Order);
    for (const auto& [how, change] : changes) {
        SCOPED_TRACE(how);
        draw();
        change();
        EXPECT_EQ(opening.Width(), 620);
        ExpectResult(due);
    }
}

// A60 is 30 high and ends square on the arch, which no longer meets the sides in one line once the window is wider.
TEST_F(ChangedWindows, AHalfRoundWindowWithAnExtensionGetsTheWidthThatIsTyped) {
    // An arch of 500 over a width of 1000 is exactly a half circle.
    AddArchedWindow(*Order, 1000, 1500, 500);
    Bind();
    ASSERT_TRUE(Props.PropObj().SetProfilAdausToc(u"A60"_s, {}, Window().FFormaNereg->LaturaSus()->NrLatura(), 1));
    // With 30 on each side, a total of 1080 leaves a frame of 1020. The last 1060 comes after
    // 1200, so the window also has to find its way back to a frame of 1000.
    for (const double width : {1080, 1060, 1200, 1060}) {
        Order->SetTotalWidthAndHeightFerUsaPoz(1, width, 1530);
        EXPECT_NEAR(Window().TotalWidth(), width, 0.01);
        // At 1200 the arch is flatter than a half circle and the extension no longer reaches
        // exactly 30 beyond each side, so the frame may be up to 1 off while the total must still
        // be met.
        EXPECT_NEAR(Window().Width(), width - 60, width == 1200 ? 1 : 0.1) << width;
    }
}

// The extension reaches 30 beyond both sides of a half circle, and hardly beyond those of a flatter arch.
TEST_F(ChangedWindows, AFrameGetsItsTypedSizeHoweverFarItsExtensionReaches) {
    using TResize = std::function<void(double width, double height)>;
    const auto pane = [this]() -> TProprietatiOchi& { return BindOpening(500, 1000); };
    // The window has a single opening, so a size typed for its pane has to become that of the
    // frame. The first way sets the frame without its extension too: Width() must be the typed
    // number, while TotalWidth() is 60 more on a half circle. The order's own call in the test
    // above takes the total instead.
    const std::pair<const char*, TResize> ways[] = {
        {"frame", [&](double width, double height) { Bind().SetTotalWidthAndHeight(width, height); }},
        {"pane", [&](double width, double height) { pane().SetWidthHeight(width, height); }},
        {"pane, one after the other",
         [&](double width, double height) { pane().SetHeight(height), pane().SetWidth(width); }},
    };
    for (const auto& [way, resize] : ways) {
        SCOPED_TRACE(way);
        Order = NewOrder(Engine);
        AddArchedWindow(*Order, 1000, 1500, 500);
        Bind();
        ASSERT_TRUE(Props.PropObj().SetProfilAdausToc(u"A60"_s, {}, Window().FFormaNereg->LaturaSus()->NrLatura(), 1));
        ASSERT_EQ(Window().TotalWidth(), 1060);
        // The frame is first lowered, then widened so that the arch is no longer a half circle,
        // and at last brought back to the size that it was drawn in.
        for (const auto& [width, height] : {std::pair(1000, 1200), {1300, 1200}, {1000, 1500}}) {
            resize(width, height);
            EXPECT_NEAR(Window().Width(), width, 1e-6);
            EXPECT_NEAR(Window().Height(), height, 1e-6);
        }
        // Back at 1000 x 1500 the arch must be a half circle again, with the extension 30 beyond
        // each side as at the start.
        EXPECT_NEAR(Window().TotalWidth(), 1060, 1e-6);
    }
}

TEST_F(ChangedWindows, AFrameKeepsItsWidthWhenOnlyItsTotalHeightIsTyped) {
    // Position 1 is a window by itself, 1002 the second window of a panel, where the neighbour and
    // the connection also depend on the size.
    for (const int position : {1, 1002}) {
        SCOPED_TRACE(position);
        Order = NewOrder(Engine);
        if (position == 1)
            AddFixedWindow(*Order, 1000, 1000);
        else
            AddPanelOfTwo(*Order, 1000, 1000);
        Window(position).SelecteazaOchi(1);
        // SetHBoltaLaturaSel is not told which side to bend, so the top side has to be selected
        // before it is called.
        Window(position).FFormaNereg->SetLaturaSelectata(Window(position).FFormaNereg->LaturaSus());
        Bind(position).SetHBoltaLaturaSel(500);
        const int arch = Window(position).FFormaNereg->LaturaSus()->NrLatura();
        Bind(position);
        ASSERT_TRUE(Props.PropObj().SetProfilAdausToc(u"A60"_s, {}, arch, 1));
        // The arch adds its 500 to the height of 1000 and the extension another 30, which gives
        // 1530. The width is 1000 and twice 30.
        ASSERT_EQ(std::pair(Window(position).TotalWidth(), Window(position).TotalHeight()), std::pair(1060.0, 1530.0));

        // Taking off the 30 of the extension leaves a frame of 1200. The width must not be worked
        // out anew from the total on the way, or the extension's reach would creep into it.
        Window(position).SetTotalHeight(1230);
        EXPECT_NEAR(Window(position).Width(), 1000, 1e-6);
        EXPECT_NEAR(Window(position).Height(), 1200, 1e-6);
    }
}

TEST_F(ChangedWindows, APaneIsChangedWhileABarIsSelected) {
    const std::function<void(TProprietatiOchi&)> changes[] = {
        [](auto& opening) { opening.SetWidth(500); },
        [](auto& opening) { opening.SetHeight(1300); },
        [](auto& opening) { opening.SetWidthHeight(500, 1300); },
    };
    for (const auto& change : changes) {
        SCOPED_TRACE(&change - changes);
        Order = NewOrder(Engine);
        Divide(AddFixedWindow(*Order, 1000, 1400), 500, 700, true, 400);
        // Finds the upright bar that stands at 400, so the pane left of it is changed while that
        // bar is the selected element.
        ASSERT_TRUE(Window().VerificaBandouApropiat(400, 700, true));
        TProprietatiOchi& opening = BindOpening(200, 700);
        change(opening);
        // The properties must still hold a pane after the change, and it must be the one that now
        // lies at the same point, not one left over from before or the one beyond the bar.
        ASSERT_TRUE(opening.Ochi());
        EXPECT_EQ(opening.Ochi(), &OpeningAt(Window(), 200, 700));
        // The first two changes set a single size, so one match is enough.
        EXPECT_TRUE(opening.Width() == 500 || opening.Height() == 1300);
    }
}

TEST_F(ChangedWindows, TheOrdersPresentColourReachesAWindowOfAnother) {
    AddFixedWindow(*Order);
    AddFixedWindow(*Order);
    Bind(2);
    Props.PropObj().SetCuloare({u"Maro"_s});
    ASSERT_EQ(Window(2).FCuloare.Baza, u"Maro"_s);
    // The order has this colour already, but setting it must not be passed over as no change,
    // since the second window has been given another one.
    Recolour(u"Alb"_s);
    EXPECT_EQ(Window(2).FCuloare.Baza, u"Alb"_s);
}

// The catalogue no longer gives the sash the hardware that it has.
TEST(OlderHardware, StaysWhenAChangeIsRefused) {
    // Each entry is a column and the value written to it, and each makes another part of the
    // sash's hardware unobtainable.
    const std::pair<QString, QVariant> catalogues[] = {{u"GreutateMax"_s, 1}, {u"Culoare"_s, u"Gri"_s}};
    for (const auto& [column, value] : catalogues) {
        SCOPED_TRACE(column.toStdString());
        const TTestPlant plant;
        QByteArray file;
        {
            // The order is drawn, calculated and saved with the catalogue as it was. This engine
            // ends with the block, before the tables are changed.
            const TTestEngine before(plant);
            const auto order = NewOrder(*before);
            PutSash(AddFixedWindow(*order, 800, 1200), 400, 600, mdOBS);
            TConsumHelper::CalculeazaConsumDacaEsteNecesar(*order, false, false);
            file = order->Salveaza();
        }
        // Makes an editor for a table that writes the value to the rows whose code starts with the
        // given article. The beginning of the code is copied into the inner function, because that
        // runs after this call has returned.
        const auto change = [&](const QString& article) {
            return [&, article](TKSClientDataSet& table) {
                for (table.First(); !table.Eof(); table.Next()) {
                    if (!ValoareCampText(table, u"Cod_Mag"_s).startsWith(article)) continue;
                    table.Edit();
                    PostValues(table, {{column, value}});
                }
            };
        };
        if (column == u"Culoare") plant.ChangeTable(u"ArticoleFeronerie.cds"_s, change(u"MN"_s)); // the handles
        // The beginnings match those of MNA and B20 in the list of articles that is checked at the
        // end. The colour case changes two tables, the other case this one alone.
        plant.ChangeTable(u"S60Feronerie.cds"_s, change(column == u"Culoare" ? u"MN"_s : u"B"_s));

        // Created after the tables are changed, so that it works with the new catalogue.
        const TTestEngine engine(plant);
        // Every attempt needs hardware or glass to be chosen again and must fail as a whole. The
        // two glass changes report it by an exception; the others return normally, so there the
        // unchanged document is the sign of the refusal.
        const std::pair<std::string, std::function<void(TEditing&, TProprietatiOchi&)>> changes[] = {
            {"handle height", [](auto&, auto& opening) { opening.SetHManerCcvInCareEste(500); }},
            {"optional hardware", [](auto&, auto& opening) { opening.SetOptionaleFer(u"SIG2"_s); }},
            {"optional hardware of all",
             [](auto& edit, auto&) {
                 edit.Props.AplicaCereriOptionaleFer(edit.Props.OchiuriComenzii(*edit.Order), {{u"SIG"_s, {u"SIG2"_s}}},
                                                     true);
             }},
            {"set", [](auto&, auto& opening) { opening.SetSetFeronerie(u"X"_s); }},
            {"opening type",
             [](auto&, auto& opening) {
                 // The current hardware is copied and given another opening type, so the rest of
                 // the request stays as it was.
                 TFeronerie hardware = opening.Feronerie();
                 hardware[0] = u"OBD"_s;
                 opening.SetFeronerie(hardware);
             }},
            {"colour", [](auto& edit, auto&) { edit.Bind().SetCuloareFeronerieImplicita(u"Maro"_s); }},
            {"glass",
             [](auto&, auto& opening) { EXPECT_THROW(opening.SetDenTermopan(u"28 Clar"_s), EMesajUtilizator); }},
            {"glass of the window",
             [](auto& edit, auto&) {
                 EXPECT_THROW(edit.Bind().SetDenTermopanImplicit(u"28 Clar"_s), EMesajUtilizator);
             }},
        };
        for (const auto& [what, attempt] : changes) {
            SCOPED_TRACE(what);
            // Each attempt gets an order opened anew from the same file, so a trace left by one
            // can't hide or cause a failure of the next.
            TEditing edit(*engine);
            edit.Order = std::make_unique<TComandaCFU>(engine.get());
            ASSERT_TRUE(edit.Order->Deschide(file).Ok);
            // Taken after opening and not from the file itself, so that a difference made by
            // loading isn't blamed on the attempt.
            const std::string before = edit.Saved();
            attempt(edit, edit.BindOpening(400, 600));
            EXPECT_TRUE(edit.Saved() == before);
            EXPECT_EQ(Articles(*edit.Window().OchiRadacina()), u"B20x2 COL CR1 MNA"_s);
            // A refused change must not leave an undo step either, as undoing it would do nothing
            // that the user could see.
            EXPECT_FALSE(edit.Undo.Exista_Undo());
            EXPECT_FALSE(edit.Window().swReConsum()) << "it would get today's prices";
        }
    }
}

} // namespace
