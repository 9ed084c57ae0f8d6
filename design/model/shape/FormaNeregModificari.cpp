// Changes of an irregular shape: moving, scaling and offsetting it, splitting and removing sides, mirrored and turned
// copies, and other profiles for its sides.
#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/accessories/ProfileSupLatura.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/window/FereastraUsa.h"
#include "platform/base/Check.h"

namespace {

void LimiteazaLaSemicerc(TLatura& latura) { latura.FHBolta = std::min(latura.FHBolta, latura.Length() / 2); }

// Gives an arched side the height that the circle has over its present ends.
void PastreazaCercul(TLatura& latura, const TDreaptaSauCerc& cerc) {
    if (latura.AreBolta())
        latura.FHBolta = SageataDinRazaPuncte(latura.P1(), latura.P2(), cerc.PCC, latura.FDirBolta, cerc.Raza);
}

void PuneLiniilePeContur(TFormaNereg& forma) {
    for (TLatura* latura : forma)
        for (TTipCotaProfil tipCota : {cpTotal, cpGeam, cpInt, cpFalt, cpBuza}) latura->SetP1C(tipCota, latura->P1());
}

void PreiaCodurile(TProfil& profil, const TProfil* sursa) {
    if (!sursa) return;
    profil.Cod = sursa->Cod;
    profil.Varianta = sursa->Varianta;
    profil.CodOtel = sursa->CodOtel;
}

// Gives the second part of a split side an empty list of additional profiles, linked between its neighbours'.
void LeagaProfileSupNoi(TLatura& noua) {
    TProfileSupLatura* inainte = noua.FLSt->FProfileSupLatura.get();
    if (!inainte) return;
    noua.FProfileSupLatura = std::make_unique<TProfileSupLatura>(&noua, false, inainte->FParinteObj);
    TProfileSupLatura* lista = noua.FProfileSupLatura.get();
    lista->FPrSupSt = inainte;
    lista->FPrSupDr = noua.FLDr->FProfileSupLatura.get();
    inainte->FPrSupDr = lista;
    if (lista->FPrSupDr) lista->FPrSupDr->FPrSupSt = lista;
}

} // namespace

void TFormaNereg::Deplaseaza(double DepX, double DepY) {
    for (TLatura* latura : *this) latura->FX += DepX, latura->FY += DepY;
}

void TFormaNereg::Repozitioneaza() {
    const TLimite limite = DeterminaMargini(cp0);
    Deplaseaza(-limite.XMin, -limite.YMin);
}

void TFormaNereg::Scaleaza(double ZoomX, double ZoomY) {
    for (TLatura* latura : *this) {
        if (latura->FHBolta == 0) continue;
        const double sageataPeCoarda = latura->FHBolta / latura->Length();
        latura->FHBolta = RoundSigur(
            std::hypot(latura->LengthX() * sageataPeCoarda * ZoomY, latura->LengthY() * sageataPeCoarda * ZoomX));
    }
    for (TLatura* latura : *this) {
        latura->FX *= ZoomX, latura->FXC_Total *= ZoomX;
        latura->FY *= ZoomY, latura->FYC_Total *= ZoomY;
    }
    for (TLatura* latura : *this) LimiteazaLaSemicerc(*latura);
    Repozitioneaza();
}

void TFormaNereg::ScaleazaLaturileCuCota(double ACota, double ACotaSupSus) {
    if (EsteCuDouaLaturi() || (std::abs(ACota) <= 0.1 && std::abs(ACotaSupSus) <= 0.1)) return;
    const TArrayOfTLatura laturi = Laturi();
    const TLatura* sus = LaturaSus();
    std::vector<TDreaptaSauCerc> mutate;
    for (const TLatura* latura : laturi)
        mutate.push_back(latura->DreaptaSauCercDr(latura == sus ? ACota + ACotaSupSus : ACota));

    const size_t numar = laturi.size();
    for (size_t i = 0; i < numar; ++i) {
        const TKSPointD colt = PunctIntersectieDreaptaSauCerc(mutate[(i + numar - 1) % numar], mutate[i], mutate[i].P1);
        if (colt.IsNotNaN()) laturi[i]->SetP1(colt);
    }
    for (size_t i = 0; i < numar; ++i) PastreazaCercul(*laturi[i], mutate[i]);
    for (TLatura* latura : laturi) latura->FUnghi = latura->UnghiCuLatSt();
}

void TFormaNereg::SetXPunctLaturaSelectata(double Value) { MutaPunctulSelectat({Value, FLaturaSelectata->FY}); }
void TFormaNereg::SetYPunctLaturaSelectata(double Value) { MutaPunctulSelectat({FLaturaSelectata->FX, Value}); }

void TFormaNereg::MutaPunctulSelectat(TKSPointD P) {
    FLaturaSelectata->SetP1(P);
    for (TLatura* latura : {FLaturaSelectata, FLaturaSelectata->FLSt})
        if (latura->AreBolta()) LimiteazaLaSemicerc(*latura);
    Repozitioneaza();
    CalculeazaPuncteInterioare();
}

