// The clock against which both optimisers search. Their results depend on it, so tests put their own in its place.
#pragma once

#include <QtGlobal>
#include <chrono>
#include <functional>

using TCeas = std::function<qint64()>; // milliseconds from any start; never runs backwards

inline qint64 CeasMonoton() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

// Calls an event of an optimiser when somebody listens to it.
template <class... TParametri, class... TValori>
void Anunta(const std::function<void(TParametri...)>& eveniment, const TValori&... valori) {
    if (eveniment) eveniment(valori...);
}
