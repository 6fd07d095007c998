#pragma once

#include <QWidget>

class QButtonGroup;
class QStackedWidget;
class QVBoxLayout;

/// Shows one of several pages, chosen by a column of buttons at its left. Owns what is added.
class WfPagePanelWidget : public QWidget {
    Q_OBJECT

public:
    explicit WfPagePanelWidget(QWidget* parent = nullptr);

    void addPage(const QString& title, QWidget* page);
    /// Below the pages, whichever is shown.
    void addPanelWidget(QWidget* widget);
    void setButtonSpacing(int pixels);

    /// Ignores an index without a page.
    void setCurrentPage(int index);
    /// -1 without pages.
    int currentPageIndex() const;
    int pageCount() const;
    QWidget* pageAt(int index) const;

private:
    QStackedWidget* m_pages;
    QButtonGroup* m_buttons;
    QVBoxLayout* m_buttonColumn;
    QVBoxLayout* m_pageColumn;
};
