#include "core/widgets/dialog.h"

#include "core/services/iq_console.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/message_boxes.h"
#include "core/widgets/typed_text.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTextEdit>
#include <QToolButton>

namespace {

bool isPressed(const QWidget* widget) {
    return qobject_cast<const QPushButton*>(widget) || qobject_cast<const QToolButton*>(widget);
}

bool isFilledIn(QWidget* widget) {
    const QLineEdit* line = fieldOf(widget);
    const auto* page = qobject_cast<const QTextEdit*>(widget);
    const auto* plainPage = qobject_cast<const QPlainTextEdit*>(widget);
    return (line && !line->isReadOnly()) || (page && !page->isReadOnly()) || (plainPage && !plainPage->isReadOnly()) ||
           qobject_cast<const QComboBox*>(widget) || qobject_cast<const QAbstractItemView*>(widget);
}

/// Those that Tab reaches, one after the other.
QList<QWidget*> tabStops(const QWidget& dialog) {
    QList<QWidget*> stops;
    for (QWidget* widget = dialog.nextInFocusChain(); widget != &dialog; widget = widget->nextInFocusChain())
        if (widget->focusPolicy() & Qt::TabFocus && !widget->focusProxy() && widget->window() == &dialog)
            stops << widget;
    return stops;
}

/// Tab leads through all that is filled in, and only then to what can be done with it.
void putButtonsLast(const QWidget& dialog) {
    QList<QWidget*> stops = tabStops(dialog);
    const auto firstButton =
        std::stable_partition(stops.begin(), stops.end(), [](const QWidget* stop) { return !isPressed(stop); });
    for (auto button = firstButton; button != stops.end(); ++button)
        if (button != stops.begin())
            QWidget::setTabOrder(*std::prev(button), *button);
}

/// A table in a form is one of its fields. Elsewhere Tab goes from cell to cell.
void leadTabOutOfTables(const QWidget& dialog) {
    for (QAbstractItemView* table : dialog.findChildren<QAbstractItemView*>())
        table->setTabKeyNavigation(false);
}

void beginInFirstField(QWidget& dialog) {
    const QList<QWidget*> stops = tabStops(dialog);
    const auto first = std::find_if(stops.begin(), stops.end(), [&](QWidget* stop) {
        return isFilledIn(stop) && stop->isEnabled() && stop->isVisibleTo(&dialog);
    });
    if (!dialog.focusWidget() && first != stops.end())
        (*first)->setFocus();
    selectText(dialog.focusWidget());
}

} // namespace

WfDialog::WfDialog(QWidget* parent) : QDialog(parent) {
    setWindowFlag(Qt::WindowContextHelpButtonHint, false);
}

/// QDialog hides the window only now, and then the fields tell that they have lost the focus. Who would hear it are the
/// derived classes, which are gone.
WfDialog::~WfDialog() {
    QObject::disconnect(qApp, nullptr, this, nullptr);
    for (QObject* child : findChildren<QObject*>())
        child->blockSignals(true);
}

void WfDialog::setVisible(bool visible) {
    const bool isOpening = visible && isHidden() && isWindow();
    if (visible && testAttribute(Qt::WA_Resized))
        resize(fittedToScreen(this, size()));
    if (isOpening) {
        if (isModal())
            leadTabOutOfTables(*this);
        putButtonsLast(*this);
        beginInFirstField(*this);
    }
    QDialog::setVisible(visible);
}

void WfDialog::accept() {
    const QString fault = m_fault ? m_fault() : QString();
    if (fault.isEmpty())
        QDialog::accept();
    else
        showInformationMessage(fault);
}

/// Esc is the console's shortcut in every window that isn't modal, and closes a dialog only when that claims it. What
/// is a window of its own leaves it to the console.
bool WfDialog::event(QEvent* event) {
    const bool isEscape = windowType() == Qt::Dialog && event->type() == QEvent::ShortcutOverride &&
                          static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape;
    if (isEscape)
        event->accept();
    return isEscape || QDialog::event(event);
}

QWidget* callingWindow() {
    if (QWidget* modal = QApplication::activeModalWidget())
        return modal;
    QWidget* window = QApplication::activeWindow();
    // A warning that merely stands there goes at any time, and would take along what hangs on it.
    const bool isStanding = qobject_cast<QMessageBox*>(window);
    return window && window->isVisible() && !isStanding ? window : dialogParent();
}

int execDialog(QDialog& dialog) {
    const QWidget* parent = dialog.parentWidget() ? dialog.parentWidget()->window() : nullptr;
    if (const auto* outer = qobject_cast<const QDialog*>(parent))
        QObject::connect(outer, &QDialog::finished, &dialog, &QDialog::reject);
    IqConsole* console = getIqConsole();
    return console ? console->execDialog(dialog) : dialog.exec();
}
