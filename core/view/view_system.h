#pragma once

#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"

#include <QPointer>

#include <deque>

class IWfVectorizerOverride;
class OdqView;
class QTabWidget;

/// The view service. A drawing's views go when the console closes it, whoever asked for that.
class OdqViewSystem : public QObject, public IqViewSystem {
    Q_OBJECT
    Q_INTERFACES(IqViewSystem)

public:
    OdqViewSystem();
    ~OdqViewSystem() override;

    OdSmartPtr<OdGsBaseModule> getGsModule() override;

    IqView* createViews(OdDbDatabase* db) override;
    IqView* getView(OdDbDatabase* db, bool makeCurrent = false, bool* single = nullptr) override;
    QList<IqView*> views(OdDbDatabase* db) const override;
    IqView* viewAt(QPoint& point, bool makeCurrent, bool drawingOnly) override;
    bool activateViewByTitle(const QString& title) override;
    void updateViewTitles(OdDbDatabase* db, bool force) override;
    IqView* createPrintPreviewView(OdDbDatabase* db, QWidget** widget) override;
    IqView* createComparisonView(OdDbDatabase* db, QWidget** widget) override;

    // Closing: view_system_close.cpp.

    void closePrintPreviewView(OdDbDatabase* db) override;
    void closeComparisonView(OdDbDatabase* db) override;
    bool closeViews(OdDbDatabase* db) override;
    bool closeAllViews(const QList<OdDbDatabase*>& except = {}) override;
    void requestCloseTab(OdDbDatabase* db) override;
    /// Closes the view, and with its last view the drawing. False when the user keeps that open.
    bool acceptViewClose(OdqView& view);

    // Painting: view_system_paint.cpp.

    bool updateViews(OdDbDatabase* db) override;
    bool postHighlight(bool highlight, const OdDbObjectId& entity, const OdDbFullSubentPath& path,
                       OdDbDatabase* db = nullptr) override;
    bool postAddDrawable(OdGiDrawable* drawable, OdDbDatabase* db) override;
    bool postAddOrEraseDrawable(bool add, OdGiDrawable* drawable, OdDbDatabase* db) override;
    void repaintViews(OdDbDatabase* db, bool currentOnly) override;
    void regenerateViews(OdDbDatabase* db) override;
    void setGrayMode(OdDbDatabase* db, bool on) override;
    void setLineWeightDisplay(OdDbDatabase* db, bool on) override;
    void setFillDisplay(OdDbDatabase* db, bool on) override;
    void followDisplayOptions(OdDbDatabase* db) override;

public slots:
    /// Hears of drawings that close.
    void refresh(const QString& key, const QString& argument);

private:
    /// Work on one view that must not run in the middle of its caller's. It dies with the view.
    struct PostOperation {
        QPointer<OdqView> view;
        std::function<void(OdqView&)> work;
    };

    /// Newest first. A null `db` stands for all drawings.
    QList<OdqView*> liveViews(const OdDbDatabase* db, IqView::ViewMode mode) const;
    /// The print preview, else the comparison view, else the tab views with the current one first.
    QList<OdqView*> workingViews(const OdDbDatabase* db) const;
    OdqView* currentTabView() const;
    OdqView* addView(OdDbDatabase* db, IqView::ViewMode mode);
    IqView* detachedView(OdDbDatabase* db, IqView::ViewMode mode, QWidget** widget);
    void activateCurrentTab();

    void onTabCloseRequested(int tabIndex);
    void closeTab(const QPointer<OdqView>& view);
    void removeView(OdqView& view);

    bool post(const OdDbDatabase* db, const std::function<void(OdqView&)>& work);
    void postOperationsSlot();
    void setSwitches(OdDbDatabase* db, std::initializer_list<bool IWfVectorizerOverride::*> which, bool value);

    QPointer<QTabWidget> m_tabs;
    QList<QPointer<OdqView>> m_views;
    QPointer<OdqView> m_lastActivated;
    std::deque<PostOperation> m_operations;
};
