// A row of the catalogue's profile table into the model's profile record, and small questions about one profile.
#include "design/engine/library/FunctiiNV.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Texte.h"
#include "containers/BazaDateCDS.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "design/definitions/parts/TipuriProfil.h"
#include "design/engine/library/RandProfil.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/opening/Ochi.h"
#include "design/model/window/FereastraUsa.h"

namespace {

// Fills the reinforcement fields from the row on which otel stands and zeroes WNecesar and
// WCalculat, so that a reused record carries no earlier figures. ExtrageProfilDinTabel calls it
// only with an open table; otherwise these fields stay as they came in.
void CitesteOtelul(TProfil& profil, const TDataSet& otel) {
    profil.CodOtel = ValoareCampText(otel, u"Cod_Mag"_s);
    profil.DenOtel = ValoareCampText(otel, u"Denumire"_s);
    profil.FuncDXFOtel = ValoareCampText(otel, u"FunctieDXF"_s);
    profil.swIx = ValoareCampBool(otel, u"swIx"_s);
    profil.WNecesar = profil.WCalculat = 0;
}

// TipPrindere1, TipPrindere2 and CodDinFunctii are not taken from the row but reset, because the
// record may still hold those of another profile.
void CitestePrelucrarea(TProfil& profil, const TDataSet& rand) {
    profil.Armatura45gr = ValoareCampBool(rand, u"Armatura45gr"_s);
    profil.TipPrindere1 = profil.TipPrindere2 = 0;
    profil.PrindereBndProfileEx = TrimText(ValoareCampText(rand, u"PrindereBndProfileEx"_s)).toString();
    profil.RazaCurburaMin = ValoareCampInt(rand, u"RazaCurburaMin"_s);
    profil.Material = ValoareCampText(rand, u"Material"_s);
    profil.ExDebitare = CitesteCampBool(rand, u"ExDebitare"_s, false);
    profil.CodDinFunctii.clear();
    // Both ends get the same flag, true only when the minimum cutting angle is exactly 90. A
    // fallback of 0 or a value such as 89.5 gives false.
    profil.UnghiIntregSt = profil.UnghiIntregDr = CitesteCampFloat(rand, u"UnghiDebitareMin"_s, 0) == 90;
}

// Adds a backslash only where the folder lacks one, so "D:\dxf" and "D:\dxf\" both give
// "D:\dxf\A1.dxf".
QString FisierInFolder(const QString& folder, const QString& fisier) {
    return folder.endsWith(u'\\') ? folder + fisier : folder + u'\\' + fisier;
}

} // namespace

// An empty series returns at once and leaves the table untouched. Otherwise the search moves the
// cursor of the shared cdsSeriiProfile, and an unknown series gives an empty text.
QString TFunctiiNV::MarcaProfile(const QString& serie, bool swListaProaspata) {
    if (serie.isEmpty()) return {};
    TDataSet& serii = Tab().cdsSeriiProfile;
    // An open table is reused as it is unless the caller asks for a fresh list; a closed one has
    // to be reopened before Locate.
    if (swListaProaspata || !serii.Active()) Tab().RedeschideTabele(false, {tabSeriiProfile});
    return serii.Locate(u"Denumire"_s, serie) ? ValoareCampText(serii, u"Marca"_s) : QString();
}

// Expects cdsProfil to stand on the wanted row, which it reads without moving. The profile passed
// in is also input: its C_Total is weighed against the row, and fields skipped below keep their
// earlier values.
void TFunctiiNV::ExtrageProfilDinTabel(TProfil& profil, TPozitieProfilSDSJ pozP, const TDataSet& cdsProfil,
                                       const TTabeleCulori& tabele, const TCuloriProfilCerute& culori,
                                       const QString& serieProfile, TStringTreeNode* nod, const QString& apelant) {
    profil.Serie = serieProfile;
    profil.Marca = MarcaProfile(serieProfile, true);
    profil.Cod = ValoareCampText(cdsProfil, u"Cod_Mag"_s);
    profil.Varianta = ValoareCampText(cdsProfil, u"Varianta"_s);
    profil.SufixCod = ValoareCampText(cdsProfil, u"SufixCod"_s);
    profil.Denumire = ValoareCampText(cdsProfil, u"Denumire"_s);
    ExtrageCulorileProfilului(profil, cdsProfil, tabele, culori, nod, apelant);
    CitesteTipulProfilului(profil, cdsProfil);
    // Hands in the old total width and stores the result over it, so a width picked earlier can
    // outlast a new reading of the row.
    profil.C_Total = C_TotalDinListaCotaTotal(profil.C_Total, cdsProfil);
    CitesteCoteleProfilului(profil, cdsProfil, pozP);
    if (tabele.Otel && tabele.Otel->Active()) CitesteOtelul(profil, *tabele.Otel);
    // Tests profil.TipProfil, so it has to stay after CitesteTipulProfilului. For an
    // RO_ProfilAdausToc type the bar end fields are left as they were.
    if (!RO_ProfilAdausToc(profil.TipProfil)) CitesteCapeteleBarei(profil, cdsProfil);
    CitestePrelucrarea(profil, cdsProfil);
}

