// Polygons that tables keep as numbered fields.
#include "KSComponents/geometry/GeometrieDate.h"

#include "KSComponents/geometry/Geometrie.h"
#include "platform/data/DataSet.h"

bool PunctInPoligonDinCampuriXY(TDataSet& ds, double x, double y) {
    constexpr int VarfuriMaxime = 100;
    std::vector<TKSPointD> poligon;
    for (int i = 0; i < VarfuriMaxime; ++i) {
        const TField* campX = ds.FindField(u"X%1"_s.arg(i));
        const TField* campY = ds.FindField(u"Y%1"_s.arg(i));
        if (!campX || !campY || campX->IsNull() || campY->IsNull()) break;
        poligon.push_back({double(campX->AsInteger()), double(campY->AsInteger())});
    }
    return PunctInPoligon(poligon, {x, y});
}
