// Reading and writing RTF. Its lengths are twips, 15 to a report pixel; its font sizes half points.
#include "platform/report/text/frxRtf.h"

#include "platform/base/Formate.h"
#include "platform/report/text/frxTaggedText.h"

namespace {
// The sizes follow from 96 pixels to the inch: \fs24 is 12 points or 16 pixels.
constexpr double TwipsPerPixel = 15, HalfPointsPerPixel = 1.5;

// This table and the next two serve both ways: the reader looks up the word, the writer looks for
// the value and writes its word. A new row therefore has to suit both.
constexpr std::pair<QStringView, TFontStyle> StyleWords[] = {
    {u"b", fsBold}, {u"i", fsItalic}, {u"ul", fsUnderline}, {u"strike", fsStrikeOut}};
constexpr std::pair<QStringView, TfrxHAlign> AlignWords[] = {
    {u"ql", haLeft}, {u"qr", haRight}, {u"qc", haCenter}, {u"qj", haBlock}};
constexpr std::pair<QStringView, double TfrxParagraph::*> LengthWords[] = {{u"li", &TfrxParagraph::LeftIndent},
                                                                           {u"ri", &TfrxParagraph::RightIndent},
                                                                           {u"fi", &TfrxParagraph::FirstIndent},
                                                                           {u"sb", &TfrxParagraph::SpaceBefore},
                                                                           {u"sa", &TfrxParagraph::SpaceAfter}};
// A cell's end becomes a tab, and \line a separator that breaks the line but not the paragraph.
constexpr std::pair<QStringView, char16_t> CharacterWords[] = {
    {u"tab", u'\t'},   {u"cell", u'\t'},  {u"line", u'\u2028'}, {u"emdash", u'—'},    {u"endash", u'–'},
    {u"bullet", u'•'}, {u"lquote", u'‘'}, {u"rquote", u'’'},    {u"ldblquote", u'“'}, {u"rdblquote", u'”'}};
constexpr QStringView SkippedGroups[] = {u"stylesheet", u"info",    u"pict",     u"object",    u"header",
                                         u"footer",     u"fldinst", u"footnote", u"nonshppict"};
constexpr std::pair<int, int> PagesOfCharsets[] = {{0, 1252},   {161, 1253}, {162, 1254},
                                                   {186, 1257}, {204, 1251}, {238, 1250}};

// The key type is taken from the table alone, so the argument may be anything that converts to it.
// A key without a row gives nothing.
template <class Key, class Value, std::size_t N>
std::optional<Value> Find(const std::pair<Key, Value> (&table)[N], const std::type_identity_t<Key>& key) {
    for (const auto& row : table)
        if (row.first == key) return row.second;
    return {};
}

// Read takes the characters one by one and hands control words to ReadControl; both bring their
// characters to Put, which decides by the current target where they go. FState holds what belongs
// to the open group, while the font table, the colours and the paragraph in progress outlast
// groups.
class TRtfReader {
public:
    // The text is only referred to and must outlive the reader. The given font lends its name and
    // size to text that sets none, but not its style or colour; this is also what \plain returns
    // to.
    TRtfReader(const QString& text, const TfrxRunFont& font) : FText(text), FPlain(font) {
        FPlain.Style = {};
        FPlain.Color = clBlack;
        FState.Font = FPlain;
    }

    std::vector<TfrxParagraph> Read() {
        while (FAt < FText.size()) {
            const QChar c = FText[FAt++];
            if (c == u'{') {
                // The group starts with a copy of the outer state, so settings are inherited
                // inward and undone at the closing brace.
                FOuter.push_back(FState);
            } else if (c == u'}') {
                // The brace that closes the outermost group ends the document, and what follows it
                // is not read. A brace too many ends the reading as well.
                if (FOuter.size() <= 1) break;
                FState = FOuter.back();
                FOuter.pop_back();
            } else if (c == u'\\') {
                // Other control characters, among them the line ends in the source, fall through
                // both branches and are dropped.
                ReadControl();
            } else if (c >= u' ' || c == u'\t') {
                // Characters from 128 to 255 are taken for bytes in the font's code page; those
                // above are Unicode already.
                c.unicode() >= 128 && c.unicode() < 256 ? PutByte(char(c.unicode())) : Put(c);
            }
        }
        // The last paragraph may lack its \par.
        if (!FParagraph.Runs.empty()) EndParagraph();
        return std::move(FParagraphs);
    }

private:
    enum class TTarget { Text, Fonts, Colors, Nothing };
    struct TState { // what the end of a group puts back
        TTarget Target = TTarget::Text;
        TfrxRunFont Font;
        TfrxTextLevel Level = TfrxTextLevel::Normal;
        int FontNumber = 0, Substitutes = 1; // characters that follow a \u for readers without Unicode
        bool Hidden = false;
        TfrxParagraph Look; // without runs
    };
    // One font of the table, filled while the target is Fonts. A CodePage of 0 leaves the choice
    // to the document's page.
    struct TFontEntry {
        QString Name;
        int CodePage = 0;
        bool Symbols = false;
    };

