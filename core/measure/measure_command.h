#pragma once

#include "core/measure/tool_input.h"
#include "core/quantity/model/item_types.h"
#include "core/services/command.h"

#include <map>
#include <set>

class OdqConsoleTab;
class WfChainInput;
class WfMeasureOptionPanel;
class WfMeasureTracker;
class WfQuantityDetailItem;
struct WfElevationCheck;
struct WfStatedScale;

/// The frame of the commands that add items to the quantity document: it sees to the layout's scale, cursor, option
/// panel and the keys that all share, and asks measureFigure() again and again. Recorded items stay, however it ends.
/// Annotations are recorded in the same way, but neither continue an item nor touch the selection.
class WfMeasureCommand : public WfBaseCommand {
public:
    void run(OdDbCommandContext& context) override;
    bool keyPress(QKeyEvent* event, OdResult& code) override;

protected:
    enum Family { Measuring, Annotation };

    /// `usageAction` is reported once per run.
    WfMeasureCommand(WfItemType::Code type, const char* usageAction, Family family = Measuring);
    ~WfMeasureCommand() override;

    virtual QCursor cursor() const;
    /// For a dialog that comes before everything else. False ends the command as if it had never run.
    virtual bool askBeforehand() { return true; }
    /// Null for a command without options.
    virtual std::unique_ptr<WfMeasureOptionPanel> createPanel() const;
    /// Has the user enter one figure, and records it. False or eRightClick ends the command; eModeChanged starts anew.
    virtual bool measureFigure() = 0;

    // These are for measureFigure().

    WfToolInput& input() { return *m_input; }
    WfMeasureOptionPanel& panel() const { return *m_panel; }
    /// The item that this run adds to: the one that was named after the command, or that extend() has made. Null
    /// when there is none, or the user has removed it.
    WfQuantityDetailItem* continuedItem();
    /// Asks until a position is given. The tracker is to show a label preview.
    OdGePoint3d placeLabel(WfMeasureTracker& tracker);
    using ItemFunction = std::function<void(WfQuantityDetailItem&)>;
    /// Adds an item of the command's type to the table. `addParts` gives it its geometry.
    void record(const WfElevationCheck& elevation, const std::optional<OdGePoint3d>& labelPosition,
                const ItemFunction& addParts);
    /// The same for a run that puts everything into one item, which gets its values from `fill` before it joins the
    /// table.
    void extend(const ItemFunction& fill, const ItemFunction& addPart);

    WfChainInput* m_chainInput = nullptr; ///< While a chain is entered: Tab goes on at its other end.

private:
    void settleScale();
    void tellOfUnsetScale(OdqConsoleTab& tab);
    void continueItem();
    void clearSelection();
    void showResults();
    void showPanel();
    void showScale();
    WfQuantityDetailItem& addItem(const ItemFunction& fill);
    void recordElevation(WfQuantityDetailItem& item, double z);
    void followViewport(const WfQuantityDetailItem& item);
    bool isWanted(const WfStatedScale& other, const WfQuantityDetailItem& item);
    /// Adds one where the layout has none, or takes the one that it began with.
    int scaleLike(const WfStatedScale& stated);
    void measureWith(int scale, int itemId);
    void warnOfOtherScales(const WfQuantityDetailItem& item, const std::set<int>& viewports);
    static QString textOfMismatch(const WfQuantityDetailItem& item, const WfStatedScale& other);

    WfItemType::Code m_type;
    const char* m_usageAction;
    Family m_family;
    int m_continueItemId = -1;
    std::map<int, int> m_scaleOfViewport; ///< As it was asked for, or has fitted.
    std::set<int> m_viewportsTold;        ///< That they have another scale.
    std::optional<WfToolInput> m_input;
    std::unique_ptr<WfMeasureOptionPanel> m_panel;
};
