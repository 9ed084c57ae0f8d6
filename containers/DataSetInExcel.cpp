// Writes the rows of a dataset through libxlsxwriter.
#include "containers/DataSetInExcel.h"

#include "platform/base/Cai.h"
#include "platform/base/Exception.h"
#include "platform/base/NVLog.h"
#include "platform/data/DataSet.h"

#include <QSaveFile>
#include <QTemporaryFile>
#include <xlsxwriter.h>

namespace {

constexpr qsizetype TextMaxim = 32'767; // characters of a cell
constexpr double LatimeMaxima = 255;    // of a column, in characters
// Spreadsheets count a 29 February 1900 that never was, as day 60. From day 61 on their count and
// that of TDateTime agree; earlier dates have to go out as text.
constexpr double PrimaData = 61;        // 1900-03-01: before that day spreadsheets count otherwise

struct TAntet {
    bool Nume = true, Titluri = false; // rows with field names and with display labels
};

// Booleans and dates are ruled out before the kind is asked, so neither can end up as a bare
// number.
bool EsteNumar(TFieldType tip) {
    return tip != ftBoolean && !IsDateType(tip) && (KindOf(tip) == ckWhole || KindOf(tip) == ckReal);
}
// A pure time is neither date nor number by these two tests, and so is written as its display
// text.
bool EsteData(TFieldType tip) { return IsDateType(tip) && tip != ftTime; }

// Owns one workbook with a single sheet and turns the library's error codes into Exception. Cells
// are gathered first; the file is complete only after Salveaza has closed the workbook. No cell or
// format may be touched after that, since closing frees them all.
class TFoaie {
public:
    explicit TFoaie(const QString& fisier) : FCarte(workbook_new(QFile::encodeName(fisier).constData())) {
        if (!FCarte) throw Exception(u"The spreadsheet cannot be made"_s);
        FFoaie = workbook_add_worksheet(FCarte, nullptr);
        constexpr quint8 a4 = 9;
        constexpr double margine = 0.4; // inches
        worksheet_set_paper(FFoaie, a4);
        worksheet_set_margins(FFoaie, margine, margine, margine, margine);
        FFoaie->margin_header = FFoaie->margin_footer = 0; // the library's functions take 0 for "not given"
    }
    // Reached with an open workbook only when Salveaza was not called, as after an exception.
    // Closing is then just the way to free the memory, and its error is dropped because a
    // destructor must not throw.
    ~TFoaie() {
        if (FCarte) Inchide();
    }
    TFoaie(const TFoaie&) = delete;
    TFoaie& operator=(const TFoaie&) = delete;

    lxw_worksheet* Foaie() const { return FFoaie; }
    // The workbook owns the formats and frees them on closing, so callers keep plain pointers and
    // delete nothing.
    lxw_format* Format() const { return workbook_add_format(FCarte); }

    void Text(int rand, int coloana, QString text, lxw_format* format) {
        // A longer text would be refused by the library and end the whole export, so it is cut.
        // The log hears of it once per sheet, however many cells are concerned.
        if (text.size() > TextMaxim) {
            if (!std::exchange(FTaiat, true))
                TNVLog::ScrieInLog(u"Spreadsheet: texts above %1 characters are cut"_s.arg(TextMaxim));
            // If character 32,767 is the first half of a surrogate pair, the cut falls one
            // earlier, at 32,766, since half a pair cannot be turned into valid UTF-8.
            text.truncate(text[TextMaxim - 1].isHighSurrogate() ? TextMaxim - 1 : TextMaxim);
        }
        // XML 1.0 does not allow these two characters, and one of them would make the sheet
        // unreadable. Each is replaced by a single character, so the length limit still holds.
        text.replace(QChar(0xFFFE), QChar::ReplacementCharacter).replace(QChar(0xFFFF), QChar::ReplacementCharacter);
        Verifica(
            worksheet_write_string(FFoaie, lxw_row_t(rand), lxw_col_t(coloana), text.toUtf8().constData(), format));
    }
    void Numar(int rand, int coloana, double v, lxw_format* format) {
        Verifica(worksheet_write_number(FFoaie, lxw_row_t(rand), lxw_col_t(coloana), v, format));
    }
    // An empty cell is still written because it carries the format; without it, a null in an
    // unlocked column would be locked on a protected sheet.
    void Gol(int rand, int coloana, lxw_format* format) {
        Verifica(worksheet_write_blank(FFoaie, lxw_row_t(rand), lxw_col_t(coloana), format));
    }
    void Verifica(lxw_error eroare) const {
        if (eroare != LXW_NO_ERROR) throw Exception(QString::fromUtf8(lxw_strerror(eroare)));
    }
    void Salveaza() { Verifica(Inchide()); }

private:
    // The pointer is emptied before the result is known, so the destructor cannot close the same
    // workbook again when Salveaza raises.
    lxw_error Inchide() { return workbook_close(std::exchange(FCarte, nullptr)); } // frees it in any case

