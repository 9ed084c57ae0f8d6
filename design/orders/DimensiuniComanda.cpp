// The sizes of windows and openings, asked and changed from the order's side: an irregular window is not resized but
// rebuilt, and only its owner can put the new one in its place.
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"

namespace {

// The answer when nothing is selected or found. Callers must test for it before calculating with a
// size.
constexpr double FaraDimensiune = -1;

double TotalWidth(TFereastraUsa* fereastra) { return fereastra ? fereastra->TotalWidth() : FaraDimensiune; }
double TotalHeight(TFereastraUsa* fereastra) { return fereastra ? fereastra->TotalHeight() : FaraDimensiune; }
TOchi* OchiSelectat(const TFereastraUsa* fereastra) { return fereastra ? fereastra->OchiSelectat() : nullptr; }

// In a selected panel the panel's own selection counts.
const TOchi* OchiDeMasurat(const TComandaCFU& comanda) {
    const TPanou* panou = comanda.PanouSelectat();
    return OchiSelectat(panou ? panou->FereastraUsaSelectata() : comanda.FereastraUsaSelectata());
}

// An empty optional means that this dimension stays as it is. A position without a window is
// ignored.
void Redimensioneaza(TComandaCFU& comanda, int cod, std::optional<double> totalWidth,
                     std::optional<double> totalHeight) {
    TFereastraUsa* fereastra = comanda.FereastraUsaDupaPozitie(cod);
    if (!fereastra) return;
    // The rebuilt window takes the place of the old one, so the function returns here and does not
    // touch the old pointer again.
    if (fereastra->EsteFormaNereg())
        return comanda.SetFereastraUsaDupaPozitie(
            cod, comanda.FVarDefO->ModificaDimFerUsaNereg(*fereastra, totalWidth, totalHeight));
    if (totalWidth) fereastra->SetTotalWidth(*totalWidth);
    if (totalHeight) fereastra->SetTotalHeight(*totalHeight);
}

} // namespace

double TComandaCFU::TotalWidthFerUsaPoz(int Pozitie) const {
    // A position without a window ends as a null pointer, which the helper turns into -1.
    return TotalWidth(FerestreUsi(IndexFereastraDupaPozitie(Pozitie)));
}

double TComandaCFU::TotalHeightFerUsaPoz(int Pozitie) const {
    return TotalHeight(FerestreUsi(IndexFereastraDupaPozitie(Pozitie)));
}

double TComandaCFU::TotalWidthFerUsaSel() const { return TotalWidth(FereastraUsaSelectata()); }
double TComandaCFU::TotalHeightFerUsaSel() const { return TotalHeight(FereastraUsaSelectata()); }

void TComandaCFU::SetTotalWidthAndHeightFerUsaPoz(int Cod, double TotalWidth, double TotalHeight) {
    Redimensioneaza(*this, Cod, TotalWidth, TotalHeight);
}

// The {} is an empty optional, not a zero: the height is left alone.
void TComandaCFU::SetTotalWidthFerUsaPoz(int Cod, double v) { Redimensioneaza(*this, Cod, v, {}); }
void TComandaCFU::SetTotalHeightFerUsaPoz(int Cod, double v) { Redimensioneaza(*this, Cod, {}, v); }

double TComandaCFU::WidthOchiSel() const {
    const TOchi* ochi = OchiDeMasurat(*this);
    return ochi ? ochi->FWidth : FaraDimensiune;
}

double TComandaCFU::HeightOchiSel() const {
    const TOchi* ochi = OchiDeMasurat(*this);
    return ochi ? ochi->FHeight : FaraDimensiune;
}

// Rebuilds without asking whether the window is irregular; the two setters below check that before
// calling. The window is replaced, so pointers to the old opening must not be used afterwards.
void TComandaCFU::SetWidthHeightOchiSel(double Width, double Height) {
    if (TOchi* ochi = OchiSelectat(FereastraUsaSelectata()))
        SetFereastraUsaSelectata(FVarDefO->ModificaDimOchiFerUsaNereg(*ochi, Width, Height));
}

void TComandaCFU::SetWidthOchiSel(double v) {
    TOchi* ochi = OchiSelectat(FereastraUsaSelectata());
    if (!ochi) return;
    // Rebuilding needs both sizes, so the current height is passed along: for an opening of 600 x
    // 1200, a new width of 700 asks for 700 x 1200. A regular window is changed in place, and
    // swEroare records whether the change was refused; a success clears it.
    if (ochi->FParinteFereastraUsa->EsteFormaNereg())
        SetWidthHeightOchiSel(v, ochi->FHeight);
    else
        FVarDefO->swEroare = !ochi->ChangeWidth(v);
}

void TComandaCFU::SetHeightOchiSel(double v) {
    TOchi* ochi = OchiSelectat(FereastraUsaSelectata());
    if (!ochi) return;
    // The same two paths as for the width, with the current width passed along.
    if (ochi->FParinteFereastraUsa->EsteFormaNereg())
        SetWidthHeightOchiSel(ochi->FWidth, v);
    else
        FVarDefO->swEroare = !ochi->ChangeHeight(v);
}
