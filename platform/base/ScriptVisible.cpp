// Handles of objects that scripts hold: a number that outlives its object without ever pointing at another one. It tells
// a slot and how many objects had the slot before. Scripts of all threads look handles up all the time, so that takes no
// lock; giving and taking slots does.
#include "platform/base/ScriptVisible.h"

#include <mutex>
#include <stdexcept>
#include <vector>

namespace {
struct TSlot {
    std::atomic<quint32> Generation{1};
    std::atomic<ScriptVisible*> Object{nullptr};
};

constexpr quint32 BlockSize = 4096, Blocks = 65536;
constexpr quint32 LastGeneration = 0x7fffffff; // handles fit a signed number

std::mutex Lock;
std::atomic<TSlot*> Table[Blocks]; // blocks stay for good
quint32 Used = 0;

std::vector<quint32>& Free() {
    static auto& free = *new std::vector<quint32>; // outlives every static object
    return free;
}

TSlot& SlotAt(quint32 index) { return Table[index / BlockSize].load(std::memory_order_acquire)[index % BlockSize]; }
} // namespace

quint64 ScriptVisible::ScriptHandle() const {
    if (quint64 handle = FHandle.load(std::memory_order_acquire)) return handle;
    std::lock_guard lock(Lock);
    if (quint64 handle = FHandle.load(std::memory_order_relaxed)) return handle;
    quint32 index;
    if (Free().empty()) {
        if (Used == Blocks * BlockSize) throw std::length_error("too many objects held by scripts");
        index = Used++;
        if (index % BlockSize == 0) Table[index / BlockSize].store(new TSlot[BlockSize], std::memory_order_release);
    } else {
        index = Free().back();
        Free().pop_back();
    }
    TSlot& slot = SlotAt(index);
    slot.Object.store(const_cast<ScriptVisible*>(this), std::memory_order_release);
    quint64 handle = quint64(slot.Generation.load(std::memory_order_relaxed)) << 32 | index;
    FHandle.store(handle, std::memory_order_release);
    return handle;
}

ScriptVisible* ScriptVisible::OfHandle(quint64 handle) {
    quint32 index = quint32(handle), generation = quint32(handle >> 32);
    if (generation == 0 || index / BlockSize >= Blocks) return nullptr;
    TSlot* block = Table[index / BlockSize].load(std::memory_order_acquire);
    if (!block) return nullptr;
    TSlot& slot = block[index % BlockSize];
    // The slot may pass to another object meanwhile: its generation changes before the new object is there.
    if (slot.Generation.load(std::memory_order_acquire) != generation) return nullptr;
    ScriptVisible* object = slot.Object.load(std::memory_order_acquire);
    return slot.Generation.load(std::memory_order_relaxed) == generation ? object : nullptr;
}

ScriptVisible::~ScriptVisible() {
    quint64 handle = FHandle.load(std::memory_order_acquire);
    if (handle == 0) return;
    std::lock_guard lock(Lock);
    TSlot& slot = SlotAt(quint32(handle));
    slot.Object.store(nullptr, std::memory_order_relaxed);
    quint32 next = quint32(handle >> 32) + 1;
    slot.Generation.store(next, std::memory_order_release);
    if (next < LastGeneration) Free().push_back(quint32(handle));
}
