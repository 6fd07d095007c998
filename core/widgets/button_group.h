#pragma once

#include <QWidget>

#include <functional>

class QDialog;
class QPushButton;

/// The row of buttons at the bottom of a dialog. Return presses the first, which accepts the dialog; the second rejects
/// it.
class WfButtonGroup : public QWidget {
    Q_OBJECT

public:
    /// `confirm` takes the place of accept(), for a dialog that checks its input. An empty `rejectText` is no button.
    /// Centred for Qt::AlignHCenter, at the right for Qt::AlignRight.
    explicit WfButtonGroup(QDialog& dialog, const std::function<void()>& confirm = {},
                           const QString& acceptText = tr("确定"), const QString& rejectText = tr("取消"),
                           Qt::Alignment alignment = Qt::AlignHCenter);

    QPushButton* firstButton() const { return m_first; }
    /// Null when there is none.
    QPushButton* secondButton() const { return m_second; }

private:
    QPushButton* m_first;
    QPushButton* m_second;
};
