// The exporter's loop: cycles that start the engines and export every ten minutes, and the program's two log files.
#pragma once

#include "platform/service/Service.h"

class TExport;

// Runs on the service's one thread. Its files stand in ServiceFolder().
class TExportWndDB {
public:
    TExportWndDB();

    std::function<bool()> Terminated = ServiceTerminated;                       // a stop has been asked for
    std::function<void(std::chrono::milliseconds)> Wait = WaitUnlessTerminated; // returns early at a stop

    void ServiceStart();
    void ServiceExecute(); // runs cycles until the stop
    // Runs one cycle: until a connection is lost, a catalogue changes or the service stops. Logs its errors.
    void ExecutaExport();

    // Both ignore an empty text, and throw when the file cannot be written.
    static void SalveazaInLog(const QString& text);        // appends to the day's log, and to the one below
    static void SalveazaInLogInstant(const QString& text); // "LogInstant.log" holds the last 21 lines

private:
    void ExportaCatTimpSePoate(TExport& exportul);
};
