#pragma once

#include <QComboBox>
#include <QSpinBox>

class QLabel;
class QSlider;

/// Makes whole steps of what wheels and touchpads send: one for each notch, 10 with Ctrl, 100 with Shift, 1000 with
/// both.
class WfWheelSteps {
public:
    /// For a turn by so many eighths of a degree.
    int take(int angle, Qt::KeyboardModifiers modifiers);

private:
    int m_rest = 0;
};

/// Why a number has been refused for its comma; empty for one that hasn't.
QString commaFault(const QString& number);
/// Tells the user, once the event is over.
void explainComma(const QString& number);

class WfComboBox : public QComboBox {
    Q_OBJECT

public:
    explicit WfComboBox(QWidget* parent = nullptr);
};

/// A list of names, into which one may also type a new one: what is typed stays as it is.
class WfNameComboBox : public WfComboBox {
    Q_OBJECT

public:
    explicit WfNameComboBox(QWidget* parent = nullptr);

    /// As wide as the names, since many begin alike.
    void showPopup() override;
};

class WfIntSpinBox : public QSpinBox {
    Q_OBJECT

public:
    explicit WfIntSpinBox(QWidget* parent = nullptr);

protected:
    void wheelEvent(QWheelEvent* event) override;

private:
    WfWheelSteps m_wheel;
};

/// Shows a point, as all tables do, and reads what is typed by typedNumber(): in some languages "2.5" would be 25.
class WfDoubleSpinBox : public QDoubleSpinBox {
    Q_OBJECT

public:
    explicit WfDoubleSpinBox(QWidget* parent = nullptr);

protected:
    QValidator::State validate(QString& input, int& position) const override;
    double valueFromText(const QString& text) const override;
    bool event(QEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    WfWheelSteps m_wheel;
    double m_valueBefore = 0; ///< The one that is typed over.
};

/// A slider with its value and unit beside it.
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

private:
    QString m_suffix;
    QSlider* m_slider;
    QLabel* m_label;
};