    // Reads what follows a backslash: letters, an optional signed number and one space that
    // belongs to the word. In "\fs24 Text" the word is "fs", the number 24, and the text starts at
    // "T".
    void ReadControl() {
        const qsizetype start = FAt;
        const auto skip = [&](char16_t from, char16_t to) {
            while (FAt < FText.size() && FText[FAt] >= from && FText[FAt] <= to) ++FAt;
        };
        while (FAt < FText.size() && FText[FAt].unicode() < 128 && FText[FAt].isLetter()) ++FAt;
        // Without a letter it is a one-character symbol; a backslash at the very end is ignored.
        if (FAt == start) return FAt < FText.size() ? ReadSymbol(FText[FAt++]) : void();
        const QStringView word = QStringView(FText).sliced(start, FAt - start);
        const qsizetype digits = FAt;
        if (FAt < FText.size() && FText[FAt] == u'-') ++FAt;
        skip(u'0', u'9');
        const std::optional<int> number = TextInIntreg(FText.sliced(digits, FAt - digits));
        if (FAt < FText.size() && FText[FAt] == u' ') ++FAt;

        // Binary data is jumped over even in a skipped group, because braces among its bytes would
        // upset the nesting. A negative count must not move backwards.
        if (word == u"bin")
            FAt += std::max(0, number.value_or(0));
        else if (FState.Target == TTarget::Nothing)
            return;
        else if (!DocumentWord(word, number.value_or(0)) && !CharacterWord(word, number.value_or(1)))
            ParagraphWord(word, number.value_or(0));
    }

    // The star marks a group that readers may ignore, so its content goes nowhere until the group
    // ends. A backslash before a line end counts as \par.
    void ReadSymbol(QChar symbol) {
        switch (symbol.unicode()) {
        case '*': FState.Target = TTarget::Nothing; break;
        case '\'':
            // Two hexadecimal digits give one byte, which still needs the font's code page to
            // become a character. Stepping beyond the end of the text is harmless, as the loops
            // compare with "less than".
            PutByte(char(FText.mid(FAt, 2).toInt(nullptr, 16)));
            FAt += 2;
            break;
        case '~': Put(QChar::Nbsp); break;
        case '_': Put(u'-'); break;
        case '\r':
        case '\n': EndParagraph(); break;
        case '\\':
        case '{':
        case '}': Put(symbol);
        }
    }

    // Handles destinations, tables and settings of the document, and answers whether the word was
    // one of them; only then are the other two methods left out. The parts of a colour gather in
    // FColor until Put meets a semicolon: red 255, green 128 and blue 0 make 255 + 128 * 256 =
    // 33023.
    bool DocumentWord(QStringView word, int number) {
        if (std::ranges::count(SkippedGroups, word))
            FState.Target = TTarget::Nothing;
        else if (word == u"fonttbl")
            FState.Target = TTarget::Fonts;
        else if (word == u"colortbl")
            FState.Target = TTarget::Colors;
        else if (word == u"ansicpg")
            FCodePage = number >= 1250 && number <= 1258 ? number : 0;
        else if (word == u"deff")
            FDefaultFont = FState.FontNumber = number;
        else if (word == u"uc")
            FState.Substitutes = number;
        else if (word == u"red")
            FColor |= number & 255;
        else if (word == u"green")
            FColor |= (number & 255) << 8;
        else if (word == u"blue")
            FColor |= (number & 255) << 16;
        else if (word == u"fcharset") {
            // Relies on the \f before it in the font table, which has set FontNumber. A charset
            // without a row gives 0, and the document's code page is used.
            FFonts[FState.FontNumber].CodePage = Find(PagesOfCharsets, number).value_or(0);
            FFonts[FState.FontNumber].Symbols = number == 2;
        } else
            return false;
        return true;
    }

