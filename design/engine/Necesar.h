// For the parts of an engine without which a calculation cannot run: the engine's accessors may return null.
#pragma once

#include "platform/base/Check.h"

template <class T>
T& Necesar(T* parte) {
    NV_CHECK(parte);
    return *parte;
}
