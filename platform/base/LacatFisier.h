// Locking a file that programs on several machines may replace.
#pragma once

class QLockFile;

// Takes the lock within so many milliseconds. False: somebody else holds it, or error() tells that it cannot be made. A lock
// whose holder has ended is taken over, at once on the same machine, otherwise after two minutes by the clock of the machine
// that keeps the file.
bool IncuieFisier(QLockFile& lacat, int ms);
