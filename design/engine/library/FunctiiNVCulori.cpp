// Colours from the catalogue's rows into the model's records: base, applied and cladding colours, their codes, their former
// names, and the colours of glazing beads.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/TabeleOptionale.h"
#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/Mesaje.h"
#include "KSComponents/text/StringTree.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"

namespace {

const QString Culoare = u"Culoare"_s;

// A hit leaves the table on the row found, and the callers read their fields from that row
// straight afterwards. Another search of the same table in between would change what they read.
bool CautaCuloare(TDataSet* tabel, const QString& culoare) { return Cauta(tabel, Culoare, {culoare}); }

// Without a readable value the variant is 0, which selects the plain column "CodCuloare".
int VariantaArticolului(const TDataSet& articol) { return CitesteCampInt(articol, u"VariantaCodCuloare"_s, 0); }

// Expects the table to stand on the colour's row. The code comes ready-made because the callers
// differ in how they treat one that can't be read: one lets the exception out, the other can
// report it under a tree node.
TCuloare CuloareAplicata(const TDataSet& rand, const QString& codCuloare) {
    TCuloare culoare;
    culoare.Culoare = ValoareCampText(rand, Culoare);
    culoare.CodCuloare = codCuloare;
    culoare.CategoriePret = ValoareCampText(rand, u"CategoriePret"_s);
    culoare.RGB = ValoareCampInt(rand, u"RGB"_s);
    culoare.DbImage = ValoareCampText(rand, u"DbImage"_s);
    return culoare;
}

// ---- Applied colours of a profile ----

struct TFata { // a face that may carry an applied colour
    QString TCuloareSimplu::*Ceruta;
    TCuloare TProfil::*Culoare;
    // The working switch: filled from the profile's row, then turned off where the base colour's
    // rule forbids the face.
    bool TProfil::*Permisa;
    // The profile's own permission, which the base colour's rule doesn't touch.
    bool TProfil::*PermisaCaProfil;
    QString Camp; // of the profile table: the profile allows it
};
// The order must match TSoartaFetelor, since ExtrageCuloriPrDinTabel pairs the two arrays by
// index.
const TFata Fete[] = {
    {&TCuloareSimplu::AplInt, &TProfil::CulAplInt, &TProfil::PermiteCulAplInt, &TProfil::PermiteCulAplIntCaProfil,
     u"PermiteCulAplInt"_s},
    {&TCuloareSimplu::AplExt, &TProfil::CulAplExt, &TProfil::PermiteCulAplExt, &TProfil::PermiteCulAplExtCaProfil,
     u"PermiteCulAplExt"_s},
    {&TCuloareSimplu::AplFlt, &TProfil::CulAplFlt, &TProfil::PermiteCulAplFlt, &TProfil::PermiteCulAplFltCaProfil,
     u"PermiteCulAplFlt"_s},
};

// sfInterzisa and sfGoala both clear the colour, but only sfInterzisa also turns off the face's
// switch.
enum TSoartaFetei {
    sfInterzisa, // no colour, and none allowed
    sfGoala,     // no colour
    sfCautata    // the colour asked for
};
using TSoartaFetelor = std::array<TSoartaFetei, 3>; // inside, outside, rebate

// What the base colour's rule "TipCuloriApl" does with each face. REQUIRES the profile's three switches.
TSoartaFetelor SoartaFetelor(int regula, const TCuloareSimplu& cerute, const TProfil& profil) {
    constexpr TSoartaFetelor doarInt = {sfCautata, sfInterzisa, sfInterzisa};
    constexpr TSoartaFetelor doarExt = {sfInterzisa, sfCautata, sfInterzisa};
    switch (regula) {
    case 0: return {sfInterzisa, sfInterzisa, sfInterzisa};
    case 1:
    // To be searched is not to be allowed: for a face whose switch is off, the caller looks up the
    // nameless row in place of the colour asked for.
    case 2: return {sfCautata, sfCautata, sfCautata};
    case 3:
    case 4: return {sfCautata, sfCautata, sfInterzisa};
    case 5: // one of the two
        // Inside goes first: with both colours asked for and both allowed, outside becomes
        // forbidden. If inside is asked for but the profile doesn't allow it, outside still gets
        // its turn.
        if (!cerute.AplInt.isEmpty() && profil.PermiteCulAplInt) return doarInt;
        if (!cerute.AplExt.isEmpty() && profil.PermiteCulAplExt) return doarExt;
        // Neither colour can be taken, so both faces are emptied but keep the switches read from
        // the profile; only the rebate is forbidden.
        return {sfGoala, sfGoala, sfInterzisa};
    // The request isn't tested here, so an empty name is searched as well. The table of applied
    // colours therefore needs its nameless row.
    case 6: return doarInt;
    case 7: return doarExt;
    // The caller narrows the value to quint8 first, so a stored -1 arrives as 255 and ends here.
    default: throw Exception(u"Valoare TipCuloriApl netratata: "_s + IntInText(regula));
    }
}

// ---- Base colours of beads ----

struct TPerecheCulori { // two base colours and the columns from which they came
    QString Prima, CampPrima, ADoua, CampADoua;
};

// Returns the base colours that a foil or cladding ("acoperire") demands. Without such a demand both are the base
// colour's own for that face.
TPerecheCulori CuloriDeBaza(TDataSet* acoperiri, const QString& acoperire, const TDataSet& culori,
                            const QString& campFata) {
    const QString ceruta = u"CulBazaCeruta"_s, ceruta2 = u"CulBazaCeruta2"_s;
    // The search must come before the read, as it puts acoperiri on the row that holds the demand.
    // An empty or unknown name falls through to the base colour's own value. CulBazaCeruta2 isn't
    // tested, so the second colour may be empty while the first is set.
    if (!acoperire.isEmpty() && CautaCuloare(acoperiri, acoperire) && ValoareCampBool(*acoperiri, ceruta))
        return {ValoareCampText(*acoperiri, ceruta), ceruta, ValoareCampText(*acoperiri, ceruta2), ceruta2};
    // No search is made in culori: the caller must have placed it on the base colour.
    const QString proprie = ValoareCampText(culori, campFata);
    return {proprie, campFata, proprie, campFata};
}

} // namespace

