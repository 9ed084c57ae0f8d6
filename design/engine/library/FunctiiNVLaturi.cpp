// The four sides of an opening: where hinges and handle lie, what the hardware tables' keywords mean, turning and naming
// positions; and a few questions about the sides of shapes.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/text/Numere.h"
#include "containers/NVTrsStringsV2.h"
#include "design/definitions/parts/ProfilSupLatura.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/opening/Ochi.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Orientare.h"
#include "platform/base/Check.h"

namespace {

using RS = TNVTrsStringsV2;

// One position with its neighbours. LaDreapta is the next side clockwise and LaStanga the previous
// one, as seen when facing the side from the middle: to the right of the bottom lies the left
// side.
struct TPozitie {
    TPozitieProfilSDSJ Opusa, LaStanga, LaDreapta;
    int Numar; // clockwise from the top
    QString RO, EN, ENDetaliat;
};

// The enum value is the row number, so the rows must keep the order of TPozitieProfilSDSJ. The
// table is static, which keeps the returned reference valid.
const TPozitie& Pozitie(TPozitieProfilSDSJ poz, bool inverseazaStDr = false) {
    static const TPozitie pozitii[] = {
        {ppNu, ppNu, ppNu, 0, {}, {}, {}},                     // ppNu
        {ppJos, ppSt, ppDr, 1, u"Sus"_s, u"T"_s, u"Top"_s},    // ppSus
        {ppSus, ppDr, ppSt, 3, u"Jos"_s, u"B"_s, u"Bottom"_s}, // ppJos
        {ppDr, ppJos, ppSus, 4, u"St"_s, u"L"_s, u"Left"_s},   // ppSt
        {ppSt, ppSus, ppJos, 2, u"Dr"_s, u"R"_s, u"Right"_s},  // ppDr
    };
    NV_CHECK(poz < std::size(pozitii));
    // Reversing exchanges left and right alone: ppSt gives the row of ppDr, while ppSus stays. The
    // whole row changes, number and neighbours included.
    return pozitii[inverseazaStDr && (poz == ppSt || poz == ppDr) ? pozitii[poz].Opusa : poz];
}

struct TTextPozitie {
    QString RO;
    // Pointers to members, not texts: the wording is read from FRS at each call, so this static
    // table holds no language of its own.
    QString RS::*Scurt;
    QString RS::*Larg;
};
const TTextPozitie TextePozitii[] = {
    {u"St"_s, &RS::rsPPStanga, &RS::rsStanga},
    {u"Dr"_s, &RS::rsPPDreapta, &RS::rsDreapta},
    {u"Sus"_s, &RS::rsPPSus, &RS::rsSus},
    {u"Jos"_s, &RS::rsPPJos, &RS::rsJos},
    {u"O"_s, &RS::rsPPOrizontal, &RS::rsPPDenOrizontal},
    {u"V"_s, &RS::rsPPVertical, &RS::rsPPDenVertical},
};

// The two ends of a side: its upper or left one, its lower or right one.
TPozitieProfilSDSJ CapatSusSt(TPozitieProfilSDSJ latura) {
    if (latura == ppNu) return ppNu;
    // A horizontal side ends at left and right, so its first end is ppSt; for the others it is
    // ppSus.
    return EsteOrizontala(latura) ? ppSt : ppSus;
}
// ppNu stays ppNu, because its row names itself as the opposite.
TPozitieProfilSDSJ CapatJosDr(TPozitieProfilSDSJ latura) { return Pozitie(CapatSusSt(latura)).Opusa; }

} // namespace

// ---- Hinges and handle ----

TPozitieProfilSDSJ TFunctiiNV::PozitieLaturaBalamale(TModDeschidere mod) const {
    // All other rules on hinges and handles in these methods start from this choice. A mode that
    // is not named here has no hinge side and gives ppNu.
    if (TSetModDeschidere{mdOBS, mdOS, mdCBD, mdCD, mdCRD, mdPVTVS}.Contains(mod)) return ppSt;
    if (TSetModDeschidere{mdOBD, mdOD, mdCBS, mdCS, mdCRS, mdPVTVD}.Contains(mod)) return ppDr;
    if (mod == mdBJOS) return ppJos;
    return mod == mdBSUS || mod == mdPVT ? ppSus : ppNu;
}

