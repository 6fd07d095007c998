#pragma once

#include <QPointer>

#include <memory>
#include <vector>

class OdqCustomGroup;
class QAction;
class SARibbonBar;
class SARibbonPannel;
class WfMenuMacro;
class WfRecentDrawings;
struct WfRibbonButtonRow;

/// Fills the ribbon from the default table, and keeps the buttons in step with the state of the program. The widgets
/// belong to the ribbon, and may die first.
class WfRibbonButtons {
public:
    /// Replaces all that the ribbon holds. Pages and panels that get no button don't appear.
    void build(SARibbonBar& bar, const std::vector<const OdqCustomGroup*>& groups, const WfRecentDrawings& recent);

    /// Captions, icons, and what is enabled and visible.
    void updateStates();
    void updateCheckedStates(const QString& topCommand);

private:
    struct Button {
        QPointer<QAction> action;
        std::shared_ptr<WfMenuMacro> macro;
        QString caption; ///< evaluated, a leading "~" disables the button and an empty text hides it
    };

    void addButton(SARibbonPannel& panel, const WfRibbonButtonRow& row, const std::shared_ptr<WfMenuMacro>& macro);

    std::vector<Button> m_buttons;
};
