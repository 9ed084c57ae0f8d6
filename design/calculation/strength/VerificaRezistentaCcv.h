// Checks sashes against the sash-strength table of their series: glass weight, and the sizes allowed in general, for the
// order's wind class and for the thickness of the glass.
#pragma once

#include "design/definitions/Enumerari.h"
#include "platform/base/StringList.h"

#include <optional>

class TComandaCFU;
class TDataSet;
class TFereastraUsa;
class TNVEngine;
class TNVTrsStringsV2;
class TOchi;
class TPanou;
class TRama;
class TStringTreeNode;
struct TProfil;

// Leaves its result in each sash, and what is wrong in the window's strength errors and under the node, which may be
// null. The strength table stays filtered.
class TVerificaRezistentaCcv {
public:
    explicit TVerificaRezistentaCcv(TNVEngine* NVEngine) : FNVEng(NVEngine) {}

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
    void PregatesteSerie(const QString& Serie);

    TNVEngine* const FNVEng;
    TStringList FCuloriAlbe; // the colours that count as white in sUltimaSerie
    std::optional<QString> sUltimaSerie;
};
