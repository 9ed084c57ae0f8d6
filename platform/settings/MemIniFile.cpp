// Reads and writes INI files: ANSI, or what their byte-order mark says.
#include "platform/settings/MemIniFile.h"

#include "platform/base/Cai.h"
#include "platform/base/Exception.h"
#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"

#include <QFile>
#include <QSaveFile>
#include <QSet>
#include <QStringDecoder>
#include <QStringEncoder>

namespace {

constexpr qint64 MarimeMaxima = 16 << 20; // whatever is larger is no INI file

const QByteArray MarcajUTF8("\xEF\xBB\xBF");
const QByteArray MarcajUTF16LE("\xFF\xFE");
const QByteArray MarcajUTF16BE("\xFE\xFF");

// A value is one line: its line breaks stand in the file as their pictures.
constexpr QChar SemnCR(0x240D), SemnLF(0x240A);

// Each break becomes one character and back, so "a\r\nb" stays a single line of four characters.
QString InFisier(QString text) { return text.replace(u'\r', SemnCR).replace(u'\n', SemnLF); }
QString DinFisier(QString text) { return text.replace(SemnCR, u'\r').replace(SemnLF, u'\n'); }

// A name or value as it is read back after it was written.
QString Curat(const QString& text) { return DinFisier(TrimText(InFisier(text)).toString()); }

// The length is tested first because front() and back() need a view that is not empty. "[]" passes
// and opens a section with an empty name.
bool EsteAntet(QStringView linie) { return linie.size() >= 2 && linie.front() == u'[' && linie.back() == u']'; }
bool EsteComentariu(QStringView linie) { return linie.startsWith(u';'); }

} // namespace

// The first of several equal keys wins: after the header, "A=1" and "a=2" give the one entry "a"
// with place 1. It must run again whenever lines are removed, since the places shift.
void TMemIniFile::TSectiune::Indexeaza() {
    Locuri.clear();
    for (int i = 0; i < int(Linii.size()); ++i) {
        if (Linii[i].Cheie.isEmpty()) continue;
        const QString cheie = Linii[i].Cheie.toCaseFolded();
        if (!Locuri.contains(cheie)) Locuri.insert(cheie, i);
    }
}

TMemIniFile::TMemIniFile(const QString& fileName) : FFisier(fileName) {
    QFile fisier(CalePeDisc(fileName));
    QByteArray bytes;
    if (fisier.exists()) {
        if (!fisier.open(QIODevice::ReadOnly)) throw Exception(fileName + u": "_s + fisier.errorString());
        // Checked before reading, so that a huge file is never loaded into memory.
        if (fisier.size() > MarimeMaxima)
            throw Exception(fileName + u": too large for an INI file (%1 bytes)"_s.arg(fisier.size()));
        bytes = fisier.readAll();
        // readAll returns what it got even when it fails. Without this check a later UpdateFile
        // could replace the file with a part of it.
        if (fisier.error() != QFileDevice::NoError) throw Exception(fileName + u": "_s + fisier.errorString());
    }

    if (bytes.startsWith(MarcajUTF8)) {
        FCodare = cdUTF8;
        Citeste(QString::fromUtf8(QByteArrayView(bytes).sliced(MarcajUTF8.size())));
    } else if (bytes.startsWith(MarcajUTF16LE) || bytes.startsWith(MarcajUTF16BE)) {
        FCodare = bytes.startsWith(MarcajUTF16LE) ? cdUTF16LE : cdUTF16BE;
        QStringDecoder decodor(FCodare == cdUTF16LE ? QStringConverter::Utf16LE : QStringConverter::Utf16BE);
        Citeste(decodor.decode(QByteArrayView(bytes).sliced(2)));
    } else {
        // A missing or empty file comes here too, so that Citeste still makes the nameless first
        // section.
        Citeste(ANSIInText(bytes));
    }
}

