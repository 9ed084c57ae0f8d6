// Profiles, colours, glass units and price grids in an order document, with the forms that older programs wrote.
#include "containers/BazaDateCDS.h"
#include "design/definitions/parts/Profil.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/model/VariabileDefOchiuri.h"
#include "design/orders/files/CitireComanda.h"
#include "design/orders/files/XmlInregistrari.h"

namespace {

// Used with a const colour for writing and a changeable one for reading; the auto parameters let
// one list do both. The field names are also the names in the file, so renaming a member here
// breaks documents already saved.
void CampuriCuloare(auto& nod, auto& culoare) {
    CAMP(nod, culoare, Culoare);
    CAMP(nod, culoare, CodCuloare);
    CAMP(nod, culoare, SufixCodCuloare);
    CAMP(nod, culoare, CategorieCuloare);
    CAMP(nod, culoare, CategoriePret);
    CAMP(nod, culoare, RGB);
    CAMP(nod, culoare, DbImage);
}

// A base colour keeps separate inner and outer RGB and image values, unlike the single pair above.
// The old form reads this same list straight from the profile element, so the names serve both
// forms.
void CampuriCuloareBaza(auto& nod, auto& culoare) {
    CAMP(nod, culoare, Culoare);
    CAMP(nod, culoare, CodCuloare);
    CAMP(nod, culoare, CategorieCuloare);
    CAMP(nod, culoare, CategoriePret);
    CAMP(nod, culoare, RGBInt);
    CAMP(nod, culoare, RGBExt);
    CAMP(nod, culoare, DbImageInt);
    CAMP(nod, culoare, DbImageExt);
}

void CampuriCuloareSimplu(auto& nod, auto& culoare) {
    CAMP(nod, culoare, Baza);
    CAMP(nod, culoare, AplInt);
    CAMP(nod, culoare, AplExt);
    CAMP(nod, culoare, AplFlt);
}

void CampuriProfilArticol(auto& nod, auto& profil) {
    CAMP(nod, profil, Cod);
    CAMP(nod, profil, Varianta);
    CAMP(nod, profil, Denumire);
    CAMP(nod, profil, Serie);
    CAMP(nod, profil, Marca);
    CAMP(nod, profil, VariantaCodCuloare);
    CAMP(nod, profil, CuloarePlcObs);
    CAMP(nod, profil, FunctieCodCuloare);
    CAMP(nod, profil, PermiteCulAplInt);
    CAMP(nod, profil, PermiteCulAplExt);
    CAMP(nod, profil, PermiteCulAplFlt);
    CAMP(nod, profil, PermiteCulAplIntCaProfil);
    CAMP(nod, profil, PermiteCulAplExtCaProfil);
    CAMP(nod, profil, PermiteCulAplFltCaProfil);
    CAMP(nod, profil, SufixCod);
    CAMP(nod, profil, SufixCodCuloareApl);
    CAMP(nod, profil, IntExt);
    CAMP(nod, profil, TipProfil);
    CAMP(nod, profil, TipProfilConsDeb);
    CAMP(nod, profil, BaghetaPeExterior);
    CAMP(nod, profil, InversareIntExtBlocata);
}

void CampuriProfilCote(auto& nod, auto& profil) {
    CAMP(nod, profil, C_Total);
    CAMP(nod, profil, C_Latime);
    CAMP(nod, profil, C_Int);
    CAMP(nod, profil, C_Geam);
    // The default is the C_Geam read just above, so the order of the lines matters: with C_Geam at
    // 20 and no C_GeamBaza in the file, both become 20. C_BuzaBaza depends on C_Buza in the same
    // way.
    CAMP(nod, profil, C_GeamBaza, profil.C_Geam);
    CAMP(nod, profil, C_Otel);
    CAMP(nod, profil, C_Luft);
    CAMP(nod, profil, C_LuftSpreToc);
    CAMP(nod, profil, C_LuftSupCcv);
    CAMP(nod, profil, C_LuftSupCcvUser);
    CAMP(nod, profil, C_Buza);
    CAMP(nod, profil, C_BuzaBaza, profil.C_Buza);
    CAMP(nod, profil, C_Prag);
    CAMP(nod, profil, C_GarnBuza);
    CAMP(nod, profil, C_GarnGeam);
}

void CampuriProfilImbinari(auto& nod, auto& profil) {
    CAMP(nod, profil, UnghiIntregSt);
    CAMP(nod, profil, UnghiIntregDr);
    CAMP(nod, profil, PrindereMecSt);
    CAMP(nod, profil, PrindereMecDr);
    CAMP(nod, profil, CotaImbSt);
    CAMP(nod, profil, CotaImbDr);
    CAMP(nod, profil, CotaImbStDesen);
    CAMP(nod, profil, CotaImbDrDesen);
    CAMP(nod, profil, CotaOtelImbSt);
    CAMP(nod, profil, CotaOtelImbDr);
    CAMP(nod, profil, IDUnicImbinareSt);
    CAMP(nod, profil, IDUnicImbinareDr);
    CAMP(nod, profil, DenImbinareSt);
    CAMP(nod, profil, DenImbinareDr);
    CAMP(nod, profil, CodImbinareSt);
    CAMP(nod, profil, CodImbinareDr);
    CAMP(nod, profil, PrindereBndProfileEx);
}

void CampuriProfilOtelSiCoduri(auto& nod, auto& profil) {
    CAMP(nod, profil, CodOtel);
    CAMP(nod, profil, DenOtel);
    CAMP(nod, profil, FuncDXFOtel);
    CAMP(nod, profil, swIx);
    CAMP(nod, profil, WNecesar);
    CAMP(nod, profil, WCalculat);
    CAMP(nod, profil, Armatura45gr);
    CAMP(nod, profil, IDUnicProfil);
    CAMP(nod, profil, IDUnicProfilOtel);
    CAMP(nod, profil, IDUnicProfilFunctii);
    CAMP(nod, profil, IDUnicProfilBagheta);
    CAMP(nod, profil, IDUnicProfilBaghetaSup);
    CAMP(nod, profil, IDUnicProfilBaghetaSupExt);
    nod.CodElement(u"CodUnicElement"_s, profil.CodUnicElement);
}

// Has to be read before CompleteazaProfilVechi, which looks at both fastening types and may then
// set C_Bandou1 and C_Bandou2.
void CampuriProfilPrinderi(auto& nod, auto& profil) {
    CAMP(nod, profil, TipPrindere1);
    CAMP(nod, profil, TipPrindere2);
    CAMP(nod, profil, CodPrindere1);
    CAMP(nod, profil, CodPrindere2);
    CAMP(nod, profil, C_Otel1);
    CAMP(nod, profil, C_Otel2);
    CAMP(nod, profil, C_Bandou1);
    CAMP(nod, profil, C_Bandou2);
}

void CampuriProfilRest(auto& nod, auto& profil) {
    // The default is C_Bandou1, which an old file gets only from CompleteazaProfilVechi. Read
    // earlier, this list would take the value from before that step.
    CAMP(nod, profil, C_ActivStulp, profil.C_Bandou1);
    CAMP(nod, profil, C_InactivStulp, profil.C_Bandou1);
    CAMP(nod, profil, RazaCurburaMin);
    CAMP(nod, profil, Material);
    CAMP(nod, profil, Obs);
    CAMP(nod, profil, ExDebitare);
    CAMP(nod, profil, CodDinFunctii);
}

void CampuriTermopan(auto& nod, auto& termopan) {
    CAMP(nod, termopan, Cod);
    CAMP(nod, termopan, Denumire);
    CAMP(nod, termopan, Culoare);
    CAMP(nod, termopan, Grosime);
    CAMP(nod, termopan, GrosimeSticla);
    CAMP(nod, termopan, Gramaj);
    CAMP(nod, termopan, EsteTermLaMP);
    CAMP(nod, termopan, Tip);
    CAMP(nod, termopan, SubPozitie);
    CAMP(nod, termopan, SubPozitie2);
    CAMP(nod, termopan, CodAcc);
    CAMP(nod, termopan, CodBare);
    CAMP(nod, termopan, Materiale_Pret_Elm);
    CAMP(nod, termopan, Materiale_GreutateKg_Elm);
}

void CampuriGrila(auto& nod, auto& grila) {
    CAMP(nod, grila, XPas);
    CAMP(nod, grila, XStart);
    CAMP(nod, grila, XStop);
    CAMP(nod, grila, YPas);
    CAMP(nod, grila, YStart);
    CAMP(nod, grila, YStop);
}

void CuloareBazaWrite(const TCuloareBaza& culoare, TScriereXml nod) { CampuriCuloareBaza(nod, culoare); }

void CuloareBazaRead(TCuloareBaza& culoare, const TCitireXml& nod) {
    // A missing element clears the colour, so nothing remains from what the object held before the
    // call.
    if (nod)
        CampuriCuloareBaza(nod, culoare);
    else
        culoare.Clear();
}

void CitesteCuloriProfil(TProfil& profil, const TCitireXml& nod) {
    CuloareBazaRead(profil.CulBaza, nod.CopilOptional(u"CulBaza"_s));
    CuloareRead(profil.CulAplInt, nod.CopilOptional(u"CulAplInt"_s));
    CuloareRead(profil.CulAplExt, nod.CopilOptional(u"CulAplExt"_s));
    CuloareRead(profil.CulAplFlt, nod.CopilOptional(u"CulAplFlt"_s));
    CuloareRead(profil.CulPlcExt, nod.CopilOptional(u"CulPlcExt"_s));
}

// Here the node is that of the profile itself, because the old form keeps the colour fields beside
// the others and not in child elements. The three CulApl colours are not touched and stay as
// ProfilRead reset them.
void CitesteCuloriProfilVechi(TProfil& profil, const TCitireXml& nod) {
    CampuriCuloareBaza(nod, profil.CulBaza);
    // Overwrites whatever the list above set: in the old form the colour category also serves as
    // the price category.
    profil.CulBaza.CategoriePret = profil.CulBaza.CategorieCuloare;
    // Only four fields are read below, so the others, such as the suffix and the price category,
    // are left in their cleared state.
    profil.CulPlcExt.Clear();
    nod.Camp(u"CuloarePlc"_s, profil.CulPlcExt.Culoare);
    nod.Camp(u"CodCuloarePlc"_s, profil.CulPlcExt.CodCuloare);
    nod.Camp(u"CategorieCuloarePlc"_s, profil.CulPlcExt.CategorieCuloare);
    nod.Camp(u"RGBExtPlc"_s, profil.CulPlcExt.RGB);
}

// Fields that older programs did not write take the values from which they were split off.
void CompleteazaProfilVechi(TProfil& profil, const TCitireXml& nod, const TFunctiiNVBaza& functii) {
    // One missing name stands for all three fields. Presence is tested because a stored false is a
    // real value and must not be replaced by the older setting.
    if (!nod.Are(u"PermiteCulAplIntCaProfil"_s)) {
        profil.PermiteCulAplIntCaProfil = profil.PermiteCulAplInt;
        profil.PermiteCulAplExtCaProfil = profil.PermiteCulAplExt;
        profil.PermiteCulAplFltCaProfil = profil.PermiteCulAplFlt;
    }
    // Goes by emptiness, so a field stored as empty text is filled too. It must precede the
    // C_Bandou test below, which asks about this type.
    if (profil.TipProfilConsDeb.isEmpty()) profil.TipProfilConsDeb = profil.TipProfil;
    // The drawing sizes follow the joint sizes, left and right together, when the left one is
    // absent: a CotaImbSt of 35 gives a CotaImbStDesen of 35.
    if (!nod.Are(u"CotaImbStDesen"_s)) {
        profil.CotaImbStDesen = profil.CotaImbSt;
        profil.CotaImbDrDesen = profil.CotaImbDr;
    }
    // The old single size is used for both sides, so a C_Bandou of 12 sets both to 12. It applies
    // only if neither side has a fastening type and the profile is not one that RO_ProfilAdausToc
    // recognises; otherwise the values already read stay.
    if (nod.Are(u"C_Bandou"_s) && profil.TipPrindere1 == 0 && profil.TipPrindere2 == 0 &&
        !functii.RO_ProfilAdausToc(profil.TipProfilConsDeb))
        profil.C_Bandou1 = profil.C_Bandou2 = nod.Real(u"C_Bandou"_s);
}

// The element of a glass unit, whose name was once that of an attribute beside the three others.
struct TNumeTermopan {
    // In the new form only Element is used, as the name of a child element. In the old form the
    // same name holds the description as plain text, and the other three are separate fields next
    // to it.
    QString Element, Culoare, Grosime, LaMP;
};

const TNumeTermopan& NumeTermopan(TTermopanul care) {
    // Both sets of names are built once and live until the program ends, so returning a reference
    // is sound. Any value other than Implicit gets the names of an opening.
    static const TNumeTermopan alOchiului{u"FTermopan"_s, u"FCuloareUmplutura"_s, u"FGrosimeTermopanLaMP"_s,
                                          u"FswTermopanLaMP"_s};
    static const TNumeTermopan implicit{u"FTermopanImplicit"_s, u"FCuloareUmpluturaImplicita"_s,
                                        u"FGrosimeTermopanLaMPImplicit"_s, u"FswTermopanLaMPImplicit"_s};
    return care == TTermopanul::Implicit ? implicit : alOchiului;
}

} // namespace

