// Runs the drawing script of an article in a sash's set. A line is "tag:tag:COMMAND(arguments)": numbers as tags name
// the kinds of drawing that show it, S1 and S2 the leg that it lies on, and "flex" bends it along an arched side.
#include "design/editing/hardware/DesenArtFeronerieDinSET.h"

#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Numere.h"
#include "containers/TraducereDate.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "platform/base/Check.h"
#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"

namespace {

// These names are known to BRUSH alone; Brush looks here after the numbers and the standard names
// have failed, so a PEN line with one of them leaves the colour as it was.
constexpr TCuloareNumita CuloriDoarPentruPensula[] = {{u"BLUE", clBlue},         {u"YELLOW", clYellow},
                                                      {u"BRONZ", 0x327FCD},      {u"CHAMPAGNE", 0x95FF95},
                                                      {u"ANTHRACITE", 0x382E26}, {u"GOLD", 0x00D7FF}};

// A word that is a number from 0 up is the colour value itself. Everything else, a negative number
// included, is looked up as a standard name, and an empty result tells the caller to keep the
// colour that is set.
std::optional<TColor> CuloareDinNumarSauNume(const QString& cuvant) {
    const int numar = TextInIntreg(cuvant).value_or(-1);
    return numar >= 0 ? numar : CuloareStandardDesen(cuvant);
}

// Tags are compared trimmed and under the rules of SameName, so blanks around the colons of a
// script line do not matter.
bool AreEticheta(const QStringList& etichete, QStringView cautata) {
    return std::ranges::any_of(etichete,
                               [&](const QString& eticheta) { return SameName(TrimText(eticheta), cautata); });
}

// A line without numbers among its tags belongs to every kind of drawing.
bool ApartineDesenului(const QStringList& etichete, int tipDesen) {
    // With kind 2, "1:2:S1:LINE(...)" runs because one tag is 2, "S1:LINE(...)" runs because no
    // tag is a number, and "1:LINE(...)" is skipped. A kind of 0 or less lets each line through.
    return tipDesen <= 0 || AreEticheta(etichete, QString::number(tipDesen)) ||
           std::ranges::none_of(etichete,
                                [](const QString& eticheta) { return TextInIntreg(eticheta.trimmed()).has_value(); });
}

// "R" with a radius or "H" with a height, between two points of a polygon.
bool EsteArc(const QString& argument) {
    // The second character separates an arc from an expression that starts with the same letter:
    // "R50" and "H-3" are arcs, while "RW" and "RH" are variables and stay coordinates.
    if (argument.size() < 2 || (argument[0].toUpper() != u'R' && argument[0].toUpper() != u'H')) return false;
    return argument[1] == u'+' || argument[1] == u'-' || argument[1].isDigit();
}

} // namespace

// Lives for one drawing only. It holds references to the drawer, the parameters and the canvas,
// and keeps the leg chosen by the last tagged line; what must outlast the drawing goes into
// FStare.
class TDesenArtFeronerieDinSET::TDesenator {
public:
    // FZoom turns window millimetres into pixels: 96 DPI with a scale of 0.1 gives 96 / 25.4 *
    // 0.1, about 0.378. The font name is read here, before PregatesteUneltele replaces it.
    TDesenator(TDesenArtFeronerieDinSET& stare, const TParamDesenArtFeronerieDinSet& param)
        : FStare(stare), FParam(param), FSuprafata(*param.Suprafata), FContext(*stare.FNVEng->VarDefO()),
          FZoom(param.DPI / 25.4 * param.Scara), FNumeFont(FSuprafata.FKSFont.Name()) {}
    // Being in the destructor, this also runs when a FONT line throws, so the canvas has its own
    // font name back on that path too.
    ~TDesenator() { FSuprafata.FKSFont.SetName(FNumeFont); }

    // The position, the length and the text size are stored before the first line runs because
    // Valoare reads them from FUltimul. The mark comes last so that it lies over the article.
    void Deseneaza() {
        FStare.FUltimul.PosP = FParam.PosP;
        FStare.FUltimul.LungDinDesen = FParam.LungDinDesen;
        RetineMarimeaTextului();
        PregatesteUneltele();
        for (const QString& linie : LiniiScriptDesen(FParam.sDesen)) ExecutaLinia(linie);
        if (FParam.ArticolMarcat) DeseneazaMarcajul();
    }

private:
    struct TVarf {
        TKSPointD Pixel;
        QString Arc; // of the edge that starts here; empty: none
    };

