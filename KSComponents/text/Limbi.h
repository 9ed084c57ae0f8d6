// Language names as files and settings spell them (ASCII) and as their speakers do. Unknown names come back unchanged.
#pragma once

#include <QString>

QString NumeLimbaNativ(const QString& ascii);
QString NumeLimbaASCII(const QString& nativ);
