#pragma once

#include <QDialog>

#include <functional>

/// What a dialog or a message belongs to that comes up now: the window in use, be it a dialog or a floating panel. It
/// stays in front of that one, and when it closes, the next keys go there.
QWidget* callingWindow();

/// The base of all our dialogs. The size that one is given shrinks to what the screen has room for.
class WfDialog : public QDialog {
public:
    explicit WfDialog(QWidget* parent = callingWindow());
    ~WfDialog() override;

    /// `fault` says what is wrong with the answers, and is asked when the user confirms them: while it isn't empty, the
    /// dialog tells it and stays. It gives the keyboard to the field at fault.
    void setCheck(std::function<QString()> fault) { m_fault = std::move(fault); }

    void setVisible(bool visible) override;
    void accept() override;

protected:
    bool event(QEvent* event) override;

private:
    std::function<QString()> m_fault;
};

/// Runs a modal dialog. When it comes from the work of a command, it is a wait of that command, which can be ended
/// like any other. A dialog over another one ends with that.
int execDialog(QDialog& dialog);
