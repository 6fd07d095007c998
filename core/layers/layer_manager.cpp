/*
 * Shows a drawing's layers and its tree of filters as property XML in two models, and carries
 * edits of the cells back into the layer records. kColumns drives both directions: its `text`
 * functions fill the rows, its `apply` functions write them. The models call back with a path,
 * which is resolved to a layer and a column, or to a filter. An edit runs inside an undo block,
 * notes the layers it touched and broadcasts layerChanged; refresh then reads only the noted rows
 * again. Choosing a filter fills both models anew.
 */
#include "core/layers/layer_manager.h"

#include "core/layers/layer_operations.h"
#include "core/properties/dialogs/property_texts.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_application.h"
#include "core/services/kit_texts.h"
#include "core/services/prop_services.h"
#include "core/services/refresh_events.h"
#include "core/widgets/message_boxes.h"
#include "core/widgets/theme_icon.h"
#include "kit/db/accessors/objects.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/records/all.h"

#include <QTimer>

namespace {

using Layer = OdDbLayerTableRecord;

constexpr char kRootStart[] = "<Properties>\n", kRootEnd[] = "</Properties>\n";

/// A column of the table.
struct Column {
    // Also the last part of a cell's path, through which findColumn gets back to the column. It
    // has to be unique and to agree with kFixedForMarks and the comparisons in valuesOf.
    const char* name;
    const char* type;
    // What the cell shows now. valuesOf also offers it as the only choice when a list comes out
    // empty.
    QString (*text)(const Layer& layer);
    /// Changes the layer, or answers false and leaves it as it is.
    bool (*apply)(Layer& layer, const QString& value);
    /// For a switch, the pictures of true and false.
    const char* on = nullptr;
    const char* off = nullptr;
    // Set where the heading differs from `name`, which can't change without changing the paths.
    const char* visibleName = nullptr;
};

/// Measured items keep the names of their layers, and whether marks show is no matter of freezing.
constexpr const char* kFixedForMarks[] = {"Status", "Name", "FreezeInAllVP"};

bool isCurrent(const Layer& layer) {
    return layer.objectId() == layer.database()->header().vars.clayer;
}

// The value is ignored: a click can make a layer current but not take that away, since the header
// names just one current layer. The former one loses its mark when another is chosen.
bool makeCurrent(Layer& layer, const QString&) {
    if (isCurrent(layer))
        return false;
    layer.database()->setSysVar("CLAYER", {OdResBuf::kRtString, layer.getName()});
    return true;
}

// False for an unchanged name ends applyLayerValue before it broadcasts and repaints.
bool rename(Layer& layer, const QString& name) {
    if (name.isEmpty() || name == layer.getName())
        return false;
    layer.setName(name);
    return true;
}

/// A layer has a colour of its own: nothing that it could inherit one from.
bool setColor(Layer& layer, const QString& text) {
    const std::optional<OdCmEntityColor> color = colorFromText(text);
    if (!color || !(color->isByACI() || color->isByColor()) || *color == layer.color().entityColor())
        return false;
    layer.setColor(*color);
    return true;
}

bool setLinetype(Layer& layer, const QString& name) {
    // A name for which the drawing has no linetype gives a null id and leaves the layer alone.
    const OdDbObjectId linetype = findLinetype(layer.database(), name);
    if (linetype.isNull() || linetype == layer.linetypeObjectId())
        return false;
    layer.setLinetypeObjectId(linetype);
    return true;
}

bool setLineweight(Layer& layer, const QString& text) {
    const std::optional<OdLineWeight> weight = lineweightFromText(text);
    if (!weight || *weight == layer.lineWeight())
        return false;
    layer.setLineWeight(*weight);
    return true;
}

constexpr char kSwitch[] = "boolPictured", kText[] = "string", kCombo[] = "combo";

// The order here is the order of the cells in a row. Apart from Status, the switches ignore the
// value they get and flip the present state: a layer that is off passes isOff(), which is true, as
// the new `on`. In `return change, true` the change is made first and true is the answer;
// PlotStyle passes on the setter's own answer instead.
const Column kColumns[] = {
    {"Status", kSwitch, [](const Layer& l) { return propertyText(isCurrent(l)); }, makeCurrent,
     ":/images/drawing/layer_status_cur.png", ":/images/drawing/layer_status.png"},
    {"Name", kText, [](const Layer& l) -> QString { return l.getName(); }, rename},
    {"On", kSwitch, [](const Layer& l) { return propertyText(!l.isOff()); },
     [](Layer& l, const QString&) { return setLayerOn(l.objectId(), l.isOff()), true; }, "layer_on", "layer_off"},
    {"FreezeInAllVP", kSwitch, [](const Layer& l) { return propertyText(l.isFrozen()); },
     [](Layer& l, const QString&) { return setLayerFrozen(l.objectId(), !l.isFrozen()), true; },
     ":/images/drawing/layer_freeze.png", ":/images/drawing/layer_unfreeze.png", "Freeze"},
    {"Lock", kSwitch, [](const Layer& l) { return propertyText(l.isLocked()); },
     [](Layer& l, const QString&) { return l.setIsLocked(!l.isLocked()), true; }, ":/images/drawing/layer_lock.png",
     ":/images/drawing/layer_unlock.png"},
    {"Color", "odColor", [](const Layer& l) { return entityColorText(l.color()); }, setColor},
    {"Linetype", kCombo, [](const Layer& l) { return recordDisplayName(l.linetypeObjectId()); }, setLinetype},
    {"Lineweight", kCombo, [](const Layer& l) { return lineweightText(l.lineWeight()); }, setLineweight},
    {"PlotStyle", kCombo, [](const Layer& l) -> QString { return l.plotStyleName(); },
     [](Layer& l, const QString& name) { return l.setPlotStyleName(name); }, nullptr, nullptr, "Plot Style"},
    {"Plot", kSwitch, [](const Layer& l) { return propertyText(l.isPlottable()); },
     [](Layer& l, const QString&) { return l.setIsPlottable(!l.isPlottable()), true; },
     ":/images/drawing/layer_plot.png", ":/images/drawing/layer_unplot.png"},
    {"Description", kText, [](const Layer& l) -> QString { return l.description(); },
     [](Layer& l, const QString& text) { return l.setDescription(text), true; }},
};

const Column* findColumn(const QString& name) {
    const auto* found = std::find_if(std::begin(kColumns), std::end(kColumns),
                                     [&](const Column& column) { return name == column.name; });
    return found == std::end(kColumns) ? nullptr : found;
}

/// Null for a column without pictures.
QString picturesOf(const Column& column) {
    // A leading colon marks a Qt resource path, which stays as it is. Other names, such as
    // "layer_on", are looked up in the theme.
    const auto path = [](const char* picture) { return picture[0] == ':' ? QString(picture) : themeIconPath(picture); };
    // For Status this gives
    // ":true=:/images/drawing/layer_status_cur.png:false=:/images/drawing/layer_status.png".
    return column.on ? ":true=" + path(column.on) + ":false=" + path(column.off) : QString();
}

// The handle is written in hexadecimal, and layerOfPath has to read it with the same base: handle
// 42 gives "Layers/2a".
QString rowPath(OdDbObjectId layer) {
    return QStringLiteral("%1/%2").arg(odqLayerPropertyManager::kLayers).arg(quint64(layer.handle()), 0, 16);
}

void appendRow(QString& xml, OdDbObjectId id) {
    const auto layer = id.open<Layer>();
    const QString path = rowPath(id);
    for (const Column& column : kColumns)
        xml += propertyLine(
            path, column.name, column.type,
            {{"VisibleName", column.visibleName}, {"Value", column.text(*layer)}, {"Image", picturesOf(column)}});
}

// Writes a filter, then those nested in it, depth first. Each is named by its position among its
// siblings, so the second filter inside the root gets the path "Filters/0/1". findFilter walks the
// same positions back, whatever the filters are called. The current one is told by its address, so
// `current` must refer into the same tree as the root.
void appendFilter(QString& xml, const OdLyLayerFilter& filter, const OdLyLayerFilter& current, const QString& path,
                  int position) {
    const QString name = QString::number(position);
    xml += propertyLine(
        path, name, kText,
        {{"VisibleName", filter.name},
         {"Image", QString(":/images/drawing/") + (filter.isIdFilter ? "layer_filter_group.png" : "layer_filter.png")},
         {"IsCurrent", propertyText(&filter == &current)}});
    for (size_t nested = 0; nested < filter.nested.size(); ++nested)
        appendFilter(xml, filter.nested[nested], current, path + '/' + name, int(nested));
}

/// The positions of a filter and of those around it, from the root's "0" on.
const OdLyLayerFilter* findFilter(const OdLyLayerFilter& root, const QStringList& positions) {
    // An empty list has no first position and gives null, as does one that starts with anything
    // but "0".
    const OdLyLayerFilter* filter = positions.value(0) == "0" ? &root : nullptr;
    for (int depth = 1; filter && depth < positions.size(); ++depth) {
        // A position past the end gives null, which also ends the loop. {"0", "2", "1"} leads from
        // the root to its third nested filter and on to the second one inside that.
        const size_t position = positions[depth].toUInt();
        filter = position < filter->nested.size() ? &filter->nested[position] : nullptr;
    }
    return filter;
}

// Stays empty when the dictionary can't be opened; valuesOf then falls back on the layer's present
// style.
QStringList plotStyleNames(const OdDbDatabase& drawing) {
    QStringList names;
    if (const auto dictionary = drawing.getPlotStyleNameDictionaryId().open<OdDbDictionary>())
        for (const DictionaryData::Entry& entry : dictionary->entriesByName())
            names << entry.name;
    return names;
}

} // namespace

