// The errors that failed invariants throw.
#include "platform/base/Check.h"

void CheckFailed(const char* condition, const char* file, int line) {
    throw EInternalError(u"Internal error: %1 does not hold (%2:%3)"_s.arg(
        QString::fromUtf8(condition), QString::fromUtf8(file).section(u'/', -1), QString::number(line)));
}
