#pragma once

#include "kit/db/database.h"

/// What the print preview changes of a drawing's display: grey, the active viewport, what a drag does.
class WfSavedViewState {
public:
    explicit WfSavedViewState(OdDbDatabase& database) : m_database(&database) {}
    ~WfSavedViewState();
    Q_DISABLE_COPY(WfSavedViewState)

    /// Before the preview's view exists, since that stands for the drawing's view from then on.
    void capture();
    /// After it has gone. Does nothing a second time.
    void restore();

private:
    OdDbDatabasePtr m_database;
    bool m_isCaptured = false, m_isGray = false;
    int m_viewMode = 1;
    OdDbObjectId m_activeViewport;
};
