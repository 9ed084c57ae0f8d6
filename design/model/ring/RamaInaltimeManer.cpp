// The handle height of a sash. The espagnolette's row stores it as measured in the rebate; users and drawings also want
// it from the edge of the sash and from the edge of the window.
#include "design/model/ring/Rama.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Latura.h"
#include "design/model/shape/Orientare.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

#include <algorithm>

namespace {

bool ManerPeOrizontala(const TRama& rama) { return EsteOrizontala(rama.FPozLaturaManer); }

// The side of the sash from which the height is measured.
TPozitieProfilSDSJ LaturaDeReferinta(const TRama& rama) {
    if (!ManerPeOrizontala(rama)) return ppJos;
    return rama.FRefLaturaManer == ppDr ? ppDr : ppSt;
}

// The side of a shape that carries the handle; null without one.
const TLatura* LaturaManerului(const TRama& rama) { return rama.FN() ? rama.FN()->FLaturaManerCcv : nullptr; }

// From the edge of the sash to its rebate, along the side that carries the handle. Where that side meets a slanted one,
// this is not the width of the lip.
double DeLaMargineLaFalt(TRama& rama, TPozitieProfilSDSJ referinta) {
    const TLatura* latura = LaturaManerului(rama);
    if (!latura) return rama.PProfilLatura(referinta)->C_Buza;
    if (latura->AreBolta()) return (latura->LengthProfile() - latura->LengthProfileC(cpBuza)) / 2;
    const bool deLaInceput = rama.ManerMasuratDeLaInceput();
    const TKSPointD capat = deLaInceput ? latura->P1() : latura->P2();
    const TKSPointD inFalt = deLaInceput ? latura->P1C(cpBuza) : latura->P2C(cpBuza);
    const TKSPointD opus = deLaInceput ? latura->P2() : latura->P1();
    const double peLatura = (inFalt.X - capat.X) * (opus.X - capat.X) + (inFalt.Y - capat.Y) * (opus.Y - capat.Y);
    return RotunjesteLa(-6, peLatura / latura->Length());
}

// What a measure adds to the height in the rebate.
double AdausPesteFalt(TRama& rama, TTipCotaManer masura) {
    if (masura == cmFaltCcv) return 0;
    const TPozitieProfilSDSJ referinta = LaturaDeReferinta(rama);
    const double panaLaFalt = DeLaMargineLaFalt(rama, referinta);
    if (masura == cmMargineCcv) return panaLaFalt;
    TFereastraUsa& fereastra = *rama.FParinteFereastraUsa;
    const TProfileSupPeLaturi& adaosuri = *fereastra.FPrSup;
    const TLatura* latura = LaturaManerului(rama);
    if (referinta == ppJos)
        return fereastra.Height() + adaosuri.FC_TotalExtJos - (latura ? latura->PJos().Y : rama.Bottom()) + panaLaFalt;
    if (referinta == ppDr)
        return fereastra.Width() + adaosuri.FC_TotalExtDr - (latura ? latura->PDr().X : rama.Right()) + panaLaFalt;
    return (latura ? latura->PSt().X : rama.Left()) + panaLaFalt + adaosuri.FC_TotalExtSt;
}

double MijloculLaturiiManerului(TRama& rama, TTipCotaManer masura) {
    const TLatura* latura = LaturaManerului(rama);
    if (rama.FN() && (!latura || (masura == cmDeJos && rama.FPozLaturaManer == ppJos))) return 0;
    const double inFalt = latura                    ? latura->LengthProfileC(cpBuza) / 2
                          : ManerPeOrizontala(rama) ? rama.FOchi->WidthCota(cpBuza) / 2
                                                    : rama.FOchi->HeightCota(cpBuza) / 2;
    return inFalt + AdausPesteFalt(rama, masura);
}

void ScrieInaltimea(const TRama& rama, TDataSet* randuri, int cota) {
    if (!randuri || !randuri->Active() ||
        !rama.FFunctiiNV->LocateTipArticol_RO_CremonSauBroasca(*randuri, rama.FParinteOchi->FActiv))
        return;
    randuri->Edit();
    randuri->FieldByName(u"InaltimeManer"_s).SetAsInteger(cota);
    randuri->FieldByName(u"InaltimeManerCeruta"_s).SetAsInteger(cota);
    randuri->Post();
}

bool AreRanduri(const TRama& rama) { return rama.FParinteOchi && rama.FParinteOchi->FcdsSetFer; }

// The sash of the other leaf, when this one is inactive.
TRama* CerceveaActivaVecina(const TRama& rama) {
    if (!rama.FParinteOchi || rama.FParinteOchi->FActiv) return nullptr;
    return rama.FParinteOchi->OchiActivOricare()->FRama.get();
}

} // namespace

