/*
 * Stands in for the view system so that tests can run code that needs views without drawing
 * anything. One object plays both roles: it registers itself as the service on construction, hands
 * itself out as the view of whatever drawing is asked for, and takes itself off the registry on
 * destruction. Tests can use its graphics view and model and read the highlight count; the
 * remaining overrides do nothing or return an empty value.
 */
#pragma once

#include "core/app/module_table.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "core/services/module_names.h"
#include "kit/gs/module.h"

#include <QCursor>
#include <QPixmap>

/// A view system whose one view paints nothing and serves every drawing. It is the service while it lives.
class RecordingViews : public QObject, public IqViewSystem, public IqView {
public:
    RecordingViews() {
        // The module is unloaded first so that its own service doesn't compete for the name. The
        // members below are initialised before this body runs, so the object is complete when
        // others can find it.
        odrxDynamicLinker()->unloadModule(ModuleName::viewSystem);
        getIqApplication()->registerSharedObject(kName, this);
    }
    ~RecordingViews() override { getIqApplication()->unregisterSharedObject(kName, this); }

    OdGsViewPtr gsView = odCreate<OdGsView>();
    OdGsModelPtr model = odCreate<OdGsModel>();
    // Balance of postHighlight() calls: two on and one off give 1. Zero after a command means that
    // each highlight was taken back, and a negative value that more were removed than set.
    int highlighted = 0;

private:
    static constexpr char kName[] = "oda.IqViewSystem";

    // The class has no Q_OBJECT, so a cast by interface name would fail without this. The
    // static_cast matters because the result is a void pointer: with several bases, the
    // IqViewSystem part has another address than the QObject part.
    void* qt_metacast(const char* name) override {
        return qstrcmp(name, kName) == 0 ? static_cast<IqViewSystem*>(this) : QObject::qt_metacast(name);
    }

    // The drawing isn't looked at, so a null one gets this view as well, and the bool behind the
    // last pointer is left unset.
    IqView* getView(OdDbDatabase*, bool, bool*) override { return this; }
    OdGsView* getActiveModelGsView() const override { return gsView; }
    OdGsModel* getGsModel(bool) override { return model; }
    bool postHighlight(bool on, const OdDbObjectId&, const OdDbFullSubentPath&, OdDbDatabase*) override {
        highlighted += on ? 1 : -1;
        return true;
    }

    // From here on, {} means null for pointers, false for bool and an empty object for other
    // classes. Callers see a system that creates, lists and closes no views; getView() is the way
    // to reach this one.
    OdSmartPtr<OdGsBaseModule> getGsModule() override { return {}; }
    IqView* createViews(OdDbDatabase*) override { return {}; }
    QList<IqView*> views(OdDbDatabase*) const override { return {}; }
    IqView* viewAt(QPoint&, bool, bool) override { return {}; }
    bool activateViewByTitle(const QString&) override { return {}; }
    void updateViewTitles(OdDbDatabase*, bool) override {}
    IqView* createPrintPreviewView(OdDbDatabase*, QWidget**) override { return {}; }
    void closePrintPreviewView(OdDbDatabase*) override {}
    IqView* createComparisonView(OdDbDatabase*, QWidget**) override { return {}; }
    void closeComparisonView(OdDbDatabase*) override {}
    bool closeViews(OdDbDatabase*) override { return {}; }
    bool closeAllViews(const QList<OdDbDatabase*>&) override { return {}; }
    void requestCloseTab(OdDbDatabase*) override {}
    bool updateViews(OdDbDatabase*) override { return {}; }
    bool postAddDrawable(OdGiDrawable*, OdDbDatabase*) override { return {}; }
    bool postAddOrEraseDrawable(bool, OdGiDrawable*, OdDbDatabase*) override { return {}; }
    void repaintViews(OdDbDatabase*, bool) override {}
    void regenerateViews(OdDbDatabase*) override {}
    void setGrayMode(OdDbDatabase*, bool) override {}
    void setLineWeightDisplay(OdDbDatabase*, bool) override {}
    void setFillDisplay(OdDbDatabase*, bool) override {}
    void followDisplayOptions(OdDbDatabase*) override {}
    OdDbDatabase* getDatabase() const override { return {}; }
    ViewMode viewMode() const override { return {}; }
    void updateLayoutTabs() override {}
    bool isModelLayoutShown() const override { return {}; }
    OdDbObjectId activeLayoutBlockId() const override { return {}; }
    void makeCurrentTab() override {}
    bool closeView() override { return {}; }
    OdGsDevice* getGsDevice() const override { return {}; }
    // Null, unlike getActiveModelGsView() above, which does return gsView.
    OdGsView* getActiveGsView() const override { return {}; }
    void updateViewportBorders() override {}
    bool getUcsPlane(OdGePlane&) const override { return {}; }
    // False reports that the conversion failed, and the output point keeps the value that the
    // caller gave it.
    bool widgetToWorld(const QPointF&, uint32_t, int, OdGePoint3d&, const OdGePlane*) const override { return {}; }
    bool worldToWidget(const OdGePoint3d&, uint32_t, int, QPointF&) const override { return {}; }
    bool worldToViewPlane(const OdGePoint3d&, OdGePoint2d&) const override { return {}; }
    bool projectToPlane(OdGePoint3d&, int, int, uint32_t, const OdGePlane*) const override { return {}; }
    QWidget* renderWidget() const override { return {}; }
    // A ratio of 1 makes logical and device pixels the same; the 0 that {} would give is no usable
    // scale.
    double pixelRatio() const override { return 1; }
    void repaintNow() override {}
    void requestPaint() override {}
    QPixmap renderPixmap(int, int) override { return {}; }
    QCursor cursor() const override { return {}; }
    void setCursor(const QCursor&) override {}
    QColor backgroundColor() const override { return {}; }
    bool setBackgroundColor(const QColor&, bool) override { return {}; }
    QString hintText() const override { return {}; }
    void showHint(const QString&, HintKind) override {}
    // The callback is dropped, so callCallback() has nothing to run.
    void setCallback(Callback) override {}
    void callCallback() override {}
};
