// What one run of an accessory's script gave, with the inputs that it was made with.
#pragma once

#include "platform/base/DateTime.h"

#include <QString>
#include <QVariant>
#include <vector>

struct TCacheScriptCall {
    QString MethodName; // upper case
    QVariantList Params;
};

struct TAccScriptDescriptionLang {
    QString Lang, Desc;
};

// A plain value; order files store it field by field. In... are the inputs, Out... what the script left.
struct TAccScriptCache {
    std::vector<TCacheScriptCall> OutScriptCache; // the recorded calls
    bool swReScript = true;                       // the script must run again
    TDateTime DataModifScript, DataCalcul;        // change date of the scripts, time of the run
    float CacheWidth = 0, CacheHeight = 0;        // size of the recorded drawing
    double InWidth = 0, InHeight = 0, InAngle1 = 0, InAngle2 = 0;
    QString InAccColor;
    bool InDelivOnWnd = false;
    QString InParentProfileSeries, InParentProfileSubSeries, InParentBaseColor, InParentIntColor, InParentExtColor,
        InParentGlass;
    int InParentGlassThickness = 0;
    QString OutErrorMsg, OutErrorPos, OutErrorUnit, OutWarningMsg, OutUsedScriptTablesList;
    int OutMaxDrawW = 0, OutMaxDrawH = 0;
    double OutScale = 0, OutFinalPrice = 0, OutU_Value = 0;
    double Out_rho_FactorReflexieExt = 0, Out_tau_FactorTransmisieExt = 0;
    QString OutUMToDisplay;
    std::vector<TAccScriptDescriptionLang> OutDescriptionList;
    QVariant OutOffsetX, OutOffsetY; // Null when the script gave none

    void Reset();
    QString OutDescription(const QString& Lang) const; // empty when there is none in that language
    void SetOutDescription(const QString& Lang, const QString& Desc);
    bool ExistaDescriereInLimba(const QString& Lang) const; // also an empty one
    double CacheWidthMM() const;                            // width of the recorded drawing in model mm
};
