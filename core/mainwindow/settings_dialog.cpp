#include "core/mainwindow/settings_dialog.h"

#include "core/mainwindow/settings_panels.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/page_panel_widget.h"

#include <QVBoxLayout>

namespace {

int lastPageIndex = -1;

} // namespace

WfOptions* documentOptionsFor(OdDbDatabase* drawing) {
    const WfQuantityModel* model = quantityModelOf(drawing);
    return model ? model->options() : nullptr;
}

WfSettingsDialog::WfSettingsDialog(OdDbDatabase* drawing, QWidget* parent)
    : WfDialog(parent), m_pages(new WfPagePanelWidget) {
    (new QVBoxLayout(this))->addWidget(m_pages);
    m_pages->setButtonSpacing(2);
    if (WfOptions* options = documentOptionsFor(drawing)) {
        auto* measuring = new WfMeasureSettingPanel(*options, *marksOf(quantityModelOf(drawing)));
        connect(measuring, &WfMeasureSettingPanel::pickTextHeightRequested, this, [this] {
            m_pickTextHeight = true;
            accept();
        });
        connect(measuring, &WfMeasureSettingPanel::pickLegendHeightRequested, this, [this] {
            m_pickLegendHeight = true;
            accept();
        });
        m_pages->addPage(tr("图纸显示"), new WfDrawingSettingsPanel(drawing, *options));
        m_pages->addPage(tr("测量标注"), measuring);
    }
    m_pages->addPage(tr("捕捉"), new WfSnapSettingsPanel);
    m_pages->setCurrentPage(lastPageIndex);

    setWindowTitle(tr("设置"));
    resize(680, 600);
    new WfAdaptationHandler(this, {"QPushButton", "WfTSlider"});
}

WfSettingsDialog::~WfSettingsDialog() {
    lastPageIndex = m_pages->currentPageIndex();
}
