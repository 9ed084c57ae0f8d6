// Texts of dimensions and locators, and the lists of a report.
#include "design/definitions/model/DefinitiiRapoarte.h"

#include "KSComponents/text/Numere.h"
#include "design/definitions/engine/Variabile_NV.h"
#include "platform/base/Formate.h"

#include <QImage>

// Finds named values for scripts, keeps the lists whose indexes stand in for report objects, and
// converts lengths and integer fields to and from text. An index from AdaugaObj holds until
// GolesteListe empties the lists.
QVariant TAccCuScript::ScriptParamByName(const QString& nume) const {
    const std::pair<const char*, QVariant> campuri[] = {{"AccName", Denumire},        {"AccQty", Cantitate},
                                                        {"AccRemarks", Obs},          {"AccColor", Culoare},
                                                        {"AccColorCode", CodCuloare}, {"DelivOnWnd", LivrarePeFer}};
    for (const auto& [camp, valoare] : campuri)
        if (nume.compare(QLatin1String(camp), Qt::CaseInsensitive) == 0) return valoare;
    // Fixed fields were tried first, so a parameter called AccQty is hidden by Cantitate.
    for (const TNVNameValuePair& parametru : ScriptParams)
        if (nume.compare(parametru.Name, Qt::CaseInsensitive) == 0) return parametru.Value;
    return {};
}

TDefinitiiRapoarte::TDefinitiiRapoarte(TNVEngine*, TVariabile_NV* varNV) : FVarNV(varNV) {}
TDefinitiiRapoarte::~TDefinitiiRapoarte() = default;

int TDefinitiiRapoarte::AdaugaObj(TObjComanda* obj) {
    FListaObj.push_back(obj);
    return int(FListaObj.size()) - 1;
}

void TDefinitiiRapoarte::GolesteListe() {
    FListaObj.clear();
    ListaAccScript.clear();
    ListaImpartiriOpti.clear();
    ListaImaginiBMP.clear();
}

QString TDefinitiiRapoarte::DimToText(double dim, int nrZecimale) const {
    // Inches ignore nrZecimale.
    if (swDesenInSistemImperial) return MmInInchFractii(true, dim) + u'"';
    // Two decimals build the format 0.##, so 12.50 shows as 12.5; a negative count acts as 0.
    return FormatFloat(u"0."_s + QString(std::max(nrZecimale, 0), u'#'), dim, FVarNV->AFormatSettings);
}

int TDefinitiiRapoarte::GasesteValoare(const QString& text, int nr) {
    // QString::section would count a negative nr from the end, hence the early -1. A stored -1
    // reads the same as a missing field.
    return nr < 0 ? -1 : TextInIntreg(text.section(u';', nr, nr)).value_or(-1);
}
