#pragma once

#include <QFrame>

class QComboBox;
class QGridLayout;

/// The controls at the top of the comparison window. A colour that is changed here is stored before it is announced.
/// In a narrow window the colours have a row of their own.
class WfDiffViewToolbar : public QFrame {
    Q_OBJECT

public:
    explicit WfDiffViewToolbar(QWidget* parent = nullptr);

    void setViewMode(int mode);

    QSize minimumSizeHint() const override;

signals:
    void sig_view_mode_changed(int viewMode);
    void sig_color_changed();
    void sig_layer_clicked();
    void sig_recalculate_clicked();
    void sig_options_clicked();
    void sig_save_diff_label_clicked();

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    QWidget* createModes();
    QWidget* createColors();
    QWidget* createButtons();

    QComboBox* m_viewMode;
    QGridLayout* m_grid;
    QWidget *m_modes, *m_colors, *m_buttons;
};
