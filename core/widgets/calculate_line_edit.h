#pragma once

#include "core/widgets/value_inputs.h"

#include <QFrame>
#include <QVariant>

/// An input for a number with a unit. Its value is invalid (empty), a number, or a formula that begins with "=" and
/// that the owner evaluates. What is none of these is dropped, and the value shows again.
class WfCalculateLineEdit : public QFrame {
    Q_OBJECT

public:
    /// An invalid bound is none. Formulas can be typed only with `noValidator`.
    explicit WfCalculateLineEdit(QWidget* parent = nullptr, const QVariant& minimum = {}, const QVariant& maximum = {},
                                 double step = 1, bool disabled = false, bool noValidator = false);

    /// Both take effect with the next value.
    void setDecimals(int decimals) { m_decimals = decimals; }
    void setSuffix(const QString& suffix) { m_suffix = suffix; }

    /// Shown while there is no value.
    void setPlaceholderText(const QString& text);

    /// Without a signal.
    void setCalculatedValue(const QVariant& value);
    QVariant calculatedValue() const { return m_value; }

    QSize minimumSizeHint() const override;

signals:
    /// A number is rounded to the decimals here, though a typed one is kept in full.
    void editingFinished(const QVariant& newVal);
    /// Not of one whose comma is explained already.
    void sigTextRefused();
    void sigFocusChanged(bool bFocusIn);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

    virtual QString numberForm(double number) const;
    /// What a typed number becomes; invalid for one that is dropped.
    virtual QVariant accepted(double number) const;
    virtual double stepped(double number, int count) const { return number + count * m_step; }

private:
    QString enteredText() const;
    QString editedForm() const;
    void showValue();
    void commit();
    void step(int count);
    void leave();

    QLineEdit* m_edit;
    WfWheelSteps m_wheel;
    QString m_suffix;
    QVariant m_minimum;
    QVariant m_maximum;
    QVariant m_value;
    double m_step;
    int m_decimals = 2;
};
