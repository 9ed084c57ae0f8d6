// Starts one engine for all tests of the link engine, with some labour codes beyond the sample plant's.
#include "tests/design/bom/LinkBench.h"

#include "containers/FolderCache.h"
#include "design/bom/rules/Regula.h"
#include "design/bom/scripts/GazdaScript.h"
#include "design/bom/scripts/ScriptFunctii.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/model/Clonare.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Formate.h"
#include "tests/design/support/TestWindows.h"

#include <QCoreApplication>

namespace {

// Each takes one minute per unit, so that its quantity shows the count.
void AddLabour(TKSClientDataSet& table) {
    // The code doubles as the name of the row. Without a third argument the direct cost is 0.
    const auto add = [&](const QString& code, const QString& unit, double directCost = 0) {
        table.Append();
        for (const auto& [column, value] :
             std::initializer_list<std::pair<QString, QVariant>>{{u"Cod_Mag"_s, code},
                                                                 {u"Denumire"_s, code},
                                                                 {u"Aplicare"_s, unit},
                                                                 {u"Minute"_s, 1},
                                                                 {u"CostDirect"_s, directCost},
                                                                 {u"ValutaCostDirect"_s, u"RON"_s},
                                                                 {u"CategorieConsum"_s, u"Manopera"_s}})
            table.FieldByName(column).SetValue(value);
        table.Post();
    };
    // Counted by the piece, so MT(MA) on two profiles gives a quantity of 2.
    for (const QString& code : u"MA MB MC M02 M05 M10 M83 M86 M89 M90 M92 M93 M94 M95 M96"_s.split(u' '))
        add(code, u"buc"_s);
    // One code for each other unit. MG(MPER) on two panes of 904 x 1304 gives 2 x 4.416 = 8.832,
    // and MG(MMP, 2) gives 2 x 2 x 1.178816 = 4.715264.
    add(u"MML"_s, u"ml"_s);
    add(u"MPER"_s, u"per"_s);
    add(u"MMP"_s, u"mp"_s);
    // The one code here with a direct cost: of M83 and M84, both asked for on the arch, it alone
    // gives a row.
    add(u"M84"_s, u"buc"_s, 5);
}

// Builds the plant and its engine at the first call and hands the same engine to every later test.
// What a test changes in it therefore stays, unless the fixture puts it back.
TNVEngine& BenchEngine() {
    static std::unique_ptr<TTestPlant> plant;
    static std::unique_ptr<TTestEngine> engine;
    if (!engine) {
        plant = std::make_unique<TTestPlant>();
        plant->ChangeTable(u"Manopera.cds"_s, AddLabour);
        engine = std::make_unique<TTestEngine>(*plant);
        // Runs when the application object goes, while Qt still works; left alone, the statics
        // would die after main. The engine goes first because it was built on the plant.
        qAddPostRoutine([] { engine.reset(), plant.reset(); });
    }
    return **engine;
}

} // namespace

// Runs anew for each test. Engine is declared before the members that are taken from it, and must
// stay so, since members are initialised in the order of their declaration.
LinkBench::LinkBench()
    : Engine(BenchEngine()), Links(*Engine.Legaturi()), Catalogue(*Engine.TabConsDeb()), Order(NewOrder(Engine)) {
    TDateList::CreazaTabelConsum(Consumption);
    TDateList::CreazaTabelConsumElement(Elements);
    Prices.TakeContents(*CreazaTabelPretPerCategorie());
    Catalogue.SeteazaSerie(u"Sigma 60"_s);
    UitaScripturileOprite(Engine);

    // The shared engine now writes into tables that belong to this fixture, so the destructor has
    // to take these pointers back.
    Links.FcdsCnsPart = &Consumption;
    Links.FcdsCnsElmPart = &Elements;
    Links.FcdsPretPerCatPart = &Prices;
    // The entries are told apart by their place alone, so the two null ones have to stay where
    // they are.
    Links.TabLeg = {&Catalogue.cdsProfilePreturi,
                    &Catalogue.cdsCulori,
                    nullptr,
                    nullptr,
                    &Catalogue.cdsCuloriPlc,
                    &Catalogue.cdsCuloriApl,
                    &Catalogue.cdsManopera,
                    &Catalogue.cdsManoperaMontaj,
                    &Catalogue.cdsCatAdausuri};
    Links.CostOraMunca = 12;
    Links.ValutaOraMunca = u"EUR"_s;
    Links.swCuMontaj = true;
    // Gives Node its first value, so that a test may call the link engine directly without a Run
    // before it.
    Clear();
}

