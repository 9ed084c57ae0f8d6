// Colours, joints and steels of a profile record.
#include "design/definitions/parts/Profil.h"

#include "platform/base/Exception.h"

// Answers questions about a profile record and resets or replaces groups of its fields. The
// methods work directly on the public fields, so a result follows the latest change to them. The
// names of the three applied colours decide, through AreCuloriAplicate, which form the colour
// codes take. The joint fields cleared by the corner resets also feed AreImbinariColt and the
// steel set-backs at the two ends.
void TProfil::Reset() { *this = TProfil(); }

bool TProfil::IsEmpty() const {
    return Cod.isEmpty() && Varianta.isEmpty() && Denumire.isEmpty() && Serie.isEmpty() && TipProfil.isEmpty();
}

double TProfil::Cota(TTipCotaProfil k) const {
    switch (k) {
    case cp0: return 0;
    case cpInt: return C_Int;
    case cpGeam: return C_Geam;
    // Computed and not stored, so it moves with the air gap: C_Int 20 and C_Luft 12 give 32.
    case cpFalt: return C_Int + C_Luft;
    case cpTotal: return C_Total;
    case cpBuza: return C_Buza;
    }
    throw Exception(u"TProfil.Cota()"_s);
}

bool TProfil::AjusteazaLuftulCaSaCorespundaCuCeeaCeCereFeroneria(double LuftOchi) {
    // The total already holds the user's gap, so a repeated call adds nothing more. If 12 is asked
    // for, the total is 3 and LuftOchi 5, the user's gap grows by 4. It is never reduced here.
    const double lipsa = C_LuftCcvMinCerutDeFero - (C_LuftSupCcvTotal() + LuftOchi);
    if (!(lipsa > 0)) return false;
    C_LuftSupCcvUser += lipsa;
    return true;
}

bool TProfil::AreIDUnicProfilOricare(int id) const {
    // A block that starts at 100 with 10 ids covers 100 to 109. A start below 1 means no block was
    // given, and without that test small ids would match it.
    auto inBloc = [id](int primul, int numar) { return primul >= 1 && id >= primul && id - primul < numar; };
    return id == IDUnicProfil || inBloc(IDUnicProfilOtel, 10) || inBloc(IDUnicProfilFunctii, 50) ||
           id == IDUnicProfilBagheta || id == IDUnicProfilBaghetaSup || id == IDUnicProfilBaghetaSupExt;
}

// ---- Colours ----

TCuloareSimplu CuloareSimpluDinProfil(const TProfil& Profil) {
    return {Profil.CulBaza.Culoare, Profil.CulAplInt.Culoare, Profil.CulAplExt.Culoare, Profil.CulAplFlt.Culoare};
}

QString TProfil::CuloareCompleta() const { return CuloareSimpluDinProfil(*this).CuloareCompleta(); }

bool TProfil::AreCuloriAplicate() const {
    return !CulAplInt.Culoare.isEmpty() || !CulAplExt.Culoare.isEmpty() || !CulAplFlt.Culoare.isEmpty();
}

bool TProfil::CulAplDiferite() const {
    // Two comparisons are enough for three values. One applied colour beside two empty ones
    // already counts as different.
    return CulAplInt.Culoare != CulAplExt.Culoare || CulAplExt.Culoare != CulAplFlt.Culoare;
}

QString TProfil::CodCuloareCompleta() const {
    if (!AreCuloriAplicate()) return CulBaza.CodCuloare;
    return CulBaza.CodCuloare + CulAplInt.CodCuloare + CulAplExt.CodCuloare + CulAplFlt.CodCuloare + SufixCodCuloareApl;
}

QString TProfil::CodCuloareCompletaSeparator() const {
    if (!AreCuloriAplicate()) return CulBaza.CodCuloare;
    // Empty codes keep their place: base 01 with only an outside code 05 gives "01;;05;", where
    // CodCuloareCompleta gives "0105" and the suffix.
    return CulBaza.CodCuloare + u';' + CulAplInt.CodCuloare + u';' + CulAplExt.CodCuloare + u';' + CulAplFlt.CodCuloare;
}

void TProfil::SchimbaCuloarePlacare(const TCuloare& c) {
    CulPlcExt.Culoare = c.Culoare;
    CulPlcExt.CodCuloare = c.CodCuloare;
    CulPlcExt.CategorieCuloare = c.CategorieCuloare;
    CulPlcExt.RGB = c.RGB;
    CulPlcExt.DbImage = c.DbImage;
    // A colour without a price category leaves the previous category in force.
    if (!c.CategoriePret.isEmpty()) CulPlcExt.CategoriePret = c.CategoriePret;
    CuloarePlcObs.clear();
}

void TProfil::Set_CuloarePlcObs(const QString& Obs, const QString& CulDeVerificat) {
    // The new cladding colour must be set first, since SchimbaCuloarePlacare clears the remark.
    if (CulPlcExt.Culoare == CulDeVerificat) CuloarePlcObs = Obs;
}

// ---- Corner joints ----

void TProfil::ReseteazaImbColtSt() {
    UnghiIntregSt = PrindereMecSt = false;
    // With the steel size at 0 and the end mitred again, CotaOtelSt falls back to C_Otel.
    CotaImbSt = CotaImbStDesen = CotaOtelImbSt = 0;
    IDUnicImbinareSt = u'-';
    DenImbinareSt.clear();
    CodImbinareSt.clear();
}

void TProfil::ReseteazaImbColtDr() {
    UnghiIntregDr = PrindereMecDr = false;
    CotaImbDr = CotaImbDrDesen = CotaOtelImbDr = 0;
    IDUnicImbinareDr = u'-';
    DenImbinareDr.clear();
    CodImbinareDr.clear();
}

bool TProfil::AreImbinariColt() const {
    auto areImbinare = [](const QString& id) { return !id.isEmpty() && id != u'-'; };
    return areImbinare(IDUnicImbinareSt) && areImbinare(IDUnicImbinareDr);
}

// ---- Reinforcement ----

void TProfil::ReseteazaArmatura() {
    CodOtel.clear();
    DenOtel.clear();
    FuncDXFOtel.clear();
    swIx = false;
    WNecesar = WCalculat = 0;
}

// The first that applies wins. With C_Otel 15 and an end that is not mitred the result is 1, but a
// joint with a steel size of 8 gives 8.
double TProfil::CotaOtelSt() const { return CotaOtelImbSt > 0 ? CotaOtelImbSt : UnghiIntregSt ? 1 : C_Otel; }
double TProfil::CotaOtelDr() const { return CotaOtelImbDr > 0 ? CotaOtelImbDr : UnghiIntregDr ? 1 : C_Otel; }

void TProfil::SetCodOtelCuFunctieDXF(const QString& s) {
    CodOtel = s.section(u'>', 0, 0);
    // Takes everything after the first ">", so a function that itself contains ">" stays whole.
    FuncDXFOtel = s.section(u'>', 1);
    if (!FuncDXFOtel.startsWith(u"DXF("_s)) FuncDXFOtel.clear(); // not the function of the previous steel
}

QString TProfil::CodOtelCuFunctieDXF() const { return CodOtel + u'>' + FuncDXFOtel; }

QString TProfil::CodDinFunctiiDacaEsteExDebitare() const {
    return ExDebitare && !CodDinFunctii.isEmpty() ? CodDinFunctii : Cod;
}
