// Variables of a price formation by name.
#include "design/definitions/orders/Variabila.h"

// Searches the lines of a price formation by exact name; the pointer returned leads into the
// caller's vector and holds only until that changes.
const TVariabila* GasesteVariabila(const TArrayOfTVariabila& v, const QString& Den) {
    for (const TVariabila& variabila : v)
        if (variabila.Den == Den) return &variabila;
    return nullptr;
}

// A stored 0 and a missing name look alike here; GasesteVariabila tells them apart.
double ValoareVariabila(const TArrayOfTVariabila& v, const QString& Den) {
    const TVariabila* variabila = GasesteVariabila(v, Den);
    return variabila ? variabila->Val : 0;
}
