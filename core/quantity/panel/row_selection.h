#pragma once

#include <QItemSelectionModel>

/// Takes the rows of a group along with its heading. In a range of rows a heading only lies between them.
class WfRowSelection : public QItemSelectionModel {
public:
    using QItemSelectionModel::QItemSelectionModel;

    using QItemSelectionModel::select;
    void select(const QItemSelection& selection, SelectionFlags command) override;
};
