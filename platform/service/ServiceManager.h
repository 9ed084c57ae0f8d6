// Stops and starts the machine's services through the system's service manager.
#pragma once

#include <QString>

// Stops the service, waits until it has ended, and starts it. Raises Exception with the manager's answer when a step fails.
void RestartService(const QString& name);
