#pragma once

#include "core/compare/overlay.h"
#include "core/widgets/dialog.h"

class OdDbCommandContext;
class QTabWidget;
class WfDiffViewTreeView;
class WfDiffViewWidget;

/// The window of one comparison. It owns the private copies of both drawings, and deletes itself when it is closed.
class WfDiffViewDialog : public WfDialog {
    Q_OBJECT

public:
    /// Reads both files, compares them, and makes the window, which is yet to be shown. Null when one can't be read,
    /// which the user is told. Raises OdEdCancel when the user cancels.
    static WfDiffViewDialog* startComparison(OdDbCommandContext* context, const QString& firstPath,
                                             const QString& secondPath);
    ~WfDiffViewDialog() override;

    QSize sizeHint() const override { return {1280, 800}; }

protected:
    /// Esc is for what goes on in the view, and closes nothing.
    void keyPressEvent(QKeyEvent* event) override;

private:
    WfDiffViewDialog(const WfComparedDrawings& drawings, WfDiffContext context);
    QWidget* createResultPanel();
    WfDiffViewTreeView& visibleTree() const;
    void rebuildTrees();

    WfDiffContext m_context;
    WfDiffViewWidget* m_widget;
    QTabWidget* m_tabs;
    WfDiffViewTreeView *m_differences, *m_notCompared;
};
