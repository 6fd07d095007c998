#pragma once

#include "core/services/command.h"
#include "core/widgets/dialog.h"

class QPlainTextEdit;

/// Has the user pick texts one by one, and shows them for copying.
class WfExtractTextCommand : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};

class WfExtractTextDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfExtractTextDialog(QWidget* parent = callingWindow());

    void setTexts(const QStringList& texts);

private:
    QPlainTextEdit* m_text;
};
