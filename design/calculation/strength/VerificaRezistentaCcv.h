// Checks sashes against the sash-strength table of their series: glass weight, and the sizes allowed in general, for the
// order's wind class and for the thickness of the glass.
#pragma once

#include "design/calculation/strength/ProfileleSeriei.h"
#include "design/definitions/Enumerari.h"

#include <QStringList>
#include <optional>

class TDataSet;
class TFereastraUsa;
class TNVEngine;
class TPanou;
class TRama;
class TStringTreeNode;

// Leaves its result in each sash. What is wrong with a sash, or that no row describes it, goes to the window's strength
// errors and under the node, which may be null. The strength table stays filtered.
class TVerificaRezistentaCcv {
public:
    explicit TVerificaRezistentaCcv(TNVEngine* NVEngine) : FNVEng(NVEngine), FProfile(NVEngine) {}

    void VerificaRezistentaCcvFerUsa(TFereastraUsa& Fer, TStringTreeNode* ANodWarn);
    void VerificaRezistentaCcvPanou(TPanou& Pan, TStringTreeNode* ANodWarn);

private:
    struct TVerdict {
        TRezultatStaticaCcv Rezultat = rscNeverificat;
        QString Mesaj{};
    };
    TVerdict VerificaRezistentaCcvRama(TRama& Rama);
    std::optional<QString> FiltruOteluri(TRama& Rama); // nothing when a profile is not in the catalogue
    bool RandulSePotriveste(const TDataSet& Rand, TRama& Rama) const;
    TVerdict VerificaLimitele(const TDataSet& Rand, TRama& Rama) const;

    TNVEngine* const FNVEng;
    TProfileleSeriei FProfile;
    QStringList FCuloriAlbe; // the colours that count as white in the selected series
};
