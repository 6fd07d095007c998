#pragma once

#include "core/compare/engine/options.h"
#include "core/widgets/dialog.h"

#include <QHash>

class QCheckBox;
class QRadioButton;
class WfPagePanelWidget;

/// Edits a copy of the comparison options, and the option whether hidden differences are told of.
class WfDiffViewSettingsDialog : public WfDialog {
    Q_OBJECT

public:
    WfDiffViewSettingsDialog(const WfDiffOptions& options, QWidget* parent);

    /// After the dialog was accepted.
    void applyTo(WfDiffOptions& options) const;

private:
    QWidget* createCommonPage();
    void addFamilyPages(WfPagePanelWidget& panel);
    QCheckBox* createBoundCheckBox(const QString& caption, int flag);
    void restoreDefaults();
    void showOptions();

    WfDiffOptions m_options;
    QHash<int, QCheckBox*> m_boxes; ///< By flag.
    QRadioButton* m_compareHidden = nullptr;
    QRadioButton* m_ignoreHidden = nullptr;
    QCheckBox* m_promptHidden = nullptr;
};
