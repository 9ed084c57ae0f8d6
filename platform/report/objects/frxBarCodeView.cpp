// From a text to the modules of a code, and from the modules to rectangles.
#include "platform/report/objects/frxBarCodeView.h"

#include "platform/base/Exception.h"
#include "platform/base/TextRules.h"
#include "platform/data/Field.h"
#include "platform/report/engine/frxExpressions.h"
#include "platform/report/frxReport.h"
#include "platform/report/text/frxTextLayout.h"

#include <QPainter>
#include <QPainterPath>
#include <zint.h>

namespace {
// Turns a text into the dark modules of a bar code with zint and paints them as filled rectangles.
// GetData settles the text, encodes it once to find out whether the code can hold it, and fits the
// object to the result. Draw encodes the same text again, so no symbol is kept between the two.
// The table of symbologies maps the type names of templates to zint's numbers and says which
// options count for each. Sizes stay in modules until FitTo or DrawSymbol scales them.
struct TSymbology {
    QStringView Name;
    int Zint;
    bool TwoWidths = false;     // narrow and wide bars: WideBarRatio counts
    bool OptionalCheck = false; // CalcCheckSum counts
    int Digits = 0;             // a fixed number, check digit included
};

// Several names may share one zint number. EAN-13 and EAN-8 are both BARCODE_EANX and differ only
// in the number of digits passed on; the Code 128 names all lead to the same encoding.
constexpr TSymbology Symbologies[] = {{u"bcCode39", BARCODE_CODE39, true, true},
                                      {u"bcCode39Extended", BARCODE_EXCODE39, true, true},
                                      {u"bcCode_2_5_interleaved", BARCODE_C25INTER, true, true},
                                      {u"bcCode_2_5_industrial", BARCODE_C25IND, true, true},
                                      {u"bcCode_2_5_matrix", BARCODE_C25STANDARD, false, true},
                                      {u"bcCodeCodabar", BARCODE_CODABAR, true},
                                      {u"bcCodeMSI", BARCODE_MSI_PLESSEY, true, true},
                                      {u"bcCode93", BARCODE_CODE93},
                                      {u"bcCode93Extended", BARCODE_CODE93},
                                      {u"bcCode128", BARCODE_CODE128},
                                      {u"bcCode128A", BARCODE_CODE128},
                                      {u"bcCode128B", BARCODE_CODE128},
                                      {u"bcCode128C", BARCODE_CODE128},
                                      {u"bcCodeEAN13", BARCODE_EANX, false, false, 13},
                                      {u"bcCodeEAN8", BARCODE_EANX, false, false, 8},
                                      {u"bcCodeUPC_A", BARCODE_UPCA, false, false, 12},
                                      {u"bcCodeQR", BARCODE_QRCODE},
                                      {u"bcCodeDataMatrix", BARCODE_DATAMATRIX},
                                      {u"bcCodePDF417", BARCODE_PDF417},
                                      {u"bcCodeAztec", BARCODE_AZTEC}};

// Returns a reference into the constant table, so it stays valid. An unknown type raises, which in
// GetData also empties the text.
const TSymbology& SymbologyOf(const QString& name) {
    for (const TSymbology& symbology : Symbologies)
        if (SameName(symbology.Name, name)) return symbology;
    throw Exception(u"Bar code type not supported: %1"_s.arg(name));
}

// The library adds the check digit of a fixed-length code itself; one that the text brings must be that digit.
QString WithoutCheckDigit(const QString& text, int digits) {
    if (text.size() > digits) throw Exception(u"Bar code \"%1\": more than %2 digits"_s.arg(text).arg(digits));
    // For EAN-13, 13 digits lose the last one, and "12345678" becomes "000012345678". Either way
    // zint gets 12 digits and appends the thirteenth.
    return text.size() == digits ? text.chopped(1) : text.rightJustified(digits - 1, u'0');
}

bool IsDark(const zint_symbol& symbol, int row, int column) {
    // Eight modules share a byte, the lowest bit first: column 10 is bit 2 of byte 1.
    return symbol.encoded_data[row][column / 8] >> (column % 8) & 1;
}
} // namespace

// What Encode hands to FitTo and DrawSymbol, as if unrotated. Size includes the quiet zone on all
// sides.
struct TfrxBarCodeView::TSymbol {
    QList<QRectF> Bars; // in modules; the bars of a linear code are 1 high
    QSizeF Size;
    QString Caption;
};

// The flag comes from the class that was created, not from BarType, and decides about quiet zone,
// proportions and Class().
TfrxBarCodeView::TfrxBarCodeView(bool twoDimensional)
    : BarType(twoDimensional ? u"bcCodePDF417"_s : u"bcCode39"_s), FTwoDimensional(twoDimensional) {}

