// What a user does to a window, as the events that Qt would send. Positions are in the widget.
#pragma once

#include <QApplication>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QWidget>

// Shows the window and waits until it can have the focus.
inline void ShowActive(QWidget& window) {
    window.show();
    window.activateWindow();
    QElapsedTimer clock;
    for (clock.start(); !window.isActiveWindow() && clock.elapsed() < 5000;)
        QApplication::processEvents(QEventLoop::AllEvents, 50);
    QApplication::processEvents();
}

inline void SendMouse(QWidget& to, QEvent::Type type, QPoint at, Qt::KeyboardModifiers keys = {},
                      Qt::MouseButton button = Qt::LeftButton) {
    const bool held = type != QEvent::MouseButtonRelease;
    QMouseEvent event(type, at, to.mapToGlobal(at), type == QEvent::MouseMove ? Qt::NoButton : button,
                      held ? button : Qt::NoButton, keys);
    QApplication::sendEvent(&to, &event);
}

inline void Click(QWidget& to, QPoint at, Qt::KeyboardModifiers keys = {}) {
    for (QWidget* w = &to; w; w = w->parentWidget()) {
        if (!(w->focusPolicy() & Qt::ClickFocus)) continue;
        w->setFocus(Qt::MouseFocusReason);
        break;
    }
    SendMouse(to, QEvent::MouseButtonPress, at, keys);
    SendMouse(to, QEvent::MouseButtonRelease, at, keys);
    QApplication::processEvents();
}

// The two quick clicks of a user, as Qt tells them.
inline void DoubleClick(QWidget& to, QPoint at) {
    Click(to, at);
    SendMouse(to, QEvent::MouseButtonDblClick, at);
    SendMouse(to, QEvent::MouseButtonRelease, at);
    QApplication::processEvents();
}

inline void Drag(QWidget& to, QPoint from, QPoint at) {
    SendMouse(to, QEvent::MouseButtonPress, from);
    SendMouse(to, QEvent::MouseMove, (from + at) / 2);
    SendMouse(to, QEvent::MouseMove, at);
    SendMouse(to, QEvent::MouseButtonRelease, at);
    QApplication::processEvents();
}

// To whatever has the focus.
inline void Press(int key, Qt::KeyboardModifiers modifiers = {}, const QString& text = {}) {
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent event(type, key, modifiers, text);
        if (QWidget* to = QApplication::focusWidget()) QApplication::sendEvent(to, &event);
    }
    QApplication::processEvents();
}

inline void Type(const QString& text) {
    for (const QChar c : text) Press(0, {}, c);
}
