/*
 * Keeps a form of property fields in step with a table: signals of the table, its options, scales
 * and columns come in, and either the rows are built anew or only their values are loaded again.
 * rebuild() decides what is shown, the selected items or the running tool's defaults, and
 * currentSources() hands the same choice to the fields for loading and storing. Changes from
 * outside mostly pass through one single-shot timer, while a new selection rebuilds at once.
 * m_busy is set during both loading and storing, so that the signals these cause are not taken for
 * edits by the user.
 */
#include "core/properties/dock/property_panel_widget.h"

#include "core/properties/dock/property_field.h"
#include "core/properties/dock/property_group_panel.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/detail_table.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"
#include "core/services/options.h"
#include "core/widgets/message_boxes.h"

#include <QScopedValueRollback>
#include <QVBoxLayout>

namespace {

constexpr int kRefreshDelayMs = 200;
constexpr char kRunningToolKey[] = "CurrentMeasuerCmd";

} // namespace

WfPropertyPanelWidget::WfPropertyPanelWidget(WfQuantityDetailTable* table, QWidget* parent)
    : QScrollArea(parent), m_table(table) {
    setWindowTitle(tr("属性"));
    setFrameShape(QFrame::NoFrame);
    setWidgetResizable(true);
    m_refreshTimer.setSingleShot(true);
    m_refreshTimer.setInterval(kRefreshDelayMs);
    // A wanted rebuild includes a reload, so one timeout does one or the other.
    connect(&m_refreshTimer, &QTimer::timeout, this, [this] { m_rebuildWanted ? rebuild() : reloadValues(); });
    if (table)
        follow(*table);
    // Even without a table this sets an empty form, so widget() is not null when display() asks it
    // for the focus.
    rebuild();
}

WfPropertyPanelWidget::~WfPropertyPanelWidget() {
    // An editor that dies with the focus signals an edit, and the members are gone by then.
    for (WfPropertyField* field : qAsConst(m_fields))
        field->disconnect(this);
}

void WfPropertyPanelWidget::follow(WfQuantityDetailTable& table) {
    using Table = WfQuantityDetailTable;
    connect(&table, &Table::sigSelectedItemsChanged, this, [this] { display(m_table->selectedItems()); });
    connect(&table, &Table::sigDetailItemChanged, this, [this](const WfQuantityDetailItem* item) {
        if (m_livingItems.contains(item))
            queueRefresh();
    });
    // The pointer leaves m_livingItems at once, while m_items keeps it until the delayed rebuild;
    // in between, currentSources() skips it.
    connect(&table, &Table::sigDetailItemRemoved, this, [this](const WfQuantityDetailItem* item) {
        if (m_livingItems.remove(item))
            queueRebuild();
    });
    connect(&table, &Table::sigReload, this, [this](bool begin) {
        if (!begin)
            rebuild();
    });
    // Qt clears every QPointer before it emits destroyed(), so rebuild() finds m_table null, drops
    // all items and leaves an empty form.
    connect(&table, &QObject::destroyed, this, &WfPropertyPanelWidget::rebuild);
    connect(table.options(), &WfOptions::sigOptionChanged, this, &WfPropertyPanelWidget::onOptionChanged);

    using Scales = WfQuantityScaleManager;
    // Scales change what a row shows, not which rows there are, so a reload is enough; columns are
    // rows themselves and need a rebuild.
    for (const auto signal : {&Scales::sigScaleAdded, &Scales::sigScaleRemoved, &Scales::sigScaleChanged})
        connect(table.scaleManager(), signal, this, &WfPropertyPanelWidget::queueRefresh);

    using Columns = WfQuantityColumnManager;
    const Columns* columns = table.columnManager();
    for (const auto signal : {&Columns::sigColumnAdded, &Columns::sigColumnRemoved, &Columns::sigColumnChanged})
        connect(columns, signal, this, &WfPropertyPanelWidget::queueRebuild);
    connect(columns, &Columns::sigColumnIndexChanged, this, &WfPropertyPanelWidget::queueRebuild);
}

void WfPropertyPanelWidget::onOptionChanged(const QString& key, const QVariant& value) {
    if (key != kRunningToolKey)
        return queueRefresh();
    // When the tool ends, the selection comes back. When one starts, selected items give way only
    // if the tool has defaults to show; with no items shown, display({}) runs in any case, to
    // replace the rows of the tool before.
    const int code = value.toInt();
    if (code == WfItemType::none)
        display(m_table->selectedItems());
    else if (m_items.isEmpty() || !buildToolOptionRows(*m_table, code).isEmpty())
        display({});
}

// The focus must be cleared before m_items changes: an edit that ends there goes through
// storeField(), which asks currentSources() and so still reaches the old items.
void WfPropertyPanelWidget::display(const QList<WfQuantityDetailItem*>& items) {
    // What has been typed so far belongs to what was shown so far.
    if (QWidget* typing = widget()->focusWidget())
        typing->clearFocus();
    m_items = items;
    m_livingItems = {items.begin(), items.end()};
    rebuild();
}

// The table stands for the tool's defaults. rebuild() sets a tool code only when no item is left,
// so defaults and items do not mix. The result is empty without a table, and callers must check
// for that.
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

