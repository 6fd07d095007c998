#pragma once

#include "core/widgets/dialog.h"
#include "kit/db/object_id.h"
#include "kit/ge/point.h"

class QLabel;
class QRadioButton;

/// Asks which layers hold the frames of a drawing's sheets, and where to look for them. Whoever runs it does the
/// picking that the user asked for, and shows it again.
class WfBatchPrintOptionDialog : public WfDialog {
    Q_OBJECT

public:
    enum Action { None, PicksLayers, PicksArea, Confirmed };

    explicit WfBatchPrintOptionDialog(QWidget* parent = callingWindow());

    Action actionCode() const { return m_action; }
    bool isPartialArea() const;
    void setSelectedLayers(const OdDbObjectIdArray& layers);
    void setPartialArea(bool partial);
    void setArea(const OdGePoint3d& first, const OdGePoint3d& second);

private:
    void onSelectLayerClicked() { finish(PicksLayers); }
    void onSelectRangeClicked() { finish(PicksArea); }
    void onRangeToggled();
    void onConfirmClicked();
    void finish(Action action);

    Action m_action = None;
    OdDbObjectIdArray m_layers;
    bool m_hasArea = false;
    QLabel *m_layerText, *m_areaText;
    QRadioButton* m_partialArea;
};
