#pragma once

#include <QFrame>

class QBoxLayout;
class QMenu;
class SARibbonToolButton;

/// A titled group of buttons on a page. It owns no action and no menu, unless it is made their parent.
class SARibbonPannel : public QFrame {
    Q_OBJECT

public:
    SARibbonPannel(const QString& title, QWidget* parent);

    SARibbonToolButton* addLargeAction(QAction* action);
    /// Small buttons that follow each other stand in columns of two.
    SARibbonToolButton* addSmallAction(QAction* action);
    /// The button opens the menu at once.
    SARibbonToolButton* addLargeMenu(QMenu* menu);

    /// A compact panel saves width: all its buttons are small, in columns of three.
    void setCompact(bool compact);

private:
    SARibbonToolButton* place(SARibbonToolButton* button);

    bool m_isCompact = false;
    QBoxLayout* m_row;
    QBoxLayout* m_openColumn = nullptr; ///< has room for one more small button
};
