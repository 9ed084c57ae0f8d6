// Columns of grids and places of windows; the filter panel's settings are in SalvareGridFilter.cpp.
#include "production/clientcore/desktop/FunctiiSalvareSetari.h"

#include "KSComponents/files/Fisiere.h"
#include "design/definitions/engine/LegaturiProces.h"
#include "platform/data/DataSet.h"
#include "platform/desktop/DBGrid.h"
#include "platform/settings/MemIniFile.h"
#include "production/clientcore/desktop/MarimeGrid.h"

#include <QGuiApplication>
#include <QRegularExpression>
#include <QScreen>

namespace {

// Columns are stored as a numbered list of field names and widths, windows as place, size and
// state. ColoaneSalvate reads that list for both directions: saving merges into it the columns
// that the grid lacks at the moment, restoring rebuilds the grid from it and fits in the fields it
// does not know. DirSalvareSetari has to be set first; while it is empty, the functions that save
// or restore by file name return at once. The two that take an open INI object do not ask for it.
struct TColoanaSalvata {
    QString Camp;
    int Latime = 0;
};

// The number is the column's position, so the keys also hold the order: "dbgColumn0FieldName" is
// the first column of the grid "dbg".
QString CheieCamp(const TDBGrid& grid, std::size_t i) { return u"%1Column%2FieldName"_s.arg(grid.objectName()).arg(i); }
QString CheieLatime(const TDBGrid& grid, std::size_t i) { return u"%1Column%2Width"_s.arg(grid.objectName()).arg(i); }

// A width of 0: not in the file.
std::vector<TColoanaSalvata> ColoaneSalvate(const TMemIniFile& ini, const TDBGrid& grid, const QString& sectiune) {
    std::vector<TColoanaSalvata> coloane;
    for (;;) {
        // The next number is the count read so far, and the first empty name ends the list. The
        // numbers must therefore run from 0 without a gap; what stands behind a gap is not seen.
        const std::size_t i = coloane.size();
        const QString camp = ini.ReadString(sectiune, CheieCamp(grid, i), {});
        if (camp.isEmpty()) return coloane;
        coloane.push_back({camp, ini.ReadInteger(sectiune, CheieLatime(grid, i), 0)});
    }
}

bool AreMarimeFixa(const QWidget& forma) { return forma.minimumSize() == forma.maximumSize(); }

// These numbers are in users' files, so their order must stay.
enum TStareFereastra { wsNormal, wsMinimized, wsMaximized }; // as stored

} // namespace

// Answers a reference so that the program can assign the folder; it is empty until then.
QString& DirSalvareSetari() {
    static QString dir;
    return dir;
}

QString& NumeFisierSalvareSetari() {
    static QString nume;
    return nume;
}

// Without a file name the common settings file is meant. Folder and name are joined as they are,
// so the folder must end with a separator: "set/" and "Grid" give "set/Grid.ini".
QString CaleFisierSetari(const QString& fisier) {
    if (fisier.isEmpty()) return DirSalvareSetari() + NumeFisierSalvareSetari() + u".ini"_s;
    return fisier.contains(u'/') || fisier.contains(u'\\') ? fisier : DirSalvareSetari() + fisier;
}

void SalveazaColoaneGrid(const TDBGrid& grid, const QString& sectiune, const QString& fisier) {
    SalveazaColoaneGridEx(grid, sectiune, fisier, false, false);
}

void SalveazaColoaneGridEx(const TDBGrid& grid, const QString& sectiune, const QString& fisier, bool latime,
                           bool inaltime) {
    // With a closed dataset nothing is written, so the layout saved earlier survives.
    if (DirSalvareSetari().isEmpty() || !grid.DataSet() || !grid.DataSet()->Active()) return;
    const auto ini = DeschideIniCuReincercare(CaleFisierSetari(fisier));
    const QSize marime = ControlulCuMarime(grid).size();
    if (latime) ini->WriteInteger(sectiune, grid.objectName() + u"Width"_s, marime.width());
    if (inaltime) ini->WriteInteger(sectiune, grid.objectName() + u"Height"_s, marime.height());

    std::vector<TColoanaSalvata> coloane;
    for (int i = 0; i < grid.ColumnCount(); ++i)
        coloane.push_back({grid.Column(i).FieldName(), grid.Column(i).Width()});
    // This must be read before the loop below writes over the same keys.
    const std::vector<TColoanaSalvata> vechi = ColoaneSalvate(*ini, grid, sectiune);
    for (std::size_t i = 0; i < vechi.size(); ++i) {
        if (grid.FindColumn(vechi[i].Camp)) continue;
        const TColoanaSalvata c{vechi[i].Camp, vechi[i].Latime ? vechi[i].Latime : 50};
        // A column missing now returns to its old number, so its place and width outlive a session
        // without it. Saved A, B, C and a grid showing C, A give C, B, A. The minimum keeps the
        // insertion inside the list when the grid has become shorter.
        coloane.insert(coloane.begin() + std::ptrdiff_t(std::min(i, coloane.size())), c);
    }
    for (std::size_t i = 0; i < coloane.size(); ++i) {
        ini->WriteString(sectiune, CheieCamp(grid, i), coloane[i].Camp);
        ini->WriteInteger(sectiune, CheieLatime(grid, i), coloane[i].Latime);
    }
    ini->UpdateFile();
}