// ---- Colour codes ----

QString TFunctiiNV::VariantaCodCuloare(int varianta, const TDataSet& cdsCul, TStringTreeNode* nod,
                                       const QString& apelant) const {
    // A variant below 1 reads "CodCuloare", variant 2 reads "CodCuloare2". If the read throws, the
    // exception goes on to the caller or, given a node, becomes a message under it that starts
    // with apelant.
    try {
        return ValoareCampText(cdsCul, varianta < 1 ? u"CodCuloare"_s : u"CodCuloare"_s + IntInText(varianta));
    } catch (const Exception& e) {
        if (!nod) throw;
        nod->AddChild(apelant + u": "_s + TextExceptie(&e));
        // The placeholder lets the caller finish reading the row and keeps the unknown code
        // visible in texts composed from it.
        return u"??"_s;
    }
}

// The variant belongs to the article's row and the code to the colour's row, so both tables must
// already stand on their rows.
QString TFunctiiNV::VariantaCodCuloare(const TDataSet& articol, const TDataSet& cdsCul, TStringTreeNode* nod,
                                       const QString& apelant) const {
    return VariantaCodCuloare(VariantaArticolului(articol), cdsCul, nod, apelant);
}

QString TFunctiiNV::SeparCodCodCulSerie(const QString& denSerieProfile) const {
    TDataSet& serii = Tab().cdsSeriiProfile;
    // The settings step in only when the series isn't found; an empty separator in its row is
    // returned as it is. The search moves the table of series that Tab() hands out.
    return serii.Locate(u"Denumire"_s, denSerieProfile) ? ValoareCampText(serii, u"SeparCodCuloare"_s)
                                                        : Setari().ConsumSiOferta_edtSeparCodCodCul;
}

QString TFunctiiNV::SeparCodCodCul(const TDataSet* tabelOrigine, const QString& denSerieProfile) const {
    // The presence of the column decides, not its content: an empty value there means no
    // separator, and neither the series nor the settings are asked.
    if (const TField* camp = tabelOrigine ? tabelOrigine->FindField(u"SeparatorCodCul"_s) : nullptr)
        return camp->AsString();
    return denSerieProfile.isEmpty() ? Setari().ConsumSiOferta_edtSeparCodCodCul : SeparCodCodCulSerie(denSerieProfile);
}

QString TFunctiiNV::CodProfilCuSeparatie(const QString& cod, const QString& codCuloare, const TDataSet* tabelOrigine,
                                         const QString& denSerieProfile, QString* sepCodCul) const {
    // With code "A10", separator "-" and colour code "7" the result is "A10-7". Without a colour
    // code it is "A10", with no separator left hanging, and sepCodCul, if given, receives an empty
    // text.
    const QString separator = codCuloare.isEmpty() ? QString() : SeparCodCodCul(tabelOrigine, denSerieProfile);
    if (sepCodCul) *sepCodCul = separator;
    return cod + separator + codCuloare;
}

