// Random texts and unique identifiers, from the system's random source. Any thread may ask.
#pragma once

#include "platform/base/DateTime.h"

#include <QString>

QString TextAleatoriu(int n); // n characters of codes 33 to 126

// 20 characters: the moment (0 = now) as "yyyymmddhhnnsszzz", two letters "a" to "y", one digit "0" to "8". A process
// gives no identifier twice; a millisecond whose combinations are used up is followed by the next.
QString GenereazaIDUnic(TDateTime moment = {});