TLaturaManer TFunctiiNV::PozitieLaturaManerDupaModDeschidere(TModDeschidere mod) const {
    const TPozitieProfilSDSJ balamale = PozitieLaturaBalamale(mod);
    // The handle lies opposite the hinges. The second value is the lower or right end, which is
    // the same for both sides since they are parallel: hinges on the left give ppDr and ppJos,
    // hinges at the top give ppJos and ppDr.
    return {PozitieProfilOpus(balamale), CapatJosDr(balamale)};
}

// The end belongs to the hinge side: hinges on the left give ppSus, hinges at the top give ppSt.
TPozitieProfilSDSJ TFunctiiNV::PozitieLaturaLateralSusSt(TModDeschidere mod) const {
    return CapatSusSt(PozitieLaturaBalamale(mod));
}

TPozitieProfilSDSJ TFunctiiNV::PozitieLaturaLateralJosDr(TModDeschidere mod) const {
    return CapatJosDr(PozitieLaturaBalamale(mod));
}

TLatura* TFunctiiNV::DeterminaLaturaBalamale(TFormaNereg& forma, TModDeschidere mod) const {
    return forma.LaturaDupaPozitie(PozitieLaturaBalamale(mod));
}

// ---- Keywords of the hardware tables ----

TPozitieProfilSDSJ TFunctiiNV::PozitieLaturaDupaCampulLaturaFero(const QString& latura, TModDeschidere mod,
                                                                 TPozitieProfilSDSJ posLatBal,
                                                                 TPozitieProfilSDSJ posLatManer) const {
    if (latura == u"Maner") return posLatManer;
    if (latura == u"OpusManer") return PozitieProfilOpus(posLatManer);
    if (latura == u"Balamale") return posLatBal;
    if (latura == u"OpusBalamale") return PozitieProfilOpus(posLatBal);
    // These two depend on the opening mode and take no notice of the hinge side passed in.
    if (latura == u"SusSt") return PozitieLaturaLateralSusSt(mod);
    if (latura == u"JosDr") return PozitieLaturaLateralJosDr(mod);
    // What is left may be a plain position such as "Sus"; an unknown word gives ppNu.
    return PozProfilDinPozitieProfilRO(latura);
}

TPozitieProfilSDSJ TFunctiiNV::PozitieLaturaDupaCampulLaturaFero(const QString& latura, TOchi& ochi) const {
    const TModDeschidere mod = ochi.FModDeschidere;
    const TLaturaManer maner =
        ochi.FRama ? ochi.FRama->PozLaturaManerChiarSiFaraManer() : PozitieLaturaManerDupaModDeschidere(mod);
    return PozitieLaturaDupaCampulLaturaFero(latura, mod, PozitieLaturaBalamale(mod), maner.Latura);
}

TPozitieProfilSDSJ TFunctiiNV::PozitieLaturaDupaCampulReferintaFero(const QString& referinta,
                                                                    TPozitieProfilSDSJ posLatura,
                                                                    TPozitieProfilSDSJ posLatManer,
                                                                    TPozitieProfilSDSJ posLatBal) const {
    // Without a side there is no reference on it, not even for keywords that look only at handle
    // or hinges.
    if (posLatura == ppNu) return ppNu;
    // The ending "Leg" makes no difference to the position: "LatManerLeg" is read as "LatManer".
    // The view points into referinta and is valid as long as that text.
    const QStringView reper = referinta.endsWith(u"Leg") ? QStringView(referinta).chopped(3) : QStringView(referinta);
    // Here the ends are those of posLatura, not of the hinge side as with the same word in
    // PozitieLaturaDupaCampulLaturaFero. The "CotaManer" words are compared in full and so are not
    // recognised with "Leg" behind them.
    if (reper == u"SusSt" || referinta == u"CotaManerSusSt") return CapatSusSt(posLatura);
    if (reper == u"JosDr" || referinta == u"CotaManerJosDr") return CapatJosDr(posLatura);
    if (reper == u"LatManer") return posLatManer;
    if (reper == u"LatOpusManer") return PozitieProfilOpus(posLatManer);
    if (reper == u"LatBal") return posLatBal;
    return reper == u"LatOpusBal" ? PozitieProfilOpus(posLatBal) : ppNu;
}

TPozitieProfilSDSJ TFunctiiNV::PozitieLaturaDupaCampulReferintaFero(const QString& referinta,
                                                                    TPozitieProfilSDSJ posLatura, TOchi& ochi) const {
    const TPozitieProfilSDSJ balamale = PozitieLaturaBalamale(ochi.FModDeschidere);
    // The handle side is taken as the opposite of the hinges; the opening's frame is not asked.
    return PozitieLaturaDupaCampulReferintaFero(referinta, posLatura, PozitieProfilOpus(balamale), balamale);
}

