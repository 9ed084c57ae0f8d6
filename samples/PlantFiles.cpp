// Makes the files of the sample plant from the sources.
#include "samples/PlantFiles.h"

#include "KSComponents/drawing/NVDXF.h"
#include "KSComponents/files/DPAPI.h"
#include "KSComponents/text/TexteCifrate.h"
#include "containers/ArhivaNV.h"
#include "platform/base/Exception.h"
#include "platform/settings/MemIniFile.h"
#include "platform/settings/Registru.h"
#include "production/clientcore/SetariConexiune.h"
#include "samples/Pictures.h"
#include "samples/SourceTables.h"
#include "samples/TableFiles.h"

#include <QBuffer>
#include <QDate>
#include <QDir>
#include <QPolygonF>
#include <QSaveFile>
#include <QTransform>
#include <algorithm>
#include <map>

namespace {

using TTables = std::map<QString, TSourceTable>; // by path without ".cds"
using TFiles = std::map<QString, QByteArray>;    // by path, "\" between its parts

// Gathers the plant's files in memory, sorted by where they will go, and then writes them to the
// folders and into one container. ReadTables expands the shorthand of the sources and derives
// prices and profile changes; AddTables gives the tables their structures, AddPictures draws the
// profiles from the same rows, and AddTexts adds scripts and reports. MakePlantFiles runs these
// steps and saves a second, older set of tables as loose files. The two functions after it write
// the settings that lead to a server and to the plant.
struct TPlant {
    TFiles Container, Root, Programs;
};

const QString PhraseFile = u"Fraze.ini"_s;

// Tables that no container of today has.
const QStringList OldTables = {u"NV_VerOLD"_s, u"NV_VerFer"_s, u"ImaginiTipuriUmplutura"_s, u"!CampuriSupOferta"_s};
// Those that came with later versions than that of "Date Liber".
const QStringList NewerTables = {u"ArticoleMontaj"_s, u"ManoperaMontaj"_s, u"ZoneOf"_s};

// ---- Rows --------------------------------------------------------------------------------------------------------------

// A table "@#..." becomes one for each series.
QString ForEachSeries(const QString& text) {
    // The added line break lets a table on the very first line be split off like the others. The
    // first piece is therefore never a table, and the "@" put before it is cut off again at the
    // end.
    QString all;
    for (const QString& table : (u'\n' + text).split(u"\n@"_s)) {
        if (!table.startsWith(u'#')) {
            all += u"\n@"_s + table;
            continue;
        }
        // "@#Profile" becomes "@S60Profile" and "@S70Profile". Every other "#" in the table's text
        // turns into the same digit, so codes in its rows can follow the series.
        for (const char* series : {"6", "7"})
            all += u"\n@S#0"_s.replace(u'#', QLatin1String(series)) + table.mid(1).replace(u'#', QLatin1String(series));
    }
    return all.mid(2); // what stands before the first table
}

// "AC" in a colour category: a row for "Alb" and the same one for "Color", also in the columns that follow it.
void SplitColourCategories(TSourceTable& table) {
    for (int column = 0; column < table.Columns.size(); ++column) {
        if (!table.Columns[column].startsWith(u"CategorieCuloare"_s)) continue;
        std::vector<QStringList> rows;
        for (const QStringList& row : table.Rows) {
            // A row with anything else in this column is copied once, unchanged.
            const bool both = row[column] == u"AC";
            for (const char* category : {"Alb", "Color"}) {
                rows.push_back(row);
                if (!both) break;
                // This replaces every "AC" in the row at once, so a row with it in two category
                // columns gives two rows and not four: when the second column's turn comes, there
                // is nothing left to split.
                std::ranges::replace(rows.back(), u"AC"_s, QString::fromLatin1(category));
            }
        }
        table.Rows = std::move(rows);
    }
}

// A kilogram costs 2 EUR, 2.80 in colour; applied colours on the profiles that may have them 2 EUR more. One price for
// all variants of a profile.
TSourceTable Prices(const TSourceTable& profiles) {
    TSourceTable prices{u"ProfilePreturi"_s,
                        {u"Cod_Mag"_s, u"CategoriePretBaza"_s, u"CategoriePretInt"_s, u"CategoriePretExt"_s, u"Pret"_s,
                         u"Denumire"_s, u"UM"_s, u"Valuta"_s, u"ProcentPierdere"_s},
                        {}};
    QStringList done;
    for (const QStringList& profile : profiles.Rows) {
        const QString code = profiles.Cell(profile, u"Cod_Mag"_s);
        // The first row of a code sets the price; later variants are skipped even if their weight
        // differs.
        if (done.contains(code)) continue;
        done << code;
        const auto add = [&](bool colour, const char* inside, const char* outside) {
            // Dividing grams by 500 gives 2 EUR a kilogram. A weight of 1000 costs 2, in colour
            // 2.80, and with an applied colour 4.80. The extra 2 is added once, whether one side
            // has the applied colour or both.
            const double base = profiles.Cell(profile, u"Gramaj"_s).toDouble() / 500 * (colour ? 1.4 : 1);
            const double price = base + (*inside || *outside ? 2 : 0);
            // Ten significant digits keep the rounding of binary fractions out of the text.
            prices.Rows.push_back({code, colour ? "C" : "A", inside, outside, QString::number(price, 'g', 10),
                                   profiles.Cell(profile, u"Denumire"_s), profiles.Cell(profile, u"UM"_s), u"EUR"_s,
                                   u"5"_s});
        };
        for (bool colour : {false, true}) {
            add(colour, "", "");
            // The code's first letter decides: one of these letters gives eight rows, four for
            // each base colour, and any other gives two. Every profile therefore needs a code.
            if (!u"TCEUBVA"_s.contains(code[0])) continue;
            add(colour, "F", "");
            add(colour, "", "F");
            add(colour, "F", "F");
        }
    }
    return prices;
}

// An order that changes from S60 to S70 takes the profile with 7 in its code.
TSourceTable ProfileChanges(const TSourceTable& profiles) {
    TSourceTable changes{
        u"SchimbareProfile"_s,
        {u"Cod_Mag"_s, u"Varianta"_s, u"CategorieCuloare"_s, u"NCod_Mag"_s, u"NVarianta"_s, u"NCategorieCuloare"_s},
        {}};
    for (const QStringList& profile : profiles.Rows) {
        const QString code = profiles.Cell(profile, u"Cod_Mag"_s);
        const QString variant = profiles.Cell(profile, u"Varianta"_s);
        // The second character is replaced whatever it is, so "T6001" would become "T7001".
        // Variant and colour stay the same, and the new code has to exist among the S70 profiles
        // to be of use.
        changes.Rows.push_back({code, variant, u"ALL"_s, QString(code).replace(1, 1, u'7'), variant, u"ALL"_s});
    }
    return changes;
}

TTables ReadTables() {
    TTables tables;
    const QString year = QString::number(QDate::currentDate().year());
    // A table that two of these files name is taken whole from the later one; the rows are not
    // joined.
    for (const char* file : {"Setari.txt", "Serii.txt", "Feronerie.txt", "Geam.txt", "Accesorii.txt", "Traduceri.txt"})
        for (TSourceTable& table : ReadSourceTables(
                 QLatin1String(file), [&](QString text) { return ForEachSeries(text.replace(u"{Y}"_s, year)); }))
            tables[table.Name] = std::move(table);
    // The derived tables are made from the profiles' rows before the colour categories are split
    // below. A missing profile table makes at() throw here.
    tables[u"S60ProfilePreturi"_s] = Prices(tables.at(u"S60Profile"_s));
    tables[u"S70ProfilePreturi"_s] = Prices(tables.at(u"S70Profile"_s));
    tables[u"S60_S70Standard_Profile"_s] = ProfileChanges(tables.at(u"S60Profile"_s));

    const TMemIniFile phrases(QStringLiteral(NV_SAMPLES "sources/Fraze.ini"));
    // The same phrase file goes out with the programs in AddTexts and to the settings folder in
    // PointPlantAtServer. They must agree, or the passwords in the tables cannot be read back.
    const QString phrase = phrases.ReadString(u"Fraze"_s, u"ParolaFisiere"_s, {});
    for (auto& [name, table] : tables) {
        SplitColourCategories(table);
        // "parolaCFU(" has ten characters and the closing bracket is one more: of the 14 in
        // "parolaCFU(abc)", the three from position 10 are kept.
        for (QStringList& row : table.Rows)
            for (QString& cell : row)
                if (cell.startsWith(u"parolaCFU("_s)) cell = XORTextUTF16InHex(cell.mid(10, cell.size() - 11), phrase);
    }
    return tables;
}

// ---- Files -------------------------------------------------------------------------------------------------------------

// The files that a place of the list of tables stands for, none for tables inside others and files of the users' choice.
QStringList FilesOf(const QString& place) {
    if (place.startsWith(u"blob"_s) || place.startsWith(u"<file"_s)) return {};
    // The order counts: "Add_<Language>" must come before "<Language>", or its place would also
    // get a Romanian file. "<n>" has no values, so a place with it gives no files.
    const std::pair<const char*, QStringList> choices[] = {
        {"<data folder>\\", {QString()}},
        {"Add_<Language>", {u"Add_English"_s}},
        {"<Language>", {u"English"_s, u"Romana"_s}},
        {"<CodOld>_<CodNew><SubSerieNew>", {u"S60_S70Standard"_s}},
        {"<Cod>", {u"S60"_s, u"S70"_s}},
        {"<name>", {u"Rulou"_s}},
        {"<n>", {}},
    };
    QStringList files = {place};
    for (const auto& [what, by] : choices) {
        // All files in the list come from one place and hold the same marks, so the first speaks
        // for the rest. An empty list gives an empty text, which contains no mark.
        if (!files.value(0).contains(QLatin1String(what))) continue;
        QStringList more;
        for (const QString& file : files)
            for (const QString& text : by) more << QString(file).replace(QLatin1String(what), text);
        files = more;
    }
    return files;
}

// The tables are a copy, because each is taken out when its file is made, while AddPictures still
// needs the profiles afterwards.
void AddTables(TPlant& plant, TTables tables) {
    for (const TTableStructure& structure : TableStructures()) {
        if (OldTables.contains(structure.Name)) continue;
        for (QString file : FilesOf(structure.File)) {
            TFiles& files = file.startsWith(u"<root>"_s)      ? plant.Root
                            : file.startsWith(u"<program>"_s) ? plant.Programs
                                                              : plant.Container;
            // "<root>\x.cds" loses its first seven characters. A container path whose "<data
            // folder>\" is already gone has no ">\", so the index is -1 and nothing is removed.
            file.remove(0, file.indexOf(u">\\"_s) + (&files == &plant.Container ? 1 : 2));
            // Dropping ".cds" gives the name used in the sources. A structure without a source
            // table still gets its file, with no rows.
            const auto rows = tables.extract(file.chopped(4));
            files[file] = TableFile(structure.Fields, rows ? rows.mapped() : TSourceTable());
        }
    }
    // What is left has columns of its own, with their types.
    for (const auto& [name, table] : tables) {
        // The parts are the ones NestedTable reads: a name, left empty here, then the columns,
        // then the rows. Commas separate cells and semicolons rows, so these cells should contain
        // neither.
        QStringList text = {QString(), table.Columns.join(u',')};
        for (const QStringList& row : table.Rows) text << row.join(u',');
        plant.Container[name + u".cds"_s] = NestedTable(text.join(u';'));
    }
}

// The section of a profile as the bottom side of a window shows it: X is 0 on the inner face and negative towards the outside,
// Y rises from the profile's own line towards the glass. A false mullion lies on its side; a steel is drawn around its middle.
QPolygonF SectionPoints(const TSourceTable& profiles, const QStringList& profile) {
    const auto size = [&](const QString& column) { return profiles.Cell(profile, column).toDouble(); };
    const auto box = [](double left, double bottom, double right, double top) {
        return QPolygonF({{left, bottom}, {right, bottom}, {right, top}, {left, top}});
    };
    constexpr double Wall = 16; // of the upstand that holds the glass, and of a sash's lip
    const QString kind = profiles.Cell(profile, u"Tip_Profil"_s);
    const double out = -size(u"C_Latime"_s), top = size(u"C_Total"_s), step = size(u"C_Int"_s), lip = size(u"C_Buza"_s);
    // An open chain of points, which each kind below completes in its own way. With a width of 70,
    // C_Int 40 and C_Total 60 it runs (0, 40), (-54, 40), (-54, 60), (-70, 60).
    const QPolygonF upstand({{0, step}, {out + Wall, step}, {out + Wall, top}, {out, top}});
    if (kind == u"Toc" || kind == u"Prag") return upstand + QList<QPointF>{{out, 0}, {0, 0}};
    // The lip hangs at the inner face, 16 wide, and the rest of the bottom lies at the height of
    // C_Buza.
    if (kind == u"Cercevea") return upstand + QPolygonF({{out, lip}, {-Wall, lip}, {-Wall, 0}, {0, 0}});
    // Here the lip is on the outer side. The finished shape is moved by its width, so it runs from
    // X 0 to the width instead of from minus the width to 0.
    if (kind == u"CerceveaExt")
        return QPolygonF(upstand + QPolygonF({{out, 0}, {out + Wall, 0}, {out + Wall, lip}, {0, lip}}))
            .translated(-out, 0);
    // The lower half mirrors the upstand at Y 0, because this profile holds glass on both sides.
    if (kind == u"Bandou")
        return upstand + QPolygonF({{out, -top}, {out + Wall, -top}, {out + Wall, -step}, {0, -step}});
    if (kind == u"Stulp")
        return QPolygonF(
            {{0, out + Wall}, {0, 0}, {20, 0}, {20, Wall}, {-40, Wall}, {-40, 0}, {-32, 0}, {-32, out + Wall}});
    if (kind == u"Imbinare") { // an H: its web is as thick as the gap between the frames, its strips cover both faces
        constexpr double Strip = 3;
        const QPolygonF half(
            {{Strip, -top}, {Strip, step + top}, {0, step + top}, {0, step}, {out, step}, {out, step + top}});
        // The second half is the first one turned by 180 degrees about the middle of the web: (x,
        // y) becomes (out - x, step - y). The point (3, -top) lands on (out - 3, step + top),
        // right beside the last point of the first half, so the outline runs on without crossing.
        return half + QTransform(-1, 0, 0, -1, out, step).map(half);
    }
    if (kind == u"Bagheta") {
        // It fills what the glass leaves. Its code ends in the last digit of the glass's thickness.
        const int glass = 20 + profiles.Cell(profile, u"Cod_Mag"_s).right(1).toInt();
        // With a width of 70 and a code ending in 4, the glass is 24 and the bead reaches from -30
        // to 0. One digit covers only 20 to 29.
        return box(out + Wall + glass, 0, 0, top);
    }
    if (kind == u"Otel") return box(-12, -10, 12, 10);
    // Every kind not named above is a plain box, at least 5 high so that a profile without a
    // height still shows.
    return kind == u"Lacrimar" ? box(-top, 0, 0, 8) : box(out, 0, 0, std::max(top, 5.0));
}

QByteArray Outline(const QPolygonF& points) {
    TNVDXF drawing;
    for (qsizetype i = 0; i < points.size(); ++i) {
        // The remainder leads from the last point back to the first, so the polygons need not
        // repeat their starting point.
        const QPointF &from = points[i], &to = points[(i + 1) % points.size()];
        drawing.DrawLINE(from.x(), from.y(), to.x(), to.y());
    }
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    drawing.SaveToStream(buffer);
    return buffer.data();
}

void AddPictures(TPlant& plant, const TTables& tables) {
    for (const char* series : {"S60Profile", "S70Profile"}) {
        const TSourceTable& profiles = tables.at(QLatin1String(series));
        // The picture's name comes from the row, so variants that name the same file share one
        // picture, drawn from the last of them.
        for (const QStringList& profile : profiles.Rows)
            plant.Container[u"Images\\"_s + profiles.Cell(profile, u"DXF"_s)] =
                Outline(SectionPoints(profiles, profile));
    }
    plant.Container[u"Images\\Termopan\\Mat.png"_s] = GlassPicture();
    plant.Container[u"Images\\Accesorii\\Cheie.png"_s] = KeyPicture();
}

void AddTexts(TPlant& plant) {
    plant.Container[u"!DBN"_s] = "Proba";
    plant.Container[u"!ID"_s] = "PROBA-1\r\n";
    // The sources lie in folders with "/", while names in the container use "\".
    for (const char* file :
         {"ScriptFunctii.txt", "ScriptFunctii_Debitare.txt", "ScriptFunctii_Otel.txt", "ScriptFunctii_PlusIf.txt",
          "FastReport/Oferta.fr3", "FastReport/Geam.fr3", "FastReport/Lista.fr3", "FastReport/Montaj.fr3",
          "FastReport/Debitare.fr3", "FastReport/Post.fr3"})
        plant.Container[QString::fromLatin1(file).replace(u'/', u'\\')] = ReadSourceText(QLatin1String(file)).toUtf8();
    plant.Programs[PhraseFile] = ReadSourceText(PhraseFile).toUtf8();
}

void Save(const QString& folder, const TFiles& files) {
    for (const auto& [name, content] : files) {
        const QString path = folder + u'/' + QString(name).replace(u'\\', u'/');
        // A QSaveFile replaces the old file only on commit, so a failure before that leaves the
        // old content in place. Files in the folder that are not in the map stay.
        QSaveFile file(path);
        if (!QDir().mkpath(QFileInfo(path).path()) || !file.open(QIODevice::WriteOnly) ||
            file.write(content) != content.size() || !file.commit())
            throw Exception(path + u": "_s + file.errorString());
    }
}

} // namespace

