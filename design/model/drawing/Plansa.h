// What all drawings of the window model share: where a point of the model falls on the canvas, the rows of dimension lines,
// and the parts that windows and panels draw alike. The sources beside this header draw one class or subject each.
#pragma once

#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/geometry/Geometrie.h"
#include "KSComponents/text/Numere.h"
#include "design/definitions/model/DefinitiiRapoarte.h"
#include "design/definitions/model/ParametriDesen.h"
#include "design/model/VariabileDefOchiuri.h"

#include <QScopeGuard>

class TProfileSupPeLaturi;

// A canvas, and the place and size in which the model stands on it. Points given to it are mm of the model, which the view
// from outside mirrors; colours given to it are made pale with the drawing.
struct TPlansa {
    TVCLCanvasEml& Suprafata;
    TVariabile_DefOchiuri& Context;
    double DPI, DepX, DepY, Scara;
    double WidthOglindire = 0; // the width over which X is mirrored; 0: never

    double Mm() const { return DPI / 25.4; }     // pixels for a mm of paper
    double Zoom() const { return Mm() * Scara; } // for a mm of the model
    bool DinInterior() const { return Context.swDesenVedereDinInterior; }
    bool Oglindita() const { return !DinInterior() && WidthOglindire != 0; }
    bool Image32() const { return Suprafata.FLibDrawType == ldtImage32; }
    const TDefinitiiRapoarte& Definitii() const;

    TPlansa La(double depX, double depY, double widthOglindire) const;
    TPlansa FaraOglindire() const { return La(DepX, DepY, 0); }
    TPlansa DoarCutia(const TLimite& cutie) const; // the box stands at the origin and is mirrored within itself

    double XExact(double x) const { return DepX + Zoom() * Context.CotaVedereIntExt(WidthOglindire, x); }
    double YExact(double y) const { return DepY + Zoom() * y; }
    TKSPointD Exact(TKSPointD p) const { return {XExact(p.X), YExact(p.Y)}; }
    int X(double x) const { return RoundSigur(XExact(x)); }
    int Y(double y) const { return RoundSigur(YExact(y)); }
    QPoint Pixel(TKSPointD p) const { return {X(p.X), Y(p.Y)}; }

    void Creion(TColor culoare, TPenStyle stil = psSolid) const;
    void Pensula(TColor culoare, TBrushStyle stil = bsSolid) const;
    void PensulaDeSelectie() const; // a red veil where the canvas can blend, else clear; the caller puts the alpha back
    void Voaleaza(const TArrayOfTPointF& contur) const;         // the red veil alone, without an outline
    void Grosime(bool Color, double GrosimeLinii) const;        // of the pen; paper mm in black and white
    void Font(double marime, TSet<TFontStyle> stil = {}) const; // size in points
    void FontImplicit(double marime) const;                     // the default font in that size, black
    void FontDeCote() const;                                    // the default font's size and style
    bool EsteMarcat(const TProfil& profil) const;               // the profile is the marked one
    void PensulaProfilului(TComandaCFU* comanda, const TProfil& profil, bool marcat, bool Color, double unghi) const;

    void Linie(TKSPointD a, TKSPointD b) const { Suprafata.Line(Pixel(a), Pixel(b)); }
    void Poligon(std::initializer_list<TKSPointD> puncte) const;
    void Dreptunghi(TKSPointD a, TKSPointD b) const;
    void Arc(TKSPointD start, TKSPointD sfarsit, const TCerc& cerc, int dirBolta) const;
    // Appends the arc's points, without the last one unless asked. "raza" only sets how many there are.
    void AdaugaArc(TArrayOfTPointF& puncte, TKSPointD start, TKSPointD sfarsit, TKSPointD centru, double raza,
                   bool inSensulAcelor, bool cuUltimul = false) const;
    QRect TextCentrat(QPoint centru, const QString& text) const; // returns the text's box
    QRect TextSub(const QRect& cutie, const QString& text) const;
};

// One row of dimension lines below a drawing, or one column beside it: ticks of 3 mm with the line through their middle.
// Places along it are pixels.
struct TLinieDeCote {
    const TPlansa& Plansa;
    bool Orizontala;
    double Margine;  // of the drawing, pixels
    double Distanta; // from there to the ticks, paper mm

    double Loc() const { return Margine + (Distanta + 1.5) * Plansa.Mm(); } // of the line
    void Liniuta(double la) const;
    void Intre(double inceput, double sfarsit) const;                    // the line with a tick at each end
    void Text(double mijloc, const QString& text, int marime = 0) const; // size 0: the font's
    int MarimeCareIncape(const QString& text, double loc) const;         // the largest font size for so many pixels
    void Aseaza(TEditButtonRight& edit, double mijloc) const;
};

// The places at which a chain of dimensions breaks, ascending from 0.
struct TPozitiiCote {
    std::vector<double> Valori{0};

    void Adauga(double v);        // unless it is there
    void AdaugaDeparte(double v); // unless the next one, or the last, lies within 1 mm
};

// Dimension lines around a shape whose box stands at the drawing's origin: the widths "distantaJos" paper mm below it, the
// heights on its right. They break at the places given, which are measured from the box's upper left corner, and end with the
// box. A width that is too long for its place is written smaller, down to "textMinim" times its size.
void DeseneazaCoteleCutiei(const TPlansa& plansa, const TLimite& cutie, TPozitiiCote peX, TPozitiiCote peY,
                           double distantaJos, double textMinim, bool faraZecimale);

bool CuloareEsteInchisa(TColor culoare); // dark: black would not show on it
bool AreCote(TTipDesenCoteFU cote);

// Of windows and panels. The drawing's origin is that of the sections.
void DeseneazaSectiunile(const TPlansa& plansa, TObjComanda& obj, const TProfileSupPeLaturi& profileSup);
void DeseneazaLiniiSectiuni(const TPlansa& plansa, TObjComanda& obj, const TProfileSupPeLaturi& profileSup);
// A bold text whose foot lies so many paper mm below the position.
void DeseneazaLegenda(const TPlansa& plansa, TObjComanda& obj, const QString& text, double dedesubt, TColor culoare,
                      TColor fundal);
void DeseneazaTextVedereIntExt(const TPlansa& plansa, TObjComanda& obj, bool Color, double dedesubt);