    lxw_workbook* FCarte;
    lxw_worksheet* FFoaie = nullptr;
    bool FTaiat = false;
};

// Puts the cursor back on its row.
class TRandCurent {
public:
    // The members are built in the order of their declaration: the lock is taken first, then the
    // row is remembered. On the way out the destructor's body moves the cursor back while FLacat
    // is still held, and only then is it released.
    explicit TRandCurent(TDataSet& ds) : FDataSet(ds), FLacat(ds), FRand(ds.GetBookmark()) {}
    ~TRandCurent() {
        if (FDataSet.BookmarkValid(FRand)) FDataSet.GotoBookmark(FRand);
    }

private:
    TDataSet& FDataSet;
    TControlsLock FLacat;
    TBookmark FRand;
};

void Scrie(TDataSet& ds, QIODevice& iesire, const std::vector<const TField*>& campuri, TAntet antet, bool protejeaza,
           const QStringList& deblocate, const QString& titlu) {
    // Declared before "foaie" and therefore destroyed after it: the workbook is closed before its
    // file is removed, also when an exception leaves this function.
    QTemporaryFile temporar; // the library writes only to files
    if (!temporar.open()) throw Exception(temporar.errorString());
    TFoaie foaie(temporar.fileName());
    lxw_format *const numeCampuri = foaie.Format(), *const titluri = foaie.Format();
    format_set_bold(numeCampuri);
    format_set_bg_color(numeCampuri, 0xD9D9D9);
    format_set_border(numeCampuri, LXW_BORDER_THIN);
    format_set_italic(titluri);
    format_set_border(titluri, LXW_BORDER_THIN);

    int rand = 0;
    if (!titlu.isEmpty() && !campuri.empty()) {
        lxw_format* const format = foaie.Format();
        format_set_bold(format);
        format_set_align(format, LXW_ALIGN_CENTER);
        // The library refuses to merge a single cell, so with one column the title is simply
        // written into it.
        if (campuri.size() > 1)
            foaie.Verifica(worksheet_merge_range(foaie.Foaie(), 0, 0, 0, lxw_col_t(campuri.size() - 1), "", format));
        // The merge has put an empty text into the first cell; this replaces it, with the length
        // limit that Text applies.
        foaie.Text(0, 0, titlu, format);
        // The title takes row 0 and row 1 stays empty, so the headers start at row 2.
        rand = 2;
    }

    struct TColoana {
        const TField* Camp;
        lxw_format* Format;
        qsizetype Latime = 0; // characters
    };
    std::vector<TColoana> coloane;
    for (const TField* camp : campuri) {
        lxw_format* const format = foaie.Format();
        if (EsteData(camp->DataType())) format_set_num_format(format, "DD/MM/YYYY");
        // Cells are locked by default, which has an effect only once the sheet is protected. The
        // mark does no harm when "protejeaza" is off.
        if (deblocate.contains(camp->FieldName(), Qt::CaseInsensitive)) format_set_unlocked(format);
        coloane.push_back({camp, format});
    }
    // Writes one header row from the getter it is given, lets its texts widen the columns and
    // moves to the next row. With both headers and no title, names stand in row 0, labels in row 1
    // and the data start at row 2.
    const auto scrieAntet = [&](const QString& (TField::*text)() const, lxw_format* format) {
        for (int c = 0; c < int(coloane.size()); ++c) {
            TColoana& coloana = coloane[std::size_t(c)];
            const QString& scris = (coloana.Camp->*text)();
            foaie.Text(rand, c, scris, format);
            coloana.Latime = std::max(coloana.Latime, scris.size());
        }
        ++rand;
    };
    if (antet.Nume) scrieAntet(&TField::FieldName, numeCampuri);
    if (antet.Titluri) scrieAntet(&TField::DisplayLabel, titluri);

    // Stays in force until the function ends, so the cursor also returns to its row when a later
    // step raises.
    const TRandCurent randCurent(ds);
    for (ds.First(); !ds.Eof(); ds.Next(), ++rand) {
        for (int c = 0; c < int(coloane.size()); ++c) {
            auto& [camp, format, latime] = coloane[std::size_t(c)];
            const TFieldType tip = camp->DataType();
            // A memo goes out as text, other binary content as Base64. The jump to the next column
            // skips the width, so a long memo does not stretch its column.
            if (camp->IsBlob()) {
                const bool memo = IsMemoType(tip);
                foaie.Text(rand, c, memo ? camp->AsString() : QString::fromLatin1(camp->AsBytes().toBase64()), format);
                continue;
            }
            // The 0 for other types is a filler: only the branches for dates and numbers look at
            // the value.
            const double v = EsteData(tip) ? camp->AsDateTime().ToDouble() : EsteNumar(tip) ? camp->AsFloat() : 0;
            const QString text = camp->DisplayText();
            // Nulls and values that are not finite become empty cells, as a sheet has no number
            // for them. Numbers and dates from day 61 on are stored as numbers. The rest is text:
            // 28 February 1900 is day 60 and goes out as text, 1 March is day 61 and goes out as a
            // date.
            if ((EsteData(tip) || EsteNumar(tip)) && (camp->IsNull() || !std::isfinite(v)))
                foaie.Gol(rand, c, format);
            else if (EsteNumar(tip) || (EsteData(tip) && v >= PrimaData))
                foaie.Numar(rand, c, v, format);
            else
                foaie.Text(rand, c, text, format);
            latime = std::max(latime, text.size());
        }
    }
    for (int c = 0; c < int(coloane.size()); ++c) {
        // A tenth is added for room: 20 characters give a width of 22. An empty column gets 1, and
        // 300 characters would give 330 but stop at 255.
        const double latime = std::clamp(double(coloane[std::size_t(c)].Latime) * 1.1, 1.0, LatimeMaxima);
        foaie.Verifica(worksheet_set_column(foaie.Foaie(), lxw_col_t(c), lxw_col_t(c), latime, nullptr));
    }
    // Header and title cells use formats of their own that were never unlocked, so they stay
    // locked even above an unlocked column.
    if (protejeaza) worksheet_protect(foaie.Foaie(), nullptr, nullptr);
    // The library writes the file on closing, so this must come before the file is read back.
    foaie.Salveaza();

    QFile scris(temporar.fileName());
    if (!scris.open(QIODevice::ReadOnly)) throw Exception(scris.errorString());
    // Copies in pieces of 1 MiB, so the size of the spreadsheet does not decide how much memory is
    // needed. A short write counts as a failure.
    for (QByteArray bucata; !(bucata = scris.read(1 << 20)).isEmpty();)
        if (iesire.write(bucata) != bucata.size()) throw Exception(iesire.errorString());
}

} // namespace

