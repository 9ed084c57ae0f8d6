// Criteria and searches on the lines of a column.
#include "containers/CNCClientDataSet.h"

#include "platform/base/NVLog.h"
#include "platform/data/Filter.h"

// Whether a line, without blanks at its ends, is one of the texts.
static bool AreLinia(QStringView text, const QStringList& cautate) {
    // Trimming also takes the carriage return, so "A\r\nB " gives "A" and "B". The texts in
    // "cautate" are compared as they stand, untrimmed and with letter case.
    for (QStringView linie : text.tokenize(u'\n'))
        if (cautate.contains(linie.trimmed())) return true;
    return false;
}

TCNCClientDataSet::TCNCClientDataSet(const QString& name) : TKSClientDataSet(name) {}

TCNCClientDataSet::~TCNCClientDataSet() = default;

void TCNCClientDataSet::AdaugaLaFiltruListaCRLF(const TCriteriuListaCRLF& criteriu) {
    const auto& [camp, valoare, inainte, dupa, inclusivVid, verificaAmbele] = criteriu;
    // Spells out each form of line that passes, so that a row needs only a list lookup: value "5"
    // with marks "<" and ">" gives "5" and "<5>", and with VerificaAmbele also "<5" and "5>".
    QStringList linii{valoare, inainte + valoare + dupa};
    if (verificaAmbele) linii << inainte + valoare << valoare + dupa;
    FCriterii.push_back({camp, linii, inclusivVid});
    CriteriaChanged();
}

void TCNCClientDataSet::ResetezaToateFiltrele() {
    FCriterii.clear();
    CriteriaChanged();
}

bool TCNCClientDataSet::RowPasses(const TRowView& row) const {
    // Criteria are joined by "and": the first one that fails rejects the row, and with none set
    // each row passes here.
    for (const TCriteriu& criteriu : FCriterii) {
        const TField* camp = FindField(criteriu.Camp);
        if (!camp) {
            // The flag is set on the first row that meets the gap, so a long table writes one log
            // entry per criterion and not one per row.
            if (!std::exchange(criteriu.LipsaSpusa, true))
                TNVLog::ScrieInLog(FileOrTableName() + u": no column to filter by, "_s + criteriu.Camp);
            continue;
        }
        const QString text = row.AsString(camp->Index());
        // For a column of nothing but blanks InclusivVid alone decides; the lines are not compared
        // then.
        if (text.trimmed().isEmpty() ? !criteriu.InclusivVid : !AreLinia(text, criteriu.Linii)) return false;
    }
    return true;
}

bool TCNCClientDataSet::LocateCRLF(const QString& campuri, const QVariantList& valori) {
    struct TCautat {
        int Camp;
        TCell Cheie;
    };
    std::vector<TCautat> cautate;
    const QStringList nume = campuri.split(u';');
    // Names and values are paired by position, so the loop below may index "valori" only when both
    // counts agree.
    if (nume.size() != valori.size()) Fail(DatabaseTexts::KeyCount, campuri);
    for (qsizetype i = 0; i < nume.size(); ++i) {
        const TField* camp = FindField(nume[i].trimmed());
        const std::optional<TCell> cheie = camp ? VariantInKey(valori[i], camp->Definition()) : std::nullopt;
        // An unknown column, or a value that cannot become a key of the column's type, means "not
        // found" before any row is read.
        if (!cheie) return false;
        cautate.push_back({camp->Index(), *cheie});
    }
    const auto egal = [](const TCell& cell, const TCell& cheie) {
        if (CompareCells(cell, cheie) == 0) return true;
        // The second chance is for texts only. An empty key is left out because the blank line
        // within "A\n\nB" would otherwise match it.
        const QString* text = std::get_if<QString>(&cell);
        const QString* cautat = std::get_if<QString>(&cheie);
        return text && cautat && !cautat->isEmpty() && AreLinia(*text, {*cautat});
    };
    for (TBookmark rand : VisibleRows()) {
        const TRowView valoriRand = Row(rand);
        if (!std::all_of(cautate.begin(), cautate.end(),
                         [&](const TCautat& c) { return egal(valoriRand.Cell(c.Camp), c.Cheie); }))
            continue;
        // The cursor moves only on a match; when the answer is false it has not been moved.
        GotoBookmark(rand);
        return true;
    }
    return false;
}
