// Watches what the programs say to their database servers.
#pragma once

#include <QString>

// While a monitor is active, every statement of every connection goes to the program log with the time that it took;
// values never do. Any thread.
class TSqlMonitor {
public:
    explicit TSqlMonitor(const QString& name);
    ~TSqlMonitor();
    TSqlMonitor(const TSqlMonitor&) = delete;
    TSqlMonitor& operator=(const TSqlMonitor&) = delete;

    const QString& Name() const { return FName; }
    bool Active() const { return FActive; }
    void SetActive(bool v);

    // For the connections.
    static bool Watching();
    static void Tell(const QString& statement, qint64 nanoseconds);

private:
    const QString FName;
    bool FActive = false;
};
