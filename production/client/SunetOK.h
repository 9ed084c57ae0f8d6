// The sound that confirms a read.
#pragma once

#include <QString>

class TSunetOK {
public:
    // The file to play from now on. A missing one or an empty name is silence. Returns why a file that is there cannot be
    // played, else nothing.
    QString Deschide(const QString& fisier);
    void Reda() const; // does not wait; errors are ignored

private:
    QString FFisier, FProgram; // the program that plays it
};
