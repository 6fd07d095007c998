#pragma once

#include "core/console/command_history.h"

#include <QLineEdit>

class QCompleter;
class QStringListModel;

/// The line below a console tab's output. While it takes commands it completes their names; while a command asks
/// for a value, and after Up or Down on an empty line, it offers earlier answers of the same kind.
class OdqCommandLineEdit : public QLineEdit {
    Q_OBJECT

public:
    OdqCommandLineEdit(const CommandNames& commandNames, CommandHistory& history, QWidget* parent);

    InputType inputType() const { return m_inputType; }
    /// Returns the previous type.
    InputType setInputType(InputType type);
    void addToHistory(const QString& text);
    /// Whether any text is wanted, such as a name, and not a word of some kind.
    bool takesBlanks() const { return m_inputType == InputType::String || m_inputType == InputType::Text; }

    /// Empties the line and closes the list of offers. Ctrl+Z brings the text back, unless it went for good.
    void clear(bool forGood);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    void changed(const QString& text);
    void offer(const QStringList& texts, const QString& prefix);
    void offerHistory();

    const CommandNames& m_commandNames;
    CommandHistory& m_history;
    InputType m_inputType = InputType::Command;
    QStringListModel* m_offers;
    QCompleter* m_completer;
};
