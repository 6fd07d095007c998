#pragma once

#include "core/services/iq_application.h"
#include "kit/base/smart_ptr.h"

#include <QList>
#include <QObject>

class IqView;
class OdDbDatabase;
class OdDbFullSubentPath;
class OdDbObjectId;
class OdGiDrawable;
class OdGsBaseModule;
class QPoint;
class QWidget;

/// The view service, "oda.IqViewSystem": it owns the views of all drawings. GUI thread only.
class IqViewSystem {
public:
    /// The maker of devices, for the screen and for images.
    virtual OdSmartPtr<OdGsBaseModule> getGsModule() = 0;

    /// Makes the drawing's tab view.
    virtual IqView* createViews(OdDbDatabase* db) = 0;
    /// The view to work in: the print preview, else the comparison view, else a tab view. `single` tells whether the
    /// drawing has no second tab view.
    virtual IqView* getView(OdDbDatabase* db, bool makeCurrent = false, bool* single = nullptr) = 0;
    /// The tab views, newest first.
    virtual QList<IqView*> views(OdDbDatabase* db) const = 0;
    /// The view under a point of the screen; the point becomes one of its render widget.
    virtual IqView* viewAt(QPoint& point, bool makeCurrent, bool drawingOnly) = 0;
    virtual bool activateViewByTitle(const QString& title) = 0;
    virtual void updateViewTitles(OdDbDatabase* db, bool force) = 0;

    /// Detached views, at most one of each kind per drawing.
    virtual IqView* createPrintPreviewView(OdDbDatabase* db, QWidget** widget) = 0;
    virtual void closePrintPreviewView(OdDbDatabase* db) = 0;
    virtual IqView* createComparisonView(OdDbDatabase* db, QWidget** widget) = 0;
    virtual void closeComparisonView(OdDbDatabase* db) = 0;

    /// The drawing closes with its last view. False when the user keeps it open.
    virtual bool closeViews(OdDbDatabase* db) = 0;
    virtual bool closeAllViews(const QList<OdDbDatabase*>& except = {}) = 0;
    /// As if the user had clicked the close button of the drawing's tab.
    virtual void requestCloseTab(OdDbDatabase* db) = 0;

    /// These four are queued; equal requests are merged, and a burst ends with one repaint. True when queued.
    virtual bool updateViews(OdDbDatabase* db) = 0;
    virtual bool postHighlight(bool highlight, const OdDbObjectId& entity, const OdDbFullSubentPath& path,
                               OdDbDatabase* db = nullptr) = 0;
    virtual bool postAddDrawable(OdGiDrawable* drawable, OdDbDatabase* db) = 0;
    virtual bool postAddOrEraseDrawable(bool add, OdGiDrawable* drawable, OdDbDatabase* db) = 0;

    /// These paint before they return.
    virtual void repaintViews(OdDbDatabase* db, bool currentOnly) = 0;
    virtual void regenerateViews(OdDbDatabase* db) = 0;
    virtual void setGrayMode(OdDbDatabase* db, bool on) = 0;
    /// The user's own choice: without weights, wide polylines show as thin lines, too.
    virtual void setLineWeightDisplay(OdDbDatabase* db, bool on) = 0;
    virtual void setFillDisplay(OdDbDatabase* db, bool on) = 0;
    /// All three as the drawing and its quantity document have them now.
    virtual void followDisplayOptions(OdDbDatabase* db) = 0;

protected:
    ~IqViewSystem() = default;
};

Q_DECLARE_INTERFACE(IqViewSystem, "oda.IqViewSystem")

/// Null while the view system isn't loaded.
inline IqViewSystem* getIqViewSystem() {
    return findService<IqViewSystem>();
}

/// The view to work in for a drawing; null without one, or without view system.
inline IqView* viewOf(OdDbDatabase* db) {
    IqViewSystem* views = getIqViewSystem();
    return views && db ? views->getView(db) : nullptr;
}

/// Queues a repaint of the drawing's views, if there are any.
inline void updateViewsOf(OdDbDatabase* db) {
    if (IqViewSystem* views = getIqViewSystem())
        views->updateViews(db);
}
