#pragma once

#include "core/widgets/dialog.h"

class OdDbDatabase;
class WfOptions;
class WfPagePanelWidget;

/// The options of a drawing's quantity document; null without one.
WfOptions* documentOptionsFor(OdDbDatabase* drawing);

/// Every control stores its setting the moment it changes; closing undoes nothing. Opens on the page that was left
/// last. Without a drawing there is only the page of the snaps.
class WfSettingsDialog : public WfDialog {
    Q_OBJECT

public:
    WfSettingsDialog(OdDbDatabase* drawing, QWidget* parent = callingWindow());
    ~WfSettingsDialog() override;

    /// Whether it closed because the user wants to show a height in the drawing.
    bool isPickTextHeightRequested() const { return m_pickTextHeight; }
    bool isPickLegendHeightRequested() const { return m_pickLegendHeight; }

private:
    WfPagePanelWidget* m_pages;
    bool m_pickTextHeight = false;
    bool m_pickLegendHeight = false;
};
