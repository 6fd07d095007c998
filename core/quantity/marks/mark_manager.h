#pragma once

#include "core/quantity/marks/mark_entity.h"
#include "kit/gs/model.h"

#include <QHash>
#include <QMap>
#include <QPointer>
#include <QSet>

class IqView;
class OdGiPathNode;
class QWidget;
class WfQuantityDetailTable;

/// Keeps a mark in the drawing's view for each part of the items of the shown layout, and a second set in the print
/// preview. It follows the table by itself. The layers, text style and line types of marks are real records of the
/// drawing, but making them is no edit, and its files go without them. Views and drawing may die before it.
class WfQuantityMarkManager : public QObject {
    Q_OBJECT

public:
    explicit WfQuantityMarkManager(WfQuantityDetailTable& table);
    ~WfQuantityMarkManager() override;

    /// Null once the view has died.
    IqView* view() const { return m_main.view(); }
    void setView(IqView* view);
    void setSecondView(IqView* view);
    /// Call these two when a view has got a new device, and before it gives one up.
    void createMarks(bool second = false);
    void clearMarks(bool second = false);
    /// Draws them again.
    void refreshMarks(bool second = false);
    int markCount() const { return m_main.marks.size(); }

    /// This part is under the cursor: its item lights up, or only the part itself. True when that changes the picture.
    bool setHighlighted(WfQuantityDetailSubItem* subItem, bool alone = false);
    bool isLit(const WfQuantityDetailSubItem& subItem) const;
    WfQuantityDetailSubItem* highlightedSubItem() const { return m_highlightedSubItem; }
    /// Null unless it is a living mark of the main view.
    WfQuantityDetailSubItem* subItemOfMark(const OdGiDrawable* drawable) const;
    WfQuantityEntity* markOf(WfQuantityDetailSubItem* subItem) const { return m_main.marks.value(subItem); }
    void zoomToItem(const WfQuantityDetailItem* item, bool zoom);

    /// These make what is missing. Without a view they answer null. A layer that the drawing has itself isn't taken:
    /// marks of that name get one beside it.
    OdDbObjectId markLayerId(const QString& name);
    OdDbObjectId textStyleId();
    OdGiTextStyle markTextStyle(double height);
    /// Of a text or a picture, by its style key. Automatic ones follow the zoom of the view.
    double heightOfNewMarks(const QString& key);
    /// 0 solid, 1 dash, 2 dot, 3 dash-dot, 4 dash-dot-dot.
    OdDbObjectId lineTypeId(int style);
    bool isMarkLayer(OdDbObjectId layer) const;
    /// Turns the layers of marks on or off, as the document's option "MarkVisible" says. A layer follows that by itself
    /// when it is first asked for.
    void applyMarkVisibility();

private:
    struct MarkSet {
        IqView* view() const;

        IqView* rawView = nullptr;
        QPointer<QWidget> widget;
        OdGsModelPtr model;
        QHash<WfQuantityDetailSubItem*, WfQuantityEntityPtr> marks;
    };

    MarkSet& setOf(bool second) { return second ? m_second : m_main; }
    void attach(IqView* view, bool second);
    OdDbDatabase* database() const;
    void createMark(WfQuantityDetailSubItem* subItem, bool second);
    void removeMark(WfQuantityDetailSubItem* subItem);
    void updateMark(WfQuantityDetailSubItem* subItem, bool rebuild);
    void updateMarks(const WfQuantityDetailItem* item, bool rebuild);
    void showSelection();
    void switchByOption(OdDbObjectId layer) const;
    void requestPaint() const;

    WfQuantityDetailTable& m_table;
    MarkSet m_main, m_second;
    WfQuantityDetailItem* m_highlightedItem = nullptr;
    WfQuantityDetailSubItem* m_highlightedSubItem = nullptr;
    bool m_lightsPartAlone = false;
    QSet<const WfQuantityDetailItem*> m_shownAsSelected;
    QMap<QString, OdDbObjectId> m_layers;
    OdDbObjectId m_textStyle;
    OdDbObjectIdArray m_lineTypes;
};

/// The part whose mark was hit; null for anything else.
WfQuantityDetailSubItem* subItemOfHit(const OdGiPathNode& hit, OdDbDatabase* database);
