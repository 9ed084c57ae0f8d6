// Templates are written in Romanian. A loaded one is translated in memory; its file is never changed.
#pragma once

#include <QString>

class TfrxReport;
class TNVTrsEngineV2;

// Translates the texts of memos around their expressions, the captions of dialog controls and the script's "TrsText_"
// lines. Unknown texts go into the language's additions, with the file as their origin. A failure is logged and leaves
// the template as far as it was translated.
void TraduceRaport(TNVTrsEngineV2& traducere, TfrxReport& raport, const QString& fisier);
