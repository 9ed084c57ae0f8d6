// Reads a memo's text piece by piece: plain text, line ends and tags.
#include "platform/report/text/frxTaggedText.h"

#include "platform/graphics/ColorQt.h"

#include <QRegularExpression>

namespace {
// A cursor over the text together with the tags open at it. The methods that take something read
// the character at the cursor at once, so AtEnd must be asked first. Callers try line end and tag
// before they take text.
class TScanner {
public:
    TScanner(const QString& text, bool tags) : FText(text), FTags(tags) {}

    bool AtEnd() const { return FAt >= FText.size(); }
    qsizetype Position() const { return FAt; }

    // "\r\n" is one line end; a lone "\r" or "\n" is one as well.
    bool TakeLineEnd() {
        if (FText[FAt] != u'\r' && FText[FAt] != u'\n') return false;
        FAt += QStringView(FText).sliced(FAt).startsWith(u"\r\n") ? 2 : 1;
        return true;
    }

    bool TakeTag() {
        static const QRegularExpression form(
            uR"re(^<(?:(/?)(b|i|u|strike|sub|sup)|(/)(font)|()(font)\s+color\s*=\s*["']?(#?\w+)["']?\s*)>)re"_s,
            QRegularExpression::CaseInsensitiveOption);
        if (!FTags || FText[FAt] != u'<') return false;
        // Looks at 60 characters at most, so a longer tag counts as text.
        const QRegularExpressionMatch match = form.match(FText.mid(FAt, 60));
        if (!match.hasMatch()) return false;
        FAt += match.capturedLength();
        // Just one of the three groups has matched; the others are empty.
        const QString name = (match.captured(2) + match.captured(4) + match.captured(6)).toLower();
        if (match.captured()[1] != u'/') {
            // Beyond MostOpen a tag is still taken out of the text but has no effect.
            if (FOpen.size() < MostOpen) FOpen.push_back({name, match.captured(), match.captured(7)});
        } else if (const auto last = std::ranges::find(FOpen.rbegin(), FOpen.rend(), name, &TTag::Name);
                   last != FOpen.rend()) {
            // Closes the latest open tag of that name, wherever it stands: after "<b><i></b>"
            // italic stays on. An end without a beginning is swallowed.
            FOpen.erase(std::next(last).base());
        }
        return true;
    }

    // At least one character, up to what may be a tag or a line end.
    QString TakeText(qsizetype most = std::numeric_limits<qsizetype>::max()) {
        // The first character is taken unseen. So a "<" that begins no tag becomes text, and the
        // loops of the callers always move on.
        const qsizetype start = FAt++;
        while (!AtEnd() && FAt - start < most && !QStringView(u"<\r\n").contains(FText[FAt])) ++FAt;
        return FText.sliced(start, FAt - start);
    }

    // Starts from the paragraph's font and applies the open tags from the outermost inward, so the
    // innermost colour and the innermost of <sub> and <sup> win. A colour that Qt does not know
    // changes nothing.
    void AddText(TfrxParagraph& paragraph) {
        TfrxRunFont font = paragraph.Font;
        TfrxTextLevel level = TfrxTextLevel::Normal;
        for (const TTag& tag : FOpen) {
            if (tag.Name == u"b")
                font.Style.Include(fsBold);
            else if (tag.Name == u"i")
                font.Style.Include(fsItalic);
            else if (tag.Name == u"u")
                font.Style.Include(fsUnderline);
            else if (tag.Name == u"strike")
                font.Style.Include(fsStrikeOut);
            else if (tag.Name == u"sub")
                level = TfrxTextLevel::Lowered;
            else if (tag.Name == u"sup")
                level = TfrxTextLevel::Raised;
            else if (const QColor color(tag.Color); color.isValid())
                font.Color = TColorDinQColor(color);
        }
        paragraph.Add(TakeText(), font, level);
    }

    QString OpenTags() const {
        QString tags;
        for (const TTag& tag : FOpen) tags += tag.Written;
        return tags;
    }

private:
    static constexpr std::size_t MostOpen = 50;
    // "Written" is the tag as it stood in the text, so that OpenTags can repeat it unchanged.
    struct TTag {
        QString Name, Written, Color;
    };
    const QString& FText;
    const bool FTags;
    qsizetype FAt = 0;
    std::vector<TTag> FOpen;
};
} // namespace

// A line end at the very end starts no further line.
std::vector<TfrxParagraph> frxParagraphs(const QString& text, const TfrxRunFont& font, bool tags) {
    std::vector<TfrxParagraph> paragraphs;
    TScanner scanner(text, tags);
    while (!scanner.AtEnd()) {
        // Each line gets its paragraph before its content is read, so empty lines count: "a\n\nb"
        // gives three, "a\n" one and an empty text none.
        TfrxParagraph& paragraph = paragraphs.emplace_back(QString(), font);
        while (!scanner.AtEnd() && !scanner.TakeLineEnd())
            if (!scanner.TakeTag()) scanner.AddText(paragraph);
    }
    return paragraphs;
}

// Walks with the same scanner as frxParagraphs, so the offset counts characters without tags.
// Cutting "<b>abc</b>" at offset 1 gives "<b>a" and "<b>bc</b>".
std::pair<QString, QString> frxCutText(const QString& text, TfrxTextPlace place, bool tags) {
    TScanner scanner(text, tags);
    while (!scanner.AtEnd() && (place.Paragraph > 0 || place.Offset > 0)) {
        if (scanner.TakeLineEnd())
            --place.Paragraph;
        else if (scanner.TakeTag())
            continue;
        else if (place.Paragraph > 0)
            scanner.TakeText();
        else
            place.Offset -= int(scanner.TakeText(place.Offset).size());
    }
    return {text.first(scanner.Position()), scanner.OpenTags() + text.sliced(scanner.Position())};
}
