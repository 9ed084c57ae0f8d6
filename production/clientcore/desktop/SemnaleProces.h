// Signals that ask the process to end: of a session that closes, of a terminal, of whoever started the program.
#pragma once

// From now on they end the event loop, so that the window closes as by hand and keeps its settings. REQUIRES the application
// object. Nothing to do where such requests come as events.
void InchideLaSemnale();
