// Lines, expressions, colours and fonts of the hardware's drawing scripts.
#include "design/editing/hardware/ScriptDesen.h"

#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Expresii.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Numere.h"
#include "platform/base/TextRules.h"

namespace {

constexpr TCuloareNumita CuloriStandard[] = {{u"BLACK", clBlack}, {u"WHITE", clWhite},   {u"RED", clRed},
                                             {u"GREEN", clGreen}, {u"SILVER", clSilver}, {u"MAROON", clMaroon}};

// SeteazaFontDesen looks for these words anywhere inside its style text, so one text can switch on
// several of them.
constexpr std::pair<QStringView, TFontStyle> StiluriFont[] = {
    {u"BOLD", fsBold}, {u"ITALIC", fsItalic}, {u"UNDERLINE", fsUnderline}, {u"STRIKEOUT", fsStrikeOut}};

} // namespace

QStringList LiniiScriptDesen(const QString& Script) {
    QStringList linii = RanduriInListaStringuri(Script);
    // Only the start of a line is tested, so "//" after a call stays part of that line.
    linii.removeIf([](const QString& linie) { return linie.startsWith(u"//"); });
    return linii;
}

double EvalueazaArgumentDesen(const QString& Expresie, std::span<const TVariabilaDesen> Variabile,
                              bool RefuzaDivizorZero) {
    // A miss returns false and leaves valoare untouched. Names are compared with SameName, so
    // letter case does not matter.
    const auto cauta = [&](QStringView nume, double& valoare) {
        const auto gasita =
            std::ranges::find_if(Variabile, [&](const TVariabilaDesen& v) { return SameName(v.Nume, nume); });
        if (gasita != Variabile.end()) valoare = gasita->Valoare;
        return gasita != Variabile.end();
    };
    // The caller cannot tell a failed evaluation from an expression whose value really is 0.
    return TExpresie(Expresie, RefuzaDivizorZero).EvalueazaCu(cauta).value_or(0);
}

std::optional<TColor> CuloareDupaNume(const QString& Cuvant, std::span<const TCuloareNumita> Culori) {
    for (const TCuloareNumita& culoare : Culori)
        if (SameName(culoare.Nume, Cuvant)) return culoare.Culoare;
    // An empty result means that the table lacks the word, which leaves the caller free to try
    // another table.
    return {};
}

std::optional<TColor> CuloareStandardDesen(const QString& Cuvant) { return CuloareDupaNume(Cuvant, CuloriStandard); }

void SeteazaStilPensula(TVCLCanvasEml& Suprafata, const QString& Cuvant) {
    if (SameName(Cuvant, u"CLEAR")) Suprafata.FKSBrush.SetStyle(bsClear);
    if (SameName(Cuvant, u"SOLID")) Suprafata.FKSBrush.SetStyle(bsSolid);
}

void SeteazaFontDesen(TVCLCanvasEml& Suprafata, const QString& Marime, const QString& Nume, const QString& Stil) {
    // Size goes first: when the conversion throws, name and style have not been touched yet.
    if (!Marime.isEmpty()) Suprafata.FKSFont.SetSize(IntregDinText(Marime));
    if (!Nume.isEmpty()) Suprafata.FKSFont.SetName(Nume);
    if (Stil.isEmpty()) return;
    // The set starts empty and replaces the old style as a whole. "bold italic" gives both styles,
    // while a text with none of the four words removes every style.
    TSet<TFontStyle> stiluri;
    for (const auto& [cuvant, stil] : StiluriFont)
        if (Stil.contains(cuvant, Qt::CaseInsensitive)) stiluri.Include(stil);
    Suprafata.FKSFont.SetStyle(stiluri);
}

void PregatesteSuprafata(TVCLCanvasEml& Suprafata, double X, double Y) {
    // A new pen drops whatever width, colour or style an earlier drawing left behind.
    Suprafata.FKSPen = TVCLPenEml();
    Suprafata.FKSBrush.SetColor(clWhite);
    Suprafata.FKSBrush.SetStyle(bsSolid);
    Suprafata.MoveTo(RoundSigur(X), RoundSigur(Y));
}

TKSPointD Oglindeste(TKSPointD P, TFlipTypes Flip) {
    // The signs must change before the exchange. With fltFlipX and fltFlipDiagonal, (3, 5) becomes
    // (-3, 5) and then (5, -3); exchanging first would give (-5, 3).
    if (Flip.Contains(fltFlipX)) P.X = -P.X;
    if (Flip.Contains(fltFlipY)) P.Y = -P.Y;
    if (Flip.Contains(fltFlipDiagonal)) std::swap(P.X, P.Y);
    return P;
}

// For example, (2.5, 3.5) becomes the pixel (2, 4).
QPoint PixelRotunjit(TKSPointD P) { return {RoundSigur(P.X), RoundSigur(P.Y)}; }
