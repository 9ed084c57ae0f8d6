// Random writes of properties, undo and redo on the sample orders, from fixed seeds. Many are refused; whatever happens, the
// order can be saved, opened, drawn and calculated. NV_SEQUENCES tells how many to run, NV_FIRST_SEED where to begin.
#include "design/calculation/consumption/CalculareConsum.h"
#include "design/editing/properties/ProprietatiBandou.h"
#include "design/editing/series/SchimbareSerie.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/panel/Panou.h"
#include "samples/orders/SampleOrders.h"
#include "tests/design/support/TestEditing.h"

#include <QScopedValueRollback>
#include <random>

namespace {

// Applies random edits to one of three sample orders, chosen by the seed: 0 takes order 1, 2 takes
// order 3, and 3 takes order 1 again. Edit picks a window and then either steps through the undo
// history or records the window and changes a property through the objects in Props. The bindings
// are renewed for each edit, because undo and some changes may leave another object at the
// position.
class TPropertySequence : public TEditing {
public:
    explicit TPropertySequence(unsigned seed) : FRandom(seed) { Order = MakeSampleOrder(Engine, int(seed % 3) + 1); }

    void Edit() {
        // Position 0 means that none has been chosen yet. Later the edits stay with one window for
        // about six steps on average, so that undo and redo have a history to work on.
        if (FPosition == 0 || Between(0, 5) == 0) FPosition = Any(Order->ListaToateFerUsi())->Pozitie();
        Step = std::chrono::milliseconds(Between(0, 3) == 0 ? 100 : 2000);
        // Holds for this one edit. The earlier value comes back on every way out, including a
        // refusal.
        const QScopedValueRollback afterModel(Engine.SchimbSerie()->FPermiteSchimbareDupaModel, Between(0, 1) == 1);
        // Of twelve kinds, one is undo, one redo, two are common properties, three the window,
        // three an opening and two a bar.
        const int kind = Between(0, 11);
        if (kind == 0) return void(Undo.UndoFerUsa(Order.get(), FPosition));
        if (kind == 1) return void(Undo.RedoFerUsa(Order.get(), FPosition));
        // Must come before the change, as undo returns to the state kept here. Undo and redo have
        // already left the method, so they record no step of their own.
        Undo.RetineFerUsaPentruUndo(&Window(FPosition), {});
        try {
            if (kind <= 3) return EditCommon();
            if (kind <= 6) return EditWindow();
            kind <= 9 ? EditOpening() : EditBar();
        } catch (const EMesajUtilizator&) {
        }
    }

private:
    int Between(int low, int high) { return low + int(FRandom() % unsigned(high - low + 1)); }
    template <class TList>
    typename TList::value_type Any(const TList& list) {
        // An empty list gives a default value, such as a null pointer or an empty text, and uses
        // no draw. Callers pass that on to the setters, so "nothing" is among the values tried.
        return list.empty() ? typename TList::value_type() : list[Between(0, int(list.size()) - 1)];
    }
    QString AnyColour() { return Any(QStringList{u"Alb"_s, u"Maro"_s, u"Alb/Maro"_s, u"Verde"_s}); }
    QString AnyGlass() { return Any(QStringList{u"24 Clar"_s, u"28 Clar"_s, u"24 Mat"_s, u"24 Panou"_s}); }

