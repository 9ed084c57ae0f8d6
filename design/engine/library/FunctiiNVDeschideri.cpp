// Opening modes: their Romanian codes, translated codes and names, their mirror images, and where a sash may open outwards.
#include "design/engine/library/FunctiiNV.h"

#include "containers/NVTrsStringsV2.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/localdb/settings/StringLists.h"
#include "design/model/opening/Ochi.h"
#include "design/model/ring/Rama.h"
#include "design/model/window/FereastraUsa.h"
#include "design/orders/ComandaCFU.h"
#include "platform/base/TextRules.h"

namespace {

using RS = TNVTrsStringsV2;

struct TDeschidere {
    TModDeschidere Mod;
    QString CodRO; // as files and the catalogue store it
    // A pointer to the member, not the text itself, so the table holds for whatever language FRS
    // has at the time of the call.
    QString RS::*CodTradus;
};

// Where a language gives two modes one code, the earlier one is meant.
const TDeschidere Deschideri[] = {
    {mdOBD, u"OBD"_s, &RS::rsOBD},       {mdOBS, u"OBS"_s, &RS::rsOBS},    {mdOD, u"OD"_s, &RS::rsOD},
    {mdOS, u"OS"_s, &RS::rsOS},          {mdBJOS, u"BJOS"_s, &RS::rsBJOS}, {mdBSUS, u"BSUS"_s, &RS::rsBSUS},
    {mdCBD, u"CBD"_s, &RS::rsCBD},       {mdCBS, u"CBS"_s, &RS::rsCBS},    {mdCRD, u"CRD"_s, &RS::rsCRD},
    {mdCRS, u"CRS"_s, &RS::rsCRS},       {mdCD, u"CD"_s, &RS::rsCD},       {mdCS, u"CS"_s, &RS::rsCS},
    {mdCF, u"CF"_s, &RS::rsCF},          {mdFIX, u"Fix"_s, &RS::rsFIX},    {mdGLTN, u"GLTN"_s, &RS::rsGLTN},
    {mdGLTNJ, u"GLTNJ"_s, &RS::rsGLTNJ}, {mdPVT, u"PVT"_s, &RS::rsPVT},    {mdPVTVS, u"PVTVS"_s, &RS::rsPVTVS},
    {mdPVTVD, u"PVTVD"_s, &RS::rsPVTVD}, {mdPRLL, u"PRLL"_s, &RS::rsPRLL}, {mdNedefinit, {}, &RS::rsNedefinit},
};

// Searches by either of the comparable fields, the mode or the Romanian code, and returns null
// when nothing matches.
template <class T>
const TDeschidere* Cauta(T TDeschidere::*camp, const T& valoare) {
    const auto gasita = std::ranges::find(Deschideri, valoare, camp);
    return gasita == std::end(Deschideri) ? nullptr : gasita;
}

// The modes that exist to the left and to the right, with the code that stands for both.
struct TPereche {
    TModDeschidere St, Dr;
    QString CodX;
};
// BJOS and BSUS are absent because they aren't a left and right pair; DeschidereOpusa_Imperial
// swaps them on its own.
const TPereche Perechi[] = {{mdOBS, mdOBD, u"OBX"_s}, {mdOS, mdOD, u"OX"_s},    {mdCS, mdCD, u"CX"_s},
                            {mdCBS, mdCBD, u"CBX"_s}, {mdCRS, mdCRD, u"CRX"_s}, {mdPVTVS, mdPVTVD, u"PVTVX"_s}};

// The entry of one list at the place of the text in a parallel one.
QString Corespondent(const TStringList& dinLista, const QString& text, const TStringList& inLista) {
    // A text that isn't found has index -1, for which value() returns an empty text. The two lists
    // must run in step.
    return inLista.ToQStringList().value(dinLista.IndexOf(text));
}

} // namespace

// Goes through the Romanian code, so mdNedefinit, whose code is empty, still finds its
// translation.
QString TFunctiiNV::CodDeschidereTradus(TModDeschidere mod) const { return CodDeschidereTradus(CodDeschidere_RO(mod)); }

QString TFunctiiNV::CodDeschidereTradus(const QString& codRO) const {
    const TDeschidere* deschidere = Cauta(&TDeschidere::CodRO, codRO);
    // An unknown code gives an empty text, unlike an empty code, which gives the text for the
    // undefined mode.
    return deschidere ? FRS->*deschidere->CodTradus : QString();
}

QString TFunctiiNV::CodDeschidere_RO(TModDeschidere mod) const {
    const TDeschidere* deschidere = Cauta(&TDeschidere::Mod, mod);
    return deschidere ? deschidere->CodRO : QString();
}

QString TFunctiiNV::CodDeschidere_RO(const QString& codTradus) const {
    // The template can't search here, since the translated text isn't a field of the entry but is
    // reached through FRS. The table's order settles codes that occur twice.
    for (const TDeschidere& deschidere : Deschideri)
        if (FRS->*deschidere.CodTradus == codTradus) return deschidere.CodRO;
    return {};
}

TModDeschidere TFunctiiNV::ModDeschidere_RO(const QString& codRO) const {
    if (const TDeschidere* deschidere = Cauta(&TDeschidere::CodRO, codRO)) return deschidere->Mod;
    // Only "Fix" gets this second comparison by SameName; other codes must match the table
    // exactly.
    return SameName(codRO, u"Fix") ? mdFIX : mdNedefinit;
}

