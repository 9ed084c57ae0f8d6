// The steps of a designer, through the editors.
#include "samples/orders/Designer.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/IDUnic.h"
#include "containers/BazaDateCDS.h"
#include "design/editing/changes/ImpartNereg.h"
#include "design/editing/creation/CreareCercevea.h"
#include "design/editing/creation/CreareFerUsa.h"
#include "design/editing/creation/CrearePanou.h"
#include "design/editing/creation/CreareProfilLeg.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/FormaNereg.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"

namespace {

// Ends a failed step by joining what was attempted, the editor's reason and the whole engine log
// into one EDesignRefused. Because it does not return, callers can dereference the editor's result
// straight after their check, with no else branch.
[[noreturn]] void Refused(const TNVEngine& engine, const QString& what, const QString& reason) {
    throw EDesignRefused(what + u" was refused: "_s + reason + u" "_s + engine.Log.join(u" | "_s));
}

// Without a shape: a rectangle.
TFereastraUsa& Create(TComandaCFU& order, TPanou* panel, TTipCreareFerUsa kind, double width, double height,
                      int pieces = 1, std::unique_ptr<TFormaNereg> shape = {}) {
    TCreareFerUsa editor(order.FNVEng);
    // The panel is null for a window that stands directly in the order. AddPanelOfTwo passes its
    // panel here, so both of its windows are created inside it.
    editor.SetariInitiale(order, panel, kind);
    editor.FDimX = width;
    editor.FDimY = height;
    editor.SetNrBuc(pieces);
    if (shape) {
        editor.AdaugaFormaNereg(std::move(shape));
        // Adding a shape does not choose it. The index is that of the last shape in the list,
        // where the new one sits: with 5 shapes after the call it is 4.
        editor.FNrFormaAleasa = editor.NrFormeNereg() - 1;
    }
    // A null FerUsa marks the refusal, and Mesaj then holds the type and text that go into the
    // exception.
    const TCreareFerUsa::TCreata made = editor.CreazaFereastraUsa();
    if (!made.FerUsa)
        Refused(*order.FNVEng, u"The window"_s, QString::number(made.Mesaj.Tip) + u" "_s + made.Mesaj.sMesaj);
    return *made.FerUsa;
}

} // namespace

std::unique_ptr<TComandaCFU> NewOrder(TNVEngine& engine, const QString& serie, const QString& subSerie) {
    TBazaDateCDS& catalogue = *engine.TabConsDeb();
    // The catalogue's data sets work by their current row. The series is set first, then the
    // cursor is put on the row of the sub-series, because the lambda below reads whichever row is
    // current.
    NV_CHECK(catalogue.SeteazaSerie(serie));
    NV_CHECK(catalogue.cdsSetariSeriiProfile.Locate(u"SerieProfile;SubSerie"_s, {serie, subSerie}));
    const auto setting = [&](const QString& column) {
        return ValoareCampText(catalogue.cdsSetariSeriiProfile, column);
    };
    // These two searches yield no value themselves. They place the cursors from which
    // CodTipScurgere and Termopan are read further down, so they must come before the defaults are
    // built.
    NV_CHECK(catalogue.cdsScurgere.Locate(u"TipScurgere"_s, setting(u"TipScurgere"_s)));
    NV_CHECK(catalogue.cdsTipuriUmplutura.Locate(u"Denumire"_s, setting(u"DenumireTermopan"_s)));

    const TDateComandaNoua defaults{.NrOferta = 1,
                                    .Fisier = u"Proba.cfu"_s,
                                    .IDUnicOferta = GenereazaIDUnic(),
                                    .Serie = serie,
                                    .SubSerie = subSerie,
                                    .Culoare = {setting(u"Culoare"_s)},
                                    .TipMontaj = setting(u"TipMontaj"_s),
                                    .CodTipScurgere = ValoareCampText(catalogue.cdsScurgere, u"Cod"_s),
                                    .TipScurgere = setting(u"TipScurgere"_s),
                                    .TipSGToc = setting(u"TipSGToc"_s),
                                    .TipSGCcv = setting(u"TipSGCcv"_s),
                                    .GrupaFer = setting(u"GrupaFeronerie"_s),
                                    .Termopan = TTermopan::CreateFromDataSet(catalogue.cdsTipuriUmplutura),
                                    .ValutaDeCalcul = u"RON"_s};
    auto order = std::make_unique<TComandaCFU>(defaults, &engine);
    // The chained assignment stores the implicit markup set in the order and binds the reference
    // to that field. Both lookups below therefore use exactly the set that the order records.
    QString& markupSet = order->FDenSetAdausuri = engine.SetariNV()->ConsumSiOferta_cbxSetAdausuriImplicit;
    order->SetAdausuri(engine.FunctiiNV()->CautaAdausPentruPreluareOrig(markupSet, serie));
    order->SetAdausuriMontaj(engine.FunctiiNV()->CautaAdausMontajPentruPreluareOrig(markupSet, serie));
    return order;
}