void CuloareWrite(const TCuloare& culoare, TScriereXml nod) { CampuriCuloare(nod, culoare); }

void CuloareRead(TCuloare& culoare, const TCitireXml& nod) {
    if (nod)
        CampuriCuloare(nod, culoare);
    else
        culoare.Clear();
}

void CuloareSimpluWrite(const TCuloareSimplu& culoare, TScriereXml& parinte) {
    // The child is made here and not by the caller, because the reader needs the parent: in the
    // old form FCuloare is a text of the parent and not an element.
    TScriereXml nod = parinte.Copil(u"FCuloare"_s);
    CampuriCuloareSimplu(nod, culoare);
}

TCuloareSimplu CuloareSimpluRead(const TCitireXml& parinte, const FileReadContext& context) {
    // The old form has one text for the whole colour, and the constructor of TCuloareSimplu takes
    // it from there. The four separate fields exist only in the new form.
    if (context.PanaLaVersiunea10()) return TCuloareSimplu(parinte.Text(u"FCuloare"_s));
    TCuloareSimplu culoare;
    const TCitireXml nod = parinte.CopilOptional(u"FCuloare"_s);
    CampuriCuloareSimplu(nod, culoare);
    return culoare;
}

// Only the new form is written, with the colours as child elements. The lists must match those in
// ProfilRead, or a value saved here would not come back.
void ProfilWrite(const TProfil& profil, TScriereXml nod) {
    CampuriProfilArticol(nod, profil);
    CampuriProfilCote(nod, profil);
    CampuriProfilImbinari(nod, profil);
    CampuriProfilOtelSiCoduri(nod, profil);
    CampuriProfilPrinderi(nod, profil);
    CampuriProfilRest(nod, profil);
    CuloareBazaWrite(profil.CulBaza, nod.Copil(u"CulBaza"_s));
    CuloareWrite(profil.CulAplInt, nod.Copil(u"CulAplInt"_s));
    CuloareWrite(profil.CulAplExt, nod.Copil(u"CulAplExt"_s));
    CuloareWrite(profil.CulAplFlt, nod.Copil(u"CulAplFlt"_s));
    CuloareWrite(profil.CulPlcExt, nod.Copil(u"CulPlcExt"_s));
}

