#pragma once

#include <QFrame>

class QComboBox;

/// The controls at the top of the comparison window. A colour that is changed here is stored before it is announced.
class WfDiffViewToolbar : public QFrame {
    Q_OBJECT

public:
    explicit WfDiffViewToolbar(QWidget* parent = nullptr);

    void setViewMode(int mode);

signals:
    void sig_view_mode_changed(int viewMode);
    void sig_color_changed();
    void sig_layer_clicked();
    void sig_recalculate_clicked();
    void sig_options_clicked();
    void sig_save_diff_label_clicked();

private:
    QComboBox* m_viewMode;
};