TFereastraUsa& AddFixedWindow(TComandaCFU& order, double width, double height, int pieces) {
    return Create(order, nullptr, tcfuFereastra, width, height, pieces);
}

TFereastraUsa& AddTwoLeaves(TComandaCFU& order, double width, double height) {
    TFereastraUsa& window = AddFixedWindow(order, width, height);
    // No distance is given, so the bar goes to the middle. With the default 1400 x 1400 the point
    // is (700, 700), inside the single opening that exists at this moment.
    Divide(window, width / 2, height / 2, true, 0, TTipPrImplicitImpartire::Stulp);
    // A quarter of the width, 350 of 1400, lies well inside the left half. The middle, 700, would
    // now fall on the bar instead of in glass. PutSash's result is returned because the window may
    // have been rebuilt.
    return PutSash(window, width / 4, height / 2, mdOBS);
}

TFereastraUsa& AddArchedWindow(TComandaCFU& order, double width, double height, double arch) {
    auto shape = std::make_unique<TFormaNereg>(0, arch, arch, 1, false, nullptr, order.FNVEng);
    // Each side is given by its end point, with y growing downwards. For 1200 x 1600 and an arch
    // of 300 these are (1200, 300), (1200, 1600) and (0, 1600), so the straight parts begin 300
    // below the top.
    shape->AdaugaLatura(width, arch);
    shape->AdaugaLatura(width, height);
    shape->AdaugaLatura(0, height);
    // Runs after the last side has been added, since it works on the outline as it then stands.
    // The finished shape is then moved into Create, and the local pointer is empty afterwards.
    shape->CalculeazaPuncteInterioare();
    return Create(order, nullptr, tcfuFereastra, width, height, 1, std::move(shape));
}

TFereastraUsa& AddArchedWithMullion(TComandaCFU& order, double width, double height, double arch) {
    TFereastraUsa& window = AddArchedWindow(order, width, height, arch);
    // Halfway down the straight part, below the arch: (300 + 1600) / 2 = 950. The same height
    // serves for the division and for the sash, as an upright bar does not change it.
    const double y = (arch + height) / 2;
    Divide(window, width / 2, y, true);
    return PutSash(window, width / 4, y, mdOBD);
}

TFereastraUsa& AddTransomOverSash(TComandaCFU& order, double width, double height, double transom) {
    TFereastraUsa& window = AddFixedWindow(order, width, height);
    Divide(window, width / 2, height / 2, false, transom);
    // The middle of the lower opening: with a transom at 400 in a height of 1400, y is 900. The x
    // of the centre remains usable because the bar lies flat.
    return PutSash(window, width / 2, (transom + height) / 2, mdOBD);
}

