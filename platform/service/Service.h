// What the three services share: a process that runs until the service manager stops it, the folder that it may write to,
// and reports of what nobody expected. Everything but RunService may be called from any thread.
#pragma once

#include <QString>
#include <chrono>
#include <exception>
#include <functional>

// The whole of a service's main function: runs "execute" on this thread, in an application without a display, with the
// program log "<name>yyyy-mm-dd.log" in the service's folder. SIGTERM and SIGINT ask it to stop. Returns the exit code: 1 when
// "execute" throws, whose text then goes to the standard error and the log.
int RunService(int argc, char** argv, const QString& name, const std::function<void()>& execute);

bool ServiceTerminated(); // a stop has been asked for
void TerminateService();  // asks for it
// Returns true after that time, or false as soon as a stop is asked for.
bool WaitUnlessTerminated(std::chrono::milliseconds time);
void WaitUntilTerminated();

// Where the service writes, ending in "/": STATE_DIRECTORY, as the service manager sets it, else the program's folder.
QString ServiceFolder();

// Appends the error to "CrashReports.txt" in the service's folder, unless it is of a kind that is expected: one for the user,
// or one not to be sent. A fatal signal leaves its call stack in the same file.
void ReportCrash(const std::exception& error);
