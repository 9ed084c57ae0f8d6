// Fills the hardware rows of a sash opening from the catalogue: finds the set, checks the rebate against its ranges,
// settles colour and handle height, keeps the rows that fit, and carries the user's changes over from the former set.
#pragma once

#include <QString>

class TDataSet;
class TFereastraUsa;
class TFuncScriptVal;
class TKSClientDataSet;
class TOchi;
class TRama;

// A former set that the caller took out of an opening, and still owns. Without cdsSetFer the opening's own set counts.
struct TSetFeronerieVechi {
    TKSClientDataSet* cdsSetFer = nullptr;
    TKSClientDataSet* cdsSetFerOrig = nullptr;
    bool AuFostSchimbariManuale = false;
    QString CuloareFeronerieAleasa;
};

// Every opening owns one. A problem becomes a message and a false result; true also means that there was nothing to
// place. ACotaManer is the handle height asked for, in the rebate; 0 for none.
class TIntroduceSetFeronerie {
public:
    explicit TIntroduceSetFeronerie(TOchi* ParinteO) : FOchi(ParinteO) {}

    TRama* Rama() const;
    TFereastraUsa* FerUsa() const;

    // Places the set once. The rows' conditions read AFuncScriptVal, which is filled on the way.
    bool IntroduceSetFeronerie(TFuncScriptVal& AFuncScriptVal, int ACotaManer, const TSetFeronerieVechi& AVechi = {});
    // The usual entry: when no height was asked for and no espagnolette fits, tries again with the handle in the middle.
    bool IntroduceSetFeronerieCuReincercareCotaManer(int ACotaManer = 0, const TSetFeronerieVechi& AVechi = {});
    // The same for the opening and for all inside it.
    bool IntroduceSeturiInArbore(int ACotaManer);

    // Applies to the new rows what the user changed in the old ones (cdsV) since they were placed (cdsVOrig).
    void PreiaModificariDinSetFeronerieVechi(TDataSet& cdsN, TDataSet& cdsV, TDataSet* cdsVOrig);

private:
    TOchi* FOchi;
};