    TColor Pal(TColor culoare) const { return CuloarePala(culoare, FParam.Transparenta); }
    // X, Y, Length, TextW and TextH come from FUltimul and the other variables from FParam, so a
    // change to FUltimul takes effect from the next argument that is evaluated.
    double Valoare(const QString& expresie) const { return Evalueaza(expresie, FParam, FStare.FUltimul); }
    bool EsteIndoit() const { return FRaza > 0.1; }

    // Sets the tools that the script starts with; its BRUSH, PEN and FONT lines change them from
    // there. The font takes its colour from the pen, so the pen must be set first.
    void PregatesteUneltele() {
        PregatesteSuprafata(FSuprafata, FParam.DepP.X, FParam.DepP.Y);
        FSuprafata.FKSFont.SetName(u"Arial"_s);
        FSuprafata.FKSFont.SetSize(RoundSigur(FSuprafata.FontSizeMul(8)));
        FSuprafata.FKSPen.SetColor(Pal(FParam.ArticolMarcat ? clRed : clBlack));
        FSuprafata.FKSFont.SetColor(FSuprafata.FKSPen.Color());
        FSuprafata.FKSBrush.SetColor(Pal(FParam.ArticolMarcat ? clLime : clWhite));
    }

    // Converts the pixel size of the last text with the DPI and flip of this drawing: 48 pixels at
    // 96 DPI are 12.7 mm. A diagonal flip swaps the article's axes, so width and height change
    // places. A script that uses TextW before its first text gets the size left by an earlier
    // drawing.
    void RetineMarimeaTextului() {
        const bool intors = FParam.Flip.Contains(fltFlipDiagonal);
        FStare.FUltimul.TextW = (intors ? FStare.ITextH : FStare.ITextW) * 25.4 / FParam.DPI;
        FStare.FUltimul.TextH = (intors ? FStare.ITextW : FStare.ITextH) * 25.4 / FParam.DPI;
    }

    // The part after the last colon is the command and the parts before it are tags. The kind of
    // drawing is checked before the leg is chosen, so a line that is skipped does not change the
    // leg for the untagged lines after it.
    void ExecutaLinia(const QString& linie) {
        QStringList etichete = linie.split(u':');
        const QString comanda = etichete.takeLast();
        if (!etichete.isEmpty()) {
            if (!ApartineDesenului(etichete, FParam.TipDesen)) return;
            AlegeBratul(etichete);
        }
        Executa(ParseazaApelFunctie(comanda));
    }

    // The choice holds for the following lines without tags too.
    void AlegeBratul(const QStringList& etichete) {
        // The old leg is dropped first, so a tagged line that names neither S1 nor S2 is drawn
        // without slant or bend.
        FUnghi = 0, FCentru = {}, FRaza = 0;
        if (AreEticheta(etichete, u"S1"))
            FUnghi = FParam.ULat1, FCentru = FParam.CCerc1, FRaza = FParam.RazaLaFalt1;
        else if (AreEticheta(etichete, u"S2"))
            FUnghi = FParam.ULat2, FCentru = FParam.CCerc2, FRaza = FParam.RazaLaFalt2;
        // The slant stays without "flex", but the radius goes to 0. EsteIndoit is then false and
        // FCentru is not used.
        if (!AreEticheta(etichete, u"flex")) FRaza = 0;
    }

