#include "core/compare/toolbar.h"

#include "core/services/options.h"
#include "core/widgets/style_pickers.h"

#include <QComboBox>
#include <QHBoxLayout>
#include <QPushButton>

namespace {

QHBoxLayout* rowIn(QWidget* widget) {
    auto* row = new QHBoxLayout(widget);
    row->setMargin(0);
    return row;
}

} // namespace

WfDiffViewToolbar::WfDiffViewToolbar(QWidget* parent)
    : QFrame(parent), m_viewMode(new QComboBox), m_grid(new QGridLayout(this)), m_modes(createModes()),
      m_colors(createColors()), m_buttons(createButtons()) {
    m_grid->setMargin(0);
    m_grid->addWidget(m_modes, 0, 0);
    m_grid->addWidget(m_colors, 0, 1);
    m_grid->addWidget(m_buttons, 0, 2);
    m_grid->setColumnStretch(3, 1);
}

QWidget* WfDiffViewToolbar::createModes() {
    auto* modes = new QWidget;
    QHBoxLayout* row = rowIn(modes);
    row->addWidget(new QLabel(tr("显示")));
    int mode = 0;
    for (const QString& text : {tr("全部"), tr("图纸1"), tr("图纸2"), tr("差异")})
        m_viewMode->addItem(text, mode++);
    // Who chooses by mouse goes on walking the list of results.
    m_viewMode->setFocusPolicy(Qt::TabFocus);
    row->addWidget(m_viewMode);
    connect(m_viewMode, qOverload<int>(&QComboBox::currentIndexChanged), this,
            [this] { emit sig_view_mode_changed(m_viewMode->currentData().toInt()); });
    return modes;
}

QWidget* WfDiffViewToolbar::createColors() {
    auto* colors = new QWidget;
    QHBoxLayout* row = rowIn(colors);
    const std::pair<const char*, QString> legends[] = {
        {"DiffColor_Delete", tr("删除")}, {"DiffColor_Modify1", tr("修改前")}, {"DiffColor_Modify2", tr("修改后")},
        {"DiffColor_New", tr("新增")},    {"DiffColor_Same", tr("相同")},      {"DiffColor_None", tr("未对比")},
    };
    for (const auto& [key, legend] : legends) {
        auto* swatch = new WfColorLabel;
        swatch->setObjectName(key);
        swatch->setFixedWidth(24);
        swatch->setSwatchColor(WfOptions::instance()->value(key).value<QColor>());
        row->addWidget(swatch);
        row->addWidget(new QLabel(legend));
        row->addWidget(new QLabel(" "));
        connect(swatch, &WfColorLabel::color_changed, this, [this, key = key](const QColor& color) {
            WfOptions::instance()->setValue(key, color);
            emit sig_color_changed();
        });
    }
    return colors;
}

QWidget* WfDiffViewToolbar::createButtons() {
    auto* buttons = new QWidget;
    QHBoxLayout* row = rowIn(buttons);
    const std::pair<QString, void (WfDiffViewToolbar::*)()> signalsByText[] = {
        {tr("图层"), &WfDiffViewToolbar::sig_layer_clicked},
        {tr("重新对比"), &WfDiffViewToolbar::sig_recalculate_clicked},
        {tr("标记图纸"), &WfDiffViewToolbar::sig_save_diff_label_clicked},
        {tr("选项设置"), &WfDiffViewToolbar::sig_options_clicked},
    };
    for (const auto& [text, signal] : signalsByText) {
        auto* button = new QPushButton(text);
        // Enter in the list of results must not press it.
        button->setAutoDefault(false);
        button->setFocusPolicy(Qt::TabFocus);
        row->addWidget(button);
        connect(button, &QPushButton::clicked, this, signal);
    }
    return buttons;
}

void WfDiffViewToolbar::setViewMode(int mode) {
    m_viewMode->setCurrentIndex(m_viewMode->findData(mode));
}

QSize WfDiffViewToolbar::minimumSizeHint() const {
    const int controls = m_modes->sizeHint().width() + m_grid->horizontalSpacing() + m_buttons->sizeHint().width();
    return {std::max(controls, m_colors->sizeHint().width()), QFrame::minimumSizeHint().height()};
}

void WfDiffViewToolbar::resizeEvent(QResizeEvent*) {
    int width = 2 * m_grid->horizontalSpacing();
    for (const QWidget* part : {m_modes, m_colors, m_buttons})
        width += part->sizeHint().width();
    const bool isNarrow = width > this->width(), wasNarrow = m_grid->itemAtPosition(1, 0);
    if (isNarrow == wasNarrow)
        return;
    m_grid->removeWidget(m_colors);
    if (isNarrow)
        m_grid->addWidget(m_colors, 1, 0, 1, 4, Qt::AlignLeft);
    else
        m_grid->addWidget(m_colors, 0, 1);
}