// ---- One row ----

TCuloareBaza TFunctiiNV::ExtrageCuloareBazaDinTabel(const TDataSet& cdsCulori, int varianta, TStringTreeNode* nod,
                                                    const QString& apelant) const {
    TCuloareBaza culoare;
    culoare.Culoare = ValoareCampText(cdsCulori, Culoare);
    culoare.CodCuloare = VariantaCodCuloare(varianta, cdsCulori, nod, apelant);
    culoare.CategorieCuloare = ValoareCampText(cdsCulori, u"CategorieCuloare"_s);
    // This column tells whether the table carries prices and looks. Without it those fields keep
    // the values of a new TCuloareBaza, and the name, code and category are still filled.
    if (const TField* categoriePret = cdsCulori.FindField(u"CategoriePretBaza"_s)) {
        culoare.CategoriePret = categoriePret->AsString();
        culoare.RGBInt = CitesteCampInt(cdsCulori, u"RGBInterior"_s, 0);
        culoare.RGBExt = CitesteCampInt(cdsCulori, u"RGBExterior"_s, 0);
        culoare.DbImageInt = CitesteCampText(cdsCulori, u"DbImageInt"_s);
        culoare.DbImageExt = CitesteCampText(cdsCulori, u"DbImageExt"_s);
    }
    return culoare;
}

std::optional<TCuloareBaza> TFunctiiNV::ExtrageCuloareBazaDinTabelLocate(TDataSet& cdsCulori, int varianta,
                                                                         const QString& culoare, TStringTreeNode* nod,
                                                                         const QString& apelant) const {
    // No row gives an empty optional, which tells an unknown colour from one whose fields are
    // blank. After a hit cdsCulori stays on the row.
    if (!CautaCuloare(&cdsCulori, culoare)) return {};
    return ExtrageCuloareBazaDinTabel(cdsCulori, varianta, nod, apelant);
}

TCuloareBaza TFunctiiNV::ExtrageCuloareBazaPrDinTabel(const TDataSet& cdsProfile, const TDataSet& cdsCulori,
                                                      TStringTreeNode* nod, const QString& apelant) const {
    return ExtrageCuloareBazaDinTabel(cdsCulori, VariantaArticolului(cdsProfile), nod, apelant);
}

TCuloare TFunctiiNV::ExtrageCuloareAplDinTabel(const TDataSet& cdsCulori, int varianta) const {
    return CuloareAplicata(cdsCulori, VariantaCodCuloare(varianta, cdsCulori, nullptr, {}));
}

std::optional<TCuloare> TFunctiiNV::ExtrageCuloareAplDinTabelLocate(TDataSet& cdsCulori, int varianta,
                                                                    const QString& culoare, TStringTreeNode* nod,
                                                                    const QString& apelant) const {
    if (!CautaCuloare(&cdsCulori, culoare)) return {};
    return CuloareAplicata(cdsCulori, VariantaCodCuloare(varianta, cdsCulori, nod, apelant));
}

TCuloare TFunctiiNV::ExtrageCuloarePlcDinTabel(const TDataSet& cdsCuloriPlc, int varianta, TStringTreeNode* nod,
                                               const QString& apelant) const {
    TCuloare culoare;
    culoare.Culoare = ValoareCampText(cdsCuloriPlc, Culoare);
    culoare.CodCuloare = VariantaCodCuloare(varianta, cdsCuloriPlc, nod, apelant);
    culoare.CategorieCuloare = ValoareCampText(cdsCuloriPlc, u"CategorieCuloare"_s);
    culoare.CategoriePret = ValoareCampText(cdsCuloriPlc, u"CategoriePretBaza"_s);
    // TCuloare holds a single RGB and a single image, so only the exterior pair of the row is
    // read.
    culoare.RGB = ValoareCampInt(cdsCuloriPlc, u"RGBExterior"_s);
    culoare.DbImage = ValoareCampText(cdsCuloriPlc, u"DbImageExt"_s);
    return culoare;
}

