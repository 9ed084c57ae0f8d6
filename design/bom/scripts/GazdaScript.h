// What the hosts of the users' scripts share: how a script is made, how its text is prepared, how its errors are told.
#pragma once

#include <QStringList>
#include <QVariant>

#include <memory>

class EScript;
class Script;
class TNVEngine;

// A script that knows the system's classes and functions and is stopped when it runs for a minute.
std::unique_ptr<Script> CreeazaScript();

// A script that was stopped is not started again for every further element: its host answers with the same error until
// this is called, which every calculation does when it begins.
void UitaScripturileOprite(TNVEngine& NVEng);

// The script's lines with its "TrsText_" literals in the engine's language: in all lines, or in its declarations.
QStringList LiniiScriptTraduse(TNVEngine& NVEng, const QString& text, bool toateLiniile);
QString TextScriptTradus(TNVEngine& NVEng, const QString& text, bool toateLiniile);

// "NVEngine": the engine's handle as a decimal text, by which the script module finds it.
QString IdentitateScript(const TNVEngine& NVEng);

// A variable as a number or a text; 0 and empty when it is Null or missing.
double NumarDinScript(Script& script, const QString& nume);
QString TextDinScript(Script& script, const QString& nume);

// A function's value as a condition: Null is false; what is neither true nor false, such as a code, is true.
bool RezultatLogic(const QVariant& valoare);
QString RezultatText(const QVariant& valoare); // empty for Null

// How a run ended. Position and unit are empty for an error that the script reports itself.
struct TMesajeScript {
    QString ErrorMsg, ErrorPos, ErrorUnit, WarningMsg;
};

TMesajeScript MesajeleErorii(const EScript& eroare); // translated; without a warning
bool EsteOprire(const EScript& eroare);              // the script passed a limit

// Tells the user of a drawing script's error. Returns whether there was one.
bool ArataEroareaDesenului(TNVEngine& NVEng, const TMesajeScript& mesaje);