TFereastraUsa& AddDoor(TComandaCFU& order, double width, double height) {
    return PutSash(Create(order, nullptr, tcfuUsa, width, height), width / 2, height / 2, mdOD);
}

TPanou& AddPanelOfTwo(TComandaCFU& order, double width, double height) {
    const TRezultatCrearePanou made = TCrearePanou(order.FNVEng, &order).CreazaPanou();
    if (!made.Panou) Refused(*order.FNVEng, u"The panel"_s, made.Mesaj.sMesaj);
    TPanou& panel = *made.Panou;

    // Keeps the position number and not the reference, so that the left window can be looked up
    // again in the panel after the later steps have changed it.
    const int left = Create(order, &panel, tcfuFereastra, width, height).Pozitie();
    // The left window is selected before the connector editor receives the panel. The editor is
    // told nothing else about where the profile belongs, only its direction.
    panel.SetPozFereastraUsaSel(left);
    TCreareProfilLeg connector(order.FNVEng);
    connector.Initializeaza(&panel, ppVERTICAL);
    if (!connector.CreazaProfil()) Refused(*order.FNVEng, u"The connecting profile"_s, {});
    Create(order, &panel, tcfuFereastra, width, height);
    // The sash comes last, once both windows and the connector stand. The window is fetched by its
    // number, and PutSash's result is not needed because the panel is what is returned.
    PutSash(*panel.GetFereastraUsaDupaPozitie(left), width / 2, height / 2, mdOBS);
    return panel;
}

TOchi& OpeningAt(TFereastraUsa& window, double x, double y) {
    for (TOchi* opening : window.FOchiuri) {
        // The comparisons are strict, so a point on an edge belongs to no opening. They use the
        // four bounds and not the outline, so for an arched window choose a point below the arch.
        const bool inside = x > opening->Left() && x < opening->Right() && y > opening->Top() && y < opening->Bottom();
        // The bounds alone do not decide: an opening without glass is passed over even when it
        // contains the point. The first match in list order wins.
        if (inside && TFereastraUsa::EOchiCuGeam(opening)) return *opening;
    }
    throw EDesignRefused(u"No glass at %1, %2"_s.arg(x).arg(y));
}

void Divide(TFereastraUsa& window, double x, double y, bool upright, double at, TTipPrImplicitImpartire bar) {
    // This reference is kept through the edit, because the check at the end counts the parts of
    // this same opening.
    TOchi& opening = OpeningAt(window, x, y);
    window.SelecteazaOchi(opening.FNrOchi);
    TImpartNereg editor(window.FNVEng);
    // The direction is the reverse of what one might expect: an upright bar is asked for with
    // ppORIZONTAL and a lying one with ppVERTICAL. The connecting profile in AddPanelOfTwo, by
    // contrast, is upright with ppVERTICAL.
    editor.InitializariDupaCreare(&window, 2, {}, upright ? ppORIZONTAL : ppVERTICAL);
    editor.SeteazaFiltruProfil(bar);
    // Zero leaves the editor's own middle position untouched. AddTransomOverSash passes 400 here.
    if (at > 0) editor.SetSimplu_EditDim(at);
    editor.ButtonOKClick();
    // Success is read from the model and not from the editor: the opening must now consist of two
    // parts.
    if (opening.NrOchiuri() != 2) Refused(*window.FNVEng, u"The division"_s, {});
}

TFereastraUsa& PutSash(TFereastraUsa& window, double x, double y, TModDeschidere mode) {
    window.SelecteazaOchi(OpeningAt(window, x, y).FNrOchi);
    TCreareCercevea editor(window.FNVEng);
    editor.InitializariDupaCreare(window, mode);
    if (!editor.PuneCerceveaua()) Refused(*window.FNVEng, u"The sash"_s, editor.MesajEroare());
    // Callers must continue with this reference, since the one passed in may name a window that
    // has been replaced. The same holds for references to openings taken before the call.
    return *editor.Finalizeaza();
}