odqLayerPropertyManager::odqLayerPropertyManager(OdDbDatabase& drawing) : m_drawing(drawing), m_filterManager(drawing) {
    // The callbacks hold `this`, so the manager must stay where it is. They are set before the
    // models are filled below.
    m_filterModel.setApplyCallback([this](const QString& path, const QString&) { return applyFilter(path); });
    m_layerModel.setApplyCallback(
        [this](const QString& path, const QString& value) { return applyLayerValue(path, value); });
    m_layerModel.setRefreshCallback([this] { return refresh(); });
    m_layerModel.setValuesCallback(
        [this](const QString& path, QStringList& values, QStringList&) { return valuesOf(path, values); });
    if (!showFilters() || !showLayers())
        throw OdError(eInvalidInput);
}

// Writes the whole tree, since choosing a filter moves the mark of the current one from one line
// to another.
bool odqLayerPropertyManager::showFilters() {
    QString xml = kRootStart + propertyLine({}, kFilters, "tree");
    appendFilter(xml, m_filterManager.root(), m_filterManager.current(), kFilters, 0);
    return m_filterModel.applyPropertyValue(xml + kRootEnd, kFilters);
}

bool odqLayerPropertyManager::showLayers() {
    QString xml = kRootStart + propertyLine({}, kLayers, "grid");
    for (const OdDbObjectId layer : m_drawing.symbols(LayerData::kTable))
        if (m_filterManager.current().passes(layer))
            appendRow(xml, layer);
    return m_layerModel.applyPropertyValue(xml += kRootEnd, kLayers);
}

