// Rebuilds a code list in two walks over its dataset: all rows for the names, the visible ones for the lists.
#include "KSComponents/text/ListaCodDen.h"

#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"
#include "platform/base/TextRules.h"
#include "platform/data/DataSet.h"

// Fills parallel lists of codes, names and colours from a dataset, and keeps a hash of names by
// code beside them. RefaceListaCodDen empties everything, opens the dataset and puts its filter
// back after Citeste has done the reading. TNameListaCodDenList holds such lists under names and
// either owns them or only points to them.
static constexpr int Alb = 0xFFFFFF;

TListaCodDen::TListaCodDen() {
    for (TStringList* lista : {&FListaCod, &FListaDen}) {
        lista->SetCaseSensitive(true);
        lista->SetUseLocale(false);
    }
}

void TListaCodDen::RefaceListaCodDen(TDataSet& ds) {
    FListaCod.Clear();
    FListaDen.Clear();
    FListaCuloare.clear();
    FDenumiri.clear();
    try {
        ds.Open();
    } catch (const Exception& e) {
        TNVLog::ScrieInLog(u"RefaceListaCodDen() %1: %2"_s.arg(ds.Name(), e.Message()));
        return;
    }

    const TControlsLock fereastra(ds);
    const QString filtru = ds.Filter();
    const bool filtrat = ds.Filtered();
    // Filtering goes off before the text changes, so the old text comes into force only with its
    // old state. Runs after a failed reading too.
    const auto puneInapoi = [&] {
        ds.SetFiltered(false);
        ds.SetFilter(filtru);
        ds.SetFiltered(filtrat);
    };
    try {
        Citeste(ds);
    } catch (...) {
        puneInapoi();
        throw;
    }
    puneInapoi();
}

void TListaCodDen::Citeste(TDataSet& ds) {
    ds.SetFiltered(false);
    ds.SetIndexFieldNames(FCampDenumire);
    const TField& cod = ds.FieldByName(FCampCod);
    const TField& denumire = ds.FieldByName(FCampDenumire);
    // The first row of a repeated code gives the name; without the filter, hidden rows count as
    // well.
    for (ds.First(); !ds.Eof(); ds.Next())
        if (const QString c = cod.AsString(); !FDenumiri.contains(c)) FDenumiri.insert(c, denumire.AsString());

    if (!FFiltruVizibil.isEmpty()) {
        ds.SetFilter(FFiltruVizibil);
        ds.SetFiltered(true);
    }
    const TField* vizibil = FCampVizibil.isEmpty() ? nullptr : ds.FindField(FCampVizibil);
    const TField* culoare = ds.FindField(u"RGB"_s);
    for (ds.First(); !ds.Eof(); ds.Next()) {
        // Any text in the field makes the row visible, even "0".
        if (vizibil && vizibil->AsString().isEmpty()) continue;
        FListaCod.Add(cod.AsString());
        FListaDen.Add(denumire.AsString());
        // Added for every visible row, with or without a colour field, to keep the three lists
        // parallel.
        FListaCuloare.push_back(culoare ? culoare->AsInteger() : Alb);
    }
}

QString TListaCodDen::IntoarceDenumire(const QString& cod) const { return FDenumiri.value(cod); }

void TNameListaCodDenList::Add(const QString& nume, std::unique_ptr<TListaCodDen> lista) {
    Q_ASSERT(FDetine);
    TListaCodDen* loc = lista.get();
    // Lista is set for owned and foreign lists alike, so ItemByName needs only that one.
    FElemente.push_back({nume, loc, std::move(lista)});
}

void TNameListaCodDenList::Add(const QString& nume, TListaCodDen* lista) {
    Q_ASSERT(!FDetine);
    // With Detinuta null, Clear drops the entry and leaves the list itself alive.
    FElemente.push_back({nume, lista, nullptr});
}

TListaCodDen* TNameListaCodDenList::ItemByName(const QString& nume) const {
    for (const TElement& e : FElemente)
        if (SameName(e.Nume, nume)) return e.Lista;
    return nullptr;
}

void TNameListaCodDenList::Clear() { FElemente.clear(); }