// ---- Reading ----

int TRama::InaltimeManerGasitInSet(TDataSet& DataSet, bool swCorecteazaDacaEsteDinCota) {
    TField& inaltime = DataSet.FieldByName(u"InaltimeManer"_s);
    const QString referinta = CitesteCampText(DataSet, u"Referinta"_s);
    const bool dinCota = CitesteCampText(DataSet, u"Latura"_s) == u"Maner"_s &&
                         (referinta == u"JosDr"_s || referinta == u"JosDrLeg"_s) &&
                         CitesteCampFloat(DataSet, u"Cota"_s, 0) > 0;
    if (!dinCota) return inaltime.AsInteger();
    const int cota = ValoareCampInt(DataSet, u"Cota"_s);
    if (swCorecteazaDacaEsteDinCota && inaltime.AsInteger() != cota) {
        const bool eraInEditare = DataSet.State() != dsBrowse;
        if (!eraInEditare) DataSet.Edit();
        inaltime.SetAsInteger(cota);
        if (!eraInEditare) DataSet.Post();
    }
    return cota;
}

int TRama::InaltimeManerDinSet(TDetaliiCremon& Detalii) {
    Detalii.Reset();
    TDataSet* rand = LocateCremonSauBroasca();
    if (TRama* activa = rand ? nullptr : CerceveaActivaVecina(*this)) rand = activa->LocateCremonSauBroasca();
    if (!rand) return 0;

    const auto real = [&](const QString& camp) { return CitesteCampFloat(*rand, camp, 0); };
    Detalii.Cod = ValoareCampText(*rand, u"Cod"_s);
    Detalii.TipArt = ValoareCampText(*rand, u"TipArticol"_s);
    Detalii.Latura = ValoareCampText(*rand, u"Latura"_s);
    Detalii.Referinta = ValoareCampText(*rand, u"Referinta"_s);
    Detalii.Evitare1Bandou = ValoareCampInt(*rand, u"Evitare1Bandou"_s);
    Detalii.Evitare2Bandou = ValoareCampInt(*rand, u"Evitare2Bandou"_s);
    Detalii.InaltimeManerCeruta = ValoareCampInt(*rand, u"InaltimeManerCeruta"_s);
    if (Detalii.InaltimeManerCeruta < 0) Detalii.InaltimeManerCeruta = ValoareCampInt(*rand, u"InaltimeManer"_s);
    Detalii.InaltimeManerFalt = InaltimeManerGasitInSet(*rand, false);
    Detalii.Punct = {real(u"PunctX"_s), real(u"PunctY"_s)};
    Detalii.Dornmass = float(real(u"Dornmass"_s));
    if (const TDataSet* caseta = Detalii.Dornmass == 0 ? LocateCasetaManer() : nullptr) {
        Detalii.CodCasetaManer = ValoareCampText(*caseta, u"Cod"_s);
        Detalii.Dornmass = float(CitesteCampFloat(*caseta, u"Dornmass"_s, 0));
    }
    return std::max(RoundSigur(Detalii.InaltimeManerFalt), 0);
}

int TRama::InaltimeManerDinSet() {
    TDetaliiCremon detalii;
    return InaltimeManerDinSet(detalii);
}

int TRama::InaltimeManerCerutaDinSet() {
    TDetaliiCremon detalii;
    InaltimeManerDinSet(detalii);
    return detalii.InaltimeManerCeruta;
}

float TRama::InaltimeManer(TTipCotaManer TipCota, TDetaliiCremon& DetaliiCremon) {
    const int inFalt = InaltimeManerDinSet(DetaliiCremon);
    if (!FParinteOchi) return 0;
    if (inFalt != 0 || DetaliiCremon.TipArt.isEmpty()) return float(inFalt + AdausPesteFalt(*this, TipCota));
    DetaliiCremon.InaltimeManerFalt = MijloculLaturiiManerului(*this, TipCota);
    return float(DetaliiCremon.InaltimeManerFalt);
}

float TRama::InaltimeManer(TTipCotaManer TipCota) {
    TDetaliiCremon detalii;
    return InaltimeManer(TipCota, detalii);
}

float TRama::InaltimeManerSiPtInactiv(TTipCotaManer TipCota, TDetaliiCremon& DetaliiCremon) {
    TRama* activa = LocateCremonSauBroasca() ? nullptr : CerceveaActivaVecina(*this);
    return activa ? activa->InaltimeManer(TipCota, DetaliiCremon) : InaltimeManer(cmFaltCcv, DetaliiCremon);
}

