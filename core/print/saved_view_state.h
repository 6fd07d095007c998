#pragma once

#include "kit/db/database.h"

/// What the print preview changes of a drawing's display: grey, the active viewport, what a drag does. To be made
/// before the preview's view exists, since that stands for the drawing's view from then on, and to die after it.
class WfSavedViewState {
public:
    explicit WfSavedViewState(OdDbDatabase& database);
    ~WfSavedViewState();
    Q_DISABLE_COPY(WfSavedViewState)

private:
    OdDbDatabasePtr m_database;
    bool m_isGray;
    int m_viewMode;
    OdDbObjectId m_activeViewport;
};
