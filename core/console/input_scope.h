#pragma once

#include "kit/ed/input_tracker.h"

#include <QtGlobal>

class OdDbDatabase;
class OdGsView;

/// Shows a request's tracker in the drawing's view, and makes it the one that `current` names, until the request ends.
/// The view may be closed or get a new device meanwhile.
class InputScope {
public:
    /// `tracker` may be null.
    InputScope(OdDbDatabase* database, OdEdInputTrackerPtr& current, OdEdInputTracker* tracker);
    ~InputScope();
    Q_DISABLE_COPY(InputScope)

private:
    OdDbDatabase* m_database;
    OdEdInputTrackerPtr& m_current;
    OdEdInputTrackerPtr m_previous;
    OdEdInputTrackerPtr m_shown;
    OdSmartPtr<OdGsView> m_gsView;
};
