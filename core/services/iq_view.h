#pragma once

#include "kit/db/object_id.h"
#include "kit/ge/point.h"

#include <QObject>

#include <functional>

class OdDbDatabase;
class OdGePlane;
class OdGsDevice;
class OdGsModel;
class OdGsView;
class QColor;
class QCursor;
class QPixmap;
class QPointF;
class QWidget;

/// One drawing in one layout on the screen. A view is a widget that the view service owns: keep it no longer than one
/// call, or guard its renderWidget(). Queries answer null or false while it has no device.
class IqView {
public:
    enum ViewMode { kTabView, kPrintPreview, kComparison };
    enum HintKind { kPlainHint, kHintWithNavigation };
    /// As a viewport index: the active model view.
    static constexpr int kActiveViewport = -1;
    /// A flag of the conversions: don't move the point onto a plane. It is OdEd::kGptNoUcs, so that the options of a
    /// point request can be passed as they are.
    static constexpr uint32_t kNoPlane = 2;
    using Callback = std::function<void(IqView*)>;

    virtual OdDbDatabase* getDatabase() const = 0;
    virtual ViewMode viewMode() const = 0;
    /// Rebuilds the layout tabs and makes a new device for the current layout.
    virtual void updateLayoutTabs() = 0;
    virtual bool isModelLayoutShown() const = 0;
    /// Null in the model layout.
    virtual OdDbObjectId activeLayoutBlockId() const = 0;
    virtual void makeCurrentTab() = 0;
    /// Closes without going through the "close" command.
    virtual bool closeView() = 0;

    virtual OdGsDevice* getGsDevice() const = 0;
    virtual OdGsView* getActiveGsView() const = 0;
    /// The Gs view that shows model geometry: in a paper layout that of the active viewport.
    virtual OdGsView* getActiveModelGsView() const = 0;
    /// With `create` the view's own model for transient drawables, made on demand; else the device's.
    virtual OdGsModel* getGsModel(bool create) = 0;
    virtual void updateViewportBorders() = 0;

    virtual bool getUcsPlane(OdGePlane& plane) const = 0;
    /// The point of `plane`, or of the UCS plane, under a pixel.
    virtual bool widgetToWorld(const QPointF& position, uint32_t flags, int viewport, OdGePoint3d& point,
                               const OdGePlane* plane = nullptr) const = 0;
    virtual bool worldToWidget(const OdGePoint3d& point, uint32_t flags, int viewport, QPointF& position) const = 0;
    virtual bool worldToViewPlane(const OdGePoint3d& point, OdGePoint2d& inPlane) const = 0;
    /// worldToWidget() in one viewport, then widgetToWorld() in another.
    virtual bool projectToPlane(OdGePoint3d& point, int fromViewport, int toViewport, uint32_t flags,
                                const OdGePlane* plane = nullptr) const = 0;

    virtual QWidget* renderWidget() const = 0;
    /// The pixels of the device for each unit of the widget; 1 without a widget.
    virtual double pixelRatio() const = 0;
    /// Paints before it returns.
    virtual void repaintNow() = 0;
    /// Paints soon what is known to have changed: the cheap way, for whatever follows the hand.
    virtual void requestPaint() = 0;
    virtual QPixmap renderPixmap(int width, int height) = 0;
    virtual QCursor cursor() const = 0;
    virtual void setCursor(const QCursor& cursor) = 0;
    virtual QColor backgroundColor() const = 0;
    virtual bool setBackgroundColor(const QColor& color, bool rebuildPalette) = 0;
    virtual QString hintText() const = 0;
    /// A label at the top of the view; an empty text hides it.
    virtual void showHint(const QString& text, HintKind kind = kPlainHint) = 0;

    /// For whoever must follow the camera: commands that move it call callCallback().
    virtual void setCallback(Callback callback) = 0;
    virtual void callCallback() = 0;

protected:
    ~IqView() = default;
};

Q_DECLARE_INTERFACE(IqView, "oda.IqView")
