// What templates say about cross tables.
#include "platform/report/objects/frxCrossView.h"

#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"
#include "platform/report/frxReport.h"

#include <QXmlStreamReader>

namespace {
// Takes over what a template stores about a cross table: its published options and the Memos, XML
// that gives the looks of the cells. The property Memos passes its bytes to ReadMemos, which sorts
// the memos into Looks by part of the table. Unknown elements and damaged XML become warnings of
// the report, while more memos than this limit, counted over all lists, raise an exception.
constexpr int MostMemos = 10'000;

// Reading the property gives no bytes; only writing does something. The cast relies on this
// property being listed solely by cross table classes.
TfrxProp MemosProp() {
    return frxAlias(
        {u"Memos"_s,
         frxBytes,
         {},
         [](const TfrxComponent&) { return QByteArray(); },
         [](TfrxComponent& c, const QVariant& v) { static_cast<TfrxCrossView&>(c).ReadMemos(v.toByteArray()); }});
}
} // namespace

const TfrxClass& TfrxCrossView::StaticClass() {
    using T = TfrxCrossView;
    static const TfrxClass row = frxClass<T, TfrxView>(
        u"TfrxCrossView"_s,
        {frxProp(u"RowFields.Text"_s, &T::RowFields), frxProp(u"ColumnFields.Text"_s, &T::ColumnFields),
         frxProp(u"CellFields.Text"_s, &T::CellFields), frxProp(u"ShowRowHeader"_s, &T::ShowRowHeader),
         frxProp(u"ShowColumnHeader"_s, &T::ShowColumnHeader), frxProp(u"ShowRowTotal"_s, &T::ShowRowTotal),
         frxProp(u"ShowColumnTotal"_s, &T::ShowColumnTotal), frxProp(u"ShowCorner"_s, &T::ShowCorner),
         frxProp(u"ShowTitle"_s, &T::ShowTitle), frxProp(u"Border"_s, &T::Border), frxProp(u"AutoSize"_s, &T::AutoSize),
         frxProp(u"DownThenAcross"_s, &T::DownThenAcross), MemosProp()});
    return row;
}

const TfrxClass& TfrxDBCrossView::StaticClass() {
    static const TfrxClass row = frxClass<TfrxDBCrossView, TfrxCrossView>(u"TfrxDBCrossView"_s, {});
    return row;
}

void TfrxCrossView::ReadMemos(const QByteArray& xml) {
    // The order must match TfrxCrossPart, because the position is the index into Looks: "rowmemos"
    // is 3, as is cpRow.
    static const QStringList lists =
        u"cellmemos columnmemos columntotalmemos rowmemos rowtotalmemos cornermemos"_s.split(u' ');
    const auto warn = [this](const QString& line) {
        if (TfrxReport* report = Report()) report->AddWarning(line);
    };
    // A second reading replaces the first instead of adding to it.
    for (auto& looks : Looks) looks.clear();
    QXmlStreamReader reader(xml.isValidUtf8() ? QString::fromUtf8(xml) : ANSIInText(xml));
    int memos = 0;
    // Steps into the root element, whose name is not checked.
    reader.readNextStartElement();
    while (reader.readNextStartElement()) {
        const qsizetype list = lists.indexOf(FoldName(reader.name()));
        if (list < 0) {
            warn(u"Unknown element %1 skipped"_s.arg(reader.name()));
            reader.skipCurrentElement();
            continue;
        }
        // Skipping the rest of a memo after its attributes brings the reader to its end, so the
        // next step finds a sibling and not a child.
        for (; reader.readNextStartElement(); reader.skipCurrentElement()) {
            if (++memos > MostMemos) throw Exception(u"too many memos in a cross table"_s);
            TfrxMemoView& memo = Looks[std::size_t(list)].emplace_back();
            for (const QXmlStreamAttribute& a : reader.attributes())
                memo.SetAttribute(a.qualifiedName(), a.value().toString());
        }
    }
    // Damage ends the loops early; the memos read up to there stay.
    if (reader.hasError()) warn(u"%1: damaged Memos, line %2"_s.arg(Name).arg(reader.lineNumber()));
}

QStringList TfrxCrossView::FieldList(const QString& fields) {
    QStringList list;
    // Trimming also removes the carriage return of Windows line ends: "A\r\n\r\n B" gives "A" and
    // "B".
    for (const QString& line : fields.split(u'\n'))
        if (const QString field = line.trimmed(); !field.isEmpty()) list << field;
    return list;
}