void RestaureazaColoaneGrid(TDBGrid& grid, const QString& sectiune, const QString& fisier) {
    RestaureazaColoaneGridEx(grid, sectiune, fisier, false, false, true);
}

void RestaureazaColoaneGridEx(TDBGrid& grid, const QString& sectiune, const QString& fisier, bool latime, bool inaltime,
                              bool refaColoane) {
    if (DirSalvareSetari().isEmpty() || !grid.DataSource()) return;
    const TDataSet* ds = grid.DataSet();
    if (ds && ds->Active()) {
        const auto ini = DeschideIniCuReincercare(CaleFisierSetari(fisier));
        const auto marime = [&](const char* cheie) {
            return ini->ReadInteger(sectiune, grid.objectName() + QLatin1String(cheie), 300);
        };
        if (latime) SeteazaLatimeaGridului(grid, marime("Width"));
        if (inaltime) SeteazaInaltimeaGridului(grid, marime("Height"));
        std::vector<int> latimi; // 0: the default one
        if (refaColoane) {
            std::vector<std::pair<const TField*, int>> coloane; // with their saved widths
            // Compares fields, not names, so a field that the file names twice gets one column.
            const auto locul = [&](const TField* camp) {
                return std::ranges::find(coloane, camp, &std::pair<const TField*, int>::first);
            };
            // Vanished and hidden fields are passed over here, but the next save keeps their
            // entries.
            for (const TColoanaSalvata& c : ColoaneSalvate(*ini, grid, sectiune))
                if (const TField* camp = ds->FindField(c.Camp); camp && camp->Visible() && locul(camp) == coloane.end())
                    coloane.emplace_back(camp, c.Latime);
            // A field that was not there when the user left comes behind the one that it follows in the dataset.
            const TField* precedent = nullptr;
            for (int i = 0; i < ds->FieldCount(); ++i) {
                const TField* camp = &ds->Fields(i);
                // A hidden field must not become the predecessor: it has no place in the list
                // behind which another could go.
                if (!camp->Visible()) continue;
                // Dataset A, B, C, D with saved C, A: B goes behind A, D behind C, giving C, D, A,
                // B. A first field without predecessor goes to the front.
                if (locul(camp) == coloane.end())
                    coloane.emplace(precedent ? std::next(locul(precedent)) : coloane.begin(), camp, 0);
                precedent = camp;
            }
            grid.ClearColumns();
            for (const auto& [camp, latime] : coloane) {
                grid.AddColumn(camp->FieldName());
                latimi.push_back(latime);
            }
        }
        TraduceTitluriColoaneGrid(grid); // default widths have room for them
        // When the columns were not rebuilt the list is empty, and this fills it with zeros: every
        // column then gets its default width.
        latimi.resize(std::size_t(grid.ColumnCount()));
        const int limita = grid.viewport()->width() - 80;
        for (int i = 0; i < grid.ColumnCount(); ++i) {
            const TField* camp = grid.Column(i).Field();
            // In a viewport of 600 a saved 700 becomes 520, so one column cannot take the whole
            // view. Below 80 the limit is negative and leads to the default width.
            const int salvata = std::min(latimi[std::size_t(i)], limita);
            // A text field of one character may be narrower than 10; for others such a width
            // counts as not saved.
            const bool oLitera = camp && camp->Size() == 1 && KindOf(camp->DataType()) == ckText;
            grid.Column(i).SetWidth(salvata >= 10 || (salvata > 0 && oLitera) ? salvata
                                                                              : LatimeImplicitaColoana(grid, camp));
        }
    }
}

QStringList NumeleCampurilor(const TDataSet& ds) {
    QStringList campuri;
    for (int i = 0; i < ds.FieldCount(); ++i) campuri << ds.Fields(i).FieldName();
    return campuri;
}

int LatimeImplicitaColoana(const TDBGrid& grid, const TField* camp) {
    int latime = 70;
    if (camp) {
        // Seven pixels for each character of the longer of content and name.
        latime = 7 * std::max(camp->Size(), int(camp->FieldName().size()));
        latime = std::max(latime, grid.DefaultWidth(camp->FieldName())); // as the grid's own font needs it
    }
    const int client = grid.viewport()->width();
    // With a viewport of 600, a field of size 100 wants at least 700 and gets 200. The 300 counts
    // from 900 upwards, client - 30 only below 45, and 5 is the floor where that turns negative.
    return std::max(std::min({latime, client / 3, 300, client - 30}), 5);
}

