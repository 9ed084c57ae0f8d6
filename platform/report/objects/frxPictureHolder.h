// What picture views and the image controls of dialog pages share: hosts and scripts fill both alike.
#pragma once

#include "platform/report/frxClass.h"
#include "platform/report/objects/frxPicture.h"

class QIODevice;

class TfrxPictureHolder {
public:
    virtual ~TfrxPictureHolder() = default;

    QImage Picture() const { return Content.Image(); }
    void SetPicture(const QImage& image) { Content = TfrxPicture(image); }
    // Missing, empty or unreadable: no picture, false. Too large: no picture, and Exception is raised.
    bool LoadPicture(const QByteArray& bytes);
    bool LoadPictureFromStream(QIODevice& from); // from its position on
    bool LoadPictureFromFile(const QString& path);

    TfrxPicture Content;

protected:
    static TfrxProp PictureProp(const QString& name); // for the table of a component that is a holder
};
