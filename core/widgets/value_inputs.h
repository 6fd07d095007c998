#pragma once

#include <QComboBox>
#include <QSpinBox>

class QLabel;
class QSlider;

// Inputs for forms that scroll: the wheel changes a number only while it has the keyboard focus, and a list never.

/// How many steps one notch of the wheel makes: Ctrl 10, Shift 100, both 1000.
int wheelStepFactor(Qt::KeyboardModifiers modifiers);

class WfComboBox : public QComboBox {
    Q_OBJECT

public:
    explicit WfComboBox(QWidget* parent = nullptr);
};

class WfIntSpinBox : public QSpinBox {
    Q_OBJECT

public:
    explicit WfIntSpinBox(QWidget* parent = nullptr);

protected:
    void wheelEvent(QWheelEvent* event) override;

private:
    int m_wheelRemainder = 0;
};

/// Shows a point, as all tables do, and takes it and a comma for one in every language, where otherwise "2.5" may
/// be 25.
class WfDoubleSpinBox : public QDoubleSpinBox {
    Q_OBJECT

public:
    explicit WfDoubleSpinBox(QWidget* parent = nullptr);

protected:
    QValidator::State validate(QString& input, int& position) const override;
    void wheelEvent(QWheelEvent* event) override;

private:
    int m_wheelRemainder = 0;
};

/// A slider with its value and unit beside it. The wheel never moves it.
class WfTSlider : public QWidget {
    Q_OBJECT

public:
    WfTSlider(int maximum, int minimum, int value, Qt::Orientation orientation, const QString& suffix,
              QWidget* parent = nullptr);

    int sliderValue() const;
    void setSliderValue(int value);

signals:
    /// Also for `setSliderValue`.
    void valueChanged(int val);
    void sliderPressed();
    void sliderReleased();

public slots:
    void onValueChanged(int val);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QString m_suffix;
    QSlider* m_slider;
    QLabel* m_label;
};