void TraduceTitluriColoaneGrid(TDBGrid& grid) {
    if (!LegaturiProces().TraduceNumeCamp || !grid.DataSet()) return;
    // Held until the end, over the label changes of all columns.
    const TControlsLock lock(*grid.DataSet());
    for (int i = 0; i < grid.ColumnCount(); ++i) {
        TGridColumn& coloana = grid.Column(i);
        TField* camp = coloana.Field();
        if (!camp || !coloana.Visible()) continue;
        const QString titlu = TraduceNumeCamp(camp->FieldName());
        coloana.SetTitle(titlu);
        // The field carries the caption as well, not just this grid's column.
        camp->SetDisplayLabel(titlu);
    }
}

void SalveazaPozitieForma(const QWidget& forma, const QString& sectiune, const QString& fisier) {
    if (DirSalvareSetari().isEmpty()) return;
    const auto ini = DeschideIniCuReincercare(fisier);
    SalveazaPozitieFormaIni(forma, sectiune, *ini);
    ini->UpdateFile();
}

void RestaureazaPozitieForma(QWidget& forma, const QString& sectiune, const QString& fisier) {
    if (DirSalvareSetari().isEmpty()) return;
    RestaureazaPozitieFormaIni(forma, sectiune, *DeschideIniCuReincercare(fisier));
}

// Leaves UpdateFile to the caller, who may put more into the same object.
void SalveazaPozitieFormaIni(const QWidget& forma, const QString& sectiune, TMemIniFile& ini) {
    const QString nume = forma.objectName();
    // Where it stands when it fills no screen.
    const QRect loc =
        forma.isMaximized() || forma.isMinimized() ? forma.normalGeometry() : QRect(forma.pos(), forma.size());
    // For a normal window these are pos() and size(), the counterparts of the move() and resize()
    // with which it is restored.
    ini.WriteInteger(sectiune, nume + u"Top"_s, loc.top());
    ini.WriteInteger(sectiune, nume + u"Left"_s, loc.left());
    if (AreMarimeFixa(forma)) return;
    ini.WriteInteger(sectiune, nume + u"Width"_s, loc.width());
    ini.WriteInteger(sectiune, nume + u"Height"_s, loc.height());
    ini.WriteInteger(sectiune, nume + u"WindowState"_s,
                     forma.isMaximized()   ? wsMaximized
                     : forma.isMinimized() ? wsMinimized
                                           : wsNormal);
}

void RestaureazaPozitieFormaIni(QWidget& forma, const QString& sectiune, const TMemIniFile& ini) {
    const auto citeste = [&](const char* cheie, int implicit) {
        return ini.ReadInteger(sectiune, forma.objectName() + QLatin1String(cheie), implicit);
    };
    const QScreen* ecran = QGuiApplication::primaryScreen();
    // Computed at each call, because the form's size changes below. On a screen of 1920 x 1080, a
    // form of 800 x 600 gets 560, 240.
    const auto centrat = [&] {
        const QSize liber = (ecran->size() - forma.size()) / 2;
        return QPoint(liber.width(), liber.height());
    };
    QPoint loc(citeste("Left", centrat().x()), citeste("Top", centrat().y()));
    bool maximizata = false;
    if (!AreMarimeFixa(forma)) {
        forma.resize(citeste("Width", forma.width()), citeste("Height", forma.height()));
        const int stare = citeste("WindowState", -1);
        // A form left minimized comes back maximized too; -1, for no entry, leaves it normal.
        maximizata = stare == wsMinimized || stare == wsMaximized;
    }
    const QSize desktop = ecran->virtualSize();
    // Each direction is tested alone against the desktop of all screens together, so a form left
    // on a screen since removed comes back into view. At a width of 1920, 1900 stays and 1910 is
    // centred.
    if (loc.x() < -20 || loc.x() > desktop.width() - 20) loc.setX(centrat().x());
    if (loc.y() < -20 || loc.y() > desktop.height() - 20) loc.setY(centrat().y());
    forma.move(loc);
    // Comes after the move, so that the form has its saved place to return to when it is no longer
    // maximized.
    if (maximizata) forma.setWindowState(forma.windowState() | Qt::WindowMaximized);
}

// Sets every column anew, so an empty list locks them all. Names are separated by comma or
// semicolon and compared without regard to case; spaces around them are not removed.
void SeteazaColoaneEditabile(TDBGrid& grid, const QString& lista) {
    const QStringList campuri = lista.split(QRegularExpression(u"[,;]"_s), Qt::SkipEmptyParts);
    for (int i = 0; i < grid.ColumnCount(); ++i)
        grid.Column(i).SetReadOnly(!campuri.contains(grid.Column(i).FieldName(), Qt::CaseInsensitive));
}
