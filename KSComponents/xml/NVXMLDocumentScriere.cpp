// Writes an XML document as UTF-8, without recursion and through a small buffer, whatever the size of its values.
#include "KSComponents/xml/NVXMLDocument.h"

#include "platform/base/Cai.h"
#include "platform/base/Exception.h"

#include <QBuffer>
#include <QSaveFile>
#include <array>

namespace {

// Walks the element tree depth-first with a stack of open elements and turns names, attribute
// values and texts into UTF-8 in FTampon, which Goleste passes to the device when room runs short.
// Document drives it: Eticheta writes a start tag with its text, while Text copies plain
// characters itself and hands the others to Referinta or Peste127. The last bytes leave only at
// the end of Document, so an exception on the way can leave a partial document on the device.
class TScriitorXML {
public:
    explicit TScriitorXML(QIODevice& dispozitiv) : FDispozitiv(dispozitiv) {}

    void Document(const TNVXMLNode& radacina, bool asezat) {
        Bytes("<?xml version=\"1.0\" encoding=\"utf-8\"?>");
        struct TDeschis {
            const TNVXMLNode* Nod;
            int Urmatorul;
            bool Asezat; // its children stand on lines of their own
        };
        std::vector<TDeschis> deschise;
        // Only an element with something to close goes on the stack. Eticheta has already ended an
        // empty one with "/>" by the same test, so the two tests must stay alike. An element with
        // text gets no line breaks inside, since they would become part of its content.
        const auto incepe = [&](const TNVXMLNode& nod, bool peLinie) {
            if (peLinie) RandNou(deschise.size());
            Eticheta(nod);
            if (nod.HasChildNodes() || !nod.Text().isEmpty())
                deschise.push_back({&nod, 0, peLinie && nod.Text().isEmpty()});
        };
        incepe(radacina, asezat);
        while (!deschise.empty()) {
            TDeschis& d = deschise.back();
            if (d.Urmatorul < d.Nod->NodesCount()) {
                // Opening the child can grow the vector and leave d dangling, so its fields are
                // read before the call and d is not touched after it.
                incepe(*d.Nod->GetNode(d.Urmatorul++), d.Asezat);
                continue;
            }
            const TDeschis inchis = d;
            deschise.pop_back();
            // After the pop the size is the depth of the closed element: a child of the root
            // closes at 1, the root at 0, each under its own start tag.
            if (inchis.Asezat) RandNou(deschise.size());
            Bytes("</");
            Text<txNume>(inchis.Nod->Name());
            Bytes(">");
        }
        if (asezat) Bytes("\r\n");
        Goleste();
    }

private:
    enum TFel { txNume, txAtribut, txContinut };
    static constexpr int Rezerva = 8; // what one character can become at most: "&quot;"

    void Eticheta(const TNVXMLNode& nod) {
        Bytes("<");
        Text<txNume>(nod.Name());
        for (int i = 0; i < nod.AttributesCount(); ++i) {
            Bytes(" ");
            Text<txNume>(nod.AttributeName(i));
            Bytes("=\"");
            Text<txAtribut>(nod.AttributeValue(i));
            Bytes("\"");
        }
        const bool gol = !nod.HasChildNodes() && nod.Text().isEmpty();
        Bytes(gol ? "/>" : ">");
        Text<txContinut>(nod.Text());
    }

    void RandNou(std::size_t nivel) {
        Bytes("\r\n");
        for (std::size_t i = 0; i < nivel; ++i) Bytes("  ");
    }

    // The characters below 128 that cannot stand as they are.
    template <TFel Fel>
    static constexpr std::array<bool, 128> Speciale = [] {
        std::array<bool, 128> s{};
        if (Fel == txNume) return s;
        // A parser turns a bare tab or line break in an attribute into a blank, and a bare
        // carriage return in a text into a line feed; hence references such as "&#9;" and "&#13;".
        for (int c = 0; c < ' '; ++c) s[c] = Fel == txAtribut || (c != '\t' && c != '\n');
        s['&'] = s['<'] = s['>'] = true;
        s['"'] = Fel == txAtribut;
        return s;
    }();

