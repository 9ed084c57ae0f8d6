// The accessory list of a window, a panel or an order, with the questions about its parent that accessory scripts get
// answered as parameters. TAccesorii implements it.
#pragma once

#include "KSComponents/drawing/Culori.h"
#include "design/definitions/Enumerari.h"

class TCustomComandaCFU;
class TCustomOchi;
class TObjComanda;
struct TAccesoriu;

// i is the index of an accessory: the questions are about the window, opening and sash to which it belongs. Sizes: mm.
class TCustomAccesorii {
public:
    virtual ~TCustomAccesorii() = default;

    TObjComanda* FParinteObj = nullptr; // the window or panel that owns the list, null for the order's own

    virtual int Count() const = 0;
    virtual int HighIndex() const = 0;         // Count - 1
    virtual TAccesoriu* PAccesoriu(int i) = 0; // null outside the list
    virtual QString SerieProfileParinte(int i) = 0;
    virtual QString SubSerieProfileParinte(int i) = 0;
    virtual TCuloareSimplu CuloareParinte(int i) = 0;
    virtual QString TermopanParinte(int i) = 0; // glass unit, its thickness
    virtual int GrosimeTermopanParinte(int i) = 0;
    virtual double WidthParinte(int i) = 0;
    virtual double TotalWidthParinte(int i) = 0;
    virtual double HeightParinte(int i) = 0;
    virtual double TotalHeightParinte(int i) = 0;
    virtual TCustomComandaCFU*
    ParinteCustomComanda() = 0;                         // order of the owning position, null for the order's own list
    virtual TCustomComandaCFU* CustomComanda() = 0;     // the order in every case
    virtual bool DeschidereExtCcvParinte(int i) = 0;    // the sash opens outwards
    virtual QString TipDeschidereCcvParinte(int i) = 0; // its opening code
    virtual QString CodCcvParinte(int i) = 0;           // profile codes: sash, threshold, bottom
    virtual QString CodPragParinte(int i) = 0;
    virtual QString CodRamaJosParinte(int i) = 0;
    virtual double DornmassParinte(int i) = 0; // handle: backset, height in the rebate, codes
    virtual double InaltimeManerFaltParinte(int i) = 0;
    virtual QString CodManerIntParinte(int i) = 0;
    virtual QString CodManerExtParinte(int i) = 0;
    virtual double BucArtFeroInSetParinte(int i,
                                          const QString& Cod) = 0; // pieces of a hardware article in the sash's set
    virtual double ParentFrameProfileWidth(int i) = 0;
    virtual TCustomOchi* CustomOchiDeCareApartine(int i) = 0; // the one or two openings on which it lies
    virtual TCustomOchi* CustomOchi2DeCareApartine(int i) = 0;
    virtual bool ViewFromInside() = 0;
    virtual TTipParinte TipParinte() = 0;
};
