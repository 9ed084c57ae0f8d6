// Polygons that tables keep as numbered fields.
#include "KSComponents/GeometrieDate.h"

#include "KSComponents/Geometrie.h"
#include "platform/data/DataSet.h"

// Collects corners from the field pairs X0/Y0, X1/Y1 and so on, as whole numbers, and lets
// PunctInPoligon decide; the first missing or Null pair ends the polygon, whatever follows it.
bool PunctInPoligonDinCampuriXY(TDataSet& ds, double x, double y) {
    constexpr int VarfuriMaxime = 100;
    std::vector<TKSPointD> poligon;
    for (int i = 0; i < VarfuriMaxime; ++i) {
        const TField* campX = ds.FindField(QStringLiteral("X%1").arg(i));
        const TField* campY = ds.FindField(QStringLiteral("Y%1").arg(i));
        if (!campX || !campY || campX->IsNull() || campY->IsNull()) break;
        poligon.push_back({double(campX->AsInteger()), double(campY->AsInteger())});
    }
    return PunctInPoligon(poligon, {x, y});
}
