#pragma once

#include <QFrame>

class QAbstractButton;
class QStackedWidget;
class QTabBar;
class QToolBar;
class SARibbonCategory;

/// The ribbon: a row of application button, tabs and quick-access bar, and below it the page of the current tab.
class SARibbonBar : public QFrame {
    Q_OBJECT

public:
    explicit SARibbonBar(QWidget* parent = nullptr);

    /// Hidden until somebody shows it.
    QAbstractButton* applicationButton() const { return m_applicationButton; }
    QToolBar* quickAccessBar() const { return m_quickAccessBar; }

    SARibbonCategory* addCategoryPage(const QString& title);
    /// Null when there is none.
    SARibbonCategory* categoryByName(const QString& title) const;
    QList<SARibbonCategory*> categoryPages() const;
    /// Deletes all pages with their panels and buttons.
    void clear();

    int currentIndex() const;
    void setCurrentIndex(int index);

private:
    QAbstractButton* m_applicationButton;
    QTabBar* m_tabs;
    QToolBar* m_quickAccessBar;
    QStackedWidget* m_pages;
};
