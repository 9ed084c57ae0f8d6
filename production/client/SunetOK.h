// The sound that confirms a read.
#pragma once

#include <QString>

class TSunetOK {
public:
    // The file to play from now on. A missing one or an empty name is silence. False: there is one, but it cannot be played.
    bool Deschide(const QString& fisier);
    void Reda() const; // does not wait; errors are ignored

private:
    QString FFisier, FProgram; // the program that plays it, where the system itself has no player
};
