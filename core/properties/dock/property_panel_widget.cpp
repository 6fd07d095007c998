#include "core/properties/dock/property_panel_widget.h"

#include "core/properties/dock/property_field.h"
#include "core/properties/dock/property_group_panel.h"
#include "core/quantity/model/detail_table.h"
#include "core/services/options.h"
#include "core/widgets/message_boxes.h"

#include <QScopedValueRollback>
#include <QVBoxLayout>

namespace {

constexpr int kRefreshDelayMs = 200;

} // namespace

WfPropertyPanelWidget::WfPropertyPanelWidget(WfQuantityDetailTable* table, QWidget* parent)
    : QScrollArea(parent), m_table(table) {
    setWindowTitle(tr("属性"));
    setFrameShape(QFrame::NoFrame);
    setWidgetResizable(true);
    m_refreshTimer.setSingleShot(true);
    m_refreshTimer.setInterval(kRefreshDelayMs);
    connect(&m_refreshTimer, &QTimer::timeout, this, [this] { m_rebuildWanted ? rebuild() : reloadValues(); });
    if (table)
        follow(*table);
    rebuild();
}

WfPropertyPanelWidget::~WfPropertyPanelWidget() {
    // An editor that dies with the focus signals an edit, and the members are gone by then.
    for (WfPropertyField* field : qAsConst(m_fields))
        field->disconnect(this);
}

void WfPropertyPanelWidget::follow(WfQuantityDetailTable& table) {
    using Table = WfQuantityDetailTable;
    connect(&table, &Table::sigSelectedItemsChanged, this,
            [this] { display(m_table->selectedItems(), WfItemType::none); });
    // Automatic heights follow the zoom, and the new mark shows the one of now.
    connect(&table, &Table::sigDetailItemAdded, this, &WfPropertyPanelWidget::queueRefresh);
    connect(&table, &Table::sigDetailItemChanged, this, [this](const WfQuantityDetailItem* item) {
        if (m_livingItems.contains(item))
            queueRefresh();
    });
    connect(&table, &Table::sigDetailItemRemoved, this, [this](const WfQuantityDetailItem* item) {
        if (m_livingItems.remove(item))
            queueRebuild();
    });
    connect(&table, &Table::sigReload, this, [this](bool begin) {
        if (!begin)
            rebuild();
    });
    connect(&table, &QObject::destroyed, this, &WfPropertyPanelWidget::rebuild);
    connect(table.options(), &WfOptions::sigOptionChanged, this, &WfPropertyPanelWidget::onOptionChanged);

    using Scales = WfQuantityScaleManager;
    for (const auto signal : {&Scales::sigScaleAdded, &Scales::sigScaleRemoved, &Scales::sigScaleChanged})
        connect(table.scaleManager(), signal, this, &WfPropertyPanelWidget::queueRefresh);

    using Columns = WfQuantityColumnManager;
    const Columns* columns = table.columnManager();
    for (const auto signal : {&Columns::sigColumnAdded, &Columns::sigColumnRemoved, &Columns::sigColumnChanged})
        connect(columns, signal, this, &WfPropertyPanelWidget::queueRebuild);
    connect(columns, &Columns::sigColumnIndexChanged, this, &WfPropertyPanelWidget::queueRebuild);
}

void WfPropertyPanelWidget::onOptionChanged(const QString& key, const QVariant& value) {
    if (key != "CurrentMeasuerCmd")
        return queueRefresh();
    const int code = value.toInt();
    if (code == WfItemType::none)
        display(m_table->selectedItems(), code);
    else if (!buildToolOptionRows(*m_table, code).isEmpty())
        display({}, code);
}

void WfPropertyPanelWidget::display(const QList<WfQuantityDetailItem*>& items, int toolCode) {
    // What has been typed so far belongs to what was shown so far.
    if (QWidget* typing = widget()->focusWidget())
        typing->clearFocus();
    m_items = items;
    m_livingItems = {items.begin(), items.end()};
    m_toolCode = toolCode;
    rebuild();
}

