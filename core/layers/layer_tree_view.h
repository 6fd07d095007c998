#pragma once

#include <QTreeView>

class WfLayerTreeModel;

/// The list of layers, in which a click on an icon switches one. It owns the model.
class WfLayerTreeView : public QTreeView {
public:
    explicit WfLayerTreeView(WfLayerTreeModel* model, QWidget* parent = nullptr);

    void refreshRows();

protected:
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    WfLayerTreeModel* m_model;
};
