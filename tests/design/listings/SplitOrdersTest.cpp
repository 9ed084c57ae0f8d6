// An offer in production: whatever splits it, its orders together make what it holds, and nothing twice.
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/DateLoc.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"
#include "design/reports/builder/CreareTabeleListare.h"
#include "design/reports/tables/DateList.h"
#include "platform/base/Formate.h"
#include "tests/design/support/TestAccessories.h"
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestWindows.h"

#include <QRegularExpression>
#include <gtest/gtest.h>

namespace {

using TTotals = std::map<std::string, double>; // pieces and quantities by what they are
using TOrder = std::unique_ptr<TComandaCFU>;

void AddAccessory(TAccesorii& list, const QString& name, const QString& group, int position, double pieces,
                  double x = 0, double y = 0) {
    // The :: picks the support helper of the same name, which this function hides inside the
    // unnamed namespace. The returned reference lets the remaining fields be set on the entry just
    // added.
    TAccesoriu& accessory = ::AddAccessory(list, name, pieces, x, y);
    accessory.Grupa = group;
    // The unit depends on x alone: a Rulou of 1400 x 1400 is counted in "ex", while Cheie, added
    // without dimensions, is counted in "buc".
    accessory.UM = x > 0 ? u"ex"_s : u"buc"_s;
    accessory.PozitieFerUsa = position;
    accessory.ScriptParams = {{u"Pas"_s, 50}};
}

class SplitOrders : public testing::Test {
protected:
    // Runs after the members below are initialised, so Engine is ready. GoogleTest builds a new
    // fixture for each test, so the flag does not carry over.
    SplitOrders() { Engine->VarNV()->swListProdDinOrice = true; }

    // Two windows, one of them in two pieces, and a panel whose members differ; each with accessories, and so the order.
    TOrder Offer() {
        auto order = NewOrder(*Engine);
        TFereastraUsa& leaves = AddTwoLeaves(*order);
        leaves.SetNrBucati(2);
        // Umbrire and Protectie each occur on more than one owner, so a split by groups must
        // gather them from windows, panel and order. With Diverse the offer has three groups.
        AddAccessory(*leaves.FAccesorii, u"Rulou"_s, u"Umbrire"_s, 1, 1, 1400, 1400);
        TFereastraUsa& arched = AddArchedWindow(*order, 1200, 1600, 300);
        AddAccessory(*arched.FAccesorii, u"Plasa"_s, u"Protectie"_s, 2, 1, 900, 1200);
        TPanou& panel = AddPanelOfTwo(*order);
        AddAccessory(*panel.FAccesorii, u"Rulou"_s, u"Umbrire"_s, 3002, 1, 900, 1200);
        AddAccessory(*panel.FAccesorii, u"Plasa"_s, u"Protectie"_s, 3001, 1, 800, 1100);
        AddAccessory(*order->FAccesorii, u"Cheie"_s, u"Diverse"_s, 0, 3);
        AddAccessory(*order->FAccesorii, u"Rulou"_s, u"Umbrire"_s, 0, 1, 1000, 1000);
        // Dated now because the tests look the offer up in `table`, which is named after the
        // server's current date.
        order->Stocat().FDateOferta.DataCreare = TDateTime::Now();
        return order;
    }
    QString Register(bool hidden = false) {
        const TOrder offer = Offer();
        // Must be set before Salveaza, since the copy is registered from what that call returns
        // and not from this object.
        offer->FAscundeFerUsi = hidden;
        const auto copy =
            functii.InregistreazaCopieInBazaDeDate(offer->Salveaza({}, nullptr), true, {}, &Engine->Log, false);
        // EXPECT rather than ASSERT, because ASSERT cannot be used in a function that returns a
        // value. After a failure the caller goes on with whatever identifier the copy holds.
        EXPECT_EQ(copy.Rezultat, ricoOK) << Engine->Log.join(u'|').toStdString();
        return copy.IDUnicOferta;
    }
    TOrder Open(int code) {
        TOrder order = functii.DeschideFisierComanda(code);
        TSqlQuery row(&Engine->DateLoc()->ucDL);
        row.Open(u"SELECT Elemente FROM Comenzi WHERE CodUnic=:C"_s, {u"C"_s, code});
        // The elements that belong to the order are read from its row in Comenzi and set on the
        // opened file, so that the later counts follow the split.
        order->SeteazaElementeleComenzii(row.Fields(0).AsString());
        return order;
    }

