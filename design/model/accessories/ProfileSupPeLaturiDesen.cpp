// Draws the additional profiles around a window or panel, and the grilles of its ventilation profiles.
#include "KSComponents/drawing/VCLCanvasEml.h"
#include "KSComponents/text/Numere.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/shape/Latura.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

namespace {

using TInPixeli = std::function<TKSPointD(TKSPointD)>;

// Adds the arc's points when the edge has a radius and AdaugaPuncteArc succeeds, otherwise the two
// end points, so a straight edge always contributes exactly two points.
void AdaugaMuchia(TArrayOfTPointF& contur, const TInPixeli& inPixeli, double zoom, TKSPointD start, TKSPointD sfarsit,
                  const TCerc& cerc, bool inSensulAcelor) {
    // From here on the end points are pixels, so the arc's centre is converted and its radius
    // scaled by the zoom to match them.
    start = inPixeli(start), sfarsit = inPixeli(sfarsit);
    if (cerc.Raza > 0 &&
        AdaugaPuncteArc(contur, inSensulAcelor, cerc.Raza * zoom, inPixeli(cerc.Centru), sfarsit, start))
        return;
    contur << QPointF(start.X, start.Y) << QPointF(sfarsit.X, sfarsit.Y);
}

// Walks FP1, FP2, FP3, FP4 and back to FP1. With straight edges that gives five points whose first
// four are the corners in this order, and DeseneazaGrilaVentSusJos relies on those indexes.
TArrayOfTPointF ConturulProfilului(const TProfilSupLatura& profil, const TInPixeli& inPixeli, double zoom,
                                   bool inSensulAcelor) {
    const TKSPointD inceput = inPixeli(profil.FP1);
    TArrayOfTPointF contur{QPointF(inceput.X, inceput.Y)};
    AdaugaMuchia(contur, inPixeli, zoom, profil.FP2, profil.FP3, profil.FCercExt, inSensulAcelor);
    // The inner edge is walked back towards FP1, against the outer one, so its arc needs the
    // opposite direction.
    AdaugaMuchia(contur, inPixeli, zoom, profil.FP4, profil.FP1, profil.FCercInt, !inSensulAcelor);
    return contur;
}

bool EsteGrilaPeProfil(const TAccesoriu* accesoriu) {
    return accesoriu && (accesoriu->TipAccesoriu == TTipAccesoriu::GrilaVentSusProfil ||
                         accesoriu->TipAccesoriu == TTipAccesoriu::GrilaVentJosProfil);
}

} // namespace

void TProfileSupPeLaturi::Deseneaza(TVCLCanvasEml& Suprafata, double DPI, double DepX, double DepY, double ZoomX,
                                    double ZoomY, bool AColor, double GrosimeLinii) {
    if (SpreInterior()) return;
    // The side of view is also stored in the shared FVarDefO, besides being used below for the
    // arcs.
    const bool dinInterior = FVarDefO->swDesenVedereDinInterior = FParinteObj->DesenVedereInterior();
    const bool pentruPDF = FVarDefO->PDF_PrintOptimized && FVarDefO->PDF_Transparency;
    Suprafata.FKSPen.SetStyle(psSolid);
    // The thickness is in millimetres: 0.5 at 254 DPI gives 5 pixels. The transparent PDF takes 3
    // pixels whether or not there is colour.
    Suprafata.FKSPen.SetWidth(pentruPDF ? 3 : AColor ? 1 : RoundSigur(GrosimeLinii * DPI / 25.4));
    if (NrTotalProfile() == 0) return;

    const double latime = FParinteObj->TotalWidth(), stanga = FParinteObj->DxfWidth(), sus = FParinteObj->DxfHeight();
    const TInPixeli inPixeli = [&](TKSPointD p) {
        // Only X depends on the side of view. For Y, with DepY 10, ZoomY 2, sus 0, FC_TotalExtSus
        // 5 and p.Y 20, the result is 10 + 2 * 25 = 60.
        return KSPointD(RoundSigur(DepX + ZoomX * (stanga + CotaVedereIntExt(latime, FC_TotalExtSt + p.X))),
                        RoundSigur(DepY + ZoomY * (sus + FC_TotalExtSus + p.Y)));
    };
    auto* comanda = static_cast<TComandaCFU*>(FParinteObj->ParinteCustomComanda());
    for (const TProfileSupLatura* lista : Liste())
        for (const TProfilSupLatura* profil : lista->ListaProfile()) {
            if (!profil->Vizibil() || profil->FFaraDesen) continue;
            Suprafata.FKSBrush.SetStyle(bsSolid);
            if (AColor && comanda)
                comanda->SeteazaBrushProfil(Suprafata, profil->FProfil, true,
                                            profil->UnghiDreaptaInSensulAcelorDeAxaX());
            else
                Suprafata.FKSBrush.SetColor(AColor ? ColorTrsProfil(profil->FProfil) : ColorTrs(clWhite));
            Suprafata.FKSPen.SetColor(ColorTrs(clBlack));

            // A bow of the other sign and a view from the other side each reverse the arc, so the
            // two together cancel out.
            const bool inSensulAcelor = (lista->FLatura->FDirBolta > 0) == dinInterior;
            const TArrayOfTPointF contur = ConturulProfilului(*profil, inPixeli, ZoomX, inSensulAcelor);
            Suprafata.PolygonF(contur);
            // The grille comes after the profile's polygon, which would otherwise cover it.
            if (EsteGrilaPeProfil(AccesoriuOrizontal(*profil))) DeseneazaGrilaVentSusJos(Suprafata, contur, AColor);
        }
}

void TProfileSupPeLaturi::DeseneazaGrilaVentSusJos(TVCLCanvasEml& Suprafata, const TArrayOfTPointF& polAdaus,
                                                   bool AColor) {
    if (!dynamic_cast<TFereastraUsa*>(FParinteObj) || polAdaus.size() < 4) return;
    // The grille leaves a quarter of the profile's height along its edges and a whole height at its ends.
    const int margineY = RoundSigur((polAdaus[0].y() - polAdaus[1].y()) / 4);
    // The sign follows the outline's horizontal direction, as a mirrored view may run from right
    // to left.
    const int margineX = 4 * std::abs(margineY) * (polAdaus[3].x() >= polAdaus[0].x() ? 1 : -1);

    const TPenMode modAnterior = Suprafata.FKSPen.Mode();
    // pmNot inverts the pixels under the pen, so the outline shows on a dark profile too. The
    // previous mode is put back at the end, or later outlines would be inverted as well.
    if (AColor) Suprafata.FKSPen.SetMode(pmNot);
    Suprafata.FKSPen.SetStyle(psSolid);
    Suprafata.FKSPen.SetColor(ColorTrs(clBlack));
    Suprafata.FKSBrush.SetColor(ColorTrs(clBlack));
    Suprafata.FKSBrush.SetStyle(bsVertical);
    Suprafata.PolygonF({polAdaus[0] + QPointF(margineX, -margineY), polAdaus[1] + QPointF(margineX, margineY),
                        polAdaus[2] + QPointF(-margineX, margineY), polAdaus[3] + QPointF(-margineX, -margineY)});
    Suprafata.FKSBrush.SetStyle(bsSolid);
    Suprafata.FKSPen.SetMode(modAnterior);
}
