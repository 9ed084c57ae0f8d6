// Shows a window and waits until it can have the focus.
#pragma once

#include <QApplication>
#include <QElapsedTimer>
#include <QWidget>

inline void ShowActive(QWidget& window) {
    window.show();
    window.activateWindow();
    QElapsedTimer clock;
    for (clock.start(); !window.isActiveWindow() && clock.elapsed() < 5000;)
        QApplication::processEvents(QEventLoop::AllEvents, 50);
}