// A profile without a colour category has no colours at all.
void TFunctiiNV::ExtrageCulorileProfilului(TProfil& profil, const TDataSet& cdsProfil, const TTabeleCulori& tabele,
                                           const TCuloriProfilCerute& culori, TStringTreeNode* nod,
                                           const QString& apelant) const {
    // These three flags start as false for each profile; what the row permits goes into the
    // CaProfil fields instead.
    profil.PermiteCulAplInt = profil.PermiteCulAplExt = profil.PermiteCulAplFlt = false;
    profil.PermiteCulAplIntCaProfil = ValoareCampBool(cdsProfil, u"PermiteCulAplInt"_s);
    profil.PermiteCulAplExtCaProfil = ValoareCampBool(cdsProfil, u"PermiteCulAplExt"_s);
    profil.PermiteCulAplFltCaProfil = ValoareCampBool(cdsProfil, u"PermiteCulAplFlt"_s);
    profil.CulBaza.CategorieCuloare = ValoareCampText(cdsProfil, u"CategorieCuloare"_s);
    profil.VariantaCodCuloare = ValoareCampInt(cdsProfil, u"VariantaCodCuloare"_s);

    const bool colorat = !profil.CulBaza.CategorieCuloare.isEmpty();
    // With a category but no colour table neither branch runs, and the base and applied colours
    // keep what the record held, apart from the category just read.
    if (!colorat) {
        profil.CulBaza.Clear();
        for (TCuloare* aplicata : {&profil.CulAplInt, &profil.CulAplExt, &profil.CulAplFlt}) aplicata->Clear();
    } else if (tabele.Culori) {
        ExtrageCuloriPrDinTabel(cdsProfil, tabele.Culori, tabele.CuloriApl, culori.Culoare, profil, nod, apelant);
    }

    // A plating colour needs a profile with a category, a requested colour and an open table that
    // has it. The pointer is tested before it is used, and Locate leaves the table on the row read
    // below. If one condition fails, the plating colour and its note are cleared.
    TDataSet* placari = tabele.CuloriPlc;
    if (colorat && !culori.CuloarePlc.isEmpty() && placari && placari->Active() &&
        placari->Locate(u"Culoare"_s, culori.CuloarePlc)) {
        // The assignment below replaces the whole colour record, so the suffix already set on the
        // profile is saved first and put back afterwards.
        const QString sufix = profil.CulPlcExt.SufixCodCuloare;
        profil.CulPlcExt = ExtrageCuloarePlcDinTabel(*placari, 0, nullptr, {});
        profil.CulPlcExt.SufixCodCuloare = sufix;
        profil.CuloarePlcObs = culori.CuloarePlcObs;
    } else {
        profil.CulPlcExt.Clear();
        profil.CuloarePlcObs.clear();
    }
}

// A drip profile sits outside, so it takes the outer colour of a two-coloured sash.
void TFunctiiNV::ExtrageProfilLacrimarDinTabel(TProfil& profil, const TDataSet& cdsProfil, TDataSet& cdsCulori,
                                               TDataSet& cdsCuloriApl, TFereastraUsa& ferUsa,
                                               const TCuloareSimplu& culoarePtLacrimar, const QString& catCulPrStCcv) {
    const QString campCuloare = u"Culoare"_s, campCategorie = u"CategorieCuloare"_s;
    TCuloareSimplu culoare = culoarePtLacrimar;
    // Stays empty both when the requested colour has no row and when its row names no outer
    // colour.
    const QString exterioara =
        cdsCulori.Locate(campCuloare, culoare.Baza) ? ValoareCampText(cdsCulori, u"CuloareExt"_s) : QString();
    const QString categorie = ValoareCampText(cdsProfil, campCategorie);
    // The second search checks that the outer colour has a row of its own. It moves the cursor,
    // which is why CuloareExt was read into a variable before.
    const bool cuExterioara = !exterioara.isEmpty() && cdsCulori.Locate(campCuloare, exterioara);
    // A profile without a category does not count as different.
    const bool altaCategorie = !categorie.isEmpty() && categorie != catCulPrStCcv;
    // If colour A names B as its outer colour, B is taken when it has a row, and also without one
    // when the categories differ. With no outer colour and a different category, the colour of the
    // row found for the profile's category is used. In the remaining cases the requested colour
    // stays.
    if (cuExterioara || (altaCategorie && !exterioara.isEmpty()))
        culoare.Baza = exterioara;
    else if (altaCategorie && cdsCulori.Locate(campCategorie, categorie))
        culoare.Baza = ValoareCampText(cdsCulori, campCuloare);

    // The colour tables are passed on only if the outer colour was found or the profile has a
    // category; otherwise a default set goes in.
    const TTabeleCulori tabele =
        cuExterioara || !categorie.isEmpty() ? TTabeleCulori{&cdsCulori, &cdsCuloriApl} : TTabeleCulori();
    ExtrageProfilDinTabel(profil, ppNu, cdsProfil, tabele, {culoare, ferUsa.CuloarePlc(), ferUsa.CuloarePlcObs()},
                          ferUsa.FSerieProfile, nullptr, {});
}

