// The version of the running program and its texts.
#include "design/definitions/engine/VersiuneProgram.h"

// Keeps one version for the process, which the text functions read at each call; a text made
// before SetVersiuneProgram still shows the built-in number.
static TKSVersion Versiune(17, 1, 89);

const TKSVersion& VersiuneProgram() { return Versiune; }
void SetVersiuneProgram(const TKSVersion& v) { Versiune = v; }

QString VersiuneProgramText() { return u"%1.%2.%3"_s.arg(Versiune.Major).arg(Versiune.Minor).arg(Versiune.Release); }

QString VersiuneMajoraText(int major, int minor) { return TKSVersion::MajorMinorAfisat(major, minor); }

QString VersiuneCompletaText() {
    return u"%1.%2"_s.arg(VersiuneMajoraText(Versiune.Major, Versiune.Minor)).arg(Versiune.Release);
}