const TfrxClass& TfrxBarCodeView::StaticClass() {
    using T = TfrxBarCodeView;
    static const TfrxClass row = frxClass<T, TfrxView>(
        u"TfrxBarCodeView"_s,
        {frxProp(u"BarType"_s, &T::BarType), frxProp(u"Text"_s, &T::Text), frxProp(u"Expression"_s, &T::Expression),
         frxProp(u"Zoom"_s, &T::Zoom), frxProp(u"WideBarRatio"_s, &T::WideBarRatio),
         frxProp(u"ShowText"_s, &T::ShowText), frxProp(u"CalcCheckSum"_s, &T::CalcCheckSum),
         frxProp(u"AutoSize"_s, &T::AutoSize), frxProp(u"Rotation"_s, &T::Rotation),
         frxEnum(u"HAlign"_s, u"haLeft haRight haCenter haBlock"_s, &T::HAlign)});
    return row;
}

const TfrxClass& TfrxBarCodeView::Class2D() {
    using T = TfrxBarCodeView;
    // Inherits the properties of the linear class and adds three. The row is written out because
    // its factory has to pass true to the constructor.
    static const TfrxClass row{u"TfrxBarcode2DView"_s,
                               &StaticClass(),
                               {frxProp(u"BarProperties.PixelSize"_s, &T::PixelSize),
                                frxProp(u"BarProperties.QuietZone"_s, &T::QuietZone),
                                frxProp(u"BarProperties.ErrorLevels"_s, &T::ErrorLevels)},
                               [] { return std::make_unique<T>(true); },
                               frxCopy<T>};
    return row;
}

// Sets up zint for BarType, encodes Text and joins neighbouring modules of one colour into bars.
// Raises for an unknown type, a text that zint refuses or a wrong check digit.
TfrxBarCodeView::TSymbol TfrxBarCodeView::Encode() const {
    const TSymbology& symbology = SymbologyOf(BarType);
    // The deleter frees the symbol on the raising paths too.
    const std::unique_ptr<zint_symbol, decltype(&ZBarcode_Delete)> zint(ZBarcode_Create(), ZBarcode_Delete);
    zint->symbology = symbology.Zint;
    zint->input_mode = UNICODE_MODE;
    if (symbology.OptionalCheck && CalcCheckSum) zint->option_2 = 1;
    // zint counts the levels from 1 to 4: "ecQ" has index 2 and gives 3. A name that is not in the
    // list has index -1, is raised to 0 and so gives 1, the lowest level.
    if (symbology.Zint == BARCODE_QRCODE)
        zint->option_1 = 1 + int(std::max<qsizetype>(0, u"ecL ecM ecQ ecH"_s.split(u' ').indexOf(ErrorLevels)));
    const QByteArray data = (symbology.Digits ? WithoutCheckDigit(Text, symbology.Digits) : Text).toUtf8();
    // Codes below ZINT_ERROR are warnings, and the symbol is still used.
    if (ZBarcode_Encode(zint.get(), reinterpret_cast<const uchar*>(data.constData()), int(data.size())) >= ZINT_ERROR)
        throw Exception(u"Bar code \"%1\": %2"_s.arg(Text, QString::fromLatin1(zint->errtxt)));

    TSymbol symbol;
    symbol.Caption = symbology.Digits ? QString::fromUtf8(reinterpret_cast<const char*>(zint->text)) : Text;
    // The caption holds the digit zint worked out. "12345678" as EAN-8 is encoded from "1234567"
    // and comes back as "12345670", so it raises here. With CalcCheckSum the computed digit
    // silently replaces the one in the text.
    if (Text.size() == symbology.Digits && symbol.Caption != Text && !CalcCheckSum)
        throw Exception(u"Bar code \"%1\": wrong check digit"_s.arg(Text));
    const double quiet = FTwoDimensional ? std::max(QuietZone, 0) : 0;
    // A row of PDF417 is three modules high; other rows are one.
    const double rowHeight = symbology.Zint == BARCODE_PDF417 ? 3 : 1;
    for (int row = 0; row < zint->rows; ++row) {
        double x = quiet;
        for (int column = 0, run; column < zint->width; column += run) {
            const bool dark = IsDark(*zint, row, column);
            // The run starts at 1, so the outer loop moves on even when the colour changes at each
            // module.
            for (run = 1; column + run < zint->width && IsDark(*zint, row, column + run) == dark;) ++run;
            // In codes of two widths a run of one module stays narrow, and a longer one takes
            // WideBarRatio, held between 2 and 3, however wide zint made it. Light runs are
            // treated alike, or the gaps would not match the bars.
            const double width = symbology.TwoWidths && run > 1 ? std::clamp(WideBarRatio, 2.0, 3.0) : run;
            if (dark) symbol.Bars << QRectF(x, quiet + row * rowHeight, width, rowHeight);
            x += width;
        }
        // x already includes the left zone. A QR code of 21 modules with a quiet zone of 4 gives 4
        // + 21 + 4 = 29 each way.
        symbol.Size = {x + quiet, zint->rows * rowHeight + 2 * quiet};
    }
    return symbol;
}

