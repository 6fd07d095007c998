#pragma once

#include "core/widgets/dialog.h"

#include <QLabel>
#include <QMap>

class WfPagePanelWidget;

// Pickers of the legend pictures with which counts mark what they count. A picture is known by its resource path.

/// A grid of pictures: a row for each shape, a column for each colour.
class WfIconPanelWidget : public QFrame {
    Q_OBJECT

public:
    using QFrame::QFrame;

    void setIconPaths(const QMap<QString, QStringList>& pathsByShape);
    QString selection() const { return m_selection; }
    /// A path that isn't here selects nothing. Answers the picture's cell, or a null rectangle.
    QRect select(const QString& path);

signals:
    void sig_path_changed(const QString& sPath);

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

private:
    QMap<QString, QRect> m_cells;
    QString m_selection;
};

/// The whole catalogue, a page for each group, with one selection across them.
class WfIconGroupWidget : public QFrame {
    Q_OBJECT

public:
    explicit WfIconGroupWidget(QWidget* parent = nullptr);

    /// Turns to its page. An unknown path selects nothing.
    void selectIconPath(const QString& path);
    QString selectedIconPath() const;

protected:
    void showEvent(QShowEvent* event) override;

private:
    WfPagePanelWidget* m_pages;
    QList<WfIconPanelWidget*> m_panels;
};

class WfIconGroupDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfIconGroupDialog(const QString& initialPath, QWidget* parent = callingWindow());

    WfIconGroupWidget* groupWidget() const { return m_group; }

private:
    WfIconGroupWidget* m_group;
};

/// Shows a legend picture, and opens the dialog when it is clicked.
class WfIconLabel : public QLabel {
    Q_OBJECT

public:
    explicit WfIconLabel(QWidget* parent = nullptr);

    QString iconPath() const { return m_path; }
    /// Without a signal.
    void setIconPath(const QString& path);

    QSize sizeHint() const override { return {32, 32}; }

signals:
    /// Also for the picture that is shown already: it may be that of only one of several things.
    void icon_path_changed(const QString& newPath);

protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    QString m_path;
};
