// The sessions of a server, each with a thread of its own. A session's object is made, used and destroyed on that thread, so
// it may hold datasets and a database connection; requests are queued to it and run one at a time, in their order.
#pragma once

#include <QString>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

class TSession {
public:
    virtual ~TSession() = default;
    // Called on the session's thread when no more work waits: releases what the session needs only while it works.
    virtual void AfterWork() {}
    // Called on it when no request has come for TSessions::RestAfter, and before the next one is worked on: whoever has left
    // without a word must not hold for hours what others need.
    virtual void Rest() {}
    virtual void Wake() {}
};

// Any thread may call it, a session's own too.
class TSessions {
public:
    using TWork = std::function<void(TSession&)>;
    enum TUse { Use, Look }; // only use keeps a session from timing out

    static inline std::chrono::milliseconds RestAfter = std::chrono::seconds(30);

    TSessions(int most, std::chrono::milliseconds timeout);
    ~TSessions(); // closes all and waits for their threads

    // Starts a session and returns its id, which cannot be guessed; nothing when there are too many. When "make" throws, the
    // session ends. "owner" is only for counting.
    std::optional<QString> Open(std::function<std::unique_ptr<TSession>()> make, const QString& owner = {});
    // False when there is no such session, or too much waits for it already. Work that has not begun when its session ends is
    // destroyed without having run.
    bool Post(const QString& id, TWork work, TUse use = Use);
    void Close(const QString& id); // at once for new work; what runs is finished first
    bool Exists(const QString& id) const;
    int Count() const; // with those that are just ending
    int CountOf(const QString& owner) const;

private:
    struct TEntry;
    void Run(const QString& id, TEntry& entry, const std::function<std::unique_ptr<TSession>()>& make);
    TWork NextWork(TEntry& entry, TSession& session); // waits; empty at the session's end

    const int FMost;
    const std::chrono::milliseconds FTimeout;
    mutable std::mutex FLock;
    std::condition_variable FEnded;
    std::map<QString, std::unique_ptr<TEntry>> FEntries;
    std::thread FLastEnded; // each thread that ends joins the one before it
};