// ---- Turning and naming positions ----

TPozitieProfilSDSJ TFunctiiNV::PozitieProfilOpus(TPozitieProfilSDSJ poz) const { return Pozitie(poz).Opusa; }
// One step against the clock, as PozitieProfilDr is one with it; four steps lead back to the
// start, and ppNu stays ppNu.
TPozitieProfilSDSJ TFunctiiNV::PozitieProfilSt(TPozitieProfilSDSJ poz) const { return Pozitie(poz).LaStanga; }
TPozitieProfilSDSJ TFunctiiNV::PozitieProfilDr(TPozitieProfilSDSJ poz) const { return Pozitie(poz).LaDreapta; }
int TFunctiiNV::PozitieProfilCaNumar(TPozitieProfilSDSJ poz) const { return Pozitie(poz).Numar; }

// With the flag set, ppSt is named "Dr" and ppDr "St"; the same holds for the two English forms
// below.
QString TFunctiiNV::PozitieProfilRO(TPozitieProfilSDSJ poz, bool inverseazaStDr) const {
    return Pozitie(poz, inverseazaStDr).RO;
}
QString TFunctiiNV::PozitieProfilEN(TPozitieProfilSDSJ poz, bool inverseazaStDr) const {
    return Pozitie(poz, inverseazaStDr).EN;
}
QString TFunctiiNV::PozitieProfilENDetaliat(TPozitieProfilSDSJ poz, bool inverseazaStDr) const {
    return Pozitie(poz, inverseazaStDr).ENDetaliat;
}

QString TFunctiiNV::PozitieProfilOVRO(TPozitieProfil poz) const {
    if (poz == ppDIAGONAL) return {};
    return poz == ppORIZONTAL ? u"O"_s : u"V"_s;
}

// The reverse of PozitieProfilRO without its flag. The match is exact, capitals included.
TPozitieProfilSDSJ TFunctiiNV::PozProfilDinPozitieProfilRO(const QString& pozitieRO) const {
    for (TPozitieProfilSDSJ poz : {ppSus, ppJos, ppSt, ppDr})
        if (Pozitie(poz).RO == pozitieRO) return poz;
    return ppNu;
}

// Also accepts "O" and "V" from PozitieProfilOVRO, which are directions and have no
// TPozitieProfilSDSJ. Unknown words give an empty text.
QString TFunctiiNV::PozitieProfilTradus(const QString& pozProfilRO) const {
    const auto text = std::ranges::find(TextePozitii, pozProfilRO, &TTextPozitie::RO);
    return text == std::end(TextePozitii) ? QString() : FRS->*text->Scurt;
}

// ppNu has an empty name, which is not in TextePozitii, so its translation is empty as well.
QString TFunctiiNV::PozitieProfilTradus(TPozitieProfilSDSJ poz) const { return PozitieProfilTradus(Pozitie(poz).RO); }

QString TFunctiiNV::PozitieProfilTradusLarg(const QString& pozProfilRO) const {
    const auto text = std::ranges::find(TextePozitii, pozProfilRO, &TTextPozitie::RO);
    return text == std::end(TextePozitii) ? QString() : FRS->*text->Larg;
}

// ---- Sides and bars of shapes ----

TPozitieProfilSDSJ TFunctiiNV::PozitieProfilBandouSDSJ(TOchi& ochi, int indexBnd) const {
    const TImpartLat* bandou = ochi.PImpartLatNereg(indexBnd);
    // A missing bar is treated as diagonal and so leaves with ppNu on the next line; past that
    // point the bar is certain to exist.
    const TPozitieProfil directie = bandou ? bandou->PozitieStrictaProfilOV() : ppDIAGONAL;
    if (directie != ppVERTICAL) return directie == ppORIZONTAL ? ppSus : ppNu;
    const TOchi* inainte = ochi.GetOchiuri(indexBnd);
    // A vertical bar counts as left unless it is a post and the opening of the same index is
    // inactive; then it counts as right.
    return RO_ProfilStulp(bandou->Profil.TipProfil) && inainte && inainte->Inactiv() ? ppDr : ppSt;
}

