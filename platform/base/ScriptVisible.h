// The first base of every class whose objects scripts hold or name by a handle.
#pragma once

#include <QtGlobal>
#include <atomic>

// Any thread may ask for a handle; an object must not end while another thread uses what OfHandle answered.
class ScriptVisible {
public:
    quint64 ScriptHandle() const;                   // made at the first call; never 0, never used twice
    static ScriptVisible* OfHandle(quint64 handle); // null when unknown or gone

protected:
    ScriptVisible() = default;
    ScriptVisible(const ScriptVisible&) {} // the handle stays with the object
    ScriptVisible& operator=(const ScriptVisible&) { return *this; }
    virtual ~ScriptVisible(); // from now on the handle finds nothing

private:
    mutable std::atomic<quint64> FHandle{0};
};
