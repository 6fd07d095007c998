#pragma once

#include <QDialog>

/// The base of all our dialogs. The size that one is given shrinks to what the screen has room for.
class WfDialog : public QDialog {
public:
    explicit WfDialog(QWidget* parent = nullptr);
    ~WfDialog() override;

    void setVisible(bool visible) override;

protected:
    bool event(QEvent* event) override;
};

/// What a dialog belongs to that the user calls for. When it closes, the next keys go there: to the main window, unless
/// one beside it is in use that isn't modal.
QWidget* callingWindow();

/// Runs a modal dialog. When it comes from the work of a command, it is a wait of that command, which can be ended
/// like any other. A dialog over another one ends with that.
int execDialog(QDialog& dialog);