// The order of the steps is part of the result: the first five lists supply what
// CompleteazaProfilVechi examines, and CampuriProfilRest then takes defaults from what it
// completed.
void ProfilRead(TProfil& profil, const TCitireXml& nod, FileReadContext& context) {
    const TFunctiiNVBaza& functii = *context.FComanda.FFunctiiNV;
    // Starts from an empty profile, so that a reused object does not carry old values into fields
    // that the file lacks.
    profil = {};
    CampuriProfilArticol(nod, profil);
    CampuriProfilCote(nod, profil);
    CampuriProfilImbinari(nod, profil);
    CampuriProfilOtelSiCoduri(nod, profil);
    CampuriProfilPrinderi(nod, profil);
    CompleteazaProfilVechi(profil, nod, functii);
    CampuriProfilRest(nod, profil);
    if (context.PanaLaVersiunea10())
        CitesteCuloriProfilVechi(profil, nod);
    else
        CitesteCuloriProfil(profil, nod);
    // Replaces the series with the one that the context gives for it, as PozitieRead does for the
    // position.
    profil.Serie = context.Serie(profil.Serie);
    // For profiles that RO_ProfilT accepts, the corner joint is reset after reading. It has to
    // come after the joint fields are read and after an empty TipProfilConsDeb has been filled
    // from TipProfil.
    if (functii.RO_ProfilT(profil.TipProfilConsDeb)) profil.ReseteazaImbColt();
}

