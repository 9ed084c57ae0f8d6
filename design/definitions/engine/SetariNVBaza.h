// The part of the engine's settings that the model may ask: a few values of each profile series. TSetariNV has the
// rest.
#pragma once

#include <QString>

class TNVEngine;
class TVariabile_NV;

// Without catalogue settings the readers give "" and false and the writer does nothing.
class TSetariNVBaza {
public:
    TSetariNVBaza(TNVEngine* engine, TVariabile_NV* varNV) : FNVEng(engine), FVarNV(varNV) {}
    virtual ~TSetariNVBaza();
    TSetariNVBaza(const TSetariNVBaza&) = delete;
    TSetariNVBaza& operator=(const TSetariNVBaza&) = delete;

    QString Read_DefaultPrImgFolder(const QString& serie) const; // folder of its profile pictures, below "Images"
    void Write_DefaultPrImgFolder(const QString& serie, const QString& folder); // the settings are saved by who asks it
    bool Read_FolosesteOptimizareaPtPierdere_OLD(const QString& serie) const; // of catalogues before the loss settings

protected:
    TNVEngine* FNVEng;
    TVariabile_NV* FVarNV;
};
