// The geometry of one band: stretching, shifting, aligning and splitting.
#include "platform/report/engine/frxPrintedBand.h"

#include "platform/report/objects/frxStretcheable.h"

namespace {
constexpr double Touch = 0.01; // pixels by which stored places miss each other

// Edges that merely touch count as beside each other: an object from 0 to 100 and a neighbour
// starting at 99.995 are side by side.
bool SideBySide(const TfrxView& a, const TfrxView& b) {
    return a.Left + a.Width <= b.Left + Touch || b.Left + b.Width <= a.Left + Touch;
}

// What becomes of one object at a break.
struct TParts {
    std::unique_ptr<TfrxView> Above, Below;
    double Used; // of the band's height: down to here the object is printed
};

// Works on copies, so that CutOff can still refuse and leave the band as it was. An object across
// the break that cannot be split goes below whole, and its Used is its own Top, which pulls the
// cut up to it.
TParts PartsOf(const TfrxView& view, double space, bool force) {
    if (view.Top + view.Height <= space + Touch) return {view.Copy(), nullptr, space};
    if (view.Top >= space) return {nullptr, view.Copy(), space};
    TParts parts{view.Copy(), view.Copy(), view.Top};
    if (const double used = parts.Above->SplitInto(space - view.Top, *parts.Below); used > 0) {
        parts.Used += used;
    } else if (force && view.Top < 1) {
        // The object already begins at the top of the band, so moving it down would gain nothing;
        // all of it stays above, pressed into the space.
        parts.Below.reset();
        parts.Used = space;
    } else {
        parts.Above.reset();
        return parts;
    }
    parts.Above->Height = space - view.Top;
    return parts;
}
} // namespace

std::optional<TfrxPrintedBand> TfrxPrintedBand::CutOff(double space, bool force) {
    std::vector<TParts> parts;
    double gone = space; // from the top of the band
    // The smallest Used decides: with a space of 60, an unsplittable object from 40 to 90 gives
    // 40, so a band of 100 keeps 60 and the object starts again at 0.
    for (const auto& view : Views) gone = std::min(gone, parts.emplace_back(PartsOf(*view, space, force)).Used);
    if (gone < 1 && !force) return {};
    // A forced cut takes off at least one pixel, so that cutting again and again makes progress.
    gone = std::max(gone, 1.0);

    TfrxPrintedBand above{{}, space};
    Views.clear();
    Height -= gone;
    for (TParts& part : parts) {
        if (part.Below) {
            const double bottom = part.Below->Top + part.Below->Height - gone;
            part.Below->Top = part.Above ? 0 : part.Below->Top - gone;
            part.Below->Height = bottom - part.Below->Top;
            Views.push_back(std::move(part.Below));
        }
        if (part.Above) above.Views.push_back(std::move(part.Above));
    }
    return above;
}

TfrxArrangement::TfrxArrangement(std::vector<TfrxView*> views) : FViews(std::move(views)) {
    for (const TfrxView* view : FViews) FHeights.push_back(view->Height);
}

void TfrxArrangement::Shift() {
    if (std::ranges::equal(FViews, FHeights, {}, &TfrxView::Height)) return;
    struct TDesigned {
        TfrxView* View;
        double Top, Bottom;
    };
    std::vector<TDesigned> designed;
    // Places that are not finite are left out, as a NaN would break the ordering the sort relies
    // on.
    for (std::size_t i = 0; i < FViews.size(); ++i)
        if (std::isfinite(FViews[i]->Top + FHeights[i]))
            designed.push_back({FViews[i], FViews[i]->Top, FViews[i]->Top + FHeights[i]});
    // Sorted by designed top, so that whatever stands above has its final place before the objects
    // below are measured against it.
    std::ranges::stable_sort(designed, {}, [](const TDesigned& d) { return std::pair(d.Top, d.Bottom); });

    for (auto below = designed.begin(); below != designed.end(); ++below) {
        const TfrxShiftMode mode = below->View->ShiftMode;
        // Empty rather than 0 at first: with smAlways an object that has shrunk gives a negative
        // move, which pulls up what stands below.
        std::optional<double> move;
        for (auto above = designed.begin(); above != below && mode != smDontShift; ++above) {
            if (above->Bottom > below->Top + Touch || SideBySide(*above->View, *below->View)) continue;
            const double bottom = above->View->Top + above->View->Height;
            // When an object from 0 to 20 grows to 35, one designed at 30 moves by 15 with
            // smAlways, otherwise by the overlap of 5.
            const double needed = mode == smAlways ? bottom - above->Bottom : std::max(0.0, bottom - below->Top);
            move = std::max(move.value_or(needed), needed);
        }
        below->View->Top += move.value_or(0);
    }
}

double TfrxArrangement::StretchBand(double designed) {
    double height = designed;
    for (const TfrxView* view : FViews)
        if (view->Visible) height = std::max(height, view->Top + view->Height);
    // A second pass, because the band's height must be final before objects are stretched down to
    // it.
    for (TfrxView* view : FViews) {
        const auto* stretching = dynamic_cast<TfrxStretcheable*>(view);
        if (stretching && stretching->StretchMode == smMaxHeight) view->Height = height - view->Top;
    }
    return height;
}

// Objects aligned to the same side stand next to each other.
void TfrxArrangement::Align(double width, double height) {
    // The free room narrows in file order: in a width of 700, left objects of 100 and 50 stand at
    // 0 and 100, and a baWidth object after them starts at 150. Invisible objects take no room.
    double left = 0, right = width;
    for (TfrxView* view : FViews) {
        switch (view->Visible ? view->Align : baNone) {
        case baNone: break;
        case baLeft: view->Left = std::exchange(left, left + view->Width); break;
        case baRight: view->Left = right -= view->Width; break;
        case baCenter: view->Left = (width - view->Width) / 2; break;
        case baWidth: view->Left = left, view->Width = right - left; break;
        case baBottom: view->Top = height - view->Height; break;
        case baClient: view->Left = view->Top = 0, view->Width = width, view->Height = height; break;
        }
    }
}
