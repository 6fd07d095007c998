/*
 * Edits a private copy of the comparison options. The constructor first builds the pages, which
 * creates the boxes and files each bound one by its flag in `m_boxes`, and then lets showOptions()
 * fill them. From there on a toggled box writes straight into `m_options`. The two radio buttons
 * and the prompt box are not bound; applyTo() reads them. Until that call neither the caller's
 * options nor the program's settings change, so a cancelled dialog leaves no trace.
 */
#include "core/compare/options_dialog.h"

#include "core/compare/option_pages.h"
#include "core/services/options.h"
#include "core/widgets/button_group.h"
#include "core/widgets/fitting_scroll_area.h"
#include "core/widgets/page_panel_widget.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>

namespace {

// The first key belongs to the comparison options, the second to the program's own options.
constexpr char kHiddenKey[] = "HidenEntity", kPromptKey[] = "ShowHiddenPrompt";
constexpr int kGroupIndent = 36;

// Shows a property that can't be switched off. It has no flag and stays out of `m_boxes`, so
// showOptions() passes it by.
QCheckBox* createFixedCheckBox(const QString& caption) {
    auto* box = new QCheckBox(caption);
    box->setChecked(true);
    box->setEnabled(false);
    return box;
}

} // namespace

WfDiffViewSettingsDialog::WfDiffViewSettingsDialog(const WfDiffOptions& options, QWidget* parent)
    : WfDialog(parent), m_options(options) {
    setWindowTitle(tr("图纸对比选项"));
    auto* panel = new WfPagePanelWidget;
    panel->addPage(tr("通用"), createCommonPage());
    addFamilyPages(*panel);

    auto* buttons = new WfButtonGroup(*this, {}, tr("确定"), tr("取消"), Qt::AlignRight);
    auto* restore = new QPushButton(tr("恢复初始设置"));
    // Else Return would press this button while it has the focus.
    restore->setAutoDefault(false);
    connect(restore, &QPushButton::clicked, this, &WfDiffViewSettingsDialog::restoreDefaults);
    static_cast<QBoxLayout*>(buttons->layout())->insertWidget(0, restore);
    panel->addPanelWidget(buttons);

    auto* column = new QVBoxLayout(this);
    column->addWidget(panel, 1);
    // Has to follow the building of the pages: it uses the radio buttons and walks the boxes they
    // created.
    showOptions();
    // The larger value wins in each direction: a hint of 700 by 500 gives 700 by 600.
    resize(sizeHint().expandedTo({680, 600}));
}

QWidget* WfDiffViewSettingsDialog::createCommonPage() {
    auto* page = new QFrame;
    m_compareHidden = new QRadioButton(tr("正常对比"));
    m_ignoreHidden = new QRadioButton(tr("视为不存在不进行对比"));
    m_promptHidden = new QCheckBox(tr("查看对比结果时，如果有隐藏图形进行提示。"));
    // Comes from the program's options, not from `m_options`, so restoreDefaults() leaves it as
    // the user set it.
    m_promptHidden->setChecked(WfOptions::instance()->value(kPromptKey).toBool());
    auto* row = new QHBoxLayout;
    row->addWidget(new QLabel(tr("隐藏的图形：")));
    row->addWidget(m_compareHidden);
    row->addWidget(m_ignoreHidden);
    row->addStretch(1);
    auto* column = new QVBoxLayout(page);
    column->addLayout(row);
    column->addWidget(m_promptHidden);
    column->addStretch(1);
    return page;
}

void WfDiffViewSettingsDialog::addFamilyPages(WfPagePanelWidget& panel) {
    for (const WfDiffOptionPages::Page& page : WfDiffOptionPages::all()) {
        auto* frame = new QFrame;
        auto* column = new QVBoxLayout(frame);
        column->addWidget(createBoundCheckBox(page.masterCaption, WfDiffOptions::find(page.family)));
        for (const WfDiffOptionPages::Group& group : page.groups) {
            column->addWidget(new QLabel(group.title));
            auto* grid = new QGridLayout;
            for (int row = 0; row < int(group.rows.size()); ++row) {
                for (int cell = 0; cell < int(group.rows[row].size()); ++cell) {
                    // An empty caption still uses up its column: in a row of box, gap, box the
                    // second box lands in column 2.
                    const auto& [caption, flag] = group.rows[row][cell];
                    if (!caption.isEmpty())
                        grid->addWidget(flag ? createBoundCheckBox(caption, WfDiffOptions::find(page.family, flag))
                                             : createFixedCheckBox(caption),
                                        row, cell);
                }
            }
            auto* indented = new QHBoxLayout;
            indented->addSpacing(kGroupIndent);
            indented->addLayout(grid);
            indented->addStretch(1);
            column->addLayout(indented);
        }
        column->addStretch(1);
        // The rows of dimensions are wider than some screens.
        panel.addPage(page.title, new WfFittingScrollArea(frame));
    }
}

// A flag can have one box here, for a second would replace the first in `m_boxes`. When
// showOptions() changes a box, the signal writes back the value it was just given, which alters
// nothing.
QCheckBox* WfDiffViewSettingsDialog::createBoundCheckBox(const QString& caption, int flag) {
    auto* box = new QCheckBox(caption);
    m_boxes.insert(flag, box);
    connect(box, &QCheckBox::toggled, this, [this, flag](bool on) { m_options.set(flag, on); });
    return box;
}

void WfDiffViewSettingsDialog::restoreDefaults() {
    m_options = {};
    showOptions();
}

void WfDiffViewSettingsDialog::showOptions() {
    // Checking one radio button unchecks its neighbour, as both have the same parent.
    for (auto box = m_boxes.begin(); box != m_boxes.end(); ++box)
        box.value()->setChecked(m_options.isOn(box.key()));
    (m_options.isOn(kHiddenKey) ? m_compareHidden : m_ignoreHidden)->setChecked(true);
}

void WfDiffViewSettingsDialog::applyTo(WfDiffOptions& options) const {
    options = m_options;
    // Must follow the assignment, which brings along the value from before the radio buttons were
    // used.
    options.set(kHiddenKey, m_compareHidden->isChecked());
    WfOptions::instance()->setValue(kPromptKey, m_promptHidden->isChecked());
}