    // Of the order, of the window, or of its panel.
    void EditCommon() {
        Props.PropOf().SetOferta(Order.get());
        Props.PropObj().SetObj(
            Order->ObiectDupaOricePozitie(Between(0, 1) ? FPosition : Window(FPosition).PozitieBaza()));
        // Three times in four the position is changed, otherwise the order. The cast gives both
        // branches the shared base type, so the same setters serve either.
        TProprietatiComune& any = Between(0, 3) ? static_cast<TProprietatiComune&>(Props.PropObj()) : Props.PropOf();
        switch (Between(0, 7)) {
        case 0:
        case 1: any.SetSerieProfile(Between(0, 1) ? u"Sigma 60"_s : u"Sigma 70"_s); break;
        case 2: any.SetSubSerieProfile(Between(0, 1) ? u"Standard"_s : u"Renov"_s); break;
        case 3: any.SetCuloare({AnyColour(), Between(0, 2) ? QString() : u"Nuc"_s}); break;
        case 4: any.SetDenTermopanImplicit(AnyGlass()); break;
        case 5: any.SetGrupaFeronerieImplicita(Between(0, 1) ? u"Standard"_s : u"Lux"_s); break;
        case 6: any.SetTipMontaj(Between(0, 1) ? u"Cu montaj"_s : u"Fara montaj"_s); break;
        // Goes to the position even if the order was picked above. Zero is among the quantities
        // tried.
        default: Props.PropObj().SetCantitate(Between(0, 3));
        }
        EXPECT_NE(any.SerieProfile(), QString()) << "it follows the position that has replaced its own";
    }

    void EditWindow() {
        TProprietatiFereastra& window = Bind(FPosition);
        TFereastraUsa& bound = *window.FerUsa();
        const int side = Between(0, bound.FFormaNereg->NrLaturi() - 1);
        // The setters for the arch and for moving a point take no side, so the root and one of its
        // sides are selected beforehand.
        bound.SelecteazaRadacina();
        bound.FFormaNereg->SetLaturaSelectata(bound.FFormaNereg->LaturaDupaNr(side));
        switch (Between(0, 7)) {
        case 0: window.SetTotalWidthAndHeight(Between(400, 2000), Between(600, 2400)); break;
        case 1:
            Between(0, 1) ? window.MovePointDown(Between(-100, 100)) : window.MovePointLeft(Between(-100, 100));
            break;
        case 2: window.SetHBoltaLaturaSel(float(Between(-50, 150))); break;
        case 3: window.SetHManerCcv(Between(100, 1200)); break;
        case 4: window.SetCuloareFeronerieImplicita(AnyColour()); break;
        case 5: bound.SetEgalizareToateOriz(Between(0, 1)), bound.SetEgalizareToateVert(Between(0, 1)); break;
        case 6:
            Props.PropObj().SetProfilAdausToc(
                Any(Props.PropObj().GetAdditionalProfiles(side)).Cod.left(Between(0, 3) * 3), {}, side, Between(0, 2));
            break;
        default:
            const auto kind = TTipProfilSimplu(Between(int(TTipProfilSimplu::Toc), int(TTipProfilSimplu::Stulp)));
            // If there is no profile of this kind, an empty code goes to SetProfil.
            const TProfilSimplu profile = Any(window.GetProfiles(kind));
            window.SetProfil(profile.Cod, profile.Varianta, kind);
        }
        // An edit may replace the window object. The properties must then be bound to the one now
        // at the position, not to the old one.
        EXPECT_EQ(window.FerUsa(), &Window(FPosition));
    }

    void EditOpening() {
        TProprietatiOchi& opening = Props.PropOchi();
        opening.SetOchi(Any(Window(FPosition).FOchiuri));
        switch (Between(0, 8)) {
        case 0: opening.SetWidth(opening.Width() + Between(-150, 150)); break;
        case 1: opening.SetHeight(opening.Height() + Between(-150, 150)); break;
        case 2: opening.SetDenTermopan(AnyGlass()); break;
        case 3: opening.SetSetFeronerie(Any(opening.CompleteazaSeturiFeronerie(false).Seturi)); break;
        case 4: opening.SetMarcaFeronerie(Any(opening.CompleteazaMarciFeronerie())); break;
        case 5: opening.SetOptionaleFer(Between(0, 1) ? u"SIG2"_s : QString()); break;
        case 6: opening.SchimbaActivPentruOptionale(Between(0, 1)); break;
        case 7:
            // Works on the openings of the whole order, so it leaves before the check of the
            // single bound opening.
            return void(Props.AplicaCereriOptionaleFer(Props.OchiuriComenzii(*Order), {{u"SIG"_s, {u"SIG2"_s}}}, true));
        // SetLacrimar takes no argument, so the record is chosen first.
        default: opening.FcdsLacrimare.SetRecNo(Between(1, 2)), opening.SetLacrimar();
        }
        // The opening may be gone after the edit. If one is still bound, it must belong to the
        // window now at this position.
        EXPECT_TRUE(!opening.Ochi() || opening.Ochi()->FParinteFereastraUsa == &Window(FPosition));
    }

