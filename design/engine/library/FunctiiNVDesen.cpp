// Pictures of windows and accessories, as files and on a canvas.
#include "design/engine/library/FunctiiNV.h"

#include "platform/base/Check.h"

// The system writes its metafiles itself, in exactly the size asked for.
int TFunctiiNV::CorectieDimEMF(int dim) const { return dim; }

TImagineFereastra TFunctiiNV::CreazaImagineFereastraPNG(const TCerereImagineFereastra&) { NotBuiltYet(); }
TImagineFereastra TFunctiiNV::CreazaImagineFereastraJPG(const TCerereImagineFereastra&) { NotBuiltYet(); }
TImagineFereastra TFunctiiNV::CreazaImagineFereastraEMF(const TCerereImagineFereastra&) { NotBuiltYet(); }
void TFunctiiNV::CreazaImagineAccesoriuCanvas(const TCerereImagineAcc&, double, TVCLCanvasEml&) { NotBuiltYet(); }
void TFunctiiNV::CreazaImagineAccesoriuCanvas(const TCerereImagineAcc&, int, int, TVCLCanvasEml&, bool) {
    NotBuiltYet();
}
void TFunctiiNV::CreazaImagineAccesoriuCanvas(const TCerereImagineAcc&, const TScriptDesenAcc&, int, int,
                                              TVCLCanvasEml*, bool) {
    NotBuiltYet();
}
QByteArray TFunctiiNV::CreazaImagineAccesoriuEMF(TAccesorii&, int, int, int, int) { NotBuiltYet(); }
QByteArray TFunctiiNV::CreazaImagineAccesoriuPNG(TAccesorii&, int, int, int, int) { NotBuiltYet(); }
