// The message about an arch that is tighter than its profile: for a radius, a side, a shape.
#include "design/model/shape/Curbura.h"

#include "KSComponents/text/Mesaje.h"
#include "containers/NVTrsStringsV2.h"
#include "design/model/shape/FormaNereg.h"

namespace {

double RazaMinima(const TProfil& profil) {
    if (profil.RazaCurburaMin < 1) return profil.C_Total;
    return std::min(profil.C_Total, std::max(profil.C_Geam, double(profil.RazaCurburaMin)));
}

} // namespace

QString MesajCurburaImposibila(double raza, const TProfil& profil, const TNVTrsStringsV2& rs) {
    const double minima = RazaMinima(profil);
    if (raza >= minima - TolerantaCalcul) return {};
    return FormateazaMesaj(
        rs.rsRazaDeCurburaPreaMicaXMinX,
        {QString::number(int(std::max(raza, 0.0) + TolerantaCalcul)), QString::number(int(std::ceil(minima)))});
}

// Towards the inside of an arch that bulges inwards the radius grows.
QString MesajCurburaImposibila(const TLatura& latura, const TProfil& profil) {
    if (latura.NuAreBolta() || latura.FDirBolta < 0) return {};
    return MesajCurburaImposibila(latura.RazaCerc(), profil, *latura.FRS);
}

QString MesajCurburaImposibila(const TFormaNereg& forma, const TFormaNereg* inlocuita) {
    for (const TLatura* latura : forma) {
        const QString mesaj = MesajCurburaImposibila(*latura, latura->FProfil);
        if (mesaj.isEmpty()) continue;
        const auto nuEraMaiBuna = [&](const TLatura* veche) {
            return !MesajCurburaImposibila(*veche, veche->FProfil).isEmpty() &&
                   veche->RazaCerc() <= latura->RazaCerc() + TolerantaCalcul;
        };
        if (!inlocuita || std::ranges::none_of(inlocuita->Laturi(), nuEraMaiBuna)) return mesaj;
    }
    return {};
}
