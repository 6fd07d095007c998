#pragma once

#include "core/widgets/dialog.h"

class QLineEdit;
class QSpinBox;

/// Asks for the text of "text_dim".
class WfInputDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfInputDialog(QWidget* parent = callingWindow());

    QString text() const;

private:
    QLineEdit* m_text;
};

/// How "text_index_dim" numbers its texts. The answers are remembered until the program ends, also those of a dialog
/// that was cancelled.
class WfTextIndexDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfTextIndexDialog(QWidget* parent = callingWindow());
    ~WfTextIndexDialog() override;

    /// Of the text that comes after `placed` others.
    QString textAfter(int placed) const;

private:
    QLineEdit *m_prefix, *m_suffix;
    QSpinBox *m_startNumber, *m_increment;
};
