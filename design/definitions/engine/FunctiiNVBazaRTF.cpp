// The text of an RTF document: older catalogues and orders keep markups and remarks in that form.
#include "design/definitions/engine/FunctiiNVBaza.h"

#include "platform/base/Formate.h"

#include <vector>

namespace {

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
                if (!FGrupe.empty()) FGrup = FGrupe.back(), FGrupe.pop_back();
                FDeSarit = 0;
            } else if (c == u'\\') {
                Comanda();
            } else if (c != u'\r' && c != u'\n') {
                Scrie(QString(c));
            }
        }
        // The mark of the last paragraph begins no new line.
        if (FText.endsWith(u"\r\n"_s)) FText.chop(2);
        return FText;
    }

private:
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
        if (FLoc < FRtf.size() && FRtf[FLoc] == u' ') ++FLoc;

        if (cuvant == u"u"_s) {
            Scrie(QString(QChar(char16_t(numar))));
            FDeSarit = FGrup.DupaUnicode;
        } else if (cuvant == u"uc"_s) {
            FGrup.DupaUnicode = std::max(numar, 0);
        } else if (cuvant == u"ansicpg"_s) {
            FPagina = numar;
        } else if (cuvant == u"bin"_s) {
            FLoc = std::min(FLoc + std::max(numar, 0), FRtf.size());
        } else if (const QStringView text = Inlocuitor(cuvant); !text.isEmpty()) {
            Scrie(text.toString());
        } else if (EsteAscuns(cuvant)) {
            FGrup.Ascuns = true;
        }
    }

    static QStringView Inlocuitor(QStringView cuvant) {
        static const std::pair<QString, QStringView> texte[] = {
            {u"par"_s, u"\r\n"},    {u"line"_s, u"\r\n"}, {u"page"_s, u"\r\n"}, {u"sect"_s, u"\r\n"},
            {u"row"_s, u"\r\n"},    {u"tab"_s, u"\t"},    {u"cell"_s, u"\t"},   {u"emdash"_s, u"—"},
            {u"endash"_s, u"–"},    {u"lquote"_s, u"‘"},  {u"rquote"_s, u"’"},  {u"ldblquote"_s, u"“"},
            {u"rdblquote"_s, u"”"}, {u"bullet"_s, u"•"}};
        for (const auto& [nume, text] : texte)
            if (cuvant == nume) return text;
        return {};
    }

    static bool EsteAscuns(QStringView cuvant) {
        static const QString destinatii[] = {u"fonttbl"_s, u"colortbl"_s, u"stylesheet"_s, u"info"_s,    u"pict"_s,
                                             u"object"_s,  u"header"_s,   u"footer"_s,     u"footnote"_s};
        return std::find(std::begin(destinatii), std::end(destinatii), cuvant) != std::end(destinatii);
    }

    void Scrie(const QString& text) {
        if (FDeSarit > 0) {
            --FDeSarit;
        } else if (!FGrup.Ascuns) {
            FText += text;
        }
    }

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
    return rtf.startsWith(u"{\\rtf"_s) ? TCititorRTF(rtf).Text() : rtf;
}
