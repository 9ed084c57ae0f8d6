// Speaks to driver.mjs, a line each way.
#include "tests/support/browser/TestBrowser.h"

#include "platform/base/Exception.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QStandardPaths>

TTestBrowser::TTestBrowser() {
    FDriver.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    FDriver.start(u"node"_s, {QString::fromUtf8(NV_BROWSER_DRIVER), QStandardPaths::findExecutable(u"chromium"_s)});
}

TTestBrowser::~TTestBrowser() {
    FDriver.closeWriteChannel();
    FDriver.waitForFinished();
}

QJsonValue TTestBrowser::Run(const QString& script) {
    FDriver.write(QJsonDocument(QJsonArray{script}).toJson(QJsonDocument::Compact) + '\n');
    while (!FDriver.canReadLine())
        if (!FDriver.waitForReadyRead(120'000)) throw Exception(u"The browser does not answer: "_s + script);
    const QJsonObject answer = QJsonDocument::fromJson(FDriver.readLine()).object();
    if (const QString error = answer[u"error"_s].toString(); !error.isEmpty()) throw Exception(script + u'\n' + error);
    return answer[u"result"_s];
}

QString TTestBrowser::Quoted(const QString& text) {
    return QString::fromUtf8(QJsonDocument(QJsonArray{text}).toJson(QJsonDocument::Compact)).mid(1).chopped(1);
}

void TTestBrowser::Open(int port) { Run(u"await page.goto('http://127.0.0.1:%1/')"_s.arg(port)); }

void TTestBrowser::Resize(QSize size) {
    Run(u"await page.setViewportSize({width: %1, height: %2})"_s.arg(size.width()).arg(size.height()));
}

void TTestBrowser::Click(const QString& selector) { Run(u"await page.click(%1)"_s.arg(Quoted(selector))); }

void TTestBrowser::Fill(const QString& selector, const QString& text) {
    Run(u"const input = page.locator(%1); await input.fill(%2); await input.blur()"_s.arg(Quoted(selector),
                                                                                          Quoted(text)));
}

void TTestBrowser::Choose(const QString& selector, const QString& entry) {
    Run(u"await page.selectOption(%1, %2)"_s.arg(Quoted(selector), Quoted(entry)));
}

void TTestBrowser::Type(const QString& keys, int msBetween) {
    Run(u"await page.keyboard.type(%1, {delay: %2})"_s.arg(Quoted(keys), QString::number(msBetween)));
}

void TTestBrowser::SendKeys(const QString& keys, int msBetween) {
    Run(uR"(kept.keyboard ??= await context.newCDPSession(page);
            const sent = [];
            for (const text of %1) {
              const key = text === "\n" ? { key: "Enter", text: "\r", windowsVirtualKeyCode: 13 } : { key: text, text };
              for (const type of ["keyDown", "keyUp"])
                sent.push(kept.keyboard.send("Input.dispatchKeyEvent", { ...key, type }));
              if (%2) { await Promise.all(sent); await page.clock.runFor(%2); }
            }
            await Promise.all(sent);)"_s.arg(Quoted(keys), QString::number(msBetween)));
}

// pauseAt() refuses a time that has passed; an hour from now surely has not.
void TTestBrowser::StopClock() { Run(u"await page.clock.pauseAt(await page.evaluate(() => Date.now()) + 3600000)"_s); }

void TTestBrowser::StartClock() { Run(u"await page.clock.resume()"_s); }

void TTestBrowser::WaitFor(const QString& selector) {
    Run(u"await page.locator(%1).first().waitFor()"_s.arg(Quoted(selector)));
}

void TTestBrowser::WaitForText(const QString& selector, const QString& text) {
    Run(u"await page.locator(%1, {hasText: %2}).first().waitFor()"_s.arg(Quoted(selector), Quoted(text)));
}

void TTestBrowser::WaitUntilGone(const QString& selector) {
    Run(u"await page.locator(%1).first().waitFor({state: 'hidden'})"_s.arg(Quoted(selector)));
}

QString TTestBrowser::Cookie(const QString& name) {
    return Run(u"return decodeURIComponent((await context.cookies()).find((c) => c.name === %1)?.value ?? '')"_s.arg(
                   Quoted(name)))
        .toString();
}

void TTestBrowser::Screenshots(const QString& name) {
    const QString folder = qEnvironmentVariable("NV_SCREENSHOTS");
    if (folder.isEmpty()) return;
    for (const QSize size : {QSize(1024, 768), QSize(1920, 1080)}) {
        Resize(size);
        Run(u"await page.waitForTimeout(900); await page.screenshot({path: %1})"_s.arg(
            Quoted(u"%1/%2-%3.png"_s.arg(folder, name).arg(size.width()))));
    }
}
