// The host of the plant's cutting script, which adjusts the cutting dimensions of each window once they are computed.
#pragma once

#include "design/bom/scripts/GazdaScript.h"

#include <QVariant>

#include <optional>

class TFereastraUsa;
class TKSClientDataSet;

// Owned by the design engine. The script's globals keep their values while its text stays the same.
class TScriptDebitare {
public:
    explicit TScriptDebitare(TNVEngine& NVEngine);
    ~TScriptDebitare();

    // Runs the script for one window. Whatever goes wrong comes back as a message.
    TMesajeScript Execute(const QString& AScript, TFereastraUsa* AWindow, TKSClientDataSet* AcdsProfile,
                          TKSClientDataSet* AcdsCut);

    void UitaOpririle() { FOprire.reset(); } // see UitaScripturileOprite

    QVariant ScriptVar(const QString& AVarName); // Null when there is none
    Script& ScriptEng() { return *FScriptEng; }

private:
    void Compileaza(const QString& AScript);

    TNVEngine* FNVEng;
    std::unique_ptr<Script> FScriptEng;
    QString FOldScrip;                    // the text that is compiled
    std::optional<TMesajeScript> FOprire; // its error, once it has passed a limit
};
