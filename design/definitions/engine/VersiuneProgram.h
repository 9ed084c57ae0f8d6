// The version of the running program.
#pragma once

#include "KSComponents/text/Versiune.h"

const TKSVersion& VersiuneProgram();
void SetVersiuneProgram(const TKSVersion& v); // a program with a number of its own sets it first thing in main

QString VersiuneProgramText();                    // "17.1.89"
QString VersiuneMajoraText(int major, int minor); // as the user sees it
QString VersiuneCompletaText();                   // the same of the program, with its release
