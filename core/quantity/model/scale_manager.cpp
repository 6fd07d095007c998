#include "core/quantity/model/scale_manager.h"

#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/text_helpers.h"

#include <QRegularExpression>

namespace {

/// "100", "1:100", or one of these with the number that freeName() puts behind it.
bool isNameOfFactor(QString name, double factor) {
    constexpr double kInch = 25.4;
    name.remove(QRegularExpression(R"( \(\d+\)$)"));
    const std::optional<double> ratio = typedRatio(name);
    return name == QString::number(factor) ||
           (ratio && (isSameScale(*ratio, factor) || isSameScale(*ratio * kInch, factor)));
}

} // namespace

bool isSameScale(double a, double b) {
    constexpr double kTolerance = 1e-3;
    return std::abs(a - b) <= kTolerance * b;
}

std::optional<double> typedRatio(QString text) {
    const QStringList sides = text.replace(u'：', u':').split(':');
    const double drawn = typedNumber(sides.first()).value_or(0), real = typedNumber(sides.last()).value_or(0);
    return sides.size() == 2 && drawn > 0 ? std::optional(real / drawn) : std::nullopt;
}

bool WfQuantityScaleManager::isValidFactor(double factor) {
    return std::isfinite(factor) && factor >= 1e-5;
}

QString WfQuantityScaleManager::nextName() const {
    for (int number = 1;; ++number)
        if (const QString name = WfTableTr::tr("比例") + QString::number(number); !scaleIdByName(name))
            return name;
}

int WfQuantityScaleManager::addScale(const QString& name, WfLayoutHandle layout, double factor) {
    if (!isValidFactor(factor))
        return 0;
    const int id = m_nextId++;
    m_scales.insert(id, {name.isEmpty() ? nextName() : name, layout, factor});
    // Nothing is measured with it yet.
    m_table.model()->markYieldingChange();
    emit sigScaleAdded(id);
    return id;
}

bool WfQuantityScaleManager::removeScale(int id) {
    const auto& items = m_table.items();
    if (!m_scales.contains(id) ||
        std::any_of(items.begin(), items.end(), [&](auto* item) { return item->scaleId() == id; }))
        return false;
    m_scales.remove(id);
    for (const WfLayoutHandle layout : m_current.keys(id))
        setCurrentScale(layout, scalesOfLayout(layout).value(0));
    m_table.model()->markChanged();
    emit sigScaleRemoved(id);
    return true;
}

QList<int> WfQuantityScaleManager::scalesOfLayout(WfLayoutHandle layout) const {
    QList<int> ids;
    for (auto scale = m_scales.begin(); scale != m_scales.end(); ++scale)
        if (scale->layout == layout)
            ids << scale.key();
    return ids;
}

int WfQuantityScaleManager::scaleIdByName(const QString& name) const {
    const auto found =
        std::find_if(m_scales.begin(), m_scales.end(), [&](const Scale& scale) { return scale.name == name; });
    return found == m_scales.end() ? 0 : found.key();
}

int WfQuantityScaleManager::scaleIdByFactor(WfLayoutHandle layout, double factor) const {
    const auto found = std::find_if(m_scales.begin(), m_scales.end(), [&](const Scale& scale) {
        return scale.layout == layout && isSameScale(scale.factor, factor);
    });
    return found == m_scales.end() ? 0 : found.key();
}

QString WfQuantityScaleManager::freeName(const QString& wanted) const {
    QString name = wanted;
    for (int number = 2; scaleIdByName(name); ++number)
        name = QString("%1 (%2)").arg(wanted).arg(number);
    return name;
}

double WfQuantityScaleManager::scaleFactor(int id) const {
    const auto found = m_scales.find(id);
    return found == m_scales.end() ? 1 : found->factor;
}

bool WfQuantityScaleManager::setScaleFactor(int id, double factor) {
    if (!m_scales.contains(id) || !isValidFactor(factor))
        return false;
    Scale& scale = m_scales[id];
    if (const double before = std::exchange(scale.factor, factor); before != factor) {
        if (isNameOfFactor(scale.name, before)) {
            scale.name.clear(); // Its own old name isn't taken.
            scale.name = freeName(QString::number(factor));
        }
        scale.drawingUnit = 0;
        m_table.model()->markChanged();
        emit sigScaleChanged(id);
    }
    return true;
}

void WfQuantityScaleManager::setDrawingUnit(int id, double millimetres) {
    if (m_scales.contains(id) && std::exchange(m_scales[id].drawingUnit, millimetres) != millimetres)
        m_table.model()->markChanged();
}

void WfQuantityScaleManager::setCurrentScale(WfLayoutHandle layout, int id) {
    if (!hasScale(id) || id == currentScaleId(layout))
        return;
    const double before = currentScaleFactor(layout);
    if (id == 0)
        m_current.remove(layout);
    else
        m_current[layout] = id;
    // Each tool begins with a scale of 1 where there is none, and may then measure nothing.
    if (currentScaleFactor(layout) == before)
        m_table.model()->markYieldingChange();
    else
        m_table.model()->markChanged();
}

void WfQuantityScaleManager::markScaleSetForLayout(WfLayoutHandle layout) {
    // No data of its own: whoever asks once more loses less than whoever replaces the measurements of another process.
    if (m_asked.insert(layout).second)
        m_table.model()->markYieldingChange();
}

void WfQuantityScaleManager::renewScale(WfLayoutHandle layout, double factor) {
    m_asked.erase(layout);
    for (Scale& scale : m_scales)
        scale.drawingUnit = 0;
    if (scalesOfLayout(layout).isEmpty())
        return;
    removeScale(currentScaleId(layout));
    setCurrentScale(layout, addScale({}, layout, factor));
}

double WfQuantityScaleManager::toldDrawingUnit() const {
    for (auto scale = m_scales.end(); scale != m_scales.begin();) {
        if ((--scale)->drawingUnit > 0)
            return scale->drawingUnit;
    }
    return 0;
}

void WfQuantityScaleManager::clear() {
    m_current.clear();
    m_asked.clear();
    for (const int id : m_scales.keys())
        removeScale(id);
}
