// The program log: a text file a day or a month, one line per message. Every function here may be called from any thread.
#pragma once

#include <QString>
#include <atomic>
#include <memory>
#include <mutex>

qint64 MemorieAlocata(); // bytes that the process has allocated through its memory manager

// The line of every log of the system, without its end: local time, allocated memory in KB, the text. Line breaks in the
// text become blanks, so that one message is one line.
QString LinieLog(const QString& text);

class TNVLog {
public:
    // Writes "<folder><nume>yyyy-mm-dd.log", or "<nume>yyyymm.log", in ANSI. The folder must exist.
    TNVLog(const QString& folder, const QString& nume, bool peLuna = false);

    void Scrie(const QString& text); // appends a line; a failed write is dropped

    // The log of the process; none at start, and then the lines below go nowhere.
    static void SetLogProgram(std::unique_ptr<TNVLog> log);
    static void SalveazaInLog(const QString& text); // details: only while FEnabled is set
    static void ScrieInLog(const QString& text);    // what must be told in any case

    static std::atomic<bool> FEnabled; // off at start; callers switch it on for a while and put it back

private:
    const QString FPrefix; // folder and name
    const bool FPeLuna;
    std::mutex FLacat;
};
