#pragma once

#include "core/widgets/cell_click.h"
#include "core/widgets/value_inputs.h"

class QStandardItem;

/// A combo box for a set of flags: its items have check boxes and its value is the sum of the ticked items' data.
/// A click on a row ticks it and leaves the list open; `activated` tells of every tick. In single mode it is an
/// ordinary combo box.
class WfMultiCheckComboBox : public WfComboBox {
    Q_OBJECT

public:
    explicit WfMultiCheckComboBox(QWidget* parent = nullptr);

    void addCheckItem(const QIcon& icon, const QString& text, const QVariant& data);
    void setMultiCheck(bool on);

    QVariant checkedValue() const;
    void setCheckedValue(const QVariant& value);

    /// Appends what the label of a mark can show and ticks `value`. Areas (kind 2) have a perimeter as well.
    void setLabelContentItems(int value, int kind);

    /// What the closed box shows in multi-check mode.
    QString displayText() const;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QStandardItem* itemAt(int row) const;
    void applyMode(QStandardItem& item) const;
    bool toggle(int row);

    bool m_multiCheck = true;
    WfCellClick m_click; ///< The release of the one that opened the list ticks nothing.
};
