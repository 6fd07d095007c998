#pragma once

#include "core/widgets/dialog.h"

#include <QPointer>

class WfDrawToolbarData;
class WfQuantityColumnListWidget;
class WfQuantityColumnManager;
class WfQuantityModel;

/// Chooses the fields of the classification panel. It closes when the document dies.
class WfDrawToolbarSettingDialog : public WfDialog {
    Q_OBJECT

public:
    WfDrawToolbarSettingDialog(const WfDrawToolbarData& data, QWidget* parent = callingWindow());

    QStringList classifyFields() const;
    QStringList showFields() const;

    void accept() override;

private:
    void offerShownFields(const QStringList& checked);

    QPointer<WfQuantityModel> m_document;
    WfQuantityColumnListWidget *m_classification, *m_summary;
};