/// Reading one row again spares a click the time that thousands of rows take.
bool odqLayerPropertyManager::refresh() {
    bool isShown = true;
    // The exchange empties the member, so a refresh without a new edit has no rows to read and
    // answers true.
    for (const OdDbObjectId layer : std::exchange(m_changedLayers, {})) {
        // A layer that the filter no longer passes, perhaps because of this very edit, sends an
        // empty list of properties for its row.
        QString xml = kRootStart;
        if (m_filterManager.current().passes(layer))
            appendRow(xml, layer);
        // `&=` still evaluates the call after a failure, so the remaining rows are shown as well.
        isShown &= m_layerModel.applyPropertyValue(xml + kRootEnd, rowPath(layer));
    }
    return isShown;
}

bool odqLayerPropertyManager::applyFilter(const QString& path) {
    // Drops the leading "Filters": "Filters/0/2" leaves {"0", "2"}.
    const OdLyLayerFilter* filter = findFilter(m_filterManager.root(), path.split('/').mid(1));
    if (!filter || filter == &m_filterManager.current())
        return false;
    // Comes before both lists are shown, because the mark in the tree and the choice of rows
    // depend on it.
    m_filterManager.setCurrent(*filter);
    return showFilters() && showLayers();
}

OdDbObjectId odqLayerPropertyManager::layerOfPath(const QString& path) const {
    // From "Layers/2a/Color" this takes "2a", that is handle 42. Whether the id belongs to a layer
    // is left for the callers to check.
    return m_drawing.getOdDbObjectId(OdDbHandle(path.section('/', 1, 1).toULongLong(nullptr, 16)));
}

