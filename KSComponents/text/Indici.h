// Places in lists, counted from 0, with -1 for "not there".
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

// Returns the place of the first item that equals the value, or whose member does.
template <class T, class TValoare, class TMembru = std::identity>
int IndexIn(const std::vector<T>& lista, const TValoare& valoare, TMembru membru = {}) {
    const auto gasit = std::ranges::find(lista, valoare, membru);
    return gasit == lista.end() ? -1 : int(gasit - lista.begin());
}

// Returns the place of the first item that passes the test.
template <class T, class TTest>
int IndexulPrimului(const std::vector<T>& lista, TTest test) {
    const auto gasit = std::ranges::find_if(lista, test);
    return gasit == lista.end() ? -1 : int(gasit - lista.begin());
}

// Returns the object at that place; null outside the list.
template <class T>
T* ElementulSauNimic(const std::vector<std::unique_ptr<T>>& lista, int index) {
    return index >= 0 && index < int(lista.size()) ? lista[size_t(index)].get() : nullptr;
}
