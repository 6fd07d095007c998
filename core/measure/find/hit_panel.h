#pragma once

#include "core/measure/find/search_area.h"
#include "core/view/rectangle_drawable.h"
#include "kit/db/database.h"

#include <QFrame>

class QAbstractItemModel;
class QListView;
class QVBoxLayout;

/// A panel at the upper right of a drawing's view that lists places in the drawing. It dies with the view, and notices
/// when its list no longer tells the truth.
class WfHitPanel : public QFrame, private OdDbDatabaseReactor {
    Q_OBJECT

public:
    ~WfHitPanel() override;

    /// Hides it at once and deletes it later, since one of its events may be under way.
    void closePanel();

public slots:
    void refresh(const QString& key, const QString& argument);

protected:
    WfHitPanel(IqView& view, const QString& title);

    /// Null once the view has given up its drawing.
    IqView* view() const;
    /// Null once that is dead.
    OdDbDatabase* database() const { return m_database; }
    QVBoxLayout& column() { return *m_column; }
    /// A list whose current row is shown in the drawing.
    QListView* createList(QAbstractItemModel& model);
    /// For a list whose rows mustn't be cut off.
    void widenFor(const QListView& list);

    virtual const WfSymbolHitGroup& hitAt(int row) const = 0;
    /// The drawing was edited, or shows another layout.
    virtual void drawingChanged() = 0;
    /// Layers of some drawing were switched.
    virtual void layersSwitched() {}
    /// Centres the view on the place and frames it.
    void showHit(int row);
    /// Takes away what the panel shows in the drawing.
    virtual void leaveDrawing();

    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void objectAppended(OdDbObjectId id) override { noteChange(id); }
    void objectModified(OdDbObjectId id) override;
    void objectErased(OdDbObjectId id) override { noteChange(id); }
    void goodbye(const OdDbDatabase&) override { m_database = nullptr; }
    void noteChange(OdDbObjectId id);
    /// Once for many changes.
    void tellLater(bool& isNoted, void (WfHitPanel::*tell)());
    void place();

    IqView& m_view;
    OdDbDatabase* m_database;
    OdDbObjectId m_layout;
    QVBoxLayout* m_column;
    int m_width;
    bool m_isChangeNoted = false, m_isSwitchNoted = false;
    OdSmartPtr<WfRectangleDrawable> m_frame;
    OdSmartPtr<OdGsView> m_framedView;
};
