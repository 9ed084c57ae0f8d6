// The rules that windows and panels share.
#include "design/model/window/ReguliPozitie.h"

#include "KSComponents/data/Conditii.h"
#include "KSComponents/text/FaraRepetare.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "containers/TraducereDate.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/FiltreConsum.h"
#include "design/model/accessories/Accesorii.h"
#include "design/model/accessories/ProfileSupPeLaturi.h"
#include "design/model/panel/Panou.h"
#include "design/model/shape/Sprosuri.h"
#include "design/model/window/Parcurgere.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/Check.h"
#include "platform/base/Formate.h"

#include <typeinfo>

// Holds free functions that serve windows and panels alike through their common base TObjComanda.
// Most reach the order through ComandaPozitiei, and where it gives null they leave out the order's
// share of a price, text or check. Those that read outlines go through the walks of Parcurgere.h,
// so a null shape simply adds nothing. Aligning glazing bars takes several calls:
// AlegeSprosPtAliniere fills a TSprosuriDeAliniat that the caller keeps between picks, and
// AliniazaPrimulSpros then reads both choices from it.
TComandaCFU* ComandaPozitiei(const TObjComanda& pozitie) {
    TCustomComandaCFU* comanda = pozitie.ParinteCustomComanda();
    // The comparison is exact, so even a class derived from TComandaCFU fails the check. The
    // static_cast below relies on this. A null order passes and is returned as null.
    NV_CHECK(!comanda || typeid(*comanda) == typeid(TComandaCFU));
    return static_cast<TComandaCFU*>(comanda);
}

TComandaCFU& ComandaLui(const TObjComanda& pozitie) {
    TComandaCFU* comanda = ComandaPozitiei(pozitie);
    NV_CHECK(comanda);
    return *comanda;
}

TPanou* PanoulMembrului(const TObjComanda& obj) {
    const auto* fereastra = dynamic_cast<const TFereastraUsa*>(&obj);
    return fereastra ? fereastra->FParintePanou : nullptr;
}

const TObjComanda& PozitiaDinComanda(const TObjComanda& obj) {
    const TPanou* panou = PanoulMembrului(obj);
    return panou ? *panou : obj;
}

bool CodulPozitieiEsteUnic(const TObjComanda& pozitie) {
    const TComandaCFU* comanda = ComandaPozitiei(pozitie);
    // Despite its name, CodObjEsteUnic is compared as a number: 0 and 1 pass, 2 or more means that
    // the code is shared. Without an order the code counts as unique.
    return !comanda || comanda->CodObjEsteUnic(pozitie.CodObj()) <= 1;
}

// Asks the order through its base class, so this works for an order of another class too, where
// ComandaPozitiei would fail its check.
bool ComandaCodificaElementele(const TObjComanda& pozitie) {
    return pozitie.ParinteCustomComanda() && pozitie.ParinteCustomComanda()->swSeFolosesteCodifElemente();
}

// The present dowel kind goes in together with the profile series and the installation kind, and
// the answer overwrites it. Call this after either of those two has changed.
void ConformeazaDiblurile(TObjComanda& pozitie) {
    TValoriPozitie& valori = pozitie.Stocat();
    valori.FTipMontaj_Dibluri = pozitie.FNVEng->StrLists()->cdsMontajSerii_DibluriConform(
        pozitie.FSerieProfile, valori.FTipMontaj, valori.FTipMontaj_Dibluri);
}

// ---- Prices and weights ----

double PretCuRabatSiTVA(const TObjComanda& pozitie, double pret) {
    if (const TComandaCFU* comanda = ComandaPozitiei(pozitie)) {
        // Discounts and VAT are percentages and are multiplied one after the other. A price of 100
        // with discounts of 10 and 5 becomes 90, then 85.5, and a VAT of 20 makes it 102.6.
        pret *= 1 - comanda->Discount() / 100;
        const TSetariNV* setari = pozitie.FNVEng->SetariNV();
        // The second discount applies to the price already reduced by the first, and only when the
        // setting asks for it. Without settings it is left out.
        if (setari && setari->Rabat2InCascadaDupaRabat) pret *= 1 - comanda->Discount2() / 100;
    }
    return PretCuTVAFaraRabat(pozitie, pret);
}

double PretCuTVAFaraRabat(const TObjComanda& pozitie, double pret) {
    const TComandaCFU* comanda = ComandaPozitiei(pozitie);
    // Without an order there is no VAT rate, so the price comes back unchanged.
    return comanda ? pret * (1 + comanda->TVA() / 100) : pret;
}

