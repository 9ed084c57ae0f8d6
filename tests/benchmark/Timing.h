// For measurements that time their own parts.
#pragma once

#include <QElapsedTimer>
#include <algorithm>
#include <functional>
#include <vector>

// Measures one piece of work in milliseconds and picks the middle one of many such times, which a
// single slow round hardly moves.
inline double Milliseconds(const std::function<void()>& work) {
    QElapsedTimer clock;
    clock.start();
    work();
    return double(clock.nsecsElapsed()) / 1e6;
}

// Takes a copy, so sorting leaves the caller's order alone. There must be at least one value; of
// an even number it gives the upper middle one: 3 for 1, 2, 3, 4.
inline double Median(std::vector<double> values) {
    std::sort(values.begin(), values.end());
    return values[values.size() / 2];
}
