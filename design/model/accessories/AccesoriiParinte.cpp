// What the script of an accessory is told about the window, opening and sash on which the accessory lies.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/KSClientDataSet.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"

namespace {

// Answers the questions that an accessory's script asks about its surroundings, each by the
// accessory's index. General data such as series, colour and sizes come from ObjDeCareApartine,
// with the order as a substitute for some of them. Data on openings and sashes start from
// OchiDeCareApartine and go through RamaAcc to the ring around the opening, or through
// OchiCuCcvAcc to the opening that holds this ring. Where a link in that path is missing, the
// answer is an empty text, zero, false or null, so a script gets a value for an accessory that
// lies nowhere.
QString CodulRandului(const TDataSet* set) { return set ? ValoareCampText(*set, u"Cod"_s) : QString(); }

// Taking the measure as a member pointer keeps the null test in one place; accessories of the
// order's own list get 0.
double Dimensiune(TObjComanda* pozitie, double (TObjComanda::*masura)()) { return pozitie ? (pozitie->*masura)() : 0; }

} // namespace

TRama* TAccesorii::RamaAcc(int i) const {
    const TOchi* ochi = OchiDeCareApartine(i);
    return ochi ? ochi->RamaInCareEste() : nullptr;
}

TOchi* TAccesorii::OchiCuCcvAcc(int i) const {
    const TRama* rama = RamaAcc(i);
    // Null also when the ring exists but no opening holds it.
    return rama ? rama->FParinteOchi : nullptr;
}

TTermopan TAccesorii::TermopanAcc(int i) const {
    // The nearest glass wins: opening, then window or panel, then the order's default. For a
    // panel's accessory without a window, the opening is sought in the first member before the
    // panel's own glass is used.
    if (const TOchi* ochi = OchiDeCareApartine(i)) return ochi->FTermopan;
    TObjComanda* pozitie = ObjDeCareApartine(i);
    if (const auto* fereastra = dynamic_cast<TFereastraUsa*>(pozitie)) return fereastra->Termopan();
    if (const auto* panou = dynamic_cast<TPanou*>(pozitie)) return panou->Termopan();
    return FParinteCom ? FParinteCom->FTermopanImplicit : TTermopan();
}

const TProfil* TAccesorii::ProfilJosAcc(int i) const {
    TRama* rama = RamaAcc(i);
    if (!rama) return nullptr;
    // The bottom profile is asked from the opening that holds the ring, and from the ring itself
    // only when there is no such opening.
    return rama->FParinteOchi ? rama->FParinteOchi->PProfilJos() : rama->PProfilJos();
}

// ---- Its window, else the list's position, else the order ----

QString TAccesorii::SerieProfileParinte(int i) {
    // For a panel's accessory this is the member on which it lies, so its series comes before the
    // panel's.
    if (const TObjComanda* pozitie = ObjDeCareApartine(i)) return pozitie->FSerieProfile;
    return FParinteCom ? FParinteCom->FSerieProfile : QString();
}

QString TAccesorii::SubSerieProfileParinte(int i) {
    if (const TObjComanda* pozitie = ObjDeCareApartine(i)) return pozitie->FSubSerieProfile;
    return FParinteCom ? FParinteCom->FSubSerieProfile : QString();
}

TCuloareSimplu TAccesorii::CuloareParinte(int i) {
    if (const TObjComanda* pozitie = ObjDeCareApartine(i)) return pozitie->FCuloare;
    return FParinteCom ? FParinteCom->Culoare() : TCuloareSimplu();
}

QString TAccesorii::TermopanParinte(int i) { return TermopanAcc(i).Denumire; }
int TAccesorii::GrosimeTermopanParinte(int i) { return TermopanAcc(i).Grosime; }
double TAccesorii::WidthParinte(int i) { return Dimensiune(ObjDeCareApartine(i), &TObjComanda::Width); }
double TAccesorii::TotalWidthParinte(int i) { return Dimensiune(ObjDeCareApartine(i), &TObjComanda::TotalWidth); }
double TAccesorii::HeightParinte(int i) { return Dimensiune(ObjDeCareApartine(i), &TObjComanda::Height); }
double TAccesorii::TotalHeightParinte(int i) { return Dimensiune(ObjDeCareApartine(i), &TObjComanda::TotalHeight); }
// Null for the order's own list, where the order is the direct parent; CustomComanda returns the
// order in both cases.
TCustomComandaCFU* TAccesorii::ParinteCustomComanda() { return FParinteObj ? Comanda() : nullptr; }
TCustomComandaCFU* TAccesorii::CustomComanda() { return Comanda(); }
// Without an order the view is from inside.
bool TAccesorii::ViewFromInside() { return !Comanda() || Comanda()->FVarDefO->swDesenVedereDinInterior; }