    // The name and the number of arguments must both fit an entry of the table. The methods index
    // their arguments without checking, so the limits given here are what keeps those accesses in
    // range.
    void Executa(const TApelFunctie& apel) {
        struct TComanda {
            QStringView Nume;
            int MinArgumente, MaxArgumente;
            void (TDesenator::*Executa)(const QStringList&);
        };
        static constexpr TComanda comenzi[] = {
            {u"RECTANGLE", 4, 4, &TDesenator::Rectangle},
            {u"RECTANGLEIFPOSITIVE", 5, 5, &TDesenator::RectangleIfPositive},
            {u"BRUSH", 1, 1, &TDesenator::Brush},
            {u"PEN", 1, 1, &TDesenator::Pen},
            {u"POLYGON", 4, INT_MAX, &TDesenator::Polygon},
            {u"CIRCLE", 3, 3, &TDesenator::Circle},
            {u"LINE", 4, 4, &TDesenator::Line},
            {u"TEXTOUT", 5, 5, &TDesenator::TextOut},
            {u"TRSTEXTOUT", 5, 5, &TDesenator::TrsTextOut},
            {u"FONT", 4, 4, &TDesenator::Font},
        };
        for (const TComanda& comanda : comenzi)
            if (SameName(comanda.Nume, apel.Nume) && apel.Param.size() >= comanda.MinArgumente &&
                apel.Param.size() <= comanda.MaxArgumente)
                (this->*comanda.Executa)(apel.Param);
    }

    // ---- From the script's millimetres to pixels ----

    TKSPointD DinFereastra(TKSPointD p) const {
        // X is adjusted for the side of view while it is still in millimetres, because
        // WidthOglindire is in millimetres too; zoom and pixel offset follow.
        return {FContext.CotaVedereIntExt(FParam.WidthOglindire, p.X) * FZoom + FParam.DepP.X,
                p.Y * FZoom + FParam.DepP.Y};
    }

    // What lies along the tangent at the article's position is wound onto the circle.
    TKSPointD Indoaie(TKSPointD p) const {
        // The distance from the line through the centre, perpendicular to the radius at PosP, is
        // how far out the point lies, and it becomes the radius of its own circle. Points nearer
        // to or farther from the centre thus keep their depth when the article is bent.
        const double raza = DistantaPunctEcuatie(p, EcuatiePerpendicularaInP1(FCentru, FParam.PosP));
        const double sens = Unghi3Puncte(FCentru, p, FParam.PosP) > 180 ? -1 : 1;
        // The distance along the tangent is scaled by raza / FRaza, so points at one tangent
        // distance share one angle. With FRaza 1000, a point 100 mm along and 10 mm outwards gets
        // radius 1010 and an arc of 101 mm, which is the same 0.1 radian as 100 mm on the side
        // itself.
        const double peArc = sens * DistantaPunctDreapta(p, FCentru, FParam.PosP) * raza / FRaza;
        return PunctPeCercLaDistanta(PunctLaDistantaDeP1(FCentru, FParam.PosP, raza), FCentru, peArc);
    }

    // The order matters: mirroring and turning are about the article's origin, so they come before
    // PosP is added, while bending needs window coordinates and comes after. With no flip, slant
    // or bend, y = 5, PosP.Y = 200, a zoom of 0.5 and DepP.Y = 20 give pixel (5 + 200) * 0.5 + 20
    // = 122.5.
    TKSPointD Transforma(TKSPointD p) const {
        p = Oglindeste(p, FParam.Flip);
        if (std::abs(FUnghi) > 0.1) p = RotestePunct({}, p, InRadiani(FUnghi));
        p.AddPoint(FParam.PosP);
        return DinFereastra(EsteIndoit() ? Indoaie(p) : p);
    }

    TKSPointD Punct(const QStringList& arg, int index) const {
        return Transforma({Valoare(arg[index]), Valoare(arg[index + 1])});
    }

    // ---- Shapes ----

    void Line(const QStringList& arg) { FSuprafata.Line(PixelRotunjit(Punct(arg, 0)), PixelRotunjit(Punct(arg, 2))); }

    void Rectangle(const QStringList& arg) {
        // A turned or bent rectangle has no sides parallel to the canvas, so its corners go to
        // Polygon as unevaluated arguments: (10, 20, 30, 60) becomes 10,20, 30,20, 30,60, 10,60.
        if (std::abs(FUnghi) > 0.1 || FRaza >= 1)
            return Polygon({arg[0], arg[1], arg[2], arg[1], arg[2], arg[3], arg[0], arg[3]});
        const QPoint colt1 = PixelRotunjit(Punct(arg, 0)), colt2 = PixelRotunjit(Punct(arg, 2));
        FSuprafata.Rectangle(colt1.x(), colt1.y(), colt2.x(), colt2.y());
    }

    void RectangleIfPositive(const QStringList& arg) {
        // The first argument is only the condition, and 0 passes it; the other four are the
        // rectangle.
        if (Valoare(arg[0]) >= 0) Rectangle(arg.mid(1));
    }

