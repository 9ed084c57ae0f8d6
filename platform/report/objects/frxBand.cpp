// The classes of bands and their published properties.
#include "platform/report/objects/frxBand.h"

// Describes bands to the class system in two tables: one row with the published properties that
// bands share, and a list of rows for the concrete kinds. Each concrete row names the shared one
// as its parent and adds only a name and a factory. The factory gives the new band its kind, its
// level and a reference to its own row, which Class() later returns. Both tables are built on
// first use and must stay unchanged afterwards, because bands keep pointers into them.
const TfrxClass& TfrxBand::StaticClass() {
    using T = TfrxBand;
    // The factory at the end is empty, so this row only serves as a parent; bands are made through
    // the rows of Kinds().
    static const TfrxClass row{u"TfrxBand"_s,
                               &TfrxFramed::StaticClass(),
                               {frxProp(u"Stretched"_s, &T::Stretched),
                                frxProp(u"AllowSplit"_s, &T::AllowSplit),
                                frxProp(u"StartNewPage"_s, &T::StartNewPage),
                                frxProp(u"Vertical"_s, &T::Vertical),
                                frxProp(u"Child"_s, &T::Child),
                                frxProp(u"PrintChildIfInvisible"_s, &T::PrintChildIfInvisible),
                                frxProp(u"KeepChild"_s, &T::KeepChild),
                                frxProp(u"OnAfterCalcHeight"_s, &T::OnAfterCalcHeight),
                                frxProp(u"DataSetName"_s, &T::DataSetName),
                                frxProp(u"DataSet"_s, &T::DataSetComponent),
                                frxProp(u"Filter"_s, &T::Filter),
                                frxProp(u"Condition"_s, &T::Condition),
                                frxProp(u"RowCount"_s, &T::RowCount),
                                frxProp(u"Columns"_s, &T::Columns),
                                frxProp(u"ColumnWidth"_s, &T::ColumnWidth),
                                frxProp(u"ColumnGap"_s, &T::ColumnGap),
                                frxProp(u"KeepTogether"_s, &T::KeepTogether),
                                frxProp(u"KeepHeader"_s, &T::KeepHeader),
                                frxProp(u"KeepFooter"_s, &T::KeepFooter),
                                frxProp(u"PrintIfDetailEmpty"_s, &T::PrintIfDetailEmpty),
                                frxProp(u"FooterAfterEach"_s, &T::FooterAfterEach),
                                frxProp(u"ReprintOnNewPage"_s, &T::ReprintOnNewPage),
                                frxProp(u"ResetPageNumbers"_s, &T::ResetPageNumbers),
                                frxProp(u"PrintOnFirstPage"_s, &T::PrintOnFirstPage),
                                frxProp(u"PrintOnLastPage"_s, &T::PrintOnLastPage),
                                frxProp(u"PrintOnTop"_s, &T::PrintOnTop)},
                               {}};
    return row;
}

const std::vector<TfrxClass>& TfrxBand::Kinds() {
    static const std::vector<TfrxClass> rows = [] {
        // Data bands share bkData and differ only by Level, from 1 for the master to 6. The other
        // kinds leave Level at 0.
        const struct {
            QString Name;
            TfrxBandKind Kind;
            int Level = 0;
        } kinds[] = {{u"TfrxReportTitle"_s, bkReportTitle},
                     {u"TfrxReportSummary"_s, bkReportSummary},
                     {u"TfrxPageHeader"_s, bkPageHeader},
                     {u"TfrxPageFooter"_s, bkPageFooter},
                     {u"TfrxColumnHeader"_s, bkColumnHeader},
                     {u"TfrxColumnFooter"_s, bkColumnFooter},
                     {u"TfrxHeader"_s, bkHeader},
                     {u"TfrxFooter"_s, bkFooter},
                     {u"TfrxGroupHeader"_s, bkGroupHeader},
                     {u"TfrxGroupFooter"_s, bkGroupFooter},
                     {u"TfrxChild"_s, bkChild},
                     {u"TfrxOverlay"_s, bkOverlay},
                     {u"TfrxMasterData"_s, bkData, 1},
                     {u"TfrxDetailData"_s, bkData, 2},
                     {u"TfrxSubdetailData"_s, bkData, 3},
                     {u"TfrxDataBand4"_s, bkData, 4},
                     {u"TfrxDataBand5"_s, bkData, 5},
                     {u"TfrxDataBand6"_s, bkData, 6}};
        std::vector<TfrxClass> made;
        for (const auto& k : kinds) {
            // The factory keeps the index of its row, not an address, since the vector may move
            // its rows while it grows. TfrxMasterData, for example, gets index 12 and makes a band
            // from Kinds()[12], bkData and 1. Kinds() is called only when a band is made; calling
            // it while the list is being built would enter the initialisation of the static a
            // second time.
            made.push_back({k.Name, &StaticClass(), {}, [i = made.size(), kind = k.Kind, level = k.Level] {
                                return std::make_unique<TfrxBand>(Kinds()[i], kind, level);
                            }});
        }
        return made;
    }();
    return rows;
}
