// Finding room for a printed band: in this slot, in the next one with all that is kept with it, or in parts.
#include "platform/report/engine/frxEngine.h"

#include "platform/report/engine/frxExpressions.h"
#include "platform/report/objects/frxReportPage.h"

#include <QScopedValueRollback>

TfrxEngine::TKeep::TKeep(TfrxEngine& engine, bool armed, const TKeep* with)
    : Armed(armed), Slot(engine.FFixed ? -1 : engine.FSlot), FirstObject(engine.Sheet().Page->Objects().size()),
      Y(engine.FY), Serial(engine.FSerial), FEngine(engine) {
    // Starting where "with" started makes a header and its first row move as one. If "with" has
    // been left behind in another slot, the new keep begins at the present position.
    if (with && with->Slot == Slot) FirstObject = with->FirstObject, Y = with->Y, Serial = with->Serial;
    Least = engine.FY - Y;
    FEngine.FKeeps.push_back(this);
}

TfrxEngine::TKeep::~TKeep() { std::erase(FEngine.FKeeps, this); }

// Each round of the loop moves a keep, cuts off what fits, or just goes on to the next slot, until
// the rest fits. The result is the top of the last part, not of the first.
double TfrxEngine::Place(TfrxPrintedBand band, bool allowSplit) {
    constexpr double Highest = 1e7; // ten thousand sheets of A4: not worth cutting up to find that out
    if (!FFixed && band.Height > Highest) throw EfrxStopped(u"too many pages"_s);
    while (!FFixed && band.Height > 0 && band.Height > FreeSpace() + Tolerance) {
        // At the top of an empty slot the next one offers no more room, so the band must be cut
        // here or the loop would not end.
        const bool lastResort = AtTopOfEmptySlot();
        if (lastResort && !(FreeSpace() >= 1))
            throw EfrxStopped(u"%1: headers and footers leave no room"_s.arg(FTree->Page.Name));
        const bool higherThanPage = band.Height > Slot().Bottom - Slot().Top + Slot().Lost + Tolerance;
        // Moving comes before cutting: while a keep can go along to the next slot, nothing of the
        // band is printed here.
        const TKeep* keep = MovableKeep(band.Height);
        if (!keep && (allowSplit || higherThanPage || lastResort) && FreeSpace() >= 1) {
            Spend(qint64(band.Views.size()));
            if (std::optional<TfrxPrintedBand> part = band.CutOff(FreeSpace(), lastResort)) Put(std::move(*part));
        }
        Break(keep, false);
    }
    const double top = FY;
    Put(std::move(band));
    return top;
}

void TfrxEngine::Put(TfrxPrintedBand band) {
    for (std::unique_ptr<TfrxView>& view : band.Views) {
        view->Left += FOffsetX + (FCollected ? 0 : Slot().Left);
        view->Top += FY;
        if (FCollected)
            FCollected->Views.push_back(std::move(view));
        else
            Sheet().Page->Add(std::move(view));
    }
    FY += std::max(0.0, band.Height);
    if (!FFixed && band.Height > 0) Sheet().Used = true;
}

bool TfrxEngine::AtTopOfEmptySlot() const { return FY <= Slot().Top + Tolerance && Slot().Lost <= Tolerance; }

bool TfrxEngine::IsBelowTitle(const TKeep& keep) const {
    return keep.Slot == FSlot && keep.Y <= Slot().Top + Tolerance && Slot().Lost > Tolerance;
}

// The outermost one. A title is left alone on its page only for what fits on the next one.
const TfrxEngine::TKeep* TfrxEngine::MovableKeep(double height) const {
    // Only in the last opened slot can anything be moved; in an earlier one the band goes on
    // alone.
    if (FSlot + 1 != int(FSlots.size())) return nullptr;
    const double page = Slot().Bottom - Slot().Top + Slot().Lost + Tolerance;
    for (const TKeep* keep : FKeeps)
        if (keep->Armed && keep->Slot == FSlot &&
            (keep->Y > Slot().Top + Tolerance ||
             (IsBelowTitle(*keep) && std::max(keep->Least, FY - keep->Y + height) <= page)))
            return keep;
    return nullptr;
}

// Goes on in the next slot, with what was printed since "moved" began.
void TfrxEngine::Break(const TKeep* moved, bool newSheet) {
    Spend(1);
    const std::size_t firstObject = moved ? moved->FirstObject : Sheet().Page->Objects().size();
    const qint64 serial = moved ? moved->Serial : FSerial;
    const double top = moved ? moved->Y : FY, height = FY - top, left = Slot().Left;
    // Taken off before the old slot is closed, so that the closing and the new headers are printed
    // without them. With no keep moved this takes nothing.
    std::vector<std::unique_ptr<TfrxComponent>> objects = Sheet().Page->TakeObjects(firstObject);
    std::vector<TKeep*> carried;
    // Every keep loses its slot here. Those that began before the moved part stay at -1 and cannot
    // move any more; the carried ones get the new slot below.
    for (TKeep* keep : FKeeps)
        if (std::exchange(keep->Slot, -1) == FSlot && keep->FirstObject >= firstObject && keep->Y >= top)
            carried.push_back(keep);

    FY = top;
    {
        const QScopedValueRollback horizon(FExpressions.Totals.Horizon, serial);
        GoToNextSlot(newSheet, serial);
    }

    for (TKeep* keep : carried) {
        keep->Slot = FSlot;
        // Must run before the objects are added again. If the move began at object 40 and the new
        // page holds 5, a keep that began at 42 now begins at 7.
        keep->FirstObject += Sheet().Page->Objects().size() - firstObject;
        keep->Y += FY - top;
    }
    for (std::unique_ptr<TfrxComponent>& object : objects) {
        object->Left += Slot().Left - left;
        object->Top += FY - top;
        Sheet().Page->Add(std::move(object));
    }
    FY += height;
    if (height > 0) Sheet().Used = true;
}

void TfrxEngine::GoToNextSlot(bool newSheet, qint64 reprintBefore) {
    // When two sub-reports stand side by side, the first one has opened further columns and sheets already: the second
    // one goes on in these.
    for (int next = FSlot + 1; next < int(FSlots.size()); ++next) {
        // Slots are marked as entered at the end of this method, when a break has opened them.
        if (!FSlots[std::size_t(next)].Entered) continue;
        FSlot = next;
        FY = Slot().Shared;
        RepeatHeaders(FSharedReprints, FReprints.size(), reprintBefore);
        // The top lies below the repeated headers, so that AtTopOfEmptySlot still holds right
        // after them.
        FSlots[std::size_t(next)].Top = FY;
        return;
    }
    const int column = Slot().Column;
    CloseColumn();
    if (!newSheet && column != Spanning && column + 1 < int(ColumnPositions().size())) {
        FY = FColumnsTop;
        OpenSlot(column + 1, reprintBefore);
    } else {
        CloseSheet(false);
        OpenSheet(false);
        ShowPageHeader();
        FColumnsTop = FColumnsBottom = FY;
        OpenSlot(column == Spanning ? Spanning : 0, reprintBefore);
    }
    FSlots.back().Entered = true;
}
