// The message about an arch that is tighter than its profile: for a radius, a side, a shape.
#include "design/model/shape/Curbura.h"

#include "KSComponents/text/Mesaje.h"
#include "containers/NVTrsStringsV2.h"
#include "design/model/shape/FormaNereg.h"

QString MesajCurburaImposibila(double raza, const TProfil& profil, const TNVTrsStringsV2& rs) {
    constexpr double Toleranta = 0.01;
    if (raza >= profil.C_Total - Toleranta) return {};
    const int intreaga = int(std::max(raza, 0.0) + Toleranta), minima = int(std::ceil(profil.C_Total));
    return FormateazaMesaj(rs.rsRazaDeCurburaPreaMicaXMinX, {QString::number(intreaga), QString::number(minima)});
}

// Towards the inside of an arch that bulges inwards the radius grows.
QString MesajCurburaImposibila(const TLatura& latura, const TProfil& profil) {
    if (latura.NuAreBolta() || latura.FDirBolta < 0) return {};
    return MesajCurburaImposibila(latura.RazaCerc(), profil, *latura.FRS);
}

QString MesajCurburaImposibila(const TFormaNereg& forma, const TFormaNereg* inlocuita) {
    if (inlocuita && !MesajCurburaImposibila(*inlocuita).isEmpty()) return {};
    for (const TLatura* latura : forma)
        if (const QString mesaj = MesajCurburaImposibila(*latura, latura->FProfil); !mesaj.isEmpty()) return mesaj;
    return {};
}
