// The statement log of all connections.
#include "platform/sql/SqlMonitor.h"

#include "platform/base/NVLog.h"

#include <atomic>
#include <mutex>
#include <vector>

namespace {
// Keeps a process-wide list of the active monitors and writes a statement to the log once for each
// of them; the atomic count mirrors the list's size, so Watching answers without taking the lock.
std::atomic<int> ActiveMonitors = 0;
std::mutex Lock;
std::vector<const TSqlMonitor*> Monitors;
} // namespace

TSqlMonitor::TSqlMonitor(const QString& name) : FName(name) {}

// Deactivating takes the pointer out of the shared list, so Tell no longer finds a monitor that is
// gone.
TSqlMonitor::~TSqlMonitor() { SetActive(false); }

void TSqlMonitor::SetActive(bool v) {
    if (v == FActive) return;
    FActive = v;
    std::lock_guard lock(Lock);
    if (v)
        Monitors.push_back(this);
    else
        std::erase(Monitors, this);
    ActiveMonitors = int(Monitors.size());
}

bool TSqlMonitor::Watching() { return ActiveMonitors > 0; }

void TSqlMonitor::Tell(const QString& statement, qint64 nanoseconds) {
    std::lock_guard lock(Lock);
    for (const TSqlMonitor* monitor : Monitors)
        TNVLog::ScrieInLog(
            u"%1: %2 ms: %3"_s.arg(monitor->Name()).arg(double(nanoseconds) / 1e6, 0, 'f', 1).arg(statement));
}
