// Reads XML in one pass over the bytes (or over the characters of a text), without recursion and without a second copy
// of the whole: names and values are the only texts that it makes.
#include "KSComponents/xml/NVXMLDocument.h"

#include "KSComponents/xml/NumeXML.h"
#include "platform/base/Cai.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"

#include <QBuffer>
#include <QFile>
#include <QStringDecoder>
#include <QVarLengthArray>
#include <array>
#include <cstring>

namespace {

// What outside input may ask for. The largest order files hold tens of megabytes and some hundred thousand elements and
// attributes; a few bytes of text can cost a hundred of memory.
constexpr qint64 MarimeMaxima = qint64(1) << 30;
// Counts the elements open at the same time; one that closes itself with "/>" is not held against
// it.
constexpr int AdancimeMaxima = 1000;
constexpr int PieseMaxime = 10'000'000;

// Thrown by the reader and caught in Citeste, which turns the place into line and column. The
// untyped pointer lets one type serve both kinds of input.
struct TGreseala {
    QString Mesaj;
    const void* Loc;
};

// The characters serve as indices, so they must be below 128; whoever asks the table checks the
// same bound first.
constexpr std::array<bool, 128> Tabel(std::string_view caractere) {
    std::array<bool, 128> tabel{};
    for (char c : caractere) tabel[c] = true;
    return tabel;
}
constexpr auto Blancuri = Tabel(" \t\r\n");
// A name is whatever stands before one of these, so it may begin with a digit.
constexpr auto CapetDeNume = Tabel(" \t\r\n=/<>\"'");

// The differences between the two kinds of input: UTF-8 bytes and UTF-16 units.
inline unsigned Cod(char c) { return static_cast<unsigned char>(c); }
inline unsigned Cod(char16_t c) { return c; }

// Answers the end when the character is not there, so callers compare with the end and need no
// null test. An empty range does not reach memchr, which must not get a null pointer.
inline const char* Gaseste(const char* de, const char* la, char c) {
    const void* loc = de == la ? nullptr : std::memchr(de, c, la - de);
    return loc ? static_cast<const char*>(loc) : la;
}
inline const char16_t* Gaseste(const char16_t* de, const char16_t* la, char c) {
    const qsizetype loc = QStringView(de, la).indexOf(QLatin1Char(c));
    return loc < 0 ? la : de + loc;
}

// Writes the characters to a place with room for one unit per unit read; answers the place after them.
inline QChar* Copiaza(const char* de, const char* la, QChar* scris) {
    using Flag = QStringConverter::Flag;
    // Stateless, because pieces are decoded on their own and nothing may carry over to the next.
    // Without the second flag a U+FEFF at the start of a piece would be dropped.
    QStringDecoder decodor(QStringConverter::Utf8, Flag::Stateless | Flag::ConvertInitialBom);
    return decodor.appendToBuffer(scris, QByteArrayView(de, la));
}
inline QChar* Copiaza(const char16_t* de, const char16_t* la, QChar* scris) {
    return reinterpret_cast<QChar*>(std::copy(de, la, reinterpret_cast<char16_t*>(scris)));
}

template <class TCaracter>
QString InText(const TCaracter* de, const TCaracter* la) {
    if (de == la) return {};
    // One unit per unit read is enough: in UTF-8 two bytes make one UTF-16 unit and four bytes
    // two. The surplus is cut off below.
    QString text(la - de, Qt::Uninitialized);
    text.truncate(Copiaza(de, la, text.data()) - text.constData());
    return text;
}

// Lets a column count characters, not units: of the bytes C3 A9 only the first starts a character,
// and a surrogate pair counts once.
template <class TCaracter>
bool InceputDeCaracter(TCaracter c) {
    if constexpr (sizeof c == 1)
        return (c & 0xC0) != 0x80;
    else
        return !QChar::isLowSurrogate(c);
}

const QString PreaMare = u"larger than %1 MB"_s.arg(MarimeMaxima >> 20);

// Keeps a name from the input from filling the error message.
QString Scurt(const QString& nume) { return nume.size() <= 40 ? nume : nume.left(40) + u'…'; }

} // namespace

