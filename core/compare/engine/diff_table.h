#pragma once

#include "core/compare/engine/values.h"

/// What two entities hold, property by property, as the panel of detailed differences shows it. All texts are
/// translated, so the table is made and read on the GUI thread.
class WfEntityDiffProperties {
public:
    enum Column { Name, First, Second };

    struct Row {
        QString name;
        WfDiffValue first, second;
        bool isEqual = false;
        bool isGroupHeader = false;
    };

    /// Either set may be that of a missing entity.
    void compare(const WfEntityPropertySet& first, const WfEntityPropertySet& second);
    /// Lists the elements of a row of `table` one by one; only for a row that isList().
    void compareElements(const WfEntityDiffProperties& table, int row);

    int rowCount() const { return int(m_rows.size()); }
    const Row& row(int index) const { return m_rows[size_t(index)]; }
    bool isEqual(int row) const { return this->row(row).isEqual; }
    bool isGroupHeader(int row) const { return this->row(row).isGroupHeader; }
    /// Numbers, points or polygons, of which valueText() shows the first only.
    bool isList(int row) const;
    /// One side has no entity, or no value: then nothing is to be marked as different.
    bool isOneSideMissing() const { return m_oneSideMissing; }

    QString valueText(int row, Column column) const;
    /// The colour that a cell shows in place of a text; nothing for other cells.
    std::optional<OdCmEntityColor> color(int row, Column column) const;

private:
    void addHeader(const QString& name);
    void addRow(const QString& name, WfDiffValue first, WfDiffValue second, bool isEqual);
    void addNumber(const QString& name, std::optional<double> first, std::optional<double> second,
                   bool isDirection = false);
    void addProperty(const WfEntityPropertySet::Property& property, const WfDiffValue& first,
                     const WfDiffValue& second);
    void addNamedValues(const WfEntityPropertySet& first, const WfEntityPropertySet& second);

    std::vector<Row> m_rows;
    bool m_oneSideMissing = false;
};

/// "ByLayer", "(255,0,0)", ...; the same in every language.
QString colorText(OdCmEntityColor color);