TCuloare TFunctiiNV::ExtrageCuloarePlcPrDinTabel(const TDataSet& cdsProfile, const TDataSet& cdsCulori,
                                                 TStringTreeNode* nod, const QString& apelant) const {
    return ExtrageCuloarePlcDinTabel(cdsCulori, VariantaArticolului(cdsProfile), nod, apelant);
}

QString TFunctiiNV::CategoriePret(TDataSet& culoriApl, const QString& culoareApl, const QString& prefixMesajErr,
                                  TStringTreeNode* nod) const {
    // Having no colour is a normal case and passes without a message. A name that the table lacks
    // gives the same empty category, but is reported under the node if there is one.
    if (culoareApl.isEmpty()) return {};
    if (CautaCuloare(&culoriApl, culoareApl)) return ValoareCampText(culoriApl, u"CategoriePret"_s);
    if (nod) nod->AddChild(prefixMesajErr + FormateazaMesaj(FRS->rsNuExistaCuloareaAplicataX, {culoareApl}));
    return {};
}

// ---- All colours of a profile ----

bool TFunctiiNV::ExtrageCuloriPrDinTabel(const TDataSet& cdsProfile, TDataSet* cdsCulori, TDataSet* cdsCuloriApl,
                                         const TCuloareSimplu& culori, TProfil& profil, TStringTreeNode* nod,
                                         const QString& apelant) const {
    // A face that is not allowed takes the table's row without a name, which stands for no applied colour.
    const auto CautaCuloareAplicata = [&](const TFata& fata) {
        const QString& ceruta = culori.*fata.Ceruta;
        TCuloare& culoare = profil.*fata.Culoare;
        if (CautaCuloare(cdsCuloriApl, profil.*fata.Permisa ? ceruta : u""_s)) {
            // The assignment replaces the whole record, and the suffix isn't among the fields read
            // from the row, so it is carried over by hand.
            const QString sufix = culoare.SufixCodCuloare;
            // Variant 0: the code of an applied colour comes from the plain column, whatever
            // variant the profile uses.
            culoare = ExtrageCuloareAplDinTabel(*cdsCuloriApl, 0);
            culoare.SufixCodCuloare = sufix;
            return true;
        }
        // A failed search leaves no earlier colour on the face. It then throws without a node, or
        // reports under the node and returns false.
        culoare = {};
        const QString mesaj = apelant + u" - "_s + FormateazaMesaj(FRS->rsNuExistaCuloareaAplicataX, {ceruta});
        if (!nod) throw EMesajUtilizator(mesaj);
        nod->AddChild(mesaj);
        return false;
    };

    // Set before the first return, so the variant follows the profile's row even when the base
    // colour isn't found.
    profil.VariantaCodCuloare = VariantaArticolului(cdsProfile);
    if (!CautaCuloare(cdsCulori, culori.Baza)) {
        // Only the base colour is emptied; the applied colours and switches keep their earlier
        // values, and the caller learns of the failure from the result alone.
        profil.CulBaza.Clear();
        return false;
    }
    profil.CulBaza = ExtrageCuloareBazaDinTabel(*cdsCulori, profil.VariantaCodCuloare, nod, apelant);
    profil.FunctieCodCuloare = CitesteCampText(cdsProfile, u"FunctieCodCuloare"_s, profil.FunctieCodCuloare);

    // The switches must be in place before SoartaFetelor, whose rule 5 reads them, and before the
    // searches, which choose the name by them.
    for (const TFata& fata : Fete) profil.*fata.Permisa = CitesteCampBool(cdsProfile, fata.Camp, false);
    const TSoartaFetelor soarta =
        SoartaFetelor(quint8(CitesteCampInt(*cdsCulori, u"TipCuloriApl"_s, 0)), culori, profil);
    // The first failure ends the method, so the steps below are reached only when each searched
    // face has its colour.
    for (std::size_t i = 0; i < soarta.size(); ++i)
        if (soarta[i] == sfCautata && !CautaCuloareAplicata(Fete[i])) return false;
    for (std::size_t i = 0; i < soarta.size(); ++i) {
        const TFata& fata = Fete[i];
        if (soarta[i] != sfCautata) (profil.*fata.Culoare).Clear();
        if (soarta[i] == sfInterzisa) profil.*fata.Permisa = false;
        // Read from the row again, because Permisa may just have been turned off. With rule 0 and
        // a profile that allows the inside, Permisa ends as false and PermisaCaProfil as true.
        profil.*fata.PermisaCaProfil = CitesteCampBool(cdsProfile, fata.Camp, profil.*fata.PermisaCaProfil);
    }
    // Needs profil.Serie, which the caller must have set.
    profil.SufixCodCuloareApl = Setari().Read_SufixCodCuloriApl(profil.Serie);
    return true;
}