// Builds the element tree from a range of characters that must stay in place meanwhile. FLoc is
// the one reading position: the reading methods start there and leave it behind what they took.
// Document deals with what surrounds the document element, Element with all inside it, keeping a
// list of open elements instead of calling itself. Errors leave as TGreseala. One object reads one
// document, since the piece counter and the last name are not reset.
template <class TCaracter>
class TCititorXML {
public:
    TCititorXML(const TCaracter* inceput, const TCaracter* capat, TNumeXMLuri& numele)
        : FInceput(inceput), FCapat(capat), FLoc(inceput), FNumele(numele) {}

    std::unique_ptr<TNVXMLNode> Document() {
        std::unique_ptr<TNVXMLNode> radacina;
        for (;;) {
            while (FLoc < FCapat && (EsteBlanc(*FLoc) || *FLoc == 0)) ++FLoc;
            if (FLoc == FCapat) break;
            if (*FLoc != '<') Greseala(u"text outside the document element"_s);
            // Comes before the test for a second element, so comments and instructions may follow
            // the document element.
            if (SareMarcaj(true)) continue;
            if (Urmeaza("</")) Greseala(u"a closing tag without an open element"_s);
            if (radacina) Greseala(u"a second document element"_s);
            radacina = Element();
        }
        // Reached for empty input as well, and for input with nothing but comments or
        // instructions.
        if (!radacina) Greseala(u"there is no element"_s);
        return radacina;
    }

    // "(line 3, column 14)", counted from 1, in characters.
    QString Locul(const void* loc) const {
        // Walks from the start of the input, which costs nothing until there is an error; the
        // reader itself keeps no line count.
        qsizetype linie = 1, coloana = 1;
        for (const TCaracter* p = FInceput; p < loc; ++p) {
            // "\r\n" is one line break: its "\r" merely moves the column, and the "\n" then starts
            // the line.
            if (*p == '\n' || (*p == '\r' && (p + 1 == FCapat || p[1] != '\n'))) {
                ++linie;
                coloana = 1;
            } else if (InceputDeCaracter(*p)) {
                ++coloana;
            }
        }
        return u" (line %1, column %2)"_s.arg(linie).arg(coloana);
    }

private:
    // Nod stays valid while the owning pointer moves into the parent's list, as the element itself
    // does not move. The spelling is a range of the input, for comparing the closing tag and for
    // placing errors.
    struct TDeschis {
        TNVXMLNode* Nod;
        const TCaracter *Nume, *CapatNume; // as the tag spells it
    };

    [[noreturn]] void Greseala(const QString& mesaj, const TCaracter* loc = nullptr) const {
        throw TGreseala{mesaj, loc ? loc : FLoc};
    }

    static bool EsteBlanc(TCaracter c) { return Cod(c) < 128 && Blancuri[Cod(c)]; }
    void SareBlancuri() {
        while (FLoc < FCapat && EsteBlanc(*FLoc)) ++FLoc;
    }

    bool Urmeaza(std::string_view text) const {
        // The length is tested first, so that the comparison never reads behind the end.
        return FCapat - FLoc >= std::ptrdiff_t(text.size()) && std::equal(text.begin(), text.end(), FLoc);
    }

    // Moves behind the next such text; answers its place.
    const TCaracter* SareDupa(std::string_view text, const QString& lipsa) {
        const TCaracter* inceput = FLoc;
        // Jumps to the next first character and compares from there, one further after a miss: in
        // "]]]>" the match for "]]>" starts at the second "]".
        while ((FLoc = Gaseste(FLoc, FCapat, text[0])) < FCapat) {
            if (Urmeaza(text)) {
                FLoc += text.size();
                return FLoc - text.size();
            }
            ++FLoc;
        }
        // FLoc is at the end of the input by now, so the error points to where the search began.
        Greseala(lipsa, inceput);
    }

    // Skips a comment, a processing instruction, the declaration and, outside the document element, a DOCTYPE.
    bool SareMarcaj(bool inAfara) {
        if (Urmeaza("<!--")) {
            // Stepping over the opening first keeps its dashes from serving as the end: "<!-->"
            // does not close itself.
            FLoc += 4;
            SareDupa("-->", u"a comment without end"_s);
        } else if (Urmeaza("<?")) {
            FLoc += 2;
            SareDupa("?>", u"a processing instruction without end"_s);
        } else if (inAfara && Urmeaza("<!")) {
            SareDocType();
        } else {
            // Nothing was skipped. Inside an element a remaining "<!" then goes to Eticheta, which
            // refuses it.
            return false;
        }
        return true;
    }

