// Filter texts from users and templates: any text is a filter or one EDatabaseError, and a filter runs on any row.
#include "platform/data/Filter.h"

#include "platform/data/DatabaseError.h"

// Compiles the input against one fixed table of eleven fields and runs the filter on two rows, the
// first all null, the second with values. Fields and rows are static, built on the first run and
// shared by the later ones.
static const TFieldDefs& Fields() {
    static const TFieldDefs fields = [] {
        TFieldDefs f;
        f.Add(u"A"_s, ftWideString, 20);
        f.Add(u"N"_s, ftInteger);
        f.Add(u"F"_s, ftFloat);
        f.Add(u"L"_s, ftBoolean);
        f.Add(u"D"_s, ftDateTime);
        f.Add(u"Z"_s, ftDate);
        f.Add(u"T"_s, ftTime);
        f.Add(u"P"_s, ftBCD, 10).Precision = 2;
        f.Add(u"S"_s, ftString, 1);
        f.Add(u"X"_s, ftBlob);
        f.Add(u"U"_s, ftUnknown);
        return f;
    }();
    return fields;
}

static TRows MakeRows() {
    TRows rows(Fields());
    rows.Append(); // all Null
    // Ten values for eleven fields: U, of unknown type, gets none in this row either.
    const QVariantList values = {
        u"a_b%"_s,         5, -12.5, true, TDateTime::Now(), TDateTime::Now(), TDateTime::Now(), 1.25, u"X"_s,
        QByteArray("\xff")};
    const TRow row = rows.Append();
    for (int i = 0; i < values.size(); ++i) rows.Writable(i).SetCell(row, VariantInCell(values[i], Fields()[i]));
    return rows;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const TRows rows = MakeRows();
    try {
        const TFilter filter =
            TFilter::Compile(QString::fromUtf8(reinterpret_cast<const char*>(data), qsizetype(size)), Fields());
        // Equalities are also compared with row 1 by column, apart from Passes, so each constant
        // must suit its field's cells.
        for (const auto& equality : filter.Equalities()) rows.Column(equality.Field).CompareWith(1, equality.Value);
        for (TRow row : {0, 1}) filter.Passes({rows, row});
    } catch (const EDatabaseError&) {
    }
    return 0;
}
