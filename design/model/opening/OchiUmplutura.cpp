// What a leaf opening answers about its filling: its number and bar code, its glazing bars, the accessories on it.
#include "design/model/opening/Ochi.h"

#include "containers/SetariDateCDS.h"
#include "design/definitions/engine/FunctiiNVIntf.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/Accesoriu.h"
#include "design/engine/NVEngine.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/panel/Panou.h"
#include "design/model/ring/Rama.h"
#include "design/model/shape/FormaNereg.h"
#include "design/model/shape/Latura.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Formate.h"
#include "platform/base/TextRules.h"

#include <algorithm>
#include <utility>

namespace {

// The number of zeros is the least number of digits: 7 with three gives "007", while 1234 with
// three keeps all four. A caller that needs a fixed width must cut the text itself.
QString CuZerouri(int numar, int cifre) { return FormatFloat(QString(cifre, u'0'), numar); }

// The corners of a rectangular opening's daylight, clockwise from the top left.
std::array<TKSPointD, 4> ColturileLuminii(const TOchi& ochi) {
    // Each edge is moved inwards by the C_Total of the profile on that side. With FLeft 0, FWidth
    // 1000 and 70 on both sides, the light runs from 70 to 930.
    const double st = ochi.FLeft + ochi.FProfilSt.C_Total, dr = ochi.FLeft + ochi.FWidth - ochi.FProfilDr.C_Total;
    const double sus = ochi.FTop + ochi.FProfilSus.C_Total, jos = ochi.FTop + ochi.FHeight - ochi.FProfilJos.C_Total;
    return {{{st, sus}, {dr, sus}, {dr, jos}, {st, jos}}};
}

// Builds a new contour that the caller owns. The first corner creates the shape and each later one
// appends a side, so the result is null when an irregular opening has no sides to walk.
std::unique_ptr<TFormaNereg> ConturulLuminii(TOchi& ochi) {
    std::unique_ptr<TFormaNereg> contur;
    const auto adauga = [&](TKSPointD start, double bolta, int directie) {
        if (contur)
            contur->AdaugaLatura(start.X, start.Y, bolta, directie);
        else
            contur = std::make_unique<TFormaNereg>(start.X, start.Y, bolta, directie, false, &ochi, ochi.FNVEng);
    };
    if (ochi.FFormaNereg)
        for (const TLatura* l : *ochi.FFormaNereg) adauga(l->P1C(cpTotal), l->HBoltaC(cpTotal), l->FDirBolta);
    else
        for (TKSPointD colt : ColturileLuminii(ochi)) adauga(colt, 0, 0);
    return contur;
}

// The member pointer chooses between the inner and the outer face, so both share the same checks.
// An opening without bars gives an empty colour.
TCuloare CuloareSprosuri(TOchi& ochi, TCuloare (TSprosuri::*fata)(bool) const) {
    if (!ochi.AreSprosuri()) return {};
    const TSetariNV* setari = ochi.FNVEng->SetariNV();
    // Without settings the flag passed on is false.
    return (*ochi.FSprosuri.*fata)(setari && setari->SprosuriInterioareBicolore);
}

TCuloare CuloareInt(TOchi& ochi) { return CuloareSprosuri(ochi, &TSprosuri::CuloareIntAfisata); }
TCuloare CuloareExt(TOchi& ochi) { return CuloareSprosuri(ochi, &TSprosuri::CuloareExtAfisata); }

bool EsteScript(const TAccesoriu& accesoriu) { return SameName(accesoriu.UM, u"script"); }

// The index of the opening's first accessory that passes the test; -1 when none does.
int CautaAccesoriu(TOchi& ochi, const std::function<bool(const TAccesoriu&)>& test) {
    TAccesorii* lista = ochi.AccesoriiBaza();
    // The test comes before the question of ownership, so that question is put only for
    // accessories that could be the answer. A null list skips the loop.
    for (int i = 0; lista && i < lista->Count(); ++i)
        if (test(lista->FAccesorii[i]) && lista->OchiDeCareApartine(i) == &ochi) return i;
    return -1;
}

// An accessory that belongs to no opening is drawn on that of the outer frame. One that belongs to a panel is drawn on
// the panel's window when there is only one.
bool SeDeseneazaPeOchi(const TOchi& ochi, const TAccesorii& lista, int index) {
    const TFereastraUsa* fereastra = lista.FereastraDeCareApartine(index);
    if (!fereastra) {
        const TPanou* panou = ochi.FParinteFereastraUsa->FParintePanou;
        return panou && panou->NrFerestreUsi() == 1 && ochi.EOchiulTocului();
    }
    // An accessory of another window is refused here. After this, one without an opening of its
    // own can only land on the outer frame's opening of the same window.
    if (fereastra != ochi.FParinteFereastraUsa) return false;
    const TOchi* propriu = lista.OchiDeCareApartine(index);
    return propriu ? propriu == &ochi : ochi.EOchiulTocului();
}

} // namespace

