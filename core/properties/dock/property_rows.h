#pragma once

#include <QList>
#include <QString>

class WfQuantityDetailItem;
class WfQuantityDetailTable;

/// A line of the property panel, before it has widgets.
struct WfPropertyRow {
    QString group;
    /// Empty for none.
    QString label;
    QString key;
};

using WfPropertyRows = QList<WfPropertyRow>;

/// The rows that all the items have, with the keys of the first one. There must be at least one item.
WfPropertyRows buildDetailItemRows(const QList<WfQuantityDetailItem*>& items);

/// The defaults of the tool that makes items of `type`; none for a tool that has no such rows.
WfPropertyRows buildToolOptionRows(const WfQuantityDetailTable& table, int type);