TGreutateTermen GreutateDinConsum(TNVEngine& engine, TKSClientDataSet& consum, const QString& filtruPozitie) {
    QString categorii;
    if (TBazaDateCDS* catalog = engine.TabConsDeb()) {
        if (!catalog->cdsCatListGreutate.Active()) catalog->RedeschideTabele(false, {tabCatListGreutate});
        // Asked a second time because reopening may leave the table closed. The category condition
        // then stays empty.
        if (catalog->cdsCatListGreutate.Active()) categorii = FiltruCategoriiDinCoduri(catalog->cdsCatListGreutate);
    }
    return GreutateKgConsumFiltrat(consum, CombinaConditiiAND(categorii, filtruPozitie));
}

// The member pointer selects which field is added up, so one loop serves them all. With 20 and 30
// on two frame extensions and 5 on another kind of additional profile, the result is 50.
double SumaAdausurilorDeToc(const TFormaNereg* forma, double TProfilSupLatura::*valoare) {
    double suma = 0;
    for (const TProfilSupLatura* profil : ProfileleSuplimentare(forma))
        if (profil->EstePrAdaus()) suma += profil->*valoare;
    return suma;
}

// Unlike SumaAdausurilorDeToc, this does not test the kind of profile: the list of each side gives
// its own total.
double SuprafataProfilelorSuplimentareMP(const TFormaNereg* forma) {
    double suma = 0;
    for (const TLatura* latura : Laturile(forma))
        if (latura->FProfileSupLatura) suma += latura->FProfileSupLatura->SuprafataMPTotal();
    return suma;
}

bool AreSuduraLaColturi(const TProfileSupPeLaturi& profile) {
    return profile.SuduraSusSt() || profile.SuduraSusDr() || profile.SuduraJosSt() || profile.SuduraJosDr();
}

// ---- Sections ----

void ConstruiesteSectiunile(TObjComanda& pozitie, const std::function<void(TNVDXF&, double, bool)>& construieste) {
    const auto scoateFiltrul = [&] { // the builder filters the order's cutting table
        if (TComandaCFU* comanda = ComandaPozitiei(pozitie)) comanda->FcdsDimDebGen->SetFiltered(false);
    };
    // The filter has to come off on both paths, or later readers of the cutting table would see
    // only part of its rows. An exception is passed on after that.
    try {
        // The vertical section is cut at the X of the section point, the horizontal one at its Y.
        construieste(*pozitie.FSectiuneV, pozitie.PunctSectiune().X, true);
        construieste(*pozitie.FSectiuneO, pozitie.PunctSectiune().Y, false);
    } catch (...) {
        scoateFiltrul();
        throw;
    }
    scoateFiltrul();
    // Read only after both sections are built, so a failed build leaves the previously stored
    // extents in place.
    pozitie.FSectiuneO_Limits = pozitie.FSectiuneO->GetLimits();
    pozitie.FSectiuneV_Limits = pozitie.FSectiuneV->GetLimits();
}

bool SectiunileSuntVide(const TObjComanda& pozitie) {
    return pozitie.FSectiuneO->Count() == 0 && pozitie.FSectiuneV->Count() == 0;
}

// ---- Texts ----

QString ObservatiiCuCoduri(const TObjComanda& pozitie) {
    const TSetariNV* setari = pozitie.FNVEng->SetariNV();
    // Without settings the five remarks get the plain numbers 1 to 5 as their codes.
    if (!setari) return pozitie.ObservatiiComplete({u"1"_s, u"2"_s, u"3"_s, u"4"_s, u"5"_s});
    return pozitie.ObservatiiComplete(
        {setari->CodObs1Fer, setari->CodObs2Fer, setari->CodObs3Fer, setari->CodObs4Fer, setari->CodObs5Fer});
}

QString CuOptiunileComenzii(const TObjComanda& pozitie, const QString& optiuni) {
    const TComandaCFU* comanda = ComandaPozitiei(pozitie);
    // The line break is inserted even when one of the two texts is empty, hence the trimming.
    return TrimText(optiuni + u"\r\n"_s + (comanda ? comanda->FOptiuniSel.Text() : QString())).toString();
}

