// Some rules both add a profile to the consumption and yield pieces for the cutting list. Each works out its lengths
// in one function, declared here, which both uses share. They report their own problems, add nothing, and leave the
// article table on the profile's row and the colour table on its colour.
#pragma once

#include "design/bom/rules/Regula.h"

// What one line derives.
struct TProfilDerivat {
    QString Cod{};
    std::vector<double> Lungimi{}; // mm; none: the line does not apply
    TCuloareSimplu Culori{};
    TCuloareArticol Baza{}; // the base colour's codes, where the rule needs them

    // Only ProfilExp changes these.
    double NrBuc = 1;
    double U1 = -1, U2 = -1, UBeta1 = 90, UBeta2 = 90;
    bool CuloriPlacare = false; // the colour is one of the cladding table
    bool swUMBucati = false;    // the article is counted in pieces
};

TProfilDerivat LungimeMlPerml(TLegaturi& L, const QStringList& Param);
TProfilDerivat LungimeMlPermlCul(TLegaturi& L, const QStringList& Param);
TProfilDerivat LungimeMlPermlAlb(TLegaturi& L, const QStringList& Param);
TProfilDerivat LungimePrCompensare(TLegaturi& L, const QStringList& Param);
TProfilDerivat LungimeCcvCFSiRama(TLegaturi& L, const QStringList& Param);
TProfilDerivat AnalizeazaProfilExp(TLegaturi& L, const QStringList& Param);

// Drips, one for each matching sash.
enum class TFiltruCercevele { Active, Inactive, Toate };
TProfilDerivat LungimiLacrimarCcv(TLegaturi& L, const QStringList& Param, TFiltruCercevele Filtru);
TProfilDerivat LungimiLacrimarCcvN(TLegaturi& L, const QStringList& Param, int NrCoduri); // 2 or 4

// Replaces the keywords among applied colours ("parent", "ApplInt", "ApplIntWnd" ...) by the colours that they mean.
void RezolvaCuloriAplicate(const TLegaturi& L, TCuloareSimplu& Culori);

// The value of a name in the expressions of ProfilExp; nothing when the element has no such measure.
std::optional<double> ValoareVariabilaProfilExp(TLegaturi& L, const QString& AVar, QString& AErrMsg);
