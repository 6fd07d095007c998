#pragma once

#include "core/measure/tool_input.h"
#include "core/quantity/model/item_types.h"
#include "core/services/command.h"

class WfMeasureOptionPanel;
class WfMeasureTracker;
class WfQuantityDetailItem;
struct WfElevationCheck;

/// The frame of the commands that add items to the quantity document: it sees to the layout's scale, cursor, option
/// panel and the keys that all share, and asks measureFigure() again and again. Recorded items stay, however it ends.
class WfMeasureCommand : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
    bool keyPress(QKeyEvent* event, OdResult& code) override;

protected:
    /// `usageAction` is reported once per run.
    WfMeasureCommand(WfItemType::Code type, const char* usageAction);
    ~WfMeasureCommand() override;

    /// Null for a command without options.
    virtual std::unique_ptr<WfMeasureOptionPanel> createPanel() const = 0;
    /// Has the user enter one figure, and records it. False or eRightClick ends the command; eModeChanged starts anew.
    virtual bool measureFigure() = 0;

    // These are for measureFigure().

    WfToolInput& input() { return *m_input; }
    WfMeasureOptionPanel& panel() const { return *m_panel; }
    /// The item that was named after the command, to be continued; -1 for none.
    int continueItemId() const { return m_continueItemId; }
    /// Asks until a position is given. The tracker is to show a label preview.
    OdGePoint3d placeLabel(WfMeasureTracker& tracker);
    /// Adds an item of the command's type to the table. `addParts` gives it its geometry.
    void record(const WfElevationCheck& elevation, const std::optional<OdGePoint3d>& labelPosition,
                const std::function<void(WfQuantityDetailItem&)>& addParts);

private:
    void settleScale();
    void prepare();
    void showPanel();

    WfItemType::Code m_type;
    const char* m_usageAction;
    int m_continueItemId = -1;
    std::optional<WfToolInput> m_input;
    std::unique_ptr<WfMeasureOptionPanel> m_panel;
};
