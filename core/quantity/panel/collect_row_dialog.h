#pragma once

#include "core/quantity/model/collect_table.h"
#include "core/widgets/dialog.h"

#include <QPointer>

class QLineEdit;

/// Asks for the group values of a row in the shown layout that is made by hand. It closes when the table dies or gets
/// other group fields.
class WfAddQuantityCollectRowDialog : public WfDialog {
    Q_OBJECT

public:
    WfAddQuantityCollectRowDialog(WfQuantityCollectTable& table, QWidget* parent = callingWindow());

    /// To start with. A confirmation that leaves them as they are counts as a cancel.
    void setValues(const QVariantList& values);
    /// One for each group field; numbers as doubles.
    const QVariantList& values() const { return m_values; }

    void accept() override;

private:
    struct Line {
        QPointer<WfQuantityColumn> column;
        QLineEdit* edit;
        QString shownText;
    };

    QString readValues();

    QPointer<WfQuantityCollectTable> m_table;
    std::vector<Line> m_lines;
    QVariantList m_oldValues, m_values;
};
