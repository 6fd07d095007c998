#pragma once

#include <QDialog>

/// The base of all our dialogs.
class WfDialog : public QDialog {
public:
    explicit WfDialog(QWidget* parent = nullptr) : QDialog(parent) {
        setWindowFlag(Qt::WindowContextHelpButtonHint, false);
    }
};
