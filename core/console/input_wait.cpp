#include "core/console/input_wait.h"

#include "kit/base/error.h"

#include <QDialog>
#include <QEventLoop>
#include <QPointer>
#include <QScopedValueRollback>
#include <QThread>

namespace {

InputWait* innermost = nullptr;

} // namespace

bool InputWait::isEnding() {
    return innermost && innermost->hasEnded();
}

bool InputWait::isForInput() {
    return innermost && innermost->m_kind != Dialog && !innermost->hasEnded() &&
           innermost->m_loopLevel == QThread::currentThread()->loopLevel();
}

InputWait::Answer InputWait::run() {
    QEventLoop loop;
    sleep([&] { return loop.exec(); }, [&] { loop.quit(); });
    if (!m_answer)
        throw OdEdCancel();
    return *m_answer;
}

int InputWait::run(QDialog& dialog) {
    return sleep([&] { return dialog.exec(); },
                 [living = QPointer(&dialog)] {
                     if (living)
                         living->done(QDialog::Rejected);
                 });
}

int InputWait::sleep(const std::function<int()>& loop, std::function<void()> wake) {
    m_outer = innermost;
    m_loopLevel = QThread::currentThread()->loopLevel() + 1;
    const QScopedValueRollback nested(innermost, this);
    const QScopedValueRollback sleeping(m_wake, std::move(wake));
    const int result = hasEnded() ? 0 : loop();
    if (m_error)
        std::rethrow_exception(m_error);
    return result;
}

void InputWait::deliver(Answer answer) {
    if (hasEnded())
        return;
    m_answer = std::move(answer);
    end();
}

bool InputWait::interrupt(std::exception_ptr error) {
    if (!hasEnded()) {
        m_error = std::move(error);
        end();
    }
    return !m_answer;
}

void InputWait::end() {
    if (!m_wake)
        return;
    for (InputWait* inner = innermost; inner != this; inner = inner->m_outer)
        inner->interrupt(std::make_exception_ptr(OdEdCancel()));
    m_wake();
}