QString TextDenumiriToc(TNVEngine& engine, const TDenumiriToc& toc) {
    QStringList randuri;
    for (int i = 0; i < toc.Denumiri.Count(); ++i) {
        QString rand;
        // A single name needs no side. With two names, one for the top and one for left and right,
        // the lines read "top, A" and "left, right, B". A name without an entry in Pozitii gets no
        // side, because ElementSau then returns an empty value.
        if (toc.Denumiri.Count() > 1)
            for (const TPozitieProfilSDSJ pozitie : {ppNu, ppSus, ppJos, ppSt, ppDr})
                if (ElementSau(toc.Pozitii, i).Contains(pozitie))
                    rand += engine.FunctiiNV()->PozitieProfilTradus(pozitie) + u", "_s;
        randuri += rand + engine.TradDate()->TraduceBazaDeDate({ttTabelProfile}, toc.Denumiri[i]);
    }
    return randuri.join(u"\r\n"_s);
}

// Codes and names are sorted separately, so an index no longer links a code to its name
// afterwards. The lists are taken by value, which leaves the caller's order untouched.
TCodDen TextOteluri(TListeCodDen oteluri, QString (*unesteCodurile)(TStringList)) {
    oteluri.Cod.Sort();
    oteluri.Den.Sort();
    return {unesteCodurile(std::move(oteluri.Cod)), TrimText(oteluri.Den.Text()).toString()};
}

// Cod, Den and Cant are parallel lists and must grow together. The code alone identifies a hinge:
// adding 3 to an entry of 2 stores "5" and keeps the name that is already there.
void AdaugaBalama(TListeCodDenCant& balamale, const QString& cod, const QString& den, int cantitate) {
    const int index = balamale.Cod.IndexOf(cod);
    if (index >= 0) {
        balamale.Cant.SetString(index, QString::number(balamale.Cant[index].toInt() + cantitate));
        return;
    }
    balamale.Cod.Add(cod);
    balamale.Den.Add(den);
    balamale.Cant.Add(QString::number(cantitate));
}

// Adds to what the list already holds, so it can be called for several outlines in turn without
// repeating a code.
void AdaugaCoduriAdausToc(TStringList& coduri, const TFormaNereg* forma) {
    for (const TProfilSupLatura* profil : ProfileleSuplimentare(forma))
        if (profil->EstePrAdaus()) AdaugaDacaLipseste(coduri, profil->FProfil.Cod);
}

// ---- Accessories ----

bool AreAccesoriuInclusInComanda(const TAccesorii& accesorii) {
    for (int i = 0; i < accesorii.Count(); ++i)
        if (accesorii.GetInclusInComandaV12(i)) return true;
    return false;
}

bool AreAccesoriuListat(const TAccesorii& accesorii) {
    for (int i = 0; i < accesorii.Count(); ++i)
        if (!accesorii.GetExclusLaListare(i)) return true;
    return false;
}

std::vector<int> RefaceCulorile(TAccesorii& accesorii, IFunctiiNV& functii, const std::function<bool(int)>& test) {
    std::vector<int> esuate;
    // The order of the conditions matters: the recolouring itself comes last and runs only for
    // accessories that passed the other two. The returned indexes are valid only until the list
    // changes.
    for (int i = 0; i < accesorii.Count(); ++i)
        if (accesorii.PAccesoriu(i)->SchimbAutoCuloare && test(i) && !functii.RefaceCuloareAcc(accesorii, i))
            esuate.push_back(i);
    return esuate;
}

void StergeProfileleFaraAccesoriu(const TFormaNereg* forma, const TAccesorii& accesorii) {
    for (const TLatura* latura : Laturile(forma)) {
        TProfileSupLatura* lista = latura->FProfileSupLatura.get();
        // GetProfile counts from 1. After a deletion the next profile moves into the same index,
        // so i advances only when nothing was removed. A refused deletion advances too, which
        // keeps the loop from running forever.
        for (int i = 1; lista && i <= lista->Count();) {
            const TProfilSupLatura& profil = *lista->GetProfile(i);
            // Only profiles marked as accessories can be orphans. The answer is stored before
            // Delete, since the reference to the profile must not be used afterwards.
            const bool orfan =
                profil.FEsteAcc && accesorii.IndexAccDupaIDUnicProfilAdausToc(profil.FProfil.IDUnicProfil) < 0;
            if (!orfan || !lista->Delete(i, true)) ++i;
        }
    }
}

// ---- Aligning glazing bars ----

