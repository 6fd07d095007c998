#pragma once

#include "core/quantity/model/item_types.h"

#include <QMap>

#include <optional>
#include <set>

class WfQuantityDetailTable;

/// How much larger than drawn, as title blocks write it: "1:100". Nothing for another text.
std::optional<double> typedRatio(QString text);

/// To a thousandth: a survey foot is a foot.
bool isSameScale(double a, double b);

/// The drawing scales of a document: real distance over drawn distance. Id 0 is no scale, with factor 1.
class WfQuantityScaleManager : public QObject {
    Q_OBJECT

public:
    explicit WfQuantityScaleManager(WfQuantityDetailTable& table) : m_table(table) {}

    /// What is measured with them.
    const WfQuantityDetailTable& table() const { return m_table; }

    /// What a scale is called that the user gives no name.
    QString nextName() const;
    /// 0 for a factor that isn't valid.
    int addScale(const QString& name, WfLayoutHandle layout, double factor);
    /// Refused while an item uses it.
    bool removeScale(int id);
    static bool isValidFactor(double factor);

    int scaleCount() const { return m_scales.size(); }
    QList<int> scalesOfLayout(WfLayoutHandle layout) const;
    bool hasScale(int id) const { return id == 0 || m_scales.contains(id); }
    QString scaleName(int id) const { return m_scales.value(id).name; }
    int scaleIdByName(const QString& name) const;
    /// To a thousandth; 0 when the layout has none.
    int scaleIdByFactor(WfLayoutHandle layout, double factor) const;
    /// The wanted one, with a number behind it where a scale has that already.
    QString freeName(const QString& wanted) const;
    WfLayoutHandle scaleLayout(int id) const { return m_scales.value(id).layout; }
    double scaleFactor(int id) const;
    bool setScaleFactor(int id, double factor);
    /// Of a scale that was set for a viewport, or told by another one: the millimetres of a unit of the drawing. Else
    /// 0.
    double drawingUnit(int id) const { return m_scales.value(id).drawingUnit; }
    void setDrawingUnit(int id, double millimetres);
    /// Each layout begins with a scale of 1 that nobody has set.
    bool isChosen(int id) const { return scaleFactor(id) != 1 || drawingUnit(id) > 0; }
    /// That of the newest scale that has one.
    double toldDrawingUnit() const;

    int currentScaleId(WfLayoutHandle layout) const { return m_current.value(layout); }
    double currentScaleFactor(WfLayoutHandle layout) const { return scaleFactor(currentScaleId(layout)); }
    void setCurrentScale(WfLayoutHandle layout, int id);
    /// The user has set this layout's scale, or wants none.
    bool isScaleSetForLayout(WfLayoutHandle layout) const { return m_asked.count(layout); }
    void markScaleSetForLayout(WfLayoutHandle layout);
    /// Where the old scale may no longer hold: items keep it, but new ones get another, for which the user is asked
    /// again.
    void renewScale(WfLayoutHandle layout, double factor);

    void clear();

signals:
    void sigScaleAdded(int scaleID);
    void sigScaleRemoved(int scaleID);
    void sigScaleChanged(int scaleID);

private:
    friend class WfQuantityFile;
    struct Scale {
        QString name;
        WfLayoutHandle layout = 0;
        double factor = 1, drawingUnit = 0;
    };

    WfQuantityDetailTable& m_table;
    QMap<int, Scale> m_scales;
    QMap<WfLayoutHandle, int> m_current;
    std::set<WfLayoutHandle> m_asked;
    int m_nextId = 1;
};
