// Exceptions as the texts that users and message trees show, through the program's message translator.
#pragma once

#include <QString>
#include <exception>
#include <functional>

using TTraducatorMesaj = std::function<QString(const QString&)>;

// Installs the translator for the whole process, once, before other threads start; an empty one removes it. A program
// with one language per session installs none, or one that looks up the calling thread's session.
void InregistreazaTraducatorMesaj(TTraducatorMesaj traduce);

// Unchanged when no translator is registered or when the translator itself fails, which is logged.
QString TraduceMesajExceptie(const QString& text);

// With a translator and a message that is not empty: translates the message and empties the details. Else changes
// nothing.
void TraduceMesajSiStergeDetalii(QString& mesaj, QString& pozitie, QString& unitate);
void TraduceMesajSiStergeDetaliu(QString& mesaj, QString& pozitie);

bool EsteExceptieMesajUtilizator(
    const std::exception& e); // EMesajUtilizator, EDoNotSendException and their descendants

// The text to show: empty for none; the bare message when it is meant for the user or when no translator is registered;
// else class name, ": " and message, together translated.
QString TextExceptie(const std::exception* e);
QString TextExceptieCurenta(); // inside a catch (...): that of the exception being handled
