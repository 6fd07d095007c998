#include "core/compare/toolbar.h"

#include "core/services/options.h"
#include "core/widgets/style_pickers.h"

#include <QComboBox>
#include <QHBoxLayout>
#include <QPushButton>

WfDiffViewToolbar::WfDiffViewToolbar(QWidget* parent) : QFrame(parent), m_viewMode(new QComboBox) {
    auto* row = new QHBoxLayout(this);
    row->setMargin(0);
    row->addWidget(new QLabel(tr("显示")));
    int mode = 0;
    for (const QString& text : {tr("全部"), tr("图纸1"), tr("图纸2"), tr("差异")})
        m_viewMode->addItem(text, mode++);
    row->addWidget(m_viewMode);
    connect(m_viewMode, qOverload<int>(&QComboBox::currentIndexChanged), this,
            [this] { emit sig_view_mode_changed(m_viewMode->currentData().toInt()); });

    const std::pair<const char*, QString> colors[] = {
        {"DiffColor_Delete", tr("删除")}, {"DiffColor_Modify1", tr("修改前")}, {"DiffColor_Modify2", tr("修改后")},
        {"DiffColor_New", tr("新增")},    {"DiffColor_Same", tr("相同")},      {"DiffColor_None", tr("未对比")},
    };
    for (const auto& [key, legend] : colors) {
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

    const std::pair<QString, void (WfDiffViewToolbar::*)()> buttons[] = {
        {tr("图层"), &WfDiffViewToolbar::sig_layer_clicked},
        {tr("重新对比"), &WfDiffViewToolbar::sig_recalculate_clicked},
        {tr("标记图纸"), &WfDiffViewToolbar::sig_save_diff_label_clicked},
        {tr("选项设置"), &WfDiffViewToolbar::sig_options_clicked},
    };
    for (const auto& [text, signal] : buttons) {
        auto* button = new QPushButton(text);
        // Enter in the list of results must not press it.
        button->setAutoDefault(false);
        row->addWidget(button);
        connect(button, &QPushButton::clicked, this, signal);
    }
    row->addStretch(1);
}

void WfDiffViewToolbar::setViewMode(int mode) {
    m_viewMode->setCurrentIndex(m_viewMode->findData(mode));
}
