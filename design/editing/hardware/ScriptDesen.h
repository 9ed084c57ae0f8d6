// What the drawing languages of hardware share: one call a line, arguments that are expressions, mirroring flags, and
// the words for colours and fonts.
#pragma once

#include "KSComponents/geometry/Geometrie.h"
#include "KSComponents/text/TexteFunctii.h"
#include "platform/base/Color.h"
#include "platform/base/Set.h"

#include <QStringList>
#include <optional>
#include <span>

class TVCLCanvasEml;

// How an article is mirrored; fltFlipDiagonal exchanges X and Y after the other two.
enum TFlip { fltFlipX, fltFlipY, fltFlipDiagonal, fltFlipOriz = fltFlipX, fltFlipVert = fltFlipY };
using TFlipTypes = TSet<TFlip>;

TKSPointD Oglindeste(TKSPointD P, TFlipTypes Flip); // the point mirrored about the origin
QPoint PixelRotunjit(TKSPointD P);                  // halves go to the even pixel

struct TCuloareNumita {
    QStringView Nume;
    TColor Culoare;
};

struct TVariabilaDesen {
    QStringView Nume;
    double Valoare;
};

// The script's lines, trimmed, without empty ones and comments.
QStringList LiniiScriptDesen(const QString& Script);
// The value of an expression; of equal names the first counts. Returns 0 for a text that cannot be evaluated, with the
// flag also for a division by zero.
double EvalueazaArgumentDesen(const QString& Expresie, std::span<const TVariabilaDesen> Variabile,
                              bool RefuzaDivizorZero = false);

std::optional<TColor> CuloareDupaNume(const QString& Cuvant, std::span<const TCuloareNumita> Culori); // in any case
// BLACK, WHITE, RED, GREEN, SILVER or MAROON, in any letter case.
std::optional<TColor> CuloareStandardDesen(const QString& Cuvant);
// Sets the brush style for CLEAR and SOLID; any other word changes nothing.
void SeteazaStilPensula(TVCLCanvasEml& Suprafata, const QString& Cuvant);
// Sets those of size, name and style that are not empty. Throws EConvertError for a size that is no integer.
void SeteazaFontDesen(TVCLCanvasEml& Suprafata, const QString& Marime, const QString& Nume, const QString& Stil);
// A thin black pen and a white brush, both solid, with the pen at that point.
void PregatesteSuprafata(TVCLCanvasEml& Suprafata, double X, double Y);
