// The pictures of one template or run. Each is decoded once however many rows show it, so memory and documents hold it once.
#pragma once

#include "platform/report/objects/frxPicture.h"

#include "platform/base/Color.h"

#include <QHash>

struct TfrxLimits;

// Both answers raise EfrxStopped when the pictures together pass the limit.
class TfrxPictureStore {
public:
    explicit TfrxPictureStore(const TfrxLimits& limits) : FLimits(limits) {}

    TfrxPicture Load(const QByteArray& bytes);                          // as TfrxPicture::Load
    TfrxPicture WithoutColor(const TfrxPicture& picture, TColor color); // transparent where it had that colour
    void Clear();                                                       // pictures that were answered stay good

private:
    void Count(qint64 bytes);

    struct TCutOut {
        TfrxPicture Source; // keeps its key from being used again
        TfrxPicture Result;
    };
    const TfrxLimits& FLimits;
    QHash<QByteArray, TfrxPicture> FLoaded;
    QHash<std::pair<qint64, TColor>, TCutOut> FCutOuts; // by the source's key
    qint64 FBytes = 0;
};
