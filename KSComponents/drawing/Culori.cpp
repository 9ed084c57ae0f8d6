// Composite colours as texts.
#include "KSComponents/drawing/Culori.h"

#include <QStringList>

void TCuloare::Clear() {
    *this = TCuloare();
    // A fresh TCuloare has RGB 0, which is black, so white has to be set after the reset; in the
    // other order it would be lost.
    RGB = clWhite;
}

void TCuloareBaza::Clear() {
    *this = TCuloareBaza();
    RGBInt = RGBExt = clWhite;
}

// The braces fill the fields by position, so they must follow the order of declaration in
// TCuloareBaza. SufixCodCuloare has no counterpart there and is dropped.
void TCuloareBaza::LoadTCuloare(const TCuloare& c) {
    *this = {c.Culoare, c.CodCuloare, c.CategorieCuloare, c.CategoriePret, c.RGB, clWhite, c.DbImage, {}};
}

TCuloareSimplu::TCuloareSimplu(QString baza, QString aplInt, QString aplExt, QString aplFlt)
    : Baza(std::move(baza)), AplInt(std::move(aplInt)), AplExt(std::move(aplExt)), AplFlt(std::move(aplFlt)) {}

TCuloareSimplu TCuloareSimplu::FromStr(const QString& text) {
    const QStringList nume = text.split(u';');
    // An index past the end gives an empty text, so "A" alone yields just a base; parts after the
    // fourth are ignored.
    auto parte = [&nume](int i) { return nume.value(i).trimmed(); };
    return {parte(0), parte(1), parte(2), parte(3)};
}

QString TCuloareSimplu::CuloareCompleta() const {
    // Empty positions keep their separators: base "A" with only "B" outside gives "A;;B;", which
    // FromStr splits back into the same places.
    return AreCuloriAplicate() ? Baza + u';' + AplInt + u';' + AplExt + u';' + AplFlt : Baza;
}

QString TCuloareSimplu::CuloareCompletaTradusa(const std::function<QString(const QString&)>& traduce) const {
    auto tradus = [&traduce](const QString& nume) { return nume.isEmpty() || !traduce ? nume : traduce(nume); };
    return TCuloareSimplu(tradus(Baza), tradus(AplInt), tradus(AplExt), tradus(AplFlt)).CuloareCompleta();
}

bool TCuloareSimplu::AreCuloriAplicate() const { return !AplInt.isEmpty() || !AplExt.isEmpty() || !AplFlt.isEmpty(); }

void SchimbaCulori(TCuloare& a, TCuloare& b) { std::swap(a, b); }

bool CuloareEsteRosiatica(TColor culoare) {
    // Red is the lowest byte. White fails the test below, since its green and blue add up to 510.
    const int rosu = culoare & 255, verde = culoare >> 8 & 255, albastru = culoare >> 16 & 255;
    return rosu > 200 && verde + albastru < 300;
}