void TermopanWrite(const TTermopan& termopan, TTermopanul care, TScriereXml& parinte) {
    TScriereXml nod = parinte.Copil(NumeTermopan(care).Element);
    CampuriTermopan(nod, termopan);
}

void TermopanRead(TTermopan& termopan, TTermopanul care, const TCitireXml& parinte, FileReadContext& context) {
    const TNumeTermopan& nume = NumeTermopan(care);
    // The old form has no code for the glass unit, so Cod is emptied and the function returns
    // before the catalogue lookup below. Only four values are set; the rest of the object is left
    // as the caller passed it.
    if (context.PanaLaVersiunea10()) {
        termopan.Cod.clear();
        parinte.Camp(nume.Element, termopan.Denumire);
        parinte.Camp(nume.Culoare, termopan.Culoare);
        parinte.Camp(nume.Grosime, termopan.Grosime);
        parinte.Camp(nume.LaMP, termopan.EsteTermLaMP);
        return;
    }
    const TCitireXml nod = parinte.Copil(nume.Element);
    CampuriTermopan(nod, termopan);
    // A code from the file always wins. The lookup is also skipped when FTab is set, so it runs
    // only for a unit without a code in the remaining case.
    if (!termopan.Cod.isEmpty() || !context.FComanda.FVarDefO->FTab) return;
    TDataSet& umpluturi = context.FComanda.FNVEng->TabConsDeb()->cdsTipuriUmplutura;
    // The description is the search key. With the table closed or no matching row, Cod simply
    // stays empty and the unit is still accepted.
    if (umpluturi.Active() && umpluturi.FindKey({termopan.Denumire}))
        termopan.Cod = umpluturi.FieldByName(u"Cod_Mag"_s).AsString();
}

void SetariTabelPretWrite(const TSetariTabelPret& grila, TScriereXml nod) { CampuriGrila(nod, grila); }

// Starts from a fresh grid and returns it by value, so the caller can store it with
// SetSetariTabelPret without sharing anything with the reader.
TSetariTabelPret SetariTabelPretRead(const TCitireXml& nod) {
    TSetariTabelPret grila;
    CampuriGrila(nod, grila);
    return grila;
}
