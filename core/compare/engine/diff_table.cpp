#include "core/compare/engine/diff_table.h"

void WfEntityDiffProperties::compare(const WfEntityPropertySet& first, const WfEntityPropertySet& second) {
    m_rows.clear();
    m_oneSideMissing = first.isEmpty() || second.isEmpty();
}

void WfEntityDiffProperties::compareElements(const WfEntityDiffProperties&, int) {
    m_rows.clear();
}

bool WfEntityDiffProperties::isList(int row) const {
    return rowCount() > row && false;
}

QString WfEntityDiffProperties::valueText(int row, Column column) const {
    return column == Name ? this->row(row).name : QString();
}

std::optional<OdCmEntityColor> WfEntityDiffProperties::color(int row, Column column) const {
    const Row& cells = this->row(row);
    const auto* color = std::get_if<OdCmEntityColor>(column == First ? &cells.first : &cells.second);
    return color && column != Name ? std::optional(*color) : std::nullopt;
}