    template <TFel Fel>
    void Text(QStringView text) {
        const char16_t* p = text.utf16();
        const char16_t* const capat = p + text.size();
        while (p < capat) {
            // With FLoc at 32760 exactly Rezerva bytes are free and the run below may take one
            // character; at 32761 the buffer is emptied first.
            if (FLoc + Rezerva > FTampon.size()) Goleste();
            // As many plain characters as leave room for one that is not.
            const char16_t* const pana = p + std::min<std::size_t>(capat - p, FTampon.size() - Rezerva - FLoc + 1);
            while (p < pana && *p < 128 && !Speciale<Fel>[*p]) FTampon[FLoc++] = char(*p++);
            if (p == pana) continue;
            if (*p < 128)
                Referinta<Fel>(char(*p++));
            else
                Peste127<Fel>(p, capat);
        }
    }

    template <TFel Fel>
    void Referinta(char c) {
        switch (c) {
        case '&': return Bytes("&amp;");
        case '<': return Bytes("&lt;");
        case '>': return Bytes("&gt;");
        case '"': return Bytes("&quot;");
        }
        // Outside endpoints refuse a whole document for one control character in a text.
        if (Fel == txContinut && c != '\r') return;
        Bytes("&#");
        if (c >= 10) Byte('0' + c / 10);
        Byte('0' + c % 10);
        Byte(';');
    }

    // Moves p on by one unit, or by two for a full pair. U+20AC, for example, becomes the three
    // bytes E2 82 AC.
    template <TFel Fel>
    void Peste127(const char16_t*& p, const char16_t* capat) {
        char32_t cod = *p++;
        if (QChar::isSurrogate(cod)) {
            if (QChar::isHighSurrogate(cod) && p < capat && QChar::isLowSurrogate(*p))
                cod = QChar::surrogateToUcs4(char16_t(cod), *p++);
            else
                cod = QChar::ReplacementCharacter; // half a pair has no place in UTF-8
        }
        if (Fel == txContinut && (cod == 0xFFFE || cod == 0xFFFF)) return;
        if (cod < 0x800) {
            Byte(0xC0 | cod >> 6);
        } else {
            if (cod < 0x10000) {
                Byte(0xE0 | cod >> 12);
            } else {
                Byte(0xF0 | cod >> 18);
                Byte(0x80 | (cod >> 12 & 63));
            }
            Byte(0x80 | (cod >> 6 & 63));
        }
        Byte(0x80 | (cod & 63));
    }

    // Does not check for room: Text has kept Rezerva bytes free.
    void Byte(char32_t b) { FTampon[FLoc++] = char(b); }

    void Bytes(std::string_view bytes) {
        if (FLoc + bytes.size() > FTampon.size()) Goleste();
        std::copy(bytes.begin(), bytes.end(), FTampon.begin() + FLoc);
        FLoc += bytes.size();
    }

    void Goleste() {
        if (FDispozitiv.write(FTampon.data(), qint64(FLoc)) != qint64(FLoc))
            throw Exception(u"XML: "_s + FDispozitiv.errorString());
        FLoc = 0;
    }

    QIODevice& FDispozitiv;
    std::array<char, 32768> FTampon;
    std::size_t FLoc = 0;
};

} // namespace

// Without a root nothing is written, not even the declaration.
void TNVXMLDocument::SaveToStream(QIODevice& stream, bool AUserFriedly) const {
    if (FRadacina) TScriitorXML(stream).Document(*FRadacina, AUserFriedly);
}

void TNVXMLDocument::SaveToFile(const QString& fileName, bool AUserFriedly) const {
    // The data goes to a temporary file that replaces the old one at commit; if writing throws,
    // the old file stays as it was.
    QSaveFile fisier(CalePeDisc(fileName));
    if (!fisier.open(QIODevice::WriteOnly)) throw Exception(fileName + u": "_s + fisier.errorString());
    SaveToStream(fisier, AUserFriedly);
    if (!fisier.commit()) throw Exception(fileName + u": "_s + fisier.errorString());
}

QString TNVXMLDocument::SaveToString(bool AUserFriedly) const {
    QBuffer memorie;
    memorie.open(QIODevice::WriteOnly);
    SaveToStream(memorie, AUserFriedly);
    return QString::fromUtf8(memorie.data());
}
