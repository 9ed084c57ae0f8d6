// One column of a data grid: which field it shows, where, how wide, and how its cells are edited.
#pragma once

#include <QString>
#include <QStringList>
#include <optional>

class TDBGrid;
class TField;

QString OnOneLine(QString text); // as cells show it: line breaks as ", "

// Owned by its grid; good until the grid's columns are made anew.
class TGridColumn {
public:
    TGridColumn(const TGridColumn&) = delete;
    TGridColumn& operator=(const TGridColumn&) = delete;

    const QString& FieldName() const { return FFieldName; }
    TField* Field() const; // null while the dataset is closed or has no such field
    int Index() const;     // place in the grid, from 0, hidden columns included
    void SetIndex(int place);

    QString Title() const; // the field's display label until set
    void SetTitle(const QString& v);
    int Width() const; // pixels
    void SetWidth(int v);
    bool Visible() const { return FVisible; }
    void SetVisible(bool v);
    Qt::Alignment Alignment() const; // numbers right, check boxes and pictures centred, others left until set
    void SetAlignment(Qt::Alignment v);
    bool ReadOnly() const { return FReadOnly; } // for the user; the program may still write the field
    void SetReadOnly(bool v);

    // Instead of plain text:
    void SetEditButton(bool v); // "…" in the focused cell calls the grid's OnEditButtonClick
    // Cells offer these values and show the text that belongs to theirs. Another value shows as it is.
    void SetPickList(const QStringList& values, const QStringList& shownTexts = {});
    // Booleans have one. Without a text for "unchecked" any text counts as checked, a blank too.
    void SetCheckBox(const QString& checked = u"X"_s, const QString& unchecked = {});
    void SetMasked(bool v);   // dots; editing starts with an empty text
    QString CellText() const; // what the cell shows for the dataset's current row, line breaks as ", "

private:
    friend class TDBGrid;
    TGridColumn(TDBGrid& grid, const QString& fieldName) : FGrid(grid), FFieldName(fieldName) {}
    bool HasCheckBox() const;
    bool HasPicture() const;
    bool IsChecked() const;
    QString TextOf(const TField* field, int most) const; // at most so many characters, -1: all

    TDBGrid& FGrid;
    QString FFieldName;
    std::optional<QString> FTitle;
    std::optional<Qt::Alignment> FAlignment;
    int FWidth = 0;                // 0: as the field needs,
    mutable int FDefaultWidth = 0; // which is worked out once
    bool FVisible = true, FReadOnly = false, FEditButton = false, FMasked = false;
    QStringList FPickValues, FPickTexts;
    std::optional<std::pair<QString, QString>> FCheckValues;
};