WfPropertySources WfPropertyPanelWidget::currentSources() const {
    WfPropertySources sources;
    if (!m_table)
        return sources;
    if (m_toolCode != WfItemType::none)
        sources.emplace_back(*m_table);
    for (WfQuantityDetailItem* item : m_items) {
        if (m_livingItems.contains(item))
            sources.emplace_back(*item);
    }
    return sources;
}

void WfPropertyPanelWidget::queueRefresh() {
    if (!m_refreshTimer.isActive())
        m_refreshTimer.start();
}

void WfPropertyPanelWidget::queueRebuild() {
    // An edit of ours changes a column's default, but no row.
    m_rebuildWanted |= !m_busy;
    queueRefresh();
}

void WfPropertyPanelWidget::rebuild() {
    m_rebuildWanted = false;
    const auto isGone = [this](const WfQuantityDetailItem* item) { return !m_table || !m_livingItems.contains(item); };
    m_items.erase(std::remove_if(m_items.begin(), m_items.end(), isGone), m_items.end());

    clearRows();
    if (!m_items.isEmpty())
        setRows(buildDetailItemRows(m_items));
    else
        setRows(m_table ? buildToolOptionRows(*m_table, m_toolCode) : WfPropertyRows());
    reloadValues();
}

void WfPropertyPanelWidget::clearRows() {
    for (WfPropertyField* field : std::exchange(m_fields, {}))
        field->disconnect(this);
    // Later: one of its editors may be in the middle of an event, or have a dialog open.
    if (QWidget* form = takeWidget()) {
        form->setParent(this);
        form->hide();
        form->deleteLater();
    }
}

void WfPropertyPanelWidget::setRows(const WfPropertyRows& rows) {
    auto* form = new QWidget(viewport());
    form->setObjectName("PropertyPanel");
    auto* layout = new QVBoxLayout(form);
    layout->setMargin(4);
    layout->setSpacing(4);

    QList<WfPropertyGroupPanel*> groups;
    int labelWidth = 0;
    for (const WfPropertyRow& row : rows) {
        WfPropertyField* field = createPropertyField(*m_table, row.key);
        if (!field)
            continue;
        if (groups.isEmpty() || groups.last()->title() != row.group) {
            groups << new WfPropertyGroupPanel(row.group, form);
            layout->addWidget(groups.last());
        }
        groups.last()->addRow(row.label, field->editor());
        labelWidth = std::max(labelWidth, groups.last()->labelWidth());
        connect(field, &WfPropertyField::sigEdited, this, [this, field] { storeField(*field); });
        connect(field, &WfPropertyField::sigReloadWanted, this, [this, field] { reloadField(*field); });
        m_fields << field;
    }
    for (WfPropertyGroupPanel* group : qAsConst(groups))
        group->setLabelWidth(labelWidth);
    layout->addStretch(1);
    setWidget(form);
}

void WfPropertyPanelWidget::reloadValues() {
    for (WfPropertyField* field : qAsConst(m_fields)) {
        if (field->isListOpen())
            queueRefresh();
        else if (!field->isTextEditing())
            reloadField(*field);
    }
}

void WfPropertyPanelWidget::reloadField(WfPropertyField& field) {
    const WfPropertySources sources = currentSources();
    if (sources.empty())
        return;
    const QScopedValueRollback busy(m_busy, true);
    field.load(sources);
}

void WfPropertyPanelWidget::storeField(WfPropertyField& field) {
    const WfPropertySources sources = currentSources();
    if (m_busy || sources.empty())
        return;
    const QScopedValueRollback busy(m_busy, true);
    const WfQuantityChangeScope changes(*m_table);
    if (field.store(sources))
        return;
    field.load(sources);
    // Not from inside the editor's focus event, which the box would set off again.
    QTimer::singleShot(0, this, [] { showInformationMessage(badCellInputText()); });
}
