#pragma once

#include "core/layers/layer_operations.h"
#include "kit/db/database.h"

#include <QAbstractTableModel>

/// The layers of one drawing, which it keeps alive: those of marks first, then by name. It is empty until fill(), and
/// doesn't follow the drawing by itself.
class WfLayerTreeModel : public QAbstractTableModel {
    Q_OBJECT

public:
    enum Column { kName, kOn, kFrozen, kColor, kColumnCount };
    enum Role {
        kValueRole = Qt::UserRole, ///< A bool or a QColor.
        kIsMarkLayerRole,
    };

    explicit WfLayerTreeModel(OdDbDatabasePtr drawing);

    const OdDbDatabasePtr& database() const { return m_drawing; }
    /// As they were when the model was made.
    const WfLayerStates& onStates() const { return m_onStates; }
    const WfLayerStates& thawedStates() const { return m_thawedStates; }

    /// While the layers are the same ones, the rows stay, and with them the views' selection and scroll position.
    void fill();
    /// The layers that all viewports of the current sheet freeze. They aren't listed.
    OdDbObjectIdArray viewportFrozenLayerIds() const;

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(m_rows.size()); }
    int columnCount(const QModelIndex& = {}) const override { return kColumnCount; }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    /// kValueRole of kOn and kFrozen toggles the layer, whatever the value. A refusal is printed in the console.
    bool setData(const QModelIndex& index, const QVariant& value, int role) override;

signals:
    /// After a toggle through setData().
    void sigLayerChanged(OdDbDatabase* drawing, OdDbObjectId layer);

private:
    struct Row {
        OdDbObjectId layer;
        QString name;
        OdCmEntityColor color;
        bool isOn, isFrozen, isMarkLayer;
    };

    std::vector<Row> readRows() const;

    OdDbDatabasePtr m_drawing;
    WfLayerStates m_onStates, m_thawedStates;
    std::vector<Row> m_rows;
};