    // A missing number arrives as 1, so \b switches bold on and \b0 off. Sizes are held between 2
    // and 1500 half points, and a colour number outside the table gives black.
    bool CharacterWord(QStringView word, int number) {
        TfrxRunFont& font = FState.Font;
        if (const auto style = Find(StyleWords, word))
            number ? font.Style.Include(*style) : font.Style.Exclude(*style);
        else if (const auto character = Find(CharacterWords, word))
            Put(*character);
        else if (word == u"ulnone")
            font.Style.Exclude(fsUnderline);
        else if (word == u"f")
            FState.FontNumber = number;
        else if (word == u"fs")
            font.Pixels = std::clamp(number, 2, 1500) / HalfPointsPerPixel;
        else if (word == u"cf")
            font.Color = FColors.value(number, clBlack);
        else if (word == u"v")
            FState.Hidden = number != 0;
        else if (word == u"super")
            FState.Level = TfrxTextLevel::Raised;
        else if (word == u"sub")
            FState.Level = TfrxTextLevel::Lowered;
        else if (word == u"nosupersub")
            FState.Level = TfrxTextLevel::Normal;
        else if (word == u"plain") {
            font = FPlain;
            // The font number goes back to the default as well, since Font() takes the name from
            // the table by that number.
            FState.Level = TfrxTextLevel::Normal, FState.FontNumber = FDefaultFont, FState.Hidden = false;
        } else if (word == u"u") {
            FSkip = 0;
            // RTF writes the code as a signed 16-bit number; the cast turns -3 into 65533.
            Put(QChar(char16_t(number)));
            FSkip = FState.Substitutes;
        } else
            return false;
        return true;
    }

    // Comes last, so a word that is unknown here too is ignored. \pard clears indents, spacing,
    // alignment and tabs together. A tab's alignment word precedes its \tx and holds for that one
    // stop only, which is why it is exchanged back to left.
    void ParagraphWord(QStringView word, int number) {
        TfrxParagraph& look = FState.Look;
        // The limit of 30000 twips, 2000 pixels, keeps absurd numbers out of the layout. Spacing
        // loses its sign further down; indents may be negative.
        const double pixels = std::clamp(number, -30000, 30000) / TwipsPerPixel;
        if (const auto align = Find(AlignWords, word))
            look.Align = *align;
        else if (const auto length = Find(LengthWords, word))
            look.** length = word[0] == u's' ? std::abs(pixels) : pixels;
        else if (word == u"par" || word == u"row")
            EndParagraph();
        else if (word == u"pard")
            look = {};
        else if (word == u"tqr")
            FTabAlign = haRight;
        else if (word == u"tqc")
            FTabAlign = haCenter;
        else if (word == u"tx" && look.Tabs.size() < 64)
            look.Tabs.push_back({pixels, std::exchange(FTabAlign, haLeft)});
    }

    // Decodes by the code page of the current font or, if it has none, by that of the document.
    void PutByte(char byte) {
        const TFontEntry font = FFonts.value(FState.FontNumber);
        // In a symbol font this byte is the bullet of lists, which a code page would turn into
        // another character.
        if (font.Symbols && byte == '\xB7') return Put(u'•');
        for (QChar c : ANSIInText(QByteArray(1, byte), font.CodePage ? font.CodePage : FCodePage)) Put(c);
    }

    void Put(QChar c) {
        if (FSkip > 0) {
            --FSkip;
        } else if (FState.Target == TTarget::Text && !FState.Hidden) {
            FParagraph.Add(c, Font(), FState.Level);
        } else if (FState.Target == TTarget::Fonts && c != u';') {
            FFonts[FState.FontNumber].Name += c;
        } else if (FState.Target == TTarget::Colors && c == u';') {
            FColors << std::exchange(FColor, 0);
        }
    }

    // The name is looked up when text is added. A symbol font is not taken over, because its
    // bullet has become an ordinary Unicode character that the base font can show.
    TfrxRunFont Font() const {
        TfrxRunFont font = FState.Font;
        const TFontEntry entry = FFonts.value(FState.FontNumber);
        if (!entry.Name.isEmpty() && !entry.Symbols) font.Name = entry.Name;
        return font;
    }

    // The look valid at the end applies to the whole paragraph, even if it was set in mid-text.
    // The font of that moment gives an empty paragraph its height. In tables and skipped groups a
    // \par does nothing.
    void EndParagraph() {
        if (FState.Target != TTarget::Text) return;
        TfrxParagraph& ended = FParagraphs.emplace_back(FState.Look);
        ended.Font = Font();
        ended.Runs = std::exchange(FParagraph.Runs, {});
    }