// The side is compared by address, so it must come from the sash's own shape. A side of the outer
// frame has to be translated first, as LaturaNeregTocAreManer does.
bool TFunctiiNV::LaturaNeregAreManer(TRama& rama, TLatura* latura) const {
    return latura && rama.FParinteOchi && rama.FParinteOchi->FFerAreManer && rama.FN() &&
           rama.FN()->FLaturaManerCcv == latura;
}

bool TFunctiiNV::LaturaNeregTocAreManer(TOchi& ochiToc, TLatura* latura) const {
    if (!latura) return false;
    return std::ranges::any_of(ochiToc.FParinteFereastraUsa->CcvSort(), [&](TRama* ccv) {
        const TFormaNereg* forma = ccv->FParinteOchi->FFormaNereg.get();
        // The sash's opening has its own side objects, so the side is found again through the
        // profile's identifier and then followed to the matching side of the sash.
        TLatura* subCcv = forma ? forma->LaturaDupaIDProfil(latura->FProfil.IDUnicProfil) : nullptr;
        return subCcv && LaturaNeregAreManer(*ccv, ccv->LaturaCcvDupaLaturaToc(subCcv));
    });
}

TLatura* TFunctiiNV::LaturaPrSupLat(const TProfilSupLatura& prSupLat) const {
    const TFormaNereg* forma = nullptr;
    // The parent may be a window or a panel, each with its own shape of added profiles. Any other
    // parent, or none, leaves the shape empty and the result null.
    if (const auto* fer = dynamic_cast<const TFereastraUsa*>(prSupLat.FParinteObj)) forma = fer->FPrSup->FormaNereg();
    if (const auto* panou = dynamic_cast<const TPanou*>(prSupLat.FParinteObj)) forma = panou->FPrSup->FormaNereg();
    return forma ? forma->LaturaDupaNr(prSupLat.FNrLatura) : nullptr;
}

bool TFunctiiNV::LaturiIdentice(const TLatura& l1, const TLatura& l2) const {
    const auto intre = [&](const TKSPointD& start, const TKSPointD& sfarsit) {
        return l1.P1().SimilarTo(start, 0.1) && l1.P2().SimilarTo(sfarsit, 0.1);
    };
    // The direction does not matter: a side from A to B equals one from B to A, provided that both
    // carry the same profile identifier. Points may differ by the tolerance of 0.1.
    return l1.FProfil.IDUnicProfil == l2.FProfil.IDUnicProfil && (intre(l2.P1(), l2.P2()) || intre(l2.P2(), l2.P1()));
}

double TFunctiiNV::UnghiAbsolutBandouSelectat(TFereastraUsa& fer) const {
    const TImpartLat* bandou = fer.BandouSelectatValid() && fer.FFormaNereg ? fer.ImpLatSelectat() : nullptr;
    // -1 means that no angle can be given; 0 is a real result, that of a horizontal bar.
    if (!bandou) return -1;
    // The end with the larger Y counts as the lower one, so the result does not depend on the
    // direction in which the bar was drawn.
    const bool primulJos = bandou->Y1 > bandou->Y2;
    const TKSPointD jos = primulJos ? bandou->P1() : bandou->P2(), sus = primulJos ? bandou->P2() : bandou->P1();
    // The point 1000 to the right of the lower end sets the horizontal from which the angle to the
    // upper end is measured.
    const double unghi = RotunjesteLa(-1, Unghi3Puncte(jos, {jos.X + 1000, jos.Y}, sus));
    // With equal Y the second point serves as the lower end, so a bar drawn from left to right
    // measures 180; it is the same line as 0 and is reported so.
    return std::abs(unghi - 180) <= 0.01 ? 0 : unghi;
}

// The list holds X and Y in turn, starting with the first corner: 0, 0, 1000, 0, 1000, 800 starts
// at the origin and adds a side to (1000, 0) and one to (1000, 800). The caller owns the shape.
std::unique_ptr<TFormaNereg> TFunctiiNV::CreareFormaNereg(const std::vector<double>& xy) const {
    NV_CHECK(xy.size() >= 2);
    auto forma = std::make_unique<TFormaNereg>(xy[0], xy[1], 0, 0, false, nullptr, FNVEng);
    // The condition asks for a complete pair, so a single value left at the end is ignored.
    for (std::size_t i = 2; i + 1 < xy.size(); i += 2) forma->AdaugaLatura(xy[i], xy[i + 1]);
    return forma;
}
