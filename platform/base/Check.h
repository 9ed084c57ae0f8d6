// Invariants that hold in release builds too: a visible stop beats a silent wrong result.
#pragma once

#include "platform/base/Exception.h"

NV_EXCEPTION(EInternalError, Exception); // a fault of the program, not of its data

[[noreturn]] void CheckFailed(const char* condition, const char* file, int line);

// Throws EInternalError, with the condition and its place, unless the condition holds.
#define NV_CHECK(...) ((__VA_ARGS__) ? void() : CheckFailed(#__VA_ARGS__, __FILE__, __LINE__))
