// Any bytes as a report template: loaded, prepared and drawn without a crash. They also serve as its binary attribute,
// as rich text and as saved pages.
#include "platform/report/exports/frxPNGExportKS.h"
#include "platform/report/frxPropData.h"
#include "platform/report/frxReport.h"
#include "platform/report/text/frxRtf.h"
#include "platform/script/Script.h"
#include "tests/fuzz/Application.h"

#include <QBuffer>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    QByteArray bytes(reinterpret_cast<const char*>(data), qsizetype(size));
    frxReadPropData(bytes);
    frxWriteRtf(frxReadRtf(u"{\\rtf1"_s + QString::fromLatin1(bytes), {}));

    TfrxReport report;
    report.Script().SetLimits({.Steps = 10'000, .Bytes = 1 << 20});
    report.Script().Replace(u"TStrings"_s, u"SaveToFile"_s, [](ScriptCall&) { return ScriptValue(); });
    QBuffer input(&bytes), output;
    input.open(QIODevice::ReadOnly);
    output.open(QIODevice::WriteOnly);
    try {
        if (bytes.contains("<preparedreport")) {
            report.PreviewPages().LoadFromStream(input);
        } else {
            report.LoadFromStream(input);
            report.PrepareReport();
        }
        TfrxPNGExportKS png;
        png.Stream = &output;
        png.Resolution = 2;
        png.PageNumbers = u"1-2"_s;
        report.Export(png);
    } catch (const Exception&) {
    }
    return 0;
}