    void SareDocType() {
        const TCaracter* inceput = FLoc;
        // A ">" between "[" and "]" does not end the DOCTYPE: "<!DOCTYPE a [<!ELEMENT a ANY>]>"
        // ends at its last character.
        int paranteze = 0;
        for (FLoc += 2; FLoc < FCapat; ++FLoc) {
            if (*FLoc == '"' || *FLoc == '\'') {
                // Stops on the closing quote, which the loop's own step then passes; brackets and
                // ">" inside quotes are not seen.
                FLoc = Gaseste(FLoc + 1, FCapat, char(*FLoc));
                if (FLoc == FCapat) break;
            } else if (Urmeaza("<!--")) {
                FLoc += 4;
                SareDupa("-->", u"a comment without end"_s);
                // SareDupa stops behind the comment, and the loop's step would otherwise skip a
                // character.
                --FLoc;
            } else if (*FLoc == '[') {
                ++paranteze;
            } else if (*FLoc == ']') {
                --paranteze;
            } else if (*FLoc == '>' && paranteze <= 0) {
                ++FLoc;
                return;
            }
        }
        Greseala(u"a DOCTYPE without end"_s, inceput);
    }

    // The element at the current place with all below it.
    std::unique_ptr<TNVXMLNode> Element() {
        std::unique_ptr<TNVXMLNode> radacina;
        std::vector<TDeschis> deschise;
        do {
            if (deschise.empty()) {
                radacina = Eticheta(deschise);
                // Goes to the loop's condition: a document element closed by "/>" left nothing
                // open, and reading ends.
                continue;
            }
            const TDeschis& curent = deschise.back();
            const TCaracter* text = FLoc;
            FLoc = Gaseste(FLoc, FCapat, '<');
            // Pieces between children join into one text: in "<p>a<b/>c</p>" the text of p is
            // "ac".
            if (FLoc > text) AdaugaText(*curent.Nod, Valoare(text, FLoc));
            if (FLoc == FCapat)
                Greseala(u"the element <%1> is not closed"_s.arg(Scurt(curent.Nod->Name())), curent.Nume);

            if (Urmeaza("</")) {
                const qsizetype lungime = curent.CapatNume - curent.Nume;
                FLoc += 2;
                // The first test also makes FLoc[lungime] readable. A blank or ">" must follow the
                // name, so "</ab>" does not close "<a>".
                if (FCapat - FLoc <= lungime || !std::equal(curent.Nume, curent.CapatNume, FLoc) ||
                    !(FLoc[lungime] == '>' || EsteBlanc(FLoc[lungime])))
                    Greseala(u"the closing tag does not fit <%1>"_s.arg(Scurt(curent.Nod->Name())));
                FLoc += lungime;
                SareBlancuri();
                if (FLoc == FCapat || *FLoc != '>') Greseala(u"\">\" is missing"_s);
                ++FLoc;
                // Drops indentation between children. It waits for the closing tag, because a
                // later piece may still bring other characters, and then the blanks stay too.
                if (DoarBlancuri(curent.Nod->Text())) curent.Nod->SetText({});
                deschise.pop_back();
            } else if (Urmeaza("<![CDATA[")) {
                FLoc += 9;
                const TCaracter* inceput = FLoc;
                const TCaracter* capat = SareDupa("]]>", u"a CDATA section without end"_s);
                // Taken without resolving references: "&amp;" in a CDATA section remains five
                // characters.
                AdaugaText(*curent.Nod, InText(inceput, capat));
            } else if (!SareMarcaj(false)) {
                // Eticheta may add to the open elements and so move them, which would leave curent
                // dangling; the plain pointer stays good.
                TNVXMLNode* parinte = curent.Nod;
                parinte->FCopii.push_back(Eticheta(deschise));
            }
        } while (!deschise.empty());
        return radacina;
    }