void MakePlantFiles(const QString& root, const QString& programs) {
    TPlant plant;
    const TTables tables = ReadTables();
    AddTables(plant, tables);
    AddPictures(plant, tables);
    AddTexts(plant);

    Save(programs, plant.Programs);
    Save(root, plant.Root);
    const QString archive = u"Proba.nv17b"_s;
    // Comes before the container because it also creates the folder in which the container is then
    // saved.
    Save(root + u"/Date Proba"_s, {{u"currentDBFile"_s, archive.toUtf8()}});
    const auto container = ArhivaNVNoua(root + u"/Date Proba/"_s + archive, 17);
    for (const auto& [name, content] : plant.Container) container->Scrie(name, content);
    container->Salveaza();

    // The older data are loose files in a folder, with the same contents as in the container, but
    // only the tables and without those that came later.
    TFiles older;
    for (const auto& [name, content] : plant.Container)
        if (name.endsWith(u".cds"_s) && !NewerTables.contains(name.chopped(4))) older[name] = content;
    // Set after the loop, which may have copied today's version table under this name.
    older[u"NV_Ver.cds"_s] = NestedTable(u"NV_Ver;Ver;15000001"_s);
    Save(root + u"/Date Liber"_s, older);
}

void PointPlantAtServer(const QString& root, const TSetariConexiune& server) {
    const QString ini = u"[ConectareDateLocale]\nServerType=%1\nDataBase=%2\nHostName=%3\nUserName=%4\nPortNum=%5\n"_s;
    // Giving all values in one call keeps a "%1" inside a name or host from being taken for a
    // place to fill.
    Save(root, {{u"Local.INI"_s,
                 ini.arg(server.ServerType, server.Database, server.HostN, server.UserN, server.PortList).toUtf8()}});
    // The password stays out of the INI file and goes into a file of its own, in the folder that
    // Save has just made sure of.
    TDPAPI::EncryptStringToFile(server.Password, root + u"/Local.psw"_s);
    Save(FolderSetari(rdMasina), {{PhraseFile, ReadSourceText(PhraseFile).toUtf8()}});
}

void PointExporterAt(const QString& serviceFolder, const QString& root, const QString& url) {
    const QString file = u"NVTalvik_ExportWndDB.ini"_s;
    QString text = ReadSourceText(file);
    // The path is made absolute because the service may run in another working folder than this
    // program.
    Save(serviceFolder,
         {{file, text.replace(u"{ROOT}"_s, QDir(root).absolutePath()).replace(u"{URL}"_s, url).toUtf8()}});
}