void TfrxBarCodeView::GetData() {
    const QString own = std::exchange(Text, {}); // no code at all rather than a wrong one
    TfrxExpressions& expressions = Report()->Expressions();
    // A data field wins over Expression; only without both are the expressions inside the
    // template's own text expanded.
    if (const TField* field = Field())
        Text = field->AsString();
    else
        Text = Expression.isEmpty() ? expressions.Expand(own) : expressions.PlainText(expressions.Calc(Expression));
    if (Text.isEmpty()) return;
    try {
        // Encodes even when AutoSize is off, so that an unsuitable text raises here and not first
        // while drawing.
        const TSymbol symbol = Encode();
        if (AutoSize) FitTo(symbol);
    } catch (const Exception&) {
        // With an empty text Draw leaves the symbol out; the caller still gets the exception.
        Text.clear();
        throw;
    }
}

// Along the bars' direction of reading the object takes the symbol's length. A linear code keeps
// its other dimension, while a two-dimensional one gets it from the symbol plus the caption.
// Upright objects swap width and height.
void TfrxBarCodeView::FitTo(const TSymbol& symbol) {
    const double module = Zoom * (FTwoDimensional ? PixelSize : 1), widthBefore = Width;
    (Upright() ? Height : Width) = symbol.Size.width() * module;
    if (FTwoDimensional) (Upright() ? Width : Height) = symbol.Size.height() * module + TextHeight();
    // Keeps the aligned edge in place. When the width shrinks from 100 to 60, haRight moves Left
    // by 40 and haCenter by 20; other alignments leave it.
    Left += (widthBefore - Width) * (HAlign == haRight ? 1 : HAlign == haCenter ? 0.5 : 0);
}

void TfrxBarCodeView::Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) {
    BeginDraw(canvas, scaleX, scaleY, offsetX, offsetY);
    DrawBackground();
    DrawFrame();
    if (!Text.isEmpty() && !Box().isEmpty()) DrawSymbol(Encode());
}

void TfrxBarCodeView::DrawSymbol(const TSymbol& symbol) {
    // The room as seen before turning: at 90 or 270 degrees the box's height is the length
    // available to the code.
    const QSizeF room = Upright() ? Box().size().transposed() : Box().size();
    FCanvas->translate(Box().center());
    // Qt turns clockwise for positive angles, so the minus makes Rotation count counter-clockwise.
    // The canvas turns about the centre of the box, and the next shift puts the origin at the
    // corner of the unrotated room.
    FCanvas->rotate(-(Rotation / 90 % 4) * 90);
    FCanvas->translate(-room.width() / 2, -room.height() / 2);

    // Leaves the bars at least one unit of height when the caption would take up everything.
    QSizeF bars(room.width(), std::max(1.0, room.height() - TextHeight() * FScaleY));
    // Modules of a two-dimensional code must stay square; a linear code is stretched to fill the
    // room.
    if (FTwoDimensional) bars = symbol.Size.scaled(bars, Qt::KeepAspectRatio);
    const QTransform toPixels =
        QTransform::fromScale(bars.width() / symbol.Size.width(), bars.height() / symbol.Size.height());
    QPainterPath path; // one area, so that no seams show between the rows
    // With the odd-even rule, bars that overlap a little through rounding would leave light slits.
    path.setFillRule(Qt::WindingFill);
    for (const QRectF& bar : symbol.Bars) path.addRect(toPixels.mapRect(bar));
    FCanvas->fillPath(path, Qt::black);
    if (!ShowText) return;

    TfrxParagraph caption(symbol.Caption, Font);
    caption.Align = haCenter;
    FCanvas->translate(0, bars.height() + FScaleY);
    // The layout works in unscaled units from here on, which is why the width is divided by
    // FScaleX. The shift before it is in scaled units and must come first.
    FCanvas->scale(FScaleX, FScaleY);
    TfrxTextLayout({caption}, {.Width = bars.width() / FScaleX, .Wrap = false}).Draw(*FCanvas);
}
