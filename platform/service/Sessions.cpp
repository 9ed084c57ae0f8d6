// Every session's thread watches its own time-out, so nothing has to go round and look for idle ones.
#include "platform/service/Sessions.h"

#include "platform/service/Service.h"

#include <QRandomGenerator>
#include <algorithm>
#include <deque>
#include <malloc.h>

using TClock = std::chrono::steady_clock;

// All of it is guarded by FLock. FEntries owns the entry, and the session's own thread erases it
// at the end of Run, so other threads may use it only while they hold the lock.
struct TSessions::TEntry {
    std::thread Thread;
    QString Owner;
    std::deque<TWork> Waiting;
    std::condition_variable Changed;
    TClock::time_point LastUse = TClock::now();
    bool Closed = false;
};

namespace {
constexpr std::size_t MostWaiting = 16;

// 24 random bytes become 48 hex digits.
QString RandomId() {
    quint32 bits[6];
    QRandomGenerator::system()->fillRange(bits);
    return QString::fromLatin1(QByteArray(reinterpret_cast<const char*>(bits), sizeof bits).toHex());
}

// An exception that left a thread's function would end the whole process, so each call into a
// session passes through here.
template <class F>
void Reporting(const F& work) {
    try {
        work();
    } catch (const std::exception& e) {
        ReportCrash(e);
    }
}
} // namespace

TSessions::TSessions(int most, std::chrono::milliseconds timeout) : FMost(most), FTimeout(timeout) {}

TSessions::~TSessions() {
    std::unique_lock lock(FLock);
    for (const auto& [id, entry] : FEntries) {
        entry->Closed = true;
        entry->Changed.notify_one();
    }
    // The wait gives up the lock, so the ending threads can erase their entries. The last of them
    // has no successor to join it and is joined here.
    FEnded.wait(lock, [this] { return FEntries.empty(); });
    if (FLastEnded.joinable()) FLastEnded.join();
}

std::optional<QString> TSessions::Open(std::function<std::unique_ptr<TSession>()> make, const QString& owner) {
    const QString id = RandomId();
    const std::lock_guard lock(FLock);
    if (int(FEntries.size()) >= FMost) return {};
    auto entry = std::make_unique<TEntry>();
    entry->Owner = owner;
    // The thread may start at once, but it cannot pass FLock before the entry stands in the map.
    // It keeps its own copy of the id, which therefore outlives the entry.
    entry->Thread = std::thread([this, id, own = entry.get(), make = std::move(make)] { Run(id, *own, make); });
    FEntries[id] = std::move(entry);
    return id;
}

void TSessions::Run(const QString& id, TEntry& entry, const std::function<std::unique_ptr<TSession>()>& make) {
    std::unique_ptr<TSession> session;
    Reporting([&] { session = make(); });
    while (session) {
        std::unique_lock lock(FLock);
        const bool idle = entry.Waiting.empty();
        lock.unlock();
        // Called without the lock, because a session may call TSessions itself and the mutex is
        // not recursive.
        if (idle) Reporting([&] { session->AfterWork(); });
        const TWork work = NextWork(entry, *session);
        if (!work) break;
        Reporting([&] { work(*session); });
    }
    // Needed also when "make" failed: once Closed is set, Post refuses, and the queue can be
    // emptied without the lock.
    Close(id);
    entry.Waiting.clear(); // nobody adds to it any more
    session.reset();

    std::unique_lock lock(FLock);
    // A thread cannot join itself, so it leaves its handle to the next one that ends. The handle
    // must be moved out before the erase: destroying a joinable std::thread ends the process.
    std::thread before = std::exchange(FLastEnded, std::move(entry.Thread));
    FEntries.erase(id);
    // When ten sessions are closed together, only the last one trims the memory.
    const bool othersEnd = std::ranges::any_of(FEntries, [](const auto& other) { return other.second->Closed; });
    FEnded.notify_all();
    lock.unlock();
    if (before.joinable()) before.join();
    if (!othersEnd) malloc_trim(0); // the allocator keeps what is freed, and nobody may need it again for hours
}

// Closing goes before waiting work, and waiting work before the time-out. With a rest after 30
// seconds and a time-out of 10 minutes it sleeps until the first, calls Rest, then sleeps until
// the second.
TSessions::TWork TSessions::NextWork(TEntry& entry, TSession& session) {
    const TClock::time_point rest = TClock::now() + RestAfter;
    bool rests = false;
    std::unique_lock lock(FLock);
    while (!entry.Closed) {
        if (!entry.Waiting.empty()) {
            TWork work = std::move(entry.Waiting.front());
            entry.Waiting.pop_front();
            lock.unlock();
            if (rests) Reporting([&] { session.Wake(); });
            return work;
        }
        const TClock::time_point now = TClock::now(), end = entry.LastUse + FTimeout;
        entry.Closed = now >= end;
        if (entry.Closed) break;
        if (!rests && now >= rest) {
            rests = true;
            lock.unlock();
            Reporting([&] { session.Rest(); });
            // Work or a closing may have come during Rest, its notification unheard, so the loop
            // checks everything again before it waits.
            lock.lock();
        } else {
            entry.Changed.wait_until(lock, rests ? end : std::min(rest, end));
        }
    }
    return {};
}

bool TSessions::Post(const QString& id, TWork work, TUse use) {
    const std::lock_guard lock(FLock);
    const auto found = FEntries.find(id);
    if (found == FEntries.end() || found->second->Closed || found->second->Waiting.size() >= MostWaiting) return false;
    TEntry& entry = *found->second;
    // LastUse moves only for Use: a caller that merely looks cannot keep a session alive.
    if (use == Use) entry.LastUse = TClock::now();
    entry.Waiting.push_back(std::move(work));
    entry.Changed.notify_one();
    return true;
}

void TSessions::Close(const QString& id) {
    const std::lock_guard lock(FLock);
    if (const auto found = FEntries.find(id); found != FEntries.end()) {
        found->second->Closed = true;
        found->second->Changed.notify_one();
    }
}

bool TSessions::Exists(const QString& id) const {
    const std::lock_guard lock(FLock);
    const auto found = FEntries.find(id);
    return found != FEntries.end() && !found->second->Closed;
}

// Counts closed sessions too until their threads have erased them, unlike Exists.
int TSessions::CountOf(const QString& owner) const {
    const std::lock_guard lock(FLock);
    return int(std::ranges::count_if(FEntries, [&](const auto& entry) { return entry.second->Owner == owner; }));
}

int TSessions::Count() const {
    const std::lock_guard lock(FLock);
    return int(FEntries.size());
}
