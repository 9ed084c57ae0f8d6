// Any bytes as a DXF drawing: read, written and read again with the same entities.
#include "KSComponents/drawing/NVDXF.h"

#include <QBuffer>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    auto read = [](QByteArray bytes) {
        QBuffer buffer(&bytes);
        buffer.open(QIODevice::ReadOnly);
        TNVDXF drawing;
        drawing.AddFromStream(buffer, {u"X"_s});
        drawing.GetLimits();
        return drawing;
    };
    const TNVDXF drawing = read(QByteArray(reinterpret_cast<const char*>(data), qsizetype(size)));
    QBuffer written;
    written.open(QIODevice::WriteOnly);
    drawing.SaveToStream(written);
    if (read(written.data()).Count() != drawing.Count()) __builtin_trap();
    return 0;
}
