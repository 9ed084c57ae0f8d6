// The older drawing language of hardware: draws one article from its script in the catalogue's table of article
// drawings. The set's script (DesenSetFeronerie.h) places the articles.
#pragma once

#include "design/editing/hardware/ScriptDesen.h"
#include "platform/base/StringList.h"

class TDataSet;

// One for each engine, which owns it. Unknown commands and words and wrong numbers of arguments are ignored.
class TDesenArtFeronerie {
public:
    TStringList Variabile; // name=expression, set by the scripts of sets; they stay from drawing to drawing

    // Draws the table's current row with its origin at the pixel (DepX, DepY). The sizes are mm; a final size of -1 is
    // the article's own. swDescOpusa mirrors it about its origin. Throws EConvertError for a font size that is no
    // integer.
    void DeseneazaArticolFeronerie(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double Scara,
                                   TFlipTypes Flip, double XFinal, double YFinal, double LatFinal, double InaltFinal,
                                   double LatFalt, double InaltFalt, bool swDescOpusaX, bool swDescOpusaY,
                                   const TDataSet& cdsDesenArt);
};
