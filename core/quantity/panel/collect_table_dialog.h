#pragma once

#include "core/widgets/dialog.h"

#include <QHash>
#include <QPointer>

class QLabel;
class QTabWidget;
class QToolBar;
class WfQuantityCollectTable;
class WfQuantityCollectTableTree;
class WfQuantityModel;

/// The summary tables of a document, a page for each. Not modal. Whoever sets the document takes it away before it
/// dies.
class WfQuantityCollectTableDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfQuantityCollectTableDialog(QWidget* parent);

    /// Null for none.
    void setModel(WfQuantityModel* document);
    void showTable(WfQuantityCollectTable* table);
    void restoreColumnWidths();

private:
    QToolBar* createToolBar();
    void rebuildPages();
    void renamePage(WfQuantityCollectTable* table);
    void showLayoutNote();
    WfQuantityCollectTableTree* currentPage() const;
    WfQuantityCollectTable* currentTable() const;

    void addCategoryRow();
    void moveRowUp();
    void moveRowDown();
    void addTable();
    void deleteTable();
    void addColumn();
    void manageColumns();
    void exportTable();

    QTabWidget* m_tabs;
    QLabel* m_layoutNote;
    QPointer<WfQuantityModel> m_document;
    QHash<WfQuantityCollectTable*, WfQuantityCollectTableTree*> m_pages;
};
