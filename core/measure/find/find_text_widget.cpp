#include "core/measure/find/find_text_widget.h"

#include "core/measure/find/find_range.h"
#include "core/services/analytics.h"
#include "core/services/iq_console.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "core/widgets/label_button.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>
#include <QVBoxLayout>

void WfFoundTextModel::setTexts(std::vector<WfFoundText> texts) {
    beginResetModel();
    m_texts = std::move(texts);
    endResetModel();
}

int WfFoundTextModel::rowCount(const QModelIndex& parent) const {
    return parent.isValid() ? 0 : int(m_texts.size());
}

QVariant WfFoundTextModel::data(const QModelIndex& index, int role) const {
    if (!index.isValid() || (role != Qt::DisplayRole && role != Qt::ToolTipRole))
        return {};
    const QString& text = m_texts[size_t(index.row())].text;
    return role == Qt::DisplayRole ? inOneLine(text) : text.toHtmlEscaped().replace('\n', "<br>");
}

WfFindTextWidget::WfFindTextWidget(IqView& view)
    : WfHitPanel(view, tr("查找文字")), m_query(new QLineEdit), m_fuzzy(new QCheckBox(tr("模糊匹配"))),
      m_count(new QLabel) {
    auto* findButton = new QPushButton(tr("查找"));
    auto* row = new QHBoxLayout;
    row->addWidget(m_query, 1);
    row->addWidget(findButton);
    column().addLayout(row);
    m_fuzzy->setChecked(true);
    column().addWidget(m_fuzzy);
    if (view.viewMode() == IqView::kTabView)
        addRangeChoice();
    m_list = createList(m_model);
    column().addWidget(m_count);

    m_query->setPlaceholderText(tr("请输入要查找的文字"));
    connect(m_query, &QLineEdit::returnPressed, this, &WfFindTextWidget::search);
    connect(findButton, &QPushButton::clicked, this, &WfFindTextWidget::search);
}

void WfFindTextWidget::addRangeChoice() {
    auto* whole = new QRadioButton(tr("整张图纸"));
    whole->setChecked(true);
    m_isLocal = new QRadioButton(tr("局部区域"));
    auto* pickButton = new QPushButton(tr("选择范围"));
    setAccentTextColor(pickButton);
    auto* row = new QHBoxLayout;
    row->addWidget(whole);
    row->addWidget(m_isLocal);
    row->addStretch();
    row->addWidget(pickButton);
    column().addLayout(row);
    connect(pickButton, &QPushButton::clicked, this, &WfFindTextWidget::pickRange);
    connect(m_isLocal, &QRadioButton::clicked, this, [this] {
        if (!hasRange())
            pickRange();
    });
}

bool WfFindTextWidget::hasRange() const {
    return view() && m_area.box.isValidExtents() && m_areaLayout == view()->activeLayoutBlockId();
}

void WfFindTextWidget::showFor(IqView& view) {
    auto* panel = view.renderWidget()->findChild<WfFindTextWidget*>(QString(), Qt::FindDirectChildrenOnly);
    if (!panel || panel->isHidden())
        panel = new WfFindTextWidget(view);
    panel->show();
    panel->raise();
    panel->m_query->setFocus();
    panel->m_query->selectAll();
}

void WfFindTextWidget::drawingChanged() {
    leaveDrawing();
    m_searched = {};
    m_model.setTexts({});
    m_count->clear();
}

/// Lists what is seen now. The one that is framed stays so.
void WfFindTextWidget::layersSwitched() {
    if (m_searched.text.isEmpty())
        return;
    const int row = m_list->currentIndex().row();
    const std::vector<WfEntityPath> framed = row < 0 ? std::vector<WfEntityPath>() : hitAt(row).paths;
    const int viewIndex = row < 0 ? 0 : hitAt(row).viewIndex;
    listTexts();
    const std::vector<WfFoundText>& texts = m_model.texts();
    const auto same = std::find_if(texts.begin(), texts.end(), [&](const WfFoundText& text) {
        return text.paths == framed && text.viewIndex == viewIndex;
    });
    if (same == texts.end())
        return leaveDrawing();
    const QSignalBlocker withoutShowingItAgain(m_list->selectionModel());
    m_list->setCurrentIndex(m_model.index(int(same - texts.begin())));
}

/// The range is picked by a command of its own, which may have to wait until another one has ended.
void WfFindTextWidget::pickRange() {
    m_isLocal->setChecked(true);
    WfFindRange& range = WfFindRange::instance();
    range.purpose = WfFindRange::FindText;
    range.whenSelected = [this, panel = QPointer<WfFindTextWidget>(this)] {
        if (!panel || !view())
            return;
        const WfFindRange& picked = WfFindRange::instance();
        m_area = WfSearchArea::between(*view(), picked.firstCorner, picked.secondCorner);
        m_areaLayout = view()->activeLayoutBlockId();
        search();
    };
    getIqConsole()->executeOrDefer(database(), "select_range");
}

void WfFindTextWidget::search() {
    if (!view())
        return;
    const bool isLocal = m_isLocal && m_isLocal->isChecked();
    if (isLocal && !hasRange())
        return pickRange();
    leaveDrawing();
    m_searched = {m_query->text(), m_fuzzy->isChecked()};
    m_searchedArea = isLocal ? m_area : WfSearchArea();
    listTexts();
}

void WfFindTextWidget::listTexts() {
    m_model.setTexts(findTexts(*view(), m_searched, m_searchedArea));
    m_count->setText(tr("共 %1 处").arg(m_model.rowCount()));
}

void WfFindTextCommand::run(OdDbCommandContext& context) {
    IqView* view = viewOf(context.database());
    if (!view)
        return;
    trackUsage("Drawing", "FindText");
    WfFindTextWidget::showFor(*view);
}