    // Only the centre is mirrored, turned and bent. The radius is just zoomed, so the shape stays
    // a circle on any leg.
    void Circle(const QStringList& arg) {
        const TKSPointD centru = Punct(arg, 0);
        const double raza = Valoare(arg[2]) * FZoom;
        FSuprafata.Ellipse(RoundSigur(centru.X - raza), RoundSigur(centru.Y - raza), RoundSigur(centru.X + raza),
                           RoundSigur(centru.Y + raza));
    }

    void Polygon(const QStringList& arg) {
        std::vector<TVarf> varfuri;
        // The points are collected first because an arc stands before the end point of its edge.
        // In "0,0,R50,100,0,100,80" the arc is found at index 2, i moves on by one more and the
        // next point is read from index 3. An arc after the last point belongs to the closing
        // edge.
        for (int i = 0; i + 1 < arg.size(); i += 2) {
            varfuri.push_back({Punct(arg, i), {}});
            if (i + 2 < arg.size() && EsteArc(arg[i + 2])) varfuri.back().Arc = arg[2 + i++];
        }
        TArrayOfTPointF contur;
        for (size_t i = 0; i < varfuri.size(); ++i) {
            // The remainder makes the first point follow the last, so the closing edge can be
            // curved as well. An arc asked for by the script takes precedence over the curve of
            // the side.
            const TKSPointD aici = varfuri[i].Pixel, urmatorul = varfuri[(i + 1) % varfuri.size()].Pixel;
            contur.append({aici.X, aici.Y});
            if (!varfuri[i].Arc.isEmpty())
                AdaugaArculCerut(contur, aici, urmatorul, varfuri[i].Arc);
            else if (EsteIndoit())
                AdaugaArculLaturii(contur, aici, urmatorul);
        }
        // The contour is kept in fractions until here, so that the arcs are computed from exact
        // ends and each point is rounded once.
        QList<QPoint> pixeli;
        for (const QPointF& punct : contur) pixeli.append(PixelRotunjit({punct.x(), punct.y()}));
        FSuprafata.Polygon(pixeli);
    }

    // An arc given by its radius is the shorter one.
    void AdaugaArculCerut(TArrayOfTPointF& contur, TKSPointD start, TKSPointD sfarsit, const QString& arc) const {
        // Radius and height are both brought to pixels, as the ends already are. Whichever is
        // given, the other follows from the chord: over a chord of 60, a height of 10 means a
        // radius of 50 and a radius of 50 a height of 10.
        const double valoare = Valoare(arc.mid(1)) * FZoom, coarda = DistantaPuncte(start, sfarsit);
        const bool dinRaza = arc[0].toUpper() == u'R';
        const double sageata = dinRaza ? SageataDinRaza(false, valoare, coarda) : valoare;
        const double raza = dinRaza ? valoare : RazaDinSageata(std::abs(sageata), coarda);
        // A nearly flat arc adds no points. The contour already holds the start, so the edge
        // remains a straight line.
        if (std::abs(raza) <= 0.1 || std::abs(sageata) <= 0.1) return;

        // Each flip, and the view from outside, reverses the sense in which the contour runs, and
        // two of them cancel out. A positive height with one flip seen from outside counts 2 and
        // keeps its sense; with the flip alone it is reversed.
        const int oglindiri = FParam.Flip.Count() + FContext.swDesenVedereDinExterior();
        const int sens = (sageata > 0) == (oglindiri % 2 == 0) ? 1 : -1;
        const TKSPointD centru = CentruArc(start, sfarsit, sens, std::abs(sageata));
        // The sweep takes the sign of sens, so that the points run from start to sfarsit on the
        // side of the chord for which the centre was computed.
        const double parcurs = sens > 0 ? Unghi3Puncte(centru, sfarsit, start) : -Unghi3Puncte(centru, start, sfarsit);
        PuncteArc(contur, UnghiInSensulAcelorDeLaAxaX(centru, start), parcurs, raza, centru);
    }