namespace {

// Null stands for no opening, an opening without bars, and an index outside the list, so a choice
// that was never made and one that no longer exists are treated alike.
TSpros* SprosAles(const TOchi* ochi, int index) {
    return ochi && ochi->FSprosuri && ochi->FSprosuri->ItemIndexInRange(index) ? ochi->FSprosuri->PItem(index)
                                                                               : nullptr;
}

// Returns the bars only when the pointer lies inside their FormaC_Total outline. The opening
// itself must not be null.
TSprosuri* SprosuriSubCursor(const TOchiSubCursor& loc) {
    TSprosuri* sprosuri = loc.Ochi->FSprosuri.get();
    const TFormaNereg* contur = sprosuri ? sprosuri->FormaC_Total() : nullptr;
    return contur && contur->PunctInterior(loc.X, loc.Y) ? sprosuri : nullptr;
}

TAlegereSpros AlegePrimulSpros(TSprosuriDeAliniat& alese, const std::vector<TOchiSubCursor>& ochiuri) {
    TAlegereSpros rezultat = TAlegereSpros::Niciunul;
    for (const TOchiSubCursor& loc : ochiuri)
        if (TSprosuri* sprosuri = SprosuriSubCursor(loc)) {
            // The first pick accepts both directions, unlike the second, which is tied to the
            // direction of the first.
            sprosuri->SelecteazaSpros(loc.X, loc.Y, false, true, true);
            alese.FOchiSprosSel1 = loc.Ochi;
            alese.FNrSprosSel1 = sprosuri->FNrSprosSel;
            rezultat = TAlegereSpros::Ales;
        }
    return rezultat;
}

} // namespace

TAlegereSpros AlegeSprosPtAliniere(TSprosuriDeAliniat& alese, const std::vector<TOchiSubCursor>& ochiuri) {
    // The first bar is looked up anew at each call. If it has disappeared since, the pick starts
    // over instead of pairing with a stale index.
    const TSpros* primul = SprosAles(alese.FOchiSprosSel1, alese.FNrSprosSel1);
    if (!primul) return AlegePrimulSpros(alese, ochiuri);

    for (const TOchiSubCursor& loc : ochiuri) {
        TSprosuri* sprosuri = SprosuriSubCursor(loc);
        // The two flags let through only bars that run the same way as the first, because
        // AliniazaPrimulSpros compares them along a single axis.
        if (!sprosuri || !sprosuri->SelecteazaSpros(loc.X, loc.Y, false, primul->Oriz, !primul->Oriz)) continue;
        // Hitting the first bar again leaves the second choice as it was.
        if (loc.Ochi == alese.FOchiSprosSel1 && sprosuri->FNrSprosSel == alese.FNrSprosSel1)
            return TAlegereSpros::Acelasi;
        alese.FOchiSprosSel2 = loc.Ochi;
        alese.FNrSprosSel2 = sprosuri->FNrSprosSel;
        return TAlegereSpros::Ales;
    }
    // Nothing is cleared here: dropping the first choice is left to the caller.
    return TAlegereSpros::Pierdut;
}

void AliniazaPrimulSpros(const TSprosuriDeAliniat& alese) {
    TSpros* mutat = SprosAles(alese.FOchiSprosSel1, alese.FNrSprosSel1);
    const TSpros* reper = SprosAles(alese.FOchiSprosSel2, alese.FNrSprosSel2);
    if (!mutat || !reper) return;

    TSprosuri& aleLui = *alese.FOchiSprosSel1->FSprosuri;
    const TSprosuri& aleReperului = *alese.FOchiSprosSel2->FSprosuri;
    // CotaT counts from the start of its own bar field, so it is converted by way of panel
    // coordinates. With a reference field starting at 1000 and CotaT 300 the target is 1300; for a
    // field starting at 900 the moved bar gets 400.
    const double tinta = (reper->Oriz ? aleReperului.YMinTInPanou() : aleReperului.XMinTInPanou()) + reper->CotaT;
    const double inceput = reper->Oriz ? aleLui.YMinTInPanou() : aleLui.XMinTInPanou();
    const double sfarsit = reper->Oriz ? aleLui.YMaxInPanou() : aleLui.XMaxTInPanou();
    // The target must keep at least FC_Total from both ends of the field. With a field from 900 to
    // 1900 and an FC_Total of 20, values from 920 to 1880 are accepted; otherwise the bar stays
    // put.
    if (tinta < inceput + aleLui.FC_Total || tinta > sfarsit - aleLui.FC_Total) return;
    // Placed after the checks, so a refused move does not mark the window as modified.
    alese.FOchiSprosSel1->FParinteFereastraUsa->SetModificatSiReConsum();
    mutat->CotaT = tinta - inceput;
    // Has to follow the new CotaT, so that the bar is recalculated from its new place.
    aleLui.CalculeazaInt1Int2Sp(alese.FNrSprosSel1);
}