void TMemIniFile::Citeste(const QString& text) {
    // This section exists even for an empty text: the other methods start at begin() + 1 and rely
    // on it. Values before the first header are kept in the file but not found by look-ups.
    FSectiuni.emplace_back();
    for (qsizetype loc = 0; loc < text.size();) {
        qsizetype capat = loc;
        while (capat < text.size() && text[capat] != u'\r' && text[capat] != u'\n') ++capat;

        // Text keeps the line untouched, with its outer spaces. The trimmed view points into it,
        // so the name and the value are copied out before the line is moved away.
        TLinie linie{text.mid(loc, capat - loc), {}, {}};
        const QStringView continut = TrimText(linie.Text);
        if (EsteAntet(continut)) {
            FSectiuni.emplace_back();
            FSectiuni.back().Nume = DinFisier(TrimText(continut.sliced(1, continut.size() - 2)).toString());
        } else if (const qsizetype egal = continut.indexOf(u'='); egal > 0 && !EsteComentariu(continut)) {
            // The first "=" divides: "a=b=c" has the key "a" and the value "b=c". A line that
            // opens with "=" gets no key and is only kept as text.
            linie.Cheie = DinFisier(TrimText(continut.first(egal)).toString());
            linie.Valoare = DinFisier(TrimText(continut.sliced(egal + 1)).toString());
        }
        FSectiuni.back().Linii.push_back(std::move(linie));

        // "\r\n" is one break, and so is a lone "\r" or "\n". A break at the very end adds no
        // empty line; without one, loc steps past the end and the loop stops.
        loc = capat + (text.mid(capat, 2) == u"\r\n" ? 2 : 1);
    }
    for (TSectiune& s : FSectiuni) s.Indexeaza();
}

// Names are first brought to the form that reading gives them, then compared without case. Of
// several sections with the same name, the first that has the key answers. The pointer leads into
// a vector and holds only until lines or sections are added or removed.
const TMemIniFile::TLinie* TMemIniFile::Cauta(const QString& section, const QString& key) const {
    const QString cheie = Curat(key).toCaseFolded(), nume = Curat(section);
    for (auto s = FSectiuni.begin() + 1; s != FSectiuni.end(); ++s) {
        if (s->Nume.compare(nume, Qt::CaseInsensitive) != 0) continue;
        if (const auto loc = s->Locuri.constFind(cheie); loc != s->Locuri.constEnd()) return &s->Linii[*loc];
    }
    return nullptr;
}

QString TMemIniFile::ReadString(const QString& section, const QString& key, const QString& def) const {
    const TLinie* linie = Cauta(section, key);
    return linie ? linie->Valoare : def;
}

int TMemIniFile::ReadInteger(const QString& section, const QString& key, int def) const {
    // A missing key is read as an empty text and so takes the same way as a text that is no
    // integer.
    return TextInIntreg(ReadString(section, key, {})).value_or(def);
}

bool TMemIniFile::ReadBool(const QString& section, const QString& key, bool def) const {
    return ReadInteger(section, key, def) != 0;
}

void TMemIniFile::WriteString(const QString& section, const QString& key, const QString& value) {
    // The cleaned key is what gets tested, so spaces before a ";" do not hide it.
    const QString cheie = Curat(key);
    if (cheie.isEmpty() || cheie.contains(u'=') || cheie.startsWith(u';') || cheie.startsWith(u'['))
        throw Exception(FFisier + u": \"%1\" cannot be the name of a value"_s.arg(key));

    // Text, key and value are built together from cleaned forms, so a read before saving gives the
    // same as one after reloading.
    const auto linie = [valoare = Curat(value)](const QString& cheie) {
        return TLinie{InFisier(cheie) + u'=' + InFisier(valoare), cheie, valoare};
    };
    if (const TLinie* existenta = Cauta(section, cheie)) {
        // An equal value leaves FModificat alone, and UpdateFile then has nothing to write.
        if (existenta->Valoare == Curat(value)) return;
        // The key keeps the spelling of the file: writing "PORT" over "Port=1" gives "Port=2". Its
        // place stays too, so the index needs no change.
        const_cast<TLinie&>(*existenta) = linie(existenta->Cheie);
        FModificat = true;
        return;
    }

    const QString nume = Curat(section);
    auto s = std::find_if(FSectiuni.begin() + 1, FSectiuni.end(),
                          [&](const TSectiune& s) { return s.Nume.compare(nume, Qt::CaseInsensitive) == 0; });
    if (s == FSectiuni.end()) {
        auto& inainte = FSectiuni.back().Linii;
        // Sets a new section apart with one blank line, unless one is there already or nothing
        // stands before it, as in a new file.
        if (!inainte.empty() && !TrimText(inainte.back().Text).isEmpty()) inainte.emplace_back();
        FSectiuni.emplace_back();
        // Adding a section may move all of them in memory: "inainte" and older iterators are no
        // longer valid here.
        s = FSectiuni.end() - 1;
        s->Nume = nume;
        s->Linii.push_back({u'[' + InFisier(nume) + u']', {}, {}});
    }
    // The blank lines before the next section stay where they are.
    auto loc = s->Linii.end();
    while (TrimText(loc[-1].Text).isEmpty()) --loc;
    // The search backwards stops at the header at the latest. With a header, one key and a blank
    // line the new key gets place 2 and the blank line moves to 3. Only lines without a key move,
    // so the other places stay right. The place is computed first because the insertion
    // invalidates loc.
    s->Locuri.insert(cheie.toCaseFolded(), int(loc - s->Linii.begin()));
    s->Linii.insert(loc, linie(cheie));
    FModificat = true;
}

