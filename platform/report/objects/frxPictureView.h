// A picture: embedded in the template, from a file or from a data field.
#pragma once

#include "platform/report/objects/frxPictureHolder.h"
#include "platform/report/objects/frxView.h"

class TfrxPictureView : public TfrxView, public TfrxPictureHolder {
    FRX_CLASS
    QString FileLink; // may hold expressions in brackets; "?": no file
    bool Stretched = true, KeepAspectRatio = true, Center = false, AutoSize = false, Transparent = false;
    TColor TransparentColor = clWhite;

    void GetData() override; // only a binary data field is taken for a picture
    void Draw(QPainter& canvas, double scaleX, double scaleY, double offsetX, double offsetY) override;
    std::unique_ptr<TfrxView> PreparedCopy() const override;
    void BeginRows() override { FLinkedFile.clear(); } // the file may have changed since the last run

private:
    void LoadLinkedFile();

    QString FLinkedFile; // that Content was read from
};
