// A service of the system as a process of its own, with this process's settings and a temporary folder to write to.
#pragma once

#include <QProcess>
#include <QTemporaryDir>

int FreePort();
int ConnectTo(int port); // a socket connected to this machine, or -1

class TTestService {
public:
    TTestService(const QString& program, int port); // not started yet; port 0: it has none
    ~TTestService();

    void Start(); // returns when the port answers; throws when the program ends instead
    int Stop();   // by SIGTERM; returns the exit code
    void Kill();
    QString Folder() const { return FFolder.path() + u'/'; }
    QByteArray Written() const; // all that the files of its folder hold

private:
    const QString FProgram;
    const int FPort;
    QTemporaryDir FFolder;
    QProcess FProcess;
};
