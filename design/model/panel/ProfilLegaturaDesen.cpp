// The drawing of a connecting profile: a filled rectangle, never thinner than one pixel.
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Numere.h"
#include "design/engine/NVEngine.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/panel/Panou.h"
#include "design/orders/ComandaCFU.h"

#include <QScopeGuard>

// Paints the bar as one rectangle after setting the shared drawing model from its panel. The
// viewing side stays set after the call, while the transparency goes back to 1 on leaving, so
// later drawing does not inherit it. The order chooses the brush if colour is wanted and the panel
// has an order; otherwise the fill starts from black.
void TProfilLegatura::Deseneaza(TVCLCanvasEml& Suprafata, double DPI, int DepX, int DepY, double Scara, bool Color) {
    TVariabile_DefOchiuri& model = *FNVEng->VarDefO();
    TPanou* panou = ParintePanou();
    if (panou) model.swDesenVedereDinInterior = panou->DesenVedereInterior();
    model.Transparenta = panou && panou->DesenareTransparentaPrLegAdausTocAcc() ? 7 : 1;
    const auto culoriPline = qScopeGuard([&] { model.Transparenta = 1; });

    Suprafata.FKSPen.SetWidth(model.PDF_PrintOptimized && model.PDF_Transparency ? 3 : 1);
    Suprafata.FKSPen.SetColor(ColorTrs(clBlack));
    Suprafata.FKSPen.SetStyle(psSolid);
    Suprafata.FKSBrush.SetStyle(bsSolid);
    if (Color && panou && panou->ParinteComanda())
        panou->ParinteComanda()->SeteazaBrushProfil(Suprafata, Profil(), true, UnghiDreaptaFaxaDeAxaX());
    else
        Suprafata.FKSBrush.SetColor(ColorTrs(clBlack));

    // At 96 DPI and scale 0.1, 1000 mm give 96 / 25.4 * 0.1 * 1000, about 378 pixels, while 2 mm
    // give 0.76 and are raised to 1.
    const auto pixeli = [zoom = DPI / 25.4 * Scara](double mm) { return RoundSigur(std::max(zoom * mm, 1.0)); };
    Suprafata.Rectangle(DepX, DepY, DepX + pixeli(Width()), DepY + pixeli(Height()));
}
