// Any stream in the old binary form opens as a sound order, is refused, or is reported as damaged. An input names a version
// and bytes to change in a good file of it; one that begins with "NV" is a file itself.
#include "tests/design/support/TestEngine.h"
#include "tests/design/support/TestOrderFiles.h"
#include "tests/fuzz/Application.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* date, size_t marime) {
    static const TTestEngine motor({.LocalDatabase = false});
    QByteArray fisier(reinterpret_cast<const char*>(date), qsizetype(marime));
    if (marime > 0 && !fisier.startsWith("NV")) {
        fisier = LegacyOrderFile({.Version = LegacyVersions[date[0] % LegacyVersions.size()]});
        for (size_t i = 1; i + 2 < marime; i += 3) // place and value
            fisier[(date[i] << 8 | date[i + 1]) % fisier.size()] = char(date[i + 2]);
    }
    OpensSoundlyOrNotAtAll(fisier, *motor);
    return 0;
}