    // An edge of a bent article follows the side's curve when it is longer than 10 mm.
    void AdaugaArculLaturii(TArrayOfTPointF& contur, TKSPointD start, TKSPointD sfarsit) const {
        // The ends are pixels by now, so the centre and the radius of the side must be brought to
        // pixels as well.
        const TKSPointD centruLatura = DinFereastra(FCentru);
        const double unghi = Unghi3Puncte(centruLatura, sfarsit, start), raza = FRaza * FZoom;
        // The limit uses the radius in millimetres and therefore does not depend on the scale. At
        // a radius of 1000, an edge of 0.5 degrees is about 8.7 mm and stays straight, while one
        // of 1 degree is about 17.5 mm and is curved.
        if (LungimeArcDinUnghi(std::min(unghi, 360 - unghi), FRaza) <= 10) return;
        const double sageata = SageataDinRazaPuncte(start, sfarsit, centruLatura, 1, raza);
        if (sageata <= 0.1) return;
        const TKSPointD centru = CentruArc(start, sfarsit, 1, sageata);
        const double parcurs = Unghi3Puncte(centru, sfarsit, start);
        // A sweep above 180 is replaced by the short way round: 350 degrees become -10.
        PuncteArc(contur, UnghiInSensulAcelorDeLaAxaX(centru, start), parcurs > 180 ? parcurs - 360 : parcurs, raza,
                  centru);
    }

    // The circle and the cross are measured in pixels, so the mark keeps its size at any scale.
    // The style and width are set here because the script may have left others.
    void DeseneazaMarcajul() {
        const QPoint centru =
            PixelRotunjit({FParam.PosP.X * FZoom + FParam.DepP.X, FParam.PosP.Y * FZoom + FParam.DepP.Y});
        FSuprafata.FKSPen.SetStyle(psSolid);
        FSuprafata.FKSPen.SetColor(Pal(clRed));
        FSuprafata.FKSPen.SetWidth(2);
        FSuprafata.FKSBrush.SetStyle(bsClear);
        FSuprafata.Circle(centru.x(), centru.y(), 20);
        FSuprafata.FKSPen.SetWidth(1);
        for (QPoint diagonala : {QPoint(14, 14), QPoint(14, -14)})
            FSuprafata.Line(centru - diagonala, centru + diagonala);
    }

    // ---- Texts: x and y are millimetres of the window, dx and dy millimetres of the paper ----

    void TextOut(const QStringList& arg) { Scrie(arg, arg[4]); }
    void TrsTextOut(const QStringList& arg) {
        // The text is translated while it still contains [LENGTH], so the translation is looked up
        // by a constant text and can put the length where its language needs it.
        Scrie(arg, FStare.FNVEng->TradDate()->Traduce(ttTrsTextOutFeronerie, arg[4]));
    }

    void Scrie(const QStringList& arg, QString text) {
        const QString locLungime = u"[LENGTH]"_s;
        // Only the first [LENGTH] is replaced, by the length without decimals.
        if (const qsizetype loc = text.indexOf(locLungime); loc >= 0)
            text.replace(loc, locLungime.size(), FormatFloat(u"0"_s, FParam.LungDinDesen));
        // The text is measured before its offsets are evaluated, so TextW and TextH in them mean
        // this very text; a dx of -TextW/2 shifts it by half its own width.
        FStare.ITextW = FSuprafata.TextWidth(text);
        FStare.ITextH = FSuprafata.TextHeight(text);
        RetineMarimeaTextului();

        // Paper offsets are divided by the scale because Transforma multiplies by it again: at
        // 0.1, a dx of 5 becomes 50 mm of the window and 5 mm on paper.
        TKSPointD colt = Transforma(
            {Valoare(arg[0]) + Valoare(arg[2]) / FParam.Scara, Valoare(arg[1]) + Valoare(arg[3]) / FParam.Scara});
        // The text extends from its point in the direction that the article's own axes have on the paper.
        const TKSPointD directie = Oglindeste({1, 1}, FParam.Flip);
        // TextOut draws from the upper left corner, so a text that should extend to the left is
        // moved back by its width. That is the case when X is flipped and seen from inside, or not
        // flipped and seen from outside, where the view reverses it once.
        if ((directie.X < 0) == FContext.swDesenVedereDinInterior) colt.X -= FStare.ITextW;
        if (directie.Y < 0) colt.Y -= FStare.ITextH;
        FSuprafata.TextOut(RoundSigur(colt.X), RoundSigur(colt.Y), text);
    }

