// Any bytes as a metafile: played without a crash, within the memory and time of a small picture.
#include "platform/graphics/EmfPicture.h"
#include "tests/fuzz/Application.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (auto picture = EmfPicture::Load(QByteArray(reinterpret_cast<const char*>(data), qsizetype(size))))
        picture->ToImage({80, 60});
    return 0;
}
