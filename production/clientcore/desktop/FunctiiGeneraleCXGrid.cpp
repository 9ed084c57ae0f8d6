#include "production/clientcore/desktop/FunctiiGeneraleCXGrid.h"

#include "KSComponents/Fisiere.h"
#include "design/definitions/CaiNilvo.h"
#include "platform/data/DataSet.h"
#include "platform/settings/MemIniFile.h"
#include "production/clientcore/desktop/GroupGrid.h"

#include <QLayout>

namespace {

constexpr int FaraLoc = 10000; // a column that the file does not know stands behind the others

QString Cale(const QString& fisier) {
    return fisier.contains(u'/') || fisier.contains(u'\\') ? fisier : FolderProgram() + fisier;
}

QString Vedere(const TGroupGrid& grid) { return grid.objectName() + QStringLiteral("DBTableView1"); }

// The part of a window whose size the user sets: a panel that the grid fills, when it does not fill the window itself.
template <class TGrid>
auto& CuMarime(TGrid& grid) {
    auto* panou = grid.parentWidget();
    const bool umple = panou && !panou->isWindow() && panou->layout() && panou->layout()->indexOf(&grid) >= 0;
    return umple ? *panou : static_cast<std::conditional_t<std::is_const_v<TGrid>, const QWidget, QWidget>&>(grid);
}

const std::pair<const char*, TGroupGridColumn::TSummary TGroupGridColumn::*> Sume[] = {
    {"Footer", &TGroupGridColumn::Footer},
    {"GroupFooter", &TGroupGridColumn::GroupFooter},
    {"Group", &TGroupGridColumn::Group},
};

} // namespace

void SalveazaSetariCXGrid(const TGroupGrid& grid, const QString& sectiune, const QString& fisier, bool latime,
                          bool inaltime) {
    const auto ini = DeschideIniCuReincercare(Cale(fisier));
    const QSize marime = CuMarime(grid).size();
    if (latime) ini->WriteInteger(sectiune, grid.objectName() + QStringLiteral(".Width"), marime.width());
    if (inaltime) ini->WriteInteger(sectiune, grid.objectName() + QStringLiteral(".Height"), marime.height());
    if (grid.DataSet()) {
        const QString vedere = Vedere(grid);
        ini->WriteBool(sectiune, vedere + QStringLiteral(".OptionsView.Footer"), grid.FooterVisible());
        ini->WriteBool(sectiune, vedere + QStringLiteral(".OptionsView.GroupByBox"), grid.GroupBoxVisible());
        int loc = 0;
        for (const TGroupGridColumn& c : grid.Columns()) {
            const QString cheie = vedere + QStringLiteral("Column.") + c.FieldName + u'.';
            const auto scrie = [&](const char* nume, int v) {
                ini->WriteInteger(sectiune, cheie + QLatin1String(nume), v);
            };
            ini->WriteString(sectiune, cheie + QStringLiteral("FieldName"), c.FieldName);
            ini->WriteBool(sectiune, cheie + QStringLiteral("Visible"), c.Visible);
            scrie("Width", c.Width);
            scrie("GroupIndex", c.GroupIndex);
            scrie("SortIndex", c.SortIndex);
            scrie("SortOrder", c.SortOrder);
            scrie("Index", loc++);
            for (const auto& [nume, suma] : Sume) {
                const QString inceput = cheie + QStringLiteral("Summary.") + QLatin1String(nume);
                ini->WriteInteger(sectiune, inceput + QStringLiteral("Kind"), (c.*suma).Kind);
                ini->WriteString(sectiune, inceput + QStringLiteral("Format"), (c.*suma).Format);
            }
        }
    }
    ini->UpdateFile();
}

void CitesteSetariCXGrid(TGroupGrid& grid, const QString& sectiune, const QString& fisier, bool latime, bool inaltime) {
    const auto ini = DeschideIniCuReincercare(Cale(fisier));
    QWidget& control = CuMarime(grid);
    const auto marime = [&](const char* nume) {
        return ini->ReadInteger(sectiune, grid.objectName() + QLatin1String(nume), 300);
    };
    if (latime) control.resize(marime(".Width"), control.height());
    if (inaltime) control.resize(control.width(), marime(".Height"));
    const TDataSet* ds = grid.DataSet();
    if (!ds) return;

    const QString vedere = Vedere(grid);
    grid.SetFooterVisible(
        ini->ReadBool(sectiune, vedere + QStringLiteral(".OptionsView.Footer"), grid.FooterVisible()));
    grid.SetGroupBoxVisible(
        ini->ReadBool(sectiune, vedere + QStringLiteral(".OptionsView.GroupByBox"), grid.GroupBoxVisible()));
    std::vector<std::pair<int, TGroupGridColumn>> coloane;
    for (int i = 0; i < ds->FieldCount(); ++i) {
        const TField& camp = ds->Fields(i);
        TGroupGridColumn c{.FieldName = camp.FieldName()};
        const QString cheie = vedere + QStringLiteral("Column.") + c.FieldName + u'.';
        const auto citeste = [&](const char* nume, int implicit) {
            return ini->ReadInteger(sectiune, cheie + QLatin1String(nume), implicit);
        };
        c.Width = std::clamp(citeste("Width", grid.DefaultWidth(&camp)), 5, 5000);
        c.Visible = ini->ReadBool(sectiune, cheie + QStringLiteral("Visible"), camp.Visible());
        c.GroupIndex = citeste("GroupIndex", c.GroupIndex);
        c.SortIndex = citeste("SortIndex", c.SortIndex);
        c.SortOrder = TGridSortOrder(std::clamp(citeste("SortOrder", c.SortOrder), int(soNone), int(soDescending)));
        for (const auto& [nume, suma] : Sume) {
            const QString inceput = cheie + QStringLiteral("Summary.") + QLatin1String(nume);
            const int fel = ini->ReadInteger(sectiune, inceput + QStringLiteral("Kind"), skNone);
            (c.*suma).Kind = fel >= skNone && fel <= skAverage ? TSummaryKind(fel) : skNone;
            (c.*suma).Format = ini->ReadString(sectiune, inceput + QStringLiteral("Format"), {});
        }
        coloane.emplace_back(citeste("Index", FaraLoc), std::move(c));
    }
    std::stable_sort(coloane.begin(), coloane.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    std::vector<TGroupGridColumn> asezate;
    for (auto& [loc, c] : coloane) asezate.push_back(std::move(c));
    grid.SetColumns(asezate);
}
