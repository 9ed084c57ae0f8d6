// A desktop program as a process of its own, worked by keys and clicks and read from what it paints (operator/Operator.cpp).
// Whatever is asked for is waited for; what does not come throws, with the text of the screen.
#pragma once

#include <QJsonObject>
#include <QProcess>
#include <functional>

class TDesktopProgram {
public:
    explicit TDesktopProgram(const QString& program, const QStringList& arguments = {}); // starts it
    ~TDesktopProgram();

    // The topmost window's texts, from left to right with " | " between them, a line for each height.
    QString Screen();
    void WaitFor(const QString& pattern);                   // a regular expression that the screen matches
    void Click(const QString& nameOrText, int skipped = 0); // a control's name, else a text, counted from the top
    void Type(const QString& keys);                         // "\n" is Enter, "\t" Tab
    void Press(int key, Qt::KeyboardModifiers modifiers = {});
    void Fill(const QString& name, const QString& text); // over what the input holds
    int Close();                                         // its window; returns the exit code

private:
    QJsonObject Ask(const QJsonObject& request);
    void WaitUntil(const QString& what, const std::function<bool(const QJsonObject& look)>& holds);

    QProcess FProcess;
};
