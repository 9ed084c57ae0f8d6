// One window through all that a designer does to it, with its profiles, glass, hardware and cutting list after each step.
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/localdb/settings/SetariNV.h"
#include "tests/design/support/TestEditing.h"

#include <QScopedValueRollback>

namespace {

// Returns the cut frame and sash pieces, sorted: "C60 834 x2".
QString CuttingList(TEditing& edit) {
    TCalculareDimDebGen::CalculareDimDebGenPtConsum(edit.Engine, {edit.Order.get()});
    TDataSet& rows = *edit.Order->FcdsDimDebGen;
    QMap<QString, int> pieces;
    for (rows.First(); !rows.Eof(); rows.Next()) {
        const auto kind = TTipProfilSimplu(ValoareCampInt(rows, u"TipProfilSimplu"_s));
        if (kind == TTipProfilSimplu::Toc || kind == TTipProfilSimplu::Ccv)
            ++pieces[ValoareCampText(rows, u"CodP"_s) + u' ' + QString::number(CitesteCampFloat(rows, u"LungP"_s, 0))];
    }
    QStringList lines;
    for (const auto& [piece, count] : pieces.asKeyValueRange()) lines << u"%1 x%2"_s.arg(piece).arg(count);
    return lines.join(u", "_s);
}

QString GlassAndHardware(TFereastraUsa& window) {
    TOchi& glass = *window.OchiuriCuGeamSort().at(0);
    QString text = u"%1 %2x%3"_s.arg(glass.DenTermopan()).arg(glass.GlassWidth()).arg(glass.GlassHeight());
    for (TOchi* sash : window.OchiuriCuCcvSort())
        for (const QString& article : Articles(*sash).split(u' '))
            if (article.startsWith(u"CR") || article.startsWith(u"MN")) text += u' ' + article;
    return text;
}

// A welded piece is 3 longer at each end. A sash of Sigma 60 begins 44 + 12 - 20 = 36 inside the frame, one of Sigma 70 at 40.
// The glass lines lie at 48 in T60, 60 in C60, 88 in U60 and 92 in U70. Above a rebate of 1100 the set takes CR2.
TEST(Designer, AWindowFromTheFirstSeriesToTheSecond) {
    TEditing edit;
    const QScopedValueRollback otherWidths(edit.Engine.SetariNV()->SetariDiverse_cbxPermiteSchimbTocCcv_C_TotalDiferita,
                                           true);
    const auto expect = [&](const char* step, const QString& glassAndHardware, const QString& cutting) {
        SCOPED_TRACE(step);
        EXPECT_EQ(edit.Errors() + edit.Warnings(), QString());
        EXPECT_EQ(GlassAndHardware(edit.Window()), glassAndHardware);
        EXPECT_EQ(CuttingList(edit), cutting);
        edit.Engine.VarNV()->ClearMesaje();
    };
    AddFixedWindow(*edit.Order, 900, 1300);
    expect("made", u"24 Clar 804x1204"_s, u"T60 1306 x2, T60 906 x2"_s);

    PutSash(edit.Window(), 450, 650, mdOBS);
    expect("sash", u"24 Clar 708x1108 CR2 MNA"_s, u"C60 1234 x2, C60 834 x2, T60 1306 x2, T60 906 x2"_s);

    TProprietatiFereastra& window = edit.Bind();
    window.SetCuloareBaza(u"Maro"_s);
    expect("colour", u"24 Clar 708x1108 CR2 MNM"_s, u"C60 1234 x2, C60 834 x2, T60 1306 x2, T60 906 x2"_s);

    window.SetTotalWidthAndHeight(1000, 1100);
    expect("size", u"24 Clar 808x908 CR1 MNM"_s, u"C60 1034 x2, C60 934 x2, T60 1006 x2, T60 1106 x2"_s);

    EXPECT_TRUE(window.SetProfil(u"U60"_s, {}, TTipProfilSimplu::Ccv));
    expect("profile", u"24 Clar 752x852 CR1 MNM"_s, u"T60 1006 x2, T60 1106 x2, U60 1034 x2, U60 934 x2"_s);

    window.SetSerieProfile(u"Sigma 70"_s);
    expect("series", u"28 Clar 736x836 CR1 MNM"_s, u"T70 1006 x2, T70 1106 x2, U70 1026 x2, U70 926 x2"_s);
    for (TRama* ring : edit.Window().FRame)
        for (const TLatura* side : *ring->FN())
            EXPECT_EQ(side->FProfil.CulBaza.Culoare + side->FProfil.CulBaza.CodCuloare, u"Maro08"_s);
}

} // namespace
