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
    m_completer->setWidget(this);
    connect(m_completer, qOverload<const QString&>(&QCompleter::highlighted), this, &QLineEdit::setText);
    connect(m_completer, qOverload<const QString&>(&QCompleter::activated), this, &QLineEdit::setText);
    connect(this, &QLineEdit::textEdited, this, &OdqCommandLineEdit::changed);
}

InputType OdqCommandLineEdit::setInputType(InputType type) {
    return std::exchange(m_inputType, type);
}

void OdqCommandLineEdit::addToHistory(const QString& text) {
    m_history.add(m_inputType, text);
}

void OdqCommandLineEdit::clear() {
    const bool wasTyping = !text().isEmpty();
    QLineEdit::clear();
    m_offers->setStringList({});
    m_completer->popup()->hide();
    if (wasTyping)
        setFocus();
}

void OdqCommandLineEdit::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
    case Qt::Key_Space: return;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        m_completer->popup()->hide();
        addToHistory(text());
        emit returnPressed();
        return;
    case Qt::Key_Up:
    case Qt::Key_Down:
        if (text().isEmpty())
            offer(m_history.entries(m_inputType), {});
        return;
    default: QLineEdit::keyPressEvent(event);
    }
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
