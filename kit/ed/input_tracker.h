#pragma once

#include "kit/base/rx_object.h"
#include "kit/ge/point.h"

#include <optional>

class OdDbObjectId;
class OdGsView;

/// Shows in a view what an answer would do while it is being given. It may live on the stack or be counted, and may
/// serve several requests.
class OdEdInputTracker : public OdRxObject {
    OD_RX_CLASS(OdEdInputTracker, OdRxObject, "OdEdInputTracker");

    /// Called once each around a request, also when that ends with an error. Answers how many were added.
    virtual int addDrawables(OdGsView*) { return 0; }
    virtual void removeDrawables(OdGsView*) {}
};

class OdEdPointTracker : public OdEdInputTracker {
    OD_RX_CLASS(OdEdPointTracker, OdEdInputTracker, "OdEdPointTracker");

    /// Called at every move of the cursor, after snapping.
    virtual void setValue(const OdGePoint3d& point) = 0;
    /// False for a point that can't be the answer: the object snap leads to none of these.
    virtual bool accepts(const OdGePoint3d&) const { return true; }
};

/// A point tracker with a base point: the last one that was given of what it shows, from which the object snap goes on.
class OdEdPointDefTracker : public OdEdPointTracker {
    OD_RX_CLASS(OdEdPointDefTracker, OdEdPointTracker, "OdEdPointDefTracker");

    /// Nothing before the first.
    virtual std::optional<OdGePoint3d> basePoint() const = 0;
};

/// Stepped by a view's timer.
class OdEdIntegerTracker : public OdEdInputTracker {
    OD_RX_CLASS(OdEdIntegerTracker, OdEdInputTracker, "OdEdIntegerTracker");

    virtual void setValue(int value) = 0;
};

class OdEdStringTracker : public OdEdInputTracker {
    OD_RX_CLASS(OdEdStringTracker, OdEdInputTracker, "OdEdStringTracker");

    virtual void setValue(const QString& text) = 0;
    virtual void setCursor(bool visible) = 0;
};

/// Hears of each object that enters or leaves a selection, and may refuse the change.
class OdEdSSetTracker : public OdEdInputTracker {
    OD_RX_CLASS(OdEdSSetTracker, OdEdInputTracker, "OdEdSSetTracker");

    virtual bool append(const OdDbObjectId& id) = 0;
    virtual bool remove(const OdDbObjectId& id) = 0;
};

using OdEdInputTrackerPtr = OdSmartPtr<OdEdInputTracker>;
using OdEdPointTrackerPtr = OdSmartPtr<OdEdPointTracker>;
