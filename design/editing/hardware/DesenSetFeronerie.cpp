// Runs the drawing scripts of a catalogue set: Draw and Draw2 place an article on the first or second sash, Set passes a
// variable to the articles' scripts.
#include "design/editing/hardware/DesenSetFeronerie.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/Numere.h"
#include "design/editing/hardware/DesenArtFeronerie.h"
#include "platform/base/TextRules.h"

namespace {

// The letters may come in any order and case: "vo" flips both ways. Other letters have no effect,
// and an empty text means no flip.
TFlipTypes FlipDinLitere(const QString& litere) {
    TFlipTypes flip;
    if (litere.contains(u'O', Qt::CaseInsensitive)) flip.Include(fltFlipOriz);
    if (litere.contains(u'V', Qt::CaseInsensitive)) flip.Include(fltFlipVert);
    if (litere.contains(u'D', Qt::CaseInsensitive)) flip.Include(fltFlipDiagonal);
    return flip;
}

// One drawing of one set.
struct TDesenSet {
    // The fields are filled by position in DeseneazaSetFeronerie, so a change of their order here
    // must be made there too.
    TDesenArtFeronerie& Articole;
    TVCLCanvasEml& Suprafata;
    TDataSet& cdsDesenArt;
    // DPI and Scara make the zoom; DepX, DepY and DepX2 are pixels, while the remaining ones are
    // the millimetre values that scripts can name.
    double DPI, DepX, DepY, DepX2, DHW, Scara, LatFalt, InaltFalt, LatFalt2;
    bool OpusX, OpusY;

    // The rebate's sizes have a short and a long name for the same value, so "RW/2" and
    // "RabbetWidth/2" agree.
    double Valoare(const QString& expresie) const {
        const TVariabilaDesen variabile[] = {
            {u"RW", LatFalt},          {u"RH", InaltFalt},           {u"RW2", LatFalt2},         {u"DHW", DHW},
            {u"RabbetWidth", LatFalt}, {u"RabbetHeight", InaltFalt}, {u"RabbetWidth2", LatFalt2}};
        return EvalueazaArgumentDesen(expresie, variabile);
    }

    // The arguments are code, x, y, width, height and flags.
    void Draw(const QStringList& arg, double origineX, double latimeFalt) const {
        // Locate leaves the table on the article's row, which is the row that the article drawer
        // reads. A code that is not found draws nothing, though the command still counts as run.
        if (!cdsDesenArt.Locate(u"Cod_Mag"_s, arg[0])) return;
        const double x = Valoare(arg[1]), y = Valoare(arg[2]), zoom = DPI / 25.4 * Scara;
        // On an opposite opening the place is measured from the other edge: x = 100 in a rebate
        // 800 wide becomes 700. At 96 DPI and a scale of 0.1 that is about 265 pixels from
        // origineX.
        Articole.DeseneazaArticolFeronerie(Suprafata, DPI, origineX + (OpusX ? latimeFalt - x : x) * zoom,
                                           DepY + (OpusY ? InaltFalt - y : y) * zoom, Scara, FlipDinLitere(arg[5]), x,
                                           y, Valoare(arg[3]), Valoare(arg[4]), LatFalt, InaltFalt, OpusX, OpusY,
                                           cdsDesenArt);
    }

    // Returns whether the command was recognised with its exact number of arguments. Draw2 counts
    // as not run when there is no second sash.
    bool Executa(const TApelFunctie& apel) const {
        const auto este = [&](QStringView nume, int nrArgumente) {
            return SameName(apel.Nume, nume) && apel.Param.size() == nrArgumente;
        };
        if (este(u"Draw", 6))
            Draw(apel.Param, DepX, LatFalt);
        else if (este(u"Draw2", 6) && DepX2 != TDesenSetFeronerie::FaraCanatulDoi)
            Draw(apel.Param, DepX2, LatFalt2);
        else if (este(u"Set", 2))
            Articole.Variabile.SetValue(apel.Param[0], apel.Param[1]);
        else
            return false;
        return true;
    }

    bool Ruleaza(const QString& script) const {
        bool reusit = false;
        // The |= runs each line regardless of earlier results; a short-circuiting || would stop
        // drawing after the first success.
        for (const QString& linie : LiniiScriptDesen(script)) reusit |= Executa(ParseazaApelFunctie(linie));
        return reusit;
    }
};

} // namespace

bool TDesenSetFeronerie::DeseneazaSetFeronerie(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY,
                                               double DepX2, double DHW, double Scara, int LatFalt, int InaltFalt,
                                               int LatFalt2, TDataSet& cdsDesenSetFer, TDataSet& cdsDesenArt,
                                               const QString& DoarArticolulCurent, bool swDeschidereOpusaX,
                                               bool swDeschidereOpusaY) {
    PregatesteSuprafata(Suprafata, DepX, DepY);
    const TDesenSet desen{*FDesenArtFer,
                          Suprafata,
                          cdsDesenArt,
                          DPI,
                          DepX,
                          DepY,
                          DepX2,
                          DHW,
                          Scara,
                          double(LatFalt),
                          double(InaltFalt),
                          double(LatFalt2),
                          swDeschidereOpusaX,
                          swDeschidereOpusaY};
    // A given script replaces the table completely: cdsDesenSetFer is not read and its cursor does
    // not move.
    if (!DoarArticolulCurent.isEmpty()) return desen.Ruleaza(DoarArticolulCurent);

    const auto camp = [&](const QString& nume) -> const TField& { return cdsDesenSetFer.FieldByName(nume); };
    // The fields are looked up once and then show the values of whichever row the loop has
    // reached.
    const TField &minX = camp(u"MinX"_s), &maxX = camp(u"MaxX"_s), &minY = camp(u"MinY"_s), &maxY = camp(u"MaxY"_s);
    const TField& script = camp(u"Desen"_s);
    bool reusit = false;
    // Several rows may hold the same size; their scripts all run, in the table's order, over one
    // another. The cursor ends behind the last row.
    for (cdsDesenSetFer.First(); !cdsDesenSetFer.Eof(); cdsDesenSetFer.Next())
        if (ValoriInIntervale(LatFalt, minX.AsInteger(), maxX.AsInteger(), InaltFalt, minY.AsInteger(),
                              maxY.AsInteger()))
            reusit |= desen.Ruleaza(script.AsString());
    return reusit;
}
