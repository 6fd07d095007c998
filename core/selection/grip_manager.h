#pragma once

#include "kit/base/smart_ptr.h"
#include "kit/db/object_id.h"
#include "kit/ge/point.h"

#include <QPointer>
#include <QTimer>

class IqView;
class WfQuantityDetailTable;

/// One grip: a value that points to nothing.
struct WfExGripData {
    OdGePoint3d point;
    OdDbObjectId entity;     ///< Null for the grip of a measured item.
    size_t index = 0;        ///< Among the entity's grips.
    OdDbObjectId layer = {}; ///< Of the item's marks, which may be off.
    bool isHot = false;
};

/// Shows the grips of a drawing's selected items, and follows their table by itself. Entities have grips only while a
/// command has asked for them. Owned by the drawing's console tab; the view and the table may die first.
class WfGripManager : public QObject {
public:
    /// With more selected items, none has grips.
    static constexpr int kItemLimit = 50;

    explicit WfGripManager(OdDbDatabase* database);
    ~WfGripManager() override;

    /// Listens to the drawing's quantity document, once there is one.
    void followDocument();
    /// In place of the earlier ones; all are warm.
    void showEntityGrips(const OdDbObjectIdArray& entities);
    /// Makes the first grip within the grip size of a point hot, with all that lie on it. False when there is none.
    bool pressGripsAt(const IqView& view, const OdGePoint3d& point);

    /// Those of entities, then those of items. Changes of the table show at the next turn of the event loop.
    const std::vector<WfExGripData>& grips() const;

private:
    class Drawable;

    void syncQuantityGrips();
    void show();

    OdDbDatabase* m_database;
    QPointer<WfQuantityDetailTable> m_table;
    OdSmartPtr<Drawable> m_drawable;
    QTimer m_sync;
    bool m_isShown = false;
};
