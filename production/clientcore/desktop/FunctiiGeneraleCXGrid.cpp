// Writes a group grid's layout into the settings and reads it back.
#include "production/clientcore/desktop/FunctiiGeneraleCXGrid.h"

#include "KSComponents/files/Fisiere.h"
#include "design/definitions/engine/CaiNilvo.h"
#include "platform/data/DataSet.h"
#include "platform/settings/MemIniFile.h"
#include "production/clientcore/desktop/GroupGrid.h"

#include <QLayout>

namespace {

// Both directions share one key scheme in one INI section: sizes stand under the grid's object
// name, view options and columns under the name that Vedere builds from it, so a renamed grid
// starts without settings. Saving walks the grid's columns and numbers them. Reading walks the
// dataset's fields instead, asks the file about each, sorts the answers by saved number and hands
// the whole list to SetColumns, so entries of vanished fields are ignored and new fields still get
// a column. Without a dataset only the sizes are handled.
constexpr int FaraLoc = 10000; // a column that the file does not know stands behind the others

// A name with either slash is a path and stays as it is. No separator is put between folder and
// name, so the folder must come with its own.
QString Cale(const QString& fisier) {
    return fisier.contains(u'/') || fisier.contains(u'\\') ? fisier : FolderProgram() + fisier;
}

// For a grid named "cxg" the width of the field Pret stands under
// "cxgDBTableView1Column.Pret.Width", and the footer option under
// "cxgDBTableView1.OptionsView.Footer".
QString Vedere(const TGroupGrid& grid) { return grid.objectName() + u"DBTableView1"_s; }

// The part of a window whose size the user sets: a panel that the grid fills, when it does not fill the window itself.
template <class TGrid>
auto& CuMarime(TGrid& grid) {
    // A parent that is itself a window does not count, or restoring the grid's size would resize
    // the whole window. indexOf answers -1 for a grid that the panel's layout does not hold.
    auto* panou = grid.parentWidget();
    const bool umple = panou && !panou->isWindow() && panou->layout() && panou->layout()->indexOf(&grid) >= 0;
    // The cast gives both branches one type, so that a const grid yields a const widget and a
    // changeable one can be resized.
    return umple ? *panou : static_cast<std::conditional_t<std::is_const_v<TGrid>, const QWidget, QWidget>&>(grid);
}

// The saving and the reading loop both run over this table, so a further sum needs only a row
// here. The texts are parts of keys, as in "Summary.FooterKind"; a changed text loses what users
// have saved.
const std::pair<const char*, TGroupGridColumn::TSummary TGroupGridColumn::*> Sume[] = {
    {"Footer", &TGroupGridColumn::Footer},
    {"GroupFooter", &TGroupGridColumn::GroupFooter},
    {"Group", &TGroupGridColumn::Group},
};

// Kinds of lines, footers and rows are stored as plain numbers, so the order of their enumerators
// must not change.
void ScrieOptiuni(TMemIniFile& ini, const QString& sectiune, const TGroupGrid& grid) {
    const QString cheie = Vedere(grid) + u".OptionsView."_s;
    const TGroupGridOptions& optiuni = grid.OptionsView();
    ini.WriteBool(sectiune, cheie + u"Footer"_s, grid.FooterVisible());
    ini.WriteInteger(sectiune, cheie + u"GridLines"_s, optiuni.GridLines);
    ini.WriteBool(sectiune, cheie + u"GroupByBox"_s, grid.GroupBoxVisible());
    ini.WriteBool(sectiune, cheie + u"GroupFooterMultiSummaries"_s, optiuni.GroupFooterMultiSummaries);
    ini.WriteInteger(sectiune, cheie + u"GroupFooters"_s, optiuni.GroupFooters);
    ini.WriteInteger(sectiune, cheie + u"GroupRowHeight"_s, optiuni.GroupRowHeight);
    ini.WriteInteger(sectiune, cheie + u"GroupRowStyle"_s, optiuni.GroupRowStyle);
}

// An option that the file lacks, or holds out of range, stays as it is.
void CitesteOptiuni(TMemIniFile& ini, const QString& sectiune, TGroupGrid& grid) {
    const QString cheie = Vedere(grid) + u".OptionsView."_s;
    // The current value is the default of the read, which is how a missing key changes nothing.
    // The number is tested before the cast: a GroupRowHeight of 1200 is dropped, not cut to 1000.
    // An enumerator added behind the one passed as maxim would be refused until the call names it.
    const auto citeste = [&]<class T>(const QString& nume, T& valoare, T maxim) {
        const int citit = ini.ReadInteger(sectiune, cheie + nume, valoare);
        if (citit >= 0 && citit <= int(maxim)) valoare = T(citit);
    };
    grid.SetFooterVisible(ini.ReadBool(sectiune, cheie + u"Footer"_s, grid.FooterVisible()));
    grid.SetGroupBoxVisible(ini.ReadBool(sectiune, cheie + u"GroupByBox"_s, grid.GroupBoxVisible()));
    TGroupGridOptions optiuni = grid.OptionsView();
    optiuni.GroupFooterMultiSummaries =
        ini.ReadBool(sectiune, cheie + u"GroupFooterMultiSummaries"_s, optiuni.GroupFooterMultiSummaries);
    citeste(u"GridLines"_s, optiuni.GridLines, glHorizontal);
    citeste(u"GroupFooters"_s, optiuni.GroupFooters, gfAlwaysVisible);
    citeste(u"GroupRowHeight"_s, optiuni.GroupRowHeight, 1000);
    citeste(u"GroupRowStyle"_s, optiuni.GroupRowStyle, grsFlat);
    grid.SetOptionsView(optiuni);
}

} // namespace

