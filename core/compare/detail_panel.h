#pragma once

#include "core/compare/engine/diff_table.h"
#include "core/widgets/dialog.h"

class QPushButton;
class QTableWidget;

/// Lists property by property how two entities differ. It deletes itself when it is closed.
class WfDiffViewPropertyWidget : public WfDialog {
    Q_OBJECT

public:
    explicit WfDiffViewPropertyWidget(QWidget* parent);

    /// Either may be null.
    void setEntities(OdDbObjectId first, OdDbObjectId second);
    /// Lists the elements of one row of `table`.
    void setArrayRow(const WfEntityDiffProperties& table, int row);

private:
    void toggleEqualRows();
    void openArrayRow(int tableRow);
    std::vector<int> listedRows() const;
    void rebuildRows();
    void fillRow(int tableRow, int row);

    QTableWidget* m_table;
    QPushButton* m_toggle;
    bool m_showAllRows = true;
    WfEntityDiffProperties m_properties;
};
