#pragma once

#include "core/services/iq_application.h"
#include "kit/base/smart_ptr.h"
#include "kit/db/object_id.h"

class IqView;
class OdDbDatabase;
class OdGiDefaultContext;
class OdGsDevice;

/// A comparison of two drawings, as the view that shows it sees it.
class IqRevDiff {
public:
    /// Sets up the views of both drawings in place of the view's own set-up; answers the device to use.
    virtual OdSmartPtr<OdGsDevice> setupDevice(OdDbDatabase* db, OdGsDevice* device, OdGiDefaultContext* context) = 0;
    /// Gives the second drawing the camera of the first.
    virtual void beforePaint(OdDbDatabase* db, OdGsDevice* device) = 0;
    /// A view of the compared drawing closes.
    virtual void clear() = 0;
    virtual void setVisualStyle(const QString& name) = 0;
    virtual void reattachViews() = 0;
    /// What stands in the model spaces and is on the screen, of either drawing.
    virtual std::vector<OdDbObjectId> shownEntities() const = 0;

protected:
    ~IqRevDiff() = default;
};

/// The service that knows the running comparisons.
class IqRevSystem {
public:
    /// The comparison of the view's drawing, or null.
    virtual IqRevDiff* find(const IqView* view) const = 0;
    /// Whether the drawing is the copy that a comparison shows.
    virtual bool isCompared(const OdDbDatabase* db) const = 0;
    /// A comparison stands for its first drawing, from before the view is made until after it has gone. The service
    /// owns neither.
    virtual void registerDiff(OdDbDatabase* db, IqRevDiff* comparison) = 0;
    virtual void unregisterDiff(OdDbDatabase* db) = 0;

protected:
    ~IqRevSystem() = default;
};

Q_DECLARE_INTERFACE(IqRevSystem, "oda.IqRevSystem")

/// Null while the comparison module isn't loaded.
inline IqRevSystem* revSystem() {
    return findService<IqRevSystem>();
}

/// Such a drawing can be looked at, and no more: it is never the console's current one, has no panels and no quantity
/// document, and closes without a question.
inline bool isOnlyCompared(const OdDbDatabase* db) {
    const IqRevSystem* comparisons = revSystem();
    return comparisons && db && comparisons->isCompared(db);
}

inline IqRevDiff* comparisonOf(const IqView* view) {
    const IqRevSystem* comparisons = revSystem();
    return comparisons ? comparisons->find(view) : nullptr;
}