bool TRama::ManerMasuratDeLaInceput() const {
    const TLatura* latura = LaturaManerului(*this);
    if (!latura) return false;
    const TPozitieProfilSDSJ referinta = LaturaDeReferinta(*this);
    if (referinta == ppJos) return latura->FY > latura->YDr();
    return referinta == ppDr ? latura->FX > latura->XDr() : latura->FX < latura->XDr();
}

// ---- Writing ----

void TRama::SeteazaInaltimeManerInSet(int CotaLaFalt) {
    if (AreRanduri(*this)) FParinteOchi->ReintroduceSeturileFeronerie(CotaLaFalt);
}

void TRama::SeteazaInaltimeManerInSet(int Cota, TTipCotaManer TipCota) {
    if (FParinteOchi) SeteazaInaltimeManerInSet(RoundSigur(Cota - AdausPesteFalt(*this, TipCota)));
}

void TRama::SeteazaInaltimeManerInSetFortat(int CotaLaFalt) {
    if (AreRanduri(*this)) ScrieInaltimea(*this, FParinteOchi->cdsSetFerOchiActiv(), CotaLaFalt);
}

void TRama::SeteazaInaltimeManerInSetOrigFortat(int CotaLaFalt) {
    if (AreRanduri(*this)) ScrieInaltimea(*this, FParinteOchi->OchiActivOricare()->FcdsSetFerOrig.get(), CotaLaFalt);
}

void TRama::CorecteazaInaltimeManer() {
    TDataSet* rand = LocateCremonSauBroasca();
    if (!rand) return;
    TField& inaltime = rand->FieldByName(u"InaltimeManer"_s);
    const double jumatate = CitesteCampFloat(*rand, u"MaxFalt"_s, 0) / 2;
    const double pesteManer = CitesteCampFloat(*rand, u"LungFalt"_s, 0) - inaltime.AsInteger();
    if (jumatate <= 0 || jumatate >= inaltime.AsInteger() || jumatate >= pesteManer) return;
    rand->Edit();
    inaltime.SetAsInteger(TruncDupaRotunjire(jumatate));
    rand->Post();
}

// ---- The handle's place in the window ----

float TRama::CotaManerDeSusSt(TDetaliiCremon& DetaliiCremon) {
    const double cota = InaltimeManer(cmMargineCcv, DetaliiCremon);
    if (cota == 0) return 0;
    const TPozitieProfilSDSJ latura =
        FFunctiiNV->PozitieLaturaDupaCampulLaturaFero(DetaliiCremon.Latura, *FParinteOchi);
    const TPozitieProfilSDSJ referinta =
        FFunctiiNV->PozitieLaturaDupaCampulReferintaFero(DetaliiCremon.Referinta, latura, *FParinteOchi);
    if (EsteOrizontala(latura))
        return float(referinta == ppSt ? Left() + cota : referinta == ppDr ? Right() - cota : 0);
    if (latura == ppSt || latura == ppDr)
        return float(referinta == ppSus ? Top() + cota : referinta == ppJos ? Bottom() - cota : 0);
    return 0;
}

double TRama::XMijlocLatManer() {
    const TLatura* latura = FN() ? FN()->FLaturaManerCcv : nullptr;
    return latura ? latura->XMijloc() : Left() + Width() / 2;
}

double TRama::YFaltJosPropriuLatManer() {
    const TLatura* latura = FN() && FParinteOchi ? FN()->FLaturaManerCcv : nullptr;
    return latura ? latura->YFaltJosPropriu() : Bottom() - PProfilJos()->C_Buza;
}

double TRama::DifSuduraCapatReferintaManer() {
    const TProfil* profil = FN() ? PProfilLatura(FPozLaturaManer) : nullptr;
    const TComandaCFU* comanda = ParinteComanda();
    TDataSet* debitare = comanda ? comanda->FcdsDimDebGen.get() : nullptr;
    if (!profil || !debitare || !debitare->Active()) return 0;
    debitare->SetFiltered(false);
    if (!debitare->Locate(u"PrimulCodUnicElement;IDUnicProfil"_s,
                          {FParinteFereastraUsa->CodUnicElement(), profil->IDUnicProfil}))
        return 0;
    // End A is the start of the side, going clockwise.
    const bool dinDreapta = FRefLaturaManer == ppDr;
    const bool laCapatulA = FPozLaturaManer == ppSt || (FPozLaturaManer == ppSus && !dinDreapta) ||
                            (FPozLaturaManer == ppJos && dinDreapta);
    return CitesteCampFloat(*debitare, laCapatulA ? u"C_DifA"_s : u"C_DifB"_s, 0) +
           CitesteCampFloat(*debitare, laCapatulA ? u"C_SuduraA"_s : u"C_SuduraB"_s, 0);
}