// ---- The glass ----

bool TOchi::EOchiCuGeam() { return TFereastraUsa::EOchiCuGeam(this); }
bool TOchi::EOchiCuGeamDimPeste0mm() { return EOchiCuGeam() && EOchiCuLuminaPeste0mm(); }
int TOchi::AllGlassesWeightGram() { return FFunctiiNV->GreutateTermopane(*this).TotalGrame; }
int TOchi::GrosimeMaxSticla() { return FFunctiiNV->GrosimeMaxSticla(*this); }

int TOchi::NrUmplutura() { return FParinteFereastraUsa->NrUmplutura(this); }
int TOchi::NrUmpluturaV12() { return FParinteFereastraUsa->NrUmpluturaV12(this); }
int TOchi::NrUmpluturaConfConsum() { return FParinteFereastraUsa->NrUmpluturaConfConsum(this); }
QString TOchi::NrUmpluturaStr(bool InPanou) { return FParinteFereastraUsa->NrUmpluturaStr(this, InPanou); }

QString TOchi::CodBareUmplutura(int ACodUnicOferta, int ANrBucataFereastra, bool CodBareTermopanFaraT) {
    // right() keeps the last digits when the order number is too long: 12345678 becomes
    // "T2345678". The form without T has nine digits in place of the letter and seven.
    const QString comanda =
        CodBareTermopanFaraT ? CuZerouri(ACodUnicOferta, 9).right(9) : u'T' + CuZerouri(ACodUnicOferta, 7).right(7);
    // The piece number is counted on from the element's first code. Order 12345, piece 2,
    // CodUnicElement 10 and filling 3 give "T0012345", "011" and "03", joined as "T001234501103".
    return comanda + CuZerouri(ANrBucataFereastra + FParinteFereastraUsa->CodUnicElement() - 1, 3) +
           CuZerouri(NrUmplutura(), 2);
}

QString TOchi::CodBareUmplutura(int ANrBucataFereastra) {
    // An opening outside an order gets order number 0. The setting is read only once the settings
    // are initialised; until then the code carries the T.
    const TComandaCFU* comanda = ParinteComanda();
    const bool faraT =
        FVarNV->SetariDateInitializat() && FVarNV->SetariDate->ReadValBool(u"NVTalvik"_s, u"cbxCodBareTermopanFaraT"_s);
    return CodBareUmplutura(comanda ? comanda->DateOferta().CodUnicOferta : 0, ANrBucataFereastra, faraT);
}

std::vector<TTermopan> TOchi::ListaTermopaneDimPeste0mm(TTipCautareTermopan ATipCautare) {
    std::vector<TTermopan> termopane;
    AdaugaTermopaneDimPeste0mm(termopane, ATipCautare);
    return termopane;
}

// Appends to what the caller already holds. Glazing counts as the same when its name is the same,
// so of several openings with one name only the first gives its FTermopan.
void TOchi::AdaugaTermopaneDimPeste0mm(std::vector<TTermopan>& ATerm, TTipCautareTermopan ATipCautare) {
    std::vector<TOchi*> ochiuri;
    AdaugaOchiuriCuTermopanDimPeste0mm(ochiuri, true);
    for (TOchi* ochi : ochiuri) {
        // tctToate takes every opening found. Otherwise the opening must lie in a sash for
        // tctInCcv, and outside one for the remaining kind of search.
        if (ATipCautare != tctToate && ochi->EOchiInCcv() != (ATipCautare == tctInCcv)) continue;
        if (std::ranges::find(ATerm, ochi->FTermopan.Denumire, &TTermopan::Denumire) == ATerm.end())
            ATerm.push_back(ochi->FTermopan);
    }
}