// A running timer is not restarted, so a steady stream of changes still gets a refresh about every
// 200 ms instead of putting it off for good.
void WfPropertyPanelWidget::queueRefresh() {
    if (!m_refreshTimer.isActive())
        m_refreshTimer.start();
}

void WfPropertyPanelWidget::queueRebuild() {
    // An edit of ours changes a column's default, but no row.
    m_rebuildWanted |= !m_busy;
    queueRefresh();
}

// Safe to call directly while a refresh is queued: the flag is cleared first, so the later timeout
// only reloads values.
void WfPropertyPanelWidget::rebuild() {
    m_rebuildWanted = false;
    // Compares pointers without following them, since a removed item may no longer exist.
    const auto isGone = [this](const WfQuantityDetailItem* item) { return !m_table || !m_livingItems.contains(item); };
    m_items.erase(std::remove_if(m_items.begin(), m_items.end(), isGone), m_items.end());
    const bool showsDefaults = m_table && m_items.isEmpty();
    m_toolCode = showsDefaults ? m_table->options()->value(kRunningToolKey).toInt() : WfItemType::none;
    if (m_toolCode != WfItemType::none)
        followZoom();

    clearRows();
    if (!m_items.isEmpty())
        setRows(buildDetailItemRows(m_items));
    else
        setRows(m_table ? buildToolOptionRows(*m_table, m_toolCode) : WfPropertyRows());
    reloadValues();
}

/// Automatic heights do so, and each change of the view paints it.
void WfPropertyPanelWidget::followZoom() {
    const WfQuantityMarkManager* marks = marksOf(m_table->model());
    // Runs at each rebuild for a tool; installing the same filter object again moves it and does
    // not make it run twice.
    if (marks && marks->view())
        marks->view()->renderWidget()->installEventFilter(this);
}

bool WfPropertyPanelWidget::eventFilter(QObject* watched, QEvent* event) {
    WfQuantityMarkManager* marks = event->type() == QEvent::Paint && m_table && m_toolCode != WfItemType::none
                                       ? marksOf(m_table->model())
                                       : nullptr;
    // Outside a paint with a tool active, the old height stands in for the new one, so the
    // comparison below finds no change. With 2.5 stored, a paint at 2.5 does nothing, and one at
    // 5.0 stores 5.0 and queues a refresh.
    const double height = marks ? marks->heightOfNewMarks("_theight_") : m_heightOfNewMarks;
    if (std::exchange(m_heightOfNewMarks, height) != height)
        queueRefresh();
    return QScrollArea::eventFilter(watched, event);
}

// Disconnects before the form goes, so an editor that loses the focus on the way out can't store
// into the new sources.
void WfPropertyPanelWidget::clearRows() {
    for (WfPropertyField* field : std::exchange(m_fields, {}))
        field->disconnect(this);
    // Later: one of its editors may be in the middle of an event, or have a dialog open.
    if (QWidget* form = takeWidget()) {
        // takeWidget() leaves the form without a parent; with this one it is still deleted if the
        // panel dies before the deferred deletion.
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
        // A key without a field is skipped before its group is made, so no group stays empty on
        // its account.
        WfPropertyField* field = createPropertyField(*m_table, row.key);
        if (!field)
            continue;
        // Only the last group is compared, so rows of one group must follow each other or its
        // title appears twice.
        if (groups.isEmpty() || groups.last()->title() != row.group) {
            groups << new WfPropertyGroupPanel(row.group, form);
            layout->addWidget(groups.last());
        }
        groups.last()->addRow(row.label, field->editor());
        labelWidth = std::max(labelWidth, groups.last()->labelWidth());
        connect(field, &WfPropertyField::sigEdited, this, [this, field] { storeField(*field); });
        connect(field, &WfPropertyField::sigEntryRefused, this, &WfPropertyPanelWidget::explainRefusal);
        connect(field, &WfPropertyField::sigReloadWanted, this, [this, field] { reloadField(*field); });
        m_fields << field;
    }
    // With widest labels of 40 and 72 in two groups, both get 72 and their editors start at the
    // same x.
    for (WfPropertyGroupPanel* group : qAsConst(groups))
        group->setLabelWidth(labelWidth);
    layout->addStretch(1);
    setWidget(form);
}

// An open list puts the refresh off and tries again after the delay. A text being typed is just
// left out, and keeps its content until a later reload.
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
    // Some fields signal an edit while loading; storeField() ignores it because of this flag,
    // which returns to its former value on leaving.
    const QScopedValueRollback busy(m_busy, true);
    field.load(sources);
}

// Sources that are not empty also prove that m_table is alive, which the change scope below needs.
void WfPropertyPanelWidget::storeField(WfPropertyField& field) {
    const WfPropertySources sources = currentSources();
    if (m_busy || sources.empty())
        return;
    const QScopedValueRollback busy(m_busy, true);
    // Declared after the flag and so destroyed before it: whatever the scope sets off at its end
    // still runs with m_busy true.
    const WfQuantityChangeScope changes(*m_table);
    if (field.store(sources))
        return;
    // Puts the value of the sources back in place of the refused formula.
    field.load(sources);
    explainRefusal();
}

/// Not from inside the editor's focus event, which the box would set off again.
void WfPropertyPanelWidget::explainRefusal() {
    QTimer::singleShot(0, this, [] { showInformationMessage(badCellInputText()); });
}