    // Reads "<name attributes>" or "<name attributes/>"; the first joins the open elements.
    std::unique_ptr<TNVXMLNode> Eticheta(std::vector<TDeschis>& deschise) {
        const TCaracter* nume = ++FLoc;
        // Comments and CDATA sections were handled before, so this is some other "<!".
        if (Urmeaza("!")) Greseala(u"markup that is no element"_s);
        auto nod = std::make_unique<TNVXMLNode>(Nume("an element without name"), &FNumele);
        const TCaracter* capatNume = FLoc;
        NumaraPiesa();
        for (;;) {
            // Blanks between attributes are skipped but not demanded.
            SareBlancuri();
            if (FLoc == FCapat) Greseala(u"the tag <%1> has no end"_s.arg(Scurt(nod->Name())), nume);
            if (*FLoc == '>' || *FLoc == '/') break;
            Atribut(*nod);
        }
        // The texts are moved into a list of the element's own; FAtribute keeps its room for the
        // next tag.
        nod->FAtribute.assign(std::make_move_iterator(FAtribute.begin()), std::make_move_iterator(FAtribute.end()));
        FAtribute.clear();
        if (*FLoc == '>') {
            // Tested before adding, so 1000 open elements pass and the next one is refused.
            if (int(deschise.size()) == AdancimeMaxima)
                Greseala(u"elements nested more than %1 deep"_s.arg(AdancimeMaxima), nume);
            deschise.push_back({nod.get(), nume, capatNume});
            ++FLoc;
        } else {
            if (!Urmeaza("/>")) Greseala(u"\">\" is missing after \"/\""_s);
            FLoc += 2;
        }
        return nod;
    }

    // Finds a repeated attribute without searching: the name's record remembers the element that
    // last used it and the place there. This holds because no element is freed while reading goes
    // on, so an address stands for one element.
    void Atribut(const TNVXMLNode& nod) {
        const TCaracter* inceput = FLoc;
        TNumeXML* nume = Nume("an attribute without name");
        SareBlancuri();
        if (FLoc == FCapat || *FLoc != '=')
            Greseala(u"the attribute \"%1\" has no value"_s.arg(Scurt(nume->Text)), inceput);
        ++FLoc;
        SareBlancuri();
        if (FLoc == FCapat || (*FLoc != '"' && *FLoc != '\''))
            Greseala(u"the value of \"%1\" has no quote"_s.arg(Scurt(nume->Text)));
        const TCaracter* valoare = FLoc + 1;
        // The value ends at the same kind of quote that opened it; the other kind, line breaks and
        // "<" belong to the value.
        FLoc = Gaseste(valoare, FCapat, char(*FLoc));
        if (FLoc == FCapat) Greseala(u"the value of \"%1\" has no closing quote"_s.arg(Scurt(nume->Text)), inceput);

        if (nume->Element == &nod) { // a second time: the last value counts
            // The attribute keeps its first place: x="1" y="3" x="2" gives x with "2", then y.
            FAtribute[nume->Loc].Valoare = ValoareScurta(valoare, FLoc);
        } else {
            NumaraPiesa();
            nume->Element = &nod;
            nume->Loc = int(FAtribute.size());
            FAtribute.push_back({nume, ValoareScurta(valoare, FLoc)});
        }
        ++FLoc;
    }

    // Reads a name. Elements of a kind have their attributes in the same order, so the one that followed the last name
    // before is tried first.
    TNumeXML* Nume(const char* lipsa) {
        // Repeated tags like <p a="1" b="2"/> link p to a, a to b and b back to p, so their names
        // are found by one comparison without the table.
        if (const TNumeXML* anterior = FNumeAnterior; anterior && anterior->Urmatorul) {
            const QString& asteptat = anterior->Urmatorul->Text;
            const qsizetype lungime = asteptat.size();
            // The name must also end there, otherwise an expected "id" would match the start of
            // "idx". Names with characters from 128 up do not match here and take the longer way.
            if (FCapat - FLoc > lungime && EsteCapatDeNume(FLoc[lungime]) &&
                std::equal(asteptat.begin(), asteptat.end(), FLoc,
                           [](QChar a, TCaracter b) { return a.unicode() == Cod(b) && a.unicode() < 128; })) {
                FLoc += lungime;
                return FNumeAnterior = anterior->Urmatorul;
            }
        }
        TNumeXML* nume = NumeNou(lipsa);
        // A wrong guess is replaced by what really followed.
        if (FNumeAnterior) FNumeAnterior->Urmatorul = nume;
        return FNumeAnterior = nume;
    }

    static bool EsteCapatDeNume(TCaracter c) { return Cod(c) < 128 && CapetDeNume[Cod(c)]; }

