#pragma once

#include "core/widgets/dialog.h"

class QComboBox;

/// Asks for the two drawings of a comparison: open ones, typed paths, or files that are browsed for.
class WfSelectDiffDrawingDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfSelectDiffDrawingDialog(QWidget* parent = callingWindow());

    QString firstPath() const;
    QString secondPath() const;

private:
    void browse(QComboBox& field);
    void checkAndAccept();

    QComboBox* m_first;
    QComboBox* m_second;
};