bool TFunctiiNV::RemapeazaCuloriProfil(TProfil& profil, const TTabeleCulori& tabele) const {
    // The first member of each pair is a reference into the profile, so assigning nume below
    // changes the profile itself.
    const std::pair<QString&, TDataSet*> culori[] = {{profil.CulBaza.Culoare, tabele.Culori},
                                                     {profil.CulAplInt.Culoare, tabele.CuloriApl},
                                                     {profil.CulAplExt.Culoare, tabele.CuloriApl},
                                                     {profil.CulAplFlt.Culoare, tabele.CuloriApl},
                                                     {profil.CulPlcExt.Culoare, tabele.CuloriPlc}};
    bool schimbat = false;
    for (const auto& [nume, tabel] : culori) {
        // A name that is still current wins over the same text as the former name of another row.
        // Empty names and absent or closed tables are passed over.
        if (nume.isEmpty() || !tabel || !tabel->Active() || tabel->Locate(Culoare, nume)) continue;
        if (!tabel->Locate(u"CuloareVeche"_s, nume)) continue;
        // If a row holds "Alb" under CuloareVeche and "Alb mat" under Culoare, "Alb" becomes "Alb
        // mat". Only the name changes here; code, category and RGB stay as they were, and the
        // result tells the caller that something was renamed.
        nume = ValoareCampText(*tabel, Culoare);
        schimbat = true;
    }
    return schimbat;
}

TCulBazaBagheta TFunctiiNV::DeterminaCulBazaBaghetaIntExt(const TProfil& profil, TOchi& ochi,
                                                          const TTabeleCulori& tabele) const {
    const TDataSet& culori = *tabele.Culori; // stands on the profile's base colour
    const QString campExt = u"CuloareExt"_s;
    TPerecheCulori interior = CuloriDeBaza(tabele.CuloriApl, profil.CulAplInt.Culoare, culori, u"CuloareInt"_s);
    // Where the profile has outside cladding, the cladding takes the place of the outside applied
    // colour as the source of the demand.
    const TPerecheCulori exterior = profil.ArePlacareExt()
                                        ? CuloriDeBaza(tabele.CuloriPlc, profil.CulPlcExt.Culoare, culori, campExt)
                                        : CuloriDeBaza(tabele.CuloriApl, profil.CulAplExt.Culoare, culori, campExt);
    // The inside falls back to the name of the base colour itself, without a second colour. The
    // outside has no such fallback and may stay empty.
    if (interior.Prima.isEmpty()) interior = {ValoareCampText(culori, Culoare), Culoare, {}, {}};

    // The bead takes the outside colour only if the profile doesn't block the swap and an outside
    // colour exists. For an opening in the frame the opening itself decides, for others the
    // profile's BaghetaPeExterior.
    const bool peExterior = !profil.InversareIntExtBlocata && !exterior.Prima.isEmpty() &&
                            (ochi.EOchiInToc() ? ochi.EOchiInTocCuDescExt() : profil.BaghetaPeExterior);
    const TPerecheCulori& bagheta = peExterior ? exterior : interior;
    return {interior.Prima, exterior.Prima, bagheta.Prima, bagheta.CampPrima,
            interior.ADoua, exterior.ADoua, bagheta.ADoua, bagheta.CampADoua};
}

QString TFunctiiNV::CuloareFeronerieImplicita(const TCuloareSimplu& cul, TDataSet& cdsCuloriApl, TDataSet& cdsCulori,
                                              bool descInt) const {
    // An unknown colour and a colour without an entry for hardware both give an empty text, so the
    // fallback below treats them alike.
    const auto aCulorii = [](TDataSet& tabel, const QString& culoare) {
        return CautaCuloare(&tabel, culoare) ? ValoareCampText(tabel, u"CuloareFeronerie"_s) : QString();
    };
    const QString& aplicata = descInt ? cul.AplInt : cul.AplExt;
    const QString aAplicatei = aplicata.isEmpty() ? QString() : aCulorii(cdsCuloriApl, aplicata);
    // The applied colour on the side of the opening goes first; the base colour answers when there
    // is none or when it names no hardware colour.
    return aAplicatei.isEmpty() ? aCulorii(cdsCulori, cul.Baza) : aAplicatei;
}
