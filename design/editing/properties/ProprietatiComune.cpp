// The translated twins of the common properties, and the lists of a series.
#include "design/editing/properties/ProprietatiComune.h"

#include "KSComponents/data/KSClientDataSet.h"
#include "design/editing/creation/AlegeriCatalog.h"
#include "design/editing/properties/Proprietati.h"
#include "design/engine/NVEngine.h"
#include "design/engine/library/FunctiiNV.h"
#include "design/localdb/settings/StringLists.h"

// Serves the properties shared by their implementers in the user's language: a translated getter
// translates what the plain getter gives, and a translated setter turns the text back and hands it
// to the plain setter. The actual change is thus made by the derived class. A translated series
// name goes through SetSerieProfile_Trad and SetSerieProfile, which adds the first sub-series, and
// ends in SchimbaSeria.
void TProprietatiComune::SetSerieProfile(const QString& v) { SchimbaSeria(v, FPropParinte.PrimaSubSerie(v)); }

TCuloareSimplu TProprietatiComune::Culoare_Trad() const { return CuloareTradusa(FPropParinte.FNVEng, Culoare()); }

void TProprietatiComune::SetCuloare_Trad(const TCuloareSimplu& v) {
    SetCuloare(CuloareDinTraducere(FPropParinte.FNVEng, v));
}

QString TProprietatiComune::DenTermopanImplicit_Trad() const {
    return FPropParinte.TraduceDate(ttTermopan, DenTermopanImplicit());
}

void TProprietatiComune::SetDenTermopanImplicit_Trad(const QString& ADenTermopan,
                                                     const std::function<void()>& APostExecute) {
    // Just the name is translated; the callback is passed on for the plain setter to run.
    SetDenTermopanImplicit(FPropParinte.TraduceDateInvers(ttTermopan, ADenTermopan), APostExecute);
}

QString TProprietatiComune::SerieProfile_Trad() const {
    return FPropParinte.TraduceDate(ttDenumireSerie, SerieProfile());
}

void TProprietatiComune::SetSerieProfile_Trad(const QString& v) {
    SetSerieProfile(FPropParinte.TraduceDateInvers(ttDenumireSerie, v));
}

QString TProprietatiComune::TipMontaj_Trad() const { return FPropParinte.TraduceDate(ttMontaj, TipMontaj()); }

void TProprietatiComune::SetTipMontaj_Trad(const QString& v) {
    SetTipMontaj(FPropParinte.TraduceDateInvers(ttMontaj, v));
}

QString TProprietatiComune::GrupaFeronerieImplicita_Trad() const {
    return FPropParinte.TraduceDate(ttGrupeFeronerie, GrupaFeronerieImplicita());
}

void TProprietatiComune::SetGrupaFeronerieImplicita_Trad(const QString& v) {
    SetGrupaFeronerieImplicita(FPropParinte.TraduceDateInvers(ttGrupeFeronerie, v));
}

QStringList TProprietatiComune::CompleteazaCuloriFeronerie(bool ACuTraducere) const {
    // Hardware colours depend on the series alone, while the hardware groups below also depend on
    // the sub-series.
    return FPropParinte.FunctiiNV().CompleteazaCuloriFeronerie(
        FPropParinte.FNVEng.StrLists()->cdsCuloriSerii(SerieProfile()), ACuTraducere);
}

QStringList TProprietatiComune::CompleteazaGrupeFeronerie(bool ACuTraducere) const {
    // Both names go in untranslated; ACuTraducere concerns the resulting list.
    return FPropParinte.FunctiiNV().GrupeFeronerieLaSeria(SerieProfile(), SubSerieProfile(), true, ACuTraducere);
}
