// Runs the drawing script of a catalogue article: lines, arcs, boxes and texts about the article's origin.
#include "design/editing/hardware/DesenArtFeronerie.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Conversii.h"
#include "platform/base/TextRules.h"

namespace {

// One drawing of one article.
struct TDesenArticol {
    TVCLCanvasEml& Suprafata;
    TKSPointD Origine; // pixels
    double Zoom;
    TFlipTypes Flip;
    bool OpusX, OpusY;
    std::vector<TVariabilaDesen> Variabile;

    double Valoare(const QString& expresie) const { return EvalueazaArgumentDesen(expresie, Variabile); }

    TKSPointD FataDeOrigine(double x, double y) const {
        // Scaling and mirroring come before the shift to Origine, so the article is mirrored about
        // its own origin.
        return AdunaPuncte(Origine, Oglindeste({x * Zoom, y * Zoom}, Flip));
    }

    QPoint PentruDeschidere(TKSPointD p) const {
        // This mirroring works on finished pixel positions, apart from Flip. With the origin at
        // 100, a point at 130 goes to 2 * 100 - 130 + 1 = 71.
        return PixelRotunjit({OpusX ? 2 * Origine.X - p.X + 1 : p.X, OpusY ? 2 * Origine.Y - p.Y + 1 : p.Y});
    }

    QPoint Punct(const QStringList& arg, int index) const {
        // A point takes two neighbouring arguments, so index + 1 must still lie within the list.
        return PentruDeschidere(FataDeOrigine(Valoare(arg[index]), Valoare(arg[index + 1])));
    }

    // MoveTo and TextOut read their first argument as a plain number; the catalogues' scripts are written for that.
    QPoint PunctCuXSimplu(const QStringList& arg) const {
        return PentruDeschidere(FataDeOrigine(TextPunctInFloat(arg[0]), Valoare(arg[1])));
    }

    void MoveTo(const QStringList& arg) const {
        const QPoint p = PunctCuXSimplu(arg);
        Suprafata.MoveTo(p.x(), p.y());
    }

    void LineTo(const QStringList& arg) const {
        const QPoint p = Punct(arg, 0);
        Suprafata.LineTo(p.x(), p.y());
    }

    void ArcSauCoarda(const QStringList& arg, bool coarda) const {
        const QPoint colt1 = Punct(arg, 0), colt2 = Punct(arg, 2);
        QPoint start = Punct(arg, 4), sfarsit = Punct(arg, 6);
        // Two mirrors cancel each other: X with Y keeps the order, while X, Y and D together
        // exchange the ends.
        if (Flip.Count() % 2 == 1) std::swap(start, sfarsit); // each mirror reverses the sense
        if (coarda)
            Suprafata.Chord(colt1.x(), colt1.y(), colt2.x(), colt2.y(), start.x(), start.y(), sfarsit.x(), sfarsit.y());
        else
            Suprafata.Arc(colt1.x(), colt1.y(), colt2.x(), colt2.y(), start.x(), start.y(), sfarsit.x(), sfarsit.y());
    }

    void Arc(const QStringList& arg) const { ArcSauCoarda(arg, false); }
    void Chord(const QStringList& arg) const { ArcSauCoarda(arg, true); }

    void Ellipse(const QStringList& arg) const {
        const QPoint colt1 = Punct(arg, 0), colt2 = Punct(arg, 2);
        Suprafata.Ellipse(colt1.x(), colt1.y(), colt2.x(), colt2.y());
    }

    void Rectangle(const QStringList& arg) const {
        // The corners stay unrounded and are already mirrored by Flip here, because a mirror can
        // change which of them is the right or the lower one.
        TKSPointD a = FataDeOrigine(Valoare(arg[0]), Valoare(arg[1])),
                  b = FataDeOrigine(Valoare(arg[2]), Valoare(arg[3]));
        // The larger coordinate grows by one pixel, whichever corner holds it: 10 and 40 become 10
        // and 41. This comes before PentruDeschidere, which may turn the box round again.
        ++(a.X > b.X ? a.X : b.X); // the canvas leaves out a box's right and bottom edge
        ++(a.Y > b.Y ? a.Y : b.Y);
        const QPoint colt1 = PentruDeschidere(a), colt2 = PentruDeschidere(b);
        Suprafata.Rectangle(colt1.x(), colt1.y(), colt2.x(), colt2.y());
    }

    void Brush(const QStringList& arg) const {
        // The one argument may name a style or a colour. When it is no standard colour, the brush
        // keeps the colour it had.
        SeteazaStilPensula(Suprafata, arg[0]);
        if (const auto culoare = CuloareStandardDesen(arg[0])) Suprafata.FKSBrush.SetColor(*culoare);
    }

