#pragma once

#include <QMainWindow>

class SARibbonBar;

/// A main window with a ribbon in place of the menu bar and of the title bar: it has no frame of the window manager.
class SARibbonMainWindow : public QMainWindow {
    Q_OBJECT

public:
    enum RibbonTheme { DefaultTheme, Office2013Theme, WrenfelTheme };

    explicit SARibbonMainWindow(QWidget* parent = nullptr, RibbonTheme theme = Office2013Theme);

    SARibbonBar* ribbonBar() const { return m_ribbonBar; }
    void setRibbonTheme(RibbonTheme theme);

    /// None: the ribbon's context menu would list tool bars and docks that are not the user's to toggle.
    QMenu* createPopupMenu() override { return nullptr; }

protected:
    void changeEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void makeRoomForBorder();

    SARibbonBar* m_ribbonBar;
};
