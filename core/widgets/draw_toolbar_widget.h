#pragma once

#include <QFrame>

class QScrollArea;
class QTabWidget;

/// The frame that floats over the drawings, under their tab bar. Running commands show their options in it; it is
/// hidden while it has nothing to show, and scrolls where the drawings leave it too little room. The tab widget owns
/// it.
class WfDrawToolbarWidget : public QFrame {
    Q_OBJECT

public:
    explicit WfDrawToolbarWidget(QTabWidget& drawingTabs);

    /// The caller keeps owning the panel, which leaves when it dies.
    void attach(QWidget& panel);

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void adjustToContents();

    QTabWidget& m_drawingTabs;
    QScrollArea* m_panels;
};