    // ---- Tools; a marked article keeps its own colours ----

    void Brush(const QStringList& arg) {
        if (FParam.ArticolMarcat) {
            FSuprafata.FKSBrush.SetColor(Pal(clLime));
            FSuprafata.FKSBrush.SetStyle(bsSolid);
            return;
        }
        // The same word may name a style or a colour, so it is tried as both. A word that is no
        // colour leaves the brush colour alone.
        SeteazaStilPensula(FSuprafata, arg[0]);
        auto culoare = CuloareDinNumarSauNume(arg[0]);
        if (!culoare) culoare = CuloareDupaNume(arg[0], CuloriDoarPentruPensula);
        if (culoare) FSuprafata.FKSBrush.SetColor(Pal(*culoare));
    }

    void Pen(const QStringList& arg) {
        if (FParam.ArticolMarcat)
            FSuprafata.FKSPen.SetColor(clRed);
        else if (const auto culoare = CuloareDinNumarSauNume(arg[0]))
            FSuprafata.FKSPen.SetColor(Pal(*culoare));
    }

    void Font(const QStringList& arg) {
        // The third argument is the colour, handled apart so that a marked article can override
        // it; the name, the size and the last argument apply to marked articles too.
        SeteazaFontDesen(FSuprafata, arg[0], arg[1], arg[3]);
        if (const auto culoare = FParam.ArticolMarcat ? clRed : CuloareStandardDesen(arg[2]))
            FSuprafata.FKSFont.SetColor(Pal(*culoare));
    }

    TDesenArtFeronerieDinSET& FStare;
    const TParamDesenArtFeronerieDinSet& FParam;
    TVCLCanvasEml& FSuprafata;
    const TVariabile_DefOchiuri& FContext;
    const double FZoom;      // pixels for one millimetre of the window
    const QString FNumeFont; // the canvas's own, which it gets back
    // The leg of the current line: its slant, and its circle when the line is bent.
    double FUnghi = 0;
    TKSPointD FCentru;
    double FRaza = 0;
};

// Static, with the changing values passed in Desen, so that a length can be computed without
// touching what the last drawing left in FUltimul.
double TDesenArtFeronerieDinSET::Evalueaza(const QString& Expresie, const TParamDesenArtFeronerieDinSet& Param,
                                           const TUltimulDesen& Desen, bool RefuzaDivizorZero) {
    const TVariabilaDesen variabile[] = {
        {u"C1", Param.Cuplare1}, {u"C2", Param.Cuplare2},  {u"WS1", Param.WS1},    {u"WS2", Param.WS2},
        {u"DM", Param.Dornmass}, {u"RH", Param.InaltFalt}, {u"RW", Param.LatFalt}, {u"Length", Desen.LungDinDesen},
        {u"TextW", Desen.TextW}, {u"TextH", Desen.TextH},  {u"X", Desen.PosP.X},   {u"Y", Desen.PosP.Y}};
    return EvalueazaArgumentDesen(Expresie, variabile, RefuzaDivizorZero);
}

void TDesenArtFeronerieDinSET::DeseneazaArticolFeronerie(const TParamDesenArtFeronerieDinSet& Param) {
    NV_CHECK(Param.Suprafata);
    TDesenator(*this, Param).Deseneaza();
}

double TDesenArtFeronerieDinSET::CalculeazaLungDinDesen(const TParamDesenArtFeronerieDinSet& Param) {
    // The plain search spares scripts without the command from being split into lines.
    if (Param.sDesen.contains(u"SETLENGTH", Qt::CaseInsensitive))
        for (const QString& linie : LiniiScriptDesen(Param.sDesen)) {
            // Only the part after the last colon is read, so tags do not restrict SETLENGTH, and
            // the first such line decides. With Cuplare1 = 500, "SETLENGTH(Length-20)" gives 480.
            const TApelFunctie apel = ParseazaApelFunctie(linie.section(u':', -1));
            if (SameName(apel.Nume, u"SETLENGTH") && !apel.Param.isEmpty())
                return Evalueaza(apel.Param[0], Param, {Param.PosP, Param.Cuplare1}, true);
        }
    return Param.Cuplare1 > 0 ? Param.Cuplare1 : -100000;
}
