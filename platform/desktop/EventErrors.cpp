// Keeps exceptions out of Qt's event loop.
#include "platform/desktop/EventErrors.h"

#include "platform/data/DatabaseError.h"

#include <QApplication>
#include <QMessageBox>

namespace {

// Runs an action and turns the exceptions it catches, EAbort apart, into a call of one replaceable
// handler, held in a function-local static that both public functions reach through Handler().
void ShowInBox(const Exception& e) {
    QMessageBox::critical(QApplication::activeWindow(), QApplication::applicationDisplayName(), e.Message());
}

std::function<void(const Exception&)>& Handler() {
    static std::function<void(const Exception&)> handler = ShowInBox;
    return handler;
}

} // namespace

bool Attempt(const std::function<void()>& action) {
    try {
        action();
        return true;
    } catch (const EAbort&) {
    } catch (const Exception& e) {
        Handler()(e);
    } catch (const std::exception& e) {
        Handler()(Exception(QString::fromLocal8Bit(e.what())));
    }
    return false;
}

void SetEventErrorHandler(std::function<void(const Exception&)> handler) {
    // An empty function brings the message box back, so Attempt never meets an empty handler.
    Handler() = handler ? std::move(handler) : ShowInBox;
}