void TFormaNereg::ImparteInDoua(TLatura* L, double ALungLaturaL) {
    const TKSPointD taietura = L->PLaDistDeP1PeBolta(ALungLaturaL == 0 ? L->LengthProfile() / 2 : ALungLaturaL);
    double sageataNoua = 0;
    if (L->AreBolta()) {
        const double raza = L->RazaCerc();
        sageataNoua = SageataDinRaza(false, raza, DistantaPuncte(taietura, L->P2()));
        L->FHBolta = SageataDinRaza(false, raza, DistantaPuncte(L->P1(), taietura));
    }

    TLatura* noua = InsereazaLatura(L, taietura.X, taietura.Y, sageataNoua, L->FDirBolta, L->FswPrag);
    noua->FProfil = L->FProfil;
    if (L->FParinteFereastraUsa) noua->FProfil.IDUnicProfil = L->FParinteFereastraUsa->GenereazaIDUnicProfil(1);
    L->FProfil.ReseteazaImbColtDr();
    L->FProfil.PrindereMecDr = true;
    noua->FProfil.ReseteazaImbColtSt();
    noua->FProfil.PrindereMecSt = true;
    LeagaProfileSupNoi(*noua);
}

void TFormaNereg::ExcludeLatura(TLatura* L) {
    TLatura *anterioara = L->FLSt, *urmatoarea = L->FLDr;
    if (anterioara == urmatoarea) return;
    const TDreaptaSauCerc inainte = anterioara->DreaptaSauCerc(), dupa = urmatoarea->DreaptaSauCerc();
    const TKSPointD colt = PunctIntersectieDreaptaSauCerc(inainte, dupa, L->P1());
    if (!colt.IsNotNaN()) return;

    ScoateLatura(L);
    urmatoarea->SetP1(colt);
    PastreazaCercul(*anterioara, inainte);
    PastreazaCercul(*urmatoarea, dupa);
}

std::unique_ptr<TFormaNereg> TFormaNereg::CopieForma(bool AOglindireStDr) const {
    std::unique_ptr<TFormaNereg> copie;
    const TLatura* colt = FLatura;
    do {
        // The mirrored ring runs backwards: each of its sides is the one that ended at its corner.
        const TLatura* model = AOglindireStDr ? colt->FLSt : colt;
        const double x = AOglindireStDr ? -colt->FX : colt->FX;
        if (copie)
            copie->AdaugaLatura(x, colt->FY, model->FHBolta, model->FDirBolta, model->FswPrag);
        else
            copie = std::make_unique<TFormaNereg>(x, colt->FY, model->FHBolta, model->FDirBolta, model->FswPrag,
                                                  nullptr, FNVEng);
        colt = AOglindireStDr ? colt->FLSt : colt->FLDr;
    } while (colt != FLatura);
    PuneLiniilePeContur(*copie);
    return copie;
}

std::unique_ptr<TFormaNereg> TFormaNereg::FormaRotita(double Unghi, bool AOglindireStDr) const {
    auto copie = CopieForma(AOglindireStDr);
    for (TLatura* latura : *copie) latura->SetP1(RotestePunct({}, latura->P1(), InRadiani(Unghi)));
    copie->Repozitioneaza();
    PuneLiniilePeContur(*copie);
    return copie;
}

// ---- Profiles and owners ----

void TFormaNereg::SchimbaProfile(const std::vector<TProfil>& ListaProfile) {
    NV_CHECK(!ListaProfile.empty());
    size_t numar = 0;
    for (TLatura* latura : *this) latura->FProfil = ListaProfile[std::min(numar++, ListaProfile.size() - 1)];
}

void TFormaNereg::SchimbaCodVariantaProfile(const TProfil* PProfilToc, const TProfil* PProfilPrag) {
    for (TLatura* latura : *this) {
        if (latura->FswPrag && PProfilPrag)
            PreiaCodurile(latura->FProfil, PProfilPrag);
        else if (!latura->FswPrag || FFunctiiNV->RO_ProfilToc(latura->FProfil.TipProfilConsDeb))
            PreiaCodurile(latura->FProfil, PProfilToc);
    }
}

void TFormaNereg::SchimbaCodVariantaProfile(const TProfil& PProfil) {
    const auto felul = [this](const TProfil& profil) {
        return std::pair(FFunctiiNV->RO_ProfilCcvBandou(profil.TipProfilConsDeb),
                         FFunctiiNV->RO_ProfilCcvInversor(profil.TipProfilConsDeb));
    };
    for (TLatura* latura : *this)
        if (felul(latura->FProfil) == felul(PProfil)) PreiaCodurile(latura->FProfil, &PProfil);
}

void TFormaNereg::SchimbaCodVariantaProfileImpartire(const TProfil* PProfilBnd, const TProfil* PProfilStulp) {
    for (TImpartLat& bandou : FDimImpartLat)
        PreiaCodurile(bandou.Profil,
                      FFunctiiNV->RO_ProfilStulp(bandou.Profil.TipProfilConsDeb) ? PProfilStulp : PProfilBnd);
}

void TFormaNereg::SchimbaCuloarePlacare(const TCuloare& Culoare) {
    for (TLatura* latura : *this) latura->FProfil.SchimbaCuloarePlacare(Culoare);
}

void TFormaNereg::Set_CuloarePlcObs(const QString& AObs, const QString& ACulDeVerificat) {
    for (TLatura* latura : *this) latura->FProfil.Set_CuloarePlcObs(AObs, ACulDeVerificat);
}

void TFormaNereg::SetParinteOchi(TOchi* AOchi) {
    for (TLatura* latura : *this) latura->SetParinteOchi(AOchi);
}

void TFormaNereg::SetParinteFerUsa(TFereastraUsa* AFereastraUsa) {
    for (TLatura* latura : *this) latura->FParinteFereastraUsa = AFereastraUsa;
}
