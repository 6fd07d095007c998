#pragma once

#include <QWidget>

class OdDbDatabase;
class QCheckBox;
class QLabel;
class QToolBar;
class WfQuantityDetailTable;
class WfQuantityDetailTableTree;

/// The dock's page for one drawing: a toolbar over the detail tree. It dies before the drawing's document.
class WfQuantityTableTab : public QWidget {
    Q_OBJECT

public:
    WfQuantityTableTab(OdDbDatabase* drawing, WfQuantityDetailTable& table);

    OdDbDatabase* database() const { return m_drawing; }
    WfQuantityDetailTableTree& tree() const { return *m_tree; }
    QSize sizeHint() const override { return {1024, 240}; }

protected:
    void showEvent(QShowEvent* event) override;

private:
    QToolBar* createToolBar();
    void announceSelection();
    void addColumn();
    void manageColumns();
    void addUserRow();
    void deleteRows();
    void exportSpreadsheet();

    OdDbDatabase* m_drawing;
    WfQuantityDetailTable& m_table;
    WfQuantityDetailTableTree* m_tree;
    QCheckBox* m_autoCentre;
    QCheckBox* m_zoomOnCentre;
    QLabel* m_layoutNote;
};
