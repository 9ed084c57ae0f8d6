// Handles of objects that scripts hold: a number that outlives its object without ever pointing at another one.
#include "platform/base/ScriptVisible.h"

#include <mutex>
#include <unordered_map>

namespace {
std::mutex Lacat;
quint64 UltimulHandle = 0;
std::unordered_map<quint64, ScriptVisible*>& Obiecte() {
    static auto& obiecte = *new std::unordered_map<quint64, ScriptVisible*>; // outlives every static object
    return obiecte;
}
} // namespace

quint64 ScriptVisible::ScriptHandle() const {
    if (quint64 handle = FHandle) return handle;
    std::lock_guard lock(Lacat);
    if (FHandle == 0) {
        quint64 handle = ++UltimulHandle;
        Obiecte().emplace(handle, const_cast<ScriptVisible*>(this));
        FHandle = handle;
    }
    return FHandle;
}

ScriptVisible* ScriptVisible::OfHandle(quint64 handle) {
    std::lock_guard lock(Lacat);
    auto gasit = Obiecte().find(handle);
    return gasit == Obiecte().end() ? nullptr : gasit->second;
}

ScriptVisible::~ScriptVisible() {
    if (FHandle == 0) return;
    std::lock_guard lock(Lacat);
    Obiecte().erase(FHandle);
}
