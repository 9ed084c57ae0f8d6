// Chromium without a window, worked by real keys and clicks. Selectors are Playwright's; whatever is asked for is waited for.
// A step that fails, and an error in the page's own scripts, throws.
#pragma once

#include <QJsonValue>
#include <QProcess>
#include <QSize>

class TTestBrowser {
public:
    TTestBrowser(); // 1920 × 1080, without cookies
    ~TTestBrowser();

    // The body of an async function with Playwright's "page" and "context", and "kept", an object that stays between calls.
    QJsonValue Run(const QString& script);
    static QString Quoted(const QString& text); // as a script's literal

    void Open(int port); // on this machine
    void Resize(QSize size);
    void Click(const QString& selector);
    void Fill(const QString& selector, const QString& text); // and leaves the input
    void Choose(const QString& selector, const QString& entry);
    void Type(const QString& keys, int msBetween = 0); // "\n" is Enter
    // As a reader sends them: all at once, or that far apart by the page's clock, which must be stopped then.
    void SendKeys(const QString& keys, int msBetween = 0);
    void Scan(const QString& code) { SendKeys(code + u'\n'); }
    // While the page's clock is stopped, only SendKeys moves it: a busy machine makes no pause between two keys.
    void StopClock();
    void StartClock(); // after the test's last key: later ones would have the time at which the page takes them
    void WaitFor(const QString& selector);                          // until it is visible
    void WaitForText(const QString& selector, const QString& text); // until it is visible and contains the text
    void WaitUntilGone(const QString& selector);
    QString Cookie(const QString& name); // decoded
    // Into the folder that NV_SCREENSHOTS names, at 1920 × 1080 and 1024 × 768; nothing without it.
    void Screenshots(const QString& name);

private:
    QProcess FDriver;
};
