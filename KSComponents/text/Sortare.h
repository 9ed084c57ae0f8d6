// Sorting by comparisons that are no strict order ("above, else left of"), for which std::sort is undefined.
#pragma once

#include <utility>
#include <vector>

// Sorts by insertion. Compara(a, b) answers above 0 when a belongs after b; items that it doesn't tell apart keep their
// order. Whatever it answers, the sort ends after fewer than n * n comparisons, with the same result on every machine.
template <class T, class TCompara>
void SorteazaTolerant(std::vector<T>& lista, TCompara Compara) {
    for (std::size_t i = 1; i < lista.size(); ++i)
        for (std::size_t j = i; j > 0 && Compara(lista[j - 1], lista[j]) > 0; --j) std::swap(lista[j - 1], lista[j]);
}