QString TFunctiiNV::CodDeschidere_RO_DinDen(const QString& denumire) const {
    return Corespondent(FStrLists->ListaDeschideri.Den, denumire, FStrLists->ListaDeschideri.CodRO);
}

QString TFunctiiNV::DenumireDeschidere(TModDeschidere mod) const {
    // The name of the fixed mode comes from the translations, not from the list of openings.
    if (mod == mdFIX) return FRS->rsFIX;
    return Corespondent(FStrLists->ListaDeschideri.CodRO, CodDeschidere_RO(mod), FStrLists->ListaDeschideri.Den);
}

QString TFunctiiNV::DenumireDeschidereDinCodRO(const QString& codRO) const {
    // The detour through the mode sends "Fix" to the translations too, and makes an unknown code
    // count as the undefined mode.
    return DenumireDeschidere(ModDeschidere_RO(codRO));
}

// ---- Left and right ----

TModDeschidere TFunctiiNV::DeschidereOpusa_StDr(TModDeschidere mod) const {
    for (const TPereche& pereche : Perechi)
        if (mod == pereche.St || mod == pereche.Dr) return mod == pereche.St ? pereche.Dr : pereche.St;
    // A mode without a left and right form is its own opposite; DeschidereOpusa_RO relies on this
    // to detect it.
    return mod;
}

TModDeschidere TFunctiiNV::DeschidereOpusa_Imperial(TModDeschidere mod) const {
    // Exchanges these two modes as well, and leaves the rest to the left and right pairs.
    if (mod == mdBJOS || mod == mdBSUS) return mod == mdBJOS ? mdBSUS : mdBJOS;
    return DeschidereOpusa_StDr(mod);
}

QString TFunctiiNV::DeschidereOpusa_RO(const QString& codRO) const {
    const TModDeschidere mod = ModDeschidere_RO(codRO), opus = DeschidereOpusa_Imperial(mod);
    const bool pivotVertical = mod == mdPVTVS || mod == mdPVTVD; // has no opposite among the codes
    // An empty result says that there is no opposite: "OBS" gives "OBD", "BJOS" gives "BSUS", but
    // "Fix" gives nothing.
    return opus == mod || pivotVertical ? QString() : CodDeschidere_RO(opus);
}

QString TFunctiiNV::DeschidereRO(const QString& deschidereRO_X, bool dreapta) const {
    const auto pereche = std::ranges::find(Perechi, deschidereRO_X, &TPereche::CodX);
    // "OBX" becomes "OBD" for the right and "OBS" for the left. A code that doesn't stand for both
    // sides comes back unchanged, so callers may pass any code.
    return pereche == std::end(Perechi) ? deschidereRO_X : CodDeschidere_RO(dreapta ? pereche->Dr : pereche->St);
}

bool TFunctiiNV::EsteDeschidereStDrX_RO(const QString& deschidereRO) const {
    return std::ranges::find(Perechi, deschidereRO, &TPereche::CodX) != std::end(Perechi);
}

// ---- Opening outwards ----

bool TFunctiiNV::Ccv_DeschidereExteriorPermisaInOchi(TOchi& ochi) const {
    // An opening directly in the outermost ring, one that lies in no other opening, may open
    // outwards whatever the settings say.
    if (ochi.FParinteRama && !ochi.FParinteRama->FParinteOchi) return true;
    const TFereastraUsa& fer = *ochi.FParinteFereastraUsa;
    const TOchi* parinte = ochi.FParinteOchi;
    const bool langaStulp = RO_ProfilStulp(ochi.PProfilSt()->TipProfil) || RO_ProfilStulp(ochi.PProfilDr()->TipProfil);
    // The second exception: the frame is divided into just two openings and this one has a post at
    // its left or right. It too passes without a look at the settings.
    if (parinte && langaStulp && parinte->NrOchiuri() == 2 && parinte->FParinteRama == fer.Toc()) return true;
    // Elsewhere the series decides: allowed if it has no restriction to the frame, or if it has
    // the milder one as well. The fixed openings which that one concerns aren't examined here but
    // in the method below, for the whole order.
    return !Setari().Read_PermiteDescExtDoarInToc(fer.FSerieProfile) ||
           Setari().Read_PermiteDescExtDoarInTocSauFaraOchiFix(fer.FSerieProfile);
}

std::optional<QString> TFunctiiNV::AreCCVDescExtSiOchiFixInTocSiNuEstePermis(TComandaCFU& comanda) const {
    for (TFereastraUsa* fer : comanda.ListaToateFerUsi())
        if (Setari().Read_PermiteDescExtDoarInToc(fer->FSerieProfile) &&
            Setari().Read_PermiteDescExtDoarInTocSauFaraOchiFix(fer->FSerieProfile) && fer->AreDeschidereExtInToc() &&
            fer->AreOchiFixIntInToc())
            return FormateazaDenumire(*fer, false, false, false);
    return {};
}

TDeschidereIntExt TFunctiiNV::DeterminaDescIntExt(TObjComanda& obj) const {
    // Each listed sash must have a parent opening, as that is where the direction is asked.
    const auto spreExterior = [](TCustomRama* ccv) { return ccv->ParentSquare()->DeschidereExterior(); };
    // A single sash that opens outwards is enough for pieExt. An object without sashes counts as
    // pieInt.
    return std::ranges::any_of(obj.ListaCcv(), spreExterior) ? pieExt : pieInt;
}
