#pragma once

#include <QWidget>

class QGridLayout;
class QPushButton;

/// Labelled editors under a title that folds them away.
class WfPropertyGroupPanel : public QWidget {
    Q_OBJECT

public:
    WfPropertyGroupPanel(const QString& title, QWidget* parent);

    QString title() const;
    void addRow(const QString& label, QWidget* editor);
    void setExpanded(bool expanded);

    /// What the widest label needs. Groups that get the same width line their editors up.
    int labelWidth() const { return m_labelWidth; }
    void setLabelWidth(int width);

private:
    QPushButton* m_header;
    QWidget* m_body;
    QGridLayout* m_grid;
    int m_labelWidth = 0;
};