    TNumeXML* NumeNou(const char* lipsa) {
        const TCaracter* inceput = FLoc;
        // Collects the bits of all characters: it reaches 128 exactly when one of them is not
        // ASCII.
        unsigned toate = 0;
        for (; FLoc < FCapat && !EsteCapatDeNume(*FLoc); ++FLoc) toate |= Cod(*FLoc);
        if (FLoc == inceput) Greseala(QString::fromLatin1(lipsa));
        if constexpr (sizeof(TCaracter) == 1) {
            if (toate >= 128) return FNumele.Adauga(InText(inceput, FLoc));
            // An ASCII name is widened on the stack, up to 64 characters without allocating, since
            // the name may already be in the table.
            QVarLengthArray<char16_t, 64> nume(FLoc - inceput);
            std::copy(inceput, FLoc, nume.begin());
            return FNumele.Adauga(QStringView(nume.begin(), nume.end()));
        } else {
            return FNumele.Adauga(QStringView(inceput, FLoc));
        }
    }

    void NumaraPiesa() {
        if (++FPiese > PieseMaxime) Greseala(u"more than %1 elements and attributes"_s.arg(PieseMaxime));
    }

    static void AdaugaText(TNVXMLNode& nod, QString&& text) {
        // The usual single piece is taken over without copying.
        if (nod.FText.isEmpty())
            nod.FText = std::move(text);
        else
            nod.FText += text;
    }

    static bool DoarBlancuri(const QString& text) {
        return std::all_of(text.begin(), text.end(), [](QChar c) { return c < QChar(128) && Blancuri[c.unicode()]; });
    }

    // A value of at most seven characters is mostly a number or a flag that stands in the document thousands of times:
    // equal ones share their text.
    QString ValoareScurta(const TCaracter* de, const TCaracter* la) {
        // Seven characters of 8 bits leave the top byte of the key for the length.
        if (la - de > 7 || de == la) return Valoare(de, la);
        quint64 cheie = la - de;
        for (const TCaracter* p = de; p < la; ++p) {
            // References need resolving, and characters from 128 up do not fit the key's 8 bits.
            if (Cod(*p) >= 128 || *p == '&') return Valoare(de, la);
            // "12" gives 2, then 0x0231, then 0x023132. Equal keys therefore mean equal texts, and
            // no text needs comparing.
            cheie = cheie << 8 | Cod(*p);
        }
        // The shift leaves the top 10 bits of the product, 0 to 1023, which must agree with the
        // size of FValoriScurte.
        TValoareScurta& loc = FValoriScurte[cheie * 0x9E3779B97F4A7C15u >> 54];
        // Another value on the same place replaces the earlier one; attributes that already share
        // the old text keep it.
        if (loc.Cheie != cheie) loc = {cheie, InText(de, la)};
        return loc.Text;
    }

    // The text between two places with its references resolved.
    static QString Valoare(const TCaracter* de, const TCaracter* la) {
        const TCaracter* referinta = Gaseste(de, la, '&');
        if (referinta == la) return InText(de, la);

        QString text(la - de, Qt::Uninitialized); // no reference is shorter than what it stands for
        QChar* const inceput = text.data();
        QChar* scris = inceput;
        // Alternates plain stretches and references: "a&lt;b" copies "a", writes "<", copies "b"
        // and shrinks the room of 6 to 3.
        while (de < la) {
            scris = Copiaza(de, referinta, scris);
            if (referinta == la) break;
            de = Referinta(referinta, la, scris);
            referinta = Gaseste(de, la, '&');
        }
        text.truncate(scris - inceput);
        return text;
    }

