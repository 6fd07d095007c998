#pragma once

#include "core/widgets/value_inputs.h"

#include <QAbstractItemDelegate>
#include <QLabel>

/// A thinly framed square that shows a colour.
void drawColorSwatch(QPainter& painter, const QRect& square, const QColor& color);

/// A swatch that opens the colour dialog when it is clicked.
class WfColorLabel : public QLabel {
    Q_OBJECT

public:
    explicit WfColorLabel(QWidget* parent = nullptr);

    QColor swatchColor() const { return m_color; }
    /// Without a signal.
    void setSwatchColor(const QColor& color);

    QSize sizeHint() const override { return {64, 24}; }

signals:
    /// Also for the colour that is shown already: it may be that of only one of several things.
    void color_changed(const QColor& newColor);

protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    QColor m_color = Qt::white;
};

/// Shows the number in an item's user role as a sample of a line.
class WfPenSampleDelegate : public QAbstractItemDelegate {
public:
    using QAbstractItemDelegate::QAbstractItemDelegate;

    /// In the colour of the painter's pen.
    virtual void drawSample(QPainter& painter, const QRect& area, int code) const = 0;

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override { return {100, 30}; }
};

class QPenStyleDelegate : public WfPenSampleDelegate {
public:
    using WfPenSampleDelegate::WfPenSampleDelegate;
    void drawSample(QPainter& painter, const QRect& area, int code) const override;
};

class QPenWeightDelegate : public WfPenSampleDelegate {
public:
    using WfPenSampleDelegate::WfPenSampleDelegate;
    void drawSample(QPainter& painter, const QRect& area, int code) const override;
};

/// Shows the current item's sample while it is closed, unless the item has a text.
class WfPenSampleComboBox : public WfComboBox {
protected:
    /// Takes the delegate over.
    WfPenSampleComboBox(WfPenSampleDelegate* delegate, QWidget* parent);
    void paintEvent(QPaintEvent* event) override;

private:
    WfPenSampleDelegate* m_delegate;
};

/// The codes are 0 solid, 1 dash, 2 dot, 3 dash-dot and 4 dash-dot-dot.
class WfLineStyleComboBox : public WfPenSampleComboBox {
    Q_OBJECT

public:
    explicit WfLineStyleComboBox(QWidget* parent = nullptr);

signals:
    void style_changed(int newStyle);
};

/// The owner adds the items, each with an empty text and a width index (0 to 14) as its data.
class WfLineWeightComboBox : public WfPenSampleComboBox {
    Q_OBJECT

public:
    explicit WfLineWeightComboBox(QWidget* parent = nullptr);
};
