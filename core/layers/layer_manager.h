#pragma once

#include "core/properties/dialogs/property_model.h"
#include "kit/db/layer_filters.h"

/// The layers of a drawing and its layer filters as properties, for the dialog of "layer". An edit takes effect at
/// once, as one step of undo, and is announced. Rows and cells are named after the layers' handles, since names may
/// change and hold a slash. GUI thread only.
class odqLayerPropertyManager {
public:
    /// The drawing must live as long. Raises an error when its layers can't be shown.
    explicit odqLayerPropertyManager(OdDbDatabase& drawing);
    Q_DISABLE_COPY(odqLayerPropertyManager)

    WfPropertyModel& filters() { return m_filterModel; }
    WfPropertyModel& layers() { return m_layerModel; }

    static constexpr char kFilters[] = "Filters", kLayers[] = "Layers";

private:
    bool refresh();
    bool showFilters();
    bool showLayers();
    OdDbObjectId layerOfPath(const QString& path) const;
    bool applyFilter(const QString& path);
    bool applyLayerValue(const QString& path, const QString& value);
    bool valuesOf(const QString& path, QStringList& values) const;

    OdDbDatabase& m_drawing;
    OdLyLayerFilterManager m_filterManager;
    WfPropertyModel m_filterModel, m_layerModel;
    OdDbObjectIdArray m_changedLayers; ///< Those that the last edit has touched.
};
