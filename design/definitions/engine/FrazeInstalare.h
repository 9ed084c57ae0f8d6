// The pass phrases of this installation, by name. What an installation once stored enciphered can be read only with the
// same phrases, so they are settings and never stand in the code. They leave the process neither in a log nor
// otherwise.
#pragma once

#include <QString>

// The phrase that was set, else that key of section "Fraze" in the phrase file. A missing, empty or unreadable one
// raises Exception: an empty key would leave texts in the clear. May be called from any thread.
QString FrazaInstalare(const QString& nume);

void SetFrazaInstalare(const QString& nume, const QString& fraza);
void SetFisierFrazeInstalare(const QString& fisier); // "Fraze.ini" in the machine's settings folder, unless set
