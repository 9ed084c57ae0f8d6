// The text of an RTF document: older catalogues and orders keep markups and remarks in that form.
#include "design/definitions/FunctiiNVBaza.h"

#include "platform/base/Formate.h"

#include <vector>

using namespace Qt::StringLiterals;

namespace {

// Reduces an RTF document to its plain text in one pass from left to right. Text hands each
// backslash to Comanda, which deals with symbols itself and passes words made of letters to
// Cuvant. Whatever they yield ends in Scrie, the one place that appends to FText and decides
// whether text is hidden or skipped. The state that braces save and restore lives in FGrup, while
// position, code page and skip count belong to the whole document. The value here is the code page
// used until the document names its own.
constexpr int PaginaImplicitaRTF = 1250;

class TCititorRTF {
public:
    explicit TCititorRTF(QStringView rtf) : FRtf(rtf) {}

    QString Text() {
        while (FLoc < FRtf.size()) {
            const QChar c = FRtf[FLoc++];
            if (c == u'{') {
                FGrupe.push_back(FGrup);
            } else if (c == u'}') {
                // A closing brace without a partner leaves the current state alone, since back()
                // on an empty vector is undefined.
                if (!FGrupe.empty()) FGrup = FGrupe.back(), FGrupe.pop_back();
                FDeSarit = 0;
            } else if (c == u'\\') {
                Comanda();
            } else if (c != u'\r' && c != u'\n') {
                Scrie(QString(c));
            }
        }
        // The mark of the last paragraph begins no new line.
        if (FText.endsWith("\r\n"_L1)) FText.chop(2);
        return FText;
    }

private:
    // An opening brace saves a copy and goes on with the same values, so inner groups inherit
    // them; the closing brace brings the outer ones back. In {\fonttbl{\f0 Arial;}} the font name
    // is hidden too, and text after the last brace shows again.
    struct TGrup {
        bool Ascuns = false; // no text of the document: fonts, colours, pictures
        int DupaUnicode = 1; // characters behind \u that stand for it in older readers
    };

    void Comanda() {
        if (FLoc >= FRtf.size()) return;
        const QChar semn = FRtf[FLoc];
        if (semn.unicode() < 128 && semn.isLetter()) return Cuvant();
        ++FLoc;
        if (semn == u'\'') {
            bool bun = false;
            const uint octet = FRtf.mid(FLoc, 2).toString().toUInt(&bun, 16);
            // Both digits are passed over even if they are not hexadecimal, and the limit keeps
            // FLoc inside a text cut off here.
            FLoc = std::min(FLoc + 2, FRtf.size());
            if (bun) Scrie(ANSIInText(QByteArray(1, char(octet)), FPagina));
        } else if (semn == u'*') {
            FGrup.Ascuns = true; // a destination that a reader may leave out
        } else if (semn == u'~') {
            Scrie(QString(QChar::Nbsp));
        } else if (semn == u'\r' || semn == u'\n') {
            Scrie(u"\r\n"_s);
        } else if (semn == u'\\' || semn == u'{' || semn == u'}') {
            Scrie(QString(semn));
        }
    }

    void Cuvant() {
        const qsizetype inceput = FLoc;
        while (FLoc < FRtf.size() && FRtf[FLoc].unicode() < 128 && FRtf[FLoc].isLetter()) ++FLoc;
        const QStringView cuvant = FRtf.mid(inceput, FLoc - inceput);
        const qsizetype inceputNumar = FLoc;
        if (FLoc < FRtf.size() && FRtf[FLoc] == u'-') ++FLoc;
        while (FLoc < FRtf.size() && FRtf[FLoc] >= u'0' && FRtf[FLoc] <= u'9') ++FLoc;
        const int numar = FRtf.mid(inceputNumar, FLoc - inceputNumar).toInt();
        // One space after a control word only ends it and is not text; a second space is written.
        if (FLoc < FRtf.size() && FRtf[FLoc] == u' ') ++FLoc;

        if (cuvant == "u"_L1) {
            Scrie(QString(QChar(char16_t(numar))));
            FDeSarit = FGrup.DupaUnicode;
        } else if (cuvant == "uc"_L1) {
            FGrup.DupaUnicode = std::max(numar, 0);
        } else if (cuvant == "ansicpg"_L1) {
            FPagina = numar;
        } else if (cuvant == "bin"_L1) {
            // Raw data follows, which may contain braces and backslashes, so it must be jumped
            // over without being parsed.
            FLoc = std::min(FLoc + std::max(numar, 0), FRtf.size());
        } else if (const QStringView text = Inlocuitor(cuvant); !text.isEmpty()) {
            Scrie(text.toString());
        } else if (EsteAscuns(cuvant)) {
            FGrup.Ascuns = true;
        }
    }

    static QStringView Inlocuitor(QStringView cuvant) {
        static constexpr std::pair<QLatin1StringView, QStringView> texte[] = {
            {"par"_L1, u"\r\n"},    {"line"_L1, u"\r\n"}, {"page"_L1, u"\r\n"}, {"sect"_L1, u"\r\n"},
            {"row"_L1, u"\r\n"},    {"tab"_L1, u"\t"},    {"cell"_L1, u"\t"},   {"emdash"_L1, u"—"},
            {"endash"_L1, u"–"},    {"lquote"_L1, u"‘"},  {"rquote"_L1, u"’"},  {"ldblquote"_L1, u"“"},
            {"rdblquote"_L1, u"”"}, {"bullet"_L1, u"•"}};
        for (const auto& [nume, text] : texte)
            if (cuvant == nume) return text;
        return {};
    }

    static bool EsteAscuns(QStringView cuvant) {
        static constexpr QLatin1StringView destinatii[] = {"fonttbl"_L1, "colortbl"_L1, "stylesheet"_L1,
                                                           "info"_L1,    "pict"_L1,     "object"_L1,
                                                           "header"_L1,  "footer"_L1,   "footnote"_L1};
        return std::find(std::begin(destinatii), std::end(destinatii), cuvant) != std::end(destinatii);
    }

    void Scrie(const QString& text) {
        // The count drops by one for each call, so an escape such as \'3f uses up one just as a
        // plain character does.
        if (FDeSarit > 0) {
            --FDeSarit;
        } else if (!FGrup.Ascuns) {
            FText += text;
        }
    }

    // Only a view: the string given to the constructor must outlive the reader.
    const QStringView FRtf;
    qsizetype FLoc = 0;
    QString FText;
    TGrup FGrup;
    std::vector<TGrup> FGrupe; // around the current one
    int FPagina = PaginaImplicitaRTF;
    int FDeSarit = 0;
};

} // namespace

QString TFunctiiNVBaza::ExtrageDoarTextDinRTF(const QString& rtf) const {
    // Text without the RTF signature at its very start is returned unchanged.
    return rtf.startsWith("{\\rtf"_L1) ? TCititorRTF(rtf).Text() : rtf;
}
