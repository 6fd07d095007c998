/*
 * An input line that opens a list of offers below itself. Typing leads through changed, and Up or
 * Down on an empty line through offerHistory; both end in offer, which refills the one model that
 * the completer reads. The current input type selects what is offered and where an answer is
 * stored.
 */
#include "core/console/command_line_edit.h"

#include <QAbstractItemView>
#include <QCompleter>
#include <QKeyEvent>
#include <QStringListModel>

#include <utility>

OdqCommandLineEdit::OdqCommandLineEdit(const CommandNames& commandNames, CommandHistory& history, QWidget* parent)
    : QLineEdit(parent), m_commandNames(commandNames), m_history(history), m_offers(new QStringListModel(this)),
      m_completer(new QCompleter(m_offers, this)) {
    m_completer->setCaseSensitivity(Qt::CaseInsensitive);
    // With setWidget, unlike setCompleter, the line edit doesn't drive the completer itself, so
    // this class decides when to offer what.
    m_completer->setWidget(this);
    connect(m_completer, qOverload<const QString&>(&QCompleter::highlighted), this, &QLineEdit::setText);
    connect(m_completer, qOverload<const QString&>(&QCompleter::activated), this, &QLineEdit::setText);
    // textEdited is not emitted for setText, so taking over an offer doesn't start a new search.
    connect(this, &QLineEdit::textEdited, this, &OdqCommandLineEdit::changed);
}

InputType OdqCommandLineEdit::setInputType(InputType type) {
    return std::exchange(m_inputType, type);
}

void OdqCommandLineEdit::addToHistory(const QString& text) {
    m_history.add(m_inputType, text);
}

void OdqCommandLineEdit::clear(bool forGood) {
    // setText drops the undo history of the line, while QLineEdit::clear can be undone.
    forGood ? setText({}) : QLineEdit::clear();
    m_offers->setStringList({});
    m_completer->popup()->hide();
}

void OdqCommandLineEdit::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
    case Qt::Key_Space:
        if (takesBlanks())
            QLineEdit::keyPressEvent(event);
        return;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        m_completer->popup()->hide();
        // Stored before the signal, whose receivers may change the input type or empty the line.
        addToHistory(text());
        emit returnPressed();
        return;
    case Qt::Key_Up:
    case Qt::Key_Down:
        if (text().isEmpty())
            offerHistory();
        return;
    default: QLineEdit::keyPressEvent(event);
    }
}

/// Not with a half-written line.
bool OdqCommandLineEdit::focusNextPrevChild(bool next) {
    // True tells Qt that Tab has been dealt with, although the focus stays.
    return !text().isEmpty() || QLineEdit::focusNextPrevChild(next);
}

/// The newest stands next to the line, so that Up goes back in time.
void OdqCommandLineEdit::offerHistory() {
    QStringList texts = m_history.entries(m_inputType);
    std::reverse(texts.begin(), texts.end());
    offer(texts, {});
    const QAbstractItemView* popup = m_completer->popup();
    // Selects the last row, the newest. An empty history gives row -1, an invalid index that
    // selects nothing.
    popup->selectionModel()->setCurrentIndex(popup->model()->index(texts.size() - 1, 0),
                                             QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
}

void OdqCommandLineEdit::changed(const QString& text) {
    if (text.isEmpty())
        offer({}, {});
    else
        offer(m_inputType == InputType::Command ? QStringList(m_commandNames.keys()) : m_history.entries(m_inputType),
              text);
}

void OdqCommandLineEdit::offer(const QStringList& texts, const QString& prefix) {
    m_offers->setStringList(texts);
    m_completer->setCompletionPrefix(prefix);
    m_completer->complete();
}