LinkBench::~LinkBench() {
    // Newest first: if a cell was changed twice, the last undo to run is the one that holds its
    // first value. In Library this order also puts the files back before they are compiled.
    for (auto undo = FUndo.rbegin(); undo != FUndo.rend(); ++undo) (*undo)();
    Links.FcdsCnsPart = Links.FcdsCnsElmPart = Links.FcdsPretPerCatPart = nullptr;
    // The node belongs to Tree, which dies with the fixture while the engine lives on.
    Links.INod = nullptr;
    // These two tables stay with the engine and Clear leaves them alone, so their rows would reach
    // the next test.
    Links.FcdsPierderiP->EmptyDataSet();
    Links.FcdsPierderiG->EmptyDataSet();
}

void LinkBench::Clear() {
    for (TKSClientDataSet* table : {&Consumption, &Elements, &Prices}) table->EmptyDataSet();
    // The old nodes are gone after this, so Node and INod get a new one at once.
    Tree.Clear();
    Links.INod = Node = Tree.AddChild({});
    // The link engine keeps this state between runs, so it starts afresh together with the tables.
    Links.SetswSeCalculezaPretTotal(true);
    Links.ResetPretTotal_Elm();
    Links.Reset_ID_ConsumElement();
    Engine.Log.clear();
}

void LinkBench::Set(TDataSet& table, const QString& code, const QString& column, const QVariant& value) {
    // A copy of this function waits in FUndo until the test ends, so it holds the column by value.
    // The table is held by reference and has to outlive the fixture, as those of the catalogue do.
    const auto write = [&table, column](TBookmark row, const QVariant& v) {
        table.GotoBookmark(row);
        table.Edit();
        table.FieldByName(column).SetValue(v);
        table.Post();
    };
    // Articles are found by their code and colours by their name, as with Maro in cdsCulori. A
    // code without rows changes nothing and gives no message.
    const TField& key =
        table.FindField(u"Cod_Mag"_s) ? table.FieldByName(u"Cod_Mag"_s) : table.FieldByName(u"Culoare"_s);
    for (const TBookmark row : table.VisibleRows()) {
        table.GotoBookmark(row);
        if (key.AsString() != code) continue;
        // The old value is read and bound here, before the next line overwrites it.
        FUndo.push_back(std::bind(write, row, table.FieldByName(column).Value()));
        write(row, value);
    }
}

void LinkBench::Library(const QString& text, const QStringList& listed) {
    TFolderCache& files = *Engine.VarNV()->FccDateCache;
    // Pushed before the files' own undos and so run after them, when the old texts are back to be
    // compiled.
    FUndo.push_back([this] { Links.ScriptFunc().Compile(); });
    for (const QString& suffix : {u""_s, u"_Debitare"_s, u"_Otel"_s, u"_PlusIf"_s}) {
        const QString file = u"ScriptFunctii%1.txt"_s.arg(suffix);
        // The capture reads the old text while the function is being made, before the file is
        // overwritten below.
        FUndo.push_back([&files, file, old = files.OpenStrings(file)] { files.SaveStrings(old, file); });
        files.SaveStrings(suffix.isEmpty() ? text.split(u'\n') : listed, file);
    }
    // A failure here leaves only this method, and the test goes on.
    ASSERT_EQ(Str(Links.ScriptFunc().Compile().ErrorMsg), "");
}

TPanou& LinkBench::PanelOfTwo() { return *(FPanel = FPanel ? FPanel : &AddPanelOfTwo(*Order)); }

// The point is the middle of the left half of a window 1400 x 1400. It goes through Window, so
// with InPanel it finds the leaf of the copy.
TOchi& LinkBench::ActiveLeaf() { return *OchiulCercevelei(&OpeningAt(Window(On::SashLeft), 350, 700)); }

TFereastraUsa& LinkBench::Window(On element) {
    TFereastraUsa& window = OwnWindow(element);
    // Panel and PanelMember are in a panel already and need no copy.
    if (!InPanel || window.FParintePanou) return window;
    // A reference to the map's entry, so that the copy made below is kept for later calls. It is
    // made once, at the first call with InPanel, and later changes to the original don't reach it.
    TFereastraUsa*& member = FMembers[&window];
    if (!member) {
        PanelOfTwo().AdaugaFereastraUsa(CloneazaFereastraUsa(window, &Engine, {}));
        member = PanelOfTwo().FFerestreUsi.back().get();
    }
    return *member;
}