    // Resolves the reference at the place, or takes its "&" as it stands; answers the place after it.
    static const TCaracter* Referinta(const TCaracter* de, const TCaracter* la, QChar*& scris) {
        struct TEntitate {
            std::string_view Text;
            char Caracter;
        };
        static constexpr TEntitate Entitati[] = {
            {"&amp;", '&'}, {"&lt;", '<'}, {"&gt;", '>'}, {"&quot;", '"'}, {"&apos;", '\''}};
        for (const TEntitate& e : Entitati) {
            if (la - de >= std::ptrdiff_t(e.Text.size()) && std::equal(e.Text.begin(), e.Text.end(), de)) {
                *scris++ = QLatin1Char(e.Caracter);
                // What was written is not read again: "&amp;lt;" gives the text "&lt;".
                return de + e.Text.size();
            }
        }

        // The shortest numeric reference, such as "&#9;", has four characters.
        if (la - de > 3 && de[1] == '#') {
            const bool hexa = de[2] == 'x' || de[2] == 'X';
            const TCaracter* p = de + (hexa ? 3 : 2);
            const TCaracter* cifre = p;
            char32_t cod = 0;
            // Stopping as soon as the number exceeds the last code point keeps cod from
            // overflowing, however many digits follow.
            for (; p < la && cod <= QChar::LastValidCodePoint; ++p) {
                // Setting the bit 0x20 makes "A" to "F" lower case, so one range covers both.
                const unsigned c = Cod(*p), litera = c | 0x20;
                if (c >= '0' && c <= '9')
                    cod = cod * (hexa ? 16 : 10) + (c - '0');
                else if (hexa && c < 128 && litera >= 'a' && litera <= 'f')
                    cod = cod * 16 + (litera - 'a' + 10);
                else
                    break;
            }
            // "&#x41;" gives 65, the letter "A". Without digits, without ";" or beyond the last
            // code point the "&" stays as text.
            if (p > cifre && p < la && *p == ';' && cod <= QChar::LastValidCodePoint) {
                // A code point above U+FFFF writes two units.
                for (char16_t unitate : QChar::fromUcs4(cod)) *scris++ = unitate;
                return p + 1;
            }
        }
        *scris++ = u'&';
        // Just the "&" is consumed; what follows is copied as ordinary text, so "A & B" comes
        // through unchanged.
        return de + 1;
    }

    const TCaracter* const FInceput;
    const TCaracter* const FCapat;
    const TCaracter* FLoc;
    TNumeXMLuri& FNumele;
    // Kept across tags, so the first name of a tag can be guessed from the last one of the tag
    // before.
    TNumeXML* FNumeAnterior = nullptr;
    std::vector<TNVXMLNode::TAtribut> FAtribute; // of the tag being read
    int FPiese = 0;

    // A fresh entry has the key 0, which no looked-up value has, as its length is at least 1.
    struct TValoareScurta {
        quint64 Cheie = 0; // length and characters
        QString Text;
    };
    std::array<TValoareScurta, 1024> FValoriScurte;
};

// The former content is gone before reading begins, even when reading then fails. The reader is
// created outside the try block, because Locul needs it afterwards.
template <class TCaracter>
bool TNVXMLDocument::Citeste(const TCaracter* inceput, const TCaracter* capat) {
    Clear();
    FNumele = std::make_unique<TNumeXMLuri>();
    TCititorXML<TCaracter> cititor(inceput, capat, *FNumele);
    QString eroare;
    try {
        FRadacina = cititor.Document();
        return true;
    } catch (const TGreseala& g) {
        eroare = g.Mesaj + cititor.Locul(g.Loc);
    } catch (const std::bad_alloc&) {
        eroare = u"not enough memory for the document"_s;
    }
    // The partly built elements were freed while the exception travelled, so the names they point
    // to can go now.
    return Refuza(eroare);
}

namespace {

// The encoding that the declaration names, in lower case; empty without one.
QByteArray CodareDeclarata(QByteArrayView text) {
    if (!text.startsWith("<?xml")) return {};
    // The declaration is sought in the first 1000 bytes alone, so a large document is not copied
    // for it.
    const QByteArray inceput = text.first(std::min<qsizetype>(text.size(), 1000)).toByteArray();
    const QByteArray declaratie =
        inceput.left(inceput.indexOf("?>")).simplified().replace(" =", "=").replace("= ", "=");
    // The sought text has 10 characters, so loc is the place of the opening quote; when it is
    // missing, -1 + 10 gives 9.
    const qsizetype loc = declaratie.indexOf(" encoding=") + 10;
    if (loc < 10 || loc >= declaratie.size()) return {};
    // Looks for the same quote that opened the name, single or double.
    return declaratie.mid(loc + 1, declaratie.indexOf(declaratie[loc], loc + 1) - loc - 1).toLower();
}

constexpr QStringView Latin2DeLaA0 = u"\u00A0Ą˘Ł¤ĽŚ§¨ŠŞŤŹ\u00ADŽŻ°ą˛ł´ľśˇ¸šşťź˝žż"
                                     u"ŔÁÂĂÄĹĆÇČÉĘËĚÍÎĎĐŃŇÓÔŐÖ×ŘŮÚŰÜÝŢßŕáâăäĺćçčéęëěíîďđńňóôőö÷řůúűüýţ˙";
// One entry for each byte from A0 to FF; the lookup in DinCodare relies on it.
static_assert(Latin2DeLaA0.size() == 96);

// Null for an unknown encoding.
QString DinCodare(const QByteArray& bytes, const QByteArray& codare) {
    if (codare == "iso-8859-1") return QString::fromLatin1(bytes);
    if (codare == "iso-8859-2") {
        // Bytes below A0 mean the same in both encodings, so only the others are replaced.
        QString text = QString::fromLatin1(bytes);
        for (QChar& c : text)
            if (c >= QChar(0xA0)) c = Latin2DeLaA0[c.unicode() - 0xA0];
        return text;
    }
    if (codare.startsWith("windows-125")) {
        try {
            // The number behind "windows-" is the code page: "windows-1250" gives 1250.
            return ANSIInText(bytes, codare.mid(8).toInt());
        } catch (const EConvertError&) { // a page that the system does not have
        }
    }
    return {};
}

} // namespace

