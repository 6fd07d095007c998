#pragma once

#include <QTabWidget>

class OdDbDatabase;

/// The tabs of the open drawings.
class WfViewTabWidget : public QTabWidget {
    Q_OBJECT

public:
    explicit WfViewTabWidget(QWidget* parent = nullptr);

    /// Null for a page that is no view of a drawing.
    OdDbDatabase* databaseOfTab(int index) const;

protected:
    bool event(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void showTabMenu(const QPoint& position);
};