    // Builds a key from `what` and the column values, and adds the row's quantity under it. Real
    // values are rounded to two decimals, so widths of 550 and 550.001 both give "550" and tiny
    // calculation differences do not make separate keys.
    void Count(TTotals& totals, TDataSet& table, const QString& what, const QString& columns, const QString& quantity) {
        for (table.First(); !table.Eof(); table.Next()) {
            QString key = what;
            for (const QString& column : columns.split(u' '))
                key += u' ' + (IsNumeric(table.FieldByName(column))
                                   ? FormatFloat(u"0.##"_s, table.FieldByName(column).AsFloat())
                                   : table.FieldByName(column).AsString());
            // Rows with equal keys add up, so it does not matter how many rows or orders a
            // quantity is spread over. Without a quantity column each row counts as one.
            totals[key.toStdString()] += quantity.isEmpty() ? 1 : table.FieldByName(quantity).AsFloat();
        }
    }
    static bool IsNumeric(const TField& field) { return KindOf(field.DataType()) == ckReal; }

    // Adds the order's windows and panes, unless it hides them, its cut pieces and summed consumption.
    void Add(TTotals& totals, TComandaCFU& order) {
        if (!order.FAscundeFerUsi) {
            // The builders and calculators put their results into tables shared through the
            // engine, so each result is counted before the next calculation or order uses the same
            // table.
            Builder.CreazaTabelListaFerUsi({&order}, true, false, 0);
            Count(totals, Tables.cdsListaFerUsi, u"window"_s, u"Pozitie"_s, {});
            Builder.CreazaTabelDimGeam({&order}, false);
            Count(totals, Tables.cdsDimGeam, u"pane"_s, u"PozFerUsa DimX DimY"_s, u"Cantitate"_s);
        }
        TCalculareDimDebGen(*Engine->VarNV()->Mesaje, *Engine->VarNV()->MesajeWarn, {}, *Engine)
            .CalculeazaDimDebitareGen({&order}, Builder.ColecteazaElementeComenzi({&order}, true),
                                      {.swInclusivSipciNereg = true});
        Count(totals, Tables.cdsDimDebGen, u"cut"_s, u"CodP LungP"_s, u"NrBucati"_s);
        // Each mode gets its own key prefix. A quantity that ends up in the wrong mode after a
        // split therefore shows as a difference instead of disappearing in a common sum.
        for (const auto& [name, mode] :
             {std::pair(u"all"_s, mnfuToate), {u"listed"_s, mnfuNeExclusLaListare}, {u"own"_s, mnfuInclusInComanda}}) {
            TConsum(Engine->VarNV()->Mesaje.get(), Engine->VarNV()->MesajeWarn.get(), {}, Engine.get())
                .CalculatieConsumInsumat({&order}, 1, false, true, mode);
            Count(totals, Tables.cdsConsum, name, u"Cod_Mag"_s, u"Cantitate"_s);
        }
    }

    // Returns the element codes of all pieces that the order makes.
    std::vector<int> Codes(TComandaCFU& order) {
        std::vector<int> codes;
        // An element with several pieces takes consecutive codes, starting at its own: code 10
        // with two pieces gives 10 and 11.
        const auto add = [&](int code, int pieces) {
            for (int piece = 0; piece < pieces; piece++) codes.push_back(code + piece);
        };
        const auto addAccessories = [&](const TAccesorii& list) {
            for (int i = 0; i < list.Count(); i++)
                if (list.GetInclusInComandaV12(i))
                    add(list.FAccesorii[i].CodUnicElement, list.FAccesorii[i].NrBucIntegerDinCantitate());
        };
        const TListeElemente elements = Builder.ColecteazaElementeComenzi({&order}, true);
        for (TFereastraUsa* window : elements.FerUsi) {
            add(window->CodUnicElement(), window->NrBucatiTotal());
            addAccessories(*window->FAccesorii);
        }
        // The number of a joint's pieces comes from its parent panel: one joint in a panel made
        // three times gives three codes.
        for (const TProfilLegatura* joint : elements.Leg)
            add(joint->Profil().CodUnicElement, joint->ParintePanou()->NrBucati());
        for (const TAccesorii* list : elements.AccPanouri) addAccessories(*list);
        for (const TAccesorii* list : elements.AccCom) addAccessories(*list);
        // Sorted so that two lists can be compared whatever order the elements were collected in.
        std::ranges::sort(codes);
        return codes;
    }

