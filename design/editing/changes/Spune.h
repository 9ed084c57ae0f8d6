// How a change reports what it could not do.
#pragma once

#include "KSComponents/text/StringTree.h"
#include "design/engine/NVEngine.h"

// Adds the text to the caller's tree of messages; without one, shows it.
inline void Spune(TNVEngine& engine, TStringTreeNode* nod, const QString& text) {
    if (nod)
        nod->AddChild(text);
    else
        engine.ShowMessage(text);
}