void ScrieDataSetInExcel(TDataSet& ds, QIODevice& iesire, const QStringList& campuri, bool cuTitluri, bool protejeaza,
                         const QStringList& deblocate, const QString& titlu, bool) {
    std::vector<const TField*> alese;
    // Unknown names are passed over, and a name given twice makes two columns.
    for (const QString& nume : campuri)
        if (const TField* camp = ds.FindField(nume)) alese.push_back(camp);
    // Tests the list that was asked for, not the one found: if none of the given names exists, the
    // sheet gets no columns instead of all of them.
    for (int i = 0; campuri.isEmpty() && i < ds.FieldCount(); ++i) alese.push_back(&ds.Fields(i));
    Scrie(ds, iesire, alese, {true, cuTitluri}, protejeaza, deblocate, titlu);
}

QString CuExtensiaExcel(const QString& fisier) {
    const QString extensie = u".xlsx"_s;
    // Another extension is kept and not replaced: "a.xls" becomes "a.xls.xlsx", while "a.XLSX"
    // stays as it is.
    return fisier.endsWith(extensie, Qt::CaseInsensitive) ? fisier : fisier + extensie;
}

bool ExportaDataSetInExcel(TDataSet& ds, const QString& fisier, const TAlegeFisier& alege) {
    if (!ds.Active()) return false;
    // Without a dialog the given name is taken as chosen. The extension is added after the choice,
    // so a name typed without one gets it too.
    const std::optional<QString> ales = alege ? alege(fisier, u"Excel (*.xls, *.xlsx)|*.xls;*.xlsx"_s) : fisier;
    if (!ales) return false;
    const QString cale = CuExtensiaExcel(*ales);

    std::vector<const TField*> vizibile;
    for (int i = 0; i < ds.FieldCount(); ++i)
        if (ds.Fields(i).Visible()) vizibile.push_back(&ds.Fields(i));
    // Writes to a temporary file beside the target and takes its place only on commit. If anything
    // raises before that, a file already there keeps its content.
    QSaveFile iesire(CalePeDisc(cale));
    try {
        if (!iesire.open(QIODevice::WriteOnly)) throw Exception(iesire.errorString());
        Scrie(ds, iesire, vizibile, {false, true}, false, {}, {});
        if (!iesire.commit()) throw Exception(iesire.errorString());
    } catch (const Exception& e) {
        // The messages from below do not name the chosen file, so the path is put in front.
        throw Exception(cale + u": "_s + e.Message());
    }
    return true;
}
