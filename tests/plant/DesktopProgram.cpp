// The test's end of the talk with the operator in a program.
#include "tests/plant/DesktopProgram.h"

#include "platform/base/Exception.h"

#include <QDeadlineTimer>
#include <QJsonArray>
#include <QJsonDocument>
#include <QRegularExpression>
#include <QThread>
#include <csignal>
#include <sys/prctl.h>

namespace {

// Bounds three waits: each silent stretch in Ask, the whole polling in WaitUntil, and the exit in
// Close.
constexpr int PatienceMs = 60'000;

// Sorts the [text, x, y] entries by y, then x, whatever order they were painted in. Only texts
// with exactly equal y share a line: b at (90, 20), a at (10, 20) and c at (10, 21) give "a | b",
// then "c". A look without texts gives an empty string.
QString ScreenOf(const QJsonObject& look) {
    std::map<int, std::multimap<int, QString>> lines;
    for (const QJsonValue text : look[u"texts"_s].toArray())
        lines[text[2].toInt()].emplace(text[1].toInt(), text[0].toString());
    QStringList all;
    for (const auto& [y, texts] : lines) {
        QStringList line;
        for (const auto& [x, text] : texts) line << text;
        all << line.join(u" | "_s);
    }
    return all.join(u'\n');
}

} // namespace

TDesktopProgram::TDesktopProgram(const QString& program, const QStringList& arguments) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"QT_LOAD_TESTABILITY"_s, u"1"_s);
    // Replaces an inherited search path, so that the loader finds the operator library here.
    environment.insert(u"LD_LIBRARY_PATH"_s, QString::fromUtf8(NV_OPERATOR_FOLDER));
    environment.insert(u"QT_LOGGING_RULES"_s, u"default.warning=false"_s); // of the platform without a screen
    FProcess.setProcessEnvironment(environment);
    // Standard output stays piped, since the answers come through it.
    FProcess.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    // Runs in the child before the program is loaded; the kernel then kills it when the thread
    // that started it ends, even if no destructor runs.
    FProcess.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
    FProcess.start(program, arguments);
}

TDesktopProgram::~TDesktopProgram() {
    FProcess.kill();
    FProcess.waitForFinished();
}

// One line out, one line back. The operator answers a look at once but a click or key before
// acting on it, so a return does not prove the effect; callers poll for that. A request must fit
// the 4096 bytes the operator reads at a time.
QJsonObject TDesktopProgram::Ask(const QJsonObject& request) {
    FProcess.write(QJsonDocument(request).toJson(QJsonDocument::Compact) + '\n');
    while (!FProcess.canReadLine())
        if (!FProcess.waitForReadyRead(PatienceMs)) throw Exception(FProcess.program() + u" does not answer"_s);
    return QJsonDocument::fromJson(FProcess.readLine()).object();
}

QString TDesktopProgram::Screen() { return ScreenOf(Ask({{u"look"_s, true}})); }

void TDesktopProgram::WaitUntil(const QString& what, const std::function<bool(const QJsonObject&)>& holds) {
    // The condition is tested before the deadline, so a screen that already fits costs no sleep.
    for (const QDeadlineTimer end(PatienceMs); !holds(Ask({{u"look"_s, true}})); QThread::msleep(20))
        if (end.hasExpired()) throw Exception(u"No \"%1\" on this screen:\n%2"_s.arg(what, Screen()));
}

void TDesktopProgram::WaitFor(const QString& pattern) {
    WaitUntil(pattern, [&](const QJsonObject& look) { return ScreenOf(look).contains(QRegularExpression(pattern)); });
}

void TDesktopProgram::Click(const QString& nameOrText, int skipped) {
    QJsonArray at;
    WaitUntil(nameOrText, [&](const QJsonObject& look) {
        at = look[u"controls"_s][nameOrText].toArray();
        std::map<int, int> places; // x by y
        for (const QJsonValue text : look[u"texts"_s].toArray())
            if (text[0] == nameOrText) places.emplace(text[2].toInt(), text[1].toInt());
        // A named control wins, and then skipped has no effect. Texts count once per height: with
        // "OK" at y 40, 80 and 80, skipped 1 takes the first one painted at 80.
        if (at.isEmpty() && std::ssize(places) > skipped) {
            const auto [y, x] = *std::next(places.begin(), skipped);
            at = {x, y};
        }
        return !at.isEmpty();
    });
    Ask({{u"click"_s, at}});
}

void TDesktopProgram::Press(int key, Qt::KeyboardModifiers modifiers) {
    // The explicit QJsonValue keeps the pair as an element of the list; bare nested braces might
    // copy the inner array instead.
    Ask({{u"keys"_s, QJsonArray{QJsonValue(QJsonArray{key, int(modifiers)})}}});
}

// A line goes at once, as from a bar code reader: the workstation takes a pause for the end of a code.
void TDesktopProgram::Type(const QString& keys) {
    QJsonArray line;
    for (const QChar c : keys) {
        const int key = c == u'\n' ? Qt::Key_Return : c == u'\t' ? Qt::Key_Tab : Qt::Key(c.toUpper().unicode());
        line.append(QJsonArray{key, c.isUpper() ? int(Qt::ShiftModifier) : 0, QString(c)});
        // Sends the keys up to Enter and empties the list. The operator looks up its window for
        // each request, so later keys reach a dialog that Enter opened.
        if (c == u'\n') Ask({{u"keys"_s, std::exchange(line, {})}});
    }
    Ask({{u"keys"_s, line}});
}

void TDesktopProgram::Fill(const QString& name, const QString& text) {
    Click(name);
    Press(Qt::Key_A, Qt::ControlModifier);
    Type(text);
}

int TDesktopProgram::Close() {
    Ask({{u"close"_s, true}});
    if (!FProcess.waitForFinished(PatienceMs)) throw Exception(u"The program goes on:\n"_s + Screen());
    // A crash has no exit code of its own and gives -1.
    return FProcess.exitStatus() == QProcess::NormalExit ? FProcess.exitCode() : -1;
}
