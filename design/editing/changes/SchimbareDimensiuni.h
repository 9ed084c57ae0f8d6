// A window with an irregular outline is never edited in place: when its outline or a bar changes, a new window is built
// from the old one, with its divisions, sashes, hardware and settings.
#pragma once

#include "KSComponents/geometry/Geometrie.h"

#include <memory>

class TFereastraUsa;
class TFormaNereg;
class TNVEngine;
class TStringTreeNode;

// One for each engine, which owns it. It keeps no model object between calls.
class TSchimbareDimensiuni {
public:
    explicit TSchimbareDimensiuni(TNVEngine* NVEngine) : FNVEng(NVEngine) {}

    // Returns a new window like Fer on the outline FormaModif (null: its own), or null when none could be built or not all
    // that Fer holds has room in it. With swSeMiscaBandou the selected bar passes through the given point. Nod, which may
    // be null, gets one child for each problem, exceptions included. Fer is only read.
    std::unique_ptr<TFereastraUsa> SchimbaDimFerUsa(TFereastraUsa& Fer, const TFormaNereg* FormaModif,
                                                    bool swSeMiscaBandou, double X_Bandou, double Y_Bandou,
                                                    TStringTreeNode* Nod);

    // Returns the message about a size that a window or an opening can't have.
    QString MarimeRefuzata(double Latime, double Inaltime) const;

    // Returns a copy of the outline with its profiles, moved to the origin, in which the selected side runs from
    // PNouLatSel to PNouLatDr with the given arch. Null for a null outline.
    std::unique_ptr<TFormaNereg> FormaNeregNoua(const TFormaNereg* FormaV, TKSPointD PNouLatSel, double HNouLatSel,
                                                int DirBoltaNouLatSel, TKSPointD PNouLatDr) const;
    // Returns a copy of the outline with its profiles and inner points, without divisions.
    std::unique_ptr<TFormaNereg> CopieFormaNereg(const TFormaNereg& FormaV) const;

    // Above 0 while openings are being equalised: the rebuilds that this causes do not equalise again.
    int FInExecutieEgalizareOchiuri = 0;
    void InExecutieEgalizareOchiuriInc() { ++FInExecutieEgalizareOchiuri; }
    void InExecutieEgalizareOchiuriDec() { FInExecutieEgalizareOchiuri -= FInExecutieEgalizareOchiuri > 0; }

private:
    TNVEngine* FNVEng;
};