// Walks depth first: this opening, its parts, then the opening inside its sash if that is wanted.
// The check for duplicates lets a caller pass a list that is already partly filled.
void TOchi::AdaugaOchiuriCuTermopanDimPeste0mm(std::vector<TOchi*>& AOchiuri, bool AIntraInCercevele) {
    if (EOchiCuGeamDimPeste0mm() && std::ranges::find(AOchiuri, this) == AOchiuri.end()) AOchiuri.push_back(this);
    for (const auto& copil : FOchiuri) copil->AdaugaOchiuriCuTermopanDimPeste0mm(AOchiuri, AIntraInCercevele);
    if (FRama && AIntraInCercevele) FRama->FOchi->AdaugaOchiuriCuTermopanDimPeste0mm(AOchiuri, true);
}

// Climbs from the innermost ring outwards. Each step goes on from the opening that holds the ring,
// so the rings around it receive the same weight too; the climb ends when no ring or no holding
// opening is left.
void TOchi::AdaugaLaGramajulRamelorParinte(double Value) {
    TRama* rama = RamaInCareEste();
    if (!rama) return;
    rama->AdaugaLaGramaj(Value);
    if (rama->FParinteOchi) rama->FParinteOchi->AdaugaLaGramajulRamelorParinte(Value);
}

// ---- Glazing bars ----

void TOchi::AddSprosuri(const QString& CodS, const QString& DenS, const QString& CodSExt, const QString& DenSExt,
                        TTipSpros TipS) {
    // Former bars are replaced, not added to. The daylight contour is built from the opening's
    // present size and handed over to the new bars.
    MarcheazaReConsum();
    FSprosuri = std::make_unique<TSprosuri>(this, CodS, DenS, CodSExt, DenSExt, TipS, ConturulLuminii(*this));
}

void TOchi::DeleteSprosuri() {
    // Consumption is marked for recalculation only when there was something to remove.
    if (FSprosuri) MarcheazaReConsum();
    FSprosuri.reset();
}

// Goes through the parts and the sash before looking at this opening, so one call on an outer
// opening brings all the bars below it up to date.
void TOchi::ActualizeazaFormaSprosuri() {
    for (const auto& copil : FOchiuri) copil->ActualizeazaFormaSprosuri();
    if (FRama) FRama->FOchi->ActualizeazaFormaSprosuri();
    // Only an undivided, rectangular opening without a sash fits its own bars. The four corners
    // below would not describe an irregular shape.
    if (EOchiImpartit() || FRama || !FSprosuri || FFormaNereg) return;
    TFormaNereg* contur = FSprosuri->FormaC_Total();
    if (!contur) return;

    // Must be measured before the corners move, because the scaling below needs the former values
    // beside the new ones.
    const TKSPointD veche = contur->DeterminaDimensiuni(cp0);
    TLatura* latura = contur->FLatura;
    // Sets one corner on the current side and steps to the next through FLDr. This relies on the
    // contour having at least four linked sides, in the same clockwise order in which AddSprosuri
    // built it.
    for (TKSPointD colt : ColturileLuminii(*this)) std::exchange(latura, latura->FLDr)->SetP1(colt);
    const TKSPointD noua = contur->DeterminaDimensiuni(cp0);
    const double latime = FSprosuri->WidthT(), inaltime = FSprosuri->HeightT();
    // Protects the divisions below and leaves the bars unscaled when the light has shrunk to
    // nothing. The contour has its new corners by then.
    if (std::min({std::abs(latime), std::abs(inaltime), noua.X, noua.Y}) <= 0.00001) return;
    // The bars stretch in proportion: a width of 800 that becomes 1000 gives a factor of 1.25.
    FSprosuri->ScaleazaSprosuri(noua.X / latime, noua.Y / inaltime, veche.X, veche.Y);
    FSprosuri->CalculeazaInt1Int2();
}