bool odqLayerPropertyManager::applyLayerValue(const QString& path, const QString& value) {
    const OdDbObjectId id = layerOfPath(path);
    const Column* column = findColumn(path.section('/', 2));
    // Makes sure that the id is a layer's before the record is opened and dereferenced below.
    if (!column || !id.data<LayerData>())
        return false;
    const auto isColumn = [column](const char* name) { return column->name == QLatin1String(name); };
    if (isMarkLayer(id) && std::any_of(std::begin(kFixedForMarks), std::end(kFixedForMarks), isColumn))
        return false;

    // Read before the edit, because making another layer current also changes the Status cell of
    // the former one.
    const OdDbObjectId currentBefore = m_drawing.header().vars.clayer;
    {
        // The braces end the undo step before the broadcast and the repainting, and on the early
        // returns too.
        const OdDbUndoBlock step(m_drawing);
        try {
            if (!column->apply(*id.open<Layer>(), value))
                return false;
        } catch (const OdError&) {
            // The console lies behind the dialog. Later, when the cell is closed.
            const QString reason = translatedKitText(currentExceptionText());
            // The model is the timer's context, so the message is dropped if the model is gone by
            // then. The text is fetched beforehand, while the exception is still being handled.
            QTimer::singleShot(0, &m_layerModel, [reason] { showFailureMessage(reason); });
            return false;
        }
    }
    // Noted for refresh(). If B becomes current in place of A, the list is {B, A}; for other edits
    // it is the edited layer alone.
    m_changedLayers = {id};
    if (m_drawing.header().vars.clayer != currentBefore)
        m_changedLayers.push_back(currentBefore);
    getIqApplication()->refresh(RefreshEvent::layerChanged);
    refreshDrawingDisplay(m_drawing);
    return true;
}

bool odqLayerPropertyManager::valuesOf(const QString& path, QStringList& values) const {
    const auto layer = layerOfPath(path).open<Layer>();
    const Column* column = findColumn(path.section('/', 2));
    if (!layer || !column)
        return false;
    // As a QString, so that the comparisons below look at the text and not at the addresses of
    // literals.
    const QString name = column->name;
    if (name == "Color")
        values = colorTexts(false);
    else if (name == "Linetype")
        values = linetypeNames(&m_drawing, false);
    else if (name == "Lineweight")
        values = lineweightTexts(false);
    else if (name == "PlotStyle")
        values = plotStyleNames(m_drawing);
    else
        return false;
    if (values.isEmpty())
        values << column->text(*layer);
    return true;
}
