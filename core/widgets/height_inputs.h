#pragma once

#include "core/widgets/calculate_line_edit.h"

// Inputs for heights in drawing units, of which one may be a micrometre or a mile. They take any height above 0, show
// three digits, and step by about a tenth.

class WfHeightSpinBox : public WfDoubleSpinBox {
    Q_OBJECT

public:
    explicit WfHeightSpinBox(QWidget* parent = nullptr);

    void stepBy(int steps) override;

protected:
    QString textFromValue(double height) const override;
    double valueFromText(const QString& text) const override;
};

class WfHeightEdit : public WfCalculateLineEdit {
    Q_OBJECT

public:
    using WfCalculateLineEdit::WfCalculateLineEdit;

private:
    QString numberForm(double height) const override;
    QVariant accepted(double height) const override;
    double stepped(double height, int steps) const override;
};
