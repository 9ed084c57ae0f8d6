// A glass unit from its row in the catalogue.
#include "design/definitions/parts/Termopan.h"

#include "platform/data/DataSet.h"

// Fills a glass unit from the current catalogue row, and CreateFromDataSet does the same on a new
// value. The record is reset first, so nothing of an earlier load survives.
void TTermopan::LoadFromDataSet(TDataSet& ds) {
    Reset();
    if (!ds.Active() || ds.IsEmpty()) return;
    auto text = [&ds](const char* camp) {
        const TField* f = ds.FindField(QLatin1String(camp));
        return f ? f->AsString() : QString();
    };
    auto intreg = [&ds](const char* camp, int implicit = 0) {
        const TField* f = ds.FindField(QLatin1String(camp));
        return f && !f->IsNull() ? f->AsInteger() : implicit;
    };
    Cod = text("Cod_Mag");
    Denumire = text("Denumire");
    Culoare = intreg("Culoare", clWhite);
    Grosime = intreg("Grosime");
    // A missing, null or zero Grosime falls back to the thickness summed in the second column.
    if (Grosime == 0) Grosime = intreg("GrosimeDinStraturi");
    GrosimeSticla = intreg("GrosimeSticla");
    Gramaj = intreg("Gramaj");
    EsteTermLaMP = !text("SwPretLaMP").isEmpty();
    // A number that is no member of TTipGeam gives Termopan.
    Tip = MembruDinOrdinal<TTipGeam>(intreg("Tip")).value_or(TTipGeam::Termopan);
    CodAcc = text("CodAccesoriu");
    FaraSprosuriInterioare = !text("FaraSprosuriInterioare").isEmpty();
}

TTermopan TTermopan::CreateFromDataSet(TDataSet& ds) {
    TTermopan t;
    t.LoadFromDataSet(ds);
    return t;
}
