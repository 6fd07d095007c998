/*
 * Shows the layers of two compared drawings as two tabs, each backed by its own tree model, with
 * buttons that act on the current tab. The models also hold the initial on and thawed states,
 * which restoring writes back to the drawing. After the code changes a drawing directly,
 * refreshRows must refill the models.
 */
#include "core/compare/layer_panel.h"

#include "core/layers/layer_tree_model.h"
#include "core/layers/layer_tree_view.h"
#include "core/services/exception_guard.h"
#include "core/widgets/dpi_adaptation.h"

#include <QHBoxLayout>
#include <QPushButton>
#include <QTabWidget>

namespace {

/// Puts into `states` what differs between the other two.
void takeSwitches(WfLayerStates& states, const WfLayerStates& before, const WfLayerStates& now) {
    // Layers missing from `now` keep their state. One missing from `before` falls back to its
    // current state, so it does not count as switched.
    for (auto layer = states.begin(); layer != states.end(); ++layer)
        if (const auto switched = now.find(layer.key());
            switched != now.end() && *switched != before.value(layer.key(), *switched))
            *layer = *switched;
}

} // namespace

WfDiffViewLayerWidget::WfDiffViewLayerWidget(const OdDbDatabasePtr& first, const OdDbDatabasePtr& second,
                                             QWidget* parent)
    : WfDialog(parent), m_tabs(new QTabWidget), m_models{new WfLayerTreeModel(first), new WfLayerTreeModel(second)} {
    setWindowTitle(tr("图层设置"));
    auto* buttons = new QHBoxLayout;
    const std::pair<QString, void (WfDiffViewLayerWidget::*)()> rows[] = {
        {tr("恢复初始图层"), &WfDiffViewLayerWidget::restoreInitialLayers},
        {tr("显示全部图层"), &WfDiffViewLayerWidget::showAllLayers},
    };
    for (const auto& [text, work] : rows) {
        auto* button = new QPushButton(text);
        // Push buttons in a dialog are auto-default otherwise, and Enter could trigger one.
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, [this, work = work] { guarded([&] { (this->*work)(); }); });
        buttons->addWidget(button);
    }
    buttons->addStretch();

    m_tabs->addTab(new WfLayerTreeView(m_models[0]), tr("图纸1"));
    m_tabs->addTab(new WfLayerTreeView(m_models[1]), tr("图纸2"));
    for (const WfLayerTreeModel* model : m_models)
        connect(model, &WfLayerTreeModel::sigLayerChanged, this, &WfDiffViewLayerWidget::layersChanged);

    auto* column = new QVBoxLayout(this);
    column->addLayout(buttons);
    column->addWidget(m_tabs, 1);
    resize(scaledSize(parent, {360, 600}));
    refreshRows();
}

void WfDiffViewLayerWidget::switchAs(const WfDiffViewLayerWidget& older) {
    for (size_t index = 0; index < std::size(m_models); ++index) {
        const WfLayerTreeModel& before = *older.m_models[index];
        // Starts from this widget's initial states, so only layers switched in the older widget
        // deviate from them: one that was on there and is now off is turned off here too.
        WfLayerStates on = m_models[index]->onStates(), thawed = m_models[index]->thawedStates();
        takeSwitches(on, before.onStates(), layerOnStates(before.database()));
        takeSwitches(thawed, before.thawedStates(), layerThawedStates(before.database()));
        restoreLayerStates(*m_models[index]->database(), on, thawed);
    }
    refreshRows();
}

void WfDiffViewLayerWidget::refreshRows() {
    for (WfLayerTreeModel* model : m_models)
        model->fill();
}

WfLayerTreeModel& WfDiffViewLayerWidget::currentModel() const {
    // The tab index doubles as the model index, so tabs must be added in the order of m_models and
    // stay in it.
    return *m_models[m_tabs->currentIndex()];
}

void WfDiffViewLayerWidget::restoreInitialLayers() {
    const WfLayerTreeModel& model = currentModel();
    restoreLayerStates(*model.database(), model.onStates(), model.thawedStates());
    refreshRows();
    // Sent after the drawing and the rows are up to date, so listeners see the final state.
    emit layersChanged();
}

void WfDiffViewLayerWidget::showAllLayers() {
    setAllLayersOn(*currentModel().database(), true);
    refreshRows();
    emit layersChanged();
}
