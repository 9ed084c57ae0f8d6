// A dataset's rows in a page: <div data-grid="NAME">. The row that the user clicks becomes the dataset's current one.
// With data-rows="50" they are shown in pages of so many.
#pragma once

#include "platform/base/Color.h"
#include "platform/web/WebPage.h"

#include <QMap>
#include <optional>

class TBookmark;
class TDataSet;
class TField;
class TRowView;

struct TWebColumn {
    QString Field{}, Title{};
    bool Visible = true;
    bool Editable = false;
    bool Check = false;    // a box: "X" or empty
    bool Lines = false;    // edited on several lines
    QStringList Choices{}; // edited by choosing one of these
    bool Sorts = true;     // where the grid has "Sort"
    bool Filters = false;  // it has an input below its title: see FiltreazaDataSetDupaColoana
    int Flex = 1;          // its share of the width that is left over
};

class TWebGrid : public TWebPart {
public:
    TWebGrid(TWebPage& page, const QString& name);

    // Null or closed shows nothing. Not owned; it may be closed, opened and changed at any time. The browser keeps which
    // columns its user has hidden in the cookie of that name, by default that of the page and the grid.
    void SetDataSet(TDataSet* dataSet, const QString& cookie = {});

    QStringList Fields; // those that get a column, in this order; empty: all

    // Shapes the column of each field that is no blob, whenever the fields have changed; false leaves it out. It comes with
    // the field's name as title, and as a box when it is a text of one character.
    std::function<bool(TWebColumn&)> Prepare;
    std::function<void(const QString& field)> Sort; // a title was clicked; empty: titles do nothing
    std::function<std::optional<TColor>(const TRowView& row, const TField& field)> CellColor;

protected:
    void Render() override;

private:
    bool Showing() const;
    void MakeColumns();
    QJsonArray Row(TBookmark row) const;
    TWebColumn* Column(const QJsonObject& args);
    bool GoTo(const QJsonObject& args); // false when that row is gone
    void Edit(const QJsonObject& args);
    void Show(const QJsonObject& args);
    void Filter(const QJsonObject& args);
    void ClearFilters();
    void Typed(const QString& text, const std::function<void()>& work); // refuses a text that is no number or date

    TDataSet* FDataSet = nullptr;
    QString FCookie;
    quint64 FStructure = 0; // that the columns were made for
    std::vector<TWebColumn> FColumns;
    std::vector<const TField*> FFields; // of the columns
    QMap<QString, QString> FFilters;    // what the user has typed, by field
};

// Narrows the dataset to the rows that pass all the filters, after this field's has been set; an empty value removes it. A
// text field must contain its value in any letter case, a number field must equal it. Throws for a value that is no number
// there, and then changes nothing.
void FiltreazaDataSetDupaColoana(TDataSet& dataSet, QMap<QString, QString>& filters, const QString& field,
                                 const QString& value);

// Writes into the current row and stores it, or leaves it as it was and throws. A new row is stored only when the user leaves
// it, so that it can be filled first.
void WriteCell(TDataSet& dataSet, const QString& field, const QVariant& value);
