// Fonts looked up once, and text widths added up from remembered advances.
#include "KSComponents/drawing/KSGraphicsGlobal.h"

#include <QFont>
#include <QFontMetricsF>
#include <QHash>
#include <array>
#include <cmath>
#include <unordered_map>

// Turns a font request into a prepared QFont with its measures, and sizes texts by adding up
// remembered advances. Font, TextSize and Ascent all go through Pregateste, which reduces the
// request to a key of name, pixel size and style, tries the entry used last, then the map, and
// builds a new entry when both fail. Entries stay until the object goes. Latime fills in advances
// as texts need them, so even measuring changes shared state.
struct TKSGraphicsGlobal::TFontPregatit {
    QFont Font;
    // Must stand before Inaltime and Ascent: members are initialised in the order of declaration,
    // and those two are computed from it.
    QFontMetricsF Masuri;
    int Inaltime, Ascent;
    // Advances of the characters that nearly all texts consist of; negative: not asked yet. Without shaping a text is
    // as wide as its characters together.
    std::array<double, 0x180> Avans;

    explicit TFontPregatit(const QFont& font)
        : Font(font), Masuri(font), Inaltime(int(std::ceil(Masuri.ascent() + Masuri.descent()))),
          Ascent(int(std::lround(Masuri.ascent()))) {
        Avans.fill(-1);
    }

    double Latime(const QString& text) {
        double latime = 0;
        for (QChar c : text) {
            // One character from 0x180 up makes Qt measure the whole text; the sum so far is
            // dropped.
            if (c.unicode() >= Avans.size()) return Masuri.horizontalAdvance(text);
            double& avans = Avans[c.unicode()];
            if (avans < 0) avans = Masuri.horizontalAdvance(c);
            latime += avans;
        }
        return latime;
    }
};

namespace {

struct TCheie {
    QString Nume;
    int Pixeli;
    quint64 Stil;
    bool operator==(const TCheie&) const = default;
};

struct THash {
    size_t operator()(const TCheie& c) const { return qHashMulti(0, c.Nume, c.Pixeli, c.Stil); }
};

} // namespace

struct TKSGraphicsGlobal::TFonturi {
    std::unordered_map<TCheie, TFontPregatit, THash> Toate;
    std::pair<const TCheie, TFontPregatit>* Ultimul = nullptr; // drawings ask for the same font many times over
};

TKSGraphicsGlobal::TKSGraphicsGlobal() : FFonturi(std::make_unique<TFonturi>()) {}
TKSGraphicsGlobal::~TKSGraphicsGlobal() = default;

TKSGraphicsGlobal::TFontPregatit& TKSGraphicsGlobal::Pregateste(const TFont& font, int rezolutie) {
    constexpr double CelMaiMare = 10000; // pixels; sizes come from scripts, and beyond this font measures overflow
    // Size 10 at 96 dpi gives 13.33, so 13 pixels; size 9 at 96 and size 12 at 72 both give 12 and
    // share one entry.
    double pixeli = std::clamp(std::round(double(font.Size) * rezolutie / 72), 1.0, CelMaiMare);
    TCheie cheie{font.Name, int(pixeli), font.Style.ToBits()};
    if (FFonturi->Ultimul && FFonturi->Ultimul->first == cheie) return FFonturi->Ultimul->second;

    auto gasit = FFonturi->Toate.find(cheie);
    if (gasit == FFonturi->Toate.end()) {
        QFont f(font.Name);
        f.setPixelSize(cheie.Pixeli);
        f.setBold(font.Style.Contains(fsBold));
        f.setItalic(font.Style.Contains(fsItalic));
        f.setUnderline(font.Style.Contains(fsUnderline));
        f.setStrikeOut(font.Style.Contains(fsStrikeOut));
        f.setKerning(false);
        f.setHintingPreference(QFont::PreferNoHinting);
        f.setStyleStrategy(QFont::StyleStrategy(QFont::PreferNoShaping | QFont::NoSubpixelAntialias));
        gasit = FFonturi->Toate.emplace(cheie, TFontPregatit(f)).first;
    }
    // Elements of an unordered_map keep their address when it grows, so this pointer and the
    // references handed out stay valid.
    FFonturi->Ultimul = &*gasit;
    return gasit->second;
}

const QFont& TKSGraphicsGlobal::Font(const TFont& font, int rezolutie) { return Pregateste(font, rezolutie).Font; }

QSize TKSGraphicsGlobal::TextSize(const TFont& font, int rezolutie, const QString& text) {
    TFontPregatit& f = Pregateste(font, rezolutie);
    return {int(std::ceil(f.Latime(text))), f.Inaltime};
}

int TKSGraphicsGlobal::Ascent(const TFont& font, int rezolutie) { return Pregateste(font, rezolutie).Ascent; }