bool TNVXMLDocument::Refuza(const QString& eroare) {
    Clear();
    // Must follow Clear, which empties the error text as well.
    FEroare = eroare;
    return false;
}

// A byte-order mark decides before any declaration; without both the bytes count as UTF-8. UTF-8
// is read directly, other encodings go through a QString first.
bool TNVXMLDocument::Incarca(const QByteArray& bytes) {
    const QByteArrayView text(bytes);
    if (text.startsWith("\xEF\xBB\xBF")) return Citeste(text.begin() + 3, text.end());
    if (text.startsWith("\xFF\xFE") || text.startsWith("\xFE\xFF")) {
        QStringDecoder decodor(text[0] == '\xFF' ? QStringConverter::Utf16LE : QStringConverter::Utf16BE);
        return LoadFromString(decodor.decode(text.sliced(2)));
    }
    const QByteArray codare = CodareDeclarata(text);
    // ASCII is a part of UTF-8 and needs no conversion.
    if (codare.isEmpty() || codare == "utf-8" || codare == "utf8" || codare == "us-ascii")
        return Citeste(text.begin(), text.end());
    const QString caractere = DinCodare(bytes, codare);
    if (!caractere.isNull()) return LoadFromString(caractere);
    return Refuza(u"unknown encoding \"%1\" (line 1, column 1)"_s.arg(Scurt(QString::fromLatin1(codare))));
}

bool TNVXMLDocument::LoadFromStream(QIODevice& stream) {
    if (!stream.isReadable()) throw Exception(u"XML: the stream is not open for reading"_s);
    if (auto* memorie = qobject_cast<QBuffer*>(&stream)) { // its bytes are read where they are
        // Shares the buffer's bytes and keeps them alive, since the array passed to Incarca merely
        // refers to them.
        const QByteArray bytes = memorie->data();
        // The position may lie behind the end; the length below must not become negative.
        const qint64 loc = std::min<qint64>(memorie->pos(), bytes.size());
        // Leaves the stream at its end, as reading it would.
        memorie->seek(bytes.size());
        return Incarca(QByteArray::fromRawData(bytes.constData() + loc, bytes.size() - loc));
    }
    // The size is asked before reading, so that an oversized file is refused without being loaded.
    return stream.size() > MarimeMaxima ? Refuza(PreaMare) : Incarca(stream.readAll());
}

bool TNVXMLDocument::LoadFromFile(const QString& fileName) {
    QFile fisier(CalePeDisc(fileName));
    if (!fisier.open(QIODevice::ReadOnly)) throw Exception(fileName + u": "_s + fisier.errorString());
    const bool citit = LoadFromStream(fisier);
    // readAll reports no failure of its own; a file read in part would otherwise pass for
    // malformed XML, or for a whole document.
    if (fisier.error() != QFileDevice::NoError) {
        Clear();
        throw Exception(fileName + u": "_s + fisier.errorString());
    }
    // Only the refusal gets the file name in front; after success the error text stays empty.
    if (!citit) FEroare = fileName + u": "_s + FEroare;
    return citit;
}

bool TNVXMLDocument::LoadFromString(const QString& text) {
    const QString pastrat = text; // it may be one of this document's own
    const QStringView caractere(pastrat);
    return Citeste(caractere.utf16(), caractere.utf16() + caractere.size());
}
