#pragma once

#include "core/widgets/dialog.h"
#include "kit/base/smart_ptr.h"

class OdDbDatabase;
class QTabWidget;
class WfLayerTreeModel;

/// Switches the layers of two compared drawings. What it restores are the states at its making, so it is hidden rather
/// than closed.
class WfDiffViewLayerWidget : public WfDialog {
    Q_OBJECT

public:
    WfDiffViewLayerWidget(const OdSmartPtr<OdDbDatabase>& first, const OdSmartPtr<OdDbDatabase>& second,
                          QWidget* parent);

    /// Switches what the user has switched there, whose drawings were read from older files.
    void switchAs(const WfDiffViewLayerWidget& older);
    /// Brings the lists in line with the drawings.
    void refreshRows();

signals:
    /// After any switch, in either drawing.
    void layersChanged();

private:
    void restoreInitialLayers();
    void showAllLayers();
    WfLayerTreeModel& currentModel() const;

    QTabWidget* m_tabs;
    WfLayerTreeModel* m_models[2];
};
