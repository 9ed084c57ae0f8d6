// The data module of one session of a server, a browser's or a handheld's.
//
// Anybody may start a session, and a database server takes few connections. One that nobody has logged in to therefore holds
// a connection only while it works, and only a few of these work at once. An operator's session gives it back while it rests.
#pragma once

#include "production/clientcore/ModulDateTalvikClient.h"

// At post 1, without its rules, and without station and location. Never throws for a database problem. To be called, as the
// next one, on the session's own thread.
std::unique_ptr<TDataModuleTalvikClient> CreeazaModulDate();

// After each work of the session: without an operator it gives its connection back.
void ElibereazaConexiunea(TDataModuleTalvikClient& dm);

// When the session begins to rest, and before it goes on. What it has read stays as it is.
void InchideConexiunea(TDataModuleTalvikClient& dm);
void RedeschideConexiunea(TDataModuleTalvikClient& dm); // never throws: the work that follows tries again
