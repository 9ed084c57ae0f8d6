// Errors in the events of windows. Qt's event loop must not meet exceptions, so whatever a click, a key or a timer sets
// off and may raise runs inside Attempt.
#pragma once

#include <functional>

class Exception;

// False when the action raised. EAbort is silent, every other error goes to the handler.
bool Attempt(const std::function<void()>& action);

// Who tells the user; at start a message box. A program sets it once, before its first window.
void SetEventErrorHandler(std::function<void(const Exception&)> handler);