// Elements of one window share it. The tests below go by ranges of the enumeration and count on
// the earlier ones having returned, so a new element has to stand beside those of its window.
TFereastraUsa& LinkBench::OwnWindow(On element) {
    using enum On;
    // Keeps each window under the first element of its group. The makers return auto&, as a plain
    // auto would copy the window.
    const auto once = [&](On first, auto make) -> TFereastraUsa& {
        TFereastraUsa*& window = FWindows[int(first)];
        return *(window = window ? window : &make());
    };
    const auto withSash = [&](TModDeschidere mode, const QString& code) -> TFereastraUsa& {
        TFereastraUsa& window = PutSash(AddFixedWindow(*Order), 500, 700, mdOBD);
        window.OchiRadacina()->FModDeschidere = mode; // the plant has no hardware for these modes
        window.OchiRadacina()->FFeronerie[0] = code;
        return window;
    };
    if (element <= Drainage)
        return once(
            FrameTop, [&]() -> auto& { return AddFixedWindow(*Order, 1000, 1400, 2); });
    if (element == BarredGlass)
        return once(
            BarredGlass, [&]() -> auto& {
                TFereastraUsa& window = AddFixedWindow(*Order);
                window.OchiRadacina()->AddSprosuri(u"SA1"_s, {}, {}, {}, tsAPLICAT);
                return window;
            });
    // From LeavesFrame to Hardware, as whatever comes before has returned by now.
    if (element <= Hardware)
        return once(
            LeavesFrame, [&]() -> auto& { return AddTwoLeaves(*Order); });
    if (element <= DoorRight)
        return once(
            DoorLeft, [&]() -> auto& { return AddDoor(*Order); });
    if (element <= SlidingTop)
        return once(
            SlidingTop, [&]() -> auto& { return withSash(mdCD, u"CD"_s); });
    if (element == FixedSashTop)
        return once(
            FixedSashTop, [&]() -> auto& { return withSash(mdCF, u"CF"_s); });
    if (element == Transom || element == Bead)
        return once(
            Transom, [&]() -> auto& { return AddTransomOverSash(*Order); });
    if (element <= ArchMullion)
        return once(
            Arch, [&]() -> auto& { return AddArchedWithMullion(*Order); });
    // Panel and PanelMember end here, and so does Accessory, for which Run needs the window just
    // to set its count.
    return *static_cast<TFereastraUsa*>(PanelOfTwo().Windows(0));
}

TProfilDeLegat LinkBench::Profile(On element) {
    using enum On;
    // The side on which each element lies. Bead has a branch of its own below, and what is missing
    // here is taken for a bar.
    static const std::map<On, TPozitieProfilSDSJ> sides = {
        {FrameTop, ppSus},   {FrameBottom, ppJos},  {FrameLeft, ppSt}, {BrownFrame, ppSus}, {LeavesFrame, ppJos},
        {SashLeft, ppSt},    {SashRight, ppDr},     {DoorLeft, ppSt},  {DoorRight, ppDr},   {SlidingBottom, ppJos},
        {SlidingTop, ppSus}, {FixedSashTop, ppSus}, {Arch, ppSus},     {PanelMember, ppDr}, {BarredGlass, ppSus}};
    TOchi* opening = Window(element).OchiRadacina();
    // The root opening carries the frame's profiles; those of a sash hang on the opening inside
    // it, one level down.
    if (element == SashLeft || element == SashRight) opening = ActiveLeaf().FRama->FOchi.get();
    if (element >= DoorLeft && element <= FixedSashTop) opening = opening->FRama->FOchi.get();

    TProfilDeLegat p{&Catalogue.cdsProfile, &Catalogue.cdsProfilePreturi, &Catalogue.cdsCulori, opening};
    // Fixed lengths keep the expected rows easy to reckon: with 5 % loss two profiles take 2 x 1 x
    // 1.05 = 2.1 and their steels 2 x 0.9 x 1.05 = 1.89.
    p.LungProfilBaza = p.Lungime = 1000;
    p.LungimeO = 900;
    p.NrBuc = Pieces.value_or(2);
    p.swAreArmaturiOptionale = true;
    if (element == Bead) {
        p.Ochi = OpeningAt(Window(Bead), 600, 1000).FParinteRama->FOchi.get();
        p.Latura = p.Ochi->FFormaNC_Int->LaturaJos();
        p.Pozitie = ppJos;
        p.Profil = &p.Latura->FProfil;
    } else if (sides.contains(element)) {
        p.Pozitie = sides.at(element);
        p.Profil = opening->PProfilLatura(p.Pozitie);
        p.Latura = opening->LaturaPozitie(p.Pozitie);
    } else {
        // A bar is known by its number and its ImpartLat, and has no Latura.
        p.NrTeu = 0;
        p.Profil = opening->PProfilBandou(0);
        p.ImpartLat = opening->PImpartLatNereg(0);
    }
    if (element == BrownFrame) {
        // A copy, so that the window's own profile keeps its colour for FrameTop. It is a member
        // because the result points to it after this method returns.
        FBrown = *p.Profil;
        FBrown.CulBaza = {u"Maro"_s, u"08"_s, u"Color"_s, u"C"_s, 0, 0, {}, {}};
        FBrown.CulAplInt.Culoare = u"Nuc"_s;
        p.Profil = &FBrown;
    }
    return p;
}

