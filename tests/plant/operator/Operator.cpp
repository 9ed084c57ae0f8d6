// Sits in a real desktop program in place of its user. Qt loads this library when QT_LOAD_TESTABILITY is set. It takes one
// request a line from the standard input and answers each with one line; it knows widgets only as Qt does.
#include <QApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QKeyEvent>
#include <QPaintEngine>
#include <QPainter>
#include <QSocketNotifier>
#include <QTimer>
#include <QWidget>
#include <QWindow>
#include <unistd.h>

namespace {

// A picture that keeps only its texts, each as [text, x, y] of a point within it.
class TTexts : public QPaintDevice, QPaintEngine {
public:
    explicit TTexts(QWidget& window) : QPaintEngine(AllFeatures), FWindow(window) {
        window.render(static_cast<QPaintDevice*>(this));
    }
    QJsonArray Found;

private:
    QPaintEngine* paintEngine() const override { return const_cast<TTexts*>(this); }
    int metric(PaintDeviceMetric what) const override {
        switch (what) {
        case PdmWidth: return FWindow.width();
        case PdmHeight: return FWindow.height();
        case PdmDevicePixelRatio: return 1;
        case PdmDevicePixelRatioScaled: return int(devicePixelRatioFScale());
        case PdmDepth: return FWindow.depth();
        default: return FWindow.logicalDpiX();
        }
    }
    void drawTextItem(const QPointF& at, const QTextItem& text) override {
        const QPoint inside = painter()->deviceTransform().map(at + QPointF(2, -text.ascent() / 2)).toPoint();
        Found.append(QJsonArray{text.text(), inside.x(), inside.y()});
    }
    bool begin(QPaintDevice*) override { return true; }
    bool end() override { return true; }
    Type type() const override { return User; }
    void updateState(const QPaintEngineState&) override {}
    void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
    void drawPath(const QPainterPath&) override {}
    void drawPolygon(const QPointF*, int, PolygonDrawMode) override {}

    QWidget& FWindow;
};

QWidget* Window() {
    if (QWidget* popup = QApplication::activePopupWidget()) return popup;
    if (QWidget* dialog = QApplication::activeModalWidget()) return dialog;
    if (QWidget* active = QApplication::activeWindow(); active && active->isVisible()) return active;
    for (QWidget* window : QApplication::topLevelWidgets())
        if (window->isVisible()) return window->activateWindow(), window;
    return nullptr;
}

// NV_LAST_SCREEN may name a file for the picture.
QJsonObject Look(QWidget& window) {
    QJsonObject controls;
    for (const QWidget* control : window.findChildren<QWidget*>())
        if (const QPoint at = control->mapTo(&window, QPoint(8, control->height() / 2)); control->isVisible())
            controls[control->objectName()] = QJsonArray{at.x(), at.y()};
    if (const QByteArray file = qgetenv("NV_LAST_SCREEN"); !file.isEmpty()) window.grab().save(file);
    return {{"texts", TTexts(window).Found}, {"controls", controls}};
}

void Click(QWidget& window, QPoint at) {
    QWidget* const under = window.childAt(at) ? window.childAt(at) : &window;
    for (QWidget* w = under; w; w = w->parentWidget()) {
        if (!(w->focusPolicy() & Qt::ClickFocus)) continue;
        w->setFocus(Qt::MouseFocusReason);
        break;
    }
    for (const auto& [type, held] :
         {std::pair(QEvent::MouseButtonPress, Qt::LeftButton), {QEvent::MouseButtonRelease, Qt::NoButton}})
        QApplication::postEvent(under, new QMouseEvent(type, under->mapFrom(&window, at), window.mapToGlobal(at),
                                                       Qt::LeftButton, held, {}));
}

// The answer goes first: what a key or click starts may be a dialog, whose loop then takes the next requests.
void Serve(const QJsonDocument& request) {
    QWidget* const window = Window();
    const QJsonObject answer = window && request["look"].toBool() ? Look(*window) : QJsonObject();
    const QByteArray line = QJsonDocument(answer).toJson(QJsonDocument::Compact) + '\n';
    std::fwrite(line.data(), 1, line.size(), stdout);
    std::fflush(stdout);
    if (!window) return;
    if (request["click"].isArray()) Click(*window, {request["click"][0].toInt(), request["click"][1].toInt()});
    if (request["close"].toBool()) window->close();
    for (const QJsonValue key : request["keys"].toArray()) {
        QKeyEvent event(QEvent::KeyPress, key[0].toInt(), Qt::KeyboardModifiers(key[1].toInt()), key[2].toString());
        QApplication::sendEvent(window->windowHandle(), &event);
    }
}

} // namespace

extern "C" void qt_testability_init() {
    auto* input = new QSocketNotifier(STDIN_FILENO, QSocketNotifier::Read, qApp);
    QObject::connect(input, &QSocketNotifier::activated, input, [input] {
        char line[4096]; // the next request comes only after this one's answer
        const ssize_t size = read(STDIN_FILENO, line, sizeof line);
        if (size <= 0) return input->setEnabled(false);
        QTimer::singleShot(1, [request = QJsonDocument::fromJson({line, size})] { Serve(request); });
    });
}