    void ExpectTheWhole(const QString& id, const std::vector<int>& orders) {
        const TOrder offer = functii.DeschideFisierDinListaOferte(table, id, false, tvcNu);
        // ASSERT leaves only this method; the calling loop continues with its next step.
        ASSERT_TRUE(offer);
        TTotals whole, parts;
        std::vector<int> codes;
        Add(whole, *offer);
        for (const int code : orders) {
            const TOrder order = Open(code);
            Add(parts, *order);
            std::ranges::copy(Codes(*order), std::back_inserter(codes));
        }
        // This loop finds what the orders lack: operator[] yields 0 for a key that no order
        // produced. The next one finds what they make in excess, and lets keys with quantity 0
        // pass.
        for (const auto& [what, quantity] : whole) EXPECT_NEAR(parts[what], quantity, 1e-6) << what;
        for (const auto& [what, quantity] : parts) EXPECT_TRUE(whole.contains(what) || quantity == 0) << what;
        // With hidden positions the totals are the whole check; element codes are compared only
        // for offers that show their positions.
        if (offer->FAscundeFerUsi) return;
        // Each order's codes arrive sorted, but joined one after another they are not, and both
        // the comparison and the search for neighbours need one sorted list.
        std::ranges::sort(codes);
        EXPECT_EQ(codes, Codes(*offer));
        // Equality with the offer would not reveal a code that occurs twice in the offer too, so
        // duplicates are looked for separately.
        EXPECT_EQ(std::ranges::adjacent_find(codes), codes.end());
        // The list is sorted, so a positive first code means that no piece has a code of 0 or
        // less.
        EXPECT_GT(codes.front(), 0);
    }

    // Has each order give its last element, or its first accessory, to a new one.
    void SplitEach(std::vector<int>& orders) {
        const size_t before = orders.size();
        // Iterates over a copy, because push_back below may reallocate `orders`. It also keeps the
        // new orders from being split again in the same round.
        for (const int order : std::vector(orders)) {
            const TImpartireComanda split = functii.ImparteComanda(
                order,
                [](TComandaCFU& cfu, const QString& elements) -> QString {
                    // Keeps only the items made of digits and takes the first; value(0) gives an
                    // empty string when none is left.
                    if (!cfu.EsteInclusDoarOGrupaDeAcc())
                        return elements.split(u',').filter(QRegularExpression(u"^[0-9]+$"_s)).value(0);
                    const QString all = cfu.ListaElementeComanda(true);
                    // Takes the text before the first semicolon, "A" from "A;B". Without a
                    // semicolon indexOf gives -1, and left(-1) returns the whole text.
                    return all.left(all.indexOf(u';'));
                },
                false);
            if (split.CodUnic > 0) orders.push_back(split.CodUnic);
        }
        // At least one split must succeed, otherwise the second ExpectTheWhole would only repeat
        // the first.
        EXPECT_GT(orders.size(), before);
    }

