// Compiled programs, shared by all scripts of the process: fifty sessions compile the plant's library once.
#pragma once

#include "platform/script/ScriptCompiler.h"

namespace ScriptCache {
// The program of the text, compiled when there is none for the same text, units, strictness and declarations yet. From
// any thread.
std::shared_ptr<const ScriptProgram> Program(const QString& text, const ScriptNamesInScope& names,
                                             const ScriptCompiler::TUnits& units, bool strict);
int Count();
} // namespace ScriptCache
