// The three report objects that show pictures: a profile's section, a file of the data container, an accessory.
#pragma once

#include "design/reports/objects/frxNV_View.h"
#include "platform/report/objects/frxPictureView.h"

// One of TDefinitiiRapoarte::ListaImaginiBMP, by a numeric data field, stretched over the object.
class TfrxNV_BMPImage : public TfrxNV_Desen<TfrxView> {
    FRX_CLASS
    static QString GetDescription() { return u"Imagine sectiune profil"_s; }
    int Int_DataField = -1;

    void GetData() override;

protected:
    bool DrawContent() override;
};

// A picture view on the file that a text field names: "Images\Maner.png".
class TfrxNV_DbImage : public TfrxNV_Legat<TfrxPictureView> {
    FRX_CLASS
    static QString GetDescription() { return u"Imagine Nilvo din baza de date"_s; }

    void GetData() override;
};

// The accessory of the current row: as its script draws it, else its picture file.
class TfrxNV_AccImage : public TfrxNV_Stretcheable {
    FRX_CLASS
    static QString GetDescription() { return u"Desenul accesoriului din script sau imagine"_s; }
    double MaxDbImageHeight = 2, MaxScriptHeight = 5, Border = 0; // cm

    bool Int_swPrint = false;
    int Int_AccIndex = -1; // into TDefinitiiRapoarte::ListaAccScript
    bool Int_AccScriptImage = false;
    QString Int_AccDbImage;

    void GetData() override;
    double CalcHeight() override;

protected:
    bool DrawContent() override;
    void DrawDesignPlaceholder() override {}

private:
    enum TImageKind { ikFile, ikScript, ikNothing };
    TImageKind ImageKind() const;
    void DrawDbImage();
    double RunAccessoryScript(TVCLCanvasEml& suprafata, double scara); // returns the drawing's height
};