// ---- Total widths ----

QString TFunctiiNV::ListaCotaTotal(const TDataSet& cdsProfile) const {
    QString lista = TrimText(CitesteCampText(cdsProfile, u"ListaC_Total"_s)).toString();
    // Commas separate the widths and points mark the decimals, so "70, 82.5" becomes the lines
    // "70" and "82.5". This must come before the points are changed: with a decimal comma the
    // second line then ends as "82,5", which would otherwise be split in two.
    lista.replace(u',', u"\r\n"_s).remove(u' ');
    // Without a list, the row's single C_Total serves as a list of one.
    if (lista.isEmpty()) lista = FloatInText(cdsProfile.FieldByName(u"C_Total"_s).AsFloat());
    return FVarNV->AFormatSettings.DecimalSeparator == u',' ? lista.replace(u'.', u',') : lista;
}

// The old width is compared as text, with at most two decimals and the same decimal separator as
// ListaCotaTotal, so 82.50 is looked up as "82.5". A width that is not kept gives way to the row's
// C_Total.
double TFunctiiNV::C_TotalDinListaCotaTotal(double oldC_Total, const TDataSet& cdsProfile) const {
    const bool ramane =
        CitesteCampBool(cdsProfile, u"ListaC_Total"_s, false) &&
        TextInRanduri(FormatFloat(u"0.##"_s, oldC_Total, FVarNV->AFormatSettings), ListaCotaTotal(cdsProfile), true);
    return ramane ? oldC_Total : cdsProfile.FieldByName(u"C_Total"_s).AsFloat();
}

// ---- Small questions ----

TTipProfilSimplu TFunctiiNV::TipProfilSimplu(const QString& tipProfilRO) const {
    return TipProfilSimpluDinText(tipProfilRO);
}

TTipProfilSimplu TFunctiiNV::TipProfilSimpluConsDeb(const TProfil& profil) const {
    return TipProfilSimpluDinText(profil.TipProfilConsDeb);
}

bool TFunctiiNV::InverseazaProfilIntExt(const TProfil& profil, bool inversareProfileFereastraIntExt,
                                        TOchi* ochi) const {
    // Goes on only when exactly one of the two flags is set; when both are set or both are clear,
    // the answer is no.
    if (profil.InversareIntExtBlocata || inversareProfileFereastraIntExt == profil.BaghetaPeExterior) return false;
    const QString& tip = profil.TipProfilConsDeb;
    if (RO_ProfilToc(tip) || RO_ProfilPrag(tip) || RO_ProfilAdausToc(tip)) return true;
    // These two types depend on where they sit: they are reversed only inside an ochi for which
    // EOchiInToc holds, and a null ochi means no.
    return (RO_ProfilBandou(tip) || RO_ProfilStulp(tip)) && ochi && ochi->EOchiInToc();
}

void TFunctiiNV::InitializeazaProfilSup(TProfilSup& prNou) const {
    prNou.swVizibil = true;
    prNou.LivrarePeFer = false;
    prNou.Cod.clear();
    prNou.C_Bandou1 = prNou.C_Bandou2 = 0;
}

// Changes the length in place, so a second call adds the allowance again. For 2000 with 1.5 per
// metre and a fixed 2, the allowance is 3 + 2 = 5, giving 2005, or 2002.5 with peJumatate.
void TFunctiiNV::AdaugaDeviatiiDebitare(double& lung, double deviatieMMperM, double deviatie, bool peJumatate) const {
    const double adaos = lung / 1000 * deviatieMMperM + deviatie;
    lung += peJumatate ? adaos / 2 : adaos;
}

// Takes both deviations from the current row, with 0 as the fallback, so a row without them leaves
// the length unchanged.
void TFunctiiNV::AdaugaDeviatiiDebitare(double& lung, const TDataSet& cdsProfile, bool peJumatate) const {
    AdaugaDeviatiiDebitare(lung, CitesteCampFloat(cdsProfile, u"DeviatieDebitareMMperM"_s, 0),
                           CitesteCampFloat(cdsProfile, u"DeviatieDebitare"_s, 0), peJumatate);
}

// A defined image is returned exactly as given, and the settings are then not read. Otherwise the
// name is built from the series' default folder and the profile code.
QString TFunctiiNV::DXFFileName(const QString& codProfil, const QString& serieProfile,
                                const QString& imgDXFDefinita) const {
    if (!imgDXFDefinita.isEmpty()) return imgDXFDefinita;
    return FisierInFolder(Setari().Read_DefaultDXFFolder(serieProfile), codProfil + u".dxf"_s);
}

// Follows the same rule as DXFFileName, except that the caller supplies the folder.
QString TFunctiiNV::PrImgFileName(const QString& codProfil, const QString& defaultPrImgFolder,
                                  const QString& imgDefinita) const {
    return imgDefinita.isEmpty() ? FisierInFolder(defaultPrImgFolder, codProfil + u".png"_s) : imgDefinita;
}