    const QString& FText;
    qsizetype FAt = 0;
    TfrxRunFont FPlain;
    TState FState;
    std::vector<TState> FOuter;
    QHash<int, TFontEntry> FFonts;
    QList<TColor> FColors;
    TColor FColor = 0;
    TfrxHAlign FTabAlign = haLeft;
    int FCodePage = 0, FDefaultFont = 0, FSkip = 0;
    TfrxParagraph FParagraph;
    std::vector<TfrxParagraph> FParagraphs;
};

QString Escaped(const QString& text) {
    QString escaped;
    for (QChar c : text) {
        const bool plain = c >= u' ' && c <= u'~' && c != u'\\' && c != u'{' && c != u'}';
        escaped += plain ? QString(c) : u"\\u%1?"_s.arg(short(c.unicode()));
    }
    return escaped;
}

// Numbers fonts and colours in the order they are first used. The tables grow in each Write, so a
// writer serves one document.
class TRtfWriter {
public:
    QString Write(const std::vector<TfrxParagraph>& paragraphs) {
        // The body has to be built first, since doing so fills the tables that stand before it in
        // the document.
        QString body, fonts, colors;
        for (const TfrxParagraph& paragraph : paragraphs) {
            body += Look(paragraph);
            for (const TfrxRun& run : paragraph.Runs) body += Font(run.Font, run.Level) + Escaped(run.Text);
            // The paragraph's own font goes right before \par, where the reader picks it up; this
            // keeps the height of empty paragraphs.
            body += Font(paragraph.Font, TfrxTextLevel::Normal) + u"\\par "_s;
        }
        for (int i = 0; i < FFonts.size(); ++i) fonts += u"{\\f%1 "_s.arg(i) + Escaped(FFonts[i]) + u";}"_s;
        for (TColor c : FColors)
            colors += u"\\red%1\\green%2\\blue%3;"_s.arg(c & 255).arg(c >> 8 & 255).arg(c >> 16 & 255);
        // All three are put in by one call: with a call for each, a "%3" in a font name or text
        // would be taken for a place to fill.
        return u"{\\rtf1{\\fonttbl%1}{\\colortbl%2}%3}"_s.arg(fonts, colors, body);
    }

private:
    // Gives the entry's index, adding it if it is new. The index is the number used in the body,
    // so the order of a table must not change afterwards.
    template <class T>
    static qsizetype NumberIn(QList<T>& table, const T& entry) {
        if (!table.contains(entry)) table << entry;
        return table.indexOf(entry);
    }

    // Starts with \pard and writes every length, zeros too, so nothing carries over from the
    // paragraph before.
    static QString Look(const TfrxParagraph& paragraph) {
        QString words = u"\\pard"_s;
        for (const auto& [word, align] : AlignWords)
            if (align == paragraph.Align) words += u"\\%1"_s.arg(word);
        for (const auto& [word, length] : LengthWords)
            words += u"\\%1"_s.arg(word) + QString::number(frxRound(paragraph.*length * TwipsPerPixel));
        for (const TfrxParagraph::TTab& tab : paragraph.Tabs) {
            // The alignment word must stand before the \tx it belongs to; left is the default and
            // needs none.
            if (tab.Align != haLeft) words += tab.Align == haRight ? u"\\tqr"_s : u"\\tqc"_s;
            words += u"\\tx%1"_s.arg(frxRound(tab.Position * TwipsPerPixel));
        }
        return words;
    }

    // Since \plain clears styles and level, only those that are on need a word. It must come
    // first, or it would undo the font and size.
    QString Font(const TfrxRunFont& font, TfrxTextLevel level) {
        QString words = u"\\plain\\f%1\\cf%2\\fs%3"_s.arg(NumberIn(FFonts, font.Name))
                            .arg(NumberIn(FColors, ColorToRGB(font.Color)))
                            .arg(frxRound(font.Pixels * HalfPointsPerPixel));
        for (const auto& [word, style] : StyleWords)
            if (font.Style.Contains(style)) words += u"\\%1"_s.arg(word);
        if (level != TfrxTextLevel::Normal) words += level == TfrxTextLevel::Raised ? u"\\super"_s : u"\\sub"_s;
        // The space ends the last word and is swallowed by readers. Without it, a text "5" behind
        // \fs24 would read as \fs245.
        return words + u' ';
    }

    QStringList FFonts;
    QList<TColor> FColors;
};
} // namespace

// Only the very start counts; with a blank in front the text is treated as plain.
bool frxIsRtf(const QString& text) { return text.startsWith(u"{\\rtf"); }

// Tags are not read in plain text here, so "<b>" stays visible.
std::vector<TfrxParagraph> frxReadRtf(const QString& text, const TfrxRunFont& font) {
    return frxIsRtf(text) ? TRtfReader(text, font).Read() : frxParagraphs(text, font, false);
}

QString frxWriteRtf(const std::vector<TfrxParagraph>& paragraphs) { return TRtfWriter().Write(paragraphs); }