// An FSprosuri object with no bars in it counts as having none.
bool TOchi::AreSprosuri() { return FSprosuri && FSprosuri->Count() > 0; }
bool TOchi::AreSprosuriTip(TTipSpros Tip) { return AreSprosuri() && FSprosuri->FTip == Tip; }

QString TOchi::SashBarsIntColour() { return CuloareInt(*this).Culoare; }
QString TOchi::SashBarsIntColourCode() { return CuloareInt(*this).CodCuloare; }
QString TOchi::SashBarsIntColourCategory() { return CuloareInt(*this).CategorieCuloare; }
QString TOchi::SashBarsExtColour() { return CuloareExt(*this).Culoare; }
QString TOchi::SashBarsExtColourCode() { return CuloareExt(*this).CodCuloare; }
QString TOchi::SashBarsExtColourCategory() { return CuloareExt(*this).CategorieCuloare; }

// ---- Accessories ----

TAccesorii* TOchi::AccesoriiBaza() { return FParinteFereastraUsa ? FParinteFereastraUsa->AccesoriiValide() : nullptr; }

// Gives one name to a line, in list order, for accessories tied to this very opening. White space
// at the end is cut, so no empty line follows the last name.
QString TOchi::ListaAccesorii() {
    QString text;
    TAccesorii* lista = AccesoriiBaza();
    for (int i = 0; lista && i < lista->Count(); ++i)
        if (lista->OchiDeCareApartine(i) == this) text += lista->FAccesorii[i].Denumire + u"\r\n"_s;
    while (!text.isEmpty() && text.back() <= u' ') text.chop(1);
    return text;
}

// Both the link's ID and the original article code must match. Glazing that names no accessory
// gives -1 without a search.
int TOchi::IndexAccesoriuLegatDeTermopan() {
    if (FTermopan.CodAcc.isEmpty()) return -1;
    return CautaAccesoriu(*this, [this](const TAccesoriu& accesoriu) {
        return accesoriu.IDAccLegatDeTermopan == FIDAccLegatDeTermopan && accesoriu.CodOrig == FTermopan.CodAcc;
    });
}

TAccesoriu* TOchi::AccesoriuLegatDeTermopan() {
    const int index = IndexAccesoriuLegatDeTermopan();
    // A found index proves that the list exists, so it can be used here without a null check.
    return index < 0 ? nullptr : AccesoriiBaza()->PAccesoriu(index);
}

int TOchi::IndexPrimulAccesoriuCuScriptPeOchi() { return CautaAccesoriu(*this, EsteScript); }

TAccesoriu* TOchi::PrimulAccesoriuCuScriptPeOchi() {
    const int index = IndexPrimulAccesoriuCuScriptPeOchi();
    return index < 0 ? nullptr : AccesoriiBaza()->PAccesoriu(index);
}

TAccesoriiPeOchi TOchi::TipuriAccesoriiCuDesenGenericDirectPeAcestOchi() {
    TAccesoriiPeOchi gasite;
    TAccesorii* lista = AccesoriiBaza();
    for (int i = 0; lista && i < lista->Count(); ++i) {
        TAccesoriu& accesoriu = lista->FAccesorii[i];
        // Accessories tied to a profile through IDUnicProfilAdausToc are left out before the
        // question of where they are drawn.
        if (accesoriu.IDUnicProfilAdausToc != 0 || !SeDeseneazaPeOchi(*this, *lista, i)) continue;
        const TAccScriptCache& desen = accesoriu.CacheDesen;
        // A script accessory goes by its index only when both cached offsets are valid. Without
        // them it falls through and is drawn by its type like the others.
        if (EsteScript(accesoriu) && desen.OutOffsetX.isValid() && desen.OutOffsetY.isValid()) {
            gasite.IndexAccScript.push_back(i);
            continue;
        }
        const TTipAccesoriu tip = accesoriu.TipAccesoriu;
        gasite.Tipuri.Include(tip);
        // With several rollers the last one in the list is kept. The pointer leads into the
        // window's own list, so it must not outlive a change of that list.
        if (tip == TTipAccesoriu::Rulou || tip == TTipAccesoriu::RulouCuPlasa) gasite.PAccRulou = &accesoriu;
    }
    return gasite;
}