bool LinkBench::Run(On element, const QString& text) {
    TFereastraUsa& window = Window(element);
    Catalogue.SeteazaSerie(u"Sigma 60"_s);
    // Must come before the links are put together, since it replaces the Node that they carry.
    Clear();
    const double pieces = Pieces.value_or(2);
    // The count stays with the window or panel for later runs of the same test, even if Pieces is
    // emptied again.
    if (Pieces) element == On::Panel ? PanelOfTwo().SetNrBucati(*Pieces) : window.SetNrBucati(*Pieces);
    const TTextLegaturi links{text, 1, u"Produs"_s, u"COD"_s, u"Element"_s, Node, Node};
    TKSClientDataSet *profiles = &Catalogue.cdsProfile, *prices = &Catalogue.cdsProfilePreturi;
    switch (element) {
    case On::Glass:
        return Links.PrelucreazaLegaturiGeam(links, &Catalogue.cdsUmpluturi, window.OchiRadacina(), pieces, pieces);
    case On::Installation: return Links.PrelucreazaLegaturiMontajFer(links, &Catalogue.cdsArticoleMontaj, window);
    case On::Panel: return Links.PrelucreazaLegaturiMontajPanou(links, &Catalogue.cdsArticoleMontaj, PanelOfTwo());
    case On::Drainage: return Links.PrelucreazaLegaturiScurgere(links, profiles, prices, window, pieces);
    case On::Hardware:
        return Links.PrelucreazaLegaturiFeronerie(
            links, {profiles, prices, &Catalogue.cdsArticoleFeronerie, &ActiveLeaf(), ppDr, {}, pieces, pieces});
    case On::Accessory: {
        TAccesoriu accessory;
        accessory.X = 1200;
        accessory.Y = 1400;
        accessory.TabelCulori = u"Rulou"_s;
        accessory.Culoare = u"Maro"_s;
        accessory.LivrarePeFer = true;
        // The table for the colours named above, opened before the rule looks up Maro in it.
        Catalogue.FCache->OpenTable(Catalogue.cdsAccesoriiCulori, u"AccesoriiCuloriRulou.cds"_s);
        return Links.PrelucreazaLegaturiAccesorii(links, {&Catalogue.cdsAccesoriiComp,
                                                          nullptr,
                                                          &Catalogue.cdsAccesoriiCulori,
                                                          nullptr,
                                                          nullptr,
                                                          {},
                                                          &accessory,
                                                          pieces,
                                                          pieces});
    }
    default: return Links.PrelucreazaLegaturiProfile(links, Profile(element));
    }
}

QString LinkBench::Rows() {
    const auto number = [&](const QString& column) {
        return FormatFloat(u"0.######"_s, Consumption.FieldByName(column).AsFloat());
    };
    QStringList rows;
    for (Consumption.First(); !Consumption.Eof(); Consumption.Next())
        rows +=
            u"%1 %2/%3"_s.arg(ValoareCampText(Consumption, u"Cod_Mag"_s), number(u"Cantitate"_s), number(u"NrBuc"_s));
    // Makes the text independent of the order in which the rules wrote their rows.
    rows.sort();
    return rows.join(u"; "_s);
}

// Adds up rows of the same code, which Rows lists one by one, so that two runs can be compared
// code by code.
std::map<QString, double> LinkBench::Quantities() {
    std::map<QString, double> quantities;
    for (Consumption.First(); !Consumption.Eof(); Consumption.Next())
        quantities[ValoareCampText(Consumption, u"Cod_Mag"_s)] += Consumption.FieldByName(u"Cantitate"_s).AsFloat();
    return quantities;
}

QString LinkBench::Messages() const {
    QStringList lines;
    // Takes the direct children of Node and nothing below them.
    for (int i = 0; i < Node->Count(); ++i) lines += Node->Child(i)->Text();
    return lines.join(u'\n');
}
