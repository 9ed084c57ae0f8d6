// How deep the thread's own stack still goes. Scripts come from outside: what recurses over them asks before it goes on.
#pragma once

#include <QtGlobal>

bool ScriptStackLow(); // less than 256 KB are left