void TMemIniFile::WriteInteger(const QString& section, const QString& key, int value) {
    WriteString(section, key, QString::number(value));
}

void TMemIniFile::WriteBool(const QString& section, const QString& key, bool value) {
    WriteString(section, key, value ? u"1"_s : u"0"_s);
}

bool TMemIniFile::ValueExists(const QString& section, const QString& key) const { return Cauta(section, key); }

QStringList TMemIniFile::ReadSections() const {
    QStringList nume;
    QSet<QString> vazute;
    for (auto s = FSectiuni.begin() + 1; s != FSectiuni.end(); ++s) {
        const QString faraCaz = s->Nume.toCaseFolded();
        if (vazute.contains(faraCaz)) continue;
        // A section named again in another case is left out; the first spelling is the one
        // returned.
        vazute.insert(faraCaz);
        nume.append(s->Nume);
    }
    return nume;
}

QStringList TMemIniFile::ReadSection(const QString& section) const {
    QStringList chei;
    QSet<QString> vazute;
    const QString nume = Curat(section);
    for (auto s = FSectiuni.begin() + 1; s != FSectiuni.end(); ++s) {
        if (s->Nume.compare(nume, Qt::CaseInsensitive) != 0) continue;
        for (const TLinie& linie : s->Linii) {
            const QString faraCaz = linie.Cheie.toCaseFolded();
            // Headers, comments and blank lines have an empty key and drop out here.
            if (faraCaz.isEmpty() || vazute.contains(faraCaz)) continue;
            vazute.insert(faraCaz);
            chei.append(linie.Cheie);
        }
    }
    return chei;
}

void TMemIniFile::DeleteKey(const QString& section, const QString& key) {
    const QString cheie = Curat(key), nume = Curat(section);
    for (auto s = FSectiuni.begin() + 1; s != FSectiuni.end(); ++s) {
        if (s->Nume.compare(nume, Qt::CaseInsensitive) != 0 || !s->Locuri.contains(cheie.toCaseFolded())) continue;
        // Removes every line with this key, in each section of the name; otherwise a later
        // duplicate would come to light as the value.
        std::erase_if(s->Linii, [&](const TLinie& l) { return l.Cheie.compare(cheie, Qt::CaseInsensitive) == 0; });
        s->Indexeaza();
        FModificat = true;
    }
}

void TMemIniFile::EraseSection(const QString& section) {
    // The search starts after the nameless section, so that one remains even when the given name
    // is empty. The comments inside an erased section go with it.
    const auto ramase =
        std::remove_if(FSectiuni.begin() + 1, FSectiuni.end(), [nume = Curat(section)](const TSectiune& s) {
            return s.Nume.compare(nume, Qt::CaseInsensitive) == 0;
        });
    if (ramase == FSectiuni.end()) return;
    FSectiuni.erase(ramase, FSectiuni.end());
    FModificat = true;
}

// Each line is written from its Text and ends with "\r\n", whatever ended it when it was read.
QByteArray TMemIniFile::Bytes(TCodare codare) const {
    QString text;
    for (const TSectiune& s : FSectiuni)
        for (const TLinie& linie : s.Linii) text += linie.Text + u"\r\n"_s;

    switch (codare) {
    case cdUTF8: return MarcajUTF8 + text.toUtf8();
    // The encoder adds no mark unless told to, so it is put in front here.
    case cdUTF16LE: return MarcajUTF16LE + QByteArray(QStringEncoder(QStringConverter::Utf16LE).encode(text));
    case cdUTF16BE: return MarcajUTF16BE + QByteArray(QStringEncoder(QStringConverter::Utf16BE).encode(text));
    case cdANSI: break;
    }
    // Converting there and back shows whether ANSI can hold every character. If not, the file is
    // written as UTF-8 with its mark.
    const QByteArray ansi = TextInANSI(text);
    return ANSIInText(ansi) == text ? ansi : Bytes(cdUTF8);
}

void TMemIniFile::UpdateFile() {
    if (!FModificat) return;
    const QByteArray bytes = Bytes(FCodare);
    QSaveFile fisier(CalePeDisc(FFisier));
    if (!fisier.open(QIODevice::WriteOnly) || fisier.write(bytes) != bytes.size() || !fisier.commit())
        throw Exception(FFisier + u": "_s + fisier.errorString());
    // Once the text had to become UTF-8, the file stays so at later saves.
    if (bytes.startsWith(MarcajUTF8)) FCodare = cdUTF8;
    // Reached only after a successful commit: after a failure the changes still count as unsaved
    // and can be written by another call.
    FModificat = false;
}
