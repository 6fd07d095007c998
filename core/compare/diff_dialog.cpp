/*
 * Builds the window that compares two drawing files and links its controls to the view. Both files
 * are read and compared before the window exists, so a failed read or a cancel leaves nothing to
 * close. The context with options and result lives in the window; the view widget holds a
 * reference to it, replaces the result after a new comparison and signals, and the two trees then
 * reload from it. Toolbar and buttons reach the widget through guarded(). The options are read
 * from a file at the start and written back when the window is destroyed.
 */
#include "core/compare/diff_dialog.h"

#include "core/compare/diff_widget.h"
#include "core/compare/result_tree.h"
#include "core/compare/toolbar.h"
#include "core/quantity/model/data_files.h"
#include "core/services/exception_guard.h"
#include "core/widgets/message_boxes.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QPushButton>
#include <QSplitter>
#include <QTabWidget>

#include <functional>

namespace {

QString optionsFile() {
    return quantityDataFolder() + "DiffViewOptions.dat";
}

// Where the file yields no content, the options are made from empty data.
WfDiffOptions readOptions() {
    return WfDiffOptions::fromFile(readWholeFile(optionsFile()).value_or(QByteArray()));
}

} // namespace

WfDiffViewDialog* WfDiffViewDialog::startComparison(OdDbCommandContext* context, const QString& firstPath,
                                                    const QString& secondPath) {
    const WfComparedDrawings drawings = WfDiffViewWidget::read(context, firstPath, secondPath);
    // read() returns both drawings empty when either fails, so testing the second is enough.
    if (!drawings.second)
        return nullptr;
    WfDiffContext compared{readOptions(), {}};
    compared.result = WfDiffViewWidget::compare(drawings, compared.options);
    auto* window = new WfDiffViewDialog(drawings, std::move(compared));
    window->setWindowTitle(tr("图纸对比") + QString("[%1 VS %2]").arg(firstPath, secondPath));
    return window;
}

// m_context is declared before m_widget and so is filled first. The widget keeps a reference to
// this member, not to the argument, which is gone after the constructor.
WfDiffViewDialog::WfDiffViewDialog(const WfComparedDrawings& drawings, WfDiffContext context)
    : WfDialog(dialogParent()), m_context(std::move(context)), m_widget(new WfDiffViewWidget(m_context, drawings)),
      m_tabs(new QTabWidget), m_differences(new WfDiffViewTreeView(true)),
      m_notCompared(new WfDiffViewTreeView(false)) {
    // A dialog could only be minimized together with the main window.
    setWindowFlags(Qt::Window);
    setAttribute(Qt::WA_DeleteOnClose);
    auto* toolbar = new WfDiffViewToolbar;
    toolbar->setViewMode(m_widget->viewMode());
    auto* splitter = new QSplitter;
    splitter->addWidget(createResultPanel());
    splitter->addWidget(m_widget);
    splitter->setStretchFactor(1, 1);
    auto* column = new QVBoxLayout(this);
    column->setMargin(4);
    column->addWidget(toolbar);
    column->addWidget(splitter, 1);

    // The widget is the receiver, so these connections end when it is deleted. `handler` is copied
    // into the inner lambda, because the parameters of `on` are gone when a signal arrives.
    const auto on = [&](auto signal, auto handler) {
        connect(toolbar, signal, m_widget,
                [this, handler](auto... arguments) { guarded(std::bind(handler, m_widget, arguments...)); });
    };
    on(&WfDiffViewToolbar::sig_view_mode_changed, &WfDiffViewWidget::setViewMode);
    on(&WfDiffViewToolbar::sig_color_changed, &WfDiffViewWidget::applyColors);
    on(&WfDiffViewToolbar::sig_layer_clicked, &WfDiffViewWidget::showLayerPanel);
    on(&WfDiffViewToolbar::sig_recalculate_clicked, &WfDiffViewWidget::recompare);
    on(&WfDiffViewToolbar::sig_options_clicked, &WfDiffViewWidget::showOptions);
    on(&WfDiffViewToolbar::sig_save_diff_label_clicked, &WfDiffViewWidget::markDrawings);
    connect(m_widget, &WfDiffViewWidget::sig_rebuild_tree, this, &WfDiffViewDialog::rebuildTrees);
    rebuildTrees();
    m_differences->setFocus();
}

// Left to Qt, the child widget would be deleted by the base class destructor, when m_context is
// already gone.
WfDiffViewDialog::~WfDiffViewDialog() {
    // It reads the context to its end.
    delete m_widget;
    writeFileSafely(optionsFile(), m_context.options.toFile());
}

QWidget* WfDiffViewDialog::createResultPanel() {
    auto* panel = new QFrame;
    auto* column = new QVBoxLayout(panel);
    column->setMargin(0);
    auto* row = new QHBoxLayout;
    const auto addButton = [&](const QString& text, auto work) {
        auto* button = new QPushButton(text);
        button->setFocusPolicy(Qt::TabFocus);
        // Enter would otherwise press one of these buttons in a dialog.
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, [work] { guarded(work); });
        row->addWidget(button);
    };
    addButton(tr("查看详情"), [this] { m_widget->showDetails(visibleTree().currentItem()); });
    row->addStretch();
    addButton(tr("上一个"), [this] { visibleTree().selectPrevious(); });
    addButton(tr("下一个"), [this] { visibleTree().selectNext(); });
    column->addLayout(row);
    column->addWidget(m_tabs, 1);

    m_tabs->addTab(m_differences, tr("差异"));
    m_tabs->addTab(m_notCompared, tr("未对比"));
    for (const WfDiffViewTreeView* tree : {m_differences, m_notCompared}) {
        connect(tree, &WfDiffViewTreeView::sig_focus_item, m_widget,
                [this](const WfDiffItem& item) { guarded([&] { m_widget->showItem(item); }); });
    }
    return panel;
}

// Tab 0 is the list of differences because createResultPanel() adds it first.
WfDiffViewTreeView& WfDiffViewDialog::visibleTree() const {
    return m_tabs->currentIndex() == 0 ? *m_differences : *m_notCompared;
}

// Both trees reload, but just the visible one can make the widget leave its item, and that when
// reload() returns false.
void WfDiffViewDialog::rebuildTrees() {
    for (WfDiffViewTreeView* tree : {m_differences, m_notCompared}) {
        if (!tree->reload(m_context.result.modelSpace) && tree == &visibleTree())
            m_widget->leaveItem(tree->currentItem());
    }
}

void WfDiffViewDialog::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Escape)
        WfDialog::keyPressEvent(event);
}
