// Finds, stores and restores the size of a grid, or of the panel that it fills.
#include "production/clientcore/desktop/MarimeGrid.h"

#include "platform/desktop/DBGrid.h"

#include <QSplitter>

namespace {

// Both setters share one helper. It takes the widget whose size counts, the grid or the panel
// around it, and sizes it through the splitter if that splitter runs in the asked direction, else
// by a plain resize.
QWidget& Control(TDBGrid& grid) { return const_cast<QWidget&>(ControlulCuMarime(grid)); }

// Its neighbour in the splitter gives or takes the difference.
void Seteaza(TDBGrid& grid, int pixeli, Qt::Orientation directie) {
    QWidget& control = Control(grid);
    auto* splitter = qobject_cast<QSplitter*>(control.parentWidget());
    if (splitter && splitter->orientation() == directie) {
        QList<int> marimi = splitter->sizes();
        const int loc = splitter->indexOf(&control);
        // The last pane trades with the one before it. A lone pane gets -1 here and keeps its
        // size.
        const int vecin = loc + 1 < marimi.size() ? loc + 1 : loc - 1;
        if (loc < 0 || vecin < 0) return;
        // With sizes 300 and 500 and a wish for 400, the neighbour gets 500 + 300 - 400 = 400, so
        // the sum stays 800.
        marimi[vecin] = std::max(marimi[vecin] + marimi[loc] - pixeli, 0);
        marimi[loc] = pixeli;
        splitter->setSizes(marimi);
    } else if (directie == Qt::Horizontal) {
        control.resize(pixeli, control.height());
    } else {
        control.resize(control.width(), pixeli);
    }
}

} // namespace

const QWidget& ControlulCuMarime(const TDBGrid& grid) {
    const QWidget* panou = grid.parentWidget();
    const bool inPanou =
        panou && !qobject_cast<const QSplitter*>(panou) && qobject_cast<const QSplitter*>(panou->parentWidget());
    return inPanou ? *panou : grid;
}

void SeteazaLatimeaGridului(TDBGrid& grid, int pixeli) { Seteaza(grid, pixeli, Qt::Horizontal); }
void SeteazaInaltimeaGridului(TDBGrid& grid, int pixeli) { Seteaza(grid, pixeli, Qt::Vertical); }