    struct TSplitting {
        const char* Name;
        // Pointers to members let a case name its switches as data, so one loop can turn them on
        // and another turn them off.
        std::vector<bool TValoriSetari::*> On;
        QString TiedGroups;
        size_t Orders;
    };
    // Passes a new offer into production with each of the settings.
    void ExpectTheWholeOfEach(const std::vector<TSplitting>& cases, bool hidden) {
        for (const TSplitting& c : cases) {
            SCOPED_TRACE(c.Name);
            for (const auto setting : c.On) Settings.*setting = true;
            Settings.MediuDeLucru_mmImparteCom_AccGr_ListaGrLegateDeFer.SetText(c.TiedGroups);
            // Each case registers its own offer, so no case meets orders left by an earlier one.
            const QString id = Register(hidden);
            std::vector<int> orders;
            for (const TCodUnicSiElemente& order : functii.TreceOfertaInProductie(table, id))
                orders.push_back(order.CodUnic);
            EXPECT_EQ(orders.size(), c.Orders);
            ExpectTheWhole(id, orders);
            if (!hidden) {
                SplitEach(orders);
                // The same offer is compared again, now with the orders that were split off
                // included.
                ExpectTheWhole(id, orders);
            }
            // Switched off again so that the next case starts without them. The tied groups need
            // no reset, as each case overwrites that text.
            for (const auto setting : c.On) Settings.*setting = false;
        }
    }

    // Must stay the first member: the initialisers below use Engine, and members are initialised
    // in the order of their declaration.
    TTestEngine Engine;
    TFunctiiNV& functii = *Engine->FunctiiNV();
    TSetariNV& Settings = *Engine->SetariNV();
    TDateList& Tables = *Engine->DateList();
    TCreareTableleListare Builder{Engine->VarNV()->Mesaje.get(), Engine->VarNV()->MesajeWarn.get(), Engine.get()};
    const QString table = TDateLoc::NumeTabelOferte(Engine->DateLoc()->DataDePeServer());
};

TEST_F(SplitOrders, TogetherMakeTheOfferOnce) {
    using S = TValoriSetari;
    // The last number is the count of orders expected before SplitEach. Splitting by groups gives
    // 4, one more than the offer's three groups.
    const std::vector<TSplitting> cases = {
        {"whole", {}, {}, 1},
        {"shapes", {&S::MediuDeLucru_cbxImparteCom_FN}, {}, 2},
        {"sashes divide the panel", {&S::MediuDeLucru_cbxImparteCom_CoduriCcv}, {}, 2},
        {"panels stay whole",
         {&S::MediuDeLucru_cbxImparteCom_CoduriCcv, &S::MediuDeLucru_cbxImparteCom_PastreazaPanourileIntregi},
         {},
         2},
        {"panel profiles",
         {&S::MediuDeLucru_cbxImparteCom_CoduriCcv, &S::MediuDeLucru_cbxImparteCom_ProfilePanou},
         {},
         3},
        {"groups", {&S::MediuDeLucru_cbxImparteCom_AccGr}, {}, 4},
        {"groups, one tied",
         {&S::MediuDeLucru_cbxImparteCom_AccGr, &S::MediuDeLucru_cbxImparteCom_CoduriCcv},
         u"Umbrire"_s,
         5},
        {"groups and panel profiles",
         {&S::MediuDeLucru_cbxImparteCom_AccGr, &S::MediuDeLucru_cbxImparteCom_ProfilePanou},
         {},
         5},
    };
    ExpectTheWholeOfEach(cases, false);
}

TEST_F(SplitOrders, TogetherMakeTheAccessoriesOfHiddenPositions) {
    using S = TValoriSetari;
    // With positions hidden fewer orders arise: "shapes" gives 1 instead of 2 and "groups" 3
    // instead of 4, which equals the number of accessory groups.
    const std::vector<TSplitting> cases = {
        {"shapes", {&S::MediuDeLucru_cbxImparteCom_FN}, {}, 1},
        {"panel profiles", {&S::MediuDeLucru_cbxImparteCom_FN, &S::MediuDeLucru_cbxImparteCom_ProfilePanou}, {}, 2},
        {"groups", {&S::MediuDeLucru_cbxImparteCom_AccGr}, {}, 3},
        {"groups, one tied", {&S::MediuDeLucru_cbxImparteCom_AccGr}, u"Protectie"_s, 3},
    };
    ExpectTheWholeOfEach(cases, true);
}

} // namespace
