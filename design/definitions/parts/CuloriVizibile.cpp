// Colours that may be offered, and the applied colours of a base colour.
#include "design/definitions/parts/CuloriVizibile.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/drawing/Culori.h"
#include "KSComponents/text/ListeTexte.h"
#include "design/definitions/engine/FunctiiSimple.h"
#include "platform/base/Exception.h"

// Decides which rows of a colour table may be offered and adapts the applied colours of a
// TCuloareSimplu to its base colour. One row test serves both the check of a given colour and the
// search for the first one. The functions work by moving the cursor of the caller's datasets and
// leave it where the search ended. For a base colour, the kind read from its row chooses which
// applied colours are cleared and which are kept or replaced.
static const QString CampCuloare = u"Culoare"_s, CampZone = u"ZoneOf"_s;

// Of the current row, but for the zones.
static bool SePoateOferi(const TDataSet& culori, const QStringList& acceptate) {
    const QString nume = culori.FieldByName(CampCuloare).AsString();
    return !nume.isEmpty() && CitesteCampText(culori, u"ExVizualizare"_s).isEmpty() &&
           (acceptate.isEmpty() || acceptate.contains(nume));
}

bool LocateCuloareVizibila(TDataSet& culori, const QString& culoare, const QString& acceptate,
                           const QString& zoneOfertare) {
    // Returns before touching the table, so the cursor stays where it was and even a closed table
    // accepts an empty name.
    if (culoare.isEmpty()) return true;
    // The order matters: Locate runs only on an open table, and the tests after it read the row it
    // found. On false, the cursor may still have moved to the colour.
    return culori.Active() && culori.Locate(CampCuloare, culoare) &&
           SePoateOferi(culori, ImparteTextInListaCurata(acceptate)) &&
           ZoneComune(zoneOfertare, CitesteCampText(culori, CampZone));
}

// On success the cursor stays on the row found, from which the callers read; on failure it is at
// the end.
static bool PrimaCuloare(TDataSet& culori, const QStringList& acceptate) {
    for (culori.First(); !culori.Eof(); culori.Next())
        if (SePoateOferi(culori, acceptate)) return true;
    return false;
}

bool PozitioneazaPrimaCuloareVizibila(TDataSet& culori, const QString& acceptate, const QString& filtruZone) {
    // The filter stays on after the return, so later searches in this dataset see only the
    // filtered rows. A table without the zone column keeps the filter it had.
    if (culori.FindField(CampZone)) {
        culori.SetFilter(filtruZone);
        culori.SetFiltered(true);
    }
    return PrimaCuloare(culori, ImparteTextInListaCurata(acceptate));
}

void CompleteazaCuloareDupaTipCuloriApl(TCuloareSimplu& culoare, TDataSet& culori, TDataSet& culoriApl,
                                        const QString& acceptateFlt, const QString& acceptateExt,
                                        const QString& acceptateInt) {
    // Also places the cursor on the row from which the kind is read below.
    if (!culori.Locate(CampCuloare, culoare.Baza)) return;

    enum TTratare { Golita, Completata };
    // By the base colour's kind; 5 has a rule of its own.
    static constexpr struct {
        // The order is inner, outer, Flt, the reverse of the function's parameters. The row's
        // position is the kind, so the empty entry at 5 must stay to keep 6 and 7 in place.
        TTratare Int, Ext, Flt;
    } tratari[] = {
        {Golita, Golita, Golita},         {Completata, Completata, Completata}, {Completata, Completata, Completata},
        {Completata, Completata, Golita}, {Completata, Completata, Golita},     {},
        {Completata, Golita, Golita},     {Golita, Completata, Golita}};
    constexpr int DoarUnaAplicata = 5;

    const int tip = CitesteCampInt(culori, u"TipCuloriApl"_s, 0);
    // The table has entries for 0 to 7; 8 or -1 throws before any applied colour has been changed.
    if (tip < 0 || tip >= int(std::size(tratari)))
        throw Exception(u"Valoare TipCuloriApl netratata: "_s + QString::number(tip));

    const auto completeaza = [&](QString& nume, const QString& acceptate) {
        const QStringList lista = ImparteTextInListaCurata(acceptate);
        // A row without a name stands for "none".
        if (culoriApl.Locate(CampCuloare, nume) && (nume.isEmpty() || SePoateOferi(culoriApl, lista))) return;
        // The search leaves the cursor on the row whose name is then read; when nothing may be
        // offered, the colour becomes empty.
        nume = PrimaCuloare(culoriApl, lista) ? culoriApl.FieldByName(CampCuloare).AsString() : QString();
    };
    if (tip == DoarUnaAplicata) {
        // An inner colour that may not be offered is cleared and not replaced by another, which
        // lets the outer one stay.
        if (!LocateCuloareVizibila(culoriApl, culoare.AplInt, acceptateInt, {})) culoare.AplInt.clear();
        // When both are set, the inner colour wins.
        if (!culoare.AplInt.isEmpty()) culoare.AplExt.clear();
        culoare.AplFlt.clear();
        return;
    }
    const auto trateaza = [&](TTratare tratare, QString& nume, const QString& acceptate) {
        if (tratare == Golita) {
            nume.clear();
        } else {
            completeaza(nume, acceptate);
        }
    };
    // For kind 6 the inner colour is kept or replaced and the other two are cleared; for kind 3
    // only Flt is cleared.
    trateaza(tratari[tip].Int, culoare.AplInt, acceptateInt);
    trateaza(tratari[tip].Ext, culoare.AplExt, acceptateExt);
    trateaza(tratari[tip].Flt, culoare.AplFlt, acceptateFlt);
}
