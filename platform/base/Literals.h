// The one form of a text in code: u"…"_s, a QString that costs no allocation. The precompiled header brings it everywhere.
#pragma once

#include <QString>

using namespace Qt::StringLiterals;
