#pragma once

#include "core/quantity/model/column_manager.h"
#include "core/quantity/panel/list_values_widget.h"
#include "core/widgets/dialog.h"

#include <QPointer>

class QCheckBox;
class QFormLayout;
class QLineEdit;
class QSpinBox;
class QStackedWidget;
class QVBoxLayout;
class WfComboBox;
class WfExpressionWidget;
class WfQuantityDetailItem;

/// Makes a user's column in a set, or edits one. Nothing changes until all input is sound. It closes when the set or
/// the column dies.
class WfNewQuantityColumnDialog : public WfDialog {
    Q_OBJECT

public:
    /// A null `column` is a new one.
    WfNewQuantityColumnDialog(WfQuantityColumnManager& columns, WfQuantityColumn* column,
                              QWidget* parent = callingWindow());

    void accept() override;

private:
    QWidget* createExpressionPage();
    void orderTabs();
    void showRowsForType(int type);
    int chosenType() const;
    void showRow(const QString& label, QWidget* editor, bool isWanted);
    void loadColumn();

    void addCase();
    void removeCase(WfExpressionWidget* expression);
    void numberCases();

    QString nameFault(const QString& name) const;
    QString defaultFault() const;
    QString casesFault() const;
    QString sumFault() const;
    WfExpressions cases() const;
    void writeTo(WfQuantityColumn& column) const;
    QString create(const QString& name);
    QString apply(const QString& name);

    QVariant newValue(const WfQuantityDetailItem& item, const WfListNames& typedOver) const;
    void offerValues();

    QPointer<WfQuantityColumnManager> m_columns;
    QPointer<WfQuantityColumn> m_column;
    std::unique_ptr<WfQuantityColumn> m_former; ///< As the form first shows it.
    WfComboBox* m_type;
    QFormLayout* m_form;
    QLineEdit *m_name, *m_suffix, *m_textDefault, *m_numberDefault;
    QSpinBox* m_decimals;
    QCheckBox *m_sum, *m_zeroAsEmpty;
    QStackedWidget* m_pages;
    QWidget* m_expressionPage = nullptr;
    QVBoxLayout* m_caseLayout = nullptr;
    std::vector<WfExpressionWidget*> m_cases;
    WfListValuesWidget* m_listValues;
};
