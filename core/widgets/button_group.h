#pragma once

#include <QWidget>

class QPushButton;

/// The row of one or two buttons at the bottom of a dialog, which connects them itself.
class WfButtonGroup : public QWidget {
    Q_OBJECT

public:
    /// Centred for Qt::AlignHCenter, at the right for Qt::AlignRight; otherwise the buttons share the row.
    WfButtonGroup(const QString& firstText, const QString& secondText, Qt::Alignment alignment);

    QPushButton* firstButton() const { return m_first; }
    /// Null when its text is empty.
    QPushButton* secondButton() const { return m_second; }

private:
    QPushButton* m_first;
    QPushButton* m_second;
};
