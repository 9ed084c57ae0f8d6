// What all producers of cut pieces ask of the catalogue and the settings: the series, a profile's steels and colours.
#include "KSComponents/data/FunctiiDataSet.h"
#include "KSComponents/data/TabeleOptionale.h"
#include "containers/BazaDateCDS.h"
#include "containers/NVTrsStringsV2.h"
#include "design/bom/Legaturi.h"
#include "design/calculation/cutting/CalculareDimDebitare.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/SetariNV.h"
#include "design/model/window/FereastraUsa.h"

bool TCalculareDimDebGen::SelecteazaSeria(const QString& Serie) {
    // The remembered name alone is not enough, because the shared tables may have been switched to
    // another series since. An empty name never takes this shortcut.
    if (!Serie.isEmpty() && Serie == FSeriePrecedenta && Serie == FTab.FSerieProfile) return true;
    ReseteazaSeria();
    if (!FTab.SeteazaSerie(Serie)) return false;
    // The lookups below depend on these orders: CautaInProfile passes code and variant,
    // ExistaCuloarea the colour, as the keys of the current index.
    FTab.cdsProfile.SetIndexFieldNames(u"Cod_Mag;Varianta"_s);
    FTab.cdsCulori.SetIndexFieldNames(u"Culoare"_s);
    FTab.cdsSipciSiGarnituri.SetIndexFieldNames(u"CategorieCuloareProfil;TipSG;Grosime"_s);
    // The other search orders live on clones, so the profile table itself can keep the index that
    // CautaInProfile needs.
    CloneazaTabel(*FcdsClonaPrCod, FTab.cdsProfile, u"Cod_Mag"_s);
    CloneazaTabel(*FcdsClonaPrCodCat, FTab.cdsProfile, u"Cod_Mag;CategorieCuloare;Tip_Profil"_s);
    FDefaultPrImgFolder = FSetariNV.Read_DefaultPrImgFolder(Serie);
    // Stored last, so a series that could not be opened is not remembered as the current one.
    FSeriePrecedenta = Serie;
    return true;
}

// The variant for callers that want the failure reported; SelecteazaSeria itself adds no message
// here.
bool TCalculareDimDebGen::PregatesteSerieDimDeb(const QString& Serie) {
    if (SelecteazaSeria(Serie)) return true;
    AdaugaMesajDebitare(DG.Nod, FRS.rsNuExistaSeriaDeProfile, {Serie});
    return false;
}

bool TCalculareDimDebGen::CautaInProfile(const TProfil& Profil) {
    // Success leaves the table on the found record, and callers rely on that when they read fields
    // afterwards. A closed table counts as not found.
    return FTab.cdsProfile.Active() && FTab.cdsProfile.FindKey({Profil.Cod, Profil.Varianta});
}

bool TCalculareDimDebGen::ExistaCuloarea(const QString& Culoare) {
    // Moves the colour table to the record as well, which InverseazaCuloareIntExt uses.
    return !Culoare.isEmpty() && FTab.cdsCulori.Active() && FTab.cdsCulori.FindKey({Culoare});
}

TArrayOfTCodOtelDXF TCalculareDimDebGen::CoduriOtelProfil(const TProfil& Profil, TProfilDeLegat Element,
                                                          const QString& FunctiiDXFParinte) {
    // An unknown profile has no steels. The search is also needed for its effect, since the step
    // of the reinforcement is read from the current record.
    if (!CautaInProfile(Profil)) return {};
    Element.Table = &FTab.cdsProfile;
    Element.TablePreturi = &FTab.cdsProfilePreturi;
    Element.Profil = &Profil;
    // The length is fitted to the step first and rounded after; a negative result, such as -3 for
    // a very short piece, becomes 0.
    Element.LungimeO = std::max(Rotunjeste(LungOtelCuPasArmatura(FTab.cdsProfile, Element.LungimeO)), 0.0);
    return FLegaturi.CoduriOtelDinProfil(
        {.Element = Element, .FunctiiDXFParinte = FunctiiDXFParinte, .swCuOtelAles = true});
}

bool TCalculareDimDebGen::InverseazaCuloareIntExt(TProfil& Profil, TOchi* Ochi) {
    if (!FFunctiiNV.InverseazaProfilIntExt(Profil, DG.swInversareProfileFereastraIntExt, Ochi)) return false;
    const TDataSet& culori = FTab.cdsCulori;
    // The order matters: the first search stands on the present colour, from which the name of the
    // inverse is read, and the second moves to the inverse. The three reads below are therefore of
    // the inverse colour. If either is missing, the base colour stays.
    if (ExistaCuloarea(Profil.CulBaza.Culoare) && ExistaCuloarea(CitesteCampText(culori, u"CuloareInversaIntExt"_s))) {
        Profil.CulBaza.Culoare = ValoareCampText(culori, u"Culoare"_s);
        Profil.CulBaza.CodCuloare =
            FFunctiiNV.VariantaCodCuloare(Profil.VariantaCodCuloare, culori, DG.Nod, Profil.Cod);
        Profil.CulBaza.CategorieCuloare = CitesteCampText(culori, u"CategorieCuloare"_s);
    }
    // The applied colours change sides even when no inverse base colour was found.
    SchimbaCulori(Profil.CulAplInt, Profil.CulAplExt);
    return true;
}

QString TCalculareDimDebGen::CodCuloare(TProfil& Profil) {
    return FLegaturi.FunctieCodCuloare(Profil, DG.FerUsa, FTab.cdsProfile, false, &FTab.cdsCulori, &FTab.cdsCuloriApl,
                                       DG.Nod, DG.NodWarn);
}

double TCalculareDimDebGen::Rotunjeste(double Lung) const {
    return RotunjesteLa2ZecimaleSauIntreg(FSetariNV.SetariDiverse_RotunjireDimDebitare, Lung);
}

QString TCalculareDimDebGen::TraduceTextDebitare(const QString& Text) const {
    return FLegaturi.TraduceTextConsum(Text);
}

QString TCalculareDimDebGen::InfoEticheteFeroCuArticol1() const {
    const TDataSet* masina = FOptiuni.SetariMasini;
    // A missing or closed machine table gives an empty text, which AreFeroCuArticol1 takes as no.
    return masina && masina->Active() ? CitesteCampText(*masina, u"InfoEtichete_FeroCuArticol1"_s) : QString();
}

bool TCalculareDimDebGen::AreFeroCuArticol1(int IDUnicProfil) const {
    const QString articole = InfoEticheteFeroCuArticol1();
    return DG.FerUsa && !articole.isEmpty() && DG.FerUsa->ProfilDupaIDAreFeronerieCuArticol(IDUnicProfil, articole);
}
