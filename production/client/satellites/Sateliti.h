// The table of the satellite windows, and the modal windows that the data module's questions open.
#pragma once

#include "production/client/satellites/Satelit.h"

#include <QRectF>
#include <memory>
#include <optional>
#include <span>

struct TTipSatelit {
    const char* Nume;                       // object name of the window; its registry values begin with it
    const char* Titlu;                      // caption
    const char* Comutator;                  // registry value of its toggle; null: open at posts that ask questions
    const char* Eticheta;                   // the toggle's caption on the settings panel
    bool Implicit;                          // the toggle at first
    QRectF Loc;                             // where it opens at first: parts of the main window's area
    bool TDataModuleTalvikClient::*Vizibil; // tells the data module that the window is open; null: it need not know
    std::unique_ptr<TFormSatelit> (*Creeaza)(const TLegaturiSateliti& legaturi); // null: not in this program
};
std::span<const TTipSatelit> Sateliti(); // in the order of their creation

struct TFerestreModale {
    // What a defect command covers; with "cuIntrodMesaj" also a text. Nothing: the operator gave up.
    std::optional<TDataModuleTalvikClient::TInfoDefect> (*InfoDefect)(QWidget* parinte,
                                                                      const TLegaturiSateliti& legaturi,
                                                                      bool cuIntrodMesaj);
    void (*IntarzierePornire)(int secunde); // counts down before the first connect
};
const TFerestreModale& FerestreModale(); // a null member: the data module's own default holds
