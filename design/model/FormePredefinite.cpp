// The shapes from which a new irregular window starts: the built-in ones and those of the catalogue.
#include "design/model/FormePredefinite.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "containers/FolderCache.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/engine/NVEngine.h"
#include "design/model/shape/FormaNereg.h"
#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"

#include <span>

namespace {

// Matches no point index, so a shape with this value never gets a sill side.
constexpr int FaraPrag = -1;

struct TFormaPredefinita {
    std::vector<TKSPointD> Puncte; // clockwise
    int LaturaPrag = FaraPrag;     // index of the point at which the sill starts
};

// The vertical coordinate grows downwards. In the first shape, index 2 is the point (100, 100), so
// the sill runs from there to (0, 100), along the bottom. Shapes without an index are offered only
// when no sill is asked for.
const TFormaPredefinita Forme[] = {
    {{{0, 0}, {100, 0}, {100, 100}, {0, 100}}, 2},
    {{{0, 100}, {400, 100}}},
    {{{100, 0}, {100, 400}}},
    {{{0, 40}, {50, 0}, {100, 40}, {100, 100}, {0, 100}}, 3},
    {{{0, 0}, {100, 100}, {0, 100}}},
    {{{0, 100}, {100, 0}, {100, 100}}},
    {{{100, 0}, {0, 100}, {0, 0}}},
    {{{100, 100}, {0, 0}, {100, 0}}},
    {{{0, 0}, {50, 0}, {100, 50}, {100, 100}, {0, 100}}},
    {{{50, 0}, {100, 0}, {100, 100}, {0, 100}, {0, 50}}},
    {{{0, 0}, {100, 0}, {100, 50}, {50, 100}, {0, 100}}},
    {{{0, 0}, {100, 0}, {100, 100}, {50, 100}, {0, 50}}},
    {{{250, 0}, {750, 0}, {1000, 500}, {750, 1000}, {250, 1000}, {0, 500}}, 3},
    {{{500, 0}, {1000, 250}, {1000, 750}, {750, 1000}, {250, 1000}, {0, 750}, {0, 250}}, 3},
    {{{250, 0}, {750, 0}, {1000, 250}, {1000, 750}, {750, 1000}, {250, 1000}, {0, 750}, {0, 250}}, 4},
    {{{50, 0}, {100, 25}, {50, 100}, {0, 25}}},
};

// Doors whose sill takes only a part of the bottom.
const TFormaPredefinita FormeCuPrag[] = {
    {{{0, 0}, {100, 0}, {100, 100}, {50, 100}, {0, 100}}, 2},
    {{{0, 0}, {100, 0}, {100, 100}, {50, 100}, {0, 100}}, 3},
    {{{0, 0}, {100, 0}, {100, 100}, {67, 100}, {33, 100}, {0, 100}}, 3},
};

// Reads one shape from each row, in the order of NrCrt. Without a cache, or when the table cannot
// be opened, the result is empty and the built-in shapes remain usable; an exception from opening
// is only logged.
std::vector<TFormaPredefinita> IncarcaFormeNeregSuplimentare(TNVEngine* engine) {
    TFolderCache* cache = engine->VarNV()->FccDateCache.get();
    TKSClientDataSet tabel;
    try {
        if (cache) cache->OpenTable(tabel, u"FormeNeregSuplimentar.cds"_s, true);
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(e.Message());
    }
    if (!tabel.Active()) return {};

    std::vector<TFormaPredefinita> forme;
    tabel.SetIndexFieldNames(u"NrCrt"_s);
    for (tabel.First(); !tabel.Eof(); tabel.Next()) {
        TFormaPredefinita& forma = forme.emplace_back();
        forma.LaturaPrag = CitesteCampInt(tabel, u"LATURAPRAG"_s, FaraPrag);
        for (int i = 0; i < CitesteCampInt(tabel, u"NRLATURI"_s, 0); ++i) {
            // The points are in numbered pairs of columns, X0 and Y0, X1 and Y1 and so on. The
            // first missing pair ends the shape, even if NRLATURI promises more.
            const TField *x = tabel.FindField(u"X%1"_s.arg(i)), *y = tabel.FindField(u"Y%1"_s.arg(i));
            if (!x || !y) break;
            forma.Puncte.push_back({x->AsFloat(), y->AsFloat()});
        }
    }
    return forme;
}

// Two points make a lens of two arches.
std::unique_ptr<TFormaNereg> Construieste(const TFormaPredefinita& model, bool cuPrag, TNVEngine* engine) {
    const int nrPuncte = int(model.Puncte.size());
    if (nrPuncte < 2) return nullptr;
    const double bolta = nrPuncte == 2 ? 100 : 0;
    // Without cuPrag the sill index of the model is ignored, so no side is marked.
    const int directie = nrPuncte == 2 ? 1 : 0, prag = cuPrag ? model.LaturaPrag : FaraPrag;
    // The constructor makes the side that starts at the first point, and the loop adds the rest.
    // For the rectangle with a sill, prag is 2, so only the third side is marked.
    auto forma = std::make_unique<TFormaNereg>(model.Puncte[0].X, model.Puncte[0].Y, bolta, directie, prag == 0,
                                               nullptr, engine);
    for (int i = 1; i < nrPuncte; ++i)
        forma->AdaugaLatura(model.Puncte[i].X, model.Puncte[i].Y, bolta, directie, prag == i);
    forma->Repozitioneaza();
    forma->CalculeazaPuncteInterioare();
    return forma;
}

} // namespace

std::vector<std::unique_ptr<TFormaNereg>> ListaFormeNeregPredefinite(bool CuPrag, TNVEngine* NVEngine) {
    std::vector<std::unique_ptr<TFormaNereg>> lista;
    const auto adauga = [&](std::span<const TFormaPredefinita> modele) {
        // When a sill is asked for, models that name no side for it are skipped, among them
        // catalogue rows with a negative index.
        for (const TFormaPredefinita& model : modele)
            if (!CuPrag || model.LaturaPrag >= 0) lista.push_back(Construieste(model, CuPrag, NVEngine));
    };
    adauga(Forme);
    if (CuPrag) adauga(FormeCuPrag);
    // The vector returned here lives until the call ends, so the span that adauga receives stays
    // valid while it is read.
    adauga(IncarcaFormeNeregSuplimentare(NVEngine));
    return lista;
}
