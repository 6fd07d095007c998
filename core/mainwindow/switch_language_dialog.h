#pragma once

#include "core/widgets/dialog.h"

/// Accepted when the user chose the other language, which is then stored and holds from the next start.
class WfSwitchLanguageDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfSwitchLanguageDialog(QWidget* parent = callingWindow());

    /// In both languages.
    static QString restartQuestion();

private:
    void addLanguage(const QString& name, const QString& code, bool isCurrent);
};
