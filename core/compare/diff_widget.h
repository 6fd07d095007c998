#pragma once

#include "core/compare/overlay.h"
#include "core/services/iq_rev_system.h"

#include <QPointer>
#include <QWidget>

class OdDbCommandContext;
class WfDiffViewLayerWidget;
class WfDiffViewPropertyWidget;

/// Shows two drawings over each other in one view, and does what the controls of the comparison window ask for. The
/// view is that of drawing 1. When it goes for whatever reason, the window closes.
class WfDiffViewWidget : public QWidget, public IqRevDiff {
    Q_OBJECT

public:
    /// The context belongs to the window, and holds the result of a first comparison. Needs the view service.
    WfDiffViewWidget(WfDiffContext& context, WfComparedDrawings drawings);
    ~WfDiffViewWidget() override;

    /// Reads both files. The second drawing is null when one can't be read, which the user is told. `context` may be
    /// null. Raises OdEdCancel when the user cancels.
    static WfComparedDrawings read(OdDbCommandContext* context, const QString& firstPath, const QString& secondPath);
    /// Names those of the files whose drawing is open with changes that they lack. Empty when there is none.
    static QString unsavedChangesText(const QStringList& paths);
    /// Runs a comparison in the background. Raises OdEdCancel when the user cancels.
    static WfDiffResult compare(const WfComparedDrawings& drawings, const WfDiffOptions& options);

    int viewMode() const { return m_viewMode; }
    void setViewMode(int mode);
    void applyColors();
    void showLayerPanel();
    /// Files that were replaced meanwhile are read again.
    void recompare();
    /// New options count from the next comparison.
    void showOptions();
    void markDrawings();
    /// Frames a chosen difference, after telling that it is hidden.
    void showItem(const WfDiffItem& item);
    /// After a comparison that no longer lists the chosen one. `next` is the current one now.
    void leaveItem(const WfDiffItem& next);
    void showDetails(const WfDiffItem& item);

    OdGsDevicePtr setupDevice(OdDbDatabase* db, OdGsDevice* device, OdGiDefaultContext* context) override;
    void beforePaint(OdDbDatabase* db, OdGsDevice* device) override;
    void clear() override { m_overlay.clear(); }
    /// Both drawings are always shown as wireframes.
    void setVisualStyle(const QString&) override {}
    void reattachViews() override;
    std::vector<OdDbObjectId> shownEntities() const override;

signals:
    /// There is a new result.
    void sig_rebuild_tree();

protected slots:
    /// Hears of views that were removed.
    void refresh(const QString& key, const QString& argument);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void openView();
    void closeView();
    void showView();
    WfDiffViewLayerWidget* createLayerPanel(const WfComparedDrawings& drawings);
    /// The view stays where it is. `layers` is their panel, or null.
    void showInstead(const WfComparedDrawings& drawings, WfDiffViewLayerWidget* layers);
    bool isHidden(const WfDiffItem& item) const;
    void tellThatHidden();

    WfDiffContext& m_context;
    WfComparedDrawings m_drawings;
    WfDiffOverlay m_overlay;
    WfDiffOverlay::ViewMode m_viewMode = WfDiffOverlay::kAll;
    IqView* m_view = nullptr;
    QPointer<QWidget> m_viewWidget; ///< Of the view, and gone with it.
    QPointer<WfDiffViewPropertyWidget> m_details;
    QPointer<WfDiffViewLayerWidget> m_layers;
};
