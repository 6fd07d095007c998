#pragma once

#include "core/widgets/dialog.h"

class QTextEdit;
class QToolButton;

/// Offers a newer version: accepted for now, rejected for later.
class WfUpdateDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfUpdateDialog(QWidget* parent);

    /// HTML or plain text, from the server.
    void setReleaseNotes(const QString& notes);
    /// Takes the button for later away.
    void setForced(bool forced);

private:
    QToolButton* addButton(const QString& name, const QString& text);

    QTextEdit* m_notes;
    QToolButton* m_later;
};
