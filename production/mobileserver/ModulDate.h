// How the data module of one session of this server, a handheld's or a browser's, gets over a lost connection and over a
// deadlock with another session.
#pragma once

#include "production/clientcore/ModulSesiune.h"

namespace GestMobSrv {

inline const QString RandNou = u"\r\n"_s; // the line break of all texts that this server composes

void Reconecteaza(TDataModuleTalvikClient& dm); // when the connection is closed; throws when the server is still away
void IncearcaReconectarea(TDataModuleTalvikClient& dm); // the same, but a failure only goes to the program log

// One transaction. When the server picks it as the victim of a deadlock, it is run again.
void Tranzactie(TDataModuleTalvikClient& dm, const std::function<void()>& lucru);
// The same for work on many products. Those of all sessions take turns: they would meet their rows in different orders, and
// the server needs a second to resolve each deadlock. Whoever waits long for a row, which another program holds, loses his
// turn.
void TranzactieLaRand(TDataModuleTalvikClient& dm, const std::function<void()>& lucru);

// The windows, accessories and glass-units tables of that date's year, in this order, whether they exist or not.
QStringList TabeleProduseAn(const TDataModuleTalvikClient& dm, TDateTime data);

} // namespace GestMobSrv