void SalveazaSetariCXGrid(const TGroupGrid& grid, const QString& sectiune, const QString& fisier, bool latime,
                          bool inaltime) {
    const auto ini = DeschideIniCuReincercare(Cale(fisier));
    const QSize marime = CuMarime(grid).size();
    if (latime) ini->WriteInteger(sectiune, grid.objectName() + u".Width"_s, marime.width());
    if (inaltime) ini->WriteInteger(sectiune, grid.objectName() + u".Height"_s, marime.height());
    if (grid.DataSet()) {
        const QString vedere = Vedere(grid);
        ScrieOptiuni(*ini, sectiune, grid);
        // Hidden columns are counted too, so they come back at their place when shown again.
        int loc = 0;
        for (const TGroupGridColumn& c : grid.Columns()) {
            const QString cheie = vedere + u"Column."_s + c.FieldName + u'.';
            const auto scrie = [&](const char* nume, int v) {
                ini->WriteInteger(sectiune, cheie + QLatin1String(nume), v);
            };
            ini->WriteString(sectiune, cheie + u"FieldName"_s, c.FieldName);
            ini->WriteBool(sectiune, cheie + u"Visible"_s, c.Visible);
            scrie("Width", c.Width);
            scrie("GroupIndex", c.GroupIndex);
            scrie("SortIndex", c.SortIndex);
            scrie("SortOrder", c.SortOrder);
            scrie("Index", loc++);
            for (const auto& [nume, suma] : Sume) {
                const QString inceput = cheie + u"Summary."_s + QLatin1String(nume);
                ini->WriteInteger(sectiune, inceput + u"Kind"_s, (c.*suma).Kind);
                ini->WriteString(sectiune, inceput + u"Format"_s, (c.*suma).Format);
            }
            ini->WriteBool(sectiune, cheie + u"Summary.SortByGroupFooterSummary"_s, c.SortByGroupFooterSummary);
            ini->WriteBool(sectiune, cheie + u"Summary.SortByGroupSummary"_s, c.SortByGroupSummary);
        }
    }
    ini->UpdateFile();
}

void CitesteSetariCXGrid(TGroupGrid& grid, const QString& sectiune, const QString& fisier, bool latime, bool inaltime) {
    const auto ini = DeschideIniCuReincercare(Cale(fisier));
    QWidget& control = CuMarime(grid);
    // A size missing in the file becomes 300, not the present size.
    const auto marime = [&](const char* nume) {
        return ini->ReadInteger(sectiune, grid.objectName() + QLatin1String(nume), 300);
    };
    // Each resize takes the other side from the control, so the height step keeps the width just
    // set.
    if (latime) control.resize(marime(".Width"), control.height());
    if (inaltime) control.resize(control.width(), marime(".Height"));
    const TDataSet* ds = grid.DataSet();
    if (!ds) return;

    const QString vedere = Vedere(grid);
    CitesteOptiuni(*ini, sectiune, grid);
    std::vector<std::pair<int, TGroupGridColumn>> coloane;
    for (int i = 0; i < ds->FieldCount(); ++i) {
        const TField& camp = ds->Fields(i);
        TGroupGridColumn c{.FieldName = camp.FieldName()};
        const QString cheie = vedere + u"Column."_s + c.FieldName + u'.';
        const auto citeste = [&](const char* nume, int implicit) {
            return ini->ReadInteger(sectiune, cheie + QLatin1String(nume), implicit);
        };
        // A saved 0 becomes 5, so that a column keeps an edge to drag; 9000 becomes 5000.
        c.Width = std::clamp(citeste("Width", grid.DefaultWidth(&camp)), 5, 5000);
        c.Visible = ini->ReadBool(sectiune, cheie + u"Visible"_s, camp.Visible());
        c.GroupIndex = citeste("GroupIndex", c.GroupIndex);
        c.SortIndex = citeste("SortIndex", c.SortIndex);
        // Out of range, the order goes to the nearest end, whereas the kind of a sum falls back to
        // skNone.
        c.SortOrder = TGridSortOrder(std::clamp(citeste("SortOrder", c.SortOrder), int(soNone), int(soDescending)));
        for (const auto& [nume, suma] : Sume) {
            const QString inceput = cheie + u"Summary."_s + QLatin1String(nume);
            const int fel = ini->ReadInteger(sectiune, inceput + u"Kind"_s, skNone);
            (c.*suma).Kind = fel >= skNone && fel <= skAverage ? TSummaryKind(fel) : skNone;
            (c.*suma).Format = ini->ReadString(sectiune, inceput + u"Format"_s, {});
        }
        c.SortByGroupFooterSummary = ini->ReadBool(sectiune, cheie + u"Summary.SortByGroupFooterSummary"_s, false);
        c.SortByGroupSummary = ini->ReadBool(sectiune, cheie + u"Summary.SortByGroupSummary"_s, false);
        coloane.emplace_back(citeste("Index", FaraLoc), std::move(c));
    }
    // Stability keeps columns with equal numbers in dataset order. With fields A, B, C, D and
    // saved numbers only for B (0) and D (1), the result is B, D, A, C.
    std::stable_sort(coloane.begin(), coloane.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    std::vector<TGroupGridColumn> asezate;
    for (auto& [loc, c] : coloane) asezate.push_back(std::move(c));
    grid.SetColumns(asezate);
}