// Takes no index: it describes the owner of the list, so a panel's accessory gets the type of the
// panel and not of its member. A type text other than the three below gives tpNu.
TTipParinte TAccesorii::TipParinte() {
    if (FParinteCom) return tpComanda;
    if (!FParinteObj) return tpNu;
    if (FParinteObj->FTip == u"Fereastra"_s) return tpFereastra;
    if (FParinteObj->FTip == u"Usa"_s) return tpUsa;
    return FParinteObj->FTip == u"UsaBalcon"_s ? tpUsaBalcon : tpNu;
}

// ---- Its opening and sash ----

TCustomOchi* TAccesorii::CustomOchiDeCareApartine(int i) { return OchiDeCareApartine(i); }
TCustomOchi* TAccesorii::CustomOchi2DeCareApartine(int i) { return Ochi2DeCareApartine(i); }

bool TAccesorii::DeschidereExtCcvParinte(int i) {
    TOchi* ochi = OchiCuCcvAcc(i);
    return ochi && ochi->DeschidereExterior();
}

QString TAccesorii::TipDeschidereCcvParinte(int i) {
    TOchi* ochi = OchiCuCcvAcc(i);
    return ochi ? ochi->OpeningType() : QString();
}

QString TAccesorii::CodCcvParinte(int i) {
    TOchi* ochi = OchiDeCareApartine(i);
    if (!ochi) return {};
    // Unlike the methods that use RamaAcc, this starts with the ring held by the accessory's own
    // opening. Without one it takes GetRame(1) of the window when EOchiInToc holds, else the ring
    // in which the opening lies.
    TRama* ccv = ochi->FRama.get();
    if (!ccv) ccv = ochi->EOchiInToc() ? ochi->FParinteFereastraUsa->GetRame(1) : ochi->RamaInCareEste();
    return ccv ? ccv->TopPrCode() : QString();
}

QString TAccesorii::CodRamaJosParinte(int i) {
    const TProfil* profil = ProfilJosAcc(i);
    return profil ? profil->Cod : QString();
}

QString TAccesorii::CodPragParinte(int i) {
    const TProfil* profil = ProfilJosAcc(i);
    // The same profile as in CodRamaJosParinte, but its code is given only when its type passes
    // RO_ProfilPrag; otherwise the text is empty.
    return profil && FNVEng->FunctiiNV()->RO_ProfilPrag(profil->TipProfil) ? profil->Cod : QString();
}

double TAccesorii::DornmassParinte(int i) {
    TRama* rama = RamaAcc(i);
    return rama ? rama->DetaliiCremonDinSet().Dornmass : 0;
}

double TAccesorii::InaltimeManerFaltParinte(int i) {
    TRama* rama = RamaAcc(i);
    return rama ? rama->InaltimeManer(cmFaltCcv) : 0;
}

QString TAccesorii::CodManerIntParinte(int i) {
    TRama* rama = RamaAcc(i);
    // CodulRandului reads the code from the row on which the returned set stands, so it is read at
    // once, before another search can move the set.
    return CodulRandului(rama ? rama->LocateManerInt() : nullptr);
}

QString TAccesorii::CodManerExtParinte(int i) {
    TRama* rama = RamaAcc(i);
    return CodulRandului(rama ? rama->LocateManerExt() : nullptr);
}

double TAccesorii::BucArtFeroInSetParinte(int AIndexAcc, const QString& ACod) {
    // The surrounding ring comes first. Only when no opening holds one is the accessory's own
    // opening asked, and then only if it has a ring; otherwise the quantity is 0.
    if (TOchi* ochiCuCcv = OchiCuCcvAcc(AIndexAcc)) return ochiCuCcv->CantitateArtFeroInSet(ACod);
    TOchi* ochi = OchiDeCareApartine(AIndexAcc);
    return ochi && ochi->FRama ? ochi->CantitateArtFeroInSet(ACod) : 0;
}

double TAccesorii::ParentFrameProfileWidth(int i) {
    const TOchi* ochi = OchiDeCareApartine(i);
    // Measures the upper profile of the window's outer frame, not of the ring around the opening.
    // The window must already have that frame and profile, as neither is tested.
    return ochi ? ochi->FParinteFereastraUsa->Toc()->PProfilSus()->C_Latime : 0;
}
