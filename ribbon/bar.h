#pragma once

#include <QFrame>

class QAbstractButton;
class QStackedWidget;
class QTabBar;
class QToolBar;
class SARibbonCategory;
class SAWindowButtonGroup;

/// The ribbon: the title area with application button, tabs, window title, quick-access bar and window buttons, and
/// below it the page of the current tab.
class SARibbonBar : public QFrame {
    Q_OBJECT

public:
    explicit SARibbonBar(QWidget* parent = nullptr);

    /// Hidden until somebody shows it.
    QAbstractButton* applicationButton() const { return m_applicationButton; }
    QToolBar* quickAccessBar() const { return m_quickAccessBar; }
    /// What a window without a frame is moved by.
    QWidget* titleArea() const { return m_titleArea; }
    SAWindowButtonGroup* windowButtons() const { return m_windowButtons; }

    SARibbonCategory* addCategoryPage(const QString& title);
    /// Null when there is none.
    SARibbonCategory* categoryByName(const QString& title) const;
    QList<SARibbonCategory*> categoryPages() const;
    /// Deletes all pages with their panels and buttons.
    void clear();

    int currentIndex() const;
    void setCurrentIndex(int index);

private:
    QWidget* m_titleArea;
    QAbstractButton* m_applicationButton;
    QTabBar* m_tabs;
    QToolBar* m_quickAccessBar;
    SAWindowButtonGroup* m_windowButtons;
    QStackedWidget* m_pages;
};
