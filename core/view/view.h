#pragma once

#include "core/services/iq_view.h"
#include "core/view/vectorizer_override.h"
#include "kit/base/smart_ptr.h"

#include <QTimer>
#include <QWidget>

class OdDbFullSubentPath;
class OdEdIntegerTracker;
class OdGiDrawable;
class OdqViewSystem;
class QLabel;
class QTabBar;
class WfQuantityMarkManager;
class WfRenderArea;

/// The widget of one drawing: a render area above the tabs of its layouts. It owns the device of the current layout
/// and keeps the drawing alive. Its input goes to the drawing's console tab.
class OdqView : public QWidget, public IqView {
    Q_OBJECT
    Q_INTERFACES(IqView)

public:
    /// It has no device before updateLayoutTabs().
    OdqView(OdqViewSystem& system, OdDbDatabase* database, ViewMode mode);
    ~OdqView() override;

    OdDbDatabase* getDatabase() const override;
    ViewMode viewMode() const override { return m_mode; }
    void updateLayoutTabs() override;
    /// What stands for the view in the event of its removal.
    QString identity() const { return QString::number(quintptr(static_cast<const IqView*>(this))); }
    void makeCurrentTab() override;
    bool closeView() override;
    /// Lets go of device and drawing at once. The widget follows later, since one of its events may be under way.
    void discard();

    QWidget* renderWidget() const override;
    double pixelRatio() const override;
    void repaintNow() override;
    void requestPaint() override;
    QPixmap renderPixmap(int width, int height) override;
    QCursor cursor() const override;
    void setCursor(const QCursor& cursor) override;
    QString hintText() const override;
    void showHint(const QString& text, HintKind kind = kPlainHint) override;
    void setCallback(Callback callback) override { m_callback = std::move(callback); }
    void callCallback() override;

    /// Steps the tracker and paints, again and again, until stopTimedTracker().
    void setTimedTracker(OdEdIntegerTracker* tracker, int intervalMs);
    void stopTimedTracker();

    // The device: view_device.cpp.

    OdGsDevice* getGsDevice() const override;
    OdGsModel* getGsModel(bool create) override;
    void updateViewportBorders() override;
    QColor backgroundColor() const override { return m_background; }
    bool setBackgroundColor(const QColor& color, bool rebuildPalette) override;
    /// The display switches, which last through changes of layout.
    const IWfVectorizerOverride& switches() const { return m_switches; }
    void setSwitch(bool IWfVectorizerOverride::*which, bool value);
    /// False when that changes nothing.
    bool followDisplayOptions();
    /// Vectorizes drawing and marks anew, and paints.
    void regenerate();
    void highlightPath(bool highlight, OdDbObjectId entity, const OdDbFullSubentPath& path);
    void addOrEraseDrawable(bool add, OdGiDrawable* drawable);

    // Queries and conversions: view_queries.cpp.

    bool isModelLayoutShown() const override;
    OdDbObjectId activeLayoutBlockId() const override;
    OdGsView* getActiveGsView() const override;
    OdGsView* getActiveModelGsView() const override;
    bool getUcsPlane(OdGePlane& plane) const override;
    bool widgetToWorld(const QPointF& position, uint32_t flags, int viewport, OdGePoint3d& point,
                       const OdGePlane* plane = nullptr) const override;
    bool worldToWidget(const OdGePoint3d& point, uint32_t flags, int viewport, QPointF& position) const override;
    bool worldToViewPlane(const OdGePoint3d& point, OdGePoint2d& inPlane) const override;
    bool projectToPlane(OdGePoint3d& point, int fromViewport, int toViewport, uint32_t flags,
                        const OdGePlane* plane = nullptr) const override;

signals:
    void mouseMove(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void mousePress(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void mouseRelease(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void mouseDoubleClick(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void mouseWheel(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void keyPress(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void keyRelease(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void touchPressed(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void touchMove(IqView* iView, QEvent* pEvent, bool& bAccepted);
    void touchReleased(IqView* iView, QEvent* pEvent, bool& bAccepted);

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    void connectInputSignals();
    bool emitInput(QEvent* event);
    void fillLayoutTabs();
    void changeLayout(int index);
    void placeHint();
    QRect areaBesideToolbar() const;
    void timerUpdate();

    void createViewDevice();
    void releaseDevice();
    void applyBackground();
    void readSwitches();
    void beginAsInTab();
    void showExtentsAtFirst();
    void explainEmptyPicture() const;
    WfQuantityMarkManager* markManager() const;
    void createMarks();
    OdGsView* gsViewAt(int viewport) const;

    OdqViewSystem& m_system;
    OdSmartPtr<OdDbDatabase> m_database;
    const ViewMode m_mode;
    OdSmartPtr<OdGsDevice> m_device;
    OdSmartPtr<OdGsModel> m_transientModel;
    QColor m_background;
    WfVectorizerOverride m_switches;
    bool m_hasShownModel = false;

    WfRenderArea* m_renderArea;
    QTabBar* m_layoutBar;
    QLabel* m_hint = nullptr;
    Callback m_callback;
    OdEdIntegerTracker* m_timedTracker = nullptr;
    QTimer m_trackerTimer;
};
