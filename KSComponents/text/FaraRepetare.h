// Lists of texts that hold each text once. Texts are compared by the list's own rules.
#pragma once

#include "platform/base/StringList.h"

inline void AdaugaDacaLipseste(TStringList& lista, const QString& text) {
    if (lista.IndexOf(text) < 0) lista.Add(text);
}

// The same, but an empty text is never added.
inline void AdaugaNevidDacaLipseste(TStringList& lista, const QString& text) {
    if (!text.isEmpty()) AdaugaDacaLipseste(lista, text);
}
