// What the system asks of its process and machine. Every function may be called from any thread.
#pragma once

#include <QByteArray>
#include <QString>
#include <atomic>

QString NumeCalculator();        // empty when not to be had
QString NumeUtilizatorWindows(); // the process's user, on every system; empty when not to be had

bool FereastraExista(const QString& clasa,
                     const QString& titlu);  // a top-level window; false where windows have no classes
bool ProgramInExecutie(const QString& cale); // another process runs this executable

// Bytes not yet written, for contents that fill them once from one end to the other. Large ones lie in large pages where
// the machine has them, which saves most of the time that filling takes.
QByteArray MemorieNescrisa(qsizetype marime);

// The timing counters of the consumption calculation.
struct TProfilTiming {
    std::atomic<bool> Activ{false};    // the switch
    std::atomic<bool> InConsum{false}; // a consumption run is in progress
    std::atomic<qint64> TimpConsum{0}; // nanoseconds in all
    std::atomic<qint64> NrConsum{0};   // calls
};
TProfilTiming& ProfilTiming();

qint64 ProfilTimingStart();                  // a monotonic time stamp in nanoseconds
void ProfilTimingAdaugaConsum(qint64 start); // adds the time since such a stamp, and one call