    void Pen(const QStringList& arg) const {
        if (const auto culoare = CuloareStandardDesen(arg[0])) Suprafata.FKSPen.SetColor(*culoare);
    }

    void TextOut(const QStringList& arg) const {
        const QPoint p = PunctCuXSimplu(arg);
        Suprafata.TextOut(p.x(), p.y(), arg[2]);
    }

    void Font(const QStringList& arg) const {
        // The third argument is the colour and is handled apart from the others; an unknown one
        // leaves the font's colour as it was.
        SeteazaFontDesen(Suprafata, arg[0], arg[1], arg[3]);
        if (const auto culoare = CuloareStandardDesen(arg[2])) Suprafata.FKSFont.SetColor(*culoare);
    }
};

struct TComanda {
    QStringView Nume;
    // The commands index their arguments without checking, so the exact number is compared before
    // a call. Arc reads up to arg[7] and therefore needs 8.
    int NrArgumente;
    void (TDesenArticol::*Executa)(const QStringList&) const;
};

// A new command needs a const method of TDesenArticol that takes the argument list, and a row here
// with its name and number of arguments.
constexpr TComanda Comenzi[] = {
    {u"MoveTo", 2, &TDesenArticol::MoveTo},   {u"LineTo", 2, &TDesenArticol::LineTo},
    {u"Arc", 8, &TDesenArticol::Arc},         {u"Chord", 8, &TDesenArticol::Chord},
    {u"Ellipse", 4, &TDesenArticol::Ellipse}, {u"Rectangle", 4, &TDesenArticol::Rectangle},
    {u"Brush", 1, &TDesenArticol::Brush},     {u"Pen", 1, &TDesenArticol::Pen},
    {u"TextOut", 3, &TDesenArticol::TextOut}, {u"Font", 4, &TDesenArticol::Font},
};

} // namespace

void TDesenArtFeronerie::DeseneazaArticolFeronerie(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY,
                                                   double Scara, TFlipTypes Flip, double XFinal, double YFinal,
                                                   double LatFinal, double InaltFinal, double LatFalt, double InaltFalt,
                                                   bool swDescOpusaX, bool swDescOpusaY, const TDataSet& cdsDesenArt) {
    PregatesteSuprafata(Suprafata, DepX, DepY);
    const double latime = CitesteCampFloat(cdsDesenArt, u"Latime"_s, 0);
    const double inaltime = CitesteCampFloat(cdsDesenArt, u"Inaltime"_s, 0);
    // A final size of -1 stands for the article's own size from the catalogue, so FW then equals
    // OW and FH equals OH.
    if (LatFinal == -1) LatFinal = latime;
    if (InaltFinal == -1) InaltFinal = inaltime;

    // Scripts are written in millimetres, and 25.4 of them make an inch. At 96 DPI and a scale of
    // 0.5, one millimetre becomes about 1.89 pixels.
    TDesenArticol desen{Suprafata, {DepX, DepY}, DPI / 25.4 * Scara, Flip, swDescOpusaX, swDescOpusaY, {}};
    // Each size is entered under a short and a long name, and scripts may use either.
    desen.Variabile = {{u"OW", latime},   {u"OrigWidth", latime},    {u"OH", inaltime},   {u"OrigHeight", inaltime},
                       {u"FX", XFinal},   {u"FinalX", XFinal},       {u"FY", YFinal},     {u"FinalY", YFinal},
                       {u"FW", LatFinal}, {u"FinalWidth", LatFinal}, {u"FH", InaltFinal}, {u"FinalHeight", InaltFinal},
                       {u"RW", LatFalt},  {u"RabbetWidth", LatFalt}, {u"RH", InaltFalt},  {u"RabbetHeight", InaltFalt}};
    // The article's own variables are worked out from the rebate's size alone. Their expressions
    // are not given the original or final sizes, nor one another.
    const TVariabilaDesen falt[] = {{u"RW", LatFalt}, {u"RH", InaltFalt}};
    for (int i = 0; i < Variabile.Count(); ++i)
        desen.Variabile.push_back({QStringView(Variabile[i]).first(Variabile.Names(i).size()),
                                   EvalueazaArgumentDesen(Variabile.ValueFromIndex(i), falt)});

    // The lines run in script order, because the position, pen, brush and font set by one line
    // hold for the lines after it. A line whose name or number of arguments fits no row of Comenzi
    // draws nothing, and the script goes on.
    for (const QString& linie : LiniiScriptDesen(ValoareCampText(cdsDesenArt, u"Desen"_s))) {
        const TApelFunctie apel = ParseazaApelFunctie(linie);
        for (const TComanda& comanda : Comenzi)
            if (SameName(comanda.Nume, apel.Nume) && apel.Param.size() == comanda.NrArgumente)
                (desen.*comanda.Executa)(apel.Param);
    }
}
