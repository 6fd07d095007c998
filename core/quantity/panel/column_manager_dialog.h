#pragma once

#include "core/quantity/model/column_manager.h"
#include "core/widgets/dialog.h"

#include <QPointer>

class QPushButton;
class WfQuantityColumnListWidget;

/// Orders, hides and deletes the columns of a set, all at once when the user confirms, and opens the dialog of a
/// column, which acts at once. It closes when the set dies.
class WfQuantityColumnManagerDialog : public WfDialog {
    Q_OBJECT

public:
    WfQuantityColumnManagerDialog(WfQuantityColumnManager& columns, QWidget* parent = callingWindow());

    void accept() override;

private:
    WfQuantityColumn* currentColumn() const;
    void updateButtons();
    void moveColumn(bool up);
    void editColumn();
    void removeColumn();
    bool isRemovalWanted(const QString& code) const;
    QStringList referringColumns(const QString& code) const;

    QPointer<WfQuantityColumnManager> m_columns;
    WfQuantityColumnListWidget* m_list;
    QPushButton *m_delete, *m_edit;
    QList<QPointer<WfQuantityColumn>> m_removed;
};
