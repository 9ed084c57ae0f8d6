// The home of the exception classes' type information.
#include "platform/base/Exception.h"

QString Exception::ClassName() const { return u"Exception"_s; }
