// The older drawing language of hardware: draws the set of one sash from the catalogue's table of set drawings, whose
// scripts place articles (DesenArtFeronerie.h) in the sash's rebate.
#pragma once

#include <QString>

class TDataSet;
class TDesenArtFeronerie;
class TVCLCanvasEml;

// One for each engine, which owns it and the article drawer.
class TDesenSetFeronerie {
public:
    static constexpr double FaraCanatulDoi = 2147483647; // DepX2 of a single sash

    explicit TDesenSetFeronerie(TDesenArtFeronerie* DesenArtFer) : FDesenArtFer(DesenArtFer) {}

    // Runs DoarArticolulCurent or, when that is empty, the script of every row of cdsDesenSetFer that holds the
    // rebate's size. DepX and DepY are the pixel origin of the rebate, DepX2 that of the second sash; the sizes are mm.
    // Returns whether any command ran.
    bool DeseneazaSetFeronerie(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double DepX2, double DHW,
                               double Scara, int LatFalt, int InaltFalt, int LatFalt2, TDataSet& cdsDesenSetFer,
                               TDataSet& cdsDesenArt, const QString& DoarArticolulCurent, bool swDeschidereOpusaX,
                               bool swDeschidereOpusaY);

private:
    TDesenArtFeronerie* FDesenArtFer;
};
