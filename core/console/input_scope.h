#pragma once

#include "kit/ed/input_tracker.h"

#include <QtGlobal>

#include <optional>
#include <vector>

class OdDbDatabase;
class OdGsView;
class WfSnapManager;

/// Shows a request's tracker in the drawing's view, and makes it the one that `current` names, until the request ends.
/// The view may be closed or get a new device meanwhile.
class InputScope {
public:
    /// `tracker` may be null.
    InputScope(OdDbDatabase* database, OdEdInputTrackerPtr& current, OdEdInputTracker* tracker);
    ~InputScope();
    Q_DISABLE_COPY(InputScope)

    /// Shows the snap's marker too. Perpendiculars start at `basePoint`, else at that of the tracker.
    void showSnap(WfSnapManager& snap, std::optional<OdGePoint3d> basePoint);

private:
    OdDbDatabase* m_database;
    OdEdInputTrackerPtr& m_current;
    OdEdInputTrackerPtr m_previous;
    OdEdInputTrackerPtr m_shown;
    OdSmartPtr<WfSnapManager> m_snap;
    std::vector<OdSmartPtr<OdGsView>> m_gsViews;
};
