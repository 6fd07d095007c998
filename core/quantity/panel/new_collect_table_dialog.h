#pragma once

#include "core/quantity/model/model.h"
#include "core/widgets/dialog.h"

#include <QPointer>

class QLineEdit;
class WfQuantityColumnListWidget;

/// Asks for the name and the group fields of a new summary table. It closes when the document dies.
class WfAddQuantityCollectTableDialog : public WfDialog {
    Q_OBJECT

public:
    WfAddQuantityCollectTableDialog(WfQuantityModel& document, QWidget* parent = callingWindow());

    QString name() const;
    QStringList groupFields() const;

    void accept() override;

private:
    QPointer<WfQuantityModel> m_document;
    QLineEdit* m_name;
    WfQuantityColumnListWidget* m_columns;
};