    void EditBar() {
        TFereastraUsa& window = Window(FPosition);
        const TBandouSort chosen = Any(window.BandouriSort());
        // A window without bars yields a default entry, recognised by its missing opening.
        if (!chosen.Ochi) return;
        // The bar setters name no bar. The selection does, by three indices: the opening, the bar
        // within it and the ring it lies in.
        window.SetBandouSelectat(
            {window.IndexOchi(chosen.Ochi), chosen.IndexBnd, window.IndexRama(chosen.RamaInCareEste())});
        TProprietatiBandou& bar = Props.PropBnd();
        bar.SetFerUsa(&window);
        switch (Between(0, 3)) {
        case 0: return bar.SetProfilDupaIndex(Between(0, 2));
        case 1: return bar.SetCuloare(AnyColour());
        case 2: return bar.SetHBolta(float(Between(-60, 60)));
        default: return bar.SetUnghiAbsolut(bar.UnghiAbsolut() + float(Between(-10, 10)));
        }
    }

    std::mt19937 FRandom;
    int FPosition = 0;
};

// Takes an order through its later uses in turn: saving and opening, consumption, pictures,
// sections. The assertions come first, because the comparison of codes means little if the copy
// did not open or lacks windows.
void ExpectUsable(TComandaCFU& order) {
    TComandaCFU reopened(order.FNVEng);
    ASSERT_TRUE(reopened.Deschide(order.Salveaza()).Ok);
    ASSERT_EQ(reopened.ListaToateFerUsi().size(), order.ListaToateFerUsi().size());
    EXPECT_EQ(reopened.CoduriToc() + reopened.CoduriCcv(), order.CoduriToc() + order.CoduriCcv());
    TConsumHelper::CalculeazaConsumDacaEsteNecesar(order, false, false);
    EXPECT_FALSE(order.FcdsDimDebGen->IsEmpty());
    for (TObjComanda* position : order.ListaObjComanda())
        EXPECT_FALSE(
            order.FFunctiiNV->CreazaImagineFereastraPNG({.Obj = position, .Width = 120, .Height = 120}).Date.isEmpty());
    for (TFereastraUsa* window : order.ListaToateFerUsi()) {
        // The section point lies a third of the way in from both edges. Nothing is compared here:
        // the caller fails if the calculation throws.
        window->SetPunctSectiune({window->Width() / 3, window->Height() / 3});
        window->CalculeazaSectiuni();
    }
}

TEST(RandomProperties, LeaveAnOrderThatCanBeUsed) {
    constexpr int Steps = 15;
    const int first = qEnvironmentVariableIntValue("NV_FIRST_SEED");
    const int count = qEnvironmentVariableIsSet("NV_SEQUENCES") ? qEnvironmentVariableIntValue("NV_SEQUENCES") : 12;
    int changed = 0;
    for (int seed = first; seed < first + count && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        SharedEngine().Log.clear();
        TPropertySequence sequence(seed);
        // The saved text is the yardstick for change. A sequence whose edits were all refused, or
        // all undone again, does not count as changed.
        const std::string before = sequence.Saved();
        for (int step = 0; step < Steps && !HasFailure(); ++step) {
            SCOPED_TRACE(step);
            EXPECT_NO_THROW(sequence.Edit());
        }
        changed += sequence.Saved() != before;
        EXPECT_NO_THROW(ExpectUsable(*sequence.Order));
    }
    // With the default 12 sequences the limit is 9, so at least 10 must end up different from
    // their sample.
    EXPECT_GT(changed, count * 3 / 4);
}

} // namespace
